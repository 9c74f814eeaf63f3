// What servers register for the map editor can be reached in its window, with the sample's layers in it. A
// command, menu or page that somebody adds is looked for, too.
#include <gtest/gtest.h>

#include <map>
#include <set>

#include "com/categories.h"
#include "com/stream.h"
#include "com/testing/host.h"
#include "host/map_window/property_sheets.h"
#include "host/testing/map_steps.h"
#include "host/testing/test_server.h"
#include "idl/calcweb.h"
#include "idl/layerhost.h"
#include "os/text.h"
#include "program/tests/make_sample.h"

namespace program {
namespace {

// Opens a sample map in a running map editor, gathers the commands, menus and property pages that
// can be met there, and compares them with the classes registered for each category. The fixture
// makes the sample and opens it before each test; its walks then fill two sets, which the checks
// read, so walking has to come first. Other tests leave the window aside and ask the definitions,
// the commands or a stored network directly. The type here stands in for the host's item
// description: a definition fills it in, and only the group mark is kept.
struct ItemInfo final : com::Object<ItemInfo, IHostItemDef> {
  HRESULT put_ID(BSTR ID) override { return S_OK; }
  HRESULT put_Group(VARIANT_BOOL Group) override {
    group = Group != VARIANT_FALSE;
    return S_OK;
  }
  HRESULT put_SubType(int32_t SubType) override { return S_OK; }
  bool group = false;
};

// Asks a menu or toolbar definition for its items without showing it. The result is the number of
// items and how many of them begin a group, so (6, 2) means six items, two of which set the mark.
template <class Definition>
std::pair<int, int> Entries(const CLSID& clsid) {
  com::Ref<Definition> definition;
  int32_t count = 0;
  int groups = 0;
  EXPECT_EQ(com::CreateObject(clsid, &definition), S_OK);
  EXPECT_EQ(definition->get_ItemCount(&count), S_OK);
  for (int32_t i = 0; i < count; ++i) {
    // A new one for each item: a definition may leave the group unset, and a mark left from the
    // item before would then be counted again.
    const auto item = com::Make<ItemInfo>();
    EXPECT_EQ(definition->GetItemInfo(i, item), S_OK);
    groups += item->group ? 1 : 0;
  }
  return {count, groups};
}

struct Reach : ::testing::Test {
  Reach() {
    const os::Path file = com::testing::CaseFolder() / u"village.gdb";
    EXPECT_TRUE(MakeSample(file));
    EXPECT_EQ(editor.Start(), S_OK);
    EXPECT_EQ(editor.application().document().Open(file.WithExtension(u".bwmap")), S_OK);
  }
  ~Reach() override { editor.Stop(); }

  // Each layer of the map, followed by its direct parts if it is a composite. Parts of parts are
  // not looked into.
  std::vector<com::Ref<IHostLayer>> Layers() {
    std::vector<com::Ref<IHostLayer>> layers;
    int32_t count = 0;
    editor.application().document().map()->get_LayerCount(&count);
    for (int32_t i = 0; i < count; ++i) {
      com::Ref<IHostLayer> layer;
      editor.application().document().map()->get_Layer(i, layer.Out());
      layers.push_back(layer);
      const auto parts = layer.As<IHostCompositeLayer>();
      int32_t partCount = 0;
      if (parts) parts->get_Count(&partCount);
      for (int32_t part = 0; part < partCount; ++part) {
        // This may replace the composite in the variable, as it is already in the list and `parts`
        // holds its own reference.
        parts->get_Layer(part, layer.Out());
        layers.push_back(layer);
      }
    }
    return layers;
  }
  // Notes the bar itself, then its items, and goes down into those that are bars. It walks over a
  // copy of the items, so a change to the bar meanwhile can't upset the loop.
  void Walk(host::Bar* bar) {
    menus.insert(bar->clsid());
    for (const com::Ref<IHostFrameworkFacet>& item : std::vector(bar->Items())) {
      com::Ref<IHostCommand> command;
      item->get_Command(command.Out());
      // COM promises one IUnknown pointer per object, whichever interface it was reached by, so
      // these can be compared.
      if (command) commands.insert(command.As<IUnknown>().get());
      if (auto* inner = dynamic_cast<host::Bar*>(item.get())) Walk(inner);
    }
  }
  // Under any of its sub-types.
  bool IsMet(const CLSID& clsid) {
    // Sub-types 0 to 9 are tried; a command that stands in a menu only under a higher one would
    // count as not met.
    for (int32_t subType = 0; subType < 10; ++subType) {
      const com::Ref<IUnknown> command = editor.application().parts().pool.Object({clsid, subType});
      if (command && commands.contains(command.As<IUnknown>().get())) return true;
    }
    return false;
  }
  static std::string NameOf(const CLSID& clsid) {
    com::String name;
    com::ProgIDFromCLSID(clsid, &name);
    return os::ToUtf8(name.empty() ? com::GuidText(clsid) : name.str());
  }
  // Declared before the editor, so it is there first and goes last.
  ui::Driver driver;
  host::MapEditor editor;
  // Pointers for comparison only: they hold no reference and must not be called through.
  std::set<IUnknown*> commands;  // met
  std::set<CLSID> menus;
};

TEST_F(Reach, CommandsAndMenus) {
  host::ApplicationParts& parts = editor.application().parts();
  for (const com::Ref<host::Bar>& menu : editor.menus()) Walk(menu);
  for (const com::Ref<host::Bar>& bar : parts.bars->toolbars()) Walk(bar);
  for (const com::Ref<IHostLayer>& layer : Layers()) Walk(editor.MenuOf(layer));
  Walk(parts.bars->Open(CLSID_ComputationSequenceMenu));  // the log's own
  for (const CATID& category : {CATID_HostMapCommands, CATID_LayerMenuItems, CATID_SubLayerMenuItems,
                                CATID_DataMenuItems, CATID_NetworkToolbarItems, CATID_NetworkMenuItems}) {
    for (const CLSID& clsid : com::ClassesOf(category)) {
      // A class that can't be created ends the test here, while one that is merely not met is
      // reported and the loop goes on.
      ASSERT_TRUE(parts.pool.Object({clsid})) << NameOf(clsid) << " can't be created";
      // A category may hold menus as well as commands, so either set will do.
      EXPECT_TRUE(menus.contains(clsid) || IsMet(clsid)) << NameOf(clsid);
    }
  }
  for (const CLSID& clsid : com::ClassesOf(CATID_HostMapBars))
    EXPECT_TRUE(menus.contains(clsid)) << NameOf(clsid);
}

// Those that no menu definition names stand in the menu of their category, and no two read alike.
TEST_F(Reach, SurveyCommandsStandInTheirCategory) {
  std::map<std::u16string, std::size_t> entries;
  const auto captionOf = [](const com::Ref<IHostFrameworkFacet>& item) {
    com::String caption;
    item->get_Caption(caption.Out());
    return caption.str();
  };
  for (const com::Ref<host::Bar>& menu : editor.menus()) {
    for (const com::Ref<IHostFrameworkFacet>& item : std::vector(menu->Items())) {
      auto* inner = dynamic_cast<host::Bar*>(item.get());
      if (!inner) continue;
      // A set, so two entries that read alike count once: twelve entries with one caption repeated
      // give 11, and the check below fails. An inner menu counts as one entry.
      std::set<std::u16string> captions;
      for (const com::Ref<IHostFrameworkFacet>& entry : std::vector(inner->Items()))
        captions.insert(captionOf(entry));
      entries[captionOf(item)] = captions.size();
    }
  }
  // A menu that isn't found reads as 0 here and fails the comparison.
  EXPECT_EQ(entries[u"Benchwise"], 12u);
  EXPECT_EQ(entries[u"Survey Feature Tools"], 9u);
  EXPECT_EQ(entries[u"Survey Data Exchange"], 3u);
  EXPECT_EQ(entries[u"Survey Editor"], 7u);  // five of its own
}

TEST_F(Reach, Pages) {
  // Pages offered for at least one layer, or for the view; a page need not suit every layer.
  std::set<CLSID> met;
  for (const com::Ref<IHostLayer>& layer : Layers()) {
    for (const CLSID& page : host::PagesFor(CATID_HostLayerPages, layer)) met.insert(page);
  }
  for (const CLSID& page : host::PagesFor(CATID_HostMapPages, editor.view())) met.insert(page);
  for (const CATID& category : {CATID_HostLayerPages, CATID_HostMapPages}) {
    for (const CLSID& clsid : com::ClassesOf(category)) EXPECT_TRUE(met.contains(clsid)) << NameOf(clsid);
  }
}

// A command that fails at its creation stays dead, and so do those whose extensions start too late.
TEST_F(Reach, CommandsFindTheExtensionsTheyNeed) {
  for (const CATID& category : {CATID_HostMapCommands, CATID_NetworkMenuItems}) {
    for (const CLSID& clsid : com::ClassesOf(category)) {
      com::Ref<IHostCommand> command;
      // Created directly instead of taken from the pool, so that the result of OnCreate can be
      // seen here.
      ASSERT_EQ(com::CreateObject(clsid, &command), S_OK) << NameOf(clsid);
      EXPECT_EQ(command->OnCreate(static_cast<IHostApplication*>(&editor.application())), S_OK)
          << NameOf(clsid);
    }
  }
}

// As their definitions tell: entries, and those after a line.
TEST_F(Reach, MenusAreInGroups) {
  EXPECT_EQ(Entries<IHostToolbarDef>(CLSID_ComputationNetworkTbr), std::pair(6, 2));
  EXPECT_EQ(Entries<IHostMenuDef>(CLSID_ComputationNetworkMenu), std::pair(5, 3));
  EXPECT_EQ(Entries<IHostMenuDef>(CLSID_SurveyLayerContextMenu), std::pair(7, 4));
  // One entry of its own and one for each class registered in the category: with three registered,
  // four are expected.
  EXPECT_EQ(Entries<IHostMenuDef>(CLSID_DataMenu).first, 1 + std::ssize(com::ClassesOf(CATID_DataMenuItems)));
}

// As other programs write it.
TEST_F(Reach, AnEmptyNetworkIsStoredIn46Bytes) {
  // The fixture has opened the sample; a new document takes its place, so that the network has
  // nothing of it.
  ASSERT_EQ(editor.application().document().New(), S_OK);
  com::Ref<IHostExtension> surveys, network;
  std::vector<std::byte> stored;
  const com::Ref<IStream> stream = com::NewMemoryStream();
  ASSERT_EQ(editor.application().FindExtension(host::testing::Identifier(CLSID_CorvaneSurveyExtension),
                                               surveys.Out()),
            S_OK);
  // The network is an extension of the survey extension, not of the application, so it takes two
  // steps to find.
  ASSERT_EQ(surveys.As<IHostExtensionManager>()->FindExtension(
                com::Variant(host::testing::Identifier(CLSID_Benchwise).get()), network.Out()),
            S_OK);
  ASSERT_EQ(network.As<IPersistStream>()->Save(stream, true), S_OK);
  ASSERT_EQ(com::ReadAll(stream, &stored), S_OK);
  EXPECT_EQ(stored.size(), 46u);
}

}  // namespace
}  // namespace program

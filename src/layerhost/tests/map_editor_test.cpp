// Survey layers in the map editor, as a person sees them.
#include "layerhost/testing/edited_map.h"

#include "com/persist.h"
#include "common/layers/lost_source.h"
#include "host/resource_ids.h"
#include "idl/host_array.h"
#include "idl/host_catalog.h"
#include "idl/host_layers.h"
#include "os/files.h"
#include "ui/controls/tree_view.h"
#include "ui/windows/clipboard.h"

namespace layerhost {
namespace {

using namespace testing;

struct MapEditor : EditedMap {};

TEST_F(MapEditor, ShowsAddedSurveysAgainInAnOpenedDocument) {
  const os::Path file = com::testing::CaseFolder() / u"plan.bwmap";
  driver.Picture("map");
  EXPECT_EQ(Shown(), 6);
  EXPECT_EQ(Listed(), u"[x] Demo([x] Points)");
  ASSERT_EQ(editor.application().document().Save(file), S_OK);
  // Emptying the map first shows that what appears after Open comes from the file and not from
  // what was still in memory.
  ASSERT_EQ(editor.application().document().New(), S_OK);
  EXPECT_EQ(Shown(), 0);
  ASSERT_EQ(editor.application().document().Open(file), S_OK);
  EXPECT_EQ(Shown(), 6);
  EXPECT_FALSE(editor.application().document().IsDirty());

  // A change isn't forgotten when the file can't be written.
  Layer().As<IHostLayer>()->put_Name(String(u"Plan").get());
  // The path leads below a file and not a folder, so the write has to fail.
  EXPECT_NE(editor.application().document().Save(file / u"below.bwmap"), S_OK);
  EXPECT_TRUE(editor.application().document().IsDirty());
}

TEST_F(MapEditor, MenusServeLayersAndSubLayers) {
  const ui::TreeItem demo = Contents()->Children(0)[0];
  // Queues the menu steps before the right click, because an open menu runs its own loop and holds
  // the thread until it closes. The inner lambda copies its values, so it doesn't depend on the
  // parameters of this call.
  const auto choose = [&](ui::TreeItem item, std::u16string_view command, const char* picture) {
    driver.Next([=, this] {
      driver.Picture(picture);
      driver.ClickMenuItem(command);
    });
    driver.RightClick(Contents()->hwnd(), Contents()->ItemRect(item, true).Center());
    driver.Idle();
  };
  choose(demo, u"Copy", "layer_menu");
  driver.Next([&] {
    driver.Picture("sublayer_menu");
    driver.Type(u"r");  // no other command has this letter
  });
  driver.RightClick(Contents()->hwnd(), Contents()->ItemRect(Contents()->Children(demo)[0], true).Center());
  driver.Idle();
  EXPECT_EQ(Listed(), u"[x] Demo");
  EXPECT_EQ(Shown(), 0);
  EXPECT_EQ(editor.application().document().operations().Undo(), S_OK);
  EXPECT_EQ(Listed(), u"[x] Demo([x] Points)");
  EXPECT_EQ(Shown(), 6);

  const auto width = [&] {
    Ref<IHostEnvelope> extent;
    double shown = 0;
    editor.view()->get_Extent(extent.Out());
    extent->get_Width(&shown);
    return shown;
  };
  // Changes the extent first, so the width checked next has to come from the command.
  driver.Wheel(editor.mapWindow(), {200, 200}, -3);
  choose(Contents()->Children(0)[0], u"Zoom To Layer", "layer_menu");
  // The layer is 160 units wide and the command adds a tenth, which makes 176.
  EXPECT_NEAR(width(), 160 * 1.1, 1);
  // A dataset without points has no extent to zoom to, so the command must leave the width at 176.
  editor.application().document().map()->AddLayer(NewLayer(NewDataset(u"Fresh", 26943)), 0);
  driver.Idle();
  choose(Contents()->Children(0)[0], u"Zoom To Layer", "layer_menu");
  EXPECT_NEAR(width(), 160 * 1.1, 1) << "there is no place to go to";
}

// Also after its document was saved with relative paths.
TEST_F(MapEditor, CopiedLayersFindTheirData) {
  host::MapDocument& document = editor.application().document();
  ASSERT_EQ(document.Save(com::testing::CaseFolder() / u"plan.bwmap"), S_OK);
  document.putref_SelectedLayer(Layer().As<IHostLayer>());
  // Without put_SubType this command copies the selected layer; other tests set 4 to save it as a
  // file and 5 to look for lost data.
  const auto copy = New<IHostCommand>(CLSID_CorvaneSurveyLayerMenuItems);
  EXPECT_EQ(copy->OnCreate(editor.application().Unknown()), S_OK);
  EXPECT_EQ(copy->OnClick(), S_OK);

  const std::vector<uint8_t> data = ui::GetClipboardData(ui::RegisterClipboardFormat(kHostLayerFormat));
  const auto* bytes = reinterpret_cast<const std::byte*>(data.data());
  Ref<IHostLayer> pasted;
  VARIANT_BOOL valid = VARIANT_FALSE;
  // The layer is rebuilt from the clipboard's bytes alone, with no document given against which a
  // relative path could be resolved.
  ASSERT_EQ(com::ReadObject(com::NewMemoryStream({bytes, bytes + data.size()}), &pasted), S_OK);
  pasted->get_Valid(&valid);
  EXPECT_TRUE(valid);
}

TEST_F(MapEditor, LostDataAreLookedForBesideTheMap) {
  const os::Path folder = com::testing::CaseFolder() / u"plans";
  ASSERT_TRUE(os::CreateFolders(folder).ok());
  host::MapDocument& document = editor.application().document();
  ASSERT_EQ(document.Save(folder / u"plan.bwmap"), S_OK);
  const auto layer = Layer().As<IHostLayer>();
  EXPECT_EQ(layer.As<IHostDataLayer2>()->Disconnect(), S_OK);
  document.putref_SelectedLayer(layer);
  const auto choose = New<IHostCommand>(CLSID_CorvaneSurveyLayerMenuItems);
  EXPECT_EQ(choose.As<IHostMenuItemFacet>()->put_SubType(5), S_OK);
  EXPECT_EQ(choose->OnCreate(editor.application().Unknown()), S_OK);
  // Has to be queued before OnClick, which doesn't return until the dialog is closed. The tree
  // must open at the folder of the saved map, and Escape leaves without a choice.
  driver.Next([&] {
    const auto* tree = ui::FindHandler<ui::TreeView>(driver.Control(host::kBrowseTree));
    EXPECT_TRUE(tree->Get(tree->Selected()).text.ends_with(u"plans"));
    driver.Key(ui::VK_ESCAPE);
  });
  EXPECT_EQ(choose->OnClick(), S_OK);
  // The expectations in a queued step run only if the dialog came up; a step left over would show
  // that it didn't.
  EXPECT_EQ(driver.StepsLeft(), 0u);
}

TEST_F(MapEditor, DeletedSurveysShowAgainWhenTheyAreRestored) {
  host::MapDocument& document = editor.application().document();
  host::HostEditor& session = editor.application().editor();
  const auto deleted = New<IHostArray>(CLSID_HostArray);
  Variant results;
  deleted->Add(a);
  // Swaps the layer of both surveys for one of survey a alone, so three of the six remain.
  EXPECT_EQ(document.map()->DeleteLayer(Layer().As<IHostLayer>()), S_OK);
  EXPECT_EQ(document.map()->AddLayer(NewLayer(a), 0), S_OK);
  EXPECT_EQ(Shown(), 3);

  EXPECT_EQ(session.StartEditing(workspace), S_OK);
  EXPECT_EQ(session.StartOperation(), S_OK);
  EXPECT_EQ(dataset->DeleteSurveys(deleted, results.Out()), S_OK);
  EXPECT_EQ(session.StopOperation(String(u"Delete").get()), S_OK);
  editor.view()->Refresh();
  EXPECT_EQ(Shown(), 0) << "and none of the other survey";
  // Saved while the survey is missing: the layer must still remember it, or there would be nothing
  // to show after the Undo that follows.
  EXPECT_EQ(document.Save(com::testing::CaseFolder() / u"plan.bwmap"), S_OK);
  EXPECT_EQ(document.operations().Undo(), S_OK);
  editor.view()->Refresh();
  EXPECT_EQ(Shown(), 3);
  EXPECT_EQ(session.StopEditing(VARIANT_FALSE), S_OK);
}

TEST_F(MapEditor, LayerFilesCarryTheLayer) {
  const os::Path folder = com::testing::CaseFolder();
  ASSERT_EQ(editor.application().document().Save(folder / u"plan.bwmap"), S_OK);
  const auto save = New<IHostCommand>(CLSID_CorvaneSurveyLayerMenuItems);
  editor.application().document().putref_SelectedLayer(Layer().As<IHostLayer>());
  EXPECT_EQ(save.As<IHostMenuItemFacet>()->put_SubType(4), S_OK);
  EXPECT_EQ(save->OnCreate(editor.application().Unknown()), S_OK);
  // The name contains a dot, and its end mustn't pass for an extension: the file read below is
  // Plan 2.1.lyr.
  driver.Next([&] {
    driver.Type(u"Plan 2.1");
    driver.Picture("save_layer");
    driver.Key(ui::VK_RETURN);
  });
  EXPECT_EQ(save->OnClick(), S_OK);
  // The answer is queued before Return, since the question comes up within that key press. After
  // No the dialog is still open, so Escape is needed to leave it, and OnClick returns S_FALSE.
  driver.Next([&] {
    driver.Type(u"Plan 2.1");
    driver.Answer(ui::IDNO);  // it isn't replaced
    driver.Key(ui::VK_RETURN);
    driver.Key(ui::VK_ESCAPE);
  });
  EXPECT_EQ(save->OnClick(), S_FALSE);
  // Shift+Tab leaves the name box for the tree, where typing picks an existing entry instead of
  // entering a name.
  driver.Next([&] {
    driver.Key(ui::VK_TAB, {ui::VK_SHIFT});
    driver.Type(u"Plan");  // in the tree
    driver.Picture("replace_layer");
    driver.Answer(ui::IDYES);
    driver.Key(ui::VK_RETURN);
  });
  EXPECT_EQ(save->OnClick(), S_OK);
  EXPECT_EQ(driver.StepsLeft(), 0u);

  const auto file = New<IHostCatalogLayerFile>(CLSID_HostCatalogLayerFile);
  Ref<IHostLayer> layer;
  file.As<IHostCatalogFile>()->put_Path(String((folder / u"Plan 2.1.lyr").text()).get());
  ASSERT_EQ(file->get_Layer(layer.Out()), S_OK);
  // Starts from an empty map, so what is shown at the end comes from the layer in the file.
  ASSERT_EQ(editor.application().document().New(), S_OK);
  EXPECT_EQ(editor.application().document().map()->AddLayer(layer, 0), S_OK);
  EXPECT_EQ(Shown(), 6);
}

// Only those that lost the same dataset.
TEST_F(MapEditor, LostLayersAreRepairedTogether) {
  const Ref<ISurveyDataset> other = NewDataset(u"Other", 26943);
  const auto surveys = [&](ISurveyDataset* data) { return AddLost(NewLayer(data).As<IHostLayer>()); };
  const Ref<IHostLayer> first = surveys(dataset), second = surveys(dataset), third = surveys(other),
                        trees = AddLostTrees();
  Ref<IHostName> found;
  dataset->GetFullName(found.Out());
  // Gives a source to the first layer alone. The second and the trees must come back with it,
  // while the third, which lost the dataset Other, stays invalid.
  EXPECT_EQ(common::PutSource(first.As<IHostDataLayer>(), found, &editor.application().document()), S_OK);
  EXPECT_TRUE(IsValid(first) && IsValid(second) && IsValid(trees));
  EXPECT_FALSE(IsValid(third));
}

}  // namespace
}  // namespace layerhost

/*
 * Tests the application's command bars, current tool, extension list and undo stack against small
 * COM classes that are defined here and registered through Serve. Many of these classes append a
 * word to the shared string calls, and the tests compare the whole string to prove which members
 * ran and in which order. Since calls and several switches are static, a test has to clear or
 * restore them, or its neighbours see the leftovers. The Bars fixture does the common setup for
 * the command bars, while the extension and undo tests build what they need themselves.
 */
#include "com/answer.h"
#include "host/application/command_bars.h"
#include "host/application/current_tool.h"
#include "host/application/extension_list.h"
#include "host/application/operation_stack.h"
#include "host/testing/test_server.h"

namespace host {
namespace {

using testing::Identifier;
using testing::Serve;

constexpr CLSID kCommand = "{10000000-0000-0000-0000-000000000001}"_guid;
constexpr CLSID kMenu = "{10000000-0000-0000-0000-000000000002}"_guid;
constexpr CLSID kBar = "{10000000-0000-0000-0000-000000000003}"_guid;
// No library in these tests offers a class for this id, so creating it fails. That is how a
// toolbar's broken entry is played.
constexpr CLSID kMissing = "{10000000-0000-0000-0000-000000000004}"_guid;
constexpr CLSID kPlain = "{10000000-0000-0000-0000-000000000005}"_guid;
constexpr CATID kBars = "{10000000-0000-0000-0000-000000000010}"_guid;
constexpr CATID kExtensions = "{10000000-0000-0000-0000-000000000011}"_guid;

std::u16string calls;  // of the test's classes, in their order

// A command with two sub-types that is also a tool. Its caption and the result of its click depend
// on the sub-type: 1 is "First" and succeeds, 2 is "Second" and fails.
class TypedCommand final : public testing::Command<TypedCommand, IHostMenuItemFacet, IHostTool> {
 public:
  HRESULT put_SubType(int32_t SubType) override {
    calls += u"type ";
    subType_ = SubType;
    return S_OK;
  }
  HRESULT get_SubTypeCount(int32_t* Count) override { return com::Answer(2, Count); }
  HRESULT OnCreate(IUnknown*) override {
    calls += u"create ";
    return S_OK;
  }
  HRESULT get_Caption(BSTR* Caption) override {
    return com::CopyText(subType_ == 1 ? u"First" : u"Second", Caption);
  }
  HRESULT OnClick() override {
    calls += u"click ";
    return subType_ == 2 ? E_FAIL : S_OK;
  }

  HRESULT get_Cursor(uint32_t*) override { return E_NOTIMPL; }
  HRESULT OnMouseDown(int32_t, int32_t, int32_t, int32_t) override { return S_OK; }
  HRESULT OnMouseMove(int32_t, int32_t, int32_t, int32_t) override { return S_OK; }
  HRESULT OnMouseUp(int32_t, int32_t, int32_t, int32_t) override { return S_OK; }
  HRESULT OnDblClick() override { return S_OK; }
  HRESULT OnKeyDown(int32_t, int32_t) override { return S_OK; }
  HRESULT OnKeyUp(int32_t, int32_t) override { return S_OK; }
  HRESULT OnContextMenu(int32_t, int32_t, VARIANT_BOOL*) override { return S_OK; }
  HRESULT Refresh(uint32_t) override { return S_OK; }
  HRESULT Deactivate(VARIANT_BOOL* Complete) override {
    calls += u"deactivate ";
    // Writes only the refusal. Otherwise the caller's own value stands, so the caller has to begin
    // with VARIANT_TRUE for the tool to let go.
    if (stays) *Complete = VARIANT_FALSE;
    return S_OK;
  }
  // Shared by the objects of this class, so a test that sets it has to set it back.
  static inline bool stays = false;

 private:
  int32_t subType_ = 0;
};

// Has no IHostMenuItemFacet, so there is nothing that could take a sub-type.
class PlainCommand final : public testing::Command<PlainCommand> {};

// Answers a bar's definition from the static Items() of the derived class. Items() is called anew
// for each question, so a list that changes between two calls shows at the next one.
template <class Self, class Definition, class... More>
class BarDef : public com::Object<Self, Definition, More...> {
 public:
  struct Item {
    CLSID clsid;
    int32_t subType;
    VARIANT_BOOL group;
  };
  HRESULT get_ItemCount(int32_t* Count) override { return com::Answer(Self::Items().size(), Count); }
  HRESULT GetItemInfo(int32_t Index, IHostItemDef* Def) override {
    // The index isn't checked here; callers stay below get_ItemCount.
    const Item item = Self::Items()[Index];
    Def->put_SubType(item.subType);
    Def->put_Group(item.group);
    return Def->put_ID(com::String(com::GuidText(item.clsid)).get());
  }
  HRESULT get_Name(BSTR* Name) override { return com::CopyText(u"Test", Name); }
  HRESULT get_Caption(BSTR* Caption) override { return com::CopyText(u"Test bar", Caption); }
};

class MenuDef final : public BarDef<MenuDef, IHostMenuDef, IHostShortcutMenu> {
 public:
  static std::vector<Item> Items() {
    std::vector<Item> items = {{kCommand, 1, VARIANT_FALSE}, {kMenu, 0, VARIANT_FALSE}};
    // Cuts or fills the list to count. With 2 it stays as it is, the command and the menu itself;
    // with 4, two grouped commands of sub-type 2 follow.
    items.resize(static_cast<std::size_t>(count), {kCommand, 2, VARIANT_TRUE});
    return items;
  }
  static inline int count = 2;
};

class ToolbarDef final : public BarDef<ToolbarDef, IHostToolbarDef> {
 public:
  // A menu, an entry that can't be created and a command that begins a group. The menu gets
  // sub-type 9 although MenuDef takes none.
  static std::vector<Item> Items() {
    return {{kMenu, 9, VARIANT_FALSE}, {kMissing, 0, VARIANT_FALSE}, {kCommand, 2, VARIANT_TRUE}};
  }
};

// Only the menu and the toolbar are in the category kBars, which the fixture loads. The two
// commands are reached by their ids.
const com::Library& Commands() {
  static const com::Library library = {.classes = {com::Class<TypedCommand>(kCommand, u""),
                                                   com::Class<PlainCommand>(kPlain, u""),
                                                   com::Class<MenuDef>(kMenu, u"").In({kBars}),
                                                   com::Class<ToolbarDef>(kBar, u"").In({kBars})}};
  return library;
}

std::u16string CaptionOf(IHostFrameworkFacet* item) {
  com::String caption;
  EXPECT_EQ(item->get_Caption(caption.Out()), S_OK);
  return caption.str();
}

// Opens the pool before the bars load, as they get their commands from it, and closes both in the
// opposite order. The member order matters for the same reason: bars keeps a pointer to pool, so
// pool is built first and destroyed last.
struct Bars : ::testing::Test {
  Bars() {
    calls.clear();
    Serve(Commands());
    pool.Open();
    bars->Load(kBars);
  }
  ~Bars() override {
    bars->Close();
    pool.Close();
  }
  // Find is expected to answer S_OK even for an unknown class, with a null item. The check for
  // kMissing relies on that.
  com::Ref<IHostFrameworkFacet> Find(const CLSID& clsid) {
    com::Ref<IHostFrameworkFacet> item;
    EXPECT_EQ(bars->Find(com::Variant(Identifier(clsid).get()), VARIANT_TRUE, VARIANT_TRUE, item.Out()),
              S_OK);
    return item;
  }
  CommandPool pool{nullptr};
  com::Ref<CommandBars> bars = com::Make<CommandBars>(&pool);
};

TEST_F(Bars, AreBuiltFromTheirDefinitions) {
  // Both definitions are in the category, but only ToolbarDef makes a toolbar.
  ASSERT_EQ(bars->toolbars().size(), 1u);
  const auto& items = bars->toolbars()[0]->Items();
  ASSERT_EQ(items.size(), 2u);  // a class that can't be created is left out
  EXPECT_TRUE(items[0].As<IHostFrameworkFacet2>());
  EXPECT_EQ(CaptionOf(items[1]), u"Second");
  VARIANT_BOOL group = VARIANT_FALSE;
  EXPECT_EQ(items[1]->get_Group(&group), S_OK);
  EXPECT_TRUE(group);
  EXPECT_EQ(calls, u"type create ");  // one object, its sub-type first
  EXPECT_TRUE(bars->MenusOfTheirOwn().empty());
}

TEST_F(Bars, ShortcutMenusAreReadAnewAtEachCount) {
  const auto menu = Find(kMenu).As<IHostFrameworkFacet2>();
  ASSERT_TRUE(menu);
  int32_t count = 0;
  MenuDef::count = 2;
  EXPECT_EQ(menu->get_Count(&count), S_OK);
  EXPECT_EQ(count, 1);  // itself is left out
  // Now the definition has four entries, and three remain without the menu itself.
  MenuDef::count = 4;
  EXPECT_EQ(menu->get_Count(&count), S_OK);
  EXPECT_EQ(count, 3);
  MenuDef::count = 2;
  com::Ref<IHostFrameworkFacet> item;
  // The definition is back at two entries, but the menu still has the three of its last get_Count.
  // So 2 is the last valid index and 3 is refused.
  EXPECT_EQ(menu->get_Item(2, item.Out()), S_OK);  // of the latest count
  EXPECT_EQ(menu->get_Item(3, item.Out()), E_INVALIDARG);
  EXPECT_FALSE(Find(kMissing));
}

// Bars name sub-types for commands that take none, too. Who looks for such a tool gets that of its button.
TEST_F(Bars, HaveOneCommandForAllWhoFindIt) {
  const auto commandOf = [](const com::Ref<IHostFrameworkFacet>& item) {
    com::Ref<IHostCommand> command;
    EXPECT_EQ(item->get_Command(command.Out()), S_OK);
    return command;
  };
  // PlainCommand can't take the 9, so both ways have to lead to the same object.
  EXPECT_EQ(commandOf(bars->MakeItem({kPlain, 9}, false)), commandOf(Find(kPlain)));
  // TypedCommand does take sub-types, so the one of sub-type 1 is an object apart from the one
  // that Find gives.
  EXPECT_NE(commandOf(bars->MakeItem({kCommand, 1}, false)), commandOf(Find(kCommand)));
}

TEST_F(Bars, AToolStaysUntilItLetsGo) {
  CurrentTool current;
  const auto first = bars->MakeItem({kCommand, 1}, false), failing = bars->MakeItem({kCommand, 2}, false);
  // Making the two items has already logged their types and creation; the test is about what
  // follows.
  calls.clear();
  EXPECT_EQ(current.Put(first), S_OK);
  EXPECT_EQ(current.item(), first);
  TypedCommand::stays = true;
  // The first tool refuses to let go, so it stays current and the failing one isn't even clicked.
  EXPECT_EQ(current.Put(failing), S_FALSE);
  EXPECT_EQ(current.item(), first);
  TypedCommand::stays = false;
  // The first tool is let go before the new one is clicked. As that click fails, neither is
  // current afterwards.
  EXPECT_EQ(current.Put(failing), E_FAIL);
  EXPECT_FALSE(current.tool());  // the plain pointer
  EXPECT_EQ(calls, u"click deactivate deactivate click ");
  // A menu is no tool.
  EXPECT_EQ(current.Put(Find(kMenu)), E_INVALIDARG);
}

// ---- extensions

class Started final : public com::Object<Started, IHostExtension, IHostExtensionConfig> {
 public:
  HRESULT get_Name(BSTR* Name) override { return com::CopyText(u"Started", Name); }
  HRESULT Startup(VARIANT*) override {
    // Looks for itself while it is still starting. "found" proves that the list enters an
    // extension before it calls Startup, and "on" or "off" shows which state it had been given by
    // then.
    calls += list->Find(kCommand) ? u"found " : u"lost ";
    calls += state_ == hostExtensionDisabled ? u"off " : u"on ";
    return S_OK;
  }
  HRESULT Shutdown() override {
    calls += u"end ";
    return S_OK;
  }
  HRESULT get_ProductName(BSTR*) override { return E_NOTIMPL; }
  HRESULT get_Description(BSTR*) override { return E_NOTIMPL; }
  HRESULT get_State(HostExtensionState* State) override { return com::Answer(state_, State); }
  HRESULT put_State(HostExtensionState State) override {
    state_ = State;
    return S_OK;
  }
  // Startup uses this pointer, so it has to be set before the list starts.
  static inline ExtensionList* list = nullptr;

 private:
  HostExtensionState state_ = hostExtensionEnabled;
};

class Failing final : public com::Object<Failing, IHostExtension> {
 public:
  HRESULT get_Name(BSTR* Name) override { return com::CopyText(u"Failing", Name); }
  HRESULT Startup(VARIANT*) override { return E_FAIL; }
  // The word must not appear in calls: an extension whose start failed isn't shut down.
  HRESULT Shutdown() override {
    calls += u"never ";
    return S_OK;
  }
};

TEST(Extensions, AreFoundFromTheirOwnStartToTheirEnd) {
  static const com::Library library = {.classes = {com::Class<Started>(kCommand, u"").In({kExtensions}),
                                                   com::Class<Failing>(kMenu, u"").In({kExtensions})}};
  Serve(library);
  calls.clear();
  const os::RegistryKey settings(HKEY_CURRENT_USER, u"Software\\Test");
  ExtensionList list(settings);
  Started::list = &list;
  std::vector<std::u16string> reports;
  auto report = [&](const std::u16string& message) { reports.push_back(message); };
  list.Start(kExtensions, nullptr, report);
  // The failed start is reported with the extension's name and the code of E_FAIL, and the next
  // check shows that it didn't become a member.
  EXPECT_EQ(reports, std::vector<std::u16string>{u"Failing: Error 0x80004005."});
  ASSERT_EQ(list.members().size(), 1u);
  EXPECT_EQ(list.SetState(list.members()[0], hostExtensionDisabled), S_OK);
  list.Shutdown();
  // A second list on the same registry key plays the next run of the program. A new Started begins
  // enabled, so "off" in its log can come only from the state that SetState stored.
  ExtensionList next(settings);
  Started::list = &next;
  next.Start(kExtensions, nullptr, report);
  next.Shutdown();
  EXPECT_EQ(calls, u"found on end found off end ");
}

// ---- undo

class Step final : public com::Object<Step, IHostOperation> {
 public:
  HRESULT get_MenuString(BSTR* Text) override { return com::CopyText(u"Step", Text); }
  HRESULT get_CanUndo(VARIANT_BOOL* CanUndo) override { return com::Answer(VARIANT_TRUE, CanUndo); }
  HRESULT get_CanRedo(VARIANT_BOOL* CanRedo) override { return com::Answer(VARIANT_TRUE, CanRedo); }
  HRESULT Do() override { return result; }
  HRESULT Undo() override { return result; }
  HRESULT Redo() override { return result; }
  // Do, Undo and Redo return this, so a test can let a step fail at a chosen moment.
  HRESULT result = S_OK;
};

TEST(OperationStack, KeepsWhatSucceededInOrder) {
  const auto stack = com::Make<OperationStack>();
  const auto first = com::Make<Step>(), second = com::Make<Step>();
  // Gives the operation that would be undone next, which shows the top of the stack without
  // changing it.
  auto undo = [&] {
    com::Ref<IHostOperation> operation;
    EXPECT_EQ(stack->get_UndoOperation(operation.Out()), S_OK);
    return operation;
  };
  EXPECT_EQ(stack->Undo(), S_FALSE);
  EXPECT_EQ(stack->Do(first), S_OK);
  second->result = E_FAIL;
  // Work that failed isn't entered, so first is still on top.
  EXPECT_EQ(stack->Do(second), E_FAIL);
  EXPECT_EQ(undo(), first);
  second->result = S_OK;
  EXPECT_EQ(stack->Do(second), S_OK);
  second->result = E_FAIL;
  EXPECT_EQ(stack->Undo(), E_FAIL);
  EXPECT_EQ(undo(), second);  // still to be undone
  second->result = S_OK;
  EXPECT_EQ(stack->Undo(), S_OK);
  EXPECT_EQ(undo(), first);
  EXPECT_EQ(stack->Redo(), S_OK);
  // Puts second back among the steps to be redone, so that the new work after it has something to
  // drop.
  EXPECT_EQ(stack->Undo(), S_OK);
  EXPECT_EQ(stack->Do(com::Make<Step>()), S_OK);
  EXPECT_EQ(stack->Redo(), S_FALSE);  // new work drops it
}

}  // namespace
}  // namespace host

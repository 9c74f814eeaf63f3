// How the editor treats the tools that packages bring.
#include "com/answer.h"
#include "common/editing/testing/survey_editor.h"
#include "idl/host_array.h"
#include "survey_editor/commands/command_ids.h"
#include "survey_editor/testing/installed_servers.h"
#include "ui/controls/controls.h"
#include "ui/drawing/gdi.h"

namespace survey_editor {

using namespace editor_testing;

namespace {

constexpr CLSID kTool = "{A0000000-0000-0000-0000-000000000001}"_guid;
constexpr CLSID kBrokenTool = "{A0000000-0000-0000-0000-000000000000}"_guid;

// Shared by tools and tests, because the editor makes the tools and the tests don't hold them.
// Each entry ends with a space, so the order of calls can be compared as one text.
std::u16string diary;

// Writes down what it is told, and makes points.
class RecordingTool final
    : public com::Object<RecordingTool, ISurveyEditorTool, ISurveyExplorerDetailView, IMapTool> {
 public:
  void FinalRelease() { form_.Destroy(); }
  // Keeps what the later calls need and makes the tool known to the tests. The pointer in current
  // isn't counted, so it is good for as long as the editor keeps the tool. The application must
  // already be within reach at this point.
  HRESULT Create(ISurveyEditorToolSite* Site, ISurveyEditor* Editor) override {
    site = Site;
    editor = Editor;
    current = this;
    com::Ref<IHostApplication> application;
    EXPECT_EQ(Editor->get_Parent(application.Out()), S_OK);
    EXPECT_TRUE(application);
    return Note(u"Create");
  }
  HRESULT put_ReadOnly(VARIANT_BOOL ReadOnly) override { return Note(ReadOnly ? u"ReadOnly" : u"Editable"); }
  // A call that is told to fail leaves no entry in the diary.
  HRESULT Init() override { return failing == u"Init" ? E_FAIL : Note(u"Init"); }
  HRESULT Shutdown() override { return Note(u"Shutdown"); }
  HRESULT Refresh() override { return Note(u"Refresh"); }
  HRESULT get_ObjectName(BSTR* ObjectName) override { return com::CopyText(u"Recorded point", ObjectName); }
  HRESULT SupportsNewObject(VARIANT_BOOL* Supports) override { return com::Answer(VARIANT_TRUE, Supports); }
  // Takes points and nothing else, so other objects have to be shown in some other way.
  HRESULT CanHandle(ISurveyObject* Object, VARIANT_BOOL* CanHandle) override {
    *CanHandle = com::Query<ISurveyPoint>(Object) ? VARIANT_TRUE : VARIANT_FALSE;
    return S_OK;
  }
  HRESULT CanCreateNewObject(VARIANT_BOOL* CanCreate) override {
    return com::Answer(failing != u"CanCreate", CanCreate);
  }
  // Makes the point in the target survey, using the class named Point of that survey's dataset. It
  // relies on the editor kept by Create and on a target being set. The entry is written after the
  // point has been made, so a failure leaves none.
  HRESULT CreateNewObject(ISurveyObject** NewObject) override {
    com::Ref<ISurvey> survey;
    com::Ref<ISurveyDataset> dataset;
    com::Ref<ISurveyClass> points;
    com::Ref<ISurveyPoint> point;
    editor->get_TargetSurvey(survey.Out());
    survey->get_SurveyDataset(dataset.Out());
    dataset.As<ISurveyClassContainer>()->get_SurveyClassByName(com::String(u"Point").get(), points.Out());
    RETURN_IF_FAILED(points.As<ISurveyPointClass>()->NewSurveyPoint(survey, point.Out()));
    Note(u"New");
    return com::Ref<ISurveyObject>(point).CopyTo(NewObject);
  }
  HRESULT CanCreateFeature(VARIANT_BOOL* Can) override { return com::Answer(VARIANT_FALSE, Can); }
  HRESULT put_CreateFeature(VARIANT_BOOL) override { return E_NOTIMPL; }
  HRESULT get_CreateFeature(VARIANT_BOOL*) override { return E_NOTIMPL; }
  // The result pointer is cleared first, so without a result the caller gets null and S_OK, not an
  // empty array.
  HRESULT Output(IHostArray** Output) override {
    *Output = nullptr;
    if (result) {
      com::Ref<IHostArray> results;
      RETURN_IF_FAILED(com::CreateObject(CLSID_HostArray, &results));
      results->Add(result);
      results.CopyTo(Output);
    }
    return Note(u"Output");
  }

  // The failure comes before the window is made or noted. Otherwise the form is built once and
  // returned again on later calls; at 900 by 700 it is large enough to need scrolling.
  HRESULT get_hWnd(int32_t* hWnd) override {
    if (failing == u"hWnd") return E_FAIL;
    if (!form_.hwnd()) {
      form_.Create({.style = ui::WS_POPUP,
                    .rect = {0, 0, 900, 700},
                    .background = ui::GetStockObject(ui::WHITE_BRUSH)});
      field = ui::CreateWindow({.base = u"Edit",
                                .style = ui::WS_CHILD | ui::WS_VISIBLE,
                                .rect = {5, 5, 100, 25},
                                .parent = form_.hwnd()});
    }
    *hWnd = static_cast<int32_t>(form_.hwnd());
    return Note(u"hWnd");
  }
  HRESULT GetInitialSize(int32_t* Width, int32_t* Height) override {
    *Width = 900;
    *Height = 700;
    return S_OK;
  }
  // Needs the field, which get_hWnd makes, so the window must have been asked for before.
  HRESULT SetFocusFromContext(VARIANT_BOOL* Success) override {
    ui::SetFocus(field);
    *Success = VARIANT_TRUE;
    return Note(u"Focus");
  }
  // Claims N and the key Ctrl, but writes down whatever arrives, with its modifiers. Alt+N is
  // noted as Key78+4, since N has the code 78 and Alt counts as 4.
  HRESULT TranslateMnemonic(int32_t KeyCode, int32_t Modifiers, VARIANT_BOOL* Handled) override {
    *Handled = KeyCode == 'N' || KeyCode == ui::VK_CONTROL ? VARIANT_TRUE : VARIANT_FALSE;
    return Note(u"Key" + os::FromUtf8(std::to_string(KeyCode) + "+" + std::to_string(Modifiers)));
  }
  HRESULT HasSelection(VARIANT_BOOL*) override { return E_NOTIMPL; }
  HRESULT get_Selection(IResultSetDef**) override { return E_NOTIMPL; }

  HRESULT GetMapToolCategory(BSTR*, int32_t* Priority) override { return com::Answer(0, Priority); }
  HRESULT GetMapToolPriority(int32_t* Priority) override { return com::Answer(0, Priority); }
  HRESULT Activate() override { return Note(u"Activate"); }
  HRESULT Deactivate(VARIANT_BOOL*) override { return Note(u"Deactivate"); }
  HRESULT get_AccelKeyCount(int32_t* Count) override { return com::Answer(0, Count); }
  HRESULT GetAccelKey(int32_t, int32_t*, int32_t*) override { return E_NOTIMPL; }
  HRESULT get_Bitmap(uint32_t*) override { return E_NOTIMPL; }
  HRESULT get_Cursor(uint32_t*) override { return E_NOTIMPL; }
  HRESULT OnMouseDown(int32_t, int32_t, int32_t, int32_t) override { return Note(u"MouseDown"); }
  HRESULT OnMouseMove(int32_t, int32_t, int32_t, int32_t) override { return E_NOTIMPL; }
  HRESULT OnMouseUp(int32_t, int32_t, int32_t, int32_t) override { return E_NOTIMPL; }
  HRESULT OnDblClick() override { return E_NOTIMPL; }
  HRESULT OnKeyDown(int32_t, int32_t) override { return E_NOTIMPL; }
  HRESULT OnKeyUp(int32_t, int32_t) override { return E_NOTIMPL; }
  HRESULT OnContextMenu(int32_t, int32_t, VARIANT_BOOL*) override { return E_NOTIMPL; }
  HRESULT Refresh(uint32_t) override { return S_OK; }

  static inline RecordingTool* current = nullptr;
  // Names the call that shall fail. The view doesn't own its text, so it must be given literals or
  // something else that lives long enough.
  std::u16string_view failing;
  com::Ref<ISurveyEditorToolSite> site;
  com::Ref<ISurveyEditor> editor;
  ui::HWND field = 0;
  com::Ref<IUnknown> result;

 private:
  HRESULT Note(const std::u16string& text) {
    diary += text + u" ";
    return S_OK;
  }
  ui::Window form_;
};

// Is registered among the tools but offers none of their interfaces. The editor meets it in every
// ToolTest and must get along without it.
class BrokenTool final : public com::Object<BrokenTool, IUnknown> {};

struct ToolTest : EditorTest {
  // The diary is global and would otherwise begin with the entries of the test before, such as the
  // last Shutdown.
  ToolTest() {
    static const com::Library tools = {
        .classes = {com::Class<RecordingTool>(kTool, u"Test.RecordingTool.1").In({CATID_SurveyEditorTools}),
                    com::Class<BrokenTool>(kBrokenTool, u"Test.BrokenTool.1").In({CATID_SurveyEditorTools})}};
    ForgetServers(CATID_SurveyEditorTools);
    host::testing::Serve(tools);
    diary.clear();
  }
  void ShowPoints() {
    const auto definition = New<IMultiObjectResultSetDef>(CLSID_MultiObjectResultSetDef);
    CHECK_OK(definition->AddDef(nullptr, Class<ISurveyClass>(u"Point"), nullptr, nullptr, VARIANT_FALSE));
    CHECK_OK(editor->NewResultSet(nullptr, definition, voskSurveyRSViewDetail, nullptr));
  }
  // Lets the editor finish what it has put off until it is idle, then returns the entries and
  // empties the diary. Reading the diary directly shows what happened before that.
  std::u16string Take() {
    driver.Idle();
    return std::exchange(diary, {});
  }
};

// The tool isn't made until the explorer opens. Another object gets the same tool: its output is
// fetched before Shutdown, and then it is set up again without Create. Starting to edit changes
// the read-only state and nothing else.
TEST_F(ToolTest, AToolLivesAsLongAsTheEditorAndIsSetUpForEachObject) {
  NewPoint(u"A");
  NewPoint(u"B");
  ShowPoints();
  EXPECT_EQ(Take(), u"");
  ASSERT_EQ(explorer->Open(), S_OK);
  EXPECT_EQ(Take(), u"Create hWnd ReadOnly Init Focus ");
  ASSERT_EQ(editor->ActivateObject(1), S_OK);
  EXPECT_EQ(Take(), u"Output Shutdown hWnd ReadOnly Init ");
  StartEditing();
  EXPECT_EQ(Take(), u"Editable ");
  int32_t form = 0, again = 0;
  // The test's own call writes the first hWnd of the next entries; likewise the last hWnd after
  // reopening comes from the test.
  RecordingTool::current->get_hWnd(&form);
  ASSERT_EQ(explorer->Close(), S_OK);
  EXPECT_EQ(Take(), u"hWnd Output Shutdown ");
  EXPECT_TRUE(ui::IsWindow(static_cast<ui::HWND>(form))) << "it has outlived the explorer's window";
  ASSERT_EQ(explorer->Open(), S_OK);
  RecordingTool::current->get_hWnd(&again);
  EXPECT_EQ(form, again);
  EXPECT_EQ(Take(), u"hWnd Editable Init Focus hWnd ");
}

TEST_F(ToolTest, NewSaysWhyItIsGrey) {
  Ref<IHostMenuItemFacet> facet;
  ASSERT_EQ(com::CreateObject(CLSID_NewObjectCommand, &facet), S_OK);
  const auto command = facet.As<IHostCommand>();
  ASSERT_EQ(command->OnCreate(static_cast<IHostApplication*>(application.get())), S_OK);
  ASSERT_EQ(facet->put_SubType(0), S_OK);
  // Asks the command anew each time, since its message depends on the state at that moment.
  const auto says = [&](std::u16string_view words) {
    String message;
    EXPECT_EQ(command->get_Message(message.Out()), S_OK);
    return message.view().find(words) != message.view().npos;
  };
  EXPECT_TRUE(says(u"Start Editing"));
  StartEditing();
  EXPECT_TRUE(says(u"Create a survey object"));
  // The explorer was never opened, yet the tool exists by now: the command has to ask it whether
  // it can make an object.
  RecordingTool::current->failing = u"CanCreate";
  EXPECT_TRUE(says(u"lacks this data type"));
}

// Its form could still show the last object.
TEST_F(ToolTest, WhatAToolCannotShowIsListed) {
  NewPoint(u"A");
  ShowPoints();
  ASSERT_EQ(explorer->Open(), S_OK);
  // First Init fails, then the window, and in the last round nothing does. The same object is
  // activated each time, so an earlier failure must not keep the tool from being used again.
  for (const char16_t* const call : {u"Init", u"hWnd", u""}) {
    RecordingTool::current->failing = call;
    ASSERT_EQ(editor->ActivateObject(0), S_OK);
    driver.Idle();
    Ref<ISurveyEditorTool> tool;
    ASSERT_EQ(editor->get_ActiveTool(tool.Out()), S_OK);
    const bool works = *call == 0;
    // When the tool fails, another one takes its place. There is an active tool in every round,
    // and the form of the failed one is hidden.
    EXPECT_EQ(com::SameObject(tool, static_cast<ISurveyEditorTool*>(RecordingTool::current)), works);
    EXPECT_TRUE(tool);
    EXPECT_EQ(ui::IsWindowVisible(RecordingTool::current->field), works);
  }
}

TEST_F(ToolTest, CompletedObjectsAreFollowedByTheNext) {
  StartEditing();
  NewPoint(u"A");
  ShowPoints();
  ASSERT_EQ(explorer->Open(), S_OK);
  Take();
  ASSERT_EQ(RecordingTool::current->site->Completed(), S_OK);
  // Read without Take, which would let the editor go idle. Completed is called by the tool itself,
  // so it must not be shut down before that call has returned.
  EXPECT_EQ(diary, u"") << "the tool is still at work";
  // The next point is made before the finished one is put away, and it comes up in the same form,
  // which gets the focus again.
  EXPECT_EQ(Take(), u"New Output Shutdown hWnd Editable Init Focus ");
  Ref<ISurveyObject> object;
  VARIANT_BOOL isNew = VARIANT_FALSE;
  ASSERT_EQ(editor->get_ActiveObject(object.Out()), S_OK);
  EXPECT_EQ(object->IsNew(&isNew), S_OK);
  EXPECT_TRUE(isNew);
}

struct Elsewhere : PackageDataset {
  // Serves as a second dataset beside the fixture's own. Create is static because it runs before
  // the base class has been constructed.
  Elsewhere() : PackageDataset({CLSID_PointModel}, 26943, Create()) {}
  static Ref<IHostWorkspace> Create() {
    Ref<IHostWorkspace> made;
    EXPECT_EQ(New<IHostWorkspaceFactory>(CLSID_HostLocalWorkspaceFactory)
                  ->Create(FilePath(u"elsewhere.gdb").get(), nullptr, made.Out()),
              S_OK);
    return made;
  }
  // The test base class leaves this pure virtual; without a body the struct couldn't be used as a
  // plain variable.
  void TestBody() override {}
};

// What is typed there couldn't be stored.
TEST_F(ToolTest, ObjectsOfAnotherWorkspaceAreReadOnly) {
  Elsewhere other;
  const Ref<ISurveyObject> point = other.NewPoint(u"A").As<ISurveyObject>();
  ASSERT_EQ(application->document().map()->AddLayer(com::Make<TestSurveyLayer>(other.dataset.get()), 1),
            S_OK);
  // The session is for the fixture's workspace and not for the one of the point. Hence ReadOnly
  // below, although editing is on.
  StartEditing();
  const auto definition = New<ISingleObjectResultSetDef>(CLSID_SingleObjectResultSetDef);
  ASSERT_EQ(definition->SetObject(nullptr, point), S_OK);
  ASSERT_EQ(editor->NewResultSet(nullptr, definition, voskSurveyRSViewDetail, nullptr), S_OK);
  ASSERT_EQ(explorer->Open(), S_OK);
  EXPECT_EQ(Take(), u"Create hWnd ReadOnly Init Focus ");
}

// A colleague's data lie above.
TEST_F(ToolTest, SearchesBeginInTheEditedWorkspace) {
  const Elsewhere other;
  const auto theirs = com::Make<TestSurveyLayer>(other.dataset.get());
  theirs->put_Name(String(u"Anna").get());
  ASSERT_EQ(application->document().map()->AddLayer(theirs, 0), S_OK);
  StartEditing();
  ASSERT_EQ(explorer->Open(), S_OK);
  driver.Idle();
  ui::SendMessage(ui::GetParent(ui::GetFocus()), ui::WM_COMMAND, 5);  // the button with the lens
  const ui::HWND layers = driver.Control(100);
  // The other layer lies on top, yet the box starts with the layer of the edited workspace. One
  // step down reaches the other, so it can still be chosen.
  EXPECT_EQ(ui::GetWindowText(layers), u"Surveys");
  driver.Click(layers);
  driver.Key(ui::VK_DOWN);
  driver.Key(ui::VK_RETURN);
  EXPECT_EQ(ui::GetWindowText(layers), u"Anna");
}

// A form waits for clicks at once. Later ones of the same kind leave the user his own tool.
TEST_F(ToolTest, NewObjectsTakeTheMapToolInHand) {
  StartEditing();
  Ref<IHostMenuItemFacet> command;
  ASSERT_EQ(com::CreateObject(CLSID_NewObjectCommand, &command), S_OK);
  ASSERT_EQ(command.As<IHostCommand>()->OnCreate(static_cast<IHostApplication*>(application.get())), S_OK);
  ASSERT_EQ(command->put_SubType(0), S_OK);
  // One click makes the tool and the object, opens the form and hands over the map: Activate comes
  // last, when the tool has been set up.
  ASSERT_EQ(command.As<IHostCommand>()->OnClick(), S_OK);
  EXPECT_EQ(Take(), u"Create New hWnd Editable Init Focus Activate ");
  EXPECT_EQ(ui::GetFocus(), RecordingTool::current->field);
  EXPECT_TRUE(application->parts().tool.tool());

  // Stands for a user who has picked up another map tool. The next object then goes through the
  // same steps without Activate, and the map is left without the tool.
  application->parts().tool.Deactivate();
  ASSERT_EQ(RecordingTool::current->site->Completed(), S_OK);
  EXPECT_EQ(Take(), u"Deactivate New Output Shutdown hWnd Editable Init Focus ");
  EXPECT_FALSE(application->parts().tool.tool());
}

// Points lead from one computation to the next only within their project; selected ones always do.
TEST_F(ToolTest, ResultsOfAnotherProjectAreNoInput) {
  const Ref<ISurvey> bridges = NewSurvey(u"Bridges");
  const Ref<IKVPoint> result = NewPoint(u"A");
  ShowPoints();
  StartEditing();
  ASSERT_EQ(explorer->Open(), S_OK);
  // The point belongs to the fixture's survey. Activating the object again makes the editor fetch
  // the output, and with it this point.
  RecordingTool::current->result = result;
  ASSERT_EQ(editor->ActivateObject(0), S_OK);
  const auto inputs = [&] {
    Ref<IHostArray> input;
    int32_t count = -1;
    EXPECT_EQ(RecordingTool::current->site->Input(input.Out()), S_OK);
    input->get_Count(&count);
    return count;
  };
  EXPECT_EQ(inputs(), 1);
  // The results are kept and filtered by the target when they are asked for: none for the other
  // project, and the same one again after switching back.
  ASSERT_EQ(editor->putref_TargetSurvey(bridges), S_OK);
  EXPECT_EQ(inputs(), 0);
  ASSERT_EQ(editor->putref_TargetSurvey(survey), S_OK);
  EXPECT_EQ(inputs(), 1);
  // The tool's own reference goes first, then the session and the document, so that just the
  // editor's could be left over.
  RecordingTool::current->result.Reset();
  EXPECT_EQ(application->editor().StopEditing(VARIANT_TRUE), S_OK);
  EXPECT_EQ(application->document().New(), S_OK);
  // Release returns the references that remain. One is the variable in this test; a higher number
  // would mean that somebody still holds the point.
  result->AddRef();
  EXPECT_EQ(result->Release(), 1u) << "else it keeps its workspace open";
}

TEST_F(ToolTest, AccessKeysReachTheToolFirst) {
  NewPoint(u"A");
  ShowPoints();
  ASSERT_EQ(explorer->Open(), S_OK);
  Take();
  driver.Key('N', {ui::VK_MENU});
  EXPECT_EQ(Take(), u"Key78+4 ");
  // The focus needn't be in the form: from the tree the access key goes to the tool as well.
  ui::SetFocus(Visible(u"SysTreeView32"));  // of the explorer, beside the form
  driver.Key('N', {ui::VK_MENU});
  EXPECT_EQ(Take(), u"Key78+4 ");
  const ui::HWND pane = ui::GetParent(Visible(u"SysTreeView32"));
  // The button opens the search and then closes it again. Take drops what the switching wrote, so
  // the check sees nothing but the key, which is pressed while the search is open.
  for (const bool searches : {true, false}) {
    ui::SendMessage(pane, ui::WM_COMMAND, 5);  // the button with the lens
    Take();
    if (searches) driver.Key('N', {ui::VK_MENU});
    EXPECT_EQ(Take(), u"") << "the form is hidden";
  }
  ui::SetFocus(RecordingTool::current->field);
  driver.Key('C', {ui::VK_CONTROL});  // copies, and isn't the key Ctrl
  EXPECT_EQ(Take(), u"");
  // Ctrl pressed and released by itself does reach the tool, as code 17 without modifiers.
  driver.Key(ui::VK_CONTROL);
  EXPECT_EQ(Take(), u"Key17+0 ");
  // While tracking is suspended, even the key that the tool has just received must stay away from
  // it.
  ASSERT_EQ(explorer->SuspendAcceleratorTracking(VARIANT_TRUE), S_OK);
  driver.Key(ui::VK_CONTROL);
  EXPECT_EQ(Take(), u"");
}

TEST_F(ToolTest, WhoTypesSeesHisField) {
  NewPoint(u"A");
  ShowPoints();
  ASSERT_EQ(explorer->Open(), S_OK);
  // The field's parent is the form, and the form's parent is the area that scrolls it.
  const ui::HWND field = RecordingTool::current->field, area = ui::GetParent(ui::GetParent(field));
  const auto inSight = [&] { return ui::GetWindowRect(area).Contains(ui::GetWindowRect(field)); };
  ui::SetFocus(field);
  // The field sits at the top of a form 700 high, so scrolling to the bottom takes it out of
  // sight. Typing must bring it back.
  ui::SendMessage(area, ui::WM_VSCROLL, ui::SB_BOTTOM);
  EXPECT_FALSE(inSight());
  driver.Type(u"7");
  EXPECT_TRUE(inSight());
}

// Nobody would see what changes there.
TEST_F(ToolTest, AFormThatTheSearchCoversTakesNothing) {
  NewPoint(u"A");
  ShowPoints();
  ASSERT_EQ(explorer->Open(), S_OK);
  Ref<IHostTool> onMap;
  ASSERT_EQ(com::CreateObject(CLSID_MapToolCommand, &onMap), S_OK);
  ASSERT_EQ(onMap.As<IHostCommand>()->OnCreate(static_cast<IHostApplication*>(application.get())), S_OK);
  const ui::HWND pane = ui::GetParent(Visible(u"SysTreeView32")), field = RecordingTool::current->field;
  // Open, closed, open: the middle round shows that clicks arrive again once the search is gone,
  // and the last leaves the form covered for the check after the loop.
  for (const bool searches : {true, false, true}) {
    ui::SendMessage(pane, ui::WM_COMMAND, 5);  // the button with the lens
    Take();
    // The click is accepted with S_OK either way; the diary tells whether it got as far as the
    // tool.
    EXPECT_EQ(onMap->OnMouseDown(1, 0, 10, 10), S_OK);
    EXPECT_EQ(Take(), searches ? u"" : u"MouseDown ");
    EXPECT_EQ(ui::IsWindowVisible(field), !searches);
    EXPECT_EQ(ui::GetFocus() == field, !searches);
  }
  // Setting the focus to a field in the covered form must uncover it, or the user would type into
  // something he can't see.
  ui::SetFocus(field);  // as an undo may
  EXPECT_TRUE(ui::IsWindowVisible(field));
}

}  // namespace
}  // namespace survey_editor

// The survey editor in a running map editor, with points in a survey dataset on its map.
#pragma once

#include <set>

#include "com/answer.h"
#include "common/packages/testing/package_dataset.h"
#include "host/application/map_application.h"
#include "host/testing/test_map.h"
#include "idl/layerhost.h"
#include "idl/sheetbox.h"
#include "idl/survey_editor.h"
#include "os/text.h"
#include "ui/windows/driver.h"

namespace editor_testing {

using namespace package_testing;

// Shows all surveys of a dataset, and draws nothing.
class TestSurveyLayer final : public com::Object<TestSurveyLayer, IHostLayer, ISurveyLayer> {
 public:
  // com::Make hands its arguments on to here. The reference keeps the dataset alive for as long as
  // the layer exists.
  HRESULT FinalConstruct(ISurveyDataset* dataset) {
    dataset_ = dataset;
    return S_OK;
  }
  HRESULT get_SurveyDataset(ISurveyDataset** SurveyDataset) override {
    return dataset_.CopyTo(SurveyDataset);
  }
  // As it shows all surveys, there is no list of them to keep, and get_Surveys can do without an
  // answer.
  HRESULT get_ShowAllSurveys(VARIANT_BOOL* ShowAll) override { return com::Answer(VARIANT_TRUE, ShowAll); }
  HRESULT get_Valid(VARIANT_BOOL* Valid) override { return com::Answer(VARIANT_TRUE, Valid); }
  HRESULT get_Visible(VARIANT_BOOL* Visible) override { return com::Answer(VARIANT_TRUE, Visible); }

  // Where the layer has nothing to tell, E_NOTIMPL says so to the caller, instead of a made-up
  // value that a test might come to rest on.
  HRESULT get_Surveys(IEnumSurvey**) override { return E_NOTIMPL; }
  HRESULT put_Surveys(IEnumSurvey*) override { return E_NOTIMPL; }
  HRESULT put_ShowAllSurveys(VARIANT_BOOL) override { return E_NOTIMPL; }
  HRESULT AddSurvey(ISurvey*) override { return E_NOTIMPL; }
  HRESULT RemoveSurvey(ISurvey*) override { return E_NOTIMPL; }
  HRESULT get_SubLayerCount(int32_t* Count) override { return com::Answer(0, Count); }
  HRESULT GetSubLayer(int32_t, ISurveySubLayer**, VARIANT_BOOL*) override { return E_NOTIMPL; }
  HRESULT AddSubLayer(ISurveySubLayer*, VARIANT_BOOL) override { return E_NOTIMPL; }
  HRESULT InsertSubLayer(int32_t, ISurveySubLayer*, VARIANT_BOOL) override { return E_NOTIMPL; }
  HRESULT DeleteSubLayer(ISurveySubLayer*) override { return E_NOTIMPL; }
  HRESULT ClearSubLayers() override { return E_NOTIMPL; }
  HRESULT put_Selectable(VARIANT_BOOL) override { return E_NOTIMPL; }
  HRESULT get_Selectable(VARIANT_BOOL*) override { return E_NOTIMPL; }
  // Succeeds without doing anything, since there is no drawing to bring up to date.
  HRESULT DrawingPropsChanged() override { return S_OK; }
  HRESULT get_Name(BSTR* Name) override { return name_.CopyTo(Name); }
  HRESULT put_Name(BSTR Name) override {
    name_ = com::View(Name);
    return S_OK;
  }
  HRESULT get_AreaOfInterest(IHostEnvelope** Area) override { return com::Answer(nullptr, Area); }
  HRESULT get_MinimumScale(double*) override { return E_NOTIMPL; }
  HRESULT put_MinimumScale(double) override { return E_NOTIMPL; }
  HRESULT get_MaximumScale(double*) override { return E_NOTIMPL; }
  HRESULT put_MaximumScale(double) override { return E_NOTIMPL; }
  HRESULT put_Visible(VARIANT_BOOL) override { return E_NOTIMPL; }
  HRESULT get_ShowTips(VARIANT_BOOL*) override { return E_NOTIMPL; }
  HRESULT put_ShowTips(VARIANT_BOOL) override { return E_NOTIMPL; }
  HRESULT get_TipText(double, double, double, BSTR*) override { return E_NOTIMPL; }
  HRESULT get_Cached(VARIANT_BOOL*) override { return E_NOTIMPL; }
  HRESULT put_Cached(VARIANT_BOOL) override { return E_NOTIMPL; }
  // No phases, in keeping with the empty Draw below.
  HRESULT get_SupportedDrawPhases(int32_t* Phases) override { return com::Answer(0, Phases); }
  // Accepted and forgotten: a layer that draws nothing has no use for the map's reference.
  HRESULT putref_SpatialReference(IHostSpatialReference*) override { return S_OK; }
  HRESULT Draw(HostDrawPhase, IHostDisplay*, IHostCancelTracker*) override { return S_OK; }

 private:
  com::Ref<ISurveyDataset> dataset_;
  com::String name_{u"Surveys"};
};

// A window with one pane, which fills it.
class TestShell final : public host::Shell {
 public:
  TestShell() {
    // The window has to be visible, because IsWindowVisible, which IsPaneShown and Visible rely
    // on, is false for a child whose parent is hidden. WS_CLIPCHILDREN keeps the background from
    // being painted over the pane.
    window_.Create({.text = u"Map",
                    .style = ui::WS_OVERLAPPED | ui::WS_CAPTION | ui::WS_VISIBLE | ui::WS_CLIPCHILDREN,
                    .rect = {10, 10, 760, 440},
                    .background = ui::GetSysColorBrush(ui::COLOR_APPWORKSPACE)});
  }
  // The interfaces carry window handles as 32-bit numbers. Windows uses no more than that of a
  // handle, so the cast loses nothing, and the methods below cast back.
  int32_t Window() const override { return static_cast<int32_t>(window_.hwnd()); }
  void ShowMessage(std::u16string_view text) override { message = text; }
  // What is reported here fails the running test, while a message for the status bar is only kept,
  // so that the test can compare it.
  void Report(std::u16string_view text) override { ADD_FAILURE() << os::ToUtf8(text); }
  // Side, title and owner don't matter with a single pane. It gets the client area as it is at
  // this moment; a second pane would cover the first.
  HRESULT AddPane(std::u16string_view, int32_t window, HostPaneSide, IHostPaneOwner*) override {
    return ui::MoveWindow(static_cast<ui::HWND>(window), ui::GetClientRect(window_.hwnd())) ? S_OK : E_FAIL;
  }
  HRESULT RemovePane(int32_t) override { return S_OK; }
  HRESULT ShowPane(int32_t window, bool show) override {
    ui::ShowWindow(static_cast<ui::HWND>(window), show ? ui::SW_SHOW : ui::SW_HIDE);
    return S_OK;
  }
  bool IsPaneShown(int32_t window) const override {
    return ui::IsWindowVisible(static_cast<ui::HWND>(window));
  }
  void ToolChanged() override {}
  com::Ref<IHostContentsView> ContentsView() override { return nullptr; }
  // Bars have no window here; being shown just means being in the set. The casts to void give both
  // branches one type, since insert returns a pair and erase a count.
  void ShowBar(host::Bar* bar, bool show) override {
    show ? void(shown_.insert(bar)) : void(shown_.erase(bar));
  }
  bool IsShown(host::Bar* bar) override { return shown_.contains(bar); }

  std::u16string message;  // in the status bar

 private:
  std::set<host::Bar*> shown_;
  ui::Window window_;
};

constexpr int kOK = 201, kCancel = 202;  // of sheets

// The map editor with the survey editor in it, and a layer that shows the dataset.
struct RunningEditor {
  explicit RunningEditor(const Ref<ISurveyDataset>& dataset) {
    // Offered before Start, so that the application finds a class for its map. Static, so that the
    // list outlives the single fixture.
    static const com::Library map = {.classes = {com::Class<host::testing::TestMap>(CLSID_HostMap, u"")}};
    com::OfferClasses(map);
    EXPECT_EQ(dataset->GetWorkspace(editWorkspace.Out()), S_OK);
    EXPECT_EQ(application->Start(&shell), S_OK);
    // The extensions are there only once the application has started. The three references lead to
    // the same editor by different interfaces.
    editor = Extension<ISurveyEditor>(CLSID_SurveyEditor);
    sketch = editor.As<ISurveyEditorSketch>();
    explorer = editor.As<ISurveyExplorer>();
    layer = com::Make<TestSurveyLayer>(dataset.get());
    // Comes last, so that the editor is already running when its dataset arrives on the map.
    EXPECT_EQ(application->document().map()->AddLayer(layer, 0), S_OK);
  }
  ~RunningEditor() {
    // The references to the editor go before End, so that they don't keep it alive beyond the
    // application's shutdown. The remaining members are released after this body.
    editor.Reset();
    sketch.Reset();
    explorer.Reset();
    application->End();
  }

  // Takes two steps: the application knows the survey extension, and that one is itself a manager,
  // in which the editor and its companions are found by their class ID.
  template <class I>
  Ref<I> Extension(const CLSID& clsid) {
    const Ref<IHostExtensionManager> door =
        application->ExtensionOf(CLSID_CorvaneSurveyExtension).As<IHostExtensionManager>();
    Ref<IHostExtension> found;
    EXPECT_EQ(door->FindExtension(Variant(host::testing::Identifier(clsid).get()), found.Out()), S_OK);
    return found.As<I>();
  }
  // Of the survey editor itself.
  template <class I>
  Ref<I> EditorExtension(const CLSID& clsid) {
    Ref<IHostExtension> found;
    EXPECT_EQ(editor.As<ISurveyEditorExtensionManager>()->FindExtension(host::testing::Identifier(clsid),
                                                                        found.Out()),
              S_OK);
    return found.As<I>();
  }
  // ASSERT_EQ returns from this function only, and works just in functions without a result. The
  // calling test goes on after a failure, though it is marked as failed.
  void StartEditing() { ASSERT_EQ(application->editor().StartEditing(editWorkspace), S_OK); }
  voskSurveyEditState State() {
    voskSurveyEditState state{};
    EXPECT_EQ(editor->get_EditState(&state), S_OK);
    return state;
  }
  // Empty if there is no target survey. That still has to be a success with a null target, since
  // any other result fails the test.
  std::u16string Target() {
    Ref<ISurvey> target;
    String name;
    EXPECT_EQ(editor->get_TargetSurvey(target.Out()), S_OK);
    if (target) target->GetName(name.Out());
    return name.str();
  }
  // In the system's own sheet. False: it was cancelled.
  bool ShowPage(const CLSID& page, std::initializer_list<IUnknown*> objects) {
    const auto sheet = New<IPropertyDlg>(CLSID_PropertyDlg);
    VARIANT_BOOL ok = VARIANT_FALSE;
    for (IUnknown* object : objects) EXPECT_EQ(sheet->AddObject(object), S_OK);
    EXPECT_EQ(sheet->AppendPage(page, VARIANT_FALSE), S_OK);
    // Doesn't return before the sheet is closed, so the test must have given the driver its steps
    // before it calls ShowPage.
    EXPECT_EQ(sheet->DoModal(voskSurveyPropertyDlgTabbed, 0, String(u"Test").get(),
                             voskSurveyDlgStartupCenterScreen, 0, 0, &ok),
              S_OK);
    // Steps that are left over mean that the sheet closed before the test had done in it all that
    // it planned.
    EXPECT_EQ(driver.StepsLeft(), 0u);
    return ok != VARIANT_FALSE;
  }
  // The next unit in the options' list, or the one before.
  void ChooseUnit(voskSurveyUOMType type, ui::UINT key) {
    // `key` is an arrow key: VK_DOWN takes the next unit, VK_UP the one before.
    Ref<IHostCommandBars> bars;
    Ref<IHostFrameworkFacet> item;
    Ref<IHostCommand> options;
    application->document().get_CommandBars(bars.Out());
    ASSERT_EQ(bars->Find(Variant(host::testing::Identifier(CLSID_OptionsCommand).get()), VARIANT_TRUE,
                         VARIANT_FALSE, item.Out()),
              S_OK);
    ASSERT_EQ(item->get_Command(options.Out()), S_OK);
    // Planned before OnClick, which opens the sheet and comes back only after it is closed. The
    // click goes to the list of this type, the key moves in it, Return takes the entry and kOK
    // closes the sheet. The lists are numbered from 1000 by type, so a type with the value 3 has
    // control 1003.
    driver.Next([&] {
      driver.Click(driver.Control(1000 + type));
      driver.Key(key);
      driver.Key(ui::VK_RETURN);
      driver.Click(kOK);
    });
    ASSERT_EQ(options->OnClick(), S_OK);
    driver.Idle();
  }
  // What the document can undo and redo, "undo | redo".
  std::u16string Steps() {
    Ref<IHostOperationStack> stack;
    application->document().get_OperationStack(stack.Out());
    // The pointer to the getter lets one lambda read both directions. A direction without a step
    // gives an empty text: after a single step "Move" the result is "Move|", and once it is undone
    // "|Move".
    const auto name = [&](HRESULT (IHostOperationStack::*get)(IHostOperation**)) {
      Ref<IHostOperation> step;
      String text;
      (stack.get()->*get)(step.Out());
      if (step) step->get_MenuString(text.Out());
      return text.str();
    };
    return name(&IHostOperationStack::get_UndoOperation) + u"|" +
           name(&IHostOperationStack::get_RedoOperation);
  }
  // The first window of this class that shows.
  static ui::HWND Visible(std::u16string_view windowClass, ui::HWND parent = 0) {
    // Goes into each window before it turns to the next sibling, so a match deep inside the first
    // comes before the second itself. A hidden window is passed over with everything in it. 0
    // means that none was found.
    for (const ui::HWND window : ui::ChildWindows(parent)) {
      if (!ui::IsWindowVisible(window)) continue;
      if (ui::GetClassName(window) == windowClass) return window;
      if (const ui::HWND inside = Visible(windowClass, window)) return inside;
    }
    return 0;
  }

  ui::Driver driver;
  // Members are destroyed in reverse order, so the shell must stand before the application, which
  // was given its address in Start and may use it until its own end.
  TestShell shell;
  Ref<host::MapApplication> application = com::Make<host::MapApplication>();
  Ref<IHostWorkspace> editWorkspace;
  Ref<ISurveyEditor> editor;
  Ref<ISurveyEditorSketch> sketch;
  Ref<ISurveyExplorer> explorer;
  Ref<TestSurveyLayer> layer;
};

// The order of the bases matters: PackageDataset is built first, so `dataset` exists when
// RunningEditor takes it, and it is destroyed only after the editor has been shut down.
struct EditorTest : PackageDataset, RunningEditor {
  EditorTest() : RunningEditor(dataset) {}
};

}  // namespace editor_testing

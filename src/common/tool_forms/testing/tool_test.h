// Computations typed, clicked and looked at in the running survey editor.
#pragma once

#include "common/controls/testing/grid_text.h"
#include "common/editing/testing/survey_editor.h"
#include "idl/calcweb.h"
#include "os/locale.h"
#include "ui/dialogs/hosted_control.h"

namespace editor_testing {

// `Case` is a dataset with points.
template <class Case>
struct ToolTest : Case, RunningEditor {
  // Case is the first base, so its dataset exists when InBritain passes it on to RunningEditor.
  template <class... Args>
  explicit ToolTest(Args... args) : Case(args...), RunningEditor(InBritain(this->dataset)) {
    StartEditing();
  }

  // The user's settings count from the editor's first steps on.
  static const Ref<ISurveyDataset>& InBritain(const Ref<ISurveyDataset>& dataset) {
    os::SetUserLocale(os::Locale::Of("en-GB"));
    return dataset;
  }

  // `extension`: of the class of the new object.
  void NewInForm(const CLSID& extension) {
    // Each tool is asked for a new object, until one makes an object of the wanted class that it
    // can also handle. Anything else is let go at once, so `made` is set after the loop only if it
    // fits.
    int32_t count = 0;
    Ref<ISurveyObject> made;
    tool.Reset();
    editor->get_ToolCount(&count);
    for (int32_t i = 0; i < count && !made; ++i) {
      Ref<ISurveyEditorTool> one;
      editor->get_Tool(i, one.Out());
      one->CreateNewObject(made.Out());
      VARIANT_BOOL handles = VARIANT_FALSE;
      Ref<ISurveyClass> its;
      Ref<IHostIdentifier> id;
      if (made && SUCCEEDED(made->get_SurveyClass(its.Out()))) its->get_ExtensionClsid(id.Out());
      if (!made || common::GuidFromUID(id) != extension || FAILED(one->CanHandle(made, &handles)) || !handles)
        made.Reset();
    }
    // A failed ASSERT leaves only this function: nothing is opened, `tool` stays empty, and the
    // calling test goes on unless it looks for fatal failures.
    ASSERT_TRUE(made);
    Open(made);
  }
  void Open(ISurveyObject* object) {
    // The editor is given a result set, not an object, so the object is wrapped in one. The active
    // tool is asked for only after that, and Idle lets waiting messages run before a test looks at
    // the form.
    const auto definition = New<ISingleObjectResultSetDef>(CLSID_SingleObjectResultSetDef);
    ASSERT_EQ(definition->SetObject(String(u"Computation").get(), object), S_OK);
    ASSERT_EQ(editor->NewResultSet(nullptr, definition, voskSurveyRSViewDetail, nullptr), S_OK);
    ASSERT_EQ(explorer->Open(), S_OK);
    ASSERT_EQ(editor->get_ActiveTool(tool.Out()), S_OK);
    driver.Idle();
  }
  ui::HWND Form() {
    int32_t window = 0;
    EXPECT_EQ(tool.template As<ISurveyExplorerDetailView>()->get_hWnd(&window), S_OK);
    return static_cast<ui::HWND>(window);
  }
  // In the page in sight.
  ui::HWND Box(int id, ui::HWND in = 0) {
    // Goes down into each visible window before its next sibling. A hidden window is skipped with
    // all that lies in it, so a page behind another tab can use the same id without being found. 0
    // if there is none.
    for (const ui::HWND window : ui::ChildWindows(in ? in : Form())) {
      if (!ui::IsWindowVisible(window)) continue;
      if (ui::GetDlgCtrlID(window) == id) return window;
      if (const ui::HWND inside = Box(id, window)) return inside;
    }
    return 0;
  }
  void Type(int id, std::u16string_view text) {
    // The click gives the box the focus and Ctrl+A marks what it holds, so the new text replaces
    // the old.
    driver.Click(Box(id), {30, 8});
    driver.Key('A', {ui::VK_CONTROL});
    driver.Type(text);
  }
  std::u16string Shown(int id) {
    std::u16string text;
    // A control may hold its edit field inside. Each step down the first children overwrites the
    // text, so the innermost window's counts; without a box it stays empty.
    for (ui::HWND window = Box(id); window; window = ui::GetFirstChild(window))
      text = ui::GetWindowText(window);
    return text;
  }
  void Tab() { driver.Key(ui::VK_TAB); }
  // Alt with the letter: the access key of a tab, or of a field.
  void Turn(char16_t key) { driver.Key(key, {ui::VK_MENU}); }
  void Undo() {
    EXPECT_EQ(application->document().operations().Undo(), S_OK);
    driver.Idle();
  }
  void Redo() {
    EXPECT_EQ(application->document().operations().Redo(), S_OK);
    driver.Idle();
  }
  std::string Rows(int id, int32_t columns = 99) {
    // The grid is looked up by id in its direct parent, which may be a page deep inside the form.
    return gridworks::testing::TextOf(ui::GetDlgControl<IUltraGrid>(ui::GetParent(Box(id)), id), columns);
  }
  Ref<ISurveyObject> Active() {
    Ref<ISurveyObject> object;
    editor->get_ActiveObject(object.Out());
    return object;
  }
  voskSurveyObjectDataState State() {
    voskSurveyObjectDataState state{};
    tool.template As<IActiveObjectDataState>()->get_DataState(&state);
    return state;
  }
  // The active object, by the editor's button.
  int32_t Compute() {
    const auto button = New<IHostCommand>(CLSID_ComputeCmd);
    EXPECT_EQ(button->OnCreate(application->Unknown()), S_OK);
    EXPECT_EQ(button->OnClick(), S_OK);
    driver.Idle();
    // State 0 gives 1, state 2 gives 4.
    return 1 << State();  // a flag, as computations have it
  }
  void Save(const char* name) { driver.Picture(name, driver.Active()); }

  // Set by Open. Form, Box without a window, and State go through it, so an object has to be
  // opened before they are used.
  Ref<ISurveyEditorTool> tool;
};

}  // namespace editor_testing

/*
 * Drives the commands as a host does, through OnCreate, get_Enabled and OnClick or Execute, and
 * then looks at what they left behind: coordinates, the result set on display, the message line or
 * the network's settings. Answers to a dialog are handed to the driver before the click that opens
 * it. Tests that compute start an edit session first.
 */
#include "calcweb/resource_ids.h"
#include "calcweb/testing/network_test.h"
#include "ui/controls/controls.h"

namespace calcweb {
namespace {

struct CommandTest : NetworkTest {
  // Unlike Click, it neither asks whether the command is enabled nor runs it, so a test can look
  // at one that is disabled.
  Ref<IHostCommand> Command(const CLSID& clsid) {
    const auto command = New<IHostCommand>(clsid);
    EXPECT_EQ(command->OnCreate(application->Unknown()), S_OK);
    return command;
  }
  static bool IsEnabled(IHostCommand* command) {
    VARIANT_BOOL enabled = VARIANT_FALSE;
    return SUCCEEDED(command->get_Enabled(&enabled)) && enabled;
  }
  // Stands on the window as in a bar.
  ui::HWND ListOf(const Ref<IHostToolControl>& control) {
    int32_t window = 0;
    EXPECT_EQ(control->get_hWnd(&window), S_OK);
    const auto box = static_cast<ui::HWND>(window);
    ui::SetParent(box, static_cast<ui::HWND>(shell.Window()));
    ui::ShowWindow(box, ui::SW_SHOW);
    // The control's window is only a box around the list, which is its child with the ID 1.
    return ui::GetDlgItem(box, 1);
  }
  // The bare name, such as Roads where the list shows Demo - Roads. Empty if no survey is chosen.
  std::u16string Network() {
    Ref<ISurvey> chosen;
    String name;
    EXPECT_EQ(network->get_NetworkSurvey(chosen.Out()), S_OK);
    if (chosen) chosen->GetName(name.Out());
    return name.str();
  }
  // The number of IDs in each part of the active result set, in the order of the parts. Empty if
  // that set isn't one of several parts.
  std::vector<int32_t> Shown() {
    Ref<IResultSetDef> set;
    int32_t index = -1;
    std::vector<int32_t> sizes;
    editor->get_ActiveResultSetIndex(&index);
    editor->get_ResultSetDef(index, set.Out());
    const auto parts = set.As<IMultiObjectResultSetDef>();
    int32_t count = 0;
    if (parts) parts->get_DefCount(&count);
    for (int32_t i = 0; i < count; ++i) {
      Ref<IIDSet> ids;
      parts->GetDef(i, nullptr, nullptr, nullptr, ids.Out(), nullptr);
      ids->get_Count(&sizes.emplace_back());
    }
    return sizes;
  }
};

TEST_F(CommandTest, DatumPointsAreThoseThatNothingComputes) {
  StartEditing();
  driver.Idle();
  driver.Next([&] {
    EXPECT_EQ(driver.Text().substr(0, 54), u"The SurveyExplorer can not display any datum points,\nb");
    driver.Click(ui::IDOK);
  });
  Click(CLSID_ShowDatumPointsCmd);
  const auto a = NewPoint(u"A", 1000, 2000), b = NewPoint(u"B"), c = NewPoint(u"C"), d = NewPoint(u"D", 1, 2);
  Place(a, b);
  Place(b, c);
  Place(d, c);
  Click(CLSID_ComputeAllCmd);
  Click(CLSID_ShowDatumPointsCmd);
  // A and D. B is read by the second computation, but the first one places it. Both points are of
  // one class, hence a single part with two IDs.
  EXPECT_EQ(Shown(), std::vector<int32_t>{2});
}

TEST_F(CommandTest, SelectedComputationsAreComputed) {
  StartEditing();
  driver.Idle();
  const auto a = NewPoint(u"A", 1000, 2000), b = NewPoint(u"B"), c = NewPoint(u"C");
  const auto first = Place(a, b), second = Place(b, c);
  const auto single = New<ISingleObjectResultSetDef>(CLSID_SingleObjectResultSetDef);
  int32_t id = 0;
  // Two computations are stored by now, but without a result set on display that isn't enough to
  // enable the command.
  EXPECT_FALSE(IsEnabled(Command(CLSID_ComputeCmd)));
  EXPECT_EQ(single->SetObject(String(u"Dir-Dist").get(), second.As<ISurveyObject>()), S_OK);
  ASSERT_EQ(editor->NewResultSet(String(u"One").get(), single, voskSurveyRSViewDetail, &id), S_OK);
  Click(CLSID_ComputeSelectionCmd);
  // 1000 + 100 + 100: C gets its place from B, which has no coordinates until the first
  // computation has run. So the one that isn't selected has been computed as well.
  ExpectAt(c, 1200, 2000);
}

// Such as a cell of a list that has refused its text.
struct Refusing final : ui::Window {
  explicit Refusing(const host::Shell& shell) {
    Create({.style = ui::WS_CHILD | ui::WS_VISIBLE, .parent = static_cast<ui::HWND>(shell.Window())});
  }
  ui::LRESULT OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) override {
    // Edit controls answer this with a nonzero value while there is typing to undo.
    return message == ui::EM_CANUNDO ? 1 : Next(message, wParam, lParam);
  }
};

// Such as a form that tells which known point has moved.
struct Telling final : com::Object<Telling, IBenchwiseEvents> {
  HRESULT FinalConstruct(host::MapApplication* application) {
    application_ = application;
    return S_OK;
  }
  HRESULT NetworkSurveyChanged() override {
    return application_->put_Message(0, String(u"B has moved.").get());
  }

 private:
  // Not owned: the application has to outlive the sink, which the test takes off with Unadvise at
  // its end.
  host::MapApplication* application_ = nullptr;
};

TEST_F(CommandTest, WhoComputesWithoutWhatHeTypedIsTold) {
  StartEditing();
  driver.Idle();
  const auto computation = Place(NewPoint(u"A", 1000, 2000), NewPoint(u"B"));
  const auto single = New<ISingleObjectResultSetDef>(CLSID_SingleObjectResultSetDef);
  int32_t id = 0;
  EXPECT_EQ(single->SetObject(String(u"Dir-Dist").get(), computation.As<ISurveyObject>()), S_OK);
  ASSERT_EQ(editor->NewResultSet(String(u"One").get(), single, voskSurveyRSViewDetail, &id), S_OK);
  Click(CLSID_ComputeCmd);
  EXPECT_EQ(shell.message, u"");
  const Refusing cell(shell);
  Click(CLSID_ComputeCmd);
  EXPECT_TRUE(shell.message.starts_with(u"Computed without what was typed last"));
  uint32_t cookie = 0;
  EXPECT_EQ(com::Advise(network, com::Make<Telling>(application.get()), IBenchwiseEvents::iid, &cookie),
            S_OK);
  Click(CLSID_ComputeDependentCmd);
  // The cell still stands there, so the command has cause for its own remark again. What the sink
  // wrote during the run has to stay instead.
  EXPECT_EQ(shell.message, u"B has moved.");
  com::Unadvise(network, IBenchwiseEvents::iid, &cookie);
}

TEST_F(CommandTest, TheBoxChoosesTheNetwork) {
  NewSurvey(u"Bridges along the northern bypass, second part");
  const Ref<IHostCommand> command = Command(CLSID_SurveyNetworkCtrl);
  const ui::HWND list = ListOf(command.As<IHostToolControl>());
  EXPECT_FALSE(IsEnabled(command) || ui::IsWindowEnabled(list));
  StartEditing();
  driver.Idle();
  EXPECT_TRUE(IsEnabled(command) && ui::IsWindowEnabled(list));
  EXPECT_EQ(ui::GetWindowText(list), u"Demo - Roads");
  driver.Click(list);
  // Home goes to the first entry wherever the selection stood, so that Down arrives at the second.
  driver.Key(ui::VK_HOME);
  driver.Key(ui::VK_DOWN);
  driver.Key(ui::VK_RETURN);
  EXPECT_EQ(Network(), u"Bridges along the northern bypass, second part");
}

// The host takes the focus back, and arrow keys that come after all choose nothing.
TEST_F(CommandTest, TheBoxIsLeftWithEscape) {
  struct Completion final : com::Object<Completion, IHostCompletion> {
    HRESULT SetComplete() override {
      ++calls;
      return S_OK;
    }
    int calls = 0;
  };
  // A second survey, or the arrow keys below would have nothing else to choose.
  NewSurvey(u"Bridges");
  StartEditing();
  driver.Idle();
  const auto control = Command(CLSID_SurveyNetworkCtrl).As<IHostToolControl>();
  const auto completion = com::Make<Completion>();
  const ui::HWND list = ListOf(control);
  EXPECT_EQ(control->OnFocus(completion), S_OK);
  driver.Click(list);
  driver.Key(ui::VK_ESCAPE);
  EXPECT_EQ(completion->calls, 1);
  driver.Key(ui::VK_DOWN);
  driver.Key(ui::VK_END);
  EXPECT_EQ(ui::GetWindowText(list), u"Demo - Roads");
  EXPECT_EQ(Network(), u"Roads");
}

// The log ends with what had been computed.
TEST_F(CommandTest, ACancelledRunTellsWhatBecameOfIt) {
  VARIANT_BOOL cancel = VARIANT_TRUE;
  StartEditing();
  driver.Idle();
  Place(NewPoint(u"A", 1000, 2000), NewPoint(u"B"));
  // Failures are negative as an HRESULT. The flag is set before the start, so the run is given up
  // with nothing changed.
  EXPECT_LT(Command(CLSID_ComputeAllCmd).As<IComputationCommand>()->Execute(&cancel), 0);
  EXPECT_EQ(shell.message, u"Cancelled. Nothing has been changed.");
  cancel = VARIANT_FALSE;
  EXPECT_EQ(Command(CLSID_ComputeAllCmd).As<IComputationCommand>()->Execute(&cancel), S_OK);
  EXPECT_EQ(shell.message, u"");
}

TEST_F(CommandTest, TheEditorsToolbarComesAndGoes) {
  const auto command = Command(CLSID_SurveyEditorToolBarCommand);
  for (const VARIANT_BOOL expected : {VARIANT_FALSE, VARIANT_TRUE, VARIANT_FALSE}) {
    // Starts as true in each pass, so the false that is expected first and last has to come from
    // the command.
    VARIANT_BOOL checked = VARIANT_TRUE;
    EXPECT_EQ(command->get_Checked(&checked), S_OK);
    EXPECT_EQ(checked, expected);
    EXPECT_EQ(command->OnClick(), S_OK);
  }
}

TEST_F(CommandTest, OptionsAreKept) {
  const auto command = Command(CLSID_ComputationNetworkPropertiesCmd);
  EXPECT_TRUE(IsEnabled(command));
  driver.Next([&] {
    for (const int box : {IDC_STOP_INCOMPLETE, IDC_STOP_INCORRECT, IDC_RELEVANT_POINTS}) {
      EXPECT_TRUE(ui::IsChecked(driver.Control(box)));
    }
    driver.Click(IDC_STOP_INCORRECT);
    driver.Click(201);  // OK
  });
  EXPECT_EQ(command->OnClick(), S_OK);
  // Each starts as the opposite of what is expected, so a call that writes nothing fails the test.
  VARIANT_BOOL incomplete = VARIANT_TRUE, incorrect = VARIANT_FALSE;
  EXPECT_EQ(network->ComputeDependent(voskSurveyComputationInfoIncomplete, &incomplete), S_OK);
  EXPECT_EQ(network->ComputeDependent(voskSurveyComputationInfoIncorrect, &incorrect), S_OK);
  // Only the box for incorrect ones was cleared. SequenceRun::Take asks the same method, so what
  // depends on an incorrect computation is computed now, while what depends on an incomplete one
  // is still left out.
  EXPECT_TRUE(!incomplete && incorrect);
}

}  // namespace
}  // namespace calcweb

/*
 * Tests what a run of computations writes to the log and how the log's window leads back to the
 * objects. LogLines is tried alone, without a window; the other tests run computations in an edit
 * session, then work with the window and watch the network's selection, the editor's active object
 * or the run's cancel flag. The window has a thread of its own, so tests wait until the list has
 * as many rows as the log has lines before they click on one. Rows are given as plain numbers,
 * which follow from the fixed order of the log's lines.
 */
#include "calcweb/log/log_window.h"
#include "calcweb/reasons.h"
#include "calcweb/resource_ids.h"
#include "calcweb/runs/computation_run.h"
#include "calcweb/testing/network_test.h"
#include "common/errors.h"
#include "idl/hubkit.h"
#include "os/text.h"
#include "ui/controls/controls.h"
#include "ui/controls/list_view.h"
#include "ui/controls/tab_control.h"
#include "ui/windows/menu.h"

namespace calcweb {
namespace {

// The collection becomes the current error info before the texts are appended. Its own
// description, "Field marks", isn't among the reasons, and the text that both faces append comes
// back once, so that three texts give two reasons, in the order of their first appearance.
TEST(ReasonsTest, AreTheRecordsUnderTheNameOfAComputation) {
  com::Ref<ICreateErrorInfo> named;
  ASSERT_EQ(com::CreateObject(CLSID_ErrorInfoCollection, &named), S_OK);
  named->SetDescription(u"Field marks");
  com::SetErrorInfo(named.As<IErrorInfo>());
  ASSERT_EQ(common::AppendErrorInfo(u"", GUID_NULL, u"Global test"), S_OK);
  for (int face = 0; face < 2; ++face)
    ASSERT_EQ(common::AppendErrorInfo(u"", GUID_NULL, u"Suspicious points: 1"), S_OK);
  EXPECT_EQ(TakeReasons(), (std::vector<std::u16string>{u"Global test", u"Suspicious points: 1"}));
}

// Three times "Sort" gives two lines: the second call marks the first line as finished instead of
// adding one, and the third begins a new line. "No reason" isn't merged, since a computation
// stands between its two lines. With the empty text that makes seven lines, the computations at 2
// and 4.
TEST(LogLinesTest, TextsThatComeTwiceAreOneLine) {
  LogLines log;
  const LogObject first{4, 1}, second{4, 2};
  log.AddInfo(u"Sort");
  log.AddInfo(u"Sort");
  log.AddInfo(u"Sort");
  log.AddComputation(kIncomplete, first, u"1");
  log.AddInfo(u"No reason");
  log.AddComputation(kIncomplete, second, u"2");
  log.AddInfo(u"No reason");
  log.AddInfo({});
  std::vector<int> pictures;
  for (const LogLine& line : log.lines()) pictures.push_back(line.picture);
  EXPECT_EQ(pictures, (std::vector<int>{kTaskFinished, 0, kIncomplete, 0, kIncomplete, 0, 0}));
  EXPECT_EQ(log.FirstFailure(), 2u);
  // Objects come back in the order in which their rows were asked for. Row 0 has no object and 9
  // lies beyond the seven lines, so both drop out, and 4 and 2 give second and first.
  EXPECT_EQ(log.Selected({.rows = {0, 4, 2, 9}}), (std::vector<LogObject>{second, first}));
  log.cycle = {{.objects = {first}}, {.objects = {second, first}}};
  // Here the row numbers count cycles instead of lines: 1 is the second cycle with both of its
  // objects, while the line at 1 has none.
  EXPECT_EQ(log.Selected({.cycles = true, .rows = {1}}), (std::vector<LogObject>{second, first}));
  log.AddComputation(kCorrect, first, u"1");  // another one has given it its point
  // The line at 2 still says incomplete, but its object has a correct line since, so the first
  // failure that still holds is the one at 4.
  EXPECT_EQ(log.FirstFailure(), 4u);
}

struct LogTest : NetworkTest {
  LogTest() {
    StartEditing();
    driver.Idle();
  }
  // Looks for the title among the top-level windows, anew at each call, so that no test keeps the
  // handle of a closed window. The result is 0 while the log has no window.
  static ui::HWND Window() {
    for (const ui::HWND window : ui::ChildWindows(0)) {
      if (ui::GetWindowText(window) == u"Calcweb") return window;
    }
    return 0;
  }
  ui::HWND Item(int id) { return ui::GetDlgItem(Window(), id); }
  // More than the window has room for.
  void PlaceMany() {
    for (int i = 0; i < 20; ++i) Place(a, NewPoint(os::FromUtf8("D" + std::to_string(i)).c_str()));
  }
  // When all that was written is there.
  bool ShowsLine(std::ptrdiff_t line) {
    const ui::ListView* lines = nullptr;
    // Row positions mean something only when the list has caught up with the log. If the wait runs
    // out, `lines` may still be null or the row missing, which is why it isn't asked for a
    // rectangle then.
    const bool isThere = driver.WaitFor([&] {
      benchwise().log().Placement();  // waits for the window, which has a thread of its own
      lines = ui::FindHandler<ui::ListView>(Item(IDC_LINES));
      return lines && lines->RowCount() == std::ssize(benchwise().log().lines());
    });
    const ui::Rect row = isThere ? lines->RowRect(static_cast<int>(line)) : ui::Rect();
    // A row that is cut off at either edge doesn't count as shown.
    return isThere && row.top >= 0 && row.bottom <= ui::GetClientRect(Item(IDC_LINES)).bottom;
  }
  bool ShowsEnd() { return ShowsLine(std::ssize(benchwise().log().lines()) - 1); }
  bool Shows(int id, int rows) {
    // Callers count the rows before the wait begins, so their run must have ended by then. The
    // list is looked up in each round, as it may not exist in the first.
    return driver.WaitFor([&] {
      const auto* list = ui::FindHandler<ui::ListView>(Item(id));
      return list && ui::IsWindowVisible(Item(id)) && list->RowCount() == rows;
    });
  }

  Ref<IKVPoint> a = NewPoint(u"A", 1000, 2000), b = NewPoint(u"B"), c = NewPoint(u"C");
};

TEST_F(LogTest, LeadsToTheObjects) {
  Place(a, b);
  Place(b, c, kNone);
  Click(CLSID_ComputeAllCmd);
  ASSERT_TRUE(Shows(IDC_LINES, static_cast<int>(benchwise().log().lines().size())));
  const auto hasSelection = [&] {
    VARIANT_BOOL has = VARIANT_FALSE;
    return SUCCEEDED(network->get_HasSelection(&has)) && has;
  };
  const auto* lines = ui::FindHandler<ui::ListView>(Item(IDC_LINES));
  // Row 0 is the START line, 1 to 4 are the tasks and 5 is empty, so the two computations stand at
  // 6 and 7. A task has no object, and a click on it selects nothing.
  driver.Click(Item(IDC_LINES), lines->RowRect(1).Center());
  EXPECT_FALSE(hasSelection());
  driver.Click(Item(IDC_LINES), lines->RowRect(7).Center());
  EXPECT_TRUE(driver.WaitFor(hasSelection));
  bool chosen = false;
  // What shall happen in the menu is handed over before the right click that opens it. Up goes
  // from no entry to the last one, so that Return chooses "Show Details", which makes the row's
  // object the active one.
  driver.Next([&] {
    EXPECT_EQ(ui::OpenMenuTexts(),
              (std::vector<std::u16string>{u"Show List", u"Survey &Editor Toolbar", u"Show Details"}));
    for (const ui::WPARAM key : {ui::VK_UP, ui::VK_RETURN}) driver.Key(key);  // which the log had before
    chosen = true;
  });
  driver.RightClick(Item(IDC_LINES), lines->RowRect(7).Center());
  EXPECT_TRUE(driver.WaitFor([&] { return chosen; }));
  driver.Idle();
  Ref<ISurveyObject> shown;
  int32_t id = -1;
  EXPECT_EQ(editor->get_ActiveObject(shown.Out()), S_OK);
  ASSERT_TRUE(shown);
  EXPECT_EQ(shown->get_ID(&id), S_OK);
  EXPECT_EQ(id, 2);
}

// Another dataset of the map has a computation of the same number.
TEST_F(LogTest, LeadsToTheObjectsOfItsRun) {
  OtherDataset other;
  other.NewComputation<IComputation>(u"COGO_DirDist");
  Place(a, b);
  Click(CLSID_ComputeAllCmd);
  ASSERT_TRUE(Shows(IDC_LINES, static_cast<int>(benchwise().log().lines().size())));
  const auto* lines = ui::FindHandler<ui::ListView>(Item(IDC_LINES));
  driver.Click(Item(IDC_LINES), lines->RowRect(6).Center());
  // The network moves to the other dataset right after the click, when the selection may not be
  // made yet. Both computations have the same number, so only the class in the selection tells
  // that the object was taken from the survey of the run.
  EXPECT_EQ(network->putref_NetworkSurvey(other.survey), S_OK);
  Ref<IResultSetDef> selected;
  Ref<ISurveyClass> shown;
  EXPECT_TRUE(driver.WaitFor([&] { return SUCCEEDED(network->get_Selection(selected.Out())); }));
  ASSERT_TRUE(selected);
  EXPECT_EQ(
      selected.As<IMultiObjectResultSetDef>()->GetDef(0, nullptr, shown.Out(), nullptr, nullptr, nullptr),
      S_OK);
  EXPECT_EQ(shown, Class<ISurveyClass>(u"COGO_DirDist"));
}

// Of the workspace's two datasets, the network is one's, and a form computes in the other.
TEST_F(LogTest, LeadsToTheObjectOfAForm) {
  struct Second : CogoDataset {
    using CogoDataset::CogoDataset;
    // The base is a gtest fixture, whose TestBody is pure virtual. The empty one lets a second
    // dataset be made as a plain object inside a test.
    void TestBody() override {}
  };
  // Both datasets lie in one workspace, so the first gives up its name before the second is
  // created.
  ASSERT_EQ(dataset->Rename(String(u"First").get()), S_OK);
  Second second(26943, workspace);
  ASSERT_EQ(network->Open(), S_OK);
  EXPECT_EQ(ComputationRun(editor, network, benchwise().log().cancel())
                .Active(second.NewComputation<IComputation>(u"COGO_DirDist")),
            S_OK);
  ASSERT_TRUE(Shows(IDC_LINES, static_cast<int>(benchwise().log().lines().size())));
  const auto* lines = ui::FindHandler<ui::ListView>(Item(IDC_LINES));
  // A form's run writes no tasks, so its computation comes right after the START line.
  driver.Click(Item(IDC_LINES), lines->RowRect(1).Center());
  Ref<IResultSetDef> selected;
  EXPECT_TRUE(driver.WaitFor([&] { return network->get_Selection(selected.Out()) == S_OK; }));
}

TEST_F(LogTest, FollowsEachRun) {
  PlaceMany();
  for (int run = 0; run < 3; ++run) {
    Click(CLSID_ComputeAllCmd);
    EXPECT_TRUE(ShowsEnd()) << run;
  }
}

// Who sees nothing but ticks believes that all is well.
TEST_F(LogTest, LeadsToWhatHasFailed) {
  Place(a, b, kNone);
  PlaceMany();
  Click(CLSID_ComputeAllCmd);
  const auto& written = benchwise().log().lines();
  // The failing one stands among twenty that succeed. The line after it tells why, and the window
  // has to show both.
  const auto failure = std::ranges::find(written, kIncomplete, &LogLine::picture) - written.begin();
  for (const auto line : {failure, failure + 1}) EXPECT_TRUE(ShowsLine(line)) << "with its reason";
  // A length of 1e8 puts C outside the bounds of the dataset. The result can't be stored, the
  // whole run is taken back, and the window shows the end of the log instead of the failed line.
  Place(a, c, 1e8);
  Click(CLSID_ComputeAllCmd);
  EXPECT_TRUE(ShowsEnd()) << "where it says that nothing has been changed";
}

// A form doesn't open it. Networks that fail have a long list of reasons, the worst one first.
TEST_F(LogTest, OpensWhereAFormHasFailed) {
  const auto failing = Place(a, b, kNone).As<IComputation>();
  EXPECT_EQ(ComputationRun(editor, network, benchwise().log().cancel()).Active(failing), S_OK);
  for (int i = 0; i < 20; ++i)
    network->AddInfo(String(os::FromUtf8(std::to_string(i)).c_str()).get(), VARIANT_FALSE);
  // Opened only now, after twenty more lines, the window still shows the failure at 1 and its
  // reason at 2.
  ASSERT_EQ(network->Open(), S_OK);
  for (const int line : {1, 2}) EXPECT_TRUE(ShowsLine(line)) << "with its reason";
}

TEST_F(LogTest, ListsCyclesWithTheirPoints) {
  // Makes B from A and C, while C is itself placed from B: a loop of two computations, with A
  // outside it.
  const auto back = NewComputation<ICOGODirDistInter>(u"COGO_DirDistInter");
  Place(a, b);
  Place(b, c);
  EXPECT_EQ(back->put_Direction(Measure(c, b, 50, kNone)), S_OK);
  EXPECT_EQ(back->put_Distance(Measure(a, b, kNone, 250)), S_OK);
  EXPECT_EQ(back.As<ISurveyObject>()->Store(), S_OK);
  Click(CLSID_ComputeAllCmd);
  ASSERT_TRUE(Shows(IDC_LINES, static_cast<int>(benchwise().log().lines().size())));
  const auto tabs = Item(IDC_TABS);
  ui::Rect second;
  // Index 1 is the second tab. With tabs of this width, a click at x = 150, as in the next test,
  // lands on it too.
  ui::SendMessage(tabs, ui::TCM_GETITEMRECT, 1, reinterpret_cast<ui::LPARAM>(&second));
  EXPECT_EQ(second.Width(), 100);
  driver.Click(tabs, second.Center());
  const auto* rows = ui::FindHandler<ui::ListView>(Item(IDC_CYCLE_ROWS));
  // A row fits only if all three columns do; == binds tighter than |=, so the joined text is
  // compared as a whole. `rows` is kept for the whole test, so the list has to outlive the second
  // run.
  const auto lists = [&](std::u16string_view row) {
    return driver.WaitFor([&] {
      bool found = false;
      benchwise().log().Placement();  // waits for the window, which has a thread of its own
      for (int i = 0; i < rows->RowCount(); ++i)
        found |= rows->Text(i, 0) + u'|' + rows->Text(i, 1) + u'|' + rows->Text(i, 2) == row;
      return found;
    });
  };
  EXPECT_TRUE(lists(u"P1.C|Dir-Dist-Inter 1|P1.B"));

  // Another option and another run, while one looks at them.
  EXPECT_EQ(network->put_DependentObjectsOnly(VARIANT_FALSE), S_OK);
  // A is no part of the loop and appears only now that the option is off, without another run.
  EXPECT_TRUE(lists(u"P1.A, P1.C|Dir-Dist-Inter 1|P1.B"));
  const auto d = NewPoint(u"D"), e = NewPoint(u"E");
  Place(d, e);
  Place(e, d);
  Click(CLSID_ComputeAllCmd);
  EXPECT_TRUE(lists(u"P1.E|Dir-Dist 4|P1.D"));
}

TEST_F(LogTest, ARunWithoutCyclesShowsItsLines) {
  Place(a, b);
  Click(CLSID_ComputeAllCmd);
  ASSERT_TRUE(Shows(IDC_LINES, static_cast<int>(benchwise().log().lines().size())));
  driver.Click(Item(IDC_TABS), {150, 10});
  ASSERT_TRUE(Shows(IDC_CYCLE_ROWS, 0));
  // The tab with the cycles is in front and empty. This run finds none either, so it has to bring
  // the lines back to the front.
  Click(CLSID_ComputeAllCmd);
  EXPECT_TRUE(Shows(IDC_LINES, static_cast<int>(benchwise().log().lines().size())));
}

TEST_F(LogTest, EscapeGivesUpTheRun) {
  ASSERT_EQ(network->Open(), S_OK);
  ASSERT_TRUE(Shows(IDC_LINES, 0));
  VARIANT_BOOL* const cancel = benchwise().log().cancel();
  // This is the flag that runs are given. The window's thread sets it while the test reads it,
  // hence the atomic access.
  const auto cancelled = [&] { return std::atomic_ref(*cancel).load() != VARIANT_FALSE; };
  driver.Click(Item(IDC_LINES), {20, 20});
  EXPECT_FALSE(cancelled());
  driver.Key(ui::VK_ESCAPE);
  EXPECT_TRUE(driver.WaitFor(cancelled));
  // GetActiveWindow tells only of windows of the calling thread, so 0 means that the keyboard
  // hasn't come back from the log's thread.
  EXPECT_TRUE(driver.WaitFor([] { return ui::GetActiveWindow() != 0; })) << "menus answer to keys again";
  EXPECT_TRUE(ui::IsWindowVisible(Window()));
  // After Escape the log answers S_OK but drops the text. Clear ends this, and the next text is
  // taken again.
  EXPECT_EQ(network->AddInfo(String(u"late").get(), VARIANT_FALSE), S_OK);
  EXPECT_EQ(Lines(), "");
  EXPECT_EQ(network->Clear(), S_OK);
  EXPECT_EQ(network->AddInfo(String(u"next").get(), VARIANT_FALSE), S_OK);
  EXPECT_EQ(Lines(), "next\n");
}

TEST_F(LogTest, EndsWithTheApplicationAtAnyTime) {
  for (int i = 0; i < 50; ++i) {
    ASSERT_EQ(network->Open(), S_OK);
    // Odd rounds let the application go idle first, even ones end the log straight after it was
    // opened, when its window may be half made. The window must be gone when End returns, since
    // nothing waits for it here.
    if (i % 2) driver.Idle();
    benchwise().log().End();
    ASSERT_EQ(Window(), 0u);
  }
}

}  // namespace
}  // namespace calcweb

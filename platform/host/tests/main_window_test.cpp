/*
 * Drives an open main window with simulated mouse, keys and time, and checks its menus, command
 * bars, status bar, docked panes and size. The fixture registers one toolbar with one command that
 * fails when clicked, opens the window and then starts the application on it. Menus, message boxes
 * and the window's Run block the caller, so the tests queue input with driver.Next or
 * driver.Answer before the call that enters them. Commands are created by class id, so tests watch
 * them through a static counter and compare it with an earlier reading.
 */
#include "host/window/main_window.h"

#include "com/answer.h"
#include "host/application/map_application.h"
#include "host/testing/test_server.h"
#include "host/window/local_command.h"
#include "ui/dialogs/dialog.h"
#include "ui/windows/driver.h"

namespace host {
namespace {

constexpr CLSID kFailing = "{10000000-0000-0000-0000-000000000040}"_guid;
constexpr CLSID kBar = "{10000000-0000-0000-0000-000000000041}"_guid;

class FailingCommand final : public testing::Command<FailingCommand> {
 public:
  HRESULT get_Enabled(VARIANT_BOOL* Enabled) override {
    // Counts how often the window asks for the state of the command; the tests on idle time and
    // refreshing read nothing else.
    ++asked;
    *Enabled = VARIANT_TRUE;
    return S_OK;
  }
  HRESULT get_Caption(BSTR* Caption) override { return com::CopyText(u"&Compute All\tF9", Caption); }
  HRESULT get_Message(BSTR* Message) override { return com::CopyText(u"Computes the network", Message); }
  // E_ACCESSDENIED is 0x80070005, the number that the tests expect in the status bar. It leaves as
  // an exception, not as a result, so the caller has to catch it.
  HRESULT OnClick() override { throw com::Failure(E_ACCESSDENIED); }  // as programs of others may
  // Goes on counting from test to test and isn't reset, so its absolute value means nothing.
  static inline int asked = 0;
};

class BarDef final : public com::Object<BarDef, IHostToolbarDef> {
 public:
  HRESULT get_ItemCount(int32_t* Count) override { return com::Answer(1, Count); }
  HRESULT GetItemInfo(int32_t, IHostItemDef* Item) override {
    return Item->put_ID(com::String(com::GuidText(kFailing)).get());
  }
  HRESULT get_Name(BSTR* Name) override { return com::CopyText(u"Bar", Name); }
  HRESULT get_Caption(BSTR* Caption) override { return com::CopyText(u"Network", Caption); }
};

struct MainWindowTest : ::testing::Test {
  MainWindowTest() {
    // Static, so it is built once for the process. The bar is listed in a category; the command is
    // in none and is reached through the ID that GetItemInfo gives.
    static const com::Library library = {.classes = {com::Class<FailingCommand>(kFailing, u""),
                                                     com::Class<BarDef>(kBar, u"").In({CATID_HostMapBars})}};
    testing::Serve(library);
    EXPECT_TRUE(window.Open(u"Town"));
    EXPECT_EQ(application->Start(&window), S_OK);
  }
  ~MainWindowTest() override { application->End(); }

  // Finds the window under the point first and hands it the point in its own coordinates, since
  // bars and menus may be windows of their own.
  void ClickAt(ui::Point at) {
    const ui::Point screen = ui::ClientToScreen(window.hwnd(), at);
    const ui::HWND there = ui::WindowFromPoint(screen);
    driver.Click(there, ui::ScreenToClient(there, screen));
  }

  ui::Driver driver;
  // Must stand before window, whose initializer reads the application's parts. Members die in
  // reverse, so the parts outlive the window.
  com::Ref<MapApplication> application = com::Make<MapApplication>();
  MainWindow window{&application->parts()};
};

TEST_F(MainWindowTest, CommandsRunFromMenusAndBarsAndTellOfFailures) {
  const auto edit = com::Make<Bar>(u"&Edit");
  int undone = 0;
  const auto undo = [&] {
    ++undone;
    return S_OK;
  };
  const auto redo = [&] {
    // Were the disabled command run, undone would end at 99 or 100 instead of 1.
    undone = 99;
    return S_OK;
  };
  AddCommand(edit, {.caption = u"&Undo\tCtrl+Z", .click = undo});
  AddCommand(edit, {.caption = u"&Redo", .click = redo, .enabled = [] { return false; }});
  window.AddMenu(edit);
  window.ShowMenus();
  window.ShowBars();
  driver.Idle();

  driver.Next([&] { driver.ClickMenuItem(u"Redo"); });  // grey: the menu stays open
  driver.Next([&] { driver.ClickMenuItem(u"Undo"); });
  ClickAt({20, 10});
  driver.Idle();
  EXPECT_EQ(undone, 1);

  // The point lies on the button of the bar. The exception from OnClick must end up as text, with
  // the caption cut down to what a person reads: no ampersand, no shortcut.
  ClickAt({30, 40});
  EXPECT_EQ(window.statusBar().text(), u"Compute All: Error 0x80070005.");
}

// The mouse crosses the bars on its way to everything.
TEST_F(MainWindowTest, WhatWasToldOutlastsTheHelpOfCommands) {
  const auto pointTo = [&](ui::Point at) {
    const ui::Point screen = ui::ClientToScreen(window.hwnd(), at);
    const ui::HWND there = ui::WindowFromPoint(screen);
    driver.MoveTo(there, ui::ScreenToClient(there, screen));
    return window.statusBar().text();
  };
  window.ShowBars();
  driver.Idle();
  window.ShowMessage(u"'5x' can't be read.");
  EXPECT_EQ(pointTo({30, 40}), u"Computes the network");
  // Off the bar the earlier message comes back instead of an empty text, and after the click below
  // the error has taken its place.
  EXPECT_EQ(pointTo({300, 300}), u"'5x' can't be read.");
  ClickAt({30, 40});
  EXPECT_EQ(pointTo({300, 300}), u"Compute All: Error 0x80070005.");
}

// As in modal ones: a field may lead from degrees to minutes.
TEST_F(MainWindowTest, KeysAreOfferedToTheFieldsOfDialogsThatStayOpen) {
  struct Form final : ui::Dialog {
    Form() : Dialog(ui::DialogTemplate{.place = {0, 0, 100, 50}}) {}
    ui::LRESULT OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) override {
      // lParam points to the key message that the loop offers. Returning 1 marks it as used, so
      // the dialog takes it whole.
      if (message != ui::WM_FORWARDMSG) return Dialog::OnMessage(message, wParam, lParam);
      offered.push_back(reinterpret_cast<const ui::Msg*>(lParam)->wParam);
      return 1;
    }
    std::vector<ui::WPARAM> offered;
  } form;
  ASSERT_TRUE(form.Open(window.hwnd()));
  driver.Next([&] {
    ui::SetFocus(form.hwnd());
    driver.Key(ui::VK_TAB);
    ui::PostQuitMessage(0);
  });
  window.Run();
  ASSERT_FALSE(form.offered.empty());
  EXPECT_EQ(form.offered[0], ui::WPARAM{ui::VK_TAB});
}

// Commands read the database for their answer.
TEST_F(MainWindowTest, NothingIsAskedWhileNobodyDoesAnything) {
  window.ShowBars();
  driver.Advance(2000);
  // Read after a pause, so that questions asked on opening the bars aren't counted.
  const int before = FailingCommand::asked;
  driver.Advance(60'000);
  EXPECT_EQ(FailingCommand::asked, before);
  driver.Next([&] {
    driver.Key(ui::VK_ESCAPE);
    driver.Advance(2000);
    ui::PostQuitMessage(0);
  });
  window.Run();
  EXPECT_GT(FailingCommand::asked, before);
  // One key may lead to one or two questions, not to a steady stream of them.
  EXPECT_LE(FailingCommand::asked, before + 2);
}

// A layer's properties, for instance, are opened by a double click, not by a command.
TEST_F(MainWindowTest, BarsFollowWhatWasDoneInADialog) {
  window.ShowBars();
  driver.Advance(2000);
  const int before = FailingCommand::asked;
  driver.Answer(ui::IDOK);
  window.Report(u"Done.");
  driver.Advance(2000);
  EXPECT_GT(FailingCommand::asked, before);
}

// Who deletes something there looks for "Undo" next.
TEST_F(MainWindowTest, BarsFollowWhatWasChosenInAContextMenu) {
  struct Pane : ui::Window {
    ui::LRESULT OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) override {
      if (message != ui::WM_CONTEXTMENU) return Next(message, wParam, lParam);
      return ui::TrackPopupMenu({{{.text = u"Delete", .id = 1}}}, {400, 300}, hwnd(), ui::TPM_RETURNCMD);
    }
  } pane;
  pane.Create({.style = ui::WS_POPUP | ui::WS_VISIBLE, .rect = {300, 300, 400, 400}});
  window.ShowBars();
  int before = 0;
  driver.Next([&] {
    // Runs while the context menu is open inside RightClick. It waits before it reads the counter,
    // so that a later rise comes from the choice and not from the right click.
    driver.Next([&] {
      driver.Advance(2000);
      before = FailingCommand::asked;
      driver.ClickMenuItem(u"Delete");
    });
    driver.RightClick(pane.hwnd(), {5, 5});
    driver.Advance(2000);
    ui::PostQuitMessage(0);
  });
  window.Run();
  EXPECT_GT(FailingCommand::asked, before);
}

// Else Escape goes to the other window, and the menu stays open.
TEST_F(MainWindowTest, KeysFollowAClickOnMenusAndBars) {
  const auto edit = com::Make<Bar>(u"&Edit");
  AddCommand(edit, {.caption = u"&Undo\tCtrl+Z", .click = [] { return S_OK; }});
  window.AddMenu(edit);
  window.ShowMenus();
  window.ShowBars();
  ui::Window other;
  other.Create({.style = ui::WS_POPUP | ui::WS_VISIBLE, .rect = {300, 300, 400, 400}});
  ui::SetActiveWindow(other.hwnd());
  // Closes the menu that the next click opens; without a key that reaches it, ClickAt wouldn't
  // return.
  driver.Next([&] { driver.Key(ui::VK_ESCAPE); });
  ClickAt({20, 10});
  EXPECT_EQ(ui::GetActiveWindow(), window.hwnd());
  ui::SetActiveWindow(other.hwnd());
  ClickAt({30, 40});
  EXPECT_EQ(ui::GetActiveWindow(), window.hwnd());
}

// F10 by itself is the menu bar's.
TEST_F(MainWindowTest, ShiftF10AsksForAContextMenu) {
  struct Pane : ui::Window {
    ui::LRESULT OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) override {
      asked += message == ui::WM_CONTEXTMENU;
      return Next(message, wParam, lParam);
    }
    int asked = 0;
  } pane;
  pane.Create({.style = ui::WS_CHILD | ui::WS_VISIBLE, .parent = window.hwnd()});
  ui::SetFocus(pane.hwnd());
  driver.Next([&] {
    driver.Key(ui::VK_F10, {ui::VK_SHIFT});
    ui::PostQuitMessage(0);
  });
  window.Run();
  EXPECT_EQ(pane.asked, 1);
}

class PaneOwner final : public com::Object<PaneOwner, IHostPaneOwner> {
 public:
  HRESULT OnPaneClosed(int32_t) override {
    ++closed;
    return S_OK;
  }
  int closed = 0;
};

TEST_F(MainWindowTest, PanesAreClosedByTheirButton) {
  ui::Window explorer;
  explorer.Create(
      {.style = ui::WS_CHILD, .parent = window.hwnd(), .background = ui::GetStockObject(ui::WHITE_BRUSH)});
  const auto handle = static_cast<int32_t>(explorer.hwnd());
  const auto owner = com::Make<PaneOwner>();
  const auto panes = application.As<IHostPanes>();
  VARIANT_BOOL visible = VARIANT_FALSE;
  EXPECT_EQ(panes->Add(com::String(u"Survey explorer").get(), handle, hostPaneRight, owner), S_OK);
  EXPECT_EQ(panes->Show(handle), S_OK);
  driver.Idle();
  EXPECT_EQ(panes->IsVisible(handle, &visible), S_OK);
  EXPECT_TRUE(visible);
  const ui::Rect place = ui::GetWindowRect(explorer.hwnd());
  const ui::HWND middle = window.middle().hwnd();
  // The button is in the strip above the pane: with the pane's right edge at 800 and its top at
  // 60, the click goes to (792, 50).
  driver.Click(middle, ui::ScreenToClient(middle, ui::Point{place.right - 8, place.top - 10}));
  EXPECT_EQ(owner->closed, 1);
  EXPECT_EQ(panes->IsVisible(handle, &visible), S_OK);
  EXPECT_FALSE(visible);
  EXPECT_EQ(panes->Remove(handle), S_OK);
}

TEST_F(MainWindowTest, PanesKeepTheirWidths) {
  using Side = ui::PaneFrame::Side;
  ui::PaneFrame& middle = window.middle();
  ui::Window identify, explorer;
  middle.SetSize(Side::kRight, 620);
  for (ui::Window* pane : {&identify, &explorer}) {
    pane->Create({.style = ui::WS_CHILD, .parent = window.hwnd()});
    middle.Add(pane->hwnd(), u"Pane", Side::kRight);
  }
  middle.Show(identify.hwnd());
  const auto width = [](const ui::Window& pane) { return ui::GetWindowRect(pane.hwnd()).Width(); };
  const int first = width(identify);
  // Three pixels left of the pane, on the border that is dragged. Moving it 200 to the right makes
  // a pane on the right side 200 narrower.
  const int border = ui::GetRectInParent(identify.hwnd()).left - 3;
  driver.Press(middle.hwnd(), {border, 100});
  driver.MoveTo(middle.hwnd(), {border + 200, 100});
  driver.Release();
  EXPECT_EQ(width(identify), first - 200);
  middle.Show(identify.hwnd(), false);
  middle.Show(explorer.hwnd());
  // Widths belong to panes, not to the side. If both began at 600, identify now has 400 while
  // explorer still has 600. Together both get 600, and alone identify returns to 400.
  EXPECT_EQ(width(explorer), first);
  middle.Show(identify.hwnd());
  EXPECT_EQ(width(identify), first) << "both are as wide as the widest";
  middle.Show(explorer.hwnd(), false);
  EXPECT_EQ(width(identify), first - 200);
}

// The title bar and the size are those of the window on the user's desktop.
TEST_F(MainWindowTest, IsAsLargeAsTheScreen) {
  const ui::Size before = ui::GetWorkArea().GetSize();
  EXPECT_EQ(ui::GetWindowText(ui::GetDesktopWindow()), u"Town");
  ui::SetWindowText(window.hwnd(), u"Village");
  EXPECT_EQ(ui::GetWindowText(ui::GetDesktopWindow()), u"Village");
  // Ends with the size found at the start, so that the screen is left as it was.
  for (const ui::Size size : {ui::Size{800, 500}, {2560, 1440}, before}) {
    ui::ResizeScreen(size);
    driver.Idle();
    EXPECT_EQ(ui::GetClientRect(window.hwnd()).GetSize(), size);
  }
}

}  // namespace
}  // namespace host

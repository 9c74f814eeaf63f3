/*
 * Runs popup menus with mouse and keys and checks what they return, post and leave behind.
 * TrackPopupMenu doesn't come back before the menu is closed, so each test first hands its steps
 * to driver.Next, and they run while the menu is open. Owner writes down the messages that reach
 * the window behind the menu.
 */
#include "ui/windows/menu.h"

#include <gtest/gtest.h>

#include <atomic>
#include <thread>
#include <utility>

#include "ui/windows/driver.h"

namespace ui {
namespace {

class Owner : public Window {
 public:
  static constexpr int kDraw = 1;
  std::vector<int> selected, commands;
  std::vector<UINT> right;  // what the right button does
  bool draws = false;       // after painting, as maps do

 private:
  LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override {
    // The flag is cleared as it is read, so one painting posts one command and not each later one,
    // too.
    if (message == WM_PAINT && std::exchange(draws, false)) PostMessage(hwnd(), WM_COMMAND, kDraw);
    if (message == WM_MENUSELECT) selected.push_back(LowWord(wParam));
    if (message == WM_COMMAND) commands.push_back(LowWord(wParam));
    if (message == WM_RBUTTONDOWN || message == WM_CONTEXTMENU) right.push_back(message);
    return Next(message, wParam, lParam);
  }
};

class MenuTest : public testing::Test {
 protected:
  void SetUp() override {
    owner.Create({.style = WS_POPUP | WS_VISIBLE,
                  .rect = {100, 100, 500, 400},
                  .background = GetSysColorBrush(COLOR_WINDOW)});
    // The menu's five items include 111, the first, and "Sort by", which leads to 114 (Name) and
    // 115 (Height). Most tests rely on 112 being greyed.
    menu = Menu::Load(110).Popup(0);
    ASSERT_EQ(menu.items.size(), 5u);
    menu.Enable(112, false);
    menu.Check(113, true);
    SetFocus(owner.hwnd());
  }
  // Gives the chosen command, or 0 if the menu closes without one.
  int Track(uint32_t flags = TPM_RETURNCMD) { return TrackPopupMenu(menu, {200, 200}, owner.hwnd(), flags); }

  Driver driver;
  Owner owner;
  Menu menu;
};

// Its keys would go to the other window.
TEST_F(MenuTest, ClosesWhenAnotherThreadsWindowComesUp) {
  std::thread log;
  std::atomic<bool> end = false;
  driver.Next([&] {
    log = std::thread([&] {
      Window window;
      window.Create({.style = WS_POPUP | WS_VISIBLE, .rect = {0, 0, 50, 50}});
      SetActiveWindow(window.hwnd());
      while (!end) HandlePendingMessages();
    });
    // The active window is asked for by thread: none here means that the other thread's window has
    // taken over.
    EXPECT_TRUE(driver.WaitFor([] { return !GetActiveWindow(); }));
  });
  EXPECT_EQ(Track(), 0);
  // Must come before join, which would otherwise wait for ever.
  end = true;
  log.join();
}

TEST_F(MenuTest, ByMouse) {
  driver.Next([&] {
    driver.ClickMenuItem(u"Delete");  // greyed: nothing happens
    driver.ClickMenuItem(u"Sort by");
    driver.Picture("menu", owner.hwnd());
    // The submenu is the one that is open last, and its texts keep their ampersands.
    EXPECT_EQ(OpenMenuTexts(), (std::vector<std::u16string>{u"&Name", u"&Height"}));
    driver.ClickMenuItem(u"Height");
  });
  EXPECT_EQ(Track(), 115);
  EXPECT_EQ(owner.selected.back(), 0) << "the menu is closed";
  EXPECT_EQ(GetFocus(), owner.hwnd());
  driver.Next([&] { driver.Click(owner.hwnd(), {5, 5}); });
  EXPECT_EQ(Track(), 0) << "a press outside leaves it";
  EXPECT_TRUE(OpenMenuTexts().empty());
}

// Else the menu of one row would open at another one.
TEST_F(MenuTest, ARightClickElsewhereChoosesWhatLiesThere) {
  driver.Next([&] {
    // The point lies on the owner but outside the menu, which opens at 200, 200. The press closes
    // the menu without a choice and still reaches the owner, which then gets WM_CONTEXTMENU on
    // release.
    for (const auto kind : {Input::kPress, Input::kRelease})
      InjectInput({.kind = kind, .point = {105, 105}, .key = VK_RBUTTON});
  });
  EXPECT_EQ(Track(), 0);
  driver.Idle();
  EXPECT_EQ(owner.right, (std::vector<UINT>{WM_RBUTTONDOWN, WM_CONTEXTMENU}));
}

TEST_F(MenuTest, ByKeys) {
  driver.Next([&] {
    driver.Key(VK_UP);     // from the end
    driver.Key(VK_RIGHT);  // into the menu behind it
    driver.Key(VK_LEFT);
    // Left has gone back to the last item, so Down goes round to the first one, 111.
    driver.Key(VK_DOWN);
    driver.Key(VK_RETURN);
  });
  // Without TPM_RETURNCMD the command is posted to the owner as well and arrives during Idle.
  EXPECT_EQ(Track(0), 111);
  driver.Idle();
  EXPECT_EQ(owner.commands, (std::vector<int>{111})) << "the choice is posted";
  // B opens "Sort by"; N means an item of that submenu, so it comes as a step of its own.
  driver.Next([&] { driver.Key('B'); });
  driver.Next([&] { driver.Key('N'); });
  EXPECT_EQ(Track(), 114);
  driver.Next([&] { driver.Key(VK_RETURN); });
  // Opened by key, the menu has its first item selected already, so Return alone chooses 111.
  EXPECT_EQ(Track(TPM_RETURNCMD | TPM_BYKEY), 111);
}

TEST_F(MenuTest, IsGoneBeforeItsCommandRuns) {
  driver.Next([&] {
    owner.draws = true;
    for (const UINT key : {VK_DOWN, VK_RETURN}) InjectInput({.kind = Input::kKeyDown, .key = key});
  });
  EXPECT_EQ(Track(0), 111);
  // What the menu covered has been painted again before the call returns. Even so, 111 stands
  // before the command that this painting posts.
  EXPECT_TRUE(GetUpdateRegion(owner.hwnd()).Empty());
  driver.Idle();
  EXPECT_EQ(owner.commands, (std::vector<int>{111, Owner::kDraw})) << "long drawing can wait";
}

// Forms of tools look at keys before anybody else.
TEST_F(MenuTest, HasTheKeysToItself) {
  Hook form;
  // Turns each key into a message without meaning. The menu works only if it gets its keys before
  // this hook sees them.
  form.Install(HookKind::kGetMessage, [](Msg& msg) {
    if (msg.message == WM_KEYDOWN) msg.message = WM_NULL;
    return false;
  });
  driver.Next([&] {
    driver.Key(VK_DOWN);
    driver.Key(VK_RETURN);
    // Ends the menu with 0 if the keys were lost, so the test fails instead of waiting without
    // end.
    driver.Next([&] { driver.Click(owner.hwnd(), {5, 5}); });  // if it is still open
  });
  EXPECT_EQ(Track(), 111);
}

TEST_F(MenuTest, ItemsWithoutAccessKeysAreFoundByTheirFirstLetter) {
  Menu kinds;
  for (int i = 1; const char16_t* text : {u"Delta", u"Point", u"direction", u"&Other"})
    kinds.Append(text, i++);
  driver.Next([&] {
    // The first D goes to Delta, the second on to direction, 3, in spite of its small letter. As
    // two items fit, Return has to choose.
    driver.Key('D');
    driver.Key('D');
    driver.Key(VK_RETURN);
  });
  EXPECT_EQ(TrackPopupMenu(kinds, {200, 200}, owner.hwnd(), TPM_RETURNCMD), 3);
  // Just one item begins with P, so the key chooses it at once.
  driver.Next([&] { driver.Key('P'); });
  EXPECT_EQ(TrackPopupMenu(kinds, {200, 200}, owner.hwnd(), TPM_RETURNCMD), 2);
}

// Menus of several servers have the same keys.
TEST_F(MenuTest, SharedAccessKeysLeadToWhatCanBeChosen) {
  Menu edit;
  for (int i = 1; const char16_t* text : {u"&Paste", u"&Print", u"&Properties"}) edit.Append(text, i++);
  driver.Next([&] {
    driver.Key('P');
    driver.Key('P');
    driver.Key(VK_RETURN);
  });
  EXPECT_EQ(TrackPopupMenu(edit, {200, 200}, owner.hwnd(), TPM_RETURNCMD), 2);
  // With two of the three greyed, P leads to one item only and needs no Return.
  edit.Enable(1, false);
  edit.Enable(2, false);
  driver.Next([&] { driver.Key('P'); });
  EXPECT_EQ(TrackPopupMenu(edit, {200, 200}, owner.hwnd(), TPM_RETURNCMD), 3);
}

TEST_F(MenuTest, MayBeHigherThanTheScreen) {
  Menu many;
  for (int i = 1; i <= 100; ++i) many.Append(i < 100 ? u"Survey" : u"Last", i);
  // The last item doesn't fit on the screen, so the menu has to scroll to it.
  driver.Next([&] { driver.ClickMenuItem(u"Last"); });
  EXPECT_EQ(TrackPopupMenu(many, {200, 200}, owner.hwnd(), TPM_RETURNCMD), 100);
  driver.Next([&] {
    // The first Down goes to item 1, so 80 of them end at item 80.
    for (int i = 0; i < 80; ++i) driver.Key(VK_DOWN);
    driver.Key(VK_RETURN);
  });
  EXPECT_EQ(TrackPopupMenu(many, {200, 200}, owner.hwnd(), TPM_RETURNCMD), 80);
}

TEST_F(MenuTest, NeedsItsOwner) {
  // Kept before Destroy, so that the call gets the handle of a window that is gone. It must return
  // at once, as no step is there to close a menu.
  const HWND gone = owner.hwnd();
  owner.Destroy();
  EXPECT_EQ(TrackPopupMenu(menu, {200, 200}, gone, TPM_RETURNCMD), 0);
}

}  // namespace
}  // namespace ui

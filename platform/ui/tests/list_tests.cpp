/*
 * Drives list boxes and combo boxes with mouse, keys and messages, and compares their rows, their
 * choice and what they report to a Form. Most tests fill them with the same six tools, whose order
 * depends on whether the control sorts. Reports appear as id and code, so the expected strings
 * also fix the order in which they come.
 */
#include <gtest/gtest.h>

#include <array>

#include "form.h"
#include "ui/controls/combo_box.h"
#include "ui/controls/controls.h"

namespace {

using namespace ui;

// Unsorted, the rows are numbered as they stand here, from 0 to 5. Sorted, they are GNSS, Laser
// scanner, Level, Tape, theodolite, Total station. The small t is there on purpose of the order:
// sorted by character codes, theodolite would be the last.
constexpr const char16_t* kTools[] = {u"Total station", u"Level",         u"Tape",
                                      u"theodolite",    u"Laser scanner", u"GNSS"};

void Fill(HWND list, UINT add) {
  for (const char16_t* tool : kTools) SendMessage(list, add, 0, reinterpret_cast<LPARAM>(tool));
}

// The row must exist: LB_ERR as a length would become a huge size. The length doesn't count the
// final null, which LB_GETTEXT writes where the string has its own.
std::u16string ItemText(HWND list, int index) {
  std::u16string text(static_cast<std::size_t>(SendMessage(list, LB_GETTEXTLEN, static_cast<WPARAM>(index))),
                      u'\0');
  SendMessage(list, LB_GETTEXT, static_cast<WPARAM>(index), reinterpret_cast<LPARAM>(text.data()));
  return text;
}

TEST(ListBox, SortsFindsAndReports) {
  Driver driver;
  Form form;
  HWND list = form.Add(u"ListBox", u"", static_cast<uint32_t>(LBS_NOTIFY | LBS_SORT) | WS_VSCROLL,
                       {10, 10, 150, 60}, 5);
  Fill(list, LB_ADDSTRING);
  EXPECT_EQ(ItemText(list, 0), u"GNSS");
  EXPECT_EQ(ItemText(list, 4), u"theodolite");
  // -1 searches from the top. "LE" is the beginning of Level, row 2, in any case of letters; the
  // exact search wants the whole text and finds nothing.
  EXPECT_EQ(SendMessage(list, LB_FINDSTRING, static_cast<WPARAM>(-1), reinterpret_cast<LPARAM>(u"LE")), 2);
  EXPECT_EQ(SendMessage(list, LB_FINDSTRINGEXACT, static_cast<WPARAM>(-1), reinterpret_cast<LPARAM>(u"LE")),
            LB_ERR);

  driver.Press(list, {20, 20});
  EXPECT_EQ(SendMessage(list, LB_GETCURSEL), 1);
  EXPECT_EQ(form.TakeLog(), "5:4 ");  // has the focus; the choice isn't final yet
  driver.Release();
  EXPECT_EQ(form.TakeLog(), "5:1 ");
  // Both letters count as one word, which passes over Tape and theodolite to Total station. The
  // box is too low for six rows, so it must scroll.
  driver.Type(u"to");
  EXPECT_EQ(SendMessage(list, LB_GETCURSEL), 5);
  EXPECT_GT(SendMessage(list, LB_GETTOPINDEX), 0);
  // The pause ends the word "to". The same letter twice then steps from Laser scanner on to Level.
  driver.Advance(2000);
  driver.Type(u"l");
  driver.Type(u"l");
  EXPECT_EQ(SendMessage(list, LB_GETCURSEL), 2);
  // Home ends the word as a pause does; otherwise "to" would be added to the letters before.
  driver.Key(VK_HOME);
  driver.Type(u"to");
  EXPECT_EQ(SendMessage(list, LB_GETCURSEL), 5) << "a new word, without a pause";
}

TEST(ListBox, ATextIsFoundInAnyCaseButFirstAsItIsWritten) {
  Driver driver;
  Form form;
  Choices list(form.Add(u"ListBox", u"", LBS_NOTIFY, {10, 10, 150, 150}, 5));
  for (const char16_t* text : {u"level", u"Level", u"LEVEL 2"}) list.Add(text);
  EXPECT_EQ(list.Find(u"Level"), 1);
  // No row is written like this, so the first that differs just in case is taken. "LEVEL 2"
  // doesn't count, as the whole text has to match.
  EXPECT_EQ(list.Find(u"LEVEL"), 0);
  EXPECT_EQ(list.Find(u"Leve"), -1);
}

TEST(ListBox, SeveralRowsAtOnce) {
  Driver driver;
  Form form;
  HWND list = form.Add(u"ListBox", u"", LBS_NOTIFY | LBS_EXTENDEDSEL, {10, 10, 150, 150}, 5);
  Fill(list, LB_ADDSTRING);
  auto row = [&](int index) {
    Rect rect;
    SendMessage(list, LB_GETITEMRECT, static_cast<WPARAM>(index), reinterpret_cast<LPARAM>(&rect));
    return rect.Center();
  };
  // A click leaves row 1, Shift extends it to 1, 2, 3, and Ctrl takes out 2 and adds 5.
  driver.Click(list, row(1));
  driver.KeyDown(VK_SHIFT);
  driver.Click(list, row(3));
  driver.KeyUp(VK_SHIFT);
  driver.KeyDown(VK_CONTROL);
  driver.Click(list, row(2));
  driver.Click(list, row(5));
  driver.KeyUp(VK_CONTROL);
  std::array<int32_t, 6> picked{};
  ASSERT_EQ(SendMessage(list, LB_GETSELITEMS, picked.size(), reinterpret_cast<LPARAM>(picked.data())), 3);
  EXPECT_EQ(picked, (std::array<int32_t, 6>{1, 3, 5}));
  // Ctrl+Up moves the focus from 5 to 4 and leaves the selection alone; Ctrl+Space then adds 4.
  driver.Key(VK_UP, {VK_CONTROL});  // only goes there
  driver.Key(VK_SPACE, {VK_CONTROL});
  ASSERT_EQ(SendMessage(list, LB_GETSELITEMS, picked.size(), reinterpret_cast<LPARAM>(picked.data())), 4);
  EXPECT_EQ(picked, (std::array<int32_t, 6>{1, 3, 4, 5}));
}

TEST(ListBox, RowsCanStandAtTheRight) {
  Driver driver;
  Form form;
  HWND list = form.Add(u"ListBox", u"", 0, {10, 10, 150, 60}, 5);
  SendMessage(list, LB_ADDSTRING, 0, reinterpret_cast<LPARAM>(u"\u05D0\u05D1"));
  // Counts the pixels that differ from the background. Idle comes first, so that a change of style
  // has been painted by then.
  auto inked = [&](Rect part) {
    driver.Idle();
    ClientDC dc(list);
    int count = 0;
    for (int y = part.top; y < part.bottom; ++y) {
      for (int x = part.left; x < part.right; ++x) count += GetPixel(dc, {x, y}) != GetSysColor(COLOR_WINDOW);
    }
    return count;
  };
  const Rect left{0, 0, 70, 14}, right{70, 0, 140, 14};
  EXPECT_GT(inked(left), 0);
  EXPECT_EQ(inked(right), 0);
  SetExStyle(list, WS_EX_RIGHT | WS_EX_RTLREADING);
  EXPECT_EQ(inked(left), 0);
  EXPECT_GT(inked(right), 0);
}

class ComboTest : public testing::Test {
 protected:
  void Open(uint32_t style) {
    combo = form.Add(u"ComboBox", u"", style, {10, 10, 150, 120}, 7);
    field = form.Add(u"Edit", u"", 0, {200, 10, 300, 30}, 8);
    Fill(combo, CB_ADDSTRING);
    SendMessage(combo, CB_SETCURSEL, 1);
    // A choice made by message isn't reported, so the tests begin with an empty log.
    EXPECT_EQ(form.TakeLog(), "");
  }
  LRESULT Current() { return SendMessage(combo, CB_GETCURSEL); }
  bool Dropped() { return IsWindowVisible(GetComboList(combo)); }

  // Stands before the form, so it is there when the form's window is created and still there when
  // it is destroyed.
  Driver driver;
  Form form;
  HWND combo = 0;
  HWND field = 0;
};

TEST_F(ComboTest, PicksFromTheDroppedList) {
  Open(CBS_DROPDOWNLIST);
  // The height of 110 given in Open is meant for the dropped list; closed, the box is as high as
  // its field.
  EXPECT_LT(GetWindowRect(combo).Height(), 30);
  driver.Click(combo);
  // CBN_SETFOCUS, then CBN_DROPDOWN.
  EXPECT_EQ(form.TakeLog(), "7:3 7:7 ");
  ASSERT_TRUE(Dropped());
  driver.Click(GetComboList(combo), {20, 40});
  EXPECT_FALSE(Dropped());
  EXPECT_EQ(Current(), 2);
  EXPECT_EQ(GetWindowText(combo), u"Tape");
  // The list closes (8), the choice is accepted (9), and then the change is reported (1). After
  // Escape there is 10 instead of 9 and no 1.
  EXPECT_EQ(form.TakeLog(), "7:8 7:9 7:1 ");

  driver.Key(VK_F4);
  driver.Key(VK_DOWN);
  driver.Key(VK_ESCAPE);
  EXPECT_EQ(Current(), 2);
  EXPECT_EQ(form.TakeLog(), "7:7 7:8 7:10 ");
  driver.Key(VK_DOWN);  // closed, a key picks at once
  EXPECT_EQ(form.TakeLog(), "7:9 7:1 ");
}

TEST_F(ComboTest, TheWidestListHasBothEndsOnTheScreen) {
  Open(CBS_DROPDOWNLIST);
  const Rect area = GetWorkArea();
  // Wider than the screen, so it has to be cut at both edges.
  SendMessage(combo, CB_SETDROPPEDWIDTH, static_cast<WPARAM>(2 * area.Width()));
  driver.Click(combo);
  const Rect list = GetWindowRect(GetComboList(combo));
  EXPECT_EQ(list.left, area.left);
  EXPECT_EQ(list.right, area.right);
}

TEST_F(ComboTest, PressElsewhereClosesTheListAndCounts) {
  Open(CBS_DROPDOWNLIST);
  driver.Click(combo);
  // One press does both: it closes the list and gives the focus to the field.
  driver.Click(field);
  EXPECT_FALSE(Dropped());
  EXPECT_EQ(GetFocus(), field);
  EXPECT_EQ(GetCapture(), 0u);
  EXPECT_EQ(Current(), 1);
}

TEST_F(ComboTest, TypedTextFindsItsRow) {
  Open(CBS_DROPDOWN);
  driver.Click(combo, {20, 10});
  EXPECT_FALSE(Dropped());
  EXPECT_EQ(GetFocus(), GetFirstChild(combo));
  // Selects "Level", so typing replaces it. "Tap" is only part of a text and chooses nothing,
  // "Tape" is row 2.
  driver.Key('A', {VK_CONTROL});
  driver.Type(u"Tap");
  EXPECT_EQ(Current(), -1);
  driver.Type(u"e");
  EXPECT_EQ(Current(), 2);
  form.TakeLog();
  driver.Key(VK_UP);
  EXPECT_EQ(GetWindowText(combo), u"Level");
  EXPECT_EQ(form.TakeLog(), "7:9 7:1 ");
  driver.Click(field);
  EXPECT_EQ(form.TakeLog(), "7:4 8:focus ");
}

TEST_F(ComboTest, AWordBeginsWithTheFocus) {
  Open(CBS_DROPDOWNLIST);
  for (const char16_t* word : {u"Tape", u"Level"}) {
    SetFocus(combo);
    driver.Type(word);
    EXPECT_EQ(GetWindowText(combo), word);
    // Leaving ends the word. Without that, "Level" would be added to "Tape" and find no row.
    SetFocus(field);
  }
}

TEST_F(ComboTest, OutlivesTheWindowThatItWasCreatedIn) {
  Window parked;
  parked.Create({.base = u"Static", .style = WS_POPUP});
  combo = CreateWindow({.base = u"ComboBox",
                        .style = WS_CHILD | WS_VISIBLE | CBS_DROPDOWNLIST,
                        .rect = {10, 10, 150, 120},
                        .parent = parked.hwnd()});
  Fill(combo, CB_ADDSTRING);
  SetParent(combo, form.hwnd());
  // The list must not go with the first parent; the combo box now belongs to the form.
  parked.Destroy();
  driver.Click(combo);
  ASSERT_TRUE(Dropped());
  driver.Click(GetComboList(combo), {20, 40});
  EXPECT_EQ(GetWindowText(combo), u"Tape");
}

TEST_F(ComboTest, DiesWithItsListOpen) {
  Open(CBS_DROPDOWN);
  driver.Key(VK_F4);
  // Asks for the open list and doesn't toggle it, so it makes no difference whether F4 has already
  // opened it.
  SendMessage(combo, CB_SHOWDROPDOWN, 1);
  ASSERT_TRUE(Dropped());
  HWND list = GetComboList(combo);
  DestroyWindow(combo);
  EXPECT_FALSE(IsWindow(list));
  EXPECT_EQ(GetCapture(), 0u);
}

}  // namespace

/*
 * Tries out list views, trees, tabs, up-down arrows, tips, button rows, rich lines and drag
 * pictures on a Form. A test creates its control there, moves the mouse, the keys and the clock
 * through the driver, and then asks the control's object or window for the result. Where a control
 * asks its parent before it acts, the test sets form.notified to answer, and an answer other than
 * 0 refuses or accepts, depending on the notice. The clock matters for double clicks, tips,
 * repeats and typed words, so several tests advance it on purpose.
 */
#include <gtest/gtest.h>

#include "form.h"
#include "os/locale.h"
#include "ui/controls/button_row.h"
#include "ui/controls/image_list.h"
#include "ui/controls/list_view.h"
#include "ui/controls/rich_line.h"
#include "ui/controls/tab_control.h"
#include "ui/controls/tool_tip.h"
#include "ui/controls/tree_view.h"
#include "ui/controls/up_down.h"

namespace {

using namespace ui;

class MoreControls : public testing::Test {
 protected:
  // Creates a control with id 1 and gives the object behind its window. T must be the class that
  // handles windows of this name, because the result isn't checked.
  template <class T>
  T& Add(std::u16string_view name, uint32_t style, Rect rect = {10, 10, 250, 160}) {
    return *FindHandler<T>(form.Add(name, u"", style, rect, 1));
  }
  Driver driver;
  Form form;
};

TEST_F(MoreControls, ListViewAsksBeforeARowChanges) {
  auto& list = Add<ListView>(u"SysListView32", LVS_REPORT);
  list.SetExtendedStyle(LVS_EX_CHECKBOXES | LVS_EX_FULLROWSELECT);
  list.InsertColumn(-1, u"Point", 100);
  for (const char16_t* name : {u"c", u"a", u"b"}) list.InsertRow(-1, name, -1, name[0]);
  form.notified = [&](const NotifyHeader& header) -> LRESULT {
    if (header.code != LVN_ITEMCHANGING) return 0;
    const auto& notice = reinterpret_cast<const ListViewNotice&>(header);
    // The exclusive or leaves the bits that change. Row 1 thus refuses a new check mark, but may
    // still be selected.
    return notice.row == 1 && (notice.newState ^ notice.oldState) & LVIS_STATEIMAGEMASK;
  };
  driver.Idle();
  auto box = [&](int row) { return list.CellRect(row, 0).TopLeft() + Point{8, 8}; };
  driver.Click(list.hwnd(), box(0));
  driver.Click(list.hwnd(), box(1));
  EXPECT_TRUE(list.IsChecked(0));
  EXPECT_FALSE(list.IsChecked(1));

  // 30 further to the right is beside the check box, so the click selects the row.
  driver.Click(list.hwnd(), box(0) + Point{30, 0});
  driver.KeyDown(VK_SHIFT);
  driver.Click(list.hwnd(), box(1) + Point{30, 0});
  driver.KeyUp(VK_SHIFT);
  EXPECT_EQ(list.SelectedCount(), 2);
  // Moves the focus without selecting.
  driver.Key(VK_DOWN, {VK_CONTROL});
  EXPECT_EQ(list.FocusedRow(), 2);
  EXPECT_FALSE(list.IsSelected(2));

  list.SetRows(5, [](int, int) { return std::u16string(u"d"); });
  // Shift has to extend from the row that the program has selected: 3 to 1 makes three rows. From
  // the earlier click on row 0 it would be two.
  list.SetState(3, LVIS_SELECTED | LVIS_FOCUSED, LVIS_SELECTED | LVIS_FOCUSED);
  driver.KeyDown(VK_SHIFT);
  driver.Click(list.hwnd(), box(1) + Point{30, 0});
  driver.KeyUp(VK_SHIFT);
  EXPECT_EQ(list.SelectedCount(), 3);
}

// Rows that come at once bring both bars.
TEST_F(MoreControls, ListViewShowsItsLastRowAboveTheBar) {
  auto& list = Add<ListView>(u"SysListView32", LVS_REPORT | LVS_NOCOLUMNHEADER);
  // The column just fits. The vertical bar that 30 rows need takes some of that width, so the
  // horizontal bar appears, too, and could cover the last row. No Idle comes between the rows and
  // EnsureVisible, which has to reckon with both bars itself.
  list.InsertColumn(-1, u"Line", GetClientRect(list.hwnd()).Width());
  driver.Idle();
  for (int i = 0; i < 30; ++i) list.InsertRow(-1, u"line", -1, 0);
  list.EnsureVisible(29);
  driver.Idle();
  EXPECT_LE(list.RowRect(29).bottom, GetClientRect(list.hwnd()).bottom);
}

TEST_F(MoreControls, TreeShowsItsLastItemAboveTheBar) {
  auto& tree = Add<TreeView>(u"SysTreeView32", TVS_HASLINES);
  TreeItem last = 0;
  // The long texts bring the horizontal bar, the 30 items the vertical one.
  for (int i = 0; i < 30; ++i) last = tree.Insert({.text = std::u16string(100, u'm')});
  tree.EnsureVisible(last);
  driver.Idle();
  EXPECT_LE(tree.ItemRect(last).bottom, GetClientRect(tree.hwnd()).bottom);
}

TEST_F(MoreControls, HeaderDividersCanBeHeldFast) {
  auto& list = Add<ListView>(u"SysListView32", LVS_REPORT);
  list.InsertColumn(-1, u"Point", 100);
  list.InsertColumn(-1, u"Code", 60);
  driver.Idle();
  HWND header = list.Header().hwnd();
  auto drag = [&] {
    driver.Advance(1000);  // no double click
    // The divider of a column 100 wide is at 99; a drag of 40 makes it 140.
    driver.Press(header, {99, 8});
    driver.MoveTo(header, {139, 8});
    driver.Release();
  };
  drag();
  EXPECT_EQ(list.ColumnWidth(0), 140);
  // An answer other than 0 to HDN_BEGINTRACK holds the divider. The width is set back to 100 so
  // that the same drag meets it again.
  form.notified = [](const NotifyHeader& notice) -> LRESULT { return notice.code == HDN_BEGINTRACK; };
  list.SetColumnWidth(0, 100);
  drag();
  EXPECT_EQ(list.ColumnWidth(0), 100);
  EnableWindow(list.hwnd(), false);
  EXPECT_FALSE(IsWindowEnabled(header)) << "it looks as the list does";
}

// A list of any length asks for the texts that show, and no others.
TEST_F(MoreControls, ListViewTakesTextsFromOutside) {
  auto& list = Add<ListView>(u"SysListView32", LVS_REPORT);
  list.InsertColumn(-1, u"Point", 60);
  int asked = 0;
  list.SetRows(100'000, [&](int row, int) {
    constexpr int kSlow = 100;  // as from a file
    // Row 100 costs two seconds of the driver's clock. Fitting the column must not go through all
    // rows at this price: in the end fewer than 200 have been asked for, yet the column is wide
    // enough for the last one.
    if (row == kSlow) driver.Advance(2000);
    ++asked;
    return os::UserLocale().FormatNumber(row);
  });
  driver.Idle();
  EXPECT_GT(asked, 0);
  EXPECT_LT(asked, 20);
  list.FitColumn(0, false);
  EXPECT_GT(list.ColumnWidth(0), list.TextWidth(u"99999")) << "the last row isn't in sight";
  driver.Click(list.hwnd(), list.CellRect(2, 0).Center());
  driver.Key(VK_END, {VK_SHIFT});
  // Rows 2 to 99,999.
  EXPECT_EQ(list.SelectedCount(), 99'998);
  list.FitColumn(0, false);
  EXPECT_GT(list.ColumnWidth(0), list.TextWidth(u"99999"));
  EXPECT_LT(asked, 200);
  driver.Type(u"7001");
  EXPECT_EQ(list.FocusedRow(), 7001);
  asked = 0;
  driver.Type(u"xyz");
  EXPECT_EQ(list.FocusedRow(), 7001);
  EXPECT_EQ(driver.Beeps(), 3);
  // The search for "x" may go through all 100,000 rows. "y" and "z" can't find anything either and
  // must not search again, or it would be 300,000.
  EXPECT_LT(asked, 101'000) << "all of them once";

  // The last argument makes typed letters search column 1, where the texts are P0 to P49; in
  // column 0 each row has the same text.
  list.SetRows(
      50, [](int row, int column) { return column ? u"P" + os::UserLocale().FormatNumber(row) : u"Village"; },
      1);
  driver.Type(u"P23");
  EXPECT_EQ(list.FocusedRow(), 23);
  driver.Type(u"x");
  EXPECT_EQ(list.FocusedRow(), 23);
  // Three from before and one for "x".
  EXPECT_EQ(driver.Beeps(), 4);
}

TEST_F(MoreControls, ListViewLabelsCanBeChanged) {
  auto& list = Add<ListView>(u"SysListView32", static_cast<uint32_t>(LVS_REPORT) | LVS_EDITLABELS);
  list.InsertColumn(-1, u"Name", 100);
  list.InsertRow(-1, u"Old");
  form.notified = [](const NotifyHeader& header) -> LRESULT {
    const auto& notice = reinterpret_cast<const ListViewNotice&>(header);
    // Accepts the new label if there is a text and it isn't empty; any other notice is answered
    // with 0.
    return header.code == LVN_ENDLABELEDIT && notice.text && !notice.text->empty();
  };
  // The second round begins with "New" and breaks off with Escape, so it has to end with "New" as
  // well. Typing replaces the old label, which must therefore be selected when the field opens.
  for (const auto& [typed, key, result] :
       {std::tuple{u"New", VK_RETURN, u"New"}, {u"Other", VK_ESCAPE, u"New"}}) {
    ASSERT_TRUE(list.EditLabel(0));
    driver.Type(typed);
    driver.Key(key);
    EXPECT_EQ(list.Text(0, 0), result);
    EXPECT_EQ(GetFocus(), list.hwnd());
  }
}

TEST_F(MoreControls, ADoubleClickOnALabelOpensItsRow) {
  auto& list = Add<ListView>(u"SysListView32", static_cast<uint32_t>(LVS_REPORT) | LVS_EDITLABELS);
  list.InsertColumn(-1, u"Name", 100);
  list.InsertRow(-1, u"North");
  std::vector<int32_t> codes;
  form.notified = [&](const NotifyHeader& header) -> LRESULT {
    if (header.code == LVN_ITEMACTIVATE || header.code == LVN_BEGINLABELEDIT) codes.push_back(header.code);
    return 0;
  };
  const Point label = list.CellRect(0, 0).TopLeft() + Point{12, 8};
  driver.Click(list.hwnd(), label);
  // The first click selects the row. A further click on it would open the label after a while, but
  // the double click has to call that off: a second later there is still just the activation.
  driver.DoubleClick(list.hwnd(), label);
  driver.Advance(1000);
  EXPECT_EQ(codes, (std::vector<int32_t>{LVN_ITEMACTIVATE}));
  // Now a single click on the selected row, with time to pass, does open the label.
  driver.Click(list.hwnd(), label);
  driver.Advance(1000);
  EXPECT_EQ(codes.back(), LVN_BEGINLABELEDIT);
}

TEST_F(MoreControls, TabsScrollWhenThereAreTooMany) {
  const HWND tabs = form.Add(u"SysTabControl32", u"", WS_TABSTOP, {10, 10, 260, 160}, 1);
  for (int i = 0; i < 12; ++i) {
    const TabItem tab{.text = u"Corrections"};
    // 99 is past the end, so each tab is appended.
    SendMessage(tabs, TCM_INSERTITEM, 99, reinterpret_cast<LPARAM>(&tab));
  }
  auto place = [&](WPARAM tab) {
    Rect rect;
    SendMessage(tabs, TCM_GETITEMRECT, tab, reinterpret_cast<LPARAM>(&rect));
    return rect;
  };
  const int width = place(0).Width();
  EXPECT_GT(width, 60) << "texts stay readable";
  EXPECT_EQ(place(0).left, 2);
  // The arrow at 240 moves the row on by one tab, the one at 221 moves it back. Two clicks put tab
  // 2 at the left edge; the selected tab stays 0.
  driver.Click(tabs, {240, 10});
  driver.Click(tabs, {240, 10});
  EXPECT_EQ(place(2).left, 2);
  EXPECT_EQ(SendMessage(tabs, TCM_GETCURSEL), 0);
  driver.Click(tabs, {221, 10});
  EXPECT_EQ(place(1).left, 2);
  SendMessage(tabs, TCM_SETCURSEL, 11);
  EXPECT_LT(place(11).right, 220) << "the picked tab is in sight";
  // More clicks than there are tabs. The row must stop while the last tab still ends within one
  // tab's width of the arrows at 220.
  for (int i = 0; i < 20; ++i) driver.Click(tabs, {240, 10});
  EXPECT_GT(place(11).right, 220 - width) << "the row ends there";
}

TEST_F(MoreControls, TreeFillsWhenItOpens) {
  auto& tree = Add<TreeView>(u"SysTreeView32", TVS_HASBUTTONS | TVS_HASLINES | TVS_LINESATROOT);
  std::vector<LPARAM> deleted;
  int filled = 0;
  form.notified = [&](const NotifyHeader& header) -> LRESULT {
    const auto& notice = reinterpret_cast<const TreeViewNotice&>(header);
    if (header.code == TVN_DELETEITEM) deleted.push_back(notice.data);
    // Goes on only when the first item opens and has no children yet, so opening it a second time
    // doesn't fill it again.
    if (header.code != TVN_ITEMEXPANDING || !notice.expand || notice.data != 1 ||
        !tree.Children(notice.item).empty())
      return 0;
    ++filled;
    for (const char16_t* name : {u"b", u"a"}) tree.Insert({.text = name, .data = name[0]}, notice.item);
    tree.Sort(notice.item);
    return 0;
  };
  // hasChildren gives the item its button before there are any children. An item for which nobody
  // then inserts some stays closed.
  TreeItem full = tree.Insert({.text = u"Full", .hasChildren = true, .data = 1});
  TreeItem empty = tree.Insert({.text = u"Empty", .hasChildren = true, .data = 2});
  driver.Idle();
  auto button = [&](TreeItem item) { return Point{11, tree.ItemRect(item).Center().y}; };
  for (int i = 0; i < 3; ++i) driver.Click(tree.hwnd(), button(full));  // open, close, open
  driver.Click(tree.hwnd(), button(empty));
  EXPECT_EQ(filled, 1);
  EXPECT_FALSE(tree.IsExpanded(empty));
  EXPECT_EQ(tree.Get(tree.FirstChild(full)).text, u"a");

  SetFocus(tree.hwnd());
  driver.Key(VK_HOME);
  driver.Key(VK_DOWN);
  EXPECT_EQ(tree.Selected(), tree.FirstChild(full));
  // The first Left goes from the child to its parent, the second one closes the parent.
  driver.Key(VK_LEFT);
  driver.Key(VK_LEFT);
  EXPECT_EQ(tree.Selected(), full);
  EXPECT_FALSE(tree.IsExpanded(full));
  driver.Type(u"Full");
  // Opens the item again, and as a key that isn't text it ends the word "Full".
  driver.Key(VK_RIGHT);
  driver.Type(u"b");  // a new word
  EXPECT_EQ(tree.Get(tree.Selected()).text, u"b");
  // The form outlives the locals of this test, so the tree goes now, while the vector that the
  // handler writes to is there.
  DestroyWindow(tree.hwnd());
  // The last item goes first, and children go before their parent: Empty, then b and a, then Full.
  EXPECT_EQ(deleted, (std::vector<LPARAM>{2, u'b', u'a', 1}));
}

TEST_F(MoreControls, UpDownCountsInItsField) {
  HWND field = form.Add(u"Edit", u"9", 0, {10, 10, 100, 30}, 5);
  // UDS_AUTOBUDDY takes the control created just before, so the field has to be there first. The
  // arrows lie inside its right edge, and the field gets narrower for them.
  HWND arrows =
      form.Add(u"msctls_updown32", u"", UDS_AUTOBUDDY | UDS_SETBUDDYINT | UDS_ALIGNRIGHT | UDS_WRAP, {}, 6);
  SendMessage(arrows, UDM_SETRANGE32, 1, 12);
  EXPECT_EQ(GetRectInParent(arrows).right, 100);
  const int end = GetRectInParent(field).right;
  // Returns the former buddy, which is the same field. It must not be made narrower a second time.
  EXPECT_EQ(SendMessage(arrows, UDM_SETBUDDY, field), field);
  EXPECT_EQ(GetRectInParent(field).right, end) << "it gives way once";
  driver.Click(arrows, {8, 4});
  EXPECT_EQ(GetWindowText(field), u"10");
  SetWindowText(field, u"12");
  // The upper arrow counts up; past 12 the range begins again at 1.
  driver.Click(arrows, {8, 4});
  EXPECT_EQ(GetWindowText(field), u"1");
  // An answer other than 0 refuses the step.
  form.notified = [](const NotifyHeader&) -> LRESULT { return 1; };
  driver.Click(arrows, {8, 4});
  EXPECT_EQ(GetWindowText(field), u"1");
  form.notified = {};
  driver.Press(arrows, {8, 4});
  // An arrow that is held down repeats, so the value goes from 1 past 3.
  driver.Advance(700);
  driver.Release();
  EXPECT_GT(SendMessage(arrows, UDM_GETPOS), 3);
}

TEST_F(MoreControls, TipsComeWhenTheMouseRests) {
  HWND button = form.Add(u"Button", u"Go", 0, {10, 10, 100, 33}, 5);
  ToolTip tip;
  tip.Add(button, u"Start the computation");
  tip.Add(form.hwnd(), 3, {0, 100, 50, 150}, [] { return std::u16string(u"worded late"); });
  driver.MoveTo(button, {5, 5});
  EXPECT_FALSE(tip.Visible());
  driver.Advance(600);
  EXPECT_TRUE(tip.Visible());
  // A click hides the tip, and it stays away though the mouse keeps resting there.
  driver.Click(button);
  driver.Advance(2000);
  EXPECT_FALSE(tip.Visible());
  driver.MoveTo(form.hwnd(), {10, 120});
  driver.Advance(600);
  EXPECT_TRUE(tip.Visible());
  // Outside the rectangle, which ends at 50, the tip goes at once and not after a wait.
  driver.MoveTo(form.hwnd(), {60, 120});
  EXPECT_FALSE(tip.Visible());
  // The tip still knows this window; letting time pass shows that it gets along without it.
  DestroyWindow(button);
  driver.Advance(600);
}

class OneButton final : public ButtonRow {
 public:
  bool isHot() const { return hot() >= 0; }

 private:
  // The whole window is one part, so the button is hot just when the mouse counts as being over
  // the row.
  int PartAt(Point) const override { return 0; }
  void Pressed(int) override {}
};

TEST_F(MoreControls, OnlyTheButtonUnderTheMouseIsLit) {
  OneButton left, right;
  left.Create({.style = WS_CHILD | WS_VISIBLE, .rect = {0, 0, 50, 20}, .parent = form.hwnd()});
  right.Create({.style = WS_CHILD | WS_VISIBLE, .rect = {50, 0, 100, 20}, .parent = form.hwnd()});
  driver.MoveTo(left.hwnd(), {5, 5});
  EXPECT_TRUE(left.isHot());
  driver.MoveTo(right.hwnd(), {5, 5});
  EXPECT_FALSE(left.isHot());
  EXPECT_TRUE(right.isHot());
  driver.MoveTo(form.hwnd(), {10, 60});
  EXPECT_FALSE(right.isHot());
  driver.MoveTo(left.hwnd(), {5, 5});
  // The mouse doesn't move here, so the light has to go out because of the hiding alone.
  ShowWindow(left.hwnd(), SW_HIDE);  // as on the page of a wizard that Alt+N leaves
  driver.Idle();
  EXPECT_FALSE(left.isHot());
}

TEST_F(MoreControls, EachButtonOfABarHasATip) {
  std::u16string text = u"Compute";
  ToolTip tip;
  tip.Add(form.hwnd(), 1, {}, [&] { return text; });
  driver.MoveTo(form.hwnd(), {10, 120});
  driver.Advance(600);
  EXPECT_TRUE(tip.Visible());
  // The text is asked for anew: when it has changed, the tip goes with the next move and comes
  // back after the wait. An empty text shows none.
  for (const char16_t* next : {u"", u"Print"}) {
    text = next;
    driver.MoveTo(form.hwnd(), {60, 120});
    EXPECT_FALSE(tip.Visible());
    driver.Advance(600);
    EXPECT_EQ(tip.Visible(), !text.empty());
  }
}

TEST_F(MoreControls, RichLineKeepsItsColours) {
  auto& line = Add<RichLine>(u"RichEdit20A", 0, {10, 10, 250, 30});
  const TextColors red{.text = 0x0000C0}, blue{.text = 0xC00000};
  line.Append(u"Lot", red);
  line.Append(u"|", {});
  line.Append(u"12", blue);
  EXPECT_EQ(form.TakeLog(), "1:update 1:change 1:update 1:change 1:update 1:change ");
  SetFocus(line.hwnd());
  // Selects the "1" of "12". What is typed takes its place, and the "2" moves from position 5 to 7
  // and stays blue.
  line.Select(4, 5);
  driver.Type(u"345");
  EXPECT_EQ(GetWindowText(line.hwnd()), u"Lot|3452");
  EXPECT_EQ(line.ColorsAt(2), red);
  EXPECT_EQ(line.ColorsAt(7), blue);
  EXPECT_EQ(line.PositionAt(line.PointOf(5)), 5u);
}

TEST_F(MoreControls, DraggedPictureLeavesNoTrace) {
  HBITMAP strip = CreateBitmap(Size{32, 16}, kImageMask);
  // The strip holds two pictures of 16 by 16; this draws a diagonal into the second, which is
  // number 1.
  for (int i = 0; i < 16; ++i) GetBitmap(strip)->Row(i)[16 + i] = 0xFF000000;
  HIMAGELIST images = CreateImageList(strip, 16);
  driver.Idle();
  const std::vector<uint32_t> before = GetBitmap(DesktopBitmap())->pixels;
  {
    DragImage drag(images, 1, {8, 8});
    drag.Move({50, 50});
    EXPECT_NE(GetBitmap(DesktopBitmap())->pixels, before);
    // The picture is held at 8, 8, so here it reaches past the corner of the screen. What it
    // covers must be put back correctly even then.
    drag.Move({0, 0});
    drag.Move({55, 52});
  }
  // Compared after the block, because the end of DragImage has to put back the last place. The
  // image list may go only after that.
  EXPECT_EQ(GetBitmap(DesktopBitmap())->pixels, before);
  DestroyImageList(images);
  DeleteObject(strip);
}

}  // namespace

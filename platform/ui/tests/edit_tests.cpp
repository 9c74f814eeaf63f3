/*
 * Editing is checked on two levels: EditText, AppendLines and LinePlaces directly, without a
 * window, and controls on a Form through the driver's keys and clicks or through messages. The
 * form writes down what its controls report, and TakeLog hands that over and empties it, so an
 * expected log covers only what came after the last call. Many tests are one long sequence in
 * which each step starts from the text, caret and selection that the step before left behind.
 */
#include <gtest/gtest.h>

#include "form.h"
#include "ui/controls/edit_text.h"
#include "ui/controls/line_places.h"
#include "ui/dialogs/dialog.h"
#include "ui/windows/clipboard.h"

namespace {

using namespace ui;

TEST(EditText, StepsBackAndForth) {
  EditText text;
  text.SetText(u"12 m");
  text.Select(2, 2);
  // Three separate replacements, but kTyping joins them into one step from "12 m" to "12.50 m".
  // The 7 is a second step, so two calls of Undo use up the history; SetText leaves nothing to
  // undo.
  for (char16_t c : std::u16string(u".50")) text.Replace(std::u16string(1, c), EditText::Undoable::kTyping);
  text.Select(0, 5);
  text.Replace(u"7", EditText::Undoable::kYes);
  EXPECT_EQ(text.Text(), u"7 m");
  EXPECT_TRUE(text.Undo());
  EXPECT_EQ(text.Text(), u"12.50 m");
  EXPECT_TRUE(text.Undo());  // what was typed in one go is one step
  EXPECT_EQ(text.Text(), u"12 m");
  EXPECT_FALSE(text.Undo());
  EXPECT_TRUE(text.Redo() && text.Redo());
  EXPECT_EQ(text.Text(), u"7 m");
  EXPECT_FALSE(text.Redo());
}

TEST(EditText, CaretKeepsOutOfPairs) {
  EditText text;
  // The pair takes 1 and 2, b is at 3, CR and LF are at 4 and 5, and c is at 6. A place inside a
  // pair moves back to its start, so 2 becomes 1 and 5 becomes 4.
  text.SetText(u"a\U0001F4CDb\r\nc");
  EXPECT_EQ(text.Next(1), 3u);
  EXPECT_EQ(text.Previous(3), 1u);
  EXPECT_EQ(text.Next(4), 6u);
  EXPECT_EQ(text.Previous(6), 4u);
  text.Select(2, 5);
  EXPECT_EQ(text.Anchor(), 1u);
  EXPECT_EQ(text.Caret(), 4u);
  text.SetLimit(8);
  text.Select(7, 7);
  // With 7 of 8 units used one is free, but the character needs two; it is refused as a whole.
  EXPECT_FALSE(text.Replace(u"\U0001F4CD", EditText::Undoable::kYes));  // half of it would fit
  EXPECT_EQ(text.Length(), 7u);
}

TEST(EditText, LinesWrapBetweenWords) {
  auto measure = [](std::u16string_view line) {
    std::vector<int> edges;
    for (std::size_t i = 1; i <= line.size(); ++i) edges.push_back(static_cast<int>(i));
    return edges;
  };
  std::u16string text = u"one two  three\r\n\r\nabcdefghijkl m";
  std::vector<EditLine> lines;
  // Each character is 1 wide and a line holds 8. The blanks after "two" hang over the edge, giving
  // 9 characters, so that "three" starts its line at 9. The word of 12 letters fits nowhere and is
  // cut after 8.
  AppendLines(&lines, text, 0, 8, measure);
  std::vector<std::u16string> pieces;
  for (const EditLine& line : lines) pieces.push_back(text.substr(line.start, line.length));
  EXPECT_EQ(pieces, (std::vector<std::u16string>{u"one two  ", u"three", u"", u"abcdefgh", u"ijkl m"}));
  EXPECT_EQ(LineOf(lines, 9), 1u);
  EXPECT_EQ(LineOf(lines, 15), 1u);  // between CR and LF
  EXPECT_EQ(LineOf(lines, text.size()), 4u);
}

TEST(Edit, KeysAndClipboard) {
  Driver driver;
  Form form;
  HWND edit = form.Add(u"Edit", u"north pillar", 0, {10, 10, 200, 30}, 1);
  driver.Click(edit, {3, 8});
  driver.Key(VK_RIGHT, {VK_CONTROL, VK_SHIFT});
  driver.Key('X', {VK_CONTROL});
  EXPECT_EQ(GetWindowText(edit), u"pillar");
  EXPECT_EQ(GetClipboardText(), u"north ");
  driver.Key(VK_END);
  driver.Key(VK_BACK, {VK_CONTROL});
  EXPECT_EQ(GetWindowText(edit), u"");
  driver.Key('Z', {VK_CONTROL});
  driver.Key(VK_END);
  driver.Type(u" ");
  driver.Key('V', {VK_CONTROL});
  EXPECT_EQ(GetWindowText(edit), u"pillar north ");
  // Takes back only the paste, leaving "pillar " with the typed blank, which the next key deletes.
  driver.Key('Z', {VK_CONTROL});
  driver.Key(VK_BACK);
  driver.Key(VK_HOME);
  driver.Key(VK_DELETE);
  EXPECT_EQ(GetWindowText(edit), u"illar");
  driver.DoubleClick(edit, {10, 8});
  driver.Type(u"x");
  EXPECT_EQ(GetWindowText(edit), u"x");
  SetWindowText(edit, u"553530.455, 5371.2");
  driver.DoubleClick(edit, {10, 8});
  driver.Type(u"7");
  EXPECT_EQ(GetWindowText(edit), u"7, 5371.2") << "a number is one word";
}

TEST(Edit, ReportsEveryChangeBeforeItIsSeen) {
  Driver driver;
  Form form;
  HWND edit = form.Add(u"Edit", u"1", ES_NUMBER, {10, 10, 200, 30}, 7);
  EXPECT_EQ(form.TakeLog(), "");
  SetWindowText(edit, u"12");
  EXPECT_EQ(form.TakeLog(), "7:update 7:change ");
  driver.Click(edit);
  EXPECT_EQ(form.TakeLog(), "7:focus ");
  SendMessage(edit, EM_LIMITTEXT, 3);
  // The a is no digit and is dropped without a report. The 3 fills the field up to its limit, so
  // the 4 only brings the report that it is full.
  driver.Type(u"a34");
  EXPECT_EQ(GetWindowText(edit), u"123");
  EXPECT_EQ(form.TakeLog(), "7:update 7:change 7:full ");
  SendMessage(edit, EM_SETREADONLY, 1);
  driver.Key(VK_BACK);
  driver.Type(u"9");
  EXPECT_EQ(GetWindowText(edit), u"123");
}

TEST(Edit, MenuOffersWhatIsPossible) {
  Driver driver;
  Form form;
  HWND edit = form.Add(u"Edit", u"pillar", ES_READONLY, {10, 10, 200, 30}, 7);
  // Emptied first, so that the text found later can only come from the menu's copy command.
  SetClipboardText(u"");
  SetFocus(edit);
  driver.Next([&] { driver.Key('A'); });
  driver.RightClick(edit, {5, 5});
  driver.Next([&] { driver.Key('C'); });
  driver.RightClick(edit, {5, 5});
  EXPECT_EQ(GetClipboardText(), u"pillar");
  driver.Next([&] {
    // The menu stays open after a greyed item's key, so the step has to close it with Escape for
    // RightClick to come back.
    driver.Key('T');  // cutting is greyed: nothing happens
    driver.Key(VK_ESCAPE);
  });
  driver.RightClick(edit, {5, 5});
  EXPECT_EQ(GetWindowText(edit), u"pillar");
}

TEST(Edit, PressCommitsAFieldBeforeTheClick) {
  Driver driver;
  Form form;
  HWND edit = form.Add(u"Edit", u"", 0, {10, 10, 200, 30}, 1);
  HWND button = form.Add(u"Button", u"Store", 0, {10, 40, 90, 63}, 2);
  driver.Click(edit);
  form.TakeLog();
  driver.Press(button, {5, 5});
  EXPECT_EQ(form.TakeLog(), "1:left ");
  // The button is 80 wide, so x = 200 is outside and the release there is no click. The field has
  // already reported that it was left, so the later click adds only the button's own report.
  driver.MoveTo(button, {200, 5});
  driver.Release();
  EXPECT_EQ(form.TakeLog(), "");
  driver.Click(button);
  EXPECT_EQ(form.TakeLog(), "2:clicked ");
}

TEST(Edit, ScrollsManyLines) {
  Driver driver;
  Form form;
  HWND edit = form.Add(u"Edit", u"", static_cast<uint32_t>(ES_MULTILINE) | WS_VSCROLL, {10, 10, 200, 90}, 1);
  std::u16string text;
  // Fifty breaks make 51 lines, the last one empty. The caret ends up there and pulls the view
  // down, so the first visible line is 51 less one page.
  for (int i = 0; i < 50; ++i) text += u"line\r\n";
  SendMessage(edit, EM_REPLACESEL, 0, reinterpret_cast<LPARAM>(text.c_str()));
  EXPECT_EQ(SendMessage(edit, EM_GETLINECOUNT), 51);
  LRESULT top = SendMessage(edit, EM_GETFIRSTVISIBLELINE);
  EXPECT_EQ(GetScrollInfo(edit, SB_VERT).pos, top);
  EXPECT_EQ(top, 51 - GetScrollInfo(edit, SB_VERT).page);
  SetFocus(edit);
  // From the start of the empty last line this selects exactly the line above with its break, and
  // deleting it leaves 50.
  driver.Key(VK_UP, {VK_SHIFT});
  driver.Key(VK_DELETE);
  EXPECT_EQ(SendMessage(edit, EM_GETLINECOUNT), 50);
  driver.Key(VK_HOME, {VK_CONTROL});
  EXPECT_EQ(SendMessage(edit, EM_GETFIRSTVISIBLELINE), 0);
}

TEST(Edit, OnlyFieldsAreSelectedWithTheFocus) {
  Form form;
  const auto selected = [&](uint32_t style) {
    const HWND edit = form.Add(u"Edit", u"text", style, {10, 10, 200, 90}, 1);
    FocusControl(edit);
    return HighWord(static_cast<WPARAM>(SendMessage(edit, EM_GETSEL)));
  };
  EXPECT_EQ(selected(ES_AUTOHSCROLL), 4);
  EXPECT_EQ(selected(static_cast<uint32_t>(ES_MULTILINE) | ES_READONLY), 0) << "a description";
}

TEST(Button, RadioButtonsOfOneGroup) {
  Driver driver;
  Form form;
  HWND one =
      form.Add(u"Button", u"1", static_cast<uint32_t>(BS_AUTORADIOBUTTON) | WS_GROUP, {10, 10, 100, 26}, 1);
  HWND two = form.Add(u"Button", u"2", BS_AUTORADIOBUTTON, {10, 30, 100, 46}, 2);
  HWND other =
      form.Add(u"Button", u"3", static_cast<uint32_t>(BS_AUTORADIOBUTTON) | WS_GROUP, {10, 50, 100, 66}, 3);
  // WS_GROUP starts a new group, so 1 and 2 exclude each other while 3 stands alone. Unchecking 1
  // by the click on 2 is not reported.
  for (HWND button : {other, one, two}) driver.Click(button);
  EXPECT_EQ(SendMessage(one, BM_GETCHECK), BST_UNCHECKED);
  EXPECT_EQ(SendMessage(two, BM_GETCHECK), BST_CHECKED);
  EXPECT_EQ(SendMessage(other, BM_GETCHECK), BST_CHECKED);
  EXPECT_EQ(form.TakeLog(), "3:clicked 1:clicked 2:clicked ");
}

TEST(LinePlaces, HebrewRunsFromRightToLeft) {
  // "P " stands first, then the three letters from right to left, then " m".
  const std::u16string line = u"P \u05D0\u05D1\u05D2 m";
  // The numbers are right edges in the order on the screen: the third letter ends at 25, the
  // second at 35, the first at 45. So x = 16, at the left of the third letter, is the place behind
  // it, column 5.
  const LinePlaces places(line, {10, 15, 25, 35, 45, 50, 60}, false);
  EXPECT_EQ(places.Caret(0), 0);
  EXPECT_EQ(places.Caret(2), 45);  // in front of the first letter, which is its right
  EXPECT_EQ(places.Caret(4), 25);
  EXPECT_EQ(places.Caret(7), 60);
  EXPECT_EQ(places.ColumnAt(44), 2u);
  EXPECT_EQ(places.ColumnAt(16), 5u);
  // Selecting "P " and the first letter marks two places.
  const std::vector<LinePlaces::Piece> marked = places.Pieces(0, 3);
  ASSERT_EQ(marked.size(), 2u);
  EXPECT_EQ(marked[0].right, 15);
  EXPECT_EQ(marked[1].left, 35);
  EXPECT_EQ(marked[1].right, 45);
}

}  // namespace

/*
 * Shows and edits the text of a field in one or several lines, with the text, selection and undo
 * steps held in `edit_` and the display lines in `lines_`. Keys, clipboard and messages end in
 * `Insert`, which calls `edit_.Replace`; its change callback lays the lines out again, repaints
 * and tells the parent. Places run through one chain: `Edges` gives the columns of a line,
 * `LineLeft` its start, and `PointOf` and `PositionAt` convert between text positions and pixels
 * for caret, mouse and painting. `topLine_` and `scrollX_` hold the scrolled place, which
 * `ScrollTo` sets and `UpdateBars` limits. Notifications can destroy the window, so code that goes
 * on after one tests a local copy of the handle first.
 */
#include "ui/edit_view.h"

#include <cstring>

#include "os/text.h"
#include "ui/clipboard.h"

namespace ui {

namespace {

// Tab stops lie this many average character widths apart, counted from the start of the line and
// not of the window.
constexpr int kTabColumns = 8;
constexpr int kDragScrollMs = 50;
constexpr int kWheelLines = 3;

}  // namespace

EditView::EditView() {
  // The callback holds `this`, so the view has to stay at its address as long as `edit_` can
  // report changes.
  edit_.changed = [this](const EditText::Change& change) { OnTextChange(change); };
}

// ---- places

Rect EditView::TextArea() const {
  Rect area = Client();
  area.left += marginLeft_;
  area.right -= marginRight_;
  if (Multiline()) {
    area.top += 1;
  } else {
    // A single line stands in the middle: a client height of 21 and a line height of 15 move the
    // top down by 3. If the line is taller than the field, it starts at the top and is cut below.
    area.top += std::max(0, (area.Height() - LineHeight()) / 2);
  }
  return area;
}

std::u16string EditView::Shown(std::u16string_view lineText) const {
  // One bullet for each UTF-16 unit keeps the length, so that columns, edges and selection ends
  // found in the real text fit the shown one too.
  if (Style() & ES_PASSWORD) return std::u16string(lineText.size(), u'\u2022');
  return std::u16string(lineText);
}

std::vector<int> EditView::Edges(std::u16string_view lineText) const {
  // Entry i is the right edge of unit i, in pixels from the line's start; the left edge is the
  // entry before, or 0 for the first. An empty line gives no entries, which is why callers test
  // for that before they take `back()`.
  std::vector<int> edges = MeasureCharacters(Font(), Shown(lineText));
  if (lineText.find(u'\t') == std::u16string_view::npos) return edges;
  const int stop = kTabColumns * GetTextMetrics(Font()).averageWidth;
  int shift = 0;
  for (std::size_t i = 0; i < edges.size(); ++i) {
    edges[i] += shift;
    if (lineText[i] != u'\t') continue;
    // A tab reaches to the next stop beyond its own measured end, and `shift` carries the gain on
    // to what follows. With stops every 48 pixels and measured edges 6, 10, 16 for "a", tab, "b",
    // the tab ends at 48, the shift becomes 38 and "b" ends at 54.
    int to = (edges[i] / stop + 1) * stop;
    shift += to - edges[i];
    edges[i] = to;
  }
  return edges;
}

int EditView::LineLeft(int width) const {
  Rect area = TextArea();
  // Right and centred alignment count only while the line fits; a longer one starts at the left
  // and follows `scrollX_`. In an area of 101 pixels a line of 60 leaves 40 spare, so centring
  // moves it by 20.
  int spare = area.Width() - 1 - width;  // the caret stands behind the last character
  if (spare > 0 && Style() & ES_RIGHT) return area.left + spare;
  if (spare > 0 && Style() & ES_CENTER) return area.left + spare / 2;
  return area.left - scrollX_;
}

Point EditView::PointOf(std::size_t position) const {
  position = std::min(position, edit_.Length());
  std::size_t index = LineOf(lines_, position);
  const EditLine& line = lines_[index];
  std::vector<int> edges = Edges(TextOf(line));
  // A position inside the line break lies beyond `length` and is shown at the end of the line's
  // text. The row is relative to `topLine_`, so lines scrolled out above give a `y` over the text
  // area.
  std::size_t column = std::min(position - line.start, line.length);
  int x = LineLeft(edges.empty() ? 0 : edges.back()) + (column == 0 ? 0 : edges[column - 1]);
  int row = static_cast<int>(index) - static_cast<int>(topLine_);
  return {x, TextArea().top + row * LineHeight()};
}

std::size_t EditView::PositionAt(Point point) const {
  // Division rounds towards zero, so without the extra 1 a point 5 pixels above the text would
  // count as row 0 instead of -1, and dragging upwards would not reach the line before. Rows
  // beyond either end then go to the first or last line.
  int row = (point.y - TextArea().top) / LineHeight() - (point.y < TextArea().top ? 1 : 0);
  auto index = static_cast<std::size_t>(
      std::clamp<int64_t>(static_cast<int64_t>(topLine_) + row, 0, static_cast<int64_t>(lines_.size()) - 1));
  const EditLine& line = lines_[Multiline() ? index : 0];
  std::vector<int> edges = Edges(TextOf(line));
  int x = point.x - LineLeft(edges.empty() ? 0 : edges.back());
  std::size_t column = 0;
  // The place changes at the middle of each character. With edges 10 and 20, an x of 14 gives
  // column 1 and an x of 15 gives column 2, as (10 + 20 + 1) / 2 is 15.
  while (column < line.length && x >= ((column == 0 ? 0 : edges[column - 1]) + edges[column] + 1) / 2)
    ++column;
  // Behind the last character of a wrapped line the next line begins already.
  if (column == line.length && column > 0 && !line.hard && line.start + line.length < edit_.Length())
    --column;
  return line.start + column;
}

Rect EditView::CaretRect() const { return Rect::At(PointOf(edit_.Caret()), {1, LineHeight()}); }

int EditView::WrapWidth() const {
  // 0 stands for no wrapping. Otherwise one pixel is kept for the caret, and the result is at
  // least 1 so that a very narrow field isn't taken for one that doesn't wrap.
  if (!Multiline() || Style() & ES_AUTOHSCROLL || Style() & WS_HSCROLL) return 0;
  return std::max(1, TextArea().Width() - 1);
}

// ---- changes

void EditView::OnTextChange(const EditText::Change& change) {
  // Lines are laid out before the parent hears of the change, so its handlers can already ask for
  // line numbers and places. While `creating_` is set, or without a window, the text changes
  // silently. A handler of EN_UPDATE may destroy the window; after that no member is touched.
  modified_ = true;
  column_ = -1;
  TextChanged(change);
  LayOut(change.at);
  HWND self = hwnd();
  if (!self || creating_) return;
  Notify(EN_UPDATE);
  if (!IsWindow(self)) return;
  Repaint();
  Notify(EN_CHANGE);
}

void EditView::LayOut(std::size_t from) {
  if (!Multiline()) {
    lines_ = {{0, edit_.Length(), false}};
    return;
  }
  // Everything before the line end that precedes the change stays.
  std::size_t keep = std::min(LineOf(lines_, from), lines_.size() - 1);
  while (keep > 0 && !lines_[keep - 1].hard) --keep;
  if (keep > 0) --keep;  // a change at a line's start can join it with the one before
  while (keep > 0 && !lines_[keep - 1].hard) --keep;
  // The start has to be read before `resize` drops the line that holds it.
  std::size_t start = lines_[keep].start;
  lines_.resize(keep);
  AppendLines(&lines_, edit_.Text(), start, WrapWidth(),
              [this](std::u16string_view text) { return Edges(text); });
  UpdateBars();
}

void EditView::UpdateBars() {
  if (layingOut_ || !hwnd()) return;
  // Setting a scroll bar can show or hide it, and the new size can lead back here through WM_SIZE
  // and `LayOut`. The flag turns such nested calls away.
  layingOut_ = true;
  int rows = std::max(1, TextArea().Height() / LineHeight());
  // The last page stays full: 10 lines in 4 rows allow a top line of at most 6. The inner minimum
  // keeps the unsigned difference from wrapping when there are fewer lines than rows, which gives
  // 0.
  topLine_ = std::min(topLine_, lines_.size() - std::min(lines_.size(), static_cast<std::size_t>(rows)));
  if (Style() & WS_VSCROLL) {
    int width = WrapWidth();
    SetScrollInfo(hwnd(), SB_VERT,
                  {.mask = SIF_RANGE | SIF_PAGE | SIF_POS,
                   .min = 0,
                   .max = static_cast<int32_t>(lines_.size()) - 1,
                   .page = rows,
                   .pos = static_cast<int32_t>(topLine_)});
    if (width != WrapWidth()) {
      // The bar came or went: the lines have another width now.
      lines_.clear();
      AppendLines(&lines_, edit_.Text(), 0, WrapWidth(),
                  [this](std::u16string_view text) { return Edges(text); });
    }
  }
  if (Style() & WS_HSCROLL) {
    int widest = 0;
    for (const EditLine& line : lines_) {
      // The range is the widest line in pixels. Each line is measured on every call, so the cost
      // grows with the length of the text.
      std::vector<int> edges = Edges(TextOf(line));
      if (!edges.empty()) widest = std::max(widest, edges.back());
    }
    SetScrollInfo(hwnd(), SB_HORZ,
                  {.mask = SIF_RANGE | SIF_PAGE | SIF_POS,
                   .min = 0,
                   .max = widest,
                   .page = TextArea().Width(),
                   .pos = scrollX_});
  }
  layingOut_ = false;
}

void EditView::Changed() {
  if (!hwnd()) return;
  // Wrapping and line places may all differ after a new margin or the like, so everything is laid
  // out from the first line.
  LayOut(0);
  Repaint();
}

void EditView::Insert(std::u16string text, EditText::Undoable undoable) {
  // A single-line field takes the text up to the first line break: "ab\r\ncd" becomes "ab".
  // Without a break `find_first_of` gives the largest number and the minimum leaves the text
  // whole. ReadOnly() isn't asked here; the paths for keys, cut, paste and clear do that before
  // they call.
  if (!Multiline()) text.resize(std::min(text.find_first_of(u"\r\n"), text.size()));
  if (Style() & ES_UPPERCASE) text = os::Upper(text);
  if (Style() & ES_LOWERCASE) text = os::Lower(text);
  HWND self = hwnd();
  // The new text takes the place of the selection, and an empty one just deletes it. Notifications
  // run inside this call, hence the test of the window before anything else is done.
  bool whole = edit_.Replace(text, undoable);
  if (!IsWindow(self)) return;
  if (!whole) {
    MessageBeep();
    Notify(EN_MAXTEXT);
  }
  if (IsWindow(self)) ScrollToCaret();
}

void EditView::ReplaceSelection(std::u16string_view text, EditText::Undoable undoable) {
  Insert(std::u16string(text), undoable);
}

void EditView::Erase(std::size_t to) {
  // An existing selection wins and `to` is ignored. Otherwise the stretch from the caret to `to`
  // is selected first; at either end of the text that stretch is empty, so Backspace at position 0
  // makes no change and sends nothing.
  if (!edit_.HasSelection()) edit_.Select(edit_.Caret(), to);
  if (edit_.HasSelection()) Insert({}, EditText::Undoable::kYes);
}

void EditView::Select(std::size_t anchor, std::size_t caret, bool scroll) {
  edit_.Select(anchor, caret);
  // Moving the caret by other means than up and down forgets the remembered column. `ShowCaret`
  // starts the blinking afresh, so that the caret is visible right after each move.
  column_ = -1;
  if (Focused()) ShowCaret(true);
  if (scroll) ScrollToCaret();
  Repaint();
}

// ---- scrolling

void EditView::ScrollTo(int x, std::size_t line) {
  bool aside = x != scrollX_;
  if (!aside && line == topLine_) return;
  scrollX_ = x;
  topLine_ = line;
  // `line` may lie beyond the last full page; `UpdateBars` pulls `topLine_` back, so this has to
  // come before the repaint.
  UpdateBars();
  Repaint();
  if (aside) Scrolled();
}

void EditView::ScrollToCaret() {
  Rect area = TextArea();
  if (area.Empty()) return;
  std::size_t index = LineOf(lines_, edit_.Caret());
  std::vector<int> edges = Edges(TextOf(lines_[index]));
  std::size_t column = std::min(edit_.Caret() - lines_[index].start, lines_[index].length);
  int width = edges.empty() ? 0 : edges.back(), x = column == 0 ? 0 : edges[column - 1];
  int room = area.Width() - 1, scroll = scrollX_;
  // To the left the view jumps a quarter of its width further, so that some text before the caret
  // shows; to the right it goes just far enough. With 100 pixels of room and a scroll of 90, a
  // caret at 60 gives 35, while one at 250 gives 150.
  if (x < scroll) scroll = std::max(0, x - room / 4);
  if (x > scroll + room) scroll = x - room;
  // No empty space at the end while text is hidden at the start.
  if (!Multiline()) scroll = std::clamp(scroll, 0, std::max(0, width - room));

  std::size_t top = topLine_;
  auto rows = static_cast<std::size_t>(std::max(1, area.Height() / LineHeight()));
  if (Multiline()) {
    top = std::min(top, index);
    if (index >= top + rows) top = index - rows + 1;
  }
  ScrollTo(scroll, top);
}

void EditView::ScrollByBar(bool vertical, UINT code) {
  // SB_ENDSCROLL only reports that the bar was let go and moves nothing. The steps are one line
  // downwards and 10 pixels sideways, as the two bars count in different units.
  if (code == SB_ENDSCROLL) return;
  const int32_t pos = ScrolledPosition(hwnd(), vertical ? SB_VERT : SB_HORZ, code, vertical ? 1 : 10);
  if (vertical) {
    ScrollTo(scrollX_, static_cast<std::size_t>(pos));
  } else {
    ScrollTo(pos, topLine_);
  }
  Notify(vertical ? EN_VSCROLL : EN_HSCROLL);
}

// ---- keys

void EditView::MoveLines(int by, bool extend) {
  Point at = PointOf(edit_.Caret());
  // `column_` remembers the wanted x in text coordinates, free of scrolling, so that moving from x
  // 120 through a short line comes back to 120 in the next long one. It is stored last and
  // `Select` is avoided here, because that would forget it.
  int x = column_ >= 0 ? column_ : at.x + scrollX_;
  // Aiming at the middle of the target row keeps the row's division away from its borders.
  std::size_t position = PositionAt({x - scrollX_, at.y + by * LineHeight() + LineHeight() / 2});
  edit_.MoveTo(position, extend);
  ShowCaret(true);
  ScrollToCaret();
  Repaint();
  column_ = x;
}

bool EditView::PressKey(UINT key) {
  const bool shift = IsKeyDown(VK_SHIFT), control = IsKeyDown(VK_CONTROL);
  const std::size_t caret = edit_.Caret();
  auto go = [&](std::size_t to) {
    // With Shift the anchor stays and the selection grows; without it both ends meet at the new
    // place.
    Select(shift ? edit_.Anchor() : to, to);
    return true;
  };
  switch (key) {
    case VK_LEFT:
      if (control) return go(edit_.PreviousWord(caret));
      // Without Shift an arrow key first collapses a selection to its near end instead of moving
      // on by a character.
      return go(edit_.HasSelection() && !shift ? edit_.SelectionStart() : edit_.Previous(caret));
    case VK_RIGHT:
      if (control) return go(edit_.NextWord(caret));
      return go(edit_.HasSelection() && !shift ? edit_.SelectionEnd() : edit_.Next(caret));
    case VK_UP:
      if (!Multiline()) return go(edit_.Previous(caret));
      MoveLines(-1, shift);
      return true;
    case VK_DOWN:
      if (!Multiline()) return go(edit_.Next(caret));
      MoveLines(1, shift);
      return true;
    case VK_PRIOR:
    case VK_NEXT:
      if (!Multiline()) return false;
      // A page is one row less than fits, so that a line of the old page stays in sight.
      MoveLines(std::max(1, TextArea().Height() / LineHeight() - 1) * (key == VK_PRIOR ? -1 : 1), shift);
      return true;
    case VK_HOME:
      return go(control ? 0 : lines_[LineOf(lines_, caret)].start);
    case VK_END: {
      const EditLine& line = lines_[LineOf(lines_, caret)];
      if (control) return go(edit_.Length());
      // The position behind a wrapped line is the same number as the start of the next one, and
      // the caret would appear there. End therefore stops before the last character, as
      // `PositionAt` does.
      bool wraps = !line.hard && line.start + line.length < edit_.Length();
      return go(wraps ? edit_.Previous(line.start + line.length) : line.start + line.length);
    }
    case VK_DELETE:
      if (ReadOnly()) return true;
      if (shift) {
        Cut();
      } else {
        Erase(control ? edit_.NextWord(caret) : edit_.Next(caret));
      }
      return true;
    case VK_INSERT:
      // Control with Insert copies and Shift with Insert pastes; with both held it only copies.
      // Insert alone is left to the base class.
      if (control) Copy();
      if (shift && !control) Paste();
      return control || shift;
    default:
      return false;
  }
}

void EditView::TypeCharacter(char16_t character) {
  // Control with a letter arrives as the letter's place in the alphabet: A gives 1 and Z gives 26.
  // Control with Backspace arrives as 127.
  enum : char16_t {
    kSelectAll = 1,
    kCopy = 3,
    kBack = 8,
    kPaste = 22,
    kCut = 24,
    kRedo = 25,
    kUndo = 26,
    kWordBack = 127
  };
  switch (character) {
    case kSelectAll:
      return Select(0, edit_.Length(), false);
    case kCopy:
      return Copy();
    case kPaste:
      return Paste();
    case kCut:
      return Cut();
    case kUndo:
    case kRedo:
      if (ReadOnly() || !(character == kUndo ? edit_.Undo() : edit_.Redo())) return;
      return ScrollToCaret();
    default:
      break;
  }
  // Selecting all and copying work in read-only fields and so come before this test; `Cut` and
  // `Paste` ask for themselves.
  if (ReadOnly()) return;
  switch (character) {
    case kBack:
      return Erase(edit_.Previous(edit_.Caret()));
    case kWordBack:
      return Erase(edit_.PreviousWord(edit_.Caret()));
    case u'\r':
    case u'\n':
      if (Multiline()) Insert(u"\r\n", EditText::Undoable::kTyping);
      return;
    case u'\t':
      if (Multiline()) Insert(u"\t", EditText::Undoable::kTyping);
      return;
    default:
      break;
  }
  if (character < 32) return;
  if (Style() & ES_NUMBER && (character < u'0' || character > u'9')) return MessageBeep();
  Insert(std::u16string(1, character), EditText::Undoable::kTyping);
}

void EditView::Copy() {
  // The text of a password field never goes to the clipboard from here, and `Cut` refuses it as
  // well.
  if (edit_.HasSelection() && !(Style() & ES_PASSWORD)) SetClipboardText(edit_.SelectedText());
}

void EditView::Cut() {
  if (!edit_.HasSelection() || Style() & ES_PASSWORD) return;
  Copy();
  // In a read-only field cutting comes down to copying.
  if (!ReadOnly()) Insert({}, EditText::Undoable::kYes);
}

void EditView::Paste() {
  std::u16string text = GetClipboardText();
  if (ReadOnly() || text.empty()) return;
  // A number field takes the text whole or not at all: "12a" is refused with a beep, not shortened
  // to "12". This runs before `Insert` cuts at a line break, so a break counts as a wrong
  // character too.
  if (Style() & ES_NUMBER &&
      !std::all_of(text.begin(), text.end(), [](char16_t c) { return c >= u'0' && c <= u'9'; })) {
    return MessageBeep();
  }
  Insert(std::move(text), EditText::Undoable::kYes);
}

// ---- mouse

void EditView::Press(Point at, bool twice) {
  HWND self = hwnd();
  if (!Focused()) SetFocus(self);
  if (!IsWindow(self)) return;
  // The place is looked up after the focus change, whose handlers may have altered the text or the
  // scrolling.
  std::size_t position = PositionAt(at);
  if (twice) {
    edit_.SelectWord(position);
    // A double click selects a word and returns before the capture, so it starts no drag.
    return Select(edit_.Anchor(), edit_.Caret());
  }
  SetCapture(self);
  dragging_ = true;
  Select(IsKeyDown(VK_SHIFT) ? edit_.Anchor() : position, position);
}

void EditView::Drag(Point at) {
  Select(edit_.Anchor(), PositionAt(at));
  if (Client().Contains(at)) {
    // The timer calls `Drag` again with the current mouse place, and each call scrolls to the
    // caret. It isn't started anew while it runs, or steady mouse moves would put off its next
    // tick again and again.
    dragScroll_.Stop();
  } else if (!dragScroll_.Running()) {
    // Outside the field the selection goes on growing while the mouse rests.
    dragScroll_.Start(kDragScrollMs, [this] { Drag(ScreenToClient(hwnd(), GetCursorPos())); });
  }
}

// ---- painting

void EditView::ShowCaret(bool show) {
  caretOn_ = show;
  if (show) {
    blink_.Start(kCaretBlinkMs, [this] {
      caretOn_ = !caretOn_;
      // The rectangle is worked out at each tick, so the blinking follows a caret that has moved
      // meanwhile, and just that one pixel column is painted again.
      Rect caret = CaretRect();
      InvalidateRect(hwnd(), &caret);
    });
  } else {
    blink_.Stop();
  }
}

void EditView::DrawBack(Canvas& canvas, const Rect& rect) {
  // Disabled and read-only fields ask for the colours of a static text. The text colour is set on
  // the canvas here as well, and `Paint` reads it back after this call.
  FillBackground(canvas, rect, Enabled() && !ReadOnly() ? WM_CTLCOLOREDIT : WM_CTLCOLORSTATIC);
  canvas.TextColor(TextColorOf(canvas));
}

// The frame's inner line belongs to the field's ground.
void EditView::PaintEdge() {
  if (!(GetExStyle(hwnd()) & WS_EX_CLIENTEDGE)) return;
  HDC dc = GetWindowDC(hwnd());
  {
    // The block ends the canvas before ReleaseDC gives back the context it draws on.
    Canvas canvas(dc);
    // A window's context counts from the window's corner. With the window at 100 and its client
    // area at 102 on the screen, the client area starts at 2 here and the painted line at 1. Four
    // strips leave the client area itself alone.
    const Rect client = ClientToScreen(hwnd(), Client()).Offset(Point{} - GetWindowRect(hwnd()).TopLeft());
    const Rect edge = client.Inflate(1, 1);
    for (const Rect& side : {Rect{edge.left, edge.top, edge.right, client.top},
                             Rect{edge.left, client.bottom, edge.right, edge.bottom},
                             Rect{edge.left, client.top, client.left, client.bottom},
                             Rect{client.right, client.top, edge.right, client.bottom}}) {
      DrawBack(canvas, side);
    }
  }
  ReleaseDC(dc);
}

void EditView::DrawPiece(Canvas& canvas, Point at, std::size_t start, std::u16string_view piece) {
  // `start` is the position of the piece in the whole text, which plain drawing doesn't need.
  // Selected pieces don't come through here; `Paint` draws those itself.
  TextOut(canvas, at, piece);
}

void EditView::Paint(Canvas& canvas, const Rect& part) {
  DrawBack(canvas, Client());
  SetBkMode(canvas, TRANSPARENT);
  canvas.Font(Font());
  const Rect area = TextArea();
  Rect clip = Client();
  // The clip keeps text that is scrolled sideways out of the margins, with one pixel to spare at
  // each side.
  clip.left = area.left - 1;
  clip.right = area.right + 1;
  canvas.Clip(clip);
  const bool selects = edit_.HasSelection() && (Focused() || Style() & ES_NOHIDESEL);
  const Color textColor = GetTextColor(canvas);
  const int height = LineHeight();
  int y = area.top;
  for (std::size_t i = topLine_; i < lines_.size() && y < std::min(clip.bottom, part.bottom);
       ++i, y += height) {
    if (y + height <= part.top) continue;
    const EditLine& line = lines_[i];
    const std::u16string_view raw = TextOf(line);
    const std::u16string shown = Shown(raw);
    const std::vector<int> edges = Edges(raw);
    const int left = LineLeft(edges.empty() ? 0 : edges.back());
    auto edge = [&](std::size_t column) { return left + (column == 0 ? 0 : edges[column - 1]); };
    // Pieces end at the selection's ends and at tabs.
    auto draw = [&](std::size_t from, std::size_t to, bool selected) {
      if (from >= to) return;
      if (selected) {
        // The ground is filled for the whole stretch at once, so the gaps of tabs are highlighted
        // although no character is drawn there.
        canvas.Fill({edge(from), y, edge(to), y + height}, GetSysColor(COLOR_HIGHLIGHT));
        canvas.TextColor(GetSysColor(COLOR_HIGHLIGHTTEXT));
      } else {
        canvas.TextColor(textColor);
      }
      while (from < to) {
        // Tabs themselves are skipped: "ab", tab, "cd" is drawn as columns 0 to 2 and 3 to 5, each
        // at its own edge. Without a further tab the piece ends at `to`.
        std::size_t end = std::min(shown.find(u'\t', from), to);
        std::u16string_view piece = std::u16string_view(shown).substr(from, end - from);
        if (selected) {
          TextOut(canvas, {edge(from), y}, piece);
        } else {
          DrawPiece(canvas, {edge(from), y}, line.start + from, piece);
        }
        from = end + 1;
      }
    };
    auto column = [&](std::size_t position) {
      // Selection ends are cut to the line: for a line at 10 with length 5, a selection from 3 to
      // 12 covers columns 0 to 2. A line outside the selection gets two equal ends and is drawn
      // plain.
      return std::clamp(position, line.start, line.start + line.length) - line.start;
    };
    std::size_t from = selects ? column(edit_.SelectionStart()) : 0,
                to = selects ? column(edit_.SelectionEnd()) : 0;
    draw(0, from, false);
    draw(from, to, true);
    draw(to, line.length, false);
  }
  if (Focused() && caretOn_) canvas.Fill(CaretRect(), textColor);
}

// ---- messages

LRESULT EditView::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
  switch (message) {
    case WM_CREATE: {
      LRESULT result = Control::OnMessage(message, wParam, lParam);
      // The first text is no change by the user: the flag holds back notifications, and
      // `modified_`, which the change callback sets, is cleared afterwards.
      creating_ = true;
      edit_.SetText(reinterpret_cast<const CreateParams*>(lParam)->text);
      creating_ = modified_ = false;
      return result;
    }
    case WM_SETTEXT: {
      auto* text = reinterpret_cast<const char16_t*>(lParam);
      edit_.SetText(text ? text : u"");
      if (!hwnd()) return 1;
      modified_ = false;
      ScrollTo(0, 0);
      Repaint();
      return 1;
    }
    case WM_GETTEXT: {
      if (wParam == 0 || !lParam) return 0;
      auto* out = reinterpret_cast<char16_t*>(lParam);
      // `wParam` counts the end mark too, so room for 5 takes at most 4 characters. The test for 0
      // above keeps the subtraction from wrapping.
      std::size_t length = std::min(edit_.Length(), static_cast<std::size_t>(wParam) - 1);
      std::memcpy(out, edit_.Text().data(), length * sizeof(char16_t));
      out[length] = 0;
      return static_cast<LRESULT>(length);
    }
    case WM_GETTEXTLENGTH:
      return static_cast<LRESULT>(edit_.Length());
    case WM_SIZE:
      LayOut(0);
      if (!Multiline()) ScrollToCaret();
      break;
    case WM_SETFOCUS: {
      ShowCaret(true);
      RepaintFrame();
      HWND self = hwnd();
      Notify(EN_SETFOCUS);
      if (IsWindow(self)) Repaint();
      return 0;
    }
    case WM_KILLFOCUS:
      ShowCaret(false);
      RepaintFrame();
      Notify(EN_KILLFOCUS);
      return 0;
    case WM_DESTROY:
      // Both timers call into this object and use its window, so they have to end with it.
      blink_.Stop();
      dragScroll_.Stop();
      break;
    case WM_GETDLGCODE: {
      LRESULT code = DLGC_HASSETSEL | DLGC_WANTCHARS | DLGC_WANTARROWS;
      auto* msg = reinterpret_cast<const Msg*>(lParam);
      // Enter stays in the field only if it has several lines and asks for it; otherwise a dialog
      // may use the key for its default button.
      if (msg && msg->message == WM_KEYDOWN && msg->wParam == VK_RETURN && Multiline() &&
          Style() & ES_WANTRETURN) {
        code |= DLGC_WANTALLKEYS;
      }
      return code;
    }
    case WM_NCPAINT: {
      Control::OnMessage(message, wParam, lParam);
      PaintEdge();
      return 0;
    }
    case WM_SETCURSOR:
      if (LowWord(static_cast<WPARAM>(lParam)) != HTCLIENT) break;
      SetCursor(LoadSystemCursor(IDC_IBEAM));
      return 1;
    case WM_KEYDOWN:
      if (PressKey(static_cast<UINT>(wParam))) return 0;
      break;
    case WM_CHAR:
      TypeCharacter(static_cast<char16_t>(wParam));
      return 0;
    case WM_LBUTTONDOWN:
    case WM_LBUTTONDBLCLK:
      Press(UnpackPoint(lParam), message == WM_LBUTTONDBLCLK);
      return 0;
    case WM_MOUSEMOVE:
      if (dragging_) Drag(UnpackPoint(lParam));
      return 0;
    case WM_LBUTTONUP:
      // Giving up the capture can bring WM_CAPTURECHANGED, which does the same cleaning up; doing
      // it twice changes nothing. Losing the capture to another window ends the drag by that way
      // too.
      if (dragging_) ReleaseCapture();
      [[fallthrough]];
    case WM_CAPTURECHANGED:
      dragging_ = false;
      dragScroll_.Stop();
      return 0;
    case WM_MOUSEWHEEL:
      if (!Multiline()) break;
      // Only the direction of the turn counts, not its amount: each message makes three line
      // steps, each with its own EN_VSCROLL.
      for (int i = 0; i < kWheelLines; ++i)
        ScrollByBar(true, static_cast<int16_t>(HighWord(wParam)) > 0 ? SB_LINEUP : SB_LINEDOWN);
      return 0;
    case WM_VSCROLL:
    case WM_HSCROLL:
      ScrollByBar(message == WM_VSCROLL, static_cast<UINT>(LowWord(wParam)));
      return 0;
    case WM_CUT:
      Cut();
      return 0;
    case WM_COPY:
      Copy();
      return 0;
    case WM_PASTE:
      Paste();
      return 0;
    case WM_CLEAR:
      if (edit_.HasSelection() && !ReadOnly()) Insert({}, EditText::Undoable::kYes);
      return 0;
    case WM_UNDO:
    case EM_UNDO:
      if (!edit_.Undo()) return 0;
      if (hwnd()) ScrollToCaret();
      return 1;
    case WM_PAINT: {
      PaintDC dc(hwnd());
      Canvas canvas(dc);
      Paint(canvas, dc.rect());
      return 0;
    }
    case EM_GETSEL: {
      auto start = static_cast<uint32_t>(edit_.SelectionStart()),
           end = static_cast<uint32_t>(edit_.SelectionEnd());
      if (wParam) *reinterpret_cast<uint32_t*>(wParam) = start;
      if (lParam) *reinterpret_cast<uint32_t*>(lParam) = end;
      // The result has just 16 bits for each end, so a selection that reaches position 70000 gives
      // -1. The two pointers receive the full numbers in any case.
      return start > 0xFFFF || end > 0xFFFF
                 ? -1
                 : static_cast<LRESULT>(MakeLong(static_cast<int>(start), static_cast<int>(end)));
    }
    case EM_SETSEL: {
      // 0, -1 selects all; -1 as the start only takes the selection away.
      auto from = static_cast<int32_t>(wParam), to = static_cast<int32_t>(lParam);
      std::size_t end = to < 0 ? edit_.Length() : static_cast<std::size_t>(to);
      Select(from < 0 ? edit_.Caret() : static_cast<std::size_t>(from), from < 0 ? edit_.Caret() : end,
             false);
      return 0;
    }
    case EM_REPLACESEL: {
      auto* text = reinterpret_cast<const char16_t*>(lParam);
      ReplaceSelection(text ? text : u"", wParam ? EditText::Undoable::kYes : EditText::Undoable::kNo);
      return 0;
    }
    case EM_LIMITTEXT:
      edit_.SetLimit(wParam == 0 ? 0x7FFFFFFE : static_cast<std::size_t>(wParam));
      return 0;
    case EM_GETLIMITTEXT:
      return static_cast<LRESULT>(edit_.Limit());
    case EM_SETREADONLY:
      ModifyStyle(hwnd(), ES_READONLY, FlagIf(wParam, ES_READONLY));
      RepaintFrame();
      return 1;
    case EM_GETMODIFY:
      return modified_;
    case EM_SETMODIFY:
      modified_ = wParam != 0;
      return 0;
    case EM_CANUNDO:
      return edit_.CanUndo();
    case EM_EMPTYUNDOBUFFER:
      edit_.ForgetSteps();
      return 0;
    case EM_SCROLLCARET:
      ScrollToCaret();
      return 1;
    case EM_SETMARGINS:
      // Bit 1 of `wParam` chooses the left margin from the low word, bit 2 the right one from the
      // high word; a margin whose bit is missing stays.
      if (wParam & 1) marginLeft_ = LowWord(static_cast<WPARAM>(lParam));
      if (wParam & 2) marginRight_ = HighWord(static_cast<WPARAM>(lParam));
      Changed();
      return 0;
    case EM_GETMARGINS:
      return static_cast<LRESULT>(MakeLong(marginLeft_, marginRight_));
    case EM_POSFROMCHAR:
      // A position equal to the length is valid and means the place behind the last character.
      return wParam > edit_.Length() ? -1 : PackPoint(PointOf(wParam));
    case EM_CHARFROMPOS: {
      std::size_t position = PositionAt(UnpackPoint(lParam));
      return static_cast<LRESULT>(
          MakeLong(static_cast<int>(position), static_cast<int>(LineOf(lines_, position))));
    }
    default:
      return LineMessage(message, wParam, lParam);
  }
  return Control::OnMessage(message, wParam, lParam);
}

LRESULT EditView::LineMessage(UINT message, WPARAM wParam, LPARAM lParam) {
  const std::size_t current = LineOf(lines_, edit_.Caret());
  // -1 stands for the caret's line. It is compared in 32 bits, so that it is recognised whether or
  // not the caller widened it with its sign.
  const bool none = static_cast<int32_t>(wParam) == -1;
  switch (message) {
    case EM_GETLINECOUNT:
      return static_cast<LRESULT>(lines_.size());
    case EM_LINEINDEX: {
      std::size_t line = none ? current : wParam;
      return line < lines_.size() ? static_cast<LRESULT>(lines_[line].start) : -1;
    }
    case EM_LINELENGTH:
      // Unlike EM_LINEINDEX and EM_GETLINE, this takes the position of a character and not a line
      // number.
      return static_cast<LRESULT>(lines_[none ? current : LineOf(lines_, wParam)].length);
    case EM_LINEFROMCHAR:
      return static_cast<LRESULT>(none ? current : LineOf(lines_, wParam));
    case EM_GETFIRSTVISIBLELINE:
      return static_cast<LRESULT>(topLine_);
    case EM_GETLINE: {
      // The first character of the buffer holds its room; no end mark is written.
      auto* out = reinterpret_cast<char16_t*>(lParam);
      if (!out || wParam >= lines_.size()) return 0;
      std::u16string_view text = TextOf(lines_[wParam]);
      // The room has to be read before the copy, which overwrites it.
      std::size_t length = std::min<std::size_t>(text.size(), out[0]);
      std::memcpy(out, text.data(), length * sizeof(char16_t));
      return static_cast<LRESULT>(length);
    }
    case EM_LINESCROLL: {
      // The sum is signed and 64 bits wide, so scrolling up past the start gives a negative number
      // that is cut to 0 instead of a huge line number.
      auto line = static_cast<int64_t>(topLine_) + static_cast<int32_t>(lParam);
      ScrollTo(scrollX_, static_cast<std::size_t>(
                             std::clamp<int64_t>(line, 0, static_cast<int64_t>(lines_.size()) - 1)));
      return 1;
    }
    default:
      return Control::OnMessage(message, wParam, lParam);
  }
}

}  // namespace ui

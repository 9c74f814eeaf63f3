/*
 * Lays an EditText out in lines, paints them and maps between text positions and client pixels. A
 * change of the text comes back through the changed callback, which lays the lines out again, sets
 * the scroll bars and then notifies the parent. Painting, hit testing and the caret take their
 * geometry from the same lines_, scrollX_ and topLine_, so the lines have to fit the text before
 * any of them runs. A notification can destroy the window, so the handle is kept in a local and
 * tested before members are used again.
 */
#include "ui/controls/edit_view.h"

#include "os/text.h"
#include "ui/drawing/typeface.h"

namespace ui {

namespace {

constexpr int kTabColumns = 8;

}  // namespace

EditView::EditView() {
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
    // Centres the single line: a field of 30 pixels and a line of 16 leave 7 above it. A field
    // lower than its line keeps the line's top in view and cuts the bottom.
    area.top += std::max(0, (area.Height() - LineHeight()) / 2);
  }
  return area;
}

std::u16string EditView::Shown(std::u16string_view lineText) const {
  // One bullet for each UTF-16 unit, so that an index into the shown text is also one into the
  // real text.
  if (Style() & ES_PASSWORD) return std::u16string(lineText.size(), u'\u2022');
  return std::u16string(lineText);
}

std::vector<int> EditView::Edges(std::u16string_view lineText) const {
  std::vector<int> edges = MeasureCharacters(Font(), Shown(lineText));
  if (lineText.find(u'\t') == std::u16string_view::npos) return edges;
  const int stop = kTabColumns * GetTextMetrics(Font()).averageWidth;
  int shift = 0;
  for (std::size_t i = 0; i < edges.size(); ++i) {
    edges[i] += shift;
    if (lineText[i] != u'\t') continue;
    // The tab's right edge moves to the next stop behind it, and all later edges move along. With
    // stops every 56 pixels and 7 for each character, "ab", a tab and "c" measure 7, 14, 21, 28;
    // the tab gets (21 / 56 + 1) * 56 = 56, shift becomes 35 and the "c" ends at 63.
    int to = (edges[i] / stop + 1) * stop;
    shift += to - edges[i];
    edges[i] = to;
  }
  return edges;
}

int EditView::LineLeft(int width) const {
  Rect area = TextArea();
  // Only a line with room to spare is aligned, and scrolling does not move it. An area of 101
  // pixels and a line of 40 leave 60, so a centred line starts 30 from the left. A line without
  // spare room starts at the left and scrolls, whatever its alignment.
  int spare = area.Width() - 1 - width;  // the caret stands behind the last character
  if (spare > 0 && Style() & ES_RIGHT) return area.left + spare;
  if (spare > 0 && Style() & ES_CENTER) return area.left + spare / 2;
  return area.left - scrollX_;
}

Point EditView::PointOf(std::size_t position) const {
  position = std::min(position, edit_.Length());
  std::size_t index = LineOf(lines_, position);
  const EditLine& line = lines_[index];
  const LinePlaces places = Places(TextOf(line));
  // A position within the line end lies beyond the line's length and is drawn behind its last
  // character.
  const int x = LineLeft(places.Width()) + places.Caret(std::min(position - line.start, line.length));
  int row = static_cast<int>(index) - static_cast<int>(topLine_);
  return {x, TextArea().top + row * LineHeight()};
}

std::size_t EditView::PositionAt(Point point) const {
  // Division rounds towards zero, so a point just above the area would fall into the first row.
  // With a line height of 16, 5 pixels above give 0 - 1 = -1, the line before the top one.
  int row = (point.y - TextArea().top) / LineHeight() - (point.y < TextArea().top ? 1 : 0);
  // Points above or below the text count as its first or last line. The clamp needs at least one
  // line in lines_, or its bounds would be the wrong way round.
  auto index = static_cast<std::size_t>(
      std::clamp<int64_t>(static_cast<int64_t>(topLine_) + row, 0, static_cast<int64_t>(lines_.size()) - 1));
  const EditLine& line = lines_[Multiline() ? index : 0];
  const LinePlaces places = Places(TextOf(line));
  std::size_t column = places.ColumnAt(point.x - LineLeft(places.Width()));
  // Behind the last character of a wrapped line the next line begins already.
  if (column == line.length && column > 0 && !line.hard && line.start + line.length < edit_.Length())
    --column;
  return line.start + column;
}

Rect EditView::CaretRect() const { return Rect::At(PointOf(edit_.Caret()), {1, LineHeight()}); }

int EditView::WrapWidth() const {
  if (!Multiline() || Style() & ES_AUTOHSCROLL || Style() & WS_HSCROLL) return 0;
  // At least 1, because 0 stands for no wrapping. One pixel is left for the caret behind the last
  // character.
  return std::max(1, TextArea().Width() - 1);
}

// ---- changes

void EditView::OnTextChange(const EditText::Change& change) {
  modified_ = true;
  column_ = -1;
  // Runs before the layout, so an override that asks for places here would get them from the old
  // lines.
  TextChanged(change);
  LayOut(change.at);
  // Kept in a local, since this object may be gone when EN_UPDATE returns. Without a window, or
  // while it is being created, the parent hears nothing.
  HWND self = hwnd();
  if (!self || creating_) return;
  Notify(EN_UPDATE);
  if (!IsWindow(self)) return;
  Repaint();
  Notify(EN_CHANGE);
}

// The change is looked up in the old lines, which works because the text before it has kept its
// positions. All lines from the chosen start to the end are made anew.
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
  std::size_t start = lines_[keep].start;
  lines_.resize(keep);
  AppendLines(&lines_, edit_.Text(), start, WrapWidth(),
              [this](std::u16string_view text) { return Edges(text); });
  UpdateBars();
}

void EditView::UpdateBars() {
  // SetScrollInfo can show or hide a bar and so resize the client area while this runs; layingOut_
  // turns away a call that comes back in here meanwhile.
  if (layingOut_ || !hwnd()) return;
  layingOut_ = true;
  int rows = std::max(1, TextArea().Height() / LineHeight());
  // Keeps the last page full: of 30 lines with 10 rows the top one is at most 20, and with fewer
  // lines than rows it is 0.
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
    for (EditLine& line : lines_) {
      // A line is measured once and keeps its width until it is laid out again.
      if (line.width < 0) {
        const std::vector<int> edges = Edges(TextOf(line));
        line.width = edges.empty() ? 0 : edges.back();
      }
      widest = std::max(widest, line.width);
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
  // Position 0 makes a multiline field drop all its lines, measured widths included.
  LayOut(0);
  Repaint();
}

void EditView::Insert(std::u16string text, EditText::Undoable undoable) {
  // A single-line field takes the text up to the first line end: "ab", CR, LF, "cd" becomes "ab".
  // Without a line end the search gives npos and the smaller value, the size, keeps it whole.
  if (!Multiline()) text.resize(std::min(text.find_first_of(u"\r\n"), text.size()));
  // Letters are converted before Replace, so the text and its undo steps hold what is shown.
  if (Style() & ES_UPPERCASE) text = os::Upper(text);
  if (Style() & ES_LOWERCASE) text = os::Lower(text);
  HWND self = hwnd();
  bool whole = edit_.Replace(text, undoable);
  // Replace has run OnTextChange, whose notifications may have destroyed the window.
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
  // An existing selection is erased as it is, and the target counts only without one. If the
  // target is the caret itself, nothing gets selected and no change is made.
  if (!edit_.HasSelection()) edit_.Select(edit_.Caret(), to);
  if (edit_.HasSelection()) Insert({}, EditText::Undoable::kYes);
}

void EditView::Select(std::size_t anchor, std::size_t caret, bool scroll) {
  edit_.Select(anchor, caret);
  column_ = -1;
  // Turns the caret on at once, so that it can be seen while it moves.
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
  // Also lowers topLine_ if the given line lies too far down.
  UpdateBars();
  Repaint();
  if (aside) Scrolled();
}

void EditView::ScrollToCaret() {
  Rect area = TextArea();
  // With a width of 0 the room below would be -1 and the text would scroll past the caret.
  if (area.Empty()) return;
  std::size_t index = LineOf(lines_, edit_.Caret());
  const LinePlaces places = Places(TextOf(lines_[index]));
  const std::size_t column = std::min(edit_.Caret() - lines_[index].start, lines_[index].length);
  const int width = places.Width(), x = places.Caret(column);
  int room = area.Width() - 1, scroll = scrollX_;
  // Going left brings a quarter of the field into view before the caret: with room 200, scroll 300
  // and the caret at 250, scroll becomes 200. Going right puts the caret at the right edge, so 600
  // gives 400.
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
  if (code == SB_ENDSCROLL) return;
  // Positions have the units that UpdateBars gave the bars: lines downwards, pixels sideways.
  const int32_t pos = ScrolledPosition(hwnd(), vertical ? SB_VERT : SB_HORZ, code, vertical ? 1 : 10);
  if (vertical) {
    ScrollTo(scrollX_, static_cast<std::size_t>(pos));
  } else {
    ScrollTo(pos, topLine_);
  }
  Notify(vertical ? EN_VSCROLL : EN_HSCROLL);
}

// ---- painting

void EditView::ShowCaret(bool show) {
  caretOn_ = show;
  if (show) {
    blink_.Start(kCaretBlinkMs, [this] {
      caretOn_ = !caretOn_;
      Rect caret = CaretRect();
      InvalidateRect(hwnd(), &caret);
    });
  } else {
    blink_.Stop();
  }
}

void EditView::DrawBack(Canvas& canvas, const Rect& rect) {
  FillBackground(canvas, rect, Enabled() && !ReadOnly() ? WM_CTLCOLOREDIT : WM_CTLCOLORSTATIC);
  canvas.TextColor(TextColorOf(canvas));
}

// The frame's inner line belongs to the field's ground.
void EditView::PaintEdge() {
  if (!(GetExStyle(hwnd()) & WS_EX_CLIENTEDGE)) return;
  HDC dc = GetWindowDC(hwnd());
  {
    Canvas canvas(dc);
    // A window DC counts from the window's corner, not the client's, so the client rectangle is
    // moved by the difference. A window at 100, 100 with its client at 102, 102 gives an offset of
    // 2, 2.
    const Rect client = ClientToScreen(hwnd(), Client()).Offset(Point{} - GetWindowRect(hwnd()).TopLeft());
    const Rect edge = client.Inflate(1, 1);
    for (const Rect& side : {Rect{edge.left, edge.top, edge.right, client.top},
                             Rect{edge.left, client.bottom, edge.right, edge.bottom},
                             Rect{edge.left, client.top, client.left, client.bottom},
                             Rect{client.right, client.top, edge.right, client.bottom}}) {
      DrawBack(canvas, side);
    }
  }
  // The canvas ended with its block, before the DC is given back.
  ReleaseDC(dc);
}

// start counts from the beginning of the whole text, not of the line.
void EditView::DrawPiece(Canvas& canvas, Point at, std::size_t start, std::u16string_view piece) {
  TextOut(canvas, at, piece);
}

// What is written at once: pieces end at tabs, and where the direction of writing turns.
template <class Write>
static void ForEachPiece(const LinePlaces& places, const std::u16string& shown, std::size_t from,
                         std::size_t to, Write write) {
  while (from < to) {
    const std::size_t end = std::min(shown.find(u'\t', from), to);
    for (const LinePlaces::Piece& piece : places.Pieces(from, end)) {
      if (!piece.leftward) {
        write(piece, std::u16string_view(shown).substr(piece.start, piece.end - piece.start));
        continue;
      }
      // Character by character, since each can have colours of its own; brackets are turned round.
      for (std::size_t column = piece.start; column < piece.end;) {
        const std::size_t start = column;
        NextCharacter(shown, &column);
        write(places.Pieces(start, column).front(),
              os::VisualOrder(shown.substr(start, column - start), true));
      }
    }
    // Steps over the tab, which is never written itself. After the last part from is to + 1, which
    // ends the loop as well.
    from = end + 1;
  }
}

void EditView::Paint(Canvas& canvas, const Rect& part) {
  DrawBack(canvas, Client());
  SetBkMode(canvas, TRANSPARENT);
  canvas.Font(Font());
  const Rect area = TextArea();
  Rect clip = Client();
  clip.left = area.left - 1;
  clip.right = area.right + 1;
  canvas.Clip(clip);
  const bool selects = edit_.HasSelection() && (Focused() || Style() & ES_NOHIDESEL);
  // Read after DrawBack has set it and kept, since drawing a selection changes the canvas's
  // colour.
  const Color textColor = GetTextColor(canvas);
  const int height = LineHeight();
  int y = area.top;
  for (std::size_t i = topLine_; i < lines_.size() && y < std::min(clip.bottom, part.bottom);
       ++i, y += height) {
    if (y + height <= part.top) continue;
    const EditLine& line = lines_[i];
    const std::u16string_view raw = TextOf(line);
    const std::u16string shown = Shown(raw);
    const LinePlaces places = Places(raw);
    const int left = LineLeft(places.Width());
    auto draw = [&](std::size_t from, std::size_t to, bool selected) {
      canvas.TextColor(selected ? GetSysColor(COLOR_HIGHLIGHTTEXT) : textColor);
      if (selected) {
        // In text of both directions one selected range can cover several separate stretches, so
        // each is filled by itself.
        for (const LinePlaces::Piece& piece : places.Pieces(from, to)) {
          canvas.Fill({left + piece.left, y, left + piece.right, y + height}, GetSysColor(COLOR_HIGHLIGHT));
        }
      }
      ForEachPiece(places, shown, from, to, [&](const LinePlaces::Piece& piece, std::u16string_view text) {
        const Point at{left + piece.left, y};
        if (selected) {
          TextOut(canvas, at, text);
        } else {
          DrawPiece(canvas, at, line.start + piece.start, text);
        }
      });
    };
    auto column = [&](std::size_t position) {
      // Cuts the selection to this line: for a line from 10 to 20, a selection from 5 to 15 gives
      // columns 0 to 5. For a line outside it both ends are equal and the selected part is empty.
      return std::clamp(position, line.start, line.start + line.length) - line.start;
    };
    std::size_t from = selects ? column(edit_.SelectionStart()) : 0,
                to = selects ? column(edit_.SelectionEnd()) : 0;
    draw(0, from, false);
    draw(from, to, true);
    draw(to, line.length, false);
  }
  // Comes last, so that neither text nor selection covers the caret.
  if (Focused() && caretOn_) canvas.Fill(CaretRect(), textColor);
}

}  // namespace ui

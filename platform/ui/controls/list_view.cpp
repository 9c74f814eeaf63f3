/*
 * Runs a list in columns: rows under a header that is a child window. Texts are stored in the rows
 * or, after SetRows, asked from a source whenever they are needed. Mouse and keys lead to Pick,
 * and Pick changes rows through SetState, which asks the parent before each change and tells it
 * afterwards. LayOut only marks the placement as stale; Settle fits bars and header later, at the
 * latest before painting. Notices run the parent's code, which may destroy the window or delete
 * rows, so handles are kept in locals and rows tested again after them.
 */
#include "ui/controls/list_view.h"

#include <utility>

#include "os/locale.h"
#include "os/text.h"
#include "ui/controls/image_list.h"
#include "ui/controls/label_edit.h"

namespace ui {

namespace {

constexpr int kCheckWidth = 18;
constexpr int kCellPadding = 5;

}  // namespace

// Both objects exist from the start, their windows don't: the header's is created in WM_CREATE,
// the label's when editing begins. Columns can therefore be inserted before there is a window.
ListView::ListView() : header_(std::make_unique<HeaderControl>()), label_(std::make_unique<LabelEdit>()) {}
ListView::~ListView() = default;

// ---- columns

int ListView::InsertColumn(int at, std::u16string_view title, int width, uint32_t align) {
  auto& columns = header_->Columns();
  if (at < 0 || at > std::ssize(columns)) at = static_cast<int>(columns.size());
  columns.insert(columns.begin() + at, {std::u16string(title), std::max(0, width), align});
  for (Row& row : rows_) {
    // Rows may hold fewer texts than there are columns, and Text gives an empty string for the
    // rest. Only a row that reaches past the new column has texts to shift.
    if (std::ssize(row.texts) > at) row.texts.insert(row.texts.begin() + at, u"");
  }
  LayOut();
  return at;
}

bool ListView::DeleteColumn(int column) {
  auto& columns = header_->Columns();
  if (column < 0 || column >= std::ssize(columns)) return false;
  columns.erase(columns.begin() + column);
  for (Row& row : rows_) {
    if (std::ssize(row.texts) > column) row.texts.erase(row.texts.begin() + column);
  }
  LayOut();
  return true;
}

int ListView::ColumnCount() const { return static_cast<int>(header_->Columns().size()); }

int ListView::ColumnWidth(int column) const {
  return column >= 0 && column < ColumnCount() ? header_->Columns()[column].width : 0;
}

void ListView::SetColumnWidth(int column, int width) {
  if (column < 0 || column >= ColumnCount()) return;
  header_->Columns()[column].width = std::max(0, width);
  LayOut();
}

// Widens or narrows the column to its longest text; for the first column the check box and
// pictures count as well.
void ListView::FitColumn(int column, bool withTitle) {
  if (column < 0 || column >= ColumnCount()) return;
  int width = withTitle ? TextWidth(header_->Columns()[column].text) + 2 : 0;
  const auto fit = [&](int row) {
    width = std::max(width, TextWidth(Text(row, column)) + (column == 0 ? IconsWidth(row) : 0));
  };
  // Each text of a source has to be asked for, so only the rows in view and a few spread over the
  // rest are measured.
  const int from = source_ ? top_ : 0;
  const int to = source_ ? std::min(RowCount(), top_ + VisibleRows() + 1) : RowCount();
  for (int row = from; row < to; ++row) fit(row);
  // Names get longer on the way down, as the 1000th point's does: some of the others speak for all.
  constexpr int kOthers = 20;
  // With 1001 rows these are 50, 100 and so on up to 1000, so the last row is among them. The
  // product is taken in 64 bits because 20 times a count above some 107 million doesn't fit an
  // int.
  for (int i = 1; source_ && from < to && i <= kOthers; ++i)
    fit(static_cast<int>(int64_t{RowCount() - 1} * i / kOthers));
  width += 2 * kCellPadding + 1;
  if (withTitle && column == ColumnCount() - 1) {
    // The last column also takes the room left over: in a window 500 wide with columns of 420 in
    // all, one of 100 becomes at least 180.
    width = std::max(width, Client().Width() - header_->TotalWidth() + ColumnWidth(column));
  }
  SetColumnWidth(column, width);
}

// ---- rows

int ListView::InsertRow(int at, std::u16string_view text, int image, LPARAM data) {
  if (at < 0 || at > RowCount()) at = RowCount();
  // A sorted list ignores the place that was asked for.
  if (Style() & (LVS_SORTASCENDING | LVS_SORTDESCENDING)) {
    const os::Locale& locale = os::UserLocale();
    const int sign = Style() & LVS_SORTDESCENDING ? -1 : 1;
    auto place =
        std::upper_bound(rows_.begin(), rows_.end(), text, [&](std::u16string_view one, const Row& row) {
          // The sign turns the order round for a descending list; equal texts go behind those
          // already there. Each row must have a first text to compare with.
          return sign * locale.Compare(one, row.texts[0]) < 0;
        });
    at = static_cast<int>(place - rows_.begin());
  }
  // Bits 12 to 15 hold the state picture, counted from 1: 0x1000 is an empty check box, 0x2000 a
  // checked one.
  Row row{{std::u16string(text)}, image, Checks() ? 0x1000u : 0u, data};
  rows_.insert(rows_.begin() + at, std::move(row));
  if (focused_ >= at) ++focused_;
  if (anchor_ >= at) ++anchor_;
  LayOut();
  return at;
}

void ListView::SetRows(int count, TextSource text, int names) {
  DeleteAllRows();
  rows_.resize(static_cast<std::size_t>(std::max(0, count)), {{}, -1, Checks() ? 0x1000u : 0u, 0});
  // Set after DeleteAllRows, which clears both. The rows made above hold only state; their texts
  // come from here.
  source_ = std::move(text);
  names_ = names;
  LayOut();
}

bool ListView::DeleteRow(int row) {
  if (!IsRow(row)) return false;
  // The open field remembers its row by number, which would mean another row after the deletion.
  label_->End(false);
  // Sent while the row still exists, so that the parent can read its data. The handler may delete
  // rows itself, hence the second test.
  Tell(LVN_DELETEITEM, row);
  if (!IsRow(row)) return false;
  rows_.erase(rows_.begin() + row);
  // Numbers behind the deleted row move up, 5 to 4 when row 3 goes; a number that was the row
  // itself becomes -1 and then fails the second test.
  for (int* at : {&focused_, &anchor_, &dropTarget_}) {
    if (*at == row) *at = -1;
    if (*at > row) --*at;
  }
  LayOut();
  return true;
}

void ListView::DeleteAllRows() {
  label_->End(false);
  // The parent isn't told about rows of a source, which saves a notice for each of what may be
  // very many.
  for (int row = 0; row < RowCount() && !source_; ++row) Tell(LVN_DELETEITEM, row);
  rows_.clear();
  source_ = nullptr;
  names_ = 0;
  focused_ = anchor_ = dropTarget_ = -1;
  top_ = 0;
  LayOut();
}

void ListView::SetText(int row, int column, std::u16string_view text) {
  // Column 0 can be set even before the first column is inserted.
  if (!IsRow(row) || column < 0 || column >= std::max(1, ColumnCount())) return;
  auto& texts = At(row).texts;
  if (std::ssize(texts) <= column) texts.resize(static_cast<std::size_t>(column) + 1);
  texts[column] = text;
  RepaintRow(row);
}

std::u16string ListView::Text(int row, int column) const {
  // Asked anew each time; nothing is kept, so measuring and painting call the source again and
  // again.
  if (source_ && IsRow(row)) return source_(row, column);
  if (!IsRow(row) || column < 0 || column >= std::ssize(At(row).texts)) return {};
  return At(row).texts[column];
}

void ListView::SetImage(int row, int image) {
  if (!IsRow(row)) return;
  At(row).image = image;
  RepaintRow(row);
}

LPARAM ListView::Data(int row) const { return IsRow(row) ? At(row).data : 0; }

// ---- state

uint32_t ListView::State(int row) const {
  // The focus isn't stored in the row but derived from focused_, so two rows can never have it at
  // once.
  return IsRow(row) ? At(row).state | FlagIf(row == focused_, LVIS_FOCUSED) : 0;
}

bool ListView::SetState(int row, uint32_t state, uint32_t mask) {
  if (!IsRow(row)) return false;
  // Only the bits in `mask` change: a selected and focused row given state 0 with mask
  // LVIS_SELECTED keeps its focus. When nothing would change, no notice goes out.
  const uint32_t before = State(row), after = (before & ~mask) | (state & mask);
  if (before == after) return true;
  ListViewNotice notice{.header = {0, 0, LVN_ITEMCHANGING},
                        .row = row,
                        .newState = after,
                        .oldState = before,
                        .data = Data(row)};
  const HWND self = hwnd();
  // Any answer but 0 refuses the change. The handler may also have removed the window or the row,
  // so both are tested before the row is touched.
  if (NotifyParent(self, &notice.header) || !IsWindow(self) || !IsRow(row)) return false;
  if (after & LVIS_FOCUSED && focused_ != row) {
    // Repaints the row that loses the focus, or none when it was -1. That row gets no notice of
    // its own.
    RepaintRow(std::exchange(focused_, row));
  } else if (!(after & LVIS_FOCUSED) && focused_ == row) {
    focused_ = -1;
  }
  At(row).state = after & ~LVIS_FOCUSED;
  RepaintRow(row);
  notice.header.code = LVN_ITEMCHANGED;
  // Comes last, since no member is used after a handler that may destroy the list.
  NotifyParent(self, &notice.header);
  return true;
}

// Start with -1 and pass each result back in to walk through the selection.
int ListView::NextSelected(int after) const {
  for (int row = after + 1; row < RowCount(); ++row) {
    if (IsSelected(row)) return row;
  }
  return -1;
}

int ListView::SelectedCount() const {
  return static_cast<int>(
      std::count_if(rows_.begin(), rows_.end(), [](const Row& row) { return row.state & LVIS_SELECTED; }));
}

void ListView::Select(int row) { Pick(row, false, false); }

// Selects as the user does. A row of -1 without `extend` or `add` clears the selection; `extend`
// takes all from the anchor to the row, `add` alone flips one row, and both together add a range
// to what is selected.
void ListView::Pick(int row, bool extend, bool add) {
  const bool single = Style() & LVS_SINGLESEL;
  // With a single choice, Shift and Control have no effect.
  if (single) extend = add = false;
  if (!extend) anchor_ = row;
  if (anchor_ < 0) anchor_ = focused_ < 0 ? row : focused_;  // the rows were filled in anew
  const int from = std::min(anchor_, row), to = std::max(anchor_, row);
  // What leaves the selection goes first, so that a single choice is never two.
  for (int i = 0; i < RowCount() && !add; ++i) {
    if (IsSelected(i) && (row < 0 || i < from || i > to)) SetState(i, 0, LVIS_SELECTED);
  }
  if (!IsRow(row)) return;
  // Flips this row and gives it the focus in one change, so the parent gets one pair of notices
  // for both.
  if (add && !extend) {
    SetState(row, (IsSelected(row) ? 0u : LVIS_SELECTED) | LVIS_FOCUSED, LVIS_SELECTED | LVIS_FOCUSED);
  } else {
    // The count is read again at each step, because a notice may delete rows. The row that was
    // picked comes last, when the rest of the range is already selected.
    for (int i = from; i <= to && i < RowCount(); ++i) {
      if (i != row) SetState(i, LVIS_SELECTED, LVIS_SELECTED);
    }
    SetState(row, LVIS_SELECTED | LVIS_FOCUSED, LVIS_SELECTED | LVIS_FOCUSED);
  }
  EnsureVisible(row);
}

// ---- places

int ListView::RowHeight() const {
  return std::max(
      {GetTextMetrics(Font()).height + 4, GetImageSize(images_).cy + 1, GetImageSize(stateImages_).cy + 1});
}

int ListView::HeaderHeight() const {
  return Style() & LVS_NOCOLUMNHEADER || ColumnCount() == 0 ? 0 : header_->Height();
}

// Whole rows only; one that is cut off at the bottom is painted but doesn't count. Never 0, so
// paging always moves.
int ListView::VisibleRows() const { return std::max(1, (Client().Height() - HeaderHeight()) / RowHeight()); }

Rect ListView::RowRect(int row) const {
  // With a header of 24, rows of 20 and top_ 3, row 5 begins at 24 + 2 * 20 = 64.
  int top = HeaderHeight() + (row - top_) * RowHeight();
  return {-scrollX_, top, header_->TotalWidth() - scrollX_, top + RowHeight()};
}

Rect ListView::CellRect(int row, int column) const {
  Rect rect = RowRect(row);
  // The header has been given scrollX_ by Settle, so its positions are used as they are.
  rect.left = header_->Left(column);
  rect.right = rect.left + ColumnWidth(column);
  return rect;
}

int ListView::IconsWidth(int row) const {
  // Must agree with what PaintIcons draws, since text, hit testing and the edit field all start
  // after this width. With check boxes and a picture 16 wide it is 18 + 16 + 3 = 37. The row must
  // exist.
  int width = Checks() ? kCheckWidth : GetImageSize(stateImages_).cx;
  return width + (At(row).image >= 0 && images_ ? GetImageSize(images_).cx + 3 : 0);
}

ListView::Hit ListView::HitTest(Point client) const {
  if (!Client().Contains(client) || client.y < HeaderHeight()) return {};
  Hit hit{top_ + (client.y - HeaderHeight()) / RowHeight(), -1, Part::kNowhere};
  if (!IsRow(hit.row)) return {};
  for (int column = 0; column < ColumnCount(); ++column) {
    Rect cell = CellRect(hit.row, column);
    if (client.x < cell.left || client.x >= cell.right) continue;
    hit.column = column;
    if (column > 0) {
      hit.part = Part::kRow;
      return hit;
    }
    // In a first column that begins at 0, with check boxes and a picture 16 wide, the box reaches
    // to 3 + 18 = 21 and the picture to 3 + 37 = 40; the label follows.
    int stateEnd = cell.left + kCellPadding - 2 + (Checks() ? kCheckWidth : GetImageSize(stateImages_).cx);
    int iconEnd = cell.left + kCellPadding - 2 + IconsWidth(hit.row);
    hit.part = client.x < stateEnd && (Checks() || stateImages_) ? Part::kStateIcon
               : client.x < iconEnd                              ? Part::kIcon
                                                                 : Part::kLabel;
    return hit;
  }
  return {};  // beside the columns
}

void ListView::SetDropTarget(int row) {
  if (row == dropTarget_) return;
  dropTarget_ = IsRow(row) ? row : -1;
  // All of it, because a drop target takes the highlight away from the selected rows while it is
  // set.
  Repaint();
}

void ListView::EnsureVisible(int row) {
  if (!IsRow(row)) return;
  Settle();  // new bars take their room
  if (row < top_) Scroll(0, row - top_);
  // With ten rows in view from 0 on, row 12 scrolls by 3 and becomes the last one visible.
  if (row >= top_ + VisibleRows()) Scroll(0, row - top_ - VisibleRows() + 1);
}

void ListView::Scroll(int dx, int rows) {
  int x = std::clamp(scrollX_ + dx, 0, std::max(0, header_->TotalWidth() - Client().Width()));
  int top = std::clamp(top_ + rows, 0, std::max(0, RowCount() - VisibleRows()));
  if (x == scrollX_ && top == top_) return;
  // The field stands at a fixed place in the window and would stay behind when the rows move, so
  // its text is taken first.
  label_->End(true);
  scrollX_ = x;
  top_ = top;
  LayOut();
  Settle();
}

void ListView::LayOut() {
  // Cheap on purpose to call for each change: a thousand rows inserted in a row cost one fitting
  // of the bars, when the window is painted.
  settled_ = false;
  Repaint();
}

void ListView::Settle() {
  if (!hwnd() || settled_) return;
  settled_ = true;
  // The number of visible rows is passed as a function, because it changes when a bar appears or
  // goes. The places come back corrected for the new room.
  const RowsPlace place =
      FitBars(hwnd(), RowCount(), header_->TotalWidth(), [this] { return VisibleRows(); }, {top_, scrollX_});
  top_ = place.top;
  scrollX_ = place.left;
  header_->SetScroll(scrollX_);
  if (header_->hwnd()) {
    MoveWindow(header_->hwnd(), {0, 0, Client().Width(), HeaderHeight()});
    header_->Refresh();
  }
  Repaint();
}

void ListView::Changed() { LayOut(); }

void ListView::RepaintRow(int row) {
  if (!hwnd() || !IsRow(row)) return;
  Rect rect = RowRect(row);
  // Across the whole window, not just the columns.
  rect.left = 0;
  rect.right = Client().right;
  InvalidateRect(hwnd(), &rect);
}

void ListView::SetExtendedStyle(uint32_t style) {
  // Stored before the loop, since Checks() has to answer for the new style. Rows that have no
  // state picture yet get the empty box; checked ones keep their state.
  extended_ = style;
  for (Row& row : rows_) {
    if (Checks() && !(row.state & LVIS_STATEIMAGEMASK)) row.state |= 0x1000;
  }
  Repaint();
}

void ListView::SetImages(HIMAGELIST images, HIMAGELIST stateImages) {
  images_ = images;
  stateImages_ = stateImages;
  LayOut();
}

// ---- what the user does

LRESULT ListView::Tell(int32_t code, int row, int column, Point at, const std::u16string* text, UINT key) {
  // For a row that doesn't exist, such as -1, state and data are 0. The notice and its text are
  // good only during the call.
  ListViewNotice notice{.header = {0, 0, code},
                        .row = row,
                        .column = column,
                        .newState = State(row),
                        .oldState = State(row),
                        .point = at,
                        .data = Data(row),
                        .key = key,
                        .text = text};
  return NotifyParent(hwnd(), &notice.header);
}

LRESULT ListView::HeaderTells(const HeaderNotice& notice) {
  const HWND self = hwnd();
  // The parent may refuse as well.
  LRESULT answer = SendMessage(GetParent(self), WM_NOTIFY, static_cast<WPARAM>(notice.header.idFrom),
                               reinterpret_cast<LPARAM>(&notice));
  if (answer || !IsWindow(self)) return answer;
  switch (notice.header.code) {
    case HDN_TRACK:
    case HDN_ENDTRACK:
      LayOut();
      break;
    case HDN_DIVIDERDBLCLICK:
      FitColumn(notice.item, true);
      break;
    case HDN_ITEMCLICK:
      // The list doesn't sort itself; it only tells which column was clicked.
      if (!(Style() & LVS_NOSORTHEADER)) Tell(LVN_COLUMNCLICK, -1, notice.item);
      break;
    default:
      break;
  }
  return 0;
}

void ListView::MouseDown(UINT message, Point at) {
  const HWND self = hwnd();
  const bool right = message == WM_RBUTTONDOWN;
  // Read before the focus is taken, so that the click that brings the focus here doesn't also
  // start to change a label.
  const bool hadFocus = Focused();
  // This may be the second half of a double click, which must not open the field.
  label_->ForgetSoon();
  if (!hadFocus) SetFocus(self);
  if (!IsWindow(self)) return;
  Hit hit = HitTest(at);
  pressed_ = hit;
  pressedAt_ = at;
  pressing_ = !right;
  if (pressing_) SetCapture(self);  // before the notices: a handler may run a dialog
  // Worked out before Pick changes the selection.
  const bool wasAlone = hadFocus && hit.part == Part::kLabel && IsSelected(hit.row) && SelectedCount() == 1;
  const bool one = !IsKeyDown(VK_SHIFT) && !IsKeyDown(VK_CONTROL);
  picksOnRelease_ = false;
  if (hit.part == Part::kStateIcon && Checks() && !right) {
    Check(hit.row, !IsChecked(hit.row));
  } else if (hit.row >= 0 && (hit.column == 0 || extended_ & LVS_EX_FULLROWSELECT)) {
    // A selection that is pressed on stays for the menu, or to be dragged.
    picksOnRelease_ = !right && one && IsSelected(hit.row) && SelectedCount() > 1;
    // A right press on a selected row leaves the selection as it is, and a left press on one of
    // several waits for the release.
    if (!picksOnRelease_ && (!right || !IsSelected(hit.row)))
      Pick(hit.row, IsKeyDown(VK_SHIFT), IsKeyDown(VK_CONTROL));
  } else if (!IsKeyDown(VK_CONTROL)) {
    // A press beside the rows clears the selection; with Control it stays.
    Pick(-1, false, false);
  }
  // The label part survives only when the row was already the sole selection; MouseUp reads it to
  // decide whether to edit.
  if (!wasAlone || !one) pressed_.part = Part::kNowhere;
}

void ListView::MouseMove(Point at) {
  if (!pressing_ || pressed_.row < 0 || !DragsFrom(pressedAt_, at)) return;
  // The release after a drag then does nothing, so it is neither a click nor a new choice.
  pressing_ = false;
  ReleaseCapture();
  Tell(LVN_BEGINDRAG, pressed_.row, pressed_.column, pressedAt_);
}

void ListView::MouseUp(Point at) {
  if (!pressing_) return;
  pressing_ = false;
  const HWND self = hwnd();
  if (GetCapture() == self) ReleaseCapture();
  Hit hit = HitTest(at);
  // Copied, because the handlers called below may let new mouse messages in that change the
  // member.
  const Hit pressed = pressed_;
  // No drag came of the press, so the selection of several now shrinks to the pressed row.
  if (std::exchange(picksOnRelease_, false)) Pick(pressed.row, false, false);
  if (IsWindow(self)) Tell(NM_CLICK, hit.row, hit.column, at);
  // A click on the label of the only selected row changes it.
  if (IsWindow(self) && pressed.part == Part::kLabel && hit.row == pressed.row && Style() & LVS_EDITLABELS) {
    label_->BeginSoon([this, row = hit.row] {
      // Tested when the wait is over, since focus and selection can have changed in the meantime.
      if (Focused() && row == focused_ && IsSelected(row)) EditLabel(row);
    });
  }
}

bool ListView::PressKey(UINT key) {
  const int page = std::max(1, VisibleRows() - 1);
  int row = focused_;
  switch (key) {
    case VK_UP:
      --row;
      break;
    case VK_DOWN:
      ++row;
      break;
    case VK_PRIOR:
      row -= page;
      break;
    case VK_NEXT:
      row += page;
      break;
    case VK_HOME:
      row = 0;
      break;
    case VK_END:
      row = RowCount() - 1;
      break;
    case VK_LEFT:
    case VK_RIGHT:
      Scroll(key == VK_LEFT ? -20 : 20, 0);
      return true;
    case VK_SPACE:
      if (!IsRow(focused_)) return true;
      if (Checks()) {
        Check(focused_, !IsChecked(focused_));
      } else {
        Pick(focused_, false, IsKeyDown(VK_CONTROL));
      }
      return true;
    case VK_RETURN:
      if (IsRow(focused_)) Tell(LVN_ITEMACTIVATE, focused_);
      return true;
    case 'A':
      if (!IsKeyDown(VK_CONTROL) || Style() & LVS_SINGLESEL) return false;
      // One at a time through SetState, so the parent can refuse single rows.
      for (int i = 0; i < RowCount(); ++i) SetState(i, LVIS_SELECTED, LVIS_SELECTED);
      return true;
    case VK_F2:
      if (Style() & LVS_EDITLABELS) EditLabel(focused_);
      return true;
    default:
      return false;
  }
  if (RowCount() == 0) return true;
  // Without a focused row, Up gives -2 and Down 0; both end at the first row.
  row = std::clamp(row, 0, RowCount() - 1);
  const bool extend = IsKeyDown(VK_SHIFT);
  if (IsKeyDown(VK_CONTROL) && !extend && !(Style() & LVS_SINGLESEL)) {  // Space will pick it
    SetState(row, LVIS_FOCUSED, LVIS_FOCUSED);
    EnsureVisible(row);
  } else if (row != focused_ || !IsSelected(row)) {
    // Also when the row stays but isn't selected, as with Up on an unselected first row.
    Pick(row, extend, false);
  }
  return true;
}

void ListView::FindTyped(char16_t letter) {
  const WaitCursor wait;  // a source may read each row from a file
  std::u16string name;
  // Text returns a new string, so `name` keeps it alive for the view. Each call overwrites it, and
  // only the latest view can be read.
  const int row = typeAhead_.Type(letter, RowCount(), focused_,
                                  [&](int one) -> std::u16string_view { return name = Text(one, names_); });
  if (row >= 0) Pick(row, false, false);
}

HWND ListView::EditLabel(int row) {
  if (!IsRow(row) || Tell(LVN_BEGINLABELEDIT, row) || !IsRow(row)) return 0;
  // Before the place is taken, because this may scroll.
  EnsureVisible(row);
  Rect place = CellRect(row, 0);
  place.left += kCellPadding - 4 + IconsWidth(row);
  return label_->Begin(hwnd(), Font(), place, Text(row, 0), [this, row](std::optional<std::u16string> text) {
    const HWND self = hwnd();
    const std::u16string* given = text ? &*text : nullptr;
    // A new text is stored only if the parent answers other than 0; after Escape it gets a null
    // text and nothing is stored.
    if (Tell(LVN_ENDLABELEDIT, row, 0, {}, given) && given && IsWindow(self)) SetText(row, 0, *given);
  });
}

// ---- painting

void ListView::Paint(Canvas& canvas, const Rect& part) {
  FillBackground(canvas, Client(), WM_CTLCOLORLISTBOX);
  canvas.Font(Font());
  // Keeps rows and grid lines off the header.
  canvas.Clip({0, HeaderHeight(), Client().right, Client().bottom});
  for (int row = top_; row < RowCount() && RowRect(row).top < part.bottom; ++row) {
    if (RowRect(row).bottom > part.top) PaintRow(canvas, row);
  }
  if (!(extended_ & LVS_EX_GRIDLINES)) return;
  const Color line = GetSysColor(COLOR_GRIDLINE);
  // A line is the last pixel of the column before it, so the count runs one further to close the
  // last column.
  for (int column = 1; column <= ColumnCount(); ++column) {
    int x = header_->Left(column) - 1;
    canvas.Fill({x, HeaderHeight(), x + 1, Client().bottom}, line);
  }
  // The lines go on below the last row. With a header of 24 and rows of 20 they lie at 43, 63 and
  // so on.
  for (int y = HeaderHeight() + RowHeight() - 1; y < Client().bottom; y += RowHeight())
    canvas.Fill({0, y, Client().right, y + 1}, line);
}

void ListView::PaintIcons(Canvas& canvas, const Row& item, const Rect& cell) {
  const int state = static_cast<int>(item.state >> 12 & 15);
  int x = cell.left + kCellPadding - 2;
  Canvas icons(static_cast<HDC>(canvas));
  icons.Clip(cell);
  if (Checks()) {
    Rect box = Rect::At({x, cell.top + (cell.Height() - 13) / 2}, {13, 13});
    DrawFrameControl(icons, box, DFC_BUTTON,
                     DFCS_BUTTONCHECK | (state == 2 ? DFCS_CHECKED : 0) | (Enabled() ? 0 : DFCS_INACTIVE));
    x += kCheckWidth;
  } else if (stateImages_) {
    Size size = GetImageSize(stateImages_);
    // State 0 has no picture but still takes the room, so that what follows lines up in all rows.
    if (state > 0) DrawImage(icons, {x, cell.top + (cell.Height() - size.cy) / 2}, stateImages_, state - 1);
    x += size.cx;
  }
  if (item.image >= 0 && images_) {
    Size size = GetImageSize(images_);
    DrawImage(icons, {x, cell.top + (cell.Height() - size.cy) / 2}, images_, item.image,
              Enabled() ? DP_NORMAL : DP_DISABLED);
  }
}

void ListView::PaintRow(Canvas& canvas, int row) {
  const Row& item = At(row);
  // While a label is changed the field has the focus, yet its row should look as if the list had
  // it.
  const bool active = Focused() || label_->Active() || row == dropTarget_;
  const bool selected =
      dropTarget_ >= 0 ? row == dropTarget_ : IsSelected(row) && (active || Style() & LVS_SHOWSELALWAYS);
  const bool whole = extended_ & LVS_EX_FULLROWSELECT;
  const Color back = GetSysColor(active ? COLOR_HIGHLIGHT : COLOR_SELECTEDINACTIVE);
  const Color plain = Enabled() ? GetSysColor(COLOR_WINDOWTEXT) : GetSysColor(COLOR_GRAYTEXT);
  const Color onBack = active ? GetSysColor(COLOR_HIGHLIGHTTEXT) : plain;
  if (selected && whole) canvas.Fill(RowRect(row), back);
  for (int column = 0; column < ColumnCount(); ++column) {
    Rect cell = CellRect(row, column);
    // Skipping these columns also spares the source a question.
    if (cell.right <= 0 || cell.left >= Client().right || cell.Empty()) continue;
    const uint32_t reading = ReadingFlags(header_->Columns()[column].align);
    Rect text{cell.left + kCellPadding, cell.top, cell.right - kCellPadding, cell.bottom};
    bool marked = selected && whole;
    if (column == 0) {
      PaintIcons(canvas, item, cell);
      text.left += IconsWidth(row);
      if (selected && !whole) {
        marked = true;
        // Just as wide as the text, but never past the cell.
        Rect label{text.left - 2, cell.top, std::min(cell.right, text.left + TextWidth(Text(row, 0)) + 3),
                   cell.bottom};
        canvas.Fill(label, back);
      }
    }
    canvas.TextColor(marked ? onBack : plain);
    canvas.Text(Text(row, column), text,
                reading | DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX | DT_END_ELLIPSIS);
  }
  // A highlighted row needs no frame to be found.
  if (row == focused_ && Focused() && !selected) {
    Rect rect = RowRect(row);
    if (!whole) rect = CellRect(row, 0);
    DrawFocusRect(canvas, rect);
  }
}

// ---- messages

LRESULT ListView::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
  const Point at = UnpackPoint(lParam);
  switch (message) {
    case WM_CREATE:
      // The list must not paint over the header or the edit field, which are its children.
      SetStyle(hwnd(), Style() | WS_VSCROLL | WS_HSCROLL | WS_CLIPCHILDREN);
      if (!header_->Create({.style = WS_CHILD | WS_VISIBLE, .parent = hwnd(), .classStyle = CS_DBLCLKS}))
        return -1;
      header_->SetClickable(!(Style() & LVS_NOSORTHEADER));
      EnableWindow(header_->hwnd(), Enabled());
      break;
    case WM_ENABLE:
      EnableWindow(header_->hwnd(), wParam != 0);
      break;
    case WM_SIZE:
      LayOut();
      Settle();
      return 0;
    case WM_SETFONT:
      if (header_->hwnd()) SendMessage(header_->hwnd(), message, wParam, 0);
      break;
    case WM_DESTROY:
      // The list hears this before its children do, so the field can still end in order and the
      // parent is told.
      label_->End(false);
      break;
    case WM_SETFOCUS:
    case WM_KILLFOCUS:
      // Gives the keys a place to start from; the row isn't selected and no notice goes out.
      if (message == WM_SETFOCUS && focused_ < 0 && RowCount() > 0) focused_ = 0;
      Repaint();
      Tell(message == WM_SETFOCUS ? NM_SETFOCUS : NM_KILLFOCUS, -1);
      return 0;
    case WM_GETDLGCODE:
      return DLGC_WANTARROWS | DLGC_WANTCHARS;
    case WM_NOTIFY: {
      auto* notice = reinterpret_cast<const HeaderNotice*>(lParam);
      // Only the header's notices have this form, so nothing beyond the common head is read before
      // the sender is known.
      if (notice->header.hwndFrom == header_->hwnd()) return HeaderTells(*notice);
      break;
    }
    case WM_LBUTTONDOWN:
    case WM_RBUTTONDOWN:
      MouseDown(message, at);
      return 0;
    case WM_LBUTTONDBLCLK: {
      Hit hit = HitTest(at);
      if (hit.part == Part::kStateIcon) {
        // Two quick clicks on a check box are two changes, so the second counts as a plain press.
        MouseDown(WM_LBUTTONDOWN, at);
        return 0;
      }
      label_->ForgetSoon();
      const HWND self = hwnd();
      Tell(NM_DBLCLK, hit.row, hit.column, at);
      if (hit.row >= 0 && IsWindow(self)) Tell(LVN_ITEMACTIVATE, hit.row, hit.column, at);
      return 0;
    }
    case WM_MOUSEMOVE:
      MouseMove(at);
      return 0;
    case WM_LBUTTONUP:
      MouseUp(at);
      return 0;
    case WM_RBUTTONUP: {
      Hit hit = HitTest(at);
      // An answer other than 0 means the parent has dealt with it and no menu is wanted.
      if (Tell(NM_RCLICK, hit.row, hit.column, at)) return 0;
      break;  // the context menu follows
    }
    case WM_CONTEXTMENU: {
      // -1 stands for the keyboard; the menu of the mouse was already announced when the button
      // went up.
      if (lParam != -1) break;
      const bool onRow = IsRow(focused_) && IsSelected(focused_);
      if (Tell(NM_RCLICK, onRow ? focused_ : -1, onRow ? 0 : -1,
               onRow ? CellRect(focused_, 0).Center() : Point{}))
        return 0;
      break;
    }
    case WM_CAPTURECHANGED:
      pressing_ = false;
      return 0;
    case WM_MOUSEWHEEL:
      Scroll(0, WheeledRows(wParam));
      return 0;
    case WM_VSCROLL:
      // Scroll takes a distance, the bar gives a position.
      Scroll(0, ScrolledPosition(hwnd(), SB_VERT, static_cast<UINT>(LowWord(wParam)), 1) - top_);
      return 0;
    case WM_HSCROLL:
      Scroll(ScrolledPosition(hwnd(), SB_HORZ, static_cast<UINT>(LowWord(wParam)), 20) - scrollX_, 0);
      return 0;
    case WM_KEYDOWN: {
      const HWND self = hwnd();
      Tell(LVN_KEYDOWN, focused_, 0, {}, nullptr, static_cast<UINT>(wParam));
      // The parent hears of the key first, and its handler may close the window.
      if (!IsWindow(self) || PressKey(static_cast<UINT>(wParam))) return 0;
      break;
    }
    case WM_CHAR:
      // Return was dealt with as a key and isn't part of a name.
      if (wParam != VK_RETURN) FindTyped(static_cast<char16_t>(wParam));
      return 0;
    case WM_PAINT:
      // Bars and header must be in place before rows are drawn, or they would be drawn for the
      // wrong room.
      Settle();
      break;
    default:
      break;
  }
  return Control::OnMessage(message, wParam, lParam);
}

static const ControlClass<ListView> kRegistered(u"SysListView32");

}  // namespace ui

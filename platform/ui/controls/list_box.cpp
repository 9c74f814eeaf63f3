/*
 * Keeps rows, a current row, an anchor for ranges and the first row in view, and turns mouse, keys
 * and LB_ messages into changes of these. Press, PressKey and FindTyped go through Pick, which
 * selects, scrolls and repaints; Report then tells the parent, for the mouse only once the button
 * is up. SetCurrent moves the current row for the program, without a report. Changes to the number
 * or size of rows call UpdateBar, since the scroll bar and top_ depend on both.
 */
#include "ui/controls/list_box.h"

#include <cstring>

#include "os/locale.h"
#include "os/text.h"

namespace ui {

namespace {

constexpr int kTextLeft = 4;

const char16_t* TextOf(LPARAM lParam) {
  auto* text = reinterpret_cast<const char16_t*>(lParam);
  return text ? text : u"";
}

}  // namespace

int ListBox::Add(std::u16string_view text, LPARAM data) {
  auto at = items_.end();
  if (Style() & LBS_SORT) {
    const os::Locale& locale = os::UserLocale();
    // The first row that sorts after the text, so equal texts stay in the order they were added: a
    // second B put into A, B, C gets index 2.
    at = std::upper_bound(items_.begin(), items_.end(), text, [&](std::u16string_view one, const Item& item) {
      return locale.Compare(one, item.text) < 0;
    });
  }
  int index = static_cast<int>(at - items_.begin());
  items_.insert(at, {std::u16string(text), data, false});
  // The current row is the same row as before, one place further down.
  if (current_ >= index) ++current_;
  UpdateBar();
  Repaint();
  return index;
}

int ListBox::Find(std::u16string_view text, int start, bool whole) const {
  for (int step = 1; step <= Count(); ++step) {
    // With four rows and start 2 the order is 3, 0, 1, 2, so the start row is tried last; -1
    // begins at row 0. An empty list never gets here, which keeps the remainder from dividing by
    // zero.
    int index = (std::max(start, -1) + step) % Count();
    std::u16string_view candidate = items_[index].text;
    if (!whole) candidate = candidate.substr(0, text.size());
    if (os::EqualNoCase(candidate, text)) return index;
  }
  return -1;
}

// ---- places

int ListBox::ColumnWidth() const {
  if (!(Style() & LBS_MULTICOLUMN)) return std::max(1, Client().Width());
  return columnWidth_ ? columnWidth_ : 120;
}

Rect ListBox::ItemRect(int index) const {
  int row = index - top_, column = 0;
  if (Style() & LBS_MULTICOLUMN) {
    // With five rows to a column and top_ 10, row 17 is 7 further on: column 1, row 2. Rows before
    // top_ need their own case, because -3 / 5 is 0 and would put them in the first visible
    // column.
    column = row >= 0 ? row / Rows() : -1;
    row -= column * Rows();
  }
  return Rect::At({column * ColumnWidth(), row * ItemHeight()}, {ColumnWidth(), ItemHeight()});
}

int ListBox::ItemAt(Point point) const {
  if (!Client().Contains(point)) return -1;
  int index = top_ + point.y / ItemHeight();
  if (Style() & LBS_MULTICOLUMN) {
    // Below the last whole row of a column there can be a strip that belongs to no row; without
    // this test it would count as the top of the next column.
    if (point.y / ItemHeight() >= Rows()) return -1;
    index += point.x / ColumnWidth() * Rows();
  }
  return index < Count() ? index : -1;
}

void ListBox::SetTop(int index) {
  int last = Count() - Rows();
  if (Style() & LBS_MULTICOLUMN) {
    // Columns scroll as a whole: with five rows to a column, 7 becomes 5.
    index -= index % Rows();
    last = Count() - 1;
  }
  index = std::clamp(index, 0, std::max(0, last));
  if (index == top_) return;
  top_ = index;
  UpdateBar();
  Repaint();
}

void ListBox::UpdateBar() {
  if (!hwnd()) return;
  if (Style() & LBS_MULTICOLUMN) {
    // Rounded up, as a column that is partly filled counts too: 11 rows at five to a column make
    // 3.
    int columns = (Count() + Rows() - 1) / Rows();
    SetScrollInfo(hwnd(), SB_HORZ,
                  {.mask = SIF_RANGE | SIF_PAGE | SIF_POS,
                   .max = std::max(0, columns - 1),
                   .page = std::max(1, Client().Width() / ColumnWidth()),
                   .pos = top_ / Rows()});
    return;
  }
  // Keeps the last page full when rows go or the window grows. With ten rows and room for four,
  // top_ is at most 6, which is also as far as a bar with maximum 9 and page 4 can go.
  top_ = std::clamp(top_, 0, std::max(0, Count() - Rows()));
  SetScrollInfo(
      hwnd(), SB_VERT,
      {.mask = SIF_RANGE | SIF_PAGE | SIF_POS, .max = std::max(0, Count() - 1), .page = Rows(), .pos = top_});
}

void ListBox::ScrollToCurrent() {
  if (current_ < 0) return;
  int page = Rows();
  if (Style() & LBS_MULTICOLUMN) page *= std::max(1, Client().Width() / ColumnWidth());
  if (current_ < top_) SetTop(current_);
  // In one column the current row becomes the last in view: row 12 with a page of 4 puts 9 on top.
  // In several it is the last column: row 17 with two columns of five gives 12, which SetTop
  // rounds to 10, so that 10 to 19 are shown.
  if (current_ >= top_ + page)
    SetTop(Style() & LBS_MULTICOLUMN ? current_ - page + Rows() : current_ - page + 1);
}

// ---- picking

void ListBox::SetCurrent(int index) {
  current_ = index >= 0 && index < Count() ? index : -1;
  anchor_ = current_;
  ScrollToCurrent();
  Repaint();
}

// LBS_MULTIPLESEL flips the row when `add` is set, LBS_EXTENDEDSEL handles ranges and single rows,
// and a list for one choice just moves current_.
void ListBox::Pick(int index, bool extend, bool add) {
  if (index < 0 || index >= Count()) return;
  if (Multiple()) {
    auto at = [&](int i) -> Item& { return items_[i]; };
    if (Style() & LBS_MULTIPLESEL) {
      if (add) at(index).selected = !at(index).selected;
    } else if (extend && anchor_ >= 0) {
      // The range replaces the earlier selection: anchor 3 and index 6 leave exactly 3 to 6
      // selected.
      for (int i = 0; i < Count(); ++i)
        at(i).selected = i >= std::min(anchor_, index) && i <= std::max(anchor_, index);
    } else {
      if (!add) {
        for (Item& item : items_) item.selected = false;
      }
      // With `add` the row is flipped and the others stay; without it the others were just cleared
      // and the row is selected in any case.
      at(index).selected = !add || !at(index).selected;
    }
  }
  // The anchor stays during an extension, so the next Shift click stretches or shrinks the same
  // range.
  if (!extend) anchor_ = index;
  current_ = index;
  ScrollToCurrent();
  Repaint();
}

void ListBox::Report(uint32_t code) {
  if (Style() & LBS_NOTIFY) Notify(code);
}

void ListBox::Press(Point at) {
  HWND self = hwnd();
  if (!Focused()) SetFocus(self);
  // Taking the focus runs handlers in other windows, and one of them may destroy the list. That is
  // why the handle is in a local and is tested before any member is used.
  if (!IsWindow(self)) return;
  // Noted before Pick changes it; the release of the button compares with it.
  pressed_ = current_;
  int index = ItemAt(at);
  if (index < 0) return;
  SetCapture(self);
  dragging_ = true;
  // With LBS_MULTIPLESEL a plain click flips the row, as if Control were down.
  Pick(index, IsKeyDown(VK_SHIFT), IsKeyDown(VK_CONTROL) || Style() & LBS_MULTIPLESEL);
}

bool ListBox::PressKey(UINT key) {
  int index = current_;
  // In several columns Left and Right jump to the same place in the next column, which is Rows()
  // rows away; in one column they act like Up and Down.
  const int column = Style() & LBS_MULTICOLUMN ? Rows() : 1;
  switch (key) {
    case VK_UP:
      --index;
      break;
    case VK_DOWN:
      ++index;
      break;
    case VK_LEFT:
      index -= column;
      break;
    case VK_RIGHT:
      index += column;
      break;
    case VK_PRIOR:
      // One row of the old page stays in view, and even a list one row high moves on.
      index -= std::max(1, Rows() - 1);
      break;
    case VK_NEXT:
      index += std::max(1, Rows() - 1);
      break;
    case VK_HOME:
      index = 0;
      break;
    case VK_END:
      index = Count() - 1;
      break;
    case VK_SPACE:
      if (!Multiple() || current_ < 0) return false;
      Pick(current_, false, true);
      Report(LBN_SELCHANGE);
      return true;
    default:
      return false;
  }
  // With nothing current, current_ is -1, so that Up and Down both end at row 0 in a list that has
  // rows.
  index = std::clamp(index, 0, Count() - 1);
  if (Count() == 0 || index == current_) return true;
  const bool extend = IsKeyDown(VK_SHIFT);
  // Only the current row moves; the selection and the anchor stay, and nothing is reported.
  if ((Style() & LBS_EXTENDEDSEL) && IsKeyDown(VK_CONTROL) && !extend) {  // Space will pick it
    current_ = index;
    ScrollToCurrent();
    Repaint();
    return true;
  }
  Pick(index, extend, false);
  Report(LBN_SELCHANGE);
  return true;
}

void ListBox::FindTyped(char16_t letter) {
  const int index = typeAhead_.Type(letter, Count(), current_,
                                    [this](int row) -> std::u16string_view { return items_[row].text; });
  if (index < 0 || index == current_) return;
  Pick(index, false, false);
  Report(LBN_SELCHANGE);
}

// ---- painting

void ListBox::Paint(Canvas& canvas, const Rect& part) {
  FillBackground(canvas, Client(), WM_CTLCOLORLISTBOX);
  canvas.Font(Font());
  // Read once after the background is filled, and set again for each row, since PaintItem changes
  // the colour for selected and disabled ones.
  const Color text = GetTextColor(canvas);
  for (int index = top_; index < Count(); ++index) {
    Rect row = ItemRect(index);
    // Rows come in order, so nothing after this one is visible. With several columns only the left
    // edge tells, because the tops start again at 0 in each column.
    if (row.left >= Client().right || (!(Style() & LBS_MULTICOLUMN) && row.top >= Client().bottom)) break;
    if (row.Intersect(part).Empty()) continue;
    canvas.TextColor(text);
    PaintItem(canvas, index, row);
  }
}

void ListBox::PaintItem(Canvas& canvas, int index, const Rect& row) {
  const Item& item = items_[index];
  const bool selected = Multiple() ? item.selected : index == current_;
  const bool focus = index == current_ && ShowsFocus();
  if (Style() & LBS_OWNERDRAWFIXED) {
    Canvas own(static_cast<HDC>(canvas));
    if (selected) SetBkColor(own, GetSysColor(COLOR_HIGHLIGHT));
    // Lives on the stack: SendMessage returns when the parent has drawn, and the pointer is good
    // only until then.
    DrawItem draw{
        .type = ODT_LISTBOX,
        .id = GetDlgCtrlID(hwnd()),
        .item = index,
        .state = FlagIf(selected, ODS_SELECTED) | FlagIf(focus, ODS_FOCUS) | FlagIf(!Enabled(), ODS_DISABLED),
        .hwnd = hwnd(),
        .dc = own,
        .rect = row,
        .data = item.data};
    SendMessage(GetParent(hwnd()), WM_DRAWITEM, static_cast<WPARAM>(draw.id),
                reinterpret_cast<LPARAM>(&draw));
    return;
  }
  const bool active = ShowsFocus() && Enabled();
  if (selected) canvas.Fill(row, GetSysColor(active ? COLOR_HIGHLIGHT : COLOR_SELECTEDINACTIVE));
  if (selected && active) canvas.TextColor(GetSysColor(COLOR_HIGHLIGHTTEXT));
  if (!Enabled()) canvas.TextColor(GetSysColor(COLOR_GRAYTEXT));
  canvas.Text(item.text, {row.left + kTextLeft, row.top, row.right - 2, row.bottom},
              ReadingFlags() | DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX | DT_EXPANDTABS);
  // In a list for one choice the highlight already shows where the current row is.
  if (focus && Multiple()) DrawFocusRect(canvas, row);
}

// ---- messages

LRESULT ListBox::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
  switch (message) {
    case WM_SIZE:
      UpdateBar();
      break;
    case WM_SETFOCUS:
    case WM_KILLFOCUS:
      typeAhead_.BeginWord();
      Repaint();
      Report(message == WM_SETFOCUS ? LBN_SETFOCUS : LBN_KILLFOCUS);
      return 0;
    case WM_GETDLGCODE:
      return DLGC_WANTARROWS | DLGC_WANTCHARS;
    case WM_LBUTTONDOWN:
      Press(UnpackPoint(lParam));
      return 0;
    case WM_LBUTTONDBLCLK:
      if (ItemAt(UnpackPoint(lParam)) >= 0) Report(LBN_DBLCLK);
      return 0;
    case WM_MOUSEMOVE: {
      if (!dragging_) return 0;
      Point at = UnpackPoint(lParam);
      Rect client = Client();
      // A drag above or below the list goes on at its first or last visible row; one beside it
      // finds no row and changes nothing.
      at.y = std::clamp(at.y, 0, std::max(0, client.bottom - 1));
      int index = ItemAt(at);
      // With LBS_MULTIPLESEL each click flips one row, so dragging leaves the rows alone.
      if (index >= 0 && index != current_ && !(Style() & LBS_MULTIPLESEL))
        Pick(index, Style() & LBS_EXTENDEDSEL, false);
      return 0;
    }
    case WM_LBUTTONUP:
      if (!dragging_) return 0;
      dragging_ = false;
      ReleaseCapture();
      // A single choice is reported only if it differs from the one before the press. With
      // several, the selection can change while the current row stays the same, so it is reported
      // each time.
      if (Multiple() || current_ != pressed_) Report(LBN_SELCHANGE);
      return 0;
    case WM_CAPTURECHANGED:
      dragging_ = false;
      return 0;
    case WM_MOUSEWHEEL:
      SetTop(top_ + WheeledRows(wParam));
      return 0;
    case WM_KEYDOWN:
      if (PressKey(static_cast<UINT>(wParam))) return 0;
      break;
    case WM_CHAR:
      FindTyped(static_cast<char16_t>(wParam));
      return 0;
    case WM_VSCROLL:
      SetTop(ScrolledPosition(hwnd(), SB_VERT, static_cast<UINT>(LowWord(wParam)), 1));
      return 0;
    case WM_HSCROLL:
      // The horizontal bar counts columns; SetTop wants a row.
      SetTop(ScrolledPosition(hwnd(), SB_HORZ, static_cast<UINT>(LowWord(wParam)), 1) * Rows());
      return 0;
    default:
      return ListMessage(message, wParam, lParam);
  }
  return Control::OnMessage(message, wParam, lParam);
}

LRESULT ListBox::ListMessage(UINT message, WPARAM wParam, LPARAM lParam) {
  const int index = static_cast<int>(wParam);
  // For the messages that carry a row in wParam; null when there is no such row. The others read
  // `index` in their own way.
  Item* item = index >= 0 && index < Count() ? &items_[index] : nullptr;
  switch (message) {
    case LB_ADDSTRING:
      // An owner-drawn list without LBS_HASSTRINGS gets a value in lParam, not a pointer to text,
      // so it is kept as data and never read as a string.
      return Style() & LBS_HASSTRINGS || !(Style() & LBS_OWNERDRAWFIXED) ? Add(TextOf(lParam))
                                                                         : Add(u"", lParam);
    case LB_INSERTSTRING: {
      int at = index < 0 ? Count() : index;
      if (at > Count()) return LB_ERR;
      items_.insert(items_.begin() + at, {TextOf(lParam), 0, false});
      if (current_ >= at) ++current_;
      UpdateBar();
      Repaint();
      return at;
    }
    case LB_DELETESTRING:
      if (!item) return LB_ERR;
      items_.erase(items_.begin() + index);
      if (current_ == index) current_ = -1;
      // Deleting row 2 moves a current row 5 to 4; after the deletion of the current row itself,
      // -1 fails this test and stays.
      if (current_ > index) --current_;
      UpdateBar();
      Repaint();
      return Count();
    case LB_RESETCONTENT:
      items_.clear();
      current_ = anchor_ = -1;
      top_ = 0;
      UpdateBar();
      Repaint();
      return 0;
    case LB_GETCOUNT:
      return Count();
    case LB_GETCURSEL:
      return current_;
    case LB_SETCURSEL:
      SetCurrent(index);
      return current_;
    case LB_GETTEXT:
      if (!item || !lParam) return LB_ERR;
      // The closing zero is copied too, so the caller needs room for one character more than
      // LB_GETTEXTLEN says.
      std::memcpy(reinterpret_cast<char16_t*>(lParam), item->text.c_str(),
                  (item->text.size() + 1) * sizeof(char16_t));
      return static_cast<LRESULT>(item->text.size());
    case LB_GETTEXTLEN:
      return item ? static_cast<LRESULT>(item->text.size()) : LB_ERR;
    case LB_GETITEMDATA:
      return item ? item->data : LB_ERR;
    case LB_SETITEMDATA:
      if (!item) return LB_ERR;
      item->data = lParam;
      return 0;
    case LB_SETSEL: {
      // wParam: selected, lParam: row, -1 for all
      auto row = static_cast<int32_t>(lParam);
      if (row >= Count()) return LB_ERR;
      for (int i = 0; i < Count(); ++i) {
        if (row < 0 || i == row) items_[i].selected = wParam != 0;
      }
      Repaint();
      return 0;
    }
    case LB_GETSEL:
      if (!item) return LB_ERR;
      return Multiple() ? item->selected : index == current_;
    case LB_GETSELCOUNT:
      return Multiple()
                 ? std::count_if(items_.begin(), items_.end(), [](const Item& one) { return one.selected; })
                 : LB_ERR;
    case LB_GETSELITEMS: {
      // wParam: room, lParam: int32_t*
      auto* out = reinterpret_cast<int32_t*>(lParam);
      WPARAM found = 0;
      for (int i = 0; i < Count() && found < wParam; ++i) {
        if (items_[i].selected) out[found++] = i;
      }
      return static_cast<LRESULT>(found);
    }
    case LB_FINDSTRING:
    case LB_FINDSTRINGEXACT:
      return Find(TextOf(lParam), index, message == LB_FINDSTRINGEXACT);
    case LB_SELECTSTRING: {
      int found = Find(TextOf(lParam), index, false);
      if (found >= 0) SetCurrent(found);
      return found;
    }
    case LB_GETTOPINDEX:
      return top_;
    case LB_SETTOPINDEX:
      SetTop(index);
      return 0;
    case LB_SETCOLUMNWIDTH:
      columnWidth_ = index;
      UpdateBar();
      Repaint();
      return 0;
    case LB_GETITEMHEIGHT:
      return ItemHeight();
    case LB_SETITEMHEIGHT:
      // Zero brings back the height taken from the font, see ItemHeight.
      itemHeight_ = static_cast<int>(lParam);
      UpdateBar();
      Repaint();
      return 0;
    case LB_GETITEMRECT:
      if (!item || !lParam) return LB_ERR;
      *reinterpret_cast<Rect*>(lParam) = ItemRect(index);
      return 0;
    case LB_ITEMFROMPOINT: {
      // The nearest row, and 1 in the high half when the point is beside it.
      Point at = UnpackPoint(lParam);
      int found = ItemAt(at);
      if (found >= 0) return found;
      // With ten rows, top_ 2 and room for five, a point below gives min(7, 10) - 1 = 6, the last
      // row in view.
      int nearest = at.y < 0 ? top_ : std::min(top_ + Rows(), Count()) - 1;
      return static_cast<LRESULT>(MakeLong(nearest, 1));
    }
    default:
      return Control::OnMessage(message, wParam, lParam);
  }
}

static const ControlClass<ListBox> kRegistered(u"ListBox");

}  // namespace ui

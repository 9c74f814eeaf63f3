/*
 * Paints a header for each visible row and turns clicks on it into changes of the selection. A
 * left press goes to the sizer if GripAt finds a border; otherwise it is offered to the
 * accelerators and, if none takes it, reaches ClickRow. Where drags are wanted, the click on a
 * selected row waits in waiting_ until Release carries it out or Drag drops it. The button in
 * pressed_ lasts only as long as the capture, so it has to be read before the capture is released.
 */
#include "gridworks/regions/left_column_region.h"

#include "gridworks/drag_effects.h"
#include "gridworks/resource_ids.h"
#include "gridworks/ultra_grid.h"
#include "ui/drawing/resource_picture.h"

namespace gridworks {

using ui::Point;
using ui::Rect;

namespace {

constexpr int32_t kRowGrip = 3;  // pixels beside a border
constexpr int32_t kPictureSide = 12;
constexpr int32_t kMargin = 2;  // above and below a picture
constexpr int32_t kTextRight = 4;

// Or the last digits, which tell neighbours apart. Beside a picture there is no room for a part.
std::u16string RowNumber(int32_t row, ui::HFONT font, int32_t room, bool marked) {
  // Widened before 1 is added, as the highest int32_t would overflow.
  const std::string digits = std::to_string(int64_t{row} + 1);
  std::u16string number(digits.begin(), digits.end());
  if (marked && ui::MeasureText(font, number).cx > room) return {};
  // Digits go from the front until the rest fits: 12345 becomes ...2345, then ...345. The last
  // digit stays even if it is still too wide.
  for (std::size_t cut = 1; ui::MeasureText(font, number).cx > room && cut < digits.size(); ++cut)
    number = u"..." + std::u16string(digits.begin() + static_cast<std::ptrdiff_t>(cut), digits.end());
  return number;
}

}  // namespace

LeftColumnRegion::~LeftColumnRegion() {
  ui::DeleteObject(newRow_);
  ui::DeleteObject(changedRow_);
}

void LeftColumnRegion::RepaintRow(int32_t row) {
  const GridLayout layout = grid_.Layout();
  const Rect header{0, layout.RowTop(row), ui::GetClientRect(hwnd()).right, layout.RowTop(row + 1)};
  ui::InvalidateRect(hwnd(), &header);
}

// ---- painting

void LeftColumnRegion::Draw(ui::Canvas& canvas, const Rect& part) {
  grid_.FetchVisibleRows();
  const Rect client = ui::GetClientRect(hwnd());
  const GridSettings settings = grid_.settings();
  const GridLayout layout = grid_.Layout();
  const ui::Color text = ui::GetSysColor(settings.enabled ? ui::COLOR_WINDOWTEXT : ui::COLOR_GRAYTEXT);
  // The same first row and limits as in DataRegion::Draw, so that headers and cells stay in line.
  int32_t row = layout.topRow + std::max(0, part.top / layout.rowHeight);
  for (; row < grid_.rows().KeptEnd() && layout.RowTop(row) < part.bottom; ++row) {
    const Rect cell{0, layout.RowTop(row), client.right, layout.RowTop(row + 1)};
    const com::Ref<IGridRow> object = grid_.rows().Row(row);
    DrawHeaderCell(canvas, cell, settings.appearance, grid_.selected().Contains(row));

    Rect room{cell.left + 1, cell.top, cell.right - kTextRight, cell.bottom - 1};
    GridRowState state = rsInSync;
    // Under 12 + 2 * 2 = 16 pixels in width or height the row isn't asked; the state stays
    // rsInSync and the text keeps the whole room.
    if (settings.stateImage && object && std::min(cell.Width(), cell.Height()) >= kPictureSide + 2 * kMargin)
      object->get_State(&state);
    const bool marked = state == rsNew || state == rsPendingChanges;
    if (marked) {
      DrawState(canvas, {room.left, room.top, room.left + kPictureSide, room.bottom}, state);
      room.left += kPictureSide;
    }
    std::u16string title;
    if (settings.leftColumnText == ltAutoNumber) title = RowNumber(row, grid_.font(), room.Width(), marked);
    // Here -1 stands in the place of a column's ID and asks for the text of the row's header.
    if (settings.leftColumnText == ltCustom && object)
      title = TextOf([&](BSTR* out) { object->get_Text(-1, out); }).str();
    if (title.empty() || room.Empty()) continue;
    canvas.TextColor(text).Text(
        title, room,
        ui::DT_SINGLELINE | ui::DT_VCENTER | ui::DT_RIGHT | ui::DT_NOPREFIX | ui::DT_END_ELLIPSIS);
  }
  const Rect below{0, std::max(0, layout.RowTop(row)), client.right, client.bottom};
  // The union with itself moved down by 1 is one pixel taller, which puts the bottom line of the
  // header cell outside the window.
  if (!below.Empty()) DrawHeaderCell(canvas, below.Offset(0, 1).Union(below), settings.appearance, false);
}

void LeftColumnRegion::DrawState(ui::Canvas& canvas, const Rect& box, GridRowState state) {
  // A reference to the member, so that the picture is loaded at first need and kept for later
  // paintings; the destructor deletes it.
  ui::HBITMAP& picture = state == rsNew ? newRow_ : changedRow_;
  if (!picture) picture = ui::LoadBitmap(state == rsNew ? IDB_ROW_NEW : IDB_ROW_CHANGED);
  const ui::Size size = ui::GetBitmapSize(picture);
  const Point corner{box.left + (box.Width() - size.cx) / 2, box.top + (box.Height() - size.cy) / 2};
  ui::DrawPicture(canvas, corner, picture, {}, ui::kNoColor,
                  grid_.settings().enabled ? ui::DP_NORMAL : ui::DP_DISABLED);
}

// ---- mouse

std::pair<Grip, int32_t> LeftColumnRegion::GripAt(Point at) const {
  const GridSettings& settings = grid_.settings();
  const GridLayout layout = grid_.Layout();
  const int32_t end = layout.RowTop(layout.rowCount);  // below the last row nothing can be dragged
  // The lower border of the last row can still be gripped up to 2 pixels below it.
  if (at.y >= end + kRowGrip) return {Grip::kNone, 0};
  if (settings.resizeLeftColumn && ui::GetClientRect(hwnd()).right - at.x <= kRowGrip)
    return {Grip::kLeftColumnWidth, 0};
  if (at.y < kRowGrip && settings.headerVisible && settings.resizeHeader) return {Grip::kHeaderHeight, 0};
  const int32_t border = settings.resizeRows ? RowBorderAt(at.y, layout.rowHeight) : 0;
  return {border > 0 ? Grip::kRowHeight : Grip::kNone, border};
}

ui::LRESULT LeftColumnRegion::Handle(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) {
  const Point at = ui::UnpackPoint(lParam);
  switch (message) {
    case ui::WM_MOUSEMOVE:
      if (grid_.sizer().Active()) {
        grid_.sizer().Move(ui::ClientToScreen(hwnd(), at));
        return 0;
      }
      if (!Captured()) Sizer::ShowPointer(GripAt(at).first);
      OfferMove(wParam, at);
      Drag(at);
      return 0;
    case ui::WM_SETCURSOR:
      return 1;  // by WM_MOUSEMOVE
    case ui::WM_LBUTTONDOWN:
      Region::Handle(message, wParam, lParam);
      if (hwnd()) Press(at);
      return 0;
    case ui::WM_LBUTTONUP:
      Release(at);
      return 0;
    case ui::WM_LBUTTONDBLCLK:
      Region::Handle(message, wParam, lParam);
      if (hwnd() && grid_.Layout().RowAt(at.y) >= 0) Offer(bcLeft, poDblClick, at);
      return 0;
    case ui::WM_MBUTTONDOWN:
    case ui::WM_RBUTTONDOWN:
    case ui::WM_MBUTTONDBLCLK:
    case ui::WM_RBUTTONDBLCLK:
    case ui::WM_MBUTTONUP:
    case ui::WM_RBUTTONUP:
      // After a double click no drag is offered while the button stays down; a single press clears
      // the flag and so allows one.
      dragOffered_ = message == ui::WM_MBUTTONDBLCLK || message == ui::WM_RBUTTONDBLCLK;
      OfferOtherButton(message, at);
      break;
    default:
      break;
  }
  return Region::Handle(message, wParam, lParam);
}

void LeftColumnRegion::Press(Point at) {
  if (const auto [grip, border] = GripAt(at); grip != Grip::kNone) {
    ui::SetCapture(hwnd());
    return grid_.sizer().Start(grip, border, ui::ClientToScreen(hwnd(), at));
  }
  const int32_t row = grid_.Layout().RowAt(at.y);
  press_ = at;
  dragOffered_ = false;
  waiting_ = -1;
  // If an accelerator takes the press, neither capture nor selection follows.
  if (row < 0 || Offer(bcLeft, poDown, at) || !hwnd()) return;
  if (grid_.WantsDrags(bcLeft, crLeftColumn)) {
    ui::SetCapture(hwnd());
    pressed_ = bcLeft;
    // Clicking at once would reduce several selected rows to this one before they could be dragged
    // together. With a modifier, or on a row that isn't selected, the click needs no delay.
    if (PressedModifiers() == 0 && grid_.selected().Contains(row)) {
      waiting_ = row;
      return;
    }
  }
  ClickRow(row);
}

void LeftColumnRegion::Release(Point at) {
  grid_.sizer().End(ui::ClientToScreen(hwnd(), at));
  // Read before the capture is released, which resets pressed_ to bcNone. It is bcLeft only where
  // Press found drags wanted, so only then is the release offered.
  const bool offered = pressed_ == bcLeft;
  if (Captured()) ui::ReleaseCapture();
  // Emptied before ClickRow runs, so that the click can't be carried out twice.
  if (const int32_t row = std::exchange(waiting_, -1); row >= 0) ClickRow(row);
  if (offered) Offer(bcLeft, poUp, at);
}

// Once per press, as soon as the mouse is far enough away for a drag.
void LeftColumnRegion::Drag(Point at) {
  // pressed_ is bcNone while a border is dragged, so sizing never turns into a drag of rows.
  if (!hwnd() || !Captured() || pressed_ == bcNone || dragOffered_ || !LeftDragArea(at)) return;
  dragOffered_ = true;
  waiting_ = -1;
  // Kept aside, since releasing the capture resets pressed_. The capture is free during the offer,
  // in which a drag may begin; if nobody takes it, capture and button are restored and the release
  // can still be offered. waiting_ stays empty, so that release no longer clicks the row.
  const ButtonCodeType button = pressed_;
  ui::ReleaseCapture();
  if (Offer(button, poDrag, at) || !hwnd()) return;
  ui::SetCapture(hwnd());
  pressed_ = button;
}

void LeftColumnRegion::ClickRow(int32_t row) {
  const int32_t modifiers = PressedModifiers();
  const RowSet& selected = grid_.selected();
  const bool multiple = grid_.settings().selectionMode == smMultiRow;
  bool wasSelected = selected.Contains(row);
  // Shift replaces the last range by a new one from the same anchor: with anchor_ 5 and last_ 8, a
  // click on row 3 exchanges rows 5 to 8 for 3 to 5. If the anchor is no longer selected, the row
  // is switched like any other.
  if (multiple && (modifiers & mkShift) && selected.Contains(anchor_)) {
    const RowSet::Run former{std::min(anchor_, last_), std::max(anchor_, last_)};
    last_ = row;
    return grid_.ChangeRange(former, {std::min(anchor_, row), std::max(anchor_, row)});
  }
  if (!(modifiers & (mkShift | mkCtrl)) && !grid_.settings().keepSelAlways) {
    // Counted before the selection is forgotten, as selected refers to the grid's own set. With
    // rows 2, 3 and 4 selected, a click on 3 leaves 3 alone; if 3 was the only one, it is taken
    // out.
    wasSelected = wasSelected && selected.Count() == 1;
    grid_.ForgetSelection();
  }
  grid_.ChangeSelection(row, !wasSelected, true);
  // A row that was taken out doesn't become the anchor, since a range can start only from a
  // selected one.
  if (!wasSelected) anchor_ = last_ = row;
}

}  // namespace gridworks

/*
 * Turns a mouse drag on a border into a new size. Start notes the size and the screen point at
 * which the drag begins, and later positions are measured against that pair, not against the
 * previous move, so rounding doesn't add up. Move then either applies the size at once or shifts a
 * line on the screen, and End applies the size that the line stood for. Changes of line_ go
 * through MoveLine, which takes the old line off before it forgets where it was.
 */
#include "gridworks/regions/sizer.h"

#include "gridworks/resource_ids.h"
#include "gridworks/ultra_grid.h"
#include "ui/drawing/resource_picture.h"

namespace gridworks {

Sizer::~Sizer() { Cancel(); }

void Sizer::Start(Grip grip, int32_t index, ui::Point screen) {
  Cancel();
  const GridSettings& settings = grid_.settings();
  grip_ = grip;
  index_ = index;
  start_ = screen;
  switch (grip) {
    case Grip::kColumnWidth:
      size_ = grid_.ColumnWidth(grid_.columns()[index].column);
      return;  // columns always follow the mouse
    case Grip::kRowHeight:
      size_ = settings.rowHeight;
      break;
    case Grip::kHeaderHeight:
      size_ = settings.headerHeight;
      break;
    case Grip::kLeftColumnWidth:
      size_ = settings.leftColumnWidth;
      break;
    case Grip::kNone:
      return;
  }
  // A line_ that stays at -1 is what makes Move apply sizes at once.
  if (settings.cellResizeMode == crSlider) MoveLine(Vertical() ? screen.x : screen.y);
}

int32_t Sizer::SizeAt(ui::Point screen) const {
  const ui::Rect client = ui::GetClientRect(grid_.hwnd());
  const ui::Point moved = screen - start_;
  // Rows divide the way by their number: the border below 3 rows of 17 pixels, pulled down by 9,
  // gives 17 + 9 / 3 = 20.
  int32_t size = size_ + (Vertical() ? moved.x : moved.y);
  // All rows above the border share the way it goes, so that it stays under the mouse.
  if (grip_ == Grip::kRowHeight) size = size_ + moved.y / std::max(1, index_);
  // What is dragged stays where it can be reached again.
  int32_t most = grip_ == Grip::kColumnWidth ? 10'000 : (Vertical() ? client.right : client.bottom) - 20;
  // std::clamp needs bounds in order: in a client area 20 pixels wide `most` is 0, and the inner
  // max lifts it to 6.
  return std::clamp(size, kSmallestSize, std::max(kSmallestSize, most));
}

void Sizer::Apply(int32_t size) {
  switch (grip_) {
    case Grip::kColumnWidth:
      if (index_ < std::ssize(grid_.columns())) {
        // A reference of its own keeps the column alive if put_Width leads to a change of the
        // grid's columns.
        const com::Ref<IGridColumn> column = grid_.columns()[index_].column;
        column->put_Width(size);
      }
      grid_.UpdateScrollBars();
      grid_.Repaint(crHeader | crData);
      grid_.editing().PlaceEditor();  // of a refused text, which waits
      return;
    case Grip::kRowHeight:
      if (size != grid_.settings().rowHeight) grid_.put_RowHeight(size);
      return;
    case Grip::kHeaderHeight:
      if (size != grid_.settings().headerHeight) grid_.put_HeaderHeight(size);
      return;
    case Grip::kLeftColumnWidth:
      if (size != grid_.settings().leftColumnWidth) grid_.put_LeftColumnWidth(size);
      return;
    case Grip::kNone:
      return;
  }
}

void Sizer::Move(ui::Point screen) {
  if (!Active()) return;
  if (line_ >= 0) {
    MoveLine(Vertical() ? screen.x : screen.y);
  } else {
    Apply(SizeAt(screen));
  }
}

void Sizer::End(ui::Point screen) {
  if (!Active()) return;
  // Noted first, because MoveLine(-1) resets line_. The line must also go before Apply changes the
  // pixels beneath it. Without a line, Move has done the work already.
  const bool line = line_ >= 0;
  MoveLine(-1);
  if (line && screen != start_) Apply(SizeAt(screen));
  Cancel();
}

void Sizer::Cancel() {
  MoveLine(-1);
  grip_ = Grip::kNone;
}

void Sizer::MoveLine(int32_t position) {
  DrawLine();
  const bool ends = line_ >= 0 && position < 0;
  line_ = position;
  DrawLine();
  // What was painted beneath the line meanwhile would keep a trace of it.
  if (ends) grid_.Repaint(crHeader | crLeftColumn | crUpperLeftCorner | crData);
}

// Across all regions, drawn twice it is gone.
void Sizer::DrawLine() {
  if (line_ < 0 || !ui::IsWindowVisible(grid_.hwnd())) return;
  const ui::Rect area = ui::ClientToScreen(grid_.hwnd(), ui::GetClientRect(grid_.hwnd()));
  if (Vertical() ? line_ < area.left || line_ >= area.right : line_ < area.top || line_ >= area.bottom)
    return;
  // Window 0 is the whole screen, which is why line_ is kept in screen coordinates.
  ui::ClientDC dc(0);
  ui::Canvas canvas(dc);
  // XOR with white inverts the pixels, so a second pass at the same place restores them.
  canvas.Mode(ui::R2_XORPEN);
  if (Vertical()) {
    canvas.Line({line_, area.top}, {line_, area.bottom}, 0xFFFFFF);
  } else {
    canvas.Line({area.left, line_}, {area.right, line_}, 0xFFFFFF);
  }
}

void Sizer::ShowPointer(Grip grip) {
  static const ui::HCURSOR columnBorder = ui::LoadCursor(IDC_COLUMN_BORDER);
  static const ui::HCURSOR rowBorder = ui::LoadCursor(IDC_ROW_BORDER);
  switch (grip) {
    case Grip::kNone:
      ui::SetCursor(ui::LoadSystemCursor(ui::IDC_ARROW));
      return;
    case Grip::kColumnWidth:
    case Grip::kLeftColumnWidth:
      ui::SetCursor(columnBorder);
      return;
    case Grip::kRowHeight:
    case Grip::kHeaderHeight:
      ui::SetCursor(rowBorder);
      return;
  }
}

}  // namespace gridworks

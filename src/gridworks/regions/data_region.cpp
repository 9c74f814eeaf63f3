/*
 * Paints the cells and turns mouse messages into activation, editing, sizing and tips. Draw
 * fetches the visible rows, gathers what the cells share in a Painting and hands them one by one
 * to DrawCell. Handle sends a left press either to the grid's sizer, if GripAt finds a border, or
 * on to Activate. Painting and hit testing take their geometry from grid_.Layout(), and CellImages
 * serves painting, clicks on pictures and tips alike. Calls that may reach client code can end the
 * window or change the active cell, so hwnd() and grid_.active() are looked at again after them.
 */
#include "gridworks/regions/data_region.h"

#include "gridworks/ui_events.h"
#include "gridworks/ultra_grid.h"
#include "ui/controls/image_list.h"

namespace gridworks {

using ui::Color;
using ui::Point;
using ui::Rect;

namespace {

constexpr int32_t kCornerGrip = 2;
constexpr Color kRefusedText = ui::Rgb(255, 0, 0);

Color LineColor(bool readOnly) {
  const Color line = ui::GetSysColor(ui::COLOR_GRIDLINE);
  return readOnly ? ui::MixColors(line, 0, 25) : line;  // still seen on the darker ground
}

// The pictures of a column, and where they lie in a cell.
struct CellImages {
  // Without an image list, list stays 0 and place empty, which stands for no picture. Otherwise
  // place is limited to the cell less its bottom line and centred in height: a picture 16 high in
  // a cell 21 high begins (21 - 1 - 16) / 2 = 2 below the cell's top.
  CellImages(IGridColumn* column, const Rect& cell) {
    int32_t handle = 0;
    column->get_ImageList(&handle);
    if (!handle) return;
    list = static_cast<ui::HIMAGELIST>(handle);
    HJustificationType justification = hjLeft;
    column->get_ImageJustification(&justification);
    const ui::Size image = ui::GetImageSize(list);
    const ui::Size size{std::min(image.cx, cell.Width()), std::min(image.cy, cell.Height() - 1)};
    const int32_t left = justification == hjCenter ? (cell.Width() - size.cx) / 2 : 2;
    place = Rect::At({cell.left + left, cell.top + (cell.Height() - 1 - size.cy) / 2}, size);
  }
  ui::HIMAGELIST list = 0;
  Rect place;
};

// Text begins to the right of the picture, however that is justified: one 16 wide, centred in a
// cell 100 wide, lies from 42 to 58, and only what is beyond 58 is left for text. In a narrow cell
// the room can be empty, so DrawCell tests it before drawing.
Rect TextRoom(const Rect& cell, const Rect& image) {
  return {(image.Empty() ? cell.left : image.right) + kCellMargin, cell.top, cell.right - kCellMargin,
          cell.bottom - 1};
}

}  // namespace

void DataRegion::RepaintCell(int32_t row, int32_t column) {
  const Rect cell = grid_.Layout().CellRect(row, column);
  if (!cell.Empty()) ui::InvalidateRect(hwnd(), &cell);
}

void DataRegion::RepaintRow(int32_t row) {
  const GridLayout layout = grid_.Layout();
  // Reaches to the client's right edge, not just to the last column, so that the ground beside the
  // cells is painted again too.
  const Rect whole{0, layout.RowTop(row), ui::GetClientRect(hwnd()).right, layout.RowTop(row + 1)};
  ui::InvalidateRect(hwnd(), &whole);
}

// ---- painting

// What all cells of one painting share.
struct DataRegion::Painting {
  ui::Canvas& canvas;
  // Settings and columns are held by value, so that client code called for one cell can't exchange
  // them under the cells still to come.
  GridSettings settings;
  std::vector<GridColumnEntry> columns;
  Color ground;  // of cells without a colour of their own
  Color text;
  Color selection;
  ui::HFONT font;
  com::Ref<IFont> fontObject;
  std::map<com::Ref<ITextFormat>, com::Ref<IFont>> fonts;  // formats live as long as they are compared

  // The grid's font is cloned once for a format, which then configures the clone; later cells with
  // that format find it in the map. Where there is no clone or it gives no handle, the grid's own
  // font is used. The handle belongs to the clone, so it must not be used after the Painting is
  // gone.
  ui::HFONT FontOf(ITextFormat* format) {
    com::Ref<IFont>& own = fonts[format];
    ui::HFONT handle = 0;
    if (!own && fontObject && SUCCEEDED(fontObject->Clone(own.Out())))
      format->ConfigureFont(own.As<IFontDisp>());
    return own && SUCCEEDED(own->get_hFont(&handle)) ? handle : font;
  }
};

void DataRegion::Draw(ui::Canvas& canvas, const Rect& part) {
  // Comes before the layout is taken and rows are read. Rows from KeptEnd() on are not drawn; the
  // ground filled at the end covers their place.
  grid_.FetchVisibleRows();
  const GridSettings settings = grid_.settings();
  const GridLayout layout = grid_.Layout();
  com::Ref<IFontDisp> font;
  grid_.get_Font(font.Out());
  Painting painting{
      .canvas = canvas,
      .settings = settings,
      .columns = grid_.columns(),
      .ground = ui::GetSysColor(settings.readOnly ? ui::COLOR_BTNFACE : ui::COLOR_WINDOW),
      .text = ui::GetSysColor(settings.enabled ? ui::COLOR_WINDOWTEXT : ui::COLOR_GRAYTEXT),
      .selection = ui::GetSysColor(grid_.focused() ? ui::COLOR_HIGHLIGHT : ui::COLOR_SELECTEDINACTIVE),
      .font = grid_.font(),
      .fontObject = font.As<IFont>(),
      .fonts = {}};

  // With rows 20 high and a part that starts at 45, painting begins 45 / 20 = 2 rows below the top
  // row.
  int32_t row = layout.topRow + std::max(0, part.top / layout.rowHeight);
  for (; row < grid_.rows().KeptEnd() && layout.RowTop(row) < part.bottom; ++row) {
    const com::Ref<IGridRow> object = grid_.rows().Row(row);
    Rect cell{0, layout.RowTop(row), 0, layout.RowTop(row + 1)};
    for (int32_t column = layout.firstColumn; column < layout.ColumnCount() && cell.right < part.right;
         ++column) {
      // Columns to the left of the part are walked through as well, since a left edge is the sum
      // of the widths before it.
      cell.left = cell.right;
      cell.right += layout.widths[column];
      if (cell.right > part.left) DrawCell(painting, row, object, column, cell);
    }
    // WM_ERASEBKGND erases nothing, so whatever no cell covers has to be filled here and below the
    // rows.
    const Rect beside{cell.right, cell.top, part.right, cell.bottom};
    if (!beside.Empty()) canvas.Fill(beside, painting.ground);
  }
  // If the part starts below the last row, the loop paints nothing and RowTop(row) may lie above
  // the part; its own top is the limit then.
  const Rect below{part.left, std::max(part.top, layout.RowTop(row)), part.right, part.bottom};
  if (!below.Empty()) canvas.Fill(below, painting.ground);
}

void DataRegion::DrawCell(Painting& painting, int32_t row, IGridRow* object, int32_t column,
                          const Rect& cell) {
  ui::Canvas& canvas = painting.canvas;
  const GridSettings& settings = painting.settings;
  const GridColumnEntry& entry = painting.columns[column];
  const bool active = grid_.active() == Cell{row, column};
  // With fullRowSelect the whole row of the active cell is highlighted. Without the focus the
  // highlight stays only if showSelAlways is set, and painting.selection is the paler system
  // colour for inactive selections.
  const bool highlighted =
      (active || grid_.selected().Contains(row) || (settings.fullRowSelect && row == grid_.active().row)) &&
      (grid_.focused() || settings.showSelAlways);
  // The first that applies wins: selection, read-only row, the row's own colour, the grid's
  // ground. A row's own colour counts only if the call returns exactly S_OK and leaves something
  // other than kGridNoColor.
  Color ground = painting.ground;
  if (highlighted) {
    ground = painting.selection;
  } else if (grid_.readOnlyRows().Contains(row)) {
    // The colour that a grid has from the start would leave its black texts hard to read.
    const bool plain = settings.readOnlyRowColor == ui::GetSysColor(ui::COLOR_GRAYTEXT);
    ground = plain ? ui::GetSysColor(ui::COLOR_BTNFACE) : settings.readOnlyRowColor;
  } else if (uint32_t own = kGridNoColor;
             object && object->get_BgndColor(column, &own) == S_OK && own != kGridNoColor) {
    ground = own;
  }
  canvas.Fill(cell, ground);
  if (settings.gridLines) {
    const Color line = LineColor(settings.readOnly);
    // The lines lie inside the cell, on its last pixels to the right and below. That is why the
    // picture, the text and the focus rectangle keep off the bottom pixel.
    canvas.Fill({cell.right - 1, cell.top, cell.right, cell.bottom}, line);
    canvas.Fill({cell.left, cell.bottom - 1, cell.right, cell.bottom}, line);
  }

  CellImages images(entry.column, cell);
  int32_t image = -1;
  // The row is told whether the cell is highlighted, so it can choose another picture for that. A
  // negative index means that it has none here.
  if (const auto source = images.list ? com::Query<IGridRowImage>(object) : nullptr;
      source && SUCCEEDED(source->get_Image(column, highlighted ? VARIANT_TRUE : VARIANT_FALSE, &image)) &&
      image >= 0) {
    ui::DrawImage(canvas, images.place.TopLeft(), images.list, image);
  } else {
    // Gives the picture's place back to the text, which then starts at the left margin even though
    // the column has an image list.
    images.place = {};
  }
  const Rect room = TextRoom(cell, images.place);

  // get_Text takes the column's ID, while the other calls to the row take the column's index;
  // mixing them up would address another column.
  const com::String text = TextOf([&](BSTR* out) {
    if (object) object->get_Text(entry.id, out);
  });
  // Text can come only from object, so beyond this test object isn't null. A cell without a row
  // gets just its ground and lines.
  if (!text.empty() && !room.Empty()) {
    com::Ref<ITextFormat> format;
    object->get_TextFormat(column, format.Out());
    // The row's format goes before the column's; with neither, the text is left justified in the
    // grid's font.
    if (!format) entry.column->get_CellTextFormat(format.Out());
    HJustificationType justification = hjLeft;
    if (format) format->get_HJustification(&justification);
    uint32_t color = kGridNoColor;
    // Only with the focus does the highlight set the text colour; on an inactive selection the
    // row's own colour stays.
    if (highlighted && grid_.focused()) {
      color = ui::GetSysColor(ui::COLOR_HIGHLIGHTTEXT);
    } else {
      object->get_TextColor(column, &color);
    }
    const uint32_t align = justification == hjRight    ? ui::DT_RIGHT
                           : justification == hjCenter ? ui::DT_CENTER
                                                       : ui::DT_LEFT;
    canvas.Font(format ? painting.FontOf(format) : painting.font)
        .TextColor(color == kGridNoColor ? painting.text : color)
        .Text(text, room, align | ui::DT_SINGLELINE | ui::DT_VCENTER | ui::DT_NOPREFIX | ui::DT_END_ELLIPSIS);
  }
  if (active && grid_.focused())
    ui::DrawFocusRect(canvas, {cell.left, cell.top, cell.right - 1, cell.bottom - 1});
}

// ---- mouse

Grip DataRegion::GripAt(Point at) const {
  const GridSettings& settings = grid_.settings();
  // The regions beside and above begin where this window ends, so only the first pixels count: x
  // from 0 to 2 grips the left column, 3 no longer does. In the corner, where both borders are
  // near, the left column's width wins.
  if (at.x <= kCornerGrip && settings.resizeLeftColumn && settings.leftColumnVisible)
    return Grip::kLeftColumnWidth;
  if (at.y <= kCornerGrip && settings.resizeHeader && settings.headerVisible) return Grip::kHeaderHeight;
  return Grip::kNone;
}

ui::LRESULT DataRegion::Handle(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) {
  const Point at = ui::UnpackPoint(lParam);
  switch (message) {
    case ui::WM_CREATE:
      tip_.CreateFor(hwnd());
      break;
    case ui::WM_DESTROY:
      tip_.Destroy();
      break;
    case ui::WM_MOUSEMOVE:
      if (grid_.sizer().Active()) {
        // In screen coordinates, because one sizer serves several regions, each with an origin of
        // its own.
        grid_.sizer().Move(ui::ClientToScreen(hwnd(), at));
      } else {
        Sizer::ShowPointer(GripAt(at));
        ShowTip(at);
      }
      return 0;
    case ui::WM_MOUSELEAVE:
      tip_.Hide();
      return 0;
    case ui::WM_SETCURSOR:
      if (static_cast<ui::HWND>(wParam) != hwnd()) break;  // an editor inside
      return 1;                                            // by WM_MOUSEMOVE
    case ui::WM_LBUTTONDOWN:
      tip_.Hide();
      // The cell is made active first; only afterwards does Region::Handle give the focus to the
      // grid.
      Press(at);
      break;  // takes the focus
    case ui::WM_LBUTTONUP:
      // The sizer must end before the capture is released: that brings WM_CAPTURECHANGED, on which
      // Region::Handle cancels the sizer.
      grid_.sizer().End(ui::ClientToScreen(hwnd(), at));
      if (Captured()) ui::ReleaseCapture();
      return 0;
    case ui::WM_LBUTTONDBLCLK: {
      const GridLayout layout = grid_.Layout();
      const Cell cell{layout.RowAt(at.y), layout.ColumnAt(at.x)};
      if (GripAt(at) != Grip::kNone || !layout.IsCell(cell.row, cell.column)) return 0;
      // The second click may have slipped over a border: keys go on from the cell that is edited.
      if (grid_.active() != cell) Activate(cell, at);
      // Activate may have ended the window or left another cell active. Only the row has to agree,
      // so editing starts even if the column did not become active.
      if (hwnd() && grid_.active().row == cell.row) grid_.editing().Start(cell.row, cell.column, {});
      return 0;
    }
    case ui::WM_MBUTTONDOWN:
    case ui::WM_RBUTTONDOWN:
    case ui::WM_MBUTTONDBLCLK:
    case ui::WM_RBUTTONDBLCLK:
    case ui::WM_MBUTTONUP:
    case ui::WM_RBUTTONUP:
      tip_.Hide();
      OfferOtherButton(message, at);
      break;
    case ui::WM_CTLCOLOREDIT: {  // fields with values have colours of their own
      // The base goes first, so that its own choice of colours can't replace the one set below.
      const ui::LRESULT ground = Region::Handle(message, wParam, lParam);
      if (grid_.editing().Refused()) ui::SetTextColor(static_cast<ui::HDC>(wParam), kRefusedText);
      return ground;
    }
    case ui::WM_COMMAND:
      if (grid_.editing().OnNotice(ui::LowWord(wParam), static_cast<uint32_t>(ui::HighWord(wParam))))
        return 0;
      break;
    default:
      break;
  }
  return Region::Handle(message, wParam, lParam);
}

// The event names a left press even when a double click leads here. The change may not come about,
// so callers compare grid_.active() afterwards.
void DataRegion::Activate(const Cell& cell, Point at) {
  const Point screen = ui::ClientToScreen(hwnd(), at);
  grid_.ChangeActiveCell(com::Make<PointerEvent>(bcLeft, poDown, screen.x, screen.y), cell, false);
}

void DataRegion::Press(Point at) {
  if (const Grip grip = GripAt(at); grip != Grip::kNone) {
    // With the capture, moves and the release still arrive when the pointer leaves the window
    // during sizing.
    ui::SetCapture(hwnd());
    return grid_.sizer().Start(grip, 0, ui::ClientToScreen(hwnd(), at));
  }
  const GridLayout layout = grid_.Layout();
  const Cell cell{layout.RowAt(at.y), layout.ColumnAt(at.x)};
  if (!layout.IsCell(cell.row, cell.column)) return;
  Activate(cell, at);
  // A click on the picture counts only if the cell really became active and neither grid nor row
  // is read-only. The columns are read anew, since their number may have changed in Activate.
  if (!hwnd() || grid_.active() != cell || grid_.settings().readOnly ||
      grid_.readOnlyRows().Contains(cell.row) || cell.column >= std::ssize(grid_.columns())) {
    return;
  }
  const com::Ref<IGridColumn> column = grid_.columns()[cell.column].column;
  const CellImages images(column, layout.CellRect(cell.row, cell.column));
  const com::Ref<IGridRow> row = grid_.rows().Row(cell.row);
  const auto source = images.place.Contains(at) ? row.As<IGridRowImage>() : nullptr;
  if (!source) return;
  source->ImageClicked(cell.column);
  RepaintCell(cell.row, cell.column);
}

// The whole text of a cell that can't show it, or what its row has to say.
void DataRegion::ShowTip(Point at) {
  const GridLayout layout = grid_.Layout();
  const Cell cell{layout.RowAt(at.y), layout.ColumnAt(at.x)};
  const Rect place = layout.CellRect(cell.row, cell.column);
  if (!grid_.settings().cellTip || !layout.IsCell(cell.row, cell.column) ||
      grid_.editing().IsCell(cell.row, cell.column)) {
    return tip_.Hide();
  }
  // Ends here while the tip is already up for this point, so that small moves don't ask the row
  // for its texts again.
  if (tip_.ShownFor(ui::ClientToScreen(hwnd(), at))) return;
  const com::Ref<IGridRow> row = grid_.rows().Row(cell.row);
  if (!row) return tip_.Hide();
  // A copy, which the calls to the row below can't take away.
  const GridColumnEntry column = grid_.columns()[cell.column];
  com::String text = TextOf([&](BSTR* out) { row->get_FixedTooltipText(cell.column, out); });
  const bool fixed = !text.empty();
  if (!fixed) text = TextOf([&](BSTR* out) { row->get_Text(column.id, out); });
  // A row without IGridRowImage has no picture, so its text has the whole cell between the
  // margins.
  const Rect image = row.As<IGridRowImage>() ? CellImages(column.column, place).place : Rect{};
  if (hwnd()) tip_.Show(text, grid_.font(), place, TextRoom(place, image), fixed);
}

}  // namespace gridworks

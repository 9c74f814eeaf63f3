/*
 * Declares the window of the cells. Messages arrive in Handle and paint requests in Draw, which
 * passes a Painting on to DrawCell; the public methods only invalidate areas or hide the tip, and
 * so never paint by themselves.
 */
#pragma once

#include <map>

#include "gridworks/regions/cell_tip.h"
#include "gridworks/regions/region.h"
#include "gridworks/regions/sizer.h"
#include "ui/drawing/font_object.h"

namespace gridworks {

struct Cell;

// The cells. A click makes one active, a double click edits it.
class DataRegion final : public Region {
 public:
  explicit DataRegion(UltraGrid& grid) : Region(grid, crData) {}
  // Done here and not left to the base: once this destructor is over, tip_ is gone and virtual
  // calls no longer reach this class's Handle.
  ~DataRegion() override { Destroy(); }

  void RepaintCell(int32_t row, int32_t column);
  void RepaintRow(int32_t row);
  void HideTip() { tip_.Hide(); }

 private:
  struct Painting;

  void Draw(ui::Canvas& canvas, const ui::Rect& part) override;
  void DrawCell(Painting& painting, int32_t row, IGridRow* object, int32_t column, const ui::Rect& cell);
  ui::LRESULT Handle(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) override;

  Grip GripAt(ui::Point at) const;
  void Activate(const Cell& cell, ui::Point at);
  void Press(ui::Point at);
  void ShowTip(ui::Point at);

  CellTip tip_;
};

}  // namespace gridworks

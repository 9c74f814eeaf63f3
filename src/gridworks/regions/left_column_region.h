#pragma once

#include "gridworks/regions/region.h"
#include "gridworks/regions/sizer.h"

namespace gridworks {

// The rows' numbers or texts, what state they are in, and their selection: a click selects a row, with Ctrl
// it is added or taken out, with Shift all from the last one on. Borders of rows, of the column itself and of
// the header above can be dragged.
class LeftColumnRegion final : public Region {
 public:
  explicit LeftColumnRegion(UltraGrid& grid) : Region(grid, crLeftColumn) {}
  ~LeftColumnRegion() override;

  void RepaintRow(int32_t row);

 private:
  void Draw(ui::Canvas& canvas, const ui::Rect& part) override;
  void DrawState(ui::Canvas& canvas, const ui::Rect& box, GridRowState state);
  ui::LRESULT Handle(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) override;

  std::pair<Grip, int32_t> GripAt(ui::Point at) const;
  void Press(ui::Point at);
  void ClickRow(int32_t row);
  void Drag(ui::Point at);
  void Release(ui::Point at);

  int32_t anchor_ = -1;   // where a selection with Shift begins, as long as it is selected
  int32_t last_ = -1;     // where the last one ended
  int32_t waiting_ = -1;  // a selected row that was pressed: clicked on release, unless it is dragged away
  bool dragOffered_ = false;
  ui::HBITMAP newRow_ = 0;
  ui::HBITMAP changedRow_ = 0;
};

}  // namespace gridworks

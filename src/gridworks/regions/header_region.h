#pragma once

#include <map>

#include "gridworks/regions/region.h"
#include "gridworks/regions/sizer.h"

namespace gridworks {

// The titles of the columns. Borders can be dragged: to the right of a column its width, below all the
// height.
class HeaderRegion final : public Region {
 public:
  explicit HeaderRegion(UltraGrid& grid) : Region(grid, crHeader) {}

  void FitColumns();  // to the width of the grid, where it is set so
  void RepaintColumn(int32_t column);

 private:
  void Draw(ui::Canvas& canvas, const ui::Rect& part) override;
  ui::LRESULT Handle(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) override;
  std::pair<Grip, int32_t> GripAt(ui::Point at) const;

  // Fitting goes from the widths that client or user set last, so that a narrow form spoils no proportions.
  struct Fitted {
    int32_t width = 0, wanted = 0;
  };
  std::map<int32_t, Fitted> fitted_;  // by the columns' IDs
};

}  // namespace gridworks

#pragma once

#include "gridworks/regions/region.h"

namespace gridworks {

// Where the header and the left column meet: only a face, and moves for accelerators.
class CornerRegion final : public Region {
 public:
  explicit CornerRegion(UltraGrid& grid) : Region(grid, crUpperLeftCorner) {}

 private:
  void Draw(ui::Canvas& canvas, const ui::Rect& part) override;
  ui::LRESULT Handle(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) override;
};

}  // namespace gridworks

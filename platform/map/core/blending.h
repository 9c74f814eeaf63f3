// Drawing that lets shine through what was there before: all that is drawn between the construction and
// `Finish` counts as one picture, laid over the old one with an opacity.
//
//   pixel = old + (new - old) opacity / 255
//
// These nest; opacities multiply.
#pragma once

#include <optional>

#include "map/export.h"
#include "ui/drawing/canvas.h"

namespace map {

class MAP_EXPORT Blending {
 public:
  Blending(ui::HDC dc, int opacity);  // 255 and above: drawing stays as it is
  Blending(const Blending&) = delete;
  void Finish();

 private:
  ui::HDC dc_;
  int opacity_;
  ui::Rect area_;
  std::optional<ui::OffScreen> before_;
};

}  // namespace map

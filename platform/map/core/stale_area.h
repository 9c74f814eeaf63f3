// Which parts of a map's picture have to be drawn anew, and in which pieces.
#pragma once

#include <vector>

#include "map/core/view_transform.h"
#include "ui/drawing/region.h"

namespace map {

// Scales are denominators: a layer shows from its maximum scale to its minimum scale, 0 is no limit. Without
// a scale everything shows.
constexpr bool IsInScaleRange(double scale, double minimum, double maximum) {
  return scale == 0 || (scale >= maximum && (minimum == 0 || scale <= minimum));
}

// The stale rectangles, cut into upright bands of the frame: what is finished stays, and a search in the
// middle of drawing, which nothing can stop, takes no longer than a band's.
MAP_EXPORT std::vector<ui::Rect> StalePieces(const ui::Region& stale, const ui::Rect& frame, int bands);

// What a picture drawn for one view is worth for another.
struct PictureMove {
  enum Kind { kNothing, kSame, kShifted, kStretched } kind = kNothing;
  ui::Point by;  // shifted: by so many pixels; the rest is sound
  ui::Rect to;   // stretched: where the old frame lies now, as a first impression
};
MAP_EXPORT PictureMove MoveBetween(const ViewTransform& drawn, const ViewTransform& now);

}  // namespace map

/*
 * Cuts stale rectangles into band-sized pieces, and finds out how far a picture drawn for one view
 * can serve another. For the second, two opposite corners of the old frame go through the map into
 * the new view, and where they land decides between keeping, shifting and stretching.
 */
#include "map/core/stale_area.h"

namespace map {

std::vector<ui::Rect> StalePieces(const ui::Region& stale, const ui::Rect& frame, int bands) {
  // Rounded up, so that no more than `bands` bands result: a frame 10 wide in 4 bands gives 3, 3,
  // 3 and 1. `bands` must not be 0.
  const int32_t width = std::max(1, (frame.Width() + bands - 1) / bands);
  std::vector<ui::Rect> pieces;
  for (int32_t left = frame.left; left < frame.right; left += width) {
    const ui::Rect band{left, frame.top, std::min(left + width, frame.right), frame.bottom};
    for (const ui::Rect& rect : stale.Rects()) {
      if (const ui::Rect piece = rect.Intersect(band); !piece.Empty()) pieces.push_back(piece);
    }
  }
  return pieces;
}

PictureMove MoveBetween(const ViewTransform& drawn, const ViewTransform& now) {
  if (!drawn.IsReady() || !now.IsReady()) return {};
  const ui::Rect old = drawn.Frame();
  // Symbols keep their sizes only while scale and reference scale do.
  const bool sameSymbols = drawn.PointsToPixels(72) == now.PointsToPixels(72);
  // Asked first: where a pixel is as small as the coordinates' last digits, the way to the map and back is
  // rounded by whole pixels.
  if (sameSymbols && old == now.Frame() && drawn.Visible() == now.Visible()) {
    return {.kind = PictureMove::kSame};
  }
  const auto near = [](double a, double b) { return std::abs(a - b) < 1e-3; };
  const auto image = [&](double x, double y) { return now.ToDevice(drawn.ToMap(geometry::Vec{x, y})); };
  const geometry::Vec corner = image(old.left, old.top), end = image(old.right, old.bottom);
  const geometry::Vec move{corner.x - old.left, corner.y - old.top};
  const ui::Point by = ViewTransform::Pixel(move);
  const bool sameSize =
      sameSymbols && near(end.x - corner.x, old.Width()) && near(end.y - corner.y, old.Height());
  // Pixels can only be copied by whole steps: a move of 12.4 rounds to 12, is off by 0.4 and
  // counts as stretched.
  if (sameSize && near(move.x, by.x) && near(move.y, by.y)) {
    const bool same = by == ui::Point{} && old == now.Frame();
    return {.kind = same ? PictureMove::kSame : PictureMove::kShifted, .by = by};
  }
  const ui::Point first = ViewTransform::Pixel(corner), last = ViewTransform::Pixel(end);
  return {.kind = PictureMove::kStretched,
          .to = {std::min(first.x, last.x), std::min(first.y, last.y), std::max(first.x, last.x),
                 std::max(first.y, last.y)}};
}

}  // namespace map

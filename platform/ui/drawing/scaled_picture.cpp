/*
 * Draws a picture into a rectangle of any size. Shrinking is done here by averaging blocks of
 * pixels, each side for itself; StretchBlt then copies the result and does whatever enlarging
 * remains.
 */
#include "ui/drawing/scaled_picture.h"

#include <algorithm>
#include <utility>

namespace ui {

static Bitmap Shrunk(const Bitmap& picture, Size size) {
  Bitmap small = {.size = size, .pixels = {}};
  const auto span = [](int at, int count, int of) {
    // Blocks meet without gaps: 10 columns shrunk to 4 give 0 to 2, 2 to 5, 5 to 7 and 7 to 10.
    const int from = static_cast<int>(int64_t{at} * of / count);
    return std::pair(from, std::max(from + 1, static_cast<int>(int64_t{at + 1} * of / count)));
  };
  for (int y = 0; y < size.cy; ++y) {
    const auto [top, bottom] = span(y, size.cy, picture.size.cy);
    for (int x = 0; x < size.cx; ++x) {
      const auto [left, right] = span(x, size.cx, picture.size.cx);
      uint64_t sums[3] = {};
      for (int row = top; row < bottom; ++row) {
        for (const uint32_t* pixel = picture.Row(row) + left; pixel < picture.Row(row) + right; ++pixel)
          for (int part = 0; part < 3; ++part) sums[part] += *pixel >> 8 * part & 0xFF;
      }
      const auto count = static_cast<uint64_t>((bottom - top) * (right - left));
      // Alpha isn't averaged; the result is opaque.
      small.pixels.push_back(
          static_cast<uint32_t>(sums[0] / count | sums[1] / count << 8 | sums[2] / count << 16) | 0xFF000000);
    }
  }
  return small;
}

void DrawScaled(HDC dc, const Rect& place, const Bitmap& picture) {
  // Never above the picture's own size, so each block has a pixel of its own.
  const Size size = {std::clamp(place.Width(), 1, picture.size.cx),
                     std::clamp(place.Height(), 1, picture.size.cy)};
  const HBITMAP bitmap = CreateBitmap(Shrunk(picture, size));
  const HDC source = CreateCompatibleDC(dc);
  SelectObject(source, bitmap);
  StretchBlt(dc, place, source, Rect::At({}, size));
  // The context goes first, as the bitmap is still selected into it.
  DeleteDC(source);
  DeleteObject(bitmap);
}

}  // namespace ui

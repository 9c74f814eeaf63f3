/*
 * Copies the clip area before anything is drawn, and in `Finish` mixes that copy with what stands
 * there by then. Both copies have the same size, so pixels match by index. Without `Finish` the
 * drawing stays at full strength; a second call does nothing.
 */
#include "map/core/blending.h"

namespace map {

Blending::Blending(ui::HDC dc, int opacity)
    : dc_(dc), opacity_(std::clamp(opacity, 0, 255)), area_(ui::GetClipBox(dc)) {
  if (opacity_ == 255 || area_.Empty()) return;
  before_.emplace(area_.GetSize());
  ui::BitBlt(*before_, 0, 0, area_.Width(), area_.Height(), dc_, area_.left, area_.top);
}

void Blending::Finish() {
  if (!before_) return;
  const ui::OffScreen after(area_.GetSize());
  ui::BitBlt(after, 0, 0, area_.Width(), area_.Height(), dc_, area_.left, area_.top);
  const ui::Bitmap& from = *ui::GetBitmap(before_->Picture());
  ui::Bitmap& to = *ui::GetBitmap(after.Picture());
  for (std::size_t i = 0; i < to.pixels.size(); ++i) {
    const uint32_t old = from.pixels[i], drawn = to.pixels[i];
    if (old == drawn) continue;
    uint32_t mixed = 0;
    for (int shift : {0, 8, 16}) {
      const int below = old >> shift & 255, above = drawn >> shift & 255;
      // With 200 below, 100 above and opacity 128: 200 - 12800 / 255 = 150.
      mixed |= static_cast<uint32_t>(below + (above - below) * opacity_ / 255) << shift;
    }
    to.pixels[i] = mixed;
  }
  ui::BitBlt(dc_, area_.left, area_.top, area_.Width(), area_.Height(), after, 0, 0);
  before_.reset();
}

}  // namespace map

/*
 * Looks up a resource, decodes it as PNG and hands the picture to a new GDI object, or gives 0
 * when decoding fails.
 */
#include "ui/drawing/resource_picture.h"

#include "ui/drawing/picture.h"

namespace ui {

HBITMAP LoadBitmap(int id, const os::Resources& resources) {
  std::optional<Bitmap> picture = DecodePng(resources.Entry(os::ResourceKind::Bitmap, id));
  return picture ? CreateBitmap(std::move(*picture)) : 0;
}

HICON LoadIcon(int id, const os::Resources& resources) {
  std::optional<Bitmap> picture = DecodePng(resources.Entry(os::ResourceKind::Icon, id));
  return picture ? CreateIcon(std::move(*picture)) : 0;
}

HCURSOR LoadCursor(int id, const os::Resources& resources) {
  const std::span<const uint8_t> data = resources.Entry(os::ResourceKind::Cursor, id);
  if (data.size() < 4) return 0;
  std::optional<Bitmap> picture = DecodePng(data.subspan(4));
  // The hot spot has its low bytes first: 16, 0, 4, 1 mean x = 16 and y = 4 + 256 = 260.
  return picture ? CreateIcon(std::move(*picture), {data[0] | data[1] << 8, data[2] | data[3] << 8}) : 0;
}

}  // namespace ui

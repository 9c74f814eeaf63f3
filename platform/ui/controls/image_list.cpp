/*
 * Keeps pictures of one size, cut from strips, under a handle, and draws them, makes icons of them
 * or drags them over the screen. Each call looks the handle up again and reports a failed lookup
 * by its result. The list owns the bitmaps cut for it and deletes them at its end; the strip stays
 * with the caller. A dragged picture saves the screen under it before it is drawn, and hiding it
 * puts that back.
 */
#include "ui/controls/image_list.h"

#include "ui/drawing/device.h"
#include "ui/windows/window.h"

namespace ui {

namespace {

struct ImageListObject final : GdiObject {
  static constexpr GdiKind kKind = GdiKind::kImageList;
  ImageListObject() : GdiObject(kKind) {}
  Size size;
  std::vector<HBITMAP> images;
  ~ImageListObject() override {
    for (HBITMAP image : images) DeleteObject(image);
  }
};

// A part of a picture with its transparency, the mask colour included.
Bitmap Cut(const Bitmap& from, const Rect& part, Color mask) {
  Bitmap cut{part.GetSize(), {}, true};
  cut.pixels.reserve(static_cast<std::size_t>(part.Width()) * part.Height());
  for (int32_t y = part.top; y < part.bottom; ++y) {
    for (int32_t x = part.left; x < part.right; ++x) {
      // Places outside the picture become transparent, as when a strip is lower than the list's
      // pictures.
      uint32_t pixel = y < from.size.cy && x < from.size.cx ? from.Row(y)[x] : 0;
      // A bitmap without alpha counts as opaque. The mask is compared without the alpha byte, so
      // it matches either kind.
      if (!from.hasAlpha && y < from.size.cy && x < from.size.cx) pixel |= 0xFF000000;
      if ((pixel & 0xFFFFFF) == mask) pixel = 0;
      cut.pixels.push_back(pixel);
    }
  }
  return cut;
}

HBITMAP ImageAt(HIMAGELIST list, int index) {
  auto* object = FindGdi<ImageListObject>(list);
  return object && index >= 0 && index < std::ssize(object->images) ? object->images[index] : 0;
}

}  // namespace

HIMAGELIST CreateImageList(Size image) {
  if (image.cx < 1 || image.cy < 1) return 0;
  auto list = std::make_shared<ImageListObject>();
  list->size = image;
  return Enlist(list);
}

HIMAGELIST CreateImageList(HBITMAP strip, int width, Color mask) {
  HIMAGELIST list = CreateImageList({width, GetBitmapSize(strip).cy});
  if (list) AddImages(list, strip, mask);
  return list;
}

// The lookup comes first, so that a handle of another kind is not deleted here.
bool DestroyImageList(HIMAGELIST list) { return FindGdi<ImageListObject>(list) && DeleteObject(list); }

int AddImages(HIMAGELIST list, HBITMAP strip, Color mask) {
  auto* object = FindGdi<ImageListObject>(list);
  const Bitmap* pictures = GetBitmap(strip);
  if (!object || !pictures) return -1;
  int first = static_cast<int>(object->images.size());
  // Only whole pictures are taken: a strip of 50 pixels with a width of 16 gives those at 0, 16
  // and 32, and the last 2 pixels are left out.
  for (int32_t x = 0; x + object->size.cx <= pictures->size.cx; x += object->size.cx) {
    object->images.push_back(CreateBitmap(Cut(*pictures, Rect::At({x, 0}, object->size), mask)));
  }
  return first;
}

Size GetImageSize(HIMAGELIST list) {
  auto* object = FindGdi<ImageListObject>(list);
  return object ? object->size : Size{};
}

bool DrawImage(HDC dc, Point at, HIMAGELIST list, int index, int flags) {
  const HBITMAP image = ImageAt(list, index);
  DrawPicture(dc, at, image, {}, kNoColor, flags);
  return image != 0;
}

HICON CreateImageIcon(HIMAGELIST list, int index) {
  const Bitmap* image = GetBitmap(ImageAt(list, index));
  return image ? CreateIcon(*image) : 0;
}

// ---- dragging

DragImage::DragImage(HIMAGELIST list, int index, Point hotSpot) : DragImage(ImageAt(list, index), hotSpot) {}

DragImage::DragImage(HBITMAP picture, Point hotSpot) : size_(GetBitmapSize(picture)), hotSpot_(hotSpot) {
  const Bitmap* given = GetBitmap(picture);
  // Without a bitmap picture_ is not made, and Move then draws nothing.
  if (!given) return;
  Bitmap faint = *given;
  for (uint32_t& pixel : faint.pixels) {
    const uint32_t alpha = faint.hasAlpha ? pixel >> 24 : 255;
    // Scales the alpha by 180 / 255 and leaves the colour alone: 255 becomes 180, 128 becomes 90.
    pixel = (pixel & 0xFFFFFF) | alpha * 180 / 255 << 24;
  }
  faint.hasAlpha = true;
  picture_ = CreateBitmap(std::move(faint));
  under_ = CreateBitmap(size_);
  memory_ = CreateCompatibleDC();
  // From here on, what is copied to memory_ lands in under_.
  SelectObject(memory_, under_);
}

DragImage::~DragImage() {
  Hide();
  // The DC goes first, since a bitmap should not be deleted while it is selected into one.
  DeleteDC(memory_);
  DeleteObject(under_);
  DeleteObject(picture_);
}

void DragImage::Move(Point screen) {
  // The old place is restored first; otherwise the picture itself could be saved as part of the
  // background.
  Hide();
  if (!picture_) return;
  at_ = screen - hotSpot_;
  ClientDC desktop(0);
  // Has to come before the drawing, while the screen there is still without the picture.
  BitBlt(memory_, 0, 0, size_.cx, size_.cy, desktop, at_.x, at_.y);
  DrawPicture(desktop, at_, picture_);
  shown_ = true;
}

void DragImage::Hide() {
  // Without this test a second call would copy an outdated background over the screen.
  if (!shown_) return;
  shown_ = false;
  ClientDC desktop(0);
  BitBlt(desktop, at_.x, at_.y, size_.cx, size_.cy, memory_, 0, 0);
}

}  // namespace ui

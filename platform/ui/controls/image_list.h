// Image lists: small pictures of one size, kept together and named by their place.
#pragma once

#include "ui/drawing/gdi.h"
#include "ui/types.h"

namespace ui {

inline constexpr Color kImageMask = 0xFF00FF;  // transparent in strips without an alpha channel

UI_EXPORT HIMAGELIST CreateImageList(Size image);
// A strip of pictures side by side, each as wide as the list's; 0 when the strip is missing. It isn't kept.
UI_EXPORT HIMAGELIST CreateImageList(HBITMAP strip, int width, Color mask = kImageMask);
UI_EXPORT bool DestroyImageList(HIMAGELIST list);

// The place of the first new image, -1 on failure.
UI_EXPORT int AddImages(HIMAGELIST list, HBITMAP strip, Color mask = kImageMask);

UI_EXPORT Size GetImageSize(HIMAGELIST list);
UI_EXPORT bool DrawImage(HDC dc, Point at, HIMAGELIST list, int index, int flags = DP_NORMAL);
UI_EXPORT HICON CreateImageIcon(HIMAGELIST list, int index);  // the caller's

// A picture that follows the mouse across all windows. Hide it while they paint.
class UI_EXPORT DragImage {
 public:
  DragImage(HIMAGELIST list, int index, Point hotSpot);
  DragImage(HBITMAP picture, Point hotSpot);  // which isn't kept
  ~DragImage();
  DragImage(const DragImage&) = delete;
  DragImage& operator=(const DragImage&) = delete;

  void Move(Point screen);  // shows it there
  void Hide();

 private:
  HBITMAP picture_ = 0;
  Size size_;
  Point hotSpot_;
  HBITMAP under_ = 0;  // what it covers
  HDC memory_ = 0;
  Point at_;
  bool shown_ = false;
};

}  // namespace ui

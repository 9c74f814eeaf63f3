// How a scroll bar looks and answers the mouse; used by the frames of windows and by the control.
#pragma once

#include <functional>

#include "ui/windows/window.h"

namespace ui {

enum class ScrollPart { kNone, kFirstArrow, kBeforeThumb, kThumb, kAfterThumb, kLastArrow };

UI_EXPORT ScrollPart HitScrollBar(const Rect& bar, bool vertical, const ScrollInfo& info, Point at);
UI_EXPORT void DrawScrollBar(HDC dc, const Rect& bar, bool vertical, const ScrollInfo& info, bool enabled,
                             ScrollPart pressed = ScrollPart::kNone);

// Keeps `info.pos` inside the range and takes over what `change` names.
UI_EXPORT void ChangeScrollInfo(ScrollInfo& info, const ScrollInfo& change);
UI_EXPORT bool CanScroll(const ScrollInfo& info);

struct ScrollTracking {
  Rect bar;  // on the screen
  bool vertical = true;
  std::function<ScrollInfo()> info;
  // SB_... codes as the user acts; the position for the thumb codes.
  std::function<void(UINT code, int32_t position)> scroll;
  // Draws the pressed part; while the thumb moves, at `trackPos`.
  std::function<void(ScrollPart pressed, int32_t trackPos)> show;
};
// From a press on the bar until the button is released; arrows and pages repeat while held.
UI_EXPORT void TrackScrollBar(ScrollTracking tracking, Point press);

}  // namespace ui

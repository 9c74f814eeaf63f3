#pragma once

#include "ui/drawing/gdi.h"

namespace ui {

// Fills the place. In a smaller one each pixel has the mean colour of what it stands for, so that thin lines
// stay whole.
UI_EXPORT void DrawScaled(HDC dc, const Rect& place, const Bitmap& picture);

}  // namespace ui

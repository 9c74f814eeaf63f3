// Small smooth shapes for ticks, dots, symbols and cursors: a shape is a test "is this point inside?",
// sampled several times per pixel.
#pragma once

#include <cmath>
#include <functional>
#include <vector>

#include "ui/drawing/gdi.h"

namespace ui {

struct SoftPoint {
  double x = 0;
  double y = 0;
};
using SoftShape = std::function<bool(SoftPoint)>;

UI_EXPORT SoftShape SoftDisc(SoftPoint center, double radius);
UI_EXPORT SoftShape SoftRing(SoftPoint center, double radius, double width);
UI_EXPORT SoftShape SoftPolygon(std::vector<SoftPoint> corners);
UI_EXPORT SoftShape SoftLine(std::vector<SoftPoint> points, double width);  // round ends and joints
UI_EXPORT SoftShape SoftRoundRect(SoftPoint from, SoftPoint to, double radius);
UI_EXPORT SoftShape SoftBoth(SoftShape a, SoftShape b);  // the points of either

// Share of the pixel that lies inside, 0 to 255.
UI_EXPORT int SoftCover(const SoftShape& shape, int x, int y);

// Coordinates start at the rectangle's corner; pixels outside it are left alone.
UI_EXPORT void DrawSoft(HDC dc, const Rect& rect, const SoftShape& shape, Color color, int strength = 255);
// Onto a picture with transparency.
UI_EXPORT void DrawSoft(Bitmap* picture, const SoftShape& shape, Color color, int strength = 255);

}  // namespace ui

/*
 * Builds shapes as function objects that own their measurements, and paints them by counting how
 * many sample points of a pixel they accept. SoftBoth nests two shapes, so compound figures grow
 * out of simple ones. Both DrawSoft overloads scale SoftCover's share by the strength and mix the
 * colour in by the result: one works through a context's visible parts, the other through a whole
 * bitmap and its transparency.
 */
#include "ui/drawing/soft.h"

#include "ui/drawing/device.h"

namespace ui {

namespace {

// Projects p onto the segment and clamps to its ends, which is what rounds the ends of SoftLine.
// When a and b coincide there is no direction to divide by, and the distance to a counts.
double DistanceToLine(SoftPoint p, SoftPoint a, SoftPoint b) {
  double dx = b.x - a.x, dy = b.y - a.y, squared = dx * dx + dy * dy;
  double along = squared > 0 ? std::clamp(((p.x - a.x) * dx + (p.y - a.y) * dy) / squared, 0.0, 1.0) : 0;
  return std::hypot(p.x - a.x - along * dx, p.y - a.y - along * dy);
}

}  // namespace

SoftShape SoftDisc(SoftPoint center, double radius) {
  return [=](SoftPoint p) { return std::hypot(p.x - center.x, p.y - center.y) <= radius; };
}

SoftShape SoftRing(SoftPoint center, double radius, double width) {
  return [=](SoftPoint p) {
    double distance = std::hypot(p.x - center.x, p.y - center.y);
    return distance <= radius && distance >= radius - width;
  };
}

SoftShape SoftPolygon(std::vector<SoftPoint> corners) {
  return [corners = std::move(corners)](SoftPoint p) {
    bool inside = false;
    for (std::size_t i = 0, j = corners.size() - 1; i < corners.size(); j = i++) {
      SoftPoint a = corners[i], b = corners[j];
      // Each edge crossed to the right of p flips the answer. A level edge fails the first test,
      // so the division never meets a zero divisor.
      if ((a.y > p.y) != (b.y > p.y) && p.x < (b.x - a.x) * (p.y - a.y) / (b.y - a.y) + a.x) inside = !inside;
    }
    return inside;
  };
}

SoftShape SoftLine(std::vector<SoftPoint> points, double width) {
  return [points = std::move(points), width](SoftPoint p) {
    for (std::size_t i = 0; i + 1 < points.size(); ++i) {
      if (DistanceToLine(p, points[i], points[i + 1]) <= width / 2) return true;
    }
    return false;
  };
}

SoftShape SoftRoundRect(SoftPoint from, SoftPoint to, double radius) {
  return [=](SoftPoint p) {
    if (p.x < from.x || p.x > to.x || p.y < from.y || p.y > to.y) return false;
    // How far p lies beyond the rectangle shrunk by the radius; both are above zero only near a
    // corner.
    double dx = std::max({from.x + radius - p.x, p.x - to.x + radius, 0.0});
    double dy = std::max({from.y + radius - p.y, p.y - to.y + radius, 0.0});
    return std::hypot(dx, dy) <= radius;
  };
}

SoftShape SoftBoth(SoftShape a, SoftShape b) {
  return [a = std::move(a), b = std::move(b)](SoftPoint p) { return a(p) || b(p); };
}

int SoftCover(const SoftShape& shape, int x, int y) {
  constexpr int kSamples = 5;
  int inside = 0;
  for (int row = 0; row < kSamples; ++row) {
    for (int column = 0; column < kSamples; ++column) {
      inside += shape({x + (column + 0.5) / kSamples, y + (row + 0.5) / kSamples});
    }
  }
  // 13 of the 25 points inside give 132.
  return inside * 255 / (kSamples * kSamples);
}

void DrawSoft(HDC dc, const Rect& rect, const SoftShape& shape, Color color, int strength) {
  Context* context = FindContext(dc);
  if (!context) return;
  Rect area = context->Place(rect);
  ForVisible(context, area, [&](const Rect& part) {
    for (int32_t y = part.top; y < part.bottom; ++y) {
      uint32_t* row = context->now.target->picture.Row(y);
      for (int32_t x = part.left; x < part.right; ++x) {
        int cover = SoftCover(shape, x - area.left, y - area.top) * strength / 255;
        if (cover) row[x] = MixColors(row[x], color, cover) | 0xFF000000;
      }
    }
  });
}

void DrawSoft(Bitmap* picture, const SoftShape& shape, Color color, int strength) {
  for (int32_t y = 0; y < picture->size.cy; ++y) {
    uint32_t* row = picture->Row(y);
    for (int32_t x = 0; x < picture->size.cx; ++x) {
      int cover = SoftCover(shape, x, y) * strength / 255;
      if (!cover) continue;
      // Over what is there already, both with their own transparency.
      int below = static_cast<int>(row[x] >> 24);
      // Cover 128 over 128 gives 128 + 63 = 191, and the colour's share becomes 170 of 255. Over
      // an empty pixel the share is 255, so nothing of that pixel's own colour is mixed in.
      int alpha = cover + below * (255 - cover) / 255;
      row[x] = MixColors(row[x], color, cover * 255 / alpha) | static_cast<uint32_t>(alpha) << 24;
    }
  }
}

}  // namespace ui

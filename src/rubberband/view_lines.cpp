/*
 * Computes directions without a sense, where a line and its reverse count as one, and stretches
 * lines across the view.
 */
#include "rubberband/view_lines.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace rubberband {

namespace {

constexpr double kHalfCircle = std::numbers::pi;

double Undirected(double angle) {
  // fmod keeps the sign, so a negative rest is lifted by half a circle: -pi/4 becomes 3 pi/4.
  const double rest = std::fmod(angle, kHalfCircle);
  return rest < 0 ? rest + kHalfCircle : rest;
}

}  // namespace

std::optional<double> DirectionOf(Place from, Place to) {
  if (from == to) return std::nullopt;
  return Undirected(std::atan2(to.x - from.x, to.y - from.y));
}

double AngleBetween(double first, double second) { return Undirected(second - first); }

// No visible point is farther from the start than the farthest corner, so going that far both ways
// leaves the view if the start is in it. Equal points come back unchanged, which avoids dividing
// by 0.
std::pair<Place, Place> AcrossView(Place from, Place to, const View& view) {
  const double length = std::hypot(to.x - from.x, to.y - from.y);
  if (length == 0) return {from, to};
  double reach = 0;  // to the farthest corner
  for (const double x : {view.lower.x, view.upper.x})
    for (const double y : {view.lower.y, view.upper.y})
      reach = std::max(reach, std::hypot(x - from.x, y - from.y));
  const double dx = (to.x - from.x) / length * reach, dy = (to.y - from.y) / length * reach;
  return {{from.x - dx, from.y - dy}, {from.x + dx, from.y + dy}};
}

}  // namespace rubberband

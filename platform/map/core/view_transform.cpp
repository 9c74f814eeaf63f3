/*
 * Converts between map coordinates and device pixels, with one step, in map units per pixel, for
 * both axes. `wanted_` holds the bounds asked for, and `Fit` derives step, direction and corner
 * from them and the frame. Panning, zooming and setting a scale compute new bounds and hand them
 * to `MoveTo`, which refuses unusable ones and then leaves the view as it was. An empty frame
 * leaves the step at 0; the conversions of single places don't check for that, so their callers
 * must.
 */
#include "map/core/view_transform.h"

namespace map {

using geometry::Box;
using geometry::Vec;

namespace {

constexpr double kMetresPerInch = 0.0254;
constexpr double kMetresPerDegree = 111319.49;  // on the equator
constexpr double kHighestLatitude = 85;         // nearer to the poles a degree's length says nothing
constexpr double kFarthest = 1e9;               // pixels, so that they stay whole numbers
constexpr double kSmallestScale = 1e10;         // the Earth is 4 mm long; nobody finds back from farther out
constexpr double kSmallest = 1e-11;             // of the coordinates, which hold 16 digits

}  // namespace

bool ViewTransform::MoveTo(const Bounds& bounds) {
  for (double value : {bounds.x0, bounds.y0, bounds.x1, bounds.y1}) {
    if (!std::isfinite(value)) return false;
  }
  // Finite bounds can still lie infinitely far apart, as -1e308 and 1e308 do.
  if (!std::isfinite(bounds.x1 - bounds.x0) || !std::isfinite(bounds.y1 - bounds.y0)) return false;
  const double size = std::max(std::abs(bounds.x1 - bounds.x0), std::abs(bounds.y1 - bounds.y0));
  const double farthest = std::max(std::abs(bounds.x0), std::abs(bounds.y0));
  // Near the coordinate 5,000,000 a view has to be larger than 0.00005 units, or its pixels could
  // no longer be told apart.
  if (size <= kSmallest * farthest || size == 0) return false;
  wanted_ = bounds;
  Fit();
  return true;
}

void ViewTransform::Fit() {
  step_ = 0;
  if (frame_.Empty()) return;
  up_ = wanted_.y1 < wanted_.y0 ? -1 : 1;
  // The larger step wins, so that all of the wanted area fits: 100 by 100 units in a frame of 200
  // by 100 pixels get a step of 1, and 200 units show across.
  step_ = std::max(std::abs(wanted_.x1 - wanted_.x0) / frame_.Width(),
                   std::abs(wanted_.y1 - wanted_.y0) / frame_.Height());
  corner_ = {(wanted_.x0 + wanted_.x1) / 2 - step_ * frame_.Width() / 2,
             (wanted_.y0 + wanted_.y1) / 2 + up_ * step_ * frame_.Height() / 2};
}

ViewTransform::Bounds ViewTransform::Visible() const {
  if (!IsReady()) return wanted_;
  return {corner_.x, corner_.y - up_ * step_ * frame_.Height(), corner_.x + step_ * frame_.Width(),
          corner_.y};
}

Box ViewTransform::VisibleBox() const {
  const Bounds visible = Visible();
  Box box;
  box.Include(Vec{visible.x0, visible.y0});
  box.Include(Vec{visible.x1, visible.y1});
  return box;
}

double ViewTransform::MetresPerUnit() const {
  if (unit_.degrees == 0) return unit_.metres;
  const double latitude = std::min(std::abs(wanted_.y0 + wanted_.y1) / 2 * unit_.degrees, kHighestLatitude);
  return kMetresPerDegree * unit_.degrees * std::cos(latitude * geometry::kPi / 180);
}

double ViewTransform::Scale() const {
  const double scale = Step() * MetresPerUnit() * resolution_ / kMetresPerInch;
  // Scales are chosen as whole numbers, and layers show up to exactly theirs.
  const double whole = std::round(scale);
  return std::abs(scale - whole) < 1e-9 * scale ? whole : scale;
}

bool ViewTransform::SetScale(double scale) {
  if (!IsReady() || !std::isfinite(scale) || scale <= 0) return false;
  const double step = kMetresPerInch * scale / (MetresPerUnit() * resolution_);
  // The centre stays, and with it the latitude that `MetresPerUnit` depends on, so the new view
  // really has the scale asked for.
  const Vec centre{(wanted_.x0 + wanted_.x1) / 2, (wanted_.y0 + wanted_.y1) / 2};
  const Vec half{step * frame_.Width() / 2, up_ * step * frame_.Height() / 2};
  return MoveTo({centre.x - half.x, centre.y - half.y, centre.x + half.x, centre.y + half.y});
}

void ViewTransform::Pan(ui::Point by) {
  if (!IsReady()) return;
  // The bounds move against the picture: dragged right by 10 pixels at a step of 2, they go 20
  // units to the left.
  const Vec move{-by.x * step_, up_ * by.y * step_};
  MoveTo({wanted_.x0 + move.x, wanted_.y0 + move.y, wanted_.x1 + move.x, wanted_.y1 + move.y});
}

void ViewTransform::Zoom(double factor, Vec at) {
  // Written so that NaN is refused too. The limit holds only for zooming out, so there is a way
  // back from beyond it.
  if (!IsReady() || !(factor > 0) || (factor < 1 && Scale() / factor > kSmallestScale)) return;
  const Vec still = ToMap(at);
  // With 20 fixed and a factor of 2, bounds of 0 and 100 become 10 and 60.
  const auto nearer = [&](double value, double fixed) { return fixed + (value - fixed) / factor; };
  MoveTo({nearer(wanted_.x0, still.x), nearer(wanted_.y0, still.y), nearer(wanted_.x1, still.x),
          nearer(wanted_.y1, still.y)});
}

Vec ViewTransform::ToDevice(Vec map) const {
  return {frame_.left + (map.x - corner_.x) / step_, frame_.top + (corner_.y - map.y) * up_ / step_};
}

Vec ViewTransform::ToMap(Vec device) const {
  return {corner_.x + (device.x - frame_.left) * step_, corner_.y - up_ * (device.y - frame_.top) * step_};
}

ui::Point ViewTransform::Pixel(Vec device) {
  // The small extra lets halves that came out a little too low, such as 2.4999999, round up like
  // exact ones.
  constexpr double kHalf = 0.5 + 1e-6;
  const auto round = [](double value) {
    if (std::isnan(value)) return 0;  // made of infinite coordinates
    return static_cast<int32_t>(std::floor(std::clamp(value, -kFarthest, kFarthest) + kHalf));
  };
  return {round(device.x), round(device.y)};
}

Box ViewTransform::ToMap(const ui::Rect& device) const {
  Box box;
  if (!IsReady()) return box;
  box.Include(ToMap(Vec{static_cast<double>(device.left), static_cast<double>(device.top)}));
  box.Include(ToMap(Vec{static_cast<double>(device.right), static_cast<double>(device.bottom)}));
  return box;
}

ui::Rect ViewTransform::ToDevice(const Box& map) const {
  if (!IsReady() || map.IsEmpty()) return {};
  const Vec a = ToDevice(Vec{map.xMin, map.yMin}), b = ToDevice(Vec{map.xMax, map.yMax});
  const ui::Point low = Pixel({std::min(a.x, b.x), std::min(a.y, b.y)});
  const ui::Point high = Pixel({std::max(a.x, b.x), std::max(a.y, b.y)});
  // Right and bottom are exclusive, so one more takes in the pixel of the far corner.
  return {low.x, low.y, high.x + 1, high.y + 1};
}

double ViewTransform::PointsToPixels(double points) const {
  const double pixels = points * resolution_ / 72;
  // With a reference scale of 1000, symbols are half as large at 2000; without one they keep their
  // size.
  const double scale = referenceScale_ > 0 ? Scale() : 0;
  return scale > 0 ? pixels * referenceScale_ / scale : pixels;
}

}  // namespace map

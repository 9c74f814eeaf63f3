#pragma once

#include "geometry/core/transform.h"

namespace survey_engine {

// The simplest change of plane coordinates that control points ask for: one pair shifts, more of them give a
// similarity by least squares.
class PlaneFit {
 public:
  // Nothing without pairs, and for several ones that start in one place.
  static std::optional<PlaneFit> Of(std::span<const geometry::Vec> from, std::span<const geometry::Vec> to);

  geometry::Vec Forward(geometry::Vec point) const;
  geometry::Vec Reverse(geometry::Vec point) const;

  // x' = translation + scale * (x turned counter-clockwise by the rotation)
  geometry::Vec Translation() const { return Forward({}); }
  double Scale() const { return geometry::Norm(ImageOfAxis()); }
  double Rotation() const { return geometry::AngleOf(ImageOfAxis()); }

 private:
  geometry::Vec ImageOfAxis() const;

  geometry::Vec shift_;
  std::optional<geometry::PlaneTransformation> similarity_;
};

}  // namespace survey_engine

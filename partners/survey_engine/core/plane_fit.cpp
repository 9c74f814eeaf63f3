/*
 * Moves points by a plain shift when there is one pair and by a fitted similarity when there are
 * more; whether `similarity_` is set decides which of the two applies.
 */
#include "survey_engine/core/plane_fit.h"

#include <cmath>

namespace survey_engine {

using geometry::Vec;

std::optional<PlaneFit> PlaneFit::Of(std::span<const Vec> from, std::span<const Vec> to) {
  if (from.empty() || from.size() != to.size()) return std::nullopt;
  PlaneFit fit;
  if (from.size() == 1) {
    fit.shift_ = to[0] - from[0];
    // One test covers both parts, since an infinite or NaN part can't leave a finite sum.
    return std::isfinite(fit.shift_.x + fit.shift_.y) ? std::optional(fit) : std::nullopt;
  }
  fit.similarity_ = geometry::PlaneTransformation::Helmert(from, to);
  return fit.similarity_ ? std::optional(fit) : std::nullopt;
}

Vec PlaneFit::Forward(Vec point) const { return similarity_ ? similarity_->Forward(point) : point + shift_; }

Vec PlaneFit::Reverse(Vec point) const { return similarity_ ? similarity_->Reverse(point) : point - shift_; }

Vec PlaneFit::ImageOfAxis() const {
  // A long axis: with one of length 1, large translations would take the last digits away.
  constexpr double kLength = 1e6;
  // Taking off the image of the origin removes the translation; a pure shift gives (1, 0).
  return (Forward({kLength, 0}) - Forward({})) * (1 / kLength);
}

}  // namespace survey_engine

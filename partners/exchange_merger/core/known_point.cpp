#include "exchange_merger/core/known_point.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <utility>

namespace exchange {
namespace {

using common::CoordinateValues;

// Files round: "553236.784" and "553236.7837" are the stored 553236.783685 again, and degrees have up to nine
// decimals. What they leave out says nothing new.
bool IsRounded(const std::optional<double>& given, const std::optional<double>& stored, double rounding) {
  if (!given || !stored) return !given;
  if (std::fabs(*given - *stored) <= rounding) return true;
  const double most = 1000 * rounding;  // a metre, which three decimals of degrees would leave out
  return std::ranges::any_of(std::array{1e3, 1e4, 1e5, 1e6, 1e7, 1e8, 1e9}, [&](double scale) {
    if (0.5 / scale > most) return false;
    const double digits = *given * scale;
    const double tiny = std::max(1e-3, std::fabs(digits) * 1e-15);
    return std::fabs(digits - std::round(digits)) < tiny && std::fabs(digits - *stored * scale) < 0.5 + tiny;
  });
}

}  // namespace

bool KnownPoint::HasPosition(const CoordinateValues& stored, const CoordinateValues& given) const {
  return IsRounded(given.easting, stored.easting, rounding_.easting) &&
         IsRounded(given.northing, stored.northing, rounding_.northing);
}

bool KnownPoint::HasHeight(const CoordinateValues& stored, const CoordinateValues& given) const {
  return IsRounded(given.height, stored.height, rounding_.height);
}

bool KnownPoint::Lacks(const CoordinateValues& given) const {
  return (given.easting && !place_.easting) || (given.height && !place_.height) ||
         (isControl_ && LiesAt(given) && !IsRounded(given.m0, place_.m0, rounding_.height));
}

// As the same point is when it was measured again.
bool KnownPoint::IsNear(const CoordinateValues& given) const {
  const auto isNear = [](std::optional<double> given, std::optional<double> stored, double rounding) {
    constexpr double kRoundings = 70;  // 5 cm
    return !given || (stored && std::fabs(*given - *stored) < kRoundings * rounding);
  };
  return isNear(given.easting, place_.easting, rounding_.easting) &&
         isNear(given.northing, place_.northing, rounding_.northing);
}

KnownPoint::Use KnownPoint::Add(CoordinateValues* given, bool update) {
  if (isEmpty_) return Use::kJoins;
  if (given->easting && given->height == 0) given->height.reset();
  rest_ = *given;
  // M0 without cofactors is none, as in a list in millimeters.
  const bool lacksAccuracy = !place_.m0 || place_.cofactors == CoordinateValues().cofactors;
  if (isControl_ && !update && given->m0 && lacksAccuracy && LiesAt(*given)) {
    place_.m0 = given->m0;
    place_.cofactors = given->cofactors;
  }
  if (Has(*given, update)) return Use::kDropped;
  const Use use = update ? Use::kJoins : liesInMean_ ? Complete(given) : Use::kStandsBeside;
  coordinates_.push_back(*given);
  return use;
}

KnownPoint::Use KnownPoint::Complete(CoordinateValues* given) {
  if (place_.easting && !place_.height && given->height && IsNear(*given)) {
    place_.height = std::exchange(rest_.height, std::nullopt);
    given->easting.reset();
    given->northing.reset();
  } else if (!place_.easting && place_.height && given->easting) {
    place_.easting = std::exchange(rest_.easting, std::nullopt);
    place_.northing = std::exchange(rest_.northing, std::nullopt);
    given->height.reset();
  } else {
    return Use::kStandsBeside;
  }
  if (LiesAt(rest_)) return Use::kJoins;
  coordinates_.push_back(rest_);
  return Use::kJoinsInPart;
}

// What has completed the point was stored without the rest, which stands in another coordinate. Exported
// points lie in the mean of all; an update would move that, and the same file would be new each time.
bool KnownPoint::Has(const CoordinateValues& given, bool update) const {
  // A height alone is that of the point where it lies, not of what stands beside.
  const CoordinateValues& place = given.easting || update ? given : place_;
  const auto isPosition = [&](const CoordinateValues& other) { return HasPosition(other, place); };
  const auto isHeight = [&](const CoordinateValues& other) { return HasHeight(other, given); };
  const auto isRest = [&](auto is) {
    return (!update && is(place_)) || std::ranges::any_of(coordinates_, [&](const CoordinateValues& other) {
             return (!other.easting || !other.height) && is(other);
           });
  };
  const auto isGiven = [&](const CoordinateValues& other) {
    return (!given.m0 || (given.m0 == other.m0 && given.cofactors == other.cofactors)) &&
           (other.easting ? isPosition(other) : isRest(isPosition)) &&
           (other.height ? isHeight(other) : isRest(isHeight));
  };
  return (!update && isGiven(place_)) || std::ranges::any_of(coordinates_, isGiven);
}

}  // namespace exchange

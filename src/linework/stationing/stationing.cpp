/*
 * Turns a list of steps into chainages along a line. LengthOfStep reduces a distance, angle, chord
 * or tangent to a length along the line, and Walk adds these lengths up. PlaceStations walks once
 * with the values as given and, when they are to be stretched, again with the factor that
 * FindFactor searches for. Nothing is kept between calls.
 */
#include "linework/stationing/stationing.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace linework {

namespace {

using Chainages = std::vector<std::optional<double>>;

// The result has one entry per step, so both share their indexes. A step that doesn't fit leaves
// an empty entry and the sum where it was: 10, a chord that is too long, then 5 give 10, nothing,
// 15.
Chainages Walk(const LineSize& line, std::span<const StationStep> steps, double factor) {
  Chainages chainages;
  double at = 0;
  for (const StationStep& step : steps) {
    const auto length = LengthOfStep(line, {step.type, step.value * factor});
    if (length) at += *length;
    chainages.push_back(length ? std::optional(at) : std::nullopt);
  }
  return chainages;
}

// Passes over empty entries and those not above 0 at the back; 0 tells PlaceStations that there is
// nothing to stretch.
double LastOf(const Chainages& chainages) {
  for (auto it = chainages.rbegin(); it != chainages.rend(); ++it) {
    if (*it && **it > 0) return **it;
  }
  return 0;
}

// Lengths and angles grow with the factor, chords faster, tangents more slowly: the first guess is right for
// the former, the others take halvings.
std::optional<double> FindFactor(const LineSize& line, std::span<const StationStep> steps, double last) {
  const auto beyondEnd = [&](double factor) {
    double sum = -line.length;
    for (const StationStep& step : steps) {
      if (!LengthOfStep(line, step)) continue;
      const auto length = LengthOfStep(line, {step.type, step.value * factor});
      // A chord that fitted but has outgrown the diameter counts as beyond the end, which sends
      // the search back to smaller factors.
      if (!length) return std::numeric_limits<double>::infinity();
      sum += *length;
    }
    return sum;
  };
  const double tolerance = 1e-9 * line.length;
  // The caller has made sure that last is above 0. A line of 100 with its last station at 80
  // starts at 1.25.
  double low = 0, high = line.length / last;
  if (std::abs(beyondEnd(high)) <= tolerance) return high;
  for (int i = 0; i < 64 && beyondEnd(high) < 0; ++i) {
    low = high;
    high *= 2;
  }
  for (int i = 0; i < 100; ++i) {
    const double middle = (low + high) / 2;
    (beyondEnd(middle) < 0 ? low : high) = middle;
  }
  // The lower bound is the one to test: the upper one may lie where a chord no longer fits.
  return std::abs(beyondEnd(low)) <= tolerance ? std::optional(low) : std::nullopt;
}

}  // namespace

std::optional<double> LengthOfStep(const LineSize& line, StationStep step) {
  if (step.type == voskSurveyCOGOStationAndOffestSegmentDist) return step.value;
  if (!line.radius || !(*line.radius > 0)) return {};
  const double radius = *line.radius, value = std::abs(step.value);  // arcs have no other side
  switch (step.type) {
    case voskSurveyCOGOStationAndOffestSegmentDeltaAngle:
      return radius * value;
    case voskSurveyCOGOStationAndOffestSegmentChord:
      // With a radius of 50, a chord of 100 is the diameter and gives half the circle, 157.08;
      // beyond it the arcsine has no value.
      return value <= 2 * radius ? std::optional(2 * radius * std::asin(value / (2 * radius))) : std::nullopt;
    case voskSurveyCOGOStationAndOffestSegmentTangent:
      return 2 * radius * std::atan(value / radius);
  }
  return {};
}

std::optional<Stationing> PlaceStations(const LineSize& line, std::span<const StationStep> steps,
                                        bool proportional) {
  Stationing result{.chainages = Walk(line, steps, 1)};
  const double last = LastOf(result.chainages);
  result.remainder = line.length - last;
  if (!proportional || last <= 0) return result;
  const auto factor = FindFactor(line, steps, last);
  if (!factor) return {};
  result.factor = *factor;
  result.chainages = Walk(line, steps, *factor);
  return result;
}

// A line of exactly n steps must take n, whatever rounding has left of its length.
std::optional<int32_t> CountStations(const LineSize& line, StationStep step) {
  if (step.value == 0) return 0;
  const auto length = LengthOfStep(line, step);
  if (!length) return {};
  const double count = std::floor(std::abs(line.length / *length) + 1e-6);
  // Limited while still a double, since converting one that is too large for the integer is
  // undefined.
  return static_cast<int32_t>(std::min(count, double(std::numeric_limits<int32_t>::max())));
}

}  // namespace linework

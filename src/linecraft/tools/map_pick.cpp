/*
 * Reads a measurement from a pick. A drag counts first, then a segment that was snapped to, then
 * the way from the origin; the difference leaves the segment out. An empty result means that the
 * pick says nothing about that value.
 */
#include "linecraft/tools/map_pick.h"

namespace linecraft {

using common::Distance;

namespace {

std::optional<double> AzimuthOf(Vec from, Vec to) {
  return from == to ? std::nullopt : std::optional(common::Azimuth(from, to));
}

double RightOf(Vec from, Vec to, double azimuth) {
  const Vec way = to - from;
  // The part of the way at right angles to the azimuth. At azimuth 0, a place 3 east and 4 north
  // gives 3.
  return way.x * std::cos(azimuth) - way.y * std::sin(azimuth);
}

}  // namespace

std::optional<double> PickAzimuth(const Pick& pick) {
  if (pick.pressed) return AzimuthOf(*pick.pressed, pick.place);
  if (!pick.origin) return {};
  if (!pick.segment) return AzimuthOf(*pick.origin, pick.place);
  const Vec start = pick.segment->start, end = pick.segment->end,
            to = pick.arrives ? *pick.origin : pick.place;
  // From the farther end to the nearer one. On a segment from (0, 0) to (0, 10) with `to` at (0,
  // 8), the distances are 8 and 2, so it runs from start to end: azimuth 0.
  return Distance(start, to) < Distance(end, to) ? AzimuthOf(end, start) : AzimuthOf(start, end);
}

std::optional<double> PickDistance(const Pick& pick) {
  if (pick.pressed) return Distance(*pick.pressed, pick.place);
  if (pick.segment) return pick.segment->length;
  return pick.origin ? std::optional(Distance(*pick.origin, pick.place)) : std::nullopt;
}

std::optional<Vec> PickDifference(const Pick& pick) {
  const std::optional<Vec>& from = pick.pressed ? pick.pressed : pick.origin;
  return from ? std::optional(pick.place - *from) : std::nullopt;
}

std::optional<double> PickOffset(const Pick& pick, double azimuth) {
  if (pick.pressed) {
    const double side = RightOf(*pick.pressed, pick.place, azimuth);
    // Only the sign comes from the side: a drag by (3, 4) at azimuth 0 gives 5, not 3.
    return std::copysign(Distance(*pick.pressed, pick.place), side);
  }
  if (!pick.origin) return {};
  return pick.segment ? pick.segment->length : RightOf(*pick.origin, pick.place, azimuth);
}

}  // namespace linecraft

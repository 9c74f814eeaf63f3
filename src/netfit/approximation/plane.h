// Points in a plane from directions and distances, for approximate
// coordinates. x is east, y north; bearings run from north to east.
//
// What the observations leave ambiguous is decided by an observation that the construction doesn't need, else
// as each function says. Nothing comes of figures too weak to place the point.
#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "geodesy/geodesy.h"

namespace netfit {

using geodesy::PlanePoint;

double Distance(const PlanePoint& a, const PlanePoint& b);
double Bearing(const PlanePoint& from, const PlanePoint& to);  // -pi to pi
PlanePoint Polar(const PlanePoint& from, double bearing, double distance);

// A known point and what was measured between it and the new one.
struct Sight {
  PlanePoint point;
  double value = 0;  // bearing from the point, reading to it, or distance
};

std::optional<PlanePoint> Intersection(const Sight& bearing1, const Sight& bearing2);
// From three distances or more. Circles that miss each other
// meet half-way; centres in one line can't tell the sides.
std::optional<PlanePoint> FromDistances(const std::vector<Sight>& distances);
// To the left or right of the line from a to b.
std::optional<PlanePoint> TwoDistances(const Sight& a, const Sight& b, bool left);
// Readings at the new point: to three points; to two points whose distances are known as well; to two points,
// of which the first one's distance is known, with an acute or an obtuse angle at the second.
std::optional<PlanePoint> Resection(const Sight& a, const Sight& b, const Sight& c);
std::optional<PlanePoint> Resection(const Sight& a, const Sight& b, double distanceA, double distanceB);
std::optional<PlanePoint> Resection(const Sight& a, const Sight& b, double distanceA, bool acute);

// Shift, rotation and scale.
struct Similarity {
  PlanePoint from, to;  // centres
  double a = 1, b = 0;
  PlanePoint operator()(const PlanePoint& p) const;
};

struct PointPair {
  uint32_t station;
  PlanePoint from, to;
};
// Least-squares fit of the first points to the second ones. Takes the worst pair out until no coordinate is
// off by more than the tolerance; null when less than two pairs are left, or when the figures aren't of the
// same size and may not stretch.
std::optional<Similarity> Fit(std::vector<PointPair>& pairs, double tolerance, bool mayStretch = false);

}  // namespace netfit

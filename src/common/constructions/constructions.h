// Constructions of coordinate geometry on plain positions, for computations and for what tools show while the
// user is still typing: both come from here.
//
// Lengths are metres, azimuths radians clockwise from grid north (+y). Nothing comes back where there is no
// solution.
#pragma once

#include <array>
#include <numbers>
#include <optional>
#include <vector>

#include "geometry/core/arc_construction.h"
#include "geometry/core/vertex.h"

namespace common {

using geometry::Vec;

Vec Polar(Vec from, double azimuth, double distance);
double Azimuth(Vec from, Vec to);  // in [0, 2 pi)
double Distance(Vec from, Vec to);
double NormalAzimuth(double azimuth);  // into [0, 2 pi)

// A direction from a known point, moved sideways; a positive offset lies to the right.
struct Ray {
  Vec from;
  double azimuth = 0;
  double offset = 0;
};

// Crossings behind the start of a ray don't count.
std::optional<Vec> Intersect(const Ray& first, const Ray& second);
// The nearer one first.
std::vector<Vec> IntersectCircle(const Ray& ray, Vec centre, double radius);
// Left, then right of the way from the first to the second centre.
std::vector<Vec> IntersectCircles(Vec first, double firstRadius, Vec second, double secondRadius);

// ---- arcs. `angle` is the centre angle D, R the radius, s 1 for an arc that turns right and -1 for a left
// one.
//
//   tangent azimuth t = r (tangent), r - s D/2 (chord), r - s pi/2 (centre)      r: the reference azimuth
//   centre = from + R along t + s pi/2;   end = from + 2 R sin(D/2) along t + s D/2

enum class ArcReference { kTangent = 1, kChord = 2, kCentre = 3 };
enum class ArcSize { kChord, kArc, kRadius, kAngle, kHalfAngle };

// From two of the sizes, in any order; two of a kind don't do.
std::optional<geometry::ArcSizes> FindArcSizes(ArcSize first, double firstValue, ArcSize second,
                                               double secondValue);

struct ArcPlace {
  Vec from, end, centre;
  double chordAzimuth = 0;  // in [0, 2 pi)
  bool right = false;
};
ArcPlace PlaceArc(Vec from, ArcReference reference, double azimuth, const geometry::ArcSizes& sizes,
                  bool right);

// An arc between two lines, extended as needed, in the angle between their points as seen from the crossing.
struct FilletPlace {
  Vec first, second, centre;  // the tangent points, and the centre
};
std::optional<FilletPlace> FitFillet(const Ray& first, const Ray& second, double radius);

}  // namespace common

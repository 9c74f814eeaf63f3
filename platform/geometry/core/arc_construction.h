// Circular arcs from what surveyors know about them. Nothing comes back for data that no arc fits: a chord
// longer than the arc or the diameter, a radius of 0, parallel lines, points in a line.
#pragma once

#include <optional>

#include "geometry/core/segment.h"

namespace geometry {

// The four sizes of an arc, each positive. c = 2 R sin(D/2), a = R D, 0 < D <= 2 pi.
struct ArcSizes {
  double chord = 0, arc = 0, radius = 0, angle = 0;
};

// Solved by Newton's method on sin(u)/u = c/a with u = D/2, to the last digit.
GEOMETRY_EXPORT std::optional<ArcSizes> ArcOfChordAndArc(double chord, double arc);
GEOMETRY_EXPORT std::optional<ArcSizes> ArcOfAngleAndArc(double angle, double arc);
GEOMETRY_EXPORT std::optional<ArcSizes> ArcOfRadiusAndArc(double radius, double arc);
GEOMETRY_EXPORT std::optional<ArcSizes> ArcOfRadiusAndChord(double radius, double chord, bool minor);
GEOMETRY_EXPORT std::optional<ArcSizes> ArcOfAngleAndChord(double angle, double chord);
GEOMETRY_EXPORT std::optional<ArcSizes> ArcOfRadiusAndAngle(double radius, double angle);

// Places an arc: from its start, in the direction of its chord.
GEOMETRY_EXPORT std::optional<Segment> PlaceArc(const ArcSizes& sizes, const Vertex& from,
                                                double chordDirection, bool counterClockwise);

// Tangent to both lines, extended as needed, in that one of their four angles where `hint` lies. It runs from
// the first line to the second.
GEOMETRY_EXPORT std::optional<Segment> Fillet(const Segment& first, const Segment& second, double radius,
                                              Vec hint);

GEOMETRY_EXPORT std::optional<Segment> ArcThrough(const Vertex& from, Vec through, const Vertex& to);

}  // namespace geometry

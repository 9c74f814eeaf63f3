// One piece of a curve: a straight line, or an arc of a circle or an ellipse.
//
// An arc keeps its ellipse besides its ends, so that full circles and exact radii survive. Positions on a
// segment are fractions `u` of its sweep, 0 at the from end and 1 at the to end; for lines and circles that
// is the fraction of the length as well. Lengths of elliptic arcs come from Simpson's rule over 256 steps.
#pragma once

#include <memory>
#include <optional>

#include "geometry/core/box.h"

namespace geometry {

// Angles are those of the ellipse's parameter, from its major axis, which is turned by `rotation`.
struct Ellipse {
  Vec centre;
  double semiMajor = 0;
  double ratio = 1;  // semi-minor / semi-major; 1: a circle
  double rotation = 0;
  double start = 0;
  double sweep = 0;  // central angle, positive counter-clockwise, at most a full turn

  GEOMETRY_EXPORT Vec At(double angle) const;
  GEOMETRY_EXPORT Vec Derivative(double angle) const;
  GEOMETRY_EXPORT bool IsValid() const;
  bool IsCircle() const { return ratio == 1; }
};

class GEOMETRY_EXPORT Segment {
 public:
  Segment() = default;  // a line between empty ends
  static Segment Line(const Vertex& from, const Vertex& to);
  static std::optional<Segment> Arc(const Ellipse& ellipse);
  // An arc about `centre` with the radius of `from`; `to` gives a direction only and is moved onto the
  // circle. Equal ends make a full circle.
  static std::optional<Segment> CircularArc(Vec centre, const Vertex& from, const Vertex& to,
                                            bool counterClockwise);

  const Vertex& from() const { return from_; }
  const Vertex& to() const { return to_; }
  const Ellipse* arc() const { return arc_.get(); }  // null: a line
  bool IsEmpty() const { return from_.IsEmpty() || to_.IsEmpty(); }

  // Moves the ends; an arc is turned and scaled with them and keeps its central angle. False, with nothing
  // changed, when the arc can't follow: its ends would fall together, or be torn apart for a full circle.
  bool SetEnds(const Vertex& from, const Vertex& to);
  void SetIds(int32_t from, int32_t to) {
    from_.id = from;
    to_.id = to;
    through_.id = 0;
  }
  // The same arc on another ellipse, its ends at the given places; for results of exact transformations.
  static Segment OnEllipse(const Vertex& from, const Vertex& to, const Ellipse& ellipse);

  double Length() const;
  double LengthTo(double u) const;
  double FractionAt(double length) const;  // the inverse of LengthTo within the segment
  Vec At(double u) const;
  Vec TangentAt(double u) const;    // unit vector; zero where the segment has no length
  Vertex VertexAt(double u) const;  // with the height between those of the ends
  Segment Part(double u0, double u1) const;
  Segment Reversed() const;
  Box Bounds() const;
  double NearestTo(Vec point) const;  // as a fraction
  // Number of chords that stay within a hundred-thousandth of the radius; 1 for a line.
  int ChordCount() const;

  // The point that an arc was drawn through; without one, its middle.
  struct Through {
    int32_t id = 0;
    double u = 0.5;
  };
  const Through& through() const { return through_; }
  void PutThrough(const Through& through) { through_ = through; }
  Vertex Middle() const;
  // Bends it. False, with nothing changed, when the point lies in a row with the ends.
  bool SetMiddle(const Vertex& middle);

 private:
  Vertex from_, to_;
  std::shared_ptr<const Ellipse> arc_;
  Through through_;
};

}  // namespace geometry

/*
 * Implements line, circular arc and elliptic arc objects, each working on the single segment in
 * its state. Setters first turn the host's points into vertices, then build a complete new segment
 * from them, and only a valid one replaces the old through Become. The circular arc's
 * constructions from two measures share one path: a helper works out the arc's sizes, and Place
 * sets them at a start point and chord angle. Moving an end works differently, as it changes the
 * existing segment through SetEnds.
 */
#include "geometry/segment_object.h"

namespace geometry {

// Needs a state with at least one part that has a segment. The state goes along to NewPoint
// together with the vertex.
HRESULT GetSegmentEnd(const GeometryState& state, bool from, IHostPoint** point) {
  if (!point) return E_POINTER;
  const Segment& segment = *state.shape.parts[0]->segments[0];
  return NewPoint(from ? segment.from() : segment.to(), state).CopyTo(point);
}

HRESULT PutSegmentEnds(GeometryState* state, IHostPoint* from, IHostPoint* to) {
  return com::Guard([&]() -> HRESULT {
    const auto& segment = state->shape.parts[0]->segments[0];
    if (!segment->arc() && state->shape.type != ShapeType::kLine) return E_FAIL;  // no arc yet
    // Both ends are worked on as copies, so a point that cannot be read returns before the segment
    // has changed.
    Vertex start = segment->from(), end = segment->to();
    if (from) RETURN_IF_FAILED(VertexOf(from, &start));
    if (to) RETURN_IF_FAILED(VertexOf(to, &end));
    // SetEnds may refuse ends that an arc cannot be fitted to; ArcCannotFollow supplies the error
    // for that.
    return segment->SetEnds(start, end) ? S_OK : ArcCannotFollow();
  });
}

HRESULT LineSegmentObject::get_Angle(double* Angle) {
  const Vec along = segment().TangentAt(0);
  // A line of length zero has no direction, so there is no angle to report.
  if (!(Norm(along) > 0)) return E_FAIL;
  return Put(AngleOf(along), Angle);
}

// ---- circular arcs

HRESULT CircularArcObject::PutCoordsByAngle(IHostPoint* Centre, double StartAngle, double CentralAngle,
                                            double Radius) {
  Vertex centre;
  RETURN_IF_FAILED(VertexOf(Centre, &centre));
  // Ratio and rotation are left to the defaults of Ellipse; numbers that give no arc come back
  // from Become as E_INVALIDARG.
  return com::Guard([&] {
    return Become(Segment::Arc(
        {.centre = centre.at(), .semiMajor = Radius, .start = StartAngle, .sweep = CentralAngle}));
  });
}

HRESULT CircularArcObject::PutCoords(IHostPoint* Centre, IHostPoint* From, IHostPoint* To,
                                     VARIANT_BOOL CounterClockwise) {
  Vertex centre, from, to;
  RETURN_IF_FAILED(VertexOf(Centre, &centre));
  RETURN_IF_FAILED(VertexOf(From, &from));
  RETURN_IF_FAILED(VertexOf(To, &to));
  // The centre goes in as a bare position, the ends as whole vertices.
  return com::Guard([&] { return Become(Segment::CircularArc(centre.at(), from, to, CounterClockwise)); });
}

HRESULT CircularArcObject::get_CenterPoint(IHostPoint** Centre) {
  if (!Centre) return E_POINTER;
  *Centre = nullptr;
  // Centre has been cleared by now, so the caller holds null when there is no arc.
  if (!segment().arc()) return E_FAIL;
  Vertex centre;
  centre.MoveTo(segment().arc()->centre);
  return com::Guard([&] { return NewPoint(centre, state_).CopyTo(Centre); });
}

HRESULT CircularArcObject::get_Radius(double* Radius) {
  return segment().arc() ? Put(segment().arc()->semiMajor, Radius) : E_FAIL;
}

HRESULT CircularArcObject::put_Radius(double Radius) {
  if (!segment().arc()) return E_FAIL;
  return com::Guard([&] {
    // Works on a copy, so a radius that gives no arc leaves the old one in place. Centre and
    // angles stay, which moves the ends along their radii: with centre (0,0) and start angle 0,
    // going from radius 5 to 8 moves the start from (5,0) to (8,0).
    Ellipse circle = *segment().arc();
    circle.semiMajor = Radius;
    const int32_t from = segment().from().id, to = segment().to().id;
    auto made = Segment::Arc(circle);
    // An arc built from an ellipse knows nothing of the former ends, so their ids are carried over
    // by hand.
    if (made) made->SetIds(from, to);
    return Become(std::move(made));
  });
}

HRESULT CircularArcObject::get_StartAngle(double* Angle) {
  return segment().arc() ? Put(FoldAngle(segment().arc()->start), Angle) : E_FAIL;
}

HRESULT CircularArcObject::get_CentralAngle(double* Angle) {
  // Unlike the start angle this is not folded: its sign is the direction, and a full circle would
  // be lost.
  return segment().arc() ? Put(segment().arc()->sweep, Angle) : E_FAIL;
}

HRESULT CircularArcObject::get_IsCounterClockwise(VARIANT_BOOL* CounterClockwise) {
  return segment().arc() ? PutBool(segment().arc()->sweep > 0, CounterClockwise) : E_FAIL;
}

HRESULT CircularArcObject::Place(IHostPoint* from, double chordAngle, VARIANT_BOOL counterClockwise,
                                 const std::optional<ArcSizes>& sizes) {
  Vertex start;
  // The point is read before the sizes are tested, so an unreadable point reports its own error
  // even when the measures do not fit either.
  RETURN_IF_FAILED(VertexOf(from, &start));
  if (!sizes) return E_INVALIDARG;
  return com::Guard([&] { return Become(PlaceArc(*sizes, start, chordAngle, counterClockwise)); });
}

HRESULT CircularArcObject::ConstructChordArc(IHostPoint* From, double ChordAngle,
                                             VARIANT_BOOL CounterClockwise, double Chord, double Arc) {
  // The helper returns no sizes when the two measures cannot belong to one arc, and Place turns
  // that into E_INVALIDARG. The other constructions from two measures work alike.
  return Place(From, ChordAngle, CounterClockwise, ArcOfChordAndArc(Chord, Arc));
}

HRESULT CircularArcObject::ConstructAngleArc(IHostPoint* From, double ChordAngle,
                                             VARIANT_BOOL CounterClockwise, double CentralAngle, double Arc) {
  return Place(From, ChordAngle, CounterClockwise, ArcOfAngleAndArc(CentralAngle, Arc));
}

HRESULT CircularArcObject::ConstructRadiusArc(IHostPoint* From, double ChordAngle,
                                              VARIANT_BOOL CounterClockwise, double Radius, double Arc) {
  return Place(From, ChordAngle, CounterClockwise, ArcOfRadiusAndArc(Radius, Arc));
}

HRESULT CircularArcObject::ConstructRadiusChord(IHostPoint* From, double ChordAngle,
                                                VARIANT_BOOL CounterClockwise, double Radius, double Chord,
                                                VARIANT_BOOL Minor) {
  // Radius and chord alone fit two arcs: with radius 10 and chord 10 the sweep is 60 or 300
  // degrees. Minor is handed on to settle which.
  return Place(From, ChordAngle, CounterClockwise, ArcOfRadiusAndChord(Radius, Chord, Minor));
}

HRESULT CircularArcObject::ConstructAngleChord(IHostPoint* From, double ChordAngle,
                                               VARIANT_BOOL CounterClockwise, double CentralAngle,
                                               double Chord) {
  return Place(From, ChordAngle, CounterClockwise, ArcOfAngleAndChord(CentralAngle, Chord));
}

HRESULT CircularArcObject::ConstructRadiusAngle(IHostPoint* From, double ChordAngle,
                                                VARIANT_BOOL CounterClockwise, double Radius,
                                                double CentralAngle) {
  return Place(From, ChordAngle, CounterClockwise, ArcOfRadiusAndAngle(Radius, CentralAngle));
}

HRESULT CircularArcObject::ConstructFillet(IHostSegment* First, IHostSegment* Second, double Radius,
                                           IHostPoint* Hint) {
  Vertex hint;
  RETURN_IF_FAILED(VertexOf(Hint, &hint));
  const GeometryState* first = StateOf(First);
  const GeometryState* second = StateOf(Second);
  // Both must hold a segment, since the first segment of the first part is taken from each below
  // without another test.
  if (!first || !second || !first->shape.IsSegment() || !second->shape.IsSegment()) return E_INVALIDARG;
  return com::Guard([&] {
    return Become(
        Fillet(*first->shape.parts[0]->segments[0], *second->shape.parts[0]->segments[0], Radius, hint.at()));
  });
}

HRESULT CircularArcObject::ConstructThreePoints(IHostPoint* From, IHostPoint* Through, IHostPoint* To) {
  Vertex from, through, to;
  RETURN_IF_FAILED(VertexOf(From, &from));
  RETURN_IF_FAILED(VertexOf(Through, &through));
  RETURN_IF_FAILED(VertexOf(To, &to));
  // Starts as the straight chord and is then bent through the middle point. It is a local value,
  // so when SetMiddle refuses, the held segment is untouched.
  Segment arc = Segment::Line(from, to);
  return com::Guard([&] { return arc.SetMiddle(through) ? Become(arc) : E_INVALIDARG; });
}

HRESULT CircularArcObject::ConstructCircle(IHostPoint* Centre, double Radius, VARIANT_BOOL CounterClockwise) {
  // The sign of the full turn carries the direction; the circle starts and ends at angle 0.
  return PutCoordsByAngle(Centre, 0, CounterClockwise ? 2 * kPi : -2 * kPi, Radius);
}

HRESULT EllipticArcObject::PutCoordsByAngle(IHostPoint* Centre, double StartAngle, double CentralAngle,
                                            double Rotation, double SemiMajor, double MinorMajorRatio) {
  Vertex centre;
  RETURN_IF_FAILED(VertexOf(Centre, &centre));
  return com::Guard([&] {
    // Designated initialisers must follow the order in which Ellipse declares its members.
    return Become(Segment::Arc({.centre = centre.at(),
                                .semiMajor = SemiMajor,
                                .ratio = MinorMajorRatio,
                                .rotation = Rotation,
                                .start = StartAngle,
                                .sweep = CentralAngle}));
  });
}

}  // namespace geometry

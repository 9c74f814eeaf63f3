// Segments: lines, circular and elliptic arcs. A line that holds one shares its value.
#pragma once

#include "geometry/core/arc_construction.h"
#include "geometry/geometry_object.h"

namespace geometry {

// Both functions take the first segment of the first part without testing that it exists, so the
// state must hold one.
HRESULT GetSegmentEnd(const GeometryState& state, bool from, IHostPoint** point);
HRESULT PutSegmentEnds(GeometryState* state, IHostPoint* from, IHostPoint* to);  // null keeps an end

// Gives each kind of segment its end points, length and reversal, working directly on the state
// that GeometryObject holds. Derived classes add their own measures and replace the segment
// through Become.
template <class Self, ShapeType kType, class... Faces>
class SegmentObject : public GeometryObject<Self, kType, Faces..., IHostSegmentEndpoints> {
 public:
  HRESULT get_FromPoint(IHostPoint** Point) override {
    return com::Guard([&] { return GetSegmentEnd(state_, true, Point); });
  }
  HRESULT put_FromPoint(IHostPoint* Point) override {
    // Null is refused here because PutSegmentEnds would take it as a wish to keep that end, and
    // the call would quietly do nothing.
    return Point ? PutSegmentEnds(&state_, Point, nullptr) : E_POINTER;
  }
  HRESULT get_ToPoint(IHostPoint** Point) override {
    return com::Guard([&] { return GetSegmentEnd(state_, false, Point); });
  }
  HRESULT put_ToPoint(IHostPoint* Point) override {
    return Point ? PutSegmentEnds(&state_, nullptr, Point) : E_POINTER;
  }
  HRESULT SetEndpoints(IHostPoint* From, IHostPoint* To) override {
    // Both points are handed over in one call, so an arc is fitted once to the final pair and
    // never to one new and one old end.
    return From && To ? PutSegmentEnds(&state_, From, To) : E_POINTER;
  }
  HRESULT get_Length(double* Length) override { return Put(segment().Length(), Length); }
  HRESULT ReverseOrientation() override {
    // The reversed copy is complete before it is assigned back to the segment it came from.
    return com::Guard([&] { segment() = segment().Reversed(); });
  }

 protected:
  using GeometryObject<Self, kType, Faces..., IHostSegmentEndpoints>::state_;

  // Returns the stored segment itself, not a copy, so an assignment to it changes the state. The
  // first part and its first segment must exist.
  Segment& segment() { return *state_.shape.parts[0]->segments[0]; }
  // Takes over a construction's result.
  HRESULT Become(std::optional<Segment> made) {
    // An empty value means that the input fits no segment, and the old one then stays. Otherwise
    // the segment is replaced whole, ids of its ends included, so a caller that wants to keep
    // those sets them on the new segment first, as put_Radius does.
    if (!made) return E_INVALIDARG;
    segment() = *std::move(made);
    return S_OK;
  }
};

// PutCoords goes through SetEndpoints, so it needs both points and follows the same error rules.
class LineSegmentObject final : public SegmentObject<LineSegmentObject, ShapeType::kLine, IHostLineSegment> {
 public:
  static constexpr CLSID kClass = CLSID_HostLineSegment;
  HRESULT PutCoords(IHostPoint* From, IHostPoint* To) override { return SetEndpoints(From, To); }
  HRESULT get_Angle(double* Angle) override;
};

// The object may exist before its segment is an arc. Until then the getters for centre, radius,
// angles and direction return E_FAIL, as do put_Radius and the setters for the ends; PutCoords,
// PutCoordsByAngle and the constructions do not need an arc and can supply the first one.
class CircularArcObject final : public SegmentObject<CircularArcObject, ShapeType::kCircularArc,
                                                     IHostCircularArc, IHostCircularArcConstruction> {
 public:
  static constexpr CLSID kClass = CLSID_HostCircularArc;

  HRESULT PutCoordsByAngle(IHostPoint* Centre, double StartAngle, double CentralAngle,
                           double Radius) override;
  HRESULT PutCoords(IHostPoint* Centre, IHostPoint* From, IHostPoint* To,
                    VARIANT_BOOL CounterClockwise) override;
  HRESULT get_CenterPoint(IHostPoint** Centre) override;
  HRESULT get_Radius(double* Radius) override;
  // Keeps centre, angles and the ids of the ends, so the ends themselves move.
  HRESULT put_Radius(double Radius) override;
  HRESULT get_StartAngle(double* Angle) override;
  HRESULT get_CentralAngle(double* Angle) override;
  HRESULT get_IsCounterClockwise(VARIANT_BOOL* CounterClockwise) override;

  HRESULT ConstructChordArc(IHostPoint* From, double ChordAngle, VARIANT_BOOL CounterClockwise, double Chord,
                            double Arc) override;
  HRESULT ConstructAngleArc(IHostPoint* From, double ChordAngle, VARIANT_BOOL CounterClockwise,
                            double CentralAngle, double Arc) override;
  HRESULT ConstructRadiusArc(IHostPoint* From, double ChordAngle, VARIANT_BOOL CounterClockwise,
                             double Radius, double Arc) override;
  HRESULT ConstructRadiusChord(IHostPoint* From, double ChordAngle, VARIANT_BOOL CounterClockwise,
                               double Radius, double Chord, VARIANT_BOOL Minor) override;
  HRESULT ConstructAngleChord(IHostPoint* From, double ChordAngle, VARIANT_BOOL CounterClockwise,
                              double CentralAngle, double Chord) override;
  HRESULT ConstructRadiusAngle(IHostPoint* From, double ChordAngle, VARIANT_BOOL CounterClockwise,
                               double Radius, double CentralAngle) override;
  HRESULT ConstructFillet(IHostSegment* First, IHostSegment* Second, double Radius,
                          IHostPoint* Hint) override;
  // The arc runs from From to To, and Through only shapes it.
  HRESULT ConstructThreePoints(IHostPoint* From, IHostPoint* Through, IHostPoint* To) override;
  HRESULT ConstructCircle(IHostPoint* Centre, double Radius, VARIANT_BOOL CounterClockwise) override;

 private:
  // The common last step of the constructions from two measures. Empty sizes mean that the
  // measures did not fit together.
  HRESULT Place(IHostPoint* from, double chordAngle, VARIANT_BOOL counterClockwise,
                const std::optional<ArcSizes>& sizes);
};

// Has a single setter of its own, which defines the whole arc at once; a change to one measure
// means passing them all again.
class EllipticArcObject final
    : public SegmentObject<EllipticArcObject, ShapeType::kEllipticArc, IHostEllipticArc> {
 public:
  static constexpr CLSID kClass = CLSID_HostPointToolObject;
  HRESULT PutCoordsByAngle(IHostPoint* Centre, double StartAngle, double CentralAngle, double Rotation,
                           double SemiMajor, double MinorMajorRatio) override;
};

}  // namespace geometry

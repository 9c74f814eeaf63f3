// How people set up traverses and stations along a line.
#pragma once

#include "common/objects/survey_objects.h"
#include "linework/testing/cogo_dataset.h"

namespace package_testing {

// A full circle has 400 gon, so 50 gon are 0.785 radians or 45 degrees.
inline constexpr double kGon = std::numbers::pi / 200, kDegree = std::numbers::pi / 180;
inline constexpr auto kStraight = voskSurveyCOGOTraverseCurveTypeDI;

// Builds traverses as a tool would: Begin sets up the computation, then each Go adds, computes and
// stores one leg together with the traverse's row. The helpers check their calls as they go, so a
// test can chain them and look only at the outcome.
struct Traverses : CogoDataset {
  using CogoDataset::CogoDataset;

  // Nothing is stored here; the row is first stored with a leg, in Store. Sights to other points
  // have to be added by the caller, as LinkTraverse does.
  Ref<ICOGOTraverse> Begin(const Ref<IKVPoint>& start, voskSurveyCOGOTraverseType type,
                           voskSurveyCOGOTraverseAdjustmentMethod method) {
    const auto traverse = NewComputation<ICOGOTraverse>(u"COGO_Traverse");
    EXPECT_EQ(traverse->put_TraverseType(type), S_OK);
    EXPECT_EQ(traverse->put_AdjustmentMethod(method), S_OK);
    EXPECT_EQ(traverse->put_StartPoint(start.As<ISurveyPoint>()), S_OK);
    return traverse;
  }
  Ref<ICOGOTraverseMeasurementSequence> SequenceOf(const Ref<ICOGOTraverse>& traverse) {
    Ref<ICOGOTraverseMeasurementSequence> sequence;
    EXPECT_EQ(traverse->get_MeasSequence(sequence.Out()), S_OK);
    return sequence;
  }
  Ref<ICOGOTraverseMeasurement> LegOf(const Ref<ICOGOTraverse>& traverse, int32_t index) {
    Ref<ICOGOTraverseMeasurement> leg;
    EXPECT_EQ(SequenceOf(traverse)->get_Measurement(index, leg.Out()), S_OK);
    return leg;
  }
  // As the traverse tool does: the parts are new until the row is stored.
  Ref<ICOGOTraverseMeasurement> NewLeg(
      const Ref<ICOGOTraverse>& traverse, const Ref<IKVPoint>& to,
      voskSurveyCOGOTraverseMeasType type = voskSurveyCOGOTraverseMeasTypeTraverse) {
    Ref<ICOGOTraverseMeasurement> leg;
    EXPECT_EQ(SequenceOf(traverse)->NewMeasurement(-1, leg.Out()), S_OK);
    EXPECT_EQ(leg->put_ToPoint(to.As<ISurveyPoint>()), S_OK);
    EXPECT_EQ(leg->put_MeasurementType(type), S_OK);
    return leg;
  }
  // The leg is computed and stored before the row that holds it. This overload would hide the one
  // of CogoDataset, which is why that is brought back below.
  void Store(const Ref<ICOGOTraverse>& traverse, const Ref<ICOGOTraverseMeasurement>& leg) {
    EXPECT_EQ(leg->Compute(), S_OK);
    EXPECT_EQ(leg->Store(nullptr), S_OK);
    EXPECT_EQ(traverse.As<ISurveyObject>()->Store(), S_OK);
  }
  using CogoDataset::Store;
  // One leg from an angle in gon and a distance. The distance goes into a new measurement of the
  // survey, while the angle is set on the leg itself, in radians: 92.086 gon become 1.4465.
  // Storing comes last, because it also computes the leg and needs all of its inputs.
  Ref<ICOGOTraverseMeasurement> Go(
      const Ref<ICOGOTraverse>& traverse, const Ref<IKVPoint>& to, double gons, double distance,
      voskSurveyCOGOTraverseMeasType type = voskSurveyCOGOTraverseMeasTypeTraverse) {
    const auto leg = NewLeg(traverse, to, type);
    Ref<ISimpleMeasurement> length;
    EXPECT_EQ(Class<ISimpleMeasurementClass>(u"COGOSimpleMeas")->NewSimpleMeasurement(survey, length.Out()),
              S_OK);
    EXPECT_EQ(length.As<ICOGOSimpleMeas>()->put_Distance(Variant(distance)), S_OK);
    EXPECT_EQ(leg->put_RefDirectionType(voskSurveyCOGOTraverseRefDirTypeST), S_OK);
    EXPECT_EQ(leg->SetMeasurement1(kStraight, length), S_OK);
    EXPECT_EQ(leg->put_RefAngle(Variant(gons * kGon)), S_OK);
    Store(traverse, leg);
    return leg;
  }
  // Takes the getter as a member pointer, such as &ICOGOStationAndOffset::get_FromPoint, so one
  // helper serves all objects with points. The getter's result isn't checked; what comes back is
  // whatever point it has set.
  template <class I, class Get>
  Ref<IKVPoint> PointOf(const Ref<I>& object, Get get) {
    Ref<ISurveyPoint> point;
    (object.get()->*get)(point.Out());
    return point.As<IKVPoint>();
  }
  // Compares the survey objects behind the references rather than the pointers, as one point may
  // be reached through different objects.
  bool Same(const Ref<IKVPoint>& a, const Ref<IKVPoint>& b) {
    return common::IsSameSurveyObject(a.As<ISurveyObject>(), b.As<ISurveyObject>());
  }
  // Without computations that depend on themselves.
  Ref<IComputationSequence> Order() {
    // Sorts first and then fetches the sequence, since that is where the result of sorting is read
    // from.
    Ref<IComputationDependency> order;
    Ref<IComputationSequence> sequence;
    VARIANT_BOOL sorted = VARIANT_FALSE;
    EXPECT_EQ(survey->get_ComputationDependency(order.Out()), S_OK);
    EXPECT_EQ(order->Sort(nullptr, voskSurveyComputationDependencySortAll, VARIANT_FALSE, nullptr, &sorted),
              S_OK);
    EXPECT_EQ(order->get_Sequence(sequence.Out()), S_OK);
    return sequence;
  }
  // Counts the coordinates related to a point, which shows whether computing again has replaced
  // one or added another.
  int CoordinatesOf(const Ref<IKVPoint>& point) {
    Ref<IEnumSurveyObject> coordinates;
    Ref<ISurveyObject> coordinate;
    int count = 0;
    EXPECT_EQ(point.As<IRelsEdit>()->get_ModRelObjects(voskSurveySOCoordinate, -1, coordinates.Out()), S_OK);
    while (coordinates->Next(coordinate.Out()) == S_OK && coordinate) ++count;
    return count;
  }
};

// Three legs with angles to the right, between two points that each have a sight to another one.
struct LinkTraverse : Traverses {
  // The points 1 and 2 get no coordinates, as the legs are to provide them. A, B, C and D are
  // fixed, and the directions of both sights follow from their places.
  Ref<IKVPoint> start = NewPoint(u"A", 1000, 1000), end = NewPoint(u"B", 1330, 1130),
                back = NewPoint(u"C", 900, 1200), fore = NewPoint(u"D", 1400, 1300), first = NewPoint(u"1"),
                second = NewPoint(u"2");

  // Takes the rotation, in gon, off both sights alike, as if the directions had been measured in a
  // system turned against the grid. The angles of the legs stay the same. The name hides the
  // dataset's own Measure, hence the qualified calls.
  Ref<ICOGOTraverse> Measure(double rotation, voskSurveyCOGOTraverseAdjustmentMethod method) {
    const auto traverse = Begin(start, voskSurveyCOGOTraverseTypeAngleRight, method);
    // Directions run clockwise from north, so east comes first in atan2. C lies 100 west and 200
    // north of A, which gives 400 - 29.517 = 370.483 gon; D lies 70 east and 170 north of B, which
    // gives 24.867 gon.
    const double toBack = 400 - std::atan2(100, 200) / kGon, toFore = std::atan2(70, 170) / kGon;
    EXPECT_EQ(traverse->put_BacksightMeasurement(
                  CogoDataset::Measure(start, back, toBack - rotation, kNone).As<ISimpleMeasurement>()),
              S_OK);
    EXPECT_EQ(traverse->put_ForesightMeasurement(
                  CogoDataset::Measure(end, fore, toFore - rotation, kNone).As<ISimpleMeasurement>()),
              S_OK);
    // With no rotation the first leg runs at 370.483 + 92.086 - 400 = 62.569 gon and ends near
    // (1120, 1080), the second near (1230, 1050). The third misses B by about 2 cm, which leaves
    // something to adjust. The legs have to be added in this order, each starting where the last
    // one ended.
    Go(traverse, first, 92.086, 144.234);
    Go(traverse, second, 254.382, 114.012);
    Go(traverse, end, 140.099, 128.071);
    return traverse;
  }
};

// ---- stations

inline constexpr auto kDistance = voskSurveyCOGOStationAndOffestSegmentDist;
// The three kinds from here on need a line that is a single arc, such as Quarter makes.
inline constexpr auto kAngle = voskSurveyCOGOStationAndOffestSegmentDeltaAngle;
inline constexpr auto kChord = voskSurveyCOGOStationAndOffestSegmentChord;
inline constexpr auto kTangent = voskSurveyCOGOStationAndOffestSegmentTangent;

// Sets up stations along a line: points and a host line first, then Begin to join them and Add for
// each segment. PointAt, Move, At and ExpectStation add the same 1000 to y, so tests can give all
// places in one small system; a helper that takes places has to do so too.
struct StationLine : CogoDataset {
  using CogoDataset::CogoDataset;

  // Heights above y = 1000, where a dataset can store them.
  Ref<IKVPoint> PointAt(const char16_t* name, double x, double y) { return NewPoint(name, x, 1000 + y); }
  // Changes the point's current coordinate and stores it before the point itself.
  void Move(const Ref<IKVPoint>& point, double x, double y) {
    const Ref<IKVCoordinate> place = CurrentOf(point);
    EXPECT_EQ(place->put_Easting(Variant(x)), S_OK);
    EXPECT_EQ(place->put_Northing(Variant(1000 + y)), S_OK);
    EXPECT_EQ(place.As<ISurveyObject>()->Store(), S_OK);
    Store(point);
  }
  void ExpectStation(const Ref<IKVPoint>& point, double x, double y, double tolerance = 1e-4) {
    ExpectAt(point, x, 1000 + y, tolerance);
  }
  Ref<IHostPoint> At(double x, double y) {
    const auto point = New<IHostPoint>(CLSID_HostPoint);
    EXPECT_EQ(point->PutCoords(x, 1000 + y), S_OK);
    return point;
  }
  Ref<IHostPolyline> Line(std::initializer_list<std::pair<double, double>> places) {
    const auto line = New<IHostPolyline>(CLSID_HostPolyline);
    for (const auto& [x, y] : places) EXPECT_EQ(line.As<IHostPointCollection>()->AddPoint(At(x, y)), S_OK);
    return line;
  }
  // About (0, 0), from (0, radius) to (radius, 0).
  Ref<IHostPolyline> Quarter(double radius) {
    // A single arc as the only segment, so that StationingLine::Size reports a radius. With a
    // radius of 100 the line is 157.08 long.
    const auto arc = New<IHostCircularArc>(CLSID_HostCircularArc);
    const auto line = New<IHostPolyline>(CLSID_HostPolyline);
    EXPECT_EQ(arc->PutCoords(At(0, 0), At(0, radius), At(radius, 0), VARIANT_FALSE), S_OK);
    EXPECT_EQ(line.As<IHostCurve>()->AddSegment(arc), S_OK);
    return line;
  }
  Ref<ICOGOStationAndOffset> Begin(const Ref<IKVPoint>& from, const Ref<IKVPoint>& to,
                                   const Ref<IHostPolyline>& line, int32_t type) {
    const auto stationing = NewComputation<ICOGOStationAndOffset>(u"COGO_StationOffset");
    EXPECT_EQ(stationing->put_FromPoint(from.As<ISurveyPoint>()), S_OK);
    EXPECT_EQ(stationing->put_ToPoint(to.As<ISurveyPoint>()), S_OK);
    EXPECT_EQ(stationing->put_StationingLine(line), S_OK);
    EXPECT_EQ(stationing->put_Type(type), S_OK);
    return stationing;
  }
  // Gives back the result instead of checking it, so that a test can also expect a segment to be
  // refused.
  HRESULT Add(const Ref<ICOGOStationAndOffset>& stationing, voskSurveyCOGOStationAndOffsetSegmentType type,
              double value, const Ref<IKVPoint>& point, double offset = kNone) {
    // Distances and chords are handed over as measurement objects, angles and tangents as plain
    // numbers; an angle is in radians.
    const bool measured = type == kDistance || type == kChord;
    const auto measurement = measured ? Measure(nullptr, nullptr, kNone, value) : nullptr;
    const Variant given = measured ? Variant(measurement.As<IUnknown>().get()) : Variant(value);
    return stationing->AddSegment(-1, type, given, Variant(ValueOf(offset)), point.As<ISurveyPoint>());
  }
  // A station that has no length gives kNone, so a test can tell it from one at 0.
  double LengthAt(const Ref<ICOGOStationAndOffset>& stationing, int32_t index) {
    Variant length;
    EXPECT_EQ(stationing->GetStationingLength(index, &length), S_OK);
    return length.vt == VT_R8 ? length.dblVal : kNone;
  }
};

}  // namespace package_testing

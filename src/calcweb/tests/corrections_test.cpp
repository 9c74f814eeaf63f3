// Whatever people correct, all that was computed from it lies where plain geometry has it after one "Compute
// Survey Network", or the log tells about it.
#include <cmath>
#include <deque>
#include <functional>
#include <map>
#include <numbers>
#include <set>

#include "calcweb/computation_run.h"
#include "calcweb/testing/network_test.h"
#include "common/constructions/constructions.h"
#include "common/editing/feature_vertices.h"
#include "common/tool_forms/object_edit.h"

namespace calcweb {
namespace {

using common::Azimuth, common::Distance, common::Polar, common::Vec;

constexpr double kGon = std::numbers::pi / 200, kRight = 100 * kGon;

// Of a line; with an angle it is an arc to the right.
struct Part {
  Vec from, to;
  double angle = 0;

  double radius() const { return Distance(from, to) / 2 / std::sin(angle / 2); }
  double length() const { return angle ? radius() * angle : Distance(from, to); }
  Vec At(double along, double aside) const {  // to the right
    const double chord = Azimuth(from, to), out = chord - angle / 2 - kRight;
    if (!angle) return Polar(Polar(from, chord, along), chord + kRight, aside);
    return Polar(Polar(from, out, -radius()), out + along / radius(), radius() - aside);
  }
};
using Way = std::vector<Part>;

// Known points, what people have measured, and what is computed from them.
struct Corrections : NetworkTest {
  using Put = std::function<HRESULT(VARIANT)>;
  using Solve = std::function<Vec(std::size_t point)>;
  struct Value {
    std::string name;
    double stored, unit;  // in metres or radians
    Ref<ISurveyObject> object;
    Put put;
  };
  struct Given {
    const Value* its;
    operator double() const { return its->stored * its->unit; }  // as it is by then
  };
  struct Segment {
    Ref<ICOGOSimpleMeas> measured;
    Given azimuth, length;
  };
  struct Computed {
    std::u16string name;  // in the log, where it isn't a known point
    std::vector<std::string> points;
    Solve solve;
  };

  std::deque<Value> values;        // NaN: not measured
  std::vector<Computed> computed;  // each from those before it
  std::map<std::string, Ref<IKVPoint>> points;
  std::map<std::string, Vec> places;

  Vec At(const std::string& point) const { return places.at(point); }
  Ref<IKVPoint> Find(const std::string& name) {  // null without a name
    if (!name.empty() && !points[name]) points[name] = NewPoint(os::FromUtf8(name).c_str());
    return points[name];
  }
  Ref<ISurveyPoint> Point(const std::string& name) { return Find(name).As<ISurveyPoint>(); }
  template <class I>
  Given Keep(const std::string& name, const Ref<I>& measured, int32_t field, double stored, double unit = 1) {
    const auto object = measured.template As<ISurveyObject>();
    const auto put = [=](VARIANT value) { return object->put_Value(field, value); };
    return {&values.emplace_back(name, stored, unit, object, put)};
  }
  Segment Line(const std::string& from, const std::string& to, double gons, double length) {
    const auto line = Measure(Find(from), Find(to), gons, length);
    const std::string name = from + " to " + to;
    return {line, Keep(name + ", direction", line, voskSurveyCOGOSimpleMeasDir, gons, kGon),
            Keep(name + ", length", line, voskSurveyCOGOSimpleMeasLength, length)};
  }
  void AddKnown(const std::string& name, Vec at) {
    points[name] = NewPoint(os::FromUtf8(name).c_str(), at.x, at.y);
    places[name] = at;
    const Ref<IKVCoordinate> place = CurrentOf(points[name]);
    const auto object = place.As<ISurveyObject>();
    const Put putX = [=](VARIANT value) { return place->put_Easting(value); },
              putY = [=](VARIANT value) { return place->put_Northing(value); };
    const Given x{&values.emplace_back(name + ", easting", at.x, 1, object, putX)},
        y{&values.emplace_back(name + ", northing", at.y, 1, object, putY)};
    computed.push_back({os::FromUtf8(name), {name}, [=](auto) { return Vec{x, y}; }});
  }
  template <class I>
  void Add(const Ref<I>& computation, const std::vector<std::string>& placed, const Solve& solve) {
    String name;
    EXPECT_EQ(computation.template As<ISurveyObject>()->Store(), S_OK);
    computation.template As<ISurveyObjectName>()->get_ObjectName(name.Out());
    for (std::size_t i = 0; i < placed.size(); ++i) places[placed[i]] = solve(i);
    computed.push_back({name.str(), placed, solve});
  }

  // ---- constructions

  void AddPolar(const std::string& from, const std::string& to, double gons, double length) {
    const auto its = NewComputation<ICOGODirDist>(u"COGO_DirDist");
    const Segment line = Line(from, to, gons, length);
    EXPECT_EQ(its->put_DirectionDistance(line.measured), S_OK);
    Add(its, {to}, [=, this](auto) { return Polar(At(from), line.azimuth, line.length); });
  }
  void AddDeflection() {
    const auto its = NewComputation<ICOGODeflAngleDist>(u"COGO_DeflAngleDist");
    const Segment reference = Line("B", "deflection", 350, kNone), line = Line("B", "deflection", kNone, 60);
    const auto both = Combine(reference.measured, line.measured, 30);
    const Given angle = Keep("deflection, angle", both, voskSurveyCOGOCompositeMeasAngle, 30, kGon);
    EXPECT_EQ(its->put_DeflectionAngle(both), S_OK);
    Add(its, {"deflection"},
        [=, this](auto) { return Polar(At("B"), reference.azimuth + angle, line.length); });
  }
  void AddDifference() {
    const auto its = NewComputation<ICOGODeltaXY>(u"COGO_DeltaXY");
    const auto line =
        Measure(Find("polar"), Find("difference"), kNone, 15, 25, voskSurveyCOGOMeasurementVector);
    const Given x = Keep("difference, east", line, voskSurveyCOGOSimpleMeasLength, 15),
                y = Keep("difference, north", line, voskSurveyCOGOSimpleMeasOrthoOffset, 25);
    EXPECT_EQ(its->put_DeltaXY(line), S_OK);
    Add(its, {"difference"}, [=, this](auto) { return At("polar") + Vec{x, y}; });
  }
  void AddCrossing() {
    const auto its = NewComputation<ICOGODirDirInter>(u"COGO_DirDirInter");
    const Segment first = Line("A", "", 45, kNone), second = Line("C", "", 290, kNone);
    const auto parallel = [&](const Segment& line, double gons, double offset) {
      return Combine(line.measured, Measure(nullptr, Find("crossing"), gons, kNone), kNone, offset);
    };
    const auto one = parallel(first, 45, 2), other = parallel(second, 290, -1.5);
    const Given aside = Keep("crossing, offset from A", one, voskSurveyCOGOCompositeMeasDist, 2),
                otherAside = Keep("crossing, offset from C", other, voskSurveyCOGOCompositeMeasDist, -1.5);
    EXPECT_EQ(its->put_UseOffset(VARIANT_TRUE), S_OK);
    EXPECT_EQ(its->put_FirstDirection(one), S_OK);
    EXPECT_EQ(its->put_SecondDirection(other), S_OK);
    Add(its, {"crossing"}, [=, this](auto) {
      return *common::Intersect({At("A"), first.azimuth, aside}, {At("C"), second.azimuth, otherAside});
    });
  }
  void AddReach() {
    const auto its = NewComputation<ICOGODirDistInter>(u"COGO_DirDistInter");
    const Segment ray = Line("polar", "reach", 95, kNone), circle = Line("B", "reach", kNone, 150);
    EXPECT_EQ(its->put_Direction(ray.measured), S_OK);
    EXPECT_EQ(its->put_Distance(circle.measured), S_OK);
    Add(its, {"reach"}, [=, this](auto) {
      return common::IntersectCircle({At("polar"), ray.azimuth}, At("B"), circle.length).at(0);
    });
  }
  void AddCircles() {
    const auto its = NewComputation<ICOGODistDistInter>(u"COGO_DistDistInter");
    const Segment first = Line("polar", "circles", kNone, 90), second = Line("D", "circles", kNone, 100);
    EXPECT_EQ(its->put_FirstDistance(first.measured), S_OK);
    EXPECT_EQ(its->put_SecondDistance(second.measured), S_OK);
    Add(its, {"circles"}, [=, this](auto) {
      return common::IntersectCircles(At("polar"), first.length, At("D"), second.length).at(1);
    });
  }
  void AddFillet() {
    const auto its = NewComputation<ICOGOFilletCurve>(u"COGO_FilletCurve");
    const Segment first = Line("A", "begin", 20, kNone), second = Line("C", "end", 310, kNone),
                  radius = Line("", "begin", kNone, 20);
    EXPECT_EQ(its->SetFirstSegments(first.measured, radius.measured), S_OK);
    EXPECT_EQ(its->SetSecondSegments(second.measured, Measure(nullptr, Find("end"), kNone, 20)), S_OK);
    Add(its, {"begin", "end"}, [=, this](std::size_t point) {
      const auto arc = common::FitFillet({At("A"), first.azimuth}, {At("C"), second.azimuth}, radius.length);
      return point ? arc->second : arc->first;
    });
  }
  // To the right; by the direction of its tangent, its radius and its angle, which comes back.
  Given AddCurve(const std::string& from, const std::string& to, double gons) {
    const auto its = NewComputation<ICOGOCircularCurve>(u"COGO_CircularCurve");
    const Segment tangent = Line(from, "", gons, kNone), radius = Line(from, "", kNone, 100);
    const auto both =
        Combine(Measure(nullptr, Find(from), kNone, kNone), Measure(nullptr, Find(to), kNone, kNone), 50);
    const Given angle = Keep(to + ", angle", both, voskSurveyCOGOCompositeMeasAngle, 50, kGon);
    EXPECT_EQ(its->SetReferenceDirection(voskSurveyCOGOCircularCurveRefDirTangent, tangent.measured), S_OK);
    EXPECT_EQ(its->SetRadius(voskSurveyCOGOCircularCurveParam1, radius.measured), S_OK);
    EXPECT_EQ(its->SetCenterAngle(voskSurveyCOGOCircularCurveParam2, both, VARIANT_FALSE), S_OK);
    EXPECT_EQ(its->put_Solution(voskSurveyCOGOCircularCurveRightSolution), S_OK);
    Add(its, {to}, [=, this](auto) {
      return Polar(At(from), tangent.azimuth + angle / 2, 2 * radius.length * std::sin(angle / 2));
    });
    return angle;
  }

  // ---- stations, 2 m to the right of a line that was picked through these points

  void AddStations(const std::string& name, const std::vector<std::string>& corners,
                   const std::vector<double>& steps, const std::function<Way()>& way) {
    const auto its = NewComputation<ICOGOStationAndOffset>(u"COGO_StationOffset");
    const auto line = New<IHostPolyline>(CLSID_HostPolyline);
    std::vector<common::VertexID> ids;
    std::vector<std::string> stations;
    std::vector<Given> lengths;
    const auto place = [](Vec at) {
      const auto point = New<IHostPoint>(CLSID_HostPoint);
      EXPECT_EQ(point->PutCoords(at.x, at.y), S_OK);
      return point;
    };
    for (const Part& part : way()) {
      const auto segment = New<IHostSegment>(part.angle ? CLSID_HostCircularArc : CLSID_HostLineSegment);
      if (const auto arc = segment.As<IHostCircularArcConstruction>()) {
        arc->ConstructThreePoints(place(part.from), place(part.At(part.length() / 2, 0)), place(part.to));
      } else {
        segment.As<IHostLineSegment>()->PutCoords(place(part.from), place(part.to));
      }
      EXPECT_EQ(line.As<IHostCurve>()->AddSegment(segment), S_OK);
    }
    for (const std::string& corner : corners) {
      common::VertexID& linked = ids.emplace_back(static_cast<int32_t>(ids.size()), 0);
      EXPECT_EQ(Point(corner)->get_UniqueID(&linked.id), S_OK);
    }
    EXPECT_EQ(common::PutVertexIDs(line, ids), S_OK);
    EXPECT_EQ(its->put_FromPoint(Point(corners.front())), S_OK);
    EXPECT_EQ(its->put_ToPoint(Point(corners.back())), S_OK);
    EXPECT_EQ(its->put_StationingLine(line), S_OK);
    EXPECT_EQ(its->put_Type(voskSurveyCOGOStationAndOffsetVariableDist), S_OK);
    for (const double step : steps) {
      stations.push_back(name + std::to_string(stations.size() + 1));
      const Segment segment = Line("", stations.back(), kNone, step);
      lengths.push_back(segment.length);
      EXPECT_EQ(its->AddSegment(-1, voskSurveyCOGOStationAndOffestSegmentDist,
                                Variant(segment.measured.As<IUnknown>().get()), Variant(2.),
                                Point(stations.back())),
                S_OK);
    }
    Add(its, stations, [=](std::size_t point) {
      double along = 0;
      for (std::size_t i = 0; i <= point; ++i) along += lengths[i];
      const Way parts = way();
      auto part = parts.begin();
      for (; along > part->length(); ++part) along -= part->length();
      return part->At(along, 2);
    });
  }

  // ---- traverses from C over two points to F: by bearings, or by angles that count from D

  void AddTraverse(const std::string& name, bool byAngles) {
    const auto its = NewComputation<ICOGOTraverse>(u"COGO_Traverse");
    const std::vector<std::string> stations = {name + "1", name + "2"};
    std::vector<std::pair<double, Given>> way;  // bearings or angles, and lengths
    double back = Azimuth(At("C"), At("D"));
    Vec from = At("C");
    EXPECT_EQ(its->put_Name(String(os::FromUtf8(name)).get()), S_OK);
    EXPECT_EQ(its->put_TraverseType(byAngles ? voskSurveyCOGOTraverseTypeAngleRight
                                             : voskSurveyCOGOTraverseTypeBearing),
              S_OK);
    EXPECT_EQ(its->put_AdjustmentMethod(voskSurveyCOGOTraverseAdjustCompass), S_OK);
    EXPECT_EQ(its->put_StartPoint(Point("C")), S_OK);
    EXPECT_EQ(its->put_EndPoint(Point("F")), S_OK);
    if (byAngles) {
      const auto sight = Measure(Find("C"), Find("D"), back / kGon, kNone).As<ISimpleMeasurement>();
      EXPECT_EQ(its->put_BacksightMeasurement(sight), S_OK);
    }
    for (const auto& [to, at] :
         {std::pair(stations[0], Vec{1400, 2260}), {stations[1], {1500, 2240}}, {"F", At("F")}}) {
      const double angle = Azimuth(from, at) - (byAngles ? back : 0);
      const Segment line = Line("", to, kNone, Distance(from, at));
      Ref<ICOGOTraverseMeasurementSequence> legs;
      Ref<ICOGOTraverseMeasurement> leg;
      EXPECT_EQ(its->get_MeasSequence(legs.Out()), S_OK);
      EXPECT_EQ(legs->NewMeasurement(-1, leg.Out()), S_OK);
      EXPECT_EQ(leg->put_ToPoint(Point(to)), S_OK);
      EXPECT_EQ(leg->put_MeasurementType(voskSurveyCOGOTraverseMeasTypeTraverse), S_OK);
      EXPECT_EQ(leg->put_RefDirectionType(voskSurveyCOGOTraverseRefDirTypeST), S_OK);
      EXPECT_EQ(leg->SetMeasurement1(voskSurveyCOGOTraverseCurveTypeDI, line.measured), S_OK);
      EXPECT_EQ(leg->put_RefAngle(Variant(angle)), S_OK);
      EXPECT_EQ(leg->Compute(), S_OK);
      EXPECT_EQ(leg->Store(nullptr), S_OK);
      EXPECT_EQ(its.As<ISurveyObject>()->Store(), S_OK);
      way.emplace_back(angle, line.length);
      back = Azimuth(at, from);
      from = at;
    }
    Add(its, stations, [=, this](std::size_t point) {  // its closure is shared out by the lengths
      double azimuth = Azimuth(At("D"), At("C")), length = 0, reached = 0;
      Vec end = At("C"), station;
      for (std::size_t i = 0; i < way.size(); ++i) {
        azimuth = way[i].first + (byAngles ? azimuth + 2 * kRight : 0);
        length += way[i].second;
        end = Polar(end, azimuth, way[i].second);
        if (i != point) continue;
        station = end;
        reached = length;
      }
      return station + (At("F") - end) * (reached / length);
    });
  }

  // ---- all of it

  Corrections() {
    StartEditing();
    driver.Idle();
    AddKnown("A", {1000, 2000});
    AddKnown("B", {1300, 2000});
    AddKnown("C", {1300, 2200});
    AddKnown("D", {1000, 2200});
    AddKnown("E", {1600, 2100});
    AddKnown("F", {1600, 2300});
    AddPolar("A", "polar", 40, 80);
    AddDeflection();
    AddDifference();
    AddCrossing();
    AddReach();
    AddCircles();
    AddFillet();
    const Given turn = AddCurve("B", "curve", 100), bend = AddCurve("difference", "bend", 80);
    AddStations("wall", {"A", "B"}, {90, 100}, [this] { return Way{{At("A"), At("B")}}; });
    AddStations("arc", {"B", "curve"}, {20, 30}, [=, this] { return Way{{At("B"), At("curve"), turn}}; });
    AddStations("road", {"A", "difference", "bend", "E"}, {50, 100, 200}, [=, this] {
      return Way{{At("A"), At("difference")}, {At("difference"), At("bend"), bend}, {At("bend"), At("E")}};
    });
    AddTraverse("bearing", false);
    AddTraverse("angle", true);
    AddPolar("road3", "after road", 10, 30);
    AddPolar("bearing2", "after traverse", 10, 30);
  }
  // Returns the points that lie elsewhere without a word. What rests on such a point has to fit it.
  std::string Compute() {
    constexpr double kRounding = 0.0005;
    std::set<std::u16string> told;
    std::u16string last;
    std::string elsewhere;
    EXPECT_EQ(ComputationRun(editor, network, benchwise().log().cancel()).All(), S_OK);
    driver.Idle();
    for (const LogLine& line : benchwise().log().lines()) {
      if (line.computation) {
        last = line.text.substr(0, line.text.find(u": "));
      } else if (!line.text.starts_with(u'-')) {
        told.insert(last);
      }
    }
    for (const Computed& each : computed) {
      for (std::size_t i = 0; i < each.points.size(); ++i) {
        const Ref<IKVCoordinate> current = CurrentOf(Find(each.points[i]));
        const Vec is = {Number(current, &ISurveyCoordinate::get_Easting),
                        Number(current, &ISurveyCoordinate::get_Northing)};
        const double by = Distance(is, each.solve(i));
        if (by > kRounding && !told.contains(each.name))
          elsewhere += each.points[i] + " by " + std::to_string(by) + " m; ";
        places[each.points[i]] = is;
      }
    }
    return elsewhere;
  }
};

TEST_F(Corrections, AreFollowedOrTold) {
  constexpr double kBy = 0.3;
  EXPECT_EQ(Compute(), "");
  for (Value& value : values) {
    if (std::isnan(value.stored)) continue;
    value.stored += kBy;
    const auto correct = [&](ISurveyEditorSketch* sketch) -> HRESULT {
      RETURN_IF_FAILED(value.put(Variant(value.stored)));
      return sketch->StoreObject(value.object);
    };
    EXPECT_EQ(common::EditObjects(editor, u"Correct", correct), S_OK);
    EXPECT_EQ(Compute(), "") << value.name;
    value.stored -= kBy;
    while (!Steps().ends_with(u"|Correct")) ASSERT_EQ(application->document().operations().Undo(), S_OK);
  }
}

}  // namespace
}  // namespace calcweb

// Whatever people correct, all that was computed from it lies where plain geometry has it after one "Compute
// Survey Network", or the log tells about it. A new computation is one more row in the constructor.
#include <memory>
#include <set>

#include "calcweb/runs/computation_run.h"
#include "calcweb/testing/network_test.h"
#include "common/constructions/constructions.h"
#include "common/editing/feature_vertices.h"
#include "common/packages/computation_settings.h"
#include "common/packages/find_class.h"
#include "common/tool_forms/testing/world.h"
#include "linework/testing/cogo_computations.h"
#include "stationwork/testing/station_dataset.h"

namespace calcweb {
namespace {

using common::Azimuth, common::Distance, common::Polar;
using editor_testing::Place, editor_testing::Vec, editor_testing::World;

// All angles in this code are radians, while the measurements hold gons; kGon converts, and a full
// circle is 4 * kRight.
constexpr double kRight = 100 * kGon;

// By how many metres places miss something that was measured.
using Misfits = std::function<std::vector<double>()>;

// The way to where the squares of the misfits are least, if nothing else moves.
double WayOf(double* coordinate, const std::vector<Misfits>& all) {
  // One Gauss-Newton step in a single coordinate, with slopes taken from a nudge of 1 mm. For a
  // lone misfit x - 5 at x = 5.3 the slope is 1 and the sum 0.3, so the way is -0.3. Where the
  // squares are already least the way is 0, and it is also 0 if no misfit depends on the
  // coordinate.
  constexpr double kStep = 1e-3;
  double squares = 0, sum = 0;
  for (const Misfits& misfits : all) {
    // The misfits take no arguments but look the coordinate up where it is stored, so it has to be
    // nudged in place and put back. Both calls must give their values in the same order, as they
    // are compared by index.
    const std::vector<double> now = misfits();
    *coordinate += kStep;
    const std::vector<double> then = misfits();
    *coordinate -= kStep;
    for (std::size_t i = 0; i < now.size(); ++i) {
      const double slope = (then[i] - now[i]) / kStep;
      squares += slope * slope;
      sum += slope * now[i];
    }
  }
  return squares > 0 ? -sum / squares : 0;
}

// What total stations place, in the order of the rows.
const std::map<std::string, Place> kNewPoints = {
    {"oriented", {75, 80, 101}},   {"free", {150, 100, 100}},      {"beside free", {195, 150, 100}},
    {"traverse1", {315, 90, 101}}, {"traverse2", {450, 160, 100}}, {"after traverse", {495, 0, 101}},
    {"network1", {120, 260, 101}}, {"network2", {255, 290, 100}},  {"after network", {150, 330, 100}},
    {"after free", {225, 80, 101}}};

// Of a line; with an angle it is an arc to the right.
struct Part {
  // The initialisers rely on the order of declaration: chord needs both ends, length needs angle
  // and chord. The length of an arc is its radius times its angle: 50 gon over a chord of 76.54 m
  // mean a radius of 100 m and a length of 78.54 m. The ends must differ, since At divides by the
  // length.
  Vec from, to;
  double angle = 0, chord = Distance(from, to),
         length = angle ? chord / 2 / std::sin(angle / 2) * angle : chord;

  Vec At(double along, double aside) const {  // to the right
    // The heading is the tangent at that place: it starts half the angle to the left of the chord
    // and turns right along the way. The straight way there from the start points half of what has
    // turned back from this tangent. Without an angle nothing turns and both are the azimuth of
    // the line.
    const double turned = along / length * angle, heading = Azimuth(from, to) - angle / 2 + turned;
    const double reached = angle ? 2 * length / angle * std::sin(turned / 2) : along;
    return Polar(Polar(from, heading - turned / 2, reached), heading + kRight, aside);
  }
};

struct Crew : station_testing::StationDataset {  // with a total station
  using StationDataset::StationDataset;
  // GoogleTest leaves TestBody pure virtual. The empty body lets this fixture be an ordinary
  // member of Corrections.
  void TestBody() override {}
};

// The constructor builds a chain of computations and notes for each, as misfits, what its results
// have to fulfil. The tests correct something, and Faults runs the network and weighs the new
// places against these misfits. As the misfits read measurements and places anew at each call, a
// correction changes what is expected along with what is computed. Bases are built in the order
// listed, so World gets an object whose other two bases already stand.
struct Corrections : Traverses, editor_testing::RunningEditor, World {
  struct Computed {
    Ref<ISurveyObject> computation;
    std::vector<std::string> points;
    std::vector<Misfits> misfits;
    // Shared with the misfits of the same setup: Faults writes the orientation here, and the
    // misfits see it through their own copy of the pointer.
    std::vector<std::shared_ptr<double>> circles;  // of total stations, where they begin
  };
  using Line = Ref<ICOGOSimpleMeas>;
  using Angle = Ref<ICOGOCompositeMeas>;
  struct Corner {
    // As this constructor is implicit, a list of corners can mix plain names, for straight parts,
    // with pairs of a name and an angle, for arcs.
    Corner(const char* name, const Angle& turn = {}) : point(name), turn(turn) {}
    std::string point;
    Angle turn;  // of an arc that leads there
  };

  std::vector<Computed> computed;  // each from those before it
  // Collects the misfits and circles of the computation that is being built until Add moves it to
  // computed. Whatever is expected of a computation must therefore be noted before its Add, or it
  // counts for the one after it.
  Computed next;
  Ref<ISimpleMeasurement> backsight;  // its direction follows from the points
  Crew crew{*this};
  Ref<IComputationNetworkAnalyst> network;
  double scale = 1, rotation = 0;  // of the project, for what is measured

  static void Do(std::initializer_list<HRESULT> steps) {
    for (const HRESULT result : steps) EXPECT_EQ(result, S_OK);
  }
  template <class I>
  void Add(const Ref<I>& computation, const std::vector<std::string>& points,
           std::initializer_list<HRESULT> steps = {}) {
    // The steps were arguments and have run by now, from left to right; only their results are
    // checked here. Calls of Lead or Parallel among them have thus put their misfits into next
    // before it is handed over below.
    Do(steps);
    next.computation = computation.template As<ISurveyObject>();
    Do({next.computation->Store()});
    next.points = points;
    // Makes an entry for points that have none, because At throws for an unknown name. Places that
    // Observe or AddTraverse have set already stay as they are.
    for (const std::string& point : points) places.try_emplace(point);
    computed.push_back(std::exchange(next, {}));
  }

  // ---- what the next computation rests on

  template <class I>
  static double Read(const Ref<I>& measured, int32_t field) {
    // Fields that hold no double, such as a direction that was not given, come back as kNone.
    Variant value;
    measured.template As<ISurveyObject>()->get_Value(field, value.Out());
    return value.vt == VT_R8 ? value.dblVal : kNone;
  }
  static double DirectionOf(const Line& line) { return Read(line, voskSurveyCOGOSimpleMeasDir) * kGon; }
  static double LengthOf(const Line& line) { return Read(line, voskSurveyCOGOSimpleMeasLength); }
  static double AngleOf(const Angle& angle) { return Read(angle, voskSurveyCOGOCompositeMeasAngle) * kGon; }
  // The project's settings count for constructions, fillets and traverses.
  double OnMap(const Line& line) const { return LengthOf(line) * scale; }
  double Turned(const Line& line) const { return DirectionOf(line) + rotation; }
  Vec At(const std::string& point) const { return places.at(point); }
  void Expect(const Misfits& misfits) { next.misfits.push_back(misfits); }
  void Lies(const std::string& point, const std::function<Vec()>& place) {
    // The place comes as a function, not as a value, so that it follows later corrections of the
    // points and measurements it is made from.
    Expect([=, this] {
      const Vec off = At(point) - place();
      return std::vector{off.x, off.y};
    });
  }
  void LiesBeside(const std::string& point, const std::string& from, const Line& line,
                  const Angle& parallel = {}) {
    // The misfit is how far the point lies to the right of the line, less the offset. With a
    // direction of 100 gon, which is along x, a point 3 m lower in y gives +3. The distance along
    // the line does not matter, so a second condition has to settle that.
    Expect([=, this] {
      const Vec way = At(point) - At(from);
      const double by = parallel ? Read(parallel, voskSurveyCOGOCompositeMeasDist) * scale : 0;
      return std::vector{way.x * std::cos(Turned(line)) - way.y * std::sin(Turned(line)) - by};
    });
  }
  // Leads there; without a direction, or without a length.
  Line Lead(const std::string& from, const std::string& to, double gons, double length) {
    // Each value that is given adds one condition, and kNone adds none. With both, the point is
    // settled; with one, the caller needs another Lead to the same point, as the intersections
    // have.
    const Line line = Measure(Mark(from), Mark(to), gons, length);
    if (!std::isnan(gons)) LiesBeside(to, from, line);
    if (!std::isnan(length))
      Expect([=, this] { return std::vector{Distance(At(from), At(to)) - OnMap(line)}; });
    return line;
  }

  // ---- constructions

  void AddPolar(const std::string& from, const std::string& to, double gons, double length) {
    const auto its = NewComputation<ICOGODirDist>(u"COGO_DirDist");
    Add(its, {to}, {its->put_DirectionDistance(Lead(from, to, gons, length))});
  }
  Angle Parallel(const std::string& from, const std::string& to, double gons, double offset) {
    // The two measurements name one point each, the start and the target, and the offset belongs
    // to their combination. A positive offset lies to the right: LiesBeside subtracts it from the
    // distance to that side.
    const Line line = Measure(Mark(from), nullptr, gons, kNone);
    const Angle both = Combine(line, Measure(nullptr, Mark(to), gons, kNone), kNone, offset);
    LiesBeside(to, from, line, both);
    return both;
  }
  // To the right; by the direction of its tangent, its radius and its angle, which comes back.
  Angle AddCurve(const std::string& from, const std::string& to, double gons) {
    const auto its = NewComputation<ICOGOCircularCurve>(u"COGO_CircularCurve");
    const Line tangent = Measure(Mark(from), nullptr, gons, kNone),
               radius = Measure(Mark(from), nullptr, kNone, 100);
    const Angle angle =
        Combine(Measure(nullptr, Mark(from), kNone, kNone), Measure(nullptr, Mark(to), kNone, kNone), 50);
    // The chord leaves the tangent by half the angle: for 50 gon and a radius of 100 m it is 200 *
    // sin(25 gon) = 76.54 m long. Direction and radius are taken as measured, without the
    // project's rotation and scale, unlike in the constructions.
    Lies(to, [=, this] {
      const double half = AngleOf(angle) / 2;
      return Polar(At(from), DirectionOf(tangent) + half, 2 * LengthOf(radius) * std::sin(half));
    });
    Add(its, {to},
        {its->SetReferenceDirection(voskSurveyCOGOCircularCurveRefDirTangent, tangent),
         its->SetRadius(voskSurveyCOGOCircularCurveParam1, radius),
         its->SetCenterAngle(voskSurveyCOGOCircularCurveParam2, angle, VARIANT_FALSE),
         its->put_Solution(voskSurveyCOGOCircularCurveRightSolution)});
    return angle;
  }

  // ---- stations, 2 m to the right of a line that was picked from corner to corner; round arcs of an angle

  void AddStations(const std::string& name, const std::vector<double>& steps,
                   const std::vector<Corner>& corners) {
    constexpr double kAside = 2;
    const auto its = NewComputation<ICOGOStationAndOffset>(u"COGO_StationOffset");
    const auto line = New<IHostPolyline>(CLSID_HostPolyline);
    // Places count from the corner of the world, but geometry needs full coordinates, so the
    // corner is added.
    const auto place = [&](Vec at) { return geodb::testing::NewPoint(corner.x + at.x, corner.y + at.y); };
    std::vector<common::VertexID> ids(corners.size());
    std::vector<std::string> stations;
    std::vector<Line> lengths;
    // Copies the corners, because the misfits call it long after this method has returned. Ends
    // and angle are read at each call, so the expected line follows its points, though the stored
    // geometry is drawn just once below.
    const auto partTo = [=, this](std::size_t i) {
      const Angle& turn = corners[i].turn;
      return Part{At(corners[i - 1].point), At(corners[i].point), turn ? AngleOf(turn) : 0};
    };
    for (std::size_t i = 0; i < corners.size(); ++i) {
      // The vertex carries its own number and the ID of the survey point it was picked on, which
      // ties the line to points and not just to coordinates.
      ids[i].number = static_cast<int32_t>(i);
      Do({Named(corners[i].point)->get_UniqueID(&ids[i].id)});
      if (i == 0) continue;
      const Part part = partTo(i);
      const auto segment = New<IHostSegment>(part.angle ? CLSID_HostCircularArc : CLSID_HostLineSegment);
      // The interface for constructing arcs tells the two kinds of segment apart. The arc goes
      // through its middle, at half its length, which fixes the side it bends to.
      if (const auto arc = segment.As<IHostCircularArcConstruction>()) {
        arc->ConstructThreePoints(place(part.from), place(part.At(part.length / 2, 0)), place(part.to));
      } else {
        segment.As<IHostLineSegment>()->PutCoords(place(part.from), place(part.to));
      }
      Do({line.As<IHostCurve>()->AddSegment(segment)});
    }
    // The steps run in this order, so the line has its vertex IDs before the computation receives
    // it.
    Do({common::PutVertexIDs(line, ids), its->put_FromPoint(Named(corners.front().point)),
        its->put_ToPoint(Named(corners.back().point)), its->put_StationingLine(line),
        its->put_Type(voskSurveyCOGOStationAndOffsetVariableDist)});
    for (const double step : steps) {
      // The number is taken before the name is added, so the first station ends in 1. The
      // constructor relies on this when it goes on from "road3".
      const std::string& station = stations.emplace_back(name + std::to_string(stations.size() + 1));
      lengths.push_back(Measure(nullptr, Mark(station), kNone, step));
      Do({its->AddSegment(-1, voskSurveyCOGOStationAndOffestSegmentDist,
                          Variant(lengths.back().As<IUnknown>().get()), Variant(kAside), Named(station))});
      // Each distance counts from the station before, so the way along is the sum of all so far:
      // steps of 50, 100 and 200 put the third station at 350 m. The lambda copies lengths as
      // filled up to now, hence the last one is this station's own and also gives its offset. What
      // exceeds a part is carried into the next one. The steps must end within the line, since
      // nothing else stops the index.
      Lies(station, [=, this] {
        double along = 0;
        std::size_t i = 1;
        for (const Line& length : lengths) along += LengthOf(length);
        for (; along > partTo(i).length; ++i) along -= partTo(i).length;
        return partTo(i).At(along, Read(lengths.back(), voskSurveyCOGOSimpleMeasOrthoOffset));
      });
    }
    Add(its, stations);
  }

  // ---- traverses from the north to the northeast: by bearings, or by angles that count from the northwest

  void AddTraverse(const std::string& name, bool byAngles) {
    const std::vector<std::string> points = {"north", name + "1", name + "2", "northeast"};
    const auto its = Begin(
        Mark("north"), byAngles ? voskSurveyCOGOTraverseTypeAngleRight : voskSurveyCOGOTraverseTypeBearing,
        voskSurveyCOGOTraverseAdjustCompass);
    Do({its->put_Name(String(os::FromUtf8(name)).get()), its->put_EndPoint(Named("northeast"))});
    // The direction that the angle of the next leg counts from. Bearings count from zero
    // throughout; with angles the first leg starts from the line to the northwest, and the loop
    // below sets it anew after each leg.
    std::function<double()> back = [=, this] { return byAngles ? Azimuth(At("north"), At("northwest")) : 0; };
    if (byAngles) {
      backsight = Measure(Mark("north"), Mark("northwest"), back() / kGon, kNone).As<ISimpleMeasurement>();
      Do({its->put_BacksightMeasurement(backsight)});
    }
    // Rough places, used to make up bearings, angles and lengths that fit together. Faults later
    // replaces them by what was computed.
    places[points[1]] = {400, 260};
    places[points[2]] = {500, 240};
    for (std::size_t i = 1; i < points.size(); ++i) {
      const std::string &from = points[i - 1], &to = points[i];
      const auto leg = [=, this] { return LegOf(its, static_cast<int32_t>(i) - 1); };
      Go(its, Mark(to), (Azimuth(At(from), At(to)) - back()) / kGon, Distance(At(from), At(to)));
      // Captures a copy of back as it is for this leg, before the loop replaces it. The azimuth of
      // the third leg thus calls that of the second, which calls that of the first, and a
      // corrected angle turns all legs after it.
      const auto azimuth = [=, this] {
        return back() + Number(leg(), &ICOGOTraverseMeasurement::get_RefAngle) + (byAngles ? 0 : rotation);
      };
      // Dividing by the root of the length weighs the squares by one over the length, so the least
      // squares spread the closing error in proportion to the legs: 3 cm over legs of 100 m and
      // 200 m become 1 cm and 2 cm.
      Expect([=, this] {
        const double length = Number(leg(), &ICOGOTraverseMeasurement::get_Distance);
        const Vec off = At(to) - Polar(At(from), azimuth(), length);
        return std::vector{off.x / std::sqrt(length), off.y / std::sqrt(length)};  // compass rule
      });
      // Seen from the next point, the one before lies in the opposite direction, half a circle
      // further.
      if (byAngles) back = [=] { return azimuth() + 2 * kRight; };
    }
    Add(its, {points[1], points[2]});
  }

  // ---- total stations with their targets. What has a place already is known, but for one that is checked.

  void Observe(const char16_t* kind,
               const std::vector<std::pair<std::string, std::vector<std::string>>>& stations,
               int16_t method = 0, const std::string& checked = "") {
    constexpr double kInstrument = 1.5, kRod = 1.3, kBegin = -37 * kGon;
    // Grows with the square of the length: 0.7 mm at 100 m, but 6 mm at 300 m. That is more than
    // the millimetre Faults allows, so both the made-up sights and the misfits take it into
    // account.
    constexpr auto fall = [](double length) { return length * length * 0.87 / 2 / 6371000; };  // of the Earth
    const bool isTraverse = kind == std::u16string_view(u"Tacmo_Traverse");  // spreads heights by lengths
    std::vector<Ref<ITacmoSetup>> setups;
    std::set<std::string> known, made;
    // Sorts the points into results and known ones. A name without a place must be in kNewPoints,
    // or at() throws; it counts as a result, also when it turns up again from another station. The
    // reference that is returned is kept by the misfits, so entries of places may change but must
    // stay where they are.
    const auto placeOf = [&](const std::string& point) -> const Place& {
      const bool isNew = !places.contains(point);
      if (isNew) places[point] = kNewPoints.at(point);
      if (isNew || point == checked) made.insert(point);
      if (!made.contains(point)) known.insert(point);
      return places[point];
    };
    for (const auto& [from, targets] : stations) {
      const Place& here = placeOf(from);
      const auto circle = next.circles.emplace_back(std::make_shared<double>(kBegin));
      const auto setup = setups.emplace_back(crew.NewSetup(Mark(from), kInstrument));
      for (const std::string& to : targets) {
        const Place& there = placeOf(to);
        // The sights are computed from the intended places and so agree with each other. With the
        // circle beginning at -37 gon, a target at an azimuth of 100 gon reads 137. The zenith
        // angle counts from straight up, hence the length comes first in atan2.
        const double length = Distance(here, there),
                     rise = there.height + kRod - here.height - kInstrument - fall(length),
                     zenith = std::atan2(length, rise),
                     direction = std::fmod(Azimuth(here, there) - kBegin, 4 * kRight);
        const auto sight =
            crew.Measure(setup, Mark(to), {direction / kGon, std::hypot(length, rise), zenith / kGon, kRod});
        // Gives three misfits in metres: across the sight, along it and in height. The remainder
        // keeps the difference of directions within half a circle, so 399.99 against 0.01 gon
        // counts as 0.02, which is 3 cm at 100 m. Both places are captured by reference, the
        // measurements are read anew.
        Expect([=, &here, &there] {
          const double length = Distance(here, there),
                       steep = Read(sight, voskSurveyTacmoMeasurementVAngle) * kGon,
                       slope = Read(sight, voskSurveyTacmoMeasurementSlopeDistance),
                       turned = *circle + Read(sight, voskSurveyTacmoMeasurementHzAngle) * kGon,
                       rod = Read(sight, voskSurveyTacmoMeasurementRodHeight),
                       instrument = Read(setup, voskSurveyTacmoSetupInstrumentHeight),
                       rise = there.height + rod - here.height - instrument - fall(length);
          return std::vector{length * std::remainder(Azimuth(here, there) - turned, 4 * kRight),
                             length - slope * std::sin(steep),
                             (rise - slope * std::cos(steep)) / (isTraverse ? std::sqrt(length) : 1)};
        });
      }
    }
    const auto its = crew.NewComputation(kind, setups);
    if (method) {  // both kinds have it there
      Do({its.As<ISurveyObject>()->put_Value(voskSurveyTraverseComputMethod, Variant(method))});
      crew.PutSequence(its, setups);
    }
    if (const auto accuracy = its.As<IAdjustmentSettings>())
      Do({accuracy->put_StdDevSetupCenteringError(kCoarse), accuracy->put_StdDevInstrHeight(kCoarse)});
    // Has to wait until all stations are through, because the set of known points is complete only
    // then.
    for (const std::string& point : known) crew.UseAsKnown(its, {Mark(point)});
    Add(its, {made.begin(), made.end()});
  }

  // ---- all of it

  Corrections() : RunningEditor(NetworkTest::WithOwnServer(dataset)), World(*this, {1000, 2000}) {
    const Ref<ISurvey> control = NewSurvey(u"Control");
    InstallModel(dataset, CLSID_TacmoModel);
    network = Extension<IComputationNetworkAnalyst>(CLSID_Benchwise);
    StartEditing();
    driver.Idle();
    const auto accuracy =
        common::FindSurveyExtension(survey, CLSID_SurveyExtensionTacmoPkg).As<IStdDevInstrumentSetup>();
    Do({accuracy->put_StdDevCentering(kCoarse), accuracy->put_StdDevInstrumentHeight(kCoarse)});
    // Each corner gets a coordinate in the control survey and one in the project, in this order.
    // Faults relies on it when it takes the first as control and the second as its copy.
    for (const auto& [name, at] : editor_testing::kCorners) AddKnown(name, at, {control, survey});

    constexpr char16_t kPolar[] = u"Tacmo_Tacheometry";
    // Must stay the first row: the tests take computed.front() and the sight with ID 1 for this
    // station and its first sight, from southwest to south.
    Observe(kPolar, {{"southwest", {"south", "northwest", "oriented"}}});
    Observe(u"Tacmo_FreeStation", {{"free", {"southwest", "south", "north", "beside free"}}});
    // Somebody has checked a known point, without a mark in "Orientation".
    Observe(kPolar, {{"south", {"southwest", "southeast"}}}, 0, "southeast");
    Observe(u"Tacmo_Traverse",
            {{"south", {"southwest", "traverse1"}},
             {"traverse1", {"south", "traverse2"}},
             {"traverse2", {"traverse1", "southeast"}},
             {"southeast", {"traverse2", "north"}}},
            voskSurveyTraverseLeastSquaresAdjustement);
    Observe(u"Tacmo_Adjustment",
            {{"northwest", {"north", "network1", "network2"}},
             {"network1", {"north", "northwest", "network2"}},
             {"network2", {"north", "northwest", "network1"}}},
            voskSurveyAdjCompAbsolutlyConstraint);
    // This row and the next two set up on results of the rows above, so that errors and
    // corrections have to pass from one computation to another.
    Observe(kPolar, {{"traverse2", {"north", "after traverse"}}});
    Observe(kPolar, {{"network1", {"north", "after network"}}});
    Observe(kPolar, {{"free", {"northwest", "after free"}}});
    AddPolar("southwest", "polar", 40, 80);
    const auto turned = NewComputation<ICOGODeflAngleDist>(u"COGO_DeflAngleDist");
    const Line reference = Measure(Mark("south"), Mark("turned"), 350, kNone),
               leg = Measure(Mark("south"), Mark("turned"), kNone, 60);
    const Angle angle = Combine(reference, leg, 30);
    Lies("turned", [=, this] { return Polar(At("south"), Turned(reference) + AngleOf(angle), OnMap(leg)); });
    Add(turned, {"turned"}, {turned->put_DeflectionAngle(angle)});
    const auto moved = NewComputation<ICOGODeltaXY>(u"COGO_DeltaXY");
    // The two numbers are steps in x and y, 15 and 25 m. The expectation below scales them but
    // does not turn them, as there is no direction in it.
    const Line way = Measure(Mark("polar"), Mark("moved"), kNone, 15, 25, voskSurveyCOGOMeasurementVector);
    Lies("moved", [=, this] {
      return At("polar") + Vec{OnMap(way), Read(way, voskSurveyCOGOSimpleMeasOrthoOffset) * scale};
    });
    Add(moved, {"moved"}, {moved->put_DeltaXY(way)});
    const auto crossing = NewComputation<ICOGODirDirInter>(u"COGO_DirDirInter");
    // The point lies 2 m to the right of one line and 1.5 m to the left of the other; the two
    // conditions from Parallel settle it.
    Add(crossing, {"crossing"},
        {crossing->put_UseOffset(VARIANT_TRUE),
         crossing->put_FirstDirection(Parallel("southwest", "crossing", 45, 2)),
         crossing->put_SecondDirection(Parallel("north", "crossing", 290, -1.5))});
    const auto reach = NewComputation<ICOGODirDistInter>(u"COGO_DirDistInter");
    Add(reach, {"reach"},
        {reach->put_Direction(Lead("polar", "reach", 95, kNone)),
         reach->put_Distance(Lead("south", "reach", kNone, 150))});
    // Two circles cross twice, and the misfits vanish at either crossing, so they do not say which
    // one the computation has to choose.
    const auto circles = NewComputation<ICOGODistDistInter>(u"COGO_DistDistInter");
    Add(circles, {"circles"},
        {circles->put_FirstDistance(Lead("polar", "circles", kNone, 90)),
         circles->put_SecondDistance(Lead("northwest", "circles", kNone, 100))});
    const auto fillet = NewComputation<ICOGOFilletCurve>(u"COGO_FilletCurve");
    const Line in = Lead("southwest", "begin", 20, kNone), out = Lead("north", "end", 310, kNone),
               radius = Measure(nullptr, Mark("begin"), kNone, 20);
    // The outgoing line is measured from north back towards the curve, so the way runs against it:
    // 310 gon are travelled as 110, and the curve turns from 20 to 110 gon. The end thus lies from
    // the centre at the measured direction plus a right angle.
    Lies("end", [=, this] {
      const Vec centre = Polar(At("begin"), Turned(in) + kRight, OnMap(radius));
      return Polar(centre, Turned(out) + kRight, OnMap(radius));
    });
    Add(fillet, {"begin", "end"},
        {fillet->SetFirstSegments(in, radius),
         fillet->SetSecondSegments(out, Measure(nullptr, Mark("end"), kNone, 20))});
    const Angle turn = AddCurve("south", "curve", 100), bend = AddCurve("moved", "bend", 80);
    // Besides checking all rows so far, this run fills places with the computed coordinates.
    // Constructed points have just an empty entry before, and AddStations would draw its lines
    // through those.
    EXPECT_EQ(Faults(), "");  // lines are picked where their corners are now
    AddStations("wall", {90, 100}, {"southwest", "south"});
    AddStations("arc", {20, 30}, {"south", {"curve", turn}});
    AddStations("road", {50, 100, 200}, {"southwest", "moved", {"bend", bend}, "northeast"});
    // Has to stay the fourth row from the end, where a test looks for the traverse by bearings.
    // New rows belong above it.
    AddTraverse("bearing", false);
    AddTraverse("angle", true);
    AddPolar("road3", "after road", 10, 30);
    AddPolar("bearing2", "after bearing", 10, 30);
  }

  // What neither lies where it belongs nor is told, and what is told though it is right.
  std::string Faults() {
    constexpr double kSame = 0.001, kMoved = 0.01;
    NetworkExtension& own = static_cast<NetworkExtension&>(*network);
    // Holds the computations that the log has a remark on. Their results may lie off, because
    // somebody has been told.
    std::set<std::pair<int32_t, int32_t>> remarked;  // computations
    std::pair<int32_t, int32_t> last;
    std::string log, faults;
    EXPECT_EQ(ComputationRun(editor, network, own.log().cancel()).All(), S_OK);
    driver.Idle();
    for (const LogLine& line : own.log().lines()) {
      const std::string text = os::ToUtf8(line.text);
      log += text + '\n';
      // A line that names a computation opens its part of the log, and the remarks after it belong
      // to that one. Remarks on known points close that part, so that they excuse no wrong result,
      // and lines that begin with a dash do not count as remarks.
      if (line.computation) {
        last = {line.computation->classId, line.computation->id};
      } else if (text.find(" had a coordinate") != text.npos || text.find("\"Control\"") != text.npos) {
        last = {};  // on a known point, not on the results
      } else if (!text.starts_with('-')) {
        remarked.insert(last);
      }
    }
    // Wrong both ways: a gap above the limit that is not told, and a remark without such a gap. A
    // corner moved by 0.3, 0.2 and -0.03 m is 0.36 m off and has to be told.
    const auto expect = [&](Place a, Place b, double limit, const std::string& remark) {
      const bool isTold = log.find(remark) != log.npos;
      if (isTold != (std::hypot(a.x - b.x, a.y - b.y, a.height - b.height) > limit))
        faults += (isTold ? "told: " : "not told: ") + remark + '\n';
    };
    // Must come before any check, since the misfits read these entries.
    for (auto& [name, place] : places) place = PlaceOf(CurrentOf(Mark(name)));
    for (const auto& [name, coordinates] : given) {
      const Place control = PlaceOf(coordinates[0]), copy = PlaceOf(coordinates[1]);
      expect(copy, control, kSame, name + " lies ");
      expect(copy, places[name], kMoved, name + " had a coordinate");
    }
    for (const auto& [computation, points, misfits, circles] : computed) {
      const auto its = common::GetSurveyObjectIDs(computation);
      // The circles go first because the misfits of the points depend on them. Those misfits are
      // linear in where a circle begins, and each circle concerns its own setup alone, so one step
      // is enough. The value is kept for the next run.
      for (const auto& circle : circles) *circle += WayOf(circle.get(), misfits);
      for (const std::string& point : points) {
        Place& at = places[point];
        // Each way supposes that the other coordinates stay, so the sum tells whether the point
        // lies at the least squares, not exactly how far away they are.
        const double off =
            std::hypot(WayOf(&at.x, misfits), WayOf(&at.y, misfits), WayOf(&at.height, misfits));
        if (!(off < kSame) && !remarked.contains({its.classId, its.id}))
          faults += point + " lies " + std::to_string(off) + " off\n";
      }
    }
    return faults;
  }

  // What "Compute Survey Network" says.
  std::string Log() {
    NetworkExtension& own = static_cast<NetworkExtension&>(*network);
    std::string lines;
    EXPECT_EQ(ComputationRun(editor, network, own.log().cancel()).All(), S_OK);
    for (const LogLine& line : own.log().lines()) lines += os::ToUtf8(line.text) + '\n';
    return lines;
  }

  const Variant kCoarse{1.};  // accuracy: no sight is rejected, and all count alike
};

TEST_F(Corrections, AreFollowedOrTold) {
  // The first pass sets a scale of 1.001 and a rotation of 0.1 gon, the second sets both back, so
  // all that follows starts from plain settings. The members scale and rotation have to change
  // along with the project, as the misfits use them.
  for (const double gons : {0.1, 0.}) {
    common::ComputationSettings page(survey);
    Correct(scale = 1 + gons / 100, gons);
    rotation = gons * kGon;
    EXPECT_EQ(page.Store(), S_OK);
    EXPECT_EQ(Faults(), "") << "rotation " << gons;
  }
  // Marks the state that TakeBack returns to after each correction below.
  Keep();
  const auto look = [&](const std::string& corrected) {
    // Checks twice, because undoing is a change as well: the results have to follow it back.
    EXPECT_EQ(Faults(), "") << corrected;
    TakeBack();
    driver.Idle();
    EXPECT_EQ(Faults(), "") << corrected << ", taken back";
  };
  for (const auto& [name, coordinates] : given) {
    for (const auto& each : coordinates) {
      Move(each, {0.3, 0.2, -0.03});
      look(name);
    }
  }
  for (const auto& [kind, by] : {std::pair(u"COGOSimpleMeas", 0.3),
                                 {u"COGOCompositeMeas", 0.3},
                                 {u"TacmoSetup", 0.02},
                                 {u"TacmoMeasurement", 0.01}}) {
    Ref<IEnumSurveyObject> all;
    EXPECT_EQ(Class<ISurveyClass>(kind)->Search(nullptr, VARIANT_FALSE, all.Out()), S_OK);
    for (Ref<ISurveyObject> object; all->Next(object.Out()) == S_OK && object;) {
      if (object == backsight) continue;
      Edit([&](ISurveyEditorSketch* sketch) {
        Variant value;
        // There is no count of fields, so the loop ends where get_Value fails. All doubles of the
        // object change at once, directions and lengths alike, and are stored together.
        for (int32_t field = 0; SUCCEEDED(object->get_Value(field, value.Out())); ++field) {
          if (value.vt == VT_R8) object->put_Value(field, Variant(value.dblVal + by));
        }
        return sketch->StoreObject(object);
      });
      look(os::ToUtf8(kind) + " " + std::to_string(common::GetSurveyObjectIDs(object).id));
    }
  }
}

// A neighbour who takes points over changes nothing here; another choice among what was there before does.
TEST_F(Corrections, OfOneProjectConcernNoOther) {
  const Ref<ISurvey> neighbour = NewSurvey(u"Neighbour");
  const auto outdated = [&] {
    std::set<std::string> points;
    for (const Computed& each : computed) {
      int32_t state = 0;
      EXPECT_GE(each.computation.As<IComputation>()->CheckState(voskSurveyComputationStateOutOfDate, &state),
                S_OK);
      if (state & voskSurveyComputationStateOutOfDate) points.insert(each.points.begin(), each.points.end());
    }
    return points;
  };
  const auto give = [&](const Ref<IKVPoint>& point, const Ref<ISurvey>& project, double aside) {
    const Place at = PlaceOf(CurrentOf(point));
    const Ref<IKVCoordinate> made = NewCoordinate(corner.x + at.x + aside, corner.y + at.y, {}, project);
    // A coordinate set aside by 0.3 m would pull the mean of the point. Left out of it, it is
    // there to be chosen but moves nothing yet.
    if (aside) {
      EXPECT_EQ(made.As<IKVImportedCoordinate>()->put_IncludeInMean(VARIANT_FALSE), S_OK);
      EXPECT_EQ(made.As<ISurveyObject>()->Store(), S_OK);
    }
    EXPECT_EQ(point->AddCoordinate(made), S_OK);
    return made;
  };
  EXPECT_EQ(Faults(), "");
  std::set<std::string> before = outdated();
  std::map<std::string, Ref<IKVCoordinate>> others;
  // The neighbour comes first, with coordinates at the same places, and must leave the state as it
  // was. The second pass overwrites others, which then holds the project's own coordinates, 0.3 m
  // aside.
  for (const Ref<ISurvey>& project : {neighbour, survey}) {
    Edit([&](ISurveyEditorSketch* sketch) {
      for (const auto& [name, point] : marks) {
        others[name] = give(point, project, project == survey ? 0.3 : 0);
        EXPECT_EQ(sketch->StoreObject(point.As<ISurveyObject>()), S_OK);
      }
      return S_OK;
    });
    if (project == neighbour) {
      EXPECT_EQ(outdated(), before);
    }
  }
  EXPECT_EQ(Faults(), "");
  // Taken anew, because the coordinates added to the project itself may have changed the state
  // since the first look.
  before = outdated();
  Keep();
  for (const char* name : {"south", "traverse2", "polar"}) {
    std::set<std::string> expected = before;
    const common::SurveyObjectIDs its = common::GetSurveyObjectIDs(Mark(name).As<ISurveyObject>());
    for (const Computed& each : computed) {
      Ref<ISurveyObject> known;
      each.computation->get_RelObject(its.id, its.classId, known.Out());
      // Expects those computations that refer to the point without producing it. For "polar" these
      // include the rows of "moved" and "reach", but not the one that computes it. What rests on
      // their results in turn is not expected yet.
      if (known && std::ranges::find(each.points, name) == each.points.end())
        expected.insert(each.points.begin(), each.points.end());
    }
    Edit([&](ISurveyEditorSketch* sketch) {
      EXPECT_EQ(Mark(name)->SetFixedCurrentCoordinate(others[name]), S_OK);
      return sketch->StoreObject(Mark(name).As<ISurveyObject>());
    });
    EXPECT_EQ(outdated(), expected) << name;
    TakeBack();
    EXPECT_EQ(outdated(), before) << name << ", taken back";
  }
}

// Who reads the log the next morning may not know the last one.
TEST_F(Corrections, WhatIsWrongIsToldUntilItIsMended) {
  Ref<ISurveyObject> sight;
  const auto expectTold = [&](bool expected) {
    const std::string lines = Log();
    for (const char* told : {"Directions from southwest to ", "The closure exceeds its limits.",
                             "This line no longer leads through moved."})
      EXPECT_EQ(lines.find(told) != lines.npos, expected) << told << '\n' << lines;
    return lines;
  };
  const Ref<ISurveyObject> traverse = std::prev(computed.end(), 4)->computation;  // by bearings
  Edit([&](ISurveyEditorSketch* sketch) {
    // Below the 0.36 m by which northeast is moved further down, and still kept before that, as
    // the first expectTold shows.
    EXPECT_EQ(traverse->put_Value(voskSurveyCOGOTraverseMisclosureLimit, Variant(0.1)), S_OK);
    return sketch->StoreObject(traverse);
  });
  const auto unfinished = NewComputation<ICOGODirDist>(u"COGO_DirDist");  // fails in each run
  // Made with Measure and stored directly, not through Lead and Add, so Faults has no expectations
  // of it and nothing is left in next.
  Do({unfinished->put_DirectionDistance(Measure(Mark("south"), NewPoint(u"later"), 100, kNone)),
      unfinished.As<ISurveyObject>()->Store()});
  expectTold(false);
  Keep();
  ASSERT_EQ(Class<ISurveyClass>(u"TacmoMeasurement")->GetSurveyObject(1, sight.Out()), S_OK);
  Edit([&](ISurveyEditorSketch* sketch) {
    Variant direction;
    sight->get_Value(voskSurveyTacmoMeasurementHzAngle, direction.Out());
    EXPECT_EQ(sight->put_Value(voskSurveyTacmoMeasurementHzAngle, Variant(direction.dblVal + 1)), S_OK);
    return sketch->StoreObject(sight);
  });
  // Control and its copy move by the same amount, so the two still agree and the closing error is
  // what remains to be told.
  for (const auto& coordinate : given["northeast"]) Move(coordinate, {0.3, 0.2, 0});
  // Called twice with nothing changed in between: the second run has to repeat the remarks
  // although it computes little again.
  expectTold(true);
  const std::string again = expectTold(true);
  std::size_t computed = 0;
  for (auto at = again.find("Computed"); at != again.npos; at = again.find("Computed", at + 1)) ++computed;
  EXPECT_EQ(computed, 3u) << "not what rests on them: " << again;
  EXPECT_EQ(TakeBack(), 4) << "two corrections of control, one of a sight, and the first run alone";
  driver.Idle();
  expectTold(false);
}

// Somebody has taken towers for others. Who leaves out one of both places has decided.
TEST_F(Corrections, PointsThatWereMeasuredInTwoPlacesAreToldUntilOneIsLeftOut) {
  const Ref<ITacmoSetup> setup = crew.NewSetup(Mark("south"), 1.5);
  // The direction to southwest reads 0, so the readings below count from there.
  crew.Measure(setup, Mark("southwest"), {0});
  crew.Measure(setup, Mark("oriented"), {100, 100, 100, 1.5});
  crew.Measure(setup, Mark("after free"), {50, 50, 100, 1.5});
  // The field file has it in a system of its own, and it was constructed 4 cm beside. Neither matters.
  Do({Mark("tree")->AddCoordinate(NewCoordinate(0, 0))});
  Store(Mark("tree"));
  crew.Measure(setup, Mark("tree"), {70, 20, 100, 1.5});
  const Ref<IKVCoordinate> known = CurrentOf(Mark("south"));
  for (const auto put : {&IKVCoordinate::put_M0, &IKVCoordinate::put_Qxx, &IKVCoordinate::put_Qyy})
    Do({(known.get()->*put)(Variant(0.02))});
  Do({known.As<ISurveyObject>()->Store()});
  const auto constructed = NewComputation<ICOGODirDist>(u"COGO_DirDist");
  // South sees southwest at 300 gon, and with the 70 gon read on the circle that gives 370. Both
  // ways to the tree thus have the same direction, and 20.04 against 20 m leaves the 4 cm.
  Do({constructed->put_DirectionDistance(Measure(Mark("south"), Mark("tree"), 370, 20.04)),
      constructed.As<ISurveyObject>()->Store()});
  const Ref<ITacmoComputation> station = crew.NewComputation(u"Tacmo_Tacheometry", {setup});
  crew.UseAsKnown(station, {Mark("southwest")});
  Do({station.As<ISurveyObject>()->Store()});
  const auto leaveOut = [&](const char* tower, bool isNew) {
    Edit([&](ISurveyEditorSketch* sketch) {
      for (const Ref<IKVCoordinate>& each : crew.CoordinatesOf(Mark(tower))) {
        common::SurveyObjectIDs its;
        const auto computed = each.As<IKVComputedCoordinate>();
        each.As<ICoordinate>()->ComputationID(&its.id, &its.classId);
        // Skips coordinates that were not computed, and those of the wrong origin: with isNew the
        // ones of this station are left out, without it those of the other computations.
        if (!computed || (its.id == station_testing::IdOf(station)) != isNew) continue;
        Do({computed->put_IncludeInMean(VARIANT_FALSE), sketch->StoreObject(each.As<ISurveyObject>())});
      }
      return sketch->StoreObject(Mark(tower).As<ISurveyObject>());
    });
  };
  const auto expectTold = [&](const std::string& told) {
    const std::string log = Log();
    EXPECT_NE(log.find(told), log.npos) << log;
  };
  // The new sight reaches {300, 100}, while "oriented" was first placed at {75, 80}: 225 and 20 m
  // apart make 225.887. The one further point is "after free"; the tree must not be counted.
  expectTold(
      "oriented has another coordinate, too, 225.887 m from this result, and lies at their mean. "
      "\"Coordinate Manager\" can leave one out. More such points: 1.\n");
  const Ref<IHostOperation> first = Keep();
  expectTold("\noriented has another coordinate");
  EXPECT_EQ(Keep(), first) << "nothing to undo";
  // One point is settled by dropping its new coordinate, the other by dropping its old one, so
  // both choices are tried. With the first gone, the second moves up in the log.
  leaveOut("oriented", true);
  expectTold("\nafter free has another coordinate, too, 59.7");
  leaveOut("after free", false);
  std::string log = Log();
  EXPECT_EQ(log.find("another coordinate"), log.npos) << log;
  // A further run must find nothing left to compute, or leaving a coordinate out would keep the
  // network busy.
  log = Log();
  EXPECT_EQ(log.find("Computed"), log.npos) << log;
}

// Nothing that it reads has changed, only how exact the project's setups are.
TEST_F(Corrections, WhatIsToldAgainMayFail) {
  Ref<ISurveyObject> sight;
  const Ref<ISurveyObject> station = computed.front().computation;
  const auto accuracy =
      common::FindSurveyExtension(survey, CLSID_SurveyExtensionTacmoPkg).As<IStdDevInstrumentSetup>();
  ASSERT_EQ(Class<ISurveyClass>(u"TacmoMeasurement")->GetSurveyObject(1, sight.Out()), S_OK);
  Edit([&](ISurveyEditorSketch* sketch) {
    const double direction = Read(sight, voskSurveyTacmoMeasurementHzAngle);
    EXPECT_EQ(sight->put_Value(voskSurveyTacmoMeasurementHzAngle, Variant(direction + 1)), S_OK);
    EXPECT_EQ(station.As<ITacmoComputationLimits>()->put_StdDevOrientatn(Variant(0.5)), S_OK);
    EXPECT_EQ(sketch->StoreObject(station), S_OK);
    return sketch->StoreObject(sight);
  });
  // The first run passes with the sight 1 gon off and leaves the station valid. For the second
  // only the centering accuracy of the project's setups changes, to 500; it has to fail, and the
  // station must no longer count as valid.
  for (const bool isExact : {true, false}) {
    int32_t state = 0;
    if (!isExact) Do({accuracy->put_StdDevCentering(Variant(500.0))});
    ComputationRun run(editor, network, static_cast<NetworkExtension&>(*network).log().cancel());
    EXPECT_EQ(run.All(), S_OK);
    EXPECT_EQ(run.hasFailed(), !isExact);
    EXPECT_GE(station.As<IComputation>()->CheckState(voskSurveyComputationStateValid, &state), S_OK);
    EXPECT_EQ(state != 0, isExact) << "as the log says";
  }
}

}  // namespace
}  // namespace calcweb

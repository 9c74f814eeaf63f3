// Whatever people correct, what total stations have placed follows it by "Compute Survey Network", or the log
// says what doesn't. Computations rest on each other's results, and known points are copies from another
// project.
//
// Truth is plain geometry in small: after a correction of some centimetres new points move by the least
// squares of their own measurements.
#include <array>
#include <cmath>
#include <map>
#include <numbers>
#include <set>

#include "calcweb/computation_run.h"
#include "calcweb/testing/network_test.h"
#include "common/packages/find_class.h"
#include "common/tool_forms/object_edit.h"
#include "stationwork/testing/station_dataset.h"

namespace calcweb {
namespace {

using namespace station_testing;

// A circle has 400 gons, so kGon is the radians in one gon: divide radians by it to get gons,
// multiply gons by it to get radians.
constexpr double kGon = std::numbers::pi / 200, kInstrument = 1.5, kRod = 1.3;

using Place = std::array<double, 3>;  // east, north, height

// Those of K1 to K5 are known.
const std::map<std::string, Place> kPlaces = {
    {"K1", {1000, 1000, 100}}, {"K2", {1200, 1000, 101}}, {"K3", {1200, 1200, 100}},
    {"K4", {1000, 1200, 101}}, {"K5", {1400, 1100, 100}}, {"A", {1050, 1080, 101}},
    {"B", {1130, 1150, 100}},  {"C", {1330, 1000, 101}},  {"D", {1100, 1330, 100}},
    {"E", {1150, 1080, 101}},  {"F", {1100, 1100, 100}},  {"N1", {1080, 1260, 101}},
    {"N2", {1170, 1290, 100}}, {"T1", {1210, 1090, 101}}, {"T2", {1300, 1160, 100}}};

// The first letter alone decides. A name that begins with K gets coordinates in the constructor
// and is searched for in the log by Faults.
bool IsKnown(const std::string& point) { return point[0] == 'K'; }

struct Job {
  std::string name;
  const char16_t* kind;
  // Points this job takes as given. They may be new points that an earlier job has placed, such as
  // T2, N1 or F.
  std::set<std::string> known;
  std::vector<std::pair<std::string, std::vector<std::string>>> setups;  // with their targets
  // 0 leaves the computation without a method and without a sequence of setups.
  int16_t method = 0;
};
// The order matters, as MovesBy goes through the jobs once: a job that rests on a point must come
// after the one that places it. "check" does not list K5 as known, so it places K5 anew, and
// "traverse" then starts from that result.
const Job kJobs[] = {
    {"oriented", u"Tacmo_Tacheometry", {"K1", "K2", "K4"}, {{"K1", {"K2", "K4", "A"}}}},
    {"free", u"Tacmo_FreeStation", {"K1", "K2", "K3"}, {{"F", {"K1", "K2", "K3", "B"}}}},
    // Somebody has checked a known point, without a mark in "Orientation".
    {"check", u"Tacmo_Tacheometry", {"K1", "K2"}, {{"K2", {"K1", "K5"}}}},
    {"traverse",
     u"Tacmo_Traverse",
     {"K1", "K2", "K3", "K5"},
     {{"K2", {"K1", "T1"}}, {"T1", {"K2", "T2"}}, {"T2", {"T1", "K5"}}, {"K5", {"T2", "K3"}}},
     voskSurveyTraverseLeastSquaresAdjustement},
    {"network",
     u"Tacmo_Adjustment",
     {"K3", "K4"},
     {{"K4", {"K3", "N1", "N2"}}, {"N1", {"K3", "K4", "N2"}}, {"N2", {"K3", "K4", "N1"}}},
     voskSurveyAdjCompAbsolutlyConstraint},
    {"from the traverse", u"Tacmo_Tacheometry", {"T2", "K3"}, {{"T2", {"K3", "C"}}}},
    {"from the network", u"Tacmo_Tacheometry", {"N1", "K3"}, {{"N1", {"K3", "D"}}}},
    {"from the free station", u"Tacmo_Tacheometry", {"F", "K4"}, {{"F", {"K4", "E"}}}}};

// ---- geometry

// What people correct, by this much: places, directions in gons, distances, heights of instruments and rods.
constexpr Place kMove = {0.02, 0, -0.03};
// Each must stand out against kSame, or an ignored correction would pass. The turn shows least on
// the shortest sight, F to E: 0.005 gons over 54 m are about 4 mm.
constexpr double kTurn = 0.005, kLonger = 0.01, kHigher = 0.02;
constexpr double kSame = 0.0015;  // a traverse weighs heights by the lengths of its legs

struct Line {
  double length, east, north;  // on the ground; a metre of it leads there
};
// Uses the uncorrected places, which is close enough for moves of centimetres. The two points must
// differ on the ground, or the division is by zero.
Line LineBetween(const std::string& from, const std::string& to) {
  const Place &a = kPlaces.at(from), &b = kPlaces.at(to);
  const double length = std::hypot(b[0] - a[0], b[1] - a[1]);
  return {length, (b[0] - a[0]) / length, (b[1] - a[1]) / length};
}

using Axis = std::pair<std::string, int>;  // of a point: east, north, height; of a setup: 0, its circle
using Moves = std::map<Axis, double>;
// The key of the right-hand side. It is a column like the others, so elimination in Solve carries
// it along with the factors.
const Axis kSum;  // of a row

// Gauss-Jordan elimination: each row in turn is subtracted from the others until a row holds only
// its own unknown and its sum. For 2x + y = 5 and x + 3y = 5, the first step leaves 2.5y = 2.5,
// the second 2x = 4, so x = 2 and y = 1. Rows are not swapped, so the measurements must determine
// each unknown, or a pivot becomes zero.
void Solve(std::map<Axis, Moves>* rows, Moves* moves) {
  for (const auto& [axis, pivot] : *rows) {
    for (auto& [other, row] : *rows) {
      const double factor = other == axis ? 0 : row[axis] / pivot.at(axis);
      for (const auto& [column, value] : pivot) row[column] -= factor * value;
    }
  }
  for (auto& [axis, row] : *rows) (*moves)[axis] = row[kSum] / row[axis];
}

// Expected move of each point when the named object is corrected. Names are those of the keys in
// "objects". One that matches nothing here, such as "K1 in Control", leaves all points where they
// are.
Moves MovesBy(const std::string& corrected) {
  const auto off = [&](const std::string& name, double by) { return name == corrected ? by : 0; };
  Moves moves;
  for (const auto& [point, place] : kPlaces) {
    // Only a corrected point starts with a move. Points that a job determines are overwritten when
    // it is solved, even K5 if it was the one corrected.
    for (int axis = 0; axis < 3; ++axis) moves[{point, axis}] = off(point, kMove[axis]);
  }
  for (const Job& job : kJobs) {
    // Fresh for each job, since each is adjusted on its own and takes earlier results as fixed.
    std::map<Axis, Moves> rows;  // normal equations
    // A reading tells how far both points have moved apart in this direction.
    const auto add = [&](const std::string& from, const std::string& to, Place direction, Moves terms,
                         double apart) {
      for (int axis = 0; axis < 3; ++axis) {
        for (const auto& [point, factor] : {std::pair(to, direction[axis]), {from, -direction[axis]}}) {
          // The move of a known point goes to the right-hand side, that of an unknown one becomes
          // a column. If K1 sinks by 0.03, the height reading from K1 to A gives 0 - (-1)(-0.03) =
          // -0.03, so A sinks as much.
          if (job.known.contains(point)) apart -= factor * moves[{point, axis}];
          if (!job.known.contains(point)) terms[{point, axis}] = factor;
        }
      }
      // Adds the reading to the normal equations with weight one: products of its factors on the
      // left, factor times reading on the right.
      for (const auto& [axis, factor] : terms) {
        for (const auto& [other, its] : terms) rows[axis][other] += factor * its;
        rows[axis][kSum] += factor * apart;
      }
    };
    for (const auto& [from, targets] : job.setups) {
      // Must be spelled as in Do, where the same names become keys of "objects".
      const std::string setup = job.name + ", " + from;
      for (const std::string& to : targets) {
        const std::string sight = setup + " to " + to;
        const auto [length, east, north] = LineBetween(from, to);
        // Across the line, to the right as seen from the setup. Multiplying by the length turns
        // angles into metres, so directions count like distances. The circle's own turn is unknown
        // and is solved along with the points.
        add(from, to, {north, -east, 0}, {{{setup, 0}, -length}}, off(sight, kTurn * kGon * length));
        add(from, to, {east, north, 0}, {}, off(sight, kLonger));
        // A higher instrument lifts its targets, a higher rod lowers the one it stands on.
        add(from, to, {0, 0, 1}, {}, off(setup, kHigher) - off(sight, kHigher));
      }
    }
    // Puts the results into "moves", where the jobs after this one read them.
    Solve(&rows, &moves);
  }
  return moves;
}

// ---- the same in the program

struct TruthOfStations : StationDataset, editor_testing::RunningEditor {
  TruthOfStations() : RunningEditor(NetworkTest::WithOwnServer(dataset)) {
    StartEditing();
    network = Extension<IComputationNetworkAnalyst>(CLSID_Benchwise);
    const Ref<ISurvey> control = NewSurvey(u"Control");
    for (const auto& [name, place] : kPlaces) {
      points[name] = NewPoint(os::FromUtf8(name).c_str(), IsKnown(name) ? control : survey);
      // Each known point gets two coordinates, one in Control and its copy in the survey, and each
      // can be corrected by itself. New points get none and depend on the computations for their
      // place.
      for (const auto& [in, object] : {std::pair(control, name + " in Control"), {survey, name}}) {
        if (!IsKnown(name)) continue;
        const auto coordinate = NewCoordinate(place[0], place[1], place[2], in);
        EXPECT_EQ(points[name]->AddCoordinate(coordinate), S_OK);
        objects[object] = coordinate.As<ISurveyObject>();
      }
      Store(points[name]);
    }
    const auto accuracy =
        common::FindSurveyExtension(survey, CLSID_SurveyExtensionTacmoPkg).As<IStdDevInstrumentSetup>();
    EXPECT_EQ(accuracy->put_StdDevCentering(kCoarse), S_OK);
    EXPECT_EQ(accuracy->put_StdDevInstrumentHeight(kCoarse), S_OK);
    for (const Job& job : kJobs) Do(job);
    // All must lie in place before anything is corrected, or later faults could not be blamed on a
    // correction.
    EXPECT_EQ(Faults({}), "");
  }
  // Measures what lies there.
  void Do(const Job& job) {
    std::vector<Ref<ITacmoSetup>> setups;
    for (const auto& [from, targets] : job.setups) {
      const std::string name = job.name + ", " + from;
      setups.push_back(NewSetup(points[from], kInstrument));
      objects[name] = setups.back().As<ISurveyObject>();
      for (const std::string& to : targets) {
        const auto [length, east, north] = LineBetween(from, to);
        // Over the 200 m from K1 to K2 this is 2.7 mm, more than kSame, so it has to be in the
        // readings.
        const double fall = length * length * 0.87 / 2 / 6371000,  // of the Earth, less refraction
            rise = kPlaces.at(to)[2] + kRod - kPlaces.at(from)[2] - kInstrument - fall;
        // The added 437 is a full circle, which keeps the angle positive, and 37 gons by which the
        // circle is turned, so that orientation has something to find. K2 lies due east of K1: 100
        // + 437 = 537, read as 137. The vertical angle counts from the zenith, 100 gons being
        // level.
        const Reading reading = {std::fmod(std::atan2(east, north) / kGon + 437, 400),
                                 std::hypot(length, rise), std::atan2(length, rise) / kGon, kRod};
        objects[name + " to " + to] = Measure(setups.back(), points[to], reading).As<ISurveyObject>();
      }
    }
    const auto parts = NewComputation(job.kind, setups);
    const auto object = parts.As<ISurveyObject>();
    if (job.method) {  // both kinds have it there
      EXPECT_EQ(object->put_Value(voskSurveyTraverseComputMethod, Variant(job.method)), S_OK);
      PutSequence(parts, setups);
    }
    if (const auto accuracy = parts.As<IAdjustmentSettings>()) {
      EXPECT_EQ(accuracy->put_StdDevSetupCenteringError(kCoarse), S_OK);
      EXPECT_EQ(accuracy->put_StdDevInstrHeight(kCoarse), S_OK);
    }
    for (const std::string& point : job.known) UseAsKnown(parts, {points[point]});
    EXPECT_EQ(object->Store(), S_OK);
  }

  // What neither lies where it should, with this corrected, nor is told.
  std::string Faults(const std::string& corrected) {
    NetworkExtension& own = static_cast<NetworkExtension&>(*network);
    std::string log, faults;
    EXPECT_EQ(ComputationRun(editor, network, own.log().cancel()).All(), S_OK);
    driver.Idle();
    for (const LogLine& line : own.log().lines()) log += os::ToUtf8(line.text) + '\n';
    const Moves moves = MovesBy(corrected);
    for (const auto& [name, place] : kPlaces) {
      const auto current = CurrentOf(points[name]);
      if (!current) return name + " has no place\n" + log;
      const Place now = {Number(current, &ISurveyCoordinate::get_Easting),
                         Number(current, &ISurveyCoordinate::get_Northing),
                         Number(current, &ISurveyCoordinate::get_Height)};
      double off = 0, moved = 0;
      for (int axis = 0; axis < 3; ++axis) {
        const double by = moves.at({name, axis});
        off = std::max(off, std::abs(now[axis] - place[axis] - by));
        // Builds up the length of the move over the three axes. What people typed themselves is
        // taken off, as the log need not tell it. If K5 is corrected, "check" puts it back: it
        // moves by (-0.02, 0, 0.03), about 0.036, and that must be told.
        moved = std::hypot(moved, by - (name == corrected ? kMove[axis] : 0));
      }
      if (off > kSame) faults += name + " lies " + std::to_string(off) + " off\n";
      if (!IsKnown(name)) continue;
      const auto tells = [&](const char* what) { return log.find(name + what) != log.npos; };
      // Fails both ways: for a move that is not told and for a message without a move.
      if (tells(" had a coordinate") != (moved > 0.01))
        faults += name + " has moved by " + std::to_string(moved) + '\n';
      // Correcting either copy makes the two differ, so both names count.
      if (tells(" lies ") != (corrected == name || corrected == name + " in Control"))
        faults += name + " differs from Control\n";
    }
    return faults;
  }
  // Changes the object but leaves storing to the caller. The amounts must match those in MovesBy.
  // North is not written because its part of kMove is 0.
  static void Correct(const Ref<ISurveyObject>& object) {
    const auto add = [&](int32_t field, double by) {
      Variant value;
      EXPECT_EQ(object->get_Value(field, value.Out()), S_OK);
      EXPECT_EQ(object->put_Value(field, Variant(value.dblVal + by)), S_OK);
    };
    if (const auto place = object.As<IKVCoordinate>()) {
      place->put_Easting(Variant(Number(place, &ISurveyCoordinate::get_Easting) + kMove[0]));
      place->put_Height(Variant(Number(place, &ISurveyCoordinate::get_Height) + kMove[2]));
    } else if (object.As<ITacmoSetup>()) {
      add(voskSurveyTacmoSetupInstrumentHeight, kHigher);
    } else {
      // All three readings change at once, and MovesBy adds up their effects for the same sight.
      add(voskSurveyTacmoMeasurementHzAngle, kTurn);
      add(voskSurveyTacmoMeasurementSlopeDistance, kLonger);
      add(voskSurveyTacmoMeasurementRodHeight, kHigher);
    }
  }

  const Variant kCoarse{1.};  // accuracy: no sight is rejected, and all count alike
  Ref<IComputationNetworkAnalyst> network;
  std::map<std::string, Ref<IKVPoint>> points;
  std::map<std::string, Ref<ISurveyObject>> objects;  // that people correct
};

TEST_F(TruthOfStations, FollowsWhatPeopleCorrectOrTheyAreTold) {
  for (const auto& [name, object] : objects) {
    // Correction and storing happen within one edit, named "Change", which the loop below looks
    // for among the steps.
    const auto correct = [&](ISurveyEditorSketch* sketch) {
      Correct(object);
      return sketch->StoreObject(object);
    };
    EXPECT_EQ(common::EditObjects(editor, u"Change", correct), S_OK);
    driver.Idle();
    EXPECT_EQ(Faults(name), "") << name;
    while (!Steps().ends_with(u"|Change")) ASSERT_EQ(application->document().operations().Undo(), S_OK);
    driver.Idle();
    // The next object starts from this state, so a remainder from this one would spoil its result.
    EXPECT_EQ(Faults({}), "") << name << ", taken back";
  }
}

}  // namespace
}  // namespace calcweb

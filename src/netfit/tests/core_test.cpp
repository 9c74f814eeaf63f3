// What the exported functions don't let in: GPS, geometrical relations,
// local coordinates, deflections of the vertical and free stations.
#include <gtest/gtest.h>

#include "netfit/adjustment/adjust.h"
#include "netfit/drivers.h"
#include "netfit/model/geometry.h"
#include "netfit/model/observed.h"
#include "netfit/model/ordering.h"
#include "netfit/model/prepare.h"
#include "netfit/model/relations.h"
#include "netfit/model/rows.h"
#include "netfit/setup.h"
#include "netfit/testing/network.h"

namespace netfit {
namespace {

// Stations at true places; observations are computed from them without an error.
struct Core {
  Setup setup;
  // Slot 0 is a placeholder, so station numbers start at 1 and 0 in an observation can mean that
  // there is no second station. The same number indexes truth and setup.stations, so the two lists
  // must grow together.
  std::vector<Station> truth{1};

  explicit Core(uint32_t dimension = 3, Phase phase = Phase::Weighted) {
    setup.settings.dimension = dimension;
    setup.settings.phase = phase;
    setup.settings.maxIterations = 20;
    setup.settings.iterationCriterion = 1e-7;
  }
  // Turns metres north and east of the point (0.9, 0.1) into radians with rounded radii of the
  // meridian and the parallel; 420 m east is 420 / 3.97e6 = 1.058e-4 rad. The station goes into
  // the truth and the setup alike, and its number is returned for use in observations.
  uint32_t Add(const char* name, double north, double east, double h, bool known = false) {
    Station s;
    s.name = name;
    s.lat = 0.9 + north / 6.37e6;
    s.lon = 0.1 + east / 3.97e6;
    s.h = h;
    truth.push_back(s);
    setup.stations.push_back(s);
    const uint32_t number = static_cast<uint32_t>(truth.size()) - 1;
    if (known) setup.known.push_back({number, {true, true, true}, {}, {}});
    return number;
  }
  // Moves the stations that aren't known away from the truth.
  void Disturb(double metres) {
    // Only the start values in setup.stations move; truth, from which the observations are
    // computed, stays. The loop reaches the stations added so far, so Disturb has to come after
    // the last Add. Disturb(3) shifts a station 3 m north, about 3 m west and 1.5 m up.
    for (uint32_t s = 1; s < truth.size(); ++s) {
      bool known = false;
      for (const Known& k : setup.known) known |= k.station == s;
      if (known) continue;
      setup.stations[s].lat += metres / 6.37e6;
      setup.stations[s].lon -= metres / 4e6;
      setup.stations[s].h += metres / 2;
    }
  }
  // Appends one record of up to three elements. A list shorter than its array leaves the remaining
  // entries at their defaults.
  Observation& Observe(uint32_t from, uint32_t to, std::initializer_list<Kind> codes,
                       std::initializer_list<double> values,
                       std::initializer_list<double> sd = {1e-5, 0, 0.002, 2e-6, 1e-5, 0}) {
    Observation o;
    o.from = from;
    o.to = to;
    o.dimension = 3;
    int k = 0;
    for (Kind code : codes) {
      o.code[k] = code;
      // None keeps a place free: {None, Distance} switches the first element off and puts the
      // distance in the second one.
      o.use[k] = code == Kind::None ? Use::OffByCaller : Use::Used;
      // For these kinds set holds the component: 0, 1 and 2 for the first, second and third
      // coordinate.
      if (code == Kind::Baseline || code == Kind::GpsCoordinate || code == Kind::LocalCoordinate)
        o.set[k] = static_cast<uint16_t>(k);
      ++k;
    }
    std::copy(values.begin(), values.end(), o.value.begin());
    std::copy(sd.begin(), sd.end(), o.sd.begin());
    setup.observations.push_back(o);
    // Callers change the record through this reference, which holds only until the next Observe,
    // as the vector may move its elements.
    return setup.observations.back();
  }
  // Borrows the simulation of the test network: a throwaway Network gets the two stations at their
  // true places, where they are numbers 1 and 2, and its reading is copied into this setup.
  void Point(uint32_t from, uint32_t to) {
    Network network(3, 3);
    for (uint32_t s : {from, to}) network.Add("", truth[s].lat, truth[s].lon, truth[s].h);
    const Adjora::_OBSERVATION& o = network.Simulate(1, 2, {});
    Observe(from, to, {Kind::Direction, Kind::Distance, Kind::ZenithAngle},
            {o.dValue1, o.dValue2, o.dValue3});
  }
  geodesy::Xyz Xyz(uint32_t s) const {
    return setup.ellipsoid.ToXyz({truth[s].lat, truth[s].lon, truth[s].h});
  }
  // The vector runs from the first station to the second between their true places, so swapping
  // the numbers swaps the signs.
  void Baseline(uint32_t from, uint32_t to) {
    const geodesy::Xyz a = Xyz(from), b = Xyz(to);
    Observe(from, to, {Kind::Baseline, Kind::Baseline, Kind::Baseline}, {b.x - a.x, b.y - a.y, b.z - a.z},
            {0.003, 1e-6});
  }
  // Distance in metres between result and truth. The factors are those of Add, so differences go
  // back to metres the way they came. Height counts only where the run has one.
  double Error(const netfit::Run& run, uint32_t s) const {
    const StationResult& r = run.results[s];
    return std::hypot((r.lat - truth[s].lat) * 6.37e6, (r.lon - truth[s].lon) * 3.97e6,
                      r.hasHeight ? r.h - truth[s].h : 0);
  }
};

struct MemorySink : Sink {
  explicit MemorySink(std::string& to) : text(to) {}
  void Write(std::string_view more) override { text += more; }
  std::string& text;
};

std::unique_ptr<netfit::Run> Adjusted(const Core& core) {
  std::string messages;
  auto run = std::make_unique<netfit::Run>(core.setup, "Test_");
  run->messages = std::make_unique<MemorySink>(messages);
  // EXPECT and not ASSERT, because ASSERT returns without a value and this function has a result.
  EXPECT_TRUE(RunAdjustment(*run)) << messages;
  // The sink refers to the local string, which ends with this function, while the Run lives on in
  // the caller.
  run->messages.reset();
  return run;
}

TEST(Core, TheWindowNamesTheStepsAndCountsTheIterations) {
  struct Steps : netfit::Progress {
    explicit Steps(std::vector<std::string>& to) : texts(to) {}
    void SetTitle(std::string_view) override {}
    void SetText(std::string_view text) override { texts.emplace_back(text); }
    // The run owns this object; the texts go to a vector of the test, where they can be compared
    // after the run.
    std::vector<std::string>& texts;
  };
  Core core;
  core.Add("A", 0, 0, 40, true);
  core.Add("B", 60, 420, 48, true);
  core.Add("P", 310, 180, 56);
  for (uint32_t from = 1; from <= 3; ++from)
    for (uint32_t to = 1; to <= 3; ++to)
      if (from != to) core.Point(from, to);
  core.Disturb(3);
  std::vector<std::string> texts;
  netfit::Run run(core.setup, "");
  run.progress = std::make_unique<Steps>(texts);
  ASSERT_TRUE(RunAdjustment(run));
  EXPECT_EQ(run.iterations, 3u);
  // Order and number both count: the matrices are announced once, before the iterations, and the
  // number of iteration texts has to agree with run.iterations.
  EXPECT_EQ(texts,
            (std::vector<std::string>{"Fill design matrix", "Fill weight matrix",
                                      "Symbolic factorization of normal matrix", "Fill normal matrix",
                                      "Iteration 1", "Iteration 2", "Iteration 3", "Compute sparse inverse",
                                      "Compute precision statistics", "Compute testing statistics"}));
}

// A network in which every kind of row and unknown occurs.
Core Everything() {
  Core core;
  const uint32_t a = core.Add("A", 0, 0, 40, true), b = core.Add("B", 60, 420, 48, true),
                 p = core.Add("P", 310, 180, 56), q = core.Add("Q", -220, 260, 36),
                 r = core.Add("R", 150, 610, 90);
  // R is a target here but no standpoint, so these loops give 16 records: four standpoints with
  // four targets each.
  for (uint32_t from : {a, b, p, q})
    for (uint32_t to : {a, b, p, q, r})
      if (from != to) core.Point(from, to);
  // The value needn't agree with the places, nor need those of the local coordinates and relations
  // below: the derivative test replaces what was observed by what was computed before it compares
  // anything.
  core.Observe(p, q, {Kind::Azimuth}, {2.5});
  core.Observe(q, r, {Kind::HeightDifference}, {54}, {500, 3e-5});
  core.Baseline(a, r);
  core.Baseline(b, q);
  const geodesy::Xyz x = core.Xyz(p);
  core.Observe(p, 0, {Kind::GpsCoordinate, Kind::GpsCoordinate, Kind::GpsCoordinate}, {x.x, x.y, x.z},
               {0.01, 0, 0.01, 0, 0, 0.01});
  for (uint32_t s : {a, b, r})
    core.Observe(s, 0, {Kind::LocalCoordinate, Kind::LocalCoordinate, Kind::LocalCoordinate},
                 {1000.0 + s * s, 2000.0 + 7 * s, 40}, {0.01, 0, 0.01, 0, 0, 0.01});
  // Puts one relation between A, B, P and R into the first or the second element and switches the
  // other off. The value is given twice so that it is there in either place.
  auto relate = [&](uint16_t code, int element, double value) {
    Observation& o =
        core.Observe(a, b, {element ? Kind::None : Kind::Relation, element ? Kind::Relation : Kind::None},
                     {value, value}, {1e-4, 0, 0.01});
    // For a relation, set tells which one it is.
    o.set[element] = code;
    o.third = p;
    o.fourth = r;
  };
  for (uint16_t code : {0, 1, 6, 7}) relate(code, 0, code == 7 ? 200 : 1.2);
  for (uint16_t code : {2, 3, 4, 9, 11}) relate(code, 1, 150);
  // Code 8 joins just two stations, so third and fourth keep their defaults.
  core.Observe(q, r, {Kind::Relation}, {0}).set[0] = 8;
  Settings& s = core.setup.settings;
  // Scale, refraction and azimuth offset have to be free to become unknowns, or the check on the
  // kinds seen would fail.
  s.scaleFixed.fill(false);
  s.refractionFixed.fill(false);
  s.azOffsetFixed.fill(false);
  // Small values off neutral: terms multiplied by zero would vanish, and an error in their
  // derivatives could hide.
  s.gpsParam = {0, 1e-5, -2e-5, 1e-5, 1.00001, 1, 2, 3};
  s.geoid = true;
  s.rotations = 2;
  // Only P has free deflections; the others carry the same values as fixed ones. The geoid height
  // differs from station to station: 45.01 at A, 45.05 at R.
  for (uint32_t i = 1; i < core.setup.stations.size(); ++i) {
    core.setup.stations[i].geoidHeight = 45 + 0.01 * i;
    core.setup.stations[i].deflectionsFixed = i != p;
    core.setup.stations[i].deflectionEast = 2e-5;
    core.setup.stations[i].deflectionNorth = -3e-5;
  }
  return core;
}

// Each coefficient of the design matrix against the change of the computed observations.
TEST(Core, DesignMatrixIsTheDerivativeOfTheObservations) {
  // Takes the steps of the adjustment by hand, in order, to stop where the design matrix stands.
  // Then it moves one unknown at a time and compares the change of the computed values with the
  // coefficients in that column.
  const Core core = Everything();
  netfit::Run run(core.setup, "");
  PrepareRelations(run);
  BuildRows(run);
  OrderStations(run);
  ClassifyNetwork(run);
  run.configuration = 4;  // GPS with transformation parameters
  ASSERT_TRUE(PrepareData(run));
  ASSERT_TRUE(Linearise(run));
  // With observed set to computed and everything linearised once more, the residuals start from
  // zero, so a residual after a step is nothing but the effect of that step.
  for (Row& row : run.rows) row.observed = row.computed;
  ASSERT_TRUE(Linearise(run));
  std::array<bool, 13> seen{};
  for (uint32_t i = 1; i <= run.unknowns.Count(); ++i) {
    Unknown& u = run.unknowns[i];
    seen[static_cast<size_t>(u.kind)] = true;
    const StationGeometry& g = run.geometry[u.station];
    const bool shift = u.kind == UnknownKind::GpsParameter && u.index > 4;
    const bool length =
        IsCoordinate(u.kind) || shift || (u.kind == UnknownKind::LocalParameter && u.index < 3);
    // A centimetre for lengths, a millionth for angles and ratios. Refraction gets the larger step
    // too, as its effect on a reading is small.
    const double step = length || u.kind == UnknownKind::Refraction ? 1e-2 : 1e-6;
    const double value = u.value;
    // The columns for latitude and longitude are per metre on the ground while value is in
    // radians, so the step is divided by a radius: 0.01 m north is about 1.57e-9 rad. The scale
    // column is per relative change, so its step is multiplied by the value.
    u.value += u.kind == UnknownKind::Latitude    ? step / (g.m + g.h)
               : u.kind == UnknownKind::Longitude ? step / ((g.n + g.h) * g.cosLat)
               : u.kind == UnknownKind::Scale     ? step * value
                                                  : step;
    // The geometry is derived from the unknowns and must be renewed before observations are
    // computed from it.
    UpdateGeometry(run);
    FillObserved(run);
    for (uint32_t r = 1; r <= run.Rows(); ++r) {
      // The residual is observed minus computed: if a distance grows by 7.1 mm for a step of 10
      // mm, the residual is -0.0071 and the coefficient has to be 0.71.
      const double expected = -run.rows[r].residual / step;
      // The relative part allows for the curvature that a one-sided difference leaves in; for 0.71
      // the bound is 8.1e-4. The floor covers rounding where a coefficient is zero. Refraction has
      // small coefficients, for which a floor of 1e-4 could let a missing one pass.
      const double tolerance = 1e-3 * std::fabs(expected) + (u.kind == UnknownKind::Refraction ? 1e-8 : 1e-4);
      ASSERT_NEAR(run.design.At(r, i), expected, tolerance)
          << "row kind " << static_cast<int>(run.rows[r].kind) << " group " << run.rows[r].group
          << " element " << run.rows[r].element << ", unknown kind " << static_cast<int>(u.kind) << " index "
          << u.index;
    }
    // Putting the old value back, instead of subtracting the step, leaves no rounding behind. The
    // geometry must follow, because the next step length is taken from it.
    u.value = value;
    UpdateGeometry(run);
  }
  // Kinds count from 1. Without this the test would still pass if Everything lost a kind of
  // unknown.
  for (size_t kind = 1; kind <= 12; ++kind) EXPECT_TRUE(seen[kind]) << "no unknown of kind " << kind;
}

TEST(Core, GpsBaselines) {
  for (Phase phase : {Phase::Weighted, Phase::Free}) {
    Core core(3, phase);
    core.setup.settings.terrestrialCoords = core.setup.settings.terrestrialObs = false;
    const uint32_t a = core.Add("A", 0, 0, 40, true), b = core.Add("B", 3000, 4000, 80),
                   c = core.Add("C", -2000, 5000, 10);
    core.Baseline(a, b);
    core.Baseline(b, c);
    core.Baseline(c, a);
    // The line between A and C is measured both ways: besides the loop through B, the error put
    // into this record has a direct check.
    core.Baseline(a, c);
    // Row by row through the lower triangle: entries 0, 2 and 5 are standard deviations, and 1, 3
    // and 4 the correlations 0.3, -0.2 and 0.5.
    core.setup.observations[2].sd = {0.003, 0.3, 0.004, -0.2, 0.5, 0.006};  // with correlations
    // Slot 0 of observations is a placeholder, so 4 is the baseline from A to C; tripletTests
    // starts at 0 and has the same baseline at 3.
    core.setup.observations[4].value[2] += 0.2;
    core.Disturb(5);
    const auto run = Adjusted(core);
    EXPECT_EQ(run->configuration, 9u);
    ASSERT_EQ(run->tripletTests.size(), 4u);
    const GroupTest& worst = run->tripletTests[3];
    for (const GroupTest& test : run->tripletTests) EXPECT_LE(test.value, worst.value);
    // The other three baselines are exact, so the estimated error is the 0.2 m itself, in z alone,
    // whatever the weights and correlations.
    EXPECT_NEAR(worst.error[2], 0.2, 1e-6);
    EXPECT_NEAR(worst.error[0], 0, 1e-6);
  }
}

TEST(Core, RelationsHoldInTheResult) {
  Core core(2);
  const uint32_t a = core.Add("A", 0, 0, 0, true), b = core.Add("B", 0, 400, 0, true);
  // For C and D these are just start values: (200, 390) and (210, 20) lie off the corners (200,
  // 400) and (200, 0) that the relations demand.
  const uint32_t c = core.Add("C", 200, 390, 0), d = core.Add("D", 210, 20, 0);
  auto relate = [&](int element, uint16_t code, uint32_t from, uint32_t to, uint32_t third, uint32_t fourth,
                    double value) {
    Observation& o =
        core.Observe(from, to, {element ? Kind::None : Kind::Relation, element ? Kind::Relation : Kind::None},
                     {value, value}, {1e-6, 0, 0.001});
    o.set[element] = code;
    o.third = third;
    o.fourth = fourth;
    o.dimension = 2;
  };
  // A rectangle: right angles at A and B, both sides 200 m.
  relate(0, 5, b, d, a, 0, 0);
  relate(0, 5, a, c, b, 0, 0);
  relate(1, 11, a, d, 0, 0, 200);
  // Keeps D-C parallel to A-B. The four relations settle the four unknown coordinates of C and D
  // with nothing to spare, so the weights don't influence the result.
  relate(0, 1, a, b, d, c, 0);
  const auto run = Adjusted(core);
  const auto& g = run->results;
  // The 200 m come from a relation and not from Add, so a sharper meridian radius is needed: with
  // 6.37e6 the result would read 199.85, outside the tolerance.
  EXPECT_NEAR((g[d].lat - 0.9) * 6.3747e6, 200, 0.02);
  EXPECT_NEAR((g[d].lon - 0.1) * 3.97e6, 0, 0.02);
  EXPECT_NEAR((g[c].lat - g[d].lat) * 6.37e6, 0, 0.02);
  EXPECT_NEAR((g[c].lon - 0.1) * 3.97e6, 400, 0.05);
}

TEST(Core, LocalCoordinatesFindTheirPlace) {
  Core core(2);
  core.Add("A", 0, 0, 0, true);
  core.Add("B", 100, 300, 0, true);
  core.Add("C", 250, 50, 0);
  core.Add("D", -80, 140, 0);
  const geodesy::Stereographic plane(core.setup.ellipsoid, core.truth[1].lat, core.truth[1].lon);
  // The plane touches at A; the turn and the shift of 5000 and 7000 are unknown to the adjustment.
  // A turn this large can't be treated as a small correction to zero, so a usable start has to be
  // found from the known stations A and B.
  for (uint32_t s = 1; s <= 4; ++s) {  // turned by two radians
    const geodesy::PlanePoint p = plane.ToPlane(core.truth[s].lat, core.truth[s].lon);
    core.Observe(s, 0, {Kind::LocalCoordinate, Kind::LocalCoordinate},
                 {5000 + p.x * std::cos(2) - p.y * std::sin(2), 7000 + p.x * std::sin(2) + p.y * std::cos(2)},
                 {0.01, 0, 0.01});
  }
  core.Disturb(3);
  const auto run = Adjusted(core);
  EXPECT_LT(core.Error(*run, 3), 1e-3);
  EXPECT_LT(core.Error(*run, 4), 1e-3);
}

// A station that hangs on one pointing: the same coordinates
// and precision as inside the network, which doesn't feel it.
TEST(Core, FreeStationsAreComputedAfterTheNetwork) {
  // The numbers follow the order of Add below: 3 is P and 5 is F. Each case gives F one single
  // tie, in three, two or one dimension.
  struct {
    uint32_t dimension;
    void (*add)(Core&);
  } cases[] = {{3, [](Core& c) { c.Point(3, 5); }},
               {2, [](Core& c) { c.Point(3, 5); }},
               {1, [](Core& c) { c.Point(3, 5); }},
               {3, [](Core& c) { c.Baseline(5, 3); }},
               {1, [](Core& c) {
                  // The value is target minus standpoint: from F to P it is 56 - 70 = -14 m.
                  c.Observe(5, 3, {Kind::HeightDifference}, {c.truth[3].h - c.truth[5].h}, {400, 3e-5});
                }}};
  for (const auto& free : cases) {
    Core core(free.dimension);
    core.Add("A", 0, 0, 40, true);
    core.Add("B", 60, 420, 48, true);
    core.Add("P", 310, 180, 56);
    core.Add("Q", -220, 260, 36);
    core.Add("F", 500, 350, 70);
    // Stops at 4, so that F takes no part in the network and hangs on the record of the case
    // alone.
    for (uint32_t from = 1; from <= 4; ++from)
      for (uint32_t to = 1; to <= 4; ++to)
        if (from != to) core.Point(from, to);
    free.add(core);
    core.Disturb(2);
    core.setup.settings.terrestrialCoords = core.setup.settings.gpsCoords = true;
    const auto together = Adjusted(core);
    // The same disturbed core is adjusted twice and only this setting differs, so a difference in
    // F can come from nothing else.
    core.setup.settings.filterFreeObservations = true;
    const auto apart = Adjusted(core);
    SCOPED_TRACE(testing::Message() << "case " << &free - cases);
    EXPECT_EQ(apart->freeStations, 1u);
    EXPECT_LT(apart->unknowns.Count(), together->unknowns.Count());
    const StationResult &a = apart->results[5], &b = together->results[5];
    EXPECT_EQ(a.hasPosition, b.hasPosition);
    EXPECT_EQ(a.hasHeight, b.hasHeight);
    // 1e-13 rad is less than a micrometre on the ground, in line with the bound for the height.
    EXPECT_NEAR(a.lat, b.lat, 1e-13);
    EXPECT_NEAR(a.lon, b.lon, 1e-13);
    EXPECT_NEAR(a.h, b.h, 1e-6);
    // A covariance may be close to zero, so the bound is taken from the variances of the station
    // and not from the entry itself. Adding a horizontal one and that of the height keeps it above
    // zero if the dimension leaves one of them out.
    for (int i = 0; i < 6; ++i) EXPECT_NEAR(a.cov[i], b.cov[i], 1e-4 * (b.cov[0] + b.cov[5])) << i;
  }
}

// Approximate positions by what only the core takes; `unknown` stations start without coordinates.
double ApproximationError(Core& core, std::initializer_list<uint32_t> unknown) {
  // Changes the setup of the caller, whose truth is kept for the comparison below. Heights stay as
  // they are.
  for (uint32_t s : unknown) core.setup.stations[s].lat = core.setup.stations[s].lon = 0;
  // Serves only for its directory, in which the project file gets its name.
  Network network(3, 3);
  core.setup.settings.projectFile = network.directory / "core";
  netfit::Run run(core.setup, "Test_");
  EXPECT_TRUE(RunApproximations(run));
  double worst = 0;
  for (uint32_t s : unknown)
    worst = std::max(worst, std::hypot((run.stations[s].lat - core.truth[s].lat) * 6.37e6,
                                       (run.stations[s].lon - core.truth[s].lon) * 3.97e6));
  return worst;
}

TEST(Core, ApproximationsFollowRelations) {
  Core core;
  const uint32_t a = core.Add("A", 0, 0, 0, true), b = core.Add("B", 0, 400, 0, true),
                 c = core.Add("C", 300, 200, 0), d = core.Add("D", 30, 100, 0), e = core.Add("E", 30, 100, 0),
                 f = core.Add("F", 200, 400, 0);
  auto relate = [&](uint32_t from, uint32_t to, uint32_t third, std::initializer_list<uint16_t> codes,
                    double one, double two) {
    Observation& o =
        core.Observe(from, to, {Kind::Relation, codes.size() > 1 ? Kind::Relation : Kind::None}, {one, two});
    std::copy(codes.begin(), codes.end(), o.set.begin());
    o.third = third;
    return &o;
  };
  // A and B are both 360.56 m from C, which leaves a point on either side of the line. From A to B
  // is east, so the left one is C, 300 m to the north.
  relate(a, b, c, {9, 9}, std::hypot(300, 200), std::hypot(300, 200))->dimension = 0;  // to the left
  // 100 m along the line from A to B and 30 m beside it, which is D.
  relate(a, b, d, {7, 3}, 100, 30);
  // E has no other record and can be placed only after D has been found.
  relate(d, e, 0, {8}, 0, 0);
  relate(a, f, b, {0}, M_PI / 2, 0);  // the angle at B from A to F
  core.Observe(a, b, {Kind::None, Kind::Distance}, {0, 400});
  core.Observe(b, f, {Kind::None, Kind::Distance}, {0, 200});
  // The lengths are plain metres while Add uses rounded radii, which makes 400 m east about 0.3 m
  // longer on the ellipsoid; hence half a metre.
  EXPECT_LT(ApproximationError(core, {c, d, e, f}), 0.5);
}

TEST(Core, GpsBaselinesGiveApproximationsAndLoops) {
  Core core;
  const uint32_t a = core.Add("A", 0, 0, 40, true), b = core.Add("B", 5000, 2000, 60),
                 c = core.Add("C", 1000, 7000, 30);
  core.Baseline(a, b);
  core.Baseline(b, c);
  core.Baseline(a, c);
  // Record 2 is the baseline from B to C, so the loop A-B-C misses closure by these 5 cm, in y
  // alone.
  core.setup.observations[2].value[1] += 0.05;
  Network network(3, 3);
  core.setup.settings.projectFile = network.directory / "core";
  netfit::Run run(core.setup, "Test_");
  CLoopResultsPtrArray loops;
  ASSERT_TRUE(RunLoops(run, loops));
  ASSERT_EQ(loops.GetSize(), 1u);
  // The sign depends on the way round the loop is taken, so just the size is compared.
  EXPECT_NEAR(std::fabs(loops[0].dY), 0.05, 1e-6);
  EXPECT_NEAR(loops[0].dX, 0, 1e-6);
  EXPECT_GT(loops[0].dWy, 3);
  EXPECT_EQ(loops[0].nKind, 6u);
  // The bound leaves room for the 5 cm still in the setup.
  EXPECT_LT(ApproximationError(core, {b, c}), 0.1);
}

}  // namespace
}  // namespace netfit

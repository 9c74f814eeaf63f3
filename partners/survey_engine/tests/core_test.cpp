/*
 * Checks the computing core with plain values, without the COM objects around it. Raw readings go
 * through ToSight into one normal form, and those sights are then handed by pointer to FitStation
 * for a single station or to ComputeTraverse for a chain. Angles are radians inside and gon in the
 * test data, so kGon converts at the edges. The sights have to outlive the structures that point
 * to them, which is why the fixtures keep them in arrays or vectors of their own.
 */
#include <gtest/gtest.h>

#include "survey_engine/core/problem.h"
#include "survey_engine/core/station_fit.h"
#include "survey_engine/core/traverse.h"

namespace survey_engine {
namespace {

constexpr double kGon = geodesy::kPi / 200;

// Readings on both faces, against each zero and with the target beside the reflector, of the same target.
TEST(Sight, ReadingsComeToOneForm) {
  const double degree = geodesy::kPi / 180;
  // All four describe a zenith angle of 80° and a direction of 1. The second is the other face,
  // where 360 − 280 = 80 and the direction is half a circle away; the third counts backwards from
  // the horizon, 90 − 10; the last counts from below, 180 − 100.
  const Reading cases[] = {
      {.hz = 1, .vertical = 80 * degree, .slope = 1000},
      {.hz = 1 - geodesy::kPi, .vertical = 280 * degree, .slope = 1000},
      {.hz = -1,
       .vertical = 10 * degree,
       .slope = 1000,
       .counterClockwise = true,
       .kind = ZenithKind::kHorizon},
      {.hz = 1, .vertical = 100 * degree, .slope = 1000, .kind = ZenithKind::kNadir},
  };
  for (const Reading& reading : cases) {
    const Sight sight = ToSight(reading, {});
    EXPECT_NEAR(*sight.hz, 1, 1e-12);
    EXPECT_NEAR(sight.Reduce()->distance, 984.7827, 1e-4);
    EXPECT_NEAR(sight.Reduce()->rise, 173.7144, 1e-4);
    EXPECT_NEAR(*sight.RiseAt(984.7827), 173.7144, 1e-4);  // also where no distance is measured
  }
  // A level line still rises 0.0683 m over 1000 m: earth curvature less refraction, 1000² × 0.87 /
  // (2 × 6371000).
  const Sight level = ToSight({.hz = 0, .vertical = geodesy::kPi / 2, .slope = 1000}, {});
  EXPECT_NEAR(level.Reduce()->distance, 1000, 1e-4);
  EXPECT_NEAR(level.Reduce()->rise, 0.0683, 1e-4);

  // The target is 3 + 1 = 4 m ahead and 5 m to the right, so both direction and distance change,
  // while `up` goes into the rise.
  const Sight beside =
      ToSight({.hz = 0, .vertical = geodesy::kPi / 2, .slope = 3, .right = 5, .along = 1, .up = 2}, {});
  EXPECT_NEAR(*beside.hz, std::atan2(5, 4), 1e-12);
  EXPECT_NEAR(beside.Reduce()->distance, std::hypot(4, 5), 1e-4);
  EXPECT_NEAR(beside.Reduce()->rise, 2, 1e-4);
  // Without a distance, 5 m to the side can't be turned into an angle, so the sight has no
  // direction at all.
  EXPECT_FALSE(ToSight({.hz = 0, .vertical = 1, .right = 5}, {}).hz);
}

struct Targets {
  const Place places[3] = {{1000, 1000, 101}, {1100, 1000, 99}, {1050, 1120, 104}};
  std::vector<Sight> sights;
  std::vector<KnownSight> known;
  // gon, metres, gon; zeros weren't measured
  explicit Targets(std::vector<std::array<double, 3>> readings) {
    for (const auto& [hz, slope, zenith] : readings) {
      Reading reading{.hz = hz * kGon, .rodHeight = 1.5};
      if (slope) {
        reading.slope = slope;
        reading.vertical = zenith * kGon;
      }
      sights.push_back(ToSight(reading, {}));
    }
    // Filled in a second loop because `known` keeps addresses of elements in `sights`, which move
    // while that vector still grows. A copy of this struct would point into the original.
    for (std::size_t i = 0; i < sights.size(); ++i) known.push_back({&sights[i], places[i]});
  }
};

TEST(StationFit, Resection) {
  Targets targets({{235.7716, 0, 0}, {137.0447, 0, 0}, {370.9666, 0, 0}});
  const StationFit fit = FitStation({}, targets.known, false);
  EXPECT_NEAR(fit.station.place.east, 1060, 1e-4);
  EXPECT_NEAR(fit.station.place.north, 1050, 1e-4);
  EXPECT_NEAR(fit.orientation.value / kGon, 20, 1e-4);
  // Three unknowns, east, north and orientation, need three directions; two throw.
  EXPECT_THROW(FitStation({}, std::span(targets.known).first(2), false), Trouble);
}

TEST(StationFit, FreeStation) {
  Targets targets({{235.7731, 78.110, 99.2678}, {137.0437, 64.038, 101.0923}, {370.9686, 70.819, 96.4931}});
  const StationFit fit = FitStation({.instrumentHeight = 1.6}, targets.known, true);
  EXPECT_NEAR(fit.station.place.east, 1060, 1e-4);
  EXPECT_NEAR(fit.station.place.north, 1049.9987, 1e-4);
  EXPECT_NEAR(*fit.station.place.height, 99.9999, 1e-4);
  EXPECT_NEAR(fit.orientation.value / kGon, 19.9992, 1e-4);
  // The covariance holds variances in square metres, so the roots are deviations in metres.
  EXPECT_NEAR(std::sqrt(fit.station.covariance.ee), 0.00164, 1e-5);
  EXPECT_NEAR(std::sqrt(fit.station.covariance.nn), 0.00177, 1e-5);
  EXPECT_NEAR(std::sqrt(fit.orientation.variance), 2.189e-5, 1e-8);
  EXPECT_TRUE(fit.outliers.empty());
}

// A distance of 0 gives a sight with a direction alone, as the closing sight of the traverse
// needs.
Sight Level(double gon, double distance) {
  Reading reading{.hz = gon * kGon};
  if (distance > 0) {
    reading.slope = distance;
    reading.vertical = geodesy::kPi / 2;
  }
  return ToSight(reading, {});
}

TEST(Traverse, LinkBetweenKnownDirections) {
  // `back` serves three stations, since each reads 0 towards the one before it. The last forward
  // sight has no distance and leads to the known point that closes the directions.
  const Sight back = Level(0, 0), forward[] = {Level(92.086, 144.234), Level(254.382, 114.012),
                                               Level(140.099, 128.071), Level(167.825, 0)};
  std::vector<TraverseStation> stations(4);
  for (int i = 0; i < 3; ++i) {
    stations[i].forward = {&forward[i]};
    stations[i + 1].back = {&back};
  }
  stations[0].station.place = {1000, 1000};
  stations[3].station.place = {1330, 1130};
  stations[0].isPlaced = stations[3].isPlaced = stations[1].isNew = stations[2].isNew = true;
  stations[0].known = {{&back, {900, 1200}}};
  stations[3].known = {{&forward[3], {1400, 1300}}};

  struct {
    TraverseAdjustment method;
    double p1[2], p2[2], f[2];
  } cases[] = {
      {TraverseAdjustment::kMisclosureOnly,
       {1120.0133, 1080.0016},
       {1230.0074, 1050.0011},
       {-0.0211, 0.0025}},
      {TraverseAdjustment::kCrandall, {1119.9995, 1079.9981}, {1230.0052, 1050.0023}, {-0.0125, -0.0188}},
      {TraverseAdjustment::kCompass, {1120.0060, 1079.9985}, {1229.9984, 1049.9998}, {-0.0125, -0.0188}},
      {TraverseAdjustment::kTransit, {1120.0061, 1079.9976}, {1229.9981, 1050.0015}, {-0.0125, -0.0188}},
      {TraverseAdjustment::kLeastSquares, {1120.0077, 1079.9990}, {1229.9974, 1049.9992}, {-0.0211, 0.0025}},
  };
  // Compass, transit and Crandall report the misclosure left after the closing angle is shared
  // out, −0.0125 and −0.0188; the other two report the one before, −0.0211 and 0.0025.
  for (const auto& c : cases) {
    SCOPED_TRACE(static_cast<int>(c.method));
    const TraverseResult result = ComputeTraverse(stations, c.method);
    const Place &p1 = result.stations[1].station.place, &p2 = result.stations[2].station.place;
    EXPECT_NEAR(p1.east, c.p1[0], 1e-4);
    EXPECT_NEAR(p1.north, c.p1[1], 1e-4);
    EXPECT_NEAR(p2.east, c.p2[0], 1e-4);
    EXPECT_NEAR(p2.north, c.p2[1], 1e-4);
    EXPECT_NEAR(result.misclosure->east, c.f[0], 1e-4);
    EXPECT_NEAR(result.misclosure->north, c.f[1], 1e-4);
    EXPECT_NEAR(std::abs(*result.closingAngle) / kGon, 0.00846, 1e-5);
  }
  const TraverseResult compass = ComputeTraverse(stations, TraverseAdjustment::kCompass);
  // The misclosure split along the line from start to end, (330, 130) / 354.68: 0.0125 × 0.9304 +
  // 0.0188 × 0.3665 = 0.0185, given without a sign.
  EXPECT_NEAR(compass.misclosure->along, 0.0185, 1e-4);
  EXPECT_NEAR(compass.misclosure->across, 0.0129, 1e-4);
  const Covariance c =
      ComputeTraverse(stations, TraverseAdjustment::kLeastSquares).stations[1].station.covariance;
  EXPECT_NEAR(std::sqrt(c.ee), 0.0030, 1e-4);
  EXPECT_NEAR(std::sqrt(c.nn), 0.0033, 1e-4);
}

}  // namespace
}  // namespace survey_engine

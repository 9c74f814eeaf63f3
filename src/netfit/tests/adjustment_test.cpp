// Networks with known results, through the exported functions. The results come from a dense solver whose
// observation equations were differentiated numerically.
#include <gtest/gtest.h>

#include <utility>

#include "netfit/testing/network.h"

namespace {

// Two fixed stations, two new ones, all pointings with direction, distance and zenith angle.
struct TotalStationNetwork : Network {
  explicit TotalStationNetwork(unsigned phase) : Network(3, phase) {
    // Code 12 makes position and height known. In phase 1 nothing is known, and the network has to
    // get its datum from inner constraints.
    const uint32_t known = phase == 1 ? 0 : 12;
    const uint32_t a = Add("A", 0.9, 0.1, 40, known), b = Add("B", 0.900009412242, 0.100105716717, 48, known);
    // The approximations are deliberately rough: P starts about 1.8 m north of its adjusted place
    // and 0.9 m too high, Q about 1 m too low. A single linear step would not reach the tolerances
    // below.
    const uint32_t p = Add("P", 0.900048943659, 0.100045558871, 56),
                   q = Add("Q", 0.899965331575, 0.100064940269, 36);
    auto observe = [&](uint32_t from, uint32_t to, double direction, double distance, double zenith) {
      // Valid until the next call adds a record, so the heights and centring errors are set at
      // once. Instrument and target differ by 0.1 m in height, which the kernel has to take into
      // account in both directions of a line.
      Adjora::_OBSERVATION& o =
          Observe(from, to, direction, distance, zenith, {1.5e-5, 0, 0.003, 2e-6, 1.5e-5, 0});
      o.dInstrHeight = 1.6;
      o.dTargetHeight = 1.5;
      o.dCentring[0] = 0.0005;
      o.dCentring[1] = 0.001;
      o.dCentring[2] = 0.0005;
      o.dCentring[3] = 0.001;
    };
    observe(a, b, 0.4288626, 424.3458, 1.5522233);
    observe(a, p, 5.8095095, 359.0155, 1.5289775);
    observe(a, q, 1.2731564, 340.7107, 1.5798198);
    observe(b, a, 2.5705196, 424.3386, 1.5899198);
    observe(b, p, 3.5189607, 346.5975, 1.5505735);
    observe(b, q, 1.6604788, 322.7480, 1.6051260);
    observe(p, a, 0.6679086, 359.0255, 1.6132211);
    observe(p, b, 5.6605011, 346.5959, 1.5916989);
    observe(q, a, 1.4148093, 340.7106, 1.5623800);
    observe(q, b, 2.8020495, 322.7365, 1.5371510);
  }
};

// At latitude 0.9 a micrometre eastwards is 1 / cos(0.9) = 1.61 times as large an angle as one
// northwards. Longitudes are therefore compared with twice this tolerance.
constexpr double kMicrometre = 1e-6 / 6.4e6;  // in latitude

TEST(Adjustment, TotalStationNetworkBetweenFixedStations) {
  // The known stations state no variances, so weighting them (3) and constraining them (4) must
  // give the same figures.
  for (unsigned phase : {3u, 4u}) {
    TotalStationNetwork net(phase);
    ASSERT_EQ(net.Adjust(), 1) << net.Messages();
    const Adjora::_STATION &p = net.stations[2], &q = net.stations[3];
    EXPECT_NEAR(p.dX, 0.9000486540593, kMicrometre);
    EXPECT_NEAR(p.dY, 0.1000453577488, 2 * kMicrometre);
    EXPECT_NEAR(p.dH, 55.1224012, 1e-6);
    EXPECT_NEAR(q.dX, 0.8999654727332, kMicrometre);
    EXPECT_NEAR(q.dY, 0.1000654562760, 2 * kMicrometre);
    EXPECT_NEAR(q.dH, 37.0310867, 1e-6);
    // The caller's covariance runs along the rows of the upper triangle: north, east and up have
    // their variances at 0, 3 and 5. In the kernel's StationResult::cov the east variance is
    // element 2, so the two can't be copied index by index.
    EXPECT_NEAR(std::sqrt(p.dCov[0]), 0.00213624, 3e-7);
    EXPECT_NEAR(std::sqrt(p.dCov[3]), 0.00276612, 3e-7);
    EXPECT_NEAR(std::sqrt(p.dCov[5]), 0.00273687, 3e-7);
    EXPECT_NEAR(p.dEllA, 0.00277371, 3e-7);
    EXPECT_NEAR(p.dEllB, 0.00212638, 3e-7);
    EXPECT_NEAR(p.dEllPhi, 1.455418, 1e-4);
    // Ten pointings give 30 elements; P and Q have six coordinates and the four stations one
    // orientation each, so 30 - 10 = 20. Known coordinates add as many pseudo-observations as
    // unknowns and change nothing.
    EXPECT_EQ(+net.statistics.nDegreesOfFreedom, 20u);
    EXPECT_NEAR(net.statistics.dFTest, 1.093762, 1e-5);

    // Redundancies are whole percents and add up to 2000, the 20 degrees of freedom. Distances and
    // zenith angles between A and B reach 100 because both ends are fixed, so their errors show in
    // full. P and Q have two directions each and one orientation, which leaves test values of
    // equal size and opposite sign.
    struct {
      double w[3];
      int redundancy[3];
    } expected[] = {
        {{-0.52768, 1.94809, 1.06811}, {61, 100, 100}}, {{0.71764, -0.66745, 0.89109}, {55, 61, 76}},
        {{-0.16091, -0.05663, -0.53253}, {55, 62, 76}}, {{-0.91169, -0.85546, 0.33006}, {61, 100, 100}},
        {{0.21987, 1.05488, 1.20234}, {54, 60, 74}},    {{0.74731, 0.76925, 0.36374}, {54, 60, 74}},
        {{-0.95462, -0.13241, -0.85668}, {44, 61, 76}}, {{0.95462, -0.90802, 2.95087}, {44, 60, 74}},
        {{0.16182, 0.50159, -1.39906}, {43, 62, 76}},   {{-0.16182, -0.85963, 1.20370}, {43, 60, 74}}};
    for (size_t i = 0; i < 10; ++i)
      for (int k = 0; k < 3; ++k) {
        EXPECT_NEAR(net.Result(i + 1).fWTest[k], expected[i].w[k], 1e-4)
            << "record " << i + 1 << ", element " << k;
        EXPECT_EQ(+net.Result(i + 1).nRedundancy[k], expected[i].redundancy[k]);
      }
    const Adjora::_OBSERVATION_RESULT& ap = net.Result(2);
    const double residual[] = {8.0673e-6, -0.0019657, 1.2033e-5}, mdb[] = {8.4132e-5, 0.0200969, 7.3601e-5};
    const double biasToNoise[] = {1.8848, 3.3350, 2.3341};
    for (int k = 0; k < 3; ++k) {
      // Element 1 is a distance in metres, the others are angles in radians; hence the two
      // tolerances.
      EXPECT_NEAR(ap.dResidual[k], residual[k], k == 1 ? 1e-6 : 1e-9);
      EXPECT_NEAR(ap.dMdb[k], mdb[k], 1e-4 * mdb[k]);
      EXPECT_NEAR(ap.dBiasToNoise[k], biasToNoise[k], 1e-3);
    }
  }
}

// Two runs of one set-up agree, and precision rests on the estimated variance factor if asked.
TEST(Adjustment, PrecisionFromTheEstimatedVarianceFactor) {
  for (unsigned phase : {3u, 4u}) {
    TotalStationNetwork net(phase);
    // With 2 the standard deviations grow by the root of the estimated factor and the test values
    // shrink by it: sqrt(1.093762) = 1.0458 turns 0.00277371 into 0.0029008 and 1.94809 into
    // 1.8627.
    net.settings.nVarianceFactor = 2;
    net.HandOver();
    // Handed over once, run twice. The first run writes its results over the caller's
    // observations, so the second agrees because the set-up has its own copies and a run leaves
    // them as they were. Calling net.Adjust() here would hand over results as if they were
    // observations.
    for (int run = 0; run < 2; ++run) {
      ASSERT_EQ(Adjora::Adjust(net.statistics, 0), 1);
      EXPECT_NEAR(net.statistics.dFTest, 1.093762, 1e-5);
      EXPECT_NEAR(net.stations[2].dEllA, 0.00277371 * std::sqrt(1.093762), 3e-7);
      EXPECT_NEAR(net.Result(1).fWTest[1], 1.94809 / std::sqrt(1.093762), 1e-4);
    }
  }
}

// The same without known stations. The datum must not press on the network: moving the approximate
// coordinates by a metre changes nothing but the place.
TEST(Adjustment, FreeTotalStationNetwork) {
  for (bool held : {false, true}) {
    TotalStationNetwork net(1);
    if (held)
      for (int i = 0; i < 2; ++i) {
        net.stations[i].nType = 8;
        net.stations[i].nKnown = 12;
      }
    // Five centimetres are many times the precision of the distances. If A and B were both held in
    // full, the variance factor would jump; it stays because known stations in a free network
    // supply the datum and no more.
    net.stations[1].dX += 0.05 / 6.4e6;
    ASSERT_EQ(net.Adjust(), 1) << net.Messages();
    EXPECT_NEAR(net.statistics.dFTest, 1.067163, 1e-5);
    EXPECT_NEAR(net.Result(8).fWTest[2], 2.6040, 2e-4);
  }
  // A, P and Q move by different amounts and in different directions, so the shape of the
  // approximate network changes and not just its place. Dividing by 4e6 gives about a metre
  // eastwards, the radius of the parallel at latitude 0.9 being some 3.97e6 m.
  for (double shift : {0.0, 1.0}) {
    TotalStationNetwork net(1);
    net.stations[2].dX += shift / 6.4e6;
    net.stations[3].dY -= shift / 4e6;
    net.stations[0].dH -= shift;
    ASSERT_EQ(net.Adjust(), 1) << net.Messages();
    // Four inner constraints, three shifts and a turn about the vertical, join the 30 elements.
    // Against twelve coordinates and four orientations that leaves 34 - 16 = 18. Tilts need no
    // constraint because the zenith angles fix them.
    EXPECT_EQ(+net.statistics.nDegreesOfFreedom, 18u);
    EXPECT_NEAR(net.statistics.dFTest, 1.067163, 1e-5);
    const double ab[] = {-0.5228, 2.0105, 0.4138}, ap[] = {0.6030, -0.7290, 0.4264};
    for (int k = 0; k < 3; ++k) {
      EXPECT_NEAR(net.Result(1).fWTest[k], ab[k], 2e-4);
      EXPECT_NEAR(net.Result(2).fWTest[k], ap[k], 2e-4);
    }
    EXPECT_NEAR(net.Result(8).fWTest[2], 2.6040, 2e-4);
    const double sd[4][3] = {{0.0012496, 0.0013829, 0.0017599},
                             {0.0012377, 0.0013890, 0.0017092},
                             {0.0016777, 0.0011909, 0.0021520},
                             {0.0016684, 0.0012002, 0.0020555}};
    for (int i = 0; i < 4; ++i) {
      EXPECT_NEAR(std::sqrt(net.stations[i].dCov[0]), sd[i][0], 1e-6);
      EXPECT_NEAR(std::sqrt(net.stations[i].dCov[3]), sd[i][1], 1e-6);
      EXPECT_NEAR(std::sqrt(net.stations[i].dCov[5]), sd[i][2], 1e-6);
    }
  }
}

// Nothing tells where such networks lie or which way they look, whatever their size.
TEST(Adjustment, TooFewKnownCoordinatesAreSingular) {
  // From about 60 m to 19 km between A and B: the singularity has to be recognised at each scale,
  // not just where numbers happen to be well conditioned.
  for (double size : {1e-5, 1e-4, 3e-3})
    for (unsigned phase : {1u, 3u, 4u})
      for (auto [first, second] : {std::pair(12u, 0u), {12u, 10u}, {11u, 11u}, {10u, 10u}}) {
        Network net(3, phase);
        net.Add("A", 0.9, 0.1, 40, first);
        net.Add("B", 0.9 + size, 0.1 + size, 48, second);
        net.Add("C", 0.9 + size / 2, 0.1 - size / 3, 55);
        for (uint32_t from : {1u, 2u, 3u})
          for (uint32_t to : {1u, 2u, 3u})
            if (from != to) net.Simulate(from, to, {1.5e-5, 0, 0.003, 2e-6, 1.5e-5, 0});
        // Moves C by 6 mm, so that the observed values don't already agree with the start and
        // there is something to solve for.
        net.stations[2].dX += 1e-9;
        EXPECT_EQ(net.Adjust(), 0) << size << " " << phase << " " << first << " " << second;
        EXPECT_NE(net.Messages().find("Singularity in"), std::string::npos) << net.Messages();
      }
}

// A line can turn about itself; the constraints of a free network can't all hold it.
TEST(Adjustment, SingleDistanceIsNoNetwork) {
  Network net(3, 1);
  net.Add("A", 0.9, 0.1, 40);
  net.Add("B", 0.9002, 0.1001, 60);
  // Simulate observes all three elements. Switching off the direction here and the zenith angle
  // below leaves one distance for six coordinates.
  net.Simulate(1, 2, {0, 0, 0.003}).nOff1 = 1;
  net.observations.back().nOff3 = 1;
  EXPECT_EQ(net.Adjust(), 0);
  EXPECT_NE(net.Messages().find("Singularity in"), std::string::npos) << net.Messages();
}

TEST(Adjustment, LevellingFindsItsOutlier) {
  // The second case misreads the third line by 15 mm. With a redundancy of 43 percent its own
  // residual takes 0.0064688 m of that, from 0.00069516 to 0.00716391; the rest goes into the
  // heights and the other lines.
  struct {
    double cd, heights[3], f, residual[6], w[6];
  } cases[] = {{-3.7180,
                {12.34241187, 15.11338803, 11.39469287},
                1.818740,
                {0.00068813, 0.00152385, 0.00069516, 0.00059287, -0.00058803, 0.00001900},
                {1.817412, 2.093679, 1.350493, 1.254069, -0.686702, 0.030091}},
               {-3.7030,
                {12.34203687, 15.10784506, 11.39768115},
                65.775954,
                {0.00106313, 0.00669182, 0.00716391, 0.00358115, 0.00495494, -0.00334428},
                {2.807827, 9.194172, 13.917452, 7.575024, 5.786414, -5.295318}}};
  for (const auto& expected : cases) {
    LevellingNetwork net(expected.cd);
    ASSERT_EQ(net.Adjust(), 1) << net.Messages();
    for (int i = 0; i < 3; ++i) EXPECT_NEAR(net.stations[i + 1].dH, expected.heights[i], 1e-7);
    EXPECT_NEAR(net.statistics.dFTest, expected.f, 1e-4);
    for (int i = 0; i < 6; ++i) {
      EXPECT_NEAR(net.Result(i + 1).dResidual[0], expected.residual[i], 1e-8);
      EXPECT_NEAR(net.Result(i + 1).fWTest[0], expected.w[i], 1e-4);
    }
    // These follow from geometry and precision alone, so one set of numbers serves both cases,
    // with and without the blunder.
    const double mdb[] = {0.00447016, 0.00523225, 0.00493218, 0.00447516, 0.00543552, 0.00468992};
    const double biasToNoise[] = {5.63119, 3.55395, 4.74541, 4.69474, 3.02567, 3.68927};
    for (int i = 0; i < 6; ++i) {
      EXPECT_NEAR(net.Result(i + 1).dMdb[0], mdb[i], 1e-7);
      EXPECT_NEAR(net.Result(i + 1).dBiasToNoise[0], biasToNoise[i], 1e-4);
    }
  }
  LevellingNetwork net(-3.7030);
  ASSERT_EQ(net.Adjust(), 1);
  // The rejected tests come with the largest first. The code is ten times the element code, here 5
  // for a height difference. The estimated error is the residual over the redundancy, 0.00716391 /
  // 0.43125 = 0.016612: the 15 mm put in and the line's own share of chance.
  const Adjora::_REJECTED_TEST& worst = net.statistics.observations[0];
  EXPECT_EQ(+worst.nNumber, 3u);
  EXPECT_EQ(+worst.nCode, 50u);
  EXPECT_NEAR(worst.dError, 0.0166120, 1e-6);
  // Five lines are beyond the critical value, the first one with 2.81 isn't. Entry 5, the sixth,
  // is therefore empty, which a number of 0 marks.
  EXPECT_EQ(+net.statistics.observations[5].nNumber, 0u);
}

TEST(Adjustment, DistanceIntersectionInThePlane) {
  Network net(2, 3);
  // A coefficient of 1 lets the ray follow the curvature of the earth. With zenith angles of pi/2
  // the sights are then level, and the distances count as horizontal ones.
  net.settings.dRefraction[0] = 1;
  const double known[4][2] = {{0.9, 0.1},
                              {0.900007843535, 0.100201365176},
                              {0.900109809491, 0.100163609205},
                              {0.900097259835, 0.099979863482}};
  for (const auto& station : known) net.Add("K", station[0], station[1], 0, 11);
  const uint32_t p = net.Add("P", 0.900051767332, 0.100103199652);
  const double distance[] = {526.3189, 480.5663, 440.8384, 568.8894};
  // The third and fourth value are the constant and the proportional part of a distance's
  // precision, and they add up: 0.002 + 3e-6 * 526.3189 = 0.003579 m for the first one.
  for (uint32_t i = 0; i < 4; ++i) net.Observe(p, i + 1, 0, distance[i], M_PI / 2, {0, 0, 0.002, 3e-6});
  ASSERT_EQ(net.Adjust(), 1) << net.Messages();
  const Adjora::_STATION& s = net.stations[4];
  EXPECT_NEAR(s.dX, 0.9000518297278, kMicrometre);
  EXPECT_NEAR(s.dY, 0.1001031250765, 2 * kMicrometre);
  EXPECT_NEAR(std::sqrt(s.dCov[0]), 0.002656285, 1e-8);
  // A negative covariance of north and east means that the long axis lies west of north, hence the
  // negative bearing below.
  EXPECT_NEAR(s.dCov[1], -2.935327e-7, 1e-12);
  EXPECT_NEAR(s.dEllA, 0.002666063, 1e-8);
  EXPECT_NEAR(s.dEllPhi, -0.1754783, 1e-5);
  EXPECT_NEAR(net.statistics.dFTest, 0.544360, 1e-5);
  // By distance: residual, test value, minimal detectable bias, bias-to-noise ratio.
  const double expected[4][4] = {{0.0025179, 0.950875, 0.01998855, 3.75737},
                                 {0.0013084, 0.554457, 0.02074138, 4.38679},
                                 {0.0021424, 0.985324, 0.02097880, 4.77427},
                                 {0.00067793, 0.245680, 0.02057468, 3.70618}};
  for (int i = 0; i < 4; ++i) {
    EXPECT_NEAR(net.Result(i + 1).dResidual[1], expected[i][0], 1e-6);
    EXPECT_NEAR(net.Result(i + 1).fWTest[1], expected[i][1], 1e-4);
    EXPECT_NEAR(net.Result(i + 1).dMdb[1], expected[i][2], 1e-6);
    EXPECT_NEAR(net.Result(i + 1).dBiasToNoise[1], expected[i][3], 1e-3);
  }
}

TEST(Adjustment, TraverseShowsItsMisclosure) {
  Network net(2, 3);
  net.settings.dRefraction[0] = 1;
  const uint32_t k = net.Add("K", 0.899937251719, 0.099924488059, 0, 11), a = net.Add("A", 0.9, 0.1, 0, 11),
                 b = net.Add("B", 0.900037648968, 0.100254223534, 0, 11),
                 l = net.Add("L", 0.900109809491, 0.10028946244, 0, 11),
                 p = net.Add("P", 0.900028236726, 0.100078029006),
                 q = net.Add("Q", 0.900009412242, 0.100173677464);
  // A distance of 0 means that just the direction was observed. K and L serve as targets that
  // orient the two ends of the traverse.
  struct {
    uint32_t from, to;
    double direction, distance, wDirection, wDistance, residual;
  } lines[] = {
      {a, k, 3.38514241, 0, -0.80132, 0, 0}, {a, p, 0.64398883, 358.4487, 0.80132, 2.13612, 0.0041844},
      {p, a, 3.08564258, 0, 0.26933, 0, 0},  {p, q, 0.77750256, 398.9444, -0.26933, 2.08406, 0.0041118},
      {q, p, 2.71917020, 0, -1.78836, 0, 0}, {q, b, 5.04075400, 367.1088, 1.78836, 2.13746, 0.0042437},
      {b, q, 0.29918441, 0, -0.33257, 0, 0}, {b, l, 2.67858633, 0, 0.33257, 0, 0}};
  // A distance needs the zenith angle to be reduced to the plane; without a distance the 0 leaves
  // that element out too.
  for (const auto& line : lines)
    net.Observe(line.from, line.to, line.direction, line.distance, line.distance > 0 ? M_PI / 2 : 0,
                {1.5e-5, 0, 0.003, 2e-6});
  ASSERT_EQ(net.Adjust(), 1) << net.Messages();
  EXPECT_NEAR(net.stations[p - 1].dX, 0.9000282700300, kMicrometre);
  EXPECT_NEAR(net.stations[p - 1].dY, 0.1000779922153, 2 * kMicrometre);
  EXPECT_NEAR(net.stations[q - 1].dX, 0.9000093736476, kMicrometre);
  EXPECT_NEAR(net.stations[q - 1].dY, 0.1001737234306, 2 * kMicrometre);
  // Eight directions and three distances against four coordinates and four orientations: 11 - 8 =
  // 3, as in a traverse tied to bearings and positions at both ends.
  EXPECT_EQ(+net.statistics.nDegreesOfFreedom, 3u);
  EXPECT_NEAR(net.statistics.dFTest, 1.834785, 1e-4);
  for (size_t i = 0; i < 8; ++i) {
    EXPECT_NEAR(net.Result(i + 1).fWTest[0], lines[i].wDirection, 1e-4);
    if (lines[i].distance == 0) continue;
    EXPECT_NEAR(net.Result(i + 1).fWTest[1], lines[i].wDistance, 1e-4);
    EXPECT_NEAR(net.Result(i + 1).dResidual[1], lines[i].residual, 1e-6);
  }
}

TEST(Adjustment, FreeNetworkStaysWhereItWasOnAverage) {
  Network net(2, 1);
  net.settings.dRefraction[0] = 1;
  // North and east are the expected shifts from the approximate coordinates, in metres. Each of
  // the two columns adds up to zero, which is what the inner constraints demand of a free network.
  struct {
    double lat, lon, north, east, sdNorth, sdEast;
  } stations[] = {{0.9, 0.1, -0.002145, 0.013371, 0.00221059, 0.00207548},
                  {0.900006274828, 0.100130887364, -0.018744, 0.010883, 0.00208176, 0.00220949},
                  {0.900075297937, 0.100151023882, -0.006648, -0.022242, 0.00213109, 0.00212474},
                  {0.900087847593, 0.100022653582, 0.034271, -0.006504, 0.00215856, 0.00215816},
                  {0.90004235509, 0.100075511941, -0.006734, 0.004492, 0.00243901, 0.00236564}};
  for (const auto& s : stations) net.Add("S", s.lat, s.lon);
  struct {
    uint32_t from, to;
    double distance, w;
  } lines[] = {{1, 2, 521.5319, 0.93608},  {1, 3, 768.3246, 0.69905}, {1, 4, 567.2200, 1.13802},
               {1, 5, 403.5893, -1.70687}, {2, 3, 447.2203, 0.84361}, {2, 4, 674.7958, 0.21554},
               {2, 5, 318.2832, -0.92716}, {3, 4, 516.1771, 1.02384}, {3, 5, 366.1533, -1.59544},
               {4, 5, 358.0776, -1.11174}};
  for (const auto& line : lines)
    net.Observe(line.from, line.to, 0, line.distance, M_PI / 2, {0, 0, 0.003, 2e-6});
  ASSERT_EQ(net.Adjust(), 1) << net.Messages();
  // Ten distances and three constraints, two shifts and a turn, against ten coordinates. The
  // distances supply the scale, so it needs no constraint.
  EXPECT_EQ(+net.statistics.nDegreesOfFreedom, 3u);
  EXPECT_NEAR(net.statistics.dFTest, 1.141461, 1e-5);
  for (int i = 0; i < 5; ++i) {
    const Adjora::_STATION& s = net.stations[i];
    // Turns the shifts into metres with the radii of curvature at latitude 0.9, along the meridian
    // here and across it in the next line, where the cosine allows for the shorter parallel.
    EXPECT_NEAR((s.dX - stations[i].lat) * 6374676.6, stations[i].north, 2e-6);
    EXPECT_NEAR((s.dY - stations[i].lon) * 6391277.2 * std::cos(s.dX), stations[i].east, 2e-6);
    EXPECT_NEAR(std::sqrt(s.dCov[0]), stations[i].sdNorth, 1e-7);
    EXPECT_NEAR(std::sqrt(s.dCov[3]), stations[i].sdEast, 1e-7);
  }
  for (int i = 0; i < 10; ++i) EXPECT_NEAR(net.Result(i + 1).fWTest[1], lines[i].w, 1e-4);
}

// ---- what networks of exact observations must do

// Six stations around a seventh, 300 m apart, everything observed from everywhere without an error.
struct ExactNetwork : Network {
  ExactNetwork(unsigned dimension, unsigned phase, std::initializer_list<uint32_t> known = {})
      : Network(dimension, phase) {
    // A to F lie on a circle of 4.7e-5 radians, about 300 m, with G in the middle; dividing by the
    // cosine keeps it round on the ground. Heights rise from 100 to 142 m in steps of 7.
    for (int i = 0; i < 7; ++i) {
      const double angle = i * M_PI / 3, radius = i < 6 ? 4.7e-5 : 0;
      Add(std::string(1, static_cast<char>('A' + i)).c_str(), 0.9 + radius * std::cos(angle),
          0.1 + radius * std::sin(angle) / std::cos(0.9), 100 + 7 * i);
    }
    // Gives 42 records, six for each station in turn: records 1 to 6 are from A, and record 9 is B
    // to D. Tests below rely on this order when they pick a record by number.
    for (uint32_t i = 1; i <= 7; ++i)
      for (uint32_t j = 1; j <= 7; ++j)
        if (i != j) Simulate(i, j, {1e-5, 0, 0.002, 2e-6, 1e-5, 0});
    // Marked after the simulation, which doesn't depend on it: known stations keep the true
    // coordinates.
    for (uint32_t s : known) {
      stations[s - 1].nType = 8;
      stations[s - 1].nKnown = 12;
    }
  }
};

// Metres between two places that nearly coincide. Rounded radii will do, because they multiply
// very small differences.
double Apart(const Adjora::_STATION& a, const Adjora::_STATION& b) {
  return std::hypot((a.dX - b.dX) * 6.37e6, (a.dY - b.dY) * 6.39e6 * std::cos(a.dX), a.dH - b.dH);
}

// Approximations a few metres off come back to the truth, in every phase, whatever the datum.
TEST(Adjustment, ExactObservationsGiveExactCoordinates) {
  struct {
    unsigned dimension, phase;
    std::initializer_list<uint32_t> known;
  } cases[] = {{3, 3, {1, 4}}, {3, 4, {1, 4}}, {3, 1, {1, 4}}, {2, 3, {2, 3}},
               {2, 1, {2, 3}}, {1, 3, {5}},    {1, 1, {5}}};
  for (const auto& c : cases) {
    SCOPED_TRACE(testing::Message() << c.dimension << "D, phase " << c.phase);
    ExactNetwork net(c.dimension, c.phase, c.known);
    const std::vector<Adjora::_STATION> truth = net.stations;
    for (Adjora::_STATION& s : net.stations)
      if (s.nType != 8) {
        // Shifts of about 3.2 m north and 3.2 m west; the height is 2 m off. In the plane heights
        // aren't solved for, so a wrong one would stay wrong and count in Apart.
        if (c.dimension > 1) {
          s.dX += 5e-7;
          s.dY -= 8e-7;
        }
        if (c.dimension != 2) s.dH += 2;
      }
    if (c.dimension == 1)  // which needs no positions
      for (Adjora::_STATION& s : net.stations) {
        s.dX = 0.9;
        s.dY = 0.1;
      }
    ASSERT_EQ(net.Adjust(), 1) << net.Messages();
    for (size_t i = 0; i < 7; ++i) {
      // The levelling run had its positions flattened to one point. They are put back so that
      // Apart measures the heights alone.
      if (c.dimension == 1) {
        net.stations[i].dX = truth[i].dX;
        net.stations[i].dY = truth[i].dY;
      }
      // Plane and height networks work with reduced observations, which agree less closely with
      // the spatial simulation than the observations themselves do.
      EXPECT_LT(Apart(net.stations[i], truth[i]), c.dimension == 3 ? 2e-5 : 2e-4) << i;
    }
    EXPECT_LT(net.statistics.dFTest, c.dimension == 3 ? 1e-4 : 0.1);
    EXPECT_EQ(+net.statistics.observations[0].nNumber, 0u);
  }
}

// A slope distance in the plane is reduced with its zenith angle, refraction and the rise of the target.
TEST(Adjustment, SteepSightsInThePlane) {
  Network net(2, 3);
  net.Add("A", 0.9, 0.1, 100, 11);
  net.Add("B", 0.90008, 0.1002, 20, 11);
  net.Add("T", 0.90015, 0.1, 600);
  const Adjora::_STATION truth = net.stations[2];
  // Two distances for the two coordinates of T leave nothing redundant, so an error in the
  // reduction would go straight into the position.
  for (uint32_t from : {1, 2}) {
    net.Simulate(from, 3, {0, 0, 0.002, 0, 1e-4});
    net.observations.back().nOff1 = 1;
  }
  net.stations[2].dX += 1e-8;
  // With the height of T wiped out, the rise of some 500 m can come from the zenith angles alone.
  net.stations[2].dH = 0;
  ASSERT_EQ(net.Adjust(), 1) << net.Messages();
  // At the height of the instruments, which the plane can't know, A is 100 and B 20 metres above it.
  EXPECT_LT(std::hypot((net.stations[2].dX - truth.dX) * 6.37e6, (net.stations[2].dY - truth.dY) * 3.97e6),
            5e-4);
  EXPECT_GT(+net.stations[2].dEllB, 0.04);  // half a kilometre of height times the error of the zenith angles
}

// Over ten kilometres the earth curves away by metres, which must not shorten the distance.
TEST(Adjustment, LongSightsInThePlane) {
  Network net(2, 3);
  net.Add("A", 0.9, 0.1, 0, 11);
  net.Add("B", 0.902, 0.1, 0, 11);
  // T is about 6.4 km north and 7.9 km east of A, so 10.2 km away. The earth falls off by s * s /
  // 2R, about 8 m, over that length.
  net.Add("T", 0.901, 0.102);
  const Adjora::_STATION truth = net.stations[2];
  for (uint32_t from : {1, 2}) net.Simulate(from, 3, {1e-5, 0, 0.002, 0, 1e-5});
  net.stations[2].dX += 1e-7;
  ASSERT_EQ(net.Adjust(), 1) << net.Messages();
  EXPECT_LT(std::hypot((net.stations[2].dX - truth.dX) * 6.37e6, (net.stations[2].dY - truth.dY) * 3.97e6),
            1e-4);
}

// An error between two fixed stations can't move anything, but must be seen.
TEST(Adjustment, FindsErrorsBetweenFixedStationsAndInFixedStations) {
  ExactNetwork distance(3, 3, {1, 4});
  // Changes one record, A to D. The unused element 0 is passed over too, but its stations are 0.
  for (Adjora::_OBSERVATION& o : distance.observations)
    if (o.nFrom == 1 && o.nTo == 4) o.dValue2 += 0.05;
  ASSERT_EQ(distance.Adjust(), 1);
  const Adjora::_REJECTED_TEST& worst = distance.statistics.observations[0];
  EXPECT_EQ(+worst.nCode, 20u);
  // Nothing between two fixed stations can give way, so the estimate returns the whole 5 cm.
  EXPECT_NEAR(worst.dError, 0.05, 1e-4);

  // Two known stations that disagree with the observations don't tell which of them is wrong; the
  // third one does. C is moved 8 cm north, and the test of single coordinates must name its
  // latitude, code 0.
  ExactNetwork station(3, 3, {1, 3, 5});
  station.stations[2].dX += 0.08 / 6.37e6;
  ASSERT_EQ(station.Adjust(), 1);
  EXPECT_EQ(+station.statistics.knownStations[0].nNumber, 3u);
  EXPECT_EQ(+station.statistics.knownCoordinates[0].nNumber, 3u);
  EXPECT_EQ(+station.statistics.knownCoordinates[0].nCode, 0u);
  EXPECT_NEAR(station.statistics.knownCoordinates[0].dError, 0.08, 0.002);
}

// How precise fixed stations are said to be moves nothing, even when they contradict the observations.
TEST(Adjustment, FixedStationsHoldTheNetworkWhateverTheirPrecision) {
  auto adjusted = [](double sd) {
    ExactNetwork net(3, 4, {1, 2, 4});
    // Puts A 2 m too far east, so that known coordinates and observations pull against each other.
    // If the stated precision of 0 or 1 m had any say in phase 4, the two results would differ.
    net.stations[0].dY += 2 / 3.97e6;
    for (uint32_t s : {0, 1, 3}) net.stations[s].dCov[0] = net.stations[s].dCov[3] = sd * sd;
    // EXPECT and not ASSERT: the latter returns without a value, which a lambda that yields the
    // stations can't do.
    EXPECT_EQ(net.Adjust(), 1) << net.Messages();
    return net.stations;
  };
  const auto exact = adjusted(0), rough = adjusted(1);
  for (size_t i = 0; i < exact.size(); ++i) EXPECT_LT(Apart(exact[i], rough[i]), 1e-5) << i;
}

TEST(Adjustment, EstimatesSetParametersAndWritesThemBack) {
  ExactNetwork net(3, 3, {1, 4});
  // The simulated records leave their set number at 0, so freeing set 0 frees the scale and
  // refraction of the whole network.
  net.settings.nScaleFixed[0] = net.settings.nRefractionFixed[0] = 0;
  // Shortened distances need a scale of 1.0001 to become true again. Refraction starts at 0.3 and
  // has to return to the 0.13 of the simulation.
  for (Adjora::_OBSERVATION& o : net.observations) o.dValue2 /= 1.0001;
  net.settings.dRefraction[0] = 0.3;
  ASSERT_EQ(net.Adjust(), 1) << net.Messages();
  EXPECT_NEAR(net.settings.dScale[0], 1.0001, 1e-8);
  EXPECT_NEAR(net.settings.dRefraction[0], 0.13, 1e-4);
  EXPECT_EQ(+net.statistics.nScales, 1u);
}

// Noise three times as large as stated in the distances: the group's variance factor becomes about 9, and
// precision follows it. Each group counts for itself.
TEST(Adjustment, EstimatesVarianceComponents) {
  ExactNetwork net(3, 3, {1, 4});
  net.settings.nVarCompMode = 2;
  net.settings.nMaxVarCompIterations = 20;
  uint32_t random = 1;
  // Twelve uniform numbers from 0 to 1 add up to mean 6 and variance 1, so taking off 6 gives
  // nearly normal noise. The 32-bit product wraps, which keeps the quotient below 1, and the fixed
  // start makes the same noise in each run of the test.
  auto normal = [&] {
    double sum = -6;
    for (int i = 0; i < 12; ++i) sum += (random = random * 1664525 + 1013904223) / 4294967296.0;
    return sum;
  };
  for (size_t i = 1; i < net.observations.size(); ++i) {
    Adjora::_OBSERVATION& o = net.observations[i];
    o.dValue1 += 1e-5 * normal();
    // At 300 m the stated precision is 0.002 + 2e-6 * 300 = 0.0026 m. Directions and zenith angles
    // get noise as large as stated, 1e-5.
    o.dValue2 += 3 * 0.0026 * normal();
    o.dValue3 += 1e-5 * normal();
  }
  // The run writes over both arrays. These copies, taken after the noise was added, let the later
  // runs start from the same readings.
  const auto observations = net.observations;
  const auto stations = net.stations;
  ASSERT_EQ(net.Adjust(), 1) << net.Messages();
  EXPECT_NEAR(net.statistics.dFTest, 1, 0.02);
  const double scaled = net.stations[6].dEllA;
  net.observations = observations;
  net.stations = stations;
  net.settings.nVarCompMode = 0;
  ASSERT_EQ(net.Adjust(), 1);
  // Without the estimate, a third of the elements carry nine times their stated variance, so the
  // factor should be somewhere near (9 + 1 + 1) / 3.
  EXPECT_GT(net.statistics.dFTest, 2);
  EXPECT_GT(scaled, 1.2 * net.stations[6].dEllA);

  // The new weights move coordinates that fitted the old ones.
  const auto adjusted = std::exchange(net.stations, stations);
  for (size_t i = 0; i < adjusted.size(); ++i) {
    net.stations[i].dX = adjusted[i].dX;
    net.stations[i].dY = adjusted[i].dY;
    net.stations[i].dH = adjusted[i].dH;
  }
  net.observations = observations;
  net.settings.nVarCompMode = 2;
  EXPECT_EQ(net.Adjust(), 1) << net.Messages();
}

TEST(Adjustment, DesignNeedsNoObservedValues) {
  ExactNetwork observed(3, 3, {1, 4}), plan(3, 3, {1, 4});
  ASSERT_EQ(observed.Adjust(), 1);
  plan.settings.bDesign = 1;
  // A value that is none would fail the input check of an ordinary run; a plan has to get by
  // without looking at it.
  for (Adjora::_OBSERVATION& o : plan.observations) o.dValue1 = o.dValue2 = o.dValue3 = std::nan("");
  const Adjora::_STATION before = plan.stations[6];
  ASSERT_EQ(plan.Adjust(), 1) << plan.Messages();
  EXPECT_NEAR(plan.stations[6].dEllA, observed.stations[6].dEllA, 1e-9);
  // Compared exactly: a plan yields precision but must leave the coordinates and type of a new
  // station as they were.
  EXPECT_EQ(double{plan.stations[6].dX}, double{before.dX});
  EXPECT_EQ(uint32_t{plan.stations[6].nType}, uint32_t{before.nType});
  for (int k = 0; k < 3; ++k)
    EXPECT_NEAR(plan.Result(9).dMdb[k], observed.Result(9).dMdb[k], 1e-5 * plan.Result(9).dMdb[k]);
}

// ---- what can't be adjusted

template <class T>
bool SameBytes(const std::vector<T>& a, const std::vector<T>& b) {
  // Bytes are compared because a reading that is not a number differs even from itself. The test
  // for empty comes first, as an empty vector may have a null pointer.
  return a.size() == b.size() && (a.empty() || std::memcmp(a.data(), b.data(), a.size() * sizeof a[0]) == 0);
}

// `spoil` changes a good network into the bad one and must capture nothing to fit a plain function
// pointer. `message` is a piece to look for in the message file, not its whole text.
struct BadInput {
  const char* name;
  void (*spoil)(Network&);
  const char* message;
};

TEST(Adjustment, BadInputEndsWithAMessageAndLeavesTheRecordsAlone) {
  // The set numbers are the first ones out of range: sets run from 0 to 9, direction sets of a
  // station from 0 to 99. A latitude of 52 is a value in degrees where radians are expected. The
  // messages count records and stations from 1, so stations[6] is reported as Station 7.
  const BadInput cases[] = {
      {"station number", [](Network& n) { n.observations[5].nTo = 8; }, "Invalid station number in Record 5"},
      {"no station", [](Network& n) { n.observations[5].nFrom = 0; }, "Invalid station number in Record 5"},
      {"relation without its third station", [](Network& n) { n.observations[5].nCode1 = 9; },
       "Invalid station number in Record 5"},
      {"to itself", [](Network& n) { n.observations[1].nTo = 1; }, "identical. Record 1, A"},
      {"code", [](Network& n) { n.observations[2].nCode1 = 77; }, "Invalid observation code 77 in Record 2"},
      {"misplaced code", [](Network& n) { n.observations[2].nCode3 = 2; },
       "Invalid observation code 2 in Record 2"},
      {"scale set", [](Network& n) { n.observations[2].nSet2 = 10; }, "Invalid set number in Record 2"},
      {"direction set", [](Network& n) { n.observations[2].nSet1 = 100; }, "Invalid set number in Record 2"},
      {"value", [](Network& n) { n.observations[3].dValue2 = std::nan(""); }, "Record 3"},
      {"precision", [](Network& n) { n.observations[3].dSd[1] = INFINITY; }, "Record 3"},
      {"coordinate", [](Network& n) { n.stations[6].dX = 52.0; }, "Station 7 G"},
      {"grid", [](Network& n) { n.stations[0].nCoordKind = 2; }, "Station 1 A"},
      {"known variance", [](Network& n) { n.stations[0].dCov[0] = -1; }, "Station 1 A"},
      {"dimension", [](Network& n) { n.settings.nDimension = 4; }, "nDimension"},
      {"phase", [](Network& n) { n.settings.nPhase = 0; }, "nPhase"},
      {"alpha", [](Network& n) { n.settings.dAlpha0 = 0; }, "dAlpha0"},
      {"scale", [](Network& n) { n.settings.dScale[3] = 0; }, "dScale"},
      {"no stations", [](Network& n) { n.stations.clear(); }, "No stations"},
      {"no observations", [](Network& n) { n.observations.resize(1); }, "No stations or observations"},
      {"loose station",
       [](Network& n) {
         // First everything that touches G goes off except the sight from A, then the distance of
         // that sight as well. One direction and one zenith angle remain for three coordinates.
         for (Adjora::_OBSERVATION& o : n.observations)
           if (o.nFrom == 7 || (o.nTo == 7 && o.nFrom > 1)) o.nOff1 = o.nOff2 = o.nOff3 = 1;
         for (Adjora::_OBSERVATION& o : n.observations)
           if (o.nTo == 7) o.nOff2 = 1;
       },
       "station G"},
      {"no datum",
       [](Network& n) {
         // nKnown keeps its 12 at A and D; the type alone takes them out of the known stations.
         for (Adjora::_STATION& s : n.stations) s.nType = 1;
       },
       "Singularity in"},
      {"no known height",
       [](Network& n) {
         // A and D are still of type 8 but now give just their positions. The others are of type
         // 1, so the code has no effect on them.
         for (Adjora::_STATION& s : n.stations) s.nKnown = 11;
       },
       "Singularity in height of station"},
      {"two stations at the same approximate place",
       [](Network& n) {
         n.stations[6].dX = n.stations[2].dX;
         n.stations[6].dY = n.stations[2].dY;
         n.stations[6].dH = n.stations[2].dH;
       },
       "Approximate coordinates are equal: G C"},
      {"wild approximation",
       [](Network& n) {
         // Directions in the plane are all that is left, and G starts 6 m north of A instead of
         // 300 m south of it.
         n.settings.nDimension = 2;
         for (Adjora::_OBSERVATION& o : n.observations) o.nOff2 = o.nOff3 = 1;
         n.stations[6].dX = n.stations[0].dX + 1e-6;
         n.stations[6].dY = n.stations[0].dY;
       },
       "Solution is diverging for station"},
  };
  for (const BadInput& bad : cases) {
    SCOPED_TRACE(bad.name);
    ExactNetwork net(3, 3, {1, 4});
    bad.spoil(net);
    // Taken after the spoiling: what counts is that the failed run adds nothing of its own.
    const auto stations = net.stations;
    const auto observations = net.observations;
    const Adjora::_SETTINGS settings = net.settings;
    EXPECT_EQ(net.Adjust(), 0);
    EXPECT_NE(net.Messages().find(bad.message), std::string::npos) << net.Messages();
    EXPECT_NE(net.Messages().find("ERROR (ADJORA_"), std::string::npos);
    EXPECT_TRUE(SameBytes(stations, net.stations));
    EXPECT_TRUE(SameBytes(observations, net.observations));
    EXPECT_EQ(std::memcmp(&settings, &net.settings, sizeof settings), 0);
  }
}

TEST(Adjustment, RunsWithoutASetUpFail) {
  Adjora::_STATISTICS statistics{};
  std::vector<Adjora::_LOOP_RESULT> loops;
  // The set-up belongs to the library, not to an object here, so it is ended explicitly before the
  // runs that must find none.
  Adjora::Release();
  EXPECT_EQ(Adjora::Adjust(statistics, 0), 0);
  EXPECT_EQ(Adjora::PreRun(0), 0);
  EXPECT_EQ(Adjora::COGO(0), 0);
  EXPECT_EQ(Adjora::Loops(loops, 0), 0);
  Network net(3, 3);
  Adjora::Initialize(net.settings);
  // The count of 5 must not matter with a null array, which is taken as empty.
  Adjora::SetStations(nullptr, 5);
  Adjora::SetObservations(nullptr, 5);
  EXPECT_EQ(Adjora::Adjust(statistics, 0), 0);
  // Neither report nor messages can be written there, so the return value is the evidence. The
  // destructor still removes its own `directory`, not this path.
  std::strcpy(net.settings.szDirectory, "/nowhere/to/be/found");
  EXPECT_EQ(net.Adjust(), 0);
}

TEST(Adjustment, ConfidenceMultipliers) {
  // Exactly 1, though the true quantiles are 1.0006 and 1.0009: these two rounded probabilities
  // are the customary names of one standard deviation in one and two dimensions.
  EXPECT_EQ(Adjora::MultiplierConfidence(0.683, 1), 1);
  EXPECT_EQ(Adjora::MultiplierConfidence(0.394, 2), 1);
  // The normal quantile is 1.95996. The expected value differs from it by more than the tolerance,
  // so replacing the approximation by an exact formula would fail here.
  EXPECT_NEAR(Adjora::MultiplierConfidence(0.95, 1), 1.9604, 1e-4);
  EXPECT_NEAR(Adjora::MultiplierConfidence(0.95, 2), 2.4477, 1e-4);
}

}  // namespace

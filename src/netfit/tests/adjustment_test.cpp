// Networks with known results, through the exported functions. The results come from a dense solver whose
// observation equations were differentiated numerically.
#include <gtest/gtest.h>

#include "netfit/tests/network.h"

namespace {

// Two fixed stations, two new ones, all pointings with direction, distance and zenith angle.
struct TotalStationNetwork : Network {
  explicit TotalStationNetwork(unsigned phase) : Network(3, phase) {
    const uint32_t known = phase == 1 ? 0 : 12;
    const uint32_t a = Add("A", 0.9, 0.1, 40, known), b = Add("B", 0.900009412242, 0.100105716717, 48, known);
    const uint32_t p = Add("P", 0.900048943659, 0.100045558871, 56),
                   q = Add("Q", 0.899965331575, 0.100064940269, 36);
    auto observe = [&](uint32_t from, uint32_t to, double direction, double distance, double zenith) {
      Adjora::_OBSERVATION& o =
          Observe(from, to, direction, distance, zenith, {1.5e-5, 0, 0.003, 2e-6, 1.5e-5, 0});
      o.dInstrHeight = 1.6, o.dTargetHeight = 1.5;
      o.dCentring[0] = 0.0005, o.dCentring[1] = 0.001, o.dCentring[2] = 0.0005, o.dCentring[3] = 0.001;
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

constexpr double kMicrometre = 1e-6 / 6.4e6;  // in latitude

TEST(Adjustment, TotalStationNetworkBetweenFixedStations) {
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
    EXPECT_NEAR(std::sqrt(p.dCov[0]), 0.00213624, 3e-7);
    EXPECT_NEAR(std::sqrt(p.dCov[3]), 0.00276612, 3e-7);
    EXPECT_NEAR(std::sqrt(p.dCov[5]), 0.00273687, 3e-7);
    EXPECT_NEAR(p.dEllA, 0.00277371, 3e-7);
    EXPECT_NEAR(p.dEllB, 0.00212638, 3e-7);
    EXPECT_NEAR(p.dEllPhi, 1.455418, 1e-4);
    EXPECT_EQ(+net.statistics.nDegreesOfFreedom, 20u);
    EXPECT_NEAR(net.statistics.dFTest, 1.093762, 1e-5);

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
      EXPECT_NEAR(ap.dResidual[k], residual[k], k == 1 ? 1e-6 : 1e-9);
      EXPECT_NEAR(ap.dMdb[k], mdb[k], 1e-4 * mdb[k]);
      EXPECT_NEAR(ap.dBiasToNoise[k], biasToNoise[k], 1e-3);
    }
  }
}

}  // namespace

/*
 * Checks the loop search and the closing errors of loops. The network tests build stations and
 * observations, call Loops and look at net.loops or the text of net.vu3, so a changed observation
 * shows only after another call. The last two tests hand pairs of station numbers straight to
 * FindLoops and check what comes back.
 */
#include <gtest/gtest.h>

#include <set>

#include "netfit/checks/loop_graph.h"
#include "netfit/testing/network.h"

namespace {

using Pairs = std::vector<std::pair<uint32_t, uint32_t>>;

TEST(Loops, LevellingLinesCloseWithinTheirPrecision) {
  LevellingNetwork net;
  constexpr uint32_t a = 1, b = 2, c = 3, d = 4;
  ASSERT_EQ(net.Loops(), 1) << net.Messages();
  struct {
    std::vector<uint32_t> stations;
    double z, w, length;
  } expected[] = {{{a, c, b}, -0.0028, 1.786086, 2400},
                  {{c, a, d}, -0.0007, 0.466377, 2200},
                  {{b, c, d}, 0.0022, 1.465755, 2200}};
  ASSERT_EQ(net.loops.size(), 3u);
  for (size_t i = 0; i < 3; ++i) {
    EXPECT_EQ(net.loops[i].stations, expected[i].stations);
    EXPECT_EQ(net.loops[i].nKind, 5u);
    EXPECT_NEAR(net.loops[i].dZ, expected[i].z, 1e-9);
    // The W-test is the size of the closing error over its standard deviation, which depends on
    // the length: both loops of 2200 m give 0.0007 / 0.466377 = 0.0022 / 1.465755 = 0.001501.
    EXPECT_NEAR(net.loops[i].dWz, expected[i].w, 1e-6);
    EXPECT_NEAR(net.loops[i].dLength, expected[i].length, 1e-9);
    EXPECT_NEAR(net.loops[i].dWCritical, 3.293080, 1e-6);
  }
  // Forward and backward runs of a leg count as one each.
  net.Level(b, a, -2.3441, 400);
  // With the run of 2.3431 that is there already, the forward mean is 2.3433. Averaged with 2.3441
  // it gives 2.3437 and a closing error of -0.0034; a plain mean of the three runs would give
  // -0.0033.
  net.Level(a, b, 2.3435, 400);
  ASSERT_EQ(net.Loops(), 1);
  EXPECT_NEAR(net.loops[0].dZ, 5.1128 - 2.7725 - (2.3433 + 2.3441) / 2, 1e-9);
  std::string report = net.File("net.vu3");
  std::erase(report, '\r');
  // Forward is the way the loop walks, so the run from b to a stands on the left and records 1 and
  // 8 on the right.
  EXPECT_NE(
      report.find("HEIGHT DIFFERENCE LOOPS\n\nLoop    1\n"
                  "         From            To Record     Forward Record    Backward     Average Distance\n\n"
                  "            A             C      5      5.1128                         5.1128    1100 m\n"
                  "            C             B                         2      2.7725     -2.7725     900 m\n"
                  "            B             A      7     -2.3441      1      2.3431\n"
                  "                                                    8      2.3435\n"
                  "                                       -2.3441             2.3433     -2.3437     400 m\n"
                  "                                                         Total traject length    2400 m\n"
                  "             Tolerance         0.0049 m\n"
                  "  Closing error Height        -0.0034 m    W-test    -2.29\n"
                  "                               2.19 sqrt(km)\n\nLoop    2\n"),
      std::string::npos)
      << report;
}

TEST(Loops, TraverseShowsItsAngleAndItsSide) {
  Network net(3, 3);
  const double north[] = {0, 60, 310, -220}, east[] = {0, 420, 180, 260};
  for (int i = 0; i < 4; ++i)
    net.Add(std::string(1, 'A' + i).c_str(), 0.9 + north[i] / 6.37e6, 0.1 + east[i] / 3.97e6, 40,
            i < 2 ? 12 : 0);
  // Every station observes the next one and then the one before: 1 sees 2 and 4, 4 sees 1 and 3.
  // So observations[1] is the sight from A to D, which is changed below.
  for (uint32_t s = 1; s <= 4; ++s)
    for (uint32_t t : {s % 4 + 1, (s + 2) % 4 + 1}) net.Simulate(s, t, {1e-5, 0, 0.002, 0, 1e-5, 0});
  auto report = [&] {
    EXPECT_EQ(net.Loops(), 1) << net.Messages();
    return net.File("net.vu3");
  };
  EXPECT_EQ(report().find("**", report().find("Critical")), std::string::npos) << report();
  EXPECT_TRUE(net.loops.empty());  // these loops stand in the report only
  // 0.01 gon in radians, since 200 gon are half a circle; the angular closing error must show it
  // in full.
  net.observations[1].dValue1 += 0.01 * M_PI / 200;
  EXPECT_NE(report().find("  Closing error Angles       -0.01000 gon  W-test    -5.55**\r\n"
                          "                X              0.0403 m               5.09**\r\n"),
            std::string::npos)
      << report();
  net.observations[1].nSet1 = 1;  // no angle there any more
  // Loops still has to return 1, which the lambda checks: a missing angle is told in the report
  // and fails nothing.
  EXPECT_NE(report().find("no angle in station A\r\n"), std::string::npos) << report();
}

TEST(Loops, MountainTraverseCloses) {
  Network net(3, 3);
  net.Add("Valley", 0.9, 0.1, 400, 12);
  net.Add("Hut", 0.9005, 0.1002, 900);
  net.Add("Top", 0.9, 0.1010, 1300);
  for (uint32_t s = 1; s <= 3; ++s)
    for (uint32_t t = 1; t <= 3; ++t)
      if (s != t) net.Simulate(s, t, {1e-6, 0, 0.001, 1e-6, 1e-6, 0});
  ASSERT_EQ(net.Loops(), 1) << net.Messages();
  const std::string report = net.File("net.vu3");
  EXPECT_EQ(report.find("**", report.find("Critical")), std::string::npos) << report;
}

// Loops must be independent: as many as connections exceed a tree, each with something of its own.
TEST(Loops, AllIndependentOnesAreFoundAndShort) {
  constexpr uint32_t kSide = 12;
  Pairs grid;
  // A diagonal in each square makes triangles: 132 + 132 + 121 = 385 connections on 144 stations
  // leave 385 - 143 = 242 loops. Pairs between rows run from the higher number to the lower, so
  // the order within a pair must not matter.
  for (uint32_t i = 1; i <= kSide * kSide; ++i) {
    if (i % kSide) grid.emplace_back(i, i + 1);
    if (i + kSide <= kSide * kSide) grid.emplace_back(i + kSide, i);
    if (i % kSide && i + kSide <= kSide * kSide) grid.emplace_back(i, i + kSide + 1);
  }
  const uint32_t count = kSide * kSide + 6;
  grid.emplace_back(1, count);
  grid.emplace_back(count - 1, count);  // leads nowhere
  // Stations 145 to 148 form a ring, which adds one loop to the expected count and is why four
  // stations are allowed below.
  for (uint32_t i = 0; i < 4; ++i)
    grid.emplace_back(count - 5 + i, count - 5 + (i + 1) % 4);  // a part of its own
  const auto loops = netfit::FindLoops(count, grid);
  EXPECT_EQ(loops.size(), 2 * (kSide - 1) * (kSide - 1) + 1);
  std::set<std::set<uint32_t>> distinct;
  for (const auto& loop : loops) {
    EXPECT_LE(loop.size(), 4u);
    distinct.emplace(loop.begin(), loop.end());
  }
  EXPECT_EQ(distinct.size(), loops.size());
}

TEST(Loops, StationsBetweenJunctionsKeepTheirOrder) {
  //  1 - 2 - 3
  //  |   |   |
  //  6 - 5 - 4     and 7, 8 between 5 and 6
  const Pairs pairs = {{4, 3}, {1, 2}, {8, 6}, {2, 3}, {7, 5}, {4, 5}, {6, 1}, {2, 5}, {7, 8}};
  for (const auto& loop : netfit::FindLoops(8, pairs))
    for (size_t i = 0; i < loop.size(); ++i) {
      const uint32_t a = loop[i], b = loop[(i + 1) % loop.size()];
      EXPECT_TRUE(std::count(pairs.begin(), pairs.end(), std::pair(a, b)) ||
                  std::count(pairs.begin(), pairs.end(), std::pair(b, a)))
          << a << " " << b;
    }
  EXPECT_EQ(netfit::FindLoops(8, pairs).size(), 2u);
  // A connection given twice, once in each direction, and one from a station to itself make no
  // loop.
  EXPECT_TRUE(netfit::FindLoops(3, {{1, 2}, {2, 3}, {3, 2}, {2, 2}}).empty());
}

}  // namespace

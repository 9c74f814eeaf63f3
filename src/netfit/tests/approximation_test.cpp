// Approximate coordinates, and the geometry they are made of.
#include <gtest/gtest.h>

#include <functional>
#include <random>

#include "netfit/approximation/new_point.h"
#include "netfit/testing/network.h"

namespace {

constexpr std::initializer_list<double> kSd = {1e-5, 0, 0.002, 2e-6, 1e-5, 0};

// A, B and C are known; P, Q and R are to be found.
struct Survey : Network {
  std::vector<Adjora::_STATION> truth;

  explicit Survey(unsigned dimension = 3) : Network(dimension, 3) {
    Place("A", 0, 0, 40, 12);
    Place("B", 60, 420, 48, 12);
    Place("C", 510, 300, 70, 12);
    Place("P", 310, 80, 56);
    Place("Q", 220, 260, 36);
    Place("R", 150, 710, 90);
    truth = stations;
  }
  void Place(const char* name, double north, double east, double h, uint32_t known = 0) {
    Add(name, 0.9 + north / 6.37e6, 0.1 + east / 3.97e6, h, known);
  }
  void Point(uint32_t from, uint32_t to, bool direction, bool distance, bool zenith = true) {
    Adjora::_OBSERVATION& o = Simulate(from, to, kSd);
    o.nOff1 = !direction;
    o.nOff2 = !distance;
    o.nOff3 = !zenith;
  }
  // Forgets the unknown stations, computes them and returns how far the worst of those wanted is off.
  double Error(std::initializer_list<uint32_t> wanted) {
    for (Adjora::_STATION& s : stations)
      if (s.nType != 8) {
        s.dX = s.dY = 0;
        s.dH = -500;
      }
    EXPECT_EQ(Approximate(), 1) << Messages();
    double worst = 0;
    for (uint32_t i : wanted) {
      const Adjora::_STATION &s = stations[i - 1], &t = truth[i - 1];
      EXPECT_EQ(+s.nKnown, 8u);
      worst = std::max({worst, std::fabs(s.dX - t.dX) * 6.37e6, std::fabs(s.dY - t.dY) * 3.97e6,
                        settings.nDimension == 2 ? 0 : std::fabs(s.dH - t.dH)});
    }
    return worst;
  }
};

constexpr uint32_t A = 1, B = 2, C = 3, P = 4, Q = 5, R = 6;

TEST(Approximation, FindsStationsByWhatWasMeasured) {
  struct Case {
    const char* name;
    std::initializer_list<uint32_t> found;
    std::function<void(Survey&)> observe;
  };
  const Case cases[] = {
      {"polar points from station to station",
       {P, Q, R},
       [](Survey& s) {
         s.Point(A, B, true, false);
         s.Point(A, P, true, true);
         s.Point(P, A, true, false);
         s.Point(P, Q, true, true);
         s.Point(Q, P, true, false);
         s.Point(Q, R, true, true);
       }},
      {"resection",
       {P},
       [](Survey& s) {
         s.Point(P, A, true, false);
         s.Point(P, B, true, false);
         s.Point(P, C, true, false);
       }},
      {"two directions, both distances",
       {P},
       [](Survey& s) {
         s.Point(P, A, true, true);
         s.Point(P, B, true, true);
       }},
      {"two directions, the second's distance",
       {P},
       [](Survey& s) {
         s.Point(P, A, true, false);
         s.Point(P, B, true, true);
       }},
      {"intersection",
       {Q},
       [](Survey& s) {
         s.Point(A, B, true, false);
         s.Point(A, Q, true, false);
         s.Point(B, A, true, false);
         s.Point(B, Q, true, false);
       }},
      {"a ray and, from the new station, a reading back and one more",
       {Q},
       [](Survey& s) {
         s.Point(A, B, true, false);
         s.Point(A, Q, true, false);
         s.Point(Q, A, true, false);
         s.Point(Q, C, true, false);
       }},
      {"a ray and two distances",
       {Q},
       [](Survey& s) {
         s.Point(A, B, true, false);
         s.Point(A, Q, true, false);
         s.Point(Q, B, false, true);
         s.Point(C, Q, false, true);
       }},
      {"three distances",
       {Q},
       [](Survey& s) {
         s.Point(Q, A, false, true);
         s.Point(B, Q, false, true);
         s.Point(Q, C, false, true);
       }},
      {"a figure that meets known stations at its ends",
       {P, Q, R},
       [](Survey& s) {
         s.Point(P, A, true, true);
         s.Point(P, Q, true, true);
         s.Point(Q, P, true, true);
         s.Point(Q, R, true, true);
         s.Point(R, Q, true, true);
         s.Point(R, B, true, true);
       }},
  };
  for (const Case& c : cases) {
    Survey survey;
    c.observe(survey);
    EXPECT_LT(survey.Error(c.found), 0.01) << c.name << survey.File("net.re3");
  }
}

// Nobody can tell on which side of A and B it lies.
TEST(Approximation, LeavesOpenWhatIsAmbiguous) {
  Survey survey;
  survey.Point(Q, A, false, true, false);
  survey.Point(Q, B, false, true, false);
  survey.Point(R, A, true, true);
  survey.Point(R, B, true, false);  // two places see A and B like this
  survey.Error({});
  EXPECT_EQ(+survey.stations[Q - 1].dX, 0);
  EXPECT_EQ(+survey.stations[Q - 1].nKnown, 0u);
  EXPECT_EQ(+survey.stations[R - 1].nKnown, 0u);
  EXPECT_NE(survey.File("net.re3").find("Q  Latitude Longitude  Height  not computed"), std::string::npos);
}

// Two places may fit a distance and two directions, one of them perhaps beside a station. A ray decides.
TEST(Approximation, NeverTakesTheOtherPlace) {
  using netfit::Bearing, netfit::Distance, netfit::PlanePoint;
  std::mt19937 random(5);
  std::uniform_real_distribution<double> place(-500, 500);
  int found = 0;
  for (int i = 0; i < 2000; ++i) {
    const PlanePoint p{place(random), place(random)}, a{place(random), place(random)},
        b{place(random), place(random)}, c{place(random), place(random)};
    netfit::PointSights sights{.rounds = {{{a, Bearing(p, a)}, {b, Bearing(p, b)}}},
                               .distances = {{b, Distance(p, b)}}};
    if (i % 2) sights.rays.push_back({c, Bearing(c, p)});
    const auto point = netfit::FindPoint(sights);
    found += point.has_value();
    EXPECT_LT(point ? Distance(point->point, p) : 0, 2) << i;
  }
  EXPECT_GT(found, 1400);
}

// A ray from close by turns much with each step towards the place.
TEST(Approximation, TwoDistancesAndARayFromCloseByFindTheirPlace) {
  using netfit::Bearing, netfit::Distance, netfit::PlanePoint;
  std::mt19937 random(5);
  std::uniform_real_distribution<double> place(-500, 500), beside(-50, 50);
  int found = 0;
  for (int i = 0; i < 2000; ++i) {
    const PlanePoint p{place(random), place(random)}, a{place(random), place(random)},
        b{place(random), place(random)}, c{p.x + beside(random), p.y + beside(random)};
    const auto point = netfit::FindPoint(
        {.rays = {{c, Bearing(c, p)}}, .distances = {{a, Distance(a, p)}, {b, Distance(b, p)}}});
    found += point.has_value();
    EXPECT_LT(point ? Distance(point->point, p) : 0, 2) << i;
  }
  EXPECT_GT(found, 1900);
}

// On a grid a third sight may run through both places.
TEST(Approximation, LeavesOpenWhatTheThirdSightCantDecide) {
  netfit::PointSights sights{.rays = {{{50, 200}, M_PI}}, .distances = {{{0, 0}, 80}, {{100, 0}, 80}}};
  EXPECT_FALSE(netfit::FindPoint(sights));
  sights.rays[0] = {{0, 200}, netfit::Bearing({0, 200}, {50, -std::sqrt(3900)})};
  const auto point = netfit::FindPoint(sights);
  ASSERT_TRUE(point);
  EXPECT_NEAR(point->point.y, -std::sqrt(3900), 1e-6);
}

TEST(Approximation, NoStationIsSeenFromItself) {
  Survey survey;
  survey.Point(A, P, true, true);
  survey.Point(P, P, true, false);
  EXPECT_EQ(survey.Approximate(), 0);
  EXPECT_NE(survey.Messages().find("identical. Record 2, P"), std::string::npos) << survey.Messages();
}

TEST(Approximation, KnownStationThatDoesntFitIsLeftOut) {
  Survey survey;
  for (uint32_t from : {A, B, C, P, Q})
    for (uint32_t to : {A, B, C, P, Q})
      if (from != to) survey.Point(from, to, true, true);
  survey.stations[P - 1].nType = 8;
  survey.stations[P - 1].nKnown = 12;
  survey.stations[C - 1].dX += 30 / 6.37e6;
  survey.stations[B - 1].dH += 5;
  EXPECT_LT(survey.Error({Q}), 0.01);
  const std::string report = survey.File("net.re3");
  const size_t row = report.find("  C      30.02");
  ASSERT_NE(row, std::string::npos) << report;
  EXPECT_EQ(report.substr(row + 16, 6), " nused") << report;
  EXPECT_NE(report.find("5.0000 nused\r\n"), std::string::npos) << report;
  EXPECT_NEAR(survey.stations[C - 1].dX - survey.truth[C - 1].dX, 30 / 6.37e6, 1e-12);  // known: as it was
}

// A typing error between two known stations: the tests of the adjustment shall show it.
TEST(Approximation, WrongDistanceDoesntKeepATraverseFromBeingAdjusted) {
  Survey survey(2);
  for (auto [from, to] : {std::pair(P, A), {P, Q}, {Q, P}, {Q, B}}) survey.Point(from, to, true, true);
  survey.observations[2].dValue2 += 20;
  survey.observations[3].dValue2 += 20;
  EXPECT_LT(survey.Error({P, Q}), 20);
  ASSERT_EQ(Adjora::Adjust(survey.statistics, 0), 1) << survey.Messages();
  EXPECT_NE(+survey.statistics.observations[0].nNumber, 0u);
}

// Each point rests on the ones before it: errors must not grow from row to row. The distances reach from the
// south-west only, and nothing but directions leads back; across the squares, not even those.
TEST(Approximation, ErrorsStaySmallThroughALargeNetwork) {
  constexpr uint32_t kSide = 25;
  for (auto [distances, backAcross] : {std::pair(true, true), {false, true}, {true, false}}) {
    Network net(3, 3);
    for (uint32_t i = 0; i < kSide * kSide; ++i)
      net.Add("", 0.9 + 5e-5 * (i / kSide) + 1e-6 * (i % 7), 0.1 + 8e-5 * (i % kSide) + 1e-6 * (i % 5), 50,
              i < 2 || i == kSide * kSide - 1 ? 12 : 0);
    for (uint32_t i = 1; i <= kSide * kSide; ++i)
      for (uint32_t j : {i + 1, i + kSide, i + kSide + 1}) {
        if (j > kSide * kSide || (j != i + kSide && i % kSide == 0)) continue;
        net.Simulate(i, j, kSd).nOff2 = !distances;
        if (backAcross || j != i + kSide + 1) net.Simulate(j, i, kSd).nOff2 = 1;
      }
    const auto truth = net.stations;
    for (Adjora::_STATION& s : net.stations)
      if (s.nType != 8) s.dX = s.dY = 0;
    ASSERT_EQ(net.Approximate(), 1);
    for (size_t i = 0; i < truth.size(); ++i) ASSERT_NEAR(net.stations[i].dX, truth[i].dX, 0.1 / 6.37e6) << i;
  }
}

TEST(Approximation, Levelling) {
  Survey survey(1);
  for (auto [from, to] : {std::pair(A, P), {P, Q}, {R, Q}})
    survey.Level(from, to, survey.truth[to - 1].dH - survey.truth[from - 1].dH, 100);
  survey.Error({});
  for (uint32_t s : {P, Q, R}) EXPECT_NEAR(survey.stations[s - 1].dH, survey.truth[s - 1].dH, 1e-9);
}

TEST(Plane, ConstructionsFindThePointAgain) {
  using netfit::Bearing, netfit::Distance, netfit::PlanePoint;
  std::mt19937 random(5);
  std::uniform_real_distribution<double> place(-500, 500);
  int resections = 0;
  for (int i = 0; i < 200; ++i) {
    const PlanePoint p{place(random), place(random)}, a{place(random), place(random)},
        b{place(random), place(random)}, c{place(random), place(random)};
    auto reading = [&](const PlanePoint& to) { return netfit::Sight{to, Bearing(p, to) + 1.234}; };
    auto off = [&](const std::optional<PlanePoint>& found) { return found ? Distance(*found, p) : 0; };
    const auto resected = netfit::Resection(reading(a), reading(b), reading(c));
    resections += resected.has_value();
    EXPECT_LT(off(resected), 1e-6);
    EXPECT_LT(off(netfit::Resection(reading(a), reading(b), Distance(p, a), Distance(p, b))), 1e-6);
    EXPECT_LT(off(netfit::Intersection({a, Bearing(a, p)}, {b, Bearing(b, p)})), 1e-6);
    EXPECT_LT(off(netfit::FromDistances({{a, Distance(a, p)}, {b, Distance(b, p)}, {c, Distance(c, p)}})),
              1e-6);
  }
  EXPECT_GT(resections, 190);
  // On the circle through the three points every place sees the same angles.
  auto onCircle = [](double angle) { return PlanePoint{100 * std::sin(angle), 100 * std::cos(angle)}; };
  const PlanePoint p = onCircle(4);
  auto reading = [&](double angle) { return netfit::Sight{onCircle(angle), Bearing(p, onCircle(angle))}; };
  EXPECT_FALSE(netfit::Resection(reading(0), reading(1), reading(2)));
}

}  // namespace

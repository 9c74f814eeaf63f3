/*
 * Checks the geometry of rays, circles, arcs and fillets against places that can be worked out by
 * hand. Directions are azimuths in radians, clockwise from the y axis, so that 90 degrees points
 * along x. ExpectAt compares both coordinates within a tolerance. Arcs are checked in a second way
 * too: they are walked step by step from the centre that PlaceArc returned, and the walk has to
 * finish at its end.
 */
#include "common/constructions/constructions.h"

#include <gtest/gtest.h>

#include <cmath>

namespace {

using namespace common;

constexpr double kDegree = std::numbers::pi / 180, kGon = std::numbers::pi / 200;

void ExpectAt(Vec place, Vec expected, double tolerance = 1e-9) {
  EXPECT_NEAR(place.x, expected.x, tolerance);
  EXPECT_NEAR(place.y, expected.y, tolerance);
}

TEST(Constructions, IntersectDirections) {
  const Ray east{{0, 0}, 45 * kDegree};
  ExpectAt(*Intersect(east, {{10, 0}, 315 * kDegree}), {5, 5});
  // The third value shifts a ray sideways, to the right if positive. The first ray becomes x - y =
  // 0.5 * sqrt(2), the second, shifted to its left, x + y = 10 - 0.25 * sqrt(2). Half the sum and
  // half the difference give the expected place.
  ExpectAt(*Intersect({{0, 0}, 45 * kDegree, 0.5}, {{10, 0}, 315 * kDegree, -0.25}),
           {5 + 0.125 * std::numbers::sqrt2, 5 - 0.375 * std::numbers::sqrt2});
  ExpectAt(*Intersect(east, {{10, 0}, 270 * kDegree}), {0, 0});  // the start itself
  EXPECT_FALSE(Intersect(east, {{10, 0}, 135 * kDegree}));       // behind the second point
  EXPECT_FALSE(Intersect(east, {{10, 0}, 45 * kDegree}));        // parallel
  // Towards each other, as from two ends of a straight wall to a post in it.
  const Vec a{5000001.234, 5000002.345}, b{5000008.902, 5000013.779};
  // Coordinates near five million are rounded, so the two azimuths are half a turn apart only
  // nearly. Such rays have to count as parallel, or they would meet at some arbitrary place along
  // the wall.
  for (const double part : {0.1, 0.2, 0.3, 0.4, 0.6, 0.7}) {
    const Vec post{a.x + part * (b.x - a.x), a.y + part * (b.y - a.y)};
    EXPECT_FALSE(Intersect({a, Azimuth(a, post)}, {b, Azimuth(b, post)}));
  }
}

TEST(Constructions, IntersectCircles) {
  const auto expect = [](const std::vector<Vec>& found, const std::vector<Vec>& expected) {
    // Leaves the lambda when the counts differ, so that the loop never reads past the end of
    // expected.
    ASSERT_EQ(found.size(), expected.size());
    for (std::size_t i = 0; i < found.size(); ++i) ExpectAt(found[i], expected[i]);
  };
  const auto ray = [](double x, double y) { return Ray{{x, y}, 90 * kDegree}; };
  expect(IntersectCircle(ray(0, 0), {10, 0}, 5), {{5, 0}, {15, 0}});
  // The start lies on the circle and counts as a point of it. From inside, as in the next case,
  // only the point ahead is found, and a ray that touches the circle gives one point, not two
  // equal ones.
  expect(IntersectCircle(ray(5, 0), {10, 0}, 5), {{5, 0}, {15, 0}});
  expect(IntersectCircle(ray(9, 0), {10, 0}, 5), {{15, 0}});
  expect(IntersectCircle(ray(0, 3), {10, 0}, 3), {{10, 3}});
  expect(IntersectCircle(ray(0, 5), {10, 0}, 3), {});
  // Half the distance is 4, and sqrt(25 - 16) = 3. The point to the left of the way from the first
  // centre to the second comes first, so swapping the circles swaps the points.
  expect(IntersectCircles({0, 0}, 5, {8, 0}, 5), {{4, 3}, {4, -3}});
  expect(IntersectCircles({8, 0}, 5, {0, 0}, 5), {{4, -3}, {4, 3}});
  // Too far apart, 10 > 3 + 3; in the next case one circle lies inside the other, 1 < 10 - 2.
  expect(IntersectCircles({0, 0}, 3, {10, 0}, 3), {});
  expect(IntersectCircles({0, 0}, 10, {1, 0}, 2), {});
}

// The arc is walked in small steps from its first tangent.
TEST(Constructions, PlaceArcs) {
  const Vec from{1000, 1000};
  for (const auto reference : {ArcReference::kTangent, ArcReference::kChord, ArcReference::kCentre}) {
    for (const double angle : {50 * kGon, 200 * kDegree, 355 * kDegree}) {
      for (const bool right : {false, true}) {
        const double radius = 100, azimuth = 0.7, side = right ? 1 : -1;
        const auto sizes = FindArcSizes(ArcSize::kRadius, radius, ArcSize::kHalfAngle, angle / 2);
        ASSERT_TRUE(sizes);
        const ArcPlace arc = PlaceArc(from, reference, azimuth, *sizes, right);
        // At the start the tangent is square to the radius: a quarter turn clockwise from the
        // direction centre to start for an arc to the right, anticlockwise for one to the left.
        double tangent = Azimuth(arc.centre, from) + side * std::numbers::pi / 2;
        if (reference == ArcReference::kTangent) {
          // Compared by the sine, because the two azimuths may differ by whole turns.
          EXPECT_NEAR(std::sin(tangent - azimuth), 0, 1e-9);
        } else if (reference == ArcReference::kCentre) {
          EXPECT_NEAR(Azimuth(from, arc.centre), azimuth, 1e-9);
        }
        Vec walked = from;
        constexpr int kSteps = 20000;
        for (int i = 0; i < kSteps; ++i) {
          // Half of each step's turn comes before the move and half after it, so that the move
          // runs along the chord of its small arc. With the whole turn on one side the walk would
          // drift away from the arc.
          tangent += side * angle / kSteps / 2;
          walked = Polar(walked, tangent, radius * angle / kSteps);
          tangent += side * angle / kSteps / 2;
        }
        ExpectAt(arc.end, walked, 1e-4);
      }
    }
  }
  // 50 gon are 45 degrees. Setting out along x and turning right, the centre lies 100 below the
  // start, and the end is at 1000 + 100 * sin 45° and 900 + 100 * cos 45°.
  const auto sizes = FindArcSizes(ArcSize::kAngle, 50 * kGon, ArcSize::kRadius, 100);
  const ArcPlace arc = PlaceArc(from, ArcReference::kTangent, 100 * kGon, *sizes, true);
  ExpectAt(arc.end, {1070.7107, 970.7107}, 1e-4);
  ExpectAt(arc.centre, {1000, 900});
  // No chord is longer than the diameter, 20 > 2 * 5. An angle and its half, in the next line, say
  // nothing about the size of the arc.
  EXPECT_FALSE(FindArcSizes(ArcSize::kChord, 20, ArcSize::kRadius, 5));
  EXPECT_FALSE(FindArcSizes(ArcSize::kAngle, 1, ArcSize::kHalfAngle, 0.5));
}

TEST(Constructions, FitFillets) {
  const auto expect = [](const Ray& first, const Ray& second, Vec a, Vec b, Vec centre) {
    const auto fillet = FitFillet(first, second, 20);
    ASSERT_TRUE(fillet);
    ExpectAt(fillet->first, a);
    ExpectAt(fillet->second, b);
    ExpectAt(fillet->centre, centre);
  };
  // The rays meet at (0, 100) in a right angle, so the fillet touches each of them one radius, 20,
  // from that corner. How far away a ray starts makes no difference, as the next case shows; the
  // third has its corner at the common start.
  expect({{0, 0}, 0}, {{100, 100}, 270 * kDegree}, {0, 80}, {20, 100}, {20, 80});
  expect({{0, -500}, 0}, {{600, 100}, 270 * kDegree}, {0, 80}, {20, 100}, {20, 80});
  expect({{0, 0}, 0}, {{0, 0}, 90 * kDegree}, {0, 20}, {20, 0}, {20, 20});
  EXPECT_FALSE(FitFillet({{0, 0}, 0}, {{10, 0}, 0}, 20));
}

}  // namespace

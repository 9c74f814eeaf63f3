/*
 * Checks how arcs are built, how segments follow moved ends, where segments intersect and how
 * distances along a curve are measured, against results that can be worked out by hand. Arcs are
 * built in two stages: one function solves radius, angle, arc and chord from two given sizes,
 * another places the result in the plane. Impossible sizes give an empty result rather than an
 * arc. The intersection cases also rest on SetEnds, which they use to shift their segments.
 */
#include "geometry/core/curve.h"
#include "geometry/core/intersection.h"
#include "shapes.h"

namespace geometry {

TEST(ArcConstruction, SolvesEveryPairOfSizes) {
  for (const double angle : {1e-7, 1e-3, 0.5, 3.0, kPi, 5.0}) {
    const double radius = 250, arc = radius * angle, chord = 2 * radius * std::sin(angle / 2);
    SCOPED_TRACE(angle);
    // Radius and chord alone fit two arcs: at angle 5 the chord is also that of 2 * kPi - 5, about
    // 1.28. The flag picks the shorter arc up to a half circle and the longer one beyond.
    const std::optional<ArcSizes> solved[] = {
        ArcOfAngleAndArc(angle, arc),
        ArcOfRadiusAndArc(radius, arc),
        ArcOfRadiusAndChord(radius, chord, angle <= kPi),
        ArcOfAngleAndChord(angle, chord),
        ArcOfRadiusAndAngle(radius, angle),
    };
    for (const auto& sizes : solved) {
      ASSERT_TRUE(sizes);
      EXPECT_NEAR(sizes->radius, radius, 1e-6);
      EXPECT_NEAR(sizes->angle, angle, 1e-7);
      EXPECT_NEAR(sizes->arc, arc, 1e-6);
      EXPECT_NEAR(sizes->chord, chord, 1e-6);
    }
  }
  // Arc and chord differ here by only about 4e-8, so much precision cancels; hence a wider
  // tolerance than for the bent arc below.
  const auto flat =
      ArcOfChordAndArc(2 * std::sin(0.005), 0.01);  // nearly straight: the hard end of the iteration
  ASSERT_TRUE(flat);
  EXPECT_NEAR(flat->radius, 1, 1e-8);
  const auto bent = ArcOfChordAndArc(2 * std::sin(2.5), 5);
  ASSERT_TRUE(bent);
  EXPECT_NEAR(bent->radius, 1, 1e-12);
  EXPECT_NEAR(ArcOfRadiusAndChord(5, 10, true)->angle, kPi, 1e-12);
}

TEST(ArcConstruction, RefusesImpossibleSizes) {
  EXPECT_FALSE(ArcOfChordAndArc(10, 9));
  // Equal lengths would be a straight line, which has no finite radius.
  EXPECT_FALSE(ArcOfChordAndArc(10, 10));
  EXPECT_FALSE(ArcOfRadiusAndChord(5, 10.1, true));
  EXPECT_FALSE(ArcOfRadiusAndArc(0, 1));
  EXPECT_FALSE(ArcOfRadiusAndAngle(0, 1));
  // A full turn is about 6.28, so an angle of 7 is too large.
  EXPECT_FALSE(ArcOfRadiusAndAngle(1, 7));
  EXPECT_FALSE(ArcOfAngleAndChord(0, 1));
  EXPECT_FALSE(ArcOfAngleAndArc(0, 0));
  EXPECT_FALSE(ArcOfChordAndArc(kMissing, 1));
}

TEST(ArcConstruction, PlacesAnArcByItsChord) {
  for (const bool left : {false, true}) {
    // The first kPi / 2 is the angle of the arc, the second the direction of its chord, north. The
    // middle of the arc stands 5 - 2.5 * sqrt(2), about 1.46, off the chord.
    const auto arc = PlaceArc(*ArcOfRadiusAndAngle(5, kPi / 2), At(100, 200), kPi / 2, left);
    ASSERT_TRUE(arc);
    ExpectAt(arc->to().at(), 100, 200 + 5 * std::sqrt(2));
    // Turning left, the arc bulges to the right of its chord.
    ExpectAt(arc->At(0.5), 100 + (left ? 1 : -1) * (5 - 2.5 * std::sqrt(2)), 200 + 2.5 * std::sqrt(2));
    EXPECT_NEAR(Norm(arc->arc()->At(arc->arc()->start) - arc->from().at()), 0, 1e-9);
  }
}

TEST(ArcConstruction, FilletsTheAngleOfTheHint) {
  // Neither line reaches the origin, where they would cross, so the fillet works on their
  // extensions. The hint picks one of the four angles: (-3, 1) puts the centre at (-2, 2).
  const Segment east = Line({-9, 0}, {-5, 0}), north = Line({0, 2}, {0, 8});
  for (const Vec hint : {Vec{3, 1}, Vec{-3, 1}, Vec{-3, -1}, Vec{3, -1}}) {
    const auto arc = Fillet(east, north, 2, hint);
    ASSERT_TRUE(arc);
    const double x = std::copysign(2, hint.x), y = std::copysign(2, hint.y);
    ExpectAt(arc->from().at(), x, 0);
    ExpectAt(arc->to().at(), 0, y);
    ExpectAt(arc->arc()->centre, x, y);
    EXPECT_NEAR(arc->Length(), kPi, 1e-9);
  }
  EXPECT_FALSE(Fillet(east, Line({0, 1}, {5, 1}), 2, {1, 1}));
  EXPECT_FALSE(Fillet(east, north, 0, {1, 1}));
}

TEST(ArcConstruction, GoesThroughThreePoints) {
  // The middle point forces the long way round, from 0 degrees over 90 to 270.
  const auto arc = ArcThrough(At(5, 0), {0, 5}, At(0, -5));
  ASSERT_TRUE(arc);
  ExpectAt(arc->arc()->centre, 0, 0);
  EXPECT_NEAR(arc->arc()->sweep, 1.5 * kPi, 1e-12);
  EXPECT_FALSE(ArcThrough(At(0, 0), {1, 1}, At(2, 2)));
}

TEST(Segment, ArcFollowsItsEnds) {
  Segment arc = *Segment::CircularArc({0, 0}, At(5, 0), At(0, 5), true);
  // The sweep is kept and the radius follows the new chord: a length of 10 needs 10 / sqrt(2),
  // about 7.07, around (15, 5).
  ASSERT_TRUE(arc.SetEnds(At(20, 0), At(20, 10)));  // turned by 135 - 90 degrees
  EXPECT_NEAR(arc.arc()->sweep, kPi / 2, 1e-12);
  ExpectAt(arc.arc()->centre, 15, 5);
  ExpectAt(arc.At(0), 20, 0);
  ExpectAt(arc.arc()->At(arc.arc()->start + arc.arc()->sweep), 20, 10);
  EXPECT_FALSE(arc.SetEnds(At(1, 1), At(1, 1)));
  // A full circle can be moved but not opened: equal ends shift it, here by (1, 1), and different
  // ends are refused.
  Segment circle = Circle({0, 0}, 5);
  EXPECT_FALSE(circle.SetEnds(At(5, 0), At(6, 0)));
  EXPECT_TRUE(circle.SetEnds(At(6, 1), At(6, 1)));
  ExpectAt(circle.arc()->centre, 1, 1);
}

TEST(Segment, EllipseHasLengthAndBounds) {
  const Segment ellipse =
      *Segment::Arc({.semiMajor = 2, .ratio = 0.5, .rotation = kPi / 2, .start = 0, .sweep = 2 * kPi});
  EXPECT_NEAR(ellipse.Length(), 9.688448220547675, 1e-9);
  // By symmetry a quarter of the length is also a quarter of the sweep.
  EXPECT_NEAR(ellipse.FractionAt(ellipse.Length() / 4), 0.25, 1e-9);
  EXPECT_NEAR(ellipse.Bounds().xMax, 1, 1e-9);
  EXPECT_NEAR(ellipse.Bounds().yMin, -2, 1e-9);
  ExpectAt(ellipse.At(ellipse.NearestTo({5, 0})), 1, 0, 1e-6);
}

TEST(Intersection, KeepsItsOrder) {
  struct Case {
    Segment first;
    Extension extension;
    Segment second;
    std::vector<Vec> expected;
  };
  const Segment right = Circle({10, 0}, 5);
  // Points on a line come in its direction. For two circles, the point left of the way from the
  // first centre to the second comes first, so swapping the circles swaps the points. Touching
  // gives one point, not two equal ones, and coinciding circles give none. kTo lengthens a line
  // beyond its end but not behind its start, so x = -4 is not met.
  const Case cases[] = {
      {Line({0, 0}, {1, 0}), Extension::kTo, right, {{5, 0}, {15, 0}}},
      {Line({9, 0}, {10, 0}), Extension::kTo, right, {{15, 0}}},
      {Line({9, 0}, {10, 0}), Extension::kBoth, right, {{5, 0}, {15, 0}}},
      {Line({0, 0}, {1, 0}), Extension::kNone, right, {}},
      {Line({0, 5}, {1, 5}), Extension::kTo, right, {{10, 5}}},
      {Circle({0, 0}, 5), Extension::kNone, Circle({8, 0}, 5), {{4, 3}, {4, -3}}},
      {Circle({8, 0}, 5), Extension::kNone, Circle({0, 0}, 5), {{4, -3}, {4, 3}}},
      {Circle({0, 0}, 5), Extension::kNone, Circle({8, 0}, 3), {{5, 0}}},
      {Circle({0, 0}, 5), Extension::kNone, Circle({3, 0}, 2), {{5, 0}}},
      {Circle({0, 0}, 5), Extension::kNone, Circle({0, 0}, 5), {}},
      {Circle({0, 0}, 5), Extension::kNone, Circle({20, 0}, 5), {}},
      {Line({0, 0}, {1, 1}), Extension::kTo, Line({4, 0}, {4, 9}), {{4, 4}}},
      {Line({0, 0}, {1, 1}), Extension::kTo, Line({-4, -9}, {-4, 9}), {}},
      {Line({0, 0}, {1, 0}), Extension::kTo, Line({0, 1}, {1, 1}), {}},
  };
  for (std::size_t i = 0; i < std::size(cases); ++i) {
    SCOPED_TRACE(i);
    // Far from the origin the same must come out.
    for (const Vec shift : {Vec{0, 0}, Vec{3500000, 5500000}}) {
      // SetEnds serves as a plain move here: the chord of a line is unchanged, and a circle is
      // shifted by its equal ends.
      auto moved = [&](Segment segment) {
        Vertex from = segment.from(), to = segment.to();
        from.MoveTo(from.at() + shift);
        to.MoveTo(to.at() + shift);
        EXPECT_TRUE(segment.SetEnds(from, to));
        return segment;
      };
      const auto found =
          Intersect(moved(cases[i].first), cases[i].extension, moved(cases[i].second), Extension::kNone);
      ASSERT_EQ(found.points.size(), cases[i].expected.size());
      for (std::size_t k = 0; k < found.points.size(); ++k) {
        ExpectAt(found.points[k].at - shift, cases[i].expected[k].x, cases[i].expected[k].y, 1e-6);
      }
    }
  }
}

TEST(Curve, PointsAlongAndBeside) {
  // 10 east, then a quarter circle to the north.
  Shape curve(ShapeType::kPolyline);
  curve.parts.push_back(Through({At(0, 0, 100), At(10, 0, 110)}));
  curve.parts[0]->AddSegment(*Segment::CircularArc({10, 5}, At(10, 0, 110), At(15, 5), true));
  const double length = 10 + 2.5 * kPi;
  struct Case {
    Extension extension;
    double distance, offset, x, y;
  };
  // Positive offsets lie to the right of the direction of travel. With kNone a distance outside
  // the curve is clamped to the nearer end. Where the extension allows it, the curve runs on along
  // its tangent, which is north at (15, 5), so 2 more give (15, 7).
  const Case cases[] = {
      {Extension::kNone, 4, 0, 4, 0},
      {Extension::kNone, 4, 1, 4, -1},  // right
      {Extension::kNone, -4, 0, 0, 0},
      {Extension::kBoth, -4, -1, -4, 1},
      {Extension::kTo, length + 2, 0, 15, 7},
      {Extension::kTo, length + 2, 1, 16, 7},
      {Extension::kNone, length + 2, 0, 15, 5},
      {Extension::kNone, 10 + 1.25 * kPi, 0, 10 + 5 * std::sqrt(0.5), 5 - 5 * std::sqrt(0.5)},
  };
  for (const Case& c : cases) {
    const auto point = PointAlong(curve, c.extension, c.distance, c.offset);
    ASSERT_TRUE(point);
    ExpectAt(point->at(), c.x, c.y);
  }
  // The height is interpolated: 4 of the 10 units from 100 to 110.
  EXPECT_NEAR(PointAlong(curve, Extension::kNone, 4)->z, 104, 1e-9);
  EXPECT_FALSE(PointAlong(Shape(ShapeType::kPolyline), Extension::kBoth, 1));
  // Two equal points give no direction to extend or offset along.
  EXPECT_FALSE(PointAlong(Of(ShapeType::kPolyline, {Through({At(1, 1), At(1, 1)})}), Extension::kBoth, 1, 1));

  const auto nearest = NearestOn(curve, {17, 3});
  ASSERT_TRUE(nearest);
  EXPECT_TRUE(nearest->right);
  // The point is hypot(7, 2), about 7.28, from the centre of the arc and so about 2.28 outside it.
  EXPECT_NEAR(nearest->distance, std::hypot(7, 2) - 5, 1e-9);
  EXPECT_NEAR(NearestOn(curve, {-3, 1}, Extension::kBoth)->along, -3, 1e-9);
  EXPECT_NEAR(NearestOn(curve, {-3, 1})->along, 0, 1e-9);

  const Shape piece = SubCurve(curve, 4, length - 1);
  EXPECT_NEAR(piece.Length(), length - 5, 1e-9);
  ASSERT_TRUE(piece.parts[0]->segments[1]->arc());
  // Distances in falling order give the piece reversed, from (15, 5) over (10, 0) to (4, 0).
  const Shape back = SubCurve(curve, length, 4);
  ExpectAt(back.VertexAt({0, 0})->at(), 15, 5);
  ExpectAt(back.VertexAt({0, 2})->at(), 4, 0);
  EXPECT_TRUE(SubCurve(curve, 3, 3).IsEmpty());
}

}  // namespace geometry

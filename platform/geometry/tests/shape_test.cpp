/*
 * Builds small shapes with known coordinates and checks editing, comparing, clipping, encoding and
 * mapping against results that can be worked out by hand. The shapes come from the helpers in
 * shapes.h, and each test makes its own, so no state passes from one test to another. Squares and
 * 3-4-5 triangles give exact answers, while arcs are compared within a tolerance or against
 * multiples of pi. Where a step changes a shape in place, the values to compare with are taken
 * before it.
 */
#include "geometry/core/clip.h"
#include "geometry/core/relation.h"
#include "geometry/core/shape_stream.h"
#include "geometry/core/transform.h"
#include "shapes.h"

namespace geometry {

TEST(Shape, CountsVerticesOverParts) {
  Shape line = Of(ShapeType::kPolyline, {Through({At(0, 0), At(1, 0), At(2, 0), At(3, 0)}),
                                         Through({At(5, 5), At(6, 5), At(7, 5)})});
  // Vertices are numbered on through the parts: the first has 0 to 3, so number 4 is the first
  // vertex of part 1.
  EXPECT_EQ(line.PlaceOf(4)->part, 1);
  // Takes out numbers 1 to 4, which crosses the border between the parts. What stays is (0, 0) in
  // part 0 and (6, 5), (7, 5) in part 1, so a part may be left with a single vertex.
  EXPECT_TRUE(line.RemoveVertices(1, 4));
  EXPECT_EQ(line.VertexCount(), 3);
  ExpectAt(line.VertexAt({0, 0})->at(), 0, 0);
  ExpectAt(line.VertexAt({1, 0})->at(), 6, 5);
}

TEST(Shape, RingsStayClosed) {
  Shape square = Square(0, 10);
  // Vertex 4 closes the ring and stands for the same corner as vertex 0. Setting one has to carry
  // position and id over to the other, or the ring would open.
  ASSERT_TRUE(square.SetVertex({0, 4}, At(-1, -1, kMissing, 7)));
  ExpectAt(square.VertexAt({0, 0})->at(), -1, -1);
  EXPECT_EQ(square.VertexAt({0, 0})->id, 7);

  // This ring lacks its closing vertex and has (4, 4) twice. IsInside has to supply the edge from
  // (4, 0) back to (0, 0) by itself, as it is asked before Simplify.
  Shape open = Of(ShapeType::kPolygon, {Through({At(0, 0), At(0, 4), At(4, 4), At(4, 4), At(4, 0)})});
  EXPECT_TRUE(IsInside(open, {3.9, 0.1}));
  open.Simplify();
  // The count is 5 before and after: the doubled (4, 4) goes and a closing (0, 0) comes.
  EXPECT_EQ(open.VertexCount(), 5);
  EXPECT_EQ(Area(open), 16);
}

TEST(Shape, CopiesAreIndependentAndSharedSegmentsAreNot) {
  const auto segment = std::make_shared<Segment>(Line({0, 0}, {1, 0}));
  Shape line(ShapeType::kPolyline);
  line.parts.push_back(Path());
  // The path holds the very segment that the test keeps a pointer to, so a change through the
  // pointer shows in the line.
  line.parts[0]->AddSegment(Held<Segment>(segment));
  const Shape copy = line;
  // The copy was taken before this change and has segments of its own. The line's length becomes
  // 5, from the sides 3 and 4, while the copy keeps 1.
  ASSERT_TRUE(segment->SetEnds(At(0, 0), At(3, 4)));
  EXPECT_EQ(line.Length(), 5);
  EXPECT_EQ(copy.Length(), 1);
}

TEST(Relation, HitsTheNearestVertex) {
  const Shape square = Square(0, 10);
  // Corner 2 is (10, 10), about 1.41 away and so within the tolerance of 2.
  const auto hit = HitVertex(square, {9, 9}, 2);
  ASSERT_TRUE(hit);
  EXPECT_EQ(hit->place.vertex, 2);
  EXPECT_EQ(HitVertex(square, {0, 0}, 0)->place.vertex, 0);  // not the closing one
  EXPECT_FALSE(HitVertex(square, {5, 5}, 2));
  // The nearest edge is the top one, 1 away, and it is named by the vertex it starts from. It runs
  // from (0, 10) to (10, 10), so a point below it lies on its right, which also shows that the
  // border runs clockwise.
  const auto border = HitBoundary(square, {5, 9}, 2);
  ASSERT_TRUE(border);
  EXPECT_EQ(border->place.vertex, 1);
  EXPECT_TRUE(border->right);
  // A distance equal to the tolerance still counts as a hit.
  EXPECT_EQ(HitVertex(Shape::Point(At(1, 1)), {1, 2}, 1)->distance, 1);
}

TEST(Relation, TellsInsideFromOutside) {
  // Half a disc on top of a square, and a hole.
  Shape area = Of(ShapeType::kPolygon, {Through({At(10, 10), At(10, 0), At(0, 0), At(0, 10)}),
                                        Through({At(2, 2), At(4, 2), At(4, 4), At(2, 4), At(2, 2)})});
  // Closes the first ring with a clockwise arc of radius 5 from (0, 10) over (5, 15) to (10, 10).
  // The ring has no straight top edge, so (5, 10) is an inner point.
  area.parts[0]->AddSegment(*Segment::CircularArc({5, 10}, At(0, 10), At(10, 10), false));
  struct Case {
    Vec point;
    bool inside;
  };
  // Points on a border count as inside, also on the border of the hole, as (2, 3) shows. The
  // points at y = 10 are level with both ends of the arc, where a crossing could easily be counted
  // twice or not at all. (0.1, 13) is 5.75 from the arc's centre and so outside, though within the
  // bounds.
  const Case cases[] = {{{5, 5}, true},    {{5, 14.9999999}, true}, {{5, 15.0000001}, false}, {{5, 10}, true},
                        {{3, 3}, false},   {{2, 3}, true},          {{0.1, 13}, false},       {{0, 10}, true},
                        {{-1, 10}, false}, {{11, 10}, false},       {{10, 5}, true}};
  for (const Case& c : cases) EXPECT_EQ(IsInside(area, c.point), c.inside) << c.point.x << ' ' << c.point.y;
  // The square gives 100, the half disc 25 * pi / 2, and the hole takes away 4.
  EXPECT_NEAR(Area(area), 100 + 12.5 * kPi - 4, 1e-9);

  Shape disc = Of(ShapeType::kPolygon, {Path()});
  disc.parts[0]->AddSegment(Circle({0, 0}, 5));
  // 9 + 15.21 = 24.21 is below the squared radius of 25; for the next point 16 + 9.61 = 25.61 is
  // above it.
  EXPECT_TRUE(IsInside(disc, {3, 3.9}));
  EXPECT_FALSE(IsInside(disc, {4, 3.1}));
  // The corners decide: those of the first square are 4.24 from the centre, those of the second
  // 5.66.
  EXPECT_TRUE(Contains(disc, Square(-3, 3)));
  EXPECT_FALSE(Contains(disc, Square(-4, 4)));
}

TEST(Relation, ComparesShapes) {
  const Shape big = Square(0, 10), small = Square(0, 5), shifted = Square(5, 15), far = Square(20, 30);
  const Shape across = Of(ShapeType::kPolyline, {Through({At(-5, 5), At(15, 5)})});
  const Shape along = Of(ShapeType::kPolyline, {Through({At(0, 0), At(10, 0)})});
  EXPECT_TRUE(Contains(big, big));
  EXPECT_TRUE(Contains(big, small));
  EXPECT_FALSE(Contains(small, big));
  EXPECT_FALSE(Contains(big, across));
  // The line runs along the lower border, and lying on the border is enough to be contained.
  EXPECT_TRUE(Contains(big, along));
  // An empty shape is contained in nothing, though it has no point outside either.
  EXPECT_FALSE(Contains(big, Shape(ShapeType::kPolyline)));
  // Overlapping needs a shared piece of the same dimension as both shapes, and neither may contain
  // the other. That is why a square within a square does not overlap it.
  EXPECT_TRUE(Overlaps(big, shifted));
  EXPECT_FALSE(Overlaps(big, small));
  EXPECT_FALSE(Overlaps(small, Square(5, 10)));  // a common corner only
  // Shares the piece from x = 2 to 10 with the other line and goes on to 12. So the two overlap
  // without containment, and only the clipped piece is contained.
  const Shape part = Of(ShapeType::kPolyline, {Through({At(2, 0), At(3, 0), At(12, 0)})});
  EXPECT_TRUE(Overlaps(along, part));
  EXPECT_FALSE(Overlaps(along, across));
  EXPECT_FALSE(Contains(along, part));
  EXPECT_TRUE(Contains(along, Clip(part, along)));
  // A line without length still has a place, and this one is outside. It must not pass as
  // contained for want of any length to test.
  EXPECT_FALSE(Contains(big, Of(ShapeType::kPolyline, {Through({At(20, 20), At(20, 20)})})));
  // Touching at one corner is enough to intersect, unlike for Overlaps above.
  EXPECT_TRUE(Intersects(small, Square(5, 10)));
  EXPECT_TRUE(Intersects(big, across));
  EXPECT_FALSE(Intersects(far, big));
  EXPECT_NEAR(*Distance(big, far), std::hypot(10, 10), 1e-9);
  // An area includes its inside, so a point within it is at distance 0 and not 5 from the border.
  // With an empty shape there is no distance at all.
  EXPECT_EQ(*Distance(big, Shape::Point(At(5, 5))), 0);
  EXPECT_EQ(*Distance(Shape::Point(At(5, 12)), big), 2);
  EXPECT_FALSE(Distance(big, Shape(ShapeType::kPoint)));
}

TEST(Relation, ClipsLinesAndAreas) {
  const Shape box = Square(0, 10);
  const Shape line =
      Of(ShapeType::kPolyline, {Through({At(-5, 5), At(5, 5), At(5, 15), At(8, 15), At(8, 5)})});
  const auto inside = Clip(line, box);
  // The line leaves the box at (5, 10) and comes back at (8, 10), so it falls into two parts.
  // Their lengths are 5 + 5 and 5, and the second keeps the line's direction by starting on the
  // border.
  ASSERT_EQ(inside.parts.size(), 2u);
  EXPECT_EQ(inside.Length(), 15);
  ExpectAt(inside.VertexAt({1, 0})->at(), 8, 10);
  EXPECT_TRUE(Clip(line, Square(20, 30)).IsEmpty());
  EXPECT_NEAR(Area(Clip(Square(5, 15), box)), 25, 1e-9);
}

// Areas of any form: a point lies in what two share when it lies in both.
TEST(Clip, KeepsWhatAreasShare) {
  const Shape comb =
      Of(ShapeType::kPolygon,
         {Through({At(0, 0), At(0, 9), At(2, 9), At(2, 2), At(4, 2), At(4, 9), At(6, 9), At(6, 0)})});
  Shape holed = Square(1, 8);
  holed.parts.push_back(Through({At(3, 3), At(7, 3), At(7, 5), At(3, 5), At(3, 3)}));
  const Shape two = Of(ShapeType::kPolygon, {Square(0, 3).parts[0], Square(5, 9).parts[0]});
  const Shape crossed = Of(ShapeType::kPolygon, {Through({At(0, 0), At(8, 8), At(8, 0), At(0, 8)})});
  Shape disc = Of(ShapeType::kPolygon, {Path()});
  disc.parts[0]->AddSegment(Circle({4, 4}, 3.5));
  // A comb with two teeth, a square with a hole, two separate squares, a ring that crosses itself
  // at (4, 4), and a disc. Each is clipped with each, itself included.
  const Shape* shapes[] = {&comb, &holed, &two, &crossed, &disc};
  for (const Shape* a : shapes) {
    for (const Shape* b : shapes) {
      const Shape shared = Clip(*a, *b);
      // The offsets 0.05 and 0.07 keep the samples off every straight edge, so the outcome does
      // not hang on how border points count.
      for (double x = 0.05; x < 9; x += 0.3) {
        for (double y = 0.07; y < 9; y += 0.3) {
          ASSERT_EQ(IsInside(shared, {x, y}), IsInside(*a, {x, y}) && IsInside(*b, {x, y})) << x << ' ' << y;
        }
      }
      EXPECT_NEAR(Area(shared), Area(Clip(*b, *a)), 1e-9);
    }
  }
  // A disc clipped with itself has to keep its curved edge: chords in its place would fall short
  // of pi times the squared radius.
  EXPECT_NEAR(Area(Clip(disc, disc)), 3.5 * 3.5 * kPi, 1e-9);
  // The common corner (5, 5) has no area, so nothing is left.
  EXPECT_TRUE(Clip(Square(0, 5), Square(5, 9)).IsEmpty());
}

TEST(ShapeStream, KeepsArcsHeightsAndIds) {
  Shape line = Of(ShapeType::kPolyline, {Through({At(0, 0, 5, 11), At(10, 0, kMissing, 12)})});
  line.heights = line.vertexIds = true;
  Segment arc = *Segment::CircularArc({10, 5}, At(10, 0, kMissing, 12), At(15, 5, 7, 13), true);
  // The point is 4 and 3 away from the centre and so on the circle of radius 5. It gives the arc's
  // middle an id of its own, which has to survive the stream too.
  EXPECT_TRUE(arc.SetMiddle(At(14, 2, kMissing, 14)));
  line.parts[0]->AddSegment(arc);
  line.parts.push_back(Path());
  line.parts[1]->AddSegment(Circle({0, 0}, 5));
  const auto bytes = Encode(line);
  std::size_t size = 0;
  const auto read = Decode(bytes, &size);
  ASSERT_TRUE(read);
  // Decode reports how many bytes it used, which here must be all of them.
  EXPECT_EQ(size, bytes.size());
  EXPECT_TRUE(read->heights && read->vertexIds);
  EXPECT_EQ(read->VertexAt({0, 2})->id, 13);
  EXPECT_EQ(read->VertexAt({0, 2})->z, 7);
  // A missing height is stored as such among vertices that have one, and comes back as NaN rather
  // than 0.
  EXPECT_TRUE(std::isnan(read->VertexAt({0, 1})->z));
  EXPECT_EQ(read->Length(), line.Length());
  EXPECT_EQ(read->ArcAt(0)->Middle().id, 14);
  EXPECT_NEAR(Norm(read->ArcAt(0)->Middle().at() - Vec{14, 2}), 0, 1e-12);

  // Whatever is cut off or turned over is refused or still a shape, never a crash.
  for (std::size_t i = 0; i < bytes.size(); ++i) {
    // Every proper beginning of the stream is refused, the empty one included.
    EXPECT_FALSE(Decode(std::span(bytes).first(i)));
    auto damaged = bytes;
    damaged[i] = ~damaged[i];
    if (const auto shape = Decode(damaged)) Encode(*shape);
  }
  EXPECT_TRUE(Decode(Encode(Shape(ShapeType::kPolygon)))->IsEmpty());
  // NaN may stand for a missing height but not for a missing x: Encode then returns no bytes at
  // all.
  EXPECT_TRUE(Encode(Of(ShapeType::kPolyline, {Through({At(0, 0), At(kMissing, 0)})})).empty());
  EXPECT_TRUE(Encode(Of(ShapeType::kPolygon, {Through({At(kMissing, 0), At(1, 0), At(1, 1)})})).empty());
}

TEST(Transform, ArcsSurviveSimilarities) {
  // Makes the map x' = a x + b y + 1e6, y' = c x + d y. The large offset makes rounding show as it
  // would with real projected coordinates.
  auto with = [](double a, double b, double c, double d) {
    return PointMap([=](std::span<Vertex> points) {
      for (Vertex& p : points) p.MoveTo({a * p.x + b * p.y + 1e6, c * p.x + d * p.y});
      return true;
    });
  };
  Shape line(ShapeType::kPolyline);
  line.parts.push_back(Path());
  line.parts[0]->AddSegment(*Segment::CircularArc({0, 0}, At(5, 0), At(0, 5), true));
  Shape turned = line, mirrored = line, squeezed = line;
  // A quarter turn with scale 2 is a similarity, so the arc stays an arc and its length doubles.
  ASSERT_TRUE(Transform(&turned, with(0, -2, 2, 0)));
  ASSERT_TRUE(turned.parts[0]->segments[0]->arc());
  EXPECT_NEAR(turned.Length(), 2 * line.Length(), 1e-6);
  ASSERT_TRUE(Transform(&mirrored, with(-1, 0, 0, 1)));
  // Mirroring turns the direction round, so the sweep changes its sign.
  EXPECT_NEAR(mirrored.parts[0]->segments[0]->arc()->sweep, -kPi / 2, 1e-9);
  // Halving y alone makes an ellipse of the circle, and the arc is replaced by many short pieces.
  // The last still ends at the image of (0, 5).
  ASSERT_TRUE(Transform(&squeezed, with(1, 0, 0, 0.5)));
  EXPECT_GT(squeezed.VertexCount(), 50);
  ExpectAt(squeezed.VertexAt({0, squeezed.VertexCount() - 1})->at(), 1e6, 2.5);
  // When the map reports failure, so does Transform, and the line keeps its length of 5 * pi / 2.
  EXPECT_FALSE(Transform(&line, [](std::span<Vertex>) { return false; }));
  EXPECT_EQ(line.Length(), 2.5 * kPi);
}

// A conformal map turns small circles into circles, but not about the images of their centres.
TEST(Transform, ArcsSurviveProjections) {
  const PointMap project = [](std::span<Vertex> points) {
    // As complex numbers this is z + 1e-6 z², whose scale near z = 100 is 1.0002. The centre goes
    // to 100.01, but the ends of the diameter go to 90.0081 and 110.0121, whose middle is
    // 100.0101. An arc about the centre's image would thus be 1e-4 off, more than the 1e-6 allowed
    // below.
    for (Vertex& p : points) p.MoveTo({p.x + 1e-6 * (p.x * p.x - p.y * p.y), p.y + 2e-6 * p.x * p.y});
    return true;
  };
  Shape kerb = Of(ShapeType::kPolyline, {Through({At(90, 0), At(110, 0, 3, 11)})}),
        island(ShapeType::kPolygon);
  kerb.parts[0]->AddSegment(*Segment::CircularArc({100, 0}, At(110, 0, 3, 11), At(100, 10, 4, 12), true));
  island.parts.push_back(Path());
  island.parts[0]->AddSegment(Circle({100, 0}, 10));
  for (Shape* shape : {&kerb, &island}) {
    const Segment& arc = *shape->parts[0]->segments.back();
    // This point, the length and the count are taken before Transform, which changes the shape in
    // place.
    std::vector<Vertex> halfway = {arc.VertexAt(0.3)};
    ASSERT_TRUE(project(halfway));
    const double length = arc.Length();
    const int count = shape->VertexCount();
    ASSERT_TRUE(Transform(shape, project));
    // The same count shows that the arc was not split into pieces.
    ASSERT_EQ(shape->VertexCount(), count);
    const Segment& moved = *shape->parts[0]->segments.back();
    EXPECT_NEAR(Norm(moved.At(moved.NearestTo(halfway[0].at())) - halfway[0].at()), 0, 1e-6);
    EXPECT_NEAR(moved.Length(), length * 1.0002, 1e-3);
  }
  EXPECT_EQ(kerb.VertexAt({0, 2})->id, 12);
  // The straight piece and the arc still meet in one point, without a gap from the fitted circle.
  EXPECT_EQ(kerb.VertexAt({0, 1})->at(), kerb.parts[0]->segments[0]->to().at());
}

// Wherever they start: their quarters may be the corners of a rectangle, which lie on a circle as well.
TEST(Transform, SqueezedCirclesAreNone) {
  for (const double turn : {0., kPi / 4, 1.}) {
    Shape island(ShapeType::kPolygon);
    island.parts.push_back(Path());
    island.parts[0]->AddSegment(
        *Segment::Arc({.centre = {100, 0}, .semiMajor = 10, .start = turn, .sweep = 2 * kPi}));
    ASSERT_TRUE(Transform(&island, [](std::span<Vertex> points) {
      for (Vertex& p : points) p.MoveTo({p.x, p.y * 0.8});
      return true;
    }));
    EXPECT_NEAR(island.Bounds().yMax, 8, 0.01);
  }
}

TEST(Transform, FitsControlPoints) {
  const Vec from[] = {{1e6, 2e6}, {1e6 + 100, 2e6}, {1e6, 2e6 + 100}, {1e6 + 100, 2e6 + 100}};
  Vec to[4];
  // A quarter turn clockwise with scale 2, which both kinds of fit can meet exactly. For the point
  // 50 east and 10 north of the origin it gives 5 + 20 = 25 and 7 - 100 = -93.
  for (int i = 0; i < 4; ++i) to[i] = {5 + 2 * (from[i].y - 2e6), 7 - 2 * (from[i].x - 1e6)};
  for (const auto& fit : {PlaneTransformation::Affine(from, to), PlaneTransformation::Helmert(from, to)}) {
    ASSERT_TRUE(fit);
    ExpectAt(fit->Forward({1e6 + 50, 2e6 + 10}), 25, -93);
    ExpectAt(fit->Reverse({25, -93}), 1e6 + 50, 2e6 + 10);
  }
  // Two pairs give four equations for the six unknowns of an affine map.
  EXPECT_FALSE(PlaneTransformation::Affine(std::span(from).first(2), std::span(to).first(2)));
  const Vec line[] = {{0, 0}, {50, 0.02}, {100, 0}}, strip[] = {{0, 0}, {50, 0.5}, {100, 0}};
  // The middle point is 0.02 off a line of 100, too little to fix the scale across it; 0.5 is
  // enough. Only the source points matter, as the reverse pairing below succeeds.
  EXPECT_FALSE(PlaneTransformation::Affine(line, strip)) << "as straight as it can be staked out";
  EXPECT_TRUE(PlaneTransformation::Affine(strip, line));
  const Vec same[] = {{1, 1}, {1, 1}};
  // Two equal source points leave turn and scale open.
  EXPECT_FALSE(PlaneTransformation::Helmert(same, std::span(to).first(2)));
}

}  // namespace geometry

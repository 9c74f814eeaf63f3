// What shapes cost: points as objects against plain values, the way into a shape column and back, projection
// through a kept pipeline, and how the work on a line grows with its vertices.
#include <algorithm>
#include <chrono>
#include <cstdio>

#include "geometry/core/clip.h"
#include "geometry/core/crs.h"
#include "geometry/core/shape_stream.h"
#include "geometry/geometry_state.h"

namespace {

// Nanoseconds of one action: the best of several rounds.
template <class Action>
double Cost(int calls, Action action) {
  // The start value is far above any real time, so the first round replaces it.
  double best = 1e12;
  for (int round = 0; round < 5; ++round) {
    const auto start = std::chrono::steady_clock::now();
    for (int i = 0; i < calls; ++i) action();
    const std::chrono::duration<double, std::nano> time = std::chrono::steady_clock::now() - start;
    best = std::min(best, time.count() / calls);
  }
  return best;
}

// Each vertex is inserted behind the last one, so building the line also shows what InsertVertex
// costs as the line grows. The heights climb from 0 to 6 and fall back to 0, which gives a
// saw-tooth.
geometry::Shape Line(int vertices) {
  geometry::Shape line(geometry::ShapeType::kPolyline);
  for (int i = 0; i < vertices; ++i) line.InsertVertex(i, {i * 1.0, i % 7 * 1.0});
  return line;
}

}  // namespace

int main() {
  const geometry::Vertex vertex{500000, 5500000, 100, 1};
  // All measurements of points share this buffer. The bytes that the last encoding leaves in it
  // are what Decode reads afterwards, so reading has to come after storing.
  std::vector<std::byte> bytes;
  const double plain = Cost(200000, [&] { bytes = geometry::Encode(geometry::Shape::Point(vertex)); });
  const double object = Cost(200000, [&] {
    const auto point = geometry::NewGeometry(geometry::Shape::Point(vertex), nullptr);
    bytes = geometry::Encode(geometry::StateOf(point)->shape);
  });
  const double back = Cost(200000, [&] { geometry::NewGeometry(*geometry::Decode(bytes), nullptr); });
  std::printf("store a point object   %5.1f times a plain one (%.0f ns, %.0f ns); read it %.0f ns\n",
              object / plain, object, plain, back);

  const auto from = geometry::CrsOfCode(4326), to = geometry::CrsOfCode(32632);
  const double first = Cost(1, [&] { geometry::HasKnownShift(from, to); });
  const double next = Cost(20000, [&] {
    // The vertex is made anew for each call, because Convert changes it in place and would
    // otherwise start from its own result.
    geometry::Vertex point{9.5, 50};
    geometry::Convert(from, to, {&point, 1});
  });
  std::printf("project a point        %5.0f ns (finding the way: %.0f ns)\n", next, first);

  // The long line is built less often, but both results are times of one call. Cost that grows
  // evenly with the vertices gives about 100.
  const double small = Cost(20, [] { Line(1000); }), large = Cost(2, [] { Line(100000); });
  std::printf("build a line           %5.1f times as long with 100 times the vertices (%.1f ms)\n",
              large / small, large / 1e6);
  const geometry::Shape few = Line(1000), many = Line(100000);
  // The box ends at x = 900, within the first 1,000 vertices, and its heights from 2 to 5 cut each
  // tooth of the line. Both lines therefore leave the same pieces, and the growth comes from
  // passing the vertices outside.
  const geometry::Shape box = geometry::Shape::Border({100, 2, 900, 5});
  const double clipFew = Cost(20, [&] { geometry::Clip(few, box); });
  const double clipMany = Cost(2, [&] { geometry::Clip(many, box); });
  std::printf("clip it                %5.1f times as long (%.1f ms)\n", clipMany / clipFew, clipMany / 1e6);
  return 0;
}

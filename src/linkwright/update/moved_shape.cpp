/*
 * Moves shapes in two stages: a transformation for the whole shape, then linked vertices onto
 * their survey points. Both keep the vertices' number and IDs in view, because links hang on the
 * IDs and segments are found by counting vertices. Vertices are read into a list, changed there
 * and written back together, for curves segment by segment. The class at the top lets a
 * transformation defined in one reference work on coordinates of another.
 */
#include "linkwright/update/moved_shape.h"

#include <map>

#include "com/module.h"
#include "com/object.h"

namespace linkwright {

using com::Ref;

namespace {

class TransformationThrough final : public com::Object<TransformationThrough, IHostTransformation> {
 public:
  HRESULT FinalConstruct(Ref<IHostTransformation> transformation, Ref<IHostSpatialReference> defined,
                         Ref<IHostSpatialReference> reference) {
    transformation_ = std::move(transformation);
    defined_ = std::move(defined);
    reference_ = std::move(reference);
    return S_OK;
  }
  // Adds to each position only the shift that the transformation causes. If 100 comes back from
  // the other reference as 100.001 and its transformed place as 105.001, the result is 100 + 5 =
  // 105. Where nothing shifts, the sum is the old position exactly.
  HRESULT TransformPoints(HostTransformDirection Direction, int32_t Count, const HostPointRecord* From,
                          HostPointRecord* To) override {
    return com::Guard([&]() -> HRESULT {
      // The copy is made before anything is written, so From and To may be the same array, as they
      // are in TransformPoint.
      std::vector<HostPointRecord> before(From, From + Count);
      RETURN_IF_FAILED(Project(reference_, defined_, &before));
      std::vector<HostPointRecord> after(before);
      RETURN_IF_FAILED(transformation_->TransformPoints(Direction, Count, after.data(), after.data()));
      // The untransformed positions go back as well: both then carry about the same projection
      // error, and the difference cancels it.
      for (auto* const records : {&before, &after}) RETURN_IF_FAILED(Project(defined_, reference_, records));
      for (int32_t i = 0; i < Count; ++i)
        To[i] = {From[i].x + (after[i].x - before[i].x), From[i].y + (after[i].y - before[i].y)};
      return S_OK;
    });
  }

 private:
  static HRESULT Project(IHostSpatialReference* from, IHostSpatialReference* to,
                         std::vector<HostPointRecord>* records) {
    std::vector<common::FeatureVertex> places;
    for (const HostPointRecord& record : *records) places.push_back({.x = record.x, .y = record.y});
    RETURN_IF_FAILED(common::ProjectVertices(from, to, &places));
    for (std::size_t i = 0; i < places.size(); ++i) (*records)[i] = {places[i].x, places[i].y};
    return S_OK;
  }

  Ref<IHostTransformation> transformation_;
  Ref<IHostSpatialReference> defined_, reference_;
};

// The vertices as they will be, with those that close rings.
HRESULT ReadPoints(IHostPointCollection* points, std::vector<Ref<IHostPoint>>* vertices) {
  int32_t count = 0;
  RETURN_IF_FAILED(points->get_PointCount(&count));
  vertices->resize(static_cast<std::size_t>(count));
  for (int32_t i = 0; i < count; ++i) RETURN_IF_FAILED(points->get_Point(i, (*vertices)[i].Out()));
  return S_OK;
}

// Both ends of each segment at once, so that arcs keep their central angle.
HRESULT WritePoints(IHostGeometry* shape, const std::vector<Ref<IHostPoint>>& vertices) {
  const auto curve = com::Query<IHostCurve>(shape);
  // Shapes that aren't curves have no segments to keep, so their points are replaced one by one.
  if (!curve) {
    const auto points = com::Query<IHostPointCollection>(shape);
    for (std::size_t i = 0; i < vertices.size(); ++i)
      RETURN_IF_FAILED(points->UpdatePoint(static_cast<int32_t>(i), vertices[i]));
    return S_OK;
  }
  Ref<IHostSegmentEnumerator> segments;
  Ref<IHostSegment> segment;
  Ref<IHostVertexEnumerator> all;
  int32_t part = 0, index = 0;
  std::map<int32_t, std::size_t> first;  // vertex of each part; one of a single vertex has no segments
  RETURN_IF_FAILED(com::Query<IHostPointCollection>(shape)->get_VertexEnumerator(all.Out()));
  // Only the first vertex of a part enters the map, since try_emplace leaves an existing entry
  // alone. Parts of 5 and 4 vertices give 0 and 5.
  for (std::size_t i = 0; all->Next(nullptr, &part, nullptr) == S_OK; ++i) first.try_emplace(part, i);
  RETURN_IF_FAILED(curve->Segments(segments.Out()));
  while (segments->Next(segment.Out(), &part, &index) == S_OK && segment) {
    // The segment's index counts within its part. Segment 2 of a part that begins at 5 runs from
    // vertex 7 to vertex 8.
    const std::size_t from = first[part] + static_cast<std::size_t>(index);
    const auto ends = segment.As<IHostSegmentEndpoints>();
    if (!ends || from + 1 >= vertices.size()) return E_UNEXPECTED;
    RETURN_IF_FAILED(ends->SetEndpoints(vertices[from], vertices[from + 1]));
  }
  // The segments were changed directly, so the curve has to be told afterwards.
  return curve->SegmentsChanged();
}

HRESULT TransformPoint(IHostPoint* point, IHostTransformation* transformation) {
  HostPointRecord record{};
  RETURN_IF_FAILED(point->QueryCoords(&record.x, &record.y));
  RETURN_IF_FAILED(transformation->TransformPoints(hostTransformForward, 1, &record, &record));
  return point->PutCoords(record.x, record.y);
}

// A shape without a point collection, such as a single point, counts as one vertex.
int32_t VertexCount(IHostGeometry* shape) {
  int32_t count = 1;
  if (const auto points = com::Query<IHostPointCollection>(shape)) points->get_PointCount(&count);
  return count;
}

// Where the transformation makes no arc of an arc, the shape would come out with many vertices in its place;
// then its vertices move, and the arcs between them follow.
HRESULT TransformShape(Ref<IHostGeometry>* shape, IHostTransformation* transformation) {
  // Transforms a copy, because the original is needed untouched if the count shows that arcs have
  // been broken up. An arc between 2 vertices that comes out with 40 is such a case: the 2 are
  // then transformed by themselves.
  Ref<IHostClone> copy;
  RETURN_IF_FAILED(shape->As<IHostClone>()->Clone(copy.Out()));
  RETURN_IF_FAILED(copy.As<IHostTransform2D>()->Transform(hostTransformForward, transformation));
  const auto moved = copy.As<IHostGeometry>();
  if (VertexCount(moved) == VertexCount(*shape)) {
    *shape = moved;
    return S_OK;
  }
  std::vector<Ref<IHostPoint>> vertices;
  RETURN_IF_FAILED(ReadPoints(shape->As<IHostPointCollection>(), &vertices));
  for (IHostPoint* vertex : vertices) RETURN_IF_FAILED(TransformPoint(vertex, transformation));
  return WritePoints(*shape, vertices);
}

// Returns true only if the vertex was linked to a point in the list and has been put there. The ID
// 0 means no link.
bool MoveOntoPoint(IHostPoint* vertex, const common::SurveyPointPlaces::Places& points) {
  int32_t id = 0;
  vertex->get_ID(&id);
  const auto point = id ? points.find(id) : points.end();
  return point != points.end() && SUCCEEDED(vertex->PutCoords(point->second.x, point->second.y));
}

// A line that ends where it begins is linked at one end; the other one goes with it.
HRESULT MoveOntoPoints(const std::vector<Ref<IHostPoint>>& vertices,
                       const common::SurveyPointPlaces::Places& points, bool* moved) {
  using Place = std::pair<double, double>;
  std::map<Place, IHostPoint*> linked;  // by where they were
  std::vector<std::pair<IHostPoint*, Place>> others;
  for (IHostPoint* vertex : vertices) {
    Place place;
    // The place must be read before the vertex moves, for it is the key under which unlinked
    // vertices find their partner.
    RETURN_IF_FAILED(vertex->QueryCoords(&place.first, &place.second));
    if (MoveOntoPoint(vertex, points)) {
      linked.emplace(place, vertex);
    } else {
      others.emplace_back(vertex, place);
    }
  }
  // A second pass, since an unlinked vertex may come before the linked one. If vertex 0 is
  // unlinked at (10, 10) and vertex 4 goes from there to (10.2, 10.1), vertex 0 follows to (10.2,
  // 10.1) and the line stays closed.
  for (const auto& [vertex, place] : others) {
    double x = 0, y = 0;
    const auto same = linked.find(place);
    if (same == linked.end()) continue;
    RETURN_IF_FAILED(same->second->QueryCoords(&x, &y));
    RETURN_IF_FAILED(vertex->PutCoords(x, y));
  }
  *moved = !linked.empty();
  return S_OK;
}

}  // namespace

HRESULT NewTransformationThrough(IHostTransformation* transformation, IHostSpatialReference* defined,
                                 IHostSpatialReference* reference, Ref<IHostTransformation>* through) {
  *through = transformation;
  // Within a single reference, or when one is unknown, the transformation serves directly and no
  // detour is needed.
  if (!defined || !reference || com::SameObject(defined, reference)) return S_OK;
  Ref<TransformationThrough> made;
  RETURN_IF_FAILED(com::Create(&made, transformation, defined, reference));
  *through = made;
  return S_OK;
}

HRESULT MoveShape(Ref<IHostGeometry>* shape, IHostTransformation* transformation,
                  const common::SurveyPointPlaces::Places* points) {
  const auto ids = shape->As<IHostVertexIdSwitch>();
  if (!ids) return E_FAIL;
  // Comes before everything else, as MoveOntoPoint recognizes links by the vertices' IDs.
  RETURN_IF_FAILED(ids->SetVertexIdsOn(VARIANT_TRUE));
  if (transformation) RETURN_IF_FAILED(TransformShape(shape, transformation));
  if (!points) return S_OK;
  // A point has no collection and is moved directly.
  if (const auto single = shape->As<IHostPoint>()) {
    MoveOntoPoint(single, *points);
    return S_OK;
  }
  std::vector<Ref<IHostPoint>> vertices;
  // Asked for only now, as TransformShape may have put another object in place of the shape.
  const auto collection = shape->As<IHostPointCollection>();
  if (!collection) return E_FAIL;
  RETURN_IF_FAILED(ReadPoints(collection, &vertices));
  bool moved = false;
  RETURN_IF_FAILED(MoveOntoPoints(vertices, *points, &moved));
  if (moved) RETURN_IF_FAILED(WritePoints(*shape, vertices));
  // Behind the vertices: what arcs go through.
  Ref<IHostPoint> middle;
  // These follow once the ends are in place, since setting the ends shapes the arc anew. With 5
  // vertices the first index is 5, and the first index without a point ends the loop.
  for (auto i = static_cast<int32_t>(vertices.size()); SUCCEEDED(collection->get_Point(i, middle.Out()));
       ++i) {
    if (MoveOntoPoint(middle, *points)) RETURN_IF_FAILED(collection->UpdatePoint(i, middle));
  }
  return S_OK;
}

}  // namespace linkwright

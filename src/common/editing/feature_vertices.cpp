/*
 * Reads the vertices of shapes with the IDs they carry, finds those near a place and writes
 * changed IDs back. A search first lets a rectangle choose the features, then reads each one's
 * vertices from a copy, brings their positions into the place's reference and measures. Writing
 * goes by the vertex numbers that reading gave: PutVertexIDs changes a shape in memory, and
 * StoreShape hands it to the feature and stores it. The numbers hold only for the shape they were
 * read from, so it must not gain or lose points in between.
 */
#include "common/editing/feature_vertices.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "com/errors.h"
#include "com/module.h"
#include "com/text.h"
#include "common/editing/edit_bracket.h"

namespace common {

using com::Ref;

namespace {

HRESULT Read(IHostPoint* point, FeatureVertex* vertex) {
  RETURN_IF_FAILED(point->get_ID(&vertex->id));
  RETURN_IF_FAILED(point->QueryCoords(&vertex->x, &vertex->y));
  return point->get_Z(&vertex->z);
}

// Without output reference: a feature has to keep its shape as it is stored.
template <class Features>
HRESULT Search(Features* features, IHostFeatureClass* featureClass, IHostPoint* place, double radius,
               IHostFeatureCursor** cursor) {
  com::String shapeField;
  Ref<IHostEnvelope> area;
  Ref<IHostSpatialFilter> filter;
  RETURN_IF_FAILED(place->get_Envelope(area.Out()));
  // The rectangle only chooses candidates: with a radius of 2 its corner is about 2.83 away, and a
  // long line's extent can cover the place with no vertex near it. Find therefore measures
  // afterwards.
  RETURN_IF_FAILED(area->Expand(radius, radius, VARIANT_FALSE));
  RETURN_IF_FAILED(featureClass->get_ShapeFieldName(shapeField.Out()));
  RETURN_IF_FAILED(com::CreateObject(CLSID_HostSpatialFilter, &filter));
  RETURN_IF_FAILED(filter->putref_Geometry(area));
  RETURN_IF_FAILED(filter->put_GeometryField(shapeField.get()));
  RETURN_IF_FAILED(filter->put_SpatialRel(hostRelationEnvelopeIntersects));
  // Callers keep the features beyond the cursor's next step, so they depend on getting a separate
  // object for each.
  return features->Search(filter, VARIANT_FALSE, cursor);
}

// Adds at most one entry for a feature. One whose vertices can't be read or projected is passed
// over, so that it doesn't spoil the search for the others.
template <class Features>
HRESULT Find(Features* features, IHostFeatureClass* featureClass, IHostPoint* place, double radius,
             std::vector<FoundVertex>* found) {
  Ref<IHostSpatialReference> reference;
  Ref<IHostFeatureCursor> cursor;
  double x = 0, y = 0;
  RETURN_IF_FAILED(place->QueryCoords(&x, &y));
  RETURN_IF_FAILED(place->get_SpatialReference(reference.Out()));
  RETURN_IF_FAILED(Search(features, featureClass, place, radius, cursor.Out()));
  std::vector<FeatureVertex> vertices;
  for (Ref<IHostFeature> feature; cursor->NextFeature(feature.Out()) == S_OK && feature;) {
    Ref<IHostGeometry> shape;
    Ref<IHostSpatialReference> own;
    // A copy, since ReadVertices switches the IDs on in the shape that it is given.
    if (FAILED(feature->get_ShapeCopy(shape.Out())) || !shape) continue;
    RETURN_IF_FAILED(shape->get_SpatialReference(own.Out()));
    if (FAILED(ReadVertices(shape, &vertices)) || FAILED(ProjectVertices(own, reference, &vertices)))
      continue;
    // The vertex is copied into the entry at once, because the pointer leads into a list that the
    // next feature clears.
    if (const FeatureVertex* nearest = NearestVertex(vertices, x, y, radius))
      found->push_back({feature, *nearest});
  }
  return S_OK;
}

}  // namespace

namespace {

// Closed rings end with their first vertex; one that is being drawn is still open. Another survey point that
// stands there has a vertex of its own.
void DropRepeatedEnd(std::size_t first, std::vector<FeatureVertex>* vertices) {
  // `first` is where the ring starts in the list. A ring A, B, C, A loses its last entry if both
  // ends carry ID 7; with 7 at the start and 9 at the end both stay. A single vertex has no end to
  // drop.
  if (vertices->size() < first + 2) return;
  const FeatureVertex &start = (*vertices)[first], &end = vertices->back();
  const bool isOther = start.id != 0 && end.id != 0 && start.id != end.id;
  if (end.x == start.x && end.y == start.y && !isOther) vertices->pop_back();
}

}  // namespace

// Changes the shape in that its IDs are switched on. The list is emptied first, so it can be used
// again from shape to shape. Growing it may throw, hence the Guard around the rest.
HRESULT ReadVertices(IHostGeometry* shape, std::vector<FeatureVertex>* vertices) {
  vertices->clear();
  const auto ids = com::Query<IHostVertexIdSwitch>(shape);
  if (!ids) return S_OK;
  RETURN_IF_FAILED(ids->SetVertexIdsOn(VARIANT_TRUE));
  return com::Guard([&]() -> HRESULT {
    // A single point keeps number 0, which PutVertexIDs doesn't look at for such a shape. An empty
    // one gives no vertex.
    if (const auto point = com::Query<IHostPoint>(shape)) {
      VARIANT_BOOL empty = VARIANT_TRUE;
      RETURN_IF_FAILED(shape->get_IsEmpty(&empty));
      return empty ? S_OK : Read(point, &vertices->emplace_back());
    }
    const auto points = com::Query<IHostPointCollection>(shape);
    if (!points) return S_OK;
    Ref<IHostPoint> point;
    Ref<IHostVertexEnumerator> enumerator;
    RETURN_IF_FAILED(com::CreateObject(CLSID_HostPoint, &point));
    RETURN_IF_FAILED(points->get_VertexEnumerator(enumerator.Out()));
    const bool rings = static_cast<bool>(com::Query<IHostRing>(shape));
    int32_t part = 0, place = 0, ring = 0;
    std::size_t first = 0;  // of the ring
    // Counts the repeated ends too, though they leave the list, since the numbers must fit the
    // stored shape. Two closed squares have ten points: the list gets 0 to 3 and 5 to 8, while 4
    // and 9 are dropped.
    for (int32_t number = 0; enumerator->Next(point, &part, &place) == S_OK; ++number) {
      if (rings && part != ring) {
        DropRepeatedEnd(first, vertices);
        first = vertices->size();
      }
      ring = part;
      vertices->push_back({.number = number});
      RETURN_IF_FAILED(Read(point, &vertices->back()));
    }
    // The loop closes a ring when the next part begins; after the last one no other part comes.
    if (rings) DropRepeatedEnd(first, vertices);
    return S_OK;
  });
}

// The points of arcs are numbered on from the collection's point count, and a number that
// get_Point refuses is the regular end. The count is taken from the collection and not from the
// list, which lacks the repeated ends: for a closed square the list has 4 entries, but the further
// numbers start at 5.
HRESULT ReadLinkable(IHostGeometry* shape, std::vector<FeatureVertex>* places) {
  RETURN_IF_FAILED(ReadVertices(shape, places));
  return com::Guard([&]() -> HRESULT {
    const auto points = com::Query<IHostPointCollection>(shape);
    Ref<IHostPoint> point;
    int32_t number = 0;
    if (points) points->get_PointCount(&number);
    for (; points && SUCCEEDED(points->get_Point(number, point.Out())); ++number) {
      places->push_back({.number = number});
      RETURN_IF_FAILED(Read(point, &places->back()));
    }
    return S_OK;
  });
}

// All positions travel in one multipoint, so they are projected in a single call; `number` and
// `id` stay untouched. After a failure some positions may already be replaced, so the list is then
// of no use.
HRESULT ProjectVertices(IHostSpatialReference* from, IHostSpatialReference* to,
                        std::vector<FeatureVertex>* vertices) {
  if (!from || !to || com::SameObject(from, to) || vertices->empty()) return S_OK;
  Ref<IHostPoint> point;
  Ref<IHostMultipoint> all;
  Ref<IHostVertexEnumerator> projected;
  RETURN_IF_FAILED(com::CreateObject(CLSID_HostPoint, &point));
  RETURN_IF_FAILED(com::CreateObject(CLSID_HostMultipoint, &all));
  RETURN_IF_FAILED(all->put_SpatialReference(from));
  const auto points = all.As<IHostPointCollection>();
  for (const FeatureVertex& vertex : *vertices) {
    RETURN_IF_FAILED(point->PutCoords(vertex.x, vertex.y));
    RETURN_IF_FAILED(point->put_Z(vertex.z));
    RETURN_IF_FAILED(points->AddPoint(point));
  }
  RETURN_IF_FAILED(all->Project(to));
  RETURN_IF_FAILED(points->get_VertexEnumerator(projected.Out()));
  for (FeatureVertex& vertex : *vertices) {
    // Relies on the points coming back in the order in which they were added, one for each vertex.
    RETURN_IF_FAILED(projected->Next(point, nullptr, nullptr));
    RETURN_IF_FAILED(point->QueryCoords(&vertex.x, &vertex.y));
    RETURN_IF_FAILED(point->get_Z(&vertex.z));
  }
  return S_OK;
}

// The result points into the caller's vertices and holds only as long as they stay where they are.
const FeatureVertex* NearestVertex(std::span<const FeatureVertex> vertices, double x, double y,
                                   double radius) {
  const FeatureVertex* nearest = nullptr;
  for (const FeatureVertex& vertex : vertices) {
    const double distance = std::hypot(vertex.x - x, vertex.y - y);
    // The first hit may lie right on the radius, so a radius of 0 still finds an exact match;
    // later ones must be nearer than the best so far. With radius 5 and distances 6, 5, 3, 3 the
    // second is taken, then the third, and the fourth changes nothing.
    if (nearest ? distance >= radius : !(distance <= radius)) continue;
    nearest = &vertex;
    radius = distance;
  }
  return nearest;
}

// Leaves it at the rectangle and measures no vertices, so a feature can be found that has none
// near the place. The results are added to what the list already holds.
HRESULT FindFeatures(IHostRenderedFeatureLayer* layer, IHostPoint* place, double radius,
                     std::vector<Ref<IHostFeature>>* found) {
  Ref<IHostFeatureClass> features;
  Ref<IHostFeatureCursor> cursor;
  RETURN_IF_FAILED(layer->get_FeatureClass(features.Out()));
  if (!features) return S_OK;
  RETURN_IF_FAILED(Search(layer, features, place, radius, cursor.Out()));
  return com::Guard([&] {
    for (Ref<IHostFeature> feature; cursor->NextFeature(feature.Out()) == S_OK && feature;)
      found->push_back(feature);
  });
}

HRESULT FindVertices(IHostFeatureClass* features, IHostPoint* place, double radius,
                     std::vector<FoundVertex>* found) {
  return com::Guard([&] { return Find(features, features, place, radius, found); });
}

// The layer is what is searched; its class only tells the name of the shape field. A layer without
// a class finds nothing, which is no error.
HRESULT FindVertices(IHostRenderedFeatureLayer* layer, IHostPoint* place, double radius,
                     std::vector<FoundVertex>* found) {
  Ref<IHostFeatureClass> features;
  RETURN_IF_FAILED(layer->get_FeatureClass(features.Out()));
  if (!features) return S_OK;
  return com::Guard([&] { return Find(layer, features, place, radius, found); });
}

// Works in memory only and stops at the first failure, when earlier IDs are already set; such a
// shape must not be stored.
HRESULT PutVertexIDs(IHostGeometry* shape, std::span<const VertexID> ids) {
  const auto carrier = com::Query<IHostVertexIdSwitch>(shape);
  if (!carrier) return E_FAIL;
  RETURN_IF_FAILED(carrier->SetVertexIdsOn(VARIANT_TRUE));
  const auto points = com::Query<IHostPointCollection>(shape);
  for (const VertexID& each : ids) {
    auto point = com::Query<IHostPoint>(shape);
    if (points) RETURN_IF_FAILED(points->get_Point(each.number, point.Out()));
    if (!point) return E_FAIL;
    RETURN_IF_FAILED(point->put_ID(each.id));
    // Hands the changed point back to its collection. A single point is the shape itself and needs
    // no such step.
    if (points) RETURN_IF_FAILED(points->UpdatePoint(each.number, point));
  }
  return S_OK;
}

HRESULT LinkEnds(IHostPolyline* line, ISurveyPoint* from, ISurveyPoint* to) {
  VertexID first{}, last{};
  const auto points = com::Query<IHostPointCollection>(line);
  if (!points || !from || !to) return E_POINTER;
  RETURN_IF_FAILED(from->get_UniqueID(&first.id));
  RETURN_IF_FAILED(to->get_UniqueID(&last.id));
  RETURN_IF_FAILED(points->get_PointCount(&last.number));
  // From a count to the number of the last point: with 4 points the IDs go to 0 and 3.
  --last.number;
  return PutVertexIDs(com::Query<IHostGeometry>(line), std::array{first, last});
}

HRESULT StoreShape(IHostFeature* feature, IHostGeometry* shape) {
  Ref<IHostGeometry> before;
  RETURN_IF_FAILED(feature->get_Shape(before.Out()));
  RETURN_IF_FAILED(feature->putref_Shape(shape));
  const HRESULT result = feature->Store();
  if (FAILED(result)) {
    // Held while the old shape is put back, so that the thread's error goes on telling why Store
    // failed.
    const com::ExpectedFailure keepTheReason;
    feature->putref_Shape(before);
  }
  return result;
}

HRESULT StoreVertexIDs(IHostFeature* feature, std::span<const VertexID> ids) {
  Ref<IHostGeometry> shape;
  // With the feature's own shape, the new IDs would already be in what StoreShape keeps to go back
  // to.
  RETURN_IF_FAILED(feature->get_ShapeCopy(shape.Out()));
  RETURN_IF_FAILED(PutVertexIDs(shape, ids));
  return StoreShape(feature, shape);
}

HRESULT UnlinkVertices(IHostWorkspace* workspace, IHostFeature* feature, std::span<const int32_t> points) {
  return com::Guard([&]() -> HRESULT {
    Ref<IHostGeometry> shape;
    std::vector<FeatureVertex> vertices;
    std::vector<VertexID> ids;
    RETURN_IF_FAILED(feature->get_ShapeCopy(shape.Out()));
    // Not just ReadVertices, since points on arcs can carry links too.
    RETURN_IF_FAILED(ReadLinkable(shape, &vertices));
    for (const FeatureVertex& vertex : vertices) {
      // With points 7 and 9, and vertices linked to 7, 0 and 9, numbers 0 and 2 get ID 0.
      if (std::ranges::count(points, vertex.id)) ids.push_back({vertex.number, 0});
    }
    // Leaves before the bracket is opened, so a feature without such links is neither stored nor
    // given an edit operation.
    if (ids.empty()) return S_OK;
    const auto edit = com::Query<IHostWorkspaceEdit>(workspace);
    EditBracket bracket;
    RETURN_IF_FAILED(BeginWorkspaceEdit(edit, &bracket));
    // The argument is worked out first, so the storing happens inside the bracket, and its result
    // goes into the closing.
    return EndWorkspaceEdit(edit, bracket, StoreVertexIDs(feature, ids));
  });
}

}  // namespace common

#include "layerhost/links/auto_link.h"

#include <cmath>

#include "com/module.h"
#include "idl/host_enumerations.h"
#include "idl/host_rows.h"
#include "layerhost/links/match_vertices.h"

namespace layerhost {

using com::Ref;

namespace {

constexpr double kSteps = 20;  // of the coordinate grid, within which a vertex lies on a point

struct Vertex {
  int32_t index;
  Ref<IHostPoint> point;
};

std::vector<Vertex> FreeVertices(IHostGeometry* shape) {
  std::vector<Vertex> free;
  int32_t count = 0;
  const auto add = [&](int32_t index, const Ref<IHostPoint>& point) {
    int32_t id = 0;
    if (point && SUCCEEDED(point->get_ID(&id)) && id == 0) free.push_back({index, point});
  };
  const auto vertices = com::Query<IHostPointCollection>(shape);
  if (!vertices) {
    add(0, com::Query<IHostPoint>(shape));
    return free;
  }
  vertices->get_PointCount(&count);
  for (int32_t i = 0; i < count; ++i) {
    Ref<IHostPoint> point;
    if (SUCCEEDED(vertices->get_Point(i, point.Out()))) add(i, point);
  }
  return free;
}

// The survey points around one vertex.
HRESULT FindNear(const Vertex& vertex, const common::ShownClass& points, double tolerance,
                 IHostSpatialReference* reference, std::vector<NearPoint>* found) {
  Ref<IHostEnvelope> area;
  Ref<IGraphicsObjectFilter> filter;
  Ref<IEnumSurveyObject> objects;
  double x = 0, y = 0;
  RETURN_IF_FAILED(vertex.point->QueryCoords(&x, &y));
  RETURN_IF_FAILED(com::CreateObject(CLSID_HostEnvelope, &area));
  RETURN_IF_FAILED(area->PutCoords(x - tolerance, y - tolerance, x + tolerance, y + tolerance));
  RETURN_IF_FAILED(area->put_SpatialReference(reference));
  Ref<IHostSpatialReference> ofPoints;
  if (const auto place = points.surveyClass.As<IHostSpatialDataset>())
    place->get_SpatialReference(ofPoints.Out());
  if (reference && ofPoints) RETURN_IF_FAILED(area->Project(ofPoints));
  RETURN_IF_FAILED(com::CreateObject(CLSID_GraphicsObjectFilter, &filter));
  RETURN_IF_FAILED(filter->put_SpatialRel(hostRelationEnvelopeIntersects));
  RETURN_IF_FAILED(filter->putref_Geometry(area));
  RETURN_IF_FAILED(filter->putref_OutputSpatialReference(reference));
  RETURN_IF_FAILED(points.surveyClass->Search(filter, VARIANT_TRUE, objects.Out()));
  for (Ref<ISurveyObject> object; objects && objects->Next(object.Out()) == S_OK && object;) {
    Ref<IHostGeometry> geometry;
    int32_t id = -1;
    double px = 0, py = 0;
    const auto drawn = object.As<IGraphicsObject>();
    const auto point = object.As<ISurveyPoint>();
    if (!drawn || !point || FAILED(drawn->get_Geometry(geometry.Out())) || FAILED(point->get_UniqueID(&id)))
      continue;
    const auto place = geometry.As<IHostPoint>();
    if (!place || FAILED(place->QueryCoords(&px, &py))) continue;
    const double distance = std::hypot(px - x, py - y);
    if (distance <= tolerance) found->push_back({vertex.index, id, distance});
  }
  return S_OK;
}

HRESULT PutID(IHostGeometry* shape, int32_t vertex, int32_t id) {
  Ref<IHostPoint> point = com::Query<IHostPoint>(shape);
  const auto vertices = com::Query<IHostPointCollection>(shape);
  if (!vertices) return point->put_ID(id);
  RETURN_IF_FAILED(vertices->get_Point(vertex, point.Out()));
  RETURN_IF_FAILED(point->put_ID(id));
  return vertices->UpdatePoint(vertex, point);
}

}  // namespace

HRESULT LinkVertices(IHostFeature* feature, bool isNew, const std::vector<common::ShownClass>& points) {
  if (!feature) return E_INVALIDARG;
  return com::Guard([&]() -> HRESULT {
    Ref<IHostGeometry> shape;
    Ref<IHostSpatialReference> reference;
    double falseX = 0, falseY = 0, units = 1;
    RETURN_IF_FAILED(feature->get_ShapeCopy(shape.Out()));
    const auto ids = shape.As<IHostVertexIdSwitch>();
    if (!ids) return S_OK;
    if (isNew) RETURN_IF_FAILED(ids->DropVertexIds());
    RETURN_IF_FAILED(ids->SetVertexIdsOn(VARIANT_TRUE));
    shape->get_SpatialReference(reference.Out());
    if (!reference) {  // as it was drawn; it is stored in its class's
      Ref<IHostObjectClass> its;
      feature->get_Class(its.Out());
      if (const auto place = its.As<IHostSpatialDataset>()) place->get_SpatialReference(reference.Out());
    }
    if (!reference) return S_OK;  // nobody knows what near means
    RETURN_IF_FAILED(reference->GetFalseOriginAndUnits(&falseX, &falseY, &units));
    std::vector<NearPoint> near;
    for (const Vertex& vertex : FreeVertices(shape)) {
      for (const common::ShownClass& each : points)
        RETURN_IF_FAILED(FindNear(vertex, each, kSteps / units, reference, &near));
    }
    near = MatchVertices(std::move(near));
    if (near.empty() && !isNew) return S_OK;
    for (const NearPoint& pair : near) RETURN_IF_FAILED(PutID(shape, pair.vertex, pair.point));
    return feature->putref_Shape(shape);
  });
}

}  // namespace layerhost

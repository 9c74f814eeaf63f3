#include "layerhost/links/auto_link.h"

#include <cmath>

#include "com/module.h"
#include "common/feature_vertices.h"
#include "idl/host_enumerations.h"
#include "idl/host_rows.h"
#include "layerhost/links/match_vertices.h"

namespace layerhost {

using com::Ref;

namespace {

constexpr double kSteps = 20;  // of the coordinate grid, within which a vertex lies on a point

// The survey points around one vertex.
HRESULT FindNear(const common::FeatureVertex& vertex, const common::ShownClass& points, double tolerance,
                 IHostSpatialReference* reference, std::vector<NearPoint>* found) {
  Ref<IHostEnvelope> area;
  Ref<IGraphicsObjectFilter> filter;
  Ref<IEnumSurveyObject> objects;
  const double x = vertex.x, y = vertex.y;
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
    if (distance <= tolerance) found->push_back({vertex.number, id, distance});
  }
  return S_OK;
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
    std::vector<common::FeatureVertex> vertices;
    RETURN_IF_FAILED(common::ReadVertices(shape, &vertices));
    shape->get_SpatialReference(reference.Out());
    if (!reference) {  // as it was drawn; it is stored in its class's
      Ref<IHostObjectClass> its;
      feature->get_Class(its.Out());
      if (const auto place = its.As<IHostSpatialDataset>()) place->get_SpatialReference(reference.Out());
    }
    if (!reference) return S_OK;  // nobody knows what near means
    RETURN_IF_FAILED(reference->GetFalseOriginAndUnits(&falseX, &falseY, &units));
    std::vector<NearPoint> near;
    for (const common::FeatureVertex& vertex : vertices) {
      if (vertex.id != 0) continue;
      for (const common::ShownClass& each : points)
        RETURN_IF_FAILED(FindNear(vertex, each, kSteps / units, reference, &near));
    }
    near = MatchVertices(std::move(near));
    if (near.empty() && !isNew) return S_OK;
    std::vector<common::VertexID> links;
    for (const NearPoint& pair : near) links.push_back({pair.vertex, pair.point});
    RETURN_IF_FAILED(common::PutVertexIDs(shape, links));
    return feature->putref_Shape(shape);
  });
}

}  // namespace layerhost

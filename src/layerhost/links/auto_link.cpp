#include "layerhost/links/auto_link.h"

#include <cmath>
#include <optional>
#include <set>

#include "com/module.h"
#include "common/editing/feature_vertices.h"
#include "common/points/points_near.h"
#include "common/points/survey_point_places.h"
#include "common/values/spatial_units.h"
#include "idl/host_rows.h"
#include "layerhost/links/match_vertices.h"

namespace layerhost {

using com::Ref;

namespace {

constexpr double kSteps = 20;  // of the coordinate grid, within which a vertex lies on a point

// The survey points around one vertex.
HRESULT FindNear(const common::FeatureVertex& vertex, const common::ShownPointClass& points, double tolerance,
                 IHostSpatialReference* reference, std::vector<NearPoint>* found) {
  Ref<IGraphicsObjectFilter> all;
  std::vector<common::PointNear> near;
  RETURN_IF_FAILED(com::CreateObject(CLSID_GraphicsObjectFilter, &all));
  RETURN_IF_FAILED(common::FindPointsNear(points.surveyClass, all, reference, vertex.x, vertex.y, tolerance,
                                          tolerance, &near));
  for (const common::PointNear& point : near) {
    const double distance = std::hypot(point.x - vertex.x, point.y - vertex.y);
    if (distance <= tolerance) found->push_back({vertex.number, point.id, distance});
  }
  return S_OK;
}

// The points that free vertices were drawn on, wherever they are now.
HRESULT FindMoved(const std::vector<common::FeatureVertex>& vertices, const DrawnFeature& drawn,
                  ISurveyDataset* dataset, IHostSpatialReference* reference, double tolerance,
                  std::vector<NearPoint>* found) {
  std::set<int32_t> ids;
  std::vector<common::FeatureVertex> former;
  common::SurveyPointPlaces points(dataset);
  const common::SurveyPointPlaces::Places* places = nullptr;
  RETURN_IF_FAILED(drawn.FormerPlaces(dataset, reference, &former));
  for (const common::FeatureVertex& place : former) ids.insert(place.id);
  RETURN_IF_FAILED(points.Read(ids));
  RETURN_IF_FAILED(points.In(reference, &places));
  for (const common::FeatureVertex& vertex : vertices) {
    const auto* stood =
        vertex.id == 0 ? common::NearestVertex(former, vertex.x, vertex.y, tolerance) : nullptr;
    const auto point = stood ? places->find(stood->id) : places->end();
    if (point == places->end()) continue;
    const double distance = std::hypot(point->second.x - vertex.x, point->second.y - vertex.y);
    found->push_back({vertex.number, point->first, distance});
  }
  return S_OK;
}

// Links that a new feature came with stay where their own points lie at the vertices, whether the map shows
// them or not, and where it was drawn through these. The others belong to the feature that it was copied
// from.
HRESULT KeepLinks(ISurveyDataset* dataset, IHostSpatialReference* reference, double tolerance,
                  const DrawnFeature& drawn, std::vector<common::FeatureVertex>* vertices,
                  std::vector<common::VertexID>* links) {
  std::set<int32_t> ids;
  std::optional<std::set<int32_t>> corners;
  common::SurveyPointPlaces points(dataset);
  const common::SurveyPointPlaces::Places* places = nullptr;
  for (const common::FeatureVertex& vertex : *vertices) {
    if (vertex.id != 0) ids.insert(vertex.id);
  }
  RETURN_IF_FAILED(points.Read(ids));
  RETURN_IF_FAILED(points.In(reference, &places));
  for (common::FeatureVertex& vertex : *vertices) {
    const auto point = places->find(vertex.id);
    bool isKept = point != places->end();
    if (isKept && std::hypot(point->second.x - vertex.x, point->second.y - vertex.y) > tolerance) {
      if (!corners) corners = drawn.IDsIn(dataset);
      isKept = corners->contains(vertex.id);
    }
    if (isKept) {
      links->push_back({vertex.number, vertex.id});
    } else {
      vertex.id = 0;
    }
  }
  return S_OK;
}

}  // namespace

HRESULT LinkVertices(IHostFeature* feature, const DrawnFeature* drawn, ISurveyDataset* dataset,
                     const std::vector<common::ShownPointClass>& points) {
  if (!feature) return E_INVALIDARG;
  return com::Guard([&]() -> HRESULT {
    Ref<IHostGeometry> shape;
    Ref<IHostSpatialReference> reference;
    double falseX = 0, falseY = 0, units = 1;
    RETURN_IF_FAILED(feature->get_ShapeCopy(shape.Out()));
    const auto ids = shape.As<IHostVertexIdSwitch>();
    if (!ids) return S_OK;
    std::vector<common::FeatureVertex> vertices;
    RETURN_IF_FAILED(common::ReadVertices(shape, &vertices));
    shape->get_SpatialReference(reference.Out());
    if (!reference) {  // as it was drawn; it is stored in its class's
      Ref<IHostObjectClass> its;
      feature->get_Class(its.Out());
      reference = common::ReferenceOf(its);
    }
    if (!reference) return S_OK;  // nobody knows what near means
    RETURN_IF_FAILED(reference->GetFalseOriginAndUnits(&falseX, &falseY, &units));
    const double tolerance = kSteps / units;
    std::vector<common::VertexID> links;
    if (drawn) {
      RETURN_IF_FAILED(KeepLinks(dataset, reference, tolerance, *drawn, &vertices, &links));
      RETURN_IF_FAILED(ids->DropVertexIds());
    }
    std::vector<NearPoint> near;
    for (const common::FeatureVertex& vertex : vertices) {
      if (vertex.id != 0) continue;
      for (const common::ShownPointClass& each : points)
        RETURN_IF_FAILED(FindNear(vertex, each, tolerance, reference, &near));
    }
    if (drawn) RETURN_IF_FAILED(FindMoved(vertices, *drawn, dataset, reference, tolerance, &near));
    for (const NearPoint& pair : MatchVertices(std::move(near))) links.push_back({pair.vertex, pair.point});
    if (links.empty() && !drawn) return S_OK;
    RETURN_IF_FAILED(common::PutVertexIDs(shape, links));
    return feature->putref_Shape(shape);
  });
}

}  // namespace layerhost

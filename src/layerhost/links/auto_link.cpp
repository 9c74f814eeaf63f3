#include "layerhost/links/auto_link.h"

#include <cmath>
#include <set>

#include "com/module.h"
#include "common/editing/feature_vertices.h"
#include "common/objects/survey_dataset_extension.h"
#include "common/points/points_near.h"
#include "common/points/survey_point_places.h"
#include "common/tool_forms/sketch_vertices.h"
#include "common/values/spatial_units.h"
#include "idl/host_rows.h"
#include "layerhost/links/match_vertices.h"

namespace layerhost {

using com::Ref;

namespace {

constexpr double kSteps = 20;  // of the coordinate grid, within which a vertex of a feature lies on a point

// How long one is. 0: nobody knows what near means.
double StepIn(IHostSpatialReference* reference) {
  double falseX = 0, falseY = 0, units = 0;
  const bool known = reference && SUCCEEDED(reference->GetFalseOriginAndUnits(&falseX, &falseY, &units));
  return known && units > 0 ? 1 / units : 0;
}

// The survey points around one vertex. Where several lie, it stays with its own one.
HRESULT FindNear(const common::FeatureVertex& vertex, const common::ShownPointClass& points, double tolerance,
                 IHostSpatialReference* reference, std::vector<NearPoint>* found) {
  Ref<IGraphicsObjectFilter> all;
  std::vector<common::PointNear> near;
  RETURN_IF_FAILED(com::CreateObject(CLSID_GraphicsObjectFilter, &all));
  RETURN_IF_FAILED(common::FindPointsNear(points.surveyClass, all, reference, vertex.x, vertex.y, tolerance,
                                          tolerance, &near));
  for (const common::PointNear& point : near) {
    const double distance = std::hypot(point.x - vertex.x, point.y - vertex.y);
    if (distance <= tolerance)
      found->push_back({vertex.number, point.id, point.id == vertex.id ? -1 : distance});
  }
  return S_OK;
}

// Links that a new feature came with stay where their own points lie at the vertices, whether the map shows
// them or not, and where it was drawn through these. The others belong to the feature that it was copied
// from.
HRESULT KeepLinks(IHostGeometry* shape, IHostSpatialReference* reference, IHostEditSketch* sketch,
                  ISurveyDataset* dataset) {
  std::set<int32_t> ids;
  std::vector<common::FeatureVertex> vertices;
  std::vector<common::VertexID> links;
  Ref<IHostWorkspace> workspace;
  common::SurveyPointPlaces points(dataset);
  const common::SurveyPointPlaces::Places* places = nullptr;
  const std::multiset<int32_t> corners = common::SketchVertexIDs(sketch);
  RETURN_IF_FAILED(dataset->GetWorkspace(workspace.Out()));
  RETURN_IF_FAILED(common::ReadLinkable(shape, &vertices));
  for (const common::FeatureVertex& vertex : vertices) {
    if (vertex.id != 0) ids.insert(vertex.id);
  }
  RETURN_IF_FAILED(points.Read(ids));
  RETURN_IF_FAILED(points.In(reference, &places));
  for (const common::FeatureVertex& vertex : vertices) {
    const auto point = places->find(vertex.id);
    if (point == places->end()) continue;
    if (std::hypot(point->second.x - vertex.x, point->second.y - vertex.y) <= kSteps * StepIn(reference) ||
        (corners.contains(vertex.id) && common::OnlySurveyDataset(workspace)))
      links.push_back({vertex.number, vertex.id});
  }
  RETURN_IF_FAILED(com::Query<IHostVertexIdSwitch>(shape)->DropVertexIds());
  return common::PutVertexIDs(shape, links);
}

}  // namespace

HRESULT LinkVertices(IHostGeometry* shape, const std::vector<common::ShownPointClass>& points, double steps,
                     bool onlyFree) {
  Ref<IHostSpatialReference> reference;
  std::vector<common::FeatureVertex> vertices;
  std::vector<NearPoint> near;
  std::vector<common::VertexID> links;
  RETURN_IF_FAILED(shape->get_SpatialReference(reference.Out()));
  const double tolerance = steps * StepIn(reference);
  if (tolerance == 0) return S_FALSE;
  RETURN_IF_FAILED(common::ReadVertices(shape, &vertices));
  for (const common::FeatureVertex& vertex : vertices) {
    if (onlyFree && vertex.id != 0) continue;
    for (const common::ShownPointClass& each : points)
      RETURN_IF_FAILED(FindNear(vertex, each, tolerance, reference, &near));
  }
  for (const NearPoint& pair : MatchVertices(std::move(near))) links.push_back({pair.vertex, pair.point});
  return links.empty() ? S_FALSE : common::PutVertexIDs(shape, links);
}

HRESULT LinkFeature(IHostFeature* feature, IHostEditSketch* sketch, ISurveyDataset* dataset,
                    const std::vector<common::ShownPointClass>& points) {
  Ref<IHostGeometry> shape;
  Ref<IHostSpatialReference> reference;
  RETURN_IF_FAILED(feature->get_ShapeCopy(shape.Out()));
  if (!shape.As<IHostVertexIdSwitch>()) return S_OK;
  shape->get_SpatialReference(reference.Out());
  if (!reference) {  // as it was drawn; it is stored in its class's
    Ref<IHostObjectClass> its;
    feature->get_Class(its.Out());
    reference = common::ReferenceOf(its);
    shape->put_SpatialReference(reference);
  }
  if (StepIn(reference) == 0) return S_OK;
  if (sketch) RETURN_IF_FAILED(KeepLinks(shape, reference, sketch, dataset));
  const HRESULT linked = LinkVertices(shape, points, kSteps, true);
  RETURN_IF_FAILED(linked);
  return sketch || linked == S_OK ? feature->putref_Shape(shape) : S_OK;
}

}  // namespace layerhost

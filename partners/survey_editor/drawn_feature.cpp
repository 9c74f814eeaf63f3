#include "survey_editor/drawn_feature.h"

#include <map>
#include <utility>
#include <vector>

#include "com/errors.h"
#include "common/editing/feature_vertices.h"
#include "common/objects/database_failure.h"
#include "common/objects/survey_dataset_extension.h"
#include "common/tool_forms/sketch_vertices.h"

namespace survey_editor {

namespace {

com::Ref<ISurveyPointContainer> PointsIn(IHostWorkspace* workspace) {
  return common::OnlySurveyDataset(workspace).As<ISurveyPointContainer>();
}

// By their IDs. Null: it can't be read just now.
using Points = std::map<int32_t, com::Ref<ISurveyPoint>>;

// Those that are deleted take their corners along.
Points PointsOf(IHostEditSketch* sketch, IHostWorkspace* workspace) {
  Points found;
  const std::multiset<int32_t> ids = common::SketchVertexIDs(sketch);
  const auto points = ids.empty() ? nullptr : PointsIn(workspace);
  if (!points) return found;
  for (const int32_t id : ids) {
    const com::ExpectedFailure gone;
    com::Ref<ISurveyPoint> point;
    if (found.contains(id)) continue;
    if (common::MayBeReadLater(points->get_Point(id, point.Out())) || point) {
      found.emplace(id, point);
    } else {
      common::DropSketchVertex(sketch, id);
    }
  }
  return found;
}

// As a corner of the shape. Null: the point has no place, or the corner stands there.
com::Ref<IHostPoint> NewPlace(const common::FeatureVertex& corner, ISurveyPoint* point,
                              IHostGeometry* shape) {
  com::Ref<IHostGeometry> place;
  com::Ref<IHostSpatialReference> reference;
  VARIANT_BOOL empty = VARIANT_TRUE;
  double x = 0, y = 0;
  const auto drawn = com::Query<IGraphicsObject>(point);
  shape->get_SpatialReference(reference.Out());
  if (!drawn || FAILED(drawn->get_GeometryCopy(place.Out())) || !place) return nullptr;
  if (FAILED(place->get_IsEmpty(&empty)) || empty || (reference && FAILED(place->Project(reference))))
    return nullptr;
  const auto at = place.As<IHostPoint>();
  const auto ids = place.As<IHostVertexIdSwitch>();
  if (!at || !ids || FAILED(at->QueryCoords(&x, &y)) || (x == corner.x && y == corner.y)) return nullptr;
  return SUCCEEDED(ids->SetVertexIdsOn(VARIANT_TRUE)) && SUCCEEDED(at->put_ID(corner.id)) ? at : nullptr;
}

void Move(const Points& points, IHostEditSketch* sketch) {
  com::Ref<IHostGeometry> shape;
  std::vector<common::FeatureVertex> corners;
  sketch->get_Geometry(shape.Out());
  if (!shape || FAILED(common::ReadVertices(shape, &corners))) return;
  bool moved = false;  // all are shown at once: a long line would be drawn anew for each
  const auto line = shape.As<IHostPointCollection>();
  std::vector<std::pair<int32_t, com::Ref<IHostPoint>>> places;
  for (const common::FeatureVertex& corner : corners) {
    const auto its = points.find(corner.id);
    const auto place = its != points.end() && its->second ? NewPlace(corner, its->second, shape) : nullptr;
    if (!place) continue;
    if (line) {
      places.emplace_back(corner.number, place);
    } else {
      shape = place.As<IHostGeometry>();
      moved = true;
    }
  }
  // Where an arc still ends, it can't begin: that corner moves after the other one.
  const auto isMoved = [&](const auto& place) {
    const com::ExpectedFailure waits;
    return SUCCEEDED(line->UpdatePoint(place.first, place.second));
  };
  while (std::erase_if(places, isMoved) > 0) moved = true;
  if (!moved) return;
  sketch->putref_Geometry(shape);
  sketch->Refresh();
}

}  // namespace

void MoveDrawnCorners(IHostEditSketch* sketch, IHostWorkspace* workspace) {
  const Points points = PointsOf(sketch, workspace);
  if (!points.empty()) Move(points, sketch);
}

}  // namespace survey_editor

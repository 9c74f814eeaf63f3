#include "survey_editor/drawn_feature.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "com/errors.h"
#include "common/editing/feature_vertices.h"
#include "common/objects/survey_dataset_extension.h"
#include "idl/host_clone.h"

namespace survey_editor {

namespace {

using Corners = std::vector<common::FeatureVertex>;

com::Ref<ISurveyPointContainer> PointsIn(IHostWorkspace* workspace) {
  return common::OnlySurveyDataset(workspace).As<ISurveyPointContainer>();
}

com::Ref<ISurveyPoint> PointAt(const common::FeatureVertex& corner, ISurveyPointContainer* points) {
  const com::ExpectedFailure gone;
  com::Ref<ISurveyPoint> point;
  points->get_Point(corner.id, point.Out());
  return point;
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

bool IsSame(const common::FeatureVertex& a, const common::FeatureVertex& b) {
  return a.id == b.id && (a.id != 0 || (a.x == b.x && a.y == b.y));
}

Corners CornersOf(IHostEditSketch* sketch, com::Ref<IHostGeometry>* shape) {
  Corners corners;
  sketch->get_Geometry(shape->Out());
  if (*shape) common::ReadVertices(*shape, &corners);
  return corners;
}

void Move(const Corners& corners, com::Ref<IHostGeometry> shape, ISurveyPointContainer* points,
          IHostEditSketch* sketch) {
  bool moved = false;  // all are shown at once: a long line would be drawn anew for each
  const auto line = shape.As<IHostPointCollection>();
  std::vector<std::pair<int32_t, com::Ref<IHostPoint>>> places;
  for (const common::FeatureVertex& corner : corners) {
    const auto point = corner.id != 0 ? PointAt(corner, points) : nullptr;
    const auto place = point ? NewPlace(corner, point, shape) : nullptr;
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

bool HasPoints(const Corners& corners) {
  return std::ranges::any_of(corners, [](const auto& corner) { return corner.id != 0; });
}

}  // namespace

void DrawnFeature::MoveToPoints(IHostEditSketch* sketch, IHostWorkspace* workspace) {
  com::Ref<IHostGeometry> shape;
  const Corners corners = sketch ? CornersOf(sketch, &shape) : Corners();
  if (!HasPoints(corners)) return;
  if (const auto points = PointsIn(workspace)) Move(corners, shape, points, sketch);
}

void DrawnFeature::Follow(IHostEditSketch* sketch, IHostWorkspace* workspace) {
  com::Ref<IHostGeometry> shape;
  if (!sketch) return;
  Corners corners = CornersOf(sketch, &shape);
  const auto points = HasPoints(corners) || !taken_.empty() ? PointsIn(workspace) : nullptr;
  if (!points) return;
  const auto isGone = [&](const common::FeatureVertex& corner) {
    return corner.id != 0 && !PointAt(corner, points);
  };
  const auto show = [&](IHostGeometry* now) {
    sketch->putref_Geometry(now);
    sketch->Refresh();
    return CornersOf(sketch, &shape);
  };
  while (!taken_.empty() && taken_.back().left == corners.size()) {  // done again
    Corners before;
    common::ReadVertices(taken_.back().before, &before);
    const auto isOld = [&](const common::FeatureVertex& corner) {
      return std::ranges::any_of(before, [&](const auto& old) { return IsSame(old, corner); });
    };
    if (std::ranges::any_of(before, isGone) || !std::ranges::all_of(corners, isOld)) break;
    corners = show(taken_.back().before);
    taken_.pop_back();
  }
  if (std::ranges::any_of(corners, isGone)) {
    com::Ref<IHostClone> before;
    const auto line = shape.As<IHostPointCollection>();
    std::size_t left = corners.size();
    if (FAILED(shape.As<IHostClone>()->Clone(before.Out()))) return;
    for (auto corner = corners.rbegin(); corner != corners.rend(); ++corner) {
      if (!isGone(*corner)) continue;
      if (line) line->RemovePoints(corner->number, 1);
      --left;
    }
    taken_.push_back({before.As<IHostGeometry>(), left});
    corners = show(left > 0 ? shape.get() : nullptr);
  }
  Move(corners, shape, points, sketch);
}

}  // namespace survey_editor

#include "survey_editor/drawn_feature.h"

#include <algorithm>
#include <map>
#include <utility>
#include <vector>

#include "com/errors.h"
#include "common/editing/feature_vertices.h"
#include "common/objects/database_failure.h"
#include "common/objects/survey_dataset_extension.h"

namespace survey_editor {

namespace {

using Corners = std::vector<common::FeatureVertex>;

com::Ref<ISurveyPointContainer> PointsIn(IHostWorkspace* workspace) {
  return common::OnlySurveyDataset(workspace).As<ISurveyPointContainer>();
}

// By their IDs; each is read once. Null: it can't be read just now.
using Points = std::map<int32_t, com::Ref<ISurveyPoint>>;

bool IsDeleted(const common::FeatureVertex& corner, ISurveyPointContainer* points, Points* known) {
  const com::ExpectedFailure gone;
  com::Ref<ISurveyPoint> point;
  if (corner.id == 0 || known->contains(corner.id)) return false;
  if (!common::MayBeReadLater(points->get_Point(corner.id, point.Out())) && !point) return true;
  known->emplace(corner.id, point);
  return false;
}

bool DropDeleted(Corners* corners, IHostGeometry* shape, ISurveyPointContainer* points, Points* known) {
  const auto line = com::Query<IHostPointCollection>(shape);
  const std::size_t all = corners->size();
  for (std::size_t i = all; i-- > 0;) {
    if (!IsDeleted((*corners)[i], points, known)) continue;
    if (line) line->RemovePoints((*corners)[i].number, 1);
    corners->erase(corners->begin() + static_cast<std::ptrdiff_t>(i));
  }
  return corners->size() < all;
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

Corners CornersOf(IHostEditSketch* sketch, com::Ref<IHostGeometry>* shape) {
  Corners corners;
  sketch->get_Geometry(shape->Out());
  if (*shape) common::ReadVertices(*shape, &corners);
  return corners;
}

void Move(const Corners& corners, com::Ref<IHostGeometry> shape, const Points& points,
          IHostEditSketch* sketch) {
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

bool HasPoints(const Corners& corners) {
  return std::ranges::any_of(corners, [](const auto& corner) { return corner.id != 0; });
}

}  // namespace

void DrawnFeature::Follow(IHostEditSketch* sketch, IHostWorkspace* workspace) {
  com::Ref<IHostGeometry> shape;
  Corners corners = sketch ? CornersOf(sketch, &shape) : Corners();
  const auto points = HasPoints(corners) ? PointsIn(workspace) : nullptr;
  if (!points) return;
  // A ring that an arc has closed ends with its first corner, which is found once that one is gone.
  Points known;
  while (DropDeleted(&corners, shape, points, &known)) {
    sketch->putref_Geometry(corners.empty() ? nullptr : shape.get());
    sketch->Refresh();
    corners = CornersOf(sketch, &shape);
  }
  Move(corners, shape, known, sketch);
}

}  // namespace survey_editor

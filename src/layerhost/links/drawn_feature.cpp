/*
 * Remembers where survey points stood when corners were drawn on them. BeforeDraw appends an entry
 * for a corner that snaps to a point, and FormerPlaces gives those of one dataset in the reference
 * asked for. IDsIn doesn't use these entries but reads the IDs that the sketch's vertices carry
 * now.
 */
#include "layerhost/links/drawn_feature.h"

#include "com/errors.h"
#include "common/map/snapping.h"
#include "common/objects/survey_dataset_extension.h"
#include "idl/host_clone.h"

namespace layerhost {

using com::Ref;

Ref<IHostGeometry> DrawnFeature::Shape() const {
  Ref<IHostGeometry> shape;
  if (const auto sketch = editor_.As<IHostEditSketch>()) sketch->get_Geometry(shape.Out());
  return shape;
}

// Whatever the corner was led to, a vertex of another feature perhaps, the survey point there counts.
void DrawnFeature::BeforeDraw(IHostPoint* corner) {
  const auto editor = editor_.As<IHostEditor>();
  Ref<IHostClone> copy;
  Ref<IHostScreenDisplay> display;
  Ref<ISurveyClass> its;
  Stood stood;
  // No sketch yet means that this corner begins a feature, so the places of the one before go.
  if (!Shape()) Forget();
  if (!editor || FAILED(com::Query<IHostClone>(corner)->Clone(copy.Out()))) return;
  editor->get_Display(display.Out());
  const auto place = copy.As<IHostPoint>();
  // Snapping works on the copy, and the caller's corner stays where it is.
  const auto point = common::SnapToSurveyPoint(editor, place, common::SnappingTolerance(editor, display));
  if (!point || FAILED(point->get_UniqueID(&stood.place.id)) ||
      FAILED(point.As<ISurveyObject>()->get_SurveyClass(its.Out())) ||
      FAILED(its->get_SurveyDataset(stood.dataset.Out())) ||
      FAILED(place->QueryCoords(&stood.place.x, &stood.place.y)))
    return;
  place->get_SpatialReference(stood.reference.Out());
  stood_.push_back(std::move(stood));
}

std::set<int32_t> DrawnFeature::IDsIn(ISurveyDataset* dataset) const {
  Ref<IHostWorkspace> workspace;
  std::vector<common::FeatureVertex> corners;
  std::set<int32_t> ids;
  dataset->GetWorkspace(workspace.Out());
  if (!common::OnlySurveyDataset(workspace)) return ids;
  if (const Ref<IHostGeometry> shape = Shape()) com::ThrowIfFailed(common::ReadVertices(shape, &corners));
  // A free corner puts its 0 into the set as well.
  for (const common::FeatureVertex& corner : corners) ids.insert(corner.id);
  return ids;
}

HRESULT DrawnFeature::FormerPlaces(ISurveyDataset* dataset, IHostSpatialReference* reference,
                                   std::vector<common::FeatureVertex>* places) const {
  // After a feature is finished its entries stay until the next corner; they aren't given out
  // meanwhile.
  if (!Shape()) return S_OK;
  for (const Stood& stood : stood_) {
    if (!com::SameObject(stood.dataset, dataset)) continue;
    std::vector<common::FeatureVertex> place{stood.place};
    RETURN_IF_FAILED(common::ProjectVertices(stood.reference, reference, &place));
    places->push_back(place.front());
  }
  return S_OK;
}

}  // namespace layerhost

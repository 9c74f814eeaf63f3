#include "common/points/survey_point_places.h"

#include <algorithm>

#include "idl/host_enumerations.h"

namespace common {

using com::Ref;

HRESULT SurveyPointPlaces::Read(const std::set<int32_t>& ids) {
  Ref<IIDSet> wanted;
  Ref<IEnumSurveyObject> found;
  RETURN_IF_FAILED(dataset_->CreateIDSet(wanted.Out()));
  int count = 0;
  for (const int32_t id : ids) {
    if (!asked_.insert(id).second) continue;
    RETURN_IF_FAILED(wanted->AddID(id, nullptr));
    ++count;
  }
  const auto points = dataset_.As<ISurveyPointContainer>();
  if (count == 0 || !points) return S_OK;
  projected_.clear();
  RETURN_IF_FAILED(points->get_Points(wanted, VARIANT_TRUE, found.Out()));
  for (Ref<ISurveyObject> object; found && found->Next(object.Out()) == S_OK && object;) {
    const auto point = object.As<ISurveyPoint>();
    const auto drawn = object.As<IGraphicsObject>();
    Ref<IHostGeometry> geometry;
    FeatureVertex place;
    if (!point || !drawn || FAILED(point->get_UniqueID(&place.id)) ||
        FAILED(drawn->get_GeometryCopy(geometry.Out())) || !geometry)
      continue;
    const auto shape = geometry.As<IHostPoint>();
    if (!shape || FAILED(shape->QueryCoords(&place.x, &place.y))) continue;
    if (!reference_) geometry->get_SpatialReference(reference_.Out());
    places_[place.id] = place;
  }
  return S_OK;
}

HRESULT SurveyPointPlaces::In(IHostSpatialReference* reference, const Places** places) {
  *places = &places_;
  if (!reference || !reference_ || com::SameObject(reference, reference_)) return S_OK;
  const auto known = std::find_if(projected_.begin(), projected_.end(), [&](const auto& each) {
    return com::SameObject(each->reference, reference);
  });
  if (known != projected_.end()) {
    *places = &(*known)->places;
    return S_OK;
  }
  std::vector<FeatureVertex> all;
  for (const auto& [id, place] : places_) all.push_back(place);
  RETURN_IF_FAILED(ProjectVertices(reference_, reference, &all));
  auto made = std::make_unique<Projected>(Projected{.reference = reference, .places = {}});
  for (const FeatureVertex& place : all) made->places.emplace_hint(made->places.end(), place.id, place);
  *places = &projected_.emplace_back(std::move(made))->places;
  return S_OK;
}

}  // namespace common

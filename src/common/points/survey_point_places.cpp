/*
 * Caches where survey points are drawn, in their own reference and in others asked for, and uses
 * this to find points that lie away from a line's corners. Read has to come before In: it loads
 * the points that weren't asked for yet, and In projects all that are known. FindPointBesideLine
 * does both for the inner corners of a line, and looks up only those points whose place doesn't
 * fit.
 */
#include "common/points/survey_point_places.h"

#include <algorithm>
#include <cmath>

#include "com/errors.h"
#include "common/map/ground_measure.h"
#include "common/objects/database_failure.h"
#include "common/values/spatial_units.h"
#include "idl/host_enumerations.h"

namespace common {

using com::Ref;

HRESULT SurveyPointPlaces::Read(const std::set<int32_t>& ids) {
  Ref<IIDSet> wanted;
  Ref<IEnumSurveyObject> found;
  RETURN_IF_FAILED(dataset_->CreateIDSet(wanted.Out()));
  int count = 0;
  for (const int32_t id : ids) {
    // Remembers the ID whether or not a point turns up, so a missing one isn't searched again.
    if (!asked_.insert(id).second) continue;
    RETURN_IF_FAILED(wanted->AddID(id, nullptr));
    ++count;
  }
  const auto points = dataset_.As<ISurveyPointContainer>();
  if (count == 0 || !points) return S_OK;
  // The projected copies lack the points that come now. Pointers that In gave out to them are
  // invalid from here on, while those to `places_` remain good.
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
    // The reference of the first shape stands for all places.
    if (!reference_) geometry->get_SpatialReference(reference_.Out());
    places_[place.id] = place;
  }
  return S_OK;
}

HRESULT SurveyPointPlaces::In(IHostSpatialReference* reference, const Places** places) {
  *places = &places_;
  // Also where nothing has been read: without a reference of their own, the places are returned as
  // they are.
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
  // Allocated by itself, so that its address, which callers get, stays the same when `projected_`
  // grows.
  auto made = std::make_unique<Projected>(Projected{.reference = reference, .places = {}});
  // The places come from a map sorted by ID, so the end is the right hint for each.
  for (const FeatureVertex& place : all) made->places.emplace_hint(made->places.end(), place.id, place);
  *places = &projected_.emplace_back(std::move(made))->places;
  return S_OK;
}

// Nothing: no point was found beside the line. A point: it was modified after `since` and lies
// away from its corner. A null reference inside the optional: a point that a corner names is gone.
std::optional<Ref<IKVPoint>> FindPointBesideLine(const Ref<ISurveyDataset>& dataset, IHostPolyline* line,
                                                 int32_t since) {
  std::vector<FeatureVertex> corners;
  std::set<int32_t> ids;
  Ref<IHostSpatialReference> reference;
  const SurveyPointPlaces::Places* places = nullptr;
  std::optional<Ref<IKVPoint>> gone;
  const com::ExpectedFailure mayBeGone;
  int32_t count = 0;
  if (!dataset || !line || FAILED(ReadLinkable(line, &corners)) ||
      FAILED(com::Query<IHostPointCollection>(line)->get_PointCount(&count)))
    return {};
  // Corners without a point ID are left out, and so are both ends: of 10 corners, those numbered 0
  // and 9.
  std::erase_if(corners, [&](const FeatureVertex& corner) {
    return corner.id <= 0 || corner.number == 0 || corner.number == count - 1;
  });
  for (const FeatureVertex& corner : corners) ids.insert(corner.id);
  SurveyPointPlaces points(dataset);
  line->get_SpatialReference(reference.Out());
  if (ids.empty() || FAILED(points.Read(ids)) || FAILED(points.In(reference, &places))) return {};
  const double unit = PlanarUnitFactor(reference);
  for (const FeatureVertex& corner : corners) {
    Ref<ISurveyPoint> point;
    int32_t modified = 0;
    const auto place = places->find(corner.id);
    const bool isPlaced = place != places->end();
    // The factor turns the distance from the reference's units into those of the limit. Corners
    // that fit cost no further query.
    if (isPlaced &&
        std::hypot(place->second.x - corner.x, place->second.y - corner.y) * unit <= kWorthTelling)
      continue;
    const HRESULT found = dataset.As<ISurveyPointContainer>()->get_Point(corner.id, point.Out());
    // Returns at once, and so takes precedence over a point found gone before.
    if (point && isPlaced && SUCCEEDED(point->get_LatestModified(&modified)) && modified > since)
      return point.As<IKVPoint>();
    // A point that may be readable later isn't taken for gone. The loop goes on, since a later
    // corner may still have a modified point.
    if (!point && !MayBeReadLater(found)) gone.emplace();
  }
  return gone;
}

}  // namespace common

/*
 * Searches survey points in a box around a place, and picks the nearest one that a map shows.
 * NearestShownPoint goes through the map's datasets, FindShownPointsNear through the point classes
 * shown of each, and FindPointsNear does the search in one class. Results are appended to the
 * caller's vector, which is how those of several classes come together. The box is only a first
 * selection; the true distance is checked at the end.
 */
#include "common/points/points_near.h"

#include <cmath>
#include <utility>

#include "com/module.h"
#include "com/text.h"
#include "common/layers/survey_layers.h"
#include "common/values/spatial_units.h"

namespace common {

using com::Ref;

HRESULT FindPointsNear(ISurveyClass* points, IGraphicsObjectFilter* filter, IHostSpatialReference* reference,
                       double x, double y, double dx, double dy, std::vector<PointNear>* found) {
  Ref<IHostEnvelope> area;
  Ref<IEnumSurveyObject> objects;
  RETURN_IF_FAILED(com::CreateObject(CLSID_HostEnvelope, &area));
  RETURN_IF_FAILED(area->PutCoords(x - dx, y - dy, x + dx, y + dy));
  RETURN_IF_FAILED(area->put_SpatialReference(reference));
  const auto stored = ReferenceOf(points);
  // The box is given in the caller's reference but searched in that of the class. The output
  // reference set below brings the shapes back into the caller's.
  if (reference && stored) RETURN_IF_FAILED(area->Project(stored));
  RETURN_IF_FAILED(filter->put_SpatialRel(hostRelationEnvelopeIntersects));
  RETURN_IF_FAILED(filter->putref_Geometry(area));
  RETURN_IF_FAILED(filter->putref_OutputSpatialReference(reference));
  RETURN_IF_FAILED(points->Search(filter, VARIANT_TRUE, objects.Out()));
  for (Ref<ISurveyObject> object; objects && objects->Next(object.Out()) == S_OK && object;) {
    Ref<IHostGeometry> geometry;
    PointNear near;
    const auto drawn = object.As<IGraphicsObject>();
    const auto point = object.As<ISurveyPoint>();
    // A point without a readable shape is skipped and doesn't end the search.
    if (!drawn || !point || FAILED(drawn->get_Geometry(geometry.Out())) ||
        FAILED(point->get_UniqueID(&near.id)))
      continue;
    const auto place = geometry.As<IHostPoint>();
    if (place && SUCCEEDED(place->QueryCoords(&near.x, &near.y))) found->push_back(near);
  }
  return S_OK;
}

HRESULT FindShownPointsNear(const ShownContent& shown, IHostSpatialReference* reference, double x, double y,
                            double dx, double dy, std::vector<PointNear>* found) {
  // Without any survey the loop below would add none to the filter, which is how all surveys are
  // asked for.
  if (!shown.allSurveys && shown.surveys.empty()) return S_OK;
  for (const ShownPointClass& each : shown.points) {
    // Each class has its own condition, and surveys add up in a filter, so each gets a new one.
    Ref<IGraphicsObjectFilter> filter;
    RETURN_IF_FAILED(com::CreateObject(CLSID_GraphicsObjectFilter, &filter));
    filter->put_IncludeReferenced(VARIANT_TRUE);
    filter->put_WhereClause(com::String(each.condition).get());
    if (!shown.allSurveys) {
      for (ISurvey* survey : shown.surveys) filter->AddSurvey(survey);
    }
    RETURN_IF_FAILED(FindPointsNear(each.surveyClass, filter, reference, x, y, dx, dy, found));
  }
  return S_OK;
}

ShownPoint NearestShownPoint(IHostMap* map, IHostPoint* place, double radius) {
  ShownPoint nearest;
  Ref<IHostSpatialReference> reference;
  double x = 0, y = 0;
  // Pairs compare their first part first, and false is less than true: an edited point 4 away
  // beats another one 1 away.
  std::pair best(true, radius);  // of another workspace, distance
  if (FAILED(place->QueryCoords(&x, &y)) || FAILED(place->get_SpatialReference(reference.Out()))) return {};
  for (const ShownContent& shown : ShownContentOf(map)) {
    const bool isEdited = IsEdited(shown.dataset);
    std::vector<PointNear> near;
    FindShownPointsNear(shown, reference, x, y, radius, radius, &near);
    for (const PointNear& point : near) {
      const std::pair rank(!isEdited, std::hypot(point.x - x, point.y - y));
      // The radius needs its own test. With a radius of 5, a point at (4, 4) from the place is in
      // the box but 5.66 away, and an edited one would still rank before the initial best. Of two
      // equal ranks the first one found stays.
      if (rank.second >= radius || rank >= best) continue;
      best = rank;
      nearest = {point, shown.dataset, isEdited};
    }
  }
  return nearest;
}

}  // namespace common

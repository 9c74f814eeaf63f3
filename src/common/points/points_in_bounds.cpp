/*
 * Updates a sketch even if some points lie outside of the dataset's bounds. The first Update is
 * tried with everything; only if it reports that error are the points tested one by one, and those
 * at fault are taken out and stored by themselves. A second Update then does the rest.
 */
#include "common/points/points_in_bounds.h"

#include <set>

#include "com/errors.h"
#include "idl/host_enumerations.h"
#include "idl/host_geometry.h"

namespace common {

namespace {

// Of the points' class.
std::set<int32_t> SketchedIDs(ISurveyObjectSketch* sketch, std::span<const com::Ref<ISurveyObject>> points) {
  std::set<int32_t> sketched;
  com::Ref<ISurveyClass> its;
  com::Ref<IIDSet> set;
  com::Ref<IHostEnumIDs> ids;
  // IDs are unique only within a class, so the points must all be of the first one's class. If the
  // IDs can't be had, no point is taken out, and the second Update reports what is wrong.
  if (points.empty() || FAILED(points.front()->get_SurveyClass(its.Out())) ||
      FAILED(sketch->get_IDSet(its, set.Out())) || !set || FAILED(set->get_IDs(ids.Out())))
    return sketched;
  for (int32_t id = -1; ids && ids->Next(&id) == S_OK;) sketched.insert(id);
  return sketched;
}

// Whoever asks stores the point: its coordinates may have got a mean, which belongs to it only then.
bool IsOutOfBounds(ISurveyObject* point) {
  const com::ExpectedFailure outside;
  const auto coordinates = com::Query<ISurveyPoint>(point);
  const auto shape = com::Query<IGraphicsObject>(point);
  return coordinates && shape && SUCCEEDED(coordinates->ManageCoordinates(nullptr)) &&
         shape->ManageGeometry(nullptr) == HOST_E_COORDINATES_OUT_OF_BOUNDS;
}

}  // namespace

HRESULT UpdateInBounds(ISurveyObjectSketch* sketch, std::span<const com::Ref<ISurveyObject>> points,
                       std::vector<com::Ref<ISurveyObject>>* outside) {
  const HRESULT updated = sketch->Update(nullptr);
  // Success and other failures are the caller's; only this error is dealt with here.
  if (updated != HOST_E_COORDINATES_OUT_OF_BOUNDS) return updated;
  com::SetErrorInfo(nullptr);  // it is no failure
  // Others of the points aren't stored.
  const std::set<int32_t> sketched = SketchedIDs(sketch, points);
  for (const com::Ref<ISurveyObject>& point : points) {
    int32_t id = -1;
    if (FAILED(point->get_ID(&id)) || !sketched.contains(id) || !IsOutOfBounds(point)) continue;
    if (outside) outside->push_back(point);
    // Left in the sketch, it would make the second Update fail, too.
    RETURN_IF_FAILED(sketch->RemoveObject(point));
    RETURN_IF_FAILED(point->Store());
  }
  RETURN_IF_FAILED(sketch->Update(nullptr));
  return S_FALSE;
}

}  // namespace common

/*
 * Keeps a list of points as IDs and reads each point anew from its class when it is needed. All
 * reading goes through Find, which tells points that are gone from those that can't be read at the
 * moment.
 */
#include "markcraft/checks/point_list.h"

#include "com/errors.h"
#include "common/objects/database_failure.h"

namespace markcraft {

void PointList::Fill(const std::vector<com::Ref<ISurveyPoint>>& points) {
  std::vector<int32_t> ids;
  class_.Reset();
  for (const com::Ref<ISurveyPoint>& point : points) {
    int32_t id = -1;
    if (!class_) point->get_SurveyClass(class_.Out());
    if (SUCCEEDED(point->get_ID(&id))) ids.push_back(id);
  }
  ids_.Fill(std::move(ids));
}

com::Ref<ISurveyPoint> PointList::Current() const {
  com::Ref<ISurveyPoint> point;
  if (const int32_t* const id = ids_.current()) Find(*id, &point);
  return point;
}

// If 8 and 9 of the IDs 7, 8, 9 are gone and 8 is current, 9 takes its place, then 7. A failure
// that may pass ends the loop and keeps the ID.
void PointList::SkipGone() {
  com::Ref<ISurveyPoint> point;
  while (ids_.count() > 0 && SUCCEEDED(Find(*ids_.current(), &point)) && !point) ids_.RemoveCurrent();
}

HRESULT PointList::Read(bool all, std::vector<com::Ref<ISurveyPoint>>* points) const {
  for (const int32_t& id : ids_.records()) {
    com::Ref<ISurveyPoint> point;
    // Compares addresses, so `id` has to stay a reference into the list.
    if (!all && &id != ids_.current()) continue;
    RETURN_IF_FAILED(Find(id, &point));
    if (point) points->push_back(std::move(point));
  }
  return S_OK;
}

HRESULT PointList::Find(int32_t id, com::Ref<ISurveyPoint>* point) const {
  const com::ExpectedFailure gone;
  com::Ref<ISurveyObject> object;
  const HRESULT read = class_ ? class_->GetSurveyObject(id, object.Out()) : E_FAIL;
  *point = SUCCEEDED(read) ? object.As<ISurveyPoint>() : nullptr;
  return common::MayBeReadLater(read) ? read : S_OK;
}

}  // namespace markcraft

#include "markcraft/checks/point_list.h"

#include "com/errors.h"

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
  const int32_t* const id = ids_.current();
  return id ? Find(*id) : nullptr;
}

void PointList::SkipGone() {
  while (ids_.count() > 0 && !Current()) ids_.RemoveCurrent();
}

std::vector<com::Ref<ISurveyPoint>> PointList::All() const {
  std::vector<com::Ref<ISurveyPoint>> points;
  for (const int32_t id : ids_.records()) {
    if (auto point = Find(id)) points.push_back(std::move(point));
  }
  return points;
}

com::Ref<ISurveyPoint> PointList::Find(int32_t id) const {
  const com::ExpectedFailure gone;
  com::Ref<ISurveyObject> object;
  return class_ && SUCCEEDED(class_->GetSurveyObject(id, object.Out())) ? object.As<ISurveyPoint>() : nullptr;
}

}  // namespace markcraft

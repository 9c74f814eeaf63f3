#pragma once

#include "com/ref.h"
#include "idl/fieldstore.h"
#include "markcraft/checks/record_list.h"

namespace markcraft {

// Points of one class by their IDs: while a window lists them, a merge may take one away and an undo bring
// it back as another object.
class PointList {
 public:
  void Fill(const std::vector<com::Ref<ISurveyPoint>>& points);
  com::Ref<ISurveyPoint> Current() const;  // null: there is none, or it can't be read
  void SkipGone();                         // takes them from the list until there is a current one
  // The current one or all, without those that are gone.
  HRESULT Read(bool all, std::vector<com::Ref<ISurveyPoint>>* points) const;

  int count() const { return ids_.count(); }
  int position() const { return ids_.position(); }
  bool GoTo(int index) { return ids_.GoTo(index); }
  void RemoveCurrent() { ids_.RemoveCurrent(); }

 private:
  // S_OK and null: it is gone.
  HRESULT Find(int32_t id, com::Ref<ISurveyPoint>* point) const;

  com::Ref<ISurveyClass> class_;
  RecordList<int32_t> ids_;
};

}  // namespace markcraft

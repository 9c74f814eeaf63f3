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
  com::Ref<ISurveyPoint> Current() const;  // null: there is none, or it is gone
  void SkipGone();                         // takes them from the list until there is a current one
  std::vector<com::Ref<ISurveyPoint>> All() const;

  int count() const { return ids_.count(); }
  int position() const { return ids_.position(); }
  bool GoTo(int index) { return ids_.GoTo(index); }
  void RemoveCurrent() { ids_.RemoveCurrent(); }

 private:
  com::Ref<ISurveyPoint> Find(int32_t id) const;

  com::Ref<ISurveyClass> class_;
  RecordList<int32_t> ids_;
};

}  // namespace markcraft

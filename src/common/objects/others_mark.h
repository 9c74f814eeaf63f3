#pragma once

#include "com/ref.h"
#include "idl/fieldstore.h"
#include "idl/host_others_changes.h"
#include "idl/host_workspace.h"

namespace common {

// What is remembered of a workspace's tables holds as long as this stays the same, but for one's own changes.
inline int64_t OthersMark(IHostWorkspace* workspace) {
  const auto changes = com::Query<IHostOthersChanges>(workspace);
  int64_t mark = 0;
  if (changes) changes->get_Mark(&mark);
  return mark;
}
inline int64_t OthersMark(ISurveyObject* object) {
  com::Ref<ISurveyClass> its;
  com::Ref<IHostWorkspace> workspace;
  if (object && SUCCEEDED(object->get_SurveyClass(its.Out())) && its) its->GetWorkspace(workspace.Out());
  return OthersMark(workspace.get());
}

}  // namespace common

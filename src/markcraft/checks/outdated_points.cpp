#include "markcraft/checks/outdated_points.h"

#include <algorithm>

#include "common/editing/edit_bracket.h"
#include "common/tool_forms/object_edit.h"
#include "idl/markwork.h"
#include "markcraft/checks/coordinate_check.h"

namespace markcraft {

namespace {

int32_t TimeOf(ISurveyObject* object) {
  int32_t modified = 0;
  object->get_LatestModified(&modified);
  return modified;
}

bool IsLocked(ISurveyObject* object) {
  VARIANT_BOOL locked = VARIANT_FALSE;
  return SUCCEEDED(object->IsLocked(&locked)) && locked;
}

}  // namespace

std::vector<OutdatedSurvey> SurveysOf(ISurveyPoint* point) {
  std::vector<OutdatedSurvey> surveys;
  const auto relations = com::Query<IRelsEdit>(point);
  const int32_t own = TimeOf(point);
  for (const int32_t role :
       {voskSurveyKVPointRoleCurrentCoordAutomatic, voskSurveyKVPointRoleCurrentCoordFixed}) {
    com::Ref<IEnumSurveyObject> coordinates;
    if (relations) relations->get_ModRelObjects(voskSurveySOCoordinate, role, coordinates.Out());
    for (com::Ref<ISurveyObject> one; coordinates && coordinates->Next(one.Out()) == S_OK && one;) {
      com::Ref<ISurvey> survey;
      com::String name;
      if (FAILED(one->get_Survey(survey.Out())) || !survey || FAILED(survey->GetName(name.Out()))) continue;
      surveys.push_back({name.str(), own < TimeOf(one)});
    }
  }
  std::ranges::stable_sort(surveys, {}, &OutdatedSurvey::name);
  return surveys;
}

HRESULT FindOutdatedPoints(ISurveyClass* points, ISurveyObjectFilter* among, bool withLocked,
                           std::vector<com::Ref<ISurveyPoint>>* found) {
  return com::Guard([&] {
    int32_t last = -1;  // that was found
    return ForEachCoordinate(points, among, true,
                             [&](ISurveyObject* point, ISurveyObject* coordinate, int32_t, bool) {
                               int32_t id = -1;
                               point->get_ID(&id);
                               if (id == last || TimeOf(point) >= TimeOf(coordinate)) return;
                               if (!withLocked && IsLocked(point)) return;
                               last = id;
                               found->push_back(com::Query<ISurveyPoint>(point));
                             });
  });
}

// The editor manages the coordinates of what it is given, and stores the point with a new time.
HRESULT UpdatePoints(ISurveyEditor* editor, std::u16string_view step,
                     const std::vector<com::Ref<ISurveyPoint>>& points, int* skipped) {
  std::vector<com::Ref<ISurveyPoint>> open;
  std::ranges::copy_if(points, std::back_inserter(open), [](const auto& point) { return !IsLocked(point); });
  *skipped = static_cast<int>(points.size() - open.size());
  if (open.empty()) return S_OK;
  return common::EditObjects(editor, step, [&](ISurveyEditorSketch* sketch) -> HRESULT {
    com::Ref<IHostWorkspace> workspace;
    sketch->get_EditWorkspace(workspace.Out());
    return common::StoreTogether(workspace, open.size(),
                                 [&](std::size_t i) { return sketch->StoreObject(open[i]); });
  });
}

}  // namespace markcraft

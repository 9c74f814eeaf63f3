/*
 * Finds points that their current coordinates have left behind, tells which surveys those
 * coordinates belong to, and stores the points anew. The search compares times of change and also
 * the place where a point is drawn. A caller takes the points found, shows them through SurveysOf
 * and hands them to UpdatePoints. No state is kept between these calls, so locks are read again
 * just before storing.
 */
#include "markcraft/checks/outdated_points.h"

#include <algorithm>

#include "com/result.h"
#include "com/text.h"
#include "common/editing/edit_bracket.h"
#include "common/points/drawn_points.h"
#include "common/tool_forms/object_edit.h"
#include "idl/markwork.h"

namespace markcraft {

namespace {

// A time that the call doesn't deliver stays 0, which is older than each positive time.
int32_t TimeOf(ISurveyObject* object) {
  int32_t modified = 0;
  object->get_LatestModified(&modified);
  return modified;
}

// A failed query counts as not locked, so storing such a point is still tried.
bool IsLocked(ISurveyObject* object) {
  VARIANT_BOOL locked = VARIANT_FALSE;
  return SUCCEEDED(object->IsLocked(&locked)) && locked;
}

}  // namespace

// `point` must not be null, since its time is read unchecked. Equal times don't count as newer:
// for a point stored at 100, coordinates of 100 and 120 give false and true. Coordinates whose
// survey or name can't be read are left out.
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
  // Stable, so that under equal names the automatic coordinates stay before the fixed ones.
  std::ranges::stable_sort(surveys, {}, &OutdatedSurvey::name);
  return surveys;
}

HRESULT FindOutdatedPoints(ISurveyClass* points, ISurveyObjectFilter* among, bool withLocked,
                           std::vector<com::Ref<ISurveyPoint>>* found) {
  return com::Guard([&] {
    return common::ForEachPoint(
        points, among, true, [&](ISurveyPoint* point, const common::RelatedCoordinates& coordinates) {
          const int32_t time = TimeOf(point);
          const bool isLocked = IsLocked(point);
          const auto isNewer = [&](const auto& each) { return TimeOf(each.coordinate) > time; };
          if (isLocked && !withLocked) return;
          // Of a point that others have locked each copy is newer, and who deletes a coordinate leaves
          // nothing newer: there the place tells.
          if ((!isLocked && std::ranges::any_of(coordinates, isNewer)) ||
              common::IsDrawnElsewhere(point, coordinates))
            found->emplace_back(point);
        });
  });
}

// The editor manages the coordinates of what it is given, and stores the point with a new time.
HRESULT UpdatePoints(ISurveyEditor* editor, std::u16string_view step,
                     const std::vector<com::Ref<ISurveyPoint>>& points, int* skipped) {
  // Of 5 points with 2 locked, 3 are stored and `skipped` becomes 2. If all are locked, no edit
  // begins and the result is still S_OK, so callers have to look at `skipped` too.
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

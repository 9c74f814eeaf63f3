#include "markcraft/merge/starting_points.h"

#include <set>
#include <utility>
#include <vector>

#include "com/result.h"
#include "common/objects/survey_objects.h"
#include "idl/stationwork.h"

namespace markcraft {

// Of a known height or position alone a total station's computation makes the rest.
bool IsStart(ISurveyObject* computation, int32_t role) {
  const bool isStation = static_cast<bool>(com::Query<ITacmoComputation>(computation));
  const int32_t end = isStation ? voskSurveyComputationRoleFixedPoint + 1 : voskSurveyPointRoleOutput;
  return role >= voskSurveyPointRoleInput && role < end;
}

HRESULT FindStart(ISurveyObject* computation, ISurveyPoint* point, bool* found) {
  std::vector<com::Ref<ISurveyObject>> open{com::Ref(computation)};
  std::set<std::pair<int32_t, int32_t>> seen;
  const auto isNew = [&](ISurveyObject* object) {
    const common::SurveyObjectIDs ids = common::GetSurveyObjectIDs(object);
    return seen.emplace(ids.classId, ids.id).second;
  };
  int32_t role = 0;
  VARIANT_BOOL active = VARIANT_FALSE;
  *found = false;
  while (!open.empty()) {
    const com::Ref<ISurveyObject> next = open.back();
    com::Ref<IEnumRel> points;
    open.pop_back();
    RETURN_IF_FAILED(next->get_Rels(voskSurveySOSurveyPoint, voskSurveyAllRoles, points.Out()));
    for (com::Ref<ISurveyObject> start;
         points && SUCCEEDED(points->NextRel(start.Out(), &role, &active)) && start;) {
      if (!active || !IsStart(next, role)) continue;
      *found = common::IsSameSurveyObject(start, point);
      if (*found) return S_OK;
      com::Ref<IEnumRel> makers;
      if (!isNew(start)) continue;
      RETURN_IF_FAILED(start->get_Rels(voskSurveySOComputation, voskSurveyAllRoles, makers.Out()));
      for (com::Ref<ISurveyObject> maker;
           makers && SUCCEEDED(makers->NextRel(maker.Out(), &role, &active)) && maker;) {
        if (active && role >= voskSurveyPointRoleOutput && isNew(maker)) open.push_back(maker);
      }
    }
  }
  return S_OK;
}

}  // namespace markcraft

#include "markcraft/merge/starting_points.h"

#include <set>
#include <utility>

#include "com/errors.h"
#include "common/objects/survey_objects.h"
#include "idl/markwork.h"
#include "idl/stationwork.h"

namespace markcraft {

namespace {

// Of a computation to a point, or the other way round.
struct Relation {
  com::Ref<ISurveyObject> object;
  int32_t role = 0;  // of the point
  bool active = false;

  bool IsStart() const { return role >= voskSurveyPointRoleInput && role < voskSurveyPointRoleOutput; }
  bool IsResult() const { return role >= voskSurveyPointRoleOutput; }
};

std::vector<Relation> RelationsOf(ISurveyObject* object, voskSurveyObjectType type) {
  std::vector<Relation> relations;
  com::Ref<IEnumRel> all;
  Relation next;
  VARIANT_BOOL active = VARIANT_FALSE;
  com::ThrowIfFailed(object->get_Rels(type, voskSurveyAllRoles, all.Out()));
  while (all && SUCCEEDED(all->NextRel(next.object.Out(), &next.role, &active)) && next.object) {
    next.active = active != VARIANT_FALSE;
    relations.push_back(next);
  }
  return relations;
}

// Whether others have computed from the point what the computation starts from.
bool RestsOn(ISurveyPoint* point, ISurveyObject* computation) {
  std::vector<com::Ref<ISurveyObject>> open{com::Ref(computation)};
  std::set<std::pair<int32_t, int32_t>> seen;
  const auto isNew = [&](ISurveyObject* object) {
    const common::SurveyObjectIDs ids = common::GetSurveyObjectIDs(object);
    return seen.emplace(ids.classId, ids.id).second;
  };
  while (!open.empty()) {
    const com::Ref<ISurveyObject> next = open.back();
    open.pop_back();
    for (const Relation& start : RelationsOf(next, voskSurveySOSurveyPoint)) {
      if (!start.active || !start.IsStart()) continue;
      if (common::IsSameSurveyObject(start.object, point)) return true;
      if (!isNew(start.object)) continue;
      for (const Relation& maker : RelationsOf(start.object, voskSurveySOComputation)) {
        if (maker.active && maker.IsResult() && isNew(maker.object)) open.push_back(maker.object);
      }
    }
  }
  return false;
}

// Itself, or by what others have computed from there. The latter counts for total stations alone: only those
// can be told to take as known what they make. One that makes both points just makes one from now on.
bool StartsFrom(ISurveyPoint* point, ISurveyObject* computation) {
  bool makesIt = false;
  for (const Relation& own : RelationsOf(computation, voskSurveySOSurveyPoint)) {
    if (!common::IsSameSurveyObject(own.object, point)) continue;
    if (own.IsStart()) return true;
    makesIt = true;
  }
  return !makesIt && com::Query<ITacmoComputation>(computation) && RestsOn(point, computation);
}

}  // namespace

std::vector<Check> FindChecks(ISurveyPoint* a, ISurveyPoint* b) {
  std::vector<Check> checks;
  for (const auto& [point, known] : {std::pair{a, b}, std::pair{b, a}}) {
    for (const Relation& maker : RelationsOf(point, voskSurveySOComputation)) {
      if (maker.IsResult() && StartsFrom(known, maker.object))
        checks.push_back({maker.object, com::Ref(point), com::Ref(known)});
    }
  }
  return checks;
}

HRESULT TakeAsKnown(const Check& check) {
  const auto station = check.computation.As<ITacmoComputation>();
  while (const auto result = common::FindCoordinateFrom(check.computation, check.point))
    RETURN_IF_FAILED(check.point.As<IKVPoint>()->DeleteCoordinate(result.As<IKVCoordinate>()));
  if (!station) return S_OK;  // it loses the relation with the merge
  voskSurveyPointUsageType usage = voskSurveyPointUsageFixed;
  {
    const com::ExpectedFailure onlyOthersStartThere;
    station->get_PointUsage(check.known, &usage);
  }
  return station->put_PointUsage(check.point, usage);
}

}  // namespace markcraft

/*
 * Finds survey objects by ID together with their related parts in a single join search, and
 * deletes coordinates while updating the points they belonged to. FindCoordinates builds on
 * FindRelated and turns its pairs of point and coordinate into entries that name survey, owner and
 * role. DeleteCoordinates runs no search: it works on objects that the caller already holds. The
 * searches throw their failures, while the deletion returns them.
 */
#include "stationwork/computations/related_objects.h"

#include "com/module.h"
#include "com/variant.h"
#include "common/objects/survey_fields.h"
#include "common/objects/survey_objects.h"
#include "common/packages/find_class.h"
#include "idl/markwork.h"

namespace stationwork {

// The join is an inner one, so an object with three parts comes back as three pairs with the same
// ID, and one without parts is missing from the result.
std::vector<RelatedPair> FindRelated(ISurveyObject* neighbour, voskSurveyObjectType type,
                                     const CLSID& extension, const std::set<int32_t>& ids,
                                     voskSurveyObjectType partType) {
  std::vector<RelatedPair> found;
  // Without IDs there is nothing to select, and the neighbour isn't touched.
  if (ids.empty()) return found;
  com::Ref<ISurveyClass> surveyClass;
  com::Ref<ISurveyDataset> dataset;
  com::Ref<IIDSet> set;  // lives as long as the search
  com::Ref<ISurveyObjectFilter> filter;
  com::Ref<ISurveyObjectJoinFilter> join;
  com::Ref<IEnumSurveyObjectPair> pairs;
  com::String field, list;
  com::ThrowIfFailed(common::FindPackageClass(neighbour, type, extension, &surveyClass));
  com::ThrowIfFailed(surveyClass->get_SurveyDataset(dataset.Out()));
  com::ThrowIfFailed(dataset->CreateIDSet(set.Out()));
  for (const int32_t id : ids) com::ThrowIfFailed(set->AddID(id, nullptr));
  com::ThrowIfFailed(common::GetSurveyFieldName(surveyClass, voskSurveyObjectSFID, &field));
  com::ThrowIfFailed(set->get_QueryString(-1, list.Out()));
  com::ThrowIfFailed(com::CreateObject(CLSID_SurveyObjectFilter, &filter));
  com::ThrowIfFailed(com::CreateObject(CLSID_SurveyObjectJoinFilter, &join));
  com::ThrowIfFailed(filter->put_WhereClause(com::String(field.str() + u" IN (" + list.str() + u")").get()));
  com::ThrowIfFailed(join->putref_OriginFilter(filter));
  com::ThrowIfFailed(join->put_DestType(partType));
  com::ThrowIfFailed(join->put_JoinType(voskSurveyJoinInner));
  com::ThrowIfFailed(surveyClass->JoinSearch(join, pairs.Out()));
  for (;;) {
    RelatedPair pair;
    VARIANT_BOOL active = VARIANT_FALSE;
    const HRESULT next = pairs->NextPair(pair.object.Out(), pair.part.Out(), &pair.role, &active);
    com::ThrowIfFailed(next);
    // S_FALSE is no failure and passes the check above; here it ends the search.
    if (next != S_OK || !pair.object) return found;
    pair.active = active != VARIANT_FALSE;
    pair.id = common::GetSurveyObjectIDs(pair.object).id;
    found.push_back(std::move(pair));
  }
}

std::vector<CoordinateOfPoint> FindCoordinates(ISurveyObject* neighbour, const std::set<int32_t>& points) {
  std::vector<CoordinateOfPoint> found;
  for (RelatedPair& pair :
       FindRelated(neighbour, voskSurveySOSurveyPoint, CLSID_KVPointClass, points, voskSurveySOCoordinate)) {
    CoordinateOfPoint entry{.coordinate = pair.part, .point = pair.id};
    const auto coordinate = pair.part.As<ICoordinate>();
    // Parts that aren't coordinates are left out instead of failing the whole search.
    if (!coordinate) continue;
    com::Variant role;
    entry.isCurrent = pair.role == voskSurveyKVPointRoleCurrentCoordAutomatic ||
                      pair.role == voskSurveyKVPointRoleCurrentCoordFixed;
    // An entry is kept even if these calls fail; the -1 of its fields then stands for what they
    // leave unset.
    coordinate->get_SurveyID(&entry.survey);
    coordinate->ComputationID(&entry.owner, &entry.ownerClass);
    // Another type or a failure leaves -1, which differs from the -2 of a mean.
    if (SUCCEEDED(coordinate->get_Value(voskSurveyKVCoordinateCreationRole, &role)) && role.vt == VT_I4) {
      entry.creationRole = role.lVal;
    }
    found.push_back(std::move(entry));
  }
  return found;
}

// One failed deletion doesn't stop the others. If the second of three fails, the points of the
// first and third are still updated, and the caller gets the second's failure.
HRESULT DeleteCoordinates(ISurveyObject* computation, const std::vector<PointCoordinate>& coordinates) {
  com::Ref<ISurvey> survey;
  com::Ref<ISurveyDataset> dataset;
  com::Ref<ISurveyObjectSketch> changed;
  if (coordinates.empty()) return S_OK;
  RETURN_IF_FAILED(computation->get_Survey(survey.Out()));
  RETURN_IF_FAILED(survey->get_SurveyDataset(dataset.Out()));
  RETURN_IF_FAILED(dataset->CreateSketch(changed.Out()));
  HRESULT result = S_OK;
  for (const auto& [point, coordinate] : coordinates) {
    const HRESULT deleted = coordinate->Delete();
    // Keeps the first failure; later results don't replace it.
    if (SUCCEEDED(result)) result = deleted;
    if (SUCCEEDED(deleted)) RETURN_IF_FAILED(changed->AddObject(point));
  }
  // Waits until the loop is through, so that a point with several coordinates in the list is
  // updated when all of them have had their turn.
  const HRESULT updated = changed->Update(nullptr);
  return FAILED(result) ? result : updated;
}

}  // namespace stationwork

/*
 * Answers the edits and questions of a relation list without keeping anything. The methods with a
 * result code return E_NOTIMPL before they look at an argument, so out parameters such as `rels`,
 * `object` and `isDirty` keep what the caller put in them and mean nothing after the call. The
 * others have fixed answers: IsModified is false, LoadedParts is empty, ListBit is -1, and
 * SetOwnerID and Reset change nothing. As no state is shared, the order of these calls makes no
 * difference.
 */
#include "fieldstore/relation_list.h"

HRESULT RelationList::Init(voskSurveyObjectType partType, int32_t list, ISurveyDatasetInternal* dataset,
                           ISurveyClass* ownerClass, int32_t ownerID, ISurveyObject* owner, int32_t Table,
                           int32_t surveyID, bool roleFreeKey) {
  return E_NOTIMPL;
}

void RelationList::SetOwnerID(int32_t ownerID) {}

bool RelationList::IsModified() const { return false; }

int32_t RelationList::ListBit() const { return -1; }

std::vector<com::Ref<ISurveyObject>> RelationList::LoadedParts() const { return {}; }

void RelationList::Reset() {}

HRESULT RelationList::ModRels(int32_t role, IEnumRel** rels) { return E_NOTIMPL; }

HRESULT RelationList::ModRelsData(int32_t role, IEnumRelData** data) { return E_NOTIMPL; }

HRESULT RelationList::ModRelObjects(int32_t role, IEnumSurveyObject** objects) { return E_NOTIMPL; }

HRESULT RelationList::ModRelObject(int32_t objectID, int32_t classID, ISurveyObject** object) {
  return E_NOTIMPL;
}

HRESULT RelationList::AddRel(ISurveyObject* object, int32_t role, VARIANT_BOOL active) { return E_NOTIMPL; }

HRESULT RelationList::AddRels(IEnumRel* rels) { return E_NOTIMPL; }

HRESULT RelationList::ModifyRelRole(int32_t objectID, int32_t classID, int32_t role, int32_t newRole) {
  return E_NOTIMPL;
}

HRESULT RelationList::ModifyRelObject(int32_t objectID, int32_t classID, int32_t role,
                                      ISurveyObject* newObject) {
  return E_NOTIMPL;
}

HRESULT RelationList::ModifyRelActive(int32_t objectID, int32_t classID, int32_t role,
                                      VARIANT_BOOL newActive) {
  return E_NOTIMPL;
}

HRESULT RelationList::RemoveRels(int32_t role) { return E_NOTIMPL; }

HRESULT RelationList::RemoveRel(int32_t objectID, int32_t classID, int32_t role) { return E_NOTIMPL; }

HRESULT RelationList::IsRelDirty(int32_t objectID, int32_t classID, int32_t role, VARIANT_BOOL* isDirty) {
  return E_NOTIMPL;
}

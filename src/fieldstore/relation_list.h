// The relations of an object to its parts of one type, with the edits that aren't stored yet. A member of its
// owner.
#pragma once

#include <vector>

#include "com/ref.h"
#include "fieldstore/internal.h"

class RelationList {
 public:
  // `ownerID` below 0: the owner isn't stored yet. `surveyID` -4: the table has no such field. `roleFreeKey`:
  // a part is related once, whatever its role.
  HRESULT Init(voskSurveyObjectType partType, int32_t list, ISurveyDatasetInternal* dataset,
               ISurveyClass* ownerClass, int32_t ownerID, ISurveyObject* owner, int32_t Table,
               int32_t surveyID, bool roleFreeKey);
  void SetOwnerID(int32_t ownerID);
  bool IsModified() const;
  int32_t ListBit() const;
  std::vector<com::Ref<ISurveyObject>> LoadedParts() const;  // those that the edits brought along

  // ---- steps of the owner's store and deletion, in this order
  HRESULT StoreNew(IInsertCursorSource* source);
  HRESULT StoreChanges(IInsertCursorSource* source);
  HRESULT DeleteAll();
  HRESULT FireEvents();
  void Reset();

  // ---- the owner's IRelsEdit. Role below 0: all.
  HRESULT ModRels(int32_t role, IEnumRel** rels);
  HRESULT ModRelsData(int32_t role, IEnumRelData** data);
  HRESULT ModRelObjects(int32_t role, IEnumSurveyObject** objects);
  HRESULT ModRelObject(int32_t objectID, int32_t classID, ISurveyObject** object);
  HRESULT AddRel(ISurveyObject* object, int32_t role, VARIANT_BOOL active);
  HRESULT AddRels(IEnumRel* rels);
  HRESULT ModifyRelRole(int32_t objectID, int32_t classID, int32_t role, int32_t newRole);
  HRESULT ModifyRelObject(int32_t objectID, int32_t classID, int32_t role, ISurveyObject* newObject);
  HRESULT ModifyRelActive(int32_t objectID, int32_t classID, int32_t role, VARIANT_BOOL newActive);
  HRESULT RemoveRels(int32_t role);
  HRESULT RemoveRel(int32_t objectID, int32_t classID, int32_t role);
  HRESULT IsRelDirty(int32_t objectID, int32_t classID, int32_t role, VARIANT_BOOL* isDirty);
};

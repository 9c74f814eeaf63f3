// The relations of an object to its parts of one type, with the edits that aren't stored yet. A member of its
// owner. The stored relations are read when an edit needs them.
#pragma once

#include <map>
#include <vector>

#include "com/ref.h"
#include "fieldstore/relations/internal_enumerators.h"
#include "fieldstore/relations/relation_edits.h"
#include "fieldstore/tables/system_tables.h"

namespace fieldstore {

class RelationList {
 public:
  // `list` is one from an owner to its parts. An owner that isn't stored has an ID below 0.
  HRESULT Init(int32_t list, ISurveyDatasetInternal* dataset, ISurveyClass* ownerClass, ISurveyObject* owner,
               int32_t ownerID);
  void SetOwnerID(int32_t ownerID) { ownerID_ = ownerID; }
  int32_t list() const { return list_; }
  voskSurveyObjectType partType() const { return RelationListOf(list_).part; }
  bool IsModified() const { return edits_.modified(); }
  std::vector<com::Ref<ISurveyObject>> LoadedParts() const;  // those that the edits brought along

  // ---- steps of the owner's store and deletion, in this order. Edits stay until `Reset`, so that a store
  // which fails can be repeated.
  HRESULT Store(IInsertCursorSource* source);
  HRESULT DeleteAll();
  HRESULT FireEvents();
  void Reset();

  // ---- the owner's IRelsEdit. Role below 0: all.
  HRESULT ModRels(int32_t role, IEnumRel** rels);
  HRESULT ModRelsData(int32_t role, IEnumRelData** data);
  HRESULT ModRelObjects(int32_t role, IEnumSurveyObject** objects);
  HRESULT ModRelObject(int32_t objectID, int32_t classID, ISurveyObject** object);
  HRESULT AddRel(ISurveyObject* object, int32_t role, VARIANT_BOOL active);
  HRESULT AddRels(IEnumRel* rels);  // those whose objects are of the list's type, up to the first that fails
  HRESULT ModifyRelRole(int32_t objectID, int32_t classID, int32_t role, int32_t newRole);
  HRESULT ModifyRelObject(int32_t objectID, int32_t classID, int32_t role, ISurveyObject* newObject);
  HRESULT ModifyRelActive(int32_t objectID, int32_t classID, int32_t role, VARIANT_BOOL newActive);
  HRESULT RemoveRels(int32_t role);
  HRESULT RemoveRel(int32_t objectID, int32_t classID, int32_t role);
  HRESULT IsRelDirty(int32_t objectID, int32_t classID, int32_t role, VARIANT_BOOL* isDirty);

 private:
  bool ownedByPoint() const { return RelationListOf(list_).owner == voskSurveySOSurveyPoint; }
  // Only then are the relations those of `edits_`; else others may have changed the stored ones.
  bool edited() const { return ownerID_ < 0 || IsModified(); }
  HRESULT Load();
  HRESULT ReadRows(int32_t role, RelationRows* rows);
  void Remove(const RelationRows& rows);
  HRESULT FillParts(const RelationRows& rows, com::Ref<SurveyObjectMap>* parts);
  bool Exists(ISurveyObject* part, IDPair ids) const;
  bool IsGone(const RelationRow& row) const;
  void ForgetGone(const RelationRow& part);
  HRESULT CheckRole(int32_t role) const;
  HRESULT CheckNewPart(ISurveyObject* object, RelationRow* row) const;
  HRESULT CheckOwnerLock() const;
  HRESULT CheckLock(IDPair part);
  HRESULT ReadSurveyID(int32_t* surveyID) const;

  com::Borrowed<ISurveyDatasetInternal> dataset_;
  com::Borrowed<ISurveyClass> ownerClass_;
  com::Borrowed<ISurveyObject> owner_;
  int32_t list_ = 0, ownerID_ = -1, ownerClassID_ = -1;
  RelationEdits edits_;
  // As they were given last: when the row of a deleted part comes back, another object stands for it.
  std::map<IDPair, com::Ref<ISurveyObject>> parts_;
  int32_t takenBack_ = 0;  // in the dataset, when the edits began
};

}  // namespace fieldstore

// The private face of a dataset: its tables, numbers, relations and objects.
#pragma once

#include <map>
#include <set>

#include "com/object.h"
#include "fieldstore/internal.h"
#include "fieldstore/objects/operation_edits.h"

namespace fieldstore {

class SurveyDataset;

class DatasetInternal final : public com::Face<ISurveyDatasetInternal> {
 public:
  explicit DatasetInternal(SurveyDataset& dataset);

  // The workspace hands out each number once, as the ID of a new row of an otherwise empty table. These empty
  // the tables; the numbers go on.
  void ClearUniqueIDs();
  void ClearTimeTags();
  // Of those taken here since they were cleared; -1: there are none.
  int32_t firstTimeTag() const { return firstTimeTag_; }
  bool OthersTookTimeTags() const { return othersTookTimeTags_; }  // since that one

  // Objects that were stored but not yet bound to their row; a search must find them instead of making a
  // second object. Held uncounted: they forget themselves when they are bound or end.
  void RememberStored(int32_t classID, int32_t objectID, ISurveyObjectInternal* object);
  void ForgetStored(int32_t classID, int32_t objectID, ISurveyObjectInternal* object);
  com::Ref<ISurveyObjectInternal> FindStored(int32_t classID, int32_t objectID);

  OperationEdits& edits() { return edits_; }

  // ISurveyDatasetInternal
  IHostTable* GetSystemTable(int32_t Table) override;
  IHostTable* GetClassTable(int32_t ClassID) override;
  HRESULT OpenClassTable(int32_t id, IHostTable** hostTable);  // the same, and tells why not
  HRESULT RenameClassTable(int32_t ClassID, voskSurveyObjectType Type, BSTR NewName,
                           IHostTable* Table) override;
  int32_t NextUniqueID() override;
  int32_t NextTimeTag() override;
  IHostRowBuffer* GetPointIDRowBuffer() override;
  int32_t GetID() override;
  IHostWorkspace* GetWorkspace() override;
  HRESULT GetName(BSTR* Name) override;
  HRESULT GetSystemTableName(int32_t Table, BSTR* Name) override;
  HRESULT IsInEditOperation() override;
  HRESULT BeginEditOperation(VARIANT_BOOL* Started) override;
  HRESULT EndEditOperation(VARIANT_BOOL Started) override;
  HRESULT AbortEditOperation(VARIANT_BOOL Started) override;
  HRESULT GetClassObjectType(int32_t ClassID, voskSurveyObjectType* Type) override;
  HRESULT ObjectAdded(voskSurveyObjectType Type, ISurveyObject* Object, int32_t Lists) override;
  HRESULT ObjectChanged(voskSurveyObjectType Type, ISurveyObject* Object, int32_t Lists) override;
  HRESULT ObjectRemoved(voskSurveyObjectType Type, ISurveyObject* Object) override;
  HRESULT GetRelated(ISurveyObject* Object, int32_t List, IEnumRelRows** Rows) override;
  HRESULT GetRelatedByRelation(voskSurveyObjectType Type, IEnumIDPair* Sources, int32_t List,
                               IRelRowsList** Rows) override;
  HRESULT GetObject(int32_t ObjectID, int32_t ClassID, ISurveyObject** Object) override;
  bool HasRow(int32_t ObjectID, int32_t ClassID) override;
  int32_t TakenBack() override { return takenBack_; }
  HRESULT FindCachedObject(int32_t ObjectID, int32_t ClassID, ISurveyObject** Object) override;
  void NoteName(ISurveyObject* Object) override;
  std::u16string NotedName(int32_t objectID, int32_t classID) const;  // empty: it wasn't noted
  HRESULT FetchObjects(IEnumIDPair* IDs, IEnumSurveyObjectEdit* Receiver) override;
  HRESULT SurveyClassRelations(int32_t Direction, int32_t ClassID, voskSurveyObjectType Type,
                               IEnumSurveyClassRel** Rels) override;
  HRESULT GetRoleDomain(int32_t Direction, int32_t ClassA, int32_t ClassB, IRoleDomain** RoleDomain) override;
  HRESULT PutRoleDomain(int32_t Direction, int32_t ClassA, int32_t ClassB, IRoleDomain* RoleDomain) override;
  HRESULT AddClassRelation(int32_t Direction, int32_t ClassA, int32_t ClassB,
                           IRoleDomain* RoleDomain) override;
  HRESULT RemoveClassRelation(int32_t Direction, int32_t ClassA, int32_t ClassB) override;
  HRESULT IsRelated(int32_t Direction, int32_t ClassA, int32_t ClassB, VARIANT_BOOL* IsRelated) override;
  HRESULT GetScalarRefID(IUnitbase* Unitbase, int32_t* ID) override;
  HRESULT GetScalarRef(int32_t ID, IUnitbase** Unitbase) override;
  HRESULT AllSurveysFree(VARIANT_BOOL* Free) override;
  HRESULT GetMaxQueryLength(int32_t* Length) override;
  HRESULT GetMaxInListIDs(int32_t* Count) override;

  void ForgetRows() {  // something was taken back
    rows_.clear();
    ++takenBack_;
  }

 private:
  struct Counter {
    com::Ref<IHostInsertCursor> cursor;
    com::Ref<IHostRowBuffer> row;
  };
  void NoteRow(int32_t objectID, int32_t classID);
  void NoteRowOf(ISurveyObject* object);
  int32_t NextNumber(int32_t Table, Counter* counter);
  bool ClearCounter(int32_t Table, Counter* counter);  // whether there was something to clear
  std::u16string Prefix(int32_t Table) const;

  SurveyDataset& dataset_;
  Counter uniqueIDs_, timeTags_;
  int32_t firstTimeTag_ = -1, lastTimeTag_ = -1;
  bool othersTookTimeTags_ = false;
  com::Ref<IHostRowBuffer> pointIDRow_;
  std::map<std::pair<int32_t, int32_t>, com::Borrowed<ISurveyObjectInternal>> stored_;
  std::set<std::pair<int32_t, int32_t>> rows_;  // that are there; forgotten when something was taken back
  std::map<std::pair<int32_t, int32_t>, std::u16string> names_;  // of others' objects
  int32_t takenBack_ = 0;
  OperationEdits edits_;
  int64_t othersMark_ = 0;  // of others' changes, when somebody asked for one of them
};

}  // namespace fieldstore

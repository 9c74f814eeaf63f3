// The relations that a survey object owns, a list for each type of its parts, and their editing by clients.
#pragma once

#include <vector>

#include "com/object.h"
#include "fieldstore/relations/relation_list.h"

namespace fieldstore {

class OwnedRelations final : public com::Face<IRelsEdit> {
 public:
  explicit OwnedRelations(IUnknown* object) : Face(object) {}

  // For an object of the type; it may be bound again, to another row.
  HRESULT Init(voskSurveyObjectType type, ISurveyDatasetInternal* dataset, ISurveyClass* ownerClass,
               ISurveyObject* owner, int32_t ownerID);
  void SetOwnerID(int32_t ownerID);
  void Detach() { attached_ = false; }  // the owner was deleted

  RelationList* List(int32_t list);  // null: the owner has no such list
  const std::vector<RelationList>& lists() const { return lists_; }
  int32_t ModifiedLists() const;  // bits

  // The steps of RelationList, for all of them.
  HRESULT Store(IInsertCursorSource* source);
  HRESULT DeleteAll();
  void FireEvents();
  void Reset();

  // IRelsEdit
  HRESULT get_ModRels(voskSurveyObjectType Type, int32_t Role, IEnumRel** ModRels) override;
  HRESULT get_ModRelsData(voskSurveyObjectType Type, int32_t Role, IEnumRelData** ModRelsData) override;
  HRESULT get_ModRelObjects(voskSurveyObjectType Type, int32_t Role,
                            IEnumSurveyObject** ModRelObjects) override;
  HRESULT get_ModRelObject(int32_t ObjectID, int32_t ClassID, ISurveyObject** ModRelObject) override;
  HRESULT AddRel(ISurveyObject* Object, int32_t Role, VARIANT_BOOL Active) override;
  HRESULT AddRels(IEnumRel* Rels) override;
  HRESULT ModifyRelRole(int32_t ObjectID, int32_t ClassID, int32_t Role, int32_t NewRole) override;
  HRESULT ModifyRelObject(int32_t ObjectID, int32_t ClassID, int32_t Role, ISurveyObject* NewObject) override;
  HRESULT ModifyRelActive(int32_t ObjectID, int32_t ClassID, int32_t Role, VARIANT_BOOL NewActive) override;
  HRESULT RemoveRels(voskSurveyObjectType Type, int32_t Role) override;
  HRESULT RemoveRel(int32_t ObjectID, int32_t ClassID, int32_t Role) override;
  HRESULT IsRelDirty(int32_t ObjectID, int32_t ClassID, int32_t Role, VARIANT_BOOL* IsDirty) override;
  HRESULT RelsModified(voskSurveyObjectType Type, VARIANT_BOOL* Modified) override;
  HRESULT ResetRels(voskSurveyObjectType Type) override;

 private:
  RelationList* OfType(voskSurveyObjectType type);
  HRESULT OfClass(int32_t classID, RelationList** list);
  // The same for edits, which a deleted object refuses.
  HRESULT ToEdit(int32_t classID, RelationList** list);

  com::Borrowed<ISurveyDatasetInternal> dataset_;
  std::vector<RelationList> lists_;
  bool attached_ = false;
};

}  // namespace fieldstore

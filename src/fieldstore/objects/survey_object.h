// What the five kinds of survey objects have in common: a row of their class's table, its values, relations,
// storing and deleting.
//
//   class SurveyPoint final : public ShapedObjectOf<SurveyPoint, ISurveyPoint, ISurveyPointInit> {
//     HRESULT get_UniqueID(int32_t* UniqueID) override;      what only this kind has
//     HRESULT InsertRow(...) override;                       hooks
//
// A new object keeps its values in a buffer. It still does after its first store; the stored row is fetched
// when somebody writes or a search comes to it. Each row has one live object, which the row knows uncounted.
//
// Packages aggregate these objects: `GetControllingUnknown` is the object that clients see.
#pragma once

#include "com/errors.h"
#include "com/object.h"
#include "fieldstore/relations/owned_relations.h"

namespace fieldstore {

class DatasetInternal;
class SurveyDataset;

class SurveyObjectBase
    : public com::Face<ISurveyObjectInternal, ISurveyObjectName, IValuesEdit, com::ReportsErrors<>> {
 public:
  explicit SurveyObjectBase(IUnknown* object);
  ~SurveyObjectBase();

  HRESULT get_SurveyObjectType(voskSurveyObjectType* SurveyObjectType);
  HRESULT get_GeometryDef(IHostGeometryDef** GeometryDef);
  HRESULT get_SurveyClass(ISurveyClass** SurveyClass);
  HRESULT get_Survey(ISurvey** Survey);
  HRESULT get_SurveyReferences(IEnumSurvey** SurveyReferences);
  HRESULT put_Value(int32_t Index, VARIANT Value);
  HRESULT get_Value(int32_t Index, VARIANT* Value);
  HRESULT get_ID(int32_t* ID);
  HRESULT get_SurveyClassID(int32_t* SurveyClassID);
  HRESULT get_SurveyID(int32_t* SurveyID);
  HRESULT get_LatestModified(int32_t* LatestModified);
  HRESULT Store();
  HRESULT Delete();
  HRESULT IsNew(VARIANT_BOOL* IsNew);
  HRESULT IsDeleted(VARIANT_BOOL* IsDeleted);
  HRESULT IsDirty(VARIANT_BOOL* IsDirty);
  HRESULT IsReferenced(ISurvey* Survey, VARIANT_BOOL* IsReferenced);
  HRESULT IsLocked(VARIANT_BOOL* IsLocked);
  HRESULT get_Rels(voskSurveyObjectType Type, int32_t Role, IEnumRel** Rels);
  HRESULT get_RelsData(voskSurveyObjectType Type, int32_t Role, IEnumRelData** RelsData);
  HRESULT get_RelObjects(voskSurveyObjectType Type, int32_t Role, IEnumSurveyObject** RelObjects);
  HRESULT get_RelObject(int32_t ObjectID, int32_t ClassID, ISurveyObject** RelObject);

  // ISurveyObjectInternal. After a first store `InitExisting` brings the object to its row.
  HRESULT InitExisting(ISurveyDataset* Dataset, ISurveyClass* Class, IHostTable* ClassTable,
                       IHostRow* Row) override;
  HRESULT Recycle() override;
  HRESULT AttachStoreCursors(IInsertCursorSource* Source) override;
  HRESULT GetObjectID(int32_t* ID) override;
  HRESULT GetSurveyID(int32_t* SurveyID) override;
  HRESULT GetObjectType(voskSurveyObjectType* Type) override;
  HRESULT GetObjectClass(IHostObjectClass** Class) override;
  HRESULT GetRawValue(int32_t TableField, VARIANT* Value) override;
  HRESULT GetRelationList(int32_t List, RelationList** Relations) override;
  HRESULT DumpValues(BSTR* Text) override;
  HRESULT RevertValues() override;
  HRESULT BeginEdit() override;
  HRESULT DropEdits() override;
  int32_t DroppedEdits() override { return droppedEdits_; }
  // ISurveyObjectName
  HRESULT get_ObjectName(BSTR* ObjectName) override;
  // IValuesEdit
  HRESULT get_OriginalValue(int32_t Index, VARIANT* OriginalValue) override;
  HRESULT IsValueDirty(int32_t Index, VARIANT_BOOL* IsDirty) override;
  HRESULT ResetValue(int32_t Index) override;

  void DropEdits(int32_t editedBefore);  // but those

 protected:
  static constexpr int32_t kDetached = -3;  // not bound, or deleted
  static constexpr int32_t kNew = -1;

  // ---- what a kind supplies
  virtual voskSurveyObjectType ObjectType() const = 0;
  virtual ISurveyObject* AsSurveyObject() = 0;
  virtual IUnknown* GetControllingUnknown() = 0;
  // Steps of storing, in one transaction: nothing of the object may change for good before it is through.
  virtual HRESULT InsertRow(IInsertCursorSource* source, int32_t* id);
  virtual HRESULT UpdateRow(IInsertCursorSource* source);
  virtual HRESULT BeforeWrite(IHostRowBuffer* values);  // with the new time tag in it
  virtual void AfterStore() {}
  virtual bool RelationsAreValues() const { return false; }  // their changes give a new time tag
  // The same for deleting.
  virtual HRESULT DeleteRows();
  virtual void AfterDelete() {}

  // ---- what it uses
  // A new object: `InitNew`, the kind's first values, `MarkNew`; or both for kinds that have none.
  HRESULT InitNew(ISurveyDataset* dataset, ISurveyClass* surveyClass, int32_t surveyID,
                  IHostTable* hostTable);
  HRESULT MarkNew();
  HRESULT InitInSurvey(ISurveyDataset* dataset, ISurveyClass* surveyClass, ISurvey* survey,
                       IHostTable* hostTable);
  HRESULT EnsureRow();  // before a write
  HRESULT WriteField(int32_t tableField, const VARIANT& value);
  HRESULT PutStoredValues();  // what was put since the last store is dropped
  HRESULT ReadRelations(voskSurveyObjectType type, int32_t role, RelationRows* rows);  // as stored

  void* FindFace(const GUID& iid);
  void FinalRelease();

  bool detached() const { return objectID_ == kDetached; }
  IHostRowBuffer* values() const;  // null when there are none
  com::Ref<ISurveyObject> Controlling();
  DatasetInternal& database() const;

  com::Ref<SurveyDataset> dataset_;
  com::Ref<ISurveyClass> class_;
  com::Borrowed<ISurveyClassInternal> classInternal_;
  com::Ref<IHostTable> table_;
  com::Ref<IHostRow> row_;           // of a stored object
  com::Ref<IHostRowBuffer> buffer_;  // while there is no row
  int32_t objectID_ = kDetached, classID_ = kDetached;
  bool valuesChanged_ = false, shapeChanged_ = false, keyChanged_ = false;
  OwnedRelations relations_;

 private:
  friend class ObjectShape;

  int32_t Edited() const;  // bits: the lists of relations, and the values
  HRESULT SetClass(ISurveyDataset* dataset, ISurveyClass* surveyClass, IHostTable* hostTable);
  HRESULT Bind(IHostRow* row);
  void LetGoOfRow();
  void FindEvents();
  HRESULT CheckKey();
  HRESULT StoreRows(IInsertCursorSource* source, int32_t* id);
  HRESULT UpdateObjectRow(bool relationsChanged);
  HRESULT DeleteObjectRow();
  HRESULT CheckDelete();
  HRESULT CheckDeleteAgain();
  HRESULT ChangedFields(std::vector<int32_t>* fields);

  com::Borrowed<ISurveyObjectEvents> events_;  // the controlling object's
  com::Ref<IInsertCursorSource> storeCursors_;
  com::Ref<ISurvey> survey_;
  com::Ref<IHostEnvelope> lastExtent_;  // of a deleted object: its place has to be drawn anew
  int32_t droppedEdits_ = 0;
};

template <class Self, class KindInterface, class... More>
class SurveyObjectOf : public com::Object<Self, KindInterface, More...>, public SurveyObjectBase {
 public:
  using com::Object<Self, KindInterface, More...>::QueryInterface;
  using com::Object<Self, KindInterface, More...>::AddRef;
  using com::Object<Self, KindInterface, More...>::Release;

  SurveyObjectOf() : SurveyObjectBase(this->Unknown()) {}
  void FinalRelease() { SurveyObjectBase::FinalRelease(); }
  void* FindFace(const GUID& iid) { return SurveyObjectBase::FindFace(iid); }
  ISurveyObject* AsSurveyObject() override { return static_cast<KindInterface*>(this); }
  IUnknown* GetControllingUnknown() override { return this->ControllingUnknown(); }

  HRESULT get_SurveyObjectType(voskSurveyObjectType* SurveyObjectType) override {
    return SurveyObjectBase::get_SurveyObjectType(SurveyObjectType);
  }
  HRESULT get_GeometryDef(IHostGeometryDef** GeometryDef) override {
    return SurveyObjectBase::get_GeometryDef(GeometryDef);
  }
  HRESULT get_SurveyClass(ISurveyClass** SurveyClass) override {
    return SurveyObjectBase::get_SurveyClass(SurveyClass);
  }
  HRESULT get_Survey(ISurvey** Survey) override { return SurveyObjectBase::get_Survey(Survey); }
  HRESULT get_SurveyReferences(IEnumSurvey** SurveyReferences) override {
    return SurveyObjectBase::get_SurveyReferences(SurveyReferences);
  }
  HRESULT put_Value(int32_t Index, VARIANT Value) override {
    return SurveyObjectBase::put_Value(Index, Value);
  }
  HRESULT get_Value(int32_t Index, VARIANT* Value) override {
    return SurveyObjectBase::get_Value(Index, Value);
  }
  HRESULT get_ID(int32_t* ID) override { return SurveyObjectBase::get_ID(ID); }
  HRESULT get_SurveyClassID(int32_t* SurveyClassID) override {
    return SurveyObjectBase::get_SurveyClassID(SurveyClassID);
  }
  HRESULT get_SurveyID(int32_t* SurveyID) override { return SurveyObjectBase::get_SurveyID(SurveyID); }
  HRESULT get_LatestModified(int32_t* LatestModified) override {
    return SurveyObjectBase::get_LatestModified(LatestModified);
  }
  HRESULT Store() override { return SurveyObjectBase::Store(); }
  HRESULT Delete() override { return SurveyObjectBase::Delete(); }
  HRESULT IsNew(VARIANT_BOOL* IsNew) override { return SurveyObjectBase::IsNew(IsNew); }
  HRESULT IsDeleted(VARIANT_BOOL* IsDeleted) override { return SurveyObjectBase::IsDeleted(IsDeleted); }
  HRESULT IsDirty(VARIANT_BOOL* IsDirty) override { return SurveyObjectBase::IsDirty(IsDirty); }
  HRESULT IsReferenced(ISurvey* Survey, VARIANT_BOOL* IsReferenced) override {
    return SurveyObjectBase::IsReferenced(Survey, IsReferenced);
  }
  HRESULT IsLocked(VARIANT_BOOL* IsLocked) override { return SurveyObjectBase::IsLocked(IsLocked); }
  HRESULT get_Rels(voskSurveyObjectType Type, int32_t Role, IEnumRel** Rels) override {
    return SurveyObjectBase::get_Rels(Type, Role, Rels);
  }
  HRESULT get_RelsData(voskSurveyObjectType Type, int32_t Role, IEnumRelData** RelsData) override {
    return SurveyObjectBase::get_RelsData(Type, Role, RelsData);
  }
  HRESULT get_RelObjects(voskSurveyObjectType Type, int32_t Role, IEnumSurveyObject** RelObjects) override {
    return SurveyObjectBase::get_RelObjects(Type, Role, RelObjects);
  }
  HRESULT get_RelObject(int32_t ObjectID, int32_t ClassID, ISurveyObject** RelObject) override {
    return SurveyObjectBase::get_RelObject(ObjectID, ClassID, RelObject);
  }
};

}  // namespace fieldstore

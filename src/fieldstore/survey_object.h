// What the five kinds of survey objects have in common: a row of their class's table, its values, storing and
// deleting.
//
//   class SurveyPoint final : public SurveyObjectOf<SurveyPoint, ISurveyPoint, IRelsEdit, ISurveyPointInit> {
//     HRESULT get_Rels(...) override;           what the kind answers itself
//     HRESULT AfterInsert() override;           hooks
//
// Packages aggregate these objects: `GetControllingUnknown` is the object that clients see.
#pragma once

#include "com/errors.h"
#include "com/object.h"
#include "fieldstore/internal.h"

class SurveyObjectBase
    : public com::Face<ISurveyObjectInternal, ISurveyObjectName, IValuesEdit, com::ReportsErrors<>> {
 public:
  explicit SurveyObjectBase(IUnknown* object);

  virtual HRESULT get_SurveyObjectType(voskSurveyObjectType* SurveyObjectType);
  virtual HRESULT get_GeometryDef(IHostGeometryDef** GeometryDef);
  virtual HRESULT get_SurveyClass(ISurveyClass** SurveyClass);
  virtual HRESULT get_Survey(ISurvey** Survey);
  virtual HRESULT get_SurveyReferences(IEnumSurvey** SurveyReferences);
  virtual HRESULT put_Value(int32_t Index, VARIANT Value);
  virtual HRESULT get_Value(int32_t Index, VARIANT* Value);
  virtual HRESULT get_ID(int32_t* ID);
  virtual HRESULT get_SurveyClassID(int32_t* SurveyClassID);
  virtual HRESULT get_SurveyID(int32_t* SurveyID);
  virtual HRESULT get_LatestModified(int32_t* LatestModified);
  virtual HRESULT Store();
  virtual HRESULT Delete();
  virtual HRESULT IsNew(VARIANT_BOOL* IsNew);
  virtual HRESULT IsDeleted(VARIANT_BOOL* IsDeleted);
  virtual HRESULT IsDirty(VARIANT_BOOL* IsDirty);
  virtual HRESULT IsReferenced(ISurvey* Survey, VARIANT_BOOL* IsReferenced);
  virtual HRESULT IsLocked(VARIANT_BOOL* IsLocked);
  virtual HRESULT get_Rels(voskSurveyObjectType Type, int32_t Role, IEnumRel** Rels);
  virtual HRESULT get_RelsData(voskSurveyObjectType Type, int32_t Role, IEnumRelData** RelsData);
  virtual HRESULT get_RelObjects(voskSurveyObjectType Type, int32_t Role, IEnumSurveyObject** RelObjects);
  virtual HRESULT get_RelObject(int32_t ObjectID, int32_t ClassID, ISurveyObject** RelObject);

  // ISurveyObjectInternal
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
  // ISurveyObjectName
  HRESULT get_ObjectName(BSTR* ObjectName) override;
  // IValuesEdit
  HRESULT get_OriginalValue(int32_t Index, VARIANT* OriginalValue) override;
  HRESULT IsValueDirty(int32_t Index, VARIANT_BOOL* IsDirty) override;
  HRESULT ResetValue(int32_t Index) override;

 protected:
  // ---- what a kind supplies
  virtual voskSurveyObjectType ObjectType() const = 0;
  virtual IUnknown* GetControllingUnknown() = 0;
  virtual HRESULT InsertRow(IInsertCursorSource* source, int32_t* id);
  virtual HRESULT AfterInsert();
  virtual HRESULT UpdateRow(IInsertCursorSource* source);
  virtual HRESULT AfterUpdate();
  virtual HRESULT DeleteRows();
  virtual HRESULT AfterDelete();

  // ---- what it uses
  HRESULT InitNew(ISurveyDataset* dataset, ISurveyClass* surveyClass, int32_t surveyID,
                  IHostTable* hostTable);
  void MarkNew();
  HRESULT EnsureRow();
  HRESULT InsertObjectRow(IInsertCursorSource* source, int32_t* id);
  HRESULT UpdateObjectRow(IInsertCursorSource* source, bool force);
  HRESULT DeleteObjectRow();
  void FinalRelease();

  com::Ref<IHostTable> table_;
  com::Ref<ISurveyDataset> dataset_;
  com::Ref<ISurveyClass> class_;
  int32_t objectID_ = -3;  // -3: not bound or deleted, -1: new
};

template <class Self, class KindInterface, class... More>
class SurveyObjectOf : public com::Object<Self, KindInterface, More...>, public SurveyObjectBase {
 public:
  using com::Object<Self, KindInterface, More...>::QueryInterface;
  using com::Object<Self, KindInterface, More...>::AddRef;
  using com::Object<Self, KindInterface, More...>::Release;

  SurveyObjectOf() : SurveyObjectBase(this->Unknown()) {}
  void FinalRelease() { SurveyObjectBase::FinalRelease(); }
  void* FindFace(const GUID& iid) { return SurveyObjectBase::Find(iid); }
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

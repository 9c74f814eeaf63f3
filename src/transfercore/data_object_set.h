/*
 * Keeps one table of data objects in memory: records with their IDs, field entries with units, and
 * families that tie a parent to its children by role. The same object shows several faces over
 * this state: the set for callers, the schema that describes its fields, and the internal one by
 * which containers and data objects join it to a sequence, register children and ask for field
 * kinds. Fields and records live in separate vectors.
 */
#pragma once

#include <map>
#include <unordered_map>

#include "com/errors.h"
#include "com/module.h"
#include "idl/fieldstore.h"
#include "idl/host_identifier.h"
#include "idl/unitbase.h"
#include "transfercore/internals.h"

namespace transfercore {

// A table of data objects, made to be part of typed sets: those decide the kind of the set and the class of
// its objects, which see the typed set as their owner.
class DataObjectSet final
    : public com::Object<DataObjectSet, IDXDataObjectSet, ISchema, IDXDataObjectSetInternal,
                         com::ReportsErrors<IDXDataObjectSet>> {
 public:
  void FinalRelease();

  // The setter below takes any text and can't refuse it; the name is kept apart from objects and
  // fields.
  HRESULT get_ID(int32_t* ID) override;
  HRESULT get_Name(BSTR* Name) override;
  HRESULT put_Name(BSTR Name) override {
    name_ = com::View(Name);
    return S_OK;
  }
  HRESULT get_Type(voskSurveyDataObjectType* Type) override;
  HRESULT get_Count(int32_t* Count) override;
  HRESULT get_Object(int32_t Index, IDXDataObject** Object) override;
  HRESULT get_ObjectByID(int32_t ID, IDXDataObject** Object) override;
  HRESULT get_DataObjectClsid(IHostIdentifier** Clsid) override;
  HRESULT CreateObject(IDXDataObject** Object) override;
  HRESULT RemoveObject(IDXDataObject* Object) override;
  HRESULT RemoveAllObjects() override;
  HRESULT GetChildren(IDXDataObject* Parent, IEnumDXDataObject** Children) override;
  HRESULT GetChildrenByRole(IDXDataObject* Parent, int32_t Role, IEnumDXDataObject** Children) override;
  HRESULT Search(IHostField* Field, VARIANT Value, IEnumDXDataObject** Objects) override;
  HRESULT Sort(voskSurveySortType SortType, IHostFields* Fields, IEnumDXDataObject** Objects) override;

  HRESULT get_Fields(IHostFields** Fields) override;
  HRESULT get_Indexes(IHostIndexes** Indexes) override;
  HRESULT get_SystemFields(IHostFields** SystemFields) override;
  HRESULT GetUnitbase(int32_t Index, IUnitbase** Unitbase, IHostIdentifier** Category) override;
  HRESULT SetUnitbase(int32_t Index, IUnitbase* Unitbase, IHostIdentifier* Category) override;
  HRESULT FindField(BSTR Name, int32_t* Index) override;
  HRESULT FindFieldByAliasName(BSTR AliasName, int32_t* Index) override;
  HRESULT FindSystemField(int32_t Field, int32_t* Index) override;
  HRESULT AddField(IHostField* Field, int32_t* Index) override;  // both interfaces' member
  // Indexes can't be changed here: null gives E_INVALIDARG, any other index E_NOTIMPL.
  HRESULT AddIndex(IHostIndex* Index) override { return Index ? E_NOTIMPL : E_INVALIDARG; }
  HRESULT DeleteIndex(IHostIndex* Index) override { return Index ? E_NOTIMPL : E_INVALIDARG; }

  HRESULT Join(int32_t id, const std::shared_ptr<ObjectSequence>& sequence) override;
  HRESULT Leave() override;
  HRESULT RegisterChild(IDXDataObject* parent, IDXDataObject* child, int32_t role) override;
  HRESULT UnregisterChild(IDXDataObject* parent, IDXDataObject* child, int32_t role) override;
  HRESULT GetFieldKinds(std::shared_ptr<const FieldKinds>* kinds) override;

 private:
  struct Record {
    int32_t id;  // rising
    com::Ref<IDXDataObject> object;
  };
  // Field, unit and category stand in one entry, so a single index serves for all three and they
  // can't get out of step.
  struct FieldEntry {
    com::Ref<IHostField> field;
    com::Ref<IUnitbase> unit;
    com::Ref<IHostIdentifier> category;
  };
  struct Family {
    com::Ref<IDXDataObject> parent;
    // A multimap, since one role can have several children and one child can stand under several
    // roles.
    std::multimap<int32_t, com::Ref<IDXDataObject>> children;  // by role
  };

  // With three fields, 0 to 2 are valid; -1 and 3 are not.
  bool HasField(int32_t index) const {
    return index >= 0 && static_cast<std::size_t>(index) < fields_.size();
  }
  // `text` is the getter whose result is compared with `name`, so one search can serve names and
  // alias names alike.
  int32_t Find(std::u16string_view name, HRESULT (IHostField::*text)(BSTR*)) const;
  std::vector<Record>::iterator FindRecord(int32_t id);
  HRESULT FindObjectClass();

  std::vector<Record> objects_;
  // The key is a bare pointer and keeps nothing alive; the references that do so are in the
  // Family.
  std::unordered_map<IDXDataObject*, Family> families_;
  std::vector<FieldEntry> fields_;
  // The list is const and shared, so a holder of an older list keeps it unchanged when this
  // pointer is cleared or replaced.
  std::shared_ptr<const FieldKinds> kinds_;  // null after a field was added
  com::Ref<IClassFactory> objectClass_;
  com::String name_;
  std::shared_ptr<ObjectSequence> sequence_;
  int32_t id_ = 0;
  int32_t nextId_ = 1;
};

}  // namespace transfercore

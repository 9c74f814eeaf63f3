// A survey class in memory. It understands conditions of the form NAME = 'TEXT' and refuses others.
#pragma once

#include "com/answer.h"
#include "com/module.h"
#include "com/object.h"
#include "com/variant.h"
#include "common/objects/testing/dataset_stub.h"
#include "idl/fieldstore.h"
#include "os/text.h"

namespace common {

class FakeObject final : public com::Object<FakeObject, ISurveyObject, IRelsEdit> {
 public:
  HRESULT FinalConstruct(int32_t id, std::u16string_view name) {
    id_ = id;
    value = com::Variant(name);
    return S_OK;
  }
  com::Variant value;
  com::Ref<ISurveyObject> part;  // the one relation
  std::string log;

  HRESULT get_ID(int32_t* ID) override { return com::Answer(id_, ID); }
  HRESULT get_SurveyClassID(int32_t* ID) override { return com::Answer(5, ID); }
  HRESULT get_SurveyClass(ISurveyClass**) override { return E_NOTIMPL; }
  HRESULT get_Value(int32_t, VARIANT* Value) override { return com::CopyVariant(Value, &value); }
  HRESULT IsNew(VARIANT_BOOL* New) override { return com::Answer(id_ < 0, New); }
  HRESULT IsDeleted(VARIANT_BOOL* Deleted) override { return com::Answer(VARIANT_FALSE, Deleted); }
  HRESULT get_ModRelObject(int32_t, int32_t, ISurveyObject** Object) override { return part.CopyTo(Object); }
  HRESULT AddRel(ISurveyObject* Object, int32_t, VARIANT_BOOL) override {
    part = Object;
    log += "add ";
    return S_OK;
  }
  HRESULT ModifyRelObject(int32_t, int32_t, int32_t, ISurveyObject* Object) override {
    part = Object;
    log += "modify ";
    return S_OK;
  }
  HRESULT RemoveRel(int32_t, int32_t, int32_t) override {
    part.Reset();
    log += "remove ";
    return S_OK;
  }

  HRESULT get_SurveyObjectType(voskSurveyObjectType*) override { return E_NOTIMPL; }
  HRESULT get_GeometryDef(IHostGeometryDef**) override { return E_NOTIMPL; }
  HRESULT get_Survey(ISurvey**) override { return E_NOTIMPL; }
  HRESULT get_SurveyReferences(IEnumSurvey**) override { return E_NOTIMPL; }
  HRESULT put_Value(int32_t, VARIANT) override { return E_NOTIMPL; }
  HRESULT get_SurveyID(int32_t*) override { return E_NOTIMPL; }
  HRESULT get_LatestModified(int32_t*) override { return E_NOTIMPL; }
  HRESULT Store() override { return E_NOTIMPL; }
  HRESULT Delete() override { return E_NOTIMPL; }
  HRESULT IsDirty(VARIANT_BOOL*) override { return E_NOTIMPL; }
  HRESULT IsReferenced(ISurvey*, VARIANT_BOOL*) override { return E_NOTIMPL; }
  HRESULT IsLocked(VARIANT_BOOL*) override { return E_NOTIMPL; }
  HRESULT get_Rels(voskSurveyObjectType, int32_t, IEnumRel**) override { return E_NOTIMPL; }
  HRESULT get_RelsData(voskSurveyObjectType, int32_t, IEnumRelData**) override { return E_NOTIMPL; }
  HRESULT get_RelObjects(voskSurveyObjectType, int32_t, IEnumSurveyObject**) override { return E_NOTIMPL; }
  HRESULT get_RelObject(int32_t, int32_t, ISurveyObject**) override { return E_NOTIMPL; }
  HRESULT get_ModRels(voskSurveyObjectType, int32_t, IEnumRel**) override { return E_NOTIMPL; }
  HRESULT get_ModRelsData(voskSurveyObjectType, int32_t, IEnumRelData**) override { return E_NOTIMPL; }
  HRESULT get_ModRelObjects(voskSurveyObjectType, int32_t, IEnumSurveyObject**) override { return E_NOTIMPL; }
  HRESULT AddRels(IEnumRel*) override { return E_NOTIMPL; }
  HRESULT ModifyRelRole(int32_t, int32_t, int32_t, int32_t) override { return E_NOTIMPL; }
  HRESULT ModifyRelActive(int32_t, int32_t, int32_t, VARIANT_BOOL) override { return E_NOTIMPL; }
  HRESULT RemoveRels(voskSurveyObjectType, int32_t) override { return E_NOTIMPL; }
  HRESULT IsRelDirty(int32_t, int32_t, int32_t, VARIANT_BOOL*) override { return E_NOTIMPL; }
  HRESULT RelsModified(voskSurveyObjectType, VARIANT_BOOL*) override { return E_NOTIMPL; }
  HRESULT ResetRels(voskSurveyObjectType) override { return E_NOTIMPL; }

 private:
  int32_t id_ = -1;
};

class FakeFilter final : public com::Object<FakeFilter, ISurveyObjectFilter> {
 public:
  HRESULT put_WhereClause(BSTR Clause) override {
    clause_ = com::View(Clause);
    return S_OK;
  }
  HRESULT get_WhereClause(BSTR* Clause) override { return clause_.CopyTo(Clause); }
  HRESULT put_SubFields(BSTR) override { return S_OK; }
  HRESULT put_IncludeReferenced(VARIANT_BOOL) override { return S_OK; }

  HRESULT put_Surveys(IEnumSurvey*) override { return E_NOTIMPL; }
  HRESULT get_Surveys(IEnumSurvey**) override { return E_NOTIMPL; }
  HRESULT get_SubFields(BSTR*) override { return E_NOTIMPL; }
  HRESULT putref_OutputSpatialReference(IHostSpatialReference*) override { return E_NOTIMPL; }
  HRESULT get_OutputSpatialReference(IHostSpatialReference**) override { return E_NOTIMPL; }
  HRESULT get_IncludeReferenced(VARIANT_BOOL*) override { return E_NOTIMPL; }
  HRESULT AddSurvey(ISurvey*) override { return E_NOTIMPL; }
  HRESULT AddSubField(BSTR) override { return E_NOTIMPL; }
  HRESULT Assign(ISurveyObjectFilter*) override { return E_NOTIMPL; }

 private:
  com::String clause_;
};

class FakeObjects final : public com::Object<FakeObjects, IEnumSurveyObject> {
 public:
  HRESULT Next(ISurveyObject** Object) override {
    *Object = nullptr;
    return next_ < list.size() ? com::Ref<ISurveyObject>(list[next_++]).CopyTo(Object) : S_FALSE;
  }
  HRESULT Reset() override {
    next_ = 0;
    return S_OK;
  }
  std::vector<com::Ref<FakeObject>> list;

 private:
  std::size_t next_ = 0;
};

class FakeClass final : public com::Object<FakeClass, ISurveyClass, ISchema> {
 public:
  std::vector<com::Ref<FakeObject>> objects;
  com::Ref<IHostFields> fields;

  HRESULT Search(ISurveyObjectFilter* Filter, VARIANT_BOOL, IEnumSurveyObject** Objects) override {
    com::String clause;
    if (Filter) Filter->get_WhereClause(clause.Out());
    std::u16string_view text = clause;
    if (!text.empty() && !text.starts_with(u"NAME = '")) return E_FAIL;
    std::u16string wanted;
    for (std::size_t i = 8; i + 1 < text.size(); ++i) {
      wanted += text[i];
      if (text[i] == u'\'') ++i;
    }
    const com::Ref<FakeObjects> found = com::Make<FakeObjects>();
    for (const auto& object : objects) {
      if (text.empty() || os::EqualNoCase(object->value.Text(), wanted)) found->list.push_back(object);
    }
    return found.CopyTo(Objects);
  }
  HRESULT GetName(BSTR* Name) override { return com::CopyText(u"Points", Name); }
  HRESULT get_Fields(IHostFields** Fields) override { return fields.CopyTo(Fields); }
  HRESULT get_SystemFields(IHostFields** Fields) override { return fields.CopyTo(Fields); }
  HRESULT FindSystemField(int32_t Field, int32_t* Index) override {
    return com::Answer(Field == 0 ? 0 : -1, Index);
  }

  HRESULT GetFullName(IHostName**) override { return E_NOTIMPL; }
  HRESULT GetBrowseName(BSTR*) override { return E_NOTIMPL; }
  HRESULT SetBrowseName(BSTR) override { return E_NOTIMPL; }
  HRESULT GetDatasetType(HostDatasetType*) override { return E_NOTIMPL; }
  HRESULT GetCategory(BSTR*) override { return E_NOTIMPL; }
  HRESULT GetSubsets(IHostEnumDataset**) override { return E_NOTIMPL; }
  HRESULT GetWorkspace(IHostWorkspace**) override { return E_NOTIMPL; }
  HRESULT GetPropertySet(IHostPropertySet**) override { return E_NOTIMPL; }
  HRESULT CanCopy(VARIANT_BOOL*) override { return E_NOTIMPL; }
  HRESULT Copy(BSTR, IHostWorkspace*, IHostDataset**) override { return E_NOTIMPL; }
  HRESULT CanDelete(VARIANT_BOOL*) override { return E_NOTIMPL; }
  HRESULT Delete() override { return E_NOTIMPL; }
  HRESULT CanRename(VARIANT_BOOL*) override { return E_NOTIMPL; }
  HRESULT Rename(BSTR) override { return E_NOTIMPL; }
  HRESULT get_AliasName(BSTR*) override { return E_NOTIMPL; }
  HRESULT get_SurveyObjectType(voskSurveyObjectType*) override { return E_NOTIMPL; }
  HRESULT get_GeometryDef(IHostGeometryDef**) override { return E_NOTIMPL; }
  HRESULT get_SurveyDataset(ISurveyDataset**) override { return E_NOTIMPL; }
  HRESULT get_Extension(ISurveyClassExtension**) override { return E_NOTIMPL; }
  HRESULT get_ID(int32_t*) override { return E_NOTIMPL; }
  HRESULT get_ExtensionClsid(IHostIdentifier**) override { return E_NOTIMPL; }
  HRESULT get_ObjectClsid(IHostIdentifier**) override { return E_NOTIMPL; }
  HRESULT get_ModelID(IHostIdentifier**) override { return E_NOTIMPL; }
  HRESULT GetSurveyObject(int32_t, ISurveyObject**) override { return E_NOTIMPL; }
  HRESULT JoinSearch(ISurveyObjectJoinFilter*, IEnumSurveyObjectPair**) override { return E_NOTIMPL; }
  HRESULT ObjectCount(ISurveyObjectFilter*, int32_t*) override { return E_NOTIMPL; }
  HRESULT get_Indexes(IHostIndexes**) override { return E_NOTIMPL; }
  HRESULT GetUnitbase(int32_t, IUnitbase**, IHostIdentifier**) override { return E_NOTIMPL; }
  HRESULT SetUnitbase(int32_t, IUnitbase*, IHostIdentifier*) override { return E_NOTIMPL; }
  HRESULT FindField(BSTR Name, int32_t* Index) override { return fields->FindField(Name, Index); }
  HRESULT FindFieldByAliasName(BSTR, int32_t*) override { return E_NOTIMPL; }
  HRESULT AddField(IHostField*, int32_t*) override { return E_NOTIMPL; }
  HRESULT AddIndex(IHostIndex*) override { return E_NOTIMPL; }
  HRESULT DeleteIndex(IHostIndex*) override { return E_NOTIMPL; }
};

// One survey and its dataset. The schema of the surveys is that of `points`.
class FakeSurvey final : public com::Object<FakeSurvey, ISurvey> {
 public:
  com::Ref<ISurveyDataset> dataset;
  com::Variant prefix;
  int reads = 0;

  HRESULT get_ID(int32_t* ID) override { return com::Answer(7, ID); }
  HRESULT get_SurveyDataset(ISurveyDataset** Dataset) override { return dataset.CopyTo(Dataset); }
  HRESULT get_Value(int32_t Index, VARIANT* Value) override {
    ++reads;
    return Index == 1 ? com::CopyVariant(Value, &prefix) : E_INVALIDARG;
  }

  HRESULT GetName(BSTR*) override { return E_NOTIMPL; }
  HRESULT GetFullName(IHostName**) override { return E_NOTIMPL; }
  HRESULT GetBrowseName(BSTR*) override { return E_NOTIMPL; }
  HRESULT SetBrowseName(BSTR) override { return E_NOTIMPL; }
  HRESULT GetDatasetType(HostDatasetType*) override { return E_NOTIMPL; }
  HRESULT GetCategory(BSTR*) override { return E_NOTIMPL; }
  HRESULT GetSubsets(IHostEnumDataset**) override { return E_NOTIMPL; }
  HRESULT GetWorkspace(IHostWorkspace**) override { return E_NOTIMPL; }
  HRESULT GetPropertySet(IHostPropertySet**) override { return E_NOTIMPL; }
  HRESULT CanCopy(VARIANT_BOOL*) override { return E_NOTIMPL; }
  HRESULT Copy(BSTR, IHostWorkspace*, IHostDataset**) override { return E_NOTIMPL; }
  HRESULT CanDelete(VARIANT_BOOL*) override { return E_NOTIMPL; }
  HRESULT Delete() override { return E_NOTIMPL; }
  HRESULT CanRename(VARIANT_BOOL*) override { return E_NOTIMPL; }
  HRESULT Rename(BSTR) override { return E_NOTIMPL; }
  HRESULT put_Value(int32_t, VARIANT) override { return E_NOTIMPL; }
  HRESULT get_Extent(IHostEnvelope**) override { return E_NOTIMPL; }
  HRESULT put_Extent(IHostEnvelope*) override { return E_NOTIMPL; }
  HRESULT get_ParentFolder(ISurveyFolder**) override { return E_NOTIMPL; }
  HRESULT putref_ParentFolder(ISurveyFolder*) override { return E_NOTIMPL; }
  HRESULT get_ParentFolderID(int32_t*) override { return E_NOTIMPL; }
  HRESULT get_ComputationDependency(IComputationDependency**) override { return E_NOTIMPL; }
  HRESULT Store() override { return E_NOTIMPL; }
  HRESULT IsLocked(VARIANT_BOOL*) override { return E_NOTIMPL; }
  HRESULT IsDeleted(VARIANT_BOOL*) override { return E_NOTIMPL; }
};

class FakeDataset final : public DatasetStub<FakeDataset, ISurveyContainer> {
 public:
  com::Ref<FakeClass> points;
  com::String where;

  HRESULT get_SurveySchema(ISchema** Schema) override { return points.CopyTo(Schema); }
  HRESULT SearchSurveys(BSTR Where, IEnumSurvey** Surveys) override {
    where = com::View(Where);
    *Surveys = nullptr;
    return S_OK;
  }

  HRESULT get_Survey(int32_t, ISurvey**) override { return E_NOTIMPL; }
  HRESULT get_SurveyByID(int32_t, ISurvey**) override { return E_NOTIMPL; }
  HRESULT get_SurveyByName(BSTR, ISurvey**) override { return E_NOTIMPL; }
  HRESULT get_SurveyCount(int32_t*) override { return E_NOTIMPL; }
  HRESULT get_Surveys(IEnumSurvey**) override { return E_NOTIMPL; }
  HRESULT RegisterSurveyExtension(IHostIdentifier*) override { return E_NOTIMPL; }
  HRESULT UnRegisterSurveyExtension(IHostIdentifier*) override { return E_NOTIMPL; }
};

class FakeModel final : public com::Object<FakeModel, ISurveyModel> {
 public:
  static inline IHostFields* fields = nullptr;
  HRESULT get_SurveyFields(IHostFields** Fields) override {
    return com::Ref<IHostFields>(fields).CopyTo(Fields);
  }

  HRESULT get_Name(BSTR*) override { return E_NOTIMPL; }
  HRESULT get_Description(BSTR*) override { return E_NOTIMPL; }
  HRESULT get_ID(IHostIdentifier**) override { return E_NOTIMPL; }
  HRESULT get_ParentModelCount(int32_t*) override { return E_NOTIMPL; }
  HRESULT GetParentModelInfo(int32_t, IHostIdentifier**, voskSurveyModelDependencyType*) override {
    return E_NOTIMPL;
  }
  HRESULT get_SurveyClassDefCount(int32_t*) override { return E_NOTIMPL; }
  HRESULT get_SurveyClassDef(int32_t, ISurveyClassDef**) override { return E_NOTIMPL; }
  HRESULT get_SurveyExtensionCount(int32_t*) override { return E_NOTIMPL; }
  HRESULT get_SurveyExtensionClsid(int32_t, IHostIdentifier**) override { return E_NOTIMPL; }
  HRESULT GetSurveyFieldSR(int32_t, IUnitbase**, IHostIdentifier**) override { return E_NOTIMPL; }
};

}  // namespace common

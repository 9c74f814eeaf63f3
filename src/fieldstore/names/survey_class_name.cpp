/*
 * Stores, opens and answers for the name of one survey class. Opening goes through the dataset:
 * the base class opens it from the stored dataset name, and the dataset is then asked for the
 * class by name. Rights calls open nothing themselves but are passed to a name object for the
 * class's table, which TableRights builds anew on each call. That needs the dataset's ID, which is
 * either handed in by SetDatasetID or found once by opening the class, and is then kept.
 */
#include "fieldstore/names/survey_class_name.h"

#include "com/answer.h"
#include "com/module.h"
#include "common/sql.h"
#include "fieldstore/names/name_lists.h"
#include "fieldstore/tables/system_tables.h"
#include "fieldstore/tables/table_creation.h"

namespace fieldstore {

HRESULT SurveyClassName::LoadItems(IStream* stream, int16_t version) {
  int32_t type = 0;
  // Read as a 32-bit integer, the width SaveItems writes, and converted to the enumeration
  // afterwards.
  RETURN_IF_FAILED(com::ReadValue(stream, &type));
  type_ = static_cast<voskSurveyObjectType>(type);
  return com::ReadObject(stream, &datasetName_);
}

HRESULT SurveyClassName::SaveItems(IStream* stream, bool clearDirty) {
  RETURN_IF_FAILED(com::WriteValue(stream, static_cast<int32_t>(type_)));
  return com::WriteObject(stream, datasetName_, clearDirty);
}

HRESULT SurveyClassName::put_SurveyObjectType(voskSurveyObjectType SurveyObjectType) {
  return Change(&type_, SurveyObjectType);
}

HRESULT SurveyClassName::get_SurveyObjectType(voskSurveyObjectType* SurveyObjectType) {
  return com::Answer(type_, SurveyObjectType);
}

// Spares TableRights from opening the class when the caller knows the ID already. The ID is not
// part of the stored form, so the name does not become dirty.
HRESULT SurveyClassName::SetDatasetID(int32_t DatasetID) {
  datasetID_ = DatasetID;
  return S_OK;
}

HRESULT SurveyClassName::Open(IUnknown** Object) {
  if (!Object) return E_POINTER;
  *Object = nullptr;
  com::Ref<IUnknown> dataset;
  RETURN_IF_FAILED(OpenDataset(&dataset));
  const com::Ref<ISurveyClassContainer> classes = dataset.As<ISurveyClassContainer>();
  if (!classes) return E_UNEXPECTED;
  com::Ref<ISurveyClass> surveyClass;
  RETURN_IF_FAILED(classes->get_SurveyClassByName(name_.get(), surveyClass.Out()));
  return surveyClass.CopyTo(Object);
}

HRESULT SurveyClassName::get_Type(HostDatasetType* Type) { return com::Answer(hostDatasetSurveyItem, Type); }

// A class holds nothing further, so the caller gets an empty enumerator, not null.
HRESULT SurveyClassName::get_SubsetNames(IHostEnumDatasetName** Names) {
  return Names ? EnumerateNames({}, Names) : E_POINTER;
}

// ---- rights, on the table of the class's objects

HRESULT SurveyClassName::TableRights(com::Ref<IHostTableRights>* rights) {
  com::Ref<IUnknown> opened;
  com::Ref<ISurveyDataset> dataset;
  // Only a negative ID makes this open the class. If a step fails, the ID stays negative and the
  // check below returns E_FAIL.
  if (datasetID_ < 0 && SUCCEEDED(Open(opened.Out())) && opened &&
      SUCCEEDED(opened.As<ISurveyClass>()->get_SurveyDataset(dataset.Out())) && dataset)
    dataset->get_ID(&datasetID_);
  com::Ref<IHostDatasetName> tableName;
  com::Ref<IHostWorkspaceName> workspace;
  if (datasetID_ < 0 || FAILED(com::CreateObject(CLSID_HostFeatureClassName, &tableName)) ||
      FAILED(get_WorkspaceName(workspace.Out())))
    return E_FAIL;
  // For ID 12 the prefix is kSystemPrefix followed by "12_", the same start that
  // SurveyDatasetName::ForEachTable gives the dataset's system tables.
  const std::u16string prefix = std::u16string(kSystemPrefix) + sql::Number(datasetID_) + u'_';
  tableName->putref_WorkspaceName(workspace);
  tableName->put_Name(com::String(SurveyClassTableName(prefix, name_)).get());
  *rights = tableName.As<IHostTableRights>();
  return *rights ? S_OK : E_FAIL;
}

HRESULT SurveyClassName::get_Rights(int32_t* Rights) {
  if (!Rights) return E_POINTER;
  *Rights = 0;
  com::Ref<IHostTableRights> rights;
  RETURN_IF_FAILED(com::Guard([&] { return TableRights(&rights); }));
  return rights->get_Rights(Rights);
}

HRESULT SurveyClassName::Grant(BSTR UserName, int32_t Rights, VARIANT_BOOL WithGrant) {
  com::Ref<IHostTableRights> rights;
  RETURN_IF_FAILED(com::Guard([&] { return TableRights(&rights); }));
  return rights->Grant(UserName, Rights, WithGrant);
}

HRESULT SurveyClassName::Revoke(BSTR UserName, int32_t Rights) {
  com::Ref<IHostTableRights> rights;
  RETURN_IF_FAILED(com::Guard([&] { return TableRights(&rights); }));
  return rights->Revoke(UserName, Rights);
}

}  // namespace fieldstore

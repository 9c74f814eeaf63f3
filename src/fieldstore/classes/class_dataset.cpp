// A survey class as the host sees it: a dataset of the workspace.
#include "com/answer.h"
#include "com/module.h"
#include "common/sql.h"
#include "fieldstore/classes/fieldstore_environment.h"
#include "fieldstore/classes/survey_class.h"
#include "fieldstore/list_enumerator.h"
#include "fieldstore/tables/metadata.h"
#include "fieldstore/tables/rows.h"
#include "fieldstore/tables/system_tables.h"
#include "fieldstore/tables/table_names.h"
#include "os/resources.h"

namespace fieldstore {

// Members on an unbound class, and without a place for their answer.
#define RETURN_IF_UNUSABLE(out)              \
  do {                                       \
    if (id_ < 0) return E_SDB_OBJECTDELETED; \
    if (!(out)) return E_POINTER;            \
  } while (false)

HRESULT SurveyClass::GetName(BSTR* Name) { return com::CopyText(name_, Name); }

HRESULT SurveyClass::GetFullName(IHostName** FullName) {
  RETURN_IF_UNUSABLE(FullName);
  *FullName = nullptr;
  com::Ref<IHostName> name, datasetName;
  com::String category;
  RETURN_IF_FAILED(com::CreateObject(CLSID_SurveyClassName, &name));
  const com::Ref<IHostDatasetName> hostName = name.As<IHostDatasetName>();
  const com::Ref<ISurveyClassName> className = name.As<ISurveyClassName>();
  if (!hostName || !className) return E_UNEXPECTED;
  RETURN_IF_FAILED(GetCategory(category.Out()));
  RETURN_IF_FAILED(name->put_NameString(com::String(name_).get()));
  RETURN_IF_FAILED(hostName->put_Name(com::String(name_).get()));
  RETURN_IF_FAILED(hostName->put_Category(category.get()));
  RETURN_IF_FAILED(className->put_SurveyObjectType(ObjectType()));
  RETURN_IF_FAILED(dataset_->GetFullName(datasetName.Out()));
  const com::Ref<ISurveyDatasetName> owner = datasetName.As<ISurveyDatasetName>();
  if (!owner) return E_UNEXPECTED;
  RETURN_IF_FAILED(className->putref_SurveyDatasetName(owner));
  return name.CopyTo(FullName);
}

HRESULT SurveyClass::GetBrowseName(BSTR* BrowseName) { return com::CopyText(browseName_, BrowseName); }

HRESULT SurveyClass::SetBrowseName(BSTR BrowseName) {
  if (id_ < 0) return E_SDB_OBJECTDELETED;
  return com::Guard([&] { browseName_ = com::View(BrowseName); });
}

HRESULT SurveyClass::GetDatasetType(HostDatasetType* Type) {
  return com::Answer(hostDatasetSurveyItem, Type);
}

// The package's word for it, else the type's.
HRESULT SurveyClass::GetCategory(BSTR* Category) {
  if (!Category) return E_POINTER;
  const com::Ref<ISurveyClassDescription> description = extension_.As<ISurveyClassDescription>();
  com::String text;
  if (description && SUCCEEDED(description->get_Category(text.Out())) && !text.view().empty())
    return text.CopyTo(Category);
  return com::CopyText(os::Text(TypeTextID(ObjectType())), Category);
}

HRESULT SurveyClass::GetSubsets(IHostEnumDataset** Subsets) {
  RETURN_IF_UNUSABLE(Subsets);
  *Subsets = nullptr;
  com::Ref<ListEnumerator<IHostEnumDataset, IHostDataset>> none;
  RETURN_IF_FAILED(com::Create(&none, std::vector<com::Ref<IHostDataset>>()));
  return none.CopyTo(Subsets);
}

HRESULT SurveyClass::GetWorkspace(IHostWorkspace** Workspace) {
  RETURN_IF_UNUSABLE(Workspace);
  return dataset_->GetWorkspace(Workspace);
}

HRESULT SurveyClass::GetPropertySet(IHostPropertySet** PropertySet) {
  RETURN_IF_UNUSABLE(PropertySet);
  *PropertySet = nullptr;
  return S_OK;
}

HRESULT SurveyClass::CanCopy(VARIANT_BOOL* CanCopy) {
  RETURN_IF_UNUSABLE(CanCopy);
  *CanCopy = VARIANT_FALSE;
  return S_OK;
}

HRESULT SurveyClass::Copy(BSTR, IHostWorkspace*, IHostDataset**) {
  return id_ < 0 ? E_SDB_OBJECTDELETED : E_FAIL;
}

HRESULT SurveyClass::CanDelete(VARIANT_BOOL* CanDelete) {
  RETURN_IF_UNUSABLE(CanDelete);
  const com::Ref<IHostDataset> hostTable = table_.As<IHostDataset>();
  return hostTable ? hostTable->CanDelete(CanDelete) : E_UNEXPECTED;
}

HRESULT SurveyClass::CanRename(VARIANT_BOOL* CanRename) {
  RETURN_IF_UNUSABLE(CanRename);
  const com::Ref<IHostDataset> hostTable = table_.As<IHostDataset>();
  return hostTable ? hostTable->CanRename(CanRename) : E_UNEXPECTED;
}

// Everything of the class goes, or nothing.
HRESULT SurveyClass::Delete() {
  if (id_ < 0) return E_SDB_OBJECTDELETED;
  DatasetInternal& dataset = dataset_->internal();
  VARIANT_BOOL started = VARIANT_FALSE;
  RETURN_IF_FAILED(dataset.BeginEditOperation(&started));
  HRESULT result = DeleteTypeData();
  if (SUCCEEDED(result)) result = com::Guard([&] { return DeleteStorage(); });
  if (SUCCEEDED(result)) result = dataset.EndEditOperation(started);
  if (FAILED(result)) {
    dataset.AbortEditOperation(started);
    return result;
  }
  dataset_->registries().DropClass(id_);
  dataset_->graph().Clear();
  id_ = -1;
  return S_OK;
}

HRESULT SurveyClass::DeleteStorage() {
  DatasetInternal& dataset = dataset_->internal();
  RETURN_IF_FAILED(
      DeleteRowsWhere(dataset.GetSystemTable(table::SCConn),
                      sql::And(sql::Equals(u"SDID", dataset_->id()),
                               sql::Or(sql::Equals(u"OrigID", id_), sql::Equals(u"DestID", id_)))));
  RETURN_IF_FAILED(DeleteRowsWhere(dataset.GetSystemTable(table::SurveyClasses), sql::Equals(u"ID", id_)));
  const com::Ref<IHostDataset> hostTable = table_.As<IHostDataset>();
  return hostTable ? hostTable->Delete() : S_OK;
}

// The name stands in the class's row and in that of its table.
HRESULT SurveyClass::Rename(BSTR Name) {
  if (id_ < 0) return E_SDB_OBJECTDELETED;
  return com::Guard([&]() -> HRESULT {
    std::u16string name(com::View(Name));
    if (!IsValidTableName(dataset_->workspace(), name)) return E_SDB_INVALIDOBJECTNAME;
    DatasetInternal& dataset = dataset_->internal();
    VARIANT_BOOL started = VARIANT_FALSE;
    RETURN_IF_FAILED(dataset.BeginEditOperation(&started));
    HRESULT result = dataset.RenameClassTable(id_, ObjectType(), com::String(name).get(), table_);
    if (SUCCEEDED(result)) {
      result = PutClassValue(SurveyClassesField::Name, com::Variant(name));
      if (SUCCEEDED(result)) result = dataset.EndEditOperation(started);
      if (FAILED(result)) dataset.RenameClassTable(id_, ObjectType(), com::String(name_).get(), table_);
    }
    if (FAILED(result)) {
      dataset.AbortEditOperation(started);
      return result;
    }
    name_ = std::move(name);
    return S_OK;
  });
}

// ---- alias

HRESULT SurveyClass::get_AliasName(BSTR* AliasName) {
  if (id_ < 0) return E_SDB_OBJECTDELETED;
  const com::Ref<IHostObjectClass> hostClass = table_.As<IHostObjectClass>();
  return hostClass ? hostClass->get_AliasName(AliasName) : E_UNEXPECTED;
}

HRESULT SurveyClass::AlterAliasName(BSTR AliasName) {
  if (id_ < 0) return E_SDB_OBJECTDELETED;
  const com::Ref<IHostClassSchemaEdit> edit = table_.As<IHostClassSchemaEdit>();
  return edit ? edit->PutAliasName(AliasName) : E_FAIL;
}

// ---- the class's row

HRESULT SurveyClass::GetClassValue(int32_t field, com::Variant* value) {
  if (id_ < 0) return E_SDB_OBJECTDELETED;
  IHostTable* const classes = dataset_->internal().GetSystemTable(table::SurveyClasses);
  return classes ? ReadRowValue(classes, field, sql::Equals(u"ID", id_), value) : E_UNEXPECTED;
}

HRESULT SurveyClass::PutClassValue(int32_t field, const VARIANT& value) {
  if (id_ < 0) return E_SDB_OBJECTDELETED;
  IHostTable* const classes = dataset_->internal().GetSystemTable(table::SurveyClasses);
  if (!classes) return E_UNEXPECTED;
  return ChangeRowWhere(dataset_->workspace(), classes, sql::Equals(u"ID", id_),
                        [&](IHostRow* row) { return row->put_Value(field, value); });
}

// ---- metadata

HRESULT SurveyClass::get_Metadata(IHostMetadataDocument** Document) {
  com::Variant blob;
  if (!Document) return E_POINTER;
  *Document = nullptr;
  RETURN_IF_FAILED(GetClassValue(SurveyClassesField::DataValue, &blob));
  return LoadMetadata(blob, Document);
}

HRESULT SurveyClass::put_Metadata(IHostMetadataDocument* Document) {
  com::Variant blob;
  RETURN_IF_FAILED(SaveMetadata(Document, &blob));
  return PutClassValue(SurveyClassesField::DataValue, blob);
}

HRESULT SurveyClass::Synchronize(int32_t Action, int32_t Interval) {
  return SynchronizeMetadata(self_, Action, Interval);
}

}  // namespace fieldstore

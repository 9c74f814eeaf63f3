/*
 * Opens, creates and unbinds a survey dataset in a workspace, and leads interface queries to its
 * parts. Open and Create check their input first, then fill the members and start the parts, and
 * ask for the shared schema lock last. A failure after the workspace is bound goes through Unbind,
 * which sets the ID back to -1. That ID is the mark of a live dataset: Check in the header refuses
 * a call while it is negative.
 */
#include "fieldstore/survey_dataset.h"

#include "fieldstore/dataset/open_datasets.h"
#include "fieldstore/tables/closed_datasets.h"
#include "fieldstore/tables/rows.h"
#include "fieldstore/tables/spatial_values.h"
#include "fieldstore/tables/system_tables.h"
#include "fieldstore/tables/table_names.h"

namespace fieldstore {

HRESULT SurveyDataset::Open(IHostWorkspace* workspace, IHostRow* datasetRow) {
  int32_t id = -1;
  RETURN_IF_FAILED(ReadInteger(datasetRow, SurveyDatasetsField::ID, &id));
  if (id < 0) return E_UNEXPECTED;
  // The release is checked first with -1, the value for no dataset, and then for this one. No
  // member has changed yet, so a failure can simply return.
  RETURN_IF_FAILED(CheckRelease(workspace, -1));
  RETURN_IF_FAILED(CheckRelease(workspace, id));
  QualifiedName name;
  RETURN_IF_FAILED(ReadText(datasetRow, SurveyDatasetsField::Owner, &name.owner));
  RETURN_IF_FAILED(ReadText(datasetRow, SurveyDatasetsField::DBName, &name.database));
  RETURN_IF_FAILED(ReadText(datasetRow, SurveyDatasetsField::Name, &name.name));
  if (!DatasetTablesExist(workspace, name.database, name.owner, id)) return E_SDB_NOACCESS;

  RETURN_IF_FAILED(ReadExtent(datasetRow, SurveyDatasetsField::MinX, &extent_));
  RETURN_IF_FAILED(ReadSpatialReference(datasetRow, SurveyDatasetsField::SpatialRef, &spatialReference_));
  // The parts reach the workspace, the prefix and the ID through the dataset, so these are set
  // before the schemas and loads that follow.
  workspace_ = com::Ref(workspace);
  tablePrefix_ = GetDatasetTablePrefix(workspace, name.database, name.owner, id);
  name_ = std::move(name);
  id_ = id;
  HRESULT result = InitSchemas(id);
  // Each step runs only if the ones before it succeeded, so the first failure is the one returned.
  if (SUCCEEDED(result)) result = registries_.Load();
  if (SUCCEEDED(result)) result = graph_.Init(&internal_);
  if (SUCCEEDED(result)) result = surveyExtensions_.Load();
  if (FAILED(result)) {
    Unbind();
    return result;
  }
  ChangeSchemaLock(hostSchemaLockShared);
  return S_OK;
}

HRESULT SurveyDataset::Create(IHostWorkspace* workspace, const QualifiedName& name,
                              IHostSpatialReference* spatialReference, IHostEnvelope* extent,
                              IHostFields* surveyFields, std::u16string_view keyword) {
  if (!spatialReference) return E_SDB_INVALIDSPATIALREF;
  if (IsEmptyExtent(extent)) return E_SDB_INVALIDEXTENT;
  if (!IsValidTableName(workspace, name.name)) return E_SDB_INVALIDOBJECTNAME;
  VARIANT_BOOL caseSensitive = VARIANT_FALSE;
  // A workspace without IHostSqlSyntax leaves the flag at VARIANT_FALSE, and the names are then
  // compared without regard to case.
  if (const auto syntax = com::Query<IHostSqlSyntax>(workspace)) syntax->get_IdentifierCase(&caseSensitive);
  if (!NamesEqual(GetConnectionDatabase(workspace), name.database, caseSensitive) ||
      !NamesEqual(GetConnectionUser(workspace), name.owner, caseSensitive))
    return E_SDB_INVALIDOBJECTNAME;

  RETURN_IF_FAILED(CloneOf(spatialReference, &spatialReference_));
  // The extent is copied against the clone, not the caller's object, so the clone has to be made
  // first.
  RETURN_IF_FAILED(CopyExtent(extent, spatialReference_, &extent_));
  workspace_ = com::Ref(workspace);
  name_ = name;

  // All or nothing. Inside the transaction of somebody else what was made is removed by hand.
  VARIANT_BOOL started = VARIANT_FALSE;
  HRESULT result = internal_.BeginEditOperation(&started);
  int32_t id = -1;
  if (SUCCEEDED(result)) {
    result = com::Guard([&] { return CreateStorage(surveyFields, keyword, &id); });
    if (SUCCEEDED(result)) result = internal_.EndEditOperation(started);
    // This also covers a failed EndEditOperation. Aborting is right only for an operation that
    // this call started.
    if (FAILED(result) && started) {
      internal_.AbortEditOperation(started);
    } else if (FAILED(result)) {
      // The ID is still -1 if CreateStorage failed before setting it; RemoveDatasetStorage takes
      // that as a dataset without an ID yet.
      RemoveDatasetStorage(id);
    }
  }
  if (SUCCEEDED(result)) {
    id_ = id;
    result = graph_.Init(&internal_);
  }
  if (FAILED(result)) {
    Unbind();
    return result;
  }
  ChangeSchemaLock(hostSchemaLockShared);
  return S_OK;
}

HRESULT SurveyDataset::InitSchemas(int32_t datasetID) {
  IHostTable* const fieldSpecs = internal_.GetSystemTable(table::FieldSpecs);
  // Folders are set up with dataset ID 0 and surveys with the real one: for dataset 12 the two
  // calls get 0 and 12. Both use the same field specs.
  RETURN_IF_FAILED(folderSchema_.Init(this, SchemaKind::kFolders, voskSurveySOAny, 0,
                                      internal_.GetSystemTable(table::SurveyFolders), fieldSpecs));
  return surveySchema_.Init(this, SchemaKind::kSurveys, voskSurveySOAny, datasetID,
                            internal_.GetSystemTable(table::Surveys), fieldSpecs);
}

// Drops the ID, the schemas and the table references, but keeps the workspace, name, extent and
// spatial reference.
void SurveyDataset::Unbind() {
  id_ = -1;
  folderSchema_.Reset();
  surveySchema_.Reset();
  for (com::Ref<IHostTable>& hostTable : tables_) hostTable.Reset();
}

void SurveyDataset::FinalRelease() {
  open_datasets::Forget(this);
  internal_.ClearUniqueIDs();
  internal_.ClearTimeTags();
  ChangeSchemaLock(hostSchemaLockShared);
}

void* SurveyDataset::FindFace(const GUID& iid) {
  void* found = nullptr;
  // The fold over || stops at the first part that returns a pointer. If registries_ gives null and
  // internal_ finds the interface, editSession_ and the rest aren't asked; if none finds it, null
  // is returned.
  auto ask = [&](auto&... parts) { (void)((found = parts.Find(iid)) || ...); };
  ask(registries_, internal_, editSession_, containers_, surveyExtensions_, deferredUpdates_, linkCache_,
      classRelations_, versioning_, metadata_);
  return found;
}

bool SurveyDataset::Answers(const GUID& iid) {
  // The two registration interfaces are admitted only when the workspace is versioned; other IDs
  // pass without a query.
  return (iid != IHostVersionRegistration::iid && iid != IHostVersionRegistration2::iid) ||
         com::Query<IHostVersionedWorkspace>(workspace_);
}

}  // namespace fieldstore

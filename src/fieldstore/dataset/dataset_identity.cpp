// The dataset as the host sees it.
#include <cmath>

#include "com/answer.h"
#include "common/errors.h"
#include "common/identifiers.h"
#include "common/objects/survey_search.h"
#include "fieldstore/dataset/open_datasets.h"
#include "fieldstore/names/name_lists.h"
#include "fieldstore/resource_ids.h"
#include "fieldstore/survey_dataset.h"
#include "fieldstore/surveys/dataset_lists.h"
#include "fieldstore/surveys/survey_folder.h"
#include "fieldstore/tables/closed_datasets.h"
#include "fieldstore/tables/rows.h"
#include "fieldstore/tables/spatial_values.h"
#include "fieldstore/tables/system_tables.h"
#include "fieldstore/tables/table_names.h"

namespace fieldstore {

// The qualified name is built anew from name_ on each call, so a Rename shows at once.
HRESULT SurveyDataset::GetName(BSTR* Name) {
  return com::Guard([&] { return com::CopyText(QualifyTableName(workspace_, name_, false), Name); });
}

// The result is cleared before anything can fail, so a caller never finds an old pointer in it
// after an error. The name is made from the qualified text of GetName, which needs the workspace.
HRESULT SurveyDataset::GetFullName(IHostName** FullName) {
  if (!FullName) return E_POINTER;
  *FullName = nullptr;
  if (!workspace_) return E_UNEXPECTED;
  com::String text;
  com::Ref<IHostName> name;
  RETURN_IF_FAILED(GetName(text.Out()));
  RETURN_IF_FAILED(com::Guard([&] { return MakeSurveyDatasetName(workspace_, text, &name); }));
  return name.CopyTo(FullName);
}

HRESULT SurveyDataset::GetBrowseName(BSTR* BrowseName) { return com::CopyText(browseName_, BrowseName); }

// Changes the member alone and writes no table. With a negative id_ the text stays as it was.
HRESULT SurveyDataset::SetBrowseName(BSTR BrowseName) {
  return com::Guard([&] {
    if (id_ >= 0) browseName_ = com::View(BrowseName);
  });
}

HRESULT SurveyDataset::GetDatasetType(HostDatasetType* Type) {
  return com::Answer(hostDatasetSurveyContainer, Type);
}

HRESULT SurveyDataset::GetCategory(BSTR* Category) {
  return com::Guard(
      [&] { return com::CopyText(FormatWorkspaceMessage(workspace_, IDS_SURVEY_DATASET), Category); });
}

// ---- what it contains

HRESULT SurveyDataset::GetSubsets(IHostEnumDataset** Subsets) {
  // Has to come before the next line, which writes through the pointer.
  RETURN_IF_FAILED(Check(Subsets));
  *Subsets = nullptr;
  return com::Guard([&]() -> HRESULT {
    // Surveys are listed first, folders after them. The list is complete before it is handed out,
    // so a failure halfway leaves *Subsets null instead of giving a partial enumeration.
    DatasetList items;
    com::Ref<IEnumSurvey> surveys;
    com::Ref<IEnumSurveyFolder> folders;
    RETURN_IF_FAILED(containers_.get_Surveys(surveys.Out()));
    RETURN_IF_FAILED(AppendDatasets<ISurvey>(surveys.get(), &items));
    RETURN_IF_FAILED(containers_.get_SurveyFolders(folders.Out()));
    RETURN_IF_FAILED(AppendDatasets<ISurveyFolder>(folders.get(), &items));
    return HandOutDatasets(std::move(items), Subsets);
  });
}

HRESULT SurveyDataset::GetWorkspace(IHostWorkspace** Workspace) {
  if (id_ < 0) return E_SDB_OBJECTDELETED;
  return workspace_.CopyTo(Workspace);
}

HRESULT SurveyDataset::GetPropertySet(IHostPropertySet** PropertySet) {
  if (id_ < 0) return E_SDB_OBJECTDELETED;
  // A dataset has no properties to offer, so what is copied is an empty reference.
  return com::Ref<IHostPropertySet>().CopyTo(PropertySet);
}

// The reference has the extent for its domain.
HRESULT SurveyDataset::get_SpatialReference(IHostSpatialReference** Reference) {
  RETURN_IF_FAILED(Check(Reference));
  *Reference = nullptr;
  if (!spatialReference_) return S_OK;
  com::Ref<IHostSpatialReference> reference;
  // The domain is set on a clone. Setting it on spatialReference_ would change the dataset's own
  // reference for everyone who shares it.
  RETURN_IF_FAILED(CloneOf(spatialReference_.get(), &reference));
  if (!IsEmptyExtent(extent_)) {
    double xMin, yMin, xMax, yMax, zMin, zMax;
    RETURN_IF_FAILED(extent_->QueryCoords(&xMin, &yMin, &xMax, &yMax));
    // The order differs from QueryCoords, which gives the lower corner and then the upper one. For
    // an extent from (0, 5) to (10, 20) the call gets 0, 10, 5, 20.
    RETURN_IF_FAILED(reference->SetDomain(xMin, xMax, yMin, yMax));
    RETURN_IF_FAILED(extent_->get_ZMin(&zMin));
    RETURN_IF_FAILED(extent_->get_ZMax(&zMax));
    // An extent without heights has NaN for its Z limits. The Z domain is set if both are numbers,
    // else the clone keeps the one it has.
    if (!std::isnan(zMin) && !std::isnan(zMax)) RETURN_IF_FAILED(reference->SetZDomain(zMin, zMax));
  }
  return reference.CopyTo(Reference);
}

HRESULT SurveyDataset::get_Extent(IHostEnvelope** Extent) {
  RETURN_IF_FAILED(Check(Extent));
  com::Ref<IHostEnvelope> extent;
  // The caller gets a clone, so changing it leaves extent_ alone.
  RETURN_IF_FAILED(CloneOf(extent_.get(), &extent));
  return extent.CopyTo(Extent);
}

// ---- changes

HRESULT SurveyDataset::CanCopy(VARIANT_BOOL* CanCopy) {
  RETURN_IF_FAILED(Check(CanCopy));
  *CanCopy = VARIANT_FALSE;
  return S_OK;
}

HRESULT SurveyDataset::Copy(BSTR, IHostWorkspace*, IHostDataset**) {
  // Agrees with CanCopy, which answers no for a dataset that still exists.
  return id_ < 0 ? E_SDB_OBJECTDELETED : E_FAIL;
}

// Says yes without looking at edit sessions or locks. Delete tests those itself and may still
// refuse.
HRESULT SurveyDataset::CanDelete(VARIANT_BOOL* CanDelete) {
  RETURN_IF_FAILED(Check(CanDelete));
  *CanDelete = VARIANT_TRUE;
  return S_OK;
}

HRESULT SurveyDataset::CanRename(VARIANT_BOOL* CanRename) { return CanDelete(CanRename); }

// Works in two stages. First the storage goes, under an exclusive schema lock and in one edit
// operation. Once that has succeeded, the objects in memory are cut off from the dataset. While
// the workspace is being edited, nothing happens and the result is S_FALSE, which SUCCEEDED
// accepts, so callers must compare with S_OK.
HRESULT SurveyDataset::Delete() {
  VARIANT_BOOL editing = VARIANT_FALSE, surveysFree = VARIANT_FALSE;
  RETURN_IF_FAILED(editSession_.IsBeingEdited(&editing));
  if (editing) return S_FALSE;
  // Taken before the surveys are checked, so that the check and the deletion both run under the
  // lock.
  RETURN_IF_FAILED(ChangeSchemaLock(hostSchemaLockExclusive));
  HRESULT result = internal_.AllSurveysFree(&surveysFree);
  if (SUCCEEDED(result)) result = surveysFree ? com::Guard([&] { return DeleteStorage(); }) : E_FAIL;
  if (FAILED(result)) {
    // Nothing has been detached yet, so after going back to the shared lock the dataset can be
    // used as before.
    ChangeSchemaLock(hostSchemaLockShared);
    return result;
  }
  const int32_t id = id_;
  // Detaching the open objects may release the last outside references to this dataset. Holding
  // one here keeps the members valid until the end of the method.
  const com::Ref<SurveyDataset> self(this);
  for (const com::Ref<IUnknown>& open : registries_.OpenObjects()) {
    if (const auto surveyClass = open.As<ISurveyClassInternal>()) surveyClass->Detach();
    if (const auto survey = open.As<ISurveyInternal>()) survey->Detach();
    // The interface has no Detach, hence the cast. It relies on each ISurveyFolder among the open
    // objects being a SurveyFolder.
    if (open.As<ISurveyFolder>()) static_cast<SurveyFolder*>(open.As<ISurveyFolder>().get())->Detach();
  }
  // Comes after the loop, which needs the registries to find the open objects.
  registries_.Clear();
  // The workspace asked for them while the tables went.
  if (const auto relations = FindExtensionInternal()) relations->RemoveDatasetRelations(id);
  open_datasets::Forget(this);
  Unbind();
  return S_OK;
}

// Runs as one edit operation, each step only if those before it succeeded. If the caller already
// has a transaction open, started stays false. Then neither the end nor the abort below touches
// it, and its owner decides what becomes of the changes.
HRESULT SurveyDataset::DeleteStorage() {
  VARIANT_BOOL started = VARIANT_FALSE;
  RETURN_IF_FAILED(internal_.BeginEditOperation(&started));
  internal_.ClearUniqueIDs();
  internal_.ClearTimeTags();
  const auto relations = FindExtensionInternal();
  HRESULT result = relations ? relations->RemoveDatasetRelations(id_) : S_OK;
  // The class tables are found through the containers, so they go while the dataset's own storage
  // still exists.
  if (SUCCEEDED(result)) result = DeleteClassTables();
  if (SUCCEEDED(result)) result = RemoveDatasetStorage(id_);
  if (SUCCEEDED(result)) result = internal_.EndEditOperation(started);
  // Also reached when the commit itself fails.
  if (FAILED(result)) internal_.AbortEditOperation(started);
  return result;
}

HRESULT SurveyDataset::DeleteClassTables() {
  return common::ForEachClass(&containers_, voskSurveySOAny, [](const com::Ref<ISurveyClass>& surveyClass) {
    // Deleting the table needs the internal interface. A class without it counts as an error
    // instead of leaving its table behind unnoticed.
    const com::Ref<ISurveyClassInternal> internal = surveyClass.As<ISurveyClassInternal>();
    return internal ? internal->DeleteClassTable() : E_UNEXPECTED;
  });
}

HRESULT SurveyDataset::Rename(BSTR Name) {
  if (id_ < 0) return E_SDB_OBJECTDELETED;
  return com::Guard([&]() -> HRESULT {
    const std::u16string_view typed = com::View(Name);
    // If nothing stood in front of the name, the parsed name equals the typed text and the test of
    // owner and database is skipped. With the owner "gis", a prefix that parses to "gis" passes
    // and one that parses to "other" is refused.
    QualifiedName renamed = ParseQualifiedTableName(workspace_, typed, false);
    const std::u16string name = renamed.name;
    if (!IsValidTableName(workspace_, name)) return E_INVALIDARG;
    // In front of the name may stand where the dataset is already. Else a dot is just a wrong character.
    if (name != typed && (renamed.owner.empty() || !NamesEqual(renamed.owner, name_.owner) ||
                          (!renamed.database.empty() && !NamesEqual(renamed.database, name_.database))))
      return E_INVALIDARG;
    // Database and owner come from the present name, so a rename can't move the dataset.
    renamed = {name_.database, name_.owner, name};
    com::Ref<IHostRow> other;
    // Starts as the dataset's own ID, so that finding no row means no conflict. For dataset 7, no
    // row leaves 7, its own row reads 7, and both pass. A row with ID 9 gives the duplicate error.
    int32_t otherID = id_;
    RETURN_IF_FAILED(FindSurveyDatasetRow(workspace_, renamed, &other));
    if (other) RETURN_IF_FAILED(ReadInteger(other, SurveyDatasetsField::ID, &otherID));
    if (otherID != id_) return E_SDB_DUPLICATEOBJECTNAME;
    RETURN_IF_FAILED(ChangeSchemaLock(hostSchemaLockExclusive));
    // The result is kept instead of returned at once, so the shared lock comes back after a
    // failure too. name_ follows only when the row has been written, which keeps memory and table
    // alike.
    const HRESULT result = WriteDatasetValue(SurveyDatasetsField::Name, com::Variant(name));
    ChangeSchemaLock(hostSchemaLockShared);
    if (SUCCEEDED(result)) name_.name = name;
    return result;
  });
}

// ---- locks

HRESULT SurveyDataset::ChangeSchemaLock(int32_t Lock) {
  if (id_ < 0) return E_SDB_OBJECTDELETED;
  const auto surveys = com::Query<IHostSchemaLock>(internal_.GetSystemTable(table::Surveys));
  const HRESULT result = surveys ? surveys->ChangeSchemaLock(Lock) : E_UNEXPECTED;
  if (SUCCEEDED(result) || Lock != hostSchemaLockExclusive) return result;
  return common::ReportErrorWithProgID(result, GUID_NULL, ISurveyDataset::iid, IDS_DATASET_IN_USE);
}

HRESULT SurveyDataset::PutOption(int32_t Option) {
  if (id_ < 0) return E_SDB_OBJECTDELETED;
  // The same table as in ChangeSchemaLock, so that the option applies to the lock taken there.
  const auto surveys = com::Query<IHostSchemaLock>(internal_.GetSystemTable(table::Surveys));
  return surveys ? surveys->PutOption(Option) : E_UNEXPECTED;
}

// Null covers each way of not getting the extension: a workspace without extensions, no
// identifier, nothing found, or the wrong interface. Delete and DeleteStorage take null to mean
// that there are no relations to remove.
com::Ref<ISurveyDatasetExtensionInternal> SurveyDataset::FindExtensionInternal() {
  const auto extensions = com::Query<IHostWorkspaceExtensions>(workspace_);
  com::Ref<IHostIdentifier> clsid;
  com::Ref<IUnknown> extension;
  if (!extensions || FAILED(common::CreateUID(CLSID_SurveyDatasetExtension, &clsid)) ||
      FAILED(extensions->FindExtension(clsid, extension.Out())))
    return nullptr;
  return extension.As<ISurveyDatasetExtensionInternal>();
}

}  // namespace fieldstore

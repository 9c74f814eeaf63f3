/*
 * Creates, names, moves, lists and deletes one folder in a tree, stored as a row that holds the ID
 * of its parent. `InitFromRow` or `InitNew` gives the object its dataset, name and ID; a negative
 * ID later means that it is deleted. New surveys and folders are made by the dataset's registries,
 * under this folder's ID. Deleting checks the whole tree below before it touches anything, then
 * deletes the contents, then the row if nothing refers to it any more, and detaches the object
 * last.
 */
#include "fieldstore/surveys/survey_folder.h"

#include "com/answer.h"
#include "common/editing/edit_bracket.h"
#include "common/errors.h"
#include "common/sql.h"
#include "fieldstore/resource_ids.h"
#include "fieldstore/surveys/dataset_lists.h"
#include "fieldstore/tables/rows.h"
#include "fieldstore/tables/system_tables.h"

namespace fieldstore {

// Paths are made of names with backslashes between them.
HRESULT SurveyFolder::CheckName(std::u16string_view name) {
  RETURN_IF_FAILED(TreeItem::CheckName(name));
  // Otherwise a folder "north\2020" would read like a folder "2020" in "north".
  if (name.find(u'\\') == name.npos) return S_OK;
  return common::ReportErrorWithProgID(E_SDB_INVALIDOBJECTNAME, GUID_NULL, ISurveyFolder::iid,
                                       IDS_NAME_WITH_BACKSLASH);
}

// ---- life

HRESULT SurveyFolder::InitFromRow(SurveyDataset* dataset, IHostRow* row) {
  int32_t id = 0;
  std::u16string name;
  RETURN_IF_FAILED(ReadInteger(row, voskSurveyFolderSFID, &id));
  RETURN_IF_FAILED(ReadText(row, voskSurveyFolderSFName, &name));
  // The members are set only after this test, so a row that can't be used leaves the object as it
  // was.
  if (id <= 0 || name.empty()) return E_UNEXPECTED;
  dataset_ = com::Ref(dataset);
  name_ = std::move(name);
  id_ = id;
  return S_OK;
}

HRESULT SurveyFolder::InitNew(SurveyDataset* dataset, std::u16string_view name, int32_t parent) {
  RETURN_IF_FAILED(CheckName(name));
  IHostTable* const folders = dataset->internal().GetSystemTable(table::SurveyFolders);
  if (!folders) return E_UNEXPECTED;
  com::Ref<IHostRowBuffer> row;
  int32_t id = 0;
  RETURN_IF_FAILED(folders->CreateRowBuffer(row.Out()));
  RETURN_IF_FAILED(PutText(row, voskSurveyFolderSFName, name));
  RETURN_IF_FAILED(PutInteger(row, voskSurveyFolderSFParentFolderID, parent));
  // The ID comes from the insertion, so the members are set after it; when it fails the object has
  // no identity.
  RETURN_IF_FAILED(InsertRowInEdit(dataset->workspace(), folders, row, &id));
  dataset_ = com::Ref(dataset);
  name_ = name;
  id_ = id;
  return S_OK;
}

void SurveyFolder::FinalRelease() { Detach(); }

// ---- as a dataset of the host

HRESULT SurveyFolder::GetDatasetType(HostDatasetType* Type) {
  return com::Answer(hostDatasetSurveyContainer, Type);
}

HRESULT SurveyFolder::GetSubsets(IHostEnumDataset** Subsets) {
  RETURN_IF_FAILED(Check(Subsets));
  *Subsets = nullptr;
  return com::Guard([&]() -> HRESULT {
    com::Ref<IEnumSurvey> surveys;
    com::Ref<IEnumSurveyFolder> folders;
    DatasetList list;
    // Surveys come before folders in the list, so `DeleteContents` removes the surveys directly in
    // here before it goes down into nested folders.
    RETURN_IF_FAILED(get_Surveys(surveys.Out()));
    RETURN_IF_FAILED(AppendDatasets<ISurvey>(surveys.get(), &list));
    RETURN_IF_FAILED(get_SurveyFolders(folders.Out()));
    RETURN_IF_FAILED(AppendDatasets<ISurveyFolder>(folders.get(), &list));
    return HandOutDatasets(std::move(list), Subsets);
  });
}

HRESULT SurveyFolder::CanDelete(VARIANT_BOOL* CanDelete) {
  RETURN_IF_FAILED(Check(CanDelete));
  *CanDelete = VARIANT_TRUE;
  return S_OK;
}

HRESULT SurveyFolder::Rename(BSTR Name) {
  if (id_ < 0) return E_SDB_OBJECTDELETED;
  RETURN_IF_FAILED(CheckName(com::View(Name)));
  RETURN_IF_FAILED(WriteValue(voskSurveyFolderSFName, com::Variant(com::View(Name))));
  // The name in memory follows the row, so a write that fails leaves both as they were.
  return com::Guard([&] { name_ = com::View(Name); });
}

// ---- deleting

namespace {

// Surveys that were deleted stay so for those who hold them, even when a later one fails and all is taken
// back.
HRESULT CheckSurveys(IHostDataset* folder) {
  com::Ref<IHostEnumDataset> contents;
  RETURN_IF_FAILED(folder->GetSubsets(contents.Out()));
  for (com::Ref<IHostDataset> item; contents->Next(item.Out()) == S_OK && item;) {
    VARIANT_BOOL deletable = VARIANT_FALSE;
    // A folder would say yes whatever it holds, so its contents are asked instead, down to the
    // last level.
    if (item.As<ISurveyFolder>()) {
      RETURN_IF_FAILED(CheckSurveys(item));
    } else if (FAILED(item->CanDelete(&deletable)) || !deletable) {
      // One survey that refuses, or can't answer, ends the search while everything is still there.
      return common::ReportErrorWithProgID(E_SDB_NOACCESS, GUID_NULL, ISurvey::iid, IDS_SURVEY_LOCKED);
    }
  }
  return S_OK;
}

}  // namespace

HRESULT SurveyFolder::Delete() {
  if (id_ < 0) return E_SDB_OBJECTDELETED;
  RETURN_IF_FAILED(CheckSurveys(this));
  const com::Ref<IHostWorkspaceEdit> edit = com::Query<IHostWorkspaceEdit>(dataset_->workspace());
  common::EditBracket bracket;
  // In a shared workspace each survey goes on its own: within a session it would only be hidden.
  if (!IsRemoteWorkspace(dataset_->workspace())) {
    RETURN_IF_FAILED(common::BeginWorkspaceEdit(edit, &bracket));
  }
  HRESULT result = com::Guard([&] { return DeleteContents(); });
  // Skipped when something in the folder couldn't be deleted: the row must outlive its contents.
  if (SUCCEEDED(result)) result = com::Guard([&] { return DeleteRowIfEmpty(); });
  RETURN_IF_FAILED(common::EndWorkspaceEdit(edit, bracket, result));
  // Only after the edit has ended well. After a failure the object keeps its ID, and `Delete` can
  // be called again.
  Detach();
  return S_OK;
}

// Nested folders run their own `Delete`, with its check and its edit inside this one's. The first
// failure ends the loop and goes back to the outermost folder.
HRESULT SurveyFolder::DeleteContents() {
  com::Ref<IHostEnumDataset> contents;
  RETURN_IF_FAILED(GetSubsets(contents.Out()));
  for (com::Ref<IHostDataset> item; contents->Next(item.Out()) == S_OK && item;)
    RETURN_IF_FAILED(item->Delete());
  return S_OK;
}

// Surveys that others use are only hidden. They keep their folder, and the folders above, to come back to.
HRESULT SurveyFolder::DeleteRowIfEmpty() {
  int32_t surveys = 0, folders = 0;
  // Counts rows, hidden surveys included. Of three surveys where one was only hidden, one row is
  // left: 1 + 0 > 0, and the folder's row stays. That is a success too.
  RETURN_IF_FAILED(CountRowsWhere(dataset_->internal().GetSystemTable(table::Surveys),
                                  sql::Equals(u"SDB_PFID", id_), &surveys));
  RETURN_IF_FAILED(CountRowsWhere(dataset_->internal().GetSystemTable(table::SurveyFolders),
                                  sql::Equals(u"PFID", id_), &folders));
  if (surveys + folders > 0) return S_OK;
  return DeleteRowsWhere(dataset_->internal().GetSystemTable(table::SurveyFolders),
                         sql::Equals(u"ObjectID", id_));
}

// Whether all its surveys are.
HRESULT SurveyFolder::IsDeleted(VARIANT_BOOL* IsDeleted) {
  // Compares the rows of surveys in the folder with the number that the registries count. Two rows
  // and a count of 0, without nested folders, give true. An empty folder isn't deleted, as it has
  // no rows, and neither is one with a folder in it.
  if (!IsDeleted) return E_POINTER;
  *IsDeleted = VARIANT_FALSE;
  if (!dataset_) return E_UNEXPECTED;
  int32_t folders = 0, surveys = 0, existing = 0;
  RETURN_IF_FAILED(dataset_->registries().FolderCount(id_, &folders));
  RETURN_IF_FAILED(CountRowsWhere(dataset_->internal().GetSystemTable(table::Surveys),
                                  sql::Equals(u"SDB_PFID", id_), &surveys));
  RETURN_IF_FAILED(dataset_->registries().SurveyCount(id_, &existing));
  if (folders == 0 && surveys > 0 && existing == 0) *IsDeleted = VARIANT_TRUE;
  return S_OK;
}

// ---- where it belongs

HRESULT SurveyFolder::putref_ParentFolder(ISurveyFolder* ParentFolder) {
  if (id_ < 0) return E_SDB_OBJECTDELETED;
  int32_t current = -1, parent = -1;
  RETURN_IF_FAILED(ParentID(ParentFolder, &parent));
  RETURN_IF_FAILED(get_ParentFolderID(&current));
  // Nothing is written when the folder is there already.
  if (parent == current) return S_OK;
  // Folders stay a tree.
  for (com::Ref<ISurveyFolder> above(ParentFolder); above;) {
    // Goes up from the new parent. When A holds B and B holds C, moving A into C meets C, B, then
    // A itself, and is refused. Comparing pointers is enough because an open folder has one live
    // object. A null parent skips the loop.
    if (above.get() == this) return E_INVALIDARG;
    com::Ref<ISurveyFolder> next;
    RETURN_IF_FAILED(above->get_ParentFolder(next.Out()));
    above = std::move(next);
  }
  return WriteValue(voskSurveyFolderSFParentFolderID, com::Variant(parent));
}

// ---- what it contains: the dataset's, with this folder above

HRESULT SurveyFolder::Open(const void* out, DatasetRegistries** registries, int32_t* id) {
  // Must come first, before `dataset_` is used. The registries then work with this folder's ID as
  // the parent.
  RETURN_IF_FAILED(Check(out));
  *registries = &dataset_->registries();
  *id = id_;
  return S_OK;
}

HRESULT SurveyFolder::CreateSurvey(BSTR Name, IHostSpatialReference* SpatialReference, IHostEnvelope* Extent,
                                   ISurvey** Survey) {
  // An error left from an earlier call would otherwise be taken for one of this call.
  com::SetErrorInfo(nullptr);
  if (Survey) *Survey = nullptr;
  if (id_ < 0) return ReportMissingFolder();
  com::Ref<ISurvey> survey;
  // A missing `Survey` isn't returned at once but becomes a result, so that it is reported like
  // other failures to create one.
  const HRESULT result = Survey ? dataset_->registries().CreateSurveyRecord(id_, com::View(Name),
                                                                            SpatialReference, Extent, &survey)
                                : E_POINTER;
  if (result == E_SDB_OBJECTDELETED) return result;  // this folder, which is told already
  return FAILED(result) ? ReportSurveyCreation(result) : survey.CopyTo(Survey);
}

HRESULT SurveyFolder::CreateSurveyFolder(BSTR Name, ISurveyFolder** Folder) {
  RETURN_IF_FAILED(Check(Folder));
  *Folder = nullptr;
  com::Ref<ISurveyFolder> folder;
  RETURN_IF_FAILED(dataset_->registries().CreateFolder(id_, com::View(Name), &folder));
  return folder.CopyTo(Folder);
}

HRESULT SurveyFolder::get_SystemFields(IHostFields** SystemFields) {
  RETURN_IF_FAILED(Check(SystemFields));
  return dataset_->folderSchema().get_SystemFields(SystemFields);
}

HRESULT SurveyFolder::FindSystemField(int32_t Field, int32_t* Index) {
  RETURN_IF_FAILED(Check(Index));
  return dataset_->folderSchema().FindSystemField(Field, Index);
}

HRESULT SurveyFolder::get_SurveySchema(ISchema** SurveySchema) {
  if (id_ < 0) return E_SDB_OBJECTDELETED;
  return dataset_->containers().get_SurveySchema(SurveySchema);
}

// Extensions belong to the dataset, so one that is registered through a folder counts for surveys
// outside it as well.
HRESULT SurveyFolder::RegisterSurveyExtension(IHostIdentifier* ExtClsid) {
  if (id_ < 0) return E_SDB_OBJECTDELETED;
  return dataset_->containers().RegisterSurveyExtension(ExtClsid);
}

HRESULT SurveyFolder::UnRegisterSurveyExtension(IHostIdentifier* ExtClsid) {
  if (id_ < 0) return E_SDB_OBJECTDELETED;
  return dataset_->containers().UnRegisterSurveyExtension(ExtClsid);
}

}  // namespace fieldstore

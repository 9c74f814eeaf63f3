/*
 * Carries out what the catalog asks of a survey folder, which can be live or marked as deleted
 * when it holds nothing but hidden surveys. The mark sits on the folder's name: Pictures() reads
 * it, while Refresh() and AddChild() bring it up to date. Delete() first has the surveys deleted
 * as a batch, unless another selected entry has done so, and then removes the folder itself.
 */
#include "treehost/surveys/folder_entry.h"

#include "common/errors.h"
#include "idl/fieldpages.h"
#include "idl/sheetbox.h"

namespace treehost {

com::Ref<ISurveyFolderName> FolderEntry::FolderName() {
  com::Ref<IHostDatasetName> name;
  get_DatasetName(name.Out());
  return name.As<ISurveyFolderName>();
}

HRESULT FolderEntry::ReadChildren(host::CatalogObjects* children) {
  com::Ref<IHostEnumDatasetName> surveys, folders;
  const auto name = FolderName();
  // Without a folder name there is nothing to list, which is no failure.
  if (!name) return S_OK;
  RETURN_IF_FAILED(name->get_SurveyNames(VARIANT_TRUE, surveys.Out()));
  RETURN_IF_FAILED(name->get_SurveyFolderNames(folders.Out()));
  RETURN_IF_FAILED(AppendSurveys(surveys, children));
  return AppendFolders(folders, children);
}

com::Ref<ISurveyDataset> FolderEntry::Dataset() {
  com::Ref<ISurveyDataset> dataset;
  if (const auto folder = Folder()) folder->get_SurveyDataset(dataset.Out());
  return dataset;
}

host::EntryPictures FolderEntry::Pictures() {
  VARIANT_BOOL deleted = VARIANT_FALSE;
  const auto name = FolderName();
  // A mark that can't be read counts as not deleted.
  if (!name || FAILED(name->get_IsDeleted(&deleted)) || !deleted) return kPictures;
  return {IDB_FOLDER_HIDDEN, IDB_FOLDER_HIDDEN_OPEN, IDB_FOLDER_HIDDEN_LARGE, IDB_FOLDER_OPEN_LARGE};
}

// What has moved in or out may have been the only live survey.
HRESULT FolderEntry::Refresh() {
  // Comes before the base class, so that the mark is settled when the children are read anew.
  UpdateFolder(Entry(), catalog());
  return SurveyContainerEntry::Refresh();
}

// With something live in it, the folder is no deleted one any more.
HRESULT FolderEntry::AddChild(IHostCatalogObject* Object, IHostCatalogObject** Child) {
  RETURN_IF_FAILED(SurveyContainerEntry::AddChild(Object, Child));
  // If another entry came back in place of the given one, the mark is left alone.
  if (!com::SameObject(Object, *Child)) return S_OK;
  if (const auto name = FolderName()) name->put_IsDeleted(VARIANT_FALSE);
  AnnounceChange();
  return S_OK;
}

HRESULT FolderEntry::Rename(BSTR NewName) {
  VARIANT_BOOL can = VARIANT_FALSE;
  RETURN_IF_FAILED(Open());
  RETURN_IF_FAILED(CanEdit(object()));
  RETURN_IF_FAILED(object()->CanRename(&can));
  if (!can) return E_FAIL;
  const HRESULT result = RenameTo(NewName);
  if (result != E_INVALIDARG && result != E_SDB_DUPLICATEOBJECTNAME) return result;
  // Both codes are reported as a name that is taken, and the caller gets the catalog's own code
  // for it.
  return common::ReportErrorWithProgID(E_TREEHOST_OBJECTALREADYEXISTS, GUID_NULL, IGxSurveyFolder::iid,
                                       IDS_FOLDER_EXISTS);
}

// Its surveys have gone by then; those that others use have only been hidden, and keep their folder.
HRESULT FolderEntry::Delete() {
  // It has gone already, with a folder above it.
  if (!Attached()) return S_FALSE;
  VARIANT_BOOL can = VARIANT_FALSE;
  RETURN_IF_FAILED(Open());
  // An outcome means that an entry asked earlier has run the batch with this folder in it.
  if (!outcome_) {
    RETURN_IF_FAILED(CanEdit(object()));
    RETURN_IF_FAILED(object()->CanDelete(&can));
    if (!can) return E_FAIL;
    RETURN_IF_FAILED(DeleteSurveysOf(Entry(), catalog()));
  }
  // Good for one deletion. DeleteSurveysOf() stamps this folder, too, and a mark left behind would
  // make a later Delete() skip the surveys.
  outcome_.reset();
  const HRESULT result = object()->Delete();
  if (FAILED(result)) {
    Refresh();
    return ExplainRefusal(result, Entry());
  }
  // Both are needed for UpdateFolder() at the end, when the entry may have left the tree.
  const com::Ref<IHostCatalogObject> above = parent();
  const com::Ref<IHostCatalog> tree = catalog();
  Disconnect();
  // Opens the folder again: if that still works, hidden surveys have kept it.
  const bool stays = static_cast<bool>(Folder());
  if (stays) {
    Refresh();
  } else {
    RETURN_IF_FAILED(LeaveParent());
  }
  // The folder above may have lost its last live content. A dataset there is passed over.
  UpdateFolder(above, tree);
  return stays ? S_FALSE : S_OK;
}

HRESULT FolderEntry::EditProperties(int32_t ParentWindow) {
  com::Ref<IPropertyDlg> sheet;
  VARIANT_BOOL ok = VARIANT_FALSE;
  RETURN_IF_FAILED(Open());
  RETURN_IF_FAILED(com::CreateObject(CLSID_PropertyDlg, &sheet));
  RETURN_IF_FAILED(sheet->AddObject(object()));
  RETURN_IF_FAILED(sheet->AppendPage(CLSID_SurveyFolderGeneralPP, VARIANT_TRUE));
  RETURN_IF_FAILED(sheet->DoModal(voskSurveyPropertyDlgTabbed, ParentWindow,
                                  com::String(os::Text(IDS_FOLDER_PROPERTIES)).get(),
                                  voskSurveyDlgStartupCenterScreen, 0, 0, &ok));
  // The one page is read-only, but OK still reads the folder anew.
  return ok ? Refresh() : S_OK;
}

}  // namespace treehost

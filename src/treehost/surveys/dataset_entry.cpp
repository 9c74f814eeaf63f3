/*
 * Carries out what the catalog asks of a survey dataset: listing its surveys and folders,
 * renaming, deleting and showing its property sheet. Rename() and Delete() open the dataset first
 * and then ask both CanEdit() and the dataset itself before they touch it. EditProperties() finds
 * out whether the workspace and the schema can be changed, and hands ShowSheet() the answer as a
 * title that also fixes the pages.
 */
#include "treehost/surveys/dataset_entry.h"

#include "com/answer.h"
#include "common/categories.h"
#include "common/editing/edit_bracket.h"
#include "common/errors.h"
#include "common/packages/model_order.h"
#include "common/values/filled_text.h"
#include "idl/fieldpages.h"
#include "idl/sheetbox.h"
#include "ui/dialogs/property_page.h"

namespace treehost {

HRESULT DatasetEntry::get_HasChildren(VARIANT_BOOL* HasChildren) {
  // Loads the children to get the answer; a failure to load them counts as having none.
  const bool has = SUCCEEDED(LoadChildren()) && !children().empty();
  return com::Answer(has, HasChildren);
}

HRESULT DatasetEntry::ReadChildren(host::CatalogObjects* children) {
  com::Ref<IHostDatasetName> name;
  com::Ref<IHostEnumDatasetName> surveys, folders;
  get_DatasetName(name.Out());
  const auto dataset = name.As<ISurveyDatasetName>();
  // A name that is not a survey dataset's leaves the list empty and is no failure.
  if (!dataset) return S_OK;
  RETURN_IF_FAILED(dataset->get_SurveyNames(VARIANT_TRUE, surveys.Out()));
  RETURN_IF_FAILED(dataset->get_SurveyFolderNames(folders.Out()));
  RETURN_IF_FAILED(AppendSurveys(surveys, children));
  return AppendFolders(folders, children);
}

HRESULT DatasetEntry::get_DatasetExtension(IHostCatalogDatasetExtension** Extension) {
  if (!Extension) return E_POINTER;
  *Extension = nullptr;
  // The extension set on this entry comes first. Otherwise the parent is asked; without a parent
  // to ask, the caller gets S_OK and a null pointer.
  if (extension_) return extension_.CopyTo(Extension);
  const auto above = com::Query<IHostCatalogDatasetFacet>(parent());
  return above ? above->get_DatasetExtension(Extension) : S_OK;
}

HRESULT DatasetEntry::Rename(BSTR NewName) {
  com::String current;
  VARIANT_BOOL can = VARIANT_FALSE;
  RETURN_IF_FAILED(Open());
  RETURN_IF_FAILED(get_Name(current.Out()));
  // An unchanged name ends here, before permissions are asked, so it succeeds in a dataset that
  // can't be edited, too.
  if (current.view() == com::View(NewName)) return S_OK;
  RETURN_IF_FAILED(CanEdit(object()));
  RETURN_IF_FAILED(object()->CanRename(&can));
  if (!can) return E_FAIL;
  const HRESULT result = RenameTo(NewName);
  // Success and other failures pass through as they are; just these two get a text of their own.
  if (result != E_INVALIDARG && result != E_SDB_DUPLICATEOBJECTNAME) return result;
  return common::ReportErrorWithProgID(result, GUID_NULL, IGxSurveyDataset::iid,
                                       result == E_INVALIDARG ? IDS_BAD_DATASET_NAME : IDS_DATASET_EXISTS);
}

HRESULT DatasetEntry::Delete() {
  VARIANT_BOOL can = VARIANT_FALSE;
  if (!Attached()) return S_FALSE;
  RETURN_IF_FAILED(Open());
  RETURN_IF_FAILED(CanEdit(object()));
  RETURN_IF_FAILED(object()->CanDelete(&can));
  if (!can) return E_FAIL;
  // Holds the dataset for the call to Delete() below, which comes after the entry has let go of it
  // in Disconnect().
  const com::Ref<IHostDataset> dataset = object();
  Disconnect();
  ClearChildren();
  const HRESULT result = dataset->Delete();
  // Just S_OK takes the entry out of the tree. Another success code means that the dataset stays,
  // and becomes S_FALSE.
  if (result == S_OK) return LeaveParent();
  Refresh();  // it is still there
  return FAILED(result) ? ExplainRefusal(result, Entry()) : S_FALSE;
}

// The schema is the sheet's while it is open, so that packages can be added.
HRESULT DatasetEntry::EditProperties(int32_t ParentWindow) {
  com::Ref<IHostWorkspace> workspace;
  VARIANT_BOOL ok = VARIANT_FALSE;
  bool editable = false;
  RETURN_IF_FAILED(Open());
  object()->GetWorkspace(workspace.Out());
  const HRESULT edited = common::StartEditingWorkspace(workspace, &editable, os::ModuleResources(), 0, false);
  const auto schema = object().As<IHostSchemaLock>();
  // Editing the workspace is not enough: without the exclusive schema lock the sheet is shown
  // read-only.
  if (editable && schema && FAILED(schema->ChangeSchemaLock(hostSchemaLockExclusive))) editable = false;
  // A refused lock is no error of this call, since the sheet opens all the same.
  com::SetErrorInfo(nullptr);
  // Denied access goes before the rest. If editing started but the schema lock was refused,
  // `editable` is false by now and the title is IDS_IN_USE_TITLE.
  const int readOnly = edited == E_ACCESSDENIED ? IDS_READ_ONLY_TITLE : editable ? 0 : IDS_IN_USE_TITLE;
  const HRESULT result = ShowSheet(ParentWindow, readOnly, &ok);
  // Comes before `result` is looked at, so that a sheet that failed to open doesn't leave the
  // schema locked exclusively.
  if (schema) schema->ChangeSchemaLock(hostSchemaLockShared);
  RETURN_IF_FAILED(result);
  return ok ? Refresh() : S_OK;
}

HRESULT DatasetEntry::ShowSheet(int32_t window, int readOnly, VARIANT_BOOL* ok) {
  const VARIANT_BOOL fixed = readOnly ? VARIANT_TRUE : VARIANT_FALSE;
  com::Ref<IPropertyDlg> sheet;
  com::Ref<IHostDatasetName> name;
  com::Ref<ISurveyModelSet> models;
  RETURN_IF_FAILED(com::CreateObject(CLSID_PropertyDlg, &sheet));
  RETURN_IF_FAILED(com::CreateObject(CLSID_SurveyModelSet, &models));
  RETURN_IF_FAILED(get_DatasetName(name.Out()));
  for (const auto& model : common::InstalledModels()) models->Append(model);
  RETURN_IF_FAILED(sheet->AddObject(object()));
  RETURN_IF_FAILED(sheet->AddObject(name));
  RETURN_IF_FAILED(sheet->AddObject(models));
  // This page and the SR page are read-only whatever `readOnly` says; the others follow `fixed`.
  RETURN_IF_FAILED(sheet->AppendPage(CLSID_SurveyDatasetGeneralPP, VARIANT_TRUE));
  RETURN_IF_FAILED(sheet->AppendPage(CLSID_SurveyDatasetModelsPP, fixed));
  common::CategoryEnumerator pages(CATID_SurveyDatasetPages);
  com::Ref<IPropertyPage> page;
  // Results are ignored here: a registered page that can't be added doesn't keep the sheet from
  // opening.
  for (CLSID clsid; pages.Next(&page, &clsid);) sheet->AppendPage(clsid, fixed);
  RETURN_IF_FAILED(sheet->AppendPage(CLSID_SurveyDatasetSRPP, VARIANT_TRUE));
  RETURN_IF_FAILED(sheet->AppendPage(CLSID_SurveyDatasetFCLinkPP, fixed));
  std::u16string title = os::Text(IDS_DATASET_PROPERTIES);
  // The reason is a pattern that takes the plain title as its filling.
  if (readOnly) title = common::FilledText(readOnly, {title});
  return sheet->DoModal(voskSurveyPropertyDlgTabbed, window, com::String(title).get(),
                        voskSurveyDlgStartupCenterScreen, 0, 0, ok);
}

}  // namespace treehost

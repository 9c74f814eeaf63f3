/*
 * Declares the catalog entry of a survey folder. It builds on SurveyContainerEntry like the
 * dataset's entry, and adds IGxDeletionResult, through which a batch tells it that its surveys
 * have been dealt with before its own Delete() runs.
 */
#pragma once

#include "com/answer.h"
#include "treehost/surveys/survey_container.h"

namespace treehost {

// A folder of surveys in the catalog.
class FolderEntry final : public SurveyContainerEntry<FolderEntry, IGxSurveyFolder, IGxDeletionResult> {
 public:
  static constexpr CLSID kClass = CLSID_GxSurveyFolder;
  static constexpr host::EntryPictures kPictures = {IDB_FOLDER, IDB_FOLDER_OPEN, IDB_FOLDER_LARGE,
                                                    IDB_FOLDER_OPEN_LARGE};

  // A general yes that opens nothing; Rename() and Delete() ask the folder itself.
  HRESULT CanRename(VARIANT_BOOL* CanRename) override { return com::Answer(VARIANT_TRUE, CanRename); }
  HRESULT CanDelete(VARIANT_BOOL* CanDelete) override { return com::Answer(VARIANT_TRUE, CanDelete); }
  HRESULT CanCopy(VARIANT_BOOL* CanCopy) override { return com::Answer(VARIANT_TRUE, CanCopy); }
  HRESULT Rename(BSTR NewName) override;
  HRESULT Delete() override;
  HRESULT EditProperties(int32_t ParentWindow) override;
  HRESULT AddChild(IHostCatalogObject* Object, IHostCatalogObject** Child) override;
  HRESULT Refresh() override;

  // The reason is dropped: a folder's own deletion finds out by itself whether it works.
  HRESULT SetDeletionResult(int32_t Result, IErrorInfo*) override {
    outcome_ = Result;
    return S_OK;
  }

 private:
  HRESULT ReadChildren(host::CatalogObjects* children) override;
  // Found through the opened folder; null when that fails.
  com::Ref<ISurveyDataset> Dataset() override;
  com::Ref<ISurveyFolder> Folder() override { return Opened<ISurveyFolder>(); }
  host::EntryPictures Pictures() override;
  CLSID ContextMenuClass() override { return CLSID_GxSurveyFolderMenu; }
  CLSID NewMenuClass() override { return CLSID_GxSurveyFolderNewMenu; }
  com::Ref<ISurveyFolderName> FolderName();

  // Set between the batch and this folder's turn. Delete() looks at whether it is there, not at
  // its value.
  std::optional<int32_t> outcome_;
};

}  // namespace treehost

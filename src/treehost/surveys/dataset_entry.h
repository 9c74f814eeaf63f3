/*
 * Declares the catalog entry of a survey dataset, which gets pasting, child checks and renaming
 * from SurveyContainerEntry and supplies the hooks that these call. DatasetExtension creates such
 * entries and gives each one its name and itself as the extension.
 */
#pragma once

#include "com/answer.h"
#include "treehost/surveys/survey_container.h"

namespace treehost {

// A survey dataset in the catalog, below its workspace.
class DatasetEntry final
    : public SurveyContainerEntry<DatasetEntry, IGxSurveyDataset, IHostCatalogDatasetFacet> {
 public:
  static constexpr CLSID kClass = CLSID_GxSurveyDataset;
  // The same pictures serve for closed and open, unlike those of a folder.
  static constexpr host::EntryPictures kPictures = {IDB_DATASET, IDB_DATASET, IDB_DATASET_LARGE,
                                                    IDB_DATASET_LARGE};

  HRESULT get_HasChildren(VARIANT_BOOL* HasChildren) override;
  // Answers without opening the dataset; the real check waits until Rename(). CanDelete() does the
  // same for Delete().
  HRESULT CanRename(VARIANT_BOOL* CanRename) override { return com::Answer(VARIANT_TRUE, CanRename); }
  HRESULT CanDelete(VARIANT_BOOL* CanDelete) override { return com::Answer(VARIANT_TRUE, CanDelete); }
  HRESULT Rename(BSTR NewName) override;
  HRESULT Delete() override;
  HRESULT EditProperties(int32_t ParentWindow) override;

  HRESULT get_DatasetExtension(IHostCatalogDatasetExtension** Extension) override;
  HRESULT putref_DatasetExtension(IHostCatalogDatasetExtension* Extension) override {
    extension_ = Extension;
    return S_OK;
  }

 private:
  HRESULT ReadChildren(host::CatalogObjects* children) override;
  com::Ref<ISurveyDataset> Dataset() override { return Opened<ISurveyDataset>(); }
  // Null makes the dataset's top level the target when something is pasted.
  com::Ref<ISurveyFolder> Folder() override { return nullptr; }
  CLSID ContextMenuClass() override { return CLSID_GxSurveyDatasetMenu; }
  CLSID NewMenuClass() override { return CLSID_GxSurveyDatasetNewMenu; }
  // `readOnly`: a title that says why; 0: it can be changed.
  HRESULT ShowSheet(int32_t window, int readOnly, VARIANT_BOOL* ok);

  // May be null; get_DatasetExtension() then turns to the parent.
  com::Ref<IHostCatalogDatasetExtension> extension_;
};

}  // namespace treehost

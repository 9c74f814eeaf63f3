// A folder of surveys. Folders form a tree; the dataset keeps one live object for each open folder.
#pragma once

#include "fieldstore/surveys/item_container.h"
#include "fieldstore/surveys/tree_item.h"
#include "idl/host_metadata.h"

namespace fieldstore {

// Needs one successful `InitFromRow` or `InitNew` before other calls. The dataset, the name and
// the ID live in the base classes, which also supply calls such as `get_Surveys` and
// `get_ParentFolder`.
class SurveyFolder final
    : public ItemContainer<TreeItem<SurveyFolder, ISurveyFolder, ISurveyFolderContainer, ISurveyContainer,
                                    IHostMetadata, com::ReportsErrors<ISurveyFolder>>> {
 public:
  // Writes nothing. Fails when the ID isn't above 0 or the name is empty.
  HRESULT InitFromRow(SurveyDataset* dataset, IHostRow* row);
  // Inserts the row as well, so a failure after this leaves a folder in the table.
  HRESULT InitNew(SurveyDataset* dataset, std::u16string_view name, int32_t parent);
  void FinalRelease();

  // ISurveyFolder
  HRESULT GetDatasetType(HostDatasetType* Type) override;
  HRESULT GetSubsets(IHostEnumDataset** Subsets) override;
  HRESULT CanDelete(VARIANT_BOOL* CanDelete) override;
  HRESULT Delete() override;
  HRESULT Rename(BSTR Name) override;
  HRESULT putref_ParentFolder(ISurveyFolder* ParentFolder) override;
  HRESULT CreateSurvey(BSTR Name, IHostSpatialReference* SpatialReference, IHostEnvelope* Extent,
                       ISurvey** Survey) override;
  HRESULT CreateSurveyFolder(BSTR Name, ISurveyFolder** Folder) override;
  HRESULT IsDeleted(VARIANT_BOOL* IsDeleted) override;
  // ISurveyFolderContainer
  HRESULT get_SystemFields(IHostFields** SystemFields) override;
  HRESULT FindSystemField(int32_t Field, int32_t* Index) override;
  // ISurveyContainer
  HRESULT get_SurveySchema(ISchema** SurveySchema) override;
  HRESULT RegisterSurveyExtension(IHostIdentifier* ExtClsid) override;
  HRESULT UnRegisterSurveyExtension(IHostIdentifier* ExtClsid) override;

 private:
  // Hides the check of the base class, but runs it first.
  static HRESULT CheckName(std::u16string_view name);
  // `out` is the caller's result pointer: it is checked, not written.
  HRESULT Open(const void* out, DatasetRegistries** registries, int32_t* id) override;
  HRESULT DeleteContents();
  // Success doesn't mean that the row is gone: it stays while surveys or folders refer to it.
  HRESULT DeleteRowIfEmpty();
};

}  // namespace fieldstore

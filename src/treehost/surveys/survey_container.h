// What survey datasets and folders do with their contents: surveys first, hidden ones among them, then
// folders.
#pragma once

#include "treehost/surveys/survey_entry.h"

namespace treehost {

// New entries for names of the survey database.
HRESULT AppendSurveys(IHostEnumDatasetName* names, host::CatalogObjects* entries);
HRESULT AppendFolders(IHostEnumDatasetName* names, host::CatalogObjects* entries);

// Surveys and folders move within their dataset only: one that may not keeps all others back. `target` is
// where they would go; null: to the top.
bool CanMoveTo(ISurveyDataset* dataset, ISurveyFolder* target, IHostEnumName* objects);
// Ends at the first failure, such as a folder of the same name there. E_FAIL: there was nothing to move.
HRESULT MoveTo(ISurveyFolder* target, IHostEnumName* objects);

template <class Self, class Face, class... More>
class SurveyContainerEntry
    : public DatabaseEntry<host::CatalogContainer<Self, Face, IHostMetadata, More...>> {
  using Parent = DatabaseEntry<host::CatalogContainer<Self, Face, IHostMetadata, More...>>;

 public:
  HRESULT putref_DatasetName(IHostDatasetName* DatasetName) override {
    this->ClearChildren();
    return Parent::putref_DatasetName(DatasetName);
  }
  HRESULT CanPaste(IHostEnumName* Objects, VARIANT_BOOL* Move, VARIANT_BOOL* CanPaste) override {
    if (!Move || !CanPaste) return E_POINTER;
    *Move = VARIANT_TRUE;
    *CanPaste = VARIANT_FALSE;
    if (!Objects) return E_INVALIDARG;
    RETURN_IF_FAILED(this->Open());
    if (CanMoveTo(Dataset(), Folder(), Objects)) *CanPaste = VARIANT_TRUE;
    return S_OK;
  }
  HRESULT Paste(IHostEnumName* Objects, VARIANT_BOOL* Move, VARIANT_BOOL* Pasted) override {
    if (!Move || !Pasted) return E_POINTER;
    *Move = VARIANT_TRUE;
    *Pasted = VARIANT_FALSE;
    if (!Objects) return E_INVALIDARG;
    RETURN_IF_FAILED(this->Open());
    const HRESULT result = MoveTo(Folder(), Objects);
    com::Ref<IHostCatalogSelectionSet> selection;
    if (this->catalog() && SUCCEEDED(this->catalog()->get_Selection(selection.Out())) && selection) {
      selection->Select(this->Entry(), 0);
    }
    // Some may have moved before one failed.
    com::Ref<IErrorInfo> reason;
    com::GetErrorInfo(&reason);
    const HRESULT refreshed = this->Refresh();
    com::SetErrorInfo(reason);
    if (result != S_OK) return result;
    *Pasted = VARIANT_TRUE;
    return refreshed;
  }

 protected:
  virtual com::Ref<ISurveyDataset> Dataset() = 0;
  virtual com::Ref<ISurveyFolder> Folder() = 0;  // null in a dataset

  bool AcceptsChild(IHostCatalogObject* object) override {
    return com::Query<IGxSurvey>(object) || com::Query<IGxSurveyFolder>(object);
  }
  // A hidden survey may have a live namesake.
  bool IsSameEntry(IHostCatalogObject* a, IHostCatalogObject* b) override {
    return IsHidden(a) == IsHidden(b) && Parent::IsSameEntry(a, b);
  }
  // Names lead through those above them, so the entries below are made anew.
  HRESULT RenameTo(BSTR name) {
    RETURN_IF_FAILED(this->object()->Rename(name));
    RETURN_IF_FAILED(this->TakeNewName());
    this->AnnounceChange();
    return this->Refresh();
  }
};

}  // namespace treehost

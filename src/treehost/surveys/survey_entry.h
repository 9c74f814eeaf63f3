#pragma once

#include "com/answer.h"
#include "treehost/resource_ids.h"
#include "treehost/surveys/database_entry.h"
#include "treehost/surveys/deletion.h"

namespace treehost {

// A survey in the catalog. One that was deleted but is kept for others stays, in grey, until it is wanted
// again.
class SurveyEntry final
    : public DatabaseEntry<host::CatalogEntry<SurveyEntry, IGxSurvey, IHostMetadata, IGxDeletionResult>> {
 public:
  static constexpr CLSID kClass = CLSID_GxSurvey;
  static constexpr host::EntryPictures kPictures = {IDB_SURVEY, IDB_SURVEY, IDB_SURVEY_LARGE,
                                                    IDB_SURVEY_LARGE};

  HRESULT Connect() override { return S_OK; }  // opened at its first use
  HRESULT CanRename(VARIANT_BOOL* CanRename) override { return AnswerLive(CanRename); }
  HRESULT CanDelete(VARIANT_BOOL* CanDelete) override { return AnswerLive(CanDelete); }
  HRESULT CanCopy(VARIANT_BOOL* CanCopy) override { return AnswerLive(CanCopy); }
  HRESULT Rename(BSTR NewName) override;
  HRESULT Delete() override;
  HRESULT EditProperties(int32_t ParentWindow) override;
  HRESULT AddChild(IHostCatalogObject*, IHostCatalogObject**) override { return E_NOTIMPL; }

  HRESULT SetDeletionResult(int32_t Result, IErrorInfo* Reason) override {
    outcome_ = Result;
    reason_ = Reason;
    return S_OK;
  }

 private:
  HRESULT AnswerLive(VARIANT_BOOL* out) {
    return com::Answer(IsHidden(Entry()) ? VARIANT_FALSE : VARIANT_TRUE, out);
  }
  host::EntryPictures Pictures() override;
  CLSID ContextMenuClass() override {
    return IsHidden(Entry()) ? CLSID_GxSurveyDeletedMenu : CLSID_GxSurveyMenu;
  }

  std::optional<int32_t> outcome_;  // of a deletion that another entry began
  com::Ref<IErrorInfo> reason_;
};

}  // namespace treehost

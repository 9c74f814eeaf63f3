#pragma once

#include "common/pages/property_page.h"
#include "fieldpages/resource_ids.h"

namespace fieldpages {

// Offers a choice that nothing reads: datasets are created with the definition's own keyword. No sheet shows
// the page; hosts may know it by its class.
class StoragePage final : public common::EditablePage<StoragePage> {
 public:
  StoragePage()
      : EditablePage({.dialog = IDD_STORAGE,
                      .title = IDS_STORAGE,
                      .helpFile = IDS_STORAGE_HELP,
                      .description = IDS_STORAGE_DESCRIPTION}) {}
  HRESULT Apply() override {
    SetDirty(false);
    return S_OK;
  }
};

}  // namespace fieldpages

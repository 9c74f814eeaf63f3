// Pages that no sheet shows. Hosts may know them by their classes.
#pragma once

#include "common/pages/property_page.h"
#include "fieldpages/resource_ids.h"

namespace fieldpages {

// Offers a choice that nothing reads: datasets are created with the definition's own keyword.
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

// The survey database keeps no devices, so there is nothing to edit and nothing to store.
class DevicesPage final : public common::EditablePage<DevicesPage> {
 public:
  DevicesPage()
      : EditablePage({.dialog = IDD_DEVICES,
                      .title = IDS_DEVICES,
                      .helpFile = IDS_DEVICES_HELP,
                      .description = IDS_DEVICES_DESCRIPTION}) {}
  HRESULT Apply() override { return E_FAIL; }
};

}  // namespace fieldpages

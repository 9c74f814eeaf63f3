#pragma once

#include "common/pages/property_page.h"
#include "linecraft/resource_ids.h"

namespace linecraft {

// No sheet shows it, since there is nothing to set. Hosts may know it by its class.
class SettingsPage final : public common::EditablePage<SettingsPage> {
 public:
  SettingsPage()
      : EditablePage({.dialog = IDD_SETTINGS,
                      .title = IDS_SETTINGS,
                      .helpFile = IDS_SETTINGS_HELP,
                      .description = IDS_SETTINGS_DESCRIPTION}) {}
  HRESULT Apply() override {
    SetDirty(false);
    return S_OK;
  }
};

}  // namespace linecraft

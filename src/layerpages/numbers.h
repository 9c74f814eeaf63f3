#pragma once

#include <cmath>

#include "common/controls/number_edit.h"
#include "layerpages/resource_ids.h"
#include "os/resources.h"
#include "ui/dialogs/dialog.h"

namespace layerpages {

// For fields that mustn't stay empty. False: the user was told and has the focus there.
inline bool ReadNumber(const common::NumberEdit& field, ui::HWND edit, double* value) {
  double read = 0;
  if (field.Read(&read) && !std::isnan(read)) {
    *value = read;
    return true;
  }
  const os::Resources& texts = os::ModuleResources();
  ui::MessageBox(0, texts.String(IDS_ENTER_NUMBER), texts.String(IDS_ERROR), ui::MB_OK | ui::MB_ICONWARNING);
  ui::SetFocus(edit);
  return false;
}

}  // namespace layerpages

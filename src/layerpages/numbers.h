#pragma once

#include <cmath>

#include "common/controls/number_edit.h"
#include "layerpages/resource_ids.h"
#include "os/resources.h"
#include "ui/dialogs/dialog.h"

namespace layerpages {

// Says what the field needs and puts the focus there.
inline void Refuse(ui::HWND edit, int text) {
  ui::MessageBox(0, os::Text(text), os::Text(IDS_ERROR), ui::MB_OK | ui::MB_ICONWARNING);
  ui::SetFocus(edit);
}

// For fields that mustn't stay empty. False: refused.
inline bool ReadNumber(const common::NumberEdit& field, ui::HWND edit, double* value) {
  double read = 0;
  if (field.Read(&read) && !std::isnan(read)) {
    *value = read;
    return true;
  }
  Refuse(edit, IDS_ENTER_NUMBER);
  return false;
}

}  // namespace layerpages

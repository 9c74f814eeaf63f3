#pragma once

#include "markcraft/resource_ids.h"
#include "os/resources.h"
#include "ui/dialogs/property_page.h"

namespace markcraft {

// A dialog whose controls have their topics in the help file.
class HelpDialog : public ui::Dialog {
 protected:
  using Dialog::Dialog;
  ui::LRESULT OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) override {
    if (message != ui::WM_HELP) return Dialog::OnMessage(message, wParam, lParam);
    return ui::ShowControlHelp(hwnd(), lParam, os::Text(IDS_HELP_FILE));
  }
};

}  // namespace markcraft

#pragma once

#include <optional>
#include <string>

#include "linkwright/resource_ids.h"
#include "os/resources.h"
#include "ui/dialogs/property_page.h"

namespace linkwright {

// Requests for help in a dialog; every control's number is its topic. Nothing: another message.
inline std::optional<ui::LRESULT> AnswerHelp(ui::HWND dialog, ui::UINT message, ui::WPARAM wParam,
                                             ui::LPARAM lParam) {
  const auto file = [] { return os::Text(IDS_HELP_FILE); };
  if (message == ui::WM_HELP) return ui::ShowControlHelp(dialog, lParam, file());
  if (message != ui::WM_CONTEXTMENU) return std::nullopt;
  ui::OpenControlHelp(dialog, static_cast<ui::HWND>(wParam), file());
  return 0;
}

}  // namespace linkwright

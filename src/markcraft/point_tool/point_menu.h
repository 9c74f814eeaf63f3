#pragma once

#include "markcraft/point_tool/point_session.h"
#include "ui/types.h"

namespace markcraft {

// What can be done with the active point, and how the tool behaves. `owner` gets the menu's messages.
void ShowPointMenu(PointSession* session, ui::HWND owner, ui::Point screen);
// In the status bar, while the menu is open.
void ExplainCommand(ISurveyEditor* editor, int id);

}  // namespace markcraft

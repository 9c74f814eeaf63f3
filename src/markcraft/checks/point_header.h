#pragma once

#include "idl/fieldstore.h"
#include "ui/types.h"

namespace markcraft {

// Names the point in its control (a SurveyObjectIdent), and its survey as "Village - Main Street". Null:
// none.
void ShowPointHeader(ui::HWND dialog, int pointControl, int surveyControl, ISurveyPoint* point);

// Where a list's navigator stands: below the list, beside the button.
ui::Rect NavigatorPlace(ui::HWND dialog, int list, int button);

}  // namespace markcraft

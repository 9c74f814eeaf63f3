// Lets the user build a condition on the objects of a survey class, or of several.
#pragma once

#include "com/text.h"
#include "common/objects/where_clause.h"
#include "ui/types.h"

namespace common {

// False: he cancelled, and `clause` stays.
bool AskForCondition(ui::HWND owner, std::u16string_view title, std::u16string_view objectName,
                     const SurveyClasses& classes, com::String* clause);

}  // namespace common

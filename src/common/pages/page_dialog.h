#pragma once

#include <initializer_list>
#include <string_view>

#include "idl/sheetbox.h"
#include "ui/types.h"

namespace common {

// Lets the user change `objects` on a property page. False: he cancelled, or there is no such page.
bool AskOnPage(ui::HWND owner, std::u16string_view title, const CLSID& page,
               std::initializer_list<IUnknown*> objects,
               voskSurveyPropertyDlgStyle style = voskSurveyPropertyDlgSinglePage);

}  // namespace common

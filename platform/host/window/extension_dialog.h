// Lets the user switch extensions on and off.
#pragma once

#include "host/application/extension_list.h"
#include "ui/types.h"

namespace host {

HRESULT ChooseExtensions(ui::HWND owner, ExtensionList* extensions);  // S_FALSE: cancelled

}  // namespace host

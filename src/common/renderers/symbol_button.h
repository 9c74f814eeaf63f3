// What pages of renderers share: buttons that show a symbol, and boxes for symbols and descriptions.
#pragma once

#include "com/ref.h"
#include "com/text.h"
#include "idl/host_symbols.h"
#include "ui/windows/window.h"

namespace common {

// For WM_DRAWITEM. `symbol` may be null.
void DrawSymbolButton(const ui::DrawItem& item, IHostSymbol* symbol);

// False: the user left it as it is.
bool AskForSymbol(ui::HWND owner, com::Ref<IHostSymbol>* symbol,
                  const CLSID& selector = CLSID_HostSymbolSelector);
bool AskForText(ui::HWND owner, std::u16string_view title, com::String* text);

}  // namespace common

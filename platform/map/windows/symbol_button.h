// Buttons of dialogs (BS_OWNERDRAW) that show a symbol and let the user change it.
//
//   case ui::WM_DRAWITEM: map::DrawSymbolButton(*reinterpret_cast<const ui::DrawItem*>(lParam), symbol_);
//   ... pressed: if (map::ChooseSymbol(hwnd(), &symbol_)) SetDirty(true);
#pragma once

#include "com/ref.h"
#include "idl/host_symbols.h"
#include "map/export.h"
#include "ui/windows/window.h"

namespace map {

MAP_EXPORT void DrawSymbolButton(const ui::DrawItem& button, IHostSymbol* symbol);
// A changed copy takes the symbol's place. False: the user left it as it was.
MAP_EXPORT bool ChooseSymbol(ui::HWND owner, com::Ref<IHostSymbol>* symbol);

}  // namespace map

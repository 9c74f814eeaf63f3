/*
 * Paints an owner-drawn button with a symbol on its face and runs the symbol selector on that
 * symbol. Painting changes nothing, while choosing replaces the caller's reference once the
 * selector has handed back a symbol.
 */
#include "map/windows/symbol_button.h"

#include "com/module.h"
#include "map/windows/symbol_swatch.h"
#include "ui/drawing/look.h"

namespace map {

void DrawSymbolButton(const ui::DrawItem& button, IHostSymbol* symbol) {
  const bool pressed = button.state & ui::ODS_SELECTED;
  ui::Rect inner = button.rect;
  ui::FillRect(button.dc, button.rect, ui::GetSysColorBrush(ui::COLOR_BTNFACE));
  ui::DrawEdge(button.dc, inner, pressed ? ui::EDGE_SUNKEN : ui::EDGE_RAISED, ui::BF_RECT);
  inner = inner.Deflate(3);
  if (button.state & ui::ODS_FOCUS) ui::DrawFocusRect(button.dc, inner);
  DrawSwatch(button.dc, inner, symbol);
}

bool ChooseSymbol(ui::HWND owner, com::Ref<IHostSymbol>* symbol) {
  com::Ref<IHostSymbolSelector> selector;
  com::Ref<IHostSymbol> chosen;
  VARIANT_BOOL ok = VARIANT_FALSE;
  // A cancelled dialog can succeed as a call and still leave ok false, so both are tested before
  // the caller's symbol is touched.
  if (FAILED(com::CreateObject(CLSID_HostSymbolSelector, &selector)) ||
      FAILED(selector->AddSymbol(*symbol)) ||
      FAILED(selector->SelectSymbol(static_cast<int32_t>(owner), &ok)) || !ok ||
      FAILED(selector->get_Symbol(0, chosen.Out())) || !chosen) {
    return false;
  }
  *symbol = chosen;
  return true;
}

}  // namespace map

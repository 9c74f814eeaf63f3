// Lets the user change a copy of a symbol: its colour, size, style and outline.
#pragma once

#include "com/object.h"
#include "idl/host_symbols.h"

namespace map {

class SymbolSelector final : public com::Object<SymbolSelector, IHostSymbolSelector> {
 public:
  HRESULT AddSymbol(IHostSymbol* Symbol) override;
  HRESULT SelectSymbol(int32_t hWndOwner, VARIANT_BOOL* Chosen) override;
  HRESULT get_Symbol(int32_t Index, IHostSymbol** Symbol) override;

 private:
  com::Ref<IHostSymbol> symbol_;
};

}  // namespace map

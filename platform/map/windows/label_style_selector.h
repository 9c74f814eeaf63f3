// Lets the user choose a predefined style in place of a text symbol.
#pragma once

#include "com/object.h"
#include "idl/host_symbols.h"

namespace map {

class LabelStyleSelector final : public com::Object<LabelStyleSelector, IHostSymbolSelector> {
 public:
  HRESULT AddSymbol(IHostSymbol* Symbol) override;
  HRESULT SelectSymbol(int32_t hWndOwner, VARIANT_BOOL* Chosen) override;
  HRESULT get_Symbol(int32_t Index, IHostSymbol** Symbol) override;

 private:
  com::Ref<IHostTextSymbol> symbol_;
};

}  // namespace map

// The symbols that renderers draw with, as the legend shows them.
#pragma once

#include <string_view>

#include "com/ref.h"
#include "com/result.h"
#include "idl/host_symbols.h"

namespace common {

enum class SymbolKind { kMarker, kLine, kArea };  // areas are outlines

// Highlighted ones are larger.
HRESULT NewDefaultSymbol(SymbolKind kind, bool highlighted, IHostColor* color, com::Ref<IHostSymbol>* symbol);

// With one class.
HRESULT NewLegendGroup(SymbolKind kind, uint32_t color, std::u16string_view label,
                       com::Ref<IHostLegendGroup>* group);

// A property of the group's first class.
template <class T>
HRESULT GetOfLegend(IHostLegendGroup* group, HRESULT (IHostLegendClass::*get)(T*), T* out) {
  com::Ref<IHostLegendClass> first;
  if (!out) return E_POINTER;
  if (!group) return E_FAIL;
  RETURN_IF_FAILED(group->get_Class(0, first.Out()));
  return (first.get()->*get)(out);
}
template <class T>
HRESULT PutInLegend(IHostLegendGroup* group, HRESULT (IHostLegendClass::*put)(T), T value) {
  com::Ref<IHostLegendClass> first;
  if (!group) return E_FAIL;
  RETURN_IF_FAILED(group->get_Class(0, first.Out()));
  return (first.get()->*put)(value);
}

// Widens the extent by what the group's symbols reach beyond their place; to the right more, for labels.
HRESULT WidenBySymbols(IHostLegendGroup* group, IHostDisplay* display, IHostEnvelope* extent);

}  // namespace common

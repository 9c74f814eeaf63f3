// The symbols that renderers draw with, as the legend shows them.
#pragma once

#include <initializer_list>
#include <string_view>

#include "com/ref.h"
#include "com/result.h"
#include "idl/host_symbols.h"

namespace common {

enum class SymbolKind { kMarker, kLine, kArea };  // areas are outlines

// Highlighted ones are larger.
HRESULT NewDefaultSymbol(SymbolKind kind, bool highlighted, IHostColor* color, com::Ref<IHostSymbol>* symbol);

struct LegendEntry {
  SymbolKind kind;
  uint32_t color;
  std::u16string_view label;
};
HRESULT NewLegendGroup(std::initializer_list<LegendEntry> entries, com::Ref<IHostLegendGroup>* group);

// A property of one of the group's classes.
template <class T>
HRESULT GetOfLegend(IHostLegendGroup* group, HRESULT (IHostLegendClass::*get)(T*), T* out,
                    int32_t index = 0) {
  com::Ref<IHostLegendClass> entry;
  if (!out) return E_POINTER;
  if (!group) return E_FAIL;
  RETURN_IF_FAILED(group->get_Class(index, entry.Out()));
  return (entry.get()->*get)(out);
}
template <class T>
HRESULT PutInLegend(IHostLegendGroup* group, HRESULT (IHostLegendClass::*put)(T), T value,
                    int32_t index = 0) {
  com::Ref<IHostLegendClass> entry;
  if (!group) return E_FAIL;
  RETURN_IF_FAILED(group->get_Class(index, entry.Out()));
  return (entry.get()->*put)(value);
}

// Widens the extent by what the group's symbols reach beyond their place; to the right more, for labels.
HRESULT WidenBySymbols(IHostLegendGroup* group, IHostDisplay* display, IHostEnvelope* extent);

}  // namespace common

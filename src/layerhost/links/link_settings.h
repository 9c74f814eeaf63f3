// How links look on the map and whether new ones come by themselves. Stored with the map document:
//
//   i16 version | object symbol of linked vertices | ... of snapped ones | ... of link lines |
//   i16 vertices shown | i16 lines shown | i16 links by themselves | value minimum scale (from version 2)
#pragma once

#include "com/ref.h"
#include "com/variant.h"
#include "idl/layerhost.h"

struct IStream;

namespace layerhost {

struct LinkSettings {
  com::Ref<IHostSymbol> symbols[3];  // by their type, from 1
  VARIANT_BOOL showVertices = VARIANT_TRUE, showLines = VARIANT_TRUE, autoLink = VARIANT_TRUE;
  com::Variant minimumScale = com::Variant(int32_t{10000});  // empty or 0: at every scale

  HRESULT FillSymbols();  // those that are missing, as the vertex renderer has them
  HRESULT Read(IStream* stream);
  HRESULT Write(IStream* stream, bool clearDirty) const;
};

}  // namespace layerhost

// Lists of layers: walked through, measured and stored.
//
// Stored as u32 count, then each layer as u32 length and an object as in com/persist.h. A layer that can't be
// read, of a class that isn't there or of a newer version, doesn't harm the others: it is listed as broken
// and stored again as it was.
#pragma once

#include <vector>

#include "com/object.h"
#include "com/stream.h"
#include "idl/host_layers.h"
#include "map/export.h"

namespace map {

using LayerList = std::vector<com::Ref<IHostLayer>>;

// The direct children of a layer that has some; a survey layer's sublayers, too.
LayerList ChildrenOf(IHostLayer* layer);
// Those that answer `kind`, from the top down.
com::Ref<IHostEnumLayer> ListLayers(const LayerList& layers, const GUID& kind, bool recursive);
// Around all that has a place, in the reference given; empty without any.
com::Ref<IHostEnvelope> ExtentOf(const LayerList& layers, IHostSpatialReference* reference);

bool AnyIsDirty(const LayerList& layers);
HRESULT WriteLayers(IStream* stream, const LayerList& layers, bool clearDirty);
HRESULT ReadLayers(IStream* stream, LayerList* layers);

}  // namespace map

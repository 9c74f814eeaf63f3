// What a layer shows, as documents and layer files store it: the name of its data (an object as in
// com/persist.h), with the workspace's path as seen from the file it is stored in.
#pragma once

#include <string_view>

#include "com/stream.h"
#include "idl/host_layers.h"
#include "idl/host_names.h"
#include "map/export.h"

namespace map {

// `base` is the layer's relative base; empty: the whole path.
MAP_EXPORT HRESULT WriteDataSource(IStream* stream, IHostName* source, std::u16string_view base,
                                   bool clearDirty);
// Relative paths start at the current folder: who loads a file stands in its folder meanwhile.
MAP_EXPORT HRESULT ReadDataSource(IStream* stream, com::Ref<IHostName>* source);

// Tells a layer and those in it which file they are about to be stored in; empty: whole paths.
MAP_EXPORT void PutRelativeBase(IHostLayer* layer, std::u16string_view file);

}  // namespace map

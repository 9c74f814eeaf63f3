#include "map/layers/layer_list.h"

#include "com/enumeration.h"
#include "com/persist.h"
#include "geometry/geometry_state.h"
#include "map/layers/broken_layer.h"

namespace map {

using com::Ref;

LayerList ChildrenOf(IHostLayer* layer) {
  LayerList children;
  const auto composite = com::Query<IHostCompositeLayer>(layer);
  int32_t count = 0;
  if (composite) composite->get_Count(&count);
  for (int32_t i = 0; i < count; ++i) {
    Ref<IHostLayer> child;
    if (SUCCEEDED(composite->get_Layer(i, child.Out())) && child) children.push_back(child);
  }
  return children;
}

namespace {

void Collect(const LayerList& layers, const GUID& kind, bool recursive, LayerList* found) {
  for (const Ref<IHostLayer>& layer : layers) {
    Ref<IUnknown> face;
    if (SUCCEEDED(layer->QueryInterface(kind, face.OutVoid()))) found->push_back(layer);
    if (recursive) Collect(ChildrenOf(layer), kind, true, found);
  }
}

}  // namespace

Ref<IHostEnumLayer> ListLayers(const LayerList& layers, const GUID& kind, bool recursive) {
  LayerList found;
  Collect(layers, kind, recursive, &found);
  return com::Make<com::EnumerationOf<IHostEnumLayer, IHostLayer>>(std::move(found));
}

Ref<IHostEnvelope> ExtentOf(const LayerList& layers, IHostSpatialReference* reference) {
  const Ref<IHostEnvelope> all = geometry::NewEnvelope({}, reference);
  for (const Ref<IHostLayer>& layer : layers) {
    Ref<IHostEnvelope> own;
    if (FAILED(layer->get_AreaOfInterest(own.Out())) || !own) continue;
    if (SUCCEEDED(own->Project(reference))) all->Union(own);
  }
  return all;
}

bool AnyIsDirty(const LayerList& layers) {
  for (const Ref<IHostLayer>& layer : layers) {
    const auto stored = layer.As<IPersistStream>();
    if (stored && stored->IsDirty() == S_OK) return true;
  }
  return false;
}

HRESULT WriteLayers(IStream* stream, const LayerList& layers, bool clearDirty) {
  RETURN_IF_FAILED(com::WriteValue(stream, static_cast<uint32_t>(layers.size())));
  for (const Ref<IHostLayer>& layer : layers) {
    std::vector<std::byte> bytes;
    if (const auto broken = layer.As<IBrokenLayer>()) {
      bytes = broken->Bytes();
    } else {
      const Ref<IStream> own = com::NewMemoryStream();
      RETURN_IF_FAILED(com::WriteObject(own, layer, clearDirty));
      RETURN_IF_FAILED(com::ReadAll(own, &bytes));
    }
    RETURN_IF_FAILED(com::WriteValue(stream, static_cast<uint32_t>(bytes.size())));
    RETURN_IF_FAILED(com::WriteExact(stream, bytes.data(), bytes.size()));
  }
  return S_OK;
}

HRESULT ReadLayers(IStream* stream, LayerList* layers) {
  constexpr int kDeepest = 100;  // groups in groups; a damaged document could go on for ever
  static int depth = 0;
  struct Level {
    Level() { ++depth; }
    ~Level() { --depth; }
  } const level;
  uint32_t count = 0;
  if (depth > kDeepest) return E_FAIL;
  RETURN_IF_FAILED(com::ReadValue(stream, &count));
  if (count > com::BytesLeft(stream) / sizeof(uint32_t)) return E_FAIL;
  layers->clear();
  for (uint32_t i = 0; i < count; ++i) {
    uint32_t size = 0;
    RETURN_IF_FAILED(com::ReadValue(stream, &size));
    if (size > com::BytesLeft(stream)) return E_FAIL;
    std::vector<std::byte> bytes(size);
    RETURN_IF_FAILED(com::ReadExact(stream, bytes.data(), size));
    Ref<IHostLayer> layer;
    if (FAILED(com::ReadObject(com::NewMemoryStream(bytes), &layer)) || !layer) {
      layer = com::Make<BrokenLayer>(std::move(bytes));
    }
    layers->push_back(layer);
  }
  return S_OK;
}

}  // namespace map

#include "map/layers/group_layer.h"

#include "map/map/layer_drawing.h"

namespace map {

using com::Ref;

HRESULT GroupLayer::get_AreaOfInterest(IHostEnvelope** Area) {
  return com::Guard([&] { return ExtentOf(value_.layers, reference_).CopyTo(Area); });
}

HRESULT GroupLayer::get_SupportedDrawPhases(int32_t* Phases) {
  if (!Phases) return E_POINTER;
  *Phases = 0;
  for (const Ref<IHostLayer>& layer : value_.layers) {
    int32_t own = 0;
    if (SUCCEEDED(layer->get_SupportedDrawPhases(&own))) *Phases |= own;
  }
  return S_OK;
}

HRESULT GroupLayer::putref_SpatialReference(IHostSpatialReference* Reference) {
  reference_ = Reference;
  for (const Ref<IHostLayer>& layer : value_.layers) layer->putref_SpatialReference(Reference);
  return S_OK;
}

HRESULT GroupLayer::Draw(HostDrawPhase Phase, IHostDisplay* Display, IHostCancelTracker* TrackCancel) {
  if (!Display) return E_INVALIDARG;
  return com::Guard([&]() -> HRESULT {
    Ref<IHostDisplayTransformation> transformation;
    double scale = 0;
    RETURN_IF_FAILED(Display->get_DisplayTransformation(transformation.Out()));
    RETURN_IF_FAILED(transformation->get_MapScale(&scale));
    const LayerList layers = value_.layers;
    for (std::size_t i = layers.size(); i-- > 0;) {
      int32_t phases = 0;
      layers[i]->get_SupportedDrawPhases(&phases);
      if (!IsShownAt(layers[i], scale) || !(phases & Phase)) continue;
      layers[i]->Draw(Phase, Display, TrackCancel);
      VARIANT_BOOL goesOn = VARIANT_TRUE;
      if (TrackCancel && SUCCEEDED(TrackCancel->Continue(&goesOn)) && !goesOn) break;
    }
    return S_OK;
  });
}

HRESULT GroupLayer::get_Layer(int32_t Index, IHostLayer** Layer) {
  if (!Layer) return E_POINTER;
  *Layer = nullptr;
  const bool exists = Index >= 0 && static_cast<std::size_t>(Index) < value_.layers.size();
  return exists ? value_.layers[Index].CopyTo(Layer) : S_OK;
}

HRESULT GroupLayer::AddLayer(IHostLayer* Layer, int32_t Index) {
  if (!Layer) return E_POINTER;
  // A group that held itself would never end.
  if (Index < 0 || com::SameObject(Layer, Unknown())) return E_INVALIDARG;
  return com::Guard([&]() -> HRESULT {
    const Ref<IHostEnumLayer> inside = ListLayers({Layer}, IHostLayer::iid, true);
    for (Ref<IHostLayer> each; inside->Next(each.Out()) == S_OK;) {
      if (com::SameObject(each, Unknown())) return E_INVALIDARG;
    }
    const std::size_t place = std::min<std::size_t>(Index, value_.layers.size());
    value_.layers.emplace(value_.layers.begin() + static_cast<std::ptrdiff_t>(place), Layer);
    Layer->putref_SpatialReference(reference_);
    Changed();
    return S_OK;
  });
}

HRESULT GroupLayer::DeleteLayer(IHostLayer* Layer) {
  const std::size_t erased =
      std::erase_if(value_.layers, [&](const Ref<IHostLayer>& each) { return com::SameObject(each, Layer); });
  if (!erased) return E_INVALIDARG;
  Changed();
  return S_OK;
}

}  // namespace map

// A map: layers, the view of them, and the events that tell of both. One object, as its users ask the map for
// its view and the view for its map. Documents store its parts.
#pragma once

#include "idl/host_map.h"
#include "map/layers/layer_list.h"
#include "map/map/refresh.h"
#include "map/map/surface.h"

namespace map {

// The window works with the map through IMapSurface, and the refresh calls back through
// Refresh::Owner. That base is private, so only the map can hand itself out as one.
class Map final : public com::Object<Map, IHostMap, IHostMapView, IHostOperationContextFacet, IMapSurface,
                                     com::EventSource<IHostActiveViewEvents>>,
                  private Refresh::Owner {
 public:
  HRESULT FinalConstruct();
  void FinalRelease();

  // IHostMap
  HRESULT get_Name(BSTR* Name) override { return name_.CopyTo(Name); }
  HRESULT put_Name(BSTR Name) override;
  HRESULT get_LayerCount(int32_t* Count) override;
  HRESULT get_Layer(int32_t Index, IHostLayer** Layer) override;
  HRESULT get_Layers(IHostIdentifier* Kind, VARIANT_BOOL Recursive, IHostEnumLayer** Layers) override;
  // Index 0 puts the layer on top of the contents, a number past the end at the bottom.
  HRESULT AddLayer(IHostLayer* Layer, int32_t Index) override;
  HRESULT DeleteLayer(IHostLayer* Layer) override;
  HRESULT MoveLayer(IHostLayer* Layer, int32_t Index) override;
  HRESULT ClearLayers() override;
  HRESULT get_SpatialReference(IHostSpatialReference** Reference) override;
  HRESULT putref_SpatialReference(IHostSpatialReference* Reference) override;
  // Marks only the selection phase stale, so the layers' own picture can stay.
  HRESULT SelectionChanged() override;
  HRESULT ContentsChanged() override;

  // IHostMapView
  HRESULT get_Extent(IHostEnvelope** Extent) override;
  HRESULT put_Extent(IHostEnvelope* Extent) override;
  HRESULT get_FullExtent(IHostEnvelope** Extent) override;
  HRESULT get_ScreenDisplay(IHostScreenDisplay** Display) override { return screen_.CopyTo(Display); }
  HRESULT get_FocusMap(IHostMap** Map) override;
  HRESULT Refresh() override;
  HRESULT PartialRefresh(int32_t Phases, IHostEnvelope* Extent) override;
  HRESULT Output(uint32_t hDC, int32_t Resolution, const HostDeviceRect* Frame, IHostEnvelope* Extent,
                 IHostCancelTracker* TrackCancel) override;
  HRESULT Pan(int32_t Dx, int32_t Dy) override;
  HRESULT Zoom(double Factor, int32_t X, int32_t Y) override;

  // IMapSurface
  void SetListener(Listener* listener) override { listener_ = listener; }
  Display& ScreenDisplay() override { return *screen_; }
  // The current view goes along with each request, so that the picture can be fitted to a pan,
  // zoom or new size first.
  MapPicture& Picture() override { return refresh_->Picture(screen_->View()); }
  void DrawStale() override;

 private:
  // Refresh::Owner
  std::vector<com::Ref<IHostLayer>> LayersToDraw() override { return layers_; }
  uint32_t LayerChanges() override { return layerChanges_; }
  void LayerDrawn(int index, IHostDisplay* display, HostDrawPhase phase) override;
  // A map without a window has no listener and still takes every edit.
  void PictureChanged() override {
    if (listener_) listener_->PictureChanged();
  }
  void ShowNow() override {
    if (listener_) listener_->ShowNow();
  }

  std::size_t Find(IHostLayer* layer) const;  // the layers' number when it isn't there
  // Fires no events: the callers do so afterwards, each with its own.
  void LayersChanged();
  HRESULT TakeReferenceOf(IHostLayer* layer);
  bool ShowsNothingYet() const;
  HRESULT ShowAtFirst(IHostEnvelope* extent);
  void Invalidate(int32_t phases, IHostEnvelope* extent);

  com::String name_;
  // In the order of the contents: the first lies on top and is drawn last.
  std::vector<com::Ref<IHostLayer>> layers_;
  com::Ref<Display> screen_;
  // The type needs its namespace, because the method Refresh hides the class of that name in here.
  std::unique_ptr<map::Refresh> refresh_;
  // Not owned. The window sets it, and sets it to null before it goes or turns to another map.
  Listener* listener_ = nullptr;
  // Goes up with each layer added, deleted or moved and with each clearing, but not with a change
  // inside a layer. It may wrap around, so compare it only for equality.
  uint32_t layerChanges_ = 0;
};

}  // namespace map

/*
 * Keeps the ordered layers together with the view of them. An edit changes the state first, marks
 * the picture stale next and fires its events last, so that a sink finds the finished change; it
 * also holds a reference to the map, as a sink may release it. The window's picture is drawn
 * through refresh_, while Output draws the same layers straight into the caller's device context
 * with a display of its own. A view without bounds stands for a map that hasn't been given a place
 * yet, and gets one from the first layer or refresh that has an extent.
 */
#include "map/map/map_object.h"

#include "com/variant.h"
#include "geometry/spatial_reference_object.h"
#include "idl/host_identifier.h"

namespace map {

using com::Ref;
using geometry::Box;

HRESULT Map::FinalConstruct() {
  RETURN_IF_FAILED(com::Create(&screen_));
  // The cast has to be made here: Refresh::Owner is a private base, so make_unique couldn't
  // convert the pointer itself.
  refresh_ = std::make_unique<map::Refresh>(static_cast<map::Refresh::Owner*>(this));
  // The callback holds a bare pointer to the map, so it must not outlive it: FinalRelease takes it
  // back.
  screen_->OnInvalidate([this](IHostEnvelope* extent) { PartialRefresh(hostDrawGeography, extent); });
  return S_OK;
}

void Map::FinalRelease() {
  screen_->OnInvalidate({});  // others may hold it longer
  listener_ = nullptr;
}

// ---- layers

HRESULT Map::put_Name(BSTR Name) {
  return com::Guard([&] { name_ = com::View(Name); });
}

HRESULT Map::get_LayerCount(int32_t* Count) { return Put(static_cast<int32_t>(layers_.size()), Count); }

HRESULT Map::get_Layer(int32_t Index, IHostLayer** Layer) {
  if (!Layer) return E_POINTER;
  *Layer = nullptr;
  if (Index < 0 || static_cast<std::size_t>(Index) >= layers_.size()) return E_INVALIDARG;
  return layers_[Index].CopyTo(Layer);
}

HRESULT Map::get_Layers(IHostIdentifier* Kind, VARIANT_BOOL Recursive, IHostEnumLayer** Layers) {
  if (!Layers) return E_POINTER;
  return com::Guard([&]() -> HRESULT {
    // Without a Kind the list is asked for by the id of IHostLayer. With one, its value has to be
    // a string that parses as a GUID, or the call fails with E_INVALIDARG.
    GUID kind = IHostLayer::iid;
    if (Kind) {
      com::Variant value;
      RETURN_IF_FAILED(Kind->get_Value(value.Out()));
      if (value.vt != VT_BSTR || !com::ParseGuid(com::View(value.bstrVal), &kind)) return E_INVALIDARG;
    }
    return ListLayers(layers_, kind, Recursive).CopyTo(Layers);
  });
}

std::size_t Map::Find(IHostLayer* layer) const {
  std::size_t index = 0;
  while (index < layers_.size() && !com::SameObject(layers_[index], layer)) ++index;
  return index;
}

void Map::LayersChanged() {
  ++layerChanges_;
  refresh_->MarkStale(hostDrawGeography);
}

// The first layer's, but a known one rather than an unknown one.
HRESULT Map::TakeReferenceOf(IHostLayer* layer) {
  Ref<IHostSpatialReference> own, others;
  RETURN_IF_FAILED(get_SpatialReference(own.Out()));
  // A layer that isn't a dataset leaves others null and simply gets the map's reference.
  const auto data = com::Query<IHostSpatialDataset>(layer);
  if (data) data->get_SpatialReference(others.Out());
  const auto isUnknown = [](const auto& each) { return each.template As<IHostUnknownCoordinateSystem>(); };
  // The map keeps its own reference if the layer offers none, if its own is known, or if both are
  // unknown. It takes the layer's if it has none itself, or if its own is unknown and the layer's
  // is known.
  if (!others || (own && (!isUnknown(own) || isUnknown(others)))) return layer->putref_SpatialReference(own);
  layer->putref_SpatialReference(others);
  // This passes the reference on to the whole list, which already includes the new layer, as
  // AddLayer inserts it before.
  return putref_SpatialReference(others);
}

bool Map::ShowsNothingYet() const { return !screen_->View().View().HasBounds(); }

// With some room around it.
HRESULT Map::ShowAtFirst(IHostEnvelope* extent) {
  Box box;
  RETURN_IF_FAILED(geometry::BoxOf(extent, &box));
  // With S_FALSE the view stays without bounds, so a later layer or refresh tries again.
  if (box.IsEmpty()) return S_FALSE;
  // The room is a twentieth of the longer side, the same for x and y: an extent of 200 by 100
  // gives 10. A single point gives 0, and put_Extent then opens its surroundings.
  const double room = std::max(box.Width(), box.Height()) * 0.05;
  RETURN_IF_FAILED(extent->Expand(room, room, VARIANT_FALSE));
  return put_Extent(extent);
}

HRESULT Map::AddLayer(IHostLayer* Layer, int32_t Index) {
  if (!Layer) return E_POINTER;
  // A layer can be in the list only once, as Find returns the first match and the other methods
  // rely on it.
  if (Index < 0 || Find(Layer) < layers_.size()) return E_INVALIDARG;
  return com::Guard([&] {
    const Ref<Map> self(this);
    // An index past the end means the end: 9 with three layers gives place 3.
    const std::size_t place = std::min<std::size_t>(Index, layers_.size());
    layers_.emplace(layers_.begin() + static_cast<std::ptrdiff_t>(place), Layer);
    // The reference is settled before the first extent is shown, because put_Extent projects into
    // the reference that the map has by then.
    TakeReferenceOf(Layer);
    Ref<IHostEnvelope> area;
    if (ShowsNothingYet() && SUCCEEDED(Layer->get_AreaOfInterest(area.Out())) && area) ShowAtFirst(area);
    LayersChanged();
    Fire(&IHostActiveViewEvents::ItemAdded, com::Variant(static_cast<IUnknown*>(Layer)));
    Fire(&IHostActiveViewEvents::ContentsChanged);
  });
}

HRESULT Map::DeleteLayer(IHostLayer* Layer) {
  const std::size_t place = Find(Layer);
  if (place == layers_.size()) return E_INVALIDARG;
  return com::Guard([&] {
    const Ref<Map> self(this);
    // Erasing drops the list's reference, and the event still has to hand out the layer.
    const Ref<IHostLayer> layer = layers_[place];
    layers_.erase(layers_.begin() + static_cast<std::ptrdiff_t>(place));
    LayersChanged();
    Fire(&IHostActiveViewEvents::ItemDeleted, com::Variant(static_cast<IUnknown*>(layer.get())));
    Fire(&IHostActiveViewEvents::ContentsChanged);
  });
}

HRESULT Map::MoveLayer(IHostLayer* Layer, int32_t Index) {
  const std::size_t place = Find(Layer);
  if (place == layers_.size() || Index < 0) return E_INVALIDARG;
  return com::Guard([&] {
    const Ref<Map> self(this);
    const Ref<IHostLayer> layer = layers_[place];
    // The index counts in the list without the moved layer, so the largest is size - 1. With A, B,
    // C, moving A to 1 leaves B, C after the erase and gives B, A, C.
    const std::size_t target = std::min<std::size_t>(Index, layers_.size() - 1);
    layers_.erase(layers_.begin() + static_cast<std::ptrdiff_t>(place));
    layers_.insert(layers_.begin() + static_cast<std::ptrdiff_t>(target), layer);
    LayersChanged();
    Fire(&IHostActiveViewEvents::ItemReordered, com::Variant(static_cast<IUnknown*>(layer.get())),
         static_cast<int32_t>(target));
  });
}

HRESULT Map::ClearLayers() {
  return com::Guard([&] {
    const Ref<Map> self(this);
    // The list is empty before the first event, so a sink that asks for layers finds none, while
    // former keeps the removed ones alive until all have been announced.
    const std::vector<Ref<IHostLayer>> former = std::exchange(layers_, {});
    screen_->View().Change(
        [](ViewTransform& view) { view.ForgetBounds(); });  // the next layer is shown whole
    LayersChanged();
    for (const Ref<IHostLayer>& layer : former) {
      Fire(&IHostActiveViewEvents::ItemDeleted, com::Variant(static_cast<IUnknown*>(layer.get())));
    }
    Fire(&IHostActiveViewEvents::ContentsCleared);
  });
}

HRESULT Map::get_SpatialReference(IHostSpatialReference** Reference) {
  return screen_->View().get_SpatialReference(Reference);
}

HRESULT Map::putref_SpatialReference(IHostSpatialReference* Reference) {
  return com::Guard([&]() -> HRESULT {
    const Ref<Map> self(this);
    Ref<IHostEnvelope> extent;
    // Read before the switch, since the same envelope is put back after it.
    RETURN_IF_FAILED(get_Extent(extent.Out()));
    RETURN_IF_FAILED(screen_->View().putref_SpatialReference(Reference));
    screen_->View().put_VisibleBounds(extent);  // the same place, if the new system knows it
    // The loop runs over a copy: a layer may call back into the map and change layers_, which
    // would break the iteration.
    for (const Ref<IHostLayer>& layer : std::vector(layers_)) layer->putref_SpatialReference(Reference);
    refresh_->MarkStale(hostDrawGeography);
    Fire(&IHostActiveViewEvents::SpatialReferenceChanged);
    return S_OK;
  });
}

HRESULT Map::SelectionChanged() {
  return com::Guard([&] {
    const Ref<Map> self(this);
    refresh_->MarkStale(hostDrawSelection);
    Fire(&IHostActiveViewEvents::SelectionChanged);
  });
}

HRESULT Map::ContentsChanged() {
  return com::Guard([&] {
    const Ref<Map> self(this);
    Fire(&IHostActiveViewEvents::ContentsChanged);
  });
}

// ---- view

// Empty until somebody has asked for a place.
HRESULT Map::get_Extent(IHostEnvelope** Extent) {
  if (!ShowsNothingYet()) return screen_->View().get_VisibleBounds(Extent);
  return com::Guard([&] {
    Ref<IHostSpatialReference> reference;
    get_SpatialReference(reference.Out());
    return geometry::NewEnvelope({}, reference).CopyTo(Extent);
  });
}

// A place is shown with its surroundings. Two objects there may differ by what was rounded.
HRESULT Map::put_Extent(IHostEnvelope* Extent) {
  constexpr double kOnePlace = 0.002, kAround = 50;  // metres
  if (!Extent) return E_POINTER;
  return com::Guard([&]() -> HRESULT {
    Ref<IHostEnvelope> extent;
    Ref<IHostSpatialReference> own, reference;
    Box box;
    RETURN_IF_FAILED(Extent->get_Envelope(extent.Out()));
    RETURN_IF_FAILED(extent->get_SpatialReference(own.Out()));
    RETURN_IF_FAILED(get_SpatialReference(reference.Out()));
    // If either side has no reference, the coordinates are taken as the map's own.
    if (own && reference) RETURN_IF_FAILED(extent->Project(reference));
    RETURN_IF_FAILED(geometry::BoxOf(extent, &box));
    // Metres in one map unit, so that both limits mean the same length in each map. With units of
    // 0.3048 metres a single point is expanded by 50 / 0.3048, about 164 units; an extent of one
    // metre stays as it is.
    const double unit = screen_->View().View().MetresPerUnit();
    if (!box.IsEmpty() && std::max(box.Width(), box.Height()) * unit < kOnePlace)
      RETURN_IF_FAILED(extent->Expand(kAround / unit, kAround / unit, VARIANT_FALSE));
    return screen_->View().put_VisibleBounds(extent);
  });
}

HRESULT Map::get_FullExtent(IHostEnvelope** Extent) {
  return com::Guard([&] {
    Ref<IHostSpatialReference> reference;
    get_SpatialReference(reference.Out());
    return ExtentOf(layers_, reference).CopyTo(Extent);
  });
}

HRESULT Map::get_FocusMap(IHostMap** Map) {
  if (Put<IHostMap*>(this, Map) != S_OK) return E_POINTER;
  // The caller gets a reference of its own to release. It is counted only once the pointer has
  // been stored.
  AddRef();
  return S_OK;
}

// Throws on failure instead of returning a result, so it has to be called within com::Guard, as
// PartialRefresh does.
void Map::Invalidate(int32_t phases, IHostEnvelope* extent) {
  const ViewTransform& view = screen_->View().View();
  if (!extent) return refresh_->MarkStale(phases);
  Ref<IHostSpatialReference> reference;
  Ref<IHostEnvelope> own;
  get_SpatialReference(reference.Out());
  Box box;
  com::ThrowIfFailed(extent->get_Envelope(own.Out()));
  com::ThrowIfFailed(own->Project(reference));
  com::ThrowIfFailed(geometry::BoxOf(own, &box));
  // An empty extent marks nothing, whereas a null one marks everything.
  if (box.IsEmpty()) return;
  // The area is in pixels here and grows by the reach on each side, so that what is drawn past the
  // extent's edge is covered too.
  refresh_->MarkStale(phases, view.ToDevice(box).Inflate(refresh_->Reach(), refresh_->Reach()));
}

HRESULT Map::Refresh() { return PartialRefresh(hostDrawGeography, nullptr); }

// The first object in a map of empty layers is to be seen.
HRESULT Map::PartialRefresh(int32_t Phases, IHostEnvelope* Extent) {
  return com::Guard([&] {
    Ref<IHostEnvelope> all;
    // The place comes before Invalidate, which turns the extent into pixels by the view as it is
    // then. While the full extent is empty nothing is shown, and the next refresh asks again.
    if (!layers_.empty() && ShowsNothingYet() && SUCCEEDED(get_FullExtent(all.Out()))) ShowAtFirst(all);
    Invalidate(Phases, Extent);
  });
}

HRESULT Map::Pan(int32_t Dx, int32_t Dy) {
  return com::Guard([&] {
    screen_->View().Change([&](ViewTransform& view) { view.Pan({Dx, Dy}); });
    // Nothing is marked stale here: MapPicture::Follow compares the old view with the new one and
    // finds what has to be drawn anew.
    PictureChanged();
  });
}

HRESULT Map::Zoom(double Factor, int32_t X, int32_t Y) {
  // Written as a negation so that NaN is refused too, which Factor <= 0 would let through.
  if (!(Factor > 0)) return E_INVALIDARG;
  return com::Guard([&] {
    screen_->View().Change([&](ViewTransform& view) {
      view.Zoom(Factor, geometry::Vec{static_cast<double>(X), static_cast<double>(Y)});
    });
    PictureChanged();
  });
}

void Map::DrawStale() {
  const Ref<Map> self(this);  // a sink may let go of the map
  refresh_->Draw(screen_->View());
}

void Map::LayerDrawn(int index, IHostDisplay* display, HostDrawPhase phase) {
  Fire(&IHostActiveViewEvents::ItemDrawn, static_cast<int16_t>(index), display, phase);
}

// Returns S_FALSE when the tracker has stopped it; what was drawn until then stays in the device
// context.
HRESULT Map::Output(uint32_t hDC, int32_t Resolution, const HostDeviceRect* Frame, IHostEnvelope* Extent,
                    IHostCancelTracker* TrackCancel) {
  if (!Frame) return E_POINTER;
  if (Resolution < 0) return E_INVALIDARG;
  return com::Guard([&]() -> HRESULT {
    const Ref<Map> self(this);
    const Ref<Display> display = com::Make<Display>();
    // Starts from the window's view, so that without an Extent the same place is put out. The
    // frame, resolution and extent that follow change only this copy.
    display->View().CopyFrom(screen_->View());
    RETURN_IF_FAILED(display->View().put_DeviceFrame(Frame));
    RETURN_IF_FAILED(display->View().put_Resolution(Resolution));
    if (Extent) RETURN_IF_FAILED(display->View().put_VisibleBounds(Extent));
    Ref<IHostCancelTracker> tracker = TrackCancel;
    // The goesOn function below calls the tracker without a test, so there has to be one.
    if (!tracker) tracker = com::Make<CancelTracker>();
    // Runs again before each layer, as LayerDrawing finishes the display after each; therefore the
    // clipping is also set each time.
    const auto start = [&]() -> HRESULT {
      RETURN_IF_FAILED(display->StartDrawing(hDC, kHostNoCache));
      ui::IntersectClipRect(hDC, RectOf(*Frame));
      return S_OK;
    };
    // The layers are copied into it, so a sink of ItemDrawn may edit the map without disturbing
    // the run.
    const LayerDrawing layers{
        .layers = layers_,
        .display = *display,
        .tracker = tracker,
        .start = start,
        .drawn = [&](int index, HostDrawPhase phase) { LayerDrawn(index, display, phase); },
        .goesOn =
            [&] {
              // A tracker that fails to answer doesn't stop the output; only a successful call
              // that gives VARIANT_FALSE does.
              VARIANT_BOOL goesOn = VARIANT_TRUE;
              return FAILED(tracker->Continue(&goesOn)) || goesOn;
            }};
    // Each phase goes through all layers before the next one begins, so annotation lies above the
    // geography of every layer, and the selection above both. The first phase that is stopped ends
    // the output.
    const bool complete =
        layers.Run(hostDrawGeography) && layers.Run(hostDrawAnnotation) && layers.Run(hostDrawSelection);
    return complete ? S_OK : S_FALSE;
  });
}

}  // namespace map

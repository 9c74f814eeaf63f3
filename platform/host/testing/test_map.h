// A map that only keeps its layers, for tests that draw nothing.
#pragma once

#include <algorithm>
#include <vector>

#include "com/answer.h"
#include "com/enumeration.h"
#include "com/events.h"
#include "com/persist.h"
#include "host/testing/test_server.h"
#include "idl/host_map.h"

namespace host::testing {

// Map and view are one object here, as in code that asks a map for its view by QueryInterface.
// Changes to the layers are announced to listeners of IHostActiveViewEvents, so a test can watch
// how other code follows them. Members that would need a screen either succeed without doing
// anything or answer E_NOTIMPL.
class TestMap final
    : public com::Object<TestMap, IHostMap, IHostMapView, com::EventSource<IHostActiveViewEvents>> {
 public:
  HRESULT get_Name(BSTR* Name) override { return name_.CopyTo(Name); }
  HRESULT put_Name(BSTR Name) override {
    name_ = com::View(Name);
    return S_OK;
  }
  HRESULT get_LayerCount(int32_t* Count) override { return com::Answer(layers_.size(), Count); }
  // The index is checked by at(), which throws std::out_of_range instead of returning an HRESULT.
  // A negative index becomes a huge size_t and throws as well.
  HRESULT get_Layer(int32_t Index, IHostLayer** Layer) override {
    return layers_.at(static_cast<std::size_t>(Index)).CopyTo(Layer);
  }
  // Kind carries an interface id as GUID text, and a layer belongs to the answer if its
  // QueryInterface knows that interface. The order of the map is kept. Recursive makes no
  // difference, because the list is flat.
  HRESULT get_Layers(IHostIdentifier* Kind, VARIANT_BOOL Recursive, IHostEnumLayer** Layers) override {
    com::Variant text;
    GUID iid;
    Kind->get_Value(text.Out());
    com::ParseGuid(text.Text(), &iid);
    std::vector<com::Ref<IHostLayer>> found;
    for (const auto& layer : layers_) {
      com::Ref<IUnknown> face;
      if (SUCCEEDED(layer->QueryInterface(iid, face.OutVoid()))) found.push_back(layer);
    }
    return com::Make<com::EnumerationOf<IHostEnumLayer, IHostLayer>>(found).CopyTo(Layers);
  }
  HRESULT AddLayer(IHostLayer* Layer, int32_t Index) override {
    // Cuts the index to the number of layers. With three layers, 0 inserts at the front and 9
    // becomes 3, the end; -1 turns into a huge size_t and so appends too.
    const auto at = std::min(static_cast<std::size_t>(Index), layers_.size());
    layers_.insert(layers_.begin() + static_cast<std::ptrdiff_t>(at), com::Ref(Layer));
    return Changed(&IHostActiveViewEvents::ItemAdded, Layer);
  }
  HRESULT DeleteLayer(IHostLayer* Layer) override {
    // Keeps the layer alive until the events are out, since erase may drop the last other
    // reference to it.
    const com::Ref<IHostLayer> layer(Layer);
    std::erase(layers_, layer);
    return Changed(&IHostActiveViewEvents::ItemDeleted, Layer);
  }
  HRESULT MoveLayer(IHostLayer*, int32_t) override { return E_NOTIMPL; }
  HRESULT ClearLayers() override {
    layers_.clear();
    // Listeners get this one event instead of an ItemDeleted for each layer.
    Fire(&IHostActiveViewEvents::ContentsCleared);
    return S_OK;
  }
  HRESULT get_SpatialReference(IHostSpatialReference** Reference) override {
    return reference_.CopyTo(Reference);
  }
  HRESULT putref_SpatialReference(IHostSpatialReference* Reference) override {
    reference_ = Reference;
    return S_OK;
  }

  HRESULT SelectionChanged() override { return S_OK; }
  HRESULT ContentsChanged() override {
    Fire(&IHostActiveViewEvents::ContentsChanged);
    return S_OK;
  }

  HRESULT get_Extent(IHostEnvelope** Extent) override { return extent_.CopyTo(Extent); }
  HRESULT put_Extent(IHostEnvelope* Extent) override {
    extent_ = Extent;
    return S_OK;
  }
  HRESULT get_FullExtent(IHostEnvelope**) override { return E_NOTIMPL; }
  // There is no display, so callers get null and have to cope with it.
  HRESULT get_ScreenDisplay(IHostScreenDisplay** Display) override { return com::Answer(nullptr, Display); }
  // The map is its own focus map, so code that goes from the view to its map comes back to this
  // object.
  HRESULT get_FocusMap(IHostMap** Map) override { return com::Ref<IHostMap>(this).CopyTo(Map); }
  HRESULT Refresh() override {
    ++refreshes;
    return S_OK;
  }
  HRESULT Pan(int32_t, int32_t) override { return E_NOTIMPL; }
  HRESULT Zoom(double, int32_t, int32_t) override { return E_NOTIMPL; }
  HRESULT PartialRefresh(int32_t, IHostEnvelope*) override { return S_OK; }
  HRESULT Output(uint32_t, int32_t, const HostDeviceRect*, IHostEnvelope*, IHostCancelTracker*) override {
    return E_NOTIMPL;
  }

  // Counts calls of Refresh, for tests to read. PartialRefresh doesn't add to it.
  int refreshes = 0;

 private:
  // Fires the given event with the layer as its item, then ContentsChanged. AddLayer and
  // DeleteLayer call this after changing the list, so a listener that reads the layers already
  // sees the new state.
  HRESULT Changed(HRESULT (IHostActiveViewEvents::*event)(VARIANT), IHostLayer* layer) {
    const com::Variant item(static_cast<IUnknown*>(layer));
    // The cast passes the item as a plain VARIANT, the type that the event's parameter has.
    Fire(event, static_cast<const VARIANT&>(item));
    Fire(&IHostActiveViewEvents::ContentsChanged);
    return S_OK;
  }
  com::String name_;
  std::vector<com::Ref<IHostLayer>> layers_;
  com::Ref<IHostSpatialReference> reference_;
  com::Ref<IHostEnvelope> extent_;
};

// GetClassID gives this id for TestLayer. By the convention of IPersistStream a reader creates the
// class of the stored id and then calls Load, so the class has to be registered under it first.
inline constexpr CLSID kTestLayer = "{10000000-0000-0000-0000-000000000020}"_guid;

// A layer that keeps its name and one number.
class TestLayer final : public com::Object<TestLayer, IHostLayer, IPersistStream> {
 public:
  HRESULT get_Name(BSTR* Name) override { return name.CopyTo(Name); }
  HRESULT put_Name(BSTR Name) override {
    name = com::View(Name);
    return S_OK;
  }
  HRESULT get_Valid(VARIANT_BOOL* Valid) override { return com::Answer(VARIANT_TRUE, Valid); }
  HRESULT get_AreaOfInterest(IHostEnvelope** Area) override { return com::Answer(nullptr, Area); }
  HRESULT get_MinimumScale(double*) override { return E_NOTIMPL; }
  HRESULT put_MinimumScale(double) override { return E_NOTIMPL; }
  HRESULT get_MaximumScale(double*) override { return E_NOTIMPL; }
  HRESULT put_MaximumScale(double) override { return E_NOTIMPL; }
  HRESULT get_Visible(VARIANT_BOOL* Visible) override { return com::Answer(VARIANT_TRUE, Visible); }
  HRESULT put_Visible(VARIANT_BOOL) override { return E_NOTIMPL; }
  HRESULT get_ShowTips(VARIANT_BOOL*) override { return E_NOTIMPL; }
  HRESULT put_ShowTips(VARIANT_BOOL) override { return E_NOTIMPL; }
  HRESULT get_TipText(double, double, double, BSTR*) override { return E_NOTIMPL; }
  HRESULT get_Cached(VARIANT_BOOL*) override { return E_NOTIMPL; }
  HRESULT put_Cached(VARIANT_BOOL) override { return E_NOTIMPL; }
  HRESULT get_SupportedDrawPhases(int32_t* Phases) override { return com::Answer(0, Phases); }
  HRESULT putref_SpatialReference(IHostSpatialReference*) override { return S_OK; }
  HRESULT Draw(HostDrawPhase, IHostDisplay*, IHostCancelTracker*) override { return S_OK; }

  HRESULT GetClassID(CLSID* clsid) override { return com::Answer(kTestLayer, clsid); }
  // S_FALSE means unchanged since the last save, by the convention of IPersistStream. It is the
  // answer even after name or number was set.
  HRESULT IsDirty() override { return S_FALSE; }
  // Reads in the order in which Save writes, the name and then the number. The two have to change
  // together, or the number is read from the wrong bytes.
  HRESULT Load(IStream* stream) override {
    RETURN_IF_FAILED(com::ReadText(stream, &name, com::TextForm::kCharacters));
    return com::ReadValue(stream, &number);
  }
  HRESULT Save(IStream* stream, bool) override {
    RETURN_IF_FAILED(com::WriteText(stream, name, com::TextForm::kCharacters));
    return com::WriteValue(stream, number);
  }
  // A fixed upper bound instead of a sum over the name, so names in tests have to stay short
  // enough for it.
  HRESULT GetSizeMax(uint64_t* size) override { return com::Answer(1000, size); }

  com::String name;
  int32_t number = 0;
};

}  // namespace host::testing

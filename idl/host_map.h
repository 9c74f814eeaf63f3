// A map: its layers and the view that shows them, in one object.
#pragma once

#include "idl/host_layers.h"

struct IHostIdentifier;

// Layer 0 stands at the top of the contents and is drawn last.
struct IHostMap : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{D6EE41E8-2460-4F93-9D20-9BD026845F51}"_guid;
  virtual HRESULT get_Name(BSTR* Name) = 0;
  virtual HRESULT put_Name(BSTR Name) = 0;
  virtual HRESULT get_LayerCount(int32_t* Count) = 0;
  virtual HRESULT get_Layer(int32_t Index, IHostLayer** Layer) = 0;
  // All layers that answer the interface whose ID `Kind` holds (null: every layer), from the top down;
  // `Recursive` looks into all layers that have children. Never null.
  virtual HRESULT get_Layers(IHostIdentifier* Kind, VARIANT_BOOL Recursive, IHostEnumLayer** Layers) = 0;
  virtual HRESULT AddLayer(IHostLayer* Layer, int32_t Index) = 0;  // beyond the last: at the end
  virtual HRESULT DeleteLayer(IHostLayer* Layer) = 0;
  virtual HRESULT MoveLayer(IHostLayer* Layer, int32_t Index) = 0;
  virtual HRESULT ClearLayers() = 0;
  // The first layer that has a reference gives it to a map without one.
  virtual HRESULT get_SpatialReference(IHostSpatialReference** Reference) = 0;
  virtual HRESULT putref_SpatialReference(IHostSpatialReference* Reference) = 0;
  // To be called by whoever has selected features of a layer: draws them and tells the listeners.
  virtual HRESULT SelectionChanged() = 0;
  // By whoever has changed what a layer shows: tells the listeners.
  virtual HRESULT ContentsChanged() = 0;
};

struct IHostMapView : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{DD94D76B-836D-11D0-87EC-080009EC732A}"_guid;
  virtual HRESULT get_Extent(IHostEnvelope** Extent) = 0;  // what is visible; a copy
  virtual HRESULT put_Extent(IHostEnvelope* Extent) = 0;   // draws nothing yet, see Refresh
  virtual HRESULT get_FullExtent(IHostEnvelope** Extent) = 0;
  virtual HRESULT get_ScreenDisplay(IHostScreenDisplay** Display) = 0;
  virtual HRESULT get_FocusMap(IHostMap** Map) = 0;
  // Both come back at once; the map is drawn when the messages that wait have been handled.
  virtual HRESULT Refresh() = 0;
  // What these phases (HostDrawPhase flags) have drawn in the area; null: everywhere.
  virtual HRESULT PartialRefresh(int32_t Phases, IHostEnvelope* Extent) = 0;
  // Draws an extent (null: the visible one) into a frame of any context, now, over what is there.
  // A resolution of 0 is 96 dots per inch.
  virtual HRESULT Output(uint32_t hDC, int32_t Resolution, const HostDeviceRect* Frame, IHostEnvelope* Extent,
                         IHostCancelTracker* TrackCancel) = 0;
  // Moves the picture by whole pixels; only what comes free is drawn.
  virtual HRESULT Pan(int32_t Dx, int32_t Dy) = 0;
  // About a pixel that stays; above 1 the map gets larger.
  virtual HRESULT Zoom(double Factor, int32_t X, int32_t Y) = 0;
};
using IHostOperationContext = IHostMapView;

// Marks a map among the objects of a property sheet.
struct IHostOperationContextFacet : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{7E2797B0-DF0C-4586-9327-8688376935D1}"_guid;
};

// Fired by maps.
struct IHostActiveViewEvents : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{E79C5940-52DD-11D0-98BE-00805F7CED21}"_guid;
  virtual HRESULT ContentsChanged() = 0;  // follows ItemAdded and ItemDeleted
  virtual HRESULT ContentsCleared() = 0;
  virtual HRESULT ItemAdded(VARIANT Item) = 0;  // items: VT_UNKNOWN
  virtual HRESULT ItemDeleted(VARIANT Item) = 0;
  virtual HRESULT ItemReordered(VARIANT Item, int32_t Index) = 0;
  virtual HRESULT SelectionChanged() = 0;
  virtual HRESULT Reserved1() = 0;
  virtual HRESULT Reserved2() = 0;
  // A layer was drawn, and the display is still open with its clip and extent: what belongs on top of it can
  // be drawn now. Index -1 with hostDrawSelection: after all layers, for what is highlighted.
  virtual HRESULT ItemDrawn(int16_t Index, IHostDisplay* Display, HostDrawPhase Phase) = 0;
  virtual HRESULT FocusMapChanged() = 0;
  virtual HRESULT SpatialReferenceChanged() = 0;
};

inline constexpr CLSID CLSID_HostMap = "{79CF0758-AB20-4D99-A395-1D9367885D82}"_guid;

// The host's drawing surface, as far as objects that only hand it on need it, and the areas to draw anew.
#pragma once

#include "idl/host_geometry.h"

struct IHostSymbol;

struct IHostDisplay : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{29C628CC-CCDF-44ED-A018-07CE18D7E86B}"_guid;
  virtual HRESULT SetSymbol(IHostSymbol* Symbol) = 0;  // for what is drawn from now on
  virtual HRESULT DrawPoint(IHostGeometry* Point) = 0;
  virtual HRESULT DrawMultipoint(IHostGeometry* Multipoint) = 0;
  virtual HRESULT DrawPolyline(IHostGeometry* Polyline) = 0;
};

struct IHostScreenDisplay : IHostDisplay {
  using Base = IHostDisplay;
  static constexpr GUID iid = "{21869D41-D094-4D77-8BAF-D5D12D6AED70}"_guid;
};

inline constexpr int32_t kHostAllCaches = -2;

// Collects what has changed until it is told to have it redrawn.
struct IHostInvalidArea : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{411F6847-26AC-4A79-B4E2-A0331EABB3DE}"_guid;
  virtual HRESULT get_Display(IHostScreenDisplay** Display) = 0;
  virtual HRESULT put_Display(IHostScreenDisplay* Display) = 0;
  virtual HRESULT Add(IUnknown* Item) = 0;  // a geometry or an envelope
  virtual HRESULT Invalidate(int32_t Cache) = 0;
  virtual HRESULT get_Extent(IHostEnvelope** Extent) = 0;  // of what was added; a copy
};

inline constexpr CLSID CLSID_HostInvalidArea = "{A802BA72-D947-11D1-8484-0000F875B9C6}"_guid;

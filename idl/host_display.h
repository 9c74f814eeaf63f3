// The map on a screen or in a picture: which part of the world is shown, drawing in map coordinates, areas to
// draw anew, and asking whether to go on.
//
// Device contexts and windows are handles of the window system. Colours are 0x00BBGGRR.
#pragma once

#include "idl/host_geometry.h"

struct IHostDisplayFilter;
struct IHostSymbol;

enum HostDrawPhase : int32_t {
  hostDrawGeography = 1,
  hostDrawAnnotation = 2,
  hostDrawSelection = 4,
};

struct HostDeviceRect {
  int32_t left, top, right, bottom;
};

enum HostRectDirection : int32_t { hostRectToMap = 5, hostRectToDevice = 9 };

// The visible bounds are what was put, widened in one direction so that a pixel is as high as it is wide;
// bounds and frame may be put in either order. A YMin above the YMax turns the picture upside down, so that
// y runs down as pixels do.
struct IHostDisplayTransformation : IHostTransformation {
  using Base = IHostTransformation;
  static constexpr GUID iid = "{565CF9F6-0344-4DC5-8C6F-CF56DD84DB32}"_guid;
  virtual HRESULT get_VisibleBounds(IHostEnvelope** Bounds) = 0;  // a copy
  // E_INVALIDARG, with nothing changed, for bounds that aren't finite or have no size.
  virtual HRESULT put_VisibleBounds(IHostEnvelope* Bounds) = 0;
  virtual HRESULT get_Bounds(IHostEnvelope** Bounds) = 0;  // of everything there is to see; a copy
  virtual HRESULT put_Bounds(IHostEnvelope* Bounds) = 0;   // shown as long as no visible bounds are put
  virtual HRESULT get_DeviceFrame(HostDeviceRect* Frame) = 0;
  virtual HRESULT put_DeviceFrame(const HostDeviceRect* Frame) = 0;
  virtual HRESULT get_Resolution(double* DotsPerInch) = 0;
  virtual HRESULT put_Resolution(double DotsPerInch) = 0;  // 0: 96
  virtual HRESULT get_MapScale(double* Scale) = 0;         // 0 without a frame or bounds
  virtual HRESULT put_MapScale(double Scale) = 0;          // about the centre
  virtual HRESULT get_ReferenceScale(double* Scale) = 0;
  virtual HRESULT put_ReferenceScale(double Scale) = 0;  // at which symbols have their sizes; 0: at any
  virtual HRESULT get_Units(IHostUnit** Unit) = 0;       // of the reference; null: unknown
  virtual HRESULT get_SpatialReference(IHostSpatialReference** Reference) = 0;
  virtual HRESULT putref_SpatialReference(IHostSpatialReference* Reference) = 0;
  virtual HRESULT ToMapPoint(int32_t X, int32_t Y, IHostPoint** Point) = 0;
  virtual HRESULT FromMapPoint(IHostPoint* Point, int32_t* X, int32_t* Y) = 0;
  // Fills the one from the other.
  virtual HRESULT TransformRect(IHostEnvelope* Envelope, HostDeviceRect* Rect,
                                HostRectDirection Direction) = 0;
  virtual HRESULT PointsToMap(double Points, double* MapUnits) = 0;  // 1/72 inch on the device
};

// Fired by a transformation.
struct IHostDisplayEvents : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{D6F3A95E-044D-40E6-954C-AE77C41400F4}"_guid;
  virtual HRESULT Reserved() = 0;
  virtual HRESULT VisibleBoundsUpdated(IHostDisplayTransformation* Transformation,
                                       VARIANT_BOOL SizeChanged) = 0;
};

// Geometries in another reference than the display's are drawn from a projected copy.
struct IHostDisplay : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{29C628CC-CCDF-44ED-A018-07CE18D7E86B}"_guid;
  virtual HRESULT get_DisplayTransformation(IHostDisplayTransformation** Transformation) = 0;
  // What is drawn until the filter is taken off (null) passes through it. Filters nest.
  virtual HRESULT putref_Filter(IHostDisplayFilter* Filter) = 0;
  // (0, kHostNoCache) or a context of a window: straight into the window. (A cache's context, its ID): into
  // the cache. Passes nest.
  virtual HRESULT StartDrawing(uint32_t hDC, int16_t Cache) = 0;
  virtual HRESULT FinishDrawing() = 0;
  virtual HRESULT get_hDC(uint32_t* hDC) = 0;
  virtual HRESULT get_DrawingExtent(IHostEnvelope** Extent) = 0;  // what has to be drawn now; a copy
  virtual HRESULT SetSymbol(IHostSymbol* Symbol) = 0;             // for what is drawn from now on
  virtual HRESULT DrawPoint(IHostGeometry* Point) = 0;
  virtual HRESULT DrawMultipoint(IHostGeometry* Multipoint) = 0;
  virtual HRESULT DrawPolyline(IHostGeometry* Polyline) = 0;
  virtual HRESULT DrawPolygon(IHostGeometry* Polygon) = 0;
  // At a point, or along the line from a polyline's first point to its last.
  virtual HRESULT DrawText(IHostGeometry* Place, BSTR Text) = 0;
};

inline constexpr int16_t kHostNoCache = -1;
inline constexpr int32_t kHostAllCaches = -2;

struct IHostScreenDisplay : IHostDisplay {
  using Base = IHostDisplay;
  static constexpr GUID iid = "{21869D41-D094-4D77-8BAF-D5D12D6AED70}"_guid;
  virtual HRESULT get_hWnd(int32_t* hWnd) = 0;
  virtual HRESULT put_hWnd(int32_t hWnd) = 0;
  // Pictures of the device frame's size, counted from 0.
  virtual HRESULT AddCache(int16_t* Cache) = 0;
  virtual HRESULT get_CacheDC(int16_t Cache, uint32_t* hDC) = 0;
  // Copies a part of a cache, by default all of it, to a place, by default the same.
  virtual HRESULT DrawCache(uint32_t hDC, int16_t Cache, const HostDeviceRect* DeviceRect,
                            const HostDeviceRect* CacheRect) = 0;
  // Has the area (null: everything) drawn anew; comes back at once.
  virtual HRESULT Invalidate(IHostEnvelope* Extent, int32_t Cache) = 0;
  // Rises whenever the window gets its picture anew, which wipes undoable figures: who remembers the count of
  // his last drawing knows whether there is something to erase.
  virtual HRESULT get_PictureCount(int32_t* Count) = 0;
};

// What a display does to all that is drawn through it.
struct IHostDisplayFilter : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{19F85377-1387-11D3-B89C-00600802E603}"_guid;
};
using IHostLayerAuxFacet = IHostDisplayFilter;

struct IHostTransparencyFilter : IHostDisplayFilter {
  using Base = IHostDisplayFilter;
  static constexpr GUID iid = "{19F85378-1387-11D3-B89C-00600802E603}"_guid;
  virtual HRESULT put_Opacity(int16_t Opacity) = 0;  // 0 invisible to 255
  virtual HRESULT get_Opacity(int16_t* Opacity) = 0;
};
using IHostLayerAuxObject = IHostTransparencyFilter;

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

// ---- long work

struct IHostCancelTracker : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{68B920D1-3CEE-4600-8023-21C1066A5336}"_guid;
  virtual HRESULT Continue(VARIANT_BOOL* Continue) = 0;  // false from the cancellation on
  virtual HRESULT Cancel() = 0;
  virtual HRESULT get_Progressor(IUnknown** Progressor) = 0;  // may answer IHostStepProgressor
  virtual HRESULT putref_Progressor(IUnknown* Progressor) = 0;
};

struct IHostStepProgressor : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{F4FE83CE-A32B-4FD2-AB2B-9B49357D7228}"_guid;
  virtual HRESULT get_MinRange(int32_t* Value) = 0;
  virtual HRESULT put_MinRange(int32_t Value) = 0;
  virtual HRESULT get_MaxRange(int32_t* Value) = 0;
  virtual HRESULT put_MaxRange(int32_t Value) = 0;
  virtual HRESULT get_StepValue(int32_t* Value) = 0;
  virtual HRESULT put_StepValue(int32_t Value) = 0;
  virtual HRESULT get_Position(int32_t* Value) = 0;
  virtual HRESULT put_Position(int32_t Value) = 0;
  virtual HRESULT get_Message(BSTR* Message) = 0;
  virtual HRESULT put_Message(BSTR Message) = 0;
  virtual HRESULT Step() = 0;  // by the step value
};

// ---- figures that follow the mouse, drawn so that drawing them again removes them

// One that isn't started answers AddPoint, MoveTo and Stop with S_OK and does nothing.
struct IHostFeedback : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{D49305FC-DC8D-4A16-9014-8FB3A61ECC7D}"_guid;
  virtual HRESULT putref_Display(IHostScreenDisplay* Display) = 0;
  virtual HRESULT putref_Symbol(IHostSymbol* Symbol) = 0;
  virtual HRESULT Start(IHostGeometry* Point) = 0;  // of the shape feedback: the shape
  virtual HRESULT AddPoint(IHostPoint* Point) = 0;
  virtual HRESULT MoveTo(IHostPoint* Point) = 0;
  // Erases the figure and gives the line of the start and the added points; null for a single one. `Geometry`
  // may be null.
  virtual HRESULT Stop(IHostGeometry** Geometry) = 0;
  virtual HRESULT Refresh(uint32_t hDC) = 0;  // after the map was shown anew
};

// ---- classes

inline constexpr CLSID CLSID_HostDisplayTransformation = "{F7B1836F-4962-4C9B-99C2-F0D1A8DE3308}"_guid;
inline constexpr CLSID CLSID_HostScreenDisplay = "{6B29426C-E38E-4A41-884D-A5B34DE61E29}"_guid;
inline constexpr CLSID CLSID_HostInvalidArea = "{A802BA72-D947-11D1-8484-0000F875B9C6}"_guid;
inline constexpr CLSID CLSID_HostTransparencyFilter = "{AD754A65-13B4-11D3-B89D-00600802E603}"_guid;
inline constexpr CLSID CLSID_HostLayerAuxObject = CLSID_HostTransparencyFilter;
inline constexpr CLSID CLSID_HostCancelTracker = "{EB16E597-B4F7-11D0-865F-0000F8751720}"_guid;
inline constexpr CLSID CLSID_HostLineFeedback = "{118D9D72-41C2-4C48-AAD1-593F007C80B8}"_guid;
inline constexpr CLSID CLSID_HostCircleFeedback =
    "{380550EB-70D6-435F-821A-590B6CC87F31}"_guid;  // about its start, through the moving point
inline constexpr CLSID CLSID_HostFeedbackKind3 = CLSID_HostCircleFeedback;
inline constexpr CLSID CLSID_HostShapeFeedback =
    "{0976305C-AEF7-4FDA-8916-0A89DFBBD4FD}"_guid;  // shows a shape until it is stopped
inline constexpr CLSID CLSID_HostFeedbackKind2 = CLSID_HostShapeFeedback;

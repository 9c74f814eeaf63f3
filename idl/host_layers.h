// Layers of a map, their children, options, identification and data sources, renderers of feature layers, and
// the factories that make layers. The map implements these for feature and group layers; other servers bring
// layers of their own.
#pragma once

#include "idl/host_enumerations.h"
#include "idl/host_symbols.h"

struct IHostArray;
struct IHostFeature;
struct IHostFeatureClass;
struct IHostFeatureCursor;
struct IHostName;
struct IHostQueryFilter;
struct IHostSelectionSet;

// ---- every layer

struct IHostLayer : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{34C20002-4D3C-11D0-92D8-00805F7C28B0}"_guid;
  virtual HRESULT get_Name(BSTR* Name) = 0;
  virtual HRESULT put_Name(BSTR Name) = 0;
  virtual HRESULT get_Valid(VARIANT_BOOL* Valid) = 0;  // its data could be opened
  virtual HRESULT get_AreaOfInterest(IHostEnvelope** Area) = 0;
  // Shown at scales from the maximum scale to the minimum scale (their denominators); 0: no limit.
  virtual HRESULT get_MinimumScale(double* Scale) = 0;
  virtual HRESULT put_MinimumScale(double Scale) = 0;
  virtual HRESULT get_MaximumScale(double* Scale) = 0;
  virtual HRESULT put_MaximumScale(double Scale) = 0;
  virtual HRESULT get_Visible(VARIANT_BOOL* Visible) = 0;
  virtual HRESULT put_Visible(VARIANT_BOOL Visible) = 0;
  virtual HRESULT get_ShowTips(VARIANT_BOOL* ShowTips) = 0;
  virtual HRESULT put_ShowTips(VARIANT_BOOL ShowTips) = 0;
  virtual HRESULT get_TipText(double X, double Y, double Tolerance, BSTR* Text) = 0;  // null: none
  virtual HRESULT get_Cached(VARIANT_BOOL* Cached) = 0;
  virtual HRESULT put_Cached(VARIANT_BOOL Cached) = 0;
  virtual HRESULT get_SupportedDrawPhases(int32_t* Phases) = 0;                   // HostDrawPhase flags
  virtual HRESULT putref_SpatialReference(IHostSpatialReference* Reference) = 0;  // the map's
  virtual HRESULT Draw(HostDrawPhase Phase, IHostDisplay* Display, IHostCancelTracker* TrackCancel) = 0;
};

// A copied layer on the clipboard, as com::WriteObject writes it. The map editor pastes it.
inline constexpr char16_t kHostLayerFormat[] = u"Vosk Layer";

struct IHostLayer2 : IHostLayer {
  using Base = IHostLayer;
  static constexpr GUID iid = "{10354548-5316-48DA-8A95-6A58CE036769}"_guid;
  virtual HRESULT get_HasOwnArea(VARIANT_BOOL* HasOwnArea) = 0;
  virtual HRESULT put_AreaOfInterest(IUnknown* Area) = 0;  // copied; null: the data's extent again
};

// Fired by layers.
struct IHostLayerEvents : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{63533C1C-0B4A-490B-8485-4B5C79248CC1}"_guid;
  virtual HRESULT VisibilityChanged(VARIANT_BOOL Visible) = 0;
};

struct IHostEnumLayer : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{6EA5BFAF-91EC-448A-9381-42726A7F2975}"_guid;
  virtual HRESULT Next(IHostLayer** Layer) = 0;  // S_FALSE and null at the end
  virtual HRESULT Reset() = 0;
};

// ---- layers made of layers

struct IHostCompositeLayer : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{196AE72C-0341-4D02-9674-A5E4576E0C55}"_guid;
  virtual HRESULT get_Count(int32_t* Count) = 0;
  virtual HRESULT get_Layer(int32_t Index, IHostLayer** Layer) = 0;  // null when there is none
};

struct IHostExpandableLayer : IHostCompositeLayer {
  using Base = IHostCompositeLayer;
  static constexpr GUID iid = "{85CE7718-0210-406E-9903-F1A1DB621132}"_guid;
  virtual HRESULT get_Expanded(VARIANT_BOOL* Expanded) = 0;  // its children show in the contents list
  virtual HRESULT put_Expanded(VARIANT_BOOL Expanded) = 0;
};
using IHostLayerFacet4 = IHostExpandableLayer;

// The map's own group of layers.
struct IHostGroupLayer : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{EDAD6644-1810-11D1-86AE-0000F8751720}"_guid;
  virtual HRESULT AddLayer(IHostLayer* Layer, int32_t Index) = 0;  // beyond the last: at the end
  virtual HRESULT DeleteLayer(IHostLayer* Layer) = 0;
};

// ---- pictures, effects and options

// Handles of pictures, which stay the layer's: as it stands in a list, and chosen there.
struct IHostLayerImages : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{E70C201A-A55D-4991-8B7F-6B9BB88FD252}"_guid;
  virtual HRESULT get_SmallImage(uint32_t* Bitmap) = 0;
  virtual HRESULT get_SmallSelectedImage(uint32_t* Bitmap) = 0;
  virtual HRESULT get_LargeImage(uint32_t* Bitmap) = 0;
  virtual HRESULT get_LargeSelectedImage(uint32_t* Bitmap) = 0;
};
using IHostLayerFacet5 = IHostLayerImages;

struct IHostLayerFilter : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{3E4C10E4-90A6-47AC-8939-1161524967F0}"_guid;
  virtual HRESULT get_HasDisplayFilter(VARIANT_BOOL* HasFilter) = 0;
  virtual HRESULT put_DisplayFilter(IUnknown* Filter) = 0;             // copied
  virtual HRESULT get_DisplayFilter(IHostDisplayFilter** Filter) = 0;  // a copy
};
using IHostLayerFacet8 = IHostLayerFilter;
using IHostLayerFacet8b = IHostLayerFilter;

// Only the transparency has an effect.
struct IHostLayerEffects : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{B30D1A11-6D03-436C-81FE-9642481BECC6}"_guid;
  virtual HRESULT get_SupportsTransparency(VARIANT_BOOL* Supports) = 0;
  virtual HRESULT get_SupportsEffectB(VARIANT_BOOL* Supports) = 0;
  virtual HRESULT get_SupportsEffectC(VARIANT_BOOL* Supports) = 0;
  virtual HRESULT put_EffectA(int16_t Value) = 0;
  virtual HRESULT get_EffectA(int16_t* Value) = 0;
  virtual HRESULT get_Transparency(int16_t* Percent) = 0;
  virtual HRESULT put_Transparency(int16_t Percent) = 0;
  virtual HRESULT get_EffectB(int16_t* Value) = 0;
  virtual HRESULT put_EffectB(int16_t Value) = 0;
  virtual HRESULT get_EffectC(int16_t* Value) = 0;
  virtual HRESULT put_EffectC(int16_t Value) = 0;
};
using IHostLayerFacet9 = IHostLayerEffects;

// Set by changes that show only after drawing; who opened a property sheet redraws then.
struct IHostLayerFlagOption : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{79ABB6AA-87B3-4820-ACAA-4CD2D46B75AA}"_guid;
  virtual HRESULT get_DrawingPropsDirty(VARIANT_BOOL* Dirty) = 0;
  virtual HRESULT put_DrawingPropsDirty(VARIANT_BOOL Dirty) = 0;
};

struct IHostLayerNumberOption : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{26610C68-FB00-4205-B9C9-FF00821EE61A}"_guid;
  virtual HRESULT get_NumberOption(double* Value) = 0;  // kept, without effect
  virtual HRESULT put_NumberOption(double Value) = 0;
};

// ---- what lies at a place

struct IHostLayerIdentify : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{5F83FA25-CAD3-402A-A26B-CC62863352C3}"_guid;
  virtual HRESULT Identify(IHostGeometry* Geometry, IHostArray** Objects) = 0;
};
using IHostLayerFacet6 = IHostLayerIdentify;

// The objects answer IHostIdentifyView. S_FALSE: an empty list.
struct IHostLayerIdentify2 : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{017F5FF6-CB94-4AB1-B31F-9CFB9E75F01C}"_guid;
  virtual HRESULT Identify(IHostGeometry* Geometry, IHostCancelTracker* TrackCancel,
                           IHostArray** Objects) = 0;
  virtual HRESULT put_IdentifyScale(double Scale) = 0;  // children outside their scale range are left out
};
using IHostLayerFacet7 = IHostLayerIdentify2;

// One found object, as the identify window lists and shows it.
struct IHostIdentifyView : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{08DDC2FA-A9C2-4292-9D93-791E4B4BA845}"_guid;
  virtual HRESULT CanIdentify(IHostLayer* Layer, VARIANT_BOOL* CanIdentify) = 0;
  virtual HRESULT get_hWnd(int32_t* hWnd) = 0;  // to be placed into another window
  virtual HRESULT get_Name(BSTR* Name) = 0;
  virtual HRESULT get_Layer(IHostLayer** Layer) = 0;
  virtual HRESULT Flash(IHostScreenDisplay* Display) = 0;
  virtual HRESULT Reserved() = 0;  // E_NOTIMPL
};

struct IHostIdentifyViewFacet : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{6C686298-C655-4BF7-9B2A-252FBFFBD08C}"_guid;
  virtual HRESULT putref_Object(IUnknown* Object) = 0;
};

// ---- data sources

struct IHostDataLayer : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{E4F322F8-432E-479D-BAA2-6FE722785D70}"_guid;
  virtual HRESULT get_DataSourceName(IHostName** Name) = 0;
  virtual HRESULT put_DataSourceName(IHostName* Name) = 0;  // opens it
  virtual HRESULT CanUse(IHostName* Name, VARIANT_BOOL* CanUse) = 0;
  virtual HRESULT IsConnected(int32_t Option, VARIANT_BOOL* Connected) = 0;
  // The document's path, or a folder with its trailing separator: the layer stores paths relative to it.
  virtual HRESULT get_RelativeBase(BSTR* Path) = 0;
  virtual HRESULT put_RelativeBase(BSTR Path) = 0;
};

struct IHostDataLayer2 : IHostDataLayer {
  using Base = IHostDataLayer;
  static constexpr GUID iid = "{5DF96F7A-0F0D-42BC-8359-1B421D2A7316}"_guid;
  virtual HRESULT Disconnect() = 0;
  virtual HRESULT IsInWorkspace(IUnknown* Workspace, VARIANT_BOOL* IsIn) = 0;
};

// Makes layers of what the user chose in the catalog.
struct IHostLayerFactory : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{CC6D3D71-48B4-11D0-92D7-00805F7C28B0}"_guid;
  virtual HRESULT get_Name(BSTR* Name) = 0;
  virtual HRESULT get_Category(BSTR* Category) = 0;
  virtual HRESULT get_Option(int32_t* Option) = 0;  // 0
  virtual HRESULT CanCreate(IUnknown* Name, VARIANT_BOOL* CanCreate) = 0;
  virtual HRESULT Create(IUnknown* Name, IHostEnumLayer** Layers) = 0;  // may be empty after a failure
};

// ---- feature layers

// How the features of one class are drawn.
struct IHostFeatureRenderer : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{F53883BC-1975-4FE7-969D-76DB08C59B7E}"_guid;
  virtual HRESULT CanRender(IHostFeatureClass* Class, IHostDisplay* Display, VARIANT_BOOL* CanRender) = 0;
  virtual HRESULT PrepareFilter(IHostFeatureClass* Class,
                                IHostQueryFilter* Filter) = 0;  // adds the fields it needs
  virtual HRESULT Draw(IHostFeatureCursor* Cursor, HostDrawPhase Phase, IHostDisplay* Display,
                       IHostCancelTracker* TrackCancel) = 0;
  virtual HRESULT get_SymbolByFeature(IHostFeature* Feature, IHostSymbol** Symbol) = 0;
  virtual HRESULT get_RenderPhase(HostDrawPhase Phase, VARIANT_BOOL* Renders) = 0;
  virtual HRESULT putref_ExclusionSet(IUnknown* Set) = 0;  // IHostFeatureIDSet; null: all are drawn
};

struct IHostFeatureIDSet : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{E8D290F2-13F8-4328-894C-B734A05046E1}"_guid;
  virtual HRESULT Contains(int32_t OID, VARIANT_BOOL* Contains) = 0;
};

enum HostSelectionMethod : int32_t {
  hostSelectNew = 0,
  hostSelectAdd = 1,
  hostSelectRemove = 2,
  hostSelectAmong = 3,
  hostSelectInvert = 4,
};

struct IHostRenderedFeatureLayer : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{40A9E885-5533-11D0-98BE-00805F7CED21}"_guid;
  virtual HRESULT get_FeatureClass(IHostFeatureClass** Class) = 0;
  virtual HRESULT putref_FeatureClass(IHostFeatureClass* Class) = 0;
  virtual HRESULT get_Renderer(IHostFeatureRenderer** Renderer) = 0;
  virtual HRESULT putref_Renderer(IHostFeatureRenderer* Renderer) = 0;  // takes part from the next draw on
  virtual HRESULT Search(IHostQueryFilter* Filter, VARIANT_BOOL Recycling, IHostFeatureCursor** Cursor) = 0;
  virtual HRESULT get_SelectionSet(IHostSelectionSet** Selection) = 0;
  virtual HRESULT putref_SelectionSet(IHostSelectionSet* Selection) = 0;
  virtual HRESULT SelectFeatures(IHostQueryFilter* Filter, HostSelectionMethod Method) = 0;
};
using IHostLayerFileFacet = IHostRenderedFeatureLayer;

// ---- categories and classes

inline constexpr CATID CATID_HostLayerFactories = "{34C20001-4D3C-11D0-92D8-00805F7C28B0}"_guid;
inline constexpr CATID CATID_HostIdentifyViews = "{997E7AC0-D353-11D2-8CD0-00C04F5B951E}"_guid;

inline constexpr CLSID CLSID_HostFeatureLayer = "{66BE00A7-BC66-43A4-84C5-27B3629F5035}"_guid;
inline constexpr CLSID CLSID_HostGroupLayer = "{05725280-EFDF-4B27-8D32-4966B6858F36}"_guid;
inline constexpr CLSID CLSID_HostSimpleRenderer = "{C65CBE50-C173-4F9E-9440-C72DFA5F7276}"_guid;
inline constexpr CLSID CLSID_HostFeatureLayerFactory = "{59C768EE-7471-4A9A-B401-C8F1D8F85BCA}"_guid;

// The host's editor: one session on one workspace, operations that can be undone, places to snap to.
#pragma once

#include "idl/host_enumerations.h"

enum HostGeometryType : int32_t;
struct IHostApplication;
struct IHostFeature;
struct IHostFeatureClass;
struct IHostGeometry;
struct IHostPoint;
struct IHostRow;
struct IHostScreenDisplay;
struct IHostSymbol;
struct IHostWorkspace;

// Registered in this category.
inline constexpr GUID CATID_HostSnapAgents = "{5844F9F6-DC03-11D2-9F26-00C04F6BC979}"_guid;

struct IHostSnapAgent : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{BF2E52B9-E7B5-4D12-A213-B4AA1AA0F83E}"_guid;
  virtual HRESULT get_Name(BSTR* Name) = 0;
  // Moves `Point` when there is something within `Tolerance`, in
  // the units of the point; `Snapped` may be null.
  virtual HRESULT Snap(IHostGeometry* Geometry, IHostPoint* Point, double Tolerance,
                       VARIANT_BOOL* Snapped) = 0;
};

struct IHostOperation : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{80A807AB-7BB9-11D0-87EC-080009EC732A}"_guid;
  virtual HRESULT get_MenuString(BSTR* Text) = 0;
  virtual HRESULT get_CanUndo(VARIANT_BOOL* CanUndo) = 0;
  virtual HRESULT get_CanRedo(VARIANT_BOOL* CanRedo) = 0;
  virtual HRESULT Do() = 0;
  virtual HRESULT Undo() = 0;
  virtual HRESULT Redo() = 0;
};

enum HostEditState : int32_t { hostNotEditing = 0, hostEditing = 1 };

// Found by `FindExtension` with CLSID_HostEditor.
struct IHostEditor : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{2866E6B0-C00B-11D0-802B-0000F8037368}"_guid;
  virtual HRESULT get_Application(IHostApplication** Application) = 0;
  virtual HRESULT get_EditState(HostEditState* State) = 0;
  virtual HRESULT get_EditWorkspace(
      IHostWorkspace** Workspace) = 0;  // the live object; null outside a session
  virtual HRESULT get_Display(IHostScreenDisplay** Display) = 0;
  // Features of the edited workspace that are chosen on the map, as a copy.
  virtual HRESULT get_SelectedFeatures(IHostEnumFeature** Features) = 0;
  virtual HRESULT get_SelectionCount(int32_t* Count) = 0;
  virtual HRESULT DrawSnapMarker(IHostPoint* Point) = 0;  // twice at one place restores the picture
  virtual HRESULT StartOperation() = 0;
  virtual HRESULT StopOperation(BSTR Name) = 0;
  virtual HRESULT AbortOperation() = 0;
  virtual HRESULT StartEditing(IHostWorkspace* Workspace) = 0;
  virtual HRESULT StopEditing(VARIANT_BOOL Save) = 0;  // a failure leaves the session open
  virtual HRESULT SaveEdits() = 0;
  virtual HRESULT HasEdits(VARIANT_BOOL* HasEdits) = 0;
};
using IHostSnapEnvironment = IHostEditor;

// One operation that several owners share: it begins with the first start and ends with the last stop, under
// the last name that isn't empty. Owners are told apart by identity and aren't kept.
struct IHostSharedOperation : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{1827B323-1D09-4B7E-9BFF-08212C196270}"_guid;
  virtual HRESULT Start(IUnknown* Owner) = 0;  // S_FALSE: this owner takes part already, which isn't counted
  virtual HRESULT Stop(IUnknown* Owner,
                       BSTR Name) = 0;         // S_FALSE: it doesn't take part, or another one aborted
  virtual HRESULT Abort(IUnknown* Owner) = 0;  // takes everything back, also for the others
};

struct IHostEditorFacet : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{199B7810-B38E-11D1-846F-0000F875B9C6}"_guid;
  virtual HRESULT get_SnapSymbol(IHostSymbol** Symbol) = 0;  // never null
};

enum HostSnapToleranceUnits : int32_t { hostSnapPixels = 0, hostSnapMapUnits = 1 };

struct IHostEditorSnapping : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{99305F46-EF10-11D0-AACA-0000F804EB00}"_guid;
  virtual HRESULT SnapPoint(IHostPoint* Point,
                            VARIANT_BOOL* Snapped) = 0;  // moves the point; `Snapped` may be null
  virtual HRESULT get_SnapToleranceUnits(HostSnapToleranceUnits* Units) = 0;
  virtual HRESULT put_SnapToleranceUnits(HostSnapToleranceUnits Units) = 0;
  virtual HRESULT get_SnapTolerance(double* Tolerance) = 0;
  virtual HRESULT put_SnapTolerance(double Tolerance) = 0;
  virtual HRESULT get_SnapAgentCount(int32_t* Count) = 0;
  virtual HRESULT get_SnapAgent(int32_t Index, IHostSnapAgent** Agent) = 0;
};
using IHostMergeFacet = IHostEditorSnapping;

enum HostSnapHit : int32_t { hostSnapVertex = 1, hostSnapEdge = 4 };

// Snaps to the features of one class.
struct IHostFeatureSnapAgent : IHostSnapAgent {
  using Base = IHostSnapAgent;
  static constexpr GUID iid = "{2866E6B4-C00B-11D0-802B-0000F8037368}"_guid;
  virtual HRESULT get_FeatureClass(IHostFeatureClass** Class) = 0;
  virtual HRESULT get_HitKind(HostSnapHit* Kind) = 0;
  // What the last snap hit: the feature, and its vertex or segment. Null when it hit nothing.
  virtual HRESULT get_Hit(IHostFeature** Feature, IHostGeometry** Geometry) = 0;
};

// The shape that is being drawn. Vertices keep their IDs.
struct IHostEditSketch : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{AA318468-0F36-4FF7-A4AA-29BCB2919062}"_guid;
  virtual HRESULT get_GeometryType(HostGeometryType* Type) = 0;
  virtual HRESULT put_GeometryType(HostGeometryType Type) = 0;
  virtual HRESULT get_Geometry(IHostGeometry** Geometry) = 0;
  virtual HRESULT putref_Geometry(IHostGeometry* Geometry) = 0;
  virtual HRESULT AddPoint(IHostPoint* Point, VARIANT_BOOL Refresh) = 0;
  virtual HRESULT Refresh() = 0;
};

// Fired by the editor.
struct IHostEditorEvents : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{44276913-98C1-11D1-8464-0000F875B9C6}"_guid;
  virtual HRESULT OnBeforeSave() = 0;
  virtual HRESULT OnUndo() = 0;
  virtual HRESULT OnRedo() = 0;
  virtual HRESULT OnAbort() = 0;
  virtual HRESULT Reserved5() = 0;
  virtual HRESULT Reserved6() = 0;
  virtual HRESULT OnStartEditing() = 0;
  virtual HRESULT OnStopEditing(VARIANT_BOOL Save) = 0;
  virtual HRESULT Reserved9() = 0;
  virtual HRESULT OnSnappingChanged() = 0;  // agents or tolerance; also once after OnStartEditing
  virtual HRESULT Reserved11() = 0;
  // Changes that listeners make to the object are stored after the event.
  virtual HRESULT OnCreateObject(IHostRow* Object) = 0;
  virtual HRESULT OnChangeObject(IHostRow* Object) = 0;
  virtual HRESULT Reserved14() = 0;
};

// Fired by the editor.
struct IHostSketchEvents : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{7D1B6C0E-52A4-4E39-9C1F-3A86E0D4B7F5}"_guid;
  // Somebody draws a corner of a line or an area by hand, for a feature of the class, or drags a vertex
  // there, which has its ID. The shape doesn't have it yet: it takes the corner as listeners leave it.
  virtual HRESULT OnBeforeDraw(IHostPoint* Corner, IHostFeatureClass* Class) = 0;
};

inline constexpr CLSID CLSID_HostEditor = "{F8842F20-BB23-11D0-802B-0000F8037368}"_guid;

// Commands that link the vertices of features to survey points, and move features with their points.
#pragma once

#include "idl/types.h"

struct IHostApplication;
struct IHostEnumFeature;
struct IHostPoint;
struct IHostScreenDisplay;

enum voskSurveyLinkConflictType : int32_t {
  voskSurveySeveralTypes = 0,
  voskSurveyMultipleDorovaVovere = 1,  // several points near one vertex
  voskSurveySameFeature = 2,           // one point near several vertices of a feature
  voskSurveyDifferentFeature = 3,      // ... of several features
};

enum voskSurveyLinkConflictZoomOption : int32_t {
  voskSurveyZoomPercent = 0,
  voskSurveyFixedScale = 1,
  voskSurveyRelativeScale = 2,
};

// A vertex that a link run left alone, since its point isn't certain.
struct ILinkConflict : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{E52409E1-C5BE-11D4-9AC5-00104B47DEC1}"_guid;
  virtual HRESULT get_Position(IHostPoint** Position) = 0;  // in the reference of the map; shared
  virtual HRESULT put_Position(IHostPoint* Position) = 0;
  virtual HRESULT get_Type(voskSurveyLinkConflictType* Type) = 0;
  virtual HRESULT put_Type(voskSurveyLinkConflictType Type) = 0;
};

// The window that steps through the conflicts.
struct ILinkConflictDlg : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{B411FFC9-8ACD-414A-883E-A989894B59F7}"_guid;
  virtual HRESULT get_Application(IHostApplication** Application) = 0;
  virtual HRESULT put_Application(IHostApplication* Application) = 0;  // before it is shown
  virtual HRESULT get_ScreenDisplay(IHostScreenDisplay** ScreenDisplay) = 0;
  virtual HRESULT get_hWnd(int32_t* hWnd) = 0;
  virtual HRESULT get_IsVisible(VARIANT_BOOL* IsVisible) = 0;  // there is a window, even if it's hidden
  virtual HRESULT Show(int16_t ShowCmd) = 0;                   // SW_SHOW or SW_HIDE; others do nothing
  virtual HRESULT Refresh() = 0;                               // features have changed
};

// Fired by the extension below. Places are pixels of the window's map.
struct ILinkConflictWindowEvents : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{6C927AB7-C44A-11D4-91FF-00508B48AE82}"_guid;
  virtual HRESULT OnWindowCreated() = 0;
  virtual HRESULT OnWindowDestroyed() = 0;
  virtual HRESULT OnWindowRefreshed() = 0;
  virtual HRESULT OnMouseMove(int32_t Button, int32_t Shift, int32_t X, int32_t Y) = 0;
  virtual HRESULT OnMouseDown(int32_t Button, int32_t Shift, int32_t X, int32_t Y) = 0;
  virtual HRESULT OnMouseUp(int32_t Button, int32_t Shift, int32_t X, int32_t Y) = 0;
  virtual HRESULT OnKeyDown(int32_t Key, int32_t Shift) = 0;
  virtual HRESULT OnKeyUp(int32_t Key, int32_t Shift) = 0;
};

// Settings of link runs, and the conflicts of the last one, counted from 0.
struct ILinkCommandExtension : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{1E443ED9-C475-11D4-91FF-00508B48AE82}"_guid;
  virtual HRESULT get_LinkConflictDialog(ILinkConflictDlg** Dialog) = 0;  // always the same
  virtual HRESULT get_CountConflicts(int32_t* Count) = 0;
  virtual HRESULT get_Conflict(int32_t Index, ILinkConflict** Conflict) = 0;
  virtual HRESULT get_EditWorkspace(BSTR* PathName) = 0;     // where the run was; null: there was none
  virtual HRESULT ResolveConflict(int32_t Index) = 0;        // takes it off the list
  virtual HRESULT get_LinkTolerance(double* Tolerance) = 0;  // metres
  virtual HRESULT put_LinkTolerance(double Tolerance) = 0;
  // Vertices of other features that lie on a linked one are linked as well.
  virtual HRESULT get_LinkCoincident(VARIANT_BOOL* LinkCoincident) = 0;
  virtual HRESULT put_LinkCoincident(VARIANT_BOOL LinkCoincident) = 0;
  virtual HRESULT get_ZoomOption(voskSurveyLinkConflictZoomOption* ZoomOption) = 0;
  virtual HRESULT put_ZoomOption(voskSurveyLinkConflictZoomOption ZoomOption) = 0;
  virtual HRESULT get_ZoomPercent(int32_t* ZoomPercent) = 0;
  virtual HRESULT put_ZoomPercent(int32_t ZoomPercent) = 0;
  virtual HRESULT get_FixedScale(int32_t* FixedScale) = 0;
  virtual HRESULT put_FixedScale(int32_t FixedScale) = 0;
  virtual HRESULT get_RelativeScale(double* RelativeScale) = 0;
  virtual HRESULT put_RelativeScale(double RelativeScale) = 0;
};

struct ILinkConflictDetection : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{611346A5-7839-41DC-8DEC-339108A12EA3}"_guid;
  // Links what is certain, lists the rest. To be called in an operation of the host's editor.
  virtual HRESULT DetectConflicts(IHostEnumFeature* EnumFeature) = 0;
};

inline constexpr GUID LIBID_Linkwright = "{5101D5A5-1169-11D4-A58E-006008BB6EB9}"_guid;

inline constexpr CLSID CLSID_LinkTool = "{40F7B114-2682-11D4-B1BE-00104B4C88FE}"_guid;
inline constexpr CLSID CLSID_UnlinkTool = "{6AFD0453-947E-11D4-91F5-00508B48AE82}"_guid;
inline constexpr CLSID CLSID_UpdateCommand = "{6AFD0450-947E-11D4-91F5-00508B48AE82}"_guid;
inline constexpr CLSID CLSID_LinkCommand = "{71874627-486F-11D4-B1D9-00104B4C88FE}"_guid;
inline constexpr CLSID CLSID_LinkCommandExtension = "{1E443EDA-C475-11D4-91FF-00508B48AE82}"_guid;
inline constexpr CLSID CLSID_LinkConflictGeneralPP = "{A53690E1-EC89-11D4-9B12-00104B47DEC1}"_guid;
inline constexpr CLSID CLSID_ShowLinkConflictsCommand = "{D69811A1-D646-11D4-9ADF-00104B47DEC1}"_guid;
inline constexpr CLSID CLSID_UnlinkCommand = "{60487EE7-D0C3-11D4-9F93-00104B4C8512}"_guid;
inline constexpr CLSID CLSID_AutoLinkDorovaVovereCommand = "{43F26AED-4447-11D5-921B-00508B48AE82}"_guid;
inline constexpr CLSID CLSID_FromFeatureToComputationsCommand = "{6D919104-5983-11D5-A041-00104B4C8512}"_guid;

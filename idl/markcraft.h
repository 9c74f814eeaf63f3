// Tools and drawing for survey points.
#pragma once

#include "idl/survey_renderer.h"

struct IComputation;
struct ICoordinate;
struct IEnumSurveyObject;
struct IHostApplication;
struct IHostArray;
struct IHostPoint;
struct IHostScreenDisplay;
struct IHostSymbol;
struct IKVCoordinate;
struct ISurvey;
struct ISurveyDataset;
struct ISurveyPoint;

enum voskSurveyPointManagementType : int32_t {
  voskSurveyNoAutomation = 0,
  voskSurveyCopyFromGISCoordinate = 1,
  voskSurveyCopyFromOwnerSurvey = 2,
};

enum voskSurveyPointInToleranceCriteria : int32_t {
  voskSurveySelectedPointsInSurveyExplorer = 0,
  voskDorovaVovereInSurveyDataset = 1,
  voskDorovaVovereInCurrentExtent = 2,
  voskDorovaVovereInSurveyProject = 3,
};

enum voskSurveyPointInToleranceConflictZoomOption : int32_t {
  voskSurveyPointInToleranceConflictZoomPercent = 0,
  voskSurveyPointInToleranceConflictFixedScale = 1,
  voskSurveyPointInToleranceConflictRelativeScale = 2,
};

// Names for new points, and coordinates for points that a computation needs in its survey. NextPointName with
// CheckUnusedPrev repeats a name until a point has it. What NextPoint and ManageSurveyPoint hand out isn't
// stored yet; a new coordinate isn't attached to its point either.
struct IMarkcraftSurveyEditorExtension : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{B5E793E7-1321-11D5-BAE9-C8AA62000000}"_guid;
  virtual HRESULT get_PointNameTemplate(BSTR* PointNameTemplate) = 0;
  virtual HRESULT put_PointNameTemplate(BSTR PointNameTemplate) = 0;
  virtual HRESULT get_PointNameIncrement(double* PointNameIncrement) = 0;
  virtual HRESULT put_PointNameIncrement(double PointNameIncrement) = 0;
  virtual HRESULT get_CurrentPointName(BSTR* CurrentPointName) = 0;  // the name that was handed out last
  virtual HRESULT NextPointName(VARIANT_BOOL CheckUnusedPrev, ISurvey* TargetSurvey, BSTR* PointName) = 0;
  virtual HRESULT NextPoint(VARIANT_BOOL CheckUnusedPrev, ISurvey* TargetSurvey,
                            ISurveyPoint** SurveyPoint) = 0;
  virtual HRESULT get_AutoComplete(VARIANT_BOOL* AutoComplete) = 0;
  virtual HRESULT put_AutoComplete(VARIANT_BOOL AutoComplete) = 0;
  virtual HRESULT get_CoolFlash(VARIANT_BOOL* CoolFlash) = 0;
  virtual HRESULT put_CoolFlash(VARIANT_BOOL CoolFlash) = 0;
  virtual HRESULT get_PointManagementType(voskSurveyPointManagementType* PointManagementType) = 0;
  virtual HRESULT put_PointManagementType(voskSurveyPointManagementType PointManagementType) = 0;
  virtual HRESULT ManageSurveyPoint(ISurveyPoint* SurveyPoint, ISurvey* TargetSurvey,
                                    IComputation* ExcludedComputation, ICoordinate** NewCoordinate) = 0;
};

// The parts of the current name.
struct IMarkcraftSurveyEditorExtension2 : IMarkcraftSurveyEditorExtension {
  using Base = IMarkcraftSurveyEditorExtension;
  static constexpr GUID iid = "{EC778C32-B6FC-4B08-963B-61762BA4479B}"_guid;
  virtual HRESULT put_Prefix(BSTR Prefix) = 0;
  virtual HRESULT get_Prefix(BSTR* Prefix) = 0;
  virtual HRESULT put_NumericalPart(double NumericalPart) = 0;
  virtual HRESULT get_NumericalPart(double* NumericalPart) = 0;
  virtual HRESULT put_Postfix(BSTR Postfix) = 0;
  virtual HRESULT get_Postfix(BSTR* Postfix) = 0;
};

// Draws points with their names and error ellipses.
struct IKVPointRenderer : ISurveyRenderer {
  using Base = ISurveyRenderer;
  static constexpr GUID iid = "{A5479F0A-A111-44AA-B6D9-F5C1AADF667B}"_guid;
  virtual HRESULT get_WhereClause(BSTR* WhereClause) = 0;
  virtual HRESULT put_WhereClause(BSTR WhereClause) = 0;
  virtual HRESULT get_PointSymbol(IHostSymbol** PointSymbol) = 0;
  virtual HRESULT putref_PointSymbol(IHostSymbol* PointSymbol) = 0;
  virtual HRESULT get_PointLabel(BSTR* PointLabel) = 0;
  virtual HRESULT put_PointLabel(BSTR PointLabel) = 0;
  virtual HRESULT get_PointDescription(BSTR* PointDescription) = 0;
  virtual HRESULT put_PointDescription(BSTR PointDescription) = 0;
  virtual HRESULT get_PointTextRendererProperties(
      ISurveyTextRendererProperties** PointTextRendererProperties) = 0;
  virtual HRESULT get_ShowEllipse(VARIANT_BOOL* ShowEllipse) = 0;
  virtual HRESULT put_ShowEllipse(VARIANT_BOOL ShowEllipse) = 0;
  virtual HRESULT get_EllipseScale(double* EllipseScale) = 0;
  virtual HRESULT put_EllipseScale(double EllipseScale) = 0;
  virtual HRESULT get_EllipseSymbol(IHostSymbol** EllipseSymbol) = 0;
  virtual HRESULT putref_EllipseSymbol(IHostSymbol* EllipseSymbol) = 0;
  virtual HRESULT get_EllipseLabel(BSTR* EllipseLabel) = 0;
  virtual HRESULT put_EllipseLabel(BSTR EllipseLabel) = 0;
  virtual HRESULT get_EllipseDescription(BSTR* EllipseDescription) = 0;
  virtual HRESULT put_EllipseDescription(BSTR EllipseDescription) = 0;
};

// ---- doubled points

// A point with a neighbour within the limits.
struct IToleranceConflict : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{6E01C56A-C5C1-43BB-B088-CB04ACF22514}"_guid;
  virtual HRESULT GetConflictData(int32_t* SPID, int32_t* ClassID, ISurveyDataset** SDS) = 0;
  virtual HRESULT PutConflictData(int32_t SPID, int32_t ClassID, ISurveyDataset* SDS) = 0;
  virtual HRESULT get_Position(IHostPoint** Position) = 0;  // in the dataset's reference; E_FAIL: not known
  virtual HRESULT putref_Position(IHostPoint* Position) = 0;
};

// The window that steps through the conflicts.
struct IPointInToleranceCommandDlg : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{521F6590-5D31-4A1B-985B-F4D76351D20F}"_guid;
  virtual HRESULT Show(int32_t ShowCmd) = 0;  // SW_SHOW: from the first conflict on; SW_HIDE
  virtual HRESULT Refresh() = 0;              // points have changed
  virtual HRESULT get_Application(IHostApplication** Application) = 0;
  virtual HRESULT putref_Application(IHostApplication* Application) = 0;
  virtual HRESULT get_ScreenDisplay(IHostScreenDisplay** ScreenDisplay) = 0;
  virtual HRESULT get_IsVisible(VARIANT_BOOL* IsVisible) = 0;  // there is a window, even if it's hidden
};

// Fired by the extension below. Places are pixels of the window's map.
struct IPointInToleranceConflictWindowEvents : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{8D4EACDE-39E1-4184-83F5-4BD377EF3991}"_guid;
  virtual HRESULT OnWindowCreated() = 0;
  virtual HRESULT OnWindowDestroyed() = 0;
  virtual HRESULT OnWindowRefreshed() = 0;
  virtual HRESULT OnMouseMove(int32_t Button, int32_t Shift, int32_t X, int32_t Y) = 0;
  virtual HRESULT OnMouseDown(int32_t Button, int32_t Shift, int32_t X, int32_t Y) = 0;
  virtual HRESULT OnMouseUp(int32_t Button, int32_t Shift, int32_t X, int32_t Y) = 0;
  virtual HRESULT OnKeyDown(int32_t Key, int32_t Shift) = 0;
  virtual HRESULT OnKeyUp(int32_t Key, int32_t Shift) = 0;
};

// Finds doubled points and keeps the list of them. Conflicts count from 0.
struct ISurveyPointInToleranceCommandExtension : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{1165B217-81C5-4BF6-BA79-23D439B3E96A}"_guid;
  virtual HRESULT get_PointInToleranceConflictDlg(IPointInToleranceCommandDlg** Dlg) = 0;  // always the same
  virtual HRESULT get_CountConflicts(int32_t* Count) = 0;
  virtual HRESULT ResolveConflict(int32_t Index) = 0;  // takes it off the list
  // Looks again: what is no conflict any more leaves the list.
  virtual HRESULT CheckConflict(int32_t Index, VARIANT_BOOL* Found) = 0;
  virtual HRESULT ResetConflicts() = 0;
  virtual HRESULT get_HzTolerance(double* HzTolerance) = 0;  // in the unit of the map
  virtual HRESULT put_HzTolerance(double HzTolerance) = 0;
  virtual HRESULT get_VTolerance(double* VTolerance) = 0;  // below 0: heights don't matter
  virtual HRESULT put_VTolerance(double VTolerance) = 0;
  virtual HRESULT get_ToleranceCriteria(voskSurveyPointInToleranceCriteria* ToleranceCriteria) = 0;
  virtual HRESULT put_ToleranceCriteria(voskSurveyPointInToleranceCriteria ToleranceCriteria) = 0;
  virtual HRESULT get_Conflict(int32_t Index, IToleranceConflict** ToleranceConflict) = 0;
  virtual HRESULT get_ZoomOption(voskSurveyPointInToleranceConflictZoomOption* ZoomOption) = 0;
  virtual HRESULT put_ZoomOption(voskSurveyPointInToleranceConflictZoomOption ZoomOption) = 0;
  virtual HRESULT get_ZoomPercent(int32_t* ZoomPercent) = 0;
  virtual HRESULT put_ZoomPercent(int32_t ZoomPercent) = 0;
  virtual HRESULT get_FixedScale(int32_t* FixedScale) = 0;
  virtual HRESULT put_FixedScale(int32_t FixedScale) = 0;
  virtual HRESULT get_RelativeScale(double* RelativeScale) = 0;
  virtual HRESULT put_RelativeScale(double RelativeScale) = 0;
};

struct IToleranceConflictDetection : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{B7E7CA15-13F9-42EC-B4A1-E0DD9A071205}"_guid;
  virtual HRESULT DetectConflicts(IEnumSurveyObject* EnumSurveyPoint) = 0;    // a new list
  virtual HRESULT DetectSurveyPointConflicts(ISurveyPoint* SurveyPoint) = 0;  // adds to the list
};

// ---- merging two points

// Fired by the extension below.
struct ISurveyPointMergeToolEvents : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{DE0A9128-8585-4A5F-BA2E-213EC1DB9706}"_guid;
  virtual HRESULT OnMergeFinished(SAFEARRAY** PointValueArray, int32_t AttributeCount) = 0;
  virtual HRESULT OnMergeStarted() = 0;
};

// Lets others watch merges: what the point that vanished had in its fields, and the coordinates that the
// other one got from it.
struct ISurveyPointMergeToolExtension : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{BDF8C147-B1F6-4A4C-AF72-10A2D201BD62}"_guid;
  virtual HRESULT FireMergeStart() = 0;
  virtual HRESULT FireMergeFinish(SAFEARRAY** PointAttributeArray, int32_t AttributeCount) = 0;
  // S_FALSE: there are none.
  virtual HRESULT GetMergedCoordinates(IHostArray** Coordinates, int32_t* CoordinatCount) = 0;
};

// How the merge tool tells the extension.
struct ISurveyPointMergeToolData : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{7DB38AB4-3A30-4DA8-910C-ABA6190479D3}"_guid;
  virtual HRESULT AddMergedCoordinate(IKVCoordinate* Coordinate) = 0;
  virtual HRESULT ClearMergedCoordinates() = 0;
  virtual HRESULT AppendPointValue(VARIANT* Value) = 0;
  // A copy in place of what the caller has there. Without values: null, and Count stays.
  virtual HRESULT GetPointValues(SAFEARRAY** Values, int32_t* Count) = 0;
  virtual HRESULT ClearPointValues() = 0;
};

inline constexpr CLSID CLSID_KVPointRenderer = "{69D3F675-10F1-11D5-BAE9-C8AA62000000}"_guid;
inline constexpr CLSID CLSID_KVPointRendererSnapAgent = "{5140DAA4-1459-11D5-BAED-50A205000000}"_guid;
inline constexpr CLSID CLSID_KVPointQueryDefView = "{3EB6B839-196E-11D5-BAF5-CAD001000000}"_guid;
inline constexpr CLSID CLSID_KVPointRendererGeneralPP = "{69D3F677-10F1-11D5-BAE9-C8AA62000000}"_guid;
inline constexpr CLSID CLSID_MarkcraftSurveyEditorPP = "{B5E793E6-1321-11D5-BAE9-C8AA62000000}"_guid;
inline constexpr CLSID CLSID_MarkcraftSurveyPP = "{B5E793EA-1321-11D5-BAE9-C8AA62000000}"_guid;
inline constexpr CLSID CLSID_KVPointSETool = "{D0419656-1343-11D5-BAEA-5C4760000000}"_guid;
inline constexpr CLSID CLSID_MarkcraftSurveyEditorExtension = "{B5E793E8-1321-11D5-BAE9-C8AA62000000}"_guid;
inline constexpr CLSID CLSID_SurveyPointInToleranceCommandExtension =
    "{1B1198F9-1346-4F4D-B25A-A68E324382CC}"_guid;
inline constexpr CLSID CLSID_SurveyPointInToleranceCommand = "{E4C3F013-A865-4A7C-8882-05BF02C1DF08}"_guid;
inline constexpr CLSID CLSID_PointInToleranceConflictGeneralPP =
    "{A6D5AF3C-89EA-4819-9546-2425EE5461FB}"_guid;
inline constexpr CLSID CLSID_SurveyPointMergeTool = "{EB35A482-7B82-41E1-A277-8FFB7B1215A9}"_guid;
inline constexpr CLSID CLSID_SurveyPointMergeToolExtension = "{1D3EA4AF-F097-4CD2-842C-5CE95A18809F}"_guid;
inline constexpr CLSID CLSID_CoordinateOutOfToleranceCommand = "{1655FA2B-1699-492F-8AA3-E26D10F46DCB}"_guid;
inline constexpr CLSID CLSID_SurveyPointUpdateCommand = "{6BBA582F-D4BD-4C0A-89A1-7064635DD63B}"_guid;
inline constexpr CLSID CLSID_CreatePointsOnVertexCommand = "{52402194-534B-11D5-A037-00104B4C8512}"_guid;
inline constexpr GUID LIBID_Markcraft = "{CD22BCDE-0D49-48A2-A4E2-906EE47D206D}"_guid;

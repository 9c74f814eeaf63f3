// Tools and drawing for survey points.
#pragma once

#include "idl/survey_renderer.h"

struct IComputation;
struct ICoordinate;
struct IHostSymbol;
struct ISurvey;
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

inline constexpr CLSID CLSID_KVPointRenderer = "{69D3F675-10F1-11D5-BAE9-C8AA62000000}"_guid;
inline constexpr CLSID CLSID_KVPointRendererSnapAgent = "{5140DAA4-1459-11D5-BAED-50A205000000}"_guid;
inline constexpr CLSID CLSID_KVPointQueryDefView = "{3EB6B839-196E-11D5-BAF5-CAD001000000}"_guid;
inline constexpr CLSID CLSID_KVPointRendererGeneralPP = "{69D3F677-10F1-11D5-BAE9-C8AA62000000}"_guid;
inline constexpr CLSID CLSID_MarkcraftSurveyEditorPP = "{B5E793E6-1321-11D5-BAE9-C8AA62000000}"_guid;
inline constexpr CLSID CLSID_MarkcraftSurveyPP = "{B5E793EA-1321-11D5-BAE9-C8AA62000000}"_guid;
inline constexpr CLSID CLSID_KVPointSETool = "{D0419656-1343-11D5-BAEA-5C4760000000}"_guid;
inline constexpr CLSID CLSID_MarkcraftSurveyEditorExtension = "{B5E793E8-1321-11D5-BAE9-C8AA62000000}"_guid;
inline constexpr GUID LIBID_Markcraft = "{CD22BCDE-0D49-48A2-A4E2-906EE47D206D}"_guid;

// Tools and drawing for total-station data.
#pragma once

#include "idl/survey_renderer.h"

struct ICompositeMeasurement;
struct IHostSymbol;
struct IPolarMeasurement;
struct ISimpleMeasurement;
struct ISurveyPoint;

enum voskSurveyTacmoRenderingUnit : int32_t {
  voskSurveyTacmoRenderingUnitDefault = 0,
  voskSurveyTacmoRenderingUnitMapUnits = 1,
  voskSurveyTacmoRenderingUnitUIUnits = 2,
};

// Answered by the tools: the measurement that is selected in the form. All fail while another tab is shown.
struct ITacmoToolMeasurementPage : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{314992D1-375B-46E4-9EE5-D7631E44135A}"_guid;
  // The setup is handed out with a reference that the caller releases. On failure there is nothing
  // to release, so the result has to be tested before the pointer is used.
  virtual HRESULT get_ActiveSetup(ICompositeMeasurement** Setup) = 0;
  // Because the measurement is a copy, changing it leaves the form as it was. The changed copy
  // goes back through ModifyActiveMeasurement, a changed target through
  // ModifyActiveMeasurementTargetPoint.
  virtual HRESULT GetActiveMeasurement(IPolarMeasurement** Measurement,
                                       ISurveyPoint** SurveyPoint) = 0;  // a copy
  virtual HRESULT ModifyActiveMeasurement(IPolarMeasurement* Measurement) = 0;
  virtual HRESULT ModifyActiveMeasurementTargetPoint(ISurveyPoint* SurveyPoint) = 0;
  // Asked before the two Modify calls. The answer is in CanModify and not in the HRESULT, which
  // tells whether the question could be answered at all.
  virtual HRESULT CanModifyActiveMeasurement(VARIANT_BOOL* CanModify) = 0;
  virtual HRESULT SetActiveMeasurement(ISimpleMeasurement* Measurement) = 0;  // null: the new one
};

// The methods of ISurveyRenderer take the first places in the vtable and these follow in the order
// written. Inserting or moving one shifts the rest for callers that are already compiled, so a
// changed layout needs a new iid.
struct ITacmoMeasurementRenderer : ISurveyRenderer {
  using Base = ISurveyRenderer;
  static constexpr GUID iid = "{FFE9254F-344A-4548-AE37-B33640E85A07}"_guid;
  // Setups and measurements have matching symbol, label, description and text properties, but the
  // where clause exists for setups alone.
  virtual HRESULT get_SetupWhereClause(BSTR* WhereClause) = 0;
  virtual HRESULT put_SetupWhereClause(BSTR WhereClause) = 0;
  virtual HRESULT get_SetupSymbol(IHostSymbol** Symbol) = 0;
  // A putref property takes a reference to the object itself by COM convention, so a symbol that
  // the caller goes on changing may be the very one that is drawn with.
  virtual HRESULT putref_SetupSymbol(IHostSymbol* Symbol) = 0;
  virtual HRESULT get_SetupLabel(BSTR* Label) = 0;
  virtual HRESULT put_SetupLabel(BSTR Label) = 0;
  virtual HRESULT get_SetupDescription(BSTR* Description) = 0;
  virtual HRESULT put_SetupDescription(BSTR Description) = 0;
  // There is no setter: the text is adjusted through the object that is handed out.
  virtual HRESULT get_SetupTextRendererProperties(ISurveyTextRendererProperties** Properties) = 0;
  virtual HRESULT get_MeasurementSymbol(IHostSymbol** Symbol) = 0;
  virtual HRESULT putref_MeasurementSymbol(IHostSymbol* Symbol) = 0;
  virtual HRESULT get_MeasurementLabel(BSTR* Label) = 0;
  virtual HRESULT put_MeasurementLabel(BSTR Label) = 0;
  virtual HRESULT get_MeasurementDescription(BSTR* Description) = 0;
  virtual HRESULT put_MeasurementDescription(BSTR Description) = 0;
  virtual HRESULT get_MeasurementTextRendererProperties(ISurveyTextRendererProperties** Properties) = 0;
};

// How long lines are drawn: in pixels (VT_I4, type 1) or map units (VT_R8, type 2). Lengths that aren't
// positive or have another type are passed over.
struct ITacmoMeasurementRendererSettings : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{BDA4B7E7-0ABA-4FA4-A1D6-BD1831E42FA6}"_guid;
  virtual HRESULT get_LengthType(voskSurveyTacmoRenderingUnit* Type) = 0;
  virtual HRESULT put_LengthType(voskSurveyTacmoRenderingUnit Type) = 0;
  // Type is given with the value and is independent of the one set by put_LengthType. Choosing a
  // unit and giving its length are therefore two calls.
  virtual HRESULT SetMeasurementLength(voskSurveyTacmoRenderingUnit Type, VARIANT Value) = 0;
  virtual HRESULT GetMeasurementLength(voskSurveyTacmoRenderingUnit Type, VARIANT* Value) = 0;
};
// The same while a dialog is open.
struct ITacmoMeasurementRendererSettingsDef : IUnknown {
  using Base = IUnknown;
  // The methods and their order equal those above, yet the two interfaces are unrelated to the
  // compiler and to COM. A pointer to one is got from the other with QueryInterface, not with a
  // cast, and a method added to one has to be added to the other to keep them alike.
  static constexpr GUID iid = "{D9BFA7C9-4A75-49BD-B2BE-AFE5C56169EB}"_guid;
  virtual HRESULT get_LengthType(voskSurveyTacmoRenderingUnit* Type) = 0;
  virtual HRESULT put_LengthType(voskSurveyTacmoRenderingUnit Type) = 0;
  virtual HRESULT SetMeasurementLength(voskSurveyTacmoRenderingUnit Type, VARIANT Value) = 0;
  virtual HRESULT GetMeasurementLength(voskSurveyTacmoRenderingUnit Type, VARIANT* Value) = 0;
};

inline constexpr CLSID CLSID_TacmoMeasurementRenderer = "{FBA1B2B4-12E0-11D5-BAE9-C8AA62000000}"_guid;
inline constexpr CLSID CLSID_TacmoMeasurementRendererGeneralPP =
    "{FBA1B2B6-12E0-11D5-BAE9-C8AA62000000}"_guid;
inline constexpr CLSID CLSID_TacmoMeasurementRendererLengthPP = "{01D6C9D4-7296-4ACD-A97F-CC12F0C83657}"_guid;
inline constexpr CLSID CLSID_TacmoTacheometryQueryDefView = "{B5F08472-F9DC-46D5-A291-BC594A4C9D53}"_guid;
inline constexpr CLSID CLSID_TacmoResectionQueryDefView = "{C9D54FE5-CD40-43C5-997B-A195DED85989}"_guid;
inline constexpr CLSID CLSID_TacmoFreeStationQueryDefView = "{349F2874-C081-49C8-8C6B-4381BE114ECC}"_guid;
inline constexpr CLSID CLSID_TacmoTraverseQueryDefView = "{03452F7E-7FF7-4379-A555-A284C91EC8F6}"_guid;
inline constexpr CLSID CLSID_TacmoAdjustmentQueryDefView = "{6F8B36C2-4317-45FA-99DA-9378992CAA2C}"_guid;
// Has no counterpart among the tools below: there are tools for the five kinds of computation, but
// none for measurements by themselves.
inline constexpr CLSID CLSID_TacmoMeasurementQueryDefView = "{3EB6B83D-196E-11D5-BAF5-CAD001000000}"_guid;
inline constexpr CLSID CLSID_TacmoTacheometryTool = "{04B65170-33DC-11D5-B941-00508B03EE51}"_guid;
inline constexpr CLSID CLSID_TacmoTraverseTool = "{21B7FB53-15F6-4F98-8191-C9566FEBABC3}"_guid;
inline constexpr CLSID CLSID_TacmoAdjustmentTool = "{4ADC6BEE-CD0E-4047-8172-B4080C4D6D4B}"_guid;
inline constexpr CLSID CLSID_TacmoResectionTool = "{9C7D8BE0-6ED1-451E-BD4C-7556FEE4AD89}"_guid;
inline constexpr CLSID CLSID_TacmoFreeStationTool = "{D7BDEA25-A8C8-441F-BE62-080055FEB687}"_guid;
inline constexpr GUID LIBID_Stationcraft = "{89E971F1-12E5-11D5-BAE9-C8AA62000000}"_guid;

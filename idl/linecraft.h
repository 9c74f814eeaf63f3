// Tools and drawing for COGO data.
#pragma once

#include "idl/survey_renderer.h"

// Declares how COGO measurements are drawn and edited, and the ids of the tools, views and pages
// around them. The renderer is an ISurveyRenderer with symbol, texts and filter added, while the
// length of drawn directions has an interface of its own and a twin for use in a dialog. The
// editor's extension tells whether there is anything to work on, and rows of a traverse store
// their legs one at a time. The class ids at the end let the host create the tools and views
// without knowing their classes.
struct IHostEnvelope;
struct IHostSymbol;

// Go by the comments on the values and not by their names: a length of 40 with type 1 is 40 pixels
// at each map scale, while with type 2 it is 40 units of the shape and changes on the screen with
// the scale.
enum voskSurveyCOGORenderingUnit : int32_t {
  voskSurveyCOGORenderingUnitDefault = 0,
  voskSurveyCOGORenderingUnitMapUnits = 1,  // pixels
  voskSurveyCOGORenderingUnitUIUnits = 2,   // units of the drawn shape
};

// Answered by the editor's extension of the COGO package.
struct ICOGOEditor : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{3E493973-8F30-49F6-BDEC-2F0287DCDE26}"_guid;
  // Whether a survey that can hold COGO data is being edited.
  virtual HRESULT get_HasModel(VARIANT_BOOL* HasModel) = 0;
};

// Derives from ISurveyRenderer, so a pointer to it can be passed wherever a survey renderer is
// taken. The base's methods come first in the layout, so a method added to ISurveyRenderer shifts
// all of these.
struct ICOGOMeasurementRenderer : ISurveyRenderer {
  using Base = ISurveyRenderer;
  static constexpr GUID iid = "{47BB6E95-F5C0-4009-8A90-EE498672CDC2}"_guid;
  virtual HRESULT get_Symbol(IHostSymbol** Symbol) = 0;
  virtual HRESULT putref_Symbol(IHostSymbol* Symbol) = 0;
  virtual HRESULT get_Label(BSTR* Label) = 0;
  virtual HRESULT put_Label(BSTR Label) = 0;
  virtual HRESULT get_Description(BSTR* Description) = 0;
  virtual HRESULT put_Description(BSTR Description) = 0;
  virtual HRESULT put_WhereClause(BSTR WhereClause) = 0;
  virtual HRESULT get_WhereClause(BSTR* WhereClause) = 0;
  // This text and the one for direction and distance have separate properties. Neither has a
  // setter, so callers work through the object they are given.
  virtual HRESULT get_ParallelAndAngleTextRendererProperties(ISurveyTextRendererProperties** Properties) = 0;
  virtual HRESULT get_DirectionAndDistanceTextRendererProperties(
      ISurveyTextRendererProperties** Properties) = 0;
};

// How long directions are drawn: in pixels (VT_I4, type 1) or map units (VT_R8, type 2). Lengths that aren't
// positive or have another type are passed over.
struct ICOGODirectionRendererSettings : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{9CF0A9C3-157F-4814-BE69-1E78A8927535}"_guid;
  virtual HRESULT get_DirectionType(voskSurveyCOGORenderingUnit* Type) = 0;
  virtual HRESULT put_DirectionType(voskSurveyCOGORenderingUnit Type) = 0;
  // Type says which length is meant, apart from the type chosen with put_DirectionType. With type
  // 1, VT_I4 40 is taken, but VT_R8 40.0 or VT_I4 0 is passed over; read the length back with
  // GetDirectionLength to be sure that it was taken.
  virtual HRESULT SetDirectionLength(voskSurveyCOGORenderingUnit Type, VARIANT Value) = 0;
  virtual HRESULT GetDirectionLength(voskSurveyCOGORenderingUnit Type, VARIANT* Value) = 0;
};
// The same while a dialog is open.
struct ICOGOMeasurementRendererDef : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{F82E31CB-03AC-4227-B3DD-1325D6D0F9DA}"_guid;
  // The four methods mirror ICOGODirectionRendererSettings, so values can be copied across call by
  // call: the type, then the length for type 1 and the one for type 2. The iids differ, so the two
  // can't be mistaken for each other in QueryInterface.
  virtual HRESULT get_ActiveDirectionType(voskSurveyCOGORenderingUnit* Type) = 0;
  virtual HRESULT put_ActiveDirectionType(voskSurveyCOGORenderingUnit Type) = 0;
  virtual HRESULT SetDirectionLength(voskSurveyCOGORenderingUnit Type, VARIANT Value) = 0;
  virtual HRESULT GetDirectionLength(voskSurveyCOGORenderingUnit Type, VARIANT* Value) = 0;
};

// Answered by the rows of a traverse's legs.
struct ICOGOTraverseMeasurementGridRow : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{E7B7D5D8-C476-4519-98A2-F2F955814ADF}"_guid;
  // The caller supplies the envelope, so one envelope can be passed to several rows in turn.
  virtual HRESULT Store(IHostEnvelope* InvalidArea) = 0;
};

// Being inline constexpr, these ids can be included in many source files without duplicate
// definitions at link time.
inline constexpr CLSID CLSID_COGOMeasurementRenderer = "{FBA1B2B8-12E0-11D5-BAE9-C8AA62000000}"_guid;
inline constexpr CLSID CLSID_COGOSurveyEditorExtension = "{7D6D4654-F237-11D4-BAC0-106938000000}"_guid;
inline constexpr CLSID CLSID_LinecraftPP = "{7D6D4659-F237-11D4-BAC0-106938000000}"_guid;
inline constexpr CLSID CLSID_COGOMeasurementRendererGeneralPP = "{FBA1B2BA-12E0-11D5-BAE9-C8AA62000000}"_guid;
inline constexpr CLSID CLSID_COGOMeasurementRendererDirectionPP =
    "{0C5B4A29-2932-4901-B385-5558C63FA739}"_guid;
inline constexpr CLSID CLSID_COGODirDistTool = "{5F329255-1240-11D5-9FEE-00104B4C8512}"_guid;
inline constexpr CLSID CLSID_COGODeflAngleDistTool = "{3CF858F1-9ACF-499B-8CAD-3BF24717297E}"_guid;
inline constexpr CLSID CLSID_COGODeltaXYTool = "{57845416-1268-11D5-977D-00105A46CDDF}"_guid;
inline constexpr CLSID CLSID_COGODirDirInterTool = "{2EE73C6B-F2DE-4F41-91DA-25E05A76785D}"_guid;
inline constexpr CLSID CLSID_COGODirDistInterTool = "{4D386072-19E1-11D5-9B64-00104B47DEC1}"_guid;
inline constexpr CLSID CLSID_COGODistDistInterTool = "{BEE464BB-990C-48FD-B550-FD242105F4E3}"_guid;
inline constexpr CLSID CLSID_COGOCircularCurveTool = "{4E82C6F5-33C2-11D5-A014-00104B4C8512}"_guid;
inline constexpr CLSID CLSID_COGOFilletCurveTool = "{49542AB2-2842-11D5-9B79-00104B47DEC1}"_guid;
inline constexpr CLSID CLSID_COGOTraverseTool = "{2BE385E2-4912-11D5-9BB5-00104B47DEC1}"_guid;
inline constexpr CLSID CLSID_COGOStationAndOffsetTool = "{236CA4FD-B4CF-47B4-B7ED-B114ABD593B2}"_guid;
inline constexpr CLSID CLSID_COGOMeasurementQueryDefView = "{3EB6B842-196E-11D5-BAF5-CAD001000000}"_guid;
// From here to COGOStationAndOffsetQueryDefView there is one view for each of the ten COGO tools
// above. Match them by name and not by position, as the two curves come in the opposite order; a
// new tool of this kind needs an entry in both groups.
inline constexpr CLSID CLSID_COGODirDistQueryDefView = "{098F9AD6-4A69-4931-AC01-3DF2A09C992C}"_guid;
inline constexpr CLSID CLSID_COGODeflAngleDistQueryDefView = "{F079152F-7602-414F-8E69-A818A0D44402}"_guid;
inline constexpr CLSID CLSID_COGODeltaXYQueryDefView = "{FA065F4A-EDF9-4B8F-8E0C-CE5D42E4F0FE}"_guid;
inline constexpr CLSID CLSID_COGODirDirInterQueryDefView = "{F899F3E0-8370-4AF6-8E7C-3FD0C3A66C59}"_guid;
inline constexpr CLSID CLSID_COGODirDistInterQueryDefView = "{E0056093-8C6E-4594-8227-B9A532951D68}"_guid;
inline constexpr CLSID CLSID_COGODistDistInterQueryDefView = "{1C10DDDB-89B8-40A1-A75D-F71BDF112405}"_guid;
inline constexpr CLSID CLSID_COGOFilletCurveQueryDefView = "{91F204C3-73CF-42BF-BE81-B1A110AA365C}"_guid;
inline constexpr CLSID CLSID_COGOCircularCurveQueryDefView = "{80FE0A9D-A495-4841-B629-4CA7C2906D77}"_guid;
inline constexpr CLSID CLSID_COGOTraverseQueryDefView = "{000DEECD-6B84-4FB7-AB3B-8E2289199FD8}"_guid;
inline constexpr CLSID CLSID_COGOStationAndOffsetQueryDefView = "{52510D08-C351-4AF0-B67C-B6D893DB6D2B}"_guid;
inline constexpr CLSID CLSID_COGOMeasurementListRow = "{040E71D4-22D4-11D5-BAFC-64C645000000}"_guid;
inline constexpr CLSID CLSID_DirectionAngleCorrectionTool = "{BB912637-A744-4DB5-8021-E18BA0B01C1C}"_guid;
// Names the type library and not a class, so it can't be passed to CoCreateInstance.
inline constexpr GUID LIBID_Linecraft = "{B34C6DD1-E1C6-11D4-BAAF-D8E7B6000000}"_guid;

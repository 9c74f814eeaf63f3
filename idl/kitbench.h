// Shared tools of the packages.
#pragma once

#include "idl/types.h"

struct ISurveyEditor;
struct ISurveyObject;
struct IUnitbase;
enum voskSurveyUOMType : int32_t;

// The units of values in the database (DB), on the screen (UI) and of the survey engine (SI), and conversion
// between them. `Reverse` converts the other way round.
struct IUnitManager : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{089B76E1-9EEA-11D5-9948-00105A904F94}"_guid;
  virtual HRESULT putref_SurveyEditor(ISurveyEditor* SurveyEditor) = 0;
  virtual HRESULT get_SurveyEditor(ISurveyEditor** SurveyEditor) = 0;
  virtual HRESULT GetUnitFromDB(ISurveyObject* SurveyObject, int32_t FieldID, IUnitbase** Unit) = 0;
  virtual HRESULT GetUnitFromUI(voskSurveyUOMType Type, IUnitbase** Unit) = 0;
  virtual HRESULT GetUnitFromSI(voskSurveyUOMType Type, IUnitbase** Unit) = 0;
  virtual HRESULT ConvertDB2UI(ISurveyObject* SurveyObject, int32_t FieldID, voskSurveyUOMType Type,
                               VARIANT* Value, VARIANT_BOOL Reverse) = 0;
  virtual HRESULT ConvertDB2SI(ISurveyObject* SurveyObject, int32_t FieldID, voskSurveyUOMType Type,
                               VARIANT* Value, VARIANT_BOOL Reverse) = 0;
  virtual HRESULT ConvertUI2SI(VARIANT SrcValue, voskSurveyUOMType Type, VARIANT* ResultValue,
                               VARIANT_BOOL Reverse) = 0;
};

inline constexpr GUID CLSID_UnitManager = "{089B76E2-9EEA-11D5-9948-00105A904F94}"_guid;

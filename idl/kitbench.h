// Shared tools of the packages.
#pragma once

#include "idl/types.h"

struct ICorrection;
struct ICorrectionContainer;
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

// Shows a survey object as a feature, so that symbols and labels can read it.
struct IFeatureEmulator : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{B8356A86-5990-11D5-922C-00508B48AE82}"_guid;
  virtual HRESULT put_SurveyObject(ISurveyObject* SurveyObject) = 0;
  virtual HRESULT get_SurveyObject(ISurveyObject** SurveyObject) = 0;
};

// The stored settings of a measurement correction. `Correction` gives a new object of the survey engine each
// time.
struct ICustomCorrection : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{8B8850AF-55BC-11D6-9278-00508B48AE82}"_guid;
  virtual HRESULT get_Correction(ICorrection** Correction) = 0;
  virtual HRESULT get_CanEdit(VARIANT_BOOL* CanEdit) = 0;
  virtual HRESULT Edit(int32_t ParentWindow, VARIANT_BOOL* PropertiesChanged) = 0;
  virtual HRESULT Update(ICorrection* Correction) = 0;
};

// The measurement corrections of a survey. Ask for `CorrectionContainer` anew at each computation.
struct ISurveyExtensionMeasCorr : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{B9396868-55B3-11D6-9278-00508B48AE82}"_guid;
  virtual HRESULT get_CorrectionContainer(ICorrectionContainer** CorrectionContainer) = 0;
  virtual HRESULT get_CustomCorrectionCount(int32_t* CustomCorrectionCount) = 0;
  virtual HRESULT putref_CustomCorrection(int32_t Index, ICustomCorrection* CustomCorrection) = 0;
  virtual HRESULT get_CustomCorrection(int32_t Index, ICustomCorrection** CustomCorrection) = 0;
  virtual HRESULT AddCustomCorrection(ICustomCorrection* CustomCorrection) = 0;
  virtual HRESULT RemoveCustomCorrection(int32_t Index) = 0;
  virtual HRESULT RemoveAllCustomCorrections() = 0;
};

inline constexpr GUID CLSID_UnitManager = "{089B76E2-9EEA-11D5-9948-00105A904F94}"_guid;
inline constexpr GUID CLSID_FeatureEmulator = "{B8356A88-5990-11D5-922C-00508B48AE82}"_guid;
inline constexpr GUID CLSID_SurveyObjectSet = "{3BB5F2C4-5AFE-11D5-A044-00104B4C8512}"_guid;
inline constexpr GUID CLSID_SurveyExtensionMeasCorr = "{B9396869-55B3-11D6-9278-00508B48AE82}"_guid;
inline constexpr GUID CLSID_SurveyExtensionMeasCorrPP = "{B939686A-55B3-11D6-9278-00508B48AE82}"_guid;
inline constexpr GUID CLSID_SeaLevelCorrectionBW = "{948BE0BE-5786-11D6-9278-00508B48AE82}"_guid;
inline constexpr GUID CLSID_SeaLevelCorrectionPP = "{C9CE8B79-5B37-11D6-927A-00508B48AE82}"_guid;

// Corrections that a survey can be given: ICustomCorrection, storable.
inline constexpr GUID CATID_CustomCorrections = "{EE102BC9-56AE-11D6-9278-00508B48AE82}"_guid;

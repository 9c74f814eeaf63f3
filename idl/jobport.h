// The converter for Geodimeter job files.
#pragma once

#include "idl/types.h"

struct IUnitbase;
enum voskSurveyUOMType : int32_t;

// Marks the converter.
struct IGeodimeterFormatConverter : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{34F66356-FE51-11D4-9FCF-00104B4C8512}"_guid;
};

// Marks its format.
struct IGeodimeterSurveyFormat : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{34F66359-FE51-11D4-9FCF-00104B4C8512}"_guid;
};

// The units of files that don't tell theirs: one for lengths, one for angles.
struct IGeodimeterUnitDefinition : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{FB56736E-0564-456B-AE86-8C2D157A17E5}"_guid;
  virtual HRESULT SetUnit(voskSurveyUOMType Type, IUnitbase* Unitbase,
                          int32_t Precision) = 0;  // Precision: decimals
  virtual HRESULT GetUnit(voskSurveyUOMType Type, IUnitbase** Unitbase, int32_t* Precision) = 0;
};

inline constexpr GUID LIBID_Jobport = "{F779ABF1-FCC6-11D4-9FCD-00104B4C8512}"_guid;
inline constexpr CLSID CLSID_GeodimeterFormatConverter = "{34F66357-FE51-11D4-9FCF-00104B4C8512}"_guid;
inline constexpr CLSID CLSID_GeodimeterImportUnitsPP = "{2BDF6215-6DF3-4226-A574-7D31E448FF5A}"_guid;

// Handlers of operation codes (IOperationCodeHandler) for this format.
inline constexpr CATID CATID_GeodimeterFormatCodeHandlers = "{5F2F1178-A455-11D5-9954-00105A904F94}"_guid;

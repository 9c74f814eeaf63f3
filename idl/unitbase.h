// Units of measure: what is measured (bases), in which unit, and conversion.
#pragma once

#include "idl/types.h"

enum voskSurveyUnitbaseFactoryCodes : int32_t {
  voskSurveySRUnknown = 0,
  voskSurveySRLengthMillimeter = 1,
  voskSurveySRLengthCentimeter = 2,
  voskSurveySRLengthMeter = 3,
  voskSurveySRLengthKilometer = 4,
  voskSurveySRLengthInch = 5,
  voskSurveySRLengthFoot = 6,
  voskSurveySRLengthYard = 7,
  voskSurveySRLengthMile = 8,
  voskSurveySRLengthNauticalMile = 9,
  voskSurveySRLengthRod = 10,
  voskSurveySRLengthChain = 11,
  voskSurveySRLengthLink = 12,
  voskSurveySRSurveyAngleRadians = 13,
  voskSurveySRSurveyAngleDegree = 14,
  voskSurveySRSurveyAngleGon = 15,
  voskSurveySRTemperatureCentigrade = 16,
  voskSurveySRTemperatureFahrenheit = 17,
  voskSurveySRPressureHectopascal = 18,
  voskSurveySRPressurePascal = 19,
  voskSurveySRPressureMillibar = 20,
  voskSurveySRPressureBar = 21,
  voskSurveySRPressureMmOfMercury = 22,
  voskSurveySRLengthUSSurveyFoot = 23,
  voskSurveySRPredefinedCount = 24,
  voskSurveySRCustom = 1000,  // matches no predefined unit
};

using voskSurveyUnitbaseHRESULT = HRESULT;
inline constexpr HRESULT E_SR_UNKNOWN = MakeResult(0x80040200);

// A quantity: "Length", "Angle". Its values count in its base unit.
struct IUnitbaseBase : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{B28EB6C1-4559-11D4-BA17-8C0219000000}"_guid;
  virtual HRESULT get_TypeID(BSTR* TypeID) = 0;                // what makes two bases the same
  virtual HRESULT get_Name(BSTR* Name) = 0;                    // of the base unit
  virtual HRESULT get_HasCycles(VARIANT_BOOL* HasCycles) = 0;  // values repeat, as angles do
  virtual HRESULT get_CycleLength(double* CycleLength) = 0;
  virtual HRESULT IsSameBase(IUnitbaseBase* OtherBase, VARIANT_BOOL* IsSame) = 0;
  virtual HRESULT IsEqualBase(IUnitbaseBase* OtherBase, VARIANT_BOOL* IsEqual) = 0;
};

struct IUnitbaseBaseEdit : IUnitbaseBase {
  using Base = IUnitbaseBase;
  static constexpr GUID iid = "{6E277471-487A-11D4-BA1A-345B85000000}"_guid;
  virtual HRESULT put_TypeID(BSTR TypeID) = 0;
  virtual HRESULT put_Name(BSTR Name) = 0;
  virtual HRESULT put_HasCycles(VARIANT_BOOL HasCycles) = 0;
  virtual HRESULT put_CycleLength(double CycleLength) = 0;
};

// A unit of measure: value v is (v - ValueAtBaseOrigin) * BaseUnitsPerUnit in base units.
struct IUnitbase : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{FFA0F325-42F1-11D4-BA17-8C0219000000}"_guid;
  virtual HRESULT get_ID(BSTR* ID) = 0;  // a GUID in braces
  virtual HRESULT get_Name(BSTR* Name) = 0;
  virtual HRESULT get_Base(IUnitbaseBase** Base) = 0;
  virtual HRESULT get_BaseUnitsPerUnit(double* BaseUnitsPerUnit) = 0;
  virtual HRESULT get_ValueAtBaseOrigin(double* ValueAtBaseOrigin) = 0;
  // Same base, same numbers; names don't matter.
  virtual HRESULT IsEqual(IUnitbase* OtherRef, VARIANT_BOOL* IsEqual) = 0;
};

struct IUnitbaseEdit : IUnitbase {
  using Base = IUnitbase;
  static constexpr GUID iid = "{BF3E8FF1-4437-11D4-BA17-8C0219000000}"_guid;
  virtual HRESULT put_ID(BSTR ID) = 0;
  virtual HRESULT put_Name(BSTR Name) = 0;
  virtual HRESULT putref_Base(IUnitbaseBase* Base) = 0;
  virtual HRESULT put_BaseUnitsPerUnit(double BaseUnitsPerUnit) = 0;  // not 0
  virtual HRESULT put_ValueAtBaseOrigin(double ValueAtBaseOrigin) = 0;
  virtual HRESULT Assign(IUnitbase* OtherRef) = 0;  // shares the base
};

struct IPredefinedUnitbase : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{98A2E831-4066-11D5-BB15-1AB055000000}"_guid;
  virtual HRESULT get_FactoryCode(int32_t* FactoryCode) = 0;  // voskSurveyUnitbaseFactoryCodes
};

struct IPredefinedUnitbaseEdit : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{8B551641-4068-11D5-BB15-1AB055000000}"_guid;
  virtual HRESULT put_FactoryCode(int32_t FactoryCode) = 0;
};

// `Next` answers S_FALSE and null at the end.
struct IEnumUnitbaseBase : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{21C5B2C1-4559-11D4-BA17-8C0219000000}"_guid;
  virtual HRESULT Next(IUnitbaseBase** Base) = 0;
  virtual HRESULT Reset() = 0;
};

struct IEnumUnitbase : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{2036FEFA-207B-4558-A4E6-9D9EA5030454}"_guid;
  virtual HRESULT Next(IUnitbase** Unitbase) = 0;
  virtual HRESULT Reset() = 0;
};

// The units known on this computer: the predefined ones and
// those of the unit folder's files. One per process.
struct IUnitbaseEnvironment : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{38006281-455A-11D4-BA17-8C0219000000}"_guid;
  virtual HRESULT get_UnitbaseDirectoryPath(BSTR* UnitbaseDirectoryPath) = 0;
  virtual HRESULT put_UnitbaseDirectoryPath(BSTR UnitbaseDirectoryPath) = 0;
  virtual HRESULT get_Bases(IEnumUnitbaseBase** Bases) = 0;
  virtual HRESULT get_BaseByTypeID(BSTR TypeID, IUnitbaseBase** BaseByTypeID) = 0;
  virtual HRESULT get_Unitbases(BSTR TypeID, IEnumUnitbase** Unitbases) = 0;
  virtual HRESULT get_Unitbase(BSTR ID, IUnitbase** Unitbase) = 0;
  virtual HRESULT CreateUnitbaseFromWKT(BSTR Text, IUnitbase** Unitbase) = 0;
  virtual HRESULT ExportUnitbaseToWKT(IUnitbase* Unitbase, BSTR* Text) = 0;
  virtual HRESULT CreateUnitbaseFromFile(BSTR File, IUnitbase** Unitbase) = 0;
  virtual HRESULT ExportUnitbaseToFile(BSTR File, IUnitbase* Unitbase) = 0;
  virtual HRESULT CreatePredefinedUnitbase(int32_t FactoryCode, IUnitbase** Unitbase) = 0;
};

// Converts many values between two units of one base. A missing unit is the base unit.
struct IScalarValueConverter : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{FFA0F327-42F1-11D4-BA17-8C0219000000}"_guid;
  virtual HRESULT get_SourceRef(IUnitbase** SourceRef) = 0;
  virtual HRESULT get_TargetRef(IUnitbase** TargetRef) = 0;
  virtual HRESULT SetRefs(IUnitbase* SourceRef, IUnitbase* TargetRef) = 0;
  // CycleStart VT_R8: folds into the cycle from there on.
  virtual HRESULT Convert(VARIANT CycleStart, double Value, double* Result) = 0;
};

inline constexpr GUID CLSID_UnitbaseEnvironment = "{FFA0F32B-42F1-11D4-BA17-8C0219000000}"_guid;
inline constexpr GUID CLSID_UnitbaseBase = "{49259041-4E57-11D4-BA1E-BC7C9D000000}"_guid;
inline constexpr GUID CLSID_Unitbase = "{FFA0F326-42F1-11D4-BA17-8C0219000000}"_guid;
inline constexpr GUID CLSID_ScalarValueConverter = "{FFA0F328-42F1-11D4-BA17-8C0219000000}"_guid;

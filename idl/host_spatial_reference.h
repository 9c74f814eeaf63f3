// Spatial references of the host: units, datums, projections, domains and the factory that makes them.
//
// A reference answers one of IHostGeographicCoordinateSystem, IHostProjectedCoordinateSystem and
// IHostUnknownCoordinateSystem besides IHostSpatialReference and IHostClone; that decides its kind.
#pragma once

#include "idl/host_clone.h"

// A length or an angle.
struct IHostUnit : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{130C73F4-67A8-49FE-8D00-F1FFB3C02305}"_guid;
  virtual HRESULT get_Name(BSTR* Name) = 0;
  virtual HRESULT get_Alias(BSTR* Alias) = 0;
  virtual HRESULT get_Abbreviation(BSTR* Abbreviation) = 0;
  virtual HRESULT get_Remarks(BSTR* Remarks) = 0;
  virtual HRESULT get_Factor(double* Factor) = 0;  // metres or radians per unit
  virtual HRESULT get_IsAngular(VARIANT_BOOL* IsAngular) = 0;
};

struct IHostSpheroid : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{C2492FF6-7C03-4580-8280-32B7C1E1DB22}"_guid;
  virtual HRESULT get_Name(BSTR* Name) = 0;
  virtual HRESULT get_SemiMajorAxis(double* Metres) = 0;
  virtual HRESULT get_SemiMinorAxis(double* Metres) = 0;
  virtual HRESULT get_Flattening(double* Flattening) = 0;
};

struct IHostDatum : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{1CA3188A-1E4D-463F-B9C3-EA8972595AF6}"_guid;
  virtual HRESULT get_Name(BSTR* Name) = 0;
  virtual HRESULT get_Spheroid(IHostSpheroid** Spheroid) = 0;
};

struct IHostPrimeMeridian : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{3F41CDD0-974D-4C85-9132-7CC44633F6B1}"_guid;
  virtual HRESULT get_Name(BSTR* Name) = 0;
  virtual HRESULT get_Longitude(double* Degrees) = 0;  // east of Greenwich
};

struct IHostSpatialReference : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{63B3347C-976C-4B78-8670-DFD5004D11B8}"_guid;
  virtual HRESULT get_Name(BSTR* Name) = 0;
  virtual HRESULT get_Alias(BSTR* Alias) = 0;
  virtual HRESULT get_Abbreviation(BSTR* Abbreviation) = 0;
  virtual HRESULT get_Remarks(BSTR* Remarks) = 0;
  virtual HRESULT get_FactoryCode(int32_t* Code) = 0;         // 0: none
  virtual HRESULT get_ZCoordinateUnit(IHostUnit** Unit) = 0;  // null: heights have no unit
  virtual HRESULT put_ZCoordinateUnit(IHostUnit* Unit) = 0;
  // Coordinates outside the domain can't be stored. Reading fails with E_FAIL where no domain was put.
  virtual HRESULT GetDomain(double* XMin, double* XMax, double* YMin, double* YMax) = 0;
  virtual HRESULT SetDomain(double XMin, double XMax, double YMin, double YMax) = 0;
  virtual HRESULT GetZDomain(double* ZMin, double* ZMax) = 0;
  virtual HRESULT SetZDomain(double ZMin, double ZMax) = 0;
  // The storage grid: its origin and the grid steps per map unit. Always defined, `XYUnits` is never 0.
  virtual HRESULT GetFalseOriginAndUnits(double* FalseX, double* FalseY, double* XYUnits) = 0;
  virtual HRESULT SetFalseOriginAndUnits(double FalseX, double FalseY, double XYUnits) = 0;
};

struct IHostGeographicCoordinateSystem : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{40870D80-1DD2-11B2-BF4C-08002022F573}"_guid;
  virtual HRESULT get_CoordinateUnit(IHostUnit** Unit) = 0;
  virtual HRESULT get_Datum(IHostDatum** Datum) = 0;
  virtual HRESULT get_PrimeMeridian(IHostPrimeMeridian** PrimeMeridian) = 0;
};

// The range of a geographic system in its own unit: longitudes -Width..Width, latitudes -Height..Height.
struct IHostGeographicExtent : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{F78B2A38-89C4-11D4-9F9F-00C04F6BC8E8}"_guid;
  virtual HRESULT GetWorldExtent(double* Width, double* Height) = 0;
};
using IHostToleranceFacet = IHostGeographicExtent;

struct IHostProjectedCoordinateSystem : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{F94E4C00-1DD1-11B2-BF4E-08002022F573}"_guid;
  virtual HRESULT get_CoordinateUnit(IHostUnit** Unit) = 0;
  virtual HRESULT get_GeographicCoordinateSystem(IHostGeographicCoordinateSystem** System) = 0;
  virtual HRESULT get_ProjectionName(BSTR* Name) = 0;
  // Parameters count from 0; past the last one the result is S_FALSE with an empty name.
  virtual HRESULT GetParameter(int32_t Index, BSTR* Name, double* Value) = 0;
};

// Marks a reference without units and projection.
struct IHostUnknownCoordinateSystem : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{B6EA1E3B-15E5-11D2-AACD-00C04FA33C20}"_guid;
};
using IHostSpatialReferenceUnits = IHostUnknownCoordinateSystem;

// The same system in other units.
struct IHostUnitRedefinition : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{940AC67D-61F4-44C7-9660-846D99C8C3C7}"_guid;
  // Metres (projected) or radians (geographic) per horizontal unit, metres per vertical unit; 0 keeps a unit.
  // E_FAIL: an unknown system, or a vertical unit where heights have none.
  virtual HRESULT WithUnits(double HorizontalFactor, double VerticalFactor,
                            IHostSpatialReference** Reference) = 0;
};
using IHostUnitConversionFacet = IHostUnitRedefinition;

// The stored form of a reference: versioned text, two bytes a character.
struct IHostSpatialReferenceExport : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{2E120434-8F4C-4FD6-BA2E-7378BFA2F193}"_guid;
  virtual HRESULT get_ExportSize(int32_t* Bytes) = 0;
  virtual HRESULT Export(uint8_t* Buffer, int32_t* Written) = 0;  // the buffer holds get_ExportSize bytes
};
using IHostSpatialReferenceFacetD = IHostSpatialReferenceExport;

struct IHostSpatialReferenceFactory : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{D897AE26-6874-4BF8-AF0F-0967AB34C516}"_guid;
  virtual HRESULT CreateFromBytes(const uint8_t* Bytes, int32_t Size, IHostSpatialReference** Reference,
                                  int32_t* Read) = 0;
  virtual HRESULT CreateGeographicCoordinateSystem(int32_t FactoryCode,
                                                   IHostSpatialReference** Reference) = 0;
  virtual HRESULT CreateProjectedCoordinateSystem(int32_t FactoryCode, IHostSpatialReference** Reference) = 0;
  virtual HRESULT CreateFromFile(BSTR Path, IHostSpatialReference** Reference) = 0;  // a .prj file
  // Whether heights and positions can be carried over without guessing the shift between the datums.
  virtual HRESULT HasDatumTransformation(IHostSpatialReference* From, IHostSpatialReference* To,
                                         VARIANT_BOOL* Has) = 0;
};
using IHostSpatialReferenceFactoryFacet = IHostSpatialReferenceFactory;

inline constexpr CLSID CLSID_HostUnknownCoordinateSystem = "{B286C06B-0879-11D2-AACA-00C04FA33C20}"_guid;
inline constexpr CLSID CLSID_HostSpatialReferenceFactory = "{B593B1E3-C3A7-478B-9894-E2956C47ABE4}"_guid;

// Spatial references as objects.
#pragma once

#include "com/object.h"
#include "com/stream.h"
#include "geometry/core/spatial_reference.h"
#include "idl/host_spatial_reference.h"

namespace geometry {

// The value inside a reference, for the rooms of the platform.
struct ISpatialReferenceValue : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{4CCF8C6C-4914-4D67-8FE6-7FAE8DB730F8}"_guid;
  // Hands out the stored value itself, not a copy, so the result must not be used after the object
  // is released.
  virtual const SpatialReference& Value() = 0;
};

// An unknown reference for null.
GEOMETRY_EXPORT SpatialReference ValueOf(IHostSpatialReference* reference);
GEOMETRY_EXPORT com::Ref<IHostSpatialReference> NewReference(const SpatialReference& value);
// From the text that a reference exports; E_INVALIDARG for anything else.
GEOMETRY_EXPORT HRESULT ReferenceFromStored(std::u16string_view text,
                                            com::Ref<IHostSpatialReference>* reference);

// One class carries the interfaces of the geographic, the projected and the unknown kind at once,
// and Answers decides which of them an object admits to. A caller learns the kind by asking for
// its interface.
class SpatialReferenceObject final
    : public com::Object<SpatialReferenceObject, IHostSpatialReference, IHostClone,
                         IHostGeographicCoordinateSystem, IHostGeographicExtent,
                         IHostProjectedCoordinateSystem, IHostUnknownCoordinateSystem, IHostUnitRedefinition,
                         IHostSpatialReferenceExport, IPersistStream, ISpatialReferenceValue> {
 public:
  HRESULT FinalConstruct() { return S_OK; }
  HRESULT FinalConstruct(const SpatialReference& value) {
    value_ = value;
    return S_OK;
  }
  // Inheritance alone would let every kind through. A reference of code 2263, a projected system,
  // has to refuse both the geographic and the unknown interface.
  bool Answers(const GUID& iid) const;  // one of the three kinds
  const SpatialReference& Value() override { return value_; }

  HRESULT get_Name(BSTR* Name) override;
  HRESULT get_Alias(BSTR* Alias) override;
  HRESULT get_Abbreviation(BSTR* Abbreviation) override;
  HRESULT get_Remarks(BSTR* Remarks) override;
  HRESULT get_FactoryCode(int32_t* Code) override;
  HRESULT get_ZCoordinateUnit(IHostUnit** Unit) override;
  HRESULT put_ZCoordinateUnit(IHostUnit* Unit) override;
  // Gives E_FAIL while no domain is set, so check the result before using the four numbers.
  HRESULT GetDomain(double* XMin, double* XMax, double* YMin, double* YMax) override;
  HRESULT SetDomain(double XMin, double XMax, double YMin, double YMax) override;
  HRESULT GetZDomain(double* ZMin, double* ZMax) override;
  HRESULT SetZDomain(double ZMin, double ZMax) override;
  HRESULT GetFalseOriginAndUnits(double* FalseX, double* FalseY, double* XYUnits) override;
  HRESULT SetFalseOriginAndUnits(double FalseX, double FalseY, double XYUnits) override;

  HRESULT Clone(IHostClone** Copy) override;
  HRESULT Assign(IHostClone* Source) override;
  // Domains do not count: two references of code 2263 stay equal after SetDomain on one of them.
  HRESULT IsEqual(IHostClone* Other, VARIANT_BOOL* Equal) override;
  HRESULT IsIdentical(IHostClone* Other, VARIANT_BOOL* Identical) override;

  HRESULT get_CoordinateUnit(IHostUnit** Unit) override;
  HRESULT get_Datum(IHostDatum** Datum) override;
  HRESULT get_PrimeMeridian(IHostPrimeMeridian** PrimeMeridian) override;
  HRESULT GetWorldExtent(double* Width, double* Height) override;
  HRESULT get_GeographicCoordinateSystem(IHostGeographicCoordinateSystem** System) override;
  HRESULT get_ProjectionName(BSTR* Name) override;
  HRESULT GetParameter(int32_t Index, BSTR* Name, double* Value) override;

  // For a system in metres, the horizontal factor 0.3048 turns an easting of 500000 into 500000 /
  // 0.3048, about 1640420 feet. An unknown reference gives E_FAIL.
  HRESULT WithUnits(double HorizontalFactor, double VerticalFactor,
                    IHostSpatialReference** Reference) override;
  // Ask this before Export, which has no parameter for the size of the buffer and relies on the
  // caller for enough room.
  HRESULT get_ExportSize(int32_t* Bytes) override;
  HRESULT Export(uint8_t* Buffer, int32_t* Written) override;

  HRESULT GetClassID(CLSID* clsid) override;
  // In IPersistStream S_OK means changed, so a container that asks first will save the reference
  // each time.
  HRESULT IsDirty() override { return S_OK; }
  HRESULT Load(IStream* stream) override;
  HRESULT Save(IStream* stream, bool clearDirty) override;
  HRESULT GetSizeMax(uint64_t* size) override;

 private:
  std::u16string Stored() const;

  SpatialReference value_;
};

class SpatialReferenceFactory final
    : public com::Object<SpatialReferenceFactory, IHostSpatialReferenceFactory> {
 public:
  // Read receives the number of bytes used, which for a whole export is its full size. An export
  // cut in half is refused.
  HRESULT CreateFromBytes(const uint8_t* Bytes, int32_t Size, IHostSpatialReference** Reference,
                          int32_t* Read) override;
  HRESULT CreateGeographicCoordinateSystem(int32_t FactoryCode, IHostSpatialReference** Reference) override;
  HRESULT CreateProjectedCoordinateSystem(int32_t FactoryCode, IHostSpatialReference** Reference) override;
  // A UTF-8 byte order mark before the text is accepted, a local system is refused, and after a
  // failure the caller's reference is empty.
  HRESULT CreateFromFile(BSTR Path, IHostSpatialReference** Reference) override;
  HRESULT HasDatumTransformation(IHostSpatialReference* From, IHostSpatialReference* To,
                                 VARIANT_BOOL* Has) override;
};

}  // namespace geometry

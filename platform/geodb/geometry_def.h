// What kind of shapes a field holds, and in which spatial reference.
#pragma once

#include <vector>

#include "com/object.h"
#include "geodb/core/schema.h"
#include "idl/host_fields.h"
#include "idl/host_spatial_reference.h"

namespace geodb {

// Reading, editing and copying are served by one object, and there is no fixed state as in Fields.
// The setters store what they get; only the grid count and the grid indexes are checked.
class GeometryDef final
    : public com::Object<GeometryDef, IHostGeometryDef, IHostGeometryDefEdit, IHostClone> {
 public:
  HRESULT FinalConstruct() { return S_OK; }
  HRESULT FinalConstruct(const GeometryInfo& info, IHostSpatialReference* reference);

  HRESULT get_AvgNumPoints(int32_t* Count) override;
  HRESULT get_GeometryType(int32_t* Type) override;
  HRESULT get_GridCount(int32_t* Count) override;
  HRESULT get_GridSize(int32_t Index, double* Size) override;
  HRESULT get_HasM(VARIANT_BOOL* HasM) override;
  HRESULT get_HasZ(VARIANT_BOOL* HasZ) override;
  HRESULT get_SpatialReference(IHostSpatialReference** Reference) override;

  HRESULT put_AvgNumPoints(int32_t Count) override;
  HRESULT put_GeometryType(int32_t Type) override;
  // Has to come before put_GridSize, which fills existing places but never adds one. After a count
  // of 2, the indexes 0 and 1 are valid.
  HRESULT put_GridCount(int32_t Count) override;
  HRESULT put_GridSize(int32_t Index, double Size) override;
  HRESULT put_HasM(VARIANT_BOOL HasM) override;
  HRESULT put_HasZ(VARIANT_BOOL HasZ) override;
  HRESULT putref_SpatialReference(IHostSpatialReference* Reference) override;

  HRESULT Clone(IHostClone** Copy) override;
  HRESULT Assign(IHostClone* Source) override;
  HRESULT IsEqual(IHostClone* Other, VARIANT_BOOL* Equal) override;
  HRESULT IsIdentical(IHostClone* Other, VARIANT_BOOL* Identical) override;

 private:
  GeometryInfo info_;  // without its reference
  // The same object that was put in, also handed out by the getter, so a change made to it
  // elsewhere shows here. Only Assign makes a copy.
  com::Ref<IHostSpatialReference> reference_;
};

// Fills info->reference too, with the exported bytes.
HRESULT DescribeGeometry(IHostGeometryDef* definition, GeometryInfo* info);

// The stored form of a spatial reference; null for none.
HRESULT ExportReference(IHostSpatialReference* reference, Value* value);
// The reverse of ExportReference. Success may still mean an empty reference, so a caller that
// needs one has to test for it.
HRESULT ImportReference(const Value& value, com::Ref<IHostSpatialReference>* reference);

}  // namespace geodb

/*
 * Holds what a geometry field is made of, and converts between that object, the plain GeometryInfo
 * and the stored bytes of a spatial reference. The getters and setters work on two members kept
 * apart: info_ for the plain values and reference_ for the live reference object. A reference gets
 * its byte form only when DescribeGeometry calls ExportReference, and ImportReference goes the
 * other way. Clone relies on Assign, which copies the reference as well, while IsEqual describes
 * both sides and compares the results.
 */
#include "geodb/geometry_def.h"

#include "com/module.h"
#include "geodb/result.h"

namespace geodb {

// The object passed as reference is the one get_SpatialReference hands out. A stored form inside
// info isn't turned into an object here.
HRESULT GeometryDef::FinalConstruct(const GeometryInfo& info, IHostSpatialReference* reference) {
  info_ = info;
  reference_ = reference;
  return S_OK;
}

HRESULT GeometryDef::get_AvgNumPoints(int32_t* Count) { return Put(info_.averagePoints, Count); }
HRESULT GeometryDef::get_GeometryType(int32_t* Type) { return Put(info_.shapeType, Type); }
HRESULT GeometryDef::get_GridCount(int32_t* Count) { return Put(info_.grids.size(), Count); }
HRESULT GeometryDef::get_GridSize(int32_t Index, double* Size) {
  if (Index < 0 || static_cast<std::size_t>(Index) >= info_.grids.size()) return E_INVALIDARG;
  return Put(info_.grids[Index], Size);
}
HRESULT GeometryDef::get_HasM(VARIANT_BOOL* HasM) { return PutBool(info_.hasM, HasM); }
HRESULT GeometryDef::get_HasZ(VARIANT_BOOL* HasZ) { return PutBool(info_.hasZ, HasZ); }
HRESULT GeometryDef::get_SpatialReference(IHostSpatialReference** Reference) {
  return reference_.CopyTo(Reference);
}

HRESULT GeometryDef::put_AvgNumPoints(int32_t Count) {
  info_.averagePoints = Count;
  return S_OK;
}
HRESULT GeometryDef::put_GeometryType(int32_t Type) {
  info_.shapeType = Type;
  return S_OK;
}
HRESULT GeometryDef::put_GridCount(int32_t Count) {
  // The limit keeps a caller's count from asking for a huge allocation. Sizes that remain keep
  // their values and new ones are 0: from 10 and 40, a count of 3 gives 10, 40, 0 and a count of 1
  // gives 10.
  if (Count < 0 || Count > 100) return E_INVALIDARG;
  return com::Guard([&] { info_.grids.resize(static_cast<std::size_t>(Count)); });
}
HRESULT GeometryDef::put_GridSize(int32_t Index, double Size) {
  if (Index < 0 || static_cast<std::size_t>(Index) >= info_.grids.size()) return E_INVALIDARG;
  info_.grids[Index] = Size;
  return S_OK;
}
HRESULT GeometryDef::put_HasM(VARIANT_BOOL HasM) {
  info_.hasM = HasM;
  return S_OK;
}
HRESULT GeometryDef::put_HasZ(VARIANT_BOOL HasZ) {
  info_.hasZ = HasZ;
  return S_OK;
}
HRESULT GeometryDef::putref_SpatialReference(IHostSpatialReference* Reference) {
  reference_ = Reference;
  return S_OK;
}

// The caller's pointer is written only once the copy is complete, so a failed Assign hands out
// nothing.
HRESULT GeometryDef::Clone(IHostClone** Copy) {
  if (!Copy) return E_POINTER;
  com::Ref<GeometryDef> copy;
  RETURN_IF_FAILED(com::Create(&copy));
  RETURN_IF_FAILED(copy->Assign(this));
  *Copy = copy.Detach();
  return S_OK;
}

HRESULT GeometryDef::Assign(IHostClone* Source) {
  const com::Ref<IHostGeometryDef> source = com::Query<IHostGeometryDef>(Source);
  if (!source) return E_INVALIDARG;
  const auto& other = *static_cast<GeometryDef*>(source.get());
  com::Ref<IHostSpatialReference> reference = other.reference_;
  // A reference that can be cloned is copied, so that a later change to the one definition's
  // reference doesn't show in the other; one without IHostClone is shared. This comes before the
  // members are set, so a failed clone leaves the definition as it was.
  if (const com::Ref<IHostClone> shared = reference.As<IHostClone>()) {
    com::Ref<IHostClone> copy;
    RETURN_IF_FAILED(shared->Clone(copy.Out()));
    reference = copy.As<IHostSpatialReference>();
  }
  info_ = other.info_;
  reference_ = reference;
  return S_OK;
}

HRESULT GeometryDef::IsEqual(IHostClone* Other, VARIANT_BOOL* Equal) {
  const com::Ref<IHostGeometryDef> other = com::Query<IHostGeometryDef>(Other);
  // Something that isn't a geometry definition is an answer, not an error: it's unequal.
  if (!other) return PutBool(false, Equal);
  return Run([&]() -> HRESULT {
    GeometryInfo mine, others;
    RETURN_IF_FAILED(DescribeGeometry(this, &mine));
    RETURN_IF_FAILED(DescribeGeometry(other, &others));
    // The average number of points isn't compared, so two definitions that differ only there are
    // equal. References are compared in their exported form, so two separate objects can match.
    return PutBool(SameValue(mine.reference, others.reference) && mine.shapeType == others.shapeType &&
                       mine.grids == others.grids && mine.hasZ == others.hasZ && mine.hasM == others.hasM,
                   Equal);
  });
}

HRESULT GeometryDef::IsIdentical(IHostClone* Other, VARIANT_BOOL* Identical) {
  return PutBool(com::SameObject(static_cast<IHostClone*>(this), Other), Identical);
}

// Reads through the interface, so it serves definitions of any class. A getter that fails ends it
// at once, with info filled only up to that point.
HRESULT DescribeGeometry(IHostGeometryDef* definition, GeometryInfo* info) {
  VARIANT_BOOL hasZ = VARIANT_FALSE, hasM = VARIANT_FALSE;
  int32_t grids = 0;
  com::Ref<IHostSpatialReference> reference;
  RETURN_IF_FAILED(definition->get_GeometryType(&info->shapeType));
  RETURN_IF_FAILED(definition->get_AvgNumPoints(&info->averagePoints));
  RETURN_IF_FAILED(definition->get_HasZ(&hasZ));
  RETURN_IF_FAILED(definition->get_HasM(&hasM));
  RETURN_IF_FAILED(definition->get_GridCount(&grids));
  RETURN_IF_FAILED(definition->get_SpatialReference(reference.Out()));
  info->hasZ = hasZ;
  info->hasM = hasM;
  // The places have to exist before the loop, since get_GridSize writes straight into them.
  info->grids.resize(static_cast<std::size_t>(grids));
  for (int32_t i = 0; i < grids; ++i) RETURN_IF_FAILED(definition->get_GridSize(i, &info->grids[i]));
  return ExportReference(reference, &info->reference);
}

// No reference is a valid case and gives null with S_OK; one that can't be exported gives
// E_NOINTERFACE, also with null in value.
HRESULT ExportReference(IHostSpatialReference* reference, Value* value) {
  *value = Null();
  if (!reference) return S_OK;
  const com::Ref<IHostSpatialReferenceExport> stored = com::Query<IHostSpatialReferenceExport>(reference);
  if (!stored) return E_NOINTERFACE;
  int32_t size = 0;
  RETURN_IF_FAILED(stored->get_ExportSize(&size));
  auto bytes = std::make_shared<std::vector<std::byte>>(static_cast<std::size_t>(size));
  RETURN_IF_FAILED(stored->Export(reinterpret_cast<uint8_t*>(bytes->data()), &size));
  // Export gets size by address and may change it, so the blob is cut to the size it left there.
  bytes->resize(static_cast<std::size_t>(size));
  *value = Blob(std::move(bytes));
  return S_OK;
}

// Any value but a blob, null included, gives S_OK and an empty reference. The reset comes first so
// that the caller's former reference doesn't survive as if it had been read.
HRESULT ImportReference(const Value& value, com::Ref<IHostSpatialReference>* reference) {
  reference->Reset();
  const auto* bytes = std::get_if<Blob>(&value);
  if (!bytes) return S_OK;
  com::Ref<IHostSpatialReferenceFactory> factory;
  RETURN_IF_FAILED(com::CreateObject(CLSID_HostSpatialReferenceFactory, &factory));
  int32_t read = 0;
  return factory->CreateFromBytes(reinterpret_cast<const uint8_t*>((*bytes)->data()),
                                  static_cast<int32_t>((*bytes)->size()), reference->Out(), &read);
}

}  // namespace geodb

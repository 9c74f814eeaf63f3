/*
 * Holds the values of one unit and hands them out through COM. Setters that check their input do
 * so before Change, which stores the value and marks the unit dirty; Assign fills the values from
 * another unit and sets that mark itself. Save, Read and GetSizeMax deal with the same fields, the
 * first two in the same order, so a field added to one has to be added to all three.
 */
#include "unitbase/unit.h"

#include <cmath>

#include "com/answer.h"
#include "common/stream_items.h"

namespace unitbase {

namespace {

// Its type counts too: the version goes into the stream as two bytes.
constexpr int16_t kUnitVersion = 1;

}  // namespace

HRESULT Unit::get_ID(BSTR* ID) { return com::CopyText(com::GuidText(values_.id), ID); }

HRESULT Unit::get_BaseUnitsPerUnit(double* BaseUnitsPerUnit) {
  return com::Answer(values_.baseUnitsPerUnit, BaseUnitsPerUnit);
}

HRESULT Unit::get_ValueAtBaseOrigin(double* ValueAtBaseOrigin) {
  return com::Answer(values_.valueAtBaseOrigin, ValueAtBaseOrigin);
}

// Equal means the same quantity, factor and origin; ID, name and factory code don't count. A unit
// without a quantity equals nothing, itself included.
HRESULT Unit::IsEqual(IUnitbase* OtherRef, VARIANT_BOOL* IsEqual) {
  if (!IsEqual) return E_POINTER;
  *IsEqual = VARIANT_FALSE;
  if (!OtherRef) return E_INVALIDARG;
  com::Ref<IUnitbaseBase> otherQuantity;
  RETURN_IF_FAILED(OtherRef->get_Base(otherQuantity.Out()));
  if (!values_.quantity || !otherQuantity) return S_OK;
  VARIANT_BOOL same = VARIANT_FALSE;
  RETURN_IF_FAILED(values_.quantity->IsSameBase(otherQuantity, &same));
  if (!same) return S_OK;
  double factor = 0, origin = 0;
  RETURN_IF_FAILED(OtherRef->get_BaseUnitsPerUnit(&factor));
  RETURN_IF_FAILED(OtherRef->get_ValueAtBaseOrigin(&origin));
  // No tolerance: factors 0.5556 and 0.5555555555555556 make different units.
  if (factor == values_.baseUnitsPerUnit && origin == values_.valueAtBaseOrigin) *IsEqual = VARIANT_TRUE;
  return S_OK;
}

HRESULT Unit::put_ID(BSTR ID) {
  if (com::View(ID).empty()) return E_INVALIDARG;
  // Parsed into a local first, so that a bad text leaves the old ID in place.
  GUID id;
  if (!com::ParseGuid(com::View(ID), &id)) return E_FAIL;
  return Change(values_.id, id);
}

HRESULT Unit::putref_Base(IUnitbaseBase* Base) {
  if (!Base) return E_INVALIDARG;
  return Change(values_.quantity, com::Ref(Base));
}

HRESULT Unit::put_BaseUnitsPerUnit(double BaseUnitsPerUnit) {
  // A factor of 0 would turn all values into the same one in the base, with no way back. Negative
  // factors pass.
  if (BaseUnitsPerUnit == 0 || !std::isfinite(BaseUnitsPerUnit)) return E_INVALIDARG;
  return Change(values_.baseUnitsPerUnit, BaseUnitsPerUnit);
}

HRESULT Unit::put_ValueAtBaseOrigin(double ValueAtBaseOrigin) {
  if (!std::isfinite(ValueAtBaseOrigin)) return E_INVALIDARG;
  return Change(values_.valueAtBaseOrigin, ValueAtBaseOrigin);
}

HRESULT Unit::Assign(IUnitbase* OtherRef) {
  if (!OtherRef) return E_INVALIDARG;
  // Without this, the reset below would wipe the very values about to be copied.
  if (com::SameObject(OtherRef, Unknown())) return S_OK;
  values_ = {};
  dirty_ = true;
  com::String id;
  RETURN_IF_FAILED(OtherRef->get_ID(id.Out()));
  if (!com::ParseGuid(id, &values_.id)) return E_FAIL;
  RETURN_IF_FAILED(OtherRef->get_Base(values_.quantity.Out()));
  RETURN_IF_FAILED(OtherRef->get_Name(values_.name.Out()));
  RETURN_IF_FAILED(OtherRef->get_BaseUnitsPerUnit(&values_.baseUnitsPerUnit));
  RETURN_IF_FAILED(OtherRef->get_ValueAtBaseOrigin(&values_.valueAtBaseOrigin));
  const auto predefined = com::Query<IPredefinedUnitbase>(OtherRef);
  // A source that isn't predefined leaves the factory code of the reset, voskSurveySRUnknown.
  return predefined ? predefined->get_FactoryCode(&values_.factoryCode) : S_OK;
}

HRESULT Unit::get_FactoryCode(int32_t* FactoryCode) { return com::Answer(values_.factoryCode, FactoryCode); }

HRESULT Unit::GetClassID(CLSID* clsid) { return com::Answer(CLSID_Unitbase, clsid); }

HRESULT Unit::Load(IStream* stream) {
  if (!stream) return E_POINTER;
  dirty_ = false;
  // Read into a separate set, so a stream that breaks off halfway leaves default values and not a
  // mixture.
  Values read;
  const HRESULT result = Read(stream, &read);
  values_ = SUCCEEDED(result) ? std::move(read) : Values();
  return result;
}

HRESULT Unit::Read(IStream* stream, Values* values) {
  int16_t version = 0;
  RETURN_IF_FAILED(com::ReadValue(stream, &version));
  if (version != kUnitVersion) return E_FAIL;
  RETURN_IF_FAILED(common::ReadObjectFromStream(stream, &values->quantity));
  RETURN_IF_FAILED(com::ReadValue(stream, &values->id));
  RETURN_IF_FAILED(common::ReadBSTRFromStream(stream, &values->name));
  RETURN_IF_FAILED(com::ReadValue(stream, &values->baseUnitsPerUnit));
  RETURN_IF_FAILED(com::ReadValue(stream, &values->valueAtBaseOrigin));
  return com::ReadValue(stream, &values->factoryCode);
}

HRESULT Unit::Save(IStream* stream, bool clearDirty) {
  if (!stream) return E_POINTER;
  RETURN_IF_FAILED(com::WriteValue(stream, kUnitVersion));
  RETURN_IF_FAILED(common::WriteObjectToStream(stream, clearDirty, values_.quantity));
  RETURN_IF_FAILED(com::WriteValue(stream, values_.id));
  RETURN_IF_FAILED(common::WriteBSTRToStream(stream, values_.name));
  RETURN_IF_FAILED(com::WriteValue(stream, values_.baseUnitsPerUnit));
  RETURN_IF_FAILED(com::WriteValue(stream, values_.valueAtBaseOrigin));
  RETURN_IF_FAILED(com::WriteValue(stream, values_.factoryCode));
  // Comes after the last write, so a failed save leaves a dirty unit dirty.
  if (clearDirty) dirty_ = false;
  return S_OK;
}

HRESULT Unit::GetSizeMax(uint64_t* size) {
  if (!size) return E_POINTER;
  uint64_t quantity = 0;
  // The fixed part is 2 + 16 + 8 + 8 + 4 = 38 bytes; quantity and name add their own.
  RETURN_IF_FAILED(common::GetObjectStreamSizeMax(values_.quantity, &quantity));
  *size = sizeof kUnitVersion + quantity + sizeof values_.id + common::GetBSTRStreamSize(values_.name) +
          sizeof values_.baseUnitsPerUnit + sizeof values_.valueAtBaseOrigin + sizeof values_.factoryCode;
  return S_OK;
}

}  // namespace unitbase

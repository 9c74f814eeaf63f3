/*
 * Holds one quantity's type ID, name and cycle, compares it with others and moves it to and from a
 * stream. Other quantities are reached only through IUnitbaseBase, so they may come from another
 * implementation. Load, Save and GetSizeMax cover the same fields and have to change together.
 */
#include "unitbase/quantity.h"

#include "com/answer.h"
#include "common/stream_items.h"

namespace unitbase {

namespace {

constexpr int16_t kQuantityVersion = 1;

}  // namespace

HRESULT Quantity::FinalConstruct(std::u16string_view typeId, std::u16string_view name,
                                 std::optional<double> cycleLength) {
  typeId_ = typeId;
  name_ = name;
  // Without a cycle the length is 0, not the NaN of a default object.
  hasCycles_ = cycleLength.has_value();
  cycleLength_ = cycleLength.value_or(0);
  return S_OK;
}

HRESULT Quantity::get_HasCycles(VARIANT_BOOL* HasCycles) { return com::Answer(hasCycles_, HasCycles); }

HRESULT Quantity::get_CycleLength(double* CycleLength) { return com::Answer(cycleLength_, CycleLength); }

HRESULT Quantity::IsSameBase(IUnitbaseBase* OtherBase, VARIANT_BOOL* IsSame) {
  if (!IsSame) return E_POINTER;
  *IsSame = VARIANT_FALSE;
  if (!OtherBase) return E_INVALIDARG;
  com::String other;
  RETURN_IF_FAILED(OtherBase->get_TypeID(other.Out()));
  // Two empty type IDs don't count as the same, so a quantity without one isn't even the same as
  // itself.
  if (!typeId_.empty() && typeId_ == other) *IsSame = VARIANT_TRUE;
  return S_OK;
}

// Stricter than IsSameBase: the cycles must agree too, and exactly. Names aren't compared. The
// answer falls back to false before the other's getters run, so a failure there leaves it false.
HRESULT Quantity::IsEqualBase(IUnitbaseBase* OtherBase, VARIANT_BOOL* IsEqual) {
  RETURN_IF_FAILED(IsSameBase(OtherBase, IsEqual));
  if (!*IsEqual) return S_OK;
  *IsEqual = VARIANT_FALSE;
  VARIANT_BOOL otherHasCycles = VARIANT_FALSE;
  RETURN_IF_FAILED(OtherBase->get_HasCycles(&otherHasCycles));
  if ((otherHasCycles != 0) != hasCycles_) return S_OK;
  double otherLength = cycleLength_;
  if (hasCycles_) RETURN_IF_FAILED(OtherBase->get_CycleLength(&otherLength));
  if (!hasCycles_ || otherLength == cycleLength_) *IsEqual = VARIANT_TRUE;
  return S_OK;
}

HRESULT Quantity::GetClassID(CLSID* clsid) { return com::Answer(CLSID_UnitbaseBase, clsid); }

HRESULT Quantity::Load(IStream* stream) {
  if (!stream) return E_POINTER;
  // Read into locals first: a stream that ends early or has another version leaves the object as
  // it was.
  int16_t version = 0;
  com::String typeId, name;
  VARIANT_BOOL hasCycles = VARIANT_FALSE;
  double cycleLength = 0;
  RETURN_IF_FAILED(com::ReadValue(stream, &version));
  if (version != kQuantityVersion) return E_FAIL;
  RETURN_IF_FAILED(common::ReadBSTRFromStream(stream, &typeId));
  RETURN_IF_FAILED(common::ReadBSTRFromStream(stream, &name));
  RETURN_IF_FAILED(com::ReadValue(stream, &hasCycles));
  RETURN_IF_FAILED(com::ReadValue(stream, &cycleLength));
  typeId_ = std::move(typeId);
  name_ = std::move(name);
  hasCycles_ = hasCycles != VARIANT_FALSE;
  cycleLength_ = cycleLength;
  dirty_ = false;
  return S_OK;
}

HRESULT Quantity::Save(IStream* stream, bool clearDirty) {
  if (!stream) return E_POINTER;
  RETURN_IF_FAILED(com::WriteValue(stream, kQuantityVersion));
  RETURN_IF_FAILED(common::WriteBSTRToStream(stream, typeId_));
  RETURN_IF_FAILED(common::WriteBSTRToStream(stream, name_));
  RETURN_IF_FAILED(com::WriteValue(stream, hasCycles_ ? VARIANT_TRUE : VARIANT_FALSE));
  RETURN_IF_FAILED(com::WriteValue(stream, cycleLength_));
  // Reached only when all fields are written, so a failed save stays dirty.
  if (clearDirty) dirty_ = false;
  return S_OK;
}

HRESULT Quantity::GetSizeMax(uint64_t* size) {
  if (!size) return E_POINTER;
  *size = sizeof kQuantityVersion + common::GetBSTRStreamSize(typeId_) + common::GetBSTRStreamSize(name_) +
          sizeof(VARIANT_BOOL) + sizeof cycleLength_;
  return S_OK;
}

}  // namespace unitbase

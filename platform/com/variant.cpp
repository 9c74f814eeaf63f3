/*
 * Frees, copies and dereferences automation values and the one-dimensional arrays they may hold.
 * Values and arrays lead into each other: ClearVariant and CopyVariant hand an array to
 * DestroyArray and CopyArray, and these call back for elements of type VT_VARIANT, so nested
 * content is followed all the way down. What a VT_BYREF value points to stays the caller's;
 * CopyVariantInd alone follows it, by making a plain value that borrows the content and passing
 * that to CopyVariant.
 */
#include "com/variant.h"

#include <cstdlib>
#include <cstring>

namespace com {

namespace {

bool HoldsObject(VARTYPE type) { return type == VT_UNKNOWN || type == VT_DISPATCH; }

}  // namespace

uint32_t PlainSize(VARTYPE type) {
  switch (type) {
    case VT_I1:
    case VT_UI1:
      return 1;
    case VT_I2:
    case VT_UI2:
    case VT_BOOL:
      return 2;
    case VT_I4:
    case VT_UI4:
    case VT_INT:
    case VT_UINT:
    case VT_R4:
    case VT_ERROR:
      return 4;
    case VT_I8:
    case VT_UI8:
    case VT_R8:
    case VT_CY:
    case VT_DATE:
      return 8;
    case VT_BSTR:
    case VT_UNKNOWN:
    case VT_DISPATCH:
      return sizeof(void*);
    case VT_VARIANT:
      return sizeof(VARIANT);
    default:
      return 0;
  }
}

HRESULT ClearVariant(VARIANT* value) {
  if (!value) return E_POINTER;
  // Emptied first: releasing an object may lead back to this value.
  const VARIANT old = *value;
  *value = VARIANT();
  // Tested before VT_ARRAY, since VT_BYREF | VT_ARRAY holds the address of an array pointer, which
  // DestroyArray would take for the array itself.
  if (old.vt & VT_BYREF) return S_OK;
  if (old.vt & VT_ARRAY) return DestroyArray(old.parray);
  if (old.vt == VT_BSTR) {
    FreeText(old.bstrVal);
  } else if (HoldsObject(old.vt) && old.punkVal) {
    old.punkVal->Release();
  }
  return S_OK;
}

HRESULT CopyVariant(VARIANT* target, const VARIANT* source) {
  if (!target || !source) return E_POINTER;
  if (target == source) return S_OK;
  VARIANT copy = *source;
  if (source->vt & VT_BYREF) {
    // Points into the caller's; nothing to own.
  } else if (source->vt & VT_ARRAY) {
    RETURN_IF_FAILED(CopyArray(source->parray, &copy.parray));
  } else if (source->vt == VT_BSTR && source->bstrVal) {
    copy.bstrVal = AllocateText(View(source->bstrVal));
    if (!copy.bstrVal) return E_OUTOFMEMORY;
  } else if (HoldsObject(source->vt) && source->punkVal) {
    source->punkVal->AddRef();
  }
  // Comes after the steps that can fail, so a failed copy leaves the target as it was. The source
  // may even lie inside an array the target owns, as it has been copied by now.
  ClearVariant(target);
  *target = copy;
  return S_OK;
}

HRESULT CopyVariantInd(VARIANT* target, const VARIANT* source) {
  if (!target || !source) return E_POINTER;
  if (!(source->vt & VT_BYREF)) return CopyVariant(target, source);
  if (!source->byref) return E_INVALIDARG;
  if (source->vt == (VT_BYREF | VT_VARIANT)) {
    if (source->pvarVal->vt == (VT_BYREF | VT_VARIANT)) return E_INVALIDARG;  // one step only
    // Goes no deeper than this one call: the inner value is plain, or a reference such as VT_BYREF
    // | VT_I4 that is resolved below.
    return CopyVariantInd(target, source->pvarVal);
  }
  VARIANT direct;
  direct.vt = static_cast<VARTYPE>(source->vt & ~VT_BYREF);
  // A reference to an array leads to a SAFEARRAY pointer, so one pointer is read whatever the
  // elements are. VT_I2 reads 2 bytes; VT_EMPTY has size 0 and is refused.
  const uint32_t size = direct.vt & VT_ARRAY ? sizeof(void*) : PlainSize(direct.vt);
  if (!size) return DISP_E_BADVARTYPE;
  std::memcpy(&direct.llVal, source->byref, size);
  return CopyVariant(target, &direct);
}

SAFEARRAY* CreateArray(VARTYPE type, uint32_t count) {
  const uint32_t size = PlainSize(type);
  if (!size) return nullptr;
  auto* array = static_cast<SAFEARRAY*>(std::calloc(1, sizeof(SAFEARRAY)));
  if (!array) return nullptr;
  array->vt = type;
  array->count = count;
  array->elementSize = size;
  // calloc may give null for zero bytes, which would pass for missing memory, so an empty array
  // gets room for one element.
  array->data = std::calloc(count ? count : 1, size);
  if (array->data) return array;
  std::free(array);
  return nullptr;
}

HRESULT DestroyArray(SAFEARRAY* array) {
  if (!array) return S_OK;
  for (uint32_t i = 0; i < array->count; ++i) {
    if (array->vt == VT_VARIANT) {
      ClearVariant(static_cast<VARIANT*>(array->data) + i);
    } else if (array->vt == VT_BSTR) {
      FreeText(static_cast<BSTR*>(array->data)[i]);
    } else if (HoldsObject(array->vt)) {
      if (IUnknown* object = static_cast<IUnknown**>(array->data)[i]) object->Release();
    } else {
      break;
    }
  }
  std::free(array->data);
  std::free(array);
  return S_OK;
}

HRESULT CopyArray(const SAFEARRAY* source, SAFEARRAY** copy) {
  if (!copy) return E_POINTER;
  *copy = nullptr;
  if (!source) return S_OK;
  // The owner frees a half-made copy when an element fails; elements not reached yet are still
  // zero and own nothing.
  Array<std::byte> target = Array<std::byte>::Adopt(CreateArray(source->vt, source->count));
  if (!target.get()) return E_OUTOFMEMORY;
  void* data = target.get()->data;
  for (uint32_t i = 0; i < source->count; ++i) {
    if (source->vt == VT_VARIANT) {
      RETURN_IF_FAILED(
          CopyVariant(static_cast<VARIANT*>(data) + i, static_cast<const VARIANT*>(source->data) + i));
    } else if (source->vt == VT_BSTR) {
      RETURN_IF_FAILED(
          CopyText(View(static_cast<const BSTR*>(source->data)[i]), static_cast<BSTR*>(data) + i));
    } else if (HoldsObject(source->vt)) {
      IUnknown* object = static_cast<IUnknown* const*>(source->data)[i];
      if (object) object->AddRef();
      static_cast<IUnknown**>(data)[i] = object;
    } else {
      std::memcpy(data, source->data, std::size_t{source->count} * source->elementSize);
      break;
    }
  }
  *copy = target.Detach();
  return S_OK;
}

}  // namespace com

/*
 * Translates field values in both directions between Automation variants and the database's own
 * Value. VariantType says which variant type a field type travels as, and ToVariant and
 * FromVariant both take it as the target of their conversions. Nulls are settled apart from those
 * conversions, and a blob coming in is handed to BlobOf because it arrives as an array or a
 * stream. Results are built in locals and assigned at the end, so a failing call leaves the
 * caller's `out` as it was.
 */
#include "geodb/values.h"

#include <cmath>

#include "com/stream.h"
#include "geodb/result.h"

namespace geodb {
namespace {

// Texts at least this wide hold exported objects, whose length nobody can tell beforehand.
constexpr int kLongText = 1024;

HRESULT BlobOf(const VARIANT& variant, Value* out) {
  if (variant.vt == (VT_ARRAY | VT_UI1)) {
    const std::span<uint8_t> bytes = com::ArrayItems<uint8_t>(variant, VT_UI1);
    const auto* data = reinterpret_cast<const std::byte*>(bytes.data());
    *out = std::make_shared<const std::vector<std::byte>>(data, data + bytes.size());
    return S_OK;
  }
  // An IDispatch is also an IUnknown and shares its place in the union, so punkVal reads both
  // kinds.
  if (variant.vt != VT_UNKNOWN && variant.vt != VT_DISPATCH) return DISP_E_TYPEMISMATCH;
  if (!variant.punkVal) {
    *out = Null();
    return S_OK;
  }
  const com::Ref<IStream> stream = com::Query<IStream>(variant.punkVal);
  if (!stream) return E_NOINTERFACE;
  auto content = std::make_shared<std::vector<std::byte>>();
  // The stream is read to the end before `out` is touched, so a read that fails halfway leaves no
  // partial blob.
  RETURN_IF_FAILED(com::ReadAll(stream, content.get()));
  *out = Blob(std::move(content));
  return S_OK;
}

}  // namespace

VARTYPE VariantType(FieldType type) {
  // Indexed by the number of the enumerator: the order must follow FieldType, and a type beyond
  // the nine entries would read past the array.
  constexpr VARTYPE types[] = {VT_I2, VT_I4, VT_R4, VT_R8, VT_BSTR, VT_DATE, VT_I4, VT_UNKNOWN, VT_UNKNOWN};
  return types[static_cast<int>(type)];
}

// Makes the variant that suits the stored value first, then brings it to the type of the field if
// the two differ.
HRESULT ToVariant(const Value& value, FieldType type, VARIANT* out) {
  if (!out) return E_POINTER;
  com::Variant result;
  if (const auto* number = std::get_if<int64_t>(&value)) {
    if (type == FieldType::kInteger || type == FieldType::kId) {
      result = com::Variant(static_cast<int32_t>(*number));
    } else if (type == FieldType::kSmallInteger) {
      result = com::Variant(static_cast<int16_t>(*number));
    } else {
      // An integer in another type of field goes through double, so the float and date cases below
      // serve it too.
      result = com::Variant(static_cast<double>(*number));
    }
  } else if (const auto* real = std::get_if<double>(&value)) {
    result = com::Variant(*real);
  } else if (const auto* text = std::get_if<std::string>(&value)) {
    result.vt = VT_BSTR;
    result.bstrVal = ToText(*text).Detach();
  } else if (const auto* blob = std::get_if<Blob>(&value)) {
    const com::Ref<IStream> stream = com::NewMemoryStream(**blob);
    if (!stream) return E_OUTOFMEMORY;
    result = com::Variant(stream.get());
  } else {
    result = com::Variant::Null();
  }
  const VARTYPE wanted = VariantType(type);
  // A null keeps VT_NULL whatever the type of the field.
  if (result.vt != VT_NULL && result.vt != wanted) {
    if (result.vt == VT_R8 && wanted == VT_R4) {
      result = com::Variant(static_cast<float>(result.dblVal));
    } else if (result.vt == VT_R8 && wanted == VT_DATE) {
      // A DATE is a double counting days in the same union, so a new tag is enough: 2.5 stays 2.5
      // and now means noon on 1 January 1900.
      result.vt = VT_DATE;
    } else {
      // FromVariant converts with the same wording, so numbers and dates written as text here are
      // read back by the same rules.
      RETURN_IF_FAILED(result.ChangeType(wanted, 0, com::Wording::kInvariant));
    }
  }
  *out = result.Detach();
  return S_OK;
}

HRESULT FromVariant(const VARIANT& variant, const FieldInfo& field, Value* out) {
  if (variant.vt == VT_EMPTY || variant.vt == VT_NULL) {
    if (!field.nullable) return E_INVALIDARG;
    *out = Null();
    return S_OK;
  }
  if (field.type == FieldType::kBlob) return BlobOf(variant, out);
  const VARTYPE wanted = VariantType(field.type);
  com::Variant converted;
  // Points at the caller's variant when the type already fits, and at `converted` otherwise;
  // `converted` must therefore live until the switch is done.
  const VARIANT* value = &variant;
  if (variant.vt != wanted) {
    RETURN_IF_FAILED(com::ChangeType(&converted, &variant, wanted, 0, com::Wording::kInvariant));
    value = &converted;
  }
  switch (wanted) {
    case VT_I2:
      *out = int64_t{value->iVal};
      return S_OK;
    case VT_I4:
      *out = int64_t{value->lVal};
      return S_OK;
    case VT_R4:
    case VT_R8:
    case VT_DATE: {
      const double number = wanted == VT_R4 ? double{value->fltVal} : value->dblVal;
      // NaN counts as a missing number, so it follows the same rule as null: stored as null where
      // the field allows it, refused where not.
      if (!std::isnan(number)) {
        *out = number;
        return S_OK;
      }
      if (!field.nullable) return E_INVALIDARG;
      *out = Null();
      return S_OK;
    }
    case VT_BSTR:
      // A length of 10 takes 10 characters and refuses 11. A length of 0, or of 1024 and more,
      // sets no limit.
      if (field.length > 0 && field.length < kLongText &&
          com::TextLength(value->bstrVal) > static_cast<std::size_t>(field.length)) {
        return ResultOf({Fault::kValue, "The text is too long: '" + field.name + "' takes " +
                                            std::to_string(field.length) + " characters."});
      }
      *out = ToUtf8(value->bstrVal);
      return S_OK;
    // VT_UNKNOWN alone gets here: blobs have left above, and other object values can't be stored
    // this way.
    default:
      return DISP_E_TYPEMISMATCH;
  }
}

}  // namespace geodb

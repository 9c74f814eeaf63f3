// Automation values: the owner `Variant`, conversion and comparison; arrays of one dimension.
#pragma once

#include <span>

#include "com/ref.h"
#include "com/text.h"

namespace com {

uint32_t PlainSize(VARTYPE type);  // bytes of the value itself; 0: an array or no such type

COM_EXPORT HRESULT ClearVariant(VARIANT* value);  // frees what it holds; VT_EMPTY after
COM_EXPORT HRESULT CopyVariant(VARIANT* target,
                               const VARIANT* source);  // a deep copy; the old content is freed
COM_EXPORT HRESULT CopyVariantInd(VARIANT* target, const VARIANT* source);  // follows VT_BYREF

// Which words and signs a text has: the user's, or those of files, SQL and stored values. Only the latter
// give a number back to its last digit.
enum class Wording { kUser, kInvariant };

// Flags of a conversion.
inline constexpr uint16_t kAlphaBool = 2;   // "True", "False"
inline constexpr uint16_t kLocalBool = 16;  // the same in the user's language

// Conversion by the usual rules: whole text must parse, empty text fails, VT_EMPTY is 0 or "", VT_NULL fails.
// `target` may be `source`; a failure leaves it unchanged.
COM_EXPORT HRESULT ChangeType(VARIANT* target, const VARIANT* source, VARTYPE type, uint16_t flags = 0,
                              Wording wording = Wording::kUser);

enum class Order { kLess, kEqual, kGreater, kNull };
COM_EXPORT Order CompareVariants(const VARIANT& a, const VARIANT& b);  // texts by the user's collation

// Owns an automation value.
class Variant : public VARIANT {
 public:
  Variant() = default;
  Variant(const VARIANT& other) { CopyVariant(this, &other); }
  Variant(const Variant& other) : Variant(static_cast<const VARIANT&>(other)) {}
  Variant(Variant&& other) noexcept : VARIANT(other.Detach()) {}
  ~Variant() { ClearVariant(this); }
  Variant& operator=(Variant other) noexcept {
    std::swap(static_cast<VARIANT&>(*this), static_cast<VARIANT&>(other));
    return *this;
  }

  explicit Variant(int16_t value) {
    vt = VT_I2;
    iVal = value;
  }
  explicit Variant(int32_t value) {
    vt = VT_I4;
    lVal = value;
  }
  explicit Variant(float value) {
    vt = VT_R4;
    fltVal = value;
  }
  explicit Variant(double value) {
    vt = VT_R8;
    dblVal = value;
  }
  explicit Variant(bool value) {
    vt = VT_BOOL;
    boolVal = value ? VARIANT_TRUE : VARIANT_FALSE;
  }
  explicit Variant(std::u16string_view text) {
    vt = VT_BSTR;
    bstrVal = AllocateText(text);
  }
  // Null is an empty text, as everywhere in interfaces.
  explicit Variant(const char16_t* text)
      : Variant(text ? std::u16string_view(text) : std::u16string_view()) {}
  explicit Variant(IUnknown* object) {
    vt = VT_UNKNOWN;
    punkVal = object;
    if (object) object->AddRef();
  }
  static Variant Null() {
    Variant value;
    value.vt = VT_NULL;
    return value;
  }
  static Variant Date(DATE date) {
    Variant value;
    value.vt = VT_DATE;
    value.date = date;
    return value;
  }
  static Variant Dispatch(IDispatch* object) {
    Variant value;
    value.vt = VT_DISPATCH;
    value.pdispVal = object;
    if (object) object->AddRef();
    return value;
  }
  // Out-arguments of dispatch events.
  template <class T>
  static Variant ByRef(T* place) {
    Variant value;
    value.byref = place;
    if constexpr (std::is_same_v<T, int32_t>) {
      value.vt = VT_BYREF | VT_I4;
    } else if constexpr (std::is_same_v<T, VARIANT_BOOL>) {
      value.vt = VT_BYREF | VT_BOOL;
    } else {
      static_assert(std::is_same_v<T, VARIANT>);
      value.vt = VT_BYREF | VT_VARIANT;
    }
    return value;
  }
  static Variant Error(HRESULT code) {
    Variant value;
    value.vt = VT_ERROR;
    value.scode = code;
    return value;
  }

  bool IsNull() const { return vt == VT_NULL; }
  bool IsEmpty() const { return vt == VT_EMPTY; }
  std::u16string_view Text() const { return vt == VT_BSTR ? View(bstrVal) : std::u16string_view(); }
  // The object inside as `I`; null when there is none or it doesn't answer.
  template <class I>
  Ref<I> Object() const {
    return vt == VT_UNKNOWN || vt == VT_DISPATCH ? Query<I>(punkVal) : nullptr;
  }

  HRESULT ChangeType(VARTYPE type, uint16_t flags = 0, Wording wording = Wording::kUser) {
    return com::ChangeType(this, this, type, flags, wording);
  }
  VARIANT* Out() {
    ClearVariant(this);
    return this;
  }
  VARIANT Detach() {
    VARIANT value = *this;
    static_cast<VARIANT&>(*this) = VARIANT();
    return value;
  }
  HRESULT CopyTo(VARIANT* out) const {
    if (!out) return E_POINTER;
    *out = VARIANT();
    return CopyVariant(out, this);
  }
};

}  // namespace com

// An array that crosses interfaces: one dimension, lower bound 0.
struct SAFEARRAY {
  VARTYPE vt = VT_EMPTY;  // of the elements
  uint32_t count = 0;
  uint32_t elementSize = 0;
  void* data = nullptr;
};

namespace com {

COM_EXPORT SAFEARRAY* CreateArray(VARTYPE type, uint32_t count);  // elements zero; null when memory is out
COM_EXPORT HRESULT DestroyArray(SAFEARRAY* array);                // with what the elements own
COM_EXPORT HRESULT CopyArray(const SAFEARRAY* source, SAFEARRAY** copy);

// Owns an array whose elements are of the plain type `T` (int32_t for VT_I4, IUnknown* for VT_UNKNOWN, ...).
template <class T>
class Array {
 public:
  Array() = default;
  Array(VARTYPE type, uint32_t count) : array_(CreateArray(type, count)) {}
  Array(Array&& other) noexcept : array_(other.Detach()) {}
  Array(const Array&) = delete;
  Array& operator=(Array&& other) noexcept {
    std::swap(array_, other.array_);
    return *this;
  }
  ~Array() { DestroyArray(array_); }
  static Array Adopt(SAFEARRAY* array) {
    Array owner;
    owner.array_ = array;
    return owner;
  }

  std::span<T> items() const {
    return array_ ? std::span<T>(static_cast<T*>(array_->data), array_->count) : std::span<T>();
  }
  SAFEARRAY* get() const { return array_; }
  SAFEARRAY* Detach() { return std::exchange(array_, nullptr); }
  // The value VT_ARRAY | type that owns the array from now on.
  Variant ToVariant() {
    Variant value;
    if (array_) {
      value.vt = static_cast<VARTYPE>(VT_ARRAY | array_->vt);
      value.parray = Detach();
    }
    return value;
  }

 private:
  SAFEARRAY* array_ = nullptr;
};

// The elements of an array inside a value, still the value's;
// empty when it holds no array of that element type.
template <class T>
std::span<T> ArrayItems(const VARIANT& value, VARTYPE elements) {
  if (value.vt != (VT_ARRAY | elements) || !value.parray) return {};
  return {static_cast<T*>(value.parray->data), value.parray->count};
}

}  // namespace com

// Conversion and comparison of automation values. A value becomes a number, a text or a truth value on its
// way, and the wanted type is made of that.
#include <cmath>
#include <limits>

#include "com/date.h"
#include "com/variant.h"
#include "os/locale.h"
#include "os/numbers.h"
#include "os/text.h"

namespace com {

namespace {

// Of stored texts: "1234.5", "2026-12-22 18:30:00", "True".
const os::Locale& InvariantLocale() {
  static const os::Locale locale = [] {
    os::Locale invariant = os::Locale::Of("en-US");
    invariant.groupSign.clear();
    invariant.shortDate = u"yyyy-MM-dd";
    invariant.time = u"HH:mm:ss";
    return invariant;
  }();
  return locale;
}

const os::Locale& LocaleOf(Wording wording) {
  return wording == Wording::kUser ? os::UserLocale() : InvariantLocale();
}

// Whole numbers keep all their digits.
struct Number {
  // Tells which of the two fields below counts; the other stays 0.
  bool whole = true;
  int64_t integer = 0;
  double real = 0;
  // Above 2^53 a double can't hold every integer: 9007199254740993 comes out as 9007199254740992.
  // Callers that must keep all digits look at `whole` first.
  double value() const { return whole ? static_cast<double>(integer) : real; }
};

Number Whole(int64_t value) { return {.integer = value}; }
Number Real(double value) { return {.whole = false, .real = value}; }

// VT_EMPTY counts as the number 0. VT_NULL, VT_CY and VT_ERROR are left out, so Convert refuses
// them. A type added here needs its case in NumberOf, or it would be read as 0.
bool IsNumber(VARTYPE type) {
  switch (type) {
    case VT_EMPTY:
    case VT_I1:
    case VT_I2:
    case VT_I4:
    case VT_I8:
    case VT_INT:
    case VT_UI1:
    case VT_UI2:
    case VT_UI4:
    case VT_UI8:
    case VT_UINT:
    case VT_R4:
    case VT_R8:
    case VT_DATE:
    case VT_BOOL:
      return true;
    default:
      return false;
  }
}

// Of a value for which IsNumber holds.
Number NumberOf(const VARIANT& value) {
  switch (value.vt) {
    case VT_I1:
      return Whole(value.cVal);
    case VT_I2:
      return Whole(value.iVal);
    case VT_I4:
    case VT_INT:
      return Whole(value.lVal);
    case VT_I8:
      return Whole(value.llVal);
    case VT_UI1:
      return Whole(value.bVal);
    case VT_UI2:
      return Whole(value.uiVal);
    case VT_UI4:
    case VT_UINT:
      return Whole(value.ulVal);
    case VT_UI8:
      return value.ullVal <= INT64_MAX ? Whole(value.llVal) : Real(static_cast<double>(value.ullVal));
    case VT_R4:
      return Real(value.fltVal);
    case VT_R8:
      return Real(value.dblVal);
    case VT_DATE:
      return Real(value.date);
    case VT_BOOL:
      // -1 is the automation value of true; other non-zero contents of the field are brought to
      // it.
      return Whole(value.boolVal ? -1 : 0);
    default:
      return Whole(0);
  }
}

template <class T>
HRESULT StoreInteger(const Number& number, T* place) {
  using Limits = std::numeric_limits<T>;
  if (number.whole) {
    if (!std::in_range<T>(number.integer)) return DISP_E_OVERFLOW;
    *place = static_cast<T>(number.integer);
    return S_OK;
  }
  const double rounded = std::nearbyint(number.real);  // halves to even
  // One past the largest T, 32768 for int16_t, and exact as a double. INT64_MAX itself would round
  // up to 2^63, so a test with <= would let 2^63 through. With halves to even, 2.5 is stored as 2,
  // while 32767.5 becomes 32768 and overflows. A NaN fails the comparison and is refused too.
  const double end = std::ldexp(1.0, Limits::digits);
  if (!(rounded >= static_cast<double>(Limits::min()) && rounded < end)) return DISP_E_OVERFLOW;
  *place = static_cast<T>(rounded);
  return S_OK;
}

// `result.vt` says which type is wanted.
HRESULT StoreNumber(const Number& number, VARIANT* result) {
  switch (result->vt) {
    case VT_I1:
      return StoreInteger(number, &result->cVal);
    case VT_I2:
      return StoreInteger(number, &result->iVal);
    case VT_I4:
    case VT_INT:
      return StoreInteger(number, &result->lVal);
    case VT_I8:
      return StoreInteger(number, &result->llVal);
    case VT_UI1:
      return StoreInteger(number, &result->bVal);
    case VT_UI2:
      return StoreInteger(number, &result->uiVal);
    case VT_UI4:
    case VT_UINT:
      return StoreInteger(number, &result->ulVal);
    case VT_UI8:
      return StoreInteger(number, &result->ullVal);
    case VT_R4:
      // Only finite numbers can be too large, such as 1e39; infinities and NaN go into the float
      // as they are.
      if (std::fabs(number.value()) > std::numeric_limits<float>::max() && std::isfinite(number.value())) {
        return DISP_E_OVERFLOW;
      }
      result->fltVal = static_cast<float>(number.value());
      return S_OK;
    case VT_R8:
      result->dblVal = number.value();
      return S_OK;
    case VT_DATE:
      if (!IsDate(number.value())) return DISP_E_OVERFLOW;
      result->date = number.value();
      return S_OK;
    case VT_BOOL:
      // Nothing is rounded first, so 0.3 is true.
      result->boolVal = number.value() != 0 ? VARIANT_TRUE : VARIANT_FALSE;
      return S_OK;
    default:
      return DISP_E_TYPEMISMATCH;
  }
}

// Tries the form that suits the wanted type first, then a number. For VT_BOOL both "False" and "0"
// give false; for VT_DATE a text that is no date may still be a count of days. A text that does
// parse as a date but has no DATE fails at once and isn't tried as a number.
HRESULT ReadText(std::u16string_view text, const os::Locale& locale, VARIANT* result) {
  if (result->vt == VT_DATE) {
    if (const auto time = locale.ParseDateTime(text)) {
      const auto date = DateOf(*time);
      if (!date) return DISP_E_TYPEMISMATCH;
      result->date = *date;
      return S_OK;
    }
  }
  if (result->vt == VT_BOOL) {
    const std::u16string_view word = os::Trim(text);
    const bool yes = os::EqualNoCase(word, locale.trueWord) || os::EqualNoCase(word, u"True");
    if (yes || os::EqualNoCase(word, locale.falseWord) || os::EqualNoCase(word, u"False")) {
      result->boolVal = yes ? VARIANT_TRUE : VARIANT_FALSE;
      return S_OK;
    }
  }
  if (const auto number = locale.ParseNumber(text)) return StoreNumber(Real(*number), result);
  return DISP_E_TYPEMISMATCH;
}

// People see no more digits than are sure; stored texts read back as the same number.
int DigitsOf(const VARIANT& source, Wording wording) {
  const bool isSingle = source.vt == VT_R4;
  // 17 digits are enough to identify a double and 9 a float, so the loop tries only the shorter
  // lengths. 0.1 is done with 15 digits, while 0.1 + 0.2 differs from 0.3 in its last bit and
  // fails at 15 and 16.
  const int sure = isSingle ? 7 : 15, most = sure + 2;
  if (wording == Wording::kUser) return sure;
  const double value = NumberOf(source).value();
  for (int digits = sure; digits < most; ++digits) {
    const double read = os::ParseNumber(os::NumberText(value, digits)).value_or(0);
    // A float is compared as a float: 0.1f widened to double isn't 0.1, though both name the same
    // float.
    if (isSingle ? static_cast<float>(read) == source.fltVal : read == value) return digits;
  }
  return most;
}

HRESULT WriteText(const VARIANT& source, uint16_t flags, Wording wording, BSTR* text) {
  const os::Locale& locale = LocaleOf(wording);
  if (source.vt == VT_EMPTY) return S_OK;
  if (source.vt == VT_DATE) {
    const auto time = CalendarOf(source.date);
    return time ? CopyText(locale.FormatDateTime(*time), text) : DISP_E_OVERFLOW;
  }
  // kLocalBool wins when both flags are set. With neither, a truth value goes on as a number and
  // is written as -1 or 0.
  if (source.vt == VT_BOOL && flags & kLocalBool) {
    return CopyText(source.boolVal ? locale.trueWord : locale.falseWord, text);
  }
  if (source.vt == VT_BOOL && flags & kAlphaBool) return CopyText(source.boolVal ? u"True" : u"False", text);
  const Number number = NumberOf(source);
  if (number.whole) return CopyText(os::Digits(number.integer), text);
  return CopyText(locale.FormatNumber(number.real, DigitsOf(source, wording)), text);
}

HRESULT Convert(const VARIANT& source, uint16_t flags, Wording wording, VARIANT* result) {
  if (source.vt == VT_DISPATCH || source.vt == VT_UNKNOWN) {
    if (result->vt != VT_DISPATCH && result->vt != VT_UNKNOWN) return DISP_E_TYPEMISMATCH;
    if (!source.punkVal) return S_OK;
    const GUID& iid = result->vt == VT_DISPATCH ? IDispatch::iid : IUnknown::iid;
    // The reference that QueryInterface adds becomes the result's own, as `byref` shares its place
    // with `punkVal`.
    return SUCCEEDED(source.punkVal->QueryInterface(iid, &result->byref)) ? S_OK : DISP_E_TYPEMISMATCH;
  }
  if (source.vt == VT_BSTR) return ReadText(View(source.bstrVal), LocaleOf(wording), result);
  if (!IsNumber(source.vt)) return DISP_E_TYPEMISMATCH;
  if (result->vt == VT_BSTR) return WriteText(source, flags, wording, &result->bstrVal);
  return StoreNumber(NumberOf(source), result);
}

// Infinity minus infinity is NaN, which passes neither test and so counts as equal.
Order Compared(double difference) {
  return difference < 0 ? Order::kLess : difference > 0 ? Order::kGreater : Order::kEqual;
}

}  // namespace

HRESULT ChangeType(VARIANT* target, const VARIANT* source, VARTYPE type, uint16_t flags, Wording wording) {
  if (!target || !source) return E_POINTER;
  return Guard([&]() -> HRESULT {
    Variant direct, result;
    RETURN_IF_FAILED(CopyVariantInd(&direct, source));
    // Also lets through what Convert refuses, such as VT_NULL to VT_NULL or an array to its own
    // type.
    if (direct.vt == type) {
      std::swap(result, direct);
    } else {
      VARIANT made{.vt = type};
      RETURN_IF_FAILED(Convert(direct, flags, wording, &made));
      static_cast<VARIANT&>(result) = made;
    }
    // The first touch of the target, after all that can fail. `direct` was a copy of its own, so
    // this works when target and source are the same value.
    ClearVariant(target);
    *target = result.Detach();
    return S_OK;
  });
}

Order CompareVariants(const VARIANT& a, const VARIANT& b) {
  if (a.vt == VT_NULL || b.vt == VT_NULL) return Order::kNull;
  const bool aText = a.vt == VT_BSTR, bText = b.vt == VT_BSTR;
  // VT_EMPTY beside a text stands for an empty text, beside a number for 0.
  if ((aText && bText) || (aText && b.vt == VT_EMPTY) || (bText && a.vt == VT_EMPTY)) {
    auto text = [](const VARIANT& value) {
      return value.vt == VT_BSTR ? View(value.bstrVal) : std::u16string_view();
    };
    return Compared(os::UserLocale().Compare(text(a), text(b)));
  }
  if (IsNumber(a.vt) && IsNumber(b.vt)) {
    const Number left = NumberOf(a), right = NumberOf(b);
    // Compared as integers, since a subtraction could overflow and doubles would make
    // 9007199254740993 and 9007199254740992 equal.
    if (left.whole && right.whole)
      return Compared(left.integer < right.integer ? -1 : left.integer > right.integer);
    return Compared(left.value() - right.value());
  }
  // Numbers stand before texts; what has no order counts as equal.
  if (IsNumber(a.vt) && bText) return Order::kLess;
  if (aText && IsNumber(b.vt)) return Order::kGreater;
  return Order::kEqual;
}

}  // namespace com

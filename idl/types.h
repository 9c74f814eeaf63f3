// The types that cross every interface: identifiers, result codes, automation values and the root interfaces.
// Texts are UTF-16 with their length in front (BSTR); a null BSTR is an empty text. `long` of an interface is
// int32_t here, whatever the machine's long is.
#pragma once

#include <cstddef>
#include <cstdint>
#include <functional>
#include <string_view>

// ---- identifiers

struct GUID {
  uint32_t data1 = 0;
  uint16_t data2 = 0;
  uint16_t data3 = 0;
  uint8_t data4[8] = {};

  friend constexpr bool operator==(const GUID&, const GUID&) = default;
  friend constexpr auto operator<=>(const GUID&, const GUID&) = default;
};
using IID = GUID;
using CLSID = GUID;
using CATID = GUID;

inline constexpr GUID GUID_NULL{};

// A GUID by its text in braces; a malformed text doesn't compile.
consteval GUID operator""_guid(const char* text, std::size_t length) {
  auto digit = [](char c) -> uint32_t {
    if (c >= '0' && c <= '9') return static_cast<uint32_t>(c - '0');
    if (c >= 'a' && c <= 'f') return static_cast<uint32_t>(c - 'a' + 10);
    if (c >= 'A' && c <= 'F') return static_cast<uint32_t>(c - 'A' + 10);
    throw "not a hexadecimal digit";
  };
  if (length != 38 || text[0] != '{' || text[37] != '}') throw "not a braced GUID";
  auto number = [&](int from, int count) {
    uint32_t value = 0;
    for (int i = from; i < from + count; ++i) value = value << 4 | digit(text[i]);
    return value;
  };
  if (text[9] != '-' || text[14] != '-' || text[19] != '-' || text[24] != '-') throw "not a braced GUID";
  GUID guid;
  guid.data1 = number(1, 8);
  guid.data2 = static_cast<uint16_t>(number(10, 4));
  guid.data3 = static_cast<uint16_t>(number(15, 4));
  guid.data4[0] = static_cast<uint8_t>(number(20, 2));
  guid.data4[1] = static_cast<uint8_t>(number(22, 2));
  for (int i = 0; i < 6; ++i) guid.data4[2 + i] = static_cast<uint8_t>(number(25 + 2 * i, 2));
  return guid;
}

template <>
struct std::hash<GUID> {
  std::size_t operator()(const GUID& guid) const noexcept {
    uint64_t low = guid.data1 | uint64_t{guid.data2} << 32 | uint64_t{guid.data3} << 48;
    uint64_t high = 0;
    for (uint8_t byte : guid.data4) high = high << 8 | byte;
    return static_cast<std::size_t>((low ^ high * 0x9E3779B97F4A7C15u) * 0xBF58476D1CE4E5B9u);
  }
};

// ---- result codes

using HRESULT = int32_t;

constexpr HRESULT MakeResult(uint32_t code) { return static_cast<HRESULT>(code); }
constexpr bool SUCCEEDED(HRESULT result) { return result >= 0; }
constexpr bool FAILED(HRESULT result) { return result < 0; }
constexpr HRESULT HRESULT_FROM_WIN32(uint32_t code) {
  return code == 0 ? 0 : MakeResult(0x80070000u | (code & 0xFFFFu));
}

inline constexpr HRESULT S_OK = 0;
inline constexpr HRESULT S_FALSE = 1;
inline constexpr HRESULT E_NOTIMPL = MakeResult(0x80004001);
inline constexpr HRESULT E_NOINTERFACE = MakeResult(0x80004002);
inline constexpr HRESULT E_POINTER = MakeResult(0x80004003);
inline constexpr HRESULT E_ABORT = MakeResult(0x80004004);
inline constexpr HRESULT E_FAIL = MakeResult(0x80004005);
inline constexpr HRESULT E_UNEXPECTED = MakeResult(0x8000FFFF);
inline constexpr HRESULT E_ACCESSDENIED = MakeResult(0x80070005);
inline constexpr HRESULT E_OUTOFMEMORY = MakeResult(0x8007000E);
inline constexpr HRESULT E_INVALIDARG = MakeResult(0x80070057);
inline constexpr HRESULT CLASS_E_NOAGGREGATION = MakeResult(0x80040110);
inline constexpr HRESULT CLASS_E_CLASSNOTAVAILABLE = MakeResult(0x80040111);
inline constexpr HRESULT REGDB_E_CLASSNOTREG = MakeResult(0x80040154);
inline constexpr HRESULT CO_E_CLASSSTRING = MakeResult(0x800401F3);
inline constexpr HRESULT CONNECT_E_NOCONNECTION = MakeResult(0x80040200);
inline constexpr HRESULT CONNECT_E_ADVISELIMIT = MakeResult(0x80040201);
inline constexpr HRESULT CONNECT_E_CANNOTCONNECT = MakeResult(0x80040202);
inline constexpr HRESULT STG_E_INVALIDPOINTER = MakeResult(0x80030009);
inline constexpr HRESULT DISP_E_MEMBERNOTFOUND = MakeResult(0x80020003);
inline constexpr HRESULT DISP_E_PARAMNOTFOUND = MakeResult(0x80020004);
inline constexpr HRESULT DISP_E_TYPEMISMATCH = MakeResult(0x80020005);
inline constexpr HRESULT DISP_E_BADVARTYPE = MakeResult(0x80020008);
inline constexpr HRESULT DISP_E_OVERFLOW = MakeResult(0x8002000A);
inline constexpr HRESULT DISP_E_BADINDEX = MakeResult(0x8002000B);

// ---- automation values

using BSTR = char16_t*;  // the text's byte length stands in the four bytes before it
using DATE = double;     // days since 30 December 1899, local time
using VARTYPE = uint16_t;
using VARIANT_BOOL = int16_t;
inline constexpr VARIANT_BOOL VARIANT_TRUE = -1;
inline constexpr VARIANT_BOOL VARIANT_FALSE = 0;

enum : VARTYPE {
  VT_EMPTY = 0,
  VT_NULL = 1,
  VT_I2 = 2,
  VT_I4 = 3,
  VT_R4 = 4,
  VT_R8 = 5,
  VT_CY = 6,
  VT_DATE = 7,
  VT_BSTR = 8,
  VT_DISPATCH = 9,
  VT_ERROR = 10,
  VT_BOOL = 11,
  VT_VARIANT = 12,
  VT_UNKNOWN = 13,
  VT_DECIMAL = 14,
  VT_I1 = 16,
  VT_UI1 = 17,
  VT_UI2 = 18,
  VT_UI4 = 19,
  VT_I8 = 20,
  VT_UI8 = 21,
  VT_INT = 22,
  VT_UINT = 23,
  VT_ARRAY = 0x2000,
  VT_BYREF = 0x4000,
  VT_TYPEMASK = 0x0FFF,
};

struct IUnknown;
struct IDispatch;
struct SAFEARRAY;  // one dimension, lower bound 0; see com/variant.h

struct VARIANT {
  VARTYPE vt = VT_EMPTY;
  union {
    int64_t llVal = 0;
    int8_t cVal;
    uint8_t bVal;
    int16_t iVal;
    uint16_t uiVal;
    int32_t lVal;
    uint32_t ulVal;
    uint64_t ullVal;
    float fltVal;
    double dblVal;
    DATE date;
    VARIANT_BOOL boolVal;
    HRESULT scode;
    BSTR bstrVal;
    IUnknown* punkVal;
    IDispatch* pdispVal;
    SAFEARRAY* parray;
    int16_t* piVal;
    int32_t* plVal;
    double* pdblVal;
    VARIANT_BOOL* pboolVal;
    BSTR* pbstrVal;
    VARIANT* pvarVal;
    void* byref;
  };
};

// ---- root interfaces
// An interface is an abstract struct with `Base`, the interface it extends, and `iid`. No virtual destructor:
// it would take places in the table of members.

struct IUnknown {
  using Base = void;
  static constexpr GUID iid = "{00000000-0000-0000-C000-000000000046}"_guid;
  virtual HRESULT QueryInterface(const GUID& iid, void** object) = 0;
  virtual uint32_t AddRef() = 0;
  virtual uint32_t Release() = 0;
};

// Arguments of a dispatch call, the last one first.
struct DISPPARAMS {
  VARIANT* rgvarg = nullptr;
  uint32_t cArgs = 0;
};

inline constexpr uint16_t DISPATCH_METHOD = 1;
inline constexpr uint16_t DISPATCH_PROPERTYGET = 2;
inline constexpr uint16_t DISPATCH_PROPERTYPUT = 4;
inline constexpr uint16_t DISPATCH_PROPERTYPUTREF = 8;

// Calls by number: event sinks and the properties of controls. Nothing looks members up by name.
struct IDispatch : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{00020400-0000-0000-C000-000000000046}"_guid;
  virtual HRESULT Invoke(int32_t member, uint16_t flags, DISPPARAMS* arguments, VARIANT* result) = 0;
};

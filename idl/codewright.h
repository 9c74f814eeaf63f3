// A handler for the operation codes of JEX files.
#pragma once

#include "idl/types.h"

// Marks the handler.
struct IJEXOpCodeHandlerPivora : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{22CF9A27-A0EC-11D4-91F6-00508B48AE82}"_guid;
};

// How a code falls into feature code and line id.
struct IPivoraFeatureOpCodeDef : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{6C927AB2-C44A-11D4-91FF-00508B48AE82}"_guid;
  virtual HRESULT get_NumCharFeatureCode(int32_t* NumChar) = 0;
  virtual HRESULT get_NumCharLineID(int32_t* NumChar) = 0;
  virtual HRESULT get_LineIDAtEnd(VARIANT_BOOL* AtEnd) = 0;
  virtual HRESULT put_LineIDAtEnd(VARIANT_BOOL AtEnd) = 0;
  virtual HRESULT get_NonLineIDChar(BSTR* Character) = 0;
  virtual HRESULT put_NonLineIDChar(BSTR Character) = 0;  // one character
  // At most 16 characters together.
  virtual HRESULT SetFeatureOpCodeDefinition(int32_t NumCharFeatureCode, int32_t NumCharLineID) = 0;
};

inline constexpr GUID LIBID_Codewright = "{22CF9A1B-A0EC-11D4-91F6-00508B48AE82}"_guid;
inline constexpr CLSID CLSID_JEXOpCodeHandlerPivora = "{76226E17-A97C-11D4-91F9-00508B48AE82}"_guid;
inline constexpr CLSID CLSID_JEXOpCodeSettingsPivoraPP = "{4F5DAB1B-C21B-11D4-91FF-00508B48AE82}"_guid;

// A class named by value: what collections, registries and searches ask for.
#pragma once

#include "idl/types.h"

struct IHostIdentifier : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{25A0A176-50FA-4E8F-BAC3-4926123F7785}"_guid;
  // VT_BSTR: a braced identifier or a ProgID, kept as it was put. VT_EMPTY before that.
  virtual HRESULT get_Value(VARIANT* Value) = 0;
  virtual HRESULT put_Value(VARIANT Value) = 0;
};

inline constexpr CLSID CLSID_HostIdentifier = "{78FF7FA1-FB2F-11D1-94A2-080009EEBECB}"_guid;

// A list of objects of any kind.
#pragma once

#include "idl/types.h"

struct IHostArray : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{8F2D9C46-3E0B-4B57-9E1D-6A5C70F4B213}"_guid;
  virtual HRESULT get_Count(int32_t* Count) = 0;
  virtual HRESULT get_Element(int32_t Index, IUnknown** Element) = 0;  // may be null
  virtual HRESULT Add(IUnknown* Element) = 0;
  virtual HRESULT Insert(int32_t Index, IUnknown* Element) = 0;  // before that one; -1: at the end
};

inline constexpr CLSID CLSID_HostArray = "{C4A1D07E-52B9-4A0F-8E3C-1B6F9D27A580}"_guid;

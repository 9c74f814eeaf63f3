#pragma once

#include "idl/types.h"

// For those who remember what a workspace holds.
struct IHostOthersChanges : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{89E87707-9F45-45A8-AAAA-BABAAA635332}"_guid;
  // Another number whenever another program has stored something since. Live rows then read their values
  // again.
  virtual HRESULT get_Mark(int64_t* Mark) = 0;
};

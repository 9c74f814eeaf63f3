// What an undo asks of the tool on the map.
#pragma once

#include "idl/types.h"

// For tools that act on several clicks.
struct IHostPendingClicks : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{9A9B56DD-F0D6-4557-A6D9-D9B5CCEE5A47}"_guid;
  // Whether something has been clicked that waits for another click. An undo takes back only that, as Escape
  // does.
  virtual HRESULT get_Waits(VARIANT_BOOL* Waits) = 0;
};

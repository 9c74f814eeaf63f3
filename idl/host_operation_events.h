// What the host's editor asks of those who share its operation.
#pragma once

#include "idl/types.h"

// Fired by the editor.
struct IHostOperationEvents : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{973EEDB3-29C4-44AF-8318-88C3CF5E666E}"_guid;
  // The user undoes while an operation is open: its owners stop it. The editor stops it for those who don't.
  virtual HRESULT OnBeforeUndo() = 0;
};

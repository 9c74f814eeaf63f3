// A face of the survey editor that isn't published, for the system's own commands.
#pragma once

#include "idl/types.h"

// The form that the explorer shows. It ends with the next object that is shown there, and with it what was
// typed and can't be stored.
struct IExplorerForm : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{B2321570-566E-4CB6-9BC4-0FAA055611D9}"_guid;
  // For what the user does: stores what can be, and asks about the rest. VARIANT_FALSE: he stays with the
  // form.
  virtual HRESULT AskToLeave(VARIANT_BOOL* MayLeave) = 0;
};

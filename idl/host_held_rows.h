#pragma once

#include "idl/host_enumerations.h"

// For those who change rows behind the backs of their objects.
struct IHostHeldRows : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{5B0C7A52-3E0D-4B57-9A51-8C6E3C1F2D94}"_guid;
  // The rows of a table that somebody holds as objects.
  virtual HRESULT get_HeldRows(IHostEnumIDs** IDs) = 0;
};

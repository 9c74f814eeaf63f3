// A survey dataset, for those who delete many of its computations: between Begin and End the coordinates that
// they have placed are searched for once. No index tells which ones a computation has.
#pragma once

#include "idl/host_array.h"

struct IComputationDeletion : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{8DB06D02-61BA-4A63-8F72-0A5B83B5D6B3}"_guid;
  virtual HRESULT BeginDeletion(IHostArray* Computations) = 0;
  virtual HRESULT EndDeletion() = 0;
};

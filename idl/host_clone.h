// Copying and comparing, answered by geometries, spatial references, symbols, fields and units alike.
#pragma once

#include "idl/types.h"

struct IHostClone : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{0BFC880C-3328-48EF-BD35-0DBAAB0CDEFA}"_guid;
  virtual HRESULT Clone(IHostClone** Copy) = 0;
  virtual HRESULT Assign(IHostClone* Source) = 0;  // becomes a copy of an object of the same class
  virtual HRESULT IsEqual(IHostClone* Other, VARIANT_BOOL* Equal) = 0;
  virtual HRESULT IsIdentical(IHostClone* Other, VARIANT_BOOL* Identical) = 0;  // the very same object
};

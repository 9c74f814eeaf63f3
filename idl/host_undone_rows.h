#pragma once

#include "idl/host_enumerations.h"

// For workspace extensions that are told of an undo or a redo.
struct IHostUndoneRows : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{98C9EB8A-D177-4A17-8C70-448C09ECD296}"_guid;
  // What the table's changed rows hold in a field of whole numbers, before and after it.
  virtual HRESULT GetNumbers(BSTR Field, IHostEnumIDs** Numbers) = 0;
};

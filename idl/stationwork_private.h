// What isn't published of the package for total stations.
#pragma once

#include "idl/types.h"

// A computation remembers what people have chosen for its results at a point. It hears when another one has
// taken the point's place.
struct IPointMergeListener : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{5D0C7A52-6E0B-4F7E-9B53-2C8E1F4A90D7}"_guid;
  virtual HRESULT PointMerged(int32_t From, int32_t To) = 0;  // their IDs
};

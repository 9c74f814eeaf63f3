#pragma once

#include "idl/types.h"

struct IHostSpatialReference;

namespace common {

// How a converter would read a file in this coordinate system, in lines for the import wizard. Settings that
// were made for another file do read this one, and what comes out wrong passes for a success.
struct IFileReading : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{323FFCE3-DB9C-4EC6-A459-3F86AB118B01}"_guid;
  virtual HRESULT DescribeReading(IHostSpatialReference* SpatialReference, BSTR* Lines) = 0;
};

}  // namespace common

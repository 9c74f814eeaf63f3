#pragma once

#include "idl/types.h"

struct IHostSpatialReference;

namespace common {

// What the import wizard asks of converters.
struct IFileReading : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{323FFCE3-DB9C-4EC6-A459-3F86AB118B01}"_guid;
  // How it would read a file in this coordinate system, in lines. Settings that were made for another file do
  // read this one, and what comes out wrong passes for a success.
  virtual HRESULT DescribeReading(IHostSpatialReference* SpatialReference, BSTR* Lines) = 0;
  // Those that people made last on the pages of its format: nobody opens these each day to confirm them. A
  // program's converter doesn't get them.
  virtual HRESULT TakeLastSettings() = 0;
};

}  // namespace common

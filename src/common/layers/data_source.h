#pragma once

#include <string>

#include "idl/host_names.h"
#include "os/paths.h"

namespace common {

// Where the data of a layer lie, by their name: nothing is opened for it.
struct DataSource {
  std::u16string dataset;
  os::Path workspace;
  bool operator==(const DataSource&) const = default;
  bool empty() const { return dataset.empty(); }
};
DataSource DataSourceOf(IHostName* name);  // may be null

}  // namespace common

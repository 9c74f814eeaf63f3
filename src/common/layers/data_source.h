#pragma once

#include <string>

#include "idl/host_names.h"
#include "os/paths.h"
#include "os/text.h"

namespace common {

// Where the data of a layer lie, by their name: nothing is opened for it.
struct DataSource {
  std::u16string dataset;
  os::Path workspace;
  // Names that differ in letter case only are the same.
  bool HasNameOf(const DataSource& other) const { return os::EqualNoCase(dataset, other.dataset); }
  bool operator==(const DataSource& other) const { return HasNameOf(other) && workspace == other.workspace; }
  bool empty() const { return dataset.empty(); }
};
DataSource DataSourceOf(IHostName* name);  // may be null

}  // namespace common

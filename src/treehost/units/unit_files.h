#pragma once

#include <string>
#include <vector>

#include "com/ref.h"
#include "idl/host_names.h"
#include "idl/unitbase.h"
#include "os/paths.h"

namespace treehost {

struct UnitFile {
  os::Path path;
  com::Ref<IUnitbase> unit;
  com::Ref<IUnitbaseBase> quantity;
};

bool ReadUnitFile(const os::Path& path, UnitFile* file);  // false: it holds no unit
// Returns what to tell people when it fails.
std::u16string WriteUnitFile(const os::Path& path, IUnitbase* unit);
// In the order of their names. Other files are passed over.
std::vector<UnitFile> ListUnitFiles(const os::Path& folder);
bool IsSameQuantity(IUnitbaseBase* a, IUnitbaseBase* b);

HRESULT NameOfFile(const os::Path& path, IHostName** name);

}  // namespace treehost

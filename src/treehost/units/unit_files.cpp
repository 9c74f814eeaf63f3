/*
 * Reads, writes and lists unit files through the unit environment object, which deals with their
 * format. A file counts as read only if it yields both a unit and its quantity, and ListUnitFiles
 * leaves out the rest without a word. Problems with writing come back as text for the user.
 */
#include "treehost/units/unit_files.h"

#include <algorithm>

#include "com/errors.h"
#include "com/module.h"
#include "com/text.h"
#include "common/errors.h"
#include "idl/host_catalog.h"
#include "os/files.h"
#include "os/resources.h"
#include "treehost/resource_ids.h"

namespace treehost {

// On failure the path is set, but unit or quantity may be empty, so the result has to be checked
// first.
bool ReadUnitFile(const os::Path& path, UnitFile* file) {
  com::Ref<IUnitbaseEnvironment> units;
  *file = {.path = path};
  return SUCCEEDED(com::CreateObject(CLSID_UnitbaseEnvironment, &units)) &&
         SUCCEEDED(units->CreateUnitbaseFromFile(com::String(path.text()).get(), file->unit.Out())) &&
         file->unit && SUCCEEDED(file->unit->get_Base(file->quantity.Out())) && file->quantity;
}

std::u16string WriteUnitFile(const os::Path& path, IUnitbase* unit) {
  com::Ref<IUnitbaseEnvironment> units;
  com::Ref<IErrorInfo> reason;
  // Makes sure that the reason fetched below does not stem from an earlier call.
  com::SetErrorInfo(nullptr);
  if (SUCCEEDED(com::CreateObject(CLSID_UnitbaseEnvironment, &units)) &&
      SUCCEEDED(units->ExportUnitbaseToFile(com::String(path.text()).get(), unit)))
    return {};
  com::GetErrorInfo(&reason);
  return os::Text(IDS_UNIT_NOT_WRITTEN) + u'\n' + common::DescribeErrorInfo(reason);
}

std::vector<UnitFile> ListUnitFiles(const os::Path& folder) {
  std::vector<os::FileInfo> entries;
  std::vector<UnitFile> files;
  UnitFile file;
  // A folder that cannot be listed gives the same result as an empty one.
  if (!os::ListFolder(folder, &entries).ok()) return files;
  std::ranges::sort(entries, {}, [](const os::FileInfo& entry) { return entry.path.text(); });
  for (const os::FileInfo& entry : entries) {
    // The variable is used again after its content was moved out: ReadUnitFile assigns it afresh
    // before it reads.
    if (!entry.folder && !entry.hidden && ReadUnitFile(entry.path, &file)) files.push_back(std::move(file));
  }
  return files;
}

bool IsSameQuantity(IUnitbaseBase* a, IUnitbaseBase* b) {
  VARIANT_BOOL same = VARIANT_FALSE;
  // A null or a failed comparison counts as different, so files are not grouped or deleted on a
  // doubtful match.
  return a && b && SUCCEEDED(a->IsSameBase(b, &same)) && same;
}

HRESULT NameOfFile(const os::Path& path, IHostName** name) {
  if (!name) return E_POINTER;
  *name = nullptr;
  com::Ref<IHostCatalogObjectHelper> file;
  RETURN_IF_FAILED(com::CreateObject(CLSID_HostCatalogObjectHelper, &file));
  RETURN_IF_FAILED(file->put_Path(com::String(path.text()).get()));
  return file.As<IHostName>().CopyTo(name);
}

}  // namespace treehost

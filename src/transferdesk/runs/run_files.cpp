/*
 * Decides before a run whether its data file and its log may be used at all. The two paths are
 * compared with each other first, then each is put to the workspace factories. The first objection
 * is shown to the user and ends the check with E_FAIL.
 */
#include "transferdesk/runs/run_files.h"

#include "com/module.h"
#include "common/values/filled_text.h"
#include "idl/host_workspace.h"
#include "transferdesk/resource_ids.h"

namespace transferdesk {
namespace {

bool IsGeodatabase(const os::Path& file) {
  for (const CLSID& kind : {CLSID_HostLocalWorkspaceFactory, CLSID_HostServerWorkspaceFactory}) {
    com::Ref<IHostWorkspaceFactory> factory;
    VARIANT_BOOL is = VARIANT_FALSE;
    // A factory that can't be created counts as a no, so it doesn't stop runs with plain files.
    if (SUCCEEDED(com::CreateObject(kind, &factory)) &&
        SUCCEEDED(factory->IsWorkspace(com::String(file.text()).get(), &is)) && is) {
      return true;
    }
  }
  return false;
}

}  // namespace

HRESULT CheckFiles(const os::Path& data, const RunLog& log, const RunMessages& messages, int noFile) {
  const bool logged = log.wanted() && !log.path().empty();
  if (logged && log.path().Absolute() == data.Absolute()) return messages.Refuse(noFile);
  for (const os::Path& file : {data, logged ? log.path() : os::Path()}) {
    if (file.empty() || !IsGeodatabase(file)) continue;
    messages.Warn(common::FilledText(IDS_IS_GEODATABASE, {file.Name()}));
    return E_FAIL;
  }
  return S_OK;
}

}  // namespace transferdesk

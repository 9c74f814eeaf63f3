/*
 * Keeps a process-wide list of observers and passes each workspace's operation events on to them.
 */
#include "host/editor/edit_watch.h"

#include <vector>

namespace host {

static std::vector<EditObserver*>& Observers() {
  static std::vector<EditObserver*> observers;
  return observers;
}

EditObserver::EditObserver() { Observers().push_back(this); }
EditObserver::~EditObserver() { std::erase(Observers(), this); }

HRESULT EditWatch::Init(IHostWorkspaceHelper* Helper) {
  com::Ref<IHostWorkspace> workspace;
  RETURN_IF_FAILED(Helper->get_Workspace(workspace.Out()));
  workspace_ = workspace.get();
  return S_OK;
}

HRESULT EditWatch::Shutdown() {
  workspace_ = nullptr;
  return S_OK;
}

HRESULT EditWatch::Tell(EditEvent event) {
  return com::Guard([&] {
    // Walks a copy, since an observer that is created during a callback adds itself to the list
    // and would invalidate the iterators.
    for (EditObserver* observer : std::vector(Observers())) observer->OnOperation(workspace_, event);
  });
}

}  // namespace host

// Who may change a survey just now.
#pragma once

#include "com/ref.h"
#include "com/result.h"
#include "idl/fieldstore.h"
#include "idl/host_workspace.h"

namespace common {

// Several people may edit in one workspace at once: its surveys have locks. Null has none.
inline bool IsShared(IHostWorkspace* workspace) {
  HostWorkspaceType type = hostLocalWorkspace;
  return workspace && SUCCEEDED(workspace->get_Type(&type)) && type == hostServerWorkspace;
}
inline bool IsShared(IHostDataset* data) {
  com::Ref<IHostWorkspace> workspace;
  return data && SUCCEEDED(data->GetWorkspace(workspace.Out())) && IsShared(workspace.get());
}

// Others may have been quicker since it was last read. And a program that was killed can't end the lock under
// which it was editing, so that ends here.
inline HRESULT RefreshLock(ISurveyLock* lock) {
  voskSurveyLockState state = voskSurveyLockStateUnknown;
  VARIANT_BOOL corrected = VARIANT_FALSE;
  RETURN_IF_FAILED(lock->RefreshLockState());
  RETURN_IF_FAILED(lock->get_LockState(&state));
  if (state == voskSurveyLockStateCurrentUserEditLock) lock->ValidateEditLock(&corrected);
  return S_OK;
}

// For who knows that nobody else in this process edits the survey. A lock that says so was left by a program
// that had the same number and crashed: in containers many have.
inline HRESULT StartEditing(ISurveyLock* lock) {
  lock->StopEditingLock();
  return lock->StartEditingLock();
}

// The page "Locking" of a sheet gives a survey back before other pages store what was typed there.
class MomentaryLock {
 public:
  explicit MomentaryLock(ISurvey* survey) : lock_(com::Query<ISurveyLock>(survey)) {
    voskSurveyLockState state = voskSurveyLockStateUnknown;
    if (lock_) lock_->get_LockState(&state);
    if (state != voskSurveyLockStateNone || FAILED(lock_->Lock())) lock_.Reset();
  }
  MomentaryLock(const MomentaryLock&) = delete;
  MomentaryLock& operator=(const MomentaryLock&) = delete;
  ~MomentaryLock() {
    if (lock_) lock_->Unlock();
  }

 private:
  com::Ref<ISurveyLock> lock_;
};

}  // namespace common

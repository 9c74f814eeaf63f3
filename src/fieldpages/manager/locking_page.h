#pragma once

#include "common/pages/property_page.h"
#include "idl/fieldpages.h"

namespace fieldpages {

// False: the user has been told why not. Someone was quicker, or nobody can lock it, as in a read-only file.
bool TakeLock(ISurveyLock* lock);

// Who holds a survey in a workspace of many users. The user takes or gives back the lock, with a comment.
class LockingPage final : public common::PropertyPage<LockingPage> {
 public:
  LockingPage();
  HRESULT Apply() override;

 private:
  bool OnInitDialog() override;
  void OnCommand(int id, int code) override;
  void Load();
  void EnableControls();
  bool CanLock();

  com::Ref<ISurveyLock> lock_;
  voskSurveyLockState state_ = voskSurveyLockStateUnknown;
};

}  // namespace fieldpages

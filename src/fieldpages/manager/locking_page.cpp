/*
 * Takes and gives back the lock of one survey, and shows its holder, date and comment on a
 * property page. OnInitDialog gets the lock object, and Load reads its state into state_, on which
 * EnableControls relies, so Load has to run first. Apply changes the lock and then loads again, so
 * that the page shows what the database says afterwards rather than what was asked for.
 */
#include "fieldpages/manager/locking_page.h"

#include "com/errors.h"
#include "com/variant.h"
#include "common/errors.h"
#include "common/message_box.h"
#include "common/surveys/lock_state.h"
#include "common/values/values.h"
#include "fieldpages/resource_ids.h"
#include "ui/controls/controls.h"

namespace fieldpages {

namespace {

constexpr int kLongestComment = 255;  // as the database keeps it

}  // namespace

bool TakeLock(ISurveyLock* lock) {
  voskSurveyLockState state = voskSurveyLockStateUnknown;
  com::Ref<IErrorInfo> reason;
  // Cleared first, so that what GetErrorInfo gets after Lock is not left over from an earlier
  // call.
  com::SetErrorInfo(nullptr);
  lock->Lock();
  com::GetErrorInfo(&reason);
  // The state read afresh decides, not the result of Lock. When nobody holds the lock, the error
  // text of Lock tells why it failed; in other cases, or without such a text, the user reads that
  // others have it.
  lock->RefreshLockState();
  lock->get_LockState(&state);
  if (state == voskSurveyLockStateCurrentUser) return true;
  std::u16string text;
  if (state == voskSurveyLockStateNone) text = common::DescribeErrorInfo(reason);
  if (text.empty()) text = os::Text(IDS_LOCKED_BY_OTHERS);
  common::ShowErrorInfoMessageBox(os::ModuleResources(), text, IDS_SURVEY_LOCKING, false);
  return false;
}

LockingPage::LockingPage()
    : PropertyPage({.dialog = IDD_LOCKING,
                    .title = IDS_LOCKING,
                    .helpFile = IDS_LOCKING_HELP,
                    .description = IDS_LOCKING_DESCRIPTION}) {}

bool LockingPage::OnInitDialog() {
  lock_ = FirstObject<ISurveyLock>();
  ui::LimitText(Item(IDC_LOCK_COMMENT), kLongestComment);
  Load();
  EnableControls();
  // Load fills the comment field, which can arrive as EN_CHANGE and mark the page as changed, so
  // this comes after it.
  SetDirty(false);
  return true;
}

void LockingPage::Load() {
  if (!lock_) return;
  common::RefreshLock(lock_);
  if (FAILED(lock_->get_LockState(&state_))) return;
  com::String holder, comment;
  com::Variant date;
  lock_->get_LockedBy(holder.Out());
  lock_->get_Comment(comment.Out());
  // A date that is missing or can't be turned into text leaves the field blank.
  if (FAILED(lock_->get_Date(date.Out())) || common::IsMissing(date) || FAILED(date.ChangeType(VT_BSTR))) {
    date = com::Variant();
  }
  const bool locked = state_ == voskSurveyLockStateCurrentUser ||
                      state_ == voskSurveyLockStateDifferentUser ||
                      state_ == voskSurveyLockStateCurrentUserEditLock;
  ui::Check(Item(IDC_LOCKED), locked);
  ui::SetDlgItemText(hwnd(), IDC_LOCKED_BY, holder);
  ui::SetDlgItemText(hwnd(), IDC_LOCK_DATE, date.Text());
  ui::SetDlgItemText(hwnd(), IDC_LOCK_COMMENT, comment);
}

// Only a shared workspace has locks, and only their holder can end them.
bool LockingPage::CanLock() {
  com::Ref<IHostWorkspace> workspace;
  // Stays so when the type can't be read: such a workspace counts as shared.
  HostWorkspaceType type = hostServerWorkspace;
  const auto survey = lock_.As<IHostDataset>();
  if (survey && SUCCEEDED(survey->GetWorkspace(workspace.Out())) && workspace) workspace->get_Type(&type);
  return lock_ && type != hostLocalWorkspace && state_ != voskSurveyLockStateDifferentUser &&
         state_ != voskSurveyLockStateCurrentUserEditLock;
}

void LockingPage::EnableControls() {
  const bool possible = CanLock();
  ui::EnableWindow(Item(IDC_LOCKED), possible);
  ui::EnableWindow(Item(IDC_LOCK_COMMENT), possible);
}

void LockingPage::OnCommand(int id, int code) {
  if (id == IDC_LOCKED && code == ui::BN_CLICKED) {
    ui::EnableWindow(Item(IDC_LOCK_COMMENT), ui::IsChecked(Item(id)));
    SetDirty(true);
  } else if (id == IDC_LOCK_COMMENT && code == ui::EN_CHANGE) {
    SetDirty(true);
  }
}

HRESULT LockingPage::Apply() {
  if (!lock_ || !hwnd()) return E_FAIL;
  if (ui::IsChecked(Item(IDC_LOCKED))) {
    const com::String comment(ui::GetDlgItemText(hwnd(), IDC_LOCK_COMMENT));
    // The comment is stored only once the lock is held. A refusal still ends in S_OK, since
    // TakeLock has told the user.
    if (TakeLock(lock_)) lock_->put_Comment(comment.get());
  } else {
    lock_->Unlock();
  }
  Load();
  EnableControls();
  SetDirty(false);
  return S_OK;
}

}  // namespace fieldpages

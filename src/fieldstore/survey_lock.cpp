// Who may change a survey of a shared workspace, in four fields of its row:
//
//   SDB_LockedBy      null or ""       nobody
//                     anna             this user, on any computer
//                     anna\drafting3   this user, who is editing on this computer
//   SDB_LockEditing   the process that edits, else 0
//   SDB_LockDate, SDB_LockComment
//
// A lock is taken by one UPDATE that changes the row only when it is still as expected, and then reading who
// holds it. A local workspace has one user; its surveys are always theirs.
#include "common/date_time.h"
#include "common/edit_bracket.h"
#include "fieldstore/sql.h"
#include "fieldstore/survey.h"
#include "os/process.h"
#include "os/text.h"

namespace {

constexpr std::u16string_view kHosts[] = {u"Corvane.exe", u"Pellion.exe"};

bool NamesComputer(std::u16string_view owner) {
  const std::size_t backslash = owner.find(u'\\');
  return backslash != owner.npos && backslash + 1 < owner.size();
}

std::u16string UserPart(std::u16string_view owner) {
  return std::u16string(owner.substr(0, owner.find(u'\\')));
}

bool IsRunningHost(int32_t processId) {
  const std::optional<std::u16string> name = os::ProcessName(static_cast<uint32_t>(processId));
  if (!name) return os::IsProcessAlive(static_cast<uint32_t>(processId));  // not ours to judge
  return os::EqualNoCase(*name, kHosts[0]) || os::EqualNoCase(*name, kHosts[1]);
}

}  // namespace

bool Survey::HasLocks() const { return dataset_ && IsRemoteWorkspace(dataset_->workspace()); }

HRESULT Survey::ReadLock(std::u16string* owner, int32_t* process) {
  com::Variant ownerValue, processValue;
  RETURN_IF_FAILED(ReadValue(voskSurveySFLockedBy, ownerValue.Out()));
  RETURN_IF_FAILED(ReadValue(voskSurveysSFLockEditing, processValue.Out()));
  *owner = ownerValue.Text();
  *process = processValue.vt == VT_I4 ? processValue.lVal : 0;
  return S_OK;
}

// Changes the lock from what it was, in one step.
HRESULT Survey::SwapLock(std::u16string_view expected, std::u16string_view owner, int32_t process) {
  com::String surveys;
  RETURN_IF_FAILED(dataset_->internal().GetSystemTableName(table::Surveys, surveys.Out()));
  std::u16string unchanged = sql::Equals(u"SDB_LockedBy", expected);
  if (expected.empty()) unchanged = sql::Or(sql::IsNull(u"SDB_LockedBy"), unchanged);
  std::u16string statement = u"UPDATE ";
  statement.append(surveys).append(u" SET SDB_LockedBy = ").append(sql::Literal(owner));
  statement.append(u", SDB_LockEditing = ").append(sql::Number(process)).append(u" WHERE ");
  statement.append(sql::And(sql::Equals(u"SDB_OID", id_), unchanged));
  dataset_->workspace()->ExecuteSQL(com::String(statement).get());
  std::u16string holder;
  int32_t editing = 0;
  RETURN_IF_FAILED(ReadLock(&holder, &editing));
  return holder == owner && editing == process ? S_OK : E_FAIL;
}

HRESULT Survey::LockIdentity(std::u16string* user, std::u16string* editor) {
  *user = GetConnectionUser(dataset_->workspace());
  *editor = *user + u'\\' + os::ComputerName();
  return user->empty() ? E_FAIL : S_OK;
}

HRESULT Survey::get_LockState(voskSurveyLockState* LockState) {
  if (!LockState) return E_POINTER;
  if (dataset_ && !HasLocks()) {
    *LockState = voskSurveyLockStateCurrentUser;
    return S_OK;
  }
  if (lockState_ == voskSurveyLockStateUnknown) RETURN_IF_FAILED(RefreshLockState());
  *LockState = lockState_;
  return S_OK;
}

HRESULT Survey::RefreshLockState() {
  return com::Guard([&]() -> HRESULT {
    std::u16string owner, user, editor;
    int32_t process = 0;
    RETURN_IF_FAILED(ReadLock(&owner, &process));
    if (owner.empty()) {
      lockState_ = voskSurveyLockStateNone;
      return S_OK;
    }
    RETURN_IF_FAILED(LockIdentity(&user, &editor));
    if (!NamesComputer(owner) && process == 0) {
      lockState_ = owner == user ? voskSurveyLockStateCurrentUser : voskSurveyLockStateDifferentUser;
    } else if (owner != editor) {
      lockState_ = voskSurveyLockStateDifferentUser;
    } else {
      lockState_ = static_cast<uint32_t>(process) == os::ProcessId() ? voskSurveyLockStateCurrentUser
                                                                     : voskSurveyLockStateCurrentUserEditLock;
    }
    return S_OK;
  });
}

HRESULT Survey::get_LockedBy(BSTR* LockedBy) {
  if (!LockedBy) return E_POINTER;
  *LockedBy = nullptr;
  com::Variant owner;
  RETURN_IF_FAILED(ReadValue(voskSurveySFLockedBy, owner.Out()));
  return com::CopyText(owner.Text(), LockedBy);
}

HRESULT Survey::get_Date(VARIANT* Date) { return ReadValue(voskSurveySFLockDate, Date); }

HRESULT Survey::put_Comment(BSTR Comment) {
  return WriteValue(voskSurveySFLockComment, com::Variant(com::View(Comment)));
}

HRESULT Survey::get_Comment(BSTR* Comment) {
  if (!Comment) return E_POINTER;
  *Comment = nullptr;
  com::Variant comment;
  RETURN_IF_FAILED(ReadValue(voskSurveySFLockComment, comment.Out()));
  return com::CopyText(comment.Text(), Comment);
}

HRESULT Survey::Lock() {
  RefreshLockState();
  voskSurveyLockState state = voskSurveyLockStateUnknown;
  RETURN_IF_FAILED(get_LockState(&state));
  if (state == voskSurveyLockStateCurrentUser) return S_OK;
  if (state != voskSurveyLockStateNone) return E_FAIL;
  return com::Guard([&]() -> HRESULT {
    std::u16string user, editor;
    RETURN_IF_FAILED(LockIdentity(&user, &editor));
    if (FAILED(SwapLock({}, user, 0))) return E_FAIL;
    RETURN_IF_FAILED(WriteValue(voskSurveySFLockDate, common::CurrentDateVariant()));
    lockState_ = voskSurveyLockStateCurrentUser;
    return S_OK;
  });
}

HRESULT Survey::Unlock() {
  voskSurveyLockState state = voskSurveyLockStateUnknown;
  RETURN_IF_FAILED(get_LockState(&state));
  if (state == voskSurveyLockStateNone) return S_OK;
  if (state != voskSurveyLockStateCurrentUser) return E_FAIL;
  return com::Guard([&]() -> HRESULT {
    std::u16string owner;
    int32_t process = 0;
    RETURN_IF_FAILED(ReadLock(&owner, &process));
    if (NamesComputer(owner)) return E_FAIL;  // the edit lock ends first
    RETURN_IF_FAILED(ChangeRow([](IHostRow* row) {
      RETURN_IF_FAILED(PutInteger(row, voskSurveysSFLockEditing, 0));
      RETURN_IF_FAILED(row->put_Value(voskSurveySFLockedBy, com::Variant(u"")));
      RETURN_IF_FAILED(row->put_Value(voskSurveySFLockDate, com::Variant::Null()));
      return row->put_Value(voskSurveySFLockComment, com::Variant(u""));
    }));
    lockState_ = voskSurveyLockStateNone;
    return S_OK;
  });
}

HRESULT Survey::StartEditingLock() {
  VARIANT_BOOL corrected = VARIANT_FALSE;
  if (lockState_ == voskSurveyLockStateUnknown || lockState_ == voskSurveyLockStateCurrentUserEditLock)
    ValidateEditLock(&corrected);
  voskSurveyLockState state = voskSurveyLockStateUnknown;
  RETURN_IF_FAILED(get_LockState(&state));
  if (state != voskSurveyLockStateCurrentUser) return E_FAIL;
  if (!HasLocks()) return S_OK;
  return com::Guard([&]() -> HRESULT {
    std::u16string owner, user, editor;
    int32_t process = 0;
    RETURN_IF_FAILED(ReadLock(&owner, &process));
    if (process != 0 || NamesComputer(owner)) return E_FAIL;
    RETURN_IF_FAILED(LockIdentity(&user, &editor));
    return SwapLock(owner, editor, static_cast<int32_t>(os::ProcessId()));
  });
}

HRESULT Survey::StopEditingLock() {
  voskSurveyLockState state = voskSurveyLockStateUnknown;
  RETURN_IF_FAILED(get_LockState(&state));
  if (state != voskSurveyLockStateCurrentUser) return E_FAIL;
  if (!HasLocks()) return S_OK;
  return com::Guard([&]() -> HRESULT {
    std::u16string owner;
    int32_t process = 0;
    RETURN_IF_FAILED(ReadLock(&owner, &process));
    if (process < 1 || !NamesComputer(owner)) return E_FAIL;
    return SwapLock(owner, UserPart(owner), 0);
  });
}

HRESULT Survey::ValidateEditLock(VARIANT_BOOL* Corrected) {
  if (!Corrected) return E_POINTER;
  *Corrected = VARIANT_FALSE;
  RETURN_IF_FAILED(RefreshLockState());
  if (lockState_ != voskSurveyLockStateCurrentUserEditLock) return S_OK;
  return com::Guard([&]() -> HRESULT {
    std::u16string owner;
    int32_t process = 0;
    RETURN_IF_FAILED(ReadLock(&owner, &process));
    if (IsRunningHost(process)) return S_OK;
    RETURN_IF_FAILED(SwapLock(owner, UserPart(owner), 0));
    *Corrected = VARIANT_TRUE;
    return RefreshLockState();
  });
}

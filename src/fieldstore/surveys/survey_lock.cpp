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
#include "common/editing/edit_bracket.h"
#include "common/sql.h"
#include "common/values/date_time.h"
#include "fieldstore/surveys/survey.h"
#include "fieldstore/tables/rows.h"
#include "fieldstore/tables/system_tables.h"
#include "fieldstore/tables/table_names.h"
#include "os/process.h"
#include "os/text.h"

namespace fieldstore {

namespace {

constexpr std::u16string_view kHosts[] = {u"Corvane.exe", u"Pellion.exe"};

// True for "anna\drafting3"; false for "anna", and for "anna\", where nothing follows the
// backslash.
bool NamesComputer(std::u16string_view owner) {
  const std::size_t backslash = owner.find(u'\\');
  return backslash != owner.npos && backslash + 1 < owner.size();
}

// Systems give process IDs out again, so being alive isn't enough: a process with this ID but
// another name means that the editing host is gone.
bool IsRunningHost(int32_t processId) {
  const std::optional<std::u16string> name = os::ProcessName(static_cast<uint32_t>(processId));
  if (!name) return os::IsProcessAlive(static_cast<uint32_t>(processId));  // not ours to judge
  return os::EqualNoCase(*name, kHosts[0]) || os::EqualNoCase(*name, kHosts[1]);
}

}  // namespace

// Also false without a dataset, which is why `get_LockState` tests `dataset_` too before it says
// that the survey is the user's.
bool Survey::HasLocks() const { return dataset_ && IsRemoteWorkspace(dataset_->workspace()); }

HRESULT Survey::ReadLock(LockHolder* holder) {
  com::Variant owner, process;
  RETURN_IF_FAILED(ReadValue(voskSurveySFLockedBy, owner.Out()));
  RETURN_IF_FAILED(ReadValue(voskSurveysSFLockEditing, process.Out()));
  holder->owner = owner.Text();
  // A field without a number counts as 0, nobody editing, so that holders can be compared as a
  // whole.
  holder->process = process.vt == VT_I4 ? process.lVal : 0;
  return S_OK;
}

// The row of the survey while its lock is as it was read.
std::u16string Survey::RowHeldBy(const LockHolder& holder) const {
  std::u16string unchanged = sql::Equals(u"SDB_LockedBy", holder.owner);
  // In SQL a null never equals "", and a free survey may have either.
  if (holder.owner.empty()) unchanged = sql::Or(sql::IsNull(u"SDB_LockedBy"), unchanged);
  // With 0 the field isn't tested, since `ReadLock` gives 0 for null too. A free survey 7 is found
  // by its ID and an owner that is null or "".
  if (holder.process != 0) unchanged = sql::And(unchanged, sql::Equals(u"SDB_LockEditing", holder.process));
  return sql::And(sql::Equals(u"SDB_OID", id_), unchanged);
}

// Changes the lock from what it was, in one step.
HRESULT Survey::SwapLock(const LockHolder& expected, const LockHolder& next) {
  com::String surveys;
  RETURN_IF_FAILED(dataset_->internal().GetSystemTableName(table::Surveys, surveys.Out()));
  std::u16string statement = u"UPDATE ";
  statement.append(surveys).append(u" SET SDB_LockedBy = ").append(sql::Literal(next.owner));
  statement.append(u", SDB_LockEditing = ").append(sql::Number(next.process));
  statement.append(u" WHERE ").append(RowHeldBy(expected));
  // The result isn't looked at, and would not tell enough: when somebody was faster, the statement
  // runs well but matches no row. What is read next decides.
  dataset_->workspace()->ExecuteSQL(com::String(statement).get());
  LockHolder holder;
  RETURN_IF_FAILED(ReadLock(&holder));
  return holder == next ? S_OK : E_FAIL;
}

HRESULT Survey::LockIdentity(std::u16string* user, std::u16string* editor) {
  *user = GetConnectionUser(dataset_->workspace());
  *editor = *user + u'\\' + os::ComputerName();
  // An empty user would be written as the owner of a lock that nobody holds.
  return user->empty() ? E_FAIL : S_OK;
}

HRESULT Survey::get_LockState(voskSurveyLockState* LockState) {
  if (!LockState) return E_POINTER;
  if (dataset_ && !HasLocks()) {
    *LockState = voskSurveyLockStateCurrentUser;
    return S_OK;
  }
  // Read once and then remembered. What others do to the row shows only after `RefreshLockState`.
  if (lockState_ == voskSurveyLockStateUnknown) RETURN_IF_FAILED(RefreshLockState());
  *LockState = lockState_;
  return S_OK;
}

HRESULT Survey::RefreshLockState() {
  return com::Guard([&]() -> HRESULT {
    LockHolder holder;
    std::u16string user, editor;
    RETURN_IF_FAILED(ReadLock(&holder));
    const auto& [owner, process] = holder;
    if (owner.empty()) {
      lockState_ = voskSurveyLockStateNone;
      return S_OK;
    }
    RETURN_IF_FAILED(LockIdentity(&user, &editor));
    // For anna on drafting3: "anna" with 0 is hers and "bob" is not. "anna\drafting3" is hers when
    // the process is this one, else it is an edit lock of hers. "anna\field1" counts as a
    // different user, though the name is the same.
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
  // May fail: the state known before then stands, and `SwapLock` still changes the row only if it
  // is free.
  RefreshLockState();
  voskSurveyLockState state = voskSurveyLockStateUnknown;
  RETURN_IF_FAILED(get_LockState(&state));
  // Surveys of a local workspace end here, with nothing written.
  if (state == voskSurveyLockStateCurrentUser) return S_OK;
  if (state != voskSurveyLockStateNone) return E_FAIL;
  return com::Guard([&]() -> HRESULT {
    std::u16string user, editor;
    RETURN_IF_FAILED(LockIdentity(&user, &editor));
    if (FAILED(SwapLock({}, {user, 0}))) return E_FAIL;
    RETURN_IF_FAILED(WriteValue(voskSurveySFLockDate, common::CurrentDateVariant()));
    lockState_ = voskSurveyLockStateCurrentUser;
    return S_OK;
  });
}

HRESULT Survey::Unlock() {
  RefreshLockState();
  voskSurveyLockState state = voskSurveyLockStateUnknown;
  RETURN_IF_FAILED(get_LockState(&state));
  if (state == voskSurveyLockStateNone) return S_OK;
  if (state != voskSurveyLockStateCurrentUser) return E_FAIL;
  return com::Guard([&]() -> HRESULT {
    LockHolder holder;
    RETURN_IF_FAILED(ReadLock(&holder));
    if (NamesComputer(holder.owner)) return E_FAIL;  // the edit lock ends first
    // The condition holds the lock as just read, so a lock that changed hands in between isn't
    // cleared.
    RETURN_IF_FAILED(
        ChangeRowWhere(dataset_->workspace(), dataset_->internal().GetSystemTable(table::Surveys),
                       RowHeldBy(holder), [](IHostRow* row) {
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
  // An edit lock left by a host that has ended goes back to the user first, or `PassLock` would
  // refuse. The result can be dropped, because `PassLock` looks at the state again.
  if (lockState_ == voskSurveyLockStateUnknown || lockState_ == voskSurveyLockStateCurrentUserEditLock)
    ValidateEditLock(&corrected);
  RETURN_IF_FAILED(PassLock(true));
  const HRESULT read = LoadSurveyExtensions();  // whoever had the lock may have changed their settings
  // Nobody will call `StopEditingLock` after a failed start, so the lock is handed back here.
  if (FAILED(read)) PassLock(false);
  return read;
}

HRESULT Survey::StopEditingLock() { return PassLock(false); }

// Moves the lock between the user, "anna" with 0, and this process, "anna\drafting3" with its ID.
// Both count as the current user's, so `lockState_` stays right without a change.
HRESULT Survey::PassLock(bool toHost) {
  voskSurveyLockState state = voskSurveyLockStateUnknown;
  RETURN_IF_FAILED(get_LockState(&state));
  if (state != voskSurveyLockStateCurrentUser) return E_FAIL;
  if (!HasLocks()) return S_OK;
  return com::Guard([&]() -> HRESULT {
    LockHolder holder;
    std::u16string user, editor;
    RETURN_IF_FAILED(ReadLock(&holder));
    RETURN_IF_FAILED(LockIdentity(&user, &editor));
    const LockHolder byUser{user, 0}, byHost{editor, static_cast<int32_t>(os::ProcessId())};
    // The state can't tell the two forms apart, so the row is read. Starting twice fails here, and
    // so does stopping without a start.
    if (holder != (toHost ? byUser : byHost)) return E_FAIL;
    return SwapLock(holder, toHost ? byHost : byUser);
  });
}

HRESULT Survey::ValidateEditLock(VARIANT_BOOL* Corrected) {
  if (!Corrected) return E_POINTER;
  *Corrected = VARIANT_FALSE;
  RETURN_IF_FAILED(RefreshLockState());
  // Only this case can be judged: a process ID means something only on its own computer.
  if (lockState_ != voskSurveyLockStateCurrentUserEditLock) return S_OK;
  return com::Guard([&]() -> HRESULT {
    LockHolder holder;
    std::u16string user, editor;
    RETURN_IF_FAILED(ReadLock(&holder));
    if (IsRunningHost(holder.process)) return S_OK;
    RETURN_IF_FAILED(LockIdentity(&user, &editor));
    // The user keeps the survey; only the editing ends.
    RETURN_IF_FAILED(SwapLock(holder, {user, 0}));
    *Corrected = VARIANT_TRUE;
    return RefreshLockState();
  });
}

// Leaves an owner only when this user edits on another computer. For anna on drafting3
// "anna\field1" stays, while "anna", "bob\field1" and "anna\drafting3" are cleared. A local
// workspace leaves the holder as it was passed in, empty.
HRESULT Survey::ReadLockElsewhere(LockHolder* holder, std::u16string* user) {
  std::u16string editor;
  if (!HasLocks()) return S_OK;
  RETURN_IF_FAILED(ReadLock(holder));
  RETURN_IF_FAILED(LockIdentity(user, &editor));
  const std::u16string& owner = holder->owner;
  if (!NamesComputer(owner) || !owner.starts_with(*user + u'\\') || owner == editor) holder->owner.clear();
  return S_OK;
}

HRESULT Survey::get_Computer(BSTR* Computer) {
  if (!Computer) return E_POINTER;
  *Computer = nullptr;
  return com::Guard([&]() -> HRESULT {
    LockHolder holder;
    std::u16string user;
    RETURN_IF_FAILED(ReadLockElsewhere(&holder, &user));
    // With "anna" the text starts at 4 + 1, behind the backslash: "anna\field1" gives "field1".
    // When she edits nowhere else the answer is null, and a success.
    return holder.owner.empty() ? S_OK : com::CopyText(holder.owner.substr(user.size() + 1), Computer);
  });
}

HRESULT Survey::EndEditing() {
  return com::Guard([&]() -> HRESULT {
    LockHolder holder;
    std::u16string user;
    RETURN_IF_FAILED(ReadLockElsewhere(&holder, &user));
    if (holder.owner.empty()) return E_FAIL;
    // Whether the other process still runs can't be seen from here, so it isn't asked. If it does,
    // its own `StopEditingLock` will fail, as the row no longer names it.
    RETURN_IF_FAILED(SwapLock(holder, {user, 0}));
    return RefreshLockState();
  });
}

}  // namespace fieldstore

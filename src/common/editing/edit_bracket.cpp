/*
 * Opens and closes edit sessions and operations on a workspace, and saves against the changes of
 * others. BeginWorkspaceEdit notes in the bracket what it opened, and EndWorkspaceEdit closes
 * exactly that, saving through StopEditingWithRetry if the session was its own. Together and
 * StoreTogether work inside such a session and join many stored rows in one transaction.
 * StartEditingWorkspace only tries whether a session can be opened.
 */
#include "common/editing/edit_bracket.h"

#include <algorithm>
#include <optional>
#include <random>

#include "com/errors.h"
#include "com/result.h"
#include "com/text.h"
#include "common/errors.h"
#include "common/message_box.h"
#include "os/clock.h"

namespace common {

namespace {

// Also the upper bound for a caller's own limit.
constexpr int kMostAttempts = 200;
constexpr int kLongestWait = 10000;  // milliseconds, while the database is busy

bool MayBeRetried(HRESULT result) { return result == HOST_E_VERSION_MOVED || result == HOST_E_VERSION_BUSY; }

// Returns retryable results of Reconcile and of the save alike, so the caller's loop handles both.
// After a conflict the session is still open, and the caller has to end it.
HRESULT ReconcileAndSave(IHostWorkspaceEdit* workspace, IHostVersion* version, IHostVersionEdit* edit) {
  com::String name;
  VARIANT_BOOL conflicts = VARIANT_FALSE;
  RETURN_IF_FAILED(version->get_VersionName(name.Out()));
  RETURN_IF_FAILED(edit->Reconcile(name.get(), &conflicts));
  return conflicts ? kEditConflict : workspace->StopEditing(VARIANT_TRUE);
}

constexpr char16_t kConflict[] =
    u"Others have changed or deleted meanwhile what was used here, so nothing is saved. Please try again.";
constexpr char16_t kUnable[] = u"Unable to edit Workspace.\n";
constexpr char16_t kVersionedHint[] =
    u"\nCheck to see that the data is registered as versioned \nand that you have update permissions.";
constexpr char16_t kFileHint[] =
    u"\nCheck to see that you have appropriate permissions \n"
    u"and in case of a personal database that the file is \nnot write protected.";

void ExplainFailure(IUnknown* workspace, const os::Resources& resources, int captionId) {
  std::u16string message = kUnable;
  com::Ref<IErrorInfo> error;
  // Reading the error info takes it away from the thread, so it is put back below for the message
  // box. The hints are added only when there is no error info to explain the failure.
  com::GetErrorInfo(&error);
  if (!error) message += com::Query<IHostVersionedWorkspace>(workspace) ? kVersionedHint : kFileHint;
  com::SetErrorInfo(error);
  ShowErrorInfoMessageBox(resources, message, captionId, true);
}

}  // namespace

// The bracket is cleared first, so after a failure, or inside somebody else's operation,
// EndWorkspaceEdit finds nothing to close.
HRESULT BeginWorkspaceEdit(IHostWorkspaceEdit* workspace, EditBracket* bracket) {
  *bracket = {};
  if (!workspace) return E_POINTER;
  VARIANT_BOOL edited = VARIANT_FALSE, inOperation = VARIANT_FALSE;
  RETURN_IF_FAILED(workspace->IsBeingEdited(&edited));
  if (edited) {
    const auto operations = com::Query<IHostWorkspaceEdit2>(workspace);
    // Without this interface nobody can say whether an operation is open, so the work joins the
    // session as it is and no operation is started.
    if (!operations) return S_OK;
    RETURN_IF_FAILED(operations->IsInEditOperation(&inOperation));
    if (inOperation) return S_OK;
  } else {
    RETURN_IF_FAILED(workspace->StartEditing(VARIANT_TRUE));
  }
  const HRESULT result = workspace->StartEditOperation();
  // The bracket stays empty on failure, so a session opened above must be ended here; nobody else
  // would know of it.
  if (FAILED(result) && !edited) workspace->StopEditing(VARIANT_FALSE);
  if (SUCCEEDED(result)) *bracket = {.startedSession = !edited, .startedOperation = true};
  return result;
}

HRESULT EndWorkspaceEdit(IHostWorkspaceEdit* workspace, const EditBracket& bracket, HRESULT result,
                         int attemptLimit) {
  if (!workspace) return E_POINTER;
  // If stopping the operation fails, the new result leads into the branch below, and the operation
  // is aborted like after failed work.
  if (SUCCEEDED(result) && bracket.startedOperation) {
    result = workspace->StopEditOperation();
    if (result == S_FALSE) result = S_OK;  // nothing was changed
  }
  if (FAILED(result)) {
    const com::ExpectedFailure keepTheReason;
    // The operation goes before the session that contains it. The results of both calls are
    // dropped, so the caller gets the first failure.
    if (bracket.startedOperation) workspace->AbortEditOperation();
    if (bracket.startedSession) workspace->StopEditing(VARIANT_FALSE);
    return result;
  }
  // In a session of somebody else nothing is saved here: its owner decides about that.
  return bracket.startedSession ? StopEditingWithRetry(workspace, attemptLimit) : result;
}

HRESULT StopEditingWithRetry(IHostWorkspaceEdit* workspace, int attemptLimit) {
  if (!workspace) return E_POINTER;
  // 0 gives 200, 5 stays 5 and 500 is cut to 200.
  const int limit = attemptLimit > 0 ? std::min(attemptLimit, kMostAttempts) : kMostAttempts;
  const auto version = com::Query<IHostVersion>(workspace);
  const auto edit = com::Query<IHostVersionEdit>(workspace);
  HRESULT result = workspace->StopEditing(VARIANT_TRUE);
  // A plain save has been tried already. Only a workspace with both version interfaces can
  // reconcile; for others the first result stands.
  for (int failed = 0; MayBeRetried(result) && version && edit; ++failed) {
    result = ReconcileAndSave(workspace, version, edit);
    if (!MayBeRetried(result)) break;
    if (failed > limit) {
      // MayBeRetried doesn't know this result, so it ends the loop.
      result = kEditGivenUp;
    } else if (result == HOST_E_VERSION_BUSY) {
      // The random length keeps several waiting users from coming back at the same moment. After
      // HOST_E_VERSION_MOVED there is no wait, since reconciling again is what helps.
      RandomWait(kLongestWait);
    }
  }
  if (SUCCEEDED(result)) return result;
  {
    const com::ExpectedFailure keepTheReason;
    workspace->StopEditing(VARIANT_FALSE);
  }
  // What is told of a conflict is for those who can save again.
  return result == kEditConflict ? ReportError(result, {}, IHostWorkspaceEdit::iid, kConflict) : result;
}

Together::Together(IHostWorkspace* workspace) : edits_(com::Query<IHostEditTransaction>(workspace)) {}

void Together::Begin() {
  const auto transactions = edits_.As<IHostWorkspaceEditOperation>();
  VARIANT_BOOL open = VARIANT_TRUE;
  // Inside a transaction of somebody else open_ stays false, so End leaves that one alone.
  if (open_ || !transactions || FAILED(transactions->InTransaction(&open)) || open) return;
  const com::ExpectedFailure storedSingly;
  // A failure isn't reported: the rows are then stored without a common transaction.
  open_ = SUCCEEDED(edits_->StartEditTransaction());
}

HRESULT Together::End(HRESULT result) {
  if (!open_) return result;
  // Reset before the call, so the End in the destructor does nothing after an explicit one.
  open_ = false;
  std::optional<com::ExpectedFailure> keepTheReason;
  if (FAILED(result)) keepTheReason.emplace();
  const HRESULT ended = edits_->EndEditTransaction();
  // The failure of the work comes first, then that of ending the transaction.
  return FAILED(result) || SUCCEEDED(ended) ? result : ended;
}

HRESULT StoreTogether(IHostWorkspace* workspace, const std::function<HRESULT()>& work) {
  Together together(workspace);
  together.Begin();
  return together.End(com::Guard(work));
}

HRESULT StoreTogether(IHostWorkspace* workspace, std::size_t count,
                      const std::function<HRESULT(std::size_t)>& store) {
  constexpr std::size_t kTogether = 1000;
  // The lambda advances i itself, so the loop has no step of its own: 2500 objects go in parts of
  // 1000, 1000 and 500. If number 1200 fails, the first part is already stored and the rest isn't
  // tried.
  for (std::size_t i = 0; i < count;) {
    const std::size_t end = std::min(i + kTogether, count);
    RETURN_IF_FAILED(StoreTogether(workspace, [&]() -> HRESULT {
      for (; i < end; ++i) RETURN_IF_FAILED(store(i));
      return S_OK;
    }));
  }
  return S_OK;
}

HRESULT StartEditingWorkspace(IUnknown* workspace, bool* editable, const os::Resources& resources,
                              int captionId, bool showMessage) {
  *editable = false;
  const auto edit = com::Query<IHostWorkspaceEdit>(workspace);
  if (!edit) return E_FAIL;
  VARIANT_BOOL edited = VARIANT_FALSE;
  RETURN_IF_FAILED(edit->IsBeingEdited(&edited));
  HRESULT result = S_OK;
  if (!edited) {
    // Opening a session is the test, and it is closed unsaved at once. A session that is already
    // open is proof enough and isn't touched.
    result = edit->StartEditing(VARIANT_FALSE);
    if (SUCCEEDED(result)) edit->StopEditing(VARIANT_FALSE);
  }
  *editable = SUCCEEDED(result);
  if (!*editable && showMessage) ExplainFailure(workspace, resources, captionId);
  return result;
}

void RandomWait(int longestMilliseconds) {
  std::random_device random;
  const int longest = longestMilliseconds < 0 ? 1000 : longestMilliseconds;
  // Both ends are included, so the wait may be 0, which skips the sleep.
  const int wait = std::uniform_int_distribution(0, longest)(random);
  if (wait > 0) os::TheClock().Sleep(std::chrono::milliseconds(wait));
}

}  // namespace common

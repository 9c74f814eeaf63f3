// Changes to a workspace run in a bracket, which opens an edit session and an operation where none is open
// and closes only these. A session of its own is saved, and saved again when others were quicker.
//
//   common::EditBracket bracket;
//   RETURN_IF_FAILED(common::BeginWorkspaceEdit(workspace, &bracket));
//   return common::EndWorkspaceEdit(workspace, bracket, Change(...));
#pragma once

#include <cstddef>
#include <functional>

#include "com/ref.h"
#include "idl/host_edit_transaction.h"
#include "idl/host_workspace.h"
#include "os/resources.h"

namespace common {

// Conflicts with others' changes, and no success after many attempts. The session's changes are gone then.
inline constexpr HRESULT kEditConflict = HOST_E_EDITS_CONFLICT;
inline constexpr HRESULT kEditGivenUp = MakeResult(0x8004110C);

struct EditBracket {
  bool startedSession = false;
  bool startedOperation = false;
};

HRESULT BeginWorkspaceEdit(IHostWorkspaceEdit* workspace, EditBracket* bracket);
// `result` of the work decides whether its changes stay. Returns the result of the whole change.
// `attemptLimit` as below.
HRESULT EndWorkspaceEdit(IHostWorkspaceEdit* workspace, const EditBracket& bracket, HRESULT result,
                         int attemptLimit = 0);

// Saves and ends a session. `attemptLimit` 0 or less: the usual patience.
HRESULT StopEditingWithRetry(IHostWorkspaceEdit* workspace, int attemptLimit = 0);

// In an edit session each row is a transaction of its own, which costs more than the row. What is stored
// between Begin and End is one. Others can save meanwhile, but their changes aren't seen here, and on network
// drives they wait: give it parts that take less than a second. What was stored stays, as without: the edit
// operation is there to take it back.
class Together {
 public:
  explicit Together(IHostWorkspace* workspace);
  Together(const Together&) = delete;
  Together& operator=(const Together&) = delete;
  ~Together() { End(E_ABORT); }
  void Begin();  // not outside a session, nor inside another transaction
  // `result` of the work; a failure of it is what people are told. Returns that of the whole.
  HRESULT End(HRESULT result = S_OK);

 private:
  com::Ref<IHostEditTransaction> edits_;
  bool open_ = false;
};

HRESULT StoreTogether(IHostWorkspace* workspace, const std::function<HRESULT()>& work);
// Many objects, in such parts; `store` gets the place of each.
HRESULT StoreTogether(IHostWorkspace* workspace, std::size_t count,
                      const std::function<HRESULT(std::size_t)>& store);

// Whether the workspace can be edited now; no session stays. A message tells the user why not.
HRESULT StartEditingWorkspace(IUnknown* workspace, bool* editable, const os::Resources& resources,
                              int captionId, bool showMessage);

void RandomWait(int longestMilliseconds);  // below 0: a second

}  // namespace common

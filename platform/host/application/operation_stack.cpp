/*
 * Runs operations and keeps `list_` in step with what they have done, after the callbacks for undo
 * and redo have had the chance to answer a request themselves.
 */
#include "host/application/operation_stack.h"

namespace host {

OperationStack::OperationStack() = default;
OperationStack::~OperationStack() = default;

// Nothing to undo or redo is S_OK with null.
static HRESULT CopyNext(const com::Ref<IHostOperation>* next, IHostOperation** out) {
  if (!out) return E_POINTER;
  *out = nullptr;
  return next ? next->CopyTo(out) : S_OK;
}

HRESULT OperationStack::Do(IHostOperation* Operation) {
  if (!Operation) return E_INVALIDARG;
  const com::Ref<IHostOperation> operation(Operation);
  // An operation that fails isn't listed, so it can't be undone.
  RETURN_IF_FAILED(operation->Do());
  return com::Guard([&] { list_.Add(operation); });
}

// The list moves only after success, and only when the operation's own work hasn't moved it.
HRESULT OperationStack::Undo() {
  bool done = false;
  RETURN_IF_FAILED(com::Guard([&] { done = beforeUndo_ && beforeUndo_(); }));
  if (done) return S_OK;
  const com::Ref<IHostOperation>* next = list_.ToUndo();
  if (!next) return S_FALSE;
  // A reference of its own, because the operation's work may change the list that `next` points
  // into.
  const com::Ref<IHostOperation> operation = *next;
  VARIANT_BOOL can = VARIANT_TRUE;
  operation->get_CanUndo(&can);
  if (!can) return S_FALSE;
  RETURN_IF_FAILED(operation->Undo());
  return com::Guard([&] {
    // If the work has moved the list already, another operation is next here, and moving again
    // would skip it.
    if (list_.ToUndo() && *list_.ToUndo() == operation) list_.Undone([](const auto&) { return true; });
  });
}

HRESULT OperationStack::Redo() {
  std::optional<HRESULT> done;
  RETURN_IF_FAILED(com::Guard([&] {
    if (beforeRedo_) done = beforeRedo_();
  }));
  // A failure is an answer, too; only an empty one leads on to the list.
  if (done) return *done;
  const com::Ref<IHostOperation>* next = list_.ToRedo();
  if (!next) return S_FALSE;
  const com::Ref<IHostOperation> operation = *next;
  VARIANT_BOOL can = VARIANT_TRUE;
  // If the question fails, `can` stays true and the redo is tried.
  operation->get_CanRedo(&can);
  if (!can) return S_FALSE;
  RETURN_IF_FAILED(operation->Redo());
  return com::Guard([&] {
    if (list_.ToRedo() && *list_.ToRedo() == operation) list_.Redone([](const auto&) { return true; });
  });
}

HRESULT OperationStack::get_UndoOperation(IHostOperation** Operation) {
  return CopyNext(list_.ToUndo(), Operation);
}
HRESULT OperationStack::get_RedoOperation(IHostOperation** Operation) {
  return CopyNext(list_.ToRedo(), Operation);
}

}  // namespace host

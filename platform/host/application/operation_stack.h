// The document's operations, which can be undone and done again.
#pragma once

#include <functional>
#include <optional>

#include "com/object.h"
#include "host/core/undo_list.h"
#include "host/export.h"
#include "idl/host_application.h"

namespace host {

class HOST_EXPORT OperationStack final : public com::Object<OperationStack, IHostOperationStack> {
 public:
  OperationStack();
  ~OperationStack();

  HRESULT Do(IHostOperation* Operation) override;
  HRESULT Undo() override;
  HRESULT Redo() override;
  HRESULT get_UndoOperation(IHostOperation** Operation) override;
  HRESULT get_RedoOperation(IHostOperation** Operation) override;

  // Asked before each undo. True: it has taken back what was open, and that was the undo.
  void SetBeforeUndo(std::function<bool()> beforeUndo) { beforeUndo_ = std::move(beforeUndo); }
  // Asked before each redo. With an answer no step is redone.
  void SetBeforeRedo(std::function<std::optional<HRESULT>()> beforeRedo) {
    beforeRedo_ = std::move(beforeRedo);
  }
  // One that has been done already.
  void Add(com::Ref<IHostOperation> operation) { list_.Add(std::move(operation)); }
  template <class Predicate>
  auto CountUndo(Predicate which) const {
    return list_.CountUndo(which);
  }
  // Somebody else undid or redid the last one for which `which` is true.
  template <class Predicate>
  void Undone(Predicate which) {
    list_.Undone(which);
  }
  template <class Predicate>
  void Redone(Predicate which) {
    list_.Redone(which);
  }
  template <class Predicate>
  void ForgetRedo(Predicate which) {
    list_.ForgetRedo(which);
  }
  template <class Predicate>
  void Remove(Predicate ends) {
    list_.Remove(ends);
  }
  void Clear() {
    list_.Remove([](const auto&) { return true; });
  }

 private:
  UndoList<com::Ref<IHostOperation>> list_;
  std::function<bool()> beforeUndo_;
  std::function<std::optional<HRESULT>()> beforeRedo_;
};

}  // namespace host

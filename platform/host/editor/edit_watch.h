// Tells of the edit operations of all workspaces of the process, also of those that commands make by
// themselves.
#pragma once

#include "com/object.h"
#include "host/export.h"
#include "idl/host_workspace.h"

namespace host {

enum class EditEvent { kStopped, kAborted, kUndone, kRedone };

class HOST_EXPORT EditObserver {
 public:
  virtual void OnOperation(IHostWorkspace* workspace, EditEvent event) = 0;

 protected:
  EditObserver();
  ~EditObserver();
};

// The extension that each workspace gets.
class EditWatch final
    : public com::Object<EditWatch, IHostWorkspaceExtension, IHostWorkspaceExtensionSchema> {
 public:
  HRESULT Init(IHostWorkspaceHelper* Helper) override;
  HRESULT Shutdown() override;

  HRESULT EditingStarted(VARIANT_BOOL WithUndoRedo) override { return S_OK; }
  HRESULT EditingStopped(VARIANT_BOOL Saved) override { return S_OK; }
  HRESULT OperationStarted() override { return S_OK; }
  HRESULT OperationStopped() override { return Tell(EditEvent::kStopped); }
  HRESULT OperationAborted() override { return Tell(EditEvent::kAborted); }
  HRESULT OperationUndone() override { return Tell(EditEvent::kUndone); }
  HRESULT OperationRedone() override { return Tell(EditEvent::kRedone); }

 private:
  HRESULT Tell(EditEvent event);
  com::Borrowed<IHostWorkspace> workspace_;
};

// Workspaces tell their extensions in the order of the class ids. This one is the last: by then datasets have
// read again what was taken back, and the editor's listeners find it.
inline constexpr CLSID CLSID_EditWatch = "{FA9EFCD0-AFD0-476F-98EA-3CDCDFD58F32}"_guid;

}  // namespace host

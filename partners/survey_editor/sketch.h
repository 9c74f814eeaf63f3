// Changes to survey objects, as operations that the user can undo. The operation is the host editor's shared
// one: host and sketch may both have it open, and whoever aborts takes everything back.
#pragma once

#include <vector>

#include "com/object.h"
#include "idl/fieldstore.h"
#include "idl/host_editor.h"
#include "idl/survey_editor.h"

namespace survey_editor {

class Sketch final : public com::Face<ISurveyEditorSketch> {
 public:
  // Told when something was stored, and when an operation has ended with changes.
  struct Listener {
    virtual void ObjectStored() = 0;
    virtual void OperationStopped() = 0;
    virtual HRESULT UndoOrRedo(bool undo) = 0;

   protected:
    ~Listener() = default;
  };
  Sketch(IUnknown* editor, Listener* listener) : Face(editor), editor_(editor), listener_(listener) {}

  void Connect(IHostEditor* host);       // null: there is none (any more)
  void Forget();                         // another owner has aborted, or the session is over
  bool IsEdited(ISurveyObject* object);  // its workspace is the one that is being edited

  HRESULT get_EditWorkspace(IHostWorkspace** EditWorkspace) override;
  HRESULT StartOperation() override;
  HRESULT AbortOperation() override;
  HRESULT StopOperation(BSTR Description) override;
  HRESULT UndoOperation() override { return listener_->UndoOrRedo(true); }
  HRESULT RedoOperation() override { return listener_->UndoOrRedo(false); }
  HRESULT StoreObject(ISurveyObject* Object) override;
  HRESULT AddObject(ISurveyObject* Object) override;
  HRESULT UpdateObjects() override;

 private:
  // What waits to be updated in one dataset.
  struct Changes {
    com::Ref<ISurveyDataset> dataset;
    com::Ref<ISurveyObjectSketch> sketch;
    std::vector<com::Ref<ISurveyObject>> objects;  // nobody else may hold them and their unstored relations
  };
  HRESULT Store(ISurveyObject* object);
  HRESULT Add(ISurveyObject* object);
  HRESULT Update(Changes* changes);
  HRESULT UpdateAll();
  HRESULT ChangesOf(ISurveyObject* object, Changes** changes);
  void ShowChanges();

  IUnknown* editor_;
  Listener* listener_;
  com::Ref<IHostEditor> host_;
  com::Ref<IHostSharedOperation> shared_;
  std::vector<Changes> changes_;
  std::vector<com::Ref<IHostEnvelope>> changedAreas_;
  bool open_ = false;    // we take part in the operation
  bool failed_ = false;  // a store of it did
};

}  // namespace survey_editor

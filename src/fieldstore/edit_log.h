// Undo, redo and edits that are thrown away change rows behind the back of what the dataset keeps in memory.
// All of it is read again then: relations that come back may be those of any object.
#pragma once

#include "com/object.h"
#include "fieldstore/internal.h"
#include "idl/host_tables.h"

class SurveyDataset;

class EditLog final : public com::Face<ISurveyDatasetEditLog, IHostDatasetEdit> {
 public:
  explicit EditLog(SurveyDataset& dataset);

  // ISurveyDatasetEditLog
  HRESULT StartEditing(VARIANT_BOOL WithUndoRedo) override;
  HRESULT StopEditing(VARIANT_BOOL Save) override;
  HRESULT StartOperation() override;
  HRESULT StopOperation() override;
  HRESULT AbortOperation() override;
  HRESULT UndoOperation() override;
  HRESULT RedoOperation() override;
  // IHostDatasetEdit
  HRESULT IsBeingEdited(VARIANT_BOOL* IsBeingEdited) override;

 private:
  void ReleaseObjects();
  void ReadAgain();

  SurveyDataset& dataset_;
  bool editing_ = false;
};

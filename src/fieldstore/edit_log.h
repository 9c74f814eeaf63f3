// What the operations of an edit session changed, so that undo and redo reach what is kept in memory.
#pragma once

#include "com/object.h"
#include "fieldstore/internal.h"
#include "idl/host_tables.h"

class SurveyDataset;

class EditLog final : public com::Face<ISurveyDatasetEditLog, IHostDatasetEdit> {
 public:
  explicit EditLog(SurveyDataset& dataset);

  // Of the operation under way.
  void Record(voskSurveyObjectType type, int32_t objectID, int32_t classID);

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
  SurveyDataset& dataset_;
};

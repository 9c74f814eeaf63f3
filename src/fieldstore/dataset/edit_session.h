// A dataset's part in the edit sessions of its workspace. Undo, redo and edits that are thrown away change
// rows behind the back of what the dataset keeps in memory. All of it is read again then: relations that come
// back may be those of any object.
#pragma once

#include "com/object.h"
#include "idl/host_tables.h"

namespace fieldstore {

class SurveyDataset;

class EditSession final : public com::Face<IHostDatasetEdit> {
 public:
  explicit EditSession(SurveyDataset& dataset);

  void Start();
  void Stop();
  void ReadAgain();

  // IHostDatasetEdit
  HRESULT IsBeingEdited(VARIANT_BOOL* IsBeingEdited) override;

 private:
  void ReadSurveys();
  void ReleaseObjects();

  SurveyDataset& dataset_;
  bool editing_ = false;
};

}  // namespace fieldstore

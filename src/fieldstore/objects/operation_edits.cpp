/*
 * Collects the stored objects edited while an operation is open, so that `Abort` can drop what it
 * put into them.
 */
#include "fieldstore/objects/operation_edits.h"

#include "fieldstore/objects/survey_object.h"

namespace fieldstore {

void OperationEdits::Start() {
  Stop();
  open_ = true;
}

void OperationEdits::Stop() {
  objects_.clear();
  open_ = false;
}

void OperationEdits::Note(SurveyObjectBase* object, int32_t edited) {
  // A bit missing at a later note is cleared: 5, then 4, leaves 4.
  if (open_) objects_.try_emplace(object, edited).first->second &= edited;
}

void OperationEdits::Abort() {
  open_ = false;
  while (!objects_.empty()) {  // with its relations an object may let go of others
    const auto [object, editedBefore] = *objects_.begin();
    objects_.erase(objects_.begin());
    object->DropEdits(editedBefore);
  }
}

}  // namespace fieldstore

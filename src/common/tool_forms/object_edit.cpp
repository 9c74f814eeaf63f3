/*
 * Wraps changes to survey objects in operations of the editor, so that each becomes one step to
 * undo, or is aborted as a whole.
 */
#include "common/tool_forms/object_edit.h"

#include "com/errors.h"
#include "com/text.h"
#include "idl/fieldstore.h"

namespace common {

HRESULT EditObjects(ISurveyEditor* editor, std::u16string_view description,
                    const std::function<HRESULT(ISurveyEditorSketch* sketch)>& edit) {
  const auto sketch = com::Query<ISurveyEditorSketch>(editor);
  const com::String step(description);
  if (!sketch) return E_UNEXPECTED;
  HRESULT started = sketch->StartOperation();
  // S_FALSE means an operation was open already. It is closed as its own step, so that an abort
  // below can't take it along.
  if (started == S_FALSE) {
    RETURN_IF_FAILED(sketch->StopOperation(step.get()));
    started = sketch->StartOperation();
  }
  RETURN_IF_FAILED(started);
  HRESULT result = com::Guard([&] { return edit(sketch); });
  if (SUCCEEDED(result)) result = sketch->StopOperation(step.get());
  if (FAILED(result)) {
    // Aborting could replace the thread's error, which the caller still wants to show.
    const com::ExpectedFailure keepTheReason;
    sketch->AbortOperation();
  }
  return result;
}

HRESULT DeleteObject(ISurveyEditorSketch* sketch, ISurveyObject* object) {
  RETURN_IF_FAILED(object->Delete());
  sketch->AddObject(object);
  return S_OK;
}

HRESULT StoreBeforeRun(ISurveyEditor* editor, const std::function<void()>& store) {
  const auto sketch = com::Query<ISurveyEditorSketch>(editor);
  if (!sketch) return E_FAIL;
  return com::Guard([&]() -> HRESULT {
    const bool own = sketch->StartOperation() == S_OK;
    store();
    // If `store` closed the open operation, the run gets a new one; if it made no step, the
    // operation is still open and S_FALSE counts as success.
    return own ? sketch->StopOperation(nullptr) : sketch->StartOperation();
  });
}

}  // namespace common

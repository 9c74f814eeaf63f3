// Changes of a tool, as steps of the survey editor.
#pragma once

#include <functional>
#include <string_view>

#include "com/ref.h"
#include "idl/survey_editor.h"

namespace common {

// One step that the user can undo. After a failure nothing of it stays, and the thread's error tells why:
// show it only then, since boxes must not stand in an open operation. What an open operation holds already,
// of a run that has this stored, becomes a step before it, which a failure leaves alone.
HRESULT EditObjects(ISurveyEditor* editor, std::u16string_view description,
                    const std::function<HRESULT(ISurveyEditorSketch* sketch)>& edit);

// In such a step, with its place on the map drawn anew.
HRESULT DeleteObject(ISurveyEditorSketch* sketch, ISurveyObject* object);

// Before a computation runs: what was typed becomes a step of its own, and the run's operation goes on after
// it. `store` makes that step, or none.
HRESULT StoreBeforeRun(ISurveyEditor* editor, const std::function<void()>& store);

}  // namespace common

// Deleting survey objects: all of those that the user has chosen, or none. What others are made of stays.
#pragma once

#include <string>
#include <vector>

#include "com/ref.h"
#include "idl/fieldstore.h"
#include "idl/survey_editor.h"

namespace survey_editor {

using SurveyObjects = std::vector<com::Ref<ISurveyObject>>;

// What else is made of these objects, a line for each: "K1: Dir-Dist 2, DeltaXY 1". Empty: they can go.
std::u16string UsersOf(const SurveyObjects& objects);

// The projects that this user hasn't locked, a line for each object: "K1: Main Street (bob), Walls".
std::u16string LocksOn(const SurveyObjects& objects);

// The points among them to which features are linked: "K1, K2".
std::u16string LinkedPoints(const SurveyObjects& objects);

// In an operation of the sketch. The points that a computation has placed stay, and so do the measurements of
// total stations; those that were typed for the computation alone go with it.
HRESULT DeleteObjects(const SurveyObjects& objects, ISurveyEditorSketch* sketch);

}  // namespace survey_editor

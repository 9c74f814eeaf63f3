#pragma once

#include "com/ref.h"
#include "idl/survey_editor.h"
#include "idl/unitbase.h"

namespace jobport {

// The units that people have chosen last for files that don't tell theirs. Null: none.
com::Ref<IUnitbase> LastUnit(voskSurveyUOMType type);
void RememberUnit(voskSurveyUOMType type, IUnitbase* unit);

}  // namespace jobport

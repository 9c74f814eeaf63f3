// Names for new points: the user's numbering, without the names that points of the survey have already.
#pragma once

#include <string>
#include <string_view>

#include "com/ref.h"
#include "idl/fieldstore.h"
#include "idl/markcraft.h"

namespace common {

// Whether a point of the survey has this name: another one than `point`, which may be null.
bool IsPointNameTaken(ISurvey* survey, std::u16string_view name, ISurveyObject* point = nullptr);

// The next name that nobody has. It comes again until a point gets it. Empty: none was found, or points are
// named by hand (`naming` is null).
std::u16string NextPointName(IMarkcraftSurveyEditorExtension* naming, ISurvey* survey);

// A point in memory with that name. Null: there is no name for it.
com::Ref<ISurveyObject> NextPoint(IMarkcraftSurveyEditorExtension* naming, ISurvey* survey);

}  // namespace common

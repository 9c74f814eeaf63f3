#pragma once

#include <string_view>

#include "idl/survey_editor.h"

namespace common {

// For what the user does and changes the objects that the explorer's form shows: it stores what was typed,
// and asks about what can't be stored. False: he stays with the form.
bool MayLeaveForm(ISurveyEditor* editor);

// For what the user does: opens the explorer with these objects, unless he stays with the form there, which
// may hold what can't be stored.
HRESULT ShowInExplorer(ISurveyEditor* editor, std::u16string_view name, IResultSetDef* definition,
                       voskSurveyResultSetViewMode mode);

}  // namespace common

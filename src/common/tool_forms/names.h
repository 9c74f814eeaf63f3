// Names of computations in the forms of their tools. Two of one name can't be told apart in lists.
#pragma once

#include <string_view>

#include "com/ref.h"
#include "idl/fieldstore.h"
#include "idl/survey_editor.h"

namespace common {

// Another object of the same class: of its own project, else of any in the dataset. Null: none has the name.
com::Ref<ISurveyObject> FindNamesake(ISurveyObject* object, int32_t nameField, std::u16string_view name);

// Shows it in the survey editor, in the place of what was active.
void OpenObject(ISurveyEditor* editor, std::u16string_view title, ISurveyObject* object);

int TextLengthOf(ISurveyObject* object, int32_t field);  // 0: the class doesn't tell

}  // namespace common

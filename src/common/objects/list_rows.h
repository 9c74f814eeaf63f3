// Rows of the survey explorer's lists: fields of survey objects as columns and texts.
#pragma once

#include "com/text.h"
#include "idl/fieldstore.h"
#include "idl/survey_editor.h"

namespace common {

// The column's ID is the field; without a title it is called like the field.
HRESULT AddFieldColumn(ISurveyClass* surveyClass, int32_t field, std::u16string_view title,
                       ISurveyExplorerListColumns* columns);
// All fields but identifiers, shapes and binary data, and those of `except`.
HRESULT AddFieldColumns(ISurveyClass* surveyClass, std::initializer_list<int32_t> except,
                        ISurveyExplorerListColumns* columns);

// The name of a coded value, or the value as the user writes it; null when it is missing or no text.
HRESULT GetFieldText(ISurveyObject* object, int32_t field, BSTR* text);

}  // namespace common

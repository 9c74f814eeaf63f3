// Finding surveys and survey objects.
#pragma once

#include <string_view>

#include "com/ref.h"
#include "idl/fieldstore.h"

namespace common {

// S_OK and null: none has this text.
HRESULT FindSurveyObjectByFieldValue(ISurveyClass* surveyClass, std::u16string_view field,
                                     std::u16string_view value, com::Ref<ISurveyObject>* object);
// E_FAIL: there is none.
HRESULT FindSurveyByID(IUnknown* dataset, const VARIANT& id, com::Ref<ISurvey>* survey);
// S_FALSE and null: the set is empty.
HRESULT SearchByIDSet(ISurveyClass* surveyClass, IIDSet* ids, com::Ref<IEnumSurveyObject>* objects);

// A text for SQL, quoted.
std::u16string SqlLiteral(std::u16string_view text);

}  // namespace common

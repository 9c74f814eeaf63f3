// Names and domains of fields. `classOrObject` is a survey class or one of its objects.
#pragma once

#include <string>

#include "com/ref.h"
#include "com/text.h"
#include "idl/fieldstore.h"

namespace common {

HRESULT GetFieldNameByIndex(IUnknown* classOrObject, int32_t field, bool preferAlias, com::String* name);
HRESULT GetSurveyFieldName(IUnknown* classOrObject, int32_t systemField, com::String* name);

// S_OK and null: the field has no coded values.
HRESULT GetFieldDomain(IUnknown* classOrObject, int32_t field, com::Ref<IHostDomain>* domain);
// Empty when the domain hasn't got the value.
HRESULT GetCodedValueName(IHostDomain* domain, const VARIANT& value, com::String* name);

// What the objects of the class are called in the user's language, by the renderer that draws them.
HRESULT GetSurveyClassDisplayName(ISurveyClass* surveyClass, com::String* name);
// The name of the object, or "Tacmo_Tacheometry 2", as the explorer numbers those without one.
std::u16string TitleOf(ISurveyObject* object);

}  // namespace common

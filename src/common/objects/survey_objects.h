// Questions about survey objects.
#pragma once

#include <string>

#include "com/ref.h"
#include "idl/fieldstore.h"

namespace common {

struct SurveyObjectIDs {
  int32_t id = -1;
  int32_t classId = -1;
};
SurveyObjectIDs GetSurveyObjectIDs(ISurveyObject* object);

bool IsSameSurveyObject(ISurveyObject* a, ISurveyObject* b);  // an unsaved one is the same as itself only

enum class PersistState { kUnknown, kNew, kStored, kDeleted };
PersistState GetSurveyObjectPersistState(ISurveyObject* object);  // null is deleted

// Puts `next` in the place of `current` among the owner's parts of this role; either may be null. A new
// object must be stored first: E_INVALIDARG. S_FALSE: nothing to change.
HRESULT SetRelatedObject(IUnknown* owner, ISurveyObject* current, ISurveyObject* next, int32_t role);

// The one that the computation has given to the point; null: none.
com::Ref<ICoordinate> FindCoordinateFrom(ISurveyObject* computation, ISurveyObject* point);

// As lists show it: "dataset - survey".
std::u16string FullNameOf(ISurvey* survey);

// Whether the field holds this value, after conversion to the value's type.
bool HasFieldValue(const VARIANT& value, ISurveyObject* object, int32_t field);

}  // namespace common

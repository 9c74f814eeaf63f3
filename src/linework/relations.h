// Parts of measurements and computations: one object in each role.
#pragma once

#include "com/ref.h"
#include "idl/fieldstore.h"

namespace linework {

// E_FAIL: there is none.
HRESULT GetRelated(IRelsEdit* relations, voskSurveyObjectType type, int32_t role, const GUID& iid,
                   void** object);
template <class I>
HRESULT GetRelated(IRelsEdit* relations, voskSurveyObjectType type, int32_t role, I** object) {
  return GetRelated(relations, type, role, I::iid, reinterpret_cast<void**>(object));
}

// In the place of the one that is there. Null removes it; it must be stored.
HRESULT SetRelated(IRelsEdit* relations, voskSurveyObjectType type, int32_t role, ISurveyObject* object);

}  // namespace linework

// Which survey objects may be related, and in which roles, whatever the dataset. FieldstoreEnvironment tells
// others; the database applies them itself.
#pragma once

#include "com/ref.h"
#include "fieldstore/internal.h"

namespace fieldstore {

// 1: `from` owns `to`, -1: the other way round, 0: they can't be related.
int32_t NativeConnectability(voskSurveyObjectType from, voskSurveyObjectType to);
bool IsValidNativeRole(int32_t role, voskSurveyObjectType from, voskSurveyObjectType to);
// Null: no names for these types.
HRESULT CreateNativeRoleDomain(voskSurveyObjectType from, voskSurveyObjectType to,
                               com::Ref<IRoleDomain>* domain);
// A copy with those roles that both classes and their packages allow. No domain: null.
HRESULT CheckRoleDomain(ISurveyClass* from, ISurveyClass* to, IRoleDomain* domain,
                        com::Ref<IRoleDomain>* checked, bool* corrected);

}  // namespace fieldstore

#pragma once

#include "com/ref.h"

namespace common {

// The survey editor of the running map editor; null: there is none. It knows the user's units.
com::Ref<IUnknown> RunningSurveyEditor();

}  // namespace common

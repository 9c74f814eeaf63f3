#pragma once

#include "com/ref.h"
#include "idl/fieldstore.h"

namespace markcraft {

// Whether a point in this role places what the computation makes.
bool IsStart(ISurveyObject* computation, int32_t role);

// Whether the computation starts from the point, or from what others have computed from there.
HRESULT FindStart(ISurveyObject* computation, ISurveyPoint* point, bool* found);

}  // namespace markcraft

// People check a known point under another name. Once the two are one, a computation that starts from the
// known one and makes its check would have to run before itself. So it takes the check as known, too.
#pragma once

#include <vector>

#include "com/ref.h"
#include "idl/fieldstore.h"

namespace markcraft {

struct Check {
  com::Ref<ISurveyObject> computation;
  com::Ref<ISurveyPoint> point, known;
};

// Either point may be the check. Throws.
std::vector<Check> FindChecks(ISurveyPoint* a, ISurveyPoint* b);

// Its results go: they would move the known point until the next run.
HRESULT TakeAsKnown(const Check& check);

}  // namespace markcraft

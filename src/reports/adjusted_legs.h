#pragma once

#include <optional>
#include <vector>

#include "com/ref.h"
#include "idl/fieldstore.h"
#include "idl/linework.h"

namespace reports {

// A leg of a traverse after its adjustment, in metres and radians; what is missing has no number.
struct AdjustedLeg {
  com::Ref<ISurveyPoint> to;
  std::optional<double> bearing, distance;  // with their residuals; the bearing in [0, 2 pi)
  std::optional<double> bearingResidual, distanceResidual;
};
std::vector<AdjustedLeg> AdjustedLegsOf(IUnknown* traverse);

}  // namespace reports

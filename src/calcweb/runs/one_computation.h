// What runs ask of a computation, whatever it computes.
#pragma once

#include <string>
#include <utility>
#include <vector>

#include "com/ref.h"
#include "idl/fieldstore.h"

namespace calcweb {

using PointID = std::pair<int32_t, int32_t>;  // class and object

// A point as the computation uses it now, stored or not.
struct PointUse {
  PointID point;
  int32_t role = 0;
  VARIANT_BOOL active = VARIANT_FALSE;

  bool operator==(const PointUse&) const = default;
  bool IsRead() const {
    return active && role >= voskSurveyPointRoleInput && role < voskSurveyPointRoleOutput;
  }
};
std::vector<PointUse> PointsOf(IComputation* computation);
bool ReadsPoints(IComputation* computation);

// Of the line along which it places stations: its corners, by their unique IDs.
std::vector<int32_t> CornersOf(IComputation* computation);

// The points that it places, and its measurements. Who computes it holds them until they are stored.
std::vector<com::Ref<ISurveyObject>> ChangedBy(IComputation* computation);

struct Outcome {
  voskSurveyComputationStateFlag state{};
  std::vector<std::u16string> reasons;  // why it failed, or its remark
  bool isOnPoint = false;               // the remark
};
Outcome Compute(IComputation* computation);

}  // namespace calcweb

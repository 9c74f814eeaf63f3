#pragma once

#include <array>
#include <optional>
#include <vector>

#include "com/ref.h"
#include "idl/fieldstore.h"

namespace exchange {

// What tells two sights apart. Dates don't: many files have none, and then theirs is that of the file.
struct SightReadings {
  int32_t target = 0;
  std::array<std::optional<double>, 4> values;  // direction, vertical angle, slope distance, rod height
  std::array<float, 3> offsets = {};            // stored so
};
SightReadings ReadSight(ISurveyObject* sight);

// Whether the survey has a setup on the same point with the same instrument height and all these sights.
HRESULT HasSetup(ISurveyObject* setup, const std::vector<SightReadings>& sights, bool* stored);

}  // namespace exchange

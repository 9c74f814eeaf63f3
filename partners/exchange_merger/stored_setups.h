#pragma once

#include <array>
#include <optional>
#include <unordered_map>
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

// The setups that the survey has before an import. Those of a station are read once: some have hundreds.
class StoredSetups {
 public:
  // Whether there is one on the same point with the same instrument height and all these sights.
  HRESULT Has(ISurveyObject* setup, const std::vector<SightReadings>& sights, bool* stored);

 private:
  struct Setup {
    std::optional<double> height;
    std::vector<SightReadings> sights;
  };
  HRESULT Read(ISurveyPoint* station, int32_t survey, std::vector<Setup>* setups) const;

  std::unordered_map<int32_t, std::vector<Setup>> ofStation_;  // by the point's unique ID
};

}  // namespace exchange

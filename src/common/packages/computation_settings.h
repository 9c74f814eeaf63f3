// What computations read from their survey besides its points and measurements: corrections and accuracies.
// When these change, what the survey has computed with them is out of date.
//
//   common::ComputationSettings settings(survey);
//   ... pages edit the survey's extensions
//   return settings.Store();
#pragma once

#include <cstddef>
#include <functional>
#include <vector>

#include "com/ref.h"
#include "common/packages/ground_to_grid.h"
#include "idl/fieldstore.h"

namespace common {

class ComputationSettings {
 public:
  explicit ComputationSettings(com::Ref<ISurvey> survey)
      : survey_(std::move(survey)), stored_(Read()), rotation_(GetGroundToGrid(survey_).rotation) {}

  // Stores the survey. When the settings have changed, its computations are stored anew: they count as
  // changed since they were computed. `change` is called when what others have stored has been read.
  HRESULT Store(const std::function<void()>& change = {});

 private:
  std::vector<std::byte> Read() const;
  HRESULT StoreComputations(IHostWorkspace* workspace);

  com::Ref<ISurvey> survey_;
  std::vector<std::byte> stored_;
  double rotation_;
};

}  // namespace common

#pragma once

#include <vector>

#include "com/ref.h"
#include "idl/survey_engine.h"
#include "survey_engine/core/place.h"
#include "survey_engine/core/sight.h"

namespace survey_engine {

// The corrections that a caller gave a method, as changes of its sights. They want to know both ends, so a
// computation runs without them first and then once more.
class ObservationCorrections {
 public:
  explicit ObservationCorrections(ICorrectionContainer* container);

  bool empty() const { return corrections_.empty(); }
  void Apply(const Place& from, const Place& to, Sight* sight) const;

 private:
  std::vector<com::Ref<IObservationCorrection>> corrections_;  // by ascending type
};

}  // namespace survey_engine

#pragma once

#include <vector>

#include "com/variant.h"
#include "idl/fieldstore.h"

namespace common {

// The values of an object, for another one that takes its place.
class KeptValues {
 public:
  explicit KeptValues(ISurveyObject* object);  // may be null
  void PutInto(ISurveyObject* successor) const;

 private:
  std::vector<com::Variant> values_;
};

}  // namespace common

#pragma once

#include <vector>

#include "com/ref.h"
#include "com/variant.h"
#include "idl/fieldstore.h"

namespace common {

// What an object holds, for after a refused change. Objects are shared: what was put and not taken back would
// be written by whoever stores it next.
class KeptValues {
 public:
  explicit KeptValues(ISurveyObject* object);  // may be null
  void PutBack() const;
  void PutInto(ISurveyObject* successor) const;

 private:
  com::Ref<ISurveyObject> object_;
  std::vector<com::Variant> values_;
  com::Variant x_, y_, z_;  // of a coordinate
};

}  // namespace common

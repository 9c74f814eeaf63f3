#pragma once

#include <map>
#include <string>

#include "com/text.h"
#include "common/values/unit_converter.h"
#include "idl/fieldstore.h"

namespace common {

// How labels write what points hold: names with their survey's prefix, positions in the user's units.
class PointTexts {
 public:
  PointTexts();
  void Word(ISurveyObject* point, int32_t field, VARIANT* value);

 private:
  // Each survey has a prefix and a reference of its own.
  struct OfSurvey {
    std::u16string prefix;  // with its dot
    com::Ref<IUnitbase> planar, height;
    int32_t planarKind = voskSurveyUOMPCSCoordinate;
  };
  const OfSurvey& Of(ISurveyObject* point);
  void Format(IUnitbase* unit, int32_t kind, VARIANT* value);

  std::map<int32_t, OfSurvey> surveys_;  // of the points so far: neighbours on the map may alternate
  UnitConverter converter_;
};

}  // namespace common

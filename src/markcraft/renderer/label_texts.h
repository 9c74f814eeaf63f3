#pragma once

#include "com/text.h"
#include "common/values/unit_converter.h"
#include "idl/fieldstore.h"

namespace markcraft {

// How labels write what points hold: names with their survey's prefix, positions in the user's units.
class LabelTexts {
 public:
  LabelTexts();
  void Word(ISurveyObject* point, int32_t field, VARIANT* value);

 private:
  void Follow(ISurveyObject* point);
  void Format(bool isHeight, VARIANT* value);

  int32_t surveyId_ = -1;  // of the last point, as all that follows
  std::u16string prefix_;
  com::Ref<IUnitbase> planar_, height_;
  int32_t planarKind_ = voskSurveyUOMPCSCoordinate;
  common::UnitConverter converter_;
};

}  // namespace markcraft

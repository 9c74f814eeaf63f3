// Lengths and angles as labels write them, in the user's units.
#pragma once

#include <vector>

#include "common/tool_forms/field_cell.h"

namespace common {

class UnitTexts {
 public:
  explicit UnitTexts(ISurveyClass* surveyClass);
  // Replaces a number that has a unit by its text; without the editor it stays as it is stored.
  void Word(int32_t field, VARIANT* value);

 private:
  com::Ref<IUOMSupport> formats_;
  UnitConverter units_;
  std::vector<FieldCell> cells_;
};

}  // namespace common

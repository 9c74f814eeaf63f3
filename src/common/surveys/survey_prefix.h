// The text that a survey puts before the names of its objects: a field that a model gives to surveys.
#pragma once

#include "com/text.h"
#include "com/variant.h"
#include "idl/fieldstore.h"

namespace common {

// Remembers the last survey, so that rows of a list cost one look.
class ModelSurveyFieldValue {
 public:
  // `field` counts the fields of the model's survey definition.
  ModelSurveyFieldValue(const CLSID& model, int32_t field, std::u16string_view separator);

  HRESULT GetValue(ISurvey* survey, VARIANT* value);
  // Value, separator, name.
  HRESULT GetText(ISurvey* survey, std::u16string_view name, com::String* text);
  void Refresh();

 private:
  HRESULT FindField(ISurveyDataset* dataset);

  CLSID model_;
  int32_t modelField_;
  com::String separator_;
  com::Ref<ISurveyDataset> dataset_;  // that `position_` belongs to
  com::Ref<ISurvey> survey_;          // that `value_` belongs to
  int32_t position_ = -1;
  com::Variant value_;
};

}  // namespace common

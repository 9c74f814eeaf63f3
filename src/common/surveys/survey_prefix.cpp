/*
 * Reads one field of a survey, chosen by its position in a survey model, and writes its value in
 * front of other names. FindField turns the model's position into one in the dataset's schema by
 * way of the field's name. GetValue keeps the last survey's value and GetText builds on it. A
 * value that changes in the same survey is seen only after Refresh.
 */
#include "common/surveys/survey_prefix.h"

#include "com/module.h"
#include "common/packages/point_prefix.h"
#include "common/values/values.h"
#include "idl/markwork.h"

namespace common {

ModelSurveyFieldValue::ModelSurveyFieldValue(const CLSID& model, int32_t field, std::u16string_view separator)
    : model_(model), modelField_(field), separator_(separator) {}

void ModelSurveyFieldValue::Refresh() {
  dataset_.Reset();
  survey_.Reset();
}

HRESULT ModelSurveyFieldValue::FindField(ISurveyDataset* dataset) {
  Refresh();
  com::Ref<ISurveyModel> model;
  com::Ref<IHostFields> fields;
  com::Ref<IHostField> field;
  com::Ref<ISchema> schema;
  com::String name;
  RETURN_IF_FAILED(com::CreateObject(model_, &model));
  RETURN_IF_FAILED(model->get_SurveyFields(fields.Out()));
  if (!fields) return E_UNEXPECTED;
  RETURN_IF_FAILED(fields->get_Field(modelField_, field.Out()));
  if (!field) return E_UNEXPECTED;
  RETURN_IF_FAILED(field->get_Name(name.Out()));

  const auto container = com::Query<ISurveyContainer>(dataset);
  if (!container) return E_UNEXPECTED;
  RETURN_IF_FAILED(container->get_SurveySchema(schema.Out()));
  position_ = -1;
  RETURN_IF_FAILED(schema->FindField(name.get(), &position_));
  // Set last, so a search that failed is repeated at the next call.
  dataset_ = dataset;
  return S_OK;
}

HRESULT ModelSurveyFieldValue::GetValue(ISurvey* survey, VARIANT* value) {
  if (!survey || !value) return E_POINTER;
  com::ClearVariant(value);
  if (!com::SameObject(survey, survey_)) {
    com::Ref<ISurveyDataset> dataset;
    RETURN_IF_FAILED(survey->get_SurveyDataset(dataset.Out()));
    if (!dataset) return E_UNEXPECTED;
    if (!com::SameObject(dataset, dataset_)) RETURN_IF_FAILED(FindField(dataset));
    // The old survey is forgotten before its value is overwritten. If reading fails, it can't be
    // matched with the wrong value.
    survey_.Reset();
    RETURN_IF_FAILED(survey->get_Value(position_, value_.Out()));
    // Only the point model's prefix has a default, made from the survey's ID. Other missing values
    // stay missing.
    if (IsMissing(value_) && model_ == CLSID_PointModel && modelField_ == voskSurveyPointModelPrefix) {
      int32_t id = -1;
      RETURN_IF_FAILED(survey->get_ID(&id));
      value_ = com::Variant(DefaultPointPrefix(id));
    }
    survey_ = survey;
  }
  return com::CopyVariant(value, &value_);
}

HRESULT ModelSurveyFieldValue::GetText(ISurvey* survey, std::u16string_view name, com::String* text) {
  *text = com::String();
  com::Variant value;
  RETURN_IF_FAILED(GetValue(survey, &value));
  // A missing value becomes empty text but the separator stays: with "-" and the name "12" the
  // result is "-12", and with the value 7 it is "7-12".
  if (IsMissing(value)) value = com::Variant(u"");
  if (FAILED(value.ChangeType(VT_BSTR))) return E_FAIL;
  *text = std::u16string(value.Text()) + separator_.str() + std::u16string(name);
  return S_OK;
}

}  // namespace common

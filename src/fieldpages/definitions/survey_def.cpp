#include "fieldpages/definitions/survey_def.h"

namespace fieldpages {

HRESULT SurveyDef::FinalConstruct() {
  return com::CreateObject(CLSID_HostUnknownCoordinateSystem, &reference_);
}

HRESULT SurveyDef::get_SurveyDataset(ISurveyDataset** Dataset) {
  RETURN_IF_FAILED(dataset_.CopyTo(Dataset));
  return dataset_ ? S_OK : E_FAIL;
}

HRESULT SurveyDef::put_SurveyDataset(ISurveyDataset* Dataset) {
  if (!Dataset) return E_POINTER;
  dataset_ = Dataset;
  return S_OK;
}

HRESULT SurveyDef::get_Fields(IHostFields** Fields) {
  RETURN_IF_FAILED(fields_.CopyTo(Fields));
  return fields_ ? S_OK : E_FAIL;
}

HRESULT SurveyDef::putref_Fields(IHostFields* Fields) {
  int32_t count = 0;
  if (Fields) RETURN_IF_FAILED(Fields->get_FieldCount(&count));
  fields_ = Fields;
  return com::Guard([&] { values_.resize(static_cast<std::size_t>(count), com::Variant::Null()); });
}

HRESULT SurveyDef::get_Value(int32_t Index, VARIANT* Value) {
  if (!Value) return E_POINTER;
  return HasValue(Index) ? com::CopyVariant(Value, &values_[Index]) : E_INVALIDARG;
}

HRESULT SurveyDef::put_Value(int32_t Index, VARIANT Value) {
  return HasValue(Index) ? com::CopyVariant(&values_[Index], &Value) : E_INVALIDARG;
}

HRESULT SurveyFolderDef::Assign(ISurveyFolderDef* Other) {
  if (!Other) return E_INVALIDARG;
  com::String name;
  RETURN_IF_FAILED(Other->get_Name(name.Out()));
  name_ = std::move(name);
  return S_OK;
}

HRESULT SurveyModelSet::Append(ISurveyModel* Model) {
  if (!Model) return E_INVALIDARG;
  const auto count = static_cast<int32_t>(models_.size());
  RETURN_IF_FAILED(models_.Resize(count + 1));
  return models_.Set(count, Model);
}

}  // namespace fieldpages

/*
 * Keeps a survey's point prefix in a field of the survey's own row. Reading and writing both look
 * the field's index up anew in the dataset's survey schema, so nothing is cached between calls.
 */
#include "common/packages/point_prefix.h"

#include "com/variant.h"
#include "os/numbers.h"

namespace common {

namespace {

HRESULT FindPrefixField(ISurvey* survey, int32_t* index) {
  com::Ref<ISurveyDataset> dataset;
  com::Ref<ISchema> schema;
  if (!survey || FAILED(survey->get_SurveyDataset(dataset.Out()))) return E_FAIL;
  const auto surveys = dataset.As<ISurveyContainer>();
  if (!surveys || FAILED(surveys->get_SurveySchema(schema.Out())) || !schema) return E_FAIL;
  return schema->FindField(com::String(kPointPrefixField).get(), index);
}

}  // namespace

std::u16string DefaultPointPrefix(int32_t surveyId) { return u"P" + os::Digits(surveyId); }

HRESULT GetPointPrefix(ISurvey* survey, com::String* prefix) {
  int32_t index = -1, id = -1;
  com::Variant stored;
  RETURN_IF_FAILED(FindPrefixField(survey, &index));
  // Only a string counts. A null field, another type or a failed read all lead to the default, so
  // survey 12 without a text gives "P12".
  if (SUCCEEDED(survey->get_Value(index, stored.Out())) && stored.vt == VT_BSTR) {
    *prefix = com::String(stored.Text());
    return S_OK;
  }
  // The ID is read only when the default is needed.
  RETURN_IF_FAILED(survey->get_ID(&id));
  *prefix = DefaultPointPrefix(id);
  return S_OK;
}

HRESULT PutPointPrefix(ISurvey* survey, std::u16string_view prefix) {
  int32_t index = -1;
  RETURN_IF_FAILED(FindPrefixField(survey, &index));
  return survey->put_Value(index, com::Variant(prefix));
}

}  // namespace common

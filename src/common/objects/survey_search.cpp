/*
 * Looks up survey objects and surveys, mostly by where clauses. Search sets up a filter with the
 * clause and, if given, a survey; FindSurveyObjectByFieldValue and SearchByIDSet run through it,
 * while SurveysOf and FindSurveyByID ask the dataset directly. SearchByIDSet returns an enumerator
 * that is read after the call, so what it depends on has to outlive the call, and FoundByIDs sees
 * to that.
 */
#include "common/objects/survey_search.h"

#include "com/module.h"
#include "com/object.h"
#include "com/variant.h"
#include "common/objects/survey_fields.h"
#include "common/sql.h"
#include "os/numbers.h"

namespace common {

namespace {

HRESULT Search(ISurveyClass* surveyClass, std::u16string_view where, com::Ref<IEnumSurveyObject>* objects,
               ISurvey* survey = nullptr) {
  com::Ref<ISurveyObjectFilter> filter;
  RETURN_IF_FAILED(com::CreateObject(CLSID_SurveyObjectFilter, &filter));
  RETURN_IF_FAILED(filter->put_WhereClause(com::String(where).get()));
  if (survey) RETURN_IF_FAILED(filter->AddSurvey(survey));
  return surveyClass->Search(filter, VARIANT_FALSE, objects->Out());
}

// Forwards to the real enumerator and keeps a reference to the ID set, so that the set lives as
// long as the result does, even when the caller lets go of it.
class FoundByIDs final : public com::Object<FoundByIDs, IEnumSurveyObject> {
 public:
  HRESULT FinalConstruct(IIDSet* ids, com::Ref<IEnumSurveyObject> found) {
    ids_ = ids;
    found_ = std::move(found);
    return S_OK;
  }
  HRESULT Next(ISurveyObject** Object) override { return found_->Next(Object); }
  HRESULT Reset() override { return found_->Reset(); }

 private:
  com::Ref<IIDSet> ids_;  // the search reads it on its way
  com::Ref<IEnumSurveyObject> found_;
};

}  // namespace

HRESULT FindSurveyObjectByFieldValue(ISurveyClass* surveyClass, std::u16string_view field,
                                     std::u16string_view value, com::Ref<ISurveyObject>* object,
                                     ISurvey* survey) {
  object->Reset();
  if (!surveyClass || field.empty()) return E_INVALIDARG;
  com::Ref<IEnumSurveyObject> objects;
  int32_t index = -1;
  RETURN_IF_FAILED(Search(surveyClass, sql::Equals(field, value), &objects, survey));
  if (const auto schema = com::Query<ISchema>(surveyClass))
    schema->FindField(com::String(field).get(), &index);
  for (com::Ref<ISurveyObject> found; objects;) {
    com::Variant own;
    if (FAILED(objects->Next(found.Out()))) return E_FAIL;
    if (!found) break;
    // The first hit is kept as a fallback: in a search for "A1", a row with "a1" is remembered and
    // gives way if "A1" follows. With no exact match it is what the caller gets.
    if (!*object) *object = found;
    if (FAILED(found->get_Value(index, own.Out())) || own.Text() != value) continue;
    *object = found;
    break;
  }
  return S_OK;
}

std::vector<com::Ref<ISurvey>> SurveysOf(ISurveyDataset* dataset, bool deletedToo) {
  std::vector<com::Ref<ISurvey>> surveys;
  com::Ref<IEnumSurvey> all;
  if (dataset) dataset->SearchSurveys(nullptr, all.Out());
  for (com::Ref<ISurvey> survey; all && all->Next(survey.Out()) == S_OK && survey;) {
    VARIANT_BOOL deleted = VARIANT_TRUE;
    // A survey whose IsDeleted fails is left out, as if it were deleted.
    if (deletedToo || (SUCCEEDED(survey->IsDeleted(&deleted)) && !deleted)) surveys.push_back(survey);
  }
  return surveys;
}

HRESULT FindSurveyByID(IUnknown* dataset, const VARIANT& id, com::Ref<ISurvey>* survey) {
  survey->Reset();
  com::Variant number;
  const auto container = com::Query<ISurveyContainer>(dataset);
  const auto surveys = com::Query<ISurveyDataset>(dataset);
  // Converted up front, an ID that is no number is refused before it can get into the clause; 7
  // ends up there as the field's name and "=7".
  if (!container || !surveys || FAILED(com::ChangeType(&number, &id, VT_I4))) return E_INVALIDARG;
  com::Ref<ISchema> schema;
  com::String field;
  RETURN_IF_FAILED(container->get_SurveySchema(schema.Out()));
  RETURN_IF_FAILED(GetSurveyFieldName(schema, voskSurveySFID, &field));
  const com::String where(field.str() + u"=" + os::Digits(number.lVal));
  com::Ref<IEnumSurvey> found;
  RETURN_IF_FAILED(surveys->SearchSurveys(where.get(), found.Out()));
  if (found) RETURN_IF_FAILED(found->Next(survey->Out()));
  // Next can succeed without a survey, so the pointer decides and not the result.
  return *survey ? S_OK : E_FAIL;
}

HRESULT GetIDCondition(ISurveyClass* surveyClass, IIDSet* ids, com::String* condition) {
  *condition = {};
  if (!surveyClass || !ids) return E_INVALIDARG;
  constexpr int32_t textLimit = 800;
  int32_t count = 0;
  com::String field, list;
  RETURN_IF_FAILED(ids->get_Count(&count));
  // An IN with an empty list isn't valid SQL, so S_FALSE tells the caller that there is nothing to
  // search for.
  if (count <= 0) return S_FALSE;
  RETURN_IF_FAILED(GetSurveyFieldName(surveyClass, voskSurveyObjectSFID, &field));
  RETURN_IF_FAILED(ids->get_QueryString(textLimit, list.Out()));
  *condition = u"(" + field.str() + u" IN ( " + list.str() + u"))";
  return S_OK;
}

HRESULT SearchByIDSet(ISurveyClass* surveyClass, IIDSet* ids, com::Ref<IEnumSurveyObject>* objects) {
  com::String condition;
  com::Ref<IEnumSurveyObject> found;
  com::Ref<FoundByIDs> held;
  objects->Reset();
  const HRESULT result = GetIDCondition(surveyClass, ids, &condition);
  // Tests for S_OK and not for failure, so that the S_FALSE of an empty set returns here too and
  // no search runs with an empty condition.
  if (result != S_OK) return result;
  RETURN_IF_FAILED(Search(surveyClass, condition, &found));
  if (!found) return S_OK;
  RETURN_IF_FAILED(com::Create(&held, ids, std::move(found)));
  *objects = held;
  return S_OK;
}

}  // namespace common

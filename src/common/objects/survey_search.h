// Finding surveys and survey objects.
#pragma once

#include <string_view>
#include <vector>

#include "com/ref.h"
#include "com/text.h"
#include "common/objects/database_failure.h"
#include "idl/fieldstore.h"

namespace common {

// Of several, the one with exactly this text: databases find "a1" for "A1", too. S_OK and null: there is
// none.
HRESULT FindSurveyObjectByFieldValue(ISurveyClass* surveyClass, std::u16string_view field,
                                     std::u16string_view value, com::Ref<ISurveyObject>* object,
                                     ISurvey* survey = nullptr);  // null: any
// Those in folders, too. `deletedToo`: also those that can be brought back.
std::vector<com::Ref<ISurvey>> SurveysOf(ISurveyDataset* dataset, bool deletedToo = false);
// E_FAIL: there is none.
HRESULT FindSurveyByID(IUnknown* dataset, const VARIANT& id, com::Ref<ISurvey>* survey);
// "(ID IN (...))" for a search in the class, during which the set has to live: many IDs are looked up there.
// S_FALSE and none: the set is empty.
HRESULT GetIDCondition(ISurveyClass* surveyClass, IIDSet* ids, com::String* condition);
// S_FALSE and null: the set is empty.
HRESULT SearchByIDSet(ISurveyClass* surveyClass, IIDSet* ids, com::Ref<IEnumSurveyObject>* objects);

// Hands all objects over, null: none. Fails when `handle` or the search does: where a search breaks off,
// loops that only look for the next object would take the others for missing.
template <class Handle>
HRESULT ForEachFound(IEnumSurveyObject* objects, Handle handle) {
  for (com::Ref<ISurveyObject> next; objects;) {
    RETURN_IF_FAILED(objects->Next(next.Out()));
    if (!next) break;
    RETURN_IF_FAILED(handle(next));
  }
  return S_OK;
}

// The same for classes, but passes over those that can never be opened, such as one without its table.
template <class Handle>
HRESULT ForEachClass(ISurveyClassContainer* classes, voskSurveyObjectType type, Handle handle) {
  int32_t count = 0;
  RETURN_IF_FAILED(classes->get_SurveyClassCount(type, &count));
  for (int32_t i = 0; i < count; ++i) {
    com::Ref<ISurveyClass> next;
    const HRESULT result = classes->get_SurveyClass(type, i, next.Out());
    if (MayBeReadLater(result)) return result;
    if (next) RETURN_IF_FAILED(handle(next));
  }
  return S_OK;
}

}  // namespace common

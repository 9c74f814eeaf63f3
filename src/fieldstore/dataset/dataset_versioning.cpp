/*
 * Treats the many tables of a dataset as one when it comes to versions. Tables() collects the
 * dataset's own system tables that answer the wanted interface, and the tables of survey classes
 * are reached through the class objects. The state is read from a single table, the first, while a
 * change goes through all of them and is undone if one fails. That works only as long as the
 * tables are in step, so they should be registered through here and not one by one.
 */
#include "fieldstore/dataset/dataset_versioning.h"

#include "common/objects/survey_search.h"
#include "fieldstore/survey_dataset.h"
#include "fieldstore/tables/system_tables.h"

namespace fieldstore {

DatasetVersioning::DatasetVersioning(SurveyDataset& dataset) : Face(dataset.Unknown()), dataset_(dataset) {}

template <class Registration>
std::vector<com::Ref<Registration>> DatasetVersioning::Tables() {
  std::vector<com::Ref<Registration>> tables;
  // Without versions the list stays empty, which the callers below turn into E_FAIL.
  if (!com::Query<IHostVersionedWorkspace>(dataset_.workspace())) return tables;
  for (int32_t i = 0; i < table::Count; ++i) {
    // Shared tables serve other datasets as well, so they must not change with this one;
    // dictionary tables are left out too.
    if (SystemTable(i).scope & (kWorkspaceWide | kDictionary)) continue;
    if (auto registration = com::Query<Registration>(dataset_.internal().GetSystemTable(i)))
      tables.push_back(std::move(registration));
  }
  return tables;
}

HRESULT DatasetVersioning::get_RegistrationID(int32_t* ID) {
  if (!ID) return E_POINTER;
  *ID = 0;
  return com::Guard([&]() -> HRESULT {
    const auto tables = Tables<IHostVersionRegistration>();
    // The number is that of the last table in the list, whereas the registered state is asked of
    // the first.
    return tables.empty() ? E_FAIL : tables.back()->get_RegistrationID(ID);
  });
}

HRESULT DatasetVersioning::get_IsRegisteredAsVersioned(VARIANT_BOOL* IsRegistered) {
  if (!IsRegistered) return E_POINTER;
  *IsRegistered = VARIANT_FALSE;
  return com::Guard([&]() -> HRESULT {
    const auto tables = Tables<IHostVersionRegistration>();
    return tables.empty() ? E_FAIL : tables.front()->get_IsRegisteredAsVersioned(IsRegistered);
  });
}

// All tables or none. The first one tells whether the dataset is registered, and is changed last: where
// nothing can be put back either, as on a full disk, it can be done again.
HRESULT DatasetVersioning::RegisterAsVersioned(VARIANT_BOOL Register) {
  VARIANT_BOOL registered = VARIANT_FALSE;
  RETURN_IF_FAILED(get_IsRegisteredAsVersioned(&registered));
  // The negations make plain truth values of both, so 1 and VARIANT_TRUE, which is -1, count as
  // equal. A dataset that is already in the wanted state is left untouched.
  if (!Register == !registered) return S_OK;
  const VARIANT_BOOL former = Register ? VARIANT_FALSE : VARIANT_TRUE;
  return com::Guard([&]() -> HRESULT {
    std::vector<com::Ref<IHostVersionRegistration>> changedTables;
    std::vector<com::Ref<ISurveyClassInternal>> changedClasses;
    const auto change = [&]() -> HRESULT {
      RETURN_IF_FAILED(common::ForEachClass(
          &dataset_.containers(), voskSurveySOAny, [&](const com::Ref<ISurveyClass>& surveyClass) -> HRESULT {
            const com::Ref<ISurveyClassInternal> internal = surveyClass.As<ISurveyClassInternal>();
            if (!internal) return E_UNEXPECTED;
            RETURN_IF_FAILED(internal->SetRegisteredAsVersioned(Register));
            // Noted only after it succeeded, so that the way back touches just what was really
            // changed.
            changedClasses.push_back(internal);
            return S_OK;
          }));
      auto tables = Tables<IHostVersionRegistration>();
      // Works from the back of the list. With tables A, B and C the order is C, B, A; if B fails,
      // C and the classes are put back, and A still shows the former state. A repeated call
      // therefore doesn't stop at the comparison above.
      for (; !tables.empty(); tables.pop_back()) {
        RETURN_IF_FAILED(tables.back()->RegisterAsVersioned(Register));
        changedTables.push_back(tables.back());
      }
      return S_OK;
    };
    const HRESULT result = change();
    if (FAILED(result)) {
      // Results are ignored while putting back: one failure must not keep the rest from being
      // tried, and the caller gets the error that started it.
      for (const auto& surveyClass : changedClasses) surveyClass->SetRegisteredAsVersioned(former);
      for (const auto& hostTable : changedTables) hostTable->RegisterAsVersioned(former);
    }
    return result;
  });
}

HRESULT DatasetVersioning::get_HasVersionedEdits(VARIANT_BOOL* HasEdits) {
  if (!HasEdits) return E_POINTER;
  *HasEdits = VARIANT_FALSE;
  if (!com::Query<IHostVersionedWorkspace>(dataset_.workspace())) return E_FAIL;
  return com::Guard([&]() -> HRESULT {
    for (const auto& hostTable : Tables<IHostVersionRegistration2>()) {
      // A table that can't answer is passed over and the search goes on; a class that fails,
      // further down, ends it with an error.
      if (SUCCEEDED(hostTable->get_HasVersionedEdits(HasEdits)) && *HasEdits) return S_OK;
    }
    com::Ref<IEnumSurveyClass> classes;
    RETURN_IF_FAILED(dataset_.containers().get_SurveyClasses(voskSurveySOAny, classes.Out()));
    for (com::Ref<ISurveyClass> surveyClass; classes->Next(surveyClass.Out()) == S_OK && surveyClass;) {
      const com::Ref<ISurveyClassInternal> internal = surveyClass.As<ISurveyClassInternal>();
      if (!internal) return E_UNEXPECTED;
      RETURN_IF_FAILED(internal->GetTableVersionState(HasEdits));
      // The first edit found settles the answer, so the remaining classes aren't asked.
      if (*HasEdits) return S_OK;
    }
    return S_OK;
  });
}

}  // namespace fieldstore

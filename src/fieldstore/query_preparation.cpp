/*
 * Answers PrepareSurveyClassQuery with E_NOTIMPL and leaves both out parameters as they were.
 */
#include "fieldstore/query_preparation.h"

HRESULT PrepareSurveyClassQuery(ISurveyClass* surveyClass, ISurveyObjectFilter* filter,
                                com::Ref<IHostQueryFilter>* queryFilter, com::Ref<IIDSet>* keepAlive) {
  return E_NOTIMPL;
}

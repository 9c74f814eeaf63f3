/*
 * Answers each request to create or open a table with E_NOTIMPL and the request for a class
 * table's name with an empty string. No argument is read or changed, so a caller's references keep
 * what they held before the call, and the result is what tells it that there is no table.
 */
#include "fieldstore/table_creation.h"

HRESULT CreateSystemTable(IHostWorkspace* workspace, std::u16string_view prefix, int32_t Table,
                          IHostFields* fields, std::u16string_view keyword, com::Ref<IHostTable>* hostTable) {
  return E_NOTIMPL;
}

HRESULT OpenSystemTable(IHostWorkspace* workspace, std::u16string_view prefix, int32_t Table,
                        com::Ref<IHostTable>* hostTable) {
  return E_NOTIMPL;
}

HRESULT CreateSurveyClassTable(IHostWorkspace* workspace, std::u16string_view datasetPrefix,
                               const ClassTableDefinition& definition, com::Ref<IHostTable>* hostTable,
                               com::Ref<IHostGeometryDef>* geometryDef) {
  return E_NOTIMPL;
}

HRESULT OpenSurveyClassTable(IHostWorkspace* workspace, std::u16string_view datasetPrefix,
                             voskSurveyObjectType type, std::u16string_view name,
                             com::Ref<IHostTable>* hostTable) {
  return E_NOTIMPL;
}

std::u16string SurveyClassTableName(std::u16string_view datasetPrefix, std::u16string_view name) {
  return {};
}

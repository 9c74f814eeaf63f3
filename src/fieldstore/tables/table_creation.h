// Makes the tables of system_tables.h in a workspace, and opens them.
#pragma once

#include <string>

#include "com/ref.h"
#include "fieldstore/tables/system_tables.h"
#include "idl/host_geometry.h"

namespace fieldstore {

// `prefix` as of GetSystemTablePrefix or GetDatasetTablePrefix. `fields`, which may be null, follow the
// system's own; their names mustn't begin like those.
HRESULT CreateSystemTable(IHostWorkspace* workspace, std::u16string_view prefix, int32_t Table,
                          IHostFields* fields, std::u16string_view keyword, com::Ref<IHostTable>* hostTable);
// E_SDB_TABLENOTEXISTING: there is none.
HRESULT OpenSystemTable(IHostWorkspace* workspace, std::u16string_view prefix, int32_t Table,
                        com::Ref<IHostTable>* hostTable);

struct ClassTableDefinition {
  std::u16string_view name;
  voskSurveyObjectType type;
  IHostFields* fields = nullptr;                      // may be null
  IHostSpatialReference* spatialReference = nullptr;  // of the shapes
  IHostGeometryDef* geometryTemplate = nullptr;       // may be null
  std::u16string_view keyword = {};
};
// `geometryDef`: that of the shapes, null for types without.
HRESULT CreateSurveyClassTable(IHostWorkspace* workspace, std::u16string_view datasetPrefix,
                               const ClassTableDefinition& definition, com::Ref<IHostTable>* hostTable,
                               com::Ref<IHostGeometryDef>* geometryDef);
HRESULT OpenSurveyClassTable(IHostWorkspace* workspace, std::u16string_view datasetPrefix,
                             voskSurveyObjectType type, std::u16string_view name,
                             com::Ref<IHostTable>* hostTable);
std::u16string SurveyClassTableName(std::u16string_view datasetPrefix, std::u16string_view name);

}  // namespace fieldstore

// What the workspace's tables tell of survey datasets that aren't open.
#pragma once

#include <string>
#include <string_view>

#include "com/ref.h"
#include "fieldstore/internal.h"
#include "fieldstore/tables/system_tables.h"
#include "fieldstore/tables/table_names.h"

namespace fieldstore {

HRESULT OpenWorkspaceSystemTable(IHostWorkspace* workspace, int32_t Table, com::Ref<IHostTable>* hostTable);
HRESULT OpenDatasetSystemTable(IHostWorkspace* workspace, std::u16string_view datasetName, int32_t Table,
                               com::Ref<IHostTable>* hostTable);
// Empty: there is no such dataset.
HRESULT GetDatasetTableName(IHostWorkspace* workspace, std::u16string_view datasetName, int32_t Table,
                            std::u16string* name);
bool DatasetTablesExist(IHostWorkspace* workspace, std::u16string_view database, std::u16string_view owner,
                        int32_t datasetID);
HRESULT FindSurveyDatasetRow(IHostWorkspace* workspace, const QualifiedName& name, com::Ref<IHostRow>* row);

struct Release {
  int32_t major = 1, minor = 1, bugfix = 0;  // the one this code reads and writes
  friend bool operator==(const Release&, const Release&) = default;
};
// Of a dataset, or of the workspace's own tables with -1.
HRESULT ReadReleaseInfo(IHostWorkspace* workspace, int32_t datasetID, Release* release);
// E_SDB_DBVERSIONNOTSUPPORTED: another one has made them. Other failures are the database's.
HRESULT CheckRelease(IHostWorkspace* workspace, int32_t datasetID);

}  // namespace fieldstore

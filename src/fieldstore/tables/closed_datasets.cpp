/*
 * Looks up survey datasets in the workspace's own tables, without opening them. A dataset's name
 * leads to its row, the ID in that row to the prefix of its tables, and the prefix to a single
 * table or its name. Where a dataset or a workspace table is missing, several of these functions
 * succeed with an empty answer, so callers have to test the answer as well as the result. The
 * release is read from the same rows and compared with the one this code supports.
 */
#include "fieldstore/tables/closed_datasets.h"

#include "common/sql.h"
#include "fieldstore/tables/rows.h"
#include "fieldstore/tables/system_tables.h"
#include "fieldstore/tables/table_creation.h"
#include "fieldstore/tables/table_names.h"

namespace fieldstore {

// A missing table counts as success. The callers here pass an empty reference and test it
// afterwards to tell this case from an opened table.
HRESULT OpenWorkspaceSystemTable(IHostWorkspace* workspace, int32_t Table, com::Ref<IHostTable>* hostTable) {
  const HRESULT result = OpenSystemTable(workspace, GetSystemTablePrefix(workspace), Table, hostTable);
  return result == E_SDB_TABLENOTEXISTING ? S_OK : result;
}

namespace {

// The prefix of a recorded dataset's tables; empty: there is none of that name.
HRESULT FindDatasetPrefix(IHostWorkspace* workspace, std::u16string_view datasetName,
                          std::u16string* prefix) {
  prefix->clear();
  const QualifiedName name = ParseQualifiedTableName(workspace, datasetName, false);
  com::Ref<IHostRow> row;
  RETURN_IF_FAILED(FindSurveyDatasetRow(workspace, name, &row));
  int32_t id = 0;
  // A row whose ID can't be read is treated like a missing one: the prefix stays empty, with S_OK.
  if (row && SUCCEEDED(ReadInteger(row, SurveyDatasetsField::ID, &id)))
    *prefix = GetDatasetTablePrefix(workspace, name.database, name.owner, id);
  return S_OK;
}

}  // namespace

HRESULT OpenDatasetSystemTable(IHostWorkspace* workspace, std::u16string_view datasetName, int32_t Table,
                               com::Ref<IHostTable>* hostTable) {
  hostTable->Reset();
  std::u16string prefix;
  RETURN_IF_FAILED(FindDatasetPrefix(workspace, datasetName, &prefix));
  // An unknown dataset is S_OK without a table. If the dataset is known but its table is missing,
  // the error is passed on, unlike in OpenWorkspaceSystemTable().
  return prefix.empty() ? S_OK : OpenSystemTable(workspace, prefix, Table, hostTable);
}

HRESULT GetDatasetTableName(IHostWorkspace* workspace, std::u16string_view datasetName, int32_t Table,
                            std::u16string* name) {
  // The caller's string takes the prefix first, then the table's name is added to it: prefix X and
  // table Y give XY. An empty prefix has to stay empty, since that means there is no such dataset.
  RETURN_IF_FAILED(FindDatasetPrefix(workspace, datasetName, name));
  if (!name->empty()) name->append(SystemTable(Table).name);
  return S_OK;
}

// One table stands for all of the dataset's tables. Any failure to open it gives false, not just
// that it is missing.
bool DatasetTablesExist(IHostWorkspace* workspace, std::u16string_view database, std::u16string_view owner,
                        int32_t datasetID) {
  com::Ref<IHostTable> hostTable;
  return SUCCEEDED(OpenSystemTable(workspace, GetDatasetTablePrefix(workspace, database, owner, datasetID),
                                   table::SM2SP, &hostTable));
}

HRESULT FindSurveyDatasetRow(IHostWorkspace* workspace, const QualifiedName& name, com::Ref<IHostRow>* row) {
  row->Reset();
  com::Ref<IHostTable> datasets;
  RETURN_IF_FAILED(OpenWorkspaceSystemTable(workspace, table::SurveyDatasets, &datasets));
  if (!datasets) return S_OK;

  // Compared here, since not every database knows the case of all letters.
  VARIANT_BOOL caseSensitive = VARIANT_FALSE;
  // If the workspace doesn't offer this interface, or the call fails, upper and lower case count
  // as equal.
  if (const com::Ref<IHostSqlSyntax> syntax = com::Query<IHostSqlSyntax>(workspace))
    syntax->get_IdentifierCase(&caseSensitive);
  com::Ref<IHostCursor> cursor;
  RETURN_IF_FAILED(SearchRowsWhere(datasets, {}, false, &cursor));
  for (com::Ref<IHostRow> candidate;;) {
    const HRESULT result = cursor->NextRow(candidate.Out());
    // The end of the rows is no error: S_OK with *row still empty.
    if (result != S_OK || !candidate) return FAILED(result) ? result : S_OK;
    QualifiedName found;
    RETURN_IF_FAILED(ReadText(candidate, SurveyDatasetsField::Name, &found.name));
    RETURN_IF_FAILED(ReadText(candidate, SurveyDatasetsField::Owner, &found.owner));
    RETURN_IF_FAILED(ReadText(candidate, SurveyDatasetsField::DBName, &found.database));
    // All three parts have to match, so datasets with the same name but different owners are kept
    // apart.
    if (NamesEqual(found.name, name.name, caseSensitive) &&
        NamesEqual(found.owner, name.owner, caseSensitive) &&
        NamesEqual(found.database, name.database, caseSensitive)) {
      *row = candidate;
      return S_OK;
    }
  }
}

HRESULT ReadReleaseInfo(IHostWorkspace* workspace, int32_t datasetID, Release* release) {
  if (!workspace) return E_INVALIDARG;
  *release = Release();
  com::Ref<IHostTable> datasets, hostTable;
  RETURN_IF_FAILED(OpenWorkspaceSystemTable(workspace, table::SurveyDatasets, &datasets));
  com::Ref<IHostRow> row;
  int32_t major = SurveyDatasetsField::Major;
  if (datasetID >= 0) {
    // Whoever passes an ID expects that dataset to be recorded, so a missing table or row is a
    // failure here.
    if (!datasets) return E_FAIL;
    RETURN_IF_FAILED(FindFirstRowWhere(datasets, sql::Equals(u"ID", datasetID), &row));
    if (!row) return E_FAIL;
  } else {
    // Without a table of datasets, *release keeps its default, the release of this code, and
    // CheckRelease() agrees. If that table exists but the one with the release doesn't, it is a
    // failure.
    if (!datasets) return S_OK;
    RETURN_IF_FAILED(OpenWorkspaceSystemTable(workspace, table::ReleaseInfo, &hostTable));
    if (!hostTable) return E_FAIL;
    RETURN_IF_FAILED(FindFirstRowWhere(hostTable, {}, &row));
    if (!row) return S_OK;
    major = ReleaseInfoField::Major;
  }
  Release read;
  // Minor and bugfix are read from the two fields behind major, so the three have to stay side by
  // side in both tables. They go to a local first: *release keeps its default if one can't be
  // read.
  RETURN_IF_FAILED(ReadInteger(row, major, &read.major));
  RETURN_IF_FAILED(ReadInteger(row, major + 1, &read.minor));
  RETURN_IF_FAILED(ReadInteger(row, major + 2, &read.bugfix));
  if (read.major < 0 || read.minor < 0 || read.bugfix < 0) return E_UNEXPECTED;
  *release = read;
  return S_OK;
}

HRESULT CheckRelease(IHostWorkspace* workspace, int32_t datasetID) {
  Release release;
  const HRESULT result = ReadReleaseInfo(workspace, datasetID, &release);
  // E_FAIL and E_UNEXPECTED are what ReadReleaseInfo() itself returns for a record that is missing
  // or negative, and they count as another release. The comparison covers all three numbers: 1.1.0
  // passes, while 1.1.1 is turned down.
  if (FAILED(result) && result != E_FAIL && result != E_UNEXPECTED) return result;
  return SUCCEEDED(result) && release == Release() ? S_OK : E_SDB_DBVERSIONNOTSUPPORTED;
}

}  // namespace fieldstore

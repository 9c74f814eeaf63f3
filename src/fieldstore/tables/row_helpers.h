// Rows, tables and names in a workspace. What isn't found is S_OK and null; failures of the host are passed
// on.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "com/variant.h"
#include "fieldstore/internal.h"
#include "fieldstore/tables/system_tables.h"

// ---- values of rows

// E_UNEXPECTED: another type, or null.
HRESULT ReadInteger(IHostRowBuffer* row, int32_t field, int32_t* value);
// Empty when the field is null.
HRESULT ReadText(IHostRowBuffer* row, int32_t field, std::u16string* text);
HRESULT PutInteger(IHostRowBuffer* row, int32_t field, int32_t value);
HRESULT PutText(IHostRowBuffer* row, int32_t field, std::u16string_view text);  // empty: null

// ---- rows. An empty `where` takes all.

HRESULT CreateFilter(std::u16string_view where, com::Ref<IHostQueryFilter>* filter);
HRESULT InsertSystemRow(IHostTable* hostTable, IHostRowBuffer* buffer, int32_t* id);  // `id` may be null
HRESULT FindFirstRowWhere(IHostTable* hostTable, std::u16string_view where, com::Ref<IHostRow>* row);
HRESULT SearchRowsWhere(IHostTable* hostTable, std::u16string_view where, bool recycling,
                        com::Ref<IHostCursor>* cursor);
// Calls `read` with each row until one fails. The row object may be the same each time.
template <class Read>
HRESULT ForEachRow(IHostCursor* rows, Read read) {
  for (com::Ref<IHostRow> row;;) {
    const HRESULT result = rows->NextRow(row.Out());
    if (result != S_OK || !row) return FAILED(result) ? result : S_OK;
    RETURN_IF_FAILED(read(row.get()));
  }
}
template <class Read>
HRESULT ForEachRowWhere(IHostTable* hostTable, std::u16string_view where, Read read) {
  com::Ref<IHostCursor> rows;
  RETURN_IF_FAILED(SearchRowsWhere(hostTable, where, true, &rows));
  return ForEachRow(rows, read);
}
HRESULT CountRowsWhere(IHostTable* hostTable, std::u16string_view where, int32_t* count);
HRESULT ReadRowValue(IHostTable* hostTable, int32_t field, std::u16string_view where,
                     com::Variant* value);  // no row: E_FAIL
HRESULT DeleteRowsWhere(IHostTable* hostTable, std::u16string_view where);
// The same insertion as an edit operation, when none is open.
HRESULT InsertRowInEdit(IHostWorkspace* workspace, IHostTable* hostTable, IHostRowBuffer* buffer,
                        int32_t* id);
// Changes one row, in an edit operation of its own when none is open. No such row: E_UNEXPECTED.
HRESULT ChangeRowWhere(IHostWorkspace* workspace, IHostTable* hostTable, std::u16string_view where,
                       const std::function<HRESULT(IHostRow*)>& change);

// ---- names. Only server workspaces have databases and owners in their names.

struct QualifiedName {
  std::u16string database, owner, name;
};

bool IsRemoteWorkspace(IHostWorkspace* workspace);
std::u16string GetConnectionUser(IHostWorkspace* workspace);
std::u16string GetConnectionDatabase(IHostWorkspace* workspace);
// `fillDefaults`: what is missing comes from the connection.
QualifiedName ParseQualifiedTableName(IHostWorkspace* workspace, std::u16string_view name, bool fillDefaults);
std::u16string QualifyTableName(IHostWorkspace* workspace, const QualifiedName& name, bool fillDefaults);
bool NamesEqual(std::u16string_view a, std::u16string_view b, bool caseSensitive = false);
// Whether the workspace takes it as (part of) the name of a table.
bool IsValidTableName(IHostWorkspace* workspace, std::u16string_view name);

// "SDB_", "SDB_12_", on a server qualified.
std::u16string GetSystemTablePrefix(IHostWorkspace* workspace);
std::u16string GetDatasetTablePrefix(IHostWorkspace* workspace, std::u16string_view database,
                                     std::u16string_view owner, int32_t datasetID);

// A text of the resources with the kind of the workspace in front, "Local workspace Survey Dataset". Takes
// workspaces and their names.
std::u16string FormatWorkspaceMessage(IUnknown* workspace, int textID);

// ---- survey datasets that aren't open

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
HRESULT IsCurrentRelease(IHostWorkspace* workspace, int32_t datasetID, bool* current);

// ---- surveys. IDs mean something in their dataset only: one of another dataset is E_INVALIDARG.

HRESULT SurveyIDIn(ISurveyDataset* dataset, ISurvey* survey, int32_t* id);

// ---- folders: "\North\2001"

HRESULT GetFolderPath(ISurveyFolder* folder, std::u16string* path);
// E_INVALIDARG: a name isn't there.
HRESULT ResolveFolderPath(IUnknown* container, std::u16string_view path, com::Ref<ISurveyFolder>* folder);
// Rows of the surveys or folders in a folder, without opening the dataset.
HRESULT SearchByFolderPath(IHostWorkspace* workspace, std::u16string_view datasetName,
                           std::u16string_view path, bool surveys, bool includeDeleted,
                           com::Ref<IHostCursor>* cursor);

// What stands between separators, without blanks around it and without empty ones. Views into `text`.
std::vector<std::u16string_view> Tokens(std::u16string_view text, char16_t separator);

// Leaves the usual text for a general failure on the thread and returns it.
HRESULT ReportComError(HRESULT result, const CLSID& clsid, const IID& iid);

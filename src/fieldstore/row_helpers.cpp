/*
 * Answers each call with a fixed value: E_NOTIMPL where the result is an HRESULT, otherwise false
 * or an empty object. The arguments are neither read nor written, so null pointers make no
 * difference here and no state is shared between calls. Callers have to test the HRESULT before
 * they use an output, since it still holds what they put there.
 */
#include "fieldstore/row_helpers.h"

// `value` isn't set to 0 on this failure; a caller that declared it without a value would read an
// undefined one.
HRESULT ReadInteger(IHostRowBuffer* row, int32_t field, int32_t* value) { return E_NOTIMPL; }

HRESULT ReadText(IHostRowBuffer* row, int32_t field, std::u16string* text) { return E_NOTIMPL; }

HRESULT PutInteger(IHostRowBuffer* row, int32_t field, int32_t value) { return E_NOTIMPL; }

HRESULT PutText(IHostRowBuffer* row, int32_t field, std::u16string_view text) { return E_NOTIMPL; }

HRESULT InsertSystemRow(IHostTable* hostTable, IHostRowBuffer* buffer, int32_t* id) { return E_NOTIMPL; }

// `row` keeps the reference it had before the call, so one that is reused from an earlier search
// still points to the earlier row.
HRESULT FindFirstRowWhere(IHostTable* hostTable, std::u16string_view where, com::Ref<IHostRow>* row) {
  return E_NOTIMPL;
}

HRESULT SearchRowsWhere(IHostTable* hostTable, std::u16string_view where, bool recycling,
                        com::Ref<IHostCursor>* cursor) {
  return E_NOTIMPL;
}

// The failure is reported by the result alone. A count that the caller set to 0 stays 0 and looks
// the same as "no rows".
HRESULT CountRowsWhere(IHostTable* hostTable, std::u16string_view where, int32_t* count) { return E_NOTIMPL; }

HRESULT ReadRowValue(IHostTable* hostTable, int32_t field, std::u16string_view where, com::Variant* value) {
  return E_NOTIMPL;
}

HRESULT DeleteRowsWhere(IHostTable* hostTable, std::u16string_view where) { return E_NOTIMPL; }

HRESULT ExecuteDeleteWhere(ISurveyDatasetInternal* dataset, int32_t Table, std::u16string_view where) {
  return E_NOTIMPL;
}

// A plain bool has no room for an error, so callers can't tell this false from a real answer.
bool IsRemoteWorkspace(IHostWorkspace* workspace) { return false; }

std::u16string GetConnectionUser(IHostWorkspace* workspace) { return {}; }

std::u16string GetConnectionDatabase(IHostWorkspace* workspace) { return {}; }

// The result is value-initialised whatever `name` and `fillDefaults` are.
QualifiedName ParseQualifiedTableName(IHostWorkspace* workspace, std::u16string_view name,
                                      bool fillDefaults) {
  return {};
}

std::u16string QualifyTableName(IHostWorkspace* workspace, const QualifiedName& name, bool fillDefaults) {
  return {};
}

// The answer doesn't depend on the arguments, not even for two identical names.
bool NamesEqual(std::u16string_view a, std::u16string_view b, bool caseSensitive) { return false; }

bool IsValidTableName(IHostWorkspace* workspace, std::u16string_view name) { return false; }

std::u16string GetSystemTablePrefix(IHostWorkspace* workspace) { return {}; }

std::u16string GetDatasetTablePrefix(IHostWorkspace* workspace, std::u16string_view database,
                                     std::u16string_view owner, int32_t datasetID) {
  return {};
}

// Gives an empty text for each `textID`, so a caller that shows the message has to cope with an
// empty one.
std::u16string FormatWorkspaceMessage(IUnknown* workspace, int textID) { return {}; }

HRESULT OpenWorkspaceSystemTable(IHostWorkspace* workspace, int32_t Table, com::Ref<IHostTable>* hostTable) {
  return E_NOTIMPL;
}

HRESULT OpenDatasetSystemTable(IHostWorkspace* workspace, std::u16string_view datasetName, int32_t Table,
                               com::Ref<IHostTable>* hostTable) {
  return E_NOTIMPL;
}

bool DatasetTablesExist(IHostWorkspace* workspace, std::u16string_view database, std::u16string_view owner,
                        int32_t datasetID) {
  return false;
}

HRESULT FindSurveyDatasetRow(IHostWorkspace* workspace, const QualifiedName& name, com::Ref<IHostRow>* row) {
  return E_NOTIMPL;
}

// `release` is left as it was, so its fields mean nothing after this call.
HRESULT ReadReleaseInfo(IHostWorkspace* workspace, int32_t datasetID, Release* release) { return E_NOTIMPL; }

HRESULT IsCurrentRelease(IHostWorkspace* workspace, int32_t datasetID, bool* current) { return E_NOTIMPL; }

HRESULT GetFolderPath(ISurveyFolder* folder, std::u16string* path) { return E_NOTIMPL; }

HRESULT ResolveFolderPath(IUnknown* container, std::u16string_view path, com::Ref<ISurveyFolder>* folder) {
  return E_NOTIMPL;
}

HRESULT SearchByFolderPath(IHostWorkspace* workspace, std::u16string_view datasetName,
                           std::u16string_view path, bool surveys, bool includeDeleted,
                           com::Ref<IHostCursor>* cursor) {
  return E_NOTIMPL;
}

HRESULT ReportComError(HRESULT result, const CLSID& clsid, const IID& iid) { return E_NOTIMPL; }

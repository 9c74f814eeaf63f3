/*
 * Reads, writes and finds rows of a workspace's tables, and builds the names under which those
 * tables are opened. To reach a dataset that isn't open, its name is parsed and looked up among
 * the recorded datasets; the ID in that row gives the prefix of its tables, and prefix and table
 * number open the table. Searches, counts and deletions share one way of making filters, and the
 * edits share one bracket around their work. Lookups often report absence as S_OK with a null
 * result, so callers have to test both.
 */
#include "fieldstore/tables/row_helpers.h"

#include <algorithm>

#include "com/module.h"
#include "common/edit_bracket.h"
#include "common/errors.h"
#include "fieldstore/resource_ids.h"
#include "fieldstore/tables/sql.h"
#include "fieldstore/tables/table_creation.h"
#include "os/resources.h"
#include "os/text.h"

// ---- values of rows

HRESULT ReadInteger(IHostRowBuffer* row, int32_t field, int32_t* value) {
  // Integers may come with 16 or 32 bits, and both fit into the result. On failure *value keeps
  // what it had.
  com::Variant read;
  RETURN_IF_FAILED(row->get_Value(field, read.Out()));
  if (read.vt == VT_I2) {
    *value = read.iVal;
  } else if (read.vt == VT_I4) {
    *value = read.lVal;
  } else {
    return E_UNEXPECTED;
  }
  return S_OK;
}

HRESULT ReadText(IHostRowBuffer* row, int32_t field, std::u16string* text) {
  // The text is copied into the caller's string, since the variant ends with this function.
  com::Variant read;
  RETURN_IF_FAILED(row->get_Value(field, read.Out()));
  *text = read.Text();
  return S_OK;
}

HRESULT PutInteger(IHostRowBuffer* row, int32_t field, int32_t value) {
  return row->put_Value(field, com::Variant(value));
}

HRESULT PutText(IHostRowBuffer* row, int32_t field, std::u16string_view text) {
  // Storing null for an empty text fits ReadText, which turns null back into an empty text.
  return row->put_Value(field, text.empty() ? com::Variant::Null() : com::Variant(text));
}

// ---- rows

HRESULT CreateFilter(std::u16string_view where, com::Ref<IHostQueryFilter>* filter) {
  RETURN_IF_FAILED(com::CreateObject(CLSID_HostQueryFilter, filter));
  // Without a condition no clause is set at all, and the filter then lets every row through.
  return where.empty() ? S_OK : (*filter)->put_WhereClause(com::String(where).get());
}

HRESULT InsertSystemRow(IHostTable* hostTable, IHostRowBuffer* buffer, int32_t* id) {
  // Rows go in through the table's write interface and an insert cursor; a table that doesn't
  // answer IHostTableWrite is refused before anything is written.
  const com::Ref<IHostTableWrite> writer = com::Query<IHostTableWrite>(hostTable);
  if (!writer) return E_UNEXPECTED;
  com::Ref<IHostInsertCursor> cursor;
  RETURN_IF_FAILED(writer->Insert(VARIANT_FALSE, cursor.Out()));
  com::Variant inserted;
  RETURN_IF_FAILED(cursor->InsertRow(buffer, inserted.Out()));
  if (!id) return S_OK;
  // Valid IDs start at 1. The row is already inserted when this check fails, so the error doesn't
  // mean that the table is unchanged. Callers who pass no `id` skip the check.
  if (inserted.vt != VT_I4 || inserted.lVal < 1) return E_UNEXPECTED;
  *id = inserted.lVal;
  return S_OK;
}

HRESULT FindFirstRowWhere(IHostTable* hostTable, std::u16string_view where, com::Ref<IHostRow>* row) {
  row->Reset();
  com::Ref<IHostCursor> cursor;
  // Not recycling, because the row is given to the caller and outlives the cursor.
  RETURN_IF_FAILED(SearchRowsWhere(hostTable, where, false, &cursor));
  const HRESULT result = cursor->NextRow(row->Out());
  // The end of the rows is a success code other than S_OK; it becomes S_OK here, and the null row
  // tells that nothing matched.
  return FAILED(result) ? result : S_OK;
}

HRESULT SearchRowsWhere(IHostTable* hostTable, std::u16string_view where, bool recycling,
                        com::Ref<IHostCursor>* cursor) {
  if (!hostTable) return E_UNEXPECTED;
  com::Ref<IHostQueryFilter> filter;
  RETURN_IF_FAILED(CreateFilter(where, &filter));
  // With recycling the cursor may fill the same row object again at each step, so it suits only
  // callers that finish with a row before they take the next.
  return hostTable->Search(filter, recycling ? VARIANT_TRUE : VARIANT_FALSE, cursor->Out());
}

HRESULT CountRowsWhere(IHostTable* hostTable, std::u16string_view where, int32_t* count) {
  if (!hostTable) return E_UNEXPECTED;
  com::Ref<IHostQueryFilter> filter;
  RETURN_IF_FAILED(CreateFilter(where, &filter));
  // The table does the counting, so no row is fetched for it.
  return hostTable->RowCount(filter, count);
}

HRESULT ReadRowValue(IHostTable* hostTable, int32_t field, std::u16string_view where, com::Variant* value) {
  com::Ref<IHostRow> row;
  RETURN_IF_FAILED(FindFirstRowWhere(hostTable, where, &row));
  // Takes the first match only. Unlike FindFirstRowWhere, this treats an absent row as a failure,
  // since there is no value to give.
  return row ? row->get_Value(field, value->Out()) : E_FAIL;
}

// An empty `where` empties the whole table, so a caller that puts its condition together must be
// sure that there is one.
HRESULT DeleteRowsWhere(IHostTable* hostTable, std::u16string_view where) {
  if (!hostTable) return E_UNEXPECTED;
  com::Ref<IHostQueryFilter> filter;
  RETURN_IF_FAILED(CreateFilter(where, &filter));
  return hostTable->DeleteSearchedRows(filter);
}

namespace {

// Runs `work` as one edit operation of the workspace. The bracket carries what BeginWorkspaceEdit
// noted over to EndWorkspaceEdit.
template <class Work>
HRESULT InEdit(IHostWorkspace* workspace, Work work) {
  const com::Ref<IHostWorkspaceEdit> edit = com::Query<IHostWorkspaceEdit>(workspace);
  if (!edit) return E_UNEXPECTED;
  common::EditBracket bracket;
  RETURN_IF_FAILED(common::BeginWorkspaceEdit(edit, &bracket));
  // `work` runs while the arguments are evaluated, so after the beginning and before the end of
  // the edit. Its result goes to EndWorkspaceEdit, which therefore knows whether the work failed.
  return common::EndWorkspaceEdit(edit, bracket, com::Guard(work));
}

}  // namespace

HRESULT InsertRowInEdit(IHostWorkspace* workspace, IHostTable* hostTable, IHostRowBuffer* buffer,
                        int32_t* id) {
  // Capturing by reference is enough, because the work is done before InEdit returns.
  return InEdit(workspace, [&] { return InsertSystemRow(hostTable, buffer, id); });
}

HRESULT ChangeRowWhere(IHostWorkspace* workspace, IHostTable* hostTable, std::u16string_view where,
                       const std::function<HRESULT(IHostRow*)>& change) {
  // The search is part of the edit too, so the row is found, changed and stored within one
  // operation. If several rows match, only the first is changed.
  return InEdit(workspace, [&]() -> HRESULT {
    com::Ref<IHostRow> row;
    RETURN_IF_FAILED(FindFirstRowWhere(hostTable, where, &row));
    if (!row) return E_UNEXPECTED;
    // `change` only sets values on the row object. Store writes them, and it is skipped when
    // `change` fails.
    RETURN_IF_FAILED(change(row));
    return row->Store();
  });
}

// ---- names

bool IsRemoteWorkspace(IHostWorkspace* workspace) {
  // Has no value until get_Type succeeds, so the order of the tests below matters. A null
  // workspace or a failed call counts as not remote.
  HostWorkspaceType type;
  return workspace && SUCCEEDED(workspace->get_Type(&type)) && type == hostServerWorkspace;
}

namespace {

// VT_EMPTY when the workspace isn't a server's or has no such property.
com::Variant ConnectionProperty(IHostWorkspace* workspace, const char16_t* name) {
  com::Variant value;
  com::Ref<IHostPropertySet> properties;
  if (IsRemoteWorkspace(workspace) && SUCCEEDED(workspace->get_ConnectionProperties(properties.Out())) &&
      properties) {
    properties->GetProperty(com::String(name).get(), value.Out());
  }
  return value;
}

std::u16string Qualify(IHostWorkspace* workspace, std::u16string_view database, std::u16string_view owner,
                       std::u16string_view name) {
  // The database's own rules for joining names come first; the dots below serve workspaces without
  // IHostSqlSyntax and calls that fail.
  if (const com::Ref<IHostSqlSyntax> syntax = com::Query<IHostSqlSyntax>(workspace)) {
    com::String full;
    if (SUCCEEDED(syntax->QualifyTableName(com::String(database).get(), com::String(owner).get(),
                                           com::String(name).get(), full.Out()))) {
      return full.str();
    }
  }
  std::u16string full;
  // Empty parts leave no dot behind: "gis", "ann" and "Roads" give "gis.ann.Roads", and without a
  // database it is "ann.Roads".
  for (const std::u16string_view part : {database, owner}) {
    if (!part.empty()) full.append(part).append(u".");
  }
  return full.append(name);
}

std::u16string ObjectTablePrefix(int32_t datasetID) {
  // The closing underscore keeps datasets apart: "SDB_1_" isn't the beginning of any table of
  // dataset 12, while "SDB_1" would be.
  return std::u16string(kSystemPrefix) + sql::Number(datasetID) + u'_';
}

}  // namespace

std::u16string GetConnectionUser(IHostWorkspace* workspace) {
  return std::u16string(ConnectionProperty(workspace, u"USER").Text());
}

std::u16string GetConnectionDatabase(IHostWorkspace* workspace) {
  return std::u16string(ConnectionProperty(workspace, u"DATABASE").Text());
}

QualifiedName ParseQualifiedTableName(IHostWorkspace* workspace, std::u16string_view name,
                                      bool fillDefaults) {
  QualifiedName parts;
  // An empty name stays empty in all parts, even with `fillDefaults`.
  if (name.empty()) return parts;
  if (const com::Ref<IHostSqlSyntax> syntax = com::Query<IHostSqlSyntax>(workspace)) {
    com::String database, owner, table;
    syntax->ParseTableName(com::String(name).get(), database.Out(), owner.Out(), table.Out());
    parts = {database.str(), owner.str(), table.str()};
  } else {
    // Filled from the right, since the name is always there and the database is the first to be
    // left out. "gis.ann.Roads" gives Roads, then ann, then gis; "Roads" ends after the first
    // round.
    std::u16string* const places[] = {&parts.name, &parts.owner, &parts.database};
    for (std::u16string* place : places) {
      const std::size_t dot = name.find_last_of(u'.');
      // A dot in first place has nothing before it, so it doesn't separate: ".Roads" is taken
      // whole.
      const bool last = dot == name.npos || dot == 0;
      *place = last ? name : name.substr(dot + 1);
      if (last) break;
      name = name.substr(0, dot);
    }
  }
  if (fillDefaults && IsRemoteWorkspace(workspace)) {
    // The owner comes first, because the connection's database is added only when an owner is
    // known. Otherwise "Roads" could become a name with a database but no owner.
    if (parts.owner.empty()) parts.owner = GetConnectionUser(workspace);
    if (!parts.owner.empty() && parts.database.empty()) parts.database = GetConnectionDatabase(workspace);
  }
  return parts;
}

std::u16string QualifyTableName(IHostWorkspace* workspace, const QualifiedName& name, bool fillDefaults) {
  // Elsewhere than on a server, database and owner are dropped, even when `name` has them.
  if (!IsRemoteWorkspace(workspace)) return name.name;
  // Defaults go into a copy, and by the same order as in ParseQualifiedTableName: owner, then
  // database.
  QualifiedName full = name;
  if (fillDefaults) {
    if (full.owner.empty()) full.owner = GetConnectionUser(workspace);
    if (!full.owner.empty() && full.database.empty()) full.database = GetConnectionDatabase(workspace);
  }
  return Qualify(workspace, full.database, full.owner, full.name);
}

bool NamesEqual(std::u16string_view a, std::u16string_view b, bool caseSensitive) {
  return caseSensitive ? a == b : os::EqualNoCase(a, b);
}

bool IsValidTableName(IHostWorkspace* workspace, std::u16string_view name) {
  // The length counts UTF-16 units. Refusing empty names here is also what allows front() below.
  if (name.empty() || name.size() > 128) return false;
  const com::Ref<IHostSqlSyntax> syntax = com::Query<IHostSqlSyntax>(workspace);
  // Without rules from the database, only the length limits the name.
  if (!syntax) return true;
  com::String invalid, invalidFirst;
  syntax->get_InvalidCharacters(invalid.Out());
  syntax->get_InvalidStartingCharacters(invalidFirst.Out());
  // The first set is refused anywhere, the second only at the start: if it held digits, "2001a"
  // would be refused and "a2001" accepted.
  return name.find_first_of(invalid) == name.npos && invalidFirst.view().find(name.front()) == name.npos;
}

std::u16string GetSystemTablePrefix(IHostWorkspace* workspace) {
  if (!IsRemoteWorkspace(workspace)) return std::u16string(kSystemPrefix);
  // Some connections name their database only once.
  static std::u16string lastDatabase = u"xdb";
  // `lastDatabase` outlives the call and is shared by all workspaces. A connection whose DATABASE
  // is an empty string gets the name seen last, or "xdb" when none was seen before.
  const com::Variant database = ConnectionProperty(workspace, u"DATABASE");
  if (!database.Text().empty()) lastDatabase = database.Text();
  // When DATABASE isn't a string at all, the prefix gets no database, whatever is remembered.
  return Qualify(workspace, database.vt == VT_BSTR ? lastDatabase : std::u16string(), u"xdb", kSystemPrefix);
}

std::u16string GetDatasetTablePrefix(IHostWorkspace* workspace, std::u16string_view database,
                                     std::u16string_view owner, int32_t datasetID) {
  const std::u16string prefix = ObjectTablePrefix(datasetID);
  // The prefix is qualified as if it were a table name, so that a table's own name can simply be
  // appended: dataset 12 of ann in gis gives "gis.ann.SDB_12_" when joined with dots.
  return IsRemoteWorkspace(workspace) ? Qualify(workspace, database, owner, prefix) : prefix;
}

std::u16string FormatWorkspaceMessage(IUnknown* workspace, int textID) {
  int32_t type = -1;
  com::Ref<IHostWorkspaceFactory> factory;
  // An open workspace is tried first, then the name of one. An object that is neither gives an
  // empty text, without the resource string.
  if (const com::Ref<IHostWorkspace> open = com::Query<IHostWorkspace>(workspace)) {
    type = IsRemoteWorkspace(open) ? hostServerWorkspace : hostLocalWorkspace;
    open->get_WorkspaceFactory(factory.Out());
  } else if (const com::Ref<IHostWorkspaceName> name = com::Query<IHostWorkspaceName>(workspace)) {
    name->get_Type(&type);
    name->get_WorkspaceFactory(factory.Out());
  } else {
    return {};
  }
  std::u16string text;
  // Servers get a fixed word, so their factory isn't asked. For the others the factory describes
  // the workspace, and without a factory the resource text stands alone.
  if (type == hostServerWorkspace) {
    text = u"XDB ";
  } else if (factory) {
    com::String description;
    factory->get_WorkspaceDescription(VARIANT_FALSE, description.Out());
    text = description.str() + u' ';
  }
  return text.append(os::ModuleResources().String(textID));
}

// ---- survey datasets that aren't open

HRESULT OpenWorkspaceSystemTable(IHostWorkspace* workspace, int32_t Table, com::Ref<IHostTable>* hostTable) {
  // Every failure to open counts as an absent table. Callers learn nothing from the S_OK and must
  // look at the table itself.
  if (FAILED(OpenSystemTable(workspace, GetSystemTablePrefix(workspace), Table, hostTable)))
    hostTable->Reset();
  return S_OK;
}

namespace {

// The prefix of a recorded dataset's tables; empty: there is none of that name.
HRESULT FindDatasetPrefix(IHostWorkspace* workspace, std::u16string_view datasetName,
                          std::u16string* prefix) {
  prefix->clear();
  // Without defaults, the name is looked up as given: one without an owner finds only a dataset
  // recorded without an owner.
  const QualifiedName name = ParseQualifiedTableName(workspace, datasetName, false);
  com::Ref<IHostRow> row;
  RETURN_IF_FAILED(FindSurveyDatasetRow(workspace, name, &row));
  int32_t id = 0;
  // A row whose ID can't be read is treated like no row, and the prefix stays empty.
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
  // An unknown dataset is S_OK with a null table, but once the dataset is known, a failure to open
  // its table is passed on. Callers therefore check both.
  return prefix.empty() ? S_OK : OpenSystemTable(workspace, prefix, Table, hostTable);
}

HRESULT GetDatasetTableName(IHostWorkspace* workspace, std::u16string_view datasetName, int32_t Table,
                            std::u16string* name) {
  // `name` first receives the prefix and is then completed in place, so it stays empty for an
  // unknown dataset.
  RETURN_IF_FAILED(FindDatasetPrefix(workspace, datasetName, name));
  if (!name->empty()) name->append(SystemTable(Table).name);
  return S_OK;
}

bool DatasetTablesExist(IHostWorkspace* workspace, std::u16string_view database, std::u16string_view owner,
                        int32_t datasetID) {
  com::Ref<IHostTable> hostTable;
  // One table stands for the whole set: when it opens, the dataset's tables are taken to exist,
  // and any failure to open it reads as no.
  return SUCCEEDED(OpenSystemTable(workspace, GetDatasetTablePrefix(workspace, database, owner, datasetID),
                                   table::SM2SP, &hostTable));
}

HRESULT FindSurveyDatasetRow(IHostWorkspace* workspace, const QualifiedName& name, com::Ref<IHostRow>* row) {
  row->Reset();
  com::Ref<IHostTable> datasets;
  RETURN_IF_FAILED(OpenWorkspaceSystemTable(workspace, table::SurveyDatasets, &datasets));
  // A workspace without this table has no recorded datasets, which is an answer and not an error.
  if (!datasets) return S_OK;

  // Compared here, since not every database knows the case of all letters.
  VARIANT_BOOL caseSensitive = VARIANT_FALSE;
  // Case is ignored unless the database says that its identifiers depend on it.
  if (const com::Ref<IHostSqlSyntax> syntax = com::Query<IHostSqlSyntax>(workspace))
    syntax->get_IdentifierCase(&caseSensitive);
  com::Ref<IHostCursor> cursor;
  // Takes all rows, as the comparison happens below, and doesn't recycle them, because the
  // matching one is handed to the caller.
  RETURN_IF_FAILED(SearchRowsWhere(datasets, {}, false, &cursor));
  for (com::Ref<IHostRow> candidate; cursor->NextRow(candidate.Out()) == S_OK && candidate;) {
    QualifiedName found;
    RETURN_IF_FAILED(ReadText(candidate, SurveyDatasetsField::Name, &found.name));
    RETURN_IF_FAILED(ReadText(candidate, SurveyDatasetsField::Owner, &found.owner));
    RETURN_IF_FAILED(ReadText(candidate, SurveyDatasetsField::DBName, &found.database));
    // All three parts have to agree, so datasets of the same name under different owners stay
    // distinct.
    if (NamesEqual(found.name, name.name, caseSensitive) &&
        NamesEqual(found.owner, name.owner, caseSensitive) &&
        NamesEqual(found.database, name.database, caseSensitive)) {
      *row = candidate;
      return S_OK;
    }
  }
  return S_OK;
}

HRESULT ReadReleaseInfo(IHostWorkspace* workspace, int32_t datasetID, Release* release) {
  if (!workspace) return E_INVALIDARG;
  *release = Release();
  com::Ref<IHostTable> datasets, hostTable;
  RETURN_IF_FAILED(OpenWorkspaceSystemTable(workspace, table::SurveyDatasets, &datasets));
  com::Ref<IHostRow> row;
  // Only the first field number is kept. Minor and bugfix are read from the two fields after it,
  // so these three must stay next to each other, in this order, in both tables.
  int32_t major = SurveyDatasetsField::Major;
  // IDs from 0 up ask for a dataset, and then its row must exist. Negative ones ask for the
  // workspace.
  if (datasetID >= 0) {
    if (!datasets) return E_FAIL;
    RETURN_IF_FAILED(FindFirstRowWhere(datasets, sql::Equals(u"ID", datasetID), &row));
    if (!row) return E_FAIL;
  } else {
    // A workspace without system tables reports the default, 1.1.0, and so counts as current. The
    // same holds below when the release table has no row.
    if (!datasets) return S_OK;
    RETURN_IF_FAILED(OpenWorkspaceSystemTable(workspace, table::ReleaseInfo, &hostTable));
    if (!hostTable) return E_FAIL;
    RETURN_IF_FAILED(FindFirstRowWhere(hostTable, {}, &row));
    if (!row) return S_OK;
    major = ReleaseInfoField::Major;
  }
  // Read into a local first, so that *release keeps the default if one of the three numbers can't
  // be read or is negative.
  Release read;
  RETURN_IF_FAILED(ReadInteger(row, major, &read.major));
  RETURN_IF_FAILED(ReadInteger(row, major + 1, &read.minor));
  RETURN_IF_FAILED(ReadInteger(row, major + 2, &read.bugfix));
  if (read.major < 0 || read.minor < 0 || read.bugfix < 0) return E_UNEXPECTED;
  *release = read;
  return S_OK;
}

HRESULT IsCurrentRelease(IHostWorkspace* workspace, int32_t datasetID, bool* current) {
  *current = false;
  if (!workspace) return E_POINTER;
  Release release;
  // Only an exact match counts: with 1.1.0 as the default, both 1.0.0 and 1.2.0 give false.
  RETURN_IF_FAILED(ReadReleaseInfo(workspace, datasetID, &release));
  *current = release == Release();
  return S_OK;
}

// ---- surveys

HRESULT SurveyIDIn(ISurveyDataset* dataset, ISurvey* survey, int32_t* id) {
  com::Ref<ISurveyDataset> itsDataset;
  RETURN_IF_FAILED(survey->get_SurveyDataset(itsDataset.Out()));
  // The identity of the interface pointers decides, not the names or contents of the datasets.
  return itsDataset.get() == dataset ? survey->get_ID(id) : E_INVALIDARG;
}

// ---- folders

std::vector<std::u16string_view> Tokens(std::u16string_view text, char16_t separator) {
  std::vector<std::u16string_view> tokens;
  while (!text.empty()) {
    const std::size_t end = std::min(text.find(separator), text.size());
    const std::u16string_view token = os::Trim(text.substr(0, end));
    if (!token.empty()) tokens.push_back(token);
    text.remove_prefix(std::min(end + 1, text.size()));
  }
  return tokens;
}

HRESULT GetFolderPath(ISurveyFolder* folder, std::u16string* path) {
  path->clear();
  // Climbs until a folder has no parent, which is why names are put in front and each gets its own
  // backslash. After a failure `path` may hold only the lower part.
  for (com::Ref<ISurveyFolder> level(folder); level;) {
    com::String name;
    RETURN_IF_FAILED(level->GetName(name.Out()));
    path->insert(0, u'\\' + name.str());
    com::Ref<ISurveyFolder> parent;
    RETURN_IF_FAILED(level->get_ParentFolder(parent.Out()));
    level = std::move(parent);
  }
  return S_OK;
}

HRESULT ResolveFolderPath(IUnknown* container, std::u16string_view path, com::Ref<ISurveyFolder>* folder) {
  folder->Reset();
  com::Ref<ISurveyFolderContainer> level = com::Query<ISurveyFolderContainer>(container);
  if (!level) return E_INVALIDARG;
  // Each folder found is the container for the next name. After a failure further down, `folder`
  // may hold the last level reached, so the result has to be checked before it is used.
  for (const std::u16string_view name : Tokens(path, u'\\')) {
    com::Ref<ISurveyFolder> found;
    RETURN_IF_FAILED(level->get_SurveyFolderByName(com::String(name).get(), found.Out()));
    level = found.As<ISurveyFolderContainer>();
    if (!level) return E_INVALIDARG;
    *folder = std::move(found);
  }
  return S_OK;
}

HRESULT SearchByFolderPath(IHostWorkspace* workspace, std::u16string_view datasetName,
                           std::u16string_view path, bool surveys, bool includeDeleted,
                           com::Ref<IHostCursor>* cursor) {
  com::Ref<IHostTable> folders, hostTable;
  RETURN_IF_FAILED(OpenDatasetSystemTable(workspace, datasetName, table::SurveyFolders, &folders));
  if (!folders) return E_FAIL;
  const std::vector<std::u16string_view> names = Tokens(path, u'\\');
  // The root isn't a folder with a row, so a path without names is refused instead of listing the
  // top level.
  if (names.empty()) return E_INVALIDARG;
  int32_t parent = -1;
  for (const std::u16string_view name : names) {
    com::Ref<IHostCursor> children;
    // Recycling is fine here, as each row is read and left before the next one is fetched.
    RETURN_IF_FAILED(SearchRowsWhere(folders, sql::Equals(u"PFID", parent), true, &children));
    int32_t found = -1;
    // `found` is tested first, so no further row is fetched after a match. This needs folder IDs
    // of 0 or more, since a negative one means not found.
    for (com::Ref<IHostRow> row; found < 0 && children->NextRow(row.Out()) == S_OK && row;) {
      std::u16string folderName;
      RETURN_IF_FAILED(ReadText(row, voskSurveyFolderSFName, &folderName));
      // Names are compared here and not in the condition, and without regard to case: "north"
      // finds "North".
      if (NamesEqual(folderName, name)) RETURN_IF_FAILED(ReadInteger(row, voskSurveyFolderSFID, &found));
    }
    if (found < 0) return E_INVALIDARG;
    // The ID becomes the parent for the next name. After the last name it is the folder whose
    // contents are searched.
    parent = found;
  }
  if (!surveys) return SearchRowsWhere(folders, sql::Equals(u"PFID", parent), false, cursor);
  RETURN_IF_FAILED(OpenDatasetSystemTable(workspace, datasetName, table::Surveys, &hostTable));
  if (!hostTable) return E_FAIL;
  std::u16string where = sql::Equals(u"SDB_PFID", parent);
  // Surveys marked as deleted keep their rows, so they have to be excluded by condition unless the
  // caller wants them.
  if (!includeDeleted) where = sql::And(where, sql::Equals(u"SDB_IsDeleted", 0));
  return SearchRowsWhere(hostTable, where, false, cursor);
}

HRESULT ReportComError(HRESULT result, const CLSID& clsid, const IID& iid) {
  const int text = result == E_NOTIMPL       ? IDS_NOT_IMPLEMENTED
                   : result == E_NOINTERFACE ? IDS_NO_INTERFACE
                   : result == E_POINTER     ? IDS_INVALID_POINTER
                   : result == E_OUTOFMEMORY ? IDS_OUT_OF_MEMORY
                   : result == E_INVALIDARG  ? IDS_INVALID_ARGUMENT
                                             : IDS_UNEXPECTED;
  com::Ref<IErrorInfo> cause;
  // An error object is consulted only for codes outside the five above, so a pending description
  // can't replace their fixed texts.
  if (text == IDS_UNEXPECTED && com::GetErrorInfo(&cause) == S_OK) {
    const std::u16string description = common::DescribeErrorInfo(cause);
    if (!description.empty()) return common::ReportErrorTextWithProgID(result, clsid, iid, description);
  }
  return common::ReportErrorWithProgID(result, clsid, iid, text);
}

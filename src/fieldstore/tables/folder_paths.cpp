/*
 * Translates between survey folders and backslash paths, and checks that a survey belongs to a
 * dataset. Paths are built by walking up the parents and resolved by walking down one name at a
 * time, either through folder objects or directly through rows of the system tables. Both ways
 * down split the path with the same function, so they agree on what a name is.
 */
#include "fieldstore/tables/folder_paths.h"

#include <algorithm>

#include "common/sql.h"
#include "fieldstore/tables/closed_datasets.h"
#include "fieldstore/tables/rows.h"
#include "fieldstore/tables/system_tables.h"
#include "fieldstore/tables/table_names.h"
#include "os/text.h"

namespace fieldstore {

std::vector<std::u16string_view> Tokens(std::u16string_view text, char16_t separator) {
  std::vector<std::u16string_view> tokens;
  while (!text.empty()) {
    // Without a further separator find gives npos, which is cut to the length so that the rest
    // becomes the last token.
    const std::size_t end = std::min(text.find(separator), text.size());
    const std::u16string_view token = text.substr(0, end);
    const std::u16string_view name = separator == u',' ? os::Trim(token) : token;
    if (!name.empty()) tokens.push_back(name);
    // Skips the separator too, but never past the end: "2001" has end 4 and size 4, so 4 and not 5
    // characters go.
    text.remove_prefix(std::min(end + 1, text.size()));
  }
  return tokens;
}

HRESULT GetFolderPath(ISurveyFolder* folder, std::u16string* path) {
  path->clear();
  // Goes from the folder to the root, putting each name in front: "\2001", then "\North\2001". A
  // null folder gives an empty path.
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
  for (const std::u16string_view name : Tokens(path, u'\\')) {
    com::Ref<ISurveyFolder> found;
    RETURN_IF_FAILED(level->get_SurveyFolderByName(com::String(name).get(), found.Out()));
    // Must come before the move below, which empties `found`. A path without names never enters
    // the loop and gives S_OK with a null folder.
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
  if (names.empty()) return E_INVALIDARG;
  // Top folders have the parent -1. If North has ID 3 and 2001 has ID 8, "\North\2001" looks for
  // North under -1, then for 2001 under 3, and ends with 8.
  int32_t parent = -1;
  for (const std::u16string_view name : names) {
    com::Ref<IHostRow> row;
    RETURN_IF_FAILED(
        FindFirstRowWhere(folders, sql::And(sql::Equals(u"PFID", parent), sql::Equals(u"Name", name)), &row));
    if (!row) return E_INVALIDARG;
    RETURN_IF_FAILED(ReadInteger(row, voskSurveyFolderSFID, &parent));
  }
  if (!surveys) return SearchRowsWhere(folders, sql::Equals(u"PFID", parent), false, cursor);
  RETURN_IF_FAILED(OpenDatasetSystemTable(workspace, datasetName, table::Surveys, &hostTable));
  if (!hostTable) return E_FAIL;
  std::u16string where = sql::Equals(u"SDB_PFID", parent);
  if (!includeDeleted) where = sql::And(where, sql::Equals(u"SDB_IsDeleted", 0));
  return SearchRowsWhere(hostTable, where, false, cursor);
}

HRESULT SurveyIDIn(ISurveyDataset* dataset, ISurvey* survey, int32_t* id) {
  com::Ref<ISurveyDataset> itsDataset;
  RETURN_IF_FAILED(survey->get_SurveyDataset(itsDataset.Out()));
  // Compares interface pointers, so `dataset` must be the very pointer that the survey returns.
  return itsDataset.get() == dataset ? survey->get_ID(id) : E_INVALIDARG;
}

}  // namespace fieldstore

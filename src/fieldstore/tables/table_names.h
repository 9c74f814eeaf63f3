// Names of tables. Only server workspaces have databases and owners in their names.
#pragma once

#include <string>
#include <string_view>

#include "fieldstore/internal.h"

namespace fieldstore {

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

}  // namespace fieldstore

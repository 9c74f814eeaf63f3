/*
 * Takes table names apart, puts them together and builds the prefixes of system and dataset
 * tables. Whether a workspace is a server's decides nearly everything: local names stay bare,
 * while server names get a database and owner, filled in from the connection on request. The
 * workspace's own SQL syntax does the splitting and joining if it offers one, and simple rules for
 * dots take over otherwise. The last function puts the kind of workspace in front of a message.
 */
#include "fieldstore/tables/table_names.h"

#include "com/variant.h"
#include "common/sql.h"
#include "fieldstore/tables/system_tables.h"
#include "os/resources.h"
#include "os/text.h"

namespace fieldstore {

// A null workspace, or one that can't tell its type, counts as local.
bool IsRemoteWorkspace(IHostWorkspace* workspace) {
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

// Falls back to joining with dots if there is no syntax object or it fails. Empty parts leave no
// stray dot: owner "own" and name "T" without a database give "own.T".
std::u16string Qualify(IHostWorkspace* workspace, std::u16string_view database, std::u16string_view owner,
                       std::u16string_view name) {
  if (const com::Ref<IHostSqlSyntax> syntax = com::Query<IHostSqlSyntax>(workspace)) {
    com::String full;
    if (SUCCEEDED(syntax->QualifyTableName(com::String(database).get(), com::String(owner).get(),
                                           com::String(name).get(), full.Out()))) {
      return full.str();
    }
  }
  std::u16string full;
  for (const std::u16string_view part : {database, owner}) {
    if (!part.empty()) full.append(part).append(u".");
  }
  return full.append(name);
}

// Dataset 12 gives "SDB_12_". The closing underscore keeps the tables of dataset 1 apart from
// those of dataset 12.
std::u16string ObjectTablePrefix(int32_t datasetID) {
  return std::u16string(kSystemPrefix) + sql::Number(datasetID) + u'_';
}

}  // namespace

std::u16string GetConnectionUser(IHostWorkspace* workspace) {
  return std::u16string(ConnectionProperty(workspace, u"USER").Text());
}

std::u16string GetConnectionDatabase(IHostWorkspace* workspace) {
  return std::u16string(ConnectionProperty(workspace, u"DATABASE").Text());
}

// An empty name gives three empty parts, even with `fillDefaults`.
QualifiedName ParseQualifiedTableName(IHostWorkspace* workspace, std::u16string_view name,
                                      bool fillDefaults) {
  QualifiedName parts;
  if (name.empty()) return parts;
  if (const com::Ref<IHostSqlSyntax> syntax = com::Query<IHostSqlSyntax>(workspace)) {
    com::String database, owner, table;
    syntax->ParseTableName(com::String(name).get(), database.Out(), owner.Out(), table.Out());
    parts = {database.str(), owner.str(), table.str()};
  } else {
    // Reads from the right, as the name is the part that is always there: "db.own.T" fills name,
    // owner and database in turn, "own.T" stops after the owner. A dot in first place doesn't
    // split, so ".T" stays whole.
    std::u16string* const places[] = {&parts.name, &parts.owner, &parts.database};
    for (std::u16string* place : places) {
      const std::size_t dot = name.find_last_of(u'.');
      const bool last = dot == name.npos || dot == 0;
      *place = last ? name : name.substr(dot + 1);
      if (last) break;
      name = name.substr(0, dot);
    }
  }
  if (fillDefaults && IsRemoteWorkspace(workspace)) {
    if (parts.owner.empty()) parts.owner = GetConnectionUser(workspace);
    // The database is filled in only once an owner is known, as a database without an owner would
    // make an incomplete name.
    if (!parts.owner.empty() && parts.database.empty()) parts.database = GetConnectionDatabase(workspace);
  }
  return parts;
}

// For local workspaces the database and owner in `name` are dropped, not joined.
std::u16string QualifyTableName(IHostWorkspace* workspace, const QualifiedName& name, bool fillDefaults) {
  if (!IsRemoteWorkspace(workspace)) return name.name;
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

// The limit is 128 characters. A workspace without SQL syntax accepts any name of 1 to 128.
// Otherwise one set of characters is barred everywhere and another only in first place; the empty
// test up front is what makes front() valid.
bool IsValidTableName(IHostWorkspace* workspace, std::u16string_view name) {
  if (name.empty() || name.size() > 128) return false;
  const com::Ref<IHostSqlSyntax> syntax = com::Query<IHostSqlSyntax>(workspace);
  if (!syntax) return true;
  com::String invalid, invalidFirst;
  syntax->get_InvalidCharacters(invalid.Out());
  syntax->get_InvalidStartingCharacters(invalidFirst.Out());
  return name.find_first_of(invalid) == name.npos && invalidFirst.view().find(name.front()) == name.npos;
}

std::u16string GetSystemTablePrefix(IHostWorkspace* workspace) {
  if (!IsRemoteWorkspace(workspace)) return std::u16string(kSystemPrefix);
  // Some connections name their database only once.
  static std::u16string lastDatabase = u"xdb";
  const com::Variant database = ConnectionProperty(workspace, u"DATABASE");
  if (!database.Text().empty()) lastDatabase = database.Text();
  // A database property that is an empty string takes the last name seen, or "xdb" before there
  // was one. A connection without the property gets no database part. The owner is "xdb" either
  // way.
  return Qualify(workspace, database.vt == VT_BSTR ? lastDatabase : std::u16string(), u"xdb", kSystemPrefix);
}

// Here the caller names the database and owner, unlike the fixed owner of GetSystemTablePrefix.
std::u16string GetDatasetTablePrefix(IHostWorkspace* workspace, std::u16string_view database,
                                     std::u16string_view owner, int32_t datasetID) {
  const std::u16string prefix = ObjectTablePrefix(datasetID);
  return IsRemoteWorkspace(workspace) ? Qualify(workspace, database, owner, prefix) : prefix;
}

// An open workspace is tried first, then a workspace name, which is asked for its type and factory
// directly. Anything else gives an empty string. Servers get the fixed "XDB "; others get their
// factory's description, or no prefix if there is no factory.
std::u16string FormatWorkspaceMessage(IUnknown* workspace, int textID) {
  int32_t type = -1;
  com::Ref<IHostWorkspaceFactory> factory;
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
  if (type == hostServerWorkspace) {
    text = u"XDB ";
  } else if (factory) {
    com::String description;
    factory->get_WorkspaceDescription(VARIANT_FALSE, description.Out());
    text = description.str() + u' ';
  }
  return text.append(os::Text(textID));
}

}  // namespace fieldstore

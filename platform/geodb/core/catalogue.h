// The tables of a workspace file, and the system tables that describe them:
//
//   geodb_info     name, value                      format, database's name, saves
//   geodb_tables   id, revision, name, alias, ...   one row for each table
//                  direct                           1: not in edit sessions; 2: private to each process
//   geodb_fields   table_id, position, name, ...
//   geodb_domains  id, name, ...                    with geodb_codes
//
// A field is a column of its name, an object ID the primary key. Hidden columns begin with "_". A table
// without an object ID has the hidden key _id. Indexes are named "<table id>.<name>", since a file has one
// space of names for them. Numbers grow with AUTOINCREMENT and are never given twice.
#pragma once

#include <map>
#include <set>

#include "geodb/core/schema.h"
#include "geodb/core/sqlite.h"

namespace geodb {

using Table = std::shared_ptr<TableInfo>;  // one for each table, kept up to date in place

class GEODB_EXPORT Catalogue {
 public:
  explicit Catalogue(Connection& connection) : connection_(connection) {}
  static void CreateTables(Connection& connection);

  Table Find(std::string_view name) const;  // null when there is none
  Table Find(int64_t id) const;
  std::vector<std::pair<std::string, bool>> Names() const;  // with "has shapes", in order of creation
  void Refresh() const;                                     // what other processes changed
  void Refresh(const TableInfo& table) const;               // fails when it is gone
  void Reload();                                            // after changes were taken back

  int64_t HighestId() const { return open_.empty() ? 0 : open_.rbegin()->first; }  // of those known here

  Table Create(const TableInfo& table);  // id, revision and dropped are given
  void Drop(TableInfo& table);
  void Rename(TableInfo& table, const std::string& name);
  void PutAlias(TableInfo& table, const std::string& alias);
  void PutRegistered(TableInfo& table, bool registered);
  void AddField(TableInfo& table, const FieldInfo& field);
  void DropField(TableInfo& table, const std::string& field);
  void PutField(TableInfo& table, int position, const std::string& alias, const std::string& domain);

  std::vector<IndexInfo> Indexes(const TableInfo& table) const;
  void AddIndex(const TableInfo& table, const IndexInfo& index);
  void DropIndex(const TableInfo& table, const std::string& name);

  std::vector<DomainInfo> Domains() const;
  std::optional<DomainInfo> Domain(const std::string& name) const;
  int AddDomain(const DomainInfo& domain);

 private:
  void Read(TableInfo& table) const;
  void MakePrivate(const TableInfo& table) const;
  void DropPrivate(const TableInfo& table);
  void Store(TableInfo& table);  // the description, with a new revision
  template <class Body>
  void Change(TableInfo& table, Body change);  // stores it after the change, or leaves all as it was
  Connection& connection_;
  mutable std::map<int64_t, std::weak_ptr<TableInfo>> open_;
  mutable std::set<int64_t> private_;  // tables whose temporary part was made
};

// What a field has where no value is given, as SQL; "": null.
std::string DefaultText(const FieldInfo& field);
// "name" type and rules, as a column of CREATE TABLE.
std::string ColumnText(const FieldInfo& field);
// All columns but the key, each with a comma in front; without `rules` they take any value.
std::string ColumnTexts(const TableInfo& table, bool rules);

}  // namespace geodb

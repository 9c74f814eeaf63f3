// What an edit step has changed, row by row. A running session keeps that to be able to undo it: see
// geodb/core/session.h.
#pragma once

#include <map>
#include <string>
#include <vector>

#include "geodb/workspace.h"

namespace program {

using Row = std::map<std::string, geodb::Value>;  // by column; empty: there is none

inline int64_t Number(const Row& row, const std::string& column) {
  const auto found = row.find(column);
  const int64_t* number = found == row.end() ? nullptr : std::get_if<int64_t>(&found->second);
  return number ? *number : -1;
}

struct ChangedRow {
  std::string table;
  int64_t id;
  Row before, after;
};

class StepLog {
 public:
  explicit StepLog(const com::Ref<IHostWorkspace>& workspace)
      : database_(workspace.As<geodb::IWorkspaceInside>()->Self()->database()) {}

  // By the last step, while no operation is open. What is written into the file at once isn't logged.
  std::vector<ChangedRow> Changes() const {
    std::vector<ChangedRow> changes;
    for (const auto& [name, hasShapes] : database_.catalogue().Names()) {
      const geodb::Table table = database_.catalogue().Find(name);
      if (table && database_.session().Covers(table->id)) Add(*table, &changes);
    }
    return changes;
  }
  // A short sign for all that differs from the file, while no operation is open.
  std::size_t Edits() const {
    std::size_t sum = 0;
    for (const auto& [name, hasShapes] : database_.catalogue().Names()) {
      const geodb::Table table = database_.catalogue().Find(name);
      if (!table || !database_.session().Covers(table->id)) continue;
      const std::string edits = "geodb_edit_" + std::to_string(table->id), key = InQuotes(table->key);
      constexpr const char* kDeleted = "\"$state\" = 3";
      for (const Row& row : Read(*table, edits, "\"$state\" < 3 ORDER BY " + key)) Add(row, &sum);
      for (const Row& row : Read(*table, edits, kDeleted + (" ORDER BY " + key)))
        Add({{name, row.at(table->key)}}, &sum);
    }
    return sum;
  }
  std::size_t Steps() const { return database_.session().undoCount(); }
  bool IsInStep() const { return database_.session().inOperation(); }

  // As the session sees them.
  std::vector<Row> Rows(const std::string& table, const std::string& where = "1") const {
    const geodb::Table found = database_.catalogue().Find(table);
    return found ? Read(*found, InQuotes(found->name), where) : std::vector<Row>();
  }
  // Whose name ends so. On a server its database and owner stand in front.
  std::string TableLike(const std::string& end) const {
    for (const auto& [name, hasShapes] : database_.catalogue().Names()) {
      if (name.ends_with(end)) return name;
    }
    return {};
  }

 private:
  static void Add(const Row& row, std::size_t* sum) {
    const auto add = [&](const auto& value) {
      *sum = *sum * 1099511628211u + std::hash<std::decay_t<decltype(value)>>()(value);
    };
    for (const auto& [column, value] : row) {
      const geodb::Blob* blob = std::get_if<geodb::Blob>(&value);
      add(column);
      blob ? add(std::string(reinterpret_cast<const char*>((*blob)->data()), (*blob)->size())) : add(value);
    }
  }
  static std::string InQuotes(const std::string& name) { return '"' + name + '"'; }

  void Add(const geodb::TableInfo& table, std::vector<ChangedRow>* changes) const {
    enum { kNotEdited, kNew, kChanged };  // before, in the session; all others were deleted
    const std::string key = InQuotes(table.key), id = std::to_string(table.id);
    const std::string inStep = "\"$operation\" = geodb_operation()";
    geodb::Statement rows(database_.connection(),
                          "SELECT " + key + ", \"$state\" FROM geodb_log_" + id + " WHERE " + inStep);
    while (rows.Step()) {
      const int64_t number = rows.Integer(0), state = rows.Integer(1);
      const std::string itself = key + " = " + std::to_string(number);
      std::vector<Row> before, after = Read(table, InQuotes(table.name), itself);
      if (state == kNotEdited) before = Read(table, "geodb_base_" + id, itself);
      if (state == kNew || state == kChanged)
        before = Read(table, "geodb_log_" + id, itself + " AND " + inStep);
      if (before.empty() && after.empty()) continue;
      before.resize(1);
      after.resize(1);
      changes->push_back({table.name, number, before[0], after[0]});
    }
  }
  std::vector<Row> Read(const geodb::TableInfo& table, const std::string& source,
                        const std::string& where) const {
    std::vector<Row> found;
    std::string columns = InQuotes(table.key);
    for (const std::string& column : table.columns) columns += ", " + InQuotes(column);
    geodb::Statement rows(database_.connection(),
                          "SELECT " + columns + " FROM " + source + " WHERE " + where);
    while (rows.Step()) {
      Row& row = found.emplace_back(Row{{table.key, rows.At(0)}});
      for (std::size_t i = 0; i < table.columns.size(); ++i)
        row[table.columns[i]] = rows.At(static_cast<int>(i) + 1);
    }
    return found;
  }

  geodb::Database& database_;
};

}  // namespace program

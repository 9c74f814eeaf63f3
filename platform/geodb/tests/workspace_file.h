// A workspace file of a test's own, and short ways to look into one.
#pragma once

#include <gtest/gtest.h>

#include <filesystem>
#include <string>
#include <utility>

#include "geodb/core/search.h"
#include "geodb/core/session.h"

namespace geodb {

class WorkspaceFile : public ::testing::Test {
 protected:
  WorkspaceFile() {
    std::string name = (std::filesystem::temp_directory_path() / "geodb-XXXXXX").string();
    folder = mkdtemp(name.data());
    path = folder + "/a workspace?.db";
  }
  ~WorkspaceFile() override {
    std::error_code ignored;
    std::filesystem::permissions(folder, std::filesystem::perms::owner_all, ignored);
    std::filesystem::remove_all(folder, ignored);
  }

  static TableInfo Points(const std::string& name) {
    TableInfo table;
    table.name = name;
    table.fields.resize(3);
    table.fields[0].name = "ID";
    table.fields[0].type = FieldType::kId;
    table.fields[1].name = "Name";
    table.fields[1].type = FieldType::kString;
    table.fields[2].name = "Height";
    table.fields[2].type = FieldType::kDouble;
    return table;
  }

  static int64_t Add(Database& database, const Table& table, const std::string& name, double height) {
    const Value values[] = {name, height};
    return database.Insert(*table, values);
  }

  // "1:a 3:b" for the rows that match.
  static std::string Rows(Database& database, const Table& table, const std::string& clause = "") {
    std::string text;
    RowSearch search(database, table, {0}, clause, nullptr);
    for (RowSearch::Row row; search.Next(&row);)
      text += (text.empty() ? "" : " ") + std::to_string(row.id) + ":" + std::get<std::string>(row.values[0]);
    return text;
  }

  // How many instructions of SQLite's machine `body` takes: a measure of growth that other programs don't
  // disturb.
  template <class Body>
  static int64_t Steps(Database& database, Body body) {
    int64_t steps = 0;
    sqlite3* const connection = database.connection().handle();
    const auto count = [](void* steps) {
      ++*static_cast<int64_t*>(steps);
      return 0;
    };
    sqlite3_progress_handler(connection, 1, count, &steps);
    body();
    sqlite3_progress_handler(connection, 0, nullptr, nullptr);
    return steps;
  }

  // Runs `body` with SQLite failing at one of its instructions; false: there are fewer. What has ended a
  // transaction doesn't fail any more.
  template <class Body>
  static bool FailAt(Database& database, int64_t instruction, Body body) {
    struct Failure {
      sqlite3* connection;
      int64_t left;
      int ended = sqlite3_get_autocommit(connection);
    } failure{database.connection().handle(), instruction};
    const auto fail = [](void* state) {
      Failure& failure = *static_cast<Failure*>(state);
      const int before = std::exchange(failure.ended, sqlite3_get_autocommit(failure.connection));
      return failure.ended <= before && --failure.left == 0 ? 1 : 0;
    };
    sqlite3_progress_handler(failure.connection, 1, fail, &failure);
    try {
      body();
    } catch (const DatabaseError&) {
    }
    sqlite3_progress_handler(failure.connection, 0, nullptr, nullptr);
    return failure.left <= 0;
  }

  std::string folder, path;
};

template <class Body>
Fault FaultOf(Body body) {
  try {
    body();
  } catch (const DatabaseError& error) {
    EXPECT_STRNE(error.what(), "");
    return error.fault();
  }
  ADD_FAILURE() << "nothing failed";
  return Fault::kFailed;
}

}  // namespace geodb

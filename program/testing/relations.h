// Whether all that a saved workspace names is there.
#pragma once

#include <sqlite3.h>

#include <string>
#include <vector>

#include "os/paths.h"

namespace program {

// The first column of what the file holds while nobody edits it.
inline std::vector<std::string> ReadColumn(const os::Path& file, const std::string& query) {
  std::vector<std::string> values;
  sqlite3* connection = nullptr;
  const auto add = [](void* to, int, char** columns, char**) {
    static_cast<std::vector<std::string>*>(to)->push_back(columns[0] ? columns[0] : "");
    return 0;
  };
  sqlite3_open_v2(file.Native().c_str(), &connection, SQLITE_OPEN_READONLY, nullptr);
  sqlite3_busy_timeout(connection, 10'000);
  if (sqlite3_exec(connection, query.c_str(), add, &values, nullptr) != SQLITE_OK)
    values = {query + ": " + sqlite3_errmsg(connection)};
  sqlite3_close(connection);
  return values;
}

// Each finds rows that no work may leave. [X] is a table of the dataset.
struct WrongRows {
  const char* what;
  const char* query;
};
inline constexpr WrongRows kWrongRows[] = {
    {"coordinates without a point",
     "SELECT SDB_OID FROM [_Coordinate] WHERE SDB_OID NOT IN (SELECT PartOID FROM [SP2CR])"},
    // A computation that has gone on to another point would never move the former one again.
    {"computed coordinates that are no results any more",
     "SELECT SDB_OID FROM [_Coordinate] WHERE SDB_CompuOID >= 0 AND NOT EXISTS (SELECT 1 FROM [SP2CR] its "
     "JOIN [CO2SP] made ON made.PartOID = its.CompOID AND made.PartCID = its.CompCID WHERE "
     "its.PartOID = SDB_OID AND "
     "made.CompOID = SDB_CompuOID AND made.CompCID = SDB_CompuCID AND made.PartRole > 1000)"},
    // Those with one current coordinate, in their own project.
    {"points that don't lie where their coordinate is",
     "SELECT p.SDB_OID FROM [_Point] p JOIN [SP2CR] r ON r.CompOID = p.SDB_OID AND r.PartActive AND "
     "r.PartRole < 3 JOIN [_Coordinate] c ON c.SDB_OID = r.PartOID AND c.SDB_SurveyID = p.SDB_SurveyID "
     "WHERE (SELECT count(*) FROM [SP2CR] WHERE CompOID = p.SDB_OID AND PartActive AND PartRole < 3) = 1 AND "
     "(abs(p.X - c.SDB_X) > 1e-6 OR abs(p.Y - c.SDB_Y) > 1e-6 OR (p.X IS NULL) <> (c.SDB_X IS NULL))"}};

// Relations to and of objects that are gone, coordinates that such computations have left, and those rows;
// empty: none.
inline std::string BrokenRelations(const os::Path& file) {
  // In a shared workspace the names of tables begin with its own and their owner's.
  const auto tableLike = [&](const std::string& end) {
    const auto found = ReadColumn(file, "SELECT name FROM sqlite_master WHERE name LIKE '%" + end + "'");
    return found.empty() ? std::string() : found[0];
  };
  const std::string classes = tableLike("SDB_SurveyClasses"), places = tableLike("SDB_1_SPID");
  if (places.empty()) return {};  // the dataset was deleted
  const std::string prefix = "\"" + places.substr(0, places.size() - 4);
  const auto ids = ReadColumn(file, "SELECT ID FROM \"" + classes + "\" ORDER BY ID");
  const auto names = ReadColumn(file, "SELECT Name FROM \"" + classes + "\" ORDER BY ID");
  std::string broken;
  for (std::size_t i = 0; i < ids.size(); ++i) {
    const std::string objects = " NOT IN (SELECT SDB_OID FROM " + prefix + "_" + names[i] + "\")";
    const auto look = [&](const std::string& table, const std::string& classID, const std::string& id) {
      const std::string query = "SELECT count(*) FROM " + prefix + table + "\" WHERE " + classID + " = " +
                                ids[i] + " AND " + id + objects;
      const std::string count = ReadColumn(file, query).at(0);
      if (count != "0") broken += query + ": " + count + "\n";
    };
    for (const char* table : {"SM2SP", "CM2SP", "CM2SM", "CO2SP", "CO2SM", "CO2CM", "SP2CR"}) {
      look(table, "CompCID", "CompOID");
      look(table, "PartCID", "PartOID");
    }
    look("SPID", "ClassID", "ObjectID");
    look("_Coordinate", "SDB_CompuCID", "SDB_CompuOID");
  }
  for (const WrongRows& wrong : kWrongRows) {
    std::string query;
    for (const char* c = wrong.query; *c; ++c)
      query += *c == '[' ? prefix : std::string(1, *c == ']' ? '"' : *c);
    const auto rows = ReadColumn(file, query);
    if (!rows.empty()) broken += std::string("There are ") + wrong.what + ": " + rows[0] + "\n";
  }
  return broken;
}

}  // namespace program

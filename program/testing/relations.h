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
  if (sqlite3_exec(connection, query.c_str(), add, &values, nullptr) != SQLITE_OK)
    values = {query + ": " + sqlite3_errmsg(connection)};
  sqlite3_close(connection);
  return values;
}

// Relations to and of objects that are gone, coordinates that such computations have left, and those without
// a point; empty: none.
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
  const std::string lost = "SELECT SDB_OID FROM " + prefix +
                           "_Coordinate\" WHERE SDB_OID NOT IN (SELECT PartOID FROM " + prefix + "SP2CR\")";
  for (const std::string& id : ReadColumn(file, lost)) broken += "Coordinate " + id + " has no point.\n";
  return broken;
}

}  // namespace program

// Workspaces that can't be read for a while, as on a network drive while somebody else saves.
#pragma once

#include <sqlite3.h>

#include <string_view>

namespace geodb::testing {

// Stands before anything that opens a workspace.
struct BusyDatabase {
  static inline bool busy = false;
  static inline int failAfter = 0;  // so many instructions of the database, once; 0: never
  BusyDatabase() { sqlite3_auto_extension(reinterpret_cast<void (*)()>(&Follow)); }
  ~BusyDatabase() { sqlite3_reset_auto_extension(); }
  static int Follow(sqlite3* connection, const char**, const void*) {
    const auto fails = [](void* connection) {
      const bool fails = busy || (failAfter > 0 && --failAfter == 0);
      return fails && !TakesBack(static_cast<sqlite3*>(connection)) ? 1 : 0;
    };
    sqlite3_progress_handler(connection, 1, fails, connection);
    return SQLITE_OK;
  }
  // SQLite can do so with a transaction at any time.
  static bool TakesBack(sqlite3* connection) {
    for (sqlite3_stmt* one = nullptr; (one = sqlite3_next_stmt(connection, one));) {
      const char* const sql = sqlite3_sql(one);  // none yet while it is being prepared
      if (sql && std::string_view(sql).starts_with("ROLLBACK")) return true;
    }
    return false;
  }
};

}  // namespace geodb::testing

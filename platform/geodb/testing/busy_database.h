// Workspaces that can't be read for a while, as on a network drive while somebody else saves.
#pragma once

#include <sqlite3.h>

namespace geodb::testing {

// Stands before anything that opens a workspace.
struct BusyDatabase {
  static inline bool busy = false;
  static inline int failAfter = 0;  // so many instructions of the database, once; 0: never
  BusyDatabase() { sqlite3_auto_extension(reinterpret_cast<void (*)()>(&Follow)); }
  ~BusyDatabase() { sqlite3_reset_auto_extension(); }
  static int Follow(sqlite3* connection, const char**, const void*) {
    sqlite3_progress_handler(
        connection, 1, [](void*) { return busy || (failAfter > 0 && --failAfter == 0) ? 1 : 0; }, nullptr);
    return SQLITE_OK;
  }
};

}  // namespace geodb::testing

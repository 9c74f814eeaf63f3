// What the objects of one open workspace share. It lives as long as any of them, so that tables outlive the
// workspace object, which must not be held by them: extensions keep tables, and the workspace keeps
// extensions.
#pragma once

#include <memory>
#include <unordered_map>
#include <vector>

#include "com/ref.h"
#include "geodb/core/session.h"

namespace geodb {

class DataTable;
class InsertCursor;
class Workspace;

struct WorkspaceState {
  std::string path;  // the real one
  std::string user;  // of a server workspace
  std::unique_ptr<Database> database;
  com::Borrowed<Workspace> workspace;                            // the live object, or null
  std::unordered_map<int64_t, com::Borrowed<DataTable>> tables;  // live objects by identifier
  std::vector<com::Borrowed<InsertCursor>> buffering;            // cursors with rows that aren't written yet

  void WriteBuffered();         // throws what the writing throws
  void DropBuffered(bool all);  // or only those of tables that take part in edit sessions
  void RowsChanged();           // behind the back of the live row objects
};
using StateRef = std::shared_ptr<WorkspaceState>;

}  // namespace geodb

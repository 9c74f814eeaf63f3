/*
 * Keeps the edits of a session in temporary tables until they are saved or discarded. Start opens
 * the session; Cover lays a temporary view over a table, whose triggers write to the edits and
 * note in a log, by operation, what was there before. Swap exchanges edits and log, which serves
 * undo, redo and abort. Save compares the file with the rows as first seen, writes the edits and
 * ends the session through End, as Discard does. Unregistered system tables of a shared workspace
 * are written to the file at once, with a log for the abort; their overlay is inverse.
 */
#include "geodb/core/session.h"

#include <algorithm>
#include <utility>

namespace geodb {
namespace {

// No table of people begins so.
std::string Name(const std::string& kind, int64_t table) {
  return "geodb_" + kind + "_" + std::to_string(table);
}

// "prefix"a", prefix"b"" for a list of columns.
std::string List(const std::vector<std::string>& columns, const std::string& prefix = "") {
  std::string list;
  for (const std::string& column : columns) list += (list.empty() ? "" : ", ") + prefix + Quoted(column);
  return list;
}

bool HasUniqueIndex(const Catalogue& catalogue, int64_t id) {
  const Table table = catalogue.Find(id);
  if (!table) return false;
  const std::vector<IndexInfo> indexes = catalogue.Indexes(*table);
  return std::any_of(indexes.begin(), indexes.end(), [](const IndexInfo& index) { return index.unique; });
}

// Names and lists of which the statements for one table are made.
struct Terms {
  explicit Terms(const TableInfo& table)
      : id(table.id),
        edit(Name("edit", id)),
        base(Name("base", id)),
        log(Name("log", id)),
        key(Quoted(table.key)),
        name(Quoted(table.name)),
        all(key + ", " + List(table.columns)),
        olds("OLD." + key + ", " + List(table.columns, "OLD.")) {}
  // Members are initialised in this order, so key has to stand before all and olds, which use it.
  // MakeTables, MakeLogTriggers and MakeView unpack them by position, so a change of the order has
  // to be made there too.
  int64_t id;
  std::string edit, base, log, key, name, all, olds;
};

// The edit table has one row for a touched row, with a state: 1 inserted, 2 changed, 3 deleted, 4
// inserted and deleted again. The base table keeps a changed or deleted row as the file had it.
// The log keeps what the edit table had before an operation, where 0 says that the row had no
// edit. An inverse table needs the log alone; there 0 says that the row didn't exist, and 1 that
// its old values follow.
void MakeTables(Database& database, const TableInfo& table, bool inverse) {
  Connection& connection = database.connection();
  const auto [id, edit, base, log, key, name, all, olds] = Terms(table);
  const std::string columns = ColumnTexts(table, false);
  if (!inverse) {
    connection.Run("CREATE TEMP TABLE " + edit + "(" + key + " INTEGER PRIMARY KEY" + columns +
                   ", \"$state\");" + "CREATE TEMP TABLE " + base + "(" + key + " INTEGER PRIMARY KEY" +
                   columns + ")");
    // These indexes serve searches in the edits and aren't unique themselves: UniqueChecks looks
    // at file and edits together.
    int count = 0;
    for (const IndexInfo& index : database.catalogue().Indexes(table)) {
      connection.Run("CREATE INDEX temp." + edit + "_" + std::to_string(++count) + " ON " + edit + "(" +
                     List(index.fields) + ")");
    }
  }
  // The unique index lets INSERT OR IGNORE keep the first entry of a row in an operation: however
  // often the row changes after that, the log tells how it was at the start.
  connection.Run("CREATE TEMP TABLE " + log + "(\"$operation\", " + key + columns + ", \"$state\");" +
                 "CREATE UNIQUE INDEX temp." + log + "_rows ON " + log + "(\"$operation\", " + key + ")");
}

// Logs what is written to the file's own table.
void MakeLogTriggers(Connection& connection, const TableInfo& table) {
  const auto [id, edit, base, log, key, name, all, olds] = Terms(table);
  const std::string begin = " ON main." + name +
                            " WHEN geodb_open_operation() > 0 BEGIN INSERT OR IGNORE INTO " + log +
                            "(\"$operation\", " + all + ", \"$state\") ";
  const std::string before = "VALUES (geodb_operation(), " + olds + ", 1); END";
  // A row that is inserted and then changed or deleted in one operation keeps its first entry, the
  // 0, so the abort removes it and doesn't bring it back.
  connection.Run("CREATE TEMP TRIGGER " + Name("insert", id) + " AFTER INSERT ON main." + name +
                 " WHEN geodb_open_operation() > 0 BEGIN INSERT OR IGNORE INTO " + log + "(\"$operation\", " +
                 key + ", \"$state\") VALUES (geodb_operation(), NEW." + key + ", 0); END");
  connection.Run("CREATE TEMP TRIGGER " + Name("update", id) + " AFTER UPDATE" + begin + before);
  connection.Run("CREATE TEMP TRIGGER " + Name("delete", id) + " AFTER DELETE" + begin + before);
}

// The database checks its unique indexes when the edits are saved; people want to know at once.
std::string UniqueChecks(const Catalogue& catalogue, const TableInfo& table) {
  const std::string key = Quoted(table.key), name = Quoted(table.name);
  std::string unique;
  for (const IndexInfo& index : catalogue.Indexes(table)) {
    if (!index.unique) continue;
    std::string same;
    // A null equals nothing here, so rows with nulls don't clash, just as in SQLite's own unique
    // indexes. IS NOT, below, leaves out the row itself when it is updated, and holds for every
    // stored row when an insert names no ID.
    for (const std::string& field : index.fields) same += " AND " + Quoted(field) + " = NEW." + Quoted(field);
    // The plain name finds the temporary view before the file's table, so the check sees edits and
    // saved rows together.
    unique += "SELECT RAISE(ABORT, '" + std::string(kDuplicateRow) + "') WHERE EXISTS (SELECT 1 FROM " +
              name + " WHERE " + key + " IS NOT NEW." + key + same + "); ";
  }
  return unique;
}

// The values of an inserted row. Columns that a statement doesn't name get what the table would give them.
std::string NewValues(const TableInfo& table) {
  std::string news;
  for (const std::string& column : table.columns) {
    const int field = table.Find(column);
    const FieldInfo* info = field < 0 ? nullptr : &table.fields[field];
    std::string value = "NEW." + Quoted(column);
    // A view has no defaults. A field that takes no null gets its default also when a statement
    // gives it a null outright; a nullable one stays null. The hidden columns of the extent have
    // no field and pass as they are.
    const std::string given = info && !info->nullable ? DefaultText(*info) : "";
    if (!given.empty()) value = "COALESCE(" + value + ", " + given + ")";
    news += ", " + value;
  }
  return news;
}

// Joins file and edits under the table's name, with triggers that write into the edits.
void MakeView(Database& database, const TableInfo& table) {
  Connection& connection = database.connection();
  const auto [id, edit, base, log, key, name, all, olds] = Terms(table);
  // SQLite looks for a plain name among the temporary ones first, so from now on this view stands
  // for the table, and the file's own needs the prefix main. A row with an edit is left out of the
  // file's half, and states 3 and 4 are left out of the other: a deleted row appears in neither.
  connection.Run("CREATE TEMP VIEW " + name + " AS SELECT " + all + " FROM main." + name + " WHERE " + key +
                 " NOT IN (SELECT " + key + " FROM temp." + edit + ") UNION ALL SELECT " + all +
                 " FROM temp." + edit + " WHERE \"$state\" < 3");

  const std::string unique = UniqueChecks(database.catalogue(), table);
  // geodb_last_id() names in the log the ID that geodb_id() gave just before, as NEW may have
  // none. The 0 makes an undo remove the row.
  connection.Run("CREATE TEMP TRIGGER " + Name("insert", id) + " INSTEAD OF INSERT ON " + name + " BEGIN " +
                 unique + "INSERT INTO " + edit + "(\"$state\", " + all + ") VALUES (1, geodb_id(" +
                 std::to_string(id) + ", NEW." + key + ")" + NewValues(table) + "); INSERT OR IGNORE INTO " +
                 log + "(\"$operation\", " + key +
                 ", \"$state\") VALUES (geodb_operation(), geodb_last_id(), 0); END");

  const std::string known = "EXISTS (SELECT 1 FROM " + edit + " WHERE " + key + " = OLD." + key + ")";
  // Runs before the edit is written, because the test for a known row asks whether there is one
  // yet. A row with an edit goes into the log as it stands; one without gets a 0 there, and its
  // values from the file go into base. They replace what base may still have from an edit that was
  // undone, since Swap leaves base alone.
  const std::string remember = "INSERT OR IGNORE INTO " + log + "(\"$operation\", " + all +
                               ", \"$state\") SELECT geodb_operation(), " + all + ", \"$state\" FROM " +
                               edit + " WHERE " + key + " = OLD." + key + "; INSERT OR IGNORE INTO " + log +
                               "(\"$operation\", " + key + ", \"$state\") SELECT geodb_operation(), OLD." +
                               key + ", 0 WHERE NOT " + known + "; INSERT OR REPLACE INTO " + base + "(" +
                               all + ") SELECT " + olds + " WHERE NOT " + known + "; ";
  const std::string state = "(SELECT \"$state\" FROM " + edit + " WHERE " + key + " = OLD." + key + ")";
  // An inserted row stays at 1 when it is changed, so it is still added at the save; a row of the
  // file gets 2. The key of OLD is written, so an update can't give a row another ID.
  connection.Run("CREATE TEMP TRIGGER " + Name("update", id) + " INSTEAD OF UPDATE ON " + name + " BEGIN " +
                 unique + remember + "INSERT OR REPLACE INTO " + edit + "(\"$state\", " + all +
                 ") VALUES (COALESCE(" + state + ", 2), OLD." + key + ", " + List(table.columns, "NEW.") +
                 "); END");
  // The edit of a deleted row keeps its key and state but no values; these are found in base or in
  // the log. An inserted row goes to 4, which the save passes over.
  connection.Run("CREATE TEMP TRIGGER " + Name("delete", id) + " INSTEAD OF DELETE ON " + name + " BEGIN " +
                 remember + "INSERT OR REPLACE INTO " + edit + "(\"$state\", " + key + ") VALUES (CASE " +
                 state + " WHEN 1 THEN 4 ELSE 3 END, OLD." + key + "); END");
}

}  // namespace

int64_t Session::LogNumber() const {
  if (state_.operation) return state_.operation;
  return state_.undo.empty() ? 0 : state_.undo.back();  // a change between operations belongs to the last one
}

// False for inverse tables as well: they have no edits that wait for a save.
bool Session::Covers(int64_t table) const {
  const auto found = overlays_.find(table);
  return found != overlays_.end() && !found->second.inverse;
}

void Session::Start(bool withUndo) {
  if (state_.open) throw DatabaseError(Fault::kState, "The workspace is being edited already.");
  database_.BeginWriting();
  if (database_.kind() == FileKind::kLocal && !database_.locks().Change(0, FileLocks::kExclusive)) {
    // Change fails both when another process holds the byte and when the file can't be made or
    // locked; OthersHold tells which.
    if (!database_.locks().OthersHold(0))
      throw DatabaseError(Fault::kFailed, "The file '" + database_.path() +
                                              "-locks' can't be made or locked, which editing needs.");
    throw DatabaseError(
        Fault::kBusy,
        "Another application is editing this workspace. Only one can edit a local workspace at a time.");
  }
  // Made aside and taken over at the end: if reading fails, the session stays closed and the lock
  // is given back.
  SessionState state;
  state.open = true;
  state.withUndo = withUndo;
  try {
    // The count of saves, by which Save and OthersHaveSaved see that somebody else has saved
    // since.
    state.version = database_.Information("saves");
    database_.catalogue().Refresh();
  } catch (...) {
    database_.locks().Change(0, FileLocks::kNone);
    throw;
  }
  state_ = state;
}

void Session::Cover(const TableInfo& table) {
  if (!state_.open || table.direct) return;
  FinishAbort();
  if (!overlays_.contains(table.id)) TakeIn(table);
  // Outside an operation a change goes into the log of the last one, and what was undone no longer
  // fits on top of it. Within one, StopOperation clears the list, and then just if something has
  // changed.
  if (!state_.operation && !state_.redo.empty() && Covers(table.id)) ClearRedo();
}

void Session::TakeIn(const TableInfo& table) {
  Overlay overlay;
  if (database_.kind() == FileKind::kShared && !table.registered) {
    if (!isSystemTable || !isSystemTable(table.name)) {
      throw DatabaseError(Fault::kNotVersioned,
                          "The table '" + table.name +
                              "' is not registered for edit sessions. Stop editing, then register its "
                              "dataset in the catalog.");
    }
    // Written to the file at once, so an abort has to write the old rows back.
    overlay.inverse = true;
  }
  FileLocks& locks = database_.locks();
  const int64_t edits = FileLocks::kEdits + table.id;
  // Whoever wants to drop or change the table from now on will see it; the edits couldn't be saved any more.
  if (!overlay.inverse && locks.Held(edits) == FileLocks::kNone && !locks.Change(edits, FileLocks::kShared))
    throw DatabaseError(Fault::kBusy, "The table '" + table.name + "' is being changed by somebody else.");
  try {
    // Checked under the lock: somebody may have changed the table between the reading of its
    // description and now.
    database_.CheckCurrent(table);
    database_.BeginWriting(table);  // a transaction that couldn't go on after that wouldn't take them back
    // Tables, indexes, view and triggers come together or not at all, and overlays_ learns of them
    // after the commit.
    Atomic atomic(database_.connection(), Atomic::kTemporary);
    Build(table, overlay);
    atomic.Commit();
  } catch (...) {
    if (locks.Held(edits) == FileLocks::kShared) locks.Change(edits, FileLocks::kNone);
    throw;
  }
  overlays_.emplace(table.id, std::move(overlay));
}

void Session::Build(const TableInfo& table, Overlay& overlay) {
  if (overlay.name.empty())
    MakeTables(database_, table, overlay.inverse);  // else only the views were dropped
  // Kept because the catalogue may tell something else later: statements on the edits use these,
  // and GiveUpLostTables compares them with the table as it is then.
  overlay.name = table.name;
  overlay.key = table.key;
  overlay.columns = table.columns;
  if (overlay.inverse) {
    MakeLogTriggers(database_.connection(), table);
  } else {
    MakeView(database_, table);
  }
  overlay.viewed = true;
}

void Session::DropViews(int64_t id, Overlay& overlay) {
  // The edits stay, and a second call does nothing.
  if (!overlay.viewed) return;
  Connection& connection = database_.connection();
  for (const char* trigger : {"insert", "update", "delete"})
    connection.Run("DROP TRIGGER IF EXISTS temp." + Name(trigger, id));  // one of a deleted table is gone
  if (!overlay.inverse) connection.Run("DROP VIEW temp." + Quoted(overlay.name));
  overlay.viewed = false;
}

void Session::DropEdits(int64_t id, Overlay& overlay) {
  DropViews(id, overlay);
  for (const char* kind : {"edit", "base", "log"})
    database_.connection().Run("DROP TABLE IF EXISTS temp." + Name(kind, id));
}

void Session::Uncover(const TableInfo& table) {
  // With the view gone the plain name means the file's table again. The edit tables stay, and
  // Recover builds the view over them anew.
  const auto found = overlays_.find(table.id);
  if (found != overlays_.end()) DropViews(table.id, found->second);
}

void Session::Recover(const TableInfo& table) {
  const auto found = overlays_.find(table.id);
  if (found != overlays_.end() && !found->second.viewed) Build(table, found->second);
}

void Session::Forget(int64_t id) {
  const auto found = overlays_.find(id);
  if (found == overlays_.end()) return;
  // The lock on the edits isn't released here; GiveUpLostTables does that after the call.
  DropEdits(id, found->second);
  overlays_.erase(found);
}

bool Session::HasEdits() {
  // Inverse tables have no edit table, so they have to be left out before the query.
  return std::any_of(overlays_.begin(), overlays_.end(),
                     [&](const auto& table) { return !table.second.inverse && HasEdits(table.first); });
}

bool Session::HasEdits(int64_t id) {
  // State 4 doesn't count: the file has no such row to change.
  return database_.connection().Number("SELECT EXISTS (SELECT 1 FROM " + Name("edit", id) +
                                       " WHERE \"$state\" < 4)") != 0;
}

std::string Session::EditedRows(const TableInfo& table, Edited edited) {
  // Stored rows are those that have values, states 1 and 2.
  const std::string states = edited == Edited::kStored ? "< 3" : edited == Edited::kChanged ? "= 2" : "= 3";
  const std::string rows = " FROM " + Name("edit", table.id) + " WHERE \"$state\" " + states;
  // Empty where there is no such row; BringBack ends at once then.
  if (!Covers(table.id) || !database_.connection().Number("SELECT EXISTS (SELECT 1" + rows + ")")) return {};
  return "SELECT " + Quoted(table.key) + rows;
}

// Takes back the deletion of rows by removing their edits, so the file's rows show through the
// view again. A row that was changed before it was deleted returns as the file has it, without the
// change. The result is the IDs of these rows.
std::vector<int32_t> Session::BringBack(const TableInfo& table, const std::string& clause) {
  FinishAbort();
  const std::string deleted = EditedRows(table, Edited::kDeleted), key = Quoted(table.key);
  std::vector<int32_t> ids;
  if (deleted.empty()) return ids;
  // The clause is tested on base, as the edits of deleted rows have no values.
  TableInfo base = table;  // as the rows were in the file
  base.name = Name("base", table.id);
  // The IDs are written out, and the block closes the query before its rows are removed from the
  // edit table.
  std::string list;
  {
    // The brackets keep an OR in the clause from reaching past the condition on deleted rows.
    const std::string where = key + " IN (" + deleted + ")" + (clause.empty() ? "" : " AND (" + clause + ")");
    const auto found = database_.Select(key, base, where, nullptr, true);
    while (found->Step()) {
      ids.push_back(static_cast<int32_t>(found->Integer(0)));
      list += (list.empty() ? "" : ", ") + std::to_string(ids.back());
    }
  }
  if (ids.empty()) return ids;
  Atomic atomic(database_.connection(), Atomic::kTemporary);
  const std::string rows = " FROM " + Name("edit", table.id) + " WHERE " + key + " IN (" + list + ")";
  // State 3 goes into the log before the edit is removed, so an undo deletes the rows again.
  database_.connection().Run("INSERT OR IGNORE INTO " + Name("log", table.id) + "(\"$operation\", " + key +
                             ", \"$state\") SELECT " + std::to_string(LogNumber()) + ", " + key +
                             ", \"$state\"" + rows + "; DELETE" + rows);
  atomic.Commit();
  return ids;
}

// ---- operations

void Session::StartOperation() {
  if (!state_.open) throw DatabaseError(Fault::kState, "The workspace is not being edited.");
  if (inOperation()) throw DatabaseError(Fault::kState, "An edit operation is open already.");
  // An abort that failed is finished first, or its edits would mix with those of the new
  // operation.
  const bool late = state_.aborted;
  if (late) AbortOperation();
  state_.operation = ++state_.last;
  // StopOperation compares this: a statement that has failed in between keeps the operation from
  // ending.
  state_.failures = database_.connection().Failures();
  if (late && takenBack) takenBack();  // not before: who begins this one would take it for its end
}

// An operation that can't end stays open as a whole, to be aborted.
bool Session::StopOperation() {
  if (!inOperation()) throw DatabaseError(Fault::kState, "No edit operation is open.");
  Connection& connection = database_.connection();
  if (connection.Failures() != state_.failures) connection.ThrowLastFailure();
  const int64_t operation = state_.operation;
  // An operation that changed nothing leaves the redo list as it was and adds nothing to undo.
  const bool changed = HasLog(operation), undoable = state_.withUndo && changed;
  Atomic atomic(connection, Atomic::kTemporary);
  if (changed) {
    for (const int64_t undone : state_.redo) DropLog(undone);
  }
  // Emptied as a whole: the log of these tables served for an abort of this operation, and no undo
  // will ask for it.
  for (const auto& [id, overlay] : overlays_) {
    if (overlay.inverse) connection.Run("DELETE FROM " + Name("log", id));
  }
  if (!undoable) DropLog(operation);
  atomic.Commit();
  // After the commit, so that the operation is still open if something above throws.
  state_.operation = 0;
  if (changed) state_.redo.clear();
  if (undoable) state_.undo.push_back(operation);
  return changed;
}

// Rows that are written at once don't count: no undo takes them back.
bool Session::HasLog(int64_t operation) const {
  for (const auto& [id, overlay] : overlays_) {
    if (!overlay.inverse &&
        database_.connection().Number("SELECT EXISTS (SELECT 1 FROM " + Name("log", id) +
                                      " WHERE \"$operation\" = " + std::to_string(operation) + ")"))
      return true;
  }
  return false;
}

void Session::AbortOperation() {
  if (!state_.operation) throw DatabaseError(Fault::kState, "No edit operation is open.");
  // Set before anything can fail and cleared at the very end: FinishAbort repeats the abort as
  // long as it stands.
  state_.aborted = true;
  Connection& connection = database_.connection();
  // The file is needed just when an inverse table has rows to take back; otherwise the temporary
  // tables are enough.
  const bool file = std::any_of(overlays_.begin(), overlays_.end(), [&](const auto& table) {
    return table.second.inverse &&
           connection.Number("SELECT EXISTS (SELECT 1 FROM " + Name("log", table.first) + ")");
  });
  if (file) database_.HoldFile();
  Atomic atomic(connection, file ? Atomic::kFile : Atomic::kTemporary);
  const int64_t operation = state_.operation;
  // Puts the edits back as they were; what they were until now is in the log then, and DropLog
  // below removes it.
  Swap(operation);
  state_.operation = 0;
  try {
    for (const auto& [id, overlay] : overlays_) {
      if (!file || !overlay.inverse || !database_.catalogue().Find(id)) continue;
      const std::string log = Name("log", id), key = Quoted(overlay.key),
                        name = "main." + Quoted(overlay.name);
      const std::string all = key + ", " + List(overlay.columns);
      // Each table gets its own inner transaction, so that a value which clashes leaves this one
      // as it is while the others are still taken back.
      Atomic rows(connection, Atomic::kFile);
      try {
        // If the operation added row 7 and changed row 3, the log has 7 with 0 and 3 with 1: both
        // rows are deleted, then 3 comes back with its old values. Deleting first also frees
        // unique values that rows have exchanged.
        connection.Run("DELETE FROM " + name + " WHERE " + key + " IN (SELECT " + key + " FROM " + log +
                       "); INSERT INTO " + name + "(" + all + ") SELECT " + all + " FROM " + log +
                       " WHERE \"$state\" = 1");
        rows.Commit();
      } catch (const DatabaseError& error) {
        if (error.fault() != Fault::kValue) throw;  // others have taken a name that was given up: these stay
      }
    }
    DropLog(operation);
    atomic.Commit();
  } catch (...) {
    // With its number back, the next FinishAbort can try the whole abort again.
    state_.operation = operation;
    throw;
  }
  state_.aborted = false;
}

void Session::FinishAbort() {
  // Methods that work on the edits call this first, so they don't meet those of an operation that
  // was given up.
  if (!state_.aborted) return;
  AbortOperation();
  if (takenBack) takenBack();
}

// Rows that both have touched stay in the log as they were before the first.
void Session::JoinLast() {
  if (state_.undo.size() < 2) return;
  const int64_t last = state_.undo.back(), before = state_.undo[state_.undo.size() - 2];
  Atomic atomic(database_.connection(), Atomic::kTemporary);
  // If operation 4 logged row 9 as 0 and operation 5 logged it as 2, the unique index makes the
  // update skip it: the 0 of 4 stays, and DropLog removes the entry of 5. One undo then takes back
  // both.
  for (const auto& [id, overlay] : overlays_)
    database_.connection().Run("UPDATE OR IGNORE " + Name("log", id) + " SET \"$operation\" = " +
                               std::to_string(before) + " WHERE \"$operation\" = " + std::to_string(last));
  DropLog(last);
  atomic.Commit();
  state_.undo.pop_back();
}

// The edits of the rows an operation touched change places with its log.
void Session::Swap(int64_t operation) {
  Connection& connection = database_.connection();
  const std::string number = std::to_string(operation);
  for (const auto& [id, overlay] : overlays_) {
    // These rows are in the file; AbortOperation puts them back itself.
    if (overlay.inverse) continue;
    // Say operation 3 changed row 7 for the first time: the edits have 7 with 2, the log has 7
    // with 0. Afterwards the edits have no row 7, since a 0 isn't copied, and the log has 7 with
    // 2. A second call turns it round again, which is the redo. The -1 keeps both versions apart
    // under the log's unique index.
    const std::string edit = Name("edit", id), log = Name("log", id), key = Quoted(overlay.key);
    const std::string columns = List(overlay.columns), all = key + ", " + columns;
    const std::string rows = " FROM " + log + " WHERE \"$operation\" = " + number;
    // The rows as they are now enter the log under a number that no operation has, then take the old one's
    // place.
    connection.Run("INSERT INTO " + log + "(\"$operation\", " + key + ", " + columns +
                   ", \"$state\") SELECT -1, l." + key + ", " + List(overlay.columns, "e.") +
                   ", COALESCE(e.\"$state\", 0) FROM " + log + " AS l LEFT JOIN " + edit + " AS e ON e." +
                   key + " = l." + key + " WHERE l.\"$operation\" = " + number + "; DELETE FROM " + edit +
                   " WHERE " + key + " IN (SELECT " + key + rows + ");" + "INSERT INTO " + edit + "(" + all +
                   ", \"$state\") SELECT " + all + ", \"$state\"" + rows + " AND \"$state\" > 0; DELETE" +
                   rows + "; UPDATE " + log + " SET \"$operation\" = " + number +
                   " WHERE \"$operation\" = -1");
  }
}

void Session::Undo() {
  FinishAbort();
  if (!canUndo()) throw DatabaseError(Fault::kState, "There is nothing to undo.");
  Atomic atomic(database_.connection(), Atomic::kTemporary);
  Swap(state_.undo.back());
  atomic.Commit();
  // The lists change after the commit, so a failed swap leaves them as they were. UndoneNumbers
  // uses this number to find the rows that were touched.
  state_.undone = state_.undo.back();
  state_.redo.push_back(state_.undo.back());
  state_.undo.pop_back();
}

void Session::Redo() {
  FinishAbort();
  if (!canRedo()) throw DatabaseError(Fault::kState, "There is nothing to redo.");
  Atomic atomic(database_.connection(), Atomic::kTemporary);
  Swap(state_.redo.back());
  atomic.Commit();
  state_.undone = state_.redo.back();
  state_.undo.push_back(state_.redo.back());
  state_.redo.pop_back();
}

// The values of a deleted row stand where it was edited last, or in the file.
std::vector<int32_t> Session::UndoneNumbers(const TableInfo& table, const std::string& column) const {
  std::vector<int32_t> numbers;
  const auto found = overlays_.find(table.id);
  if (found == overlays_.end() || found->second.inverse) return numbers;
  const std::string key = Quoted(table.key), value = Quoted(column);
  // After the swap the log has the version that was just left and the edits the one that holds
  // now, so values from both sides are found. Base and the file serve rows without an edit or
  // without values. UNION drops repeated numbers, and nulls are passed over.
  const std::string rows = Name("log", table.id) + " WHERE \"$operation\" = " + std::to_string(state_.undone);
  std::string sql = "SELECT " + value + " FROM " + rows;
  for (const std::string& source :
       {Name("edit", table.id), Name("base", table.id), "main." + Quoted(table.name)})
    sql += " UNION SELECT " + value + " FROM " + source + " WHERE " + key + " IN (SELECT " + key + " FROM " +
           rows + ")";
  Statement statement(database_.connection(), sql);
  while (statement.Step()) {
    if (!statement.IsNullAt(0)) numbers.push_back(static_cast<int32_t>(statement.Integer(0)));
  }
  return numbers;
}

void Session::DropLog(int64_t operation) {
  for (const auto& [id, overlay] : overlays_) {
    database_.connection().Run("DELETE FROM " + Name("log", id) +
                               " WHERE \"$operation\" = " + std::to_string(operation));
  }
}

// They are forgotten first: with a part of its log an operation would be redone by half.
void Session::ClearRedo() {
  for (const int64_t operation : std::exchange(state_.redo, {})) DropLog(operation);
}

// ---- the end

// Locks keep others from deleting or changing a table that is edited here, but not every file system has
// them. Its edits fit nowhere, and the others can't be saved before they are gone.
void Session::GiveUpLostTables() {
  std::string lost;
  // A copy, because Forget removes entries from overlays_.
  const std::map<int64_t, Overlay> overlays = overlays_;
  for (const auto& [id, overlay] : overlays) {
    // A new name or another list of columns counts as lost too, since Write would use the old
    // ones.
    const Table table = database_.catalogue().Find(id);
    if (overlay.inverse || (table && table->name == overlay.name && table->columns == overlay.columns))
      continue;
    if (HasEdits(id)) lost += (lost.empty() ? "'" : ", '") + overlay.name + "'";
    Forget(id);
    database_.locks().Change(FileLocks::kEdits + id, FileLocks::kNone);
  }
  // Thrown after the lost tables are gone, so the next save doesn't meet them again. Tables
  // without edits go silently.
  if (lost.empty()) return;
  throw DatabaseError(Fault::kConflict, "Another application has deleted or changed what was edited here: " +
                                            lost + ". These edits are lost. Save again to keep all others.");
}

// Whether a row that was changed or deleted here is no longer in the file as base remembers it.
// Inserted rows have nothing to compare.
bool Session::Conflicts() {
  for (const auto& [id, overlay] : overlays_) {
    if (overlay.inverse) continue;
    const std::string key = Quoted(overlay.key);
    std::string differs;
    for (const std::string& column : overlay.columns) {
      // IS NOT also tells a null from a value, and COLLATE BINARY sees a change of case that a
      // column's own collation might pass over.
      differs += (differs.empty() ? "m." : " OR m.") + Quoted(column) + " IS NOT b." + Quoted(column) +
                 " COLLATE BINARY";
    }
    // CROSS JOIN makes SQLite start from the edits. A row gone from the file conflicts with a
    // change here (2), but not with a deletion (3): both sides wanted the same.
    if (database_.connection().Number(
            "SELECT EXISTS (SELECT 1 FROM " + Name("edit", id) + " AS e CROSS JOIN " + Name("base", id) +
            " AS b ON b." + key + " = e." + key + " LEFT JOIN main." + Quoted(overlay.name) + " AS m ON m." +
            key + " = e." + key + " WHERE e.\"$state\" IN (2, 3) AND CASE WHEN m." + key +
            " IS NULL THEN e.\"$state\" = 2 ELSE " + (differs.empty() ? "0" : differs) + " END)"))
      return true;
  }
  return false;
}

bool Session::OthersHaveSaved() const { return database_.Information("saves") != state_.version; }

bool Session::Reconcile() {
  if (!state_.open) throw DatabaseError(Fault::kState, "The workspace is not being edited.");
  FinishAbort();
  GiveUpLostTables();
  Atomic atomic(database_.connection(), Atomic::kTemporary);  // all of it reads the same state of the file
  const bool conflicts = Conflicts();
  if (conflicts) TakeOthersRows();
  // Read in the same transaction as the rows, so a save by others can't slip in between. The state
  // takes it over after the commit.
  const int64_t version = database_.Information("saves");
  atomic.Commit();
  state_.version = version;
  state_.reconciled = true;
  return conflicts;
}

// From now on the edits replace the rows that others have changed, and add again those that they deleted.
void Session::TakeOthersRows() {
  for (const auto& [id, overlay] : overlays_) {
    if (overlay.inverse) continue;
    const std::string edit = Name("edit", id), base = Name("base", id), log = Name("log", id),
                      key = Quoted(overlay.key), name = "main." + Quoted(overlay.name);
    const std::string all = overlay.columns.empty() ? key : key + ", " + List(overlay.columns);
    const std::string edited = " IN (SELECT " + key + " FROM " + edit + " WHERE \"$state\" IN (2, 3))";
    // With the file's present rows in base, Conflicts finds no difference in them any more, and
    // the next save can replace them.
    database_.connection().Run("INSERT OR REPLACE INTO " + base + "(" + all + ") SELECT " + all + " FROM " +
                               name + " WHERE " + key + edited);
    for (const std::string& rows : {log, edit}) {  // the edits last: they tell which rows these are
      // A changed row that others deleted becomes an inserted one (2 to 1); a deleted one needs
      // nothing more (3 to 4). The log follows, or an undo would bring back a state that expects a
      // row in the file.
      database_.connection().Run("UPDATE " + rows +
                                 " SET \"$state\" = CASE \"$state\" WHEN 2 THEN 1 ELSE 4 END "
                                 "WHERE \"$state\" IN (2, 3) AND " +
                                 key + edited + " AND NOT EXISTS (SELECT 1 FROM " + name + " AS m WHERE m." +
                                 key + " = " + rows + "." + key + ")");
    }
  }
}

void Session::Save() {
  if (!state_.open) throw DatabaseError(Fault::kState, "The workspace is not being edited.");
  // Throws if a statement of the operation has failed; then nothing is saved.
  if (inOperation()) StopOperation();
  FinishAbort();
  // Ends the session without raising the count of saves, as nothing reaches the file.
  if (!HasEdits()) return Discard();
  database_.BeginWriting();
  // Outside the transaction below, so its exception doesn't bring the lost tables back.
  GiveUpLostTables();
  Connection& connection = database_.connection();
  struct OnDisk {  // the commit waits for the disk
    Connection& connection;
    // SQLite doesn't change this setting within a transaction. onDisk is made before atomic and so
    // destroyed after it, when the transaction is over.
    const bool free = !connection.InTransaction();
    explicit OnDisk(Connection& c) : connection(c) {
      if (free) connection.Run("PRAGMA synchronous = EXTRA");
    }
    ~OnDisk() {
      // sqlite3_exec returns its errors instead of throwing, as a destructor needs.
      if (free) sqlite3_exec(connection.handle(), "PRAGMA synchronous = NORMAL", nullptr, nullptr, nullptr);
    }
  } onDisk(connection);

  Atomic atomic(connection, Atomic::kFile);
  const int64_t version = database_.Information("saves");
  const bool shared = database_.kind() == FileKind::kShared;
  // In a shared workspace a save by others stops this one whether or not it touched the same rows;
  // Reconcile takes over the new count.
  if (shared && version != state_.version)
    throw DatabaseError(Fault::kVersionMoved, "Others have saved edits since this edit session began.");
  if (Conflicts()) {
    if (shared) throw DatabaseError(Fault::kVersionMoved, "Others have saved rows that were edited here.");
    TakeOthersRows();
    // Committed, or the exception would undo it and the next save would stop here again.
    atomic.Commit();
    throw DatabaseError(Fault::kConflict,
                        "Somebody else has changed rows that were edited here. Save again to replace them.");
  }
  try {
    for (const auto& [id, overlay] : overlays_) {
      if (!overlay.inverse && HasEdits(id)) Write(id, overlay);
    }
    database_.PutInformation("saves", version + 1);
    // Room is asked for before the commit, while a full disk can still be answered by taking
    // everything back.
    if (!database_.MakeRoom()) throw DatabaseError(Fault::kFailed, kDiskIsFull);
    // Drops the edits in the transaction that writes them, so they are either in the file or still
    // here.
    End(atomic);
  } catch (...) {
    atomic.TakeBack();
    database_.GiveBackRoom();
    throw;
  }
}

// Into the file.
void Session::Write(int64_t id, const Overlay& overlay) {
  Connection& connection = database_.connection();
  const std::string edit = Name("edit", id), key = Quoted(overlay.key), name = "main." + Quoted(overlay.name);
  const std::string columns = List(overlay.columns), all = columns.empty() ? key : key + ", " + columns;
  // Rows may have exchanged values that have to be unique; then all go before any comes back.
  const bool unique = HasUniqueIndex(database_.catalogue(), id);
  // If rows 1 and 2 exchange the values A and B, an update of row 1 to B would clash with row 2,
  // which still has it. With a unique index, changed rows are therefore deleted along with the
  // deleted ones and added along with the new ones; without one they are updated in place. State 4
  // is in neither list.
  const std::string gone = unique ? "(2, 3)" : "(3)", added = unique ? "(1, 2)" : "(1)";
  connection.Run("DELETE FROM " + name + " WHERE " + key + " IN (SELECT " + key + " FROM " + edit +
                 " WHERE \"$state\" IN " + gone + ")");
  if (!unique) {
    connection.Run("UPDATE " + name + " SET (" + columns + ") = (SELECT " + columns + " FROM " + edit +
                   " AS e WHERE e." + key + " = " + Quoted(overlay.name) + "." + key + ") WHERE " + key +
                   " IN (SELECT " + key + " FROM " + edit + " WHERE \"$state\" = 2)");
  }
  connection.Run("INSERT INTO " + name + "(" + all + ") SELECT " + all + " FROM " + edit +
                 " WHERE \"$state\" IN " + added + " ORDER BY " + key);
}

void Session::Discard() {
  if (!state_.open) throw DatabaseError(Fault::kState, "The workspace is not being edited.");
  // Also puts back what the open operation wrote to the file in inverse tables; what finished
  // operations wrote there stays.
  if (state_.operation) AbortOperation();
  Atomic atomic(database_.connection(), Atomic::kTemporary);
  End(atomic);
}

void Session::End(Atomic& changes) {
  // DropViews marks the overlays as it goes; the copy puts them right when the commit fails and
  // the temporary tables come back.
  const std::map<int64_t, Overlay> overlays = overlays_;
  try {
    for (auto& [id, overlay] : overlays_) DropEdits(id, overlay);
    changes.Commit();
  } catch (...) {
    overlays_ = overlays;
    throw;
  }
  // Released after the commit: until then others must not change a table whose edits are still on
  // their way.
  for (const auto& [id, overlay] : overlays)
    database_.locks().Change(FileLocks::kEdits + id, FileLocks::kNone);
  database_.locks().Change(0, FileLocks::kNone);
  overlays_.clear();
  state_ = SessionState();
}

// Needs nothing of the file: others may hold it just now.
void Session::Restore(const SessionMark& mark) {
  FileLocks& locks = database_.locks();
  // Tables covered since the mark lose their lock. The temporary tables themselves aren't touched
  // here and have to be as they were at the mark already.
  for (const auto& [id, overlay] : overlays_) {
    if (!mark.overlays.contains(id)) locks.Change(FileLocks::kEdits + id, FileLocks::kNone);
  }
  state_ = mark.state;
  overlays_ = mark.overlays;
  locks.Change(
      0, state_.open && database_.kind() == FileKind::kLocal ? FileLocks::kExclusive : FileLocks::kNone);
  for (const auto& [id, overlay] : overlays_) {
    // Change returns at once where the lock is still held in this mode.
    if (!overlay.inverse) locks.Change(FileLocks::kEdits + id, FileLocks::kShared);
  }
}

}  // namespace geodb

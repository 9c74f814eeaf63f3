// An edit session: changes that only this process sees until they are saved.
//
// A table is taken in at its first change. Temporary tables then hold just the rows that differ:
//
//   geodb_edit_<id>   new (1), changed (2), deleted (3) and new-and-deleted (4) rows as they are now
//   geodb_base_<id>   the changed and deleted ones as they were in the file
//   geodb_log_<id>    rows as they were before an operation; state 0: the row wasn't edited
//
// and a temporary view with the table's own name joins file and edits, with triggers that write into the
// edits. SQLite finds temporary names first, so every statement works on the edited state and nothing is
// copied. Undoing an operation swaps its log with the edits, and so does redoing it. Saving writes the edits
// into the file in one transaction, after comparing the file with geodb_base_<id>.
//
// In a shared workspace tables that aren't registered for versions are written at once; their log only serves
// to take back an operation that is aborted.
#pragma once

#include "geodb/core/database.h"

namespace geodb {

struct SessionState {
  bool open = false, withUndo = false;
  int64_t operation = 0, last = 0;  // the open one (0: none) and the highest number given
  bool aborted = false;             // it is, but couldn't be taken back yet
  int64_t failures = 0;             // of the database before it
  std::vector<int64_t> undo, redo;
  int64_t undone = 0;   // or redone, at last
  int64_t version = 0;  // of the file, when the session began or was reconciled
  bool reconciled = false;
};

// A table that was taken in.
struct Overlay {
  std::string name, key;
  std::vector<std::string> columns;
  bool inverse = false;  // written at once, only logged
  bool viewed = false;
};

// What the session has done to rows. "Stored" are new and changed ones.
enum class Edited { kStored, kChanged, kDeleted };

// What a transaction may have to bring back.
struct SessionMark {
  SessionState state;
  std::map<int64_t, Overlay> overlays;
};

class GEODB_EXPORT Session {
 public:
  explicit Session(Database& database) : database_(database) {}

  bool open() const { return state_.open; }
  bool inOperation() const { return state_.operation != 0 && !state_.aborted; }
  bool hasAborted() const { return state_.aborted; }  // one that is still to be taken back
  std::size_t undoCount() const { return state_.undo.size(); }
  bool canUndo() const { return !state_.undo.empty() && !inOperation(); }
  bool canRedo() const { return !state_.redo.empty() && !inOperation(); }
  bool HasEdits();

  void Start(bool withUndo);
  void Save();  // a failure leaves the session as it was
  void Discard();
  // Takes the state of the file for the new start. True: rows were changed on both sides; the next save
  // writes those of the session.
  bool Reconcile();
  bool reconciled() const { return state_.reconciled; }
  bool OthersHaveSaved() const;  // since it began or was reconciled

  void StartOperation();
  // False: no row was changed, so it leaves no step and keeps what can be redone. It fails when the database
  // has failed since the start, and can only be aborted then: something may be missing in it.
  bool StopOperation();
  // A failure leaves its rows for now. They are taken back before anything else is changed or saved.
  void AbortOperation();
  void FinishAbort();  // if one is left: before anybody looks at what is to be saved
  void JoinLast();  // the last step becomes part of the one before it
  void Undo();
  void Redo();
  // What the rows that the last of these changed hold in a column, before and after it.
  std::vector<int32_t> UndoneNumbers(const TableInfo& table, const std::string& column) const;

  // The IDs of such rows as a query; empty: there are none.
  std::string EditedRows(const TableInfo& table, Edited rows);
  // Takes back the deletion of rows that match a clause from outside. They are then as the file has them.
  std::vector<int32_t> BringBack(const TableInfo& table, const std::string& clause);

  // Tells which unregistered tables of a shared workspace may be written in a session.
  std::function<bool(const std::string& table)> isSystemTable;
  std::function<void()> takenBack;  // told when an operation was that couldn't be before

  bool Covers(int64_t table) const;  // its changes wait for the next save

 private:
  friend class Database;

  // ---- what Database tells it
  void Cover(const TableInfo& table);  // before a row of it is written
  // The table changes its name: the first drops view and triggers but keeps the edits, the other brings them
  // back.
  void Uncover(const TableInfo& table);
  void Recover(const TableInfo& table);
  void Forget(int64_t table);  // it goes, with its edits
  int64_t LogNumber() const;   // under which changes are logged now
  const SessionState& state() const { return state_; }
  SessionMark Mark() const { return {state_, overlays_}; }
  void Restore(const SessionMark& mark);  // after a transaction was taken back, with its temporary tables

  void TakeIn(const TableInfo& table);
  void Build(const TableInfo& table, Overlay& overlay);
  void DropViews(int64_t id, Overlay& overlay);
  void DropEdits(int64_t id, Overlay& overlay);
  void Swap(int64_t operation);
  void DropLog(int64_t operation);
  void ClearRedo();
  bool HasLog(int64_t operation) const;
  bool HasEdits(int64_t table);
  void GiveUpLostTables();
  bool Conflicts();
  void TakeOthersRows();
  void Write(int64_t table, const Overlay& overlay);
  void End(Atomic& changes);  // which it commits; a failure leaves the session as it was

  Database& database_;
  SessionState state_;
  std::map<int64_t, Overlay> overlays_;
};

}  // namespace geodb

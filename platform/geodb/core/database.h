// An open workspace file: its tables, their rows, statements from outside, transactions and the edit session.
//
// The file is an SQLite database. From the first change until the last process closes it, it has a
// write-ahead log beside it: readers and one writer don't wait for each other, and a commit is whole or
// nothing even when the process dies in it. Commits of sessions also reach the disk before they return, and
// then move into the file, so that a copy of it has all that was saved. On network drives, and for a file
// with several names, there is no log, but a journal during each transaction: slower, and readers wait.
//
// Every change goes through this class, which keeps the running session (see session.h), an open transaction
// and other programs in step:
//
//   rows                            Insert, Update, Delete, Execute. A new function of this kind begins with
//                                   a RowChange and needs nothing else.
//   tables                          CreateTable, DropTable, RenameTable
//   fields, indexes, registration   ToChange(table)->AddField(...); nobody begins to edit the table meanwhile
//   domains, aliases                ToChange().AddDomain(...)
#pragma once

#include <chrono>
#include <functional>
#include <memory>
#include <span>

#include "geodb/core/catalogue.h"
#include "geodb/core/database_file.h"
#include "geodb/core/file_locks.h"
#include "geodb/core/main_file.h"

namespace geodb {

class Session;
struct SessionMark;

enum class Drive { kLocal, kNetwork };

struct Extent {
  double xMin, yMin, xMax, yMax;
};

class GEODB_EXPORT Database {
 public:
  // The drive is found out unless it is told.
  static std::unique_ptr<Database> Open(const std::string& path, std::optional<Drive> drive = std::nullopt);
  // A new file; `name` is the database's in a shared one.
  static std::unique_ptr<Database> Create(const std::string& path, FileKind kind, const std::string& name);
  static FileKind Kind(const std::string& path);  // without opening it; fails for what is no workspace
  ~Database();

  const std::string& path() const { return path_; }
  FileKind kind() const { return kind_; }
  const std::string& name() const { return name_; }
  bool readOnly() const { return readOnly_; }
  bool IsReplaced() { return file_.IsReplaced(); }  // the path names another file by now, or none
  bool HasMoved() const;                            // the same, or another one was copied over it
  Connection& connection() { return connection_; }  // to read
  const Catalogue& catalogue() const { return catalogue_; }
  Session& session() { return *session_; }
  FileLocks& locks() { return locks_; }

  // ---- structure
  Table CreateTable(const TableInfo& table);
  void DropTable(TableInfo& table);
  void RenameTable(TableInfo& table, const std::string& name);

  // Nobody else begins to edit a table while its structure changes: as long as this lives, and to the end of
  // a transaction. It fails when somebody does already.
  class GEODB_EXPORT Alone {
   public:
    Alone(Database& database, const TableInfo& table);
    Alone(const Alone&) = delete;
    Alone& operator=(const Alone&) = delete;
    ~Alone();
    Catalogue* operator->() const { return &database_.catalogue_; }

   private:
    void Release();

    Database& database_;
  };
  [[nodiscard]] Alone ToChange(const TableInfo& table);  // fails under our own edits, too
  [[nodiscard]] Catalogue& ToChange();

  // ---- rows; `values` follow TableInfo::columns
  int64_t Insert(const TableInfo& table, std::span<const Value> values);
  // Writes rows whose IDs were taken before, in one transaction.
  struct NewRow {
    int64_t id;
    std::vector<Value> values;
  };
  void Insert(const TableInfo& table, std::span<const NewRow> rows);
  int64_t TakeId(const TableInfo& table);
  // Only the columns listed. False: there is no such row.
  bool Update(const TableInfo& table, int64_t id, std::span<const int> columns,
              std::span<const Value> values);
  bool Delete(const TableInfo& table, int64_t id);
  void Delete(const TableInfo& table, std::span<const int32_t> ids);  // all or none
  void DeleteWhere(const TableInfo& table, const std::string& clause);
  int64_t Count(const TableInfo& table, const std::string& clause, const Extent* extent);
  // Reads all extents. `everywhere` (may be null): no row is without one.
  std::optional<Extent> FullExtent(const TableInfo& table, bool* everywhere = nullptr);
  // Another pair when rows may have changed, here or in other processes.
  std::pair<int64_t, int64_t> ChangeMark();

  // Runs a DELETE, INSERT or UPDATE as it came from outside.
  void Execute(std::string_view statement);
  // Selects something of the rows that match a clause from outside, which can only read, and touch an extent.
  Connection::Lease Select(const std::string& what, const TableInfo& table, const std::string& clause,
                           const Extent* extent, bool ordered);

  // ---- transactions; an abort takes back the session's changes, too
  void StartTransaction();
  // For rows of an edit session that are stored together. Others aren't kept from writing: what goes into the
  // file itself is written at once, with the edits that came before it, so an abort takes back only what came
  // after. Fails on network drives, where others would wait.
  void StartEditTransaction();
  bool InTransaction() const { return transaction_ != Transaction::kNone; }
  bool InEditTransaction() const { return InTransaction() && transaction_ != Transaction::kFile; }
  void CommitTransaction();  // not when the database has failed since the start
  void AbortTransaction();

  // Brings what was saved from the log into the file, unless a reader needs the old state. Nobody waits.
  void Settle();
  bool MakeRoom();  // in the file, for what will be committed; false: the disk is full

 private:
  friend class Session;
  struct Watch;
  struct Aside;
  struct RowChange;

  // What becomes of changes that go into the file itself:
  //
  //   kNone          each is committed at once
  //   kFile          they belong to the transaction; nobody else can write before its end
  //   kEdits         rows step aside: what was edited so far is committed, then the row, and the transaction
  //                  begins anew (Aside). All else turns it into the next one (HoldFile).
  //   kEditsAndFile  as kFile
  //
  // StartTransaction leads to kFile, StartEditTransaction to kEdits, a commit or an abort back to kNone. A
  // full disk makes SQLite end any of them by itself: no change is taken then before somebody aborts it.
  enum class Transaction { kNone, kFile, kEdits, kEditsAndFile };

  Database(const std::string& path, const std::string& uri, bool readOnly, Drive drive);
  void ReadDescription();
  void Configure();
  void AddFunctions();
  void DoWithoutLog();
  void LogHasGrown(int pages);
  int Permit(int action, const char* first, const char* second, const char* trigger) const;

  enum class Origin { kOurs, kClause, kStatement };  // of the SQL being prepared
  template <class Text>
  Connection::Lease Prepare(Origin origin, const std::string& clause, Text text);

  void WithLogAtRest(const std::function<void(int64_t length)>& work);
  void GiveBackRoom();

  int64_t Information(const char* name);
  void PutInformation(const char* name, int64_t value);
  void BeginWriting();                        // before every change; fails for files that can't take it
  void BeginWriting(const TableInfo& table);  // the same for rows of the table
  void CheckCurrent(const TableInfo& table);  // one that others have deleted or changed takes no rows
  int64_t NextId(const TableInfo& table);     // out of a reserved range
  void CatchUp();                             // with a transaction that was taken back

  Alone ToMove(const TableInfo& table);  // a table that others use can't go or change its name
  void LetOthersEdit();
  int64_t StructureVersion();

  void Begin(Transaction kind);
  bool LeavesFile() const { return transaction_ == Transaction::kEdits && connection_.InTransaction(); }
  void HoldFile();
  void Pause();
  void Resume();

  const std::string path_;
  const bool readOnly_;
  const Drive drive_;
  MainFile file_;
  Connection connection_;
  Catalogue catalogue_{connection_};
  FileLocks locks_;
  std::unique_ptr<Session> session_;
  FileKind kind_ = FileKind::kLocal;
  std::string name_;
  bool isDescribed_ = false;
  bool hasLog_ = false;
  bool hasMadeRoom_ = false;  // for a commit that hasn't come yet
  int triedAt_ = 0;           // pages of the log when it was settled last, or couldn't be

  Transaction transaction_ = Transaction::kNone;
  std::unique_ptr<SessionMark> before_;  // when it began
  int64_t failures_ = 0;                 // of the database before it
  int64_t structure_ = 0;                // SQLite's count of its changes, then
  std::vector<int64_t> changing_;        // tables that nobody else may begin to edit
  int64_t seenIn_ = 0;                   // the edit operation that has seen the file in its place

  struct IdRange {
    int64_t next = 1, end = 1;  // [next, end) is reserved for this process
    int64_t step = 1;
    std::chrono::steady_clock::time_point used;
  };
  std::map<int64_t, IdRange> ids_;
  std::map<int64_t, int64_t> taken_;  // the highest ID of each table that the transaction gave away
  bool lags_ = false;                 // what is known of tables, and the counters, since it was aborted
  int64_t lastId_ = 0;                // given to the last row inserted into a session

  Origin origin_ = Origin::kOurs;
  std::string writable_, writableKey_;  // the table a statement may write; its object IDs never change
};

}  // namespace geodb

#include "geodb/core/database.h"

#include <fcntl.h>
#include <strings.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <array>
#include <cerrno>
#include <chrono>
#include <cstddef>
#include <cstring>
#include <limits>
#include <memory>
#include <utility>

#include "geodb/core/session.h"
#include "geodb/core/sql_text.h"

namespace geodb {
namespace {

constexpr int64_t kFormat = 1;
constexpr int kPatience = 3000;  // ms to wait for another writer

constexpr int kFirstValue = 5;  // of a clause: the parameters before it are an extent's

std::string DeleteById(const TableInfo& table) {
  return "DELETE FROM " + Quoted(table.name) + " WHERE " + Quoted(table.key) + " = ?";
}

[[noreturn]] void ThrowFailed() {  // a full disk ends a transaction
  throw DatabaseError(Fault::kState, "The transaction has failed and must be aborted.");
}

[[noreturn]] void ThrowMoved(const std::string& path) {
  struct stat status {};
  const bool isDriveGone = stat(path.c_str(), &status) != 0 && errno != ENOENT && errno != ENOTDIR;
  throw DatabaseError(
      Fault::kMissing,
      "The workspace '" + path + "' " +
          (isDriveGone
               ? "can't be reached just now: " + std::string(strerror(errno)) +
                     ". When its drive is there again, try again."
               : "has been moved, deleted or replaced while it was open. Put it back, then try again."));
}

}  // namespace

// Marks the SQL that is being prepared as somebody else's.
struct Database::Watch {
  Watch(Database& database, Origin origin) : database(database) { database.origin_ = origin; }
  ~Watch() { database.origin_ = Origin::kOurs; }
  Database& database;
};

// Reads or writes the file as it is now, beside a transaction that only keeps edits together: inside it the
// file is as it was, and writing fails as soon as others have written since.
struct Database::Aside {
  explicit Aside(Database& database, bool needsFile = true)
      : database(database), paused(needsFile && database.LeavesFile()) {
    if (!paused) return;
    database.Pause();
    try {
      database.BeginWriting();
    } catch (...) {
      database.Resume();
      throw;
    }
  }
  ~Aside() {
    if (paused) database.Resume();
  }
  Database& database;
  const bool paused;
};

// All that a change of rows needs, before it and while it lasts. An Atomic, where there is one, comes after
// it: what the session has taken in must outlast a failure.
struct Database::RowChange {
  RowChange(Database& database, const TableInfo& table, bool needsFile = false)
      : inFile(Start(database, table)), aside(database, inFile || needsFile) {}
  const bool inFile;  // not in the session, nor in a private table
  const Aside aside;

 private:
  static bool Start(Database& database, const TableInfo& table) {
    database.BeginWriting(table);
    database.session_->Cover(table);
    return !table.isPrivate && !database.session_->Covers(table.id);
  }
};

FileKind Database::Kind(const std::string& path) { return CheckHeader(path); }

Database::Database(const std::string& path, const std::string& uri, bool readOnly, Drive drive)
    : path_(path),
      readOnly_(readOnly),
      drive_(drive),
      connection_(uri, SQLITE_OPEN_URI | SQLITE_OPEN_NOMUTEX |
                           (readOnly ? SQLITE_OPEN_READONLY : SQLITE_OPEN_READWRITE)),
      locks_(path),
      session_(std::make_unique<Session>(*this)) {
  Configure();
}

// The last one takes the log away, from a file that proved to be a workspace. It does that by name, so the
// log of a moved file stays: another file's may have its name by now.
Database::~Database() {
  if (readOnly_ || !isDescribed_ || HasMoved()) return;
  Settle();
  sqlite3_busy_timeout(connection_.handle(), 0);
  sqlite3_exec(connection_.handle(), "PRAGMA journal_mode = DELETE", nullptr, nullptr, nullptr);
}

std::unique_ptr<Database> Database::Open(const std::string& path, std::optional<Drive> drive) {
  const FileKind kind = CheckHeader(path);
  const bool readOnly = IsReadOnly(path);
  if (!readOnly) CheckJournal(path);
  CheckEnd(path);
  if (!drive) drive = IsOnNetworkDrive(path) || HasOtherNames(path) ? Drive::kNetwork : Drive::kLocal;
  const bool hasLog = !readOnly && CheckLog(path);
  std::unique_ptr<Database> database;
  try {
    database.reset(new Database(path, Uri(path), readOnly, *drive));
    database->ReadDescription();
  } catch (const DatabaseError& error) {
    if (!readOnly || (error.fault() != Fault::kFailed && error.fault() != Fault::kReadOnly)) throw;
    // A process died and left the file without its log's index, which can't be made here.
    struct stat log {};
    if (stat((path + "-wal").c_str(), &log) == 0 && log.st_size > 0) {
      throw DatabaseError(Fault::kReadOnly, "The last changes to the workspace '" + path +
                                                "' aren't complete. Open it once where it can be written.");
    }
    database.reset(new Database(path, Uri(path) + "?immutable=1", true, Drive::kLocal));
    database->ReadDescription();
  }
  database->kind_ = kind;
  if (hasLog) database->locks_.Announce();
  return database;
}

void Database::ReadDescription() {
  const std::string damaged = "The workspace '" + path_ + "' is damaged";
  try {
    const int64_t format = Information("format");
    if (format > kFormat)
      throw DatabaseError(Fault::kForeign, "The workspace '" + path_ + "' was made by a later version.");
    if (format < 1) throw DatabaseError(Fault::kDamaged, damaged + ": its description is missing.");
    Statement name(connection_, "SELECT value FROM geodb_info WHERE name = 'database'");
    if (name.Step()) name_ = name.Text(0);
    connection_.Number("SELECT count(*) FROM geodb_tables, geodb_fields WHERE table_id = id");
    isDescribed_ = true;
  } catch (const DatabaseError& error) {
    if (error.fault() != Fault::kSyntax) throw;  // "no such table"
    throw DatabaseError(Fault::kDamaged, damaged + " (" + error.what() + ").");
  }
}

std::unique_ptr<Database> Database::Create(const std::string& path, FileKind kind, const std::string& name) {
  auto refuse = [&] {
    if (errno == EEXIST) throw DatabaseError(Fault::kExists, "There is a file '" + path + "' already.");
    throw DatabaseError(errno == EACCES || errno == EROFS ? Fault::kReadOnly : Fault::kFailed,
                        "The workspace '" + path + "' can't be created: " + strerror(errno) + ".");
  };
  // It gets its name when it is complete: a program that is killed leaves no half of a workspace.
  const std::string part = path + ".part" + std::to_string(getpid());
  const int file = open(part.c_str(), O_RDWR | O_CREAT | O_TRUNC | O_CLOEXEC, 0666);
  if (file < 0) refuse();
  close(file);
  try {
    {
      Connection connection(Uri(part), SQLITE_OPEN_URI | SQLITE_OPEN_READWRITE | SQLITE_OPEN_NOMUTEX);
      Atomic atomic(connection, Atomic::kFile);
      connection.Run("PRAGMA application_id = " + std::to_string(kApplication) +
                     "; PRAGMA user_version = " + std::to_string(static_cast<int>(kind)));
      Catalogue::CreateTables(connection);
      Statement insert(connection,
                       "INSERT INTO geodb_info VALUES ('format', ?), ('database', ?), ('saves', 0)");
      insert.Bind(1, kFormat).Bind(2, name).Run();
      atomic.Commit();
    }
    if (link(part.c_str(), path.c_str()) == 0) {  // unlike a rename it never replaces
      unlink(part.c_str());
    } else if (errno == EEXIST || rename(part.c_str(), path.c_str()) != 0) {  // some disks have no links
      refuse();
    }
    // What a file that had this name has left; Open takes care of its log.
    for (const char* kind : {"-journal", "-locks"}) unlink((path + kind).c_str());
  } catch (...) {
    unlink(part.c_str());
    throw;
  }
  return Open(path);
}

// A file that has a log is refused.
void Database::DoWithoutLog() {
  sqlite3* const handle = connection_.handle();
  sqlite3_file* const file = file_.file();
  unsigned char state = 0;
  if (readOnly_ || file->pMethods->xRead(file, &state, 1, 18) != SQLITE_OK || state != 2) return;
  // Who has the file alone can read its log. The last statement gives the file free again.
  if (sqlite3_exec(handle,
                   "PRAGMA main.locking_mode = EXCLUSIVE; PRAGMA main.journal_mode = DELETE; "
                   "PRAGMA main.locking_mode = NORMAL; SELECT count(*) FROM main.sqlite_schema",
                   nullptr, nullptr, nullptr) != SQLITE_OK) {
    throw DatabaseError(Fault::kBusy, "The workspace '" + path_ +
                                          "' is open on the computer where it lies. Close it there first.");
  }
}

void Database::Configure() {
  sqlite3* handle = connection_.handle();
  sqlite3_busy_timeout(handle, kPatience);
  file_.Attach(handle, drive_ == Drive::kLocal);
  if (drive_ == Drive::kNetwork) DoWithoutLog();
  sqlite3_db_config(handle, SQLITE_DBCONFIG_DEFENSIVE, 1, nullptr);
  sqlite3_db_config(handle, SQLITE_DBCONFIG_TRUSTED_SCHEMA, 0, nullptr);
  // "name" is never a text: a clause with an unknown field must fail.
  sqlite3_db_config(handle, SQLITE_DBCONFIG_DQS_DML, 0, nullptr);
  sqlite3_db_config(handle, SQLITE_DBCONFIG_DQS_DDL, 0, nullptr);
  // Edits that aren't saved die with the process. In a file each would cost more, and a full disk could stop
  // a save when half of it is done.
  connection_.Run("PRAGMA synchronous = NORMAL; PRAGMA cache_size = -32000; PRAGMA temp_store = MEMORY");

  sqlite3_wal_hook(
      handle,
      [](void* self, sqlite3*, const char*, int pages) {
        static_cast<Database*>(self)->LogHasGrown(pages);
        return SQLITE_OK;
      },
      this);
  sqlite3_set_authorizer(
      handle,
      [](void* self, int action, const char* first, const char* second, const char*, const char* trigger) {
        return static_cast<Database*>(self)->Permit(action, first, second, trigger);
      },
      this);
  AddFunctions();
}

// What the triggers of an edit session call.
void Database::AddFunctions() {
  using Function = void (*)(sqlite3_context*, int, sqlite3_value**);
  const auto add = [this](const char* name, int arguments, Function function) {
    sqlite3_create_function_v2(connection_.handle(), name, arguments, SQLITE_UTF8 | SQLITE_INNOCUOUS, this,
                               function, nullptr, nullptr, nullptr);
  };
  add("geodb_id", 2, [](sqlite3_context* context, int, sqlite3_value** values) {
    auto* database = static_cast<Database*>(sqlite3_user_data(context));
    if (sqlite3_value_type(values[1]) != SQLITE_NULL) {
      database->lastId_ = sqlite3_value_int64(values[1]);
    } else {
      try {
        const Table table = database->catalogue_.Find(sqlite3_value_int64(values[0]));
        if (!table) throw DatabaseError(Fault::kMissing, "The table is gone.");
        database->lastId_ = database->NextId(*table);
      } catch (const std::exception& error) {
        sqlite3_result_error(context, error.what(), -1);
        return;
      }
    }
    sqlite3_result_int64(context, database->lastId_);
  });
  add("geodb_last_id", 0, [](sqlite3_context* context, int, sqlite3_value**) {
    sqlite3_result_int64(context, static_cast<Database*>(sqlite3_user_data(context))->lastId_);
  });
  add("geodb_operation", 0, [](sqlite3_context* context, int, sqlite3_value**) {
    sqlite3_result_int64(context, static_cast<Database*>(sqlite3_user_data(context))->session_->LogNumber());
  });
  add("geodb_open_operation", 0, [](sqlite3_context* context, int, sqlite3_value**) {
    sqlite3_result_int64(context,
                         static_cast<Database*>(sqlite3_user_data(context))->session_->state().operation);
  });
}

// What SQL from outside may do: read tables and call functions, and a statement may write its own table.
int Database::Permit(int action, const char* first, const char* second, const char* trigger) const {
  if (origin_ == Origin::kOurs || trigger) return SQLITE_OK;  // triggers and views are ours
  switch (action) {
    case SQLITE_SELECT:
    case SQLITE_READ:
      return SQLITE_OK;
    case SQLITE_FUNCTION:
      return second && strncasecmp(second, "geodb_", 6) != 0 && strcasecmp(second, "load_extension") != 0
                 ? SQLITE_OK
                 : SQLITE_DENY;
    case SQLITE_INSERT:
    case SQLITE_DELETE:
    case SQLITE_UPDATE:
      if (action == SQLITE_UPDATE && second &&
          (strcasecmp(second, writableKey_.c_str()) == 0 || strcasecmp(second, "ROWID") == 0))
        return SQLITE_DENY;
      return origin_ == Origin::kStatement && first && strcasecmp(first, writable_.c_str()) == 0
                 ? SQLITE_OK
                 : SQLITE_DENY;
    default:
      return SQLITE_DENY;
  }
}

void Database::BeginWriting() {
  HoldFile();
  seenIn_ = 0;
  if (readOnly_) throw DatabaseError(Fault::kReadOnly, "The workspace '" + path_ + "' is read-only.");
  if (InTransaction() && !connection_.InTransaction()) ThrowFailed();
  if (!connection_.InTransaction() && HasMoved()) ThrowMoved(path_);
  if (lags_ && !connection_.InTransaction()) CatchUp();
  if (hasLog_ || drive_ == Drive::kNetwork || connection_.InTransaction()) return;
  // Another process that is reading just now prevents it; the next change tries again.
  hasLog_ =
      sqlite3_exec(connection_.handle(), "PRAGMA journal_mode = WAL", nullptr, nullptr, nullptr) == SQLITE_OK;
  if (hasLog_) locks_.Announce();
}

bool Database::HasMoved() const {
  int moved = 0;
  sqlite3_file_control(connection_.handle(), "main", SQLITE_FCNTL_HAS_MOVED, &moved);
  return moved != 0;
}

// Nothing moves from the log into the file while `work` changes the file's end: its zeros could replace pages
// that another program has just moved there. `length`: what the file will have with the log.
void Database::WithLogAtRest(const std::function<void(int64_t length)>& work) {
  constexpr int kMoving = 1, kAttempts = 300;  // SQLite's lock of those who move it, for some milliseconds
  const auto lock = [file = file_.file()](int change) {
    return file->pMethods->xShmLock(file, kMoving, 1, change | SQLITE_SHM_EXCLUSIVE) == SQLITE_OK;
  };
  const auto length = [this] {
    return connection_.Number("PRAGMA main.page_count") * connection_.Number("PRAGMA main.page_size");
  };
  if (!hasLog_) return;
  bool locked = false;
  try {
    length();  // repairs the log's index after a crash, which takes the same lock
    for (int attempt = 0; !(locked = lock(SQLITE_SHM_LOCK)) && attempt < kAttempts; ++attempt) usleep(1000);
    if (locked) work(length());
  } catch (const std::exception&) {  // whoever asks will meet it, too
  }
  if (locked) lock(SQLITE_SHM_UNLOCK);
}

bool Database::MakeRoom() {
  bool isMade = true;
  WithLogAtRest([&](int64_t length) { hasMadeRoom_ = isMade = file_.MakeRoom(length); });
  return isMade;
}

// After changes that were taken back: smaller ones may need what these took, in the file and in its log. A
// file that we didn't make longer may have been copied over the one that we know.
void Database::GiveBackRoom() {
  if (std::exchange(hasMadeRoom_, false)) {
    WithLogAtRest([&](int64_t length) {
      sqlite3_file* const file = file_.file();
      sqlite3_int64 now = 0;
      if (file->pMethods->xFileSize(file, &now) == SQLITE_OK && now > length)
        file->pMethods->xTruncate(file, length);
    });
  }
  Settle();
}

// All of the log or nothing: without the pages that a reader holds back the file would be neither old nor
// new, and neither would copies of it be. Nobody is waited for; the next save brings the rest.
void Database::Settle() {
  if (!hasLog_ || connection_.InTransaction() || connection_.IsReading() || HasMoved()) return;
  sqlite3* const handle = connection_.handle();
  const auto giveUp = [](void* handle, int) {
    sqlite3_interrupt(static_cast<sqlite3*>(handle));
    return 0;
  };
  sqlite3_busy_handler(handle, giveUp, handle);
  sqlite3_wal_checkpoint_v2(handle, "main", SQLITE_CHECKPOINT_TRUNCATE, nullptr, nullptr);
  sqlite3_busy_timeout(handle, kPatience);
}

// After each commit. SQLite itself would settle a part.
void Database::LogHasGrown(int pages) {
  constexpr int kMuch = 8000;
  hasMadeRoom_ = false;  // it is in use
  if (pages < triedAt_) triedAt_ = 0;
  if (pages - triedAt_ < kMuch) return;
  triedAt_ = pages;
  Settle();
}

// Private tables aren't in the file, and what is edited comes there later: one look for each operation will
// do.
void Database::BeginWriting(const TableInfo& table) {
  if (table.isPrivate && !InTransaction()) return;
  const int64_t operation = session_->Covers(table.id) ? session_->LogNumber() : 0;
  if (operation != 0 && operation == seenIn_ && !InTransaction()) return;
  if (LeavesFile()) return;  // Aside looks
  BeginWriting();
  seenIn_ = operation;
}

Database::Alone::Alone(Database& database, const TableInfo& table) : database_(database) {
  const int64_t edits = FileLocks::kEdits + table.id;
  if (!database.locks_.Change(edits, FileLocks::kExclusive) && database.locks_.OthersHold(edits))
    throw DatabaseError(Fault::kBusy, "The table '" + table.name + "' is being edited by somebody else.");
  database.changing_.push_back(table.id);
  try {
    database.catalogue_.Refresh(table);
  } catch (...) {
    Release();
    throw;
  }
}

Database::Alone::~Alone() { Release(); }

void Database::Alone::Release() {
  if (!database_.InTransaction()) database_.LetOthersEdit();
}

void Database::LetOthersEdit() {
  for (const int64_t table : changing_)
    locks_.Change(FileLocks::kEdits + table, session_->Covers(table) ? FileLocks::kShared : FileLocks::kNone);
  changing_.clear();
}

Catalogue& Database::ToChange() {
  BeginWriting();
  return catalogue_;
}

Database::Alone Database::ToChange(const TableInfo& table) {
  BeginWriting();
  if (session_->Covers(table.id))
    throw DatabaseError(Fault::kState, "The table '" + table.name + "' has edits that aren't saved yet.");
  return Alone(*this, table);
}

Database::Alone Database::ToMove(const TableInfo& table) {
  BeginWriting();
  if (locks_.OthersHold(table.id))
    throw DatabaseError(Fault::kBusy, "The table '" + table.name + "' is in use by another application.");
  return Alone(*this, table);
}

void Database::CheckCurrent(const TableInfo& table) {
  const Aside aside(*this);  // the transaction sees the file as it was
  const std::vector<std::string> columns = table.columns;
  catalogue_.Refresh(table);
  if (table.columns != columns) {
    throw DatabaseError(Fault::kState, "Another application has changed the fields of the table '" +
                                           table.name + "'. Please try again.");
  }
}

int64_t Database::Information(const char* name) {
  auto search = connection_.Cached("SELECT value FROM main.geodb_info WHERE name = ?");
  return search->Bind(1, std::string_view(name)).Step() ? search->Integer(0) : 0;
}

void Database::PutInformation(const char* name, int64_t value) {
  auto update = connection_.Cached("INSERT OR REPLACE INTO main.geodb_info VALUES (?, ?)");
  update->Bind(1, std::string_view(name)).Bind(2, value).Run();
}

// ---- structure

Table Database::CreateTable(const TableInfo& table) { return ToChange().Create(table); }

void Database::DropTable(TableInfo& table) {
  const Alone alone = ToMove(table);
  const SessionMark before = session_->Mark();
  try {
    Atomic atomic(connection_, Atomic::kFile);
    session_->Forget(table.id);
    catalogue_.Drop(table);
    atomic.Commit();
  } catch (...) {
    session_->Restore(before);
    throw;
  }
}

void Database::RenameTable(TableInfo& table, const std::string& name) {
  const Alone alone = ToMove(table);
  session_->Uncover(table);
  try {
    catalogue_.Rename(table, name);
  } catch (...) {
    session_->Recover(table);
    throw;
  }
  session_->Recover(table);
}

// ---- object IDs

// Numbers tell which row is younger (time tags are such numbers), so the rest of a range isn't used after
// others have taken higher ones. Whoever takes one right after the other needn't look.
int64_t Database::NextId(const TableInfo& table) {
  constexpr auto kRightAfter = std::chrono::milliseconds(10);
  const std::string counters = table.isPrivate ? "temp.sqlite_sequence" : "main.sqlite_sequence";
  const auto now = std::chrono::steady_clock::now();
  IdRange& range = ids_[table.id];
  const Aside aside(*this, !table.isPrivate && (range.next == range.end || now - range.used > kRightAfter));
  if (range.next != range.end && now - range.used > kRightAfter) {
    auto search = connection_.Cached("SELECT seq FROM " + counters + " WHERE name = ?");
    if (!search->Bind(1, table.name).Step() || search->Integer(0) != range.end - 1) range = IdRange();
  }
  range.used = now;
  if (range.next == range.end) {
    // Longer ranges for those who take many; what is left of one stays unused.
    range.step = std::min<int64_t>(range.step * 2, 1024);
    auto reserve =
        connection_.Cached("UPDATE " + counters + " SET seq = seq + ?1 WHERE name = ?2 RETURNING seq");
    if (!reserve->Bind(1, range.step).Bind(2, table.name).Step())
      throw DatabaseError(Fault::kDamaged, "The counter of table '" + table.name + "' is missing.");
    const int64_t end = reserve->Integer(0) + 1;
    while (reserve->Step()) {  // the reservation counts when this has ended
    }
    range.end = end;
    range.next = end - range.step;
  }
  if (range.next > std::numeric_limits<int32_t>::max())
    throw DatabaseError(Fault::kValue, "The table '" + table.name + "' has no object IDs left.");
  if (InTransaction()) taken_[table.id] = range.end - 1;
  return range.next++;
}

// Whoever writes the row looks at the file.
int64_t Database::TakeId(const TableInfo& table) {
  session_->Cover(table);
  return NextId(table);
}

// ---- rows

int64_t Database::Insert(const TableInfo& table, std::span<const Value> values) {
  const RowChange change(*this, table);
  const bool covered = session_->Covers(table.id);
  const int64_t id = covered ? NextId(table) : 0;
  auto insert = connection_.Cached(table.insertSql);
  if (covered) insert->Bind(1, id);
  for (std::size_t i = 0; i < values.size(); ++i) insert->Bind(static_cast<int>(i) + 2, values[i]);
  insert->Run();
  if (covered) return id;
  ids_.erase(table.id);
  if (InTransaction()) taken_[table.id] = connection_.LastId();
  return connection_.LastId();
}

void Database::Insert(const TableInfo& table, std::span<const NewRow> rows) {
  const RowChange change(*this, table);
  Atomic atomic(connection_, change.inFile ? Atomic::kFile : Atomic::kTemporary);
  {
    auto insert = connection_.Cached(table.insertSql);
    for (const NewRow& row : rows) {
      insert->Bind(1, row.id);
      for (std::size_t i = 0; i < row.values.size(); ++i)
        insert->Bind(static_cast<int>(i) + 2, row.values[i]);
      insert->Step();
      insert->Reset();
    }
  }
  atomic.Commit();
}

bool Database::Update(const TableInfo& table, int64_t id, std::span<const int> columns,
                      std::span<const Value> values) {
  const RowChange change(*this, table);
  if (columns.empty()) {
    auto search =
        connection_.Cached("SELECT 1 FROM " + Quoted(table.name) + " WHERE " + Quoted(table.key) + " = ?");
    return search->Bind(1, id).Step();
  }
  std::string sql = "UPDATE " + Quoted(table.name) + " SET ";
  for (std::size_t i = 0; i < columns.size(); ++i)
    sql += (i ? ", " : "") + Quoted(table.columns[columns[i]]) + " = ?";
  auto update = connection_.Cached(sql + " WHERE " + Quoted(table.key) + " = ?");
  for (std::size_t i = 0; i < values.size(); ++i) update->Bind(static_cast<int>(i) + 1, values[i]);
  update->Bind(static_cast<int>(values.size()) + 1, id);
  const int64_t before = connection_.Changes();
  update->Run();
  return connection_.Changes() != before;
}

bool Database::Delete(const TableInfo& table, int64_t id) {
  const RowChange change(*this, table);
  const int64_t before = connection_.Changes();
  connection_.Cached(DeleteById(table))->Bind(1, id).Run();
  return connection_.Changes() != before;
}

void Database::Delete(const TableInfo& table, std::span<const int32_t> ids) {
  const RowChange change(*this, table);
  Atomic atomic(connection_, change.inFile ? Atomic::kFile : Atomic::kTemporary);
  {
    auto statement = connection_.Cached(DeleteById(table));
    for (const int32_t id : ids) statement->Bind(1, int64_t{id}).Run();
  }
  atomic.Commit();
}

void Database::DeleteWhere(const TableInfo& table, const std::string& clause) {
  const RowChange change(*this, table);
  writable_ = table.name;
  writableKey_ = table.key;
  Prepare(Origin::kStatement, clause, [&](const std::string& condition) {
    return "DELETE FROM " + Quoted(table.name) + (condition.empty() ? "" : " WHERE (" + condition + ")");
  })->Run();
}

int64_t Database::Count(const TableInfo& table, const std::string& clause, const Extent* extent) {
  const auto count = Select("count(*)", table, clause, extent, false);
  return count->Step() ? count->Integer(0) : 0;
}

std::optional<Extent> Database::FullExtent(const TableInfo& table, bool* everywhere) {
  if (!table.geometry) return std::nullopt;
  auto search = connection_.Cached(
      (table.extentColumns.size() == 2
           ? "SELECT min(_x), min(_y), max(_x), max(_y), count(*) = count(_x) FROM "
           : "SELECT min(_xmin), min(_ymin), max(_xmax), max(_ymax), count(*) = count(_xmin) FROM ") +
      Quoted(table.name));
  const bool found = search->Step() && !search->IsNullAt(0);
  if (everywhere) *everywhere = found && search->Integer(4) != 0;
  if (!found) return std::nullopt;
  return Extent{search->Real(0), search->Real(1), search->Real(2), search->Real(3)};
}

std::pair<int64_t, int64_t> Database::ChangeMark() {
  auto version = connection_.Cached("PRAGMA main.data_version");
  version->Step();
  return {connection_.Changes(), version->Integer(0)};
}

void Database::Execute(std::string_view text) {
  const NormalStatement statement = Normalize(text);
  const Table table = catalogue_.Find(statement.table);
  if (!table) throw DatabaseError(Fault::kMissing, "There is no table '" + statement.table + "'.");
  // Rows that enter a session take their IDs from the file meanwhile.
  const bool takesIds = !table->isPrivate && statement.kind == NormalStatement::kInsert;
  const RowChange change(*this, *table, takesIds);
  Atomic atomic(connection_, change.inFile || takesIds ? Atomic::kFile : Atomic::kTemporary);
  try {
    writable_ = table->name;
    writableKey_ = table->key;
    std::unique_ptr<Statement> prepared;
    {
      Watch watch(*this, Origin::kStatement);
      prepared = std::make_unique<Statement>(connection_, statement.sql);
    }
    if (statement.kind == NormalStatement::kInsert && !session_->Covers(table->id)) ids_.erase(table->id);
    prepared->Run();
    prepared.reset();
    atomic.Commit();
  } catch (...) {
    ids_.clear();  // reserved ranges go back with the statement
    throw;
  }
}

// Clauses that differ in their values alone are one statement, which the connection keeps: objects ask for
// their relations all the time. What somebody typed once isn't kept.
template <class Text>
Connection::Lease Database::Prepare(Origin origin, const std::string& clause, Text text) {
  const Watch watch(*this, origin);
  const ClauseForm form = FormOf(clause, kFirstValue);
  if (form.isWhole) {
    try {
      Connection::Lease kept = connection_.Cached(text(form.sql));
      for (int i = kFirstValue; const Value& value : form.values) kept->BindCopy(i++, value);
      return kept;
    } catch (const DatabaseError&) {  // a mistake is told of the text as it was written
    }
  }
  return Connection::Lease(std::make_unique<Statement>(connection_, text(NormalClause(clause))));
}

Connection::Lease Database::Select(const std::string& what, const TableInfo& table, const std::string& clause,
                                   const Extent* extent, bool ordered) {
  Connection::Lease select = Prepare(Origin::kClause, clause, [&](const std::string& condition) {
    std::string sql = "SELECT " + what + " FROM " + Quoted(table.name);
    if (!condition.empty()) sql += " WHERE (" + condition + ")";
    if (extent) {
      sql += condition.empty() ? " WHERE " : " AND ";
      sql += table.extentColumns.size() == 2 ? "_x BETWEEN ?2 AND ?1 AND _y BETWEEN ?4 AND ?3"
                                             : "_xmin <= ?1 AND _xmax >= ?2 AND _ymin <= ?3 AND _ymax >= ?4";
    }
    // With "+" the order doesn't talk the planner out of an index that answers the clause or the extent.
    if (ordered) sql += (extent || !condition.empty() ? " ORDER BY +" : " ORDER BY ") + Quoted(table.key);
    return sql;
  });
  if (extent) select->Bind(1, extent->xMax).Bind(2, extent->xMin).Bind(3, extent->yMax).Bind(4, extent->yMin);
  return select;
}

// ---- transactions

int64_t Database::StructureVersion() {
  auto version = connection_.Cached("PRAGMA main.schema_version");
  version->Step();
  return version->Integer(0);
}

void Database::StartTransaction() {
  if (InTransaction()) throw DatabaseError(Fault::kState, "A transaction is open already.");
  BeginWriting();
  failures_ = connection_.Failures();
  Begin(Transaction::kFile);
}

void Database::StartEditTransaction() {
  if (!session_->open()) throw DatabaseError(Fault::kState, "The workspace is not being edited.");
  if (InTransaction()) throw DatabaseError(Fault::kState, "A transaction is open already.");
  if (drive_ == Drive::kNetwork)  // without a log writers wait for readers
    throw DatabaseError(Fault::kState, "On a network drive edits are stored one by one.");
  BeginWriting();
  failures_ = connection_.Failures();
  Begin(Transaction::kEdits);
}

void Database::Begin(Transaction kind) {
  before_ = std::make_unique<SessionMark>(session_->Mark());
  try {
    connection_.Cached(kind == Transaction::kEdits ? "BEGIN" : "BEGIN IMMEDIATE")->Run();
    if (kind != Transaction::kEdits) structure_ = StructureVersion();
  } catch (...) {  // nobody would end it
    sqlite3_exec(connection_.handle(), "ROLLBACK", nullptr, nullptr, nullptr);
    throw;
  }
  transaction_ = kind;
  taken_.clear();
}

void Database::HoldFile() {
  if (!LeavesFile()) return;
  Pause();
  try {
    BeginWriting();
    Begin(Transaction::kEditsAndFile);
  } catch (...) {
    Resume();
    throw;
  }
}

void Database::Pause() {
  auto now = std::make_unique<SessionMark>(session_->Mark());
  connection_.Run("COMMIT");
  before_ = std::move(now);
  transaction_ = Transaction::kNone;
}

void Database::Resume() {
  sqlite3_exec(connection_.handle(), "BEGIN", nullptr, nullptr, nullptr);  // a failure shows at the next row
  transaction_ = Transaction::kEdits;
}

void Database::CommitTransaction() {
  if (!InTransaction()) throw DatabaseError(Fault::kState, "No transaction is open.");
  if (connection_.Failures() != failures_) {  // something may be missing in it
    try {
      connection_.ThrowLastFailure();
    } catch (const std::exception& error) {  // not "busy", after which callers try again
      throw DatabaseError(Fault::kState, error.what());
    }
  }
  if (!connection_.InTransaction()) ThrowFailed();
  const bool isNew = !LeavesFile() && StructureVersion() != structure_;
  if (isNew && !MakeRoom()) throw DatabaseError(Fault::kFailed, kDiskIsFull);
  try {
    connection_.Cached("COMMIT")->Run();
  } catch (...) {
    failures_ = connection_.Failures();  // a busy file may take it later
    throw;
  }
  transaction_ = Transaction::kNone;
  LetOthersEdit();
  // Datasets and classes are made in this way. Single changes are many, and move with the next save.
  if (isNew && !session_->open()) Settle();
}

// What is in memory goes back first, whatever others do to the file meanwhile.
void Database::AbortTransaction() {
  if (!InTransaction()) throw DatabaseError(Fault::kState, "No transaction is open.");
  if (connection_.InTransaction()) connection_.Run("ROLLBACK");
  transaction_ = Transaction::kNone;
  seenIn_ = 0;
  session_->Restore(*before_);
  LetOthersEdit();
  ids_.clear();
  lags_ = true;
  try {
    CatchUp();
  } catch (const std::exception&) {  // it does before the next change
  }
  GiveBackRoom();
}

// The counters went back with the transaction, but nobody may get an ID that another row had meanwhile.
void Database::CatchUp() {
  catalogue_.Reload();
  connection_.RaiseCounter("main", "geodb_tables", catalogue_.HighestId());
  for (const auto& [id, highest] : taken_) {
    if (const Table table = catalogue_.Find(id))
      connection_.RaiseCounter(table->isPrivate ? "temp" : "main", table->name, highest);
  }
  lags_ = false;
}

}  // namespace geodb

/*
 * Wraps statements, the connection and transactions, and turns SQLite's result codes into
 * exceptions. Connection::Throw also counts the failures of the file or of memory and keeps the
 * last one, so that a caller can ask for it later. Connection keeps prepared statements by their
 * text: Cached lends one out, and the end of the lease resets it and puts it back. Atomic opens a
 * transaction or a savepoint, whichever fits the state it finds, and takes the changes back unless
 * Commit went through.
 */
#include "geodb/core/sqlite.h"

#include <cerrno>
#include <cstring>
#include <utility>

#include "os/status.h"

namespace geodb {

namespace {

// Other failures tell of the statement or its values.
bool IsOfDatabase(int code) {
  // The low byte is the primary code. Connections report extended ones, so SQLITE_IOERR_WRITE
  // arrives here and counts as SQLITE_IOERR.
  switch (code & 0xFF) {
    case SQLITE_BUSY:
    case SQLITE_NOMEM:
    case SQLITE_INTERRUPT:
    case SQLITE_IOERR:
    case SQLITE_CORRUPT:
    case SQLITE_FULL:
    case SQLITE_CANTOPEN:
    case SQLITE_PROTOCOL:
      return true;
    default:
      return false;
  }
}

[[noreturn]] void ThrowSqlite(sqlite3* connection, int code) {
  // Kept before the calls below can change errno; a failed write is judged by it at the end.
  const int error = errno;
  const std::string text = connection ? sqlite3_errmsg(connection) : sqlite3_errstr(code);
  switch (code & 0xFF) {
    case SQLITE_BUSY:
    case SQLITE_LOCKED:
      throw DatabaseError(Fault::kBusy, "The database is in use by somebody else.");
    case SQLITE_READONLY:
      throw DatabaseError(Fault::kReadOnly, "The database is read-only.");
    case SQLITE_CORRUPT:
    case SQLITE_NOTADB:
      throw DatabaseError(Fault::kDamaged, "The database file is damaged (" + text + ").");
    case SQLITE_CANTOPEN:  // also of a log, which can't be read over the network
      throw DatabaseError(Fault::kFailed,
                          "The database can't be opened. It may be in use on the computer where it lies.");
    case SQLITE_FULL:
      throw DatabaseError(Fault::kFailed, kDiskIsFull);
    case SQLITE_CONSTRAINT:
      // The extended code tells a unique index from other rules such as NOT NULL, for which
      // SQLite's own text is passed on.
      if (connection && sqlite3_extended_errcode(connection) == SQLITE_CONSTRAINT_UNIQUE)
        throw DatabaseError(Fault::kValue, kDuplicateRow);
      [[fallthrough]];
    case SQLITE_MISMATCH:
    case SQLITE_TOOBIG:
      throw DatabaseError(Fault::kValue, text);
    case SQLITE_NOMEM:
      throw std::bad_alloc();
    case SQLITE_AUTH:
      throw DatabaseError(Fault::kSyntax, "The statement does what it may not do (" + text + ").");
    case SQLITE_ERROR:
      throw DatabaseError(Fault::kSyntax, text);
    default:  // a log on a full disk has no room for its index, and where there is room a quota may end it
      const bool isFull = code == SQLITE_IOERR_SHMSIZE ||
                          (code == SQLITE_IOERR_WRITE && os::CodeOfErrno(error) == ERROR_DISK_FULL);
      throw DatabaseError(Fault::kFailed, isFull ? kDiskIsFull : text);
  }
}

}  // namespace

Statement::Statement(Connection& connection, std::string_view sql) : connection_(connection) {
  const char* rest = nullptr;
  const int code =
      sqlite3_prepare_v3(connection.handle(), sql.data(), static_cast<int>(sql.size()), 0, &handle_, &rest);
  if (code != SQLITE_OK) connection.Throw(code);
  const std::string_view tail = sql.substr(static_cast<std::size_t>(rest - sql.data()));
  // A blank text yields neither a handle nor an error, so the handle is tested as well. Behind the
  // statement only blanks and semicolons may follow.
  if (!handle_ || tail.find_first_not_of(" \t\r\n;") != tail.npos) {
    // The destructor doesn't run for an object whose constructor throws.
    sqlite3_finalize(handle_);
    throw DatabaseError(Fault::kSyntax, "Exactly one statement is expected.");
  }
}

Statement& Statement::Bind(int parameter, const Value& value) {
  struct Binder {
    Statement& statement;
    int parameter;
    void operator()(Null) { statement.BindNull(parameter); }
    void operator()(int64_t number) { statement.Bind(parameter, number); }
    void operator()(double number) { statement.Bind(parameter, number); }
    void operator()(const std::string& text) { statement.Bind(parameter, std::string_view(text)); }
    void operator()(const Blob& blob) {
      static const char kNothing = 0;  // a null pointer would bind NULL
      const int code = sqlite3_bind_blob64(statement.handle_, parameter,
                                           blob->empty() ? &kNothing : static_cast<const void*>(blob->data()),
                                           blob->size(), SQLITE_STATIC);
      if (code != SQLITE_OK) statement.connection_.Throw(code);
    }
  };
  std::visit(Binder{*this, parameter}, value);
  return *this;
}

Statement& Statement::Bind(int parameter, int64_t value) {
  sqlite3_bind_int64(handle_, parameter, value);
  return *this;
}

Statement& Statement::Bind(int parameter, double value) {
  sqlite3_bind_double(handle_, parameter, value);
  return *this;
}

Statement& Statement::Bind(int parameter, std::string_view text) {
  // An empty view may hold a null pointer, which SQLite would bind as NULL and not as ''.
  const int code = sqlite3_bind_text64(handle_, parameter, text.data() ? text.data() : "", text.size(),
                                       SQLITE_STATIC, SQLITE_UTF8);
  if (code != SQLITE_OK) connection_.Throw(code);
  return *this;
}

Statement& Statement::BindCopy(int parameter, const Value& value) {
  const std::string* text = std::get_if<std::string>(&value);
  if (!text) return Bind(parameter, value);
  const int code =
      sqlite3_bind_text64(handle_, parameter, text->data(), text->size(), SQLITE_TRANSIENT, SQLITE_UTF8);
  if (code != SQLITE_OK) connection_.Throw(code);
  return *this;
}

Statement& Statement::BindNull(int parameter) {
  sqlite3_bind_null(handle_, parameter);
  return *this;
}

bool Statement::Step() {
  const int code = sqlite3_step(handle_);
  if (code == SQLITE_ROW) return true;
  if (code == SQLITE_DONE) return false;
  // The message is fetched from the connection first, then the statement is reset, so that it can
  // be bound and stepped again after a failure.
  try {
    connection_.Throw(code);
  } catch (...) {
    Reset();
    throw;
  }
}

void Statement::Run() {
  while (Step()) {
  }
  Reset();
}

void Statement::Reset() {
  // sqlite3_reset repeats the code of a failed step, which Step has thrown already, so its result
  // isn't looked at. Clearing the bindings lets go of texts and blobs that were bound without a
  // copy.
  sqlite3_reset(handle_);
  sqlite3_clear_bindings(handle_);
}

std::string_view Statement::Text(int column) const {
  // Fetched before the length, because this call may convert the value to text and the bytes must
  // be counted after that. NULL comes out as an empty view; IsNullAt tells the two apart.
  const auto* text = reinterpret_cast<const char*>(sqlite3_column_text(handle_, column));
  return text ? std::string_view(text, static_cast<std::size_t>(sqlite3_column_bytes(handle_, column)))
              : std::string_view();
}

Value Statement::At(int column) const {
  switch (sqlite3_column_type(handle_, column)) {
    case SQLITE_INTEGER:
      return Integer(column);
    case SQLITE_FLOAT:
      return Real(column);
    case SQLITE_TEXT:
      return std::string(Text(column));
    case SQLITE_BLOB: {
      // An empty blob gives a null pointer and a size of 0, which makes an empty vector; the Blob
      // itself is not null.
      const auto* data = static_cast<const std::byte*>(sqlite3_column_blob(handle_, column));
      const int size = sqlite3_column_bytes(handle_, column);
      return std::make_shared<const std::vector<std::byte>>(data, data + size);
    }
    default:
      return Null();
  }
}

Connection::Connection(const std::string& path, int flags) {
  const int code = sqlite3_open_v2(path.c_str(), &handle_, flags, nullptr);
  if (code != SQLITE_OK) {
    // SQLite usually hands out a handle even when opening fails, and no destructor will close it.
    // Without it, the message comes from the code alone.
    sqlite3_close_v2(handle_);
    handle_ = nullptr;
    ThrowSqlite(nullptr, code);
  }
  sqlite3_extended_result_codes(handle_, 1);
}

Connection::~Connection() {
  // Members are destroyed after this body, so the kept statements would otherwise outlast the call
  // that closes their connection.
  cache_.clear();
  sqlite3_close_v2(handle_);
}

void Connection::Run(const std::string& sql) {
  const int code = sqlite3_exec(handle_, sql.c_str(), nullptr, nullptr, nullptr);
  if (code != SQLITE_OK) Throw(code);
}

int64_t Connection::Number(const std::string& sql) {
  Statement statement(*this, sql);
  // No row and a NULL both give 0.
  return statement.Step() ? statement.Integer(0) : 0;
}

bool Connection::IsReading() const {
  // Goes through the statements of this connection, cached or not. One is busy from its first step
  // until it reaches its end or is reset.
  for (sqlite3_stmt* one = nullptr; (one = sqlite3_next_stmt(handle_, one));) {
    if (sqlite3_stmt_busy(one)) return true;
  }
  return false;
}

void Connection::Throw(int code) {
  // Throwing and catching here gives the translated exception, bad_alloc included, in a form that
  // can be kept and thrown again.
  try {
    ThrowSqlite(handle_, code);
  } catch (...) {
    if (IsOfDatabase(code)) {
      ++failures_;
      lastFailure_ = std::current_exception();
    }
    throw;
  }
}

void Connection::RaiseCounter(const std::string& schema, const std::string& table, int64_t highest) {
  {  // a change waits for others also when there is nothing to change
    // With the counter at 40 and highest at 55 a row is found; with the counter at 60 there is
    // none, and nothing is written. A table that has no counter yet gets none.
    auto lower = Cached("SELECT 1 FROM " + schema + ".sqlite_sequence WHERE name = ? AND seq < ?");
    if (!lower->Bind(1, table).Bind(2, highest).Step()) return;
  }
  // The condition is repeated because another process may have raised the counter since the look
  // above.
  auto raise = Cached("UPDATE " + schema + ".sqlite_sequence SET seq = ?1 WHERE name = ?2 AND seq < ?1");
  raise->Bind(1, highest).Bind(2, table).Run();
}

Connection::Lease Connection::Cached(const std::string& sql) {
  // The entry stays while its statement is lent, so a second lease of the same text finds it empty
  // and prepares another. Entries of the map don't move when it grows, which lets the lease point
  // at the key.
  auto found = cache_.try_emplace(sql).first;
  std::unique_ptr<Statement> statement = std::move(found->second);
  if (!statement) statement = std::make_unique<Statement>(*this, sql);
  return Lease(this, &found->first, std::move(statement));
}

Connection::Lease::~Lease() {
  if (!statement_ || !owner_) return;
  statement_->Reset();
  // When two leases of one text end, the statement of the later one replaces the other, which is
  // finalized.
  owner_->cache_[*sql_] = std::move(statement_);
}

std::string Quoted(std::string_view identifier) {
  std::string quoted = "\"";
  for (const char c : identifier) {
    if (c == '"') quoted += c;
    quoted += c;
  }
  return quoted += '"';
}

Atomic::Atomic(Connection& connection, Target target)
    : connection_(connection), nested_(connection.InTransaction()) {
  try {
    // Savepoints of the same name may be nested: RELEASE and ROLLBACK TO mean the innermost.
    connection_.Run(nested_ ? "SAVEPOINT step" : target == kFile ? "BEGIN IMMEDIATE" : "BEGIN");
  } catch (...) {  // it may have begun when it is interrupted
    if (!nested_) TakeBack();
    throw;
  }
}

void Atomic::TakeBack() {
  // The exchange makes a second call do nothing, such as the destructor's after an explicit one.
  if (!std::exchange(open_, false) || !connection_.InTransaction())
    return;  // some failures end it themselves
  // ROLLBACK TO leaves the savepoint open, hence the RELEASE. The result is ignored, since the
  // destructor comes through here and must not throw.
  sqlite3_exec(connection_.handle(), nested_ ? "ROLLBACK TO step; RELEASE step" : "ROLLBACK", nullptr,
               nullptr, nullptr);
}

void Atomic::Commit() {
  connection_.Run(nested_ ? "RELEASE step" : "COMMIT");
  // Not reached when the commit fails, so the destructor still takes the changes back.
  open_ = false;
}

}  // namespace geodb

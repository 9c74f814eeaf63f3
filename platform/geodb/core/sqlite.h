// SQLite with owners for its handles and exceptions for its failures.
#pragma once

#include <sqlite3.h>

#include <exception>
#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>

#include "geodb/core/value.h"

namespace geodb {

class Connection;

class GEODB_EXPORT Statement {
 public:
  Statement(Connection& connection, std::string_view sql);  // exactly one statement
  Statement(const Statement&) = delete;
  Statement& operator=(const Statement&) = delete;
  ~Statement() { sqlite3_finalize(handle_); }

  // Parameters count from 1. Texts and blobs are not copied: they must live until the statement is reset.
  Statement& Bind(int parameter, const Value& value);
  Statement& Bind(int parameter, int64_t value);
  Statement& Bind(int parameter, double value);
  Statement& Bind(int parameter, std::string_view text);
  Statement& Bind(int parameter, const std::string& text) { return Bind(parameter, std::string_view(text)); }
  Statement& BindCopy(int parameter, const Value& value);  // needs no value that lives on
  Statement& BindNull(int parameter);

  bool Step();  // true: a row is there
  void Run();   // to the end, then reset
  void Reset();

  int ColumnCount() const { return sqlite3_column_count(handle_); }
  bool IsNullAt(int column) const { return sqlite3_column_type(handle_, column) == SQLITE_NULL; }
  int64_t Integer(int column) const { return sqlite3_column_int64(handle_, column); }
  double Real(int column) const { return sqlite3_column_double(handle_, column); }
  std::string_view Text(int column) const;  // until the next step
  Value At(int column) const;

 private:
  Connection& connection_;
  sqlite3_stmt* handle_ = nullptr;
};

class GEODB_EXPORT Connection {
 public:
  Connection(const std::string& path, int flags);
  Connection(const Connection&) = delete;
  Connection& operator=(const Connection&) = delete;
  ~Connection();

  void Run(const std::string& sql);  // one or more statements of our own
  int64_t Number(const std::string& sql);
  // Keeps numbers up to `highest` from being given (again) to rows of an AUTOINCREMENT table.
  void RaiseCounter(const std::string& schema, const std::string& table, int64_t highest);

  // A kept statement, reset when the lease ends. The same text may be leased again meanwhile.
  class Lease {
   public:
    explicit Lease(std::unique_ptr<Statement> statement) : statement_(std::move(statement)) {}  // not kept
    Lease(Connection* owner, const std::string* sql, std::unique_ptr<Statement> statement)
        : owner_(owner), sql_(sql), statement_(std::move(statement)) {}
    Lease(Lease&&) = default;
    ~Lease();
    Statement* operator->() const { return statement_.get(); }
    Statement& operator*() const { return *statement_; }

   private:
    Connection* owner_ = nullptr;
    const std::string* sql_ = nullptr;  // the key of the cache, which is never erased
    std::unique_ptr<Statement> statement_;
  };
  Lease Cached(const std::string& sql);

  int64_t LastId() const { return sqlite3_last_insert_rowid(handle_); }
  int64_t Changes() const { return sqlite3_total_changes64(handle_); }  // grows with every changed row
  bool InTransaction() const { return !sqlite3_get_autocommit(handle_); }
  bool IsReading() const;  // a search has begun and not ended
  [[noreturn]] void Throw(int code);
  // How often the file or memory has failed. Whoever asked for something may have gone on without it.
  int64_t Failures() const { return failures_; }
  [[noreturn]] void ThrowLastFailure() const { std::rethrow_exception(lastFailure_); }
  sqlite3* handle() const { return handle_; }

 private:
  sqlite3* handle_ = nullptr;
  int64_t failures_ = 0;
  std::exception_ptr lastFailure_;
  std::unordered_map<std::string, std::unique_ptr<Statement>> cache_;
};

inline constexpr char kDiskIsFull[] = "The disk is full.";

// What people read when a unique index refuses a row, at once or when edits are saved.
inline constexpr char kDuplicateRow[] = "There is a row with these values already.";

// "name" with its quotes doubled.
std::string Quoted(std::string_view identifier);

// Several changes or none. Opens a transaction, or a savepoint when one is open.
class Atomic {
 public:
  enum Target {
    kFile,       // waits for the right to write the file at once
    kTemporary,  // only tables of this connection are written
  };
  Atomic(Connection& connection, Target target);
  Atomic(const Atomic&) = delete;
  Atomic& operator=(const Atomic&) = delete;
  ~Atomic() { TakeBack(); }
  void Commit();
  void TakeBack();  // everything, unless it was committed

 private:
  Connection& connection_;
  bool nested_;
  bool open_ = true;
};

}  // namespace geodb

/*
 * Collects the matching IDs as packed runs, then fetches the rows behind them page by page. The
 * constructors fill ids_, HasMore takes the next run into run_, Fill reads a page from it and Next
 * hands out the rows, reading one afresh through Refresh when the connection has changed something
 * since. IDs have to be added in ascending order and before the first read, because Add and Next
 * share position_.
 */
#include "geodb/core/search.h"

#include <algorithm>
#include <optional>

#include "geodb/core/sql_text.h"

namespace geodb {
namespace {

constexpr std::size_t kLargestPage = 256;

// Rows have IDs of 32 bits. A damaged file may have others, which nobody can ask for.
template <class Take>
void ForIds(Statement& statement, Take take) {
  while (statement.Step()) {
    const int64_t id = statement.Integer(0);
    if (id == static_cast<int32_t>(id)) take(static_cast<int32_t>(id));
  }
}

}  // namespace

// Seven bits a byte, the lowest first, with the high bit set on all but the last: 300 becomes AC
// 02, and numbers up to 127 take one byte.
void IdRuns::Put(uint64_t number) {
  for (; number > 0x7F; number >>= 7) packed_.push_back(static_cast<uint8_t>(number | 0x80));
  packed_.push_back(static_cast<uint8_t>(number));
}

uint64_t IdRuns::Get() {
  uint64_t number = 0;
  for (int shift = 0;; shift += 7) {
    const uint8_t byte = packed_[read_++];
    number |= uint64_t{byte & 0x7Fu} << shift;
    if (byte < 0x80) return number;
  }
}

// 5, 6, 7 and 10 leave the pair (5, 2) packed and the run 10 to 10 open. A negative first ID wraps
// to a large gap and comes back unchanged when Next adds it as a signed number.
void IdRuns::Add(int64_t id) {
  if (open_ && id == last_ + 1) {
    last_ = id;
    return;
  }
  if (open_) {
    Put(static_cast<uint64_t>(first_ - position_));
    Put(static_cast<uint64_t>(last_ - first_));
    position_ = last_;
  }
  first_ = last_ = id;
  open_ = true;
}

bool IdRuns::Next(Run* run) {
  if (read_ == 0) position_ = 0;
  if (read_ < packed_.size()) {
    run->first = position_ + static_cast<int64_t>(Get());
    run->last = position_ = run->first + static_cast<int64_t>(Get());
    return true;
  }
  // The last run is never packed, so it is handed out from first_ and last_ once the bytes are
  // read.
  if (!open_) return false;
  open_ = false;
  *run = {first_, last_};
  return true;
}

RowSearch::RowSearch(Database& database, Table table, std::vector<int> columns, const std::string& clause,
                     const Extent* extent)
    : database_(database), table_(std::move(table)), columns_(std::move(columns)) {
  if (std::optional<std::vector<int64_t>> named = extent ? std::nullopt : NamedRows(clause, table_->key)) {
    std::ranges::sort(*named);
    const auto repeated = std::ranges::unique(*named);
    // Named IDs aren't looked up here; those without a row drop out when Fill finds nothing for
    // them.
    for (auto id = named->begin(); id != repeated.begin(); ++id) ids_.Add(*id);
    return;
  }
  const Connection::Lease lock = LockFile();
  for (const int32_t id : FindIds(database_, *table_, clause, extent)) ids_.Add(id);
  Fill();  // most searches find a row or two
}

RowSearch::RowSearch(Database& database, Table table, std::vector<int> columns, std::span<const int32_t> ids)
    : database_(database), table_(std::move(table)), columns_(std::move(columns)) {
  for (const int32_t id : ids) ids_.Add(id);
}

// The connection keeps the statement for the next search of the same columns.
Connection::Lease RowSearch::Fetcher() {
  if (sqlRevision_ != table_->revision) {
    sql_ = "SELECT " + Quoted(table_->key);
    for (const int column : columns_)
      sql_ += ", " + Quoted(table_->columns.at(static_cast<std::size_t>(column)));
    sql_ += " FROM " + Quoted(table_->name) + " WHERE " + Quoted(table_->key) +
            " BETWEEN ?1 AND ?2 ORDER BY " + Quoted(table_->key);
    sqlRevision_ = table_->revision;
  }
  return database_.connection().Cached(sql_);
}

// While a statement is open, the others don't lock the file again: rows that lie far apart take one each.
Connection::Lease RowSearch::LockFile() {
  Connection::Lease lock = database_.connection().Cached("SELECT 1 FROM main.sqlite_schema");
  lock->Step();
  return lock;
}

// run_ starts as 1 to 0, which is empty, so the first call takes a run; later ones do when Fill
// has moved first past last.
bool RowSearch::HasMore() { return run_.first <= run_.last || ids_.Next(&run_); }

bool RowSearch::Next(Row* row) {
  for (;;) {
    if (at_ == page_.size()) {
      if (!HasMore()) return false;
      std::optional<Connection::Lease> lock;
      if (!ids_.IsEmpty()) lock.emplace(LockFile());
      Fill();
      // Fill goes through run after run until the page is full, so an empty page means that no row
      // is left.
      if (page_.empty()) return false;
    }
    // The page gets the caller's old row in exchange and uses its storage again.
    std::swap(*row, page_[at_++]);
    if (database_.connection().Changes() == changes_) return true;
    // Fill doubles the size again, to 2, 4 and so on, once nothing has changed between two pages.
    pageSize_ = 1;  // somebody works on the rows while we walk
    if (Refresh(row)) return true;
  }
}

bool RowSearch::Refresh(Row* row) {
  const Connection::Lease lease = Fetcher();
  Statement& fetcher = *lease;
  const bool found = fetcher.Bind(1, row->id).Bind(2, row->id).Step();
  for (std::size_t i = 0; found && i < columns_.size(); ++i)
    row->values[i] = fetcher.At(static_cast<int>(i) + 1);
  return found;
}

void RowSearch::Fill() {
  if (database_.connection().Changes() == changes_) pageSize_ = std::min(pageSize_ * 2, kLargestPage);
  at_ = 0;
  std::size_t count = 0;
  while (count < pageSize_ && HasMore()) {
    // Counted in IDs, not rows: with the run 1 to 1000 and 20 places left it asks for 1 to 20. If
    // five of these are deleted, the loop goes on with 21 to 25.
    const int64_t last = std::min(run_.last, run_.first + static_cast<int64_t>(pageSize_ - count) - 1);
    const Connection::Lease lease = Fetcher();
    Statement& fetcher = *lease;
    fetcher.Bind(1, run_.first).Bind(2, last);
    while (fetcher.Step()) {
      if (count == page_.size()) page_.emplace_back();
      Row& row = page_[count++];  // its storage is used again
      row.id = fetcher.Integer(0);
      row.values.resize(columns_.size());
      for (std::size_t i = 0; i < columns_.size(); ++i) row.values[i] = fetcher.At(static_cast<int>(i) + 1);
    }
    run_.first = last + 1;
  }
  page_.resize(count);
  changes_ = database_.connection().Changes();
}

std::vector<int32_t> FindIds(Database& database, const TableInfo& table, const std::string& clause,
                             const Extent* extent) {
  // Numbers are sorted faster here than rows there.
  const bool isSorted = clause.empty() && !extent;
  std::vector<int32_t> ids;
  const auto statement = database.Select(Quoted(table.key), table, clause, extent, isSorted);
  ForIds(*statement, [&](int32_t id) { ids.push_back(id); });
  if (!isSorted) std::sort(ids.begin(), ids.end());
  return ids;
}

}  // namespace geodb

// Walks the rows that match a clause, in the order of their IDs, while the table may change.
//
// The matching IDs are taken at the start, packed as runs; rows are fetched in pages behind that. No
// statement stays open between two calls, so nothing waits for a search, and memory doesn't grow with its
// result (one or two bytes for a run of rows). Rows deleted since are left out, changed ones come as they are
// now.
#pragma once

#include "geodb/core/database.h"

namespace geodb {

// Ascending IDs as pairs (gap since the last run, length of the run), each a varint of 7 bits a byte.
class GEODB_EXPORT IdRuns {
 public:
  void Add(int64_t id);
  struct Run {
    int64_t first, last;
  };
  bool Next(Run* run);  // read and forget, after the last Add
  bool IsEmpty() const { return read_ == packed_.size() && !open_; }
  std::size_t bytes() const { return packed_.size(); }

 private:
  void Put(uint64_t number);
  uint64_t Get();
  std::vector<uint8_t> packed_;
  std::size_t read_ = 0;
  int64_t first_ = 0, last_ = 0;  // the run being built
  int64_t position_ = 0;          // the end of the last one packed or read
  bool open_ = false;
};

class GEODB_EXPORT RowSearch {
 public:
  struct Row {
    int64_t id = 0;
    std::vector<Value> values;  // the columns that were asked for
  };

  // `columns` are positions in TableInfo::columns; `clause` is from outside.
  RowSearch(Database& database, Table table, std::vector<int> columns, const std::string& clause,
            const Extent* extent);
  // Rows with these IDs.
  RowSearch(Database& database, Table table, std::vector<int> columns, std::span<const int32_t> ascendingIds);
  bool Next(Row* row);

 private:
  void Fill();  // the next page, under LockFile
  bool HasMore();
  bool Refresh(Row* row);
  Connection::Lease Fetcher();
  Connection::Lease LockFile();

  Database& database_;
  const Table table_;
  const std::vector<int> columns_;
  IdRuns ids_;
  IdRuns::Run run_{1, 0};
  std::string sql_;
  int64_t sqlRevision_ = 0;
  std::vector<Row> page_;
  std::size_t at_ = 0;
  std::size_t pageSize_ = 16;
  int64_t changes_ = 0;  // of the connection, when the page was read
};

// The IDs alone, as they are now.
GEODB_EXPORT std::vector<int32_t> FindIds(Database& database, const TableInfo& table,
                                          const std::string& clause, const Extent* extent);

}  // namespace geodb

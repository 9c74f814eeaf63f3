// A set of rows, kept as runs of neighbours: all of a million rows take no more room than one.
#pragma once

#include <cstdint>
#include <vector>

namespace gridworks {

class RowSet {
 public:
  struct Run {
    int32_t first;
    int32_t last;
  };

  // Each answers whether anything changed. Negative rows are never members.
  bool Add(int32_t first, int32_t last);
  bool Add(int32_t row) { return Add(row, row); }
  bool Remove(int32_t first, int32_t last);
  bool Remove(int32_t row) { return Remove(row, row); }
  bool Clear();

  bool Contains(int32_t row) const;
  bool Empty() const { return runs_.empty(); }
  int32_t Count() const;
  int32_t First() const { return runs_.empty() ? -1 : runs_.front().first; }
  const std::vector<Run>& Runs() const { return runs_; }
  std::vector<int32_t> Rows() const;  // ascending

  // Members follow the rows of a table.
  void RowInserted(int32_t at);
  void RowRemoved(int32_t at);
  void RowMoved(int32_t from, int32_t to);

 private:
  std::vector<Run> runs_;  // ascending, at least one row apart
};

}  // namespace gridworks

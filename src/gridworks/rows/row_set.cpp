/*
 * Keeps row numbers as runs that stay ascending and at least one row apart through each change.
 * The binary searches in Add and Contains depend on this order, and the functions for inserted,
 * removed and moved rows renumber the runs without breaking it.
 */
#include "gridworks/rows/row_set.h"

#include <algorithm>

namespace gridworks {

bool RowSet::Add(int32_t first, int32_t last) {
  first = std::max(first, 0);
  if (last < first) return false;
  // Runs that touch the new one melt into it.
  auto from = std::lower_bound(runs_.begin(), runs_.end(), first,
                               [](const Run& run, int32_t row) { return int64_t{run.last} + 1 < row; });
  if (from != runs_.end() && from->first <= first && from->last >= last) return false;
  auto to = from;
  Run whole{first, last};
  // Adding 3 to 5 to the runs 0-2 and 6-8 absorbs both and gives 0-8. The sum is taken in 64 bits
  // because `last` may be the largest int32_t.
  for (; to != runs_.end() && to->first <= int64_t{last} + 1; ++to) {
    whole.first = std::min(whole.first, to->first);
    whole.last = std::max(whole.last, to->last);
  }
  runs_.insert(runs_.erase(from, to), whole);
  return true;
}

bool RowSet::Remove(int32_t first, int32_t last) {
  std::vector<Run> kept;
  bool changed = false;
  for (const Run& run : runs_) {
    if (run.last < first || run.first > last) {
      kept.push_back(run);
      continue;
    }
    changed = true;
    // A run cut in its middle leaves two: 0-9 without 3 to 5 becomes 0-2 and 6-9.
    if (run.first < first) kept.push_back({run.first, first - 1});
    if (run.last > last) kept.push_back({last + 1, run.last});
  }
  runs_ = std::move(kept);
  return changed;
}

bool RowSet::Clear() {
  const bool held = !runs_.empty();
  runs_.clear();
  return held;
}

bool RowSet::Contains(int32_t row) const {
  auto run = std::lower_bound(runs_.begin(), runs_.end(), row,
                              [](const Run& other, int32_t wanted) { return other.last < wanted; });
  return run != runs_.end() && run->first <= row;
}

int32_t RowSet::Count() const {
  int32_t count = 0;
  for (const Run& run : runs_) count += run.last - run.first + 1;
  return count;
}

std::vector<int32_t> RowSet::Rows() const {
  std::vector<int32_t> rows;
  rows.reserve(static_cast<std::size_t>(Count()));
  for (const Run& run : runs_) {
    for (int32_t row = run.first; row <= run.last; ++row) rows.push_back(row);
  }
  return rows;
}

void RowSet::RowInserted(int32_t at) {
  if (at < 0) return;
  for (std::size_t i = 0; i < runs_.size(); ++i) {
    Run& run = runs_[i];
    if (run.last < at) continue;
    if (run.first >= at) {
      ++run.first;
      ++run.last;
      continue;
    }
    // The new row is no member, so it splits the run: 2-6 with a row inserted at 4 becomes 2-3 and
    // 5-7. The ++i below steps over the second part, which is shifted already.
    const Run behind{at + 1, run.last + 1};
    run.last = at - 1;
    runs_.insert(runs_.begin() + static_cast<std::ptrdiff_t>(++i), behind);
  }
}

void RowSet::RowRemoved(int32_t at) {
  if (at < 0) return;
  Remove(at);
  std::vector<Run> moved;
  for (Run run : runs_) {
    if (run.first > at) {
      --run.first;
      --run.last;
    }
    // The gap may have closed: 0-2 and 4-6 without row 3 become 0-5.
    if (!moved.empty() && moved.back().last + 1 == run.first) {
      moved.back().last = run.last;
    } else {
      moved.push_back(run);
    }
  }
  runs_ = std::move(moved);
}

void RowSet::RowMoved(int32_t from, int32_t to) {
  if (from < 0 || to < 0) return;
  // Asked before RowRemoved forgets it. `to` is the place after the move, counted with the row
  // already taken out.
  const bool member = Contains(from);
  RowRemoved(from);
  RowInserted(to);
  if (member) Add(to);
}

}  // namespace gridworks

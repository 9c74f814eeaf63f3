// Records that a person goes through one by one and settles.
#pragma once

#include <algorithm>
#include <vector>

namespace markcraft {

template <class Record>
class RecordList {
 public:
  void Fill(std::vector<Record> records) {
    records_ = std::move(records);
    current_ = 0;
  }
  const std::vector<Record>& records() const { return records_; }
  int count() const { return static_cast<int>(records_.size()); }
  int position() const { return count() == 0 ? 0 : current_ + 1; }  // from 1 on; 0: there is none
  const Record* current() const { return count() == 0 ? nullptr : &records_[current_]; }

  // False: it is there already, or there is no such record.
  bool GoTo(int index) {
    if (index == current_ || index < 0 || index >= count()) return false;
    current_ = index;
    return true;
  }
  // The next one takes its place, behind the last one the one before.
  void RemoveCurrent() {
    if (count() == 0) return;
    records_.erase(records_.begin() + current_);
    current_ = std::max(std::min(current_, count() - 1), 0);
  }

 private:
  std::vector<Record> records_;
  int current_ = 0;
};

}  // namespace markcraft

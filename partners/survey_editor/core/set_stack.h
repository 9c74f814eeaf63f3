// Result sets that the user has had before him, for going back and forward. A new one takes the place of
// those that he had gone back from.
#pragma once

#include <algorithm>
#include <vector>

namespace survey_editor {

template <class Set>
class SetStack {
 public:
  int Count() const { return static_cast<int>(sets_.size()); }
  int Active() const { return active_; }  // -1: none
  int Most() const { return most_; }
  bool Has(int index) const { return index >= 0 && index < Count(); }
  Set& operator[](int index) { return sets_[index]; }
  Set* ActiveSet() { return active_ < 0 ? nullptr : &(*this)[active_]; }
  const Set* ActiveSet() const { return active_ < 0 ? nullptr : &sets_[active_]; }

  void Add(Set set) {
    sets_.resize(static_cast<std::size_t>(active_ + 1));
    sets_.push_back(std::move(set));
    active_ = Count() - 1;
    DropOldest();
  }
  void Activate(int index) { active_ = index; }
  void Remove(int index) {
    sets_.erase(sets_.begin() + index);
    if (active_ > index || active_ == Count()) --active_;
  }
  void Clear() {
    sets_.clear();
    active_ = -1;
  }
  void SetMost(int most) {
    most_ = std::max(1, most);
    DropOldest();
  }

 private:
  // The active one stays, and as many around it as may.
  void DropOldest() {
    while (Count() > most_) Remove(active_ > 0 ? 0 : Count() - 1);
  }

  std::vector<Set> sets_;
  int active_ = -1;
  int most_ = 10;
};

}  // namespace survey_editor

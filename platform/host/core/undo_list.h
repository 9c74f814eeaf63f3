// What has been done and can be taken back, and what has been taken back and can be done again.
#pragma once

#include <algorithm>
#include <iterator>
#include <utility>
#include <vector>

namespace host {

template <class Step>
class UndoList {
 public:
  const Step* ToUndo() const { return undo_.empty() ? nullptr : &undo_.back(); }
  const Step* ToRedo() const { return redo_.empty() ? nullptr : &redo_.back(); }

  template <class Predicate>
  auto CountUndo(Predicate which) const {
    return std::count_if(undo_.begin(), undo_.end(), which);
  }

  // New work: what had been taken back can't be done again.
  void Add(Step step) {
    redo_.clear();
    undo_.push_back(std::move(step));
  }
  // The last step for which `which` is true changes sides.
  template <class Predicate>
  void Undone(Predicate which) {
    Move(undo_, redo_, which);
  }
  template <class Predicate>
  void Redone(Predicate which) {
    Move(redo_, undo_, which);
  }

  template <class Predicate>
  void ForgetRedo(Predicate which) {
    std::erase_if(redo_, which);
  }

  // Forgets the steps for which `ends` is true.
  template <class Predicate>
  void Remove(Predicate ends) {
    std::erase_if(undo_, ends);
    std::erase_if(redo_, ends);
  }

 private:
  template <class Predicate>
  static void Move(std::vector<Step>& from, std::vector<Step>& to, Predicate which) {
    const auto last = std::find_if(from.rbegin(), from.rend(), which);
    if (last == from.rend()) return;
    to.push_back(std::move(*last));
    from.erase(std::next(last).base());
  }

  std::vector<Step> undo_, redo_;
};

}  // namespace host

// What has been done and can be taken back, and what has been taken back and can be done again.
#pragma once

#include <utility>
#include <vector>

namespace host {

template <class Step>
class UndoList {
 public:
  const Step* ToUndo() const { return undo_.empty() ? nullptr : &undo_.back(); }
  const Step* ToRedo() const { return redo_.empty() ? nullptr : &redo_.back(); }

  // New work: what had been taken back can't be done again.
  void Add(Step step) {
    redo_.clear();
    undo_.push_back(std::move(step));
  }
  void Undone() { Move(undo_, redo_); }
  void Redone() { Move(redo_, undo_); }

  // Forgets the steps for which `ends` is true.
  template <class Predicate>
  void Remove(Predicate ends) {
    std::erase_if(undo_, ends);
    std::erase_if(redo_, ends);
  }
  void DropRedo() { redo_.clear(); }

 private:
  static void Move(std::vector<Step>& from, std::vector<Step>& to) {
    if (from.empty()) return;
    Step step = std::move(from.back());
    from.pop_back();
    to.push_back(std::move(step));
  }

  std::vector<Step> undo_, redo_;
};

}  // namespace host

// Who takes part in the one open edit operation. The first owner's start begins it, the last one's stop ends
// it.
#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace host {

class SharedOperation {
 public:
  using Owner = const void*;

  enum class Step {
    kNone,     // nothing to do with the operation itself
    kBegin,    // the caller opens it, and calls Forget when that fails
    kEnd,      // the caller closes it under name()
    kRefused,  // this owner takes part already, or doesn't take part (any more)
  };

  bool open() const { return !owners_.empty(); }
  const std::u16string& name() const { return name_; }

  Step Start(Owner owner) {
    if (Has(owner)) return Step::kRefused;
    owners_.push_back(owner);
    if (owners_.size() > 1) return Step::kNone;
    name_.clear();
    return Step::kBegin;
  }
  // The last name that isn't empty counts.
  Step Stop(Owner owner, std::u16string_view name) {
    if (std::erase(owners_, owner) == 0) return Step::kRefused;
    if (!name.empty()) name_ = name;
    return owners_.empty() ? Step::kEnd : Step::kNone;
  }
  // True: the caller takes the operation back. Nobody takes part any more.
  bool Abort(Owner owner) {
    if (!Has(owner)) return false;
    owners_.clear();
    return true;
  }
  void Forget() { owners_.clear(); }

 private:
  bool Has(Owner owner) const {
    for (Owner other : owners_) {
      if (other == owner) return true;
    }
    return false;
  }

  std::vector<Owner> owners_;
  std::u16string name_;
};

}  // namespace host

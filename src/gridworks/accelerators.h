// Keys and pointer gestures that a client wants to hear of before the grid acts on them itself. Those that
// match are offered by ascending number.
#pragma once

#include <algorithm>
#include <cstdint>
#include <map>

#include "idl/gridworks.h"

namespace gridworks {

// One modifier in common is enough: Ctrl also stands for Ctrl+Shift.
inline bool ModifiersMatch(int32_t wanted, int32_t pressed) {
  return wanted == pressed || (wanted & pressed) != 0;
}

struct KeyAccelerator {
  int32_t key = 0;
  int32_t modifiers = 0;
  bool Matches(const KeyAccelerator& pressed) const {
    return key == pressed.key && ModifiersMatch(modifiers, pressed.modifiers);
  }
};

struct PointerAccelerator {
  int32_t button = bcNone;
  int32_t operation = poDown;
  int32_t modifiers = 0;
  int32_t regions = 0;
  bool Matches(const PointerAccelerator& used) const {
    return button == used.button && operation == used.operation && (regions & used.regions) &&
           ModifiersMatch(modifiers, used.modifiers);
  }
};

template <class Accelerator>
class AcceleratorTable {
 public:
  bool Add(int32_t id, const Accelerator& accelerator) {
    return id >= 0 && table_.emplace(id, accelerator).second;
  }
  void Remove(int32_t id) { table_.erase(id); }
  template <class Wanted>
  bool Has(Wanted wanted) const {
    return std::any_of(table_.begin(), table_.end(), [&](const auto& entry) { return wanted(entry.second); });
  }

  // Offers matches until `offer` takes one; whether one was taken. A handler that removes the accelerator it
  // is asked about ends the search.
  template <class Offer>
  bool Dispatch(const Accelerator& used, Offer offer) const {
    auto at = table_.begin();
    while (at != table_.end()) {
      const int32_t id = at->first;
      if (at->second.Matches(used)) {
        if (offer(id)) return true;
        at = table_.find(id);
        if (at == table_.end()) return false;
      }
      ++at;
    }
    return false;
  }

 private:
  std::map<int32_t, Accelerator> table_;
};

}  // namespace gridworks

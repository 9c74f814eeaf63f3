#pragma once

#include <cstdint>
#include <random>
#include <span>
#include <string_view>

namespace program {

// Choices that are the same for the same number, on each machine.
class Chance {
 public:
  explicit Chance(uint32_t seed) : generator_(seed) {}

  int Below(int count) {
    return count > 1 ? static_cast<int>(generator_() % static_cast<uint32_t>(count)) : 0;
  }
  bool OneIn(int count) { return Below(count) == 0; }
  // Of something that has a size and isn't empty.
  template <class List>
  auto& Of(const List& list) {
    return *(std::begin(list) + Below(static_cast<int>(std::size(list))));
  }

 private:
  std::mt19937 generator_;
};

}  // namespace program

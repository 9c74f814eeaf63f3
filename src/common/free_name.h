#pragma once

#include <string>

namespace common {

// A name to propose: the first of name(number), name(number + 1), ... that isn't `taken`. The last one tried
// when a thousand are.
template <class Name, class Taken>
std::u16string FreeName(int number, Name name, Taken taken) {
  std::u16string proposed = name(number);
  for (int i = 1; i < 1000 && taken(proposed); ++i) proposed = name(number + i);
  return proposed;
}

}  // namespace common

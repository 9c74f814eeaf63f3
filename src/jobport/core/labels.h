// Geodimeter job files, as total stations write them: labels with values, one or more in a line.
//
//   23=1112
//   2=ST1 3=1.55 6=1.3
//   5=P1 4=TREE 7=90.3000 8=89.5959 9=50.000
//
// A value goes on until the next label. Blanks in it don't count.
#pragma once

#include <cstddef>
#include <string>
#include <string_view>

namespace jobport {

inline constexpr std::size_t kLongestLabel = 4, kLongestValue = 17;

struct Label {
  int number = 0;
  std::string name, value;
  bool isLabel = true;  // false: its name is no number, or too long for one
};

// The labels of one line.
class LabelReader {
 public:
  explicit LabelReader(std::string_view line) : rest_(line) {}
  bool Next(Label* label);

 private:
  std::string_view rest_;
};

}  // namespace jobport

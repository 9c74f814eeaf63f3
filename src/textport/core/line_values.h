// The values of a line.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace textport {

struct LineLayout {
  bool fixed = false;
  // Of lines with separators. Several in a row may count as one, but one at the start always makes an empty
  // first value, and one at the end none.
  std::u16string separators;
  bool joinSeparators = false;
  // Of lines with fixed columns, side by side from the start. The last one takes the rest of the line.
  std::vector<int32_t> widths;
};

// All that an import template says of a file, its unit excepted.
struct FileLayout {
  LineLayout lines;
  std::vector<int32_t> types;  // voskSurveyAIWColumnID of each column
  std::u16string keyword;
  int32_t ignoredAtTop = 0, ignoredAtBottom = 0;
};

// Cells behind the end of the line are missing. False: nothing in the line makes columns of it, so it is one
// value whatever the layout says.
bool SplitLine(std::u16string_view line, const LineLayout& layout, std::vector<std::u16string_view>* values);

}  // namespace textport

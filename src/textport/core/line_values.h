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
  // Of lines with fixed columns, side by side from the start. A word that goes on behind the last one belongs
  // to it as a whole: numbers grow within a file. What follows that is in no column.
  std::vector<int32_t> widths;
};

// All that an import template says of a file, its unit excepted.
struct FileLayout {
  LineLayout lines;
  std::vector<int32_t> types;  // voskSurveyAIWColumnID of each column
  std::u16string keyword;
  int32_t ignoredAtTop = 0, ignoredAtBottom = 0;
};

// The characters that the last fixed column has in this line, from `start` on.
std::size_t LastColumnWidth(std::u16string_view line, std::size_t start, int32_t width);

// Cells behind the end of the line are missing. False: nothing in the line makes columns of it, so it is one
// value whatever the layout says.
bool SplitLine(std::u16string_view line, const LineLayout& layout, std::vector<std::u16string_view>* values);

}  // namespace textport

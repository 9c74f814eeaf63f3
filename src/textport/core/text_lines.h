// A text file as lines that count: import and preview look at the same ones.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace textport {

struct TextLine {
  std::size_t number;  // in the file, from 1
  std::u16string_view text;
};

// With a keyword only what stands behind its first occurrence in a line is read. Lines without content don't
// count, neither do those without the keyword.
std::vector<TextLine> ReadLines(std::u16string_view text, std::u16string_view keyword);

// The lines that remain when so many are ignored at both ends; possibly none.
struct LineRange {
  std::size_t begin = 0, end = 0;
};
LineRange WithoutIgnored(std::size_t count, int32_t atTop, int32_t atBottom);

}  // namespace textport

#include "textport/core/text_lines.h"

#include <algorithm>

#include "common/field_files/lines.h"
#include "os/text.h"

namespace textport {
namespace {

// Files end with a control character or with zeros where a device lost its power.
bool HasContent(std::u16string_view line) {
  return std::ranges::any_of(line, [](char16_t c) { return c > u' ' && !os::IsSpace(c); });
}

}  // namespace

std::vector<TextLine> ReadLines(std::u16string_view text, std::u16string_view keyword) {
  std::vector<TextLine> lines;
  for (common::LineReader<char16_t> reader(text); reader.Next();) {
    std::u16string_view line = reader.line();
    if (!keyword.empty()) {
      const std::size_t found = line.find(keyword);
      if (found == line.npos) continue;
      line.remove_prefix(found + keyword.size());
    }
    if (HasContent(line)) lines.push_back({reader.number(), line});
  }
  return lines;
}

LineRange WithoutIgnored(std::size_t count, int32_t atTop, int32_t atBottom) {
  const auto top = static_cast<std::size_t>(std::max(atTop, 0)),
             bottom = static_cast<std::size_t>(std::max(atBottom, 0));
  return top + bottom < count ? LineRange{top, count - bottom} : LineRange{};
}

}  // namespace textport

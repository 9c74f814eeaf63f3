#include "textport/core/line_values.h"

#include <algorithm>

#include "os/text.h"

namespace textport {
namespace {

void SplitFixed(std::u16string_view line, const std::vector<int32_t>& widths,
                std::vector<std::u16string_view>* values) {
  std::size_t start = 0;
  for (std::size_t i = 0; i < widths.size() && (i == 0 || start < line.size()); ++i) {
    const bool last = i + 1 == widths.size();
    const std::size_t width =
        last ? LastColumnWidth(line, start, widths[i]) : static_cast<std::size_t>(std::max(widths[i], 0));
    values->push_back(os::Trim(line.substr(std::min(start, line.size()), width)));
    start += width;
  }
}

}  // namespace

std::size_t LastColumnWidth(std::u16string_view line, std::size_t start, int32_t width) {
  if (start >= line.size()) return 0;
  if (width <= 0) return line.size() - start;
  std::size_t end = std::min(start + static_cast<std::size_t>(width), line.size());
  while (end < line.size() && !os::IsSpace(line[end - 1]) && !os::IsSpace(line[end])) ++end;
  return end - start;
}

bool SplitLine(std::u16string_view line, const LineLayout& layout, std::vector<std::u16string_view>* values) {
  values->clear();
  if (layout.fixed) {
    SplitFixed(line, layout.widths, values);
    return values->size() > 1;
  }
  const bool cut = line.find_first_of(layout.separators) != line.npos;
  while (!line.empty()) {
    const std::size_t end = line.find_first_of(layout.separators);
    values->push_back(line.substr(0, end));
    if (end == line.npos) break;
    line.remove_prefix(end + 1);
    if (!layout.joinSeparators) continue;
    line.remove_prefix(std::min(line.find_first_not_of(layout.separators), line.size()));
  }
  return cut;
}

}  // namespace textport

#include "textport/core/preview.h"

#include <algorithm>

namespace textport {

void Preview::Arrange(const FileLayout& layout) {
  const std::vector<TextLine> lines = ReadLines(text_, layout.keyword);
  const LineRange range = WithoutIgnored(lines.size(), layout.ignoredAtTop, layout.ignoredAtBottom);
  const LineLayout& cut = layout.lines;
  lineCount_ = lines.size();
  rows_.clear();
  columns_.clear();
  std::vector<std::u16string_view> values;
  for (std::size_t i = range.begin; i < range.end; ++i) {
    if (i == range.begin + kShownAtEachEnd && range.end - i > kShownAtEachEnd) {
      rows_.push_back({});
      i = range.end - kShownAtEachEnd;
    }
    Row row = {lines[i].number, {}};
    const std::u16string_view line = lines[i].text.substr(0, kMostCharacters);
    if (!cut.fixed) {
      SplitLine(line, cut, &values);
      values.resize(std::min(values.size(), kMostColumns));
      row.cells.assign(values.begin(), values.end());
    } else {
      // As they stand, so that columns are straight.
      std::size_t start = 0;
      for (std::size_t column = 0; column < std::max<std::size_t>(cut.widths.size(), 1); ++column) {
        const bool last = column + 1 >= cut.widths.size();
        const auto width =
            last ? std::u16string_view::npos : static_cast<std::size_t>(std::max(cut.widths[column], 0));
        row.cells.emplace_back(line.substr(std::min(start, line.size()), width));
        if (!last) start += width;
      }
    }
    // Tabs are drawn without a width, and each character must stand where a click finds it.
    for (std::u16string& cell : row.cells) {
      std::ranges::replace_if(
          cell, [](char16_t c) { return c < u' '; }, u' ');
    }
    columns_.resize(std::max(columns_.size(), row.cells.size()));
    for (std::size_t column = 0; column < row.cells.size(); ++column) {
      columns_[column].width =
          std::max(columns_[column].width, static_cast<int32_t>(row.cells[column].size()));
    }
    rows_.push_back(std::move(row));
  }
  int32_t start = 0;
  for (std::size_t column = 0; column < columns_.size(); ++column) {
    if (cut.fixed && column + 1 < cut.widths.size()) columns_[column].width = std::max(cut.widths[column], 0);
    columns_[column].start = start;
    start += columns_[column].width;
  }
}

}  // namespace textport

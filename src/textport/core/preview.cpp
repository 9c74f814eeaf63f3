#include "textport/core/preview.h"

#include <algorithm>

#include "os/text.h"

namespace textport {
namespace {

// Fixed columns, with one more where lines go on behind the last one. A single one is nobody's choice: it
// takes whole lines.
std::vector<int32_t> WithRest(std::vector<int32_t> widths, const std::vector<std::u16string_view>& lines) {
  if (widths.size() < 2 || widths.back() <= 0) return widths;
  std::size_t start = 0, width = 0;
  for (std::size_t i = 0; i + 1 < widths.size(); ++i)
    start += static_cast<std::size_t>(std::max(widths[i], 0));
  for (const std::u16string_view line : lines) {
    width = std::max(width, LastColumnWidth(line, start, widths.back()));
  }
  const auto goesOn = [end = start + width](std::u16string_view line) {
    return line.size() > end && !os::Trim(line.substr(end)).empty();
  };
  if (std::ranges::none_of(lines, goesOn)) return widths;
  widths.back() = static_cast<int32_t>(width);
  widths.push_back(0);
  return widths;
}

}  // namespace

void Preview::Arrange(const FileLayout& layout) {
  const std::vector<TextLine> lines = ReadLines(text_, layout.keyword);
  const LineRange range = WithoutIgnored(lines.size(), layout.ignoredAtTop, layout.ignoredAtBottom);
  const LineLayout& cut = layout.lines;
  lineCount_ = lines.size();
  rows_.clear();
  columns_.clear();
  std::vector<std::u16string_view> shown, values;  // a line for each row
  for (std::size_t i = range.begin; i < range.end; ++i) {
    if (i == range.begin + kShownAtEachEnd && range.end - i > kShownAtEachEnd) {
      rows_.push_back({});
      shown.push_back({});
      i = range.end - kShownAtEachEnd;
    }
    rows_.push_back({lines[i].number, {}});
    shown.push_back(lines[i].text.substr(0, kMostCharacters));
  }
  const std::vector<int32_t> widths = cut.fixed ? WithRest(cut.widths, shown) : cut.widths;
  for (std::size_t i = 0; i < rows_.size(); ++i) {
    Row& row = rows_[i];
    const std::u16string_view line = shown[i];
    if (row.number == 0) continue;
    if (!cut.fixed) {
      SplitLine(line, cut, &values);
      values.resize(std::min(values.size(), kMostColumns));
      row.cells.assign(values.begin(), values.end());
    } else {
      // As they stand, so that columns are straight.
      std::size_t start = 0;
      for (std::size_t column = 0; column < std::max<std::size_t>(widths.size(), 1); ++column) {
        const bool last = column + 1 >= widths.size();
        const auto width =
            last ? std::u16string_view::npos : static_cast<std::size_t>(std::max(widths[column], 0));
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
  }
  int32_t start = 0;
  for (std::size_t column = 0; column < columns_.size(); ++column) {
    if (cut.fixed && column + 1 < widths.size()) columns_[column].width = std::max(widths[column], 0);
    columns_[column].start = start;
    start += columns_[column].width;
  }
}

}  // namespace textport

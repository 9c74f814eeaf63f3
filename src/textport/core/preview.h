// The beginning and the end of a file as a template cuts it: what the import wizard shows.
#pragma once

#include "textport/core/line_values.h"
#include "textport/core/text_lines.h"

namespace textport {

class Preview {
 public:
  static constexpr std::size_t kShownAtEachEnd = 50;
  // Of a line: what isn't text may have no line ends.
  static constexpr std::size_t kMostColumns = 200, kMostCharacters = 2000;
  struct Row {
    std::size_t number;  // in the file; 0: lines are left out here
    std::vector<std::u16string> cells;
  };
  struct Column {
    int32_t start;
    int32_t width;  // characters
  };

  explicit Preview(std::u16string text = {}) : text_(std::move(text)) {}

  void Arrange(const FileLayout& layout);
  const std::vector<Row>& rows() const { return rows_; }
  // As wide as the longest cell; fixed ones as the template says, with a last one to the end of the longest
  // line.
  const std::vector<Column>& columns() const { return columns_; }
  std::size_t lineCount() const { return lineCount_; }  // of the file, with content

 private:
  std::u16string text_;
  std::vector<Row> rows_;
  std::vector<Column> columns_;
  std::size_t lineCount_ = 0;
};

}  // namespace textport

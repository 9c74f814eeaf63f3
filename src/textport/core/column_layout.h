// The columns of a line and what they are called, as the import wizard edits them.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace textport {

struct Column {
  int32_t type = 0;    // voskSurveyAIWColumnID
  int32_t start = -1;  // in characters; -1: not known
  int32_t width = -1;
  friend bool operator==(const Column&, const Column&) = default;
};

std::u16string ColumnLabel(int32_t type);  // empty: the column isn't read

// Positions are measured by adding up the widths from 0. False: a column begins there already.
bool InsertColumn(const Column& column, std::vector<Column>* columns);
// Its width goes to the column before.
void RemoveColumn(std::size_t index, std::vector<Column>* columns);

}  // namespace textport

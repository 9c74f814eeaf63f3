#include "textport/core/column_layout.h"

namespace textport {

std::u16string ColumnLabel(int32_t type) {
  static constexpr std::u16string_view kLabels[] = {
      u"",    u"Point Id", u"Easting", u"Northing", u"Height", u"Date", u"Remarks", u"M0", u"Qxx",
      u"Qxy", u"Qxz",      u"Qyy",     u"Qyz",      u"Qzz",    u"Ra",   u"Rl",      u"Rw", u"Rh"};
  return type > 0 && static_cast<std::size_t>(type) < std::size(kLabels) ? std::u16string(kLabels[type])
                                                                         : u"";
}

bool InsertColumn(const Column& column, std::vector<Column>* columns) {
  int64_t start = 0;
  for (auto split = columns->begin(); split != columns->end(); ++split) {
    const int64_t end = start + split->width;
    if (column.start >= end) {
      start = end;
      continue;
    }
    if (column.start == start) return false;
    const Column right = {column.type, column.start, static_cast<int32_t>(end - column.start)};
    split->width = static_cast<int32_t>(column.start - start);
    columns->insert(split + 1, right);
    return true;
  }
  columns->push_back(column);
  return true;
}

void RemoveColumn(std::size_t index, std::vector<Column>* columns) {
  if (index > 0) (*columns)[index - 1].width += (*columns)[index].width;
  columns->erase(columns->begin() + static_cast<std::ptrdiff_t>(index));
}

}  // namespace textport

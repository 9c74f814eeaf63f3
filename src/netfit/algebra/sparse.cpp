/*
 * Builds, reads and transposes matrices stored by rows, and multiplies them by vectors. Clear
 * comes first, then Add for the entries of a row and EndRow to close it, which also sorts them.
 * The other functions rely on every row being closed.
 */
#include "netfit/algebra/sparse.h"

#include <algorithm>

namespace netfit {

double Sparse::At(uint32_t row, uint32_t column) const {
  const auto columns = Columns(row);
  // Binary search, which needs the ascending order that EndRow makes.
  const auto found = std::lower_bound(columns.begin(), columns.end(), column);
  return found != columns.end() && *found == column ? Values(row)[found - columns.begin()] : 0;
}

void Sparse::Clear(uint32_t columns) {
  rows = 0;
  cols = columns;
  end.assign(1, 0);
  col.clear();
  val.clear();
}

// Insertion sort: rows are short and nearly in order.
void Sparse::EndRow() {
  // Equal columns aren't merged: the products add both, At finds the first.
  for (size_t i = end.back() + 1; i < col.size(); ++i)
    for (size_t k = i; k > end.back() && col[k - 1] > col[k]; --k) {
      std::swap(col[k - 1], col[k]);
      std::swap(val[k - 1], val[k]);
    }
  end.push_back(col.size());
  ++rows;
}

Sparse Sparse::Transposed() const {
  Sparse out;
  out.rows = cols;
  out.cols = rows;
  out.end.assign(cols + 1, 0);
  out.col.resize(col.size());
  out.val.resize(val.size());
  for (uint32_t c : col) ++out.end[c];
  for (uint32_t c = 1; c <= cols; ++c) out.end[c] += out.end[c - 1];
  // next[c - 1] is where row c of the result continues: column counts 2, 0, 1 give the starts 0,
  // 2, 2.
  std::vector<size_t> next(out.end.begin(), out.end.end() - (cols ? 1 : 0));
  for (uint32_t r = 1; r <= rows; ++r)
    for (size_t i = end[r - 1]; i < end[r]; ++i) {
      // Rows are read in ascending order, so the result needs no sorting.
      const size_t to = next[col[i] - 1]++;
      out.col[to] = r;
      out.val[to] = val[i];
    }
  return out;
}

std::vector<double> Multiply(const Sparse& matrix, const std::vector<double>& x) {
  std::vector<double> y(matrix.rows + 1);
  for (uint32_t r = 1; r <= matrix.rows; ++r)
    for (size_t i = matrix.end[r - 1]; i < matrix.end[r]; ++i) y[r] += matrix.val[i] * x[matrix.col[i]];
  return y;
}

std::vector<double> MultiplyTransposed(const Sparse& matrix, const std::vector<double>& x) {
  std::vector<double> y(matrix.cols + 1);
  for (uint32_t r = 1; r <= matrix.rows; ++r)
    for (size_t i = matrix.end[r - 1]; i < matrix.end[r]; ++i) y[matrix.col[i]] += matrix.val[i] * x[r];
  return y;
}

}  // namespace netfit

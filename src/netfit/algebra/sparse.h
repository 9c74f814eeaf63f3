// A sparse matrix by rows. Rows and columns are numbered from 1; a row's columns ascend.
#pragma once

#include <cstdint>
#include <span>
#include <vector>

namespace netfit {

struct Sparse {
  uint32_t rows = 0, cols = 0;
  std::vector<size_t> end{0};  // row r holds the entries end[r - 1] to end[r] - 1
  std::vector<uint32_t> col;
  std::vector<double> val;

  std::span<const uint32_t> Columns(uint32_t row) const {
    return {col.data() + end[row - 1], end[row] - end[row - 1]};
  }
  std::span<const double> Values(uint32_t row) const {
    return {val.data() + end[row - 1], end[row] - end[row - 1]};
  }
  double At(uint32_t row, uint32_t column) const;  // 0 when not stored

  void Clear(uint32_t columns);  // no rows
  // Appends an entry to the row being built; EndRow sorts and closes it.
  void Add(uint32_t column, double value) {
    col.push_back(column);
    val.push_back(value);
  }
  void EndRow();

  Sparse Transposed() const;
};

// Vectors are 1-based, too: element 0 is unused.
std::vector<double> Multiply(const Sparse& matrix, const std::vector<double>& x);
std::vector<double> MultiplyTransposed(const Sparse& matrix, const std::vector<double>& x);

}  // namespace netfit

// Dense matrix product, the inner loop of the factorisation and of the sparse inverse.
#pragma once

#include <cstddef>
#include <vector>

namespace netfit {

// A dense matrix in someone's memory; element (r, c) is at data[r * row + c * column].
struct View {
  const double* data;
  ptrdiff_t row, column;
};

// C -= A Bᵀ with A m x k, B n x k and C m x n stored by columns, `ldc` apart. With `lower`, elements above
// the diagonal of C may be left as they are. `work` is reused from call to call.
void SubtractProduct(double* c, size_t ldc, View a, View b, size_t m, size_t n, size_t k, bool lower,
                     std::vector<double>& work);

}  // namespace netfit

#include "netfit/algebra/product.h"

#include <algorithm>

// Method: both factors are copied into strips of 12 and 4 rows, whose products stay in registers (Goto and
// van de Geijn 2008, reduced to one level). The strips are padded with zeros, so that there is one inner loop
// only. Processors with fused multiply-add run the same source compiled for them.

namespace netfit {
namespace {

constexpr size_t kTileRows = 12, kTileColumns = 4, kDepth = 256;

typedef double Vector __attribute__((vector_size(32)));

[[gnu::always_inline]] inline void Tile(const double* a, const double* b, size_t k, double* out) {
  Vector sum[kTileColumns][3] = {};
  for (size_t p = 0; p < k; ++p, a += kTileRows, b += kTileColumns) {
    const Vector* rows = reinterpret_cast<const Vector*>(a);
    const Vector a0 = rows[0], a1 = rows[1], a2 = rows[2];
    for (size_t j = 0; j < kTileColumns; ++j) {
      sum[j][0] += a0 * b[j];
      sum[j][1] += a1 * b[j];
      sum[j][2] += a2 * b[j];
    }
  }
  for (size_t j = 0; j < kTileColumns; ++j)
    for (size_t i = 0; i < 3; ++i) reinterpret_cast<Vector*>(out)[j * 3 + i] = sum[j][i];
}

void TilePlain(const double* a, const double* b, size_t k, double* out) { Tile(a, b, k, out); }
#if defined(__x86_64__)
[[gnu::target("avx2,fma")]] void TileFused(const double* a, const double* b, size_t k, double* out) {
  Tile(a, b, k, out);
}
const auto tile = __builtin_cpu_supports("avx2") && __builtin_cpu_supports("fma") ? TileFused : TilePlain;
#else
const auto tile = TilePlain;
#endif

// Rows `from` to `from + strip` of the view, columns side by side.
void Pack(View view, size_t from, size_t rows, size_t strip, size_t k, double* out) {
  const size_t count = std::min(strip, rows - from);
  const double* source = view.data + static_cast<ptrdiff_t>(from) * view.row;
  for (size_t p = 0; p < k; ++p, source += view.column, out += strip) {
    for (size_t i = 0; i < count; ++i) out[i] = source[static_cast<ptrdiff_t>(i) * view.row];
    for (size_t i = count; i < strip; ++i) out[i] = 0;
  }
}

}  // namespace

void SubtractProduct(double* c, size_t ldc, View a, View b, size_t m, size_t n, size_t k, bool lower,
                     std::vector<double>& work) {
  const size_t strips = (n + kTileColumns - 1) / kTileColumns;
  const size_t depth = std::min(k, kDepth);
  work.resize(std::max(work.size(), depth * (strips * kTileColumns + kTileRows) + 4));
  // Aligned for whole vectors.
  double* packedA = work.data() + (4 - reinterpret_cast<size_t>(work.data()) / sizeof(double) % 4) % 4;
  double* packedB = packedA + depth * kTileRows;
  for (size_t p = 0; p < k; p += kDepth) {
    const size_t d = std::min(kDepth, k - p);
    const View aPart{a.data + static_cast<ptrdiff_t>(p) * a.column, a.row, a.column};
    const View bPart{b.data + static_cast<ptrdiff_t>(p) * b.column, b.row, b.column};
    for (size_t s = 0; s < strips; ++s)
      Pack(bPart, s * kTileColumns, n, kTileColumns, d, packedB + s * kTileColumns * d);
    for (size_t i = 0; i < m; i += kTileRows) {
      Pack(aPart, i, m, kTileRows, d, packedA);
      const size_t rows = std::min(kTileRows, m - i);
      for (size_t j = 0; j < n; j += kTileColumns) {
        if (lower && i + rows <= j) break;
        alignas(32) double out[kTileRows * kTileColumns];
        tile(packedA, packedB + j * d, d, out);
        const size_t columns = std::min(kTileColumns, n - j);
        for (size_t jj = 0; jj < columns; ++jj) {
          double* target = c + (j + jj) * ldc + i;
          for (size_t ii = 0; ii < rows; ++ii) target[ii] -= out[jj * kTileRows + ii];
        }
      }
    }
  }
}

}  // namespace netfit

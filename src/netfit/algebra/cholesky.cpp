/*
 * Factorises a sparse symmetric matrix into L Lᵀ, solves with the factor and computes the part of
 * the inverse that lies in its pattern. Factorise analyses the pattern first when it differs from
 * the last one: the elimination tree gives the size of each column, columns are grouped into
 * supernodes, and each supernode gets a dense block in factor_. Solve and Invert need a factor;
 * Inverse reads what Invert left in inverse_, which has the same layout. Columns and rows count
 * from 0 in here but from 1 in Sparse and the vectors, hence the many + 1 and - 1.
 */
#include "netfit/algebra/cholesky.h"

#include <algorithm>
#include <cmath>

#include "netfit/algebra/product.h"

namespace netfit {
namespace {

constexpr uint32_t kNone = UINT32_MAX;
// Of a supernode; wider ones are cut, so that the work stays in the products.
constexpr uint32_t kMaxWidth = 128;

// Whether to put two neighbouring groups of columns together although that stores zeros: fewer, larger
// blocks.
bool WorthMerging(uint32_t width, size_t zeros, size_t size) {
  // Up to 8 columns merge whatever the zeros; above that the share allowed falls. With 20 columns,
  // 30 zeros in 400 elements (0.075) pass and 60 (0.15) don't.
  const double share = static_cast<double>(zeros) / static_cast<double>(size);
  return zeros == 0 || width <= 8 || (width <= 16 && share < 0.5) || (width <= 48 && share < 0.1) ||
         share < 0.03;
}

struct EliminationTree {
  std::vector<uint32_t> parent, count;  // by column; count: its rows in the factor
};

EliminationTree TreeOf(const Sparse& upper) {
  const uint32_t n = upper.rows;
  const Sparse lower = upper.Transposed();
  EliminationTree tree{.parent = std::vector<uint32_t>(n, kNone), .count = std::vector<uint32_t>(n, 1)};
  std::vector<uint32_t> mark(n, kNone);
  // Each element of row i starts a walk up the tree from its column, and every column passed has
  // an element in row i of the factor. The mark ends a walk where an earlier one went. A column
  // without a parent gets i, which is marked already, so the walk can't run past a root.
  for (uint32_t i = 0; i < n; ++i) {
    mark[i] = i;
    for (uint32_t column : lower.Columns(i + 1))
      for (uint32_t k = column - 1; mark[k] != i; k = tree.parent[k]) {
        if (tree.parent[k] == kNone) tree.parent[k] = i;
        ++tree.count[k];
        mark[k] = i;
      }
  }
  return tree;
}

// First columns of groups with the same pattern, then neighbours merged from the last to the first.
std::vector<uint32_t> GroupColumns(const EliminationTree& tree) {
  const auto& [parent, count] = tree;
  const uint32_t n = static_cast<uint32_t>(parent.size());
  std::vector<uint32_t> starts;
  // Column j joins the one before if it is that one's parent and has exactly one row less, which
  // means the same pattern below: counts 4, 3, 2, 1 along a chain make one group.
  for (uint32_t j = 0; j < n; ++j)
    if (j == 0 || parent[j - 1] != j || count[j - 1] != count[j] + 1) starts.push_back(j);
  std::vector<uint32_t> merged;  // starts, last first
  // These describe the group merged last: where it ends, the rows of its first column and the
  // zeros it stores.
  uint32_t end = n, height = 0;
  size_t zeros = 0;
  for (size_t s = starts.size(); s-- > 0;) {
    const uint32_t first = starts[s];
    // Only a group whose last column has the next group's first column as parent can join, as its
    // rows further down then all occur there.
    if (!merged.empty() && parent[merged.back() - 1] == merged.back()) {
      const uint32_t width = merged.back() - first, total = end - first;
      // Each added column gets the same number of zeros: width 2 before a group of height 5, with
      // count 6, adds 2 * (2 + 5 - 6) = 2. The size leaves out the unused triangle above the
      // diagonal.
      const size_t newZeros = zeros + size_t{width} * (width + height - count[first]);
      const size_t size = size_t{total} * (width + height) - size_t{total} * (total - 1) / 2;
      if (total <= kMaxWidth && WorthMerging(total, newZeros, size)) {
        merged.back() = first;
        height += width;
        zeros = newZeros;
        continue;
      }
    }
    if (!merged.empty()) end = merged.back();
    merged.push_back(first);
    height = count[first];
    zeros = 0;
  }
  std::reverse(merged.begin(), merged.end());
  return merged;
}

}  // namespace

void Cholesky::Analyse(const Sparse& upper) {
  // Kept so that Factorise can tell whether a matrix with new values still fits the analysis.
  patternEnd_ = upper.end;
  patternCol_ = upper.col;
  MakeNodes(GroupColumns(TreeOf(upper)), upper.rows);
  FindPatterns(upper);
}

void Cholesky::MakeNodes(const std::vector<uint32_t>& starts, uint32_t columns) {
  nodes_.clear();
  nodeOf_.assign(columns, 0);
  for (size_t s = 0; s < starts.size(); ++s) {
    const uint32_t next = s + 1 < starts.size() ? starts[s + 1] : columns;
    // A group of 300 columns becomes supernodes of 128, 128 and 44.
    for (uint32_t first = starts[s]; first < next; first += kMaxWidth) {
      Supernode node;
      node.first = first;
      node.width = std::min(kMaxWidth, next - first);
      for (uint32_t j = 0; j < node.width; ++j) nodeOf_[first + j] = static_cast<uint32_t>(nodes_.size());
      nodes_.push_back(node);
    }
  }
}

// The pattern of a supernode is that of its columns in the matrix and of the supernodes that hang on it.
void Cholesky::FindPatterns(const Sparse& upper) {
  rows_.clear();
  std::vector<uint32_t> mark(upper.rows, kNone);
  std::vector<uint32_t> child(nodes_.size(), kNone), sibling(nodes_.size(), kNone);
  size_t values = 0;
  // Ascending order, so that the supernodes hanging on s are complete when s collects their rows.
  for (uint32_t s = 0; s < nodes_.size(); ++s) {
    Supernode& node = nodes_[s];
    const uint32_t last = node.first + node.width;
    node.rows = rows_.size();
    for (uint32_t j = node.first; j < last; ++j) {
      rows_.push_back(j);
      mark[j] = s;
    }
    auto take = [&](uint32_t row) {
      // Smaller rows are the supernode's own columns or those of a child, and the mark keeps a row
      // from being taken twice.
      if (row >= last && mark[row] != s) {
        rows_.push_back(row);
        mark[row] = s;
      }
    };
    for (uint32_t j = node.first; j < last; ++j)
      for (uint32_t column : upper.Columns(j + 1)) take(column - 1);
    for (uint32_t c = child[s]; c != kNone; c = sibling[c])
      for (uint32_t i = 0; i < nodes_[c].height; ++i) take(rows_[nodes_[c].rows + i]);
    // The supernode's own columns are in order already. The rows below must be too: the first
    // decides the parent, Factorise walks them in ascending order and Inverse searches them by
    // halves.
    std::sort(rows_.begin() + static_cast<ptrdiff_t>(node.rows + node.width), rows_.end());
    node.height = static_cast<uint32_t>(rows_.size() - node.rows);
    node.values = values;
    values += size_t{node.height} * node.width;
    if (node.height > node.width) {
      const uint32_t above = nodeOf_[rows_[node.rows + node.width]];
      sibling[s] = child[above];
      child[above] = s;
    }
  }
  factor_.resize(values);
}

std::vector<uint32_t> Cholesky::Factorise(const Sparse& upper, double tolerance) {
  if (patternEnd_ != upper.end || patternCol_ != upper.col) Analyse(upper);
  // An empty inverse_ makes the next Invert compute it for the new factor.
  inverse_.clear();
  std::fill(factor_.begin(), factor_.end(), 0.0);

  std::vector<double> diagonal(upper.rows), update;
  std::vector<uint32_t> place(upper.rows), defects;  // place: row of the current block by row of the matrix
  // Finished supernodes that still have to be subtracted, listed at the next supernode they reach.
  std::vector<uint32_t> pending(nodes_.size(), kNone), next(nodes_.size(), kNone), reached(nodes_.size());
  auto list = [&](uint32_t s) {
    // Here reached is the place in the pattern of the first row not yet used. A supernode waits in
    // one list at a time, so one link is enough.
    if (reached[s] >= nodes_[s].height) return;
    const uint32_t at = nodeOf_[rows_[nodes_[s].rows + reached[s]]];
    next[s] = pending[at];
    pending[at] = s;
  };

  for (uint32_t s = 0; s < nodes_.size(); ++s) {
    const Supernode& node = nodes_[s];
    const uint32_t last = node.first + node.width;
    double* block = factor_.data() + node.values;
    for (uint32_t i = 0; i < node.height; ++i) place[rows_[node.rows + i]] = i;
    for (uint32_t j = node.first; j < last; ++j) {
      const auto columns = upper.Columns(j + 1);
      const auto values = upper.Values(j + 1);
      for (size_t i = 0; i < columns.size(); ++i) {
        // By symmetry, row j of the upper triangle is column j of the lower one.
        block[size_t{j - node.first} * node.height + place[columns[i] - 1]] += values[i];
        if (columns[i] == j + 1) diagonal[j] += values[i];
      }
    }
    for (uint32_t d = pending[s], after; d != kNone; d = after) {
      // Read now, because list(d) overwrites the link.
      after = next[d];
      const Supernode& done = nodes_[d];
      const uint32_t* rows = rows_.data() + done.rows;
      const uint32_t from = reached[d];
      uint32_t to = from;
      while (to < done.height && rows[to] < last) ++to;
      // The rows between from and to are columns of this supernode, so the product covers these n
      // columns and the m rows from there on. The update starts at zero and comes out negative,
      // hence the addition below.
      const size_t m = done.height - from, n = to - from;
      update.assign(m * n, 0.0);
      const double* source = factor_.data() + done.values + from;
      const View view{source, 1, static_cast<ptrdiff_t>(done.height)};
      SubtractProduct(update.data(), m, view, view, m, n, done.width, true, work_);
      for (size_t j = 0; j < n; ++j) {
        double* target = block + size_t{rows[from + j] - node.first} * node.height;
        for (size_t i = j; i < m; ++i) target[place[rows[from + i]]] += update[j * m + i];
      }
      reached[d] = to;
      list(d);
    }
    FactoriseBlock(node, diagonal, tolerance, defects);
    // Its own columns are done, so it waits at the supernode of its first row below.
    reached[s] = node.width;
    list(s);
  }
  return defects;
}

void Cholesky::FactoriseBlock(const Supernode& node, const std::vector<double>& diagonal, double tolerance,
                              std::vector<uint32_t>& defects) {
  constexpr uint32_t kPanel = 16;
  double* block = factor_.data() + node.values;
  const size_t height = node.height;
  for (uint32_t p = 0; p < node.width; p += kPanel) {
    const uint32_t end = std::min(p + kPanel, node.width);
    // The columns before the panel are subtracted in one product; only those within it go one by
    // one.
    if (p > 0) {
      const View view{block + p, 1, static_cast<ptrdiff_t>(height)};
      SubtractProduct(block + p * height + p, height, view, view, height - p, end - p, p, true, work_);
    }
    for (uint32_t j = p; j < end; ++j) {
      double* column = block + j * height;
      for (uint32_t k = p; k < j; ++k) {
        const double* before = block + k * height;
        const double factor = before[j];
        for (size_t i = j; i < height; ++i) column[i] -= factor * before[i];
      }
      // With tolerance 1e-6 and a diagonal element of 500 the limit is 5e-8, as 1e-10 * 500
      // exceeds 1e-12. The diagonal is the one before any subtraction, so the test measures how
      // much of it is left. The negated comparison also catches NaN.
      const double limit = std::max(tolerance * tolerance, 1e-10 * diagonal[node.first + j]);
      if (!(column[j] >= limit) || column[j] <= 0) {
        defects.push_back(node.first + j + 1);
        // Zeros below a pivot of 1 keep the column from affecting later ones.
        std::fill(column + j, column + height, 0.0);
        column[j] = 1;
        continue;
      }
      const double pivot = std::sqrt(column[j]), inverse = 1 / pivot;
      column[j] = pivot;
      for (size_t i = j + 1; i < height; ++i) column[i] *= inverse;
    }
  }
}

void Cholesky::Solve(std::vector<double>& b) const {
  // Forward through L, then backward through its transpose. The solution replaces b, whose element
  // 0 is not used.
  for (const Supernode& node : nodes_) {
    const uint32_t* rows = rows_.data() + node.rows;
    for (uint32_t j = 0; j < node.width; ++j) {
      const double* column = factor_.data() + node.values + size_t{j} * node.height;
      const double x = b[node.first + j + 1] /= column[j];
      if (x != 0)
        for (uint32_t i = j + 1; i < node.height; ++i) b[rows[i] + 1] -= column[i] * x;
    }
  }
  for (size_t s = nodes_.size(); s-- > 0;) {
    const Supernode& node = nodes_[s];
    const uint32_t* rows = rows_.data() + node.rows;
    for (uint32_t j = node.width; j-- > 0;) {
      const double* column = factor_.data() + node.values + size_t{j} * node.height;
      double sum = b[node.first + j + 1];
      for (uint32_t i = j + 1; i < node.height; ++i) sum -= column[i] * b[rows[i] + 1];
      b[node.first + j + 1] = sum / column[j];
    }
  }
}

// With J the columns of a supernode, S its rows below them and Y = L(S,J) / L(J,J):
// Z(S,J) = -Z(S,S) Y and Z(J,J) = (L(J,J) L(J,J)ᵀ)⁻¹ - Yᵀ Z(S,J). All of Z(S,S) lies in later supernodes.
void Cholesky::Invert() {
  if (!inverse_.empty()) return;
  inverse_.assign(factor_.size(), 0.0);
  std::vector<double> y, below, corner;
  std::vector<uint32_t> place(nodeOf_.size());
  for (size_t s = nodes_.size(); s-- > 0;) {
    const Supernode& node = nodes_[s];
    const uint32_t w = node.width, m = node.height - w;
    const ptrdiff_t height = node.height;
    const double* l = factor_.data() + node.values;
    double* z = inverse_.data() + node.values;
    const uint32_t* rows = rows_.data() + node.rows + w;

    y.resize(size_t{m} * w);
    // Solves Y L(J,J) = L(S,J) from the last column back, since column j needs the Y of the
    // columns after it.
    for (uint32_t j = w; j-- > 0;) {
      double* column = y.data() + size_t{j} * m;
      std::copy_n(l + j * height + w, m, column);
      for (uint32_t k = j + 1; k < w; ++k) {
        const double factor = l[j * height + k];
        const double* other = y.data() + size_t{k} * m;
        for (uint32_t i = 0; i < m; ++i) column[i] -= factor * other[i];
      }
      const double inverse = 1 / l[j * height + j];
      for (uint32_t i = 0; i < m; ++i) column[i] *= inverse;
    }

    below.resize(size_t{m} * m);
    for (uint32_t c = 0, known = kNone; c < m; ++c) {
      const Supernode& holder = nodes_[nodeOf_[rows[c]]];
      // Neighbouring rows often lie in the same supernode, so the places are found anew only when
      // the holder changes. The rows of S from c on all occur in the holder's pattern.
      if (known != nodeOf_[rows[c]]) {
        known = nodeOf_[rows[c]];
        for (uint32_t i = 0; i < holder.height; ++i) place[rows_[holder.rows + i]] = i;
      }
      const double* source = inverse_.data() + holder.values + size_t{rows[c] - holder.first} * holder.height;
      for (uint32_t i = c; i < m; ++i)
        below[size_t{c} * m + i] = below[size_t{i} * m + c] = source[place[rows[i]]];
    }
    // The block starts at zero, so the subtraction leaves -Z(S,S) Y.
    SubtractProduct(z + w, node.height, {below.data(), 1, m}, {y.data(), m, 1}, m, w, m, false, work_);

    // Inverse of the triangle L(J,J), then its product with itself.
    corner.assign(size_t{w} * w, 0.0);
    for (uint32_t j = 0; j < w; ++j) {
      double* column = corner.data() + size_t{j} * w;
      column[j] = 1;
      // Solves for one unit vector. Elements above j stay zero, which is why the sums below can
      // start at k = i.
      for (uint32_t k = j; k < w; ++k) {
        const double x = column[k] /= l[k * height + k];
        for (uint32_t i = k + 1; i < w; ++i) column[i] -= l[k * height + i] * x;
      }
    }
    for (uint32_t j = 0; j < w; ++j)
      for (uint32_t i = j; i < w; ++i) {
        double sum = 0;
        for (uint32_t k = i; k < w; ++k) sum += corner[size_t{i} * w + k] * corner[size_t{j} * w + k];
        z[j * height + i] = sum;
      }
    // Has to follow the product above, because it reads the finished Z(S,J).
    SubtractProduct(z, node.height, {y.data(), m, 1}, {z + w, height, 1}, w, w, m, true, work_);
  }
}

bool Cholesky::Inverse(uint32_t row, uint32_t column, double& value) const {
  const uint32_t j = std::min(row, column) - 1, i = std::max(row, column) - 1;
  const Supernode& node = nodes_[nodeOf_[j]];
  const uint32_t* rows = rows_.data() + node.rows;
  // The pattern starts with the supernode's own columns, so among them the place is a difference:
  // first 4 and i 5 give 1. Rows further down are searched for.
  const uint32_t* found = rows + (i - node.first);
  if (i >= node.first + node.width) {
    found = std::lower_bound(rows + node.width, rows + node.height, i);
    if (found == rows + node.height || *found != i) return false;
  }
  value = inverse_[node.values + size_t{j - node.first} * node.height + static_cast<size_t>(found - rows)];
  return true;
}

}  // namespace netfit

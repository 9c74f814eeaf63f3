// Sparse Cholesky factorisation and the elements of the inverse inside the factor's pattern.
//
// Method: left-looking by supernodes, groups of neighbouring columns with the same pattern that are handled
// as dense blocks (Ng and Peyton 1993); the inverse by the recursion of Takahashi, Fagan and Chen (1973), by
// the same blocks. Time and memory follow the fill of the factor, which the order of the unknowns decides.
#pragma once

#include <cstdint>
#include <vector>

#include "netfit/algebra/sparse.h"

namespace netfit {

class Cholesky {
 public:
  // `upper` holds of each row the columns from the diagonal on. A diagonal element that is missing counts as
  // 0. Returns the columns whose pivot is below max(tolerance², 1e-10 of their diagonal element). Such a
  // column is taken out of the matrix before the next ones are judged; the factor serves for solutions only
  // if there is none.
  std::vector<uint32_t> Factorise(const Sparse& upper, double tolerance);

  void Solve(std::vector<double>& b) const;  // 1-based, as all vectors here

  void Invert();  // costs nothing when it is done already
  // Element of the inverse; false when it lies outside the pattern. Needs Invert.
  bool Inverse(uint32_t row, uint32_t column, double& value) const;

  size_t FactorSize() const { return factor_.size(); }  // stored elements

 private:
  struct Supernode {
    uint32_t first = 0, width = 0;  // columns, from 0
    size_t rows = 0;                // start in rows_ of its pattern, which begins with its own columns
    uint32_t height = 0;
    size_t values = 0;  // start of its block, height x width by columns
  };
  void Analyse(const Sparse& upper);
  void MakeNodes(const std::vector<uint32_t>& starts, uint32_t columns);
  void FindPatterns(const Sparse& upper);
  void FactoriseBlock(const Supernode& node, const std::vector<double>& diagonal, double tolerance,
                      std::vector<uint32_t>& defects);

  std::vector<size_t> patternEnd_;  // of the matrix analysed last
  std::vector<uint32_t> patternCol_;
  std::vector<Supernode> nodes_;
  std::vector<uint32_t> nodeOf_, rows_;
  std::vector<double> factor_, inverse_, work_;
};

}  // namespace netfit

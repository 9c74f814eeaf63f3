// The normal equations N x = b of a network, N = AᵀPA, and the cofactors of its unknowns, N⁻¹.
//
// Inner constraints tie all coordinates together and would fill N. They are kept apart: N is made regular by
// a weight on as many single coordinates as there are constraints, and both the constraints and the removal
// of those weights enter as a correction of low rank (Woodbury 1950). Nothing of this shows outside.
#pragma once

#include <cstdint>
#include <vector>

#include "netfit/algebra/cholesky.h"
#include "netfit/algebra/sparse.h"

namespace netfit {

class NormalSystem {
 public:
  // `weights` is symmetric. Returns the unknowns that the observations don't determine, each judged with
  // those before it taken out; none means the system is ready.
  std::vector<uint32_t> Factorise(const Sparse& design, const Sparse& weights, const Sparse& constraints,
                                  double tolerance);

  std::vector<double> Solve(const std::vector<double>& b) const;

  // Cofactors that rows of the design matrix or coordinates of one station need are at hand after Invert;
  // others are solved for, which is slow.
  void Invert() { cholesky_.Invert(); }
  double Cofactor(uint32_t i, uint32_t j) const;

  // Multiplies all cofactors by an estimated variance factor.
  void Scale(double factor) { scale_ *= factor; }

  const Sparse& Matrix() const { return matrix_; }  // what is factorised, its upper triangle
  size_t FactorSize() const { return cholesky_.FactorSize(); }

 private:
  Sparse matrix_;  // upper triangle
  Cholesky cholesky_;
  double scale_ = 1;
  // N⁻¹ = C⁻¹ - left · rightᵀ, with C what is factorised; `rank_` values of each for every unknown.
  size_t rank_ = 0;
  std::vector<double> left_, right_;
};

}  // namespace netfit

/*
 * Computes normal and chi-square probabilities, inverts them and builds the critical values on
 * top. Significance and power of the one-dimensional test fix the non-centrality; CriticalF then
 * seeks the significance at which a test of more dimensions keeps that power. It divides its
 * quantile by the dimension, just as the group tests divide their value by the group's size.
 */
#include "netfit/adjustment/statistics.h"

#include <algorithm>
#include <cmath>

namespace netfit {

double NormalQuantile(double probability) {
  // Works in the nearer tail and restores the sign at the end: 0.975 gives a tail of 0.025, t
  // 2.716 and x 1.960. The lower bound keeps the logarithm finite at 0 and 1.
  const double tail = std::clamp(0.5 - std::fabs(probability - 0.5), 1e-300, 0.5);
  const double t = std::sqrt(-2 * std::log(tail));
  const double x = t - (2.30753 + 0.27061 * t) / (1 + 0.99229 * t + 0.04481 * t * t);
  return probability >= 0.5 ? x : -x;
}

double ChiSquareProbability(double x, uint32_t freedom) {
  if (!(x > 0) || freedom == 0) return 0;
  if (x > freedom + 12 * std::sqrt(2.0 * freedom) + 200) return 1;  // where the series would overflow
  const double half = freedom / 2.0;
  // Formed from logarithms, since the power and the gamma function would overflow separately. For
  // x 2 and freedom 2, front is 0.368 and the sum 1.718, together 0.632.
  const double front = std::exp(half * std::log(x / 2) - x / 2 - std::lgamma(half + 1));
  double sum = 1, term = 1;
  for (double k = 1; term > 1e-7 * std::min(1.0, sum); ++k) {
    term *= x / (freedom + 2 * k);
    sum += term;
  }
  return std::min(front * sum, 1.0);
}

double ChiSquareQuantile(double probability, uint32_t freedom) {
  if (!(probability > 1e-7) || freedom == 0) return 0;
  double low = 0, high = freedom + 8 * std::sqrt(2.0 * freedom);
  for (int i = 0; i < 8 && ChiSquareProbability(high, freedom) < probability - 1e-7; ++i) high *= 2;
  double middle = high;
  while (high - low > 1e-14 * high) {
    middle = (low + high) / 2;
    const double found = ChiSquareProbability(middle, freedom);
    if (std::fabs(found - probability) <= 1e-7) break;
    (found > probability ? high : low) = middle;
  }
  return middle;
}

double CriticalW(double alpha0) { return NormalQuantile(1 - alpha0 / 2); }

double NonCentrality(double alpha0, double beta) {
  const double sum = NormalQuantile(beta) + CriticalW(alpha0);
  return sum * sum;
}

// The non-central distribution is taken as a scaled central one with the same mean and variance.
CriticalValue CriticalF(uint32_t dimension, double alpha0, double beta) {
  if (dimension == 0) return {};
  // With dimension 3 and lambda 17, c is 1.85 and freedom 10.81, so the quantile is interpolated
  // between 10 and 11 degrees of freedom.
  const double b = dimension, lambda = NonCentrality(alpha0, beta);
  const double c = 1 + lambda / (lambda + b), freedom = (lambda + b) / c;
  const double whole = std::floor(freedom), rest = freedom - whole;
  double quantile = ChiSquareQuantile(1 - beta, static_cast<uint32_t>(whole));
  if (rest >= 1e-7)
    quantile += rest * (ChiSquareQuantile(1 - beta, static_cast<uint32_t>(whole) + 1) - quantile);
  const double confidence = ChiSquareProbability(c * quantile, dimension);
  return {ChiSquareQuantile(confidence, dimension) / b, confidence};
}

CriticalValues FindCriticalValues(const Settings& s, uint32_t redundancy) {
  const CriticalValue t2 = CriticalF(2, s.alpha0, s.beta), t3 = CriticalF(3, s.alpha0, s.beta);
  const CriticalValue f = CriticalF(redundancy, s.alpha0, s.beta);
  return {NonCentrality(s.alpha0, s.beta),
          CriticalW(s.alpha0),
          t2.value,
          t3.value,
          f.value,
          t2.confidence,
          t3.confidence,
          f.confidence};
}

double ConfidenceMultiplier(double probability, uint32_t dimension) {
  // These customary rounded probabilities stand for one standard deviation and give exactly 1,
  // which the approximations below would miss slightly.
  if ((dimension == 1 && probability == 0.683) || (dimension == 2 && probability == 0.394)) return 1;
  if (dimension == 1) return std::fabs(NormalQuantile((1 - probability) / 2));
  return std::sqrt(ChiSquareQuantile(probability, dimension));
}

}  // namespace netfit

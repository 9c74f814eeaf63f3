// Distributions and the critical values of the tests.
//
// Method: B-method of testing (Baarda 1968). All tests share the non-centrality parameter and the power, so
// that the significance of a test of several dimensions follows from that of a single one. Accuracy: the
// normal quantile is the approximation 26.2.22 of Abramowitz and Stegun, to 3e-3; probabilities of the
// chi-square distribution are summed to 1e-7.
#pragma once

#include "netfit/state.h"

namespace netfit {

double NormalQuantile(double probability);
double ChiSquareProbability(double x, uint32_t freedom);
double ChiSquareQuantile(double probability, uint32_t freedom);

struct CriticalValue {
  double value = 0, confidence = 0;  // 1 - significance level
};
double CriticalW(double alpha0);
double NonCentrality(double alpha0, double beta);
// Of a test of this dimension; 0 for none.
CriticalValue CriticalF(uint32_t dimension, double alpha0, double beta);

// `redundancy` is the dimension of the F-test.
CriticalValues FindCriticalValues(const Settings& settings, uint32_t redundancy);

// See Adjora::MultiplierConfidence.
double ConfidenceMultiplier(double probability, uint32_t dimension);

}  // namespace netfit

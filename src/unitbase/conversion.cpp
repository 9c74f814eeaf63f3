/*
 * Turns two scales into one factor and two origins, then applies them: Between has to succeed
 * first, Convert moves a value across and Fold brings a direction into one turn.
 */
#include "unitbase/conversion.h"

#include <cmath>

namespace unitbase {

std::optional<Conversion> Conversion::Between(const Scale& source, const Scale& target,
                                              std::optional<double> cycleLength) {
  Conversion conversion;
  conversion.factor_ = static_cast<long double>(source.baseUnitsPerUnit) / target.baseUnitsPerUnit;
  // A zero or non-finite factor on either side ends here.
  if (!std::isfinite(conversion.factor_) || conversion.factor_ == 0) return {};
  conversion.sourceOrigin_ = source.valueAtBaseOrigin;
  conversion.targetOrigin_ = target.valueAtBaseOrigin;
  if (cycleLength) {
    if (!(*cycleLength > 0)) return {};
    // The magnitude, as a target that counts backwards has a negative factor.
    conversion.cycle_ = std::abs(*cycleLength / target.baseUnitsPerUnit);
  }
  return conversion;
}

double Conversion::Convert(double value) const {
  return static_cast<double>((static_cast<long double>(value) - sourceOrigin_) * factor_ + targetOrigin_);
}

double Conversion::Fold(double value, double start) const {
  const double end = start + cycle_;
  if (cycle_ == 0 || (start <= value && value < end) || !std::isfinite(value) || !std::isfinite(end)) {
    return value;
  }
  // floor also lifts values below the start: with start 0 and a cycle of 400, -50 gives -1 cycles
  // and becomes 350.
  const long double cycles = std::floor((static_cast<long double>(value) - start) / cycle_);
  const double folded = static_cast<double>(value - cycles * cycle_);
  return start <= folded && folded < end ? folded : start;  // rounding has put it on the border
}

}  // namespace unitbase

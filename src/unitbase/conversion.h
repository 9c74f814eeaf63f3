// Converts values between two units of one quantity.
#pragma once

#include <optional>

namespace unitbase {

// Value v is (v - valueAtBaseOrigin) * baseUnitsPerUnit in base units; a negative factor counts backwards.
struct Scale {
  double baseUnitsPerUnit = 1;
  double valueAtBaseOrigin = 0;
};

// Each result is rounded once, from 64 bits: a value converted there and back differs in its last two bits at
// most, unless an origin much larger than the value has swallowed them.
class Conversion {
 public:
  Conversion() = default;
  // `cycleLength` in base units. No value: a factor or cycle that can't be true.
  static std::optional<Conversion> Between(const Scale& source, const Scale& target,
                                           std::optional<double> cycleLength);

  double Convert(double value) const;
  // The same direction in [start, start + cycle), in target units. Without cycles the value stays.
  double Fold(double value, double start) const;

 private:
  long double factor_ = 1;
  double sourceOrigin_ = 0, targetOrigin_ = 0;
  double cycle_ = 0;  // in target units; 0: none
};

}  // namespace unitbase

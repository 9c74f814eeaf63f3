// A mean with the weights p = 1 / variance.
#pragma once

#include <algorithm>

namespace survey_engine {

class WeightedMean {
 public:
  void Add(double value, double variance) {
    if (count_++ == 0) first_ = value;
    const double difference = value - first_;  // squares of large values would lose the small differences
    weights_ += 1 / variance;
    sum_ += difference / variance;
    squares_ += difference * difference / variance;
  }
  bool isEmpty() const { return count_ == 0; }
  double value() const { return first_ + sum_ / weights_; }
  double variance() const { return 1 / weights_; }
  // How much worse the values fit than their variances promise: max(1, v'Pv / redundancy).
  double Factor() const {
    return count_ > 1 ? std::max(1.0, (squares_ - sum_ * sum_ / weights_) / (count_ - 1)) : 1;
  }

 private:
  int count_ = 0;
  double first_ = 0, weights_ = 0, sum_ = 0, squares_ = 0;
};

}  // namespace survey_engine

#pragma once

#include <utility>

namespace common {

// Keeps a flag up while it lives.
class Raised {
 public:
  explicit Raised(bool* flag) : flag_(flag), before_(std::exchange(*flag, true)) {}
  ~Raised() { *flag_ = before_; }
  Raised(const Raised&) = delete;
  Raised& operator=(const Raised&) = delete;

 private:
  bool* flag_;
  bool before_;
};

}  // namespace common

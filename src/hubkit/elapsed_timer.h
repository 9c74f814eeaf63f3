#pragma once

#include <cstdint>
#include <cstdio>
#include <cstdlib>
#include <string>

#include "os/clock.h"

namespace hubkit {

// Tells on the error output how long a scope took, when BENCHWISE_TRACE is set.
class ElapsedTimer {
 public:
  explicit ElapsedTimer(std::string label) : label_(std::move(label)) {}
  ElapsedTimer(const ElapsedTimer&) = delete;
  ~ElapsedTimer() {
    if (std::getenv("BENCHWISE_TRACE")) std::fprintf(stderr, "Elapsed time : %s\n", Text().c_str());
  }

  // "Reading 1,23 sec."
  std::string Text() const {
    using std::chrono::milliseconds;
    const auto hundredths =
        std::chrono::duration_cast<milliseconds>(os::TheClock().Now() - start_).count() / 10;
    const std::string digits = std::to_string(hundredths % 100 + 100).substr(1);
    return label_ + " " + std::to_string(hundredths / 100) + "," + digits + " sec.";
  }

 private:
  std::string label_;
  std::chrono::system_clock::time_point start_ = os::TheClock().Now();
};

}  // namespace hubkit

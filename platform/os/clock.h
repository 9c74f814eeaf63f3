// The time of day and waiting. Tests put a clock of their own in place, which makes both exact and quick.
#pragma once

#include <chrono>

#include "os/export.h"
#include "os/locale.h"

namespace os {

class OS_EXPORT Clock {
 public:
  virtual ~Clock() = default;
  virtual std::chrono::system_clock::time_point Now() const = 0;
  virtual void Sleep(std::chrono::milliseconds time) = 0;
};

OS_EXPORT Clock& TheClock();
OS_EXPORT Clock* SetClock(Clock* clock);  // null: the system's. Returns the one before; null: the system's

OS_EXPORT DateTime LocalNow();
OS_EXPORT DateTime ToLocal(std::chrono::system_clock::time_point time);

}  // namespace os

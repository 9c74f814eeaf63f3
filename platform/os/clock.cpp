/*
 * Supplies time and waiting through one exchangeable clock, and splits moments into local date and
 * time.
 */
#include "os/clock.h"

#include <atomic>
#include <ctime>
#include <thread>

namespace os {
namespace {

class SystemClock final : public Clock {
 public:
  std::chrono::system_clock::time_point Now() const override { return std::chrono::system_clock::now(); }
  void Sleep(std::chrono::milliseconds time) override { std::this_thread::sleep_for(time); }
};

std::atomic<Clock*> replacement = nullptr;

}  // namespace

Clock& TheClock() {
  static SystemClock system;
  // Read once, so a SetClock on another thread can't make it null between test and use.
  Clock* clock = replacement;
  return clock ? *clock : system;
}

Clock* SetClock(Clock* clock) { return replacement.exchange(clock); }

DateTime ToLocal(std::chrono::system_clock::time_point time) {
  // Rounds down before 1970 too: half a second before it becomes -1, not 0.
  const std::time_t seconds =
      std::chrono::system_clock::to_time_t(std::chrono::floor<std::chrono::seconds>(time));
  std::tm parts{};
  localtime_r(&seconds, &parts);
  return {parts.tm_year + 1900, parts.tm_mon + 1, parts.tm_mday, parts.tm_hour, parts.tm_min, parts.tm_sec};
}

DateTime LocalNow() { return ToLocal(TheClock().Now()); }

}  // namespace os

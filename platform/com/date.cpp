/*
 * Converts between DATE numbers and calendar fields by splitting a number into whole days from
 * kZero and seconds of the day, in both directions.
 */
#include "com/date.h"

#include <chrono>
#include <cmath>

#include "os/clock.h"

namespace com {

namespace {

constexpr std::chrono::sys_days kZero = std::chrono::year(1899) / 12 / 30;
constexpr int kSecondsOfDay = 86400;

}  // namespace

// Truncating first lets the last day keep its hours, as in 2958465.75; NaN compares false and is
// no date.
bool IsDate(DATE date) { return std::trunc(date) >= kFirstDate && std::trunc(date) <= kLastDate; }

std::optional<os::DateTime> CalendarOf(DATE date) {
  if (!IsDate(date)) return std::nullopt;
  double day = std::trunc(date);
  auto second = static_cast<int>(std::lround(std::fabs(date - day) * kSecondsOfDay));
  // Rounding can reach a full day: 1.999999 gives 86399.9 seconds, hence 86400, and becomes
  // 00:00:00 of day 2. The last day has no next one.
  if (second == kSecondsOfDay) {
    if (day == kLastDate) return std::nullopt;
    second = 0;
    ++day;
  }
  const std::chrono::year_month_day civil(kZero + std::chrono::days(static_cast<int>(day)));
  return os::DateTime{static_cast<int>(civil.year()),
                      static_cast<int>(static_cast<unsigned>(civil.month())),
                      static_cast<int>(static_cast<unsigned>(civil.day())),
                      second / 3600,
                      second / 60 % 60,
                      second % 60};
}

std::optional<DATE> DateOf(const os::DateTime& time) {
  auto within = [](int value, int limit) { return value >= 0 && value < limit; };
  if (!os::IsDay(time.year, time.month, time.day) || !within(time.hour, 24) || !within(time.minute, 60) ||
      !within(time.second, 60)) {
    return std::nullopt;
  }
  const std::chrono::sys_days date = std::chrono::year(time.year) / time.month / time.day;
  const double day = (date - kZero).count();
  const double part = (time.hour * 3600 + time.minute * 60 + time.second) / double{kSecondsOfDay};
  // The time points away from zero on negative days: 29 December 1899, 06:00 is -1 - 0.25 = -1.25.
  return day < 0 ? day - part : day + part;
}

DATE Now() { return DateOf(os::LocalNow()).value_or(0); }

}  // namespace com

// DATE values and the calendar. A DATE counts days from 30 December 1899; its fraction is the time of day and
// counts forward on negative days too: -1.25 is 29 December, 06:00.
#pragma once

#include <optional>

#include "com/result.h"
#include "os/locale.h"

namespace com {

inline constexpr DATE kFirstDate = -657434;  // 1 January 100
inline constexpr DATE kLastDate = 2958465;   // 31 December 9999

COM_EXPORT bool IsDate(DATE date);  // in this range

// To the nearest second. No value outside the range.
COM_EXPORT std::optional<os::DateTime> CalendarOf(DATE date);
// No value for a day or time that doesn't exist.
COM_EXPORT std::optional<DATE> DateOf(const os::DateTime& time);
COM_EXPORT DATE Now();  // local time, whole seconds

}  // namespace com

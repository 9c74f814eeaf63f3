// Dates as database fields hold them, and the time between two of them. See com/date.h for the number behind.
#pragma once

#include <chrono>
#include <compare>
#include <string>
#include <string_view>

#include "com/date.h"
#include "com/variant.h"

namespace common {

enum class DateStatus { kValid, kInvalid, kNull };

com::Variant CurrentDateVariant();  // VT_DATE, local time, whole seconds

// A number of days; fractions are parts of a day.
class DateTimeSpan {
 public:
  DateTimeSpan() = default;
  explicit DateTimeSpan(double days) : days_(days), status_(DateStatus::kValid) {}
  DateTimeSpan(double days, double hours, double minutes, double seconds)
      : DateTimeSpan(days + hours / 24 + minutes / 1440 + seconds / 86400) {}

  double days() const { return days_; }
  DateStatus status() const { return status_; }
  void SetStatus(DateStatus status) { status_ = status; }
  // Within the day, the hour, the minute.
  int Hours() const { return static_cast<int>(WholeSeconds() / 3600 % 24); }
  int Minutes() const { return static_cast<int>(WholeSeconds() / 60 % 60); }
  int Seconds() const { return static_cast<int>(WholeSeconds() % 60); }

  std::u16string Format(std::u16string_view pattern) const;  // patterns as os::Locale takes them
  friend DateTimeSpan operator+(const DateTimeSpan& a, const DateTimeSpan& b);
  friend DateTimeSpan operator-(const DateTimeSpan& a, const DateTimeSpan& b);

 private:
  int64_t WholeSeconds() const;

  double days_ = 0;
  DateStatus status_ = DateStatus::kInvalid;
};

// What goes wrong shows in the status. A null operand makes a result null, an invalid one invalid.
class DateTimeValue {
 public:
  DateTimeValue() = default;
  explicit DateTimeValue(DATE date) : date_(date), status_(DateStatus::kValid) {}
  explicit DateTimeValue(const os::DateTime& time);
  explicit DateTimeValue(std::chrono::system_clock::time_point time);  // as local time
  static HRESULT FromVariant(const VARIANT& value, DateTimeValue* date);
  static DateTimeValue Now();

  DATE date() const { return date_; }
  DateStatus status() const { return status_; }
  void SetStatus(DateStatus status) { status_ = status; }

  // No value when the date isn't valid or out of range.
  std::optional<os::DateTime> Parts() const;
  int DayOfWeek() const;  // 1 Sunday ... 7, or -1
  int DayOfYear() const;  // 1 ... 366, or -1

  // In the user's way of writing. False: no date, the value is invalid then.
  bool Parse(std::u16string_view text, bool dateOnly = false);
  std::u16string Format() const;
  std::u16string Format(std::u16string_view pattern) const;

  friend DateTimeValue operator+(const DateTimeValue& date, const DateTimeSpan& span);
  friend DateTimeValue operator-(const DateTimeValue& date, const DateTimeSpan& span);
  friend DateTimeSpan operator-(const DateTimeValue& a, const DateTimeValue& b);
  friend std::partial_ordering operator<=>(const DateTimeValue& a, const DateTimeValue& b);

 private:
  DATE date_ = 0;
  DateStatus status_ = DateStatus::kInvalid;
};

}  // namespace common

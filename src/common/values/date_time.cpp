/*
 * Does arithmetic and comparisons on DATE numbers and carries a status along with the results. A
 * DATE is laid on a continuous line by OnLine, shifted or subtracted there, and a shifted one is
 * turned back by FromLine. Failures don't stop a calculation: the worse status of the operands
 * passes into the result. Calendar parts and formatting go through Parts, which yields nothing
 * unless the status is valid.
 */
#include "common/values/date_time.h"

#include <cmath>

#include "os/clock.h"

namespace common {

namespace {

constexpr double kLongestSpan = 3615897;

// Dates before 1900 count their time of day forward; for arithmetic they lie on one line with the others.
double OnLine(DATE date) {
  // -1.25 is day -1 at 06:00: 2 * -1 + 1.25 = -0.75, a quarter day after -1. FromLine takes -0.75
  // back to -1.25.
  const double day = std::ceil(date);
  return date >= 0 ? date : 2 * day - date;
}
DATE FromLine(double position) {
  const double day = std::floor(position);
  return position >= 0 ? position : 2 * day - position;
}

// Relies on the order of the enumerators, in which null outranks invalid and invalid outranks
// valid.
DateStatus Worse(DateStatus a, DateStatus b) { return std::max(a, b); }

DateTimeSpan SpanOf(double days, DateStatus status) {
  DateTimeSpan span(days);
  span.SetStatus(std::fabs(days) > kLongestSpan ? Worse(status, DateStatus::kInvalid) : status);
  return span;
}

DateTimeValue Shifted(const DateTimeValue& date, double days, DateStatus status) {
  DateTimeValue result(FromLine(OnLine(date.date()) + days));
  result.SetStatus(com::IsDate(result.date()) ? status : Worse(status, DateStatus::kInvalid));
  return result;
}

}  // namespace

com::Variant CurrentDateVariant() { return com::Variant::Date(com::Now()); }

// Rounded before it is split, so that a sum a hair short of a full second doesn't show the second
// before. 0.0625 days are 5400 seconds: 1 hour, 30 minutes.
int64_t DateTimeSpan::WholeSeconds() const { return std::llround(days_ * 86400); }

std::u16string DateTimeSpan::Format(std::u16string_view pattern) const {
  // Read as a date: 1.25 days become 31 December 1899, 06:00, so patterns for the time of day fit,
  // not those for dates.
  DateTimeValue date(days_);
  date.SetStatus(status_);
  return date.Format(pattern);
}

DateTimeSpan operator+(const DateTimeSpan& a, const DateTimeSpan& b) {
  return SpanOf(a.days() + b.days(), Worse(a.status(), b.status()));
}
DateTimeSpan operator-(const DateTimeSpan& a, const DateTimeSpan& b) {
  return SpanOf(a.days() - b.days(), Worse(a.status(), b.status()));
}

DateTimeValue::DateTimeValue(const os::DateTime& time) {
  if (const auto date = com::DateOf(time)) *this = DateTimeValue(*date);
}

DateTimeValue::DateTimeValue(std::chrono::system_clock::time_point time) : DateTimeValue(os::ToLocal(time)) {}

HRESULT DateTimeValue::FromVariant(const VARIANT& value, DateTimeValue* date) {
  com::Variant converted;
  RETURN_IF_FAILED(com::ChangeType(&converted, &value, VT_DATE));
  *date = DateTimeValue(converted.date);
  return S_OK;
}

DateTimeValue DateTimeValue::Now() { return DateTimeValue(com::Now()); }

std::optional<os::DateTime> DateTimeValue::Parts() const {
  return status_ == DateStatus::kValid ? com::CalendarOf(date_) : std::nullopt;
}

int DateTimeValue::DayOfWeek() const {
  const auto parts = Parts();
  if (!parts) return -1;
  // 30 December 1899 was a Saturday.
  const auto day = static_cast<int>(*com::DateOf({parts->year, parts->month, parts->day}));
  // Day 0 gives 6 + 1 = 7, day 1 gives 1. Adding 7 between the two remainders keeps earlier days
  // from going negative: day -8 gives -2, then 5, then 6, a Friday.
  return ((day + 6) % 7 + 7) % 7 + 1;
}

int DateTimeValue::DayOfYear() const {
  const auto parts = Parts();
  if (!parts) return -1;
  // Both are midnights and so whole numbers, also before 1900: 1 February gives 31 + 1 = 32.
  return static_cast<int>(*com::DateOf({parts->year, parts->month, parts->day}) -
                          *com::DateOf({parts->year, 1, 1})) +
         1;
}

bool DateTimeValue::Parse(std::u16string_view text, bool dateOnly) {
  const auto time = os::UserLocale().ParseDateTime(text, dateOnly);
  *this = time ? DateTimeValue(*time) : DateTimeValue();
  return status_ == DateStatus::kValid;
}

std::u16string DateTimeValue::Format() const {
  const auto parts = Parts();
  return parts ? os::UserLocale().FormatDateTime(*parts) : std::u16string();
}

std::u16string DateTimeValue::Format(std::u16string_view pattern) const {
  const auto parts = Parts();
  return parts ? os::UserLocale().Format(*parts, pattern) : std::u16string();
}

DateTimeValue operator+(const DateTimeValue& date, const DateTimeSpan& span) {
  return Shifted(date, span.days(), Worse(date.status(), span.status()));
}
DateTimeValue operator-(const DateTimeValue& date, const DateTimeSpan& span) {
  return Shifted(date, -span.days(), Worse(date.status(), span.status()));
}
DateTimeSpan operator-(const DateTimeValue& a, const DateTimeValue& b) {
  return SpanOf(OnLine(a.date()) - OnLine(b.date()), Worse(a.status(), b.status()));
}
std::partial_ordering operator<=>(const DateTimeValue& a, const DateTimeValue& b) {
  if (Worse(a.status(), b.status()) != DateStatus::kValid) return std::partial_ordering::unordered;
  return OnLine(a.date()) <=> OnLine(b.date());
}

}  // namespace common

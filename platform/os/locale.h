// How the user writes numbers and dates and sorts words. Everything that formats or reads numbers for people
// asks UserLocale(); tests set another one.
#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "os/export.h"

namespace os {

// Local time as a calendar shows it. Month and day count from 1.
struct DateTime {
  int year = 1899, month = 12, day = 30, hour = 0, minute = 0, second = 0;
  friend bool operator==(const DateTime&, const DateTime&) = default;
};

// Whether there is such a day, in the years 100 to 9999.
OS_EXPORT bool IsDay(int year, int month, int day);

inline constexpr uint16_t kPrimaryLanguage = 0x3FF;  // part of a language id that names the language
inline constexpr uint16_t LANG_ARABIC = 1, LANG_ENGLISH = 9, LANG_HEBREW = 13;

struct OS_EXPORT Locale {
  std::string name = "en-US";
  uint16_t language = 0x0409;  // language id of the programs' texts
  std::u16string decimalSign = u".";
  std::u16string groupSign = u",";
  std::u16string listSign = u",";
  // Patterns: d dd ddd dddd M MM MMM MMMM yy yyyy; h hh H HH m mm s ss tt
  std::u16string shortDate = u"M/d/yyyy";
  std::u16string longDate = u"dddd, MMMM d, yyyy";
  std::u16string time = u"h:mm:ss tt";
  std::array<std::u16string, 12> months, shortMonths;
  std::array<std::u16string, 7> days, shortDays;  // from Sunday
  std::u16string am = u"AM", pm = u"PM";
  std::u16string trueWord = u"True", falseWord = u"False";

  // "de-DE" or "de_DE.UTF-8". Unknown, "C" and "POSIX" are American English.
  static Locale Of(std::string_view name);

  uint16_t PrimaryLanguage() const { return language & kPrimaryLanguage; }
  bool RightToLeft() const { return PrimaryLanguage() == LANG_ARABIC || PrimaryLanguage() == LANG_HEBREW; }

  // Up to 15 significant digits, no trailing zeros, no group signs.
  std::u16string FormatNumber(double value, int digits = 15) const;
  std::u16string FormatFixed(double value, int decimals) const;
  // The whole text must be a number. Group signs count only where they belong: "1,5" is no American number.
  std::optional<double> ParseNumber(std::u16string_view text) const;
  std::optional<int32_t> ParseInteger(std::u16string_view text) const;

  std::u16string Format(const DateTime& time, std::u16string_view pattern) const;
  // Short date, time, or both: a part is left out when it is the date's zero or midnight.
  std::u16string FormatDateTime(const DateTime& time) const;
  // A date, a time or both in the usual ways of writing them. Without a date: 1899-12-30.
  std::optional<DateTime> ParseDateTime(std::u16string_view text, bool dateOnly = false) const;

  // Dictionary order of this language, below, at or above 0. Tells "a" from "A".
  int Compare(std::u16string_view a, std::u16string_view b) const;
};

// From the environment (LC_ALL, then the category's variable, then LANG) unless set.
OS_EXPORT const Locale& UserLocale();
// Before windows or threads exist: earlier references see the new one.
OS_EXPORT void SetUserLocale(Locale locale);

}  // namespace os

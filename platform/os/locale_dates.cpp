// Dates and times for people: written by a pattern, read as they are usually typed.
#include <algorithm>
#include <array>
#include <chrono>
#include <vector>

#include "os/clock.h"
#include "os/locale.h"
#include "os/text.h"

namespace os {

// The calendar's types keep a byte of month and day, so they can't tell 257 from 1.
bool IsDay(int year, int month, int day) {
  using namespace std::chrono;
  return year >= 100 && year <= 9999 && month >= 1 && month <= 12 && day >= 1 && day <= 31 &&
         (std::chrono::year(year) / month / day).ok();
}

namespace {

std::u16string Padded(int number, std::size_t width) {
  const std::string digits = std::to_string(number);
  std::u16string text(digits.size() < width ? width - digits.size() : 0, u'0');
  return text.append(digits.begin(), digits.end());
}

// Takes a word out of the text, ignoring case. False: it isn't there, or only as a part of a longer word.
bool TakeWord(std::u16string& text, std::u16string_view word) {
  if (word.empty()) return false;
  for (std::size_t i = 0; i + word.size() <= text.size(); ++i) {
    if (!EqualNoCase(std::u16string_view(text).substr(i, word.size()), word)) continue;
    if (i > 0 && IsLetter(text[i - 1]) && IsLetter(word.front())) continue;
    const std::size_t end = i + word.size();
    if (end < text.size() && IsLetter(text[end]) && IsLetter(word.back())) continue;
    text.replace(i, word.size(), u" ");
    return true;
  }
  return false;
}

// Numbers joined by one separator without blanks: "24.12.2003", "13:45".
struct Run {
  std::vector<int> numbers;
  std::vector<std::size_t> widths;
  char16_t separator = 0;
};

// `spaced`: blanks may follow the separator, "24. 12. 2003".
std::optional<std::vector<Run>> Runs(std::u16string_view text, bool spaced) {
  std::vector<Run> runs;
  std::size_t i = 0;
  while (i < text.size()) {
    if (IsSpace(text[i]) || text[i] == u',') {
      ++i;
      continue;
    }
    Run run;
    while (i < text.size() && text[i] >= u'0' && text[i] <= u'9') {
      int number = 0;
      std::size_t width = 0;
      for (; i < text.size() && text[i] >= u'0' && text[i] <= u'9'; ++i, ++width) {
        if (width == 4) return std::nullopt;
        number = number * 10 + (text[i] - u'0');
      }
      run.numbers.push_back(number);
      run.widths.push_back(width);
      const bool joins =
          i < text.size() && (text[i] == u'/' || text[i] == u'-' || text[i] == u'.' || text[i] == u':');
      if (!joins || (run.separator != 0 && run.separator != text[i])) break;
      run.separator = text[i++];  // one at the end is fine: "24. Dezember"
      if (run.numbers.size() == 3) break;
      while (spaced && i < text.size() && text[i] == u' ') ++i;
    }
    if (run.numbers.empty()) return std::nullopt;
    runs.push_back(std::move(run));
  }
  return runs;
}

int FullYear(int year, std::size_t width) { return width > 2 ? year : year < 30 ? 2000 + year : 1900 + year; }

bool TakeTime(const Run& run, std::optional<bool> afternoon, DateTime& time) {
  if (run.numbers.size() > 3) return false;
  const int hour = run.numbers[0];
  const int minute = run.numbers.size() > 1 ? run.numbers[1] : 0;
  const int second = run.numbers.size() > 2 ? run.numbers[2] : 0;
  if (hour > 23 || minute > 59 || second > 59 || (afternoon && (hour > 12 || hour == 0))) return false;
  time.hour = afternoon ? hour % 12 + (*afternoon ? 12 : 0) : hour;
  time.minute = minute;
  time.second = second;
  return true;
}

// Numbers of a date in the order of `pattern`. Where that gives no
// date, day and month may stand the other way round.
bool TakeDate(const Run& run, std::u16string_view pattern, DateTime& date) {
  const std::size_t count = run.numbers.size();
  if (count != 2 && count != 3) return false;
  int year = 0, month = 0, day = 0;
  if (count == 3) {
    const bool yearFirst =
        run.widths[0] > 2 || (run.widths[2] <= 2 && pattern.find(u'y') < pattern.find(u'd'));
    const std::size_t at = yearFirst ? 0 : 2;
    year = FullYear(run.numbers[at], run.widths[at]);
    month = run.numbers[yearFirst ? 1 : 0];
    day = run.numbers[yearFirst ? 2 : 1];
    if (!yearFirst && pattern.find(u'd') < pattern.find(u'M')) std::swap(month, day);
  } else {
    year = LocalNow().year;
    month = run.numbers[0];
    day = run.numbers[1];
    if (pattern.find(u'd') < pattern.find(u'M')) std::swap(month, day);
  }
  if (!IsDay(year, month, day)) std::swap(month, day);
  if (!IsDay(year, month, day)) return false;
  date.year = year;
  date.month = month;
  date.day = day;
  return true;
}

// Day and year beside a month's name.
bool TakeNamedDate(std::vector<Run>& runs, int month, DateTime& date) {
  std::vector<std::pair<int, std::size_t>> numbers;
  std::erase_if(runs, [&](const Run& run) {
    if (run.numbers.size() != 1 || numbers.size() == 2) return false;
    numbers.emplace_back(run.numbers[0], run.widths[0]);
    return true;
  });
  if (numbers.empty()) return false;
  if (numbers[0].second > 2) std::reverse(numbers.begin(), numbers.end());
  const bool dayless = numbers[0].second > 2;
  const int year = dayless              ? numbers[0].first
                   : numbers.size() > 1 ? FullYear(numbers[1].first, numbers[1].second)
                                        : LocalNow().year;
  const int day = dayless ? 1 : numbers[0].first;
  if (!IsDay(year, month, day)) return false;
  date.year = year;
  date.month = month;
  date.day = day;
  return true;
}

// Takes a whole number of at most `most` digits from the front.
std::optional<int> TakeNumber(std::u16string_view* text, std::size_t most) {
  int number = 0;
  std::size_t width = 0;
  for (; width < most && width < text->size() && IsDigit((*text)[width]); ++width)
    number = number * 10 + ((*text)[width] - u'0');
  if (width == 0) return std::nullopt;
  text->remove_prefix(width);
  return number;
}

// The longest of some names that the text begins with; "June" isn't "Jun".
template <class Names>
std::optional<int> TakeName(std::u16string_view* text, const Names& names) {
  std::optional<int> found;
  std::size_t longest = 0;
  for (std::size_t i = 0; i < names.size(); ++i) {
    if (names[i].size() <= longest || !EqualNoCase(text->substr(0, names[i].size()), names[i])) continue;
    found = static_cast<int>(i);
    longest = names[i].size();
  }
  text->remove_prefix(longest);
  return found;
}

// Reads exactly what Format writes by the pattern.
std::optional<DateTime> Unformat(const Locale& locale, std::u16string_view text,
                                 std::u16string_view pattern) {
  DateTime time;
  std::optional<int> half;  // of the day
  bool quoted = false;
  for (std::size_t i = 0; i < pattern.size();) {
    const char16_t c = pattern[i];
    const std::size_t end = std::min(pattern.find_first_not_of(c, i), pattern.size()), count = end - i;
    i = end;
    std::optional<int> value = 0;
    if (c == u'\'') {
      if (count % 2 == 1) quoted = !quoted;
      continue;
    }
    switch (quoted ? u'\0' : c) {
      case u'd':
        value = count > 3    ? TakeName(&text, locale.days)
                : count == 3 ? TakeName(&text, locale.shortDays)
                             : TakeNumber(&text, 2);
        if (value && count < 3) time.day = *value;
        break;
      case u'M':
        value = count > 3    ? TakeName(&text, locale.months)
                : count == 3 ? TakeName(&text, locale.shortMonths)
                             : TakeNumber(&text, 2);
        if (value) time.month = *value + (count >= 3 ? 1 : 0);
        break;
      case u'y': {
        const std::size_t before = text.size();
        value = TakeNumber(&text, count > 2 ? 4 : 2);
        const std::size_t width = before - text.size();
        if (count > 2 && width < 4) return std::nullopt;
        if (value) time.year = FullYear(*value, width);
        break;
      }
      case u'h':
      case u'H':
        value = TakeNumber(&text, 2);
        if (value) time.hour = *value;
        break;
      case u'm':
        value = TakeNumber(&text, 2);
        if (value) time.minute = *value;
        break;
      case u's':
        value = TakeNumber(&text, 2);
        if (value) time.second = *value;
        break;
      case u't':
        half = value = TakeName(&text, std::array{locale.am, locale.pm});
        break;
      default:
        if (!text.starts_with(pattern.substr(end - count, count))) return std::nullopt;
        text.remove_prefix(count);
    }
    if (!value) return std::nullopt;
  }
  if (half) time.hour = time.hour % 12 + 12 * *half;
  const bool exists =
      IsDay(time.year, time.month, time.day) && time.hour < 24 && time.minute < 60 && time.second < 60;
  return text.empty() && exists ? std::optional(time) : std::nullopt;
}

}  // namespace

std::u16string Locale::Format(const DateTime& time, std::u16string_view pattern) const {
  using namespace std::chrono;
  const sys_days date = year(time.year) / time.month / time.day;
  const unsigned weekday = std::chrono::weekday(date).c_encoding();
  const auto month = static_cast<std::size_t>(std::clamp(time.month, 1, 12) - 1);
  std::u16string text;
  bool quoted = false;
  for (std::size_t i = 0; i < pattern.size();) {
    const char16_t c = pattern[i];
    const std::size_t end = std::min(pattern.find_first_not_of(c, i), pattern.size());
    const std::size_t count = end - i;
    i = end;
    if (c == u'\'') {
      text.append(count / 2, c);
      if (count % 2 == 1) quoted = !quoted;
      continue;
    }
    switch (quoted ? u'\0' : c) {
      case u'd':
        text += count > 3 ? days[weekday] : count == 3 ? shortDays[weekday] : Padded(time.day, count);
        break;
      case u'M':
        text += count > 3 ? months[month] : count == 3 ? shortMonths[month] : Padded(time.month, count);
        break;
      case u'y':
        text += count > 2 ? Padded(time.year, 4) : Padded(time.year % 100, 2);
        break;
      case u'h':
        text += Padded(time.hour % 12 == 0 ? 12 : time.hour % 12, count);
        break;
      case u'H':
        text += Padded(time.hour, count);
        break;
      case u'm':
        text += Padded(time.minute, count);
        break;
      case u's':
        text += Padded(time.second, count);
        break;
      case u't':
        text += (time.hour < 12 ? am : pm).substr(0, count == 1 ? 1 : std::u16string::npos);
        break;
      default:
        text.append(count, c);
    }
  }
  return text;
}

std::u16string Locale::FormatDateTime(const DateTime& value) const {
  const DateTime zero;
  const bool hasDate = value.year != zero.year || value.month != zero.month || value.day != zero.day;
  const bool hasTime = value.hour != 0 || value.minute != 0 || value.second != 0;
  if (!hasDate) return Format(value, time);
  return hasTime ? Format(value, shortDate) + u" " + Format(value, time) : Format(value, shortDate);
}

std::optional<DateTime> Locale::ParseDateTime(std::u16string_view text, bool dateOnly) const {
  const std::u16string patterns[] = {shortDate + u" " + time, shortDate, time};
  for (const std::u16string& pattern : patterns) {
    if (dateOnly && &pattern != &patterns[1]) continue;
    if (const auto read = Unformat(*this, Trim(text), pattern)) return read;
  }
  std::u16string rest(text);
  std::optional<bool> afternoon;
  if (TakeWord(rest, pm) || TakeWord(rest, u"PM")) {
    afternoon = true;
  } else if (TakeWord(rest, am) || TakeWord(rest, u"AM")) {
    afternoon = false;
  }
  for (std::size_t i = 0; i < days.size(); ++i) {
    if (TakeWord(rest, days[i]) || TakeWord(rest, shortDays[i])) break;
  }
  int named = 0;
  for (std::size_t i = 0; i < months.size() && named == 0; ++i) {
    if (TakeWord(rest, months[i]) || TakeWord(rest, shortMonths[i])) named = static_cast<int>(i) + 1;
  }
  if (named != 0) std::ranges::replace(rest, u'-', u' ');  // "24-Dec-2003"
  auto runs = Runs(rest, named == 0 && shortDate.find(u". ") != std::u16string::npos);
  if (!runs || runs->empty()) return std::nullopt;

  DateTime result;
  bool hasDate = false, hasTime = false;
  if (named != 0) {
    hasDate = TakeNamedDate(*runs, named, result);
    if (!hasDate) return std::nullopt;
  }
  // Some languages join times with the sign of their dates
  // ("13.45"): then the first run that can be a date is it.
  const char16_t timeSign = time.find(u'.') != std::u16string::npos ? u'.' : u':';
  for (const Run& run : *runs) {
    const bool plainTime = run.separator == u':' || (run.numbers.size() == 1 && afternoon);
    if (!plainTime && !hasDate && TakeDate(run, shortDate, result)) {
      hasDate = true;
    } else if (!hasTime && (plainTime || run.separator == timeSign) && TakeTime(run, afternoon, result)) {
      hasTime = true;
    } else {
      return std::nullopt;
    }
  }
  if ((afternoon && !hasTime) || (dateOnly && !hasDate)) return std::nullopt;
  if (dateOnly) result.hour = result.minute = result.second = 0;
  return result;
}

}  // namespace os

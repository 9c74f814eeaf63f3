#include "os/locale.h"

#include <unicode/coll.h>
#include <unicode/dcfmtsym.h>
#include <unicode/dtfmtsym.h>
#include <unicode/smpdtfmt.h>
#include <unicode/uloc.h>

#include <algorithm>
#include <chrono>
#include <cstdlib>
#include <memory>
#include <vector>

#include "os/clock.h"
#include "os/numbers.h"
#include "os/text.h"

namespace os {
namespace {

icu::Locale IcuLocale(std::string_view name) {
  const std::string plain(name.substr(0, name.find_first_of(".@")));
  if (plain.empty() || plain == "C" || plain == "POSIX") return icu::Locale::getUS();
  const icu::Locale locale = icu::Locale::createCanonical(plain.c_str());
  return locale.getLCID() == 0 ? icu::Locale::getUS() : locale;
}

std::u16string Text(const icu::UnicodeString& text) {
  return std::u16string(text.getBuffer(), static_cast<std::size_t>(text.length()));
}

// ICU's letters to ours; direction marks and narrow blanks that nobody types go away.
std::u16string Pattern(const icu::Locale& locale, icu::DateFormat::EStyle date,
                       icu::DateFormat::EStyle time) {
  const std::unique_ptr<icu::DateFormat> format(icu::DateFormat::createDateTimeInstance(date, time, locale));
  const auto* simple = dynamic_cast<const icu::SimpleDateFormat*>(format.get());
  if (!simple) return {};
  icu::UnicodeString given;
  simple->toPattern(given);
  std::u16string pattern;
  bool quoted = false;
  for (int32_t i = 0; i < given.length();) {
    const char16_t c = given[i];
    int32_t end = i + 1;
    while (end < given.length() && given[end] == c) ++end;
    const auto count = static_cast<std::size_t>(end - i);
    i = end;
    if (c == u'\'' && count % 2 == 1) quoted = !quoted;
    if (quoted || c == u'\'') {
      pattern.append(count, c);
    } else if (c == u'y' || c == u'u') {
      pattern += u"yyyy";
    } else if (c == u'E' || c == u'c') {
      pattern.append(count > 3 ? 4 : 3, u'd');
    } else if (c == u'L') {
      pattern.append(count, u'M');
    } else if (c == u'a' || c == u'B') {
      pattern += u"tt";
    } else if (c == u'\u202F' || c == u'\u00A0') {
      pattern += u' ';
    } else if (c != u'\u200E' && c != u'\u200F' && c != u'G') {
      pattern.append(count, c);
    }
  }
  return std::u16string(Trim(pattern));
}

template <std::size_t N>
void Fill(std::array<std::u16string, N>& texts, const icu::UnicodeString* names, int32_t skipped = 0) {
  for (std::size_t i = 0; i < N; ++i) texts[i] = Text(names[skipped + static_cast<int32_t>(i)]);
}

struct Words {
  uint16_t language;
  const char16_t *yes, *no;
};
constexpr Words kWords[] = {{0x07, u"Wahr", u"Falsch"}, {0x0A, u"Verdadero", u"Falso"},
                            {0x0C, u"Vrai", u"Faux"},   {0x10, u"Vero", u"Falso"},
                            {0x13, u"Waar", u"Onwaar"}, {0x16, u"Verdadeiro", u"Falso"}};

void SetNumbers(Locale& to, const Locale& from) {
  to.decimalSign = from.decimalSign;
  to.groupSign = from.groupSign;
  to.listSign = from.listSign;
}

void SetDates(Locale& to, const Locale& from) {
  to.shortDate = from.shortDate;
  to.longDate = from.longDate;
  to.time = from.time;
  to.months = from.months;
  to.shortMonths = from.shortMonths;
  to.days = from.days;
  to.shortDays = from.shortDays;
  to.am = from.am;
  to.pm = from.pm;
}

std::string EnvironmentLocale(const char* category) {
  for (const char* name : {"LC_ALL", category, "LANG"}) {
    if (const char* value = std::getenv(name); value && *value) return value;
  }
  return {};
}

Locale FromEnvironment() {
  Locale locale = Locale::Of(EnvironmentLocale("LC_MESSAGES"));
  SetNumbers(locale, Locale::Of(EnvironmentLocale("LC_NUMERIC")));
  SetDates(locale, Locale::Of(EnvironmentLocale("LC_TIME")));
  locale.name = Locale::Of(EnvironmentLocale("LC_COLLATE")).name;
  return locale;
}

Locale& Current() {
  static Locale locale = FromEnvironment();
  return locale;
}

}  // namespace

Locale Locale::Of(std::string_view name) {
  const icu::Locale icu = IcuLocale(name);
  Locale locale;
  UErrorCode error = U_ZERO_ERROR;
  locale.name = icu.toLanguageTag<std::string>(error);
  locale.language = static_cast<uint16_t>(icu.getLCID());

  const icu::DecimalFormatSymbols numbers(icu, error);
  using Symbol = icu::DecimalFormatSymbols::ENumberFormatSymbol;
  locale.decimalSign = Text(numbers.getSymbol(Symbol::kDecimalSeparatorSymbol));
  locale.groupSign = Text(numbers.getSymbol(Symbol::kGroupingSeparatorSymbol));
  locale.listSign = locale.decimalSign == u"," ? u";" : u",";

  const icu::DateFormatSymbols names(icu, error);
  int32_t count = 0;
  Fill(locale.months, names.getMonths(count));
  Fill(locale.shortMonths, names.getShortMonths(count));
  Fill(locale.days, names.getWeekdays(count), 1);
  Fill(locale.shortDays, names.getShortWeekdays(count), 1);
  const icu::UnicodeString* halves = names.getAmPmStrings(count);
  locale.am = Text(halves[0]);
  locale.pm = Text(halves[1]);
  locale.shortDate = Pattern(icu, icu::DateFormat::kShort, icu::DateFormat::kNone);
  locale.longDate = Pattern(icu, icu::DateFormat::kFull, icu::DateFormat::kNone);
  locale.time = Pattern(icu, icu::DateFormat::kNone, icu::DateFormat::kMedium);

  for (const Words& words : kWords) {
    if (words.language != locale.PrimaryLanguage()) continue;
    locale.trueWord = words.yes;
    locale.falseWord = words.no;
  }
  return locale;
}

// ---- numbers

namespace {

std::u16string Localized(std::string text, const std::u16string& decimalSign) {
  std::u16string localized;
  for (char c : text) {
    if (c == '.') {
      localized += decimalSign;
    } else {
      localized += static_cast<char16_t>(c == 'e' ? 'E' : c);
    }
  }
  return localized;
}

bool IsBlankSign(std::u16string_view sign) { return sign.size() == 1 && IsSpace(sign[0]); }

// Group signs of "1,234,567" taken out. No value: one stands where no group ends.
std::optional<std::u16string> Ungrouped(std::u16string_view digits, std::u16string_view sign) {
  std::u16string plain;
  std::size_t run = 0;
  bool grouped = false;
  for (std::size_t i = 0; i < digits.size();) {
    const bool isSign =
        !sign.empty() && (digits.substr(i, sign.size()) == sign || (IsBlankSign(sign) && IsSpace(digits[i])));
    if (isSign) {
      if (run == 0 || run > 3 || (grouped && run != 3)) return std::nullopt;
      grouped = true;
      run = 0;
      i += sign.size();
    } else {
      plain += digits[i++];
      if (IsDigit(plain.back())) ++run;
    }
  }
  if (grouped && run != 3) return std::nullopt;
  return plain;
}

}  // namespace

std::u16string Locale::FormatNumber(double value, int digits) const {
  return Localized(NumberText(value == 0 ? 0.0 : value, digits), decimalSign);
}

std::u16string Locale::FormatFixed(double value, int decimals) const {
  return Localized(FixedNumberText(value, decimals), decimalSign);
}

std::optional<double> Locale::ParseNumber(std::u16string_view text) const {
  text = Trim(text);
  const std::size_t point = text.find(decimalSign);
  const std::size_t exponent = std::min(text.find_first_of(u"eE"), text.size());
  const auto whole = Ungrouped(text.substr(0, std::min(point, exponent)), groupSign);
  if (!whole) return std::nullopt;
  std::u16string plain = *whole;
  if (point == std::u16string_view::npos) {
    plain += text.substr(exponent);
  } else {
    const std::u16string_view fraction = text.substr(point + decimalSign.size());
    // Where '.' groups digits, "1,234.5" must not pass as a number.
    if (fraction.find(u'.') != std::u16string_view::npos) return std::nullopt;
    plain += u'.';
    plain += fraction;
  }
  if (point == std::u16string_view::npos && decimalSign != u"." && plain.find(u'.') != std::u16string::npos) {
    return std::nullopt;
  }
  return os::ParseNumber(plain);
}

std::optional<int32_t> Locale::ParseInteger(std::u16string_view text) const {
  const auto plain = Ungrouped(Trim(text), groupSign);
  return plain ? os::ParseInteger(*plain) : std::nullopt;
}

// ---- dates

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

// Numbers of a date in the order of `pattern`. Where that gives no date, day and month may stand the other
// way round.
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
  auto runs = Runs(rest, named == 0 && shortDate.find(u". ") != std::u16string::npos);
  if (!runs || runs->empty()) return std::nullopt;

  DateTime result;
  bool hasDate = false, hasTime = false;
  if (named != 0) {
    hasDate = TakeNamedDate(*runs, named, result);
    if (!hasDate) return std::nullopt;
  }
  // Some languages join times with the sign of their dates ("13.45"): then the first run that can be a date
  // is it.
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

// ---- words

int Locale::Compare(std::u16string_view a, std::u16string_view b) const {
  thread_local std::string language;
  thread_local std::unique_ptr<icu::Collator> collator;
  UErrorCode error = U_ZERO_ERROR;
  if (!collator || language != name) {
    collator.reset(icu::Collator::createInstance(IcuLocale(name), error));
    language = name;
  }
  if (!collator) return a.compare(b);
  return collator->compare(a.data(), static_cast<int32_t>(a.size()), b.data(),
                           static_cast<int32_t>(b.size()));
}

const Locale& UserLocale() { return Current(); }
void SetUserLocale(Locale locale) { Current() = std::move(locale); }

}  // namespace os

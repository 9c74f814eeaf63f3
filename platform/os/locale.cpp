#include "os/locale.h"

#include <unicode/coll.h>
#include <unicode/dcfmtsym.h>
#include <unicode/dtfmtsym.h>
#include <unicode/smpdtfmt.h>
#include <unicode/uloc.h>

#include <algorithm>
#include <cstdlib>
#include <memory>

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

  // Digits are 0 to 9 for everybody, and so are the signs that go with them.
  icu::Locale latin = icu;
  latin.setKeywordValue("numbers", "latn", error);
  const icu::DecimalFormatSymbols numbers(latin, error);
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

// Group signs of "1,234,567" taken out. No value: one stands where no group ends, or behind a zero, where
// most likely another language's decimal sign is meant ("0,005").
std::optional<std::u16string> Ungrouped(std::u16string_view digits, std::u16string_view sign) {
  std::u16string plain;
  std::size_t run = 0;
  bool grouped = false;
  for (std::size_t i = 0; i < digits.size();) {
    const bool isSign = !sign.empty() &&
                        (digits.substr(i, sign.size()) == sign || (IsBlankSign(sign) && IsSpace(digits[i])) ||
                         (sign == u"\u2019" && digits[i] == u'\''));  // Swiss keyboards lack the curved one
    if (isSign) {
      if (run == 0 || run > 3 || (grouped ? run != 3 : plain[plain.size() - run] == u'0'))
        return std::nullopt;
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

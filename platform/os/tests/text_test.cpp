/*
 * Checks conversions between UTF-16, UTF-8 and code pages, then how numbers, dates, sorting and
 * visual order depend on a locale. Several tests change settings of the whole process: the user's
 * locale, the code page and the clock. What they expect thus depends on what ran before them in
 * the same process.
 */
#include "os/text.h"

#include <gtest/gtest.h>

#include "os/clock.h"
#include "os/locale.h"
#include "os/numbers.h"

namespace {

TEST(Text, Utf8BothWays) {
  // One character for each length in UTF-8, from one byte to four; the last is a surrogate pair in
  // UTF-16.
  const std::u16string text = u"a\u00E4\u20AC\U0001F5FA";
  EXPECT_EQ(os::ToUtf8(text), "a\xC3\xA4\xE2\x82\xAC\xF0\x9F\x97\xBA");
  EXPECT_EQ(os::FromUtf8(os::ToUtf8(text)), text);
  // Cut short, too long a form, half a pair, beyond the last character.
  for (const char* bad :
       {"\xC3", "\xE2\x82", "\xC0\x80", "\xE0\x80\x80", "\xED\xA0\x80", "\xF4\x90\x80\x80", "\x80", "\xFF"}) {
    EXPECT_NE(os::FromUtf8(bad).find(u'\uFFFD'), std::u16string::npos) << bad;
  }
  // The broken sequence costs one U+FFFD and leaves the next character alone.
  EXPECT_EQ(os::FromUtf8("\xC3z"), u"\uFFFDz");
  // The expected bytes are two literals because \xBDa would be read as a single escape.
  EXPECT_EQ(os::ToUtf8(std::u16string{0xD800, u'a'}),
            "\xEF\xBF\xBD"
            "a");
}

TEST(Text, AnsiBothWays) {
  // Starts as true, to show that a conversion without loss resets it.
  bool lossy = true;
  EXPECT_EQ(os::ToAnsi(u"M\u00FCller \u20AC", &lossy), "M\xFCller \x80");
  EXPECT_FALSE(lossy);
  EXPECT_EQ(os::ToAnsi(u"\u4E2D\u00FC", &lossy), "?\xFC");
  EXPECT_TRUE(lossy);
  EXPECT_EQ(os::FromAnsi("M\xFCller \x80"), u"M\u00FCller \u20AC");
  EXPECT_FALSE(os::SetAnsiCodePage(12345));
  ASSERT_TRUE(os::SetAnsiCodePage(1251));
  EXPECT_EQ(os::ToAnsi(u"\u0416"), "\xC6");
  ASSERT_TRUE(os::SetAnsiCodePage(1252));
}

TEST(Text, FilesAreInTheCodePageOfTheLanguage) {
  // The code page is settled when it is first needed and then stays, so the locale must be set
  // before that, in a process that hasn't used a code page yet.
  os::SetUserLocale(os::Locale::Of("pl_PL.UTF-8"));
  EXPECT_EQ(os::FromAnsi("\xA3\xB9ka"), u"\u0141\u0105ka");
}

TEST(Text, NumbersReadBackWhateverTheLocale) {
  // Among them 0.1, which has no exact binary form, and 5e-324, the smallest double above 0.
  for (double value : {0.1, -1e300, 5e-324, 123456.789, 0.0}) {
    EXPECT_EQ(os::ParseNumber(os::NumberText(value)), value);
  }
  EXPECT_EQ(os::FixedNumberText(2.0 / 3, 3), "0.667");
  EXPECT_EQ(os::NumberText(2.0 / 3, 3), "0.667");
  EXPECT_EQ(os::ParseNumber(" +1.5 "), 1.5);
  for (const char* bad : {"", " ", "1,5", "1.5x", "nan", "inf", "0x10", "+-1", "1 2"}) {
    EXPECT_EQ(os::ParseNumber(bad), std::nullopt) << bad;
  }
  // One more than a signed 32-bit integer can hold.
  EXPECT_EQ(os::ParseInteger(u"2147483648"), std::nullopt);
}

TEST(Locale, NumbersForPeople) {
  struct Case {
    const char* locale;
    const char16_t* text;
    std::optional<double> value;
  };
  // Group separators count only where groups are right: "12,34,567" is refused. In German the
  // point separates groups, so "1.005" is 1005, while "1.5" and "0.005" are refused rather than
  // read as fractions.
  const Case cases[] = {
      {"en-US", u"1,234.5", 1234.5},
      {"en-US", u"1,5", std::nullopt},
      {"en-US", u"12,34,567", std::nullopt},
      {"de-DE", u"1.234,5", 1234.5},
      {"de-DE", u"1,5", 1.5},
      {"de-DE", u"1.5", std::nullopt},
      {"de-DE", u"0.005", std::nullopt},
      {"de-DE", u"-0.125", std::nullopt},
      {"de-DE", u"1.005", 1005},
      {"en-US", u"10,000,000", 10'000'000},
      {"de-DE", u"1,2.5", std::nullopt},
      {"fr-FR", u"1 234,5", 1234.5},
      {"fr-FR", u"1.5", std::nullopt},
      {"de-DE", u"-1,5e3", -1500},
      {"de-CH", u"2'600'000.5", 2'600'000.5},
      {"en-US", u"", std::nullopt},
      {"en-US", u"1e3", 1000},
      {"ar-EG", u"1234.5", 1234.5},
  };
  for (const Case& c : cases) {
    EXPECT_EQ(os::Locale::Of(c.locale).ParseNumber(c.text), c.value) << c.locale << " " << os::ToUtf8(c.text);
  }
  const os::Locale german = os::Locale::Of("de_DE.UTF-8");
  // No group separators are written, though they are understood when read.
  EXPECT_EQ(german.FormatNumber(1234.5), u"1234,5");
  EXPECT_EQ(german.FormatFixed(1234.5, 2), u"1234,50");
  EXPECT_EQ(german.PrimaryLanguage(), 7);
  EXPECT_EQ(os::Locale::Of("C").name, "en-US");
}

TEST(Locale, DatesReadBack) {
  const os::DateTime moment{2003, 12, 24, 13, 45, 30};
  // The locales differ in order, separators and script; what one writes, it must read back to the
  // second.
  for (const char* name : {"en-US", "en-GB", "de-DE", "fr-FR", "nl-NL", "da-DK", "fi-FI", "ja-JP", "ko-KR",
                           "es-ES", "he-IL", "cs-CZ", "hu-HU", "fr-CA", "bg-BG", "dz-BT"}) {
    const os::Locale locale = os::Locale::Of(name);
    const std::u16string text = locale.FormatDateTime(moment);
    EXPECT_EQ(locale.ParseDateTime(text), moment) << name << " " << os::ToUtf8(text);
  }
  EXPECT_EQ(os::Locale::Of("en-US").FormatDateTime(moment), u"12/24/2003 1:45:30 PM");
  // At midnight the time is left out.
  EXPECT_EQ(os::Locale::Of("de-DE").FormatDateTime({2003, 12, 24}), u"24.12.2003");
  EXPECT_EQ(os::Locale::Of("en-US").Format(moment, u"dddd, MMM d 'at' HH:mm"), u"Wednesday, Dec 24 at 13:45");
}

TEST(Locale, ReadsDatesAsPeopleWriteThem) {
  // Stands still at the start of 15 June 2020 in UTC, so that "2/3", which has no year, becomes
  // 2020 on every run.
  struct Noon final : os::Clock {
    std::chrono::system_clock::time_point Now() const override {
      return std::chrono::sys_days(std::chrono::June / 15 / 2020);
    }
    void Sleep(std::chrono::milliseconds) override {}
  } clock;
  os::SetClock(&clock);
  struct Case {
    const char* locale;
    const char16_t* text;
    std::optional<os::DateTime> value;
  };
  // The locale settles the order of day and month, but "31/12/2003" is read day first even in
  // en-US, as there is no month 31. Of two-digit years, 04 is 2004 and 99 is 1999. A time alone
  // falls on 30 December 1899.
  const Case cases[] = {
      {"en-US", u"2/3/04", os::DateTime{2004, 2, 3}},
      {"en-GB", u"2/3/99", os::DateTime{1999, 3, 2}},
      {"en-US", u"31/12/2003", os::DateTime{2003, 12, 31}},
      {"en-US", u"2003-12-31", os::DateTime{2003, 12, 31}},
      {"en-US", u"Dec 24, 2003 5 PM", os::DateTime{2003, 12, 24, 17}},
      {"en-US", u"24-Dec-03 17:05", os::DateTime{2003, 12, 24, 17, 5}},
      {"de-DE", u"24. Dezember 2003", os::DateTime{2003, 12, 24}},
      {"en-US", u"2/3", os::DateTime{2020, 2, 3}},
      {"en-US", u"12:30 am", os::DateTime{1899, 12, 30, 0, 30}},
      {"en-US", u"2/30/2003", std::nullopt},
      {"en-US", u"25:00", std::nullopt},
      {"en-US", u"5", std::nullopt},
      {"en-US", u"2/3/2004 x", std::nullopt},
      {"en-US", u"1/257/2003", std::nullopt},
      {"en-US", u"", std::nullopt},
  };
  for (const Case& c : cases) {
    EXPECT_EQ(os::Locale::Of(c.locale).ParseDateTime(c.text), c.value)
        << c.locale << " " << os::ToUtf8(c.text);
  }
  // With the flag, a time without a date is refused.
  EXPECT_EQ(os::Locale::Of("en-US").ParseDateTime(u"12:30", true), std::nullopt);
  // Must come before the local clock goes out of scope, or the process would keep a dangling
  // pointer.
  os::SetClock(nullptr);
}

TEST(Locale, SortsAsADictionary) {
  const os::Locale locale = os::Locale::Of("de-DE");
  EXPECT_LT(locale.Compare(u"a", u"B"), 0);
  EXPECT_LT(locale.Compare(u"\u00E4b", u"ac"), 0);
  EXPECT_NE(locale.Compare(u"a", u"A"), 0);
  EXPECT_GT(os::Locale::Of("sv-SE").Compare(u"\u00E4b", u"zc"), 0);
}

TEST(Text, LinesAreDrawnInTheirVisualOrder) {
  EXPECT_EQ(os::VisualOrder(u"Point 7 (north)", false), u"Point 7 (north)");
  // The 7 follows the Hebrew letters in the text and so stands to their left on the line.
  EXPECT_EQ(os::VisualOrder(u"Code \u05D0\u05D1 7", false), u"Code 7 \u05D1\u05D0");
  EXPECT_EQ(os::VisualOrder(u"\u05D0\u05D1 (7)", true), u"(7) \u05D1\u05D0");
}

}  // namespace

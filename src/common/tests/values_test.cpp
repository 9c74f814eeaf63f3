// Numbers, dates, directions and texts.
#include <gtest/gtest.h>

#include <cmath>
#include <numbers>

#include "common/controls/mnemonic.h"
#include "common/values/date_time.h"
#include "common/values/directions.h"
#include "common/values/number_text.h"
#include "common/values/values.h"

namespace common {
namespace {

using std::numbers::pi;

TEST(NumberText, UsesTheUsersDecimalSign) {
  os::SetUserLocale(os::Locale::Of("de-DE"));
  EXPECT_EQ(FormatLocaleNumber(1234.5, 2), u"1234,50");
  EXPECT_EQ(FormatLocaleNumber(1234.5, -1), u"1234,5");
  EXPECT_EQ(FormatLocaleNumber(0.0004, 3, true), u"4,000e-004");
  EXPECT_EQ(FormatLocaleNumber(0.0004, 3), u"0,000");
  EXPECT_EQ(FormatLocaleNumber(0, 3, true), u"0,000");
  // Always with a point.
  EXPECT_EQ(FormatNumberWithZeroThreshold(1e-25, VARIANT(), 2), u"0.00");
  EXPECT_EQ(FormatNumberWithZeroThreshold(2e9, VARIANT(), 1), u"2.0e+009");
  EXPECT_EQ(FormatNumberWithZeroThreshold(0.5, com::Variant(0.6), 1), u"0.0");
  EXPECT_TRUE(FormatNumberWithZeroThreshold(2e9, VARIANT(), 500).ends_with(u"0e+009"));
}

TEST(Mnemonic, IsTheLetterAfterAnOddRunOfAmpersands) {
  const std::pair<std::u16string_view, char16_t> cases[] = {
      {u"&Save", u'S'},   {u"Sa&ve", u'V'}, {u"Save && Exit", 0}, {u"&&&x", u'X'}, {u"Text&", 0},
      {u"&&Save &As", 0}, {u"", 0}};
  for (const auto& [label, letter] : cases) EXPECT_EQ(GetLabelMnemonic(label), letter);
}

TEST(Directions, StartAtNorthAndRunClockwise) {
  EXPECT_EQ(AzimuthFromCoordinates(0, 0, 0, 1), 0);
  EXPECT_DOUBLE_EQ(AzimuthFromCoordinates(0, 0, 1, 0), pi / 2);
  EXPECT_DOUBLE_EQ(AzimuthFromCoordinates(0, 0, 0, -1), pi);
  EXPECT_DOUBLE_EQ(AzimuthFromCoordinatePairs({1, 1}, {0, 2}), 7 * pi / 4);
  EXPECT_LT(AzimuthFromCoordinates(0, 0, -2.3e-16, 1), 2 * pi);

  EXPECT_DOUBLE_EQ(MathAngleToAzimuth(3 * pi / 2), pi);
  EXPECT_DOUBLE_EQ(MathAngleToAzimuth(-pi), -pi / 2);
  const std::pair<double, double> gons[] = {{0, 100},   {50, 50},   {100, 400}, {150, 350},
                                            {250, 250}, {-50, 150}, {450, 50}};
  for (const auto& [angle, azimuth] : gons) EXPECT_DOUBLE_EQ(MathAngleToAzimuthGons(angle), azimuth) << angle;
  EXPECT_TRUE(std::isnan(MathAngleToAzimuthGons(NAN)));
}

TEST(DateTime, ArithmeticCrossesTheZeroDay) {
  const DateTimeValue morning(-1.25), noon(-1.5);  // 29 December 1899
  EXPECT_LT(morning, noon);
  EXPECT_DOUBLE_EQ((noon - morning).days(), 0.25);
  EXPECT_DOUBLE_EQ((morning + DateTimeSpan(1.5)).date(), 0.75);
  EXPECT_DOUBLE_EQ((DateTimeValue(0.75) - DateTimeSpan(1.5)).date(), -1.25);
  EXPECT_EQ((DateTimeValue(2958465) + DateTimeSpan(1)).status(), DateStatus::kInvalid);
  DateTimeValue null;
  null.SetStatus(DateStatus::kNull);
  EXPECT_EQ((null - DateTimeValue()).status(), DateStatus::kNull);
}

TEST(DateTime, PartsOfDatesAndSpans) {
  const DateTimeValue newYear(2.0);
  EXPECT_EQ(newYear.DayOfWeek(), 2);
  EXPECT_EQ(newYear.DayOfYear(), 1);
  EXPECT_EQ(DateTimeValue(os::DateTime{2000, 12, 31}).DayOfYear(), 366);
  EXPECT_EQ(DateTimeValue(os::DateTime{1899, 12, 24}).DayOfWeek(), 1);
  EXPECT_EQ(DateTimeValue(os::DateTime{1900, 2, 29}).status(), DateStatus::kInvalid);
  for (int minute = 0; minute < 60; ++minute) EXPECT_EQ(DateTimeSpan(1, 12, minute, 0).Minutes(), minute);
  DateTimeValue parsed;
  EXPECT_TRUE(parsed.Parse(u"1/1/1900"));
  EXPECT_EQ(parsed.date(), 2.0);
  EXPECT_FALSE(parsed.Parse(u"no date"));
  EXPECT_EQ(parsed.status(), DateStatus::kInvalid);
}

TEST(Values, TypesMatterForSameness) {
  EXPECT_TRUE(SameValue(com::Variant(u"a"), com::Variant(u"a")));
  EXPECT_FALSE(SameValue(com::Variant(int16_t{1}), com::Variant(int32_t{1})));
  EXPECT_FALSE(SameValue(com::Variant::Null(), com::Variant()));
  double number = 0;
  EXPECT_TRUE(FAILED(ToDouble(com::Variant(), &number)));
  EXPECT_EQ(ToDouble(com::Variant(u"12.5"), &number), S_OK);
  EXPECT_EQ(number, 12.5);
}

}  // namespace
}  // namespace common

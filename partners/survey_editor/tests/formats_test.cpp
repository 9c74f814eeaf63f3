/*
 * Checks how measured values become text and how typed text becomes values. The first tests call
 * the plain UnitText with a number of decimals and a locale; the later ones get formats through
 * COM objects, by category, and so also cover defaults and error codes. Expected strings are
 * compared to the last character, which pins rounding, carrying, signs and spacing together.
 */
#include <gtest/gtest.h>

#include <cmath>
#include <limits>

#include "com/module.h"
#include "common/identifiers.h"
#include "common/values/units.h"
#include "idl/survey_editor.h"
#include "survey_editor/core/unit_text.h"

namespace survey_editor {
namespace {

const os::Locale& English() { return os::UserLocale(); }

// The number beside a sign tells how many of that field make one degree: 30' is 30 / 60 and 15''
// is 15 / 3600, together 0.5041666….
UnitText Sexagesimal() { return {.fields = {{u"°", 1}, {u"'", 60}, {u"''", 3600}}}; }
UnitText Metres() { return {.fields = {{u" m", 1}}}; }

// The value has to be rounded in its smallest shown field before it is split. 29.9999999 is
// 29°59'59.99964''; rounding the seconds on their own would print 60.00, so the carry must run
// through the minutes to 30°. The sign belongs to the whole value: it stays before a zero degree
// field, but goes when everything rounds to zero, as with -1e-9.
TEST(UnitText, RoundsOnceAndCarriesIntoTheOtherFields) {
  const std::tuple<double, int, std::u16string> cases[] = {
      {123.456789, 2, u"123°27'24.44''"},    {29.9999999, 2, u"30°00'00.00''"},
      {-0.504166666667, 1, u"-0°30'15.0''"}, {-1e-9, 2, u"0°00'00.00''"},
      {359.9999999, 2, u"360°00'00.00''"},   {7, 0, u"7°00'00''"},
  };
  for (const auto& [value, decimals, text] : cases) {
    EXPECT_EQ(Sexagesimal().Format(value, decimals, English()), text);
  }
}

TEST(UnitText, DirectionsJustBelowTheFullCircleAreZero) {
  UnitText direction = Sexagesimal();
  direction.fullCircle = 360;
  // Short of the circle by 0.0000001 * 3600 = 0.00036'', which two decimals round up to 360° and
  // thus to zero, while five decimals still show it. An exact 360 isn't wrapped.
  EXPECT_EQ(direction.Format(359.9999999, 2, English()), u"0°00'00.00''");
  EXPECT_EQ(direction.Format(359.9999999, 5, English()), u"359°59'59.99964''");
  EXPECT_EQ(direction.Format(360, 2, English()), u"360°00'00.00''");
}

TEST(UnitText, NumbersBeyondADoublesDigits) {
  const double most = std::numeric_limits<double>::max();
  EXPECT_EQ(Metres().Format(most, 3, English()), u"1.798e+308 m");
  // Multiplying this value by 3600 would overflow to infinity, so the smaller fields have to come
  // out as zeros.
  EXPECT_EQ(Sexagesimal().Format(-most, 0, English()), u"-1.798e+308°00'00''");
  EXPECT_EQ(Metres().Format(123456789012345, 3, English()), u"123456789012345 m");
  EXPECT_EQ(Metres().Format(0.1, 15, English()), u"0.100000000000000 m");
}

// A missing number counts as nothing, and a number without a sign belongs to the first field. The
// minus covers the later fields too, even where the degrees are zero and can't carry it.
TEST(UnitText, ReadsWhatPeopleType) {
  const std::tuple<UnitText, std::u16string, double> cases[] = {
      {Sexagesimal(), u"-0°30'15''", -(30 / 60.0 + 15 / 3600.0)},
      {Sexagesimal(), u"12°'''", 12},
      {Sexagesimal(), u" 12 ° 30 ' ", 12.5},
      {Sexagesimal(), u"12", 12},
      {Sexagesimal(), u"°30'", 0.5},
      {Sexagesimal(), u"12.5°00'00''", 12.5},
      {Metres(), u"1.5m", 1.5},
      {Metres(), u"1,234.5 m", 1234.5},
      {Metres(), u"5,371,650", 5371650},
  };
  for (const auto& [format, text, value] : cases) {
    const std::optional<double> number = format.Parse(text, English());
    ASSERT_TRUE(number) << text.size();
    EXPECT_NEAR(*number, value, 1e-12);
  }
  // Refused are, among others, texts without a number, 61 minutes, a sign inside a later field,
  // fields out of order, and a fraction that is followed by a smaller field that isn't zero.
  for (const char16_t* text : {u"", u"°'''", u"12°61'0''", u"12°-30'", u"--1", u"12° north", u"30'12°",
                               u"12.5°30'", u"12°30.5'1''"}) {
    EXPECT_FALSE(Sexagesimal().Parse(text, English())) << std::u16string_view(text).size();
  }
  for (const char16_t* text : {u"5 mm", u"m 5", u"1e999"}) EXPECT_FALSE(Metres().Parse(text, English()));
  EXPECT_EQ(Metres().Parse(u"1,5 m", os::Locale::Of("de-DE")), 1.5);
  // With the other decimal sign millimetres look like thousands.
  EXPECT_FALSE(Metres().Parse(u"12,345 m", English()));
  // The point groups digits here, so this could mean 12345 as well as 12.345. The grouped texts
  // accepted above have a second separator that settles the question.
  EXPECT_FALSE(Metres().Parse(u"12.345", os::Locale::Of("de-DE")));
  EXPECT_EQ(Metres().Format(1.5, 2, os::Locale::Of("de-DE")), u"1,50 m");
}

com::Ref<IHostIdentifier> Id(const GUID& guid) {
  com::Ref<IHostIdentifier> id;
  EXPECT_EQ(common::CreateUID(guid, &id), S_OK);
  return id;
}

TEST(FormatEnvironment, AChosenFormatHoldsForEverybody) {
  com::Ref<IUOMFormatEnvironment> environment, other;
  com::Ref<IUOMFormat> metres, format, feet;
  com::Ref<IEnumUOMFormat> formats;
  com::String text;
  ASSERT_EQ(com::CreateObject(CLSID_UOMFormatEnvironment, &environment), S_OK);
  ASSERT_EQ(environment->GetDefaultFormat(Id(UOMCategory_Length), metres.Out()), S_OK);
  // With -1 the format uses its own number of decimals, here three.
  ASSERT_EQ(metres->ToString(12.345, -1, text.Out()), S_OK);
  EXPECT_EQ(text, u"12.345 m");

  ASSERT_EQ(environment->get_Formats(Id(UOMCategory_Length), VARIANT_TRUE, formats.Out()), S_OK);
  ASSERT_EQ(formats->Next(feet.Out()), S_OK);
  ASSERT_EQ(environment->SetDefaultFormat(feet), S_OK);

  // A second environment, made after the choice, must give the chosen format too. The format
  // fetched earlier keeps its metres, so the two units can be converted: 12.345 / 0.3048 = 40.502.
  ASSERT_EQ(com::CreateObject(CLSID_UOMFormatEnvironment, &other), S_OK);
  ASSERT_EQ(other->GetDefaultFormat(Id(UOMCategory_Length), format.Out()), S_OK);
  com::Ref<IUnitbase> metre, foot;
  double converted = 0;
  ASSERT_EQ(metres->get_Unitbase(metre.Out()), S_OK);
  ASSERT_EQ(format->get_Unitbase(foot.Out()), S_OK);
  ASSERT_EQ(common::ConvertUnits(metre, foot, 12.345, &converted), S_OK);
  ASSERT_EQ(format->ToString(converted, -1, text.Out()), S_OK);
  EXPECT_EQ(text, u"40.502 ft");

  // Heights are lengths as well, but have a default of their own that the choice above leaves
  // alone.
  ASSERT_EQ(other->GetDefaultFormat(Id(UOMCategory_Height), format.Out()), S_OK);
  VARIANT_BOOL equal = VARIANT_TRUE;
  ASSERT_EQ(feet->IsEqual(format, &equal), S_OK);
  EXPECT_FALSE(equal);
  EXPECT_EQ(environment->GetDefaultFormat(Id(CLSID_SurveyEditor), format.Out()), E_INVALIDARG);
}

// Directions wrap at the full circle and angles don't. -3.25 and 1013.25 are exact in binary, so
// they are true ties and show that halves are rounded away from zero.
TEST(FormatEnvironment, EachKindOfValueHasItsFormats) {
  const std::tuple<GUID, double, std::u16string> cases[] = {
      {UOMCategory_Direction, 359.9999999, u"0°00'00.00''"},
      {UOMCategory_Angle, 359.9999999, u"360°00'00.00''"},
      {UOMCategory_GCSCoordinate, 9.5, u"9°30'00.00000''"},
      {UOMCategory_Temperature, -3.25, u"-3.3 °C"},
      {UOMCategory_Pressure, 1013.25, u"1013.3 hPa"},
      {UOMCategory_PointPosition, 2000, u"2000.000 m"},
  };
  com::Ref<IUOMFormatEnvironment> environment;
  ASSERT_EQ(com::CreateObject(CLSID_UOMFormatEnvironment, &environment), S_OK);
  for (const auto& [category, value, expected] : cases) {
    com::Ref<IUOMFormat> format;
    com::String text;
    ASSERT_EQ(environment->GetDefaultFormat(Id(category), format.Out()), S_OK);
    EXPECT_EQ(format->ToString(value, -1, text.Out()), S_OK);
    EXPECT_EQ(text, expected);
  }
}

// As controls make theirs: signs and decimals only.
TEST(SimpleFormat, FieldsAreSixtiethsUnlessSaid) {
  com::Ref<ISimpleUOMFormat> simple;
  ASSERT_EQ(com::CreateObject(CLSID_SimpleUOMFormat, &simple), S_OK);
  // Field 1 doesn't exist until the count has been raised, so the count must be set before the
  // signs.
  EXPECT_EQ(simple->put_SubFieldUnitAbbreviation(1, com::String(u"'").get()), E_INVALIDARG);
  ASSERT_EQ(simple->put_Precision(4), S_OK);
  ASSERT_EQ(simple->put_SubFieldCount(3), S_OK);
  for (const auto& [index, sign] : {std::pair(0, u"°"), std::pair(1, u"'"), std::pair(2, u"''")}) {
    ASSERT_EQ(simple->put_SubFieldUnitAbbreviation(index, com::String(sign).get()), S_OK);
  }
  const com::Ref<IUOMFormat> format = simple.As<IUOMFormat>();
  com::String text;
  // No divisors were given: 0.0125 * 60 = 0.75 leaves 0', and 0.75 * 60 = 45''.
  ASSERT_EQ(format->ToString(1.0125, -1, text.Out()), S_OK);
  EXPECT_EQ(text, u"1°00'45.0000''");
  EXPECT_EQ(format->ToString(NAN, -1, text.Out()), E_INVALIDARG);
}

}  // namespace
}  // namespace survey_editor

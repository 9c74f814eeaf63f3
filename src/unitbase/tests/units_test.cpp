// The plain code: texts and conversion.
#include <gtest/gtest.h>

#include <cmath>
#include <random>

#include "unitbase/conversion.h"
#include "unitbase/predefined_units.h"
#include "unitbase/unit_text.h"

namespace unitbase {
namespace {

constexpr double kPi = 3.14159265358979323846;

// The order counts: base units per unit first, then the value that stands at the base's zero,
// which is 32 for Fahrenheit.
Scale ScaleOf(const PredefinedUnit& unit) { return {unit.baseUnitsPerUnit, unit.valueAtBaseOrigin}; }

TEST(PredefinedUnits, AgreeWithTheirDefinitions) {
  // Rod, chain and link are checked in this foot, not in the one of 0.3048 m: a rod is 16.5 *
  // 0.3048006, about 5.02921 m.
  const double usFoot = 1200.0 / 3937;
  const double mmOfMercury = 13.5951 * 9.80665 / 100;  // hPa
  const struct {
    int32_t code;
    // `value` of the unit equals `inBaseUnits` of its base. Rows such as 10000 inches for 254 m
    // have whole numbers on both sides, so a tolerance of 0 can ask for the exact result.
    double value, inBaseUnits, tolerance;
  } definitions[] = {
      {voskSurveySRLengthMillimeter, 1000, 1, 0},
      {voskSurveySRLengthCentimeter, 100, 1, 0},
      {voskSurveySRLengthMeter, 1, 1, 0},
      {voskSurveySRLengthKilometer, 1, 1000, 0},
      {voskSurveySRLengthInch, 10000, 254, 0},
      {voskSurveySRLengthFoot, 10000, 3048, 0},
      {voskSurveySRLengthYard, 10000, 9144, 0},
      {voskSurveySRLengthMile, 1000, 1609344, 0},
      {voskSurveySRLengthNauticalMile, 1, 1852, 0},
      {voskSurveySRLengthRod, 1, 16.5 * usFoot, 1e-14},
      {voskSurveySRLengthChain, 1, 66 * usFoot, 1e-9},
      {voskSurveySRLengthLink, 1, 0.66 * usFoot, 1e-11},
      {voskSurveySRLengthUSSurveyFoot, 3937, 1200, 0},
      {voskSurveySRSurveyAngleRadians, 1, 1, 0},
      {voskSurveySRSurveyAngleDegree, 180, kPi, 0},
      {voskSurveySRSurveyAngleGon, 200, kPi, 5e-16},
      {voskSurveySRTemperatureCentigrade, 1, 1, 0},
      {voskSurveySRTemperatureFahrenheit, 212, 100, 0},
      {voskSurveySRPressureHectopascal, 1, 1, 0},
      {voskSurveySRPressurePascal, 100, 1, 0},
      {voskSurveySRPressureMillibar, 1, 1, 0},
      {voskSurveySRPressureBar, 1, 1000, 0},
      {voskSurveySRPressureMmOfMercury, 1, mmOfMercury, 1e-5},
  };
  // A predefined unit added without a row here fails the count before any is compared.
  ASSERT_EQ(std::size(definitions), PredefinedUnits().size());
  for (const auto& definition : definitions) {
    const PredefinedUnit* unit = FindPredefinedUnit(definition.code);
    ASSERT_TRUE(unit) << definition.code;
    // An empty target scale is the base itself, and an empty cycle means none. Fahrenheit goes
    // (212 - 32) * 5 / 9 = 100.
    const auto toBase = Conversion::Between(ScaleOf(*unit), {}, {});
    EXPECT_NEAR(toBase->Convert(definition.value), definition.inBaseUnits, definition.tolerance)
        << definition.code;
  }
}

TEST(Conversion, ThereAndBackIsTheSame) {
  std::mt19937 random(7);
  // Together they spread the values evenly over the powers of ten, from 1e-6 up to 1e8, where one
  // plain range would hardly ever give a small value.
  std::uniform_real_distribution<double> mantissa(1, 10), exponent(-6, 7);
  for (const PredefinedUnit& source : PredefinedUnits()) {
    for (const PredefinedUnit& target : PredefinedUnits()) {
      if (source.typeId != target.typeId) continue;
      const auto there = Conversion::Between(ScaleOf(source), ScaleOf(target), {});
      const auto back = Conversion::Between(ScaleOf(target), ScaleOf(source), {});
      for (int i = 0; i < 100; ++i) {
        const double value = mantissa(random) * std::pow(10, exponent(random));
        // Near the origin of another scale, only as many digits are left as that origin needs.
        const double size = std::max({value, 2 * source.valueAtBaseOrigin, 2 * target.valueAtBaseOrigin});
        // Three steps between neighbouring doubles at that size. For 0.001 °F to centigrade `size`
        // is 64, so about 4.3e-14 is allowed, while three steps at 0.001 itself would be some
        // 6.5e-19.
        const double lastBits = 3 * (std::nextafter(size, INFINITY) - size);
        ASSERT_NEAR(back->Convert(there->Convert(value)), value, lastBits)
            << source.code << " to " << target.code;
      }
    }
  }
}

TEST(Conversion, FoldsIntoOneCycle) {
  const Scale degree = ScaleOf(*FindPredefinedUnit(voskSurveySRSurveyAngleDegree));
  // The cycle is given in base units, so 2 * kPi radians make Fold work with 360 degrees.
  const auto toDegrees = Conversion::Between({}, degree, 2 * kPi);
  const struct {
    // `folded` lies from `start` up to, but not including, `start` + 360: 180 becomes -180, and
    // 725.5 loses two cycles to give 5.5. -1e-18 must give 0, as adding 360 would round to the
    // excluded 360. An infinite or NaN start leaves the value alone.
    double value, start, folded;
  } cases[] = {{180, -180, -180}, {-180, -180, -180}, {359, 0, 359},          {360, 0, 0},
               {-1e-18, 0, 0},    {725.5, 0, 5.5},    {-90, 0, 270},          {36000000000.25, 0, 0.25},
               {5, INFINITY, 5},  {5, NAN, 5},        {INFINITY, 0, INFINITY}};
  for (const auto& c : cases) EXPECT_EQ(toDegrees->Fold(c.value, c.start), c.folded) << c.value;
  EXPECT_EQ(Conversion::Between({}, {}, {})->Fold(725, 0), 725);
}

TEST(Conversion, RefusesImpossibleScales) {
  EXPECT_FALSE(Conversion::Between({0, 0}, {}, {}));
  EXPECT_FALSE(Conversion::Between({}, {0, 0}, {}));
  EXPECT_FALSE(Conversion::Between({NAN, 0}, {}, {}));
  // A cycle of 0 is refused, unlike the empty one in the calls above, which means no cycle.
  EXPECT_FALSE(Conversion::Between({}, {}, 0));
  EXPECT_FALSE(Conversion::Between({}, {}, NAN));
}

TEST(UnitText, ReadsBackWhatItWrote) {
  EXPECT_EQ(FormatUnitText({u"Length", u"Meter", {}, u"Kilometer", 1000, 0}),
            u"SCALARREF[BASE[\"Length\",\"Meter\",nocycles],\"Kilometer\",1000.0,0.0]");
  // The last one has names made of the very characters that divide the text, and the smallest and
  // largest positive doubles, so a lost quote or digit shows up.
  const UnitText units[] = {
      {u"Angle", u"Radian", 2 * kPi, u"Degree", kPi / 180, 0},
      {u"", u"", {}, u"", -1, -273.15},
      {u"5\", [a]", u"\"\",", 0.1, u"5\" \",\"", 5e-324, 1.7976931348623157e308},
  };
  for (const UnitText& unit : units) {
    const auto read = ParseUnitText(FormatUnitText(unit));
    ASSERT_TRUE(read);
    EXPECT_EQ(read->typeId, unit.typeId);
    EXPECT_EQ(read->baseName, unit.baseName);
    EXPECT_EQ(read->cycleLength, unit.cycleLength);
    EXPECT_EQ(read->name, unit.name);
    EXPECT_EQ(read->baseUnitsPerUnit, unit.baseUnitsPerUnit);
    EXPECT_EQ(read->valueAtBaseOrigin, unit.valueAtBaseOrigin);
  }
}

TEST(UnitText, ReadsWhatOthersWrote) {
  const struct {
    const char16_t* text;
    const char16_t* name;  // null: unreadable
    double factor;
    // 0 stands for no cycle. In rows with a null name neither number is looked at.
    double cycle;
  } cases[] = {
      {u" x SCALARREF [ BASE [ \"T\" , \"B\" , 400 gon] , \"U\" , 2.50 m , 1 ]", u"U", 2.5, 400},
      {u"SCALARREF[BASE[\"T\",\"B\",7 nocycles],\"U\",+1.0,0.0]", u"U", 1, 0},
      {u"SCALARREF[BASE[\"T\",\"B\",nocycles],\"5\"\",5.0,0.0]", u"5", 5, 0},  // a quote not doubled
      {u"SCALARREF[BASE[\"T\",\"B\",none],\"U\",1.0,0.0]", nullptr, 0, 0},
      {u"SCALARREF[BASE[\"T\",\"B\",nocycles],\"U\",1.0]", nullptr, 0, 0},
      {u"SCALARREF[BASE[\"T\",\"B\",nocycles],\"U\",nan,0.0]", nullptr, 0, 0},
      {u"scalarref[BASE[\"T\",\"B\",nocycles],\"U\",1.0,0.0]", nullptr, 0, 0},
      {u"SCALARREF[BASE[\"T", nullptr, 0, 0},
      {u"", nullptr, 0, 0},
  };
  for (const auto& c : cases) {
    const auto unit = ParseUnitText(c.text);
    ASSERT_EQ(unit.has_value(), c.name != nullptr) << testing::PrintToString(std::u16string(c.text));
    if (!unit) continue;
    EXPECT_EQ(unit->name, c.name);
    EXPECT_EQ(unit->baseUnitsPerUnit, c.factor);
    EXPECT_EQ(unit->cycleLength.value_or(0), c.cycle);
  }
}

TEST(RecogniseUnit, KnowsStoredNumbers) {
  const struct {
    const char16_t* typeId;
    double factor, origin;
    // 0.5556 is taken for 5/9 though it is off by 8e-5 of its size, while 1609.3 is refused as a
    // mile though it is off by just 2.7e-5, so one relative tolerance can't serve both rows.
    // Factor 1 for pressure fits hectopascal and millibar alike; hectopascal is expected.
    int32_t code;
  } cases[] = {
      {u"Length", 0.3048, 0, voskSurveySRLengthFoot},
      {u"Length", 0.3048, 1, voskSurveySRCustom},
      {u"Length", 1609.3, 0, voskSurveySRCustom},  // once called a mile; values in it keep their size
      {u"Angle", kPi / 180 + 1e-15, 0, voskSurveySRSurveyAngleDegree},
      {u"Temperature", 0.5556, 32, voskSurveySRTemperatureFahrenheit},
      {u"Temperature", 0.5555555555555556, 32, voskSurveySRTemperatureFahrenheit},
      {u"Pressure", 1, 0, voskSurveySRPressureHectopascal},
      {u"length", 1, 0, voskSurveySRCustom},
  };
  for (const auto& c : cases) EXPECT_EQ(RecogniseUnit(c.typeId, c.factor, c.origin), c.code) << c.factor;
}

}  // namespace
}  // namespace unitbase

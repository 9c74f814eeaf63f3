// Measurements, setups and coordinates: what others read back, copy and make part of their own objects.
#include "survey_engine/tests/survey.h"

#include <cmath>
#include <limits>

#include "com/module.h"
#include "com/object.h"
#include "com/variant.h"
#include "idl/survey_engine.h"
#include "idl/unitbase.h"

namespace {

using com::Variant;

using Deviations = IStdDevSurveyCoordinate;

// Position and height deviations are not stored apart from M0 and the cofactors: position = M0 *
// sqrt(Qxx + Qyy), height = M0 * sqrt(Qzz). The steps share one coordinate, so each expected
// number depends on all puts before it.
TEST(Coordinate, DeviationsBecomeM0AndCofactorsAndBack) {
  const auto coordinate = New<Deviations>(CLSID_SurveyCoordinate);
  const auto expect = [&](HRESULT (Deviations::*get)(VARIANT*), double expected) {
    const Variant value = Get(coordinate.get(), get);
    ASSERT_EQ(value.vt, VT_R8);
    EXPECT_NEAR(value.dblVal, expected, 1e-12);
  };
  EXPECT_TRUE(Get(coordinate.get(), &Deviations::get_StdDevPosition).IsEmpty());
  EXPECT_EQ(coordinate->put_StdDevPosition(Variant(0.01)), S_OK);
  // The position deviation becomes M0 itself and is split evenly: 0.01 * sqrt(0.5 + 0.5) = 0.01.
  expect(&Deviations::get_M0, 0.01);
  expect(&Deviations::get_Qxx, 0.5);
  expect(&Deviations::get_Qyy, 0.5);
  EXPECT_EQ(coordinate->put_StdDevHeight(Variant(0.02)), S_OK);
  // M0 stays 0.01, so the height needs Qzz = (0.02 / 0.01)^2 = 4.
  expect(&Deviations::get_Qzz, 4);
  EXPECT_EQ(coordinate->put_M0(Variant(0.02)), S_OK);
  // A new M0 leaves the cofactors alone and so scales both deviations: 0.02 * 1 and 0.02 * sqrt(4)
  // = 0.04.
  expect(&Deviations::get_StdDevPosition, 0.02);
  expect(&Deviations::get_StdDevHeight, 0.04);
  EXPECT_EQ(coordinate->put_StdDevPosition(Variant(0.005)), S_OK);
  // Setting the position moves M0 to 0.005. Qzz has to be worked out again, or the height would
  // shrink along with it: (0.04 / 0.005)^2 = 64.
  expect(&Deviations::get_StdDevHeight, 0.04);
  expect(&Deviations::get_Qzz, 64);

  // A fixed position keeps M0 for the height.
  EXPECT_EQ(coordinate->put_StdDevPosition(Variant(0.0)), S_OK);
  expect(&Deviations::get_StdDevPosition, 0);
  expect(&Deviations::get_StdDevHeight, 0.04);

  // Refused values must leave the coordinate untouched; the height read further down is still
  // 0.04.
  for (const double wrong : {-0.01, std::nan(""), std::numeric_limits<double>::infinity()}) {
    EXPECT_EQ(coordinate->put_StdDevPosition(Variant(wrong)), E_INVALIDARG);
  }
  // Null and empty both clear a deviation. M0 survives while the height still needs it and goes
  // with the last of the two.
  EXPECT_EQ(coordinate->put_StdDevPosition(Variant::Null()), S_OK);
  EXPECT_TRUE(Get(coordinate.get(), &Deviations::get_StdDevPosition).IsEmpty());
  expect(&Deviations::get_StdDevHeight, 0.04);
  EXPECT_EQ(coordinate->put_StdDevHeight(Variant()), S_OK);
  EXPECT_TRUE(Get(coordinate.get(), &Deviations::get_M0).IsEmpty());
}

// Unlike the deviations, M0 and the cofactors take any value with S_OK. The check comes when a
// deviation is derived from them, which then reads as empty.
TEST(Coordinate, ImpossibleAccuracyCountsAsMissing) {
  const auto coordinate = New<Deviations>(CLSID_SurveyCoordinate);
  EXPECT_EQ(coordinate->put_Qxx(Variant(0.5)), S_OK);
  EXPECT_EQ(coordinate->put_Qyy(Variant(0.5)), S_OK);
  for (const Variant& m0 : {Variant(0.0), Variant(-1.0), Variant(std::nan("")), Variant(u"none")}) {
    EXPECT_EQ(coordinate->put_M0(m0), S_OK);
    EXPECT_TRUE(Get(coordinate.get(), &Deviations::get_StdDevPosition).IsEmpty());
  }
  EXPECT_EQ(coordinate->put_M0(Variant(1.0)), S_OK);
  // The sum 0.5 - 0.1 = 0.4 would still have a root, so this holds only if each cofactor is
  // checked on its own.
  EXPECT_EQ(coordinate->put_Qyy(Variant(-0.1)), S_OK);
  EXPECT_TRUE(Get(coordinate.get(), &Deviations::get_StdDevPosition).IsEmpty());
}

TEST(Measurement, AssignTakesValuesAndUnitsOver) {
  const auto environment = New<IUnitbaseEnvironment>(CLSID_UnitbaseEnvironment);
  com::Ref<IUnitbase> gon, unit;
  ASSERT_EQ(environment->CreatePredefinedUnitbase(voskSurveySRSurveyAngleGon, gon.Out()), S_OK);
  const auto source = New<IPolarMeasurement>(CLSID_PolarMeasurement);
  const auto copy = New<IPolarMeasurement>(CLSID_PolarMeasurement);
  EXPECT_EQ(source.As<IPolarMeasurementUnitDefEdit>()->put_HzAngleUnit(gon), S_OK);
  EXPECT_EQ(source->put_HzAngle(Variant(150.001)), S_OK);
  EXPECT_EQ(source->put_VAngleType(voskSurveyVAngleHorizon), S_OK);
  // The refused type must not replace the one set before; the copy below still receives the
  // horizon type.
  EXPECT_EQ(source->put_VAngleType(static_cast<voskSurveyVAngleType>(4)), E_INVALIDARG);

  EXPECT_EQ(copy->Assign(source), S_OK);
  // Compared exactly: the number is taken over as it stands in its unit, without a conversion that
  // could change its last digits.
  EXPECT_EQ(Get(copy.get(), &IPolarMeasurement::get_HzAngle).dblVal, 150.001);
  EXPECT_TRUE(Get(copy.get(), &IPolarMeasurement::get_VAngle).IsEmpty());
  voskSurveyVAngleType type = voskSurveyVAngleUnknown;
  EXPECT_EQ(copy->get_VAngleType(&type), S_OK);
  EXPECT_EQ(type, voskSurveyVAngleHorizon);
  const auto units = copy.As<IPolarMeasurementUnitDef>();
  EXPECT_EQ(units->get_HzAngleUnit(unit.Out()), S_OK);
  // The copy refers to the same unit object as the source, not to an equal one.
  EXPECT_TRUE(com::SameObject(unit, gon));
  EXPECT_EQ(units->get_RodHeightUnit(unit.Out()), S_OK);
  // A unit that was never set comes back as null with S_OK, and replaces the gon that the variable
  // held.
  EXPECT_FALSE(unit);
  EXPECT_EQ(copy->Assign(static_cast<IPolarMeasurement*>(nullptr)), E_INVALIDARG);
}

// An object that is a measurement, a setup and a coordinate by its parts, as the packages' objects are.
class Owner final : public com::Object<Owner, ISurveyPointInfo> {
 public:
  // Passing this makes the owner the controlling object of each part, so that queries on a part's
  // interfaces lead back to the owner.
  HRESULT FinalConstruct() {
    RETURN_IF_FAILED(measurement_.Create(CLSID_PolarMeasurement, this));
    RETURN_IF_FAILED(setup_.Create(CLSID_InstrumentSetup, this));
    return coordinate_.Create(CLSID_SurveyCoordinate, this);
  }
  std::array<com::Aggregated*, 3> Parts() { return {&measurement_, &setup_, &coordinate_}; }
  HRESULT get_Name(BSTR*) override { return E_NOTIMPL; }

 private:
  com::Aggregated measurement_, setup_, coordinate_;
};

TEST(Objects, CanBePartsOfOthers) {
  const auto owner = com::Make<Owner>();
  const auto deviations = com::Query<IStdDevPolarMeasurement>(owner->Unknown());
  ASSERT_TRUE(deviations);
  // Identity and reach are what aggregation has to keep: the part's interface shows the owner's
  // IUnknown, and from it the interfaces of the sibling parts can be queried.
  EXPECT_TRUE(com::SameObject(deviations, owner->Unknown()));
  EXPECT_TRUE(com::Query<IStdDevInstrumentSetup>(deviations));
  EXPECT_TRUE(com::Query<ISurveyCoordinate>(deviations));
}

TEST(Containers, HandOutWhatTheyWereGiven) {
  const auto container = New<IMeasurementContainer>(CLSID_MeasurementContainer);
  const auto first = New<IUnknown>(CLSID_PolarMeasurement), second = New<IUnknown>(CLSID_PolarMeasurement);
  const auto target = New<ISurveyCoordinate>(CLSID_SurveyCoordinate);
  // Index -1 appends and 0 puts in front, so second ends at index 1 and first at 0. The target may
  // be null, the measurement may not.
  EXPECT_EQ(container->Insert(-1, second, 2, nullptr, 7), S_OK);
  EXPECT_EQ(container->Insert(0, first, 1, target, 8), S_OK);
  EXPECT_EQ(container->Insert(-1, nullptr, 1, target, 8), E_INVALIDARG);
  // With two entries, index 3 is beyond the end.
  EXPECT_EQ(container->Insert(3, first, 1, target, 8), E_INVALIDARG);

  com::Ref<IUnknown> measurement;
  com::Ref<ISurveyCoordinate> coordinate;
  int32_t role = 0, targetRole = 0;
  // Callers may pass null for outputs that they don't need.
  EXPECT_EQ(container->GetMeasurement(0, measurement.Out(), nullptr), S_OK);
  EXPECT_EQ(measurement.get(), first.get());
  EXPECT_EQ(container->GetTargetCoordinate(1, coordinate.Out(), &targetRole), S_OK);
  EXPECT_FALSE(coordinate);
  // The target role is kept even where there is no target.
  EXPECT_EQ(targetRole, 7);
  EXPECT_EQ(container->GetMeasurement(2, measurement.Out(), &role), E_INVALIDARG);

  com::Ref<IEnumMeasurement> found;
  EXPECT_EQ(container->get_MeasurementsByRole(1, found.Out()), S_OK);
  EXPECT_EQ(found->Next(measurement.Out(), &role, coordinate.Out(), nullptr), S_OK);
  EXPECT_EQ(coordinate.get(), target.get());
  // Only first was inserted with role 1, so the second call finds the end: S_FALSE, with the
  // output reset to null.
  EXPECT_EQ(found->Next(measurement.Out(), nullptr, nullptr, nullptr), S_FALSE);
  EXPECT_FALSE(measurement);
}

}  // namespace

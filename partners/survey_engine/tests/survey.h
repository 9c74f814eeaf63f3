// Surveys for the tests, put together as callers do it: angles in gon, lengths in metres.
#pragma once

#include <gtest/gtest.h>

#include <cmath>
#include <initializer_list>
#include <limits>
#include <numbers>
#include <optional>

#include "com/errors.h"
#include "com/module.h"
#include "com/variant.h"
#include "idl/survey_engine.h"
#include "idl/unitbase.h"

// Radians in one gon: 100 gon * kGon = pi / 2.
inline constexpr double kGon = std::numbers::pi / 200;

// Uses EXPECT because ASSERT returns without a value and so fits only void functions. A failed
// creation is reported here, but the test runs on with what it got.
template <class I>
com::Ref<I> New(const CLSID& clsid) {
  com::Ref<I> object;
  EXPECT_EQ(com::CreateObject(clsid, &object), S_OK);
  return object;
}

template <class Object, class I>
com::Variant Get(Object* object, HRESULT (I::*get)(VARIANT*)) {
  com::Variant value;
  EXPECT_EQ((object->*get)(&value), S_OK);
  return value;
}

// NaN when it isn't a number, which no comparison accepts.
template <class Object, class I>
double Number(Object* object, HRESULT (I::*get)(VARIANT*)) {
  const com::Variant value = Get(object, get);
  // Other numeric variant types, such as integers, count as no number too.
  return value.vt == VT_R8 ? value.dblVal : std::numeric_limits<double>::quiet_NaN();
}

using Coordinate = com::Ref<ISurveyCoordinate>;

inline Coordinate NewPoint(const char16_t* name) {
  const auto point = New<ISurveyCoordinate>(CLSID_SurveyCoordinate);
  EXPECT_EQ(point.As<ISurveyPointInfoEdit>()->put_Name(com::String(name).get()), S_OK);
  return point;
}

// Without a height the point's height is never put, which differs from a height of 0.
inline Coordinate Known(const char16_t* name, double east, double north, std::optional<double> height = {}) {
  const Coordinate point = NewPoint(name);
  point->put_Easting(com::Variant(east));
  point->put_Northing(com::Variant(north));
  if (height) point->put_Height(com::Variant(*height));
  return point;
}

// A height is compared only if one is given. The default tolerance of 1e-4 is a tenth of a
// millimetre. A missing coordinate arrives as NaN and fails.
inline void ExpectAt(const Coordinate& point, double east, double north, std::optional<double> height = {},
                     double tolerance = 1e-4) {
  EXPECT_NEAR(Number(point.get(), &ISurveyCoordinate::get_Easting), east, tolerance);
  EXPECT_NEAR(Number(point.get(), &ISurveyCoordinate::get_Northing), north, tolerance);
  if (height) {
    EXPECT_NEAR(Number(point.get(), &ISurveyCoordinate::get_Height), *height, tolerance);
  }
}

// Gives an empty text when no error information is there, so the result can be compared in either
// case.
inline std::u16string TakeError() {
  com::Ref<IErrorInfo> error;
  com::String text;
  if (com::GetErrorInfo(&error) == S_OK) error->GetDescription(text.Out());
  return text.str();
}

// Call Setup first, then Sight for each of its measurements, then Compute. Sight writes to the
// container of the latest Setup and has none before the first, so one setup's sights must be
// complete before the next Setup.
struct Survey {
  com::Ref<IPointSetupContainer> setups = New<IPointSetupContainer>(CLSID_PointSetupContainer);
  com::Ref<IMeasurementContainer> measurements;  // of the last setup
  com::Ref<IUnitbase> gon;

  Survey() {
    const auto environment = New<IUnitbaseEnvironment>(CLSID_UnitbaseEnvironment);
    EXPECT_EQ(environment->CreatePredefinedUnitbase(voskSurveySRSurveyAngleGon, gon.Out()), S_OK);
  }

  com::Ref<IPointSetup> Setup(const Coordinate& point, std::optional<double> instrumentHeight = {},
                              int32_t role = 0) {
    const auto setup = New<IPointSetup>(CLSID_PointSetup);
    const auto instrument = New<IInstrumentSetup>(CLSID_InstrumentSetup);
    // A fresh container for each setup. It is handed over while still empty, and Sight fills it
    // later through the reference kept here.
    measurements = New<IMeasurementContainer>(CLSID_MeasurementContainer);
    if (instrumentHeight) instrument->put_InstrumentHeight(com::Variant(*instrumentHeight));
    setup->SetSetup(instrument, 0);
    setup->SetCoordinate(point, role);
    setup->put_Measurements(measurements);
    EXPECT_EQ(setups->Insert(-1, setup), S_OK);
    return setup;
  }

  // The slope distance comes before the zenith angle: {50, 100.0, 98.5} is direction 50 gon, 100
  // m, zenith 98.5 gon. Whatever is left out is never put on the measurement.
  struct Values {
    double hz;
    std::optional<double> slope = {}, zenith = {}, rod = {};
  };
  com::Ref<IPolarMeasurement> Sight(int32_t role, const Coordinate& target, const Values& values,
                                    int32_t targetRole = 0) {
    const auto sight = New<IPolarMeasurement>(CLSID_PolarMeasurement);
    const auto units = sight.As<IPolarMeasurementUnitDefEdit>();
    // Only the angles get a unit. Distance and rod height stay without one, which means the base
    // unit.
    units->put_HzAngleUnit(gon);
    units->put_VAngleUnit(gon);
    sight->put_HzAngle(com::Variant(values.hz));
    if (values.zenith) sight->put_VAngle(com::Variant(*values.zenith));
    if (values.slope) sight->put_SlopeDistance(com::Variant(*values.slope));
    if (values.rod) sight->put_RodHeight(com::Variant(*values.rod));
    // Appends, so the container's order is the order of the calls.
    EXPECT_EQ(measurements->Insert(-1, sight, role, target, targetRole), S_OK);
    return sight;
  }

  // Takes any method interface that has put_PointSetupContainer and Compute. The result of Compute
  // is returned unchecked, so tests can expect failures as well.
  template <class Method>
  HRESULT Compute(const com::Ref<Method>& method) const {
    EXPECT_EQ(method->put_PointSetupContainer(setups), S_OK);
    return method->Compute();
  }
};

inline constexpr int32_t kOrientation = voskSurveyMeasurementRoleOrientation;
inline constexpr int32_t kSideshot = voskSurveyMeasurementRoleSideshot;
inline constexpr int32_t kNetwork = voskSurveyMeasurementRoleNetwork;

// What the last computation hung on a measurement or a coordinate.
template <class I>
com::Ref<I> ResultsOf(IUnknown* object) {
  com::Ref<IUnknown> results;
  EXPECT_EQ(com::Query<ISurveyResults>(object)->get_Results(results.Out()), S_OK);
  return results.As<I>();
}

// A dataset with points and total-station data, in metres and gon.
#pragma once

#include "common/packages/testing/package_dataset.h"
#include "common/survey_objects.h"
#include "idl/stationwork.h"

namespace station_testing {

using namespace package_testing;

// What one sight observed. Only the horizontal angle is required; {0, 100, 100} gives angle, slope
// distance and zenith angle and leaves out the rod height.
struct Reading {
  double hz;
  std::optional<double> slope = {}, zenith = {}, rod = {};
};

// Fixture base whose helpers return objects that are already stored, so tests can relate them at
// once.
struct StationDataset : PackageDataset {
  StationDataset() : PackageDataset({CLSID_PointModel, CLSID_TacmoModel}) {}

  // A point with an imported coordinate, which is its current one.
  Ref<IKVPoint> Known(const char16_t* name, double east, double north, std::optional<double> height = {}) {
    const Ref<IKVPoint> point = NewPoint(name);
    EXPECT_EQ(point->AddCoordinate(NewCoordinate(east, north, height)), S_OK);
    Store(point);
    return point;
  }
  using PackageDataset::Store;

  Ref<ITacmoSetup> NewSetup(const Ref<IKVPoint>& point, std::optional<double> height = {}) {
    Ref<ICompositeMeasurement> setup;
    // Made in the fixture's survey, then given its point and height before the first Store.
    EXPECT_EQ(Class<ICompositeMeasurementClass>(u"TacmoSetup")->NewCompositeMeasurement(survey, setup.Out()),
              S_OK);
    EXPECT_EQ(setup.As<ITacmoSetup>()->put_SetupPoint(point.As<ISurveyPoint>()), S_OK);
    if (height) {
      EXPECT_EQ(setup.As<IInstrumentSetup>()->put_InstrumentHeight(Variant(*height)), S_OK);
    }
    EXPECT_EQ(setup->Store(), S_OK);
    return setup.As<ITacmoSetup>();
  }

  // From the setup's point.
  Ref<ITacmoMeasurement> Measure(const Ref<ITacmoSetup>& setup, const Ref<IKVPoint>& target,
                                 const Reading& reading) {
    // Puts both ends and the values, stores the measurement, then adds it to the setup and stores
    // that too.
    Ref<ISimpleMeasurement> measurement;
    Ref<ISurveyPoint> station;
    EXPECT_EQ(
        Class<ISimpleMeasurementClass>(u"TacmoMeasurement")->NewSimpleMeasurement(survey, measurement.Out()),
        S_OK);
    const Ref<ITacmoMeasurement> sight = measurement.As<ITacmoMeasurement>();
    const Ref<IPolarMeasurement> values = measurement.As<IPolarMeasurement>();
    // The origin is asked from the setup, because AddMeasurement refuses a measurement that starts
    // elsewhere.
    EXPECT_EQ(setup->get_SetupPoint(station.Out()), S_OK);
    EXPECT_EQ(sight->put_Point(voskSurveyTacmoMeasurementRoleOriginPoint, station), S_OK);
    EXPECT_EQ(sight->put_Point(voskSurveyTacmoMeasurementRoleDestinationPoint, target.As<ISurveyPoint>()),
              S_OK);
    EXPECT_EQ(values->put_HzAngle(Variant(reading.hz)), S_OK);
    // Values that weren't given are not put at all, so they stay as the new measurement has them.
    if (reading.slope) values->put_SlopeDistance(Variant(*reading.slope));
    if (reading.zenith) values->put_VAngle(Variant(*reading.zenith));
    if (reading.rod) values->put_RodHeight(Variant(*reading.rod));
    // Comes after both points, which the line joins, and before Store, so that the line is stored
    // along.
    EXPECT_EQ(measurement.As<IGraphicsObject>()->ManageGeometry(nullptr), S_OK);
    EXPECT_EQ(measurement->Store(), S_OK);
    EXPECT_EQ(setup->AddMeasurement(measurement), S_OK);
    // Until the setup is stored, the measurement still counts as an orphan.
    EXPECT_EQ(setup.As<ISurveyObject>()->Store(), S_OK);
    return sight;
  }
};

// Lets tests compare objects by identity in the database instead of by pointer.
inline int32_t IdOf(IUnknown* object) {
  return common::GetSurveyObjectIDs(com::Query<ISurveyObject>(object)).id;
}

}  // namespace station_testing

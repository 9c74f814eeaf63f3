// A dataset with points and total-station data, in metres and gon.
#pragma once

#include "com/errors.h"
#include "common/errors.h"
#include "common/objects/survey_objects.h"
#include "common/packages/testing/package_dataset.h"
#include "idl/hubkit.h"
#include "idl/stationwork.h"

namespace station_testing {

using namespace package_testing;

struct Reading {
  double hz;
  std::optional<double> slope = {}, zenith = {}, rod = {};
};

struct StationDataset : PackageDataset {
  explicit StationDataset(int32_t reference = 26943, const Ref<IHostWorkspace>& in = NewWorkspace())
      : PackageDataset({CLSID_PointModel, CLSID_TacmoModel}, reference, in) {}
  explicit StationDataset(const PackageDataset& in) : PackageDataset(in) {}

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
    Ref<ISimpleMeasurement> measurement;
    Ref<ISurveyPoint> station;
    EXPECT_EQ(
        Class<ISimpleMeasurementClass>(u"TacmoMeasurement")->NewSimpleMeasurement(survey, measurement.Out()),
        S_OK);
    const Ref<ITacmoMeasurement> sight = measurement.As<ITacmoMeasurement>();
    const Ref<IPolarMeasurement> values = measurement.As<IPolarMeasurement>();
    EXPECT_EQ(setup->get_SetupPoint(station.Out()), S_OK);
    EXPECT_EQ(sight->put_Point(voskSurveyTacmoMeasurementRoleOriginPoint, station), S_OK);
    EXPECT_EQ(sight->put_Point(voskSurveyTacmoMeasurementRoleDestinationPoint, target.As<ISurveyPoint>()),
              S_OK);
    EXPECT_EQ(values->put_HzAngle(Variant(reading.hz)), S_OK);
    if (reading.slope) values->put_SlopeDistance(Variant(*reading.slope));
    if (reading.zenith) values->put_VAngle(Variant(*reading.zenith));
    if (reading.rod) values->put_RodHeight(Variant(*reading.rod));
    EXPECT_EQ(measurement.As<IGraphicsObject>()->ManageGeometry(nullptr), S_OK);
    EXPECT_EQ(measurement->Store(), S_OK);
    EXPECT_EQ(setup->AddMeasurement(measurement), S_OK);
    EXPECT_EQ(setup.As<ISurveyObject>()->Store(), S_OK);
    return sight;
  }

  // A stored computation with these setups.
  Ref<ITacmoComputation> NewComputation(const char16_t* name, const std::vector<Ref<ITacmoSetup>>& setups) {
    Ref<IComputation> computation;
    EXPECT_EQ(Class<IComputationClass>(name)->NewComputation(survey, computation.Out()), S_OK);
    EXPECT_EQ(computation->Store(), S_OK);
    const Ref<ITacmoComputation> parts = computation.As<ITacmoComputation>();
    for (const Ref<ITacmoSetup>& setup : setups) EXPECT_EQ(parts->AddSetup(setup.As<ISurveyObject>()), S_OK);
    return parts;
  }
  // Traverses and adjustments want to know the order.
  static void PutSequence(const Ref<ITacmoComputation>& parts, const std::vector<Ref<ITacmoSetup>>& setups) {
    const auto sequence = New<IMultiSetupContainer>(CLSID_MultiSetupContainer);
    for (const Ref<ITacmoSetup>& setup : setups) {
      Ref<ISurveyPoint> point;
      EXPECT_EQ(setup->get_SetupPoint(point.Out()), S_OK);
      EXPECT_EQ(sequence->Insert(-1, point, setup.As<ICompositeMeasurement>()), S_OK);
    }
    EXPECT_EQ(parts.As<IMultiSetupTacmoComputation>()->put_SetupSequence(sequence), S_OK);
  }
  static void UseAsKnown(const Ref<ITacmoComputation>& parts, std::initializer_list<Ref<IKVPoint>> points) {
    for (const Ref<IKVPoint>& point : points) {
      EXPECT_EQ(parts->put_PointUsage(point.As<ISurveyObject>(), voskSurveyPointUsageFixed), S_OK);
    }
  }
  struct Outcome {
    HRESULT result;
    int32_t state;
    std::vector<std::u16string> errors;
  };
  // As the tools do: all that hangs on it goes into a sketch with the computation.
  Outcome Compute(const Ref<ITacmoComputation>& parts) {
    const Ref<IComputation> computation = parts.As<IComputation>();
    voskSurveyComputationStateFlag state{};
    Ref<ISurveyObjectSketch> sketch;
    Ref<IErrorInfo> error;
    EXPECT_EQ(dataset->CreateSketch(sketch.Out()), S_OK);
    Outcome outcome{.result = computation->Compute(nullptr, &state), .state = state};
    com::GetErrorInfo(&error);
    EXPECT_EQ(sketch->AddObject(computation), S_OK);
    const Ref<IRelsEdit> relations = parts.As<IRelsEdit>();
    Ref<IEnumRel> points;
    Ref<ISurveyObject> part;
    int32_t role = 0;
    EXPECT_EQ(relations->get_ModRels(voskSurveySOSurveyPoint, voskSurveyAllRoles, points.Out()), S_OK);
    while (points->NextRel(part.Out(), &role, nullptr) == S_OK && part) {
      if (role >= voskSurveyComputationRoleNewPoint) sketch->AddObject(part);
    }
    for (const auto type : {voskSurveySOSimpleMeasurement, voskSurveySOCompositeMeasurement}) {
      Ref<IEnumSurveyObject> measurements;
      EXPECT_EQ(relations->get_ModRelObjects(type, voskSurveyAllRoles, measurements.Out()), S_OK);
      while (measurements->Next(part.Out()) == S_OK && part) sketch->AddObject(part);
    }
    EXPECT_EQ(sketch->Update(nullptr), S_OK);
    int32_t count = 0;
    const Ref<IErrorInfoCollection> records = error.As<IErrorInfoCollection>();
    if (records) {
      records->get_Count(&count);
    } else if (error) {
      outcome.errors.push_back(common::DescribeErrorInfo(error));
    }
    for (int32_t i = 0; i < count; ++i) {
      Ref<IErrorInfo> record;
      String text;
      EXPECT_EQ(records->get_ErrorInfo(i, record.Out()), S_OK);
      record->GetDescription(text.Out());
      outcome.errors.push_back(text.str());
    }
    return outcome;
  }
  static int32_t StateOf(const Ref<ITacmoComputation>& parts) {
    int32_t state = 0;
    EXPECT_GE(parts.As<IComputation>()->CheckState(15, &state), S_OK);
    return state;
  }
  // All of the point's, means included.
  static std::vector<Ref<IKVCoordinate>> CoordinatesOf(const Ref<IKVPoint>& point) {
    std::vector<Ref<IKVCoordinate>> coordinates;
    Ref<IEnumSurveyObject> parts;
    EXPECT_EQ(
        point.As<ISurveyObject>()->get_RelObjects(voskSurveySOCoordinate, voskSurveyAllRoles, parts.Out()),
        S_OK);
    for (Ref<ISurveyObject> part; parts && parts->Next(part.Out()) == S_OK && part;) {
      coordinates.push_back(part.As<IKVCoordinate>());
    }
    return coordinates;
  }
  void ExpectAt(const Ref<IKVPoint>& point, double east, double north, double within = 1e-4) {
    const Ref<IKVCoordinate> current = CurrentOf(point);
    ASSERT_TRUE(current);
    EXPECT_NEAR(Number(current, &ISurveyCoordinate::get_Easting), east, within);
    EXPECT_NEAR(Number(current, &ISurveyCoordinate::get_Northing), north, within);
  }
};

inline int32_t IdOf(IUnknown* object) {
  return common::GetSurveyObjectIDs(com::Query<ISurveyObject>(object)).id;
}

}  // namespace station_testing

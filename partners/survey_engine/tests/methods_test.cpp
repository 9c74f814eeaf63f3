// The computations as callers run them.
#include <array>
#include <utility>

#include "survey_engine/tests/survey.h"

namespace {

using Residuals = IResidualPolarMeasurement;

// The correction counts under its kind in the container, which is what a method takes. The height
// is in metres; at 1000 m a distance shrinks by 6371 / 6372, so 1000 m become 999.8431 m.
com::Ref<ICorrectionContainer> SeaLevelCorrections(double meanHeight) {
  const auto corrections = New<ICorrectionContainer>(CLSID_CorrectionContainer);
  const auto seaLevel = New<ISeaLevelCorrection>(CLSID_SeaLevelCorrection);
  seaLevel->put_MeanHeight(meanHeight);
  corrections->put_Correction(voskSurveyCorrectionSeaLevel, seaLevel.As<ICorrection>());
  return corrections;
}

// K1 lies at 0 gon and is read at 350, which gives an orientation of 50; K2 lies at 100 and is
// read at 50.002, which gives 49.998. The mean is 49.999 gon, or 0.785382 rad. The sideshot then
// points to 150.001 + 49.999 = 200, due south.
TEST(Tacheometry, OrientsAndLocates) {
  Survey survey;
  const Coordinate point = NewPoint(u"P");
  survey.Setup(Known(u"S", 1000, 1000, 100), 1.60);
  const auto north = survey.Sight(kOrientation, Known(u"K1", 1000, 1100), {350});
  const auto east = survey.Sight(kOrientation, Known(u"K2", 1100, 1000), {50.002});
  survey.Sight(kSideshot, point, {150.001, 50, 100, 1.43});
  const auto method = New<ITacheometryMethod>(CLSID_TacheometryMethod);
  ASSERT_EQ(survey.Compute(method), S_OK);
  EXPECT_NEAR(Number(method.get(), &ITacheometryMethod::get_Orientation), 0.785382, 1e-6);
  EXPECT_NEAR(Number(method.get(), &ITacheometryMethod::get_StdDevOrientation), 2.4361e-5, 1e-9);
  // Residuals of directions are in gon, though the orientation is in radians. 350 + 49.999 falls
  // 0.001 short of the full circle, and 50.002 + 49.999 goes 0.001 beyond 100, hence the signs.
  EXPECT_NEAR(Number(ResultsOf<Residuals>(north).get(), &Residuals::get_ResidualHzAngle), -0.001, 1e-7);
  EXPECT_NEAR(Number(ResultsOf<Residuals>(east).get(), &Residuals::get_ResidualHzAngle), 0.001, 1e-7);
  // The height is 100 + 1.60 − 1.43, plus 0.0002 for curvature and refraction over 50 m.
  ExpectAt(point, 1000, 950, 100.1702);
  // Qxx and Qyy add up to 1 here, so M0 is the deviation of the whole position and its square
  // times Qxx or Qyy is the variance along one axis.
  EXPECT_NEAR(Number(point.get(), &ISurveyCoordinate::get_M0), 0.004117, 1e-6);
  EXPECT_NEAR(Number(point.get(), &ISurveyCoordinate::get_Qxx), 0.3511, 1e-4);
  EXPECT_NEAR(Number(point.get(), &ISurveyCoordinate::get_Qyy), 0.6489, 1e-4);
}

// Coordinates count in the units of their system, which has another one for heights.
TEST(Tacheometry, CoordinatesInFeet) {
  const auto factory = New<IHostSpatialReferenceFactory>(CLSID_HostSpatialReferenceFactory);
  com::Ref<IHostSpatialReference> metres, feet;
  ASSERT_EQ(factory->CreateProjectedCoordinateSystem(25832, metres.Out()), S_OK);
  // The first factor makes a foot the unit of the plane, and heights remain in metres: further
  // down the plane coordinates are divided by kFoot, but the expected height is the same 100.1702
  // as in the metric test.
  ASSERT_EQ(metres.As<IHostUnitRedefinition>()->WithUnits(0.3048, 0, feet.Out()), S_OK);
  constexpr double kFoot = 0.3048;
  Survey survey;
  const Coordinate station = Known(u"S", 1000 / kFoot, 1000 / kFoot, 100), point = NewPoint(u"P");
  const Coordinate targets[] = {Known(u"K1", 1000 / kFoot, 1100 / kFoot),
                                Known(u"K2", 1100 / kFoot, 1000 / kFoot)};
  // The loop copies references, not coordinates, so the system is set on the objects that the
  // survey uses below. The numbers in them were already given in feet; setting the system tells
  // how to read them and doesn't convert them.
  for (const Coordinate& coordinate : {station, point, targets[0], targets[1]}) {
    coordinate.As<ISurveyCoordinateUnitDefEdit>()->putref_SpatialReference(feet);
  }
  survey.Setup(station, 1.60);
  survey.Sight(kOrientation, targets[0], {350});
  survey.Sight(kOrientation, targets[1], {50.002});
  survey.Sight(kSideshot, point, {150.001, 50, 100, 1.43});
  ASSERT_EQ(survey.Compute(New<ITacheometryMethod>(CLSID_TacheometryMethod)), S_OK);
  // 950 m are 3116.7979 ft. Distances and instrument heights of the measurements stay metric, so
  // the same readings serve as in the metric test.
  ExpectAt(point, 1000 / kFoot, 3116.7979, 100.1702);
  // The metric 0.004117 divided by 0.3048: the deviation of the position follows the unit of the
  // plane, unlike that of the height below, where 50e-5 × π is 50 m times 0.002 gon in radians.
  EXPECT_NEAR(Number(point.get(), &ISurveyCoordinate::get_M0), 0.013508, 1e-6);
  // The height's deviation, by hand: 50 m away and level, zenith angle, both heights.
  EXPECT_NEAR(Number(point.get(), &ISurveyCoordinate::get_StdDevHeight),
              std::hypot(50e-5 * std::numbers::pi, 0.001, 0.001), 1e-6);
}

// Vertical angles that weren't read are missing or 0, and those of horizontal distances are level in both.
TEST(Tacheometry, DirectionsAloneMayBeReadInBothFaces) {
  // None of the three values tells the face, so the computation has to see from the directions
  // that two readings of a target lie half a circle apart. K1 is read at 350 and 150.002, mean
  // 350.001; K2 at 50 and 250.002, mean 50.001. Both give an orientation of 49.999 gon.
  for (const std::optional<double> zenith :
       {std::optional<double>(), std::optional(0.0), std::optional(100.0)}) {
    Survey survey;
    survey.Setup(Known(u"S", 1000, 1000));
    const Coordinate targets[] = {Known(u"K1", 1000, 1100), Known(u"K2", 1100, 1000)};
    survey.Sight(kOrientation, targets[0], {350, {}, zenith});
    survey.Sight(kOrientation, targets[1], {50, {}, zenith});
    survey.Sight(kOrientation, targets[1], {250.002, {}, zenith});
    survey.Sight(kOrientation, targets[0], {150.002, {}, zenith});
    const auto method = New<ITacheometryMethod>(CLSID_TacheometryMethod);
    ASSERT_EQ(survey.Compute(method), S_OK);
    EXPECT_NEAR(Number(method.get(), &ITacheometryMethod::get_Orientation) / kGon, 49.999, 1e-6)
        << zenith.value_or(-1);
  }
}

// Which of them was read in the first face can't be known. Other errors show in the residuals.
TEST(Stations, DirectionsHalfACircleApartAreNamed) {
  // Builds the same station for either method, with one target turned by `error`. With 200 the two
  // readings of K2 merely change places, so they look like a proper pair of faces and contradict
  // K1 by exactly half a circle. With 30 no exchange of faces can explain the difference.
  const auto compute = [](const CLSID& method, double error) {
    Survey survey;
    survey.Setup(Known(u"S", 1010, 1005));
    const auto see = [&](const char16_t* name, double east, double north, double wrongBy) {
      const Coordinate target = Known(name, east, north);
      // The reading is the true azimuth from the station at (1010, 1005), so the orientation is 0
      // and `wrongBy` is the whole error. Azimuths to the west come out negative, and the
      // computation has to accept them as readings.
      const double reading = std::atan2(east - 1010, north - 1005) / kGon + wrongBy;
      survey.Sight(kOrientation, target, {reading, {}, 100});
      survey.Sight(kOrientation, target, {reading + 200, {}, 100});
    };
    see(u"K1", 1000, 1100, 0);
    see(u"K2", 1100, 1000, error);
    see(u"K3", 950, 930, 0);
    return survey.Compute(New<IComputationMethod>(method));
  };
  for (const CLSID& method : {CLSID_TacheometryMethod, CLSID_ResectionMethod}) {
    EXPECT_EQ(compute(method, 200), E_FAIL);
    EXPECT_NE(TakeError().find(u"from S to K1, K2 contradict"), std::u16string::npos);
  }
  // An error that isn't half a circle doesn't stop the computation: it succeeds and leaves the
  // error to the residuals.
  EXPECT_EQ(compute(CLSID_TacheometryMethod, 30), S_OK);
}

// Each has a coordinate of its own, so only the name tells that they lead to the same point.
TEST(Tacheometry, LevelSideshotsMayBeReadInBothFaces) {
  Survey survey;
  const Coordinate first = NewPoint(u"P"), second = NewPoint(u"P"), opposite = NewPoint(u"Q"),
                   unnamed[] = {NewPoint(u""), NewPoint(u"")};
  survey.Setup(Known(u"S", 1000, 1000));
  survey.Sight(kOrientation, Known(u"K", 1000, 1100), {0, {}, 100});
  survey.Sight(kSideshot, first, {100, 50, 100});
  // Read 200.002 gon further round than the first sight to the same name, so it counts as the
  // second face and leads to 100.002. Over 50 m, 0.002 gon are 1.6 mm, which puts the point at
  // 999.9984 north.
  const auto turned = survey.Sight(kSideshot, second, {300.002, 50, 100});
  survey.Sight(kSideshot, opposite, {300, 20, 100});
  survey.Sight(kSideshot, unnamed[0], {100, 30, 100});
  survey.Sight(kSideshot, unnamed[1], {300, 30, 100});
  ASSERT_EQ(survey.Compute(New<ITacheometryMethod>(CLSID_TacheometryMethod)), S_OK);
  ExpectAt(first, 1050, 1000);
  ExpectAt(second, 1050, 999.9984);
  // The turn by half a circle happens in the computation alone: the caller's reading stays as it
  // was entered, and its residual is 0 rather than 200.
  EXPECT_EQ(Number(turned.get(), &IPolarMeasurement::get_HzAngle), 300.002);
  EXPECT_NEAR(Number(ResultsOf<Residuals>(turned).get(), &Residuals::get_ResidualHzAngle), 0, 1e-9);
  // Q has a name that no other sight uses, so a level reading of 300 is taken as it stands and
  // leads 20 m west.
  ExpectAt(opposite, 980, 1000);
  // These two opposite readings aren't joined either: one point lies 30 m east, the other 30 m
  // west.
  ExpectAt(unnamed[0], 1030, 1000);
  ExpectAt(unnamed[1], 970, 1000);
}

TEST(Tacheometry, SeaLevelShortensSideshots) {
  Survey survey;
  const Coordinate point = NewPoint(u"P");
  survey.Setup(Known(u"S", 0, 0));
  survey.Sight(kOrientation, Known(u"K", 0, 100), {0});
  survey.Sight(kSideshot, point, {0, 1000, 100});
  const auto method = New<ITacheometryMethod>(CLSID_TacheometryMethod);
  method->put_CorrectionContainer(SeaLevelCorrections(1000));
  ASSERT_EQ(survey.Compute(method), S_OK);
  ExpectAt(point, 0, 999.8431);
  // The station has no height, so the point gets none. VT_NULL says that the point was computed
  // without a height, whereas an empty variant means that nothing was written to it.
  EXPECT_EQ(Get(point.get(), &ISurveyCoordinate::get_Height).vt, VT_NULL);
}

// Nothing is written, and the sentence names the point.
TEST(Tacheometry, FailuresNameThePoint) {
  // Each case builds a survey that breaks in one place. In order: a station without a sight to
  // orient it, a station without a place, a reading that isn't a number, and a distance that is
  // finite while its square overflows a double. The first two lack input and are incomplete; the
  // last two fail.
  struct {
    const char16_t* point;
    HRESULT result;
    // A plain function pointer suffices because the lambdas below capture nothing; they get the
    // survey and the shared target as arguments.
    void (*build)(Survey* survey, const Coordinate& target);
  } cases[] = {
      {u"Station", E_SCOMP_INCOMPLETE,
       [](Survey* survey, const Coordinate& target) {
         survey->Setup(Known(u"Station", 0, 0));
         survey->Sight(kSideshot, target, {0, 10, 100});
       }},
      {u"Lost", E_SCOMP_INCOMPLETE,
       [](Survey* survey, const Coordinate&) {
         survey->Setup(NewPoint(u"Lost"));
         survey->Sight(kOrientation, Known(u"K", 0, 1), {0});
       }},
      {u"Target", E_FAIL,
       [](Survey* survey, const Coordinate& target) {
         survey->Setup(Known(u"S", 0, 0));
         survey->Sight(kOrientation, Known(u"K", 0, 1), {0});
         survey->Sight(kSideshot, target, {std::numeric_limits<double>::quiet_NaN(), 10, 100});
       }},
      {u"Target", E_FAIL,
       [](Survey* survey, const Coordinate& target) {
         survey->Setup(Known(u"S", 0, 0));
         survey->Sight(kOrientation, Known(u"K", 0, 1), {0});
         survey->Sight(kSideshot, target, {0, 1e300, 100});
       }},
  };
  for (const auto& c : cases) {
    Survey survey;
    const Coordinate target = NewPoint(u"Target");
    c.build(&survey, target);
    const auto method = New<ITacheometryMethod>(CLSID_TacheometryMethod);
    EXPECT_EQ(survey.Compute(method), c.result);
    EXPECT_NE(TakeError().find(c.point), std::u16string::npos);
    EXPECT_TRUE(Get(target.get(), &ISurveyCoordinate::get_Easting).IsEmpty());
    // The method is held to the same rule as the points: after a failure it has no orientation to
    // offer, not a half-finished one.
    EXPECT_TRUE(Get(method.get(), &ITacheometryMethod::get_Orientation).IsEmpty());
  }
}

// Three known points with heights around a station that belongs at (1060, 1050, 100). The readings
// in the tests below were made for that place and an orientation of about 20 gon: K1 lies at
// 255.7716 gon from it and is read at 235.7716. Moving a point here invalidates those readings.
struct StationSurvey : Survey {
  const Coordinate station = NewPoint(u"S"), side = NewPoint(u"P");
  const Coordinate k1 = Known(u"K1", 1000, 1000, 101), k2 = Known(u"K2", 1100, 1000, 99),
                   k3 = Known(u"K3", 1050, 1120, 104);
};

TEST(FreeStation, FindsItsPlaceAndOutliers) {
  // The first pass has sound readings; the second has a distance to K2 that is 0.1 m too long and
  // takes the branch that ends in `continue`.
  for (const double error : {0.0, 0.1}) {
    StationSurvey survey;
    survey.Setup(survey.station, 1.60);
    survey.Sight(kOrientation, survey.k1, {235.7731, 78.110, 99.2678, 1.5});
    survey.Sight(kOrientation, survey.k2, {137.0437, 64.038 + error, 101.0923, 1.5});
    survey.Sight(kOrientation, survey.k3, {370.9686, 70.819, 96.4931, 1.5});
    survey.Sight(kSideshot, survey.side, {180.0008, 100, 100, 1.5});
    const auto method = New<IFreeStationMethod>(CLSID_FreeStationMethod);
    if (error > 0) {
      EXPECT_EQ(survey.Compute(method), E_SCOMP_OUTLIERSDETECTED);
      EXPECT_NE(TakeError().find(u"K2"), std::u16string::npos);
      // Outliers are a warning about a finished computation: the station is still written, though
      // it may lie some centimetres off.
      ExpectAt(survey.station, 1060, 1050, 100, 0.1);
      // The same sight in the other face, 137.0437 + 200 and 400 − 101.0923, with the same wrong
      // distance. Both sights are then outliers, but the sentence has to name K2 once.
      survey.Sight(kOrientation, survey.k2, {337.0437, 64.038 + error, 298.9077, 1.5});  // second face
      EXPECT_EQ(survey.Compute(method), E_SCOMP_OUTLIERSDETECTED);
      const std::u16string names = TakeError();
      EXPECT_EQ(names.find(u"K2"), names.rfind(u"K2"));
      continue;
    }
    ASSERT_EQ(survey.Compute(method), S_OK);
    ExpectAt(survey.station, 1060, 1049.9987, 99.9999);
    // The sideshot points to 180.0008 + 19.9992 = 200, so it lands 100 m south of the computed
    // station, not of the true one. Its height is 99.9999 + 1.6 − 1.5 plus 0.0007 for curvature
    // and refraction.
    ExpectAt(survey.side, 1060, 949.9987, 100.1006, 2e-4);
    EXPECT_NEAR(Number(method.get(), &IFreeStationMethod::get_Orientation) / kGon, 19.9992, 1e-4);
    const double m0 = Number(survey.station.get(), &ISurveyCoordinate::get_M0);
    // M0 times the root of a cofactor gives the deviation along that axis in metres.
    EXPECT_NEAR(m0 * std::sqrt(Number(survey.station.get(), &ISurveyCoordinate::get_Qxx)), 0.00164, 1e-5);
    EXPECT_NEAR(m0 * std::sqrt(Number(survey.station.get(), &ISurveyCoordinate::get_Qyy)), 0.00177, 1e-5);
  }
}

// Those that fit count as exact, or a chain of stations would soon be out of limits. Else the one that is 4
// cm aside counts by its accuracy, though what another station has placed looks better than it is. No point
// is better known when it is sighted again.
TEST(FreeStation, KnownPointsCountWithTheirAccuracyWhereTheyDoNotFit) {
  // Pairs of K2's stated deviation and the shift it causes when it is 4 cm out. Stated as 1 mm it
  // pulls the station by 18 mm; with the 2 cm that the others have, by 12.7 mm; stated as 1 m, by
  // just 3.1 mm.
  for (const auto& [deviation, moved] : {std::pair(0.001, 0.018), {0.02, 0.0127}, {1.0, 0.0031}}) {
    for (const double error : {0., 0.04}) {
      // Six sets repeat the same sights. The expected place is the same as for one set, so
      // repetition mustn't make the known points weigh more or less against each other.
      for (const int sets : {1, 6}) {
        StationSurvey survey;
        survey.Setup(survey.station, 1.60);
        for (const Coordinate& known : {survey.k1, survey.k2, survey.k3})
          known->put_StdDevPosition(com::Variant(0.02));
        survey.k2->put_StdDevPosition(com::Variant(deviation));
        survey.k2->put_Easting(com::Variant(1100 + error));
        for (int i = 0; i < sets; ++i) {
          survey.Sight(kOrientation, survey.k1, {235.7731, 78.110, 99.2678, 1.5});
          survey.Sight(kOrientation, survey.k2, {137.0437, 64.038, 101.0923, 1.5});
          survey.Sight(kOrientation, survey.k3, {370.9686, 70.819, 96.4931, 1.5});
        }
        ASSERT_EQ(survey.Compute(New<IFreeStationMethod>(CLSID_FreeStationMethod)), S_OK);
        EXPECT_NEAR(Number(survey.station.get(), &ISurveyCoordinate::get_Easting),
                    error > 0 ? 1060 + moved : 1060, 3e-4)
            << deviation;
        // Where the points fit, the deviation of the station stays below 1 cm although the known
        // points claim 2 cm; where they don't, their own uncertainty has to show in the result,
        // and six sets mustn't hide it.
        EXPECT_EQ(Number(survey.station.get(), &ISurveyCoordinate::get_StdDevPosition) > 0.01, error > 0);
      }
    }
  }
}

// However much it disturbs them.
TEST(FreeStation, NamesTheWrongSightAndNoneOfTheOthers) {
  // The station stands at the origin and the targets follow clockwise at quarter circles, so the
  // table must keep this order: the loop below adds 100 gon from one target to the next instead of
  // computing directions.
  constexpr struct {
    const char16_t* name;
    double east, north, distance;
  } kKnown[] = {
      {u"North", 0, 100, 100}, {u"East", 120, 0, 120}, {u"South", 0, -90, 90}, {u"West", -80, 0, 80}};
  for (const bool isCoarse : {false, true}) {  // known to 2 cm, which doesn't explain a decimetre
    for (const auto& wrong : kKnown) {
      Survey survey;
      survey.Setup(NewPoint(u"S"));
      double hz = 0;
      for (const auto& known : kKnown) {
        const Coordinate target = Known(known.name, known.east, known.north);
        if (isCoarse) target->put_StdDevPosition(com::Variant(0.02));
        // Comparing addresses picks the one entry that is wrong in this pass. Its distance is 5 m
        // too long, or 0.1 m when the known points are uncertain by 2 cm.
        const double distance = known.distance + (&known != &wrong ? 0 : isCoarse ? 0.1 : 5);
        survey.Sight(kOrientation, target, {hz, distance, 100});
        hz += 100;
      }
      EXPECT_EQ(survey.Compute(New<IFreeStationMethod>(CLSID_FreeStationMethod)), E_SCOMP_OUTLIERSDETECTED);
      // Compared as a whole sentence, not searched, so a second name or an added hint would fail
      // the test.
      EXPECT_EQ(TakeError(),
                u"Measurements to these points don't fit the others: " + std::u16string(wrong.name) + u".");
    }
  }
}

// 247 m below the project's mean height, where nothing else is wrong.
TEST(FreeStation, OnASlopeLeadsToTheAdjustment) {
  Survey survey;
  survey.Setup(NewPoint(u"S"));
  const auto sight = [&](const char16_t* name, double east, double north, double hz) {
    // Distances as measured at 520 m above sea level, while the correction further down assumes
    // 767 m. That shortens them for 247 m too much: 599 × 247 / 6371000 = 0.023 m to the north and
    // as much to the south. No shift of the station can absorb both, since they pull in opposite
    // directions.
    const double distance = std::hypot(east, north) * (1 + 520 / 6371000.);
    survey.Sight(kOrientation, Known(name, east, north), {hz, distance, 100});
  };
  sight(u"North", 0, 599, 0);
  sight(u"East", 107, 0, 100);
  sight(u"South", 0, -599, 200);
  const auto method = New<IFreeStationMethod>(CLSID_FreeStationMethod);
  method->put_CorrectionContainer(SeaLevelCorrections(767));
  EXPECT_EQ(survey.Compute(method), E_SCOMP_OUTLIERSDETECTED);
  // Searched for rather than compared, because the hint about slopes follows the sentence that
  // lists the outliers.
  EXPECT_NE(TakeError().find(u" On slopes, compute all stations in one \"Adjustment\"."),
            std::u16string::npos);
}

// A decimal point that slipped. The approximate place follows the long distance, so all others contradict it.
TEST(FreeStation, NamesTheDistanceThatIsTenTimesTooLong) {
  // The station is at the origin with an orientation of 0, so `hz` is the azimuth of the point and
  // `distance` the length of its vector: for K1, (60, 80) gives 40.9666 gon and 100 m.
  constexpr struct {
    const char16_t* name;
    double east, north, hz, distance;
  } kKnown[] = {{u"K1", 60, 80, 40.9666, 100},
                {u"K2", 120, -50, 125.1332, 130},
                {u"K3", -80, -60, 259.0334, 100},
                {u"K4", -30, 40, 359.0334, 50}};
  for (const int faces : {1, 2}) {
    for (const auto& wrong : kKnown) {
      Survey survey;
      survey.Setup(NewPoint(u"S"));
      for (const auto& known : kKnown) {
        const Coordinate target = Known(known.name, known.east, known.north);
        const double distance = known.distance * (&known == &wrong ? 10 : 1);
        // The second face turns both circles, to hz + 200 and a zenith angle of 300. The slipped
        // distance is repeated in it, so two sights agree on the wrong length and the error must
        // still be found.
        for (int face = 0; face < faces; ++face)
          survey.Sight(kOrientation, target, {known.hz + 200 * face, distance, 100. + 200 * face});
      }
      EXPECT_EQ(survey.Compute(New<IFreeStationMethod>(CLSID_FreeStationMethod)), E_FAIL);
      // A mistake this large leaves no adjusted result, so the failure is E_FAIL and the sentence
      // speaks of one measurement, not of a list of outliers.
      EXPECT_EQ(TakeError(), u"The measurement from S to " + std::u16string(wrong.name) +
                                 u" doesn't fit the others: the adjustment finds no solution.");
    }
  }
}

TEST(FreeStation, TakesItsHeightAlsoFromSightsWithoutDistance) {
  StationSurvey survey;
  survey.Setup(survey.station, 1.60);
  survey.Sight(kOrientation, survey.k1, {235.7716, {}, 99.2678, 1.5});
  survey.Sight(kOrientation, survey.k2, {137.0447, {}, 101.0923, 1.5});
  survey.Sight(kOrientation, survey.k3, {370.9666, {}, 96.4931, 1.5});
  ASSERT_EQ(survey.Compute(New<IFreeStationMethod>(CLSID_FreeStationMethod)), S_OK);
  // Without distances the place comes from the directions, and only then do the vertical angles
  // give heights over the distances between coordinates. K1 is 78.10 m away and 0.90 m above the
  // instrument: 101 + 1.5 − 0.90 − 1.6 = 100.00.
  ExpectAt(survey.station, 1060, 1050, 100, 1e-3);
}

TEST(FreeStation, TakesItsHeightFromABenchmarkThatHasNothingElse) {
  for (const CLSID& method : {CLSID_FreeStationMethod, CLSID_ResectionMethod}) {
    StationSurvey survey;
    const Coordinate benchmark = NewPoint(u"BM");
    // The benchmark gets a height but no easting or northing, so it can neither orient nor place
    // the station. The other targets have a position and no height, so each kind contributes what
    // the other lacks.
    benchmark->put_Height(com::Variant(100.1));
    survey.Setup(survey.station, 1.60);
    survey.Sight(kOrientation, Known(u"K1", 1000, 1000), {235.7731, 78.110, 99.2678, 1.5});
    survey.Sight(kOrientation, Known(u"K2", 1100, 1000), {137.0437, 64.038, 101.0923, 1.5});
    survey.Sight(kOrientation, Known(u"K3", 1050, 1120), {370.9686, 70.819, 96.4931, 1.5});
    // Level sight with 1.5 m at the target and 1.6 m at the instrument: 100.1 + 1.5 − 1.6 = 100.0
    // for the station. The distance is measured because there are no coordinates from which to
    // take it.
    survey.Sight(kOrientation, benchmark, {300, 50, 100, 1.5});
    survey.Sight(kSideshot, survey.side, {180.0008, 100, 100, 1.5});
    ASSERT_EQ(survey.Compute(New<IComputationMethod>(method)), S_OK);
    ExpectAt(survey.station, 1060, 1050, 100, 5e-3);
    ExpectAt(survey.side, 1060, 950, 100.1, 5e-3);
  }
}

// It was out of limits by what is wrong with the spire's.
TEST(FreeStation, ASpireForTheDirectionLeavesTheHeightAlone) {
  StationSurvey survey;
  survey.Setup(survey.station, 1.60);
  survey.Sight(kOrientation, survey.k1, {235.7731, 78.110, 99.2678, 1.5});
  survey.Sight(kOrientation, survey.k2, {137.0437, 64.038, 101.0923, 1.5});
  // The spire is 500 m due north, and 380.0008 fits an orientation of 19.9992. Its vertical angle
  // doesn't: 4 gon over 500 m is a rise of about 31 m to a point whose height equals the
  // station's. The sights with distances have to settle the height without it.
  survey.Sight(kOrientation, Known(u"Spire", 1060, 1550, 100), {380.0008, {}, 96, 1.5});
  ASSERT_EQ(survey.Compute(New<IFreeStationMethod>(CLSID_FreeStationMethod)), S_OK);
  ExpectAt(survey.station, 1060, 1050, 100, 2e-3);
}

// It counted as a distance of nothing, and the sight as one that doesn't fit.
TEST(FreeStation, ADistanceWithoutVerticalAngleIsLeftOut) {
  StationSurvey survey;
  survey.Setup(survey.station, 1.60);
  survey.Sight(kOrientation, survey.k1, {235.7716, {}, 99.2678, 1.5});
  survey.Sight(kOrientation, survey.k2, {137.0447, {}, 101.0923, 1.5});
  // A distance of 70.819 m at a zenith angle of 0 would have no horizontal part. The direction of
  // the sight still has to count, since with K1 and K2 alone there would be too few directions for
  // a place.
  survey.Sight(kOrientation, survey.k3, {370.9666, 70.819, 0, 1.5});
  ASSERT_EQ(survey.Compute(New<IFreeStationMethod>(CLSID_FreeStationMethod)), S_OK);
  ExpectAt(survey.station, 1060, 1050, 100, 1e-3);
}

TEST(FreeStation, NamesATargetThatLiesElsewhere) {
  Survey survey;
  survey.Setup(NewPoint(u"S"));
  survey.Sight(kOrientation, Known(u"North", 0, 100), {0, 100, 100});
  survey.Sight(kOrientation, Known(u"East", 120, 0), {100, 120, 100});
  survey.Sight(kOrientation, Known(u"South", 0, -90), {200, 90, 100});
  // The direction to West is right, because the wrong coordinate lies on the same bearing, but 80
  // m are measured where the coordinates say 1080. The sentence has to blame the coordinate.
  survey.Sight(kOrientation, Known(u"West", -1080, 0), {300, 80, 100});
  EXPECT_EQ(survey.Compute(New<IFreeStationMethod>(CLSID_FreeStationMethod)), E_FAIL);
  EXPECT_NE(TakeError().find(u"coordinate of West"), std::u16string::npos);
}

TEST(Resection, HeightsAreComparedWithoutDistances) {
  StationSurvey survey;
  survey.Setup(survey.station, 1.60);
  survey.Sight(kOrientation, survey.k1, {235.7716, {}, 99.2678, 1.5});
  const auto good = survey.Sight(kOrientation, survey.k2, {137.0447, {}, 101.0923, 1.5});
  // The target stands 1.6 m high here and 1.5 m in the sound readings, an error of 0.1 m that
  // changes neither directions nor place.
  const auto wrong = survey.Sight(kOrientation, survey.k3, {370.9666, {}, 96.4931, 1.6});
  ASSERT_EQ(survey.Compute(New<IResectionMethod>(CLSID_ResectionMethod)), S_OK);
  const auto height = [](const com::Ref<IPolarMeasurement>& sight) {
    return Number(ResultsOf<Residuals>(sight).get(), &Residuals::get_ResidualHeightDiff);
  };
  // A wrong target height also shifts the height of the station, and with it the residuals of the
  // other sights. Their difference is free of that shift and shows the 0.1 m itself.
  EXPECT_NEAR(height(wrong) - height(good), -0.1, 5e-3);
}

// Three directions always fit; a fourth one shows that something is wrong.
TEST(Resection, TellsOfDirectionsThatDoNotFit) {
  // The readings are the azimuths from the origin. In the second pass K3 is 0.5 m beside its line
  // at 300 m, about 0.1 gon, which the four directions can't all satisfy.
  for (const double error : {0.0, 0.5}) {
    Survey survey;
    const Coordinate station = NewPoint(u"S");
    survey.Setup(station);
    survey.Sight(kOrientation, Known(u"K1", 0, 100), {0});
    survey.Sight(kOrientation, Known(u"K2", 200, 0), {100});
    survey.Sight(kOrientation, Known(u"K3", error, -300), {200});
    survey.Sight(kOrientation, Known(u"K4", -150, 150), {350});
    const HRESULT computed = survey.Compute(New<IResectionMethod>(CLSID_ResectionMethod));
    EXPECT_EQ(computed, error == 0 ? S_OK : E_SCOMP_OUTLIERSDETECTED);
    EXPECT_EQ(TakeError().find(u"Distances"), std::u16string::npos) << "there are none";
    // The place is written even when outliers are reported; the wrong point may draw it off by as
    // much as its own error.
    ExpectAt(station, 0, 0, {}, error + 1e-4);
  }
}

TEST(Resection, ContradictoryDirectionsAreToldOfTheStation) {
  Survey survey;
  survey.Setup(NewPoint(u"R100"));
  survey.Sight(kOrientation, Known(u"N1", 0, 149), {11.49});
  survey.Sight(kOrientation, Known(u"N2", 221, 211), {73.33});
  survey.Sight(kOrientation, Known(u"S2", 74, 0), {211.11});
  // Three directions leave nothing to compare, so these can't be reported as outliers. The
  // iteration finds no place, and since no single sight is to blame the sentence names the
  // station.
  EXPECT_TRUE(FAILED(survey.Compute(New<IResectionMethod>(CLSID_ResectionMethod))));
  EXPECT_EQ(TakeError(), u"Solution is diverging for station R100.");
}

TEST(Resection, TakesBothFaces) {
  StationSurvey survey;
  survey.Setup(survey.station, 1.60);
  const struct {
    Coordinate target;
    double hz, zenith;
  } readings[] = {
      {survey.k1, 235.7716, 99.2678}, {survey.k2, 137.0447, 101.0923}, {survey.k3, 370.9666, 96.4931}};
  for (const auto& reading : readings) {
    survey.Sight(kOrientation, reading.target, {reading.hz, {}, reading.zenith, 1.5});
    // The second face reads hz − 200 and 400 − zenith. For K2 that is −62.9553, so a negative
    // direction has to be taken as well.
    survey.Sight(kOrientation, reading.target, {reading.hz - 200, {}, 400 - reading.zenith, 1.5});
  }
  ASSERT_EQ(survey.Compute(New<IResectionMethod>(CLSID_ResectionMethod)), S_OK);
  ExpectAt(survey.station, 1060, 1050);
}

TEST(Resection, NeedsThreeTargetsOffTheStationsCircle) {
  StationSurvey survey;
  survey.Setup(survey.station, 1.60);
  survey.Sight(kOrientation, survey.k1, {235.7716, {}, 99.2678, 1.5});
  survey.Sight(kOrientation, survey.k2, {137.0447, {}, 101.0923, 1.5});
  const auto method = New<IResectionMethod>(CLSID_ResectionMethod);
  // Two directions leave one unknown open. The same survey and method are used again after the
  // third sight is added, so the failed attempt mustn't leave anything behind that disturbs the
  // next.
  EXPECT_EQ(survey.Compute(method), E_SCOMP_INCOMPLETE);
  survey.Sight(kOrientation, survey.k3, {370.9666, {}, 96.4931, 1.5});
  ASSERT_EQ(survey.Compute(method), S_OK);
  ExpectAt(survey.station, 1060, 1050);
  EXPECT_NEAR(Number(survey.station.get(), &ISurveyCoordinate::get_Height), 100, 1e-3);
  EXPECT_NEAR(Number(method.get(), &IResectionMethod::get_Orientation) / kGon, 20, 1e-4);

  // On the circle around K1, K2 and K3, every place fits.
  const double east = 1050, north = 1000 + (120.0 * 120 - 50 * 50) / 240, radius = 1120 - north;
  const double at[] = {east + radius * std::cos(0.3), north + radius * std::sin(0.3)};
  StationSurvey circle;
  circle.Setup(circle.station);
  // Exact directions from a point of that circle, 0.3 rad from its eastern end. Seen from the same
  // arc, the angles between three points on the circle don't change, so the readings are free of
  // errors and still don't determine a place.
  for (const Coordinate& target : {circle.k1, circle.k2, circle.k3}) {
    const double e = Number(target.get(), &ISurveyCoordinate::get_Easting) - at[0];
    const double n = Number(target.get(), &ISurveyCoordinate::get_Northing) - at[1];
    circle.Sight(kOrientation, target, {std::atan2(e, n) / kGon});
  }
  // Reported as incomplete, like too few targets, and no arbitrary place on the circle is stored.
  EXPECT_EQ(circle.Compute(method), E_SCOMP_INCOMPLETE);
  EXPECT_TRUE(Get(circle.station.get(), &ISurveyCoordinate::get_Easting).IsEmpty());
}

// Turns S_FALSE, with which the getters say that the traverse doesn't determine a value, into NaN.
// Comparisons with EXPECT_NEAR then fail instead of accepting the 0 that comes with it, and
// std::isnan can test for this case.
double Value(ITraverseMethod* method, HRESULT (ITraverseMethod::*get)(double*)) {
  double value = 0;
  return (method->*get)(&value) == S_OK ? value : std::numeric_limits<double>::quiet_NaN();
}

// A loop without backsights, whose readings count as bearings. Going round ends at 100.03 − 100 =
// 0.03 east and 100 − 100.05 = −0.05 north. The misclosure is the known end minus this, −0.03 and
// 0.05, and the three methods share it out differently.
TEST(Traverse, LoopByBearings) {
  struct {
    voskSurveyTraverseComputationMethod method;
    // The compass rule shares by length: the first leg takes 100 / 400.08 of both parts, −0.0075
    // and 0.0125. The transit rule shares by the parts of the leg, so the first one, due north,
    // takes no easting but 100 / 200.05 of the northing, 0.025.
    double points[3][2];
  } cases[] = {
      {voskSurveyTraverseCompassAdjustement,
       {{-0.0075, 100.0125}, {100.0150, 100.0250}, {100.0075, -0.0125}}},
      {voskSurveyTraverseTransitAdjustement, {{0, 100.0250}, {100.0150, 100.0250}, {100.0150, 0}}},
      {voskSurveyTraverseCrandallAdjustment, {{0, 100.0250}, {100.0150, 100.0250}, {100.0150, 0}}},
  };
  for (const auto& c : cases) {
    Survey survey;
    const Coordinate start = Known(u"A", 0, 0);
    const Coordinate points[] = {start, NewPoint(u"1"), NewPoint(u"2"), NewPoint(u"3"), start};
    const double bearings[] = {0, 100, 200, 300}, lengths[] = {100, 100.03, 100.05, 100};
    // Declared outside the loop because the last leg is examined after the computation.
    com::Ref<IPolarMeasurement> leg;
    for (int i = 0; i < 4; ++i) {
      survey.Setup(points[i], {}, i == 0 ? voskSurveyTraverseRoleStartPoint : voskSurveyTraverseRoleNewPoint);
      leg = survey.Sight(kNetwork, points[i + 1], {bearings[i], lengths[i], 100});
    }
    // The loop closes with another setup on the same coordinate as the start. It has no sights:
    // its role tells where the traverse ends.
    survey.Setup(start, {}, voskSurveyTraverseRoleEndPoint);
    const auto method = New<ITraverseMethod>(CLSID_TraverseMethod);
    method->put_Method(c.method);
    ASSERT_EQ(survey.Compute(method), S_OK);
    for (int i = 0; i < 3; ++i) ExpectAt(points[i + 1], c.points[i][0], c.points[i][1]);
    // Start and end are one known point, and the adjustment mustn't write to it.
    ExpectAt(start, 0, 0);
    EXPECT_EQ(Get(points[1].get(), &ISurveyCoordinate::get_Height).vt, VT_NULL);
    EXPECT_NEAR(Value(method, &ITraverseMethod::get_MisclosureEast), -0.03, 1e-9);
    EXPECT_NEAR(Value(method, &ITraverseMethod::get_MisclosureNorth), 0.05, 1e-9);
    EXPECT_NEAR(Value(method, &ITraverseMethod::get_MisclosureAlong), 0.05, 1e-9);
    EXPECT_NEAR(Value(method, &ITraverseMethod::get_TotalSideLength), 400.08, 1e-9);
    // The length of the misclosure over that of the traverse: 0.0583 / 400.08.
    EXPECT_NEAR(Value(method, &ITraverseMethod::get_MisclosureRatio), 1.4575e-4, 1e-8);
    // No known direction is sighted at the end, so the angular misclosure isn't 0 but
    // undetermined.
    EXPECT_TRUE(std::isnan(Value(method, &ITraverseMethod::get_MisclosureDirection)));
    if (c.method == voskSurveyTraverseCompassAdjustement) {
      EXPECT_NEAR(Value(method, &ITraverseMethod::get_AdjustedArea), 10004.0, 1e-3);
      // Adjusted is measured plus residual.
      const double length = Number(ResultsOf<Residuals>(leg).get(), &Residuals::get_ResidualHorizontalDist);
      // The last leg was measured as 100 m and runs from (100.0075, −0.0125) back to the origin,
      // so its adjusted length is 100.0075.
      EXPECT_NEAR(100 + length, 100.0075, 1e-4);
    }
  }
}

// A traverse from A over P1 and P2 to B, with a known direction at either end; readings and
// expected places are those of the link in core_test.cpp. Sights go to the setup made last, so the
// order of the calls in the constructor decides which station they belong to, and tests refer to
// the setups by their index, 0 for A to 3 for B.
struct LinkSurvey : Survey {
  const Coordinate a = Known(u"A", 1000, 1000), b = Known(u"B", 1330, 1130), p1 = NewPoint(u"P1"),
                   p2 = NewPoint(u"P2"), side = NewPoint(u"side");
  const Coordinate back = Known(u"back", 900, 1200), fore = Known(u"fore", 1400, 1300);
  // The leg from P2 to B, kept so that tests can spoil its angles after the survey is built.
  com::Ref<IPolarMeasurement> ahead;

  LinkSurvey() {
    Setup(a, {}, voskSurveyTraverseRoleStartPoint);
    Sight(kOrientation, back, {0});
    Sight(kNetwork, p1, {92.086, 144.234, 100});
    Setup(p1, {}, voskSurveyTraverseRoleNewPoint);
    Sight(kOrientation, p1, {17});  // to itself: means nothing
    Sight(kNetwork, a, {0});
    Sight(kNetwork, p2, {254.382, 114.012, 100});
    Setup(p2, {}, voskSurveyTraverseRoleNewPoint);
    Sight(kNetwork, p1, {0});
    ahead = Sight(kNetwork, b, {140.099, 128.071, 100});
    // Reads 0 like the backsight to P1, so the point lies on the adjusted line from P2 to P1, 10 m
    // from P2.
    Sight(kSideshot, side, {0, 10, 100});
    Setup(b, {}, voskSurveyTraverseRoleEndPoint);
    Sight(kOrientation, p2, {0});
    Sight(kOrientation, fore, {167.825});
  }
};

// Instruments write 0 for what wasn't measured.
TEST(Stations, SideshotsThatLeadNowhereAreLeftOut) {
  // Values are direction, distance and vertical angle in this order. The five cases are a
  // direction alone, a vertical angle without distance, a distance of 0, a distance without
  // vertical angle, and one with a vertical angle of 0.
  const Survey::Values incomplete[] = {{50}, {50, {}, 95}, {50, 0, 95}, {50, 10}, {50, 10, 0}};
  // Adds the useless sideshots to the last setup of a survey that can be computed. The computation
  // must succeed, still place the sound sideshot, and leave both the coordinates and the residuals
  // of the others empty.
  const auto expectLeftOut = [&](Survey* survey, const Coordinate& side, const CLSID& method) {
    std::vector<std::pair<Coordinate, com::Ref<IPolarMeasurement>>> lost;
    for (const Survey::Values& values : incomplete) {
      const Coordinate target = NewPoint(u"Insulator");
      // Target and sight are kept together because both are examined after the computation: they
      // share the name, so only the objects tell them apart.
      lost.emplace_back(target, survey->Sight(kSideshot, target, values));
    }
    ASSERT_EQ(survey->Compute(New<IComputationMethod>(method)), S_OK);
    EXPECT_FALSE(Get(side.get(), &ISurveyCoordinate::get_Easting).IsEmpty());
    for (const auto& [target, sight] : lost) {
      EXPECT_TRUE(Get(target.get(), &ISurveyCoordinate::get_Easting).IsEmpty());
      EXPECT_TRUE(Get(ResultsOf<Residuals>(sight).get(), &Residuals::get_ResidualHzAngle).IsEmpty());
    }
  };
  Survey station;
  const Coordinate side = NewPoint(u"P");
  station.Setup(Known(u"S", 1000, 1000));
  station.Sight(kOrientation, Known(u"K", 1000, 1100), {0});
  station.Sight(kSideshot, side, {100, 50, 100});
  expectLeftOut(&station, side, CLSID_TacheometryMethod);
  LinkSurvey traverse;
  expectLeftOut(&traverse, traverse.side, CLSID_TraverseMethod);
}

TEST(Traverse, LinkWithSideshot) {
  LinkSurvey survey;
  const auto method = New<ITraverseMethod>(CLSID_TraverseMethod);
  com::Ref<IEnumTacheometryMethod> results;
  // Asking for the setups before a computation fails; there is no empty list to mistake for a
  // result.
  EXPECT_EQ(method->get_SetupResults(results.Out()), E_FAIL);
  method->put_Method(voskSurveyTraverseCompassAdjustement);
  ASSERT_EQ(survey.Compute(method), S_OK);
  ExpectAt(survey.p1, 1120.0060, 1079.9985);
  ExpectAt(survey.p2, 1229.9984, 1049.9998);
  EXPECT_NEAR(Value(method, &ITraverseMethod::get_MisclosureDirection) / kGon, 0.00846, 1e-5);
  EXPECT_NEAR(Value(method, &ITraverseMethod::get_MisclosureAlong), 0.0185, 1e-4);
  EXPECT_NEAR(Value(method, &ITraverseMethod::get_MisclosureTransverse), 0.0129, 1e-4);
  // Ten metres back along the leg.
  const double azimuth = std::atan2(1120.0060 - 1229.9984, 1079.9985 - 1049.9998);
  ExpectAt(survey.side, 1229.9984 + 10 * std::sin(azimuth), 1049.9998 + 10 * std::cos(azimuth));

  const auto end = ResultsOf<IResidualSurveyCoordinate>(survey.b);
  // The residual of the fixed end point carries the misclosure, −0.0125 in easting. The coordinate
  // of B itself isn't moved.
  EXPECT_NEAR(Number(end.get(), &IResidualSurveyCoordinate::get_ResidualEasting), -0.0125, 1e-4);
  ASSERT_EQ(method->get_SetupResults(results.Out()), S_OK);
  com::Ref<ITacheometryMethod> setup;
  int count = 0;
  // One result for each setup in the order given. `count` serves as index of the expected setup,
  // so it must advance with the enumerator.
  for (; results->Next(setup.Out()) == S_OK; ++count) {
    com::Ref<IPointSetupContainer> own;
    com::Ref<IPointSetup> given, found;
    EXPECT_EQ(setup->get_PointSetupContainer(own.Out()), S_OK);
    EXPECT_EQ(own->get_PointSetup(0, found.Out()), S_OK);
    EXPECT_EQ(survey.setups->get_PointSetup(count, given.Out()), S_OK);
    // The result's container holds the caller's own setup object, not a copy, so a caller can
    // match results to setups by identity.
    EXPECT_EQ(found.get(), given.get());
  }
  EXPECT_EQ(count, 4);
}

// Neither orients one that is new, though it has a place from the run before, nor is a known one placed. And
// a distance whose vertical angle is 0, since it wasn't read, would halve the leg.
TEST(Traverse, SomeSightsChangeNothing) {
  LinkSurvey survey;
  // Makes the measurements of an earlier setup the current ones, so that the next sight joins that
  // station instead of the last. The change lasts until the next call.
  const auto lookFrom = [&](int setup, int32_t role, const Coordinate& target, const Survey::Values& values) {
    com::Ref<IPointSetup> from;
    ASSERT_EQ(survey.setups->get_PointSetup(setup, from.Out()), S_OK);
    ASSERT_EQ(from->get_Measurements(survey.measurements.Out()), S_OK);
    survey.Sight(role, target, values);
  };
  // In order: an orientation from A to the new point P2, a long sight from P2 back to the known
  // start, and the distance from P1 to A without a usable vertical angle. All must leave the
  // places as they are without these sights.
  lookFrom(0, kOrientation, survey.p2, {115.9});
  lookFrom(2, kNetwork, survey.a, {5, 240, 100});
  lookFrom(1, kNetwork, survey.a, {0, 144.234, 0});
  const auto method = New<ITraverseMethod>(CLSID_TraverseMethod);
  method->put_Method(voskSurveyTraverseCompassAdjustement);
  // The second run finds places for P1 and P2 from the first. If they counted as known then,
  // results would depend on how often the method was run; the role has to decide, not the presence
  // of coordinates.
  for (int run = 0; run < 2; ++run) {
    ASSERT_EQ(survey.Compute(method), S_OK);
    ExpectAt(survey.a, 1000, 1000, {}, 0);
    ExpectAt(survey.p1, 1120.0060, 1079.9985);
    ExpectAt(survey.p2, 1229.9984, 1049.9998);
  }
}

TEST(Traverse, WhatIsMissingIsNamed) {
  const auto method = New<ITraverseMethod>(CLSID_TraverseMethod);
  method->put_Method(voskSurveyTraverseCompassAdjustement);
  {  // No measurement leads to a new point, which would be stored without a place.
    LinkSurvey survey;
    // Takes away the setup on P1. A sights P1, but the next setup is now P2, which isn't sighted
    // from A, so the chain breaks after A.
    survey.setups->Remove(1);
    EXPECT_EQ(survey.Compute(method), E_SCOMP_INCOMPLETE);
    EXPECT_NE(TakeError().find(u"A"), std::u16string::npos);
  }
  {
    LinkSurvey survey;
    // Without an easting the end point has no place to close on. The check on P1 shows that no
    // partial result is written although the first leg could be computed.
    survey.b->put_Easting(com::Variant());
    EXPECT_EQ(survey.Compute(method), E_SCOMP_INCOMPLETE);
    EXPECT_NE(TakeError().find(u"B"), std::u16string::npos);
    EXPECT_TRUE(Get(survey.p1.get(), &ISurveyCoordinate::get_Easting).IsEmpty());
  }
  {  // A vertical angle that wasn't read: the distance leads nowhere.
    LinkSurvey survey;
    survey.ahead->put_VAngle(com::Variant(0.0));
    // `method` is shared by the blocks and keeps its setting, so this also shows that least
    // squares demands every leg, as the compass rule does. The loop below sets its own method
    // again.
    method->put_Method(voskSurveyTraverseLeastSquaresAdjustement);
    EXPECT_EQ(survey.Compute(method), E_SCOMP_INCOMPLETE);
    EXPECT_NE(TakeError().find(u"P2"), std::u16string::npos);
  }
  // Distances alone don't move a straight chain, and would change by 3 m each to move the second one by 1 cm.
  for (const double bend : {0.0, 0.1}) {
    Survey survey;
    // The end is 1 cm beside the line of the two legs. With a bend of 0 both run due north and
    // their lengths have no influence on the easting. With 0.1 gon the influence is 0.00157 m for
    // each metre, so closing 1 cm takes 0.01 / (2 × 0.00157), about 3.2 m on each leg.
    const Coordinate a = Known(u"A", 0, 0), p = NewPoint(u"P"), b = Known(u"B", 0.01, 200);
    survey.Setup(a, {}, voskSurveyTraverseRoleStartPoint);
    survey.Sight(kNetwork, p, {bend, 100, 100});
    survey.Setup(p, {}, voskSurveyTraverseRoleNewPoint);
    survey.Sight(kNetwork, b, {-bend, 100, 100});
    survey.Setup(b, {}, voskSurveyTraverseRoleEndPoint);
    method->put_Method(voskSurveyTraverseCrandallAdjustment);
    EXPECT_EQ(survey.Compute(method), E_FAIL);
    EXPECT_FALSE(TakeError().empty());
  }
}

TEST(Traverse, ReversedDirectionsAreNamed) {
  const auto method = New<ITraverseMethod>(CLSID_TraverseMethod);
  method->put_Method(voskSurveyTraverseCompassAdjustement);
  {
    LinkSurvey survey;
    // 140.099 + 200: the sight to B as if read in the other face. It sends the end of the chain
    // half a circle round, which shows where the known direction at B is compared.
    survey.ahead->put_HzAngle(com::Variant(340.099));
    EXPECT_EQ(survey.Compute(method), E_FAIL);
    EXPECT_NE(TakeError().find(u"the known direction at B"), std::u16string::npos);
  }
  {  // It would turn the sideshots of its station around.
    LinkSurvey survey;
    com::Ref<IPointSetup> from;
    ASSERT_EQ(survey.setups->get_PointSetup(1, from.Out()), S_OK);
    ASSERT_EQ(from->get_Measurements(survey.measurements.Out()), S_OK);
    // The azimuth from P1 to A in radians. A is read at 0 there, so this is also the orientation,
    // and the point due north should be read at −back. The reading in the next line has 200 gon
    // more, so the two sights contradict each other by half a circle.
    const double back = std::atan2(1000 - 1120.0, 1000 - 1080.0);
    survey.Sight(kOrientation, Known(u"North", 1120, 1200), {200 - back / kGon});
    EXPECT_EQ(survey.Compute(method), E_FAIL);
    EXPECT_NE(TakeError().find(u"from P1 to A, North contradict"), std::u16string::npos);
  }
}

// Deviations of 0 give finite weights.
TEST(Traverse, ReadingsMayCountAsExact) {
  LinkSurvey survey;
  const auto method = New<ITraverseMethod>(CLSID_TraverseMethod);
  // The deviations belong to the method object and are reached through other interfaces of it, so
  // what is set here applies to the computation below.
  const auto sights = method.As<IStdDevPolarMeasurement>();
  method->put_Method(voskSurveyTraverseLeastSquaresAdjustement);
  // All deviations are 0, the centring included, so no other share is left to keep a variance
  // above 0. The places still agree to a millimetre with those of the ordinary least-squares
  // traverse.
  sights->put_AbsStdDevHzAngle(com::Variant(0.0));
  sights->put_AbsStdDevVAngle(com::Variant(0.0));
  sights->put_AbsStdDevSlopeDistance(com::Variant(0.0));
  sights->put_StdDevTgtCentering(com::Variant(0.0));
  method.As<IStdDevInstrumentSetup>()->put_StdDevCentering(com::Variant(0.0));
  ASSERT_EQ(survey.Compute(method), S_OK);
  ExpectAt(survey.p1, 1120.008, 1079.999, {}, 1e-3);
  ExpectAt(survey.p2, 1229.997, 1049.999, {}, 1e-3);
}

// A network of three known points and two new ones, P at (1250, 1350, 512) and Q at (1500, 1450,
// 530). C is sighted but has no setup. `error` lengthens the distance from B to P alone. After
// construction the current measurements are those of Q, to C, P and B in this order, which later
// tests rely on.
struct NetworkSurvey : Survey {
  const Coordinate a = Known(u"A", 1000, 1000, 500), b = Known(u"B", 1600, 1100, 520),
                   c = Known(u"C", 1300, 1700, 545), p = NewPoint(u"P"), q = NewPoint(u"Q");
  com::Ref<IPolarMeasurement> bp;

  explicit NetworkSurvey(double error = 0) {
    Station(a, 1.60);
    To(b, 59.4863, 608.6026, 97.9207);
    To(p, 9.4863, 430.2813, 98.2410);
    To(q, 23.3475, 673.3470, 97.1751);
    Station(b, 1.55);
    To(a, 119.4863, 608.6056, 102.1003);
    bp = To(p, 169.4863, 430.1913 + error, 101.1932);
    To(q, 212.2829, 364.1417, 98.2618);
    Station(p, 1.58);
    To(a, 162.4863, 430.2855, 101.7894);
    To(b, 62.4863, 430.1894, 98.8298);
    To(c, 332.0334, 355.0836, 94.0909);
    To(q, 398.7762, 269.8543, 95.7705);
    Station(q, 1.65);
    To(c, 47.0447, 320.5008, 97.0506);
    To(p, 365.7762, 269.8689, 104.2860);
    To(b, 272.2829, 364.1467, 101.7763);
  }

 private:
  // The role follows from the point, so a point can't be fixed as a station and new as a target.
  // Points added by a test aren't known here and need their role given there.
  int32_t RoleOf(const Coordinate& point) const {
    return point == p || point == q ? voskSurveyAdjustmentRolePointNew : voskSurveyAdjustmentRolePointFixed;
  }
  // Starts a new setup; the calls of To that follow belong to it until the next Station.
  void Station(const Coordinate& point, double height) { Setup(point, height, RoleOf(point)); }
  com::Ref<IPolarMeasurement> To(const Coordinate& target, double hz, double slope, double zenith) {
    return Sight(kNetwork, target, {hz, slope, zenith, 1.5}, RoleOf(target));
  }
};

TEST(Adjustment, Network) {
  NetworkSurvey survey;
  const auto method = New<IAdjustmentMethod>(CLSID_AdjustmentMethod);
  const auto statistics = method.As<IAdjustmentStatistics>();
  EXPECT_TRUE(Get(statistics.get(), &IAdjustmentStatistics::get_Redundancy).IsEmpty());
  ASSERT_EQ(survey.Compute(method), S_OK);
  ExpectAt(survey.p, 1250, 1350, 512, 1e-3);
  ExpectAt(survey.q, 1500, 1450, 530, 1e-3);
  ExpectAt(survey.a, 1000, 1000, 500, 0);
  // 13 sights with three readings each are 39 observations. Two new points with three coordinates
  // and four orientations are 10 unknowns, which leaves 29.
  EXPECT_EQ(Get(statistics.get(), &IAdjustmentStatistics::get_Redundancy).lVal, 29);
  int32_t count = -1;
  EXPECT_EQ(statistics->get_NumRejectedMeasurements(&count), S_OK);
  EXPECT_EQ(count, 0);
  EXPECT_EQ(statistics->get_NumRejectedCoordinates(&count), S_OK);
  EXPECT_EQ(count, 0);
}

TEST(Adjustment, FindsTheWrongDistance) {
  NetworkSurvey survey(0.05);
  const auto method = New<IAdjustmentMethod>(CLSID_AdjustmentMethod);
  const auto statistics = method.As<IAdjustmentStatistics>();
  // A rejected measurement doesn't make the computation fail: the result is S_OK, and callers have
  // to ask the statistics.
  ASSERT_EQ(survey.Compute(method), S_OK);
  const auto critical = [&](voskSurveyAdjustmentTestMethod test) {
    com::Variant value;
    EXPECT_EQ(statistics->get_CriticalValue(test, &value), S_OK);
    return value.dblVal;
  };
  // The test value of the whole network, 5.0, is far above its limit of 1.10, so something is
  // wrong; the tests of single readings tell what.
  EXPECT_NEAR(Number(statistics.get(), &IAdjustmentStatistics::get_ModelTestValue), 5.0, 0.05);
  EXPECT_NEAR(critical(voskSurveyAdjustmentModelTest), 1.10, 0.01);
  // The two-sided 1 % limit of the normal distribution. The wrong distance reaches 12.0.
  EXPECT_NEAR(critical(voskSurveyAdjustmentWTest), 2.58, 0.01);

  com::Ref<IUnknown> first;
  com::Ref<IPolarMeasurement> measurement;
  Coordinate target;
  ASSERT_EQ(statistics->get_RejectedMeasurement(0, first.Out()), S_OK);
  const auto rejected = first.As<IRejectedPolarMeasurement>();
  EXPECT_EQ(rejected->GetRejectedMeasurement(measurement.Out(), target.Out()), S_OK);
  // The rejected measurement and its target are the caller's own objects, so they can be compared
  // by address.
  EXPECT_EQ(measurement.get(), survey.bp.get());
  EXPECT_EQ(target.get(), survey.p.get());
  // The estimated error is the 0.05 m that was added, with its sign, so a caller can tell a
  // typical slip from noise.
  EXPECT_NEAR(Number(rejected.get(), &IRejectedPolarMeasurement::get_EstimatedErrorSlope), 0.050, 1e-3);
  const auto tests = ResultsOf<IWTestPolarMeasurement>(survey.bp);
  EXPECT_NEAR(std::abs(Number(tests.get(), &IWTestPolarMeasurement::get_WTestSlopeDistance)), 12.0, 0.05);
}

// Networks with such an error come to rest slowly.
TEST(Adjustment, FindsTheSightToAnotherPointThanItSays) {
  // Tries the three sights from Q, each relabelled with four points. The three combinations in
  // which the label is already right are skipped, which leaves nine computations.
  for (int32_t i = 0; i < 3; ++i) {
    for (int other = 0; other < 4; ++other) {
      NetworkSurvey survey;
      // The array holds addresses so that the reference binds to a member of the survey; the array
      // is gone after this line, the member isn't.
      const Coordinate& named = *std::array{&survey.a, &survey.b, &survey.c, &survey.p}[other];
      com::Ref<IUnknown> wrong, first;
      com::Ref<IPolarMeasurement> rejected;
      Coordinate target;
      int32_t role = 0;
      EXPECT_EQ(survey.measurements->GetMeasurement(i, wrong.Out(), nullptr), S_OK);
      EXPECT_EQ(survey.measurements->GetTargetCoordinate(i, target.Out(), &role), S_OK);
      if (target.get() == named.get()) continue;
      // Taking the sight out and putting the same object back at its index keeps the order of the
      // others. The role has to be given anew, since it belongs to the named point: the first
      // three are fixed, P is new.
      survey.measurements->Remove(i);
      role = other < 3 ? voskSurveyAdjustmentRolePointFixed : voskSurveyAdjustmentRolePointNew;
      survey.measurements->Insert(i, wrong, kNetwork, named, role);

      const auto method = New<IAdjustmentMethod>(CLSID_AdjustmentMethod);
      ASSERT_EQ(survey.Compute(method), S_OK) << i << " " << other;
      ASSERT_EQ(method.As<IAdjustmentStatistics>()->get_RejectedMeasurement(0, first.Out()), S_OK);
      first.As<IRejectedPolarMeasurement>()->GetRejectedMeasurement(rejected.Out(), target.Out());
      // The two references have different interface types, and COM guarantees equal addresses of
      // one object for IUnknown alone, so identity has to be asked for.
      EXPECT_TRUE(com::SameObject(rejected.get(), wrong.get())) << i << " " << other;
    }
  }
}

// It only orients a station. What its test was divided by was rounding: some lay millions of kilometres off.
TEST(Adjustment, FindsNoErrorsInAPointThatNothingControls) {
  constexpr int32_t kFixed = voskSurveyAdjustmentRolePointFixed, kNew = voskSurveyAdjustmentRolePointNew;
  // Turns the reading to the tower in steps of one gon. It is the sole sight to a second known
  // point, so the orientation of A absorbs the change and the whole network turns about A without
  // a contradiction.
  for (int i = 0; i < 50; ++i) {
    Survey survey;
    const Coordinate a = Known(u"A", 840, 736, 800), tower = Known(u"Tower", 500, 600), c = NewPoint(u"C"),
                     d = NewPoint(u"D");
    survey.Setup(a, 1.5, kFixed);
    survey.Sight(kNetwork, tower, {276.0 + i}, kFixed);
    survey.Sight(kNetwork, c, {306.447, 633.240, 100, 1.5}, kNew);
    survey.Sight(kNetwork, d, {227.746}, kNew);
    // A second reading 0.002 gon beside the first gives the network a small residual, so that the
    // tests have something to work with.
    survey.Sight(kNetwork, d, {227.748}, kNew);
    survey.Setup(c, 1.5, kNew);
    survey.Sight(kNetwork, a, {0, 633.244, 100, 1.5}, kFixed);
    survey.Sight(kNetwork, d, {65.211}, kNew);
    const auto method = New<IAdjustmentMethod>(CLSID_AdjustmentMethod);
    ASSERT_EQ(survey.Compute(method), S_OK);
    int32_t count = -1;
    EXPECT_EQ(method.As<IAdjustmentStatistics>()->get_NumRejectedCoordinates(&count), S_OK);
    EXPECT_EQ(count, 0) << i;
  }
}

// As instruments store the direction in which a station was oriented. Nothing leads to the height of
// `church`.
TEST(Adjustment, DirectionsAloneTakeNoHeights) {
  NetworkSurvey survey;
  const Coordinate known = Known(u"Known", 1000, 1450), church = NewPoint(u"Church"),
                   tower = NewPoint(u"Tower");
  constexpr int32_t kFixed = voskSurveyAdjustmentRolePointFixed, kNew = voskSurveyAdjustmentRolePointNew;
  // Further setups on A and B, with orientations of their own: these readings are plain azimuths,
  // whereas the first setup on A has its zero 30 gon away.
  survey.Setup(survey.a, 1.60, kFixed);
  survey.Sight(kNetwork, known, {0}, kFixed);
  survey.Sight(kNetwork, church, {50}, kNew);
  survey.Sight(kNetwork, tower, {15.5958, {}, 90.8173, 1.5}, kNew);
  survey.Setup(survey.b, 1.55, kFixed);
  survey.Sight(kNetwork, survey.a, {289.4863, {}, 0, 1.5}, kFixed);  // no vertical angle was taken
  survey.Sight(kNetwork, church, {337.4334}, kNew);
  survey.Sight(kNetwork, tower, {334.4042, {}, 95.6476, 1.5}, kNew);
  ASSERT_EQ(survey.Compute(New<IAdjustmentMethod>(CLSID_AdjustmentMethod)), S_OK);
  ExpectAt(survey.p, 1250, 1350, 512, 1e-3);
  // The height comes from vertical angles over computed distances. From A the tower is 412.31 m
  // away and 9.1827 gon above the horizon, about 59.9 m: 500 + 1.6 + 59.9 − 1.5 gives 560.
  ExpectAt(tower, 1100, 1400, 560, 2e-3);
  ExpectAt(church, 1300, 1300, {}, 2e-3);
  EXPECT_EQ(Get(church.get(), &ISurveyCoordinate::get_Height).vt, VT_NULL);
}

TEST(Adjustment, APartWithoutKnownHeightsTakesNothingFromAnother) {
  constexpr int32_t kFixed = voskSurveyAdjustmentRolePointFixed, kNew = voskSurveyAdjustmentRolePointNew;
  Survey survey;
  const Coordinate p = NewPoint(u"P"), q = NewPoint(u"Q");
  // Two parts that no sight connects. A and B have heights, C and D have none, so P gets 10 from A
  // and Q stays without, even though all three coordinates would be unknowns in one system.
  survey.Setup(Known(u"A", 0, 0, 10), 1.5, kFixed);
  survey.Sight(kNetwork, Known(u"B", 100, 0, 10), {0, 100, 100, 1.5}, kFixed);
  survey.Sight(kNetwork, p, {100, 100, 100, 1.5}, kNew);
  survey.Setup(Known(u"C", 500, 0), 1.5, kFixed);
  survey.Sight(kNetwork, Known(u"D", 600, 0), {0, 100, 100, 1.5}, kFixed);
  survey.Sight(kNetwork, q, {300, 100, 100, 1.5}, kNew);
  ASSERT_EQ(survey.Compute(New<IAdjustmentMethod>(CLSID_AdjustmentMethod)), S_OK);
  ExpectAt(p, 0, -100, 10, 1e-3);
  ExpectAt(q, 500, 100, {}, 1e-3);
  EXPECT_EQ(Get(q.get(), &ISurveyCoordinate::get_Height).vt, VT_NULL);
}

// Known heights only tell where a free network lies: they don't join its parts.
TEST(Adjustment, FreeNetworksHaveNoHeightsInPartsJoinedByDirections) {
  Survey survey;
  const Coordinate a = Known(u"A", 0, 0, 100), c = Known(u"C", 100, 0, 140), p = NewPoint(u"P"),
                   q = NewPoint(u"Q");
  // Sets up on a point and reads directions to the other three corners of a square. Distance and
  // vertical angle are taken to `level` alone, so heights pass between A and P and between C and
  // Q, but not from one pair to the other.
  const auto observe = [&](const Coordinate& from, const Coordinate& level,
                           std::initializer_list<std::pair<Coordinate, double>> directions) {
    const auto roleOf = [&](const Coordinate& point) {
      return point == a || point == c ? voskSurveyAdjustmentRolePointFixed : voskSurveyAdjustmentRolePointNew;
    };
    survey.Setup(from, 1.5, roleOf(from));
    for (const auto& [target, hz] : directions) {
      Survey::Values values{hz};
      if (target == level) values = {hz, 100, 100, 1.5};
      survey.Sight(kNetwork, target, values, roleOf(target));
    }
  };
  observe(a, p, {{p, 0}, {q, 50}, {c, 100}});
  observe(p, a, {{q, 100}, {c, 150}, {a, 200}});
  observe(c, q, {{q, 0}, {a, 300}, {p, 350}});
  observe(q, c, {{c, 200}, {a, 250}, {p, 300}});
  const auto method = New<IAdjustmentMethod>(CLSID_AdjustmentMethod);
  method->put_Method(voskSurveyAdjCompFreeNetwork);
  ASSERT_EQ(survey.Compute(method), S_OK);
  // The position of Q is found from directions and distances, but its height isn't, although C
  // next to it has one.
  ExpectAt(q, 100, 100, {}, 1e-3);
  EXPECT_EQ(Get(q.get(), &ISurveyCoordinate::get_Height).vt, VT_NULL);
}

// Its own place can't be found there, which stopped all.
TEST(Adjustment, FreeNetworksTakeADirectionToAKnownSpire) {
  NetworkSurvey survey;
  survey.Setup(survey.a, 1.60, voskSurveyAdjustmentRolePointFixed);
  survey.Sight(kNetwork, survey.p, {0}, voskSurveyAdjustmentRolePointNew);
  // With P read at 0 the orientation is 39.4863, so 360 points half a gon beside the spire, which
  // lies due north. Q still comes out within a centimetre, so this sight mustn't turn the network.
  survey.Sight(kNetwork, Known(u"Spire", 1000, 1450), {360}, voskSurveyAdjustmentRolePointFixed);
  const auto method = New<IAdjustmentMethod>(CLSID_AdjustmentMethod);
  method->put_Method(voskSurveyAdjCompFreeNetwork);
  ASSERT_EQ(survey.Compute(method), S_OK);
  ExpectAt(survey.q, 1500, 1450, 530, 1e-2);
}

// Most loops have one known station, and see a spire from there.
TEST(Adjustment, FreeNetworksAreTurnedByTheOnlyDirectionToAnotherKnownPoint) {
  constexpr int32_t kFixed = voskSurveyAdjustmentRolePointFixed, kNew = voskSurveyAdjustmentRolePointNew;
  Survey survey;
  const Coordinate a = Known(u"A", 1000, 1000, 500), p = NewPoint(u"P"), q = NewPoint(u"Q");
  survey.Setup(a, 1.60, kFixed);
  // The spire lies due north and is read at 370, which gives an orientation of 30. P is then at
  // 9.4863 + 30 = 39.4863 gon. Place and height come from A and the scale from the distances, so
  // this sight supplies the one thing lacking.
  survey.Sight(kNetwork, Known(u"Spire", 1000, 1450), {370}, kFixed);
  survey.Sight(kNetwork, p, {9.4863, 430.2813, 98.2410, 1.5}, kNew);
  survey.Sight(kNetwork, q, {23.3475, 673.3470, 97.1751, 1.5}, kNew);
  survey.Setup(p, 1.58, kNew);
  survey.Sight(kNetwork, a, {162.4863, 430.2855, 101.7894, 1.5}, kFixed);
  survey.Sight(kNetwork, q, {398.7762, 269.8543, 95.7705, 1.5}, kNew);
  const auto method = New<IAdjustmentMethod>(CLSID_AdjustmentMethod);
  method->put_Method(voskSurveyAdjCompFreeNetwork);
  ASSERT_EQ(survey.Compute(method), S_OK);
  ExpectAt(p, 1250, 1350, 512, 1e-3);
  ExpectAt(q, 1500, 1450, 530, 1e-3);
}

// An instrument whose axes are off reads beside each target, on the other side in its second face.
TEST(Adjustment, BothFacesHaveOneAdjustedReading) {
  constexpr int32_t kFixed = voskSurveyAdjustmentRolePointFixed, kNew = voskSurveyAdjustmentRolePointNew;
  // Errors of the instrument in gon. The horizontal one changes its sign with the face, the
  // vertical one is added to both readings. In the mean they vanish: zenith angles of 100.02 and
  // 300.02 give (100.02 + 400 − 300.02) / 2 = 100.
  constexpr double kTurned = 0.01, kTilted = 0.02;
  const Coordinate a = Known(u"A", 0, 0, 100), b = Known(u"B", 100, 0, 100), c = Known(u"C", 0, 100, 100),
                   p = NewPoint(u"P");
  Survey survey;
  std::vector<std::array<com::Ref<IPolarMeasurement>, 2>> faces;
  const auto see = [&](const Coordinate& target, double hz, double distance) {
    const int32_t role = target == p ? kNew : kFixed;
    const auto sight = [&](double reading, double zenith) {
      return survey.Sight(kNetwork, target, {reading, distance, zenith + kTilted, 1.5}, role);
    };
    // Reads a target in both faces and keeps the pair, first face first; a braced list evaluates
    // its calls from left to right.
    faces.push_back({sight(hz + kTurned, 100), sight(hz + 200 - kTurned, 300)});
  };
  survey.Setup(a, 1.5, kFixed);
  see(b, 100, 100);
  see(c, 0, 100);
  see(p, 50, 100 * std::numbers::sqrt2);
  survey.Setup(b, 1.5, kFixed);
  see(a, 100, 100);
  see(c, 150, 100 * std::numbers::sqrt2);
  see(p, 200, 100);
  ASSERT_EQ(survey.Compute(New<IAdjustmentMethod>(CLSID_AdjustmentMethod)), S_OK);
  // Adds the residual to the reading, in the unit of the reading. The getters are arguments, so
  // one lambda serves directions and vertical angles.
  const auto adjusted = [](const com::Ref<IPolarMeasurement>& sight, auto value, auto residual) {
    return Number(sight.get(), value) + Number(ResultsOf<Residuals>(sight).get(), residual);
  };
  // The height difference as measured, from slope distance and zenith angle, plus its residual.
  // The raw values of the faces differ in sign, −0.03 and 0.03 m over 100 m, so equal results need
  // a residual for each sight.
  const auto rise = [](const com::Ref<IPolarMeasurement>& sight) {
    return Number(sight.get(), &IPolarMeasurement::get_SlopeDistance) *
               std::cos(Number(sight.get(), &IPolarMeasurement::get_VAngle) * std::numbers::pi / 200) +
           Number(ResultsOf<Residuals>(sight).get(), &Residuals::get_ResidualHeightDiff);
  };
  for (const auto& [first, second] : faces) {
    constexpr auto hz = &IPolarMeasurement::get_HzAngle, v = &IPolarMeasurement::get_VAngle;
    constexpr auto ofHz = &Residuals::get_ResidualHzAngle, ofV = &Residuals::get_ResidualVAngle;
    // Adjusted, the faces have to be exactly opposite: 200 gon apart in direction, and 400 in the
    // sum of the vertical angles.
    EXPECT_NEAR(adjusted(second, hz, ofHz) - adjusted(first, hz, ofHz), 200, 1e-4);
    EXPECT_NEAR(adjusted(second, v, ofV) + adjusted(first, v, ofV), 400, 1e-4);
    EXPECT_NEAR(rise(first), rise(second), 1e-4);
  }
}

// So far off that there is no solution in which the tests would show it.
TEST(Adjustment, NamesAKnownPointThatLiesElsewhere) {
  NetworkSurvey survey;
  // C moves 1000 m east of where P and Q see it. Two stations contradict the coordinate alike, so
  // the sentence names the point and not one of the sights.
  survey.c->put_Easting(com::Variant(2300.0));
  EXPECT_EQ(survey.Compute(New<IAdjustmentMethod>(CLSID_AdjustmentMethod)), E_FAIL);
  EXPECT_NE(TakeError().find(u"coordinate of C"), std::u16string::npos);
}

// A decimal point that slipped. The kernel names a station where nothing is wrong.
TEST(Adjustment, NamesTheMeasurementThatAllOthersContradict) {
  // Adding nine times the distance makes it ten times as long.
  NetworkSurvey survey(9 * 430.1913);
  EXPECT_EQ(survey.Compute(New<IAdjustmentMethod>(CLSID_AdjustmentMethod)), E_FAIL);
  EXPECT_NE(TakeError().find(u"measurement from B to P"), std::u16string::npos);
}

// Approximate places follow the wrong sight, and the other station's are right.
TEST(Adjustment, NamesTheWrongSightOfOneOfTwoFreeStations) {
  constexpr int32_t kFixed = voskSurveyAdjustmentRolePointFixed, kNew = voskSurveyAdjustmentRolePointNew;
  const Coordinate known[] = {Known(u"K1", 60, 80), Known(u"K2", 120, -50), Known(u"K3", -80, -60),
                              Known(u"K4", -30, 40)};
  Survey survey;
  // Two stations that don't sight each other, S at the origin and T 20 m east of it. The factor of
  // 10 is applied to T's sight to K2 alone, so S shows the same point to be right.
  for (const auto& [name, east, slip] : {std::tuple(u"S", 0, 1), std::tuple(u"T", 20, 10)}) {
    survey.Setup(NewPoint(name), {}, kNew);
    for (const Coordinate& target : known) {
      // Both stations have a northing of 0, so only the easting is reduced. The readings are
      // azimuths, with an orientation of 0.
      const double e = Number(target.get(), &ISurveyCoordinate::get_Easting) - east;
      const double n = Number(target.get(), &ISurveyCoordinate::get_Northing);
      survey.Sight(kNetwork, target,
                   {std::atan2(e, n) / kGon, std::hypot(e, n) * (target == known[1] ? slip : 1), 100},
                   kFixed);
    }
  }
  EXPECT_EQ(survey.Compute(New<IAdjustmentMethod>(CLSID_AdjustmentMethod)), E_FAIL);
  EXPECT_NE(TakeError().find(u"measurement from T to K2"), std::u16string::npos);
}

TEST(Adjustment, DistancesComeDownToSeaLevel) {
  Survey survey;
  const Coordinate a = Known(u"A", 0, 0), b = Known(u"B", 500, 0), p = NewPoint(u"P");
  survey.Setup(a, {}, voskSurveyAdjustmentRolePointFixed);
  // B gives the orientation and no distance, so the corrected length to P isn't mixed with a
  // comparison between known points. None of the points has a height, so the mean height given to
  // the correction applies.
  survey.Sight(kNetwork, b, {100}, voskSurveyAdjustmentRolePointFixed);
  survey.Sight(kNetwork, p, {0, 1000, 100}, voskSurveyAdjustmentRolePointNew);
  const auto method = New<IAdjustmentMethod>(CLSID_AdjustmentMethod);
  method->put_CorrectionContainer(SeaLevelCorrections(1000));
  ASSERT_EQ(survey.Compute(method), S_OK);
  ExpectAt(p, 0, 999.8431);
}

// Up a ropeway, known points lie far below the survey's mean height.
TEST(Adjustment, DistancesComeDownFromTheHeightOfTheStations) {
  constexpr int32_t kFixed = voskSurveyAdjustmentRolePointFixed, kNew = voskSurveyAdjustmentRolePointNew;
  Survey survey;
  Coordinate last, station = Known(u"Valley", 0, 0, 600);
  survey.Setup(station, 1.5, kFixed);
  survey.Sight(kNetwork, Known(u"Church", 0, -500), {200}, kFixed);
  for (int i = 0; i < 5; ++i) {
    // Steps up the line: the old station becomes the backsight and a new point takes its place.
    // The sight ahead must come before the new setup, because it belongs to the station still
    // current. The pylons share one name, so they have to be told apart as objects.
    last = std::exchange(station, NewPoint(u"Pylon"));
    // 447.2136 m of slope are 400 m ahead and 200 m up, so five spans lead from 600 m to 1600 m.
    survey.Sight(kNetwork, station, {0, 447.2136, 70.4850, 1.5}, kNew);
    survey.Setup(station, 1.5, kNew);
    survey.Sight(kNetwork, last, {200, 447.2136, 129.5184, 1.5}, kNew);
  }
  const auto method = New<IAdjustmentMethod>(CLSID_AdjustmentMethod);
  method->put_CorrectionContainer(SeaLevelCorrections(1100));
  ASSERT_EQ(survey.Compute(method), S_OK);
  // The spans lie at 700, 900, 1100, 1300 and 1500 m on average. Each shrinks by 400 × height /
  // 6371000, together 0.3453 m of the 2000.
  ExpectAt(station, 0, 1999.6547, 1600, 1e-3);
}

TEST(Adjustment, PointsThatNothingFixesAreNamed) {
  NetworkSurvey survey;
  const Coordinate lost = NewPoint(u"Lost");
  // The sight joins the setup on Q, the last one of the network. A single direction leaves the
  // distance open.
  survey.Sight(kNetwork, lost, {10}, voskSurveyAdjustmentRolePointNew);
  const auto method = New<IAdjustmentMethod>(CLSID_AdjustmentMethod);
  EXPECT_EQ(survey.Compute(method), E_SCOMP_INCOMPLETE);
  EXPECT_NE(TakeError().find(u"Lost"), std::u16string::npos);
  // P could be determined without the lost point, but a network that can't be solved as a whole
  // writes nothing.
  EXPECT_TRUE(Get(survey.p.get(), &ISurveyCoordinate::get_Easting).IsEmpty());
}

TEST(Adjustment, TakesAHundredSetupsOnAPoint) {
  Survey survey;
  const Coordinate pillar = Known(u"Pillar", 0, 0), known = Known(u"K", 0, 100), p = NewPoint(u"P");
  const auto method = New<IAdjustmentMethod>(CLSID_AdjustmentMethod);
  // One more setup on the pillar, each with its own sights and orientation. The lambda is called
  // again after the computation, to go one beyond the limit.
  const auto observe = [&] {
    survey.Setup(pillar, {}, voskSurveyAdjustmentRolePointFixed);
    survey.Sight(kNetwork, known, {0}, voskSurveyAdjustmentRolePointFixed);
    survey.Sight(kNetwork, p, {100, 50, 100}, voskSurveyAdjustmentRolePointNew);
  };
  for (int i = 0; i < 100; ++i) observe();
  ASSERT_EQ(survey.Compute(method), S_OK);
  ExpectAt(p, 50, 0);
  observe();
  // The setup after the hundredth is refused with the name of the point, and the survey that was
  // just computed successfully fails as a whole.
  EXPECT_EQ(survey.Compute(method), E_FAIL);
  EXPECT_NE(TakeError().find(u"Pillar"), std::u16string::npos);
}

// What the kernel says about its stations is told about the points.
TEST(Adjustment, MessagesOfTheKernelNameThePoints) {
  Survey survey;
  // Two known points with the same coordinates, sighted as 1 m apart, give the adjustment a line
  // without direction. The new point has a name outside ASCII, which has to come through to the
  // sentence unchanged.
  const Coordinate a = Known(u"A", 0, 0), same = Known(u"The same place", 0, 0), p = NewPoint(u"\u03A0");
  survey.Setup(a, {}, voskSurveyAdjustmentRolePointFixed);
  survey.Sight(kNetwork, same, {100, 1, 100}, voskSurveyAdjustmentRolePointFixed);
  survey.Sight(kNetwork, p, {0, 1000, 100}, voskSurveyAdjustmentRolePointNew);
  EXPECT_TRUE(FAILED(survey.Compute(New<IAdjustmentMethod>(CLSID_AdjustmentMethod))));
  EXPECT_NE(TakeError().find(u"station \u03A0"), std::u16string::npos);
}

}  // namespace

// One example of each computation, ready to be computed.
#pragma once

#include "stationwork/testing/station_dataset.h"

namespace station_testing {

// Members are initialised in the order of declaration, before the constructor's body: points,
// setup, measurements, then the computation that takes them. Moving one above what it uses would
// hand over an empty reference. K1 lies at 0 gon from S and K2 at 100, so the readings 350 and
// 50.002 give orientations of 50 and 49.998, with a mean of 49.999.
struct TacheometryCase : StationDataset {
  TacheometryCase() {
    UseAsKnown(parts, {k1, k2});
    EXPECT_EQ(parts.As<ISurveyObject>()->Store(), S_OK);
  }
  const Ref<IKVPoint> s = Known(u"S", 1000, 1000, 100), k1 = Known(u"K1", 1000, 1100),
                      k2 = Known(u"K2", 1100, 1000), p = NewPoint(u"P");
  const Ref<ITacmoSetup> setup = NewSetup(s, 1.6);
  // With that mean, the reading to P points to 150.001 + 49.999 = 200 gon. At zenith angle 100 the
  // 50 m are level, which puts P near 1000, 950.
  const Ref<ITacmoMeasurement> toK1 = Measure(setup, k1, {350}), toK2 = Measure(setup, k2, {50.002}),
                               toP = Measure(setup, p, {150.001, 50, 100, 1.43});
  const Ref<ITacmoComputation> parts = NewComputation(u"Tacmo_Tacheometry", {setup});

  // Of the known targets, in gon.
  std::vector<double> Residuals() {
    std::vector<double> residuals;
    Ref<IEnumMeasurementResult> results;
    parts.As<ITacmoComputationResults>()->get_MeasurementResults(
        nullptr, voskSurveyMeasurementRoleOrientation, results.Out());
    Ref<IPolarMeasurement> measurement;
    // Only the measurement is wanted, so the other outputs are null.
    while (results && results->NextMeasResult(measurement.Out(), nullptr, nullptr, nullptr) == S_OK) {
      Ref<IUnknown> found;
      EXPECT_EQ(measurement.As<ISurveyResults>()->get_Results(found.Out()), S_OK);
      residuals.push_back(
          Number(found.As<IResidualPolarMeasurement>(), &IResidualPolarMeasurement::get_ResidualHzAngle));
    }
    return residuals;
  }
  void ExpectResiduals() {
    const std::vector<double> residuals = Residuals();
    // ASSERT_EQ returns from a void function only, hence the split from Residuals. It also keeps
    // the indexes below from running past a short list.
    ASSERT_EQ(residuals.size(), 2u);
    // Mean orientation plus reading minus direction: 49.999 + 350 - 400 = -0.001 for K1, and
    // 49.999 + 50.002 - 100 = 0.001 for K2.
    EXPECT_NEAR(residuals[0], -0.001, 1e-6);
    EXPECT_NEAR(residuals[1], 0.001, 1e-6);
  }
};

// Positions are divided by the metres per unit, while heights and distances stay in metres. With
// 0.5, the 1000 of K1 becomes 2000. By the sights, the station lies near 1060, 1050 at height 100,
// in metres.
struct FreeStationCase : StationDataset {
  explicit FreeStationCase(int32_t reference = 26943, double metresPerUnit = 1)
      : StationDataset(reference), unit(metresPerUnit) {
    UseAsKnown(parts, {k1, k2, k3});
  }
  // Must stay ahead of the points, whose initialisers divide by it.
  double unit;
  const Ref<IKVPoint> k1 = Known(u"K1", 1000 / unit, 1000 / unit, 101),
                      k2 = Known(u"K2", 1100 / unit, 1000 / unit, 99),
                      k3 = Known(u"K3", 1050 / unit, 1120 / unit, 104), station = NewPoint(u"S");
  const Ref<ITacmoSetup> setup = NewSetup(station, 1.6);
  const Ref<ITacmoMeasurement> sights[3] = {Measure(setup, k1, {235.7731, 78.110, 99.2678, 1.5}),
                                            Measure(setup, k2, {137.0437, 64.038, 101.0923, 1.5}),
                                            Measure(setup, k3, {370.9686, 70.819, 96.4931, 1.5})};
  const Ref<ITacmoComputation> parts = NewComputation(u"Tacmo_FreeStation", {setup});
};

// Runs from A over P1 and P2 to B, oriented by Back and Fore. The sights put P1 near 1120, 1080
// and P2 near 1230, 1050, and reach B within a few centimetres. The direction to Fore closes
// within 0.01 gon, which leaves a little to adjust.
struct TraverseCase : StationDataset {
  TraverseCase() {
    UseAsKnown(parts, {a, b, back, fore});
    // The setups are given in the order of the path.
    PutSequence(parts, {atA, at1, at2, atB});
    // The field is a small integer, so the method is passed as 16 bits.
    parts.As<ISurveyObject>()->put_Value(voskSurveyTraverseComputMethod,
                                         Variant(int16_t{voskSurveyTraverseCompassAdjustement}));
  }
  const Ref<IKVPoint> a = Known(u"A", 1000, 1000, 100), b = Known(u"B", 1330, 1130, 100),
                      back = Known(u"Back", 900, 1200, 100), fore = Known(u"Fore", 1400, 1300, 100),
                      p1 = NewPoint(u"P1"), p2 = NewPoint(u"P2");
  const Ref<ITacmoSetup> atA = NewSetup(a, 1.5), at1 = NewSetup(p1, 1.5), at2 = NewSetup(p2, 1.5),
                         atB = NewSetup(b, 1.5);
  const Ref<ITacmoMeasurement> sights[8] = {
      Measure(atA, back, {0}), Measure(atA, p1, {92.086, 144.234, 100, 1.5}),
      Measure(at1, a, {0}),    Measure(at1, p2, {254.382, 114.012, 100, 1.5}),
      Measure(at2, p1, {0}),   Measure(at2, b, {140.099, 128.071, 100, 1.5}),
      Measure(atB, p2, {0}),   Measure(atB, fore, {167.825})};
  const Ref<ITacmoComputation> parts = NewComputation(u"Tacmo_Traverse", {atA, at1, at2, atB});
};

// A, B and C are known; P and Q are sighted from several stations. C is a target only and has no
// setup.
struct AdjustmentCase : StationDataset {
  AdjustmentCase() {
    UseAsKnown(parts, {a, b, c});
    PutSequence(parts, {atA, atB, atP, atQ});
    parts.As<ISurveyObject>()->put_Value(voskSurveyAdjustmentComputMethod,
                                         Variant(int16_t{voskSurveyAdjCompAbsolutlyConstraint}));
  }
  // Fills in the rod height of 1.5 that all the sights share.
  Ref<ITacmoMeasurement> To(const Ref<ITacmoSetup>& setup, const Ref<IKVPoint>& target, double hz,
                            double slope, double zenith) {
    return Measure(setup, target, {hz, slope, zenith, 1.5});
  }
  const Ref<IKVPoint> a = Known(u"A", 1000, 1000, 500), b = Known(u"B", 1600, 1100, 520),
                      c = Known(u"C", 1300, 1700, 545), p = NewPoint(u"P"), q = NewPoint(u"Q");
  const Ref<ITacmoSetup> atA = NewSetup(a, 1.6), atB = NewSetup(b, 1.55), atP = NewSetup(p, 1.58),
                         atQ = NewSetup(q, 1.65);
  // The readings at A are 30 gon less than the directions: B lies at 89.4863 and is read as
  // 59.4863. They place P near 1250, 1350 and Q near 1500, 1450.
  const Ref<ITacmoMeasurement> sights[13] = {
      To(atA, b, 59.4863, 608.6026, 97.9207),   To(atA, p, 9.4863, 430.2813, 98.2410),
      To(atA, q, 23.3475, 673.3470, 97.1751),   To(atB, a, 119.4863, 608.6056, 102.1003),
      To(atB, p, 169.4863, 430.1913, 101.1932), To(atB, q, 212.2829, 364.1417, 98.2618),
      To(atP, a, 162.4863, 430.2855, 101.7894), To(atP, b, 62.4863, 430.1894, 98.8298),
      To(atP, c, 332.0334, 355.0836, 94.0909),  To(atP, q, 398.7762, 269.8543, 95.7705),
      To(atQ, c, 47.0447, 320.5008, 97.0506),   To(atQ, p, 365.7762, 269.8689, 104.2860),
      To(atQ, b, 272.2829, 364.1467, 101.7763)};
  const Ref<ITacmoComputation> parts = NewComputation(u"Tacmo_Adjustment", {atA, atB, atP, atQ});
};

}  // namespace station_testing

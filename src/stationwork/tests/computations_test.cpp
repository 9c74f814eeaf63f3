// Computations, from stored measurements to stored coordinates.
#include "com/stream.h"
#include "stationwork/tests/stations.h"

namespace {

using namespace station_testing;

struct TacheometryCase : StationDataset {
  TacheometryCase() {
    EXPECT_EQ(parts->put_PointUsage(k1.As<ISurveyObject>(), voskSurveyPointUsageFixed), S_OK);
    EXPECT_EQ(parts->put_PointUsage(k2.As<ISurveyObject>(), voskSurveyPointUsageFixed), S_OK);
    EXPECT_EQ(parts.As<ISurveyObject>()->Store(), S_OK);
  }
  const Ref<IKVPoint> s = Known(u"S", 1000, 1000, 100), k1 = Known(u"K1", 1000, 1100),
                      k2 = Known(u"K2", 1100, 1000), p = NewPoint(u"P");
  const Ref<ITacmoSetup> setup = NewSetup(s, 1.6);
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
    ASSERT_EQ(residuals.size(), 2u);
    EXPECT_NEAR(residuals[0], -0.001, 1e-6);
    EXPECT_NEAR(residuals[1], 0.001, 1e-6);
  }
};

TEST_F(TacheometryCase, PlacesWhatIsSeen) {
  const Outcome outcome = Compute(parts);
  EXPECT_EQ(outcome.result, S_OK);
  EXPECT_EQ(outcome.state, voskSurveyComputationStateValid);
  const Ref<ITacmoOrientation> orientation = parts.As<ITacmoOrientation>();
  EXPECT_NEAR(Number(orientation, &ITacmoOrientation::get_Orientation), 0.785382, 1e-6);
  EXPECT_NEAR(Number(orientation, &ITacmoOrientation::get_StdDevOrientation), 2.436e-5, 1e-8);
  ExpectAt(p, 1000, 950);
  ASSERT_EQ(CoordinatesOf(p).size(), 1u);
  EXPECT_NEAR(Number(CoordinatesOf(p)[0], &ISurveyCoordinate::get_Height), 100.1702, 1e-4);
  int32_t role = -1;
  EXPECT_EQ(CoordinatesOf(p)[0].As<IKVComputedCoordinate>()->get_CreationRole(&role), S_OK);
  EXPECT_EQ(role, IdOf(toP));
  EXPECT_EQ(StateOf(parts), voskSurveyComputationStateValid);
  ExpectResiduals();

  // Again, and read from the row.
  EXPECT_EQ(Compute(parts).state, voskSurveyComputationStateValid);
  EXPECT_EQ(CoordinatesOf(p).size(), 1u);
  EXPECT_EQ(parts->RefreshData(), S_OK);
  ExpectResiduals();
  EXPECT_EQ(StateOf(parts), voskSurveyComputationStateValid);
  std::vector<std::byte> stored;
  Variant results;
  EXPECT_EQ(parts.As<ISurveyObject>()->get_Value(voskSurveyTacheometryResults, &results), S_OK);
  ASSERT_EQ(com::ReadAll(results.Object<IStream>(), &stored), S_OK);
  EXPECT_EQ(stored.size(), 62u);

  toK2.As<IPolarMeasurement>()->put_HzAngle(Variant(50.004));
  EXPECT_EQ(toK2.As<ISurveyObject>()->Store(), S_OK);
  EXPECT_EQ(StateOf(parts), voskSurveyComputationStateOutOfDate);
}

TEST_F(TacheometryCase, LeavesNothingOfAnAbortedCompute) {
  const Ref<IHostWorkspaceEdit> edit = workspace.As<IHostWorkspaceEdit>();
  ASSERT_EQ(edit->StartEditing(VARIANT_TRUE), S_OK);
  ASSERT_EQ(edit->StartEditOperation(), S_OK);
  EXPECT_EQ(Compute(parts).state, voskSurveyComputationStateValid);
  ASSERT_EQ(edit->AbortEditOperation(), S_OK);
  EXPECT_EQ(parts->RefreshData(), S_OK);
  EXPECT_EQ(CoordinatesOf(p).size(), 0u);
  EXPECT_TRUE(Residuals().empty());
  EXPECT_EQ(edit->StopEditing(VARIANT_FALSE), S_OK);
}

// Takes no objects.
class FullSet final : public com::Object<FullSet, ISurveyObjectSet> {
 public:
  HRESULT get_Objects(IEnumSurveyObject**) override { return E_NOTIMPL; }
  HRESULT get_ObjectsByType(voskSurveyObjectType, IEnumSurveyObject**) override { return E_NOTIMPL; }
  HRESULT get_ObjectsByClass(ISurveyClass*, IEnumSurveyObject**) override { return E_NOTIMPL; }
  HRESULT AddObject(ISurveyObject*) override { return E_OUTOFMEMORY; }
  HRESULT RemoveObject(ISurveyObject*) override { return E_NOTIMPL; }
  HRESULT Clear() override { return E_NOTIMPL; }
};

TEST_F(TacheometryCase, IsIncorrectWhenItCannotStore) {
  voskSurveyComputationStateFlag state{};
  EXPECT_EQ(parts.As<IComputation>()->Compute(com::Make<FullSet>(), &state), E_OUTOFMEMORY);
  EXPECT_EQ(state, voskSurveyComputationStateIncorrect);
  EXPECT_EQ(CoordinatesOf(p).size(), 0u);
  ExpectResiduals();
  EXPECT_EQ(StateOf(parts), voskSurveyComputationStateOutOfDate);
}

TEST_F(TacheometryCase, KeepsItsPartsTogether) {
  EXPECT_EQ(setup.As<ISurveyObject>()->Delete(), E_Tacmo_OBJECTINUSE);
  VARIANT_BOOL deleted = VARIANT_TRUE;
  EXPECT_EQ(toP.As<ISurveyObject>()->IsDeleted(&deleted), S_OK);
  EXPECT_FALSE(deleted);

  Ref<ICompositeMeasurement> unstored;
  Class<ICompositeMeasurementClass>(u"TacmoSetup")->NewCompositeMeasurement(survey, unstored.Out());
  EXPECT_EQ(parts->AddSetup(unstored), E_INVALIDARG);
  Ref<IEnumSurveyObject> setups;
  Ref<ISurveyObject> first;
  EXPECT_EQ(parts->get_Setups(setups.Out()), S_OK);
  EXPECT_EQ(setups->Next(first.Out()), S_OK);
  EXPECT_EQ(IdOf(first), IdOf(setup));

  // A sight that is switched off takes its coordinate along.
  EXPECT_EQ(Compute(parts).state, voskSurveyComputationStateValid);
  EXPECT_EQ(parts->put_MeasurementActive(toP.As<ISurveyObject>(), VARIANT_FALSE), S_OK);
  EXPECT_EQ(CoordinatesOf(p).size(), 0u);
}

}  // namespace

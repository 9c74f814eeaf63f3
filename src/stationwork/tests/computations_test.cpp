// Computations, from stored measurements to stored coordinates.
#include <cmath>

#include "com/events.h"
#include "com/stream.h"
#include "common/errors.h"
#include "fieldstore/testing/other_process.h"
#include "geodb/testing/busy_database.h"
#include "stationwork/testing/computed_stations.h"

namespace {

using namespace station_testing;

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

  // Again, and read from the row. What follows from the point stays up to date.
  const auto age = [&] {
    int32_t modified = 0;
    EXPECT_EQ(CoordinatesOf(p)[0].As<ISurveyObject>()->get_LatestModified(&modified), S_OK);
    return modified;
  };
  const int32_t before = age();
  EXPECT_EQ(Compute(parts).state, voskSurveyComputationStateValid);
  EXPECT_EQ(CoordinatesOf(p).size(), 1u);
  EXPECT_EQ(age(), before);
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

TEST_F(TacheometryCase, ItsMeasurementsKeepTheirTargetUntilSomebodyDeletesIt) {
  constexpr auto kTarget = voskSurveyTacmoMeasurementRoleDestinationPoint;
  const auto target = p.As<ISurveyPoint>();
  EXPECT_EQ(toP->put_Point(kTarget, k2.As<ISurveyPoint>()), E_Tacmo_PARTNOTREMOVABLE);
  EXPECT_EQ(common::SetRelatedObject(toP, p.As<ISurveyObject>(), nullptr, kTarget), S_OK);
  EXPECT_EQ(toP->put_Point(kTarget, target), S_OK);
  EXPECT_EQ(toP->put_Point(kTarget, k2.As<ISurveyPoint>()), E_Tacmo_PARTNOTREMOVABLE);
}

TEST_F(TacheometryCase, SaysWhyAHeightIsMissing) {
  EXPECT_EQ(toP.As<IPolarMeasurement>()->put_RodHeight(Variant::Null()), S_OK);
  EXPECT_EQ(toP.As<ISurveyObject>()->Store(), S_OK);
  const Outcome outcome = Compute(parts);
  EXPECT_EQ(outcome.state, voskSurveyComputationStateValid);
  EXPECT_EQ(outcome.errors,
            std::vector<std::u16string>{
                u"Heights are missing: the measurement from S to P has no vertical angle or no rod height."});
}

// Else computations that place it would come after the traverse.
TEST_F(TraverseCase, ItsStartIsAKnownPointWhateverPeopleSay) {
  const Ref<ISurveyObject> start = a.As<ISurveyObject>();
  voskSurveyPointUsageType usage{};
  EXPECT_EQ(parts->put_PointUsage(start, voskSurveyPointUsageNew), S_OK);
  EXPECT_EQ(parts.As<ISurveyObject>()->Store(), S_OK);
  EXPECT_EQ(Compute(parts).state, voskSurveyComputationStateValid);
  EXPECT_EQ(parts->get_PointUsage(start, &usage), S_OK);
  EXPECT_EQ(usage, voskSurveyPointUsageFixed);
  EXPECT_EQ(CoordinatesOf(a).size(), 1u);
}

// Merged points may leave such a sight.
TEST_F(FreeStationCase, ItsStationIsANewPointWhateverPeopleSay) {
  const Ref<ISurveyObject> point = station.As<ISurveyObject>();
  EXPECT_EQ(station->AddCoordinate(NewCoordinate(1050, 1050)), S_OK);
  Store(station);
  Measure(setup, station, {10, 20, 100, 1.5});
  EXPECT_GE(parts->AddAllMeasurementsFromSetup(setup.As<ISurveyObject>()), 0);
  UseAsKnown(parts, {station});
  EXPECT_EQ(parts.As<ISurveyObject>()->Store(), S_OK);
  for (int i = 0; i < 3; ++i) {
    EXPECT_EQ(Compute(parts).state, voskSurveyComputationStateValid);
    EXPECT_EQ(StateOf(parts), voskSurveyComputationStateValid);
    EXPECT_EQ(CoordinatesOf(station).size(), 3u);  // the mean of both is one
  }
}

// Not the directions to reference points, which need no heights.
TEST_F(TraverseCase, SaysWhichSightCostsItsHeights) {
  const Ref<ITacmoMeasurement>& toP2 = sights[3];
  EXPECT_EQ(toP2.As<IPolarMeasurement>()->put_RodHeight(Variant::Null()), S_OK);
  EXPECT_EQ(toP2.As<ISurveyObject>()->Store(), S_OK);
  EXPECT_EQ(
      Compute(parts).errors,
      std::vector<std::u16string>{
          u"Heights are missing: the measurement from P1 to P2 has no vertical angle or no rod height."});
}

TEST_F(TraverseCase, SaysWhereItsHeightsContradictEachOther) {
  const auto told = [&] {
    const Outcome outcome = Compute(parts);
    EXPECT_EQ(outcome.state, voskSurveyComputationStateValid);
    EXPECT_EQ(outcome.result, outcome.errors.empty() ? S_OK : S_FALSE);
    return outcome.errors.empty() ? std::u16string() : outcome.errors[0];
  };
  const auto toldWith = [&](double instrumentHeight) {
    EXPECT_EQ(at1.As<IInstrumentSetup>()->put_InstrumentHeight(Variant(instrumentHeight)), S_OK);
    EXPECT_EQ(at1.As<ISurveyObject>()->Store(), S_OK);
    return told();
  };
  EXPECT_EQ(told(), u"");
  EXPECT_TRUE(
      toldWith(1.59).starts_with(u"The traverse misses the height of B by 0.09"));  // as 1.54 for 1.45
  // Files have 0 for none. It spoils all heights between, unless nobody knows any.
  const auto lie = [&](const Ref<IKVPoint>& point, double height) {
    const Ref<IKVCoordinate> coordinate = CurrentOf(point);
    EXPECT_EQ(coordinate->put_Height(Variant(height)), S_OK);
    EXPECT_EQ(coordinate.As<ISurveyObject>()->Store(), S_OK);
  };
  lie(b, 0);
  EXPECT_TRUE(told().starts_with(u"The traverse misses the height of B by 100."));
  for (const auto& point : {a, back, fore}) lie(point, 0);
  EXPECT_EQ(told(), u"");
  for (const auto& point : {a, b, back, fore}) lie(point, 100);
  // Measured back as well, both legs there contradict themselves, and the end fits.
  for (const auto& [back, slope] : {std::pair(sights[2], 144.234), std::pair(sights[4], 114.012)}) {
    const auto values = back.As<IPolarMeasurement>();
    values->put_SlopeDistance(Variant(slope));
    values->put_VAngle(Variant(100.0));
    values->put_RodHeight(Variant(1.5));
    EXPECT_EQ(back.As<ISurveyObject>()->Store(), S_OK);
  }
  EXPECT_TRUE(toldWith(15.0).starts_with(u"Heights between P1 and P2 contradict each other by 13.50"));
  EXPECT_EQ(parts.As<ITacmoComputationSettings>()->put_ComputePositionOnly(VARIANT_TRUE), S_OK);
  EXPECT_EQ(told(), u"");
}

TEST_F(TacheometryCase, SaysWhichKnownPointContradictsItsMeasurements) {
  const Ref<IKVPoint> k3 = Known(u"K3", 900, 1000, 100), flat = Known(u"K4", 1000, 900, 0);
  // In both faces: one shows it 5 cm too low, the other too high.
  const Ref<ITacmoMeasurement> toK3[] = {Measure(setup, k3, {250, 100, 100.03, 1.6}),
                                         Measure(setup, k3, {50, 100, 300.03, 1.6})};
  Measure(setup, flat, {150, 100, 100, 1.6});
  EXPECT_EQ(parts->AddAllMeasurementsFromSetup(setup.As<ISurveyObject>()), S_OK);
  UseAsKnown(parts, {k3, flat});
  EXPECT_EQ(Compute(parts).result, S_OK);
  const auto told = [&] {
    const Outcome outcome = Compute(parts);
    EXPECT_EQ(outcome.result, S_FALSE);
    return outcome.errors.empty() ? std::u16string() : outcome.errors[0];
  };
  EXPECT_EQ(setup.As<IInstrumentSetup>()->put_InstrumentHeight(Variant(16.0)), S_OK);
  EXPECT_EQ(setup.As<ISurveyObject>()->Store(), S_OK);
  EXPECT_TRUE(told().starts_with(u"Heights between S and K3 contradict each other by 14.4"));
  EXPECT_EQ(toK3[0].As<IPolarMeasurement>()->put_SlopeDistance(Variant(10.0)), S_OK);
  EXPECT_EQ(toK3[0].As<ISurveyObject>()->Store(), S_OK);
  EXPECT_TRUE(told().starts_with(u"Distances between S and K3 contradict each other by 90.000 m"));
  EXPECT_EQ(parts.As<ITacmoComputationLimits>()->put_StdDevOrientatn(Variant(1e-9)), S_OK);
  const Outcome outcome = Compute(parts);
  EXPECT_EQ(outcome.state, voskSurveyComputationStateIncorrect);
  ASSERT_EQ(outcome.errors.size(), 2u);
  EXPECT_EQ(outcome.errors[0], u"Computation, StdDev Orientation is out of limits.");
  EXPECT_TRUE(outcome.errors[1].starts_with(u"Distances between S and K3 contradict each other by 90.000 m"));
}

// Two corners were typed with one name. A tree may be sighted on both sides of its trunk.
TEST_F(TacheometryCase, SaysWhichPointWasMeasuredInTwoPlaces) {
  const Ref<IKVPoint> corner = NewPoint(u"Corner");
  Measure(setup, corner, {120, 100, 100, 1.6});
  Measure(setup, corner, {320.5, 100, 300, 1.6});
  EXPECT_EQ(parts->AddAllMeasurementsFromSetup(setup.As<ISurveyObject>()), S_OK);
  EXPECT_EQ(Compute(parts).result, S_OK);
  Measure(setup, corner, {120, 89.99, 100, 1.6});
  EXPECT_GE(parts->AddAllMeasurementsFromSetup(setup.As<ISurveyObject>()), 0);
  const Outcome outcome = Compute(parts);
  EXPECT_EQ(outcome.result, S_FALSE);
  ASSERT_EQ(outcome.errors.size(), 1u);
  EXPECT_TRUE(outcome.errors[0].starts_with(u"Measurements to Corner lead to places 10.0"))
      << os::ToUtf8(outcome.errors[0]);
}

// P was also read in the second face, without a distance. Another project knows the church.
TEST_F(TacheometryCase, NamesThePointsThatItsSightsCannotPlace) {
  const Ref<ISurvey> control = NewSurvey(u"Control");
  const Ref<IKVPoint> church = NewPoint(u"Church", control);
  EXPECT_EQ(church->AddCoordinate(NewCoordinate(1000, 900, {}, control)), S_OK);
  Store(church);
  Measure(setup, church, {150, {}, 90});
  Measure(setup, NewPoint(u"Insulator"), {80, {}, 95});
  Measure(setup, p, {350.001, {}, 300});
  EXPECT_EQ(parts->AddAllMeasurementsFromSetup(setup.As<ISurveyObject>()), S_OK);
  const auto expectTold = [&](const std::u16string& names) {
    const Outcome outcome = Compute(parts);
    EXPECT_EQ(outcome.state, voskSurveyComputationStateValid);
    ASSERT_EQ(outcome.errors.size(), 1u);
    EXPECT_TRUE(outcome.errors[0].starts_with(u"No coordinate for " + names + u": "));
    EXPECT_EQ(parts->RefreshData(), S_OK);
    EXPECT_EQ(StateOf(parts), voskSurveyComputationStateValid);
  };
  expectTold(u"Insulator");
  ExpectAt(p, 1000, 950);
  EXPECT_EQ(toP.As<IPolarMeasurement>()->put_SlopeDistance(Variant::Null()), S_OK);
  EXPECT_EQ(toP.As<ISurveyObject>()->Store(), S_OK);
  expectTold(u"P, Insulator");
  EXPECT_EQ(CoordinatesOf(p).size(), 0u);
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

// As a removal that is refused, before anything is stored.
TEST_F(TacheometryCase, HasItsPartsAgainAfterAnAbortedEdit) {
  const Ref<IHostWorkspaceEdit> edit = workspace.As<IHostWorkspaceEdit>();
  VARIANT_BOOL active = VARIANT_FALSE;
  ASSERT_EQ(parts->get_MeasurementActive(toK1.As<ISurveyObject>(), &active), S_OK);
  ASSERT_EQ(edit->StartEditing(VARIANT_TRUE), S_OK);
  ASSERT_EQ(edit->StartEditOperation(), S_OK);
  EXPECT_EQ(parts->RemoveMeasurement(toK1.As<ISurveyObject>()), S_OK);
  ASSERT_EQ(edit->AbortEditOperation(), S_OK);
  EXPECT_EQ(parts->get_MeasurementActive(toK1.As<ISurveyObject>(), &active), S_OK);
  EXPECT_EQ(edit->StopEditing(VARIANT_FALSE), S_OK);
}

TEST_F(TraverseCase, TellsNoFiguresOfAnAbortedCompute) {
  const Ref<IHostWorkspaceEdit> edit = workspace.As<IHostWorkspaceEdit>();
  const auto along = [&] {
    Variant value;
    EXPECT_EQ(parts.As<ITraverseResults>()->get_MisclosureAlong(&value), S_OK);
    return value;
  };
  const auto compute = [&](voskSurveyComputationStateFlag expected) {
    ASSERT_EQ(edit->StartEditing(VARIANT_TRUE), S_OK);
    ASSERT_EQ(edit->StartEditOperation(), S_OK);
    EXPECT_EQ(Compute(parts).state, expected);
    EXPECT_EQ(parts->RefreshData(), S_OK);
    EXPECT_EQ(along().vt, VT_R8);
    ASSERT_EQ(edit->AbortEditOperation(), S_OK);
    EXPECT_EQ(parts->RefreshData(), S_OK);
    EXPECT_EQ(along().vt, VT_EMPTY);
    EXPECT_EQ(edit->StopEditing(VARIANT_FALSE), S_OK);
  };
  EXPECT_EQ(parts.As<ISurveyObject>()->Store(), S_OK);
  compute(voskSurveyComputationStateValid);
  EXPECT_EQ(parts.As<ITacmoComputationLimits>()->put_LatitudeMisc(Variant(1e-9)), S_OK);
  EXPECT_EQ(parts.As<ISurveyObject>()->Store(), S_OK);
  compute(voskSurveyComputationStateIncorrect);
}

// Others have deleted its point. Else nobody could delete it, and it would be back as soon as it has another.
TEST_F(AdjustmentCase, ForgetsALostSetupThatPeopleComputeWithout) {
  const Ref<ISurveyObject> lost = atQ.As<ISurveyObject>();
  EXPECT_EQ(
      common::SetRelatedObject(lost, q.As<ISurveyObject>(), nullptr, voskSurveyTacmoSetupRoleSetupPoint),
      S_OK);
  EXPECT_EQ(lost->Store(), S_OK);
  EXPECT_EQ(parts.As<ISurveyObject>()->Store(), S_OK);
  EXPECT_EQ(parts->RefreshData(), S_OK);
  EXPECT_EQ(lost->Delete(), E_Tacmo_OBJECTINUSE);
  EXPECT_EQ(Compute(parts).state, voskSurveyComputationStateValid);
  EXPECT_EQ(lost->Delete(), S_OK);
  EXPECT_EQ(StateOf(parts), voskSurveyComputationStateValid);
}

// It was taken out of the order while its point was gone.
TEST_F(AdjustmentCase, TakesBackASetupThatStandsSomewhereAgain) {
  const Ref<ISurveyObject> lost = atQ.As<ISurveyObject>();
  const auto stand = [&](const Ref<IKVPoint>& from, const Ref<IKVPoint>& on) {
    EXPECT_EQ(common::SetRelatedObject(lost, from.As<ISurveyObject>(), on.As<ISurveyObject>(),
                                       voskSurveyTacmoSetupRoleSetupPoint),
              S_OK);
    EXPECT_EQ(lost->Store(), S_OK);
    EXPECT_EQ(parts->RefreshData(), S_OK);
  };
  EXPECT_EQ(parts.As<ISurveyObject>()->Store(), S_OK);
  stand(q, {});
  PutSequence(parts, {atB, atA, atP});
  EXPECT_EQ(parts.As<ISurveyObject>()->Store(), S_OK);
  stand({}, q);
  EXPECT_EQ(Compute(parts).state, voskSurveyComputationStateValid);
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

// A slip that is put right must not bring back a measurement that somebody has declined.
TEST_F(TacheometryCase, WhatPeopleHaveChosenForAResultOutlivesItsAbsence) {
  const Ref<IKVPoint> q = NewPoint(u"Q"), hidden = NewPoint(u"Hidden");
  const Ref<ITacmoMeasurement> toQ = Measure(setup, q, {250.001, 50, 100, 1.43}),
                               toHidden = Measure(setup, hidden, {260, 50, 100, 1.43}),
                               twice = Measure(setup, hidden, {260, 50.002, 100, 1.43});
  for (const auto& sight : {toQ, toHidden, twice})
    EXPECT_EQ(parts->AddMeasurement(sight.As<ISurveyObject>(), setup.As<ISurveyObject>()), S_OK);
  const auto limitTo = [&](double deviation) {
    EXPECT_EQ(parts.As<ITacmoComputationLimits>()->put_StdDevOrientatn(Variant(deviation)), S_OK);
    EXPECT_EQ(parts.As<ISurveyObject>()->Store(), S_OK);
  };
  for (const Ref<IKVPoint>& point : {p, q}) {
    EXPECT_EQ(point->AddCoordinate(NewCoordinate(1000.04, 950)), S_OK);
    Store(point);
  }
  ASSERT_EQ(Compute(parts).state, voskSurveyComputationStateValid);
  const auto resultAt = [&](const Ref<IKVPoint>& point) {
    for (const auto& coordinate : CoordinatesOf(point)) {
      int32_t role = -1;
      const auto computed = coordinate.template As<IKVComputedCoordinate>();
      if (computed && SUCCEEDED(computed->get_CreationRole(&role)) && role > 0) return computed;
    }
    return Ref<IKVComputedCoordinate>();
  };
  ASSERT_TRUE(resultAt(p) && resultAt(q));
  EXPECT_EQ(resultAt(p)->put_IncludeInMean(VARIANT_FALSE), S_OK);
  EXPECT_EQ(resultAt(p).As<ISurveyObject>()->Store(), S_OK);
  EXPECT_EQ(q->SetFixedCurrentCoordinate(resultAt(q).As<IKVCoordinate>()), S_OK);
  Store(q);
  EXPECT_EQ(hidden->put_UseForGIS(survey, VARIANT_FALSE), S_OK);
  Store(hidden);

  const auto expectChoices = [&] {
    EXPECT_EQ(Compute(parts).state, voskSurveyComputationStateValid);
    EXPECT_EQ(StateOf(parts), voskSurveyComputationStateValid);
    VARIANT_BOOL isIncluded = VARIANT_TRUE, isFixed = VARIANT_FALSE, isShown = VARIANT_TRUE;
    Ref<IKVCoordinate> current;
    ASSERT_TRUE(resultAt(p) && resultAt(q) && resultAt(hidden));
    EXPECT_EQ(resultAt(p)->get_IncludeInMean(&isIncluded), S_OK);
    EXPECT_FALSE(isIncluded);
    EXPECT_EQ(q->GetCurrentCoordinate(survey, current.Out(), &isFixed), S_OK);
    EXPECT_TRUE(isFixed);
    EXPECT_EQ(IdOf(current), IdOf(resultAt(q)));
    EXPECT_EQ(hidden->get_UseForGIS(survey, &isShown), S_OK);
    EXPECT_FALSE(isShown);
  };
  for (const double tooNarrow : {1e-9, 2e-9}) {
    limitTo(tooNarrow);
    EXPECT_EQ(Compute(parts).state, voskSurveyComputationStateIncorrect);
    EXPECT_FALSE(resultAt(p) || resultAt(q));
    EXPECT_EQ(parts->RefreshData(), S_OK);
  }
  limitTo(1);
  expectChoices();

  // Switched off, and computed without them, too.
  const auto switchSights = [&](VARIANT_BOOL on) {
    for (const auto& sight : {toP, toQ, toHidden, twice})
      EXPECT_EQ(parts->put_MeasurementActive(sight.As<ISurveyObject>(), on), S_OK);
    EXPECT_EQ(parts.As<ISurveyObject>()->Store(), S_OK);
  };
  switchSights(VARIANT_FALSE);
  EXPECT_FALSE(resultAt(p) || resultAt(q));
  EXPECT_EQ(Compute(parts).state, voskSurveyComputationStateValid);
  EXPECT_EQ(StateOf(parts), voskSurveyComputationStateValid);
  switchSights(VARIANT_TRUE);
  expectChoices();

  // The setup is moved: it is taken out for that.
  EXPECT_EQ(parts->RemoveSetup(setup.As<ISurveyObject>()), S_OK);
  EXPECT_EQ(parts.As<ISurveyObject>()->Store(), S_OK);
  EXPECT_FALSE(resultAt(p) || resultAt(q));
  EXPECT_EQ(parts->AddSetup(setup.As<ISurveyObject>()), S_OK);
  UseAsKnown(parts, {k1, k2});
  EXPECT_EQ(parts.As<ISurveyObject>()->Store(), S_OK);
  expectChoices();

  // Others lead them to wrong points and back. One computes between the two.
  const Ref<IKVPoint> wrong = NewPoint(u"Wrong");
  const Ref<ITacmoMeasurement> again = Measure(setup, q, {250.001, 50, 100, 1.43});
  EXPECT_EQ(parts->AddMeasurement(again.As<ISurveyObject>(), setup.As<ISurveyObject>()), S_OK);
  EXPECT_EQ(parts.As<ISurveyObject>()->Store(), S_OK);
  const auto lead = [&](const Ref<ITacmoMeasurement>& sight, const Ref<IKVPoint>& from,
                        const Ref<IKVPoint>& to) {
    EXPECT_EQ(
        common::SetRelatedObject(sight.As<ISurveyObject>(), from.As<ISurveyObject>(), to.As<ISurveyObject>(),
                                 voskSurveyTacmoMeasurementRoleDestinationPoint),
        S_OK);
    EXPECT_EQ(sight.As<ISurveyObject>()->Store(), S_OK);
    EXPECT_EQ(parts->RefreshData(), S_OK);
  };
  lead(toP, p, wrong);
  lead(toQ, q, wrong);
  EXPECT_EQ(Compute(parts).state, voskSurveyComputationStateValid);
  EXPECT_FALSE(resultAt(p));
  lead(toP, wrong, p);
  lead(toQ, wrong, q);
  EXPECT_EQ(parts->RemoveMeasurement(again.As<ISurveyObject>()), S_OK);
  EXPECT_EQ(parts.As<ISurveyObject>()->Store(), S_OK);
  expectChoices();
}

class Listener final : public com::Object<Listener, ITacmoComputationEvents> {
 public:
  HRESULT OnBeforeCompute() override {
    heard.push_back(0);
    return S_OK;
  }
  HRESULT OnAfterCompute(int32_t State) override {
    heard.push_back(State);
    return S_OK;
  }
  std::vector<int32_t> heard;
};

TEST_F(TacheometryCase, TellsWhatItDoes) {
  const Ref<Listener> listener = com::Make<Listener>();
  uint32_t cookie = 0;
  ASSERT_EQ(com::Advise(parts, listener, ITacmoComputationEvents::iid, &cookie), S_OK);
  Compute(parts);
  EXPECT_EQ(listener->heard, (std::vector<int32_t>{0, voskSurveyComputationStateValid}));

  // One that isn't stored has nobody to own its coordinates.
  Ref<IComputation> fresh;
  voskSurveyComputationStateFlag state{};
  Class<IComputationClass>(u"Tacmo_Tacheometry")->NewComputation(survey, fresh.Out());
  ASSERT_EQ(com::Advise(fresh, listener, ITacmoComputationEvents::iid, &cookie), S_OK);
  EXPECT_EQ(fresh->Compute(nullptr, &state), E_FAIL);
  EXPECT_EQ(state, voskSurveyComputationStateIncomplete);
  EXPECT_EQ(listener->heard.size(), 3u);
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

  // The same for whoever has only the row.
  const auto strategy = New<ITacmoComputation>(CLSID_SingleSetupTacmoComputationStrategy);
  VARIANT_BOOL active = VARIANT_FALSE;
  EXPECT_EQ(strategy->get_Setups(setups.Out()), E_UNEXPECTED);
  EXPECT_EQ(strategy.As<ITacmoComputationStrategyInit>()->SetContext(parts.As<IRelsEdit>()), S_OK);
  EXPECT_EQ(strategy->get_MeasurementActive(toP.As<ISurveyObject>(), &active), S_OK);
  EXPECT_TRUE(active);

  // A sight that is switched off takes its coordinate along.
  EXPECT_EQ(Compute(parts).state, voskSurveyComputationStateValid);
  EXPECT_EQ(parts->put_MeasurementActive(toP.As<ISurveyObject>(), VARIANT_FALSE), S_OK);
  EXPECT_EQ(CoordinatesOf(p).size(), 0u);
}

TEST_F(TacheometryCase, HasOneSetupWhicheverIsExchanged) {
  const Ref<ITacmoSetup> other = NewSetup(k1), next = NewSetup(k2);
  Ref<IEnumSurveyObject> setups;
  Ref<ISurveyObject> only;
  EXPECT_EQ(parts->ExchangeSetup(other.As<ISurveyObject>(), next.As<ISurveyObject>()), S_OK);
  EXPECT_EQ(parts->get_Setups(setups.Out()), S_OK);
  EXPECT_EQ(setups->Next(only.Out()), S_OK);
  EXPECT_EQ(IdOf(only), IdOf(next));
  EXPECT_NE(setups->Next(only.Out()), S_OK);
}

// A colleague's sight that he deletes before the computation is saved: its relation goes, the point's stays.
TEST_F(TacheometryCase, LetsGoOfAPointWhoseSightIsGone) {
  EXPECT_EQ(Compute(parts).state, voskSurveyComputationStateValid);
  ASSERT_EQ(CoordinatesOf(p).size(), 1u);
  const common::SurveyObjectIDs sight = common::GetSurveyObjectIDs(toP.As<ISurveyObject>());
  EXPECT_EQ(parts.As<IRelsEdit>()->RemoveRel(sight.id, sight.classId, voskSurveyComputationRoleSideshotMeas),
            S_OK);
  EXPECT_EQ(parts.As<ISurveyObject>()->Store(), S_OK);
  EXPECT_EQ(parts->RefreshData(), S_OK);
  EXPECT_EQ(Compute(parts).state, voskSurveyComputationStateValid);
  EXPECT_EQ(CoordinatesOf(p).size(), 0u);
  Ref<IEnumSurveyObject> users;
  Ref<ISurveyObject> user;
  EXPECT_EQ(p.As<ISurveyObject>()->get_RelObjects(voskSurveySOComputation, voskSurveyAllRoles, users.Out()),
            S_OK);
  EXPECT_NE(users->Next(user.Out()), S_OK);
}

// Only its setup had placed the point, whose sights are switched off.
TEST_F(AdjustmentCase, LeavesNoPointWhereASetupOfAColleagueStood) {
  const Ref<IKVPoint> r = NewPoint(u"R");
  for (const int toQ : {2, 5, 9})
    EXPECT_EQ(parts->put_MeasurementActive(sights[toQ].As<ISurveyObject>(), VARIANT_FALSE), S_OK);
  EXPECT_EQ(Compute(parts).state, voskSurveyComputationStateValid);
  ASSERT_EQ(CoordinatesOf(q).size(), 1u);
  for (const int fromQ : {10, 11, 12}) {
    EXPECT_EQ(common::SetRelatedObject(sights[fromQ], q.As<ISurveyObject>(), r.As<ISurveyObject>(),
                                       voskSurveyTacmoMeasurementRoleOriginPoint),
              S_OK);
    EXPECT_EQ(sights[fromQ].As<ISurveyObject>()->Store(), S_OK);
  }
  EXPECT_EQ(common::SetRelatedObject(atQ, q.As<ISurveyObject>(), r.As<ISurveyObject>(),
                                     voskSurveyTacmoSetupRoleSetupPoint),
            S_OK);
  EXPECT_EQ(atQ.As<ISurveyObject>()->Store(), S_OK);
  EXPECT_EQ(parts->RefreshData(), S_OK);
  EXPECT_EQ(Compute(parts).state, voskSurveyComputationStateValid);
  EXPECT_EQ(CoordinatesOf(q).size(), 0u);
  EXPECT_EQ(CoordinatesOf(r).size(), 1u);
}

// A network has no order that people could mend.
TEST_F(AdjustmentCase, GoesOnWithTheSetupsThatAColleagueHasLeft) {
  EXPECT_EQ(Compute(parts).state, voskSurveyComputationStateValid);
  const auto row = parts.As<IRelsEdit>();
  Ref<IEnumSurveyObject> gone;
  EXPECT_EQ(atB->GetAllMeasurements(gone.Out()), S_OK);
  for (Ref<ISurveyObject> sight; gone->Next(sight.Out()) == S_OK && sight;) {
    const common::SurveyObjectIDs its = common::GetSurveyObjectIDs(sight);
    EXPECT_EQ(row->RemoveRel(its.id, its.classId, voskSurveyComputationRoleNetworkMeas), S_OK);
  }
  const common::SurveyObjectIDs own = common::GetSurveyObjectIDs(atB.As<ISurveyObject>());
  EXPECT_EQ(row->RemoveRel(own.id, own.classId, voskSurveyComputationRoleSetup), S_OK);
  EXPECT_EQ(parts.As<ISurveyObject>()->Store(), S_OK);
  EXPECT_EQ(parts->RefreshData(), S_OK);
  EXPECT_EQ(Compute(parts).state, voskSurveyComputationStateValid);
}

// The same with his setup.
TEST_F(TacheometryCase, LeavesNothingWhenItsSetupIsGone) {
  EXPECT_EQ(Compute(parts).state, voskSurveyComputationStateValid);
  ASSERT_EQ(CoordinatesOf(p).size(), 1u);
  const auto row = parts.As<IRelsEdit>();
  const common::SurveyObjectIDs own = common::GetSurveyObjectIDs(setup.As<ISurveyObject>());
  EXPECT_EQ(row->RemoveRel(own.id, own.classId, voskSurveyComputationRoleSetup), S_OK);
  for (const auto& [sight, role] : {std::pair(toP, voskSurveyComputationRoleSideshotMeas),
                                    std::pair(toK1, voskSurveyComputationRoleOrientationMeas),
                                    std::pair(toK2, voskSurveyComputationRoleOrientationMeas)}) {
    const common::SurveyObjectIDs its = common::GetSurveyObjectIDs(sight.As<ISurveyObject>());
    EXPECT_EQ(row->RemoveRel(its.id, its.classId, role), S_OK);
  }
  EXPECT_EQ(parts.As<ISurveyObject>()->Store(), S_OK);
  EXPECT_EQ(parts->RefreshData(), S_OK);
  EXPECT_EQ(Compute(parts).state, voskSurveyComputationStateIncomplete);
  EXPECT_EQ(CoordinatesOf(p).size(), 0u);
}

bool Execute(const char16_t* statement) {
  Ref<IHostWorkspace> workspace;
  return New<IHostWorkspaceFactory>(CLSID_HostLocalWorkspaceFactory)
                 ->Open(geodb::testing::FilePath().get(), nullptr, workspace.Out()) == S_OK &&
         workspace->ExecuteSQL(String(statement).get()) == S_OK;
}
// The sight to P was one to Q.
bool LeadToQ() { return Execute(u"UPDATE SDB_1_SM2SP SET PartOID = 5 WHERE PartOID = 4"); }
// The first backsight was deleted, and measured anew elsewhere.
bool DeleteBacksight() { return Execute(u"DELETE FROM SDB_1_CM2SM WHERE PartOID = 1"); }
bool DeleteSideshot() { return Execute(u"DELETE FROM SDB_1_CM2SM WHERE PartOID = 3"); }
// The station was T, and the backsight one to U.
bool StandOnT() {
  return Execute(u"UPDATE SDB_1_CM2SP SET PartOID = 5 WHERE PartOID = 1") &&
         Execute(u"UPDATE SDB_1_SM2SP SET PartOID = PartOID + 4 WHERE PartOID IN (1, 2)");
}
// Nothing was computed since.
bool Rename() { return Execute(u"UPDATE SDB_1__Tacmo_Tacheometry SET SDB_LatestMod = SDB_LatestMod + 1"); }
template <bool (*work)()>
struct Colleague {
  survey_testing::OtherProcess colleague{u"Pellion.exe", work};
};
struct SharedTacheometry : Colleague<LeadToQ>, TacheometryCase {
  const Ref<IKVPoint> q = NewPoint(u"Q");
};
struct ShorterTacheometry : Colleague<DeleteBacksight>, TacheometryCase {};
struct RenamedTacheometry : Colleague<Rename>, TacheometryCase {};
struct EmptierTacheometry : Colleague<DeleteSideshot>, TacheometryCase {};
struct MovedTacheometry : Colleague<StandOnT>, TacheometryCase {
  const Ref<IKVPoint> t = Known(u"T", 2000, 1000, 100), u = Known(u"U", 2000, 1100);
};

TEST_F(SharedTacheometry, PlacesThePointThatAColleagueHasCorrected) {
  ASSERT_EQ(IdOf(p) * 10 + IdOf(q), 45);
  EXPECT_EQ(Compute(parts).state, voskSurveyComputationStateValid);
  ASSERT_EQ(CoordinatesOf(p).size(), 1u);
  ASSERT_TRUE(colleague.Work());
  EXPECT_EQ(Compute(parts).state, voskSurveyComputationStateValid);
  ExpectAt(q, 1000, 950);
  EXPECT_EQ(CoordinatesOf(p).size(), 0u);
  // Nobody can delete it now.
  Ref<IEnumSurveyObject> users;
  Ref<ISurveyObject> user;
  EXPECT_EQ(q.As<ISurveyObject>()->get_RelObjects(voskSurveySOComputation, voskSurveyAllRoles, users.Out()),
            S_OK);
  EXPECT_EQ(users->Next(user.Out()), S_OK);
}

// Somebody holds the object.
TEST_F(ShorterTacheometry, IsOutOfDateWhenAColleagueHasDeletedASight) {
  ASSERT_EQ(IdOf(toK1), 1);
  EXPECT_EQ(Compute(parts).state, voskSurveyComputationStateValid);
  EXPECT_EQ(StateOf(parts), voskSurveyComputationStateValid);
  ASSERT_TRUE(colleague.Work());
  EXPECT_EQ(StateOf(parts), voskSurveyComputationStateOutOfDate);
  EXPECT_EQ(Compute(parts).state, voskSurveyComputationStateValid);
  EXPECT_EQ(Residuals().size(), 1u);
}

TEST_F(RenamedTacheometry, IsOutOfDateAtOnce) {
  EXPECT_EQ(Compute(parts).state, voskSurveyComputationStateValid);
  EXPECT_EQ(StateOf(parts), voskSurveyComputationStateValid);
  ASSERT_TRUE(colleague.Work());
  EXPECT_EQ(StateOf(parts), voskSurveyComputationStateOutOfDate);
}

// Its point would stay where it was.
TEST_F(EmptierTacheometry, IsOutOfDateWhenAColleagueHasDeletedASideshot) {
  ASSERT_EQ(IdOf(toP), 3);
  EXPECT_EQ(Compute(parts).state, voskSurveyComputationStateValid);
  ASSERT_TRUE(colleague.Work());
  EXPECT_EQ(StateOf(parts), voskSurveyComputationStateOutOfDate);
  EXPECT_EQ(Compute(parts).state, voskSurveyComputationStateValid);
  EXPECT_EQ(StateOf(parts), voskSurveyComputationStateValid);
  EXPECT_FALSE(CurrentOf(p));
}

// The other one has 10 cm more.
TEST_F(EmptierTacheometry, IsOutOfDateWhenAColleagueHasDeletedOneOfTwoSideshots) {
  const Ref<ITacmoMeasurement> other = Measure(setup, p, {150.001, 50.1, 100, 1.43});
  EXPECT_EQ(parts->AddMeasurement(other.As<ISurveyObject>(), setup.As<ISurveyObject>()), S_OK);
  EXPECT_EQ(Compute(parts).state, voskSurveyComputationStateValid);
  EXPECT_EQ(StateOf(parts), voskSurveyComputationStateValid);
  ExpectAt(p, 1000, 949.95);
  ASSERT_TRUE(colleague.Work());
  EXPECT_EQ(StateOf(parts), voskSurveyComputationStateOutOfDate);
  EXPECT_EQ(Compute(parts).state, voskSurveyComputationStateValid);
  EXPECT_EQ(StateOf(parts), voskSurveyComputationStateValid);
  ExpectAt(p, 1000, 949.9);
}

TEST_F(MovedTacheometry, GoesWithASetupThatAColleagueHasMoved) {
  ASSERT_EQ(IdOf(t) * 10 + IdOf(u), 56);
  EXPECT_EQ(parts->RemoveMeasurement(toK2.As<ISurveyObject>()), S_OK);
  EXPECT_EQ(Compute(parts).state, voskSurveyComputationStateValid);
  ASSERT_TRUE(colleague.Work());
  EXPECT_EQ(Compute(parts).state, voskSurveyComputationStateValid);
  ExpectAt(p, 2000, 950, 0.01);
}

// The second backsight was one to a stake that nobody knows yet.
bool SeeQ() { return Execute(u"UPDATE SDB_1_SM2SP SET PartOID = 5 WHERE PartOID = 3"); }
struct StakeTacheometry : Colleague<SeeQ>, TacheometryCase {
  const Ref<IKVPoint> q = NewPoint(u"Q");
};

TEST_F(StakeTacheometry, PlacesAStakeThatAColleagueHasTakenForKnown) {
  const auto toQ = toK2.As<IPolarMeasurement>();
  EXPECT_EQ(toQ->put_SlopeDistance(Variant(100.0)), S_OK);
  EXPECT_EQ(toQ->put_VAngle(Variant(100.0)), S_OK);
  EXPECT_EQ(toQ.As<ISurveyObject>()->Store(), S_OK);
  EXPECT_EQ(Compute(parts).state, voskSurveyComputationStateValid);
  ASSERT_TRUE(colleague.Work());
  EXPECT_EQ(Compute(parts).state, voskSurveyComputationStateValid);
  ExpectAt(q, 1100, 1000, 0.01);
}

// The setup on the second point, and all sights to it, belong to the seventh.
bool MoveAll() {
  return Execute(u"UPDATE SDB_1_CM2SP SET PartOID = 7 WHERE PartOID = 2") &&
         Execute(u"UPDATE SDB_1_SM2SP SET PartOID = 7 WHERE PartOID = 2");
}
struct MovedAdjustment : Colleague<MoveAll>, AdjustmentCase {
  const Ref<IKVPoint> r = NewPoint(u"R"), d = Known(u"D", 1600, 1100, 520);
};

TEST_F(MovedAdjustment, KeepsAKnownPointThatAColleagueHasPutInThePlaceOfAnother) {
  ASSERT_EQ(IdOf(b) * 10 + IdOf(d), 27);
  EXPECT_EQ(Compute(parts).state, voskSurveyComputationStateValid);
  ASSERT_TRUE(colleague.Work());
  EXPECT_EQ(Compute(parts).state, voskSurveyComputationStateValid);
  EXPECT_EQ(CoordinatesOf(d).size(), 1u);
}

TEST_F(TacheometryCase, KeepsLimitsOfLaterVersions) {
  const Ref<ITacmoComputationLimits> limits = parts.As<ITacmoComputationLimits>();
  const Ref<ITacmoComputationSettings> switches = parts.As<ITacmoComputationSettings>();
  const Ref<ISurveyObject> row = parts.As<ISurveyObject>();
  EXPECT_EQ(limits->put_StdDevElevation(Variant(0.25)), S_OK);
  EXPECT_EQ(switches->put_IgnoreLimits(VARIANT_TRUE), S_OK);
  EXPECT_EQ(Number(limits, &ITacmoComputationLimits::get_StdDevElevation), 0.25);
  const auto stored = [&] {
    Variant value;
    std::vector<std::byte> bytes;
    EXPECT_EQ(row->get_Value(voskSurveyTacheometryLimits, &value), S_OK);
    EXPECT_EQ(com::ReadAll(value.Object<IStream>(), &bytes), S_OK);
    return bytes;
  };
  std::vector<std::byte> bytes = stored();
  EXPECT_EQ(bytes.size(), 28u);
  bytes[0] = std::byte{3};
  EXPECT_EQ(
      row->put_Value(voskSurveyTacheometryLimits, Variant(com::NewMemoryStream(bytes).As<IUnknown>().get())),
      S_OK);
  EXPECT_EQ(limits->put_StdDevPosition(Variant(0.1)), E_FAIL);
  EXPECT_EQ(stored(), bytes);
  bytes.resize(7);  // damaged
  bytes[0] = std::byte{2};
  EXPECT_EQ(
      row->put_Value(voskSurveyTacheometryLimits, Variant(com::NewMemoryStream(bytes).As<IUnknown>().get())),
      S_OK);
  EXPECT_EQ(limits->put_StdDevPosition(Variant(0.1)), S_OK);
  EXPECT_EQ(Number(limits, &ITacmoComputationLimits::get_StdDevPosition), 0.1);
}

// ---- free station

struct BusyFreeStation : geodb::testing::BusyDatabase, FreeStationCase {
  // The next one to ask reads the rows again, and can't.
  void UndoAndFail() {
    EXPECT_EQ(edit->StartEditOperation(), S_OK);
    NewPoint(u"P");
    EXPECT_EQ(edit->StopEditOperation(), S_OK);
    EXPECT_EQ(edit->UndoEditOperation(), S_OK);
    failAfter = 1;
  }
  const Ref<IHostWorkspaceEdit> edit = workspace.As<IHostWorkspaceEdit>();
};

TEST_F(BusyFreeStation, KeepsItsLimitsWhenTheyCannotBeRead) {
  const Ref<ITacmoComputationLimits> limits = parts.As<ITacmoComputationLimits>();
  EXPECT_EQ(limits->put_StdDevPosition(Variant(0.0017)), S_OK);
  EXPECT_EQ(parts.As<ISurveyObject>()->Store(), S_OK);
  ASSERT_EQ(edit->StartEditing(VARIANT_TRUE), S_OK);
  UndoAndFail();
  EXPECT_TRUE(FAILED(limits->put_StdDevElevation(Variant(0.05))));
  EXPECT_EQ(Number(limits, &ITacmoComputationLimits::get_StdDevPosition), 0.0017);
  UndoAndFail();
  voskSurveyComputationStateFlag state{};
  EXPECT_TRUE(FAILED(parts.As<IComputation>()->Compute(nullptr, &state)));
  EXPECT_NE(state, voskSurveyComputationStateValid);
  EXPECT_EQ(edit->StopEditing(VARIANT_FALSE), S_OK);
}

TEST_F(FreeStationCase, IsWithdrawnWhenItIsTooInaccurate) {
  EXPECT_EQ(Compute(parts).state, voskSurveyComputationStateValid);
  ExpectAt(station, 1060, 1049.9987);
  EXPECT_EQ(StateOf(parts), voskSurveyComputationStateValid);

  const Ref<ITacmoComputationLimits> limits = parts.As<ITacmoComputationLimits>();
  EXPECT_EQ(limits->put_StdDevPosition(Variant(0.0017)), S_OK);
  const Outcome outcome = Compute(parts);
  EXPECT_EQ(outcome.result, S_OK);
  EXPECT_EQ(outcome.state, voskSurveyComputationStateIncorrect);
  EXPECT_EQ(outcome.errors, std::vector<std::u16string>{u"Computation, StdDev Position is out of limits."});
  EXPECT_EQ(CoordinatesOf(station).size(), 0u);
  // How inaccurate is still to be seen.
  Ref<ISurveyCoordinate> kept;
  EXPECT_EQ(
      parts.As<ITacmoComputationResults>()->get_SetupPointCoordinate(station.As<ISurveyPoint>(), kept.Out()),
      S_OK);
  EXPECT_GT(Number(kept, &ISurveyCoordinate::get_M0), 0);
  EXPECT_TRUE(std::isnan(Number(kept, &ISurveyCoordinate::get_Easting)));

  EXPECT_EQ(parts.As<ITacmoComputationSettings>()->put_IgnoreLimits(VARIANT_TRUE), S_OK);
  EXPECT_EQ(parts.As<ITacmoComputationSettings>()->put_ComputePositionOnly(VARIANT_TRUE), S_OK);
  EXPECT_EQ(Compute(parts).state, voskSurveyComputationStateValid);
  ASSERT_EQ(CoordinatesOf(station).size(), 1u);
  EXPECT_TRUE(std::isnan(Number(CoordinatesOf(station)[0], &ISurveyCoordinate::get_Height)));
}

// The residuals don't: the station has the mean height that its known points give it.
TEST_F(FreeStationCase, SaysWhichKnownHeightsContradictEachOther) {
  EXPECT_EQ(Compute(parts).result, S_OK);
  const Ref<IKVCoordinate> wrong = CurrentOf(k2);
  EXPECT_EQ(wrong->put_Height(Variant(0.0)), S_OK);  // as from a file that lacks it
  EXPECT_EQ(wrong.As<ISurveyObject>()->Store(), S_OK);
  const Outcome outcome = Compute(parts);
  EXPECT_EQ(outcome.state, voskSurveyComputationStateValid);
  ASSERT_EQ(outcome.errors.size(), 1u);
  EXPECT_TRUE(outcome.errors[0].starts_with(u"Heights between K2 and K1 contradict each other by 99.0"));
}

// A control point has lost its mark, beside a distance that people compute with although it is 10 cm wrong.
TEST_F(FreeStationCase, SaysWhatHasMovedBesideWhatDoesNotFit) {
  EXPECT_EQ(sights[1].As<IPolarMeasurement>()->put_SlopeDistance(Variant(64.138)), S_OK);
  EXPECT_EQ(sights[1].As<ISurveyObject>()->Store(), S_OK);
  EXPECT_EQ(parts.As<ITacmoComputationSettings>()->put_IgnoreLimits(VARIANT_TRUE), S_OK);
  voskSurveyComputationStateFlag state{};
  Ref<IErrorInfo> error;
  String source;
  EXPECT_EQ(parts.As<IComputation>()->Compute(nullptr, &state), E_SCOMP_OUTLIERSDETECTED);
  ASSERT_EQ(com::GetErrorInfo(&error), S_OK);
  EXPECT_EQ(error->GetSource(source.Out()), S_OK);
  EXPECT_FALSE(source.empty()) << "alone, it is the engine's own error";
  Measure(setup, Known(u"K4", 1060.01, 950, 100), {180.0008, 100, 100, 1.5});
  EXPECT_GE(parts->AddAllMeasurementsFromSetup(setup.As<ISurveyObject>()), 0);
  const Outcome outcome = Compute(parts);
  EXPECT_EQ(outcome.result, E_SCOMP_OUTLIERSDETECTED);
  EXPECT_EQ(outcome.state, voskSurveyComputationStateValid);
  ASSERT_EQ(outcome.errors.size(), 1u);
  EXPECT_TRUE(outcome.errors[0].starts_with(u"Measurements to these points don't fit the others: "));
  EXPECT_NE(outcome.errors[0].find(u"\nK4 had a coordinate, which is averaged with the measured one: "),
            std::u16string::npos);
}

TEST_F(FreeStationCase, ShowsTheSameResidualsWhenItIsReadAgain) {
  using R = IResidualPolarMeasurement;
  const auto distances = [&] {
    std::vector<double> residuals;
    Ref<IEnumMeasurementResult> results;
    Ref<IPolarMeasurement> sight;
    parts.As<ITacmoComputationResults>()->get_MeasurementResults(
        nullptr, voskSurveyMeasurementRoleOrientation, results.Out());
    while (results && results->NextMeasResult(sight.Out(), nullptr, nullptr, nullptr) == S_OK) {
      Ref<IUnknown> found;
      EXPECT_EQ(sight.As<ISurveyResults>()->get_Results(found.Out()), S_OK);
      residuals.push_back(Number(found.As<R>(), &R::get_ResidualSlopeDistance));
    }
    return residuals;
  };
  ASSERT_EQ(Compute(parts).state, voskSurveyComputationStateValid);
  const std::vector<double> computed = distances();
  EXPECT_EQ(computed.size(), 3u);
  EXPECT_EQ(parts->RefreshData(), S_OK);
  EXPECT_EQ(distances(), computed);
}

// A setup on the wrong point would pull that away for good.
TEST_F(FreeStationCase, LeavesNothingAtAPointThatIsNoLongerItsStation) {
  EXPECT_EQ(Compute(parts).state, voskSurveyComputationStateValid);
  const Ref<ITacmoSetup> again = NewSetup(station, 1.6), elsewhere = NewSetup(NewPoint(u"T"), 1.6);
  EXPECT_EQ(parts->AddSetup(again.As<ISurveyObject>()), S_OK);
  EXPECT_EQ(CoordinatesOf(station).size(), 1u);
  EXPECT_EQ(parts->AddSetup(elsewhere.As<ISurveyObject>()), S_OK);
  EXPECT_EQ(CoordinatesOf(station).size(), 0u);
}

TEST_F(FreeStationCase, IsNotMovedByASightToItself) {
  const Ref<ITacmoMeasurement> self = Measure(setup, station, {10, 20, 100, 1.5});
  EXPECT_EQ(parts->AddMeasurement(self.As<ISurveyObject>(), setup.As<ISurveyObject>()), S_OK);
  EXPECT_EQ(Compute(parts).state, voskSurveyComputationStateValid);
  ExpectAt(station, 1060, 1049.9987);
  EXPECT_EQ(CoordinatesOf(station).size(), 1u);
  EXPECT_EQ(StateOf(parts), voskSurveyComputationStateValid);
}

// Somebody had disabled all of its sights, and enabled those again that count. The last one leads to a point
// that is placed from here: nothing could be computed together any more.
TEST_F(FreeStationCase, DoesNotWaitForWhatIsPlacedFromThere) {
  const Ref<IKVPoint> check = Known(u"Check", 1050, 1000, 100);
  const auto back = NewSetup(station, 1.6);
  Measure(back, k1, {235.7731, 78.110, 99.2678, 1.5});
  Measure(back, check, {190, 40, 100, 1.5});
  const auto placing = NewComputation(u"Tacmo_Tacheometry", {back});
  UseAsKnown(placing, {k1});
  EXPECT_EQ(placing.As<ISurveyObject>()->Store(), S_OK);
  std::vector<Ref<ISurveyObject>> all;
  for (const auto& sight : sights) all.push_back(sight.As<ISurveyObject>());
  all.push_back(Measure(setup, check, {190, 40, 100, 1.5}).As<ISurveyObject>());
  EXPECT_EQ(parts->AddMeasurement(all.back(), setup.As<ISurveyObject>()), S_OK);
  UseAsKnown(parts, {check});
  for (const VARIANT_BOOL active : {VARIANT_FALSE, VARIANT_TRUE}) {
    for (const auto& sight : all) {
      if (active && sight == all.back()) continue;
      EXPECT_EQ(parts->put_MeasurementActive(sight, active), S_OK);
    }
  }
  EXPECT_EQ(parts.As<ISurveyObject>()->Store(), S_OK);
  Ref<IComputationDependency> order;
  Ref<IEnumComputationCycle> cycles;
  VARIANT_BOOL cancel = VARIANT_FALSE, isSorted = VARIANT_FALSE;
  ASSERT_EQ(survey->get_ComputationDependency(order.Out()), S_OK);
  EXPECT_EQ(order->Sort(nullptr, voskSurveyComputationDependencySortAll, VARIANT_TRUE, &cancel, &isSorted),
            S_OK);
  EXPECT_EQ(order->get_Cycles(cycles.Out()), S_OK);
  EXPECT_FALSE(cycles);
}

// Limits are metres, whatever the survey's unit.
struct FreeStationInFeet : FreeStationCase {
  FreeStationInFeet() : FreeStationCase(2264, 1200.0 / 3937) {}
};

TEST_F(FreeStationInFeet, KeepsLimitsInMetres) {
  EXPECT_EQ(parts.As<ITacmoComputationLimits>()->put_StdDevPosition(Variant(0.005)), S_OK);
  EXPECT_EQ(Compute(parts).state, voskSurveyComputationStateValid);
  ExpectAt(station, 1060 / unit, 1049.9987 / unit, 1e-3);
}

// Books of horizontal distances have level sights, which don't tell the face.
TEST_F(FreeStationInFeet, PlacesAPointOnceThatWasReadInBothFaces) {
  const Ref<IKVPoint> p = NewPoint(u"P");
  for (const double hz : {20., 220.}) {
    const Ref<ITacmoMeasurement> toP = Measure(setup, p, {hz, 40, 100});
    EXPECT_EQ(parts->AddMeasurement(toP.As<ISurveyObject>(), setup.As<ISurveyObject>()), S_OK);
  }
  for (int run = 0; run < 2; ++run) {
    EXPECT_EQ(Compute(parts).state, voskSurveyComputationStateValid);
    ExpectAt(p, 1083.511 / unit, 1082.359 / unit, 0.01);
  }
}

// ---- traverse

TEST_F(TraverseCase, SharesItsMisclosureOut) {
  EXPECT_EQ(Compute(parts).state, voskSurveyComputationStateValid);
  ExpectAt(p1, 1120.0060, 1079.9985);
  ExpectAt(p2, 1229.9984, 1049.9998);
  EXPECT_EQ(parts->RefreshData(), S_OK);
  const Ref<ITraverseResults> results = parts.As<ITraverseResults>();
  EXPECT_NEAR(Number(results, &ITraverseResults::get_MisclosureAlong), 0.0185, 1e-4);
  EXPECT_NEAR(Number(results, &ITraverseResults::get_MisclosureTransverse), 0.0129, 1e-4);
  EXPECT_EQ(StateOf(parts), voskSurveyComputationStateValid);

  const Ref<ITacmoComputationLimits> limits = parts.As<ITacmoComputationLimits>();
  limits->put_LatitudeMisc(Variant(0.005));
  limits->put_DepartureMisc(Variant(0.005));
  const Outcome outcome = Compute(parts);
  EXPECT_EQ(outcome.state, voskSurveyComputationStateIncorrect);
  EXPECT_EQ(outcome.errors,
            (std::vector<std::u16string>{u"Computation, Lateral Misclosure is out of limits.",
                                         u"Computation, Lengthwise Misclosure is out of limits."}));
  EXPECT_EQ(CoordinatesOf(p1).size(), 0u);

  // Stations without their order.
  EXPECT_EQ(parts->AddSetup(NewSetup(NewPoint(u"Beside")).As<ISurveyObject>()), S_OK);
  EXPECT_EQ(Compute(parts).result, E_FAIL);
}

TEST_F(TraverseCase, TellsStationsFromSideshots) {
  const Ref<ITacmoMeasurement> far = Measure(atA, p2, {115.889, 235.472, 100, 1.5});
  EXPECT_EQ(parts->AddMeasurement(far.As<ISurveyObject>(), atA.As<ISurveyObject>()), S_OK);
  const Ref<ISurveyObject> row = parts.As<ISurveyObject>();
  row->put_Value(voskSurveyTraverseComputeTach, Variant(VARIANT_TRUE));
  const auto expect = [&](std::map<int32_t, std::pair<double, double>> places) {
    std::size_t count = 0;
    for (const Ref<IKVCoordinate>& coordinate : CoordinatesOf(p2)) {
      int32_t role = -1;
      const Ref<IKVComputedCoordinate> computed = coordinate.As<IKVComputedCoordinate>();
      if (!computed || FAILED(computed->get_CreationRole(&role))) continue;
      ++count;
      ASSERT_TRUE(places.contains(role));
      EXPECT_NEAR(Number(coordinate, &ISurveyCoordinate::get_Easting), places[role].first, 1e-4);
      EXPECT_NEAR(Number(coordinate, &ISurveyCoordinate::get_Northing), places[role].second, 1e-4);
    }
    EXPECT_EQ(count, places.size());
  };
  for (int i = 0; i < 3; ++i) {
    EXPECT_EQ(Compute(parts).state, voskSurveyComputationStateValid);
    expect({{0, {1229.9984, 1049.9998}}, {IdOf(far), {1230.0975, 1050.0219}}});
  }
  EXPECT_EQ(row->put_Value(voskSurveyTraverseComputeTach, Variant(VARIANT_FALSE)), S_OK);
  expect({{0, {1229.9984, 1049.9998}}});
  EXPECT_EQ(parts->RemoveSetup(at2.As<ISurveyObject>()), S_OK);
  expect({});
}

TEST_F(TraverseCase, PlacesASideshotOnceThatWasReadInBothFaces) {
  const Ref<IKVPoint> side = NewPoint(u"Side");
  for (const double hz : {29.5167, 229.5167}) {
    const Ref<ITacmoMeasurement> toSide = Measure(atA, side, {hz, 50, 100});
    EXPECT_EQ(parts->AddMeasurement(toSide.As<ISurveyObject>(), atA.As<ISurveyObject>()), S_OK);
  }
  parts.As<ISurveyObject>()->put_Value(voskSurveyTraverseComputeTach, Variant(VARIANT_TRUE));
  EXPECT_EQ(Compute(parts).state, voskSurveyComputationStateValid);
  ExpectAt(side, 1000, 1050, 0.01);
}

// Of the first station alone it was said that its known point has no position. Without a known direction the
// readings of further ones are azimuths, as some crews set the circle; who has forgotten it has to hear that.
TEST_F(TraverseCase, SaysThatItsStartHasNoKnownDirection) {
  const Ref<IPolarMeasurement> toBack = sights[0].As<IPolarMeasurement>();
  toBack->put_SlopeDistance(Variant(223.607));
  toBack->put_VAngle(Variant(100.0));
  EXPECT_EQ(sights[0].As<ISurveyObject>()->Store(), S_OK);
  const auto begin = [&](std::initializer_list<Ref<ITacmoSetup>> setups, int32_t state,
                         std::u16string_view text) {
    const Ref<ITacmoComputation> begun = NewComputation(u"Tacmo_Traverse", setups);
    PutSequence(begun, setups);
    begun.As<ISurveyObject>()->put_Value(voskSurveyTraverseComputeTach, Variant(VARIANT_TRUE));
    const Outcome outcome = Compute(begun);
    EXPECT_EQ(outcome.state, state);
    ASSERT_EQ(outcome.errors.size(), 1u);
    EXPECT_TRUE(outcome.errors[0].starts_with(text));
    if (state == voskSurveyComputationStateValid) ExpectAt(p1, 1143.1210, 1017.8840);
    UseAsKnown(begun, {back});
    const Outcome oriented = Compute(begun);
    EXPECT_EQ(oriented.state, voskSurveyComputationStateValid);
    EXPECT_TRUE(oriented.errors.empty());
    ExpectAt(p1, 1120.0133, 1080.0016);
    EXPECT_EQ(begun->RemoveSetup(atA.As<ISurveyObject>()), S_OK);
  };
  begin({atA}, voskSurveyComputationStateIncomplete, u"Station A has no direction to a known point.");
  begin({atA, NewSetup(p1, 1.5)}, voskSurveyComputationStateValid,
        u"No station has a direction to a known point, so the readings count as azimuths.");
}

// What a single sight gave so far would count beside what the legs give.
TEST_F(TraverseCase, PlacesATargetAnewThatBecomesAStation) {
  const Ref<ITacmoComputation> begun = NewComputation(u"Tacmo_Traverse", {atA, at1});
  UseAsKnown(begun, {a, back});
  PutSequence(begun, {atA, at1});
  begun.As<ISurveyObject>()->put_Value(voskSurveyTraverseComputeTach, Variant(VARIANT_TRUE));
  EXPECT_EQ(Compute(begun).state, voskSurveyComputationStateValid);
  ASSERT_EQ(CoordinatesOf(p2).size(), 1u);
  EXPECT_EQ(begun->AddSetup(at2.As<ISurveyObject>()), S_OK);
  EXPECT_EQ(begun->AddSetup(atB.As<ISurveyObject>()), S_OK);
  UseAsKnown(begun, {b, fore});
  PutSequence(begun, {atA, at1, at2, atB});
  begun.As<ISurveyObject>()->put_Value(voskSurveyTraverseComputMethod,
                                       Variant(int16_t{voskSurveyTraverseCompassAdjustement}));
  EXPECT_EQ(Compute(begun).state, voskSurveyComputationStateValid);
  ExpectAt(p2, 1229.9984, 1049.9998);
  EXPECT_EQ(CoordinatesOf(p2).size(), 1u);
  EXPECT_EQ(StateOf(begun), voskSurveyComputationStateValid);
}

// The mean of a point that it starts from would hold what it gave the point itself.
TEST_F(TraverseCase, StartsWhereOthersHavePlacedAPoint) {
  EXPECT_EQ(p1->AddCoordinate(NewCoordinate(1121, 1080, 100)), S_OK);
  Store(p1);
  EXPECT_EQ(Compute(parts).state, voskSurveyComputationStateValid);
  EXPECT_EQ(parts->RemoveSetup(atA.As<ISurveyObject>()), S_OK);
  PutSequence(parts, {at1, at2, atB});
  EXPECT_EQ(Compute(parts).state, voskSurveyComputationStateValid);
  ExpectAt(p1, 1121, 1080);
  ExpectAt(p2, 1230.4359, 1049.9125);
}

// It may be the only known point that is seen from the start.
TEST_F(TraverseCase, LeavesAKnownPointThatItPassesInItsPlace) {
  EXPECT_EQ(p2->AddCoordinate(NewCoordinate(1230, 1050, 100)), S_OK);
  Store(p2);
  const Ref<ITacmoMeasurement> ahead = Measure(atA, p2, {115.889});
  EXPECT_EQ(parts->AddMeasurement(ahead.As<ISurveyObject>(), atA.As<ISurveyObject>()), S_OK);
  EXPECT_EQ(parts->put_MeasurementActive(sights[0].As<ISurveyObject>(), VARIANT_FALSE), S_OK);
  UseAsKnown(parts, {p2});
  EXPECT_EQ(Compute(parts).state, voskSurveyComputationStateValid);
  ExpectAt(p1, 1120, 1080, 0.02);
  ExpectAt(p2, 1230, 1050);
  EXPECT_EQ(StateOf(parts), voskSurveyComputationStateValid);
  int32_t role = 0;
  EXPECT_EQ(parts.As<ITacmoComputationResults>()->get_SetupPointRole(p2.As<ISurveyPoint>(), &role), S_OK);
  EXPECT_EQ(role, voskSurveyComputationRoleFixedPoint);
}

// Another computation had placed the point, and has failed since.
void Withdraw(const Ref<IKVPoint>& point) {
  EXPECT_EQ(StationDataset::CoordinatesOf(point).at(0).As<ISurveyObject>()->Delete(), S_OK);
}

TEST_F(TraverseCase, IsOutOfDateWithoutItsStart) {
  EXPECT_EQ(Compute(parts).state, voskSurveyComputationStateValid);
  Withdraw(a);
  EXPECT_EQ(StateOf(parts), voskSurveyComputationStateOutOfDate);
}

TEST_F(TraverseCase, MayPassAKnownPointWithoutAPlace) {
  UseAsKnown(parts, {p1});
  EXPECT_EQ(Compute(parts).state, voskSurveyComputationStateValid);
  EXPECT_EQ(StateOf(parts), voskSurveyComputationStateValid);
}

TEST_F(AdjustmentCase, IsOutOfDateUntilItIsComputedWithoutALostReference) {
  EXPECT_EQ(Compute(parts).state, voskSurveyComputationStateValid);
  Withdraw(c);
  EXPECT_EQ(StateOf(parts), voskSurveyComputationStateOutOfDate);
  EXPECT_EQ(Compute(parts).state, voskSurveyComputationStateValid);
  EXPECT_EQ(StateOf(parts), voskSurveyComputationStateValid);
}

// Only its height was known, so the others are found without it.
TEST_F(AdjustmentCase, IsComputedWithoutTheLostHeightOfAStation) {
  EXPECT_EQ(parts->put_PointUsage(a.As<ISurveyObject>(), voskSurveyPointUsageFixedHeight), S_OK);
  Withdraw(a);
  EXPECT_EQ(Compute(parts).state, voskSurveyComputationStateValid);
  EXPECT_EQ(StateOf(parts), voskSurveyComputationStateValid);
}

struct Moved : StationDataset {};

// Whoever computes all asks again then.
TEST_F(Moved, PointsAreRemarkedOnAsSuchWhenOthersPlaceThem) {
  const Ref<IKVPoint> station = Known(u"S", 1000, 1000), known = Known(u"K", 1000, 1100),
                      corner = Known(u"C", 1050.02, 1000);
  const auto isOnPoint = [&](double length) {
    const Ref<ITacmoSetup> setup = NewSetup(station);
    Measure(setup, known, {0});
    Measure(setup, corner, {100, length, 100});
    const Ref<ITacmoComputation> parts = NewComputation(u"Tacmo_Tacheometry", {setup});
    UseAsKnown(parts, {known});
    EXPECT_EQ(Compute(parts).state, voskSurveyComputationStateValid);
    voskSurveyComputationStateFlag state{};
    Ref<IErrorInfo> remark;
    GUID about;
    EXPECT_EQ(parts.As<IComputation>()->Compute(nullptr, &state), S_FALSE);
    EXPECT_EQ(com::GetErrorInfo(&remark), S_OK);
    return SUCCEEDED(remark->GetGUID(&about)) && about == ISurveyPoint::iid;
  };
  EXPECT_FALSE(isOnPoint(50)) << "its other coordinate was given";
  EXPECT_TRUE(isOnPoint(50.3));
}

// Each has a project of its own.
TEST_F(Moved, PointsOfAnotherEpochAreNot) {
  const Ref<IKVPoint> station = NewPoint(u"S"), known = NewPoint(u"K"), pier = NewPoint(u"Pier");
  for (const auto& [epoch, length] : {std::pair(survey, 50.), {NewSurvey(u"Winter"), 50.3}}) {
    survey = epoch;
    EXPECT_EQ(station->AddCoordinate(NewCoordinate(1000, 1000)), S_OK);
    EXPECT_EQ(known->AddCoordinate(NewCoordinate(1000, 1100)), S_OK);
    Store(station);
    Store(known);
    const Ref<ITacmoSetup> setup = NewSetup(station);
    Measure(setup, known, {0});
    Measure(setup, pier, {100, length, 100});
    const Ref<ITacmoComputation> parts = NewComputation(u"Tacmo_Tacheometry", {setup});
    UseAsKnown(parts, {known});
    EXPECT_EQ(Compute(parts).errors, std::vector<std::u16string>());
    ExpectAt(pier, 1000 + length, 1000);
  }
}

struct Incomplete : StationDataset {};

TEST_F(Incomplete, SaysWhatIsMissing) {
  const Ref<ITacmoSetup> setup = NewSetup(NewPoint(u"Lost"));
  const Ref<ITacmoComputation> parts = NewComputation(u"Tacmo_Traverse", {});
  const auto expect = [&](const char16_t* reason) {
    const Outcome outcome = Compute(parts);
    EXPECT_EQ(outcome.state, voskSurveyComputationStateIncomplete);
    EXPECT_EQ(outcome.errors, std::vector<std::u16string>{reason});
  };
  expect(u"There is no setup to compute from.");
  EXPECT_EQ(parts->AddSetup(setup.As<ISurveyObject>()), S_OK);
  expect(u"The order of the setups isn't known: put them in order again.");
  PutSequence(parts, {setup});
  expect(u"Station Lost has no position.");
}

// A setup point alone stores nothing yet.
TEST_F(Incomplete, SaysThatANewComputationHasNoSetup) {
  Ref<IComputation> computation;
  Ref<IErrorInfo> error;
  voskSurveyComputationStateFlag state{};
  EXPECT_EQ(Class<IComputationClass>(u"Tacmo_Tacheometry")->NewComputation(survey, computation.Out()), S_OK);
  EXPECT_EQ(computation->Compute(nullptr, &state), E_FAIL);
  com::GetErrorInfo(&error);
  EXPECT_EQ(common::DescribeErrorInfo(error), u"There is no setup to compute from.");
}

TEST_F(Incomplete, SaysHowKnownPointsAreChosen) {
  const Ref<ITacmoSetup> setup = NewSetup(Known(u"S", 1000, 1000, 100));
  const Ref<IKVPoint> known = Known(u"K", 1000, 1100);
  Measure(setup, known, {350, 100, 100});
  const Ref<ITacmoComputation> parts = NewComputation(u"Tacmo_Tacheometry", {setup});
  EXPECT_EQ(Compute(parts).errors,
            std::vector<std::u16string>{u"Station S has no direction to a known point. Tick known points "
                                        u"in the column 'Orientation'."});
  UseAsKnown(parts, {known});
  EXPECT_EQ(Compute(parts).state, voskSurveyComputationStateValid);
}

// A colleague has moved the setup, or nobody has copied its coordinate.
TEST_F(Incomplete, SaysThatAStationIsKnownElsewhere) {
  const Ref<ISurvey> others = NewSurvey(u"Others");
  const Ref<IKVPoint> station = NewPoint(u"S", others);
  EXPECT_EQ(station->AddCoordinate(NewCoordinate(1000, 1000, 100, others)), S_OK);
  Store(station);
  EXPECT_EQ(
      Compute(NewComputation(u"Tacmo_Tacheometry", {NewSetup(station)})).errors,
      std::vector<std::u16string>{u"Station S has no position. S has a coordinate in another project only: "
                                  u"choose it once more to copy that."});
}

TEST_F(TacheometryCase, SaysThatATargetIsKnownElsewhere) {
  const Ref<ISurvey> others = NewSurvey(u"Others");
  const Ref<IKVPoint> target = NewPoint(u"U", others);
  EXPECT_EQ(target->AddCoordinate(NewCoordinate(1000, 900, {}, others)), S_OK);
  Store(target);
  Measure(setup, target, {150});
  const Ref<ITacmoComputation> again = NewComputation(u"Tacmo_Tacheometry", {setup});
  UseAsKnown(again, {k1, k2, target});
  const Outcome outcome = Compute(again);
  EXPECT_EQ(outcome.state, voskSurveyComputationStateValid);
  EXPECT_EQ(outcome.errors,
            std::vector<std::u16string>{u"U has a coordinate in another project only: tick it anew in the "
                                        u"column 'Orientation' to copy that."});
}

// ---- adjustment

TEST_F(AdjustmentCase, FindsTheWrongDistance) {
  EXPECT_EQ(Compute(parts).state, voskSurveyComputationStateValid);
  ExpectAt(p, 1250, 1350, 1e-3);
  ExpectAt(q, 1500, 1450, 1e-3);
  EXPECT_EQ(CoordinatesOf(p).size(), 1u);
  EXPECT_EQ(parts->RefreshData(), S_OK);
  EXPECT_EQ(StateOf(parts), voskSurveyComputationStateValid);
  Variant redundancy;
  EXPECT_EQ(parts.As<IAdjustmentStatisticsResults>()->get_Redundancy(&redundancy), S_OK);
  EXPECT_EQ(redundancy.lVal, 29);

  EXPECT_EQ(p->put_Name(String(u"P%s").get()), S_OK);
  const Ref<ISurveyObject> wrong = sights[4].As<ISurveyObject>();
  sights[4].As<IPolarMeasurement>()->put_SlopeDistance(Variant(430.2413));
  ASSERT_EQ(wrong->Store(), S_OK);
  const Outcome outcome = Compute(parts);
  EXPECT_EQ(outcome.state, voskSurveyComputationStateIncorrect);
  const std::set<std::u16string> errors(outcome.errors.begin(), outcome.errors.end());
  EXPECT_TRUE(errors.contains(u"Computation, 4 most suspicious Measurements detected."));
  EXPECT_TRUE(errors.contains(u"Measurement to P%s, WTest is out of limits."));
  EXPECT_EQ(CoordinatesOf(p).size() + CoordinatesOf(q).size(), 0u);

  EXPECT_EQ(parts->put_MeasurementActive(wrong, VARIANT_FALSE), S_OK);
  EXPECT_EQ(Compute(parts).state, voskSurveyComputationStateValid);
  ExpectAt(p, 1250, 1350, 1e-3);
}

// Its stations may well have coordinates.
TEST_F(AdjustmentCase, SaysWhereKnownPointsAreEntered) {
  const Ref<ITacmoComputation> network = NewComputation(u"Tacmo_Adjustment", {atA, atB, atP, atQ});
  PutSequence(network, {atA, atB, atP, atQ});
  const Outcome outcome = Compute(network);
  EXPECT_EQ(outcome.state, voskSurveyComputationStateIncomplete);
  ASSERT_EQ(outcome.errors.size(), 1u);
  EXPECT_TRUE(outcome.errors[0].ends_with(u" Enter known points on the page 'Reference Points'."));
}

// As instruments store the direction in which a station was oriented.
TEST_F(AdjustmentCase, KeepsItsHeightsBesideDirectionsAlone) {
  const Ref<IKVPoint> spire = NewPoint(u"Spire");
  const auto height = [&](const Ref<ITacmoComputation>& network) {
    UseAsKnown(network, {a, b, c});
    PutSequence(network, {atA, atB, atP, atQ});
    const Outcome outcome = Compute(network);
    EXPECT_EQ(outcome.state, voskSurveyComputationStateValid);
    EXPECT_EQ(CoordinatesOf(p).size(), 1u);
    Variant value;
    EXPECT_EQ(CoordinatesOf(p)[0]->get_Height(&value), S_OK);
    EXPECT_EQ(network.As<ISurveyObject>()->Delete(), S_OK);
    return std::pair(value.vt == VT_R8 ? value.dblVal : 0,
                     outcome.errors.empty() ? std::u16string() : outcome.errors[0]);
  };
  const auto [before, none] = height(parts);
  EXPECT_GT(before, 500);
  EXPECT_EQ(none, u"");
  Measure(atA, b, {59.4863});
  Measure(atP, a, {162.4863});
  const auto [beside, told] = height(NewComputation(u"Tacmo_Adjustment", {atA, atB, atP, atQ}));
  EXPECT_NEAR(beside, before, 1e-3);
  EXPECT_EQ(told, u"");
  // A target to which nothing else leads has no height itself, and that is told.
  Measure(atA, spire, {100});
  Measure(atB, spire, {0});
  const auto [without, reason] = height(NewComputation(u"Tacmo_Adjustment", {atA, atB, atP, atQ}));
  EXPECT_NEAR(without, before, 1e-3);
  EXPECT_TRUE(reason.starts_with(u"Heights are missing: the measurement from A to Spire "));
}

// It would change nothing.
TEST_F(AdjustmentCase, AsksForNoInstrumentHeightWhereOnlyDirectionsWereTaken) {
  const Ref<IKVPoint> spire = NewPoint(u"Spire");
  const Ref<ITacmoSetup> atC = NewSetup(c);
  Measure(atC, a, {0});
  Measure(atC, spire, {340});
  Measure(atA, spire, {100});
  const Ref<ITacmoComputation> network = NewComputation(u"Tacmo_Adjustment", {atC, atA, atB, atP});
  UseAsKnown(network, {a, b, c});
  PutSequence(network, {atC, atA, atB, atP});
  const Outcome outcome = Compute(network);
  ASSERT_EQ(outcome.errors.size(), 1u);
  EXPECT_TRUE(outcome.errors[0].starts_with(u"Heights are missing: the measurement from C to Spire "));
}

TEST_F(AdjustmentCase, IsBegunWithoutStations) {
  EXPECT_EQ(Compute(NewComputation(u"Tacmo_Adjustment", {})).state, voskSurveyComputationStateIncomplete);
}

TEST_F(AdjustmentCase, TellsNoFiguresOfAnEarlierCompute) {
  const auto statistics = parts.As<IAdjustmentStatisticsResults>();
  Variant test;
  int32_t rejected = 0;
  EXPECT_EQ(Compute(parts).state, voskSurveyComputationStateValid);
  EXPECT_EQ(statistics->get_ModelTestValue(test.Out()), S_OK);
  EXPECT_EQ(test.vt, VT_R8);
  EXPECT_EQ(parts->RemoveSetup(atQ.As<ISurveyObject>()), S_OK);
  EXPECT_EQ(CoordinatesOf(q).size(), 1u) << "others see it";
  for (const auto& setup : {atA, atB, atP}) EXPECT_EQ(parts->RemoveSetup(setup.As<ISurveyObject>()), S_OK);
  EXPECT_EQ(Compute(parts).state, voskSurveyComputationStateIncomplete);
  EXPECT_EQ(statistics->get_ModelTestValue(test.Out()), S_OK);
  EXPECT_EQ(test.vt, VT_EMPTY);
  EXPECT_EQ(statistics->get_NumRejectedMeasurements(&rejected), E_FAIL);
}

TEST_F(TacheometryCase, KeepsItsResultsApartFromOthers) {
  EXPECT_EQ(Compute(parts).state, voskSurveyComputationStateValid);
  const Ref<ITacmoComputation> network = NewComputation(u"Tacmo_Adjustment", {setup});
  UseAsKnown(network, {s, k1, k2});
  PutSequence(network, {setup});
  Compute(network);
  ExpectResiduals();
}

}  // namespace

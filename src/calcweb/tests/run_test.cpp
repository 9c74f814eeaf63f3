/*
 * Tests runs of all computations, of selected ones, and of one alone, with its parents or with its
 * dependents. A test builds a small net in which computations place points from others, changes a
 * coordinate or a length, runs, and compares positions, undo steps and the text of the log. Most
 * legs lead 100 m east from A at (1000, 2000), so expected eastings can simply be added up.
 * ImpatientUser stands between a run and the network to cancel or disturb it at a known
 * computation. The shared fixture uses a server workspace, where another user can hold a project.
 */
#include "calcweb/runs/computation_run.h"

#include <functional>

#include "calcweb/testing/network_test.h"
#include "com/stream.h"
#include "common/packages/computation_settings.h"
#include "fieldpages/testing/survey_database.h"
#include "fieldstore/internal.h"
#include "fieldstore/testing/full_disk.h"
#include "idl/host_edit_transaction.h"

namespace calcweb {
namespace {

// The network as a run sees it, with a user who gives up after so many computations.
class ImpatientUser final : public com::Object<ImpatientUser, IComputationNetworkAnalyst> {
 public:
  // A patience of n sets the flag at the n-th computation that is logged. With 0 the count goes
  // from -1 downwards and doesn't meet zero, so such a user doesn't give up; tests use this when
  // only `meanwhile` matters.
  HRESULT FinalConstruct(IComputationNetworkAnalyst* network, int patience) {
    network_ = network;
    patience_ = patience;
    return S_OK;
  }
  // Runs are given a pointer to this, so the object has to live as long as the run.
  VARIANT_BOOL cancel = VARIANT_FALSE;
  std::function<void()> meanwhile;  // something happens before a result is stored

  // The count goes down before the line is logged, so the flag is already set when the run comes
  // back from the call. `meanwhile` comes after the logging: what it breaks shows in the result,
  // not in the line of this computation.
  HRESULT AddComputationInfo(IComputationInfo* info, voskSurveyComputationInfoStateType state) override {
    Wait();
    const HRESULT result = network_->AddComputationInfo(info, state);
    if (meanwhile) meanwhile();
    return result;
  }
  HRESULT get_NetworkSurvey(ISurvey** survey) override { return network_->get_NetworkSurvey(survey); }
  HRESULT putref_NetworkSurvey(ISurvey* survey) override { return network_->putref_NetworkSurvey(survey); }
  HRESULT Open() override { return network_->Open(); }
  HRESULT Close() override { return network_->Close(); }
  HRESULT ExecuteCommand(IComputationCommand* command) override { return network_->ExecuteCommand(command); }
  HRESULT Clear() override { return network_->Clear(); }
  HRESULT AddInfo(BSTR text, VARIANT_BOOL finished) override { return network_->AddInfo(text, finished); }
  // Counts as well, so patience covers computations logged either way. The other calls are passed
  // on without counting.
  HRESULT AddComputation(IComputation* computation, voskSurveyComputationStateFlag state) override {
    Wait();
    return network_->AddComputation(computation, state);
  }
  HRESULT SetComputationCycles(IEnumComputationCycle* cycles) override {
    return network_->SetComputationCycles(cycles);
  }
  HRESULT get_Selection(IResultSetDef** selection) override { return network_->get_Selection(selection); }
  HRESULT get_HasSelection(VARIANT_BOOL* has) override { return network_->get_HasSelection(has); }
  HRESULT get_DependentObjectsOnly(VARIANT_BOOL* only) override {
    return network_->get_DependentObjectsOnly(only);
  }
  HRESULT put_DependentObjectsOnly(VARIANT_BOOL only) override {
    return network_->put_DependentObjectsOnly(only);
  }
  HRESULT ComputeDependent(voskSurveyComputationInfoStateType state, VARIANT_BOOL* compute) override {
    return network_->ComputeDependent(state, compute);
  }
  HRESULT SetComputeDependent(voskSurveyComputationInfoStateType state, VARIANT_BOOL compute) override {
    return network_->SetComputeDependent(state, compute);
  }

 private:
  void Wait() {
    if (--patience_ == 0) cancel = VARIANT_TRUE;
  }

  Ref<IComputationNetworkAnalyst> network_;
  int patience_ = 0;
};

struct RunTest : NetworkTest {
  RunTest() {
    StartEditing();
    driver.Idle();
  }
  // A new run for each call, with the log's own cancel flag.
  ComputationRun Start() { return ComputationRun(editor, network, benchwise().log().cancel()); }
  // A point counts as placed when it has a current coordinate; points made without an easting have
  // none until they are computed.
  bool IsPlaced(const Ref<IKVPoint>& point) { return static_cast<bool>(CurrentOf(point)); }
  // Each leg 100 m to the east.
  Ref<ICOGOTraverse> Lead(const Ref<IKVPoint>& from, const std::vector<Ref<IKVPoint>>& to) {
    // The last point of `to` becomes the end point, so the list must not be empty. Each leg is
    // computed and stored before the next one is made, and the traverse itself is stored last, but
    // it is left to a run to compute it as a whole.
    const auto traverse = NewComputation<ICOGOTraverse>(u"COGO_Traverse");
    Ref<ICOGOTraverseMeasurementSequence> legs;
    EXPECT_EQ(traverse->put_TraverseType(voskSurveyCOGOTraverseTypeBearing), S_OK);
    EXPECT_EQ(traverse->put_AdjustmentMethod(voskSurveyCOGOTraverseAdjustNone), S_OK);
    EXPECT_EQ(traverse->put_StartPoint(from.As<ISurveyPoint>()), S_OK);
    EXPECT_EQ(traverse->put_EndPoint(to.back().As<ISurveyPoint>()), S_OK);
    EXPECT_EQ(traverse->get_MeasSequence(legs.Out()), S_OK);
    for (const Ref<IKVPoint>& next : to) {
      Ref<ICOGOTraverseMeasurement> leg;
      EXPECT_EQ(legs->NewMeasurement(-1, leg.Out()), S_OK);
      EXPECT_EQ(leg->put_ToPoint(next.As<ISurveyPoint>()), S_OK);
      EXPECT_EQ(leg->put_MeasurementType(voskSurveyCOGOTraverseMeasTypeTraverse), S_OK);
      EXPECT_EQ(leg->put_RefDirectionType(voskSurveyCOGOTraverseRefDirTypeST), S_OK);
      EXPECT_EQ(
          leg->SetMeasurement1(voskSurveyCOGOTraverseCurveTypeDI, Measure(nullptr, nullptr, kNone, 100)),
          S_OK);
      // A quarter turn from the reference direction, which makes the leg lead east.
      EXPECT_EQ(leg->put_RefAngle(Variant(std::numbers::pi / 2)), S_OK);
      EXPECT_EQ(leg->Compute(), S_OK);
      EXPECT_EQ(leg->Store(nullptr), S_OK);
    }
    EXPECT_EQ(traverse.As<ISurveyObject>()->Store(), S_OK);
    return traverse;
  }

  // D lies 50 m behind A on the line to `end`.
  Ref<ICOGOSimpleMeas> Station(const Ref<IHostPolyline>& line, const Ref<IKVPoint>& end) {
    const auto stations = NewComputation<ICOGOStationAndOffset>(u"COGO_StationOffset");
    // Returned so that a test can change the length later and see D move along the line.
    const auto distance = Measure(nullptr, nullptr, kNone, 50);
    EXPECT_EQ(stations->put_FromPoint(a.As<ISurveyPoint>()), S_OK);
    EXPECT_EQ(stations->put_ToPoint(end.As<ISurveyPoint>()), S_OK);
    EXPECT_EQ(stations->put_StationingLine(line), S_OK);
    EXPECT_EQ(stations->put_Type(voskSurveyCOGOStationAndOffsetFixedDist), S_OK);
    EXPECT_EQ(stations->AddSegment(-1, voskSurveyCOGOStationAndOffestSegmentDist,
                                   Variant(distance.As<IUnknown>().get()), Variant(), d.As<ISurveyPoint>()),
              S_OK);
    EXPECT_EQ(stations.As<ISurveyObject>()->Store(), S_OK);
    return distance;
  }

  // Only A has a place from the start. The IDs follow the order of creation: A is 1 and D is 4.
  Ref<IKVPoint> a = NewPoint(u"A", 1000, 2000), b = NewPoint(u"B"), c = NewPoint(u"C"), d = NewPoint(u"D");
};

// The head of each run over several computations. The number in brackets after a task appears when
// it is finished; the empty line separates the tasks from the results.
constexpr char kTasks[] =
    "Initialize database tables. [6]\nFilter relevant data from database. [6]\n"
    "Prepare relevant computations. [6]\nCreate list of computations. [6]\n\n";

TEST_F(RunTest, AllAreComputedInTheirOrder) {
  // Created backwards, so that the order of IDs is the reverse of the one needed: 3 places B, 2
  // places C from it, and 1 places D. The log has to show 3, 2, 1.
  Place(c, d);
  Place(b, c);
  Place(a, b);
  for (Ref<IKVPoint>* point : {&b, &c, &d}) point->Reset();  // only the run holds them
  Click(CLSID_ComputeAllCmd);
  EXPECT_EQ(Lines(), "-------- START Compute All 'Demo - Roads' --------\n" + std::string(kTasks) +
                         "Dir-Dist 3: Computed Successfully [1]\nDir-Dist 2: Computed Successfully [1]\n"
                         "Dir-Dist 1: Computed Successfully [1]\n"
                         "-------- FINISH Compute All 'Demo - Roads' --------\n");
  Ref<ISurveyObject> last;
  // The points were released above, so D is read from the table anew by its ID. Three legs of 100
  // m give 1000 + 300.
  ASSERT_EQ(Class<ISurveyClass>(u"Point")->GetSurveyObject(4, last.Out()), S_OK);
  ExpectAt(last.As<IKVPoint>(), 1300, 2000);
  // The whole run is a single step to undo, however many results it has stored.
  EXPECT_EQ(Steps(), u"Compute All|");
  Click(CLSID_ComputeAllCmd);
  // Nothing has changed since the first run, so each computation is looked at but none is
  // computed.
  EXPECT_EQ(Lines(), "-------- START Compute All 'Demo - Roads' --------\n" + std::string(kTasks) +
                         "Dir-Dist 3: Up-to-date (not computed)\nDir-Dist 2: Up-to-date (not computed)\n"
                         "Dir-Dist 1: Up-to-date (not computed)\n"
                         "-------- FINISH Compute All 'Demo - Roads' --------\n");
}

// It had a place of its own there, and nobody computed it.
TEST_F(RunTest, WhatStartsAtTheEndOfATraverseFollowsIt) {
  // B has a coordinate of its own, half a metre from where the traverse ends. That one is current,
  // so C follows it to 1100.5 + 100, not the traverse's 1100.
  EXPECT_EQ(b->AddCoordinate(NewCoordinate(1100.5, 2000)), S_OK);
  Store(b);
  const auto traverse = Lead(a, {b});
  Place(b, c);
  EXPECT_EQ(Start().All(), S_OK);
  ExpectAt(c, 1200.5, 2000);

  EXPECT_EQ(b->DeleteCoordinate(CurrentOf(b)), S_OK);
  Store(b);
  EXPECT_EQ(Start().All(), S_OK);
  // With its own coordinate gone, B falls back to the end of the traverse, and C has to move with
  // it although neither the traverse nor C's leg was edited.
  ExpectAt(b, 1100, 2000);
  ExpectAt(c, 1200, 2000);
  EXPECT_EQ(Start().All(), S_OK);
  // The search is for a capital C, which only a computed line has; "Up-to-date (not computed)"
  // doesn't match.
  EXPECT_EQ(Lines().find("Computed"), std::string::npos) << Lines();

  EXPECT_EQ(b->AddCoordinate(NewCoordinate(1100.5, 2000)), S_OK);
  Store(b);
  EXPECT_EQ(Start().All(), S_OK);
  ExpectAt(c, 1200.5, 2000);
  EXPECT_EQ(b->DeleteCoordinate(CurrentOf(b)), S_OK);
  Store(b);
  // The same change again, now found from the traverse. C's leg doesn't read the traverse
  // directly, only the point at its end, and still belongs to its dependents.
  EXPECT_EQ(Start().Dependents(traverse.As<IComputation>()), S_OK);
  ExpectAt(c, 1200, 2000);
}

// Its end was corrected, and nobody looks at its form.
TEST_F(RunTest, ATraverseTellsThatItExceedsItsLimits) {
  constexpr char kBeyond[] = " Computed Successfully [1]\nThe closure exceeds its limits.";
  EXPECT_EQ(b->AddCoordinate(NewCoordinate(1100.05, 2000)), S_OK);
  Store(b);
  const auto traverse = Lead(a, {b});
  EXPECT_EQ(traverse->put_MisclosureLimit(Variant(0.1)), S_OK);
  EXPECT_EQ(traverse.As<ISurveyObject>()->Store(), S_OK);
  // The traverse ends at 1100. The first easting is 0.05 m off, within the limit of 0.1; the
  // second is 2 m off. The computation succeeds both times, and only the second has the remark
  // below it.
  for (const double easting : {1100.05, 1102.}) {
    EXPECT_EQ(CurrentOf(b)->put_Easting(Variant(easting)), S_OK);
    EXPECT_EQ(CurrentOf(b).As<ISurveyObject>()->Store(), S_OK);
    EXPECT_EQ(Start().All(), S_OK);
    EXPECT_EQ(Lines().find(kBeyond) != std::string::npos, easting > 1101) << Lines();
  }
}

// Its coordinate has no accuracy, so that the construction's counts alone.
TEST_F(RunTest, AConstructionTellsThatItMovesAKnownPoint) {
  const auto from = CurrentOf(a), known = NewCoordinate(1100, 2000);
  // Only the coordinate of A gets values for its accuracy. What is built from it can be weighed,
  // while the known coordinate of B can't.
  for (const auto put : {&IKVCoordinate::put_M0, &IKVCoordinate::put_Qxx, &IKVCoordinate::put_Qyy})
    EXPECT_EQ((from.get()->*put)(Variant(0.01)), S_OK);
  EXPECT_EQ(b->AddCoordinate(known), S_OK);
  Store(b);
  Place(a, b);
  // Stores the new easting, runs everything and returns the log, so that each check below is a
  // single change with its outcome.
  const auto correct = [&](const Ref<IKVCoordinate>& coordinate, double easting) {
    EXPECT_EQ(coordinate->put_Easting(Variant(easting)), S_OK);
    EXPECT_EQ(coordinate.As<ISurveyObject>()->Store(), S_OK);
    EXPECT_EQ(Start().All(), S_OK);
    return Lines();
  };
  const std::string told = " Computed Successfully [1]\nB has another coordinate, too, ";
  EXPECT_EQ(correct(from, 1000).find(told), std::string::npos) << Lines();
  // A at 1003 places B at 1103, while the known coordinate stays at 1100: 3 m. Moving that to 1101
  // leaves 2 m, and B remains at 1103, as the known one has no part in its place.
  EXPECT_NE(correct(from, 1003).find(told + "3.000 m from this result, "), std::string::npos) << Lines();
  EXPECT_NE(correct(known, 1101).find(told + "2.000 m from"), std::string::npos) << Lines();
  ExpectAt(b, 1103, 2000);
  EXPECT_EQ(Start().All(), S_OK);
  EXPECT_EQ(Lines().find("Computed"), std::string::npos) << Lines();
}

// The way round closes on it. It follows the same point, some steps later.
TEST_F(RunTest, AnotherCoordinateIsToldOnceItIsComputedToo) {
  // D is reached directly and by way of B and C, both ending at 1300, so at first there is nothing
  // to tell.
  Place(a, d, 300);
  Lead(a, {b});
  Place(b, c);
  Place(c, d);
  EXPECT_EQ(Start().All(), S_OK);
  EXPECT_EQ(CurrentOf(a)->put_Easting(Variant(1003.)), S_OK);
  EXPECT_EQ(CurrentOf(a).As<ISurveyObject>()->Store(), S_OK);
  EXPECT_EQ(Start().All(), S_OK);
  // A has moved by 3 m. The direct leg comes first and puts D at 1303 while the coordinate from
  // the way round is still 1300. A comparison made at that moment would tell of 3 m that are gone
  // at the end of the run, so it has to wait until the other coordinate has been computed.
  EXPECT_EQ(Lines().find("another coordinate"), std::string::npos) << Lines();
  ExpectAt(d, 1303, 2000);
  // A third way to D, 303 m from A at 1003, ends at 1306. This difference of 3 m from the others
  // is real and remains.
  Place(a, d, 303);
  EXPECT_EQ(Start().All(), S_OK);
  EXPECT_NE(Lines().find("D has another coordinate, too, 3.000 m"), std::string::npos) << Lines();
}

// Somebody has typed another length, or taken one corner for another.
TEST_F(RunTest, PointsBetweenTwoPlacesAreToldUntilOneIsLeftOut) {
  // The traverse puts B at 1100, the single leg of 103 m at 1103.
  Lead(a, {b, c});
  Place(a, b, 103);
  const auto expectTold = [&](bool expected) {
    EXPECT_EQ(Start().All(), S_OK);
    const std::string lines = Lines();
    EXPECT_EQ(lines.find("\nB has another coordinate, too, 3.000 m from this") != lines.npos, expected)
        << lines;
  };
  expectTold(true);
  const std::u16string steps = Steps();
  // The second run computes nothing, yet the difference is still there and is told again. Since no
  // result is stored, no step to undo may be added either.
  expectTold(true);
  EXPECT_EQ(Steps(), steps) << "nothing to undo";
  Ref<IEnumSurveyObject> coordinates;
  Ref<ISurveyObject> one;
  // Goes on to the first coordinate that comes from a computation. At the end of the list `one`
  // has to be checked, since the loop also stops when there was none.
  b.As<ISurveyObject>()->get_RelObjects(voskSurveySOCoordinate, voskSurveyAllRoles, coordinates.Out());
  while (coordinates->Next(one.Out()) == S_OK && !one.As<IKVComputedCoordinate>()) continue;
  ASSERT_TRUE(one);
  EXPECT_EQ(one.As<IKVComputedCoordinate>()->put_IncludeInMean(VARIANT_FALSE), S_OK);
  EXPECT_EQ(one->Store(), S_OK);
  Store(b);
  expectTold(false);
}

// It has two remarks.
TEST_F(RunTest, ATraverseBeyondItsLimitsWaitsForItsPoints) {
  // The traverse ends at E, which has a place of its own at 1200, and passes through B, which is
  // also reached by way of C with 50 + 50 m.
  const auto traverse = Lead(a, {b, NewPoint(u"E", 1200, 2000)});
  EXPECT_EQ(traverse->put_MisclosureLimit(Variant(0.1)), S_OK);
  EXPECT_EQ(traverse.As<ISurveyObject>()->Store(), S_OK);
  Place(a, c, 50);
  Place(c, b, 50);
  EXPECT_EQ(Start().All(), S_OK);
  EXPECT_EQ(CurrentOf(a)->put_Easting(Variant(1003.)), S_OK);
  EXPECT_EQ(CurrentOf(a).As<ISurveyObject>()->Store(), S_OK);
  EXPECT_EQ(Start().All(), S_OK);
  // A moves by 3 m, so the traverse now ends at 1203, 3 m from E and beyond its limit of 0.1. B
  // comes to 1103 on both ways, so that there is no second remark, although the way by C is
  // computed later. One remark must not be lost or told too early because of the other.
  ExpectAt(b, 1103, 2000);
  EXPECT_NE(Lines().find("exceeds its limits"), std::string::npos) << Lines();
  EXPECT_EQ(Lines().find("another coordinate"), std::string::npos) << Lines();
}

TEST_F(RunTest, StationsWaitForTheCornersOfTheirLine) {
  const Ref<IKVPoint> end = NewPoint(u"E", 1100, 2100);
  const auto line = New<IHostPolyline>(CLSID_HostPolyline);
  // The line goes from A's place east to the corner at (1100, 2000), where B will lie, and north
  // to E.
  for (const auto& [x, y] : {std::pair(1000, 2000), {1100, 2000}, {1100, 2100}}) {
    const auto corner = New<IHostPoint>(CLSID_HostPoint);
    EXPECT_EQ(corner->PutCoords(x, y), S_OK);
    EXPECT_EQ(line.As<IHostPointCollection>()->AddPoint(corner), S_OK);
  }
  Link(line, 1, b);
  // Created before the computations that place B, so going by IDs alone would compute the station
  // while B still lies at its old place.
  const auto toStation = Station(line, end);
  Ref<ICOGOSimpleMeas> toCorner;
  Place(a, c, 50);
  EXPECT_EQ(Place(c, b, 50)->get_DirectionDistance(toCorner.Out()), S_OK);
  // Moves both ends of the line by the same amount and runs. B follows by way of C, so the corner
  // moves just as far and the shape stays; D lies at 1000 + 50 + `by`.
  const auto move = [&](double by) {
    for (const auto& [point, easting] : {std::pair(a, 1000.), {end, 1100.}}) {
      EXPECT_EQ(CurrentOf(point)->put_Easting(Variant(easting + by)), S_OK);
      EXPECT_EQ(CurrentOf(point).As<ISurveyObject>()->Store(), S_OK);
    }
    EXPECT_EQ(Start().All(), S_OK);
    ExpectAt(d, 1050 + by, 2000);
  };
  const auto correct = [](const Ref<ICOGOSimpleMeas>& measured, double length) {
    EXPECT_EQ(measured->put_Distance(Variant(length)), S_OK);
    EXPECT_EQ(measured.As<ISurveyObject>()->Store(), S_OK);
  };
  const std::string told = " Computed Successfully [1]\nThis line no longer leads through B.";
  move(0);
  move(3);
  // All three corners have moved by 3 m. The remark would appear here if the station were compared
  // with B before B was computed.
  EXPECT_EQ(Lines().find("leads through"), std::string::npos) << Lines();
  // With 54 instead of 50 m, B goes to 1104 and no longer lies at the corner of the stored line.
  correct(toCorner, 54);
  move(0);
  EXPECT_NE(Lines().find(told), std::string::npos) << Lines();
  EXPECT_EQ(Start().All(), S_OK);
  EXPECT_NE(Lines().find(told), std::string::npos) << "until the line is picked again\n" << Lines();

  correct(toCorner, 50);
  EXPECT_EQ(Start().All(), S_OK);
  // Now the station has been changed as well, so it would be computed even if B hadn't moved. It
  // still has to wait for B, or it would miss that the line has left it. D follows the new length:
  // 1000 + 40.
  correct(toCorner, 54);
  correct(toStation, 40);
  EXPECT_EQ(Start().All(), S_OK);
  ExpectAt(d, 1040, 2000);
  EXPECT_NE(Lines().find(told), std::string::npos) << "has its own reason to be computed\n" << Lines();
}

TEST_F(RunTest, StationsOnAnArcWaitForThePointThatItGoesThrough) {
  const auto line = New<IHostPolyline>(CLSID_HostPolyline);
  const auto arc = New<IHostCircularArc>(CLSID_HostCircularArc);
  // The middle one of the three points, (1100, 2000), lies on the arc but is no end of the
  // segment. B is linked to it and must be compared with the arc all the same.
  EXPECT_EQ(arc.As<IHostCircularArcConstruction>()->ConstructThreePoints(
                geodb::testing::NewPoint(1000, 2000), geodb::testing::NewPoint(1100, 2000),
                geodb::testing::NewPoint(1100, 2100)),
            S_OK);
  EXPECT_EQ(line.As<IHostCurve>()->AddSegment(arc), S_OK);
  Link(line, 2, b);
  Station(line, NewPoint(u"E", 1100, 2100));
  // C is 50 m from A and B 54 m from C, so B comes to 1104, 4 m from where the arc goes through.
  // This leg is created before the one that places C, and both after the station.
  Place(c, b, 54);
  Place(a, c, 50);
  EXPECT_EQ(Start().All(), S_OK);
  EXPECT_NE(Lines().find("This line no longer leads through B."), std::string::npos) << Lines();
}

// Also where nothing has to be computed: the copies of their coordinates are as they were.
TEST_F(RunTest, KnownPointsThatWereCorrectedInTheirProjectAreTold) {
  const Ref<ISurvey> control = NewSurvey(u"Control");
  const Ref<IKVPoint> corner = NewPoint(u"Corner", control), gate = NewPoint(u"Gate", control);
  for (const auto& point : {corner, gate}) {
    // Each point has its original coordinate in "Control" and a copy in "Roads", at first in the
    // same place. The computations of "Roads" use the copy, so a later correction of the original
    // doesn't reach them by itself.
    EXPECT_EQ(point->AddCoordinate(NewCoordinate(1000, 2000, {}, control)), S_OK);
    EXPECT_EQ(point->AddCoordinate(NewCoordinate(1000, 2000)), S_OK);
    Store(point);
  }
  const auto computation = Place(corner, b).As<IComputation>();
  const auto other = Place(gate, c).As<IComputation>();
  const auto correct = [&](const Ref<IKVPoint>& point, double easting) {
    const Ref<IKVCoordinate> original = CurrentOf(point, control);
    EXPECT_EQ(original->put_Easting(Variant(easting)), S_OK);
    EXPECT_EQ(original.As<ISurveyObject>()->Store(), S_OK);
    EXPECT_EQ(Start().All(), S_OK);
  };
  const std::string its = "Corner lies 0.003 m from where \"Control\" has it.";
  const std::string advice =
      "Correct such points under \"Roads\" in the Coordinate Manager; \"no\" there in \"UseForGis\" keeps "
      "them.";
  const std::string told = its + "\nGate lies 0.350 m from where \"Control\" has it.\n" + advice + '\n';
  // 0.9 mm is less than the last of three decimals, so it counts as rounding and isn't told, while
  // the 3 mm below are.
  correct(corner, 1000.0009);
  EXPECT_EQ(Lines().find("Control"), std::string::npos) << "three decimals were typed\n" << Lines();
  correct(corner, 1000.003);
  correct(gate, 1000.35);
  EXPECT_NE(Lines().find(told), std::string::npos) << Lines();
  // Two of the three computations start at "Corner", yet its line comes once. The position of the
  // first match proves both that there is no earlier one and that nothing follows the advice.
  EXPECT_EQ(Start().Selected({computation, other, Place(corner, d).As<IComputation>()}), S_OK);
  EXPECT_EQ(Lines().find(its), Lines().size() - told.size()) << "once, at the end\n" << Lines();
  ComputationRun alone = Start();
  EXPECT_EQ(alone.Active(computation), S_OK);
  // A form has no log open, so it gets the same words on one line. Only "Corner" is named, since
  // this computation doesn't read "Gate".
  EXPECT_EQ(os::ToUtf8(alone.reason()), its + ' ' + advice);
  for (const auto& point : {corner, gate}) {
    // With this the point's copy in "Roads" is meant to differ, and the remark has to end.
    EXPECT_EQ(point->put_UseForGIS(survey, VARIANT_FALSE), S_OK);
    Store(point);
  }
  EXPECT_EQ(Start().All(), S_OK);
  EXPECT_EQ(Lines().find("Control"), std::string::npos) << "they were taken from the map";
}

// Somebody's first points.
TEST_F(RunTest, WithoutComputationsThereIsNothingToSay) {
  Click(CLSID_ComputeAllCmd);
  // The third task has no number and the fourth is missing: the run ends when it finds nothing to
  // prepare. The FINISH line is written all the same.
  EXPECT_EQ(Lines(),
            "-------- START Compute All 'Demo - Roads' --------\nInitialize database tables. [6]\n"
            "Filter relevant data from database. [6]\nPrepare relevant computations.\n"
            "-------- FINISH Compute All 'Demo - Roads' --------\n");
}

TEST_F(RunTest, FailuresStopWhatDependsOnThem) {
  Place(a, b);
  Place(b, c, kNone);
  Place(c, d);
  // The fourth computation needs only A, so it comes before the second, which waits for B. Both
  // lack a length. The third needs C, which the second can't place.
  Place(a, NewPoint(u"E"), kNone);
  const std::string start = "-------- START Compute All 'Demo - Roads' --------\n" + std::string(kTasks),
                    finish = "-------- FINISH Compute All 'Demo - Roads' --------\n";
  const auto failed = [](int id) {
    return "Dir-Dist " + std::to_string(id) +
           ": Computation Incomplete [3]\nA point, its coordinate or a value is missing.\n";
  };
  EXPECT_EQ(Start().All(), S_OK);
  EXPECT_EQ(Lines(), start + "Dir-Dist 1: Computed Successfully [1]\n" + failed(4) + failed(2) +
                         "Not computed, since others failed: 1\n" + finish);
  EXPECT_TRUE(IsPlaced(b));
  // Now the third is tried and fails for its own reason, C having no coordinate, so the line with
  // the count disappears.
  EXPECT_EQ(network->SetComputeDependent(voskSurveyComputationInfoIncomplete, VARIANT_TRUE), S_OK);
  EXPECT_EQ(Start().All(), S_OK);
  EXPECT_EQ(Lines(),
            start + "Dir-Dist 1: Up-to-date (not computed)\n" + failed(4) + failed(2) + failed(3) + finish);
}

// What was computed from it stays where it is.
TEST_F(RunTest, WhatRestsOnALostPlaceIsLeftOut) {
  Place(a, b);
  Place(b, c);
  EXPECT_EQ(Start().All(), S_OK);
  // The first computation loses its start. It is reported as incomplete, while the second is
  // counted and not computed with the old place of B.
  EXPECT_EQ(a->DeleteCoordinate(CurrentOf(a)), S_OK);
  Store(a);
  EXPECT_EQ(Start().All(), S_OK);
  EXPECT_EQ(Lines(), "-------- START Compute All 'Demo - Roads' --------\n" + std::string(kTasks) +
                         "Dir-Dist 1: Computation Incomplete [3]\nNot computed, since others failed: 1\n"
                         "-------- FINISH Compute All 'Demo - Roads' --------\n");
  ExpectAt(c, 1200, 2000);
}

TEST_F(RunTest, LoopsAreTold) {
  const std::string told =
      "Not computed: loops and what depends on them\n"
      "A sight to a known point may make one: tick its \"Orientation\", or disable it.\n"
      "-------- FINISH";
  // B and C are placed from each other, and D depends on C. None of them can come first, so the
  // run names the case and ends without a result.
  Place(b, c);
  const auto back = Place(c, b);
  Place(c, d);
  EXPECT_EQ(Start().All(), S_OK);
  EXPECT_NE(Lines().find(told), std::string::npos) << Lines();
  // A run that begins inside the loop has to notice it, too, instead of going round.
  EXPECT_EQ(Start().Dependents(back.As<IComputation>()), S_OK);
  EXPECT_NE(Lines().find(told), std::string::npos) << Lines();
}

// A survey's corrections are no part of any computation.
TEST_F(RunTest, ChangedCorrectionsAreComputedWith) {
  Place(a, b);
  EXPECT_EQ(Start().All(), S_OK);
  common::ComputationSettings settings(survey);
  // The leg of 100 m counts double with this correction, which puts B at 1200. Storing the
  // settings has to put the computations out of date, as none of them was edited itself.
  Correct(2, 0);
  EXPECT_EQ(settings.Store(), S_OK);
  EXPECT_EQ(Start().All(), S_OK);
  EXPECT_NE(Lines().find("Dir-Dist 1: Computed Successfully"), std::string::npos) << Lines();
  ExpectAt(b, 1200, 2000);
  EXPECT_EQ(settings.Store(), S_OK);  // nothing else has changed
  EXPECT_EQ(Start().All(), S_OK);
  EXPECT_NE(Lines().find("Dir-Dist 1: Up-to-date"), std::string::npos) << Lines();
}

// Else the computations would count as up to date with corrections that nobody has computed with.
TEST_F(NetworkTest, CorrectionsAreNotStoredWithoutTheirComputations) {
  Place(NewPoint(u"A", 1000, 2000), NewPoint(u"B"));
  // Reads the settings as raw bytes from the survey's row. Without any stored settings there is no
  // stream, which counts as empty.
  const auto stored = [&] {
    Variant value;
    std::vector<std::byte> bytes;
    EXPECT_EQ(survey.As<ISurveyInternal>()->ReadValue(voskSurveySFExtensionData, &value), S_OK);
    const Ref<IStream> stream = value.Object<IStream>();
    EXPECT_TRUE(!stream || SUCCEEDED(com::ReadAll(stream, &bytes)));
    return bytes;
  };
  common::ComputationSettings settings(survey);
  Correct(2, 0);
  EXPECT_EQ(settings.Store(), S_OK);
  const std::vector<std::byte> before = stored();
  Correct(3, 0);
  // Nothing finds the computations any more.
  static const com::Library broken = {.classes = {com::Class<ImpatientUser>(CLSID_SurveyObjectFilter, u"")}};
  // From here on the filter's class yields an object that isn't a filter. Storing has to find the
  // computations to mark them; when that fails, it has to report an error and leave the earlier
  // settings as they were.
  com::OfferClasses(broken);
  EXPECT_LT(settings.Store(), 0);
  EXPECT_EQ(stored(), before);
}

TEST_F(RunTest, AreGivenUpAsTheUserExpects) {
  const auto first = Place(a, b);
  Place(b, c);
  Place(c, d);
  NewComputation<IComputation>(u"COGO_DirDist");  // reads no point, so it comes last
  const std::u16string before = Steps();
  // Four computations: with 2 the user gives up in the middle, with 4 at the very last one, when
  // everything else is computed. Either way the run returns E_ABORT, takes all results back and
  // leaves no step to undo.
  for (const int patience : {2, 4}) {
    const auto user = com::Make<ImpatientUser>(network.get(), patience);
    EXPECT_EQ(ComputationRun(editor, user, &user->cancel).All(), E_ABORT);
    EXPECT_FALSE(IsPlaced(b) || IsPlaced(c) || IsPlaced(d));
    EXPECT_EQ(Steps(), before);
  }
  const auto user = com::Make<ImpatientUser>(network.get(), 2);
  EXPECT_EQ(ComputationRun(editor, user, &user->cancel).Dependents(first.As<IComputation>()), E_ABORT);
  // Dependents keeps what was reached. The flag was set while the second was being logged, and
  // that one is still finished, so B and C have places and only D is missing.
  EXPECT_TRUE(IsPlaced(b) && IsPlaced(c) && !IsPlaced(d));
}

TEST_F(RunTest, AResultThatCannotBeStoredEndsTheRun) {
  Place(a, b);
  Place(b, c);
  const std::u16string before = Steps();
  const auto user = com::Make<ImpatientUser>(network.get(), 0);
  // Removes all rows of the class just before the first result is to be stored, so that there is
  // nothing left to store it in. This is an error, not a failed computation: the run ends there,
  // and the second is not even logged.
  user->meanwhile = [&] {
    IHostTable* const table = Class<ISurveyClassInternal>(u"COGO_DirDist")->GetClassTable();
    EXPECT_EQ(table->DeleteSearchedRows(nullptr), S_OK);
  };
  EXPECT_LT(ComputationRun(editor, user, &user->cancel).All(), 0);
  const std::string lines = Lines();
  EXPECT_NE(lines.find("Dir-Dist 1: "), lines.npos);
  EXPECT_EQ(lines.find("Dir-Dist 2: "), lines.npos) << lines;
  EXPECT_FALSE(IsPlaced(b));
  EXPECT_EQ(Steps(), before);
}

TEST_F(RunTest, TheLogTellsWhenAllResultsAreTakenBack) {
  const auto first = Place(a, d);
  // B would lie 1e8 m away, outside the bounds. The other computation is fine, and its result
  // goes, too, where both are in one run.
  const auto outside = Place(a, b, 1e8);
  const std::vector<Ref<IComputation>> both = {first.As<IComputation>(), outside.As<IComputation>()};
  // The four ways to start a run, with the same outcome expected from each: the error is returned
  // and the log says that nothing stays.
  const std::function<HRESULT(ComputationRun&)> runs[] = {
      [](ComputationRun& run) { return run.All(); },
      [&](ComputationRun& run) { return run.Selected(both); },
      [&](ComputationRun& run) { return run.Dependents(both[1]); },
      [&](ComputationRun& run) {
        const HRESULT result = run.Active(both[1]);
        // A form shows no log, so it has to find the text in the run itself.
        EXPECT_EQ(run.reason(), u"Nothing has been changed, since a result can't be stored.")
            << "the log isn't opened";
        return result;
      },
  };
  for (const auto& compute : runs) {
    ComputationRun run = Start();
    EXPECT_EQ(compute(run), HOST_E_COORDINATES_OUT_OF_BOUNDS);
    EXPECT_NE(Lines().find("Nothing has been changed, since a result can't be stored."), std::string::npos)
        << Lines();
  }
}

// Others have ended what was stored together with it.
TEST_F(RunTest, WhenTheLastResultsCannotBeStoredNothingStays) {
  const auto first = Place(a, b);
  Place(b, c);
  const auto user = com::Make<ImpatientUser>(network.get(), 0);
  const auto together = editWorkspace.As<IHostEditTransaction>();
  // Filled only in the middle of the run, hence the optional; emptied again before the log and B
  // are looked at.
  std::optional<survey_testing::FullDisk> full;
  int done = 0;
  user->meanwhile = [&] {
    // The first result is stored normally. At the second, the transaction is ended and a new one
    // begun, so the first can't be undone together with it any more; then the disk is full. The
    // run has to take back B by other means than aborting the transaction.
    if (++done < 2) return;
    EXPECT_EQ(together->EndEditTransaction(), S_OK);
    EXPECT_EQ(together->StartEditTransaction(), S_OK);
    geodb::testing::NewTable(editWorkspace, u"Others");  // isn't an edit
    full.emplace();
  };
  EXPECT_LT(ComputationRun(editor, user, &user->cancel).Dependents(first.As<IComputation>()), 0);
  full.reset();
  EXPECT_NE(Lines().find("Nothing has been changed, since a result can't be stored."), std::string::npos)
      << Lines();
  EXPECT_FALSE(IsPlaced(b));
}

TEST_F(RunTest, OneComputationWithItsChildrenOrParents) {
  Place(a, b);
  const auto second = Place(b, c), third = Place(c, d);
  const std::string done = ": Computed Successfully [1]\n";
  // Parents run first and the computation itself last; what depends on it isn't touched, so D has
  // no place yet.
  EXPECT_EQ(Start().Parents(second.As<IComputation>()), S_OK);
  EXPECT_EQ(Lines(), "-------- START Compute 'COGO_DirDist.2' --------\n" + std::string(kTasks) +
                         "Dir-Dist 1" + done + "Dir-Dist 2" + done +
                         "-------- FINISH Compute 'COGO_DirDist.2' --------\n\n");
  EXPECT_FALSE(IsPlaced(d));
  EXPECT_EQ(Start().Active(third.As<IComputation>()), S_OK);
  // One computation alone needs no search for others, so its log has no tasks.
  EXPECT_EQ(Lines(), "-------- START Compute 'COGO_DirDist.3' --------\nDir-Dist 3" + done +
                         "-------- FINISH Compute 'COGO_DirDist.3' --------\n\n");
  EXPECT_EQ(Start().Dependents(second.As<IComputation>()), S_OK);
  // The empty line before "Dir-Dist 2" ends the tasks and the dash begins the FINISH line, so
  // between them there is room for these two and not for the first, which is only a parent.
  EXPECT_NE(Lines().find("\n\nDir-Dist 2" + done + "Dir-Dist 3" + done + "-"), std::string::npos) << Lines();
}

// Also one that has nothing but the point it shall make.
TEST_F(RunTest, OneThatReadsNoPointsTellsWhatIsMissing) {
  const auto begun = NewComputation<IComputation>(u"COGO_DirDist");
  for (const bool hasResult : {false, true}) {
    // First without any point, then with a result point alone. Neither reads a point, so a search
    // that goes from point to point doesn't come across the computation; it has to be added by
    // itself, or the run would end without a word about it.
    if (hasResult) {
      EXPECT_EQ(begun.As<IRelsEdit>()->AddRel(a.As<ISurveyObject>(), voskSurveyCOGODirDistRoleResultPoint,
                                              VARIANT_TRUE),
                S_OK);
      EXPECT_EQ(begun.As<ISurveyObject>()->Store(), S_OK);
    }
    for (const auto run : {&ComputationRun::Parents, &ComputationRun::Dependents}) {
      ComputationRun next = Start();
      EXPECT_EQ((next.*run)(begun.get()), S_OK);
      EXPECT_NE(Lines().find("Dir-Dist 1: Computation Incomplete"), std::string::npos) << Lines();
    }
    EXPECT_EQ(Start().All(), S_OK);
    EXPECT_NE(Lines().find("Dir-Dist 1: Computation Incomplete [3]\nA point, its coordinate"),
              std::string::npos)
        << Lines();
  }
}

TEST_F(RunTest, SelectedOnesOfOtherSurveysAreLeftOut) {
  const auto here = Place(a, b);
  // Points and computations made from here on belong to "Bridges", while the network stays with
  // "Roads".
  survey = NewSurvey(u"Bridges");
  const auto there = Place(a, c);
  EXPECT_EQ(Start().Selected({here.As<IComputation>(), there.As<IComputation>()}), S_OK);
  // The one of "Roads" is computed as if alone, and the other is named with the reason, after the
  // FINISH line. The run still returns S_OK, as leaving one out is no error.
  EXPECT_EQ(Lines(),
            "-------- START Compute 'COGO_DirDist.1' --------\nDir-Dist 1: Computed Successfully [1]\n"
            "-------- FINISH Compute 'COGO_DirDist.1' --------\n\n"
            "COGO_DirDist.2: NOT COMPUTED!! Computation not member of current network survey!\n\n");
  EXPECT_FALSE(IsPlaced(c));
}

// The map shows both.
TEST_F(NetworkTest, NothingIsComputedInAWorkspaceThatIsNotEdited) {
  OtherDataset other;
  const auto a = NewPoint(u"A", 1000, 2000), b = NewPoint(u"B");
  const auto first = Place(a, b).As<IComputation>();
  // The first computation of its dataset, and so is `first`. Their IDs are equal, which is why
  // membership can't be decided by ID.
  const auto theirs = other.NewComputation<ICOGODirDist>(u"COGO_DirDist").As<IComputation>();
  const std::string told = "Not computed: another workspace is edited\n";
  EXPECT_EQ(
      application->document().map()->AddLayer(com::Make<editor_testing::TestSurveyLayer>(other.dataset), 0),
      S_OK);
  editWorkspace = other.workspace;
  StartEditing();
  driver.Idle();
  // The edit session is in the other workspace, and the network is now pointed at a survey outside
  // it.
  EXPECT_EQ(network->putref_NetworkSurvey(survey), S_OK);
  ComputationRun run(editor, network, benchwise().log().cancel());
  EXPECT_EQ(run.All(), S_OK);
  EXPECT_EQ(Lines(), told);
  EXPECT_EQ(run.Active(first), S_OK);
  EXPECT_EQ(Lines(), "COGO_DirDist.1: " + told + "\n");
  // One is in the edited workspace but not in the network's survey, the other the reverse. Neither
  // may be computed.
  EXPECT_EQ(run.Selected({theirs, first}), S_OK);
  EXPECT_TRUE(Lines().ends_with("Computation not member of current network survey!\n\n"))
      << "both have one ID";
  EXPECT_FALSE(CurrentOf(b));
}

TEST_F(RunTest, NothingIsChangedOutsideASession) {
  const auto first = Place(a, b);
  ASSERT_EQ(application->editor().StopEditing(VARIANT_TRUE), S_OK);
  // Both calls succeed without doing anything; B has no place afterwards.
  EXPECT_EQ(Start().All(), S_OK);
  EXPECT_EQ(Start().Active(first.As<IComputation>()), S_OK);
  EXPECT_FALSE(IsPlaced(b));
}

// Where others work on the same surveys.
struct SharedRunTest : NetworkTest {
  SharedRunTest() : NetworkTest(fieldpages::testing::NewServerWorkspace()) {}
};

TEST_F(SharedRunTest, WhatSomebodyElseEditsIsLeftAlone) {
  // On the server a project has to be locked before objects are made in it, so each of them is
  // locked here first.
  ASSERT_EQ(survey.As<ISurveyLock>()->Lock(), S_OK);
  const auto a = NewPoint(u"A", 1000, 2000), b = NewPoint(u"B");
  const auto own = Place(a, b);
  const Ref<ISurvey> roads = survey;
  survey = NewSurvey(u"Bridges");
  const auto lock = survey.As<ISurveyLock>();
  ASSERT_EQ(lock->Lock(), S_OK);
  const auto c = NewPoint(u"C", 1000, 2000), d = NewPoint(u"D");
  const auto locked = Place(c, d).As<IComputation>();
  ASSERT_EQ(network->putref_NetworkSurvey(survey), S_OK);
  ASSERT_EQ(lock->Unlock(), S_OK);
  // Written to the field directly, as if bob had taken the lock after we gave it back. The session
  // begins after this, so it finds the project held by somebody else.
  ASSERT_EQ(survey.As<ISurveyInternal>()->WriteValue(voskSurveySFLockedBy, Variant(u"bob")), S_OK);

  ASSERT_EQ(dataset.As<IHostVersionRegistration>()->RegisterAsVersioned(VARIANT_TRUE), S_OK);
  StartEditing();
  driver.Idle();
  ComputationRun run(editor, network, benchwise().log().cancel());
  using Run = HRESULT (ComputationRun::*)(IComputation*);
  const std::string refused =
      "COGO_DirDist.2: Not computed: its project is unlocked or locked by a different user\n\n";
  // The three ways to run one computation have to refuse in the same words, without START and
  // FINISH lines.
  for (const Run one : {&ComputationRun::Active, &ComputationRun::Parents, &ComputationRun::Dependents}) {
    EXPECT_EQ((run.*one)(locked), S_OK);
    EXPECT_EQ(Lines(), refused);
  }
  // One refusal doesn't stop the rest: the computation of "Roads" is still done.
  EXPECT_EQ(run.Selected({locked, own.As<IComputation>()}), S_OK);
  EXPECT_EQ(Lines(),
            refused +
                "-------- START Compute 'COGO_DirDist.1' --------\nDir-Dist 1: Computed Successfully [1]\n"
                "-------- FINISH Compute 'COGO_DirDist.1' --------\n\n");
  EXPECT_FALSE(CurrentOf(d));
  Ref<ISurvey> still;
  EXPECT_EQ(network->get_NetworkSurvey(still.Out()), S_OK);
  // The network was set to "Bridges" and went over to the project that can be edited when the
  // session began.
  EXPECT_EQ(still, roads);

  EXPECT_EQ(run.All(), S_OK);
  survey = roads;
  ExpectAt(b, 1100, 2000);
}

// Who corrects his own coordinate of a colleague's point can't move it on the map.
TEST_F(SharedRunTest, PointsAreDrawnWhereTheyLieOnceTheirOwnProjectIsComputed) {
  const Ref<ISurvey> roads = survey, bridges = NewSurvey(u"Bridges");
  const auto lock = roads.As<ISurveyLock>();
  // Changes who holds "Roads" and has the lock read its state again, as it would otherwise still
  // go by the earlier one.
  const auto put = [&](const char16_t* user) {
    EXPECT_EQ(roads.As<ISurveyInternal>()->WriteValue(voskSurveySFLockedBy, Variant(user)), S_OK);
    EXPECT_EQ(lock->RefreshLockState(), S_OK);
  };
  for (const auto& each : {roads, bridges}) ASSERT_EQ(each.As<ISurveyLock>()->Lock(), S_OK);
  const auto a = NewPoint(u"A", 1000, 2000);
  survey = bridges;
  // "Bridges" has its own coordinate of A, 0.4 m from the one in "Roads". The map shows the point
  // between them, at 1000.2.
  const auto own = NewCoordinate(1000.4, 2000);
  ASSERT_EQ(a->AddCoordinate(own), S_OK);
  Store(a);
  Place(a, NewPoint(u"B"));
  const auto mistyped = NewPoint(u"D", roads);
  const auto only = NewCoordinate(1050, 2000);
  ASSERT_EQ(mistyped->AddCoordinate(only), S_OK);
  Store(mistyped);
  ASSERT_EQ(dataset.As<IHostVersionRegistration>()->RegisterAsVersioned(VARIANT_TRUE), S_OK);
  ASSERT_EQ(lock->Unlock(), S_OK);
  put(u"bob");
  StartEditing();
  driver.Idle();
  ASSERT_EQ(network->putref_NetworkSurvey(bridges), S_OK);
  const auto correct = [&](double easting) {
    EXPECT_EQ(own->put_Easting(Variant(easting)), S_OK);
    EXPECT_EQ(own.As<ISurveyObject>()->Store(), S_OK);
    Store(a);
  };
  // Both coordinates are at 1000 now, but bob holds the point itself, so its drawn place stays at
  // 1000.2. That is the 0.200 m in the remark below.
  correct(1000);
  ASSERT_EQ(mistyped->DeleteCoordinate(only), S_OK);
  // The only coordinate is deleted, yet the point is still drawn there, for the same reason.
  EXPECT_EQ(Number(mistyped, &IKVPoint::get_Easting), 1050);
  ComputationRun run(editor, network, benchwise().log().cancel());
  const std::string told = "A is drawn 0.200 m beside its place, until \"Roads\" is computed.\n";
  EXPECT_EQ(run.All(), S_OK);
  EXPECT_NE(Lines().find(told), std::string::npos) << Lines();

  put(u"");
  ASSERT_EQ(lock->Lock(), S_OK);
  ASSERT_EQ(network->putref_NetworkSurvey(roads), S_OK);
  // With "Roads" in our hands again, its run brings the drawn places up to date: A goes to 1000,
  // and D, which has no coordinate left, to nowhere.
  EXPECT_EQ(run.All(), S_OK);
  EXPECT_NEAR(Number(a, &IKVPoint::get_Easting), 1000, 1e-6);
  EXPECT_TRUE(std::isnan(Number(mistyped, &IKVPoint::get_Easting)));

  put(u"bob");
  // While bob holds "Roads", A gets a coordinate that can't be drawn and D gets a new one at 1060.
  correct(9e9);  // beyond the dataset
  ASSERT_EQ(mistyped->AddCoordinate(NewCoordinate(1060, 2000)), S_OK);
  Store(mistyped);
  put(u"");
  ASSERT_EQ(lock->Lock(), S_OK);
  survey = roads;
  const auto c = NewPoint(u"C");
  Place(a, c);
  EXPECT_EQ(run.All(), S_OK);
  // A's drawn place can't be stored, which is told but doesn't end the run: D is still moved to
  // 1060, and C is computed from A's coordinate in "Roads", 1000 + 100.
  EXPECT_NE(Lines().find("out of the bounds"), std::string::npos) << Lines();
  EXPECT_NEAR(Number(mistyped, &IKVPoint::get_Easting), 1060, 1e-6);
  ExpectAt(c, 1100, 2000);
}

// A colleague's point stays as it was, and so does the coordinate that is used instead.
TEST_F(SharedRunTest, AnotherPlaceOfAColleaguesPointPutsOutOfDateWhatFollows) {
  const Ref<ISurvey> roads = survey, bridges = NewSurvey(u"Bridges");
  for (const auto& each : {roads, bridges}) ASSERT_EQ(each.As<ISurveyLock>()->Lock(), S_OK);
  survey = bridges;
  const auto a = NewPoint(u"A", 1000, 2000), c = NewPoint(u"C");
  survey = roads;
  const auto b = NewPoint(u"B"), d = NewPoint(u"D");
  // "Roads" has two coordinates of A, a point of "Bridges". Which of them is current can change
  // while the point, held by bob, can't be touched.
  const Ref<IKVCoordinate> first = NewCoordinate(1010, 2000), second = NewCoordinate(1020, 2000);
  for (const auto& each : {first, second}) ASSERT_EQ(a->AddCoordinate(each), S_OK);
  ASSERT_EQ(a->SetFixedCurrentCoordinate(first), S_OK);
  Store(a);
  ASSERT_EQ(bridges.As<ISurveyLock>()->Unlock(), S_OK);
  ASSERT_EQ(bridges.As<ISurveyInternal>()->WriteValue(voskSurveySFLockedBy, Variant(u"bob")), S_OK);
  ASSERT_EQ(dataset.As<IHostVersionRegistration>()->RegisterAsVersioned(VARIANT_TRUE), S_OK);
  StartEditing();

  const auto placed = Place(a, b);
  // StateOf returns the state reduced to this flag, so it is either 0 or the flag itself.
  constexpr int32_t kOutOfDate = voskSurveyComputationStateOutOfDate;
  EXPECT_EQ(Compute(placed, b), S_OK);
  EXPECT_EQ(StateOf(placed, kOutOfDate), 0);
  ASSERT_EQ(a->SetFixedCurrentCoordinate(second), S_OK);
  Store(a);
  // Neither `second` nor the point has a newer edit to go by; the choice of another coordinate
  // alone has to put the computation out of date.
  EXPECT_EQ(StateOf(placed, kOutOfDate), kOutOfDate);
  EXPECT_EQ(Compute(placed, b), S_OK);
  EXPECT_EQ(StateOf(placed, kOutOfDate), 0);
  ASSERT_EQ(a->DeleteCoordinate(second), S_OK);
  Store(a);
  // The current one is deleted, so A falls back to `first`. That coordinate is as old as before,
  // yet B was last computed from the other.
  EXPECT_EQ(StateOf(placed, kOutOfDate), kOutOfDate);

  EXPECT_EQ(Compute(Place(NewPoint(u"C", 900, 2000), a), a), S_FALSE);  // is used when nothing else is left
  EXPECT_EQ(Compute(placed, b), S_OK);
  EXPECT_EQ(StateOf(placed, kOutOfDate), 0);
  ASSERT_EQ(a->DeleteCoordinate(first), S_OK);
  Store(a);
  // Now only the computed coordinate is left, 900 + 100 = 1000 instead of 1010, so B has to be
  // computed again.
  EXPECT_EQ(StateOf(placed, kOutOfDate), kOutOfDate);

  // What is left of a mean is older than what was computed from that.
  const auto gone = Place(b, c, 100), left = Place(b, c, 102), last = Place(c, d);
  EXPECT_EQ(Compute(gone, c), S_OK);
  EXPECT_EQ(Compute(left, c), S_FALSE);
  EXPECT_EQ(Compute(last, d), S_OK);
  EXPECT_EQ(StateOf(last, kOutOfDate), 0);
  ASSERT_EQ(gone.As<ISurveyObject>()->Delete(), S_OK);
  Store(c);
  // C now rests on the leg of 102 m alone. Its coordinate was stored before D was computed, so a
  // comparison of times would call D current; the loss of the other one has to count as a change.
  EXPECT_EQ(StateOf(last, kOutOfDate), kOutOfDate);
}

}  // namespace
}  // namespace calcweb

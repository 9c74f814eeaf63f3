/*
 * Builds survey traverses in a database and checks what computing them gives. The fixtures'
 * helpers begin a traverse at a known point, append legs and compute it; the tests then read the
 * coordinates of the points, the result figures and the computation state. Most of that passes
 * through the points' current coordinates, which are both input and output: a traverse starts from
 * some and places others, so a second computation meets its own results. Other cases delete, undo,
 * reopen or damage what is stored, and expect the traverse to tell that it is out of date, to
 * refuse with a readable reason, or to stay as it was.
 */
#include <sqlite3.h>

#include <functional>

#include "com/events.h"
#include "com/object.h"
#include "com/stream.h"
#include "common/errors.h"
#include "common/objects/survey_objects.h"
#include "common/packages/computation_settings.h"
#include "fieldpages/testing/survey_database.h"
#include "geodb/testing/busy_database.h"
#include "linework/testing/cogo_computations.h"

namespace {

using namespace package_testing;

// Takes the getter as a member pointer, so one helper serves direction and distance alike. A
// failed call and a value that isn't a double both come back as kNone, which the callers compare
// with the number they expect.
double Value(const Ref<ICOGOTraverseMeasurement>& leg, HRESULT (ICOGOTraverseMeasurement::*get)(VARIANT*)) {
  Variant value;
  return SUCCEEDED((leg.get()->*get)(&value)) && value.vt == VT_R8 ? value.dblVal : kNone;
}

// Expects a real failure: S_FALSE, which means computed with remarks, is not below zero and would
// not pass. The text is fetched directly after the call, because the error object belongs to the
// last call that set one.
std::u16string WhyNot(const Ref<ICOGOTraverse>& traverse) {
  voskSurveyComputationStateFlag state{};
  Ref<IErrorInfo> error;
  EXPECT_LT(traverse.As<IComputation>()->Compute(nullptr, &state), 0);
  com::GetErrorInfo(&error);
  return common::DescribeErrorInfo(error);
}

TEST_F(LinkTraverse, IsAdjusted) {
  // The raw end lies at 1330.0211, 1129.9975 and has to come to 1330, 1130. Compass shares that
  // out by length: the first leg has 144.234 of 386.317 m, so its point moves by -0.0211 * 0.3734
  // = -0.0079, from 1120.0133 to 1120.0054. Transit shares by the difference in each axis: 120 of
  // 330 m east gives -0.0077, hence 1120.0056.
  const struct {
    voskSurveyCOGOTraverseAdjustmentMethod method;
    double places[2][2];
  } cases[] = {
      {voskSurveyCOGOTraverseAdjustNone, {{1120.0133, 1080.0016}, {1230.0074, 1050.0010}}},
      {voskSurveyCOGOTraverseAdjustCrandall, {{1120.0105, 1079.9997}, {1229.9869, 1050.0040}}},
      {voskSurveyCOGOTraverseAdjustTransit, {{1120.0056, 1080.0026}, {1229.9927, 1050.0025}}},
      {voskSurveyCOGOTraverseAdjustCompass, {{1120.0054, 1080.0025}, {1229.9933, 1050.0027}}},
  };
  const auto traverse = Measure(0, voskSurveyCOGOTraverseAdjustNone);
  // All methods run on the same traverse, one after the other, so each has to start from the
  // measurements and not from the coordinates that the method before it left behind.
  for (const auto& c : cases) {
    SCOPED_TRACE(c.method);
    EXPECT_EQ(traverse->put_AdjustmentMethod(c.method), S_OK);
    // The second time finds the adjusted coordinates.
    for (int i = 0; i < 2; ++i) {
      ASSERT_EQ(Compute(traverse), S_OK);
      ExpectAt(first, c.places[0][0], c.places[0][1]);
      ExpectAt(second, c.places[1][0], c.places[1][1]);
      // The end is a known point and keeps its coordinate, even without an adjustment, where the
      // legs miss it by two centimetres.
      ExpectAt(end, 1330, 1130);
      EXPECT_EQ(StateOf(traverse), voskSurveyComputationStateValid);
    }
  }
  const auto results = traverse.As<ICOGOTraverseResults>();
  double east = 0, north = 0, ratio = 0;
  EXPECT_EQ(results->get_MisclosureEast(&east), S_OK);
  EXPECT_EQ(results->get_MisclosureNorth(&north), S_OK);
  EXPECT_EQ(results->get_MisclosureRatio(&ratio), S_OK);
  // The misclosure is the known end minus the computed one: 1330 - 1330.0211 = -0.0211 and 1130 -
  // 1129.9975 = 0.0025. The ratio is that gap to the length of the legs, about 0.0213 to 386.317,
  // which is why its inverse is compared, with a wide tolerance.
  EXPECT_NEAR(east, -0.0211, 1e-4);
  EXPECT_NEAR(north, 0.0025, 1e-4);
  EXPECT_NEAR(1 / ratio, 18152, 50);
}

TEST_F(LinkTraverse, KeepsItsResults) {
  auto traverse = Measure(0, voskSurveyCOGOTraverseAdjustCompass);
  ASSERT_EQ(Compute(traverse), S_OK);
  Reopen(&traverse);
  const auto results = traverse.As<ICOGOTraverseResults>();
  // Starts at 1 so that the zero below proves that the getter clears its output even when it
  // fails. The misclosure is not kept with the traverse, whereas the results of the legs can be
  // read again after reopening.
  double east = 1;
  EXPECT_EQ(results->get_MisclosureEast(&east), E_FAIL);
  EXPECT_EQ(east, 0);
  Ref<IEnumCOGOMeasurementResult> legs;
  Ref<IPolarMeasurement> measurement;
  Ref<ISurveyPoint> point;
  Ref<ISurveyCoordinate> coordinate;
  ASSERT_EQ(results->get_MeasurementResults(legs.Out()), S_OK);
  // All outputs may be null; the call then just steps over the first leg.
  EXPECT_EQ(legs->NextMeasResult(nullptr, nullptr, nullptr), S_OK);
  ASSERT_EQ(legs->NextMeasResult(measurement.Out(), point.Out(), coordinate.Out()), S_OK);
  // The reading comes back as it was measured, while the coordinate next to it is the adjusted
  // one. What the adjustment did to the reading is found in the residuals.
  EXPECT_NEAR(Number(measurement, &IPolarMeasurement::get_HzAngle), 254.382 * kGon, 1e-9);
  EXPECT_TRUE(common::IsSameSurveyObject(point, second.As<ISurveyPoint>()));
  EXPECT_NEAR(Number(coordinate, &ISurveyCoordinate::get_Easting), 1229.9933, 1e-4);
  Ref<IUnknown> residuals;
  EXPECT_EQ(measurement.As<ISurveyResults>()->get_Results(residuals.Out()), S_OK);
  EXPECT_GT(std::abs(Number(residuals.As<IResidualPolarMeasurement>(),
                            &IResidualPolarMeasurement::get_ResidualHorizontalDist)),
            1e-4);
  EXPECT_EQ(legs->NextMeasResult(nullptr, nullptr, nullptr), S_OK);
  // Three legs have been passed, so this is the end of the enumeration. It is reported as E_FAIL,
  // and the point doesn't keep the one from the earlier call.
  EXPECT_EQ(legs->NextMeasResult(nullptr, point.Out(), nullptr), E_FAIL);
  EXPECT_FALSE(point);
}

// What had placed it was deleted.
TEST_F(LinkTraverse, IsOutOfDateWithoutItsKnownPoints) {
  const auto traverse = Measure(0, voskSurveyCOGOTraverseAdjustCompass);
  ASSERT_EQ(Compute(traverse), S_OK);
  // Needs a valid traverse on entry, which makes sure that the flag comes from this deletion and
  // not from an earlier one. The valid flag stays set beside the new one: the old results still
  // exist, they just no longer fit.
  const auto lose = [&](const Ref<IKVPoint>& point) {
    EXPECT_EQ(StateOf(traverse), voskSurveyComputationStateValid);
    EXPECT_EQ(point->DeleteCoordinate(CurrentOf(point)), S_OK);
    EXPECT_EQ(StateOf(traverse, voskSurveyComputationStateOutOfDate),
              voskSurveyComputationStateValid | voskSurveyComputationStateOutOfDate);
  };
  lose(end);
  ASSERT_EQ(Compute(traverse), S_OK);
  Store(end);
  // Without a coordinate the end is no longer a known point, so the traverse places it itself.
  // There is no misclosure to share out then, and despite the compass method it lies where the raw
  // legs lead.
  ExpectAt(end, 1330.0211, 1129.9975);
  for (const auto& point : {start, back}) {
    // Undone each time, because the next round expects a valid traverse again and nothing computes
    // it in between.
    DoAndUndo([&] { lose(point); });
  }
}

// The same fixture on a server workspace, where the tests take the survey's lock before they edit
// and give it back to see the traverse as a mere reader does.
struct SharedTraverse : Traverses {
  SharedTraverse() : Traverses(26943, fieldpages::testing::NewServerWorkspace()) {}
};

TEST_F(SharedTraverse, IsOutOfDateForThoseWhoMayNotEditIt) {
  const auto lock = survey.As<ISurveyLock>();
  ASSERT_EQ(lock->Lock(), S_OK);
  const auto start = NewPoint(u"A", 1000, 1000);
  const auto traverse = Begin(start, voskSurveyCOGOTraverseTypeBearing, voskSurveyCOGOTraverseAdjustNone);
  Go(traverse, NewPoint(u"1"), 100, 100);
  ASSERT_EQ(Compute(traverse), S_OK);
  ASSERT_EQ(lock->Unlock(), S_OK);
  // Asked without the lock. This first answer shows that being unable to edit doesn't by itself
  // make a traverse out of date.
  EXPECT_EQ(StateOf(traverse), voskSurveyComputationStateValid);
  ASSERT_EQ(lock->Lock(), S_OK);
  const auto corrected = NewCoordinate(1001, 1000);
  EXPECT_EQ(start->AddCoordinate(corrected), S_OK);
  // Adding a coordinate is followed by making it the current one, so the start really moves by a
  // metre, from 1000 to 1001 east.
  EXPECT_EQ(start->SetFixedCurrentCoordinate(corrected), S_OK);
  Store(start);
  ASSERT_EQ(lock->Unlock(), S_OK);
  // The state has to be found out by reading alone, since nobody holds the lock at this point.
  EXPECT_EQ(StateOf(traverse), voskSurveyComputationStateValid | voskSurveyComputationStateOutOfDate);
}

// He has corrected a leg and computed anew. Whoever holds the traverse has read the row that it had before.
TEST_F(SharedTraverse, IsValidOnceAColleagueHasComputedIt) {
  ASSERT_EQ(survey.As<ISurveyLock>()->Lock(), S_OK);
  const auto traverse =
      Begin(NewPoint(u"A", 1000, 1000), voskSurveyCOGOTraverseTypeBearing, voskSurveyCOGOTraverseAdjustNone);
  Go(traverse, NewPoint(u"1"), 100, 100);
  ASSERT_EQ(Compute(traverse), S_OK);
  EXPECT_EQ(StateOf(traverse), voskSurveyComputationStateValid);
  // A second connection, straight to the file, stands for the colleague. It bypasses the objects
  // held here, so none of them hears of the change.
  sqlite3* file = nullptr;
  ASSERT_EQ(sqlite3_open(os::ToUtf8(fieldpages::testing::FilePath().str()).c_str(), &file), SQLITE_OK);
  // The leg becomes 100 newer and the computation 200 newer, so the computation still comes after
  // the leg. Compared with the time that the held traverse read earlier, the leg would look newer
  // than the results; the answer is right only if the traverse's row is read again.
  EXPECT_EQ(sqlite3_exec(file,
                         "UPDATE \"xdb.anna.SDB_1__COGOSimpleMeas\" SET SDB_LatestMod = SDB_LatestMod + 100;"
                         "UPDATE \"xdb.anna.SDB_1__COGO_Traverse\" SET SDB_LatestMod = SDB_LatestMod + 200, "
                         "SDB_LatestComp = SDB_LatestComp + 200",
                         nullptr, nullptr, nullptr),
            SQLITE_OK)
      << sqlite3_errmsg(file);
  sqlite3_close(file);
  EXPECT_EQ(StateOf(traverse), voskSurveyComputationStateValid);
}

TEST_F(SharedTraverse, StaysValidForThoseWhoseStartPointGetsAnotherName) {
  // The survey member is swapped while the start point is made, so the point comes from another
  // survey than the traverse that begins at it. Both surveys get locked, each while it is the
  // current one.
  const Ref<ISurvey> roads = std::exchange(survey, NewSurvey(u"Bridges"));
  ASSERT_EQ(survey.As<ISurveyLock>()->Lock(), S_OK);
  const auto start = NewPoint(u"A", 1000, 1000);
  survey = roads;
  ASSERT_EQ(survey.As<ISurveyLock>()->Lock(), S_OK);
  // The point from the other survey gets a coordinate here, which is what the traverse can start
  // from.
  EXPECT_EQ(start->AddCoordinate(NewCoordinate(1000, 1000)), S_OK);
  Store(start);
  const auto traverse = Begin(start, voskSurveyCOGOTraverseTypeBearing, voskSurveyCOGOTraverseAdjustNone);
  Go(traverse, NewPoint(u"1"), 100, 100);
  ASSERT_EQ(Compute(traverse), S_OK);
  // Gives back the lock of the traverse's survey only. The point can still be renamed under the
  // other lock, as would happen when somebody works over there.
  ASSERT_EQ(survey.As<ISurveyLock>()->Unlock(), S_OK);
  EXPECT_EQ(start->put_Name(String(u"B").get()), S_OK);
  Store(start);
  // Renaming and storing changes the point's row but not its place, so the results still hold.
  EXPECT_EQ(StateOf(traverse), voskSurveyComputationStateValid);
}

// It can be computed without, and has other results then.
TEST_F(LinkTraverse, IsOutOfDateWithoutItsForesight) {
  const auto traverse = Measure(0, voskSurveyCOGOTraverseAdjustCompass);
  ASSERT_EQ(Compute(traverse), S_OK);
  EXPECT_EQ(fore->DeleteCoordinate(CurrentOf(fore)), S_OK);
  // Storing the point after its coordinate was deleted makes the loss visible in the point itself.
  // The next test covers the case where the point shows nothing.
  Store(fore);
  EXPECT_TRUE(StateOf(traverse) & voskSurveyComputationStateOutOfDate);
  ASSERT_EQ(Compute(traverse), S_OK);
  EXPECT_EQ(StateOf(traverse), voskSurveyComputationStateValid);
}

// Of a colleague's point, which doesn't become newer by that, or the colleague has deleted the point itself.
TEST_F(LinkTraverse, IsOutOfDateUntilItIsComputedWithoutALostForesight) {
  const auto traverse = Measure(0.01, voskSurveyCOGOTraverseAdjustCompass);
  // Computes before and after each loss. The second computation must settle the matter: a traverse
  // that went on missing its foresight would be out of date for ever, however often it was
  // computed.
  const auto lose = [&](const std::function<HRESULT()>& what) {
    ASSERT_EQ(Compute(traverse), S_OK);
    EXPECT_EQ(StateOf(traverse), voskSurveyComputationStateValid);
    EXPECT_EQ(what(), S_OK);
    EXPECT_TRUE(StateOf(traverse) & voskSurveyComputationStateOutOfDate);
    ASSERT_EQ(Compute(traverse), S_OK);
    EXPECT_EQ(StateOf(traverse), voskSurveyComputationStateValid);
  };
  // Deletes the coordinate object directly instead of through its point, so the point is not
  // stored. The undo gives the foresight its coordinate back for the second case, in which the
  // relationship goes and the point stays.
  DoAndUndo([&] { lose([&] { return CurrentOf(fore).As<ISurveyObject>()->Delete(); }); });
  lose([&] {
    return traverse.As<IRelsEdit>()->RemoveRels(voskSurveySOSurveyPoint,
                                                voskSurveyCOGOTraverseRoleForesightPoint);
  });
}

// A colleague has deleted it while the traverse was measured.
TEST_F(LinkTraverse, IsOutOfDateWithoutAPointToBeginAt) {
  const auto traverse = Measure(0, voskSurveyCOGOTraverseAdjustCompass);
  const auto relations = traverse.As<IRelsEdit>();
  ASSERT_EQ(Compute(traverse), S_OK);
  for (const int32_t role :
       {voskSurveyCOGOTraverseRoleStartPoint, voskSurveyCOGOTraverseRoleBacksightPoint}) {
    // In the second round this also proves that ResetRels has restored the start point's
    // relationship: the traverse is valid again although nothing was computed since.
    EXPECT_EQ(StateOf(traverse), voskSurveyComputationStateValid);
    EXPECT_EQ(relations->RemoveRels(voskSurveySOSurveyPoint, role), S_OK);
    EXPECT_TRUE(StateOf(traverse) & voskSurveyComputationStateOutOfDate);
    EXPECT_EQ(relations->ResetRels(voskSurveySOSurveyPoint), S_OK);
  }
}

TEST_F(LinkTraverse, HasNoFiguresAfterAnUndo) {
  const auto traverse = Measure(0, voskSurveyCOGOTraverseAdjustCompass);
  const auto results = traverse.As<ICOGOTraverseResults>();
  double east = 0;
  // The figures exist inside the edit operation, as the second call shows. They live in the object
  // and not in a row, so the undo has to make the traverse drop them along with the coordinates
  // they describe.
  DoAndUndo([&] {
    EXPECT_EQ(Compute(traverse), S_OK);
    EXPECT_EQ(results->get_MisclosureEast(&east), S_OK);
  });
  EXPECT_EQ(results->get_MisclosureEast(&east), E_FAIL);
  SequenceOf(traverse);  // a form looks at the legs
  // Reading the legs loads the traverse's data again, and that must not bring the old figures
  // back.
  EXPECT_EQ(results->get_MisclosureEast(&east), E_FAIL);
}

TEST_F(LinkTraverse, HasItsLegsAgainWhenARemovalIsRefused) {
  const auto traverse = Measure(0, voskSurveyCOGOTraverseAdjustNone);
  int32_t count = 0;
  // The removal itself succeeds and changes the sequence in memory; then the operation is aborted.
  // The three legs have to come back from what is stored.
  DoAndAbort([&] { EXPECT_EQ(SequenceOf(traverse)->RemoveMeasurement(1), S_OK); });
  EXPECT_EQ(SequenceOf(traverse)->get_Count(&count), S_OK);
  EXPECT_EQ(count, 3);
}

// Its coordinate was gone meanwhile.
TEST_F(LinkTraverse, HasItsResultsAgainWhenALegLeadsBack) {
  const auto traverse = Measure(0, voskSurveyCOGOTraverseAdjustCompass);
  ASSERT_EQ(Compute(traverse), S_OK);
  // Holding the coordinate keeps this very object alive while its row is deleted and restored, so
  // the traverse may meet it again after the undo.
  const Ref<IKVCoordinate> held = CurrentOf(first);
  DoAndUndo([&] {
    const auto leg = LegOf(traverse, 0);
    // Once the first leg leads to X, nothing places the old target any more and it loses its
    // coordinate. The undo brings back the leg and the coordinate, and the result below has to
    // connect the two again.
    EXPECT_EQ(leg->put_ToPoint(NewPoint(u"X").As<ISurveyPoint>()), S_OK);
    Store(traverse, leg);
    EXPECT_EQ(Compute(traverse), S_OK);
  });
  Ref<IEnumCOGOMeasurementResult> legs;
  Ref<ISurveyCoordinate> coordinate;
  ASSERT_EQ(traverse.As<ICOGOTraverseResults>()->get_MeasurementResults(legs.Out()), S_OK);
  EXPECT_EQ(legs->NextMeasResult(nullptr, nullptr, coordinate.Out()), S_OK);
  EXPECT_NEAR(Number(coordinate, &ISurveyCoordinate::get_Easting), 1120.0054, 1e-4);
}

TEST_F(LinkTraverse, TurnsGivenDirections) {
  // The grid correction turns directions by 0.5 gon and the traverse is measured with the same
  // 0.5. The two must cancel out, which is why the points lie where they do without either.
  Correct(1, 0.5);
  const auto traverse = Measure(0.5, voskSurveyCOGOTraverseAdjustCompass);
  ASSERT_EQ(Compute(traverse), S_OK);
  ExpectAt(first, 1120.0054, 1080.0025);
  ExpectAt(second, 1229.9933, 1050.0027);
}

// Directions that come from points follow the grid. Other changes nobody can tell from a given direction.
TEST_F(LinkTraverse, TellsWhatDoesNotFollowItsPoints) {
  const auto traverse = Measure(0, voskSurveyCOGOTraverseAdjustCompass);
  // Clears the error object first, so that a remark left by an earlier call isn't taken for a new
  // one. Text comes back only for S_FALSE, that is, when the traverse was computed and has
  // something to say about it.
  const auto remarks = [&] {
    Ref<IErrorInfo> error;
    com::SetErrorInfo(nullptr);
    const HRESULT computed = Compute(traverse, first);
    com::GetErrorInfo(&error);
    return computed == S_FALSE ? common::DescribeErrorInfo(error) : std::u16string();
  };
  // Changes the coordinate in place rather than adding another, so the point keeps the same
  // current coordinate with other values.
  const auto move = [&](const Ref<IKVPoint>& point, double x) {
    const Ref<IKVCoordinate> place = CurrentOf(point);
    EXPECT_EQ(place->put_Easting(Variant(x)), S_OK);
    EXPECT_EQ(place.As<ISurveyObject>()->Store(), S_OK);
  };
  common::ComputationSettings settings(survey);
  // Going from 0.5 to 0.2 gon changes the correction after the traverse was measured. Directions
  // derived from points turn with it, so the first point stays where it was and there is nothing
  // to remark.
  for (const double gons : {0.5, 0.2}) {
    Correct(1, gons);
    EXPECT_EQ(settings.Store(), S_OK);
    EXPECT_EQ(remarks(), u"");
    ExpectAt(first, 1120.0054, 1080.0025);
  }
  // One millimetre away from 900. The coordinate has become newer, but so small a move must not
  // raise a remark.
  move(back, 900.001);
  EXPECT_EQ(remarks(), u"") << "less than a centimetre";
  // From here on the foresight has a direction of its own, 25, in place of the one that follows
  // from the two points.
  EXPECT_EQ(
      traverse->put_ForesightMeasurement(CogoDataset::Measure(end, fore, 25, kNone).As<ISimpleMeasurement>()),
      S_OK);
  // The new name makes the point's row newer without moving it. The remark further down has to use
  // this name, so it is read when the traverse is computed.
  EXPECT_EQ(fore->put_Name(String(u"E").get()), S_OK);
  Store(fore);
  EXPECT_EQ(remarks(), u"") << "given on purpose";
  move(fore, 1400.3);
  const std::u16string changed =
      u"Points have moved since the direction to E was given. "
      u"Under \"Parameters\", empty it to renew it, or type it again to keep it.";
  EXPECT_EQ(remarks(), changed);

  EXPECT_EQ(first->AddCoordinate(NewCoordinate(1122, 1080)), S_OK);
  // A limit this small is exceeded, which adds a third remark. They come in a fixed order: other
  // coordinates first, then directions that no longer fit, then the closure.
  EXPECT_EQ(traverse->put_MisclosureLimit(Variant(0.001)), S_OK);
  const std::u16string all = remarks();
  EXPECT_TRUE(all.starts_with(u"1 has another coordinate, too, ")) << os::ToUtf8(all);
  EXPECT_TRUE(
      all.ends_with(changed + u"\nThe closure exceeds its limits. The traverse is computed all the same."))
      << os::ToUtf8(all);
}

TEST_F(LinkTraverse, NeedsABacksightThatLeadsAway) {
  const auto traverse = Begin(start, voskSurveyCOGOTraverseTypeAngleRight, voskSurveyCOGOTraverseAdjustNone);
  // From the start to the start: both points have coordinates, but no direction follows from them,
  // so there is nothing to turn the first angle from.
  EXPECT_EQ(traverse->put_BacksightMeasurement(
                CogoDataset::Measure(start, start, 100, kNone).As<ISimpleMeasurement>()),
            S_OK);
  Go(traverse, first, 200, 50);
  EXPECT_EQ(Compute(traverse), E_FAIL);
}

// Ten metres back from the end, along the last leg.
TEST_F(LinkTraverse, HasSideshotsFromItsEnd) {
  const auto traverse = Measure(0, voskSurveyCOGOTraverseAdjustNone);
  const auto side = NewPoint(u"S");
  // An angle of 0 at the end points back along the last leg, whose bearing is about 51.34 degrees.
  // Ten metres that way give 1330 - 7.809 = 1322.191 and 1130 - 6.247 = 1123.753. The sideshot
  // starts from the known end under both methods; the tolerance leaves room for the slight turn of
  // the last leg.
  Go(traverse, side, 0, 10, voskSurveyCOGOTraverseMeasTypeSideshot);
  for (const auto method : {voskSurveyCOGOTraverseAdjustNone, voskSurveyCOGOTraverseAdjustCompass}) {
    EXPECT_EQ(traverse->put_AdjustmentMethod(method), S_OK);
    ASSERT_EQ(Compute(traverse, side), S_OK);
    ExpectAt(side, 1322.191, 1123.753, 2e-3);
  }
}

// Else it would have to be computed before itself.
TEST_F(LinkTraverse, LeavesTheKnownPointsThatItChecksInTheirPlace) {
  const auto traverse = Measure(0, voskSurveyCOGOTraverseAdjustCompass);
  // Both sideshots lead to points that the traverse itself depends on. Each must still have one
  // coordinate afterwards and not get a second from here.
  for (const auto& checked : {back, fore})
    Go(traverse, checked, 10, 50, voskSurveyCOGOTraverseMeasTypeSideshot);
  ASSERT_EQ(Compute(traverse), S_OK);
  ExpectAt(second, 1229.9933, 1050.0027);
  for (const auto& checked : {back, fore}) EXPECT_EQ(CoordinatesOf(checked), 1);
  ExpectAt(back, 900, 1200);
  int32_t count = 0;
  EXPECT_EQ(Order()->get_Count(&count), S_OK);
  // The traverse is still part of the order of computations, which it could not be if it waited
  // for its own results.
  EXPECT_EQ(count, 1);
}

TEST_F(LinkTraverse, LeavesItsStartTheOnlyPlaceItHas) {
  const auto traverse = Measure(0, voskSurveyCOGOTraverseAdjustNone);
  // The first point has its coordinate from this traverse. Once it is the start it no longer
  // counts as a result, and clearing it would leave the traverse nowhere to begin.
  EXPECT_EQ(traverse->put_StartPoint(first.As<ISurveyPoint>()), S_OK);
  EXPECT_TRUE(CurrentOf(first));
}

TEST_F(LinkTraverse, CanEndInTheOpen) {
  const auto traverse = Measure(0, voskSurveyCOGOTraverseAdjustCompass);
  const auto side = NewPoint(u"S");
  EXPECT_EQ(traverse->put_ForesightMeasurement(nullptr), S_OK);
  EXPECT_EQ(traverse->put_EndPoint(nullptr), S_OK);
  const auto open = NewPoint(u"3");
  // The last leg has to lead elsewhere too, because its old target still has a known coordinate.
  EXPECT_EQ(LegOf(traverse, 2)->put_ToPoint(open.As<ISurveyPoint>()), S_OK);
  Store(traverse, LegOf(traverse, 2));
  // Run with and without the sideshot, and the length must be 386.317 both times: the ten metres
  // to the side don't belong to the traverse's own length.
  const auto computeLegs = [&] {  // without sideshots
    double length = 0;
    ASSERT_EQ(Compute(traverse), S_OK);
    EXPECT_EQ(traverse.As<ICOGOTraverseResults>()->get_TotalSideLength(&length), S_OK);
    EXPECT_NEAR(length, 144.234 + 114.012 + 128.071, 1e-6);
  };
  computeLegs();
  Go(traverse, side, 0, 10, voskSurveyCOGOTraverseMeasTypeSideshot);
  computeLegs();
  // The compass method is still set, but without a known end there is nothing to share out, so
  // these are the unadjusted places.
  ExpectAt(second, 1230.0074, 1050.0010);
  ExpectAt(open, 1330.0211, 1129.9975);
  // Ten metres back.
  ExpectAt(side, 1330.0211 - 10 * std::sin(51.3401 * kDegree), 1129.9975 - 10 * std::cos(51.3401 * kDegree),
           1e-3);
  double east = 0;
  // S_FALSE and not a failure: an open traverse simply has no misclosure.
  EXPECT_EQ(traverse.As<ICOGOTraverseResults>()->get_MisclosureEast(&east), S_FALSE);
}

struct TraversesInFeet : Traverses {
  TraversesInFeet() : Traverses(2227) {}
};

TEST_F(TraversesInFeet, MeasureInMetres) {
  // The US survey foot in metres. The start's 1000 m are 3280.833 ft in the grid, and the leg of
  // 100 m adds 328.083 ft, which gives 3608.917 ft north.
  const double foot = 1200.0 / 3937;
  const auto start = NewPoint(u"A", 1000 / foot, 1000 / foot), to = NewPoint(u"1");
  const auto traverse = Begin(start, voskSurveyCOGOTraverseTypeBearing, voskSurveyCOGOTraverseAdjustNone);
  Go(traverse, to, 0, 100);
  // Checked before computing as well: a stored leg already places its target, and that path has to
  // convert the length just as the computation does.
  ExpectAt(to, 1000 / foot, 1100 / foot);
  ASSERT_EQ(Compute(traverse), S_OK);
  ExpectAt(to, 1000 / foot, 1100 / foot);
}

// An arc of 50 m radius and 60 degrees; its centre lies at 30 degrees.
struct ArcTraverse : Traverses {
  Ref<IKVPoint> to = NewPoint(u"1");
  Ref<ICOGOTraverse> traverse =
      Begin(NewPoint(u"A", 1000, 1000), voskSurveyCOGOTraverseTypeBearing, voskSurveyCOGOTraverseAdjustNone);

  // Describes the leg by its radius of 50 and an arc length of 52.36, which is 60 degrees, with
  // the reference angle leading to the centre. From A at 1000, 1000 the centre is 1025, 1043.3013;
  // the right solution ends at 975, 1043.3013 and the left one at 1050, 1000. The measurements
  // have neither points nor a direction, just a length.
  Ref<ICOGOTraverseMeasurement> Turn(voskSurveyCOGOCircularCurveSolutionType side) {
    const auto leg = NewLeg(traverse, to);
    const auto radius = Measure(nullptr, nullptr, kNone, 50);
    const auto arc = Measure(nullptr, nullptr, kNone, 50 * std::numbers::pi / 3);
    EXPECT_EQ(leg->put_RefDirectionType(voskSurveyCOGOTraverseRefDirTypeCP), S_OK);
    EXPECT_EQ(leg->put_Solution(side), S_OK);
    EXPECT_EQ(leg->SetMeasurement1(voskSurveyCOGOTraverseCurveTypeRA, radius), S_OK);
    // The second value must be a curve element of another kind than the first: a straight distance
    // or a second radius is refused, and the leg stays usable for the arc length that follows.
    EXPECT_EQ(leg->SetMeasurement2(kStraight, arc), E_INVALIDARG);
    EXPECT_EQ(leg->SetMeasurement2(voskSurveyCOGOTraverseCurveTypeRA, arc), E_INVALIDARG);
    EXPECT_EQ(leg->SetMeasurement2(voskSurveyCOGOTraverseCurveTypeAL, arc), S_OK);
    EXPECT_EQ(leg->put_RefAngle(Variant(30 * kDegree)), S_OK);
    Store(traverse, leg);
    return leg;
  }
};

TEST_F(ArcTraverse, LeadsAroundACentre) {
  const auto leg = Turn(voskSurveyCOGOCircularCurveRightSolution);
  // Direction and distance are those of the chord: 2 * 50 * sin(30) = 50, and half of the 60
  // degrees separates it from the tangent at 300, hence 330.
  EXPECT_NEAR(Value(leg, &ICOGOTraverseMeasurement::get_Direction), 330 * kDegree, 1e-9);
  EXPECT_NEAR(Value(leg, &ICOGOTraverseMeasurement::get_Distance), 50, 1e-9);
  ExpectAt(to, 975, 1043.3013);
  Ref<IHostGeometry> shape;
  double radius = 0;
  // Starts as true so that the check below fails if the getter leaves it alone. A right turn runs
  // clockwise.
  VARIANT_BOOL left = VARIANT_TRUE;
  ASSERT_EQ(leg->get_Shape(shape.Out()), S_OK);
  ASSERT_TRUE(shape.As<IHostCircularArc>());
  EXPECT_EQ(shape.As<IHostCircularArc>()->get_Radius(&radius), S_OK);
  EXPECT_EQ(shape.As<IHostCircularArc>()->get_IsCounterClockwise(&left), S_OK);
  EXPECT_NEAR(radius, 50, 1e-3);
  EXPECT_FALSE(left);
  // Features know the end by the point's id.
  Ref<IHostPoint> end;
  // The two ids start out different, so that two calls that write nothing can't pass for equal.
  int32_t id = 0, pointId = -1;
  EXPECT_EQ(shape.As<IHostSegment>()->get_ToPoint(end.Out()), S_OK);
  EXPECT_EQ(end->get_ID(&id), S_OK);
  EXPECT_EQ(to.As<ISurveyPoint>()->get_UniqueID(&pointId), S_OK);
  EXPECT_EQ(id, pointId);
}

TEST_F(ArcTraverse, TellsThatThereIsNone) {
  const auto leg = Turn(voskSurveyCOGOCircularCurveRightSolution);
  // The chord is longer than the diameter of 100, so no circle of this radius passes through both
  // ends.
  const auto chord = Measure(nullptr, nullptr, kNone, 101);
  EXPECT_EQ(leg->SetMeasurement2(voskSurveyCOGOTraverseCurveTypeCH, chord), S_OK);
  EXPECT_EQ(leg->Store(nullptr), S_OK);
  EXPECT_EQ(WhyNot(traverse), u"There is no arc to '1' with these values.");
}

// Measured on the ground, like straight legs.
TEST_F(ArcTraverse, IsScaledToTheGrid) {
  // Scales lengths and leaves directions alone: 50 * 0.9996 = 49.98, and the end moves to 1000 -
  // 24.99 = 975.01 east.
  Correct(0.9996, 0);
  const auto leg = Turn(voskSurveyCOGOCircularCurveRightSolution);
  EXPECT_NEAR(Value(leg, &ICOGOTraverseMeasurement::get_Direction), 330 * kDegree, 1e-9);
  EXPECT_NEAR(Value(leg, &ICOGOTraverseMeasurement::get_Distance), 49.98, 1e-9);
  ExpectAt(to, 975.01, 1043.28395);
  // A chord as long as the radius also spans 60 degrees, so the end must stay the same. It would
  // not if the radius were scaled and the chord were taken as it is.
  const auto chord = Measure(nullptr, nullptr, kNone, 50);
  EXPECT_EQ(leg->SetMeasurement2(voskSurveyCOGOTraverseCurveTypeCH, chord), S_OK);
  EXPECT_NEAR(Value(leg, &ICOGOTraverseMeasurement::get_Distance), 49.98, 1e-9);
  ASSERT_EQ(Compute(traverse), S_OK);
  ExpectAt(to, 975.01, 1043.28395);
  Ref<IHostGeometry> shape;
  double radius = 0;
  ASSERT_EQ(leg->get_Shape(shape.Out()), S_OK);
  EXPECT_EQ(shape.As<IHostCircularArc>()->get_Radius(&radius), S_OK);
  // The tolerance of a millimetre still tells the scaled radius from the measured 50.
  EXPECT_NEAR(radius, 49.98, 1e-3);
}

TEST_F(ArcTraverse, IsFoundAsItWasStored) {
  Turn(voskSurveyCOGOCircularCurveLeftSolution);
  ExpectAt(to, 1050, 1000);
  // Asks for the stored value anew on each call and yields null unless it holds an object, so the
  // test stops before it uses a missing stream.
  const auto bytes = [&] {
    Variant value;
    EXPECT_EQ(traverse.As<ISurveyObject>()->get_Value(voskSurveyCOGOTraverseParameters, &value), S_OK);
    return value.vt == VT_UNKNOWN ? com::Query<IStream>(value.punkVal) : nullptr;
  };
  uint64_t size = 0;
  ASSERT_TRUE(bytes());
  EXPECT_EQ(bytes()->GetSize(&size), S_OK);
  // Pins the length of what is stored for one curved leg. Rows written earlier have to stay
  // readable, so a change of the layout should show up here.
  EXPECT_EQ(size, 44);

  Reopen(&traverse);
  // The leg is changed but not stored itself. It has to mark its traverse as dirty, or storing the
  // traverse would skip the new solution.
  EXPECT_EQ(LegOf(traverse, 0)->put_Solution(voskSurveyCOGOCircularCurveRightSolution), S_OK);
  VARIANT_BOOL dirty = VARIANT_FALSE;
  EXPECT_EQ(traverse.As<ISurveyObject>()->IsDirty(&dirty), S_OK);
  EXPECT_TRUE(dirty);
  EXPECT_EQ(traverse.As<ISurveyObject>()->Store(), S_OK);
  Reopen(&traverse);
  const auto leg = LegOf(traverse, 0);
  EXPECT_NEAR(Value(leg, &ICOGOTraverseMeasurement::get_Direction), 330 * kDegree, 1e-9);
  EXPECT_TRUE(Same(PointOf(leg, &ICOGOTraverseMeasurement::get_ToPoint), to));

  // Straight again: the bearing is that of the new measurement.
  const auto length = Measure(nullptr, nullptr, 50, 20);
  EXPECT_EQ(leg->SetMeasurement2(voskSurveyCOGOTraverseCurveTypeNone, nullptr), S_OK);
  EXPECT_EQ(leg->SetMeasurement1(kStraight, length), S_OK);
  EXPECT_EQ(traverse.As<ISurveyObject>()->Store(), S_OK);
  Reopen(&traverse);
  EXPECT_NEAR(Value(LegOf(traverse, 0), &ICOGOTraverseMeasurement::get_Direction), 50 * kGon, 1e-9);
}

// Neither a radius nor a bare angle leads to the target.
TEST_F(ArcTraverse, FindsItsTargetAgain) {
  const auto leg = NewLeg(traverse, to);
  Ref<ICompositeMeasurement> angle;
  ASSERT_EQ(
      Class<ICompositeMeasurementClass>(u"COGOCompositeMeas")->NewCompositeMeasurement(survey, angle.Out()),
      S_OK);
  // Half the central angle, 50 gon or 45 degrees, so the arc is a quarter circle. It starts
  // northwards with a radius of 100 and turns right around 1100, 1000, which ends it at 1100,
  // 1100.
  EXPECT_EQ(angle.As<ICOGOCompositeMeas>()->put_SubType(voskSurveyCOGOMeasurementAngle), S_OK);
  EXPECT_EQ(angle.As<ICOGOCompositeMeas>()->SetAngle(voskSurveyCOGOAnglePlanar, Variant(50.0)), S_OK);
  EXPECT_EQ(leg->put_RefDirectionType(voskSurveyCOGOTraverseRefDirTypeTA), S_OK);
  EXPECT_EQ(leg->put_Solution(voskSurveyCOGOCircularCurveRightSolution), S_OK);
  EXPECT_EQ(leg->SetMeasurement1(voskSurveyCOGOTraverseCurveTypeHDE, angle), S_OK);
  EXPECT_EQ(leg->SetMeasurement2(voskSurveyCOGOTraverseCurveTypeRA, Measure(nullptr, nullptr, kNone, 100)),
            S_OK);
  EXPECT_EQ(leg->put_RefAngle(Variant(0.0)), S_OK);
  Store(traverse, leg);
  Reopen(&traverse);
  // Neither measurement names a point, so the target can't be found through them. It has to come
  // from what the traverse itself has stored.
  EXPECT_TRUE(Same(PointOf(LegOf(traverse, 0), &ICOGOTraverseMeasurement::get_ToPoint), to));
  EXPECT_EQ(Compute(traverse), S_OK);
  ExpectAt(to, 1100, 1100);
}

TEST_F(ArcTraverse, LeavesAloneWhatItCannotRead) {
  Turn(voskSurveyCOGOCircularCurveLeftSolution);
  // Three bytes are too few for the parameters of a leg. They are put in as a raw value, past the
  // checks of the traverse.
  const auto damaged = com::NewMemoryStream({std::byte{2}, std::byte{0}, std::byte{1}});
  EXPECT_EQ(traverse.As<ISurveyObject>()->put_Value(voskSurveyCOGOTraverseParameters,
                                                    Variant(damaged.As<IUnknown>().get())),
            S_OK);
  EXPECT_EQ(traverse.As<ISurveyObject>()->Store(), S_OK);
  Reopen(&traverse);
  Ref<ICOGOTraverseMeasurementSequence> sequence;
  uint64_t size = 0;
  Variant value;
  // What would need the legs fails, whether it reads or changes them. The name has nothing to do
  // with them and can still be set.
  EXPECT_TRUE(FAILED(traverse->get_MeasSequence(sequence.Out())));
  EXPECT_TRUE(FAILED(traverse->put_StartPoint(to.As<ISurveyPoint>())));
  EXPECT_EQ(traverse->put_Name(String(u"T1").get()), S_OK);
  EXPECT_EQ(traverse.As<ISurveyObject>()->Store(), S_OK);
  Reopen(&traverse);
  EXPECT_EQ(traverse.As<ISurveyObject>()->get_Value(voskSurveyCOGOTraverseParameters, &value), S_OK);
  ASSERT_EQ(value.vt, VT_UNKNOWN);
  EXPECT_EQ(com::Query<IStream>(value.punkVal)->GetSize(&size), S_OK);
  // Still three bytes: storing the traverse for another reason must not replace what it couldn't
  // read with an empty list of legs.
  EXPECT_EQ(size, 3);
}

TEST_F(Traverses, CanEndAtALevelledPoint) {
  const auto end = NewPoint(u"1");
  const auto height = NewCoordinate(0, 0);
  // Takes easting and northing away and leaves a height, so the end has a coordinate but no
  // position. It must not count as a known end; the leg of 50 m east places it at 1050.
  EXPECT_EQ(height.As<ICoordinate>()->SetPosition(Variant(), Variant(), Variant(12.5)), S_OK);
  EXPECT_EQ(height.As<ISurveyObject>()->Store(), S_OK);
  EXPECT_EQ(end->AddCoordinate(height), S_OK);
  Store(end);
  const auto traverse =
      Begin(NewPoint(u"A", 1000, 1000), voskSurveyCOGOTraverseTypeBearing, voskSurveyCOGOTraverseAdjustNone);
  EXPECT_EQ(traverse->put_EndPoint(end.As<ISurveyPoint>()), S_OK);
  Go(traverse, end, 100, 50);
  ASSERT_EQ(Compute(traverse, end), S_OK);
  ExpectAt(end, 1050, 1000);
}

TEST_F(Traverses, ChainTheirLegs) {
  const auto a = NewPoint(u"A", 1000, 1000), p = NewPoint(u"1"), q = NewPoint(u"2"), r = NewPoint(u"3"),
             s = NewPoint(u"S");
  const auto traverse = Begin(a, voskSurveyCOGOTraverseTypeBearing, voskSurveyCOGOTraverseAdjustNone);
  const auto first = Go(traverse, p, 100, 10);
  // A sideshot in the middle: it starts at the same point as the next leg, and that leg doesn't go
  // on from its target.
  const auto side = Go(traverse, s, 0, 5, voskSurveyCOGOTraverseMeasTypeSideshot);
  const auto second = Go(traverse, q, 100, 10), third = Go(traverse, r, 100, 10);
  const auto from = [&](const auto& leg) { return PointOf(leg, &ICOGOTraverseMeasurement::get_FromPoint); };
  EXPECT_TRUE(Same(from(side), p));
  EXPECT_TRUE(Same(from(second), p));
  EXPECT_TRUE(Same(from(third), q));
  ExpectAt(r, 1030, 1000);

  const auto other = NewPoint(u"4");
  // Leading the first leg elsewhere moves the start of the sideshot and of the second leg with it,
  // and the old target loses the coordinate that it had from here.
  EXPECT_EQ(first->put_ToPoint(other.As<ISurveyPoint>()), S_OK);
  EXPECT_TRUE(Same(from(side), other));
  EXPECT_TRUE(Same(from(second), other));
  EXPECT_EQ(CoordinatesOf(p), 0);
  // As a sideshot the second leg no longer carries the traverse on, so the third begins where the
  // second does.
  EXPECT_EQ(second->put_MeasurementType(voskSurveyCOGOTraverseMeasTypeSideshot), S_OK);
  EXPECT_TRUE(Same(from(third), other));

  const auto sequence = SequenceOf(traverse);
  Ref<ICOGOTraverseMeasurement> leg;
  EXPECT_EQ(sequence->NewMeasurement(0, leg.Out()), E_FAIL);
  // There are four legs, at positions 0 to 3, so 4 is out of range.
  EXPECT_EQ(sequence->NewMeasurement(4, leg.Out()), E_INVALIDARG);
  EXPECT_EQ(sequence->RemoveMeasurement(4), E_INVALIDARG);
  EXPECT_EQ(sequence->RemoveMeasurement(0), S_OK);
  // With the first leg gone, the traverse's start point takes its place as the station.
  EXPECT_TRUE(Same(from(side), a));
  // Legs that outlive their traverse have nothing to measure with.
  EXPECT_EQ(sequence->Clear(), S_OK);
  // The leg is still held here although the sequence was cleared. It must fail cleanly and not
  // place its target again.
  EXPECT_EQ(third->Compute(), E_FAIL);
  EXPECT_EQ(CoordinatesOf(r), 0);
}

TEST_F(Traverses, TellWhatIsMissing) {
  // No start point at all, so the message can't name a leg.
  EXPECT_EQ(WhyNot(Begin(nullptr, voskSurveyCOGOTraverseTypeBearing, voskSurveyCOGOTraverseAdjustNone)),
            u"A point, its coordinate or a value is missing.");
  const auto a = NewPoint(u"A", 1000, 1000), p = NewPoint(u"1"), q = NewPoint(u"2");
  const auto traverse = Begin(a, voskSurveyCOGOTraverseTypeBearing, voskSurveyCOGOTraverseAdjustNone);
  const auto leg = Go(traverse, p, 100, 10);
  Go(traverse, q, 100, 10);
  // The length of 0 makes this sideshot incomplete. It comes last and is a mere sideshot, and yet
  // the traverse refuses to be computed.
  Go(traverse, NewPoint(u"S"), 100, 0, voskSurveyCOGOTraverseMeasTypeSideshot);
  EXPECT_EQ(WhyNot(traverse), u"The measurement to 'S' is incomplete.");
  EXPECT_EQ(leg->put_RefAngle(Variant()), S_OK);
  EXPECT_EQ(leg->Store(nullptr), S_OK);
  // Two measurements are incomplete by now, and the first in the order of the legs is named.
  EXPECT_EQ(WhyNot(traverse), u"The measurement to '1' is incomplete.");
}

// Its former end gets a place from it, but only with the others.
TEST_F(LinkTraverse, LeavesNoCoordinatesWhenItCantBeComputed) {
  const auto traverse = Measure(0, voskSurveyCOGOTraverseAdjustCompass);
  ASSERT_EQ(Compute(traverse), S_OK);
  const auto leg = Go(traverse, NewPoint(u"3"), 100, 50);
  Go(traverse, NewPoint(u"4"), 100, 50);
  // Taking the end away allows the traverse to go on behind it. The refusal below therefore comes
  // from the missing angle and not from the end.
  EXPECT_EQ(traverse->put_EndPoint(nullptr), S_OK);
  EXPECT_EQ(leg->put_RefAngle(Variant()), S_OK);
  EXPECT_EQ(leg->Store(nullptr), S_OK);
  EXPECT_EQ(traverse.As<ISurveyObject>()->Store(), S_OK);
  const int32_t before = Count(u"Coordinate");
  EXPECT_EQ(WhyNot(traverse), u"The measurement to '3' is incomplete.");
  // The three legs before the gap could be computed, but their coordinates must not be written one
  // by one. Nothing is stored until the whole traverse is known to work.
  EXPECT_EQ(Count(u"Coordinate"), before);
  ExpectAt(end, 1330, 1130);
}

TEST_F(LinkTraverse, GoesNoFartherThanItsEnd) {
  const auto traverse = Measure(0, voskSurveyCOGOTraverseAdjustCompass);
  const auto third = NewPoint(u"3");
  Go(traverse, third, 100, 50);
  // A single leg from the end is accepted and leaves the adjustment as it was. Only another leg
  // that starts at its target would lead the traverse on.
  ASSERT_EQ(Compute(traverse), S_OK);
  ExpectAt(second, 1229.9933, 1050.0027);
  Go(traverse, NewPoint(u"4"), 100, 50);
  EXPECT_EQ(WhyNot(traverse), u"The traverse ends at 'B'. It can't go on behind that point.");
}

// Its readings there would be taken for those of the first time.
TEST_F(LinkTraverse, DoesNotGoOnFromItsLastStationAfterItsEnd) {
  const auto traverse = Measure(0, voskSurveyCOGOTraverseAdjustCompass);
  // Sights back along the last leg with its own length, so it hits the second station again. As a
  // check this is fine, and the station keeps its adjusted place.
  Go(traverse, second, 0, 128.071);
  ASSERT_EQ(Compute(traverse), S_OK);
  ExpectAt(second, 1229.9933, 1050.0027);
  Go(traverse, NewPoint(u"3"), 100, 50);
  EXPECT_EQ(WhyNot(traverse), u"The traverse comes to '2' a second time. It can't go on from there.");
}

TEST_F(Traverses, OnlyCheckAStationThatTheySightAgain) {
  const auto a = NewPoint(u"A", 1000, 1000), north = NewPoint(u"N", 1000, 1100), p = NewPoint(u"1"),
             q = NewPoint(u"2"), r = NewPoint(u"3");
  const auto traverse = Begin(a, voskSurveyCOGOTraverseTypeAngleRight, voskSurveyCOGOTraverseAdjustNone);
  EXPECT_EQ(traverse->put_BacksightMeasurement(Measure(a, north, 0, kNone).As<ISimpleMeasurement>()), S_OK);
  Go(traverse, p, 100, 50);
  Go(traverse, q, 100, 50);
  // Sights the station just left, with a small error of 0.1 gon and 2 cm. If the reading were
  // used, the point would move and the next leg would turn from a wrong backsight.
  Go(traverse, p, 0.1, 50.02, voskSurveyCOGOTraverseMeasTypeSideshot);
  ExpectAt(p, 1050, 1000);
  Go(traverse, r, 100, 50);
  ASSERT_EQ(Compute(traverse), S_OK);
  ExpectAt(p, 1050, 1000);
  ExpectAt(q, 1050, 1050);
  // From q the backsight p lies south, and 100 gon to the right of it is west: 50 m from 1050 is
  // 1000 east, at the same northing.
  ExpectAt(r, 1000, 1050);

  // Now a normal leg and not a sideshot. It may end the traverse at a station that was used
  // before, but the next leg would have to start there a second time.
  Go(traverse, q, 0.1, 50);
  ASSERT_EQ(Compute(traverse), S_OK);
  ExpectAt(q, 1050, 1050);
  Go(traverse, NewPoint(u"4"), 100, 50);
  EXPECT_EQ(WhyNot(traverse), u"The traverse comes to '2' a second time. It can't go on from there.");
}

// An end that has no place yet gets it from the traverse.
TEST_F(Traverses, AreComputedBeforeWhatBeginsAtTheirEnd) {
  const auto a = NewPoint(u"A", 1000, 1000), b = NewPoint(u"B"), c = NewPoint(u"C");
  // Made and stored before the traverse, and at that time its start has no place. The order
  // therefore can't simply follow the sequence in which the computations were made.
  const auto next = NewComputation<ICOGODirDist>(u"COGO_DirDist");
  EXPECT_EQ(next->put_DirectionDistance(Measure(b, c, 100, 10)), S_OK);
  EXPECT_EQ(next.As<ISurveyObject>()->Store(), S_OK);
  const auto traverse = Begin(a, voskSurveyCOGOTraverseTypeBearing, voskSurveyCOGOTraverseAdjustCompass);
  EXPECT_EQ(traverse->put_EndPoint(b.As<ISurveyPoint>()), S_OK);
  Go(traverse, b, 100, 50);
  ASSERT_EQ(Compute(traverse), S_OK);
  ExpectAt(b, 1050, 1000);
  ASSERT_EQ(Compute(next, c), S_OK);
  ExpectAt(c, 1060, 1000);

  Ref<IComputationInfo> last;
  int32_t count = 0, lastClass = 0, nextClass = 0;
  const Ref<IComputationSequence> sequence = Order();
  EXPECT_EQ(sequence->get_Count(&count), S_OK);
  ASSERT_EQ(count, 2);
  ASSERT_EQ(sequence->get_ComputationInfo(1, last.Out()), S_OK);
  EXPECT_EQ(last->get_ComputationClassID(&lastClass), S_OK);
  EXPECT_EQ(next.As<ISurveyObject>()->get_SurveyClassID(&nextClass), S_OK);
  // The last of the two is compared by its class: the computation that begins at B has to come
  // after the traverse that places B.
  EXPECT_EQ(lastClass, nextClass);
}

TEST_F(Traverses, ForgetWhatWasUndone) {
  const auto a = NewPoint(u"A", 1000, 1000), p = NewPoint(u"1"), q = NewPoint(u"2"), other = NewPoint(u"3");
  const auto traverse = Begin(a, voskSurveyCOGOTraverseTypeBearing, voskSurveyCOGOTraverseAdjustNone);
  Go(traverse, p, 100, 10);
  DoAndUndo([&] {
    Go(traverse, q, 100, 10);
    const auto first = LegOf(traverse, 0);
    EXPECT_EQ(first->put_ToPoint(other.As<ISurveyPoint>()), S_OK);
    Store(traverse, first);
  });
  // Stored after the undo on purpose: if the traverse still remembered the undone leg or target,
  // this would write it back.
  EXPECT_EQ(traverse.As<ISurveyObject>()->Store(), S_OK);
  int32_t count = 0;
  EXPECT_EQ(SequenceOf(traverse)->get_Count(&count), S_OK);
  EXPECT_EQ(count, 1);
  EXPECT_TRUE(Same(PointOf(LegOf(traverse, 0), &ICOGOTraverseMeasurement::get_ToPoint), p));
}

// Nothing else changes with the target: both points belong to the traverse anyway.
TEST_F(LinkTraverse, ForgetsATargetThatWasUndone) {
  const auto traverse = Measure(0, voskSurveyCOGOTraverseAdjustNone);
  Go(traverse, back, 10, 50, voskSurveyCOGOTraverseMeasTypeSideshot);
  DoAndUndo([&] {
    // Position 3 is the sideshot just added, behind the three legs of the link traverse.
    const auto check = LegOf(traverse, 3);
    EXPECT_EQ(check->put_ToPoint(fore.As<ISurveyPoint>()), S_OK);
    Store(traverse, check);
  });
  EXPECT_TRUE(Same(PointOf(LegOf(traverse, 3), &ICOGOTraverseMeasurement::get_ToPoint), back));
}

TEST_F(Traverses, CloseWhereTheyBegan) {
  const auto a = NewPoint(u"A", 1000, 1000), b = NewPoint(u"B", 1100, 1000), p = NewPoint(u"1"),
             q = NewPoint(u"2");
  auto traverse = Begin(a, voskSurveyCOGOTraverseTypeBearing, voskSurveyCOGOTraverseAdjustCompass);
  Go(traverse, p, 0, 100);
  Go(traverse, q, 100, 100);
  // The way back is 141.4214 m but was measured as 141.46. The traverse therefore ends 0.0386 m
  // beyond A, which is the gap expected below.
  Go(traverse, a, 250, 141.46);
  // Without an end point.
  ASSERT_EQ(Compute(traverse), S_OK);
  ExpectAt(a, 1000, 1000);
  // The start is also the last target, and it must not get a second coordinate from its own
  // traverse.
  EXPECT_EQ(CoordinatesOf(a), 1);
  double gap = 0;
  EXPECT_EQ(traverse.As<ICOGOTraverseResults>()->get_MisclosureDistance(&gap), S_OK);
  EXPECT_NEAR(gap, 0.0386, 1e-3);

  EXPECT_EQ(traverse->put_EndPoint(a.As<ISurveyPoint>()), S_OK);
  ASSERT_EQ(Compute(traverse), S_OK);
  // No leg leads to B, so after reopening the end can't be guessed from the legs. Start and end
  // have to be stored as two different roles.
  EXPECT_EQ(traverse->put_EndPoint(b.As<ISurveyPoint>()), S_OK);
  EXPECT_EQ(traverse.As<ISurveyObject>()->Store(), S_OK);
  Reopen(&traverse);
  EXPECT_TRUE(Same(PointOf(traverse, &ICOGOTraverse::get_StartPoint), a));
  EXPECT_TRUE(Same(PointOf(traverse, &ICOGOTraverse::get_EndPoint), b));
}

// Around a plot, of which two corners are known.
TEST_F(Traverses, MayLeadThroughTheirBacksight) {
  const auto a = NewPoint(u"A", 1000, 1000), b = NewPoint(u"B", 1000, 1100), p = NewPoint(u"1"),
             q = NewPoint(u"2");
  // Keeps hold of the known coordinate, because computing gives the corner another current one and
  // the known one is still needed below.
  const Ref<IKVCoordinate> known = CurrentOf(b);
  const auto traverse = Begin(a, voskSurveyCOGOTraverseTypeAngleRight, voskSurveyCOGOTraverseAdjustCompass);
  EXPECT_EQ(traverse->put_BacksightMeasurement(Measure(a, b, 0, kNone).As<ISimpleMeasurement>()), S_OK);
  EXPECT_EQ(traverse->put_ForesightMeasurement(Measure(a, b, 0, kNone).As<ISimpleMeasurement>()), S_OK);
  Go(traverse, p, 100, 100);
  Go(traverse, q, 100.02, 100.04);
  Go(traverse, b, 100.01, 100.02);
  Go(traverse, a, 100, 100);
  // The traverse gives the corner it was oriented by a new place. Were that place used for the
  // orientation next time, the whole figure would turn a little with each round and q would drift.
  for (int i = 0; i < 3; ++i) {
    ASSERT_EQ(Compute(traverse, b), S_FALSE);  // a known corner moves
    ExpectAt(q, 1100.0493, 1099.9964);         // it doesn't turn after its own result
    ExpectAt(b, 1000.0382, 1100.0218);
  }
  int32_t count = 0;
  EXPECT_EQ(Order()->get_Count(&count), S_OK);
  EXPECT_EQ(count, 1) << "else it is never computed with the others";

  EXPECT_EQ(known->put_Easting(Variant(1000.1)), S_OK);
  EXPECT_EQ(known.As<ISurveyObject>()->Store(), S_OK);
  // Changing the known coordinate counts although it is no longer the current one, since the
  // orientation still rests on it.
  EXPECT_TRUE(StateOf(traverse) & voskSurveyComputationStateOutOfDate);
  ASSERT_EQ(Compute(traverse, b), S_FALSE);
  EXPECT_EQ(StateOf(traverse), voskSurveyComputationStateValid);
}

// Counts the two events, which makes it possible to tell a computation that was begun from one
// that was completed.
struct Listener final : com::Object<Listener, ICOGOComputationEvents> {
  HRESULT OnBeforeCompute() override {
    before++;
    return S_OK;
  }
  HRESULT OnAfterCompute() override {
    after++;
    return S_OK;
  }
  int before = 0, after = 0;
};

TEST_F(Traverses, TellWhenTheyAreComputed) {
  const auto a = NewPoint(u"A", 1000, 1000), p = NewPoint(u"1");
  const auto traverse = Begin(a, voskSurveyCOGOTraverseTypeBearing, voskSurveyCOGOTraverseAdjustNone);
  Ref<Listener> listener;
  uint32_t cookie = 0;
  ASSERT_EQ(com::Create(&listener), S_OK);
  // Connected before the leg is added. Placing a target while a leg is stored is no computation
  // and must raise no event, as the counts below include nothing for it.
  ASSERT_EQ(com::Advise(traverse, listener, ICOGOComputationEvents::iid, &cookie), S_OK);
  Go(traverse, p, 0, 100);
  EXPECT_EQ(Compute(traverse), S_OK);
  // Not one of the known types, so the computation fails after it was announced: two beginnings,
  // but one end.
  EXPECT_EQ(traverse->put_TraverseType(static_cast<voskSurveyCOGOTraverseType>(7)), S_OK);
  EXPECT_EQ(Compute(traverse), E_FAIL);
  EXPECT_EQ(listener->before, 2);
  EXPECT_EQ(listener->after, 1);
  EXPECT_EQ(com::Unadvise(traverse, ICOGOComputationEvents::iid, &cookie), S_OK);
}

// The database comes first among the bases, so it is set up before the survey that uses it and
// outlives it.
struct BusyTraverse : geodb::testing::BusyDatabase, Traverses {};

// A leg without its target would leave it to others.
TEST_F(BusyTraverse, PointsKeepTheirPlacesWithTheNextChange) {
  const auto start = NewPoint(u"A", 1000, 1000);
  auto point = NewPoint(u"1");
  auto traverse = Begin(start, voskSurveyCOGOTraverseTypeBearing, voskSurveyCOGOTraverseAdjustNone);
  Go(traverse, point, 50, 100);
  ASSERT_EQ(Compute(traverse, point), S_OK);
  bool refused = true;
  // Lets the reading of the legs break off a little later in each round, after 20, 40, 60
  // instructions and so on, until it gets through undisturbed. This way an interruption is tried
  // at many places along the way.
  for (int instruction = 20; refused; instruction += 20) {
    Ref<ICOGOTraverseMeasurementSequence> legs;
    Reopen(&traverse);
    // Both objects are read anew in each round, so nothing from an earlier and successful reading
    // helps out.
    point.Reset();
    failAfter = instruction;
    // The result is left unchecked because the reading is meant to fail in most rounds. What
    // counts is what the next change does to the point.
    traverse->get_MeasSequence(legs.Out());
    // A counter that has reached 0 means the interruption struck. Setting it to 0 also switches it
    // off, so that the following calls run undisturbed.
    refused = std::exchange(failAfter, 0) == 0;
    EXPECT_EQ(traverse->put_StartPoint(start.As<ISurveyPoint>()), S_OK);
    point = Find(u"1");
    // The change has to read the legs again. If it worked with a half-read list, the point would
    // seem to belong to no leg and would lose its only coordinate.
    ASSERT_EQ(CoordinatesOf(point), 1) << instruction;
  }
}

}  // namespace

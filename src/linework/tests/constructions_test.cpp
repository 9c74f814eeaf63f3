/*
 * Checks the computations that place a point from measured directions, distances and offsets, and
 * what becomes of the result when inputs change. A typical test creates points, hands measurements
 * to a computation, runs Compute with the result point and compares coordinates worked out by
 * hand. Computed places enter the point's mean beside imported ones, so several tests watch a
 * result come and go there. The last two tests let the database refuse work partway through a
 * computation, at a later instruction in each round, and expect the point to stay where it was.
 */
#include "geodb/testing/busy_database.h"
#include "linework/testing/cogo_dataset.h"

namespace {

using namespace package_testing;

struct Constructions : CogoDataset {
  using CogoDataset::CogoDataset;

  // Success includes S_FALSE here, because some callers place a point that already has an imported
  // coordinate.
  Ref<ICOGODirDist> Place(const Ref<IKVPoint>& from, const Ref<IKVPoint>& to, double direction,
                          double length) {
    const auto computation = NewComputation<ICOGODirDist>(u"COGO_DirDist");
    EXPECT_EQ(computation->put_DirectionDistance(Measure(from, to, direction, length)), S_OK);
    EXPECT_TRUE(SUCCEEDED(Compute(computation, to)));
    return computation;
  }

  // Each construction from the one point; factor: metres in the survey's unit.
  void PlaceAll(double factor) {
    // Both corrections show in the numbers below. For B, 90 gons become 91 and 100 m become 99.96
    // m, so the easting grows by 99.96 * sin(91 gons) = 98.9628 and the northing by 99.96 * cos(91
    // gons) = 14.0845.
    Correct(0.9996, 1);
    // Coordinates are divided by factor because they are in the survey's unit, while measurements
    // stay in metres. In feet, 1000 m are 1000 / 0.3048006 = 3280.83.
    const auto a = NewPoint(u"A", 1000 / factor, 2000 / factor);
    const auto b = NewPoint(u"B"), c = NewPoint(u"C"), d = NewPoint(u"D");
    Place(a, b, 90, 100);
    ExpectAt(b, 1098.9628 / factor, 2014.0845 / factor, 1e-4 / factor);

    const auto deflection = NewComputation<ICOGODeflAngleDist>(u"COGO_DeflAngleDist");
    // The first segment gives the direction, the second the length. The angle is turned clockwise
    // from the direction, and the correction enters once: 90 + 25 + 1 = 116 gons, over 99.96 m.
    const auto angle = Combine(Measure(a, c, 90, kNone), Measure(a, c, kNone, 100), 25);
    ASSERT_EQ(deflection->put_DeflectionAngle(angle), S_OK);
    EXPECT_EQ(Compute(deflection, c), S_OK);
    ExpectAt(c, 1096.8196 / factor, 1975.1410 / factor, 1e-4 / factor);

    const auto difference = NewComputation<ICOGODeltaXY>(u"COGO_DeltaXY");
    // Differences take the scale but no angle correction: 12.5 * 0.9996 = 12.4950 and -3 * 0.9996
    // = -2.9988.
    ASSERT_EQ(difference->put_DeltaXY(Measure(a, d, kNone, 12.5, -3, voskSurveyCOGOMeasurementVector)), S_OK);
    EXPECT_EQ(Compute(difference, d), S_OK);
    ExpectAt(d, 1012.4950 / factor, 1997.0012 / factor, 1e-4 / factor);
  }
};

struct ConstructionsInFeet : Constructions {
  ConstructionsInFeet() : Constructions(2227) {}
};

TEST_F(Constructions, PlacePoints) { PlaceAll(1); }
// The factor is the US survey foot in metres. The tolerance is divided by it as well, so both
// surveys are held to a tenth of a millimetre on the ground.
TEST_F(ConstructionsInFeet, PlaceThemAtTheSameSpots) { PlaceAll(1200.0 / 3937); }

TEST_F(Constructions, FollowTheirPoints) {
  const auto a = NewPoint(u"A", 1000, 2000), b = NewPoint(u"B"), c = NewPoint(u"C");
  // The two form a chain: B is the result of the first and the starting point of the second, so a
  // change to A has to reach C through both.
  const auto first = Place(a, b, 90, 100), second = Place(b, c, 0, 50);
  const double x = Number(CurrentOf(c), &ISurveyCoordinate::get_Easting);
  EXPECT_EQ(StateOf(first), voskSurveyComputationStateValid);
  EXPECT_EQ(StateOf(second), voskSurveyComputationStateValid);

  const auto moved = CurrentOf(a);
  // The coordinate is stored before its point, so that the point takes up the new place when it is
  // stored itself.
  EXPECT_EQ(moved->put_Easting(Variant(1001.0)), S_OK);
  EXPECT_EQ(moved.As<ISurveyObject>()->Store(), S_OK);
  Store(a);
  EXPECT_EQ(StateOf(first, voskSurveyComputationStateOutOfDate), voskSurveyComputationStateOutOfDate);
  EXPECT_EQ(Compute(first, b), S_OK);
  // The second becomes out of date only through the new place of B, so the order matters: first,
  // then second.
  EXPECT_EQ(StateOf(second, voskSurveyComputationStateOutOfDate), voskSurveyComputationStateOutOfDate);
  EXPECT_EQ(Compute(second, c), S_OK);
  // A went 1 m east, and directions and lengths stayed the same, so C must follow by exactly that
  // metre.
  EXPECT_NEAR(Number(CurrentOf(c), &ISurveyCoordinate::get_Easting), x + 1, 1e-9);
  // Asking twice shows that the question itself does not change the state.
  for (int i = 0; i < 2; ++i) {
    EXPECT_EQ(StateOf(first), voskSurveyComputationStateValid);
    EXPECT_EQ(StateOf(second), voskSurveyComputationStateValid);
  }
  // What comes out as it was makes nothing out of date.
  EXPECT_EQ(Compute(first, b), S_OK);
  EXPECT_EQ(StateOf(second), voskSurveyComputationStateValid);

  // A new name changes the point's row but not its place, so the result still holds.
  EXPECT_EQ(a->put_Name(String(u"A2").get()), S_OK);
  Store(a);
  EXPECT_EQ(StateOf(first), voskSurveyComputationStateValid);

  // Another coordinate becomes the current one, though it is older than the result.
  const auto other = NewCoordinate(1500, 2500);
  EXPECT_EQ(a->AddCoordinate(other), S_OK);
  EXPECT_EQ(a->SetFixedCurrentCoordinate(other), S_OK);
  Store(a);
  EXPECT_EQ(Compute(first, b), S_OK);
  EXPECT_EQ(StateOf(first), voskSurveyComputationStateValid);
  // The state is asked for before the point is stored and again afterwards: choosing another
  // current coordinate must count in both cases.
  EXPECT_EQ(a->SetFixedCurrentCoordinate(moved), S_OK);
  EXPECT_EQ(StateOf(first, voskSurveyComputationStateOutOfDate), voskSurveyComputationStateOutOfDate)
      << "a colleague's point may be older, too";
  Store(a);
  EXPECT_EQ(StateOf(first, voskSurveyComputationStateOutOfDate), voskSurveyComputationStateOutOfDate);
}

TEST_F(Constructions, LeaveNoOldResultBehind) {
  const auto a = NewPoint(u"A", 1000, 2000), b = NewPoint(u"B", 1100, 2000), c = NewPoint(u"C");
  // The result lies at 1000 + 110 = 1110 and the imported coordinate at 1100, which gives the mean
  // of 1105 below.
  const auto computation = Place(a, b, 100, 110);
  ExpectAt(b, 1105, 2000);  // the mean with the imported one
  const Ref<ICOGOSimpleMeas> empty = Measure(a, b, 100, kNone);
  EXPECT_EQ(computation->put_DirectionDistance(nullptr), E_INVALIDARG);
  EXPECT_EQ(computation->put_DirectionDistance(empty), S_OK);
  // No point is passed, so none is stored. B must nevertheless be back at 1100, because the failed
  // computation takes its earlier result out of the mean.
  EXPECT_EQ(Compute(computation), E_COGO_INCOMPLETE);
  EXPECT_EQ(StateOf(computation, voskSurveyComputationStateIncomplete), voskSurveyComputationStateIncomplete);
  ExpectAt(b, 1100, 2000);

  // Another result point: the old one gets its own place back.
  EXPECT_EQ(computation->put_DirectionDistance(Measure(a, b, 100, 110)), S_OK);
  EXPECT_EQ(Compute(computation, b), S_FALSE);
  EXPECT_EQ(computation->put_DirectionDistance(Measure(a, c, 100, 110)), S_OK);
  // B is back already before the next Compute: handing over a measurement that leads to another
  // point is enough to withdraw the result.
  ExpectAt(b, 1100, 2000);
  EXPECT_EQ(Compute(computation, c), S_OK);
  ExpectAt(c, 1110, 2000);
}

// As where somebody counts only what he has measured.
TEST_F(Constructions, StayOutOfTheMeanAfterASlip) {
  const auto a = NewPoint(u"A", 1000, 2000), b = NewPoint(u"B", 1100, 2000);
  const auto computation = Place(a, b, 100, 110);
  Ref<IEnumSurveyObject> coordinates;
  Ref<ISurveyObject> coordinate;
  // The point's coordinates are the imported and the computed one. Only the computed one offers
  // IKVComputedCoordinate, and that one is taken out of the mean.
  b.As<ISurveyObject>()->get_RelObjects(voskSurveySOCoordinate, voskSurveyAllRoles, coordinates.Out());
  while (coordinates->Next(coordinate.Out()) == S_OK && coordinate) {
    if (const auto result = coordinate.As<IKVComputedCoordinate>()) {
      EXPECT_EQ(result->put_IncludeInMean(VARIANT_FALSE), S_OK);
      EXPECT_EQ(coordinate->Store(), S_OK);
    }
  }
  Store(b);
  ExpectAt(b, 1100, 2000);
  EXPECT_EQ(computation->put_DirectionDistance(Measure(a, b, 100, kNone)), S_OK);
  EXPECT_EQ(Compute(computation), E_COGO_INCOMPLETE);
  EXPECT_EQ(computation->put_DirectionDistance(Measure(a, b, 100, 110)), S_OK);
  // The slip has removed the result and this makes it again. It must still be left out of the
  // mean; otherwise B would go to 1105.
  EXPECT_EQ(Compute(computation, b), S_OK);
  ExpectAt(b, 1100, 2000);
}

// A colleague has deleted it meanwhile.
TEST_F(Constructions, AreNotValidWithoutTheirResultPoint) {
  const auto placed = Place(NewPoint(u"A", 1000, 2000), NewPoint(u"B"), 100, 10);
  EXPECT_EQ(StateOf(placed), voskSurveyComputationStateValid);
  // Only the relationship is cut here; the computation keeps its measurement and is not computed
  // again before its state is checked.
  EXPECT_EQ(placed.As<IRelsEdit>()->RemoveRels(voskSurveySOSurveyPoint, voskSurveyCOGODirDistRoleResultPoint),
            S_OK);
  EXPECT_TRUE(StateOf(placed) & voskSurveyComputationStateIncomplete);
  EXPECT_FALSE(StateOf(placed) & voskSurveyComputationStateValid);
}

// A program may let go of the point before it stores the result.
TEST_F(Constructions, PlacePointsThatNobodyHolds) {
  const auto polar = NewComputation<ICOGODirDist>(u"COGO_DirDist");
  const auto from = NewPoint(u"From", 1000, 2000);
  // The reference to the new point ends with this statement, so what Compute does to it has to
  // survive until Find fetches it below.
  EXPECT_EQ(polar->put_DirectionDistance(Measure(from, NewPoint(u"To"), 100, 50)), S_OK);
  EXPECT_EQ(Compute(polar), S_OK);
  Store(Find(u"To"));
  ExpectAt(Find(u"To"), 1050, 2000);
}

// It would wander off with each computation.
TEST_F(Constructions, PlaceNoPointFromItself) {
  const auto a = NewPoint(u"A", 1000, 2000);
  const auto computation = NewComputation<ICOGODirDist>(u"COGO_DirDist");
  EXPECT_EQ(computation->put_DirectionDistance(Measure(a, a, 100, 10)), S_OK);
  // If this were accepted, A would go to 1010, then to 1020 and so on, since each result would be
  // the next starting point.
  EXPECT_EQ(Compute(computation, a), E_COGO_INCOMPLETE);
  EXPECT_EQ(StateOf(computation, voskSurveyComputationStateIncomplete), voskSurveyComputationStateIncomplete);
  ExpectAt(a, 1000, 2000);
}

TEST_F(Constructions, IntersectDirectionsBesideTheirPoints) {
  const auto a = NewPoint(u"A", 100, 100), b = NewPoint(u"B", 110, 100), c = NewPoint(u"C");
  const auto computation = NewComputation<ICOGODirDirInter>(u"COGO_DirDirInter");
  const auto direct = [&](const Ref<IKVPoint>& from, double direction, double offset) {
    // The first segment carries the direction; the second has no values and stands for the offset
    // line, whose distance belongs to the composite.
    return Combine(Measure(from, c, direction, kNone), Measure(from, c, kNone, kNone), kNone, offset);
  };
  EXPECT_EQ(computation->put_FirstDirection(direct(a, 50, 0.5)), S_OK);
  EXPECT_EQ(computation->put_SecondDirection(direct(b, 350, -0.25)), S_OK);
  // UseOffset is not set yet, so the offsets of 0.5 and -0.25 have no effect. 50 gons from A and
  // 350 gons from B meet halfway, at 105, 105.
  EXPECT_EQ(Compute(computation, c), S_OK);
  ExpectAt(c, 105, 105);
  Correct(1, 1);
  EXPECT_EQ(Compute(computation, c), S_OK);
  // Both directions turn by 1 gon and still cross at a right angle, so C moves along the circle
  // that has AB as its diameter.
  ExpectAt(c, 105.1571, 104.9975);
  Correct(1, 0);
  // With offsets it is the offset segments that lead to the result.
  const auto beside = Combine(Measure(a, nullptr, 50, kNone), Measure(a, c, kNone, kNone), kNone, 0.5);
  EXPECT_EQ(computation->put_FirstDirection(beside), S_OK);
  EXPECT_EQ(computation->put_UseOffset(VARIANT_TRUE), S_OK);
  EXPECT_EQ(Compute(computation, c), S_OK);
  // Positive offsets lie to the right of the direction. Counted from 100, 100, the lines are x - y
  // = 0.7071 and x + y = 10 - 0.3536, which gives x = 5.1768 and y = 4.4697.
  ExpectAt(c, 105.1768, 104.4697);
  // The line through B is the same as with 350 gons, but the crossing now lies behind B, so there
  // is no solution and C loses its place.
  EXPECT_EQ(computation->put_SecondDirection(direct(b, 150, 0)), S_OK);
  EXPECT_EQ(Compute(computation), E_COGO_INCORRECT);
  EXPECT_FALSE(CurrentOf(c));

  // Its composites and offsets go with it, the base segments stay.
  Ref<ICOGOSimpleMeas> base, offset;
  // Each flag starts with the opposite of what is expected, so a call that does not set it cannot
  // pass the test.
  VARIANT_BOOL baseGone = VARIANT_TRUE, offsetGone = VARIANT_FALSE;
  EXPECT_EQ(computation->get_FirstBaseSegment(base.Out()), S_OK);
  EXPECT_EQ(computation->get_FirstOffsetSegment(offset.Out()), S_OK);
  EXPECT_EQ(computation.As<ISurveyObject>()->Delete(), S_OK);
  EXPECT_EQ(base.As<ISurveyObject>()->IsDeleted(&baseGone), S_OK);
  EXPECT_EQ(offset.As<ISurveyObject>()->IsDeleted(&offsetGone), S_OK);
  EXPECT_TRUE(!baseGone && offsetGone);
}

TEST_F(Constructions, IntersectDistances) {
  const auto a = NewPoint(u"A", 100, 100), b = NewPoint(u"B", 108, 100), c = NewPoint(u"C");
  const auto distances = NewComputation<ICOGODistDistInter>(u"COGO_DistDistInter");
  // Half of the base of 8 and the distance of 5 make a triangle of 3, 4 and 5: the solutions lie 3
  // m to either side of the line from A to B, at 97 and 103.
  EXPECT_EQ(distances->put_FirstDistance(Measure(a, c, kNone, 5)), S_OK);
  EXPECT_EQ(distances->put_SecondDistance(Measure(b, c, kNone, 5)), S_OK);
  EXPECT_EQ(Compute(distances, c), S_OK);
  ExpectAt(c, 104, 97);  // right, unless something else was chosen
  EXPECT_EQ(distances->put_Solution(voskSurveyCOGODistDistInterLeftSolution), S_OK);
  EXPECT_EQ(Compute(distances, c), S_OK);
  ExpectAt(c, 104, 103);

  const auto d = NewPoint(u"D");
  const auto direction = NewComputation<ICOGODirDistInter>(u"COGO_DirDistInter");
  EXPECT_EQ(direction->put_Direction(Measure(a, d, 100, kNone)), S_OK);
  EXPECT_EQ(direction->put_Distance(Measure(b, d, kNone, 5)), S_OK);
  EXPECT_EQ(Compute(direction, d), S_OK);
  // The line runs east from A and meets the circle of 5 m around B at 103 and at 113. The first
  // solution is the one met earlier.
  ExpectAt(d, 103, 100);
  EXPECT_EQ(direction->put_Solution(voskSurveyCOGODirDistInterSecondSolution), S_OK);
  EXPECT_EQ(Compute(direction, d), S_OK);
  ExpectAt(d, 113, 100);
}

// Each computation numbers its solutions in its own way.
TEST_F(Constructions, NameTheirSolutions) {
  const struct {
    const char16_t* surveyClass;
    std::vector<std::pair<int, std::u16string>> solutions;
  } cases[] = {{u"COGO_DirDistInter", {{1, u"First"}, {2, u"Second"}}},
               {u"COGO_DistDistInter", {{1, u"Right"}, {2, u"Left"}}},
               {u"COGO_CircularCurve", {{0, u"Left"}, {1, u"Right"}}}};
  for (const auto& c : cases) {
    SCOPED_TRACE(os::ToUtf8(c.surveyClass));
    const auto schema = Class<ISchema>(c.surveyClass);
    int32_t index = -1, count = 0;
    Ref<IHostFields> fields;
    Ref<IHostField> field;
    Ref<IHostDomainKind> domain;
    ASSERT_EQ(schema->FindField(String(u"Solution").get(), &index), S_OK);
    ASSERT_EQ(schema->get_Fields(fields.Out()), S_OK);
    ASSERT_EQ(fields->get_Field(index, field.Out()), S_OK);
    ASSERT_EQ(field->get_Domain(domain.Out()), S_OK);
    const auto codes = domain.As<IHostDomain>();
    ASSERT_TRUE(codes);
    EXPECT_EQ(codes->get_CodeCount(&count), S_OK);
    // The vectors are compared as a whole, so the order of the codes counts as well as their
    // values and names.
    std::vector<std::pair<int, std::u16string>> solutions;
    for (int32_t i = 0; i < count; ++i) {
      Variant value;
      String name;
      EXPECT_EQ(codes->get_Value(i, &value), S_OK);
      EXPECT_EQ(codes->get_Name(i, name.Out()), S_OK);
      // The codes are read as 16-bit integers straight from the variant, without conversion.
      solutions.emplace_back(value.iVal, name.view());
    }
    EXPECT_EQ(solutions, c.solutions);
  }
}

// BusyDatabase comes first among the bases, so it is set up before the dataset is created and is
// torn down after it.
struct BusyConstructions : geodb::testing::BusyDatabase, CogoDataset {};

TEST_F(BusyConstructions, LeaveTheirPointsWhereTheyAre) {
  const auto a = NewPoint(u"A", 1000, 1000);
  auto b = NewPoint(u"B");
  auto placed = NewComputation<ICOGODirDist>(u"COGO_DirDist");
  EXPECT_EQ(placed->put_DirectionDistance(Measure(a, b, 100, 50)), S_OK);
  ASSERT_EQ(Compute(placed, b), S_OK);
  // Each round lets the work get 20 instructions further before it is refused. The loop ends when
  // a computation finishes with some of its allowance left.
  for (int instruction = 20;; instruction += 20) {
    // Fresh objects are needed in each round, since the old ones could still hold what the refused
    // attempt left in memory. This is done before failAfter is set, so reading them is not
    // refused.
    Reopen(&placed);
    Reopen(&b);
    voskSurveyComputationStateFlag state{};
    failAfter = instruction;
    placed.As<IComputation>()->Compute(nullptr, &state);
    // The exchange also switches the refusals off, so the checks below can read the database
    // undisturbed.
    if (std::exchange(failAfter, 0) > 0) break;  // none was refused
    ExpectAt(b, 1050, 1000);
    // One coordinate belongs to A and one to B. A half-finished attempt must neither add a second
    // result nor lose the first.
    EXPECT_EQ(Count(u"Coordinate"), 2) << instruction;
  }
}

// Undo has their rows read again.
TEST_F(BusyConstructions, StayOnTheChosenSide) {
  const auto a = NewPoint(u"A", 1000, 1000), b = NewPoint(u"B", 1008, 1000), c = NewPoint(u"C");
  const auto distances = NewComputation<ICOGODistDistInter>(u"COGO_DistDistInter");
  EXPECT_EQ(distances->put_FirstDistance(Measure(a, c, kNone, 5)), S_OK);
  EXPECT_EQ(distances->put_SecondDistance(Measure(b, c, kNone, 5)), S_OK);
  EXPECT_EQ(distances->put_Solution(voskSurveyCOGODistDistInterLeftSolution), S_OK);
  ASSERT_EQ(Compute(distances, c), S_OK);
  for (int instruction = 20;; instruction += 20) {
    // The point D serves only to give the session something to undo.
    DoAndUndo([&] { NewPoint(u"D"); });
    voskSurveyComputationStateFlag state{};
    failAfter = instruction;
    distances.As<IComputation>()->Compute(nullptr, &state);
    if (std::exchange(failAfter, 0) > 0) break;  // none was refused
    // The northing tells the sides apart: left is 1003, while the right side, which applies when
    // nothing was chosen, would give 997.
    ExpectAt(c, 1004, 1003);
  }
}

}  // namespace

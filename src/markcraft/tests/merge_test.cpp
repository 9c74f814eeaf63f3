// Two points become one, with all that hangs on them.
#include <array>

#include "common/editing/feature_vertices.h"
#include "common/editing/testing/survey_editor.h"
#include "common/errors.h"
#include "geodb/testing/busy_database.h"
#include "linework/testing/cogo_computations.h"
#include "markcraft/merge/point_merge.h"
#include "stationwork/testing/computed_stations.h"

namespace markcraft {
namespace {

using namespace package_testing;

// Merges one point into another and checks that what hung on the first goes on with the second.
// The plan for the coordinates is tested by itself on plain values; the rest runs PointMerge on
// datasets with features, stations, networks and traverses. Merged adds a running editor and the
// common steps to any such dataset. A test builds its data and computes it, then starts editing,
// merges, and often computes again or undoes, to see that the computations follow. After an undo,
// points are looked up by name again.
constexpr int32_t kFixed = voskSurveyKVPointRoleCurrentCoordFixed,
                  kAutomatic = voskSurveyKVPointRoleCurrentCoordAutomatic,
                  kOther = voskSurveyKVPointRoleNotCurrentCoord;

// Writes a plan as one line: copies, then the inclusion, then the choices. The numbers after
// "copy" and "fix" are places in the list of the point that goes; the one after "include" is a
// place in the list of the point that stays.
std::string Describe(const MergePlan& plan) {
  std::string text;
  for (const auto& copy : plan.copies)
    text += "copy " + std::to_string(copy.coordinate) + (copy.included ? "; " : " excluded; ");
  if (plan.included) text += "include " + std::to_string(*plan.included) + "; ";
  // A choice is written with its survey; "fix" appears where a coordinate was fixed, "off" where
  // the survey isn't used.
  for (const auto& choice : plan.choices) {
    text += "in " + std::to_string(choice.survey) +
            (choice.fixed ? " fix " + std::to_string(*choice.fixed) : "") + (choice.active ? "; " : " off; ");
  }
  return text;
}

TEST(MergePlan, TakesOverWhatCounts) {
  // A coordinate that a computation has made and that is excluded from the mean. The number of the
  // computation is a parameter, so that both points can have one from different computations.
  const auto leftOut = [](int32_t computation) {
    return MergedCoordinate{1, kAutomatic, true, false, false, {{computation, 3, -1}}};
  };
  const struct {
    const char* what;
    // Each point starts with its own survey. A coordinate has its survey and role, then whether it
    // is used, whether it counts in the mean, whether it is a mean itself, and what made it.
    MergedPoint from, to;
    // For the overruled one: the user fixed coordinate 1, so 0 is copied as excluded, 1 counts,
    // and 2, a mean, isn't copied. For the choices: survey 1 is known to both and gets none, while
    // 2 and 3 are new to the other point and bring theirs along. For the computation: {7, 3, -1}
    // is on both sides and isn't copied again, but 21 and 20 differ.
    const char* plan;
  } cases[] = {
      {"one coordinate each",
       {1, {{1, kAutomatic}}},
       {1, {{1, kAutomatic, true, false}}},
       "copy 0; include 0; "},
      {"a mean isn't copied, what it left out stays out",
       {1, {{1, kOther}, {1, kOther, true, false}, {1, kAutomatic, true, true, true}}},
       {1, {{1, kOther}, {1, kAutomatic, true, true, true}}},
       "copy 0; copy 1 excluded; "},
      {"of what the user overruled nothing counts, where both are known",
       {1, {{1, kOther}, {1, kFixed}, {1, kOther, true, true, true}}},
       {1, {{1, kAutomatic}}},
       "copy 0 excluded; copy 1; include 0; "},
      {"no current coordinate in its own survey", {1, {{2, kAutomatic}}}, {1, {{1, kAutomatic}}}, "copy 0; "},
      {"choices where only it was known",
       {1, {{1, kAutomatic}, {2, kAutomatic, false}, {3, kFixed}, {3, kOther}}},
       {1, {{1, kFixed}}},
       "copy 0; copy 1; copy 2; copy 3; include 0; in 2 off; in 3 fix 2; "},
      {"one computation made both, but for the second sight",
       {1, {{1, kAutomatic, true, true, false, {{7, 3, -1}}}, {1, kOther, true, true, false, {{7, 3, 21}}}}},
       {1, {{1, kAutomatic, true, true, false, {{7, 3, -1}}}, {1, kOther, true, true, false, {{7, 3, 20}}}}},
       "copy 1; include 0; "},
      {"left out by people", {1, {leftOut(7)}}, {1, {{1, kAutomatic}}}, "copy 0 excluded; include 0; "},
      {"left out of the other one", {1, {{1, kAutomatic}}}, {1, {leftOut(7)}}, "copy 0; "},
      {"left out of both", {1, {leftOut(7)}}, {1, {leftOut(8)}}, "copy 0 excluded; "},
  };
  for (const auto& given : cases)
    EXPECT_EQ(Describe(PlanMerge(given.from, given.to)), given.plan) << given.what;
}

// `Case` is a dataset with points.
template <class Case>
struct Merged : Case, editor_testing::RunningEditor {
  // The dataset comes from Case, which is the first base and therefore complete when the editor is
  // started with it.
  Merged() : RunningEditor(this->dataset) {}

  // The first point goes, the second stays. No record of the merge is kept here; the test of
  // failures passes one itself.
  HRESULT Merge(const Ref<IKVPoint>& from, const Ref<IKVPoint>& to) {
    return PointMerge(from.As<ISurveyPoint>(), to.As<ISurveyPoint>())
        .Run(editor, &application->editor(), u"Merge", nullptr);
  }
  // By name; null: there is none.
  Ref<IKVPoint> Find(const char16_t* name) {
    // Searches the dataset anew at each call, so after a merge or an undo it yields what is there
    // then.
    Ref<IEnumSurveyObject> all;
    EXPECT_EQ(this->template Class<ISurveyClass>(u"Point")->Search(nullptr, VARIANT_FALSE, all.Out()), S_OK);
    for (Ref<ISurveyObject> object; all->Next(object.Out()) == S_OK && object;) {
      String own;
      object.As<IKVPoint>()->get_Name(own.Out());
      if (own == std::u16string_view(name)) return object.As<IKVPoint>();
    }
    return nullptr;
  }
  // Puts the easting and northing of the point beside those of its shape, so that a shape that
  // wasn't updated shows up in the comparison. A point without a shape is drawn at 0.000 0.000,
  // and null gives "none".
  std::string Place(const Ref<IKVPoint>& point) {
    if (!point) return "none";
    Ref<IHostGeometry> shape;
    double x = 0, y = 0;
    char text[64];
    point.As<IGraphicsObject>()->get_GeometryCopy(shape.Out());
    if (const auto drawn = shape.As<IHostPoint>()) drawn->QueryCoords(&x, &y);
    std::snprintf(text, sizeof text, "%.3f %.3f drawn at %.3f %.3f", Number(point, &IKVPoint::get_Easting),
                  Number(point, &IKVPoint::get_Northing), x, y);
    return text;
  }
  void Undo() {
    EXPECT_EQ(application->document().operations().Undo(), S_OK);
    driver.Idle();
  }
};

using MergedPoints = Merged<PackageDataset>;

TEST_F(MergedPoints, LieInTheMiddle) {
  const auto a = NewPoint(u"A", 1000, 2000), b = NewPoint(u"B", 1003, 2000);
  StartEditing();
  ASSERT_EQ(Merge(a, b), S_OK);
  EXPECT_EQ(Count(u"Point"), 1);
  // The two of A and B, which B now has both, and the mean of 1001.5 made from them. The undo
  // removes the mean again.
  EXPECT_EQ(Count(u"Coordinate"), 3);  // with the mean
  EXPECT_EQ(Place(b), "1001.500 2000.000 drawn at 1001.500 2000.000");
  // The whole merge is one step for the user, so a single undo takes it back.
  EXPECT_EQ(Steps(), u"Merge|");
  Undo();
  EXPECT_EQ(Place(Find(u"A")), "1000.000 2000.000 drawn at 1000.000 2000.000");
  EXPECT_EQ(Place(Find(u"B")), "1003.000 2000.000 drawn at 1003.000 2000.000");
  EXPECT_EQ(Count(u"Coordinate"), 2);
}

// Imported long ago, or made by other programs: the map knows them, no survey has a coordinate.
TEST_F(MergedPoints, NeedNoCoordinates) {
  // Writes the place straight into the point and has the shape made from it, without adding a
  // coordinate.
  const auto place = [&](const char16_t* name, double x, std::optional<double> z) {
    const Ref<IKVPoint> point = NewPoint(name);
    point->put_Easting(Variant(x));
    point->put_Northing(Variant(2000.0));
    if (z) point->put_Height(Variant(*z));
    EXPECT_EQ(point.As<IGraphicsObject>()->ManageGeometry(nullptr), S_OK);
    EXPECT_EQ(point.As<ISurveyObject>()->Store(), S_OK);
    return point;
  };
  // A has a height and B has none, while C has no place at all.
  const auto a = place(u"A", 1000, 10), b = place(u"B", 1003, {}), none = NewPoint(u"C");
  StartEditing();
  ASSERT_EQ(Merge(a, b), S_OK);
  EXPECT_EQ(Place(b), "1001.500 2000.000 drawn at 1001.500 2000.000");
  // A mean of the one height that there is; the missing one doesn't count as 0.
  EXPECT_EQ(Number(b, &IKVPoint::get_Height), 10);
  // The point that stays has no place, so it takes over that of the other.
  ASSERT_EQ(Merge(b, none), S_OK);
  EXPECT_EQ(Place(none), "1001.500 2000.000 drawn at 1001.500 2000.000");
  EXPECT_EQ(Count(u"Point"), 1);
}

TEST_F(MergedPoints, KeepWhatTheUserChose) {
  const Ref<ISurvey> walls = NewSurvey(u"Walls");
  const auto a = NewPoint(u"A", 1000, 2000), b = NewPoint(u"B", 1003, 2000);
  // A gets two coordinates in Walls, and the user fixes this one and takes the survey out of use.
  // B knows nothing of Walls, so both choices have to come along with the coordinates.
  const Ref<IKVCoordinate> kept = NewCoordinate(1500, 2000, {}, walls);
  ASSERT_EQ(a->AddCoordinate(kept), S_OK);
  ASSERT_EQ(a->AddCoordinate(NewCoordinate(1600, 2000, {}, walls)), S_OK);
  Store(a);
  ASSERT_EQ(a->SetFixedCurrentCoordinate(kept), S_OK);
  ASSERT_EQ(a->put_UseForGIS(walls, VARIANT_FALSE), S_OK);
  Store(a);
  StartEditing();
  ASSERT_EQ(Merge(a, b), S_OK);
  EXPECT_EQ(Place(b), "1001.500 2000.000 drawn at 1001.500 2000.000");
  // The fixed one, and neither the 1600 nor a mean of 1550.
  EXPECT_EQ(Number(CurrentOf(b, walls), &ISurveyCoordinate::get_Easting), 1500);
  // Both begin with the opposite of what is expected, so a getter that leaves them alone is
  // noticed.
  VARIANT_BOOL used = VARIANT_TRUE, fixed = VARIANT_FALSE;
  Ref<IKVCoordinate> current;
  EXPECT_EQ(b->get_UseForGIS(walls, &used), S_OK);
  EXPECT_EQ(b->GetCurrentCoordinate(walls, current.Out(), &fixed), S_OK);
  EXPECT_FALSE(used);
  EXPECT_TRUE(fixed);
}

// Refuses the second coordinate, in the middle of a merge.
struct FullList final : com::Object<FullList, ISurveyPointMergeToolData> {
  HRESULT AddMergedCoordinate(IKVCoordinate*) override { return ++count == 2 ? E_OUTOFMEMORY : S_OK; }
  HRESULT ClearMergedCoordinates() override { return S_OK; }
  HRESULT AppendPointValue(VARIANT*) override { return S_OK; }
  HRESULT GetPointValues(SAFEARRAY**, int32_t*) override { return E_NOTIMPL; }
  HRESULT ClearPointValues() override { return S_OK; }
  int count = 0;
};

TEST_F(MergedPoints, StayAsTheyWereAfterAFailure) {
  const auto a = NewPoint(u"A", 1000, 2000), b = NewPoint(u"B", 1003, 2000);
  // With this A has two coordinates and a mean. Together with the one of B that makes the 4 that
  // are counted below.
  ASSERT_EQ(a->AddCoordinate(NewCoordinate(1002, 2000)), S_OK);
  Store(a);
  StartEditing();
  const auto merge = [&](ISurveyPointMergeToolData* record) {
    return PointMerge(a.As<ISurveyPoint>(), b.As<ISurveyPoint>())
        .Run(editor, &application->editor(), u"Merge", record);
  };
  const Ref<FullList> list = com::Make<FullList>();
  EXPECT_EQ(merge(list), E_OUTOFMEMORY);
  // The operation that was begun has been dropped and left no step to undo.
  EXPECT_EQ(Steps(), u"|");
  EXPECT_EQ(Count(u"Point"), 2);
  EXPECT_EQ(Count(u"Coordinate"), 4);
  // Storing would write any change that B still held in memory.
  Store(b);  // nothing of it has stayed in memory either
  EXPECT_EQ(Place(b), "1003.000 2000.000 drawn at 1003.000 2000.000");
  EXPECT_EQ(merge(nullptr), S_OK);
  // (1000 + 1002 + 1003) / 3 = 1001.667. The mean of A, 1001, isn't used: with 1003 it would have
  // given 1002. That this works also shows that the failure before has left nothing in the way.
  EXPECT_EQ(Place(b), "1001.667 2000.000 drawn at 1001.667 2000.000");
}

TEST_F(MergedPoints, KeepTheCornersOfFeatures) {
  const auto a = NewPoint(u"A", 1000, 2000), b = NewPoint(u"B", 1003, 2000);
  const Ref<IHostFeatureClass> fences =
      NewTable(workspace, u"Fences", hostGeometryPolyline, GUID_NULL, u"", ProjectedReference(26943))
          .As<IHostFeatureClass>();
  ASSERT_EQ(dataset.As<IFeatureClassConnectivity>()->Add(fences), S_OK);
  const auto id = [](const Ref<IKVPoint>& point) {
    int32_t id = -1;
    EXPECT_EQ(point.As<ISurveyPoint>()->get_UniqueID(&id), S_OK);
    return id;
  };
  const auto line = New<IHostGeometry>(CLSID_HostPolyline);
  // Goes out to 1500 and back, so A is both the first and the last corner, and both have to follow
  // it.
  for (const double x : {1000, 1500, 1000})
    line.As<IHostPointCollection>()->AddPoint(geodb::testing::NewPoint(x, 2000));
  const common::VertexID corners[] = {{0, id(a)}, {2, id(a)}};
  ASSERT_EQ(common::PutVertexIDs(line, corners), S_OK);
  Add(fences.As<IHostTable>(), u"", 0, line);
  // Reads the feature from its class each time, so it sees what is stored and not an object from
  // before the merge.
  const auto links = [&] {
    Ref<IHostFeature> fence;
    Ref<IHostGeometry> shape;
    std::vector<common::FeatureVertex> vertices;
    EXPECT_EQ(fences->GetFeature(1, fence.Out()), S_OK);
    fence->get_ShapeCopy(shape.Out());
    EXPECT_EQ(common::ReadVertices(shape, &vertices), S_OK);
    return std::vector{vertices[0].id, vertices[1].id, vertices[2].id};
  };
  const int32_t before = id(a);
  StartEditing();
  ASSERT_EQ(Merge(a, b), S_OK);
  // Corner 1 belongs to no point and keeps its 0.
  EXPECT_EQ(links(), (std::vector{id(b), 0, id(b)}));
  Undo();
  EXPECT_EQ(links(), (std::vector{before, 0, before}));

  const auto unplaced = NewPoint(u"C");
  // The middle corner gets a point without a place. It has to be found by its number, since there
  // is no position to look at, and the corners of A stay as they are.
  const common::VertexID corner[] = {{1, id(unplaced)}};
  Ref<IHostFeature> fence;
  ASSERT_EQ(fences->GetFeature(1, fence.Out()), S_OK);
  ASSERT_EQ(common::StoreVertexIDs(fence, corner), S_OK);
  ASSERT_EQ(Merge(unplaced, b), S_OK);
  EXPECT_EQ(links(), (std::vector{before, id(b), before}));

  // The feature is deleted in an operation of the editor. Merging its point afterwards must not
  // fail over a corner that no longer exists.
  ASSERT_EQ(fences->GetFeature(1, fence.Out()), S_OK);
  ASSERT_EQ(application->editor().StartOperation(), S_OK);
  ASSERT_EQ(fence.As<IHostRow>()->Delete(), S_OK);
  ASSERT_EQ(application->editor().StopOperation(String(u"Delete").get()), S_OK);
  EXPECT_EQ(Merge(Find(u"A"), Find(u"B")), S_OK) << "the fence is gone";
}

using MeasuredPoints = Merged<CogoDataset>;

TEST_F(MeasuredPoints, StayAsTheyWereWhenAMeasurementHasVanished) {
  const auto a = CogoDataset::NewPoint(u"A", 1000, 2000), b = CogoDataset::NewPoint(u"B", 1003, 2000);
  const auto sight = Measure(a, nullptr, 100, 50);
  Ref<IHostTable> rows;
  Ref<IHostRow> row;
  // The row is deleted in the table below, past the object, so the point is still related to a
  // measurement that can't be read any more.
  ASSERT_EQ(
      workspace.As<IHostFeatureWorkspace>()->OpenTable(String(u"SDB_1__COGOSimpleMeas").get(), rows.Out()),
      S_OK);
  StartEditing();
  ASSERT_EQ(workspace.As<IHostWorkspaceEdit>()->StartEditOperation(), S_OK);
  ASSERT_EQ(rows->GetRow(1, row.Out()), S_OK);
  ASSERT_EQ(row->Delete(), S_OK);
  ASSERT_EQ(workspace.As<IHostWorkspaceEdit>()->StopEditOperation(), S_OK);
  // Taken after the row was deleted, so that the comparison is about the merge alone.
  const std::u16string steps = Steps();
  EXPECT_TRUE(FAILED(Merge(a, b)));
  EXPECT_EQ(Steps(), steps);
  EXPECT_EQ(Count(u"Coordinate"), 2);
  EXPECT_EQ(Place(b), "1003.000 2000.000 drawn at 1003.000 2000.000");
  // An operation left open by the failed merge would be in the way of the next one.
  VARIANT_BOOL open = VARIANT_TRUE;
  EXPECT_EQ(workspace.As<IHostWorkspaceEdit2>()->IsInEditOperation(&open), S_OK);
  EXPECT_FALSE(open);
}

using MergedSideshot = Merged<station_testing::TacheometryCase>;

TEST_F(MergedSideshot, IsComputedWhereItLiesNow) {
  const Ref<IKVPoint> known = Known(u"T", 1100, 900);
  // Counts the coordinates of a point that a computation has made, among those that are related to
  // it now.
  const auto ofComputation = [&](const Ref<IKVPoint>& point) {
    int count = 0;
    Ref<IEnumSurveyObject> all;
    EXPECT_EQ(point.As<IRelsEdit>()->get_ModRelObjects(voskSurveySOCoordinate, voskSurveyAllRoles, all.Out()),
              S_OK);
    for (Ref<ISurveyObject> object; all->Next(object.Out()) == S_OK && object;)
      count += static_cast<bool>(object.As<IKVComputedCoordinate>());
    return count;
  };
  ASSERT_EQ(Compute(parts).result, S_OK);
  ASSERT_EQ(ofComputation(p), 1);
  StartEditing();
  ASSERT_EQ(Merge(p, known), S_OK);
  // The computed coordinate has gone over to the known point.
  EXPECT_EQ(ofComputation(known), 1);
  const Outcome again = Compute(parts);
  EXPECT_EQ(again.result, S_FALSE) << "it tells how far the known point has moved";
  // Computing again has found that coordinate and renewed it. Had the computation not recognised
  // it, there would be 2.
  EXPECT_EQ(ofComputation(known), 1);
}

// Somebody has left it out of its point's mean.
struct LeftOutSideshot : MergedSideshot {
  const Ref<IKVPoint> other = Known(u"T", 1100, 900);

  // Computes first, as the coordinate to be left out exists only then. The check at the end makes
  // sure that the tests begin with one that is really excluded.
  void SetUp() override {
    ASSERT_EQ(Compute(parts).result, S_OK);
    for (const auto& coordinate : CoordinatesOf(p)) {
      const auto computed = coordinate.As<IKVComputedCoordinate>();
      if (!computed) continue;
      EXPECT_EQ(computed->put_IncludeInMean(VARIANT_FALSE), S_OK);
      EXPECT_EQ(coordinate.As<ISurveyObject>()->Store(), S_OK);
    }
    ASSERT_FALSE(IsIncluded(p));
    StartEditing();
  }
  // Looks at computed coordinates with a creation role above 0 and passes over the others. Without
  // any it returns true, so a coordinate that was lost in a merge doesn't pass for one that is
  // left out.
  static bool IsIncluded(const Ref<IKVPoint>& point) {
    VARIANT_BOOL included = VARIANT_TRUE;
    for (const auto& coordinate : CoordinatesOf(point)) {
      const auto computed = coordinate.As<IKVComputedCoordinate>();
      int32_t role = 0;
      if (computed && computed->get_CreationRole(&role) == S_OK && role > 0)
        computed->get_IncludeInMean(&included);
    }
    return included != VARIANT_FALSE;
  }
  // Stores the computation as well, so that the next run sees the switch.
  void SwitchSight(VARIANT_BOOL on) {
    EXPECT_EQ(parts->put_MeasurementActive(toP.As<ISurveyObject>(), on), S_OK);
    EXPECT_EQ(parts.As<ISurveyObject>()->Store(), S_OK);
  }
};

// Nobody wants the bad sight to count again because its point has another name.
TEST_F(LeftOutSideshot, StaysSoWhenItsPointIsMerged) {
  ASSERT_EQ(Merge(p, other), S_OK);
  EXPECT_FALSE(IsIncluded(other));
}
TEST_F(LeftOutSideshot, StaysSoWhenItsPointIsMergedWhileItsSightIsOff) {
  SwitchSight(VARIANT_FALSE);
  ASSERT_EQ(Merge(p, other), S_OK);
  // The coordinate has changed its point while the computation didn't use the sight. When it does
  // again, it has to find the coordinate with its exclusion instead of making a new one that
  // counts.
  SwitchSight(VARIANT_TRUE);
  ASSERT_EQ(Compute(parts).result, S_OK);
  EXPECT_FALSE(IsIncluded(other));
}

// It was bad since it led to another point.
TEST_F(LeftOutSideshot, CountsWhereItsSightIsLedInstead) {
  const Ref<ISurveyObject> sight = toP.As<ISurveyObject>(), target = other.As<ISurveyObject>();
  // The relation of the sight and the target in the computation are two places, and both have to
  // name the new point before anything is stored.
  EXPECT_EQ(common::SetRelatedObject(sight, p.As<ISurveyObject>(), target,
                                     voskSurveyTacmoMeasurementRoleDestinationPoint),
            S_OK);
  EXPECT_EQ(parts->SetMeasurementTargetPoint(target, sight), S_OK);
  EXPECT_EQ(sight->Store(), S_OK);
  EXPECT_EQ(parts.As<ISurveyObject>()->Store(), S_OK);
  EXPECT_EQ(p.As<ISurveyObject>()->Delete(), S_OK);
  ASSERT_EQ(Compute(parts).result, S_FALSE);
  // Here the sight was led elsewhere and no points were merged, so the old exclusion isn't carried
  // over.
  EXPECT_TRUE(IsIncluded(other));
}

TEST_F(MergedSideshot, IsForgottenByItsComputationWhenUndone) {
  const Ref<IKVPoint> other = Known(u"T", 1000, 1100);
  ASSERT_EQ(Compute(parts).result, S_OK);
  StartEditing();
  ASSERT_EQ(Merge(k1, other), S_OK);
  // The merge changes a point that the computation rests on. The undo has to bring back its state
  // too, or it would ask to be computed for nothing.
  EXPECT_EQ(StateOf(parts), voskSurveyComputationStateOutOfDate);
  Undo();
  EXPECT_EQ(StateOf(parts), voskSurveyComputationStateValid);
}

// Who checks a known point gives it another name.
TEST_F(MergedSideshot, StaysKnownToItsStation) {
  const Ref<IKVPoint> check = NewPoint(u"Check");
  Measure(setup, check, {50.003, 100.01, 100, 1.6});
  const auto computation = NewComputation(u"Tacmo_Tacheometry", {setup});
  UseAsKnown(computation, {k1, k2});
  ASSERT_EQ(computation.As<ISurveyObject>()->Store(), S_OK);
  ASSERT_EQ(Compute(computation).result, S_OK);
  StartEditing();
  // Both directions, since the known point may be the one that goes. The undo at the end of a pass
  // restores both names.
  for (const auto& [from, to] : {std::pair{u"Check", u"K2"}, {u"K2", u"Check"}}) {
    ASSERT_EQ(Merge(Find(from), Find(to)), S_OK);
    // The place of K2 as it was, not a mean with the place that the check was measured at. What
    // counts as known must not move because it was sighted.
    EXPECT_EQ(Place(Find(to)), "1100.000 1000.000 drawn at 1100.000 1000.000") << "before it is computed";
    const Outcome again = Compute(computation);
    // A failure shows the first message of the computation, if there is one.
    EXPECT_EQ(again.result, S_OK) << os::ToUtf8(again.errors.empty() ? u"" : again.errors.front());
    EXPECT_EQ(Place(Find(to)), "1100.000 1000.000 drawn at 1100.000 1000.000");
    ExpectAt(Find(u"P"), 1000, 950, 1e-3);
    Undo();
  }
}

// By a station that lies where it does because of that point.
TEST_F(MergedSideshot, StaysWhereItIsWhenALaterStationHasCheckedIt) {
  const Ref<IKVPoint> check = NewPoint(u"Check"), last = NewPoint(u"Q");
  // This station stands on a point that parts has placed, so later can be computed only after it.
  const Ref<ITacmoSetup> atP = NewSetup(p, 1.5);
  Measure(atP, s, {0});
  Measure(atP, check, {0.01, 150.03, 100, 1.5});
  Measure(atP, last, {100.005, 50, 100, 1.5});
  const auto later = NewComputation(u"Tacmo_Tacheometry", {atP});
  UseAsKnown(later, {s});
  ASSERT_EQ(later.As<ISurveyObject>()->Store(), S_OK);
  for (const auto& computation : {parts, later}) ASSERT_EQ(Compute(computation).result, S_OK);
  // Sorts the computations of the survey and returns how many the sequence has. If the merged
  // point were a result of later, parts would wait for later and later for parts, and there would
  // be no order for the two.
  const auto inOrder = [&] {
    Ref<IComputationDependency> order;
    Ref<IComputationSequence> sequence;
    VARIANT_BOOL sorted = VARIANT_FALSE;
    int32_t count = 0;
    EXPECT_EQ(survey->get_ComputationDependency(order.Out()), S_OK);
    EXPECT_EQ(order->Sort(nullptr, voskSurveyComputationDependencySortAll, VARIANT_FALSE, nullptr, &sorted),
              S_OK);
    EXPECT_EQ(order->get_Sequence(sequence.Out()), S_OK);
    sequence->get_Count(&count);
    return count;
  };
  StartEditing();
  for (const auto& [from, to] : {std::pair{u"Check", u"K1"}, {u"K1", u"Check"}}) {
    ASSERT_EQ(Merge(Find(from), Find(to)), S_OK);
    EXPECT_EQ(inOrder(), 2) << "else they are never computed with the others";
    // The first pass looks at the place right after the merge, the second after both have been
    // computed once.
    for (int i = 0; i < 2; ++i) {
      EXPECT_EQ(Place(Find(to)), "1000.000 1100.000 drawn at 1000.000 1100.000");
      for (const auto& computation : {parts, later}) EXPECT_EQ(Compute(computation).result, S_OK);
    }
    ExpectAt(Find(u"P"), 1000, 950, 1e-3);
    ExpectAt(Find(u"Q"), 1050, 950, 1e-3);
    Undo();
    // The undone check is back where it was measured, 0.024 and 0.030 beside K1.
    EXPECT_EQ(Place(Find(u"Check")), "1000.024 1100.030 drawn at 1000.024 1100.030");
  }
}

using MergedNetwork = Merged<station_testing::AdjustmentCase>;

// The network never places it.
TEST_F(MergedNetwork, LeavesAPointWhereItIsThatIsKnownInPart) {
  const Ref<IKVPoint> check = NewPoint(u"Check");
  const auto again = To(atB, check, 119.4863, 608.65, 102.1003);
  ASSERT_EQ(parts->AddMeasurement(again.As<ISurveyObject>(), atB.As<ISurveyObject>()), S_OK);
  // With a fixed height alone, its place in plan isn't declared as fixed; it still has to stay.
  ASSERT_EQ(parts->put_PointUsage(a.As<ISurveyObject>(), voskSurveyPointUsageFixedHeight), S_OK);
  ASSERT_EQ(Compute(parts).result, S_OK);
  StartEditing();
  ASSERT_EQ(Merge(check, a), S_OK);
  // The place that a has itself, without a mean with the one measured for the check.
  EXPECT_EQ(Place(a), "1000.000 1000.000 drawn at 1000.000 1000.000") << "before it is computed";
  EXPECT_EQ(Compute(parts).result, S_OK);
  EXPECT_EQ(Place(a), "1000.000 1000.000 drawn at 1000.000 1000.000");
}

struct BusySideshot : geodb::testing::BusyDatabase, MergedSideshot {};

// The sight between the two would lead from the station to itself.
TEST_F(BusySideshot, IsMergedAsAWholeOrNotAtAll) {
  // So large that the countdown doesn't reach 0. What it has lost afterwards is the number of
  // instructions that were run.
  constexpr int kMany = 1000000;
  StartEditing();
  // Merges once without a failure, to show that these two can be merged at all.
  ASSERT_EQ(Merge(k1, s), S_OK);
  Undo();
  // Looks up both points before the countdown is set, so that the failure falls into the work of
  // PointMerge.
  const auto at = [&](int instruction) {
    const auto from = Find(u"K1"), to = Find(u"S");
    failAfter = instruction;
    return PointMerge(from.As<ISurveyPoint>(), to.As<ISurveyPoint>());
  };
  std::vector<Ref<ISurvey>> locked;
  EXPECT_EQ(at(kMany).FindLockedSurveys(&locked), S_OK);
  // How long it takes to read what hangs on the points. Failures are placed within this stretch.
  const int reading = kMany - failAfter;
  // The step grows with the stretch, so there are at most 25 passes however long it is.
  for (int i = 1; i < reading; i += reading / 25 + 1) {
    const HRESULT merged = at(i).Run(editor, &application->editor(), u"Merge", nullptr);
    // Disarmed at once; the checks and the undo below must not fail as well.
    failAfter = 0;
    if (FAILED(merged)) continue;
    Ref<ISurveyPoint> target;
    toK1->get_Point(voskSurveyTacmoMeasurementRoleDestinationPoint, target.Out());
    // If the merge succeeds in spite of the failure, it must have seen this sight and taken its
    // target away. Otherwise it has overlooked something that it couldn't read, and should have
    // failed.
    EXPECT_FALSE(target) << i << " of " << reading;
    Undo();
  }
}

struct MergedStation : Merged<StationLine> {
  // The names of the points that it places.
  static std::vector<std::u16string> PlacedBy(const Ref<ICOGOStationAndOffset>& row) {
    std::vector<std::u16string> names;
    Ref<IEnumSurveyObject> placed;
    EXPECT_EQ(row.As<IRelsEdit>()->get_ModRelObjects(
                  voskSurveySOSurveyPoint, voskSurveyCOGOStationAndOffsetRoleResultPoint, placed.Out()),
              S_OK);
    // The enumerator may be null, and then the list of names is empty.
    for (Ref<ISurveyObject> point; placed && placed->Next(point.Out()) == S_OK;) {
      String name;
      point.As<IKVPoint>()->get_Name(name.Out());
      names.push_back(name.str());
    }
    return names;
  }
};

TEST_F(MergedStation, KeepsItsPlaceInTheRow) {
  const auto from = PointAt(u"F", 1000, 0), to = PointAt(u"T", 1035, 0), first = NewPoint(u"1"),
             second = NewPoint(u"2"), known = PointAt(u"K", 1020, 3);
  const auto row = Begin(from, to, Line({{1000, 0}, {1035, 0}}), voskSurveyCOGOStationAndOffsetFixedDist);
  // Two fixed distances of 10 from 1000 place these at 1010 and 1020.
  ASSERT_EQ(Add(row, kDistance, 10, first), S_OK);
  ASSERT_EQ(Add(row, kDistance, 10, second), S_OK);
  ASSERT_EQ(Compute(row, first, second), S_OK);
  StartEditing();
  ASSERT_EQ(Merge(second, known), S_OK);
  Ref<ISurveyPoint> station;
  // Stations are counted from 0, so this is the second one. K has taken over its place in the
  // order, not been added at the end.
  ASSERT_EQ(row->GetStationPoint(1, station.Out()), S_OK);
  EXPECT_TRUE(common::IsSameSurveyObject(station, known.As<ISurveyObject>()));
  EXPECT_EQ(Compute(row, first, known), S_FALSE) << "it tells how far the known point lies beside";
  // The station before the merged one isn't affected: 1000 + 10.
  ExpectStation(first, 1010, 0);
}

TEST_F(MergedStation, IsTheEndOfTheRowOnly) {
  const auto from = PointAt(u"F", 1000, 0), to = PointAt(u"T", 1030, 0), first = NewPoint(u"1"),
             known = PointAt(u"K", 1030, 0);
  const auto row = Begin(from, to, Line({{1000, 0}, {1030, 0}}), voskSurveyCOGOStationAndOffsetSpacedEven);
  // The second station is the end point of the row itself.
  for (const auto& station : {first, to}) ASSERT_EQ(Add(row, kDistance, 10, station), S_OK);
  ASSERT_EQ(Compute(row, first), S_OK);
  StartEditing();
  ASSERT_EQ(Merge(to, known), S_OK);
  // K is now the end and is given; the row places the station between and nothing else.
  EXPECT_EQ(PlacedBy(row), std::vector<std::u16string>{u"1"});
  EXPECT_EQ(Compute(row, first), S_OK);
  // Two even steps from 1000 to 1030 are 15 each.
  ExpectStation(first, 1015, 0);
}

// Fixed distances may lead to the end of their line, and a line back to its start. There are two points then.
TEST_F(MergedStation, LeavesTheRowItsEnds) {
  const auto from = PointAt(u"F", 1000, 0), to = PointAt(u"T", 1020, 0), back = PointAt(u"B", 1000, 0),
             first = NewPoint(u"1"), last = NewPoint(u"2"), other = NewPoint(u"3");
  // The first row has two distances of 10 on a line of 20, so its last station falls on the end
  // point. The second leads round a triangle with sides of 30, 40 and 50, back to the start.
  const auto row = Begin(from, to, Line({{1000, 0}, {1020, 0}}), voskSurveyCOGOStationAndOffsetFixedDist),
             round = Begin(from, back, Line({{1000, 0}, {1030, 0}, {1030, 40}, {1000, 0}}),
                           voskSurveyCOGOStationAndOffsetFixedDist);
  for (const auto& station : {first, last}) ASSERT_EQ(Add(row, kDistance, 10, station), S_OK);
  ASSERT_EQ(Add(round, kDistance, 50, other), S_OK);
  ASSERT_EQ(Compute(row, first, last), S_OK);
  ASSERT_EQ(Compute(round, other), S_OK);
  StartEditing();
  // Now one point is both station and end of the row, and on the next line one is both start and
  // end.
  ASSERT_EQ(Merge(to, last), S_OK);
  ASSERT_EQ(Merge(back, from), S_OK);
  EXPECT_EQ(Compute(row, first), S_OK);
  EXPECT_EQ(Compute(round, other), S_OK);
  ExpectStation(first, 1010, 0);
  ExpectStation(last, 1020, 0);
  // 50 along the triangle: 30 to the corner at 1030, then 20 up.
  ExpectStation(other, 1030, 20);
  EXPECT_EQ(PlacedBy(row), std::vector<std::u16string>{u"1"})
      << "its end would have to be there before itself";
}

// It isn't related to the corners of its line.
TEST_F(MergedStation, KnowsThePointThatItsCornerHasBecome) {
  const auto from = PointAt(u"F", 1000, 0), to = PointAt(u"T", 1100, 100), corner = PointAt(u"C", 1100, 0),
             known = PointAt(u"K", 1100, 0.5), station = NewPoint(u"1");
  const auto line = Line({{1000, 0}, {1100, 0}, {1100, 100}});
  // The line knows its corner by the number in the vertex; the merge has to put the number of K
  // there.
  Link(line, 1, corner);
  const auto road = Begin(from, to, line, voskSurveyCOGOStationAndOffsetFixedDist);
  ASSERT_EQ(Add(road, kDistance, 50, station), S_OK);
  ASSERT_EQ(Compute(road, station), S_OK);
  StartEditing();
  ASSERT_EQ(Merge(corner, known), S_OK);
  Ref<IErrorInfo> remark;
  // C at 0 and K at 0.5 give 0.25, so the point lies beside the corner of the line, which the
  // computation remarks on without failing.
  EXPECT_EQ(Compute(road, station), S_FALSE) << "it lies in the middle";
  // Fetched right after the computation, before another call can replace it. That the text names K
  // shows that the corner was found under its new number.
  com::GetErrorInfo(&remark);
  EXPECT_EQ(common::DescribeErrorInfo(remark),
            u"This line no longer leads through K. Pick it again, once its feature is up to date.");
}

using MergedTraverse = Merged<Traverses>;

TEST_F(MergedTraverse, StillStartsAndEndsAtOnePoint) {
  const auto start = CogoDataset::NewPoint(u"F", 1000, 1000), other = CogoDataset::NewPoint(u"T", 1000, 1000);
  const auto p1 = CogoDataset::NewPoint(u"1"), p2 = CogoDataset::NewPoint(u"2");
  auto traverse = Begin(start, voskSurveyCOGOTraverseTypeBearing, voskSurveyCOGOTraverseAdjustCompass);
  // Start and end are the same point, so the merge has to replace it in both roles and in the last
  // leg.
  ASSERT_EQ(traverse->put_EndPoint(start.As<ISurveyPoint>()), S_OK);
  // Quarter turns are 100 here: north to (1000, 1100), east to (1100, 1100), and with 250
  // diagonally back to the start.
  Go(traverse, p1, 0, 100);
  Go(traverse, p2, 100, 100);
  Go(traverse, start, 250, 100 * std::numbers::sqrt2);
  ASSERT_EQ(Compute(traverse, p1, p2), S_OK);
  StartEditing();
  ASSERT_EQ(Merge(start, other), S_OK);
  const auto ends = [&](HRESULT (ICOGOTraverse::*get)(ISurveyPoint**)) {
    Ref<ISurveyPoint> point;
    String name;
    (traverse.get()->*get)(point.Out());
    if (point) point.As<IKVPoint>()->get_Name(name.Out());
    return name.str();
  };
  // Opened again, so that the ends are read as they were stored.
  Reopen(&traverse);
  EXPECT_EQ(ends(&ICOGOTraverse::get_StartPoint), u"T");
  EXPECT_EQ(ends(&ICOGOTraverse::get_EndPoint), u"T");
  int32_t legs = 0;
  SequenceOf(traverse)->get_Count(&legs);
  // No leg was lost or doubled when the point at its end was replaced.
  EXPECT_EQ(legs, 3);
  EXPECT_EQ(Compute(traverse, p1, p2), S_OK);
  ExpectAt(p1, 1000, 1100);
}

// Who measures round gives the start another name at the end.
TEST_F(MergedTraverse, ClosesWhereItsStartHasGone) {
  const auto start = CogoDataset::NewPoint(u"F", 1000, 1000), p1 = CogoDataset::NewPoint(u"1"),
             p2 = CogoDataset::NewPoint(u"2"), end = CogoDataset::NewPoint(u"E");
  const auto traverse = Begin(start, voskSurveyCOGOTraverseTypeBearing, voskSurveyCOGOTraverseAdjustCompass);
  Go(traverse, p1, 0, 100);
  Go(traverse, p2, 100, 100);
  // 0.04 longer than the diagonal of 141.42. As the end is a point of its own, nothing closes yet
  // and E lies a little beyond F.
  Go(traverse, end, 250, 141.46);
  ASSERT_EQ(Compute(traverse, p1, p2, end), S_OK);
  StartEditing();
  ASSERT_EQ(Merge(start, end), S_OK);
  // The start was given and E was only computed, so the place of the start holds and no mean is
  // taken.
  ExpectAt(end, 1000, 1000);
  ASSERT_EQ(Compute(traverse, p1, p2, end), S_OK);
  // Now the traverse closes, and the error is shared out by length. E was about 0.027 off in each
  // direction; the first leg has 100 of 341.46, which is 0.008.
  ExpectAt(p1, 1000.008, 1100.008, 1e-3);
  ExpectAt(end, 1000, 1000);
}

// Whichever leg leads there. What is computed has an accuracy, so the point lies there.
TEST_F(MergedTraverse, GivesItsPlaceToTheOtherPoint) {
  const auto start = CogoDataset::NewPoint(u"F", 1000, 1000), p1 = CogoDataset::NewPoint(u"1"),
             p2 = CogoDataset::NewPoint(u"2"), p3 = CogoDataset::NewPoint(u"3");
  // Each lies 1 north of the point that the traverse places, so a mean of the two would end in .5.
  const Ref<IKVPoint> known[] = {CogoDataset::NewPoint(u"A", 1000, 1101),
                                 CogoDataset::NewPoint(u"B", 1100, 1101),
                                 CogoDataset::NewPoint(u"C", 1100, 1201)};
  const auto traverse = Begin(start, voskSurveyCOGOTraverseTypeBearing, voskSurveyCOGOTraverseAdjustCompass);
  Go(traverse, p1, 0, 100);
  Go(traverse, p2, 100, 100);
  Go(traverse, p3, 0, 100);
  ASSERT_EQ(Compute(traverse, p1, p2, p3), S_OK);
  StartEditing();
  // The three merges meet the first, a middle and the last leg.
  ASSERT_EQ(Merge(p1, known[0]), S_OK);
  ASSERT_EQ(Merge(p2, known[1]), S_OK);
  ASSERT_EQ(Merge(p3, known[2]), S_OK);
  ExpectAt(known[0], 1000, 1100);
  ExpectAt(known[1], 1100, 1100);
  ExpectAt(known[2], 1100, 1200);
}

using MergedLink = Merged<LinkTraverse>;

// A tower that is seen from both ends has got a name at each.
TEST_F(MergedLink, KeepsBothSightsToOnePoint) {
  const auto traverse = Measure(0, voskSurveyCOGOTraverseAdjustCompass);
  ASSERT_EQ(Compute(traverse, first, second), S_OK);
  StartEditing();
  // Both sights of the traverse now lead to one point, and neither may be dropped as a duplicate
  // of the other.
  ASSERT_EQ(Merge(back, fore), S_OK);
  EXPECT_TRUE(Same(PointOf(traverse, &ICOGOTraverse::get_BacksightPoint), fore));
  EXPECT_TRUE(Same(PointOf(traverse, &ICOGOTraverse::get_ForesightPoint), fore));
  EXPECT_EQ(Compute(traverse, first, second), S_FALSE) << "it tells that the tower has moved";
}

}  // namespace
}  // namespace markcraft

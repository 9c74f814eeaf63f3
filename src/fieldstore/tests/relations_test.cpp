// What is read from the relation tables: the relations of objects, and those that order computations.
#include "fieldstore/computation_order/work_tables.h"
#include "fieldstore/relations/internal_enumerators.h"
#include "fieldstore/relations/relation_graph.h"
#include "fieldstore/tables/rows.h"
#include "fieldstore/tables/system_tables.h"
#include "fieldstore/tests/dataset_tables.h"

using namespace fieldstore;

namespace {

using com::Ref;

// No test adds a class 9, so a relation that names kGone leads to a class that doesn't exist.
constexpr int32_t kPoints = 1, kComputations = 3, kGone = 9;  // classes

// Owner, part, role, active, survey.
void Relate(DatasetTables* dataset, int32_t computation, int32_t point, int32_t role, bool active = true,
            int32_t survey = 1, int32_t pointClass = kPoints) {
  dataset->AddRow(table::CO2SP, computation, kComputations, point, pointClass, role,
                  active ? VARIANT_TRUE : VARIANT_FALSE, survey);
}

// Puts the rows of all lists into one vector in the order they arrive, so that the tests can check
// the order as well as the content.
std::vector<IDPair> Pairs(IRelRowsList* lists) {
  std::vector<IDPair> pairs;
  for (Ref<IEnumRelRows> rows; lists->Next(rows.Out()) == S_OK;) {
    for (IDPair ids; rows->NextIDs(&ids.first, &ids.second) == S_OK;) pairs.push_back(ids);
  }
  return pairs;
}

TEST(RelationGraph, ReadsManyTogetherInBothDirections) {
  const Ref<DatasetTables> dataset = com::Make<DatasetTables>();
  // Computation i reads point i + 1, so point 7 belongs to computation 6. The row added next ties
  // it to computation 5 too, as an inactive output, which makes 601 rows.
  for (int32_t i = 1; i <= 600; ++i) Relate(dataset, i, i + 1, voskSurveyPointRoleInput);
  Relate(dataset, 5, 7, voskSurveyPointRoleOutput, false);
  RelationGraph graph;
  ASSERT_EQ(graph.Init(dataset), S_OK);

  const Ref<IDPairList> all = com::Make<IDPairList>();
  // Computation 601 has no relation and must do no harm. The 601 pairs expected are the 600 of the
  // loop and the extra one of computation 5.
  for (int32_t i = 1; i <= 601; ++i) all->Insert(i, kComputations);
  dataset->searches = 0;
  Ref<IRelRowsList> lists;
  ASSERT_EQ(graph.GetRelatedByRelation(voskSurveySOComputation, all, 8, lists.Out()), S_OK);
  // One search for all 601 objects, not one for each. The counter was set to zero after Init, so
  // what Init reads isn't counted.
  EXPECT_EQ(dataset->searches, 1);
  const std::vector<IDPair> points = Pairs(lists);
  EXPECT_EQ(points.size(), 601u);
  EXPECT_EQ(points.back(), IDPair(601, kPoints));

  const Ref<IDPairList> seven = com::Make<IDPairList>();
  seven->Insert(7, kPoints);
  ASSERT_EQ(graph.GetRelatedByRelation(voskSurveySOSurveyPoint, seven, 9, lists.Out()), S_OK);
  EXPECT_EQ(Pairs(lists), (std::vector<IDPair>{{6, kComputations}, {5, kComputations}}));
  // The row of computation 6 stays in the table; being doomed is enough to drop it from the
  // answer.
  dataset->doomedOwner = 6;
  ASSERT_EQ(graph.GetRelatedByRelation(voskSurveySOSurveyPoint, seven, 9, lists.Out()), S_OK);
  EXPECT_EQ(Pairs(lists), (std::vector<IDPair>{{5, kComputations}}));

  // What a deleted object leaves behind is read again; the rows are still there.
  dataset->searches = 0;
  // The graph has already answered for point 7 and named computation 5. The one search counted
  // below shows that it doesn't reuse that answer.
  ASSERT_EQ(graph.RemoveObject(voskSurveySOComputation, 5, kComputations), S_OK);
  ASSERT_EQ(graph.GetRelatedByRelation(voskSurveySOSurveyPoint, seven, 9, lists.Out()), S_OK);
  EXPECT_EQ(dataset->searches, 1);
}

TEST(WorkTables, GatherWhatTiesComputationsTogether) {
  const Ref<DatasetTables> dataset = com::Make<DatasetTables>();
  const com::Variant none = com::Variant::Null();
  dataset->AddRow(table::SurveyClasses, 1, u"Points", none, none, int16_t{0}, u"", u"", u"", none);
  // Roles are ranges: five above the first input role still reads a point, and the highest point
  // role still produces one.
  const auto reads = [&](int32_t computation, int32_t point) {
    Relate(dataset, computation, point, voskSurveyPointRoleInput + 5);
  };
  const auto produces = [&](int32_t computation, int32_t point) {
    Relate(dataset, computation, point, voskSurveyPointRoleMax);
  };
  // The chain is 1 -> 2 -> 3: computation 1 makes point 2, which computation 2 reads to make point
  // 3, which computation 3 reads. Its end is added first, so the right order can't come from the
  // order of the rows.
  reads(3, 3);
  produces(3, 4);  // 4 is read by nobody
  reads(1, 1);
  produces(1, 2);
  reads(2, 2);
  produces(2, 3);
  // Four relations that must not count: an inactive one, one of survey 2, one with a role out of
  // range and one to a class that is gone. All belong to computation 4, so any that slipped
  // through would show up as a further computation.
  Relate(dataset, 4, 1, voskSurveyPointRoleInput, false);
  Relate(dataset, 4, 1, voskSurveyPointRoleInput, true, 2);
  Relate(dataset, 4, 1, 3000);
  Relate(dataset, 4, 1, voskSurveyPointRoleInput, true, 1, kGone);

  std::vector<PointRelation> relations;
  std::vector<ObjectKey> datum;
  for (int round = 0; round < 2; ++round) {  // an analysis replaces the one before
    ASSERT_EQ(GatherPointRelations(dataset, 1), S_OK);
  }
  ASSERT_EQ(ReadPointRelations(dataset, &relations), S_OK);
  // Six relations count for survey 1, less the one that makes point 4, which nobody reads. Rows
  // kept from the first round would make it more.
  EXPECT_EQ(relations.size(), 5u);
  ASSERT_EQ(ReadDatumPoints(dataset, &datum), S_OK);
  // Point 1 is read but made by no computation, so it has to be given beforehand.
  EXPECT_EQ(datum, (std::vector<ObjectKey>{{kPoints, 1}}));
  DependencyGraph graph(relations);
  graph.SortAll();
  std::vector<int32_t> order;
  for (int32_t i = 0; i < graph.Count(-1); ++i) order.push_back(graph.Item(-1, i).objectID);
  EXPECT_EQ(order, (std::vector<int32_t>{1, 2, 3}));
  int32_t points = 0, computations = 0;
  CountRowsWhere(dataset->GetSystemTable(table::CompSeqPoints), {}, &points);
  CountRowsWhere(dataset->GetSystemTable(table::CompSeqComputations), {}, &computations);
  EXPECT_EQ(points, 3);
  EXPECT_EQ(computations, 3);

  // What an edit session hasn't saved yet counts as well, and undo doesn't touch the work tables.
  const auto edit = com::Query<IHostWorkspaceEdit>(dataset->GetWorkspace());
  ASSERT_EQ(edit->StartEditing(VARIANT_TRUE), S_OK);
  ASSERT_EQ(edit->StartEditOperation(), S_OK);
  // Now somebody reads point 4. That adds this relation and also brings back the one by which
  // computation 3 makes it: 5 + 2 = 7.
  reads(5, 4);
  ASSERT_EQ(GatherPointRelations(dataset, 1), S_OK);
  ASSERT_EQ(edit->StopEditOperation(), S_OK);
  relations.clear();
  ASSERT_EQ(ReadPointRelations(dataset, &relations), S_OK);
  EXPECT_EQ(relations.size(), 7u);
  ASSERT_EQ(edit->UndoEditOperation(), S_OK);
  CountRowsWhere(dataset->GetSystemTable(table::CompSeq), {}, &points);
  // The undo took back the relation, but the work table keeps its 7 rows until the next gathering
  // brings it down to 5.
  EXPECT_EQ(points, 7);
  ASSERT_EQ(GatherPointRelations(dataset, 1), S_OK);
  CountRowsWhere(dataset->GetSystemTable(table::CompSeq), {}, &points);
  EXPECT_EQ(points, 5);
  ASSERT_EQ(edit->StopEditing(VARIANT_FALSE), S_OK);
}

}  // namespace

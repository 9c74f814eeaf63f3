/*
 * Checks how DependencyGraph orders computations by the points they read and produce. Each test
 * writes its relations in a short text form or builds them by hand, constructs a graph from them,
 * sorts it wholly or from one computation up or down, and compares the resulting IDs. Cycles are
 * looked for after SortAll, and a new sort drops the ones found before. List -1 is the sorted
 * sequence, the lists from 0 on are the cycles.
 */
#include "fieldstore/computation_order/dependency_graph.h"

#include <gtest/gtest.h>

#include <numeric>

using namespace fieldstore;

namespace {

// Class IDs of the keys. They take part in the table's hash and so in the order within a level.
constexpr int32_t kPoints = 1, kComputations = 3;

// "12>3" is computation 1 reading the points 1 and 2 and producing 3, for one digit each.
std::vector<PointRelation> Relations(std::initializer_list<std::string_view> computations) {
  std::vector<PointRelation> relations;
  int32_t id = 0;
  for (const std::string_view text : computations) {
    // Computations are numbered from 1 in the order of the texts.
    ++id;
    bool output = false;
    for (const char c : text) {
      if (c == '>') {
        // What follows the arrow is produced. "923>14" gives three inputs, 9, 2 and 3, and two
        // outputs, 1 and 4.
        output = true;
      } else {
        relations.push_back({{kComputations, id}, {kPoints, c - '0'}, output});
      }
    }
  }
  return relations;
}

std::vector<int32_t> Items(const DependencyGraph& graph, int32_t list = DependencyGraph::kSequence) {
  std::vector<int32_t> ids;
  for (int32_t i = 0; i < graph.Count(list); ++i) ids.push_back(graph.Item(list, i).objectID);
  return ids;
}

using IDs = std::vector<int32_t>;

TEST(DependencyGraph, SizesOfTheTable) {
  // No objects give -1, one gives 1, and from two on there are at least 61 places. The larger
  // sizes here are the first prime from 1.75 times the count on: 36 * 1.75 = 63 leads to 67, while
  // 35 * 1.75 = 61.25 still fits 61.
  const std::pair<int64_t, int64_t> cases[] = {{0, -1},  {1, 1},     {2, 61},      {35, 61},      {36, 67},
                                               {40, 71}, {100, 179}, {1000, 1753}, {10000, 17509}};
  for (const auto& [count, size] : cases) EXPECT_EQ(DependencyTableSize(count), size) << count;
}

TEST(DependencyGraph, ChainInEveryDirection) {
  // Computation 2 makes point 2, 3 makes point 3 of it, and 1 reads that, so the order is 2, 3, 1
  // though 1 was given first.
  DependencyGraph graph(Relations({"3>4", "1>2", "2>3"}));
  graph.SortAll();
  EXPECT_EQ(Items(graph), (IDs{2, 3, 1}));
  EXPECT_FALSE(graph.HasUnplaced());
  EXPECT_TRUE(graph.SortUpstream({kComputations, 1}));
  EXPECT_EQ(Items(graph), (IDs{2, 3, 1}));
  EXPECT_TRUE(graph.SortUpstream({kComputations, 3}));
  EXPECT_EQ(Items(graph), (IDs{2, 3}));
  EXPECT_TRUE(graph.SortDownstream({kComputations, 3}));
  EXPECT_EQ(Items(graph), (IDs{3, 1}));
  // There is no computation 4. The call returns false and the sequence of the sort before is gone,
  // too.
  EXPECT_FALSE(graph.SortDownstream({kComputations, 4}));
  EXPECT_TRUE(Items(graph).empty());
}

TEST(DependencyGraph, WaitsForEveryProducer) {
  // 1 and 3 produce the point 5 that 2 reads, 3 only after 4; a relation is stored twice.
  std::vector<PointRelation> relations = Relations({"1>5", "5>9", "8>5", "1>8"});
  // Computation 2 produces 9, now for the second time. The line below repeats that 1 produces 5.
  // Neither may make 2 wait for a producer that doesn't come or be placed twice.
  relations.push_back(relations[3]);
  relations.push_back({{kComputations, 1}, {kPoints, 5}, true});
  DependencyGraph graph(relations);
  graph.SortAll();
  // 1 and 4 need nothing computed and come first, 3 waits for point 8 from 4, and 2 for point 5
  // from both 1 and 3.
  EXPECT_EQ(Items(graph), (IDs{1, 4, 3, 2}));
}

TEST(DependencyGraph, OrderWithinALevelIsThatOfTheTable) {
  // 61 places. Products of class and object: 3 * 20 = 60, 6 * 10 = 60 (goes on to 0), 3 * 1 = 3, 61 * 1 = 0
  // (goes on to 1).
  const ObjectKey keys[] = {{3, 20}, {6, 10}, {3, 1}, {61, 1}};
  std::vector<PointRelation> relations;
  for (const ObjectKey& key : keys) relations.push_back({key, {kPoints, 1}, false});
  DependencyGraph graph(relations);
  graph.SortAll();
  std::vector<ObjectKey> order;
  for (int32_t i = 0; i < 4; ++i) order.push_back(graph.Item(DependencyGraph::kSequence, i));
  // Read by place: 0 is {6, 10}, 1 is {61, 1}, 3 is {3, 1} and 60 is {3, 20}. The keys that had to
  // move on depend on the order in which the relations were given.
  EXPECT_EQ(order, (std::vector<ObjectKey>{keys[1], keys[3], keys[2], keys[0]}));
}

TEST(DependencyGraph, Cycles) {
  // 1 and 2 read each other, 3 reads 1 without being part of it, 4 reads itself, 5 is free, 6 to 8 are a
  // ring.
  DependencyGraph graph(Relations({"2>1", "1>2", "1>3", "4>4", "0>9", "5>6", "6>7", "7>5"}));
  graph.SortAll();
  // Only 5 can be placed. 3 isn't in a cycle, but waits for one and stays out as well.
  EXPECT_EQ(Items(graph), (IDs{5}));
  EXPECT_TRUE(graph.HasUnplaced());
  graph.FindCycles();
  // The computation that reads its own point isn't counted as a cycle, nor is 3, which merely
  // hangs on one.
  ASSERT_EQ(graph.CycleCount(), 2);
  EXPECT_EQ(Items(graph, 0), (IDs{2, 1}));
  EXPECT_EQ(Items(graph, 1), (IDs{7, 8, 6}));
  // A list behind the last cycle is empty and no error.
  EXPECT_EQ(graph.Count(2), 0);

  // The ring again, from inside: the computation comes where the ring closes and at the end.
  EXPECT_TRUE(graph.SortUpstream({kComputations, 6}));
  EXPECT_EQ(Items(graph), (IDs{6, 7, 8, 6}));
  EXPECT_EQ(graph.CycleCount(), 0);
  EXPECT_TRUE(graph.SortDownstream({kComputations, 6}));
  EXPECT_EQ(Items(graph), (IDs{6, 7, 8}));
}

TEST(DependencyGraph, StatesReachWhatDepends) {
  DependencyGraph graph(Relations({"1>2", "2>3", "3>1", "3>4"}));
  const auto states = [&] {
    IDs states;
    for (int32_t i = 0; i < graph.Count(-1); ++i) states.push_back(graph.State(-1, i));
    return states;
  };
  graph.SortDownstream({kComputations, 1});  // 1, 2, 3, 4
  // Position 3 is computation 4. Nobody reads what it produces, so the state stays there.
  graph.SetState(-1, 3, 4);
  EXPECT_EQ(states(), (IDs{0, 0, 0, 4}));
  // Position 1 is computation 2. Its state goes on to 3, from there to 4 and round the ring to 1.
  // The 4 set before is replaced by the lower 3.
  graph.SetState(-1, 1, 3);
  EXPECT_EQ(states(), (IDs{3, 3, 3, 3}));
  graph.SortAll();
  graph.SortDownstream({kComputations, 1});
  // Sorting anew sets the states back to 0.
  EXPECT_EQ(states(), (IDs{0, 0, 0, 0}));
}

TEST(DependencyGraph, PointsThatTie) {
  const auto ids = [](const std::vector<ObjectKey>& points) {
    IDs ids;
    for (const ObjectKey& point : points) ids.push_back(point.objectID);
    return ids;
  };
  // 1 and 2 read each other; 1 also reads a datum point and what 3 computes, 3 has its input from nobody.
  DependencyGraph graph(Relations({"923>14", "1>2", "8>3"}));
  graph.SortAll();
  graph.FindCycles();
  ASSERT_EQ(Items(graph, 0), (IDs{2, 1}));
  // Item 1 of the cycle is computation 1. Without the last argument all its inputs are listed,
  // with it only those that tie it to others in the same list: point 2 in the cycle.
  EXPECT_EQ(ids(graph.Points(0, 1, DependencyGraph::kInputs, false)), (IDs{9, 2, 3}));
  EXPECT_EQ(ids(graph.Points(0, 1, DependencyGraph::kInputs, true)), (IDs{2}));
  EXPECT_EQ(ids(graph.Points(0, 1, DependencyGraph::kOutputs, true)), (IDs{1}));
  graph.SortUpstream({kComputations, 1});
  const int32_t last = graph.Count(-1) - 1;
  // In the sequence computation 3 is there as well, so point 3 ties, too. Point 9 still doesn't,
  // as nobody produces it.
  EXPECT_EQ(ids(graph.Points(-1, last, DependencyGraph::kInputs, true)), (IDs{2, 3}));
  EXPECT_EQ(ids(graph.Points(-1, last, DependencyGraph::kOutputs, true)), (IDs{1, 4}));
}

// Recursion would not survive this.
TEST(DependencyGraph, LongChains) {
  constexpr int32_t kLength = 100000;
  std::vector<PointRelation> relations;
  // Computation i reads point i and produces point i + 1, so each one waits for the one before it.
  for (int32_t i = 1; i <= kLength; ++i) {
    relations.push_back({{kComputations, i}, {kPoints, i}, false});
    relations.push_back({{kComputations, i}, {kPoints, i + 1}, true});
  }
  IDs expected(kLength);
  std::iota(expected.begin(), expected.end(), 1);
  DependencyGraph graph(relations);
  graph.SortAll();
  EXPECT_EQ(Items(graph), expected);
  graph.SortUpstream({kComputations, kLength});
  EXPECT_EQ(Items(graph), expected);
  // The state has to travel from the first to the last of the 100000.
  graph.SetState(-1, 0, 4);
  EXPECT_EQ(graph.State(-1, kLength - 1), 4);

  // The last computation now also produces the point that the first one reads, which closes the
  // whole chain into one cycle.
  relations.push_back({{kComputations, kLength}, {kPoints, 1}, true});
  DependencyGraph ring(relations);
  ring.SortAll();
  ring.FindCycles();
  EXPECT_EQ(ring.Count(0), kLength);
}

}  // namespace

// How the time to order computations grows with their number. n log n would be 13 for ten times as many.
#include <algorithm>
#include <chrono>
#include <cstdio>

#include "fieldstore/computation_order/dependency_graph.h"

using namespace fieldstore;

namespace {

// Traverses of ten computations, each reading a datum point and the one before, in five classes.
std::vector<PointRelation> Traverses(int32_t computations) {
  std::vector<PointRelation> relations;
  for (int32_t i = 1; i <= computations; ++i) {
    const ObjectKey computation{10 + i % 5, i / 5 + 1};
    relations.push_back({computation, {1, i % 100 + 1}, false});
    if (i % 10 != 0) relations.push_back({computation, {2, i}, false});
    relations.push_back({computation, {2, i + 1}, true});
  }
  return relations;
}

// One after the other: as many levels as computations.
std::vector<PointRelation> Chain(int32_t computations) {
  std::vector<PointRelation> relations;
  for (int32_t i = 1; i <= computations; ++i) {
    relations.push_back({{10 + i % 5, i / 5 + 1}, {2, i}, false});
    relations.push_back({{10 + i % 5, i / 5 + 1}, {2, i + 1}, true});
  }
  return relations;
}

double Milliseconds(const std::vector<PointRelation>& relations) {
  double best = 1e9;
  for (int round = 0; round < 5; ++round) {
    const auto start = std::chrono::steady_clock::now();
    DependencyGraph graph(relations);
    graph.SortAll();
    const std::chrono::duration<double, std::milli> time = std::chrono::steady_clock::now() - start;
    best = std::min(best, time.count());
  }
  return best;
}

}  // namespace

int main() {
  for (const auto& [name, make] : {std::pair{"traverses", &Traverses}, std::pair{"one chain", &Chain}}) {
    const double few = Milliseconds(make(10000)), many = Milliseconds(make(100000));
    std::printf("order computations, %s   10,000: %.1f ms   100,000: %.1f ms   growth %.1f\n", name, few,
                many, many / few);
  }
}

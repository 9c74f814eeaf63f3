/*
 * Keeps computations and points as a graph, in which a computation depends on those that write the
 * points it reads, and sorts it. The constructor numbers both and builds links in both directions;
 * everything after that works with indexes. A sort first resets the marks and lists of the one
 * before, then fills `sequence_`. SortAll also collects what it can't place, and FindCycles splits
 * that into cycles. The accessors take a negative list number for the sequence and numbers from 0
 * for the cycles.
 */
#include "fieldstore/computation_order/dependency_graph.h"

#include <algorithm>
#include <numeric>
#include <unordered_map>
#include <utility>

namespace fieldstore {

namespace {

// Neighbours stay neighbours: objects are mostly met in the order of their IDs.
struct KeyHash {
  // Objects of one class that follow each other get hashes that do so too, while the multiplied
  // class ID moves classes apart: class 1, object 7 gives 0x9E3779B8.
  std::size_t operator()(const ObjectKey& key) const {
    return static_cast<uint32_t>(key.objectID) + static_cast<uint32_t>(key.classID) * std::size_t{0x9E3779B1};
  }
};
using KeyMap = std::unordered_map<ObjectKey, int32_t, KeyHash>;

// The place of each key in a table with linear probing. Searching for free places one by one would take
// quadratic time where several classes count from 1, so taken places lead to the next free one.
std::vector<int64_t> PlacesOf(std::span<const ObjectKey> keys) {
  const int64_t size = DependencyTableSize(static_cast<int64_t>(keys.size()));
  std::vector<int64_t> free(static_cast<std::size_t>(std::max<int64_t>(size, 0)));
  std::iota(free.begin(), free.end(), 0);
  // A free place leads to itself. The first loop follows the links to such a place, and the second
  // points everything on the way straight at it, which keeps later searches short.
  const auto findFree = [&](int64_t place) {
    int64_t found = place;
    while (free[found] != found) found = free[found];
    while (free[place] != found) place = std::exchange(free[place], found);
    return found;
  };
  std::vector<int64_t> places;
  places.reserve(keys.size());
  for (const ObjectKey& key : keys) {
    // Widened to 64 bits before multiplying, so that the product can't overflow. In a table of 61,
    // class 3 with object 25 gives 75 and place 14; class 5 with object 15 gives 75 as well and
    // moves on to 15.
    const uint64_t product =
        static_cast<uint64_t>(static_cast<uint32_t>(key.classID)) * static_cast<uint32_t>(key.objectID);
    const int64_t place = findFree(static_cast<int64_t>(product % static_cast<uint64_t>(size)));
    // The place now leads to its neighbour, and the last one to the first: in a table of 61, place
    // 60 leads to 0.
    free[place] = (place + 1) % size;
    places.push_back(place);
  }
  return places;
}

}  // namespace

// Takes 7/4 of the count and goes up to the next number that none of the factors divides. For 4
// keys that is 7, then 61, since the numbers between all have a listed factor; a single key gets
// 1. The size decides the places and through them the order of computations, so a change here
// changes the sequences.
int64_t DependencyTableSize(int64_t count) {
  if (count <= 0) return -1;
  constexpr int factors[] = {2, 3, 5, 7, 11, 13, 17, 19, 23, 29, 31, 37, 41, 43, 47, 51, 53, 59};
  int64_t size = count * 7 / 4;
  while (std::ranges::any_of(factors, [&](int factor) { return size % factor == 0; })) ++size;
  return size;
}

// The targets of a source s lie from starts_[s] up to starts_[s + 1]. Counting one place further
// on lets the partial sums become the starts: links from sources 0, 0 and 2 of three give 0, 2, 0,
// 1 and then 0, 2, 2, 3.
DependencyGraph::Links::Links(std::size_t sources, std::span<const std::pair<Index, Index>> links)
    : starts_(sources + 1), targets_(links.size()) {
  for (const auto& [source, target] : links) ++starts_[source + 1];
  std::partial_sum(starts_.begin(), starts_.end(), starts_.begin());
  // A copy that moves on with each target written, so `starts_` stays intact and the links of a
  // source keep their order.
  std::vector<std::size_t> next = starts_;
  for (const auto& [source, target] : links) targets_[next[source]++] = target;
}

DependencyGraph::DependencyGraph(std::span<const PointRelation> relations) {
  KeyMap computations, points;
  computations.reserve(relations.size() / 2);
  points.reserve(relations.size() / 2);
  std::vector<ObjectKey> keys;
  std::vector<std::pair<Index, Index>> reads, writes;  // computation, point
  for (const PointRelation& relation : relations) {
    // A new key gets the number of keys so far, which is also its index in `keys`. Points are
    // numbered likewise by `points_`.
    const auto [computation, first] = computations.try_emplace(relation.computation, std::ssize(keys));
    if (first) keys.push_back(relation.computation);
    const auto [point, firstPoint] = points.try_emplace(relation.point, std::ssize(points_));
    if (firstPoint) points_.push_back(relation.point);
    (relation.output ? writes : reads).emplace_back(computation->second, point->second);
  }

  const std::vector<int64_t> places = PlacesOf(keys);
  std::vector<Index> order(keys.size()), position(keys.size());
  std::iota(order.begin(), order.end(), 0);
  // Computations are renumbered by their places, which the sorts later use as the order among
  // equals. With places 14, 3 and 9, `order` is 1, 2, 0 and its inverse `position` is 2, 0, 1. No
  // two places are the same, so there are no ties.
  std::ranges::sort(order, {}, [&](Index i) { return places[i]; });
  computations_.resize(keys.size());
  for (Index i = 0; i < std::ssize(order); ++i) {
    computations_[i].key = keys[order[i]];
    position[order[i]] = i;
  }

  // Changes the pairs it is given: first to the new numbers, then, once the links to points are
  // built, by swapping the sides for the way back.
  const auto connect = [&](std::vector<std::pair<Index, Index>>& links, Links* toPoints,
                           Links* toComputations) {
    for (auto& link : links) link.first = position[link.first];
    *toPoints = Links(computations_.size(), links);
    for (auto& link : links) std::swap(link.first, link.second);
    *toComputations = Links(points_.size(), links);
  };
  connect(reads, &inputs_, &consumers_);
  connect(writes, &outputs_, &producers_);
}

void DependencyGraph::Reset() {
  for (Computation& computation : computations_) {
    computation.placed = false;
    computation.state = 0;
    computation.cycle = -1;
  }
  sequence_.clear();
  unplaced_.clear();
  cycles_.clear();
}

// Searches one by one, as the map of the constructor is not kept. Gives -1 for a computation
// without relations.
DependencyGraph::Index DependencyGraph::Find(ObjectKey computation) const {
  const auto found = std::ranges::find(computations_, computation, &Computation::key);
  return found == computations_.end() ? -1 : static_cast<Index>(found - computations_.begin());
}

void DependencyGraph::SortAll() {
  Reset();
  // What a point waits for: producers that aren't placed. A computation waits for its inputs.
  std::vector<std::size_t> producersLeft(points_.size()), inputsLeft(computations_.size());
  for (std::size_t i = 0; i < points_.size(); ++i) producersLeft[i] = producers_[i].size();
  std::vector<Index> level, next;
  for (Index i = 0; i < std::ssize(computations_); ++i) {
    // A point that nobody writes is available from the start and doesn't count.
    inputsLeft[i] = static_cast<std::size_t>(
        std::ranges::count_if(inputs_[i], [&](Index point) { return producersLeft[point] > 0; }));
    if (inputsLeft[i] == 0) level.push_back(i);
  }
  // Each round places computations that wait for nothing any more, and collects in `next` those
  // that this sets free.
  while (!level.empty()) {
    next.clear();
    for (const Index computation : level) {
      computations_[computation].placed = true;
      sequence_.push_back(computation);
      for (const Index point : outputs_[computation]) {
        // A point with several producers is ready only after the last of them: with two, the first
        // takes the count from 2 to 1 and nothing follows, the second takes it to 0.
        if (--producersLeft[point] > 0) continue;
        for (const Index consumer : consumers_[point]) {
          if (--inputsLeft[consumer] == 0) next.push_back(consumer);
        }
      }
    }
    // Consumers are found in the order of points; sorting them brings back the order of places
    // within the level.
    std::ranges::sort(next);
    level.swap(next);
  }
  for (Index i = 0; i < std::ssize(computations_); ++i) {
    // What is left lies on a cycle or depends on one.
    if (!computations_[i].placed) unplaced_.push_back(i);
  }
}

bool DependencyGraph::SortUpstream(ObjectKey computation) {
  Reset();
  const Index last = Find(computation);
  if (last < 0) return false;
  // Depth first. All who read a point go on with its producers where the one before them stopped.
  struct Step {
    Index computation;
    std::size_t input = 0;
  };
  std::vector<std::size_t> tried(points_.size());
  std::vector<Step> path{{last}};
  // The path stands in for recursion, so long chains of computations don't use up the stack.
  while (!path.empty()) {
    const Index current = path.back().computation;
    const std::span<const Index> inputs = inputs_[current];
    if (path.back().input == inputs.size()) {
      // Appended only after its inputs have been gone through, which puts producers found on the
      // way ahead of it.
      sequence_.push_back(current);
      path.pop_back();
      continue;
    }
    const Index point = inputs[path.back().input];
    if (tried[point] == producers_[point].size()) {
      ++path.back().input;
      continue;
    }
    const Index producer = producers_[point][tried[point]++];
    // A marked producer is already on the path or in the sequence. Without this test a cycle would
    // be followed again and again.
    if (std::exchange(computations_[producer].placed, true)) continue;
    path.push_back({producer});
  }
  computations_[last].placed = true;
  return true;
}

bool DependencyGraph::SortDownstream(ObjectKey computation) {
  Reset();
  const Index first = Find(computation);
  if (first < 0) return false;
  std::vector<bool> done(points_.size());
  computations_[first].placed = true;
  sequence_.push_back(first);
  // The sequence is also the queue: it grows while the loop runs over it, hence the index and the
  // size read anew each time. Computations therefore come by their distance from the first one.
  for (std::size_t i = 0; i < sequence_.size(); ++i) {
    for (const Index point : outputs_[sequence_[i]]) {
      // A point written by several computations has its consumers visited only once.
      if (done[point]) continue;
      done[point] = true;
      for (const Index consumer : consumers_[point]) {
        if (!std::exchange(computations_[consumer].placed, true)) sequence_.push_back(consumer);
      }
    }
  }
  return true;
}

// Strongly connected components of what SortAll left over, after Tarjan.
void DependencyGraph::FindCycles() {
  if (!cycles_.empty()) return;
  // Remembers which input and which of its producers comes next, so that the search can go on
  // there after a deeper one returns.
  struct Step {
    Index computation;
    std::size_t input = 0, producer = 0;
  };
  // By the order of visits. Computations that are placed or have their component take no part.
  std::vector<Index> visit(computations_.size()), lowest(computations_.size());
  std::vector<bool> settled(computations_.size());
  // Counted up before use, so the first visit is 1 and 0 in `visit` means not visited.
  Index visits = 0;
  std::vector<Index> open;
  std::vector<Step> path;
  const auto enter = [&](Index computation) {
    visit[computation] = lowest[computation] = ++visits;
    open.push_back(computation);
    path.push_back({computation});
  };

  for (const Index start : unplaced_) {
    if (visit[start] == 0) enter(start);
    while (!path.empty()) {
      // enter may move the elements of the path, so this reference is not used after it; `current`
      // is a copy for that reason.
      Step& step = path.back();
      const Index current = step.computation;
      const std::span<const Index> inputs = inputs_[current];
      if (step.input < inputs.size()) {
        const std::span<const Index> producers = producers_[inputs[step.input]];
        if (step.producer == producers.size()) {
          ++step.input;
          step.producer = 0;
          continue;
        }
        const Index producer = producers[step.producer++];
        // A settled producer belongs to a component that is complete. Letting it lower `lowest`
        // would keep the present component from being closed.
        if (computations_[producer].placed || settled[producer]) continue;
        if (visit[producer] == 0) {
          enter(producer);
        } else {
          lowest[current] = std::min(lowest[current], visit[producer]);
        }
        continue;
      }
      path.pop_back();
      if (!path.empty()) {
        Index& above = lowest[path.back().computation];
        // Hands the lowest visit reached to the computation that led here, as a return from
        // recursion would.
        above = std::min(above, lowest[current]);
      }
      // If both are equal, the component starts here and lies at the end of `open`. Say A is visit
      // 1, B is visit 2 and each reads from the other: B sinks to 1 and stays open, then A has 1
      // for both, and B and A are taken off together.
      if (lowest[current] != visit[current]) continue;
      std::vector<Index> component;
      do {
        component.push_back(open.back());
        settled[open.back()] = true;
        open.pop_back();
      } while (component.back() != current);
      // A computation on its own is not listed as a cycle, even if it reads its own output, and
      // its `cycle` stays -1.
      if (component.size() < 2) continue;
      for (const Index member : component) computations_[member].cycle = static_cast<Index>(cycles_.size());
      cycles_.push_back(std::move(component));
    }
  }
}

const std::vector<DependencyGraph::Index>& DependencyGraph::List(int32_t list) const {
  return list < 0 ? sequence_ : cycles_[list];
}

int32_t DependencyGraph::Count(int32_t list) const {
  // A cycle number past the last one counts 0 items. At, SetState and Points index without
  // testing, so callers must keep within this count.
  return list < CycleCount() ? static_cast<int32_t>(List(list).size()) : 0;
}

const DependencyGraph::Computation& DependencyGraph::At(int32_t list, int32_t item) const {
  return computations_[List(list)[item]];
}

// Gives the state to the item and passes it on to the computations that depend on it, directly or
// through others.
void DependencyGraph::SetState(int32_t list, int32_t item, int32_t state) {
  std::vector<Index> marked{List(list)[item]};
  computations_[marked.front()].state = state;
  while (!marked.empty()) {
    const Index computation = marked.back();
    marked.pop_back();
    for (const Index point : outputs_[computation]) {
      for (const Index consumer : consumers_[point]) {
        // Only those whose state changes are followed further, which also ends the walk in a
        // cycle.
        if (std::exchange(computations_[consumer].state, state) != state) marked.push_back(consumer);
      }
    }
  }
}

// Whether another computation of the same cycle is on the other side of the point.
bool DependencyGraph::TiesCycle(Index point, Index computation, Side side) const {
  // Has to be a computation of a cycle: -1 would match all others that have none. Points sees to
  // this by asking only for lists from 0 on.
  const Index cycle = computations_[computation].cycle;
  return std::ranges::any_of(side == kInputs ? producers_[point] : consumers_[point], [&](Index other) {
    return other != computation && computations_[other].cycle == cycle;
  });
}

std::vector<ObjectKey> DependencyGraph::Points(int32_t list, int32_t item, Side side, bool dependent) const {
  const Index computation = List(list)[item];
  // With `dependent`, a cycle keeps the points that tie it together. The sequence keeps all
  // outputs, but only those inputs that some computation in the graph writes.
  const auto wanted = [&](Index point) {
    if (!dependent) return true;
    if (list >= 0) return TiesCycle(point, computation, side);
    return side == kOutputs || !producers_[point].empty();
  };
  std::vector<ObjectKey> keys;
  for (const Index point : side == kInputs ? inputs_[computation] : outputs_[computation]) {
    if (wanted(point)) keys.push_back(points_[point]);
  }
  return keys;
}

}  // namespace fieldstore

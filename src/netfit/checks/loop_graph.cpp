/*
 * Finds loops among connections between stations, up to the number of independent ones. FindLoops
 * drops repeated connections and those on no loop; LoopSearch then joins runs of stations with two
 * connections into single edges between junctions, which leaves a smaller graph to search. Find
 * closes loops by breadth-first searches from one end of an edge to the other, edges in no loop
 * yet first, and Store turns junctions back into stations. Edges are known by their index, so
 * after a sort ListEdges must run before the next search.
 */
#include "netfit/checks/loop_graph.h"

#include <algorithm>
#include <set>
#include <unordered_set>

namespace netfit {
namespace {

using Connections = std::vector<std::pair<uint32_t, uint32_t>>;

// The same for both directions, with the smaller number in the upper half: 3 to 7 and 7 to 3 both
// give 3 << 32 | 7.
uint64_t Key(uint32_t a, uint32_t b) { return uint64_t{std::min(a, b)} << 32 | std::max(a, b); }

// The numbers of the connections at each station.
std::vector<std::vector<uint32_t>> Adjacency(uint32_t stations, const Connections& connections) {
  std::vector<std::vector<uint32_t>> at(stations + 1);
  for (uint32_t i = 0; i < connections.size(); ++i) {
    at[connections[i].first].push_back(i);
    at[connections[i].second].push_back(i);
  }
  return at;
}

// Those that lie on some loop: from whose far end a walk in depth leads back to the near end or before it.
Connections OnLoops(uint32_t stations, const Connections& all) {
  const auto at = Adjacency(stations, all);
  struct Step {
    uint32_t station, by, next;  // `by`: the connection that led here
  };
  // `order` numbers the stations as they are reached, 0 being not yet; `earliest` is the lowest
  // such number found from a station or from those behind it, without going back over the
  // connection that led there.
  std::vector<uint32_t> order(stations + 1), earliest(stations + 1);
  std::vector<bool> onLoop(all.size(), true);
  std::vector<Step> walk;
  uint32_t count = 0;
  for (uint32_t start = 1; start <= stations; ++start) {
    if (order[start]) continue;
    order[start] = earliest[start] = ++count;
    walk.push_back({start, UINT32_MAX, 0});
    while (!walk.empty()) {
      Step& step = walk.back();
      const uint32_t station = step.station;
      if (step.next == at[station].size()) {
        const uint32_t by = step.by;
        walk.pop_back();
        if (walk.empty()) break;
        const uint32_t before = walk.back().station;
        earliest[before] = std::min(earliest[before], earliest[station]);
        // Nothing behind this connection leads back past it. With 1-2, 2-3, 3-4 and 4-2 walked
        // from 1, stations 2, 3 and 4 all get earliest 2: that is above the order 1 of station 1,
        // so 1-2 is dropped, but not above the order 2 of station 2, so 2-3 stays.
        if (earliest[station] > order[before]) onLoop[by] = false;
        continue;
      }
      const uint32_t connection = at[station][step.next++];
      if (connection == step.by) continue;
      const uint32_t other = all[connection].first ^ all[connection].second ^ station;
      if (order[other]) {
        earliest[station] = std::min(earliest[station], order[other]);
      } else {
        order[other] = earliest[other] = ++count;
        walk.push_back({other, connection, 0});
      }
    }
  }
  Connections kept;
  for (size_t i = 0; i < all.size(); ++i)
    if (onLoop[i]) kept.push_back(all[i]);
  return kept;
}

// A run of stations between two junctions, known by its ends and the stations next to them.
struct Chain {
  uint32_t first, second, lastButOne, last;
  bool joined = false;  // into another one
};

struct Edge {
  uint32_t from, to;  // junctions; the one with more edges first
  uint32_t weight;    // other edges at both
  uint32_t chain;
  uint32_t uses = 0;  // loops that run through it
};

// Keeps the order of the loops: reports list them as they were found.
template <class Before>
void Sort(std::vector<Edge>& edges, size_t left, size_t right, const Before& before) {
  while (left < right) {
    // A copy, since the swaps move the edges. The order of edges that compare equal follows from
    // these very swaps, and Find takes them in that order; another sort could lead to other loops.
    const Edge pivot = edges[(left + right) / 2];
    size_t i = left, j = right;
    while (i <= j) {
      while (before(edges[i], pivot) && i < right) ++i;
      while (before(pivot, edges[j]) && j > left) --j;
      if (i > j) break;
      if (before(edges[j], edges[i])) std::swap(edges[i], edges[j]);
      ++i;
      if (j == 0) break;
      --j;
    }
    if (left < j) Sort(edges, left, j, before);
    left = i;
  }
}

class LoopSearch {
 public:
  LoopSearch(uint32_t stations, const Connections& connections,
             const std::function<void(size_t, size_t)>& found)
      : tell_(found), neighbours_(stations + 1) {
    for (const auto& [a, b] : connections) {
      neighbours_[a].push_back(b);
      neighbours_[b].push_back(a);
    }
    JoinThrough(connections);
    parent_.resize(stations + 1);
    seen_.resize(stations + 1);
  }

  std::vector<std::vector<uint32_t>> Find() {
    if (edges_.empty()) return {};
    auto heavier = [](const Edge& a, const Edge& b) { return a.weight > b.weight; };
    Sort(edges_, 0, edges_.size() - 1, heavier);
    // The first pass closes loops on edges that no loop uses yet, the second on those used once.
    // Uses grow during a pass, so an edge that a new loop has just run through is skipped.
    for (uint32_t uses = 0; uses < 2 && loops_.size() < expected_; ++uses) {
      ListEdges();
      for (uint32_t e = 0; e < edges_.size() && loops_.size() < expected_; ++e)
        if (edges_[e].uses == uses) Close(e, static_cast<uint32_t>(edges_.size()));
      Sort(edges_, 0, edges_.size() - 1, [](const Edge& a, const Edge& b) { return a.uses < b.uses; });
    }
    if (loops_.size() < expected_) {
      Sort(edges_, 0, edges_.size() - 1, heavier);
      ListEdges();
      // Still too few: now each edge is closed only over those before it, which makes it the
      // highest-numbered edge of its loop.
      for (uint32_t e = 0; e < edges_.size() && loops_.size() < expected_; ++e) Close(e, e);
    }
    return std::move(loops_);
  }

 private:
  // Begins with a chain for each connection, under the same number, so that the lists in `at` can
  // serve for chains. A station joined through gets degree 0 and no longer counts as a junction;
  // joining leaves the degrees of the others as they were.
  void JoinThrough(const Connections& connections) {
    std::vector<Chain> chains;
    std::unordered_set<uint64_t> linked;
    for (const auto& [a, b] : connections) {
      chains.push_back({a, b, a, b});
      linked.insert(Key(a, b));
    }
    std::vector<std::vector<uint32_t>> at =
        Adjacency(static_cast<uint32_t>(neighbours_.size()) - 1, connections);
    std::vector<uint32_t> degree(neighbours_.size());
    uint32_t junctions = 0;
    for (uint32_t s = 1; s < neighbours_.size(); ++s) {
      degree[s] = static_cast<uint32_t>(at[s].size());
      if (degree[s] == 0) continue;
      if (degree[s] == 2 && Join(s, chains, at, linked))
        degree[s] = 0;
      else
        ++junctions;
    }
    for (uint32_t c = 0; c < chains.size(); ++c) {
      if (chains[c].joined) continue;
      uint32_t from = chains[c].first, to = chains[c].last;
      if (degree[to] > degree[from]) std::swap(from, to);
      edges_.push_back({from, to, degree[from] + degree[to] - 2, c});
    }
    chains_ = std::move(chains);
    // Edges less those of a spanning forest: two triangles with a common side have 5 edges, 4
    // junctions and 1 part, thus 5 + 1 - 4 = 2 loops.
    expected_ = edges_.size() + CountParts(degree) - junctions;
  }

  // Makes one chain of the two at a station, unless another one joins their far ends already.
  static bool Join(uint32_t station, std::vector<Chain>& chains, std::vector<std::vector<uint32_t>>& at,
                   std::unordered_set<uint64_t>& linked) {
    const uint32_t one = std::min(at[station][0], at[station][1]),
                   two = std::max(at[station][0], at[station][1]);
    Chain &c = chains[one], &d = chains[two];
    auto turn = [](Chain chain) { return Chain{chain.last, chain.lastButOne, chain.second, chain.first}; };
    const bool starts = c.first == station;
    // At station 5, c from 5 to 2 and d from 5 to 9 both start there: d is turned to 9-5, and c
    // becomes 9-5-2.
    const Chain other = (d.first == station) == starts ? turn(d) : d;  // runs on from c, or towards it
    const uint32_t far = starts ? other.first : other.last;
    // Checked before either chain is changed. In a triangle each station is refused, its far ends
    // being linked already; so no two chains share both ends, and none returns to where it began.
    if (!linked.insert(Key(starts ? c.last : c.first, far)).second) return false;
    if (starts) {
      c.first = other.first;
      c.second = other.second;
    } else {
      c.last = other.last;
      c.lastButOne = other.lastButOne;
    }
    d.joined = true;
    std::replace(at[far].begin(), at[far].end(), two, one);
    return true;
  }

  // Starts with each junction as a part of its own and takes one off for each edge that connects
  // two parts. `edges_` must be complete.
  size_t CountParts(const std::vector<uint32_t>& degree) const {
    std::vector<uint32_t> leader(degree.size());
    for (uint32_t s = 0; s < leader.size(); ++s) leader[s] = s;
    auto find = [&](uint32_t s) {
      while (leader[s] != s) s = leader[s] = leader[leader[s]];
      return s;
    };
    size_t parts =
        static_cast<size_t>(std::count_if(degree.begin(), degree.end(), [](uint32_t d) { return d > 0; }));
    for (const Edge& edge : edges_)
      if (const uint32_t a = find(edge.from), b = find(edge.to); a != b) {
        leader[a] = b;
        --parts;
      }
    return parts;
  }

  void ListEdges() {
    at_.assign(neighbours_.size(), {});
    for (uint32_t e = 0; e < edges_.size(); ++e) {
      at_[edges_[e].from].push_back(e);
      at_[edges_[e].to].push_back(e);
    }
  }

  // Searches the shortest way back from the edge's end to its beginning, over edges numbered below `limit`.
  void Close(uint32_t closing, uint32_t limit) {
    const uint32_t start = edges_[closing].from;
    ++search_;
    queue_.assign(1, edges_[closing].to);
    // The end's parent is the start itself, so that Store, going from parent to parent, comes full
    // circle over the closing edge.
    parent_[queue_[0]] = {start, closing};
    seen_[queue_[0]] = search_;
    for (size_t next = 0; next < queue_.size(); ++next) {
      const uint32_t junction = queue_[next];
      for (uint32_t e : at_[junction]) {
        if (e == closing || e >= limit) continue;
        const uint32_t other = edges_[e].from ^ edges_[e].to ^ junction;
        if (seen_[other] == search_) continue;
        seen_[other] = search_;
        parent_[other] = {junction, e};
        if (other == start) return Store(start);
        queue_.push_back(other);
      }
    }
  }

  void Store(uint32_t start) {
    std::vector<uint32_t> junctions;
    uint32_t junction = start;
    do {
      junctions.push_back(junction);
      junction = parent_[junction].junction;
    } while (junction != start);
    // A loop is known by its set of junctions, whatever its direction or start. One found again is
    // dropped before it adds to the uses of its edges.
    std::vector<uint32_t> sorted = junctions;
    std::sort(sorted.begin(), sorted.end());
    if (!stored_.insert(std::move(sorted)).second) return;
    std::vector<uint32_t> stations;
    for (uint32_t j : junctions) {
      Edge& edge = edges_[parent_[j].edge];
      ++edge.uses;
      Walk(chains_[edge.chain], j, stations);
    }
    loops_.push_back(std::move(stations));
    if (tell_) tell_(loops_.size(), expected_);
  }

  // Appends the stations of a chain from one end up to the one before the other.
  void Walk(const Chain& chain, uint32_t from, std::vector<uint32_t>& stations) const {
    // In a chain of a single connection the next station is the far end already, so that only
    // `from` is added.
    const bool forward = chain.first == from;
    const uint32_t end = forward ? chain.last : chain.first;
    uint32_t before = from, station = forward ? chain.second : chain.lastButOne;
    stations.push_back(from);
    while (station != end) {
      stations.push_back(station);
      const std::vector<uint32_t>& next = neighbours_[station];  // two: it was joined through
      before = std::exchange(station, next[0] == before ? next[1] : next[0]);
    }
  }

  const std::function<void(size_t, size_t)>& tell_;
  std::vector<std::vector<uint32_t>> neighbours_;  // of each station
  std::vector<Chain> chains_;
  std::vector<Edge> edges_;
  size_t expected_ = 0;
  std::vector<std::vector<uint32_t>> at_;  // edges at each junction

  struct Parent {
    uint32_t junction, edge;
  };
  std::vector<Parent> parent_;
  std::vector<uint32_t> seen_, queue_;  // `seen_`: the search that reached the junction last
  uint32_t search_ = 0;
  std::set<std::vector<uint32_t>> stored_;
  std::vector<std::vector<uint32_t>> loops_;
};

}  // namespace

std::vector<std::vector<uint32_t>> FindLoops(uint32_t stations, const Connections& connections,
                                             const std::function<void(size_t, size_t)>& found) {
  Connections distinct;
  std::unordered_set<uint64_t> seen;
  // Either direction counts as the same connection. Join and Walk rely on this: they take two
  // entries at a station for two different neighbours.
  for (const auto& [a, b] : connections)
    if (a != b && seen.insert(Key(a, b)).second) distinct.emplace_back(a, b);
  return LoopSearch(stations, OnLoops(stations, distinct), found).Find();
}

}  // namespace netfit

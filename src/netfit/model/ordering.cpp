/*
 * Finds an elimination order for the stations that keeps the factor of the normal matrix sparse.
 * OrderStations turns the measured rows into a graph whose nodes are positions in the active list,
 * MinimumDegreeOrder eliminates the nodes one by one, and Postorder rearranges the result along
 * the elimination tree without changing the fill. The order is then translated back to station
 * numbers and replaces the active list.
 */
#include "netfit/model/ordering.h"

#include <algorithm>
#include <set>

namespace netfit {
namespace {

// The same elimination, a node's largest branch last. The parent of a root is the number of nodes.
std::vector<uint32_t> Postorder(const std::vector<uint32_t>& order, const std::vector<uint32_t>& parent) {
  const uint32_t n = static_cast<uint32_t>(order.size());
  std::vector<uint32_t> below(n, 1);
  std::vector<std::vector<uint32_t>> children(n + 1);
  // A child is eliminated before its parent, so its count is complete when it is added to the
  // parent's.
  for (uint32_t p : order) {
    children[parent[p]].push_back(p);
    if (parent[p] != n) below[parent[p]] += below[p];
  }
  for (auto& list : children)
    std::stable_sort(list.begin(), list.end(), [&](uint32_t a, uint32_t b) { return below[a] < below[b]; });
  std::vector<uint32_t> ordered;
  // An explicit stack, so a long chain of stations can't exhaust the call stack. Node n gathers
  // the roots and isn't part of the result.
  std::vector<std::pair<uint32_t, size_t>> stack{{n, 0}};
  while (!stack.empty()) {
    auto& [node, next] = stack.back();
    if (next < children[node].size()) {
      // `next` has to move on before emplace_back, which may relocate the stack and leave both
      // references dangling.
      const uint32_t child = children[node][next++];
      stack.emplace_back(child, 0);
      continue;
    }
    if (node != n) ordered.push_back(node);
    stack.pop_back();
  }
  return ordered;
}

}  // namespace

// Every eliminated node becomes an element: the clique of the nodes it was joined to. A node keeps its
// remaining neighbours and the elements it belongs to.
std::vector<uint32_t> MinimumDegreeOrder(std::vector<std::vector<uint32_t>> neighbours) {
  const uint32_t n = static_cast<uint32_t>(neighbours.size());
  std::vector<std::vector<uint32_t>> elements(n), members(n);
  // The value n means none in mark, seen and parent, since nodes end at n - 1.
  std::vector<uint32_t> degree(n), mark(n, n), outside(n), seen(n, n), parent(n, n), order;
  std::vector<bool> done(n);
  // Sorted by degree and then by node, so ties go to the lowest number and the order is
  // reproducible.
  std::set<std::pair<uint32_t, uint32_t>> queue;
  for (uint32_t i = 0; i < n; ++i) {
    degree[i] = static_cast<uint32_t>(neighbours[i].size());
    queue.emplace(degree[i], i);
  }
  while (!queue.empty()) {
    const uint32_t p = queue.begin()->second;
    queue.erase(queue.begin());
    done[p] = true;
    order.push_back(p);

    std::vector<uint32_t>& clique = members[p];
    mark[p] = p;
    auto take = [&](uint32_t i) {
      if (!done[i] && mark[i] != p) {
        mark[i] = p;
        clique.push_back(i);
      }
    };
    for (uint32_t i : neighbours[p]) take(i);
    for (uint32_t e : elements[p]) {
      for (uint32_t i : members[e]) take(i);
      // The new clique covers this element. Its list is released, and the parent set below marks
      // it as absorbed.
      members[e] = {};
      parent[e] = p;
    }

    // outside[e]: members of an older element that are not in the clique.
    for (uint32_t i : clique)
      for (uint32_t e : elements[i]) {
        if (parent[e] != n) continue;
        // The first visit in this round counts the members still present, later ones only
        // subtract. An element {4, 5, 9} against the clique {4, 5} starts at 3 and ends at 1.
        if (seen[e] != p) {
          seen[e] = p;
          std::erase_if(members[e], [&](uint32_t k) { return done[k]; });
          outside[e] = static_cast<uint32_t>(members[e].size());
        }
        --outside[e];
      }
    const uint32_t size = static_cast<uint32_t>(clique.size()),
                   left = n - static_cast<uint32_t>(order.size());
    for (uint32_t i : clique) {
      // Neighbours inside the clique are now reached through the element p, so their direct links
      // can go.
      std::erase_if(neighbours[i], [&](uint32_t k) { return done[k] || mark[k] == p; });
      std::erase_if(elements[i], [&](uint32_t e) { return parent[e] != n; });
      // The other clique members, the direct neighbours and what older elements add. A node in two
      // of these elements is counted twice, so this is an upper bound.
      uint32_t sum = static_cast<uint32_t>(neighbours[i].size()) + size - 1;
      for (uint32_t e : elements[i]) sum += outside[e];
      elements[i].push_back(p);
      // The queue finds an entry by its old degree, so it has to be removed before the degree
      // changes.
      queue.erase({degree[i], i});
      // The smallest of three bounds: the sum, the other nodes left, and the old degree plus the
      // new clique. With a sum of 7, 6 nodes left, degree 3 and a clique of 4 it is min(7, 5, 6) =
      // 5.
      degree[i] = std::min({sum, left - 1, degree[i] + size - 1});
      queue.emplace(degree[i], i);
    }
  }

  return Postorder(order, parent);
}

void OrderStations(Run& run) {
  if (run.active.size() < 2) return;
  // Filled for active stations only, so the measured rows must not refer to others.
  std::vector<uint32_t> position(run.stations.size());
  for (uint32_t i = 0; i < run.active.size(); ++i) position[run.active[i]] = i;
  std::vector<std::vector<uint32_t>> neighbours(run.active.size());
  for (uint32_t r = 1; r <= run.measuredRows; ++r) {
    const Observation& record = run.observations[run.rows[r].record];
    if (record.HasOneStation()) continue;
    std::vector<uint32_t> stations{record.from, record.to};
    if (run.rows[r].kind == Kind::Relation) {
      if (record.third) stations.push_back(record.third);
      if (record.fourth) stations.push_back(record.fourth);
    }
    for (uint32_t a : stations)
      for (uint32_t b : stations)
        if (a != b) neighbours[position[a]].push_back(position[b]);
  }
  for (auto& list : neighbours) {
    // Several observations between two stations give the same link, which would inflate the
    // starting degrees.
    std::sort(list.begin(), list.end());
    list.erase(std::unique(list.begin(), list.end()), list.end());
  }
  std::vector<uint32_t> ordered;
  for (uint32_t i : MinimumDegreeOrder(std::move(neighbours))) ordered.push_back(run.active[i]);
  run.active = std::move(ordered);
}

}  // namespace netfit

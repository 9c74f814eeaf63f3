/*
 * Keeps the links in two maps that have to agree: one holds each link under its vertex, the other
 * the vertices under their point. Put and Remove change both together, and questions about a point
 * go through the second map and look its vertices up in the first. The lists handed out are
 * copies, so a caller may change the index while going through one.
 */
#include "fieldstore/links/link_index.h"

#include <cmath>
#include <limits>

namespace fieldstore {

bool VertexLink::Snapped(double tolerance) const {
  // The tolerance holds for x and y separately: with 0.5, a point 0.4 off in both counts as
  // snapped though it is about 0.57 away.
  return end && std::abs(end->x - vertex.x) <= tolerance && std::abs(end->y - vertex.y) <= tolerance;
}

void LinkIndex::Put(const VertexLink& link) {
  // A vertex has one link at most. When it goes from point 5 to point 7, this takes it out of the
  // set of 5, where overwriting the link alone would leave it.
  Remove(link.at);
  links_[link.at] = link;
  byPoint_[link.point].insert(link.at);
}

void LinkIndex::Remove(const VertexKey& vertex) {
  const auto found = links_.find(vertex);
  if (found == links_.end()) return;
  const auto point = byPoint_.find(found->second.point);
  point->second.erase(vertex);
  // No empty set may stay: FirstOfPoint dereferences the first element unchecked, and Points would
  // list a point without links.
  if (point->second.empty()) byPoint_.erase(point);
  links_.erase(found);
}

void LinkIndex::Clear() {
  links_.clear();
  byPoint_.clear();
}

std::vector<VertexLink> LinkIndex::OfFeature(int32_t featureClass, int32_t feature) const {
  constexpr int32_t kMost = std::numeric_limits<int32_t>::max();
  const auto first = links_.lower_bound({featureClass, feature, 0});
  // For class 3, feature 8 spans {3, 8, 0} to {3, 8, kMost}, and feature -1 spans {3, -1, 0} to
  // {3, kMost, kMost}.
  const auto last = links_.upper_bound({featureClass, feature < 0 ? kMost : feature, kMost});
  std::vector<VertexLink> links;
  for (auto link = first; link != last; ++link) links.push_back(link->second);
  return links;
}

std::vector<VertexLink> LinkIndex::OfPoint(int32_t point) const {
  std::vector<VertexLink> links;
  if (const auto found = byPoint_.find(point); found != byPoint_.end()) {
    for (const VertexKey& vertex : found->second) links.push_back(links_.at(vertex));
  }
  return links;
}

// The pointer leads into the map: it holds until that vertex is put again or removed, or the index
// is cleared.
const VertexLink* LinkIndex::FirstOfPoint(int32_t point) const {
  const auto found = byPoint_.find(point);
  return found == byPoint_.end() ? nullptr : &links_.at(*found->second.begin());
}

std::vector<VertexLink> LinkIndex::All() const {
  std::vector<VertexLink> links;
  for (const auto& [vertex, link] : links_) links.push_back(link);
  return links;
}

std::vector<int32_t> LinkIndex::Points() const {
  std::vector<int32_t> points;
  for (const auto& [point, vertices] : byPoint_) points.push_back(point);
  return points;
}

}  // namespace fieldstore

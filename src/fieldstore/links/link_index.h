// Which vertices of features are linked to which survey points, and where both lie. Positions are in one
// spatial reference.
#pragma once

#include <compare>
#include <cstdint>
#include <map>
#include <optional>
#include <set>
#include <vector>

namespace fieldstore {

struct MapPosition {
  double x = 0, y = 0;
  friend bool operator==(const MapPosition&, const MapPosition&) = default;
};

struct VertexKey {
  int32_t featureClass = 0, feature = 0, vertex = 0;
  friend auto operator<=>(const VertexKey&, const VertexKey&) = default;
};

struct VertexLink {
  VertexKey at;
  int32_t point = 0;  // unique ID of the survey point
  MapPosition vertex;
  std::optional<MapPosition> end;  // where the point lies; unknown for one that doesn't exist
  bool visible = false;

  bool Snapped(double tolerance) const;
};

class LinkIndex {
 public:
  void Put(const VertexLink& link);
  void Remove(const VertexKey& vertex);
  void Clear();

  // In the order of features and vertices. Feature -1: all of the class.
  std::vector<VertexLink> OfFeature(int32_t featureClass, int32_t feature) const;
  std::vector<VertexLink> OfPoint(int32_t point) const;
  const VertexLink* FirstOfPoint(int32_t point) const;  // null: it has none
  std::vector<VertexLink> All() const;
  std::vector<int32_t> Points() const;

 private:
  std::map<VertexKey, VertexLink> links_;
  std::map<int32_t, std::set<VertexKey>> byPoint_;
};

}  // namespace fieldstore

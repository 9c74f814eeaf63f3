#include "exchange_merger/stored_features.h"

#include <algorithm>
#include <unordered_set>

#include "com/module.h"
#include "common/values/spatial_units.h"
#include "common/values/values.h"
#include "os/text.h"

namespace exchange {
namespace {

constexpr double kRoom = 25;  // metres: a linked vertex needn't lie on its point yet

template <class T>
void Append(T value, std::string* key) {
  key->append(reinterpret_cast<const char*>(&value), sizeof value);
}

struct Corner {
  int32_t id = 0;  // of its survey point
  double x = 0, y = 0;
};

// The vertices of a shape in order, with the side to which each arc bends.
struct Outline {
  std::string points;  // by survey point; empty when an end has none
  std::string places;
  bool linked = true;  // all vertices
};

// Where the reference of a class keeps no circles, an arc has become chords. Their corners have no points;
// the side on which they lie stands for them, as it does for the arc.
std::string PointsOf(const std::vector<Corner>& corners) {
  std::string key = "P", bends;
  int32_t linked = 0;
  for (std::size_t i = 0; i < corners.size(); ++i) {
    if (corners[i].id > 0) {
      Append(corners[i].id, &key);
      ++linked;
      continue;
    }
    const std::size_t first = i;
    while (i + 1 < corners.size() && corners[i + 1].id <= 0) ++i;
    if (first == 0 || i + 1 == corners.size()) return {};
    const Corner &from = corners[first - 1], &over = corners[first], &to = corners[i + 1];
    const bool left = (to.x - from.x) * (over.y - from.y) < (to.y - from.y) * (over.x - from.x);
    Append(linked - 1, &bends);
    Append(left ? VARIANT_TRUE : VARIANT_FALSE, &bends);
  }
  return key + bends;
}

Outline OutlineOf(IHostGeometry* shape) {
  Outline outline = {.points = {}, .places = "X", .linked = true};
  std::vector<Corner> corners;
  const auto add = [&](const com::Ref<IHostPoint>& vertex) {
    if (!vertex) return;
    Corner& corner = corners.emplace_back();
    vertex->get_ID(&corner.id);
    vertex->QueryCoords(&corner.x, &corner.y);
    outline.linked &= corner.id > 0;
    Append(corner.x, &outline.places);
    Append(corner.y, &outline.places);
  };
  if (const auto vertices = com::Query<IHostPointCollection>(shape)) {
    int32_t count = 0;
    vertices->get_PointCount(&count);
    for (int32_t i = 0; i < count; ++i) {
      com::Ref<IHostPoint> vertex;
      vertices->get_Point(i, vertex.Out());
      add(vertex);
    }
  } else {
    add(com::Query<IHostPoint>(shape));
  }
  outline.points = PointsOf(corners);
  com::Ref<IHostSegmentEnumerator> segments;
  com::Ref<IHostSegment> segment;
  int32_t part = 0, index = 0;
  if (const auto curve = com::Query<IHostCurve>(shape)) curve->Segments(segments.Out());
  while (segments && segments->Next(segment.Out(), &part, &index) == S_OK && segment) {
    VARIANT_BOOL left = VARIANT_FALSE;
    const auto arc = segment.As<IHostCircularArc>();
    if (!arc || FAILED(arc->get_IsCounterClockwise(&left))) continue;
    for (std::string* key : {&outline.points, &outline.places}) {
      if (key->empty()) continue;
      Append(index, key);
      Append(left, key);
    }
  }
  return outline;
}

bool IsBlank(const com::Variant& value) {
  return common::IsMissing(value) || (value.vt == VT_BSTR && value.Text().empty());
}
bool MeansTheSame(const com::Variant& a, const com::Variant& b) {
  if (a.vt == VT_BSTR && b.vt == VT_BSTR) return os::EqualNoCase(a.Text(), b.Text());
  return (IsBlank(a) && IsBlank(b)) || common::SameValue(a, b);
}

}  // namespace

HRESULT StoredFeatures::Read(IHostFeatureClass* features, const std::vector<com::Ref<IHostGeometry>>& shapes,
                             std::vector<int32_t> columns) {
  columns_ = std::move(columns);
  if (shapes.empty()) return S_OK;
  std::unordered_set<std::string> wanted;
  com::Ref<IHostSpatialReference> reference;
  com::Ref<IHostEnvelope> area;
  com::Ref<IHostSpatialFilter> nearby;
  com::Ref<IHostFeatureCursor> found;
  com::String shapeField;
  RETURN_IF_FAILED(com::CreateObject(CLSID_HostEnvelope, &area));
  for (const com::Ref<IHostGeometry>& shape : shapes) {
    com::Ref<IHostEnvelope> extent;
    Outline outline = OutlineOf(shape);
    wanted.insert(std::move(outline.points));
    wanted.insert(std::move(outline.places));
    RETURN_IF_FAILED(shape->get_Envelope(extent.Out()));
    RETURN_IF_FAILED(area->Union(extent));
  }
  wanted.erase("");
  if (const auto place = com::Query<IHostSpatialDataset>(features))
    place->get_SpatialReference(reference.Out());
  const double radius = reference.As<IHostGeographicCoordinateSystem>() ? 6.4e6 : 1;
  const double room = kRoom / (radius * common::PlanarUnitFactor(reference));
  RETURN_IF_FAILED(area->put_SpatialReference(reference));
  RETURN_IF_FAILED(area->Expand(room, room, VARIANT_FALSE));
  RETURN_IF_FAILED(features->get_ShapeFieldName(shapeField.Out()));
  RETURN_IF_FAILED(com::CreateObject(CLSID_HostSpatialFilter, &nearby));
  RETURN_IF_FAILED(nearby->putref_Geometry(area));
  RETURN_IF_FAILED(nearby->put_SpatialRel(hostRelationEnvelopeIntersects));
  RETURN_IF_FAILED(nearby->put_GeometryField(shapeField.get()));
  RETURN_IF_FAILED(features->Search(nearby, VARIANT_TRUE, found.Out()));
  for (com::Ref<IHostFeature> feature; found && found->NextFeature(feature.Out()) == S_OK && feature;) {
    com::Ref<IHostGeometry> shape;
    RETURN_IF_FAILED(feature->get_Shape(shape.Out()));
    if (!shape) continue;
    const Outline outline = OutlineOf(shape);
    if (wanted.contains(outline.points) || wanted.contains(outline.places)) Add(feature);
  }
  return S_OK;
}

StoredFeatures::Values StoredFeatures::ValuesOf(IHostFeature* feature) const {
  Values values(columns_.size());
  for (std::size_t i = 0; i < columns_.size(); ++i) feature->get_Value(columns_[i], values[i].Out());
  return values;
}

bool StoredFeatures::Has(IHostFeature* feature) const {
  com::Ref<IHostGeometry> shape;
  if (byVertices_.empty() || FAILED(feature->get_Shape(shape.Out())) || !shape) return false;
  const Values own = ValuesOf(feature);
  const Outline outline = OutlineOf(shape);
  const auto has = [&](const std::string& key, bool byPlace) {
    const auto [begin, end] = byVertices_.equal_range(key);
    return std::any_of(begin, end, [&](const auto& each) {
      const Stored& stored = each.second;
      return !(byPlace && outline.linked && stored.linked) &&
             std::ranges::equal(own, stored.values, MeansTheSame);
    });
  };
  return (!outline.points.empty() && has(outline.points, false)) || has(outline.places, true);
}

void StoredFeatures::Add(IHostFeature* feature) {
  com::Ref<IHostGeometry> shape;
  if (FAILED(feature->get_Shape(shape.Out())) || !shape) return;
  const Outline outline = OutlineOf(shape);
  const Stored stored = {.values = ValuesOf(feature), .linked = outline.linked};
  if (!outline.points.empty()) byVertices_.emplace(outline.points, stored);
  byVertices_.emplace(outline.places, stored);
}

}  // namespace exchange

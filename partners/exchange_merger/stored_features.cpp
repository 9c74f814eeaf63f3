#include "exchange_merger/stored_features.h"

#include <algorithm>
#include <array>
#include <unordered_set>

#include "com/module.h"
#include "common/values/spatial_units.h"
#include "common/values/values.h"

namespace exchange {
namespace {

constexpr double kRoom = 25;  // metres: a linked vertex needn't lie on its point yet

template <class T>
void Append(T value, std::string* key) {
  key->append(reinterpret_cast<const char*>(&value), sizeof value);
}

// The vertices as survey points, empty when one has none, and as places.
std::array<std::string, 2> KeysOf(IHostGeometry* shape) {
  std::string points = "P", places = "X";
  bool linked = true;
  const auto add = [&](const com::Ref<IHostPoint>& vertex) {
    int32_t id = 0;
    double x = 0, y = 0;
    if (!vertex) return;
    vertex->get_ID(&id);
    vertex->QueryCoords(&x, &y);
    linked &= id > 0;
    Append(id, &points);
    Append(x, &places);
    Append(y, &places);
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
  return {linked ? points : std::string(), places};
}

bool IsBlank(const com::Variant& value) {
  return common::IsMissing(value) || (value.vt == VT_BSTR && value.Text().empty());
}
bool MeansTheSame(const com::Variant& a, const com::Variant& b) {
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
    for (std::string& key : KeysOf(shape)) wanted.insert(std::move(key));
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
    for (const std::string& key : KeysOf(shape)) {
      if (wanted.contains(key)) byVertices_.emplace(key, ValuesOf(feature));
    }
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
  for (const std::string& key : KeysOf(shape)) {
    const auto [begin, end] = byVertices_.equal_range(key);
    if (std::any_of(begin, end,
                    [&](const auto& stored) { return std::ranges::equal(own, stored.second, MeansTheSame); }))
      return true;
  }
  return false;
}

void StoredFeatures::Add(IHostFeature* feature) {
  com::Ref<IHostGeometry> shape;
  if (FAILED(feature->get_Shape(shape.Out())) || !shape) return;
  for (const std::string& key : KeysOf(shape)) {
    if (!key.empty()) byVertices_.emplace(key, ValuesOf(feature));
  }
}

}  // namespace exchange

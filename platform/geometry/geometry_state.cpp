/*
 * Does the work behind the geometry objects: it moves between COM interfaces and the plain Shape,
 * and runs projection, hit tests, clipping, comparison and storage on it. Incoming objects are
 * resolved by StateOf, results go back through PutVertex or NewGeometry. Coordinate changes are
 * built as a PointMap first, by ProjectionBetween or MapOf, and then applied to the shape by
 * geometry::Transform. Stored geometries consist of a sized shape followed by the reference, and
 * Load must read them in the order in which Save writes them.
 */
#include "geometry/geometry_state.h"

#include "com/errors.h"
#include "geometry/core/clip.h"
#include "geometry/core/curve.h"
#include "geometry/core/relation.h"
#include "geometry/core/shape_stream.h"
#include "geometry/spatial_reference_object.h"
#include "geometry/values.h"

namespace geometry {

GeometryState* StateOf(IUnknown* geometry) {
  // The interface obtained here is let go on return, so the result is a borrowed pointer: the
  // caller must keep its own reference to the geometry while using it.
  const auto access = com::Query<IGeometryState>(geometry);
  return access ? &access->State() : nullptr;
}

HRESULT VertexOf(IUnknown* point, Vertex* vertex) {
  if (!point) return E_POINTER;
  const GeometryState* state = StateOf(point);
  // The emptiness test comes before points[0] is read, and the type test keeps out other
  // geometries that also have points.
  if (!state || state->shape.type != ShapeType::kPoint || state->shape.IsEmpty()) return E_INVALIDARG;
  *vertex = state->shape.points[0];
  // An infinite or NaN coordinate is refused as well, but *vertex has been written by then;
  // callers must go by the result, not by the value.
  return std::isfinite(vertex->x) && std::isfinite(vertex->y) ? S_OK : E_INVALIDARG;
}

HRESULT PutVertex(IHostPoint* point, const Vertex& vertex, const GeometryState& owner) {
  GeometryState* state = StateOf(point);
  if (!state) return point ? E_INVALIDARG : E_POINTER;
  // The whole vertex is replaced, its id included. The point also takes the owner's flags and
  // reference, so that it reads in the same terms as the geometry it came from.
  state->shape.points[0] = vertex;
  state->shape.heights = owner.shape.heights;
  state->shape.vertexIds = owner.shape.vertexIds;
  state->reference = owner.reference;
  return S_OK;
}

com::Ref<IHostPoint> NewPoint(const Vertex& vertex, const GeometryState& owner) {
  Shape shape = Shape::Point(vertex);
  shape.heights = owner.shape.heights;
  shape.vertexIds = owner.shape.vertexIds;
  return NewGeometry(std::move(shape), owner.reference).As<IHostPoint>();
}

HRESULT ArcCannotFollow() {
  com::Ref<ICreateErrorInfo> error;
  // The text is an extra: if no error object can be made, the caller still gets E_FAIL. COM keeps
  // the error info per thread, for the caller to fetch after the failure.
  if (SUCCEEDED(com::CreateErrorInfo(&error))) {
    error->SetDescription(
        u"An arc can't follow: its points would meet or lie in a row, or the ends of a full circle part.");
    com::SetErrorInfo(error.As<IErrorInfo>());
  }
  return E_FAIL;
}

Extension ExtensionOf(HostSegmentExtension extension) {
  switch (extension) {
    case hostNoExtension:
      return Extension::kNone;
    case hostExtendTo:
      return Extension::kTo;
    // Any value other than the two above extends the curve at both ends.
    default:
      return Extension::kBoth;
  }
}

namespace {

GeoShift ShiftOf(IHostSpatialReference* from, IHostSpatialReference* to, HostTransformDirection direction,
                 IHostGeoTransformation* transformation) {
  // The lambda copies the raw interface pointers without holding references, so the map must not
  // outlive the objects passed in. GeometryState::Project uses it up before it replaces its own
  // reference.
  return [=](std::span<Vertex> points) {
    std::vector<HostPointZRecord> records(points.size());
    for (std::size_t i = 0; i < points.size(); ++i) records[i] = {points[i].x, points[i].y, points[i].z};
    // The same array serves as input and output, so the records are converted in place.
    const HRESULT result = transformation->TransformPoints(
        direction, from, to, static_cast<int32_t>(records.size()), records.data(), records.data());
    // A PointMap can only answer true or false; throwing carries the transformation's own error
    // code past it to the caller.
    if (FAILED(result)) throw com::Failure(result);
    for (std::size_t i = 0; i < points.size(); ++i) {
      if (!std::isfinite(records[i].x) || !std::isfinite(records[i].y)) return false;
      points[i].x = records[i].x;
      points[i].y = records[i].y;
      // A z of NaN means no height. Such a point keeps its NaN, whatever the transformation wrote
      // into the record.
      if (!std::isnan(points[i].z)) points[i].z = records[i].z;
    }
    return true;
  };
}

}  // namespace

PointMap ProjectionBetween(IHostSpatialReference* from, IHostSpatialReference* to,
                           HostTransformDirection direction, IHostGeoTransformation* transformation) {
  const SpatialReference source = ValueOf(from), target = ValueOf(to);
  // Null tells the caller to leave the coordinates alone: without a transformation there is
  // nothing to compute if either side has no crs or both are the same. A transformation given
  // explicitly is applied even between equal references.
  if (!transformation && (!source.crs || !target.crs || IsSameReference(source, target))) return nullptr;
  GeoShift shift;
  if (transformation) shift = ShiftOf(from, to, direction, transformation);
  // Without a transformation, shift stays an empty function, and source and target are captured by
  // value.
  return [=](std::span<Vertex> points) { return geometry::Project(source, target, shift, points); };
}

bool NeedsProjection(IHostSpatialReference* to, IHostGeoTransformation* transformation) {
  return to && (transformation || ValueOf(to).crs);
}

HRESULT SaveReference(IStream* stream, IHostSpatialReference* reference) {
  const auto stored = com::Query<IPersistStream>(reference);
  // The zero stands for an empty text, which LoadReference turns back into a null reference. A
  // reference that can't be stored is written in the same way as none.
  return stored ? stored->Save(stream, false) : com::WriteValue(stream, uint32_t{0});
}

HRESULT LoadReference(IStream* stream, com::Ref<IHostSpatialReference>* reference) {
  std::u16string text;
  RETURN_IF_FAILED(ReadText(stream, &text));
  if (!text.empty()) return ReferenceFromStored(text, reference);
  // Clears whatever the caller's reference held, so an empty text doesn't leave an old one behind.
  reference->Reset();
  return S_OK;
}

PointMap MapOf(HostTransformDirection direction, IHostTransformation* transformation) {
  // Like ShiftOf, this captures the raw pointer, so the transformation must outlive the map. Only
  // x and y go through the records; z is left as it was.
  return [=](std::span<Vertex> points) {
    std::vector<HostPointRecord> records(points.size());
    for (std::size_t i = 0; i < points.size(); ++i) records[i] = {points[i].x, points[i].y};
    com::ThrowIfFailed(transformation->TransformPoints(direction, static_cast<int32_t>(records.size()),
                                                       records.data(), records.data()));
    for (std::size_t i = 0; i < points.size(); ++i) {
      // One point without a finite result makes the map fail as a whole.
      if (!std::isfinite(records[i].x) || !std::isfinite(records[i].y)) return false;
      points[i].x = records[i].x;
      points[i].y = records[i].y;
    }
    return true;
  };
}

HRESULT GeometryState::Project(IHostSpatialReference* target, HostTransformDirection direction,
                               IHostGeoTransformation* transformation) {
  if (target == reference.get() && !transformation) return S_OK;
  // For a null target, or one without a crs and no transformation, this reports success and keeps
  // the old reference, too.
  if (!NeedsProjection(target, transformation)) return S_OK;
  const PointMap map = ProjectionBetween(reference, target, direction, transformation);
  // A null map is no failure: a shape whose reference has no crs keeps its coordinates and just
  // takes the target as its reference. If the map fails, the old reference stays.
  if (map && !geometry::Transform(&shape, map)) return E_FAIL;
  reference = target;
  return S_OK;
}

HRESULT GeometryState::Transform(HostTransformDirection direction, IHostTransformation* transformation) {
  if (!transformation) return E_POINTER;
  return geometry::Transform(&shape, MapOf(direction, transformation)) ? S_OK : E_FAIL;
}

HRESULT GeometryState::HitTest(IHostPoint* queryPoint, double radius, HostHitPart part, IHostPoint* hitPoint,
                               double* distance, int32_t* partIndex, int32_t* vertexIndex,
                               VARIANT_BOOL* rightSide, VARIANT_BOOL* hit) const {
  // Set first, so that each early return below leaves the answer at "no hit".
  if (hit) *hit = VARIANT_FALSE;
  Vertex query;
  RETURN_IF_FAILED(VertexOf(queryPoint, &query));
  if (part != hostHitVertex && part != hostHitBoundary) return E_INVALIDARG;
  const auto found =
      part == hostHitVertex ? HitVertex(shape, query.at(), radius) : HitBoundary(shape, query.at(), radius);
  // A miss is S_FALSE, which passes SUCCEEDED; callers must look at hit or compare with S_OK. The
  // other outputs are not written then.
  if (!found) return S_FALSE;
  // The outputs are optional, so each is tested for null. The point goes first because filling it
  // can fail, and hit turns true only after that.
  if (hitPoint) RETURN_IF_FAILED(PutVertex(hitPoint, found->point, *this));
  if (distance) *distance = found->distance;
  if (partIndex) *partIndex = found->place.part;
  if (vertexIndex) *vertexIndex = found->place.vertex;
  if (rightSide) *rightSide = found->right ? VARIANT_TRUE : VARIANT_FALSE;
  if (hit) *hit = VARIANT_TRUE;
  return S_OK;
}

HRESULT GeometryState::Distance(IHostGeometry* other, double* distance) const {
  if (!other || !distance) return E_POINTER;
  const GeometryState* state = StateOf(other);
  const auto found = state ? geometry::Distance(shape, state->shape) : std::nullopt;
  // Covers both a foreign object and a pair of shapes for which no distance can be given.
  if (!found) return E_INVALIDARG;
  *distance = *found;
  return S_OK;
}

HRESULT GeometryState::Nearest(IHostPoint* point, IHostPoint* nearest) const {
  Vertex query;
  RETURN_IF_FAILED(VertexOf(point, &query));
  // An infinite radius turns the boundary hit test into a search for the nearest place at any
  // distance.
  const auto found = HitBoundary(shape, query.at(), std::numeric_limits<double>::infinity());
  return found ? PutVertex(nearest, found->point, *this) : E_FAIL;
}

HRESULT GeometryState::Clip(IHostGeometry* area, IHostGeometry** result) const {
  if (!area || !result) return E_POINTER;
  *result = nullptr;
  const GeometryState* state = StateOf(area);
  // Only a shape with an area can cut. The result carries this geometry's reference, not that of
  // the area.
  if (!state || !state->shape.IsArea()) return E_INVALIDARG;
  return NewGeometry(geometry::Clip(shape, state->shape), reference).CopyTo(result);
}

HRESULT GeometryState::Assign(const GeometryState& source) {
  // The type belongs to the object's class, so a polygon's state can't be assigned to a point
  // object.
  if (source.shape.type != shape.type) return E_INVALIDARG;
  if (&source == this) return S_OK;
  // Replace receives a temporary copy, so the source keeps its own shape.
  shape.Replace(Shape(source.shape));
  shape.heights = source.shape.heights;
  shape.vertexIds = source.shape.vertexIds;
  reference = source.reference;
  return S_OK;
}

bool GeometryState::Equals(const GeometryState& other) const {
  auto bytes = [](const Shape& shape) {
    Shape plain = shape;
    // Cleared on a copy, so that two shapes which differ in these flags alone count as equal.
    // Comparing the encoded bytes also lets NaN match NaN, which == on doubles would not.
    plain.heights = plain.vertexIds = false;
    return Encode(plain);
  };
  return shape.type == other.shape.type && bytes(shape) == bytes(other.shape);
}

// The shape's size and its stored form, then the text of its reference; an empty text for none.
HRESULT GeometryState::Save(IStream* stream) const {
  const std::vector<std::byte> bytes = Encode(shape);
  // Tested before anything is written, so a shape that can't be encoded leaves the stream
  // untouched.
  if (bytes.empty()) return E_FAIL;
  RETURN_IF_FAILED(com::WriteValue(stream, static_cast<uint32_t>(bytes.size())));
  RETURN_IF_FAILED(com::WriteExact(stream, bytes.data(), bytes.size()));
  return SaveReference(stream, reference);
}

HRESULT GeometryState::Load(IStream* stream) {
  uint32_t size = 0;
  RETURN_IF_FAILED(com::ReadValue(stream, &size));
  // Checked before the buffer is made: a damaged size of 0xFFFFFFFF would otherwise ask for almost
  // 4 GiB just to fail at reading.
  if (size > com::BytesLeft(stream)) return E_FAIL;
  std::vector<std::byte> bytes(size);
  RETURN_IF_FAILED(com::ReadExact(stream, bytes.data(), size));
  auto read = Decode(bytes);
  com::Ref<IHostSpatialReference> loaded;
  RETURN_IF_FAILED(LoadReference(stream, &loaded));
  // The shape is judged only after the reference has been read, so the stream then stands behind
  // the whole record even if the shape is refused. Up to here the object is unchanged; a failed
  // Load leaves its old content.
  if (!read || read->type != shape.type) return E_FAIL;
  shape.Replace(*std::move(read));
  shape.heights = read->heights;
  shape.vertexIds = read->vertexIds;
  reference = std::move(loaded);
  return S_OK;
}

}  // namespace geometry

#include "geodb/shape_column.h"

#include <numbers>

#include "geometry/core/relation.h"
#include "geometry/core/shape_stream.h"
#include "geometry/spatial_reference_object.h"

namespace geodb {
namespace {

// A copy in another reference.
HRESULT Projected(IHostGeometry* shape, IHostSpatialReference* reference, com::Ref<IHostGeometry>* copy) {
  const com::Ref<IHostClone> source = com::Query<IHostClone>(shape);
  if (!source) return E_INVALIDARG;
  com::Ref<IHostClone> clone;
  RETURN_IF_FAILED(source->Clone(clone.Out()));
  *copy = clone.As<IHostGeometry>();
  return *copy ? (*copy)->Project(reference) : E_NOINTERFACE;
}

bool SameReference(IHostSpatialReference* a, IHostSpatialReference* b) {
  const com::Ref<IHostClone> first = com::Query<IHostClone>(a), second = com::Query<IHostClone>(b);
  VARIANT_BOOL equal = VARIANT_FALSE;
  return first && second && SUCCEEDED(first->IsEqual(second, &equal)) && equal;
}

// Of a box that lies askew in another reference, with sides that may bend. Nothing for one that is torn
// there, as most of the earth is, or what lies across the date line.
com::Ref<IHostGeometry> BorderIn(IHostSpatialReference* reference, const geometry::Box& box,
                                 IHostSpatialReference* own) {
  constexpr int kSteps = 16;
  geometry::Shape border = geometry::Shape::Border(box), inside(geometry::ShapeType::kMultipoint);
  geometry::Densify(&border, std::max(box.Width(), box.Height()) / kSteps);
  for (const double x : {0.25, 0.5, 0.75}) {
    for (const double y : {0.25, 0.5, 0.75})
      inside.points.emplace_back().MoveTo({box.xMin + x * box.Width(), box.yMin + y * box.Height()});
  }
  const auto there = geometry::NewGeometry(std::move(border), own),
             places = geometry::NewGeometry(std::move(inside), own);
  if (FAILED(there->Project(reference)) || FAILED(places->Project(reference))) return nullptr;
  const geometry::Shape &shape = geometry::StateOf(there)->shape, &held = geometry::StateOf(places)->shape;
  const geometry::CrsRef crs = geometry::ValueOf(reference).crs;
  const bool isAround =
      crs && crs->geographic && shape.Bounds().Width() * crs->unit.factor > std::numbers::pi;
  return !isAround && geometry::Contains(shape, held) ? there : nullptr;
}

}  // namespace

ShapeColumn::ShapeColumn(int shapeType, com::Ref<IHostSpatialReference> reference)
    : type_(static_cast<geometry::ShapeType>(shapeType)), reference_(std::move(reference)) {
  Extent domain{};
  if (reference_ && SUCCEEDED(reference_->GetDomain(&domain.xMin, &domain.xMax, &domain.yMin, &domain.yMax)))
    domain_ = domain;
}

bool ShapeColumn::IsOurs(IHostSpatialReference* reference) {
  if (!reference || !reference_ || reference == reference_.get()) return true;
  if (reference != compared_.get()) {
    isEqual_ = SameReference(reference, reference_);
    compared_ = reference;
  }
  return isEqual_;
}

HRESULT ShapeColumn::Encode(IHostGeometry* shape, Value* blob, Value extent[4]) {
  const geometry::GeometryState* state = geometry::StateOf(shape);
  if (!shape) {
    *blob = Null();
    std::fill_n(extent, 4, Value());
    return S_OK;
  }
  if (!state) return E_INVALIDARG;
  com::Ref<IHostGeometry> projected;
  if (!IsOurs(state->reference)) {
    RETURN_IF_FAILED(Projected(shape, reference_, &projected));
    state = geometry::StateOf(projected);
  }

  // A path fits into a column of polylines, a point into one of multipoints.
  const geometry::Shape* stored = &state->shape;
  geometry::Shape retyped(type_);
  if (stored->type != type_) {
    if (stored->Dimension() != retyped.Dimension() ||
        (type_ == geometry::ShapeType::kPoint && stored->points.size() > 1))
      return E_INVALIDARG;
    retyped = *stored;
    retyped.type = type_;
    stored = &retyped;
  }

  const geometry::Box bounds = stored->Bounds();
  if (!bounds.IsEmpty()) {
    if (domain_ && (bounds.xMin < domain_->xMin || bounds.xMax > domain_->xMax ||
                    bounds.yMin < domain_->yMin || bounds.yMax > domain_->yMax))
      return HOST_E_COORDINATES_OUT_OF_BOUNDS;
    extent[0] = bounds.xMin;
    extent[1] = bounds.yMin;
    extent[2] = bounds.xMax;
    extent[3] = bounds.yMax;
  } else {
    std::fill_n(extent, 4, Value());
  }
  std::vector<std::byte> bytes = geometry::Encode(*stored);
  if (bytes.empty()) return E_INVALIDARG;  // coordinates that aren't numbers
  *blob = std::make_shared<const std::vector<std::byte>>(std::move(bytes));
  return S_OK;
}

HRESULT ShapeColumn::Decode(const Value& blob, IHostSpatialReference* output,
                            com::Ref<IHostGeometry>* shape) {
  shape->Reset();
  const Blob* bytes = std::get_if<Blob>(&blob);
  if (!bytes) return S_OK;
  std::optional<geometry::Shape> decoded = geometry::Decode(**bytes);
  if (!decoded) throw DatabaseError(Fault::kDamaged, "A stored shape is damaged.");
  const bool isThere = output && reference_ && IsOurs(output);
  *shape = geometry::NewGeometry(std::move(*decoded), isThere ? output : reference_.get());
  if (!*shape) return E_FAIL;
  return output && !isThere ? (*shape)->Project(output) : S_OK;
}

HRESULT SpatialTest::Set(IHostGeometry* geometry, int32_t relation, IHostSpatialReference* reference) {
  active_ = false;
  boxReference_.Reset();
  if (!geometry) return S_FALSE;
  com::Ref<IHostGeometry> projected = geometry;
  com::Ref<IHostSpatialReference> own;
  RETURN_IF_FAILED(geometry->get_SpatialReference(own.Out()));
  geometry::Box box;
  if (own && reference && own.get() != reference && !SameReference(own, reference)) {
    const com::Ref<IHostEnvelope> envelope = projected.As<IHostEnvelope>();
    if (envelope) RETURN_IF_FAILED(geometry::BoxOf(envelope, &box));
    projected = envelope ? BorderIn(reference, box, own) : nullptr;
    if (envelope && !projected) {
      boxReference_ = own;
      reference_ = reference;
      shape_ = geometry::Shape::Border(box);
    }
    if (!projected) RETURN_IF_FAILED(Projected(geometry, reference, &projected));
  }

  if (const com::Ref<IHostEnvelope> envelope = projected.As<IHostEnvelope>()) {
    RETURN_IF_FAILED(geometry::BoxOf(envelope, &box));
    if (!box.IsEmpty() && !boxReference_) shape_ = geometry::Shape::Border(box);
  } else if (const geometry::GeometryState* state = geometry::StateOf(projected)) {
    shape_ = state->shape;
    box = shape_.Bounds();
  } else {
    return E_INVALIDARG;
  }
  active_ = true;
  within_ = relation == hostRelationWithin;
  exact_ = relation != hostRelationEnvelopeIntersects;
  extent_ = {box.xMin, box.yMin, box.xMax, box.yMax};  // of an empty geometry NaN, which nothing meets
  return S_OK;
}

bool SpatialTest::Accepts(const Value& blob) const {
  const Blob* bytes = std::get_if<Blob>(&blob);
  if (!bytes) return false;
  std::optional<geometry::Shape> shape = geometry::Decode(**bytes);
  if (shape && boxReference_) {
    const auto there = geometry::NewGeometry(*std::move(shape), reference_);
    if (!there || FAILED(there->Project(boxReference_))) return false;
    shape = geometry::StateOf(there)->shape;
  }
  return shape && (within_ ? geometry::Contains(shape_, *shape) : geometry::Intersects(shape_, *shape));
}

}  // namespace geodb

/*
 * Carries out what the collection and curve classes offer, as free functions that read or change a
 * GeometryState. Callers count vertices and segments with one running index over the whole shape,
 * which is first turned into a part and a place within it. The two enumerators instead keep such a
 * place themselves and look up the geometry's state on each call to Next. Functions that change a
 * shape check their input first and report a bad index or a refused edit as a failed HRESULT.
 */
#include "geometry/collection_object.h"

#include <algorithm>

#include "com/variant.h"
#include "geometry/core/curve.h"
#include "geometry/core/intersection.h"

namespace geometry {

namespace {

// Walks the vertices of a geometry that it keeps alive.
class VertexEnumerator final : public com::Object<VertexEnumerator, IHostVertexEnumerator> {
 public:
  // Only the reference is stored. Later calls fetch the state anew through StateOf, so they see
  // changes made to the geometry during the walk.
  HRESULT FinalConstruct(IUnknown* geometry) {
    geometry_ = geometry;
    return S_OK;
  }

  HRESULT Next(IHostPoint* Point, int32_t* Part, int32_t* Vertex) override {
    return com::Guard([&]() -> HRESULT {
      const GeometryState& state = *StateOf(geometry_);
      // The place may stand behind the last vertex of its part, or in a part without vertices;
      // both lead on to the next part. At the end neither place changes, so the vertex returned
      // last can still be edited.
      while (!state.shape.VertexAt(next_)) {
        if (next_.part + 1 >= static_cast<int>(state.shape.parts.size())) return S_FALSE;
        next_ = {next_.part + 1, 0};
      }
      // A failure here returns before the places move on, so the next call tries the same vertex
      // again.
      if (Point) RETURN_IF_FAILED(PutVertex(Point, *state.shape.VertexAt(next_), state));
      if (Part) *Part = next_.part;
      if (Vertex) *Vertex = next_.vertex;
      // The edits below work on the vertex just returned, while next_ is already one further. That
      // is why there are two places.
      current_ = next_;
      ++next_.vertex;
      return S_OK;
    });
  }
  HRESULT Reset() override {
    next_ = {};
    // The place -1, -1 stands for no current vertex until Next or SetPosition sets one.
    current_ = {-1, -1};
    return S_OK;
  }
  HRESULT SetPosition(int32_t Part, int32_t Vertex) override {
    const VertexPlace place{Part, Vertex};
    if (!StateOf(geometry_)->shape.VertexAt(place)) return E_INVALIDARG;
    // Both places are set, so an edit reaches this vertex at once and the following Next returns
    // it too, not the one after it.
    next_ = current_ = place;
    return S_OK;
  }
  HRESULT SetID(int32_t ID) override {
    return Change([&](Vertex& vertex) { vertex.id = ID; });
  }
  HRESULT SetCoords(double X, double Y) override {
    if (!std::isfinite(X) || !std::isfinite(Y)) return E_INVALIDARG;
    return Change([&](Vertex& vertex) { vertex.MoveTo({X, Y}); });
  }

 private:
  // Edits a copy and hands it to SetVertex, which may refuse it when an arc cannot take the new
  // end. Writing to the stored vertex directly would bypass that check.
  template <class Edit>
  HRESULT Change(Edit&& edit) {
    return com::Guard([&]() -> HRESULT {
      Shape& shape = StateOf(geometry_)->shape;
      const Vertex* old = shape.VertexAt(current_);
      if (!old) return E_UNEXPECTED;
      Vertex vertex = *old;
      edit(vertex);
      return shape.SetVertex(current_, vertex) ? S_OK : ArcCannotFollow();
    });
  }

  com::Ref<IUnknown> geometry_;
  VertexPlace next_, current_{-1, -1};
};

// Walks the segments part by part. part_ and index_ name the segment that comes next, so the
// starting state and Reset are the same.
class SegmentEnumerator final : public com::Object<SegmentEnumerator, IHostSegmentEnumerator> {
 public:
  HRESULT FinalConstruct(IUnknown* geometry) {
    geometry_ = geometry;
    return S_OK;
  }
  HRESULT Next(IHostSegment** Segment, int32_t* Part, int32_t* Index) override {
    if (!Segment) return E_POINTER;
    *Segment = nullptr;
    return com::Guard([&]() -> HRESULT {
      const GeometryState& state = *StateOf(geometry_);
      const auto& parts = state.shape.parts;
      // Parts without segments are passed over. Parts with 2, 0 and 1 segments give the places
      // 0/0, 0/1 and 2/0, and then S_FALSE.
      while (part_ < parts.size() && index_ >= parts[part_]->segments.size()) {
        ++part_;
        index_ = 0;
      }
      if (part_ >= parts.size()) return S_FALSE;
      if (Part) *Part = static_cast<int32_t>(part_);
      if (Index) *Index = static_cast<int32_t>(index_);
      // The index moves on before the object is made, so a failure here does not bring the same
      // segment again. Part and Index must be written before this.
      return NewSegment(parts[part_]->segments[index_++], state).CopyTo(Segment);
    });
  }
  HRESULT Reset() override {
    part_ = index_ = 0;
    return S_OK;
  }

 private:
  com::Ref<IUnknown> geometry_;
  std::size_t part_ = 0, index_ = 0;
};

// Where the segment with a running number stands; behind the last one for the number after it.
VertexPlace PlaceOfSegment(const Shape& shape, int32_t index) {
  // The vertex field holds a segment's index within its part here. With parts of 3 and 2 segments,
  // 3 becomes 1/0 and 5 becomes 1/2, behind the end. The walk stops at the last part, so callers
  // check the range themselves.
  VertexPlace place{0, index};
  while (place.part + 1 < static_cast<int>(shape.parts.size()) &&
         place.vertex >= static_cast<int>(shape.parts[place.part]->segments.size())) {
    place.vertex -= static_cast<int>(shape.parts[place.part]->segments.size());
    ++place.part;
  }
  return place;
}

}  // namespace

// ---- vertices

HRESULT GetPoint(const GeometryState& state, int32_t index, IHostPoint** point) {
  if (!point) return E_POINTER;
  *point = nullptr;
  const Shape& shape = state.shape;
  const auto place = shape.PlaceOf(index);
  if (place) return NewPoint(*shape.VertexAt(*place), state).CopyTo(point);
  // An index without a vertex is counted on into the arcs: with 5 vertices, index 6 asks for arc
  // 1.
  const Segment* arc = shape.ArcAt(index - shape.VertexCount());
  return arc ? NewPoint(arc->Middle(), state).CopyTo(point) : E_INVALIDARG;
}

HRESULT InsertPoint(GeometryState* state, int32_t index, IHostPoint* point) {
  Vertex vertex;
  // The point is read before the shape is touched, so an unreadable one changes nothing.
  RETURN_IF_FAILED(VertexOf(point, &vertex));
  return state->shape.InsertVertex(index, vertex) ? S_OK : E_INVALIDARG;
}

HRESULT UpdatePoint(GeometryState* state, int32_t index, IHostPoint* point) {
  Vertex vertex;
  RETURN_IF_FAILED(VertexOf(point, &vertex));
  Shape& shape = state->shape;
  const auto place = shape.PlaceOf(index);
  Segment* const arc = place ? nullptr : shape.ArcAt(index - shape.VertexCount());
  // A wrong index and a refused edit are told apart: the first gives E_INVALIDARG, the second the
  // result of ArcCannotFollow.
  if (!place && !arc) return E_INVALIDARG;
  return (arc ? arc->SetMiddle(vertex) : shape.SetVertex(*place, vertex)) ? S_OK : ArcCannotFollow();
}

HRESULT NewVertexEnumerator(IUnknown* geometry, IHostVertexEnumerator** enumerator) {
  return com::Make<VertexEnumerator>(geometry).CopyTo(enumerator);
}

// ---- parts

HRESULT GetPart(const GeometryState& state, int32_t index, IHostGeometry** part) {
  if (!part) return E_POINTER;
  *part = nullptr;
  const Shape& shape = state.shape;
  // In a shape made of points each point counts as a part and comes back as a point object.
  if (shape.HasPoints()) {
    if (index < 0 || index >= static_cast<int32_t>(shape.points.size())) return E_INVALIDARG;
    return NewPoint(shape.points[index], state).CopyTo(part);
  }
  if (index < 0 || index >= static_cast<int32_t>(shape.parts.size())) return E_INVALIDARG;
  Shape single(ShapeType::kNull);
  // A part taken out becomes a shape of its own, a ring from an area and a path from a line. It
  // also takes over the flags for heights and ids and the spatial reference.
  single.type = shape.IsArea() ? ShapeType::kRing : ShapeType::kPath;
  single.heights = shape.heights;
  single.vertexIds = shape.vertexIds;
  single.parts.push_back(Held<Path>(shape.parts[index].share()));
  return NewGeometry(std::move(single), state.reference).CopyTo(part);
}

HRESULT AddPart(GeometryState* state, IHostGeometry* part) {
  if (!part) return E_POINTER;
  const GeometryState* added = StateOf(part);
  if (!added) return E_INVALIDARG;
  Shape& shape = state->shape;
  if (shape.type == ShapeType::kMultipoint && added->shape.HasPoints()) {
    // Inserting a vector's own range into itself is not allowed, as growing it may move the
    // elements while they are read. Hence the copy.
    const std::vector<Vertex> points = added->shape.points;  // it may be this very geometry
    shape.points.insert(shape.points.end(), points.begin(), points.end());
    return S_OK;
  }
  // Only a single path or ring can be added, and only to a polyline or polygon. Which of the two
  // goes into which is not checked.
  const bool fits = added->shape.type == ShapeType::kPath || added->shape.type == ShapeType::kRing;
  if (!fits || (shape.type != ShapeType::kPolyline && shape.type != ShapeType::kPolygon)) return E_INVALIDARG;
  shape.parts.push_back(Held<Path>(added->shape.parts[0].share()));
  return S_OK;
}

HRESULT RemoveParts(GeometryState* state, int32_t index, int32_t count) {
  Shape& shape = state->shape;
  const auto size = static_cast<int32_t>(shape.HasPoints() ? shape.points.size() : shape.parts.size());
  // Comparing with size - index avoids the overflow that index + count could have. With size 5 and
  // index 3, a count of 2 passes and 3 fails; index 5 passes only with count 0.
  if (index < 0 || count < 0 || count > size - index) return E_INVALIDARG;
  if (shape.HasPoints()) {
    shape.points.erase(shape.points.begin() + index, shape.points.begin() + index + count);
  } else if (shape.type == ShapeType::kPath || shape.type == ShapeType::kRing) {
    // A path or ring is itself the one part, so removing it empties the shape. A count of 0 leaves
    // it alone.
    if (count) shape.Clear();
  } else {
    shape.parts.erase(shape.parts.begin() + index, shape.parts.begin() + index + count);
  }
  return S_OK;
}

// ---- segments

int32_t SegmentCount(const GeometryState& state) {
  // Counted anew on each call. A part that has only a lone vertex adds nothing.
  std::size_t count = 0;
  for (const auto& part : state.shape.parts) count += part->segments.size();
  return static_cast<int32_t>(count);
}

HRESULT GetSegment(const GeometryState& state, int32_t index, IHostSegment** segment) {
  if (!segment) return E_POINTER;
  *segment = nullptr;
  // The range must be checked first, because PlaceOfSegment gives a place behind the end for an
  // index that is too large.
  if (index < 0 || index >= SegmentCount(state)) return E_INVALIDARG;
  const VertexPlace place = PlaceOfSegment(state.shape, index);
  return NewSegment(state.shape.parts[place.part]->segments[place.vertex], state).CopyTo(segment);
}

HRESULT ReplaceSegments(GeometryState* state, int32_t index, int32_t count, int32_t newCount,
                        IHostSegment** segments) {
  if (newCount > 0 && !segments) return E_POINTER;
  if (index < 0 || count < 0 || newCount < 0 || count > SegmentCount(*state) - index) return E_INVALIDARG;
  // All new segments are checked and held before the shape changes. One bad entry therefore leaves
  // the shape as it was, and a segment taken from this same shape outlives its removal below.
  std::vector<std::shared_ptr<Segment>> added;
  for (int32_t i = 0; i < newCount; ++i) {
    if (!segments[i]) return E_POINTER;
    const GeometryState* segment = StateOf(segments[i]);
    if (!segment || !segment->shape.IsSegment() || segment->shape.IsEmpty()) return E_INVALIDARG;
    added.push_back(segment->shape.parts[0]->segments[0].share());
  }
  Shape& shape = state->shape;
  // PlaceOfSegment and the insertion below need at least one part to work on.
  if (shape.parts.empty()) shape.parts.push_back(Path());
  VertexPlace place = PlaceOfSegment(shape, index);
  // After each removal the next segment slides into the same place, so the place only moves when a
  // part runs out. With parts of 3 and 2 segments, index 2 and count 2 take the last of the first
  // part and the first of the second. Emptied parts stay.
  for (int32_t i = 0; i < count; ++i) {
    while (place.vertex >= static_cast<int>(shape.parts[place.part]->segments.size())) {
      ++place.part;
      place.vertex = 0;
    }
    auto& held = shape.parts[place.part]->segments;
    held.erase(held.begin() + place.vertex);
  }
  // The removal may have left the place in a later part, so it is found again. In the example
  // above parts of 2 and 1 remain, and index 2 now means the start of the second.
  place = PlaceOfSegment(shape, index);
  Path& path = *shape.parts[place.part];
  // A lone vertex stands for a part without segments, so it goes as soon as there is one.
  if (!added.empty()) path.lone.reset();
  for (std::size_t i = 0; i < added.size(); ++i) {
    path.segments.insert(path.segments.begin() + place.vertex + i, Held<Segment>(added[i]));
  }
  return S_OK;
}

HRESULT NewSegmentEnumerator(IUnknown* geometry, IHostSegmentEnumerator** enumerator) {
  return com::Make<SegmentEnumerator>(geometry).CopyTo(enumerator);
}

// ---- multipoints

HRESULT MultipointObject::ConstructIntersection(IHostSegment* First, HostSegmentExtension FirstExtension,
                                                IHostSegment* Second, HostSegmentExtension SecondExtension,
                                                VARIANT* FirstPositions, VARIANT* SecondPositions,
                                                VARIANT* Tangent) {
  if (!First || !Second) return E_POINTER;
  return com::Guard([&]() -> HRESULT {
    const GeometryState* first = StateOf(First);
    const GeometryState* second = StateOf(Second);
    if (!first || !second || !first->shape.IsSegment() || !second->shape.IsSegment()) return E_INVALIDARG;
    const Crossings crossings =
        geometry::Intersect(*first->shape.parts[0]->segments[0], ExtensionOf(FirstExtension),
                            *second->shape.parts[0]->segments[0], ExtensionOf(SecondExtension));
    // The old points go only after the crossings are known, so rejected input leaves the object
    // unchanged.
    state_.shape.Clear();
    for (const Crossing& crossing : crossings.points) state_.shape.points.emplace_back().MoveTo(crossing.at);
    // Writes one length per crossing, in the order of the points added above, so entry i of either
    // array belongs to point i. The member pointer chooses the segment along which it is measured.
    auto positions = [&](VARIANT* out, double Crossing::*length) {
      if (!out) return;
      com::Array<double> lengths(VT_R8, static_cast<uint32_t>(crossings.points.size()));
      for (std::size_t i = 0; i < crossings.points.size(); ++i)
        lengths.items()[i] = crossings.points[i].*length;
      *out = lengths.ToVariant().Detach();
    };
    positions(FirstPositions, &Crossing::onFirst);
    positions(SecondPositions, &Crossing::onSecond);
    if (Tangent) *Tangent = com::Variant(crossings.tangent).Detach();
    return S_OK;
  });
}

// ---- lines and areas

HRESULT GetEnd(const GeometryState& state, bool from, IHostPoint** point) {
  return GetPoint(state, from ? 0 : state.shape.VertexCount() - 1, point);
}

HRESULT PutEnd(GeometryState* state, bool from, IHostPoint* point) {
  // What happens depends on how many vertices exist. With none, the from end is inserted; with
  // one, the to end is inserted behind it; otherwise the first or last vertex is moved, and an arc
  // there may refuse.
  const int count = state->shape.VertexCount();
  if (count == 1 && !from) return InsertPoint(state, 1, point);
  if (count == 0 && from) return InsertPoint(state, 0, point);
  if (count == 0) {  // the to end alone; the from end is still to come
    Vertex vertex;
    RETURN_IF_FAILED(VertexOf(point, &vertex));
    if (state->shape.parts.empty()) state->shape.parts.push_back(Path());
    state->shape.parts[0]->AddSegment(Segment::Line(Vertex(), vertex));
    return S_OK;
  }
  return UpdatePoint(state, from ? 0 : count - 1, point);
}

HRESULT QueryOnCurve(const GeometryState& state, HostSegmentExtension extension, IHostPoint* point,
                     bool asRatio, IHostPoint* nearest, double* along, double* distance,
                     VARIANT_BOOL* rightSide) {
  Vertex query;
  RETURN_IF_FAILED(VertexOf(point, &query));
  const auto found = NearestOn(state.shape, query.at(), ExtensionOf(extension));
  if (!found) return E_FAIL;
  const double length = asRatio ? state.shape.Length() : 1;
  // Written this way the test also turns away a length that is not a number, besides zero. Without
  // asRatio the divisor is 1 and always passes.
  if (!(length > 0)) return E_FAIL;
  if (nearest) RETURN_IF_FAILED(PutVertex(nearest, found->point, state));
  // Only the position along the curve becomes a ratio, 30 on a curve of 120 giving 0.25. The
  // distance from the curve keeps its unit.
  if (along) *along = found->along / length;
  if (distance) *distance = found->distance;
  if (rightSide) *rightSide = found->right ? VARIANT_TRUE : VARIANT_FALSE;
  return S_OK;
}

HRESULT GetPiece(const GeometryState& state, double from, double to, bool asRatio, IHostPolyline** piece) {
  if (!piece) return E_POINTER;
  *piece = nullptr;
  if (!std::isfinite(from) || !std::isfinite(to)) return E_INVALIDARG;
  // Ratios are turned into lengths before cutting: 0.25 and 0.5 on a curve of 200 cut from 50 to
  // 100.
  const double unit = asRatio ? state.shape.Length() : 1;
  return NewGeometry(SubCurve(state.shape, from * unit, to * unit), state.reference)
      .As<IHostPolyline>()
      .CopyTo(piece);
}

HRESULT SetFromBorder(GeometryState* state, IHostEnvelope* envelope, IHostSpatialReference* reference,
                      double step) {
  Box box;
  RETURN_IF_FAILED(BoxOf(envelope, &box));
  // The border is built in a state of its own, starting in the envelope's reference. If reading or
  // projecting fails, the caller's shape and reference stay as they were.
  GeometryState border(state->shape.type);
  RETURN_IF_FAILED(envelope->get_SpatialReference(border.reference.Out()));
  if (!box.IsEmpty()) border.shape.Replace(Shape::Border(box));
  // Vertices must be added before projecting, so that they are projected too and the sides can
  // follow the bend a projection gives them. Afterwards they would only lie on straight lines
  // between projected corners.
  Densify(&border.shape, step);
  RETURN_IF_FAILED(border.Project(reference, hostTransformForward, nullptr));
  state->shape.Replace(std::move(border.shape));
  state->reference = border.reference;
  return S_OK;
}

}  // namespace geometry

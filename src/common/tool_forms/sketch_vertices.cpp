#include "common/tool_forms/sketch_vertices.h"

#include <algorithm>
#include <span>

#include "com/module.h"
#include "common/editing/feature_vertices.h"
#include "common/identifiers.h"
#include "idl/host_application.h"

namespace common {

namespace {

HRESULT MoveTo(IHostSpatialReference* reference, IHostGeometry* shape) {
  return reference ? shape->Project(reference) : S_OK;
}

// A sketch that was begun among degrees, as points of some datasets lie, goes on in the plane of its first
// arc: among degrees that wouldn't be round on the ground.
HRESULT Unite(IHostGeometry* sketch, IHostSegment* arc) {
  com::Ref<IHostSpatialReference> its, plane;
  RETURN_IF_FAILED(sketch->get_SpatialReference(its.Out()));
  RETURN_IF_FAILED(arc->get_SpatialReference(plane.Out()));
  const bool isFlat = plane.As<IHostProjectedCoordinateSystem>() != nullptr;
  return isFlat && its.As<IHostGeographicCoordinateSystem>() ? sketch->Project(plane) : MoveTo(its, arc);
}

HRESULT Show(IHostEditSketch* sketch, IHostGeometry* shape) {
  RETURN_IF_FAILED(sketch->putref_Geometry(shape));
  return sketch->Refresh();
}

int32_t IDOf(IHostPoint* point) {
  int32_t id = 0;
  if (point) point->get_ID(&id);
  return id;
}

SketchEnds EndsOf(IHostSegment* segment) {
  com::Ref<IHostPoint> from, to;
  segment->get_FromPoint(from.Out());
  segment->get_ToPoint(to.Out());
  return {IDOf(from), IDOf(to)};
}

// The last corner of a ring, where it has met the first one: it looks like its closing point.
bool DropEnd(IHostGeometry* shape, int32_t id) {
  int32_t count = 0;
  com::Ref<IHostPoint> last;
  const auto points = com::Query<IHostPointCollection>(shape);
  return points && SUCCEEDED(points->get_PointCount(&count)) && count > 1 &&
         SUCCEEDED(points->get_Point(count - 1, last.Out())) && IDOf(last) == id &&
         SUCCEEDED(points->RemovePoints(count - 1, 1));
}

}  // namespace

com::Ref<IHostEditSketch> FindEditSketch(ISurveyEditor* editor) {
  com::Ref<IHostApplication> application;
  com::Ref<IHostIdentifier> clsid;
  com::Ref<IHostExtension> host;
  if (!editor || FAILED(editor->get_Parent(application.Out())) || !application ||
      FAILED(CreateUID(CLSID_HostEditor, &clsid)))
    return nullptr;
  application->FindExtension(clsid, host.Out());
  return host.As<IHostEditSketch>();
}

namespace {

// In the reference of the shape that is being drawn, if there is one.
HRESULT VertexAt(ISurveyPoint* point, IHostGeometry* shape, com::Ref<IHostPoint>* vertex) {
  com::Ref<IHostGeometry> place;
  com::Ref<IHostSpatialReference> reference;
  int32_t id = 0;
  const auto drawn = com::Query<IGraphicsObject>(point);
  if (!drawn) return E_INVALIDARG;
  RETURN_IF_FAILED(drawn->get_GeometryCopy(place.Out()));
  RETURN_IF_FAILED(point->get_UniqueID(&id));
  *vertex = place.As<IHostPoint>();
  const auto ids = place.As<IHostVertexIdSwitch>();
  if (!*vertex || !ids) return E_FAIL;
  if (shape) {
    RETURN_IF_FAILED(shape->get_SpatialReference(reference.Out()));
    RETURN_IF_FAILED(MoveTo(reference, place));
  }
  RETURN_IF_FAILED(ids->SetVertexIdsOn(VARIANT_TRUE));
  return (*vertex)->put_ID(id);
}

// What is being drawn.
struct Drawn {
  com::Ref<IHostGeometry> shape;
  std::vector<FeatureVertex> vertices;

  explicit Drawn(IHostEditSketch* sketch) {
    if (sketch) sketch->get_Geometry(shape.Out());
    if (shape) com::ThrowIfFailed(ReadVertices(shape, &vertices));
  }
  // A line may have begun at the point that it comes back to. Null: there is none.
  const FeatureVertex* FindLast(int32_t id) const {
    const auto its = std::ranges::find(vertices.rbegin(), vertices.rend(), id, &FeatureVertex::id);
    return id && its != vertices.rend() ? &*its : nullptr;
  }
  // Its neighbour is the same point; of several points each is a feature of its own.
  bool Repeats(const FeatureVertex& vertex) const {
    const std::size_t at = &vertex - vertices.data();
    const std::span<const FeatureVertex> before(vertices.data(), at);
    if (before.empty()) return false;
    if (shape.As<IHostMultipoint>()) return std::ranges::count(before, vertex.id, &FeatureVertex::id) > 0;
    const bool closes = shape.As<IHostRing>() && at + 1 == vertices.size();
    return before.back().id == vertex.id || (closes && before.front().id == vertex.id);
  }
};

}  // namespace

HRESULT MoveSketchVertex(IHostEditSketch* sketch, int32_t former, ISurveyPoint* point) {
  if (!sketch) return E_INVALIDARG;
  return com::Guard([&]() -> HRESULT {
    const Drawn drawn(sketch);
    com::Ref<IHostPoint> vertex;
    const FeatureVertex* const its = drawn.FindLast(former);
    if (!its && !(former && DropEnd(drawn.shape, former))) return S_FALSE;
    RETURN_IF_FAILED(VertexAt(point, drawn.shape, &vertex));
    if (!its) return sketch->AddPoint(vertex, VARIANT_TRUE);
    if (drawn.shape.As<IHostPoint>()) return Show(sketch, vertex.As<IHostGeometry>());
    RETURN_IF_FAILED(drawn.shape.As<IHostPointCollection>()->UpdatePoint(its->number, vertex));
    return Show(sketch, drawn.shape);
  });
}

HRESULT AddSketchVertex(IHostEditSketch* sketch, ISurveyPoint* point, int32_t next) {
  if (!sketch) return E_INVALIDARG;
  return com::Guard([&]() -> HRESULT {
    const Drawn drawn(sketch);
    com::Ref<IHostPoint> vertex;
    RETURN_IF_FAILED(VertexAt(point, drawn.shape, &vertex));
    const FeatureVertex* const its = drawn.FindLast(next);
    // Before the first corner of a ring is its end.
    if (!its || !drawn.shape.As<IHostCurve>() || (drawn.shape.As<IHostRing>() && its->number == 0))
      return sketch->AddPoint(vertex, VARIANT_TRUE);
    RETURN_IF_FAILED(drawn.shape.As<IHostPointCollection>()->InsertPoint(its->number, vertex));
    return Show(sketch, drawn.shape);
  });
}

void PassSketchVertices(IHostEditSketch* sketch, int32_t former, int32_t id) {
  com::Guard([&]() -> HRESULT {
    Drawn drawn(sketch);
    std::vector<VertexID> passed;
    for (FeatureVertex& vertex : drawn.vertices) {
      if (vertex.id == former) passed.push_back({vertex.number, vertex.id = id});
    }
    if (passed.empty()) return S_OK;
    RETURN_IF_FAILED(PutVertexIDs(drawn.shape, passed));
    for (std::size_t i = drawn.vertices.size(); i-- > 0;) {
      const FeatureVertex& vertex = drawn.vertices[i];
      if (vertex.id != id || !drawn.Repeats(vertex)) continue;
      RETURN_IF_FAILED(drawn.shape.As<IHostPointCollection>()->RemovePoints(vertex.number, 1));
      drawn.vertices.erase(drawn.vertices.begin() + static_cast<std::ptrdiff_t>(i));
    }
    return Show(sketch, drawn.shape);
  });
}

std::set<int32_t> SketchVertexIDs(IHostEditSketch* sketch) {
  std::set<int32_t> ids;
  com::Guard([&] {
    for (const FeatureVertex& vertex : Drawn(sketch).vertices) ids.insert(vertex.id);
  });
  ids.erase(0);
  return ids;
}

int32_t DropSketchVertex(IHostEditSketch* sketch, int32_t id) {
  int32_t next = 0;
  const auto count = [id](const Drawn& drawn) {
    return std::ranges::count(drawn.vertices, id, &FeatureVertex::id);
  };
  com::Guard([&]() -> HRESULT {
    Drawn drawn(sketch);
    const auto all = count(drawn);
    const FeatureVertex* its = drawn.FindLast(id);
    if (its && its != &drawn.vertices.back()) next = (its + 1)->id;
    // A ring that an arc has closed ends with its first corner, which is found once that one is gone.
    for (; its && count(drawn) == all; drawn = Drawn(sketch), its = drawn.FindLast(id)) {
      const auto line = drawn.shape.As<IHostPointCollection>();
      if (line) RETURN_IF_FAILED(line->RemovePoints(its->number, 1));
      RETURN_IF_FAILED(Show(sketch, drawn.vertices.size() > 1 ? drawn.shape.get() : nullptr));
    }
    return S_OK;
  });
  return next;
}

// ---- arcs

namespace {

com::Ref<IHostSegment> LineBetween(IHostPoint* from, IHostPoint* to) {
  com::Ref<IHostLineSegment> line;
  if (FAILED(com::CreateObject(CLSID_HostLineSegment, &line)) || FAILED(line->PutCoords(from, to)))
    return nullptr;
  return line;
}

bool AreOnePlace(IHostPoint* a, IHostPoint* b) {
  double ax = 0, ay = 0, bx = 0, by = 0;
  return SUCCEEDED(a->QueryCoords(&ax, &ay)) && SUCCEEDED(b->QueryCoords(&bx, &by)) && ax == bx && ay == by;
}

// Its neighbours go on from its ends.
HRESULT ReplaceArc(IHostCurve* line, bool isRing, SketchEnds former, IHostSegment* arc) {
  int32_t count = 0;
  com::Ref<IHostPoint> from, to;
  RETURN_IF_FAILED(line->get_SegmentCount(&count));
  RETURN_IF_FAILED(arc->get_FromPoint(from.Out()));
  RETURN_IF_FAILED(arc->get_ToPoint(to.Out()));
  for (int32_t i = 0; i < count; ++i) {
    com::Ref<IHostSegment> old, before, after;
    RETURN_IF_FAILED(line->get_Segment(i, old.Out()));
    const SketchEnds ends = EndsOf(old);
    if (ends.from != former.from || ends.to != former.to) continue;
    if (i > 0 || isRing) line->get_Segment((i + count - 1) % count, before.Out());
    if (i + 1 < count || isRing) line->get_Segment((i + 1) % count, after.Out());
    RETURN_IF_FAILED(line->ReplaceSegments(i, 1, 1, &arc));
    // A ring that is being drawn may still be open.
    if (before && count > 1 && EndsOf(before).to == former.from) RETURN_IF_FAILED(before->put_ToPoint(from));
    if (after && count > 1 && EndsOf(after).from == former.to) RETURN_IF_FAILED(after->put_FromPoint(to));
    return line->SegmentsChanged();
  }
  return S_FALSE;
}

HRESULT AppendArc(IHostGeometry* shape, bool isRing, IHostSegment* arc) {
  const auto line = com::Query<IHostCurve>(shape);
  const auto points = com::Query<IHostPointCollection>(shape);
  int32_t segments = 0, vertices = 0;
  com::Ref<IHostPoint> first, last, from, to;
  if (!line || !points) return E_FAIL;
  RETURN_IF_FAILED(line->get_SegmentCount(&segments));
  RETURN_IF_FAILED(points->get_PointCount(&vertices));
  RETURN_IF_FAILED(arc->get_FromPoint(from.Out()));
  RETURN_IF_FAILED(arc->get_ToPoint(to.Out()));
  int32_t closing = 0;
  if (vertices) {
    RETURN_IF_FAILED(points->get_Point(0, first.Out()));
    RETURN_IF_FAILED(points->get_Point(vertices - 1, last.Out()));
    closing = isRing && segments > 1 && AreOnePlace(first, last);
    if (closing) RETURN_IF_FAILED(points->get_Point(vertices - 2, last.Out()));
    if (IDOf(last) && IDOf(last) == IDOf(from)) {  // in another reference they may lie a rounding apart
      RETURN_IF_FAILED(points->UpdatePoint(vertices - 1 - closing, from));
      last = from;
      if (vertices == 1) first = from;
    }
  }
  std::vector<com::Ref<IHostSegment>> added;
  if (last && !AreOnePlace(last, from)) added.push_back(LineBetween(last, from));
  added.emplace_back(arc);
  if (isRing) added.push_back(LineBetween(to, first ? first : from));
  std::vector<IHostSegment*> list(added.begin(), added.end());
  RETURN_IF_FAILED(
      line->ReplaceSegments(segments - closing, closing, static_cast<int32_t>(list.size()), list.data()));
  return line->SegmentsChanged();
}

}  // namespace

HRESULT PutSketchArc(IHostEditSketch* sketch, SketchEnds former, IHostSegment* arc) {
  HostGeometryType type{};
  com::Ref<IHostGeometry> shape;
  com::Ref<IHostSpatialReference> reference;
  if (!sketch || !arc) return E_INVALIDARG;
  RETURN_IF_FAILED(sketch->get_GeometryType(&type));
  RETURN_IF_FAILED(sketch->get_Geometry(shape.Out()));
  if (shape) RETURN_IF_FAILED(Unite(shape, arc));
  const bool isRing = type == hostGeometryPolygon;
  if (!isRing && type != hostGeometryPolyline) {
    com::Ref<IHostPoint> from, to;
    std::vector<FeatureVertex> drawn;
    if (former.from || former.to) return S_FALSE;
    RETURN_IF_FAILED(arc->get_FromPoint(from.Out()));
    RETURN_IF_FAILED(arc->get_ToPoint(to.Out()));
    for (const auto& end : {from, to}) end.As<IHostVertexIdSwitch>()->SetVertexIdsOn(VARIANT_TRUE);
    if (shape) RETURN_IF_FAILED(ReadVertices(shape, &drawn));
    const bool goesOn = !drawn.empty() && drawn.back().id && drawn.back().id == IDOf(from);
    if (!goesOn) RETURN_IF_FAILED(sketch->AddPoint(from, VARIANT_FALSE));
    return sketch->AddPoint(to, VARIANT_TRUE);
  }
  return com::Guard([&]() -> HRESULT {
    if (former.from || former.to) {
      const auto line = shape.As<IHostCurve>();
      const HRESULT replaced = line ? ReplaceArc(line, isRing, former, arc) : S_FALSE;
      return replaced == S_OK ? Show(sketch, shape) : replaced;
    }
    if (!shape) {
      RETURN_IF_FAILED(com::CreateObject(isRing ? CLSID_HostRing : CLSID_HostPolyline, &shape));
      RETURN_IF_FAILED(arc->get_SpatialReference(reference.Out()));
      RETURN_IF_FAILED(shape->put_SpatialReference(reference));
    }
    for (IHostGeometry* each : {shape.get(), static_cast<IHostGeometry*>(arc)}) {
      if (const auto ids = com::Query<IHostVertexIdSwitch>(each)) ids->SetVertexIdsOn(VARIANT_TRUE);
    }
    RETURN_IF_FAILED(AppendArc(shape, isRing, arc));
    return Show(sketch, shape);
  });
}

}  // namespace common

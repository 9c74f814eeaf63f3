/*
 * Keeps the vertices of the map editor's sketch in step with survey points, which it recognises by
 * the point IDs stored in the vertices. Each edit reads the sketch into a Drawn, finds a vertex by
 * ID, changes the shape and puts it back with Show. Lines, rings, multipoints and single points
 * take different paths, as not every shape has segments or a list of points. Arcs replace whole
 * segments, so their ends must become corners before the segment between them can be exchanged.
 * S_FALSE says that the vertex in question isn't there.
 */
#include "common/tool_forms/sketch_vertices.h"

#include <algorithm>
#include <span>

#include "com/module.h"
#include "common/editing/feature_vertices.h"
#include "common/identifiers.h"
#include "idl/host_application.h"

namespace common {

namespace {

// Without a target reference the coordinates are taken as they are.
HRESULT MoveTo(IHostSpatialReference* reference, IHostGeometry* shape) {
  return reference ? shape->Project(reference) : S_OK;
}

// A sketch that was begun among degrees, as points of some datasets lie, goes on in the plane of its first
// arc: among degrees that wouldn't be round on the ground.
HRESULT Unite(IHostGeometry* sketch, IHostSegment* arc) {
  com::Ref<IHostSpatialReference> its, plane;
  RETURN_IF_FAILED(sketch->get_SpatialReference(its.Out()));
  RETURN_IF_FAILED(arc->get_SpatialReference(plane.Out()));
  // The sketch itself is projected only if it is geographic and the arc is projected. In all other
  // cases the arc moves into the sketch's reference.
  const bool isFlat = plane.As<IHostProjectedCoordinateSystem>() != nullptr;
  return isFlat && its.As<IHostGeographicCoordinateSystem>() ? sketch->Project(plane) : MoveTo(its, arc);
}

HRESULT Show(IHostEditSketch* sketch, IHostGeometry* shape) {
  RETURN_IF_FAILED(sketch->putref_Geometry(shape));
  return sketch->Refresh();
}

// 0 stands for no point, no ID or a failed read, so it must not be matched as an ID.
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

}  // namespace

// Goes from the survey editor to its application and on to the editor extension, which is also the
// sketch if it has that interface.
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
  // A copy, so that projecting it and setting its ID don't touch the stored point.
  RETURN_IF_FAILED(drawn->get_GeometryCopy(place.Out()));
  RETURN_IF_FAILED(point->get_UniqueID(&id));
  *vertex = place.As<IHostPoint>();
  const auto ids = place.As<IHostVertexIdSwitch>();
  if (!*vertex || !ids) return E_FAIL;
  if (shape) {
    RETURN_IF_FAILED(shape->get_SpatialReference(reference.Out()));
    RETURN_IF_FAILED(MoveTo(reference, place));
  }
  // The vertex has to be told to carry IDs before it is given one.
  RETURN_IF_FAILED(ids->SetVertexIdsOn(VARIANT_TRUE));
  return (*vertex)->put_ID(id);
}

com::Ref<IHostGeometry> GeometryOf(IHostEditSketch* sketch) {
  com::Ref<IHostGeometry> shape;
  if (sketch) sketch->get_Geometry(shape.Out());
  return shape;
}

bool ArePoints(IHostEditSketch* sketch) {
  HostGeometryType type{};
  sketch->get_GeometryType(&type);
  return type == hostGeometryPoint || type == hostGeometryMultipoint;
}

// What is being drawn. A ring is open until it is finished: where it has come back to its first corner, both
// are corners of their own.
struct Drawn {
  // Must stay the first member, because the initialisers below query it. `line` and `points` are
  // null for shapes that lack these interfaces, such as a single point.
  com::Ref<IHostGeometry> shape;
  com::Ref<IHostCurve> line = shape.As<IHostCurve>();
  com::Ref<IHostPointCollection> points = shape.As<IHostPointCollection>();
  bool isRing = static_cast<bool>(shape.As<IHostRing>());
  std::vector<FeatureVertex> vertices;

  explicit Drawn(com::Ref<IHostGeometry> drawn) : shape(std::move(drawn)) {
    int32_t count = 0;
    com::Ref<IHostPoint> last;
    if (shape) com::ThrowIfFailed(ReadVertices(shape, &vertices));
    // Adds the closing corner if ReadVertices has left it out. For a ring of points 1, 2, 3, 1
    // that was read as three vertices, the count is 4, and the last corner is appended with number
    // 3.
    if (!isRing || FAILED(points->get_PointCount(&count)) || count == std::ssize(vertices)) return;
    com::ThrowIfFailed(points->get_Point(count - 1, last.Out()));
    vertices.push_back({.number = count - 1, .id = IDOf(last)});
  }
  explicit Drawn(IHostEditSketch* sketch) : Drawn(GeometryOf(sketch)) {}
  // A line may have begun at the point that it comes back to. Null: there is none.
  const FeatureVertex* FindLast(int32_t id) const {
    // Searches from the end. ID 0 finds nothing, even if vertices without an ID exist.
    const auto its = std::ranges::find(vertices.rbegin(), vertices.rend(), id, &FeatureVertex::id);
    return id && its != vertices.rend() ? &*its : nullptr;
  }
  // Its neighbour is the same point.
  bool Repeats(const FeatureVertex& vertex) const {
    // `vertex` must be an element of `vertices`, as its address gives the index. The first one has
    // nothing before it and repeats nothing; the last one of a ring is also compared with the
    // first.
    const std::size_t at = &vertex - vertices.data();
    const std::span<const FeatureVertex> before(vertices.data(), at);
    if (before.empty()) return false;
    const bool closes = isRing && at + 1 == vertices.size();
    return before.back().id == vertex.id || (closes && before.front().id == vertex.id);
  }
  HRESULT Move(const FeatureVertex& its, const com::Ref<IHostPoint>& vertex, IHostEditSketch* sketch) const {
    // A single point has no list of points: the new vertex becomes the whole shape.
    if (!points) return Show(sketch, vertex.As<IHostGeometry>());
    if (isRing && its.number > 0 && &its == &vertices.back()) {  // the first corner would move, too
      RETURN_IF_FAILED(points->RemovePoints(its.number, 1));
      RETURN_IF_FAILED(points->AddPoint(vertex));
    } else {
      RETURN_IF_FAILED(points->UpdatePoint(its.number, vertex));
    }
    return Show(sketch, shape);
  }
};

}  // namespace

HRESULT MoveSketchVertex(IHostEditSketch* sketch, int32_t former, ISurveyPoint* point) {
  if (!sketch) return E_INVALIDARG;
  // Drawn's constructor may throw; the guard turns that into a result code.
  return com::Guard([&]() -> HRESULT {
    const Drawn drawn(sketch);
    com::Ref<IHostPoint> vertex;
    const FeatureVertex* const its = drawn.FindLast(former);
    if (!its) return S_FALSE;
    RETURN_IF_FAILED(VertexAt(point, drawn.shape, &vertex));
    return drawn.Move(*its, vertex, sketch);
  });
}

HRESULT AddSketchVertex(IHostEditSketch* sketch, ISurveyPoint* point, int32_t next) {
  if (!sketch) return E_INVALIDARG;
  return com::Guard([&]() -> HRESULT {
    const Drawn drawn(sketch);
    com::Ref<IHostPoint> vertex;
    RETURN_IF_FAILED(VertexAt(point, drawn.shape, &vertex));
    const FeatureVertex* const its = drawn.FindLast(next);
    // The sketch appends the point itself if `next` is absent or the shape is no line. Otherwise
    // the new vertex takes the number of `next`: inserted at 2, it pushes the old number 2 to 3.
    if (!its || !drawn.line) return sketch->AddPoint(vertex, VARIANT_TRUE);
    RETURN_IF_FAILED(drawn.points->InsertPoint(its->number, vertex));
    return Show(sketch, drawn.shape);
  });
}

void PassSketchVertices(IHostEditSketch* sketch, int32_t former, int32_t id) {
  com::Guard([&]() -> HRESULT {
    Drawn drawn(sketch);
    std::vector<VertexID> passed;
    for (FeatureVertex& vertex : drawn.vertices) {
      // Changes the ID in the snapshot as well, since Repeats compares the new IDs below.
      if (vertex.id == former) passed.push_back({vertex.number, vertex.id = id});
    }
    if (passed.empty()) return S_OK;
    RETURN_IF_FAILED(PutVertexIDs(drawn.shape, passed));
    // Runs backwards, so a removal shifts only the numbers of vertices already visited. If 7
    // passes to 5 in 5, 7, 9, the sketch reads 5, 5, 9; number 1 repeats its neighbour and goes,
    // which leaves 5, 9.
    for (std::size_t i = drawn.vertices.size(); i-- > 0;) {
      const FeatureVertex& vertex = drawn.vertices[i];
      if (vertex.id != id || !drawn.Repeats(vertex)) continue;
      RETURN_IF_FAILED(drawn.points->RemovePoints(vertex.number, 1));
      drawn.vertices.erase(drawn.vertices.begin() + static_cast<std::ptrdiff_t>(i));
    }
    return Show(sketch, drawn.shape);
  });
}

std::multiset<int32_t> SketchVertexIDs(IHostEditSketch* sketch) {
  std::multiset<int32_t> ids;
  com::Guard([&] {
    // Binding to a member keeps the temporary Drawn alive through the loop.
    for (const FeatureVertex& vertex : Drawn(sketch).vertices) ids.insert(vertex.id);
  });
  // Drops all vertices without an ID. A point that is used twice stays in twice.
  ids.erase(0);
  return ids;
}

int32_t DropSketchVertex(IHostEditSketch* sketch, int32_t id) {
  int32_t next = 0;
  com::Guard([&]() -> HRESULT {
    const Drawn drawn(sketch);
    const FeatureVertex* const its = drawn.FindLast(id);
    if (!its) return S_FALSE;
    // Read from the snapshot, which the removal below doesn't change.
    if (its != &drawn.vertices.back()) next = (its + 1)->id;
    if (drawn.points) RETURN_IF_FAILED(drawn.points->RemovePoints(its->number, 1));
    // The size is that before the removal: if the only vertex goes, the sketch gets no geometry
    // instead of an empty one.
    return Show(sketch, drawn.vertices.size() > 1 ? drawn.shape.get() : nullptr);
  });
  return next;
}

// ---- arcs

namespace {

// Compares exactly, without tolerance. Coordinates that can't be read count as different places.
bool AreOnePlace(IHostPoint* a, IHostPoint* b) {
  double ax = 0, ay = 0, bx = 0, by = 0;
  return SUCCEEDED(a->QueryCoords(&ax, &ay)) && SUCCEEDED(b->QueryCoords(&bx, &by)) && ax == bx && ay == by;
}

// To the first corner.
HRESULT BeginWith(const Drawn& drawn, IHostPoint* from, IHostSegment* arc) {
  // The caller has put the arc's end at corner 0. Inserting `from` before it creates segment 0
  // between the two, which the arc then replaces.
  RETURN_IF_FAILED(drawn.points->InsertPoint(0, from));
  RETURN_IF_FAILED(drawn.line->ReplaceSegments(0, 1, 1, &arc));
  return drawn.line->SegmentsChanged();
}

// Its neighbours go on from its ends.
HRESULT ReplaceArc(const Drawn& drawn, SketchEnds former, IHostSegment* arc) {
  int32_t count = 0;
  com::Ref<IHostPoint> from, to;
  RETURN_IF_FAILED(drawn.line->get_SegmentCount(&count));
  RETURN_IF_FAILED(arc->get_FromPoint(from.Out()));
  RETURN_IF_FAILED(arc->get_ToPoint(to.Out()));
  // From the end, so that the last segment leading to the vertex is taken if the line passes it
  // twice.
  for (int32_t i = count; i-- > 0;) {
    com::Ref<IHostSegment> old, before, after;
    RETURN_IF_FAILED(drawn.line->get_Segment(i, old.Out()));
    const SketchEnds ends = EndsOf(old);
    if (ends.to != former.to) continue;
    // Its first point may have been replaced since, or have taken its corner along.
    if (ends.from != former.from && ends.from != IDOf(from)) {
      // The start matches neither the old nor the new point. If the old one is unknown or still in
      // the sketch, this is another segment. Otherwise its corner is gone and is put back: in A,
      // B, C with segment 1 from B to C, `from` goes in at 2, and segment 2 is the one to replace.
      if (!former.from || drawn.FindLast(former.from)) continue;
      RETURN_IF_FAILED(drawn.points->InsertPoint(++i, from));
      ++count;
    }
    // Both neighbours are fetched before the exchange, then their shared ends are set to those of
    // the arc, so that no gap remains.
    if (i > 0) drawn.line->get_Segment(i - 1, before.Out());
    if (i + 1 < count) drawn.line->get_Segment(i + 1, after.Out());
    RETURN_IF_FAILED(drawn.line->ReplaceSegments(i, 1, 1, &arc));
    if (before) RETURN_IF_FAILED(before->put_ToPoint(from));
    if (after) RETURN_IF_FAILED(after->put_FromPoint(to));
    return drawn.line->SegmentsChanged();
  }
  // The first corner has no segment leading to it, so the arc is put in front of it.
  if (drawn.vertices.empty() || drawn.vertices.front().id != former.to) return S_FALSE;
  RETURN_IF_FAILED(drawn.points->UpdatePoint(0, to));
  return BeginWith(drawn, from, arc);
}

HRESULT AddArc(const Drawn& drawn, int32_t next, IHostSegment* arc) {
  int32_t count = 0;
  com::Ref<IHostPoint> from, to, last;
  RETURN_IF_FAILED(drawn.points->get_PointCount(&count));
  RETURN_IF_FAILED(arc->get_FromPoint(from.Out()));
  RETURN_IF_FAILED(arc->get_ToPoint(to.Out()));
  const FeatureVertex* const behind = drawn.FindLast(next);
  // In front of the first corner: `to` goes in at 0, then BeginWith puts `from` before it. A
  // straight segment leads from `to` to the old first corner.
  if (behind && behind->number == 0) {
    RETURN_IF_FAILED(drawn.points->InsertPoint(0, to));
    return BeginWith(drawn, from, arc);
  }
  // The place where the next corner goes in. With corners 1, 2 and an arc from 2 to 3 it is 2:
  // corner 1 is updated, `to` goes in at 2 and segment 1 becomes the arc. For an arc from 5 to 6,
  // `from` takes 2, `to` takes 3 and segment 2 becomes the arc.
  int32_t at = behind ? behind->number : count;
  if (at > 0) RETURN_IF_FAILED(drawn.points->get_Point(at - 1, last.Out()));
  if (last && IDOf(last) && IDOf(last) == IDOf(from)) {  // in another reference they may lie a rounding apart
    RETURN_IF_FAILED(drawn.points->UpdatePoint(at - 1, from));
  } else if (!last || !AreOnePlace(last, from)) {
    RETURN_IF_FAILED(drawn.points->InsertPoint(at++, from));
  }
  RETURN_IF_FAILED(drawn.points->InsertPoint(at, to));
  RETURN_IF_FAILED(drawn.line->ReplaceSegments(at - 1, 1, 1, &arc));
  return drawn.line->SegmentsChanged();
}

// A sketch of points can't hold an arc, so just its ends go in. With a former vertex only the end
// moves; otherwise the start is added unless its ID is there already.
HRESULT PutEnds(IHostEditSketch* sketch, int32_t former, IHostSegment* arc) {
  const Drawn drawn(sketch);
  com::Ref<IHostPoint> from, to;
  RETURN_IF_FAILED(arc->get_FromPoint(from.Out()));
  RETURN_IF_FAILED(arc->get_ToPoint(to.Out()));
  for (const auto& end : {from, to}) end.As<IHostVertexIdSwitch>()->SetVertexIdsOn(VARIANT_TRUE);
  if (former) {
    const FeatureVertex* const its = drawn.FindLast(former);
    return its ? drawn.Move(*its, to, sketch) : S_FALSE;
  }
  if (!drawn.FindLast(IDOf(from))) RETURN_IF_FAILED(sketch->AddPoint(from, VARIANT_FALSE));
  return sketch->AddPoint(to, VARIANT_TRUE);
}

HRESULT NewLine(bool isRing, IHostSegment* arc, com::Ref<IHostGeometry>* shape) {
  com::Ref<IHostSpatialReference> reference;
  RETURN_IF_FAILED(com::CreateObject(isRing ? CLSID_HostRing : CLSID_HostPolyline, shape));
  RETURN_IF_FAILED(arc->get_SpatialReference(reference.Out()));
  return (*shape)->put_SpatialReference(reference);
}

}  // namespace

HRESULT PutSketchArc(IHostEditSketch* sketch, SketchEnds former, IHostSegment* arc, int32_t next) {
  HostGeometryType type{};
  if (!sketch || !arc) return E_INVALIDARG;
  RETURN_IF_FAILED(sketch->get_GeometryType(&type));
  com::Ref<IHostGeometry> shape = GeometryOf(sketch);
  // Has to come before the arc's ends are read, so that they are in the same reference as the
  // sketch.
  if (shape) RETURN_IF_FAILED(Unite(shape, arc));
  return com::Guard([&]() -> HRESULT {
    if (ArePoints(sketch)) return PutEnds(sketch, former.to, arc);
    // Without a shape there is no former arc to replace; one is begun only for an arc that is
    // added.
    if (!shape && former.to) return S_FALSE;
    if (!shape) RETURN_IF_FAILED(NewLine(type == hostGeometryPolygon, arc, &shape));
    if (const auto ids = com::Query<IHostVertexIdSwitch>(arc)) ids->SetVertexIdsOn(VARIANT_TRUE);
    // Read after NewLine, so that a new, empty line is covered as well.
    const Drawn drawn(shape);
    const HRESULT put = former.to ? ReplaceArc(drawn, former, arc) : AddArc(drawn, next, arc);
    // The changed shape is put back after full success only; S_FALSE and errors are passed on.
    return put == S_OK ? Show(sketch, shape) : put;
  });
}

}  // namespace common

/*
 * Builds points, lines and arcs whose vertices carry the IDs of survey points, and keeps a tool's
 * share of the edit sketch in step with those points. A DrawnPart remembers the IDs that it has
 * drawn and finds its vertices by them. PutVertex and PutArc first try to change what is there,
 * and add something new only for a part that is gone or has no IDs. TakeOut drops a vertex but
 * keeps its place for the successor.
 */
#include "linecraft/tools/linked_shapes.h"

#include <set>
#include <vector>

#include "com/module.h"

namespace linecraft {

namespace {

// 0 stands for no ID, whether the object is no survey point, the call fails or the ID isn't
// positive: 7 stays 7, -3 becomes 0. Callers need to test only this one value.
int32_t VertexIdOf(ISurveyObject* point) {
  int32_t id = 0;
  const auto its = com::Query<ISurveyPoint>(point);
  return its && SUCCEEDED(its->get_UniqueID(&id)) && id > 0 ? id : 0;
}

}  // namespace

bool HasPlace(ISurveyObject* point) {
  com::Ref<IHostGeometry> place;
  VARIANT_BOOL isEmpty = VARIANT_TRUE;
  const auto drawn = com::Query<IGraphicsObject>(point);
  return drawn && SUCCEEDED(drawn->get_Geometry(place.Out())) && place &&
         SUCCEEDED(place->get_IsEmpty(&isEmpty)) && !isEmpty;
}

com::Ref<IHostPoint> LinkedVertex(const common::SurveyPlane& plane, ISurveyObject* point) {
  const auto place = plane.PositionOf(com::Query<IKVPoint>(point).get());
  if (!place) return nullptr;
  const com::Ref<IHostPoint> vertex = plane.PointAt(*place);
  // A vertex that doesn't offer the switch is still returned, only without an ID.
  if (const auto ids = vertex.As<IHostVertexIdSwitch>()) {
    ids->SetVertexIdsOn(VARIANT_TRUE);
    vertex->put_ID(VertexIdOf(point));
  }
  return vertex;
}

com::Ref<IHostLineSegment> LinkedLine(const common::SurveyPlane& plane, ISurveyObject* from,
                                      ISurveyObject* to) {
  com::Ref<IHostLineSegment> line;
  const auto start = LinkedVertex(plane, from), end = LinkedVertex(plane, to);
  if (!start || !end || FAILED(com::CreateObject(CLSID_HostLineSegment, &line)) ||
      FAILED(line->PutCoords(start, end)))
    return nullptr;
  line->put_SpatialReference(plane.reference());
  return line;
}

com::Ref<IHostCircularArc> LinkedArc(const common::SurveyPlane& plane, ISurveyObject* from, ISurveyObject* to,
                                     common::Vec centre, bool clockwise) {
  com::Ref<IHostCircularArc> arc;
  const auto start = LinkedVertex(plane, from), end = LinkedVertex(plane, to);
  // The last argument of PutCoords asks for counterclockwise, hence the reversed choice.
  if (!start || !end || FAILED(com::CreateObject(CLSID_HostCircularArc, &arc)) ||
      FAILED(arc->PutCoords(plane.PointAt(centre), start, end, clockwise ? VARIANT_FALSE : VARIANT_TRUE)))
    return nullptr;
  arc->put_SpatialReference(plane.reference());
  return arc;
}

void DrawnPart::Know(ISurveyObject* from, ISurveyObject* to) {
  ends_ = {VertexIdOf(from), VertexIdOf(to)};
  // IDs are kept together or not at all. If `from` is given but has no ID and `to` has 12, both
  // become 0, and the part counts as not drawn.
  if (!ends_.to || (from && !ends_.from) || !HasPlace(to)) ends_ = {};
  next_ = 0;
  gone_ = false;
}

// Without the first test, a part that has drawn nothing would match a point without an ID, as both
// are 0.
bool DrawnPart::LeadsTo(ISurveyObject* point) const { return ends_.to && ends_.to == VertexIdOf(point); }

void DrawnPart::TakeOut(IHostEditSketch* sketch, ISurveyObject* now) {
  if (!ends_.to || LeadsTo(now) || !common::SketchVertexIDs(sketch).contains(ends_.to)) return;
  // ends_ stays as it is: PutVertex and PutArc look for the old vertex first, and gone_ then
  // allows a new one.
  next_ = common::DropSketchVertex(sketch, ends_.to);
  gone_ = true;
}

void DrawnPart::PutVertex(IHostEditSketch* sketch, ISurveyObject* point, int32_t next) {
  const auto its = com::Query<ISurveyPoint>(point);
  if (!its) return;
  HRESULT drawn = common::MoveSketchVertex(sketch, ends_.to, its);
  // S_FALSE is a success code, so results are compared exactly. A part that has IDs and isn't gone
  // gets no second vertex here.
  if (drawn == S_FALSE && (gone_ || !ends_.to))
    drawn = common::AddSketchVertex(sketch, its, next ? next : next_);
  if (drawn == S_OK) Know(nullptr, point);
}

void DrawnPart::PutArc(IHostEditSketch* sketch, ISurveyObject* from, ISurveyObject* to, IHostSegment* arc,
                       int32_t next) {
  HRESULT drawn = common::PutSketchArc(sketch, ends_, arc, next);
  // Empty ends ask for a new arc. A part without IDs has passed them in the first call already, so
  // only one that is gone needs this second try.
  if (drawn == S_FALSE && gone_) drawn = common::PutSketchArc(sketch, {}, arc, next ? next : next_);
  if (drawn == S_OK) Know(from, to);
}

void PutVertices(IHostEditSketch* sketch, std::span<const DrawnPoint> points) {
  const std::multiset<int32_t> drawn = common::SketchVertexIDs(sketch);
  std::vector<int32_t> next(points.size());
  int32_t id = 0;
  // Backwards, so that each point learns the nearest drawn vertex behind it. If A (5) and B (6)
  // were taken out and C (9) is drawn, C gets 0, and B and A both get 9.
  for (std::size_t i = points.size(); i-- > 0;) {
    next[i] = id;
    if (drawn.contains(points[i].part->id())) id = points[i].part->id();
    // With nothing drawn further on, the place that TakeOut remembered serves the points before
    // this one.
    if (id == 0) id = points[i].part->next();
  }
  // Forwards, as each new vertex goes directly before its successor: A before 9, then B before 9
  // gives A, B, C. The other way round they would be swapped.
  for (std::size_t i = 0; i < points.size(); ++i) points[i].part->PutVertex(sketch, points[i].point, next[i]);
}

}  // namespace linecraft

#include "linecraft/tools/linked_shapes.h"

#include <algorithm>
#include <vector>

#include "com/module.h"
#include "common/editing/feature_vertices.h"

namespace linecraft {

namespace {

int32_t VertexIdOf(ISurveyObject* point) {
  int32_t id = 0;
  const auto its = com::Query<ISurveyPoint>(point);
  return its && SUCCEEDED(its->get_UniqueID(&id)) && id > 0 ? id : 0;
}

}  // namespace

com::Ref<IHostPoint> LinkedVertex(const common::SurveyPlane& plane, ISurveyObject* point) {
  const auto place = plane.PositionOf(com::Query<IKVPoint>(point).get());
  if (!place) return nullptr;
  const com::Ref<IHostPoint> vertex = plane.PointAt(*place);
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
  if (!start || !end || FAILED(com::CreateObject(CLSID_HostCircularArc, &arc)) ||
      FAILED(arc->PutCoords(plane.PointAt(centre), start, end, clockwise ? VARIANT_FALSE : VARIANT_TRUE)))
    return nullptr;
  arc->put_SpatialReference(plane.reference());
  return arc;
}

void DrawnPart::Know(ISurveyObject* from, ISurveyObject* to) {
  ends_ = {VertexIdOf(from), VertexIdOf(to)};
  if (!ends_.to || (from && !ends_.from)) ends_ = {};
  gone_ = false;
}

void DrawnPart::PutVertex(IHostEditSketch* sketch, ISurveyObject* point) {
  const auto its = com::Query<ISurveyPoint>(point);
  if (!its) return;
  HRESULT drawn = common::PutSketchVertex(sketch, ends_.to, its);
  if (drawn == S_FALSE && gone_) drawn = common::PutSketchVertex(sketch, 0, its);
  if (drawn == S_OK) Know(nullptr, point);
}

void DrawnPart::PutArc(IHostEditSketch* sketch, ISurveyObject* from, ISurveyObject* to, IHostSegment* arc) {
  common::SketchEnds former = ends_;
  if (former.to && !IsArc()) former.from = VertexIdOf(from);  // a line leads to the vertex
  HRESULT drawn = common::PutSketchArc(sketch, former, arc);
  if (drawn == S_FALSE && gone_) drawn = common::PutSketchArc(sketch, {}, arc);
  if (drawn == S_OK) Know(from, to);
}

bool DrawnPart::IsIn(IHostEditSketch* sketch) const {
  com::Ref<IHostGeometry> shape;
  std::vector<common::FeatureVertex> vertices;
  return ends_.to && sketch && SUCCEEDED(sketch->get_Geometry(shape.Out())) && shape &&
         SUCCEEDED(common::ReadVertices(shape, &vertices)) &&
         std::ranges::count(vertices, ends_.to, &common::FeatureVertex::id) > 0;
}

}  // namespace linecraft

#include "linecraft/stationing/picked_way.h"

#include <limits>

#include "com/module.h"
#include "common/spatial_units.h"
#include "idl/host_clone.h"
#include "linecraft/tools/linked_shapes.h"

namespace linecraft {

namespace {

int32_t IdOf(IHostPoint* vertex) {
  int32_t id = 0;
  if (vertex) vertex->get_ID(&id);
  return id;
}

void KeepIds(IHostGeometry* shape) {
  if (const auto ids = com::Query<IHostVertexIdSwitch>(shape)) ids->SetVertexIdsOn(VARIANT_TRUE);
}

std::vector<com::Ref<IHostSegment>> SegmentsOf(IHostGeometry* shape) {
  std::vector<com::Ref<IHostSegment>> segments;
  com::Ref<IHostSegmentEnumerator> all;
  const auto curve = com::Query<IHostCurve>(shape);
  if (!curve || FAILED(curve->Segments(all.Out()))) return segments;
  for (com::Ref<IHostSegment> segment; all->Next(segment.Out(), nullptr, nullptr) == S_OK && segment;)
    segments.push_back(segment);
  return segments;
}

Piece PieceOf(IHostSegment* segment) {
  com::Ref<IHostPoint> from, to;
  segment->get_FromPoint(from.Out());
  segment->get_ToPoint(to.Out());
  return {IdOf(from), IdOf(to)};
}

double DistanceTo(IHostSegment* segment, IHostPoint* place) {
  com::Ref<IHostPolyline> line;
  com::Ref<IHostPoint> nearest;
  double along = 0, away = std::numeric_limits<double>::infinity();
  VARIANT_BOOL right = VARIANT_FALSE;
  if (FAILED(com::CreateObject(CLSID_HostPolyline, &line)) ||
      FAILED(com::CreateObject(CLSID_HostPoint, &nearest)) ||
      FAILED(line.As<IHostCurve>()->AddSegment(segment)))
    return away;
  line->QueryPointAndDistance(hostNoExtension, place, VARIANT_FALSE, nearest, &along, &away, &right);
  return away;
}

com::Ref<IHostPolyline> NewLine(IHostSpatialReference* reference) {
  com::Ref<IHostPolyline> line;
  if (FAILED(com::CreateObject(CLSID_HostPolyline, &line))) return nullptr;
  KeepIds(line);
  line->put_SpatialReference(reference);
  return line;
}

}  // namespace

void PickedWay::Set(IHostPolyline* line) { line_ = SegmentsOf(line).empty() ? nullptr : com::Ref(line); }

void PickedWay::SetStraight(const common::SurveyPlane& plane, ISurveyObject* from, ISurveyObject* to) {
  com::Ref<IHostLineSegment> segment;
  Clear();
  const auto start = LinkedVertex(plane, from), end = LinkedVertex(plane, to);
  if (!start || !end || FAILED(com::CreateObject(CLSID_HostLineSegment, &segment))) return;
  KeepIds(segment);
  segment->put_SpatialReference(plane.reference());
  segment->PutCoords(start, end);
  const com::Ref<IHostPolyline> line = NewLine(plane.reference());
  if (line && SUCCEEDED(line.As<IHostCurve>()->AddSegment(segment))) line_ = line;
}

HRESULT PickedWay::Add(IHostFeature* feature, IHostPoint* place, bool joins, Stretch* stretch) {
  com::Ref<IHostGeometry> shape;
  com::Ref<IHostSpatialReference> reference;
  com::Ref<IHostClone> copy;
  RETURN_IF_FAILED(feature->get_ShapeCopy(shape.Out()));
  RETURN_IF_FAILED(com::Query<IHostClone>(place)->Clone(copy.Out()));
  const auto at = copy.As<IHostPoint>();
  shape->get_SpatialReference(reference.Out());
  if (reference) at->Project(reference);
  KeepIds(shape);
  const std::vector<com::Ref<IHostSegment>> segments = SegmentsOf(shape);
  std::vector<Piece> pieces;
  std::size_t clicked = 0;
  double nearest = std::numeric_limits<double>::infinity();
  for (const auto& segment : segments) {
    const double away = DistanceTo(segment, at);
    if (away < nearest) clicked = pieces.size();
    nearest = std::min(nearest, away);
    pieces.push_back(PieceOf(segment));
  }
  if (pieces.empty()) return E_FAIL;
  *stretch = FindStretch(pieces, clicked);
  const Joint joint = joins ? JointOf(*stretch, ends().first, ends().second) : Joint::kNone;
  if (joins && joint == Joint::kNone) return S_FALSE;
  if (!joins) line_ = stretch->IsWay() ? NewLine(reference) : nullptr;
  if (!line_) return S_OK;
  const auto curve = line_.As<IHostCurve>();
  for (std::size_t i = stretch->first; i <= stretch->last; ++i)
    RETURN_IF_FAILED(joint == Joint::kFront
                         ? curve->InsertSegment(static_cast<int32_t>(i - stretch->first), segments[i])
                         : curve->AddSegment(segments[i]));
  return S_OK;
}

WayKind PickedWay::kind() const {
  const std::vector<com::Ref<IHostSegment>> segments = SegmentsOf(line_);
  if (segments.empty()) return WayKind::kNone;
  if (segments.size() > 1) return WayKind::kPolyline;
  return segments.front().As<IHostCircularArc>() ? WayKind::kArc : WayKind::kStraight;
}

std::pair<int32_t, int32_t> PickedWay::ends() const {
  com::Ref<IHostPoint> start, end;
  if (!line_ || FAILED(line_->get_FromPoint(start.Out())) || FAILED(line_->get_ToPoint(end.Out()))) return {};
  return {IdOf(start), IdOf(end)};
}

double PickedWay::unit() const {
  com::Ref<IHostSpatialReference> reference;
  if (line_) line_->get_SpatialReference(reference.Out());
  return common::PlanarUnitFactor(reference);
}

std::optional<double> PickedWay::length() const {
  double length = 0;
  if (!line_ || FAILED(line_->get_Length(&length))) return {};
  return length * unit();
}

void PickedWay::Draw(const common::SurveyPlane& plane, Figures* figures) const {
  for (const auto& segment : SegmentsOf(line_)) {
    const auto ends = plane.EndsOf(segment);
    if (!ends) continue;
    const auto arc = segment.As<IHostCircularArc>();
    com::Ref<IHostPoint> centre;
    VARIANT_BOOL left = VARIANT_FALSE;
    if (!arc || FAILED(arc->get_CenterPoint(centre.Out())) || FAILED(arc->get_IsCounterClockwise(&left))) {
      figures->Line(ends->first, ends->second, Stroke::kBand);
    } else if (const auto middle = plane.PositionOf(centre.get())) {
      figures->Arc(*middle, left ? ends->second : ends->first, left ? ends->first : ends->second,
                   Stroke::kBand);
    }
  }
}

}  // namespace linecraft

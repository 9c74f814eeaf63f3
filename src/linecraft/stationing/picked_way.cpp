/*
 * Holds one way as a host line and builds it from segments of features or from a straight between
 * two points. Add looks for the clicked segment, lets FindStretch widen it to a stretch and puts
 * that in place of line_ or joins it at either end. Joining depends on the vertex ids at the ends,
 * so id awareness is switched on for shapes before their segments are read or added. The other
 * methods derive kind, ends, length and drawing from line_ whenever they are asked.
 */
#include "linecraft/stationing/picked_way.h"

#include "com/module.h"
#include "common/editing/feature_vertices.h"
#include "common/values/spatial_units.h"
#include "idl/host_clone.h"
#include "linecraft/stationing/feature_lines.h"
#include "linecraft/tools/linked_shapes.h"

namespace linecraft {

namespace {

// 0 stands for a missing vertex or an id that can't be read; Add takes ids of 0 or less as linked
// to no point.
int32_t IdOf(IHostPoint* vertex) {
  int32_t id = 0;
  if (vertex) vertex->get_ID(&id);
  return id;
}

void KeepIds(IHostGeometry* shape) {
  if (const auto ids = com::Query<IHostVertexIdSwitch>(shape)) ids->SetVertexIdsOn(VARIANT_TRUE);
}

Piece PieceOf(IHostSegment* segment) {
  com::Ref<IHostPoint> from, to;
  segment->get_FromPoint(from.Out());
  segment->get_ToPoint(to.Out());
  return {IdOf(from), IdOf(to)};
}

com::Ref<IHostPolyline> NewLine(IHostSpatialReference* reference) {
  com::Ref<IHostPolyline> line;
  if (FAILED(com::CreateObject(CLSID_HostPolyline, &line))) return nullptr;
  KeepIds(line);
  line->put_SpatialReference(reference);
  return line;
}

}  // namespace

// A line without segments counts as no way, so the other methods need only look for null.
void PickedWay::Set(IHostPolyline* line) { line_ = SegmentsOf(line).empty() ? nullptr : com::Ref(line); }

void PickedWay::SetStraight(const common::SurveyPlane& plane, ISurveyObject* from, ISurveyObject* to) {
  com::Ref<IHostLineSegment> segment;
  // Cleared first, so that a point without a vertex leaves no way instead of the former one.
  Clear();
  const auto start = LinkedVertex(plane, from), end = LinkedVertex(plane, to);
  if (!start || !end || FAILED(com::CreateObject(CLSID_HostLineSegment, &segment))) return;
  KeepIds(segment);
  segment->put_SpatialReference(plane.reference());
  segment->PutCoords(start, end);
  const com::Ref<IHostPolyline> line = NewLine(plane.reference());
  if (line && SUCCEEDED(line.As<IHostCurve>()->AddSegment(segment))) line_ = line;
}

HRESULT PickedWay::Add(const common::SurveyPlane& plane, IHostFeature* feature, IHostPoint* place, bool joins,
                       Stretch* stretch) {
  com::Ref<IHostGeometry> shape;
  com::Ref<IHostSpatialReference> reference;
  RETURN_IF_FAILED(feature->get_ShapeCopy(shape.Out()));
  shape->get_SpatialReference(reference.Out());
  // Switched on before the segments are taken, since PieceOf reads the ids from their end points.
  KeepIds(shape);
  const std::vector<com::Ref<IHostSegment>> segments = SegmentsOf(shape);
  const auto clicked = FindNearest(segments, ProjectedCopy(place, reference));
  std::vector<Piece> pieces;
  if (!clicked) return E_FAIL;
  for (const auto& segment : segments) pieces.push_back(PieceOf(segment));
  *stretch = FindStretch(pieces, clicked->segment);
  // Tested before line_ is touched: a stretch that doesn't join leaves the way as it was.
  const Joint joint = joins ? JointOf(*stretch, ends().first, ends().second) : Joint::kNone;
  if (joins && joint == Joint::kNone) return S_FALSE;
  if (stretch->from <= 0 && stretch->to <= 0) return S_FALSE;
  // A click that makes no way still takes away the former one, and that is a success. When
  // joining, this isn't asked.
  if (!joins && !stretch->IsWay()) {
    Clear();
    return S_OK;
  }
  const com::Ref<IHostPolyline> line = joins ? line_ : NewLine(plane.reference());
  if (!line) return E_FAIL;
  // From here on the reference is that of the way. The feature's own was needed for finding the
  // clicked segment.
  line->get_SpatialReference(reference.Out());
  // All segments are projected before line_ is set, so a failure here leaves the way unchanged.
  for (std::size_t i = stretch->first; i <= stretch->last; ++i)
    RETURN_IF_FAILED(segments[i]->Project(reference));  // alone: in a projected line, arcs become chords
  line_ = line;
  const auto curve = line_.As<IHostCurve>();
  // In front, the index grows with the segment: a stretch from 2 to 4 goes to 0, 1 and 2.
  // Inserting each at 0 would turn the order round.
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
  // A single segment that isn't a circular arc counts as straight.
  return segments.front().As<IHostCircularArc>() ? WayKind::kArc : WayKind::kStraight;
}

std::pair<int32_t, int32_t> PickedWay::ends() const {
  com::Ref<IHostPoint> start, end;
  if (!line_ || FAILED(line_->get_FromPoint(start.Out())) || FAILED(line_->get_ToPoint(end.Out()))) return {};
  return {IdOf(start), IdOf(end)};
}

com::Ref<IHostPolyline> PickedWay::Between(ISurveyObject* from, ISurveyObject* to) const {
  com::Ref<IHostClone> copy;
  // LinkEnds works on the copy, so line_ keeps its ends. Without a way this returns null; if
  // cloning fails, it returns line_ itself.
  if (!line_ || FAILED(line_.As<IHostClone>()->Clone(copy.Out()))) return line_;
  const auto line = copy.As<IHostPolyline>();
  common::LinkEnds(line, com::Query<ISurveyPoint>(from), com::Query<ISurveyPoint>(to));
  return line;
}

std::optional<double> PickedWay::length() const {
  double length = 0;
  com::Ref<IHostSpatialReference> reference;
  if (!line_ || FAILED(line_->get_Length(&length))) return {};
  line_->get_SpatialReference(reference.Out());
  // The line measures in the unit of its reference: 100 at a factor of 0.3048 is 30.48 metres.
  return length * common::PlanarUnitFactor(reference);
}

void PickedWay::Draw(const common::SurveyPlane& plane, Figures* figures) const {
  for (const auto& segment : SegmentsOf(line_)) {
    const auto ends = plane.Place(segment);
    if (!ends) continue;
    const auto arc = segment.As<IHostCircularArc>();
    com::Ref<IHostPoint> centre;
    VARIANT_BOOL left = VARIANT_FALSE;
    // An arc whose centre or direction can't be read is drawn as its chord.
    if (!arc || FAILED(arc->get_CenterPoint(centre.Out())) || FAILED(arc->get_IsCounterClockwise(&left))) {
      figures->Line(ends->start, ends->end, Stroke::kBand);
    } else if (const auto middle = plane.PositionOf(centre.get())) {
      // The ends are handed over in clockwise order, so those of a counterclockwise arc are
      // swapped.
      figures->Arc(*middle, left ? ends->end : ends->start, left ? ends->start : ends->end, Stroke::kBand);
    }
  }
}

}  // namespace linecraft

/*
 * Measures and cuts a host line in metres, while the host works in the line's own units. The
 * factor between the two is read once from the line's spatial reference; lengths and offsets are
 * divided by it on the way in, and results multiplied by it on the way out. Host points stay in
 * the line's units, and only Vec positions and plain numbers are metres. FitLine stands apart: it
 * changes the line it is given and works in host units throughout.
 */
#include "linework/stationing/stationing_line.h"

#include <cmath>

#include "com/module.h"
#include "common/values/spatial_units.h"
#include "idl/survey_engine.h"

namespace linework {

namespace {

Vec PlaceOf(IHostPoint* point) {
  Vec place;
  point->QueryCoords(&place.x, &place.y);
  return place;
}

}  // namespace

StationingLine::StationingLine(com::Ref<IHostPolyline> line) : line_(std::move(line)) {
  com::Ref<IHostSpatialReference> reference;
  line_->get_SpatialReference(reference.Out());
  factor_ = common::PlanarUnitFactor(reference);
}

// The radius is filled in only when the line is one segment and that is a circular arc. For other
// lines it stays empty, and then LengthOfStep accepts nothing but distances.
LineSize StationingLine::Size() const {
  LineSize size;
  int32_t count = 0;
  com::Ref<IHostSegment> segment;
  double radius = 0;
  line_->get_Length(&size.length);
  size.length *= factor_;
  const auto curve = line_.As<IHostCurve>();
  if (SUCCEEDED(curve->get_SegmentCount(&count)) && count == 1) curve->get_Segment(0, segment.Out());
  if (const auto arc = segment.As<IHostCircularArc>(); arc && SUCCEEDED(arc->get_Radius(&radius))) {
    size.radius = radius * factor_;
  }
  return size;
}

// Takes metres and gives a point in the line's units and reference, or null when the host can't
// place it.
com::Ref<IHostPoint> StationingLine::Construct(double chainage, double offset) const {
  com::Ref<IHostPoint> point;
  com::Ref<IHostSpatialReference> reference;
  if (FAILED(com::CreateObject(CLSID_HostPoint, &point))) return nullptr;
  line_->get_SpatialReference(reference.Out());
  point->put_SpatialReference(reference);
  const HRESULT placed = point.As<IHostPointConstruction>()->ConstructOffset(
      line_, hostExtendBoth, chainage / factor_, VARIANT_FALSE, offset / factor_);
  return SUCCEEDED(placed) ? point : nullptr;
}

// Compares the point with one placed 1 mm earlier. At a right-angled corner with an offset of 5 m,
// rounding can put the two on different sides, about 7 m apart, where 12 mm is the limit.
com::Ref<IHostPoint> StationingLine::PointAt(double chainage, double offset) const {
  constexpr double kNear = 1e-3;
  const auto point = Construct(chainage, offset);
  if (offset == 0 || !point) return point;
  const auto before = Construct(chainage - kNear, offset);
  // Beside an arc of radius r the two lie up to 1 mm * (1 + |offset| / r) apart. From r = 0.5 on
  // that stays below this limit, so arcs aren't taken for corners.
  const double onArcs = 2 * kNear * (1 + std::abs(offset));  // between the two, for radii from 0.5 m on
  if (!before || common::Distance(PlaceOf(before), PlaceOf(point)) * factor_ < onArcs) return point;
  const auto on = Construct(chainage, 0), onBefore = Construct(chainage - kNear, 0);
  if (!on || !onBefore) return point;
  // Keeps the earlier point's offset, which belongs to the way leading to the corner, and moves it
  // by the last millimetre along the line.
  const Vec place = PlaceOf(before) + PlaceOf(on) - PlaceOf(onBefore);
  point->PutCoords(place.x, place.y);
  return point;
}

std::optional<Vec> StationingLine::At(double chainage, double offset) const {
  const auto point = PointAt(chainage, offset);
  return point ? std::optional(PlaceOf(point) * factor_) : std::nullopt;
}

// Extended at both ends, so a point before the start can give a negative chainage and one behind
// the end more than the length.
std::optional<double> StationingLine::ChainageOf(IHostPoint* point) const {
  com::Ref<IHostPoint> nearest;
  double along = 0, away = 0;
  VARIANT_BOOL right = VARIANT_FALSE;
  if (FAILED(com::CreateObject(CLSID_HostPoint, &nearest)) ||
      FAILED(line_->QueryPointAndDistance(hostExtendBoth, point, VARIANT_FALSE, nearest, &along, &away,
                                          &right))) {
    return {};
  }
  return along * factor_;
}

com::Ref<IHostPolyline> StationingLine::Between(double from, double fromOffset, double to,
                                                double toOffset) const {
  com::Ref<IHostPolyline> piece;
  if (FAILED(line_->GetSubCurve(from / factor_, to / factor_, VARIANT_FALSE, piece.Out()))) return nullptr;
  const auto vertices = piece.As<IHostPointCollection>();
  // The piece itself runs on the line. The station beside it goes in front as a further vertex, so
  // that the way from there comes first; with no offset, or when the point can't be placed, the
  // piece stays as it was cut.
  if (const auto start = fromOffset != 0 ? PointAt(from, fromOffset) : nullptr)
    vertices->InsertPoint(0, start);
  if (const auto end = toOffset != 0 ? PointAt(to, toOffset) : nullptr) vertices->AddPoint(end);
  return piece;
}

HRESULT FitLine(IHostPolyline* line, IHostPoint* from, IHostPoint* to) {
  com::Ref<IHostPoint> start, end;
  com::Ref<ISimpleTransformation2D> fit;
  double length = 0;
  RETURN_IF_FAILED(line->get_FromPoint(start.Out()));
  RETURN_IF_FAILED(line->get_ToPoint(end.Out()));
  RETURN_IF_FAILED(line->get_Length(&length));
  // The sum of both ends' distances from their targets, always for the ends as they are held in
  // start and end.
  const auto miss = [&](IHostPoint* first, IHostPoint* last) {
    return common::Distance(PlaceOf(start), PlaceOf(first)) + common::Distance(PlaceOf(end), PlaceOf(last));
  };
  const double tolerance = geometry::Tolerance(PlaceOf(from), length);
  if (miss(from, to) <= tolerance) return S_FALSE;
  // Reversed only when that at least halves the miss. A line from (0, 0) to (100, 0) that should
  // lead from (100, 0) to (0, 0) misses by 200 as it is and by 0 when reversed.
  if (2 * miss(to, from) < miss(from, to)) {
    RETURN_IF_FAILED(line->ReverseOrientation());
    // Keeps the control points in step with the line's new direction.
    std::swap(start, end);
    if (miss(from, to) <= tolerance) return S_OK;
  }
  RETURN_IF_FAILED(com::CreateObject(CLSID_SimpleTransformation2D, &fit));
  IHostPoint* sources[] = {start.get(), end.get()};
  IHostPoint* targets[] = {from, to};
  // Two pairs of coinciding points define neither a turn nor a scale, so a closed line gets one
  // pair, which only moves it.
  const bool isRound = common::Distance(PlaceOf(start), PlaceOf(end)) <= tolerance &&
                       common::Distance(PlaceOf(from), PlaceOf(to)) <= tolerance;
  RETURN_IF_FAILED(fit->DefineFromControlPoints(isRound ? 1 : 2, sources, targets));
  const auto movable = com::Query<IHostTransform2D>(line);
  return movable ? movable->Transform(hostTransformForward, fit) : E_UNEXPECTED;
}

}  // namespace linework

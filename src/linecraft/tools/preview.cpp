/*
 * Shows a tool's figures on the map through host feedback objects, which are kept in slots and
 * used again by the next Show. Show measures the visible map in the plane's coordinates, and
 * ShapeOf then makes a polyline of each figure, taking from that measure how far rays reach and
 * how large angles and marks are. SetDisplay has to come first: without a display nothing is
 * shown.
 */
#include "linecraft/tools/preview.h"

#include "com/module.h"
#include "common/map/tool_figures.h"
#include "idl/host_symbols.h"
#include "ui/drawing/look.h"

namespace linecraft {

namespace {

// Radii in the map's diagonal.
constexpr double kMarksAcross = 250, kAnglesAcross = 25;

com::Ref<IHostSymbol> SymbolOf(Stroke stroke) {
  if (stroke == Stroke::kBand) return common::NewBandSymbol();
  com::Ref<IHostSimpleLineSymbol> line;
  com::Ref<IHostColor> color;
  if (FAILED(com::CreateObject(CLSID_HostSimpleLineSymbol, &line))) return nullptr;
  line->put_Style(stroke == Stroke::kDashed                             ? hostLineDash
                  : stroke == Stroke::kDotted || stroke == Stroke::kLeg ? hostLineDot
                                                                        : hostLineSolid);
  // If the colour can't be made, the leg is still drawn, dotted like kDotted.
  if (stroke == Stroke::kLeg && SUCCEEDED(com::CreateObject(CLSID_HostToolColor, &color))) {
    color->put_Value(0xFF0000);
    line->put_Color(color);
  }
  const auto symbol = line.As<IHostSymbol>();
  // Drawing the same shape twice in this mode restores the pixels, so a figure can be taken away
  // without redrawing the map.
  symbol->put_RasterOperation(hostRasterNotXor);
  return symbol;
}

}  // namespace

void Preview::SetDisplay(IHostScreenDisplay* display) {
  // Must come before the display is replaced: the feedbacks belong to the old one and have to stop
  // there. They can't be used on another, so the slots go too.
  Hide();
  slots_.clear();
  display_ = display;
}

void Preview::Show(const Figures& figures, const common::SurveyPlane& plane) {
  if (!display_) return;
  const std::vector<Figure>& all = figures.all();
  // Hide() comes with no figures and a default plane, which is nothing to measure by.
  if (!all.empty()) MeasureView(plane);
  // Slots that aren't needed stop but stay for later: with three slots and one figure, the last
  // two stop.
  for (std::size_t i = all.size(); i < slots_.size(); ++i) slots_[i].feedback->Stop(nullptr);
  for (std::size_t i = 0; i < all.size(); ++i) {
    if (i == slots_.size()) {
      com::Ref<IHostFeedback> made;
      if (FAILED(com::CreateObject(CLSID_HostShapeFeedback, &made))) return;
      made->putref_Display(display_);
      made->putref_Symbol(SymbolOf(all[i].stroke));
      slots_.push_back({made, all[i].stroke});
    }
    Slot& slot = slots_[i];
    // exchange stores the new stroke and returns the old one, so the symbol is made again only
    // when they differ.
    if (std::exchange(slot.stroke, all[i].stroke) != all[i].stroke)
      slot.feedback->putref_Symbol(SymbolOf(all[i].stroke));
    if (const auto shape = ShapeOf(all[i], plane)) slot.feedback->Start(shape);
  }
}

bool Preview::IsDrag(Vec from, Vec to, const common::SurveyPlane& plane) {
  // The map may have been zoomed since the last Show, so the pixel is measured again. The system's
  // drag width is in pixels: if it is 4 and a pixel shows 0.5 m, the pointer must move 2 m.
  if (display_) MeasureView(plane);
  return common::Distance(from, to) >= pixel_ * ui::GetSystemMetrics(ui::SM_CXDRAG);
}

void Preview::MeasureView(const common::SurveyPlane& plane) {
  com::Ref<IHostDisplayTransformation> transformation;
  com::Ref<IHostSpatialReference> reference;
  com::Ref<IHostEnvelope> bounds;
  HostDeviceRect frame{};
  double x[2] = {}, y[2] = {};
  // The three measures are set only at the end, so any failure on the way leaves the previous ones
  // together.
  if (FAILED(display_->get_DisplayTransformation(transformation.Out())) ||
      FAILED(transformation->get_DeviceFrame(&frame)) ||
      FAILED(transformation->get_VisibleBounds(bounds.Out())) || !bounds ||
      FAILED(bounds->QueryCoords(&x[0], &y[0], &x[1], &y[1])))
    return;
  transformation->get_SpatialReference(reference.Out());
  std::optional<Vec> corners[2];
  // The bounds are in the map's reference. Two opposite corners carry it in their points, so that
  // the plane can place them.
  for (int i = 0; i < 2; ++i) {
    com::Ref<IHostPoint> corner;
    if (FAILED(com::CreateObject(CLSID_HostPoint, &corner))) return;
    corner->put_SpatialReference(reference);
    corner->PutCoords(x[i], y[i]);
    corners[i] = plane.PositionOf(corner);
  }
  if (!corners[0] || !corners[1]) return;
  middle_ = (*corners[0] + *corners[1]) * 0.5;
  size_ = common::Distance(*corners[0], *corners[1]);
  const double pixels = std::hypot(frame.right - frame.left, frame.bottom - frame.top);
  // A diagonal of 1000 m in a frame of 300 by 400 pixels, 500 across, gives 2 m. A frame without
  // extent gives 0 instead of a division by zero.
  pixel_ = pixels > 0 ? size_ / pixels : 0;
}

Vec Preview::Beyond(Vec from, Vec direction) const {
  // `direction` must have the length 1. With `from` 300 from the middle and a diagonal of 100, the
  // way is 400 long, so it ends at least 100 from the middle, while the corners are only 50 away.
  return from + direction * (common::Distance(from, middle_) + size_);
}

com::Ref<IHostGeometry> Preview::ShapeOf(const Figure& figure, const common::SurveyPlane& plane) const {
  com::Ref<IHostPolyline> line;
  Vec from = figure.from, to = figure.to, centre = figure.centre;
  if (FAILED(com::CreateObject(CLSID_HostPolyline, &line))) return nullptr;
  line->put_SpatialReference(plane.reference());
  switch (figure.kind) {
    case Figure::kLine:
      break;
    case Figure::kEndless:
      from = Beyond(figure.from, figure.to * -1);
      [[fallthrough]];
    case Figure::kRay:
      // Measured from figure.from, because an endless line arrives here with `from` already moved
      // to its other end.
      to = Beyond(figure.from, figure.to);
      break;
    case Figure::kAngle:
      // For an angle, `from` and `to` are directions of length 1, here scaled to the view: a
      // diagonal of 1000 m gives a radius of 40 m.
      from = centre + from * (size_ / kAnglesAcross);
      to = centre + to * (size_ / kAnglesAcross);
      break;
    case Figure::kMark:
      centre = figure.from;
      // Equal ends make the arc a full circle. A diagonal of 1000 m gives a radius of 4 m.
      from = to = centre + Vec{size_ / kMarksAcross, 0};
      break;
    case Figure::kArc:
      break;
  }
  // These three become arcs that run clockwise. Figures::Angle swaps the ends of a negative turn
  // to suit this.
  if (figure.kind == Figure::kArc || figure.kind == Figure::kAngle || figure.kind == Figure::kMark) {
    com::Ref<IHostCircularArc> arc;
    if (FAILED(com::CreateObject(CLSID_HostCircularArc, &arc)) ||
        FAILED(
            arc->PutCoords(plane.PointAt(centre), plane.PointAt(from), plane.PointAt(to), VARIANT_FALSE)) ||
        FAILED(line.As<IHostCurve>()->AddSegment(arc)))
      return nullptr;
    return line;
  }
  const auto points = line.As<IHostPointCollection>();
  points->AddPoint(plane.PointAt(from));
  points->AddPoint(plane.PointAt(to));
  return line;
}

}  // namespace linecraft

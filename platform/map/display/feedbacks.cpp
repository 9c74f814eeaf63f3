/*
 * Draws figures over the map's picture and takes them away by drawing them a second time. Start
 * fixes the first point or shows a whole shape, AddPoint fixes more points of a line, MoveTo shows
 * the figure between the last fixed point and the mouse, and Stop erases it and hands out the
 * line. FeedbackBase holds the shown figure and compares picture counts to know whether it is
 * still in the window.
 */
#include "map/display/feedbacks.h"

#include "map/symbols/simple_symbols.h"

namespace map {

using geometry::Segment;
using geometry::Shape;
using geometry::Vertex;

HRESULT FeedbackBase::SetDisplay(IHostScreenDisplay* display) {
  // It has to be erased on the old display before the new one takes over. Show(nullptr) drops
  // figure_, so it is held here.
  const com::Ref<IHostGeometry> figure = figure_;
  RETURN_IF_FAILED(Show(nullptr));
  display_ = display;
  return Show(figure);
}

HRESULT FeedbackBase::SetSymbol(IHostSymbol* symbol) {
  const com::Ref<IHostGeometry> figure = figure_;
  RETURN_IF_FAILED(Show(nullptr));
  symbol_ = symbol;
  return Show(figure);
}

int32_t FeedbackBase::PictureCount() const {
  int32_t count = 0;
  if (display_) display_->get_PictureCount(&count);
  return count;
}

HRESULT FeedbackBase::DrawOn(uint32_t dc) {
  if (!display_ || !figure_) return S_OK;
  if (!symbol_) {
    symbol_ = com::Make<LineSymbol>();
    // Drawing twice gives the pixel back: with a pen bit of 0, a 1 becomes 0 and then 1 again.
    symbol_->put_RasterOperation(hostRasterNotXor);
  }
  RETURN_IF_FAILED(display_->StartDrawing(dc, kHostNoCache));
  display_->SetSymbol(symbol_);
  const HRESULT result = display_->DrawPolyline(figure_);
  display_->FinishDrawing();
  drawnOn_ = PictureCount();
  return result;
}

HRESULT FeedbackBase::Show(const com::Ref<IHostGeometry>& figure) {
  // A new picture has already wiped the figure; drawing it once more would then leave it there
  // instead of erasing it.
  if (figure_ && drawnOn_ == PictureCount()) DrawOn(0);
  figure_ = figure;
  return DrawOn(0);
}

// While the picture is the same the figure still stands, and another drawing would erase it.
HRESULT FeedbackBase::Refresh(uint32_t dc) { return drawnOn_ == PictureCount() ? S_OK : DrawOn(dc); }

namespace {

com::Ref<IHostGeometry> NewLine(std::span<const Vertex> points, IHostSpatialReference* reference) {
  if (points.size() < 2) return nullptr;
  Shape line(geometry::ShapeType::kPolyline);
  line.parts.clear();
  line.parts.push_back(geometry::Path());
  for (std::size_t i = 0; i + 1 < points.size(); ++i) {
    line.parts[0]->AddSegment(Segment::Line(points[i], points[i + 1]));
  }
  return geometry::NewGeometry(std::move(line), reference);
}

com::Ref<IHostGeometry> NewCircle(const Vertex& centre, const Vertex& through,
                                  IHostSpatialReference* reference) {
  // An arc from a point back to itself is the full circle.
  const auto circle = Segment::CircularArc(centre.at(), through, through, true);
  if (!circle) return nullptr;
  Shape line(geometry::ShapeType::kPolyline);
  line.parts.clear();
  line.parts.push_back(geometry::Path());
  line.parts[0]->AddSegment(*circle);
  return geometry::NewGeometry(std::move(line), reference);
}

// Of a point object, as `reference` has it; nothing for others and empty ones.
std::optional<Vertex> VertexOfPoint(IUnknown* point, IHostSpatialReference* reference) {
  const geometry::GeometryState* state = geometry::StateOf(point);
  if (!state || !state->shape.HasPoints() || state->shape.IsEmpty()) return {};
  if (IsSameReference(state->reference, reference)) return state->shape.points[0];
  // On a copy, as Project changes the object.
  const auto projected = geometry::NewGeometry(geometry::Shape(state->shape), state->reference);
  if (FAILED(projected->Project(reference))) return {};
  return geometry::StateOf(projected)->shape.points[0];
}

}  // namespace

template <FeedbackKind kKind>
HRESULT Feedback<kKind>::Start(IHostGeometry* Point) {
  if (!Point) return E_POINTER;
  return com::Guard([&]() -> HRESULT {
    RETURN_IF_FAILED(figure_.Show(nullptr));
    fixed_.clear();
    RETURN_IF_FAILED(Point->get_SpatialReference(reference_.Out()));
    if constexpr (kKind == FeedbackKind::kShape) {
      com::Ref<IHostClone> copy;  // the caller's may change while it is shown
      RETURN_IF_FAILED(com::Query<IHostClone>(Point)->Clone(copy.Out()));
      // The value of this vertex isn't used; it marks the feedback as started, so that Stop takes
      // the shape away.
      fixed_.emplace_back();
      return figure_.Show(copy.As<IHostGeometry>());
    } else {
      const auto start = VertexOfPoint(Point, reference_);
      if (!start) return E_INVALIDARG;
      fixed_.push_back(*start);
      return S_OK;
    }
  });
}

template <FeedbackKind kKind>
HRESULT Feedback<kKind>::AddPoint(IHostPoint* Point) {
  if (fixed_.empty() || kKind != FeedbackKind::kLine) return S_OK;
  return com::Guard([&]() -> HRESULT {
    const auto point = VertexOfPoint(Point, reference_);
    if (!point) return E_INVALIDARG;
    fixed_.push_back(*point);
    return S_OK;
  });
}

template <FeedbackKind kKind>
HRESULT Feedback<kKind>::MoveTo(IHostPoint* Point) {
  if (fixed_.empty() || kKind == FeedbackKind::kShape) return S_OK;
  return com::Guard([&]() -> HRESULT {
    const auto point = VertexOfPoint(Point, reference_);
    if (!point) return E_INVALIDARG;
    // Just the piece from the last fixed point is shown. A circle gets no second one, so its start
    // is the centre.
    const Vertex ends[] = {fixed_.back(), *point};
    return figure_.Show(kKind == FeedbackKind::kLine ? NewLine(ends, reference_)
                                                     : NewCircle(ends[0], ends[1], reference_));
  });
}

template <FeedbackKind kKind>
HRESULT Feedback<kKind>::Stop(IHostGeometry** Geometry) {
  if (Geometry) *Geometry = nullptr;
  if (fixed_.empty()) return S_OK;
  return com::Guard([&]() -> HRESULT {
    RETURN_IF_FAILED(figure_.Show(nullptr));
    const std::vector<Vertex> points = std::exchange(fixed_, {});
    // The mouse's last place isn't part of it. A start and two added points give two segments; a
    // start alone, as circles and shapes have, gives null.
    return Geometry ? NewLine(points, reference_).CopyTo(Geometry) : S_OK;
  });
}

// The bodies stand in this file, so a new kind needs its line here to link.
template class Feedback<FeedbackKind::kLine>;
template class Feedback<FeedbackKind::kCircle>;
template class Feedback<FeedbackKind::kShape>;

}  // namespace map

/*
 * Draws lines, circles and the sides of an angle over the map so that they can be taken away
 * without a repaint. The setters here erase the old figure, work out new places, put them into a
 * MapLine and draw it. Erasing goes over the same shape again under a not-xor raster operation, so
 * places, text and symbols may change only after the erase. The feedbacks share symbols, text and
 * phase through Band, and take directions and lines across the view from view_lines.
 */
#include "rubberband/line_feedbacks.h"

#include <cmath>
#include <numbers>

#include "com/answer.h"
#include "com/module.h"
#include "idl/host_application.h"
#include "ui/drawing/font_object.h"

namespace rubberband {

namespace {

com::Ref<IHostPoint> PointAt(Place place) {
  com::Ref<IHostPoint> point;
  if (SUCCEEDED(com::CreateObject(CLSID_HostPoint, &point))) point->PutCoords(place.x, place.y);
  return point;
}

// Under not-xor, drawing the same shape twice gives back the old pixels. The colour is only made
// here; the caller sets it through the line or text interface, which has put_Color.
HRESULT Undoable(IUnknown* symbol, uint32_t color, com::Ref<IHostSymbol>* out, com::Ref<IHostColor>* made) {
  *out = com::Query<IHostSymbol>(symbol);
  if (!*out) return E_UNEXPECTED;
  RETURN_IF_FAILED((*out)->put_RasterOperation(hostRasterNotXor));
  RETURN_IF_FAILED(com::CreateObject(CLSID_HostToolColor, made));
  return (*made)->put_Value(color);
}

}  // namespace

// The fields line and text refer to the same objects as lines and texts, so what is set after
// Undoable still reaches them. A failing step ends the call and leaves the fields filled so far.
HRESULT BandSymbols::Create(HostLineStyle style) {
  com::Ref<IHostSimpleLineSymbol> lines;
  com::Ref<IHostTextSymbol> texts;
  com::Ref<IHostColor> color;
  com::Ref<IFont> font;
  RETURN_IF_FAILED(com::CreateObject(CLSID_HostSimpleLineSymbol, &lines));
  RETURN_IF_FAILED(Undoable(lines, 0x0000FF, &line, &color));
  RETURN_IF_FAILED(lines->put_Color(color));
  RETURN_IF_FAILED(lines->put_Width(1));
  RETURN_IF_FAILED(lines->put_Style(style));
  RETURN_IF_FAILED(com::CreateObject(CLSID_HostTextSymbol, &texts));
  RETURN_IF_FAILED(Undoable(texts, 0, &text, &color));
  RETURN_IF_FAILED(ui::CreateFontObject({.face = u"Arial", .height = -ui::PixelsOfPoints(9)}, &font));
  RETURN_IF_FAILED(texts->put_Font(font.As<IFontDisp>()));
  RETURN_IF_FAILED(texts->put_Size(9));
  return texts->put_Color(color);
}

// ---- what lies on the map

void MapLine::DrawOn(IHostDisplay* display) const {
  com::Ref<IHostPolyline> line;
  if (empty() || FAILED(com::CreateObject(CLSID_HostPolyline, &line))) return;
  // Another interface of the same polyline, so the points added here end up in line.
  const auto points = line.As<IHostPointCollection>();
  for (const Place& place : places_) points->AddPoint(PointAt(place));
  display->DrawPolyline(line);
}

// Fewer than two places draw nothing. This toggles: a second Draw of the same line takes it away.
void MapLine::Draw(IHostScreenDisplay* display, IHostSymbol* symbol) {
  if (!empty()) figure_.Toggle(display, symbol, [&](IHostDisplay* on) { DrawOn(on); });
}

// The places must still be those of the last Draw, because erasing goes over the same line.
void MapLine::Erase(IHostScreenDisplay* display, IHostSymbol* symbol) {
  figure_.Erase(display, symbol, [&](IHostDisplay* on) { DrawOn(on); });
}

// Without a position, the application's document is asked for the pointer's place; if that gives
// none either, place_ becomes null and Draw shows nothing. The text is set 2 units to the right
// and down: (80, 100) becomes (82, 98).
void MapText::Put(IUnknown* application, BSTR text, IHostPoint* position) {
  constexpr double kAside = 2;  // map units
  text_ = com::String(com::View(text));
  com::Ref<IHostPoint> beside(position);
  const auto editor = com::Query<IHostApplication>(application);
  com::Ref<IHostDocument> document;
  if (!beside && editor && SUCCEEDED(editor->get_Document(document.Out()))) {
    if (const auto map = document.As<IHostMapDocument>()) map->get_CurrentLocation(beside.Out());
  }
  const auto place = PlaceOf(beside);
  place_ = place ? PointAt({place->x + kAside, place->y - kAside}) : nullptr;
}

void MapText::Draw(IHostScreenDisplay* display, IHostSymbol* symbol) {
  if (!text_.empty() && place_) figure_.Toggle(display, symbol, [&](IHostDisplay* on) { DrawOn(on); });
}

void MapText::Erase(IHostScreenDisplay* display, IHostSymbol* symbol) {
  figure_.Erase(display, symbol, [&](IHostDisplay* on) { DrawOn(on); });
}

// The sum is finite only if both coordinates are, so one check catches NaN and infinity in either.
std::optional<Place> PlaceOf(IHostPoint* point) {
  Place place;
  if (!point || FAILED(point->QueryCoords(&place.x, &place.y)) || !std::isfinite(place.x + place.y))
    return std::nullopt;
  return place;
}

std::optional<std::pair<Place, Place>> EndsOf(IHostSegment* segment) {
  com::Ref<IHostPoint> from, to;
  if (!segment || FAILED(segment->get_FromPoint(from.Out())) || FAILED(segment->get_ToPoint(to.Out())))
    return std::nullopt;
  // PlaceOf accepts null, so a segment that succeeds without giving a point also counts as having
  // no ends.
  const auto first = PlaceOf(from), last = PlaceOf(to);
  if (!first || !last) return std::nullopt;
  return std::pair(*first, *last);
}

View ViewOf(IHostScreenDisplay* display) {
  View view;
  com::Ref<IHostDisplayTransformation> transformation;
  com::Ref<IHostEnvelope> bounds;
  if (display && SUCCEEDED(display->get_DisplayTransformation(transformation.Out())) && transformation &&
      SUCCEEDED(transformation->get_VisibleBounds(bounds.Out())) && bounds)
    bounds->QueryCoords(&view.lower.x, &view.lower.y, &view.upper.x, &view.upper.y);
  return view;
}

// ---- a line

HRESULT StraightLineFeedback::FinalConstruct() {
  // Only the line of this second set is kept, for Show to swap in; its text symbol goes with the
  // local.
  BandSymbols infinite;
  RETURN_IF_FAILED(infinite.Create(hostLineDash));
  otherSymbol_ = infinite.line;
  // This method hides Band's, so it has to call it to get symbols_ filled.
  return Band::FinalConstruct();
}

HRESULT StraightLineFeedback::DrawFeedback() {
  Draw(&line_);
  text_.Draw(display_, symbols_.text);
  return S_OK;
}

HRESULT StraightLineFeedback::EraseFeedback() {
  Erase(&line_);
  text_.Erase(display_, symbols_.text);
  return S_OK;
}

// Erases first, while line_ and text_ still hold what is on the screen, then empties them so that
// DrawFeedback has nothing to show. infinite_ and the symbol in use stay as they are.
HRESULT StraightLineFeedback::ResetFeedback() {
  EraseFeedback();
  start_.reset();
  end_.reset();
  line_.Put({});
  text_.Clear();
  phase_ = 1;
  return S_OK;
}

// Expects line_ to be erased already, since the swap changes the symbol that Erase would use. The
// two symbols change places only when the kind of line changes. Unless both points are known,
// line_ becomes empty and nothing is drawn.
void StraightLineFeedback::Show(VARIANT_BOOL infinite) {
  const bool was = std::exchange(infinite_, infinite != VARIANT_FALSE);
  if (was != infinite_) std::swap(symbols_.line, otherSymbol_);
  std::vector<Place> places;
  if (start_ && end_) {
    const auto [from, to] =
        infinite_ ? AcrossView(*start_, *end_, ViewOf(display_)) : std::pair(*start_, *end_);
    places = {from, to};
  }
  line_.Put(std::move(places));
  Draw(&line_);
}

// A click on the first point begins anew; a move drags the second.
HRESULT StraightLineFeedback::SetFeedbackByPoints(VARIANT_BOOL InfiniteLine, IHostPoint* Point,
                                                  VARIANT_BOOL StartPoint, VARIANT_BOOL MouseMove) {
  Erase(&line_);
  if (!StartPoint) {
    // A null or unreadable point drops the end, and with it the line.
    end_ = PlaceOf(Point);
  } else if (Point && !MouseMove) {
    // Moves with StartPoint set don't come here: both points stay, and Show draws the line again.
    start_ = PlaceOf(Point);
    end_.reset();
  }
  Show(InfiniteLine);
  return S_OK;
}

HRESULT StraightLineFeedback::SetFeedbackBySegment(VARIANT_BOOL InfiniteLine, IHostSegment* Segment) {
  Erase(&line_);
  const auto ends = EndsOf(Segment);
  // A segment without two readable ends keeps the old start but drops the end, so nothing is
  // shown.
  start_ = ends ? std::optional(ends->first) : start_;
  end_ = ends ? std::optional(ends->second) : std::nullopt;
  Show(InfiniteLine);
  return S_OK;
}

// Gives -1 and E_FAIL for an infinite line, but 0 and S_OK while a point is missing. From (20, 20)
// to (80, 100) it is hypot(60, 80) = 100.
HRESULT StraightLineFeedback::get_Distance(double* Distance) {
  if (!Distance) return E_POINTER;
  *Distance = -1;
  if (infinite_) return E_FAIL;
  *Distance = start_ && end_ ? std::hypot(end_->x - start_->x, end_->y - start_->y) : 0;
  return S_OK;
}

// Gives -1 and E_FAIL unless both points are known and differ. Unlike the distance, it is also
// there for infinite lines.
HRESULT StraightLineFeedback::get_Direction(double* Direction) {
  if (!Direction) return E_POINTER;
  const auto direction = start_ && end_ ? DirectionOf(*start_, *end_) : std::nullopt;
  *Direction = direction.value_or(-1);
  return direction ? S_OK : E_FAIL;
}

// ---- a circle

HRESULT CircleFeedback::DrawFeedback() {
  Draw(&circle_);
  text_.Draw(display_, symbols_.text);
  return S_OK;
}

HRESULT CircleFeedback::EraseFeedback() {
  Erase(&circle_);
  text_.Erase(display_, symbols_.text);
  return S_OK;
}

HRESULT CircleFeedback::ResetFeedback() {
  EraseFeedback();
  text_.Clear();
  phase_ = 1;
  return S_OK;
}

// In the first phase the point becomes the centre and the radius 0; in the second the centre stays
// and the circle goes through the point. Centre (100, 60) and point (130, 100) give hypot(30, 40)
// = 50.
HRESULT CircleFeedback::SetFeedbackByPoint(IHostPoint* Point) {
  constexpr int kParts = 72;
  Erase(&circle_);
  const auto place = PlaceOf(Point);
  // The old circle is off the screen by now, while centre and radius keep their values.
  if (!place) return S_OK;
  if (phase_ == voskSurveyCircleFeedbackCenter) centre_ = *place;
  radius_ = std::hypot(place->x - centre_.x, place->y - centre_.y);
  std::vector<Place> places;
  // These are 73 places in steps of 5 degrees; the last falls on the first and closes the ring.
  for (int i = 0; i <= kParts; ++i) {
    const double angle = 2 * std::numbers::pi * i / kParts;
    places.push_back({centre_.x + radius_ * std::cos(angle), centre_.y + radius_ * std::sin(angle)});
  }
  circle_.Put(std::move(places));
  Draw(&circle_);
  return S_OK;
}

HRESULT CircleFeedback::get_Radius(double* Radius) { return com::Answer(radius_, Radius); }

// ---- an angle

HRESULT AngleFeedback::DrawFeedback() {
  for (Side& side : sides_) Draw(&side.line);
  text_.Draw(display_, symbols_.text);
  return S_OK;
}

// The first line stays while the second is chosen.
HRESULT AngleFeedback::EraseFeedback() {
  Erase(&current().line);
  text_.Erase(display_, symbols_.text);
  return S_OK;
}

// Takes both lines off, where EraseFeedback takes only the current one. Each is erased before its
// places are dropped.
HRESULT AngleFeedback::ResetFeedback() {
  for (Side& side : sides_) {
    Erase(&side.line);
    side.line.Put({});
    side.direction.reset();
  }
  text_.Erase(display_, symbols_.text);
  text_.Clear();
  return S_OK;
}

// Replaces the line of the current side only. A segment of no length has no direction, so the side
// becomes empty and get_Angle fails.
HRESULT AngleFeedback::SetFeedbackBySegment(IHostSegment* Segment) {
  Side& side = current();
  Erase(&side.line);
  const auto ends = EndsOf(Segment);
  side.direction = ends ? DirectionOf(ends->first, ends->second) : std::nullopt;
  std::vector<Place> places;
  if (side.direction) {
    // The ends fit the view as it is now; a later change of extent doesn't stretch them.
    const auto [from, to] = AcrossView(ends->first, ends->second, ViewOf(display_));
    places = {from, to};
  }
  side.line.Put(std::move(places));
  Draw(&side.line);
  return S_OK;
}

// Gives -8 and E_FAIL until both sides have a direction. The order counts: pi/4 and then pi/2
// gives pi/4, the other way round 3 pi/4.
HRESULT AngleFeedback::get_Angle(double* Angle) {
  if (!Angle) return E_POINTER;
  *Angle = -8;
  if (!sides_[0].direction || !sides_[1].direction) return E_FAIL;
  *Angle = AngleBetween(*sides_[0].direction, *sides_[1].direction);
  return S_OK;
}

}  // namespace rubberband

/*
 * Draws a symbol into a small rectangle by giving it a view whose map units are pixels. DrawSwatch
 * picks a shape to suit the symbol: a point, a line across, or a closed area. Large markers are
 * scaled down and texts centred before SetupDC, since both steps prepare what the drawing then
 * uses.
 */
#include "map/windows/symbol_swatch.h"

#include <algorithm>

#include "map/display/transformation.h"
#include "ui/drawing/canvas.h"

namespace map {

using geometry::Segment;
using geometry::Shape;
using geometry::ShapeType;
using geometry::Vertex;

namespace {

// Joins neighbouring points, so an area must repeat its first point to be closed: five points make
// four sides.
Shape PathOf(ShapeType type, std::initializer_list<Vertex> points) {
  Shape shape(type);
  shape.parts.clear();
  shape.parts.push_back(geometry::Path());
  for (const Vertex* at = points.begin(); at + 1 < points.end(); ++at) {
    shape.parts[0]->AddSegment(Segment::Line(at[0], at[1]));
  }
  return shape;
}

// Wherever the symbol puts its text, it shall lie around the point.
void CentreText(ui::HDC dc, IHostDisplayTransformation* view, IHostSymbol* symbol, IHostGeometry* point) {
  const com::Ref<IHostGeometry> area = geometry::NewGeometry(Shape(ShapeType::kPolygon), nullptr);
  if (FAILED(symbol->QueryBoundary(dc, view, point, area))) return;
  const geometry::Box box = geometry::StateOf(area)->shape.Bounds();
  Vertex& place = geometry::StateOf(point)->shape.points[0];
  if (box.IsEmpty()) return;
  // Moves the point by as much as the text's centre is off it. With the point at 50 and a text
  // from 50 to 90, the centre is 70 and the point goes to 30.
  place.x += place.x - (box.xMin + box.xMax) / 2;
  place.y += place.y - (box.yMin + box.yMax) / 2;
}

// A marker that has no room is drawn smaller.
void ShrinkMarker(Transformation* view, const ui::Rect& rect, IHostSymbol* symbol) {
  const auto marker = com::Query<IHostMarkerSymbol>(symbol);
  const double room = std::min(rect.Width(), rect.Height()) - 2;  // with its outline
  double points = 0;
  if (!marker || FAILED(marker->get_Size(&points))) return;
  view->Change([&](ViewTransform& pixels) {
    const double size = pixels.PointsToPixels(points);
    // Lowers the resolution of the view and leaves the symbol's own size alone. A marker of 40
    // pixels with room for 20 is drawn at half the resolution.
    if (size > room) pixels.SetResolution(pixels.Resolution() * room / size);
  });
}

}  // namespace

void DrawSwatch(ui::HDC dc, const ui::Rect& rect, IHostSymbol* symbol) {
  if (!symbol || rect.Empty()) return;
  const com::Ref<Transformation> view = com::Make<Transformation>();
  view->Change([&](ViewTransform& pixels) {  // pixels onto themselves
    pixels.SetFrame(rect);
    pixels.SetBounds({static_cast<double>(rect.left), static_cast<double>(rect.bottom),
                      static_cast<double>(rect.right), static_cast<double>(rect.top)});
  });
  // The right and bottom edges lie outside the rectangle, hence the 1 taken off: a width of 21
  // gives an offset of 10, the middle pixel.
  const double x = rect.left + (rect.Width() - 1) / 2, y = rect.top + (rect.Height() - 1) / 2;
  const double left = rect.left + 1, right = rect.right - 2, top = rect.top + 2, bottom = rect.bottom - 3;
  Shape shape = Shape::Point({x, y});
  if (com::Query<IHostLineSymbol>(symbol)) {
    shape = PathOf(ShapeType::kPolyline, {{left, y}, {right, y}});
  } else if (com::Query<IHostFillSymbol>(symbol)) {
    shape = PathOf(ShapeType::kPolygon,
                   {{left, top}, {right, top}, {right, bottom}, {left, bottom}, {left, top}});
  }
  ShrinkMarker(view, rect, symbol);
  ui::Canvas canvas(dc);
  canvas.Clip(rect);
  const com::Ref<IHostGeometry> place = geometry::NewGeometry(std::move(shape), nullptr);
  if (com::Query<IHostTextSymbol>(symbol)) CentreText(dc, view, symbol, place);
  // ResetDC belongs to a SetupDC that succeeded, so a failure leaves before both.
  if (FAILED(symbol->SetupDC(dc, view))) return;
  symbol->Draw(place);
  symbol->ResetDC();
}

}  // namespace map

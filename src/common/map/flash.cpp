/*
 * Flashes shapes on a display by drawing them twice with a raster operation that undoes itself.
 * FlashObjectsAnimated turns its argument into a list of geometries, optionally lets Animate run
 * lines towards their common box, then draws all shapes, waits and draws them again. Nothing is
 * saved or repainted: what was on the screen returns only because each drawing is repeated with
 * the same symbol at the same place. The helpers throw when a needed call fails, so they run
 * inside the Guard of the public function.
 */
#include "common/map/flash.h"

#include <vector>

#include "com/module.h"
#include "idl/host_array.h"
#include "idl/host_symbols.h"
#include "ui/windows/queue.h"

namespace common {

namespace {

using com::Ref;

// Only the middle one of the three bytes is set, so the value is the same green whether red or
// blue comes first.
constexpr uint32_t kGreen = 0x008000;
constexpr int kHoldMs = 300;
// Ten steps of 10 ms make the 0.1 seconds that the lines take.
constexpr int kSteps = 10, kStepMs = 10;

// Two opposite corners in the map's spatial reference. RunLines pairs x0 with x0 and y1 with y1,
// so both of its boxes must name their corners in the same order.
struct Bounds {
  double x0 = 0, y0 = 0, x1 = 0, y1 = 0;
};

template <class I>
Ref<I> New(const CLSID& clsid) {
  Ref<I> object;
  com::ThrowIfFailed(com::CreateObject(clsid, &object));
  return object;
}

// NotXor sets a screen bit to NOT (screen XOR pen), and doing so twice gives the old bit back:
// screen 1 and pen 0 give 0, and then 0 and 0 give 1. A failure throws, since with another
// operation the second drawing would leave the shape on the map.
template <class I>
Ref<I> UndoableSymbol(const CLSID& clsid) {
  const Ref<I> symbol = New<I>(clsid);
  com::ThrowIfFailed(symbol.template As<IHostSymbol>()->put_RasterOperation(hostRasterNotXor));
  return symbol;
}

// A single geometry is tried first, then an array. Elements that can't be fetched or aren't
// geometries are skipped, and an object that is neither gives an empty list, with which nothing is
// drawn.
std::vector<Ref<IHostGeometry>> GeometriesOf(IUnknown* objects) {
  if (const auto single = com::Query<IHostGeometry>(objects)) return {single};
  std::vector<Ref<IHostGeometry>> geometries;
  const auto array = com::Query<IHostArray>(objects);
  int32_t count = 0;
  if (array) array->get_Count(&count);
  for (int32_t i = 0; i < count; ++i) {
    Ref<IUnknown> element;
    if (FAILED(array->get_Element(i, element.Out()))) continue;
    if (const auto geometry = element.As<IHostGeometry>()) geometries.push_back(geometry);
  }
  return geometries;
}

// Makes the three symbols once, so that both drawings of a flash use the same ones. They are kept
// as IHostSymbol because SetSymbol takes that interface.
class FlashSymbols {
 public:
  FlashSymbols() {
    const Ref<IHostColor> green = New<IHostColor>(CLSID_HostRgbColor);
    green->put_Value(kGreen);
    const auto marker = UndoableSymbol<IHostSimpleMarkerSymbol>(CLSID_HostSimpleMarkerSymbol);
    marker->put_Size(15);
    marker->put_Color(green);
    const auto line = UndoableSymbol<IHostSimpleLineSymbol>(CLSID_HostSimpleLineSymbol);
    line->put_Width(4);
    line->put_Color(green);
    const auto fill = UndoableSymbol<IHostSimpleFillSymbol>(CLSID_HostSimpleFillSymbol);
    fill->put_Color(green);
    marker_ = marker.As<IHostSymbol>();
    line_ = line.As<IHostSymbol>();
    fill_ = fill.As<IHostSymbol>();
  }

  void Draw(IHostDisplay* display, IHostGeometry* geometry) const {
    // If the type can't be read it stays null and falls to the default: nothing is drawn, in
    // either pass.
    HostGeometryType type = hostGeometryNull;
    geometry->get_GeometryType(&type);
    switch (type) {
      case hostGeometryPoint:
        display->SetSymbol(marker_);
        display->DrawPoint(geometry);
        break;
      case hostGeometryMultipoint:
        display->SetSymbol(marker_);
        display->DrawMultipoint(geometry);
        break;
      case hostGeometryPolyline:
        display->SetSymbol(line_);
        display->DrawPolyline(geometry);
        break;
      case hostGeometryPolygon:
        display->SetSymbol(fill_);
        display->DrawPolygon(geometry);
        break;
      default:
        break;
    }
  }

 private:
  Ref<IHostSymbol> marker_, line_, fill_;
};

void DrawLine(IHostDisplay* display, double x0, double y0, double x1, double y1) {
  const auto line = New<IHostPointCollection>(CLSID_HostPolyline);
  const auto point = New<IHostPoint>(CLSID_HostPoint);
  point->PutCoords(x0, y0);
  line->AddPoint(point);
  point->PutCoords(x1, y1);
  line->AddPoint(point);
  display->DrawPolyline(line.As<IHostGeometry>());
}

// Lines grow from the middle of each edge of the map towards the objects and stop one step short of them.
void RunLines(IHostDisplay* display, const Bounds& objects, const Bounds& visible) {
  const auto symbol = UndoableSymbol<IHostSimpleLineSymbol>(CLSID_HostSimpleLineSymbol);
  symbol->put_Width(2);
  display->SetSymbol(symbol.As<IHostSymbol>());
  // The horizontal lines run at the height of the middle of the objects' box and the vertical ones
  // at its x, so all four point at its centre.
  const double x = (objects.x0 + objects.x1) / 2, y = (objects.y0 + objects.y1) / 2;
  for (int step = 0; step < kSteps; ++step) {
    // The share goes from 0 to 0.9. With the map's edge at 0 and the objects' at 100, the lines
    // end at 0, 10 and so on up to 90.
    const double share = static_cast<double>(step) / kSteps;
    const auto towards = [&](double from, double to) { return from + (to - from) * share; };
    const auto draw = [&] {
      DrawLine(display, visible.x0, y, towards(visible.x0, objects.x0), y);
      DrawLine(display, visible.x1, y, towards(visible.x1, objects.x1), y);
      DrawLine(display, x, visible.y1, x, towards(visible.y1, objects.y1));
      DrawLine(display, x, visible.y0, x, towards(visible.y0, objects.y0));
    };
    // Each step removes its own lines before the next draws longer ones; both calls must see the
    // same share.
    draw();
    ui::Pause(kStepMs);
    draw();
  }
}

void Animate(IHostDisplay* display, const std::vector<Ref<IHostGeometry>>& geometries) {
  Ref<IHostDisplayTransformation> transformation;
  Ref<IHostSpatialReference> reference;
  Ref<IHostEnvelope> visible;
  com::ThrowIfFailed(display->get_DisplayTransformation(transformation.Out()));
  if (!transformation) return;
  com::ThrowIfFailed(transformation->get_SpatialReference(reference.Out()));
  com::ThrowIfFailed(transformation->get_VisibleBounds(visible.Out()));
  // Starts empty and grows by the box of each geometry, projected to the map's reference so that
  // it can be compared with the visible bounds. A geometry whose box fails here doesn't steer the
  // lines but still flashes afterwards.
  const Ref<IHostEnvelope> extent = New<IHostEnvelope>(CLSID_HostEnvelope);
  for (const auto& geometry : geometries) {
    Ref<IHostEnvelope> own;
    if (SUCCEEDED(geometry->get_Envelope(own.Out())) && SUCCEEDED(own->Project(reference)))
      extent->Union(own);
  }
  // Preset to true, so a failed call counts as empty: without a box there is nothing to run
  // towards.
  VARIANT_BOOL empty = VARIANT_TRUE;
  extent->get_IsEmpty(&empty);
  if (empty) return;
  Bounds objects, all;
  extent->QueryCoords(&objects.x0, &objects.y0, &objects.x1, &objects.y1);
  visible->QueryCoords(&all.x0, &all.y0, &all.x1, &all.y1);
  RunLines(display, objects, all);
}

}  // namespace

void FlashObjectsAnimated(bool animate, IHostDisplay* display, IUnknown* geometryOrArray) {
  if (!display) return;
  com::Guard([&] {
    const std::vector<Ref<IHostGeometry>> geometries = GeometriesOf(geometryOrArray);
    // The lines are gone again before the shapes appear, as RunLines undoes its last step too.
    if (animate) Animate(display, geometries);
    const FlashSymbols symbols;
    // Shapes that overlap within one pass undo each other where they do, but the second pass still
    // restores everything.
    const auto draw = [&] {
      for (const auto& geometry : geometries) symbols.Draw(display, geometry);
    };
    draw();
    ui::Pause(kHoldMs);
    draw();
  });
}

}  // namespace common

/*
 * Builds the simple symbols and legend groups that renderers start with, and widens a drawing
 * extent by the size of such symbols. NewLegendGroup makes one legend class for each entry and
 * gets its symbol from NewDefaultSymbol. WidenBySymbols later walks through the classes of a
 * group, measures their symbols with ReachOf and grows the extent by the largest result. Creation
 * stops at the first failure, whereas measuring passes over classes that can't be read.
 */
#include "common/renderers/legends.h"

#include <algorithm>

#include "com/module.h"
#include "com/text.h"

namespace common {

namespace {

HRESULT NewLine(IHostColor* color, double width, com::Ref<IHostSimpleLineSymbol>* line) {
  RETURN_IF_FAILED(com::CreateObject(CLSID_HostSimpleLineSymbol, line));
  RETURN_IF_FAILED((*line)->put_Style(hostLineSolid));
  RETURN_IF_FAILED((*line)->put_Color(color));
  return (*line)->put_Width(width);
}

// Each kind of symbol is made through its own interface; this turns it into the common one. An
// object without that interface gives E_UNEXPECTED instead of a null symbol with S_OK.
HRESULT Take(IUnknown* made, com::Ref<IHostSymbol>* symbol) {
  *symbol = com::Query<IHostSymbol>(made);
  return *symbol ? S_OK : E_UNEXPECTED;
}

// How far the symbol reaches around the place, in map units.
double ReachOf(IHostSymbol* symbol, IHostDisplay* display, IHostGeometry* place) {
  // A tenth is added to what was measured: a marker with bounds of 10 by 20 gives 22, another
  // symbol of the same bounds 11, since only its width counts.
  constexpr double kReserve = 1.1;
  com::Ref<IHostDisplayTransformation> transformation;
  com::Ref<IHostGeometry> area;
  com::Ref<IHostEnvelope> bounds;
  uint32_t dc = 0;
  display->get_DisplayTransformation(transformation.Out());
  display->get_hDC(&dc);
  // Any failure gives 0, which can't raise the caller's maximum, so one odd symbol doesn't spoil
  // the others.
  if (FAILED(com::CreateObject(CLSID_HostRing, &area)) ||
      FAILED(symbol->QueryBoundary(dc, transformation, place, area)) ||
      FAILED(area->get_Envelope(bounds.Out())) || !bounds)
    return 0;
  double width = 0, height = 0;
  if (FAILED(bounds->get_Width(&width)) || FAILED(bounds->get_Height(&height))) return 0;
  const bool isMarker = com::Query<IHostMarkerSymbol>(symbol) != nullptr;
  return kReserve * (isMarker ? std::max(width, height) : width);
}

}  // namespace

// Highlighting makes a marker grow from 6 to 8 and lose its outline, and a line grow from 1 to 2.
// Areas ignore it: their outline is always 1 wide.
HRESULT NewDefaultSymbol(SymbolKind kind, bool highlighted, IHostColor* color,
                         com::Ref<IHostSymbol>* symbol) {
  if (kind == SymbolKind::kMarker) {
    com::Ref<IHostSimpleMarkerSymbol> marker;
    RETURN_IF_FAILED(com::CreateObject(CLSID_HostSimpleMarkerSymbol, &marker));
    RETURN_IF_FAILED(marker->put_Style(hostMarkerCircle));
    RETURN_IF_FAILED(marker->put_Color(color));
    RETURN_IF_FAILED(marker->put_Size(highlighted ? 8 : 6));
    RETURN_IF_FAILED(marker->put_HasOutline(highlighted ? VARIANT_FALSE : VARIANT_TRUE));
    return Take(marker, symbol);
  }
  com::Ref<IHostSimpleLineSymbol> line;
  RETURN_IF_FAILED(NewLine(color, kind == SymbolKind::kLine && highlighted ? 2 : 1, &line));
  if (kind == SymbolKind::kLine) return Take(line, symbol);
  com::Ref<IHostSimpleFillSymbol> fill;
  com::Ref<IHostColor> none;
  RETURN_IF_FAILED(com::CreateObject(CLSID_HostSimpleFillSymbol, &fill));
  RETURN_IF_FAILED(fill->put_Style(hostFillSolid));
  RETURN_IF_FAILED(fill->putref_Outline(line));
  RETURN_IF_FAILED(com::CreateObject(CLSID_HostRgbColor, &none));
  // The colour says that there is none, so the inside of the area stays open and only the outline
  // is seen.
  RETURN_IF_FAILED(none->put_NoColor(VARIANT_TRUE));
  RETURN_IF_FAILED(fill->put_Color(none));
  return Take(fill, symbol);
}

// The group is handed out before it is filled, so after a failure the caller may hold one with
// only some of its classes.
HRESULT NewLegendGroup(std::initializer_list<LegendEntry> entries, com::Ref<IHostLegendGroup>* group) {
  RETURN_IF_FAILED(com::CreateObject(CLSID_HostLegendGroup, group));
  for (const LegendEntry& entry : entries) {
    com::Ref<IHostLegendClass> made;
    com::Ref<IHostColor> colour;
    com::Ref<IHostSymbol> symbol;
    RETURN_IF_FAILED(com::CreateObject(CLSID_HostLegendClass, &made));
    RETURN_IF_FAILED(com::CreateObject(CLSID_HostRgbColor, &colour));
    RETURN_IF_FAILED(colour->put_Value(entry.color));
    RETURN_IF_FAILED(NewDefaultSymbol(entry.kind, false, colour, &symbol));
    RETURN_IF_FAILED(made->putref_Symbol(symbol));
    RETURN_IF_FAILED(made->put_Label(com::String(entry.label).get()));
    RETURN_IF_FAILED((*group)->AddClass(made));
  }
  return S_OK;
}

HRESULT WidenBySymbols(IHostLegendGroup* group, IHostDisplay* display, IHostEnvelope* extent) {
  if (!group || !display || !extent) return E_INVALIDARG;
  com::Ref<IHostDisplayTransformation> transformation;
  com::Ref<IHostEnvelope> view;
  com::Ref<IHostPoint> place;
  double x0 = 0, y0 = 0, x1 = 0, y1 = 0, margin = 0;
  RETURN_IF_FAILED(display->get_DisplayTransformation(transformation.Out()));
  RETURN_IF_FAILED(transformation->get_VisibleBounds(view.Out()));
  RETURN_IF_FAILED(view->QueryCoords(&x0, &y0, &x1, &y1));
  RETURN_IF_FAILED(com::CreateObject(CLSID_HostPoint, &place));
  // Symbols are measured at the middle of the visible map, because their size in map units depends
  // on the view, not on where the features are.
  RETURN_IF_FAILED(place->PutCoords((x0 + x1) / 2, (y0 + y1) / 2));
  int32_t count = 0;
  RETURN_IF_FAILED(group->get_ClassCount(&count));
  for (int32_t i = 0; i < count; ++i) {
    com::Ref<IHostLegendClass> item;
    com::Ref<IHostSymbol> symbol;
    if (FAILED(group->get_Class(i, item.Out())) || !item) continue;
    if (FAILED(item->get_Symbol(symbol.Out()))) continue;
    // A fill has no size of its own beyond the shape it fills; only its outline reaches past the
    // edge. Without an outline the symbol becomes null and is passed over.
    if (const auto fill = symbol.As<IHostFillSymbol>()) {
      com::Ref<IHostLineSymbol> outline;
      fill->get_Outline(outline.Out());
      symbol = outline.As<IHostSymbol>();
    }
    if (symbol) margin = std::max(margin, ReachOf(symbol, display, place.As<IHostGeometry>()));
  }
  // Nothing could be measured, so the extent stays as it is.
  if (!(margin > 0)) return S_OK;
  // The variables held the view until here and now take the extent. With a margin of 2, an extent
  // from (0, 0) to (10, 10) becomes (-2, -2) to (20, 12).
  RETURN_IF_FAILED(extent->QueryCoords(&x0, &y0, &x1, &y1));
  return extent->PutCoords(x0 - margin, y0 - margin, x1 + 5 * margin, y1 + margin);
}

}  // namespace common

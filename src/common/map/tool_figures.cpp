/*
 * Keeps a snap marker and a rubber line in step on several displays, one pane for each. The marker
 * is a MapFigure, which is removed by drawing it again at the same place, so `place_` may change
 * only while no pane shows it. MoveTo and Erase keep to that order.
 */
#include "common/map/tool_figures.h"

#include "com/module.h"

namespace common {

using com::Ref;

ToolFigures::ToolFigures(IHostEditor* editor, Ref<IHostSymbol> band) : band_(std::move(band)) {
  if (const auto facet = com::Query<IHostEditorFacet>(editor)) facet->get_SnapSymbol(symbol_.Out());
}

// The pane joins the list only once its line is ready, so the other methods never meet a half-made
// one.
HRESULT ToolFigures::Add(IHostScreenDisplay* display) {
  Pane pane{.display = display, .line = nullptr, .marker = {}};
  RETURN_IF_FAILED(com::CreateObject(CLSID_HostLineFeedback, &pane.line));
  RETURN_IF_FAILED(pane.line->putref_Display(display));
  if (band_) RETURN_IF_FAILED(pane.line->putref_Symbol(band_));
  panes_.push_back(std::move(pane));
  return S_OK;
}

void ToolFigures::Remove(IHostScreenDisplay* display) {
  std::erase_if(panes_, [&](const Pane& pane) { return com::SameObject(pane.display, display); });
}

// Asks Shown first, because toggling a marker that is visible would remove it.
void ToolFigures::Mark(Pane* pane) {
  if (symbol_ && place_ && !pane->marker.Shown(pane->display))
    pane->marker.Toggle(pane->display, symbol_, [&](IHostDisplay* on) { on->DrawPoint(place_); });
}
void ToolFigures::Unmark(Pane* pane) {
  if (place_) pane->marker.Erase(pane->display, symbol_, [&](IHostDisplay* on) { on->DrawPoint(place_); });
}

void ToolFigures::MoveTo(IHostPoint* place) {
  // Erasing draws at the old `place_`, so every pane is unmarked before the new one is stored.
  for (Pane& pane : panes_) Unmark(&pane);
  place_ = place;
  for (Pane& pane : panes_) {
    pane.line->MoveTo(place);
    Mark(&pane);
  }
}

void ToolFigures::StartLine(IHostPoint* place) {
  for (Pane& pane : panes_) pane.line->Start(place);
}
void ToolFigures::StopLine() {
  for (Pane& pane : panes_) pane.line->Stop(nullptr);
}

void ToolFigures::Redraw() {
  for (Pane& pane : panes_) {
    pane.line->Refresh(0);
    // A repaint changes the display's picture count, by which the marker knows that it was wiped
    // and is drawn anew; where nothing was repainted, Mark does nothing.
    Mark(&pane);
  }
}

void ToolFigures::Erase() {
  StopLine();
  // Needs `place_` to wipe the markers, so it is reset last.
  for (Pane& pane : panes_) Unmark(&pane);
  place_.Reset();
}

Ref<IHostSymbol> NewBandSymbol() {
  Ref<IHostSimpleLineSymbol> line;
  Ref<IHostColor> color;
  if (FAILED(com::CreateObject(CLSID_HostSimpleLineSymbol, &line)) ||
      FAILED(com::CreateObject(CLSID_HostToolColor, &color)))
    return nullptr;
  // Red is the lowest byte here and blue the highest, so this is blue.
  color->put_Value(0xFF0000);
  line->put_Color(color);
  line->put_Width(2);
  const auto symbol = line.As<IHostSymbol>();
  symbol->put_RasterOperation(hostRasterNotXor);
  return symbol;
}

Ref<IHostPoint> PlaceOnMap(IHostScreenDisplay* display, int32_t x, int32_t y) {
  Ref<IHostDisplayTransformation> view;
  Ref<IHostPoint> place;
  if (display && SUCCEEDED(display->get_DisplayTransformation(view.Out())) && view)
    view->ToMapPoint(x, y, place.Out());
  return place;
}

}  // namespace common

/*
 * Runs one draw phase over the layers and leaves out those that are hidden, out of their scale
 * range or without that phase. The selection phase ends with an extra round that has no layer.
 */
#include "map/map/layer_drawing.h"

#include "map/core/stale_area.h"

namespace map {

bool IsShownAt(IHostLayer* layer, double scale) {
  VARIANT_BOOL visible = VARIANT_FALSE;
  double minimum = 0, maximum = 0;
  layer->get_Visible(&visible);
  layer->get_MinimumScale(&minimum);
  layer->get_MaximumScale(&maximum);
  return visible && IsInScaleRange(scale, minimum, maximum);
}

bool LayerDrawing::Run(HostDrawPhase phase) const {
  const double scale = display.View().View().Scale();
  const auto draw = [&](int index, IHostLayer* layer) {
    if (FAILED(start())) return;
    if (layer) layer->Draw(phase, &display, tracker);
    drawn(index, phase);
    display.FinishDrawing();
  };
  // The index is tested before it is lowered, so the unsigned count can't run below zero: three
  // layers give 2, 1, 0, and an empty list ends at once.
  for (std::size_t i = layers.size(); i-- > 0;) {
    int32_t phases = 0;
    if (!IsShownAt(layers[i], scale) || FAILED(layers[i]->get_SupportedDrawPhases(&phases)) ||
        !(phases & phase)) {
      continue;
    }
    draw(static_cast<int>(i), layers[i]);
    if (!goesOn()) return false;
  }
  if (phase == hostDrawSelection) draw(-1, nullptr);
  return goesOn();
}

}  // namespace map

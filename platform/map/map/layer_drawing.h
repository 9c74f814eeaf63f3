// Draws the layers of a map, from the last to the first, so that the top of the contents lies on top.
#pragma once

#include <functional>
#include <vector>

#include "idl/host_layers.h"
#include "map/display/display.h"

namespace map {

struct LayerDrawing {
  std::vector<com::Ref<IHostLayer>> layers;
  Display& display;
  IHostCancelTracker* tracker;
  // Opens the display for what is drawn next.
  std::function<HRESULT()> start;
  // A layer was drawn and the display is still open; index -1: after all layers, for highlights.
  std::function<void(int index, HostDrawPhase phase)> drawn;
  // False: stop. Layers that were stopped report success, so their results say nothing.
  std::function<bool()> goesOn;

  // Those that are visible at this scale and draw in this phase; false when it was stopped.
  bool Run(HostDrawPhase phase) const;
};

bool IsShownAt(IHostLayer* layer, double scale);

}  // namespace map

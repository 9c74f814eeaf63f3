#pragma once

#include "idl/host_symbols.h"

namespace common {

// A figure that lies over the map for a moment: drawn so that drawing it again restores what was there. A map
// that is shown anew wipes it; nothing has to be removed then.
class MapFigure {
 public:
  bool Shown(IHostScreenDisplay* display) const { return shown_ && count_ == PictureCount(display); }

  // Draws the figure, or removes it where it is shown. `draw` gets the display.
  template <class Draw>
  void Toggle(IHostScreenDisplay* display, IHostSymbol* symbol, Draw draw) {
    if (!display || FAILED(display->StartDrawing(0, kHostNoCache))) return;
    const bool removes = Shown(display);
    display->SetSymbol(symbol);
    draw(display);
    display->FinishDrawing();
    shown_ = !removes;
    count_ = PictureCount(display);
  }
  template <class Draw>
  void Erase(IHostScreenDisplay* display, IHostSymbol* symbol, Draw draw) {
    if (Shown(display)) Toggle(display, symbol, draw);
  }

 private:
  static int32_t PictureCount(IHostScreenDisplay* display) {
    int32_t count = -1;
    if (display) display->get_PictureCount(&count);
    return count;
  }
  bool shown_ = false;
  int32_t count_ = -1;
};

}  // namespace common

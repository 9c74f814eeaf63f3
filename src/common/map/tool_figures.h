#pragma once

#include <vector>

#include "com/ref.h"
#include "common/map/map_figure.h"
#include "idl/host_editor.h"
#include "idl/host_symbols.h"

namespace common {

// What a tool shows while it waits for the next click: the editor's snap marker at the pointer's place, and a
// line to there from the last click. On the map, and in a conflict window at the same time.
class ToolFigures {
 public:
  // Without an editor there is no marker. `band` draws the line; null: a thin one does.
  explicit ToolFigures(IHostEditor* editor, com::Ref<IHostSymbol> band = nullptr);
  ~ToolFigures() { Erase(); }
  ToolFigures(const ToolFigures&) = delete;
  ToolFigures& operator=(const ToolFigures&) = delete;

  HRESULT Add(IHostScreenDisplay* display);
  void Remove(IHostScreenDisplay* display);  // its window has closed: nothing is drawn any more
  void MoveTo(IHostPoint* place);
  void StartLine(IHostPoint* place);
  void StopLine();
  void Redraw();  // a window was shown anew
  void Erase();   // marker and line

 private:
  struct Pane {
    com::Ref<IHostScreenDisplay> display;
    com::Ref<IHostFeedback> line;
    MapFigure marker;
  };
  void Mark(Pane* pane);
  void Unmark(Pane* pane);

  com::Ref<IHostSymbol> symbol_, band_;
  com::Ref<IHostPoint> place_;  // null: nothing is shown
  std::vector<Pane> panes_;
};

// The line that follows the pointer over survey data: blue, and broad enough to be seen on a full map.
com::Ref<IHostSymbol> NewBandSymbol();

// Where on the map a pixel of the display lies; null: nowhere, it shows no map.
com::Ref<IHostPoint> PlaceOnMap(IHostScreenDisplay* display, int32_t x, int32_t y);

}  // namespace common

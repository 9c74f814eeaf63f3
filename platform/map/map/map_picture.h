// The picture of a map as it stands, and what of it is out of date.
//
// Two pictures: the layers, and a copy of them with the highlighted objects on top, which is what the window
// shows. So a new selection draws only the highlights again.
#pragma once

#include <memory>

#include "map/core/stale_area.h"
#include "ui/drawing/canvas.h"

namespace map {

class MapPicture {
 public:
  // Makes the pictures fit a view: what was drawn is shifted, or stretched until it is drawn anew.
  void Follow(const ViewTransform& view);

  void MarkStale(const ui::Rect& area);
  void MarkAllStale() { MarkStale(view_.Frame()); }
  void MarkHighlightsStale(const ui::Rect& area);
  bool IsStale() const { return !stale_.Empty() || !staleHighlights_.Empty(); }
  const ui::Region& Stale() const { return stale_; }
  const ui::Region& StaleHighlights() const { return staleHighlights_; }

  // The two steps of drawing a piece anew: erase the layers' picture, copy it below the highlights. Each
  // piece counts as sound when it is finished.
  ui::HDC StartLayers(const ui::Rect& piece);
  void FinishLayers(const ui::Rect& piece) { stale_.Subtract(piece); }
  ui::HDC StartHighlights(const ui::Rect& piece);
  void FinishHighlights(const ui::Rect& piece) { staleHighlights_.Subtract(piece); }

  bool IsEmpty() const { return !highlighted_; }
  ui::HDC Layers() const { return *layers_; }
  ui::HDC Shown() const { return *highlighted_; }
  const ui::Rect& Frame() const { return view_.Frame(); }

 private:
  ViewTransform view_;
  std::unique_ptr<ui::OffScreen> layers_, highlighted_;
  ui::Region stale_, staleHighlights_;
};

}  // namespace map

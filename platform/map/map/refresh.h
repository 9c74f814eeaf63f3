// Keeps the picture of a map up to date without ever keeping the user waiting.
//
// What is stale is drawn when the messages that wait have been handled: piece by piece, in bands when drawing
// takes long. A button, a key or the wheel stops it; what is finished stays, the rest is drawn after the
// input was handled. The picture so far is shown five times a second.
//
// Pieces join without a seam because each draws what reaches into it: the display notes how far anything was
// drawn beyond its geometry, and searches so much wider. When that distance grows, what was drawn with the
// smaller one is stale again.
#pragma once

#include <optional>

#include "map/display/cancel_tracker.h"
#include "map/map/layer_drawing.h"
#include "map/map/map_picture.h"

namespace map {

class Refresh {
 public:
  // What the map tells and hears.
  struct Owner {
    virtual ~Owner() = default;
    virtual std::vector<com::Ref<IHostLayer>> LayersToDraw() = 0;
    virtual uint32_t LayerChanges() = 0;  // moves when layers come and go: the drawing stops then
    virtual void LayerDrawn(int index, IHostDisplay* display, HostDrawPhase phase) = 0;
    virtual void PictureChanged() = 0;  // something new to see, or to draw
    virtual void ShowNow() = 0;         // in the middle of a drawing
  };

  explicit Refresh(Owner* owner);

  // Everywhere without an area. `phases`: HostDrawPhase flags.
  void MarkStale(int32_t phases, const std::optional<ui::Rect>& area = {});
  // Makes the picture follow the view; call it before the picture is shown.
  MapPicture& Picture(Transformation& view);
  // Draws what is stale, until it is done or input waits. True: all is sound.
  bool Draw(Transformation& view);
  int Reach() const { return display_->Reach(); }

 private:
  class Tracker;
  bool DrawPiece(const ui::Rect& piece, IHostCancelTracker* tracker, const std::function<bool()>& goesOn);
  bool DrawHighlights(const ui::Rect& piece, IHostCancelTracker* tracker,
                      const std::function<bool()>& goesOn);
  LayerDrawing Layers(ui::HDC picture, const ui::Rect& piece, IHostCancelTracker* tracker,
                      const std::function<bool()>& goesOn);

  Owner* owner_;
  com::Ref<Display> display_;  // so that the window's own stays free for figures
  MapPicture picture_;
  bool drawing_ = false;
  double fullSeconds_ = 1;  // that drawing the whole frame takes; a guess at first
  int bands_ = kFewBands;  // when that is long; more each time that input stops a drawing, so that it gets on
  static constexpr int kFewBands = 4, kManyBands = 16;
};

}  // namespace map

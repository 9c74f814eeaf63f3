// What a conflict window steps through: places on the map where something doesn't fit, found by a search that
// is over. They are settled with tools, on the map or in the window, and leave the list one by one.
#pragma once

#include "com/ref.h"
#include "idl/host_geometry.h"

namespace common {

enum class ConflictZoom : int32_t { kPercent = 0, kFixedScale = 1, kRelative = 2 };

// How near the window shows a conflict.
struct ConflictZoomSettings {
  ConflictZoom option = ConflictZoom::kRelative;
  int32_t percent = 200;       // of the magnification that the map has
  int32_t fixedScale = 1000;   // 1 : ...
  double relativeScale = 1.5;  // half the window's size, in radii of the circle
};

// Of the window, for tools that work in it. Places are pixels of its map.
struct ConflictWindowEvent {
  enum Kind { kCreated, kDestroyed, kRefreshed, kMouseMove, kMouseDown, kMouseUp, kKeyDown, kKeyUp } kind;
  int32_t what = 0;  // button or key
  int32_t x = 0, y = 0;
};

struct ConflictList {
  virtual int Count() = 0;
  // Asked before a conflict is shown again. False: it is none any more, and may have left the list just now.
  virtual bool Remains(int /*index*/) { return true; }
  virtual bool Resolve(int index) = 0;                // takes it off the list
  virtual com::Ref<IHostPoint> Place(int index) = 0;  // in the reference of the map
  virtual double Radius(IHostPoint* place) = 0;       // of the circle around it, in map units
  virtual ConflictZoomSettings Zoom() = 0;
  virtual IUnknown* Settings() = 0;  // what the page for the zoom edits
  virtual void Tell(const ConflictWindowEvent& event) = 0;

 protected:
  ~ConflictList() = default;
};

// Hands an event on to the listeners of an extension. `Events` is its interface, `fire` calls a member of it.
template <class Events, class Fire>
void FireConflictEvent(const ConflictWindowEvent& event, Fire fire) {
  switch (event.kind) {
    case ConflictWindowEvent::kCreated:
      return fire(&Events::OnWindowCreated);
    case ConflictWindowEvent::kDestroyed:
      return fire(&Events::OnWindowDestroyed);
    case ConflictWindowEvent::kRefreshed:
      return fire(&Events::OnWindowRefreshed);
    case ConflictWindowEvent::kMouseMove:
      return fire(&Events::OnMouseMove, event.what, 0, event.x, event.y);
    case ConflictWindowEvent::kMouseDown:
      return fire(&Events::OnMouseDown, event.what, 0, event.x, event.y);
    case ConflictWindowEvent::kMouseUp:
      return fire(&Events::OnMouseUp, event.what, 0, event.x, event.y);
    case ConflictWindowEvent::kKeyDown:
      return fire(&Events::OnKeyDown, event.what, 0);
    case ConflictWindowEvent::kKeyUp:
      return fire(&Events::OnKeyUp, event.what, 0);
  }
}

// The nearest conflict from `from` on that remains, in the given direction, else in the other; -1: none does.
int FindRemainingConflict(ConflictList* list, int from, bool backwards);

struct MapExtent {
  double width = 0, height = 0;
};
// What the window shows around a conflict. `asMap`: what it would show at the map's own scale. The fixed
// scale isn't decided here.
MapExtent ConflictExtent(const ConflictZoomSettings& zoom, const MapExtent& asMap, double radius);

}  // namespace common

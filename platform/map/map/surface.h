// What a map's window needs of the map.
#pragma once

#include "idl/types.h"

namespace map {

class Display;
class MapPicture;

struct IMapSurface : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{5E0A1C1B-6F4E-4E7C-8B8B-2E5A9E0F7C31}"_guid;
  struct Listener {
    virtual ~Listener() = default;
    virtual void PictureChanged() = 0;  // there is something new to show, or to draw
    virtual void ShowNow() = 0;         // in the middle of a drawing
  };
  virtual void SetListener(Listener* listener) = 0;  // null: none
  virtual Display& ScreenDisplay() = 0;
  virtual MapPicture& Picture() = 0;
  virtual void DrawStale() = 0;
};

}  // namespace map

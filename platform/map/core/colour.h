// Colours as hue, saturation and brightness, the way people choose them.
#pragma once

#include "map/export.h"
#include "ui/types.h"

namespace map {

struct HueColour {
  int hue = 0;         // degrees, 0 to 360: red, yellow, green, cyan, blue, magenta, red
  int saturation = 0;  // percent
  int brightness = 0;  // percent
  friend bool operator==(const HueColour&, const HueColour&) = default;
};

MAP_EXPORT ui::Color PackColour(const HueColour& colour);
MAP_EXPORT HueColour UnpackColour(ui::Color colour);

}  // namespace map

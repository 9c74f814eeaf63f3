/*
 * Converts between packed colours and hue, saturation and brightness. Both directions round to
 * whole numbers, so a colour may come back slightly changed.
 */
#include "map/core/colour.h"

#include <cmath>

namespace map {

ui::Color PackColour(const HueColour& colour) {
  const double saturation = std::clamp(colour.saturation, 0, 100) / 100.0;
  const double high = std::clamp(colour.brightness, 0, 100) / 100.0 * 255;
  const double low = high * (1 - saturation);
  // The double remainder brings negative hues into range: -30 becomes 330, sextant 5.5.
  const double sextant = ((colour.hue % 360 + 360) % 360) / 60.0;
  // Each primary is high within a sextant of its hue, low opposite to it, and runs straight between.
  const auto primary = [&](double at) {
    // The distance goes the shorter way round the circle. Hue 30 at full strength gives red 255,
    // green 128 and blue 0.
    const double away = std::min(std::abs(sextant - at), 6 - std::abs(sextant - at));
    return static_cast<int>(std::lround(low + (high - low) * std::clamp(2 - away, 0.0, 1.0)));
  };
  return ui::Rgb(primary(0), primary(2), primary(4));
}

HueColour UnpackColour(ui::Color colour) {
  const int red = ui::RedOf(colour), green = ui::GreenOf(colour), blue = ui::BlueOf(colour);
  const int high = std::max({red, green, blue}), spread = high - std::min({red, green, blue});
  HueColour result{.brightness = static_cast<int>(std::lround(high / 2.55))};
  // Greys have no hue; leaving here also avoids dividing by zero for black.
  if (!spread) return result;
  result.saturation = static_cast<int>(std::lround(100.0 * spread / high));
  const double sextant = high == red     ? static_cast<double>(green - blue) / spread
                         : high == green ? 2 + static_cast<double>(blue - red) / spread
                                         : 4 + static_cast<double>(red - green) / spread;
  result.hue = (static_cast<int>(std::lround(sextant * 60)) + 360) % 360;
  return result;
}

}  // namespace map

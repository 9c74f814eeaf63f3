// Straight lines and their directions on the map, as plain numbers.
#pragma once

#include <optional>
#include <utility>

namespace rubberband {

struct Place {
  double x = 0, y = 0;
  friend bool operator==(const Place&, const Place&) = default;
};

struct View {
  Place lower, upper;  // corners
};

// Radians clockwise from north, below pi: the line has no sense. Nothing for a line without length.
std::optional<double> DirectionOf(Place from, Place to);
// From the first line to the second, clockwise, below pi.
double AngleBetween(double first, double second);

// The line through both places, long enough to leave the view on both sides.
std::pair<Place, Place> AcrossView(Place from, Place to, const View& view);

}  // namespace rubberband

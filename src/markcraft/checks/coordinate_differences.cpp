/*
 * Compares two sets of coordinates axis by axis. Compare first brings the eastings onto the same
 * turn of the circle, then hands each axis to Subtract, which scales the difference to metres and
 * tests it against its limit.
 */
#include "markcraft/checks/coordinate_differences.h"

#include <cmath>

namespace markcraft {

namespace {

// In metres. A difference of 0.1000000000000014 against a limit of 0.1 still counts as within.
constexpr double kRounding = 1e-8;  // of projected and typed numbers

void Subtract(std::optional<double> a, std::optional<double> b, double metres, std::optional<double> limit,
              std::optional<double>* difference, bool* exceeds) {
  if (!a || !b) return;
  *difference = (*a - *b) * metres;
  *exceeds = limit && std::abs(**difference) > *limit + kRounding;
}

}  // namespace

Difference Compare(const common::CoordinateValues& reference, const common::CoordinateValues& other,
                   const MetresPerUnit& units, const DifferenceLimits& limits) {
  Difference difference;
  std::optional<double> easting = other.easting;
  // Across the date line the short way round counts. With a turn of 360, 179.9999 and -179.9999
  // are -359.9998 apart; the remainder is 0.0002, so the other easting becomes 180.0001. A turn of
  // 0 leaves eastings alone, as projected ones need.
  if (reference.easting && easting && units.turn > 0 &&
      std::abs(*easting - *reference.easting) > units.turn / 2)
    *easting = *reference.easting + std::remainder(*easting - *reference.easting, units.turn);
  Subtract(reference.easting, easting, units.east, limits.horizontal, &difference.east,
           &difference.eastExceeds);
  Subtract(reference.northing, other.northing, units.north, limits.horizontal, &difference.north,
           &difference.northExceeds);
  Subtract(reference.height, other.height, units.up, limits.vertical, &difference.up, &difference.upExceeds);
  return difference;
}

}  // namespace markcraft

// Ellipsoids, earth-centred coordinates and angle splitting. Angles are radians, lengths metres.
#pragma once

#include <cstdint>
#include <span>
#include <string>

#define GEODESY_EXPORT __attribute__((visibility("default")))

namespace geodesy {

inline constexpr double kPi = 3.14159265358979323846;
inline constexpr double kEarthRadius = 6371000.0;  // mean radius, for curvature and refraction

struct Geographic {
  double lat = 0, lon = 0, h = 0;
};

struct Xyz {
  double x = 0, y = 0, z = 0;
};

struct PlanePoint {
  double x = 0, y = 0;  // x east, y north
};

// The reference ellipsoids have fixed type numbers: 0 is one of the user's, 1 to 19 national ones, then
// these.
inline constexpr int kWgs72 = 20;
inline constexpr int kWgs84 = 21;

class GEODESY_EXPORT Ellipsoid {
 public:
  // An unknown type, or a type 0 whose size or flattening makes no ellipsoid, gives WGS 84.
  Ellipsoid() : Ellipsoid(kWgs84) {}
  explicit Ellipsoid(int type, double semiMajor = 0, double inverseFlattening = 0);

  int Type() const { return type_; }
  double SemiMajor() const { return a_; }
  double E2() const { return e2_; }  // squared first eccentricity

  double PrimeVerticalRadius(double lat) const;
  double MeridianRadius(double lat) const;

  Xyz ToXyz(const Geographic& point) const;
  // Exact to a nanometre from the deep interior to satellites, poles included. On the axis the longitude is
  // 0.
  Geographic ToGeographic(const Xyz& point) const;

 private:
  int type_;
  double a_, e2_;
};

// Oblique stereographic projection through the conformal sphere (double projection), without false origin and
// with scale 1 at its centre: conformal, distances near the centre true to 1e-8 within 1 km.
class GEODESY_EXPORT Stereographic {
 public:
  Stereographic(const Ellipsoid& ellipsoid, double lat0, double lon0);

  PlanePoint ToPlane(double lat, double lon) const;
  Geographic FromPlane(const PlanePoint& point) const;

 private:
  double e_, n_, c_, lat0Sphere_, lon0_, diameter_;
};

// Sense of rotation of a closed figure: -1 counter-clockwise, else 1.
GEODESY_EXPORT int Turn(std::span<const PlanePoint> figure);

struct Dms {
  bool negative = false;
  int degrees = 0, minutes = 0;
  double seconds = 0;
};
// Splits an angle after rounding it to the decimals of a second that will be printed, so that 60.0 never
// shows.
GEODESY_EXPORT Dms RadToDms(double angle, int secondDecimals);

inline constexpr double RadToGon(double angle) { return angle * (200 / kPi); }
inline constexpr double RadToDeg(double angle) { return angle * (180 / kPi); }

}  // namespace geodesy

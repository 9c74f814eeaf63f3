// The geometry of a row: two stations on the ellipsoid and the line between them.
#pragma once

#include "netfit/algebra/dense.h"
#include "netfit/state.h"

namespace netfit {

// Brings `geometry` of the active stations to the current values of their unknowns.
void UpdateGeometry(Run& run);

inline Matrix3 HorizonOf(const StationGeometry& s) { return Horizon(s.sinLat, s.cosLat, s.sinLon, s.cosLon); }

// A line from a station to another as an observer at the first one sees it.
struct Line {
  const StationGeometry* from = nullptr;
  const StationGeometry* to = nullptr;
  double fromHeight = 0, toHeight = 0;  // of instrument and target
  Vector3 vector{};                     // north, east, up at the instrument
  double distance = 1;                  // never 0
  double horizontal = 1;                // part of it in the horizon, never 0
  double level = 1;                     // distance to the target if it stood at the instrument's height
  double Azimuth() const;               // 0 to 2 pi
  double ZenithAngle() const;           // 0 to pi
  double SinAzimuth() const { return vector[1] / horizontal; }
  double CosAzimuth() const { return vector[0] / horizontal; }
};

// Without a height unknown at either end the target is taken at the instrument's height.
Line LineBetween(const Run& run, uint32_t from, uint32_t to, double instrumentHeight, double targetHeight);
Line LineOf(const Run& run, const Observation& record);
Line LineAtHeight(const Run& run, uint32_t from, uint32_t to, double height);  // both ends

double Turned(double angle);   // into 0 to 2 pi
double Wrapped(double angle);  // a difference of angles into -pi to pi

}  // namespace netfit

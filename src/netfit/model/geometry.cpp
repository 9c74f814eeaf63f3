/*
 * Turns the current unknowns into station geometry on the ellipsoid and into lines between
 * stations. UpdateGeometry has to run first, and again after the unknowns have changed, because
 * the line functions read the stored geometry and not the unknowns. LineBetween, LineOf and
 * LineAtHeight differ only in the stations and heights they choose; Connect then computes the
 * line. A Line points into the run's geometry, so it must not be used after that has been resized.
 */
#include "netfit/model/geometry.h"

#include <algorithm>
#include <cmath>

namespace netfit {

using geodesy::kPi;

void UpdateGeometry(Run& run) {
  run.geometry.resize(run.stations.size());
  for (uint32_t s : run.active) {
    const Station& station = run.stations[s];
    StationGeometry g;
    // Find gives 0 for a coordinate that isn't an unknown, and the station's own value is used
    // then. The numbers stay in the geometry, so later code can ask whether a coordinate is free.
    g.latitude = run.unknowns.Find(s, UnknownKind::Latitude);
    g.longitude = run.unknowns.Find(s, UnknownKind::Longitude);
    g.height = run.unknowns.Find(s, UnknownKind::Height);
    g.lat = g.latitude ? run.unknowns[g.latitude].value : station.lat;
    g.lon = g.longitude ? run.unknowns[g.longitude].value : station.lon;
    g.h = g.height ? run.unknowns[g.height].value : station.h;
    g.sinLat = std::sin(g.lat);
    g.cosLat = std::cos(g.lat);
    g.sinLon = std::sin(g.lon);
    g.cosLon = std::cos(g.lon);
    g.n = run.ellipsoid.PrimeVerticalRadius(g.lat);
    g.m = run.ellipsoid.MeridianRadius(g.lat);
    run.geometry[s] = g;
  }
}

namespace {

// With the sines and cosines at hand.
Vector3 Position(const Run& run, const StationGeometry& s, double height) {
  const double p = (s.n + height) * s.cosLat;
  return {p * s.cosLon, p * s.sinLon, ((1 - run.ellipsoid.E2()) * s.n + height) * s.sinLat};
}

Line Connect(const Run& run, const StationGeometry& from, const StationGeometry& to, double fromHeight,
             double toHeight) {
  Line line;
  line.from = &from;
  line.to = &to;
  line.fromHeight = fromHeight;
  line.toHeight = toHeight;
  const Vector3 a = Position(run, from, fromHeight), b = Position(run, to, toHeight);
  line.vector = Rotate(HorizonOf(from), {b[0] - a[0], b[1] - a[1], b[2] - a[2]});
  const auto& [north, east, up] = line.vector;
  // Stations that coincide would give 0 here, and later divisions by these lengths need something
  // positive.
  line.distance = std::max(std::sqrt(north * north + east * east + up * up), 1e-32);
  line.horizontal = std::max(std::hypot(north, east), 1e-32);
  line.level = line.distance;
  if (toHeight != fromHeight) {
    // The target moved to the instrument's height. With equal heights this is the distance itself.
    const Vector3 c = Position(run, to, fromHeight);
    line.level = std::max(std::hypot(c[0] - a[0], c[1] - a[1], c[2] - a[2]), 1e-32);
  }
  return line;
}

}  // namespace

double Line::Azimuth() const {
  // atan2 gives -pi to pi: north 0 and east -1 give -pi/2, returned as 3 pi/2.
  const double azimuth = std::atan2(vector[1], vector[0]);
  return azimuth < 0 ? azimuth + 2 * kPi : azimuth;
}

double Line::ZenithAngle() const { return std::atan2(horizontal, vector[2]); }

Line LineBetween(const Run& run, uint32_t from, uint32_t to, double instrumentHeight, double targetHeight) {
  // A `to` of 0 means no second station; the line then ends where it starts.
  const StationGeometry &a = run.geometry[from], &b = run.geometry[to ? to : from];
  const double height = a.h + instrumentHeight;
  return Connect(run, a, b, height, a.height && b.height ? b.h + targetHeight : height);
}

Line LineOf(const Run& run, const Observation& record) {
  return LineBetween(run, record.from, record.to, record.instrumentHeight, record.targetHeight);
}

Line LineAtHeight(const Run& run, uint32_t from, uint32_t to, double height) {
  return Connect(run, run.geometry[from], run.geometry[to], height, height);
}

double Turned(double angle) {
  const double turned = std::fmod(angle, 2 * kPi);
  return turned < 0 ? turned + 2 * kPi : turned;
}

double Wrapped(double angle) {
  // A difference of 6.2 becomes about -0.083. Exactly -pi is returned as pi, so a half turn has
  // one form.
  const double wrapped = std::remainder(angle, 2 * kPi);
  return wrapped <= -kPi ? wrapped + 2 * kPi : wrapped;
}

}  // namespace netfit

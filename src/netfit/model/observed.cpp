/*
 * Computes for every row what the observation would read at the current coordinates, and how far
 * the reading is from that. TakeReading reduces the record's readings once; FillObserved can then
 * be repeated as the unknowns change, and uses the geometry stored in the run. Measured rows go
 * through FillMeasured, which builds the line between the stations and chooses the formula by the
 * row's kind, while relations and local coordinates are passed on. Rows for known coordinates,
 * parameters and constraints are handled in FillObserved itself.
 */
#include "netfit/model/observed.h"

#include <algorithm>
#include <cmath>

#include "netfit/model/geometry.h"
#include "netfit/model/relations.h"

namespace netfit {

using geodesy::kEarthRadius;

namespace {

// Unknowns that belong to the network and not to a station are kept under station 0. If the
// parameter isn't estimated, the given value stands in for it.
double ParameterOf(const Run& run, UnknownKind kind, uint16_t index, double given) {
  const uint32_t unknown = run.unknowns.Find(0, kind, index);
  return unknown ? run.unknowns[unknown].value : given;
}

// The observer's vertical, when it isn't that of the ellipsoid: the station's deflection and the tilt of the
// network.
struct Vertical {
  double north = 0, east = 0;
};
// The tilt of the network counts with or without a geoid; it is 0 when no rotations are estimated.
// Deflections are added only with a geoid, the estimated ones before those given with the station.
Vertical VerticalAt(const Run& run, uint32_t station) {
  Vertical v{ParameterOf(run, UnknownKind::Rotation, 1, 0), ParameterOf(run, UnknownKind::Rotation, 2, 0)};
  if (!run.settings.geoid) return v;
  const uint32_t north = run.unknowns.Find(station, UnknownKind::DeflectionNorth);
  const uint32_t east = run.unknowns.Find(station, UnknownKind::DeflectionEast);
  v.north += north ? run.unknowns[north].value : run.stations[station].deflectionNorth;
  v.east += east ? run.unknowns[east].value : run.stations[station].deflectionEast;
  return v;
}

Line TiltedLine(const Run& run, const Line& line, uint32_t station) {
  const Vertical vertical = VerticalAt(run, station);
  if (vertical.north == 0 && vertical.east == 0) return line;
  const StationGeometry& s = *line.from;
  // The eastward deflection is an angle on the sky, so it is divided by the cosine of the latitude
  // to become a difference of longitude. At 60 degrees latitude it counts double.
  const double lat = s.lat + vertical.north, lon = s.lon + vertical.east / s.cosLat;
  // The line goes back to earth axes and from there into the horizon of the shifted vertical.
  // Turning changes directions but no lengths, so only the horizontal part has to be computed
  // again.
  const Vector3 earth = Rotate(Transpose(HorizonOf(s)), line.vector);
  Line tilted = line;
  tilted.vector = Rotate(Horizon(std::sin(lat), std::cos(lat), std::sin(lon), std::cos(lon)), earth);
  tilted.horizontal = std::max(std::hypot(tilted.vector[0], tilted.vector[1]), 1e-32);
  return tilted;
}

// Refraction and curvature. A slope distance D at the zenith angle z was observed as D sin z; the target
// stands higher than the instrument, where its vertical has moved away, and the ray is bent.
double ComputedDistance(const Run& run, const Row& row, const Observation& record, const Line& line) {
  // The scale divides the true length: with a factor of 1.0001, a line of 1000 m is expected to
  // read about 999.9 m.
  const double scale = ScaleOf(run, row.group);
  if (row.reduction == DistanceUse::Spatial) return line.distance / scale;
  if (row.reduction == DistanceUse::Horizontal || run.settings.design) return line.level / scale;
  // Here value[1] is the slope distance, and set[2] chooses the refraction of the zenith angle
  // that belongs to it. A design run has left above, so the readings are needed only from here on.
  const double slope = record.value[1], k = run.settings.refraction[record.set[2]];
  return std::cos((1 - k) * line.distance / (2 * kEarthRadius)) * line.level / scale +
         RiseOf(run, record, slope) * std::sin((2 * line.level - k * slope) / (2 * kEarthRadius));
}

// Height difference that a distance and a zenith angle show: the true one less curvature and refraction.
double ComputedTrigHeight(const Run& run, const Row& row, const Observation& record, const Line& line) {
  // In a design run the lengths come from the coordinates, otherwise from the readings.
  const bool design = run.settings.design;
  const double slope = design ? line.distance : record.value[1];
  // The absolute value keeps the length positive for a second face reading, whose zenith angle
  // lies beyond pi.
  const double horizontal = design ? line.level : slope * std::fabs(std::sin(record.value[2]));
  const double angle = (horizontal - run.settings.refraction[row.group] * slope) / (2 * kEarthRadius);
  return std::cos(angle) * (line.toHeight - line.fromHeight) / run.settings.scale[record.set[1]] -
         std::sin(angle) * horizontal;
}

geodesy::Xyz TransformGps(const Run& run, const geodesy::Xyz& p, bool shift) {
  // Parameter 1 stands for the whole set, as they are added together from 1 upwards. Without them
  // the vector is already in the system of the network.
  if (!run.unknowns.Find(0, UnknownKind::GpsParameter, 1)) return p;
  auto parameter = [&](uint16_t i) { return ParameterOf(run, UnknownKind::GpsParameter, i, 0); };
  // Rotations are taken as small angles, so the matrix is linear in them. The scale multiplies
  // here, unlike the scale of distances. Shifts that aren't unknowns count as 0.
  const double rx = parameter(1), ry = parameter(2), rz = parameter(3), scale = parameter(4);
  return {scale * (p.x + rz * p.y - ry * p.z) + (shift ? parameter(5) : 0),
          scale * (p.y - rz * p.x + rx * p.z) + (shift ? parameter(6) : 0),
          scale * (p.z + ry * p.x - rx * p.y) + (shift ? parameter(7) : 0)};
}

double ComputedGps(const Run& run, const Row& row, const Line& line) {
  geodesy::Xyz p = run.ellipsoid.ToXyz({line.from->lat, line.from->lon, line.fromHeight});
  if (row.kind == Kind::Baseline) {
    const geodesy::Xyz q = run.ellipsoid.ToXyz({line.to->lat, line.to->lon, line.toHeight});
    // A shift of the whole system cancels in the difference of two positions, so it is applied to
    // coordinates only.
    p = {q.x - p.x, q.y - p.y, q.z - p.z};
  }
  p = TransformGps(run, p, row.kind == Kind::GpsCoordinate);
  return row.group == 0 ? p.x : row.group == 1 ? p.y : p.z;
}

void FillMeasured(const Run& run, Row& row) {
  const Observation& record = run.observations[row.record];
  if (row.kind == Kind::Relation) return FillRelation(run, row);
  if (row.kind == Kind::LocalCoordinate) return FillLocalCoordinate(run, row);
  const Line line = LineOf(run, record);
  double observed = row.observed;
  switch (row.kind) {
    case Kind::Direction: {
      const uint32_t orientation = run.unknowns.Find(record.from, UnknownKind::Orientation, row.group);
      // Orientation plus reading gives the azimuth, so the expected reading is the azimuth less
      // the orientation of the set.
      row.computed = Turned(TiltedLine(run, line, record.from).Azimuth() - run.unknowns[orientation].value);
      // Without wrapping, a reading of 0.001 against a computed 6.283 would miss by nearly a full
      // turn; wrapped, the residual is about 0.0012.
      row.residual = Wrapped(observed - row.computed);
      return;
    }
    case Kind::Azimuth:
      row.computed =
          Turned(TiltedLine(run, line, record.from).Azimuth() +
                 ParameterOf(run, UnknownKind::AzimuthOffset, row.group, run.settings.azOffset[row.group]));
      row.residual = Wrapped(observed - row.computed);
      return;
    case Kind::Distance:
      row.computed = ComputedDistance(run, row, record, line);
      // Divided by the computed length: 0.01 m on 1000 m gives 0.00001, in line with the relative
      // coefficients of distances.
      row.residual = (observed - row.computed) / std::max(row.computed, 1e-32);
      return;
    case Kind::ZenithAngle:
      // The bent ray arrives from higher up than the straight line, so refraction makes the
      // expected zenith angle smaller.
      row.computed = TiltedLine(run, line, record.from).ZenithAngle() -
                     RefractionOf(run, row.group) * line.distance / (2 * kEarthRadius);
      if (observed > geodesy::kPi) observed = 2 * geodesy::kPi - observed;  // second face
      break;
    case Kind::HeightDifference: {
      const double north = ParameterOf(run, UnknownKind::Rotation, 1, 0);
      const double east = ParameterOf(run, UnknownKind::Rotation, 2, 0);
      // The tilt is projected on the azimuth of the line: a line due east feels only the eastern
      // component. Its sine times the level distance is the height that the tilt adds.
      row.computed = line.toHeight - line.fromHeight +
                     line.level * std::sin(north * line.CosAzimuth() + east * line.SinAzimuth());
      break;
    }
    case Kind::TrigHeight:
      row.computed = ComputedTrigHeight(run, row, record, line);
      break;
    default:
      row.computed = ComputedGps(run, row, line);
      break;
  }
  row.residual = observed - row.computed;
}

}  // namespace

double RiseOf(const Run& run, const Observation& record, double slopeDistance) {
  // The first part is the rise over the instrument's horizon, the second the curvature less
  // refraction. A horizontal sight of 1000 m with a coefficient of 0.13 rises by 0.87 * 1000 *
  // 1000 / (2 R).
  const double zenith = record.value[2], horizontal = slopeDistance * std::sin(zenith);
  return slopeDistance * std::cos(zenith) +
         (1 - run.settings.refraction[record.set[2]]) * horizontal * horizontal / (2 * kEarthRadius);
}

double RefractionOf(const Run& run, uint16_t set) {
  return ParameterOf(run, UnknownKind::Refraction, set, run.settings.refraction[set]);
}

double ScaleOf(const Run& run, uint16_t set) {
  return ParameterOf(run, UnknownKind::Scale, set, run.settings.scale[set]);
}

void TakeReading(const Run& run, Row& row) {
  const Observation& record = run.observations[row.record];
  // Levelled differences refer to the geoid, heights in the model to the ellipsoid. Adding the
  // difference of the geoid heights brings the reading to the ellipsoid.
  const double geoid =
      run.settings.geoid ? run.stations[record.to].geoidHeight - run.stations[record.from].geoidHeight : 0;
  // Set before the return below, since the correlation of baseline components matters in a design
  // run too.
  row.correlated = row.kind == Kind::Baseline &&
                   (record.sd[2] != 0 || record.sd[3] != 0 || record.sd[4] != 0 || record.sd[5] != 0);
  if (run.settings.design) return;
  // Elements count from 1, the values of the record from 0.
  row.observed = record.value[row.element - 1];
  if (row.reduction == DistanceUse::Reduced) row.observed *= std::fabs(std::sin(record.value[2]));
  if (row.kind == Kind::HeightDifference) row.observed += geoid;
  if (row.kind == Kind::TrigHeight) row.observed = std::cos(record.value[2]) * record.value[1] + geoid;
  if (row.kind == Kind::LocalCoordinate && row.group == 2 && run.settings.geoid)
    row.observed += run.stations[record.from].geoidHeight;
}

void FillObserved(Run& run) {
  for (uint32_t r = 1; r <= run.Rows(); ++r) {
    Row& row = run.rows[r];
    if (IsMeasured(row.kind)) {
      FillMeasured(run, row);
      continue;
    }
    // Latitudes and longitudes are compared in radians, but the design matrix works in metres. The
    // unit is the length of one radian at the station, along the meridian or along the parallel.
    double unit = 1;
    switch (row.kind) {
      case Kind::KnownLatitude: {
        const StationGeometry& s = run.geometry[run.known[row.record].station];
        row.computed = s.lat;
        unit = s.m + s.h;
        break;
      }
      case Kind::KnownLongitude: {
        const StationGeometry& s = run.geometry[run.known[row.record].station];
        row.computed = s.lon;
        unit = (s.n + s.h) * s.cosLat;
        break;
      }
      case Kind::KnownHeight:
        row.computed = run.geometry[run.known[row.record].station].h;
        break;
      case Kind::GpsParameter:
        // For this kind `record` is the number of the parameter, not of an observation.
        row.computed = ParameterOf(run, UnknownKind::GpsParameter, static_cast<uint16_t>(row.record), 0);
        break;
      default:  // a constraint is met when nothing moves
        row.computed = row.observed;
        break;
    }
    row.residual = (row.observed - row.computed) * unit;
  }
}

}  // namespace netfit

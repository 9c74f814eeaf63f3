/*
 * Carries points from one datum to another in three steps: longitudes are first counted from
 * Greenwich, then the chosen method moves the points, and at last longitudes are counted from the
 * target's meridian and wrapped. The methods in between work on Greenwich longitudes in radians.
 * Those with entered parameters go through geocentric coordinates or Molodensky's formulas, the
 * others hand a list of grid names to ShiftByGrids or change nothing but the meridian.
 */
#include "geometry/core/datum_shift.h"

#include <array>

namespace geometry {

namespace {

// The members are initialised in the order they are declared, and `f` needs `a` and `b`, `e2`
// needs `f`, so that order must stay. A sphere gives 0 for both `f` and `e2`.
struct Spheroid {
  explicit Spheroid(const Crs& crs) : a(crs.semiMajor), b(crs.semiMinor), f((a - b) / a), e2(f * (2 - f)) {}
  double a, b, f, e2;
};

using Vec3 = std::array<double, 3>;

Vec3 ToGeocentric(const Spheroid& s, const Vertex& point) {
  // `n` is the radius of curvature across the meridian: the semi-major axis at the equator, longer
  // towards the poles.
  const double sine = std::sin(point.y), n = s.a / std::sqrt(1 - s.e2 * sine * sine);
  const double across = (n + point.z) * std::cos(point.y);
  return {across * std::cos(point.x), across * std::sin(point.x), (n * (1 - s.e2) + point.z) * sine};
}

// Bowring's formula, used twice: errors below a nanometre near the earth.
Vertex ToGeodetic(const Spheroid& s, const Vec3& at) {
  const double across = std::hypot(at[0], at[1]), second = s.e2 / (1 - s.e2);
  // Starts from the reduced latitude that would be exact at height zero; the second round starts
  // from the better one that the first has found.
  double reduced = std::atan2(at[2] * s.a, across * s.b), latitude = 0;
  for (int i = 0; i < 2; ++i) {
    latitude = std::atan2(at[2] + second * s.b * std::pow(std::sin(reduced), 3),
                          across - s.e2 * s.a * std::pow(std::cos(reduced), 3));
    reduced = std::atan2(s.b * std::sin(latitude), s.a * std::cos(latitude));
  }
  const double sine = std::sin(latitude);
  Vertex point;
  point.x = std::atan2(at[1], at[0]);
  point.y = latitude;
  // This form of the height doesn't divide by the cosine of the latitude, so it holds at the poles
  // too, where `across` is 0.
  point.z = across * std::cos(latitude) + at[2] * sine - s.a * std::sqrt(1 - s.e2 * sine * sine);
  return point;
}

// Cramer's rule, with `m` given by rows. A determinant of 0 gives values that aren't finite, which
// Apply turns into false.
Vec3 Solve(const std::array<Vec3, 3>& m, const Vec3& v) {
  auto cross = [](const Vec3& a, const Vec3& b) {
    return Vec3{a[1] * b[2] - a[2] * b[1], a[2] * b[0] - a[0] * b[2], a[0] * b[1] - a[1] * b[0]};
  };
  const Vec3 bc = cross(m[1], m[2]), ca = cross(m[2], m[0]), ab = cross(m[0], m[1]);
  const double determinant = m[0][0] * bc[0] + m[0][1] * bc[1] + m[0][2] * bc[2];
  Vec3 solution;
  for (int i = 0; i < 3; ++i) solution[i] = (bc[i] * v[0] + ca[i] * v[1] + ab[i] * v[2]) / determinant;
  return solution;
}

Vertex Geocentric(const DatumShift& shift, bool forward, const Spheroid& from, const Spheroid& to,
                  const Vertex& point) {
  // A scale of 5 makes `k` 1.000005. The two rotation conventions differ only in the sign of the
  // angles. kGeocentric takes this path as well, so it is a plain translation only while rotations
  // and scale are 0.
  const double k = 1 + shift.scale * 1e-6, sense = shift.method == ShiftMethod::kCoordinateFrame ? -1 : 1;
  const double rx = k * sense * shift.rx, ry = k * sense * shift.ry, rz = k * sense * shift.rz;
  const std::array<Vec3, 3> m{Vec3{k, -rz, ry}, Vec3{rz, k, -rx}, Vec3{-ry, rx, k}};
  const Vec3 move{shift.dx, shift.dy, shift.dz};
  Vec3 at = ToGeocentric(from, point);
  if (forward) {
    const Vec3 before = at;
    for (int i = 0; i < 3; ++i) {
      at[i] = m[i][0] * before[0] + m[i][1] * before[1] + m[i][2] * before[2] + move[i];
    }
  } else {
    // Undoes the forward steps in reverse order, and solves with the same matrix instead of
    // negating the angles, which would only come close.
    for (int i = 0; i < 3; ++i) at[i] -= move[i];
    at = Solve(m, at);
  }
  return ToGeodetic(to, at);
}

// `north`, `east` and `up` are the translation seen from the point; dividing by the radii of
// curvature turns metres into radians. The full formulas add the height to those radii, the
// abridged ones leave it out.
Vertex Molodensky(const DatumShift& shift, const Spheroid& from, const Spheroid& to, const Vertex& point) {
  const double sinLat = std::sin(point.y), cosLat = std::cos(point.y);
  const double sinLon = std::sin(point.x), cosLon = std::cos(point.x);
  const double w = 1 - from.e2 * sinLat * sinLat;
  const double n = from.a / std::sqrt(w), m = from.a * (1 - from.e2) / (w * std::sqrt(w));
  const double da = to.a - from.a, df = to.f - from.f;
  const double north = -shift.dx * sinLat * cosLon - shift.dy * sinLat * sinLon + shift.dz * cosLat;
  const double east = -shift.dx * sinLon + shift.dy * cosLon;
  const double up = shift.dx * cosLat * cosLon + shift.dy * cosLat * sinLon + shift.dz * sinLat;
  Vertex moved = point;
  if (shift.method == ShiftMethod::kAbridgedMolodensky) {
    const double flatter = from.a * df + from.f * da;
    moved.y += (north + flatter * 2 * sinLat * cosLat) / m;
    moved.x += east / (n * cosLat);
    moved.z += up + flatter * sinLat * sinLat - da;
  } else {
    const double ratio = from.b / from.a;
    moved.y += (north + (da * n * from.e2 / from.a + df * (m / ratio + n * ratio)) * sinLat * cosLat) /
               (m + point.z);
    moved.x += east / ((n + point.z) * cosLat);
    moved.z += up - da * from.a / n + df * ratio * n * sinLat * sinLat;
  }
  return moved;
}

// The point whose image is `point`.
Vertex MolodenskyBack(const DatumShift& shift, const Spheroid& from, const Spheroid& to,
                      const Vertex& point) {
  // The forward formulas run from `to` to `from` here, since the parameters describe that
  // direction. Each round moves the guess by what its image still misses; the shift hardly changes
  // over such small distances, so the rest shrinks quickly.
  Vertex origin = point;
  for (int i = 0; i < 8; ++i) {
    const Vertex image = Molodensky(shift, to, from, origin);
    origin.x += point.x - image.x;
    origin.y += point.y - image.y;
    origin.z += point.z - image.z;
  }
  return origin;
}

std::string HarnGrids() {
  // The regions of the high-precision networks, as their grids are named.
  static constexpr std::string_view kRegions =
      "al ar az cn co cs em es et fl ga gu hi ia il in ks ky la ma md me mi mn mo ms nb nc nd ne nh nj nm nv "
      "ny oh "
      "ok pa pv sc sd tn ut va vt wi wm wo ws wt wv wy";
  std::string grids;
  // A step of 3 covers two letters and a space, so each piece of the literal but the last has to
  // end in a space. "al" gives "us_noaa_alhpgn.tif,alhpgn.gsb,".
  for (std::size_t i = 0; i < kRegions.size(); i += 3) {
    const std::string region(kRegions.substr(i, 2));
    grids += "us_noaa_" + region + "hpgn.tif," + region + "hpgn.gsb,";
  }
  return grids;
}

std::string NadconGrids() {
  std::string grids;
  for (const std::string region : {"conus", "alaska", "hawaii", "prvi", "stgeorge", "stlrnc", "stpaul"}) {
    grids += "us_noaa_" + region + ".tif," + region + ",";
  }
  return grids;
}

}  // namespace

bool DatumShift::Apply(bool forward, const Crs& from, const Crs& to, std::span<Vertex> points) const {
  const Spheroid source(from), target(to);
  // Written to the points at once, so after a false return they no longer hold what the caller
  // passed in.
  for (Vertex& point : points) point.x += from.meridianLongitude * kPi / 180;
  switch (method) {
    case ShiftMethod::kNadcon:
    case ShiftMethod::kHarn:
      if (!ShiftByGrids(method == ShiftMethod::kNadcon ? NadconGrids() : HarnGrids(), forward, points))
        return false;
      break;
    case ShiftMethod::kLongitudeRotation:
      break;
    default:
      for (Vertex& point : points) {
        Vertex start = point;
        // An unknown height is reckoned as 0 for the shift, and stays NaN in the point itself.
        if (std::isnan(start.z)) start.z = 0;
        const bool molodensky =
            method == ShiftMethod::kMolodensky || method == ShiftMethod::kAbridgedMolodensky;
        const Vertex moved = !molodensky ? Geocentric(*this, forward, source, target, start)
                             : forward   ? Molodensky(*this, source, target, start)
                                         : MolodenskyBack(*this, source, target, start);
        if (!std::isfinite(moved.x) || !std::isfinite(moved.y) || !std::isfinite(moved.z)) return false;
        point.MoveTo(moved.at());
        if (!std::isnan(point.z)) point.z = moved.z;
      }
  }
  for (Vertex& point : points) {
    // Wraps into -180 to 180 degrees: 179 east of Greenwich, seen from a meridian at -20, is 199
    // and becomes -161.
    point.x = std::remainder(point.x - to.meridianLongitude * kPi / 180, 2 * kPi);
  }
  return true;
}

}  // namespace geometry

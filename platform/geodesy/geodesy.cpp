/*
 * Converts between geographic and earth-centred coordinates, projects to and from a stereographic
 * plane, and has helpers for the rotation of figures and the splitting of angles. An Ellipsoid is
 * reduced at construction to its semi-major axis and squared eccentricity, on which its formulas
 * rest. Stereographic takes what it needs from an ellipsoid once and keeps the constants of its
 * sphere; ToPlane and FromPlane then run the same steps in opposite directions.
 */
#include "geodesy/geodesy.h"

#include <cmath>
#include <iterator>

namespace geodesy {
namespace {

struct Parameters {
  double a, inverseFlattening;
};

// In the order of the type numbers.
constexpr Parameters kEllipsoids[] = {
    {0, 0},                      // the user's own
    {6377563.396, 299.3249646},  // Airy
    {6377340.189, 299.3249646},  // Modified Airy
    {6378160, 298.25},           // Australian National
    {6377397.155, 299.1528128},  // Bessel 1841
    {6377483.865, 299.1528128},  // Modified Bessel (Namibia)
    {6378206.4, 294.978698214},  // Clarke 1866
    {6378249.145, 293.4663},     // Clarke 1880
    {6377276.345, 300.8017},     // Everest
    {6377304.063, 300.8017},     // Modified Everest
    {6378166, 298.3},            // Fischer 1960
    {6378155, 298.3},            // Modified Fischer 1960
    {6378150, 298.3},            // Fischer 1968
    {6378160, 298.2471674270},   // GRS 1967
    {6378137, 298.257222101},    // GRS 1980
    {6378200, 298.3},            // Helmert 1906
    {6378270, 297},              // Hough
    {6378388, 297},              // International (Hayford)
    {6378245, 298.3},            // Krassovsky 1940
    {6378160, 298.25},           // South American 1969
    {6378135, 298.26},           // WGS 72
    {6378137, 298.257223563},    // WGS 84
};

}  // namespace

Ellipsoid::Ellipsoid(int type, double semiMajor, double inverseFlattening) : type_(type) {
  // The condition is negated as a whole so that NaN fails it, too. An infinite inverse flattening
  // passes and gives a sphere, with e2_ = 0.
  if (type == 0 && !(semiMajor > 0 && semiMajor < 1e12 && inverseFlattening > 1)) type_ = kWgs84;
  if (type < 0 || type >= static_cast<int>(std::size(kEllipsoids))) type_ = kWgs84;
  if (type_ != 0) {
    semiMajor = kEllipsoids[type_].a;
    inverseFlattening = kEllipsoids[type_].inverseFlattening;
  }
  const double f = 1 / inverseFlattening;
  a_ = semiMajor;
  // For WGS 84 f is about 0.00335281 and e2_ about 0.00669438.
  e2_ = f * (2 - f);
}

double Ellipsoid::PrimeVerticalRadius(double lat) const {
  const double s = std::sin(lat);
  return a_ / std::sqrt(1 - e2_ * s * s);
}

double Ellipsoid::MeridianRadius(double lat) const {
  const double s = std::sin(lat);
  const double w2 = 1 - e2_ * s * s;
  // Grows from a * (1 - e2) at the equator to a / sqrt(1 - e2) at the poles, where it equals the
  // prime vertical radius.
  return a_ * (1 - e2_) / (w2 * std::sqrt(w2));
}

Xyz Ellipsoid::ToXyz(const Geographic& point) const {
  const double sinLat = std::sin(point.lat), cosLat = std::cos(point.lat);
  const double n = a_ / std::sqrt(1 - e2_ * sinLat * sinLat);
  const double p = (n + point.h) * cosLat;
  return {p * std::cos(point.lon), p * std::sin(point.lon), ((1 - e2_) * n + point.h) * sinLat};
}

// Bowring's formula (1976), repeated with the reduced latitude it gives: two rounds reach the limit of
// doubles.
Geographic Ellipsoid::ToGeographic(const Xyz& point) const {
  const double p = std::hypot(point.x, point.y);
  const double ratio = std::sqrt(1 - e2_);  // b / a
  const double b = a_ * ratio;
  // This start is exact for points on the ellipsoid itself; the rounds below correct it for the
  // height.
  double tanBeta = p > 0 ? point.z / (p * ratio) : 0;
  // Stands for points on the axis, where p is 0 and the loop is skipped. The centre, with z = 0,
  // counts as north.
  double lat = point.z < 0 ? -kPi / 2 : kPi / 2;
  if (p > 0) {
    for (int round = 0; round < 4; ++round) {
      const double cosBeta = 1 / std::sqrt(1 + tanBeta * tanBeta), sinBeta = tanBeta * cosBeta;
      lat = std::atan2(point.z + e2_ / (1 - e2_) * b * sinBeta * sinBeta * sinBeta,
                       p - e2_ * a_ * cosBeta * cosBeta * cosBeta);
      tanBeta = ratio * std::tan(lat);
    }
  }
  const double s = std::sin(lat);
  // Dividing p by cos(lat) would fail at the poles. This form holds there as well: with p = 0 it
  // becomes |z| - b.
  const double h = p * std::cos(lat) + point.z * s - a_ * std::sqrt(1 - e2_ * s * s);
  return {lat, p > 0 ? std::atan2(point.y, point.x) : 0, h};
}

// Conformal sphere tangent at the centre: psi = n * (isometric latitude) + ln c, longitudes multiplied by n.
Stereographic::Stereographic(const Ellipsoid& ellipsoid, double lat0, double lon0)
    : e_(std::sqrt(ellipsoid.E2())), lon0_(lon0) {
  const double e2 = ellipsoid.E2(), cosLat = std::cos(lat0);
  n_ = std::sqrt(1 + e2 * cosLat * cosLat * cosLat * cosLat / (1 - e2));
  lat0Sphere_ = std::asin(std::sin(lat0) / n_);
  // c_ is chosen so that lat0 falls exactly on lat0Sphere_. The isometric latitude is infinite at
  // the poles, so the centre can't be one.
  c_ = std::atanh(std::sin(lat0Sphere_)) -
       n_ * (std::atanh(std::sin(lat0)) - e_ * std::atanh(e_ * std::sin(lat0)));
  // The sphere's radius is the geometric mean of the two radii of curvature at the centre.
  diameter_ = 2 * std::sqrt(ellipsoid.PrimeVerticalRadius(lat0) * ellipsoid.MeridianRadius(lat0));
}

PlanePoint Stereographic::ToPlane(double lat, double lon) const {
  const double psi = n_ * (std::atanh(std::sin(lat)) - e_ * std::atanh(e_ * std::sin(lat))) + c_;
  // The hyperbolic functions give the sine and cosine of the latitude on the sphere directly,
  // without the angle itself.
  const double sinLat = std::tanh(psi), cosLat = 1 / std::cosh(psi);
  // The difference must be brought within half a turn before it is scaled, as n_ times a full turn
  // is no full turn. From -3.1 to 3.1 it is 6.2 - 2 pi, about -0.083.
  const double dLon = n_ * std::remainder(lon - lon0_, 2 * kPi);
  const double sin0 = std::sin(lat0Sphere_), cos0 = std::cos(lat0Sphere_);
  // The divisor is 1 plus the cosine of the angle from the centre. It reaches 0 at the opposite
  // point of the sphere, which has no image.
  const double k = diameter_ / (1 + sin0 * sinLat + cos0 * cosLat * std::cos(dLon));
  return {k * cosLat * std::sin(dLon), k * (cos0 * sinLat - sin0 * cosLat * std::cos(dLon))};
}

Geographic Stereographic::FromPlane(const PlanePoint& point) const {
  const double rho = std::hypot(point.x, point.y);
  const double angle = 2 * std::atan(rho / diameter_);
  const double sinAngle = std::sin(angle), cosAngle = std::cos(angle);
  // At the centre there is no direction. Zeros do, since sinAngle is 0 there, and the result is
  // the centre again.
  const double east = rho > 0 ? point.x / rho : 0, north = rho > 0 ? point.y / rho : 0;
  const double sin0 = std::sin(lat0Sphere_), cos0 = std::cos(lat0Sphere_);
  const double sinLat = cosAngle * sin0 + north * sinAngle * cos0;
  const double dLon = std::atan2(east * sinAngle, cos0 * cosAngle - north * sinAngle * sin0);
  const double isometric = (std::atanh(sinLat) - c_) / n_;
  double lat = std::asin(std::tanh(isometric));
  // The latitude stands on both sides, so it is found by repetition, starting without the
  // eccentricity term. Each round shrinks the error at least by a factor of about e2_, some 0.007
  // for the ellipsoids of the table.
  for (int round = 0; round < 8; ++round)
    lat = std::asin(std::tanh(isometric + e_ * std::atanh(e_ * std::sin(lat))));
  return {lat, lon0_ + dLon / n_, 0};
}

int Turn(std::span<const PlanePoint> figure) {
  double area = 0;
  for (size_t i = 0; i < figure.size(); ++i) {
    const PlanePoint& a = figure[i];
    const PlanePoint& b = figure[(i + 1) % figure.size()];
    // Twice the signed area, taken relative to the first point so that large coordinates don't
    // cost digits. The square (0,0), (1,0), (1,1), (0,1) sums to 2 and gives -1. An empty figure
    // or one without area gives 1.
    area += (a.x - figure[0].x) * (b.y - figure[0].y) - (b.x - figure[0].x) * (a.y - figure[0].y);
  }
  return area > 0 ? -1 : 1;
}

Dms RadToDms(double angle, int secondDecimals) {
  const double scale = std::pow(10.0, secondDecimals);
  // Counts whole units of the last decimal, so a carry happens before the split. With one decimal,
  // 59.96 seconds are 600 units, which make 1 minute and 0 seconds.
  const double units = std::round(std::fabs(RadToDeg(angle)) * 3600 * scale);
  const double minutes = std::floor(units / (60 * scale));
  Dms dms;
  // An angle that rounds to zero gets no minus sign.
  dms.negative = angle < 0 && units > 0;
  dms.degrees = static_cast<int>(minutes / 60);
  dms.minutes = static_cast<int>(minutes - 60.0 * dms.degrees);
  dms.seconds = (units - minutes * 60 * scale) / scale;
  return dms;
}

}  // namespace geodesy

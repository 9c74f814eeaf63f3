/*
 * Compares the earth-centred coordinates and the stereographic plane with what PROJ computes, then
 * goes back through the inverse and expects the starting point. Ellipsoid types, angle splitting
 * and rotation are checked on fixed cases.
 */
#include "geodesy/geodesy.h"

#include <gtest/gtest.h>
#include <proj.h>

#include <cmath>
#include <memory>

namespace geodesy {
namespace {

// Owns the PROJ object and destroys it at the end of the test. It must not be copied, as both
// copies would destroy the same object.
struct Projection {
  explicit Projection(const char* definition) : transformation(proj_create(PJ_DEFAULT_CTX, definition)) {}
  ~Projection() { proj_destroy(transformation); }
  PJ_COORD operator()(double lat, double lon, double h) const {
    // PROJ takes the longitude first, and both angles in radians.
    return proj_trans(transformation, PJ_FWD, proj_coord(lon, lat, h, 0));
  }
  PJ* transformation;
};

TEST(Geodesy, EarthCentredCoordinates) {
  const Projection reference("+proj=cart +ellps=WGS84");
  const Ellipsoid ellipsoid;
  // Both poles are included, a point just short of one (1.5707) and one just beside the equator
  // (-1e-9).
  for (double lat : {-kPi / 2, -1.2, -1e-9, 0.0, 0.3, 0.9, 1.5707, kPi / 2})
    for (double lon : {-3.1, 0.0, 0.1, 2.0})
      for (double h : {-9000.0, 0.0, 8848.0, 2e7}) {
        const Xyz p = ellipsoid.ToXyz({lat, lon, h});
        const PJ_COORD expected = reference(lat, lon, h);
        EXPECT_NEAR(p.x, expected.xyz.x, 1e-8);
        EXPECT_NEAR(p.y, expected.xyz.y, 1e-8);
        EXPECT_NEAR(p.z, expected.xyz.z, 1e-8);
        const Geographic back = ellipsoid.ToGeographic(p);
        // 1e-9 / 6.4e6 is a nanometre on the ground as an angle; 3e-16 leaves room for the
        // rounding of doubles.
        EXPECT_NEAR(back.lat, lat, 3e-16 + 1e-9 / 6.4e6);
        EXPECT_NEAR(back.h, h, 1e-8);
        const double axis = std::cos(lat);  // there the longitude has no meaning
        // The remainder makes longitudes a full turn apart count as equal.
        EXPECT_NEAR(axis * std::remainder(back.lon - lon, 2 * kPi), 0, 1e-15);
      }
}

TEST(Geodesy, EllipsoidTypes) {
  EXPECT_EQ(Ellipsoid(0, -1, 300).Type(), kWgs84);
  // The type numbers end at 21, so 99 is unknown.
  EXPECT_EQ(Ellipsoid(99).Type(), kWgs84);
  EXPECT_EQ(Ellipsoid(0, 6377000, 300).SemiMajor(), 6377000);
  EXPECT_NEAR(Ellipsoid(4).SemiMajor(), 6377397.155, 1e-9);
}

TEST(Geodesy, StereographicPlane) {
  // Type 4 is PROJ's "bessel". The definition has its centre in degrees, while Stereographic wants
  // radians.
  const Projection reference("+proj=sterea +lat_0=52.156160556 +lon_0=5.387638889 +k=1 +ellps=bessel");
  const Stereographic plane(Ellipsoid(4), 52.156160556 * kPi / 180, 5.387638889 * kPi / 180);
  for (double lat : {0.87, 0.9103, 0.95})
    for (double lon : {0.06, 0.094, 0.13}) {
      const PlanePoint p = plane.ToPlane(lat, lon);
      const PJ_COORD expected = reference(lat, lon, 0);
      EXPECT_NEAR(p.x, expected.xy.x, 1e-3);
      EXPECT_NEAR(p.y, expected.xy.y, 1e-3);
      const Geographic back = plane.FromPlane(p);
      EXPECT_NEAR(back.lat, lat, 1e-14);
      EXPECT_NEAR(back.lon, lon, 1e-14);
    }
  // At the centre the distance is 0 and the direction undefined, a case that the grid above
  // doesn't meet.
  EXPECT_NEAR(plane.FromPlane({0, 0}).lat, 52.156160556 * kPi / 180, 1e-14);
}

TEST(Geodesy, SecondsNeverShowSixty) {
  // 12 degrees and 59.99999 minutes are 12° 59' 59.9994", which one decimal would show as 60.0.
  // The carry has to run through the minutes into the degrees.
  const Dms dms = RadToDms(-(12 + 59.99999 / 60) * kPi / 180, 1);
  EXPECT_TRUE(dms.negative);
  EXPECT_EQ(dms.degrees, 13);
  EXPECT_EQ(dms.minutes, 0);
  EXPECT_EQ(dms.seconds, 0);
}

TEST(Geodesy, SenseOfRotation) {
  const PlanePoint square[] = {{0, 0}, {1, 0}, {1, 1}, {0, 1}}, reversed[] = {{0, 1}, {1, 1}, {1, 0}, {0, 0}};
  EXPECT_EQ(Turn(square), -1);
  EXPECT_EQ(Turn(reversed), 1);
}

}  // namespace
}  // namespace geodesy

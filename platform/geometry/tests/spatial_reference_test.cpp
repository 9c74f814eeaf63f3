/*
 * Checks how coordinate systems are read, compared, converted and stored, and how points are
 * shifted between datums. Systems come from EPSG codes or from WKT, and points are changed in
 * place, so the tests look at the same array after each call. Project and Convert take coordinates
 * in the units of the system, while DatumShift works on longitude and latitude in radians.
 */
#include "geometry/core/spatial_reference.h"

#include "geometry/core/datum_shift.h"
#include "shapes.h"

namespace geometry {

namespace {

SpatialReference Reference(int code) { return SpatialReference::Of({CrsOfCode(code), {"", 0}}); }

// A .prj file as other programs write it.
constexpr char kPrj[] =
    "PROJCS[\"WGS_1984_UTM_Zone_32N\",GEOGCS[\"GCS_WGS_1984\",DATUM[\"D_WGS_1984\",SPHEROID[\"WGS_1984\","
    "6378137.0,"
    "298.257223563]],PRIMEM[\"Greenwich\",0.0],UNIT[\"Degree\",0.0174532925199433]],PROJECTION["
    "\"Transverse_Mercator\"],PARAMETER[\"False_Easting\",500000.0],PARAMETER[\"False_Northing\",0.0],"
    "PARAMETER["
    "\"Central_Meridian\",9.0],PARAMETER[\"Scale_Factor\",0.9996],PARAMETER[\"Latitude_Of_Origin\",0.0],UNIT["
    "\"Meter\",1.0]]";

}  // namespace

TEST(SpatialReference, ReadsDefinitions) {
  const CrsRef utm = ParseCrs(kPrj).crs;
  ASSERT_TRUE(utm);
  EXPECT_FALSE(utm->geographic);
  // The underscores of the file's names are read as spaces, so names compare equal whichever way
  // they are written.
  EXPECT_EQ(utm->projection, "Transverse Mercator");
  EXPECT_EQ(utm->parameters.size(), 5u);
  EXPECT_EQ(utm->unit.factor, 1);
  ASSERT_TRUE(utm->base);
  EXPECT_TRUE(utm->base->geographic);
  EXPECT_NEAR(utm->base->unit.factor, kPi / 180, 1e-15);
  EXPECT_EQ(utm->semiMajor, 6378137);
  // The names in the file differ from those of the registered system, so sameness has to come from
  // the content. Another zone differs, and so does the geographic system under a projected one.
  EXPECT_TRUE(IsSameSystem(utm, CrsOfCode(32632)));
  EXPECT_FALSE(IsSameSystem(utm, CrsOfCode(32633)));
  EXPECT_FALSE(IsSameSystem(utm, utm->base));
  EXPECT_FALSE(ParseCrs("PROJCS[\"cut off\"").crs);
  EXPECT_FALSE(ParseCrs("").crs);
  EXPECT_TRUE(
      IsSameSystem(CrsOfCode(31467), ParseCrs(CompactWkt(*CrsOfCode(31467))).crs));  // axes north, east
}

TEST(SpatialReference, ProjectsEastNorth) {
  // Zone 32 on its meridian, and a place east of it (computed with Krueger's series).
  Vertex points[] = {At(9, 0, 12), At(10, 50, 12)};
  ASSERT_TRUE(Project(Reference(4326), Reference(32632), nullptr, points));
  ExpectAt(points[0].at(), 500000, 0, 1e-6);
  ExpectAt(points[1].at(), 571666.4475, 5539109.8152, 1e-3);
  // Both systems share a datum, so the height passes through unchanged.
  EXPECT_EQ(points[1].z, 12);
  ASSERT_TRUE(Project(Reference(32632), Reference(4326), nullptr, points));
  ExpectAt(points[1].at(), 10, 50, 1e-9);
  // A latitude of 5000 degrees has no image, and Project has to say so instead of returning
  // numbers.
  Vertex nowhere[] = {At(10, 5000)};
  EXPECT_FALSE(Project(Reference(4326), Reference(32632), nullptr, nowhere));
}

TEST(SpatialReference, KeepsFalseOriginsInFeet) {
  // The origin of this system, 40 degrees 10 minutes north, has to land on the false easting of
  // 300000 m. In US survey feet that is 300000 * 3937 / 1200 = 984250; international feet would
  // give about 2 more.
  Vertex origin[] = {At(-74, 40 + 1.0 / 6)};
  ASSERT_TRUE(Project(Reference(4269), Reference(2263), nullptr, origin));
  ExpectAt(origin[0].at(), 984250, 0, 1e-5);
}

TEST(SpatialReference, ChangesUnitsOnly) {
  const SpatialReference metres = Reference(32632);
  SpatialReference feet = metres;
  // Only the factor is given; the name of the unit is found from it.
  feet.crs = WithUnit(metres.crs, 0.3048);
  feet.vertical = {"foot", 0.3048};
  ASSERT_TRUE(feet.crs);
  EXPECT_EQ(feet.crs->unit.name, "foot");
  EXPECT_FALSE(IsSameReference(metres, feet));
  Vertex points[] = {At(304.8, 609.6, 3.048)};
  ASSERT_TRUE(Project(metres, feet, nullptr, points));
  // 304.8 / 0.3048 = 1000 and 609.6 / 0.3048 = 2000. The height is divided by the vertical unit,
  // which is set apart from that of the plane.
  ExpectAt(points[0].at(), 1000, 2000);
  EXPECT_NEAR(points[0].z, 10, 1e-12);

  // For a geographic system the factor counts radians, so 1 makes 180 degrees into pi.
  const CrsRef radians = WithUnit(CrsOfCode(4326), 1);
  Vertex turn[] = {At(180, 90)};
  ASSERT_TRUE(Convert(CrsOfCode(4326), radians, turn));
  ExpectAt(turn[0].at(), kPi, kPi / 2, 1e-15);
}

TEST(SpatialReference, StoresItselfAsText) {
  for (const int code : {4326, 32632, 2263, 31467, 27700, 21781, 5041}) {
    SpatialReference reference = Reference(code);
    reference.x = {0.1, 1e7};
    // Neither 0.1 nor 1/3 is exact in binary. The text needs enough digits to give back the very
    // same double, as the exact comparisons below demand.
    reference.y = {-5, 1.0 / 3};
    reference.grid = {0.1, -5, 12345.678};
    const std::string text = reference.ToText();
    EXPECT_LE(text.size(), 1024u) << text;
    const auto read = SpatialReference::FromText(text);
    ASSERT_TRUE(read) << text;
    EXPECT_TRUE(IsSameReference(*read, reference)) << text;
    EXPECT_EQ(read->crs->code, code);
    EXPECT_EQ(read->y->max, 1.0 / 3);
    EXPECT_EQ(read->grid->units, 12345.678);
  }
  // A reference without a system can be stored as well: reading succeeds, and the system is still
  // absent.
  EXPECT_FALSE(SpatialReference::FromText(SpatialReference().ToText())->crs);
  for (const char* damaged :
       {"", "SR2;", "SR1;z=;", "SR1;grid=0 0 0;", "SR1;xy=1 2 3 nan;", "SR1;PROJCRS[", "SR1;q=1;"}) {
    EXPECT_FALSE(SpatialReference::FromText(damaged)) << damaged;
  }
}

TEST(SpatialReference, KnowsWhichDatumsItCanJoin) {
  // Both are on WGS 84, so no shift is needed, and that counts as known.
  EXPECT_TRUE(HasKnownShift(CrsOfCode(4326), CrsOfCode(32632)));
  EXPECT_TRUE(HasKnownShift(CrsOfCode(4314), CrsOfCode(4326)));
  // A state has one shift from NAD83, the Yukon several from NAD27.
  EXPECT_TRUE(HasKnownShift(CrsOfCode(2277), CrsOfCode(4326)));
  EXPECT_TRUE(HasKnownShift(CrsOfCode(4326), CrsOfCode(2277)));
  EXPECT_FALSE(HasKnownShift(CrsOfCode(26708), CrsOfCode(4326)));
  const CrsRef home =
      ParseCrs(
          "GEOGCS[\"Home\",DATUM[\"Home\",SPHEROID[\"Home\",6378000,298]],PRIMEM[\"Greenwich\",0],"
          "UNIT[\"Degree\",0.0174532925199433]]")
          .crs;
  ASSERT_TRUE(home);
  // The ellipsoid is known but not its relation to WGS 84. Convert still succeeds below, so
  // whoever needs accuracy has to ask HasKnownShift first.
  EXPECT_FALSE(HasKnownShift(home, CrsOfCode(4326)));
  Vertex points[] = {At(10, 50)};
  EXPECT_TRUE(Convert(home, CrsOfCode(4326), points));  // good enough for drawing
}

TEST(DatumShift, AgreesWithPublishedExamples) {
  // OGP Guidance Note 7-2: WGS 72 to WGS 84 by position vector, WGS 84 to ED50 by (abridged) Molodensky.
  const Crs& wgs84 = *CrsOfCode(4326);
  const Crs& wgs72 = *CrsOfCode(4322);
  const Crs& ed50 = *CrsOfCode(4230);
  // One second of arc in radians.
  const double second = kPi / 648000;
  {
    const DatumShift shift{
        .method = ShiftMethod::kPositionVector, .dz = 4.5, .rz = 0.554 * second, .scale = 0.219};
    Vertex point[] = {At(4 * kPi / 180, 55 * kPi / 180, 0)};
    ASSERT_TRUE(shift.Apply(true, wgs72, wgs84, point));
    EXPECT_NEAR(point[0].y, (55 + 0.090 / 3600) * kPi / 180, 1e-3 * second);
    // A turn about the polar axis adds to the longitude alone, so the change equals rz, 0.554
    // seconds.
    EXPECT_NEAR(point[0].x, (4 + 0.554 / 3600) * kPi / 180, 1e-3 * second);
    EXPECT_NEAR(point[0].z, 3.22, 0.01);
  }
  const double x = (2 + 7.0 / 60 + 46.380 / 3600) * kPi / 180,
               y = (53 + 48.0 / 60 + 33.820 / 3600) * kPi / 180;
  for (const ShiftMethod method :
       {ShiftMethod::kGeocentric, ShiftMethod::kMolodensky, ShiftMethod::kAbridgedMolodensky}) {
    const DatumShift shift{.method = method, .dx = 84.87, .dy = 96.49, .dz = 116.95};
    Vertex point[] = {At(x, y, 73)};
    ASSERT_TRUE(shift.Apply(true, wgs84, ed50, point));
    // The three methods differ slightly, so they only have to agree to 0.03 seconds, a little
    // under a metre on the ground.
    EXPECT_NEAR(point[0].y, (53 + 48.0 / 60 + 36.563 / 3600) * kPi / 180, 0.03 * second);
    EXPECT_NEAR(point[0].x, (2 + 7.0 / 60 + 51.477 / 3600) * kPi / 180, 0.03 * second);
    EXPECT_NEAR(point[0].z, 28.02, 0.1);
    // The systems are named in the order of travel, while the flag tells whether the parameters
    // apply as given or are undone. Coming back has to be far closer than the published figures:
    // 1e-12 radians is some 6 micrometres.
    ASSERT_TRUE(shift.Apply(false, ed50, wgs84, point));
    EXPECT_NEAR(point[0].x, x, 1e-12);
    EXPECT_NEAR(point[0].y, y, 1e-12);
    EXPECT_NEAR(point[0].z, 73, 1e-5);
  }
}

TEST(DatumShift, FailsWithoutItsGrid) {
  Vertex point[] = {At(-1.3, 0.7)};
  const DatumShift nadcon{.method = ShiftMethod::kNadcon};
  // Installed or not: success means that the point has moved.
  EXPECT_EQ(nadcon.Apply(true, *CrsOfCode(4267), *CrsOfCode(4269), point),
            std::abs(point[0].x + 1.3) > 1e-12);
  // Takes no parameters: the angle comes from the prime meridians of the two systems. Longitude 0
  // from Paris is 2.33722917 degrees from Greenwich.
  const DatumShift rotation{.method = ShiftMethod::kLongitudeRotation};
  Vertex paris[] = {At(0, 0.8)};
  ASSERT_TRUE(rotation.Apply(true, *CrsOfCode(4807), *CrsOfCode(4275), paris));
  EXPECT_NEAR(paris[0].x, 2.33722917 * kPi / 180, 1e-9);
}

}  // namespace geometry

/*
 * Checks how text is cut into lines and how positions are carried from one coordinate system to
 * another. Each coordinate of a position may be missing and has to stay missing. Project changes
 * the position in place and returns false if there is no result; a transformation between the
 * systems can be given as the third argument of PositionProjection.
 */
#include <gtest/gtest.h>

#include <vector>

#include "com/module.h"
#include "com/object.h"
#include "common/field_files/lines.h"
#include "common/field_files/position_projection.h"

namespace {

using common::Position;

TEST(LineReader, KnowsEveryLineEnd) {
  // CR LF and LF CR end one line each, while CR CR and LF LF are two ends with an empty line
  // between them.
  common::LineReader<char> lines("a\r\nb\n\rc\r\rd\n\n");
  std::vector<std::string_view> read;
  while (lines.Next()) read.push_back(lines.line());
  EXPECT_EQ(read, (std::vector<std::string_view>{"a", "b", "c", "", "d", ""}));
  EXPECT_EQ(lines.number(), 6);
  // The text has 12 characters; 11 is where the last line, an empty one, begins.
  EXPECT_EQ(lines.offset(), 11);
}

// Code 0 gives the unknown system, 4326 a geographic one, and other codes are taken as projected.
com::Ref<IHostSpatialReference> Reference(int32_t code) {
  com::Ref<IHostSpatialReferenceFactory> factory;
  com::Ref<IHostSpatialReference> reference;
  EXPECT_EQ(com::CreateObject(CLSID_HostSpatialReferenceFactory, &factory), S_OK);
  if (code == 0) {
    EXPECT_EQ(com::CreateObject(CLSID_HostUnknownCoordinateSystem, &reference), S_OK);
  } else if (code == 4326) {
    EXPECT_EQ(factory->CreateGeographicCoordinateSystem(code, reference.Out()), S_OK);
  } else {
    EXPECT_EQ(factory->CreateProjectedCoordinateSystem(code, reference.Out()), S_OK);
  }
  return reference;
}

TEST(PositionProjection, GoesFromSystemToSystem) {
  // Easting 500000 is the middle meridian of UTM zone 32, hence longitude 9. The other rows come
  // out as they went in: the same system, one that is unknown, or a height without a place.
  const struct {
    int32_t from, to;
    Position before, after;
  } cases[] = {
      {32632, 4326, {500000, 5000000, 10}, {9, 45.153477, 10}},
      {32632, 32632, {500000, 5000000, {}}, {500000, 5000000, {}}},
      {0, 32632, {1, 2, 3}, {1, 2, 3}},
      {32632, 0, {1, 2, {}}, {1, 2, {}}},
      {32632, 4326, {{}, {}, 10}, {{}, {}, 10}},
  };
  for (const auto& [from, to, before, after] : cases) {
    Position position = before;
    common::PositionProjection projection(Reference(from), Reference(to), nullptr);
    EXPECT_TRUE(projection.Project(&position));
    EXPECT_EQ(position.x.has_value(), after.x.has_value());
    EXPECT_EQ(position.z, after.z);
    EXPECT_NEAR(position.x.value_or(0), after.x.value_or(0), 1e-6);
    EXPECT_NEAR(position.y.value_or(0), after.y.value_or(0), 1e-6);
  }
  Position nowhere = {1e30, 1e30, {}};
  EXPECT_FALSE(common::PositionProjection(Reference(32632), Reference(4326), nullptr).Project(&nowhere));
}

// They came down by 53 m with a file from ETRS89, while heights alone stayed.
TEST(PositionProjection, DatumShiftsKeepHeights) {
  com::Ref<IHostGeocentricTranslation> shift;
  ASSERT_EQ(com::CreateObject(CLSID_HostGeocentricTranslation, &shift), S_OK);
  ASSERT_EQ(shift->PutParameters(-598.1, -73.7, -418.2), S_OK);
  // The point lies on 9 degrees east, which is easting 3500000 in the target too. Only the shift,
  // some 21 m to the east, can take x beyond that.
  common::PositionProjection projection(Reference(25832), Reference(31467), shift);
  Position position = {500000, 5343500, 450.5};
  EXPECT_TRUE(projection.Project(&position));
  EXPECT_GT(*position.x, 3500000);
  EXPECT_EQ(position.z, 450.5);
}

// Between systems of which one is unknown a transformation counts in metres. Levelled heights of a site came
// in as they were.
TEST(PositionProjection, LocalTransformationsWorkInMetres) {
  struct Moved final : com::Object<Moved, IHostGeoTransformation> {
    HRESULT TransformPoints(HostTransformDirection, IHostSpatialReference*, IHostSpatialReference*,
                            int32_t count, const HostPointZRecord* from, HostPointZRecord* to) override {
      for (int32_t i = 0; i < count; ++i)
        to[i] = {from[i].x + 12, from[i].y, from[i].z + 12 + tilt * from[i].y};
      return S_OK;
    }
    double tilt = 0;
  };
  // 12 m are 39.37 of these feet, so 1000 becomes 1039.37 and a height of 100 becomes 139.37.
  constexpr double kMoved = 12 * 3937.0 / 1200;  // US survey feet
  const auto moved = com::Make<Moved>();
  Position position = {1000, 1000, {}}, height = {{}, {}, 100};
  common::PositionProjection projection(Reference(0), Reference(2263), moved.get());
  EXPECT_TRUE(projection.Project(&position));
  EXPECT_NEAR(*position.x, 1000 + kMoved, 1e-9);
  EXPECT_FALSE(position.z);
  EXPECT_TRUE(projection.Project(&height));
  EXPECT_NEAR(*height.z, 100 + kMoved, 1e-9);
  // Now the new height needs y, which a height alone doesn't have.
  moved->tilt = 1e-3;
  EXPECT_FALSE(projection.Project(&height)) << "it depends on the place";
}

}  // namespace

/*
 * Checks how the corners of a feature are numbered, how IDs are tied to them and taken off again,
 * and how corners are found near a place on a map. NewFeature stores a shape in a table and
 * VerticesOf reads it back from the feature, so the checks see what was stored and not the
 * geometry that the test still holds. A vertex is addressed by its number in the shape, and an ID
 * of 0 means that it has none.
 */
#include "common/editing/feature_vertices.h"

#include <numbers>

#include "geodb/testing/workspace.h"

namespace common {
namespace {

using namespace geodb::testing;

// EPSG counts the northern UTM zones of WGS 84 from 32601 on, so zone 32 is 32632.
Ref<IHostSpatialReference> Zone(int number) {
  Ref<IHostSpatialReference> reference;
  EXPECT_EQ(New<IHostSpatialReferenceFactory>(CLSID_HostSpatialReferenceFactory)
                ->CreateProjectedCoordinateSystem(32600 + number, reference.Out()),
            S_OK);
  return reference;
}

Ref<IHostFeature> NewFeature(const Ref<IHostTable>& table, IHostGeometry* shape) {
  Ref<IHostFeature> feature;
  EXPECT_EQ(table.As<IHostFeatureClass>()->GetFeature(Add(table, u"", 0, shape), feature.Out()), S_OK);
  return feature;
}

std::vector<FeatureVertex> VerticesOf(IHostFeature* feature) {
  Ref<IHostGeometry> shape;
  std::vector<FeatureVertex> vertices;
  EXPECT_EQ(feature->get_ShapeCopy(shape.Out()), S_OK);
  EXPECT_EQ(ReadVertices(shape, &vertices), S_OK);
  return vertices;
}

struct FeatureVertices : testing::Test {
  Ref<IHostWorkspace> workspace = NewWorkspace();
  Ref<IHostSpatialReference> zone32 = Zone(32);
};

TEST_F(FeatureVertices, OfAreasAreCountedOncePerCorner) {
  const Ref<IHostTable> parcels = NewTable(workspace, u"Parcels", hostGeometryPolygon);
  const auto parcel = New<IHostGeometry>(CLSID_HostRing);
  // Two rings of five points each, the last on top of the first. Numbers run on through both, 0 to
  // 4 and 5 to 9.
  for (const double size : {100, 20}) {
    const auto ring = New<IHostGeometry>(CLSID_HostSingleRing);
    for (const auto& [x, y] : {std::pair(-1, -1), {-1, 1}, {1, 1}, {1, -1}, {-1, -1}})
      ring.As<IHostPointCollection>()->AddPoint(NewPoint(x * size, y * size));
    ASSERT_EQ(parcel.As<IHostGeometryCollection>()->AddGeometry(ring), S_OK);
  }
  const Ref<IHostFeature> feature = NewFeature(parcels, parcel);
  const VertexID links[] = {{0, 7}, {2, 8}, {5, 9}};
  ASSERT_EQ(StoreVertexIDs(feature, links), S_OK);

  const auto all = [&] {
    std::string text;
    for (const FeatureVertex& vertex : VerticesOf(feature))
      text += std::to_string(vertex.number) + ":" + std::to_string(vertex.id) + " ";
    return text;
  };
  // Points 4 and 9 only close their rings and are left out, but they use up their numbers, so the
  // second ring starts at 5.
  EXPECT_EQ(all(), "0:7 1:0 2:8 3:0 5:9 6:0 7:0 8:0 ");
  // These are IDs, not vertex numbers: 7 and 9 sit on vertices 0 and 5.
  const int32_t points[] = {7, 9};
  ASSERT_EQ(UnlinkVertices(workspace, feature, points), S_OK);
  EXPECT_EQ(all(), "0:0 1:0 2:8 3:0 5:0 6:0 7:0 8:0 ");
  // Starts as true so that the call has to clear it. No edit session may stay open after the
  // unlinking.
  VARIANT_BOOL edited = VARIANT_TRUE;
  workspace.As<IHostWorkspaceEdit>()->IsBeingEdited(&edited);
  EXPECT_EQ(edited, VARIANT_FALSE);
}

TEST_F(FeatureVertices, OfAreasThatAreBeingDrawnAreAll) {
  const auto drawn = New<IHostGeometry>(CLSID_HostRing);
  std::vector<FeatureVertex> vertices;
  // The last point isn't the first one again, so there is no closing point to leave out.
  for (const auto& [x, y] : {std::pair(0, 0), {0, 1}, {1, 1}})
    drawn.As<IHostPointCollection>()->AddPoint(NewPoint(x, y));
  ASSERT_EQ(ReadVertices(drawn, &vertices), S_OK);
  EXPECT_EQ(vertices.size(), 3u);
}

// A map in the neighbouring zone, where the arc would be many chords.
TEST_F(FeatureVertices, AreFoundOnMapsInAnotherReferenceWithoutHarmToArcs) {
  const Ref<IHostTable> kerbs = NewTable(workspace, u"Kerbs", hostGeometryPolyline, GUID_NULL, u"", zone32);
  const auto kerb = New<IHostPolyline>(CLSID_HostPolyline);
  const auto arc = New<IHostCircularArc>(CLSID_HostCircularArc);
  kerb->put_SpatialReference(zone32);
  // Half a circle of radius 10 around 500030, from 500020 to 500040. The vertices are thus 500000,
  // 500020, 500040 and 500060, numbered 0 to 3.
  arc->PutCoordsByAngle(NewPoint(500030, 5300000), std::numbers::pi, std::numbers::pi, 10);
  ASSERT_EQ(kerb.As<IHostPointCollection>()->AddPoint(NewPoint(500000, 5300000)), S_OK);
  ASSERT_EQ(kerb.As<IHostPointCollection>()->AddPoint(NewPoint(500020, 5300000)), S_OK);
  ASSERT_EQ(kerb.As<IHostCurve>()->AddSegment(arc), S_OK);
  ASSERT_EQ(kerb.As<IHostPointCollection>()->AddPoint(NewPoint(500060, 5300000)), S_OK);
  NewFeature(kerbs, kerb);

  // Half a metre past the last vertex: 0.4 has to miss it and 0.6 to reach it.
  const Ref<IHostPoint> place = NewPoint(500060.5, 5300000);
  place->put_SpatialReference(zone32);
  ASSERT_EQ(place->Project(Zone(33)), S_OK);
  std::vector<FoundVertex> found;
  ASSERT_EQ(FindVertices(kerbs.As<IHostFeatureClass>().get(), place, 0.4, &found), S_OK);
  EXPECT_TRUE(found.empty());
  ASSERT_EQ(FindVertices(kerbs.As<IHostFeatureClass>().get(), place, 0.6, &found), S_OK);
  ASSERT_EQ(found.size(), 1u);
  EXPECT_EQ(found[0].vertex.number, 3);

  const VertexID link[] = {{found[0].vertex.number, 7}};
  ASSERT_EQ(StoreVertexIDs(found[0].feature, link), S_OK);
  // Four vertices show that the arc is still one segment, and x that the shape kept its own zone.
  const std::vector<FeatureVertex> stored = VerticesOf(found[0].feature);
  ASSERT_EQ(stored.size(), 4u);
  EXPECT_EQ(stored[3].id, 7);
  EXPECT_NEAR(stored[3].x, 500060, 1e-6);
}

}  // namespace
}  // namespace common

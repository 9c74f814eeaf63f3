/*
 * Stores a polygon whose vertices carry IDs, unlinks two of them and reads the shape back from the
 * table. Unlinking sets a vertex's ID to 0 and must treat the ring's start and end as one vertex.
 */
#include "fieldstore/links/vertex_links.h"

#include "geodb/tests/host.h"
#include "idl/host_tables.h"

namespace {

using namespace geodb::testing;

// A closed ring with an ID at each corner; the first vertex is the last one as well.
TEST(VertexLinks, UnlinkedInTheStoredShape) {
  const Ref<IHostWorkspace> workspace = NewWorkspace();
  const Ref<IHostTable> hostTable = NewTable(workspace, u"Parcels", hostGeometryPolygon);
  const auto parcels = hostTable.As<IHostFeatureClass>();
  const Ref<IHostGeometry> ring = New<IHostGeometry>(CLSID_HostRing);
  // IDs are switched on for the ring as well as for each point put into it.
  ring.As<IHostVertexIdSwitch>()->SetVertexIdsOn(VARIANT_TRUE);
  int32_t corner = 0;
  for (const auto& [x, y] : {std::pair{0, 0}, {0, 9}, {9, 9}, {9, 0}, {0, 0}}) {
    const Ref<IHostPoint> point = New<IHostPoint>(CLSID_HostPoint);
    point->PutCoords(x, y);
    point.As<IHostVertexIdSwitch>()->SetVertexIdsOn(VARIANT_TRUE);
    // The closing vertex repeats the first one's ID, so the ring starts out with 100, 101, 102,
    // 103, 100.
    point->put_ID(corner == 4 ? 100 : 100 + corner);
    ++corner;
    ASSERT_EQ(ring.As<IHostPointCollection>()->AddPoint(point), S_OK);
  }
  Ref<IHostFeature> feature;
  ASSERT_EQ(parcels->CreateFeature(feature.Out()), S_OK);
  ASSERT_EQ(feature->putref_Shape(ring), S_OK);
  feature->put_Value(1, Variant(u"A"));
  ASSERT_EQ(feature->Store(), S_OK);

  const int32_t vertices[] = {0, 2};
  ASSERT_EQ(UnlinkVertices(workspace, feature, vertices), S_OK);
  // Starts as true, so that false can only come from the call. Unlinking must not leave an edit
  // session open.
  VARIANT_BOOL edited = VARIANT_TRUE;
  workspace.As<IHostWorkspaceEdit>()->IsBeingEdited(&edited);
  EXPECT_EQ(edited, VARIANT_FALSE);
  int32_t id = -1;
  feature->get_OID(&id);
  // Let go before the feature is fetched again by its ID, so the check doesn't look at the
  // instance that was edited.
  feature.Reset();
  ASSERT_EQ(parcels->GetFeature(id, feature.Out()), S_OK);
  Ref<IHostGeometry> stored;
  ASSERT_EQ(feature->get_ShapeCopy(stored.Out()), S_OK);
  std::vector<int32_t> ids;
  for (int32_t i = 0; i < 5; ++i) {
    Ref<IHostPoint> point;
    ASSERT_EQ(stored.As<IHostPointCollection>()->get_Point(i, point.Out()), S_OK);
    point->get_ID(&ids.emplace_back());
  }
  // Vertices 0 and 2 were named; vertex 4 is cleared too because it closes the ring at vertex 0.
  EXPECT_EQ(ids, (std::vector<int32_t>{0, 101, 0, 103, 0}));
}

}  // namespace

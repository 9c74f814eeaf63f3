/*
 * Checks that unlinking, by a click with the tool or for the whole selection by a command, sets
 * the right vertex IDs to 0 and leaves other links alone. Links are first stored directly in the
 * features, then the tool or command acts on them, and the stored IDs are compared as text.
 * Several tests change the stored data between two clicks, because the tool must go by what is
 * stored at the time of the click. The other fixtures cover a database that can't be read for a
 * while and a map in another zone.
 */
#include "geodb/testing/busy_database.h"
#include "idl/survey_editor.h"
#include "linkwright/tests/linked_map.h"

namespace linkwright {
namespace {

// Three fences meet at a corner; a point lies beside it.
struct UnlinkTest : LinkedMap {
  UnlinkTest() {
    AddPoints({{0, 0}, {50, 0}});
    for (const Places& line :
         {Places{{1, 10}, {30, 10}}, Places{{30, 10}, {30, 30}}, Places{{30, 10}, {60, 10}}})
      Add(fences, u"", 0, Line(line));
    // The links don't match the places: point 2 lies at (50, 0), but its two vertices are at the
    // corner (30, 10). So a click on the point and one on the vertices can be told apart. The
    // links are stored before editing starts, and AllLinks() begins as "1 2, 2 1, 0 0".
    Link(fences, 1, {{0, 1}, {1, 2}});
    Link(fences, 2, {{0, 2}, {1, 1}});
    Show(dataset);
    layer = Show(fences);
    EXPECT_EQ(HostEditor().StartEditing(workspace), S_OK);
    LookAt(30, 10, 100);
  }
  std::string AllLinks() { return Links(fences, 1) + ", " + Links(fences, 2) + ", " + Links(fences, 3); }

  const Ref<IHostTable> fences = NewFeatures(u"Fences", hostGeometryPolyline);
  Ref<IHostRenderedFeatureLayer> layer;
};

TEST_F(UnlinkTest, AClickUnlinksAPointOrTheVerticesAtAPlace) {
  Pick(CLSID_UnlinkTool);
  Click(50, 0);
  EXPECT_EQ(AllLinks(), "1 0, 0 1, 0 0");
  EXPECT_EQ(LastStep(), u"Unlinks Features from Survey Points");
  Undo();
  EXPECT_EQ(AllLinks(), "1 2, 2 1, 0 0");

  // The same links go as by the click on point 2, but found by place: the end of fence 1 and the
  // start of fence 2. Fence 3 starts here too and has none to lose.
  Click(30, 10);
  EXPECT_EQ(AllLinks(), "1 0, 0 1, 0 0");
  Undo();
  Click(60, 10);  // not linked
  EXPECT_NE(LastStep(), u"Unlinks Features from Survey Points");
}

TEST_F(UnlinkTest, AClosedLineIsUnlinkedAtBothEnds) {
  Add(fences, u"", 0, Line({{10, 18}, {20, 18}, {20, 21}, {10, 18}}));
  // Vertices 0 and 3 share the place (10, 18), and one click has to clear both.
  Link(fences, 4, {{0, 1}, {1, 2}, {3, 1}});
  Pick(CLSID_UnlinkTool);
  Click(10, 18);
  EXPECT_EQ(Links(fences, 4), "0 2 0 0");
}

// The others that are linked to the point there stay so.
TEST_F(UnlinkTest, AVertexIsUnlinkedAloneWhereTheEditorDoesntSnapToPoints) {
  Add(fences, u"", 0, Line({{50, 0}, {60, 0}}));
  Link(fences, 4, {{0, 2}});
  host::Snapping& snapping = HostEditor().snapping();
  // With these agents off, the click on (50, 0) finds the vertex of fence 4 instead of point 2,
  // which lies at the same place. Fences 1 and 2 keep their links to that point.
  for (std::size_t i = 0; i < snapping.agents().size(); ++i)
    if (snapping.agents()[i].agent.As<ISurveySnapAgent>()) snapping.Switch(i, false);
  Pick(CLSID_UnlinkTool);
  Click(50, 0);
  EXPECT_EQ(AllLinks() + ", " + Links(fences, 4), "1 2, 2 1, 0 0, 0 0");
}

// Another program has stored the first fence as the second one is, so its links are the other way round.
TEST_F(UnlinkTest, APointIsUnlinkedWhereItIsLinkedNow) {
  Link(fences, 3, {{0, 2}, {1, 2}});
  Pick(CLSID_UnlinkTool);
  Click(50, 0);
  EXPECT_EQ(AllLinks(), "1 0, 0 1, 0 0");
  Undo();
  EXPECT_EQ(AllLinks(), "1 2, 2 1, 2 2");
  // Copies the shape together with its vertex IDs, and the editor isn't told. Point 2 is now at
  // vertex 0 of fence 1. Going by what the first click found would clear vertex 1 and leave "2 0".
  const char16_t sql[] = u"UPDATE Fences SET Shape = (SELECT Shape FROM Fences WHERE ID = 2) WHERE ID = 1";
  ASSERT_EQ(workspace->ExecuteSQL(String(sql).get()), S_OK);
  ASSERT_EQ(AllLinks(), "2 1, 2 1, 2 2");
  Click(50, 0);
  EXPECT_EQ(AllLinks(), "0 1, 0 1, 0 0");
}

// Nothing could take it back there. One of its points lies where an edited one does.
TEST_F(UnlinkTest, OtherWorkspacesStayAsTheyAre) {
  Ref<IHostWorkspace> other;
  ASSERT_EQ(New<IHostWorkspaceFactory>(CLSID_HostLocalWorkspaceFactory)
                ->Create(FilePath(u"other.gdb").get(), nullptr, other.Out()),
            S_OK);
  // AddDataset and NewFeatures work in the current workspace, so it is exchanged while the other
  // one is filled. The walls aren't related to the usual dataset, which belongs to the edited
  // workspace.
  std::swap(workspace, other);
  const Ref<ISurveyDataset> there = AddDataset(u"Other", ProjectedReference(kZone32));
  const Ref<IHostTable> walls = NewFeatures(u"Walls", hostGeometryPolyline, false);
  EXPECT_EQ(there.As<IFeatureClassConnectivity>()->Add(walls.As<IHostFeatureClass>()), S_OK);
  // These get the IDs 1 and 2 in the other dataset. The second lies exactly on point 2 of the
  // edited one, so the click there has to unlink the fences and spare the walls.
  In(there, [&] { AddPoints({{0, 20}, {50, 0}}); });
  std::swap(workspace, other);
  Add(walls, u"", 0, Line({{0, 22}, {60, 22}}));
  Link(walls, 1, {{0, 1}, {1, 2}});
  Show(there);
  LookAt(30, 10, 100);
  Pick(CLSID_UnlinkTool);
  Click(0, 20);
  Click(50, 0);
  EXPECT_EQ(Links(walls, 1), "1 2");
  EXPECT_EQ(AllLinks(), "1 0, 0 1, 0 0");
}

TEST_F(UnlinkTest, TheSelectionIsUnlinkedAtOnce) {
  EXPECT_FALSE(IsEnabled(CLSID_UnlinkCommand));
  Select(layer);
  EXPECT_TRUE(IsEnabled(CLSID_UnlinkCommand));
  EXPECT_EQ(Command(CLSID_UnlinkCommand)->OnClick(), S_OK);
  EXPECT_EQ(AllLinks(), "0 0, 0 0, 0 0");
  EXPECT_EQ(LastStep(), u"Unlinks Survey Objects");
  Undo();
  EXPECT_EQ(AllLinks(), "1 2, 2 1, 0 0");
}

TEST_F(UnlinkTest, FeaturesWithoutLinksArentStored) {
  Link(fences, 1, {{0, 0}, {1, 0}});
  Link(fences, 2, {{0, 0}, {1, 0}});
  // Clears the edits that the two calls above may have left, so that HasEdits tells of the command
  // alone.
  EXPECT_EQ(HostEditor().SaveEdits(), S_OK);
  Select(layer);
  EXPECT_EQ(Command(CLSID_UnlinkCommand)->OnClick(), S_OK);
  VARIANT_BOOL edits = VARIANT_TRUE;
  EXPECT_EQ(HostEditor().HasEdits(&edits), S_OK);
  EXPECT_FALSE(edits);
}

// Whoever holds it, as a snap does, would store it without links later.
TEST_F(UnlinkTest, AFeatureThatCantBeStoredKeepsItsLinks) {
  const Ref<IHostFeature> held = Feature(fences, 1);
  Ref<IHostGeometry> shape;
  std::vector<common::FeatureVertex> vertices;
  Select(layer);
  // Read while the row still exists. The failed store below must not leave its 0 in the shape that
  // this feature holds, hence the ID 1 at the end.
  EXPECT_EQ(held->get_Shape(shape.Out()), S_OK);
  Vanish(u"Fences", 1);
  EXPECT_TRUE(FAILED(common::StoreVertexIDs(held, std::vector<common::VertexID>{{0, 0}})));
  EXPECT_EQ(Reason(), u"The row has been deleted.");
  EXPECT_EQ(held->get_ShapeCopy(shape.Out()), S_OK);
  EXPECT_EQ(common::ReadVertices(shape, &vertices), S_OK);
  EXPECT_EQ(vertices[0].id, 1);
}

// BusyDatabase comes first so that it is set up before the map and outlives it.
struct BusyMap : geodb::testing::BusyDatabase, LinkedMap {};

TEST_F(BusyMap, ToolsAreThereAgainWhenTheFileCanBeRead) {
  Show(dataset);
  EXPECT_EQ(HostEditor().StartEditing(workspace), S_OK);
  busy = true;
  // The failure must not be remembered: the same question has to get a new answer once the file
  // can be read.
  EXPECT_FALSE(IsEnabled(CLSID_UnlinkTool));
  busy = false;
  EXPECT_TRUE(IsEnabled(CLSID_UnlinkTool));
}

// Links are drawn at large scales only, so nobody has read these yet.
TEST_F(LinkedMap, APointIsUnlinkedAtASmallScale) {
  const Ref<IHostTable> fences = NewFeatures(u"Fences", hostGeometryPolyline);
  AddPoints({{0, 0}, {5000, 0}});
  Add(fences, u"", 0, Line({{0, 1000}, {5000, 1000}}));
  Link(fences, 1, {{0, 1}, {1, 2}});
  Show(dataset);
  Show(fences);
  EXPECT_EQ(HostEditor().StartEditing(workspace), S_OK);
  LookAt(2500, 500, 8000);
  Pick(CLSID_UnlinkTool);
  Click(5000, 0);
  EXPECT_EQ(Links(fences, 1), "1 0");
  // Vertex 1 now belongs to point 1 as well. A click on point 2 must therefore change nothing, and
  // one on point 1 clears both vertices.
  Link(fences, 1, {{1, 1}});  // meanwhile
  Click(5000, 0);
  EXPECT_EQ(Links(fences, 1), "1 1");
  Click(0, 0);
  EXPECT_EQ(Links(fences, 1), "0 0");
}

// The map is in the neighbouring zone, where an arc would be many chords.
struct OtherZone : LinkedMap {
  OtherZone() {
    const auto kerb = New<IHostPolyline>(CLSID_HostPolyline);
    const auto arc = New<IHostCircularArc>(CLSID_HostCircularArc);
    // A half circle about (30, 0) that runs from (20, 0) to (40, 0). The kerb has the vertices 0,
    // 20, 40 and 60, and the arc is its segment 1.
    arc->PutCoordsByAngle(At(30, 0), std::numbers::pi, std::numbers::pi, 10);
    kerb.As<IHostPointCollection>()->AddPoint(At(0, 0));
    kerb.As<IHostPointCollection>()->AddPoint(At(20, 0));
    kerb.As<IHostCurve>()->AddSegment(arc);
    kerb.As<IHostPointCollection>()->AddPoint(At(60, 0));
    Add(kerbs, u"", 0, kerb);
    AddPoints({{60, 10}});
    editor.application().document().map()->putref_SpatialReference(ProjectedReference(kZone33));
    Show(dataset);
    Show(kerbs);
    EXPECT_EQ(HostEditor().StartEditing(workspace), S_OK);
    LookAt(30, 0, 100);
  }
  const Ref<IHostTable> kerbs = NewFeatures(u"Kerbs", hostGeometryPolyline);
};

TEST_F(OtherZone, LinksAndUnlinksWithoutHarmToArcs) {
  Pick(CLSID_LinkTool);
  Click(60, 0);
  Click(60, 10);
  EXPECT_EQ(Links(kerbs, 1), "0 0 0 1");
  Ref<IHostGeometry> shape;
  Ref<IHostSegment> arc;
  // Storing a link must not send the shape through the map's zone and back, which would replace
  // the arc by chords.
  Feature(kerbs, 1)->get_Shape(shape.Out());
  ASSERT_EQ(shape.As<IHostCurve>()->get_Segment(1, arc.Out()), S_OK);
  EXPECT_TRUE(arc.As<IHostCircularArc>());

  Pick(CLSID_UnlinkTool);
  Click(60, 10);
  EXPECT_EQ(Links(kerbs, 1), "0 0 0 0");
}

}  // namespace
}  // namespace linkwright

// Features whose vertices are linked to survey points, in the map editor.
#include "common/commands/survey_extensions.h"
#include "common/editing/feature_vertices.h"
#include "common/objects/survey_dataset_extension.h"
#include "fieldstore/testing/other_process.h"
#include "geodb/testing/workspace.h"
#include "host/testing/map_steps.h"
#include "idl/survey_editor.h"
#include "layerhost/links/match_vertices.h"
#include "layerhost/testing/edited_map.h"

namespace layerhost {
namespace {

using namespace testing;

// An entry reads as vertex, point and distance. Point 7 has vertex 0 at 3 and vertex 1 at 1, so it
// gets 1; point 8 has vertex 0 at 2 and vertex 2 at 5, so it gets 0.
TEST(VertexMatching, GivesEachPointItsNearestVertex) {
  const auto pairs = MatchVertices({{0, 7, 3}, {1, 7, 1}, {0, 8, 2}, {2, 8, 5}});
  ASSERT_EQ(pairs.size(), 2u);
  EXPECT_EQ(std::pair(pairs[0].vertex, pairs[0].point), std::pair(1, 7));
  EXPECT_EQ(std::pair(pairs[1].vertex, pairs[1].point), std::pair(0, 8));
}

// Runs from (x, 20) to (x, 50). Only vertex 0 names a survey point, whether or not that point lies
// there, so a test can hand in an ID that contradicts the place.
Ref<IHostGeometry> LinkedLine(double x, int32_t point) {
  const auto shape = New<IHostGeometry>(CLSID_HostPolyline);
  for (const double y : {20, 50}) shape.As<IHostPointCollection>()->AddPoint(geodb::testing::NewPoint(x, y));
  EXPECT_EQ(common::PutVertexIDs(shape, std::vector<common::VertexID>{{0, point}}), S_OK);
  return shape;
}

constexpr ui::Color kGreen = 0x00FF00, kRed = 0x0000FF;

// Each test starts with an empty class Fences that is related to the survey dataset and shown in
// the map, and with an edit session open. Tests about changes outside a session stop it first.
struct Links : EditedMap {
  Links() {
    const Ref<IHostSpatialReference> reference = ProjectedReference(26943);
    // With a thousand storage steps per unit, offsets of 0.015 and 0.03 stay distinct at 15 and 30
    // steps.
    reference->SetFalseOriginAndUnits(0, 0, 1000);  // 2 cm are near enough
    fences = geodb::testing::NewTable(workspace, u"Fences", hostGeometryPolyline, GUID_NULL, u"", reference)
                 .As<IHostFeatureClass>();
    // EXPECT and not ASSERT, because the ASSERT macros return from the function and can't be used
    // in a constructor.
    EXPECT_EQ(dataset.As<IFeatureClassConnectivity>()->Add(fences), S_OK);
    Ref<IHostName> name;
    fences.As<IHostDataset>()->GetFullName(name.Out());
    EXPECT_EQ(editor.AddData(name), S_OK);
    EXPECT_EQ(editor.application().editor().StartEditing(workspace), S_OK);
    Ref<IHostDisplayTransformation> view = View();
    // Fixes how far apart things look: at 1:500, 0.4 m in the map is 0.8 mm on the screen.
    view->put_MapScale(500);
    editor.view()->Refresh();
    driver.Idle();
  }
  // Drops what the test left unsaved. For tests that have already stopped editing this is a second
  // stop, whose result isn't looked at.
  ~Links() override { editor.application().editor().StopEditing(VARIANT_FALSE); }

  Ref<IHostDisplayTransformation> View() {
    Ref<IHostScreenDisplay> display;
    Ref<IHostDisplayTransformation> view;
    editor.application().get_Display(display.Out());
    display->get_DisplayTransformation(view.Out());
    return view;
  }
  // Reads from the desktop what is really on the screen, so the map window must lie uncovered.
  // Idle comes first to let pending drawing finish. FromMapPoint gives a place within the window:
  // with the window at left 200 and top 100, a place of (30, 40) is read from column 230 of row
  // 140. The mask drops the top byte, which the colour constants leave at zero.
  ui::Color At(double x, double y) {
    driver.Idle();
    ui::Point at;
    const ui::Rect window = ui::GetWindowRect(editor.mapWindow());
    View()->FromMapPoint(geodb::testing::NewPoint(x, y), &at.x, &at.y);
    return ui::GetBitmap(ui::DesktopBitmap())->Row(window.top + at.y)[window.left + at.x] & 0xFFFFFF;
  }
  Ref<IHostFeatureClass> AddTrees() {
    const Ref<IHostSpatialReference> reference = ProjectedReference(26943);
    reference->SetFalseOriginAndUnits(0, 0, 1000);
    const auto trees =
        geodb::testing::NewTable(workspace, u"Trees", hostGeometryPoint, GUID_NULL, u"", reference)
            .As<IHostFeatureClass>();
    Ref<IHostName> name;
    EXPECT_EQ(dataset.As<IFeatureClassConnectivity>()->Add(trees), S_OK);
    trees.As<IHostDataset>()->GetFullName(name.Out());
    EXPECT_EQ(editor.AddData(name), S_OK);
    return trees;
  }
  // Fills the sketch directly, without the mouse, so the vertices keep exactly the given offsets
  // from the survey points.
  void DrawFence(std::initializer_list<std::pair<double, double>> vertices) {
    auto& sketch = editor.application().editor().sketch();
    sketch.put_GeometryType(hostGeometryPolyline);
    for (const auto& [x, y] : vertices) sketch.AddPoint(geodb::testing::NewPoint(x, y), VARIANT_FALSE);
    EXPECT_EQ(editor.FinishSketch(), S_OK);
  }
  // With the pen; what happens meanwhile comes before the last corner.
  void DrawByHand(std::initializer_list<std::pair<double, double>> corners,
                  const std::function<void()>& meanwhile) {
    // The namespace is needed: a plain At would be the member above, which returns a colour and
    // not a place in the window.
    const auto click = [&](const std::pair<double, double>& at) {
      driver.Click(editor.mapWindow(), host::testing::At(editor, at.first, at.second));
    };
    host::testing::Use(driver, editor, [&] {
      host::testing::Press(driver, editor, u"&Draw Features");
      // Takes all corners but the last, so the list must hold at least one.
      std::for_each(corners.begin(), corners.end() - 1, click);
      meanwhile();
      click(*(corners.end() - 1));
      // F2 finishes the sketch; until then there is no feature for VertexAt to read.
      driver.Key(ui::VK_F2);
    });
  }
  // Fetches the feature anew each time, so it shows what was stored and not an object that a test
  // still holds. Vertices count from 0, features from 1.
  Ref<IHostPoint> VertexAt(int32_t vertex, int32_t feature = 1) {
    Ref<IHostFeature> fence;
    Ref<IHostGeometry> shape;
    Ref<IHostPoint> point;
    EXPECT_EQ(fences->GetFeature(feature, fence.Out()), S_OK);
    fence->get_ShapeCopy(shape.Out());
    shape.As<IHostPointCollection>()->get_Point(vertex, point.Out());
    return point;
  }
  // A result of 0 means that the vertex has no link; -1 is left only if the ID couldn't be read.
  int32_t LinkAt(int32_t vertex, int32_t feature = 1) {
    int32_t id = -1;
    VertexAt(vertex, feature)->get_ID(&id);
    return id;
  }

  Ref<IHostLayer> LayerAt(int32_t index) {
    Ref<IHostLayer> layer;
    EXPECT_EQ(editor.application().document().map()->get_Layer(index, layer.Out()), S_OK);
    return layer;
  }

  Ref<IHostFeatureClass> fences;
};

TEST_F(Links, ComeWithNewFeaturesAndGoWhenTheyAreUndone) {
  EXPECT_EQ(At(100, 20), kRed);
  // Points lie at (100, 20), (100, 60) and (180, 60). Vertex 0 is on its point and vertex 3 is 1
  // cm off, so both are linked; vertex 2 is 3 cm off and vertex 1 has no point near it.
  DrawFence({{100, 20}, {120, 50}, {100.03, 60}, {180.01, 60}});
  EXPECT_GT(LinkAt(0), 0);
  EXPECT_EQ(LinkAt(1), 0);
  EXPECT_EQ(LinkAt(2), 0);
  EXPECT_GT(LinkAt(3), 0);
  EXPECT_EQ(At(100, 20), kGreen);
  driver.Picture("links");
  // No Refresh is called, so undoing and redoing must by themselves make the map draw the point
  // anew.
  EXPECT_EQ(editor.application().document().operations().Undo(), S_OK);
  EXPECT_EQ(At(100, 20), kRed);
  EXPECT_EQ(editor.application().document().operations().Redo(), S_OK);
  EXPECT_EQ(At(100, 20), kGreen);
}

// Two centimetres are near enough, three aren't.
TEST_F(Links, OfPointsAreSaved) {
  const Ref<IHostFeatureClass> trees = AddTrees();
  for (const double x : {100.015, 100.03}) {
    Ref<IHostFeature> tree;
    ASSERT_EQ(trees->CreateFeature(tree.Out()), S_OK);
    EXPECT_EQ(tree->putref_Shape(geodb::testing::NewPoint(x, 20)), S_OK);
    EXPECT_EQ(tree->Store(), S_OK);
  }
  ASSERT_EQ(editor.application().editor().StopEditing(VARIANT_TRUE), S_OK);
  // Does for trees what LinkAt does for fences; a point shape has no vertices to pick from.
  const auto linked = [&](int32_t id) {
    Ref<IHostFeature> tree;
    Ref<IHostGeometry> shape;
    int32_t point = -1;
    EXPECT_EQ(trees->GetFeature(id, tree.Out()), S_OK);
    tree->get_ShapeCopy(shape.Out());
    shape.As<IHostPoint>()->get_ID(&point);
    return point;
  };
  EXPECT_GT(linked(1), 0);
  EXPECT_EQ(linked(2), 0);
}

// A pole and its lamp, for instance.
TEST_F(Links, LetPeopleDrawTwoFeaturesOnOnePoint) {
  const Ref<IHostFeatureClass> trees = AddTrees();
  int32_t count = 0;
  host::testing::Use(driver, editor, [&] {
    host::testing::Press(driver, editor, u"&Draw Features");
    // The click at 100 stands between the two at 180, so Windows can't take those for a double
    // click. The last one hits a point that already has a tree and must still add a third row.
    for (const double x : {180, 100, 180}) driver.Click(editor.mapWindow(), host::testing::At(editor, x, 20));
  });
  EXPECT_EQ(trees.As<IHostTable>()->RowCount(nullptr, &count), S_OK);
  EXPECT_EQ(count, 3);
}

// Both surveys have a point at one place. Imported features, for instance, name theirs; copies that were
// moved name one elsewhere.
TEST_F(Links, OfNewFeaturesStayWithTheirOwnPoints) {
  const auto point = NewPoint(u"T1", 100, 20).As<ISurveyPoint>();
  int32_t own = 0, fence = 0;
  EXPECT_EQ(point->get_UniqueID(&own), S_OK);
  // Stores a line whose first vertex names own, wherever x lies, and returns the link that is
  // left. Features get consecutive IDs, so counting the calls gives the one just made.
  const auto store = [&](double x) {
    Ref<IHostFeature> made;
    EXPECT_EQ(fences->CreateFeature(made.Out()), S_OK);
    EXPECT_EQ(made->putref_Shape(LinkedLine(x, own)), S_OK);
    EXPECT_EQ(made->Store(), S_OK);
    return LinkAt(0, ++fence);
  };
  // At 100 a point of the first survey lies just as near; the ID in the shape decides.
  EXPECT_EQ(store(100), own);
  // Ten units from own and with no other point beside it, the vertex loses the ID.
  EXPECT_EQ(store(110), 0);
  const int32_t other = store(180);
  EXPECT_TRUE(other != 0 && other != own);
  // With the survey layer hidden, an ID that fits its place is kept, but no new link is made to a
  // point that nobody sees.
  LayerAt(1)->put_Visible(VARIANT_FALSE);
  EXPECT_EQ(store(100), own);
  EXPECT_EQ(store(180), 0);
}

// As those of a kerb that is imported while the map is edited.
TEST_F(Links, OfArcsStayWhereTheirPointsLie) {
  const auto arc = New<IHostCircularArc>(CLSID_HostCircularArc);
  const auto kerb = New<IHostPolyline>(CLSID_HostPolyline);
  // The point lies off the middle of the arc, which is at x = 110, so a vertex set halfway along
  // would fail the checks below.
  const Ref<IHostPoint> through = geodb::testing::NewPoint(104, 23);
  Ref<IHostFeature> made;
  int32_t own = 0;
  double x = 0, y = 0;
  EXPECT_EQ(NewPoint(u"T1", 104, 23).As<ISurveyPoint>()->get_UniqueID(&own), S_OK);
  EXPECT_EQ(common::PutVertexIDs(through.As<IHostGeometry>(), std::vector<common::VertexID>{{0, own}}), S_OK);
  EXPECT_EQ(arc.As<IHostCircularArcConstruction>()->ConstructThreePoints(
                geodb::testing::NewPoint(100, 20), through, geodb::testing::NewPoint(120, 20)),
            S_OK);
  EXPECT_EQ(kerb.As<IHostCurve>()->AddSegment(arc), S_OK);
  ASSERT_EQ(fences->CreateFeature(made.Out()), S_OK);
  EXPECT_EQ(made->putref_Shape(kerb), S_OK);
  EXPECT_EQ(made->Store(), S_OK);
  EXPECT_EQ(LinkAt(2), own);
  EXPECT_EQ(VertexAt(2)->QueryCoords(&x, &y), S_OK);
  EXPECT_NEAR(x, 104, 1e-6);
  EXPECT_NEAR(y, 23, 1e-6);
}

// Its corner would go back to the former point with the next update. Dropped beside all points, or on its own
// one, where another survey has one, too, it stays with that.
TEST_F(Links, FollowADraggedVertexToAnotherPoint) {
  const Ref<IHostFeatureClass> trees = AddTrees();
  int32_t own = 0, other = 0, id = 0;
  EXPECT_EQ(NewPoint(u"T1", 100, 20).As<ISurveyPoint>()->get_UniqueID(&own), S_OK);
  EXPECT_EQ(NewPoint(u"T2", 140, 40).As<ISurveyPoint>()->get_UniqueID(&other), S_OK);
  Ref<IHostFeature> fence, tree;
  Ref<IHostGeometry> shape;
  ASSERT_EQ(fences->CreateFeature(fence.Out()), S_OK);
  ASSERT_EQ(fence->putref_Shape(LinkedLine(100, own)), S_OK);
  ASSERT_EQ(fence->Store(), S_OK);
  ASSERT_EQ(trees->CreateFeature(tree.Out()), S_OK);
  ASSERT_EQ(tree->putref_Shape(geodb::testing::NewPoint(100, 60)), S_OK);
  ASSERT_EQ(tree->Store(), S_OK);
  // Takes map coordinates. A drag starts where an earlier one left the vertex, so the order of the
  // calls matters.
  const auto drag = [&](std::pair<double, double> from, std::pair<double, double> to) {
    driver.Press(editor.mapWindow(), host::testing::At(editor, from.first, from.second));
    driver.MoveTo(editor.mapWindow(), host::testing::At(editor, to.first, to.second));
    driver.Release();
  };
  host::testing::Use(driver, editor, [&] {
    host::testing::Press(driver, editor, u"&Select Features");
    // The frame spans the fence, from y = 20 to 50, and the tree at y = 60, so both are selected
    // for the drags that follow.
    drag({90, 10}, {110, 70});
    host::testing::Press(driver, editor, u"&Move Vertices");
    // No point lies at (120, 30), so the link stays although the vertex is now away from T1.
    drag({100, 20}, {120, 30});
    EXPECT_EQ(LinkAt(0), own);
    drag({120, 30}, {100, 20});
    EXPECT_EQ(LinkAt(0), own);
    drag({100, 20}, {140, 40});
    EXPECT_EQ(LinkAt(0), other);
    drag({100, 60}, {140, 40});
  });
  // The variable still holds the object from before the drag, so the tree is fetched again.
  ASSERT_EQ(trees->GetFeature(1, tree.Out()), S_OK);
  ASSERT_EQ(tree->get_ShapeCopy(shape.Out()), S_OK);
  EXPECT_EQ(shape.As<IHostPoint>()->get_ID(&id), S_OK);
  EXPECT_EQ(id, other);
}

// A colleague has corrected the point since the corner was drawn.
TEST_F(Links, OfDrawnFeaturesStayWithPointsThatHaveMoved) {
  int32_t own = 0;
  EXPECT_EQ(NewPoint(u"T1", 105, 20).As<ISurveyPoint>()->get_UniqueID(&own), S_OK);
  // The vertex at 104 is a whole unit from T1 at 105, far over two centimetres, so only the ID in
  // the sketch can give the link.
  EXPECT_EQ(editor.application().editor().sketch().putref_Geometry(LinkedLine(104, own)), S_OK);
  EXPECT_EQ(editor.FinishSketch(), S_OK);
  EXPECT_EQ(LinkAt(0), own);
}

// Points of two datasets have the same IDs.
TEST_F(Links, OfFeaturesThatAreDrawnThroughAnotherDatasetsPointsAreNoLinks) {
  int32_t id = 0;
  EXPECT_EQ(NewPoint(u"T1", 105, 20).As<ISurveyPoint>()->get_UniqueID(&id), S_OK);
  EXPECT_EQ(editor.application().editor().StopEditing(VARIANT_TRUE), S_OK);
  EXPECT_TRUE(NewDataset(u"Harbour", 26943));
  EXPECT_EQ(editor.application().editor().StartEditing(workspace), S_OK);
  // The ID also exists in the fences' own dataset, where T1 lies 35 units from this vertex. Going
  // by the number alone would link them.
  EXPECT_EQ(editor.application().editor().sketch().putref_Geometry(LinkedLine(140, id)), S_OK);
  EXPECT_EQ(editor.FinishSketch(), S_OK);
  EXPECT_EQ(LinkAt(0), 0);
}

// Of the survey's second point.
bool AddFence(IHostFeatureClass* fences) {
  Ref<IHostFeature> fence;
  return fences->CreateFeature(fence.Out()) == S_OK && fence->putref_Shape(LinkedLine(100, 2)) == S_OK &&
         fence->Store() == S_OK;
}
// And deletes its third one.
bool WorkElsewhere() {
  Ref<IHostWorkspace> workspace;
  Ref<IHostFeatureClass> fences;
  Ref<ISurveyDataset> dataset;
  Ref<ISurveyClass> points;
  Ref<ISurveyObject> point;
  return New<IHostWorkspaceFactory>(CLSID_HostLocalWorkspaceFactory)
                 ->Open(geodb::testing::FilePath().get(), nullptr, workspace.Out()) == S_OK &&
         workspace.As<IHostFeatureWorkspace>()->OpenFeatureClass(String(u"Fences").get(), fences.Out()) ==
             S_OK &&
         AddFence(fences) &&
         common::FindSurveyDatasetExtension(workspace)->OpenSurveyDataset(String(u"Demo").get(),
                                                                          dataset.Out()) == S_OK &&
         dataset.As<ISurveyClassContainer>()->get_SurveyClassByName(String(u"Point").get(), points.Out()) ==
             S_OK &&
         points->GetSurveyObject(3, point.Out()) == S_OK && point->Delete() == S_OK;
}
struct Others {
  survey_testing::OtherProcess other{u"Pellion.exe", WorkElsewhere};
};
// Bases are built in the order named and destroyed in reverse, so the other process is there
// before the map editor is set up and until after it is gone.
struct LinksOfOthers : Others, Links {};

// Point 2 goes to (103, 22). The dataset is a parameter because the other process passes the one
// it opened and a test in this process passes its own.
bool MoveSecondPoint(ISurveyDataset* dataset) {
  Ref<ISurveyPoint> point;
  return com::Query<ISurveyPointContainer>(dataset)->get_Point(2, point.Out()) == S_OK &&
         point.As<IGraphicsObject>()->putref_Geometry(
             geodb::testing::NewPoint(103, 22).As<IHostGeometry>()) == S_OK &&
         point->Store() == S_OK;
}
// Opens its own objects, like WorkElsewhere, while the fixture's edit session stays open in the
// first process.
bool MoveElsewhere() {
  Ref<IHostWorkspace> workspace;
  Ref<ISurveyDataset> dataset;
  return New<IHostWorkspaceFactory>(CLSID_HostLocalWorkspaceFactory)
                 ->Open(geodb::testing::FilePath().get(), nullptr, workspace.Out()) == S_OK &&
         common::FindSurveyDatasetExtension(workspace)->OpenSurveyDataset(String(u"Demo").get(),
                                                                          dataset.Out()) == S_OK &&
         MoveSecondPoint(dataset);
}
struct Colleague {
  survey_testing::OtherProcess colleague{u"Pellion.exe", MoveElsewhere};
};
struct DrawnByHand : Colleague, Links {};

// A corner that was taken back has left no link.
TEST_F(DrawnByHand, StaysWithPointsThatOthersMoveMeanwhile) {
  // Three corners are clicked, Ctrl+Z takes back (100, 60), and then point 2 moves. The finished
  // line has the vertices (180, 20), (100, 20) and (140, 40), of which the first two were clicked
  // on points 3 and 2.
  DrawByHand({{180, 20}, {100, 20}, {100, 60}, {140, 40}}, [&] {
    driver.Key('Z', {ui::VK_CONTROL});
    EXPECT_TRUE(colleague.Work());
  });
  double x = 0;
  EXPECT_EQ(VertexAt(1)->get_X(&x), S_OK);
  // The vertex was clicked at 100 and has followed point 2 to 103; the tolerance is one storage
  // step.
  EXPECT_NEAR(x, 103, 1e-3);
  EXPECT_EQ(LinkAt(0), 3);
  EXPECT_EQ(LinkAt(1), 2);
  EXPECT_EQ(LinkAt(2), 0);
}

TEST_F(Links, AreNoneOfFeaturesDrawnByHandWhileThatIsSwitchedOff) {
  Ref<ISurveyLinkExtension> links;
  ASSERT_EQ(common::FindSurveyExtension(editor.application().Unknown(), CLSID_SurveyLinkExtension, &links),
            S_OK);
  links->put_AutoLinkDorovaVovere(VARIANT_FALSE);
  // Point 3 lies at (180, 20), so vertex 0 would be linked to it if the switch were on.
  DrawByHand({{180, 20}, {100, 60}}, [] {});
  EXPECT_EQ(LinkAt(0), 0);
}

// Features by field codes lie some millimetres beside their points until they are updated. Where people see
// the distance, they mean what they click.
TEST_F(Links, ComeWithCornersDrawnWhereAFeatureHardlyLeavesItsPoint) {
  // The first two vertices are 5 cm from points 2 and 3, the last is 40 cm from the one at (100,
  // 60). All are too far for a link, but at 1:500 the 5 cm are a tenth of a millimetre on the
  // screen.
  DrawFence({{100.05, 20}, {179.95, 20}, {100.4, 60}});
  ASSERT_EQ(LinkAt(0) + LinkAt(1) + LinkAt(2), 0);
  // The first two clicks come near the vertices at 100.05 and 179.95, which seem to lie on their
  // points, and so get links. The last one meets a vertex that is visibly off its point and stays
  // there unlinked.
  DrawByHand({{100.4, 20}, {179.6, 20}, {100.4, 60}}, [] {});
  EXPECT_EQ(LinkAt(0, 2), 2);
  EXPECT_EQ(LinkAt(1, 2), 3);
  EXPECT_EQ(LinkAt(2, 2), 0);
  double x = 0;
  EXPECT_EQ(VertexAt(2, 2)->get_X(&x), S_OK);
  EXPECT_NEAR(x, 100.4, 1e-6);
}

// Points of two datasets have the same IDs.
TEST_F(Links, OfFeaturesDrawnByHandAreNoneToAnotherDatasetsPoints) {
  EXPECT_EQ(editor.application().editor().StopEditing(VARIANT_TRUE), S_OK);
  dataset = NewDataset(u"Harbour", 26943);
  InstallModel(dataset, CLSID_PointModel);
  survey = NewSurvey(u"Piers");
  NewPoint(u"1", 60, 40);
  NewPoint(u"2", 140, 40);
  EXPECT_EQ(editor.application().document().map()->AddLayer(NewLayer(dataset), 0), S_OK);
  EXPECT_EQ(editor.application().editor().StartEditing(workspace), S_OK);
  driver.Idle();
  // Corner 0 lies on the new dataset's point 2, which moves before the last click. Keeping its
  // number would link the fence to point 2 of the first dataset. Corner 1 lies on point 3 of that
  // first dataset, to which the fences are related.
  DrawByHand({{140, 40}, {180, 20}, {120, 30}}, [&] { EXPECT_TRUE(MoveSecondPoint(dataset)); });
  EXPECT_EQ(LinkAt(0), 0);
  EXPECT_EQ(LinkAt(1), 3);
}

// The survey explorer follows, too.
TEST_F(LinksOfOthers, AreDrawnWithTheMap) {
  ASSERT_EQ(editor.application().editor().StopEditing(VARIANT_TRUE), S_OK);
  Ref<ISurveyEditor> surveys;
  const auto points = New<IMultiObjectResultSetDef>(CLSID_MultiObjectResultSetDef);
  int32_t count = 0;
  ASSERT_EQ(common::FindSurveyExtension(editor.application().Unknown(), CLSID_SurveyEditor, &surveys), S_OK);
  points->AddDef(String(u"Point").get(), Class<ISurveyClass>(u"Point"), nullptr, nullptr, VARIANT_FALSE);
  ASSERT_EQ(surveys->NewResultSet(nullptr, points, voskSurveyRSViewList, nullptr), S_OK);
  // The result set is already open, so it has to notice a deletion made by another process.
  ASSERT_TRUE(other.Work());
  Ref<IHostEnvelope> area;
  ASSERT_EQ(editor.view()->get_Extent(area.Out()), S_OK);
  for (const double x : {5000, 100}) {  // links are read again where one looks
    // Goes far away and comes back, so the fence comes into view anew after the other process has
    // written.
    area->CenterAt(geodb::testing::NewPoint(x, 30));
    EXPECT_EQ(editor.view()->put_Extent(area), S_OK);
    editor.view()->Refresh();
    driver.Idle();
  }
  EXPECT_EQ(At(100, 20), kGreen);
  EXPECT_EQ(surveys->get_ActiveResultSetSize(&count), S_OK);
  EXPECT_EQ(count, 5);
}

TEST_F(Links, OfFeaturesThatCameOutsideOfASessionAreDrawnWithTheMap) {
  ASSERT_EQ(editor.application().editor().StopEditing(VARIANT_TRUE), S_OK);
  // No session is open, so the link has to be found when Refresh draws the map.
  ASSERT_TRUE(AddFence(fences));
  editor.view()->Refresh();
  EXPECT_EQ(At(100, 20), kGreen);
}

TEST_F(Links, LinesAreAsVisibleAsTheirPoints) {
  DrawFence({{100, 20}, {120, 50}});
  Ref<IHostFeature> fence;
  Ref<IHostGeometry> shape;
  Ref<IHostPoint> point;
  auto& session = editor.application().editor();
  EXPECT_EQ(session.StartOperation(), S_OK);
  EXPECT_EQ(fences->GetFeature(1, fence.Out()), S_OK);
  fence->get_ShapeCopy(shape.Out());
  const auto vertices = shape.As<IHostPointCollection>();
  vertices->get_Point(0, point.Out());
  point->PutCoords(80, 20);  // away from its survey point
  // The point goes back into the shape with its ID, so the link remains while the vertex is 20
  // units from its survey point.
  vertices->UpdatePoint(0, point);
  EXPECT_EQ(fence->putref_Shape(shape), S_OK);
  EXPECT_EQ(fence->Store(), S_OK);
  EXPECT_EQ(session.StopOperation(String(u"Move").get()), S_OK);
  editor.view()->Refresh();
  EXPECT_EQ(At(80, 20), kRed);
  // Halfway between the vertex at 80 and the point at 100, where the fence itself doesn't pass,
  // colour comes from the line that joins the two.
  EXPECT_NE(At(90, 20), 0xFFFFFFu);
  driver.Picture("link_line");

  // Survey a holds the linked point, so the joining line goes with it while the vertex stays
  // marked.
  EXPECT_EQ(LayerAt(1).As<ISurveyLayer>()->RemoveSurvey(a), S_OK);
  editor.view()->Refresh();
  EXPECT_EQ(At(80, 20), kRed);
  EXPECT_EQ(At(90, 20), 0xFFFFFFu);
}

TEST_F(Links, LinesFollowTheirPoints) {
  constexpr ui::Color kWhite = 0xFFFFFF;
  Ref<ISurveyPoint> point;
  DrawFence({{100, 20}, {120, 50}});
  ASSERT_EQ(dataset.As<ISurveyPointContainer>()->get_Point(LinkAt(0), point.Out()), S_OK);
  auto& session = editor.application().editor();
  // Each move is an operation of its own, so the single Undo at the end takes back just the last
  // one.
  const auto move = [&](double x, double y) {
    EXPECT_EQ(session.StartOperation(), S_OK);
    EXPECT_EQ(
        point.As<IGraphicsObject>()->putref_Geometry(geodb::testing::NewPoint(x, y).As<IHostGeometry>()),
        S_OK);
    EXPECT_EQ(point->Store(), S_OK);
    EXPECT_EQ(session.StopOperation(String(u"Move").get()), S_OK);
  };
  move(160, 20);
  EXPECT_NE(At(140, 20), kWhite);
  // Where something else is drawn anew, far from the fence, they stay.
  Ref<IHostScreenDisplay> display;
  const auto part = New<IHostInvalidArea>(CLSID_HostInvalidArea);
  editor.application().get_Display(display.Out());
  part->put_Display(display);
  part->Add(geodb::testing::NewPoint(140, 20));
  EXPECT_EQ(part->Invalidate(kHostAllCaches), S_OK);
  EXPECT_NE(At(140, 20), kWhite);
  // From (100, 20) to (160, 40) the line rises one unit in three: it passes (130, 30) and leaves
  // (140, 20) white.
  move(160, 40);
  EXPECT_EQ(At(140, 20), kWhite);
  EXPECT_NE(At(130, 30), kWhite);
  EXPECT_EQ(editor.application().document().operations().Undo(), S_OK);
  EXPECT_NE(At(140, 20), kWhite);
  EXPECT_EQ(At(130, 30), kWhite);
}

TEST_F(Links, FollowWhatIsRelated) {
  auto& session = editor.application().editor();
  const auto relations = dataset.As<IFeatureClassConnectivity>();
  // Changes the relation between two sessions, with the edits so far saved. Add and Remove have
  // the same signature, so either can be passed in.
  const auto change = [&](HRESULT (IFeatureClassConnectivity::*member)(IHostFeatureClass*)) {
    EXPECT_EQ(session.StopEditing(VARIANT_TRUE), S_OK);
    EXPECT_EQ((relations.get()->*member)(fences), S_OK);
    EXPECT_EQ(session.StartEditing(workspace), S_OK);
  };
  change(&IFeatureClassConnectivity::Remove);
  DrawByHand({{100, 20}, {120, 50}}, [] {});
  EXPECT_EQ(LinkAt(0), 0);
  change(&IFeatureClassConnectivity::Add);
  DrawFence({{100, 60}, {120, 50}});
  EXPECT_EQ(At(100, 60), kGreen);
}

// Two layers show the first survey; hiding and removing one of them takes nothing from the other.
TEST_F(Links, KnowWhatTheMapShows) {
  Ref<ISurveyLinkExtension> links;
  ASSERT_EQ(common::FindSurveyExtension(editor.application().Unknown(), CLSID_SurveyLinkExtension, &links),
            S_OK);
  const auto map = editor.application().document().map();
  const auto count = [&] {
    Ref<IEnumSurvey> surveys;
    int number = 0;
    EXPECT_EQ(links->get_VisibleSurveys(surveys.Out()), S_OK);
    for (Ref<ISurvey> survey; surveys->Next(survey.Out()) == S_OK && survey;) ++number;
    return number;
  };
  const int before = count();
  // Survey a is on the map already, so a second layer of it mustn't raise the number: surveys are
  // counted, not layers.
  const Ref<IHostLayer> second = NewLayer(a);
  ASSERT_EQ(map->AddLayer(second, 0), S_OK);
  EXPECT_EQ(count(), before);
  second->put_Visible(VARIANT_FALSE);
  EXPECT_EQ(map->DeleteLayer(second), S_OK);
  EXPECT_EQ(count(), before);
}

}  // namespace
}  // namespace layerhost

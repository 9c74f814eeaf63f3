// Points are merged by clicking them on the map.
#include <cmath>
#include <filesystem>
#include <span>

#include "common/editing/feature_vertices.h"
#include "common/tool_forms/object_edit.h"
#include "common/tool_forms/sketch_vertices.h"
#include "fieldpages/testing/survey_database.h"
#include "fieldstore/internal.h"
#include "geodb/testing/busy_database.h"
#include "geodb/testing/workspace.h"
#include "idl/host_array.h"
#include "linework/testing/cogo_dataset.h"
#include "markcraft/merge/merge_report.h"
#include "markcraft/merge/point_merge.h"
#include "markcraft/resource_ids.h"
#include "markcraft/testing/edited_points.h"

namespace markcraft {
namespace {

// Collects the calls it gets as one string, so that a test can check their order and content with
// a single comparison, as in "B, finished; ".
struct Listener final : com::Object<Listener, ISurveyPointMergeToolEvents> {
  HRESULT OnMergeStarted() override {
    events += "started; ";
    return S_OK;
  }
  HRESULT OnMergeFinished(SAFEARRAY** values, int32_t count) override {
    // The loop is bounded by the array's own size, not by the count argument, which serves the
    // check after it. Elements that aren't strings are passed over without a trace in the log.
    for (const VARIANT& value : std::span(static_cast<VARIANT*>((*values)->data), (*values)->count)) {
      if (value.vt == VT_BSTR) events += os::ToUtf8(std::u16string(value.bstrVal)) + ", ";
    }
    events += count > 5 ? "finished; " : "finished without values; ";
    return S_OK;
  }
  std::string events;
};

// Points that a test needs from the outset are made before Begin(), which starts the editor and
// then picks the merge tool, so that the next map click already goes to the tool.
struct MergeToolTest : EditedPoints {
  using EditedPoints::EditedPoints;
  void Begin() {
    Start();
    Pick(CLSID_SurveyPointMergeTool);
  }
};

// Of two in one place those are meant that the map shows.
struct PointsInOnePlace : MergeToolTest {
  PointsInOnePlace() : MergeToolTest({CLSID_PointModel, CLSID_COGOModel}) {}

  // Of another project.
  Ref<IKVPoint> AddOld() {
    // The coordinate is at 1000, 2000, exactly where the tests put A, so a click there can't tell
    // the two apart by distance. It is added before Store(), so point and coordinate are stored
    // together.
    const Ref<ISurvey> archive = NewSurvey(u"Archive");
    const Ref<IKVPoint> old = NewPoint(u"old", archive);
    EXPECT_EQ(old->AddCoordinate(NewCoordinate(1000, 2000, {}, archive)), S_OK);
    Store(old);
    return old;
  }
  // The first click chooses the point to merge from, the second the one to merge to. If the map
  // shows two points here, the second click has to take the other one; if it shows one, both
  // clicks hit the same point and the tool objects with a message.
  void ClickTwice() {
    for (int click = 0; click < 2; ++click) ClickMap(1000, 2000);
  }
};

// Both halves expect the message about choosing one point twice, since A is the only point that
// can be seen at the place. First the other project's point isn't in the layer at all, then it is
// in a layer that is switched off.
TEST_F(PointsInOnePlace, LeaveHiddenOnesAlone) {
  NewPoint(u"A", 1000, 2000);
  Begin();
  AddOld();
  const std::string before = Points();
  // The answer is queued before the clicks because the message comes up during the second one.
  // That no step is left afterwards proves that the message appeared.
  driver.Answer(ui::IDOK);
  ClickTwice();
  EXPECT_EQ(driver.StepsLeft(), 0u);
  // The first point is still held after the message. Without Escape the next click would count as
  // a second one.
  driver.Key(ui::VK_ESCAPE);

  Ref<IHostName> name;
  Ref<IHostLayer> all;
  ASSERT_EQ(dataset->GetFullName(name.Out()), S_OK);
  ASSERT_EQ(editor.AddData(name), S_OK);
  ASSERT_EQ(editor.application().document().map()->get_Layer(0, all.Out()), S_OK);
  EXPECT_EQ(all->put_Visible(VARIANT_FALSE), S_OK);
  editor.view()->Refresh();
  driver.Idle();
  driver.Answer(ui::IDOK);
  ClickTwice();
  EXPECT_EQ(driver.StepsLeft(), 0u) << "its layer is switched off";
  EXPECT_EQ(Points(), before);
}

// A layer shows points of other projects, too, that computations start from.
TEST_F(PointsInOnePlace, AreMergedWithOnesThatOthersLend) {
  // The clicks are the same as in the test before, but here they merge. The difference is the
  // computation of the fixture's own project, which takes the other project's point as input and
  // so brings it into the layer.
  NewPoint(u"A", 1000, 2000);
  Begin();
  Ref<IComputation> computation;
  ASSERT_EQ(Class<IComputationClass>(u"COGO_DirDist")->NewComputation(survey, computation.Out()), S_OK);
  const auto parts = computation.As<IRelsEdit>();
  EXPECT_EQ(parts->AddRel(AddOld().As<ISurveyObject>(), voskSurveyPointRoleInput, VARIANT_TRUE), S_OK);
  // The relation has to be stored before the clicks, as the map's layer reads what is in the
  // dataset.
  EXPECT_EQ(computation->Store(), S_OK);
  ClickTwice();
  // Both points lie at 1000, so their mean is 1000 as well; that the merge took place shows in A
  // being the one point listed and in no message having come up.
  EXPECT_EQ(Points(), "A 1000.000 2000.000; ");
}

// A copy of the workspace has the same points under the same IDs, which a colleague has moved.
TEST_F(PointsInOnePlace, StayWhenAPointOfAnotherWorkspaceIsClicked) {
  // The click at 1000 takes a point of the edited dataset, the one at 1010 the copy's A. As IDs
  // are equal across the two, comparing IDs alone would take different points for the same one;
  // the workspace has to be compared, too.
  OtherDataset copy;
  Ref<IHostName> name;
  copy.NewPoint(u"A", 1010, 2000);
  for (const char16_t* own : {u"A", u"B"}) NewPoint(own, 1000, 2000);
  Begin();
  ASSERT_EQ(copy.dataset->GetFullName(name.Out()), S_OK);
  ASSERT_EQ(editor.AddData(name), S_OK);
  driver.Idle();
  // The text is checked while the message is open, then the message is closed from within the same
  // step, since the click that caused it doesn't return before that.
  driver.Next([&] {
    EXPECT_TRUE(driver.Text().starts_with(u"Points could not be merged! They belong to different"))
        << os::ToUtf8(driver.Text());
    driver.Click(ui::IDOK);
  });
  for (const double x : {1000.0, 1010.0}) ClickMap(x, 2000);
  EXPECT_EQ(Points(), "A 1000.000 2000.000; B 1000.000 2000.000; ");
}

// Goes through one session with the tool: cancelling, choosing the same point twice, merging,
// undoing and merging two points in one place. Each part relies on the state that the one before
// has left, so the order of the steps matters.
TEST_F(MergeToolTest, TakesPointsThatAreClicked) {
  for (const auto& [name, x] : {std::pair{u"A", 1000.0}, {u"B", 1010.0}, {u"C", 1050.0}, {u"D", 1050.0004}})
    NewPoint(name, x, 2000);
  Begin();
  const auto listener = com::Make<Listener>();
  const auto extension = Extension<ISurveyPointMergeToolExtension>(CLSID_SurveyPointMergeToolExtension);
  uint32_t cookie = 0;
  // The events come from the extension, not from the tool, so the listener is attached there. It
  // stays attached until the Unadvise at the end.
  ASSERT_EQ(com::Advise(extension, listener, ISurveyPointMergeToolEvents::iid, &cookie), S_OK);

  ClickMap(1000, 2000);
  driver.MoveTo(editor.mapWindow(), host::testing::At(editor, 1040, 2000));
  driver.Picture("merge_line");
  // The top byte of a pixel isn't part of its colour and is masked off before the comparison.
  const auto isBlue = [](uint32_t pixel) { return (pixel & 0xFFFFFF) == ui::Rgb(0, 0, 255); };
  EXPECT_GT(std::ranges::count_if(host::testing::PictureOf(editor.mapWindow()), isBlue), 1000) << "the line";
  driver.Key(ui::VK_ESCAPE);
  ClickMap(1010, 2000);
  // A right click on A while B is held must not count as the second click. The empty undo name
  // shows that nothing was merged, and the next click at 1010 starts anew with B.
  driver.RightClick(editor.mapWindow(), host::testing::At(editor, 1000, 2000));
  driver.Key(ui::VK_ESCAPE);  // a menu
  driver.Idle();
  EXPECT_EQ(NextUndo(), u"");
  ClickMap(1010, 2000);
  driver.Next([&] {
    EXPECT_EQ(driver.Text(), u"Can not merge the same survey point. Please choose another survey point.");
    driver.Click(ui::IDOK);
  });
  ClickMap(1010, 2000);
  EXPECT_EQ(driver.StepsLeft(), 0u);
  // Drops what the earlier clicks have logged. The expected text then has no "started; ", because
  // the second click of a merge doesn't report a start.
  listener->events.clear();
  // B is still held after the message, so this one click completes the merge. A gets the mean of
  // both places, (1010 + 1000) / 2 = 1005, and B is gone. D, at 1050.0004, is printed as 1050.000.
  ClickMap(1000, 2000);
  EXPECT_EQ(Points(), "A 1005.000 2000.000; C 1050.000 2000.000; D 1050.000 2000.000; ");
  EXPECT_EQ(listener->events, "B, finished; ");
  // Takes the pointer off the map and lets the driver's time run before the picture is taken, so
  // that nothing drawn for the pointer differs between the two pictures. The first is taken before
  // the refresh, the second after it; if they are equal, the merge itself had already redrawn the
  // map.
  const auto map = [&] {
    driver.MoveTo(editor.statusBar().hwnd(), {5, 5});
    driver.Advance(1000);
    return host::testing::PictureOf(editor.mapWindow());
  };
  const auto shown = map();
  editor.view()->Refresh();
  EXPECT_TRUE(map() == shown) << "the map shows B where it was";
  Ref<IHostArray> coordinates;
  int32_t count = 0;
  EXPECT_EQ(extension->GetMergedCoordinates(coordinates.Out(), &count), S_OK);
  EXPECT_EQ(count, 1);

  // With one point held, undo takes back just that choice. The merge before it stays the next
  // thing to undo, and A is still at 1005 below. The two clicks that follow therefore form a whole
  // new pair.
  ClickMap(1050, 2000);
  Undo();
  EXPECT_EQ(NextUndo(), u"Merge From ->To Point");
  ClickMap(1050, 2000);
  ClickMap(1050, 2000);
  EXPECT_EQ(Points(), "A 1005.000 2000.000; C 1050.000 2000.000; ") << "of two in one place the first";
  // The test lets go of its own reference first, so that it doesn't hold the merged coordinates
  // itself while editing stops.
  coordinates.Reset();
  EXPECT_EQ(editor.application().editor().StopEditing(VARIANT_FALSE), S_OK);
  EXPECT_EQ(extension->GetMergedCoordinates(coordinates.Out(), &count), S_FALSE)
      << "they would keep their dataset open";
  com::Unadvise(extension, ISurveyPointMergeToolEvents::iid, &cookie);
}

// What can't be stored is asked about before the form reads its point again.
TEST_F(MergeToolTest, TheFormShowsWhereThePointLiesNow) {
  const Ref<IKVPoint> point = NewPoint(u"A", 1000, 2000);
  NewPoint(u"B", 1010, 2000);
  Begin();
  ShowForm(point);
  ZoomTo(990, 1990, 1020, 2010);
  // The field is found by the text it shows, so this has to be the easting exactly as the form
  // prints it. Ctrl+A selects it all, and typing then replaces it with something that isn't a
  // number.
  driver.Click(FieldWith(u"1000.000"));
  driver.Key('A', {ui::VK_CONTROL});
  driver.Type(u"10x");
  // The checks at the top of the second round show what No has done: the points are unmerged and
  // the wrong input is still in the field. Yes gives the input up and lets the merge go on, to
  // (1010 + 1000) / 2 = 1005. The question comes with the second click, so its answer is queued
  // just before that.
  for (const int answer : {ui::IDNO, ui::IDYES}) {
    EXPECT_EQ(Points(), "A 1000.000 2000.000; B 1010.000 2000.000; ");
    EXPECT_TRUE(FieldWith(u"10x"));
    ClickMap(1010, 2000);
    driver.Answer(answer);
    ClickMap(1000, 2000);
  }
  EXPECT_EQ(Points(), "A 1005.000 2000.000; ");
  EXPECT_TRUE(FieldWith(u"1005.000"));
}

// Through B, which lies beside A, and C.
struct DrawnLineTest : MergeToolTest {
  // Fills points and ids in step, so that index 0 is A, 1 is B and 2 is C in both. The line gets
  // corners at B and C alone; A stays off it until a test merges or adds it.
  void Draw() {
    for (const auto& [name, x] : {std::pair{u"A", 1000.0}, {u"B", 1010.0}, {u"C", 1050.0}}) {
      points.push_back(NewPoint(name, x, 2000).As<ISurveyPoint>());
      EXPECT_EQ(points.back()->get_UniqueID(&ids.emplace_back()), S_OK);
    }
    Begin();
    ASSERT_EQ(common::FindSurveyExtension(editor.application().Unknown(), CLSID_SurveyEditor, &surveys),
              S_OK);
    sketch = common::FindEditSketch(surveys);
    ASSERT_EQ(sketch->put_GeometryType(hostGeometryPolyline), S_OK);
    for (const int i : {1, 2}) EXPECT_EQ(common::AddSketchVertex(sketch, points[i]), S_OK);
    ZoomTo(990, 1980, 1060, 2020);
  }
  // "0 1000; ": the point's place in the list, and the easting.
  std::string Drawn() {
    Ref<IHostGeometry> shape;
    std::vector<common::FeatureVertex> corners;
    std::string text;
    EXPECT_EQ(sketch->get_Geometry(shape.Out()), S_OK);
    EXPECT_EQ(common::ReadVertices(shape, &corners), S_OK);
    // A corner linked to none of the three points isn't found and gets the number 3, the size of
    // the list, so a lost link shows up in the text instead of passing for a point.
    for (const common::FeatureVertex& corner : corners)
      text += std::to_string(std::ranges::find(ids, corner.id) - ids.begin()) + " " +
              std::to_string(std::lround(corner.x)) + "; ";
    return text;
  }
  Ref<ISurveyEditor> surveys;
  Ref<IHostEditSketch> sketch;
  std::vector<Ref<ISurveyPoint>> points;
  std::vector<int32_t> ids;
};

// The corner would stay beside the point, without a link.
TEST_F(DrawnLineTest, GoesOnFromTheMergedPoint) {
  Draw();
  // B is merged into A, so the corner has to change both its link, from 1 to 0, and its place,
  // from 1010 to the mean 1005. Undo has to bring back both together.
  ClickMap(1010, 2000);
  ClickMap(1000, 2000);
  EXPECT_EQ(Drawn(), "0 1005; 2 1050; ");
  Undo();
  EXPECT_EQ(Drawn(), "1 1010; 2 1050; ");
}

// Else a line of no length would lead from the point to itself.
TEST_F(DrawnLineTest, HasOneCornerWhereItsPointsAreMerged) {
  Draw();
  // The last argument names the point whose corner the new one goes in front of, so A comes before
  // B and the line runs 1000, 1010, 1050. After the merge the first two would both be A at 1005;
  // one of them is dropped, and undo restores it.
  EXPECT_EQ(common::AddSketchVertex(sketch, points[0], ids[1]), S_OK);
  EXPECT_EQ(Drawn(), "0 1000; 1 1010; 2 1050; ");
  ClickMap(1010, 2000);
  ClickMap(1000, 2000);
  EXPECT_EQ(Drawn(), "0 1005; 2 1050; ");
  Undo();
  EXPECT_EQ(Drawn(), "0 1000; 1 1010; 2 1050; ");
}

// Not only with the next undo, whatever that takes back.
TEST_F(DrawnLineTest, LosesTheCornerOfADeletedPoint) {
  Draw();
  EXPECT_EQ(common::EditObjects(surveys, u"Delete",
                                [&](ISurveyEditorSketch* edit) {
                                  // The deleted point is also handed to the edit, whose result
                                  // becomes that of the whole operation.
                                  const auto point = points[1].As<ISurveyObject>();
                                  EXPECT_EQ(point->Delete(), S_OK);
                                  return edit->AddObject(point);
                                }),
            S_OK);
  // The corner has to be gone once the editor has been idle, before any undo. The undo after it
  // then has to return the point's corner as well.
  driver.Idle();
  EXPECT_EQ(Drawn(), "2 1050; ");
  Undo();
  EXPECT_EQ(Drawn(), "1 1010; 2 1050; ");
}

// Typed one after the other, the last one wrongly.
TEST_F(EditedPoints, EachBecomesAFeatureOfItsOwn) {
  const auto trees = geodb::testing::NewTable(workspace, u"Trees", hostGeometryPoint);
  Ref<IHostName> name;
  Ref<ISurveyEditor> surveys;
  Ref<IHostGeometry> shape;
  Ref<IHostFeature> tree;
  Start();
  ASSERT_EQ(trees.As<IHostDataset>()->GetFullName(name.Out()), S_OK);
  ASSERT_EQ(editor.AddData(name), S_OK);
  ASSERT_EQ(common::FindSurveyExtension(editor.application().Unknown(), CLSID_SurveyEditor, &surveys), S_OK);
  std::vector<int32_t> points;
  // Acts like typing a point in: it is created in an edit operation of its own, so that one Undo()
  // takes back one point, and joins the sketch after that operation has ended. The IDs are kept in
  // the order in which the features are expected.
  const auto type = [&](const char16_t* called, double easting) {
    int32_t id = 0;
    EXPECT_EQ(editor.application().editor().StartOperation(), S_OK);
    const auto point = NewPoint(called, easting, 1000).As<ISurveyPoint>();
    EXPECT_EQ(editor.application().editor().StopOperation(String(u"Create Point").get()), S_OK);
    EXPECT_EQ(common::AddSketchVertex(common::FindEditSketch(surveys), point), S_OK);
    point->get_UniqueID(&id);
    points.push_back(id);
  };
  type(u"A", 2000);
  type(u"B", 2010);
  type(u"C", 2999);
  // Takes back C along with its corner, so its ID has to leave the list, too. What remains to be
  // finished is A, B and D.
  Undo();
  points.pop_back();
  type(u"D", 2020);
  const auto again = Find(u"D").As<ISurveyPoint>();  // the end of two rows of trees
  // D is now in the sketch twice in a row but must yield one feature. Hence there are three, and
  // asking for a fourth fails.
  EXPECT_EQ(common::AddSketchVertex(common::FindEditSketch(surveys), again), S_OK);
  EXPECT_EQ(editor.FinishSketch(), S_OK);
  for (int32_t i = 0; i < 3; ++i) {
    int32_t id = 0;
    // Feature IDs start at 1, the list of points at 0.
    ASSERT_EQ(trees.As<IHostFeatureClass>()->GetFeature(i + 1, tree.Out()), S_OK);
    EXPECT_EQ(tree->get_ShapeCopy(shape.Out()), S_OK);
    EXPECT_EQ(shape.As<IHostPoint>()->get_ID(&id), S_OK);
    EXPECT_EQ(id, points[i]);
  }
  EXPECT_NE(trees.As<IHostFeatureClass>()->GetFeature(4, tree.Out()), S_OK);

  // Another row ends at D.
  type(u"E", 2050);
  // This row holds E and D. E adds a feature, while D has had one since the first row and gets no
  // second, so the count goes from 3 to 4.
  EXPECT_EQ(common::AddSketchVertex(common::FindEditSketch(surveys), again), S_OK);
  EXPECT_EQ(editor.FinishSketch(), S_OK);
  int32_t count = 0;
  EXPECT_EQ(trees.As<IHostFeatureClass>()->FeatureCount(nullptr, &count), S_OK);
  EXPECT_EQ(count, 4);
}

// The end of one row was typed for that of another by mistake, and put right.
TEST_F(EditedPoints, StayForOthersThatNeedThem) {
  const auto trees = geodb::testing::NewTable(workspace, u"Trees", hostGeometryPoint);
  std::vector<int32_t> ids;
  Ref<IHostName> name;
  Ref<ISurveyEditor> surveys;
  Start();
  ASSERT_EQ(trees.As<IHostDataset>()->GetFullName(name.Out()), S_OK);
  ASSERT_EQ(editor.AddData(name), S_OK);
  ASSERT_EQ(common::FindSurveyExtension(editor.application().Unknown(), CLSID_SurveyEditor, &surveys), S_OK);
  const auto sketch = common::FindEditSketch(surveys);
  const auto first = NewPoint(u"A", 1000, 1000).As<ISurveyPoint>(),
             other = NewPoint(u"B", 1010, 1000).As<ISurveyPoint>();
  for (const auto& point : {first, other}) point->get_UniqueID(&ids.emplace_back());
  // A is put in twice, as the end of each of two rows. Moving A's corner to B must change one of
  // them, the later, so the features come out as A, then B. Were both moved, A would have none.
  for (int row = 0; row < 2; ++row) EXPECT_EQ(common::AddSketchVertex(sketch, first), S_OK);
  EXPECT_EQ(common::MoveSketchVertex(sketch, ids[0], other), S_OK);
  EXPECT_EQ(editor.FinishSketch(), S_OK);
  for (int32_t i = 0; i < 2; ++i) {
    int32_t id = 0;
    Ref<IHostFeature> tree;
    Ref<IHostGeometry> shape;
    ASSERT_EQ(trees.As<IHostFeatureClass>()->GetFeature(i + 1, tree.Out()), S_OK);
    EXPECT_EQ(tree->get_ShapeCopy(shape.Out()), S_OK);
    EXPECT_EQ(shape.As<IHostPoint>()->get_ID(&id), S_OK);
    EXPECT_EQ(id, ids[i]);
  }
}

// Who types the last corner's place and finishes means that place.
TEST_F(EditedPoints, AreWhereTheyWereTypedWhenTheirFeatureIsFinished) {
  const auto trees = geodb::testing::NewTable(workspace, u"Trees", hostGeometryPoint);
  const Ref<IKVPoint> point = NewPoint(u"A", 1000, 2000);
  Ref<IHostName> name;
  Ref<ISurveyEditor> surveys;
  Ref<IHostFeature> tree;
  Ref<IHostGeometry> shape;
  double x = 0, y = 0;
  Start();
  ASSERT_EQ(trees.As<IHostDataset>()->GetFullName(name.Out()), S_OK);
  ASSERT_EQ(editor.AddData(name), S_OK);
  ASSERT_EQ(common::FindSurveyExtension(editor.application().Unknown(), CLSID_SurveyEditor, &surveys), S_OK);
  EXPECT_EQ(common::AddSketchVertex(common::FindEditSketch(surveys), point.As<ISurveyPoint>()), S_OK);
  ShowForm(point);
  // The step is queued first and carried out inside editor.Run(), which returns because of the
  // quit message. The new easting is typed but the field is never left before F2, so the value
  // 1030 in the feature shows that finishing takes over pending input first.
  driver.Next([&] {
    driver.Click(FieldWith(u"1000.000"));
    driver.Key('A', {ui::VK_CONTROL});
    driver.Type(u"1030");
    driver.Key(ui::VK_F2);
    ui::PostQuitMessage(0);
  });
  editor.Run();
  ASSERT_EQ(trees.As<IHostFeatureClass>()->GetFeature(1, tree.Out()), S_OK);
  EXPECT_EQ(tree->get_ShapeCopy(shape.Out()), S_OK);
  EXPECT_EQ(shape.As<IHostPoint>()->QueryCoords(&x, &y), S_OK);
  EXPECT_EQ(x, 1030);
}

// Marked is what the explorer shows.
TEST_F(EditedPoints, AreMarkedWhileTheExplorerIsOpen) {
  for (const auto& [name, x] : {std::pair{u"A", 1000.0}, {u"B", 1010.0}, {u"C", 1020.0}})
    NewPoint(name, x, 2000);
  Start();
  Ref<ISurveyEditor> surveys;
  ASSERT_EQ(common::FindSurveyExtension(editor.application().Unknown(), CLSID_SurveyEditor, &surveys), S_OK);
  const auto explorer = surveys.As<ISurveyExplorer>();
  // The picture before the click is the yardstick: once the explorer is closed, the map has to
  // match it pixel by pixel, with no mark left behind.
  const std::vector<uint32_t> before = host::testing::PictureOf(editor.mapWindow());
  Pick(CLSID_SelectTool);
  ClickMap(1010, 2000);
  driver.Idle();
  driver.Picture("marked");
  VARIANT_BOOL open = VARIANT_FALSE;
  EXPECT_EQ(explorer->get_IsOpen(&open), S_OK);
  EXPECT_TRUE(open);
  EXPECT_EQ(explorer->Close(), S_OK);
  driver.Idle();
  driver.Picture("unmarked");
  EXPECT_EQ(host::testing::PictureOf(editor.mapWindow()), before);
}

// Bases are constructed in the order given, so BusyDatabase is in place before the server
// workspace is made and outlives the rest of the fixture.
struct SharedMergeTest : geodb::testing::BusyDatabase, MergeToolTest {
  SharedMergeTest() : MergeToolTest({CLSID_PointModel}, 26943, fieldpages::testing::NewServerWorkspace()) {}
};

TEST_F(SharedMergeTest, NamesTheSurveysThatAreInTheWay) {
  // Both points belong to Own, but the first has its coordinates in Walls and in the fixture's own
  // project. Merging therefore touches three projects. All are locked while the data is written.
  const Ref<ISurvey> own = NewSurvey(u"Own"), walls = NewSurvey(u"Walls");
  for (const auto& each : {own, walls, survey}) ASSERT_EQ(each.As<ISurveyLock>()->Lock(), S_OK);
  const auto from = NewPoint(u"F", own), to = NewPoint(u"T", own);
  ASSERT_EQ(to->AddCoordinate(NewCoordinate(1010, 2000, {}, own)), S_OK);
  for (const auto& each : {walls, survey})
    ASSERT_EQ(from->AddCoordinate(NewCoordinate(1000, 2000, {}, each)), S_OK);
  Store(from);
  Store(to);
  Variant user;
  // Keeps the current user's lock value as it is stored, to write it into the other two projects
  // later. Own stays locked by this user and so must not be listed as a conflict.
  ASSERT_EQ(own.As<ISurveyInternal>()->ReadValue(voskSurveySFLockedBy, user.Out()), S_OK);
  for (const auto& each : {walls, survey}) ASSERT_EQ(each.As<ISurveyLock>()->Unlock(), S_OK);
  ASSERT_EQ(survey.As<ISurveyInternal>()->WriteValue(voskSurveySFLockedBy, Variant(u"bob")), S_OK);
  ASSERT_EQ(dataset.As<IHostVersionRegistration>()->RegisterAsVersioned(VARIANT_TRUE), S_OK);
  Begin();
  // Lets the database fail at ever later points of the search: after 1, 21, 41 calls and so on.
  // What is left of the counter tells whether the failure struck: 0 means it did, and a later one
  // is tried. If the search took 50 calls, the round with 61 would leave some over and end the
  // loop. In each round the search must either report failure or name both projects. The exchange
  // also switches the failure off for the code that follows.
  for (int step = 1, left = 0; left == 0; step += 20) {
    std::vector<Ref<ISurvey>> locked;
    failAfter = step;
    const HRESULT found =
        PointMerge(from.As<ISurveyPoint>(), to.As<ISurveyPoint>()).FindLockedSurveys(&locked);
    left = std::exchange(failAfter, 0);
    EXPECT_TRUE(FAILED(found) || locked.size() == 2) << step << ": none is overlooked";
  }
  ClickMap(1000, 2000);
  ClickMap(1010, 2000);
  const ui::HWND window = driver.Find(u"Point Merge Conflict");
  ASSERT_TRUE(window);
  driver.Picture("merge_refused");
  // Roads is held by someone else and Walls by nobody; both stand in the way, because a merge
  // needs the user's own lock.
  EXPECT_EQ(Rows(window, IDC_MERGE_PROJECTS), "Roads|bob\nWalls|<Unlocked>\n");
  const std::string file = os::ToUtf8(FilePath(u"conflict.txt").view());
  // The file name is queued before the click, since the button asks for it while the click is
  // being handled.
  driver.AnswerFile(os::FromUtf8(file));
  driver.Click(ui::GetDlgItem(window, IDC_MERGE_REPORT));
  EXPECT_TRUE(std::filesystem::exists(file));
  EXPECT_EQ(Points(), "F 1000.000 2000.000; T 1010.000 2000.000; ");
  EXPECT_EQ(NextUndo(), u"");

  // With the user's own lock value in both projects the same two clicks succeed, without the tool
  // being picked again.
  for (const auto& each : {walls, survey})  // the user locks them in the catalog
    ASSERT_EQ(each.As<ISurveyInternal>()->WriteValue(voskSurveySFLockedBy, user), S_OK);
  ClickMap(1000, 2000);
  ClickMap(1010, 2000);
  EXPECT_EQ(NextUndo(), u"Merge From ->To Point");
}

// The number of tabs depends on the length of the text, with tab stops every 8 characters. "Roads"
// has 5 and takes three tabs to reach column 24; the longer name has 21 and takes one. An empty
// user is written as <Unlocked>.
TEST(MergeReport, KeepsItsColumns) {
  EXPECT_EQ(ReportMergeConflict({.dataset = u"Village",
                                 .from = u"F",
                                 .to = u"T",
                                 .projects = {{u"Roads", u"anna"}, {u"The walls of the town", u""}}}),
            u"Point merge conflict\n\nSurvey Dataset: Village\nFrom Point:\tF\nTo Point:\tT\n\n"
            u"Conflict\tSurvey Project Name\tCurrently locked by\n"
            u"1\t\tRoads\t\t\tanna\n2\t\tThe walls of the town\t<Unlocked>\n");
}

}  // namespace
}  // namespace markcraft

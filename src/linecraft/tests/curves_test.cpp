/*
 * Drives the forms for circular curves and fillets as a user would, with keys, typed text and
 * clicks on the map, and compares the computed points, the stored states and the edit sketch with
 * worked geometry. Typed angles count 400 to the full circle and run clockwise from north, so 100
 * is east and 300 is west. Text reaches the stored curve when its field is left, which is why the
 * helpers end with a Tab. Two further fixtures build on the first: one makes the database fail
 * while a fillet is read, the other adds a layer of lines that clicks can snap to.
 */
#include "common/constructions/survey_plane.h"
#include "common/tool_forms/object_edit.h"
#include "geodb/testing/busy_database.h"
#include "geodb/testing/workspace.h"
#include "idl/host_layers.h"
#include "idl/markcraft.h"
#include "linecraft/resource_ids.h"
#include "linecraft/tests/construction_test.h"
#include "ui/controls/controls.h"

namespace linecraft {
namespace {

// Point A at 1000, 1000 exists in every test here, also in those of the derived fixtures, so that
// name is taken from the start.
struct CurveTest : ConstructionTest {
  CurveTest() { NewPoint(u"A", 1000, 1000); }
  void Give(char16_t accessKey, std::u16string_view text) {
    Turn(accessKey);
    driver.Type(text);
    Tab();
  }
  // Delete empties the field before typing. With an empty text nothing would replace the
  // selection, and the old value would stay.
  void Retype(int control, std::u16string_view text) {
    driver.Click(Box(control));
    driver.Key('A', {ui::VK_CONTROL});
    driver.Key(ui::VK_DELETE);
    driver.Type(text);
    Tab();
    driver.Idle();
  }
  // Clearing the result sets and opening the same object again makes the form show what was
  // stored, not what was typed. The curve is held in a reference first, because nothing is active
  // once the sets are cleared.
  void Reopen() {
    const Ref<ISurveyObject> curve = Active();
    ASSERT_EQ(editor->ClearResultSets(), S_OK);
    Open(curve);
  }
};

// The survey's scale and rotation don't count.
TEST_F(CurveTest, AnArcIsTypedAndComputed) {
  // An arc of 78.540 on a radius of 100 turns by 45 degrees. From A eastwards and to the right the
  // centre lies at 1000, 900, so the end is 1000 + 70.711, 900 + 70.711. With the scale of 0.9996
  // applied it would miss the tolerance of 1e-3.
  Correct(0.9996, 1);
  NewInForm(CLSID_COGOCircularCurveClass);
  Save("curve_new");
  Fill({u"A", u"Tangent", u"100", u"Arc", u"78.540", u"Radius", u"100", u"Right"});
  Tab();
  Save("curve_done");
  EXPECT_EQ(State(), voskSurveyObjectDataValid);
  ExpectAt(Find(u"SP1"), 1070.711, 970.711, 1e-3);
  // To the left the centre is at 1000, 1100, and the end is mirrored to y = 1100 - 70.711 =
  // 1029.289.
  Turn('N');
  driver.Key(ui::VK_UP);
  ExpectAt(Find(u"SP1"), 1070.711, 1029.289, 1e-3);

  // Another kind of size is chosen, so the curve is incomplete until its value is given. A
  // half-delta of 25 makes a delta of 50, an eighth of the circle, and so the same end as before.
  Turn('R');
  for (int i = 0; i < 3; ++i) driver.Key(ui::VK_DOWN);
  EXPECT_EQ(State(), voskSurveyObjectDataIncomplete);
  Give('L', u"25");
  ExpectAt(Find(u"SP1"), 1070.711, 1029.289, 1e-3);
  Reopen();
  Save("curve_angle");
  EXPECT_EQ(Shown(IDC_CURVE_FIRST), u"Half-Delta");
  EXPECT_EQ(Shown(IDC_CURVE_FIRST_VALUE), u"25.0000");
  EXPECT_EQ(Shown(IDC_CURVE_SECOND_VALUE), u"100.000");
  // Twelve Tabs lead through the fields without typing. Leaving an unchanged field must not add a
  // step to the undo list.
  const std::u16string before = Steps();
  for (int i = 0; i < 12; ++i) Tab();
  EXPECT_EQ(Steps(), before) << "looking stores nothing";
}

TEST_F(CurveTest, SizesThatMakeNoArcAreRefused) {
  NewInForm(CLSID_COGOCircularCurveClass);
  // A chord of 50 needs a radius of at least 25, so the 20 that follows is refused.
  Fill({u"A", u"Tangent", u"100", u"Chord", u"50", u"Radius"});
  // The answer is queued before the radius is typed, because the message holds up the input until
  // somebody closes it.
  driver.Next([&] {
    EXPECT_EQ(driver.Text(), u"Radius length must be equal to or greater than chord length / 2");
    driver.Click(ui::IDOK);
  });
  Fill({u"20"});
  EXPECT_EQ(Shown(IDC_CURVE_SECOND_VALUE), u"");
  Give('U', u"100");
}

TEST_F(CurveTest, TheSideIsClicked) {
  const Ref<IHostEditSketch> drawn = common::FindEditSketch(editor);
  EXPECT_EQ(drawn->put_GeometryType(hostGeometryPolyline), S_OK);
  NewInForm(CLSID_COGOCircularCurveClass);
  EXPECT_EQ(tool->put_CreateFeature(VARIANT_TRUE), S_OK);
  // The radial direction of 33.33 is 30 degrees and leads from A to the centre at 1025, 1043.301.
  // A delta of 66.67 is 60 degrees, so the arc ends at 975, 1043.301 on the right or at 1050, 1000
  // on the left. The click beside the first of these chooses Right.
  Fill({u"A", u"Radial", u"33.33333333", u"Delta", u"66.66666667", u"Radius", u"50"});
  Click(975, 1043);
  EXPECT_EQ(Shown(IDC_CURVE_SOLUTION), u"Right");
  Save("curve_side");
  Tab();
  ExpectAt(Find(u"SP1"), 975, 1043.301, 1e-3);
  Ref<IHostGeometry> shape;
  double length = 0;
  EXPECT_EQ(VerticesDrawnIn(editor), IdOf(Find(u"A")) + " 1000 1000; " + IdOf(Find(u"SP1")) + " 975 1043; ");
  // The vertices alone don't tell an arc from its chord, which would be 50 long. The arc measures
  // 50 * pi / 3 = 52.360.
  EXPECT_EQ(drawn->get_Geometry(shape.Out()), S_OK);
  EXPECT_EQ(shape.As<IHostPolyline>()->get_Length(&length), S_OK);
  EXPECT_NEAR(length, 52.360, 1e-3);

  Give('N', u"Left");
  ExpectAt(Find(u"SP1"), 1050, 1000, 1e-3);
  EXPECT_EQ(drawn->get_Geometry(shape.Out()), S_OK);
  EXPECT_EQ(shape.As<IHostPolyline>()->get_Length(&length), S_OK);
  EXPECT_NEAR(length, 52.360, 1e-3) << "the arc has moved";

  Turn('C');
  driver.Key(ui::VK_SPACE);
  Tab();
  // A is the curve's own start and can't be its centre as well. The refusal must leave A where it
  // was, and the centre can then be named M.
  driver.Next([&] { driver.Click(ui::IDOK); });
  Fill({u"A"});
  ExpectAt(Find(u"A"), 1000, 1000);
  Give('P', u"M");
  ExpectAt(Find(u"M"), 1025, 1043.301, 1e-3);
  // Taking back the option also takes the centre point out of the survey.
  Turn('C');
  driver.Key(ui::VK_SPACE);
  EXPECT_FALSE(CurrentOf(Find(u"M")));
}

// Who corrects it later has finished the feature.
TEST_F(CurveTest, AnArcEntersNoSecondFeature) {
  const Ref<IHostEditSketch> drawn = common::FindEditSketch(editor);
  EXPECT_EQ(drawn->put_GeometryType(hostGeometryPolyline), S_OK);
  NewInForm(CLSID_COGOCircularCurveClass);
  EXPECT_EQ(tool->put_CreateFeature(VARIANT_TRUE), S_OK);
  // The feature begins at A and goes on to C1. More vertices may follow, therefore only the
  // beginning of the list is compared.
  Fill({u"A", u"Tangent", u"100", u"Arc Length", u"30", u"Radius", u"20", u"Left", u"C1"});
  EXPECT_EQ(VerticesDrawnIn(editor).find(IdOf(Find(u"A")) + " 1000 1000; " + IdOf(Find(u"C1"))), 0u);
  Undo();
  Redo();
  // The sketch is begun anew, as it is after a feature has been finished. Changing the side
  // computes C1 again, but its vertices must not enter this empty sketch.
  EXPECT_EQ(drawn->put_GeometryType(hostGeometryPolyline), S_OK);
  Give('N', u"Right");
  EXPECT_EQ(VerticesDrawnIn(editor), "");
}

// An arc closes an area while it is being drawn.
TEST_F(CurveTest, TheFirstCornerOfAnAreaGoesWithItsPoint) {
  const Ref<IHostEditSketch> drawn = common::FindEditSketch(editor);
  const Ref<IKVPoint> first = NewPoint(u"P", 1000, 900);
  EXPECT_EQ(drawn->put_GeometryType(hostGeometryPolygon), S_OK);
  EXPECT_EQ(common::AddSketchVertex(drawn, first.As<ISurveyPoint>()), S_OK);
  NewInForm(CLSID_COGOCircularCurveClass);
  EXPECT_EQ(tool->put_CreateFeature(VARIANT_TRUE), S_OK);
  Fill({u"A", u"Tangent", u"100", u"Arc Length", u"30", u"Radius", u"20", u"Left", u"C1"});
  // P was entered before the tool was opened, so its text leads the list. Once P is deleted the
  // rest has to be the same text without that beginning, with the arc unharmed.
  const std::string all = VerticesDrawnIn(editor), its = IdOf(first) + " 1000 900; ";
  ASSERT_EQ(all.find(its), 0u) << all;
  EXPECT_EQ(common::EditObjects(editor, u"Delete",
                                [&](ISurveyEditorSketch* edit) {
                                  const auto point = first.As<ISurveyObject>();
                                  EXPECT_EQ(point->Delete(), S_OK);
                                  return edit->AddObject(point);
                                }),
            S_OK);
  driver.Idle();
  EXPECT_EQ(VerticesDrawnIn(editor), all.substr(its.size()));
}

// Its end is named anew while there is no radius.
TEST_F(CurveTest, AnArcThatIsFoundLaterIsDrawn) {
  EXPECT_EQ(common::FindEditSketch(editor)->put_GeometryType(hostGeometryPolyline), S_OK);
  NewInForm(CLSID_COGOCircularCurveClass);
  EXPECT_EQ(tool->put_CreateFeature(VARIANT_TRUE), S_OK);
  // The arc turns by 30 / 20 = 1.5 radians to the left. Its end is 1000 + 20 * sin 1.5 = 1019.95
  // and 1000 + 20 * (1 - cos 1.5) = 1018.59, which the list shows rounded as 1020 1019.
  Fill({u"A", u"Tangent", u"100", u"Arc Length", u"30", u"Radius", u"20", u"Left", u"C1"});
  const std::string start = IdOf(Find(u"A")) + " 1000 1000; ";
  Retype(IDC_CURVE_SECOND_VALUE, u"");
  Retype(IDC_CURVE_RESULT, u"C2");
  Retype(IDC_CURVE_SECOND_VALUE, u"20");
  EXPECT_EQ(VerticesDrawnIn(editor), start + IdOf(Find(u"C2")) + " 1020 1019; ");
}

// Else the arc would bulge from the corner before it.
TEST_F(CurveTest, ADrawnFilletBeginsAtItsTangentThatIsNamedAnew) {
  const auto corner = NewPoint(u"K", 200, 200);
  const Ref<IHostEditSketch> drawn = common::FindEditSketch(editor);
  EXPECT_EQ(drawn->put_GeometryType(hostGeometryPolyline), S_OK);
  EXPECT_EQ(common::AddSketchVertex(drawn, corner.As<ISurveyPoint>()), S_OK);
  NewPoint(u"P", 100, 100);
  NewPoint(u"Q", 200, 200);
  NewInForm(CLSID_COGOFilletCurveClass);
  EXPECT_EQ(tool->put_CreateFeature(VARIANT_TRUE), S_OK);
  // The lines are x = 100 northwards from P and y = 200 westwards from Q, meeting at 100, 200. A
  // radius of 20 puts the tangent points at 100, 180 and 120, 200.
  Fill({u"P", u"0", u"Q", u"300", u"20", u"T", u"U"});
  // The name is first emptied and then given anew, so for a moment the fillet has no first tangent
  // point. V must take the place of T between the corner and U, not come at the end.
  for (const char16_t* name : {u"", u"V"}) Retype(IDC_FILLET_FIRST_TANGENT, name);
  EXPECT_EQ(VerticesDrawnIn(editor),
            IdOf(corner) + " 200 200; " + IdOf(Find(u"V")) + " 100 180; " + IdOf(Find(u"U")) + " 120 200; ");
}

TEST_F(CurveTest, AFilletTouchesBothLines) {
  Correct(0.9996, 1);
  NewPoint(u"P", 0, 0);
  NewPoint(u"Q", 100, 100);
  NewInForm(CLSID_COGOFilletCurveClass);
  // Here the correction counts. Both lines turn clockwise by 1 of 400 parts, which moves the first
  // tangent point to 1.281, 81.556, and the radius of 20 becomes 20 * 0.9996 = 19.992 on the map.
  Fill({u"P", u"0", u"Q", u"300", u"20"});
  for (int i = 0; i < 2; ++i) Tab();
  Click(500, 500);  // at the option, where all is there
  driver.Key(ui::VK_SPACE);
  for (int i = 0; i < 2; ++i) Tab();
  Save("fillet");
  EXPECT_EQ(State(), voskSurveyObjectDataValid);
  ExpectAt(Find(u"SP1"), 1.281, 81.556, 1e-3);
  ExpectAt(Find(u"SP2"), 21.585, 101.232, 1e-3);
  ExpectAt(Find(u"SP3"), 21.271, 81.242, 1e-3);
  Reopen();
  driver.Key('C', {ui::VK_MENU});
  driver.Key(ui::VK_SPACE);
  EXPECT_FALSE(CurrentOf(Find(u"SP3")));
  // With the centre given up, a click on empty ground has no length to offer, and the radius stays
  // at 20.
  Turn('R');
  Click(500, 500);
  EXPECT_EQ(Shown(IDC_FILLET_RADIUS), u"20.000");
}

TEST_F(CurveTest, TheLineGoesOnAtTheEndOfTheCurve) {
  NewInForm(CLSID_COGOCircularCurveClass);
  Fill({u"A", u"Tangent", u"100", u"Arc", u"78.540", u"Radius", u"100", u"Right"});
  Tab();
  driver.Key(ui::VK_SPACE);
  Tab();
  Fill({u"M"});
  // The centre M is computed last, yet the next form has to start from the curve's end SP1, where
  // the line goes on.
  ExpectAt(Find(u"M"), 1000, 900, 1e-3);
  NewInForm(CLSID_COGODirDistClass);
  EXPECT_EQ(Shown(IDC_DIRDIST_FROM), u"P1 SP1");
}

TEST_F(CurveTest, LettersOnTheMapLeadToTheirFields) {
  NewInForm(CLSID_COGOCircularCurveClass);
  // On the map a letter without Alt is enough to reach a field, and the text that follows goes
  // into it.
  EXPECT_EQ(map()->OnKeyDown('V', 0), S_OK);
  Fill({u"-50", u"Arc", u"78.540", u"Radius", u"100"});
  EXPECT_EQ(Shown(IDC_CURVE_DIRECTION), u"-50.0000");
  NewInForm(CLSID_COGOStationAndOffsetClass);
  EXPECT_EQ(map()->OnKeyDown('T', 0), S_OK);
  Fill({u"A"});
  EXPECT_EQ(Shown(IDC_STATIONS_TO), u"P1 A");
  EXPECT_EQ(map()->OnKeyDown('R', 0), S_OK);
  EXPECT_TRUE(Box(IDC_STATIONS_TO)) << "the report comes with Alt only";
  Turn('R');
  EXPECT_EQ(map()->OnKeyDown('T', 0), S_OK);
  // While the report covers the form, the letter must not bring the hidden field back.
  EXPECT_FALSE(Box(IDC_STATIONS_TO));
}

// The option is noticed when the field takes nothing.
TEST_F(CurveTest, AClosedCentreIsntNamed) {
  NewInForm(CLSID_COGOCircularCurveClass);
  Turn('P');
  Turn('C');
  driver.Key(ui::VK_SPACE);
  EXPECT_EQ(Steps(), u"Store Option|");
}

// One after the other, each with its centre.
TEST_F(CurveTest, FilletsAreCompleteWithTheirCentres) {
  NewPoint(u"P", 0, 0);
  NewPoint(u"Q", 100, 100);
  EXPECT_EQ(EditorExtension<IMarkcraftSurveyEditorExtension>(CLSID_MarkcraftSurveyEditorExtension)
                ->put_AutoComplete(VARIANT_TRUE),
            S_OK);
  NewInForm(CLSID_COGOFilletCurveClass);
  // The option is ticked once, and the loop expects it to be ticked still for the second fillet.
  // Each one completes by itself when its centre has been named.
  driver.Click(Box(IDC_FILLET_WITH_CENTRE));
  for (const char16_t* centre : {u"M1", u"M2"}) {
    EXPECT_TRUE(ui::IsChecked(Box(IDC_FILLET_WITH_CENTRE)));
    Turn('F');
    Fill({u"P", u"0", u"Q", u"300", u"20"});
    for (int i = 0; i < 3; ++i) Tab();
    Fill({centre});
    ExpectAt(Find(centre), 20, 80, 1e-3);
  }
}

// BusyDatabase stands first among the bases, so it is constructed before the survey and destroyed
// after it.
struct BusyCurveTest : geodb::testing::BusyDatabase, CurveTest {
  BusyCurveTest() {
    NewPoint(u"P", 0, 0);
    NewPoint(u"Q", 100, 100);
    NewInForm(CLSID_COGOFilletCurveClass);
    Fill({u"P", u"0", u"Q", u"300", u"20", u"T", u"U"});
    // The database is busy just while the form reads the fillet again. The new radius is then
    // typed into a form that lacks its points, and the message it raises is answered. No step left
    // over proves that the message came.
    busy = true;
    EXPECT_EQ(tool->Refresh(), S_OK);
    busy = false;
    Type(IDC_FILLET_RADIUS, u"25");
    driver.Answer(ui::IDOK);
    Tab();
    EXPECT_EQ(driver.StepsLeft(), 0u);
  }
};

// The next value would be stored without them.
TEST_F(BusyCurveTest, PointsThatCouldntBeReadStay) {
  Reopen();
  EXPECT_EQ(Shown(IDC_FILLET_FIRST), u"P1 P");
  EXPECT_EQ(Shown(IDC_FILLET_SECOND), u"P1 Q");
}

// A new one would begin with the point that was computed last.
TEST_F(BusyCurveTest, AFilletThatCouldntBeReadIsntNew) {
  Ref<ISurveyObject> fillet = Active();
  // Twenty passes from 1700 to 2270 let the reading fail at a different depth each time. U is the
  // point computed last, so seeing it as the first point would mean that the form had begun a new
  // fillet.
  for (int instruction = 1700; instruction < 2300; instruction += 30) {
    EXPECT_EQ(editor->ClearResultSets(), S_OK);
    tool.Reset();
    // The name of the base is needed, because the Reopen of CurveTest hides this one.
    ConstructionTest::Reopen(&fillet);
    failAfter = instruction;
    Open(fillet);
    failAfter = 0;
    EXPECT_NE(Shown(IDC_FILLET_FIRST), u"P1 U") << instruction;
  }
}

struct LineTest : CurveTest {
  LineTest() {
    const Ref<IHostSpatialReference> reference = ProjectedReference(26943);
    lines = geodb::testing::NewTable(workspace, u"Lines", hostGeometryPolyline, GUID_NULL, u"", reference)
                .As<IHostFeatureClass>();
    const auto shown = New<IHostRenderedFeatureLayer>(CLSID_HostFeatureLayer);
    EXPECT_EQ(shown->putref_FeatureClass(lines), S_OK);
    EXPECT_EQ(application->document().map()->AddLayer(shown.As<IHostLayer>(), 1), S_OK);
    auto& snapping = application->editor().snapping();
    snapping.put_SnapToleranceUnits(hostSnapMapUnits);
    // Clicks within 5 units of a line are drawn to it. Tests that mean empty ground have to stay
    // farther away than that.
    snapping.put_SnapTolerance(5);
    for (std::size_t agent = 0; agent < 4; ++agent) snapping.Switch(agent, true);  // edges, too
  }
  void Draw(const Ref<IHostSegment>& segment) {
    const auto line = New<IHostPolyline>(CLSID_HostPolyline);
    line->put_SpatialReference(ProjectedReference(26943));
    EXPECT_EQ(line.As<IHostCurve>()->AddSegment(segment), S_OK);
    geodb::testing::Add(lines.As<IHostTable>(), u"", 0, line.As<IHostGeometry>());
  }
  void DrawLine(double x, double y, double toX, double toY) {
    const auto line = New<IHostLineSegment>(CLSID_HostLineSegment);
    EXPECT_EQ(line->PutCoords(geodb::testing::NewPoint(x, y), geodb::testing::NewPoint(toX, toY)), S_OK);
    Draw(line);
  }
  Ref<IHostFeatureClass> lines;
};

TEST_F(LineTest, AnArcGivesItsOwnLength) {
  const auto arc = New<IHostCircularArc>(CLSID_HostCircularArc);
  // A quarter of a circle around 0, 0 with a radius of 100 measures 157.080, while its chord would
  // be 141.421. The click at 70.7, 70.7 meets it halfway.
  EXPECT_EQ(arc->PutCoords(geodb::testing::NewPoint(0, 0), geodb::testing::NewPoint(0, 100),
                           geodb::testing::NewPoint(100, 0), VARIANT_FALSE),
            S_OK);
  Draw(arc);
  NewInForm(CLSID_COGODirDistClass);
  Fill({u"A", u"100"});
  Click(70.7, 70.7);
  EXPECT_EQ(Shown(IDC_DIRDIST_DISTANCE), u"157.080");
}

// Between two references that differ by their scale, and by their units.
TEST_F(LineTest, ACircleHasItsLengthHoweverNearlyItCloses) {
  const common::SurveyPlane plane(survey);
  const Ref<IHostSpatialReference> feet = ProjectedReference(2227);
  // With a tiny opening the two ends nearly coincide, and a length derived from them could come
  // out near 0 instead of near the full circle. An opening of 3 radians still leaves slightly more
  // than half a circle.
  for (const double open : {0., 1e-9, 1e-6, 1e-3, 3.}) {
    const auto arc = New<IHostCircularArc>(CLSID_HostCircularArc);
    const Ref<IHostPoint> centre = geodb::testing::NewPoint(6'000'000, 2'100'000);
    arc->put_SpatialReference(feet);
    EXPECT_EQ(arc->PutCoordsByAngle(centre, 0, 2 * std::numbers::pi - open, 300), S_OK);
    const auto placed = plane.Place(arc);
    ASSERT_TRUE(placed);
    // A US survey foot is 1200 / 3937 metres, so the closed circle measures 2 * pi * 300 feet, or
    // 574.536 metres.
    EXPECT_NEAR(placed->length, (2 * std::numbers::pi - open) * 300 * 1200 / 3937, 1e-5) << open;
  }
}

TEST_F(LineTest, ACurveSetsOffAlongTheClickedLine) {
  NewPoint(u"E", 1000, 1100);
  DrawLine(1000, 1000, 1000, 1100);
  NewInForm(CLSID_COGOCircularCurveClass);
  Fill({u"E", u"Tangent"});
  // The line ends at E, coming from the south. Clicked near E or near its far end, it gives the
  // direction in which it runs on through E, never the one back towards the click.
  for (const double y : {1080, 1020}) {
    driver.Click(Box(IDC_CURVE_DIRECTION), {30, 8});
    Click(1000, y);
    EXPECT_EQ(Shown(IDC_CURVE_DIRECTION), u"0.0000");
  }
}

TEST_F(LineTest, ASizeThatIsRefusedLeavesTheCurveOutOfDate) {
  DrawLine(500, 500, 520, 500);
  NewInForm(CLSID_COGOCircularCurveClass);
  Fill({u"A", u"Tangent", u"100", u"Chord", u"50", u"Radius", u"100", u"Right"});
  Tab();
  EXPECT_EQ(State(), voskSurveyObjectDataValid);
  driver.Click(Box(IDC_CURVE_SECOND_VALUE), {30, 8});
  driver.Answer(ui::IDOK);
  // The clicked line is 20 long, too short a radius for a chord of 50. The field is emptied and
  // the curve counts as out of date until a radius that fits is typed.
  Click(510, 500);
  EXPECT_EQ(Shown(IDC_CURVE_SECOND_VALUE), u"");
  EXPECT_EQ(State(), voskSurveyObjectDataOutOfDate);
  Type(IDC_CURVE_SECOND_VALUE, u"100");
  Tab();
  EXPECT_EQ(State(), voskSurveyObjectDataValid);
}

TEST_F(LineTest, ARadiusIsClicked) {
  NewPoint(u"P", 0, 0);
  NewPoint(u"Q", 100, 100);
  DrawLine(500, 500, 525, 500);
  NewInForm(CLSID_COGOFilletCurveClass);
  Fill({u"P", u"0", u"Q", u"300"});
  Click(510, 500);
  EXPECT_EQ(Shown(IDC_FILLET_RADIUS), u"25.000");
  Type(IDC_FILLET_RADIUS, u"20");
  for (int i = 0; i < 3; ++i) Tab();
  driver.Key(ui::VK_SPACE);
  Tab();
  Fill({u"M"});
  ExpectAt(Find(u"M"), 20, 80, 1e-3);
  driver.Click(Box(IDC_FILLET_RADIUS), {30, 8});
  // No line is near this place, so the distance from the centre M at 20, 80 is taken: 110 - 80 =
  // 30.
  Click(20, 110);
  EXPECT_EQ(Shown(IDC_FILLET_RADIUS), u"30.000");
}

}  // namespace
}  // namespace linecraft

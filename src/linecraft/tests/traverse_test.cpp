// Traverses are typed from a field book in the running survey editor.
#include <numbers>

#include "common/tool_forms/report_tab.h"
#include "fieldstore/testing/full_disk.h"
#include "linecraft/resource_ids.h"
#include "linecraft/tests/construction_test.h"
#include "linecraft/traverse/leg_row.h"
#include "ui/controls/controls.h"

namespace linecraft {
namespace {

using namespace package_testing;

// Drives the traverse form with keys and clicks, then checks the form's texts, the stored objects
// or the drawn sketch. Directions are in gon, clockwise from north, so 100 is east, 200 south and
// 300 west: from 1000, 1000 a leg typed as 100 and 50 arrives at 1050, 1000.
struct TraverseTest : editor_testing::ToolTest<Traverses> {
  TraverseTest() {
    // Directions and angles have a unit each. If one of them kept another unit, a typed 100 would
    // no longer be a quarter turn and the expected texts in gon would not match.
    for (const auto type : {voskSurveyUOMDirection, voskSurveyUOMAngle})
      ChooseUnit(type, ui::VK_DOWN);  // gon
  }
  // Fields in the order of the form.
  void Fill(std::initializer_list<const char16_t*> texts) {
    // Typing starts wherever the focus is, so callers have to bring it to the right field first.
    // An empty text only tabs on and leaves what the field already has.
    for (const char16_t* text : texts) {
      driver.Type(text);
      Tab();
    }
  }
  // Expects the cursor in the angle cell of a leg. The first return leads to the cell that tells
  // the kind of size, the second one to its value. The return after the distance finishes the leg
  // and leads to the angle of the next one, so calls can follow each other directly.
  void TypeLeg(std::u16string_view direction, std::u16string_view distance) {
    driver.Type(direction);
    driver.Key(ui::VK_RETURN);
    driver.Key(ui::VK_RETURN);
    driver.Type(distance);
    driver.Key(ui::VK_RETURN);
  }
  // The click gives the list the focus, and Ctrl+Home makes the first cell the origin whatever the
  // click has hit. Row and column therefore count from 0. Leaving another row on the way stores
  // what was waiting in it.
  void Go(int row, int column) {
    driver.Click(Box(IDC_TRAVERSE_LEGS), {60, 30});
    driver.Key(ui::VK_HOME, {ui::VK_CONTROL});
    for (int i = 0; i < row; ++i) driver.Key(ui::VK_DOWN);
    for (int i = 0; i < column; ++i) driver.Key(ui::VK_RIGHT);
  }
  // Joins the five closure fields, each followed by a bar. A traverse without a closure therefore
  // gives five bars and nothing else.
  std::string Closure() {
    std::string texts;
    for (const int id : {IDC_TRAVERSE_CLOSURE_EAST, IDC_TRAVERSE_CLOSURE_NORTH, IDC_TRAVERSE_CLOSURE_DISTANCE,
                         IDC_TRAVERSE_LENGTH, IDC_TRAVERSE_RATIO})
      texts += os::ToUtf8(Shown(id)) + "|";
    return texts;
  }
  // Takes the reference before the result sets are cleared, as it is needed to open the same
  // traverse again. A failed ASSERT leaves only this method; the test that called it goes on.
  void Reopen() {
    const Ref<ISurveyObject> traverse = Active();
    ASSERT_EQ(editor->ClearResultSets(), S_OK);
    Open(traverse);
  }
};

// With angles to the right, between two points that each have a sight to another one.
struct LinkTest : TraverseTest {
  // From A to C it is 100 west and 200 north, which is 400 - 29.5167 = 370.4833 gon. From B to D
  // it is 70 east and 170 north, or 24.8668 gon. These are the two directions that the form has to
  // propose.
  const Ref<IKVPoint> a = NewPoint(u"A", 1000, 1000), b = NewPoint(u"B", 1330, 1130),
                      c = NewPoint(u"C", 900, 1200), d = NewPoint(u"D", 1400, 1300);
  // Leaves the third length in its cell without a return. The tests that build on this so also
  // check that a leg still being typed is stored when the user goes elsewhere or computes.
  void TypeTraverse() {
    NewInForm(CLSID_COGOTraverseClass);
    Fill({u"T1"});
    Turn('A');
    Turn('P');
    Fill({u"A", u"B", u"C"});
    // Passes the direction to the backsight, which the form has worked out from the points. The
    // tab after D does the same with the direction to the foresight and then enters the list of
    // legs.
    Tab();
    Fill({u"D"});
    Tab();
    EXPECT_EQ(Shown(IDC_TRAVERSE_BACK_DIR), u"370.4833");
    EXPECT_EQ(Shown(IDC_TRAVERSE_FORE_DIR), u"24.8668");
    TypeLeg(u"92.086", u"144.234");
    TypeLeg(u"254.382", u"114.012");
    // From the angle of the third leg back over the reference to its target, where B replaces the
    // proposed name. Two returns lead forward to the angle again.
    for (int i = 0; i < 2; ++i) driver.Key(ui::VK_LEFT);
    driver.Type(u"B");
    for (int i = 0; i < 2; ++i) driver.Key(ui::VK_RETURN);
    driver.Type(u"140.099");
    for (int i = 0; i < 2; ++i) driver.Key(ui::VK_RETURN);
    driver.Type(u"128.071");
  }
};

// The end point minus the point where the measured legs arrive: they reach about 1330.021,
// 1129.998, and B is at 1330, 1130. The length is 144.234 + 114.012 + 128.071 = 386.317. The ratio
// divides it by the unrounded distance, so dividing by 0.021 gives a slightly different number.
constexpr char kClosure[] = "-0.021|0.002|0.021|386.317|1:18152|";

TEST_F(LinkTest, IsTypedComputedAndReported) {
  TypeTraverse();
  Turn('A');
  Turn('M');
  Save("link_method");
  driver.Key(ui::VK_END);
  EXPECT_EQ(Steps(), u"Traverse Method changed|");
  EXPECT_EQ(Compute(), voskSurveyComputationStateValid);
  Save("link_adjusted");
  // Each adjusted value is followed by its change against what was typed: 92.0860 - 0.0023 =
  // 92.0837 gon, and 144.234 - 0.006 = 144.228 m.
  EXPECT_EQ(Rows(IDC_TRAVERSE_RESULTS),
            "SP1|92.0837 gon|144.228 m|-0.0023 gon|-0.006 m\n"
            "SP2|254.3848 gon|114.006 m|0.0028 gon|-0.006 m\n"
            "B|140.0960 gon|128.066 m|-0.0030 gon|-0.005 m\n");
  Turn('P');
  Save("link_legs");
  // The legs keep the measured values after the adjustment, and so does the closure. The adjusted
  // ones are found in the results only.
  EXPECT_EQ(Rows(IDC_TRAVERSE_LEGS, 6),
            "TR|SP1|ST|92.0860 gon|DI|144.234 m\nTR|SP2|ST|254.3820 gon|DI|114.012 m\n"
            "TR|B|ST|140.0990 gon|DI|128.071 m\n");
  EXPECT_EQ(Closure(), kClosure);
  ChooseUnit(voskSurveyUOMLength, ui::VK_DOWN);
  // 386.317 m / 0.3048 = 1267.444 ft. The ratio has no unit and stays the same. The form has to
  // follow the new unit while it is open, without being shown anew.
  EXPECT_EQ(Closure(), "-0.069|0.008|0.070|1267.444|1:18152|") << "in sight";
  EXPECT_EQ(Rows(IDC_TRAVERSE_LEGS, 6),
            "TR|SP1|ST|92.0860 gon|DI|473.209 ft\nTR|SP2|ST|254.3820 gon|DI|374.055 ft\n"
            "TR|B|ST|140.0990 gon|DI|420.180 ft\n");
  Turn('R');
  Save("link_report");
  EXPECT_FALSE(Box(common::ReportTab::kNotice));
  Turn('P');
  Turn('S');
  // A name that no point has isn't stored, so from here on the form and the stored traverse
  // differ. The report has to tell this, while it had no notice before.
  Fill({u"Unknown"});
  Turn('R');
  EXPECT_TRUE(Box(common::ReportTab::kNotice)) << "the report would tell another start point than the form";
}

TEST_F(TraverseTest, ItsEndInAnotherSurveyIsNamedInFull) {
  const Ref<ISurvey> other = NewSurvey(u"Trees");
  const auto end = NewPoint(u"B", other);
  NewPoint(u"A", 1000, 1000);
  // The point has a coordinate in its own survey only. The leg of 100 gon and 100 m from A arrives
  // exactly there.
  EXPECT_EQ(end->AddCoordinate(NewCoordinate(1100, 1000, {}, other)), S_OK);
  Store(end);
  EXPECT_EQ(EditorExtension<IMarkcraftSurveyEditorExtension>(CLSID_MarkcraftSurveyEditorExtension)
                ->put_PointManagementType(voskSurveyCopyFromOwnerSurvey),
            S_OK);
  NewInForm(CLSID_COGOTraverseClass);
  Fill({u"T1"});
  Turn('P');
  // The prefix names the other survey, both in the field for the end and in the target cell of the
  // leg. Taken as a plain name it would create a point called P2.B, which the count at the end
  // rules out.
  Fill({u"A", u"P2.B"});
  for (int i = 0; i < 2; ++i) driver.Key(ui::VK_LEFT);
  driver.Type(u"P2.B");
  for (int i = 0; i < 2; ++i) driver.Key(ui::VK_RETURN);
  driver.Type(u"100");
  for (int i = 0; i < 2; ++i) driver.Key(ui::VK_RETURN);
  driver.Type(u"100");
  driver.Key(ui::VK_RETURN);
  EXPECT_EQ(Compute(), voskSurveyComputationStateValid);
  EXPECT_EQ(Count(u"Point", u"Name = 'P2.B'"), 0);
}

// The last point has a coordinate once it is computed, so it can be named as the end. That checks nothing.
TEST_F(TraverseTest, DoesNotCloseOnAPointThatItHasPlaced) {
  NewPoint(u"A", 1000, 1000);
  NewInForm(CLSID_COGOTraverseClass);
  Fill({u"T1"});
  Turn('P');
  Fill({u"A"});
  Go(0, LegRow::kAngle);
  TypeLeg(u"100", u"50");
  EXPECT_EQ(Compute(), voskSurveyComputationStateValid);
  // SP1 got its coordinate from this very traverse, so a closure on it would be zero whatever was
  // measured. The traverse has to stay open, with all closure fields empty.
  Turn('E');
  Fill({u"SP1"});
  EXPECT_EQ(Compute(), voskSurveyComputationStateValid);
  EXPECT_EQ(Closure(), "|||||");
  EXPECT_EQ(Shown(IDC_TRAVERSE_KIND), u"Angle Format: Bearing, Traverse Open");
}

TEST_F(TraverseTest, AStartThatWasLeftWithoutACoordinateGetsOneWhenItIsNamedAgain) {
  const Ref<ISurvey> other = NewSurvey(u"Trees");
  const auto start = NewPoint(u"B", other);
  EXPECT_EQ(start->AddCoordinate(NewCoordinate(1100, 1000, {}, other)), S_OK);
  Store(start);
  NewInForm(CLSID_COGOTraverseClass);
  Fill({u"T1"});
  Turn('P');
  // The same name is given twice, and the question is first dismissed and then accepted. The form
  // has to ask again the second time, although the name in the field hasn't changed.
  for (const ui::UINT answer : {ui::VK_ESCAPE, ui::VK_RETURN}) {
    Turn('S');
    driver.Type(u"P2.B");
    // The answer has to wait before the tab, because it is leaving the field that raises the
    // question. No steps left means that the question was really asked.
    driver.Next([&] { driver.Key(answer); });
    Tab();
    EXPECT_EQ(driver.StepsLeft(), 0u);
  }
  Go(0, LegRow::kAngle);
  TypeLeg(u"100", u"50");
  EXPECT_EQ(Compute(), voskSurveyComputationStateValid);
  // B at 1100 and 50 to the east. Without the accepted coordinate there would be nothing to start
  // from.
  ExpectAt(Find(u"SP1"), 1150, 1000);
}

TEST_F(LinkTest, AfterComputingAUserTypesOnWhereHeWas) {
  TypeTraverse();
  Turn('G');
  Type(IDC_TRAVERSE_NAME, u"T");
  Compute();
  // Continues the text only if computing has left the focus in the field and the cursor behind the
  // T. If the field were filled anew with its text selected, 1 would replace it.
  driver.Type(u"1");
  EXPECT_EQ(Shown(IDC_TRAVERSE_NAME), u"T1");
}

TEST_F(LinkTest, IsAdjustedAgainAfterAnUndo) {
  TypeTraverse();
  Turn('A');
  Turn('M');
  driver.Key(ui::VK_END);
  EXPECT_EQ(Compute(), voskSurveyComputationStateValid);
  // Saving comes before the results are noted, so the undos below go back to a state that was
  // stored and computed before the save.
  EXPECT_EQ(application->editor().SaveEdits(), S_OK);
  const std::string results = Rows(IDC_TRAVERSE_RESULTS);
  Turn('P');
  Go(0, LegRow::kTarget);
  driver.Type(u"X");
  driver.Key(ui::VK_RETURN);
  driver.Key(ui::VK_DOWN);
  EXPECT_EQ(Compute(), voskSurveyComputationStateValid);
  // Two steps are taken back: the second computation and the new name of the first station. The
  // results must then be those of the first adjustment, not those computed with X.
  Undo();
  Undo();
  Turn('A');
  EXPECT_EQ(Rows(IDC_TRAVERSE_RESULTS), results);
}

// The next two legs start at it, or are measured from there.
TEST_F(LinkTest, AStationMayBeNamedAnew) {
  TypeTraverse();
  EXPECT_EQ(Compute(), voskSurveyComputationStateValid);
  Go(0, LegRow::kTarget);
  driver.Type(u"X");
  driver.Key(ui::VK_RETURN);
  driver.Key(ui::VK_DOWN);
  // The old point may only vanish once the first leg leads to X and the other two legs have let go
  // of it as well. One reference left behind would keep it.
  EXPECT_EQ(Count(u"Point", u"Name = 'SP1'"), 0) << "a measurement still leads there";
  EXPECT_EQ(Compute(), voskSurveyComputationStateValid);
}

TEST_F(LinkTest, TellsThatItExceedsItsLimits) {
  TypeTraverse();
  Turn('A');
  // The distance is about 0.0213. It exceeds 0.02 and must be told at each computation, hence the
  // same limit twice. Under 0.03 the message has to disappear again.
  for (const double limit : {0.02, 0.02, 0.03}) {
    EXPECT_EQ(Active().As<ICOGOTraverse>()->put_MisclosureLimit(Variant(limit)), S_OK);
    EXPECT_EQ(Compute(), voskSurveyComputationStateValid);
    EXPECT_EQ(shell.message.empty(), limit > 0.021) << limit;
  }
}

// What was measured tells the closure, not what an adjustment has made of it.
TEST_F(LinkTest, TellsOfABacksightThatHasMovedSinceItsDirectionWasTaken) {
  const Ref<IKVCoordinate> first = CurrentOf(c), older = NewCoordinate(905, 1200);
  EXPECT_EQ(c->AddCoordinate(older), S_OK);
  // Keeps C at 900, 1200 while the traverse is typed, although it has a second coordinate by now.
  // The direction that gets stored is therefore 370.4833.
  EXPECT_EQ(c->SetFixedCurrentCoordinate(first), S_OK);
  Store(c);
  TypeTraverse();
  NewPoint(u"E", 1000, 1300);
  // Now C counts as being at 905, 1200, but the stored direction is still the old one. The form
  // keeps showing what the traverse was computed with and tells how to renew it.
  EXPECT_EQ(c->SetFixedCurrentCoordinate(older), S_OK);
  Store(c);
  Reopen();
  Turn('P');
  Save("link_moved");
  EXPECT_EQ(Shown(IDC_TRAVERSE_BACK_DIR), u"370.4833");
  EXPECT_EQ(Shown(IDC_TRAVERSE_KIND), u"Points have moved: empty the direction to C to renew it.");
  Turn('D');
  // Typing the very same number turns a direction that was worked out into a given one. The hint
  // goes, though neither the points nor the value have changed.
  Fill({u"370.4833"});
  EXPECT_EQ(Shown(IDC_TRAVERSE_KIND), u"Angle Format: Angle Right, Traverse Closed") << "kept on purpose";
  Undo();
  Turn('D');
  // An emptied direction is worked out from the points again: from A it is now 95 west and 200
  // north, which is 371.7692 gon.
  driver.Key('A', {ui::VK_CONTROL});
  driver.Key(ui::VK_DELETE);
  Tab();
  EXPECT_EQ(Shown(IDC_TRAVERSE_BACK_DIR), u"371.7692");
  EXPECT_EQ(Shown(IDC_TRAVERSE_KIND), u"Angle Format: Angle Right, Traverse Closed");
  Undo();
  Turn('B');
  // E lies due north of A, so the direction is 0. Unlike a typed direction, one that was worked
  // out for C must not be kept for another backsight.
  Fill({u"E"});
  EXPECT_EQ(Shown(IDC_TRAVERSE_BACK_DIR), u"0.0000") << "the former one's would turn the traverse";
}

TEST_F(LinkTest, IsToldAgainWithoutLosingWhatWaitsInAForm) {
  const auto run = New<IHostCommand>(CLSID_ComputeAllCmd);
  ASSERT_EQ(run->OnCreate(application->Unknown()), S_OK);
  TypeTraverse();
  // Moves a point that the traverse starts from, so that computing everything has a reason to
  // report this traverse.
  EXPECT_EQ(CurrentOf(c)->put_Easting(Variant(905.)), S_OK);
  EXPECT_EQ(CurrentOf(c).As<ISurveyObject>()->Store(), S_OK);
  NewInForm(CLSID_COGODirDistClass);
  driver.Type(u"X");  // nobody has this name yet
  Tab();
  const std::u16string typed = Shown(IDC_DIRDIST_FROM);
  EXPECT_TRUE(typed.ends_with(u"X")) << os::ToUtf8(typed);
  // The message comes up again with each run. Showing it must not fill the open form anew, as the
  // name in it is stored nowhere and would be lost.
  for (int i = 0; i < 3; ++i) {
    EXPECT_EQ(run->OnClick(), S_OK);
    driver.Idle();
    EXPECT_EQ(Shown(IDC_DIRDIST_FROM), typed) << i;
  }
}

TEST_F(LinkTest, CountsFromTheGivenDirections) {
  TypeTraverse();
  Turn('D');
  // 0.0033 gon less than the points give turns the whole traverse slightly to the left. Over 330
  // east and 130 north this moves its end by about -0.007 and 0.017, so the closure goes from
  // -0.021, 0.002 to -0.014, -0.015.
  Fill({u"370.48"});
  EXPECT_EQ(Steps(), u"Backsight Direction changed|");
  for (const bool reopened : {false, true}) {
    if (reopened) {
      Reopen();
      Turn('P');
      // Enough tabs to pass through the fields and the legs. Leaving a field that wasn't changed
      // must not add a step for undo.
      for (int i = 0; i < 40; ++i) Tab();
      EXPECT_EQ(Steps(), u"Backsight Direction changed|") << "looking stores nothing";
    }
    EXPECT_EQ(Shown(IDC_TRAVERSE_BACK_DIR), u"370.4800");
    EXPECT_EQ(Closure(), "-0.014|-0.015|0.020|386.317|1:18856|");
  }
  EXPECT_EQ(Compute(), voskSurveyComputationStateValid);
  EXPECT_EQ(Shown(IDC_TRAVERSE_KIND), u"Angle Format: Angle Right, Traverse Closed");
  Turn('B');
  Fill({u"D"});
  // A direction that was typed stays when the backsight changes, even if it doesn't fit the new
  // point. The foresight below had none typed and gets a new one.
  EXPECT_EQ(Shown(IDC_TRAVERSE_BACK_DIR), u"370.4800");
  Turn('F');
  Fill({u"C"});
  EXPECT_EQ(Shown(IDC_TRAVERSE_FORE_DIR), u"310.2735") << "one that nobody has given follows the points";
}

// The dataset's map shows all areas there twice as large.
struct ParcelTest : editor_testing::ToolTest<Traverses> {
  // The two codes are EPSG's: Web Mercator for the dataset and UTM zone 33 north for the survey.
  // Web Mercator stretches lengths by 1 / cos(latitude), which near 45 degrees is about 1.41, and
  // so doubles areas.
  ParcelTest() : ToolTest(3857) { survey = NewSurvey(u"Parcel", ProjectedReference(32633)); }
};

TEST_F(ParcelTest, HasItsAreaInItsProject) {
  const auto a = NewPoint(u"A", 500000, 5000000), b = NewPoint(u"B"), c = NewPoint(u"C"), d = NewPoint(u"D");
  const auto traverse = Begin(a, voskSurveyCOGOTraverseTypeBearing, voskSurveyCOGOTraverseAdjustCompass);
  EXPECT_EQ(traverse->put_EndPoint(a.As<ISurveyPoint>()), S_OK);
  // A rectangle of 100 by 50 that ends where it began. Its area in the coordinates of the project
  // is 5000; taken from the map it would be about 10000.
  Go(traverse, b, 0, 100);
  Go(traverse, c, 100, 50);
  Go(traverse, d, 200, 100);
  Go(traverse, a, 300, 50);
  EXPECT_EQ(Traverses::Compute(traverse, b, c, d), S_OK);
  Open(traverse.As<ISurveyObject>());
  Turn('A');
  EXPECT_EQ(Shown(IDC_TRAVERSE_AREA), u"5000.000 m\u00B2");
}

// Traverses whose angles are bearings, which is what a new one has when nothing else is chosen.
// There is no backsight then, so tabs lead from the start over the end straight into the legs.
struct BearingTest : TraverseTest {
  BearingTest() { NewPoint(u"A", 1000, 1000); }
  void Begin() {
    NewInForm(CLSID_COGOTraverseClass);
    Turn('P');
    Fill({u"A"});
    Tab();
  }
  void BeginFeature(HostGeometryType type) {
    // The kind of geometry is set before the traverse begins, and features are switched on before
    // the first leg is typed, so that this leg already becomes a corner.
    EXPECT_EQ(common::FindEditSketch(editor)->put_GeometryType(type), S_OK);
    Begin();
    EXPECT_EQ(tool->put_CreateFeature(VARIANT_TRUE), S_OK);
  }
  // Reads the stored traverse, not the list, so a leg that still waits in its row isn't found
  // here. Legs count from 0.
  Ref<IKVPoint> Target(int32_t leg) {
    return PointOf(LegOf(Active().As<ICOGOTraverse>(), leg), &ICOGOTraverseMeasurement::get_ToPoint);
  }
  // After a value in the middle of a row the return stays within that row, and the leg is not
  // stored yet. Callers that need it stored move to another row afterwards.
  void Put(int row, int column, std::u16string_view text) {
    Go(row, column);
    driver.Type(text);
    driver.Key(ui::VK_RETURN);
  }
  void TypeArc(int row) {
    Go(row, LegRow::kReference);
    // Radius 25 and chord 50 make a half circle, 25 * pi long, that ends 50 east of its beginning.
    // A number typed where the kind of size is expected is taken as the value behind it, so the
    // kinds needn't be typed.
    for (const char16_t* text : {u"CH", u"100", u"25", u"50", u"Right"}) {
      driver.Type(text);
      driver.Key(ui::VK_RETURN);
    }
  }
  void Remove(int row) {
    // Prepared before the click, since the right click opens the menu that this step has to
    // answer. Rows are 18 pixels high and the first is hit at 30, so row 2 is clicked at 66.
    driver.Next([&] { driver.ClickMenuItem(u"Remove"); });
    driver.RightClick(Box(IDC_TRAVERSE_LEGS), {60, 30 + 18 * row});
  }
};

// Who types without looking up would have the next direction as this leg's length.
TEST_F(BearingTest, WhatCantBeReadWaitsInItsCell) {
  Begin();
  TypeLeg(u"100", u"50,25");
  EXPECT_EQ(shell.message, u"'50,25 m' can't be read. The decimal sign is '.'.");
  // Typed on without a look at the message. Neither number may end up in this leg or begin another
  // one, so the row stays as it was.
  TypeLeg(u"200", u"40");
  Save("unreadable");
  EXPECT_EQ(Rows(IDC_TRAVERSE_LEGS), "TR|SP1|ST|100.0000 gon|DI||||\n");
  Compute();
  const std::u16string steps = Steps();
  // The unreadable text was never stored. The undo drops it and must not use up a real step as
  // well.
  Undo();
  EXPECT_EQ(Steps(), steps) << "only the text is gone";
  driver.Type(u"50.25");
  driver.Key(ui::VK_RETURN);
  EXPECT_EQ(shell.message, u"");
  TypeLeg(u"200", u"40");
  ExpectAt(Target(0), 1050.25, 1000);
  ExpectAt(Target(1), 1050.25, 960);
}

TEST_F(BearingTest, WhoLeavesWhatCantBeReadTypesWhereHeHasGone) {
  Begin();
  TypeLeg(u"100", u"50,25");
  driver.Click(Box(IDC_TRAVERSE_END));
  Fill({u"A"});
  driver.Click(Box(IDC_TRAVERSE_START));
  // The P1 in front isn't part of what gets selected and replaced, so one letter is enough to name
  // the point again.
  driver.Key('A', {ui::VK_CONTROL});
  driver.Type(u"A");
  EXPECT_EQ(Shown(IDC_TRAVERSE_END), u"P1 A");
  EXPECT_EQ(Shown(IDC_TRAVERSE_START), u"P1 A");
  EXPECT_EQ(Rows(IDC_TRAVERSE_LEGS), "TR|SP1|ST|100.0000 gon|DI||||\n");
}

TEST_F(BearingTest, EscapeInAFieldLeavesTheLegThatWaits) {
  Begin();
  for (const char16_t* text : {u"100", u"50,25"}) {
    driver.Type(text);
    driver.Key(ui::VK_RETURN);
  }
  Turn('E');
  driver.Type(u"ZZ");
  // Gives up ZZ in this field only. The second escape, in the list, gives up the unreadable
  // length; what is left of the leg is its direction, and leaving the list stores it. Had the
  // first escape dropped the leg, there would be no measurement to store.
  driver.Key(ui::VK_ESCAPE);
  EXPECT_EQ(Shown(IDC_TRAVERSE_END), u"P1 ");
  driver.Click(Box(IDC_TRAVERSE_LEGS), {100, 30});
  driver.Key(ui::VK_ESCAPE);
  Turn('G');
  EXPECT_EQ(Steps(), u"Store Measurement|");
}

TEST_F(BearingTest, ALengthMayFollowItsDirectionAtOnce) {
  Begin();
  // Only one return behind the direction: 50 is typed into the cell for the kind of size, goes on
  // to the value, and the kind stays a distance.
  for (const char16_t* number : {u"100", u"50", u"200", u"40"}) {
    driver.Type(number);
    driver.Key(ui::VK_RETURN);
  }
  ExpectAt(Target(0), 1050, 1000);
  ExpectAt(Target(1), 1050, 960);
}

TEST_F(BearingTest, TabLeadsFromLegToLeg) {
  // A trap: if the tab behind a length led to the target of the next leg, 200 would be accepted
  // there as the name of this point instead of becoming a direction.
  NewPoint(u"200", 2000, 2000);
  Begin();
  Fill({u"100", u"", u"50", u"200", u"", u"40"});
  ExpectAt(Target(0), 1050, 1000);
  ExpectAt(Target(1), 1050, 960);
  for (int i = 0; i < 6; ++i) Tab();
  EXPECT_TRUE(ui::IsChild(Box(IDC_TRAVERSE_START), ui::GetFocus())) << "the list is left";
}

// Nothing has to be typed there: a side is proposed.
TEST_F(BearingTest, TabLeadsOnFromTheSideOfAnArc) {
  Begin();
  Go(0, LegRow::kReference);
  // The empty texts pass the two kinds of size and the side, which stay as proposed. The last tab
  // has to lead to the angle of the next leg; if it left the list, 200 would turn up in the start
  // point.
  Fill({u"TA", u"100", u"", u"50", u"", u"50", u"", u"200"});
  EXPECT_EQ(Shown(IDC_TRAVERSE_START), u"P1 A");
  EXPECT_EQ(Rows(IDC_TRAVERSE_LEGS),
            "TR|SP1|TA|100.0000 gon|RA|50.000 m|CH|50.000 m|Left\nTR|SP2|TA|200.0000 gon|RA||CH||Left\n");
}

// Which has taken the focus.
TEST_F(BearingTest, TypingGoesOnAfterAClickOnTheMap) {
  Begin();
  TypeLeg(u"100", u"50");
  // Puts the focus where a real click on the map would put it. After the tool has handled the
  // click, the keys have to reach the angle of the second leg again.
  ui::SetFocus(static_cast<ui::HWND>(shell.Window()));
  application->document().SetLocation(1500, 1500);
  EXPECT_EQ(tool.As<IMapTool>()->OnMouseDown(1, 0, 0, 0), S_OK);
  TypeLeg(u"200", u"40");
  ExpectAt(Target(1), 1050, 960);
}

TEST_F(BearingTest, ArcsAreTypedAsFastAndTheNextTraverseBeginsStraight) {
  Begin();
  Go(0, LegRow::kReference);
  for (const char16_t* text : {u"TA", u"100", u"50", u"50", u"Right"}) {
    driver.Type(text);
    driver.Key(ui::VK_RETURN);
  }
  EXPECT_EQ(Rows(IDC_TRAVERSE_LEGS),
            "TR|SP1|TA|100.0000 gon|RA|50.000 m|CH|50.000 m|Right\nTR|SP2|TA||RA||CH||Left\n");
  // Within a traverse the next leg takes over the kind of the arc before it. A new traverse must
  // not; it is proposed as straight. SP2 was only waiting in the old one and is free again.
  Begin();
  EXPECT_EQ(Rows(IDC_TRAVERSE_LEGS), "TR|SP2|ST||DI||||\n");
}

TEST_F(BearingTest, ASurveyedPointIsntMovedUnasked) {
  const Ref<IKVPoint> p = NewPoint(u"P", 1060, 1000);
  Begin();
  TypeLeg(u"100", u"50");
  for (int i = 0; i < 2; ++i) driver.Key(ui::VK_LEFT);
  driver.Type(u"P");
  // Naming P as the target of a leg would place it by that leg, so the user is asked. After No the
  // cell is still open for another name.
  driver.Next([&] { driver.Click(ui::IDNO); });
  driver.Key(ui::VK_RETURN);
  EXPECT_EQ(driver.StepsLeft(), 0u);
  driver.Type(u"Q ");
  for (int i = 0; i < 2; ++i) driver.Key(ui::VK_RETURN);
  TypeLeg(u"100", u"-20");
  EXPECT_EQ(shell.message, u"'-20 m' is out of range.");
  // Clears all of the refused text at once: Q ends up exactly 20 east of 1050. The space typed
  // behind Q isn't part of the name either.
  driver.Key(ui::VK_BACK);
  driver.Type(u"20");
  driver.Key(ui::VK_RETURN);
  ExpectAt(p, 1060, 1000);
  ExpectAt(Find(u"Q"), 1070, 1000);
}

TEST_F(BearingTest, AnUnknownNameStaysInSight) {
  Begin();
  TypeLeg(u"100", u"50");
  EXPECT_EQ(Compute(), voskSurveyComputationStateValid);
  Turn('S');
  Fill({u"ZZ"});
  EXPECT_EQ(shell.message,
            u"There is no point 'ZZ' yet: only points that have a coordinate can be named here.");
  // The unknown name is only in the field, and the traverse still starts from A. Computing works
  // with A and leaves ZZ where the user can see it.
  EXPECT_EQ(State(), voskSurveyObjectDataOutOfDate) << "nobody has stored it";
  Compute();
  ExpectAt(Target(0), 1050, 1000);
  EXPECT_EQ(Shown(IDC_TRAVERSE_START), u"P1 ZZ");
  Turn('S');
  Fill({u"A"});
  EXPECT_EQ(shell.message, u"");
  EXPECT_EQ(State(), voskSurveyObjectDataValid);
}

TEST_F(BearingTest, ALegBecomesACurveAndStraightAgain) {
  constexpr char kNext[] = "\nTR|SP2|ST||DI||||\n";
  Begin();
  TypeLeg(u"100", u"50");
  const Ref<IKVPoint> target = Target(0);
  Put(0, LegRow::kReference, u"TA");
  // The length of 50 was left as it is and now counts as the radius. With a chord of 50 the arc
  // turns by 60 degrees, so the chord leads 30 degrees right of east: 50 * sin(120) = 43.301 east
  // and 25 south.
  Put(0, LegRow::kValue2, u"50");
  Put(0, LegRow::kSide, u"Right");
  driver.Key(ui::VK_DOWN);
  EXPECT_EQ(Rows(IDC_TRAVERSE_LEGS),
            std::string("TR|SP1|TA|100.0000 gon|RA|50.000 m|CH|50.000 m|Right") + kNext);
  ExpectAt(target, 1043.301, 975, 1e-3);
  Put(0, LegRow::kSize2, u"DE");
  // The same arc given by its central angle, 60 degrees being 66.6667 gon. The point must be
  // neither replaced nor moved by this.
  Put(0, LegRow::kValue2, u"66.66666667");
  driver.Key(ui::VK_DOWN);
  Save("curve");
  Reopen();
  Turn('P');
  EXPECT_EQ(Rows(IDC_TRAVERSE_LEGS),
            std::string("TR|SP1|TA|100.0000 gon|RA|50.000 m|DE|66.6667 gon|Right") + kNext);
  EXPECT_TRUE(Same(Target(0), target));
  ExpectAt(target, 1043.301, 975, 1e-3);
  auto size = voskSurveyCOGOTraverseCurveTypeNone;
  Ref<IUnknown> radius;
  Ref<ISurveyPoint> end;
  EXPECT_EQ(LegOf(Active().As<ICOGOTraverse>(), 0)->GetMeasurement1(&size, radius.Out()), S_OK);
  EXPECT_EQ(size, voskSurveyCOGOTraverseCurveTypeRA);
  radius.As<ICOGOSimpleMeas>()->get_SecondPoint(end.Out());
  EXPECT_FALSE(end) << "the map would still show the straight leg";
  // In older files it still leads somewhere, which may be the target of another leg by now.
  EXPECT_EQ(radius.As<ICOGOSimpleMeas>()->putref_SecondPoint(Find(u"A").As<ISurveyPoint>()), S_OK);
  EXPECT_EQ(radius.As<ISurveyObject>()->Store(), S_OK);
  Reopen();
  Turn('P');
  Put(0, LegRow::kReference, u"ST");
  EXPECT_EQ(Rows(IDC_TRAVERSE_LEGS), std::string("TR|SP1|ST|100.0000 gon|DI|50.000 m|||") + kNext);
  Put(0, LegRow::kAngle, u"105");
  // Leaving the page stores the leg that waits, just as going to another row does.
  Turn('G');
  Reopen();
  Turn('P');
  EXPECT_EQ(Rows(IDC_TRAVERSE_LEGS), std::string("TR|SP1|ST|105.0000 gon|DI|50.000 m|||") + kNext);
  EXPECT_EQ(Count(u"COGOSimpleMeas"), 1) << "the tangent is still on the map";
}

// The angle of a curve has a measurement of its own. What it leads to couldn't be deleted.
TEST_F(BearingTest, AllThatWasTypedGoesWithIt) {
  constexpr int kExplorersTree = 11;
  Begin();
  Go(0, LegRow::kReference);
  for (const char16_t* text : {u"TA", u"100", u"50", u"DE", u"60", u"Right"}) {
    driver.Type(text);
    driver.Key(ui::VK_RETURN);
  }
  // Stores the arc. Its central angle is what adds the composite measurement, and deleting the
  // traverse has to take this one along with the simple ones.
  EXPECT_EQ(Compute(), voskSurveyComputationStateValid);
  EXPECT_EQ(Count(u"COGOCompositeMeas"), 1);
  driver.Click(driver.Control(kExplorersTree), {60, 25});
  driver.Key(ui::VK_DELETE);
  driver.Idle();
  for (const char16_t* name : {u"COGO_Traverse", u"COGOCompositeMeas", u"COGOSimpleMeas"})
    EXPECT_EQ(Count(name), 0) << os::ToUtf8(name);
}

// Its first measurement stays the same one.
TEST_F(BearingTest, ALegIsDrawnAsWhatItHasBecome) {
  // Stores and computes the leg, then gives the length of what its first measurement draws, or 0
  // if that has no shape.
  const auto drawn = [this] {
    auto size = voskSurveyCOGOTraverseCurveTypeNone;
    Ref<IUnknown> first;
    Ref<IHostGeometry> shape;
    double length = 0;
    driver.Key(ui::VK_DOWN);
    EXPECT_EQ(Compute(), voskSurveyComputationStateValid);
    EXPECT_EQ(LegOf(Active().As<ICOGOTraverse>(), 0)->GetMeasurement1(&size, first.Out()), S_OK);
    EXPECT_EQ(first.As<IGraphicsObject>()->get_GeometryCopy(shape.Out()), S_OK);
    if (shape) shape.As<IHostPolyline>()->get_Length(&length);
    return length;
  };
  Begin();
  TypeLeg(u"100", u"50");
  Put(0, LegRow::kReference, u"TA");
  Put(0, LegRow::kValue2, u"50");
  EXPECT_EQ(drawn(), 0) << "a radius leads nowhere";
  // Each Put leaves the other values alone: 50 stays in the second place and now is the radius
  // again, while 75 and then 60 are measured along the arc and along the chord.
  Put(0, LegRow::kSize1, u"AL");
  Put(0, LegRow::kSize2, u"RA");
  Put(0, LegRow::kValue1, u"75");
  EXPECT_NEAR(drawn(), 75, 0.01);
  Put(0, LegRow::kSize1, u"CH");
  Put(0, LegRow::kValue1, u"60");
  EXPECT_NEAR(drawn(), 60, 0.01) << "the arc is still on the map";
}

// What lies west of 0 can't be stored.
struct WesternTest : BearingTest {
  WesternTest() {
    // Only 20 from the edge: a leg of 50 to the east arrives at 70, one to the west at -30, which
    // is refused.
    NewPoint(u"B", 20, 1000);
    Begin();
    Turn('S');
    Fill({u"B"});
    Turn('L');
    Go(0, LegRow::kAngle);
  }
};

TEST_F(WesternTest, ARefusedLegIsAsItWas) {
  for (const char16_t* text : {u"100", u"50"}) {
    driver.Type(text);
    driver.Key(ui::VK_RETURN);
  }
  const std::string legs = Rows(IDC_TRAVERSE_LEGS);
  Go(0, LegRow::kAngle);
  driver.Type(u"300");
  driver.Key(ui::VK_RETURN);
  // Leaving the row is what tries to store the leg, so the answer to the message has to be ready
  // before the cursor goes down.
  driver.Answer(ui::IDOK);
  driver.Key(ui::VK_DOWN);
  EXPECT_EQ(driver.StepsLeft(), 0u);
  EXPECT_EQ(Rows(IDC_TRAVERSE_LEGS), legs);
  ExpectAt(Target(0), 70, 1000);
  EXPECT_EQ(Compute(), voskSurveyComputationStateValid);
  ExpectAt(Target(0), 70, 1000);
}

// Somebody may save for long just then, or the disk is full.
TEST_F(BearingTest, WhatCouldntBeStoredIsntStoredWithTheNextChange) {
  Begin();
  TypeLeg(u"100", u"50");
  const std::string legs = Rows(IDC_TRAVERSE_LEGS);
  Put(0, LegRow::kAngle, u"200");
  driver.Answer(ui::IDOK);
  {
    // The disk is full only for this one attempt. It has to have room again before the next
    // change, which is meant to succeed.
    const survey_testing::FullDisk full;
    driver.Key(ui::VK_DOWN);
  }
  EXPECT_EQ(driver.StepsLeft(), 0u);
  EXPECT_EQ(Rows(IDC_TRAVERSE_LEGS).substr(0, legs.find('\n')), legs.substr(0, legs.find('\n')));
  Put(0, LegRow::kValue1, u"60");
  driver.Key(ui::VK_DOWN);
  // East by the new length. If the refused direction had stayed behind in the leg, it would have
  // been stored now and the point would be at 1000, 940.
  ExpectAt(Target(0), 1060, 1000);
}

// Others go on meanwhile, and may show it anew.
TEST_F(BearingTest, TheFormMayGoWhileItTellsWhatCouldntBeStored) {
  Begin();
  TypeLeg(u"100", u"50");
  const Ref<ISurveyObject> traverse = Active();
  Put(0, LegRow::kAngle, u"200");
  driver.Next([&] {
    // Shows the traverse anew while the message is still open. When the message returns, the code
    // that raised it must not use the controls or rows it knew before.
    Open(traverse);
    driver.Click(ui::IDOK);
  });
  {
    const survey_testing::FullDisk full;
    driver.Key(ui::VK_DOWN);
  }
  EXPECT_EQ(driver.StepsLeft(), 0u);
  EXPECT_TRUE(Rows(IDC_TRAVERSE_LEGS).starts_with("TR|SP1|ST|100.0000 gon|DI|50.000 m|||\n"));
}

// It stayed in the traverse, which couldn't be stored any more.
TEST_F(WesternTest, ARefusedLegIsGoneWhileOthersHoldTheTraverse) {
  TypeLeg(u"100", u"50");
  // As long as someone holds the traverse, it isn't read afresh from the dataset. The refused leg
  // has to be taken out of the object in memory.
  const Ref<ISurveyObject> held = Active();
  driver.Answer(ui::IDOK);
  TypeLeg(u"300", u"100");
  EXPECT_EQ(driver.StepsLeft(), 0u);
  Turn('G');
  Type(IDC_TRAVERSE_COMMENT, u"windy");
  Turn('P');
  // The remark was stored, which shows that the traverse can be stored again after the refusal.
  EXPECT_EQ(Steps(), u"Modify Traverse|");
  EXPECT_EQ(Rows(IDC_TRAVERSE_LEGS).find("300.0000"), std::string::npos);
}

// Twenty legs, and one of them was read wrongly.
TEST_F(BearingTest, AWrongLegIsFoundAndPutRight) {
  const Ref<IKVPoint> b = NewPoint(u"B", 1100, 1100);
  Begin();
  Turn('E');
  Fill({u"B"});
  // Ten legs to the east and nine to the north, 10 each, but the seventh is 20. With the last leg
  // north to B they arrive at 1110, 1100, so the closure is -10 and the ratio 210 / 10 = 21.
  for (int i = 0; i < 19; ++i) TypeLeg(i % 2 ? u"0" : u"100", i == 6 ? u"20" : u"10");
  Go(19, LegRow::kTarget);
  driver.Type(u"B");
  for (int i = 0; i < 2; ++i) driver.Key(ui::VK_RETURN);
  TypeLeg(u"0", u"10");
  Save("twenty_legs");
  EXPECT_EQ(Closure(), "-10.000|0.000|10.000|210.000|1:21|");
  Put(6, LegRow::kValue1, u"10");
  driver.Key(ui::VK_DOWN);
  EXPECT_EQ(Steps(), u"Store Measurement|");
  // Without a closure there is nothing to divide by, and the ratio stays empty.
  EXPECT_EQ(Closure(), "0.000|0.000|0.000|200.000||");
  EXPECT_EQ(Compute(), voskSurveyComputationStateValid);
  ExpectAt(Target(18), 1100, 1090);
}

// The natural order: values first, and then the name of the point where the traverse has arrived.
TEST_F(BearingTest, TheEndReplacesTheProposedPoint) {
  NewPoint(u"B", 1050, 1050);
  Begin();
  Turn('E');
  Fill({u"B"});
  TypeLeg(u"100", u"50");
  TypeLeg(u"0", u"50");
  EXPECT_EQ(Count(u"Point", u"Name = 'SP2'"), 1);
  // SP2 has the same coordinates as B, but nothing leads to it any more, so it goes. Undoing the
  // computation and the change has to bring it back.
  Put(1, LegRow::kTarget, u"B");
  driver.Key(ui::VK_DOWN);
  EXPECT_EQ(Count(u"Point", u"Name = 'SP2'"), 0);
  EXPECT_EQ(Compute(), voskSurveyComputationStateValid);
  Undo();
  Undo();
  EXPECT_EQ(Count(u"Point", u"Name = 'SP2'"), 1);
}

TEST_F(BearingTest, ALegTypedTwiceIsTakenOut) {
  Begin();
  for (const char16_t* direction : {u"100", u"100", u"0"}) TypeLeg(direction, u"50");
  const Ref<IKVPoint> last = Target(2);
  EXPECT_EQ(Compute(), voskSurveyComputationStateValid);
  EXPECT_EQ(Count(u"COGOSimpleMeas"), 3);
  // The third leg now begins at SP1, so its target moves from 1100 to 1050 but remains the same
  // point. SP2 goes together with its measurement.
  Remove(1);
  constexpr char kLeft[] = "TR|SP1|ST|100.0000 gon\nTR|SP3|ST|0.0000 gon\nTR|SP4|ST|\n";
  EXPECT_EQ(Rows(IDC_TRAVERSE_LEGS, 4), kLeft);
  EXPECT_EQ(Count(u"COGOSimpleMeas"), 2);
  EXPECT_EQ(Count(u"Point", u"Name = 'SP2'"), 0);
  EXPECT_EQ(Compute(), voskSurveyComputationStateValid);
  ExpectAt(last, 1050, 1050);
  Reopen();
  Turn('P');
  EXPECT_EQ(Rows(IDC_TRAVERSE_LEGS, 4), kLeft);
  Undo();
  // One undo for the computation and one for the removal. The two redos must delete SP2 and move
  // the last point again.
  Undo();
  EXPECT_EQ(Rows(IDC_TRAVERSE_LEGS, 4),
            "TR|SP1|ST|100.0000 gon\nTR|SP2|ST|100.0000 gon\nTR|SP3|ST|0.0000 gon\n");
  Redo();
  Redo();
  EXPECT_EQ(Rows(IDC_TRAVERSE_LEGS, 4), "TR|SP1|ST|100.0000 gon\nTR|SP3|ST|0.0000 gon\n");
  EXPECT_EQ(Count(u"Point", u"Name = 'SP2'"), 0);
  ExpectAt(last, 1050, 1050);
}

TEST_F(BearingTest, UndoGoesBackStepByStep) {
  NewPoint(u"B", 2000, 1000);
  Begin();
  Turn('S');
  Fill({u"B"});
  EXPECT_EQ(Steps(), u"Start Point changed|");
  Undo();
  EXPECT_EQ(Shown(IDC_TRAVERSE_START), u"P1 A");
  // What an undo would take back stands before the bar, what a redo would repeat behind it. The
  // step on the left is the one that set A. Storing anything while reopening would discard the
  // redo.
  EXPECT_EQ(Steps(), u"Start Point changed|Start Point changed");
  Reopen();
  Turn('P');
  EXPECT_EQ(Shown(IDC_TRAVERSE_START), u"P1 A") << "nothing is stored again";
  EXPECT_EQ(Steps(), u"Start Point changed|Start Point changed");
}

TEST_F(BearingTest, TypingGoesOnAfterAnUndo) {
  Begin();
  TypeLeg(u"100", u"50");
  TypeLeg(u"0", u"50");
  Undo();
  TypeLeg(u"200", u"50");
  // The undone leg had SP2, and SP3 was already proposed behind it. The row that waits keeps its
  // proposed name, so SP2 is skipped.
  EXPECT_EQ(Rows(IDC_TRAVERSE_LEGS, 4), "TR|SP1|ST|100.0000 gon\nTR|SP3|ST|200.0000 gon\nTR|SP4|ST|\n");
  Undo();
  Redo();
  // Undo and redo fill the list anew. The cursor has to be back at the angle of the next leg, or
  // 50 would overwrite a stored value.
  driver.Type(u"50");
  driver.Key(ui::VK_RETURN);
  EXPECT_EQ(Rows(IDC_TRAVERSE_LEGS, 4),
            "TR|SP1|ST|100.0000 gon\nTR|SP3|ST|200.0000 gon\nTR|SP4|ST|50.0000 gon\n");
}

TEST_F(BearingTest, AnUndoTakesBackTheWaitingLegFirst) {
  Begin();
  TypeLeg(u"100", u"50");
  driver.Type(u"200");
  driver.Key(ui::VK_RETURN);
  EXPECT_NE(Rows(IDC_TRAVERSE_LEGS, 4).find("200.0000"), std::string::npos);
  Undo();
  EXPECT_EQ(Rows(IDC_TRAVERSE_LEGS, 4).find("200.0000"), std::string::npos);
  driver.Type(u"300");
  driver.Key(ui::VK_RETURN);
  EXPECT_NE(Rows(IDC_TRAVERSE_LEGS, 4).find("100.0000"), std::string::npos) << "not typed over";
  EXPECT_NE(Rows(IDC_TRAVERSE_LEGS, 4).find("300.0000"), std::string::npos);
}

// The list has the next leg ready behind it.
TEST_F(BearingTest, TheLastLegMayBeUnfinishedAfterAnUndo) {
  Begin();
  TypeLeg(u"100", u"50");
  driver.Type(u"200");
  for (int i = 0; i < 2; ++i) driver.Key(ui::VK_RETURN);
  // Stores the second leg with a direction only. The length becomes a step of its own, so the undo
  // takes back just the 40. An unfinished last leg must not stop the computation.
  EXPECT_EQ(Compute(), voskSurveyComputationStateValid);
  driver.Type(u"40");
  driver.Key(ui::VK_RETURN);
  Undo();
  EXPECT_EQ(Rows(IDC_TRAVERSE_LEGS, 6),
            "TR|SP1|ST|100.0000 gon|DI|50.000 m\nTR|SP2|ST|200.0000 gon|DI|\nTR|SP3|ST||DI|\n");
  EXPECT_EQ(Compute(), voskSurveyComputationStateValid);
  Reopen();
  EXPECT_EQ(Compute(), voskSurveyComputationStateValid);
}

TEST_F(BearingTest, RemarksAreKeptWhole) {
  const std::u16string remarks(200, u'x');
  NewInForm(CLSID_COGOTraverseClass);
  Turn('C');
  driver.Type(remarks);
  ASSERT_EQ(application->editor().SaveEdits(), S_OK);
  // Ends editing, so that the remark is read from the dataset afterwards. Tabbing over the field
  // must not store a shortened one either.
  ASSERT_EQ(application->editor().StopEditing(VARIANT_TRUE), S_OK);
  Reopen();
  for (int i = 0; i < 8; ++i) Tab();
  String comment;
  EXPECT_EQ(Active().As<ICOGOTraverse>()->get_Comment(comment.Out()), S_OK);
  EXPECT_EQ(comment, remarks);
}

TEST_F(BearingTest, AnEmptiedLimitStaysEmpty) {
  Variant limit;
  NewInForm(CLSID_COGOTraverseClass);
  Fill({u"T1"});
  Turn('L');
  driver.Key('A', {ui::VK_CONTROL});
  driver.Key(ui::VK_DELETE);
  Tab();
  Turn('N');
  // Changing another field stores the traverse again. The empty limit has to stay null and not be
  // replaced by the one that new traverses get.
  Fill({u"T2"});
  EXPECT_EQ(Active()->get_Value(voskSurveyCOGOTraverseMisclosureLimit, limit.Out()), S_OK);
  EXPECT_TRUE(limit.IsNull());
  EXPECT_EQ(Shown(IDC_TRAVERSE_CLOSURE), u"");
}

// Without its decimal sign "0.02" % was 2 %.
TEST_F(BearingTest, TheLimitOfTheRelativeErrorHasDecimals) {
  Variant limit;
  NewInForm(CLSID_COGOTraverseClass);
  // The second value is out of range. It isn't stored, and the field goes back to the last good
  // one.
  for (const char16_t* typed : {u"0.02", u"-1"}) {
    Turn('R');
    driver.Key('A', {ui::VK_CONTROL});
    Fill({typed});
    EXPECT_EQ(Active().As<ICOGOTraverse>()->get_RelErrorLimit(limit.Out()), S_OK);
    EXPECT_EQ(limit.vt, VT_R8);
    EXPECT_EQ(limit.dblVal, 0.02);
    EXPECT_EQ(Shown(IDC_TRAVERSE_ERROR), u"0.02");
  }
}

// Only "Bearing" and "Angle Right" themselves do; translations may give their frame a key.
TEST_F(BearingTest, TheKeyOfAFrameChangesNoAngles) {
  NewInForm(CLSID_COGOTraverseClass);
  ui::SetWindowText(Box(IDC_TRAVERSE_FORMAT), u"&Winkel");
  driver.Click(Box(IDC_TRAVERSE_ANGLE_RIGHT));
  // On Windows the key of a group box leads to the next control that can have the focus, here a
  // radio button. It may get the focus but must not become checked by it, as this would change
  // what the typed angles mean.
  Turn('W');
  EXPECT_EQ(ui::GetFocus(), Box(IDC_TRAVERSE_BEARING));
  EXPECT_TRUE(ui::IsChecked(Box(IDC_TRAVERSE_ANGLE_RIGHT)));
}

TEST_F(BearingTest, OnlyANewOneIsDatedToday) {
  Variant date;
  NewInForm(CLSID_COGOTraverseClass);
  Fill({u"T1"});
  EXPECT_NE(Shown(IDC_TRAVERSE_DATE), u"");
  // A traverse without a date was not made today as far as anyone knows. Changing its name must
  // not add one.
  EXPECT_EQ(Active()->put_Value(voskSurveyCOGOTraverseCreationDate, Variant::Null()), S_OK);  // an import's
  Turn('N');
  Fill({u"T2"});
  EXPECT_EQ(Active()->get_Value(voskSurveyCOGOTraverseCreationDate, date.Out()), S_OK);
  EXPECT_TRUE(date.IsNull());
}

TEST_F(BearingTest, EachBeginsWithItsName) {
  for (const char16_t* name : {u"T1", u"T2"}) {
    NewInForm(CLSID_COGOTraverseClass);
    Fill({name});  // the cursor goes on to the comment
    EXPECT_EQ(Shown(IDC_TRAVERSE_NAME), name);
  }
}

TEST_F(BearingTest, LegsDrawAFeature) {
  BeginFeature(hostGeometryPolyline);
  TypeLeg(u"100", u"50");
  TypeLeg(u"0", u"50");
  const std::string first = IdOf(Target(0)), second = IdOf(Target(1));
  // Each corner is given with the id of its point, so this also checks that a corner belongs to
  // the right point and not only that it lies in the right place.
  EXPECT_EQ(VerticesDrawnIn(editor), first + " 1050 1000; " + second + " 1050 1050; ");
  Put(1, LegRow::kValue1, u"70");
  driver.Key(ui::VK_DOWN);
  EXPECT_EQ(VerticesDrawnIn(editor), first + " 1050 1000; " + second + " 1050 1070; ");
  Undo();
  EXPECT_EQ(VerticesDrawnIn(editor), first + " 1050 1000; " + second + " 1050 1050; ");
  Undo();
  EXPECT_EQ(VerticesDrawnIn(editor), first + " 1050 1000; ");
  Redo();
  EXPECT_EQ(VerticesDrawnIn(editor), first + " 1050 1000; " + second + " 1050 1050; ");
  Undo();
  TypeLeg(u"0", u"60");
  // Typed anew after the undo, the leg has a new point. Its corner takes the place of the undone
  // one and isn't added to it.
  EXPECT_EQ(VerticesDrawnIn(editor), first + " 1050 1000; " + IdOf(Target(1)) + " 1050 1060; ");
}

TEST_F(BearingTest, ARemovedLegTakesItsCornerAlong) {
  const Ref<IHostEditSketch> drawn = common::FindEditSketch(editor);
  EXPECT_EQ(drawn->put_GeometryType(hostGeometryPolyline), S_OK);
  Begin();
  EXPECT_EQ(tool->put_CreateFeature(VARIANT_TRUE), S_OK);
  for (const char16_t* direction : {u"100", u"100", u"0"}) TypeLeg(direction, u"50");
  Remove(1);
  EXPECT_EQ(Compute(), voskSurveyComputationStateValid);
  driver.Idle();
  // The last leg now begins where the first one ends, so its corner moves from 1100 to 1050.
  EXPECT_EQ(VerticesDrawnIn(editor), IdOf(Target(0)) + " 1050 1000; " + IdOf(Target(1)) + " 1050 1050; ");
}

TEST_F(BearingTest, ALegThatLedToAnotherPointTakesItsCornerAlong) {
  NewPoint(u"B", 950, 1100);
  BeginFeature(hostGeometryPolyline);
  Turn('E');
  Fill({u"B"});
  for (const char16_t* direction : {u"100", u"0"}) TypeLeg(direction, u"50");
  Put(1, LegRow::kTarget, u"B");
  driver.Key(ui::VK_DOWN);
  driver.Idle();
  const std::string first = IdOf(Target(0)) + " 1050 1000; ";
  // The corner is at the surveyed coordinates of B, not where the leg arrives by its measurements.
  // Removing the leg has to find the corner there all the same.
  ASSERT_EQ(VerticesDrawnIn(editor), first + IdOf(Target(1)) + " 950 1100; ");
  Remove(1);
  EXPECT_EQ(VerticesDrawnIn(editor), first);
}

// Typed by mistake, and put right.
TEST_F(BearingTest, ASideshotThatBecomesALegIsACornerInItsPlace) {
  BeginFeature(hostGeometryPolyline);
  for (const char16_t* direction : {u"100", u"0", u"300"}) TypeLeg(direction, u"50");
  const std::string all = VerticesDrawnIn(editor);
  // No leg goes on from a sideshot. The third one then begins at 1050, 1000 and arrives at 1000,
  // 1000. Back as a leg, the corner has to return between the others and not behind them.
  for (const auto& [type, corners] :
       {std::pair{u"SS", IdOf(Target(0)) + " 1050 1000; " + IdOf(Target(2)) + " 1000 1000; "},
        {u"TR", all}}) {
    Put(1, LegRow::kType, type);
    driver.Key(ui::VK_DOWN);
    EXPECT_EQ(Compute(), voskSurveyComputationStateValid);
    driver.Idle();
    EXPECT_EQ(VerticesDrawnIn(editor), corners);
  }
}

// Else the next one would be drawn across the plot.
TEST_F(BearingTest, APlotGoesOnBehindItsLastLegWhenTheFirstOneIsPutRight) {
  BeginFeature(hostGeometryPolygon);
  for (const char16_t* direction : {u"100", u"0", u"300"}) TypeLeg(direction, u"50");
  const std::string corners = VerticesDrawnIn(editor);
  for (const char16_t* type : {u"SS", u"TR"}) {
    Put(0, LegRow::kType, type);
    driver.Key(ui::VK_DOWN);
  }
  EXPECT_EQ(Compute(), voskSurveyComputationStateValid);
  EXPECT_EQ(VerticesDrawnIn(editor), corners);
  Go(3, LegRow::kAngle);
  TypeLeg(u"300", u"50");
  // From 1000, 1050 on to the west. The first corner was taken out and put back, but drawing has
  // to continue behind the third one.
  EXPECT_EQ(VerticesDrawnIn(editor), corners + IdOf(Target(3)) + " 950 1050; ");
}

// It begins at the start of the traverse then.
TEST_F(BearingTest, AnArcStaysInTheFeatureWithoutTheLegBeforeIt) {
  BeginFeature(hostGeometryPolygon);
  TypeLeg(u"100", u"50");
  TypeArc(1);
  Remove(0);
  EXPECT_EQ(Compute(), voskSurveyComputationStateValid);
  // An arc needs a corner to begin at. As the one of the removed leg is gone, the start point A
  // becomes a corner, and the arc leads from there to 1050.
  EXPECT_EQ(VerticesDrawnIn(editor), IdOf(Find(u"A")) + " 1000 1000; " + IdOf(Target(0)) + " 1050 1000; ");
}

// It was closed by the arc.
TEST_F(BearingTest, APlotGoesOnFromItsOnlyCorner) {
  BeginFeature(hostGeometryPolygon);
  TypeLeg(u"100", u"50");
  TypeArc(1);
  Remove(1);
  // The next leg is proposed as an arc like the removed one, so it is made straight first.
  Put(1, LegRow::kReference, u"ST");
  TypeLeg(u"0", u"50");
  EXPECT_EQ(VerticesDrawnIn(editor), IdOf(Target(0)) + " 1050 1000; " + IdOf(Target(1)) + " 1050 1050; ");
}

// Another tool has used the name that waited there.
TEST_F(BearingTest, ALegThatWaitsGetsAFreeName) {
  Begin();
  TypeLeg(u"100", u"50");
  const Ref<ISurveyObject> traverse = Active();
  // Takes the name that the traverse had proposed for its waiting leg. That leg must then get SP3
  // instead of being led to this point at 1, 1.
  Open(NewPoint(u"SP2", 1, 1).As<ISurveyObject>());
  Open(traverse);
  Go(1, LegRow::kAngle);
  TypeLeg(u"0", u"50");
  EXPECT_EQ(Rows(IDC_TRAVERSE_LEGS, 2), "TR|SP1\nTR|SP3\nTR|SP4\n");
}

// It has met the first corner by chance, or by a mistake.
TEST_F(BearingTest, TheLastCornerOfAPlotGoesWhereItsLegIsLed) {
  NewPoint(u"B", 950, 1100);
  BeginFeature(hostGeometryPolygon);
  Turn('E');
  Fill({u"B"});
  for (const char16_t* direction : {u"100", u"0", u"300", u"200"}) TypeLeg(direction, u"50");
  const std::string corners = VerticesDrawnIn(editor);
  // The fifth leg comes back to 1050, 1000, exactly where the first corner is. Leading it to B has
  // to add a corner of its own and leave the first one alone.
  TypeLeg(u"100", u"50");
  Put(4, LegRow::kTarget, u"B");
  driver.Key(ui::VK_DOWN);
  driver.Idle();
  EXPECT_EQ(VerticesDrawnIn(editor), corners + IdOf(Target(4)) + " 950 1100; ");
}

// Around the plot and back, to a new point: the first corner is put right, then the last one.
TEST_F(BearingTest, CornersOfAPlotThatHaveMetGoTheirOwnWays) {
  BeginFeature(hostGeometryPolygon);
  for (const char16_t* direction : {u"100", u"0", u"300", u"200", u"100"}) TypeLeg(direction, u"50");
  for (const auto& [leg, length] : {std::pair{0, u"60"}, {4, u"40"}}) {
    Put(leg, LegRow::kValue1, length);
    // The first leg is left downwards, the last one upwards, so that the cursor ends on a typed
    // leg in both cases.
    driver.Key(leg ? ui::VK_UP : ui::VK_DOWN);
    EXPECT_EQ(Compute(), voskSurveyComputationStateValid);
  }
  EXPECT_EQ(VerticesDrawnIn(editor), IdOf(Target(0)) + " 1060 1000; " + IdOf(Target(1)) + " 1060 1050; " +
                                         IdOf(Target(2)) + " 1010 1050; " + IdOf(Target(3)) + " 1010 1000; " +
                                         IdOf(Target(4)) + " 1050 1000; ");
}

// Also around an arc, which closes the plot and begins at a point that stays.
TEST_F(BearingTest, CornersDrawnBetweenLegsAreUndoneInTheirOrder) {
  const Ref<IHostEditSketch> drawn = common::FindEditSketch(editor);
  std::vector<std::string> shapes = {""};
  Ref<IHostSpatialReference> reference;
  // Draws a corner by hand, as a click on the map would, and notes the shape after it. The
  // reference is captured by name, so it has to be filled before the first call.
  const auto draw = [&](double x, double y) {
    const auto corner = New<IHostPoint>(CLSID_HostPoint);
    EXPECT_EQ(corner->put_SpatialReference(reference), S_OK);
    EXPECT_EQ(corner->PutCoords(x, y), S_OK);
    EXPECT_EQ(application->editor().sketch().Draw(corner), S_OK);
    shapes.push_back(VerticesDrawnIn(editor));
  };
  EXPECT_EQ(application->document().map()->get_SpatialReference(reference.Out()), S_OK);
  EXPECT_EQ(drawn->put_GeometryType(hostGeometryPolygon), S_OK);
  Begin();
  EXPECT_EQ(tool->put_CreateFeature(VARIANT_TRUE), S_OK);
  draw(1000, 1000);
  draw(1020, 990);
  for (const double y : {1010, 1020}) {
    TypeLeg(u"100", u"50");
    shapes.push_back(VerticesDrawnIn(editor));
    draw(1060, y);
  }
  Go(2, LegRow::kReference);
  for (const char16_t* text : {u"TA", u"100", u"50", u"100", u"Right"}) {
    driver.Type(text);
    driver.Key(ui::VK_RETURN);
  }
  shapes.push_back(VerticesDrawnIn(editor));
  draw(1060, 890);
  // The latest shape is the current one, so the comparison begins with the one before it and ends
  // with the empty sketch. Corners from legs and corners drawn by hand are taken back in one
  // common order.
  for (std::size_t i = shapes.size() - 1; i-- > 0;) {
    Undo();
    EXPECT_EQ(VerticesDrawnIn(editor), shapes[i]);
  }
  for (std::size_t i = 1; i < shapes.size(); ++i) {
    Redo();
    EXPECT_EQ(VerticesDrawnIn(editor), shapes[i]);
  }
  EXPECT_EQ(application->editor().SaveEdits(), S_OK);
  // After saving, the last corner can still be taken back, but no step before it.
  Undo();
  EXPECT_EQ(VerticesDrawnIn(editor), *(shapes.end() - 2));
  EXPECT_EQ(application->document().operations().Undo(), S_FALSE) << "the shape before may be out of date";
}

// Or the plot would have corners where no point is any more.
TEST_F(BearingTest, ADrawnFeatureFollowsACorrectedLeg) {
  BeginFeature(hostGeometryPolygon);
  for (const char16_t* direction : {u"100", u"0", u"300"}) TypeLeg(direction, u"50");
  Put(0, LegRow::kValue1, u"70");
  driver.Key(ui::VK_DOWN);
  EXPECT_EQ(Compute(), voskSurveyComputationStateValid);
  driver.Idle();
  // All corners behind the corrected leg move by the same 20, not only its own.
  EXPECT_EQ(VerticesDrawnIn(editor), IdOf(Target(0)) + " 1070 1000; " + IdOf(Target(1)) + " 1070 1050; " +
                                         IdOf(Target(2)) + " 1020 1050; ");
}

TEST_F(BearingTest, APlotGoesOnBehindItsArc) {
  BeginFeature(hostGeometryPolygon);
  TypeLeg(u"100", u"50");
  Go(1, LegRow::kReference);
  // The tangent leads east and a chord of 100 with radius 50 is a half circle, so the arc ends
  // straight south of its beginning, at 1050, 900.
  for (const char16_t* text : {u"TA", u"100", u"50", u"100", u"Right"}) {
    driver.Type(text);
    driver.Key(ui::VK_RETURN);
  }
  Put(2, LegRow::kReference, u"ST");
  TypeLeg(u"300", u"50");
  EXPECT_EQ(VerticesDrawnIn(editor), IdOf(Target(0)) + " 1050 1000; " + IdOf(Target(1)) + " 1050 900; " +
                                         IdOf(Target(2)) + " 1000 900; ");
  const std::string plot = VerticesDrawnIn(editor);
  // Enough to empty the sketch. The redos have to restore the arc and the same points, as the
  // texts compared contain their ids.
  for (int i = 0; i < 4; ++i) Undo();
  EXPECT_EQ(VerticesDrawnIn(editor), "");
  for (int i = 0; i < 4; ++i) Redo();
  EXPECT_EQ(VerticesDrawnIn(editor), plot);
}

// Its first point may get another name, or go with its leg.
TEST_F(BearingTest, ADrawnArcOutlivesWhereItBegan) {
  BeginFeature(hostGeometryPolyline);
  for (int i = 0; i < 2; ++i) TypeLeg(u"100", u"50");
  TypeArc(2);
  // Computes first and lets the sketch follow in an idle pass, since the arc is measured as it is
  // drawn and not as it was typed.
  const auto length = [&] {  // of what leads to the last corner
    double last = 0;
    int32_t count = 0;
    Ref<IHostGeometry> shape;
    Ref<IHostSegment> segment;
    EXPECT_EQ(Compute(), voskSurveyComputationStateValid);
    driver.Idle();
    EXPECT_EQ(common::FindEditSketch(editor)->get_Geometry(shape.Out()), S_OK);
    EXPECT_EQ(shape.As<IHostCurve>()->get_SegmentCount(&count), S_OK);
    EXPECT_EQ(shape.As<IHostCurve>()->get_Segment(count - 1, segment.Out()), S_OK);
    EXPECT_EQ(segment->get_Length(&last), S_OK);
    return last;
  };
  EXPECT_NEAR(length(), 25 * std::numbers::pi, 0.01);
  Put(1, LegRow::kTarget, u"ECK");
  Put(2, LegRow::kValue1, u"30");
  driver.Key(ui::VK_DOWN);
  // Half the chord over the radius is the sine of half the angle. With chord 50 and radius 30 the
  // arc is about 59.11 long, while a straight line would be 50.
  EXPECT_NEAR(length(), 2 * 30 * std::asin(25.0 / 30), 0.01);
  Put(2, LegRow::kTarget, u"BOG");
  driver.Key(ui::VK_DOWN);
  EXPECT_NEAR(length(), 2 * 30 * std::asin(25.0 / 30), 0.01);
  Remove(1);
  EXPECT_NEAR(length(), 2 * 30 * std::asin(25.0 / 30), 0.01);
  EXPECT_EQ(VerticesDrawnIn(editor), IdOf(Target(0)) + " 1050 1000; " + IdOf(Target(1)) + " 1100 1000; ");
}

// A curve was taken for a line, or the other way round.
TEST_F(BearingTest, ADrawnFeatureGetsTheArcThatALegHasBecome) {
  BeginFeature(hostGeometryPolygon);
  for (const char16_t* direction : {u"100", u"0", u"300"}) TypeLeg(direction, u"50");
  const std::string corners = VerticesDrawnIn(editor);
  const auto length = [&] {  // between the first two corners
    double first = 0;
    Ref<IHostGeometry> shape;
    Ref<IHostSegment> segment;
    driver.Key(ui::VK_DOWN);
    // The ends don't change when the line becomes a half circle or the other way round, so only
    // the length of the segment shows which of them is drawn.
    EXPECT_EQ(VerticesDrawnIn(editor), corners);
    EXPECT_EQ(common::FindEditSketch(editor)->get_Geometry(shape.Out()), S_OK);
    EXPECT_EQ(shape.As<IHostCurve>()->get_Segment(0, segment.Out()), S_OK);
    EXPECT_EQ(segment->get_Length(&first), S_OK);
    return first;
  };
  Put(1, LegRow::kReference, u"CH");
  Put(1, LegRow::kValue1, u"25");
  Put(1, LegRow::kValue2, u"50");
  EXPECT_NEAR(length(), 25 * std::numbers::pi, 0.01);
  Put(1, LegRow::kReference, u"ST");
  // The first value was the radius of 25 meanwhile, so the distance has to be typed again.
  Put(1, LegRow::kValue1, u"50");
  EXPECT_NEAR(length(), 50, 0.01);
}

// Names are counted in each map document anew.
TEST_F(BearingTest, NewPointsDontMoveSurveyedOnes) {
  const Ref<IKVPoint> one = NewPoint(u"SP1", 1, 1), two = NewPoint(u"SP2", 2, 2);
  Begin();
  TypeLeg(u"100", u"50");
  EXPECT_EQ(Rows(IDC_TRAVERSE_LEGS, 2), "TR|SP3\nTR|SP4\n");
  ExpectAt(one, 1, 1);
  ExpectAt(two, 2, 2);
}

// Its first corner goes where the arc has ended until now.
TEST_F(BearingTest, AnArcOfADrawnFeatureMovesByItsLength) {
  BeginFeature(hostGeometryPolyline);
  TypeLeg(u"100", u"50");
  Go(1, LegRow::kReference);
  for (const char16_t* text : {u"TA", u"0", u"50", u"100", u"Right"}) {
    driver.Type(text);
    driver.Key(ui::VK_RETURN);
  }
  // The arc led from 1050 to 1150, and now it begins at 1150. If the corners were moved one after
  // the other, it would for a moment begin and end at the same place and lose its shape.
  Put(0, LegRow::kValue1, u"150");
  driver.Key(ui::VK_DOWN);
  EXPECT_EQ(Compute(), voskSurveyComputationStateValid);
  driver.Idle();
  EXPECT_EQ(VerticesDrawnIn(editor), IdOf(Target(0)) + " 1150 1000; " + IdOf(Target(1)) + " 1250 1000; ");
}

}  // namespace
}  // namespace linecraft

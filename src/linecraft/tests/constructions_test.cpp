// Points are constructed by typing and by clicks on the map, in the running survey editor.
#include <sqlite3.h>

#include <cstring>

#include "common/packages/point_prefix.h"
#include "idl/linecraft.h"
#include "idl/markcraft.h"
#include "linecraft/resource_ids.h"
#include "linecraft/tests/construction_test.h"
#include "ui/controls/controls.h"

namespace linecraft {
namespace {

using namespace package_testing;

TEST_F(ConstructionTest, ADirectionAndADistanceAreTyped) {
  Correct(0.9996, 1);
  NewPoint(u"A", 1000, 2000);
  NewInForm(CLSID_COGODirDistClass);
  Save("dirdist_new");
  Fill({u"A", u"90", u"100"});
  Save("dirdist_proposed");
  Tab();
  Save("dirdist_done");
  EXPECT_EQ(State(), voskSurveyObjectDataValid);
  ExpectAt(Find(u"SP1"), 1098.9628, 2014.0845);
  // Last undoes four steps to read their names and redoes them, so the document is as it was
  // before.
  EXPECT_EQ(Last(4), "Store Direction; Store Distance; Result point changed; Compute Direction Distance");

  // After this undo the computation can be redone, and Steps names it behind the bar. A store,
  // even of unchanged values, would empty that part.
  Undo();
  for (int i = 0; i < 5; ++i) Tab();  // round the form
  EXPECT_NE(Steps().find(u"|Compute"), std::u16string::npos) << "looking must leave what can be done again";
}

// The database can refuse to delete a computation's relations to points.
struct RefusingDatabase {
  // Static, because SQLite calls plain functions that know nothing of the test object.
  static inline bool refuses = false;
  // SQLite calls an automatic extension for each connection that is opened from now on. The cast
  // is needed because the registration takes a function without parameters.
  RefusingDatabase() { sqlite3_auto_extension(reinterpret_cast<void (*)()>(&Follow)); }
  // This removes all automatic extensions of the process, so that later tests open their databases
  // without it.
  ~RefusingDatabase() { sqlite3_reset_auto_extension(); }
  // Something other than SQLITE_OK would make the opening of the connection fail.
  static int Follow(sqlite3* connection, const char**, const void*) {
    // With 1 as its interval the handler is asked as often as SQLite allows, so that even a short
    // DELETE is caught while it runs.
    sqlite3_progress_handler(connection, 1, &Refuse, connection);
    return SQLITE_OK;
  }
  // A result other than 0 interrupts the running statement. The loop goes through the prepared
  // statements of the connection, beginning with null for the first one, and looks for one that is
  // being executed and deletes from this table. Everything else goes on, also while refuses is
  // set.
  static int Refuse(void* connection) {
    sqlite3_stmt* statement = nullptr;
    while (refuses && (statement = sqlite3_next_stmt(static_cast<sqlite3*>(connection), statement)))
      if (sqlite3_stmt_busy(statement) && std::strstr(sqlite3_sql(statement), "DELETE FROM \"SDB_1_CO2SP\""))
        return 1;
    return 0;
  }
};
// The database comes first among the bases, so it is registered before ConstructionTest is
// constructed and opens its dataset.
struct Refused : RefusingDatabase, ConstructionTest {};

// It stayed in the computation, behind the point that was shown.
TEST_F(Refused, APointIsNotStoredWithTheNextChange) {
  NewPoint(u"A", 1000, 2000);
  NewPoint(u"B", 1000, 3000);
  NewInForm(CLSID_COGODirDistClass);
  Fill({u"A", u"100", u"50"});
  Tab();
  const Ref<ISurveyObject> computation = Active();  // held, as by another form
  // From here on the old relation can't be deleted, so replacing A by B must fail. The answer for
  // the message is prepared before the typing that causes it.
  refuses = true;
  driver.Answer(ui::IDOK);
  driver.Click(Box(IDC_DIRDIST_FROM), {90, 8});
  driver.Key('A', {ui::VK_CONTROL});
  driver.Type(u"B");
  Tab();
  EXPECT_EQ(driver.StepsLeft(), 0u);
  refuses = false;
  // The object is stored again for another value. If B were still in it, this would bring the
  // refused point into the database.
  sketch->StartOperation();
  computation->put_Value(2, Variant(u"Remark"));
  sketch->StoreObject(computation);
  EXPECT_EQ(sketch->StopOperation(String(u"Remark").get()), S_OK);
  Compute();
  // 100 gon is east, so 50 m from A leads to 1050, 2000. From B it would be 1050, 3000.
  ExpectAt(Find(u"SP1"), 1050, 2000);
}

// Neither a menu nor a bar takes the keys from the field.
TEST_F(ConstructionTest, IsComputedWithWhatWaitsInAField) {
  NewPoint(u"A", 1000, 2000);
  NewInForm(CLSID_COGODirDistClass);
  Fill({u"A", u"100", u"50"});
  Tab();
  // No Tab follows: 80 still waits in its field when the computation is called, and it must count,
  // not the 50 stored before.
  Type(IDC_DIRDIST_DISTANCE, u"80");
  EXPECT_EQ(Compute(), voskSurveyComputationStateValid);
  ExpectAt(Find(u"SP1"), 1080, 2000);
}

TEST_F(ConstructionTest, ADirectionAndADistanceAreClicked) {
  Correct(0.9996, 1);
  NewPoint(u"A", 1000, 2000);
  NewInForm(CLSID_COGODirDistClass);
  Fill({u"A"});
  // The clicked place is the result of the typed test. Its azimuth of 91 gon less the turn of 1
  // gives 90, and 99.96 / 0.9996 gives 100.
  for (int i = 0; i < 3; ++i) Click(1098.9628, 2014.0845);
  EXPECT_EQ(Shown(IDC_DIRDIST_DIRECTION), u"90.0000");
  EXPECT_EQ(Shown(IDC_DIRDIST_DISTANCE), u"100.000");
  // The place was rounded to four decimals, so the values shown, 90.0000 and 100.000, don't lead
  // back to it within 1e-9. The full values of the click have to be kept.
  ExpectAt(Find(u"SP1"), 1098.9628, 2014.0845, 1e-9);
}

TEST_F(ConstructionTest, PicksAreInverseToTheSurveysCorrections) {
  Correct(1, -2);
  NewPoint(u"A", 1000, 2000);
  NewInForm(CLSID_COGODirDistClass);
  Fill({u"A"});
  // The survey turns by -2 gon, so an azimuth of 399 stands for the direction 401, which has to be
  // brought back into the circle as 1.
  const double azimuth = 399 * kGon;
  Click(1000 + 100 * std::sin(azimuth), 2000 + 100 * std::cos(azimuth));
  EXPECT_EQ(Shown(IDC_DIRDIST_DIRECTION), u"1.0000") << "not 401";
}

// The survey lies in one UTM zone, and its test shows the map in the next one.
struct TwoZones : ConstructionTest {
  TwoZones() : ConstructionTest(25832) {}
};

TEST_F(TwoZones, AMapInAnotherSystemShowsTheSamePlaces) {
  EXPECT_EQ(application->document().map()->putref_SpatialReference(ProjectedReference(25833)), S_OK);
  NewPoint(u"A", 800000, 5500000);
  NewInForm(CLSID_COGODirDistClass);
  Fill({u"A"});
  // This place in zone 33 is 800100, 5500000 in zone 32, 100 m to the grid east of A. Without a
  // transformation the click would lie hundreds of kilometres away.
  for (int i = 0; i < 3; ++i) Click(366391.068, 5493356.643);
  // The click is given in millimetres. Half a millimetre at 100 m turns the direction by about
  // 0.0003 gon, hence the tolerance.
  EXPECT_NEAR(std::stod(os::ToUtf8(Shown(IDC_DIRDIST_DIRECTION))), 100, 1e-3);
  EXPECT_EQ(Shown(IDC_DIRDIST_DISTANCE), u"100.000");
  ExpectAt(Find(u"SP1"), 800100, 5500000, 1e-3);
}

TEST_F(ConstructionTest, AnAngleIsTurnedByTwoClicks) {
  NewPoint(u"A", 1000, 1000);
  NewInForm(CLSID_COGODeflAngleDistClass);
  Fill({u"A"});
  // The first click, north of A, gives the reference 0. The next two turn from north to east, 100
  // gon. The fourth lies at the root of 30² + 40² = 50 m from A, and the last one must change
  // nothing.
  for (const auto& [x, y] : {std::pair{0, 80}, {0, 50}, {50, 0}, {30, 40}, {0, 0}}) Click(1000 + x, 1000 + y);
  EXPECT_EQ(Shown(IDC_DEFLECTION_REFERENCE), u"0.0000");
  EXPECT_EQ(Shown(IDC_DEFLECTION_ANGLE), u"100.0000");
  EXPECT_EQ(Shown(IDC_DEFLECTION_DISTANCE), u"50.000");
  ExpectAt(Find(u"SP1"), 1050, 1000);
  Save("deflection");

  driver.Click(Box(IDC_DEFLECTION_ANGLE), {30, 8});
  // Ctrl together with another key is a shortcut and leaves the angle alone. Ctrl pressed alone,
  // as below, turns its sign.
  driver.Key('C', {ui::VK_CONTROL});
  EXPECT_EQ(Shown(IDC_DEFLECTION_ANGLE), u"100.0000");
  driver.Key(ui::VK_CONTROL);
  EXPECT_EQ(Shown(IDC_DEFLECTION_ANGLE), u"-100.0000");
  Tab();
  // With -100 gon the same 50 m lead west instead of east.
  ExpectAt(Find(u"SP1"), 950, 1000);
  // In the reference the same key turns to the opposite direction, 0 to 200 gon, and doesn't
  // change the sign.
  driver.Click(Box(IDC_DEFLECTION_REFERENCE), {30, 8});
  driver.Key(ui::VK_CONTROL);
  EXPECT_EQ(Shown(IDC_DEFLECTION_REFERENCE), u"200.0000");
}

TEST_F(ConstructionTest, DifferencesAreDragged) {
  Correct(0.9996, 0);
  NewPoint(u"A", 500, 800);
  NewInForm(CLSID_COGODeltaXYClass);
  Fill({u"A"});
  // Each drag gives one difference and ignores its other part: the first counts with its 12.5 in x
  // and not with the 100 in y, the second with its -3 in y. Divided by 0.9996 they are shown as
  // 12.505 and -3.001.
  Drag(600, 600, 612.5, 700);
  Drag(600, 600, 700, 597);
  Click(0, 0);
  EXPECT_EQ(Shown(IDC_DELTA_X), u"12.505");
  EXPECT_EQ(Shown(IDC_DELTA_Y), u"-3.001");
  // The corrections are applied again on the way back: A plus 12.5 and -3 in the grid.
  ExpectAt(Find(u"SP1"), 512.5, 797);
  Save("delta");
}

TEST_F(ConstructionTest, TwoLinesMeet) {
  NewPoint(u"A", 1000, 1000);
  NewPoint(u"B", 1010, 1000);
  NewInForm(CLSID_COGODirDirInterClass);
  Fill({u"A", u"50", u"B", u"350"});
  Tab();
  // 50 gon from A goes north-east and 350 gon from B north-west, so they meet halfway between the
  // points, 5 m up.
  ExpectAt(Find(u"SP1"), 1005, 1005);
  Save("lines");

  driver.Click(Box(IDC_LINES_USE_OFFSET));
  Type(IDC_LINES_FIRST_OFFSET, u"2");
  Type(IDC_LINES_SECOND_OFFSET, u"-1");
  Tab();
  Save("lines_offset");
  EXPECT_EQ(State(), voskSurveyObjectDataValid);
  // A positive offset lies to the right of its direction. With x and y counted from A, the first
  // line becomes y = x - 2.8284 and the second x + y = 10 - 1.4142. They meet at x = 5.7071 and y
  // = 2.8787.
  ExpectAt(Find(u"SP1"), 1005.7071, 1002.8787);
  // Seen along 50 gon from A, a click 4 m to the east lies 4 * sin 50 gon = 2.828 to the right,
  // and one 4 m to the north as far to the left.
  for (const auto& [x, y, offset] : {std::tuple{4, 0, u"2.828"}, {0, 4, u"-2.828"}}) {
    driver.Click(Box(IDC_LINES_FIRST_OFFSET), {30, 8});
    Click(1000 + x, 1000 + y);
    EXPECT_EQ(Shown(IDC_LINES_FIRST_OFFSET), offset);
  }
  driver.Click(Box(IDC_LINES_USE_OFFSET));
  // Without the tick the offsets no longer count, and the first crossing is back.
  ExpectAt(Find(u"SP1"), 1005, 1005);

  const Ref<ISurveyObject> withoutOffsets = Active();
  NewInForm(CLSID_COGODirDirInterClass);
  // The tick is set in a form that is left at once. The computation opened after it has none, and
  // that is what the next new form must take over.
  driver.Click(Box(IDC_LINES_USE_OFFSET));
  Open(withoutOffsets);
  NewInForm(CLSID_COGODirDirInterClass);
  EXPECT_FALSE(ui::IsChecked(Box(IDC_LINES_USE_OFFSET))) << "a new one begins as the form was last seen";
}

TEST_F(ConstructionTest, AnOffsetThatCantBeReadIsNotPassedOver) {
  NewPoint(u"A", 1000, 1000);
  NewPoint(u"B", 1010, 1000);
  NewInForm(CLSID_COGODirDirInterClass);
  driver.Click(Box(IDC_LINES_USE_OFFSET));
  driver.Key('F', {ui::VK_MENU});
  // "2o" ends in a letter and not in a zero. With offsets in use the form has six fields before
  // the result.
  Fill({u"A", u"50", u"2o", u"B", u"350", u"0"});
  driver.Key('R', {ui::VK_MENU});
  Tab();
  // The text can't be read, so the crossing mustn't be computed as if the offset were 0.
  EXPECT_EQ(State(), voskSurveyObjectDataOutOfDate);
  driver.Click(Box(IDC_LINES_USE_OFFSET));
  EXPECT_EQ(State(), voskSurveyObjectDataValid) << "it isn't needed";
  driver.Click(Box(IDC_LINES_USE_OFFSET));
  EXPECT_EQ(State(), voskSurveyObjectDataOutOfDate);
  Type(IDC_LINES_FIRST_OFFSET, u"2");
  Tab();
  EXPECT_EQ(State(), voskSurveyObjectDataValid);
}

TEST_F(ConstructionTest, LinesThatDontMeetAreExplained) {
  NewPoint(u"A", 1000, 1000);
  NewPoint(u"B", 1010, 1000);
  NewInForm(CLSID_COGODirDirInterClass);
  // 150 gon from B goes south-east. The lines would still cross at 1005, 1005, but that is behind
  // B, and so it doesn't count.
  Fill({u"A", u"50", u"B", u"150"});
  Tab();
  EXPECT_EQ(State(), voskSurveyObjectDataIncorrect);
  const std::u16string reason = shell.message;
  EXPECT_EQ(reason, u"There is no crossing in these directions, ahead of their points.");
  const Ref<ISurveyObject> lines = Active();
  NewInForm(CLSID_COGODirDirInterClass);
  Open(lines);
  // Opening a computation explains nothing yet; computing it again brings the reason back.
  EXPECT_EQ(shell.message, u"");
  EXPECT_EQ(Compute(), voskSurveyComputationStateIncorrect);
  EXPECT_EQ(shell.message, reason);
  Type(IDC_LINES_SECOND_DIRECTION, u"350");
  Tab();
  EXPECT_EQ(State(), voskSurveyObjectDataValid);
  // The message goes as soon as the computation succeeds.
  EXPECT_EQ(shell.message, u"");
}

// Its stake was measured back before the plan changed.
TEST_F(ConstructionTest, WhoMovesAResultOnlyPartOfTheWayIsTold) {
  NewPoint(u"A", 1000, 1000);
  NewPoint(u"B", 1010, 1000);
  NewInForm(CLSID_COGODirDirInterClass);
  Fill({u"A", u"50", u"B", u"350"});
  Tab();
  EXPECT_EQ(shell.message, u"");
  const auto corner = Find(u"SP1");
  // A second coordinate in the same place as the computed one. Until the result moves, their mean
  // is where both are, and there is nothing to tell.
  EXPECT_EQ(corner->AddCoordinate(NewCoordinate(1005, 1005)), S_OK);
  EXPECT_EQ(corner.As<ISurveyObject>()->Store(), S_OK);
  Type(IDC_LINES_SECOND_DIRECTION, u"0");
  Tab();
  EXPECT_EQ(State(), voskSurveyObjectDataValid);
  // With 0 gon from B the lines meet at 1010, 1010. The mean with the other coordinate is 1007.5,
  // 1007.5, and the two are 5 * √2 = 7.071 m apart.
  ExpectAt(corner, 1007.5, 1007.5);
  EXPECT_EQ(
      shell.message,
      u"SP1 has another coordinate, too, 7.071 m from this result, and lies at their mean. \"Coordinate "
      u"Manager\" can leave one out.");
  Undo();
  ExpectAt(corner, 1005, 1005);
  EXPECT_EQ(shell.message, u"");
  Redo();
  // Back at 350 gon the two coordinates agree again, so the message must be gone.
  Type(IDC_LINES_SECOND_DIRECTION, u"350");
  Tab();
  EXPECT_EQ(shell.message, u"");
}

// Somebody has built on it in a project in feet, which keeps a copy of its former place.
TEST_F(ConstructionTest, WhoMovesAResultThatAnotherProjectHoldsIsToldToo) {
  // The US survey foot, which is defined by this fraction of a metre.
  constexpr double kFoot = 1200 / 3937.0;
  const Ref<ISurvey> neighbours = NewSurvey(u"Neighbours", ProjectedReference(2227));
  NewPoint(u"A", 1000, 1000);
  NewPoint(u"B", 1010, 1000);
  NewInForm(CLSID_COGODirDirInterClass);
  Fill({u"A", u"50", u"B", u"350"});
  Tab();
  const auto corner = Find(u"SP1");
  // The same place as the result, given in feet in the neighbours' project.
  EXPECT_EQ(corner->AddCoordinate(NewCoordinate(1005 / kFoot, 1005 / kFoot, {}, neighbours)), S_OK);
  EXPECT_EQ(corner.As<ISurveyObject>()->Store(), S_OK);
  // Changes the second direction, computes by leaving the field, and gives back the message that
  // this led to.
  const auto turn = [&](const char16_t* direction) {
    Type(IDC_LINES_SECOND_DIRECTION, direction);
    Tab();
    return shell.message;
  };
  // The result moves to 1010, 1010 while the neighbours' copy stays at 1005, 1005. The mean is 2.5
  // m away in x and in y, which makes 3.536 m.
  const std::u16string told =
      u"SP1 has a coordinate in another project, too. The map shows it where their mean is, 3.536 m beside "
      u"this construction.";
  EXPECT_EQ(turn(u"0"), told);
  // Within its own project the point has a single coordinate, so it lies there and not at the
  // mean.
  ExpectAt(corner, 1010, 1010);
  // Both places agree again at 350 gon, and nothing is told. The next turn must tell it anew.
  EXPECT_EQ(turn(u"350"), u"");
  EXPECT_EQ(turn(u"0"), told);
  // A coordinate that the map doesn't use moves nothing there, so there is nothing to tell
  // although the places differ.
  EXPECT_EQ(corner->put_UseForGIS(neighbours, VARIANT_FALSE), S_OK);
  EXPECT_EQ(corner.As<ISurveyObject>()->Store(), S_OK);
  EXPECT_EQ(turn(u"399"), u"");
  const auto stake = NewCoordinate(1004, 1004);
  // The neighbours' coordinate is used again, so it is the fixed choice of the stake that must
  // silence the message.
  EXPECT_EQ(corner->put_UseForGIS(neighbours, VARIANT_TRUE), S_OK);
  EXPECT_EQ(corner->AddCoordinate(stake), S_OK);
  EXPECT_EQ(corner->SetFixedCurrentCoordinate(stake), S_OK);
  EXPECT_EQ(corner.As<ISurveyObject>()->Store(), S_OK);
  EXPECT_EQ(turn(u"398"), u"") << "somebody has chosen another one";
}

TEST_F(ConstructionTest, AClickChoosesTheNearerCrossing) {
  NewPoint(u"A", 1000, 1000);
  NewPoint(u"B", 1010, 1000);
  NewInForm(CLSID_COGODirDistInterClass);
  Fill({u"A", u"100", u"B", u"5"});
  // The line to the east cuts the circle around B at 1005 and 1015. The click at 1014 is nearer to
  // the second one, and the far click after it must not change the choice.
  Click(1014, 1001);
  Click(0, 0);
  ExpectAt(Find(u"SP1"), 1015, 1000);
  Save("line_circle");

  NewPoint(u"C", 1008, 1000);
  NewInForm(CLSID_COGODistDistInterClass);
  Fill({u"A", u"5", u"C", u"5"});
  // The circles of 5 m around points 8 m apart cross 4 m along and 3 m to either side. The click
  // lies 1 m above the line between them and so chooses the upper crossing.
  Click(1004, 1001);
  Click(0, 0);
  ExpectAt(Find(u"SP2"), 1004, 1003);
  driver.Key('O', {ui::VK_MENU});
  // Now the click lies below the line, and the choice goes over to 997.
  Click(1004, 999);
  ExpectAt(Find(u"SP2"), 1004, 997);
  Save("circles");
}

TEST_F(ConstructionTest, AChoiceLeavesWhatCantBeRead) {
  NewPoint(u"A", 1000, 1000);
  NewPoint(u"C", 1008, 1000);
  NewInForm(CLSID_COGODistDistInterClass);
  // The unit in the last field makes its text unreadable as a distance. The choice that is typed
  // next must neither clear nor replace it.
  Fill({u"A", u"5", u"C", u"16 ft"});
  driver.Type(u"L");
  Tab();
  EXPECT_EQ(Shown(IDC_CIRCLES_SECOND_DISTANCE), u"16 ft");
}

TEST_F(ConstructionTest, WhatIsHalfDoneIsKept) {
  const auto first = NewPoint(u"A", 1000, 1000);
  NewPoint(u"B", 1010, 1000);
  NewInForm(CLSID_COGODirDistInterClass);
  const Ref<ISurveyObject> half = Active();
  // Just the point and the direction are there. The edits are saved and the form is left before
  // the rest is known.
  Fill({u"A", u"50"});
  EXPECT_EQ(application->editor().SaveEdits(), S_OK);
  Open(first.As<ISurveyObject>());
  Open(half);
  EXPECT_EQ(Shown(IDC_LINECIRCLE_DIRECTION), u"50.0000");
  EXPECT_NE(Shown(IDC_LINECIRCLE_FIRST).find(u'A'), std::u16string::npos);

  driver.Key('S', {ui::VK_MENU});
  // B is typed and not confirmed with Tab. Saving the edits has to take it over, or the distance
  // point would be missing in what is stored.
  driver.Type(u"B");
  EXPECT_EQ(application->editor().SaveEdits(), S_OK);  // from the toolbar: the focus stays
  Ref<ISurveyPoint> stored;
  EXPECT_EQ(half.As<ICOGODirDistInter>()->get_DistancePoint(stored.Out()), S_OK);
}

struct TwoSurveys : ConstructionTest {
  void PlaceElsewhere(const char16_t* name,
                      voskSurveyPointManagementType management = voskSurveyCopyFromOwnerSurvey) {
    // The point belongs to a second project and has its coordinate just there. The management type
    // decides how this project gets one when the point is used.
    const Ref<ISurvey> other = NewSurvey(u"Trees");
    const auto point = NewPoint(name, other);
    EXPECT_EQ(point->AddCoordinate(NewCoordinate(1000, 1000, {}, other)), S_OK);
    Store(point);
    EXPECT_EQ(EditorExtension<IMarkcraftSurveyEditorExtension>(CLSID_MarkcraftSurveyEditorExtension)
                  ->put_PointManagementType(management),
              S_OK);
  }
};

TEST_F(TwoSurveys, WhoHasCancelledTheQuestionForACoordinateIsAskedAgain) {
  PlaceElsewhere(u"A", voskSurveyNoAutomation);
  NewInForm(CLSID_COGODirDistClass);
  driver.Type(u"P2.A");
  // The answer is prepared before Tab brings the question up. Escape leaves the point without a
  // coordinate here.
  driver.Next([&] { driver.Key(ui::VK_ESCAPE); });
  Tab();
  Fill({u"100", u"50", u"R"});
  // The rest of the form is filled, but without a place for the first point there is nothing to
  // compute.
  EXPECT_EQ(State(), voskSurveyObjectDataIncomplete);
  driver.Key('F', {ui::VK_MENU});
  driver.Type(u"P2.A");
  // The same name is typed again and the question must come again, this time accepted.
  driver.Next([&] { driver.Key(ui::VK_RETURN); });
  Tab();
  EXPECT_EQ(driver.StepsLeft(), 0u);
  EXPECT_EQ(State(), voskSurveyObjectDataValid);
  ExpectAt(Find(u"R"), 1050, 1000);
}

TEST_F(TwoSurveys, APointOfTheOtherGetsACoordinate) {
  PlaceElsewhere(u"A");
  NewInForm(CLSID_COGODirDistClass);
  // The prefix of the project stands before the name in the same field. Its two characters are
  // deleted, and the first Tab in Fill leads from the new prefix on to the name.
  driver.Key(ui::VK_HOME, {ui::VK_CONTROL});
  for (int i = 0; i < 2; ++i) driver.Key(ui::VK_DELETE);
  Fill({u"P2", u"A", u"100", u"50"});
  Tab();
  EXPECT_EQ(State(), voskSurveyObjectDataValid);
  // The coordinate was copied from the other project, so 50 m to the east of 1000, 1000 is found
  // without a question.
  ExpectAt(Find(u"SP1"), 1050, 1000);
  Save("other_survey");
}

// As lists and the map call it, in any case. A new one is called as it is typed.
TEST_F(TwoSurveys, APointOfTheOtherIsNamedInFull) {
  PlaceElsewhere(u"K.1");
  NewInForm(CLSID_COGODirDistClass);
  // The name itself holds a dot, so it can't simply be split at the last one. In lower case it
  // finds the other project's point, while the result is a new point that is called P2.K.1 in
  // full.
  Fill({u"p2.k.1", u"100", u"50", u"P2.K.1"});
  EXPECT_EQ(State(), voskSurveyObjectDataValid);
  ExpectAt(Find(u"P2.K.1"), 1050, 1000);
  driver.Click(Box(IDC_DIRDIST_FROM), {100, 8});
  driver.Key('A', {ui::VK_CONTROL});
  // Now two points answer to this text. The start must be K.1 of the second project, as the prefix
  // in the field shows, and not the result of that name.
  Fill({u"P2.K.1"});
  EXPECT_EQ(Shown(IDC_DIRDIST_FROM), u"P2 K.1");
}

TEST_F(TwoSurveys, OfPrefixesThatDifferInCaseTheTypedOneCounts) {
  // Both projects now have a K, and their prefixes differ only in case. From this one's point the
  // result would be 3050, 3000.
  EXPECT_EQ(common::PutPointPrefix(survey, u"p2"), S_OK);
  NewPoint(u"K", 3000, 3000);
  PlaceElsewhere(u"K");
  NewInForm(CLSID_COGODirDistClass);
  Fill({u"P2.K", u"100", u"50", u"R"});
  ExpectAt(Find(u"R"), 1050, 1000);
}

TEST_F(ConstructionTest, APointThatIsImportedHasBeenNamedBefore) {
  NewInForm(CLSID_COGODirDistClass);
  // Nobody has the name A when it is typed. The point comes afterwards, as by an import, and
  // leaving the next field must find it without A being typed again.
  Fill({u"A", u"100", u"50"});
  NewPoint(u"A", 1000, 1000);
  EXPECT_EQ(explorer->Refresh(), S_OK);
  driver.Idle();
  Tab();
  EXPECT_EQ(State(), voskSurveyObjectDataValid);
  ExpectAt(Find(u"SP1"), 1050, 1000);
}

TEST_F(ConstructionTest, ANameThatIsTooLongIsRefused) {
  NewPoint(u"A", 1000, 1000);
  NewInForm(CLSID_COGODirDistClass);
  Fill({u"A", u"100", u"50"});
  // 33 characters, one more than the field of the database takes. The message must come from the
  // form before something is stored.
  driver.Type(std::u16string(33, u'x'));
  driver.Next([&] {
    EXPECT_EQ(driver.Text(), u"The text is too long: 'Name' takes 32 characters.");
    driver.Click(ui::IDOK);
  });
  Tab();
  EXPECT_EQ(driver.StepsLeft(), 0u);
  // Only A: the refused name has left no nameless point behind.
  EXPECT_EQ(Count(u"Point"), 1);
}

TEST_F(ConstructionTest, AProposedNameIsTypedOver) {
  NewPoint(u"A", 1000, 1000);
  NewInForm(CLSID_COGODirDistClass);
  Fill({u"A", u"100", u"50", u"Gate"});
  ExpectAt(Find(u"Gate"), 1050, 1000);
  NewInForm(CLSID_COGODirDistClass);
  driver.Key('F', {ui::VK_MENU});
  Fill({u"A", u"100"});
  // The distance is still missing, so the name is given to a result that has no place yet.
  driver.Click(Box(IDC_DIRDIST_RESULT), {60, 8});
  driver.Type(u"Door");
  driver.Key('S', {ui::VK_MENU});
  Fill({u"60"});
  ExpectAt(Find(u"Door"), 1060, 1000);
  // The result is called Exit instead of Door. A, Gate and this one make three points.
  driver.Key('R', {ui::VK_MENU});
  Fill({u"Exit"});
  ExpectAt(Find(u"Exit"), 1060, 1000);
  EXPECT_EQ(Count(u"Point"), 3) << "no door without a place";
}

// The question comes between the way to the field and the typing.
TEST_F(ConstructionTest, AfterAQuestionTypingReplacesThePoint) {
  NewPoint(u"A", 1000, 1000);
  NewPoint(u"B", 900, 900);
  NewPoint(u"C", 1000, 2000);
  NewInForm(CLSID_COGODirDistClass);
  Fill({u"A", u"100", u"50"});
  // B exists already. The question whether it is meant comes up when the field is left by Alt+F,
  // and after the answer C must replace the whole name in the first field.
  driver.Type(u"B");
  driver.Next([&] { driver.Click(ui::IDYES); });
  driver.Key('F', {ui::VK_MENU});
  Fill({u"C"});
  EXPECT_EQ(Shown(IDC_DIRDIST_FROM), u"P1 C");
  // From C the result is 1050, 2000. B keeps its own coordinate 900, 900, too, and lies at the
  // mean of both.
  ExpectAt(Find(u"B"), 975, 1450);
}

TEST_F(ConstructionTest, WhatIsGivenUpAtItsFirstPointLeavesNothing) {
  NewPoint(u"A", 1000, 1000);
  NewInForm(CLSID_COGODirDistClass);
  Fill({u"A"});
  while (Active()) Undo();
  // Neither the computation nor a measurement of it remains once its first step is undone.
  EXPECT_EQ(Count(u"COGOSimpleMeas"), 0);
}

// Ctrl+Y would bring back what was typed after it instead, and then wait for that.
TEST_F(ConstructionTest, AFieldForgetsItsStepsWhenAnOlderOneIsUndone) {
  NewPoint(u"A", 1000, 1000);
  NewInForm(CLSID_COGODirDistClass);
  Fill({u"A"});
  driver.Type(u"7");
  // Ctrl+Z in the field takes back only the 7, so the edit control has something to redo.
  driver.Key('Z', {ui::VK_CONTROL});
  EXPECT_EQ(ui::SendMessage(ui::GetFocus(), ui::EM_CANREDO), 1);
  // An undo of the document goes back beyond the point itself. The field must drop its own redo
  // then, so that Redo brings A back and not the 7.
  Undo();
  EXPECT_EQ(Shown(IDC_DIRDIST_FROM), u"P1 ");
  EXPECT_EQ(ui::SendMessage(ui::GetFocus(), ui::EM_CANREDO), 0);
  Redo();
  EXPECT_EQ(Shown(IDC_DIRDIST_FROM), u"P1 A");
}

TEST_F(ConstructionTest, WhoGoesOnAfterAnUndoLeavesNoPointBehind) {
  NewPoint(u"A", 1000, 1000);
  NewInForm(CLSID_COGODirDistClass);
  Fill({u"A", u"100", u"50"});
  Tab();
  Undo();  // the point that was made for the result is still there
  // A and the result. The number has to stay at 2 through all that follows, whichever name the
  // result gets.
  EXPECT_EQ(Count(u"Point"), 2);
  driver.Key('S', {ui::VK_MENU});
  // A new value after an undo ends what could be redone. The point that is still there must be
  // used for Gate instead of a second one.
  Fill({u"60", u"Gate"});
  EXPECT_EQ(Count(u"Point"), 2);
  ExpectAt(Find(u"Gate"), 1060, 1000);
  driver.Key('R', {ui::VK_MENU});
  Fill({u"Door"});
  Undo();
  Redo();
  ExpectAt(Find(u"Door"), 1060, 1000);
  // Takes the name Door back once more. The next distance must then move Gate, which is the result
  // again.
  Undo();
  driver.Key('S', {ui::VK_MENU});
  Fill({u"70"});
  EXPECT_EQ(Count(u"Point"), 2);
  ExpectAt(Find(u"Gate"), 1070, 1000);
  driver.Key('R', {ui::VK_MENU});
  Fill({u"Exit"});
  EXPECT_EQ(Count(u"Point"), 2);
}

// Somebody has given it up before its first measurement.
TEST_F(ConstructionTest, AStoredOneTakesNothingFromWhatWasShownBefore) {
  const auto stored = NewComputation<ICOGODirDirInter>(u"COGO_DirDirInter");
  const auto selected = NewPoint(u"A", 1000, 1000);
  NewInForm(CLSID_COGODirDirInterClass);
  // The tick and the selected point belong to a form that is left. Neither may show up in the
  // stored computation, which has no values of its own.
  driver.Click(Box(IDC_LINES_USE_OFFSET));
  Open(selected.As<ISurveyObject>());
  Open(stored.As<ISurveyObject>());
  EXPECT_EQ(Shown(IDC_LINES_FIRST), u"P1 ");
  EXPECT_FALSE(ui::IsChecked(Box(IDC_LINES_USE_OFFSET)));
  NewPoint(u"B", 1010, 1000);
  Fill({u"A", u"50", u"B", u"350", u"R"});
  // This is the crossing without offsets, so the tick wasn't taken over unseen either.
  ExpectAt(Find(u"R"), 1005, 1005);
}

TEST_F(ConstructionTest, AnUndoTakesTheSelectedPointAway) {
  NewPoint(u"A", 1000, 1000);
  NewInForm(CLSID_COGODirDistClass);
  Fill({u"A", u"100", u"50"});
  Tab();
  NewInForm(CLSID_COGODirDistClass);
  // A new form goes on from the last result. The undos that follow delete this very point while it
  // stands in the form.
  EXPECT_EQ(Shown(IDC_DIRDIST_FROM), u"P1 SP1");
  while (Count(u"Point", u"Name = 'SP1'")) Undo();
  EXPECT_EQ(Shown(IDC_DIRDIST_FROM), u"P1 ");
  // The form must still be usable: another start is typed and computed.
  Fill({u"A", u"100", u"60"});
  Tab();
  EXPECT_EQ(State(), voskSurveyObjectDataValid);
}

TEST_F(ConstructionTest, NewPointsGoWhereTheEditorSays) {
  const Ref<ISurvey> trees = NewSurvey(u"Trees");
  NewPoint(u"A", 1000, 1000);
  NewInForm(CLSID_COGODirDistClass);
  Fill({u"A", u"100"});
  // The 50 is taken by leaving the field for the first one. The target changes after that but
  // before the result gets its point, and the point must follow the new target.
  driver.Type(u"50");
  driver.Key('F', {ui::VK_MENU});
  EXPECT_EQ(editor->putref_TargetSurvey(trees), S_OK);
  driver.Key('R', {ui::VK_MENU});
  Tab();
  Ref<ISurvey> its;
  Find(u"SP1").As<ISurveyObject>()->get_Survey(its.Out());
  EXPECT_TRUE(com::SameObject(its, trees));
  EXPECT_EQ(State(), voskSurveyObjectDataValid);
}

// As in a new map of a dataset that is old.
TEST_F(ConstructionTest, TheNextNameIsFoundBehindAThousandPoints) {
  Ref<IStoreSurveyObjects> store;
  // Stored in a batch, as 1100 single stores would take long.
  EXPECT_EQ(dataset->StoreSurveyObjects(VARIANT_TRUE, store.Out()), S_OK);
  for (int i = 1; i <= 1100; ++i) {
    Ref<ISurveyPoint> point;
    EXPECT_EQ(Class<ISurveyPointClass>(u"Point")->NewSurveyPoint(survey, point.Out()), S_OK);
    point.As<IKVPoint>()->put_Name(String(os::FromUtf8("SP" + std::to_string(i))).get());
    EXPECT_EQ(store->Store(point), S_OK);
  }
  EXPECT_EQ(store->Flush(), S_OK);
  NewInForm(CLSID_COGODirDistClass);
  driver.Key('R', {ui::VK_MENU});
  // SP1 to SP1100 are taken. The name that is proposed has to be free in the whole dataset and not
  // just among the first thousand.
  EXPECT_NE(Shown(IDC_DIRDIST_RESULT).find(u"SP1101"), std::u16string::npos);
}

// Nobody would move it there any more.
TEST_F(ConstructionTest, APointThatIsTakenOutLosesItsComputedPlace) {
  const auto tree = NewPoint(u"B", 900, 900);
  NewPoint(u"A", 1000, 1000);
  NewInForm(CLSID_COGODirDistClass);
  // The answer to the question about the existing B waits until Fill comes to its name.
  driver.Next([&] { driver.Click(ui::IDYES); });
  Fill({u"A", u"100", u"50", u"B"});
  // Halfway between its own 900, 900 and the computed 1050, 1000.
  ExpectAt(tree, 975, 950);
  Turn('R');
  driver.Key(ui::VK_DELETE);
  Tab();
  EXPECT_EQ(State(), voskSurveyObjectDataIncomplete);
  // Without its name in the result the computed coordinate goes, and the tree is back at its own
  // place. The undo restores both together.
  ExpectAt(tree, 900, 900);
  Undo();
  ExpectAt(tree, 975, 950);
}

TEST_F(ConstructionTest, APointThatIsTakenOutKeepsWhatOthersGaveIt) {
  NewPoint(u"A", 1000, 1000);
  NewInForm(CLSID_COGODirDistClass);
  // B is new here, so the computed coordinate is all that it has in this project.
  Fill({u"A", u"100", u"50", u"B"});
  const auto tree = Find(u"B");
  const Ref<ISurvey> trees = NewSurvey(u"Trees");
  EXPECT_EQ(tree->AddCoordinate(NewCoordinate(500, 500, {}, trees)), S_OK);
  Store(tree);
  Turn('R');
  driver.Key(ui::VK_DELETE);
  Tab();
  // The computed coordinate is gone, but the one that was added in the other project stays, and
  // with it the point.
  EXPECT_FALSE(CurrentOf(tree));
  EXPECT_TRUE(CurrentOf(tree, trees));
}

// A point placed from itself would move on with each computation.
TEST_F(ConstructionTest, APointIsNotConstructedFromItself) {
  NewPoint(u"A", 1000, 1000);
  NewInForm(CLSID_COGODirDistClass);
  Fill({u"A", u"100", u"50"});
  Tab();
  driver.Key('F', {ui::VK_MENU});
  // SP1 is the result of this very computation. With it as the start, each run would add another
  // 50 m.
  driver.Type(u"SP1");
  driver.Next([&] {
    EXPECT_NE(driver.Text().find(u"already used by another point"), std::u16string::npos);
    Save("same_point");
    driver.Click(ui::IDOK);
  });
  Tab();
  EXPECT_EQ(driver.StepsLeft(), 0u);
  // The refused name has left the field, and the result hasn't moved.
  EXPECT_EQ(Shown(IDC_DIRDIST_FROM).find(u"SP1"), std::u16string::npos);
  ExpectAt(Find(u"SP1"), 1050, 1000);
}

TEST_F(ConstructionTest, NobodyGoesOnFromAPointWithoutAPlace) {
  NewPoint(u"A", 1000, 1000);
  NewPoint(u"B", 1100, 1000);
  NewInForm(CLSID_COGODistDistInterClass);
  // Circles of 10 and 20 m around points 100 m apart don't meet. P is named as the result but gets
  // no place.
  Fill({u"A", u"10", u"B", u"20"});
  Tab();
  Fill({u"P"});
  EXPECT_EQ(State(), voskSurveyObjectDataIncorrect);
  NewInForm(CLSID_COGODirDistClass);
  // A new form would otherwise begin with P, the last result, and nothing could be computed from
  // it.
  EXPECT_EQ(Shown(IDC_DIRDIST_FROM), u"P1 ");
}

// The next name would replace the first point, unseen if somebody has it.
TEST_F(ConstructionTest, AnotherNameIsTypedWhereOneWasRefused) {
  NewPoint(u"A", 1000, 1000);
  NewPoint(u"B", 2000, 2000);
  NewInForm(CLSID_COGODirDistClass);
  Fill({u"A", u"100", u"50"});
  // B is declined, and the focus has to stay in the result, where A is typed next. That one is
  // refused as the start of the same computation, and C is taken at last.
  driver.Next([&] { driver.Click(ui::IDNO); });  // somebody has it
  Fill({u"B"});
  driver.Next([&] { driver.Click(ui::IDOK); });  // the first point
  Fill({u"A"});
  Fill({u"C"});
  EXPECT_EQ(driver.StepsLeft(), 0u);
  ExpectAt(Find(u"C"), 1050, 1000);
}

// What leads on from it would stay behind.
TEST_F(ConstructionTest, ARefusedNameMakesNoOtherPointOfAResult) {
  NewPoint(u"A", 1000, 1000);
  NewPoint(u"B", 2000, 2000);
  // In the first round the result exists as SP1. In the second the distance is missing, so that
  // SP2 is no more than a proposal.
  for (const auto& [distance, result] : {std::pair(u"50", u"P1 SP1"), {u"", u"P1 SP2"}}) {
    NewInForm(CLSID_COGODirDistClass);
    Fill({u"A", u"100", distance});
    Tab();
    driver.Click(Box(IDC_DIRDIST_RESULT), {90, 8});
    driver.Key('A', {ui::VK_CONTROL});
    driver.Type(u"B");
    driver.Next([&] { driver.Click(ui::IDNO); });
    Tab();
    // Walking through other fields must neither take up B nor make another point for the empty
    // name.
    for (const int field : {IDC_DIRDIST_DISTANCE, IDC_DIRDIST_RESULT, IDC_DIRDIST_DISTANCE})
      driver.Click(Box(field), {30, 8});
    EXPECT_EQ(Shown(IDC_DIRDIST_RESULT), u"P1 ");
    // Escape brings back the name that stood there before B was typed.
    driver.Key(ui::VK_ESCAPE);
    EXPECT_EQ(Shown(IDC_DIRDIST_RESULT), result);
  }
}

// What stands in the form is what is computed.
TEST_F(ConstructionTest, WhatCantBeTakenHasNoValue) {
  NewPoint(u"A", 1000, 1000);
  NewInForm(CLSID_COGODirDistClass);
  Fill({u"A", u"100", u"50"});
  Tab();
  // Each case has a field with a wrong text, another field that is changed while it stands there,
  // and the right text that mends it. ZZ is a point that nobody has, and a distance can't be -60.
  struct {
    int field, other;
    const char16_t *wrong, *right, *shown;
  } cases[] = {{IDC_DIRDIST_FROM, IDC_DIRDIST_DISTANCE, u"ZZ", u"A", u"P1 ZZ"},
               {IDC_DIRDIST_DISTANCE, IDC_DIRDIST_DIRECTION, u"-60", u"50", u"-60"}};
  for (const auto& test : cases) {
    SCOPED_TRACE(os::ToUtf8(test.wrong));
    const std::u16string before = Steps();
    driver.Key(test.field == IDC_DIRDIST_FROM ? 'F' : 'S', {ui::VK_MENU});
    Fill({test.wrong});
    EXPECT_EQ(Steps(), before) << "the refusal stores nothing";
    EXPECT_NE(State(), voskSurveyObjectDataValid);
    // A change elsewhere must not bring the former value back: the wrong text stays, and the
    // result loses its coordinate.
    driver.Key(test.other == IDC_DIRDIST_DISTANCE ? 'S' : 'D', {ui::VK_MENU});
    Fill({test.other == IDC_DIRDIST_DISTANCE ? u"70" : u"0"});
    EXPECT_EQ(Shown(test.field), test.shown);
    EXPECT_EQ(State(), voskSurveyObjectDataIncomplete);
    EXPECT_FALSE(CurrentOf(Find(u"SP1")));
    driver.Key(test.field == IDC_DIRDIST_FROM ? 'F' : 'S', {ui::VK_MENU});
    Fill({test.right});
    EXPECT_EQ(State(), voskSurveyObjectDataValid);
  }
  // The second case has set the direction to 0 and the distance back to 50, so the result lies
  // north of A.
  ExpectAt(Find(u"SP1"), 1000, 1050);
  driver.Key('S', {ui::VK_MENU});
  driver.Key(ui::VK_END);
  // While something is typed the state is out of date, although the 5 is taken back at once.
  // Leaving the field shows that the value is the same.
  driver.Type(u"5");
  driver.Key(ui::VK_BACK);
  EXPECT_EQ(State(), voskSurveyObjectDataOutOfDate);
  Tab();
  EXPECT_EQ(State(), voskSurveyObjectDataValid) << "nothing has changed";
}

// A name is looked for beside the project that stands before it.
TEST_F(ConstructionTest, AResultLeadsOnInItsOwnProject) {
  const Ref<ISurvey> trees = NewSurvey(u"Trees");
  NewPoint(u"MA", 1000, 1000);
  const auto tree = NewPoint(u"A", trees);
  EXPECT_EQ(tree->AddCoordinate(NewCoordinate(500, 500, {}, trees)), S_OK);
  Store(tree);
  // The first computation starts from the A in the second project and puts its result there, too.
  EXPECT_EQ(editor->putref_TargetSurvey(trees), S_OK);
  NewInForm(CLSID_COGODirDistClass);
  Fill({u"A", u"0", u"50"});
  Tab();
  EXPECT_EQ(State(), voskSurveyObjectDataValid);
  EXPECT_EQ(editor->putref_TargetSurvey(survey), S_OK);
  NewInForm(CLSID_COGODirDistClass);
  // The next form begins with that result and so with its project. MA is in the first project and
  // must be found there; taken for something else, it wouldn't lead to 1030, 1000.
  Fill({u"MA", u"100", u"30", u"New"});
  EXPECT_EQ(State(), voskSurveyObjectDataValid);
  ExpectAt(Find(u"New"), 1030, 1000);
}

TEST_F(ConstructionTest, LookingStoresNothing) {
  NewPoint(u"A", 1000, 1000);
  const auto stored = NewComputation<ISurveyObject>(u"COGO_DirDist");  // nobody has measured anything for it
  // The same walk through the fields, once in a stored computation without measurements and once
  // in a new one. Neither may leave a step.
  for (const bool isNew : {false, true}) {
    isNew ? NewInForm(CLSID_COGODirDistClass) : Open(stored);
    const std::u16string before = Steps();
    for (int i = 0; i < 5; ++i) Tab();
    EXPECT_EQ(Steps(), before);
    EXPECT_NE(State(), voskSurveyObjectDataValid);
  }
  driver.Key('F', {ui::VK_MENU});
  // Not confirmed by Tab yet: the editor has to hear of the pending change while it waits in the
  // field.
  driver.Type(u"A");
  voskSurveyObjectEditingState editing{};
  EXPECT_EQ(tool.As<IActiveObjectEditingState>()->get_EditingState(&editing), S_OK);
  EXPECT_EQ(editing, voskSurveyObjectEditingPendingChanges);
  Tab();
  // A letter that is taken back is no new name.
  Fill({u"100", u"50"});
  Tab();
  const std::u16string done = Steps();
  driver.Key('R', {ui::VK_MENU});
  driver.Key(ui::VK_END);
  driver.Type(u"x");
  driver.Key(ui::VK_BACK);
  Tab();
  EXPECT_EQ(Steps(), done);
  // What nobody may change takes no clicks.
  EXPECT_EQ(tool->put_ReadOnly(VARIANT_TRUE), S_OK);
  // The tool is read-only now, and a click with the focus in the direction must not change it.
  driver.Key('D', {ui::VK_MENU});
  Click(1010, 1090);
  EXPECT_EQ(Steps(), done);
  ExpectAt(Find(u"SP1"), 1050, 1000);
}

TEST_F(ConstructionTest, AResultOutsideTheDatasetIsRefused) {
  NewPoint(u"A", 1000, 1000);
  NewInForm(CLSID_COGODirDistClass);
  // A distance of 1e12 m can be read and computed, but the coordinate doesn't fit into the
  // dataset. The refusal comes when the result is stored.
  Fill({u"A", u"100", u"1e12"});
  driver.Next([&] {
    EXPECT_NE(driver.Text().find(u"out of the bounds"), std::u16string::npos);
    driver.Click(ui::IDOK);
  });
  Tab();
  EXPECT_EQ(driver.StepsLeft(), 0u);
  EXPECT_NE(State(), voskSurveyObjectDataValid);
  // The form has to go on after the refusal as soon as the distance is mended.
  Type(IDC_DIRDIST_DISTANCE, u"50");
  Tab();
  Tab();
  EXPECT_EQ(State(), voskSurveyObjectDataValid);
}

// ---- features

struct FeatureTest : ConstructionTest {
  // A polyline is begun, so that results can become its vertices when the tool is told to create a
  // feature.
  FeatureTest() {
    NewPoint(u"A", 1000, 1000);
    sketch = common::FindEditSketch(editor);
    EXPECT_EQ(sketch->put_GeometryType(hostGeometryPolyline), S_OK);
  }
  void Construct(const char16_t* direction, const char16_t* distance) {
    NewInForm(CLSID_COGODirDistClass);
    EXPECT_EQ(tool->put_CreateFeature(VARIANT_TRUE), S_OK);
    // A new form proposes the last result as its start. Alt+F goes back to that field, so that
    // each construction begins at A.
    driver.Key('F', {ui::VK_MENU});
    Fill({u"A", direction, distance});
    Tab();
  }
  // An empty name takes the point out of the computation. The old one is deleted first, so that
  // the new one doesn't depend on what was selected.
  void NameResult(const char16_t* name) {
    driver.Key('R', {ui::VK_MENU});
    driver.Key('A', {ui::VK_CONTROL});
    driver.Key(ui::VK_DELETE);
    driver.Type(name);
    Tab();
    driver.Idle();
  }
  std::string Drawn() { return VerticesDrawnIn(editor); }
  std::string ID(const char16_t* name) { return IdOf(Find(name)); }
  Ref<IHostEditSketch> sketch;
};

TEST_F(FeatureTest, VerticesFollowTheirPoints) {
  Construct(u"100", u"50");
  Construct(u"0", u"50");
  // One vertex for each result, in the order of construction, linked by the ID of its point.
  EXPECT_EQ(Drawn(), ID(u"SP1") + " 1050 1000; " + ID(u"SP2") + " 1000 1050; ");
  Type(IDC_DIRDIST_DISTANCE, u"70");
  Tab();
  EXPECT_EQ(Drawn(), ID(u"SP1") + " 1050 1000; " + ID(u"SP2") + " 1000 1070; ");
  driver.Key('R', {ui::VK_MENU});
  driver.Type(u"X");
  Tab();
  // The new name belongs to another point, so the vertex changes its ID and stays in its place.
  EXPECT_EQ(Drawn(), ID(u"SP1") + " 1050 1000; " + ID(u"X") + " 1000 1070; ");
}

TEST_F(FeatureTest, AnUndoTakesTheVertexWithItsPoint) {
  Construct(u"100", u"50");
  while (Count(u"Point", u"Name = 'SP1'")) Undo();
  EXPECT_EQ(Drawn(), "");
  Type(IDC_DIRDIST_DISTANCE, u"60");
  Tab();
  Tab();
  // The vertex went with SP1. The next result gets a new point, SP2, and enters the feature as its
  // first vertex.
  EXPECT_EQ(Drawn(), ID(u"SP2") + " 1060 1000; ");
}

// The undo has brought back another point.
TEST_F(FeatureTest, AResultThatIsNamedAgainAfterAnUndoKeepsItsVertex) {
  Construct(u"100", u"50");
  NameResult(u"X");
  // SP1 is the result again, and its vertex must be linked back to it before Y replaces it.
  Undo();
  EXPECT_EQ(Drawn(), ID(u"SP1") + " 1050 1000; ");
  NameResult(u"Y");
  EXPECT_EQ(Drawn(), ID(u"Y") + " 1050 1000; ");
}

TEST_F(FeatureTest, AResultThatIsNamedAnewHasItsVertexAgain) {
  Construct(u"100", u"50");
  const Ref<ISurveyObject> first = Active();
  Construct(u"0", u"50");
  const std::string second = ID(u"SP2") + " 1000 1050; ";
  Open(first);
  EXPECT_EQ(tool->put_CreateFeature(VARIANT_TRUE), S_OK);
  // Without a name the first vertex goes and the second stays. With a new name it has to return to
  // its former place before the second one and not to the end.
  for (const auto& [name, drawn] : {std::pair{u"", ""}, {u"X", " 1050 1000; "}}) {
    NameResult(name);
    EXPECT_EQ(Drawn(), (*drawn ? ID(name) + drawn : drawn) + second);
  }
}

// The field gets the focus back from the question before its point is taken.
TEST_F(FeatureTest, AnExistingPointIsTheResultThatWasNamed) {
  NewPoint(u"E", 1010, 1010);
  NewInForm(CLSID_COGODirDistClass);
  EXPECT_EQ(tool->put_CreateFeature(VARIANT_TRUE), S_OK);
  Fill({u"A", u"100", u"50"});
  driver.Type(u"E");
  driver.Next([&, field = ui::GetFocus()] {
    ui::SetFocus(field);
    driver.Click(ui::IDYES);
  });
  driver.Key(ui::VK_RETURN);
  Tab();
  EXPECT_EQ(Count(u"Point", u"Name = 'SP1'"), 0);
  // E lies at the mean of its own 1010, 1010 and the computed 1050, 1000, and the vertex follows
  // the point and not the construction.
  EXPECT_EQ(Drawn(), ID(u"E") + " 1030 1005; ") << "between its two coordinates";
  Undo();
  NameResult(u"Q");
  // Q is a new point and has only the computed coordinate.
  EXPECT_EQ(Drawn(), ID(u"Q") + " 1050 1000; ");
}

// Its form was left while it had no place. Who does so later has finished the feature.
TEST_F(FeatureTest, AResultThatIsFoundLaterHasItsVertexOnce) {
  const auto other = NewPoint(u"B", 1010, 1000);
  NewInForm(CLSID_COGODistDistInterClass);
  const Ref<ISurveyObject> computation = Active();
  EXPECT_EQ(tool->put_CreateFeature(VARIANT_TRUE), S_OK);
  // Circles of 1 and 2 m around points 10 m apart don't meet, so P has no place and no vertex when
  // the form is left.
  Fill({u"A", u"1", u"B", u"2"});
  Tab();
  Fill({u"P"});
  for (const bool isFirst : {true, false}) {
    EXPECT_EQ(State(), voskSurveyObjectDataIncorrect);
    Open(other.As<ISurveyObject>());
    Open(computation);
    EXPECT_EQ(tool->put_CreateFeature(VARIANT_TRUE), S_OK);
    // 12 and 2 m differ by the 10 m between the points, so the circles touch at 1012, 1000.
    Type(IDC_CIRCLES_FIRST_DISTANCE, u"12");
    Tab();
    EXPECT_EQ(State(), voskSurveyObjectDataValid);
    // In the first round P gets its place for the first time and enters the feature. In the second
    // a new feature has been begun, and P, which was drawn in the former one, must stay out.
    EXPECT_EQ(Drawn().starts_with(ID(u"P")), isFirst) << Drawn();
    EXPECT_EQ(sketch->put_GeometryType(hostGeometryPolyline), S_OK);
    Type(IDC_CIRCLES_FIRST_DISTANCE, u"1");
    Tab();
  }
}

TEST_F(FeatureTest, AResultThatIsNamedAnewEntersNoSecondFeature) {
  Construct(u"100", u"50");
  // Setting the geometry type begins an empty feature. The result belonged to the former one and
  // must not enter this one, neither when it is taken out nor when it is named again.
  EXPECT_EQ(sketch->put_GeometryType(hostGeometryPolyline), S_OK);
  for (const char16_t* name : {u"", u"X"}) {
    NameResult(name);
    EXPECT_EQ(Drawn(), "") << os::ToUtf8(name);
  }
}

// Who corrects it later has finished the feature.
TEST_F(FeatureTest, APointThatWasUndoneAndRedoneEntersNoSecondFeature) {
  Construct(u"100", u"50");
  // Counts the steps back until SP1 is gone, so that exactly as many are redone.
  int steps = 0;
  for (; Count(u"Point", u"Name = 'SP1'"); ++steps) Undo();
  for (; steps > 0; --steps) Redo();
  EXPECT_EQ(Drawn(), ID(u"SP1") + " 1050 1000; ");
  EXPECT_EQ(sketch->put_GeometryType(hostGeometryPolyline), S_OK);
  Type(IDC_DIRDIST_DISTANCE, u"70");
  Tab();
  // The new distance moves the point but puts no vertex into the feature that was begun since.
  EXPECT_EQ(Drawn(), "");
}

TEST_F(FeatureTest, AnUndoMovesVerticesBackWithTheirPoints) {
  Construct(u"100", u"50");
  Type(IDC_DIRDIST_DISTANCE, u"70");
  Tab();
  EXPECT_EQ(Drawn(), ID(u"SP1") + " 1070 1000; ");
  Undo();
  // The undo takes back the distance of 70, and the vertex goes back with its point to 50 m.
  EXPECT_EQ(Drawn(), ID(u"SP1") + " 1050 1000; ");
}

TEST_F(FeatureTest, ArcsGoOnFromOneAnother) {
  EXPECT_EQ(sketch->put_GeometryType(hostGeometryPolygon), S_OK);
  const auto at = [&](double x, double y, int32_t id) {
    const auto point = New<IHostPoint>(CLSID_HostPoint);
    point->PutCoords(x, y);
    // The switch comes before the ID is set, since a point without it isn't aware of IDs.
    point.As<IHostVertexIdSwitch>()->SetVertexIdsOn(VARIANT_TRUE);
    point->put_ID(id);
    return point;
  };
  const auto arc = [&](const Ref<IHostPoint>& from, const Ref<IHostPoint>& to, double x, double y) {
    const auto made = New<IHostCircularArc>(CLSID_HostCircularArc);
    EXPECT_EQ(made->PutCoords(at(x, y, 0), from, to, VARIANT_TRUE), S_OK);
    return made;
  };
  // The second arc begins at point 2, where the first one ends, so the two make three vertices and
  // not four.
  EXPECT_EQ(common::PutSketchArc(sketch, {}, arc(at(0, 0, 1), at(10, 0, 2), 5, 0)), S_OK);
  EXPECT_EQ(common::PutSketchArc(sketch, {}, arc(at(10, 0, 2), at(10, 10, 3), 10, 5)), S_OK);
  EXPECT_EQ(Drawn(), "1 0 0; 2 10 0; 3 10 10; ");
  // The pair names the arc that is replaced, from vertex 2 to vertex 3. Vertex 2 moves from 10 to
  // 12, and the first arc has to follow, so that the outline stays closed there.
  EXPECT_EQ(common::PutSketchArc(sketch, {2, 3}, arc(at(12, 0, 2), at(12, 10, 3), 12, 5)), S_OK);
  EXPECT_EQ(Drawn(), "1 0 0; 2 12 0; 3 12 10; ");
  // There is no arc from 7 to 8 to replace. S_FALSE says so without an error.
  EXPECT_EQ(common::PutSketchArc(sketch, {7, 8}, arc(at(0, 0, 7), at(5, 5, 8), 5, 0)), S_FALSE);

  // A multipoint has no arcs and takes just their ends. Point 2 belongs to both arcs but may be
  // there only once.
  EXPECT_EQ(sketch->put_GeometryType(hostGeometryMultipoint), S_OK);
  EXPECT_EQ(common::PutSketchArc(sketch, {}, arc(at(0, 0, 1), at(10, 0, 2), 5, 0)), S_OK);
  EXPECT_EQ(common::PutSketchArc(sketch, {}, arc(at(10, 0, 2), at(10, 10, 3), 10, 5)), S_OK);
  EXPECT_EQ(Drawn(), "1 0 0; 2 10 0; 3 10 10; ") << "each point once";

  Ref<IHostGeometry> point;
  int32_t id = 0;
  EXPECT_EQ(sketch->put_GeometryType(hostGeometryPoint), S_OK);
  EXPECT_EQ(common::PutSketchArc(sketch, {}, arc(at(0, 0, 1), at(10, 0, 2), 5, 0)), S_OK);
  EXPECT_EQ(sketch->get_Geometry(point.Out()), S_OK);
  EXPECT_EQ(point.As<IHostPoint>()->get_ID(&id), S_OK);
  // A single point can hold one end only, and that is the end of the arc, the newly constructed
  // point, with its ID.
  EXPECT_EQ(id, 2) << "linked to its survey point";
}

// As points of a dataset in degrees do.
TEST_F(FeatureTest, ArcsAreRoundOnTheGroundBehindACornerInDegrees) {
  const Ref<IHostSpatialReference> metres = ProjectedReference(26943);
  const auto at = [&](double x, double y, int32_t id) {
    const Ref<IHostPoint> point = geodb::testing::NewPoint(2000000 + x, 500000 + y);
    point->put_SpatialReference(metres);
    point.As<IHostVertexIdSwitch>()->SetVertexIdsOn(VARIANT_TRUE);
    point->put_ID(id);
    return point;
  };
  const auto append = [&](const Ref<IHostPoint>& centre, const Ref<IHostPoint>& from,
                          const Ref<IHostPoint>& to) {
    const auto arc = New<IHostCircularArc>(CLSID_HostCircularArc);
    EXPECT_EQ(arc->PutCoords(centre, from, to, VARIANT_FALSE), S_OK);
    arc->put_SpatialReference(metres);
    ASSERT_EQ(common::PutSketchArc(sketch, {}, arc), S_OK);
  };
  Ref<IHostGeometry> shape;
  double length = 0;
  int32_t segments = 0;
  // The polyline comes last, because its length is measured after the loop.
  for (const HostGeometryType type : {hostGeometryPolygon, hostGeometryPolyline}) {
    const auto corner = at(7, 7, 1);
    // The corner is given in degrees, while the arcs that follow come in metres. An arc whose
    // values were taken over in degrees would no longer be round on the ground.
    EXPECT_EQ(corner->Project(GeographicReference(4269)), S_OK);
    EXPECT_EQ(sketch->put_GeometryType(type), S_OK);
    EXPECT_EQ(sketch->AddPoint(corner, VARIANT_TRUE), S_OK);
    // A quarter circle of 50 m radius that begins at the corner. The next one, of the same size,
    // begins where this one ends.
    append(at(57, 7, 0), at(7, 7, 1), at(57, 57, 2));
    append(at(107, 57, 0), at(57, 57, 2), at(107, 107, 3));
    // The corner appears once, so the first arc was joined to it across the two systems.
    EXPECT_EQ(Drawn(), "1 2000007 500007; 2 2000057 500057; 3 2000107 500107; ");
  }
  EXPECT_EQ(sketch->get_Geometry(shape.Out()), S_OK);
  EXPECT_EQ(shape->Project(metres), S_OK);
  EXPECT_EQ(shape.As<IHostCurve>()->get_SegmentCount(&segments), S_OK);
  EXPECT_EQ(segments, 2);
  EXPECT_EQ(shape.As<IHostPolyline>()->get_Length(&length), S_OK);
  // Two quarters of a circle with a radius of 50 m are 2 * 25π = 157.080 m. Straight pieces would
  // be shorter: two chords make 141.421 m.
  EXPECT_NEAR(length, 50 * std::numbers::pi, 1e-3);
}

}  // namespace
}  // namespace linecraft

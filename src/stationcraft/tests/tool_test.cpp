/*
 * Types into the forms of tacheometries, traverses, free stations and networks as a user would,
 * and checks what the pages show, which undo steps remain and what is stored. A dataset struct
 * builds points, setups and sights, StationToolTest makes a fixture of it, and the tests act
 * through driver, Turn, Tab, Undo and Compute. Answers to messages and menus are queued with Next
 * or Answer before the action that opens them; StepsLeft() at 0 shows that they were used. Steps()
 * reads as the step Undo would take back, a bar, and the step Redo would bring back. Measure takes
 * gons, while the forms show degrees, minutes and seconds.
 */
#include <algorithm>

#include "common/editing/show_in_explorer.h"
#include "common/objects/database_failure.h"
#include "common/packages/point_prefix.h"
#include "common/registry_values.h"
#include "common/tool_forms/report_tab.h"
#include "common/tool_forms/result_table.h"
#include "common/values/directions.h"
#include "fieldpages/testing/survey_database.h"
#include "fieldstore/testing/other_process.h"
#include "fieldstore/testing/survey_workspace.h"
#include "geodb/testing/busy_database.h"
#include "host/testing/map_steps.h"
#include "idl/calcweb.h"
#include "idl/linework.h"
#include "os/numbers.h"
#include "stationcraft/testing/station_tool_test.h"
#include "stationcraft/tool/setup_edits.h"
#include "stationcraft/tool/station_session.h"

namespace stationcraft {
namespace {

// Fixture for tests that start from three known points. The helpers leave the cursor where the
// next key of a test belongs, so the order of their keys matters: one Tab too many puts a value
// into another column.
struct Typed : StationToolTest<StationDataset> {
  // K1 lies 100 m north of S and K2 100 m east, so their directions from S are 0° and 90°, and
  // expected results can be worked out by head. Only S is given a height here, which the heights
  // of measured points are computed from.
  const Ref<IKVPoint> s = Known(u"S", 1000, 1000, 100), k1 = Known(u"K1", 1000, 1100),
                      k2 = Known(u"K2", 1100, 1000);

  voskSurveyObjectEditingState Editing() {
    voskSurveyObjectEditingState state{};
    tool.As<IActiveObjectEditingState>()->get_EditingState(&state);
    return state;
  }
  // An angle cell takes degrees, minutes and seconds as separate fields, and the Tab after each
  // goes on to the next one. The Tab after the seconds leaves the cell, so several angles can
  // follow each other in one list, and a plain length works as a list of one.
  void TypeAngle(std::initializer_list<const char16_t*> fields) {
    for (const char16_t* field : fields) {
      driver.Type(field);
      Tab();
    }
  }
  // Starts from the first cell with Ctrl+Home, so the result doesn't depend on where the cursor
  // was. Leaving a row on the way stores what waits in it. Rows and columns count from 0.
  void Go(int row, int column) {
    driver.Key(ui::VK_HOME, {ui::VK_CONTROL});
    for (int i = 0; i < row; ++i) driver.Key(ui::VK_DOWN);
    for (int i = 0; i < column; ++i) driver.Key(ui::VK_RIGHT);
  }
  // Stores the setup directly, past the form, so the form has to find it by itself. The name is
  // put after the setup was made, hence the second Store().
  void AddSetup(const char16_t* name, double height) {
    const auto setup = NewSetup(s, height).As<ISurveyObject>();
    EXPECT_EQ(setup->put_Value(voskSurveyTacmoSetupName, Variant(name)), S_OK);
    EXPECT_EQ(setup->Store(), S_OK);
  }
  // Ends with the Tab that leaves the point field. The form then proposes a setup on S if one is
  // there, which is what the callers look at.
  void BeginOnS(const CLSID& computation) {
    NewInForm(computation);
    Turn('S');
    driver.Type(u"S");
    Tab();
  }
  // "T1" from S, where setups of these names and heights stand.
  void TypeTacheometryFrom(std::initializer_list<std::pair<const char16_t*, double>> setups) {
    // The setups are stored before the form opens and in the order of the list, so the first one
    // is the oldest. As in BeginOnS, the last Tab lets the form propose one of them.
    for (const auto& [name, height] : setups) AddSetup(name, height);
    NewInForm(CLSID_TacheometryClass);
    Type(IDC_NAME, u"T1");
    Turn('S');
    driver.Type(u"S");
    Tab();
  }
  // "T1" from setup "S1" on S, with two known points and a new one.
  void TypeTacheometry() {
    // The steps are checked along the way: the computation is stored when its page is left, the
    // setup when its name is entered, and a sight when the cursor leaves its row. The row of P
    // still waits at the end. Tests that need it stored move to another row or compute.
    NewInForm(CLSID_TacheometryClass);
    Type(IDC_NAME, u"T1");
    Turn('S');
    EXPECT_EQ(Steps(), u"Modify Computation|");
    driver.Type(u"S");
    Tab();
    driver.Type(u"S1");
    Tab();
    EXPECT_EQ(Steps(), u"Create new Setup|");
    // The height 26 lies in the first row and rows are 17 apart, so 26 + 2 * 17 = 60 hits the
    // third row of the details: point, name, then instrument height.
    driver.Click(Box(IDC_DETAILS), {200, 26 + 2 * 17});
    driver.Type(u"1.6");
    Tab();
    EXPECT_EQ(Steps(), u"Modify Setup|");
    Turn('M');
    driver.Type(u"K1");
    Tab();
    // The cursor is in the mark column after the target's Tab. A blank there marks K1 as known,
    // and the next Tab goes on to the direction.
    driver.Key(ui::VK_SPACE);
    Tab();
    TypeAngle({u"315", u"0", u"0"});
    driver.Key(ui::VK_DOWN);
    EXPECT_EQ(Steps(), u"Modify Measurement|");
    driver.Type(u"K2");
    Tab();
    driver.Key(ui::VK_SPACE);
    Tab();
    TypeAngle({u"45", u"0", u"6.48"});
    driver.Key(ui::VK_DOWN);
    driver.Type(u"P");
    Tab();
    Tab();
    // P gets no mark, as it is the point to be computed. It needs all four values: direction,
    // vertical angle, slope distance and rod height.
    TypeAngle({u"135", u"0", u"3.24", u"90", u"0", u"0"});
    for (const char16_t* length : {u"50", u"1.43"}) TypeAngle({length});
  }
};

constexpr char kSights[] =
    "P1.K1||315\u00B000'00.00''|||\n"
    "P1.K2||45\u00B000'06.48''|||\n"
    "P1.P||135\u00B000'03.24''|90\u00B000'00.00''|50.000 m|1.430 m\n";

TEST_F(Typed, ATacheometryIsTypedComputedAndReported) {
  // The second round clears the form and opens the computation again, so the same numbers must
  // come from what was stored and not from what the form still held.
  TypeTacheometry();
  EXPECT_EQ(Rows(IDC_SIGHTS, 6), kSights);
  EXPECT_EQ(Compute(), voskSurveyComputationStateValid);
  Save("computed");
  const Ref<ISurveyObject> computation = Active();
  for (const bool reopened : {false, true}) {
    if (reopened) {
      ASSERT_EQ(editor->ClearResultSets(), S_OK);
      Open(computation);
      Turn('M');
      Turn('O');
    }
    EXPECT_EQ(State(), voskSurveyObjectDataValid);
    // Orientation is true direction minus reading. K1 gives 0° - 315° = 45°00'00'', K2 gives 90° -
    // 45°00'06.48'' = 44°59'53.52'', and their mean is 44°59'56.76''.
    EXPECT_EQ(Shown(IDC_ORIENTATION), u"44\u00B059'56.76''");
    EXPECT_EQ(Shown(IDC_ORIENTATION_DEVIATION), u"0\u00B000'05.02''");
    Turn('D');
    // Each row shows the orientation from one target and the mean minus that value: 44°59'56.76''
    // - 45°00'00'' = -3.24'' for K1, and +3.24'' for K2.
    EXPECT_EQ(Rows(IDC_RESIDUALS, 3),
              "P1.K1|45\u00B000'00.00''|-0\u00B000'03.24''\nP1.K2|44\u00B059'53.52''|0\u00B000'03.24''\n");
    Turn('P');
    // P was read at 135°00'03.24'', which with the orientation makes 180°: 50 m south of S, at
    // 1000 / 950. Its height is 100 + 1.6 - 1.43 = 100.17, since the sight is level.
    EXPECT_EQ(Rows(IDC_POINTS, 5), "P1.P|1000.000 m|950.000 m|100.170 m|0.0041 m\n");
    Turn('R');
    Save("report");
    EXPECT_FALSE(Box(common::ReportTab::kNotice));
  }
}

// It was meant for the boxes beside them.
TEST_F(Typed, ABlankChangesNoValue) {
  // Columns 2 to 5 hold the direction, vertical angle, distance and rod height. The Up key leaves
  // the row, which would store a change if the blank had made one.
  TypeTacheometry();
  for (int column = 2; column < 6; ++column) {
    Go(2, column);
    driver.Key(ui::VK_SPACE);
    driver.Key(ui::VK_UP);
  }
  EXPECT_EQ(Rows(IDC_SIGHTS, 6), kSights);
}

// In feet there are more digits.
TEST_F(Typed, LongCoordinatesAreNotCutOff) {
  // Works on a bare grid without the form. A text that fits leaves the width as it was, and only
  // the longer one, 17 characters instead of 12, widens the column.
  common::ResultTable table;
  Ref<IGridColumn> column;
  int32_t before = 0, after = 0;
  table.Connect(New<IUltraGrid>(CLSID_UltraGrid));
  table.SetColumns({u"Point", u"Easting"});
  ASSERT_EQ(table.grid()->get_Column(1, column.Out()), S_OK);
  column->get_Width(&before);
  table.Add({.texts = {u"7", u"391901.000 m"}});
  column->get_Width(&after);
  EXPECT_EQ(after, before);
  table.Add({.texts = {u"8", u"19095000.000 ftUS"}});
  column->get_Width(&after);
  EXPECT_GT(after, before);
}

TEST_F(Typed, LookingChangesNothing) {
  // Opening a cell with F2 and leaving it again must not count as a change. Otherwise the results
  // would be out of date after a mere walk through the pages.
  TypeTacheometry();
  ASSERT_EQ(Compute(), voskSurveyComputationStateValid);
  Go(0, 0);
  // Three sights with 18 columns each, so that the walk opens each cell of them once.
  for (int i = 0; i < 3 * 18; ++i) {
    driver.Key(ui::VK_F2);
    Tab();
  }
  for (const char16_t tab : u"GSMPR") {
    // A range loop over a string literal also visits its terminating zero, which is no page.
    if (!tab) break;
    Turn(tab);
    for (int i = 0; i < 8; ++i) Tab();
  }
  // The computing is still the last step, so neither the cells nor the pages have stored anything
  // since.
  EXPECT_EQ(Steps(), u"Compute Selection|");
  EXPECT_EQ(State(), voskSurveyObjectDataValid);
}

// They lack what total stations don't write, such as the compensator.
TEST_F(Typed, LookingAtImportedSightsChangesNothing) {
  // The sight is made directly with a direction only, so its other fields are empty. A cell that
  // is opened and closed with Return must leave them empty and not store a default instead.
  const Ref<ITacmoSetup> setup = NewSetup(s, 1.6);
  Measure(setup, k1, {100});
  Open(NewComputation(u"Tacmo_Tacheometry", {setup}).As<ISurveyObject>());
  const std::u16string before = Steps();
  Turn('M');
  Go(0, 0);
  for (int i = 0; i < 18; ++i) {
    driver.Key(ui::VK_F2);
    driver.Key(ui::VK_RETURN);
  }
  // Leaving the page would store a row that counts as changed, so the steps are compared only
  // after it.
  Turn('G');
  EXPECT_EQ(Steps(), before);
}

TEST_F(Typed, ResultsGoAsSoonAsTheyAreOutOfDate) {
  // The new sight is typed below the others and stored by leaving its row. From then on the
  // computed orientation no longer fits the sights, so it is blank and not shown as if it still
  // held.
  TypeTacheometry();
  ASSERT_EQ(Compute(), voskSurveyComputationStateValid);
  EXPECT_NE(Shown(IDC_ORIENTATION), u"");
  driver.Key(ui::VK_DOWN);
  driver.Type(u"K1");
  Tab();
  Tab();
  TypeAngle({u"315", u"0", u"0"});
  driver.Key(ui::VK_UP);  // which stores it
  EXPECT_EQ(State(), voskSurveyObjectDataOutOfDate);
  EXPECT_EQ(Shown(IDC_ORIENTATION), u"");
}

TEST_F(Typed, AnotherSightToAKnownPointKeepsItKnown) {
  // The second Tab passes over the mark column without a key, so the new row itself never sets a
  // mark. K1 must still count as known, as the mark belongs to the target and not to the sight.
  TypeTacheometry();
  driver.Key(ui::VK_DOWN);
  driver.Type(u"K1");
  Tab();
  Tab();
  TypeAngle({u"315", u"0", u"0"});
  ASSERT_EQ(Compute(), voskSurveyComputationStateValid) << "what was typed is stored before";
  Turn('D');
  // K1 stands here twice because each sight to a known point has a residual of its own.
  EXPECT_EQ(Rows(IDC_RESIDUALS, 1), "P1.K1\nP1.K1\nP1.K2\n");
}

// Pressed in every row, they leave those alone that are so already.
TEST_F(Typed, PlusMarksATargetAsKnownAndMinusTakesTheMarkAway) {
  // K1 is marked already when this begins. The keys run plus, minus, minus, plus, so the first
  // plus and the second minus meet a target that is in that state. A key that merely toggled would
  // fail there.
  TypeTacheometry();
  constexpr std::pair<ui::UINT, voskSurveyPointUsageType> kKeys[] = {
      {ui::VK_ADD, voskSurveyPointUsageFixed},
      {ui::VK_SUBTRACT, voskSurveyPointUsageNew},
      {ui::VK_SUBTRACT, voskSurveyPointUsageNew},
      {ui::VK_ADD, voskSurveyPointUsageFixed}};
  for (const auto& [key, expected] : kKeys) {
    voskSurveyPointUsageType usage{};
    Go(0, 1);
    driver.Key(key);
    // Leaving the row makes sure that the use is handed to the computation before it is asked for
    // it.
    driver.Key(ui::VK_DOWN);
    EXPECT_EQ(Active().As<ITacmoComputation>()->get_PointUsage(k1.As<ISurveyObject>(), &usage), S_OK);
    EXPECT_EQ(usage, expected);
  }
}

// The second face has a row of its own. While that looked unmarked, a click there took the mark away again.
TEST_F(Typed, AMarkShowsInAllSightsToItsTargetAtOnce) {
  // Two sights go to K1 and one to K2. The pictures of the mark column are read row by row: 2
  // stands for no mark and 1 for a mark, so "112" means that both sights to K1 show it and the one
  // to K2 doesn't.
  const Ref<ITacmoSetup> setup = NewSetup(s);
  Measure(setup, k1, {0});
  Measure(setup, k1, {200});
  Measure(setup, k2, {100});
  Open(NewComputation(u"Tacmo_Tacheometry", {setup}).As<ISurveyObject>());
  Turn('M');
  const auto marks = [&] {
    std::string pictures;
    for (int i = 0; i < 3; ++i) {
      Ref<IGridRow> row;
      int32_t picture = 0;
      ui::GetDlgControl<IUltraGrid>(ui::GetParent(Box(IDC_SIGHTS)), IDC_SIGHTS)->get_Row(i, row.Out());
      row.As<IGridRowImage>()->get_Image(1, VARIANT_FALSE, &picture);
      pictures += std::to_string(picture);
    }
    return pictures;
  };
  EXPECT_EQ(marks(), "222");
  Go(0, 1);
  driver.Key(ui::VK_SPACE);
  EXPECT_EQ(marks(), "112");
  // The picture must be right before the row is left and also after it, when the use has been
  // stored.
  driver.Key(ui::VK_DOWN);
  EXPECT_EQ(marks(), "112");
  driver.Key(ui::VK_SPACE);
  EXPECT_EQ(marks(), "222");
}

// Adds a field of the same name to the sights and to the coordinates, since the two have different
// lists in the form: the sights page and the points page.
struct OwnFields : StationDataset {
  OwnFields() {
    for (const char16_t* its : {u"TacmoMeasurement", u"Coordinate"})
      EXPECT_EQ(Class<ISchema>(its)->AddField(NewField(u"Remark2", hostFieldString, true, 20), nullptr),
                S_OK);
  }
};
using TypedInOwnFields = StationToolTest<OwnFields>;

// An office may keep more of a sight than the instrument does.
TEST_F(TypedInOwnFields, FieldsThatWereAddedStandBehindTheOthers) {
  // The End key goes to the last column, where the added field must stand. Its index is one above
  // the last built-in field, hence Comment + 1 for the sight and Info + 1 for the coordinate.
  const Ref<IKVPoint> s = Known(u"S", 1000, 1000), k = Known(u"K", 1000, 1100), p = NewPoint(u"P");
  const Ref<ITacmoSetup> setup = NewSetup(s);
  Measure(setup, k, {0});
  const Ref<ISurveyObject> sight = Measure(setup, p, {100, 50, 100}).As<ISurveyObject>();
  const Ref<ITacmoComputation> parts = NewComputation(u"Tacmo_Tacheometry", {setup});
  UseAsKnown(parts, {k});
  Open(parts.As<ISurveyObject>());
  Turn('M');
  driver.Key(ui::VK_HOME, {ui::VK_CONTROL});
  driver.Key(ui::VK_DOWN);
  driver.Key(ui::VK_END);
  driver.Type(u"mud");
  Tab();
  driver.Key(ui::VK_UP);
  EXPECT_EQ(TextIn(sight, voskSurveyTacmoMeasurementComment + 1), u"mud");
  ASSERT_EQ(Compute(), voskSurveyComputationStateValid);
  EXPECT_EQ(CurrentOf(p).As<ISurveyObject>()->put_Value(voskSurveyKVCoordinateInfo + 1, Variant(u"wet")),
            S_OK);
  // The last column of the list of points is the added one, so the row of P, the only computed
  // point, must end with the text.
  Turn('P');
  EXPECT_TRUE(Rows(IDC_POINTS).ends_with("|wet\n")) << Rows(IDC_POINTS);
}

TEST_F(Typed, UndoTakesBackOnlyTheTextThatIsBeingTyped) {
  // Each Undo comes while the text is still being typed. It must restore the field and leave the
  // stored steps alone, so Steps() reads the same at the end as at the beginning.
  TypeTacheometry();
  const std::u16string steps = Steps();
  Turn('G');
  Type(IDC_COMMENT, u"wind");
  Undo();
  EXPECT_EQ(Shown(IDC_COMMENT), u"");
  const std::u16string limit = Shown(IDC_LIMIT_ORIENTATION);
  Type(IDC_LIMIT_ORIENTATION, u"7");
  Undo();
  EXPECT_EQ(Shown(IDC_LIMIT_ORIENTATION), limit);
  Turn('S');
  Type(IDC_POINT, u"K");
  Undo();
  EXPECT_EQ(Shown(IDC_POINT), u"P1 S");
  EXPECT_EQ(Steps(), steps);
}

// Objects are shared: whoever held one after an undo would store its old values again.
TEST_F(Typed, WhatWasUndoneStaysUndone) {
  // The distance 60 is stored by leaving the row and then undone. Next a remark goes into the same
  // sight and is stored with it. Had the form kept the object from before the undo, that Store()
  // would bring the 60 back.
  TypeTacheometry();
  Go(2, 4);
  driver.Type(u"60");
  driver.Key(ui::VK_UP);
  EXPECT_NE(Rows(IDC_SIGHTS).find("60.000 m"), std::string::npos);
  Undo();
  EXPECT_EQ(Rows(IDC_SIGHTS, 6), kSights);
  Go(2, 17);
  driver.Type(u"windy");
  driver.Key(ui::VK_RETURN);
  driver.Key(ui::VK_UP);
  EXPECT_EQ(Steps(), u"Modify Measurement|");
  // Editing ends with saving, and the rows are compared again afterwards, so they show what has
  // reached the file as well.
  ASSERT_EQ(application->editor().StopEditing(VARIANT_TRUE), S_OK);
  EXPECT_EQ(Rows(IDC_SIGHTS, 6), kSights);
  EXPECT_NE(Rows(IDC_SIGHTS).find("windy"), std::string::npos);
}

TEST_F(Typed, AnUndoTakesBackTheWaitingRowFirst) {
  // Go() stores the row of P, and the Tab after 60 ends the cell but not the row. So the first
  // Undo drops only the waiting change, and the second takes back the stored sight to P.
  TypeTacheometry();
  Go(2, 4);
  driver.Type(u"60");
  Tab();
  EXPECT_NE(Rows(IDC_SIGHTS).find("60.000 m"), std::string::npos);
  Undo();
  EXPECT_EQ(Rows(IDC_SIGHTS, 6), kSights);
  Undo();
  EXPECT_EQ(Rows(IDC_SIGHTS).find("P1.P|"), std::string::npos);
}

TEST_F(Typed, AnUndoTakesBackTheRowThatTheMenuAdded) {
  // Covers a row from the menu in three states: still empty, typed but waiting, and stored. In
  // each of them Undo must lead back to the list from before, and for the stored one Redo must
  // bring it back.
  TypeTacheometry();
  const auto add = [&] {
    // The choice is queued first, because the menu takes over as soon as the right click opens it.
    driver.Next([&] { driver.ClickMenuItem(u"Add new Measurement"); });
    driver.RightClick(Box(IDC_SIGHTS), {40, 26 + 17});
  };
  const auto type = [&](std::u16string_view target) {
    driver.Type(target);
    Tab();
    Tab();
    TypeAngle({u"200", u"0", u"0"});
  };
  // Stores the waiting row of P first, so the lists and steps that are remembered here belong to a
  // form in which nothing waits.
  driver.Key(ui::VK_UP);
  const std::string sights = Rows(IDC_SIGHTS);
  const std::u16string steps = Steps();
  add();
  EXPECT_NE(Rows(IDC_SIGHTS), sights);
  Undo();
  EXPECT_EQ(Rows(IDC_SIGHTS), sights);
  EXPECT_EQ(Steps(), steps);
  add();
  type(u"Q");
  Undo();
  EXPECT_EQ(Rows(IDC_SIGHTS).find("P1.Q"), std::string::npos);
  Undo();
  EXPECT_EQ(Rows(IDC_SIGHTS), sights);
  add();
  type(u"Q");
  driver.Key(ui::VK_DOWN);
  const std::string typed = Rows(IDC_SIGHTS, 1);
  // The last row, SP1, is only the proposed name of the next new point. It appears when the cursor
  // goes below the last sight.
  EXPECT_EQ(typed, "P1.K1\nP1.K2\nP1.P\nP1.Q\nP1.SP1\n");
  Undo();
  EXPECT_EQ(Rows(IDC_SIGHTS, 1).find("P1.Q"), std::string::npos);
  Redo();
  EXPECT_EQ(Rows(IDC_SIGHTS, 1), typed) << "the row that was empty again kept it from coming back";
}

// The cursor stayed in the empty details, where keys go nowhere.
TEST_F(Typed, AfterAnUndoTheSetupIsTypedAgain) {
  // Undo takes back the setup that "S1" has created. The cursor must then be in the point field
  // again, so "K1" becomes the point and doesn't get lost in the details.
  NewInForm(CLSID_TacheometryClass);
  Type(IDC_NAME, u"T1");
  Turn('S');
  for (const char16_t* text : {u"S", u"S1"}) {
    driver.Type(text);
    Tab();
  }
  Undo();
  driver.Type(u"K1");
  Tab();
  EXPECT_EQ(Shown(IDC_POINT), u"P1 K1");
}

// Nothing of it is stored yet.
TEST_F(Typed, AfterAnUndoTheNewComputationShowsTheSamePage) {
  // The undone point was the only thing stored so far. The form has no stored object to show then,
  // yet it must stay on the page for the point.
  NewInForm(CLSID_FreeStationClass);
  Turn('S');
  driver.Type(u"New");
  Tab();
  EXPECT_EQ(Steps(), u"Create new Setup Point|");
  Undo();
  EXPECT_TRUE(Box(IDC_POINT));
}

TEST_F(Typed, AfterAnUndoTheHeightIsTypedAgain) {
  // Return and Up store 1.7 as a step of its own. After the Undo the cursor has to be back in the
  // height cell, because 1.8 is typed without a click.
  TypeTacheometry();
  Turn('S');
  driver.Click(Box(IDC_DETAILS), {200, 26 + 2 * 17});
  driver.Type(u"1.7");
  driver.Key(ui::VK_RETURN);
  driver.Key(ui::VK_UP);
  Undo();
  driver.Type(u"1.8");
  Tab();
  EXPECT_NE(Rows(IDC_DETAILS).find("1.800 m"), std::string::npos) << Rows(IDC_DETAILS);
}

TEST_F(Typed, AfterAnUndoTheNextSightIsANewOne) {
  // Enters a complete sight and goes down, which stores it and opens the next row. The tests below
  // rely on this: whatever the Undo has left behind, the next call must fill a new row and not
  // overwrite a stored sight.
  const auto type = [&](std::u16string_view target) {
    driver.Type(target);
    Tab();
    Tab();
    TypeAngle({u"200", u"0", u"0", u"90", u"0", u"0", u"30"});
    driver.Key(ui::VK_DOWN);
  };
  TypeTacheometry();
  driver.Key(ui::VK_DOWN);
  type(u"Q");
  Undo();
  type(u"R");
  // T is only a name in a waiting row. Its Undo drops that row, so R stays stored and U follows
  // it.
  driver.Type(u"T");
  Tab();
  Undo();
  type(u"U");
  EXPECT_EQ(Rows(IDC_SIGHTS, 1), "P1.K1\nP1.K2\nP1.P\nP1.R\nP1.U\nP1.SP1\n");
  Undo();
  Redo();
  type(u"V");
  EXPECT_EQ(Rows(IDC_SIGHTS, 1), "P1.K1\nP1.K2\nP1.P\nP1.R\nP1.U\nP1.V\nP1.SP1\n");
  Undo();
  driver.Type(u"W");
  Tab();
  // A waiting row blocks Redo, since the step to be redone belongs in the same place. V comes back
  // only after an Undo has dropped W.
  EXPECT_EQ(application->document().operations().Redo(), S_FALSE) << "it would take the name away";
  EXPECT_EQ(Rows(IDC_SIGHTS, 1), "P1.K1\nP1.K2\nP1.P\nP1.R\nP1.U\nP1.W\n");
  Undo();
  Redo();
  EXPECT_EQ(Rows(IDC_SIGHTS, 1), "P1.K1\nP1.K2\nP1.P\nP1.R\nP1.U\nP1.V\nP1.SP1\n");
}

// It became the rod height.
TEST_F(Typed, AfterAnUndoTheValueIsTypedAgain) {
  // Checks that the cursor returns to the cell that was changed, both in a column in sight and in
  // column 15, for which the grid has to scroll. Return moves on from the cell, so without the way
  // back the second 7 would go to another value.
  TypeTacheometry();
  const auto grid = ui::GetDlgControl<IUltraGrid>(ui::GetParent(Box(IDC_SIGHTS)), IDC_SIGHTS);
  for (const int column : {4, 15}) {
    int32_t top = 0, left = 0, row = 0, at = 0;
    Go(1, column);
    driver.Type(u"7");
    driver.Key(ui::VK_RETURN);
    const std::string changed = Rows(IDC_SIGHTS);
    Undo();
    EXPECT_NE(Rows(IDC_SIGHTS), changed);
    grid->GetActiveCell(&row, &at);
    grid->GetTopLeftCell(&top, &left);
    EXPECT_EQ(std::pair(row, at), std::pair(1, column));
    // For column 4 the list must not be scrolled to the side, for column 15 it must be.
    EXPECT_EQ(left > 0, column == 15) << "in sight";
    driver.Type(u"7");
    driver.Key(ui::VK_RETURN);
    // The same key in the same cell must give the same list as the first time.
    EXPECT_EQ(Rows(IDC_SIGHTS), changed);
    Undo();
  }
}

TEST_F(Typed, OtherProgramsReadAndChangeTheSelectedSight) {
  // The page hands out the sight in the active row and takes it back changed. The change then
  // waits in the row as if it had been typed, and is stored when the page is left.
  TypeTacheometry();
  const auto sights = tool.As<ITacmoToolMeasurementPage>();
  Ref<IPolarMeasurement> measurement;
  Ref<ISurveyPoint> target;
  VARIANT_BOOL can = VARIANT_FALSE;
  Go(2, 0);
  EXPECT_EQ(sights->CanModifyActiveMeasurement(&can), S_OK);
  EXPECT_TRUE(can);
  ASSERT_EQ(sights->GetActiveMeasurement(measurement.Out(), target.Out()), S_OK);
  EXPECT_NEAR(Number(measurement, &IPolarMeasurement::get_SlopeDistance), 50, 1e-9);
  measurement->put_SlopeDistance(Variant(60.));
  EXPECT_EQ(sights->ModifyActiveMeasurement(measurement), S_OK);
  EXPECT_NE(Rows(IDC_SIGHTS).find("135\u00B000'03.24''|90\u00B000'00.00''|60.000 m|1.430 m"),
            std::string::npos);
  Turn('S');
  EXPECT_EQ(Steps(), u"Modify Measurement|");
  // No sight is active once another page is shown, so the call fails and doesn't hand out the last
  // one.
  EXPECT_EQ(sights->GetActiveMeasurement(measurement.Out(), nullptr), E_FAIL);
}

TEST_F(Typed, SightsGoToTheNextFreePoint) {
  // SP1 is taken before the form opens, so the proposals must skip it: the first new sight goes to
  // SP2, the second to SP3. The proposed name is accepted by passing over it with the arrow keys.
  NewPoint(u"SP1");
  TypeTacheometry();
  for (const char16_t* length : {u"20", u"30"}) {
    driver.Key(ui::VK_DOWN);
    driver.Key(ui::VK_RIGHT);
    driver.Key(ui::VK_RIGHT);
    TypeAngle({u"10", u"0", u"0", u"90", u"0", u"0", length});
  }
  driver.Key(ui::VK_UP);
  EXPECT_EQ(Rows(IDC_SIGHTS, 1), "P1.K1\nP1.K2\nP1.P\nP1.SP2\nP1.SP3\n");
  EXPECT_EQ(Steps(), u"Modify Measurement|");
}

// An import has brought the sight, or the target was changed long ago.
struct KnownElsewhere : Typed {
  // Sets up S with one sight to a point of another project and marks it as known. The mark needs a
  // coordinate in this project, so a question to copy it comes up, whose answer is queued
  // beforehand.
  void OrientTo(const Ref<IKVPoint>& point) {
    const Ref<ITacmoSetup> setup = NewSetup(s, 1.6);
    Measure(setup, point, {100});
    Open(NewComputation(u"Tacmo_Tacheometry", {setup}).As<ISurveyObject>());
    Turn('M');
    Go(0, 1);
    driver.Answer(ui::IDOK);  // to copy its coordinate
    driver.Key(ui::VK_SPACE);
  }
};

TEST_F(KnownElsewhere, GetsACoordinateHere) {
  // The coordinate of C1 belongs to "Control" alone. That the result is valid shows that the copy
  // was made and is used for the orientation.
  const Ref<ISurvey> control = NewSurvey(u"Control");
  const Ref<IKVPoint> point = NewPoint(u"C1", control);
  EXPECT_EQ(point->AddCoordinate(NewCoordinate(1000, 1200, {}, control)), S_OK);
  Store(point);
  OrientTo(point);
  EXPECT_EQ(Compute(), voskSurveyComputationStateValid);
}

TEST_F(KnownElsewhere, IsToldWhenItIsCorrectedThere) {
  // Control is kept in US survey feet: 1000 m are written there as 1000 * 3937 / 1200 = 3280.833.
  // The copy in this project is in metres, so the comparison has to convert before it can tell a
  // correction from a change of unit.
  constexpr double kFoot = 1200.0 / 3937;
  const Ref<ISurvey> control = NewSurvey(u"Control", ProjectedReference(2227));
  const Ref<IKVPoint> point = NewPoint(u"C1", control);
  const Ref<IKVCoordinate> original = NewCoordinate(1000 / kFoot, 1200 / kFoot, {}, control);
  EXPECT_EQ(point->AddCoordinate(original), S_OK);
  Store(point);
  OrientTo(point);
  // Moves the original east by so many metres from 1000, not from where the last call left it,
  // then computes and returns the message. A call with 0 would put it back.
  const auto correct = [&](double metres, int32_t state = voskSurveyComputationStateValid) {
    EXPECT_EQ(original->put_Easting(Variant((1000 + metres) / kFoot)), S_OK);
    EXPECT_EQ(original.As<ISurveyObject>()->Store(), S_OK);
    Store(point);
    EXPECT_EQ(Compute(), state);
    return shell.message;
  };
  const std::u16string told =
      u"C1 lies 0.060 m from where \"Control\" has it. Correct such points under \"Roads\" in the Coordinate "
      u"Manager; \"no\" there in \"UseForGis\" keeps them.";
  EXPECT_EQ(correct(0), u"");
  // 0.9 mm is taken for rounding and not reported, while 6 cm is.
  EXPECT_EQ(correct(0.0009), u"") << "people round";
  EXPECT_EQ(correct(0.06), told);
  // An import has put a coordinate beside the copy, and left it out of the mean.
  const Ref<IKVCoordinate> beside = NewCoordinate(1000.3, 1200);
  EXPECT_EQ(beside.As<IKVImportedCoordinate>()->put_IncludeInMean(VARIANT_FALSE), S_OK);
  EXPECT_EQ(beside.As<ISurveyObject>()->Store(), S_OK);
  EXPECT_EQ(point->AddCoordinate(beside), S_OK);
  EXPECT_EQ(correct(0.06), told);
  const auto limits = Active().As<ITacmoComputationLimits>();
  // A limit this small can't be kept, so the computation itself has something to say. Both
  // messages must appear, the one about the limit first.
  EXPECT_EQ(limits->put_StdDevOrientatn(Variant(1e-9)), S_OK);
  EXPECT_EQ(correct(0.06, voskSurveyComputationStateIncorrect),
            u"Computation, StdDev Orientation is out of limits. " + told);
  EXPECT_EQ(limits->put_StdDevOrientatn(Variant(1.)), S_OK);
  // Who takes the copy from the map means to differ.
  EXPECT_EQ(point->put_UseForGIS(survey, VARIANT_FALSE), S_OK);
  EXPECT_EQ(correct(0.06), u"");
}

// The list has only their names.
TEST_F(Typed, OneOfTwoSetupsWithTheSameNameIsChosen) {
  // Both setups are called X, so only the heights 1.1 and 2.2 tell which one is chosen. The Down
  // key picks the second, and that choice must survive leaving the page.
  TypeTacheometryFrom({{u"X", 1.1}, {u"X", 2.2}});
  EXPECT_NE(Rows(IDC_DETAILS).find("1.100 m"), std::string::npos);
  driver.Key(ui::VK_DOWN);
  EXPECT_NE(Rows(IDC_DETAILS).find("2.200 m"), std::string::npos);
  Turn('M');
  Turn('S');
  EXPECT_NE(Rows(IDC_DETAILS).find("2.200 m"), std::string::npos) << "the computation has it";
  driver.Click(Box(IDC_SETUP), {10, 10});
  // The text is X again after the slip, but a search by name would find the first X. The form must
  // go on meaning the second.
  driver.Key(ui::VK_END);
  driver.Type(u"Y");  // a slip
  driver.Key(ui::VK_BACK);
  Turn('M');
  Turn('S');
  EXPECT_NE(Rows(IDC_DETAILS).find("2.200 m"), std::string::npos);
}

TEST_F(Typed, WhoNamesANewSetupMayLookAtTheOthers) {
  // A new name is typed, then the list is opened with F4 and closed with Return. That must not
  // replace Y by X, so the Tab creates a new setup.
  TypeTacheometryFrom({{u"X", 1.1}});
  Type(IDC_SETUP, u"Y");
  driver.Key(ui::VK_F4);
  driver.Key(ui::VK_RETURN);
  Tab();
  EXPECT_EQ(Steps(), u"Create new Setup|");
  EXPECT_EQ(Shown(IDC_SETUP), u"Y");
}

// The computation takes it when its details are entered, or the page is left.
TEST_F(Typed, UndoTakesBackOnlyTheChosenSetup) {
  // Leaves the setup field in two ways, to the point and into the details. In both cases Undo must
  // restore X without taking back the step before the choice.
  TypeTacheometryFrom({{u"X", 1.1}, {u"Y", 2.2}});
  Turn('M');
  Turn('S');
  const std::u16string steps = Steps();
  ASSERT_EQ(Shown(IDC_SETUP), u"X");
  for (const auto& [next, at] : {std::pair{IDC_POINT, ui::Point{30, 8}}, {IDC_DETAILS, {60, 26}}}) {
    Type(IDC_SETUP, u"Y");
    driver.Click(Box(next), at);
    EXPECT_NE(Rows(IDC_DETAILS).find("2.200 m"), std::string::npos);
    Undo();
    EXPECT_EQ(Shown(IDC_SETUP), u"X");
    // Only the part up to the bar is compared, because the Undo adds a name behind it for Redo.
    EXPECT_TRUE(Steps().starts_with(steps.substr(0, steps.find(u'|') + 1)));
  }
}

// The computation takes it with its setup.
TEST_F(Typed, UndoTakesBackOnlyTheChosenPoint) {
  // The point alone stores nothing, as the form still waits for a setup. Undo therefore empties
  // the field, keeps the prefix "P1 " in it, and leaves the stored computation as it is.
  NewInForm(CLSID_TacheometryClass);
  Type(IDC_NAME, u"T1");
  Turn('S');
  driver.Type(u"S");
  Tab();
  EXPECT_EQ(Shown(IDC_POINT), u"P1 S");
  Undo();
  EXPECT_EQ(Shown(IDC_POINT), u"P1 ");
  EXPECT_EQ(Steps(), u"Modify Computation|");
}

// Else it would stay behind.
TEST_F(Typed, UndoTakesBackWhatWasStoredForAChoice) {
  // Two choices that store something on their own: a new point that has to be created, and a setup
  // that is taken from one point to another. Undo must take back that step and the choice in the
  // form together.
  AddSetup(u"X", 1.1);
  BeginOnS(CLSID_TacheometryClass);
  Turn('M');
  Turn('S');
  // Replaces the whole text of the point field, since the click alone would leave the old name in
  // it.
  const auto choose = [&](std::u16string_view point) {
    driver.Click(Box(IDC_POINT), {90, 8});
    driver.Key('A', {ui::VK_CONTROL});
    driver.Type(point);
    Tab();
  };
  driver.Next([&] { driver.Key(ui::VK_ESCAPE); });  // the question for its coordinate
  choose(u"New");
  Undo();
  EXPECT_EQ(Steps(), u"Modify Setup|Create new Setup Point");
  EXPECT_EQ(Shown(IDC_SETUP), u"X");
  // Y is stored on S after the form has opened. Naming it for K1 raises the question whether to
  // move it there, which is answered with yes.
  AddSetup(u"Y", 2.2);
  choose(u"K1");
  driver.Answer(ui::IDYES);  // to take it from S
  driver.Type(u"Y");
  Tab();
  Undo();
  EXPECT_EQ(Steps(), u"Modify Setup|Assign Setup to Survey Point");
  EXPECT_EQ(Shown(IDC_SETUP), u"X");
  EXPECT_EQ(driver.StepsLeft(), 0u);
}

TEST_F(Typed, UndoBringsBackADeletedSetupAtOnce) {
  // The setup is only chosen when it is deleted, not yet handed to the computation. After one Undo
  // the form must have both the setup and the choice of it in order.
  TypeTacheometryFrom({{u"X", 1.1}, {u"Y", 2.2}});
  Turn('M');
  Turn('S');
  Type(IDC_SETUP, u"Y");
  driver.Click(Box(IDC_POINT), {100, 8});
  driver.Next([&] { driver.ClickMenuItem(u"Delete Setup from Setup Point"); });
  driver.RightClick(ui::GetParent(Box(IDC_DETAILS)), {3, 60});
  EXPECT_EQ(Steps(), u"Delete Setup|");
  Undo();
  EXPECT_EQ(Steps(), u"Modify Setup|Delete Setup");
}

// Adds a switch to the fixture: while busy is true the database refuses, as when somebody else
// holds it.
struct BusyTyped : geodb::testing::BusyDatabase, Typed {};

// The message gives the focus back to the details.
TEST_F(BusyTyped, WhoseChoiceCantBeStoredIsToldOnce) {
  // One answer is queued for one message. The database is busy only during the click, which moves
  // the focus to the details and so hands the chosen setup to the computation.
  TypeTacheometryFrom({{u"X", 1.1}, {u"Y", 2.2}});
  Turn('M');
  Turn('S');
  Type(IDC_SETUP, u"Y");
  driver.Answer(ui::IDOK);
  busy = true;
  driver.Click(Box(IDC_DETAILS), {60, 26});
  busy = false;
  EXPECT_EQ(driver.StepsLeft(), 0u);
}

TEST_F(Typed, ASetupThatCameMeanwhileIsChosen) {
  // Y is stored while the form already lists the setups of S. Clicking into the field again must
  // read the list anew, or the Down key would find nothing below X.
  TypeTacheometryFrom({{u"X", 1.1}});
  AddSetup(u"Y", 2.2);
  driver.Click(Box(IDC_POINT), {10, 10});
  driver.Click(Box(IDC_SETUP), {10, 10});
  driver.Key(ui::VK_DOWN);
  EXPECT_NE(Rows(IDC_DETAILS).find("2.200 m"), std::string::npos);
}

TEST_F(Typed, ADeletedSetupLeavesTheChoiceToTheUser) {
  // Deleting X leaves the name empty, although Y stands on the same point. Leaving the page must
  // not choose Y on its own, and the deletion stays the last step.
  TypeTacheometryFrom({{u"X", 1.1}, {u"Y", 2.2}});
  Turn('M');
  Turn('S');
  driver.Next([&] { driver.ClickMenuItem(u"Delete Setup from Setup Point"); });
  driver.RightClick(Box(IDC_DETAILS), {60, 26});
  EXPECT_EQ(Shown(IDC_SETUP), u"");
  Turn('M');
  EXPECT_EQ(Steps(), u"Delete Setup|") << "none was put in its place";
}

TEST_F(Typed, ASetupOfTheOwnProjectIsMeantFirst) {
  // The swap makes the other project current for K1 and the own one for S, and ends with the own
  // one. So both projects have a setup X, the other project's being older.
  Ref<ISurvey> other = NewSurvey(u"Other");
  for (const Ref<IKVPoint>& point : {k1, s}) {  // of the other project first
    std::swap(survey, other);
    const auto setup = NewSetup(point).As<ISurveyObject>();
    EXPECT_EQ(setup->put_Value(voskSurveyTacmoSetupName, Variant(u"X")), S_OK);
    EXPECT_EQ(setup->Store(), S_OK);
  }
  NewInForm(CLSID_TacheometryClass);
  Turn('S');
  driver.Type(u"K2");
  Tab();
  // The question names the point from which the setup would be taken. It must be P1.S, from the
  // own project, and not the older one on K1. Cancel leaves everything as it was.
  driver.Next([&] {
    EXPECT_NE(driver.Text().find(u"assigned to Point P1.S."), std::u16string::npos);
    driver.Click(ui::IDCANCEL);
  });
  driver.Type(u"X");
  Tab();
  EXPECT_EQ(driver.StepsLeft(), 0u);
}

// As after an import that another program has started.
TEST_F(Typed, ASetupStaysWhenThePointGoesWhileTheUserIsAsked) {
  // X stands on S, and the form is about to take it to N. While the question is open, a refresh
  // takes the point out of the form.
  AddSetup(u"X", 1.1);
  NewSetup(Known(u"N", 1200, 1000, 100));
  NewInForm(CLSID_TacheometryClass);
  Turn('S');
  driver.Type(u"N");
  Tab();
  driver.Next([&] {
    EXPECT_EQ(explorer->Refresh(), S_OK);
    driver.Idle();
    driver.Click(ui::IDYES);
  });
  driver.Type(u"X");
  Tab();
  EXPECT_EQ(driver.StepsLeft(), 0u);
  // The answer was yes, but without a point there is nowhere to put the setup. No step may be
  // stored, neither for Undo nor for Redo.
  EXPECT_EQ(Steps(), u"|");
}

TEST_F(Typed, AnUndoFromTheMapTakesBackTheRowThatWaits) {
  // The row of K2 waits with minutes that were refused, as they must be below 60. The focus is
  // moved to the main window, so the Undo comes from outside the form and still has to reach that
  // row first.
  TypeTacheometryFrom({{u"X", 1.1}});
  Turn('M');
  const auto type = [&](const char16_t* target) {
    driver.Type(target);
    for (int i = 0; i < 2; ++i) Tab();
    driver.Type(u"50");
    Tab();
  };
  type(u"K1");
  driver.Key(ui::VK_DOWN);
  type(u"K2");
  driver.Type(u"90");  // minutes: such an angle is refused
  ui::SetFocus(static_cast<ui::HWND>(shell.Window()));
  Undo();
  // K1 is left complete, and the empty row proposes SP1 again. The next Undo then takes K1, the
  // stored row.
  EXPECT_EQ(Rows(IDC_SIGHTS, 3), "P1.K1||50\u00B000'00.00''\nP1.SP1||\n");
  Undo();
  EXPECT_EQ(Rows(IDC_SIGHTS).find("K1"), std::string::npos);
}

// Here, by a distance that is 2 cm too long.
TEST_F(Typed, WhoseMeasurementsMoveAKnownPointIsTold) {
  // Keeps hold of the coordinate that K2 was given, because computing adds a second one and the
  // given one is to be left out further down.
  Ref<IKVCoordinate> given;
  VARIANT_BOOL fixed = VARIANT_FALSE;
  EXPECT_EQ(k2->GetCurrentCoordinate(survey, given.Out(), &fixed), S_OK);
  const Ref<ITacmoSetup> setup = NewSetup(s, 1.6);
  Measure(setup, k1, {0});
  // The numbers are direction, slope distance, vertical angle and rod height. 100 gon is a right
  // angle, so the sight goes level to the east, and a rod as high as the instrument keeps the
  // height.
  Measure(setup, k2, {100, 100.02, 100, 1.6});
  const auto parts = NewComputation(u"Tacmo_Tacheometry", {setup});
  UseAsKnown(parts, {k1});
  Open(parts.As<ISurveyObject>());
  EXPECT_EQ(Compute(), voskSurveyComputationStateValid);
  EXPECT_NEAR(Number(k2, &IKVPoint::get_Easting), 1100.02, 1e-4);
  EXPECT_EQ(shell.message.substr(0, 3), u"K2 ");
  EXPECT_NE(shell.message.find(u"moved by 0.020 m."), std::u16string::npos);
  Turn('M');
  Go(1, 1);
  driver.Key(ui::VK_SPACE);  // it is known
  // Once K2 is marked as known it is held, so it returns to 1100 and the measured 2 cm go into the
  // residuals.
  Compute();
  EXPECT_NEAR(Number(k2, &IKVPoint::get_Easting), 1100, 1e-9);
  driver.Key(ui::VK_SPACE);
  EXPECT_EQ(given.As<IKVImportedCoordinate>()->put_IncludeInMean(VARIANT_FALSE), S_OK);
  EXPECT_EQ(given.As<ISurveyObject>()->Store(), S_OK);
  Compute();
  EXPECT_NEAR(Number(k2, &IKVPoint::get_Easting), 1100.02, 1e-4);
  EXPECT_EQ(shell.message, u"") << "who leaves the given coordinate out knows";
}

// What the instrument has computed in the field comes from the same readings, and from control as it was
// then.
TEST_F(Typed, WhoseFieldFileHoldsPointsBackFromCorrectedControlIsTold) {
  // K1 gives the orientation, and three points stand 20, 100 and 300 m east, each measured exactly
  // where its own coordinate has it. The first computing therefore has nothing to tell.
  const Ref<ITacmoSetup> setup = NewSetup(s, 1.6);
  Measure(setup, k1, {0});
  std::vector<Ref<IKVCoordinate>> ofFile;
  for (const auto& [name, away] : {std::pair(u"near", 20.), {u"middle", 100.}, {u"far", 300.}}) {
    const Ref<IKVPoint> target = Known(name, 1000 + away, 1000, 100);
    ofFile.push_back(CurrentOf(target));
    Measure(setup, target, {100, away, 100, 1.6});
  }
  const auto parts = NewComputation(u"Tacmo_Tacheometry", {setup});
  UseAsKnown(parts, {k1});
  Open(parts.As<ISurveyObject>());
  EXPECT_EQ(Compute(), voskSurveyComputationStateValid);
  EXPECT_EQ(shell.message, u"");
  // S is raised by 6 cm afterwards, so the same sights now give heights 6 cm above those of the
  // file. The file's coordinates get an accuracy of 5 mm and so weigh heavily in the mean.
  EXPECT_EQ(CurrentOf(s)->put_Height(Variant(100.06)), S_OK);
  EXPECT_EQ(CurrentOf(s).As<ISurveyObject>()->Store(), S_OK);
  for (const Ref<IKVCoordinate>& given : ofFile) {
    EXPECT_EQ(given->put_StdDevPosition(Variant(0.005)), S_OK);
    EXPECT_EQ(given->put_StdDevHeight(Variant(0.005)), S_OK);
    EXPECT_EQ(given.As<ISurveyObject>()->Store(), S_OK);
  }
  EXPECT_EQ(Compute(), voskSurveyComputationStateValid);
  // For "far" the mean stays 0.052 of the 0.060 m behind the measured height. One more point is
  // counted and one isn't: only points that are held back far enough are told, the worst by name.
  EXPECT_EQ(shell.message,
            u"far lies 0.052 m from where it was measured, since the coordinate that it had counts, too. "
            u"\"Coordinate Manager\" can leave one out. More such points: 1.");
}

// As when a control point is occupied to check it, or isn't among the reference points of a network.
TEST_F(Typed, WhoseStationTurnsOutToBeAKnownPointElsewhereIsTold) {
  const Ref<ITacmoSetup> setup = NewSetup(s, 1.6);  // the instrument stood 2 cm beside it
  // From 2 cm east of S, K1 is seen 0.02 / 100 rad to the left of north. That is 0.01273 gon,
  // hence 400 - 0.01273 = 399.98727. K2 is 2 cm nearer, hence 99.98.
  Measure(setup, k1, {399.98727, 100, 100, 1.6});
  Measure(setup, k2, {100, 99.98, 100, 1.6});
  // The same sights are computed as a free station and as a network. S isn't marked in either, so
  // its old coordinate and the new one are averaged and the move has to be told both times.
  for (const bool isNetwork : {false, true}) {
    const auto parts = NewComputation(isNetwork ? u"Tacmo_Adjustment" : u"Tacmo_FreeStation", {setup});
    UseAsKnown(parts, {k1, k2});
    // A network also needs the order of its setups, which a free station with its single setup
    // doesn't.
    if (isNetwork) PutSequence(parts, {setup});
    Open(parts.As<ISurveyObject>());
    EXPECT_EQ(Compute(), voskSurveyComputationStateValid);
    EXPECT_EQ(shell.message.substr(0, 2), u"S ");
    EXPECT_NE(shell.message.find(u"moved by 0.020 m."), std::u16string::npos);
  }
}

TEST_F(Typed, WhoseTraverseMovesItsKnownEndIsToldHowToHoldIt) {
  // The traverse runs from S to K2 and measures the 100 m between them 2 cm too long both ways.
  // Only K1 is marked, so the end is computed anew and moves to the east.
  const Ref<ITacmoSetup> start = NewSetup(s, 1.6), end = NewSetup(k2, 1.6);
  Measure(start, k1, {0});
  Measure(start, k2, {100, 100.02, 100, 1.6});
  Measure(end, s, {300, 100.02, 100, 1.6});
  const auto parts = NewComputation(u"Tacmo_Traverse", {start, end});
  PutSequence(parts, {start, end});
  // K2 is left out on purpose. The message must name the mark in "Fixed", as that is the column of
  // this kind of computation.
  UseAsKnown(parts, {k1});
  Open(parts.As<ISurveyObject>());
  EXPECT_EQ(Compute(), voskSurveyComputationStateValid);
  EXPECT_EQ(shell.message,
            u"K2 had a coordinate, which is averaged with the computed one: it has moved by 0.020 m. "
            u"A mark in \"Fixed\" keeps it.");
}

// Free stations are called the same every day.
TEST_F(Typed, WhoseStationHasTheNameOfAnotherOneIsTold) {
  const Ref<IKVPoint> station = NewPoint(u"FS");
  // Each call adds a new setup to the same point FS and computes it in a free station of its own,
  // so every result meets the coordinates of the earlier ones.
  const auto stand = [&](double toK1, double toK2) {
    const Ref<ITacmoSetup> setup = NewSetup(station, 1.6);
    Measure(setup, k1, {0, toK1, 100, 1.6});
    Measure(setup, k2, {100, toK2, 100, 1.6});
    const auto parts = NewComputation(u"Tacmo_FreeStation", {setup});
    UseAsKnown(parts, {k1, k2});
    Open(parts.As<ISurveyObject>());
    EXPECT_EQ(Compute(), voskSurveyComputationStateValid);
    return shell.message;
  };
  EXPECT_EQ(stand(100, 100), u"");
  EXPECT_EQ(stand(100.01, 99.99), u"") << "the same place again";
  // K1 and K2 are 141.42 m apart and seen at a right angle, so the squares of both distances must
  // add up to 20000. 60 and 128.0625 do, as 3600 + 16400, but from another place. 100.01 and 99.99
  // fit within a millimetre or so.
  EXPECT_EQ(stand(60, 128.0625).substr(0, 3), u"FS ");
}

// 50 m east of S.
struct WithACorner : TacheometryCase {
  WithACorner() {
    InstallModel(dataset, CLSID_COGOModel);
    Ref<ISimpleMeasurement> way;
    Ref<IComputation> construction;
    voskSurveyComputationStateFlag state{};
    EXPECT_EQ(Class<ISimpleMeasurementClass>(u"COGOSimpleMeas")->NewSimpleMeasurement(survey, way.Out()),
              S_OK);
    const auto segment = way.As<ICOGOSimpleMeas>();
    EXPECT_EQ(segment->put_SubType(voskSurveyCOGOMeasurementVector), S_OK);
    EXPECT_EQ(segment->SetMeasurement(VARIANT(), Variant(50.0), Variant(0.0), VARIANT(), VARIANT()), S_OK);
    EXPECT_EQ(segment->putref_FirstPoint(s.As<ISurveyPoint>()), S_OK);
    EXPECT_EQ(segment->putref_SecondPoint(corner.As<ISurveyPoint>()), S_OK);
    EXPECT_EQ(way->Store(), S_OK);
    EXPECT_EQ(Class<IComputationClass>(u"COGO_DeltaXY")->NewComputation(survey, construction.Out()), S_OK);
    EXPECT_EQ(construction->Store(), S_OK);
    // The vector has to be stored before the construction refers to it, and the construction is
    // stored once more after computing to keep its state.
    EXPECT_EQ(construction.As<ICOGODeltaXY>()->put_DeltaXY(segment), S_OK);
    EXPECT_EQ(construction->Compute(nullptr, &state), S_OK);
    EXPECT_EQ(construction->Store(), S_OK);
    Store(corner);
  }
  const Ref<IKVPoint> corner = NewPoint(u"C");
};
using Staked = StationToolTest<WithACorner>;

// Its stake is checked, 2 cm beside.
TEST_F(Staked, WhoseMeasurementsMoveAConstructedCornerIsTold) {
  // First makes sure that the construction has put C at 1050. The sight is 50.02 m long, so the
  // corner ends 2 cm further east and the message has to name it.
  ExpectAt(corner, 1050, 1000);
  const Ref<ITacmoSetup> setup = NewSetup(s, 1.6);
  Measure(setup, k1, {0});
  Measure(setup, corner, {100, 50.02, 100, 1.6});
  const auto parts = NewComputation(u"Tacmo_Tacheometry", {setup});
  UseAsKnown(parts, {k1});
  Open(parts.As<ISurveyObject>());
  EXPECT_EQ(Compute(), voskSurveyComputationStateValid);
  ExpectAt(corner, 1050.02, 1000);
  EXPECT_EQ(shell.message,
            u"C had a coordinate, which is averaged with the measured one: it has moved by 0.020 m. A mark "
            u"in \"Orientation\" keeps it.");
}

// The corner is constructed anew only after it was measured.
TEST_F(Staked, WhatFollowsACorrectedStationHasNotMoved) {
  // Here the measured and the constructed corner agree. Then S goes 3 m north, and both follow to
  // 1050 / 1003. While only one of them has been computed they differ by 3 m, which must not be
  // told as a move.
  const Ref<ITacmoSetup> setup = NewSetup(s, 1.6);
  Measure(setup, k1, {0});
  Measure(setup, corner, {100, 50, 100, 1.6});
  const auto parts = NewComputation(u"Tacmo_Tacheometry", {setup});
  UseAsKnown(parts, {k1});
  Open(parts.As<ISurveyObject>());
  EXPECT_EQ(Compute(), voskSurveyComputationStateValid);
  EXPECT_EQ(CurrentOf(s)->put_Northing(Variant(1003.)), S_OK);
  EXPECT_EQ(CurrentOf(s).As<ISurveyObject>()->Store(), S_OK);
  const auto command = New<IHostCommand>(CLSID_ComputeAllCmd);
  ASSERT_EQ(command->OnCreate(application->Unknown()), S_OK);
  EXPECT_EQ(command->OnClick(), S_OK);
  std::u16string log;
  // Computing everything writes to a log in its own window. The text is collected anew on each try
  // until the line with FINISH is there, and lines is null as long as the window isn't found.
  EXPECT_TRUE(driver.WaitFor([&] {
    const auto* lines = host::testing::FindIn<ui::ListView>(driver.Find(u"Calcweb"));
    log.clear();
    for (int row = 0; lines && row < lines->RowCount(); ++row) log += lines->Text(row, 0) + u'\n';
    return log.find(u"FINISH") != log.npos;
  }));
  ExpectAt(corner, 1050, 1003);
  EXPECT_EQ(log.find(u"moved by"), log.npos) << os::ToUtf8(log);
}

TEST_F(Typed, WhoseMeasurementsMoveABenchmarkIsTold) {
  // The benchmark has a height and no position. The sight is level with equal heights of
  // instrument and rod, so it gives 100, a quarter of a metre below the levelled 100.25. A change
  // of height alone must be told, too.
  const Ref<IKVPoint> benchmark = NewPoint(u"BM");
  Ref<ICoordinate> levelled;
  EXPECT_EQ(Class<ICoordinateClass>(u"Coordinate")->NewCoordinate(survey, levelled.Out()), S_OK);
  EXPECT_EQ(levelled.As<IKVCoordinate>()->put_Height(Variant(100.25)), S_OK);
  EXPECT_EQ(levelled->Store(), S_OK);
  EXPECT_EQ(benchmark->AddCoordinate(levelled.As<IKVCoordinate>()), S_OK);
  Store(benchmark);
  const Ref<ITacmoSetup> setup = NewSetup(s, 1.6);
  Measure(setup, k1, {0});
  Measure(setup, benchmark, {100, 50, 100, 1.6});
  const auto parts = NewComputation(u"Tacmo_Tacheometry", {setup});
  UseAsKnown(parts, {k1});
  Open(parts.As<ISurveyObject>());
  EXPECT_EQ(Compute(), voskSurveyComputationStateValid);
  EXPECT_NEAR(Number(benchmark, &IKVPoint::get_Height), 100, 1e-3);
  EXPECT_NE(shell.message.find(u"moved by 0.250 m."), std::u16string::npos);
}

TEST_F(Typed, OnAPointTheOwnProjectsSetupIsProposed) {
  // survey names the project in which new objects are made, so swapping it puts setup A into the
  // other project. A is older than B and on the same point, yet B of the own project has to be
  // proposed.
  Ref<ISurvey> other = NewSurvey(u"Other");
  std::swap(survey, other);
  AddSetup(u"A", 1.1);
  std::swap(survey, other);
  TypeTacheometryFrom({{u"B", 2.2}});
  EXPECT_NE(Rows(IDC_DETAILS).find("2.200 m"), std::string::npos);
}

// Its results would change. As long as it has none, the setup can be taken over.
TEST_F(Typed, ASetupThatAnotherProjectComputesWithStaysAsItIs) {
  Ref<ISurvey> other = NewSurvey(u"Other");
  // Makes a setup on S that belongs to the other project, with one sight and no computation yet.
  std::swap(survey, other);
  const Ref<ITacmoSetup> theirs = NewSetup(s, 1.1);
  Measure(theirs, k1, {100});
  std::swap(survey, other);
  // Types into the height cell and returns the details as they are then, so a refused change shows
  // up as the old height.
  const auto typeHeight = [this](const char16_t* height) {
    driver.Click(Box(IDC_DETAILS), {200, 26 + 2 * 17});
    driver.Type(height);
    Tab();
    return Rows(IDC_DETAILS);
  };
  BeginOnS(CLSID_TacheometryClass);
  EXPECT_NE(typeHeight(u"1.2").find("1.200 m"), std::string::npos);
  std::swap(survey, other);
  // From here on a stored computation of the other project uses the setup. The height 1.2 that was
  // typed before stays, and 1.6 must be refused afterwards.
  EXPECT_EQ(NewComputation(u"Tacmo_Tacheometry", {theirs}).As<ISurveyObject>()->Store(), S_OK);
  std::swap(survey, other);
  // The message has to come in both kinds of form, the network's list and the tacheometry's page.
  // It is cleared first so that an old one can't pass for it.
  for (const CLSID& computation : {CLSID_AdjustmentClass, CLSID_TacheometryClass}) {
    shell.message.clear();
    BeginOnS(computation);
    EXPECT_TRUE(shell.message.starts_with(u"This setup belongs to another project. Type a new name"))
        << os::ToUtf8(shell.message);
  }
  EXPECT_NE(typeHeight(u"1.6").find("1.200 m"), std::string::npos);
  Turn('M');
  const std::string sights = Rows(IDC_SIGHTS, 6);
  Go(0, 2);
  // The sights belong to the same setup, so typing a direction over one of them must leave the
  // list as it was.
  TypeAngle({u"315", u"0", u"0"});
  driver.Key(ui::VK_DOWN);
  EXPECT_EQ(Rows(IDC_SIGHTS, 6), sights);
}

// As every month on the same pillar: the old setup would tell that nothing has moved.
TEST_F(Typed, OnAPointTheSetupThatIsNotComputedYetIsProposed) {
  // May is proposed first because it is the older of two setups without a computation. Turning to
  // the sights hands it to the tacheometry, which leaves June for the next round.
  AddSetup(u"May", 1.1);
  AddSetup(u"June", 2.2);
  for (const char16_t* month : {u"May", u"June"}) {
    BeginOnS(CLSID_TacheometryClass);
    EXPECT_EQ(Shown(IDC_SETUP), month);
    Turn('M');
  }
  // A network starts over with May although both tacheometries have them, because only
  // computations of its own kind count for it.
  for (const char* month : {"S|May", "S|June"}) {  // whatever tacheometries use
    BeginOnS(CLSID_AdjustmentClass);
    EXPECT_NE(Rows(IDC_STATIONS).find(month), std::string::npos) << Rows(IDC_STATIONS);
    Turn('M');
  }
}

// Stakes that are measured back from a station of the traverse.
TEST_F(Typed, ATacheometryIsForWhatNoOtherComputationHasPlaced) {
  // Opens a computation on S, reads the proposed setup and hands it over by turning the page. Only
  // the tacheometry has a field for it, so the other kinds return an empty text.
  const auto use = [&](const CLSID& computation) {
    BeginOnS(computation);
    const std::u16string setup = computation == CLSID_TacheometryClass ? Shown(IDC_SETUP) : u"";
    Turn('M');
    return setup;
  };
  AddSetup(u"April", 0.9);
  use(CLSID_AdjustmentClass);
  AddSetup(u"May", 1.1);
  use(CLSID_TraverseClass);
  EXPECT_EQ(use(CLSID_TacheometryClass), u"May") << "the traverse leaves its sideshots";
  AddSetup(u"June", 2.2);
  // June has no computation and so comes next. After that, May and June both belong to
  // tacheometries and April is the only one left without, though the network has it.
  EXPECT_EQ(use(CLSID_TacheometryClass), u"June");
  EXPECT_EQ(use(CLSID_TacheometryClass), u"April");
}

// The traverse's stands there, too. With that, all that was measured from his own would be lost.
TEST_F(Typed, WhoCorrectsAMistypedPointGetsHisSetupBack) {
  // The point is replaced by K1 and later typed as S again, and the form must come back with S1.
  // The older setup named S stands on the same point and is used by the traverse.
  const auto choose = [&](std::u16string_view point) {
    driver.Click(Box(IDC_POINT), {90, 8});
    driver.Key('A', {ui::VK_CONTROL});
    driver.Type(point);
    Tab();
  };
  AddSetup(u"S", 1.5);
  BeginOnS(CLSID_TraverseClass);
  Turn('M');
  TypeTacheometry();
  Turn('S');
  // The mistake is noticed at three moments. On the way nothing, or a turned page, or a computing
  // may already have handed the wrong point to the form's computation.
  for (const std::u16string_view noticed : {u"at once", u"on another page", u"by computing"}) {
    choose(u"K1");
    if (noticed == u"on another page") Turn('M');
    if (noticed == u"by computing") Compute();
    Turn('S');
    choose(u"S");
    EXPECT_EQ(Shown(IDC_SETUP), u"S1");
    EXPECT_EQ(Compute(), voskSurveyComputationStateValid) << "with its known targets";
  }

  // Somebody imports more sights before he notices.
  Ref<IEnumSurveyObject> setups;
  // Holds the setup itself, because sights are added to it directly while the form is at K1. When
  // S is typed again, the new sight to Q must be in the list as well as the old ones.
  Ref<ISurveyObject> own;
  EXPECT_EQ(Active().As<ITacmoComputation>()->get_Setups(setups.Out()), S_OK);
  EXPECT_EQ(setups->Next(own.Out()), S_OK);
  choose(u"K1");
  Turn('M');
  Measure(own.As<ITacmoSetup>(), NewPoint(u"Q"), {10, 20, 100, 1.5});
  Turn('S');
  choose(u"S");
  Turn('M');
  EXPECT_NE(Rows(IDC_SIGHTS, 1).find("P1.Q"), std::string::npos);
}

TEST_F(Typed, WhatIsTypedForASetupStaysWithIt) {
  TypeTacheometryFrom({{u"X", 1.1}, {u"Y", 1.1}});
  // The details end each row with a line break, so "|X\n" matches the name alone and not a longer
  // one that begins the same way.
  const auto has = [&](const char* text) { return Rows(IDC_DETAILS).find(text) != std::string::npos; };
  const auto choose = [&](ui::UINT key) {
    driver.Click(Box(IDC_SETUP), {10, 10});
    driver.Key(key);
  };
  ASSERT_TRUE(has("|X\n"));
  // A value that is being typed belongs to X. Choosing Y must show the height of Y, and going back
  // to X must bring the -1.6 along.
  driver.Click(Box(IDC_DETAILS), {200, 26 + 2 * 17});
  driver.Type(u"-1.6");  // it hangs from a roof
  choose(ui::VK_DOWN);
  EXPECT_TRUE(has("|Y\n"));
  EXPECT_TRUE(has("1.100 m"));
  choose(ui::VK_UP);
  EXPECT_TRUE(has("|X\n"));
  EXPECT_TRUE(has("-1.600 m"));
  driver.Click(Box(IDC_DETAILS), {200, 26 + 2 * 17});
  driver.Type(u"x");
  choose(ui::VK_DOWN);
  EXPECT_TRUE(has("|Y\n")) << "a letter begins no height";
  choose(ui::VK_UP);
  driver.Click(Box(IDC_DETAILS), {200, 26 + 2 * 17});
  // This text can't be read as a height here, so the form stays with X until it is mended.
  // Otherwise the text would end up beside another setup.
  driver.Type(u"1,7");  // refused
  choose(ui::VK_DOWN);
  EXPECT_TRUE(has("|X\n")) << "the text is still there to be mended";
  EXPECT_EQ(Shown(IDC_SETUP), u"X");
  // Naming another point and a new setup is a different case: the refused text must not hold the
  // user back, and Z has to be kept along with the height that follows.
  driver.Click(Box(IDC_POINT), {90, 8});
  driver.Key('A', {ui::VK_CONTROL});
  driver.Type(u"K1");
  Tab();
  driver.Type(u"Z");
  EXPECT_EQ(Shown(IDC_SETUP), u"Z") << "the text doesn't call back who goes from field to field";
  driver.Click(Box(IDC_DETAILS), {200, 26 + 2 * 17});
  driver.Key('A', {ui::VK_CONTROL});
  driver.Type(u"1.7");
  Turn('G');
  Turn('S');
  EXPECT_TRUE(has("P1.K1\n"));
  EXPECT_TRUE(has("|Z\n"));
}

TEST_F(Typed, WhoGoesOnWithoutARefusedDetailKeepsTheSetupThatHeNamedBesideIt) {
  // Beside a refused height the user types the new name Z and confirms the question about going on
  // without the height. Only the height may be dropped.
  TypeTacheometryFrom({{u"X", 1.1}});
  driver.Click(Box(IDC_DETAILS), {200, 26 + 2 * 17});
  driver.Type(u"1,7");
  Type(IDC_SETUP, u"Z");
  driver.Answer(ui::IDYES);
  EXPECT_TRUE(common::MayLeaveForm(editor));
  EXPECT_EQ(driver.StepsLeft(), 0u);
  const Ref<ISurveyObject> computation = Active();
  // The form is cleared and the computation opened again, so Z must come from the file.
  ASSERT_EQ(editor->ClearResultSets(), S_OK);
  Open(computation);
  Turn('S');
  EXPECT_EQ(Shown(IDC_SETUP), u"Z");
}

TEST_F(Typed, ASetupPointMayGetItsCoordinateLater) {
  NewInForm(CLSID_TacheometryClass);
  // The computation is new until its page is left with a name, and in step with the stored one
  // after that.
  EXPECT_EQ(Editing(), voskSurveyObjectEditingNew);
  Type(IDC_NAME, u"T1");
  Turn('S');
  EXPECT_EQ(Editing(), voskSurveyObjectEditingInSync);
  // Escape leaves the new point without a coordinate. It must still be created and shown, with an
  // empty setup name to be filled in.
  driver.Next([&] { driver.Key(ui::VK_ESCAPE); });  // the question for its coordinate
  driver.Type(u"New");
  Tab();
  EXPECT_EQ(driver.StepsLeft(), 0u);
  EXPECT_TRUE(Shown(IDC_POINT).ends_with(u"New"));
  // The first two lines are 19 and 12 characters long with their line breaks, 31 in all, so the
  // comparison ends before the height.
  EXPECT_EQ(Rows(IDC_DETAILS).substr(0, 31), "Setup Point|P1.New\nSetup Name|\n");
  EXPECT_TRUE(shell.message.starts_with(u"P1.New has no setup yet.")) << os::ToUtf8(shell.message);
  driver.Type(u"S1");
  Tab();
  EXPECT_EQ(shell.message, u"");
  EXPECT_EQ(Steps(), u"Create new Setup|");
  // Typing the same point again asks for the coordinate again, but must keep the setup S1 that was
  // already given to it.
  driver.Next([&] { driver.Key(ui::VK_ESCAPE); });  // asked again, as it still has none
  driver.Click(Box(IDC_POINT), {90, 8});
  driver.Key('A', {ui::VK_CONTROL});
  driver.Type(u"New");
  Tab();
  EXPECT_EQ(driver.StepsLeft(), 0u);
  EXPECT_EQ(Shown(IDC_SETUP), u"S1");
}

// The point's form takes the place of the tacheometry's, which is still busy with the name.
TEST_F(Typed, ASetupPointMayGetItsCoordinateAtOnce) {
  // Confirming the question opens the form of the point while the Tab is still being handled. The
  // editor must then have the point as its active object and not the tacheometry.
  NewInForm(CLSID_TacheometryClass);
  Type(IDC_NAME, u"T1");
  Turn('S');
  driver.Type(u"New");
  driver.Answer(ui::IDOK);  // to enter it by hand
  Tab();
  Ref<ISurveyObject> active;
  EXPECT_EQ(editor->get_ActiveObject(active.Out()), S_OK);
  EXPECT_TRUE(active.As<IKVPoint>());
  driver.Picture("point_of_setup");
}

// The setup is in the project of a colleague.
struct OnAColleaguesSetup : StationDataset {
  // Works in a server workspace. The own project is put aside while "Colleague" is filled, and
  // each project is locked before anything in it is edited. The colleague's is unlocked again at
  // the end, so the tests may read it but not change it. The tacheometry belongs to the own
  // project and uses the setup of the other one.
  OnAColleaguesSetup() : StationDataset(26943, fieldpages::testing::NewServerWorkspace()) {
    const Ref<ISurvey> own = std::exchange(survey, NewSurvey(u"Colleague"));
    const auto lock = survey.As<ISurveyLock>();
    EXPECT_EQ(lock->Lock(), S_OK);
    setup = NewSetup(Known(u"S", 1000, 1000), 1.6);
    known = Known(u"K", 1000, 1100);
    sight = Measure(setup, known, {50});
    Measure(setup, NewPoint(u"P"), {50});
    EXPECT_EQ(lock->Unlock(), S_OK);
    survey = own;
    EXPECT_EQ(own.As<ISurveyLock>()->Lock(), S_OK);
    parts = NewComputation(u"Tacmo_Tacheometry", {setup});
    EXPECT_EQ(dataset.As<IHostVersionRegistration>()->RegisterAsVersioned(VARIANT_TRUE), S_OK);
  }
  Ref<IKVPoint> known;
  Ref<ITacmoSetup> setup;
  Ref<ITacmoMeasurement> sight;
  Ref<ITacmoComputation> parts;
};
using Shared = StationToolTest<OnAColleaguesSetup>;

TEST_F(Shared, SightsOfAColleagueAreLeftOut) {
  // Sights that belong to somebody else can be switched off or taken out of the own computation,
  // since both are kept with the computation. The save at the end must not need a lock on the
  // colleague's project.
  Open(parts.As<ISurveyObject>());
  Turn('M');
  ASSERT_EQ(Rows(IDC_SIGHTS, 1), "P2.K\nP2.P\n");
  const auto choose = [this](const char16_t* command) {
    driver.Next([&] { driver.ClickMenuItem(command); });
    driver.RightClick(Box(IDC_SIGHTS), {60, 26 + 17});
  };
  // A row without a colour of its own must count as not grey, so the call has to succeed as well
  // as give the grey of the system.
  const auto isGrey = [this](int32_t index) {
    Ref<IGridRow> row;
    uint32_t color = kGridNoColor;
    EXPECT_EQ(
        ui::GetDlgControl<IUltraGrid>(ui::GetParent(Box(IDC_SIGHTS)), IDC_SIGHTS)->get_Row(index, row.Out()),
        S_OK);
    return row->get_TextColor(0, &color) == S_OK && color == ui::GetSysColor(ui::COLOR_GRAYTEXT);
  };
  choose(u"Disable Measurement");
  EXPECT_TRUE(isGrey(1)) << "the ground is grey everywhere";
  EXPECT_FALSE(isGrey(0));
  choose(u"Remove Measurement");
  EXPECT_EQ(Rows(IDC_SIGHTS, 1), "P2.K\n");
  EXPECT_EQ(application->editor().SaveEdits(), S_OK);
}

// It needs a coordinate in the own project, which is copied.
TEST_F(Shared, TargetsOfAColleagueAreMarkedAsKnown) {
  Open(parts.As<ISurveyObject>());
  Turn('M');
  const auto isKnown = [&] {
    voskSurveyPointUsageType usage = voskSurveyPointUsageNew;
    EXPECT_EQ(parts->get_PointUsage(known.As<ISurveyObject>(), &usage), S_OK);
    return usage == voskSurveyPointUsageFixed;
  };
  // The answer is for the question about copying the coordinate. The click at 155 hits the mark
  // column of the first row, and the Down key stores the mark.
  driver.Answer(ui::IDOK);
  driver.Click(Box(IDC_SIGHTS), {155, 26 + 8});
  driver.Key(ui::VK_DOWN);
  EXPECT_TRUE(isKnown());
  // A second blank takes the mark away again, and this time no question may come.
  driver.Key(ui::VK_UP);
  driver.Key(ui::VK_SPACE);
  driver.Key(ui::VK_DOWN);
  EXPECT_FALSE(isKnown());
  EXPECT_EQ(application->editor().SaveEdits(), S_OK);
}

// Who computes with it draws it anew.
TEST_F(Shared, ASightOfAColleagueDoesNotKeepResultsFromBeingStored) {
  // The sight is added to the sketch within an operation, though its project isn't locked. The
  // operation must still end well.
  ASSERT_EQ(sketch->StartOperation(), S_OK);
  EXPECT_EQ(sketch->AddObject(sight.As<ISurveyObject>()), S_OK);
  EXPECT_EQ(sketch->StopOperation(String(u"Compute").get()), S_OK);
}

// It was his own when it lost its point. Only the colleague can say where it stands.
TEST_F(Shared, ALostSetupOfAColleagueKeepsNobodyFromAnother) {
  // The colleague's project is locked only for the moment in which its setup loses its point.
  // After that the user can't change it any more, and must still be able to choose another setup.
  const Ref<ISurveyObject> lost = setup.As<ISurveyObject>(), point = PointOf(lost);
  Ref<ISurvey> its;
  ASSERT_EQ(lost->get_Survey(its.Out()), S_OK);
  ASSERT_EQ(its.As<ISurveyLock>()->Lock(), S_OK);
  EXPECT_EQ(common::SetRelatedObject(lost, point, nullptr, voskSurveyTacmoSetupRoleSetupPoint), S_OK);
  EXPECT_EQ(lost->Store(), S_OK);
  EXPECT_EQ(its.As<ISurveyLock>()->Unlock(), S_OK);
  EXPECT_EQ(parts->RefreshData(), S_OK);
  const Ref<ITacmoSetup> other = NewSetup(Known(u"N", 1001, 1000, 100), 1.5);
  Open(parts.As<ISurveyObject>());
  Turn('S');
  driver.Click(Box(IDC_POINT), {100, 8});
  driver.Key('A', {ui::VK_CONTROL});
  driver.Type(u"N");
  Turn('M');
  // The computation has to hold the setup on N in place of the lost one, and no question may have
  // come up on the way.
  EXPECT_EQ(IdOf(SetupsOf(parts).at(0)), IdOf(other));
  EXPECT_EQ(driver.StepsLeft(), 0u);
}

// Opens the database file by itself and doesn't use the workspace of the test, so the form isn't
// told about the change. The statement runs only if the file could be opened, otherwise workspace
// is empty.
bool Execute(const char16_t* statement) {
  Ref<IHostWorkspace> workspace;
  return New<IHostWorkspaceFactory>(CLSID_HostLocalWorkspaceFactory)
                 ->Open(geodb::testing::FilePath().get(), nullptr, workspace.Out()) == S_OK &&
         workspace->ExecuteSQL(String(statement).get()) == S_OK;
}
// The setup on S, where nothing else stands, belongs to K1, and the sight to that to S.
bool MoveSetup() {
  // The first statement has no condition and so moves each setup in the table, which works because
  // only one stands there. The second turns the sight around, from point 2 to point 1, and picks
  // it by its role.
  return Execute(u"UPDATE SDB_1_CM2SP SET PartOID = 2") &&
         Execute(u"UPDATE SDB_1_SM2SP SET PartOID = 1 WHERE PartOID = 2 AND PartRole = 2");
}
// As a save tells that finds it gone.
template <int kPoint>
bool DeletePoint() {
  // Removes the links to the point from setups, sights and coordinates, and stops at the first
  // statement that fails. The row of the point itself isn't touched.
  const std::u16string where = u" WHERE PartOID = " + os::Digits(kPoint);
  return Execute((u"DELETE FROM SDB_1_CM2SP" + where).c_str()) &&
         Execute((u"DELETE FROM SDB_1_SM2SP" + where).c_str()) &&
         Execute((u"DELETE FROM SDB_1_CO2SP" + where).c_str());
}
// A change that has nothing to do with points. It only makes the objects in the form differ from
// the file, so that computing has to read them again.
bool RaiseInstrument() { return Execute(u"UPDATE SDB_1__TacmoSetup SET InstrumentHeight = 1.9"); }
// Pairs a dataset with a piece of work for another process, which a test starts with
// colleague.Work() at the moment it chooses. As the first base it is built before the dataset and
// destroyed after it.
template <bool (*kWork)()>
struct Colleague {
  survey_testing::OtherProcess colleague{u"Pellion.exe", kWork};
};
// The numbers below are the ids of points in the dataset: in the tacheometry, 1 is the station and
// 3 the target K2; in the traverse, 5 is the station P1.
struct OnAMovedSetup : Colleague<MoveSetup>, TacheometryCase {};
using Moved = StationToolTest<OnAMovedSetup>;
struct WithoutAStation : Colleague<DeletePoint<1>>, TacheometryCase {};
using Stationless = StationToolTest<WithoutAStation>;
struct WithoutATarget : Colleague<DeletePoint<3>>, TacheometryCase {};
using Targetless = StationToolTest<WithoutATarget>;
struct WithoutAPillar : Colleague<DeletePoint<5>>, TraverseCase {};
using Pillarless = StationToolTest<WithoutAPillar>;
struct BesideAColleague : Colleague<RaiseInstrument>, TraverseCase {};
using Beside = StationToolTest<BesideAColleague>;

TEST_F(Moved, TheFormShowsWhereAColleagueHasPutTheSetup) {
  // The form is open on S when the setup is moved. Computing reads the change, and both the point
  // and the sights have to follow it without being opened again.
  Open(parts.As<ISurveyObject>());
  Turn('M');
  Turn('S');
  EXPECT_EQ(Shown(IDC_POINT), u"P1 S");
  ASSERT_TRUE(colleague.Work());
  Compute();
  EXPECT_EQ(Shown(IDC_POINT), u"P1 K1");
  Turn('M');
  EXPECT_EQ(Rows(IDC_SIGHTS, 1), "P1.S\nP1.K2\nP1.P\n");
}

TEST_F(Stationless, WhatWasMeasuredGoesOnFromThePointThatIsChosenInstead) {
  // The setup loses its point while two computations use it, the one in the form and a second one.
  // Naming N gives the same setup a new place, so its sights stay and both can be computed again.
  Known(u"N", 1001, 1000, 100);
  const Ref<ITacmoComputation> second = NewComputation(u"Tacmo_Tacheometry", {setup});  // a list holds it
  UseAsKnown(second, {k1, k2});
  EXPECT_EQ(second.As<ISurveyObject>()->Store(), S_OK);
  Open(parts.As<ISurveyObject>());
  Turn('M');
  Turn('S');
  ASSERT_TRUE(colleague.Work());
  Compute();
  // Without a station the second computation is incomplete. It becomes valid below, though the
  // form never shows it.
  EXPECT_EQ(StationDataset::Compute(second).state, voskSurveyComputationStateIncomplete);
  driver.Click(Box(IDC_POINT), {100, 8});
  driver.Type(u"N");
  driver.Key(ui::VK_TAB);
  EXPECT_EQ(Shown(IDC_POINT), u"P1 N");
  Turn('M');
  EXPECT_EQ(Rows(IDC_SIGHTS, 1), "P1.K1\nP1.K2\nP1.P\n");
  Compute();
  EXPECT_EQ(StationDataset::Compute(second).state, voskSurveyComputationStateValid);
  EXPECT_EQ(driver.StepsLeft(), 0u);
}

// Else what others have measured there would start at that one's point.
TEST_F(Stationless, AnotherSetupTakesItsPlace) {
  const Ref<ITacmoSetup> other = NewSetup(Known(u"N", 1001, 1000, 100), 1.5);
  Ref<IEnumSurveyObject> setups;
  // Both setups are named so that they can be chosen by typing. S1 is the one that loses its
  // point, S2 stands on N.
  for (const auto& [named, name] : {std::pair{setup, u"S1"}, {other, u"S2"}}) {
    EXPECT_EQ(named->put_Name(String(name).get()), S_OK);
    EXPECT_EQ(named.As<ISurveyObject>()->Store(), S_OK);
  }
  Open(parts.As<ISurveyObject>());
  Turn('S');
  ASSERT_TRUE(colleague.Work());
  Compute();
  Type(IDC_SETUP, u"S1");
  // Choosing S1 again only brings the message, as its point is gone. With S2 the computation
  // changes to the other setup.
  driver.Next([&] {
    EXPECT_TRUE(driver.Text().starts_with(u"Somebody else has deleted the point of this setup."));
    driver.Click(ui::IDOK);
  });
  Tab();
  Type(IDC_SETUP, u"S2");
  Turn('M');
  // The lost setup must not have been given N as its point. It only leaves the computation.
  EXPECT_FALSE(PointOf(setup.As<ISurveyObject>()));
  // It stands somewhere again.
  EXPECT_EQ(setup->put_SetupPoint(p.As<ISurveyPoint>()), S_OK);
  EXPECT_EQ(setup.As<ISurveyObject>()->Store(), S_OK);
  EXPECT_EQ(parts->RefreshData(), S_OK);
  EXPECT_EQ(parts->get_Setups(setups.Out()), S_OK);
  // S1 has a point again, but it was replaced, so reading the computation anew must find S2 alone.
  const auto its = ListOf(setups);
  ASSERT_EQ(its.size(), 1u);
  EXPECT_EQ(IdOf(its[0]), IdOf(other));
  EXPECT_EQ(driver.StepsLeft(), 0u);
}

TEST_F(Moved, AStationThatIsNamedInFullIsNoNewPoint) {
  // The name is typed with its prefix, as lists show it. It has to find K2 both times, when the
  // point is changed and when it is already there.
  Open(parts.As<ISurveyObject>());
  Turn('S');
  for (int i = 0; i < 2; ++i) {
    driver.Click(Box(IDC_POINT), {100, 8});
    driver.Key('A', {ui::VK_CONTROL});
    driver.Type(u"P1.K2");
    driver.Key(ui::VK_TAB);
    EXPECT_EQ(Shown(IDC_POINT), u"P1 K2");
  }
}

TEST_F(Pillarless, TheSetupIsNamedAgainWithAnotherPoint) {
  // P1 has lost its links, so its setup drops out of the list of stations. The setup also belongs
  // to a tacheometry, so it is still in use when it gets the new point.
  Ref<IEnumMeasurementData> sights;
  EXPECT_EQ(at1->put_Name(String(u"S1").get()), S_OK);
  EXPECT_EQ(at1.As<ISurveyObject>()->Store(), S_OK);
  EXPECT_EQ(NewComputation(u"Tacmo_Tacheometry", {at1}).As<ISurveyObject>()->Store(), S_OK);
  Open(parts.As<ISurveyObject>());
  Turn('S');
  ASSERT_TRUE(colleague.Work());
  Compute();
  EXPECT_EQ(Rows(IDC_STATIONS, 1), "P1.A\nP1.P2\nP1.B\n");
  // Three stations are left, so three Down keys lead to the empty row below them. Naming S1 there
  // must take up the old setup with its sights and not create a second one.
  for (int row = 0; row < 3; ++row) driver.Key(ui::VK_DOWN);
  driver.Type(u"N");
  Tab();
  driver.Type(u"S1");
  Tab();
  driver.Key(ui::VK_UP);
  EXPECT_TRUE(Rows(IDC_STATIONS, 2).ends_with("\nP1.N|S1\n")) << Rows(IDC_STATIONS, 2);
  EXPECT_EQ(parts->GetMeasurementsDataBySetup(at1.As<ISurveyObject>(), sights.Out()), S_OK);
  EXPECT_EQ(driver.StepsLeft(), 0u);
}

// As an import does.
TEST_F(Pillarless, TheSetupIsListedAgainWhenItGetsItsPointBack) {
  // The setup comes back with its point through an operation outside the form. It must return to
  // its place between A and P2, so the order of the traverse isn't lost, and not to the end.
  Open(parts.As<ISurveyObject>());
  Turn('S');
  ASSERT_TRUE(colleague.Work());
  Compute();
  EXPECT_EQ(Rows(IDC_STATIONS, 1), "P1.A\nP1.P2\nP1.B\n");
  host::HostEditor& steps = application->editor();
  EXPECT_EQ(steps.StartOperation(), S_OK);
  EXPECT_EQ(at1->put_SetupPoint(p1.As<ISurveyPoint>()), S_OK);
  EXPECT_EQ(at1.As<ISurveyObject>()->Store(), S_OK);
  EXPECT_EQ(steps.StopOperation(nullptr), S_OK);
  EXPECT_EQ(explorer->Refresh(), S_OK);
  driver.Idle();
  EXPECT_EQ(Rows(IDC_STATIONS, 1), "P1.A\nP1.P1\nP1.P2\nP1.B\n");
}

// It may have been imported for their setups.
TEST_F(Pillarless, AnImportLeavesWhatWaitsForASetup) {
  // An import shows in the form only through the refresh that follows it, and Idle() lets the form
  // take notice.
  const auto import = [&] {
    EXPECT_EQ(explorer->Refresh(), S_OK);
    driver.Idle();
  };
  Known(u"N", 1100, 1001, 100);
  Open(parts.As<ISurveyObject>());
  Turn('S');
  // A station that has a point and no setup yet exists only in the form. The refresh reads the
  // others again and must leave this row.
  for (int row = 0; row < 4; ++row) driver.Key(ui::VK_DOWN);
  driver.Type(u"N");
  Tab();
  driver.Key(ui::VK_UP);
  import();
  EXPECT_EQ(Rows(IDC_STATIONS, 1), "P1.A\nP1.P1\nP1.P2\nP1.B\nP1.N\n");

  NewInForm(CLSID_TacheometryClass);
  Turn('S');
  driver.Type(u"N");
  Tab();
  import();
  EXPECT_EQ(Shown(IDC_POINT), u"P1 N");
  // The same for the single station of a tacheometry, first with the point alone and then with its
  // setup.
  driver.Type(u"S1");
  Tab();
  import();
  EXPECT_EQ(Shown(IDC_POINT), u"P1 N");
  EXPECT_EQ(Shown(IDC_SETUP), u"S1");
}

TEST_F(Targetless, ASightIsStillShownAndGoesToAnotherPoint) {
  // When K2 is gone, its sight is still listed at the end with an empty name and its readings.
  // Typing a name there must give that sight the new target.
  const Ref<IKVPoint> other = Known(u"N", 1100, 1001, 100);
  Open(parts.As<ISurveyObject>());
  Turn('M');
  ASSERT_TRUE(colleague.Work());
  Compute();
  EXPECT_EQ(Rows(IDC_SIGHTS, 1), "P1.K1\nP1.P\n\n");
  const std::string before = Rows(IDC_SIGHTS, 3);
  driver.Click(Box(IDC_SIGHTS), {60, 26 + 2 * 17 + 8});
  driver.Type(u"N");
  driver.Key(ui::VK_RETURN);
  driver.Key(ui::VK_UP);
  // The empty row has nothing before its "||", so the last "||" in the text marks the place where
  // the name goes. Everything else in the list must be unchanged.
  EXPECT_EQ(Rows(IDC_SIGHTS, 3),
            before.substr(0, before.rfind("||")) + "P1.N" + before.substr(before.rfind("||")));
  voskSurveyPointUsageType usage{};
  EXPECT_EQ(parts->get_PointUsage(other.As<ISurveyObject>(), &usage), S_OK) << "it is computed with";
  // The computation itself has to know the new target, not only the list.
  EXPECT_TRUE(UsedSights(parts, setup.As<ISurveyObject>()).back().target);
  UseAsKnown(parts, {other});
  EXPECT_EQ(Compute(), voskSurveyComputationStateValid);
  EXPECT_EQ(driver.StepsLeft(), 0u);
}

TEST_F(Targetless, ASightThatIsSwitchedOffStaysSo) {
  Known(u"N", 1100, 1000, 100);
  // The sight to K2 is switched off before its target disappears. Typing a target for it must do
  // nothing until it is switched on again.
  EXPECT_EQ(parts->put_MeasurementActive(toK2.As<ISurveyObject>(), VARIANT_FALSE), S_OK);
  EXPECT_EQ(parts.As<ISurveyObject>()->Store(), S_OK);
  Open(parts.As<ISurveyObject>());
  Turn('M');
  ASSERT_TRUE(colleague.Work());
  Compute();
  const auto typeTarget = [&] {
    driver.Click(Box(IDC_SIGHTS), {60, 26 + 2 * 17 + 8});
    driver.Type(u"N");
    driver.Key(ui::VK_RETURN);
    driver.Key(ui::VK_UP);
    return Rows(IDC_SIGHTS, 1);
  };
  EXPECT_EQ(typeTarget(), "P1.K1\nP1.P\n\n");
  // The menu item turns the state over, so choosing it for a sight that is off switches the sight
  // on.
  driver.Next([&] { driver.ClickMenuItem(u"Disable Measurement"); });  // it has a mark, which goes
  driver.RightClick(Box(IDC_SIGHTS), {60, 26 + 2 * 17 + 8});
  EXPECT_EQ(typeTarget(), "P1.K1\nP1.P\nP1.N\n");
  EXPECT_EQ(driver.StepsLeft(), 0u);
}

TEST_F(Targetless, TheSetupOfALostSightCanBeDeleted) {
  // A sight without a target must not hinder deleting its setup, which takes its sights along.
  Open(parts.As<ISurveyObject>());
  Turn('S');
  ASSERT_TRUE(colleague.Work());
  Compute();
  driver.Next([&] { driver.ClickMenuItem(u"Delete Setup from Setup Point"); });
  driver.RightClick(Box(IDC_DETAILS), {60, 26});
  EXPECT_EQ(Steps(), u"Delete Setup|");
  EXPECT_EQ(driver.StepsLeft(), 0u);
}

TEST_F(Targetless, ASetupThatIsTakenOutCanBeDeleted) {
  // First N takes the place of the station, so the old setup no longer belongs to the computation.
  // Deleting it directly has to work then, even with a sight whose target is gone.
  NewSetup(Known(u"N", 1001, 1000, 100), 1.5);
  Open(parts.As<ISurveyObject>());
  Turn('S');
  ASSERT_TRUE(colleague.Work());
  Compute();
  driver.Click(Box(IDC_POINT), {100, 8});
  driver.Key('A', {ui::VK_CONTROL});
  driver.Type(u"N");
  Turn('M');
  EXPECT_EQ(setup.As<ISurveyObject>()->Delete(), S_OK);
}

TEST_F(Moved, TheFormFollowsAsSoonAsNothingIsRefusedThere) {
  // The refused "1,7" keeps the form as it is through the first computing, so that the user can
  // mend it. Escape drops the text, and the next computing lets the form follow to K1.
  Open(parts.As<ISurveyObject>());
  Turn('S');
  driver.Click(Box(IDC_DETAILS), {200, 26 + 2 * 17});
  driver.Type(u"1,7");
  ASSERT_TRUE(colleague.Work());
  Compute();
  driver.Key(ui::VK_ESCAPE);
  Compute();
  EXPECT_EQ(Shown(IDC_POINT), u"P1 K1");
}

TEST_F(Moved, AfterComputingAUserTypesOnWhereHeWas) {
  // Computing reads the form anew, but the cursor must stay behind the T, so the next key makes it
  // T1 and doesn't replace it.
  Open(parts.As<ISurveyObject>());
  Type(IDC_NAME, u"T");
  ASSERT_TRUE(colleague.Work());
  Compute();
  driver.Type(u"1");
  EXPECT_EQ(Shown(IDC_NAME), u"T1");
}

// Its end would stay.
TEST_F(Moved, WhatIsMarkedIsReplacedAlsoByALongerName) {
  Open(parts.As<ISurveyObject>());
  // The name of the point is marked when the page opens, and computing shows the new name K1. The
  // marking must cover the new text, else a part of it would stay behind K2.
  Turn('M');
  Turn('S');
  ASSERT_TRUE(colleague.Work());
  Compute();
  driver.Type(u"K2");
  EXPECT_EQ(Shown(IDC_POINT), u"P1 K2");
}

TEST_F(Moved, AfterComputingAUserCorrectsTheHeightAgain) {
  // The height is typed, stored by computing, and the list is read again because of the colleague.
  // The cursor must still be in the height cell so that 1.8 replaces 1.7.
  Open(parts.As<ISurveyObject>());
  Turn('S');
  driver.Click(Box(IDC_DETAILS), {200, 26 + 2 * 17});
  driver.Type(u"1.7");
  ASSERT_TRUE(colleague.Work());
  Compute();
  driver.Type(u"1.8");
  Tab();
  EXPECT_NE(Rows(IDC_DETAILS).find("1.800 m"), std::string::npos) << Rows(IDC_DETAILS);
}

// What a colleague stores anywhere must not take it away.
TEST_F(Beside, AStationWithoutASetupStaysWhenTheOthersAreComputed) {
  // Q is entered below the four stations and has no setup yet when the others are read again. Its
  // row and the cursor in the column of the setup must be kept, so that "SQ" is taken as its name.
  Open(parts.As<ISurveyObject>());
  Turn('S');
  for (int row = 0; row < 4; ++row) driver.Key(ui::VK_DOWN);
  driver.Type(u"Q");
  Tab();
  ASSERT_TRUE(colleague.Work());
  Compute();
  driver.Type(u"SQ");
  Tab();
  EXPECT_TRUE(Rows(IDC_STATIONS, 2).ends_with("\nP1.Q|SQ\n")) << Rows(IDC_STATIONS, 2);
}

// The value became the name of its target.
TEST_F(Beside, AfterComputingAUserTypesTheFirstValueOfANewSight) {
  Open(parts.As<ISurveyObject>());
  // Goes below the last sight and past the name and the mark to the direction. The new row holds
  // nothing but the proposed name SP1 when computing reads the list again.
  Turn('M');
  driver.Key(ui::VK_END, {ui::VK_CONTROL});
  driver.Key(ui::VK_DOWN);
  Tab();
  Tab();
  ASSERT_TRUE(colleague.Work());
  Compute();
  driver.Type(u"13");
  driver.Key(ui::VK_RETURN);
  // 13 must be the degrees of the direction, and the row must still have the proposed target.
  EXPECT_NE(Rows(IDC_SIGHTS).find("\nP1.SP1||13°"), std::string::npos) << Rows(IDC_SIGHTS);
}

// Adds a second setup and a second tacheometry to the first. 350 and 50.002 gon are 315° and
// 45°00'06.48'', as TypeTacheometry enters them. Members are built in the order in which they
// stand: the setup, its sights, then the computation.
struct TwoTacheometries : TacheometryCase {
  TwoTacheometries() { UseAsKnown(other, {k1, k2}); }
  const Ref<ITacmoSetup> again = NewSetup(s, 1.6);
  const Ref<ITacmoMeasurement> back = Measure(again, k1, {350}), fore = Measure(again, k2, {50.002});
  const Ref<ITacmoComputation> other = NewComputation(u"Tacmo_Tacheometry", {again});
};
using Rerun = StationToolTest<TwoTacheometries>;

// While a sight waits in the form, somebody else takes the name of its target.
TEST_F(Rerun, ARefusedSightTakesNoResultsAlong) {
  // The form shows the second tacheometry, with a new sight to Q waiting in the row below its two
  // sights.
  Open(other.As<ISurveyObject>());
  Turn('M');
  driver.Key(ui::VK_HOME, {ui::VK_CONTROL});
  driver.Key(ui::VK_DOWN);
  driver.Key(ui::VK_DOWN);
  driver.Type(u"Q");
  Tab();
  Tab();
  driver.Type(u"10");
  Tab();
  // Creates a point of the same name in a step of its own, so the waiting sight can no longer
  // create it and is refused when it is stored.
  ASSERT_EQ(sketch->StartOperation(), S_OK);
  NewPoint(u"Q");
  ASSERT_EQ(sketch->StopOperation(String(u"Meanwhile").get()), S_OK);

  // Both computations run in one operation. The refusal comes up during the second one and may
  // drop only the sight. The operation must still end well and keep the results of both.
  ASSERT_EQ(sketch->StartOperation(), S_OK);
  EXPECT_EQ(TacheometryCase::Compute(parts).state, voskSurveyComputationStateValid);
  driver.Answer(ui::IDOK);
  EXPECT_EQ(TacheometryCase::Compute(other).state, voskSurveyComputationStateValid);
  EXPECT_EQ(driver.StepsLeft(), 0u) << "the sight was refused";
  EXPECT_EQ(sketch->StopOperation(String(u"Compute All").get()), S_OK);
  driver.Idle();
  EXPECT_EQ(StateOf(parts), voskSurveyComputationStateValid);
  EXPECT_TRUE(CurrentOf(p));
  EXPECT_EQ(Steps(), u"Compute All|");
}

TEST_F(Rerun, OtherProgramsHearOfARefusedSight) {
  // A lambda, so that the page is asked for anew at each call.
  const auto sights = [&] { return tool.As<ITacmoToolMeasurementPage>(); };
  Ref<IPolarMeasurement> measurement;
  Open(other.As<ISurveyObject>());
  Turn('M');
  driver.Key(ui::VK_HOME, {ui::VK_CONTROL});
  driver.Key(ui::VK_DOWN);
  driver.Key(ui::VK_DOWN);
  ASSERT_EQ(sights()->GetActiveMeasurement(measurement.Out(), nullptr), S_OK);
  // The active row is the empty one below the sights, whose target is the proposed SP1. The
  // program fills in a direction and gives it back, after that name was taken.
  measurement->put_HzAngle(Variant(10.));
  ASSERT_EQ(sketch->StartOperation(), S_OK);
  NewPoint(u"SP1");  // the name that is proposed
  ASSERT_EQ(sketch->StopOperation(String(u"Meanwhile").get()), S_OK);
  driver.Answer(ui::IDOK);
  // The caller learns of the refusal by the returned value, and the user by the message that is
  // answered here.
  EXPECT_EQ(sights()->ModifyActiveMeasurement(measurement), E_FAIL);
  EXPECT_EQ(driver.StepsLeft(), 0u);
}

// The file takes one measurement of each role, and one setup of each height.
struct OneOfEach : StationDataset {
  // The indexes come last, as they are unique and must hold for what is already stored: two sights
  // in different roles and two setups of different heights. After that, each change that repeats a
  // role or a height is refused by the database.
  OneOfEach() {
    UseAsKnown(parts, {k});
    EXPECT_EQ(parts.As<ISurveyObject>()->Store(), S_OK);
    for (const auto& [table, field, type] :
         {std::tuple(u"SDB_1_CO2SM", u"PartRole", hostFieldInteger),
          std::tuple(u"SDB_1__TacmoSetup", u"InstrumentHeight", hostFieldDouble)}) {
      const auto edit = New<IHostIndexEdit>(CLSID_HostIndex);
      edit->put_Name(String(field).get());
      edit->put_IsUnique(VARIANT_TRUE);
      edit->putref_Fields(geodb::testing::FieldsOf({geodb::testing::NewField(field, type)}));
      EXPECT_EQ(survey_testing::TableOf(workspace, table)->AddIndex(edit.As<IHostIndex>()), S_OK);
    }
  }
  const Ref<IKVPoint> s = Known(u"S", 1000, 1000), k = Known(u"K", 1000, 1100), p = NewPoint(u"P");
  const Ref<ITacmoSetup> setup = NewSetup(s), other = NewSetup(k, 1.6);
  const Ref<ITacmoMeasurement> toK = Measure(setup, k, {350}), toP = Measure(setup, p, {150, 50, 100});
  const Ref<ITacmoComputation> parts = NewComputation(u"Tacmo_Tacheometry", {setup});
};
using Refused = StationToolTest<OneOfEach>;

TEST_F(Refused, AUseIsNotStoredWithTheNextChange) {
  // K is used as known and P isn't. Taking the mark off K would give both sights the same role,
  // which the index refuses.
  Open(parts.As<ISurveyObject>());
  Turn('M');
  driver.Key(ui::VK_HOME, {ui::VK_CONTROL});
  driver.Key(ui::VK_RIGHT);
  driver.Answer(ui::IDOK);
  driver.Key(ui::VK_SPACE);
  driver.Key(ui::VK_DOWN);
  EXPECT_EQ(driver.StepsLeft(), 0u);
  // Changing the name stores the computation again. If the refused use were still in the object,
  // it would be stored along or spoil this step, too.
  Turn('G');
  Type(IDC_NAME, u"T1");
  Tab();
  EXPECT_EQ(Steps(), u"Modify Computation|");
  voskSurveyPointUsageType usage{};
  EXPECT_EQ(parts->get_PointUsage(k.As<ISurveyObject>(), &usage), S_OK);
  EXPECT_EQ(usage, voskSurveyPointUsageFixed);
}

TEST_F(Refused, ANumberIsNotStoredWithTheNextChange) {
  // 1.6 is already the height of the other setup, so the index refuses it.
  Open(parts.As<ISurveyObject>());
  Turn('S');
  driver.Click(Box(IDC_DETAILS), {200, 26 + 2 * 17});
  driver.Type(u"1.6");
  driver.Answer(ui::IDOK);
  Tab();
  EXPECT_EQ(driver.StepsLeft(), 0u);
  driver.Key(ui::VK_ESCAPE);
  // Stores the same setup again with a comment only. That would fail if the refused height had
  // stayed in the object.
  EXPECT_EQ(setup.As<ITacmoObjectInfo>()->put_Comment(String(u"windy").get()), S_OK);
  EXPECT_EQ(setup.As<ISurveyObject>()->Store(), S_OK);
}

TEST_F(Rerun, ResidualsOfHeightsFollowTheSetting) {
  // Counts the columns by the bars in the first row, plus one. Turning to the sights in between
  // makes the page of residuals fill its list anew.
  const auto columns = [&] {
    Turn('M');
    Turn('D');
    const std::string rows = Rows(IDC_RESIDUALS);
    return std::count(rows.begin(), std::find(rows.begin(), rows.end(), '\n'), '|') + 1;
  };
  Open(parts.As<ISurveyObject>());
  ASSERT_EQ(Compute(), voskSurveyComputationStateValid);
  EXPECT_EQ(columns(), 4);
  Turn('G');
  // With positions only there are no residuals of heights, so the column for them goes.
  driver.Click(Box(IDC_POSITION_ONLY), {5, 5});
  EXPECT_EQ(columns(), 3);
}

// A page stores only what it has read from the computation in sight.
TEST_F(Typed, SettingsStayWithTheirComputation) {
  // The limit is stored in radians and compared in gons here.
  const auto limit = [&] {
    return Number(Active().As<ITacmoComputationLimits>(), &ITacmoComputationLimits::get_StdDevOrientatn) *
           common::kGonsPerRadian;
  };
  NewInForm(CLSID_TacheometryClass);
  Type(IDC_NAME, u"B");
  Tab();
  const Ref<ISurveyObject> b = Active();
  NewInForm(CLSID_TacheometryClass);
  Type(IDC_NAME, u"A");
  Tab();
  EXPECT_NEAR(limit(), 0.0085, 1e-9);
  Type(IDC_LIMIT_ORIENTATION, u"0");
  Tab();
  // Together with the 0 degrees before, this is 0°02'42'' = 162''. One gon has 3240'', so that
  // makes 162 / 3240 = 0.05 gon.
  TypeAngle({u"2", u"42"});
  Turn('M');
  EXPECT_NEAR(limit(), 0.05, 1e-9);
  EXPECT_EQ(Steps(), u"Modify Computation|");
  // Shows B after A was changed and leaves its page. If the fields still held the limit of A, this
  // would store it in B, so B is saved and read again.
  Open(b);
  Turn('M');
  ASSERT_EQ(application->editor().SaveEdits(), S_OK);
  ASSERT_EQ(editor->ClearResultSets(), S_OK);
  Open(b);
  EXPECT_NEAR(limit(), 0.0085, 1e-9);
  NewInForm(CLSID_TacheometryClass);
  EXPECT_NEAR(limit(), 0.05, 1e-9) << "what a user has set is proposed to him";
}

TEST_F(Typed, AccuraciesThatAUserHasSetStayWhenHisLanguageChanges) {
  // The numbers are written with a comma, as under a language that uses it. They must be read as
  // 0.004 and 2.125 although the decimal sign is another one now.
  const os::RegistryKey key(HKEY_CURRENT_USER,
                            u"Software\\Vosk\\Kelvar\\TacmoComputation\\AdjustmentSettings");
  common::RegWriteString(key, u"StdDevDist", u"0,004");
  common::RegWriteString(key, u"StdDevDistPpm", u"2,125");
  NewInForm(CLSID_AdjustmentClass);
  const auto settings = Active().As<IAdjustmentSettings>();
  EXPECT_EQ(Number(settings, &IAdjustmentSettings::get_StdDevDistance), 0.004);
  EXPECT_EQ(Number(settings, &IAdjustmentSettings::get_StdDevDistancePpm), 2.125);
}

// That one would take its form.
TEST_F(Typed, ASlipIsAskedAboutBeforeAnotherComputationOfThisNameIsShown) {
  // The first tacheometry named A is stored. In a new one a limit gets a letter in place of a
  // zero, and then the same name is typed.
  NewInForm(CLSID_TacheometryClass);
  Type(IDC_NAME, u"A");
  Tab();
  const Ref<ISurveyObject> other = Active();
  NewInForm(CLSID_TacheometryClass);
  for (int i = 0; i < 2; ++i) Tab();
  driver.Type(u"0.0o2");
  Type(IDC_NAME, u"A");
  // The two questions are answered with yes and then no. After the no the form has to stay with
  // the new computation and put the user back into the field with the slip.
  driver.Answer(ui::IDYES).Answer(ui::IDNO);
  Tab();
  EXPECT_EQ(driver.StepsLeft(), 0u);
  EXPECT_FALSE(com::SameObject(Active(), other));
  EXPECT_EQ(ui::GetWindowText(ui::GetFocus()), u"0.0o2");
}

// The other one was there first.
TEST_F(Typed, ANameMeansTheComputationOfTheOwnProject) {
  // Two swaps make the other project current for the first computation and the own one for the
  // second. So own ends as the computation of the own project, although both are called A.
  Ref<ISurvey> other = NewSurvey(u"Other");
  Ref<ISurveyObject> own;
  for (int project = 0; project < 2; ++project) {
    std::swap(survey, other);
    own = NewComputation(u"Tacmo_Tacheometry", {NewSetup(s)}).As<ISurveyObject>();
    EXPECT_EQ(own->put_Value(voskSurveyTacheometryName, Variant(u"A")), S_OK);
    EXPECT_EQ(own->Store(), S_OK);
  }
  NewInForm(CLSID_TacheometryClass);
  Type(IDC_NAME, u"A");
  // Confirms the question about showing the existing computation. That must be the own one.
  driver.Answer(ui::IDYES);
  Tab();
  EXPECT_TRUE(common::IsSameSurveyObject(Active(), own));
}

TEST_F(Typed, WhatIsTypedNextGoesToTheFieldInUse) {
  // After Return the cursor must still be in the limit. If it had gone back to the name or the
  // comment, the 1 would show up there.
  NewInForm(CLSID_TacheometryClass);
  Type(IDC_NAME, u"A");
  Type(IDC_COMMENT, u"windy");
  Type(IDC_LIMIT_ORIENTATION, u"0");
  driver.Key(ui::VK_RETURN);
  driver.Type(u"1");
  Turn('M');
  Turn('G');
  EXPECT_EQ(Shown(IDC_NAME), u"A");
  EXPECT_EQ(Shown(IDC_COMMENT), u"windy");
  NewInForm(CLSID_TacheometryClass);
  // When the form is given the focus from outside, typing begins with the name.
  EXPECT_EQ(tool.As<ISurveyExplorerDetailView>()->SetFocusFromContext(nullptr), S_OK);
  driver.Type(u"B");
  EXPECT_EQ(Shown(IDC_NAME), u"B");
}

TEST_F(Typed, AfterComputingTheSightsAreTypedOn) {
  // Computing must not close the list to changes: a new distance can be typed and stored
  // afterwards as its own step.
  TypeTacheometry();
  ASSERT_EQ(Compute(), voskSurveyComputationStateValid);
  Go(2, 4);
  driver.Type(u"60");
  Tab();
  driver.Key(ui::VK_UP);
  EXPECT_EQ(Steps(), u"Modify Measurement|");
  EXPECT_NE(Rows(IDC_SIGHTS).find("60.000 m"), std::string::npos);
}

TEST_F(Typed, ANetworkIsComputedWithWhatWaitsInARow) {
  // The distance 60 waits in its row when everything is computed. It has to be stored first, so P
  // lies 60 m south of S at 1000 - 60 = 940, and not at the 950 of the first computing.
  TypeTacheometry();
  ASSERT_EQ(Compute(), voskSurveyComputationStateValid);
  Go(2, 4);
  driver.Type(u"60");
  Tab();
  const auto command = New<IHostCommand>(CLSID_ComputeAllCmd);
  ASSERT_EQ(command->OnCreate(application->Unknown()), S_OK);
  EXPECT_EQ(command->OnClick(), S_OK);
  driver.Idle();
  EXPECT_EQ(State(), voskSurveyObjectDataValid);
  ui::SetFocus(Box(IDC_SIGHTS));  // from the log
  Turn('P');
  EXPECT_EQ(Rows(IDC_POINTS, 3), "P1.P|1000.000 m|940.000 m\n");
}

TEST_F(Typed, WithoutKnownPointsAStationLosesItsPlaceOnce) {
  // The station is computed once from two known points. Then both lose that use, so it can't be
  // computed any more and its coordinate goes.
  const Ref<IKVPoint> station = NewPoint(u"F");
  const Ref<ITacmoSetup> setup = NewSetup(station, 1.6);
  Measure(setup, k1, {0, 100, 100, 1.6});
  Measure(setup, k2, {100, 100, 100, 1.6});
  const auto parts = NewComputation(u"Tacmo_FreeStation", {setup});
  UseAsKnown(parts, {k1, k2});
  EXPECT_EQ(StationDataset::Compute(parts).state, voskSurveyComputationStateValid);
  for (const auto& known : {k1, k2})
    EXPECT_EQ(parts->put_PointUsage(known.As<ISurveyObject>(), voskSurveyPointUsageNew), S_OK);
  EXPECT_EQ(parts.As<ISurveyObject>()->Store(), S_OK);
  const auto command = New<IHostCommand>(CLSID_ComputeAllCmd);
  ASSERT_EQ(command->OnCreate(application->Unknown()), S_OK);
  // The second run finds nothing left to remove and must not add another step, since a single Undo
  // has to bring the coordinate back.
  for (int i = 0; i < 2; ++i) {
    EXPECT_EQ(command->OnClick(), S_OK);
    driver.Idle();
    EXPECT_FALSE(CurrentOf(station));
  }
  Undo();
  EXPECT_TRUE(CurrentOf(station)) << "one step";
}

TEST_F(Typed, EscapeTakesBackTheCellAndThenTheRow) {
  // The first Escape drops the 9 in the open cell and keeps the waiting 60. The second drops the
  // row, and as the sights are then as computed, the results count as valid again.
  TypeTacheometry();
  ASSERT_EQ(Compute(), voskSurveyComputationStateValid);
  Go(2, 4);
  driver.Type(u"60");
  Tab();
  driver.Type(u"9");
  driver.Key(ui::VK_ESCAPE);
  EXPECT_NE(Rows(IDC_SIGHTS).find("|60.000 m|1.430 m|"), std::string::npos);
  EXPECT_EQ(State(), voskSurveyObjectDataOutOfDate);
  driver.Key(ui::VK_ESCAPE);
  EXPECT_EQ(Rows(IDC_SIGHTS, 6), kSights);
  EXPECT_EQ(State(), voskSurveyObjectDataValid);
  Turn('G');
  const std::u16string limit = Shown(IDC_LIMIT_ORIENTATION);
  // In a field outside the list, one Escape is enough for the same.
  Type(IDC_LIMIT_ORIENTATION, u"7");
  EXPECT_EQ(State(), voskSurveyObjectDataOutOfDate);
  driver.Key(ui::VK_ESCAPE);
  EXPECT_EQ(Shown(IDC_LIMIT_ORIENTATION), limit);
  EXPECT_EQ(State(), voskSurveyObjectDataValid);
  EXPECT_EQ(Steps(), u"Compute Selection|");
}

// The cell that had the focus is closed meanwhile: what was typed belongs to the unit it was typed in.
TEST_F(Typed, AfterAnotherUnitTheSightsAreTypedOn) {
  // The 60 was typed in metres. The change of unit closes the cell, so it must be taken as 60 m
  // and shown as 60 / 0.3048 = 196.850 ft, not as 60 ft.
  TypeTacheometry();
  Go(2, 4);
  driver.Type(u"60");
  ChooseUnit(voskSurveyUOMLength, ui::VK_DOWN);
  EXPECT_NE(Rows(IDC_SIGHTS).find("196.850 ft"), std::string::npos) << Rows(IDC_SIGHTS);
  // The row must be open for typing again, here with a new name for its target.
  driver.Key(ui::VK_HOME);
  driver.Type(u"P2");
  Tab();
  EXPECT_TRUE(Rows(IDC_SIGHTS, 1).ends_with("P1.P2\n"));
}

TEST_F(Typed, WhatIsTypedAndTakenBackLeavesTheResults) {
  // A key makes the results look out of date at once, and taking it back must undo that. Leaving
  // the page then compares the text with what is stored and finds no reason for a step.
  TypeTacheometry();
  ASSERT_EQ(Compute(), voskSurveyComputationStateValid);
  const std::u16string orientation = Shown(IDC_ORIENTATION);
  Turn('G');
  for (const int field : {IDC_NAME, IDC_COMMENT, IDC_LIMIT_ORIENTATION}) {
    driver.Click(Box(field), {30, 8});
    driver.Key(ui::VK_END);
    driver.Type(u"7");
    EXPECT_EQ(State(), voskSurveyObjectDataOutOfDate);
    driver.Key(ui::VK_BACK);
    Turn('M');
    EXPECT_EQ(State(), voskSurveyObjectDataValid) << field;
    Turn('G');
  }
  Turn('M');
  EXPECT_EQ(Shown(IDC_ORIENTATION), orientation);
  EXPECT_EQ(Steps(), u"Compute Selection|");
}

// Who types blindly would measure to the point that stood there before.
TEST_F(Typed, ARefusedTargetKeepsTheUserInItsCell) {
  // The station can't be its own target, so S is refused. The cursor stays in the cell with the
  // text, which is deleted and replaced by K1.
  TypeTacheometry();
  driver.Key(ui::VK_DOWN);
  driver.Answer(ui::IDOK);  // the station itself
  driver.Type(u"S");
  Tab();
  EXPECT_EQ(driver.StepsLeft(), 0u);
  driver.Key(ui::VK_BACK);
  driver.Type(u"K1");
  Tab();
  EXPECT_EQ(Rows(IDC_SIGHTS, 1), "P1.K1\nP1.K2\nP1.P\nP1.K1\n");
}

// Lists put "P1." before the names of this survey.
TEST_F(Typed, ANewTargetIsCalledAsItIsTyped) {
  // A point named 1 exists, and none named 2. So "P1.2" matches no point of the list and becomes
  // the name of a new one, shown with the prefix in front as "P1.P1.2".
  Known(u"1", 3000, 3000);
  TypeTacheometry();
  driver.Key(ui::VK_DOWN);
  // One character more than the name can take. The message tells the limit, and the text stays in
  // the cell to be replaced.
  driver.Type(std::u16string(33, u'x'));
  driver.Next([&] {
    EXPECT_EQ(driver.Text(), u"The text is too long: 'Name' takes 32 characters.");
    driver.Click(ui::IDOK);
  });
  Tab();
  EXPECT_EQ(driver.StepsLeft(), 0u);
  driver.Key('A', {ui::VK_CONTROL});
  driver.Type(u"P1.2");
  Tab();
  EXPECT_EQ(Rows(IDC_SIGHTS, 1), "P1.K1\nP1.K2\nP1.P\nP1.P1.2\n");
}

TEST_F(Typed, ATargetOfAnotherProjectIsNamedAsListsShowIt) {
  // C1 exists only in the second project, whose points have the prefix P2 in lists. Typing "P2.C1"
  // must find it there and create no point in the own project.
  const Ref<ISurvey> control = NewSurvey(u"Control");
  const Ref<IKVPoint> point = NewPoint(u"C1", control);
  EXPECT_EQ(point->AddCoordinate(NewCoordinate(1000, 1200, {}, control)), S_OK);
  Store(point);
  TypeTacheometry();
  driver.Key(ui::VK_DOWN);
  driver.Type(u"P2.C1");
  Tab();
  EXPECT_EQ(Rows(IDC_SIGHTS, 1), "P1.K1\nP1.K2\nP1.P\nP2.C1\n");
}

TEST_F(Typed, WithoutAPrefixATargetIsNamedAsListsShowIt) {
  // With an empty prefix the lists show only the dot before a name. So ".1" means the point 1 and
  // is no new name.
  Known(u"1", 3000, 3000);
  EXPECT_EQ(common::PutPointPrefix(survey, u""), S_OK);
  TypeTacheometry();
  driver.Key(ui::VK_DOWN);
  driver.Type(u".1");
  Tab();
  EXPECT_EQ(Rows(IDC_SIGHTS, 1), ".K1\n.K2\n.P\n.1\n");
}

TEST_F(Typed, ANegativeDistanceIsRefused) {
  // The refusal keeps the cursor in the distance cell. The text is marked and replaced there, and
  // the new value is taken.
  TypeTacheometry();
  Go(2, 4);
  driver.Answer(ui::IDOK);
  driver.Type(u"-5");
  Tab();
  EXPECT_EQ(driver.StepsLeft(), 0u);
  driver.Key('A', {ui::VK_CONTROL});
  driver.Type(u"5");
  Tab();
  EXPECT_TRUE(Rows(IDC_SIGHTS, 5).ends_with("|5.000 m\n"));
}

TEST_F(Typed, ASightIsSwitchedOffWithKeys) {
  // Shift+F10 opens the menu of the row without the mouse, and the queued D chooses the item. K1
  // is switched off, so only K2 has a residual.
  TypeTacheometry();
  Go(0, 0);
  driver.Next([&] { driver.Key('D'); });
  driver.Key(ui::VK_F10, {ui::VK_SHIFT});
  EXPECT_EQ(Steps(), u"Change Measurement State|");
  ASSERT_EQ(Compute(), voskSurveyComputationStateValid);
  Turn('D');
  EXPECT_EQ(Rows(IDC_RESIDUALS, 1), "P1.K2\n");
}

TEST_F(Typed, OnlyTheSightInHandIsDeletedWithKeys) {
  // The first round deletes the sight to P. In the second the cursor is below the remaining two,
  // so the same keys must not delete K2 or K1. The Escape closes the menu if L has chosen nothing.
  TypeTacheometry();
  Go(2, 0);
  for (int i = 0; i < 2; ++i) {
    driver.Next([&] {
      driver.Key('L');
      driver.Key(ui::VK_ESCAPE);
    });
    driver.Key(ui::VK_F10, {ui::VK_SHIFT});
    EXPECT_EQ(Rows(IDC_SIGHTS, 1), "P1.K1\nP1.K2\n");
  }
}

// Thirty more sights at steps of 10 gon make the list longer than its window. They are measured
// after the computation was made, so they have to be added to it and stored.
struct ManySights : TacheometryCase {
  ManySights() {
    for (int i = 0; i < 30; ++i)
      Measure(setup, NewPoint((u"T" + std::u16string(os::Digits(i))).c_str()), {10.0 * i, 20, 100, 1.5});
    EXPECT_EQ(parts->AddAllMeasurementsFromSetup(setup.As<ISurveyObject>()), S_OK);
    EXPECT_EQ(parts.As<ISurveyObject>()->Store(), S_OK);
  }
};
using LongList = StationToolTest<ManySights>;

TEST_F(LongList, StaysWhereSightsAreTakenOut) {
  // Returns the row at the top of the visible part.
  const auto first = [this] {
    int32_t row = -1, column = -1;
    ui::GetDlgControl<IUltraGrid>(ui::GetParent(Box(IDC_SIGHTS)), IDC_SIGHTS)->GetTopLeftCell(&row, &column);
    return row;
  };
  Open(parts.As<ISurveyObject>());
  Turn('M');
  driver.Click(Box(IDC_SIGHTS), {60, 26});
  // Goes down far enough for the list to scroll, so that jumping back to the top would be noticed.
  for (int i = 0; i < 20; ++i) driver.Key(ui::VK_DOWN);
  const int32_t before = first();
  ASSERT_GT(before, 0);
  // Each command changes the list below the same top row, and so does the Undo. The list must be
  // filled anew without moving.
  for (const char16_t* command : {u"Remove Measurement", u"Delete Measurement", u"Add all Measurements"}) {
    driver.Next([&] { driver.ClickMenuItem(command); });
    driver.RightClick(Box(IDC_SIGHTS), {60, 26 + 17});
    EXPECT_EQ(first(), before) << os::ToUtf8(command);
  }
  Undo();
  EXPECT_EQ(first(), before);
}

struct MovedWhileBusy : geodb::testing::BusyDatabase, Moved {};

TEST_F(MovedWhileBusy, AStationThatCantBeFoundByItsFullNameIsNoNewPoint) {
  const int32_t points = Count(u"Point");
  // Lets the database fail at a later and later access, until a round gets through. failAfter is
  // counted down, and what is left of it is 0 if the failure has come. So the last round is the
  // one that found the point, and the check after the loop sees its result.
  for (int step = 1, left = 0; left == 0; step += 12) {
    Open(parts.As<ISurveyObject>());
    Turn('S');
    driver.Click(Box(IDC_POINT), {100, 8});
    driver.Key('A', {ui::VK_CONTROL});
    driver.Type(u"P1.K2");
    driver.Answer(ui::IDOK);  // unless it has been found
    failAfter = step;
    Tab();
    left = std::exchange(failAfter, 0);
    // In no round may the name "P1.K2" become a new point just because the search has failed.
    ASSERT_EQ(Count(u"Point"), points) << step;
  }
  EXPECT_EQ(Shown(IDC_POINT), u"P1 K2");
}

// Nothing of it is held: it is read when the form shows it.
struct BusyTacheometry : geodb::testing::BusyDatabase, StationToolTest<StationDataset> {
  const Ref<IKVPoint> target = NewPoint(u"P");

  // Computes and stores everything and returns the tacheometry. P gets exactly one coordinate
  // here, which the tests count later.
  Ref<ISurveyObject> Stored() {
    const auto setup = NewSetup(Known(u"S", 1000, 1000, 100), 1.6);
    const auto known = Known(u"K", 1000, 1100);
    Measure(setup, known, {0});
    Measure(setup, target, {100, 50, 100, 1.6});
    const auto parts = NewComputation(u"Tacmo_Tacheometry", {setup});
    UseAsKnown(parts, {known});
    EXPECT_EQ(StationDataset::Compute(parts).state, voskSurveyComputationStateValid);
    return parts.As<ISurveyObject>();
  }
  // Fetches the computation by its id, so that a test begins with an object whose parts haven't
  // been asked for yet.
  Ref<ITacmoComputation> Read(int32_t id) {
    Ref<ISurveyObject> object;
    EXPECT_EQ(Class<ISurveyClass>(u"Tacmo_Tacheometry")->GetSurveyObject(id, object.Out()), S_OK);
    return object.As<ITacmoComputation>();
  }
};

TEST_F(BusyTacheometry, NeverSeemsToHaveFewerSights) {
  const int32_t id = common::GetSurveyObjectIDs(Stored()).id;
  // As in the loop over a failing search: the failure moves on by 5 accesses per round until
  // reading succeeds. In each round the setup and both sights must be found afterwards, so a
  // failed reading must not pass for a shorter list.
  for (int step = 1, left = 0; left == 0; step += 5) {
    const auto parts = Read(id);
    failAfter = step;
    parts->RefreshData();
    left = std::exchange(failAfter, 0);
    const auto setups = SetupsOf(parts);
    ASSERT_EQ(setups.size(), 1u) << step;
    Ref<IEnumMeasurementData> sights;
    ASSERT_EQ(parts->GetMeasurementsDataBySetup(setups[0], sights.Out()), S_OK);
    for (int i = 0; i < 2; ++i) {
      Ref<ISimpleMeasurement> sight;
      Ref<ISurveyPoint> to;
      ASSERT_EQ(sights->NextMeasData(sight.Out(), to.Out(), nullptr), S_OK) << step;
    }
  }
}

TEST_F(BusyTacheometry, KeepsItsPointsWhenItCantBeReadToCompute) {
  const int32_t id = common::GetSurveyObjectIDs(Stored()).id;
  const auto parts = Read(id);
  // The first round computes with an object that has only been fetched, the second after its state
  // and parts were used. Each time the error must be one of the database, and the coordinate and
  // the stored state must stay.
  for (const char* known : {"nothing", "its parts"}) {
    voskSurveyComputationStateFlag state{};
    busy = true;
    const HRESULT computed = parts.As<IComputation>()->Compute(nullptr, &state);
    busy = false;
    EXPECT_TRUE(common::IsOfDatabase(computed)) << known << ' ' << computed;
    EXPECT_EQ(CoordinatesOf(target).size(), 1u) << known;
    EXPECT_EQ(StateOf(parts), voskSurveyComputationStateValid) << known;
  }
}

// The step can't end then, and all that the attempt has changed is taken back.
TEST_F(BusyTacheometry, KeepsItsPointsWhenTheyCantBeStored) {
  Open(Stored());
  // Fails at every 40th access until a whole computing gets through.
  for (int step = 1, left = 0; left == 0; step += 40) {
    voskSurveyComputationStateFlag state{};
    ASSERT_EQ(sketch->StartOperation(), S_OK);
    failAfter = step;
    Active().As<IComputation>()->Compute(nullptr, &state);
    left = std::exchange(failAfter, 0);
    // The operation may end well only if no failure came, that is, if some of failAfter is left.
    // Otherwise the attempt is taken back, so P has its one coordinate in either case.
    EXPECT_EQ(FAILED(sketch->StopOperation(String(u"Compute").get())), left == 0) << step;
    driver.Idle();
    EXPECT_EQ(CoordinatesOf(target).size(), 1u) << step;
  }
}

TEST_F(BusyTacheometry, WhoseSetupCantBeReadKeepsIt) {
  Open(Stored());
  // The page of the setup is filled while the database is busy and stays empty. Leaving it must
  // not store this emptiness as the user's choice.
  busy = true;
  Turn('S');
  busy = false;
  EXPECT_EQ(Rows(IDC_DETAILS).find("1.6"), std::string::npos) << "it couldn't be read";
  const std::u16string before = Steps();
  Turn('G');
  EXPECT_EQ(Steps(), before);
  EXPECT_EQ(SetupsOf(Active().As<ITacmoComputation>()).size(), 1u);
}

TEST_F(BusyTacheometry, ATargetThatCouldntBeTypedIsNotTheProposedOne) {
  // The database is busy when the cell with the proposed name is opened. What is typed then must
  // be refused with a message, and not stored as a sight to SP1.
  Open(Stored());
  Turn('M');
  driver.Click(Box(IDC_SIGHTS), {40, 26 + 17});
  driver.Key(ui::VK_DOWN);
  ASSERT_EQ(Rows(IDC_SIGHTS, 1), "P1.K\nP1.P\nP1.SP1\n");
  busy = true;
  driver.Key(ui::VK_F2);
  busy = false;
  driver.Type(u"R");
  driver.Answer(ui::IDOK);
  Tab();
  EXPECT_EQ(driver.StepsLeft(), 0u);
  // Escape closes the failed cell, and the same name is then accepted in its place.
  driver.Key(ui::VK_ESCAPE);
  driver.Type(u"R");
  Tab();
  EXPECT_EQ(Rows(IDC_SIGHTS, 1), "P1.K\nP1.P\nP1.R\n");
}

TEST_F(BusyTacheometry, NothingIsTypedWhereValuesHaveNoColumns) {
  // The columns can't be read, so the list stays empty and offers no row to type into. Turning the
  // page away and back reads them again.
  Open(Stored());
  busy = true;
  Turn('M');
  busy = false;
  EXPECT_EQ(Rows(IDC_SIGHTS), "");
  Turn('G');
  Turn('M');
  EXPECT_NE(Rows(IDC_SIGHTS).find("50.000 m"), std::string::npos) << Rows(IDC_SIGHTS);
}

struct BusyTraverse : geodb::testing::BusyDatabase, StationToolTest<TraverseCase> {};

TEST_F(BusyTraverse, KeepsItsStationsWhenAnotherOneIsAdded) {
  const std::string all = "P1.A\nP1.P1\nP1.P2\nP1.B\nP1.X\nP1.SP1\n";
  // Types X into the row below the last station and leaves it, which stores the station if the
  // list is in order.
  const auto add = [&] {
    driver.Key(ui::VK_END, {ui::VK_CONTROL});
    driver.Key(ui::VK_DOWN);
    driver.Type(u"X");
    Tab();
    driver.Key(ui::VK_DOWN);
  };
  NewSetup(NewPoint(u"X"));
  Open(parts.As<ISurveyObject>());
  // Only showing the page meets the busy database here; the stations themselves were read before.
  // X has a setup already, so it becomes the fifth station, and the four others must stay.
  busy = true;
  Turn('S');
  busy = false;
  add();
  EXPECT_EQ(Rows(IDC_STATIONS, 1), all);
  EXPECT_EQ(SetupsOf(parts).size(), 5u);

  Turn('G');
  EXPECT_EQ(editor->ClearResultSets(), S_OK);
  Open(parts.As<ISurveyObject>());
  // This time the stations are read again while the database is busy, so the list is empty. Typing
  // X must do nothing, as storing would make it the only station. Once the page is shown anew, all
  // five are back.
  busy = true;
  parts->RefreshData();
  Turn('S');
  busy = false;
  add();
  EXPECT_EQ(Rows(IDC_STATIONS), "") << "nothing to add to";
  EXPECT_EQ(SetupsOf(parts).size(), 5u);
  Turn('G');
  Turn('S');
  EXPECT_EQ(Rows(IDC_STATIONS, 1), all);
}

}  // namespace
}  // namespace stationcraft

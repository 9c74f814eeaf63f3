/*
 * Checks the forms for traverses and adjustments by typing and clicking in a running editor, then
 * reading the grids, the stored objects and the undo steps. The fixtures store points, setups and
 * sights first; a test opens a computation or types a new one, turns to a page by its letter and
 * acts there. A grid keeps what is typed until its cell or row is left, so many tests end an entry
 * with Tab, Enter or an arrow key before they look. Answers to message boxes are queued before the
 * key that brings them up.
 */
#include "stationcraft/testing/station_tool_test.h"
#include "stationcraft/tool/station_list.h"
#include "stationcraft/tool/station_session.h"
#include "ui/controls/controls.h"

namespace stationcraft {
namespace {

// The first complete station is fixed even when its place isn't known, the last complete one only
// when it is, and those between are new. In the third case the missing entry doesn't count, so the
// known station at index 2 is the end and gets kFixed, while the known one at index 1 stays kNew.
// Entries that aren't complete have no usage.
TEST(StationList, OnlyTheEndsOfATraverseAreKnown) {
  constexpr auto kFixed = voskSurveyPointUsageFixed, kNew = voskSurveyPointUsageNew;
  const StationEntry missing, open{.complete = true}, known{.complete = true, .known = true};
  const std::pair<std::vector<StationEntry>, std::vector<std::optional<voskSurveyPointUsageType>>> cases[] = {
      {{}, {}},
      {{open}, {kFixed}},
      {{open, known, known, missing}, {kFixed, kNew, kFixed, std::nullopt}},
      {{missing, open, known, open}, {std::nullopt, kFixed, kNew, kNew}},
  };
  for (const auto& [stations, expected] : cases) {
    for (int i = 0; i < std::ssize(stations); ++i)
      EXPECT_EQ(UsageInTraverse(stations, i), expected[i]) << stations.size() << " stations, " << i;
  }
}

void Name(const Ref<ITacmoSetup>& setup, const char16_t* name) {
  const Ref<ISurveyObject> object = setup.As<ISurveyObject>();
  EXPECT_EQ(object->put_Value(voskSurveyTacmoSetupName, Variant(name)), S_OK);
  EXPECT_EQ(object->Store(), S_OK);
}

// And a point with two more setups.
struct LongTraverse : TraverseCase {
  // The point x is declared below, but members are initialized before this body runs, so it can be
  // used here. It gets SX first and SY second; tests rely on SX being the one that comes up when
  // only X is typed.
  LongTraverse() {
    Name(atA, u"SA");
    Name(at1, u"S1");
    Name(at2, u"S2");
    Name(atB, u"SB");
    Name(NewSetup(x), u"SX");
    Name(NewSetup(x), u"SY");
  }
  const Ref<IKVPoint> x = NewPoint(u"X");
};

struct TypedTraverse : StationToolTest<LongTraverse> {
  // The setups that the computation has, in its order.
  std::u16string Setups() {
    // This reads the stored computation, not the grid, so a row that hasn't been left yet is
    // missing here. Without a sequence the count stays 0 and the result is empty.
    std::u16string names;
    Ref<IMultiSetupContainer> sequence;
    int32_t count = 0;
    Active().As<IMultiSetupTacmoComputation>()->get_SetupSequence(sequence.Out());
    if (sequence) sequence->get_Count(&count);
    for (int32_t i = 0; i < count; ++i) {
      Ref<ISurveyPoint> point;
      Ref<ICompositeMeasurement> setup;
      sequence->get_SetupData(i, point.Out(), setup.Out());
      names += TextIn(setup, voskSurveyTacmoSetupName) + u" ";
    }
    return names;
  }
  // Leaves the computation T1 with the four stations stored, the limits ignored and the cursor in
  // the last row of the list. Tests go on from there: one more Down leads to a fifth, empty row.
  void TypeTraverse() {
    NewInForm(CLSID_TraverseClass);
    Type(IDC_NAME, u"T1");
    driver.Click(Box(IDC_IGNORE_LIMITS), {5, 5});
    Turn('S');
    for (const char16_t* station : {u"A", u"P1", u"P2", u"B"}) {
      // The first station goes into the row where the cursor already is; each later one needs a
      // row further down. Tab ends the name, and the setup of that point is filled in beside it.
      if (std::u16string_view(station) != u"A") driver.Key(ui::VK_DOWN);
      driver.Type(station);
      Tab();
    }
    Tab();
    driver.Key(ui::VK_SPACE);
    // Up and Down leave the last row and come back to it, because the list is stored when a row is
    // left.
    driver.Key(ui::VK_UP);
    driver.Key(ui::VK_DOWN);
  }
  std::u16string Use(const Ref<IKVPoint>& point) {
    voskSurveyPointUsageType usage{};
    // A point that doesn't belong to the computation makes the call fail; that is an answer here
    // and not an error of the test.
    if (FAILED(Active().As<ITacmoComputation>()->get_PointUsage(point.As<ISurveyObject>(), &usage)))
      return u"not used";
    return usage == voskSurveyPointUsageFixed ? u"known" : u"new";
  }
};

// The grid keeps the field in which a name was typed.
TEST_F(TypedTraverse, ClosedMapsLeaveTheirDataToOthers) {
  // Release returns the count that remains, so a pair of AddRef and Release reads the number of
  // references without changing it. The local reference is part of both counts, so it cancels out
  // in the comparison.
  const auto holders = [&] {
    const auto points = Class<ISurveyClass>(u"Point");
    points->AddRef();
    return points->Release();
  };
  const uint32_t before = holders();
  TypeTraverse();
  EXPECT_EQ(application->editor().StopEditing(VARIANT_FALSE), S_OK);
  EXPECT_EQ(application->document().New(), S_OK);
  // Work that was put off until the editor is idle may still hold references, so it has to run
  // before they are counted.
  driver.Idle();
  EXPECT_EQ(holders(), before);
}

TEST_F(TypedTraverse, TheMethodKeepsTheFocusWhenItIsTakenBack) {
  Open(parts.As<ISurveyObject>());
  Turn('M');
  driver.Click(Box(IDC_METHOD), {20, 8});
  driver.Key(ui::VK_DOWN);
  driver.Key(ui::VK_RETURN);
  EXPECT_NE(Shown(IDC_METHOD), u"Compass");
  // Enter has already closed the list with another method, so Escape has to bring back the old one
  // without moving the focus out of the field.
  driver.Key(ui::VK_ESCAPE);
  EXPECT_EQ(Shown(IDC_METHOD), u"Compass");
  EXPECT_EQ(ui::GetFocus(), Box(IDC_METHOD));
}

TEST_F(TypedTraverse, UndoTakesBackOnlyTheLastChoice) {
  TypeTraverse();
  Turn('M');
  const std::u16string method = Shown(IDC_METHOD), steps = Steps();
  driver.Click(Box(IDC_METHOD), {20, 8});
  driver.Key(ui::VK_DOWN);
  driver.Key(ui::VK_RETURN);
  EXPECT_NE(Shown(IDC_METHOD), method);
  Undo();
  EXPECT_EQ(Shown(IDC_METHOD), method);
  Turn('G');
  driver.Click(Box(IDC_COMPUTE_TACHEOMETRY), {5, 5});
  EXPECT_TRUE(ui::IsChecked(Box(IDC_COMPUTE_TACHEOMETRY)));
  Undo();
  EXPECT_FALSE(ui::IsChecked(Box(IDC_COMPUTE_TACHEOMETRY)));
  // The steps of typing the traverse have to be there still, in front of whatever the undone
  // choices left.
  EXPECT_TRUE(Steps().starts_with(steps));

  NewInForm(CLSID_AdjustmentClass);
  Type(IDC_NAME, u"N1");
  Turn('P');
  driver.Click(Box(IDC_WEIGHTED), {5, 5});
  EXPECT_TRUE(ui::IsChecked(Box(IDC_WEIGHTED)));
  Undo();
  EXPECT_FALSE(ui::IsChecked(Box(IDC_WEIGHTED)));
  // Only the tick is taken back. The name was typed before it and has to stay stored.
  EXPECT_EQ(TextIn(Active(), voskSurveyAdjustmentName), u"N1");
}

TEST_F(TypedTraverse, EachLimitIsUndoneByItself) {
  Open(parts.As<ISurveyObject>());
  Type(IDC_LIMIT_LATERAL, u"0.01");
  // Tab ends the first limit and leads to the second, so the next text goes there without a click.
  // The two entries have to be two steps, or one Undo would take back both.
  Tab();
  const std::u16string before = Shown(IDC_LIMIT_LENGTHWISE);
  driver.Type(u"0.02");
  Tab();
  Undo();
  EXPECT_EQ(Shown(IDC_LIMIT_LATERAL), u"0.010");
  EXPECT_EQ(Shown(IDC_LIMIT_LENGTHWISE), before);
}

TEST_F(TypedTraverse, AMethodStaysWhenTheNextSightIsTakenBack) {
  Open(parts.As<ISurveyObject>());
  Turn('M');
  const std::string sights = Rows(IDC_SIGHTS);
  ui::SetFocus(Box(IDC_METHOD));
  // The arrow changes the method without opening its list, so no Enter confirms it. The choice
  // must nevertheless be stored before the sight is typed, or the Undo below would take it along.
  driver.Key(ui::VK_DOWN);
  const std::u16string method = Shown(IDC_METHOD);
  EXPECT_NE(method, u"Compass");
  // In these grids y = 26 hits the first row, and each further row lies 17 pixels lower. So 26 +
  // 17 is the second row and 26 + 2 * 17 the third.
  driver.Click(Box(IDC_SIGHTS), {60, 26 + 17});
  for (int i = 0; i < 4; ++i) driver.Key(ui::VK_RIGHT);
  driver.Type(u"7");
  // Leaving the row stores the typed value, which makes it a step that Undo can take back.
  driver.Key(ui::VK_UP);
  EXPECT_NE(Rows(IDC_SIGHTS), sights);
  Undo();
  EXPECT_EQ(Rows(IDC_SIGHTS), sights);
  EXPECT_EQ(Shown(IDC_METHOD), method);
}

// The field's own steps would take back what is stored, and store it again.
TEST_F(TypedTraverse, UndoBehindEnterMeansTheStoredStep) {
  TypeTraverse();
  Turn('G');
  Type(IDC_NAME, u"T2");
  driver.Key(ui::VK_RETURN);
  EXPECT_FALSE(ui::SendMessage(ui::GetFocus(), ui::EM_CANUNDO));
}

TEST_F(TypedTraverse, ANewSetupIsOneStep) {
  TypeTraverse();
  Turn('S');
  driver.Key(ui::VK_HOME, {ui::VK_CONTROL});
  const std::u16string setups = Setups(), steps = Steps();
  // The filter accepts every operation, so this is the number of all steps that can be undone.
  const int before = application->document().operations().CountUndo([](IHostOperation*) { return true; });
  Tab();
  driver.Type(u"New");
  Tab();
  // Turning the page leaves the row and stores it. The new setup and its place in the sequence
  // must be one operation: a single Undo has to restore both the sequence and the number of steps.
  Turn('M');
  EXPECT_NE(Setups(), setups);
  Undo();
  EXPECT_EQ(Setups(), setups);
  EXPECT_EQ(application->document().operations().CountUndo([](IHostOperation*) { return true; }), before);
}

TEST_F(TypedTraverse, StationsAreTypedAndTheTraverseIsComputed) {
  TypeTraverse();
  Save("stations");
  // Rows gives the first columns of each row, with a bar between cells and a line break behind
  // each row. Only points were typed; the setups beside them were found by the form.
  EXPECT_EQ(Rows(IDC_STATIONS, 2), "P1.A|SA\nP1.P1|S1\nP1.P2|S2\nP1.B|SB\n");
  EXPECT_EQ(Use(b), u"known");
  Turn('M');
  driver.Click(Box(IDC_SIGHTS), {155, 26});  // Back
  driver.Click(Box(IDC_METHOD), {20, 8});
  driver.Key(ui::VK_DOWN);
  driver.Key(ui::VK_DOWN);
  driver.Key(ui::VK_RETURN);
  // End picks the last setup of the traverse. The click on the sights below then belongs to that
  // one, as the first click belonged to the first setup.
  driver.Click(Box(IDC_SETUPS), {20, 8});
  driver.Key(ui::VK_END);
  driver.Key(ui::VK_RETURN);
  driver.Click(Box(IDC_SIGHTS), {155, 26 + 17});  // Fore
  Save("traverse");
  EXPECT_EQ(Compute(), voskSurveyComputationStateValid);
  EXPECT_EQ(Use(fore) + u" " + Use(b), u"known known");
  EXPECT_EQ(Shown(IDC_METHOD), u"Compass");
  Save("computed_traverse");
  std::u16string values;
  for (const int id :
       {IDC_MISCLOSURE_EAST, IDC_MISCLOSURE_NORTH, IDC_MISCLOSURE_HEIGHT, IDC_MISCLOSURE_ANGULAR,
        IDC_MISCLOSURE_LINEAR, IDC_MISCLOSURE_LATERAL, IDC_MISCLOSURE_LENGTHWISE})
    values += Shown(id) + u"|";
  // The numbers fit together: the linear misclosure is the root of 0.013² + 0.019², about 0.023.
  // The lateral part of 0.019 and the lengthwise part of 0.013 give the same length.
  EXPECT_EQ(values, u"-0.013 m|-0.019 m|-0.003 m|0\u00B000'27.41''|0.023 m|0.019 m|0.013 m|");
  Turn('G');
  // TypeTraverse had ticked this box, so the second click makes the limits count again. The same
  // sights, valid before, are now incorrect.
  driver.Click(Box(IDC_IGNORE_LIMITS), {5, 5});
  Turn('M');
  EXPECT_EQ(Compute(), voskSurveyComputationStateIncorrect);
  EXPECT_EQ(Shown(IDC_MISCLOSURE_LENGTHWISE), u"0.013 m") << "by how much it is beyond its limit";
  driver.Click(Box(IDC_SIGHTS), {250, 26});
  driver.Type(u"7");
  driver.Key(ui::VK_RETURN);
  // While a changed sight is stored, the old misclosures no longer belong to the data and are
  // blank. Escape brings back the old value, and the results with it.
  EXPECT_EQ(Shown(IDC_MISCLOSURE_LENGTHWISE), u"");
  driver.Key(ui::VK_ESCAPE);
  EXPECT_EQ(Shown(IDC_MISCLOSURE_LENGTHWISE), u"0.013 m") << "nothing has changed";
  ASSERT_EQ(sketch->StartOperation(), S_OK);
  // Storing the known point b from outside the form changes what the results were computed from.
  // So typing and Escape, which brought them back a moment ago, must leave them blank this time.
  EXPECT_EQ(sketch->StoreObject(b.As<ISurveyObject>()), S_OK);
  ASSERT_EQ(sketch->StopOperation(String(u"On the map").get()), S_OK);
  driver.Type(u"7");
  driver.Key(ui::VK_RETURN);
  driver.Key(ui::VK_ESCAPE);
  EXPECT_EQ(Shown(IDC_MISCLOSURE_LENGTHWISE), u"") << "a known point has changed";
}

// Else the tabs do nothing, and nobody knows why.
TEST_F(TypedTraverse, ATextThatKeepsItsPageOpenGetsTheFocus) {
  Open(parts.As<ISurveyObject>());
  Turn('M');
  driver.Click(Box(IDC_SIGHTS), {250, 26});
  driver.Type(u"1");
  // Home puts the N in front of the digit, so the cell holds N1, which can't be read as a number.
  driver.Key(ui::VK_HOME);
  driver.Type(u"N");
  for (const int field : {IDC_MISCLOSURE_HEIGHT, IDC_SETUPS}) {
    driver.Click(Box(field));
    // Neither the click into another field nor the letter of another page may get past the
    // unreadable text; the focus has to end up within the grid again. An open list would hold the
    // mouse capture.
    Turn('G');
    EXPECT_TRUE(ui::IsChild(Box(IDC_SIGHTS), ui::GetFocus()));
    EXPECT_FALSE(ui::GetCapture()) << "no list has opened";
  }
  driver.Key(ui::VK_ESCAPE);
  Turn('G');
  // The controls of a page can be found only while it is shown, so this tells that the page has
  // turned.
  EXPECT_TRUE(Box(IDC_NAME));
}

TEST_F(TypedTraverse, ASightToItsEndTakesTheMarkAway) {
  // The additional sight from the first station to the end is what makes a third row in the list
  // of SA. It has to exist before the form reads the sights.
  Measure(atA, b, {75});
  TypeTraverse();
  ASSERT_EQ(Use(b), u"known");
  Turn('M');
  ASSERT_EQ(Rows(IDC_SIGHTS, 1), "P1.Back\nP1.P1\nP1.B\n");
  driver.Click(Box(IDC_SIGHTS), {155, 26 + 2 * 17});
  Turn('S');
  driver.Click(Box(IDC_STATIONS), {60, 26 + 2 * 17});
  // Up and then Down leaves the station where it was, but the sequence is written anew. The usage
  // of b must not become known again by that.
  for (const int arrow : {IDC_UP, IDC_DOWN}) driver.Click(Box(arrow), {5, 5});
  Turn('M');
  EXPECT_EQ(Setups(), u"SA S1 S2 SB ");
  EXPECT_EQ(Use(b), u"new") << "also when the stations have been stored again";
}

// It is shown in its own form at once, so it has to be stored.
TEST_F(TypedTraverse, ANewFirstStationCanGetItsCoordinateAtOnce) {
  NewInForm(CLSID_TraverseClass);
  Type(IDC_NAME, u"T1");
  Turn('S');
  driver.Type(u"Nwe");
  // The question comes up inside the Tab below and blocks until it is answered, so the answer has
  // to be queued first. Escape refuses to create the point.
  driver.Next([&] { driver.Key(ui::VK_ESCAPE); });
  Tab();
  EXPECT_EQ(Steps(), u"Modify Computation|") << "a slip leaves no point";
  driver.Key('A', {ui::VK_CONTROL});
  driver.Type(u"New");
  driver.Answer(ui::IDOK);  // to enter it by hand
  Tab();
  // The form of the new point opens in place of the traverse, so the active object is now the
  // point. The cast is asserted because the name is read from it next.
  Ref<ISurveyObject> active;
  EXPECT_EQ(editor->get_ActiveObject(active.Out()), S_OK);
  ASSERT_TRUE(active.As<IKVPoint>());
  EXPECT_EQ(TextIn(active, voskSurveyKVPointName), u"New");
}

TEST_F(TypedTraverse, AStationThatIsImportedHasBeenNamedBefore) {
  NewInForm(CLSID_TraverseClass);
  Type(IDC_NAME, u"T1");
  Turn('S');
  driver.Type(u"A");
  Tab();
  driver.Key(ui::VK_DOWN);
  driver.Type(u"Q");
  Tab();
  // The point and its setup appear only after Q has been typed. The row has kept the bare name,
  // and the setup SQ has to fit it once both exist.
  const Ref<IKVPoint> q = NewPoint(u"Q");
  Store(q);
  Name(NewSetup(q), u"SQ");
  driver.Type(u"SQ");
  Tab();
  EXPECT_EQ(Rows(IDC_STATIONS, 2), "P1.A|SA\nP1.Q|SQ\n");
}

// As when two people import before either has saved. The cell completes what is typed.
TEST_F(TypedTraverse, ANameThatAColleagueHasUsedTooMeansTheOwnSetup) {
  const Ref<IKVPoint> q = Known(u"Q", 1500, 1500);
  Ref<ISurvey> other = NewSurvey(u"Other");
  // NewSetup puts its setup into the current survey. With the two swapped, the first Q-1 goes to
  // the other project; after swapping back, the second goes to the own one.
  std::swap(survey, other);
  Name(NewSetup(q, 1.1), u"Q-1");
  std::swap(survey, other);
  Name(NewSetup(q, 1.3), u"Q-1");
  NewInForm(CLSID_TraverseClass);
  Turn('S');
  driver.Type(u"Q");
  Tab();
  driver.Type(u"Q-1");
  Tab();
  EXPECT_EQ(Rows(IDC_STATIONS, 2), "P1.Q|Q-1\n");
  // Both setups have the same name and the same point, so only the instrument height tells them
  // apart: 1.1 in the other project, 1.3 in the own one.
  EXPECT_NE(Rows(IDC_STATION_DETAILS).find("1.300 m"), std::string::npos) << Rows(IDC_STATION_DETAILS);
}

TEST_F(TypedTraverse, AKnownEndOfAnotherProjectGetsItsPlaceWhenItIsChosenAgain) {
  const Ref<ISurvey> others = NewSurvey(u"Others");
  const Ref<IKVPoint> end = NewPoint(u"End", others);
  // The end has a coordinate in the other project only. The computation uses it as known all the
  // same, which is the state that choosing it again has to mend.
  EXPECT_EQ(end->AddCoordinate(NewCoordinate(1330, 1130, 100, others)), S_OK);
  Store(end);
  const Ref<ITacmoSetup> atEnd = NewSetup(end);
  const Ref<ITacmoComputation> traverse = NewComputation(u"Tacmo_Traverse", {atA, atEnd});
  UseAsKnown(traverse, {a, end});
  PutSequence(traverse, {atA, atEnd});
  EXPECT_EQ(traverse.As<ISurveyObject>()->Store(), S_OK);
  Open(traverse.As<ISurveyObject>());
  Turn('S');
  driver.Click(Box(IDC_STATIONS), {60, 26 + 17});
  driver.Answer(ui::IDOK);  // to copy that of its project
  driver.Type(u"End");
  Tab();
  // A queued answer that is left over would mean that the question was not asked.
  EXPECT_EQ(driver.StepsLeft(), 0u);
  Ref<IKVCoordinate> copied;
  VARIANT_BOOL isFixed = VARIANT_FALSE;
  end->GetCurrentCoordinate(survey, copied.Out(), &isFixed);
  EXPECT_TRUE(copied);
}

TEST_F(TypedTraverse, AfterAnUndoTheNextStationIsANewOne) {
  TypeTraverse();
  driver.Key(ui::VK_DOWN);
  driver.Type(u"X");
  Tab();
  driver.Key(ui::VK_DOWN);
  EXPECT_EQ(Setups(), u"SA S1 S2 SB SX ");
  // The undo removes the fifth station while the cursor is in the list. The next X must open a new
  // row at the end and not overwrite SB, and SY replaces the SX that X brings along.
  Undo();
  driver.Type(u"X");
  Tab();
  driver.Type(u"SY");
  Tab();
  driver.Key(ui::VK_UP);
  EXPECT_EQ(Setups(), u"SA S1 S2 SB SY ");
}

// Not where the cursor was in the last one.
TEST_F(TypedTraverse, TheNextOneBeginsWithAStation) {
  TypeTraverse();
  NewInForm(CLSID_TraverseClass);
  Type(IDC_NAME, u"T2");
  Turn('S');
  driver.Type(u"B");
  Tab();
  EXPECT_EQ(Rows(IDC_STATIONS, 2), "P1.B|SB\n");
}

// It became the name of a point.
TEST_F(TypedTraverse, AfterAnUndoASetupIsTypedAgain) {
  TypeTraverse();
  driver.Key(ui::VK_HOME, {ui::VK_CONTROL});
  // One step to the right of the first cell is the setup of the first station.
  driver.Key(ui::VK_RIGHT);
  for (const char16_t* name : {u"SV", u"SW"}) {
    driver.Type(name);
    Tab();
    driver.Key(ui::VK_LEFT);
    // Only the first of the two names is undone. The second is then typed at the same place and
    // must still be taken as a setup, so the point in the row stays A.
    if (name[1] == u'V') Undo();
  }
  EXPECT_EQ(Rows(IDC_STATIONS, 2), "P1.A|SW\nP1.P1|S1\nP1.P2|S2\nP1.B|SB\n");
}

TEST_F(TypedTraverse, RowsAndSetupsStayTogether) {
  TypeTraverse();
  EXPECT_EQ(Setups(), u"SA S1 S2 SB ");
  driver.Key(ui::VK_HOME, {ui::VK_CONTROL});
  driver.Key(ui::VK_DOWN);
  // Typing over the point changes the setup, too: SX comes with X, and the old S1 must not stay in
  // that row. The sequence is checked only after Down has left the row.
  driver.Type(u"X");
  Tab();
  EXPECT_EQ(Rows(IDC_STATIONS, 2), "P1.A|SA\nP1.X|SX\nP1.P2|S2\nP1.B|SB\n");
  driver.Type(u"SY");
  Tab();
  driver.Key(ui::VK_DOWN);
  EXPECT_EQ(Setups(), u"SA SY S2 SB ");
  EXPECT_EQ(Rows(IDC_STATIONS, 2), "P1.A|SA\nP1.X|SY\nP1.P2|S2\nP1.B|SB\n");
  Undo();
  EXPECT_EQ(Setups(), u"SA S1 S2 SB ");
  driver.Click(Box(IDC_STATIONS), {80, 26 + 17});
  // The arrow moves S1 below S2 in the list. The click on the first row leaves the moved one and
  // so stores the new order.
  driver.Click(Box(IDC_DOWN));
  driver.Click(Box(IDC_STATIONS), {80, 26});
  EXPECT_EQ(Setups(), u"SA S2 S1 SB ");
  driver.Next([&] { driver.ClickMenuItem(u"Remove Setup"); });
  driver.RightClick(Box(IDC_STATIONS), {80, 26 + 17});
  EXPECT_EQ(Steps(), u"Remove Setup|");
  EXPECT_EQ(Setups(), u"SA S1 SB ");
  EXPECT_EQ(Rows(IDC_STATIONS, 2), "P1.A|SA\nP1.P1|S1\nP1.B|SB\n");
  // Two steps are taken back, the removal and the move, which leads to the order from before both.
  Undo();
  Undo();
  EXPECT_EQ(Setups(), u"SA S1 S2 SB ");
  EXPECT_EQ(Rows(IDC_STATIONS, 2), "P1.A|SA\nP1.P1|S1\nP1.P2|S2\nP1.B|SB\n");
  driver.Click(Box(IDC_STATIONS), {80, 26 + 17});
  driver.Click(Box(IDC_STATION_DETAILS), {200, 26});
  driver.Type(u"N");
  // Yes lets the setup S1 itself move to the new point N. Its place in the sequence stays, but the
  // station in its row changes.
  driver.Answer(ui::IDYES);
  Tab();
  EXPECT_EQ(driver.StepsLeft(), 0u);
  Save("moved");
  EXPECT_EQ(Setups(), u"SA S1 S2 SB ");
  EXPECT_EQ(Rows(IDC_STATIONS, 2), "P1.A|SA\nP1.N|S1\nP1.P2|S2\nP1.B|SB\n");
  // The first two lines are exactly 31 characters long: 17 for the point with its line break and
  // 14 for the name with its own.
  EXPECT_EQ(Rows(IDC_STATION_DETAILS).substr(0, 31), "Setup Point|P1.N\nSetup Name|S1\n");
  EXPECT_EQ(Use(b) + u" " + Use(a), u"known known");
  Turn('M');
  driver.Click(Box(IDC_SETUPS), {20, 8});
  driver.Key(ui::VK_DOWN);
  driver.Key(ui::VK_RETURN);
  EXPECT_EQ(Rows(IDC_SIGHTS, 1), "P1.A\nP1.P2\n");
  Ref<ISurveyPoint> from;
  // The sights of S1 have to move with it, so their origin must be N now and no longer P1.
  sights[2]->get_Point(voskSurveyTacmoMeasurementRoleOriginPoint, from.Out());
  EXPECT_EQ(TextIn(from, voskSurveyKVPointName), u"N");
}

// Enter leads to the setup's name, and answers the question whether that one shall move.
TEST_F(TypedTraverse, WhoTypesStationsBlindlyMovesNoSetup) {
  Ref<ISurveyPoint> from;
  TypeTraverse();
  driver.Next([&] { driver.ClickMenuItem(u"Remove Setup"); });
  driver.RightClick(Box(IDC_STATIONS), {80, 26 + 2 * 17});
  driver.Click(Box(IDC_STATIONS), {80, 26 + 2 * 17});
  driver.Key(ui::VK_DOWN);
  // The carriage return is typed as Enter and leads on to the cell of the setup, so the next name
  // is taken as a setup and not as a station.
  driver.Type(u"X\r");
  driver.Next([&] { driver.Key(ui::VK_RETURN); });
  driver.Type(u"S2\r");
  EXPECT_EQ(driver.StepsLeft(), 0u);
  sights[4]->get_Point(voskSurveyTacmoMeasurementRoleOriginPoint, from.Out());
  // S2 still belongs to P2, although the row asks for it at X. The Enter that answers the question
  // must therefore choose the answer that moves nothing.
  EXPECT_EQ(TextIn(from, voskSurveyKVPointName), u"P2");
  Turn('M');
  EXPECT_TRUE(ui::IsWindowVisible(Box(IDC_SETUPS))) << "the name was given up with the question";
}

TEST_F(TypedTraverse, AStationKeepsItsPlaceWithAnotherSetup) {
  Open(parts.As<ISurveyObject>());
  EXPECT_EQ(Compute(), voskSurveyComputationStateValid);
  // The computation has given P1 a coordinate. It is asserted first, because the last check would
  // mean nothing without it.
  ASSERT_TRUE(CurrentOf(p1));
  Turn('S');
  driver.Click(Box(IDC_STATIONS), {200, 26 + 17});
  driver.Type(u"Again");
  // Yes creates the setup that doesn't exist yet. It takes the place of S1 in the sequence, and
  // the computed coordinate of the station must survive the exchange.
  driver.Answer(ui::IDYES);
  Tab();
  driver.Key(ui::VK_DOWN);
  EXPECT_EQ(Setups(), u"SA Again S2 SB ");
  EXPECT_TRUE(CurrentOf(p1));
}

// The details are stored at once, the list when its row is left.
TEST_F(TypedTraverse, WaitingStationsStayWhenASetupMoves) {
  TypeTraverse();
  // Types another point into the details of the current station and agrees that its setup moves
  // there. The station must be selected in the list before.
  const auto move = [&](const char16_t* point) {
    driver.Click(Box(IDC_STATION_DETAILS), {200, 26});
    driver.Type(point);
    driver.Answer(ui::IDYES);
    Tab();
    EXPECT_EQ(driver.StepsLeft(), 0u);
  };
  driver.Key(ui::VK_DOWN);
  driver.Type(u"X");
  Tab();
  // X is typed but its row hasn't been left, so the list is still waiting. The move is stored at
  // once and must neither drop the fifth station nor put it elsewhere.
  move(u"N");
  EXPECT_EQ(Setups(), u"SA S1 S2 SB SX ");
  EXPECT_EQ(Rows(IDC_STATIONS, 2), "P1.A|SA\nP1.P1|S1\nP1.P2|S2\nP1.B|SB\nP1.N|SX\n");
  driver.Click(Box(IDC_STATIONS), {80, 26 + 17});
  driver.Click(Box(IDC_DOWN));
  move(u"M");
  EXPECT_EQ(Setups(), u"SA S2 S1 SB SX ");
  EXPECT_EQ(Rows(IDC_STATIONS, 2), "P1.A|SA\nP1.P2|S2\nP1.M|S1\nP1.B|SB\nP1.N|SX\n");

  // So does a point that has no setup yet.
  driver.Click(Box(IDC_STATIONS), {80, 26 + 4 * 17});
  driver.Key(ui::VK_DOWN);
  driver.Type(u"Next");
  Tab();
  driver.Click(Box(IDC_STATIONS), {80, 26 + 17});
  move(u"O");
  EXPECT_EQ(Rows(IDC_STATIONS, 2), "P1.A|SA\nP1.O|S2\nP1.M|S1\nP1.B|SB\nP1.N|SX\nP1.Next|\n");
  // A station without a setup is kept in the grid only. The stored sequence holds setups, so Next
  // is missing in it until it gets one.
  EXPECT_EQ(Setups(), u"SA S2 S1 SB SX ");
}

TEST_F(TypedTraverse, ASetupThatMovesToAnotherStationIsRefusedWithAReason) {
  TypeTraverse();
  driver.Click(Box(IDC_STATIONS), {80, 26 + 17});
  driver.Click(Box(IDC_STATION_DETAILS), {200, 26});
  driver.Type(u"P2");
  driver.Next([&] {
    // The text is checked while the box is open; OK then closes it, and the refused point must
    // leave the sequence as it was.
    EXPECT_EQ(driver.Text(), u"The selected Point is already part of the Computation.");
    driver.Click(ui::IDOK);
  });
  Tab();
  EXPECT_EQ(driver.StepsLeft(), 0u);
  EXPECT_EQ(Setups(), u"SA S1 S2 SB ");
}

// Also in sights from stations that aren't next to it.
TEST_F(TypedTraverse, ItsStartStaysKnown) {
  // This gives S2 a third sight, back to the start of the traverse, although P1 lies between them.
  // It has to be measured before the form is opened.
  Measure(at2, a, {310});
  TypeTraverse();
  Turn('M');
  driver.Click(Box(IDC_SETUPS), {20, 8});
  driver.Type(u"S2");
  driver.Key(ui::VK_RETURN);
  ASSERT_EQ(Rows(IDC_SIGHTS, 1), "P1.P1\nP1.B\nP1.A\n");
  driver.Click(Box(IDC_SIGHTS), {155, 26 + 17 * 2});
  // Leaving the row stores the click on the sight to A. That must not turn the start into a new
  // point.
  driver.Key(ui::VK_UP);
  EXPECT_EQ(Use(a), u"known");
}

TEST_F(TypedTraverse, ItsStartIsNoOtherStation) {
  TypeTraverse();
  driver.Key(ui::VK_DOWN);
  driver.Type(u"A");
  driver.Next([&] {
    EXPECT_EQ(driver.Text(), u"The selected Point is already part of the Computation.");
    driver.Click(ui::IDOK);
  });
  Tab();
  EXPECT_EQ(driver.StepsLeft(), 0u);
  EXPECT_EQ(Setups(), u"SA S1 S2 SB ");
}

TEST_F(TypedTraverse, WhatIsTypedForAStationStaysWithIt) {
  // Tells whether the details of the selected station show the typed height, so the station has to
  // be chosen first.
  const auto height = [&] { return Rows(IDC_STATION_DETAILS).find("1.600 m") != std::string::npos; };
  TypeTraverse();
  Turn('D');
  driver.Type(u"1,6");
  Turn('A');
  driver.Key(ui::VK_UP);
  driver.Type(u"7");  // no name of a station
  driver.Key(ui::VK_BACK);
  driver.Type(u"1.6");
  // Going to another row must not carry the height along: the first station doesn't show it, and
  // the last one, for which it was typed, does.
  driver.Click(Box(IDC_STATIONS), {80, 26});
  EXPECT_FALSE(height());
  driver.Key(ui::VK_END, {ui::VK_CONTROL});
  EXPECT_TRUE(height());
  EXPECT_EQ(Rows(IDC_STATIONS, 2), "P1.A|SA\nP1.P1|S1\nP1.P2|S2\nP1.B|SB\n");
}

TEST_F(TypedTraverse, ARefusedDateIsExplained) {
  TypeTraverse();
  // The fourth row of the details holds the date. A year alone is refused with a message, which
  // has to vanish when Escape gives up the entry.
  driver.Click(Box(IDC_STATION_DETAILS), {200, 26 + 17 * 3});
  driver.Type(u"2026");
  driver.Key(ui::VK_RETURN);
  EXPECT_EQ(shell.message, u"This is no value for 'Date'.");
  driver.Key(ui::VK_ESCAPE);
  EXPECT_EQ(shell.message, u"");
}

// Who goes on with Tab as in other lists types the next station there.
TEST_F(TypedTraverse, ANameIsNoHeight) {
  TypeTraverse();
  Turn('D');
  driver.Type(u"1.6");
  Turn('A');
  driver.Key(ui::VK_END);
  for (const char* where : {"behind the station", "in its details"}) {
    driver.Type(u"P7");
    Tab();
    EXPECT_NE(Rows(IDC_STATION_DETAILS).find("1.600 m"), std::string::npos) << where;
  }
}

TEST_F(TypedTraverse, AStationWaitsForItsSetupInAnotherUnit) {
  TypeTraverse();
  driver.Key(ui::VK_DOWN);
  driver.Type(u"Next");
  Tab();
  // Another unit fills the grids again. The station without a setup isn't in the stored sequence,
  // so it would be lost if the rows were simply read anew.
  ChooseUnit(voskSurveyUOMLength, ui::VK_DOWN);
  EXPECT_EQ(Rows(IDC_STATIONS, 2), "P1.A|SA\nP1.P1|S1\nP1.P2|S2\nP1.B|SB\nP1.Next|\n");
  driver.Click(Box(IDC_STATIONS), {80, 26});
  EXPECT_NE(Rows(IDC_STATION_DETAILS).find(" ft"), std::string::npos) << Rows(IDC_STATION_DETAILS);
}

TEST_F(TypedTraverse, AnotherUnitChangesNothingButTheNumbers) {
  NewInForm(CLSID_TraverseClass);
  for (const ui::UINT key : {ui::VK_DOWN, ui::VK_UP}) {
    ChooseUnit(voskSurveyUOMLength, key);
    // The limit of 0.005 m is 0.005 / 0.3048, or about 0.016 feet. Back in metres it has to read
    // 0.005 again.
    EXPECT_EQ(Shown(IDC_LIMIT_LATERAL), key == ui::VK_DOWN ? u"0.016" : u"0.005");
  }
  // Passing through the fields must not store the rounded numbers that they show, so no step may
  // appear.
  for (int i = 0; i < 12; ++i) Tab();
  EXPECT_EQ(Steps(), u"|");
}

// A sight that is 5 cm too long.
struct WrongSight : AdjustmentCase {
  WrongSight() {
    Name(atA, u"SA");
    Name(atB, u"SB");
    Name(atP, u"SP");
    Name(atQ, u"SQ");
    EXPECT_EQ(sights[4].As<IPolarMeasurement>()->put_SlopeDistance(Variant(430.2413)), S_OK);
    EXPECT_EQ(sights[4].As<ISurveyObject>()->Store(), S_OK);
    EXPECT_EQ(parts.As<ISurveyObject>()->Store(), S_OK);
  }
};
using Network = StationToolTest<WrongSight>;

TEST_F(Network, AWrongSightIsFoundAndSwitchedOff) {
  Open(parts.As<ISurveyObject>());
  Turn('T');
  EXPECT_EQ(ui::GetFocus(), Box(IDC_TEST)) << "what stands above it stays in sight, too";
  EXPECT_EQ(Compute(), voskSurveyComputationStateIncorrect);
  driver.Click(Box(IDC_TEST_SETUP), {20, 8});
  driver.Type(u"SB");
  driver.Key(ui::VK_RETURN);
  // The first test estimates how large the error is, and it finds the 5 centimetres that the
  // fixture has added.
  EXPECT_EQ(Rows(IDC_STATISTICS, 4), "P|||0.050 m\n");
  driver.Key(ui::VK_TAB, {ui::VK_SHIFT});  // into sight
  driver.Click(Box(IDC_TEST), {20, 8});
  driver.Type(u"W");
  driver.Key(ui::VK_RETURN);
  driver.Click(Box(IDC_TEST_SETUP), {20, 8});
  driver.Type(u"SB");
  driver.Key(ui::VK_RETURN);
  Save("w_tests");
  // The last column is the one to look at: 12 in size for P, while the sights to A and Q stay
  // below 1.
  EXPECT_EQ(Rows(IDC_STATISTICS, 4),
            "A|0.2062|0.0053|0.0121\nP|0.2174|0.1010|-12.0313\nQ|-0.4263|0.1508|0.4028\n");
  driver.Key(ui::VK_TAB, {ui::VK_SHIFT});  // into sight
  driver.Click(Box(IDC_TEST), {20, 8});
  driver.Key(ui::VK_HOME);
  driver.Key(ui::VK_RETURN);
  Save("statistics");
  driver.Next([&] { driver.ClickMenuItem(u"Disable Measurement"); });
  driver.RightClick(Box(IDC_STATISTICS), {60, 26});
  Save("disabled");
  // Without that sight the network fits again, and the new points come out within a millimetre of
  // the places that the undisturbed network gives.
  EXPECT_EQ(Compute(), voskSurveyComputationStateValid);
  Turn('L');
  Save("network");
  EXPECT_EQ(Rows(IDC_POINTS, 4),
            "P1.P|1250.001 m|1350.000 m|512.000 m\nP1.Q|1500.001 m|1450.000 m|530.000 m\n");
}

// Behind the name of a new setup comes its height, not another name.
TEST_F(Network, TabLeadsFromTheLastSetupToItsHeight) {
  Open(parts.As<ISurveyObject>());
  Turn('S');
  driver.Key(ui::VK_END, {ui::VK_CONTROL});
  driver.Key(ui::VK_DOWN);
  driver.Type(u"A");
  Tab();
  driver.Type(u"Second");
  Tab();
  driver.Type(u"1.65");
  Tab();
  EXPECT_NE(Rows(IDC_STATIONS).find("A|Second\n"), std::string::npos) << Rows(IDC_STATIONS);
  EXPECT_NE(Rows(IDC_STATION_DETAILS).find("|1.650 m\n"), std::string::npos) << Rows(IDC_STATION_DETAILS);
}

TEST_F(Network, BothPagesShowWhichSightsAreOff) {
  // A sight that is switched off has a read-only row in the grid. The grid is looked up through
  // the parent of its window, so the page must be shown.
  const auto isOff = [this](int id, int32_t row) {
    VARIANT_BOOL off = VARIANT_FALSE;
    EXPECT_EQ(ui::GetDlgControl<IUltraGrid>(ui::GetParent(Box(id)), id)->get_ReadOnlyRow(row, &off), S_OK);
    return off != VARIANT_FALSE;
  };
  // The same menu item switches a sight off and on again, so calling this twice restores it. The
  // right click selects the row that the menu acts on.
  const auto toggle = [this](int id, int row) {
    driver.Next([&] { driver.ClickMenuItem(u"Disable Measurement"); });
    driver.RightClick(Box(id), {60, 26 + 17 * row});
  };
  Open(parts.As<ISurveyObject>());
  Turn('M');
  // Choosing SB first makes its sights the ones on this page: the suspect sight to P in row 0 of
  // the statistics is then row 1 here.
  driver.Click(Box(IDC_SETUPS), {20, 8});
  driver.Type(u"SB");
  driver.Key(ui::VK_RETURN);
  Turn('T');
  ASSERT_EQ(Compute(), voskSurveyComputationStateIncorrect);
  ASSERT_EQ(Rows(IDC_STATISTICS, 1), "P\n");
  toggle(IDC_STATISTICS, 0);
  EXPECT_TRUE(isOff(IDC_STATISTICS, 0));
  int32_t row = -1, column = -1;
  const ui::HWND form = ui::GetParent(Box(IDC_STATISTICS));
  EXPECT_EQ(ui::GetDlgControl<IUltraGrid>(form, IDC_STATISTICS)->GetActiveCell(&row, &column), S_OK);
  EXPECT_EQ(row, 0) << "it is still in hand";
  Turn('M');
  EXPECT_TRUE(isOff(IDC_SIGHTS, 1));
  toggle(IDC_SIGHTS, 1);
  EXPECT_FALSE(isOff(IDC_SIGHTS, 1));
  Turn('T');
  EXPECT_EQ(Rows(IDC_STATISTICS, 1), "P\n") << "until it is computed again";
  // The sight was switched on again on the other page. The statistics keep their old row until the
  // next computation, but its state has to follow at once.
  EXPECT_FALSE(isOff(IDC_STATISTICS, 0));
}

TEST_F(Network, TestsStayInSightWhenEditingEnds) {
  Open(parts.As<ISurveyObject>());
  Turn('T');
  ASSERT_EQ(Compute(), voskSurveyComputationStateIncorrect);
  const std::string suspects = Rows(IDC_STATISTICS);
  const std::u16string test = Shown(IDC_GLOBAL_TEST);
  ASSERT_FALSE(suspects.empty() || test.empty());
  // The results on the page have to survive both the saving and the end of the session, so they
  // are compared after each.
  ASSERT_EQ(application->editor().SaveEdits(), S_OK);
  EXPECT_EQ(Rows(IDC_STATISTICS), suspects);
  ASSERT_EQ(application->editor().StopEditing(VARIANT_FALSE), S_OK);
  driver.Idle();
  EXPECT_EQ(Rows(IDC_STATISTICS), suspects) << "nothing was taken back";
  EXPECT_EQ(Shown(IDC_GLOBAL_TEST), test);
}

// With a length's three decimals it read 0.001, and typing that changed nothing.
TEST_F(Network, HalfAMillimetreIsShown) {
  const auto settings = parts.As<IAdjustmentSettings>();
  EXPECT_EQ(settings->put_StdDevSetupCenteringError(Variant(0.0005)), S_OK);
  EXPECT_EQ(settings->put_StdDevTargetCenteringError(Variant(0.0005)), S_OK);
  EXPECT_EQ(settings->put_StdDevInstrHeight(Variant(0.001)), S_OK);
  Open(parts.As<ISurveyObject>());
  EXPECT_EQ(Shown(IDC_INSTRUMENT_CENTRING), u"0.0005");
  EXPECT_EQ(Shown(IDC_INSTRUMENT_HEIGHT), u"0.001");
  // The shown text must differ from what is typed, or the entry would count as no change. Tab then
  // leads to the centring of the target.
  Type(IDC_INSTRUMENT_CENTRING, u"0.001");
  Tab();
  driver.Type(u"0.002");  // over what stands there
  Tab();
  Turn('S');
  EXPECT_EQ(Number(settings, &IAdjustmentSettings::get_StdDevSetupCenteringError), 0.001);
  EXPECT_EQ(Number(settings, &IAdjustmentSettings::get_StdDevTargetCenteringError), 0.002);
}

TEST_F(Network, APpmThatIsNoNumberIsRefused) {
  Open(parts.As<ISurveyObject>());
  // Replaces the whole text and turns to another page. A number lets the page go, so its field
  // can't be found afterwards; anything else keeps the page open.
  const auto type = [&](std::u16string_view text) {
    driver.Click(Box(IDC_PPM), {10, 8});
    driver.Key('A', {ui::VK_CONTROL});
    driver.Key(ui::VK_DELETE);
    driver.Type(text);
    Turn('S');
  };
  const auto ppm = [&] {
    return Number(parts.As<IAdjustmentSettings>(), &IAdjustmentSettings::get_StdDevDistancePpm);
  };
  type(u"2.5");
  EXPECT_FALSE(Box(IDC_PPM));
  EXPECT_EQ(ppm(), 2.5);
  Turn('G');
  // A comma as decimal sign and an empty field are both refused. The stored value stays at 2.5
  // until a readable number comes.
  for (const char16_t* text : {u"1,5", u""}) {
    type(text);
    EXPECT_EQ(Shown(IDC_PPM), text) << "the page is still there";
    EXPECT_EQ(ppm(), 2.5);
  }
  driver.Key(ui::VK_ESCAPE);
  EXPECT_EQ(Shown(IDC_PPM), u"2.50");
}

// All of them were one step, and couldn't be done again.
TEST_F(Network, EachAccuracyIsUndoneByItself) {
  Open(parts.As<ISurveyObject>());
  const auto shown = [&] {
    std::u16string all;
    for (const int id : {IDC_DISTANCE_ACCURACY, IDC_PPM, IDC_INSTRUMENT_CENTRING, IDC_ALPHA})
      all += Shown(id) + u"|";
    return all;
  };
  // The first entry is the state before any change, and each leave adds one. After four changes
  // there are five entries, so undoing compares with 3 down to 0 and redoing with 1 up to 4.
  std::vector<std::u16string> after = {shown()};
  const auto leave = [&] {
    Tab();
    after.push_back(shown());
  };
  Type(IDC_DISTANCE_ACCURACY, u"0.004");
  leave();
  driver.Type(u"5");
  leave();
  driver.Type(u"0.002");
  leave();
  ui::SetFocus(Box(IDC_ALPHA));
  // The arrow chooses the next significance level in the list without opening it; it must be a
  // step like the typed numbers.
  driver.Key(ui::VK_DOWN);
  leave();
  ASSERT_EQ(after.back(), u"0.004|5.00|0.002|1%|");
  for (int i = 3; i >= 0; --i) {
    Undo();
    EXPECT_EQ(shown(), after[i]);
  }
  for (int i = 1; i <= 4; ++i) {
    Redo();
    EXPECT_EQ(shown(), after[i]);
  }
}

TEST_F(Network, ATypedAccuracyGetsTheFormatOfTheOthers) {
  Open(parts.As<ISurveyObject>());
  for (const int id : {IDC_DISTANCE_ACCURACY, IDC_INSTRUMENT_CENTRING}) {
    Type(id, u"1");
    Tab();
    EXPECT_EQ(Shown(id), u"1.000");
  }
}

TEST_F(Network, AfterAnUndoTheNextNumberReplacesTheOneInUse) {
  Open(parts.As<ISurveyObject>());
  Type(IDC_DISTANCE_ACCURACY, u"0.004");
  Tab();
  Undo();
  // After the Undo the cursor is still in the next field. What stands there must be selected as a
  // whole, or the 5 would be added to the old number.
  driver.Type(u"5");
  Tab();
  EXPECT_EQ(Shown(IDC_PPM), u"5.00");
  Type(IDC_PPM, u"6x");
  // Here the field takes back its own text, since 6x was not stored. The 7 then has to replace the
  // number that comes back.
  driver.Key('Z', {ui::VK_CONTROL});
  driver.Type(u"7");
  Tab();
  EXPECT_EQ(Shown(IDC_PPM), u"7.00");
  Type(IDC_NAME, u"N1");
  Tab();
  driver.Type(u"windy");
  driver.Key(ui::VK_TAB, {ui::VK_SHIFT});
  // The remark is taken back while the cursor is in the name. Typing must then replace N1 as a
  // whole.
  Undo();
  driver.Type(u"N2");
  EXPECT_EQ(Shown(IDC_NAME), u"N2");
}

// He types there already. What he stores there leaves the slip as it is.
TEST_F(Network, APpmThatIsNoNumberCallsBackOnlyWhoLeavesThePage) {
  Open(parts.As<ISurveyObject>());
  Type(IDC_PPM, u"5x");
  // Moving to another field of the same page is allowed, and the two numbers typed there are
  // stored while 5x stays in its own field.
  Tab();
  driver.Type(u"0.002");
  Tab();
  driver.Type(u"0.003");
  Tab();
  EXPECT_EQ(Shown(IDC_PPM), u"5x");
  EXPECT_EQ(Shown(IDC_INSTRUMENT_CENTRING), u"0.002");
  EXPECT_EQ(Shown(IDC_TARGET_CENTRING), u"0.003");
  // Only leaving the page calls the user back, and the focus goes to the field that can't be read.
  // That is why the next Undo concerns this field alone.
  Turn('S');
  EXPECT_EQ(ui::GetFocus(), Box(IDC_PPM));
  Undo();
  EXPECT_NE(Shown(IDC_PPM), u"5x");
  EXPECT_EQ(Shown(IDC_TARGET_CENTRING), u"0.003") << "the slip alone";
}

// Undo would be offered for it, and an import would leave the form as it was.
TEST_F(Network, AWrongPpmWaitsNoLongerWhenEditingHasEndedWithoutIt) {
  Open(parts.As<ISurveyObject>());
  Type(IDC_PPM, u"5x");
  Tab();
  // The unreadable text counts as something to take back although nothing of it is stored. That
  // must be over when the session ends.
  EXPECT_TRUE(application->editor().CanTakeBack());
  EXPECT_EQ(application->editor().StopEditing(VARIANT_TRUE), S_OK);
  driver.Idle();
  EXPECT_FALSE(application->editor().CanTakeBack());
  // The value changes behind the form's back. If the form still waited for 5x, it would not show
  // the 7 after the refresh.
  EXPECT_EQ(parts.As<IAdjustmentSettings>()->put_StdDevDistancePpm(Variant(7.0)), S_OK);
  EXPECT_EQ(parts.As<ISurveyObject>()->Store(), S_OK);
  EXPECT_EQ(explorer->Refresh(), S_OK);
  driver.Idle();
  EXPECT_EQ(Shown(IDC_PPM), u"7.00");
}

TEST_F(Network, TheProjectsAccuraciesReplaceWhatCantBeRead) {
  Open(parts.As<ISurveyObject>());
  Type(IDC_DISTANCE_ACCURACY, u"5 mm");
  Tab();
  EXPECT_EQ(Shown(IDC_DISTANCE_ACCURACY), u"5 mm");
  driver.Click(Box(IDC_PROJECT_DEFAULT));
  EXPECT_EQ(Shown(IDC_DISTANCE_ACCURACY), u"0.003");
}

TEST_F(Network, PointsAreHeldFixed) {
  Open(parts.As<ISurveyObject>());
  ASSERT_EQ(Compute(), voskSurveyComputationStateIncorrect);
  for (const char16_t tab : {u'S', u'M', u'P', u'T', u'L', u'R', u'P'}) {
    Turn(tab);
    // Walking through the fields and grids of all these pages must not change anything, so the
    // computation is the only step afterwards.
    for (int i = 0; i < 8; ++i) Tab();
  }
  EXPECT_EQ(Steps(), u"Compute Selection|");
  EXPECT_EQ(Rows(IDC_REFERENCES, 4),
            "P1.A|3D|1000.000 m|1000.000 m\nP1.B|3D|1600.000 m|1100.000 m\nP1.C|3D|1300.000 m|1700.000 m\n");
  driver.Click(Box(IDC_REFERENCES), {155, 26});
  driver.Key(ui::VK_HOME, {ui::VK_CONTROL});
  driver.Key(ui::VK_DOWN);
  // Twice down from the first row is C, and one cell to the right is its type. A digit chooses
  // there: 1 holds the height, 2 the position.
  driver.Key(ui::VK_DOWN);
  driver.Key(ui::VK_RIGHT);
  driver.Type(u"1");
  Save("references");
  driver.Key(ui::VK_RETURN);
  voskSurveyPointUsageType usage{};
  // Without Store or a computation in between, the usage is read from the computation itself, so
  // Enter must have stored it.
  EXPECT_EQ(parts->get_PointUsage(c.As<ISurveyObject>(), &usage), S_OK);
  EXPECT_EQ(usage, voskSurveyPointUsageFixedHeight);
  driver.Type(u"Q");
  driver.Answer(ui::IDOK);  // it has no coordinate
  Tab();
  EXPECT_EQ(driver.StepsLeft(), 0u);
  EXPECT_EQ(Steps(), u"Modify Reference Point|");
}

TEST_F(Network, AfterAnUndoReferencesAreTypedOn) {
  const auto use = [this](const Ref<IKVPoint>& point) {
    voskSurveyPointUsageType usage{};
    EXPECT_EQ(Active().As<ITacmoComputation>()->get_PointUsage(point.As<ISurveyObject>(), &usage), S_OK);
    return usage;
  };
  Open(parts.As<ISurveyObject>());
  Turn('P');
  driver.Click(Box(IDC_REFERENCES), {155, 26 + 17});
  driver.Type(u"1");
  for (const ui::UINT key : {ui::VK_RETURN, ui::VK_DOWN}) driver.Key(key);
  EXPECT_EQ(use(b), voskSurveyPointUsageFixedHeight);
  Undo();
  EXPECT_EQ(use(b), voskSurveyPointUsageFixed);
  // Down had moved the cursor from B to C before the Undo. It has to stay in that row, so Home and
  // Right lead to the type of C.
  for (const ui::UINT key : {ui::VK_HOME, ui::VK_RIGHT}) driver.Key(key);
  driver.Type(u"2");
  for (const ui::UINT key : {ui::VK_RETURN, ui::VK_UP}) driver.Key(key);
  EXPECT_EQ(use(c), voskSurveyPointUsageFixedPos) << "in the row where the user was";
}

TEST_F(Network, AfterAnUndoTheNextReferenceIsANewOne) {
  // Only A stays a reference, so that B and C can be typed as new ones.
  for (const auto& point : {b, c})
    EXPECT_EQ(parts->put_PointUsage(point.As<ISurveyObject>(), voskSurveyPointUsageNew), S_OK);
  EXPECT_EQ(parts.As<ISurveyObject>()->Store(), S_OK);
  Open(parts.As<ISurveyObject>());
  Turn('P');
  const std::string before = Rows(IDC_REFERENCES, 1);
  driver.Click(Box(IDC_REFERENCES), {60, 26});
  driver.Key(ui::VK_END, {ui::VK_CONTROL});
  driver.Key(ui::VK_HOME);
  driver.Key(ui::VK_DOWN);
  for (const char16_t* name : {u"B", u"C"}) {
    driver.Type(name);
    Tab();
    driver.Key(ui::VK_DOWN);
    // The empty line at the end is the next row, which Down has entered. In the second round C
    // must stand where B stood, with no gap left by the Undo.
    EXPECT_EQ(Rows(IDC_REFERENCES, 1), before + "P1." + os::ToUtf8(name) + "\n\n");
    if (*name == u'B') Undo();
  }
}

using RightNetwork = StationToolTest<AdjustmentCase>;
TEST_F(RightNetwork, AComputedPointThatBecomesAReferenceShowsItsKnownPlace) {
  // As a new point C gets a computed coordinate beside its known one. Once it is typed as a
  // reference, the list has to show the known one.
  EXPECT_EQ(parts->put_PointUsage(c.As<ISurveyObject>(), voskSurveyPointUsageNew), S_OK);
  EXPECT_EQ(parts.As<ISurveyObject>()->Store(), S_OK);
  Open(parts.As<ISurveyObject>());
  EXPECT_EQ(Compute(), voskSurveyComputationStateValid);
  Turn('P');
  driver.Click(Box(IDC_REFERENCES), {60, 26 + 17});
  driver.Key(ui::VK_DOWN);
  driver.Type(u"C");
  for (const ui::UINT key : {ui::VK_RETURN, ui::VK_DOWN}) driver.Key(key);
  EXPECT_NE(Rows(IDC_REFERENCES, 5).find("P1.C|3D|1300.000 m|1700.000 m|545.000 m"), std::string::npos)
      << Rows(IDC_REFERENCES, 5);
}

// A dam moves by less than a millimetre.
TEST_F(RightNetwork, ItsDeviationsHaveTwoDigitsThatCount) {
  const auto settings = parts.As<IAdjustmentSettings>();
  for (const auto put : {&IAdjustmentSettings::put_StdDevHzAngle, &IAdjustmentSettings::put_StdDevVAngle})
    EXPECT_EQ((settings.get()->*put)(Variant(2.5e-7)), S_OK);
  EXPECT_EQ(settings->put_StdDevDistance(Variant(0.0001)), S_OK);
  EXPECT_EQ(settings->put_StdDevDistancePpm(Variant(0.)), S_OK);
  EXPECT_EQ(parts.As<ISurveyObject>()->Store(), S_OK);
  Open(parts.As<ISurveyObject>());
  Compute();
  Turn('L');
  Save("deviations");
  // With three decimals all four deviations would read 0.001. Five decimals are shown here, which
  // leaves two digits that count, as in 0.00084.
  EXPECT_EQ(Rows(IDC_POINTS, 6),
            "P1.P|1250.000 m|1350.000 m|512.000 m|0.00084 m|0.00056 m\n"
            "P1.Q|1500.000 m|1450.000 m|530.000 m|0.00092 m|0.00061 m\n");
}

// Of an instrument that counts from the horizon.
TEST_F(RightNetwork, AdjustedAnglesBelowTheHorizonKeepTheirSign) {
  const auto down = sights[3].As<IPolarMeasurement>();
  // The angle is in gon: -2.1003 times 0.9 is -1.89027 degrees, or about -1°53'25''. The list
  // shows the adjusted angle in degrees, with the sign kept.
  EXPECT_EQ(down->put_VAngle(Variant(-2.1003)), S_OK);
  EXPECT_EQ(down->put_VAngleType(voskSurveyVAngleHorizon), S_OK);
  EXPECT_EQ(sights[3].As<ISurveyObject>()->Store(), S_OK);
  EXPECT_EQ(parts.As<ISurveyObject>()->Store(), S_OK);
  Open(parts.As<ISurveyObject>());
  EXPECT_EQ(Compute(), voskSurveyComputationStateValid);
  Turn('L');
  driver.Click(Box(IDC_ADJUSTED), {20, 8});
  driver.Key(ui::VK_DOWN);
  driver.Key(ui::VK_RETURN);
  EXPECT_NE(Rows(IDC_POINTS, 4).find("P1.B|P1.A|107\u00B032'15.33''|-1\u00B053'25.01''\n"), std::string::npos)
      << Rows(IDC_POINTS, 4);
}

// Its points are the same as before.
TEST_F(RightNetwork, ASwappedTargetPutsItOutOfDate) {
  int32_t state = 0;
  Open(parts.As<ISurveyObject>());
  EXPECT_EQ(Compute(), voskSurveyComputationStateValid);
  Turn('M');
  driver.Click(Box(IDC_SIGHTS), {60, 26});
  // C replaces A as the target of the first sight. Both points belong to the network already, so
  // comparing the points alone would not notice the change.
  driver.Type(u"C");
  Tab();
  Turn('G');
  EXPECT_EQ(parts.As<IComputation>()->CheckState(voskSurveyComputationStateOutOfDate, &state), S_OK);
  EXPECT_EQ(state, voskSurveyComputationStateOutOfDate);
  Undo();
  EXPECT_EQ(parts.As<IComputation>()->CheckState(voskSurveyComputationStateOutOfDate, &state), S_OK);
  // The call answers only for the state it is asked about, so 0 means that the computation is up
  // to date again after the Undo.
  EXPECT_EQ(state, 0);
}

TEST_F(Network, AReferenceIsNamedAsItsListShowsIt) {
  EXPECT_EQ(parts->put_PointUsage(c.As<ISurveyObject>(), voskSurveyPointUsageNew), S_OK);
  Open(parts.As<ISurveyObject>());
  Turn('P');
  driver.Click(Box(IDC_REFERENCES), {60, 26 + 17});
  driver.Key(ui::VK_DOWN);
  // The list shows points with their project in front, so a name copied from it in that form has
  // to find the same point as the bare C.
  driver.Type(u"P1.C");
  Tab();
  EXPECT_EQ(Rows(IDC_REFERENCES, 1), "P1.A\nP1.B\nP1.C\n");
}

// A colleague has put it in the place of another.
TEST_F(Network, AReferenceWithoutAPlaceHereGetsItWhenItIsChosenAgain) {
  EXPECT_EQ(parts->put_PointUsage(q.As<ISurveyObject>(), voskSurveyPointUsageFixed), S_OK);
  Open(parts.As<ISurveyObject>());
  Turn('P');
  // Q is the fourth reference. It has no coordinate, and refusing the question for one must not
  // throw it out of the list.
  driver.Click(Box(IDC_REFERENCES), {60, 26 + 3 * 17});
  driver.Next([&] { driver.Key(ui::VK_ESCAPE); });  // the question for its coordinate
  driver.Type(u"P1.Q");
  Tab();
  EXPECT_EQ(driver.StepsLeft(), 0u);
  EXPECT_EQ(Rows(IDC_REFERENCES, 1), "P1.A\nP1.B\nP1.C\nP1.Q\n");
}

// Nothing waits in it: the session could never end.
TEST_F(Network, ATypeWithoutAPointIsNoReference) {
  // Without fixed points the list is empty, so the click lands in the type cell of a row that has
  // no point.
  for (const auto& point : {a, b, c})
    EXPECT_EQ(parts->put_PointUsage(point.As<ISurveyObject>(), voskSurveyPointUsageNew), S_OK);
  Open(parts.As<ISurveyObject>());
  Turn('P');
  driver.Click(Box(IDC_REFERENCES), {155, 26});
  driver.Type(u"2");
  Tab();
  application->editor().StoreTyped();
  Save("type_without_point");
  // The page answers whether an entry is still waiting in it. A type alone must not count as one,
  // even after everything typed was to be stored.
  EXPECT_FALSE(ui::SendMessage(ui::GetParent(Box(IDC_REFERENCES)), ui::EM_CANUNDO));
}

}  // namespace
}  // namespace stationcraft

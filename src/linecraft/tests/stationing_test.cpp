// Stations along lines, typed and clicked in the running survey editor.
#include "common/editing/show_in_explorer.h"
#include "common/tool_forms/report_tab.h"
#include "common/tool_forms/testing/tool_test.h"
#include "geodb/testing/busy_database.h"
#include "geodb/testing/workspace.h"
#include "idl/host_layers.h"
#include "idl/linecraft.h"
#include "linecraft/resource_ids.h"
#include "linecraft/stationing/station_way.h"
#include "linecraft/tests/construction_test.h"
#include "linework/testing/cogo_dataset.h"
#include "ui/controls/controls.h"
#include "ui/drawing/text.h"

namespace linecraft {
namespace {

using namespace package_testing;

// Plays a user at the form for stations and offsets along a line: keys and clicks go in through
// the driver, and the tests compare what comes back in the fields, the list, the stored points and
// the vertices of the edit sketch. The basic fixture puts A at 0, 0 and B at 35, 0 and opens a new
// stationing, so an untouched line is 35 long. Typing goes wherever the focus has got to, hence
// the order and number of Tabs are part of a test. An answer to a question is queued with Next or
// Answer before the key that raises it, and StepsLeft tells whether it was used up. Further
// fixtures add a database that can be busy, coordinates in feet, and features picked in the map.
struct StationingTest : editor_testing::ToolTest<CogoDataset> {
  explicit StationingTest(int32_t reference = 26943) : ToolTest(reference) {
    // A to B runs along x. So x of a point without offset is its station, and a negative offset
    // shows as a positive y: -3 at station 20 gives 20, 3.
    NewPoint(u"A", 0, 0);
    NewPoint(u"B", 35, 0);
    NewInForm(CLSID_COGOStationAndOffsetClass);
  }
  // Leaves a field with Tab after typing, so the focus ends behind the last one filled. The next
  // call types there.
  void Fill(std::initializer_list<const char16_t*> texts) {
    for (const char16_t* text : texts) {
      driver.Type(text);
      Tab();
    }
  }
  // Whatever it had before.
  void PutAt(const Ref<IKVPoint>& point, double x, double y) {
    // Moves a stored point without typing anything in the form, which may have read the former
    // place already.
    const Ref<IKVCoordinate> place = NewCoordinate(x, y);
    EXPECT_EQ(point->AddCoordinate(place), S_OK);
    EXPECT_EQ(point->SetFixedCurrentCoordinate(place), S_OK);
    Store(point);
  }
  // Cells, one after the other.
  void Enter(std::initializer_list<const char16_t*> texts) {
    // Return leads from cell to cell in the list. An empty text leaves the cell as it is: no
    // offset is entered that way, and a new station takes the point name that is offered, such as
    // SP1.
    for (const char16_t* text : texts) {
      driver.Type(text);
      driver.Key(ui::VK_RETURN);
    }
  }
  // A line in three equal parts, with the offset and the point of each station.
  void DrawEvenly(std::initializer_list<const char16_t*> cells) {
    // Geometry type and feature creation are set before the first station gets its point, since
    // naming the points is what brings the vertices.
    EXPECT_EQ(common::FindEditSketch(editor)->put_GeometryType(hostGeometryPolyline), S_OK);
    EXPECT_EQ(tool->put_CreateFeature(VARIANT_TRUE), S_OK);
    Fill({u"A", u"B"});
    // Passes the type of stationing without changing it. A new one is Spaced, so the number of
    // equal parts comes next.
    Tab();
    Fill({u"3"});
    Tab();
    // The first row of the list. Further rows follow 18 pixels apart, so the second one is at 48.
    // One Return then leads from the given distance to the offset.
    driver.Click(Box(IDC_STATIONS_LIST), {60, 30});
    driver.Key(ui::VK_RETURN);
    Enter(cells);
    driver.Idle();
  }
  // The cell stays open.
  void RefuseAnOffset() {
    // Three stations of 10 fit in 35. The focus is in the offset of the first one when the x is
    // typed, and without a Return the cell keeps it.
    Fill({u"A", u"B", u"Fixed"});
    Tab();
    Fill({u"10"});
    driver.Type(u"x");
  }
  std::string List() { return Rows(IDC_STATIONS_LIST); }
  void Reopen() {
    // Fetched before the result sets are cleared, which closes the form on it. Opened again, the
    // form shows what is stored and not what its fields still held.
    const Ref<ISurveyObject> stationing = Active();
    ASSERT_EQ(editor->ClearResultSets(), S_OK);
    Open(stationing);
  }
};

TEST_F(StationingTest, AnEndThatIsImportedHasBeenNamedBefore) {
  // There is no C yet, but its name stays in the field. Once the point exists, the second refresh
  // finds it, and the length becomes 20 without further typing.
  Fill({u"A", u"C", u"Fixed"});
  EXPECT_EQ(explorer->Refresh(), S_OK);  // another file
  driver.Idle();
  NewPoint(u"C", 20, 0);
  EXPECT_EQ(explorer->Refresh(), S_OK);
  driver.Idle();
  EXPECT_EQ(Shown(IDC_STATIONS_LENGTH), u"20.000");
}

TEST_F(StationingTest, AnEndThatWasLeftWithoutACoordinateGetsOneWhenItIsNamedAgain) {
  const Ref<ISurvey> other = NewSurvey(u"Trees");
  // C has a coordinate in the other project alone, so the form has to ask before it can serve as
  // an end here.
  const auto end = NewPoint(u"C", other);
  EXPECT_EQ(end->AddCoordinate(NewCoordinate(20, 0, {}, other)), S_OK);
  Store(end);
  Fill({u"A"});
  // The first pass turns the question down and leaves C without a coordinate in this project.
  // Naming it once more has to ask again, and this time Return accepts.
  for (const ui::UINT answer : {ui::VK_ESCAPE, ui::VK_RETURN}) {
    driver.Key('T', {ui::VK_MENU});
    driver.Type(u"P2.C");
    // Queued before the Tab, which is what raises the question. A step left over would mean that
    // nothing was asked.
    driver.Next([&] { driver.Key(answer); });
    Tab();
    EXPECT_EQ(driver.StepsLeft(), 0u);
  }
  EXPECT_EQ(Shown(IDC_STATIONS_LENGTH), u"20.000");
}

TEST_F(StationingTest, FixedDistancesLeaveARemainder) {
  Save("stations_new");
  Fill({u"A", u"B", u"Fixed"});
  // Passes the field behind the type, where an arc could be given chords or angles instead of
  // distances.
  Tab();
  Fill({u"10"});
  Save("stations_fixed");
  EXPECT_EQ(Shown(IDC_STATIONS_DISTANCE), u"10.000");
  // The columns are distance, station, offset and point. The station stays empty until the row has
  // a point. 35 holds three times 10.
  EXPECT_EQ(List(), "10.000 m|||\n10.000 m|||\n10.000 m|||\n");
  // Two Tabs for a station, over its offset and its point, and one more: 2 * 3 + 1 = 7.
  for (int i = 0; i < 7; ++i) Tab();
  Save("stations_named");
  EXPECT_EQ(State(), voskSurveyObjectDataValid);
  const std::string named =
      "10.000 m|10.000 m||P1.SP1\n10.000 m|20.000 m||P1.SP2\n10.000 m|30.000 m||P1.SP3\n";
  EXPECT_EQ(List(), named);
  // 35 - 3 * 10.
  EXPECT_EQ(Shown(IDC_STATIONS_REMAINDER), u"5.000");
  Reopen();
  EXPECT_EQ(List(), named);
  EXPECT_EQ(Shown(IDC_STATIONS_DISTANCE), u"10.000");
}

TEST_F(StationingTest, DistancesAreCountedToWhereTheEndIsNow) {
  Fill({u"A", u"B", u"Fixed"});
  Tab();
  Fill({u"10"});
  PutAt(Find(u"B"), 75, 0);
  // 75 = 7 * 10 + 5 = 3 * 20 + 15. Counted on the former 35, the same distances would give three
  // stations and one.
  for (const auto& [distance, stations, rest] :
       {std::tuple{u"10.000", 7, u"5.000"}, std::tuple{u"20", 3, u"15.000"}}) {  // first the same one again
    Type(IDC_STATIONS_DISTANCE, distance);
    Tab();
    EXPECT_EQ(std::ranges::count(List(), '\n'), stations);
    EXPECT_EQ(Shown(IDC_STATIONS_REMAINDER), rest);
  }
}

TEST_F(StationingTest, TheSameDistanceLeavesNoStationWhereTheLineHasNoRoomForIt) {
  Fill({u"A", u"B", u"Fixed"});
  Tab();
  Fill({u"10"});
  PutAt(Find(u"B"), 8, 0);
  Compute();
  // The stations at 10, 20 and 30 are still there, while the line now ends at 8.
  EXPECT_TRUE(Shown(IDC_STATIONS_WAY).starts_with(u"The last stations lie beyond the end"));
  // The text equals the distance in use, yet it must be taken as a new entry: 10 doesn't fit in 8,
  // so the list becomes empty. The field keeps the 10.000 although no station is left to tell it.
  Type(IDC_STATIONS_DISTANCE, u"10.000");
  Tab();
  EXPECT_EQ(List(), "");
  EXPECT_EQ(Shown(IDC_STATIONS_DISTANCE), u"10.000");
}

TEST_F(StationingTest, ANewOneDoesntBeginBehindTheReport) {
  // With the report in front, the new stationing has to bring its fields back, or the names typed
  // next would go nowhere.
  Turn('R');
  NewInForm(CLSID_COGOStationAndOffsetClass);
  Fill({u"A", u"B"});
  EXPECT_EQ(Shown(IDC_STATIONS_FROM), u"P1 A");
  EXPECT_EQ(Shown(IDC_STATIONS_TO), u"P1 B");
}

TEST_F(StationingTest, AnEndThatIsNamedInFullAgainStaysTheSame) {
  Fill({u"A", u"B"});
  driver.Click(Box(IDC_STATIONS_FROM), {100, 8});
  driver.Key('A', {ui::VK_CONTROL});
  // The field shows "P1 A" with a blank, while the name is typed with a dot. Both mean the same
  // point.
  Fill({u"P1.A"});
  EXPECT_EQ(Shown(IDC_STATIONS_FROM), u"P1 A");
}

// The busy database comes first among the bases, so it is constructed before the fixture that
// works on it and destroyed after it.
struct BusyStationingTest : geodb::testing::BusyDatabase, StationingTest {};

// The next distance would be stored without them.
TEST_F(BusyStationingTest, EndsThatCouldntBeReadStay) {
  Fill({u"A", u"B", u"Fixed"});
  Tab();
  Fill({u"10"});
  for (int i = 0; i < 7; ++i) Tab();
  const std::string stations = List();
  // Busy during the refresh alone. When 12 is typed the database answers again, so what is tested
  // is an end that failed to be read, not a store that fails.
  busy = true;
  EXPECT_EQ(tool->Refresh(), S_OK);
  busy = false;
  Type(IDC_STATIONS_DISTANCE, u"12");
  driver.Answer(ui::IDOK);
  Tab();
  EXPECT_EQ(driver.StepsLeft(), 0u);
  Reopen();
  EXPECT_EQ(Shown(IDC_STATIONS_FROM), u"P1 A");
  EXPECT_EQ(Shown(IDC_STATIONS_TO), u"P1 B");
  // Still three stations of 10: the 12 was turned down with the message, not stored.
  EXPECT_EQ(List(), stations);
}

TEST_F(StationingTest, StationsThatFallAwayTakeTheirPointsAlong) {
  Fill({u"A", u"B", u"Fixed"});
  Tab();
  Fill({u"10"});
  for (int i = 0; i < 7; ++i) Tab();
  // A, B and the three stations.
  EXPECT_EQ(Count(u"Point"), 5);
  Type(IDC_STATIONS_DISTANCE, u"30");
  Tab();
  // 30 fits once. The first station keeps its point and moves it from 10 to 30; SP2 and SP3 go,
  // which leaves A, B and SP1.
  EXPECT_EQ(List(), "30.000 m|30.000 m||P1.SP1\n");
  EXPECT_EQ(Count(u"Point"), 3);
}

TEST_F(StationingTest, WhoRefusesManyStationsKeepsTheOldOnesAndTheirDistance) {
  Fill({u"A", u"B", u"Fixed"});
  Tab();
  // 35 / 3 gives 11 stations, enough to be asked about.
  driver.Next([&] { driver.Click(ui::IDYES); });
  Fill({u"3"});
  driver.Key('S', {ui::VK_MENU});
  // Five equal parts of 7 replace the 11 stations.
  Fill({u"Spaced", u"5"});
  driver.Key('S', {ui::VK_MENU});
  // Back at Fixed the earlier 3 would count again and make 11 stations, so the question returns.
  // After the refusal the five stations of 7 stay, and their distance takes the place of the 3.
  driver.Next([&] { driver.Click(ui::IDNO); });
  Fill({u"Fixed"});
  EXPECT_EQ(driver.StepsLeft(), 0u);
  EXPECT_EQ(List(), "7.000 m|||\n7.000 m|||\n7.000 m|||\n7.000 m|||\n7.000 m|||\n");
  EXPECT_EQ(Shown(IDC_STATIONS_DISTANCE), u"7.000");
}

// The label of the field in use is bold.
TEST_F(StationingTest, TheirCountIsNamedInFull) {
  Fill({u"A", u"B"});
  Tab();
  EXPECT_EQ(ui::GetFocus(), Box(IDC_STATIONS_COUNT));
  const ui::HWND label = Box(IDC_STATIONS_COUNT_LABEL);
  // Asked of the label while its field has the focus, so the text is measured in the font that
  // needs the most room.
  const auto font = static_cast<ui::HFONT>(ui::SendMessage(label, ui::WM_GETFONT));
  EXPECT_LE(ui::MeasureText(font, ui::GetWindowText(label)).cx, ui::GetClientRect(label).right);
}

TEST_F(StationingTest, EvenStationsNeedAllTheirPoints) {
  Fill({u"A", u"B"});
  Tab();
  driver.Next([&] { driver.Click(ui::IDNO); });
  Fill({u"11"});
  // The refused number is taken out of the field, so the next one is typed into an empty field.
  EXPECT_EQ(Shown(IDC_STATIONS_COUNT), u"") << "many are asked for first";
  driver.Next([&] {
    // The number doesn't fit in 32 bits. The message has to quote it as it was typed, not what a
    // conversion would leave of it.
    EXPECT_NE(driver.Text().find(u"12345678901 segments are too many"), std::u16string::npos);
    driver.Click(ui::IDOK);
  });
  Fill({u"12345678901"});
  EXPECT_EQ(driver.StepsLeft(), 0u);
  Fill({u"4"});
  // 35 / 4 = 8.75. The last part ends in B itself and has its point from the start; the other
  // three still need theirs, which keeps the stationing incomplete.
  EXPECT_EQ(List(), "8.750 m|||\n8.750 m|||\n8.750 m|||\n8.750 m|35.000 m||P1.B\n");
  EXPECT_EQ(State(), voskSurveyObjectDataIncomplete);
  driver.Key(ui::VK_SUBTRACT);  // no distance can be meant here
  driver.Type(u"2");
  // Offset and point of three stations. The fourth row is the end and asks for neither.
  for (int i = 0; i < 6; ++i) Tab();
  EXPECT_EQ(State(), voskSurveyObjectDataValid);
  EXPECT_EQ(List(),
            "8.750 m|8.750 m|-2.000 m|P1.SP1\n8.750 m|17.500 m||P1.SP2\n8.750 m|26.250 m||P1.SP3\n"
            "8.750 m|35.000 m||P1.B\n");
  Turn('T');
  Turn('R');
  Save("stations_report");
  // The notice stands in the report of a stationing without a result; here the result is complete.
  EXPECT_FALSE(Box(common::ReportTab::kNotice));
}

TEST_F(StationingTest, EvenStationsDrawALineToTheEnd) {
  EXPECT_EQ(common::FindEditSketch(editor)->put_GeometryType(hostGeometryPolyline), S_OK);
  EXPECT_EQ(tool->put_CreateFeature(VARIANT_TRUE), S_OK);
  Fill({u"A", u"B"});
  Tab();
  Fill({u"2"});
  for (int i = 0; i < 3; ++i) Tab();
  const std::string end = IdOf(Find(u"B")) + " 35 0; ";
  // Places are written in whole metres: 35 / 2 = 17.5 shows as 18. B closes the line without being
  // typed as a station.
  EXPECT_EQ(VerticesDrawnIn(editor), IdOf(Find(u"SP1")) + " 18 0; " + end);
  Type(IDC_STATIONS_COUNT, u"4");
  for (int i = 0; i < 9; ++i) Tab();
  // 8.75, 17.5 and 26.25. SP1 moves back to the first quarter, and the new points go in before B,
  // not behind it.
  EXPECT_EQ(VerticesDrawnIn(editor), IdOf(Find(u"SP1")) + " 9 0; " + IdOf(Find(u"SP2")) + " 18 0; " +
                                         IdOf(Find(u"SP3")) + " 26 0; " + end);
  Type(IDC_STATIONS_COUNT, u"2");
  for (int i = 0; i < 3; ++i) Tab();
  // SP2 and SP3 have fallen away and taken their vertices along. SP1 and B were drawn before and
  // must not come twice.
  EXPECT_EQ(VerticesDrawnIn(editor), IdOf(Find(u"SP1")) + " 18 0; " + end) << "once";
}

// Though the form is read anew in between, a name is typed again, and there are more of them later.
TEST_F(StationingTest, EvenStationsAreDrawnOnceEach) {
  const auto sketch = common::FindEditSketch(editor);
  // Goes to the point of a row: the click lands on its distance, and two empty entries pass
  // distance and offset. Of three texts, the first names this station, the second is the offset of
  // the next one, the third its name.
  const auto name = [&](int row, std::initializer_list<const char16_t*> typed) {
    EXPECT_EQ(tool->put_CreateFeature(VARIANT_TRUE), S_OK);
    driver.Click(Box(IDC_STATIONS_LIST), {60, 30 + 18 * row});
    Enter({u"", u""});
    Enter(typed);
    driver.Idle();
  };
  // Looks the ids up when it is called, so the names must exist by then. The stations here have no
  // offset, hence the 0 for y.
  const auto drawn = [&](std::initializer_list<std::pair<const char16_t*, const char*>> stations) {
    std::string text;
    for (const auto& [called, place] : stations) text += IdOf(Find(called)) + " " + place + " 0; ";
    return text;
  };
  EXPECT_EQ(sketch->put_GeometryType(hostGeometryPolyline), S_OK);
  Fill({u"A", u"B"});
  Tab();
  Fill({u"3"});
  Tab();
  name(0, {u"L1", u"", u"L2"});
  // 35 / 3 = 11.667 and 23.333, rounded.
  EXPECT_EQ(VerticesDrawnIn(editor), drawn({{u"L1", "12"}, {u"L2", "23"}, {u"B", "35"}}));
  Undo();
  // The undo takes back the name of the second station. The first still has its point, but nothing
  // is drawn until the other has one too; naming L2 again then draws the whole line.
  EXPECT_EQ(VerticesDrawnIn(editor), "");
  name(1, {u"L2"});
  EXPECT_EQ(VerticesDrawnIn(editor), drawn({{u"L1", "12"}, {u"L2", "23"}, {u"B", "35"}}));

  name(0, {});
  // F2 opens the cell with its text, so that it can be emptied. A mere Return would keep the name.
  driver.Key(ui::VK_F2);
  driver.Key('A', {ui::VK_CONTROL});
  driver.Key(ui::VK_DELETE);
  driver.Key(ui::VK_RETURN);
  driver.Idle();
  // Once the line is drawn, a station without a name costs its own vertex and leaves the others.
  EXPECT_EQ(VerticesDrawnIn(editor), drawn({{u"L2", "23"}, {u"B", "35"}}));
  name(0, {u"L3"});
  // L3 takes the first place again. Appended, it would stand behind B, and the line would run
  // back.
  EXPECT_EQ(VerticesDrawnIn(editor), drawn({{u"L3", "12"}, {u"L2", "23"}, {u"B", "35"}}));

  EXPECT_EQ(sketch->put_GeometryType(hostGeometryPolyline), S_OK);  // finished
  Type(IDC_STATIONS_COUNT, u"5");
  Tab();
  Reopen();
  name(2, {u"L4", u"", u"L5"});
  // Five parts of 7 put the third and fourth station at 21 and 28. The points of the finished
  // line, B among them, are not drawn into the new one.
  EXPECT_EQ(VerticesDrawnIn(editor), drawn({{u"L4", "21"}, {u"L5", "28"}}));
}

// While another one has no name yet, after the form was read anew, and down to the last one.
TEST_F(StationingTest, EvenStationsThatAreNamedAnewOrLetGo) {
  EXPECT_EQ(common::FindEditSketch(editor)->put_GeometryType(hostGeometryPolyline), S_OK);
  // As above, but the cell is emptied before the new name is typed, so an empty text lets the
  // point go.
  const auto name = [&](int row, const char16_t* typed) {
    EXPECT_EQ(tool->put_CreateFeature(VARIANT_TRUE), S_OK);
    driver.Click(Box(IDC_STATIONS_LIST), {60, 30 + 18 * row});
    Enter({u"", u""});
    driver.Key(ui::VK_F2);
    driver.Key('A', {ui::VK_CONTROL});
    driver.Key(ui::VK_DELETE);
    Enter({typed});
    driver.Idle();
  };
  const std::string end = IdOf(Find(u"B")) + " 35 0; ";
  Fill({u"A", u"B"});
  Tab();
  Fill({u"3"});
  Tab();
  // The second station loses its name before the first changes from L1 to L3. The vertex of L1 has
  // to go although the row beside it has no point at that moment.
  for (const auto& [row, typed] : {std::pair{0, u"L1"}, {1, u"L2"}, {1, u""}, {0, u"L3"}, {1, u"L4"}})
    name(row, typed);
  EXPECT_EQ(VerticesDrawnIn(editor), IdOf(Find(u"L3")) + " 12 0; " + IdOf(Find(u"L4")) + " 23 0; " + end);
  Reopen();
  EXPECT_EQ(tool->put_CreateFeature(VARIANT_TRUE), S_OK);
  Type(IDC_STATIONS_COUNT, u"2");
  Tab();
  // 35 / 2 = 17.5. L3 stays with the first station and moves there, L4 falls away with the second.
  EXPECT_EQ(VerticesDrawnIn(editor), IdOf(Find(u"L3")) + " 18 0; " + end);
  name(0, u"");
  // With the last named station gone, B would be a line of one vertex, so it goes too.
  EXPECT_EQ(VerticesDrawnIn(editor), "");
}

// On the other side of a road the end would be a lamp on its axis.
TEST_F(StationingTest, StationsBesideTheLineDontLeadToItsEnd) {
  DrawEvenly({u"-5", u"L1", u"-5", u"L2"});
  // 5 to the left of thirds of the line. Both stations lie beside it, so B is left out.
  EXPECT_EQ(VerticesDrawnIn(editor), IdOf(Find(u"L1")) + " 12 5; " + IdOf(Find(u"L2")) + " 23 5; ");
  Type(IDC_STATIONS_COUNT, u"2");
  Tab();
  // The first row keeps offset and point at 17.5. The second is now the end, which is B without
  // offset: the -5 and L2 of the former second station don't pass to it.
  EXPECT_EQ(List(), "17.500 m|17.500 m|-5.000 m|P1.L1\n17.500 m|35.000 m||P1.B\n");
}

// As a bay in a kerb.
TEST_F(StationingTest, OneStationBesideTheLineLeavesItsEnd) {
  // The second station has no offset. As the vertices have come back to the line by then, B
  // follows as usual.
  DrawEvenly({u"-5", u"L1", u"", u"L2"});
  EXPECT_EQ(VerticesDrawnIn(editor),
            IdOf(Find(u"L1")) + " 12 5; " + IdOf(Find(u"L2")) + " 23 0; " + IdOf(Find(u"B")) + " 35 0; ");
}

// As lamps that are saved: the new ones come to them.
TEST_F(StationingTest, TheEndOfAFinishedLineIsNotDrawnAgain) {
  const auto sketch = common::FindEditSketch(editor);
  EXPECT_EQ(sketch->put_GeometryType(hostGeometryPolyline), S_OK);
  EXPECT_EQ(tool->put_CreateFeature(VARIANT_TRUE), S_OK);
  Fill({u"A", u"B"});
  Tab();
  Fill({u"2"});
  for (int i = 0; i < 3; ++i) Tab();
  // Setting the geometry type again finishes the sketch, so the vertices seen below belong to a
  // new one.
  EXPECT_EQ(sketch->put_GeometryType(hostGeometryPolyline), S_OK);
  Type(IDC_STATIONS_COUNT, u"4");
  for (int i = 0; i < 9; ++i) Tab();
  // SP1 and B belong to the finished line. SP1 moves to 8.75 but isn't drawn a second time; the
  // two new points make up the new sketch.
  EXPECT_EQ(VerticesDrawnIn(editor), IdOf(Find(u"SP2")) + " 18 0; " + IdOf(Find(u"SP3")) + " 26 0; ");
}

TEST_F(StationingTest, TheirNumberOutlivesAnotherType) {
  Fill({u"A", u"B"});
  Tab();
  Fill({u"4"});
  Turn('S');
  Fill({u"Fixed"});
  Tab();
  Fill({u"5"});
  EXPECT_EQ(List(), "5.000 m|||\n5.000 m|||\n5.000 m|||\n5.000 m|||\n5.000 m|||\n5.000 m|||\n5.000 m|||\n");
  Turn('S');
  Fill({u"Spaced"});
  // The 4 that was typed under this type, not the 7 stations that Fixed made in the meantime.
  EXPECT_EQ(Shown(IDC_STATIONS_COUNT), u"4");
}

// What can't be typed is passed over.
TEST_F(StationingTest, GivenDistancesLeadToTheOffset) {
  Fill({u"A", u"B"});
  Tab();
  Fill({u"3"});
  // Starts in the offset of the first row. After L1, Return leads straight to the offset of the
  // second row, because the distances follow from the number. The -2 would otherwise be taken for
  // a distance.
  Enter({u"", u"L1", u"-2", u"L2"});
  EXPECT_EQ(List(), "11.667 m|11.667 m||P1.L1\n11.667 m|23.333 m|-2.000 m|P1.L2\n11.667 m|35.000 m||P1.B\n");
}

TEST_F(StationingTest, StationsAreTypedOneByOne) {
  Fill({u"A", u"B", u"Variable"});
  Enter({u"20", u"-3", u"", u"10", u"", u""});
  // The type of a segment stands in front here. Stations add up, 20 + 10 = 30, and an empty row
  // waits below for the next one.
  EXPECT_EQ(List(),
            "Distance|20.000 m|20.000 m|-3.000 m|P1.SP1\nDistance|10.000 m|30.000 m||P1.SP2\nDistance||||\n");
  ExpectAt(Find(u"SP1"), 20, 3);
  const std::string stations = List();
  const std::u16string steps = Steps();
  const auto insert = [&] {
    driver.Next([&] { driver.ClickMenuItem(u"Insert"); });
    driver.RightClick(Box(IDC_STATIONS_LIST), {60, 48});
  };
  // Inserts before the second row, whose menu is opened at 48. Nothing is typed in the new row, so
  // the undo has to remove it without taking back the station entered before.
  insert();
  EXPECT_NE(List(), stations);
  Undo();
  EXPECT_EQ(List(), stations);
  EXPECT_EQ(Steps(), steps);
  insert();
  Enter({u"4", u"", u""});
  // 20 + 4 = 24, and what follows is counted on from there: SP2 moves from 30 to 34. The new point
  // is SP3, since SP2 is in use.
  EXPECT_EQ(List(),
            "Distance|20.000 m|20.000 m|-3.000 m|P1.SP1\nDistance|4.000 m|24.000 m||P1.SP3\n"
            "Distance|10.000 m|34.000 m||P1.SP2\n");
}

TEST_F(StationingTest, AnInsertedStationIsACornerInItsPlace) {
  EXPECT_EQ(common::FindEditSketch(editor)->put_GeometryType(hostGeometryPolyline), S_OK);
  EXPECT_EQ(tool->put_CreateFeature(VARIANT_TRUE), S_OK);
  Fill({u"A", u"B", u"Variable"});
  Enter({u"20", u"", u"", u"10", u"", u""});
  driver.Next([&] { driver.ClickMenuItem(u"Insert"); });
  driver.RightClick(Box(IDC_STATIONS_LIST), {60, 48});
  Enter({u"4", u"", u""});
  driver.Idle();
  // SP3 was named last but is drawn between the others. Distances typed one by one don't lead to
  // B.
  EXPECT_EQ(VerticesDrawnIn(editor),
            IdOf(Find(u"SP1")) + " 20 0; " + IdOf(Find(u"SP3")) + " 24 0; " + IdOf(Find(u"SP2")) + " 34 0; ");
}

TEST_F(StationingTest, ADistanceThatWasTakenOutIsTypedAgain) {
  Fill({u"A", u"B", u"Variable"});
  Enter({u"10", u"-2", u"", u"5", u"", u""});
  const std::string stations = List();
  // Both passes take the first distance out. The first brings it back by an undo, the second
  // leaves it out and goes on to type another.
  for (const bool undoes : {true, false}) {
    driver.Click(Box(IDC_STATIONS_LIST), {150, 30});
    driver.Key(ui::VK_F2);
    driver.Key('A', {ui::VK_CONTROL});
    driver.Key(ui::VK_DELETE);
    driver.Key(ui::VK_RETURN);
    // Without its distance the first station loses its point and keeps its offset. The second is
    // counted from A: 5 instead of 15.
    EXPECT_EQ(List(), "Distance|||-2.000 m|\nDistance|5.000 m|5.000 m||P1.SP2\nDistance||||\n");
    EXPECT_FALSE(ui::HoldsTyped(Form())) << "it is stored so";
    if (!undoes) break;
    Undo();
    EXPECT_EQ(List(), stations);
  }
  driver.Click(Box(IDC_STATIONS_LIST), {150, 30});
  Enter({u"12", u"", u""});
  // 12 + 5. The second station counts on from the new distance.
  ExpectAt(Find(u"SP2"), 17, 0);
}

// Typed over the first one, a distance would move all stations.
TEST_F(StationingTest, TypingGoesOnAfterAnUndo) {
  Fill({u"A", u"B", u"Variable"});
  Enter({u"10", u"", u"", u"5"});
  Undo();
  Redo();
  Enter({u"7"});
  Undo();
  Enter({u"8", u"", u""});
  // The 8 stands in a row of its own below the 5 that the redo brought back: 10 + 5 + 8 = 23. The
  // 5 has no point and so shows no station, but it counts.
  EXPECT_EQ(List(),
            "Distance|10.000 m|10.000 m||P1.SP1\nDistance|5.000 m|||\n"
            "Distance|8.000 m|23.000 m||P1.SP2\nDistance||||\n");
  driver.Next([&] { driver.ClickMenuItem(u"Insert"); });
  driver.RightClick(Box(IDC_STATIONS_LIST), {60, 48});
  Enter({u"1"});
  Undo();
  Enter({u"2", u"", u""});
  // The 2 takes the inserted row from which the 1 was undone: 10 + 2 = 12, then 12 + 5 + 8 = 25.
  EXPECT_EQ(List(),
            "Distance|10.000 m|10.000 m||P1.SP1\nDistance|2.000 m|12.000 m||P1.SP3\n"
            "Distance|5.000 m|||\nDistance|8.000 m|25.000 m||P1.SP2\n");
  for (int i = 0; i < 2; ++i) Undo();  // its point, then its distance
  Enter({u"3", u"", u""});
  // Again the same row, now with 3: 13 and 26. The new point is SP4, the name SP3 isn't given out
  // a second time.
  EXPECT_EQ(List(),
            "Distance|10.000 m|10.000 m||P1.SP1\nDistance|3.000 m|13.000 m||P1.SP4\n"
            "Distance|5.000 m|||\nDistance|8.000 m|26.000 m||P1.SP2\n");
}

TEST_F(StationingTest, AmongEqualDistancesTypingGoesOnAfterAnUndo) {
  Fill({u"A", u"B", u"Variable"});
  Enter({u"5", u"", u"", u"5", u"", u""});
  const auto insert = [&](std::initializer_list<const char16_t*> typed) {
    driver.Next([&] { driver.ClickMenuItem(u"Insert"); });
    driver.RightClick(Box(IDC_STATIONS_LIST), {60, 48});
    Enter(typed);
  };
  // Three rows now read 5. After the undos their values can't tell which place was left, so the
  // form has to know the row itself: the 3 belongs between the other two, 5 + 3 + 5 = 13.
  insert({u"5", u"", u""});
  for (int i = 0; i < 2; ++i) Undo();  // its point, then its distance
  Enter({u"3"});
  EXPECT_EQ(List(),
            "Distance|5.000 m|5.000 m||P1.SP1\nDistance|3.000 m|||\nDistance|5.000 m|13.000 m||P1.SP2\n");
  insert({u"3"});
  Undo();
  Enter({u"4"});
  EXPECT_EQ(List(),
            "Distance|5.000 m|5.000 m||P1.SP1\nDistance|4.000 m|||\nDistance|3.000 m|||\n"
            "Distance|5.000 m|17.000 m||P1.SP2\n");
  insert({u"4"});
  driver.Click(Box(IDC_STATIONS_LIST), {150, 84});  // of no matter
  Undo();
  Enter({u"1"});
  // The 1 goes into the second row, where the undone 4 had been inserted, although the click went
  // to the fourth row, 84 = 30 + 3 * 18. 5 + 1 + 4 + 3 + 5 = 18.
  EXPECT_EQ(List(),
            "Distance|5.000 m|5.000 m||P1.SP1\nDistance|1.000 m|||\nDistance|4.000 m|||\n"
            "Distance|3.000 m|||\nDistance|5.000 m|18.000 m||P1.SP2\n");
}

TEST_F(StationingTest, AnOffsetWaitsForItsDistance) {
  Fill({u"A", u"B", u"Variable"});
  const std::u16string steps = Steps();
  for (const bool typesOn : {false, true}) {
    // Passes the empty distance.
    Tab();
    driver.Type(u"-2");
    driver.Key(ui::VK_RETURN);
    EXPECT_EQ(List(), "Distance|||-2.000 m|\n");
    EXPECT_TRUE(ui::HoldsTyped(Form())) << "who leaves is asked";
    if (typesOn) continue;
    Undo();
    EXPECT_EQ(List(), "Distance||||\n");
    // The offset alone wasn't stored. Its undo is a matter of the form and must not use up a step
    // of the editor.
    EXPECT_EQ(Steps(), steps);
  }
  driver.Key(ui::VK_RETURN);  // on to the next one
  EXPECT_EQ(List(), "Distance|||-2.000 m|\nDistance||||\n");
  driver.Click(Box(IDC_STATIONS_LIST), {150, 30});
  // The empty second text leaves the waiting -2 in its cell. With the distance there, it puts the
  // point at 10, 2, and nothing is held back any longer.
  Enter({u"10", u"", u""});
  EXPECT_FALSE(ui::HoldsTyped(Form()));
  ExpectAt(Find(u"SP1"), 10, 2);
}

TEST_F(StationingTest, ProportionIsntTickedWhileADistanceIsRefused) {
  Fill({u"A", u"B", u"Variable"});
  // This text can't be read as a distance, so its cell stays open and the click on the box must
  // not get past it.
  driver.Type(u"5,5");
  driver.Click(Box(IDC_STATIONS_PROPORTION));
  EXPECT_FALSE(ui::IsChecked(Box(IDC_STATIONS_PROPORTION)));
}

TEST_F(StationingTest, NothingTypedMakesNoEvenStation) {
  Fill({u"A", u"B", u"Variable"});
  Turn('S');
  Fill({u"Spaced"});
  // The empty row that waits under Variable is no station. Counted as one, it would show a 1 here.
  EXPECT_EQ(Shown(IDC_STATIONS_COUNT), u"");
}

TEST_F(StationingTest, FixedDistancesDontKeepWhatVariableOnesHad) {
  Fill({u"A", u"B", u"Variable"});
  Enter({u"10", u"", u""});
  driver.Click(Box(IDC_STATIONS_PROPORTION));
  // The single distance is stretched over the whole line, so its point lies on the end.
  ExpectAt(Find(u"SP1"), 35, 0);
  driver.Key('S', {ui::VK_MENU});
  Fill({u"Fixed"});
  // The 10 is taken over as it was typed, together with its point, but not the stretching: SP1
  // comes back from 35 to 10. No further stations are added unasked.
  EXPECT_EQ(List(), "10.000 m|10.000 m||P1.SP1\n");
  ExpectAt(Find(u"SP1"), 10, 0);
}

TEST_F(StationingTest, ASurveyedPointIsntMovedUnasked) {
  const auto p = NewPoint(u"P", 20, 30);
  Fill({u"A", u"B", u"Variable"});
  Enter({u"20", u""});
  const int points = Count(u"Point");
  // P has been surveyed at 20, 30, so using it as a station has to ask first. These keys meet the
  // question as if the typist hadn't noticed it; none of them may move P.
  driver.Next([&] {
    driver.Key(ui::VK_RETURN);
    for (const char16_t* typed : {u"5", u"2"}) {  // slowly, without looking up: the next station
      driver.Type(typed);
      driver.Advance(700);
      driver.Key(ui::VK_RETURN);
    }
    driver.Advance(300);
    driver.Key(ui::VK_RETURN);
  });
  Enter({u"P"});
  EXPECT_EQ(driver.StepsLeft(), 0u);
  driver.Type(u"P");
  // The second try ends with a plain No, raised by the click that leaves the cell.
  driver.Next([&] { driver.Click(ui::IDNO); });
  driver.Click(Box(IDC_STATIONS_LIST), {130, 30});  // its distance
  Enter({u"7"});
  EXPECT_EQ(Compute(), voskSurveyComputationStateValid);
  // Both tries to name P were turned down, so computing must not make up a point for the station
  // either.
  EXPECT_EQ(Count(u"Point"), points) << "nobody has named one";
  Enter({u"", u"Q"});
  EXPECT_EQ(List(), "Distance|7.000 m|7.000 m||P1.Q\nDistance||||\n");
  ExpectAt(p, 20, 30);
}

TEST_F(StationingTest, ComputingBringsBackTheDistanceOfTheStations) {
  Fill({u"A", u"B", u"Fixed"});
  Tab();
  Fill({u"10"});
  Type(IDC_STATIONS_DISTANCE, u"1");
  // 1 on a line of 35 would make 35 stations.
  driver.Next([&] { driver.Click(ui::IDNO); });
  Tab();
  // The field holds no usable distance now, while the stations of 10 are still there. Computing
  // reads the 10 back from them.
  EXPECT_EQ(Shown(IDC_STATIONS_DISTANCE), u"0.000");
  Compute();
  EXPECT_EQ(Shown(IDC_STATIONS_DISTANCE), u"10.000");
}

TEST_F(StationingTest, ARefusedNumberGivesWayToThatOfTheStations) {
  Fill({u"A", u"B"});
  Tab();
  Fill({u"3"});
  const std::u16string steps = Steps();
  for (const bool undoes : {true, false}) {
    Type(IDC_STATIONS_COUNT, u"11");
    driver.Next([&] { driver.Click(ui::IDNO); });
    Tab();
    EXPECT_EQ(Shown(IDC_STATIONS_COUNT), u"");
    driver.Type(u"5");
    driver.Key(ui::VK_BACK);
    // The field is empty again after the Backspace. Leaving it or undoing both bring back the 3 of
    // the stations, and the undo ends there: the steps of the editor stay the same.
    undoes ? Undo() : Tab();
    EXPECT_EQ(Shown(IDC_STATIONS_COUNT), u"3");
    EXPECT_EQ(Steps(), steps);
  }
}

TEST_F(StationingTest, AnotherLineGetsTheDistanceOfTheStationsAfterOneWasRefused) {
  NewPoint(u"C", 55, 0);
  Fill({u"A", u"B", u"Fixed"});
  Tab();
  Fill({u"10"});
  Type(IDC_STATIONS_DISTANCE, u"1");
  driver.Next([&] { driver.Click(ui::IDNO); });
  Tab();
  Turn('T');
  Fill({u"C"});
  EXPECT_EQ(Shown(IDC_STATIONS_LENGTH), u"55.000");
  // The refused 1 is forgotten. 55 = 5 * 10 + 5, so the 10 of the former stations makes two more
  // of them.
  EXPECT_EQ(List(), "10.000 m|||\n10.000 m|||\n10.000 m|||\n10.000 m|||\n10.000 m|||\n");
  EXPECT_EQ(Shown(IDC_STATIONS_DISTANCE), u"10.000");
}

TEST_F(StationingTest, WhoLeavesARefusedOffsetTypesWhereHeHasGone) {
  RefuseAnOffset();
  Type(IDC_STATIONS_DISTANCE, u"15");
  EXPECT_EQ(Shown(IDC_STATIONS_DISTANCE), u"15");
  driver.Key('F', {ui::VK_MENU});
  driver.Type(u"B");
  // Completed from the single letter, before the field is left.
  EXPECT_EQ(Shown(IDC_STATIONS_FROM), u"P1 B");
  driver.Key('F', {ui::VK_MENU});
  driver.Type(u"A");
  driver.Click(Box(IDC_STATIONS_LIST), {270, 30});
  driver.Key('A', {ui::VK_CONTROL});
  driver.Type(u"2");
  driver.Click(Box(IDC_STATIONS_TYPE));
  // 35 / 15 gives two stations. The distance typed while the x stood in the cell counts as soon as
  // the offset can be read.
  EXPECT_EQ(List(), "15.000 m||2.000 m|\n15.000 m|||\n");
}

TEST_F(StationingTest, WhoGoesOnWithoutARefusedOffsetKeepsWhatHeTypedBesideIt) {
  RefuseAnOffset();
  Type(IDC_STATIONS_DISTANCE, u"15");
  driver.Answer(ui::IDYES);
  // Yes gives up the x alone. The 15 that waited beside it is stored, as the two rows show after
  // reopening.
  EXPECT_TRUE(common::MayLeaveForm(editor));
  EXPECT_EQ(driver.StepsLeft(), 0u);
  Reopen();
  EXPECT_EQ(List(), "15.000 m|||\n15.000 m|||\n");
}

TEST_F(StationingTest, ALineThatWaitedGoesOnFromItsFormerEnd) {
  NewPoint(u"C", 35, 40);
  RefuseAnOffset();
  driver.Key('F', {ui::VK_MENU});
  // B is still the end when it is typed as the start. C follows before the offset is mended, so
  // the line that is then taken has two different ends: from 35, 0 to 35, 40.
  Fill({u"B", u"C"});
  driver.Click(Box(IDC_STATIONS_LIST), {270, 30});
  driver.Key('A', {ui::VK_CONTROL});
  driver.Type(u"2");
  driver.Click(Box(IDC_STATIONS_TYPE));
  EXPECT_EQ(Shown(IDC_STATIONS_FROM), u"P1 B");
  EXPECT_EQ(Shown(IDC_STATIONS_TO), u"P1 C");
  EXPECT_EQ(Shown(IDC_STATIONS_LENGTH), u"40.000");
}

TEST_F(StationingTest, AnotherEndIsTypedWhereOneWasRefused) {
  NewPoint(u"C", 0, 40);
  driver.Next([&] { driver.Click(ui::IDOK); });  // used already
  // The second A is refused because the start has it already. The focus stays in that field, and C
  // goes there.
  Fill({u"A", u"A", u"C"});
  EXPECT_EQ(driver.StepsLeft(), 0u);
  EXPECT_EQ(Shown(IDC_STATIONS_LENGTH), u"40.000");
}

TEST_F(StationingTest, ATypeChosenInTheOpenListLeadsOnToItsFields) {
  Fill({u"A", u"B"});
  driver.Key(ui::VK_F4);
  driver.Key(ui::VK_DOWN);
  // Two Tabs as after a typed type. The first one must not be spent on closing the open list, or
  // the 10 would be typed a field too early.
  Tab();
  Tab();
  Fill({u"10"});
  EXPECT_EQ(Shown(IDC_STATIONS_DISTANCE), u"10.000");
}

TEST_F(StationingTest, ASlipInTheDistanceIsRefused) {
  Fill({u"A", u"B", u"Fixed"});
  Tab();
  driver.Next([&] {
    EXPECT_NE(driver.Text().find(u"too many"), std::u16string::npos);
    driver.Click(ui::IDOK);
  });
  // 35 / 0.0000001 would make 350 million stations. So many are refused outright, not asked about.
  Fill({u"0.0000001"});
  EXPECT_EQ(driver.StepsLeft(), 0u);
  EXPECT_EQ(List(), "");
  VARIANT_BOOL edited = VARIANT_TRUE;
  EXPECT_EQ(Active()->IsDirty(&edited), S_OK);
  EXPECT_FALSE(edited) << "nothing of it waits for the next change";
}

TEST_F(StationingTest, AnUnknownEndLeavesItIncomplete) {
  Fill({u"A", u"B"});
  Tab();
  Fill({u"2"});
  Turn('F');
  Fill({u"ZZ"});
  Type(IDC_STATIONS_COUNT, u"3");
  Tab();
  EXPECT_EQ(Shown(IDC_STATIONS_FROM), u"P1 ZZ");
  EXPECT_EQ(State(), voskSurveyObjectDataIncomplete);
  Ref<ISurveyPoint> stored;
  Active().As<ICOGOStationAndOffset>()->get_FromPoint(stored.Out());
  // The name stays in the field, but the object has no start until there is such a point. The
  // number is taken all the same: with A back, three parts of 11.667 appear.
  EXPECT_FALSE(stored);
  Turn('F');
  Fill({u"A"});
  EXPECT_EQ(List(), "11.667 m|||\n11.667 m|||\n11.667 m|35.000 m||P1.B\n");
}

TEST_F(StationingTest, ADistanceIsStoredWithoutEnds) {
  Fill({u"A", u"B", u"Fixed"});
  Tab();
  Fill({u"20"});
  for (const char16_t end : {u'F', u'T'}) {
    Turn(end);
    driver.Key(ui::VK_DELETE);
    Tab();
  }
  // There is no length to divide, so no number of stations follows from the 15. It still has to be
  // stored.
  Type(IDC_STATIONS_DISTANCE, u"15");
  Tab();
  Reopen();
  // An empty end shows its project and a blank.
  for (const int end : {IDC_STATIONS_FROM, IDC_STATIONS_TO}) EXPECT_EQ(Shown(end), u"P1 ");
  EXPECT_EQ(Shown(IDC_STATIONS_DISTANCE), u"15.000");
}

TEST_F(StationingTest, TheReportInSightFollowsItsState) {
  Fill({u"A", u"B", u"Fixed"});
  Tab();
  Fill({u"30"});
  for (int i = 0; i < 3; ++i) Tab();
  EXPECT_EQ(State(), voskSurveyObjectDataValid);
  const Ref<ISurveyObject> stationing = Active();
  Turn('R');
  EXPECT_FALSE(Box(common::ReportTab::kNotice));
  NewInForm(CLSID_COGOStationAndOffsetClass);
  Turn('R');
  EXPECT_TRUE(Box(common::ReportTab::kNotice));
  // Opened while the report is in front, so the notice of the empty stationing has to go without a
  // change of tabs.
  Open(stationing);
  EXPECT_EQ(State(), voskSurveyObjectDataValid);
  EXPECT_FALSE(Box(common::ReportTab::kNotice));
}

TEST_F(StationingTest, NothingIsPlacedByADistanceThatIsntShown) {
  NewPoint(u"C", 0, 35);
  Fill({u"A", u"B", u"Fixed"});
  Tab();
  Fill({u"10"});
  for (int i = 0; i < 7; ++i) Tab();
  Type(IDC_STATIONS_DISTANCE, u"12.5.");
  Turn('F');
  // Leads from the start to the end, so C becomes the new end. The line turns from the x axis to
  // the y axis and stays 35 long.
  Tab();
  Fill({u"C"});
  EXPECT_EQ(Shown(IDC_STATIONS_LENGTH), u"35.000");
  EXPECT_EQ(Shown(IDC_STATIONS_DISTANCE), u"12.5.");
  // The stations still have the distance 10 while the field shows something unreadable. Moving
  // them now would place points by a value that nobody sees, so SP1 stays at 10, 0.
  EXPECT_EQ(State(), voskSurveyObjectDataOutOfDate);
  ExpectAt(Find(u"SP1"), 10, 0);
  Type(IDC_STATIONS_DISTANCE, u"10.000");  // after all
  Tab();
  EXPECT_EQ(State(), voskSurveyObjectDataValid);
  EXPECT_EQ(List(), "10.000 m|10.000 m||P1.SP1\n10.000 m|20.000 m||P1.SP2\n10.000 m|30.000 m||P1.SP3\n");
  // The readable distance sets them right: SP1 now lies on the line to C.
  ExpectAt(Find(u"SP1"), 0, 10);
}

TEST_F(StationingTest, SegmentsOfAnUnknownTypeAreShown) {
  Fill({u"A", u"B", u"Fixed"});
  Tab();
  Fill({u"10"});
  const auto stationing = Active().As<ICOGOStationAndOffset>();
  EXPECT_EQ(stationing->RemoveAllSegments(), S_OK);
  // Stored directly in the object, with a type and values that the form doesn't write. Opening it
  // has to give a row, if an empty one.
  EXPECT_EQ(stationing->AddSegment(-1, static_cast<voskSurveyCOGOStationAndOffsetSegmentType>(0), VARIANT(),
                                   VARIANT(), nullptr),
            S_OK);
  EXPECT_EQ(Active()->Store(), S_OK);
  Reopen();
  EXPECT_EQ(List(), "|||\n");
}

struct StationsInFeet : StationingTest {
  StationsInFeet() : StationingTest(2227) { ChooseUnit(voskSurveyUOMLength, ui::VK_HOME); }  // metres
};

TEST_F(StationsInFeet, AreCountedInTheUsersUnit) {
  Fill({u"A", u"B", u"Fixed"});
  Tab();
  Fill({u"6"});
  for (int i = 0; i < 3; ++i) Tab();
  // The coordinates are in feet: 35 * 0.3048 = 10.668. 6 m fits once.
  EXPECT_EQ(Shown(IDC_STATIONS_LENGTH), u"10.668");
  EXPECT_EQ(List(), "6.000 m|6.000 m||P1.SP1\n");
  // 6 m along the line is x = 19.685 in the feet of the coordinates.
  ExpectAt(Find(u"SP1"), 6 / 0.3048, 0, 1e-3);
}

// ---- along features

TEST(StationWay, RunsBetweenLinkedVertices) {
  // A piece holds the ids at its start and its end, 0 where no point is linked.
  const Piece pieces[] = {{1, 0}, {0, 0}, {0, 2}, {2, 0}};
  const Stretch whole = FindStretch(pieces, 1), open = FindStretch(pieces, 3);
  EXPECT_TRUE(whole.IsWay());
  // Asked about the second piece, which has no link at either end, the stretch grows back to point
  // 1 and on to point 2: pieces 0 to 2.
  EXPECT_EQ(std::pair(whole.first, whole.last), std::pair(std::size_t{0}, std::size_t{2}));
  EXPECT_FALSE(open.IsWay());
  // The last piece starts at 2 but meets no linked vertex after it, so there is a start and no
  // way.
  EXPECT_EQ(open.from, 2);
  // From 5 to 1 arrives where the stretch begins, from 2 to 5 goes on where it ends.
  EXPECT_EQ(JointOf(whole, 5, 1), Joint::kBack);
  EXPECT_EQ(JointOf(whole, 2, 5), Joint::kFront);
  EXPECT_EQ(JointOf(whole, 1, 2), Joint::kNone) << "drawn against the way";
  EXPECT_EQ(JointOf(whole, 2, 2), Joint::kNone);
}

// Adds lines whose vertices are linked to survey points, to be picked by clicks in the map. Lines
// are drawn into the class that NewLines made last, and Show has to follow before they can be
// clicked.
struct FeatureStationTest : StationingTest {
  FeatureStationTest() {
    for (const auto type : {voskSurveyUOMDirection, voskSurveyUOMAngle})
      ChooseUnit(type, ui::VK_DOWN);  // gon
    NewLines(u"Lines", ProjectedReference(26943));
  }
  void NewLines(const char16_t* name, const Ref<IHostSpatialReference>& its) {
    reference = its;
    lines = geodb::testing::NewTable(workspace, name, hostGeometryPolyline, GUID_NULL, u"", reference)
                .As<IHostFeatureClass>();
    EXPECT_EQ(dataset.As<IFeatureClassConnectivity>()->Add(lines), S_OK);
  }
  // A vertex that is linked to a new point.
  Ref<IHostPoint> Vertex(const char16_t* name, double x, double y) {
    int32_t id = 0;
    const Ref<IHostPoint> vertex = geodb::testing::NewPoint(x, y);
    EXPECT_EQ(NewPoint(name, x, y).As<ISurveyPoint>()->get_UniqueID(&id), S_OK);
    vertex.As<IHostVertexIdSwitch>()->SetVertexIdsOn(VARIANT_TRUE);
    // The link itself: the id of the vertex is that of the survey point. The coordinates alone
    // would leave the line without ends to name.
    vertex->put_ID(id);
    return vertex;
  }
  template <class Segment>
  void Draw(const Ref<Segment>& segment) {
    const auto line = New<IHostPolyline>(CLSID_HostPolyline);
    line.As<IHostVertexIdSwitch>()->SetVertexIdsOn(VARIANT_TRUE);
    line->put_SpatialReference(reference);
    // Coordinates are given in the metric reference of the project. It has to be set before the
    // projection, which starts from it; this lets the same numbers serve for a class in another
    // reference.
    segment->put_SpatialReference(ProjectedReference(26943));
    EXPECT_EQ(segment->Project(reference), S_OK);
    EXPECT_EQ(line.As<IHostCurve>()->AddSegment(segment), S_OK);
    geodb::testing::Add(lines.As<IHostTable>(), u"", 0, line.As<IHostGeometry>());
  }
  // A quarter of a circle of radius 100 m.
  void DrawArc() {
    const auto arc = New<IHostCircularArc>(CLSID_HostCircularArc);
    // Clockwise round 0, 0 from N to E, with the length 100 * π / 2 = 157.080. The place 70.7,
    // 70.7 that the tests click is its middle.
    EXPECT_EQ(arc->PutCoords(geodb::testing::NewPoint(0, 0), Vertex(u"N", 0, 100), Vertex(u"E", 100, 0),
                             VARIANT_FALSE),
              S_OK);
    Draw(arc);
    Show();
  }
  void DrawLine(const Ref<IHostPoint>& from, const Ref<IHostPoint>& to) {
    const auto line = New<IHostLineSegment>(CLSID_HostLineSegment);
    line.As<IHostVertexIdSwitch>()->SetVertexIdsOn(VARIANT_TRUE);
    line->PutCoords(from, to);
    Draw(line);
  }
  void Show() {
    const auto shown = New<IHostRenderedFeatureLayer>(CLSID_HostFeatureLayer);
    EXPECT_EQ(shown->putref_FeatureClass(lines), S_OK);
    EXPECT_EQ(application->document().map()->AddLayer(shown.As<IHostLayer>(), 1), S_OK);
    // The map stays in metres whatever reference the lines have, so clicked places and the
    // tolerance of 5 mean the same for each class.
    EXPECT_EQ(application->document().map()->putref_SpatialReference(ProjectedReference(26943)), S_OK);
    auto& snapping = application->editor().snapping();
    snapping.put_SnapToleranceUnits(hostSnapMapUnits);
    snapping.put_SnapTolerance(5);
  }
  void Click(double x, double y, int32_t modifiers = 0) {
    const auto map = tool.As<IMapTool>();
    // The place comes from here; the pixels handed to the mouse events stay 0, 0.
    application->document().SetLocation(x, y);
    EXPECT_EQ(map->OnMouseDown(1, modifiers, 0, 0), S_OK);
    EXPECT_EQ(map->OnMouseUp(1, modifiers, 0, 0), S_OK);
    driver.Idle();
  }
  // Two legs of 100 m with a corner between them.
  void DrawAxis() {
    // One vertex for both legs. Made twice, it would be linked to two different points, and the
    // legs couldn't be joined.
    const Ref<IHostPoint> corner = Vertex(u"E", 100, 0);
    DrawLine(Vertex(u"O", 0, 0), corner);
    DrawLine(corner, Vertex(u"N", 100, 100));
    Show();
  }
  void PickAxis() {
    Click(50, 0);
    // Shift adds the second leg to the first, which makes 200 m. Without it the click would begin
    // another line.
    Click(100, 50, voskSurveyModifierKeyShift);
  }
  void TypeFixedStations() {  // each 45 m, with new points
    Turn('S');
    Fill({u"Fixed"});
    Tab();
    Fill({u"45"});
    // 200 / 45 gives four stations, at 45, 90, 135 and 180: 2 * 4 + 1 Tabs.
    for (int i = 0; i < 9; ++i) Tab();
  }
  Ref<IHostSpatialReference> reference;  // of the lines
  Ref<IHostFeatureClass> lines;
};

TEST_F(FeatureStationTest, StationsLieOnAnArcOneByOne) {
  DrawArc();
  Turn('R');
  Click(70.7, 70.7);
  Turn('T');
  EXPECT_EQ(Shown(IDC_STATIONS_LENGTH), u"") << "nobody sees it behind the report";
  Click(70.7, 70.7);  // far from its vertices, without snapping to edges
  EXPECT_EQ(Shown(IDC_STATIONS_LENGTH), u"157.080");
  Turn('S');
  Fill({u"Variable"});
  Enter({u"Delta", u"33.3333333333", u"2", u""});
  Save("stations_variable");
  // A new row begins in its value. Left leads to the type in front of it.
  driver.Key(ui::VK_LEFT);
  Enter({u"Distance", u"52.360", u"", u""});
  Save("stations_arc");
  const std::string first = "Delta Angle|33.3333 gon|52.360 m|2.000 m|P1.SP1\n";
  EXPECT_EQ(List(), first + "Distance|52.360 m|104.720 m||P1.SP2\nDistance||||\n");
  // 33.3333 gon are 30 degrees, or 52.360 m on this radius. The offset of 2 points to the centre:
  // 98 * sin 30° = 49 and 98 * cos 30° = 84.870.
  ExpectAt(Find(u"SP1"), 49, 84.870, 1e-3);
  ExpectAt(Find(u"SP2"), 86.603, 50, 1e-3);
  EXPECT_EQ(Shown(IDC_STATIONS_REMAINDER), u"52.360");

  // Fetched by its name while it still has its station, to be looked at after the removal.
  const Ref<IKVPoint> removed = Find(u"SP2");
  driver.Next([&] {
    Save("stations_menu");
    driver.ClickMenuItem(u"Remove");
  });
  driver.RightClick(Box(IDC_STATIONS_LIST), {60, 48});
  for (const bool reopened : {false, true}) {
    if (reopened) Reopen();
    // Before reopening, the waiting row keeps the type chosen last. Read anew, it follows the last
    // stored station, which is an angle.
    EXPECT_EQ(List(), first + (reopened ? "Delta Angle||||\n" : "Distance||||\n"));
    EXPECT_EQ(Shown(IDC_STATIONS_REMAINDER), u"104.720");
  }
  EXPECT_FALSE(CurrentOf(removed));
  Ref<IEnumSurveyObject> measurements;
  Ref<ISurveyObject> measurement;
  const auto all = New<ISurveyObjectFilter>(CLSID_SurveyObjectFilter);
  EXPECT_EQ(Class<ISurveyClass>(u"COGOSimpleMeas")->Search(all, VARIANT_FALSE, measurements.Out()), S_OK);
  EXPECT_NE(measurements->Next(measurement.Out()), S_OK);
}

// As when their names are typed. Nothing could be computed, and nobody saw why.
TEST_F(FeatureStationTest, EndsInAnotherProjectGetCoordinates) {
  const Ref<ISurvey> own = survey;
  // Vertex makes its points in the current project, so that is exchanged while the two ends are
  // made.
  survey = NewSurvey(u"Control");
  const Ref<IHostPoint> from = Vertex(u"C1", 1000, 1000), to = Vertex(u"C2", 1100, 1000);
  survey = own;
  DrawLine(from, to);
  Show();
  const std::function<void()> copy = [&] { driver.Key(ui::VK_RETURN); };
  // One question for each end, as neither has a coordinate in the own project.
  driver.Next(copy);
  driver.Next(copy);
  Click(1050, 1000);
  EXPECT_EQ(driver.StepsLeft(), 0u);
  EXPECT_EQ(Shown(IDC_STATIONS_LENGTH), u"100.000");
  for (const char16_t* name : {u"C1", u"C2"}) {
    Ref<IKVCoordinate> current;
    VARIANT_BOOL fixed = VARIANT_FALSE;
    EXPECT_EQ(Find(name)->GetCurrentCoordinate(own, current.Out(), &fixed), S_OK);
    EXPECT_TRUE(current) << os::ToUtf8(name);
  }
}

// What lies west of A can't be stored.
TEST_F(FeatureStationTest, ARefusedEndLeavesTheLine) {
  DrawArc();
  Click(70.7, 70.7);
  Turn('F');
  Fill({u"A"});
  Turn('S');
  Fill({u"Variable"});
  Enter({u"20", u"7", u""});
  Turn('T');
  driver.Answer(ui::IDOK);
  // Stretched between A and N, the arc bulges to the left as before, which is now west. The
  // station at 20 would come to lie about 6 m west of A.
  Fill({u"N"});
  EXPECT_EQ(driver.StepsLeft(), 0u);
  EXPECT_EQ(Shown(IDC_STATIONS_TO), u"P1 E");
  Ref<IHostPolyline> line;
  Ref<IHostPoint> end;
  double x = 0, y = 0;
  EXPECT_EQ(Active().As<ICOGOStationAndOffset>()->get_StationingLine(line.Out()), S_OK);
  // Not just the name in the field: the stored line has to end at E as well.
  EXPECT_EQ(line->get_ToPoint(end.Out()), S_OK);
  end->QueryCoords(&x, &y);
  EXPECT_NEAR(x, 100, 1e-6);
  EXPECT_NEAR(y, 0, 1e-6);
}

TEST_F(FeatureStationTest, AStationStaysUntilItsNewTypeHasAValue) {
  DrawArc();
  Click(70.7, 70.7);
  Turn('S');
  Fill({u"Variable"});
  Enter({u"Distance", u"20", u"", u"", u"30", u"", u""});
  driver.Click(Box(IDC_STATIONS_LIST), {80, 48});
  Enter({u"Delta"});
  driver.Click(Box(IDC_STATIONS_LIST), {130, 30});
  Enter({u"25"});
  // The second station has an angle without a value, so its former 30 m go on counting: 25 + 30 =
  // 55.
  EXPECT_EQ(List(), "Distance|25.000 m|25.000 m||P1.SP1\nDelta Angle||55.000 m||P1.SP2\nDistance||||\n");
  driver.Click(Box(IDC_STATIONS_LIST), {130, 48});
  Enter({u"20"});
  // 20 gon are 31.416 m on a radius of 100, and 25 + 31.416 = 56.416.
  EXPECT_EQ(List(),
            "Distance|25.000 m|25.000 m||P1.SP1\nDelta Angle|20.0000 gon|56.416 m||P1.SP2\nDistance||||\n");
}

TEST_F(FeatureStationTest, AmongEqualAnglesTypingGoesOnAfterAnUndo) {
  DrawArc();
  Click(70.7, 70.7);
  Turn('S');
  Fill({u"Variable"});
  Enter({u"Delta", u"10"});
  for (const char16_t* const command : {u"Append", u"Append", u"Insert"}) {
    driver.Next([&] { driver.ClickMenuItem(command); });
    driver.RightClick(Box(IDC_STATIONS_LIST), {60, 48});
    Enter({u"10"});
  }
  Undo();
  Enter({u"5"});
  const std::string ten = "Delta Angle|10.0000 gon|||\n";
  // The rows read alike, so the inserted one can't be found by its value. The 5 has to fill the
  // second row and leave the two appended ones alone.
  EXPECT_EQ(List(), ten + "Delta Angle|5.0000 gon|||\n" + ten + ten);
}

TEST_F(FeatureStationTest, AnUndoTakesBackTheChosenTypeFirst) {
  DrawArc();
  Click(70.7, 70.7);
  Turn('S');
  Fill({u"Variable"});
  Enter({u"Distance", u"20", u"", u""});
  const std::string list = List();
  driver.Click(Box(IDC_STATIONS_LIST), {80, 30});
  Enter({u"Delta"});
  EXPECT_TRUE(ui::HoldsTyped(Form())) << "who leaves is asked";
  // The chosen type has no value and isn't stored yet. Undo takes that back and leaves the station
  // of 20 entered before it.
  Undo();
  EXPECT_EQ(List(), list);
  EXPECT_FALSE(ui::HoldsTyped(Form()));
}

TEST_F(FeatureStationTest, TheListTellsWhatPlacesItsPoints) {
  DrawArc();
  Click(70.7, 70.7);
  Turn('S');
  Fill({u"Fixed", u"Chord"});
  Ref<IGridColumn> column;
  String title;
  const ui::HWND list = Box(IDC_STATIONS_LIST);
  ASSERT_EQ(
      ui::GetDlgControl<IUltraGrid>(ui::GetParent(list), IDC_STATIONS_LIST)->get_Column(0, column.Out()),
      S_OK);
  EXPECT_EQ(column->get_HeaderText(title.Out()), S_OK);
  // Fixed stations have no type in their rows, so the heading has to say what the numbers are.
  EXPECT_EQ(os::ToUtf8(title), "Chord Length");
}

TEST_F(FeatureStationTest, AnotherLineGetsTheSameDistances) {
  DrawLine(Vertex(u"L", 300, 0), Vertex(u"M", 300, 200));
  DrawArc();
  Click(70.7, 70.7);
  Turn('S');
  Fill({u"Variable"});
  Enter({u"Distance", u"20", u""});
  driver.Key('A', {ui::VK_CONTROL});
  driver.Key(ui::VK_DELETE);  // no point here
  driver.Key(ui::VK_RETURN);
  driver.Key(ui::VK_LEFT);
  Enter({u"Delta", u"20", u"", u""});
  Turn('F');
  Click(300, 100);
  // A straight line has no angles, so the 20 gon become the 31.416 m they measured on the arc: 20
  // + 31.416 = 51.416. The first row never got a point and stays without a station.
  EXPECT_EQ(List(), "Distance|20.000 m|||\nDistance|31.416 m|51.416 m||P1.SP1\nDistance||||\n");

  NewInForm(CLSID_COGOStationAndOffsetClass);
  Click(70.7, 70.7);
  Turn('S');
  Fill({u"Fixed", u"Delta", u"30"});
  Turn('F');
  DrawLine(geodb::testing::NewPoint(400, 0), geodb::testing::NewPoint(400, 200));
  Click(400, 100);
  EXPECT_EQ(Shown(IDC_STATIONS_FROM), u"P1 N") << "one that leads to no points";
  Click(300, 100);
  EXPECT_EQ(Shown(IDC_STATIONS_LENGTH), u"200.000");
  EXPECT_EQ(Shown(IDC_STATIONS_DISTANCE), u"") << "30 gon aren't 30 m";
  EXPECT_EQ(List(), "");
}

TEST_F(FeatureStationTest, FeaturesAreJoinedWithShift) {
  const auto arc = New<IHostCircularArc>(CLSID_HostCircularArc);
  const Ref<IHostPoint> corner = Vertex(u"O", 0, 0);
  DrawLine(corner, Vertex(u"E", 100, 0));
  Show();
  NewLines(u"Web", ProjectedReference(3857));  // where a metre is longer
  arc->PutCoords(geodb::testing::NewPoint(0, 25), Vertex(u"N", 0, 50), corner, VARIANT_FALSE);
  Draw(arc);
  Show();
  Click(60, 0);
  Click(25, 25, voskSurveyModifierKeyShift);
  // The arc is part of the line already. Picked once more, it must not be added again.
  Click(25, 25, voskSurveyModifierKeyShift);
  EXPECT_EQ(Shown(IDC_STATIONS_FROM), u"P1 N");
  // Half a circle of radius 25 and 100 m: 78.540 + 100. Lengths in the coordinates of the second
  // class would be greater.
  EXPECT_EQ(Shown(IDC_STATIONS_LENGTH), u"178.540");
  Turn('S');
  Tab();
  Fill({u"3"});
  for (int i = 0; i < 5; ++i) Tab();
  // A third of the line is 59.513, still on the arc. Two thirds are 119.027, which is 40.487
  // beyond O.
  ExpectAt(Find(u"SP1"), 17.242, 6.897, 1e-3);
  ExpectAt(Find(u"SP2"), 40.487, 0, 1e-3);
}

// A colleague has moved it, and not updated the feature yet.
TEST_F(FeatureStationTest, DistancesAreCountedToThePointThatAPickedLineLeadsTo) {
  DrawLine(Vertex(u"K", 300, 0), Vertex(u"M", 300, 25));
  Show();
  Fill({u"A", u"B", u"Fixed"});
  Tab();
  Fill({u"10"});
  PutAt(Find(u"M"), 300, 45);
  Turn('F');
  Click(300, 10);
  EXPECT_EQ(Shown(IDC_STATIONS_LENGTH), u"45.000");
  // The feature is still 25 long and would hold two stations. Four follow from M at 45.
  EXPECT_EQ(List(), "10.000 m|||\n10.000 m|||\n10.000 m|||\n10.000 m|||\n");
}

// The line is moved there.
TEST_F(FeatureStationTest, DistancesAreCountedToAnEndThatIsNamedAfterTheLineWasPicked) {
  DrawArc();
  NewPoint(u"C", 300, 100);
  Click(70.7, 70.7);
  Turn('T');
  Fill({u"C"});
  Turn('S');
  Fill({u"Fixed"});
  Tab();
  Fill({u"100"});
  // The arc is scaled with its chord, which grows from 141.421 to 300: 157.080 * 300 / 141.421 =
  // 333.216.
  EXPECT_EQ(Shown(IDC_STATIONS_LENGTH), u"333.216");
  EXPECT_EQ(List(), "100.000 m|||\n100.000 m|||\n100.000 m|||\n");
  EXPECT_EQ(Shown(IDC_STATIONS_REMAINDER), u"33.216");
}

// It has left the feature that goes on at its former start, and keeps an end that was named.
TEST_F(FeatureStationTest, ALineThatWasMovedIsJoinedWhereItIs) {
  const Ref<IHostPoint> corner = Vertex(u"N", 0, 100);
  const auto arc = New<IHostCircularArc>(CLSID_HostCircularArc);
  arc->PutCoords(geodb::testing::NewPoint(0, 0), corner, Vertex(u"E", 100, 0), VARIANT_FALSE);
  Draw(arc);
  DrawLine(Vertex(u"M", 0, 300), corner);
  NewPoint(u"C", 150, 0);
  Show();
  Click(70.7, 70.7);
  Turn('S');
  Tab();
  Fill({u"1"});
  Turn('F');
  Fill({u"M"});
  Turn('F');
  Click(0, 200, voskSurveyModifierKeyShift);
  // The arc now runs from M to E and no longer starts at N, where the clicked feature ends.
  // Nothing is added: 351.241 is the arc alone, on a chord of 316.228.
  EXPECT_EQ(Shown(IDC_STATIONS_LENGTH), u"351.241");
  Click(70.7, 70.7);
  Turn('T');
  Fill({u"C"});
  Turn('F');
  Click(0, 200, voskSurveyModifierKeyShift);
  // Here the start is still N, so the feature joins: 200 from M to N and 200.238 for the arc
  // stretched to C. The named end must outlast the joining.
  EXPECT_EQ(Shown(IDC_STATIONS_LENGTH), u"400.238");
  EXPECT_EQ(Shown(IDC_STATIONS_TO), u"P1 C");
}

// An axis that was corrected is picked anew, piece by piece.
TEST_F(FeatureStationTest, StationsKeepTheirPointsWhenTheirLineIsPickedAgain) {
  DrawAxis();
  PickAxis();
  TypeFixedStations();
  const std::string stations = List();
  ExpectAt(Find(u"SP4"), 100, 80);
  Turn('F');
  // After its first click the line is 100 long, and the stations at 135 and 180 lie beyond it.
  // They have to keep their points until the second click brings the other leg back.
  PickAxis();
  EXPECT_EQ(List(), stations);
  ExpectAt(Find(u"SP4"), 100, 80);
}

TEST_F(FeatureStationTest, ALineThatItsPointsHaveLeftIsTold) {
  DrawAxis();
  PickAxis();
  Turn('S');
  Fill({u"2"});
  EXPECT_EQ(Shown(IDC_STATIONS_WAY).substr(0, 9), u"Length of");
  // E is the corner between the legs. The ends stay where they are, so fitting the line to them
  // wouldn't show that it has left the point.
  PutAt(Find(u"E"), 101, 0);
  Reopen();
  EXPECT_EQ(Shown(IDC_STATIONS_WAY),
            u"This line no longer leads through E. Pick it again, once its feature is up to date.");
  // As by a merge, with which the feature would go on to another point.
  EXPECT_EQ(Find(u"E").As<ISurveyObject>()->Delete(), S_OK);
  Reopen();
  EXPECT_TRUE(Shown(IDC_STATIONS_WAY).starts_with(u"A point of this line has been merged or deleted."));
}

// Its end was computed anew, and the form is the first to compute the stations since.
TEST_F(FeatureStationTest, ACurveThatWasStretchedToItsEndIsTold) {
  DrawArc();
  Click(70.7, 70.7);
  Turn('S');
  Fill({u"Fixed"});
  Tab();
  Fill({u"50"});
  EXPECT_EQ(shell.message, u"");
  PutAt(Find(u"E"), 105, 0);
  Type(IDC_STATIONS_DISTANCE, u"40");
  Tab();
  // The chord from 0, 100 to 105, 0 is 145, which makes the arc 161.055 instead of 157.080.
  EXPECT_EQ(Shown(IDC_STATIONS_LENGTH), u"161.055");
  EXPECT_EQ(shell.message,
            u"The line to E has changed its length by 3.975 m to fit its ends. If it was designed anew, the "
            u"stations lie beside it: draw the new line and pick it.");
  Undo();
  EXPECT_EQ(shell.message, u"");
}

// It may have become shorter, or go on with the next click.
TEST_F(FeatureStationTest, StationsBeyondTheEndOfTheirLineAreTold) {
  DrawAxis();
  PickAxis();
  TypeFixedStations();
  Turn('F');
  // Without Shift the first leg alone is picked, 100 m, while stations at 135 and 180 exist.
  Click(50, 0);
  Save("stations_beyond_end");
  EXPECT_TRUE(Shown(IDC_STATIONS_WAY).starts_with(u"The last stations lie beyond the end"));
  driver.Click(Box(IDC_STATIONS_DISTANCE));
  driver.Key('A', {ui::VK_CONTROL});
  // The distance that is shown already, typed again, fits the stations to the line: 45 and 90
  // remain, and the warning goes.
  Fill({u"45.000"});
  EXPECT_EQ(List(), "45.000 m|45.000 m||P1.SP1\n45.000 m|90.000 m||P1.SP2\n");
  EXPECT_TRUE(Shown(IDC_STATIONS_WAY).starts_with(u"Length of"));
}

}  // namespace
}  // namespace linecraft

// Points whose coordinates disagree, and points that lie behind their coordinates.
#include "fieldpages/testing/survey_database.h"
#include "geodb/testing/busy_database.h"
#include "idl/stationwork.h"
#include "markcraft/checks/coordinate_check.h"
#include "markcraft/checks/record_list.h"
#include "markcraft/resource_ids.h"
#include "markcraft/testing/edited_points.h"
#include "os/numbers.h"
#include "ui/controls/controls.h"
#include "ui/controls/list_view.h"

namespace markcraft {
namespace {

TEST(RecordList, GoesOnAfterARecordIsSettled) {
  RecordList<char> list;
  EXPECT_EQ(list.position(), 0);
  list.Fill({'a', 'b', 'c'});
  // With three records the positions are 0 to 2. A refused move leaves the position as it was.
  EXPECT_FALSE(list.GoTo(3));
  EXPECT_TRUE(list.GoTo(1));
  // Removes 'b' at position 1, and 'c' moves up into its place.
  list.RemoveCurrent();
  EXPECT_EQ(*list.current(), 'c');
  // 'c' was the last in the list, so the list goes on from its beginning.
  list.RemoveCurrent();
  EXPECT_EQ(*list.current(), 'a');
  list.RemoveCurrent();
  EXPECT_EQ(list.current(), nullptr);
  // Removing from an empty list has to do nothing, rather than move the position below 0.
  list.RemoveCurrent();
  EXPECT_EQ(list.position(), 0);
}

TEST(CoordinateDifferences, AreSmallAcrossTheDateLine) {
  common::CoordinateValues east, west;
  east.easting = 179.99999;
  west.easting = -179.99999;
  const MetresPerUnit units{.east = 1e5, .north = 1e5, .turn = 360};
  // The plain difference is 359.99998. Less a full turn of 360 that is -0.00002, and at 1e5 metres
  // per unit it makes -2.
  EXPECT_NEAR(*Compare(east, west, units, {.horizontal = 3, .vertical = {}}).east, -2, 1e-6);
  // Two metres are within the limit of 3, and a vertical limit that isn't given can't be exceeded.
  EXPECT_FALSE(Compare(west, east, units, {.horizontal = 3, .vertical = {}}).Exceeds());
}

struct ChecksTest : EditedPoints {
  using EditedPoints::EditedPoints;

  void TypeOver(std::u16string_view text) {
    // Selects the old text, so that typing replaces it.
    driver.Key('A', {ui::VK_CONTROL});
    driver.Type(text);
  }
  // `limit` is typed into the horizontal one.
  void Check(std::u16string_view limit, bool global) {
    // This only queues the steps, which run when the command opens its dialog, after Check has
    // returned. Hence the copies. Of `limit` only the view is copied, so its text has to last
    // until then; the tests pass literals.
    driver.Next([=, this] {
      driver.Key(ui::VK_TAB);
      TypeOver(limit);
      if (global) driver.Click(IDC_GLOBAL_CHECK);
      driver.Picture("differences_settings");
      driver.Key(ui::VK_RETURN);
    });
  }
  // Looked up by its title at each call, so the result is null once the window is closed.
  ui::HWND Differences() { return driver.Find(u"Coordinate out of Tolerance"); }
};

TEST_F(ChecksTest, CoordinatesOfOneProjectAreComparedWithTheirMean) {
  const auto point = NewPoint(u"A", 1000, 2000);
  // B has a single coordinate and so nothing to compare; it must not turn up in the rows.
  NewPoint(u"B", 1100, 2050);
  ASSERT_EQ(point->AddCoordinate(NewCoordinate(1000.3, 2000)), S_OK);
  Store(point);
  Start();
  // The mean of 1000 and 1000.3 is 1000.15, so each coordinate is 0.15 off: within 0.2, but beyond
  // 0.1.
  Check(u"0.2", false);
  driver.Next([&] {
    EXPECT_EQ(driver.Text(), u"No Coordinate out of Tolerance could be found for the selected Criteria.");
    driver.Click(ui::IDOK);
  });
  // S_FALSE tells that the command ran and found nothing.
  EXPECT_EQ(Run(CLSID_CoordinateOutOfToleranceCommand), S_FALSE);
  Check(u"0.1", false);
  ASSERT_EQ(Run(CLSID_CoordinateOutOfToleranceCommand), S_OK);
  driver.Picture("differences");
  const std::string rows = Rows(Differences(), IDC_DIFFERENCE_ROWS);
  // The first row holds the mean. The others give the mean less the coordinate, as 1000.15 -
  // 1000.3 = -0.150, and "!" marks what exceeds the limit.
  EXPECT_EQ(rows,
            "|||1000.150 m|2000.000 m\n"
            "yes|0.150 m!|0.000 m|1000.000 m|2000.000 m\n"
            "yes|-0.150 m!|0.000 m|1000.300 m|2000.000 m\n"
            "no|0.000 m|0.000 m|1000.150 m|2000.000 m\n");
  ASSERT_EQ(point->put_UseForGIS(survey, VARIANT_FALSE), S_OK);
  Store(point);
  driver.Click(ui::GetDlgItem(Differences(), IDC_DIFFERENCE_REFRESH));
  EXPECT_EQ(Rows(Differences(), IDC_DIFFERENCE_ROWS), rows) << "also when the map doesn't use them";
  // A is the only record, so settling it empties the list.
  driver.Click(ui::GetDlgItem(Differences(), IDC_DIFFERENCE_SOLVED));
  EXPECT_EQ(Rows(Differences(), IDC_DIFFERENCE_ROWS), "");
  driver.Click(ui::GetDlgItem(Differences(), ui::IDCANCEL));
  EXPECT_FALSE(Differences());
}

TEST_F(ChecksTest, ALimitThatIsNotUsedNeedsNoValue) {
  const auto point = NewPoint(u"A", 1000, 2000);
  // Two equal coordinates: there is something to compare, but nothing to find.
  ASSERT_EQ(point->AddCoordinate(NewCoordinate(1000, 2000)), S_OK);
  Store(point);
  Start();
  driver.Next([&] {
    // The vertical limit is switched on just to empty its field, and then off again. The empty
    // text must not keep the dialog from closing.
    driver.Click(IDC_CHECK_VERTICAL);
    driver.Key(ui::VK_TAB);
    TypeOver(u"");
    driver.Key(ui::VK_DELETE);
    driver.Click(IDC_CHECK_VERTICAL);  // which closes the field
    driver.Key(ui::VK_RETURN);
  });
  driver.Next([&] {
    EXPECT_TRUE(driver.Text().starts_with(u"No Coordinate out of Tolerance"));
    driver.Click(ui::IDOK);
  });
  EXPECT_EQ(Run(CLSID_CoordinateOutOfToleranceCommand), S_FALSE);
}

TEST_F(ChecksTest, PointsMayGoAndComeWhileTheyAreListed) {
  for (const auto& [name, x] : {std::pair{u"A", 1000.0}, {u"B", 1100.0}}) {
    const auto point = NewPoint(name, x, 2000);
    // The means lie at 1000.2 and 1100.2, with each coordinate 0.2 off, so both points are listed.
    ASSERT_EQ(point->AddCoordinate(NewCoordinate(x + 0.4, 2000)), S_OK);
    Store(point);
  }
  Start();
  Check(u"0.1", false);
  ASSERT_EQ(Run(CLSID_CoordinateOutOfToleranceCommand), S_OK);
  // Refreshes the window and gives only the first row, which holds the mean of the current record.
  const auto first = [&] {
    driver.Click(ui::GetDlgItem(Differences(), IDC_DIFFERENCE_REFRESH));
    const std::string rows = Rows(Differences(), IDC_DIFFERENCE_ROWS);
    return rows.substr(0, rows.find('\n'));
  };
  Pick(CLSID_SurveyPointMergeTool);
  // The points are drawn at their means, so this is where the merge tool has to click.
  ClickMap(1000.2, 2000);
  ClickMap(1100.2, 2000);
  // Brings both points back, so the list has to show A at 1000.2 as if nothing had happened.
  Undo();
  EXPECT_EQ(first(), "|||1000.200 m|2000.000 m");
  ASSERT_EQ(editor.application().document().operations().Redo(), S_OK);
  // The merged point has the coordinates 1000, 1000.4, 1100 and 1100.4, whose mean is 1050.2.
  EXPECT_EQ(first(), "|||1050.200 m|2000.000 m") << "the merged point is the next one";
  ASSERT_EQ(editor.application().editor().StopEditing(VARIANT_FALSE), S_OK);
  ui::SetFocus(editor.mapWindow());
  host::testing::Use(driver, editor, [&] {
    driver.Answer(ui::IDNO);  // the map isn't saved
    // Opens a new map in place of this one, which has to close the window with the differences.
    driver.Key('N', {ui::VK_CONTROL});
  });
  EXPECT_FALSE(Differences()) << "of a map that is closed";
}

struct LocalPoints : ChecksTest {
  // Passes 0 where ProjectsInFeet passes the code of a spatial reference.
  LocalPoints() : ChecksTest({CLSID_PointModel}, 0) {}
};

TEST_F(LocalPoints, HaveLengthsAsCoordinates) {
  const auto point = NewPoint(u"A", 1000, 2000);
  ASSERT_EQ(point->AddCoordinate(NewCoordinate(1000.4, 2000)), S_OK);
  Store(point);
  Start();
  // Each coordinate is 0.2 m off the mean of 1000.2, twice the limit.
  Check(u"0.1", false);
  ASSERT_EQ(Run(CLSID_CoordinateOutOfToleranceCommand), S_OK);
  EXPECT_TRUE(Rows(Differences(), IDC_DIFFERENCE_ROWS).starts_with("|||1000.200 m|2000.000 m\n"));
  ChooseUnit(voskSurveyUOMLength, ui::VK_DOWN);
  driver.Click(ui::GetDlgItem(Differences(), IDC_DIFFERENCE_REFRESH));
  // 0.2 m is 0.656 ft. The limit was typed while the unit was metres, and the difference still
  // exceeds it after the change.
  EXPECT_TRUE(Rows(Differences(), IDC_DIFFERENCE_ROWS).find("|0.656 ft!|") != std::string::npos);
}

struct ProjectsInFeet : ChecksTest {
  ProjectsInFeet() : ChecksTest({CLSID_PointModel}, 32118) {}  // New York Long Island, metres
};

// One US survey foot is 0.3048006 m, and the point lies in the middle.
TEST_F(ProjectsInFeet, AreComparedWhereThePointIs) {
  const Ref<ISurvey> feet = NewSurvey(u"Feet", ProjectedReference(2263));
  // The coordinates in feet turn into exactly 300000 and 60000 m for A, which therefore never
  // appears. For B the easting is one foot more.
  const auto same = NewPoint(u"A", 300000, 60000), other = NewPoint(u"B", 300000, 60000);
  ASSERT_EQ(same->AddCoordinate(NewCoordinate(984250, 196850, {}, feet)), S_OK);
  ASSERT_EQ(other->AddCoordinate(NewCoordinate(984251, 196850, {}, feet)), S_OK);
  Store(same);
  Store(other);
  Start();
  // One foot between the two projects puts each of them 0.152 m off their mean: within 0.16, but
  // beyond 0.12.
  Check(u"0.16", true);
  // Closes the message that nothing was found.
  driver.Answer(ui::IDOK);
  EXPECT_EQ(Run(CLSID_CoordinateOutOfToleranceCommand), S_FALSE);
  Check(u"0.12", true);
  ASSERT_EQ(Run(CLSID_CoordinateOutOfToleranceCommand), S_OK);
  // The check across projects has one more column, for the project's name. The values are in
  // metres, also for the project in feet.
  EXPECT_EQ(Rows(Differences(), IDC_DIFFERENCE_ROWS),
            "||||300000.152 m|60000.000 m\n"
            "yes|Feet|-0.152 m!|0.000 m|300000.305 m|60000.000 m\n"
            "yes|Roads|0.152 m!|0.000 m|300000.000 m|60000.000 m\n");
  driver.Picture("differences_global");
}

// The second epoch of a dam measures the points of the first one.
TEST_F(ChecksTest, PointsThatAProjectSharesAreCompared) {
  const auto point = NewPoint(u"A", 1000, 2000);
  const Ref<ISurvey> winter = NewProjectWith({point});
  ASSERT_EQ(point->AddCoordinate(NewCoordinate(1000.4, 2000, {}, winter)), S_OK);
  Store(point);
  Start();
  Choose(winter);
  // Within one project the point has a single coordinate, so there is nothing to compare and the
  // message has to say so.
  Check(u"0.1", false);
  driver.Next([&] {
    EXPECT_TRUE(driver.Text().starts_with(u"None of these points has two")) << "which is no all-clear";
    driver.Click(ui::IDOK);
  });
  EXPECT_EQ(Run(CLSID_CoordinateOutOfToleranceCommand), S_FALSE);
  // Across the projects 1000 and 1000.4 are compared, each 0.2 off their mean.
  Check(u"0.1", true);
  ASSERT_EQ(Run(CLSID_CoordinateOutOfToleranceCommand), S_OK);
  EXPECT_EQ(Rows(Differences(), IDC_DIFFERENCE_ROWS),
            "||||1000.200 m|2000.000 m\n"
            "yes|Roads|0.200 m!|0.000 m|1000.000 m|2000.000 m\n"
            "yes|Winter|-0.200 m!|0.000 m|1000.400 m|2000.000 m\n");
}

struct ChecksOfEpochs : ChecksTest {
  ChecksOfEpochs() : ChecksTest({CLSID_PointModel, CLSID_TacmoModel}) {}
};

// Files that name points of another project leave copies of their places in this one.
TEST_F(ChecksOfEpochs, CompareWhatProjectsHaveBesideCopies) {
  const auto moved = NewPoint(u"Moved", 1000, 2000), corrected = NewPoint(u"Corrected", 1100, 2000),
             control = NewPoint(u"Control", 1200, 2000);
  const Ref<ISurvey> winter = NewProjectWith({moved});
  Ref<IComputation> station;
  int32_t roads = -1;
  // The ID of the project that the points belong to; it is what marks a coordinate as a copy
  // below.
  survey->get_ID(&roads);
  ASSERT_EQ(Class<IComputationClass>(u"Tacmo_Tacheometry")->NewComputation(winter, station.Out()), S_OK);
  // Moved and Control get different roles in the same station, and the check has to tell them
  // apart.
  for (const auto& [point, role] : {std::pair(control, voskSurveyComputationRoleFixedPoint),
                                    {moved, voskSurveyComputationRoleNewPoint}})  // not computed yet
    station.As<IRelsEdit>()->AddRel(point.As<ISurveyObject>(), role, VARIANT_TRUE);
  ASSERT_EQ(station->Store(), S_OK);
  // Each point gets two more coordinates in Winter: a copy of its place in Roads, and what a file
  // says. For Corrected the copy is 3 m off, while the file agrees with Roads.
  for (const auto& [point, copied, read] :
       {std::tuple(moved, 1000.0, 1000.4), {corrected, 1103.0, 1100.0}, {control, 1200.0, 1200.4}}) {
    const auto copy = NewCoordinate(copied, 2000, {}, winter), file = NewCoordinate(read, 2000, {}, winter);
    // Naming Roads as the provider makes this a copy rather than a place that Winter has found
    // itself.
    copy.As<ISurveyObject>()->put_Value(voskSurveyKVCoordinateProvider, Variant(roads));
    // What the file says is kept with the point, but doesn't move its mean.
    file.As<IKVImportedCoordinate>()->put_IncludeInMean(VARIANT_FALSE);
    for (const auto& given : {copy, file}) {
      ASSERT_EQ(given.As<ISurveyObject>()->Store(), S_OK);
      ASSERT_EQ(point->AddCoordinate(given), S_OK);
    }
    Store(point);
  }
  Start();
  const auto check = [&](std::u16string_view limit) {
    std::string found;
    Check(limit, true);
    EXPECT_EQ(Run(CLSID_CoordinateOutOfToleranceCommand), S_OK);
    // Each pass keeps the rows of the current point and then settles it, which brings up the next
    // one, until the window has no rows left.
    for (std::string rows; !(rows = Rows(Differences(), IDC_DIFFERENCE_ROWS)).empty(); found += rows)
      driver.Click(ui::GetDlgItem(Differences(), IDC_DIFFERENCE_SOLVED));
    driver.Click(ui::GetDlgItem(Differences(), ui::IDCANCEL));
    return found;
  };
  // Corrected lies at 1101.5, midway between 1100 and the copy at 1103, though both projects have
  // 1100. So both are 1.5 off.
  const std::string drawnAside =
      "||||1101.500 m|2000.000 m\n"
      "yes|Roads|1.500 m!|0.000 m|1100.000 m|2000.000 m\n"
      "no|Winter|1.500 m!|0.000 m|1100.000 m|2000.000 m\n";
  EXPECT_EQ(check(u"0.3"), drawnAside);
  // Moved comes in only with the smaller limit. Control has the same 0.4 between copy and file,
  // but as a fixed point of the station it isn't listed.
  EXPECT_EQ(check(u"0.1"),
            "||||1000.000 m|2000.000 m\n"
            "yes|Roads|0.000 m|0.000 m|1000.000 m|2000.000 m\n"
            "no|Winter|-0.400 m!|0.000 m|1000.400 m|2000.000 m\n" +
                drawnAside);
  ASSERT_EQ(moved->AddCoordinate(NewCoordinate(1000.6, 2000, {}, winter)), S_OK);  // as a measured one
  Store(moved);
  // 1000.3 is the mean of 1000 and 1000.6: now that Winter has a coordinate of its own, neither
  // the copy at 1000 nor the file's 1000.4 counts.
  EXPECT_EQ(check(u"0.2"),
            "||||1000.300 m|2000.000 m\n"
            "yes|Roads|0.300 m!|0.000 m|1000.000 m|2000.000 m\n"
            "no|Winter|-0.300 m!|0.000 m|1000.600 m|2000.000 m\n" +
                drawnAside);
}

TEST_F(ChecksTest, PointsAreBroughtUpToDate) {
  const auto point = NewPoint(u"A", 1000, 2000);
  NewPoint(u"B", 1100, 2050);
  const Ref<ICoordinate> current = CurrentOf(point).As<ICoordinate>();
  // Only the current coordinate is changed and stored. The point itself stays at 1000, which is
  // what makes it out of date.
  ASSERT_EQ(current->put_X(Variant(1001.0)), S_OK);
  ASSERT_EQ(current->Store(), S_OK);
  Start();
  const auto answer = [&] {
    driver.Picture("update_search");
    driver.Key(ui::VK_RETURN);
  };
  driver.Next(answer);
  ASSERT_EQ(Run(CLSID_SurveyPointUpdateCommand), S_OK);
  const ui::HWND window = driver.Find(u"Point out of Date");
  ASSERT_TRUE(window);
  EXPECT_EQ(Rows(window, IDC_UPDATE_ROWS), "Roads|yes\n");
  driver.Picture("update");
  ShowForm(point);
  driver.Click(FieldWith(u"2000.000"));
  driver.Key('A', {ui::VK_CONTROL});
  // Not a number, so the form holds an entry that can't be stored.
  driver.Type(u"20x");
  driver.Answer(ui::IDNO);  // the slip isn't to be lost
  driver.Click(ui::GetDlgItem(window, IDC_UPDATE_ONE));
  // After "no" the entry is still there and nothing has been updated, so there is no step to undo
  // either.
  EXPECT_TRUE(FieldWith(u"20x"));
  EXPECT_EQ(NextUndo(), u"");
  // This time the entry may be lost, and the update goes ahead.
  driver.Answer(ui::IDYES);
  driver.Click(ui::GetDlgItem(window, IDC_UPDATE_ONE));
  EXPECT_EQ(driver.StepsLeft(), 0u);
  // A has taken over its current coordinate, and B, which was up to date, hasn't moved.
  EXPECT_EQ(Points(), "A 1001.000 2000.000; B 1100.000 2050.000; ");
  EXPECT_EQ(NextUndo(), u"Update Survey Point");
  driver.Picture("update_done");
  driver.Click(ui::GetDlgItem(window, ui::IDCANCEL));
  // The same search again, now with nothing to find: the first step answers the dialog and the
  // second the message.
  driver.Next(answer);
  driver.Next([&] {
    EXPECT_EQ(driver.Text(), u"No Survey Points are out of date.");
    driver.Click(ui::IDOK);
  });
  EXPECT_EQ(Run(CLSID_SurveyPointUpdateCommand), S_FALSE);
}

// Another project had a blunder for it, and deletes that while somebody else has the point locked.
TEST_F(ChecksTest, APointIsOutOfDateWhenItHasLostACoordinate) {
  const auto point = NewPoint(u"A", 1000, 2000);
  NewPoint(u"B", 1100, 2050);
  const Ref<IKVCoordinate> blunder = NewCoordinate(1010, 2000, {}, NewSurvey(u"Walls"));
  ASSERT_EQ(point->AddCoordinate(blunder), S_OK);
  Store(point);
  // Deletes the coordinate alone, without storing the point, which therefore stays at 1005, the
  // mean of 1000 and 1010.
  ASSERT_EQ(blunder.As<ISurveyObject>()->Delete(), S_OK);
  Start();
  ASSERT_EQ(Points(), "A 1005.000 2000.000; B 1100.000 2050.000; ");
  driver.Next([&] { driver.Key(ui::VK_RETURN); });
  ASSERT_EQ(Run(CLSID_SurveyPointUpdateCommand), S_OK);
  driver.Click(ui::GetDlgItem(driver.Find(u"Point out of Date"), IDC_UPDATE_ALL));
  // With the blunder gone only the coordinate at 1000 counts.
  EXPECT_EQ(Points(), "A 1000.000 2000.000; B 1100.000 2050.000; ");
}

struct SharedChecks : ChecksTest {
  SharedChecks() : ChecksTest({CLSID_PointModel}, 26943, fieldpages::testing::NewServerWorkspace()) {}
};

// Nobody else can store them meanwhile. B's copy is newer, and right.
TEST_F(SharedChecks, PointsThatOthersHaveLockedAreOutOfDateWhereTheyLieElsewhere) {
  // Held while the points are made and changed, and given back before the editor starts.
  ASSERT_EQ(survey.As<ISurveyLock>()->Lock(), S_OK);
  const Ref<IKVPoint> a = NewPoint(u"A", 1000, 2000), b = NewPoint(u"B", 1100, 2000);
  const Ref<ISurvey> winter = NewProjectWith({a, b});
  for (const auto& [point, before, after] : {std::tuple(a, 1000.0, 1001.0), {b, 1100.0, 1100.0}}) {
    ASSERT_EQ(point->AddCoordinate(NewCoordinate(before, 2000, {}, winter)), S_OK);
    Store(point);
    const Ref<ICoordinate> current = CurrentOf(point, winter).As<ICoordinate>();
    // The point was stored before this, so its current coordinate in Winter is the newer one. A
    // moves by 1 m, while B gets the value it already had.
    ASSERT_EQ(current->put_X(Variant(after)), S_OK);
    ASSERT_EQ(current->Store(), S_OK);
  }
  ASSERT_EQ(survey.As<ISurveyLock>()->Unlock(), S_OK);
  // Done when all data is stored and before Start begins to edit.
  ASSERT_EQ(dataset.As<IHostVersionRegistration>()->RegisterAsVersioned(VARIANT_TRUE), S_OK);
  Start();
  Choose(winter);
  driver.Next([&] { driver.Key(ui::VK_RETURN); });
  ASSERT_EQ(Run(CLSID_SurveyPointUpdateCommand), S_OK);
  const ui::HWND window = driver.Find(u"Point out of Date");
  EXPECT_EQ(Rows(window, IDC_UPDATE_ROWS), "Roads|no\nWinter|yes\n");
  driver.Click(ui::GetDlgItem(window, IDC_UPDATE_REMOVE));
  // Removing A leaves nothing, so B wasn't listed although its coordinate is newer.
  EXPECT_EQ(Rows(window, IDC_UPDATE_ROWS), "");
}

// As the first base, the busy database is set up before the fixture and outlives it.
struct ChecksWhileBusy : geodb::testing::BusyDatabase, ChecksTest {};

TEST_F(ChecksWhileBusy, PointsStayInTheirListsUntilTheyCanBeRead) {
  for (const auto& [name, x] : {std::pair{u"A", 1000.0}, {u"B", 1100.0}}) {
    const auto point = NewPoint(name, x, 2000);
    // Both checks get something to find: coordinates 0.4 apart for the differences, and a current
    // coordinate 1 m away for the update.
    ASSERT_EQ(point->AddCoordinate(NewCoordinate(x + 0.4, 2000)), S_OK);
    Store(point);
    const auto current = CurrentOf(point).As<ICoordinate>();
    ASSERT_EQ(current->put_X(Variant(x + 1)), S_OK);
    ASSERT_EQ(current->Store(), S_OK);
  }
  Start();
  Check(u"0.1", false);
  ASSERT_EQ(Run(CLSID_CoordinateOutOfToleranceCommand), S_OK);
  const std::string rows = Rows(Differences(), IDC_DIFFERENCE_ROWS);
  // The first refresh meets a busy database, the second one doesn't. A point that couldn't be read
  // in between must not have dropped out of the list.
  for (const bool now : {true, false}) {
    busy = now;
    driver.Click(ui::GetDlgItem(Differences(), IDC_DIFFERENCE_REFRESH));
  }
  EXPECT_EQ(Rows(Differences(), IDC_DIFFERENCE_ROWS), rows);

  driver.Key(ui::VK_ESCAPE);
  driver.Next([&] { driver.Key(ui::VK_RETURN); });
  ASSERT_EQ(Run(CLSID_SurveyPointUpdateCommand), S_OK);
  const std::string before = Points();
  const ui::HWND all = ui::GetDlgItem(driver.Find(u"Point out of Date"), IDC_UPDATE_ALL);
  driver.Answer(ui::IDOK);  // nothing was updated
  failAfter = 1;
  driver.Click(all);
  EXPECT_EQ(driver.StepsLeft(), 0u);
  // Both points have to be where they were, not just the one that met the failure.
  EXPECT_EQ(Points(), before) << "no point is left out without a word";
  // The window is still usable, and the same button now updates the points.
  driver.Click(all);
  EXPECT_EQ(NextUndo(), u"Update Survey Point");

  std::vector<Ref<ISurveyPoint>> found;
  EXPECT_EQ(CoordinateCheck(CheckMethod::kLocal, {}).Find(nullptr, nullptr, &found), E_FAIL)
      << "the class may come late, too";
}

// So many that the database keeps them in a table.
TEST_F(ChecksTest, ManyPointsMayBeSelected) {
  Ref<ICoordinate> newer;
  for (int i = 0; i < 500; ++i) {
    const String name(u"P" + os::Digits(i));
    // i / 2 puts two points at each place, 10 m from the next pair: P0 and P1 at 1000, up to P498
    // and P499 at 3490. So each point has a double.
    newer = CurrentOf(NewPoint(name.get(), 1000 + 10 * (i / 2), 2000)).As<ICoordinate>();
  }
  // `newer` is still the coordinate of P499, the last one made. Only its current coordinate moves,
  // so one point is out of date while all 500 still lie in pairs.
  ASSERT_EQ(newer->put_X(Variant(4000.0)), S_OK);
  ASSERT_EQ(newer->Store(), S_OK);
  Start();
  Ref<ISurveyEditor> surveys;
  const auto all = New<IMultiObjectResultSetDef>(CLSID_MultiObjectResultSetDef);
  all->AddDef(String(u"Point").get(), Class<ISurveyClass>(u"Point"), nullptr, nullptr, VARIANT_FALSE);
  ASSERT_EQ(common::FindSurveyExtension(editor.application().Unknown(), CLSID_SurveyEditor, &surveys), S_OK);
  ASSERT_EQ(surveys->NewResultSet(nullptr, all, voskSurveyRSViewList, nullptr), S_OK);
  ASSERT_EQ(surveys.As<ISurveyExplorer>()->Open(), S_OK);
  driver.Idle();
  // The click gives the list the focus, so that Ctrl+A selects all its rows.
  driver.Click(host::testing::FindIn<ui::ListView>(editor.hwnd())->hwnd(), {20, 25});
  driver.Key('A', {ui::VK_CONTROL});
  // Both dialogs take the same steps and differ only in the control that is asked for.
  for (const auto& [command, choice] : {std::pair(CLSID_SurveyPointUpdateCommand, IDC_UPDATE_FIND),
                                        {CLSID_SurveyPointInToleranceCommand, IDC_DOUBLES_AMONG}}) {
    driver.Next([&] {
      driver.Click(driver.Control(choice));
      // Home goes to the first entry of the choice, whatever was chosen before.
      driver.Key(ui::VK_HOME);
      driver.Key(ui::VK_RETURN);
      driver.Click(ui::IDOK);
    });
    EXPECT_EQ(Run(command), S_OK);
  }
  EXPECT_TRUE(driver.Find(u"Point out of Date"));
  EXPECT_EQ(ui::GetDlgItemText(driver.Find(u"Point in Tolerance"), IDC_DOUBLES_COUNT), u"500");
}

}  // namespace
}  // namespace markcraft

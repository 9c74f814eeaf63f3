// From an empty folder to a computed survey, in both programs, as a person goes: with mouse and keys.
#include <gtest/gtest.h>
#include <sqlite3.h>
#include <sys/wait.h>
#include <unistd.h>
#include <zlib.h>

#include <csignal>
#include <thread>

#include "common/commands/survey_extensions.h"
#include "common/editing/running_editor.h"
#include "idl/survey_editor.h"
#include "os/files.h"
#include "program/tests/end_to_end.h"
#include "program/tests/make_sample.h"
#include "ui/controls/tool_bar.h"

namespace program {
namespace {

// Takes both programs through whole jobs with mouse and keys, from creating a project to
// computing, printing and saving, and checks windows, pixels, logs and stored data. A case starts
// from MakeProject and EnterPoints or from the ready sample, opens the document and works inside
// Use. Answers are queued before the action that asks for them, and StepsLeft tells whether they
// were needed. Some cases go past the programs, by writing to the workspace with SQLite or by
// killing a forked program, to see how they cope.
TEST_F(EndToEnd, FromAnEmptyFolderToASurvey) {
  MakeProject();
  EnterPoints();
  MapEditor editor;
  ASSERT_EQ(editor.Start(), S_OK);
  ASSERT_EQ(editor.application().document().Open(document), S_OK);
  EXPECT_EQ(Shown(editor), "****");
  EXPECT_FALSE(editor.application().document().IsDirty());
  editor.Stop();
}

// Its corners are linked to the points, and follow them.
TEST_F(EndToEnd, AParcelIsDrawnInAWorkspaceOfOnesOwn) {
  MakeProject();
  EnterPoints();
  CatalogWindow catalog;
  ASSERT_EQ(catalog.Start({file.Folder()}), S_OK);
  Use(catalog, [&] {
    host::CatalogSelection& selection = catalog.application().catalog().selection();
    // Selects the workspace and opens its menu with Shift+F10. Two answers are queued before that
    // key: one for the menu, one for the dialog that its last item opens.
    const auto newFeatures = [&](const std::function<void()>& then) {
      selection.Select(catalog.application().catalog().FindFile(file), 0);
      driver.Next([&] {
        driver.ClickMenuItem(u"New");
        driver.Picture("new_in_workspace");
        driver.ClickMenuItem(u"Feature Class...");
      });
      driver.Next(then);
      driver.Key(ui::VK_F10, {ui::VK_SHIFT});
      driver.Idle();
    };
    // Types a name over the one that stands there and returns the message it brings. The step
    // writes to a local variable, so it has to run during the Enter that follows it. The dialog
    // stays open for another try.
    const auto refused = [&](const char16_t* name) {
      std::string told;
      driver.Key('A', {ui::VK_CONTROL});
      driver.Type(name);
      driver.Next([&] {
        told = os::ToUtf8(driver.Text());
        driver.Key(ui::VK_RETURN);
      });
      driver.Key(ui::VK_RETURN);
      return told;
    };
    newFeatures([&] {
      // Refused because it starts with a digit.
      EXPECT_NE(refused(u"27 Main Street").find("begins with a letter"), std::string::npos);
      driver.Key('A', {ui::VK_CONTROL});
      driver.Type(u"Parcels");
      driver.Picture("new_feature_class");
      driver.Key(ui::VK_RETURN);
    });
    EXPECT_EQ(ContentsOf(catalog), "Parcels; Village; ");
    newFeatures([&] {
      // Parcels exists by now, and another case of the letters doesn't make it a new name.
      EXPECT_EQ(refused(u"parcels"), "There is a table 'parcels' already.");
      driver.Key(ui::VK_ESCAPE);
    });
    // Village is the last of the two children, after the new Parcels.
    selection.Select(host::ChildrenOf(catalog.application().catalog().FindFile(file)).back(), 0);
    Choose(catalog, 1, {u"Properties..."}, [&] {
      for (const ui::HWND child : ui::ChildWindows(driver.Active())) {
        if (ui::GetClassName(child) != u"SysTabControl32") continue;
        ui::SetFocus(child);
        for (int tab = 0; tab < 5; ++tab) driver.Key(ui::VK_RIGHT);  // the last one
      }
      const auto* classes = FindIn<ui::ListView>(driver.Active());
      ASSERT_TRUE(classes);
      // Ticks the only feature class of the workspace, so that its corners can be linked to survey
      // points.
      driver.Click(classes->hwnd(), classes->CellRect(0, 0).Center());
      driver.Picture("linked_class");
      driver.Key(ui::VK_RETURN);
    });
  });
  catalog.Stop();

  MapEditor editor;
  ASSERT_EQ(editor.Start(), S_OK);
  ASSERT_EQ(editor.application().document().Open(document), S_OK);
  Use(editor, [&] {
    Choose(editor, 0, {u"Add Data..."}, [&] {
      driver.Type(u"village.gdb");
      driver.Key(ui::VK_RIGHT);
      driver.Key(ui::VK_RIGHT);
      driver.Key(ui::VK_RETURN);
    });
    Choose(editor, 3, {u"Start Editing"}, [] {});
    driver.Advance(1000);
    Press(driver, editor, u"&Draw Features");
    // The clicks miss the points by two pixels each way. The corner can only be exact below if
    // drawing has snapped to the points.
    for (const auto& [x, y] : {std::pair{1000, 2000}, {1100, 2020}, {1180, 1990}})
      driver.Click(editor.mapWindow(), At(editor, x, y) + ui::Point{2, 2});
    driver.Key(ui::VK_F2);
    MoveEast(editor, u"SP1", 0.05);
    Press(driver, editor, u"&Select Features");
    // About the middle of the triangle: the mean of 1000, 1100 and 1180 is 1093, that of 2000,
    // 2020 and 1990 is 2003.
    driver.Click(editor.mapWindow(), At(editor, 1093, 2003));
    // The parcel doesn't follow by itself. This command brings the linked corners to where their
    // points are now.
    Choose(editor, 4, {u"Survey Feature Tools", u"Update Feature Vertices..."},
           [&] { driver.Key(ui::VK_RETURN); });
    driver.Picture("parcel");
    // The parcel is the first feature of the layer at place 1. SP1 was at 1000 and was moved by
    // 0.05, so its corner has to be at 1000.05.
    const auto corner = Corners(editor, 1, 1).at(0);
    EXPECT_NEAR(corner.first, 1000.05, 0.001);
    EXPECT_NEAR(corner.second, 2000, 0.001);
    Choose(editor, 3, {u"Stop Editing"}, [&] { driver.Click(ui::IDYES); });
  });
  editor.Stop();
}

TEST_F(EndToEnd, WhatDependsOnAMovedPointMoves) {
  ASSERT_TRUE(MakeSample(file));
  MapEditor editor;
  ASSERT_EQ(editor.Start(), S_OK);
  ASSERT_EQ(editor.application().document().Open(document), S_OK);
  // Opening alone mustn't count as a change, or closing would ask for no reason.
  EXPECT_FALSE(editor.application().document().IsDirty());
  Use(editor, [&] {
    EXPECT_EQ(ui::GetFocus(), editor.hwnd()) << "keys work before the first click";
    driver.Advance(1000);
    EXPECT_TRUE(Showing(editor.hwnd(), u"Village - Main Street")) << "and the bars know the document";
    Choose(editor, 3, {u"Start Editing"}, [] {});
    driver.Advance(1000);
    // The state before the move, against which all later eastings are measured.
    const double station = Easting(editor, u"S1"), corner = Easting(editor, u"101"),
                 field = Easting(editor, u"N1");
    MoveEast(editor, u"CP1", 0.02);
    // The move changes CP1 alone. What depends on it waits for the computation.
    EXPECT_EQ(Easting(editor, u"S1") - station, 0);
    Press(driver, editor, u"Compute Survey Network");
    // Two centimetres at CP1 bring the traverse out of its limits, so the run stores nothing for
    // the points.
    LogOfARun("\nMain street: Computation Incorrect\nComputation, Lengthwise Misclosure is out of limits.\n");
    EXPECT_EQ(Easting(editor, u"101"), corner) << "it might be a blunder";
    CloseLog();
    // Takes back the run and not the move: S1 is expected to follow CP1 below.
    driver.Key('Z', {ui::VK_CONTROL});
    AcceptMisclosures(editor, u"Main street");
    Press(driver, editor, u"Compute Survey Network");
    // S1 takes over a good part of the two centimetres, between 0.010 and 0.022.
    EXPECT_NEAR(Easting(editor, u"S1"), station + 0.016, 0.006);
    EXPECT_NEAR(Easting(editor, u"101"), corner + 0.016, 0.01);
    // N1 doesn't depend on CP1, and the log says accordingly that Field marks was not computed.
    EXPECT_EQ(Easting(editor, u"N1"), field);
    const std::string log = LogOfARun();
    EXPECT_TRUE(log.starts_with("-------- START Compute All 'Village - Main Street' --------\n")) << log;
    for (const char* line :
         {"Main street: Computed Successfully", "Field marks: Up-to-date (not computed)",
          "South gardens: Computed Successfully", "Details from S1: Computed Successfully"})
      EXPECT_NE(log.find('\n' + std::string(line) + '\n'), log.npos) << line << "\n" << log;
    EXPECT_TRUE(driver.WaitFor([&] { return driver.Active() == editor.hwnd(); })) << "the map has the keys";
    driver.Key('Z', {ui::VK_CONTROL});
    // One undo takes back the whole run, to exactly the old numbers.
    EXPECT_EQ(Easting(editor, u"S1") - station, 0);
    EXPECT_EQ(Easting(editor, u"101") - corner, 0);
    Press(driver, editor, u"Redo");
    EXPECT_NEAR(Easting(editor, u"S1"), station + 0.016, 0.006);

    // The point has moved by more than a centimetre and the house has not: features stay until
    // they are updated.
    EXPECT_GT(Easting(editor, u"117") - Corners(editor, 1)[0].first, 0.01);
    // Without a filter all houses are selected. The map is told of it in the next line, since the
    // layer was changed directly and not with a tool.
    EXPECT_EQ(Houses(editor)->SelectFeatures(nullptr, hostSelectNew), S_OK);
    editor.application().document().map()->SelectionChanged();
    Choose(editor, 4, {u"Survey Feature Tools", u"Update Feature Vertices..."},
           [&] { driver.Key(ui::VK_RETURN); });
    EXPECT_NEAR(Corners(editor, 1)[0].first, Easting(editor, u"117"), 0.001);
    Choose(editor, 3, {u"Stop Editing"}, [&] { driver.Click(ui::IDYES); });
    driver.Advance(1000);
  });
  editor.Stop();
}

// Somebody else changes the point whose form is open.
TEST_F(EndToEnd, RefreshReadsFormsAgain) {
  ASSERT_TRUE(MakeSample(file));
  MapEditor editor;
  ASSERT_EQ(editor.Start(), S_OK);
  ASSERT_EQ(editor.application().document().Open(document), S_OK);
  // Changes the file through a second connection, as another program would, and then refreshes
  // with F5. The focus is checked first, because the key has to go to the explorer and not to the
  // map.
  const auto doElsewhere = [&](const char* statement) {
    sqlite3* other = nullptr;
    EXPECT_EQ(sqlite3_open(file.Native().c_str(), &other), SQLITE_OK);
    EXPECT_EQ(sqlite3_exec(other, statement, nullptr, nullptr, nullptr), SQLITE_OK);
    sqlite3_close(other);
    EXPECT_NE(ui::GetFocus(), editor.mapWindow()) << "the explorer has the keys";
    driver.Key(ui::VK_F5);
    driver.Advance(1000);
  };
  Use(editor, [&] {
    // The numbers of the explorer's commands for its list and its search, sent to it directly in
    // place of clicks.
    constexpr int kList = 3, kFind = 5;
    const auto placeOf = [&](const char16_t* point) {
      com::Variant northing;
      EXPECT_EQ(Point(editor, point)->get_Northing(northing.Out()), S_OK);
      return At(editor, Easting(editor, point), northing.dblVal);
    };
    Press(driver, editor, u"Select Survey Object");
    driver.Click(editor.mapWindow(), placeOf(u"CP4"));
    EXPECT_TRUE(Showing(editor.hwnd(), u"553448.729"));
    // Adds two metres to the coordinate that belongs to CP4, found through the table that relates
    // points and coordinates. The form has to go from 553448.729 to 553450.729.
    doElsewhere(
        "UPDATE SDB_1__Coordinate SET SDB_X = SDB_X + 2 WHERE SDB_OID IN (SELECT PartOID FROM SDB_1_SP2CR "
        "JOIN SDB_1__Point ON CompOID = SDB_OID WHERE Name = 'CP4')");
    EXPECT_TRUE(Showing(editor.hwnd(), u"553450.729"));
    // The control with the heading sits directly in the explorer, so its parent is the window that
    // takes the commands.
    const ui::HWND explorer = ui::GetParent(Showing(editor.hwnd(), u"XY-Point (1)"));
    ui::SendMessage(explorer, ui::WM_COMMAND, kFind);
    const ui::HWND search = ui::GetFocus();
    // F5 in the search field mustn't take the keys away from whoever is typing.
    driver.Key(ui::VK_F5);
    EXPECT_EQ(ui::GetFocus(), search) << "somebody types there";

    Choose(editor, 3, {u"Start Editing"}, [] {});
    // The list shows how many objects there are, so the deletion can be seen as a change from 1 to
    // 0.
    ui::SendMessage(explorer, ui::WM_COMMAND, kList);
    driver.Advance(1000);
    doElsewhere("DELETE FROM SDB_1__Point WHERE Name = 'CP4'");
    EXPECT_TRUE(Showing(editor.hwnd(), u"XY-Point (0)")) << "in a session, too";

    driver.Click(editor.mapWindow(), placeOf(u"N2"));
    // Worked out before N1 is moved, since afterwards placeOf would give the new place.
    const ui::Point before = placeOf(u"N1");
    // Gives N1 the shape and position of CP1. If the map still found N1 at its old place, the
    // click there would replace the form of N2.
    doElsewhere(
        "UPDATE SDB_1__Point SET (SDB_SHAPE, _x, _y) = (SELECT SDB_SHAPE, _x, _y FROM SDB_1__Point WHERE "
        "Name = 'CP1') WHERE Name = 'N1'");
    driver.Click(editor.mapWindow(), before);
    EXPECT_TRUE(Showing(editor.hwnd(), u"553415.013")) << "N2: nothing lies there any more";
  });
  editor.Stop();
}

// The form isn't read again: it may hold what was typed.
TEST_F(EndToEnd, RefreshTellsWhatOthersHaveMadeOutOfDate) {
  ASSERT_TRUE(MakeSample(file));
  MapEditor editor;
  ASSERT_EQ(editor.Start(), S_OK);
  ASSERT_EQ(editor.application().document().Open(document), S_OK);
  Use(editor, [&] {
    com::Ref<ISurveyClass> computations;
    com::Ref<ISurveyObjectFilter> filter;
    com::Ref<IMultiObjectResultSetDef> definition;
    com::Ref<ISurveyEditor> surveys;
    const std::u16string details = u"Name = 'Details from S2'";
    Choose(editor, 3, {u"Start Editing"}, [] {});
    ASSERT_EQ(common::FindSurveyExtension(editor.application().Unknown(), CLSID_SurveyEditor, &surveys),
              S_OK);
    EXPECT_EQ(First(editor, u"Tacmo_Tacheometry", details)->get_SurveyClass(computations.Out()), S_OK);
    EXPECT_EQ(com::CreateObject(CLSID_SurveyObjectFilter, &filter), S_OK);
    EXPECT_EQ(com::CreateObject(CLSID_MultiObjectResultSetDef, &definition), S_OK);
    filter->put_WhereClause(com::String(details).get());
    // The definition holds this one computation, so the detail view opens its form directly.
    EXPECT_EQ(definition->AddDef(nullptr, computations, filter, nullptr, VARIANT_FALSE), S_OK);
    EXPECT_EQ(surveys->NewResultSet(nullptr, definition, voskSurveyRSViewDetail, nullptr), S_OK);
    EXPECT_EQ(surveys.As<ISurveyExplorer>()->Open(), S_OK);
    driver.Advance(1000);
    EXPECT_TRUE(Showing(editor.hwnd(), u"Stored  \u00B7  Valid"));
    sqlite3* other = nullptr;
    EXPECT_EQ(sqlite3_open(file.Native().c_str(), &other), SQLITE_OK);
    // Only the measurements get another time of modification. The form keeps its content, and just
    // the line with its state changes.
    EXPECT_EQ(sqlite3_exec(other, "UPDATE SDB_1__TacmoMeasurement SET SDB_LatestMod = 1000000", nullptr,
                           nullptr, nullptr),
              SQLITE_OK);
    sqlite3_close(other);
    driver.Key(ui::VK_F5);
    driver.Advance(1000);
    EXPECT_TRUE(Showing(editor.hwnd(), u"Stored  \u00B7  Out of date"));
  });
  editor.Stop();
}

TEST_F(EndToEnd, NothingIsFoundInProjectsThatTheMapLeavesOut) {
  ASSERT_TRUE(MakeSample(file));
  MapEditor editor;
  ASSERT_EQ(editor.Start(), S_OK);
  ASSERT_EQ(editor.application().document().Open(document), S_OK);
  Use(editor, [&] {
    constexpr int kList = 3, kFind = 5;
    com::Ref<IHostLayer> points;
    com::Variant northing;
    EXPECT_EQ(Point(editor, u"CP4")->get_Northing(northing.Out()), S_OK);
    // Clicks where CP4 lies and tells whether its form shows. Easting and Point read the dataset
    // behind the layer, so they find CP4 even when the layer shows no project.
    const auto click = [&] {
      driver.Click(editor.mapWindow(), At(editor, Easting(editor, u"CP4"), northing.dblVal));
      return Showing(editor.hwnd(), u"553448.729") != 0;
    };
    Press(driver, editor, u"Select Survey Object");
    EXPECT_TRUE(click());
    const ui::HWND explorer = ui::GetParent(Showing(editor.hwnd(), u"XY-Point (1)"));
    EXPECT_TRUE(click());
    // Back to the list, so that the form of the last click isn't on the screen and can't pass for
    // a new find.
    ui::SendMessage(explorer, ui::WM_COMMAND, kList);
    EXPECT_EQ(editor.application().document().map()->get_Layer(0, points.Out()), S_OK);
    // Neither all projects nor any single one: the layer is left with nothing to show.
    EXPECT_EQ(points.As<ISurveyLayer>()->put_ShowAllSurveys(VARIANT_FALSE), S_OK);
    EXPECT_EQ(points.As<ISurveyLayer>()->put_Surveys(nullptr), S_OK);
    EXPECT_FALSE(click());
    // The search has to keep to the layer's projects as the click does, and to say why it finds
    // nothing.
    ui::SendMessage(explorer, ui::WM_COMMAND, kFind);
    driver.Key(ui::VK_RETURN);
    driver.Picture("nothing_found");
    EXPECT_TRUE(Showing(editor.hwnd(), u"Nothing found in the projects that the layer shows"))
        << "of any kind";
  });
  editor.Stop();
}

// Who has looked at objects keeps nothing of them open: others may change the dataset's classes.
TEST_F(EndToEnd, AClosedMapLeavesItsDataToOthers) {
  ASSERT_TRUE(MakeSample(file));
  MapEditor editor;
  ASSERT_EQ(editor.Start(), S_OK);
  for (const char16_t* name : {u"Point", u"COGO_Traverse", u"COGO_StationOffset", u"Tacmo_FreeStation"}) {
    // Declared outside Use, so that this reference outlives the closed document and can be counted
    // at the end.
    com::Ref<ISurveyDataset> dataset;
    ASSERT_EQ(editor.application().document().Open(document), S_OK);
    Use(editor, [&] {
      com::Ref<ISurveyClass> its;
      com::Ref<IMultiObjectResultSetDef> all;
      const auto surveys = common::RunningSurveyEditor().As<ISurveyEditor>();
      EXPECT_EQ(First(editor, name, u"")->get_SurveyClass(its.Out()), S_OK);
      EXPECT_EQ(its->get_SurveyDataset(dataset.Out()), S_OK);
      EXPECT_EQ(com::CreateObject(CLSID_MultiObjectResultSetDef, &all), S_OK);
      // Without a filter the form gets every object of the class, and with them the lists and
      // relations that could keep the dataset open.
      EXPECT_EQ(all->AddDef(nullptr, its, nullptr, nullptr, VARIANT_FALSE), S_OK);
      EXPECT_EQ(surveys.As<ISurveyExplorer>()->Open(), S_OK);
      EXPECT_EQ(surveys->NewResultSet(nullptr, all, voskSurveyRSViewDetail, nullptr), S_OK);
      driver.Idle();
      if (std::u16string_view(name).starts_with(u"Tacmo")) Access(u'M');  // names of points are in its lists
      constexpr int kFind = 5;
      // Opens the search as well, as one more part of the explorer that might hold on to the
      // dataset. The explorer is the parent of its tool bar.
      ui::SendMessage(ui::GetParent(FindIn<ui::ToolBar>(editor.hwnd())->hwnd()), ui::WM_COMMAND, kFind);
    });
    // The new document takes the place of the open one, which has to let go of its data.
    EXPECT_EQ(editor.application().document().New(), S_OK);
    driver.Idle();
    dataset->AddRef();
    // Release returns how many references remain. After the extra AddRef that is 1 if only the
    // variable here still holds the dataset. More would mean that a form, a list or the search has
    // kept it.
    EXPECT_EQ(dataset->Release(), 1u) << os::ToUtf8(name);
  }
  editor.Stop();
}

TEST_F(EndToEnd, ASlipWaitsUntilSomebodyGivesItUp) {
  ASSERT_TRUE(MakeSample(file));
  MapEditor editor;
  ASSERT_EQ(editor.Start(), S_OK);
  ASSERT_EQ(editor.application().document().Open(document), S_OK);
  const auto click = [&](const char16_t* point) {
    com::Variant northing;
    Point(editor, point)->get_Northing(northing.Out());
    driver.Click(editor.mapWindow(), At(editor, Easting(editor, point), northing.dblVal));
  };
  Use(editor, [&] {
    Choose(editor, 3, {u"Start Editing"}, [] {});
    driver.Advance(1000);
    Press(driver, editor, u"Select Survey Object");
    click(u"CP4");
    // Brings the other points into view, so that the clicks on CP1 below land on the map.
    Press(driver, editor, u"Full Extent");
    Access(u'R');
    // The letter o among the digits makes this no number. The text is easy to look for later.
    driver.Type(u"53718o0");
    const ui::HWND explorer = ui::GetParent(FindIn<ui::ToolBar>(editor.hwnd())->hwnd());
    const ui::HWND panes = ui::GetParent(explorer);
    const ui::Rect pane = ui::GetRectInParent(explorer);
    // Queues the answer, does what would leave the form, and makes sure that the question was
    // asked. Returns whether the slip still stands on the screen.
    const auto answered = [&](int button, const std::function<void()>& leave) {
      driver.Answer(button);
      leave();
      EXPECT_EQ(driver.StepsLeft(), 0u);
      return Showing(editor.hwnd(), u"53718o0") != 0;
    };
    EXPECT_TRUE(answered(ui::IDNO, [&] { click(u"CP1"); }));
    // A click just above the explorer, close to its right edge, in the window around it. This way
    // of leaving has to ask, too.
    EXPECT_TRUE(answered(ui::IDNO, [&] { driver.Click(panes, {pane.right - 8, pane.top - 10}); }));
    EXPECT_EQ(Houses(editor)->SelectFeatures(nullptr, hostSelectNew), S_OK);
    editor.application().document().map()->SelectionChanged();
    // A command that would open other objects also has to ask, and with No the form stays.
    Choose(editor, 4, {u"Survey Feature Tools", u"Feature To Computations"}, [&] { driver.Click(ui::IDNO); });
    EXPECT_TRUE(Showing(editor.hwnd(), u"53718o0"));
    constexpr int kForm = 4, kLens = 5;
    // Switching between the explorer's views asks nothing, since no answer is queued here, and the
    // slip has to be there afterwards.
    for (const int button : {kLens, kForm, kLens}) ui::SendMessage(explorer, ui::WM_COMMAND, button);
    Choose(editor, 3, {u"Stop Editing"}, [&] { driver.Click(ui::IDNO); });
    EXPECT_TRUE(Showing(editor.hwnd(), u"53718o0"));
    // After No the keys are back in the field with the slip, so it can be put right at once.
    EXPECT_EQ(ui::GetWindowText(ui::GetFocus()), u"53718o0");
    // Yes gives the slip up, and the click goes on to show CP1.
    EXPECT_FALSE(answered(ui::IDYES, [&] { click(u"CP1"); }));
    EXPECT_TRUE(Showing(editor.hwnd(), u"XY-Point (1)"));

    driver.Next([&] { driver.ClickMenuItem(u"XY-Point"); });
    Press(driver, editor, u"New");
    driver.Key(ui::VK_TAB);
    driver.Type(u"553400");  // without a northing
    Press(driver, editor, u"Select Survey Object");
    // The first slip has gone, so the result is false with either answer. What counts here is that
    // the question came and that 553400 still has the keys.
    EXPECT_FALSE(answered(ui::IDNO, [&] { click(u"CP1"); }));
    EXPECT_EQ(ui::GetWindowText(ui::GetFocus()), u"553400");
    EXPECT_FALSE(answered(ui::IDYES, [&] { click(u"CP1"); }));

    driver.Next([&] { driver.ClickMenuItem(u"Tacheometry"); });
    Press(driver, editor, u"New");
    for (int i = 0; i < 2; ++i) driver.Key(ui::VK_TAB);
    driver.Type(u"0.0o2");
    Access(u'M');  // another page
    Press(driver, editor, u"Select Survey Object");
    answered(ui::IDNO, [&] { click(u"CP1"); });
    // The slip was typed on a page that is hidden by now. No has to bring that page back and give
    // its field the keys.
    EXPECT_EQ(ui::GetWindowText(ui::GetFocus()), u"0.0o2");
    answered(ui::IDYES, [&] { click(u"CP1"); });
    Access(u'R');
    // The same with a stored point: after a slip neither another page nor Tab gets away from the
    // field, and stopping asks.
    driver.Type(u"53718o0");
    Access(u'Q');  // another page would hide and forget it
    driver.Key(ui::VK_TAB);
    Choose(editor, 3, {u"Stop Editing"}, [&] { driver.Click(ui::IDNO); });
    EXPECT_EQ(ui::GetWindowText(ui::GetFocus()), u"53718o0");

    // With the session, it is given up.
    Choose(editor, 3, {u"Stop Editing"}, [&] { driver.Click(ui::IDYES); });
    // Yes ends the session and drops the text with it. The click on CP4 that follows mustn't bring
    // a question any more.
    EXPECT_FALSE(Showing(editor.hwnd(), u"53718o0"));
    click(u"CP4");
    EXPECT_EQ(driver.StepsLeft(), 0u);
  });
  editor.Stop();
}

// Whatever their name, and in whatever project of the dataset.
TEST_F(EndToEnd, NewPointsShowOnTheSamplesMap) {
  ASSERT_TRUE(MakeSample(file));
  MapEditor editor;
  ASSERT_EQ(editor.Start(), S_OK);
  ASSERT_EQ(editor.application().document().Open(document), S_OK);
  Use(editor, [&] {
    constexpr double kEast = 553340, kNorth = 5371585;
    // Looks at the one pixel in the middle of the point. It has to have exactly the dark grey of
    // the symbol, so neither background nor a highlight counts.
    const auto isInk = [&] {
      driver.Advance(1000);
      const ui::Point at = At(editor, kEast, kNorth);
      const ui::Rect map = ui::GetWindowRect(editor.mapWindow());
      return (ui::GetBitmap(ui::DesktopBitmap())->Row(map.top + at.y)[map.left + at.x] & 0xFFFFFF) ==
             0x3C3C3C;
    };
    const auto newPoint = [&] {
      driver.Next([&] { driver.ClickMenuItem(u"XY-Point"); });
      Press(driver, editor, u"New");
    };
    // The place is empty at first, so ink found there later can only come from the new point.
    EXPECT_FALSE(isInk());
    Choose(editor, 3, {u"Start Editing"}, [] {});
    newPoint();
    driver.Key('A', {ui::VK_CONTROL});
    driver.Type(u"D1");
    driver.Key(ui::VK_TAB);
    driver.Type(u"553340");
    driver.Key(ui::VK_TAB);
    driver.Type(u"5371585");
    driver.Key(ui::VK_RETURN);
    EXPECT_EQ(Easting(editor, u"D1"), kEast);
    newPoint();  // the one in the form is marked in another colour
    EXPECT_TRUE(isInk());
    driver.Picture("sample");
  });
  com::Ref<IHostLayer> points;
  VARIANT_BOOL all = VARIANT_FALSE;
  ASSERT_EQ(editor.application().document().map()->get_Layer(0, points.Out()), S_OK);
  // This is why a point of any project shows: the sample's layer isn't limited to chosen ones.
  EXPECT_EQ(points.As<ISurveyLayer>()->get_ShowAllSurveys(&all), S_OK);
  EXPECT_TRUE(all);
  editor.Stop();
}

// The words on all pages, with a blank between them. They stand as UTF-16 in compressed streams.
std::string TextOfPdf(const os::Path& path) {
  constexpr std::string_view kBegin = "stream\r\n";
  // A stream that unpacks to more than a mebibyte is skipped.
  constexpr std::size_t kMost = 1 << 20;
  std::string file, page(kMost, '\0'), text;
  EXPECT_TRUE(os::ReadFile(path, &file).ok());
  // "endstream" contains the same word, and pictures and fonts are streams, too. What can't be
  // unpacked is passed over, and what has no text operator adds nothing.
  for (std::size_t at = 0; (at = file.find(kBegin, at)) != file.npos;) {
    at += kBegin.size();
    // Set anew for each stream, because uncompress replaces it with the length that it has
    // written.
    uLongf size = kMost;
    const auto* packed = reinterpret_cast<const Bytef*>(file.data() + at);
    // The packed length isn't looked up: all the rest of the file is handed over, and zlib stops
    // where the stream ends.
    if (uncompress(reinterpret_cast<Bytef*>(page.data()), &size, packed, file.size() - at) != Z_OK) continue;
    const std::string_view shown(page.data(), size);
    for (std::size_t end = 0; (end = shown.find("> Tj", end)) != shown.npos; ++end) {
      std::u16string word;
      // Four hex digits make one UTF-16 unit. From "<00410042> Tj" the digits 0041 and 0042 give
      // "AB", and a blank follows.
      for (std::size_t digits = shown.rfind('<', end) + 1; digits < end; digits += 4)
        word += static_cast<char16_t>(std::stoi(std::string(shown.substr(digits, 4)), nullptr, 16));
      text += os::ToUtf8(word) + " ";
    }
  }
  return text;
}

TEST_F(EndToEnd, ATraverseAndAnAdjustmentAreTypedAndPrinted) {
  struct Sight {
    const char16_t *target, *direction, *distance;
  };
  // The point of each station and the name of its setup. N is new; SP1 and SP2 come from
  // EnterPoints.
  constexpr std::pair<const char16_t*, const char16_t*> kStations[] = {
      {u"SP1", u"A"}, {u"N", u"B"}, {u"SP2", u"C"}};
  // Worked out from the coordinates, with directions in degrees clockwise from north. From SP1 at
  // 1000, 2000 to N at 1060, 1960 it is 60 east and 40 south: a distance of 72.111 and a direction
  // of 123.6901. The two ways to N therefore agree, and the traverse closes.
  const std::vector<Sight> sights[] = {{{u"SP3", u"93.1798", u"180.278"}, {u"N", u"123.6901", u"72.111"}},
                                       {{u"SP1", u"303.6901", u"72.111"}, {u"SP2", u"33.6901", u"72.111"}},
                                       {{u"N", u"213.6901", u"72.111"}, {u"SP3", u"110.5560", u"85.440"}}};
  const os::Path pdf = file.Folder() / u"adjustment.pdf";
  MakeProject();
  EnterPoints();
  MapEditor editor;
  ASSERT_EQ(editor.Start(), S_OK);
  ASSERT_EQ(editor.application().document().Open(document), S_OK);
  const auto enter = [&](std::u16string_view text, ui::UINT key) {
    driver.Type(text);
    driver.Key(key);
  };
  // Starts a computation of this kind and fills in its stations. Traverse and adjustment both use
  // it, since they take the same three stations.
  const auto begin = [&](const char16_t* kind, const char16_t* name) {
    driver.Next([=, this] { driver.ClickMenuItem(kind); });
    Press(driver, editor, u"New");
    driver.Type(name);
    Access(u'S');
    for (const auto& [point, setup] : kStations) {
      enter(point, ui::VK_TAB);
      enter(setup, ui::VK_TAB);
      driver.Key(ui::VK_DOWN);
    }
  };
  Use(editor, [&] {
    Choose(editor, 3, {u"Start Editing"}, [] {});
    driver.Advance(1000);
    begin(u"Traverse (Tacmo Computations)", u"Lane");
    // The last Down has left the cursor below the stations, so it goes back up to SP2 and then
    // right to the box.
    driver.Key(ui::VK_UP);
    for (int i = 0; i < 2; ++i) driver.Key(ui::VK_RIGHT);
    driver.Key(ui::VK_SPACE);  // the last station is known
    Access(u'M');
    for (std::size_t i = 0; i < std::size(sights); ++i) {
      driver.Advance(2000);  // what is typed at once is one name
      Access(u'E');
      enter(kStations[i].second, ui::VK_TAB);
      for (const Sight& sight : sights[i]) {
        enter(sight.target, ui::VK_RETURN);
        // Compared by address and not by name, because SP3 is sighted twice and Space would be
        // pressed again for the second sight.
        if (&sight == &sights[0][0]) driver.Key(ui::VK_SPACE);  // known, from here on
        driver.Key(ui::VK_RETURN);
        // The 90 between direction and distance makes the sight level, so the distance typed is
        // the one on the map.
        for (const char16_t* value : {sight.direction, u"90", sight.distance}) enter(value, ui::VK_RETURN);
        driver.Key(ui::VK_DOWN);
      }
    }
    Press(driver, editor, u"Compute Survey Network");
    LogOfARun("\nLane: Computed Successfully\n");
    CloseLog();

    begin(u"Adjustment", u"Field marks");
    Access(u'P');
    // The adjustment is told which points are fixed. N isn't among them and gets its position from
    // the sights.
    for (const char16_t* known : {u"SP1", u"SP2", u"SP3"}) {
      enter(known, ui::VK_TAB);
      driver.Key(ui::VK_DOWN);
    }
    Press(driver, editor, u"Compute Survey Network");
    LogOfARun("\nField marks: Computed Successfully\n");
    CloseLog();
    Access(u'R');
    constexpr int kPreviewBar = 231;
    driver.Next([&] {
      // Inside the preview another step is queued before the click on the bar, because that click
      // opens the dialogs for printing.
      driver.Next([&] {
        driver.AnswerFile(pdf.text());
        driver.Click(ui::IDOK);
      });
      driver.Click(driver.Control(kPreviewBar), {10, 10});
      driver.Picture("adjustment");
      driver.Key(ui::VK_ESCAPE);
    });
    driver.Click(Showing(editor.hwnd(), u"&Preview"));
    EXPECT_EQ(driver.StepsLeft(), 0u);
  });
  editor.Stop();
  // Read only after the editor has stopped.
  const std::string text = TextOfPdf(pdf);
  // SP2 keeps the position that was typed for it, and N comes out at 1060, 1960, the place from
  // which the sights were worked out.
  for (const char* part : {"Adjustment: Field marks Survey Main Street ", " P1.SP2 3D 1100.000 m 2020.000 m ",
                           " P1.N 1060.000 m 1960.000 m "})
    EXPECT_NE(text.find(part), text.npos) << part << "\n" << text;
}

// Else the log gets the answer.
TEST_F(EndToEnd, AFormAsksBeforeTheLogTakesTheKeys) {
  ASSERT_TRUE(MakeSample(file));
  MapEditor editor;
  ASSERT_EQ(editor.Start(), S_OK);
  ASSERT_EQ(editor.application().document().Open(document), S_OK);
  Use(editor, [&] {
    Choose(editor, 3, {u"Start Editing"}, [] {});
    driver.Advance(1000);
    driver.Next([&] { driver.ClickMenuItem(u"Dir-Dist"); });
    Press(driver, editor, u"New");
    driver.Type(u"CP1");
    Access(u'R');
    driver.Type(u"CP1");  // can't be the result, too
    // Computing makes the form store first, and the form objects to CP1 as start and result. At
    // that moment the log mustn't be open yet, or Escape would go to it.
    driver.Next([&] {
      EXPECT_FALSE(driver.Find(u"Calcweb"));
      driver.Key(ui::VK_ESCAPE);
    });
    Press(driver, editor, u"Compute Survey Network");
    LogOfARun();
    CloseLog();
    EXPECT_EQ(driver.StepsLeft(), 0u);
  });
  editor.application().editor().StopEditing(VARIANT_FALSE);
  editor.Stop();
}

// The program saves again and again, and is killed at different moments of it.
TEST_F(EndToEnd, WhatWasSavedOutlivesAKilledProgram) {
  ASSERT_TRUE(MakeSample(file));
  // A quarter is exact in binary, and the same sum is made below, so eastings can be compared
  // without a tolerance.
  constexpr double kStep = 0.25;
  double before = 0;
  for (const int delay : {1, 4, 9}) {  // milliseconds
    // The child reports each finished save through this pipe, so the parent knows what has to be
    // in the file.
    int pipe[2];
    ASSERT_EQ(::pipe(pipe), 0);
    // The child never comes back from this branch: it saves until it is killed or leaves through
    // _exit, so it doesn't run on into the rest of the test.
    const pid_t program = ::fork();
    if (program == 0) {
      ::close(pipe[0]);
      MapEditor editor;
      if (editor.Start() != S_OK || editor.application().document().Open(document) != S_OK) ::_exit(1);
      Use(editor, [&] {
        Choose(editor, 3, {u"Start Editing"}, [] {});
        for (;;) {
          MoveEast(editor, u"CP1", kStep);
          driver.Answer(ui::IDYES);
          driver.Key('S', {ui::VK_CONTROL});
          // An answer that is left over means that Ctrl+S didn't ask, so nothing can be said to be
          // saved.
          if (driver.StepsLeft() > 0) ::_exit(2);
          // Reported only after the save, so a number in the pipe stands for a save that was
          // finished.
          const double saved = Easting(editor, u"CP1");
          if (::write(pipe[1], &saved, sizeof saved) != sizeof saved) ::_exit(4);
        }
      });
    }
    ::close(pipe[1]);
    // The parent has closed its writing end. Otherwise the loop that empties the pipe would wait
    // for ever, and not end with the child.
    double saved = 0, more = 0;
    // Three saves have to be through before the kill, so it meets a program in the middle of its
    // work. The delay then shifts the moment within a later save.
    for (int save = 0; save < 3; ++save)
      ASSERT_EQ(::read(pipe[0], &saved, sizeof saved), ssize_t{sizeof saved});
    std::this_thread::sleep_for(std::chrono::milliseconds(delay));
    ::kill(program, SIGKILL);
    int status = 0;
    ::waitpid(program, &status, 0);
    // The child has to have died by the signal. An exit of its own would mean that one of its
    // checks failed.
    EXPECT_TRUE(WIFSIGNALED(status));
    while (::read(pipe[0], &more, sizeof more) == sizeof more) saved = more;
    ::close(pipe[0]);
    // Saves that were reported before the kill have been read from the pipe by now, so this is the
    // last one known. Each round goes on from the file of the round before, so the easting has to
    // grow.
    EXPECT_GT(saved, before);

    const pid_t reader = ::fork();  // a program started afresh
    if (reader == 0) {
      MapEditor editor;
      if (editor.Start() != S_OK || editor.application().document().Open(document) != S_OK) ::_exit(1);
      // The kill may fall between a finished save and its report. The file may then be one step
      // ahead of the last number, but never behind it or in between.
      const double found = Easting(editor, u"CP1");
      ::_exit(found == saved || found == saved + kStep ? 0 : 2);
    }
    ::waitpid(reader, &status, 0);
    EXPECT_EQ(status, 0);
    before = saved;
  }
}

}  // namespace
}  // namespace program

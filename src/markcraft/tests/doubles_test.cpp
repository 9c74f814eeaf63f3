// Doubled points are searched for, stepped through and merged, with mouse and keys.
#include <cmath>

#include "geodb/testing/busy_database.h"
#include "linework/testing/cogo_dataset.h"
#include "markcraft/doubles/near_points.h"
#include "markcraft/resource_ids.h"
#include "markcraft/testing/edited_points.h"
#include "ui/controls/controls.h"
#include "ui/controls/list_view.h"

namespace markcraft {
namespace {

// Checks the search for doubled points, first the neighbour finder alone with a table of pairs,
// then the command with its dialog and window. The fixtures queue the input for a modal dialog
// before they run the command that opens it, and afterwards read the count and the solved mark
// from the window. Clicks go either to the window's own map or to the main map, and the text of
// Points() shows what was merged. Most tests start from four points on one line, whose distances
// decide what a limit finds.
TEST(NearPoints, AreFoundWithinTheLimits) {
  // Both hold 0, yet they are two datasets: it is their addresses that tell them apart.
  const int here = 0, elsewhere = 0;
  const NearPoint a{.x = 0, .y = 0, .height = 10, .dataset = &here, .id = 1};
  const struct {
    const char* what;
    // A row names what matters to it and leaves the rest at the defaults. So "itself" lies at the
    // place of a without saying so, and "without height" has none, while a has 10.
    NearPoint other;
    // Without limits a point at the same place is still near, as the row with the same number in
    // the other dataset shows.
    NearLimits limits;
    bool near;
  } cases[] = {
      {"just near", {.x = 3, .dataset = &here, .id = 2}, {.horizontal = 3}, true},
      {"a hair further", {.x = 3.00001, .dataset = &here, .id = 2}, {.horizontal = 3}, false},
      {"in the next strip", {.y = -3, .dataset = &here, .id = 2}, {.horizontal = 3}, true},
      {"itself", {.dataset = &here, .id = 1}, {.horizontal = 3}, false},
      {"the same number elsewhere", {.dataset = &elsewhere, .id = 1}, {}, true},
      {"as high", {.height = 10, .dataset = &here, .id = 2}, {.vertical = 0}, true},
      {"higher", {.height = 10.6, .dataset = &here, .id = 2}, {.vertical = 0.5}, false},
      {"without height", {.dataset = &here, .id = 2}, {.vertical = 0.5}, false},
      {"without place", {.x = std::nan(""), .dataset = &here, .id = 2}, {.horizontal = 3}, false},
  };
  for (const auto& given : cases)
    EXPECT_EQ(NearPoints({a, given.other}, given.limits).HasNeighbour(a), given.near) << given.what;
}

struct DoublesSearch : EditedPoints {
  // The extension holds the limits, the zoom option and the conflicts that were found. Tests use
  // it for what they set or read past the dialog.
  Ref<ISurveyPointInToleranceCommandExtension> Doubles() {
    return Extension<ISurveyPointInToleranceCommandExtension>(CLSID_SurveyPointInToleranceCommandExtension);
  }
  // In the dialog of the command.
  void Search(std::u16string_view limit, std::u16string_view vertical = {}) {
    // Queued first, since Run comes back when the dialog has closed. Ctrl+A selects the limit that
    // stands in the field, so that typing replaces it instead of adding to it.
    driver.Next([&] {
      driver.Key('A', {ui::VK_CONTROL});
      driver.Type(limit);
      // An empty vertical limit leaves the box and its field as the dialog shows them. Otherwise
      // Tab leads from the box to the field.
      if (!vertical.empty()) {
        driver.Click(IDC_USE_VERTICAL_LIMIT);
        driver.Key(ui::VK_TAB);
        driver.Key('A', {ui::VK_CONTROL});
        driver.Type(vertical);
      }
      driver.Picture("doubles_search");
      driver.Key(ui::VK_RETURN);
    });
    EXPECT_EQ(Run(CLSID_SurveyPointInToleranceCommand), S_OK);
  }
  // Looked up by its title at each call, because the window is closed and opened again within a
  // test; null while there is none.
  ui::HWND Window() { return driver.Find(u"Point in Tolerance"); }
  // What the window shows of the map.
  Ref<IHostScreenDisplay> Display() {
    Ref<IPointInToleranceCommandDlg> window;
    Ref<IHostScreenDisplay> display;
    EXPECT_EQ(Doubles()->get_PointInToleranceConflictDlg(window.Out()), S_OK);
    EXPECT_EQ(window->get_ScreenDisplay(display.Out()), S_OK);
    return display;
  }
  ui::HWND Map() {
    // The display hands its window out as a 32-bit number, which is turned back into a handle.
    int32_t window = 0;
    Display()->get_hWnd(&window);
    return static_cast<ui::HWND>(window);
  }
  // In the window.
  void ClickAt(double x) {
    // The place is turned into pixels by the transformation of the window's own display, so the
    // zoom of the main map has no influence on where the click goes. The northing is 2000, the
    // line on which the points lie.
    Ref<IHostDisplayTransformation> view;
    ui::Point at;
    Display()->get_DisplayTransformation(view.Out());
    view->FromMapPoint(geodb::testing::NewPoint(x, 2000), &at.x, &at.y);
    driver.MoveTo(Map(), at);
    driver.Click(Map(), at);
  }
  // The count as the user reads it, so it is compared as text.
  std::u16string Found() { return ui::GetDlgItemText(Window(), IDC_DOUBLES_COUNT); }
  bool AllSolved() { return ui::IsWindowVisible(ui::GetDlgItem(Window(), IDC_DOUBLES_ALL_SOLVED)); }
};

// A and B are 3 apart, B and C 3.01, and D is 93.99 from C. A limit of 3 therefore joins A and B
// alone, yet the count is 2, because each point that has a neighbour is a conflict of its own.
// With 3.02 it is 3.
struct DoubledPointsTest : DoublesSearch {
  DoubledPointsTest() {
    for (const auto& [name, x] : {std::pair{u"A", 1000.0}, {u"B", 1003.0}, {u"C", 1006.01}, {u"D", 1100.0}})
      NewPoint(name, x, 2000);
    Start();
  }
};

TEST_F(DoubledPointsTest, AreMergedInTheirWindow) {
  Search(u"3");
  ASSERT_TRUE(Window());
  EXPECT_EQ(Found(), u"2");
  EXPECT_TRUE(IsCurrent(CLSID_SurveyPointMergeTool));
  driver.Picture("doubles_window");
  ClickAt(1000);
  // Going to another conflict drops the pick of A. The click on B is then a first pick again and
  // merges nothing.
  driver.Click(ui::GetDlgItem(Window(), IDC_DOUBLES_NEXT));
  ClickAt(1003);
  EXPECT_EQ(NextUndo(), u"") << "A was picked at the conflict before";
  driver.Click(ui::GetDlgItem(Window(), IDC_DOUBLES_PREVIOUS));
  ClickAt(1000);
  // Takes the mouse off the points before the picture.
  driver.MoveTo(Map(), {40, 40});
  driver.Picture("doubles_picked");
  ClickAt(1003);
  // A, picked first, went into B, which keeps its name and moves to (1000 + 1003) / 2 = 1001.5.
  EXPECT_EQ(Points(), "B 1001.500 2000.000; C 1006.010 2000.000; D 1100.000 2000.000; ");
  EXPECT_EQ(NextUndo(), u"Merge From ->To Point");
  driver.Picture("doubles_merged");
  const std::string merged = Points();
  // Ctrl+Z and Ctrl+Y have to reach the editor although another window than the main one gets the
  // keys.
  host::testing::Use(driver, editor, [&] {  // the window has the focus
    driver.Key('Z', {ui::VK_CONTROL});
    EXPECT_NE(Points(), merged);
    driver.Key('Y', {ui::VK_CONTROL});
    EXPECT_EQ(Points(), merged);
  });
  // One press is enough after the merge; without one, both conflicts have to be marked.
  driver.Click(ui::GetDlgItem(Window(), IDC_DOUBLES_SOLVED));
  EXPECT_TRUE(AllSolved());
  driver.Picture("doubles_solved");
  Undo();
  // One entry such as "A 1000.000 2000.000; " has 21 characters, so 42 cover A and B.
  EXPECT_EQ(Points().substr(0, 42), "A 1000.000 2000.000; B 1003.000 2000.000; ");
}

// failAfter counts down while the database works, and at 0 the work fails. A value left over
// afterwards means that the run has ended before its failure came.
struct DoublesWhileBusy : geodb::testing::BusyDatabase, DoubledPointsTest {};

// The search had told that there are none, and the window had dropped those that it couldn't read.
TEST_F(DoublesWhileBusy, AreFoundOrTheSearchFails) {
  const auto doubles = Doubles();
  int32_t count = 0;
  bool failed = true;
  doubles->put_HzTolerance(3);
  doubles->put_VTolerance(-1);
  // Moves the failure 20 further in each pass, until a run ends before it. That last run is
  // undisturbed and has to find both conflicts.
  for (int instruction = 1; failed; instruction += 20) {
    Ref<IEnumSurveyObject> all;
    // Each pass needs a new enumerator, as the search before has used up the last one. It is made
    // before failAfter is set, so that the failure falls into the detection.
    ASSERT_EQ(Class<ISurveyClass>(u"Point")->Search(nullptr, VARIANT_FALSE, all.Out()), S_OK);
    failAfter = instruction;
    const HRESULT result = doubles.As<IToleranceConflictDetection>()->DetectConflicts(all);
    // Reads what is left and disarms the counter in one step; the count below is then read without
    // a failure.
    failed = std::exchange(failAfter, 0) == 0;
    doubles->get_CountConflicts(&count);
    // Either the search succeeds with both or it fails with none. A success with fewer would pass
    // for a clean result.
    EXPECT_EQ(count, SUCCEEDED(result) ? 2 : 0) << instruction;
  }
  // Starts from the two conflicts of the last pass above. A check that can't read its points has
  // to fail, and neither deny the conflict nor drop it from the list.
  failed = true;
  for (int instruction = 1; failed; instruction += 10) {
    VARIANT_BOOL found = VARIANT_FALSE;
    failAfter = instruction;
    const HRESULT result = doubles->CheckConflict(0, &found);
    failed = std::exchange(failAfter, 0) == 0;
    doubles->get_CountConflicts(&count);
    EXPECT_TRUE(count == 2 && (found || FAILED(result))) << instruction;
  }
}

// The main map shows much more or much less.
TEST_F(DoubledPointsTest, AreHitWhereTheirWindowShowsThem) {
  Search(u"3");
  const std::string before = Points();
  ZoomTo(500, 1500, 1500, 2500);
  // Midway between A and B, and on the next line about midway between B and C.
  ClickAt(1001.5);
  ClickAt(1004.5);
  EXPECT_EQ(Points(), before) << "nothing lies there";
  // Now the main map is 2 wide and B, at 1003, lies outside of it. The window has to hit it all
  // the same.
  ZoomTo(1000, 1999, 1002, 2001);
  ClickAt(1000);
  ClickAt(1003);
  EXPECT_EQ(Points(), "B 1001.500 2000.000; C 1006.010 2000.000; D 1100.000 2000.000; ");
}

// Who has digitised had the editor snap to corners alone.
TEST_F(DoubledPointsTest, AreHitWhateverTheEditorSnapsTo) {
  host::Snapping& snapping = editor.application().editor().snapping();
  // With each agent switched off, a hit can't come from the snapping of the editor.
  for (std::size_t i = 0; i < snapping.agents().size(); ++i) snapping.Switch(i, false);
  Search(u"3");
  ClickAt(1000);
  ClickAt(1003);
  EXPECT_EQ(Points(), "B 1001.500 2000.000; C 1006.010 2000.000; D 1100.000 2000.000; ");
}

// A colleague's survey lies over one's own on the map, with points right beside.
TEST_F(DoubledPointsTest, AreThoseThatAreEdited) {
  OtherDataset colleague;
  Ref<IHostName> name;
  // Both lie 0.3 beside one's own points, and the clicks below go exactly there.
  for (const auto& [own, x] : {std::pair{u"A", 1000.3}, {u"B", 1003.3}}) colleague.NewPoint(own, x, 2000);
  ASSERT_EQ(colleague.dataset->GetFullName(name.Out()), S_OK);
  ASSERT_EQ(editor.AddData(name), S_OK);
  driver.Idle();
  Search(u"3");
  // First in the window, then on the main map; the undo at the end of a pass brings A back for the
  // next one.
  for (const bool onMap : {false, true}) {
    for (const double x : {1000.3, 1003.3}) onMap ? ClickMap(x, 2000) : ClickAt(x);
    // One's own points give 1001.5; the colleague's would have given 1001.8.
    EXPECT_EQ(Points(), "B 1001.500 2000.000; C 1006.010 2000.000; D 1100.000 2000.000; ") << onMap;
    Undo();
  }
}

// A point and its check a few centimetres beside lie under one mark there.
TEST_F(DoubledPointsTest, AreMergedWhereTheirWindowShowsOne) {
  NewPoint(u"far", 1100.30, 2000);
  NewPoint(u"near", 1100.18, 2000);
  Search(u"3");
  driver.Click(ui::GetDlgItem(Window(), IDC_DOUBLES_LAST));
  // Both clicks hit the same spot, so the second must not take the picked point again. D and near
  // become one at (1100 + 1100.18) / 2 = 1100.09. The other one, far, stays, though it is within 3
  // as well.
  for (int click = 0; click < 2; ++click) ClickAt(1099.98);
  EXPECT_EQ(driver.StepsLeft(), 0u);
  EXPECT_EQ(Points(),
            "A 1000.000 2000.000; B 1003.000 2000.000; C 1006.010 2000.000; D 1100.090 2000.000; "
            "far 1100.300 2000.000; ");
}

// The window shows them as one dot, too.
TEST_F(DoubledPointsTest, AreNotMergedWithTheirNeighbours) {
  NewPoint(u"check", 1100.02, 2000);
  NewPoint(u"neighbour", 1100.5, 2000);
  // It is 0.04 away from neighbour in both directions, about 0.057 in all and so beyond the limit
  // of 0.05. Only D and check are found.
  NewPoint(u"another", 1100.54, 2000.04);
  const std::string before = Points();
  Doubles()->put_ZoomOption(voskSurveyPointInToleranceConflictFixedScale);
  Search(u"0.05");
  EXPECT_EQ(Found(), u"2");
  ClickAt(1100.9);
  // The second click brings up a message, which has to be expected beforehand; that no step is
  // left shows that it came.
  driver.Answer(ui::IDOK);
  ClickAt(1100.9);
  EXPECT_EQ(driver.StepsLeft(), 0u);
  EXPECT_EQ(Points(), before);
}

// Two arms of a pylon, and the lower one once more. The plan shows them side by side.
TEST_F(DoubledPointsTest, AreNotMergedWithWhatLiesAboveThem) {
  const auto add = [&](const char16_t* name, double x, double height) {
    const Ref<IKVPoint> point = NewPoint(name);
    EXPECT_EQ(point->AddCoordinate(NewCoordinate(x, 2000, height)), S_OK);
    Store(point);
  };
  // In plan all three lie within 0.04. In height low and again differ by 0.1, while top is 12
  // above low.
  add(u"low", 1200, 263.5);
  add(u"top", 1200.02, 275.5);
  add(u"again", 1200.04, 263.6);
  const std::string before = Points();
  Search(u"0.1", u"0.1");
  EXPECT_EQ(Found(), u"2");
  // Spreads the three over the main map, so that top can be hit there by itself.
  ZoomTo(1199.9, 1999.9, 1200.1, 2000.1);
  ClickAt(1200);
  // low is picked already, so this has to wait for the message before the click on top causes it.
  driver.Next([&] {
    EXPECT_TRUE(driver.Text().starts_with(u"Points could not be merged! Their heights differ by more"));
    driver.Picture("doubles_above");
    driver.Click(ui::IDOK);
  });
  ClickMap(1200.02, 2000);
  EXPECT_EQ(driver.StepsLeft(), 0u);
  EXPECT_EQ(Points(), before);
  ClickAt(1200);
  ClickAt(1200.04);
  // low and again meet at (1200 + 1200.04) / 2 = 1200.02, just where top lies in plan. The text is
  // cut at "top" to leave out A to D.
  EXPECT_EQ(Points().substr(Points().find("top")), "top 1200.020 2000.000; again 1200.020 2000.000; ");
  // With the window goes the limit for heights. The tool, picked by hand, then merges the two that
  // lie above each other.
  driver.ClickCaptionButton(Window(), ui::HTCLOSE);
  Pick(CLSID_SurveyPointMergeTool);
  for (int click = 0; click < 2; ++click) ClickMap(1200.02, 2000);
  EXPECT_EQ(Points().substr(Points().find("top")), "top 1200.020 2000.000; ") << "as the message promises";
}

// The clicks that follow are meant for a form.
TEST_F(DoubledPointsTest, TakeTheirToolAwayWithTheirWindow) {
  const auto close = [&] { driver.ClickCaptionButton(Window(), ui::HTCLOSE); };
  const std::string before = Points();
  Search(u"3");
  // Picks A with the tool that the search has brought. Once the window is closed, the click on B
  // must not complete the merge.
  ClickMap(1000, 2000);
  close();
  ClickMap(1003, 2000);
  EXPECT_EQ(Points(), before) << "there was none before";
  Search(u"3");
  // The user has taken another tool meanwhile, and closing must not replace that one.
  Pick(CLSID_SelectTool);
  close();
  EXPECT_TRUE(IsCurrent(CLSID_SelectTool)) << "it was taken since";
  Search(u"3");
  EXPECT_TRUE(IsCurrent(CLSID_SurveyPointMergeTool));
  close();
  EXPECT_TRUE(IsCurrent(CLSID_SelectTool));
  Search(u"3");  // the program ends with an open window
}

// A cover, the pipe below, and the cover once more, with a point of a project that no layer shows.
TEST_F(DoubledPointsTest, AreMergedWithWhatTheSearchHasFound) {
  const auto add = [&](const char16_t* name, double x, double height, const Ref<ISurvey>& in) {
    const Ref<IKVPoint> point = NewPoint(name, in);
    EXPECT_EQ(point->AddCoordinate(NewCoordinate(x, 2000, height, in)), S_OK);
    Store(point);
  };
  add(u"cover", 1200, 10, survey);
  add(u"pipe", 1200.01, 7, survey);
  add(u"again", 1200.04, 10.02, survey);
  // It is within both limits of cover but belongs to Archive, so it is not counted.
  add(u"old", 1200.02, 10, NewSurvey(u"Archive"));
  Doubles()->put_ZoomOption(voskSurveyPointInToleranceConflictFixedScale);
  Search(u"0.05", u"0.1");
  EXPECT_EQ(Found(), u"2");
  // Both clicks lie left of the points, and pipe and old are nearer to cover than again is. Still
  // cover and again are merged, at (1200 + 1200.04) / 2 = 1200.02.
  for (int click = 0; click < 2; ++click) ClickAt(1199.9);
  EXPECT_EQ(driver.StepsLeft(), 0u);
  EXPECT_EQ(Points().substr(Points().find("cover")),
            "cover 1200.020 2000.000; pipe 1200.010 2000.000; old 1200.020 2000.000; ");
}

// Also while another project is edited, as after a document was opened again.
TEST_F(DoubledPointsTest, AreThoseOfTheNetworkThatIsShown) {
  const Ref<ISurvey> boundaries = NewSurvey(u"Boundaries");
  for (const auto& [name, x] : {std::pair{u"1", 1500.0}, {u"2", 1501.0}, {u"3", 1502.0}}) {
    const Ref<IKVPoint> point = NewPoint(name, boundaries);
    EXPECT_EQ(point->AddCoordinate(NewCoordinate(x, 2000, {}, boundaries)), S_OK);
    Store(point);
  }
  Choose(boundaries);
  Search(u"3");
  // Each of the three has another one within 3. A and B would have made it 5.
  EXPECT_EQ(Found(), u"3");
}

// Somebody measures the points of last year again, and misspells one.
TEST_F(DoubledPointsTest, MayBelongToAnotherProject) {
  const Ref<ISurvey> winter = NewProjectWith({Find(u"A"), Find(u"D")});
  Choose(winter);
  Search(u"3");
  EXPECT_EQ(Found(), u"1") << "A, which B is near";
  const Ref<IKVPoint> slip = NewPoint(u"DD", winter);
  EXPECT_EQ(slip->AddCoordinate(NewCoordinate(1100.01, 2000, {}, winter)), S_OK);
  Store(slip);
  // A and B are too far apart for this limit; what is found comes from DD, 0.01 beside D.
  Search(u"1");
  EXPECT_EQ(Found(), u"1");
}

TEST_F(DoubledPointsTest, ArentSolvedWhereThereAreNoPoints) {
  Choose(NewSurvey(u"Winter"));
  // Two steps in the order in which they come up: the dialog is confirmed, then the message
  // answered.
  driver.Next([&] { driver.Key(ui::VK_RETURN); });
  driver.Next([&] {
    EXPECT_TRUE(driver.Text().starts_with(u"There are no survey points to search."));
    driver.Click(ui::IDOK);
  });
  EXPECT_EQ(Run(CLSID_SurveyPointInToleranceCommand), S_OK);
  EXPECT_FALSE(Window()) << "where all conflicts would be solved";
}

// Who has forgotten to select points goes on with what was found before.
TEST_F(DoubledPointsTest, StayInTheirWindowWhileNothingIsSearched) {
  Search(u"3");
  driver.Next([&] {
    driver.Click(IDC_DOUBLES_AMONG);
    driver.Key(ui::VK_HOME);
    driver.Key(ui::VK_RETURN);
    driver.Key(ui::VK_RETURN);
  });
  driver.Answer(ui::IDOK);
  EXPECT_EQ(Run(CLSID_SurveyPointInToleranceCommand), S_OK);
  // The two conflicts of the first search are still there and open: it takes two presses to solve
  // them.
  for (int conflict = 0; conflict < 2; ++conflict) {
    EXPECT_FALSE(AllSolved());
    driver.Click(ui::GetDlgItem(Window(), IDC_DOUBLES_SOLVED));
  }
  EXPECT_TRUE(AllSolved());
}

TEST_F(DoubledPointsTest, AreSearchedAgainWhileTheWindowIsOpen) {
  Search(u"3");
  // Stands at the second conflict when the next search leaves none, so the old position must not
  // outlive the list.
  driver.Click(ui::GetDlgItem(Window(), IDC_DOUBLES_NEXT));
  Search(u"1");
  EXPECT_EQ(Found(), u"0");
  EXPECT_TRUE(AllSolved());
  Search(u"3.02");
  EXPECT_EQ(Found(), u"3");
  EXPECT_FALSE(AllSolved());
}

TEST_F(DoubledPointsTest, AreShownAsLargeAsTheUserWants) {
  Search(u"3");
  double factor = 0;
  // The menu and the dialog behind it are both queued before the right click that opens the menu.
  driver.Next([&] { driver.ClickMenuItem(u"Properties"); });
  driver.Next([&] {
    driver.Click(driver.Control(IDC_ZOOM_FACTOR));
    driver.Key('A', {ui::VK_CONTROL});
    driver.Key(ui::VK_DELETE);
    driver.Key(ui::VK_RETURN);
  });
  driver.RightClick(Map(), {40, 40});
  EXPECT_EQ(Doubles()->get_RelativeScale(&factor), S_OK);
  // An emptied field must not become a factor of 0.
  EXPECT_EQ(factor, 1.5);
  driver.Next([&] { driver.ClickMenuItem(u"Properties"); });
  driver.Next([&] {
    driver.Click(IDC_BY_FACTOR);
    driver.Key(ui::VK_UP);
    driver.Picture("doubles_zoom");
    driver.Key(ui::VK_RETURN);
  });
  driver.RightClick(Map(), {40, 40});
  EXPECT_EQ(driver.StepsLeft(), 0u);
  // Begins with another value than the expected one, so that a getter that writes nothing is
  // noticed.
  auto option = voskSurveyPointInToleranceConflictZoomPercent;
  EXPECT_EQ(Doubles()->get_ZoomOption(&option), S_OK);
  EXPECT_EQ(option, voskSurveyPointInToleranceConflictFixedScale);
}

// Web Mercator, where 3 metres are 3.46.
TEST_F(DoubledPointsTest, AreMeasuredOnTheGround) {
  editor.application().document().map()->putref_SpatialReference(ProjectedReference(3857));
  Search(u"3");
  EXPECT_EQ(Found(), u"2");
  driver.Picture("doubles_web");
}

// Neither longitudes nor maps for the web have metres.
TEST_F(DoublesSearch, MeasuresOnTheGroundWhereTheSurveyIsInDegrees) {
  constexpr double kMetre = 1 / 89480.0;  // of longitude
  const auto factory = New<IHostSpatialReferenceFactory>(CLSID_HostSpatialReferenceFactory);
  Ref<IHostSpatialReference> degrees;
  Ref<ISurveyEditor> surveys;
  ASSERT_EQ(factory->CreateGeographicCoordinateSystem(4269, degrees.Out()), S_OK);
  const Ref<ISurvey> satellites = NewSurvey(u"Satellites", degrees);
  // A and B are 2.9 metres apart, B and C 3.1, so the limit of 3 joins the first two.
  for (const auto& [name, metres] : {std::pair{u"A", 0.0}, {u"B", 2.9}, {u"C", 6.0}}) {
    const Ref<IKVPoint> point = NewPoint(name, satellites);
    ASSERT_EQ(point->AddCoordinate(NewCoordinate(-120.5 + metres * kMetre, 36.5, {}, satellites)), S_OK);
    Store(point);
  }
  // At the other end of the country.
  for (const auto& [name, north] : {std::pair{u"D", 25.8}, {u"E", 25.8 + 2.7 / 110780}, {u"F", 25.9}}) {
    const Ref<IKVPoint> point = NewPoint(name, satellites);
    ASSERT_EQ(point->AddCoordinate(NewCoordinate(-80.2, north, {}, satellites)), S_OK);
    Store(point);
  }
  Start();
  ASSERT_EQ(common::FindSurveyExtension(editor.application().Unknown(), CLSID_SurveyEditor, &surveys), S_OK);
  ASSERT_EQ(surveys->putref_TargetSurvey(satellites), S_OK);
  Choose(satellites);
  for (const Ref<IHostSpatialReference>& map : {ProjectedReference(3857), degrees}) {
    editor.application().document().map()->putref_SpatialReference(map);
    Search(u"3");
    EXPECT_EQ(Found(), u"4");
  }
}

TEST_F(DoubledPointsTest, HaveLimitsInTheUsersUnit) {
  ChooseUnit(voskSurveyUOMLength, ui::VK_DOWN);  // feet
  Search(u"10");
  // 10 feet are 3.048 metres, which also covers the 3.01 between B and C. The extension keeps the
  // limit in metres.
  EXPECT_EQ(Found(), u"3");
  double limit = 0;
  EXPECT_EQ(Doubles()->get_HzTolerance(&limit), S_OK);
  EXPECT_NEAR(limit, 3.048, 1e-9);
  driver.Next([&] {
    std::u16string shown;
    // The control is nested, so this goes down through the first children; the text of the
    // innermost one is what remains.
    for (ui::HWND box = driver.Control(IDC_HORIZONTAL_LIMIT); box; box = ui::GetFirstChild(box))
      shown = ui::GetWindowText(box);
    EXPECT_EQ(shown, u"10.000");
    driver.Key(ui::VK_ESCAPE);
  });
  EXPECT_EQ(Run(CLSID_SurveyPointInToleranceCommand), S_OK);
}

TEST_F(DoubledPointsTest, AreAsHighAsEachOtherIfTheUserWants) {
  // Three pairs, each 3 apart in plan. Their heights differ by 0, 0.4 and 0.6, so a limit of 0.5
  // leaves two pairs, 4 points. A and B have no height and drop out.
  const std::pair<double, double> places[] = {{1200, 10},   {1203, 10}, {1300, 10},
                                              {1303, 10.4}, {1400, 10}, {1403, 10.6}};
  char16_t name[] = u"E";
  for (const auto& [x, height] : places) {
    const auto point = NewPoint(name);
    ASSERT_EQ(point->AddCoordinate(NewCoordinate(x, 2000, height)), S_OK);
    Store(point);
    // Names the points E to J.
    ++name[0];
  }
  driver.Next([&] {
    driver.Click(IDC_USE_VERTICAL_LIMIT);
    driver.Key(ui::VK_TAB);
    driver.Key('A', {ui::VK_CONTROL});
    driver.Type(u"0.5");
    driver.Picture("doubles_heights");
    driver.Key(ui::VK_RETURN);
  });
  EXPECT_EQ(Run(CLSID_SurveyPointInToleranceCommand), S_OK);
  EXPECT_EQ(Found(), u"4");
}

TEST_F(DoubledPointsTest, AreLookedForAmongSelectedOnes) {
  const auto search = [&] {
    driver.Next([&] {
      driver.Click(IDC_DOUBLES_AMONG);
      driver.Key(ui::VK_HOME);
      // The first Return ends the choice in the list, the second confirms the dialog.
      driver.Key(ui::VK_RETURN);
      driver.Key(ui::VK_RETURN);
    });
  };
  search();
  driver.Next([&] {
    EXPECT_EQ(driver.Text(), u"No Survey Points are selected in Survey Explorer");
    driver.Click(ui::IDOK);
  });
  EXPECT_EQ(Run(CLSID_SurveyPointInToleranceCommand), S_OK);
  const auto all = New<IMultiObjectResultSetDef>(CLSID_MultiObjectResultSetDef);
  all->AddDef(String(u"Point").get(), Class<ISurveyClass>(u"Point"), nullptr, nullptr, VARIANT_FALSE);
  Ref<ISurveyEditor> surveys;
  common::FindSurveyExtension(editor.application().Unknown(), CLSID_SurveyEditor, &surveys);
  ASSERT_EQ(surveys->NewResultSet(nullptr, all, voskSurveyRSViewList, nullptr), S_OK);
  ASSERT_EQ(surveys.As<ISurveyExplorer>()->Open(), S_OK);
  driver.Idle();
  const auto* list = host::testing::FindIn<ui::ListView>(ui::GetTopLevel(editor.mapWindow()));
  ASSERT_TRUE(list);
  driver.Click(list->hwnd(), {20, 25});
  search();
  EXPECT_EQ(Run(CLSID_SurveyPointInToleranceCommand), S_OK);
  // The neighbour needn't be selected itself, and it isn't counted.
  EXPECT_EQ(Found(), u"1");
  driver.Click(ui::GetDlgItem(Window(), IDC_DOUBLES_SOLVED));
  EXPECT_TRUE(AllSolved());
}

TEST_F(DoubledPointsTest, AreStoredWithTheMap) {
  // Writes into a new stream each time. Its position is then at the end, so it has to be set back
  // before loading.
  const auto saved = [&] {
    const Ref<IStream> stream = com::NewMemoryStream();
    EXPECT_EQ(Doubles().As<IPersistStream>()->Save(stream, true), S_OK);
    return stream;
  };
  uint64_t size = 0;
  EXPECT_EQ(saved()->GetSize(&size), S_OK);
  EXPECT_EQ(size, 50u);
  Search(u"3");
  const auto stream = saved();
  // Changes both the conflicts and the limit, so that what is found below can only come from the
  // stream.
  Doubles()->ResetConflicts();
  Doubles()->put_HzTolerance(1);
  stream->Seek(0, 0, nullptr);
  ASSERT_EQ(Doubles().As<IPersistStream>()->Load(stream), S_OK);
  VARIANT_BOOL found = VARIANT_FALSE;
  EXPECT_EQ(Found(), u"2");
  EXPECT_EQ(Doubles()->CheckConflict(1, &found), S_OK);
  EXPECT_TRUE(found);

  int32_t count = 0;
  // Without conflicts the stream has 50 bytes, so a cut at 70 falls into what is stored of the
  // conflicts.
  stream->SetSize(size + 20);
  stream->Seek(0, 0, nullptr);
  EXPECT_NE(Doubles().As<IPersistStream>()->Load(stream), S_OK);
  EXPECT_EQ(Doubles()->get_CountConflicts(&count), S_OK);
  EXPECT_EQ(count, 2) << "a damaged stream changes nothing";
}

}  // namespace
}  // namespace markcraft

// Selected features are linked at once; what isn't certain is settled in the conflicts window.
#include "linkwright/run/link_run.h"

#include <cmath>

#include "fieldstore/testing/other_process.h"
#include "linkwright/tests/linked_map.h"
#include "os/numbers.h"
#include "os/text.h"
#include "sheetbox/resource_ids.h"
#include "ui/controls/controls.h"

namespace linkwright {
namespace {

// Runs the link command over selected features and compares the links and conflicts that result.
// Start puts points and features on the map, starts editing and selects the layer, which the
// command works on. Run goes through the dialog. What was certain is then read from the features,
// and what wasn't from the list of conflicts or from the conflicts window, whose buttons and map
// the later tests operate. That window exists only after a run with conflicts or the command that
// shows it, so View, Display and Press need one of these first.
struct LinkRunTest : LinkedMap {
  void Start(const Ref<IHostTable>& features, const Places& points) {
    AddPoints(points);
    Show(dataset);
    layer = Show(features);
    EXPECT_EQ(HostEditor().StartEditing(workspace), S_OK);
    Select(layer);
  }
  // Through the dialog.
  void Run(bool coincident = false) {
    // The steps for the dialog are queued before the command that opens it.
    driver.Next([this, coincident] {
      driver.Picture("link_dialog");
      if (coincident) driver.Click(IDC_COINCIDENT);
      driver.Click(ui::IDOK);
    });
    EXPECT_EQ(Command(CLSID_LinkCommand)->OnClick(), S_OK);
    driver.Idle();
  }
  // "A0:1 B1:2": the letter is the feature's, then its vertex and the kind of conflict.
  std::string Conflicts() {
    // Built from the place of the vertex in whole metres from kEast and kNorth, then a colon and
    // the type: "150,0:2" is a vertex 150 m east of the origin with a conflict of type 2.
    // Conflicts keep the order of the list.
    std::string text;
    int32_t count = 0;
    Commands()->get_CountConflicts(&count);
    for (int32_t i = 0; i < count; ++i) {
      Ref<ILinkConflict> conflict;
      Ref<IHostPoint> position;
      voskSurveyLinkConflictType type;
      double x = 0, y = 0;
      Commands()->get_Conflict(i, conflict.Out());
      conflict->get_Type(&type);
      conflict->get_Position(position.Out());
      position->QueryCoords(&x, &y);
      text += (text.empty() ? "" : " ") + std::to_string(std::lround(x - kEast)) + "," +
              std::to_string(std::lround(y - kNorth)) + ":" + std::to_string(type);
    }
    return text;
  }
  std::string Counter() {
    return os::ToUtf8(ui::GetDlgItemText(driver.Find(u"Link Conflicts"), IDC_COUNTER));
  }
  // The map in that window.
  Ref<IHostScreenDisplay> Display() {
    Ref<ILinkConflictDlg> window;
    Ref<IHostScreenDisplay> display;
    Commands()->get_LinkConflictDialog(window.Out());
    window->get_ScreenDisplay(display.Out());
    return display;
  }
  ui::HWND View() {
    int32_t window = 0;
    Display()->get_hWnd(&window);
    return static_cast<ui::HWND>(window);
  }
  Ref<IHostDisplayTransformation> Transformation() {
    Ref<IHostDisplayTransformation> transformation;
    Display()->get_DisplayTransformation(transformation.Out());
    return transformation;
  }
  void Press(int button) { driver.Click(ui::GetDlgItem(driver.Find(u"Link Conflicts"), button)); }

  Ref<IHostRenderedFeatureLayer> layer;
};

TEST(LinkRun, AVertexCanBeUncertainForSeveralReasons) {
  const RunPoint one{0, 1}, two{0, 2};
  // Both vertices lie at 0, 0 by default, so it is the limit of -1 that keeps them from sharing
  // point one. The first has two points and also shares one of them with another feature, which
  // makes two reasons. The second has a single point, and the other feature is its one reason.
  const std::vector<RunVertex> vertices = {{.key = {1, 1, 0}, .near = {one, two}},
                                           {.key = {1, 2, 0}, .near = {one}}};
  const RunResult result = FindLinks(vertices, {-1});
  ASSERT_EQ(result.conflicts.size(), 2u);
  EXPECT_EQ(result.conflicts[0].type, voskSurveySeveralTypes);
  EXPECT_EQ(result.conflicts[1].type, voskSurveyDifferentFeature);
  EXPECT_TRUE(result.links.empty());
}

TEST_F(LinkRunTest, AsksAgainForATolerance) {
  const Ref<IHostTable> trees = NewFeatures(u"Trees", hostGeometryPoint);
  Add(trees, u"", 0, At(0, 0));
  Start(trees, {{2, 0}});
  driver.Next([&] {
    for (const auto wrong : {u"abc", u"-1"}) {
      driver.Type(wrong);
      // The answer to the complaint is queued before the click that causes it. The dialog stays
      // open for the next value.
      driver.Answer(ui::IDOK);
      driver.Click(ui::IDOK);
    }
    // The tree is 2 m from its point. With 1 m nothing is near, and the command fails with a
    // reason instead of opening an empty list.
    driver.Type(u"1");
    driver.Click(ui::IDOK);
  });
  EXPECT_EQ(Command(CLSID_LinkCommand)->OnClick(), E_FAIL);
  EXPECT_EQ(Reason(), u"None of the selected features is linked to a survey point.");
  EXPECT_EQ(Links(trees, 1), "0");
}

// The corner where a ring closes is one corner.
TEST_F(LinkRunTest, RingsAreLinkedAtEachOfTheirCorners) {
  const Ref<IHostTable> parcels = NewFeatures(u"Parcels", hostGeometryPolygon);
  Add(parcels, u"", 0,
      Area({{{0, 0}, {0, 100}, {100, 100}, {100, 0}}, {{40, 40}, {60, 40}, {60, 60}, {40, 60}}}));
  // If the closing vertex of the outer ring counted as well, the first point would be near two
  // vertices of one feature and cause a conflict.
  Start(parcels, {{0, 0}, {100, 100}, {40, 40}});
  Run();
  EXPECT_EQ(Conflicts(), "");
  // Four corners of the outer ring, then four of the inner one.
  EXPECT_EQ(Links(parcels, 1), "1 0 2 0 3 0 0 0");
  EXPECT_EQ(driver.Find(u"Link Conflicts"), 0u);
}

// Another dataset, with stones beside its points.
struct StonesTest : LinkRunTest {
  void Create(const Ref<IHostSpatialReference>& reference, const Places& targets, const Places& places) {
    const Ref<ISurveyDataset> other = AddDataset(u"World", reference);
    stones = NewTable(workspace, u"Stones", hostGeometryPoint, GUID_NULL, u"", reference);
    EXPECT_EQ(other.As<IFeatureClassConnectivity>()->Add(stones.As<IHostFeatureClass>()), S_OK);
    In(other, [&] {
      for (const auto& [x, y] : targets) NewPoint(os::Digits(++points).c_str(), x, y);
    });
    // These coordinates are taken as they are, in the reference of the stones, without the offset
    // of kEast and kNorth that the other tests work with.
    for (const auto& [x, y] : places) Add(stones, u"", 0, geodb::testing::NewPoint(x, y));
  }
  static Ref<IHostSpatialReference> Degrees() { return GeographicReference(4326); }
  Ref<IHostTable> stones;
};

// 2.5 and 3.5 metres to the east.
TEST_F(StonesTest, LongitudesAreMeasuredOnTheGround) {
  // The limit lies between the two distances. Compared as plain degrees, both points would be near
  // and the stone uncertain.
  Create(Degrees(), {{9.00003498, 50}, {9.00004897, 50}}, {{9, 50}});
  Start(stones, {});
  Run();
  EXPECT_EQ(Conflicts(), "");
  EXPECT_EQ(Links(stones, 1), "1");
}

// In Web Mercator as well: at 60 degrees 5 and 7 units are 2.5 and 3.5 metres.
TEST_F(StonesTest, MapsForTheWebDontStretchTheTolerance) {
  constexpr double kNorth60 = 8399737.9;
  // Measured in units of the map, 5 and 7 would both be too far and the stone would get no link.
  Create(ProjectedReference(3857), {{105, kNorth60}, {107, kNorth60}}, {{100, kNorth60}});
  Start(stones, {});
  Run();
  EXPECT_EQ(Conflicts(), "");
  EXPECT_EQ(Links(stones, 1), "1");
}

// Many local surveys have no coordinate system. A unit counts as a metre.
TEST_F(StonesTest, LocalCoordinatesAreLinkedAsWell) {
  const auto local = New<IHostSpatialReference>(CLSID_HostUnknownCoordinateSystem);
  // The domain has to cover the coordinates used below.
  local->SetDomain(0, 1e6, 0, 1e6);
  Create(local, {{102.5, 50}, {103.5, 50}, {200, 50}}, {{100, 50}, {199, 50}, {201, 50}});
  Start(stones, {});
  Run();
  // Conflicts subtracts kEast and kNorth, which these local coordinates don't contain: 199 -
  // 500000 gives -499801.
  EXPECT_EQ(Conflicts(), "-499801,-5299950:3 -499799,-5299950:3");  // two stones beside one point
  // The first stone has its point at 2.5 m, and the one at 3.5 m is too far. The second is
  // uncertain, hence the 0.
  EXPECT_EQ(Links(stones, 1) + Links(stones, 2), "10");
}

// The stones are 4 m apart, which is nothing on the grid of the lines.
TEST_F(StonesTest, GridsInMetresSayNothingAboutDegrees) {
  const Ref<IHostTable> lines = NewFeatures(u"Lines", hostGeometryPolyline);
  Add(lines, u"", 0, Line({{0, 0}, {50, 0}}));
  // The point is 2 m from either stone. In degrees the stones differ by 0.00005596, which a limit
  // meant for metres would take for the same place, and they would share the point.
  Create(Degrees(), {{9.00002798, 50}}, {{9, 50}, {9.00005596, 50}});
  Start(lines, {{0, 1}});
  Select(Show(stones));
  Run(true);
  int32_t conflicts = 0;
  Commands()->get_CountConflicts(&conflicts);
  EXPECT_EQ(conflicts, 2);
  // The two stones have no link; the line, in its own dataset, has its first vertex linked to
  // point 1.
  EXPECT_EQ(Links(stones, 1) + Links(stones, 2) + Links(lines, 1), "001 0");
}

struct FourLines : LinkRunTest {
  FourLines() {
    // What the points below make of them: 0,0 has two points; 150,0 and 152,0 share one within a
    // line; 100,0 and 100,2 share one between two lines and are 2 m apart; the last two lines
    // start at the very same place and share one too. The vertex 50,0 is the certain case, exactly
    // 3 m from its point.
    for (const Places& line : {Places{{0, 0}, {50, 0}, {100, 0}}, Places{{100, 2}, {150, 0}, {152, 0}},
                               Places{{200, 0}, {250, 0}}, Places{{200, 0}, {300, 0}}})
      Add(lines, u"", 0, Line(line));
    Start(lines, {{0, 1}, {0, -1}, {50, 3}, {100, 1}, {151, 0}, {200, 1}});
    LookAt(100, 0, 400);
  }
  const Ref<IHostTable> lines = NewFeatures(u"Lines", hostGeometryPolyline);
};

TEST_F(FourLines, AreLinkedWhereThatIsCertain) {
  Run();
  // The types come one after the other: several points, several vertices of one feature, then
  // several features.
  EXPECT_EQ(Conflicts(), "0,0:1 150,0:2 152,0:2 100,0:3 100,2:3 200,0:3 200,0:3");
  EXPECT_EQ(Links(lines, 1), "0 3 0");
  // The texts of three lines joined without a blank between them: "0 0 0", "0 0" and "0 0".
  EXPECT_EQ(Links(lines, 2) + Links(lines, 3) + Links(lines, 4), "0 0 00 00 0");
  EXPECT_EQ(Counter(), "1 - 7");
  Ref<IHostFrameworkFacet> tool;
  Ref<IHostCommand> command;
  editor.application().get_CurrentTool(tool.Out());
  ASSERT_TRUE(tool);
  tool->get_Command(command.Out());
  // Opening the window puts the link tool in hand, so that a conflict can be settled at once.
  EXPECT_TRUE(com::SameObject(command, Command(CLSID_LinkTool)));
  driver.Picture("conflicts");
  Undo();
  // The links of a run are one step for undo.
  EXPECT_EQ(Links(lines, 1), "0 0 0");

  Run(true);
  // The two vertices at 200,0 may now share point 6 and leave the list. Those at 100,0 and 100,2
  // remain, as they don't lie on each other.
  EXPECT_EQ(Conflicts(), "0,0:1 150,0:2 152,0:2 100,0:3 100,2:3");
  EXPECT_EQ(Links(lines, 3), "6 0");
  EXPECT_EQ(Links(lines, 4), "6 0");
  EXPECT_EQ(Counter(), "1 - 5") << "an open window shows the new conflicts";
  Undo();
  EXPECT_EQ(Links(lines, 1) + Links(lines, 3) + Links(lines, 4), "0 0 00 00 0");
  driver.ClickCaptionButton(driver.Find(u"Link Conflicts"), ui::HTCLOSE);
  // Closing the window puts back the tool that was in hand before it opened.
  editor.application().get_CurrentTool(tool.Out());
  EXPECT_FALSE(tool) << "there was none before the window";
}

TEST_F(FourLines, AreSettledInTheConflictsWindow) {
  Run();
  Press(IDC_PREVIOUS);
  // Going back from the first conflict leads to the last, and from there Next leads to the first
  // again.
  EXPECT_EQ(Counter(), "7 - 7");
  Press(IDC_NEXT);
  Press(IDC_NEXT);
  EXPECT_EQ(Counter(), "2 - 7");
  driver.Picture("conflict_2");

  // A vertex and a point, both clicked in the window. It is 9 m wide.
  for (const double x : {150, 151}) {
    ui::Point at;
    // Places on the map are converted by the window's own transformation, as its scale and centre
    // differ from those of the main map.
    Transformation()->FromMapPoint(At(x, 0), &at.x, &at.y);
    driver.Click(View(), at);
  }
  EXPECT_EQ(Links(lines, 2), "0 5 0");
  driver.Idle();
  driver.Picture("conflict_linked");

  driver.Key(ui::VK_ESCAPE);
  EXPECT_NE(driver.Find(u"Link Conflicts"), 0u) << "Escape is the tool's";
  // Seven conflicts need seven presses, since linking a vertex doesn't take its conflict off the
  // list. After the first press the next conflict moves up to place 2, and after the last there is
  // none to show.
  for (int left = 6; left >= 0; --left) {
    Press(IDC_SOLVED);
    EXPECT_EQ(Counter(), left ? (left == 6 ? "2 - 6" : Counter()) : "0 - 0");
  }
  driver.Picture("all_solved");
  EXPECT_FALSE(ui::IsWindowEnabled(ui::GetDlgItem(driver.Find(u"Link Conflicts"), IDC_SOLVED)));
  driver.ClickCaptionButton(driver.Find(u"Link Conflicts"), ui::HTCLOSE);
  EXPECT_EQ(driver.Find(u"Link Conflicts"), 0u);
  // The window can be opened again even with an empty list.
  EXPECT_TRUE(IsEnabled(CLSID_ShowLinkConflictsCommand));
}

// Also on the map, with a tool that was in hand before the window was opened.
TEST_F(FourLines, AreNotLinkedWithThoseOfTheNextConflict) {
  Run();
  driver.ClickCaptionButton(driver.Find(u"Link Conflicts"), ui::HTCLOSE);
  Pick(CLSID_LinkTool);
  EXPECT_EQ(Command(CLSID_ShowLinkConflictsCommand)->OnClick(), S_OK);
  LookAt(150, 0, 50);
  Click(150, 0);
  // Going on to the next conflict drops the vertex that was clicked, so the point clicked after it
  // finds nothing to be linked with.
  Press(IDC_NEXT);
  Click(151, 0);
  EXPECT_EQ(Links(lines, 2), "0 0 0");
}

// Who still saw the link would take back another step.
TEST_F(FourLines, LinksThatAreGoneLeaveTheConflictsWindow) {
  Run();
  const auto place = [&](double y) {
    ui::Point at;
    Transformation()->FromMapPoint(At(0, y), &at.x, &at.y);
    return at;
  };
  const auto linkLine = [&] {
    driver.Idle();
    const ui::Point at = place(0.5), corner = ui::GetWindowRect(View()).TopLeft();
    // The colour half way between the vertex at 0,0 and its point at 0,1, where the line of a link
    // runs. It is read from the desktop, so the offset of the window is added.
    return ui::GetBitmap(ui::DesktopBitmap())->Row(corner.y + at.y)[corner.x + at.x];
  };
  const ui::Color without = linkLine();
  // The update has to come last: it leaves the vertex at 0,1, and a further pass would click at
  // 0,0 in vain.
  const std::function<void()> ways[] = {[&] { Undo(); }, [&] { Command(CLSID_UnlinkCommand)->OnClick(); },
                                        [&] {  // moves the vertex onto its point
                                          driver.Next([&] { driver.Click(ui::IDOK); });
                                          EXPECT_EQ(Command(CLSID_UpdateCommand)->OnClick(), S_OK);
                                        }};
  for (const auto& leave : ways) {
    driver.Click(View(), place(0));
    driver.Click(View(), place(1));
    // Without this check a link that was not drawn at all would pass as one that has left.
    EXPECT_NE(linkLine(), without);
    leave();
    EXPECT_EQ(linkLine(), without);
  }
}

// Runs in the other process, so it opens the database for itself. The result reports to the test
// whether the points were really deleted.
bool DeletePoints() {
  Ref<IHostWorkspace> workspace;
  return New<IHostWorkspaceFactory>(CLSID_HostLocalWorkspaceFactory)
                 ->Open(geodb::testing::FilePath().get(), nullptr, workspace.Out()) == S_OK &&
         workspace->ExecuteSQL(String(u"DELETE FROM SDB_1__Point").get()) == S_OK;
}
struct Colleague {
  survey_testing::OtherProcess colleague{u"Pellion.exe", DeletePoints};
};
// Bases are built from left to right, so the colleague is there before FourLines sets up its map
// and goes after it.
struct SharedLines : Colleague, FourLines {};

TEST_F(SharedLines, TheConflictsWindowShowsWhatOthersHaveSavedWhenItIsClicked) {
  Run();
  // The run's changes must be saved before the colleague works on the same database.
  EXPECT_EQ(HostEditor().SaveEdits(), S_OK);
  // The same click as the one below, made before the first picture, so that the pictures can
  // differ by the colleague's work and not by the click.
  driver.Click(View(), {1, 1});
  driver.Idle();
  const auto before = host::testing::PictureOf(View());
  ASSERT_TRUE(colleague.Work());
  driver.Idle();
  EXPECT_EQ(host::testing::PictureOf(View()), before);
  driver.Click(View(), {1, 1});
  driver.Idle();
  EXPECT_NE(host::testing::PictureOf(View()), before);
}

TEST_F(FourLines, AreFoundAgainInAnotherReference) {
  auto& document = editor.application().document();
  const os::Path file = com::testing::CaseFolder() / u"map.bwmap";
  Run();
  // The map is saved in one zone and shown in another after it is opened, so the place of a
  // conflict has to be projected for the reference that the map has now.
  document.map()->putref_SpatialReference(ProjectedReference(kZone33));
  EXPECT_EQ(HostEditor().StopEditing(VARIANT_TRUE), S_OK);
  EXPECT_EQ(document.Save(file), S_OK);
  // The layer belongs to the document that Open replaces, so it is let go first.
  layer.Reset();
  ASSERT_EQ(document.Open(file), S_OK);
  document.map()->putref_SpatialReference(ProjectedReference(kZone32));
  EXPECT_EQ(HostEditor().StartEditing(workspace), S_OK);
  EXPECT_EQ(Command(CLSID_ShowLinkConflictsCommand)->OnClick(), S_OK);
  Ref<IHostEnvelope> shown;
  double left = 0, bottom = 0, right = 0, top = 0;
  Transformation()->get_VisibleBounds(shown.Out());
  shown->QueryCoords(&left, &bottom, &right, &top);
  // The first conflict is the vertex at 0,0, which the window puts in its middle.
  EXPECT_NEAR((left + right) / 2, kEast, 0.01);
  EXPECT_NEAR((bottom + top) / 2, kNorth, 0.01);
}

TEST_F(FourLines, AreShownAsNearAsWanted) {
  Run();
  const ui::HWND view = View();
  const auto choose = [&](const char16_t* item) {
    // Queued first, because the right click opens the menu in which the item is chosen.
    driver.Next([&, item] { driver.ClickMenuItem(item); });
    driver.RightClick(view, {40, 40});
  };
  driver.Next([&] { driver.ClickMenuItem(u"Properties"); });
  // A second step for the property page, which opens once the menu item of the step before has
  // been chosen.
  driver.Next([&] {
    driver.Idle();
    driver.Picture("zoom_page");
    driver.Click(IDC_BY_FACTOR);
    // The arrow key moves the choice to another button of the group, which has to clear this one.
    driver.Key(ui::VK_UP);
    EXPECT_FALSE(ui::IsChecked(driver.Control(IDC_BY_FACTOR)));
    driver.Click(driver.Control(IDC_SCALE));
    driver.Key('A', {ui::VK_CONTROL});
    driver.Type(u"250");
    driver.Click(sheetbox::IDC_APPLY);
    double shown = 0;
    Transformation()->get_MapScale(&shown);
    EXPECT_NEAR(shown, 250, 0.1);
    // Cancel closes the page but keeps what was applied, as the fixed scale below shows.
    driver.Click(sheetbox::IDC_CANCEL);
  });
  driver.RightClick(view, {40, 40});
  int32_t scale = 0;
  Commands()->get_FixedScale(&scale);
  EXPECT_EQ(scale, 250);

  host::testing::Press(driver, editor, u"Pointer");  // its marker moves with the mouse
  ui::SetActiveWindow(driver.Find(u"Link Conflicts"));
  driver.Idle();
  // Both pictures are taken after the window is active again and drawing has settled, so that a
  // later difference can come from the flashes alone.
  const auto before = host::testing::PictureOf(view), map = host::testing::PictureOf(editor.mapWindow());
  for (const char16_t* item : {u"Flash Vertex", u"Flash Location"}) {
    choose(item);
    driver.Advance(10);
    EXPECT_EQ(host::testing::PictureOf(view), before) << "flashes leave nothing behind";
    EXPECT_EQ(host::testing::PictureOf(editor.mapWindow()), map);
  }
  // The sum over both flashes, counted by the driver.
  EXPECT_EQ(driver.Paused(), 6000);
}

}  // namespace
}  // namespace linkwright

// Both programs, used as a person does: with mouse and keys.
#pragma once

#include "com/testing/host.h"
#include "host/catalog_window/catalog_window.h"
#include "host/testing/map_steps.h"
#include "idl/layerhost.h"
#include "idl/markwork.h"
#include "idl/stationwork.h"
#include "os/text.h"
#include "ui/controls/list_view.h"
#include "ui/controls/tree_view.h"
#include "ui/windows/menu.h"

namespace program {

using host::CatalogWindow;
using host::MainWindow;
using host::MapEditor;
using host::testing::At;
using host::testing::FindIn;
using host::testing::OpenMenu;
using host::testing::Press;

// Gives each test its own folder with a workspace and a map document in it, and helpers that work
// the catalog and the map editor through one shared driver. What a menu, dialog or message is
// answered with is queued first, and the click or key that opens it comes after, so the order of
// calls matters. MakeProject creates the workspace, and EnterPoints builds on it and leaves a
// saved document. The helpers further down look up and change objects through the map's layers,
// with the survey layer expected at place 0.
struct EndToEnd : ::testing::Test {
  explicit EndToEnd(const os::Path& folder = com::testing::CaseFolder()) : file(folder / u"village.gdb") {
    // Set before a program starts, so settings and temporary files land in the folder of this case
    // and not in the user's home.
    for (const char* variable : {"HOME", "XDG_DATA_HOME", "TMPDIR"})
      ::setenv(variable, com::testing::CaseFolder().Native().c_str(), 1);
  }
  ~EndToEnd() override { ::unsetenv("TMPDIR"); }

  void Use(MainWindow& window, const std::function<void()>& person) {
    host::testing::Use(driver, window, person);
  }
  // Opens a menu of the menu bar and goes through its items; `then` answers what the last one opens.
  void Choose(MainWindow& window, std::size_t menu, std::vector<const char16_t*> items,
              const std::function<void()>& then) {
    // A single step clicks through the whole path, so `then` is left for what the last item opens.
    // The menu counts from 0: Choose(editor, 3, {u"Start Editing"}, ...) opens the fourth one.
    driver.Next([=, this] {
      for (const char16_t* item : items) driver.ClickMenuItem(item);
    });
    driver.Next(then);
    OpenMenu(driver, window, menu);
  }
  void Access(char16_t key) { driver.Key(key, {ui::VK_MENU}); }
  void FinishWizard() {
    constexpr int kMostPages = 10;  // on the last one "Next" has no effect
    // Pressed ten times whatever the number of pages, so a wizard can gain a page without a change
    // here.
    for (int page = 0; page < kMostPages; ++page) Access(u'N');
    Access(u'F');
  }
  // The first control in which this stands; of a tree, on top.
  static ui::HWND Showing(ui::HWND window, std::u16string_view text) {
    const auto* tree = ui::FindHandler<ui::TreeView>(window);
    // Only the first top entry of a tree counts, not entries further down.
    const bool onTop = tree && tree->FirstChild(0) && tree->Get(tree->FirstChild(0)).text == text;
    if (onTop || ui::GetWindowText(window) == text) return window;
    for (const ui::HWND child : ui::ChildWindows(window)) {
      // A hidden window is passed over with all that is in it, so text on a page that isn't shown
      // doesn't count. The result is 0 if nothing visible has the text.
      if (!ui::IsWindowVisible(child)) continue;
      if (const ui::HWND found = Showing(child, text)) return found;
    }
    return 0;
  }
  static std::string ContentsOf(CatalogWindow& window) {
    com::Ref<IHostCatalogView> view;
    int32_t list = 0;
    window.application().get_ActiveView(view.Out());
    view->get_Window(&list);
    const auto* contents = ui::FindHandler<ui::ListView>(static_cast<ui::HWND>(list));
    std::u16string names;
    // Each name is followed by "; ", the last one too: a list of Parcels and Village gives
    // "Parcels; Village; ", and an empty list gives nothing.
    for (int row = 0; row < contents->RowCount(); ++row) names += contents->Text(row, 0) + u"; ";
    return os::ToUtf8(names);
  }

  // Which of the village's points stand on the screen.
  std::string Shown(MapEditor& editor) {
    std::string points;
    // Gives the map time to draw before its pixels are read.
    driver.Advance(1000);
    const ui::Rect map = ui::GetWindowRect(editor.mapWindow());
    for (const auto& [x, y] : {std::pair{1000, 2000}, {1100, 2020}, {1180, 1990}, {1050, 2040}}) {
      const ui::Point at = At(editor, x, y);
      // The bitmap is that of the whole desktop, so the map's corner is added to the place within
      // the map.
      const ui::Color pixel = ui::GetBitmap(ui::DesktopBitmap())->Row(map.top + at.y)[map.left + at.x];
      // One sign for each point in the order above, a star where the pixel isn't white. "***-"
      // means that the three typed points are there and the one at 1050, 2040 isn't.
      points += (pixel & 0xFFFFFF) == 0xFFFFFF ? "-" : "*";
    }
    return points;
  }

  // A workspace with a dataset of all packages, and a project in it.
  void MakeProject() {
    CatalogWindow catalog;
    ASSERT_EQ(catalog.Start({file.Folder()}), S_OK);
    Use(catalog, [&] {
      host::CatalogSelection& selection = catalog.application().catalog().selection();
      Choose(catalog, 0, {u"New", u"Workspace..."}, [&] {
        driver.Type(file.text());
        driver.Key(ui::VK_RETURN);
      });
      // What New offers is made inside the selected object, so the workspace is selected before
      // the dataset is asked for, and the dataset before the project.
      selection.Select(catalog.application().catalog().FindFile(file), 0);
      Choose(catalog, 0, {u"New", u"Survey Dataset..."}, [&] {
        driver.Type(u"Village");
        Access(u'N');
        auto* packages = FindIn<ui::ListView>(driver.Active());
        // A failed ASSERT leaves only this step. The steps around it go on.
        ASSERT_TRUE(packages);
        for (int row = 0; row < packages->RowCount(); ++row) {
          const ui::Rect cell = packages->CellRect(row, 0);
          // Eight pixels in from the left edge lies the box, not the text. The next line makes
          // sure that it was hit.
          driver.Click(packages->hwnd(), {cell.left + 8, cell.Center().y});
          EXPECT_TRUE(packages->IsChecked(row));
        }
        Access(u'N');
        Access(u'U');  // a coordinate system of its own
        FinishWizard();
      });
      EXPECT_EQ(ContentsOf(catalog), "Village; ");
      selection.Select(host::ChildrenOf(catalog.application().catalog().FindFile(file)).front(), 0);
      Choose(catalog, 0, {u"New", u"Survey Project..."}, [&] {
        driver.Type(u"Main Street");
        FinishWizard();
      });
      EXPECT_EQ(ContentsOf(catalog), "Main Street; ");
    });
    catalog.Stop();
  }

  // Three typed points and a clicked one.
  void EnterPoints() {
    MapEditor editor;
    ASSERT_EQ(editor.Start(), S_OK);
    // The menu's answer is queued before New is pressed. The Tab then leaves the name as proposed,
    // so the points get names such as SP1.
    const auto newPoint = [&] {
      driver.Next([&] { driver.ClickMenuItem(u"XY-Point"); });
      Press(driver, editor, u"New");
      driver.Key(ui::VK_TAB);
    };
    Use(editor, [&] {
      Choose(editor, 0, {u"Add Data..."}, [&] {
        driver.Type(u"village.gdb");  // the folder is open
        driver.Key(ui::VK_RIGHT);
        driver.Key(ui::VK_RIGHT);
        driver.Key(ui::VK_RETURN);
      });
      Choose(editor, 3, {u"Start Editing"}, [] {});
      driver.Advance(1000);
      for (const auto& [easting, northing] :
           {std::pair{u"1000", u"2000"}, {u"1100", u"2020"}, {u"1180", u"1990"}}) {
        newPoint();
        driver.Type(easting);
        driver.Key(ui::VK_TAB);
        driver.Type(northing);
        driver.Key(ui::VK_RETURN);
      }
      Press(driver, editor, u"Full Extent");
      // The fourth place is still white, which shows that the star there later comes from the
      // clicked point.
      EXPECT_EQ(Shown(editor), "***-");
      newPoint();
      Press(driver, editor, u"Edit on Map");
      driver.Click(editor.mapWindow(), At(editor, 1050, 2040));
      driver.Key(ui::VK_RETURN);
      EXPECT_EQ(Shown(editor), "****");
      // Undo takes back the clicked point alone, and redo brings it again.
      driver.Key('Z', {ui::VK_CONTROL});
      EXPECT_EQ(Shown(editor), "***-");
      driver.Key('Y', {ui::VK_CONTROL});
      EXPECT_EQ(Shown(editor), "****");
      driver.Next([&] { driver.ClickMenuItem(u"Pan To"); });
      driver.RightClick(ui::GetFocus(), {-60, 60});  // beside the field
      const ui::Rect map = ui::GetClientRect(editor.mapWindow());
      // After Pan To the point lies in the middle of the map, give or take two pixels for
      // rounding.
      EXPECT_NEAR(At(editor, 1050, 2040).x, map.Center().x, 2);
      EXPECT_NEAR(At(editor, 1050, 2040).y, map.Center().y, 2);
      driver.Next([&] { driver.ClickMenuItem(u"Save Edits"); });
      const auto* menus = FindIn<ui::MenuBar>(editor.hwnd());
      driver.Click(menus->hwnd(), menus->ItemRect(3).Center());
      driver.Type(u"12.5o");  // who stops would lose it
      // The letter in the number makes it unreadable, so stopping asks first. No keeps the session
      // and the field open for the right number.
      Choose(editor, 3, {u"Stop Editing"}, [&] { driver.Click(ui::IDNO); });
      driver.Type(u"12.5");  // isn't stored yet, but is an edit
      Choose(editor, 3, {u"Stop Editing"}, [&] { driver.Click(ui::IDYES); });
      EXPECT_EQ(driver.StepsLeft(), 0u);
      driver.Advance(1000);
      // The document has no file yet, so the name has to be ready before Ctrl+S asks for it.
      driver.AnswerFile(document.text());
      driver.Key('S', {ui::VK_CONTROL});
    });
    editor.Stop();
  }

  // ---- the sample's points

  com::Ref<ISurveyObject> First(MapEditor& editor, const char16_t* className, const std::u16string& where) {
    // Searches the dataset behind the layer at place 0. The condition is SQL, and an empty one
    // fits any object of the class. If nothing fits, an expectation fails and the reference
    // returned is empty.
    com::Ref<IHostLayer> layer;
    com::Ref<ISurveyDataset> dataset;
    com::Ref<ISurveyClass> objects;
    com::Ref<ISurveyObjectFilter> filter;
    com::Ref<IEnumSurveyObject> found;
    com::Ref<ISurveyObject> object;
    EXPECT_EQ(editor.application().document().map()->get_Layer(0, layer.Out()), S_OK);
    EXPECT_EQ(layer.As<ISurveyLayer>()->get_SurveyDataset(dataset.Out()), S_OK);
    EXPECT_EQ(dataset.As<ISurveyClassContainer>()->get_SurveyClassByName(com::String(className).get(),
                                                                         objects.Out()),
              S_OK);
    EXPECT_EQ(com::CreateObject(CLSID_SurveyObjectFilter, &filter), S_OK);
    filter->put_WhereClause(com::String(where).get());
    EXPECT_EQ(objects->Search(filter, VARIANT_FALSE, found.Out()), S_OK);
    EXPECT_EQ(found->Next(object.Out()), S_OK);
    return object;
  }
  com::Ref<IKVPoint> Point(MapEditor& editor, const char16_t* name) {
    // The name is put between quotes in the condition, so it mustn't contain an apostrophe.
    return First(editor, u"Point", u"Name = '" + std::u16string(name) + u"'").As<IKVPoint>();
  }
  double Easting(MapEditor& editor, const char16_t* name) {
    com::Variant easting;
    EXPECT_EQ(Point(editor, name)->get_Easting(easting.Out()), S_OK);
    // A point without a number gives 0, so a test for more than 0 also shows that the point is
    // back.
    return easting.vt == VT_R8 ? easting.dblVal : 0;
  }
  void MoveEast(MapEditor& editor, const char16_t* name, double metres) {
    host::HostEditor& session = editor.application().editor();
    const com::Ref<IKVPoint> point = Point(editor, name);
    com::Ref<ISurvey> survey;
    com::Ref<ISurveyDataset> dataset;
    com::Ref<IKVCoordinate> coordinate;
    com::Ref<ISurveyObjectSketch> sketch;
    com::Variant easting;
    VARIANT_BOOL fixed = VARIANT_FALSE;
    // Everything up to StopOperation is one operation, so a single undo takes back the whole move.
    EXPECT_EQ(session.StartOperation(), S_OK);
    EXPECT_EQ(point.As<ISurveyObject>()->get_Survey(survey.Out()), S_OK);
    EXPECT_EQ(survey->get_SurveyDataset(dataset.Out()), S_OK);
    EXPECT_EQ(point->GetCurrentCoordinate(survey, coordinate.Out(), &fixed), S_OK);
    coordinate->get_Easting(easting.Out());
    EXPECT_EQ(coordinate->put_Easting(com::Variant(easting.dblVal + metres)), S_OK);
    EXPECT_EQ(coordinate.As<ISurveyObject>()->Store(), S_OK);
    // The sketch passes the stored coordinate on. This has to happen before the operation ends, or
    // it would not be undone together with the move.
    EXPECT_EQ(dataset->CreateSketch(sketch.Out()), S_OK);
    EXPECT_EQ(sketch->AddObject(coordinate.As<ISurveyObject>()), S_OK);
    EXPECT_EQ(sketch->Update(nullptr), S_OK);
    EXPECT_EQ(session.StopOperation(com::String(u"Move").get()), S_OK);
  }
  // Of a traverse, whatever its limits.
  void AcceptMisclosures(MapEditor& editor, const std::u16string& traverse) {
    // The change is an operation of its own and can be undone apart from the computation that
    // follows it.
    host::HostEditor& session = editor.application().editor();
    const com::Ref<ISurveyObject> its = First(editor, u"Tacmo_Traverse", u"Name = '" + traverse + u"'");
    EXPECT_EQ(session.StartOperation(), S_OK);
    EXPECT_EQ(its.As<ITacmoComputationSettings>()->put_IgnoreLimits(VARIANT_TRUE), S_OK);
    EXPECT_EQ(its->Store(), S_OK);
    EXPECT_EQ(session.StopOperation(com::String(u"Modify Computation").get()), S_OK);
  }

  static constexpr int32_t kHouses = 2;  // the place of their layer
  com::Ref<IHostRenderedFeatureLayer> Houses(MapEditor& editor, int32_t place = kHouses) {
    com::Ref<IHostLayer> layer;
    EXPECT_EQ(editor.application().document().map()->get_Layer(place, layer.Out()), S_OK);
    return layer.As<IHostRenderedFeatureLayer>();
  }
  // The corners come in the order of the shape's points, so an index means the same corner before
  // and after an update.
  std::vector<std::pair<double, double>> Corners(MapEditor& editor, int32_t house, int32_t place = kHouses) {
    com::Ref<IHostFeatureClass> houses;
    com::Ref<IHostFeature> feature;
    com::Ref<IHostGeometry> shape;
    std::vector<std::pair<double, double>> corners;
    int32_t count = 0;
    EXPECT_EQ(Houses(editor, place)->get_FeatureClass(houses.Out()), S_OK);
    EXPECT_EQ(houses->GetFeature(house, feature.Out()), S_OK);
    EXPECT_EQ(feature->get_Shape(shape.Out()), S_OK);
    const auto points = shape.As<IHostPointCollection>();
    EXPECT_EQ(points->get_PointCount(&count), S_OK);
    for (int32_t i = 0; i < count; ++i) {
      com::Ref<IHostPoint> corner;
      double x = 0, y = 0;
      EXPECT_EQ(points->get_Point(i, corner.Out()), S_OK);
      corner->QueryCoords(&x, &y);
      corners.emplace_back(x, y);
    }
    return corners;
  }

  // What stands in the log when the run is over. At first it may still be that of the run before, without
  // this part.
  std::string LogOfARun(std::string_view part = {}) {
    std::string text;
    // Looks again until the log has its closing line and the part asked for. The text is collected
    // anew each time, and stays empty while there is no log window.
    EXPECT_TRUE(driver.WaitFor([&] {
      const auto* lines = FindIn<ui::ListView>(driver.Find(u"Calcweb"));
      text.clear();
      for (int row = 0; lines && row < lines->RowCount(); ++row)
        text += os::ToUtf8(lines->Text(row, 0)) + "\n";
      return text.find("FINISH") != text.npos && text.find(part) != text.npos;
    })) << text;
    return text;
  }

  void CloseLog() {
    driver.ClickCaptionButton(driver.Find(u"Calcweb"), ui::HTCLOSE);
    // Waits until the window has gone, so that the next keys don't reach the log.
    EXPECT_TRUE(driver.WaitFor([&] { return !driver.Find(u"Calcweb"); }));
  }

  const os::Path file;
  // Built from file, which therefore has to be declared before it.
  const os::Path document = file.Folder() / u"village.bwmap";
  ui::Driver driver;
};

}  // namespace program

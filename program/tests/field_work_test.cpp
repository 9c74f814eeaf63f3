// What surveyors do in a day, from the field file to the file for others.
#include <gtest/gtest.h>

#include <numeric>
#include <set>

#include "os/files.h"
#include "program/tests/end_to_end.h"
#include "program/tests/make_sample.h"

namespace program {
namespace {

// Plays a surveyor's work through the windows: projects are made in the catalog, a field file is
// imported, a traverse is typed and computed, a building is drawn and tied to its points, and the
// result goes out to a file and back in. The fixture makes the sample first, as both windows work
// on it. Its helpers queue the answer to a menu or message before the input that opens it.
// PointsOf then turns what was stored into text that the test can compare.
struct FieldWork : EndToEnd {
  // EXPECT, because the ASSERT macros return from the function they stand in, which a constructor
  // doesn't allow.
  FieldWork() { EXPECT_TRUE(MakeSample(file)); }
  // Village is looked up and selected again for each name, so every project starts from the same
  // selection. A failed ASSERT leaves just this function, not the test that called it.
  void NewProjects(std::initializer_list<const char16_t*> names) {
    CatalogWindow catalog;
    ASSERT_EQ(catalog.Start({file.Folder()}), S_OK);
    Use(catalog, [&] {
      for (const char16_t* name : names) {
        for (const auto& entry : host::ChildrenOf(catalog.application().catalog().FindFile(file))) {
          if (host::NameOf(entry) == u"Village") catalog.application().catalog().selection().Select(entry, 0);
        }
        Choose(catalog, 0, {u"New", u"Survey Project..."}, [&] {
          driver.Type(name);
          FinishWizard();
        });
      }
    });
    catalog.Stop();
  }
  // Of the survey layer.
  void ChooseData(MapEditor& editor, const char16_t* item, const std::function<void()>& then) {
    auto* const contents = ui::FindHandler<ui::TreeView>(Showing(editor.hwnd(), u"Village"));
    // Both answers have to be waiting when the menu comes up: the first picks the item from it,
    // the second deals with what the item opens.
    driver.Next([=, this] {
      driver.ClickMenuItem(u"Data");
      driver.ClickMenuItem(item);
    });
    driver.Next(then);
    driver.RightClick(contents->hwnd(), contents->ItemRect(contents->FirstChild(0), true).Center());
    driver.Idle();
  }
  // Each leg takes two Returns after its direction and one after its length, which leads on to the
  // next leg.
  void TypeLegs(const std::vector<std::pair<const char16_t*, const char16_t*>>& legs, const char16_t* end) {
    const auto enter = [&](std::u16string_view text, int fields) {
      driver.Type(text);
      for (int i = 0; i < fields; ++i) driver.Key(ui::VK_RETURN);
    };
    for (const auto& [direction, length] : legs) {
      // The last leg ends at a known point. Two steps left reach the field for its name, and two
      // Returns lead back to the direction. Pointers are compared here, not text, so the last
      // direction mustn't share its literal with an earlier leg.
      if (direction == legs.back().first) {
        for (int i = 0; i < 2; ++i) driver.Key(ui::VK_LEFT);
        enter(end, 2);
      }
      enter(direction, 2);
      enter(length, 1);
    }
  }
  // "CP1 553228.161 5371609.541 213.842\n", sorted, in millimetres.
  std::string PointsOf(MapEditor& editor, std::u16string_view project) {
    std::set<std::string> lines;
    com::Ref<ISurveyClass> points;
    com::Ref<IEnumSurveyObject> found;
    EXPECT_EQ(First(editor, u"Point", u"")->get_SurveyClass(points.Out()), S_OK);
    EXPECT_EQ(points->Search(nullptr, VARIANT_FALSE, found.Out()), S_OK);
    for (com::Ref<ISurveyObject> point; found->Next(point.Out()) == S_OK;) {
      com::Ref<ISurvey> survey;
      com::Ref<IKVCoordinate> coordinate;
      com::String owner, name;
      VARIANT_BOOL fixed = VARIANT_FALSE;
      point->get_Survey(survey.Out());
      survey->GetName(owner.Out());
      // The class holds the points of all projects, so those of the others are passed over.
      if (owner.view() != project) continue;
      point.As<IKVPoint>()->get_Name(name.Out());
      point.As<IKVPoint>()->GetCurrentCoordinate(survey, coordinate.Out(), &fixed);
      std::string line = os::ToUtf8(name.view());
      for (const auto member :
           {&IKVCoordinate::get_Easting, &IKVCoordinate::get_Northing, &IKVCoordinate::get_Height}) {
        // Made anew for each member, so that a height that isn't there keeps its dash and doesn't
        // repeat the northing.
        com::Variant value;
        char text[40] = " -";
        if (coordinate) (coordinate.get()->*member)(value.Out());
        if (value.vt == VT_R8) std::snprintf(text, sizeof text, " %.3f", value.dblVal);
        line += text;
      }
      lines.insert(line + "\n");
    }
    return std::accumulate(lines.begin(), lines.end(), std::string());
  }
  // By the wizard that the item opens.
  void Exchange(MapEditor& editor, const char16_t* item, const char16_t* project, const os::Path& path,
                const char16_t* told) {
    constexpr int kMostPages = 5;  // on the last one "Next" has no effect
    ChooseData(editor, item, [&] {
      driver.Type(project);
      Access(u'N');
      driver.Type(u"Geo");
      for (int i = 0; i < 2; ++i) driver.Key(ui::VK_TAB);
      driver.Type(path.text());
      for (int page = 0; page < kMostPages; ++page) Access(u'N');
      // Queued before the Return below, which ends the wizard and brings up the message.
      driver.Next([&] {
        EXPECT_EQ(os::ToUtf8(driver.Text()), os::ToUtf8(told));
        driver.Key(ui::VK_RETURN);
      });
      driver.Key(ui::VK_RETURN);
    });
  }
};

TEST_F(FieldWork, AFieldFileBecomesABuildingAndAFile) {
  constexpr char16_t kImport[] = u"Import Survey Data...",
                     kImported[] = u"The data have been imported successfully.";
  constexpr double kEast = 553280, kNorth = 5371725;  // of the first corner
  // Offsets from the first corner, east then north. They form a rectangle of 12.649 by 9.487, the
  // lengths of the legs typed below.
  const std::pair<double, double> corners[] = {{0, 0}, {12, 4}, {9, 13}, {-3, 9}};
  const os::Path job = file.Folder() / u"annex.job", copy = file.Folder() / u"copy.job";
  NewProjects({u"Annex", u"Copy"});
  // The northing stands before the easting here, while PointsOf writes the easting first.
  ASSERT_TRUE(os::WriteFile(job,
                            "5=CP7\r\n37=5371720\r\n38=553270\r\n39=214\r\n"
                            "5=CP8\r\n37=5371735\r\n38=553310\r\n39=215\r\n")
                  .ok());
  MapEditor editor;
  ASSERT_EQ(editor.Start(), S_OK);
  ASSERT_EQ(editor.application().document().Open(document), S_OK);
  const auto clickOn = [&](double x, double y) {
    driver.Click(editor.mapWindow(), At(editor, kEast + x, kNorth + y));
  };
  Use(editor, [&] {
    Choose(editor, 3, {u"Start Editing"}, [] {});
    driver.Advance(1000);
    Exchange(editor, kImport, u"Annex", job, kImported);
    // Both boxes show the same text. Once the first one has changed, the same search finds the
    // second.
    for (int box = 0; box < 2; ++box) {  // the project that is edited, and the network
      driver.Click(Showing(editor.hwnd(), u"Village - Main Street"));
      driver.Type(u"Village - A");
      driver.Key(ui::VK_RETURN);
    }

    driver.Next([&] { driver.ClickMenuItem(u"Traverse (COGO Advanced Computations)"); });
    Press(driver, editor, u"New");
    driver.Type(u"Annex");
    Access(u'P');
    for (const char16_t* end : {u"CP7", u"CP8"}) {
      driver.Type(end);
      driver.Key(ui::VK_TAB);
    }
    // Directions are in degrees clockwise from north. The first leg goes 11.180 * sin 63.4349 = 10
    // east and 11.180 * cos 63.4349 = 5 north, from CP7 to the first corner. The last one goes 33
    // east and 1 north from the fourth corner, (-3, 9), to (30, 10), which is CP8, so the traverse
    // closes.
    TypeLegs({{u"63.4349", u"11.180"},
              {u"71.5651", u"12.649"},
              {u"341.5651", u"9.487"},
              {u"251.5651", u"12.649"},
              {u"88.2643", u"33.015"}},
             u"CP8");
    Press(driver, editor, u"Compute Survey Network");
    LogOfARun();
    CloseLog();
    driver.Picture("traverse");

    // Drawn beside its points, then tied to them.
    constexpr double kAside = 5;
    const ui::Point middle = ui::GetClientRect(editor.mapWindow()).Center();
    driver.Press(editor.mapWindow(), middle, ui::VK_MBUTTON);  // the building comes into view
    // The drag ends as far beyond the middle as the corner lies before it. With the corner at
    // (300, 200) and the middle at (400, 300), it ends at (500, 400), and the map moves by (100,
    // 100).
    driver.MoveTo(editor.mapWindow(), middle + middle - At(editor, kEast, kNorth));
    driver.Release(ui::VK_MBUTTON);
    driver.Wheel(editor.mapWindow(), middle, 3);
    com::Ref<IHostPoint> tree;
    ASSERT_EQ(com::CreateObject(CLSID_HostPoint, &tree), S_OK);
    // A point is put into the sketch so that the change of the target layer has something to
    // discard.
    tree->PutCoords(kEast, kNorth);
    editor.application().editor().sketch().putref_Geometry(tree.As<IHostGeometry>());
    Choose(editor, 3, {u"Target Layer", u"Buildings"}, [] {});
    EXPECT_TRUE(editor.application().editor().sketch().Empty()) << "a point is no building";
    Press(driver, editor, u"&Draw Features");
    // Five to the east and five to the south, so that a click can tell a vertex from the survey
    // point it belongs to.
    for (const auto& [x, y] : corners) clickOn(x + kAside, y - kAside);
    driver.Key(ui::VK_F2);
    Choose(editor, 4, {u"Survey Feature Tools", u"Link Tool"}, [] {});
    EXPECT_EQ(editor.statusBar().text(), u"Links a survey point to a feature vertex");
    for (const auto& [x, y] : corners) {
      // The vertex of the drawn building comes first, then the survey point.
      clickOn(x + kAside, y - kAside);
      clickOn(x, y);
    }
    driver.Picture("linked");

    Press(driver, editor, u"Select Survey Object");
    // CP7, ten west and five south of the first corner. Its easting grows by 0.05, which the
    // points computed from it must follow.
    clickOn(-10, -5);
    driver.Key(ui::VK_TAB);
    driver.Type(u"553270.05");
    driver.Key(ui::VK_RETURN);
    Press(driver, editor, u"Compute Survey Network");
    LogOfARun();
    CloseLog();
    Press(driver, editor, u"&Select Features");
    // Inside the building as it was drawn, with corners (5, -5), (17, -1), (14, 8) and (2, 4), but
    // outside the surveyed rectangle, whose lower edge is at 2.67 there. The links alone mustn't
    // have moved it yet.
    clickOn(8, 1);
    Choose(editor, 4, {u"Survey Feature Tools", u"Update Feature Vertices..."},
           [&] { driver.Key(ui::VK_RETURN); });
    driver.Picture("updated");
    // All four new points take on the full 0.05, while CP8 stays. The traverse gave them no
    // heights, hence the dashes.
    EXPECT_EQ(PointsOf(editor, u"Annex"),
              "CP7 553270.050 5371720.000 214.000\nCP8 553310.000 5371735.000 215.000\n"
              "SP1 553280.050 5371725.000 -\nSP2 553292.050 5371729.000 -\n"
              "SP3 553289.050 5371738.000 -\nSP4 553277.050 5371734.000 -\n");
    const auto drawn = Corners(editor, 26);
    for (std::size_t i = 0; i < std::size(corners); ++i) {
      EXPECT_NEAR(drawn.at(i).first, kEast + corners[i].first + 0.05, 0.001);
      EXPECT_NEAR(drawn.at(i).second, kNorth + corners[i].second, 0.001);
    }

    Exchange(editor, u"Export Survey Data...", u"Annex", copy, u"The data have been exported successfully.");
    Exchange(editor, kImport, u"Copy", copy, kImported);
    // The points of Annex were checked above, so two empty lists can't pass for equal here.
    EXPECT_EQ(PointsOf(editor, u"Copy"), PointsOf(editor, u"Annex"));
  });
  editor.Stop();
}

}  // namespace
}  // namespace program

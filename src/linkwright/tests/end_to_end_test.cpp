// A fence follows a survey point, by mouse and menus: linked by two clicks, moved with the point, put back.
#include "idl/survey_editor.h"
#include "linkwright/tests/linked_map.h"
#include "ui/controls/menu_bar.h"

namespace linkwright {
namespace {

// Drives the editor as a person would, inside its own message loop. Use queues the person's
// actions and runs the editor until they are done; Choose picks from a menu within that. MovePoint
// edits a survey point directly in one operation, and Ends reads the first feature back as text,
// so a test can compare the line before the update, after it and after undo.
struct EndToEnd : LinkedMap {
  void Use(const std::function<void()>& person) {
    // Queued before Run, which blocks. The quit message at the end is what lets Run return to the
    // test.
    driver.Next([&] {
      person();
      ui::PostQuitMessage(0);
    });
    editor.Run();
  }
  void Choose(std::size_t menu, std::vector<const char16_t*> items, const std::function<void()>& then = {}) {
    // Both the choice and `then` have to wait in the queue before the menu is clicked, since that
    // click starts them in this order. The items are copied because the step runs later.
    driver.Next([=, this] {
      for (const char16_t* item : items) {
        driver.ClickMenuItem(item);
        if (items.size() > 1 && item == items.front()) driver.Picture("menu");
      }
    });
    if (then) driver.Next(then);
    const auto* menus = host::testing::FindIn<ui::MenuBar>(editor.hwnd());
    driver.Click(menus->hwnd(), menus->ItemRect(menu).Center());
  }
  void MovePoint(const char16_t* name, double x, double y) {
    Ref<ISurveyObjectFilter> filter = New<ISurveyObjectFilter>(CLSID_SurveyObjectFilter);
    Ref<IEnumSurveyObject> found;
    Ref<ISurveyObject> point;
    filter->put_WhereClause(String(u"Name = '" + std::u16string(name) + u"'").get());
    Class<ISurveyClass>(u"Point")->Search(filter, VARIANT_FALSE, found.Out());
    ASSERT_EQ(found->Next(point.Out()), S_OK);
    const auto coordinate = CurrentOf(point.As<IKVPoint>());
    // One operation around both changes makes the move a single step for undo.
    ASSERT_EQ(HostEditor().StartOperation(), S_OK);
    coordinate->put_Easting(Variant(kEast + x));
    coordinate->put_Northing(Variant(kNorth + y));
    EXPECT_EQ(coordinate.As<ISurveyObject>()->Store(), S_OK);
    Store(point.As<IKVPoint>());
    ASSERT_EQ(HostEditor().StopOperation(String(u"Move").get()), S_OK);
  }
  std::string Ends(const Ref<IHostTable>& table) {
    std::string text;
    // Rounded to whole metres from the origin of the test, with a blank after each vertex, hence
    // the one at the end of the expected texts.
    for (const common::FeatureVertex& vertex : Vertices(table, 1))
      text += std::to_string(std::lround(vertex.x - kEast)) + "," +
              std::to_string(std::lround(vertex.y - kNorth)) + " ";
    return text;
  }
};

TEST_F(EndToEnd, AFenceFollowsItsPoint) {
  constexpr std::size_t kEditor = 3, kSurvey = 4;
  const Ref<IHostTable> fences = NewFeatures(u"Fences", hostGeometryPolyline);
  AddPoints({{40, 10}});
  Add(fences, u"", 0, Line({{0, 10}, {30, 10}}));
  Show(dataset);
  const auto layer = Show(fences);
  Use([&] {
    Choose(kEditor, {u"Start Editing"});
    driver.Advance(1000);
    LookAt(30, 10, 100);
    Choose(kSurvey, {u"Survey Feature Tools", u"Link Tool"});
    // First the vertex, then the point. The link joins them although they are 10 m apart, and
    // doesn't move the fence.
    Click(30, 10);
    Click(40, 10);
    EXPECT_EQ(Links(fences, 1), "0 1");
    MovePoint(u"1", 45, 20);
    driver.Idle();
    driver.Picture("point_moved");
    // The point has moved, but the fence stays until it is updated.
    EXPECT_EQ(Ends(fences), "0,10 30,10 ");

    Select(layer);
    Choose(kSurvey, {u"Survey Feature Tools", u"Update Feature Vertices..."},
           [&] { driver.Key(ui::VK_RETURN); });
    driver.Idle();
    driver.Picture("fence_moved");
    EXPECT_EQ(Ends(fences), "0,10 45,20 ");
    driver.Key('Z', {ui::VK_CONTROL});
    EXPECT_EQ(Ends(fences), "0,10 30,10 ");
    // Undo took back the update and nothing before it: the link is still there.
    EXPECT_EQ(Links(fences, 1), "0 1");
    EXPECT_EQ(driver.StepsLeft(), 0u);
    Choose(kEditor, {u"Stop Editing"}, [&] { driver.Click(ui::IDNO); });
    driver.Advance(1000);
  });
  // The link was made while editing and the changes were declined at the end, so it is gone as
  // well.
  EXPECT_EQ(Links(fences, 1), "0 0");
}

// Keys stay in the conflicts window, where the run's links are looked at.
TEST_F(EndToEnd, ALinkRunIsTakenBackByKey) {
  const Ref<IHostTable> fences = NewFeatures(u"Fences", hostGeometryPolyline);
  // The first vertex has one point 1 m away and is linked. The second has two at that distance,
  // which is a conflict and opens the window.
  AddPoints({{0, 11}, {30, 11}, {31, 10}});
  Add(fences, u"", 0, Line({{0, 10}, {30, 10}}));
  Show(dataset);
  Select(Show(fences));
  EXPECT_EQ(HostEditor().StartEditing(workspace), S_OK);
  Use([&] {
    Choose(4, {u"Survey Feature Tools", u"Link..."}, [&] { driver.Key(ui::VK_RETURN); });
    EXPECT_EQ(driver.Active(), driver.Find(u"Link Conflicts"));
    EXPECT_EQ(Links(fences, 1), "1 0");
    driver.Key('Z', {ui::VK_CONTROL});
    EXPECT_EQ(Links(fences, 1), "0 0");
    driver.Key('Y', {ui::VK_CONTROL});
    EXPECT_EQ(Links(fences, 1), "1 0");
  });
}

}  // namespace
}  // namespace linkwright

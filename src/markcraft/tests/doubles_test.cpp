// Doubled points are searched for, stepped through and merged, with mouse and keys.
#include <cmath>

#include "common/commands/survey_extensions.h"
#include "markcraft/doubles/near_points.h"
#include "markcraft/resource_ids.h"
#include "markcraft/tests/edited_points.h"
#include "ui/controls/controls.h"

namespace markcraft {
namespace {

TEST(NearPoints, AreFoundWithinTheLimits) {
  const int here = 0, elsewhere = 0;
  const NearPoint a{.x = 0, .y = 0, .height = 10, .dataset = &here, .id = 1};
  const struct {
    const char* what;
    NearPoint other;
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

struct DoubledPointsTest : EditedPoints {
  DoubledPointsTest() {
    for (const auto& [name, x] : {std::pair{u"A", 1000.0}, {u"B", 1003.0}, {u"C", 1006.01}, {u"D", 1100.0}})
      NewPoint(name, x, 2000);
    Start();
  }
  Ref<ISurveyPointInToleranceCommandExtension> Extension() {
    Ref<ISurveyEditor> surveys;
    Ref<IHostIdentifier> clsid;
    Ref<IHostExtension> found;
    EXPECT_EQ(common::FindSurveyExtension(editor.application().Unknown(), CLSID_SurveyEditor, &surveys),
              S_OK);
    common::CreateUID(CLSID_SurveyPointInToleranceCommandExtension, &clsid);
    surveys.As<ISurveyEditorExtensionManager>()->FindExtension(clsid, found.Out());
    return found.As<ISurveyPointInToleranceCommandExtension>();
  }
  // In the dialog of the command.
  void Search(std::u16string_view limit) {
    driver.Next([&] {
      driver.Key('A', {ui::VK_CONTROL});
      driver.Type(limit);
      Save("doubles_search");
      driver.Key(ui::VK_RETURN);
    });
    EXPECT_EQ(Run(CLSID_SurveyPointInToleranceCommand), S_OK);
  }
  ui::HWND Window() { return driver.Find(u"Point in Tolerance"); }
  std::u16string Found() { return ui::GetDlgItemText(Window(), IDC_DOUBLES_COUNT); }
  bool AllSolved() { return ui::IsWindowVisible(ui::GetDlgItem(Window(), IDC_DOUBLES_ALL_SOLVED)); }
};

TEST_F(DoubledPointsTest, AreMergedInTheirWindow) {
  Search(u"3");
  ASSERT_TRUE(Window());
  EXPECT_EQ(Found(), u"2");
  EXPECT_TRUE(IsCurrent(CLSID_SurveyPointMergeTool));
  Save("doubles_window");
  Ref<IPointInToleranceCommandDlg> window;
  Ref<IHostScreenDisplay> display;
  Ref<IHostDisplayTransformation> view;
  int32_t drawn = 0;
  ASSERT_EQ(Extension()->get_PointInToleranceConflictDlg(window.Out()), S_OK);
  ASSERT_EQ(window->get_ScreenDisplay(display.Out()), S_OK);
  display->get_DisplayTransformation(view.Out());
  display->get_hWnd(&drawn);
  const auto click = [&](double x) {
    ui::Point at;
    view->FromMapPoint(geodb::testing::NewPoint(x, 2000), &at.x, &at.y);
    driver.MoveTo(static_cast<ui::HWND>(drawn), at);
    driver.Click(static_cast<ui::HWND>(drawn), at);
  };
  click(1000);
  driver.MoveTo(static_cast<ui::HWND>(drawn), {40, 40});
  Save("doubles_picked");
  click(1003);
  EXPECT_EQ(Points(), "B 1001.500 2000.000; C 1006.010 2000.000; D 1100.000 2000.000; ");
  EXPECT_EQ(NextUndo(), u"Merge From ->To Point");
  Save("doubles_merged");
  driver.Click(ui::GetDlgItem(Window(), IDC_DOUBLES_SOLVED));
  EXPECT_TRUE(AllSolved());
  Save("doubles_solved");
  Undo();
  EXPECT_EQ(Points().substr(0, 42), "A 1000.000 2000.000; B 1003.000 2000.000; ");
}

}  // namespace
}  // namespace markcraft

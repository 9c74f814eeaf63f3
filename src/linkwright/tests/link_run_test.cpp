// Selected features are linked at once; what isn't certain is settled in the conflicts window.
#include "linkwright/run/link_run.h"

#include <cmath>

#include "linkwright/tests/linked_map.h"
#include "os/text.h"

namespace linkwright {
namespace {

struct LinkRunTest : LinkedMap {
  void Start(const Ref<IHostTable>& features, const Places& points) {
    AddPoints(points);
    Show(dataset);
    layer = Show(features);
    EXPECT_EQ(HostEditor().StartEditing(workspace), S_OK);
    Select(layer);
  }
  // Through the dialog.
  void Link(bool coincident = false) {
    driver.Next([this, coincident] {
      SavePicture("link_dialog.png");
      if (coincident) driver.Click(IDC_COINCIDENT);
      driver.Click(ui::IDOK);
    });
    EXPECT_EQ(Command(CLSID_LinkCommand)->OnClick(), S_OK);
    driver.Idle();
  }
  // "A0:1 B1:2": the letter is the feature's, then its vertex and the kind of conflict.
  std::string Conflicts() {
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
  void Press(int button) { driver.Click(ui::GetDlgItem(driver.Find(u"Link Conflicts"), button)); }

  Ref<IHostRenderedFeatureLayer> layer;
};

struct FourLines : LinkRunTest {
  FourLines() {
    for (const Places& line : {Places{{0, 0}, {50, 0}, {100, 0}}, Places{{100, 2}, {150, 0}, {152, 0}},
                               Places{{200, 0}, {250, 0}}, Places{{200, 0}, {300, 0}}})
      Add(lines, u"", 0, Line(line));
    Start(lines, {{0, 1}, {0, -1}, {50, 3}, {100, 1}, {151, 0}, {200, 1}});
    LookAt(100, 0, 400);
  }
  const Ref<IHostTable> lines = NewFeatures(u"Lines", hostGeometryPolyline);
};

TEST_F(FourLines, AreLinkedWhereThatIsCertain) {
  Link();
  EXPECT_EQ(Conflicts(), "0,0:1 150,0:2 152,0:2 100,0:3 100,2:3 200,0:3 200,0:3");
  EXPECT_EQ(Links(lines, 1), "0 3 0");
  EXPECT_EQ(Links(lines, 2) + Links(lines, 3) + Links(lines, 4), "0 0 00 00 0");
  EXPECT_EQ(Counter(), "1 - 7");
  Ref<IHostFrameworkFacet> tool;
  Ref<IHostCommand> command;
  editor.application().get_CurrentTool(tool.Out());
  ASSERT_TRUE(tool);
  tool->get_Command(command.Out());
  EXPECT_TRUE(com::SameObject(command, Command(CLSID_LinkTool)));
  SavePicture("conflicts.png");
  Undo();
  EXPECT_EQ(Links(lines, 1), "0 0 0");

  Link(true);
  EXPECT_EQ(Conflicts(), "0,0:1 150,0:2 152,0:2 100,0:3 100,2:3");
  EXPECT_EQ(Links(lines, 3), "6 0");
  EXPECT_EQ(Links(lines, 4), "6 0");
  EXPECT_EQ(Counter(), "1 - 5") << "an open window shows the new conflicts";
  Undo();
  EXPECT_EQ(Links(lines, 1) + Links(lines, 3) + Links(lines, 4), "0 0 00 00 0");
}

TEST_F(FourLines, AreSettledInTheConflictsWindow) {
  Link();
  Press(IDC_PREVIOUS);
  EXPECT_EQ(Counter(), "7 - 7");
  Press(IDC_NEXT);
  Press(IDC_NEXT);
  EXPECT_EQ(Counter(), "2 - 7");
  SavePicture("conflict_2.png");

  // A vertex and a point, both clicked in the window. It is 9 m wide.
  const ui::HWND view = ui::GetFirstChild(driver.Find(u"Link Conflicts"));
  Ref<ILinkConflictDlg> window;
  Ref<IHostScreenDisplay> display;
  Ref<IHostDisplayTransformation> transformation;
  Commands()->get_LinkConflictDialog(window.Out());
  window->get_ScreenDisplay(display.Out());
  display->get_DisplayTransformation(transformation.Out());
  int32_t handle = 0;
  display->get_hWnd(&handle);
  for (const double x : {150, 151}) {
    ui::Point at;
    transformation->FromMapPoint(At(x, 0), &at.x, &at.y);
    driver.Click(static_cast<ui::HWND>(handle), at);
  }
  EXPECT_NE(view, 0u);
  EXPECT_EQ(Links(lines, 2), "0 5 0");
  driver.Idle();
  SavePicture("conflict_linked.png");

  driver.Key(ui::VK_ESCAPE);
  EXPECT_NE(driver.Find(u"Link Conflicts"), 0u) << "Escape is the tool's";
  for (int left = 6; left >= 0; --left) {
    Press(IDC_SOLVED);
    EXPECT_EQ(Counter(), left ? (left == 6 ? "2 - 6" : Counter()) : "0 - 0");
  }
  SavePicture("all_solved.png");
  EXPECT_FALSE(ui::IsWindowEnabled(ui::GetDlgItem(driver.Find(u"Link Conflicts"), IDC_SOLVED)));
  driver.ClickCaptionButton(driver.Find(u"Link Conflicts"), ui::HTCLOSE);
  EXPECT_EQ(driver.Find(u"Link Conflicts"), 0u);
  EXPECT_TRUE(IsEnabled(CLSID_ShowLinkConflictsCommand));
}

}  // namespace
}  // namespace linkwright

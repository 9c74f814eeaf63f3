// Survey layers in the map editor, as a person sees them.
#include "host/map_window/map_editor.h"

#include <cstdlib>

#include "layerhost/tests/map_data.h"
#include "ui/windows/driver.h"

namespace layerhost {
namespace {

using namespace testing;

struct MapEditorTest : MapData {
  MapEditorTest() {
    Ref<IHostName> name;
    EXPECT_EQ(editor.Start(), S_OK);
    EXPECT_EQ(dataset->GetFullName(name.Out()), S_OK);
    EXPECT_EQ(editor.AddData(name), S_OK);
    driver.Idle();
  }
  ~MapEditorTest() override { editor.Stop(); }

  // How many points of the survey stand on the screen.
  int Shown() {
    driver.Idle();
    Ref<IHostScreenDisplay> display;
    Ref<IHostDisplayTransformation> transformation;
    editor.application().get_Display(display.Out());
    display->get_DisplayTransformation(transformation.Out());
    const ui::Rect window = ui::GetWindowRect(editor.mapWindow());
    int count = 0;
    for (const auto& [x, y] : {std::pair{20, 20}, {100, 20}, {180, 20}, {20, 60}, {100, 60}, {180, 60}}) {
      ui::Point at;
      transformation->FromMapPoint(geodb::testing::NewPoint(x, y), &at.x, &at.y);
      const ui::Color pixel = ui::GetBitmap(ui::DesktopBitmap())->Row(window.top + at.y)[window.left + at.x];
      count += (pixel & 0xFFFFFF) != 0xFFFFFF;
    }
    return count;
  }
  void SavePicture(const char* name) {
    if (const char* folder = std::getenv("PICTURES")) driver.SavePicture(folder + std::string("/") + name);
  }

  ui::Driver driver;
  host::MapEditor editor;
};

TEST_F(MapEditorTest, ShowsAddedSurveysAgainInAnOpenedDocument) {
  const os::Path file = com::testing::CaseFolder() / u"plan.bwmap";
  SavePicture("map.png");
  EXPECT_EQ(Shown(), 6);
  ASSERT_EQ(editor.application().document().Save(file), S_OK);
  ASSERT_EQ(editor.application().document().New(), S_OK);
  EXPECT_EQ(Shown(), 0);
  ASSERT_EQ(editor.application().document().Open(file), S_OK);
  EXPECT_EQ(Shown(), 6);
  EXPECT_FALSE(editor.application().document().IsDirty());
}

}  // namespace
}  // namespace layerhost

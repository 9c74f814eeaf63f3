// Constructing as surveyors do, in the map editor: with mouse and keys alone.
#include <cstdlib>

#include "host/tests/map_steps.h"
#include "idl/host_names.h"
#include "idl/linecraft.h"
#include "linecraft/resource_ids.h"
#include "linework/tests/cogo_dataset.h"
#include "os/locale.h"
#include "os/text.h"
#include "ui/windows/menu.h"

namespace linecraft {
namespace {

using namespace package_testing;
using host::testing::At;
using host::testing::Press;

struct MapTest : CogoDataset {
  MapTest() {
    os::SetUserLocale(os::Locale::Of("en-GB"));
    NewPoint(u"A", 1000, 1000);
    NewPoint(u"B", 1100, 1000);
    NewPoint(u"C", 1200, 1080);
    Ref<IHostName> name;
    EXPECT_EQ(editor.Start(), S_OK);
    EXPECT_EQ(dataset->GetFullName(name.Out()), S_OK);
    EXPECT_EQ(editor.AddData(name), S_OK);
    EXPECT_EQ(editor.application().editor().StartEditing(workspace), S_OK);
    driver.Idle();
  }
  ~MapTest() override { editor.Stop(); }

  // Keys go through the program's own loop.
  void Use(const std::function<void()>& person) {
    driver.Next([&] {
      person();
      ui::PostQuitMessage(0);
    });
    editor.Run();
  }
  void New(const char16_t* kind) {
    driver.Next([&] { driver.ClickMenuItem(kind); });
    Press(driver, editor, u"New");
  }
  void Tab() { driver.Key(ui::VK_TAB); }
  void Click(double x, double y) { driver.Click(editor.mapWindow(), At(editor, x, y)); }
  void Save(const char* name) {
    if (const char* folder = std::getenv("BENCHWISE_PICTURES"))
      driver.SavePicture(folder + std::string("/") + name + ".png");
  }

  ui::Driver driver;
  host::MapEditor editor;
};

TEST_F(MapTest, WithKeysAlone) {
  Use([&] {
    Press(driver, editor, u"Full Extent");
    New(u"Dir-Dist");
    Save("map_new");
    driver.Type(u"A");
    Tab();
    driver.Type(u"45");
    Tab();
    Tab();
    Tab();
    driver.Type(u"60");
    Save("map_typed");
    Tab();
    Tab();
    Save("map_done");
    New(u"Dir-Dist");
    Save("map_next");
  });
}

TEST_F(MapTest, WithTheMouseAlone) {
  Use([&] {
    Press(driver, editor, u"Full Extent");
    New(u"Dir-Dist");
    Press(driver, editor, u"Edit on Map");
    Click(1000, 1000);
    Save("mouse_1");
    driver.MoveTo(editor.mapWindow(), At(editor, 1050, 1050));
    Save("mouse_2");
    Click(1050, 1050);
    driver.MoveTo(editor.mapWindow(), At(editor, 1050, 1060));
    Save("mouse_3");
    Click(1050, 1050);
    Save("mouse_4");
    Click(1050, 1050);
    Save("mouse_5");
  });
}

}  // namespace
}  // namespace linecraft

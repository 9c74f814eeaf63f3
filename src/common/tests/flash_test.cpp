/*
 * Checks that a flash shows objects on a display for a fixed time and leaves the picture as it
 * was. Watcher stands in for the frontend of the UI: a pause only moves its counter on and
 * measures the ink on the sheet while the objects are drawn.
 */
#include "common/map/flash.h"

#include "common/values/spatial_units.h"
#include "idl/host_array.h"
#include "map/testing/canvas.h"
#include "ui/windows/queue.h"

namespace common {

namespace {

using namespace map::testing;

// Looks at the sheet whenever the flash pauses.
class Watcher final : public ui::Frontend {
 public:
  // SetFrontend returns the one it replaces, which the destructor puts back. The sheet must
  // outlive the watcher.
  explicit Watcher(const Sheet& sheet) : sheet_(sheet), before_(ui::SetFrontend(this)) {}
  ~Watcher() override { ui::SetFrontend(before_); }
  // Time passes only in Sleep, so the sums below are exact and nobody waits.
  int64_t Now() override { return paused; }
  void Sleep(int milliseconds) override {
    paused += milliseconds;
    ink = sheet_.Ink();
  }
  void Present() override {}
  bool Wait(int) override { return false; }

  int paused = 0;
  ui::Rect ink;  // at the last pause

 private:
  const Sheet& sheet_;
  ui::Frontend* before_;
};

TEST(Flash, ShowsObjectsAndRestoresThePicture) {
  Sheet sheet(200, 100);
  const Ref<IHostArray> objects = New<IHostArray>(CLSID_HostArray);
  objects->Add(NewPoint(50, 50));
  objects->Add(Colour(0));  // no geometry: passed over
  objects->Add(Line({{100, 50}, {150, 50}}));
  Watcher watcher(sheet);
  const auto flash = [&](bool animate, IUnknown* what) {
    watcher.paused = 0;
    sheet.display->StartDrawing(0, 0);
    FlashObjectsAnimated(animate, sheet.display, what);
    sheet.display->FinishDrawing();
    EXPECT_TRUE(sheet.Ink().Empty());
    return watcher.paused;
  };
  EXPECT_EQ(flash(false, objects), 300);
  // The point covers 40 to 60 both ways; half the line's width carries its end from 150 to 153.
  EXPECT_EQ(watcher.ink, (ui::Rect{40, 40, 153, 60}));  // 20 pixels across the point, the line 5 wide
  EXPECT_EQ(flash(true, NewPoint(-500, 50)), 400);      // outside the map the lines run on past its edges
  const Ref<IHostEnvelope> envelope = New<IHostEnvelope>(CLSID_HostEnvelope);
  envelope->PutCoords(10, 10, 20, 20);
  flash(false, envelope);
  EXPECT_TRUE(watcher.ink.Empty());
}

TEST(SpatialUnits, GeographicDisplays) {
  Sheet sheet(10, 10);
  // No display, or one without a reference, isn't geographic.
  EXPECT_FALSE(IsGeographicDisplay(nullptr));
  EXPECT_FALSE(IsGeographicDisplay(sheet.display));
  sheet.transformation()->putref_SpatialReference(Reference(4326));
  EXPECT_TRUE(IsGeographicDisplay(sheet.display));
}

}  // namespace

}  // namespace common

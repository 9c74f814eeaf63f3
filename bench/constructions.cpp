// Constructing in the map editor: what follows the pointer must be drawn within a frame (16 ms).
#include <algorithm>
#include <chrono>
#include <cstdio>

#include "host/testing/map_steps.h"
#include "host/testing/test_server.h"
#include "idl/host_names.h"
#include "linework/testing/cogo_dataset.h"
#include "os/locale.h"

namespace linecraft {
namespace {

using namespace package_testing;
using host::testing::At;
using host::testing::Press;
using Bench = CogoDataset;

// Only the moves of the pointer are timed. Everything before them brings the editor into the
// middle of a construction, where each move has something to draw.
TEST_F(Bench, Preview) {
  constexpr int kPoints = 2000, kMoves = 500;
  os::SetUserLocale(os::Locale::Of("en-GB"));
  ui::Driver driver;
  host::MapEditor editor;
  Ref<IHostName> name;
  // The points form a grid of 50 columns and 40 rows, one unit apart. Number 510, for example,
  // lies at (1010, 1010), just where the first click goes.
  for (int i = 0; i < kPoints; ++i)
    NewPoint(os::FromUtf8("P" + std::to_string(i)).c_str(), 1000 + i % 50, 1000 + i / 50);
  EXPECT_EQ(editor.Start(), S_OK);
  EXPECT_EQ(dataset->GetFullName(name.Out()), S_OK);
  EXPECT_EQ(editor.AddData(name), S_OK);
  EXPECT_EQ(editor.application().editor().StartEditing(workspace), S_OK);
  driver.Idle();
  // This is handed to the driver before New is pressed, because the menu to choose from only
  // appears through that press.
  driver.Next([&] { driver.ClickMenuItem(u"Dist-Dist-Inter"); });
  Press(driver, editor, u"New");
  Press(driver, editor, u"Full Extent");
  Press(driver, editor, u"Edit on Map");
  const auto click = [&](double x, double y) { driver.Click(editor.mapWindow(), At(editor, x, y)); };
  click(1010, 1010);  // the first centre and its circle
  click(1020, 1020);
  click(1030, 1010);
  std::vector<double> times;
  for (int i = 0; i < kMoves; ++i) {
    // 17 and 19 have no common divisor, so a position comes back only after 323 moves, and each
    // move leads to a different place than the one before. The conversion to a window position
    // stays outside the measured time.
    const ui::Point at = At(editor, 1012 + i % 17, 1012 + i % 19);
    const auto start = std::chrono::steady_clock::now();
    driver.MoveTo(editor.mapWindow(), at);
    const auto end = std::chrono::steady_clock::now();
    times.push_back(std::chrono::duration<double, std::milli>(end - start).count());
  }
  driver.Picture("constructions");
  editor.Stop();
  // Once sorted, index 250 holds the median and index 495 the time that only four of the 500 moves
  // can exceed.
  std::ranges::sort(times);
  std::printf("A move of the pointer among %d points: %.2f ms, the slowest of a hundred %.2f ms\n", kPoints,
              times[kMoves / 2], times[kMoves * 99 / 100]);
}

}  // namespace
}  // namespace linecraft

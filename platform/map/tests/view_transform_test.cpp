/*
 * Checks how a view converts between map units and device pixels, and how colours are packed from
 * hue, saturation and brightness. The helper sets the frame first and the bounds after it, and the
 * scale follows from the two. The tests then change scale, bounds or position and read the effect
 * back through Visible, ToDevice and ToMap.
 */
#include "map/core/view_transform.h"

#include <gtest/gtest.h>

#include "map/core/colour.h"

namespace map {

namespace {

ViewTransform View(ViewTransform::Bounds bounds, ui::Size frame) {
  ViewTransform view;
  view.SetFrame(ui::Rect::At({}, frame));
  EXPECT_TRUE(view.SetBounds(bounds));
  return view;
}

TEST(ViewTransformTest, ScalesFollowWidthAndResolution) {
  ViewTransform view = View({0, 0, 500, 250}, {1000, 500});
  // 500 units over 1000 pixels, at 96 pixels to an inch of 0.0254 m, give about 1:1890. At 1:1000
  // the frame shows 1000 / 96 * 0.0254 * 1000 = 264.58 units around the same centre, 250, hence
  // the sum of 500.
  EXPECT_NEAR(view.Scale(), 500 * 96 / (1000 * 0.0254), 0.01);
  ASSERT_TRUE(view.SetScale(1000));
  EXPECT_NEAR(view.Visible().x1 - view.Visible().x0, 264.58, 0.01);
  EXPECT_NEAR(view.Visible().x0 + view.Visible().x1, 500, 1e-9);

  view.SetUnit({.degrees = 1});  // at 60 degrees of latitude a degree is half as long
  view.SetBounds({10, 59, 12, 61});
  const double there = view.Scale();
  view.SetBounds({10, -1, 12, 1});
  EXPECT_NEAR(there / view.Scale(), 0.5, 1e-3);
}

TEST(ViewTransformTest, PixelsAreAsHighAsWide) {
  const ViewTransform view = View({-4.5, -4.5, 4.5, 4.5}, {200, 100});
  // The height needs 9 / 100 = 0.09 units per pixel, more than the width's 9 / 200, so it governs
  // and the frame shows 200 * 0.09 = 18 units across.
  EXPECT_EQ(view.Visible(), (ViewTransform::Bounds{-9, -4.5, 9, 4.5}));
  EXPECT_EQ(ViewTransform::Pixel(view.ToDevice(geometry::Vec{0, 0})), (ui::Point{100, 50}));
}

TEST(ViewTransformTest, UpsideDownBoundsMapPixelsOntoThemselves) {
  // The first y is the larger, so y runs downwards as on the device. The other way up, y = 5 would
  // land on row 15.
  const ViewTransform view = View({0, 20, 34, 0}, {34, 20});
  EXPECT_EQ(ViewTransform::Pixel(view.ToDevice(geometry::Vec{17, 5})), (ui::Point{17, 5}));
  EXPECT_EQ(view.ToMap(geometry::Vec{17, 5}), (geometry::Vec{17, 5}));
}

TEST(ViewTransformTest, RefusesBoundsWithoutSize) {
  ViewTransform view = View({0, 0, 1, 1}, {10, 10});
  for (const double bad : {0.0, std::nan(""), HUGE_VAL}) EXPECT_FALSE(view.SetBounds({0, 0, bad, bad}));
  EXPECT_EQ(view.Visible(), (ViewTransform::Bounds{0, 0, 1, 1}));
}

TEST(ViewTransformTest, SymbolsGrowWithTheReferenceScale) {
  ViewTransform view = View({0, 0, 100, 100}, {400, 400});
  EXPECT_EQ(view.PointsToPixels(6), 8);
  // From here the 8 pixels are multiplied by reference scale / scale: 8 * 1000 / 500 = 16, and 8 *
  // 1000 / 2000 = 4.
  view.SetReferenceScale(1000);
  view.SetScale(500);
  EXPECT_NEAR(view.PointsToPixels(6), 16, 1e-9);
  view.SetScale(2000);
  EXPECT_NEAR(view.PointsToPixels(6), 4, 1e-9);
}

TEST(ViewTransformTest, PansByWholePixelsAndZoomsAboutAPoint) {
  ViewTransform view = View({1000.1, 2000.3, 1300.7, 2200.9}, {300, 200});
  const geometry::Vec point{1100, 2100}, before = view.ToDevice(point);
  view.Pan({37, -5});
  EXPECT_NEAR(view.ToDevice(point).x, before.x + 37, 1e-9);
  EXPECT_NEAR(view.ToDevice(point).y, before.y - 5, 1e-9);
  const geometry::Vec mouse{20, 30}, still = view.ToMap(mouse);
  view.Zoom(1.5, mouse);
  EXPECT_NEAR(view.ToMap(mouse).x, still.x, 1e-9);
  EXPECT_NEAR(view.ToMap(mouse).y, still.y, 1e-9);
}

TEST(ColourTest, HuesAndPackedValues) {
  // Brightness 59 % of 255 gives blue 150. Hue 244 is 4 of the 60 degrees from blue towards
  // magenta, so red is 150 * 4 / 60 = 10.
  EXPECT_EQ(PackColour({.hue = 244, .saturation = 100, .brightness = 59}), ui::Rgb(10, 0, 150));
  for (const ui::Color colour : {0x0000FFu, 0x00FFFFu, 0x00FF00u, 0xFF00FFu, 0xFFFFFFu, 0u}) {
    EXPECT_EQ(PackColour(UnpackColour(colour)), colour);
  }
}

}  // namespace

}  // namespace map

// What persons do and see in the map editor, for tests.
#pragma once

#include <gtest/gtest.h>

#include <functional>
#include <string_view>
#include <vector>

#include "com/module.h"
#include "host/map_window/map_editor.h"
#include "idl/host_geometry.h"
#include "ui/windows/driver.h"
#include "ui/windows/menu.h"

namespace host::testing {

// Keys go through the program's own loop.
inline void Use(ui::Driver& driver, MainWindow& window, const std::function<void()>& person) {
  driver.Next([&] {
    person();
    ui::PostQuitMessage(0);
  });
  window.Run();
}

inline void Press(ui::Driver& driver, MainWindow& window, std::u16string_view button) {
  for (const ui::HWND child : ui::ChildWindows(window.hwnd())) {
    const auto* bar = ui::FindHandler<ui::CommandBar>(child);
    for (const ui::CommandBar::Item& item : bar ? bar->items() : std::vector<ui::CommandBar::Item>()) {
      if (item.text == button) return driver.Click(child, bar->ItemRect(item.id).Center());
    }
  }
  ADD_FAILURE() << "There is no such button.";
}

// The first visible control of a kind, at any depth.
template <class Control>
Control* FindIn(ui::HWND window) {
  if (auto* found = ui::FindHandler<Control>(window)) return found;
  for (const ui::HWND child : ui::ChildWindows(window)) {
    if (!ui::IsWindowVisible(child)) continue;
    if (auto* found = FindIn<Control>(child)) return found;
  }
  return nullptr;
}

// Opens a menu of the menu bar; the driver's next step is in it.
inline void OpenMenu(ui::Driver& driver, MainWindow& window, std::size_t menu) {
  const auto* menus = FindIn<ui::MenuBar>(window.hwnd());
  driver.Click(menus->hwnd(), menus->ItemRect(menu).Center());
}

// Where a place of the map stands in its window.
inline ui::Point At(MapEditor& editor, double x, double y) {
  com::Ref<IHostScreenDisplay> display;
  com::Ref<IHostDisplayTransformation> transformation;
  com::Ref<IHostPoint> point;
  ui::Point at;
  EXPECT_EQ(com::CreateObject(CLSID_HostPoint, &point), S_OK);
  point->PutCoords(x, y);
  editor.application().get_Display(display.Out());
  display->get_DisplayTransformation(transformation.Out());
  EXPECT_EQ(transformation->FromMapPoint(point, &at.x, &at.y), S_OK);
  return at;
}

inline std::vector<uint32_t> PictureOf(ui::HWND window) {
  const ui::Rect place = ui::GetWindowRect(window);
  const ui::Bitmap& screen = *ui::GetBitmap(ui::DesktopBitmap());
  std::vector<uint32_t> pixels;
  for (int y = place.top; y < place.bottom; ++y)
    pixels.insert(pixels.end(), screen.Row(y) + place.left, screen.Row(y) + place.right);
  return pixels;
}

}  // namespace host::testing

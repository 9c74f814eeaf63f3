// Popup menus: from the resources or put together by code, changed as needed, then shown once.
//
//   ui::Menu menu = ui::Menu::Load(IDM_ROWS).Popup(0);
//   menu.Enable(ID_DELETE, canDelete);
//   int command = ui::TrackPopupMenu(menu, screenPoint, hwnd(), ui::TPM_RETURNCMD);
//
// The compiled form in resources is a list: u16 number of items, each u16 flags (MF_...), i32 id, u16 length
// and UTF-16 text, and for MF_POPUP the list inside.
#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "os/resources.h"
#include "ui/windows/window.h"

namespace ui {

struct MenuItem {
  std::u16string text = {};  // "&Copy\tCtrl+C"
  int32_t id = 0;
  uint32_t flags = 0;                // MF_...
  std::vector<MenuItem> items = {};  // of a MF_POPUP
};

struct Menu {
  std::vector<MenuItem> items;

  // Empty when there is no such menu.
  UI_EXPORT static Menu Load(int id, const os::Resources& resources = os::ModuleResources());
  UI_EXPORT Menu Popup(std::size_t index) const;  // the menu inside an item

  void Append(std::u16string_view text, int32_t id, uint32_t flags = 0) {
    items.push_back({.text = std::u16string(text), .id = id, .flags = flags});
  }
  void AppendSeparator() { items.push_back({.flags = MF_SEPARATOR}); }
  UI_EXPORT MenuItem* Find(int32_t id);  // at any depth
  UI_EXPORT void Enable(int32_t id, bool enable);
  UI_EXPORT void Check(int32_t id, bool check);
};

inline constexpr uint32_t TPM_BYKEY = 0x8000;  // it opens with its first item pointed at

// Shows the menu at a point of the screen until something is chosen or the user leaves it. The owner gets
// WM_MENUSELECT as items are pointed at (not with TPM_NONOTIFY) and the choice as WM_COMMAND, or with
// TPM_RETURNCMD the caller gets it; 0: nothing.
//
// A row of menus is walked through while one of them is open: `leave` hears of keys that go beyond the menu
// (-1 left, 1 right) and of the mouse outside of it (0), and ends the menu by true.
using LeaveMenu = std::function<bool(int step, Point mouse)>;
UI_EXPORT int32_t TrackPopupMenu(const Menu& menu, Point screen, HWND owner, uint32_t flags = 0,
                                 const LeaveMenu& leave = {});

// For tests: the texts of the innermost open menu, and where an item stands on the screen.
UI_EXPORT std::vector<std::u16string> OpenMenuTexts();
UI_EXPORT Rect OpenMenuPlace(std::u16string_view text);  // without "&" and key; empty: not there

}  // namespace ui

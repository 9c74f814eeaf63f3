// Tab control, class "SysTabControl32": a row of tabs above a framed area. It only says which tab is picked;
// pages are shown by its owner, inside it or above it.
#pragma once

#include <string>

#include "ui/windows/window.h"

namespace ui {

struct TabItem {
  std::u16string text;
  LPARAM data = 0;
};

enum : uint32_t {
  TCM_GETITEMCOUNT = 0x1304,
  TCM_GETITEM = 0x1305,     // wParam: index, lParam: TabItem*
  TCM_SETITEM = 0x1306,     // lParam: const TabItem*
  TCM_INSERTITEM = 0x1307,  // as TCM_SETITEM; answers the index. The first one becomes the picked tab
  TCM_DELETEITEM = 0x1308,
  TCM_DELETEALLITEMS = 0x1309,
  TCM_GETITEMRECT = 0x130A,  // wParam: index, lParam: Rect*
  TCM_GETCURSEL = 0x130B,    // -1: none
  TCM_SETCURSEL = 0x130C,    // tells nobody; answers the former index
  TCM_HITTEST = 0x130D,      // lParam: const Point*; answers the index or -1
  TCM_ADJUSTRECT =
      0x1328,  // lParam: Rect*; wParam not 0: from the area for pages to the whole control, else back
  TCM_SETMINTABWIDTH = 0x1331,  // lParam: pixels; answers the former one
};

// The user picked another tab: TCN_SELCHANGING first, which may refuse by a non-zero answer, then
// TCN_SELCHANGE.

}  // namespace ui

// Combo box: a field with a list that drops down. The user picks from it or, with CBS_DROPDOWN, types as
// well. The window's height at creation reaches to the end of the dropped list; the field takes its own
// height.
//
//   While the list is down, moving through it changes nothing: a click, Enter or Tab takes the row over,
//   Escape and a click elsewhere don't. What is taken over is reported by CBN_CLOSEUP, CBN_SELENDOK and
//   CBN_SELCHANGE.
#pragma once

#include "ui/windows/window.h"

namespace ui {

UI_EXPORT HWND GetComboList(HWND combo);  // a top-level window, hidden while not dropped

}  // namespace ui

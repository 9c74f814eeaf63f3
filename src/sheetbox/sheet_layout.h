// The arrangement of a property sheet, in pixels of its client area:
//
//   tabbed   +-[tab][tab]----------+      wizard, single page   +---------------------+
//            | +- page ----------+ |                            | page                |
//            | +-----------------+ |                            |                     |
//            +---------------------+                            +---------------------+
//            --------------------------                         -----------------------
//                 [OK] [Cancel] [Apply]                          [<Back][Next>] [Cancel]
#pragma once

#include "idl/sheetbox.h"
#include "ui/types.h"

namespace sheetbox {

inline constexpr int kSheetMargin = 8;
inline constexpr int kSeparatorHeight = 2;

// `page` is the room of the largest page; in the tabbed style that of the tab strip around it, with its
// margins.
ui::Size SheetClientSize(voskSurveyPropertyDlgStyle style, ui::Size button, ui::Size page);

struct SheetLayout {
  ui::Rect finish, cancel, back, next, apply;
  ui::Rect separator;
  ui::Rect tabs;  // tabbed style only
};
SheetLayout LayOutSheet(voskSurveyPropertyDlgStyle style, ui::Size client, ui::Size button);

}  // namespace sheetbox

// Where a dialog opens.
#pragma once

#include <optional>

#include "idl/sheetbox.h"
#include "ui/types.h"

namespace sheetbox {

struct OwnerPlace {
  ui::Rect window;
  ui::Rect around;  // what a window of the owner's style needs around `window` as its client area
};

// All on the screen. The dialog keeps its size and ends inside the work area, (0, 0, 800, 600) when that
// isn't known; a larger one shows its upper left corner.
ui::Rect PlaceDialogRect(const ui::Rect& dialog, const std::optional<OwnerPlace>& owner,
                         voskSurveyDlgStartupPosition position, int x, int y,
                         const std::optional<ui::Rect>& workArea);

// The same for a dialog that exists, with its owner's and the screen's places.
void PlaceDialog(ui::HWND dialog, ui::HWND owner, voskSurveyDlgStartupPosition position, int x, int y);

}  // namespace sheetbox

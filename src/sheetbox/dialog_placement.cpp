#include "sheetbox/dialog_placement.h"

#include "ui/windows/window.h"

namespace sheetbox {

using ui::Point;
using ui::Rect;

namespace {

Point Centered(const Rect& in, const Rect& dialog) {
  return {in.left + in.Width() / 2 - dialog.Width() / 2, in.top + in.Height() / 2 - dialog.Height() / 2};
}

Point CornerFor(const Rect& dialog, const std::optional<OwnerPlace>& owner,
                voskSurveyDlgStartupPosition position, Point at, const std::optional<Rect>& workArea) {
  const int width = dialog.Width(), height = dialog.Height();
  switch (position) {
    case voskSurveyDlgStartupManualByUL:
      return at;
    case voskSurveyDlgStartupManualByUR:
      return at - Point{width, 0};
    case voskSurveyDlgStartupManualByLL:
      return at - Point{0, height};
    case voskSurveyDlgStartupManualByLR:
      return at - Point{width, height};
    case voskSurveyDlgStartupManualByCenter:
      return at - Point{width / 2, height / 2};
    case voskSurveyDlgStartupCenterOwner:
      return owner ? Centered(owner->window, dialog) : dialog.TopLeft();
    case voskSurveyDlgStartupCenterScreen:
      return workArea ? Centered(*workArea, dialog) : dialog.TopLeft();
    case voskSurveyDlgStartupCascaded:
      if (!owner) return dialog.TopLeft();
      return owner->window.TopLeft() + (owner->window.TopLeft() - owner->around.TopLeft());
    default:
      return dialog.TopLeft();
  }
}

}  // namespace

Rect PlaceDialogRect(const Rect& dialog, const std::optional<OwnerPlace>& owner,
                     voskSurveyDlgStartupPosition position, int x, int y,
                     const std::optional<Rect>& workArea) {
  const Rect place = Rect::At(CornerFor(dialog, owner, position, {x, y}, workArea), dialog.GetSize());
  return FitInto(place, workArea.value_or(Rect{0, 0, 800, 600}));
}

void PlaceDialog(ui::HWND dialog, ui::HWND owner, voskSurveyDlgStartupPosition position, int x, int y) {
  std::optional<OwnerPlace> ownerPlace;
  if (ui::IsWindow(owner)) {
    const Rect window = ui::GetWindowRect(owner);
    ownerPlace = {window, ui::AdjustWindowRect(window, ui::GetStyle(owner))};
  }
  ui::MoveWindow(dialog,
                 PlaceDialogRect(ui::GetWindowRect(dialog), ownerPlace, position, x, y, ui::GetWorkArea()));
}

}  // namespace sheetbox

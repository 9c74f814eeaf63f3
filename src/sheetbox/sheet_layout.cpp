/*
 * Works out the size of a sheet and the places in it by arithmetic alone, without touching a
 * window. SheetClientSize gives the client area, and LayOutSheet divides it from the bottom right
 * corner, so a margin changed in one must change in the other.
 */
#include "sheetbox/sheet_layout.h"

namespace sheetbox {

using ui::Rect;
using ui::Size;

constexpr int M = kSheetMargin;

Size SheetClientSize(voskSurveyPropertyDlgStyle style, Size button, Size page) {
  const int below = button.cy + kSeparatorHeight + page.cy;
  switch (style) {
    case voskSurveyPropertyDlgTabbed:
      // With buttons of 75 by 23 and a room of 300 by 200 this gives 316 by 257; LayOutSheet then
      // leaves the tabs exactly 300 by 200.
      return {std::max(3 * button.cx + 2 * M, page.cx) + 2 * M, below + 4 * M};
    case voskSurveyPropertyDlgWizard:
      return {std::max(4 * button.cx + 2 * M, page.cx) + 2 * M, below + 5 * M};
    default:
      return {std::max(2 * button.cx + M, page.cx) + 2 * M, below + 4 * M};
  }
}

SheetLayout LayOutSheet(voskSurveyPropertyDlgStyle style, Size client, Size button) {
  const int y = client.cy - button.cy - M;
  auto at = [&](int x) { return Rect::At({x, y}, button); };
  const int last = client.cx - button.cx - M;
  const int step = button.cx + M;

  SheetLayout layout;
  layout.separator = Rect::At({M, y - M - kSeparatorHeight}, {client.cx - 2 * M, kSeparatorHeight});
  switch (style) {
    case voskSurveyPropertyDlgTabbed:
      layout.apply = at(last);
      layout.cancel = at(last - step);
      layout.finish = at(last - 2 * step);
      layout.tabs = Rect::At({M, M}, {client.cx - 2 * M, layout.separator.top - 2 * M});
      break;
    case voskSurveyPropertyDlgWizard:
      layout.cancel = at(last);
      // Both share one place, as a wizard shows only one of them at a time.
      layout.next = layout.finish = at(last - step);
      layout.back = at(last - step - button.cx);
      break;
    default:
      layout.cancel = at(last);
      layout.finish = at(last - step);
      break;
  }
  return layout;
}

}  // namespace sheetbox

/*
 * Checks the arithmetic that places a dialog and divides a property sheet. The first case compares
 * whole rectangles, so a dialog whose size changed on the way would show as well. The second
 * checks that SheetClientSize and LayOutSheet reckon with the same gaps of 8.
 */
#include <gtest/gtest.h>

#include "sheetbox/dialog_placement.h"
#include "sheetbox/sheet_layout.h"

namespace sheetbox {
namespace {

using ui::Point;
using ui::Rect;
using ui::Size;

TEST(PlacementTest, StartUpPositions) {
  const Rect dialog{30, 40, 230, 140};  // 200 x 100
  const Rect work{0, 0, 1024, 768};
  // The rectangles' corners lie 3 and 26 apart. Position 8 moves the dialog by that much from the
  // first one's corner: 100 + 3 and 200 + 26 make 103, 226.
  const OwnerPlace owner{{100, 200, 501, 401}, {97, 174, 504, 404}};
  struct Case {
    int position;
    Point at;
    std::optional<OwnerPlace> owner;
    Point corner;
  };
  // A corner that would leave the work area is pushed back: 1000, 760 becomes 1024 - 200 = 824 and
  // 768 - 100 = 668.
  for (const Case& c :
       {Case{0, {5, 5}, owner, {30, 40}}, Case{1, {300, 300}, {}, {300, 300}},
        Case{2, {300, 300}, {}, {100, 300}}, Case{3, {300, 300}, {}, {300, 200}},
        Case{4, {300, 300}, {}, {100, 200}}, Case{5, {300, 300}, {}, {200, 250}},
        Case{6, {}, owner, {200, 250}}, Case{6, {}, {}, {30, 40}}, Case{7, {}, {}, {412, 334}},
        Case{8, {}, owner, {103, 226}}, Case{8, {}, {}, {30, 40}}, Case{4, {}, {}, {0, 0}},
        Case{1, {1000, 760}, {}, {824, 668}}}) {
    const auto position = static_cast<voskSurveyDlgStartupPosition>(c.position);
    EXPECT_EQ(PlaceDialogRect(dialog, c.owner, position, c.at.x, c.at.y, work),
              Rect::At(c.corner, {200, 100}))
        << c.position;
  }
  EXPECT_EQ(
      PlaceDialogRect({700, 500, 1000, 700}, {}, voskSurveyDlgStartupWindowsDefault, 0, 0, {}).TopLeft(),
      (Point{500, 400}))
      << "without a known work area";
  EXPECT_EQ(PlaceDialogRect({0, 0, 2000, 100}, {}, voskSurveyDlgStartupCenterScreen, 0, 0, work).left, 0);
}

TEST(SheetLayoutTest, RoomForPagesAndButtons) {
  const Size button{75, 23};
  // 416 is 400 and two gaps; 265 is 224 down to the separator, 2 for it, and 8 + 23 + 8 for the
  // buttons.
  EXPECT_EQ(SheetClientSize(voskSurveyPropertyDlgWizard, button, {400, 200}), (Size{416, 265}));
  EXPECT_EQ(SheetClientSize(voskSurveyPropertyDlgTabbed, button, {10, 10}).cx, 3 * 75 + 4 * 8);
  const SheetLayout wizard = LayOutSheet(voskSurveyPropertyDlgWizard, {416, 265}, button);
  EXPECT_EQ(wizard.back.right, wizard.next.left);
  EXPECT_EQ(wizard.next, wizard.finish);
  EXPECT_EQ(wizard.separator.top, 3 * 8 + 200);
  const SheetLayout tabbed = LayOutSheet(voskSurveyPropertyDlgTabbed, {300, 200}, button);
  EXPECT_EQ(tabbed.tabs.bottom + 8, tabbed.separator.top);
  EXPECT_EQ(tabbed.cancel.right + 8, tabbed.apply.left);
}

}  // namespace
}  // namespace sheetbox

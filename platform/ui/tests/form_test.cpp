// All kinds of controls on one dialog.
#include <gtest/gtest.h>

#include "ui/controls/list_view.h"
#include "ui/controls/progress_bar.h"
#include "ui/controls/tab_control.h"
#include "ui/controls/tree_view.h"
#include "ui/dialogs/dialog.h"
#include "ui/windows/driver.h"

namespace ui {
namespace {

class FullForm : public Dialog {
 public:
  FullForm() : Dialog(106) {}

 private:
  // The selection comes after the texts, since row 1, the second one, doesn't exist before two of
  // them are in.
  void Fill(int id, UINT add, UINT select, std::initializer_list<const char16_t*> texts) {
    for (const char16_t* text : texts) SendMessage(Item(id), add, 0, reinterpret_cast<LPARAM>(text));
    SendMessage(Item(id), select, 1);
  }
  bool OnInitDialog() override {
    SetDlgItemText(hwnd(), 201, u"TP 4711");
    Fill(202, CB_ADDSTRING, CB_SETCURSEL, {u"Boundary", u"Control point", u"Tree"});
    Fill(203, CB_ADDSTRING, CB_SETCURSEL, {u"checked", u"to be measured again"});
    Fill(214, LB_ADDSTRING, LB_SETCURSEL, {u"North", u"Harbour", u"South", u"Station", u"Village", u"Wood"});
    SetDlgItemText(hwnd(), 204, u"3");
    SendMessage(Item(206), BM_SETCHECK, BST_CHECKED);
    SendMessage(Item(208), BM_SETCHECK, BST_CHECKED);
    SendMessage(Item(209), BM_SETCHECK, BST_INDETERMINATE);
    SetDlgItemText(hwnd(), 210,
                   u"Closed on the second day.\r\nThe third sight was taken twice because of the wind.");
    for (const char16_t* text : {u"&Sights", u"&Results", u"Re&port"}) {
      const TabItem tab{.text = text};
      // 9 lies past the last tab, so each one goes to the end and the three keep their order.
      SendMessage(Item(211), TCM_INSERTITEM, 9, reinterpret_cast<LPARAM>(&tab));
    }
    auto& list = *FindHandler<ListView>(Item(212));
    list.SetExtendedStyle(LVS_EX_CHECKBOXES | LVS_EX_FULLROWSELECT);
    int column = 0;
    for (const char16_t* text : {u"Point", u"Direction", u"Distance"}) list.InsertColumn(column++, text, 100);
    for (const char16_t* name : {u"4712", u"4713", u"4714"}) {
      // -1 appends; the row that comes back is needed for the other two columns.
      const int row = list.InsertRow(-1, name);
      list.SetText(row, 1, u"102.4471 g");
      list.SetText(row, 2, u"45.118 m");
    }
    auto& tree = *FindHandler<TreeView>(Item(213));
    const TreeItem dataset = tree.Insert({.text = u"Surveys 2026"});
    for (const char16_t* name : {u"Harbour", u"North"}) tree.Insert({.text = name}, dataset);
    // Expanded after the children are in, as an item without any has nothing to show.
    tree.Expand(dataset);
    SendMessage(Item(216), PBM_SETPOS, 40);
    SetScrollInfo(Item(215), SB_CTL, {.min = 0, .max = 100, .page = 20, .pos = 30});
    return true;
  }
};

// Paints the form once as a whole, then again piece by piece, and expects the same pixels after
// each piece. A control that places its drawing by the update rectangle instead of by its own area
// would fail here.
TEST(FormTest, PiecesArePaintedAsTheWhole) {
  Driver driver;
  FullForm form;
  ASSERT_TRUE(form.Open(0));
  ShowWindow(form.hwnd(), SW_SHOW);
  driver.Idle();
  driver.Picture("form", form.hwnd());
  // A copy, because the desktop's own bitmap is painted on below. Idle has to come before it, or
  // the picture could be half done.
  const Bitmap whole = *GetBitmap(DesktopBitmap());
  const Rect client = GetClientRect(form.hwnd());
  for (int y = 0; y < client.bottom; y += 37) {
    for (int x = 0; x < client.right; x += 53) {
      const Rect piece{x, y, x + 53, y + 37};
      // Without RDW_ALLCHILDREN the controls in the piece wouldn't be painted again. Pieces at the
      // right and at the bottom may reach past the client area.
      RedrawWindow(form.hwnd(), &piece, RDW_INVALIDATE | RDW_ERASE | RDW_ALLCHILDREN);
      driver.Idle();
      // Compares the whole desktop, so drawing outside the piece is noticed, too. The first
      // difference ends the test, since it would stay on the screen and spoil the later
      // comparisons.
      ASSERT_EQ(GetBitmap(DesktopBitmap())->pixels, whole.pixels) << x << " " << y;
    }
  }
}

TEST(FormTest, LeavesNoDrawingObjects) {
  Driver driver;
  auto use = [&] {
    FullForm form;
    // Handed over before DoModal, which comes back only when the dialog has ended. The first
    // Escape closes the dropped list, the second one cancels the dialog.
    driver.Next([&] {
      driver.Click(202);  // drops a list
      driver.Key(VK_ESCAPE);
      driver.Key(VK_ESCAPE);
    });
    EXPECT_EQ(form.DoModal(0), IDCANCEL);
  };
  // The first use isn't counted: objects that are made once and then kept would look like a loss.
  use();
  const int objects = CountObjects();
  use();
  EXPECT_EQ(CountObjects(), objects);
}

}  // namespace
}  // namespace ui

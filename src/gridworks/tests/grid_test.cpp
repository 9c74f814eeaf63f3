// The grid under the hands of a person: keys, mouse, wheel.
#include "gridworks/regions/region.h"
#include "gridworks/tests/table.h"
#include "ui/controls/image_list.h"
#include "ui/drawing/look.h"
#include "ui/windows/drag_drop.h"

namespace gridworks::testing {
namespace {

// Puts a person's keys, clicks, drags and wheel turns to the grid and reads the outcome back: the
// active cell, the selected rows, sizes, the first visible cell, the client's log or the colour of
// single pixels. The Table fixture supplies grid, client, rows and driver; positions rest on rows
// 17 high and columns 80 wide. Some tests also change the table or its accelerators from outside,
// between two keys or during a call to the client, and check what the next input does. Taking the
// log empties it, so a bare Take drops what the preparation caused.
TEST_F(Table, KeysMoveTheActiveCell) {
  Fill(3);
  Key(ui::VK_TAB);
  EXPECT_EQ(Active(), "0,0") << "entering a grid makes its first cell active";
  // The first number of a moving line is 1 for a key and 0 for a click; the cell follows.
  EXPECT_EQ(log.Take(), (Lines{"moving 1 0 0", "cell 0 0", "enter"}));
  // The steps build on each other, starting from 0,0: Right wraps from 0,2 to 1,0, and Down and
  // Right stay put in the last cell 2,2.
  struct {
    ui::UINT key;
    std::initializer_list<ui::UINT> modifiers;
    const char* cell;
  } steps[] = {
      {ui::VK_TAB, {}, "0,1"},
      {ui::VK_RETURN, {}, "0,2"},
      {ui::VK_RIGHT, {}, "1,0"},
      {ui::VK_LEFT, {}, "0,2"},
      {ui::VK_TAB, {ui::VK_SHIFT}, "0,1"},
      {ui::VK_DOWN, {}, "1,1"},
      {ui::VK_END, {}, "1,2"},
      {ui::VK_HOME, {}, "1,0"},
      {ui::VK_END, {ui::VK_CONTROL}, "2,2"},
      {ui::VK_DOWN, {}, "2,2"},
      {ui::VK_RIGHT, {}, "2,2"},
      {ui::VK_UP, {ui::VK_CONTROL}, "0,2"},
      {ui::VK_DOWN, {ui::VK_CONTROL}, "2,2"},
  };
  for (const auto& step : steps) {
    Key(step.key, step.modifiers);
    EXPECT_EQ(Active(), step.cell) << step.key;
  }
  Key(ui::VK_TAB);
  EXPECT_EQ(ui::GetFocus(), dialog_->Item(kAfter)) << "Tab leaves the grid behind the last cell";
  EXPECT_EQ(log.Take().back(), "leave");
  EXPECT_EQ(Active(), "-1,-1");
}

TEST_F(Table, KeysGoOnWhenTheClientHasChangedTheTable) {
  Fill(5);
  ClickCell(4, 1);
  Key(ui::VK_F2);
  grid->SetActiveCell(2, 1, VARIANT_TRUE);
  EXPECT_FALSE(Edited());
  Key(ui::VK_DOWN);
  EXPECT_EQ(Active(), "3,1") << "the editor left the focus to the grid";
  Key(ui::VK_DOWN);
  grid->RemoveRow(4, VARIANT_TRUE);
  // Left doesn't lead to 3,0. The row of the active cell is gone, and the key is spent on taking
  // the nearest cell in its place.
  Key(ui::VK_LEFT);
  EXPECT_EQ(Active(), "3,1") << "the row is gone, the nearest is active";
  for (const ui::UINT key : {ui::VK_TAB, ui::VK_DOWN}) {
    grid->Clear();
    Key(ui::VK_DOWN);
    for (const auto& row : rows) grid->InsertRow(-1, row);
    Key(key);
    EXPECT_EQ(Active(), "0,0") << key;
  }
}

TEST_F(Table, AClientChoosesAnotherCell) {
  Fill(3);
  client->choose = [](int32_t* row, int32_t* column) {
    *row = 2;
    *column = 0;
  };
  ClickCell(1, 1);
  EXPECT_EQ(Active(), "2,0");
  client->choose = [](int32_t*, int32_t* column) { *column = 3; };
  ClickCell(1, 1);
  EXPECT_EQ(Active(), "1,1") << "there is no such column";
}

TEST_F(Table, RowsAreSelectedInTheLeftColumn) {
  Fill(9);
  const ui::HWND left = Region(crLeftColumn);
  auto click = [&](int32_t row, ui::UINT modifier = 0) {
    if (modifier) driver.KeyDown(modifier);
    driver.Click(left, {15, row * 17 + 9});
    if (modifier) driver.KeyUp(modifier);
  };
  using Rows = std::vector<int32_t>;
  click(1);
  click(4, ui::VK_CONTROL);
  EXPECT_EQ(Selected(), (Rows{4})) << "one row at a time";

  grid->put_SelectionMode(smMultiRow);
  click(1);
  EXPECT_EQ(Selected(), (Rows{1}));
  EXPECT_EQ(Active(), "1,0") << "the active cell goes along";
  click(3, ui::VK_CONTROL);
  EXPECT_EQ(Selected(), (Rows{1, 3}));
  log.Take();
  // The range starts at row 3, clicked last, and adds 4 to 6 while row 1 stays. A whole range is
  // told once, with -1 in place of a row.
  click(6, ui::VK_SHIFT);
  EXPECT_EQ(Selected(), (Rows{1, 3, 4, 5, 6}));
  EXPECT_EQ(log.Take(), (Lines{"selected -1"}));
  // Row 3 is still the beginning: 4 to 6 are given up again, 2 is added, and 1 isn't touched.
  click(2, ui::VK_SHIFT);
  EXPECT_EQ(Selected(), (Rows{1, 2, 3})) << "the range turns round its beginning";
  click(2, ui::VK_CONTROL);
  EXPECT_EQ(Selected(), (Rows{1, 3}));
  log.Take();
  // A click on a cell clears the selection, which also takes the beginning of the range away;
  // hence the next Shift click selects 6 alone.
  ClickCell(7, 1);
  EXPECT_EQ(log.Take(), (Lines{"deselected -1", "moving 0 7 1", "cell 7 1"}));
  EXPECT_EQ(Selected(), Rows{});
  click(6, ui::VK_SHIFT);
  EXPECT_EQ(Selected(), Rows{6}) << "no range from a row that isn't selected any more";
}

TEST_F(Table, BordersAreDragged) {
  Fill(9);
  auto drag = [&](ui::HWND region, ui::Point from, ui::Point to) {
    driver.Press(region, from);
    driver.MoveTo(region, to);
    Save("drag");
    driver.Release();
  };
  int32_t size = 0;
  com::Ref<IGridColumn> column;
  grid->get_Column(1, column.Out());
  drag(Region(crHeader), {161, 5}, {191, 7});
  column->get_Width(&size);
  EXPECT_EQ(size, 110);
  // The border is now at 190. Moving by -179 would give 110 - 179 = -69; the width stops at 6,
  // which can still be grabbed.
  drag(Region(crHeader), {189, 5}, {10, 5});
  column->get_Width(&size);
  EXPECT_EQ(size, 6) << "never out of reach";
  for (const CellResizeMode mode : {crFull, crSlider}) {
    SCOPED_TRACE(mode);
    grid->put_CellResizeMode(mode);
    grid->put_RowHeight(17);
    grid->put_LeftColumnWidth(35);
    grid->put_HeaderHeight(17);
    // y 51 is the lower border of row 2, with three rows above it. The 15 are divided among them,
    // 5 for each: 17 + 5 = 22.
    drag(Region(crLeftColumn), {15, 51}, {15, 66});
    grid->get_RowHeight(&size);
    EXPECT_EQ(size, 22) << "three rows share the way of the border";
    drag(Region(crLeftColumn), {33, 30}, {53, 30});
    grid->get_LeftColumnWidth(&size);
    EXPECT_EQ(size, 55);
    drag(Region(crLeftColumn), {15, 1}, {15, 11});
    grid->get_HeaderHeight(&size);
    EXPECT_EQ(size, 27);
    drag(Region(crData), {1, 30}, {-19, 30});
    grid->get_LeftColumnWidth(&size);
    EXPECT_EQ(size, 35);
  }
}

TEST_F(Table, Scrolls) {
  Fill(100);
  for (const char* title : {"D", "E", "F", "G"}) AddColumn(title);
  // The rows go in again behind the new columns. The last row below is 99, so the table holds 100
  // of them and not 200.
  for (const auto& row : rows) grid->InsertRow(-1, row);
  grid->Refresh();
  driver.Idle();
  auto view = [&] {
    int32_t row = 0, column = 0;
    grid->GetTopLeftCell(&row, &column);
    return std::to_string(row) + "," + std::to_string(column);
  };
  const ui::HWND data = Region(crData);
  const int32_t fits = ui::GetClientRect(data).bottom / 17;
  // A notch is three rows: two lead to row 6, and five back would lead to -9 but stop at 0.
  driver.Wheel(data, At(1, 1), -2);
  EXPECT_EQ(view(), "6,0");
  driver.Wheel(data, At(1, 1), 5);
  EXPECT_EQ(view(), "0,0");
  ClickCell(0, 0);
  Key(ui::VK_NEXT);
  EXPECT_EQ(view(), std::to_string(fits) + ",0");
  Key(ui::VK_END, {ui::VK_CONTROL});
  EXPECT_EQ(Active(), "99,6");
  EXPECT_EQ(view(), std::to_string(100 - fits) + ",3") << "the last cell is whole, nothing stays empty";
  Save("end");
  Key(ui::VK_HOME, {ui::VK_CONTROL});
  EXPECT_EQ(view(), "0,0");

  int32_t window = 0;
  grid->get_Window(&window);
  const auto self = static_cast<ui::HWND>(window);
  const ui::Rect bar = ui::GetClientRect(self);
  // The scroll bar lies beyond the client area, hence the x right of it. Pulling the thumb 60 past
  // the bottom stops at the last page.
  driver.Press(self, {bar.right + 8, 24});
  driver.MoveTo(self, {bar.right + 8, bar.bottom + 60});
  driver.Release();
  EXPECT_EQ(view(), std::to_string(100 - fits) + ",0") << "the thumb goes to the end";
  // A column wider than the grid can still be seen.
  com::Ref<IGridColumn> wide;
  grid->get_Column(3, wide.Out());
  wide->put_Width(900);
  grid->Refresh();
  EXPECT_EQ(grid->EnsureVisible(-1, 3), S_OK);
  EXPECT_EQ(view(), std::to_string(100 - fits) + ",3");
  EXPECT_EQ(grid->EnsureVisible(100, 0), E_INVALIDARG);
}

TEST_F(Table, AnEditorScrollsAlong) {
  Fill(50);
  ClickCell(4, 1);
  driver.Type(u"x");
  auto top = [] { return ui::GetRectInParent(ui::GetFocus()).top; };
  const int32_t before = top();
  driver.Wheel(Region(crData), At(1, 0), -1);
  EXPECT_EQ(top(), before - 3 * 17);
  // Rows 0 to 2 are above the view. Removing one of them doesn't move what is seen, but the edited
  // row is now row 3 and the top one row 2.
  grid->RemoveRow(0, VARIANT_TRUE);
  EXPECT_EQ(top(), before - 3 * 17) << "the row above was scrolled out";
  // Row 2 is the top row in view, so the edited row moves up by 17 and the editor with it.
  grid->RemoveRow(2, VARIANT_FALSE);
  EXPECT_EQ(top(), before - 4 * 17) << "the editor stays on its row";
  grid->InsertRow(2, com::Make<Row>(std::vector<std::u16string>{u"", u"", u""}));
  EXPECT_EQ(top(), before - 3 * 17);
  Key(ui::VK_RETURN);
  // rows is the test's own list and still counts from the start: the text has reached the row
  // object that was edited, though its number in the grid is 3 by now.
  EXPECT_EQ(rows[4]->texts_[1], u"x");
  driver.Wheel(Region(crData), At(1, 0), -9);
  driver.Type(u"y");
  EXPECT_GE(top(), 0) << "typing brings the cell back into view";
  EXPECT_TRUE(Edited());
}

TEST_F(Table, ATipShowsWhatIsCutOff) {
  Fill(5);
  const ui::HFONT font = ui::GetStockObject(ui::DEFAULT_GUI_FONT);
  auto tip = [&](const std::u16string& text) {
    rows[1]->texts_[1] = text;
    // Leaves the cell first, so that moving onto 1,1 is a new arrival. A tip is a second visible
    // top-level window beside the dialog.
    driver.MoveTo(Region(crData), At(3, 0));
    driver.MoveTo(Region(crData), At(1, 1));
    const std::vector<ui::HWND> windows = ui::ChildWindows(0);
    return std::count_if(windows.begin(), windows.end(), ui::IsWindowVisible) > 1;
  };
  std::u16string text = u"A";
  const int32_t room = 80 - 2 * kCellMargin;
  while (ui::MeasureText(font, text + u"i").cx <= room) text += u"i";
  EXPECT_FALSE(tip(text));
  EXPECT_TRUE(tip(text + u"i"));
}

TEST_F(Table, AcceleratorsComeFirst) {
  Fill(3);
  EXPECT_EQ(grid->AddKeyAccelerator(7, ui::VK_F2, 0), S_OK);
  EXPECT_EQ(grid->AddKeyAccelerator(3, ui::VK_F2, 0), S_OK);
  // The id 3 is taken, so it can't be added again. The two for F2 are asked in the order of their
  // ids, 3 before 7, not in that of adding.
  EXPECT_EQ(grid->AddKeyAccelerator(3, ui::VK_F3, 0), E_FAIL);
  EXPECT_EQ(grid->AddPointerAccelerator(1, bcRight, poDown, 0, crData | crLeftColumn), S_OK);
  ClickCell(0, 0);
  log.Take();
  client->accelerate = [](int32_t id) { return id == 7; };
  Key(ui::VK_F2);
  EXPECT_EQ(log.Take(), (Lines{"key 3", "key 7"}));
  EXPECT_FALSE(Edited());
  // Removes accelerators while the grid is going through them. As none takes the key, F2 goes on
  // to open the editor.
  client->accelerate = [&](int32_t id) {
    grid->RemoveKeyAccelerator(id);
    return false;
  };
  Key(ui::VK_F2);
  EXPECT_EQ(log.Take()[0], "key 3");
  EXPECT_TRUE(Edited());
  Key(ui::VK_ESCAPE);
  log.Take();
  driver.RightClick(Region(crData), At(1, 1));
  driver.RightClick(Region(crLeftColumn), {15, 9});
  driver.RightClick(Region(crHeader), {15, 9});
  EXPECT_EQ(log.Take(), (Lines{"pointer 1", "pointer 1"}));
}

TEST_F(Table, RowsAreDraggedOut) {
  Fill(5);
  grid->put_SelectionMode(smMultiRow);
  grid->AddPointerAccelerator(1, bcLeft, poDrag, 0, crLeftColumn);
  const ui::HWND left = Region(crLeftColumn);
  driver.Click(left, {15, 9});
  driver.KeyDown(ui::VK_SHIFT);
  driver.Click(left, {15, 26});
  driver.KeyUp(ui::VK_SHIFT);
  int32_t effect = -1;
  client->accelerate = [&](int32_t) {
    EXPECT_EQ(Selected(), (std::vector<int32_t>{0, 1})) << "pressing a selected row keeps the others";
    auto data = New<IDataObject>(CLSID_UltraGridDataObject);
    // Both steps are queued beforehand, as DoDragDrop doesn't return until the button is released.
    driver.Next([&] { driver.MoveTo(Region(crData), At(3, 1)); });
    driver.Next([&] { driver.Release(); });
    EXPECT_EQ(grid->DoDragDrop(data, deCopy | deMove, bcLeft, 0, &effect), S_OK);
    return true;
  };
  driver.Press(left, {15, 9});
  log.Take();
  driver.MoveTo(left, {30, 40});
  EXPECT_EQ(effect, deMove);
  const Lines told = log.Take();
  ASSERT_GE(told.size(), 3u);
  EXPECT_EQ(told.front(), "pointer 1");
  EXPECT_EQ(told.back(), "drop");
  EXPECT_EQ(grid->DoDragDrop(nullptr, deCopy, bcLeft, 0, &effect), E_INVALIDARG);
}

TEST_F(Table, PicturesOfCellsAreClicked) {
  const ui::HIMAGELIST images = ui::CreateImageList(ui::Size{12, 12});
  for (const ui::Color color : {0x40A040u, 0x4040D0u}) {
    const ui::HBITMAP picture = ui::CreateBitmap(ui::Size{12, 12}, color);
    ui::AddImages(images, picture);
    ui::DeleteObject(picture);
  }
  AddColumn("Done")->put_ImageList(static_cast<int32_t>(images));
  const auto centred = AddColumn("Centred");
  centred->put_ImageList(static_cast<int32_t>(images));
  centred->put_ImageJustification(hjCenter);
  rows.push_back(com::Make<Row>(std::vector<std::u16string>{u"yes", u""}, &log));
  grid->InsertRow(-1, rows[0]);
  grid->Refresh();
  auto pixel = [&](int32_t x) {
    driver.Idle();
    ui::ClientDC dc(Region(crData));
    return ui::GetPixel(dc, {x, 8});
  };
  EXPECT_EQ(pixel(7), 0x40A040u);
  EXPECT_EQ(pixel(80 + 40), 0x40A040u);
  Save("images");
  log.Take();
  driver.Click(Region(crData), {7, 8});
  EXPECT_EQ(log.Take(), (Lines{"moving 0 0 0", "cell 0 0", "ImageClicked", "enter"}));
  // The click has changed the row's picture from the first to the second. The click beside it and
  // the one in the read-only grid leave it at 1.
  EXPECT_EQ(pixel(7), 0x4040D0u);
  driver.Click(Region(crData), {50, 8});
  grid->put_ReadOnly(VARIANT_TRUE);
  driver.Click(Region(crData), {7, 8});
  EXPECT_EQ(rows[0]->image, 1);
  ui::DestroyImageList(images);
}

TEST_F(Table, SinksAreToldByNumber) {
  Fill(3);
  com::Listener first, second;
  std::string heard;
  auto listen = [&](const char* name, bool refuses) {
    return [&heard, name, refuses](int32_t event, const com::Arguments& arguments, VARIANT*) {
      heard += name + std::to_string(event) + " ";
      if (event == DISPID_IUltraGridEvents_CanRemoveRow && refuses) *arguments[1].pboolVal = VARIANT_FALSE;
    };
  };
  ASSERT_EQ(first.Connect(grid, listen("a", true), DIID_IUltraGridEvents), S_OK);
  ASSERT_EQ(second.Connect(grid, listen("b", false), DIID_IUltraGridEvents), S_OK);
  EXPECT_EQ(grid->RemoveRow(0, VARIANT_FALSE), S_OK);
  EXPECT_EQ(heard, "") << "one client has them all";
  grid.As<IEventCallback>()->Disconnect();
  // a refuses, so b isn't asked and the row stays.
  EXPECT_EQ(grid->RemoveRow(0, VARIANT_FALSE), S_FALSE);
  EXPECT_EQ(heard, "a3 ") << "the first that refuses decides";
  heard.clear();
  grid->SelectRow(1, VARIANT_TRUE);
  // Three events, and each reaches both sinks before the next is sent.
  EXPECT_EQ(heard, "a16 b16 a5 b5 a6 b6 ");
}

TEST_F(Table, Looks) {
  Fill(20);
  rows[1]->texts_[1] = u"A long text that no cell can show in its whole length";
  rows[2]->state = rsNew;
  rows[3]->state = rsPendingChanges;
  rows[4]->background = 0xD0F0D0;
  grid->put_ReadOnlyRow(5, VARIANT_TRUE);
  grid->put_SelectionMode(smMultiRow);
  // Otherwise the click on 2,1 below would clear rows 7 and 8.
  grid->put_ActiveCellClearsSel(VARIANT_FALSE);
  grid->SelectRow(7, VARIANT_TRUE);
  grid->SelectRow(8, VARIANT_TRUE);
  ClickCell(2, 1);
  const ui::HWND data = Region(crData);
  auto pixel = [&](int32_t row, int32_t column) {
    driver.Idle();
    ui::ClientDC dc(0);
    // Near the right edge and the top of the cell, clear of short texts, and read from the screen
    // as it is seen, whatever window lies there.
    return ui::GetPixel(dc, ui::ClientToScreen(data, ui::Point{column * 80 + 70, row * 17 + 4}));
  };
  const ui::Color highlight = ui::GetSysColor(ui::COLOR_HIGHLIGHT);
  EXPECT_EQ(pixel(0, 0), 0xFFFFFFu);
  EXPECT_EQ(pixel(2, 1), highlight);
  EXPECT_EQ(pixel(2, 0), 0xFFFFFFu);
  EXPECT_EQ(pixel(7, 0), highlight);
  EXPECT_EQ(pixel(4, 0), 0xD0F0D0u);
  EXPECT_NE(pixel(5, 0), 0xFFFFFFu);
  Save("grid");
  driver.Type(u"typed");
  Save("edit");
  driver.Key(ui::VK_ESCAPE);
  driver.MoveTo(data, At(1, 1));
  Save("tip");
  driver.Click(data, At(1, 1));
  EXPECT_EQ(Active(), "1,1") << "the mouse goes through a tip";
  grid->put_FullRowSelect(VARIANT_TRUE);
  EXPECT_EQ(pixel(1, 2), highlight);
  driver.Click(dialog_->Item(kBefore));
  EXPECT_EQ(pixel(7, 0), 0xFFFFFFu) << "without the focus nothing is highlighted";
  grid->put_ShowSelAlways(VARIANT_TRUE);
  EXPECT_EQ(pixel(7, 0), ui::GetSysColor(ui::COLOR_SELECTEDINACTIVE));
  grid->put_GridLines(VARIANT_FALSE);
  grid->put_BorderStyle(bsFlat);
  grid->put_Appearance(apFlat);
  Save("flat");
  grid->put_Enabled(VARIANT_FALSE);
  grid->put_ReadOnly(VARIANT_TRUE);
  grid->put_GridLines(VARIANT_TRUE);
  grid->put_AutoFillArea(VARIANT_TRUE);
  Save("disabled");
}

TEST_F(Table, ColumnsThatShareTheWidthKeepTheirProportions) {
  grid->put_LeftColumnVisible(VARIANT_FALSE);
  // With no left column and no border, the two columns share the full width of the window.
  grid->put_BorderStyle(bsNone);
  const com::Ref<IGridColumn> narrow = AddColumn("A", 50), wide = AddColumn("B", 150);
  grid->put_AutoFillArea(VARIANT_TRUE);
  int32_t window = 0, first = 0, second = 0;
  grid->get_Window(&window);
  const auto resize = [&](int width) {
    ui::MoveWindow(static_cast<ui::HWND>(window), {0, 0, width, 100});
    driver.Idle();
    narrow->get_Width(&first);
    wide->get_Width(&second);
  };
  // At 3 the widths are too small to hold 50 to 150. The proportion has to outlast that: 400 is
  // shared 1 to 3, as 100 and 300.
  resize(3);
  resize(400);
  EXPECT_EQ(first, 100);
  EXPECT_EQ(second, 300);
  // Both columns are now 300 wide, so the new proportion is 1 to 1 and a width of 300 gives 150.
  narrow->put_Width(300);
  resize(300);
  EXPECT_EQ(first, 150);
}

}  // namespace
}  // namespace gridworks::testing

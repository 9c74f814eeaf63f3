// Cells edited as a person does it.
#include <algorithm>

#include "common/controls/grid_columns.h"
#include "gridworks/tests/table.h"
#include "ui/windows/clipboard.h"

namespace gridworks::testing {
namespace {

// Drives the cell editor with simulated keys, clicks and typing, then checks the texts kept by the
// rows, whether an editor is open, the active cell and the order of the calls in the log. The
// Table fixture holds the grid, its client, the rows and the driver that these tests share. A
// row's valid flag makes it take or refuse a value, and log.Take() empties the log, so it is
// called just before the step whose calls matter. Later parts swap the plain text editor for
// numbers, a drop-down list, dialogs and a hosted control.
TEST_F(Table, AnEditIsStoredOrNot) {
  Fill(3);
  struct {
    const char* what;
    std::function<void()> end;
    const char16_t* text;  // afterwards
    // Row and column of the active cell afterwards; -1,-1 means that the grid has lost the focus
    // and has none. A press on the bare dialog ends the edit too, but the cell stays active.
    const char* active;
  } cases[] = {
      {"Return stores and goes on", [&] { Key(ui::VK_RETURN); }, u"new", "1,2"},
      {"Escape doesn't", [&] { Key(ui::VK_ESCAPE); }, u"B2", "1,1"},
      {"Tab doesn't, as it is set", [&] { Key(ui::VK_TAB); }, u"B2", "1,2"},
      {"nor a click elsewhere", [&] { ClickCell(2, 0); }, u"B2", "2,0"},
      {"nor leaving the grid", [&] { driver.Click(dialog_->Item(kBefore)); }, u"B2", "-1,-1"},
      {"nor a press on the dialog",
       [&] {
         driver.Press(dialog_->hwnd(), {300, 8});
         driver.Release();
       },
       u"B2", "1,1"},
  };
  // With automatic storing off, the table above holds as it stands. With it on, the ways out store
  // the text as Return does, Escape excepted, while the cell reached is the same in both rounds.
  for (const VARIANT_BOOL stores : {VARIANT_FALSE, VARIANT_TRUE}) {
    grid->put_AutoStoreCell(stores);
    for (const auto& test : cases) {
      SCOPED_TRACE(test.what);
      rows[1]->texts_[1] = u"B2";
      ClickCell(1, 1);
      driver.Type(u"new");
      EXPECT_TRUE(Edited());
      EXPECT_EQ(rows[1]->texts_[1], u"B2");
      test.end();
      EXPECT_FALSE(Edited());
      EXPECT_EQ(Active(), test.active);
      const bool stored = stores && std::string(test.what) != "Escape doesn't";
      EXPECT_EQ(rows[1]->texts_[1], stored ? u"new" : test.text);
    }
  }
}

TEST_F(Table, ATextIsRefusedAsAWhole) {
  Fill(2);
  int heard = 0;
  grid->AddKeyAccelerator(1, '1', 0);
  client->accelerate = [&](int32_t) { return ++heard > 0; };
  ClickCell(0, 0);
  driver.Type(u"#12");
  EXPECT_FALSE(Edited());
  // The # is refused, and the 1 and 2 behind it fall with it, one beep for each. The accelerator
  // on 1 isn't called either, or half of a refused text would set off a command.
  EXPECT_EQ(driver.Beeps(), 3);
  EXPECT_EQ(heard, 0);
  for (const bool waits : {true, false}) {
    driver.Type(u"#");
    waits ? driver.Advance(1100) : Key(ui::VK_BACK);
    driver.Type(u"2");
    EXPECT_TRUE(Edited()) << waits;
    Key(ui::VK_ESCAPE);
  }
}

TEST_F(Table, ADoubleClickOverABorderLeadsOnFromItsCell) {
  Fill(3);
  // Rows are 17 high, so y 16 is the last line of row 0 and y 18 lies in row 1. The second click
  // decides: the text ends up in row 1, and Return goes on to 1,1.
  driver.QuickClick(Region(crData), {40, 16});
  driver.QuickClick(Region(crData), {40, 18});
  driver.Type(u"new");
  Key(ui::VK_RETURN);
  EXPECT_EQ(rows[1]->texts_[0], u"new");
  EXPECT_EQ(Active(), "1,1");
  // Who is kept in his row edits no other one.
  client->choose = [](int32_t* row, int32_t*) { *row = 1; };
  // The click is aimed at 2,1 but the client sends the focus to row 1. An editor opened now would
  // change a cell the user didn't point at.
  driver.DoubleClick(Region(crData), At(2, 1));
  EXPECT_FALSE(Edited());
}

TEST_F(Table, TheOrderOfAnEdit) {
  Fill(2);
  ClickCell(0, 0);
  log.Take();
  Key(ui::VK_F2);
  Key(ui::VK_END);
  driver.Type(u"x");
  Key(ui::VK_RETURN);
  EXPECT_EQ(rows[0]->texts_[0], u"A1x");
  // The row gets the value while the in-place operation is still open, the client hears the result
  // after it has closed, and the active cell moves last. The final 1 of the after line means
  // stored; a refused or abandoned edit gives 0.
  EXPECT_EQ(log.Take(), (Lines{"before 0 0", "StartInPlaceOp", "UpdateValue", "StopInPlaceOp", "after 0 0 1",
                               "state 0 1", "moving 1 0 1", "cell 0 1"}));
  driver.Type(u"#");
  EXPECT_FALSE(Edited()) << "the row has no use for this character";
  EXPECT_TRUE(log.Take().empty());
  EXPECT_EQ(driver.Beeps(), 1);
  grid->AddKeyAccelerator(1, ui::VK_SPACE, 0);
  grid->put_ReadOnly(VARIANT_TRUE);
  client->accelerate = [&](int32_t) {
    driver.Idle();  // as a dialog does
    return true;
  };
  driver.Type(u" ");
  EXPECT_EQ(driver.Beeps(), 1) << "the client has taken it";
}

TEST_F(Table, ARefusedValueKeepsTheEditorOnlyWhenAskedTo) {
  Fill(2);
  ClickCell(0, 0);
  rows[0]->valid = false;
  driver.DoubleClick(Region(crData), At(0, 0));
  driver.Type(u"bad");
  VARIANT_BOOL success = VARIANT_TRUE;
  // A refusal isn't a failure of the call: it returns S_OK, reports the refusal through success
  // and leaves the editor open.
  EXPECT_EQ(grid->StopEdit(VARIANT_TRUE, VARIANT_TRUE, &success), S_OK);
  EXPECT_FALSE(success);
  EXPECT_TRUE(Edited());
  log.Take();
  // Return doesn't ask for that, so the refused text is dropped: UpdateValue, StopInPlaceOp, then
  // after 0 0 0 as the third line.
  Key(ui::VK_RETURN);
  EXPECT_EQ(log.Take()[2], "after 0 0 0");
  EXPECT_EQ(rows[0]->texts_[0], u"A1");
  EXPECT_EQ(grid->StopEdit(VARIANT_TRUE, VARIANT_TRUE, &success), E_FAIL);
}

// Where forms ask for it. Keys that were meant for the next cell don't become a part of the text.
TEST_F(Table, ARefusedTextWaitsForItsUser) {
  const std::pair<const char*, std::function<void()>> ways[] = {
      {"Return", [&] { Key(ui::VK_RETURN); }},
      {"Tab", [&] { Key(ui::VK_TAB); }},
      {"a click on another cell", [&] { ClickCell(0, 2); }},
      {"a click on another row's header",
       [&] {
         driver.Click(Region(crLeftColumn), {10, 42});
       }},
      {"a press on the dialog",
       [&] {
         driver.Press(dialog_->hwnd(), {300, 8});
         driver.Release();
       }},
      {"another field, and back", [&] {
         driver.Click(dialog_->Item(kBefore));
         driver.Type(u"9");
         ClickCell(2, 2);
       }}};
  Fill(3);
  grid->put_AutoStoreCell(VARIANT_TRUE);
  grid.As<IRefusedCells>()->put_KeepRefusedCells(VARIANT_TRUE);
  // Either key ends the waiting and takes the refused text away as a whole: good is stored alone,
  // where deleting one character would leave a part of bad in it.
  for (const uint32_t back : {ui::VK_BACK, ui::VK_DELETE}) {
    for (const auto& [way, leave] : ways) {
      SCOPED_TRACE(way);
      rows[1]->texts_[1] = u"B2";
      rows[1]->valid = false;
      ClickCell(1, 1);
      driver.Type(u"bad");
      log.Take();
      leave();
      // Down mustn't move the cell, 7 mustn't get into the text and Return mustn't offer the same
      // text again.
      Key(ui::VK_DOWN);
      driver.Type(u"7");
      Key(ui::VK_RETURN);
      EXPECT_TRUE(Edited());
      EXPECT_EQ(Active(), "1,1");
      // The row was asked once, by the first attempt to leave, and the editor hasn't closed in
      // between.
      EXPECT_EQ(std::ranges::count(log.lines, "UpdateValue"), 1);
      EXPECT_EQ(std::ranges::count(log.lines, "StopInPlaceOp"), 0);
      rows[1]->valid = true;
      Save("refused");
      Key(back);
      driver.Type(u"good");
      Key(ui::VK_RETURN);
      EXPECT_FALSE(Edited());
      EXPECT_EQ(rows[1]->texts_[1], u"good");
      EXPECT_EQ(Active(), "1,2");
    }
  }
}

// Where a form stores all that it has when one of its fields is left.
TEST_F(Table, TabLeadsBackIntoARefusedText) {
  struct Field final : ui::Window {
    ui::LRESULT OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) override {
      // The focus is just leaving the field, so the store, and with it a refusal, happens in the
      // middle of the change of focus that Tab has begun.
      if (message == ui::WM_KILLFOCUS) common::StoreOpenCell(grid);
      return Next(message, wParam, lParam);
    }
    com::Ref<IUltraGrid> grid;
  } field;
  field.Create({.base = u"Edit", .style = ui::WS_CHILD | ui::WS_VISIBLE, .parent = dialog_->hwnd()});
  const auto tabTo = [&](int control) {
    ui::SetFocus(field.hwnd());
    field.grid = grid;
    // Tab is still down while the focus moves, as a dialog moves it on the press and not on the
    // release.
    driver.KeyDown(ui::VK_TAB);
    ui::FocusControl(dialog_->Item(control));
    driver.KeyUp(ui::VK_TAB);
    field.grid.Reset();
  };
  Fill(2);
  grid->put_AutoStoreCell(VARIANT_TRUE);
  grid.As<IRefusedCells>()->put_KeepRefusedCells(VARIANT_TRUE);
  rows[0]->valid = false;
  ClickCell(0, 0);
  driver.Type(u"bad");
  tabTo(kAfter);
  const int beeps = driver.Beeps();
  driver.Type(u"7");
  EXPECT_EQ(driver.Beeps(), beeps + 1) << "he is called back, and has meant the other field";
  rows[0]->valid = true;
  tabTo(kGrid);
  driver.Type(u"8");
  Key(ui::VK_RETURN);
  EXPECT_EQ(rows[0]->texts_[0], u"8");
}

TEST_F(Table, ARefusedTextIsMendedOrGivenUp) {
  Fill(2);
  grid->put_AutoStoreCell(VARIANT_TRUE);
  grid.As<IRefusedCells>()->put_KeepRefusedCells(VARIANT_TRUE);
  grid->AddKeyAccelerator(1, ui::VK_DOWN, 0);
  grid->AddKeyAccelerator(2, ui::VK_ESCAPE, 0);
  rows[0]->valid = false;
  ClickCell(0, 0);
  // The second character is the letter O, which F2, End and Backspace take away by itself: 3O
  // becomes 3, then 30. F2 makes the refused text editable in place instead of removing it.
  driver.Type(u"3O");
  Key(ui::VK_RETURN);
  Key(ui::VK_F2);
  Key(ui::VK_END);
  Key(ui::VK_BACK);
  driver.Type(u"0");
  rows[0]->valid = true;
  Key(ui::VK_RETURN);
  EXPECT_EQ(rows[0]->texts_[0], u"30");

  rows[0]->valid = false;
  ClickCell(0, 0);
  driver.Type(u"?");
  Key(ui::VK_RETURN);
  Key('A', {ui::VK_CONTROL});
  driver.Type(u"31");
  rows[0]->valid = true;
  Key(ui::VK_RETURN);
  EXPECT_EQ(rows[0]->texts_[0], u"31");

  rows[0]->valid = false;
  ClickCell(0, 0);
  driver.Type(u"?");
  Key(ui::VK_RETURN);
  ui::SetClipboardText(u"32");
  Key('V', {ui::VK_CONTROL});
  rows[0]->valid = true;
  Key(ui::VK_RETURN);
  EXPECT_EQ(rows[0]->texts_[0], u"32");

  rows[0]->valid = false;
  // No click is needed: Return has stored 32 and gone on to 0,1, so this text goes into column 1.
  driver.Type(u"?");
  Key(ui::VK_RETURN);
  log.Take();
  Key(ui::VK_DOWN);
  EXPECT_TRUE(log.Take().empty()) << "the client's keys wait, too";
  Key(ui::VK_ESCAPE);
  // Escape gives up the text and is then passed on to the client, in this order. From here on Down
  // reaches its accelerator again.
  EXPECT_EQ(log.Take(), (Lines{"StopInPlaceOp", "after 0 1 0", "key 2"}));
  EXPECT_EQ(rows[0]->texts_[1], u"B1");
  Key(ui::VK_DOWN);
  EXPECT_EQ(log.Take()[0], "key 1");

  ClickCell(0, 0);
  driver.Type(u"?");
  Key(ui::VK_RETURN);
  EXPECT_TRUE(Edited());
  grid->put_ReadOnly(VARIANT_TRUE);
  EXPECT_FALSE(Edited());
}

// Somebody looks a value up further down, with the wheel, and types on.
TEST_F(Table, TypingLeadsBackToTheCell) {
  Fill(40);
  grid->put_AutoStoreCell(VARIANT_TRUE);
  grid.As<IRefusedCells>()->put_KeepRefusedCells(VARIANT_TRUE);
  ClickCell(1, 1);
  Key('7');
  const auto typeFurtherDown = [&] {
    // A notch of the wheel is three rows, so five of them ask for 15 and put row 1 above the view.
    driver.Wheel(Region(crData), At(2, 1), -5);
    int32_t row = 0, column = 0;
    grid->GetTopLeftCell(&row, &column);
    EXPECT_GT(row, 1);
    Key('8');
    grid->GetTopLeftCell(&row, &column);
    EXPECT_EQ(row, 1);
  };
  typeFurtherDown();
  rows[1]->valid = false;
  Key(ui::VK_RETURN);
  typeFurtherDown();  // refused: why it beeps is to be seen
  Key(ui::VK_F2);
  rows[1]->valid = true;
  Key(ui::VK_RETURN);
  // The first 8 was taken, the second fell on a refused text and was dropped, or this would be
  // 788.
  EXPECT_EQ(rows[1]->texts_[1], u"78");
}

// Somebody makes room to see what is wrong with it.
TEST_F(Table, ARefusedTextStaysInItsColumn) {
  Fill(1);
  grid->put_AutoStoreCell(VARIANT_TRUE);
  grid.As<IRefusedCells>()->put_KeepRefusedCells(VARIANT_TRUE);
  rows[0]->valid = false;
  ClickCell(0, 1);
  driver.Type(u"bad");
  Key(ui::VK_RETURN);
  // Drags the border between the first two columns from x 80 to x 140. The open editor has to move
  // along with column 1, whose left edge is then at 140.
  driver.Press(Region(crHeader), {80, 8});
  driver.MoveTo(Region(crHeader), {140, 8});
  driver.Release();
  Key(ui::VK_F2);
  EXPECT_EQ(ui::GetRectInParent(ui::GetFocus()).left, 140);
}

// An undo gives up what was entered into an open cell first, in whatever way; an opened cell isn't enough.
TEST_F(Table, AnUndoMeansWhatWasEntered) {
  Fill(2);
  const ui::HWND window = ui::GetParent(Region(crData));
  const std::pair<const char*, std::function<void()>> ways[] = {
      {"typed", [&] { Key('7'); }},
      {"deleted", [&] { Key(ui::VK_DELETE); }},
      {"pasted",
       [&] {
         ui::SetClipboardText(u"12.5");
         Key('V', {ui::VK_CONTROL});
       }},
      {"pasted with the mouse", [&] { ui::SendMessage(ui::GetFocus(), ui::WM_PASTE); }}};
  for (const auto& [way, enter] : ways) {
    SCOPED_TRACE(way);
    ClickCell(0, 0);
    Key(ui::VK_F2);
    EXPECT_FALSE(ui::SendMessage(window, ui::EM_CANUNDO));
    enter();
    EXPECT_TRUE(ui::SendMessage(window, ui::EM_CANUNDO));
    EXPECT_TRUE(ui::SendMessage(window, ui::EM_UNDO));
    EXPECT_FALSE(Edited());
    EXPECT_EQ(rows[0]->texts_[0], u"A1");
  }
  Key(ui::VK_F2);
  Key('7');
  Key('Z', {ui::VK_CONTROL});
  EXPECT_FALSE(ui::SendMessage(window, ui::EM_CANUNDO)) << "taken back already: the stored step is meant";
}

TEST_F(Table, TheRowJudgesWhatIsTyped) {
  Fill(1);
  ClickCell(0, 0);
  Key(ui::VK_F2);
  Key(ui::VK_END);
  rows[0]->allowsChanges = false;
  driver.Type(u"x");
  rows[0]->allowsChanges = true;
  driver.Type(u"y");
  Key(ui::VK_RETURN);
  EXPECT_EQ(rows[0]->texts_[0], u"A1y") << "the refused x is gone, the caret where it was";
}

TEST_F(Table, WhatCantBeEdited) {
  AddColumn("A");
  AddColumn("B", 80, New<IGridCellEdit>(CLSID_GridCellEditBasic));  // static
  AddColumn("C", 80, nullptr);
  for (int i = 0; i < 2; ++i) {
    rows.push_back(com::Make<Row>(std::vector<std::u16string>{u"a", u"b", u"c"}));
    grid->InsertRow(-1, rows.back());
  }
  grid->Refresh();
  grid->put_ReadOnlyRow(1, VARIANT_TRUE);
  EXPECT_EQ(grid->StartEdit(), E_FAIL) << "without the focus";
  ClickCell(0, 0);
  EXPECT_EQ(grid->StartEdit(), S_OK);
  EXPECT_EQ(grid->StartEdit(), E_FAIL);
  // In turn the static column, the column without an editor and the read-only row. The click also
  // closes an edit that is still open.
  for (auto [row, column] : {std::pair{0, 1}, {0, 2}, {1, 0}}) {
    ClickCell(row, column);
    EXPECT_EQ(grid->StartEdit(), E_FAIL) << row << "," << column;
  }
  grid->put_ReadOnly(VARIANT_TRUE);
  ClickCell(0, 0);
  driver.Type(u"x");
  EXPECT_FALSE(Edited());
}

TEST_F(Table, WithoutLinesTheEditorCoversItsCell) {
  Fill(1);
  grid->put_GridLines(VARIANT_FALSE);
  ClickCell(0, 1);
  Key(ui::VK_F2);
  // Column 1 spans x 80 to 160 and row 0 is 17 high; with no lines drawn, nothing is taken off at
  // the right and the bottom.
  EXPECT_EQ(ui::GetRectInParent(ui::GetFocus()), (ui::Rect{80, 0, 160, 17}));
}

TEST_F(Table, NumbersAreCheckedAndWrittenAsTheUserWritesThem) {
  auto whole = New<IGridCellEditInteger>(CLSID_GridCellEditInteger);
  whole->SetRange(com::Variant(int32_t{1}), com::Variant(int32_t{10}));
  auto decimal = New<IGridCellEditDecimal>(CLSID_GridCellEditDecimal);
  decimal->put_Precision(3);
  AddColumn("Count", 80, whole);
  AddColumn("Height", 80, decimal);
  rows.push_back(com::Make<Row>(std::vector<std::u16string>{u"7", u"12.5"}, &log));
  rows.push_back(com::Make<Row>(std::vector<std::u16string>{u"11", u""}, &log));
  grid->InsertRow(-1, rows[0]);
  grid->InsertRow(-1, rows[1]);
  grid->Refresh();
  ClickCell(0, 1);
  Key(ui::VK_F2);
  EXPECT_EQ(ui::GetWindowText(ui::GetFocus()), u"12.500");
  Save("number");
  // Shown with three decimals, but stored without padding and without the thousands separator:
  // 1,234.5 becomes 1234.5.
  driver.Type(u"1,234.5");
  Key(ui::VK_RETURN);
  EXPECT_EQ(rows[0]->texts_[1], u"1234.5");
  ClickCell(0, 0);
  driver.Type(u"seven");
  log.Take();
  Key(ui::VK_RETURN);
  EXPECT_EQ(log.Take()[0], "StopInPlaceOp") << "the row isn't even asked";
  ClickCell(1, 0);
  Key(ui::VK_F2);
  EXPECT_FALSE(Edited()) << "a value beyond the limits";
}

// A table whose first column is a drop-down list. The rows hold codes, counted from 1 in the order
// of the list, and the cells show the entries' texts, so the 2 in each row reads Beta.
class Combo : public Table {
 protected:
  void SetUp() override {
    Table::SetUp();
    list = New<IGridCellEditComboBox>(CLSID_GridCellEditComboBox);
    int32_t code = 0;
    for (const char16_t* text :
         {u"Alpha", u"Beta", u"Gamma", u"Delta", u"Epsilon with a longer name", u"Zeta"})
      list->Add(com::Variant(++code), com::String(text).get());
    list->put_ListHeight(4);
    AddColumn("Kind", 80, list);
    AddColumn("Other");
    for (int i = 0; i < 8; ++i) {
      rows.push_back(com::Make<Row>(std::vector<std::u16string>{u"2", u"x"}, &log));
      rows.back()->valueType = VT_I4;
      grid->InsertRow(-1, rows.back());
    }
    grid->Refresh();
    driver.Idle();
  }
  std::u16string Field() { return ui::GetWindowText(ui::GetFocus()); }
  // Finds the open list among the top-level windows as a visible popup that isn't the dialog; 0
  // means that it is closed.
  ui::HWND List() {
    for (ui::HWND window : ui::ChildWindows(0)) {
      if (ui::IsWindowVisible(window) && (ui::GetStyle(window) & ui::WS_POPUP) && window != dialog_->hwnd())
        return window;
    }
    return 0;
  }
  com::Ref<IGridCellEditComboBox> list;
};

TEST_F(Combo, TypingFindsEntriesOfAFixedList) {
  ClickCell(0, 0);
  driver.Type(u"g");
  EXPECT_EQ(Field(), u"Gamma");
  driver.Type(u"x");
  EXPECT_EQ(Field(), u"Gamma") << "nothing begins with x";
  Key(ui::VK_BACK);
  EXPECT_EQ(Field(), u"Gamma");
  driver.Type(u"g");
  driver.Advance(1100);
  driver.Type(u"a");
  EXPECT_EQ(Field(), u"Alpha") << "another word after a pause";
  // Taken letter by letter, d would find Delta and e then Epsilon. As one word it stays at Delta,
  // and xa likewise doesn't jump to Alpha.
  driver.Type(u"de");
  EXPECT_EQ(Field(), u"Delta") << "a word, not one letter after the other";
  driver.Type(u"xa");
  EXPECT_EQ(Field(), u"Delta") << "nothing begins with xa";
  Key(ui::VK_UP);
  Key(ui::VK_DOWN);
  EXPECT_EQ(Field(), u"Delta");
  Key(ui::VK_RETURN);
  EXPECT_EQ(rows[0]->texts_[0], u"4") << "the code, not its text";
}

TEST_F(Combo, AFreeListCompletesAndTakesAnything) {
  list->put_DomainFixed(VARIANT_FALSE);
  ClickCell(0, 0);
  driver.Type(u"be");
  EXPECT_EQ(Field(), u"Beta");
  // The proposed rest ta gives way to the z, while the entry's capital B stays. Bez is no entry,
  // so the text itself is stored and no code.
  driver.Type(u"z");
  EXPECT_EQ(Field(), u"Bez");
  Key(ui::VK_RETURN);
  EXPECT_EQ(rows[0]->texts_[0], u"Bez");
  ClickCell(1, 0);
  Key(ui::VK_F2);
  EXPECT_EQ(Field(), u"Beta");
  Key(ui::VK_DELETE);
  Key(ui::VK_RETURN);
  EXPECT_EQ(rows[1]->texts_[0], u"") << "what was deleted isn't stored";
}

TEST_F(Combo, TheListOpensAndTakesTheMouse) {
  ClickCell(1, 0);
  Key(ui::VK_F2);
  Key(ui::VK_DOWN, {ui::VK_MENU});
  ASSERT_TRUE(List());
  Save("list");
  Key(ui::VK_DOWN);
  EXPECT_EQ(Field(), u"Beta") << "only a choice changes the field";
  // The first Return belongs to the open list: it takes the marked entry and closes the list, but
  // the edit goes on.
  Key(ui::VK_RETURN);
  EXPECT_FALSE(List());
  EXPECT_TRUE(Edited());
  EXPECT_EQ(Field(), u"Gamma");

  const ui::HWND frame = ui::GetParent(ui::GetFocus());
  const ui::Rect client = ui::GetClientRect(frame);
  driver.Click(frame, {client.right - 5, 5});
  ASSERT_TRUE(List()) << "by its button";
  driver.Click(List(), {20, 22});
  EXPECT_EQ(Field(), u"Beta");
  driver.Click(frame, {client.right - 5, 5});
  driver.Click(frame, {client.right - 5, 5});
  EXPECT_FALSE(List());
  driver.Click(frame, {client.right - 5, 5});
  ClickCell(7, 1);
  EXPECT_FALSE(List());
  EXPECT_EQ(Active(), "7,1") << "a press elsewhere closes the list and does what it was meant for";
  EXPECT_FALSE(Edited());
}

TEST_F(Table, ColoursAndFilesHaveADialog) {
  auto color = New<IGridCellEditBasic>(CLSID_GridCellEditBasic);
  color->put_CtlType(ipSheetboxColor);
  auto file = New<IGridCellEditFileDialog>(CLSID_GridCellEditFileDialog);
  file->put_DialogType(VARIANT_FALSE);
  AddColumn("Colour", 80, color);
  AddColumn("File", 80, file);
  rows.push_back(com::Make<Row>(std::vector<std::u16string>{u"255", u""}, &log));
  grid->InsertRow(-1, rows[0]);
  grid->Refresh();
  auto pressButton = [&] {
    const ui::HWND frame = ui::GetParent(ui::GetFocus());
    driver.Click(frame, {ui::GetClientRect(frame).right - 5, 5});
  };
  ClickCell(0, 0);
  Key(ui::VK_F2);
  Save("dialog");
  // Queued before the press: the dialog runs inside the click, so nothing after pressButton comes
  // before it has closed.
  driver.Next([&] { driver.Click(ui::IDOK); });
  pressButton();
  EXPECT_TRUE(Edited()) << "the dialog's focus doesn't end the edit";
  EXPECT_EQ(ui::GetWindowText(ui::GetFocus()), u"255");
  Key(ui::VK_RETURN);
  EXPECT_EQ(Active(), "0,1");
  Key(ui::VK_F2);
  driver.AnswerFile(u"/tmp/points.txt");
  pressButton();
  Key(ui::VK_RETURN);
  EXPECT_EQ(rows[0]->texts_[1], u"/tmp/points.txt");
}

// A control with a field, as units have them.
class FieldControl final : public ui::HostedControl<FieldControl, IDispatch> {
 public:
  // The member's number is ignored: a put sets the field's text, and whatever else is asked reads
  // it. A put carries its value as the first entry of rgvarg.
  HRESULT Invoke(int32_t, uint16_t flags, DISPPARAMS* arguments, VARIANT* result) override {
    const ui::HWND field = ui::GetDlgItem(hwnd(), 1);
    if (!(flags & DISPATCH_PROPERTYPUT)) return com::Variant(ui::GetWindowText(field)).CopyTo(result);
    ui::SetWindowText(field, com::Variant(*arguments->rgvarg).Text());
    return S_OK;
  }

 private:
  ui::LRESULT OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) override {
    if (message == ui::WM_CREATE) {
      ui::CreateWindow({.base = u"Edit",
                        .style = ui::WS_CHILD | ui::WS_VISIBLE,
                        .rect = {0, 0, 60, 16},
                        .parent = hwnd(),
                        .id = 1});
    }
    // The host gives the focus to the control's own window; passed on to the field, it lets typed
    // characters arrive there.
    if (message == ui::WM_SETFOCUS) ui::SetFocus(ui::GetDlgItem(hwnd(), 1));
    return Next(message, wParam, lParam);
  }
};
constexpr GUID kFieldControl = "{33333333-0000-0000-0000-000000000002}"_guid;
const com::Library kControls = {.libid = "{33333333-0000-0000-0000-000000000001}"_guid,
                                .name = u"Test controls",
                                .classes = {com::Class<FieldControl>(kFieldControl, u"Test.Field.1")}};

TEST_F(Table, AnyControlCanEditACell) {
  com::OfferClasses(kControls);
  auto edit = New<IGridCellEditActiveX>(CLSID_GridCellEditActiveX);
  ASSERT_EQ(edit->put_ControlID(com::String(com::GuidText(kFieldControl)).get()), S_OK);
  AddColumn("Value", 80, edit);
  AddColumn("Other");
  rows.push_back(com::Make<Row>(std::vector<std::u16string>{u"a", u"b"}, &log));
  grid->InsertRow(-1, rows[0]);
  grid->Refresh();
  ClickCell(0, 0);
  driver.Type(u"12");
  EXPECT_TRUE(Edited());
  // The old a is still there behind the 12: the control got the cell's value first, and typing
  // started in front of it.
  EXPECT_EQ(ui::GetWindowText(ui::GetFocus()), u"12a") << "the first character arrives as well";
  Key(ui::VK_RETURN);
  EXPECT_EQ(rows[0]->texts_[0], u"12a");
  EXPECT_EQ(Active(), "0,1");
  ClickCell(0, 0);
  Key(ui::VK_F2);
  driver.Type(u"9");
  // Storing on leaving isn't switched on, so the 9 is lost and 12a stays.
  driver.Click(dialog_->Item(kBefore));
  EXPECT_FALSE(Edited());
  EXPECT_EQ(rows[0]->texts_[0], u"12a");
  EXPECT_EQ(log.Take().back(), "leave");
}

}  // namespace
}  // namespace gridworks::testing

// Where rows are, whether all are there or only those that are seen.
#include "gridworks/rows/grid_layout.h"
#include "gridworks/rows/row_set.h"
#include "gridworks/tests/table.h"

#include <random>

namespace gridworks::testing {
namespace {

using Numbers = std::vector<int32_t>;

// Against a plain list of truth values.
TEST(RowSetTest, FollowsTheRows) {
  // The fixed seed gives the same steps in each run, so a failure can be repeated.
  std::mt19937 random(7);
  for (int round = 0; round < 200; ++round) {
    RowSet set;
    std::vector<bool> plain(12);
    for (int step = 0; step < 30; ++step) {
      const auto at = static_cast<std::ptrdiff_t>(random() % plain.size());
      const auto to = static_cast<std::ptrdiff_t>(random() % plain.size());
      const auto row = static_cast<int32_t>(at), other = static_cast<int32_t>(to);
      // The set takes both ends as members of the range, the iterators stop one past it. With at =
      // 5 and to = 2 both mean the rows 2 to 5, and last points to row 6.
      const auto first = plain.begin() + std::min(at, to), last = plain.begin() + std::max(at, to) + 1;
      switch (random() % 5) {
        case 0:
          // Add tells whether anything changed, that is whether a row of the range was not yet a
          // member. The plain list has to be searched before fill makes them all true. Remove
          // below mirrors this.
          EXPECT_EQ(set.Add(std::min(row, other), std::max(row, other)),
                    std::find(first, last, false) != last);
          std::fill(first, last, true);
          break;
        case 1:
          EXPECT_EQ(set.Remove(std::min(row, other), std::max(row, other)),
                    std::find(first, last, true) != last);
          std::fill(first, last, false);
          break;
        case 2:
          // A new row is not a member, and members from its place onward move up by one: inserting
          // at 2 turns {1, 2} into {1, 3}.
          set.RowInserted(row);
          plain.insert(plain.begin() + at, false);
          break;
        case 3:
          // At least three rows remain, so the remainders above are not taken by zero.
          if (plain.size() < 4) break;
          set.RowRemoved(row);
          plain.erase(plain.begin() + at);
          break;
        default: {
          const bool member = plain[at];
          // The target is the place in the list after the row was taken out. Moving 1 to 3 turns A
          // B C D into A C D B, and membership travels with the row.
          set.RowMoved(row, other);
          plain.erase(plain.begin() + at);
          plain.insert(plain.begin() + to, member);
        }
      }
      Numbers expected;
      for (std::size_t i = 0; i < plain.size(); ++i) {
        if (plain[i]) expected.push_back(static_cast<int32_t>(i));
      }
      ASSERT_EQ(set.Rows(), expected);
      ASSERT_EQ(set.Count(), std::ssize(expected));
    }
  }
}

TEST(GridLayoutTest, FillsTheWidthToTheLastPixel) {
  // The widths add up to 250, so 300 pixels scale them by 1.2. With 301 the exact widths would be
  // 120.4, 120.4 and 60.2; they are cut to whole pixels and the one left over goes to the last
  // column.
  EXPECT_EQ(FitWidths({100, 100, 50}, 300), (Numbers{120, 120, 60}));
  EXPECT_EQ(FitWidths({100, 100, 50}, 301), (Numbers{120, 120, 61}));
  EXPECT_EQ(FitWidths({}, 301), Numbers{});
}

TEST(GridLayoutTest, FindsBordersNearThePointer) {
  Numbers found;
  // With rows of 17 pixels the first border is at 17, and it is found from y = 14 to y = 19, three
  // pixels before it and two after. 0 means that no border is near.
  for (int32_t y = 0; y < 40; ++y) found.push_back(RowBorderAt(y, 17));
  EXPECT_EQ(std::count(found.begin(), found.end(), 1), 6);
  EXPECT_EQ(found[13], 0);
  EXPECT_EQ(found[14], 1);
  EXPECT_EQ(found[19], 1);
  EXPECT_EQ(found[20], 0);
  EXPECT_EQ(found[34], 2);
}

TEST(GridLayoutTest, DropsListsWhereThereIsRoom) {
  const ui::Rect area{0, 0, 800, 600};
  // Below the first cell the list would end at 117 + 80 = 197, which fits. Below the second it
  // would end at 657, past 600, so it goes above the cell, from 560 - 80 = 480.
  EXPECT_EQ(PlaceDropList({10, 100, 90, 117}, 80, area), (ui::Rect{10, 117, 90, 197}));
  EXPECT_EQ(PlaceDropList({10, 560, 90, 577}, 80, area), (ui::Rect{10, 480, 90, 560}));
}

TEST_F(Table, RowsComeAndGo) {
  Fill(6);
  auto texts = [&] {
    std::string all;
    int32_t count = 0;
    grid->get_RowCount(&count);
    for (int32_t i = 0; i < count; ++i) {
      com::Ref<IGridRow> row;
      grid->get_Row(i, row.Out());
      com::String text;
      row->get_Text(0, text.Out());
      all += Narrow(text) + " ";
    }
    return all;
  };
  grid->put_SelectionMode(smMultiRow);
  grid->SelectRow(2, VARIANT_TRUE);
  grid->SelectRow(5, VARIANT_TRUE);
  // This row has one text and no log; for the columns B and C its get_Text answers E_INVALIDARG.
  const auto added = com::Make<Row>(std::vector<std::u16string>{u"new"});
  // The selection belongs to rows, not to places: A3 and A6 go from 2 and 5 to 3 and 6. Removing
  // A3 at 3 then leaves A6 at 5.
  EXPECT_EQ(grid->InsertRow(2, added), S_OK);
  EXPECT_EQ(Selected(), (Numbers{3, 6}));
  EXPECT_EQ(grid->RemoveRow(3, VARIANT_FALSE), S_OK);
  EXPECT_EQ(Selected(), (Numbers{5}));
  EXPECT_EQ(texts(), "A1 A2 new A4 A5 A6 ");
  // The second argument is a distance, so the row goes to 5 - 4 = 1. The move by 1 further down
  // would lead past the last row and is refused.
  EXPECT_EQ(grid->MoveRow(5, -4, VARIANT_TRUE), S_OK);
  EXPECT_EQ(Selected(), (Numbers{1}));
  EXPECT_EQ(texts(), "A1 A6 A2 new A4 A5 ");
  EXPECT_EQ(grid->MoveRow(5, 1, VARIANT_TRUE), E_INVALIDARG);
  int32_t index = 0;
  grid->get_Index(added, &index);
  EXPECT_EQ(index, 3);
  EXPECT_EQ(grid->InsertRow(6, added), S_OK);
  EXPECT_EQ(texts(), "A1 A6 A2 new A4 A5 ") << "there is no place 6 yet";
  // The client's CanRemoveRow can veto a removal; the grid then answers S_FALSE and keeps the row.
  client->canRemove = false;
  EXPECT_EQ(grid->RemoveRow(0, VARIANT_TRUE), S_FALSE);
  client->canRemove = true;
  // Row -1 stands for all rows here, so removing the selected ones empties the grid, and a second
  // call finds nothing to do.
  grid->SelectRow(-1, VARIANT_TRUE);
  EXPECT_EQ(grid->RemoveSelectedRows(), S_OK);
  EXPECT_EQ(texts(), "");
  EXPECT_EQ(grid->RemoveSelectedRows(), S_FALSE);
}

TEST_F(Table, ColumnsKeepTheirNumbers) {
  Fill(2);
  auto hidden = New<IGridColumn>(CLSID_GridColumn);
  grid->AppendColumn(hidden, VARIANT_FALSE);
  int32_t count = -1;
  grid->get_RowCount(&count);
  EXPECT_EQ(count, 0) << "another column empties the table";
  grid->RemoveColumn(0);
  // The test's own references kept the rows alive when the new column emptied the grid, so they
  // can be put in again.
  for (const auto& row : rows) grid->InsertRow(-1, row);
  grid->Refresh();
  com::Ref<IGridColumn> column;
  EXPECT_EQ(grid->get_Column(0, column.Out()), E_INVALIDARG);
  EXPECT_EQ(grid->get_Column(3, column.Out()), S_OK);
  EXPECT_EQ(column, hidden);
  int32_t row = 0, place = 0;
  CtlRegionFlags region = crHeader;
  // Less 35 for what is left of the cells and 17 for the header, the point is (100, 20): place 100
  // / 80 = 1 and row 20 / 17 = 1. Column 0 is gone, so place 1 is column 2.
  EXPECT_EQ(grid->GetCellFromPos(35 + 100, 17 + 20, &region, &row, &place), S_OK);
  EXPECT_EQ(region, crData);
  EXPECT_EQ(row, 1);
  EXPECT_EQ(place, 1) << "places count what is seen";
  EXPECT_EQ(grid->GetCellFromPos(100, 5, &region, &row, &place), E_NOTIMPL);
}

// A grid of 100 rows that asks its client for them as needed. The text of a row is its own index,
// so a test can tell which row it got, and the log tells which ones were requested.
class Virtual : public Table {
 protected:
  void SetUp() override {
    Table::SetUp();
    AddColumn("Number");
    // Appends rows to the container in ascending order, the first one standing for start. They are
    // kept in rows too.
    client->supply = [this](int32_t start, int32_t count, IGridRowContainer* container) {
      for (int32_t i = start; i < start + std::min(count, supplied); ++i) {
        rows.push_back(com::Make<Row>(std::vector<std::u16string>{Wide(std::to_string(i))}));
        container->InsertItem(-1, rows.back());
      }
    };
    // The number of rows can be set only once the virtual mode is on.
    EXPECT_EQ(grid->put_VMRowCount(5), E_FAIL);
    grid->put_VirtualMode(VARIANT_TRUE);
    grid->put_VMRowCount(100);
    grid->Refresh();
    driver.Idle();
  }
  // Turns "request 5 3" into "5 3;" by cutting the first eight characters. It empties the log, so
  // a second call tells only what was requested since.
  std::string Requested() {
    std::string all;
    for (const std::string& line : log.Take()) {
      if (line.starts_with("request")) all += line.substr(8) + ";";
    }
    return all;
  }
  // The most rows given for one request. 1000 exceeds the 100 rows of the grid, so nothing is held
  // back unless a test lowers it.
  int32_t supplied = 1000;
};

TEST_F(Virtual, OnlyWhatIsSeenIsRequested) {
  // The rows that fit, plus one for a row that is cut off at the bottom.
  const int32_t room = ui::GetClientRect(Region(crData)).bottom / 17 + 1;
  const auto number = [](int32_t value) { return std::to_string(value); };
  EXPECT_EQ(Requested(), "0 " + number(room) + ";");
  grid->SetTopLeftCell(5, 0);
  driver.Idle();
  // Rows still at hand are not requested again. If room were 8, the rows 0 to 7 would be there and
  // 5 to 12 be seen, so 8 to 12 are missing: "8 5". Going back to 2 then lacks 2, 3 and 4.
  EXPECT_EQ(Requested(), number(room) + " 5;");
  grid->SetTopLeftCell(2, 0);
  driver.Idle();
  EXPECT_EQ(Requested(), "2 3;");
  grid->SetTopLeftCell(50, 0);
  driver.Idle();
  EXPECT_EQ(Requested(), "50 " + number(room) + ";");
  com::Variant kept;
  grid->get_CachedRowsIndex(&kept);
  EXPECT_EQ(com::ArrayItems<int32_t>(kept, VT_I4)[0], 50);
  int32_t index = 0;
  com::Ref<IGridRow> row;
  // Row 52 is among those seen and comes without a request. Row 7 was dropped by the jump to 50
  // and is fetched alone.
  grid->get_Row(52, row.Out());
  grid->get_Index(row, &index);
  EXPECT_EQ(index, 52);
  EXPECT_EQ(Requested(), "");
  grid->get_Row(7, row.Out());
  EXPECT_EQ(Requested(), "7 1;");
  com::String text;
  row->get_Text(0, text.Out());
  EXPECT_EQ(text, u"7");
}

TEST_F(Virtual, AnEditOutlivesItsPlaceInTheView) {
  ClickCell(1, 0);
  driver.Type(u"x");
  driver.Wheel(Region(crData), At(1, 0), -20);
  // Drops what typing and scrolling have told, so that the state of row 1 must come from the
  // Return key, pressed while the row is out of view.
  log.Take();
  Key(ui::VK_RETURN);
  const Lines told = log.Take();
  EXPECT_TRUE(std::find(told.begin(), told.end(), "state 1 1") != told.end());
  driver.Wheel(Region(crData), At(1, 0), -9);
  driver.Type(u"y");
  EXPECT_TRUE(Edited()) << "of a row that had to be fetched first";
}

TEST_F(Virtual, MissingRowsStayEmpty) {
  supplied = 3;
  grid->SetTopLeftCell(40, 0);
  driver.Idle();
  Save("missing");
  supplied = 0;
  com::Ref<IGridRow> row;
  // Asked for rows from 40 on, the client gave 40, 41 and 42. With supplied at 0 the last of these
  // is still there, while 43 cannot be fetched any more.
  EXPECT_EQ(grid->get_Row(42, row.Out()), S_OK);
  EXPECT_EQ(grid->get_Row(43, row.Out()), E_FAIL) << "not a row that was there before";
  // The client supplies the rows in this mode, so inserting one is refused; removing one is
  // possible and lowers the count from 100 to 99.
  EXPECT_EQ(grid->InsertRow(-1, rows[0]), E_FAIL);
  supplied = 1000;
  EXPECT_EQ(grid->RemoveRow(99, VARIANT_TRUE), S_OK);
  int32_t count = 0;
  grid->get_RowCount(&count);
  EXPECT_EQ(count, 99);
}

}  // namespace
}  // namespace gridworks::testing

// Rows and clients that do the worst at any time: end what is going on, the rows, the grid or the dialog, or
// make the user answer a question first.
#include "gridworks/tests/table.h"

namespace gridworks::testing {
namespace {

using Deed = std::function<void()>;

// The parameter is the index of a deed. The test runs that deed from inside the calls that the
// grid makes to its rows and client, while UseEverything keeps the grid busy.
class Rude : public Table, public ::testing::WithParamInterface<int> {
 protected:
  // All that the mouse and the keyboard can do to a table, whatever is left of it.
  void UseEverything() {
    // The window of the dialog is checked first: the deed that lets go of the grid also destroys
    // the dialog, so Region is not called on an empty reference.
    auto alive = [&] { return dialog_->hwnd() && ui::IsWindow(Region(crData)); };
    const std::function<void()> steps[] = {
        [&] { ClickCell(1, 1); },
        [&] { Key(ui::VK_F2); },
        [&] { driver.Type(u"ab"); },
        [&] { Key(ui::VK_RETURN); },
        [&] { driver.Type(u"c"); },
        [&] { Key(ui::VK_TAB); },
        [&] { driver.Type(u"d"); },
        [&] {
          driver.Click(Region(crLeftColumn), {15, 26});
        },
        [&] { ClickCell(2, 1); },
        [&] {
          driver.Click(Region(crLeftColumn), {15, 26});
        },
        [&] { grid->RemoveSelectedRows(); },
        [&] { driver.DoubleClick(Region(crData), At(0, 0)); },
        [&] { driver.Click(dialog_->Item(kBefore)); },
        [&] { ClickCell(0, 0); },
        [&] { grid->RemoveRow(0, VARIANT_TRUE); },
        [&] { driver.MoveTo(Region(crData), At(0, 2)); },
        [&] { driver.Wheel(Region(crData), At(0, 2), -1); },
    };
    // Any step may have ended the dialog, so this is asked again before the next one uses the
    // grid.
    for (const auto& step : steps) {
      if (!alive()) return;
      step();
      driver.Idle();
    }
  }
};

TEST_P(Rude, NothingCrashes) {
  const std::pair<const char*, Deed> deeds[] = {
      {"empties the grid", [&] { grid->Clear(); }},
      {"removes the first row", [&] { grid->RemoveRow(0, VARIANT_TRUE); }},
      {"removes the columns", [&] { grid->RemoveAllColumns(); }},
      {"ends the edit",
       [&] {
         VARIANT_BOOL success;
         grid->StopEdit(VARIANT_TRUE, VARIANT_FALSE, &success);
       }},
      {"starts an edit", [&] { grid->StartEdit(); }},
      {"moves the active cell", [&] { grid->SetActiveCell(2, 2, VARIANT_TRUE); }},
      {"asks the user",
       [&] {
         // The answer has to be arranged first, since MessageBox does not return until it is
         // given.
         driver.Answer(ui::IDOK);
         ui::MessageBox(dialog_->hwnd(), u"Really?", u"Row");
       }},
      {"ends the dialog", [&] { dialog_->Destroy(); }},
      {"ends the dialog and lets go of the grid",
       [&] {
         dialog_->Destroy();
         grid.Reset();
       }},
  };
  const auto& [name, deed] = deeds[GetParam()];
  SCOPED_TRACE(name);
  // Beginnings of the events that rows and client report; "before" fits "before 1 1", and
  // "selected" does not fit "deselected".
  const char* moments[] = {"Text",  "StartInPlaceOp", "UpdateValue", "StopInPlaceOp", "before",
                           "after", "moving",         "cell",        "selected",      "deselected",
                           "enter", "leave",          "may remove",  "removed",       "state"};
  for (const char* moment : moments) {
    SCOPED_TRACE(moment);
    if (!dialog_) SetUp();
    Fill(6);
    bool busy = false;
    int times = 0;
    auto act = [&](std::string_view event) {
      // A deed causes events of its own, and busy keeps these from starting it again. The deed
      // runs at most three times per moment, but times counts on, so the check below proves that
      // the moment occurred.
      if (busy || !event.starts_with(moment) || ++times > 3 || !grid) return;
      busy = true;
      // Holds the client during the deed, as one of its methods may still be running.
      const com::Ref<Client> keep = client;
      deed();
      busy = false;
    };
    client->during = act;
    for (const auto& row : rows) row->during = act;
    UseEverything();
    EXPECT_GT(times, 0);
    // The callbacks refer to variables of this round and must be gone before it ends.
    client->during = nullptr;
    for (const auto& row : rows) row->during = nullptr;
    TearDown();
  }
  SetUp();
}
// The upper end is excluded: 0 to 8 are the nine deeds, and the range has to grow with the list.
INSTANTIATE_TEST_SUITE_P(Deeds, Rude, ::testing::Range(0, 9));

TEST_F(Table, RowsMayOutliveTheGrid) {
  Fill(2);
  // Another reference to the grid, so the object outlives its window and answers E_FAIL instead of
  // a count.
  const com::Ref<IUltraGrid> known = rows[0]->grid;
  int32_t count = 0;
  EXPECT_EQ(known->get_RowCount(&count), S_OK);
  EXPECT_EQ(count, 2);
  rows[0]->during = nullptr;
  grid.As<IEventCallback>()->Disconnect();
  grid.Reset();
  dialog_->Destroy();
  EXPECT_EQ(known->get_RowCount(&count), E_FAIL);
  EXPECT_FALSE(rows[0]->grid) << "it was told to shut down";
}

}  // namespace
}  // namespace gridworks::testing

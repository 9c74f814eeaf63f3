// The grid control: what scrolling, jumping to the end and selecting cost with a million rows as a multiple
// of a hundred, how much memory those rows take, and how long a full repaint lasts.
#include <malloc.h>

#include <algorithm>
#include <chrono>
#include <cstdio>

#include "com/module.h"
#include "common/controls/grid_rows.h"
#include "gridworks/testing/grid_client.h"
#include "ui/dialogs/hosted_control.h"
#include "ui/windows/driver.h"

namespace {

// A row holds only its number and makes the text of a cell when it is asked for it.
class NumberRow final : public common::GridRow<NumberRow> {
 public:
  HRESULT FinalConstruct(int32_t row) {
    row_ = row;
    return S_OK;
  }
  HRESULT get_Text(int32_t column, BSTR* text) override {
    // The remainder keeps the texts equally long however many rows there are: row 999,999 shows
    // "Point 99.3" in column 3, just as row 99 does. Otherwise longer texts would add to the cost
    // of a million rows.
    const std::string plain = "Point " + std::to_string(row_ % 100) + "." + std::to_string(column);
    return com::CopyText(std::u16string(plain.begin(), plain.end()), text);
  }

 private:
  int32_t row_ = 0;
};

class Source final : public gridworks::testing::GridClient<Source> {
 public:
  HRESULT RequestRows(int32_t start, int32_t count, IGridRowContainer* rows) override {
    // Rows are made just for the range the grid asks for, so a million rows needn't exist at once.
    // They are appended in ascending order.
    for (int32_t i = 0; i < count; ++i) rows->InsertItem(-1, com::Make<NumberRow>(start + i));
    return S_OK;
  }
};

template <class Work>
double BestMilliseconds(int times, Work work) {
  double best = 1e12;
  for (int i = 0; i < times; ++i) {
    const auto start = std::chrono::steady_clock::now();
    work();
    const std::chrono::duration<double, std::milli> spent = std::chrono::steady_clock::now() - start;
    best = std::min(best, spent.count());
  }
  return best;
}

}  // namespace

int main() {
  // The classes must be on offer before the grid, its columns and the text format are created by
  // class id.
  com::OfferClasses(com::thisLibrary);
  ui::Driver driver;
  ui::Window frame;
  frame.Create({.style = ui::WS_POPUP | ui::WS_VISIBLE | ui::WS_CLIPCHILDREN, .rect = {0, 0, 1600, 1000}});
  ui::ControlHost host;
  host.Create({.style = ui::WS_CHILD | ui::WS_VISIBLE, .rect = {0, 0, 1600, 1000}, .parent = frame.hwnd()});
  if (FAILED(host.Load(com::GuidText(CLSID_UltraGrid)))) return 1;
  const com::Ref<IUltraGrid> grid = com::Query<IUltraGrid>(host.control());
  // The source is connected before there are rows, since the grid gets their contents from it.
  grid.As<IEventCallback>()->Connect(com::Make<Source>());
  com::Ref<ITextFormat> right;
  com::CreateObject(CLSID_TextFormat, &right);
  right->put_HJustification(hjRight);
  for (int i = 0; i < 16; ++i) {
    com::Ref<IGridColumn> column;
    com::CreateObject(CLSID_GridColumn, &column);
    // Every second column is aligned to the right, and all of these share one format object.
    if (i % 2) column->putref_CellTextFormat(right);
    column->put_HeaderText(com::String(u"Column").get());
    grid->AppendColumn(column, VARIANT_TRUE);
  }
  grid->put_SelectionMode(smMultiRow);
  // Virtual mode is on before the number of rows is set, so the grid asks the source for rows
  // instead of being filled with them.
  grid->put_VirtualMode(VARIANT_TRUE);
  ui::SetFocus(host.hwnd());

  // Index 0 belongs to 100 rows and index 1 to a million, so the ratios below divide the second by
  // the first.
  double scroll[2], jump[2], select[2], memory[2];
  for (int round = 0; round < 2; ++round) {
    const int32_t count = round == 0 ? 100 : 1'000'000;
    const auto before = mallinfo2().uordblks;
    grid->put_VMRowCount(count);
    grid->Refresh();
    // Drawing that is still pending from the new number of rows is done here, so that it doesn't
    // fall into the first measurement.
    driver.Idle();
    int32_t top = 0;
    scroll[round] = BestMilliseconds(60, [&] {
      // The top row changes between 20 and 0, as setting the same one again would leave nothing to
      // scroll. Idle is part of the measured time, so the drawing counts.
      grid->SetTopLeftCell(top = top == 0 ? 20 : 0, 0);
      driver.Idle();
    });
    bool end = false;
    jump[round] = BestMilliseconds(60, [&] {
      end = !end;
      // The active cell goes to the last row and back to the first in turn, so each call crosses
      // the whole table.
      grid->SetActiveCell(end ? count - 1 : 0, 0, VARIANT_TRUE);
      driver.Idle();
    });
    select[round] = BestMilliseconds(60, [&] {
      // Row -1 stands for all rows. Selecting and unselecting them together leaves each repetition
      // the same state to start from.
      grid->SelectRow(-1, VARIANT_TRUE);
      grid->SelectRow(-1, VARIANT_FALSE);
      driver.Idle();
    });
    // All rows are selected when the memory is read, so a selection that kept an entry for each
    // row would show up in the figure.
    grid->SelectRow(-1, VARIANT_TRUE);
    // Both values become double before the subtraction, because the unsigned difference would wrap
    // around if less memory were in use than before.
    memory[round] = static_cast<double>(mallinfo2().uordblks) - static_cast<double>(before);
  }
  std::printf(
      "1,000,000 rows as a multiple of 100: scrolling %.2f, jumping to the end %.2f, selecting %.2f\n",
      scroll[1] / scroll[0], jump[1] / jump[0], select[1] / select[0]);
  std::printf("memory that the rows added: %.0f KB for 100, %.0f KB for 1,000,000\n", memory[0] / 1024,
              memory[1] / 1024);
  // The grid still has its million rows here, so this is the repaint of the large table.
  const double paint = BestMilliseconds(40, [&] {
    grid->Refresh();
    driver.Idle();
  });
  std::printf("full repaint of 1600 x 1000: %.1f ms\n", paint);
  grid.As<IEventCallback>()->Disconnect();
  return 0;
}

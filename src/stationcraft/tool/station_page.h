#pragma once

#include <algorithm>

#include "common/raised.h"
#include "common/tool_forms/result_table.h"
#include "common/tool_forms/tool_page.h"
#include "stationcraft/tool/station_session.h"

namespace stationcraft {

// A page of a total-station tool. Those with results read at once when they are in sight.
class StationPage : public common::ToolPage {
 public:
  StationPage(StationSession* session, int id, std::vector<Field> fields, uint32_t readsOn)
      : ToolPage(id, std::move(fields), os::Text(IDS_HELP_FILE), readsOn, kResults | kActiveSetup | kUnits),
        session_(session) {}

  virtual void ResetContext() { SetContext(0); }  // for a new computation
  virtual void ShowInUnits() {}          // for pages that don't read again when the user's units change
  bool waits() const { return waits_; }  // something has been typed
  // A station without a setup isn't the computation's yet: reading the page again would lose it.
  virtual bool HasUnfinished() const { return false; }

 protected:
  bool HasComputation() const override { return session_->parts != nullptr; }
  bool IsReadOnly() const override { return session_->readOnly; }
  void Typed(uint32_t what) {
    waits_ = true;
    session_->owner->Changed(what, true);
  }
  // In a field, before it is stored.
  void Typing(uint32_t what) {
    SetTyping(true);
    Typed(what);
  }
  void TakenBack() override {
    waits_ = false;
    session_->owner->CheckState();
  }
  // What was typed may be what had been there before.
  void Committed() override {
    if (waits_) TakenBack();
  }

  StationSession* session_;

 private:
  bool waits_ = false;
};

// Stretches a control to the right and to the bottom of its form.
void FillRest(ui::HWND form, int control);

// Where the user was in a grid, for when its rows are read again. Who was at the row for what comes next, or
// at one that an undo has taken away, goes on at a new one: what is typed then must not change another row.
// Who takes back what waits in a row goes on in its first cell that has changed.
class GridPlace {
 public:
  void Keep(IUltraGrid* grid, std::ptrdiff_t newRow, bool waits);  // -1: there is none
  bool wasNew() const { return wasNew_; }                          // the row that the user was in
  bool NeedsNewRow(std::ptrdiff_t rows) const { return wasNew_ || row_ >= rows; }
  void Restore(IUltraGrid* grid, std::ptrdiff_t rows) const;  // `rows`: how many it has now

 private:
  int32_t top_ = 0, left_ = 0, row_ = -1, column_ = -1;
  bool wasNew_ = false;
  std::vector<std::u16string> typed_;  // the texts of his row, if it waited
};

// What grids of such rows take over.
inline constexpr int32_t kRowKeys[] = {ui::VK_RETURN, ui::VK_DOWN,     ui::VK_SPACE,
                                       ui::VK_ADD,    ui::VK_SUBTRACT, ui::VK_ESCAPE};
inline bool IsRowKey(int32_t key) { return std::ranges::find(kRowKeys, key) != std::end(kRowKeys); }

using common::GoToRowAt;
using common::Raised;
using common::ResultRow;
using common::ResultTable;
using common::SelectedRowsOf;
using common::TextFrom;

}  // namespace stationcraft

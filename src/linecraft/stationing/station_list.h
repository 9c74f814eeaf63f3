#pragma once

#include <algorithm>

#include "com/events.h"
#include "common/controls/grid_columns.h"
#include "linecraft/stationing/station_row.h"
#include "ui/types.h"

namespace linecraft {

// The grid of a stationing's segments. Tab and Return lead from value to offset to the station's point, and
// in a list of variable distances on to the next segment.
class StationList {
 public:
  struct Events {
    std::function<void()> entered, left;
    std::function<bool(int stepText)> save;  // false: as with Stationing::Save
  };
  StationList(ToolSession* session, Stationing* stationing, Events events);

  void Attach(IUltraGrid* grid);
  void Read();  // columns and rows
  void Clear();
  void Refresh() {
    if (grid_) grid_->Refresh();
  }
  bool IsOpen() const { return common::HasOpenCell(grid_); }  // a cell
  bool IsChanged() const { return list_.changed != 0; }       // it is stored when its cell is left
  bool LacksValue() const {
    return std::ranges::any_of(rows_, [](const auto& row) { return row->LacksValue(); });
  }
  bool HasInserted() const;  // by the menu, between others, without a value yet
  void TakeOutInserted() { AddEmpty(list_.stationing->segments.size()); }
  void ApplyReadOnly();
  bool Store();  // what was typed; false: it needs the user
  bool ShowMenu(ui::HWND owner, ui::Point screen);

 private:
  using Station = std::pair<double, int32_t>;  // its value and its measurement, or its point

  void OnEvent(int32_t event, const com::Arguments& arguments);
  bool OnKey();
  void OnNumber();
  bool GoTo(int32_t row, StationRow::Column column);
  void Remember();
  std::vector<Station> Stations() const;
  void LeaveEmpty();
  void GoBack();
  Stationing::Segment AddEmpty(std::size_t at);
  void Remove(std::size_t at);
  void SetColumns();

  com::Ref<IUltraGrid> grid_;
  com::Listener listener_;
  Events events_;
  StationRow::List list_;
  std::vector<com::Ref<StationRow>> rows_;
  std::weak_ptr<StationSegment> inserted_;
  // Where the user was before it was filled again. What is typed next must not change another station.
  struct Place {
    int32_t computation = -1, row = -1, column = -1;
    bool atEmpty = false;
    std::vector<Station> stations = {};
  } place_;
  bool busy_ = false;  // it stores, or is filled: its events tell nothing new
};

}  // namespace linecraft

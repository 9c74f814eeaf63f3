#pragma once

#include "com/events.h"
#include "common/controls/grid_columns.h"
#include "common/later.h"
#include "linecraft/traverse/leg_row.h"

namespace linecraft {

// The grid in which a traverse is typed, leg by leg. Return leads from value to value, and at the end of the
// last leg to a new one like it.
class LegList {
 public:
  struct Events {
    std::function<void()> entered, left, stored;
  };
  LegList(TraverseSession* session, Events events) : session_(session), events_(std::move(events)) {}
  ~LegList() { listener_.Disconnect(); }

  void Attach(IUltraGrid* grid);
  void Read();  // the active cell stays
  void Clear();
  void ApplyReadOnly();
  void NameColumns();  // by the angle format
  bool Store();        // all that was typed; false: it needs the user
  bool HasTypedRow() const;
  bool IsOpen() const { return common::HasOpenCell(grid_); }  // a cell
  void Begin();                                               // a traverse without legs gets its first

  bool ShowMenu(ui::HWND owner, ui::Point screen);

  bool TakesPoint() const;
  void TakePoint(ISurveyObject* point);

 private:
  void OnEvent(int32_t event, const com::Arguments& arguments);
  bool GoOn(bool byTab);
  void OnDigit();
  void Append(ICOGOTraverseMeasurement* leg);
  bool AppendNew();
  void Remove(int32_t row);
  bool IsLocked() const;
  bool StoreRow(int32_t row);
  void TakeBackRefused() const;
  std::multiset<int32_t> Drawn() const;  // corners of the feature that is being drawn
  int32_t CornerBehind(int32_t row) const;
  void PutArcTo(int32_t corner) const;
  int32_t LastRow() const { return static_cast<int32_t>(rows_.size()) - 1; }
  bool IsRow(int32_t row) const { return row >= 0 && row < std::ssize(rows_); }
  LegRow& row(int32_t index) const { return *rows_[index]; }

  TraverseSession* session_;
  Events events_;
  com::Ref<IUltraGrid> grid_;
  com::Listener listener_;
  std::vector<com::Ref<LegRow>> rows_;
  // What the next leg is like, and where the cursor was when the rows were last read.
  LegKinds template_;
  voskSurveyCOGOTraverseMeasType templateType_ = voskSurveyCOGOTraverseMeasTypeTraverse;
  int32_t shown_ = -1, activeRow_ = -1, activeColumn_ = -1;
  bool atNew_ = false, storing_ = false;
};

}  // namespace linecraft

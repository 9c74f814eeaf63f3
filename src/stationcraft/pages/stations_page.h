/*
 * Lists stations as rows of a grid, with the details of a setup on the same page. The page is the
 * owner of both the rows and the details: through the two private Owner interfaces they ask it
 * whether a point may be used, which objects are selected and whether editing is barred, and
 * report what was renamed, moved, changed or stored. Events of the grid and of the details come in
 * through two separate listeners. Whether something was typed is kept once for the whole page.
 */
#pragma once

#include "com/events.h"
#include "stationcraft/pages/setup_details.h"
#include "stationcraft/pages/station_rows.h"
#include "stationcraft/tool/station_list.h"

namespace stationcraft {

// The stations of a traverse or an adjustment in their order.
class StationsPage final : public StationPage, private SetupDetails::Owner, private StationRow::Owner {
 public:
  explicit StationsPage(StationSession* session);
  ~StationsPage() override;

  void Enter() override;
  void ApplyReadOnly() override;
  void ShowInUnits() override { details_->Show(); }  // a row may still wait for its setup
  ui::Size LeastSize() const override { return {420, 290}; }
  bool TakesPoint() const override;
  void TakePoint(ISurveyObject* point) override;
  bool ShowMenu(ui::Point screen) override;
  bool HasUnfinished() const override;

 private:
  enum Field { kStationsField, kDetailsField };

  void Read() override;
  void Clear() override;
  bool Store() override;
  // One flag serves all rows, so it doesn't tell which of them was typed in.
  bool HasTypedRow() const override { return changed_; }
  bool OnInitDialog() override;
  void OnCommand(int id, int code) override;
  ui::LRESULT OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) override;
  void LayOut();
  void OnGridEvent(int32_t event, const com::Arguments& arguments);
  bool StaysInDetails();
  bool OnKey(int32_t key);

  StationRow* ActiveRow() const;  // null: none
  void AppendRow(ISurveyObject* point, ISurveyObject* setup, bool known);
  void AddNewRow();
  void Move(int by);
  std::vector<StationEntry> Entries() const;
  bool StoreStations(int how = IDS_MODIFY);
  void Remove(const std::vector<int32_t>& rows);

  // SetupDetails::Owner
  com::Ref<ISurveyObject> SelectedPoint() override;
  com::Ref<ISurveyObject> SelectedSetup() override;
  // Judged like a new point in the active row, which is passed as the one that asks. Without an
  // active row `by` is null, so MayUse has to take null.
  bool MayMoveSetup(ISurveyObject* point) override { return MayUse(point, ActiveRow()); }
  void SetupRenamed() override;
  void SetupMoved() override;

  // StationRow::Owner
  bool MayUse(ISurveyObject* point, StationRow* by) override;
  bool IsUsed(ISurveyObject* setup, const StationRow* besides) const override;
  bool IsFirst(const StationRow* row) const override;
  bool IsLast(const StationRow* row) const override;
  // Read from the session on each call, so a change there counts at once.
  bool IsReadOnly() const override { return session_->readOnly; }
  void RowChanged() override;
  HRESULT PutStations(ISurveyEditorSketch* sketch) override;
  void StationsStored() override;

  com::Ref<IUltraGrid> grid_;
  com::Listener gridEvents_, detailEvents_;
  common::EscapeWatch escape_;
  com::Ref<SetupDetails> details_;
  // A row's index here is its place in the grid; whatever adds, moves or removes a row has to do
  // it in both.
  std::vector<com::Ref<StationRow>> rows_;  // as in the grid
  ui::HIMAGELIST pictures_ = 0;
  ui::HBITMAP up_ = 0, down_ = 0;
  GridPlace place_;    // where the user was
  int32_t left_ = -1;  // in this computation
  bool changed_ = false;
};

}  // namespace stationcraft

#pragma once

#include <optional>

#include "com/events.h"
#include "stationcraft/pages/sight_rows.h"
#include "stationcraft/tool/station_page.h"
#include "ui/drawing/gdi.h"

namespace stationcraft {

// What was measured from one setup, a row for each sight; below it the results.
class MeasurementPage final : public StationPage {
 public:
  // `results` may be null.
  MeasurementPage(StationSession* session, common::TabbedTool* results);
  ~MeasurementPage() override;

  void Detach() override;
  void ApplyReadOnly() override;
  bool TakesPoint() const override;
  void TakePoint(ISurveyObject* point) override;
  ui::HWND OpenIn(ui::HWND parent) override;
  ui::Size LeastSize() const override { return {460, 290}; }
  void Enter() override;
  bool Leave() override;
  bool PressAccessKey(char16_t key) override;
  bool ShowMenu(ui::Point screen) override;

  // For other programs.
  const com::Ref<ISurveyObject>& setup() const { return table_.setup; }
  com::Ref<SightRow> SelectedRow() const;  // null: not just one
  HRESULT Assign(IPolarMeasurement* measurement);
  HRESULT Select(ISurveyObject* sight);  // null: the new one

 private:
  enum Field { kGridField, kSetupField, kMethodField };
  struct Place {
    int32_t computation = -1, setup = -1;
    bool typed = false;  // which is taken back
    GridPlace inGrid = {};
  };
  struct Added {
    com::Ref<IHostOperation> after;
    GridPlace from = {};
  };

  void Read() override;
  void Clear() override;
  bool Store() override;
  bool HasTypedRow() const override;
  bool OnInitDialog() override;
  void OnCommand(int id, int code) override;
  ui::LRESULT OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) override;
  void LayOut();
  void OnGridEvent(int32_t event, const com::Arguments& arguments);
  bool OnKey(int32_t key);

  void ShowSetup(int index);  // with its sights
  void ReadRows();
  void ReadRowsInPlace();  // some have gone, or came
  void AddColumns();
  void AppendRow(ISurveyObject* sight, ISurveyObject* target, bool active);
  void AddNewRow();
  bool HasNewRow() const { return !rows_.empty() && !rows_.back()->sight(); }
  void RemoveNewRow();
  bool HasAddedRow() const;  // by the menu, and nothing was stored or undone since
  bool StoreRow(int32_t row);

  void ToggleActive(const std::vector<int32_t>& rows);
  void Remove(const std::vector<int32_t>& rows, bool deletes);
  void AddAll();

  void ListMethods();
  bool StoreMethod();

  common::TabbedTool* results_;
  com::Ref<IUltraGrid> grid_;
  com::Listener gridEvents_;
  common::EscapeWatch escape_;
  SightTable table_;
  std::vector<com::Ref<ISurveyObject>> setups_;
  std::vector<com::Ref<SightRow>> rows_;  // as in the grid
  Place place_;                           // where the user was
  std::optional<Added> added_;
  int32_t shown_ = -1;  // the computation that the place belongs to
  ui::HIMAGELIST pictures_ = 0;
  int method_ = -1;  // as listed
};

}  // namespace stationcraft

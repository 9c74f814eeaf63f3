#pragma once

#include "common/tool_forms/field_cell.h"
#include "common/tool_forms/result_table.h"
#include "reports/values.h"
#include "stationcraft/tool/station_page.h"

namespace stationcraft {

// A figure of a result; empty without one.
template <class I>
com::Variant Get(I* object, HRESULT (I::*get)(VARIANT*)) {
  com::Variant value;
  if (object) (object->*get)(value.Out());
  return value;
}

// A page with a table of what has been computed.
class ResultPage : public StationPage {
 public:
  // The focus goes to the table, or to `first` above it.
  ResultPage(StationSession* session, int dialog, int table, uint32_t readsOn, int first = 0);

  bool ShowMenu(ui::Point screen) override;

 protected:
  bool OnInitDialog() override;
  void Clear() override { table_.Clear(); }
  ui::LRESULT OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) override;

  // Anew before each reading, as units may have changed.
  reports::Values StartValues() const;
  std::vector<com::Ref<ISurveyObject>> SelectedPoints() const;

  ResultTable table_;
  int tableId_;
};

// How well the known points fit, and the directions that each sight alone would give.
class ResidualPage final : public ResultPage {
 public:
  // `ofStation`: of the active station of a traverse, as a tacheometry.
  ResidualPage(StationSession* session, bool ofStation)
      : ResultPage(session, IDD_RESIDUALS, IDC_RESIDUALS,
                   kEverything | kResults | kSetup | kActiveSetup | kSettings | kUnits),
        ofStation_(ofStation) {}
  ui::Size LeastSize() const override { return {300, 90}; }

 private:
  void Read() override;
  void ReadSights(ICompositeMeasurement* setup);
  void ReadTraverse();
  bool ofStation_;
};

// The points that a computation has placed.
class PointPage final : public ResultPage {
 public:
  explicit PointPage(StationSession* session)
      : ResultPage(session, IDD_POINTS, IDC_POINTS, kEverything | kResults | kSetup | kSettings | kUnits) {}
  ui::Size LeastSize() const override { return {460, 200}; }
  bool ShowMenu(ui::Point screen) override;

 private:
  bool OnInitDialog() override;
  void OnCommand(int id, int code) override;
  void Read() override;
  void ReadPoints();
  void AddPoint(ISurveyObject* point, ISurveyCoordinate* coordinate,
                const std::vector<common::FieldCell>& fields, reports::Values* values);
  void ReadMeasurements();
  void MakeCurrent();
};

}  // namespace stationcraft

#pragma once

#include <array>

#include "common/tool_forms/point_field.h"
#include "linecraft/traverse/leg_list.h"
#include "linecraft/traverse/sight.h"

namespace linecraft {

// Where a traverse starts and ends, with the sights that its angles count from, its legs, and how well they
// close as they were measured.
class ParametersPage final : public TraversePage {
 public:
  explicit ParametersPage(TraverseSession* session);
  ~ParametersPage() override;

  void ApplyReadOnly() override;
  bool TakesPoint() const override;
  void TakePoint(ISurveyObject* point) override;
  bool ShowMenu(ui::Point screen) override {
    return ui::GetWindowRect(Item(IDC_TRAVERSE_LEGS)).Contains(screen) && legs_.ShowMenu(hwnd(), screen);
  }
  ui::Size LeastSize() const override { return {444, 315}; }
  bool HoldsRefused() const { return KeepsTyped() || legs_.IsOpen(); }
  void ShowClosure();

 private:
  enum Field { kStart, kEnd, kBackPoint, kBackDirection, kForePoint, kForeDirection, kLegList };
  static constexpr int kPoints[] = {kStart, kEnd, kBackPoint, kForePoint},
                       kDirections[] = {kBackDirection, kForeDirection};

  void Read() override;
  void Clear() override;
  bool Store() override;
  bool KeepsTyped() const override;  // beside the legs
  bool HasTypedRow() const override { return legs_.HasTypedRow(); }
  bool UndoTypedRow() override { return !legs_.Store(); }  // its leg has been changed in memory
  bool OnInitDialog() override;
  void OnCommand(int id, int code) override;
  ui::LRESULT OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) override;
  void LayOut();

  common::PointBox& point(int field) { return points_[field]; }
  common::UnitBox& direction(int field) { return directions_[field]; }
  const Sight& sight(int field) const { return field < kForePoint ? back_ : fore_; }
  Sight& sight(int field) { return field < kForePoint ? back_ : fore_; }
  com::Ref<ISurveyPoint> StoredPoint(int field) const;
  void Fill();  // points and directions
  void Left();  // a field, or the legs
  bool StorePoint(int field);
  bool StoreDirection(int field);
  bool PutPoint(int field, ISurveyObject* point);
  void Changed();

  Sight back_, fore_;
  std::array<common::PointBox, kLegList> points_;  // by field
  std::array<common::UnitBox, kLegList> directions_;
  std::array<common::UnitBox, 5> closure_;
  LegList legs_;
  std::vector<std::pair<ui::HWND, ui::Rect>> below_;  // what stands under the legs, as designed
  ui::Rect legsPlace_;
  ui::Size designed_;
};

}  // namespace linecraft

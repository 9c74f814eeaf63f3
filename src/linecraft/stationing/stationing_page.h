#pragma once

#include <array>

#include "common/tool_forms/point_field.h"
#include "common/tool_forms/tool_page.h"
#include "linecraft/stationing/station_list.h"
#include "linecraft/tools/tool_content.h"

namespace linecraft {

// Where the stations of a stationing lie: between two points or along features, evenly, at fixed distances or
// one by one.
class StationingPage final : public common::ToolPage {
 public:
  StationingPage(ToolSession* session, std::function<void()> changed);
  ~StationingPage() override;

  const Stationing& stationing() const { return stationing_; }
  void ApplyReadOnly() override;
  bool ShowMenu(ui::Point screen) override { return list_.ShowMenu(hwnd(), screen); }
  void Press(const Pointer& pointer);  // the ends are clicked
  bool HoldsRefused() const { return KeepsTyped() || list_.IsOpen(); }
  void Computed();

 private:
  enum Field { kFrom, kTo, kType, kCount, kPlaceBy, kDistance, kList };

  bool HasComputation() const override { return session_->computation != nullptr; }
  bool IsReadOnly() const override { return session_->readOnly; }
  void Read() override;
  void Clear() override;
  bool Store() override;
  bool KeepsTyped() const override;  // above the list
  bool HasTypedRow() const override { return list_.IsChanged() || list_.LacksValue(); }
  bool UndoTypedRow() override;
  bool OnInitDialog() override;
  void OnCommand(int id, int code) override;
  ui::LRESULT OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) override;

  common::PointBox& box(int end) { return ends_[end]; }
  com::Ref<ISurveyObject>& end(int field) { return field == kFrom ? stationing_.from : stationing_.to; }
  void Typed();
  void Left();  // a field, or the list
  void Show();
  void ShowNumbers();  // of the stations
  void ShowResults();
  void LayOut();
  void ChooseType(int type);
  void ChoosePlaceBy(SegmentType type);

  enum class Taken { kNothing, kChange, kRefused, kLost };  // kLost: all has been read again
  Taken TakeEnd(Field field);
  Taken TakeCount();
  Taken TakeDistance();
  Taken CallBack(int number);
  bool Refill(double count);  // false: the user doesn't want so many
  bool TakesMany(double count) const;
  void RefillAlongWay(int atLeast = 0);
  bool TakeClicked(Field field, const Pointer& pointer);
  bool TakeFeature(const Pointer& pointer);
  bool GiveEndsCoordinates();  // false: one can't be stored, or the user has gone to another form
  bool Save(int step);
  bool SaveRow(int step);  // of the list
  bool SaveStations(int step) { return stationing_.Save(step, !distance_.unreadable()); }

  ToolSession* session_;
  std::function<void()> changed_;
  Stationing stationing_;
  StationList list_;
  std::array<common::PointBox, 2> ends_;
  common::UnitBox length_, distance_, remainder_, error_;
  std::u16string count_;  // as it is shown
  std::vector<ui::HICON> kinds_;
  std::vector<std::pair<ui::HWND, ui::Rect>> designed_;
  ui::Size size_;
};

}  // namespace linecraft

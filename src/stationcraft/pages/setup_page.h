#pragma once

#include "common/editing/running_editor.h"
#include "common/tool_forms/point_field.h"
#include "stationcraft/pages/setup_details.h"
#include "stationcraft/tool/setup_use.h"
#include "stationcraft/tool/station_page.h"

namespace stationcraft {

// The one setup of a computation: the point, which of the setups on it, and its values. The computation takes
// the choice when the values are entered, or the page is left.
class SetupPage final : public StationPage, private SetupDetails::Owner {
 public:
  explicit SetupPage(StationSession* session);
  ~SetupPage() override;

  void Detach() override;
  void ApplyReadOnly() override;
  bool TakesPoint() const override { return !session_->readOnly && context() == kPointField; }
  void TakePoint(ISurveyObject* point) override;
  bool ShowMenu(ui::Point screen) override;
  bool HasUnfinished() const override { return point_ && selected_ < 0; }

 private:
  enum Field { kPointField, kSetupField, kDetailsField };

  void Read() override;
  void Clear() override;
  bool Store() override;
  bool KeepsTyped() const override {
    return (chosenLast_ && (HasUnfinished() || !IsStored())) || StationPage::KeepsTyped();
  }
  bool OnInitDialog() override;
  void OnCommand(int id, int code) override;
  ui::LRESULT OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) override;

  void ShowStation(ISurveyObject* point, ISurveyObject* setup);
  void ShowPoint();
  void ListSetups(ISurveyObject* selected);

  bool ChoosePoint(ISurveyObject* point, ISurveyObject* setup = nullptr);  // false: it can't be used
  void ChooseRow(int row);                                                 // of the setups; -1: none
  void Left();                                                             // the point or the setup
  bool TakeTyped();
  bool TakeTypedPoint();
  bool TakeTypedSetup(std::u16string_view name);
  bool TakeSetupFromElsewhere(ISurveyObject* setup);

  bool IsStored() const;  // the chosen setup
  bool StoreChoice();
  HRESULT Exchange(ISurveyEditorSketch* sketch, ISurveyObject* setup);  // for the computation's one

  com::Ref<ISurveyObject> SelectedPoint() override { return point_; }
  com::Ref<ISurveyObject> SelectedSetup() override { return selected(); }
  com::Ref<ISurveyObject> selected() const { return selected_ < 0 ? nullptr : setups_[selected_]; }
  bool MayMoveSetup(ISurveyObject*) override { return true; }
  void SetupRenamed() override { ListSetups(selected()); }
  void SetupMoved() override;

  common::PointBox pointBox_;
  com::Listener gridEvents_;
  com::Ref<SetupDetails> details_;
  com::Ref<ISurveyObject> point_;
  std::vector<com::Ref<ISurveyObject>> setups_;  // on the point
  int selected_ = -1;
  bool chosenLast_ = false;  // after the last step: an undo takes back only the choice
  common::StatusNote note_;  // that the point has no setup
  // Setups that the computation had, by their IDs: who has mistyped the point gets his own back as it was.
  std::map<int32_t, SetupUse> former_;
};

}  // namespace stationcraft

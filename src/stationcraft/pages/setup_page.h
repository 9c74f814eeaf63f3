#pragma once

#include "com/events.h"
#include "idl/inputkit.h"
#include "stationcraft/pages/setup_details.h"
#include "stationcraft/tool/station_page.h"

namespace stationcraft {

// The one setup of a computation: the point, which of the setups on it, and its values. The computation takes
// the choice when the page is left.
class SetupPage final : public StationPage, private SetupDetails::Owner {
 public:
  explicit SetupPage(StationSession* session);
  ~SetupPage() override;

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
  bool KeepsTyped() const override { return isChosen_ || StationPage::KeepsTyped(); }
  bool OnInitDialog() override;
  void OnCommand(int id, int code) override;
  ui::LRESULT OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) override;

  void ShowPoint();
  bool ChoosePoint(ISurveyObject* point, ISurveyObject* setup = nullptr);  // false: it can't be used
  void ListSetups(ISurveyObject* selected);
  void Left();  // the point or the setup
  bool TakeTyped();
  void Chosen(IHostOperation* before);  // an input is complete; `before`: the last step until then
  bool IsStored() const;                // the choice
  bool StoreChoice();
  HRESULT Exchange(ISurveyEditorSketch* sketch, ISurveyObject* setup);  // for the computation's one
  bool TakeTypedPoint();
  bool TakeTypedSetup();
  bool TakeSetupFromElsewhere(ISurveyObject* setup);

  com::Ref<ISurveyObject> SelectedPoint() override { return point_; }
  com::Ref<ISurveyObject> SelectedSetup() override { return selected(); }
  com::Ref<ISurveyObject> selected() const { return selected_ < 0 ? nullptr : setups_[selected_]; }
  bool MayMoveSetup(ISurveyObject*) override { return true; }
  void SetupRenamed() override { ListSetups(SelectedSetup()); }
  void SetupMoved() override;

  com::Ref<ISurveyObjectIdent> pointField_;
  com::Listener pointEvents_, gridEvents_;
  com::Ref<SetupDetails> details_;
  com::Ref<ISurveyObject> point_;
  std::vector<com::Ref<ISurveyObject>> setups_;  // on the point
  int selected_ = -1;
  bool pointTyped_ = false, setupTyped_ = false, busy_ = false, storing_ = false;
  bool explains_ = false;  // in the status bar that the point has no setup
  bool isChosen_ = false;  // another setup or none, which the computation doesn't know yet
};

}  // namespace stationcraft

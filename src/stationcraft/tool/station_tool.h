// The survey editor's tools for total-station computations: one class, with a table entry for each kind.
#pragma once

#include <memory>

#include "common/tool_forms/editor_tool.h"
#include "common/tool_forms/report_tab.h"
#include "idl/stationcraft.h"
#include "stationcraft/tool/station_page.h"

namespace stationcraft {

class MeasurementPage;

// One instance serves one ToolKind for its whole life. Owner is a private base: the pages reach
// Changed, CheckState and HasResults through the session's owner pointer, not through the tool's
// public side.
class StationTool final : public common::EditorTool<StationTool, StationSession, ITacmoComputationEvents,
                                                    ITacmoToolMeasurementPage>,
                          private StationSession::Owner {
 public:
  HRESULT FinalConstruct(const ToolKind* kind);
  void FinalRelease();

  // Init and Refresh both read everything again; they differ only in whether a new computation
  // returns to the first tab.
  HRESULT Init() override { return Show(true); }
  HRESULT Refresh() override { return Show(false); }
  HRESULT OnUndo() override;
  HRESULT CanHandle(ISurveyObject* Object, VARIANT_BOOL* CanHandle) override;
  HRESULT OnMouseDown(int32_t Button, int32_t Modifiers, int32_t X, int32_t Y) override;
  HRESULT get_EditingState(voskSurveyObjectEditingState* EditingState) override;
  HRESULT get_DataState(voskSurveyObjectDataState* DataState) override;
  HRESULT UpdateData(voskSurveyObjectDataState* State) override;

  // For other programs
  HRESULT get_ActiveSetup(ICompositeMeasurement** Setup) override;
  HRESULT GetActiveMeasurement(IPolarMeasurement** Measurement, ISurveyPoint** SurveyPoint) override;
  HRESULT ModifyActiveMeasurement(IPolarMeasurement* Measurement) override;
  HRESULT ModifyActiveMeasurementTargetPoint(ISurveyPoint* SurveyPoint) override;
  HRESULT CanModifyActiveMeasurement(VARIANT_BOOL* CanModify) override;
  HRESULT SetActiveMeasurement(ISimpleMeasurement* Measurement) override;

  // The computation tells
  HRESULT OnBeforeCompute() override;
  HRESULT OnAfterCompute(int32_t State) override;

 private:
  HRESULT Show(bool another);  // false: the same one, read again
  com::Ref<ISurveyObject> Shown() const override { return session_.computation(); }
  void Forget() override;
  void ReadOnlyChanged() override;
  void UnitsChanged() override;
  com::Ref<ISurveyClass> ClassIn(ISurveyDataset* dataset) const override;
  HRESULT Make(ISurveyClass* its, ISurvey* target, com::Ref<ISurveyObject>* made) override;
  bool TakesPlace() const override;

  // `what` is a set of flags combined with |. `outdates` is true when the change makes existing
  // results wrong, and false when only the display has to follow.
  void Changed(uint32_t what, bool outdates) override;
  void CheckState() override;
  // Compares for equality instead of testing a bit, so results that are also out of date do not
  // count. Incorrect results are still shown, though IsValid is false for them and the report is
  // withheld.
  bool HasResults() const override { return IsValid() || state_ == voskSurveyComputationStateIncorrect; }
  bool IsValid() const { return state_ == voskSurveyComputationStateValid; }

  // pages_ becomes the owner and the returned pointer is only borrowed. The arguments are taken by
  // value, so pass pointers, enums or flags. The session is inherited and therefore outlives the
  // pages that keep its address.
  template <class Page, class... Rest>
  Page* Add(Rest... rest) {
    auto page = std::make_unique<Page>(&session_, rest...);
    Page* const added = page.get();
    pages_.push_back(std::move(page));
    return added;
  }
  void BuildForm();
  common::TabbedTool* AddResults();
  void SetState(int32_t state);
  struct Failed {  // the last compute; counts as long as no other step has followed it
    // The defaults mean that nothing is remembered; a valid compute puts them back.
    int32_t state = 0;
    com::Ref<IHostOperation> step = {};
  };
  void FollowOthers();
  StationPage* Page() const { return dynamic_cast<StationPage*>(form_.page()); }
  MeasurementPage* Measurements() const;  // null: another page is shown

  // Includes pages without a tab on the form, such as the settings page and those in results_.
  std::vector<std::unique_ptr<StationPage>> pages_;
  common::TabbedTool results_;  // below the measurements
  // The condition is a callback on state_, so the tab has to be told through StateChanged whenever
  // that changes.
  common::ReportTab report_{os::Text(IDS_NO_REPORT), [this] { return IsValid(); }};
  com::Ref<IReportInfo> reportInfo_;
  // Identifies the event subscription made in Show; Forget needs it to end it.
  uint32_t computationCookie_ = 0;
  int32_t state_ = 0;  // voskSurveyComputationStateFlag
  Failed failed_;
  bool computed_ = false;  // the editor puts its points in place next
  // The mark at the last reading; a different one means that others have changed something since.
  int64_t othersMark_ = 0;
};

}  // namespace stationcraft

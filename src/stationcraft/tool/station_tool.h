// The survey editor's tools for total-station computations: one class, with a table entry for each kind.
#pragma once

#include <memory>

#include "com/events.h"
#include "com/object.h"
#include "common/tool_forms/editor_listener.h"
#include "common/tool_forms/report_tab.h"
#include "idl/rubberband.h"
#include "idl/stationcraft.h"
#include "stationcraft/tool/station_page.h"

namespace stationcraft {

class MeasurementPage;

class StationTool final
    : public com::Object<StationTool, IMapTool, ISurveyExplorerDetailView, ISurveyEditorTool,
                         IActiveObjectEditingState, IActiveObjectDataState, common::EditorListener,
                         ITacmoComputationEvents, ITacmoToolMeasurementPage>,
      private StationSession::Owner {
 public:
  HRESULT FinalConstruct(const ToolKind* kind);
  void FinalRelease();

  // ISurveyEditorTool
  HRESULT Create(ISurveyEditorToolSite* Site, ISurveyEditor* Editor) override;
  HRESULT put_ReadOnly(VARIANT_BOOL ReadOnly) override;
  HRESULT Init() override;
  HRESULT Shutdown() override;
  HRESULT Refresh() override { return Init(); }
  HRESULT get_ObjectName(BSTR* ObjectName) override;
  HRESULT SupportsNewObject(VARIANT_BOOL* SupportsNewObject) override;
  HRESULT CanHandle(ISurveyObject* Object, VARIANT_BOOL* CanHandle) override;
  HRESULT CanCreateNewObject(VARIANT_BOOL* CanCreate) override;
  HRESULT CreateNewObject(ISurveyObject** NewObject) override;
  HRESULT CanCreateFeature(VARIANT_BOOL* CanCreateFeature) override;
  HRESULT put_CreateFeature(VARIANT_BOOL CreateFeature) override;
  HRESULT get_CreateFeature(VARIANT_BOOL* CreateFeature) override;
  HRESULT Output(IHostArray** Output) override;

  // IMapTool
  HRESULT GetMapToolCategory(BSTR* Category, int32_t* Priority) override;
  HRESULT GetMapToolPriority(int32_t* ToolPriority) override;
  HRESULT Activate() override;
  HRESULT Deactivate(VARIANT_BOOL* Complete) override;
  HRESULT get_AccelKeyCount(int32_t* AccelKeyCount) override;
  HRESULT GetAccelKey(int32_t, int32_t*, int32_t*) override { return E_INVALIDARG; }
  HRESULT get_Bitmap(uint32_t* Bitmap) override;
  HRESULT get_Cursor(uint32_t* Cursor) override;
  HRESULT OnMouseDown(int32_t Button, int32_t Modifiers, int32_t X, int32_t Y) override;
  HRESULT OnMouseMove(int32_t Button, int32_t Modifiers, int32_t X, int32_t Y) override;
  HRESULT OnMouseUp(int32_t, int32_t, int32_t, int32_t) override { return S_OK; }
  HRESULT OnDblClick() override { return S_OK; }
  HRESULT OnKeyDown(int32_t, int32_t) override { return S_OK; }
  HRESULT OnKeyUp(int32_t, int32_t) override { return S_OK; }
  HRESULT OnContextMenu(int32_t, int32_t, VARIANT_BOOL*) override { return S_OK; }
  HRESULT Refresh(uint32_t) override { return snap_->DrawFeedback(); }

  // ISurveyExplorerDetailView
  HRESULT get_hWnd(int32_t* hWnd) override;
  HRESULT GetInitialSize(int32_t* Width, int32_t* Height) override;
  HRESULT SetFocusFromContext(VARIANT_BOOL* Success) override;
  HRESULT TranslateMnemonic(int32_t KeyCode, int32_t Modifiers, VARIANT_BOOL* Handled) override;
  HRESULT HasSelection(VARIANT_BOOL*) override { return E_NOTIMPL; }
  HRESULT get_Selection(IResultSetDef**) override { return E_NOTIMPL; }

  HRESULT get_EditingState(voskSurveyObjectEditingState* EditingState) override;
  HRESULT get_EditingStateText(BSTR* EditingStateText) override;
  HRESULT UpdateEditing(voskSurveyObjectEditingState* State) override { return get_EditingState(State); }
  HRESULT get_DataState(voskSurveyObjectDataState* DataState) override;
  HRESULT get_DataStateText(BSTR* DataStateText) override;
  HRESULT UpdateData(voskSurveyObjectDataState* State) override { return get_DataState(State); }

  HRESULT get_ActiveSetup(ICompositeMeasurement** Setup) override;
  HRESULT GetActiveMeasurement(IPolarMeasurement** Measurement, ISurveyPoint** SurveyPoint) override;
  HRESULT ModifyActiveMeasurement(IPolarMeasurement* Measurement) override;
  HRESULT ModifyActiveMeasurementTargetPoint(ISurveyPoint* SurveyPoint) override;
  HRESULT CanModifyActiveMeasurement(VARIANT_BOOL* CanModify) override;
  HRESULT SetActiveMeasurement(ISimpleMeasurement* Measurement) override;

  // The editor tells
  HRESULT OnStopEditing(VARIANT_BOOL Save) override { return Save ? S_OK : ReadAgain(); }
  HRESULT OnSaveEdits() override;
  HRESULT OnUndo() override { return ReadAgain(); }
  HRESULT OnRedo() override { return ReadAgain(); }
  HRESULT OnAbort() override { return ReadAgain(); }
  HRESULT UOMFormatChanged(voskSurveyUOMType Type) override;
  HRESULT SpatialReferenceChanged() override;

  // The computation tells
  HRESULT OnBeforeCompute() override;
  HRESULT OnAfterCompute(int32_t State) override;

 private:
  void Changed(uint32_t what, bool outdates) override;
  void CheckState() override;
  bool IsValid() const override { return state_ == voskSurveyComputationStateValid; }

  template <class Page, class... Rest>
  Page* Add(Rest... rest) {
    auto page = std::make_unique<Page>(&session_, rest...);
    Page* const added = page.get();
    pages_.push_back(std::move(page));
    return added;
  }
  void BuildForm();
  common::TabbedTool* AddResults();
  void Detach();
  HRESULT ReadAgain() { return session_.parts ? Init() : S_OK; }
  void SetState(int32_t state);
  StationPage* Page() const { return dynamic_cast<StationPage*>(form_.page()); }
  MeasurementPage* Measurements() const;  // null: another page is shown
  bool TakesPoint() const;
  bool IsExplorerActive() const;

  StationSession session_;
  com::Ref<ISurveyEditorToolSite> site_;
  std::vector<std::unique_ptr<StationPage>> pages_;
  common::TabbedTool results_;  // below the measurements
  common::ReportTab report_{TextOf(IDS_NO_REPORT), [this] { return IsValid(); }};
  common::TabbedTool form_;
  com::Ref<IReportInfo> reportInfo_;
  com::Ref<ISnapAgentFeedback> snap_;
  ui::HBITMAP picture_ = 0;
  uint32_t editorCookie_ = 0, computationCookie_ = 0;
  int32_t state_ = 0;  // voskSurveyComputationStateFlag
  bool createFeature_ = false;
  int32_t lastX_ = -1, lastY_ = -1;
};

}  // namespace stationcraft

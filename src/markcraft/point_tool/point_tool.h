// The survey editor's tool for points: its form beside the map, and clicks on the map.
#pragma once

#include <algorithm>
#include <array>

#include "com/events.h"
#include "com/object.h"
#include "common/tool_forms/editor_listener.h"
#include "common/tool_forms/tabbed_tool.h"
#include "idl/rubberband.h"
#include "markcraft/point_tool/coordinate_page.h"
#include "markcraft/point_tool/general_page.h"
#include "markcraft/point_tool/quality_page.h"

namespace markcraft {

class PointTool final : public com::Object<PointTool, IMapTool, ISurveyExplorerDetailView, ISurveyEditorTool,
                                           ISurveyExplorerActiveListRow, IActiveObjectEditingState,
                                           IActiveObjectDataState, common::EditorListener>,
                        private PointSession::Owner {
 public:
  HRESULT FinalConstruct();
  void FinalRelease();

  // ISurveyEditorTool
  HRESULT Create(ISurveyEditorToolSite* Site, ISurveyEditor* Editor) override;
  HRESULT put_ReadOnly(VARIANT_BOOL ReadOnly) override;
  HRESULT Init() override;
  HRESULT Shutdown() override;
  HRESULT Refresh() override;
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
  HRESULT OnContextMenu(int32_t X, int32_t Y, VARIANT_BOOL* Handled) override;
  HRESULT Refresh(uint32_t hDC) override;

  // ISurveyExplorerDetailView
  HRESULT get_hWnd(int32_t* hWnd) override;
  HRESULT GetInitialSize(int32_t* Width, int32_t* Height) override;
  HRESULT SetFocusFromContext(VARIANT_BOOL* Success) override;
  HRESULT TranslateMnemonic(int32_t KeyCode, int32_t Modifiers, VARIANT_BOOL* Handled) override;
  HRESULT HasSelection(VARIANT_BOOL*) override { return E_NOTIMPL; }
  HRESULT get_Selection(IResultSetDef**) override { return E_NOTIMPL; }

  HRESULT OnListContextMenu(int32_t X, int32_t Y, VARIANT_BOOL* Handled) override;

  HRESULT get_EditingState(voskSurveyObjectEditingState* EditingState) override;
  HRESULT get_EditingStateText(BSTR* EditingStateText) override;
  HRESULT UpdateEditing(voskSurveyObjectEditingState* NewEditingState) override;
  HRESULT get_DataState(voskSurveyObjectDataState* DataState) override;
  HRESULT get_DataStateText(BSTR* DataStateText) override;
  HRESULT UpdateData(voskSurveyObjectDataState* NewDataState) override;

  // The editor tells
  HRESULT OnStopEditing(VARIANT_BOOL Save) override { return Save ? S_OK : Refresh(); }
  HRESULT OnSaveEdits() override;
  HRESULT OnUndo() override { return Refresh(); }
  HRESULT OnRedo() override { return Refresh(); }
  HRESULT OnAbort() override;
  HRESULT UOMFormatChanged(voskSurveyUOMType Type) override;

 private:
  void ReadPoint() override;
  void StateChanged(voskSurveyObjectDataState state) override;
  void EvaluateState() override { ShowStates(); }
  void PointCreated() override;
  void ShowSuccessor(ISurveyObject* point) override;

  PointPage& page() const { return *pages_[static_cast<std::size_t>(std::max(form_.current(), 0))]; }
  bool IsExplorerActive() const;
  bool IsShownAlone() const;  // not in a list of many
  void ShowStates();
  voskSurveyObjectDataState EvaluateData() const;
  voskSurveyObjectEditingState EvaluateEditing() const;

  com::Ref<ISurveyEditorToolSite> site_;
  PointSession session_;
  GeneralPage general_{&session_};
  QualityPage quality_{&session_};
  CoordinatePage coordinates_{&session_};
  std::array<PointPage*, 3> pages_{&general_, &quality_, &coordinates_};
  common::TabbedTool form_;
  com::Ref<ISnapAgentFeedback> snap_;
  ui::HBITMAP picture_ = 0;
  uint32_t editorCookie_ = 0;
  bool createFeature_ = false, mapActive_ = false;
  int32_t lastX_ = -1, lastY_ = -1;
  voskSurveyObjectDataState dataState_ = voskSurveyObjectDataValid;
  voskSurveyObjectEditingState editingState_ = voskSurveyObjectEditingInSync;
  int32_t timeTag_ = 0;  // of the point when it was shown
};

}  // namespace markcraft

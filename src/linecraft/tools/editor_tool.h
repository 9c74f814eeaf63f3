// A tool of the survey editor, with whatever content.
#pragma once

#include <memory>

#include "com/object.h"
#include "common/tool_forms/editor_listener.h"
#include "idl/rubberband.h"
#include "linecraft/tools/tool_content.h"

namespace linecraft {

// Joins a ToolContent to the COM interfaces through which the editor, the map and the detail pane
// drive a tool. FinalConstruct takes the kind and the function that makes the content for a
// ToolSession. Calls come in through the interfaces, and the content's side answers through the
// privately inherited ToolSession::Owner: a changed state, a request to read again, completion.
// Editing that stops without saving, an aborted operation and ReadAgain share one path, Refresh()
// without arguments. The data state kept here decides what IsValid tells.
class EditorTool final
    : public com::Object<EditorTool, IMapTool, ISurveyExplorerDetailView, ISurveyEditorTool,
                         IActiveObjectEditingState, IActiveObjectDataState, common::EditorListener>,
      private ToolSession::Owner {
 public:
  using Content = std::unique_ptr<ToolContent> (*)(ToolSession* session);
  // `content` is a plain function pointer, so it can't carry state of its own: what the content
  // needs must reach it through the session.
  HRESULT FinalConstruct(const ToolKind* kind, Content content);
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
  HRESULT GetAccelKey(int32_t Index, int32_t* VirtKeyCode, int32_t* Modifiers) override;
  HRESULT get_Bitmap(uint32_t* Bitmap) override;
  HRESULT get_Cursor(uint32_t* Cursor) override;
  HRESULT OnMouseDown(int32_t Button, int32_t Modifiers, int32_t X, int32_t Y) override;
  HRESULT OnMouseMove(int32_t Button, int32_t Modifiers, int32_t X, int32_t Y) override;
  HRESULT OnMouseUp(int32_t Button, int32_t Modifiers, int32_t X, int32_t Y) override;
  HRESULT OnDblClick() override { return S_OK; }
  HRESULT OnKeyDown(int32_t VirtKeyCode, int32_t Modifiers) override;
  HRESULT OnKeyUp(int32_t, int32_t) override { return S_OK; }
  HRESULT OnContextMenu(int32_t X, int32_t Y, VARIANT_BOOL* Handled) override;
  // The map's Refresh, told from the editor's only by its argument. The calls within this class
  // pass none and so mean the editor's.
  HRESULT Refresh(uint32_t hDC) override;

  // ISurveyExplorerDetailView
  HRESULT get_hWnd(int32_t* hWnd) override;
  HRESULT GetInitialSize(int32_t* Width, int32_t* Height) override;
  HRESULT SetFocusFromContext(VARIANT_BOOL* Success) override;
  HRESULT TranslateMnemonic(int32_t KeyCode, int32_t Modifiers, VARIANT_BOOL* Handled) override;
  HRESULT HasSelection(VARIANT_BOOL* HasSelection) override;
  HRESULT get_Selection(IResultSetDef** Selection) override;

  HRESULT get_EditingState(voskSurveyObjectEditingState* EditingState) override;
  HRESULT get_EditingStateText(BSTR* EditingStateText) override;
  HRESULT UpdateEditing(voskSurveyObjectEditingState* NewEditingState) override;
  HRESULT get_DataState(voskSurveyObjectDataState* DataState) override;
  HRESULT get_DataStateText(BSTR* DataStateText) override;
  HRESULT UpdateData(voskSurveyObjectDataState* NewDataState) override;

  // The editor tells
  HRESULT TargetSurveyChanged() override {
    // The content's method returns nothing, so the HRESULT for the editor comes from Guard. The
    // content must exist by the time the editor can call this.
    return com::Guard([&] { content_->TargetChanged(); });
  }
  // With VARIANT_FALSE the edits are dropped, and what the form shows may be among them. Saved
  // edits need no refresh.
  HRESULT OnStopEditing(VARIANT_BOOL Save) override { return Save ? S_OK : Refresh(); }
  HRESULT OnSaveEdits() override;
  HRESULT OnUndo() override;
  // One handler serves both directions, so OnUndo must not assume that a change was taken back: it
  // may just as well have returned.
  HRESULT OnRedo() override { return OnUndo(); }
  HRESULT OnAbort() override { return Refresh(); }
  HRESULT UOMFormatChanged(voskSurveyUOMType Type) override;
  HRESULT SpatialReferenceChanged() override;

 private:
  void StateChanged(bool typed) override;
  // Incomplete data count as not valid, like every state but this one. A new tool is therefore not
  // valid until its state has been set.
  bool IsValid() const override { return dataState_ == voskSurveyObjectDataValid; }
  // Owner's method returns nothing, so the caller doesn't learn of a Refresh that fails.
  void ReadAgain() override { Refresh(); }
  void Completed() override;

  HRESULT ReadActive(bool another);
  void LeaveForm();  // stores what was typed, if this is still the active object
  bool IsExplorerActive() const;
  com::Ref<ISurveyClass> ClassIn(ISurvey* survey) const;
  // The content's method comes as a member pointer, so one conversion to a Pointer can serve
  // several mouse events.
  HRESULT Point(int32_t button, int32_t modifiers, void (ToolContent::*action)(const Pointer&));

  // Members are destroyed in reverse order, so the session outlives content_, whose maker is given
  // a ToolSession pointer. Keep it above content_.
  ToolSession session_;
  // Not owned: the ToolKind has to live as long as the tool.
  const ToolKind* kind_ = nullptr;
  std::unique_ptr<ToolContent> content_;
  common::TabbedTool form_;
  com::Ref<ISnapAgentFeedback> snap_;
  ui::HBITMAP picture_ = 0;
  uint32_t editorCookie_ = 0;
  bool typed_ = false;
  voskSurveyObjectDataState dataState_ = voskSurveyObjectDataIncomplete;
  int32_t timeTag_ = 0;  // of the computation when it was read
};

}  // namespace linecraft

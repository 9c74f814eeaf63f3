#pragma once

#include <optional>

#include "common/commands/command.h"
#include "common/map/tool_figures.h"
#include "idl/markcraft.h"
#include "markcraft/commands/editor_parts.h"
#include "markcraft/merge/merge_refusal.h"

namespace markcraft {

// Two clicks on survey points, on the map or in the window of the doubled points: the first point becomes
// part of the second one.
class MergeTool final : public common::Command<MergeTool, IHostTool, IHostPendingClicks, IHostEditorEvents> {
 public:
  MergeTool();
  void FinalRelease();
  void* FindFace(const GUID& iid) { return windowEvents_.Find(iid); }

  // ---- the command
  HRESULT get_Enabled(VARIANT_BOOL* Enabled) override;
  HRESULT get_Checked(VARIANT_BOOL*) override { return E_NOTIMPL; }
  HRESULT OnCreate(IUnknown* Hook) override;
  HRESULT OnClick() override;

  // ---- the tool on the map
  HRESULT get_Cursor(uint32_t* Cursor) override;
  HRESULT OnMouseDown(int32_t Button, int32_t Shift, int32_t X, int32_t Y) override;
  HRESULT OnMouseMove(int32_t Button, int32_t Shift, int32_t X, int32_t Y) override;
  HRESULT OnMouseUp(int32_t, int32_t, int32_t, int32_t) override { return S_OK; }
  HRESULT OnDblClick() override { return S_OK; }
  HRESULT OnKeyDown(int32_t KeyCode, int32_t Shift) override;
  HRESULT OnKeyUp(int32_t, int32_t) override { return S_OK; }
  HRESULT OnContextMenu(int32_t, int32_t, VARIANT_BOOL*) override { return S_OK; }
  HRESULT get_Waits(VARIANT_BOOL* Waits) override;
  HRESULT Refresh(uint32_t hDC) override;
  HRESULT Deactivate(VARIANT_BOOL* Complete) override;

  // ---- the host's editor: what was picked may be gone
  HRESULT OnBeforeSave() override { return S_OK; }
  HRESULT OnUndo() override {
    LetGo();
    RefreshWindow();
    return S_OK;
  }
  HRESULT OnRedo() override { return OnUndo(); }
  HRESULT OnAbort() override {
    LetGo();
    return S_OK;
  }
  HRESULT Reserved5() override { return S_OK; }
  HRESULT Reserved6() override { return S_OK; }
  HRESULT OnStartEditing() override { return S_OK; }
  HRESULT OnStopEditing(VARIANT_BOOL Save) override;
  HRESULT Reserved9() override { return S_OK; }
  HRESULT OnSnappingChanged() override { return S_OK; }
  HRESULT Reserved11() override { return S_OK; }
  HRESULT OnCreateObject(IHostRow*) override { return S_OK; }
  HRESULT OnChangeObject(IHostRow*) override { return S_OK; }
  HRESULT Reserved14() override { return S_OK; }

 private:
  static constexpr double kOnePlace = 0.001;  // metres

  // The window of the doubled points, whose mouse and keys do the same as the map's.
  class WindowEvents final : public com::Face<IPointInToleranceConflictWindowEvents> {
   public:
    explicit WindowEvents(MergeTool* tool) : Face(tool->Unknown()), tool_(tool) {}
    HRESULT OnWindowCreated() override { return tool_->OpenWindow(); }
    HRESULT OnWindowDestroyed() override {
      tool_->CloseWindow();
      return S_OK;
    }
    HRESULT OnWindowRefreshed() override { return tool_->Refresh(0); }
    HRESULT OnMouseMove(int32_t, int32_t, int32_t X, int32_t Y) override;
    HRESULT OnMouseDown(int32_t Button, int32_t, int32_t X, int32_t Y) override;
    HRESULT OnMouseUp(int32_t, int32_t, int32_t, int32_t) override { return S_OK; }
    HRESULT OnKeyDown(int32_t Key, int32_t Shift) override { return tool_->OnKeyDown(Key, Shift); }
    HRESULT OnKeyUp(int32_t, int32_t) override { return S_OK; }

   private:
    MergeTool* tool_;
  };

  HRESULT OpenWindow();
  void CloseWindow();
  void RefreshWindow() const;
  HRESULT SnapInWindow(int32_t x, int32_t y, com::Ref<IHostPoint>* place,
                       com::Ref<ISurveyObject>* object) const;
  void LetGo();
  void CheckPicked();
  // How many metres the picture of a point in the window covers.
  double DotInWindow(int32_t x, int32_t y) const;
  // `dot`: in the window, how far points may lie from each other that clicks can't tell apart, in metres.
  void Pick(ISurveyObject* object, double dot = 0);
  com::Ref<ISurveyPoint> DoubleInWindow(double dot) const;
  com::Ref<ISurveyPoint> OtherAtSamePlace() const;
  void Merge(ISurveyPoint* to);
  // Tells the user when not.
  bool MayMerge(ISurveyPoint* to);

  EditorParts parts_;
  com::Ref<ISurveyPointInToleranceCommandExtension> doubles_;  // may be null
  com::Ref<ISurveyPointMergeToolExtension> listeners_;         // may be null
  uint32_t editorCookie_ = 0, windowCookie_ = 0;
  com::Ref<ISurveyPoint> from_;                 // null: the next click picks it
  std::optional<common::ToolFigures> figures_;  // while it is the current tool
  com::Ref<IHostScreenDisplay> window_;         // null: there is none
  MergeRefusal refusal_;
  WindowEvents windowEvents_{this};
};

}  // namespace markcraft

/*
 * Declares a map command that also acts as the host's tool and listens to the survey editor.
 * Commands and mouse or key events come from the host, edit events come from the editor, and both
 * meet in the same members: the dialog, the preview and the state of a press.
 */
#pragma once

#include <memory>

#include "common/commands/command.h"
#include "common/tool_forms/editor_listener.h"
#include "idl/rubberband.h"
#include "linecraft/editor/correction_dialog.h"
#include "linecraft/tools/map_pick.h"
#include "linecraft/tools/preview.h"

namespace linecraft {

// Opens the dialog of the angle correction; while it is open, directions are drawn on the map.
class CorrectionTool final
    : public common::Command<CorrectionTool, IHostTool, IHostPendingClicks, common::EditorListener> {
 public:
  CorrectionTool();
  void FinalRelease();

  HRESULT get_Enabled(VARIANT_BOOL* Enabled) override;
  HRESULT get_Checked(VARIANT_BOOL* Checked) override;
  HRESULT OnCreate(IUnknown* Hook) override;
  HRESULT OnClick() override;

  HRESULT get_Cursor(uint32_t* Cursor) override;
  HRESULT OnMouseDown(int32_t Button, int32_t Shift, int32_t X, int32_t Y) override;
  HRESULT OnMouseMove(int32_t Button, int32_t Shift, int32_t X, int32_t Y) override;
  HRESULT OnMouseUp(int32_t Button, int32_t Shift, int32_t X, int32_t Y) override;
  HRESULT OnDblClick() override { return S_OK; }
  HRESULT OnKeyDown(int32_t KeyCode, int32_t Shift) override;
  HRESULT OnKeyUp(int32_t, int32_t) override { return S_OK; }
  HRESULT OnContextMenu(int32_t, int32_t, VARIANT_BOOL*) override { return S_OK; }
  HRESULT get_Waits(VARIANT_BOOL* Waits) override;
  HRESULT Refresh(uint32_t) override { return S_OK; }
  HRESULT Deactivate(VARIANT_BOOL* Complete) override;

  HRESULT TargetSurveyChanged() override;
  // Start and stop of editing take the path of a changed target, so TargetSurveyChanged has to
  // work both with an edit session and without one.
  HRESULT OnStartEditing() override { return TargetSurveyChanged(); }
  HRESULT OnStopEditing(VARIANT_BOOL) override { return TargetSurveyChanged(); }
  HRESULT UOMFormatChanged(voskSurveyUOMType Type) override;

 private:
  // A dialog object whose window is gone counts as closed, so testing dialog_ alone isn't enough.
  bool IsOpen() const { return dialog_ && dialog_->hwnd(); }
  std::optional<Pick> Locate();
  void Closed();

  com::Ref<IHostApplication> application_;
  com::Ref<ISurveyEditor> editor_;
  uint32_t cookie_ = 0;
  com::Ref<ISnapAgentFeedback> snap_;
  Preview band_;
  std::unique_ptr<CorrectionDialog> dialog_;
  // Optional, so that no point at all differs from a point at the origin.
  std::optional<Vec> pressed_;
  bool dragged_ = false;
};

}  // namespace linecraft

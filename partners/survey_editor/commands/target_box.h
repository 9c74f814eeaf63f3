// Where the user chooses the survey that is edited: a drop-down list in the toolbar, "dataset - survey".
#pragma once

#include <vector>

#include "survey_editor/commands/editor_command.h"
#include "ui/windows/window.h"

namespace survey_editor {

class TargetBox final : public EditorCommand<TargetBox, IHostToolControl> {
 public:
  TargetBox();
  // The host asks while it idles, which is when the box follows the editor.
  HRESULT get_Enabled(VARIANT_BOOL* Enabled) override;
  HRESULT get_Tooltip(BSTR* Tooltip) override;

  HRESULT get_hWnd(int32_t* hWnd) override;
  HRESULT OnFocus(IHostCompletion* Completion) override;
  HRESULT OnDrop(HostBarKind Kind, VARIANT_BOOL* MayStand) override {
    return Answer(Kind == hostBarToolbar, MayStand);
  }

 private:
  // Around the list, whose notices go to its parent.
  struct Frame final : ui::Window {
    explicit Frame(TargetBox* owner) : box(owner) {}
    ~Frame() override { Destroy(); }
    ui::LRESULT OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) override;
    TargetBox* box;
  };
  void Follow();
  void Fill();
  void Choose();

  Frame frame_{this};
  ui::HWND list_ = 0;
  std::vector<com::Ref<ISurvey>> surveys_;  // by row, while the list is open
  com::Ref<ISurvey> shown_;
  com::Ref<IHostCompletion> completion_;
};

}  // namespace survey_editor

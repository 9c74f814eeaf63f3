// The survey explorer: a pane beside the map.
#pragma once

#include <memory>

#include "com/object.h"
#include "idl/host_application.h"
#include "idl/survey_editor.h"
#include "idl/survey_editor_private.h"
#include "survey_editor/explorer/explorer_window.h"

namespace survey_editor {

class Explorer final : public com::Face<ISurveyExplorer, IExplorerForm, IHostPaneOwner> {
 public:
  struct Owner : ExplorerWindow::Owner {
    virtual IHostApplication* application() = 0;
    virtual IUOMSupport* units() = 0;
    virtual void ExplorerOpened() = 0;   // its window is there, its place for tools is still empty
    virtual void ExplorerCloses() = 0;   // the tool's form goes back
    virtual void StoredElsewhere() = 0;  // past the editor's sketch
    virtual com::Ref<IResultSetDef> SelectionOfObject() = 0;  // with its form shown; null: none

   protected:
    ~Owner() = default;
  };
  Explorer(IUnknown* editor, Owner* owner) : Face(editor), owner_(owner) {}

  ExplorerWindow* window() const { return window_.get(); }  // null while it is closed
  DetailArea* detail() const { return window_ ? &window_->detail() : nullptr; }
  // The search stands in its place. Nobody would see what a click or a key changes there.
  bool coversForm() const { return window_ && window_->searching(); }
  bool tracksKeys() const { return !suspended_ && !coversForm(); }

  HRESULT get_IsOpen(VARIANT_BOOL* Open) override;
  HRESULT get_IsActive(VARIANT_BOOL* Active) override;
  HRESULT Open() override;
  HRESULT Activate() override;
  HRESULT Close() override;
  HRESULT Refresh() override;
  HRESULT HasSelection(VARIANT_BOOL* HasSelection) override;
  HRESULT get_Selection(IResultSetDef** Selection) override;
  HRESULT SuspendAcceleratorTracking(VARIANT_BOOL DoSuspend) override;
  HRESULT put_ToolbarVisible(VARIANT_BOOL ToolbarVisible) override;
  HRESULT get_ToolbarVisible(VARIANT_BOOL* Visible) override;

  HRESULT AskToLeave(VARIANT_BOOL* MayLeave) override;

  HRESULT OnPaneClosed(int32_t hWnd) override;

 private:
  Owner* owner_;
  std::unique_ptr<ExplorerWindow> window_;
  com::Ref<IHostPanes> panes_;
  bool suspended_ = false;
  bool barVisible_ = true;
};

}  // namespace survey_editor

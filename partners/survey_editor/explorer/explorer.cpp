/*
 * Answers the COM calls for the explorer pane: opens and closes its window, docks it with the host
 * and reports what is selected. The explorer counts as open while window_ is set. Open hands the
 * window's handle to the host's panes, Close takes it out again before destroying the window, and
 * OnPaneClosed ends in Close unless the owner refuses to leave a form. What is shown and selected
 * belongs to the owner, so it can be asked for without a window.
 */
#include "survey_editor/explorer/explorer.h"

#include "com/answer.h"
#include "os/resources.h"
#include "survey_editor/resource_ids.h"

namespace survey_editor {

HRESULT Explorer::get_IsOpen(VARIANT_BOOL* Open) {
  return com::Answer(window_ ? VARIANT_TRUE : VARIANT_FALSE, Open);
}

HRESULT Explorer::get_IsActive(VARIANT_BOOL* Active) {
  if (!Active) return E_POINTER;
  const ui::HWND focus = ui::GetFocus();
  const bool inside = window_ && focus && (focus == window_->hwnd() || ui::IsChild(window_->hwnd(), focus));
  *Active = inside ? VARIANT_TRUE : VARIANT_FALSE;
  return S_OK;
}

HRESULT Explorer::Open() {
  return com::Guard([&]() -> HRESULT {
    if (!window_) {
      int32_t main = 0;
      IHostApplication* const application = owner_->application();
      panes_ = com::Query<IHostPanes>(application);
      if (!panes_ || FAILED(application->get_hWnd(&main))) return E_UNEXPECTED;
      auto window = std::make_unique<ExplorerWindow>(owner_, owner_->units());
      if (!window->Open(static_cast<ui::HWND>(main), application)) return E_FAIL;
      const com::String title(os::Text(IDS_EXPLORER));
      // Until the host has taken the pane, only the local pointer holds the window: after a
      // failure window_ is still null and Open can be tried again.
      RETURN_IF_FAILED(panes_->Add(title.get(), static_cast<int32_t>(window->hwnd()), hostPaneRight, this));
      window->ShowBar(barVisible_);
      window_ = std::move(window);
      RETURN_IF_FAILED(panes_->Show(static_cast<int32_t>(window_->hwnd())));
      owner_->ExplorerOpened();
    }
    return Activate();
  });
}

HRESULT Explorer::Activate() {
  if (!window_) return S_FALSE;
  window_->TakeFocus();
  return S_OK;
}

HRESULT Explorer::Close() {
  if (!window_) return S_OK;
  // Has to happen while the rows are still there; the selection is kept in the owner's result set,
  // not in the window.
  window_->ReadSelection();
  owner_->ExplorerCloses();
  // From here on window_ is null, so a call that comes back while the host hides and removes the
  // pane, such as OnPaneClosed, finds the explorer closed and does nothing.
  const std::unique_ptr<ExplorerWindow> window = std::move(window_);
  const int32_t handle = static_cast<int32_t>(window->hwnd());
  if (panes_) {
    panes_->Hide(handle);
    panes_->Remove(handle);
  }
  panes_.Reset();
  window->Destroy();
  owner_->FocusMoved();
  return S_OK;
}

HRESULT Explorer::AskToLeave(VARIANT_BOOL* MayLeave) {
  if (!MayLeave) return E_POINTER;
  return com::Guard([&] { return com::Answer(owner_->MayLeaveForm(), MayLeave); });
}

HRESULT Explorer::OnPaneClosed(int32_t hWnd) {
  if (!window_ || static_cast<ui::HWND>(hWnd) != window_->hwnd()) return S_OK;
  if (window_->HoldsTyped()) {
    // The pane is shown again before the owner is asked, so the form with the typed input is in
    // sight; if the owner refuses, it stays open.
    panes_->Show(hWnd);
    if (!owner_->MayLeaveForm()) return S_OK;
  }
  return Close();
}

HRESULT Explorer::Refresh() {
  return com::Guard([&] { owner_->StoredElsewhere(); });
}

HRESULT Explorer::HasSelection(VARIANT_BOOL* HasSelection) {
  if (!HasSelection) return E_POINTER;
  *HasSelection = VARIANT_FALSE;
  return com::Guard([&] {
    bool any = false;
    if (owner_->shown().InDetail()) {
      any = static_cast<bool>(owner_->SelectionOfObject());
    } else if (const ResultSet* set = owner_->shown().set()) {
      // Brings only the shown list up to date; the others keep the selection they have stored.
      if (window_) window_->ReadSelection();
      for (const ObjectList& list : set->lists) any = any || !list.selected.empty();
    }
    *HasSelection = any ? VARIANT_TRUE : VARIANT_FALSE;
  });
}

HRESULT Explorer::get_Selection(IResultSetDef** Selection) {
  if (!Selection) return E_POINTER;
  *Selection = nullptr;
  return com::Guard([&]() -> HRESULT {
    if (owner_->shown().InDetail()) return owner_->SelectionOfObject().CopyTo(Selection);
    com::Ref<IMultiObjectResultSetDef> selection;
    if (window_) window_->ReadSelection();
    if (const ResultSet* set = owner_->shown().set()) RETURN_IF_FAILED(DefineSelection(*set, &selection));
    return selection.CopyTo(Selection);
  });
}

HRESULT Explorer::SuspendAcceleratorTracking(VARIANT_BOOL DoSuspend) {
  suspended_ = DoSuspend != VARIANT_FALSE;
  return S_OK;
}

HRESULT Explorer::put_ToolbarVisible(VARIANT_BOOL ToolbarVisible) {
  barVisible_ = ToolbarVisible != VARIANT_FALSE;
  if (window_) window_->ShowBar(barVisible_);
  return S_OK;
}

HRESULT Explorer::get_ToolbarVisible(VARIANT_BOOL* Visible) { return com::Answer(barVisible_, Visible); }

}  // namespace survey_editor

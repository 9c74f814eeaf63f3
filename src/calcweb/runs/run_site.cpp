/*
 * Links a run to the editor: its sketch, the log of the network, the cancel flag and the tool on
 * show. ToolOf gives null while no details are shown, and then StoreTyped and RefreshTool do
 * nothing and HoldsTyped is false. Logging, keeping and closing an operation use the network and
 * the sketch unchecked, so CanEdit has to be true before them.
 */
#include "calcweb/runs/run_site.h"

#include <atomic>

#include "calcweb/choice.h"
#include "calcweb/reasons.h"
#include "calcweb/resource_ids.h"
#include "calcweb/runs/one_computation.h"
#include "os/resources.h"
#include "ui/dialogs/dialog.h"

namespace calcweb {

// Null while a list is shown.
static com::Ref<ISurveyEditorTool> ToolOf(ISurveyEditor* editor) {
  com::Ref<ISurveyEditorTool> tool;
  if (ShowsDetails(editor)) editor->get_ActiveTool(tool.Out());
  return tool;
}

void StoreTyped(ISurveyEditor* editor) {
  voskSurveyObjectEditingState state{};
  if (!CanEdit(editor)) return;
  if (const auto shown = ToolOf(editor).As<IActiveObjectEditingState>()) shown->UpdateEditing(&state);
}

void RunSite::RefreshTool() const {
  voskSurveyObjectDataState state{};
  if (const auto shown = ToolOf(editor).As<IActiveObjectDataState>()) shown->UpdateData(&state);
}

bool RunSite::HoldsTyped() const {
  int32_t form = 0;
  const auto shown = ToolOf(editor).As<ISurveyExplorerDetailView>();
  return shown && SUCCEEDED(shown->get_hWnd(&form)) && ui::FindTyped(static_cast<ui::HWND>(form));
}

bool RunSite::CanEdit() const { return sketch && network && calcweb::CanEdit(editor); }

// The flag belongs to the caller and may change during a run, so it is loaded atomically at each
// call.
bool RunSite::IsCancelled() const { return std::atomic_ref(*cancel).load() != VARIANT_FALSE; }

com::Ref<IHostWorkspace> RunSite::EditedWorkspace() const {
  com::Ref<IHostWorkspace> workspace;
  if (sketch) sketch->get_EditWorkspace(workspace.Out());
  return workspace;
}

void RunSite::Log(std::u16string_view text) const {
  network->AddInfo(com::String(text).get(), VARIANT_FALSE);
}
void RunSite::LogEmptyLine() const { network->AddInfo(nullptr, VARIANT_FALSE); }

HRESULT RunSite::Keep(IComputation* computation) const {
  // The computation and all that it changes are added before the update, so they are stored
  // together.
  sketch->AddObject(computation);
  for (const com::Ref<ISurveyObject>& object : ChangedBy(computation)) sketch->AddObject(object);
  // Now, as the next computation compares its time with what is stored.
  const HRESULT stored = sketch->UpdateObjects();
  // The reasons are logged here, so a caller may pass over the result.
  if (FAILED(stored)) {
    for (const std::u16string& reason : TakeReasons()) Log(reason);
  }
  return stored;
}

HRESULT RunSite::StopOperation(int name) const {
  // With 0 for a name the operation is closed under an empty text.
  const HRESULT stopped = sketch->StopOperation(com::String(name ? os::Text(name) : std::u16string()).get());
  if (FAILED(stopped)) Log(os::Text(IDS_TAKEN_BACK));
  return stopped;
}

}  // namespace calcweb

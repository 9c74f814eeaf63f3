/*
 * Starts a link run and shows what it left undecided. LinkCommand asks for the settings, writes
 * them to the extension and has it detect conflicts inside an edit operation. The extension keeps
 * the conflicts, so their number is read from it afterwards and decides whether the window opens.
 * ShowConflictsCommand opens the same window later from the same stored conflicts.
 */
#include "linkwright/commands/link_command.h"

#include "common/commands/command_bars.h"
#include "common/editing/editor_operation.h"
#include "linkwright/commands/link_dialog.h"
#include "linkwright/update/feature_update.h"

namespace linkwright {

using com::Ref;

static constexpr common::CommandTexts kLink =
    Texts(u"Benchwise_LinkCommand", IDS_LINK, IDS_LINK_TIP, IDS_LINK_MESSAGE, 5002, IDB_LINK);
static constexpr common::CommandTexts kShow =
    Texts(u"Benchwise_ShowLinkConflicts", IDS_CONFLICTS, IDS_CONFLICTS_TIP, IDS_CONFLICTS_MESSAGE, 5004,
          IDB_CONFLICTS);

static HRESULT ShowConflicts(ILinkCommandExtension* commands, IHostApplication* application) {
  Ref<ILinkConflictDlg> window;
  RETURN_IF_FAILED(commands->get_LinkConflictDialog(window.Out()));
  // Has to come before Show: without an application the dialog shows nothing and still returns
  // S_OK.
  RETURN_IF_FAILED(window->put_Application(application));
  return window->Show(ui::SW_SHOW);
}

// ---- the run

LinkCommand::LinkCommand() : FeatureCommand(kLink) {}

HRESULT LinkCommand::OnClick() {
  const Ref<ILinkCommandExtension> commands = FindLinkCommands(editor());
  Ref<IHostEnumFeature> features;
  double tolerance = 0;
  VARIANT_BOOL coincident = VARIANT_FALSE;
  int32_t conflicts = 0;
  if (!commands) return E_FAIL;
  RETURN_IF_FAILED(commands->get_LinkTolerance(&tolerance));
  RETURN_IF_FAILED(commands->get_LinkCoincident(&coincident));
  LinkDialog dialog(tolerance, coincident != VARIANT_FALSE);
  // Cancelling counts as success and leaves the stored settings as they were.
  if (dialog.DoModal(0) != ui::IDOK) return S_OK;
  // Both settings must be stored before Run, because the detection gets only the features and
  // takes the tolerance and the coincidence option from the extension.
  RETURN_IF_FAILED(commands->put_LinkTolerance(dialog.tolerance()));
  RETURN_IF_FAILED(commands->put_LinkCoincident(dialog.coincident() ? VARIANT_TRUE : VARIANT_FALSE));
  RETURN_IF_FAILED(editor()->get_SelectedFeatures(features.Out()));
  RETURN_IF_FAILED(Run(commands, features));
  RETURN_IF_FAILED(commands->get_CountConflicts(&conflicts));
  if (conflicts == 0)  // silence would mean that they are linked
    return com::Guard([&] { return FeatureUpdate(surveys(), features).ReadSome(); });
  RETURN_IF_FAILED(ShowConflicts(commands, application()));
  common::TakeTool(application(),
                   CLSID_LinkTool);  // also when it is the current one: it has to find the window
  return S_OK;
}

HRESULT LinkCommand::Run(ILinkCommandExtension* commands, IHostEnumFeature* features) {
  const ui::WaitCursor wait;
  const auto run = com::Query<ILinkConflictDetection>(commands);
  // A missing detection interface becomes E_FAIL inside the operation, so EditFeatures learns of
  // it like of a failed run.
  return common::EditFeatures(editor(), os::Text(IDS_UPDATE_STEP), common::LinkReaction::kNoNewLinks,
                              [&] { return run ? run->DetectConflicts(features) : E_FAIL; });
}

// ---- its conflicts

ShowConflictsCommand::ShowConflictsCommand() : FeatureCommand(kShow) {}

// Replaces the base class's condition, so no selection is needed. The path kept from the last run
// must equal that of the edited workspace: after a run in one workspace, the command is off while
// another is edited. get_Enabled has checked surveys() before it calls this.
bool ShowConflictsCommand::CanRun() {
  const Ref<ILinkCommandExtension> commands = FindLinkCommands(editor());
  const Ref<IHostWorkspace> workspace = surveys()->workspace();
  com::String ofRun, edited;
  return commands && workspace && SUCCEEDED(commands->get_EditWorkspace(ofRun.Out())) &&
         SUCCEEDED(workspace->get_PathName(edited.Out())) && ofRun == edited;
}

HRESULT ShowConflictsCommand::OnClick() {
  const Ref<ILinkCommandExtension> commands = FindLinkCommands(editor());
  return commands && surveys()->workspace() ? ShowConflicts(commands, application()) : S_OK;
}

}  // namespace linkwright

/*
 * Offers the import in the map editor, explains a grey button and runs the wizard. OnCreate finds
 * the two editor extensions on which all later checks rest. MayImport decides on the button: no
 * other workspace may be in edit, a shared dataset must already be edited in the survey editor,
 * and at least one survey must be free. A click starts editing first, then lists the free surveys
 * and shows the pages; the file is imported while the wizard is still open.
 */
#include "common/commands/survey_extensions.h"
#include "common/editing/edit_bracket.h"
#include "common/identifiers.h"
#include "common/surveys/lock_state.h"
#include "idl/transfercore.h"
#include "transferdesk/commands/map_commands.h"
#include "transferdesk/commands/wizard.h"
#include "transferdesk/coordinate_systems.h"
#include "transferdesk/resource_ids.h"
#include "transferdesk/runs/import_run.h"
#include "transferdesk/runs/run_messages.h"
#include "transferdesk/survey_set.h"

namespace transferdesk {
namespace {

constexpr common::CommandTexts kMapImportTexts = {.name = u"Benchwise_CorvaneImport",
                                                  .caption = IDS_IMPORT,
                                                  .tooltip = IDS_IMPORT_TIP,
                                                  .message = IDS_IMPORT_MESSAGE,
                                                  .category = IDS_MAP_CATEGORY,
                                                  .helpFile = IDS_HELP_FILE,
                                                  .helpContext = 4003,
                                                  .bitmap = IDB_IMPORT};

// S_OK if the survey is neither locked nor deleted, S_FALSE if it is either, a failure if that
// can't be read. MayImport and ListSurveys both ask it, so the button and the wizard agree on
// which surveys count.
HRESULT IsFree(ISurvey* survey) {
  VARIANT_BOOL locked = VARIANT_TRUE, deleted = VARIANT_TRUE;
  RETURN_IF_FAILED(survey->IsLocked(&locked));
  RETURN_IF_FAILED(survey->IsDeleted(&deleted));
  return locked || deleted ? S_FALSE : S_OK;
}

}  // namespace

MapImportCommand::MapImportCommand() : MapCommand(kMapImportTexts) {}

HRESULT MapImportCommand::OnCreate(IUnknown* Hook) {
  com::Ref<IHostIdentifier> clsid;
  com::Ref<IHostExtension> extension;
  RETURN_IF_FAILED(MapCommand::OnCreate(Hook));
  // The base answers S_OK even for a hook that is no application, so this has to be checked before
  // the extensions are looked up.
  if (!application()) return E_FAIL;
  RETURN_IF_FAILED(common::CreateUID(CLSID_HostEditor, &clsid));
  RETURN_IF_FAILED(application()->FindExtension(clsid, extension.Out()));
  hostEditor_ = extension.As<IHostEditor>();
  // A search that succeeds but finds nothing is accepted: hostEditor_ stays null, and MayImport
  // then leaves the button grey. Only an extension of the wrong kind is an error.
  if (extension && !hostEditor_) return E_FAIL;
  return common::FindSurveyExtension(Hook, CLSID_SurveyEditor, &surveyEditor_);
}

// Says why it is grey. That of the export can't: the menu tells the two exports apart by it.
HRESULT MapImportCommand::get_Message(BSTR* Message) {
  common::SurveyLayer selected;
  VARIANT_BOOL may = VARIANT_FALSE;
  // Only S_FALSE gets this text. A failure leaves the dataset null, for which IsAnotherEdited
  // answers false.
  if (SelectedLayer(&selected) == S_FALSE) return com::CopyText(os::Text(IDS_NO_SURVEY_LAYER), Message);
  if (IsAnotherEdited(selected.dataset)) return com::CopyText(os::Text(IDS_NOT_EDITED), Message);
  // Locks are named as the reason only for a shared dataset, and only if the check itself went
  // through and said no. After a failed check the usual message appears.
  const bool isGrey = common::IsShared(selected.dataset) && SUCCEEDED(MayImport(&may)) && !may;
  return isGrey ? com::CopyText(os::Text(IDS_NOT_LOCKED), Message) : MapCommand::get_Message(Message);
}

// What came into this one then would be saved at once, and nobody could undo it.
bool MapImportCommand::IsAnotherEdited(ISurveyDataset* dataset) const {
  // False when no workspace is in edit: then the click starts editing by itself.
  com::Ref<IHostWorkspace> edited;
  if (hostEditor_) hostEditor_->get_EditWorkspace(edited.Out());
  return edited && dataset && !common::IsEdited(dataset);
}

HRESULT MapImportCommand::get_Enabled(VARIANT_BOOL* Enabled) {
  if (!Enabled) return E_POINTER;
  *Enabled = VARIANT_FALSE;
  return common::SurveysAreEnabled() ? com::Guard([&] { return MayImport(Enabled); }) : S_OK;
}

// In a database of many users the editor must hold the locks of its surveys.
HRESULT MapImportCommand::MayImport(VARIANT_BOOL* may) const {
  common::SurveyLayer selected;
  com::Ref<IEnumSurvey> surveys;
  voskSurveyEditState state = voskSurveyStateNotEditing;
  if (!application()) return E_UNEXPECTED;
  // A missing editor means no, not an error; `may` stays as get_Enabled and get_Message set it,
  // which is VARIANT_FALSE.
  if (!hostEditor_ || !surveyEditor_) return S_OK;
  if (const HRESULT found = SelectedLayer(&selected); found != S_OK) return FAILED(found) ? found : S_OK;
  if (IsAnotherEdited(selected.dataset)) return S_OK;
  surveyEditor_->get_EditState(&state);
  // `state` starts as not editing, so if it can't be read a shared dataset stays grey.
  if (common::IsShared(selected.dataset) && state != voskSurveyStateEditing) return S_OK;
  selected.dataset->SearchSurveys(nullptr, surveys.Out());
  if (!surveys) return E_UNEXPECTED;
  // Ends at the first free survey. `may` must be false on entry, or the loop wouldn't look at any.
  for (com::Ref<ISurvey> survey; !*may && surveys->Next(survey.Out()) == S_OK && survey;) {
    if (IsFree(survey) == S_OK) *may = VARIANT_TRUE;
  }
  return S_OK;
}

HRESULT MapImportCommand::OnClick() {
  return application() ? com::Guard([&] { return Show(); }) : E_UNEXPECTED;
}

HRESULT MapImportCommand::Show() {
  const ui::HWND window = Window();
  common::SurveyLayer selected;
  com::Ref<IHostWorkspace> workspace;
  com::Ref<ISurvey> first;
  bool editable = false;
  // New at every click, so unlike the export it starts without the choices of the last run.
  RETURN_IF_FAILED(NewDefinition(voskSurveyDataImport, &definition_));
  if (const HRESULT found = SelectedLayer(&selected); found != S_OK) return FAILED(found) ? found : S_OK;
  selected.dataset->GetWorkspace(workspace.Out());
  // Editing must be on before the wizard opens, because finishing the wizard imports at once. If
  // the workspace can't be edited, the click ends here.
  common::StartEditingWorkspace(workspace, &editable, os::ModuleResources(), IDS_IMPORT_OPERATION, true);
  if (!editable) return E_FAIL;

  com::Ref<SurveySet> surveys;
  RETURN_IF_FAILED(ListSurveys(selected, IsFree, &surveys));
  // An empty set leaves `first` null. The user is told so, as the button may have been on for a
  // survey that is no longer free.
  surveys->Next(first.Out());
  if (!first) {
    RunMessages(IDS_IMPORT_CAPTION).Say(os::Text(IDS_NO_SURVEYS));
    return E_FAIL;
  }
  const auto formats = surveyEditor_.As<IUOMSupport>();
  if (!formats) return E_FAIL;
  // For a survey without a system the setter refuses the null, and the new definition simply has
  // no reference yet.
  definition_->putref_SpatialReference(ReferenceOf(first));
  definition_->putref_SurveyCollection(surveys);
  definition_->putref_Application(application());
  // The definition must come first, as ShowWizard looks there for IChosenFormat. If ImportFile
  // fails, onFinish answers false and the wizard stays open with its choices.
  return ShowWizard({.objects = {definition_, formats},
                     .pages = {CLSID_SurveySelectionPP, CLSID_DataExchangeGeneralPP, CLSID_SpatialReferencePP,
                               CLSID_PrefixSeparatorAndLogFileSettingPP, CLSID_DataExchangeLogFileSettingPP},
                     .title = IDS_IMPORT_WIZARD,
                     .owner = window,
                     .onFinish = [&] { return SUCCEEDED(ImportFile(definition_)); }});
}

}  // namespace transferdesk

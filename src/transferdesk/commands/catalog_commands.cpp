/*
 * Runs import and export for the survey selected in the catalog. The base class finds the survey
 * on a click and passes it to `Run`, which fills a new definition and opens a wizard on it; the
 * work itself is done in the wizard's `onFinish`. Import also needs an editable workspace and a
 * `HeldSurvey`, which keeps the survey locked until `Run` returns. Export takes no lock.
 */
#include "transferdesk/commands/catalog_commands.h"

#include "com/module.h"
#include "common/editing/edit_bracket.h"
#include "common/surveys/lock_state.h"
#include "common/values/filled_text.h"
#include "idl/host_application.h"
#include "idl/survey_engine.h"
#include "idl/treehost.h"
#include "transferdesk/collection/survey_export.h"
#include "transferdesk/commands/wizard.h"
#include "transferdesk/coordinate_systems.h"
#include "transferdesk/resource_ids.h"
#include "transferdesk/runs/import_run.h"
#include "transferdesk/runs/run_messages.h"
#include "transferdesk/survey_set.h"

namespace transferdesk {
namespace {

constexpr common::CommandTexts kImport = {.name = u"Benchwise_PellionImport",
                                          .caption = IDS_IMPORT,
                                          .tooltip = IDS_IMPORT_TIP,
                                          .message = IDS_IMPORT_MESSAGE,
                                          .category = IDS_CATALOG_CATEGORY,
                                          .helpFile = IDS_HELP_FILE,
                                          .helpContext = 4001,
                                          .bitmap = IDB_IMPORT};
constexpr common::CommandTexts kExport = {.name = u"Benchwise_PellionExport",
                                          .caption = IDS_EXPORT,
                                          .tooltip = IDS_EXPORT_TIP,
                                          .message = IDS_EXPORT_MESSAGE,
                                          .category = IDS_CATALOG_CATEGORY,
                                          .helpFile = IDS_HELP_FILE,
                                          .helpContext = 4000};

// A survey in the hands of this import: locked, unless the user has locked it himself, and marked as being
// edited. All of it ends with the object, whatever happened in between.
class HeldSurvey {
 public:
  // Keeps a plain pointer to the survey, so the caller's reference must outlive this object.
  // `lock_` is null if the survey has no such interface; `Take` fails then.
  explicit HeldSurvey(ISurvey* survey) : survey_(survey), lock_(com::Query<ISurveyLock>(survey)) {}
  // Undoes `Take` in reverse: editing ends while the lock still stands. The flags tell how far
  // `Take` came, and neither is set while `lock_` is null.
  ~HeldSurvey() {
    if (editing_) lock_->StopEditingLock();
    if (locked_) lock_->Unlock();
  }
  // A copy would stop editing and unlock a second time.
  HeldSurvey(const HeldSurvey&) = delete;
  HeldSurvey& operator=(const HeldSurvey&) = delete;

  // A failure because of somebody else has been told to the user.
  HRESULT Take() {
    VARIANT_BOOL corrected = VARIANT_FALSE, notMine = VARIANT_TRUE;
    if (!lock_ || FAILED(lock_->ValidateEditLock(&corrected)) || FAILED(survey_->IsLocked(&notMine)))
      return E_FAIL;
    // True also when nobody holds a lock yet; `Lock` tells these cases apart.
    if (notMine) {
      RETURN_IF_FAILED(Lock());
    } else {
      com::String comment;  // of an import that was killed, or the user's own
      lock_->get_Comment(comment.Out());
      // The comment tells whose lock it is. If it is the text that `Lock` writes, an import has
      // left the lock behind, and it is taken over and released at the end. With another comment
      // it is the user's own and stays.
      locked_ = comment.view() == os::Text(IDS_LOCKED_FOR_IMPORT);
    }
    // If this fails after `Lock` has succeeded, `locked_` is set and `editing_` is not: the
    // destructor then unlocks without ending an edit that never began.
    if (FAILED(common::StartEditing(lock_))) return Refuse(os::Text(IDS_EDITED_ELSEWHERE));
    editing_ = true;
    return S_OK;
  }

 private:
  // Returns E_FAIL whatever the text, so that callers can tell the user and leave in one
  // statement.
  static HRESULT Refuse(const std::u16string& text) {
    RunMessages(IDS_IMPORT_OPERATION).Say(text);
    return E_FAIL;
  }
  HRESULT Lock() {
    voskSurveyLockState state = voskSurveyLockStateUnknown;
    com::String holder;
    RETURN_IF_FAILED(lock_->get_LockState(&state));
    if (state == voskSurveyLockStateNone) {
      RETURN_IF_FAILED(lock_->Lock());
      // Set before the comment is written, so that the lock is released whatever happens to the
      // comment.
      locked_ = true;
      lock_->put_Comment(com::String(os::Text(IDS_LOCKED_FOR_IMPORT)).get());
      return S_OK;
    }
    // The lock belongs to the same user, who is editing the survey in another place. Naming him as
    // the holder would not help him, hence the separate text.
    if (state == voskSurveyLockStateCurrentUserEditLock) return Refuse(os::Text(IDS_EDITED_ELSEWHERE));
    lock_->get_LockedBy(holder.Out());
    return Refuse(common::FilledText(IDS_LOCKED_BY, {holder}));
  }

  ISurvey* survey_;
  com::Ref<ISurveyLock> lock_;
  bool locked_ = false, editing_ = false;
};

}  // namespace

// Any failure on the way counts as switched off, so the commands are greyed out rather than
// reporting an error.
bool SurveysAreEnabledInCatalog() {
  com::Ref<IHostExtensionConfig> door;  // the running one
  HostExtensionState state = hostExtensionDisabled;
  return SUCCEEDED(com::CreateObject(CLSID_PellionSurveyExtension, &door)) &&
         SUCCEEDED(door->get_State(&state)) && state == hostExtensionEnabled;
}

HRESULT FindSelectedSurvey(IHostCatalogApplication* application, com::Ref<ISurvey>* survey) {
  com::Ref<IHostCatalogSelectionSet> selection;
  com::Ref<IHostCatalogObject> object;
  com::Ref<IHostDataset> dataset;
  int32_t count = 0;
  // More than one selected object is refused. A count of 0 passes, and the selected object alone
  // decides.
  if (!application || FAILED(application->get_Selection(selection.Out())) || !selection ||
      FAILED(selection->get_Count(&count)) || count > 1 ||
      FAILED(application->get_SelectedObject(object.Out()))) {
    return E_FAIL;
  }
  const auto entry = object.As<IGxSurvey>();
  if (!entry) return E_FAIL;
  // The selection is a survey, but its dataset can't be opened: S_FALSE with `*survey` untouched.
  // `OnClick` therefore tests the pointer and not the result.
  if (FAILED(entry->get_Dataset(dataset.Out()))) return S_FALSE;
  *survey = dataset.As<ISurvey>();
  return *survey ? S_OK : E_FAIL;
}

CatalogImportCommand::CatalogImportCommand() : CatalogCommand(kImport) {}

HRESULT CatalogImportCommand::Run(const com::Ref<ISurvey>& survey) {
  com::Ref<IHostWorkspace> workspace;
  com::Ref<IStdDevSurveyCoordinate> quality;
  bool editable = false;
  survey->GetWorkspace(workspace.Out());
  common::StartEditingWorkspace(workspace, &editable, os::ModuleResources(), IDS_IMPORT_OPERATION, true);
  if (!editable) return E_FAIL;
  // Declared ahead of the definition and the wizard, so that every return below, including a
  // failed one, gives the survey back.
  HeldSurvey held(survey);
  RETURN_IF_FAILED(held.Take());
  RETURN_IF_FAILED(NewDefinition(voskSurveyDataImport, &definition_));
  RETURN_IF_FAILED(com::CreateObject(CLSID_SurveyCoordinate, &quality));
  definition_->putref_PointQuality(quality);
  definition_->putref_Survey(survey);
  definition_->putref_SpatialReference(ReferenceOf(survey));
  // `onFinish` uses the member `definition_`, the same object that the pages edit, so the import
  // sees what the user has entered.
  return ShowWizard({.objects = {definition_},
                     .pages = {CLSID_DataExchangeGeneralPP, CLSID_SpatialReferencePP,
                               CLSID_PrefixSeparatorAndLogFileSettingPP, CLSID_DataExchangeLogFileSettingPP},
                     .title = IDS_IMPORT_WIZARD,
                     .onFinish = [&] { return SUCCEEDED(ImportFile(definition_)); }});
}

CatalogExportCommand::CatalogExportCommand() : CatalogCommand(kExport) {}

HRESULT CatalogExportCommand::Run(const com::Ref<ISurvey>& survey) {
  const auto surveys = com::Make<SurveySet>();
  surveys->Add(survey);
  RETURN_IF_FAILED(NewDefinition(voskSurveyDataExport, &definition_));
  // The survey goes in twice: as a set of one and as the single survey. `ExportSurvey` collects
  // from the single one.
  definition_->putref_SurveyCollection(surveys);
  definition_->putref_Survey(survey);
  definition_->putref_SpatialReference(ReferenceOf(survey));
  return ShowWizard({.objects = {definition_},
                     .pages = {CLSID_SurveySelectionPP, CLSID_DataExchangeGeneralPP, CLSID_SpatialReferencePP,
                               CLSID_CoordinateUnitAndRoundingPP, CLSID_DataExchangeLogFileSettingPP},
                     .title = IDS_EXPORT_WIZARD,
                     .onFinish = [&] { return ExportSurvey(definition_); }});
}

}  // namespace transferdesk

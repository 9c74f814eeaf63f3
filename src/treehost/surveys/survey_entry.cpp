/*
 * Carries out what the catalog asks of a single survey: its picture, renaming, deletion and the
 * property sheet. Delete() works from the outcome that DeleteSurveysOf() stamps on the entry, in
 * its own call or in an earlier one for the same selection. EditProperties() takes an Access when
 * the sheet opens and a fresh one before changes are applied, as locks can change in between.
 * Applied changes are stored from the sheet's events, and their result becomes that of the method.
 */
#include "treehost/surveys/survey_entry.h"

#include <optional>

#include "com/errors.h"
#include "com/events.h"
#include "common/editing/edit_bracket.h"
#include "common/errors.h"
#include "common/packages/computation_settings.h"
#include "common/surveys/extension_pages.h"
#include "common/surveys/lock_state.h"
#include "common/values/filled_text.h"
#include "idl/fieldpages.h"
#include "ui/dialogs/property_page.h"

namespace treehost {

host::EntryPictures SurveyEntry::Pictures() {
  if (!IsHidden(Entry())) return kPictures;
  return {IDB_SURVEY_HIDDEN, IDB_SURVEY_HIDDEN, IDB_SURVEY_HIDDEN_LARGE, IDB_SURVEY_HIDDEN_LARGE};
}

HRESULT SurveyEntry::Rename(BSTR NewName) {
  RETURN_IF_FAILED(Open());
  RETURN_IF_FAILED(CanEdit(object()));
  RETURN_IF_FAILED(object()->Rename(NewName));
  // Unlike a folder or dataset, a survey has no entries below it that would need making anew.
  RETURN_IF_FAILED(TakeNewName());
  AnnounceChange();
  return S_OK;
}

HRESULT SurveyEntry::Delete() {
  if (!Attached()) return S_FALSE;  // it went with its folder
  // Without an outcome this entry is the first of its batch to be asked, and starts it.
  if (!outcome_) {
    RETURN_IF_FAILED(Open());
    RETURN_IF_FAILED(CanEdit(object()));
    RETURN_IF_FAILED(DeleteSurveysOf(Entry(), catalog()));
  }
  // Outcome and reason are taken and cleared together, so a later deletion starts afresh. An entry
  // that got no stamp counts as refused.
  const int32_t outcome = std::exchange(outcome_, std::nullopt).value_or(E_FAIL);
  const com::Ref<IErrorInfo> reason = std::exchange(reason_, nullptr);
  if (outcome < 0) {
    // ExplainRefusal() reads the reason from the thread's error information, so it has to be put
    // back there.
    com::SetErrorInfo(reason);
    return ExplainRefusal(outcome, Entry());
  }

  // Kept for UpdateFolder(), since the entry may have no parent by then.
  const com::Ref<IHostCatalogObject> folder = parent();
  const com::Ref<IHostCatalog> tree = catalog();
  Disconnect();
  // Others use its points: the entry stays in the tree, marked as deleted so that it shows as
  // hidden.
  if (outcome == 1) {
    com::Ref<IHostDatasetName> name;
    get_DatasetName(name.Out());
    if (const auto survey = name.As<ISurveyName>()) survey->put_IsDeleted(VARIANT_TRUE);
    AnnounceChange();
  } else {
    RETURN_IF_FAILED(LeaveParent());
  }
  // This may have been the last live survey in its folder.
  UpdateFolder(folder, tree);
  return outcome == 1 ? S_FALSE : S_OK;
}

namespace {

// Whether the user may change a survey just now.
struct Access {
  Access(IHostWorkspace* workspace, ISurveyLock* lock) {
    // The error information is picked up at once, before the lock calls below can replace it.
    result = common::StartEditingWorkspace(workspace, &editable, os::ModuleResources(), 0, false);
    com::GetErrorInfo(&reason);
    // The state is read only after a successful refresh; otherwise it stays unknown, which makes
    // the sheet read-only.
    if (editable && SUCCEEDED(common::RefreshLock(lock))) lock->get_LockState(&state);
  }
  HRESULT result = S_OK;  // of the try to edit its workspace
  com::Ref<IErrorInfo> reason;
  bool editable = false;
  voskSurveyLockState state = voskSurveyLockStateUnknown;  // also when it can't be read
};

std::u16string TitleOf(const Access& access) {
  const std::u16string title = os::Text(IDS_SURVEY_PROPERTIES);
  if (access.state == voskSurveyLockStateCurrentUser) return title;
  // Denied access goes before the lock state. A workspace that can't be edited for another reason
  // leaves the state unknown and gets the in-use title.
  return common::FilledText(access.result == E_ACCESSDENIED           ? IDS_READ_ONLY_TITLE
                            : access.state == voskSurveyLockStateNone ? IDS_UNLOCKED_TITLE
                                                                      : IDS_IN_USE_TITLE,
                            {title});
}

// The user may have begun to edit the survey on a map while its sheet was open, and the map would go on with
// the former settings. A survey without a lock is in nobody's hands: the sheet itself gives the lock back.
bool IsInUse(const Access& access) {
  return !access.editable || access.state == voskSurveyLockStateDifferentUser ||
         access.state == voskSurveyLockStateCurrentUserEditLock;
}

bool IsChanged(IPropertyDlg* sheet) {
  int32_t count = 0;
  sheet->get_PageCount(&count);
  for (int32_t i = 0; i < count; ++i) {
    com::Ref<IPropertyPage> page;
    // A clean page answers S_FALSE, which is a success code, so the test must be for S_OK.
    if (SUCCEEDED(sheet->get_Page(i, page.Out())) && page->IsPageDirty() == S_OK) return true;
  }
  return false;
}

}  // namespace

HRESULT SurveyEntry::EditProperties(int32_t ParentWindow) {
  const auto survey = Opened<ISurvey>();
  if (!survey) return E_FAIL;
  com::Ref<IPropertyDlg> sheet;
  com::Ref<IHostWorkspace> workspace;
  VARIANT_BOOL ok = VARIANT_FALSE;
  survey->GetWorkspace(workspace.Out());
  const auto lock = survey.As<ISurveyLock>();
  const Access access(workspace, lock);
  // Only the user's own lock opens the pages for changes; a survey that nobody has locked is
  // read-only, too.
  const VARIANT_BOOL readOnly = access.state != voskSurveyLockStateCurrentUser ? VARIANT_TRUE : VARIANT_FALSE;
  RETURN_IF_FAILED(com::CreateObject(CLSID_PropertyDlg, &sheet));
  RETURN_IF_FAILED(sheet->AddObject(survey));
  RETURN_IF_FAILED(sheet->AppendPage(CLSID_SurveyGeneralPP, VARIANT_TRUE));
  RETURN_IF_FAILED(sheet->AppendPage(CLSID_SurveySRPP, readOnly));
  RETURN_IF_FAILED(sheet->AppendPage(CLSID_SurveyLockingPP, readOnly));
  common::ShownExtensions extensions(survey);
  common::AppendExtensionPages(sheet, extensions.all(), readOnly != VARIANT_FALSE);

  // Pages write into the survey that everybody shares, so what was applied stays, also when the user cancels
  // after it.
  bool inUse = false;
  // Empty until something has been applied; after several rounds it holds the last result.
  std::optional<HRESULT> stored;
  com::Ref<IErrorInfo> reason;
  com::Listener events;
  common::ComputationSettings settings(survey);
  if (!readOnly) {
    RETURN_IF_FAILED(events.Connect(
        sheet,
        [&](int32_t event, const com::Arguments&, VARIANT* result) {
          if (event == DISPID_IPropertyDlgEvents_BeforeApplyChanges) {
            // Asks anew, since the state from the opening of the sheet may be out of date.
            const Access now(workspace, lock);
            inUse = IsInUse(now);
            // Without changes the user is not bothered with a message, but `inUse` still keeps the
            // second event from storing.
            if (!inUse || !IsChanged(sheet)) return;
            // If the workspace can be edited, the lock is the obstacle; otherwise the reason why
            // editing failed is shown.
            sheet->ErrorMessage(com::String(now.editable ? os::Text(IDS_LOCKED_BY_OTHERS)
                                                         : common::DescribeErrorInfo(now.reason))
                                    .get());
            if (result) *result = com::Variant(false).Detach();
          }
          if (event != DISPID_IPropertyDlgEvents_AfterApplyChanges || inUse) return;
          const common::MomentaryLock held(survey);
          // The extensions hand over their changes within Store(), so one result covers both.
          stored = settings.Store([&] { extensions.TakeOverChanges(); });
          if (SUCCEEDED(*stored)) extensions.Keep();
          // Kept aside, because announcing and refreshing below may replace it.
          com::GetErrorInfo(&reason);
        },
        DIID_IPropertyDlgEvents));
  }
  RETURN_IF_FAILED(sheet->DoModal(voskSurveyPropertyDlgTabbed, ParentWindow,
                                  com::String(TitleOf(access)).get(), voskSurveyDlgStartupCenterScreen, 0, 0,
                                  &ok));
  // Nothing was applied, so there is nothing to announce, even after OK.
  if (!stored) return S_OK;
  // Counterpart of Keep(), for changes whose last storing failed.
  if (FAILED(*stored)) extensions.GiveUp();
  AnnounceChange();
  Refresh();
  com::SetErrorInfo(reason);
  // A survey that has been deleted meanwhile gets its own explanation.
  return *stored == E_SDB_OBJECTDELETED ? ExplainAbsence(*stored, Entry(), IDS_NOT_THERE) : *stored;
}

}  // namespace treehost

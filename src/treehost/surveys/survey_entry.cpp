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
  RETURN_IF_FAILED(TakeNewName());
  AnnounceChange();
  return S_OK;
}

HRESULT SurveyEntry::Delete() {
  if (!Attached()) return S_FALSE;  // it went with its folder
  if (!outcome_) {
    RETURN_IF_FAILED(Open());
    RETURN_IF_FAILED(CanEdit(object()));
    RETURN_IF_FAILED(DeleteSurveysOf(Entry(), catalog()));
  }
  const int32_t outcome = std::exchange(outcome_, std::nullopt).value_or(E_FAIL);
  const com::Ref<IErrorInfo> reason = std::exchange(reason_, nullptr);
  if (outcome < 0) {
    com::SetErrorInfo(reason);
    return ExplainRefusal(outcome, Entry());
  }

  const com::Ref<IHostCatalogObject> folder = parent();
  const com::Ref<IHostCatalog> tree = catalog();
  Disconnect();
  if (outcome == 1) {
    com::Ref<IHostDatasetName> name;
    get_DatasetName(name.Out());
    if (const auto survey = name.As<ISurveyName>()) survey->put_IsDeleted(VARIANT_TRUE);
    AnnounceChange();
  } else {
    RETURN_IF_FAILED(LeaveParent());
  }
  UpdateFolder(folder, tree);
  return outcome == 1 ? S_FALSE : S_OK;
}

namespace {

bool IsChanged(IPropertyDlg* sheet) {
  int32_t count = 0;
  sheet->get_PageCount(&count);
  for (int32_t i = 0; i < count; ++i) {
    com::Ref<IPropertyPage> page;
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
  bool editable = false;
  survey->GetWorkspace(workspace.Out());
  const HRESULT edited = common::StartEditingWorkspace(workspace, &editable, os::ModuleResources(), 0, false);
  com::SetErrorInfo(nullptr);
  const auto lock = survey.As<ISurveyLock>();
  voskSurveyLockState state = voskSurveyLockStateDifferentUser;
  if (editable && SUCCEEDED(common::RefreshLock(lock))) lock->get_LockState(&state);
  const VARIANT_BOOL readOnly = state != voskSurveyLockStateCurrentUser ? VARIANT_TRUE : VARIANT_FALSE;
  std::u16string title = os::Text(IDS_SURVEY_PROPERTIES);
  if (readOnly) {
    title = common::FilledText(edited == E_ACCESSDENIED           ? IDS_READ_ONLY_TITLE
                               : state == voskSurveyLockStateNone ? IDS_UNLOCKED_TITLE
                                                                  : IDS_IN_USE_TITLE,
                               {title});
  }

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
  std::optional<HRESULT> stored;
  com::Ref<IErrorInfo> reason;
  com::Listener events;
  common::ComputationSettings settings(survey);
  if (!readOnly) {
    RETURN_IF_FAILED(events.Connect(
        sheet,
        [&](int32_t event, const com::Arguments&, VARIANT* result) {
          if (event == DISPID_IPropertyDlgEvents_BeforeApplyChanges) {
            // The user may edit the survey on a map by now, which would go on with the former settings.
            com::Ref<IErrorInfo> editor;
            common::StartEditingWorkspace(workspace, &editable, os::ModuleResources(), 0, false);
            com::GetErrorInfo(&editor);
            if (SUCCEEDED(common::RefreshLock(lock))) lock->get_LockState(&state);
            inUse =
                !editable || (state != voskSurveyLockStateCurrentUser && state != voskSurveyLockStateNone);
            if (!inUse || !IsChanged(sheet)) return;
            sheet->ErrorMessage(
                com::String(editable ? os::Text(IDS_LOCKED_BY_OTHERS) : common::DescribeErrorInfo(editor))
                    .get());
            if (result) *result = com::Variant(false).Detach();
          }
          if (event != DISPID_IPropertyDlgEvents_AfterApplyChanges || inUse) return;
          const common::MomentaryLock held(survey);
          stored = settings.Store([&] { extensions.TakeOverChanges(); });
          if (SUCCEEDED(*stored)) extensions.Keep();
          com::GetErrorInfo(&reason);
        },
        DIID_IPropertyDlgEvents));
  }
  RETURN_IF_FAILED(sheet->DoModal(voskSurveyPropertyDlgTabbed, ParentWindow, com::String(title).get(),
                                  voskSurveyDlgStartupCenterScreen, 0, 0, &ok));
  if (!stored) return S_OK;
  if (FAILED(*stored)) extensions.GiveUp();
  AnnounceChange();
  Refresh();
  com::SetErrorInfo(reason);
  return *stored == E_SDB_OBJECTDELETED ? ExplainAbsence(*stored, Entry(), IDS_NOT_THERE) : *stored;
}

}  // namespace treehost

#include "fieldpages/general/general_pages.h"

#include "idl/host_workspace.h"

namespace fieldpages {

// ---- survey datasets

DatasetGeneralPage::DatasetGeneralPage()
    : NamePage({.dialog = IDD_DATASET_GENERAL,
                .title = IDS_DATASET_GENERAL,
                .helpFile = IDS_DATASET_GENERAL_HELP,
                .description = IDS_DATASET_GENERAL_DESCRIPTION}) {}

// A proposed name is applied even when the user leaves it as it is.
bool DatasetGeneralPage::OnInitDialog() {
  NamePage::OnInitDialog();
  if (FindDefinition()) SetDirty(true);
  return true;
}

HRESULT DatasetGeneralPage::Show(uint32_t how) {
  if (how == ui::SW_HIDE && hwnd()) {
    if (!HasGoodName()) return E_UNEXPECTED;
    TakeName();
  }
  const HRESULT result = NamePage::Show(how);
  if (how != ui::SW_HIDE && SUCCEEDED(result)) FocusName();
  return result;
}

HRESULT DatasetGeneralPage::Apply() { return hwnd() && !HasGoodName() ? E_UNEXPECTED : NamePage::Apply(); }

// A dataset is a table of its workspace. Names that this can't have are refused here already and not on the
// wizard's last page.
bool DatasetGeneralPage::HasGoodName() {
  if (!HasName(IDS_NO_DATASET_NAME)) return false;
  const auto syntax = FirstObject<IHostSqlSyntax>();
  if (!syntax || !FindDefinition()) return true;
  com::String invalid, invalidFirst;
  syntax->get_InvalidCharacters(invalid.Out());
  syntax->get_InvalidStartingCharacters(invalidFirst.Out());
  const std::u16string typed = Typed();
  const std::u16string name = typed.substr(typed.rfind(u'.') + 1);  // perhaps after its owner
  if (!name.empty() && name.find_first_of(invalid.view()) == name.npos &&
      invalidFirst.view().find(name.front()) == name.npos)
    return true;
  ui::MessageBox(0, os::Text(IDS_BAD_DATASET_NAME), os::Text(IDS_ERROR), ui::MB_OK | ui::MB_ICONWARNING);
  FocusName();
  return false;
}

void DatasetGeneralPage::OnCommand(int id, int code) {
  NamePage::OnCommand(id, code);
  if (id == IDC_NAME && code == ui::EN_KILLFOCUS) TakeName();
}

// The definition has the name as soon as the user goes on, and the wizard hears of it.
void DatasetGeneralPage::TakeName() {
  const std::u16string typed = Typed();
  if (typed.empty()) return;
  name_ = typed;
  if (const auto definition = FindDefinition()) {
    const HRESULT result = definition->put_Name(com::String(name_).get());
    if (FAILED(result)) Refuse(result, ISurveyDatasetDefEdit::iid, definition);
  }
  if (site()) site()->OnStatusChange(PROPPAGESTATUS_DIRTY);
}

// ---- surveys

SurveyGeneralPage::SurveyGeneralPage()
    : NamePage({.dialog = IDD_SURVEY_GENERAL,
                .title = IDS_SURVEY_GENERAL,
                .helpFile = IDS_SURVEY_GENERAL_HELP,
                .description = IDS_SURVEY_GENERAL_DESCRIPTION}) {}

bool SurveyGeneralPage::OnInitDialog() {
  NamePage::OnInitDialog();
  if (FindDefinition()) SetDirty(true);
  return true;
}

HRESULT SurveyGeneralPage::Show(uint32_t how) {
  if (how == ui::SW_HIDE && hwnd() && !HasName(IDS_NO_SURVEY_NAME)) return E_UNEXPECTED;
  const HRESULT result = NamePage::Show(how);
  if (how != ui::SW_HIDE && SUCCEEDED(result)) FocusName();
  return result;
}

// A survey that can't be renamed shows the name that it has.
HRESULT SurveyGeneralPage::Apply() {
  if (hwnd() && !HasName(IDS_NO_SURVEY_NAME)) return E_UNEXPECTED;
  const HRESULT result = NamePage::Apply();
  if (FAILED(result) && !FindDefinition() && hwnd()) {
    Load();
    SetDirty(false);
  }
  return result;
}

// ---- folders

FolderGeneralPage::FolderGeneralPage()
    : NamePage({.dialog = IDD_FOLDER_GENERAL,
                .title = IDS_FOLDER_GENERAL,
                .helpFile = IDS_FOLDER_GENERAL_HELP,
                .description = IDS_FOLDER_GENERAL_DESCRIPTION}) {}

// ---- survey classes

ClassGeneralPage::ClassGeneralPage()
    : EditablePage({.dialog = IDD_CLASS_GENERAL,
                    .title = IDS_CLASS_GENERAL,
                    .helpFile = IDS_CLASS_GENERAL_HELP,
                    .description = IDS_CLASS_GENERAL_DESCRIPTION}) {}

void ClassGeneralPage::Load() {
  com::String name, alias;
  if (const auto definition = FirstObject<ISurveyClassDef>()) {
    definition->get_Name(name.Out());
    definition->get_AliasName(alias.Out());
  } else if (const auto surveyClass = FirstObject<ISurveyClass>()) {
    surveyClass->GetName(name.Out());
    surveyClass->get_AliasName(alias.Out());
  }
  name_ = name.str();
  alias_ = alias.str();
  ui::SetDlgItemText(hwnd(), IDC_NAME, name_);
  ui::SetDlgItemText(hwnd(), IDC_ALIAS, alias_);
}

void ClassGeneralPage::ApplyReadOnly() {
  for (const int id : {IDC_NAME, IDC_ALIAS}) ui::SendMessage(Item(id), ui::EM_SETREADONLY, readOnly());
}

void ClassGeneralPage::OnCommand(int id, int code) {
  if (code == ui::EN_CHANGE) SetDirty(true);
}

// Only what changed is written: renaming a class is work for the database.
HRESULT ClassGeneralPage::Apply() {
  return com::Guard([&]() -> HRESULT {
    if (!hwnd()) return S_OK;
    const com::String name(ui::GetDlgItemText(hwnd(), IDC_NAME)),
        alias(ui::GetDlgItemText(hwnd(), IDC_ALIAS));
    const auto write = [&](std::u16string* stored, const com::String& value, const IID& iid, IUnknown* object,
                           const auto& put) -> HRESULT {
      if (*stored == value.view()) return S_OK;
      const HRESULT result = put(value.get());
      if (FAILED(result)) {
        common::ShowPageError(hwnd(), result, IDS_INVALID_NAME, IDS_ERROR, iid, object, true);
        return E_UNEXPECTED;
      }
      *stored = value.str();
      return S_OK;
    };
    if (const auto definition = FirstObject<ISurveyClassDefEdit>()) {
      const IID& iid = ISurveyClassDefEdit::iid;
      RETURN_IF_FAILED(
          write(&name_, name, iid, definition, [&](BSTR text) { return definition->put_Name(text); }));
      RETURN_IF_FAILED(
          write(&alias_, alias, iid, definition, [&](BSTR text) { return definition->put_AliasName(text); }));
    } else if (const auto surveyClass = FirstObject<ISurveyClass>()) {
      RETURN_IF_FAILED(write(&name_, name, ISurveyClass::iid, surveyClass,
                             [&](BSTR text) { return surveyClass->Rename(text); }));
      if (const auto admin = surveyClass.As<ISurveyClassAdmin>()) {
        RETURN_IF_FAILED(write(&alias_, alias, ISurveyClassAdmin::iid, admin,
                               [&](BSTR text) { return admin->AlterAliasName(text); }));
      }
    }
    SetDirty(false);
    return S_OK;
  });
}

}  // namespace fieldpages

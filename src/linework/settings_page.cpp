/*
 * Shows the scale and angle corrections of a survey's extension and writes them back. Load fills
 * the two fields, each edit marks the page dirty, and both CheckFields and Apply go through Read,
 * which tells the user of a bad value and puts the focus on its field.
 */
#include "linework/settings_page.h"

#include "com/answer.h"
#include "common/message_box.h"
#include "common/values/filled_text.h"
#include "common/values/values.h"
#include "idl/fieldstore.h"
#include "linework/resource_ids.h"
#include "os/locale.h"
#include "os/resources.h"
#include "ui/controls/controls.h"

namespace linework {

SettingsPage::SettingsPage()
    : SurveyPage({.dialog = IDD_SETTINGS,
                  .title = IDS_PAGE,
                  .helpFile = IDS_PAGE_HELP,
                  .description = IDS_PAGE_DESCRIPTION}) {}

HRESULT SettingsPage::get_HelpFile(int32_t, BSTR* HelpFile) {
  return com::CopyText(this->HelpFile(), HelpFile);
}

HRESULT SettingsPage::get_HelpContextID(int32_t, int32_t* HelpContextID) {
  return com::Answer(IDS_PAGE_HELP, HelpContextID);
}

bool SettingsPage::OnInitDialog() {
  scale_ = common::NumberEdit(Item(IDC_SCALE));
  angle_.Attach(hwnd(), IDC_ANGLE, voskSurveyUOMAngle, [this] { SetDirty(true); });
  SurveyPage::OnInitDialog();
  if (!FirstObject<ISurvey>()) SetDirty(true);  // new settings
  return true;
}

HRESULT SettingsPage::Show(uint32_t how) {
  const HRESULT result = SurveyPage::Show(how);
  if (how != ui::SW_HIDE && SUCCEEDED(result)) ui::FocusControl(Item(IDC_SCALE));
  return result;
}

HRESULT SettingsPage::Deactivate() {
  angle_.Detach();
  return SurveyPage::Deactivate();
}

void SettingsPage::Load() {
  const auto settings = extension();
  com::Variant scale, angle;
  double factor = 1;
  if (!settings || !hwnd()) return;
  settings->get_ScaleCorrection(&scale);
  settings->GetAngleCorrection(&angle, nullptr);
  // A scale that is missing or isn't a number is shown as 1, which changes no length.
  if (common::IsMissing(scale) || FAILED(common::ToDouble(scale, &factor))) factor = 1;
  scale_.Show(factor);
  angle_.Show(angle);
}

void SettingsPage::ApplyReadOnly() {
  ui::SendMessage(Item(IDC_SCALE), ui::EM_SETREADONLY, readOnly(), 0);
  angle_.SetReadOnly(readOnly());
}

void SettingsPage::OnCommand(int id, int code) {
  if (id == IDC_SCALE && code == ui::EN_CHANGE) SetDirty(true);
}

HRESULT SettingsPage::Refuse(int message) {
  common::ShowErrorInfoMessageBox(os::ModuleResources(),
                                  common::FilledText(message, {os::UserLocale().decimalSign}), IDS_PAGE,
                                  false, hwnd());
  // The result is a failure whatever the user answers, so Read can return it and Apply stops
  // before it writes.
  return E_INVALIDARG;
}

HRESULT SettingsPage::Read(double* scale, com::Variant* angle) {
  // Written as a negation so that NaN is refused too: it isn't >= 0. Zero passes.
  if (!scale_.Read(scale) || !(*scale >= 0)) {
    ui::FocusControl(Item(IDC_SCALE));
    return Refuse(IDS_BAD_SCALE);
  }
  if (FAILED(angle_.Read(angle))) {
    angle_.Focus();
    return Refuse(IDS_BAD_ANGLE);
  }
  return S_OK;
}

HRESULT SettingsPage::CheckFields() {
  com::Variant angle;
  double scale = -1;
  return Read(&scale, &angle);
}

HRESULT SettingsPage::Apply() {
  const auto settings = extension();
  com::Variant angle;
  double scale = -1;
  if (!settings) return E_FAIL;
  // Without a window there are no fields to read, and the stored corrections stay as they are.
  if (!hwnd()) return S_OK;
  // Both fields are read before either is written, so a bad angle doesn't leave a new scale
  // behind.
  RETURN_IF_FAILED(Read(&scale, &angle));
  RETURN_IF_FAILED(settings->put_ScaleCorrection(com::Variant(scale)));
  RETURN_IF_FAILED(settings->SetAngleCorrection(angle));
  SetDirty(false);
  return S_OK;
}

}  // namespace linework

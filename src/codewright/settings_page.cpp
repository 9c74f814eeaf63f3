/*
 * Lets the user set how many characters of a code are feature code and how many are line id.
 * OnInitDialog loads the values into the fields and the two counts, OnCommand keeps counts and
 * fields in step and undoes what doesn't fit, and Apply writes the result back. While filling_ is
 * set, changes that the page makes to its own fields are not taken for edits.
 */
#include "codewright/settings_page.h"

#include "codewright/code_handler.h"
#include "os/numbers.h"
#include "ui/controls/controls.h"
#include "ui/controls/up_down.h"

namespace codewright {
namespace {

constexpr int kMostLineCharacters = 2;

}  // namespace

SettingsPage::SettingsPage()
    : PropertyPage({.dialog = IDD_SETTINGS,
                    .title = IDS_PAGE,
                    .helpFile = IDS_HELP_FILE,
                    .description = IDS_PAGE_DOCUMENT}) {}

bool SettingsPage::OnInitDialog() {
  VARIANT_BOOL atEnd = VARIANT_TRUE;
  com::String character(u"0");
  int32_t featureCount = 8, lineCount = 0;
  if (const auto edited = FirstObject<IPivoraFeatureOpCodeDef>()) {
    edited->get_LineIDAtEnd(&atEnd);
    edited->get_NonLineIDChar(character.Out());
    edited->get_NumCharFeatureCode(&featureCount);
    edited->get_NumCharLineID(&lineCount);
  }
  // A value out of range is replaced, not moved to the nearest bound: a line count of 5 becomes 0,
  // not 2.
  featureCount_ = featureCount >= 1 && featureCount <= kMostCharacters ? featureCount : 1;
  lineCount_ = lineCount >= 0 && lineCount <= kMostLineCharacters ? lineCount : 0;
  // Setting the texts below can raise change notices, which OnCommand has to ignore until
  // everything is filled in.
  filling_ = true;
  ui::SendMessage(Item(IDC_FEATURE_ARROWS), ui::UDM_SETBUDDY, Item(IDC_FEATURE_COUNT));
  ui::SendMessage(Item(IDC_LINE_ARROWS), ui::UDM_SETBUDDY, Item(IDC_LINE_COUNT));
  ui::SendMessage(Item(IDC_LINE_ARROWS), ui::UDM_SETRANGE32, 0, kMostLineCharacters);
  LimitFeatureCount();
  Show(IDC_FEATURE_COUNT, featureCount_);
  Show(IDC_LINE_COUNT, lineCount_);
  ui::LimitText(Item(IDC_NO_LINE_ID), 1);
  ui::SetDlgItemText(hwnd(), IDC_NO_LINE_ID, character);
  ui::Check(Item(IDC_AT_END), atEnd != VARIANT_FALSE);
  Preview();
  filling_ = false;
  SetDirty(false);
  return true;
}

int SettingsPage::Count(int field) const {
  return os::ParseInteger(ui::GetDlgItemText(hwnd(), field)).value_or(0);
}

void SettingsPage::Show(int field, int count) { ui::SetDlgItemText(hwnd(), field, os::Digits(count)); }

// The upper bound depends on lineCount_, so this has to run again after each change of it. With 16
// characters in all and a line id of 2, the arrows stop at 14.
void SettingsPage::LimitFeatureCount() {
  ui::SendMessage(Item(IDC_FEATURE_ARROWS), ui::UDM_SETRANGE32, 1, kMostCharacters - lineCount_);
}

void SettingsPage::Preview() {
  const std::u16string feature(static_cast<std::size_t>(featureCount_), u'C');
  const std::u16string line(static_cast<std::size_t>(lineCount_), u'S');
  ui::SetDlgItemText(hwnd(), IDC_PREVIEW, ui::IsChecked(Item(IDC_AT_END)) ? feature + line : line + feature);
}

void SettingsPage::OnCommand(int id, int code) {
  if (filling_) return;
  filling_ = true;
  if (id == IDC_FEATURE_COUNT && code == ui::EN_CHANGE) {
    const int count = Count(id);
    // An empty field counts as 0 and is let through, so that it can be cleared before a new number
    // is typed. Apply refuses the 0.
    if (count < 0 || count + lineCount_ > kMostCharacters) {
      Show(id, featureCount_);
    } else {
      featureCount_ = count;
    }
  } else if (id == IDC_LINE_COUNT && code == ui::EN_CHANGE) {
    const int count = Count(id);
    if (count < 0 || count > kMostLineCharacters) {
      Show(id, lineCount_);
    } else {
      lineCount_ = count;
    }
    // The line id wins over the feature code: at 16 and 0, raising the line id to 1 cuts the
    // feature code to 15.
    if (featureCount_ + lineCount_ > kMostCharacters) {
      Show(IDC_FEATURE_COUNT, featureCount_ = kMostCharacters - lineCount_);
    }
    LimitFeatureCount();
  } else if (!(id == IDC_AT_END && code == ui::BN_CLICKED) &&
             !(id == IDC_NO_LINE_ID && code == ui::EN_CHANGE)) {
    // Other commands change no setting, so preview and dirty state stay as they are.
    filling_ = false;
    return;
  }
  filling_ = false;
  Preview();
  SetDirty(true);
}

HRESULT SettingsPage::Apply() {
  if (featureCount_ < 1) {  // the field is empty; no import would find a code
    ui::MessageBeep();
    ui::FocusControl(Item(IDC_FEATURE_COUNT));
    return E_UNEXPECTED;
  }
  if (const auto edited = FirstObject<IPivoraFeatureOpCodeDef>()) {
    edited->put_LineIDAtEnd(ui::IsChecked(Item(IDC_AT_END)) ? VARIANT_TRUE : VARIANT_FALSE);
    // An empty one is refused, the old one stays.
    edited->put_NonLineIDChar(com::String(ui::GetDlgItemText(hwnd(), IDC_NO_LINE_ID)).get());
    edited->SetFeatureOpCodeDefinition(featureCount_, lineCount_);
    // Storing comes after the puts, so that it is given the object with its new values.
    StoreSettings(edited);
  }
  SetDirty(false);
  return S_OK;
}

}  // namespace codewright

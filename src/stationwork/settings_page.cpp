/*
 * Shows and edits a survey's default accuracies: seven values with units and one relative value
 * for the distance. ForEachField ties each input to its getter and setter, and both Load and Apply
 * run through it. Read checks every input before Apply writes the first, and CheckFields runs the
 * same check without writing. kControls, fields_, Values and ForEachField are matched by position
 * alone, so their orders have to agree.
 */
#include "stationwork/settings_page.h"

#include <cmath>

#include "common/message_box.h"
#include "common/values/values.h"
#include "os/resources.h"
#include "stationwork/resource_ids.h"
#include "ui/controls/controls.h"

namespace stationwork {

namespace {

using Sights = IStdDevPolarMeasurement;
using Setups = IStdDevInstrumentSetup;

// Entry 3, IDC_SETUP_CENTRING, becomes fields_[3], which ForEachField visits fourth, with
// get_StdDevCentering.
constexpr int kControls[] = {IDC_HORIZONTAL,      IDC_VERTICAL,          IDC_DISTANCE,  IDC_SETUP_CENTRING,
                             IDC_TARGET_CENTRING, IDC_INSTRUMENT_HEIGHT, IDC_ROD_HEIGHT};

}  // namespace

SettingsPage::SettingsPage()
    : SurveyPage({.dialog = IDD_SETTINGS,
                  .title = IDS_SETTINGS,
                  .helpFile = IDS_SETTINGS_HELP,
                  .description = IDS_SETTINGS_DESCRIPTION}) {}

template <class Visit>
HRESULT SettingsPage::ForEachField(Visit visit) {
  // Both interfaces are fetched before the first visit, so an extension that lacks one fails with
  // nothing read or written.
  const auto sights = extension().As<Sights>();
  const auto setups = extension().As<Setups>();
  if (!sights || !setups) return E_FAIL;
  common::UnitField* field = fields_.data();
  RETURN_IF_FAILED(
      visit(field++, sights.get(), &Sights::get_AbsStdDevHzAngle, &Sights::put_AbsStdDevHzAngle));
  RETURN_IF_FAILED(visit(field++, sights.get(), &Sights::get_AbsStdDevVAngle, &Sights::put_AbsStdDevVAngle));
  RETURN_IF_FAILED(
      visit(field++, sights.get(), &Sights::get_AbsStdDevSlopeDistance, &Sights::put_AbsStdDevSlopeDistance));
  RETURN_IF_FAILED(visit(field++, setups.get(), &Setups::get_StdDevCentering, &Setups::put_StdDevCentering));
  RETURN_IF_FAILED(
      visit(field++, sights.get(), &Sights::get_StdDevTgtCentering, &Sights::put_StdDevTgtCentering));
  RETURN_IF_FAILED(
      visit(field++, setups.get(), &Setups::get_StdDevInstrumentHeight, &Setups::put_StdDevInstrumentHeight));
  return visit(field, sights.get(), &Sights::get_StdDevRodHeight, &Sights::put_StdDevRodHeight);
}

bool SettingsPage::OnInitDialog() {
  for (std::size_t i = 0; i < fields_.size(); ++i) {
    const bool isAngle = kControls[i] == IDC_HORIZONTAL || kControls[i] == IDC_VERTICAL;
    fields_[i].Attach(hwnd(), kControls[i], isAngle ? voskSurveyUOMAngle : voskSurveyUOMLength,
                      [this] { SetDirty(true); });
  }
  relative_ = common::NumberEdit(Item(IDC_DISTANCE_PPM));
  // The controls are attached before the base goes on with the dialog. SetDirty comes last, so its
  // answer outlasts whatever the earlier steps set.
  SurveyPage::OnInitDialog();
  SetDirty(!FirstObject<ISurvey>());  // settings of no survey are new
  return true;
}

HRESULT SettingsPage::Show(uint32_t how) {
  const HRESULT shown = SurveyPage::Show(how);
  if (how != ui::SW_HIDE && SUCCEEDED(shown)) fields_.front().Focus();
  return shown;
}

HRESULT SettingsPage::Deactivate() {
  for (common::UnitField& field : fields_) field.Detach();
  return SurveyPage::Deactivate();
}

// The unit fields report changes through their callback; the ppm edit has none, so its change
// arrives here.
void SettingsPage::OnCommand(int id, int code) {
  if (id == IDC_DISTANCE_PPM && code == ui::EN_CHANGE) SetDirty(true);
}

void SettingsPage::Load() {
  com::Variant relative;
  // NaN means no value; Apply turns it back into an empty Variant.
  double ppm = std::nan("");
  ForEachField([](common::UnitField* field, auto* object, auto get, auto) {
    com::Variant value;
    RETURN_IF_FAILED((object->*get)(&value));
    field->Show(value);
    return S_OK;
  });
  if (const auto sights = extension().As<Sights>()) sights->get_RelStdDevSlopeDistance(&relative);
  common::ToDouble(relative, &ppm);
  relative_.Show(ppm, 2);
}

void SettingsPage::ApplyReadOnly() {
  for (common::UnitField& field : fields_) field.SetReadOnly(readOnly());
  ui::SendMessage(Item(IDC_DISTANCE_PPM), ui::EM_SETREADONLY, readOnly());
}

HRESULT SettingsPage::Refuse() {
  common::ShowResourceMessageBox(os::ModuleResources(), IDS_BAD_ACCURACY, IDS_SETTINGS, false, hwnd());
  return E_INVALIDARG;
}

HRESULT SettingsPage::Read(Values* values, double* ppm) {
  for (std::size_t i = 0; i < fields_.size(); ++i) {
    // A value without a number counts as 0 and passes, while -1 is refused.
    if (SUCCEEDED(fields_[i].Read(&(*values)[i])) && common::NumberIn((*values)[i]).value_or(0) >= 0)
      continue;
    fields_[i].Focus();
    return Refuse();
  }
  // Comparisons with NaN are false, so !(*ppm < 0) lets an absent value through and still refuses
  // -2. Written as *ppm >= 0, it would refuse both.
  if (relative_.Read(ppm) && !(*ppm < 0)) return S_OK;
  ui::FocusControl(Item(IDC_DISTANCE_PPM));
  return Refuse();
}

HRESULT SettingsPage::CheckFields() {
  Values values;
  double ppm = 0;
  return Read(&values, &ppm);
}

HRESULT SettingsPage::Apply() {
  if (!extension()) return E_FAIL;
  // Without a window there is no input to take over, and the settings stay as they are.
  if (!hwnd()) return S_OK;
  Values values;
  double ppm = 0;
  RETURN_IF_FAILED(Read(&values, &ppm));
  auto value = values.begin();
  // Each visit uses up one value, in the order of fields_. A setter that fails ends the run: the
  // values before it are already set, and the page stays dirty.
  RETURN_IF_FAILED(ForEachField(
      [&](common::UnitField*, auto* object, auto, auto put) { return (object->*put)(*value++); }));
  // ForEachField has already failed if the extension lacks Sights, so the interface is there.
  RETURN_IF_FAILED(extension().As<Sights>()->put_RelStdDevSlopeDistance(std::isnan(ppm) ? com::Variant()
                                                                                        : com::Variant(ppm)));
  SetDirty(false);
  return S_OK;
}

}  // namespace stationwork

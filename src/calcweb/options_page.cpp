/*
 * Shows three settings of the network analyst as check boxes and writes them back. Load fills the
 * boxes, a click on one of them marks the page dirty, and Apply stores all three and clears the
 * mark. The two stop boxes show the opposite of what the network holds, so Load and Apply both
 * negate them; the third box is taken as it is.
 */
#include "calcweb/options_page.h"

#include "calcweb/log/log_lines.h"
#include "calcweb/resource_ids.h"
#include "ui/controls/controls.h"
#include "ui/controls/image_list.h"
#include "ui/drawing/resource_picture.h"

namespace calcweb {
namespace {

constexpr int kBoxes[] = {IDC_STOP_INCOMPLETE, IDC_STOP_INCORRECT, IDC_RELEVANT_POINTS};

struct Stop {
  int box;
  voskSurveyComputationInfoStateType state;
};
constexpr Stop kStops[] = {{IDC_STOP_INCOMPLETE, voskSurveyComputationInfoIncomplete},
                           {IDC_STOP_INCORRECT, voskSurveyComputationInfoIncorrect}};

}  // namespace

OptionsPage::OptionsPage()
    : EditablePage({.dialog = IDD_PAGE,
                    .title = IDS_PAGE,
                    .helpFile = IDS_PAGE_HELP,
                    .description = IDS_PAGE_DESCRIPTION}) {}
OptionsPage::~OptionsPage() {
  // The window goes first, as its controls still show the icons that are destroyed next.
  Destroy();
  for (const ui::HICON icon : icons_) ui::DestroyIcon(icon);
}

bool OptionsPage::OnInitDialog() {
  if (icons_.empty()) {
    const ui::HBITMAP strip = ui::LoadBitmap(IDB_STATES);
    const ui::HIMAGELIST states = ui::CreateImageList(strip, 16);
    // The order sets the indices used below: icons_[0] is the incomplete picture and icons_[1] the
    // incorrect one.
    for (const int picture : {kIncomplete, kIncorrect})
      icons_.push_back(ui::CreateImageIcon(states, picture));
    ui::DestroyImageList(states);
    ui::DeleteObject(strip);
  }
  ui::SendMessage(Item(IDC_INCOMPLETE_ICON), ui::STM_SETICON, icons_[0]);
  ui::SendMessage(Item(IDC_INCORRECT_ICON), ui::STM_SETICON, icons_[1]);
  return EditablePage::OnInitDialog();
}

void OptionsPage::Load() {
  const auto network = FirstObject<IComputationNetworkAnalyst>();
  VARIANT_BOOL value = VARIANT_FALSE;
  if (!network) return;
  for (const Stop& stop : kStops) {
    // A stored VARIANT_FALSE checks the box. When the call fails, the box stays as it was.
    if (SUCCEEDED(network->ComputeDependent(stop.state, &value))) ui::Check(Item(stop.box), !value);
  }
  if (SUCCEEDED(network->get_DependentObjectsOnly(&value))) {
    ui::Check(Item(IDC_RELEVANT_POINTS), value == VARIANT_TRUE);
  }
}

void OptionsPage::ApplyReadOnly() {
  for (const int box : kBoxes) ui::EnableWindow(Item(box), !readOnly());
}

void OptionsPage::OnCommand(int id, int code) {
  if (code == ui::BN_CLICKED && std::find(std::begin(kBoxes), std::end(kBoxes), id) != std::end(kBoxes)) {
    SetDirty(true);
  }
}

HRESULT OptionsPage::Apply() {
  const auto network = FirstObject<IComputationNetworkAnalyst>();
  const auto flag = [](bool value) { return value ? VARIANT_TRUE : VARIANT_FALSE; };
  // The page stays dirty then, since the mark is cleared only at the end.
  if (!network) return E_UNEXPECTED;
  network->put_DependentObjectsOnly(flag(ui::IsChecked(Item(IDC_RELEVANT_POINTS))));
  for (const Stop& stop : kStops) {
    network->SetComputeDependent(stop.state, flag(!ui::IsChecked(Item(stop.box))));
  }
  SetDirty(false);
  return S_OK;
}

}  // namespace calcweb

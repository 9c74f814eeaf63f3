/*
 * Shows the height and radius of a sea-level correction in two unit fields and writes them back.
 * `SetObjects` takes the correction, `OnInitDialog` fills the fields, `Apply` checks and stores
 * them, and `Deactivate` detaches them before the base class closes the page. Typing marks the
 * page dirty.
 */
#include "kitbench/sea_level_page.h"

#include "common/message_box.h"
#include "kitbench/resource_ids.h"
#include "os/resources.h"

namespace kitbench {

SeaLevelPage::SeaLevelPage()
    : PropertyPage({.dialog = IDD_SEA_LEVEL,
                    .title = IDS_SEA_LEVEL,
                    .helpFile = IDS_SEA_LEVEL_HELP,
                    .description = IDS_SEA_LEVEL_DESCRIPTION}) {}

HRESULT SeaLevelPage::SetObjects(uint32_t count, IUnknown** objects) {
  RETURN_IF_FAILED(TakeObjects(count, objects));
  return FirstObject<ISeaLevelCorrection>() ? S_OK : E_FAIL;
}

bool SeaLevelPage::OnInitDialog() {
  double height = 0, radius = 0;
  const auto typed = [this] { SetDirty(true); };
  height_.Attach(hwnd(), IDC_HEIGHT, voskSurveyUOMHeight, typed);
  radius_.Attach(hwnd(), IDC_RADIUS, voskSurveyUOMLength, typed);
  if (const auto correction = FirstObject<ISeaLevelCorrection>()) {
    if (SUCCEEDED(correction->get_MeanHeight(&height))) height_.Show(com::Variant(height));
    if (SUCCEEDED(correction->get_MeanRadius(&radius))) radius_.Show(com::Variant(radius));
  }
  // Comes after the fields are filled, so that showing the stored values doesn't count as an edit.
  SetDirty(false);
  return true;
}

HRESULT SeaLevelPage::Deactivate() {
  height_.Detach();
  radius_.Detach();
  return PropertyPage::Deactivate();
}

HRESULT SeaLevelPage::Read(common::UnitField* field, int message, double least, double most, double* value) {
  com::Variant typed;
  HRESULT result = field->Read(&typed);
  *value = typed.vt == VT_R8 ? typed.dblVal : 0;
  // Zero is let through whatever the range, since an empty field is read as 0. A radius of 6371 is
  // below 6e6 and is refused; 6371000 passes.
  if (*value != 0 && (*value < least || *value > most)) result = E_INVALIDARG;
  if (FAILED(result)) {
    common::ShowResourceMessageBox(os::ModuleResources(), message, IDS_SEA_LEVEL, false, hwnd());
    field->Focus();
  }
  return result;
}

// An empty radius is the earth's. Typed in kilometres it would shorten all distances by some percent.
HRESULT SeaLevelPage::Apply() {
  const auto correction = FirstObject<ISeaLevelCorrection>();
  double height = 0, radius = 0;
  if (!correction) return E_FAIL;
  // Without a window there are no fields to read, so the correction stays as it is.
  if (!hwnd()) return S_OK;
  // Both fields are checked before either value is put, so a bad radius doesn't leave a new height
  // behind.
  RETURN_IF_FAILED(Read(&height_, IDS_BAD_HEIGHT, -2e4, 2e4, &height));
  RETURN_IF_FAILED(Read(&radius_, IDS_BAD_RADIUS, 6e6, 7e6, &radius));
  RETURN_IF_FAILED(correction->put_MeanHeight(height));
  RETURN_IF_FAILED(correction->put_MeanRadius(radius));
  SetDirty(false);
  return S_OK;
}

}  // namespace kitbench

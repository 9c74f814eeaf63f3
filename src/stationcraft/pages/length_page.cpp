/*
 * The page edits how long measurements are drawn: in full, by a length in pixels or by a length in
 * map units. OnInitDialog copies the values of the first selected settings object into the
 * controls, ShowType keeps the buttons and the two fields in step with type_, and Apply writes
 * everything back. Until Apply runs, changes live only in the controls and type_.
 */
#include "stationcraft/pages/length_page.h"

#include <cmath>

#include "common/running_editor.h"
#include "stationcraft/resource_ids.h"
#include "ui/controls/controls.h"

namespace stationcraft {

namespace {

// The position in this list is the length type itself: ShowType and OnCommand compare and store
// the index as type_.
constexpr int kTypes[] = {IDC_FULL_LENGTH, IDC_IN_PIXELS, IDC_IN_MAP_UNITS};
constexpr double kMostPixels = 100000;

}  // namespace

LengthPage::LengthPage()
    : PropertyPage({.dialog = IDD_LENGTH,
                    .title = IDS_LENGTH,
                    .helpFile = IDS_HELP_FILE,
                    .description = IDS_LENGTH_DESCRIPTION}) {}

bool LengthPage::OnInitDialog() {
  LineLengths lengths;
  com::Variant pixels(lengths.pixels), mapUnits(lengths.mapUnits);
  com::Ref<IUOMFormat> format;
  // Filling the pixel field raises EN_CHANGE too; the flag keeps OnCommand from marking the page
  // dirty before anything was typed.
  filling_ = true;
  lengths_ = FirstObject<ITacmoMeasurementRendererSettingsDef>();
  if (lengths_) {
    lengths_->get_LengthType(&lengths.type);
    lengths_->GetMeasurementLength(voskSurveyTacmoRenderingUnitMapUnits, pixels.Out());
    lengths_->GetMeasurementLength(voskSurveyTacmoRenderingUnitUIUnits, mapUnits.Out());
  }
  type_ = lengths.type;
  pixels_ = common::NumberEdit(Item(IDC_PIXELS));
  pixels_.SetValue(pixels, 0);
  mapUnits_.Attach(hwnd(), IDC_MAP_UNITS, {.typed = [this] { SetDirty(true); }});
  if (const auto formats = common::RunningSurveyEditor().As<IUOMSupport>())
    formats->GetFormat(voskSurveyUOMLength, format.Out());
  if (format) mapUnits_.SetFormat(format);
  mapUnits_.Fill(mapUnits.dblVal);
  ShowType();
  filling_ = false;
  return true;
}

void LengthPage::ShowType() {
  for (int type = 0; type < 3; ++type) ui::Check(Item(kTypes[type]), type == type_);
  ui::SendMessage(Item(IDC_PIXELS), ui::EM_SETREADONLY, type_ != voskSurveyTacmoRenderingUnitMapUnits);
  mapUnits_.SetReadOnly(type_ != voskSurveyTacmoRenderingUnitUIUnits);
}

void LengthPage::OnCommand(int id, int code) {
  if (id == IDC_PIXELS && code == ui::EN_CHANGE && !filling_ && pixels_.Follow()) SetDirty(true);
  for (int type = 0; type < 3; ++type) {
    if (id != kTypes[type] || code != ui::BN_CLICKED) continue;
    type_ = type;
    ShowType();
    SetDirty(true);
  }
}

HRESULT LengthPage::Apply() {
  // Without a settings object the page shows default lengths, and applying it does nothing.
  if (!lengths_ || !hwnd()) return S_OK;
  double pixels = 0;
  std::optional<double> mapUnits;
  // An unreadable pixel field stops here, before anything is written.
  if (!pixels_.Read(&pixels)) return E_FAIL;
  lengths_->put_LengthType(static_cast<voskSurveyTacmoRenderingUnit>(type_));
  // The range is tested before rounding: 2.5 is stored as 3, while 0.6 is skipped and the former
  // length stays, although the type is already set.
  if (pixels >= 1 && pixels <= kMostPixels)
    lengths_->SetMeasurementLength(voskSurveyTacmoRenderingUnitMapUnits,
                                   com::Variant(static_cast<int32_t>(std::lround(pixels))));
  if (mapUnits_.Read(&mapUnits) && mapUnits)
    lengths_->SetMeasurementLength(voskSurveyTacmoRenderingUnitUIUnits, com::Variant(*mapUnits));
  SetDirty(false);
  return S_OK;
}

}  // namespace stationcraft

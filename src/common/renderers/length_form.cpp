/*
 * Moves line lengths between a LineLengths and the controls of a page. Show has to come first: it
 * keeps the page and finds the units that Convert needs in both directions. OnCommand then follows
 * the user's choices and reports them, and Read collects the result. The type decides which box
 * can be typed in, but both values are kept.
 */
#include "common/renderers/length_form.h"

#include <cmath>

#include "common/editing/running_editor.h"
#include "common/map/map_document.h"
#include "common/values/spatial_units.h"
#include "ui/controls/controls.h"

namespace common {

namespace {

// Null: there is no map, or its unit is no length.
com::Ref<IUnitbase> MapUnit(ISurveyEditor* editor) {
  com::Ref<IHostApplication> application;
  com::Ref<IHostSpatialReference> reference;
  com::Ref<IUnitbase> unit;
  if (editor) editor->get_Parent(application.Out());
  if (const auto map = FocusMapOf(application)) map->get_SpatialReference(reference.Out());
  // Geographic systems measure in degrees, which can't be converted to a length, so the unit stays
  // null.
  if (!reference.As<IHostGeographicCoordinateSystem>()) CreateUnitOfMeasureReference(reference, false, &unit);
  return unit;
}

}  // namespace

void LengthForm::Show(const ui::Dialog& page, const LineLengths& lengths) {
  com::Ref<IUOMFormat> format;
  // Filling the boxes sends the same notices as typing; OnCommand ignores them while this is set.
  filling_ = true;
  page_ = &page;
  type_ = lengths.type;
  pixels_ = NumberEdit(page.Item(parts_.pixels));
  pixels_.SetValue(com::Variant(lengths.pixels), 0);
  mapUnits_.Attach(page.hwnd(), parts_.mapUnits, {.typed = changed_});
  const auto editor = RunningSurveyEditor().As<ISurveyEditor>();
  if (const auto formats = editor.As<IUOMSupport>()) formats->GetFormat(voskSurveyUOMLength, format.Out());
  if (format) mapUnits_.SetFormat(format);
  units_.SetSurveyEditor(editor);
  mapUnit_ = MapUnit(editor);
  // Convert relies on `units_` and `mapUnit_`, so both are set before.
  mapUnits_.Fill(Convert(lengths.mapUnits, false));
  ShowType();
  filling_ = false;
}

// Without a map unit the number passes unchanged: 10 stays 10.
double LengthForm::Convert(double length, bool toMap) {
  com::Variant value(length);
  if (mapUnit_) units_.ConvertToUIUnit(mapUnit_, voskSurveyUOMLength, &value, toMap);
  return value.dblVal;
}

// The order of the buttons in `types` must be that of LineLengths::Type, as the index is compared
// with the type.
void LengthForm::ShowType() {
  for (int32_t type = 0; type < 3; ++type) ui::Check(page_->Item(parts_.types[type]), type == type_);
  ui::SendMessage(page_->Item(parts_.pixels), ui::EM_SETREADONLY, type_ != LineLengths::kPixels);
  mapUnits_.SetReadOnly(type_ != LineLengths::kMapUnits);
}

void LengthForm::OnCommand(int id, int code) {
  if (!page_ || filling_) return;
  if (id == parts_.pixels && code == ui::EN_CHANGE && pixels_.Follow()) changed_();
  for (int32_t type = 0; type < 3; ++type) {
    if (id != parts_.types[type] || code != ui::BN_CLICKED) continue;
    type_ = type;
    ShowType();
    changed_();
  }
}

void LengthForm::Read(LineLengths* lengths) {
  constexpr double kMostPixels = 100000;
  double pixels = 0;
  std::optional<double> mapUnits;
  lengths->type = type_;
  // The range is checked before rounding, so 0.6 is refused rather than raised to 1, while 12.5
  // becomes 13.
  if (pixels_.Read(&pixels) && pixels >= 1 && pixels <= kMostPixels)
    lengths->pixels = static_cast<int32_t>(std::lround(pixels));
  if (mapUnits_.Read(&mapUnits) && mapUnits && *mapUnits > 0) lengths->mapUnits = Convert(*mapUnits, true);
}

}  // namespace common

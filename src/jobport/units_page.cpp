/*
 * Offers the length and angle units that the format of a definition's converter supports, and
 * gives the chosen ones to that converter. OnInitDialog gathers them in choices_ before Fill makes
 * the rows, because a row carries its index into choices_ and Chosen turns it back. Without a
 * converter that can take units, edited_ is null and choices_ stays empty, so Chosen returns null
 * and neither IsApplied nor Apply touches edited_.
 */
#include "jobport/units_page.h"

#include <algorithm>

#include "idl/survey_editor.h"
#include "idl/transfercore.h"
#include "idl/transferdesk.h"
#include "idl/unitbase.h"
#include "jobport/last_units.h"
#include "ui/controls/controls.h"

namespace jobport {
namespace {

constexpr struct {
  int list;
  voskSurveyUOMType type;
} kLists[] = {{IDC_DISTANCE, voskSurveyUOMLength}, {IDC_ANGLE, voskSurveyUOMAngle}};

// Null equals nothing, not even null, and a failed comparison counts as different.
bool AreEqual(IUnitbase* a, IUnitbase* b) {
  VARIANT_BOOL equal = VARIANT_FALSE;
  return a && b && SUCCEEDED(a->IsEqual(b, &equal)) && equal;
}

}  // namespace

UnitsPage::UnitsPage() : PropertyPage({.dialog = IDD_UNITS, .title = IDS_UNITS_PAGE}) {}

bool UnitsPage::OnInitDialog() {
  com::Ref<ISurveyConverter> converter;
  com::Ref<ISurveyFormat> format;
  if (const auto definition = FirstObject<IDataExchangeDef>()) {
    definition->get_SurveyConverter(converter.Out());
  }
  if (converter) converter->get_SurveyFormat(format.Out());
  edited_ = converter.As<IGeodimeterUnitDefinition>();
  choices_.clear();
  if (const auto units = format.As<IEnumSupportedUnits>(); units && edited_) {
    voskSurveyUOMType type = voskSurveyUOMLength;
    com::Ref<IUnitbase> unit;
    int32_t precision = 0;
    units->Reset();
    while (units->NextSupportedUnit(&type, unit.Out(), &precision) == S_OK && unit) {
      for (const auto& each : kLists) {
        const bool known =
            std::ranges::any_of(choices_, [&](const Choice& choice) { return AreEqual(choice.unit, unit); });
        // A unit of another type fits neither list, and one that is enumerated twice gets one row.
        if (each.type == type && !known) choices_.push_back({each.list, unit, precision});
      }
    }
  }
  bool applied = true;
  for (const auto& each : kLists) {
    Fill(each.list, each.type);
    applied &= IsApplied(each.list, each.type);
  }
  SetDirty(!applied);  // so that what is shown is what is used
  return true;
}

void UnitsPage::Fill(int list, voskSurveyUOMType type) {
  ui::Choices shown(Item(list));
  com::Ref<IUnitbase> current;
  int32_t precision = 0;
  if (edited_) edited_->GetUnit(type, current.Out(), &precision);
  const auto last = LastUnit(type);
  // The unit used last goes before the converter's own, but only if it is among the choices.
  // Without a match the first row is selected.
  if (std::ranges::any_of(choices_, [&](const Choice& choice) { return AreEqual(choice.unit, last); }))
    current = last;
  int selected = 0, row = 0;
  for (std::size_t i = 0; i < choices_.size(); ++i) {
    if (choices_[i].list != list) continue;
    com::String name;
    choices_[i].unit->get_Name(name.Out());
    shown.Add(name, static_cast<ui::LPARAM>(i));
    if (AreEqual(choices_[i].unit, current)) selected = row;
    ++row;
  }
  shown.Select(selected);
}

const UnitsPage::Choice* UnitsPage::Chosen(int list) const {
  // No selection gives -1, which as size_t is larger than any index and so becomes null.
  const auto index = static_cast<std::size_t>(ui::Choices(Item(list)).SelectedData(-1));
  return index < choices_.size() ? &choices_[index] : nullptr;
}

bool UnitsPage::IsApplied(int list, voskSurveyUOMType type) const {
  com::Ref<IUnitbase> current;
  int32_t precision = 0;
  const Choice* const chosen = Chosen(list);
  return !chosen ||
         (SUCCEEDED(edited_->GetUnit(type, current.Out(), &precision)) && AreEqual(chosen->unit, current));
}

void UnitsPage::OnCommand(int id, int code) {
  if ((id == IDC_DISTANCE || id == IDC_ANGLE) && code == ui::CBN_SELCHANGE) SetDirty(true);
}

HRESULT UnitsPage::Apply() {
  for (const auto& each : kLists) {
    const Choice* const chosen = Chosen(each.list);
    if (!chosen) continue;
    // If the second unit is refused, the first one is already set and the page stays dirty. A unit
    // is remembered only after the converter took it.
    RETURN_IF_FAILED(edited_->SetUnit(each.type, chosen->unit, chosen->precision));
    RememberUnit(each.type, chosen->unit);
  }
  SetDirty(false);
  return S_OK;
}

}  // namespace jobport

/*
 * Offers the predefined formats of each category and shows a sample value written in the one
 * picked. Load adds the rows in the order of category.formats, and Selected turns a row number
 * back into an index of that same list, so the two orders must agree. A new pick redraws the
 * sample and marks the page dirty; nothing is stored until Apply compares the rows with the chosen
 * formats.
 */
#include "survey_editor/formats/units_page.h"

#include "common/identifiers.h"
#include "common/values/units.h"
#include "survey_editor/resource_ids.h"
#include "ui/controls/controls.h"

namespace survey_editor {
namespace {

// Of each kind, in the unit that its first format has.
double Example(voskSurveyUOMType type) {
  switch (type) {
    case voskSurveyUOMLength:
      return 123.4567;
    case voskSurveyUOMTemperature:
      return 21.5;
    case voskSurveyUOMPressure:
      return 1013.25;
    case voskSurveyUOMPCSCoordinate:
      return 612345.678;
    case voskSurveyUOMHeight:
      return 408.123;
    default:
      return 47.123456789;
  }
}

}  // namespace

// Controls follow the kinds: IDC_FORMAT + 1 for lengths, and so on.
UnitsPage::UnitsPage() : EditablePage({.dialog = IDD_UNITS, .title = IDS_UNITS}) {}

void UnitsPage::Load() {
  for (const FormatCategory& category : FormatCategories()) {
    ui::Choices rows(Item(IDC_FORMAT + category.type));
    rows.Clear();
    const PredefinedFormat& chosen = ChosenFormat(category);
    for (const PredefinedFormat& format : category.formats) {
      const int row = rows.Add(os::Text(format.nameId));
      // Compared by address, so ChosenFormat has to return an element of category.formats itself;
      // an equal copy would leave no row selected.
      if (&format == &chosen) rows.Select(row);
    }
    ShowExample(category);
  }
}

const PredefinedFormat& UnitsPage::Selected(const FormatCategory& category) const {
  const int row = ui::Choices(Item(IDC_FORMAT + category.type)).Selected();
  // Without a selected row the number is negative and the first format stands in, so a category
  // needs at least one.
  return category.formats[row < 0 ? 0 : static_cast<std::size_t>(row)];
}

void UnitsPage::ShowExample(const FormatCategory& category) {
  com::Ref<IUOMFormat> first, format;
  com::Ref<IUnitbase> from, to;
  com::String text;
  // Starts in the first format's unit and is overwritten by the conversion. If a step fails, the
  // text stays empty and replaces the old example.
  double value = Example(category.type);
  if (SUCCEEDED(CreateFormat(category, category.formats.front(), &first)) &&
      SUCCEEDED(CreateFormat(category, Selected(category), &format)) &&
      SUCCEEDED(first->get_Unitbase(from.Out())) && SUCCEEDED(format->get_Unitbase(to.Out())) &&
      SUCCEEDED(common::ConvertUnits(from, to, value, &value))) {
    format->ToString(value, -1, text.Out());
  }
  ui::SetWindowText(Item(IDC_EXAMPLE + category.type), text);
}

void UnitsPage::OnCommand(int id, int code) {
  // Turns the control back into its type: 1002 asks for type 2. An id without a category is
  // ignored.
  const FormatCategory* category = FindFormatCategory(static_cast<voskSurveyUOMType>(id - IDC_FORMAT));
  if (!category || code != ui::CBN_SELCHANGE) return;
  ShowExample(*category);
  SetDirty(true);
}

HRESULT UnitsPage::Apply() {
  return com::Guard([&]() -> HRESULT {
    const auto units = FirstObject<IUOMSupport>();
    for (const FormatCategory& category : FormatCategories()) {
      com::Ref<IHostIdentifier> id;
      const PredefinedFormat& selected = Selected(category);
      // Told by address again: a category left as it was is neither stored nor announced.
      if (&selected == &ChosenFormat(category)) continue;
      RETURN_IF_FAILED(ChooseFormat(category, selected));
      RETURN_IF_FAILED(common::CreateUID(category.id, &id));
      if (units) units->ActiveUOMFormatChanged(id);
    }
    // A failure returns before this, so the page stays dirty although categories ahead of the
    // failing one are already changed.
    SetDirty(false);
    return S_OK;
  });
}

}  // namespace survey_editor

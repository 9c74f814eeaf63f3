/*
 * Fills the general page with the type ID, name and cycles of the first base among the page's
 * objects, for viewing only.
 */
#include "unitpages/base_general_page.h"

#include "com/answer.h"
#include "common/controls/number_edit.h"
#include "ui/controls/controls.h"
#include "unitpages/quantity_values.h"
#include "unitpages/resource_ids.h"

namespace unitpages {

BaseGeneralPage::BaseGeneralPage()
    : EditablePage({.dialog = IDD_GENERAL,
                    .title = IDS_GENERAL,
                    .helpFile = IDS_GENERAL_HELP,
                    .description = IDS_GENERAL_DESCRIPTION}) {}

HRESULT BaseGeneralPage::get_ReadOnly(VARIANT_BOOL* ReadOnly) { return com::Answer(VARIANT_TRUE, ReadOnly); }

void BaseGeneralPage::Load() {
  // Without a base these defaults are shown: empty texts, no check mark and a NaN length, which
  // leaves its field empty. A failed read shows what came before the failure.
  QuantityValues values;
  if (const auto quantity = FirstObject<IUnitbaseBase>()) ReadQuantity(quantity, &values);
  ui::SetDlgItemText(hwnd(), IDC_TYPE_ID, values.typeId);
  ui::SetDlgItemText(hwnd(), IDC_BASE_NAME, values.name);
  ui::Check(Item(IDC_HAS_CYCLES), values.hasCycles);
  common::NumberEdit(Item(IDC_CYCLE_LENGTH)).Show(values.cycleLength);
}

}  // namespace unitpages

/*
 * Lists the bases of a definition object, lets the user pick one, and writes the choice and any
 * edits back. Load fills the list box and bases_ in the same order, so that a row number is valid
 * in both. Select reads the values of a row into values_, from which ShowValues and ApplyReadOnly
 * set the controls. OnCommand takes in the user's changes, and Apply writes an editable base
 * before it passes the choice on.
 */
#include "unitpages/base_page.h"

#include "common/message_box.h"
#include "ui/controls/controls.h"
#include "unitpages/resource_ids.h"

namespace unitpages {

BasePage::BasePage()
    : EditablePage({.dialog = IDD_BASE,
                    .title = IDS_BASE,
                    .helpFile = IDS_BASE_HELP,
                    .description = IDS_BASE_DESCRIPTION}) {}

// ---- from the definition into the controls

// Dirty from the start: confirming the sheet always chooses a base.
bool BasePage::OnInitDialog() {
  // The field has to be there before anything calls Load, which shows a number in it by way of
  // Select.
  cycleLength_ = common::NumberEdit(Item(IDC_CYCLE_LENGTH));
  EditablePage::OnInitDialog();
  SetDirty(true);
  return true;
}

void BasePage::Load() {
  bases_.clear();
  hasEditable_ = false;
  ui::Choices(Item(IDC_BASES)).Clear();
  int chosen = -1;
  if (const auto definition = FirstObject<IUnitbaseDef>(); definition && SUCCEEDED(ReadBases(definition))) {
    com::Ref<IUnitbaseBase> base;
    definition->get_SelectedBase(base.Out());
    // Without an earlier choice the first row is taken, which is the editable base if there is
    // one. An earlier choice that isn't in the list leaves -1, so nothing is selected.
    if (!base && !bases_.empty()) chosen = 0;
    for (std::size_t i = 0; base && i < bases_.size(); ++i) {
      if (com::SameObject(bases_[i], base)) chosen = static_cast<int>(i);
    }
  }
  ui::Choices(Item(IDC_BASES)).Select(chosen);
  Select(chosen);
}

HRESULT BasePage::ReadBases(IUnitbaseDef* definition) {
  com::Ref<IUnitbaseBase> base;
  RETURN_IF_FAILED(definition->get_ReadWriteBase(base.Out()));
  // This one must be added before the read-only ones, because CanEdit knows it by row 0.
  if (base) {
    RETURN_IF_FAILED(AddBase(base));
    hasEditable_ = true;
  }
  int32_t count = 0;
  RETURN_IF_FAILED(definition->get_ReadOnlyBaseCount(&count));
  for (int32_t i = 0; i < count; ++i) {
    RETURN_IF_FAILED(definition->get_ReadOnlyBase(i, base.Out()));
    RETURN_IF_FAILED(AddBase(base));
  }
  return S_OK;
}

HRESULT BasePage::AddBase(com::Ref<IUnitbaseBase> base) {
  if (!base) return E_UNEXPECTED;
  com::String typeId;
  // Read before anything is added, so that a failure leaves the list box and bases_ with the same
  // number of rows.
  RETURN_IF_FAILED(base->get_TypeID(typeId.Out()));
  ui::Choices(Item(IDC_BASES)).Add(typeId);
  bases_.push_back(std::move(base));
  return S_OK;
}

void BasePage::Select(int row) {
  selected_ = row;
  // ReadQuantity stops at the first failure; without the reset, values of the row before would
  // show up under this one.
  values_ = {};
  if (row >= 0) ReadQuantity(bases_[row], &values_);
  ShowValues();
  ApplyReadOnly();
}

void BasePage::ShowValues() {
  showing_ = true;
  ui::SetDlgItemText(hwnd(), IDC_BASE_NAME, values_.name);
  ui::Check(Item(IDC_HAS_CYCLES), values_.hasCycles);
  cycleLength_.Show(values_.cycleLength);
  showing_ = false;
}

void BasePage::ApplyReadOnly() {
  const bool editable = !readOnly() && CanEdit();
  ui::EnableWindow(Item(IDC_BASES), !readOnly() && !bases_.empty());
  ui::EnableWindow(Item(IDC_BASE_NAME), editable);
  ui::EnableWindow(Item(IDC_HAS_CYCLES), editable);
  // The length can be typed only while the cycles are checked, so OnCommand comes back here after
  // a click on the check box.
  ui::SendMessage(Item(IDC_CYCLE_LENGTH), ui::EM_SETREADONLY, !editable || !values_.hasCycles);
}

// ---- the user's changes

void BasePage::OnCommand(int id, int code) {
  if (id == IDC_CYCLE_LENGTH && code == ui::EN_CHANGE) {
    // This stands before the test of showing_, so that the number also follows the text that
    // ShowValues puts there.
    cycleLength_.Follow();
  }
  if (showing_) return;
  if (id == IDC_BASES && code == ui::CBN_SELCHANGE) {
    const int row = ui::Choices(Item(IDC_BASES)).Selected();
    // Selecting the same row again would read the base anew and throw away edits that aren't
    // applied yet.
    if (row < 0 || row == selected_) return;
    Select(row);
  } else if (id == IDC_HAS_CYCLES && code == ui::BN_CLICKED) {
    values_.hasCycles = ui::IsChecked(Item(id));
    ApplyReadOnly();
  } else if (code != ui::EN_CHANGE) {
    return;
  }
  SetDirty(true);
}

// ---- back into the definition

HRESULT BasePage::Refuse(int text, const IID& iid, IUnknown* object) {
  common::ShowPageError(hwnd(), E_UNEXPECTED, text, IDS_ERROR, iid, object, false);
  return E_UNEXPECTED;
}

HRESULT BasePage::Apply() {
  return com::Guard([&]() -> HRESULT {
    const auto definition = FirstObject<IUnitbaseDef>();
    // With nothing chosen there is nothing to write, which is no error.
    if (selected_ < 0 || !definition || !hwnd()) return S_OK;
    const com::Ref<IUnitbaseBase> base = bases_[selected_];
    // The base is complete before the definition hears of the choice.
    if (CanEdit() && !readOnly()) RETURN_IF_FAILED(WriteBase(base));
    if (FAILED(definition->SetSelectedBase(base, values_.typeId.get()))) {
      return Refuse(IDS_INVALID_BASE, IUnitbaseDef::iid, definition);
    }
    SetDirty(false);
    return S_OK;
  });
}

HRESULT BasePage::WriteBase(IUnitbaseBase* base) {
  const auto edit = com::Query<IUnitbaseBaseEdit>(base);
  if (!edit) return Refuse(IDS_INVALID_BASE, IUnitbaseDef::iid, nullptr);
  const auto refuse = [&](int text) { return Refuse(text, IUnitbaseBaseEdit::iid, edit); };
  double cycleLength = values_.cycleLength;
  // The test is !(x > 0) and not x <= 0, because NaN has to fail too: a base that had no cycles
  // starts with it, and checking the box alone gives no length.
  if (values_.hasCycles) {
    // Values can't repeat after nothing.
    if (!cycleLength_.Read(&cycleLength) || !(cycleLength > 0)) {
      return Refuse(IDS_INVALID_CYCLE_LENGTH, IUnitbaseBaseEdit::iid, nullptr);
    }
  }
  values_.cycleLength = cycleLength;
  values_.name = ui::GetDlgItemText(hwnd(), IDC_BASE_NAME);
  // The setters run one after another; a refusal doesn't take back what those before it have
  // written.
  if (FAILED(edit->put_Name(values_.name.get()))) return refuse(IDS_INVALID_NAME);
  if (FAILED(edit->put_HasCycles(values_.hasCycles ? VARIANT_TRUE : VARIANT_FALSE))) {
    return refuse(IDS_INVALID_HAS_CYCLES);
  }
  if (values_.hasCycles && FAILED(edit->put_CycleLength(cycleLength)))
    return refuse(IDS_INVALID_CYCLE_LENGTH);
  return S_OK;
}

}  // namespace unitpages

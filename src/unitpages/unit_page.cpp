/*
 * Shows name, scale, offset and type of a unit and writes the user's changes back. Read fills
 * values_ and types_, whose order is that of the list rows, and then sets the controls. OnCommand
 * keeps dependent texts in step and marks the page dirty. Apply lays the fields over a copy of
 * values_, checks them all and writes the differences. A unit whose ID is the null GUID counts as
 * new, and only a new one can get another name or a base here.
 */
#include "unitpages/unit_page.h"

#include <cmath>

#include "com/module.h"
#include "common/message_box.h"
#include "os/text.h"
#include "ui/controls/controls.h"
#include "unitpages/quantity_values.h"
#include "unitpages/resource_ids.h"

namespace unitpages {

// Lists of units, as that of an export, show their names alone, and offer one of each name.
static bool IsTaken(std::u16string_view name) {
  com::Ref<IUnitbaseEnvironment> environment;
  com::Ref<IEnumUnitbaseBase> quantities;
  // When the known units can't be listed, no name counts as taken, and the new unit can still be
  // confirmed.
  if (FAILED(com::CreateObject(CLSID_UnitbaseEnvironment, &environment)) ||
      FAILED(environment->get_Bases(quantities.Out())))
    return false;
  for (com::Ref<IUnitbaseBase> quantity; quantities->Next(quantity.Out()) == S_OK && quantity;) {
    com::Ref<IEnumUnitbase> units;
    com::String type, its;
    if (FAILED(quantity->get_TypeID(type.Out())) ||
        FAILED(environment->get_Unitbases(type.get(), units.Out())))
      continue;
    for (com::Ref<IUnitbase> unit; units->Next(unit.Out()) == S_OK && unit;) {
      // Case and outer spaces don't count: Apply has trimmed the new name, so "Link " and "link"
      // are the same here.
      if (SUCCEEDED(unit->get_Name(its.Out())) && os::EqualNoCase(os::Trim(its), name)) return true;
    }
  }
  return false;
}

UnitPage::UnitPage()
    : EditablePage({.dialog = IDD_UNIT,
                    .title = IDS_UNIT,
                    .helpFile = IDS_UNIT_HELP,
                    .description = IDS_UNIT_DESCRIPTION}) {}

// ---- from the unit into the controls

bool UnitPage::OnInitDialog() {
  // Both number fields must be set up before Read, which shows values in them.
  scale_ = common::NumberEdit(Item(IDC_SCALE));
  offset_ = common::NumberEdit(Item(IDC_OFFSET));
  Read();
  return true;
}

HRESULT UnitPage::RefreshPage() { return hwnd() ? Read() : S_OK; }

HRESULT UnitPage::Read() {
  return com::Guard([&]() -> HRESULT {
    values_ = {};
    isNew_ = false;
    types_.clear();
    ui::Choices(Item(IDC_TYPES)).Clear();
    const auto unit = FirstObject<IUnitbase>();
    // A failure is returned only after the controls are set, so the page shows what could be read
    // and keeps nothing from an earlier unit.
    const HRESULT result = unit ? ReadUnit(unit) : S_OK;
    if (!types_.empty()) ui::Choices(Item(IDC_TYPES)).Select(0);
    ShowType();
    ShowValues();
    ApplyReadOnly();
    SetDirty(false);
    return result;
  });
}

HRESULT UnitPage::ReadUnit(IUnitbase* unit) {
  com::String idText;
  GUID id;
  RETURN_IF_FAILED(unit->get_ID(idText.Out()));
  if (!com::ParseGuid(idText, &id)) return CO_E_CLASSSTRING;
  isNew_ = id == GUID_NULL;
  com::String name;
  double baseUnitsPerUnit = 0;
  com::Ref<IUnitbaseBase> type;
  RETURN_IF_FAILED(unit->get_Name(name.Out()));
  RETURN_IF_FAILED(unit->get_BaseUnitsPerUnit(&baseUnitsPerUnit));
  RETURN_IF_FAILED(unit->get_ValueAtBaseOrigin(&values_.offset));
  values_.name = name.str();
  // The unit stores base units per unit and the page shows the reverse: 0.3048 for a foot becomes
  // 1 / 0.3048, about 3.28084. A stored 0 is shown as 0 without dividing, and Apply refuses it.
  values_.scale = baseUnitsPerUnit == 0 ? 0 : 1 / baseUnitsPerUnit;
  RETURN_IF_FAILED(unit->get_Base(type.Out()));
  // A unit with a base offers just that one, even when it is new. One that has neither a base nor
  // the null ID gets an empty list.
  if (type) {
    OfferType(std::move(type));
    return S_OK;
  }
  return isNew_ ? OfferAllTypes() : S_OK;
}

HRESULT UnitPage::OfferAllTypes() {
  com::Ref<IUnitbaseEnvironment> environment;
  com::Ref<IEnumUnitbaseBase> all;
  RETURN_IF_FAILED(com::CreateObject(CLSID_UnitbaseEnvironment, &environment));
  RETURN_IF_FAILED(environment->get_Bases(all.Out()));
  com::Ref<IUnitbaseBase> type;
  while (all->Next(type.Out()) == S_OK && type) OfferType(type);
  return S_OK;
}

void UnitPage::OfferType(com::Ref<IUnitbaseBase> type) {
  com::String typeId;
  // The row is added whether or not the type ID could be read, so that row numbers go on matching
  // types_.
  type->get_TypeID(typeId.Out());
  ui::Choices(Item(IDC_TYPES)).Add(typeId);
  types_.push_back(std::move(type));
}

com::Ref<IUnitbaseBase> UnitPage::SelectedType() const {
  // With nothing selected the row is negative. As an unsigned number it becomes huge, so the one
  // comparison below covers that case too.
  const auto row = static_cast<std::size_t>(ui::Choices(Item(IDC_TYPES)).Selected());
  return row < types_.size() ? types_[row] : nullptr;
}

void UnitPage::ShowType() {
  QuantityValues type;
  if (const auto selected = SelectedType()) ReadQuantity(selected, &type);
  ui::SetDlgItemText(hwnd(), IDC_TYPE_UNIT, type.name);
  ui::Check(Item(IDC_TYPE_HAS_CYCLES), type.hasCycles);
  common::NumberEdit(Item(IDC_TYPE_CYCLE_LENGTH)).Show(type.cycleLength);
  // Without a type the name is empty, and only "1 " and "0 " remain.
  ui::SetDlgItemText(hwnd(), IDC_ONE_BASE_UNIT, u"1 " + type.name.str());
  ui::SetDlgItemText(hwnd(), IDC_NO_BASE_UNITS, u"0 " + type.name.str());
}

void UnitPage::ShowValues() {
  // While this is set, OnCommand still copies the name into the labels and follows the numbers,
  // but doesn't mark the page dirty.
  showing_ = true;
  ui::SetDlgItemText(hwnd(), IDC_UNIT_NAME, values_.name);
  scale_.Show(values_.scale);
  offset_.Show(values_.offset);
  showing_ = false;
}

void UnitPage::ApplyReadOnly() {
  const auto setReadOnly = [&](int id, bool readOnly) {
    ui::SendMessage(Item(id), ui::EM_SETREADONLY, readOnly);
  };
  setReadOnly(IDC_UNIT_NAME, readOnly() || !isNew_);
  setReadOnly(IDC_SCALE, readOnly());
  setReadOnly(IDC_OFFSET, readOnly());
  ui::EnableWindow(Item(IDC_TYPES), !readOnly() && types_.size() > 1);
}

// ---- the user's changes

void UnitPage::OnCommand(int id, int code) {
  if (id == IDC_TYPES && code == ui::CBN_SELCHANGE) {
    ShowType();
  } else if (id == IDC_UNIT_NAME && code == ui::EN_CHANGE) {
    const std::u16string name = ui::GetDlgItemText(hwnd(), id);
    ui::SetDlgItemText(hwnd(), IDC_SCALE_UNIT, name);
    ui::SetDlgItemText(hwnd(), IDC_OFFSET_UNIT, name);
  } else if ((id == IDC_SCALE || id == IDC_OFFSET) && code == ui::EN_CHANGE) {
    // A change that Follow turns down doesn't make the page dirty.
    if (!(id == IDC_SCALE ? scale_ : offset_).Follow()) return;
  } else {
    return;
  }
  if (!showing_) SetDirty(true);
}

// ---- back into the unit

HRESULT UnitPage::Refuse(int field, int text, IUnknown* unit) {
  common::ShowPageError(hwnd(), E_UNEXPECTED, text, IDS_ERROR, IUnitbaseEdit::iid, unit, false);
  ui::SetFocus(Item(field));
  // A refused number is selected, ready to be typed over. A refused name isn't, so that the user
  // can add to it.
  if (field != IDC_UNIT_NAME) ui::SelectAllText(Item(field));
  return E_UNEXPECTED;
}

HRESULT UnitPage::Apply() {
  return com::Guard([&]() -> HRESULT {
    if (const auto unit = FirstObject<IUnitbaseEdit>(); unit && hwnd()) {
      // Nothing is written before all can be, and then only what the user changed.
      Values edited = values_;
      edited.name = ui::GetDlgItemText(hwnd(), IDC_UNIT_NAME);
      // Only a new name is trimmed. That of an existing unit stays as it was read, outer spaces
      // included, so it equals values_.name and isn't written.
      if (isNew_) edited.name = os::Trim(edited.name);
      if (isNew_ && edited.name.empty()) return Refuse(IDC_UNIT_NAME, IDS_INVALID_NAME, nullptr);
      if (isNew_ && IsTaken(edited.name)) return Refuse(IDC_UNIT_NAME, IDS_NAME_TAKEN, nullptr);
      // The unit gets the reciprocal, so a scale must have a finite one. Besides 0 this refuses
      // tiny numbers: 1 / 1e-310 overflows to infinity.
      if (!scale_.Read(&edited.scale) || edited.scale == 0 || !std::isfinite(1 / edited.scale)) {
        return Refuse(IDC_SCALE, IDS_INVALID_SCALE, nullptr);
      }
      if (!offset_.Read(&edited.offset) || std::isnan(edited.offset)) {
        return Refuse(IDC_OFFSET, IDS_INVALID_OFFSET, nullptr);
      }
      if (edited.name != values_.name && FAILED(unit->put_Name(com::String(edited.name).get()))) {
        return Refuse(IDC_UNIT_NAME, IDS_INVALID_NAME, unit);
      }
      // An untouched field gives back the exact number that it was told to show, not the rounded
      // text. So the two are equal, and the stored factor isn't replaced by a reciprocal that is
      // slightly off.
      if (edited.scale != values_.scale && FAILED(unit->put_BaseUnitsPerUnit(1 / edited.scale))) {
        return Refuse(IDC_SCALE, IDS_INVALID_SCALE, unit);
      }
      if (edited.offset != values_.offset && FAILED(unit->put_ValueAtBaseOrigin(edited.offset))) {
        return Refuse(IDC_OFFSET, IDS_INVALID_OFFSET, unit);
      }
      if (const auto type = SelectedType(); type && isNew_) unit->putref_Base(type);
      // Replaced only after the last setter. After a refusal the next Apply still compares with
      // the old values and writes each changed field again.
      values_ = std::move(edited);
    }
    SetDirty(false);
    return S_OK;
  });
}

}  // namespace unitpages

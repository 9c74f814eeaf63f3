/*
 * Shows the parameters of one method in a two-column property grid and lets them be edited in
 * place. The adapter made in Connect calls back by row index for texts and editors, and an edit
 * runs through StartInPlaceOp, UpdateValue and StopInPlaceOp, which share editor_ and edited_.
 * parameters_ stays in metres and radians: Shown converts on the way out and Take on the way in.
 * Rows appear only if Connect came before Show.
 */
#include "transferdesk/transformation/parameter_grid.h"

#include "com/module.h"
#include "common/controls/grid_columns.h"
#include "common/values/number_text.h"
#include "common/values/units.h"
#include "common/values/values.h"
#include "idl/inputkit.h"
#include "idl/unitbase.h"
#include "os/resources.h"
#include "transferdesk/resource_ids.h"

namespace transferdesk {
namespace {

// Indexed by Parameter, so the order has to match the enum.
constexpr int kNames[] = {IDS_X_SHIFT,    IDS_Y_SHIFT,    IDS_Z_SHIFT,
                          IDS_X_ROTATION, IDS_Y_ROTATION, IDS_Z_ROTATION};
constexpr int kScaleNames[] = {IDS_X_SCALE, IDS_Y_SCALE, IDS_Z_SCALE};

// Row 6 has two meanings: the local method gets kScaleNames[0] for it, the others the scale
// difference. Rows 7 and 8 exist for the local method only.
int NameOfRow(const TransformationMethod& method, int row) {
  if (row < kScaleDifference) return kNames[row];
  return method.local ? kScaleNames[row - kScaleX] : IDS_SCALE_DIFFERENCE;
}

// Null for a row without a format, which callers take as a sign to leave the number unconverted.
com::Ref<IUnitbase> UnitOf(IUOMFormat* format) {
  com::Ref<IUnitbase> unit;
  if (format) format->get_Unitbase(unit.Out());
  return unit;
}

}  // namespace

HRESULT ParameterGrid::FinalConstruct(com::Ref<IUOMFormat> length, com::Ref<IUOMFormat> angle) {
  length_ = std::move(length);
  angle_ = std::move(angle);
  // Both are required, because a null format marks a row as a plain number and a length would then
  // be shown without its unit.
  return length_ && angle_ ? S_OK : E_INVALIDARG;
}

void ParameterGrid::Connect(com::Ref<IUltraGrid> grid, int width) {
  // The returned string is a temporary that lives until the end of the full statement, long enough
  // for the call that uses its get().
  const auto caption = [](int text) { return com::String(os::Text(text)); };
  grid_ = std::move(grid);
  if (!grid_ || FAILED(com::CreateObject(CLSID_PropertyGridAdapter, &adapter_))) return;
  common::StoreTypedCells(grid_);
  grid_->put_LeftColumnVisible(VARIANT_FALSE);
  // The adapter now calls this object, until Disconnect ends it with Unadvise.
  adapter_->Advise(grid_, this);
  adapter_->put_LeftColumnWidth(width / 2);
  adapter_->put_LeftColumnCaption(caption(IDS_PARAMETER_NAME).get());
  adapter_->put_RightColumnWidth(width / 2);
  adapter_->put_RightColumnCaption(caption(IDS_PARAMETER_VALUE).get());
  events_.Connect(grid_, [](int32_t event, const com::Arguments& arguments, VARIANT*) {
    if (event == DISPID_IUltraGridEvents_BeforeChangeCellFocus) common::KeepFocusOnValues(arguments);
  });
}

// Stops both sources of calls before letting go of the objects. The check allows for a Connect
// that got no adapter.
void ParameterGrid::Disconnect() {
  events_.Disconnect();
  if (adapter_) adapter_->Unadvise();
  adapter_.Reset();
  grid_.Reset();
}

void ParameterGrid::Show(const TransformationMethod* method, const Parameters& parameters) {
  // Stored before the check for the adapter, so parameters() is right even when nothing can be
  // shown.
  parameters_ = parameters;
  hasFactors_ = method && method->local;
  if (!adapter_) return;
  grid_->Clear();
  // Properties are added in the order of the enum, so that a row's index is also its place in
  // parameters_. No method leaves the grid empty.
  for (int row = 0; method && row < method->rows; ++row) {
    int32_t index = 0;
    const com::String name(os::Text(NameOfRow(*method, row)));
    adapter_->AddProperty(name.get(), VARIANT_FALSE, &index);
  }
  grid_->Refresh();
}

bool ParameterGrid::Commit() { return common::StoreOpenCell(grid_); }

IUOMFormat* ParameterGrid::FormatOf(int32_t row) const {
  if (row <= kShiftZ) return length_;
  return row <= kRotationZ ? angle_.get() : nullptr;
}

double ParameterGrid::Shown(int32_t row) const {
  double value = parameters_[row];
  // Null stands for the unit of storage here, as it does in Take with the direction reversed.
  if (const auto unit = UnitOf(FormatOf(row))) common::ConvertUnits(nullptr, unit, value, &value);
  return value;
}

void ParameterGrid::Take(int32_t row, double shown) {
  if (const auto unit = UnitOf(FormatOf(row))) common::ConvertUnits(unit, nullptr, shown, &shown);
  parameters_[row] = shown;
}

HRESULT ParameterGrid::get_RightColumnText(int32_t Index, BSTR* RightColumnText) {
  if (!RightColumnText) return E_POINTER;
  *RightColumnText = nullptr;
  // Keeps an index outside the array away from Shown; the cell just gets no text.
  if (Index < 0 || Index >= kParameterCount) return S_OK;
  if (IUOMFormat* const format = FormatOf(Index)) {
    // The last digits of an angle that is read on an instrument are metres on the earth.
    constexpr int32_t kMoreForRotations = 4;
    // Lengths are passed on with -1, and so is an angle whose precision can't be read. Otherwise a
    // precision of 4 becomes 8 decimals.
    int32_t decimals = -1;
    if (Index >= kRotationX && SUCCEEDED(format->get_Precision(&decimals))) decimals += kMoreForRotations;
    return format->ToString(Shown(Index), decimals, RightColumnText);
  }
  return com::CopyText(common::FormatLocaleNumber(Shown(Index), -1), RightColumnText);
}

HRESULT ParameterGrid::get_EditInfo(int32_t Index, IGridCellEdit** EditInfo) {
  if (!EditInfo) return E_POINTER;
  *EditInfo = nullptr;
  // The choice of editor has to agree with StartInPlaceOp and UpdateValue, which know only the
  // unit control and the plain edit box.
  if (!FormatOf(Index)) {
    com::Ref<IGridCellEditBasic> plain;
    RETURN_IF_FAILED(com::CreateObject(CLSID_GridCellEditBasic, &plain));
    RETURN_IF_FAILED(plain->put_CtlType(ipEditBox));
    return plain.CopyTo(EditInfo);
  }
  com::Ref<IGridCellEditActiveX> control;
  RETURN_IF_FAILED(com::CreateObject(CLSID_GridCellEditActiveX, &control));
  RETURN_IF_FAILED(control->put_ControlID(com::String(com::GuidText(CLSID_UOMControl)).get()));
  return control.CopyTo(EditInfo);
}

HRESULT ParameterGrid::StartInPlaceOp(int32_t Index, IDispatch* Control) {
  if (Index < 0 || Index >= kParameterCount) return E_INVALIDARG;
  editor_ = com::Ref(Control);
  edited_ = Index;
  if (const auto box = editor_.As<IUOMControl>()) {
    // The format goes in first, since the value that follows is already in its unit.
    RETURN_IF_FAILED(box->putref_Format(FormatOf(Index)));
    return box->put_Value(com::Variant(Shown(Index)));
  }
  const auto text = editor_.As<IBuiltInEditBox>();
  return text ? text->put_Value(com::Variant(Shown(Index))) : E_UNEXPECTED;
}

// S_OK with Valid false turns the input down, and E_FAIL means that the editor is of neither known
// kind. A typed 0 in row 6 is refused as a factor but accepted as a scale difference.
HRESULT ParameterGrid::UpdateValue(VARIANT_BOOL* Valid) {
  if (!Valid) return E_POINTER;
  com::Variant value;
  double number = 0;
  *Valid = VARIANT_FALSE;
  if (const auto box = editor_.As<IUOMControl>()) {
    if (FAILED(box->get_Value(value.Out()))) return S_OK;
  } else if (const auto text = editor_.As<IBuiltInEditBox>()) {
    text->get_Value(value.Out());
    // Empty text skips the parsing, so that it counts as emptied below and not as a bad number.
    if (!value.Text().empty() && FAILED(common::ReadTyped(&value, VT_R8))) return S_OK;
  } else {
    return E_FAIL;
  }
  const bool emptied = common::IsMissing(value) || (value.vt == VT_BSTR && value.Text().empty());
  if (!emptied && FAILED(common::ToDouble(value, &number))) return S_OK;
  // All points would come to lie in one place.
  if (!emptied && number == 0 && hasFactors_ && edited_ >= kScaleX) return S_OK;
  // Emptied ones come back. Unchanged ones keep the digits that aren't shown.
  if (!emptied && number != Shown(edited_)) Take(edited_, number);
  *Valid = VARIANT_TRUE;
  return S_OK;
}

HRESULT ParameterGrid::StopInPlaceOp() {
  editor_.Reset();
  edited_ = -1;
  return S_OK;
}

}  // namespace transferdesk

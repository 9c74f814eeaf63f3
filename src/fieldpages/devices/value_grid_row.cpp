#include "fieldpages/devices/value_grid_row.h"

#include "common/values/values.h"

namespace fieldpages {

namespace {

void Put(std::vector<com::Variant>* values, int32_t column, com::Variant value) {
  if (column >= std::ssize(*values)) values->resize(static_cast<std::size_t>(column) + 1);
  (*values)[column] = std::move(value);
}

}  // namespace

void ValueGridRow::SetValue(int32_t column, com::Variant value) {
  if (column >= 0) Put(&values_, column, std::move(value));
}

HRESULT ValueGridRow::Startup(IUltraGrid* Grid) {
  grid_ = Grid;
  return S_OK;
}

HRESULT ValueGridRow::Shutdown() {
  grid_.Reset();
  return S_OK;
}

HRESULT ValueGridRow::get_Text(int32_t Col, BSTR* Text) {
  if (!Text) return E_POINTER;
  *Text = nullptr;
  if (!Has(Col)) return E_INVALIDARG;
  com::Ref<IGridColumn> column;
  com::Ref<IGridCellEdit> edit;
  if (grid_ && SUCCEEDED(grid_->get_Column(Col, column.Out())) && column)
    column->get_CellEditInfo(edit.Out());
  if (const auto choices = edit.As<IGridCellEditComboBox>()) return choices->GetText(values_[Col], Text);
  com::Variant text = values_[Col];
  RETURN_IF_FAILED(text.ChangeType(VT_BSTR, com::kAlphaBool));
  return text.Text().empty() ? S_OK : com::CopyText(text.Text(), Text);
}

// ---- the box

HRESULT ValueGridRow::get_Image(int32_t Col, VARIANT_BOOL IsSelected, int32_t* Image) {
  return com::Answer(Col != 0 ? 3 : IsSelected ? box_ + 2 : int32_t{box_}, Image);
}

HRESULT ValueGridRow::ImageClicked(int32_t Col) {
  if (Col == 0 && box_ != kNone) box_ = box_ == kChecked ? kClear : kChecked;
  return S_OK;
}

// ---- values

HRESULT ValueGridRow::putref_Object(IUnknown* Object) {
  object_ = Object;
  return S_OK;
}

HRESULT ValueGridRow::get_Object(IUnknown** Object) {
  if (!Object) return E_POINTER;
  return object_.CopyTo(Object);
}

HRESULT ValueGridRow::put_Value(int32_t Col, VARIANT Value) {
  return com::Guard([&] {
    if (Col == 0 && Value.vt == VT_BOOL) {
      box_ = givenBox_ = Value.boolVal ? kChecked : kClear;
    } else if (Col >= 0) {
      Put(&values_, Col, Value);
      Put(&given_, Col, Value);
    }
  });
}

HRESULT ValueGridRow::get_Value(int32_t Col, VARIANT* Value) {
  if (!Value) return E_POINTER;
  if (Col == 0 && box_ != kNone) return com::Variant(box_ == kChecked).CopyTo(Value);
  return CellValue(Col).CopyTo(Value);
}

HRESULT ValueGridRow::get_ValueChanged(int32_t Col, VARIANT_BOOL* ValueChanged) {
  if (!ValueChanged) return E_POINTER;
  if (!Has(Col)) return E_INVALIDARG;
  const bool same =
      Col == 0 ? box_ == givenBox_
               : common::SameValue(values_[Col], Col < std::ssize(given_) ? given_[Col] : com::Variant());
  return com::Answer(!same, ValueChanged);
}

com::Variant ValueGridRow::CellValue(int32_t column) {
  return Has(column) ? values_[column] : com::Variant();
}

bool ValueGridRow::TakeValue(int32_t column, const com::Variant& value) {
  SetValue(column, value.vt == VT_BSTR && value.Text().empty() ? com::Variant() : value);
  return true;
}

}  // namespace fieldpages

#pragma once

#include <vector>

#include "common/controls/grid_rows.h"

namespace fieldpages {

// A row of any values, one for each column, edited in place; its first column may be a check box. It knows
// which values differ from those that it was given.
class ValueGridRow final
    : public common::EditableGridRow<ValueGridRow, IGridRowInit, IGridRowImage, IGridRowData> {
 public:
  // Counts as a change, as what is typed does. Columns below 0 are ignored.
  void SetValue(int32_t column, com::Variant value);

  HRESULT Startup(IUltraGrid* Grid) override;
  HRESULT Shutdown() override;

  // Where the column lists codes: the text of the value's code.
  HRESULT get_Text(int32_t Col, BSTR* Text) override;

  // The box: none, checked or clear, with 2 more in a selected row; 3 in other columns.
  HRESULT get_Image(int32_t Col, VARIANT_BOOL IsSelected, int32_t* Image) override;
  HRESULT ImageClicked(int32_t Col) override;

  HRESULT putref_Object(IUnknown* Object) override;
  HRESULT get_Object(IUnknown** Object) override;
  // VT_BOOL for the first column is the state of its box.
  HRESULT put_Value(int32_t Col, VARIANT Value) override;
  HRESULT get_Value(int32_t Col, VARIANT* Value) override;
  HRESULT get_ValueChanged(int32_t Col, VARIANT_BOOL* ValueChanged) override;

 private:
  enum Box : int32_t { kNone, kChecked, kClear };

  com::Variant CellValue(int32_t column) override;
  bool TakeValue(int32_t column, const com::Variant& value) override;
  bool Has(int32_t column) const { return column >= 0 && column < std::ssize(values_); }

  std::vector<com::Variant> values_, given_;
  Box box_ = kNone, givenBox_ = kNone;
  com::Ref<IUltraGrid> grid_;  // while the row is in it
  com::Ref<IUnknown> object_;
};

}  // namespace fieldpages

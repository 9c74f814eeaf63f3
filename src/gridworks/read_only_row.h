/*
 * Answers a grid's questions from a stored list of values and offers nothing beyond text. Editor,
 * format and tooltip come back as null, both colours as kGridNoColor, and the state is fixed, so
 * the grid has nothing to edit or save here.
 */
#pragma once

#include <vector>

#include "com/object.h"
#include "com/variant.h"
#include "idl/gridworks.h"

namespace gridworks {

// A row of texts for clients that only want to show some.
class ReadOnlyRow final : public com::Object<ReadOnlyRow, IReadOnlyGridRow, IGridRow> {
 public:
  HRESULT put_Value(int32_t column, VARIANT value) override;
  HRESULT get_Value(int32_t column, VARIANT* value) override;
  HRESULT Init(int32_t columns) override;

  HRESULT get_State(GridRowState* state) override { return state ? (*state = rsInSync, S_OK) : E_POINTER; }
  HRESULT get_Text(int32_t column, BSTR* text) override;
  HRESULT get_EditInfo(int32_t, IGridCellEdit** edit) override { return None(edit); }
  HRESULT get_TextFormat(int32_t, ITextFormat** format) override { return None(format); }
  HRESULT get_TextColor(int32_t, uint32_t* color) override {
    return color ? (*color = kGridNoColor, S_OK) : E_POINTER;
  }
  HRESULT get_BgndColor(int32_t column, uint32_t* color) override { return get_TextColor(column, color); }
  HRESULT get_FixedTooltipText(int32_t, BSTR* text) override { return None(text); }

 private:
  template <class T>
  static HRESULT None(T** out) {
    return out ? (*out = nullptr, S_OK) : E_POINTER;
  }
  // Null for a column outside the list: with 3 values, 2 finds the last, while 3 and -1 find
  // nothing. The pointer holds only until values_ is resized.
  com::Variant* Find(int32_t column) {
    return column >= 0 && column < std::ssize(values_) ? &values_[static_cast<std::size_t>(column)] : nullptr;
  }
  std::vector<com::Variant> values_;  // texts, or VT_EMPTY
};

}  // namespace gridworks

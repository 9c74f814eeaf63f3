#pragma once

#include <vector>

#include "common/controls/grid_rows.h"

namespace gridworks {

// A row of texts for clients that only want to show some.
class ReadOnlyRow final : public common::GridRow<ReadOnlyRow, IReadOnlyGridRow> {
 public:
  HRESULT put_Value(int32_t column, VARIANT value) override;
  HRESULT get_Value(int32_t column, VARIANT* value) override;
  HRESULT Init(int32_t columns) override;

  HRESULT get_Text(int32_t column, BSTR* text) override;

 private:
  com::Variant* Find(int32_t column) {
    return column >= 0 && column < std::ssize(values_) ? &values_[column] : nullptr;
  }
  std::vector<com::Variant> values_;  // texts, or VT_EMPTY
};

}  // namespace gridworks

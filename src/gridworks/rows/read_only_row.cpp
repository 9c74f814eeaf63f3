/*
 * Holds the cells of one row as texts, by column number. Init sets the number of columns, and a
 * column outside it gives E_INVALIDARG. A cell that was not set yields a null text and S_OK.
 */
#include "gridworks/rows/read_only_row.h"

namespace gridworks {

HRESULT ReadOnlyRow::Init(int32_t columns) {
  if (columns < 0) return E_INVALIDARG;
  return com::Guard([&] { values_ = std::vector<com::Variant>(static_cast<std::size_t>(columns)); });
}

HRESULT ReadOnlyRow::put_Value(int32_t column, VARIANT value) {
  com::Variant* place = Find(column);
  if (!place) return E_INVALIDARG;
  // Converted apart from the cell, so that a value that can't become text leaves the old one in
  // place.
  com::Variant text(value);
  RETURN_IF_FAILED(text.ChangeType(VT_BSTR));
  *place = std::move(text);
  return S_OK;
}

HRESULT ReadOnlyRow::get_Value(int32_t column, VARIANT* value) {
  const com::Variant* place = Find(column);
  return place ? place->CopyTo(value) : E_INVALIDARG;
}

HRESULT ReadOnlyRow::get_Text(int32_t column, BSTR* text) {
  if (!text) return E_POINTER;
  *text = nullptr;
  const com::Variant* place = Find(column);
  if (!place) return E_INVALIDARG;
  return place->IsEmpty() ? S_OK : com::CopyText(place->Text(), text);
}

}  // namespace gridworks

/*
 * Makes combo box editors for grid cells, filled from a coded domain or from two given pairs. Both
 * ways start from the same fixed list, and hand it over only when every entry is in: after a
 * failure the caller holds null, not a list with gaps.
 */
#include "common/grid_combos.h"

#include "com/module.h"
#include "com/variant.h"
#include "idl/host_fields.h"

namespace common {

namespace {

HRESULT NewFixedList(com::Ref<IGridCellEditComboBox>* list) {
  RETURN_IF_FAILED(com::CreateObject(CLSID_GridCellEditComboBox, list));
  RETURN_IF_FAILED((*list)->put_DomainFixed(VARIANT_TRUE));
  return (*list)->put_CompareCase(VARIANT_FALSE);
}

}  // namespace

HRESULT CreateDomainComboCellEdit(IHostDomain* domain, com::Ref<IGridCellEdit>* edit) {
  if (!edit) return E_POINTER;
  edit->Reset();
  // The result was cleared before this check, so a missing domain leaves no earlier editor behind.
  if (!domain) return E_INVALIDARG;
  com::Ref<IGridCellEditComboBox> list;
  RETURN_IF_FAILED(NewFixedList(&list));
  RETURN_IF_FAILED(list->put_ListHeight(8));
  int32_t count = 0;
  RETURN_IF_FAILED(domain->get_CodeCount(&count));
  for (int32_t i = 0; i < count; ++i) {
    com::Variant code;
    com::String name;
    // One unreadable entry ends the whole attempt.
    RETURN_IF_FAILED(domain->get_Value(i, &code));
    RETURN_IF_FAILED(domain->get_Name(i, name.Out()));
    RETURN_IF_FAILED(list->Add(code, name.get()));
  }
  *edit = list;
  return S_OK;
}

HRESULT CreateComboCellEdit(const VARIANT& code1, std::u16string_view text1, const VARIANT& code2,
                            std::u16string_view text2, com::Ref<IGridCellEdit>* edit) {
  if (!edit) return E_POINTER;
  edit->Reset();
  com::Ref<IGridCellEditComboBox> list;
  RETURN_IF_FAILED(NewFixedList(&list));
  RETURN_IF_FAILED(list->Add(code1, com::String(text1).get()));
  RETURN_IF_FAILED(list->Add(code2, com::String(text2).get()));
  *edit = list;
  return S_OK;
}

}  // namespace common

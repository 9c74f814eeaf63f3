/*
 * Builds cell editors that offer codes by their texts, taken from a domain or from given choices.
 * Both builders empty `edit` first and fill it only once every entry has gone in, so a failure
 * leaves it empty, not half filled.
 */
#include "common/controls/grid_combos.h"

#include "com/module.h"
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
  if (!domain) return E_INVALIDARG;
  com::Ref<IGridCellEditComboBox> list;
  RETURN_IF_FAILED(NewFixedList(&list));
  RETURN_IF_FAILED(list->put_ListHeight(8));
  int32_t count = 0;
  RETURN_IF_FAILED(domain->get_CodeCount(&count));
  // One index fetches both code and name, which keeps them paired. A domain without codes gives an
  // empty list and S_OK.
  for (int32_t i = 0; i < count; ++i) {
    com::Variant code;
    com::String name;
    RETURN_IF_FAILED(domain->get_Value(i, &code));
    RETURN_IF_FAILED(domain->get_Name(i, name.Out()));
    RETURN_IF_FAILED(list->Add(code, name.get()));
  }
  *edit = list;
  return S_OK;
}

HRESULT CreateComboCellEdit(const std::vector<GridChoice>& choices, com::Ref<IGridCellEdit>* edit) {
  if (!edit) return E_POINTER;
  edit->Reset();
  com::Ref<IGridCellEditComboBox> list;
  RETURN_IF_FAILED(NewFixedList(&list));
  for (const GridChoice& choice : choices)
    RETURN_IF_FAILED(list->Add(choice.code, com::String(choice.text).get()));
  *edit = list;
  return S_OK;
}

}  // namespace common

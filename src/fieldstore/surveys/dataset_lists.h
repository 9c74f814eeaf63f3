// Lists of what a dataset contains, for the host.
#pragma once

#include <vector>

#include "common/objects/database_failure.h"
#include "fieldstore/list_enumerator.h"
#include "idl/host_tables.h"

namespace fieldstore {

using DatasetList = std::vector<com::Ref<IHostDataset>>;

// Lists what can be opened, but no part of what the database can't tell just now.
template <class Item, class Enumerator>
HRESULT AppendDatasets(Enumerator* items, DatasetList* list) {
  HRESULT next = S_OK;
  for (com::Ref<Item> item; (next = items->Next(item.Out())) == S_OK && item;) list->emplace_back(item);
  return common::IsOfDatabase(next) ? next : S_OK;
}

inline HRESULT HandOutDatasets(DatasetList list, IHostEnumDataset** datasets) {
  com::Ref<ListEnumerator<IHostEnumDataset, IHostDataset>> enumerator;
  RETURN_IF_FAILED(com::Create(&enumerator, std::move(list)));
  return enumerator.CopyTo(datasets);
}

}  // namespace fieldstore

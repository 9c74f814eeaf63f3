// Lists of what a dataset contains, for the host.
#pragma once

#include <vector>

#include "fieldstore/list_enumerator.h"
#include "idl/host_tables.h"

namespace fieldstore {

using DatasetList = std::vector<com::Ref<IHostDataset>>;

template <class Item, class Enumerator>
void AppendDatasets(Enumerator* items, DatasetList* list) {
  for (com::Ref<Item> item; items->Next(item.Out()) == S_OK && item;) list->emplace_back(item);
}

inline HRESULT HandOutDatasets(DatasetList list, IHostEnumDataset** datasets) {
  com::Ref<ListEnumerator<IHostEnumDataset, IHostDataset>> enumerator;
  RETURN_IF_FAILED(com::Create(&enumerator, std::move(list)));
  return enumerator.CopyTo(datasets);
}

}  // namespace fieldstore

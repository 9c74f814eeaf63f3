// What surveys and folders have in common as datasets of the host.
#pragma once

#include <vector>

#include "com/module.h"
#include "fieldstore/list_enumerator.h"
#include "fieldstore/row_helpers.h"
#include "fieldstore/survey_dataset.h"

// The light object that names a survey (ISurveyName) or a folder (ISurveyFolderName).
template <class Name, class Item>
HRESULT MakeItemName(const CLSID& clsid, SurveyDataset* dataset, Item* item, IHostName** fullName) {
  com::Ref<IHostName> name;
  RETURN_IF_FAILED(com::CreateObject(clsid, &name));
  const com::Ref<IHostDatasetName> datasetName = name.As<IHostDatasetName>();
  const com::Ref<Name> itemName = name.As<Name>();
  // One object has to answer both interfaces: the general dataset name and the survey's or
  // folder's own. A class id that gives anything else ends here.
  if (!datasetName || !itemName) return E_UNEXPECTED;
  com::String text, category;
  RETURN_IF_FAILED(item->GetName(text.Out()));
  RETURN_IF_FAILED(item->GetCategory(category.Out()));
  RETURN_IF_FAILED(name->put_NameString(text.get()));
  RETURN_IF_FAILED(datasetName->put_Name(text.get()));
  RETURN_IF_FAILED(datasetName->put_Category(category.get()));

  com::Ref<IHostName> owner;
  RETURN_IF_FAILED(dataset->GetFullName(owner.Out()));
  RETURN_IF_FAILED(itemName->putref_SurveyDatasetName(owner.As<ISurveyDatasetName>()));
  com::Ref<ISurveyFolder> parent;
  RETURN_IF_FAILED(item->get_ParentFolder(parent.Out()));
  std::u16string path;
  RETURN_IF_FAILED(com::Guard([&] { return GetFolderPath(parent, &path); }));
  // An item at the top has no parent, and its path isn't set at all.
  if (parent) RETURN_IF_FAILED(itemName->put_Path(com::String(path).get()));
  VARIANT_BOOL deleted = VARIANT_FALSE;
  RETURN_IF_FAILED(item->IsDeleted(&deleted));
  RETURN_IF_FAILED(itemName->put_IsDeleted(deleted));
  // Handed out last, so that a failure on the way leaves `fullName` untouched.
  return name.CopyTo(fullName);
}

using DatasetList = std::vector<com::Ref<IHostDataset>>;

// Adds to what the list already holds, so several enumerators can fill one list. A failing Next
// ends the loop just as the end does, and the caller isn't told.
template <class Item, class Items>
void AppendDatasets(Items* items, DatasetList* list) {
  for (com::Ref<Item> item; items->Next(item.Out()) == S_OK && item;) list->emplace_back(item);
}

// Takes the list by value: a caller that moves it in gives it up, and the enumerator goes on with
// its own.
inline HRESULT HandOutDatasets(DatasetList list, IHostEnumDataset** datasets) {
  com::Ref<ListEnumerator<IHostEnumDataset, IHostDataset>> enumerator;
  RETURN_IF_FAILED(com::Create(&enumerator, std::move(list)));
  return enumerator.CopyTo(datasets);
}

// The ID to store for a new parent, -1 for the top. A folder of another dataset: E_INVALIDARG.
inline HRESULT ParentID(SurveyDataset* dataset, ISurveyFolder* folder, int32_t* id) {
  *id = -1;
  if (!folder) return S_OK;
  com::Ref<ISurveyDataset> owner;
  RETURN_IF_FAILED(folder->get_SurveyDataset(owner.Out()));
  // Compares the objects themselves, not their IDs, since the ID of a folder means something only
  // within its own dataset.
  if (owner.get() != dataset) return E_INVALIDARG;
  return folder->get_ID(id);
}

// Folders and surveys in a folder, or at the top of the dataset.
#pragma once

#include "com/text.h"
#include "fieldstore/surveys/dataset_registries.h"

namespace fieldstore {

// `Base` lists ISurveyFolderContainer and ISurveyContainer among its interfaces.
template <class Base>
class ItemContainer : public Base {
 public:
  using Base::Base;

  // The getters differ in the DatasetRegistries method they pass on, and the template arguments
  // follow from its signature. Lookups of one item go through FindItem, counts and enumerators
  // through ReadItems.
  HRESULT get_SurveyFolder(int32_t Index, ISurveyFolder** SurveyFolder) override {
    return FindItem(&DatasetRegistries::FolderByIndex, Index, SurveyFolder);
  }
  HRESULT get_SurveyFolderByID(int32_t ID, ISurveyFolder** SurveyFolderByID) override {
    return FindItem(&DatasetRegistries::FolderByID, ID, SurveyFolderByID);
  }
  // Key is deduced from the method as well as from the argument, and both must agree, so the BSTR
  // is turned into a view here.
  HRESULT get_SurveyFolderByName(BSTR Name, ISurveyFolder** SurveyFolderByName) override {
    return FindItem(&DatasetRegistries::FolderByName, com::View(Name), SurveyFolderByName);
  }
  HRESULT get_SurveyFolderCount(int32_t* SurveyFolderCount) override {
    return ReadItems(&DatasetRegistries::FolderCount, SurveyFolderCount);
  }
  HRESULT get_SurveyFolders(IEnumSurveyFolder** SurveyFolders) override {
    return ReadItems(&DatasetRegistries::FolderEnumerator, SurveyFolders);
  }

  HRESULT get_Survey(int32_t Index, ISurvey** Survey) override {
    return FindItem(&DatasetRegistries::SurveyByIndex, Index, Survey);
  }
  HRESULT get_SurveyByID(int32_t ID, ISurvey** SurveyByID) override {
    return FindItem(&DatasetRegistries::SurveyByID, ID, SurveyByID);
  }
  HRESULT get_SurveyByName(BSTR Name, ISurvey** SurveyByName) override {
    return FindItem(&DatasetRegistries::SurveyByName, com::View(Name), SurveyByName);
  }
  HRESULT get_SurveyCount(int32_t* SurveyCount) override {
    return ReadItems(&DatasetRegistries::SurveyCount, SurveyCount);
  }
  HRESULT get_Surveys(IEnumSurvey** Surveys) override {
    return ReadItems(&DatasetRegistries::SurveyEnumerator, Surveys);
  }

 protected:
  // A failure when it no longer exists or `out` is null. The ID is -1 at the top.
  virtual HRESULT Open(const void* out, DatasetRegistries** registries, int32_t* id) = 0;

 private:
  // Open has to come first: it rejects a null `item` and a container that is gone, and supplies
  // the id handed to the lookup. The result goes to a local reference and is copied out after
  // success, so a failed lookup doesn't touch `item` here.
  template <class Key, class Item>
  HRESULT FindItem(HRESULT (DatasetRegistries::*find)(int32_t, Key, com::Ref<Item>*), Key key, Item** item) {
    DatasetRegistries* registries;
    int32_t id;
    com::Ref<Item> found;
    RETURN_IF_FAILED(Open(item, &registries, &id));
    RETURN_IF_FAILED((registries->*find)(id, key, &found));
    return found.CopyTo(item);
  }
  // Here the registries write straight to the caller's pointer, which Open has checked for null.
  // Value is int32_t for a count and an interface pointer such as IEnumSurvey* for an enumerator.
  template <class Value>
  HRESULT ReadItems(HRESULT (DatasetRegistries::*read)(int32_t, Value*), Value* value) {
    DatasetRegistries* registries;
    int32_t id;
    RETURN_IF_FAILED(Open(value, &registries, &id));
    return (registries->*read)(id, value);
  }
};

}  // namespace fieldstore

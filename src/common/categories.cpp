/*
 * Finds and registers COM classes by component category. The enumerator works on the host's
 * category cache: it adds its category, refreshes the cache, and then walks a list of class ids,
 * creating objects on request. The registering functions are independent of it and keep no state:
 * each creates the system's category manager or the cache for one call and returns the HRESULT.
 */
#include "common/categories.h"

#include "com/categories.h"

namespace common {

namespace {

// The same COM class serves registering and asking; `I` picks the interface, ICatRegister or
// ICatInformation.
template <class I>
HRESULT Manager(com::Ref<I>* manager) {
  return com::CreateObject(CLSID_StdComponentCategoriesMgr, manager);
}

}  // namespace

// The category has to be in the cache before Reset refreshes it and asks for its classes. If the
// cache can't be created, `cache_` stays null and Next returns false at once.
CategoryEnumerator::CategoryEnumerator(const CATID& category) : category_(category) {
  if (SUCCEEDED(com::CreateObject(CLSID_ComponentCategoryCache, &cache_))) cache_->AddCategory(category_);
  Reset();
}

bool CategoryEnumerator::Reset() {
  if (!cache_ || FAILED(cache_->Refresh())) return false;
  return SUCCEEDED(cache_->get_ClassIDs(category_, classes_.Out())) && classes_;
}

// Passes over nothing, in spite of its name: it rewinds the list already fetched, without the
// refresh that Reset makes.
bool CategoryEnumerator::Skip() {
  if (!classes_) return false;
  classes_->Reset();
  return true;
}

// Both places are cleared first, so they hold null when the walk has ended.
bool CategoryEnumerator::Next(const IID& iid, void** object, CLSID* clsid) {
  if (object) *object = nullptr;
  if (clsid) *clsid = GUID_NULL;
  CLSID next;
  // A null class id ends the walk just as a result other than S_OK does.
  while (classes_ && classes_->NextClassID(&next) == S_OK && next != GUID_NULL) {
    // With three classes of which the second can't be created, two calls return the first and the
    // third, and the next call returns false.
    if (object && FAILED(com::CreateInstance(next, nullptr, iid, object))) continue;
    if (clsid) *clsid = next;
    return true;
  }
  return false;
}

HRESULT RegisterComponentCategory(const CATID& category, std::u16string_view description) {
  com::Ref<ICatRegister> manager;
  RETURN_IF_FAILED(Manager(&manager));
  CATEGORYINFO info{.catid = category};
  // Copies at most one character less than the array holds, 127 of 128. The initializer has zeroed
  // the rest, so a longer description is cut but still terminated.
  description.copy(info.szDescription, std::size(info.szDescription) - 1);
  return manager->RegisterCategories(1, &info);
}

HRESULT RegisterClassInCategory(const CLSID& clsid, const CATID& category) {
  com::Ref<ICatRegister> manager;
  RETURN_IF_FAILED(Manager(&manager));
  return manager->RegisterClassImplCategories(clsid, 1, &category);
}

HRESULT UnregisterClassFromCategory(const CLSID& clsid, const CATID& category) {
  com::Ref<ICatRegister> manager;
  RETURN_IF_FAILED(Manager(&manager));
  return manager->UnRegisterClassImplCategories(clsid, 1, &category);
}

HRESULT GetCategoryDescription(const CATID& category, com::String* description) {
  com::Ref<ICatInformation> manager;
  RETURN_IF_FAILED(Manager(&manager));
  // An unknown category isn't an error here; only a manager that can't be created is returned as
  // one.
  if (FAILED(manager->GetCategoryDesc(category, LOCALE_SYSTEM_DEFAULT, description->Out()))) {
    *description = com::String();
  }
  return S_OK;
}

HRESULT RegisterInCategoryCache(std::u16string_view product, const CATID& category) {
  com::Ref<IComponentCategoryRegistration> registration;
  RETURN_IF_FAILED(com::CreateObject(CLSID_ComponentCategoryCache, &registration));
  return registration->RegisterCategory(com::String(product).get(), category);
}

HRESULT UnregisterFromCategoryCache(std::u16string_view product, const CATID& category) {
  com::Ref<IComponentCategoryRegistration> registration;
  RETURN_IF_FAILED(com::CreateObject(CLSID_ComponentCategoryCache, &registration));
  return registration->UnregisterCategory(com::String(product).get(), category);
}

// The product's registered categories are loaded first, then the given ones are added. Failing to
// load the former doesn't stop the latter, since that result isn't looked at. E_UNEXPECTED stands
// for a cache that can't be created or lacks the registration interface.
HRESULT LoadCategories(std::u16string_view product, std::span<const CATID> categories,
                       com::Ref<IComponentCategoryCache>* cache) {
  if (FAILED(com::CreateObject(CLSID_ComponentCategoryCache, cache))) return E_UNEXPECTED;
  const auto registration = cache->As<IComponentCategoryRegistration>();
  if (!registration) return E_UNEXPECTED;
  registration->LoadRegisteredCategories(com::String(product).get());
  for (const CATID& category : categories) (*cache)->AddCategory(category);
  return S_OK;
}

}  // namespace common

/*
 * Turns category and class ids given as text into GUIDs and hands them to the system's component
 * category manager, which is created anew for each call. Questions go through ICatInformation,
 * changes through ICatRegister. Texts are parsed before the manager is created, so a malformed id
 * ends in CO_E_CLASSSTRING without reaching it.
 */
#include "hubkit/category_manager.h"

#include "com/categories.h"

namespace hubkit {

namespace {

// Creates the objects of a category one at a time: Next takes a class id from the system's
// enumerator and instantiates it, so a class costs nothing until its turn comes.
class CategoryObjects final : public com::Object<CategoryObjects, IEnumCatObject> {
 public:
  HRESULT FinalConstruct(const CATID& category) {
    com::Ref<ICatInformation> manager;
    RETURN_IF_FAILED(com::CreateObject(CLSID_StdComponentCategoriesMgr, &manager));
    return manager->EnumClassesOfCategories(1, &category, classes_.Out());
  }

  HRESULT Next(IUnknown** Object) override {
    if (!Object) return E_POINTER;
    *Object = nullptr;
    CLSID clsid;
    // A registered class that cannot be created is passed over, so one broken entry does not end
    // the enumeration. S_FALSE means that the ids ran out.
    while (classes_->Next(1, &clsid, nullptr) == S_OK) {
      com::Ref<IUnknown> object;
      if (SUCCEEDED(com::CreateObject(clsid, &object))) return object.CopyTo(Object);
    }
    return S_FALSE;
  }
  HRESULT Reset() override {
    classes_->Reset();
    return S_OK;
  }
  HRESULT Skip(int32_t NumToSkip) override {
    // The cast would turn a negative number into a huge one, so zero and below skip nothing. What
    // is skipped are class ids, including those that Next would pass over.
    if (NumToSkip > 0) classes_->Skip(static_cast<uint32_t>(NumToSkip));
    return S_OK;
  }

 private:
  com::Ref<IEnumCLSID> classes_;
};

HRESULT Parse(BSTR text, GUID* guid) {
  return com::ParseGuid(com::View(text), guid) ? S_OK : CO_E_CLASSSTRING;
}

// `change` puts a class into a category or takes it out.
HRESULT Change(HRESULT (ICatRegister::*change)(const CLSID&, uint32_t, const CATID*), BSTR Catid,
               BSTR Clsid) {
  CATID category;
  CLSID clsid;
  com::Ref<ICatRegister> manager;
  RETURN_IF_FAILED(Parse(Catid, &category));
  RETURN_IF_FAILED(Parse(Clsid, &clsid));
  RETURN_IF_FAILED(com::CreateObject(CLSID_StdComponentCategoriesMgr, &manager));
  // Registering and unregistering share one signature, so the member pointer alone decides the
  // direction.
  return (manager.get()->*change)(clsid, 1, &category);
}

}  // namespace

HRESULT CategoryManager::get_CategoryDescription(BSTR Catid, BSTR* Desc) {
  if (!Desc) return E_POINTER;
  *Desc = nullptr;
  CATID category;
  com::Ref<ICatInformation> manager;
  RETURN_IF_FAILED(Parse(Catid, &category));
  RETURN_IF_FAILED(com::CreateObject(CLSID_StdComponentCategoriesMgr, &manager));
  manager->GetCategoryDesc(category, LOCALE_SYSTEM_DEFAULT, Desc);  // none is no failure
  return S_OK;
}

HRESULT CategoryManager::get_Objects(BSTR Catid, IEnumCatObject** Objects) {
  if (!Objects) return E_POINTER;
  *Objects = nullptr;
  CATID category;
  com::Ref<CategoryObjects> objects;
  RETURN_IF_FAILED(Parse(Catid, &category));
  RETURN_IF_FAILED(com::Create(&objects, category));
  return objects.CopyTo(Objects);
}

HRESULT CategoryManager::CreateCategory(BSTR Catid, BSTR Desc) {
  CATEGORYINFO info;
  com::Ref<ICatRegister> manager;
  RETURN_IF_FAILED(Parse(Catid, &info.catid));
  RETURN_IF_FAILED(com::CreateObject(CLSID_StdComponentCategoriesMgr, &manager));
  com::View(Desc).copy(info.szDescription, std::size(info.szDescription) - 1);
  return manager->RegisterCategories(1, &info);
}

HRESULT CategoryManager::RegisterObject(BSTR Catid, BSTR Clsid) {
  return Change(&ICatRegister::RegisterClassImplCategories, Catid, Clsid);
}

HRESULT CategoryManager::UnregisterObject(BSTR Catid, BSTR Clsid) {
  return Change(&ICatRegister::UnRegisterClassImplCategories, Catid, Clsid);
}

}  // namespace hubkit

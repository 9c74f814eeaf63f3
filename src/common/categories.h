// Classes that do the same job, found through their component category.
//
//   common::CategoryEnumerator renderers(CATID_SurveyRenderers);
//   com::Ref<ISurveyRenderer> renderer;
//   while (renderers.Next(&renderer)) ...
#pragma once

#include <span>
#include <string_view>

#include "com/ref.h"
#include "com/text.h"
#include "idl/hubkit.h"

namespace common {

// A walk over the classes registered at its start. Classes that can't be created are passed over.
class CategoryEnumerator {
 public:
  explicit CategoryEnumerator(const CATID& category);

  // Both start over, `Reset` with classes registered meanwhile. False: there are none to walk over.
  bool Reset();
  bool Skip();

  // Null places are allowed; without one for an object none is created.
  bool Next(const IID& iid, void** object, CLSID* clsid);
  template <class I>
  bool Next(com::Ref<I>* object, CLSID* clsid = nullptr) {
    return Next(I::iid, object->OutVoid(), clsid);
  }
  bool Next(CLSID* clsid) { return Next(GUID_NULL, nullptr, clsid); }

 private:
  com::Ref<IComponentCategoryCache> cache_;
  com::Ref<IEnumClassID> classes_;
  CATID category_;
};

// ---- for registration

HRESULT RegisterComponentCategory(const CATID& category, std::u16string_view description);
HRESULT RegisterClassInCategory(const CLSID& clsid, const CATID& category);
HRESULT UnregisterClassFromCategory(const CLSID& clsid, const CATID& category);
// S_OK and an empty text: there is no such category.
HRESULT GetCategoryDescription(const CATID& category, com::String* description);

// Among the categories that a product's hosts load at their start. `product` as "Vosk\\Benchwise".
HRESULT RegisterInCategoryCache(std::u16string_view product, const CATID& category);
HRESULT UnregisterFromCategoryCache(std::u16string_view product, const CATID& category);

// Reads these and those of the product's, for a host's start.
HRESULT LoadCategories(std::u16string_view product, std::span<const CATID> categories,
                       com::Ref<IComponentCategoryCache>* cache);

}  // namespace common

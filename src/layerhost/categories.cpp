#include "layerhost/categories.h"

#include "common/categories.h"

namespace layerhost {

// A category that isn't listed is read when it is first needed: no reason to stop.
HRESULT ListCategories() {
  for (const CATID& category : kCategories) common::RegisterInCategoryCache(kProduct, category);
  return S_OK;
}
HRESULT UnlistCategories() {
  for (const CATID& category : kCategories) common::UnregisterFromCategoryCache(kProduct, category);
  return S_OK;
}

}  // namespace layerhost

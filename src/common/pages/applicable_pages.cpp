/*
 * Asks each page of a category whether it applies to an object, and adds those that do to a sheet.
 */
#include "common/pages/applicable_pages.h"

#include <map>

#include "com/variant.h"
#include "common/categories.h"

namespace common {

bool AppliesTo(IHostPropertyPageExt* page, IUnknown* object) {
  com::Array<IUnknown*> objects(VT_UNKNOWN, 1);
  // The array owns its elements, so it is given a reference of its own.
  objects.items()[0] = com::Ref<IUnknown>(object).Detach();
  const com::Variant array = objects.ToVariant();
  VARIANT_BOOL applies = VARIANT_FALSE;
  return SUCCEEDED(page->Applies(array, &applies)) && applies;
}

HRESULT AppendPagesFor(IUnknown* object, const CATID& category, IPropertyDlg* sheet) {
  // Sorts by priority, lowest first; pages of equal priority stay in the order found.
  std::multimap<int32_t, CLSID> applicable;
  CategoryEnumerator pages(category);
  com::Ref<IHostPropertyPageExt> page;
  for (CLSID clsid; pages.Next(&page, &clsid);) {
    int32_t priority = 0;
    if (!AppliesTo(page, object)) continue;
    page->get_Priority(&priority);
    applicable.emplace(priority, clsid);
  }
  for (const auto& [priority, clsid] : applicable) RETURN_IF_FAILED(sheet->AppendPage(clsid, VARIANT_FALSE));
  return applicable.empty() ? S_FALSE : S_OK;
}

}  // namespace common

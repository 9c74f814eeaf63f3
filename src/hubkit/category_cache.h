#pragma once

#include <map>
#include <vector>

#include "com/errors.h"
#include "idl/hubkit.h"
#include "os/registry.h"

namespace hubkit {

// The classes of each category, one object for the process. Looking categories up is
// frequent, reading all class keys is slow: the registry is read again only when
// something below CLSID changed or a category is new.
class CategoryCache final : public com::Object<CategoryCache, IComponentCategoryCache,
                                               IComponentCategoryRegistration, com::ReportsErrors<>> {
 public:
  HRESULT FinalConstruct();

  HRESULT RemoveAllCategories() override;
  HRESULT Refresh() override;
  HRESULT AddCategory(const GUID& Category) override;
  HRESULT AddCategoryByProgID(BSTR ProgIDCategory) override;
  HRESULT get_ClassIDs(const GUID& Category, IEnumClassID** ClassIDs) override;
  HRESULT get_ClassIDsByProgID(BSTR ProgIDCategory, IEnumClassID** ClassIDs) override;

  HRESULT LoadRegisteredCategories(BSTR RegKey) override;
  HRESULT DeleteRegisteredCategories(BSTR RegKey) override;
  HRESULT RegisterCategory(BSTR RegKey, const GUID& Category) override;
  HRESULT RegisterCategoryByProgID(BSTR RegKey, BSTR ProgIDCategory) override;
  HRESULT UnregisterCategory(BSTR RegKey, const GUID& Category) override;
  HRESULT UnregisterCategoryByProgID(BSTR RegKey, BSTR ProgIDCategory) override;

 private:
  void ReadClasses();

  const os::RegistryKey classes_{HKEY_CLASSES_ROOT, u"CLSID"};
  os::RegistryWatch watch_{classes_};
  std::map<CATID, std::vector<CLSID>> categories_;
  bool categoryIsNew_ = false;
};

}  // namespace hubkit

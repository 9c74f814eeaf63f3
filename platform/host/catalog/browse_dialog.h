// Lets the user find something in the catalog, to open it or as the place of something new.
#pragma once

#include "com/object.h"
#include "com/variant.h"
#include "host/catalog/catalog.h"

namespace host {

// The catalog lives as long as this object, so that its callers can hand a location back to it.
class BrowseDialog final : public com::Object<BrowseDialog, IHostCatalogDialog> {
 public:
  void FinalRelease();

  HRESULT put_AllowMultiSelect(VARIANT_BOOL) override { return S_OK; }  // all callers take the first one
  HRESULT put_Title(BSTR Title) override {
    title_ = com::View(Title);
    return S_OK;
  }
  HRESULT put_Name(BSTR Name) override {
    name_ = com::View(Name);
    return S_OK;
  }
  HRESULT get_Name(BSTR* Name) override { return name_.CopyTo(Name); }
  HRESULT put_StartingLocation(VARIANT Location) override;
  HRESULT get_FinalLocation(IHostCatalogObject** Location) override { return location_.CopyTo(Location); }
  HRESULT putref_ObjectFilter(IHostCatalogFilter* Filter) override {
    filter_ = Filter;
    return S_OK;
  }
  HRESULT DoModalOpen(int32_t Owner, IHostCatalogObjectContainer** Objects) override;
  HRESULT DoModalSave(int32_t Owner) override;

 private:
  HRESULT Open();
  HRESULT Run(int32_t owner, bool save, com::Ref<IHostCatalogObject>* chosen);

  com::Ref<Catalog> catalog_;
  com::String title_, name_, start_;
  com::Ref<IHostCatalogFilter> filter_;
  com::Ref<IHostCatalogObject> location_;
};

// Among those that come with the programs. S_FALSE: none was chosen, and `reference` stays.
HRESULT ChooseCoordinateSystem(ui::HWND owner, std::u16string_view title,
                               com::Ref<IHostSpatialReference>* reference);

}  // namespace host

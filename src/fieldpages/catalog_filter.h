#pragma once

#include "com/object.h"
#include "idl/host_catalog.h"

namespace fieldpages {

// Lets the user find and choose a survey dataset; what leads there is what the host's own filter shows.
class SurveyDatasetFilter final : public com::Object<SurveyDatasetFilter, IHostCatalogFilter> {
 public:
  HRESULT FinalConstruct();

  HRESULT get_FilterName(BSTR* Name) override;
  HRESULT get_FilterDescription(BSTR* Description) override;
  HRESULT ShowsObject(IHostCatalogObject* Object, VARIANT_BOOL* Shows) override;
  HRESULT AcceptsObject(IHostCatalogObject* Object, int32_t* DoubleClick, VARIANT_BOOL* Accepts) override;
  HRESULT AcceptsSaveLocation(IHostCatalogObject* Location, BSTR Name, VARIANT_BOOL* Exists,
                              VARIANT_BOOL* Accepts) override;

 private:
  com::Ref<IHostCatalogFilter> containers_;
};

}  // namespace fieldpages

// What browse dialogs show and let choose, by the interfaces of catalog objects. Containers always show.
#pragma once

#include "com/answer.h"
#include "host/catalog/entry.h"

namespace host {

bool IsContainer(IHostCatalogObject* object);

// Datasets with a place on the map.
class GeographicDatasetFilter final : public com::Object<GeographicDatasetFilter, IHostCatalogFilter> {
 public:
  HRESULT get_FilterName(BSTR* Name) override;
  HRESULT get_FilterDescription(BSTR* Description) override { return get_FilterName(Description); }
  HRESULT ShowsObject(IHostCatalogObject* Object, VARIANT_BOOL* Shows) override;
  HRESULT AcceptsObject(IHostCatalogObject* Object, int32_t* DoubleClick, VARIANT_BOOL* Accepts) override;
  HRESULT AcceptsSaveLocation(IHostCatalogObject* Location, BSTR Name, VARIANT_BOOL* Exists,
                              VARIANT_BOOL* Accepts) override;
};

// Files of one kind, which answer `Face`; they are saved into folders.
template <class Face, int kName>
class FileFilter final : public com::Object<FileFilter<Face, kName>, IHostCatalogFilter> {
 public:
  HRESULT get_FilterName(BSTR* Name) override { return com::CopyText(os::Text(kName), Name); }
  HRESULT get_FilterDescription(BSTR* Description) override { return get_FilterName(Description); }
  HRESULT ShowsObject(IHostCatalogObject* Object, VARIANT_BOOL* Shows) override {
    return com::Answer(IsContainer(Object) || com::Query<Face>(Object), Shows);
  }
  HRESULT AcceptsObject(IHostCatalogObject* Object, int32_t* DoubleClick, VARIANT_BOOL* Accepts) override {
    if (!DoubleClick) return E_POINTER;
    return com::Answer(com::Query<Face>(Object) != nullptr, Accepts);
  }
  HRESULT AcceptsSaveLocation(IHostCatalogObject* Location, BSTR Name, VARIANT_BOOL* Exists,
                              VARIANT_BOOL* Accepts) override {
    const bool accepts = com::Query<IHostCatalogFolder>(Location) && com::TextLength(Name) > 0;
    RETURN_IF_FAILED(com::Answer(VARIANT_FALSE, Exists));
    return com::Answer(accepts, Accepts);
  }
};

}  // namespace host

#include "host/catalog/filters.h"

#include "com/answer.h"
#include "host/resource_ids.h"
#include "idl/host_geometry.h"

namespace host {

bool IsContainer(IHostCatalogObject* object) {
  return com::Query<IHostCatalogSelection>(object) || com::Query<IHostCatalogFolder>(object) ||
         com::Query<IHostCatalogWorkspace>(object) || com::Query<IHostCatalogFacet6>(object) ||
         com::Query<IHostCatalogFacet7>(object) || com::Query<IHostCatalogFacet11>(object);
}

namespace {

// By its type, since opening every dataset on the way would be slow.
bool IsFeatureClass(IHostCatalogObject* object) {
  const auto dataset = com::Query<IHostCatalogDataset>(object);
  HostDatasetType type = hostDatasetTable;
  return dataset && SUCCEEDED(dataset->get_Type(&type)) && type == hostDatasetFeatureClass;
}

}  // namespace

HRESULT GeographicDatasetFilter::get_FilterName(BSTR* Name) {
  return com::CopyText(os::Text(kTextGeographicDatasets), Name);
}

HRESULT GeographicDatasetFilter::ShowsObject(IHostCatalogObject* Object, VARIANT_BOOL* Shows) {
  return com::Answer(IsContainer(Object) || IsFeatureClass(Object), Shows);
}

HRESULT GeographicDatasetFilter::AcceptsObject(IHostCatalogObject* Object, int32_t* DoubleClick,
                                               VARIANT_BOOL* Accepts) {
  if (!DoubleClick || !Accepts) return E_POINTER;
  com::Ref<IHostDataset> opened;
  const auto dataset = com::Query<IHostCatalogDataset>(Object);
  const bool accepts =
      dataset && SUCCEEDED(dataset->get_Dataset(opened.Out())) && opened.As<IHostSpatialDataset>();
  return com::Answer(accepts, Accepts);
}

HRESULT GeographicDatasetFilter::AcceptsSaveLocation(IHostCatalogObject*, BSTR, VARIANT_BOOL* Exists,
                                                     VARIANT_BOOL* Accepts) {
  RETURN_IF_FAILED(com::Answer(VARIANT_FALSE, Exists));
  return com::Answer(VARIANT_FALSE, Accepts);
}

}  // namespace host

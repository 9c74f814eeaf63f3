/*
 * Decides what a catalog dialog shows and lets the user choose. A dataset counts as a survey
 * dataset if its name object has ISurveyDatasetName. What isn't a dataset is left to the host's
 * filter, which FinalConstruct must have created before ShowsObject is called.
 */
#include "fieldpages/catalog_filter.h"

#include "com/module.h"
#include "fieldpages/resource_ids.h"
#include "idl/fieldstore.h"
#include "os/resources.h"

namespace fieldpages {

namespace {

bool IsSurveyDataset(IHostCatalogDataset* dataset) {
  com::Ref<IHostDatasetName> name;
  // A null dataset or one without a readable name counts as no survey dataset, so callers may pass
  // the result of a failed query.
  return dataset && SUCCEEDED(dataset->get_DatasetName(name.Out())) && name.As<ISurveyDatasetName>();
}

}  // namespace

HRESULT SurveyDatasetFilter::FinalConstruct() {
  return com::CreateObject(CLSID_HostCatalogFilterA, &containers_);
}

HRESULT SurveyDatasetFilter::get_FilterName(BSTR* Name) {
  return com::CopyText(os::Text(IDS_FILTER_NAME), Name);
}

HRESULT SurveyDatasetFilter::get_FilterDescription(BSTR* Description) {
  return com::CopyText(os::Text(IDS_FILTER_DESCRIPTION), Description);
}

HRESULT SurveyDatasetFilter::ShowsObject(IHostCatalogObject* Object, VARIANT_BOOL* Shows) {
  if (!Object || !Shows) return E_POINTER;
  *Shows = VARIANT_FALSE;
  const auto dataset = com::Query<IHostCatalogDataset>(Object);
  // Only what is no dataset goes to the host's filter; other kinds of datasets stay hidden.
  if (!dataset) return containers_->ShowsObject(Object, Shows);
  if (IsSurveyDataset(dataset)) *Shows = VARIANT_TRUE;
  return S_OK;
}

HRESULT SurveyDatasetFilter::AcceptsObject(IHostCatalogObject* Object, int32_t* DoubleClick,
                                           VARIANT_BOOL* Accepts) {
  if (!Object || !DoubleClick || !Accepts) return E_POINTER;
  *Accepts = IsSurveyDataset(com::Query<IHostCatalogDataset>(Object)) ? VARIANT_TRUE : VARIANT_FALSE;
  return S_OK;
}

// Nothing can be saved through this filter: each location is refused, with S_OK as the answer.
HRESULT SurveyDatasetFilter::AcceptsSaveLocation(IHostCatalogObject* Location, BSTR, VARIANT_BOOL* Exists,
                                                 VARIANT_BOOL* Accepts) {
  if (!Location || !Exists || !Accepts) return E_POINTER;
  *Exists = *Accepts = VARIANT_FALSE;
  return S_OK;
}

}  // namespace fieldpages

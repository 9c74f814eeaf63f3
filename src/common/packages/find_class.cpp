#include "common/packages/find_class.h"

#include "common/identifiers.h"
#include "common/objects/database_failure.h"

namespace common {

HRESULT FindPackageClass(ISurveyDataset* dataset, voskSurveyObjectType type, const CLSID& extension,
                         com::Ref<ISurveyClass>* found) {
  const auto classes = com::Query<ISurveyClassContainer>(dataset);
  com::Ref<IEnumSurveyClass> all;
  if (!classes) return E_FAIL;
  RETURN_IF_FAILED(classes->get_SurveyClasses(type, all.Out()));
  HRESULT next = S_OK;
  while (all && (next = all->Next(found->Out())) == S_OK && *found) {
    com::Ref<IHostIdentifier> clsid;
    if (SUCCEEDED((*found)->get_ExtensionClsid(clsid.Out())) && GuidFromUID(clsid) == extension) return S_OK;
  }
  found->Reset();
  return IsOfDatabase(next) ? next : E_FAIL;
}

HRESULT FindPackageClass(ISurveyObject* neighbour, voskSurveyObjectType type, const CLSID& extension,
                         com::Ref<ISurveyClass>* found) {
  com::Ref<ISurveyClass> own;
  com::Ref<ISurveyDataset> dataset;
  RETURN_IF_FAILED(neighbour->get_SurveyClass(own.Out()));
  if (!own) return E_FAIL;
  RETURN_IF_FAILED(own->get_SurveyDataset(dataset.Out()));
  return FindPackageClass(dataset.get(), type, extension, found);
}

com::Ref<ISurveyExtension> FindSurveyExtension(ISurvey* survey, const CLSID& clsid) {
  com::Ref<IHostIdentifier> id;
  com::Ref<ISurveyExtension> extension;
  const auto manager = com::Query<ISurveyExtensionManager>(survey);
  if (manager && SUCCEEDED(CreateUID(clsid, &id))) manager->FindExtension(id, extension.Out());
  return extension;
}

}  // namespace common

/*
 * Passes each request on to the workspace extension, which keeps the relations, together with the
 * dataset's ID. Extension() finds that extension anew for each call, so nothing is held between
 * calls. Add and Remove also tell the link cache, whose links depend on which classes are related.
 */
#include "fieldstore/links/feature_class_relations.h"

#include "common/identifiers.h"
#include "fieldstore/survey_dataset.h"

namespace fieldstore {

FeatureClassRelations::FeatureClassRelations(SurveyDataset& dataset)
    : Face(dataset.Unknown()), dataset_(dataset) {}

HRESULT FeatureClassRelations::Extension(com::Ref<ISurveyDatasetExtensionInternal>* extension) const {
  // A deleted dataset has a negative ID, under which no relation may be looked up or stored.
  if (dataset_.id() < 0) return E_SDB_OBJECTDELETED;
  const com::Ref<IHostWorkspaceExtensions> extensions =
      com::Query<IHostWorkspaceExtensions>(dataset_.workspace());
  com::Ref<IHostIdentifier> clsid;
  com::Ref<IUnknown> found;
  if (!extensions) return E_UNEXPECTED;
  RETURN_IF_FAILED(common::CreateUID(CLSID_SurveyDatasetExtension, &clsid));
  RETURN_IF_FAILED(extensions->FindExtension(clsid, found.Out()));
  *extension = found.As<ISurveyDatasetExtensionInternal>();
  return *extension ? S_OK : E_UNEXPECTED;
}

HRESULT FeatureClassRelations::get_RelatedClasses(IHostEnumFeatureClass** RelatedClasses) {
  com::Ref<ISurveyDatasetExtensionInternal> extension;
  RETURN_IF_FAILED(Extension(&extension));
  return extension->RelatedFeatureClasses(dataset_.id(), RelatedClasses);
}

HRESULT FeatureClassRelations::Add(IHostFeatureClass* Class) {
  com::Ref<ISurveyDatasetExtensionInternal> extension;
  RETURN_IF_FAILED(Extension(&extension));
  // Told before the relation is made, and so also when making it fails.
  dataset_.linkCache().ClassesChanged();
  return extension->RelateFeatureClass(dataset_.id(), Class);
}

// Somebody may have given it to another dataset meanwhile, where its features have new links.
HRESULT FeatureClassRelations::Remove(IHostFeatureClass* Class) {
  com::Ref<ISurveyDatasetExtensionInternal> extension;
  VARIANT_BOOL related = VARIANT_FALSE;
  RETURN_IF_FAILED(Extension(&extension));
  RETURN_IF_FAILED(extension->IsFeatureClassRelated(dataset_.id(), Class, &related));
  // Not related to this dataset is a success: neither the extension nor the links are touched.
  if (!related) return S_OK;
  RETURN_IF_FAILED(extension->UnrelateFeatureClass(Class));
  // Feature -1 stands for all features of the class.
  return dataset_.linkCache().OnFeatureClassDeleted(Class, -1, nullptr);
}

HRESULT FeatureClassRelations::IsRelatedClass(IHostFeatureClass* Class, VARIANT_BOOL* IsRelated) {
  com::Ref<ISurveyDatasetExtensionInternal> extension;
  RETURN_IF_FAILED(Extension(&extension));
  return extension->IsFeatureClassRelated(dataset_.id(), Class, IsRelated);
}

}  // namespace fieldstore

/*
 * Hands the dataset's Unknown to Face and keeps a reference to the dataset. Each interface call
 * answers E_NOTIMPL and leaves its out parameter as the caller set it.
 */
#include "fieldstore/feature_class_relations.h"
#include "fieldstore/survey_dataset.h"

FeatureClassRelations::FeatureClassRelations(SurveyDataset& dataset)
    : Face(dataset.Unknown()), dataset_(dataset) {}

HRESULT FeatureClassRelations::get_RelatedClasses(IHostEnumFeatureClass** RelatedClasses) {
  return E_NOTIMPL;
}

HRESULT FeatureClassRelations::Add(IHostFeatureClass* Class) { return E_NOTIMPL; }

HRESULT FeatureClassRelations::Remove(IHostFeatureClass* Class) { return E_NOTIMPL; }

HRESULT FeatureClassRelations::IsRelatedClass(IHostFeatureClass* Class, VARIANT_BOOL* IsRelated) {
  return E_NOTIMPL;
}

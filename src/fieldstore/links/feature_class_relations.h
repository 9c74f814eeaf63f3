// The feature classes whose vertices may be linked to points of a dataset. The workspace extension keeps
// them.
#pragma once

#include "com/object.h"
#include "fieldstore/internal.h"

namespace fieldstore {

class SurveyDataset;

class FeatureClassRelations final : public com::Face<IFeatureClassConnectivity> {
 public:
  explicit FeatureClassRelations(SurveyDataset& dataset);

  // IFeatureClassConnectivity
  HRESULT get_RelatedClasses(IHostEnumFeatureClass** RelatedClasses) override;
  HRESULT Add(IHostFeatureClass* Class) override;
  HRESULT Remove(IHostFeatureClass* Class) override;
  HRESULT IsRelatedClass(IHostFeatureClass* Class, VARIANT_BOOL* IsRelated) override;

 private:
  HRESULT Extension(com::Ref<ISurveyDatasetExtensionInternal>* extension) const;

  SurveyDataset& dataset_;
};

}  // namespace fieldstore

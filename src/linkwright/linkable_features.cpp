#include "linkwright/linkable_features.h"

namespace linkwright {

const LinkableClass& LinkableClasses::Of(IHostFeature* feature) {
  com::Ref<IHostObjectClass> its;
  feature->get_Class(its.Out());
  const auto [known, isNew] = known_.try_emplace(its.get());
  LinkableClass& found = known->second;
  if (!isNew) return found;
  found.featureClass = its.As<IHostFeatureClass>();
  if (!found.featureClass) return found;
  found.featureClass->get_ObjectClassID(&found.id);
  found.dataset = surveys_->RelatedTo(found.featureClass.get());
  return found;
}

}  // namespace linkwright

/*
 * Finds the ID and survey dataset of a feature class at the first request and answers later ones
 * from a map, whose references stay valid while other classes are added.
 */
#include "linkwright/linkable_features.h"

namespace linkwright {

const LinkableClass& LinkableClasses::Of(IHostFeature* feature) {
  com::Ref<IHostObjectClass> its;
  feature->get_Class(its.Out());
  return Of(its.get());
}

const LinkableClass& LinkableClasses::Of(IHostObjectClass* featureClass) {
  const auto [known, isNew] = known_.try_emplace(featureClass);
  LinkableClass& found = known->second;
  if (!isNew) return found;
  found.featureClass = com::Query<IHostFeatureClass>(featureClass);
  // The entry stays, with -1 and no dataset, so this class isn't queried again.
  if (!found.featureClass) return found;
  found.featureClass->get_ObjectClassID(&found.id);
  found.dataset = surveys_->RelatedTo(found.featureClass.get());
  return found;
}

}  // namespace linkwright

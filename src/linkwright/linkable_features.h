#pragma once

#include <map>

#include "common/editing/edited_surveys.h"
#include "idl/host_tables.h"

namespace linkwright {

// The class of a feature, and the survey dataset that its vertices may be linked to.
struct LinkableClass {
  com::Ref<IHostFeatureClass> featureClass;
  int32_t id = -1;
  com::Ref<ISurveyDataset> dataset;  // null: none, or another workspace's
};

// For one command: relations are asked for once.
class LinkableClasses {
 public:
  explicit LinkableClasses(common::EditedSurveys* surveys) : surveys_(surveys) {}
  const LinkableClass& Of(IHostFeature* feature);
  const LinkableClass& Of(IHostObjectClass* featureClass);

 private:
  com::Ref<common::EditedSurveys> surveys_;
  std::map<IHostObjectClass*, LinkableClass> known_;
};

}  // namespace linkwright

// Features whose vertices are linked to points that don't exist.
#pragma once

#include <map>
#include <vector>

#include "com/ref.h"
#include "idl/host_tables.h"

namespace fieldstore {

class SurveyDataset;

struct LinkedFeature {
  com::Ref<IHostFeatureClass> featureClass;
  int32_t id;
};
using LostLinks = std::map<int32_t, std::vector<LinkedFeature>>;  // by the unique IDs of the points

// Of all related classes, or only of what the edit session has stored.
HRESULT FindLostLinks(SurveyDataset& dataset, bool storedOnly, LostLinks* links);
HRESULT ForgetFound(SurveyDataset& dataset, LostLinks* links);  // whose points are there
std::vector<int32_t> PointsOf(const LostLinks& links);

}  // namespace fieldstore

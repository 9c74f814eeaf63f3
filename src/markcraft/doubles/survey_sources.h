#pragma once

#include <vector>

#include "common/layers/survey_layers.h"

namespace markcraft {

// A dataset with those of its surveys that layers show, which are never none.
struct SurveySource {
  com::Ref<ISurveyDataset> dataset;
  std::vector<com::Ref<ISurvey>> surveys;
};
// Each dataset and each survey once. Searches take the surveys of one dataset only.
std::vector<SurveySource> SurveySourcesOf(const std::vector<common::SurveyLayer>& layers);

struct PointQuery {
  IHostGeometry* area = nullptr;               // null: everywhere
  IHostSpatialReference* reference = nullptr;  // that the points' shapes come in; null: their own
  bool recycled = false;                       // one object for all of a class, quick
  bool withValues = true;                      // else recycled ones have no more than IDs and shape
};
// The points that the sources have or compute with, one class after the other.
com::Ref<IEnumSurveyObject> PointsIn(const std::vector<SurveySource>& sources, const PointQuery& query);

}  // namespace markcraft

// The survey layers of a map, and the surveys that they show.
#pragma once

#include <vector>

#include "com/ref.h"
#include "idl/fieldstore.h"
#include "idl/host_map.h"
#include "idl/layerhost.h"

namespace common {

struct SurveyLayer {
  com::Ref<ISurveyLayer> layer;
  com::Ref<ISurveyDataset> dataset;  // null: not valid now, its data may come back
};
com::Ref<ISurveyLayer> SurveyLayerOf(IHostLayer* layer);                // the layer itself, or that of a part
std::vector<SurveyLayer> SurveyLayers(IHostMap* map);                   // with those in groups
std::vector<com::Ref<ISurvey>> ShownSurveys(const SurveyLayer& layer);  // also deleted ones
bool IsEdited(ISurveyDataset* dataset);                                 // its workspace, in a session
// Each once: neither deleted nor locked, and of the edited workspace as long as there is one.
std::vector<com::Ref<ISurvey>> EditableSurveys(const std::vector<SurveyLayer>& layers);

bool IsSameSurvey(ISurvey* a, ISurvey* b);  // whichever objects stand for it

}  // namespace common

/*
 * Finds the survey layers of a map, lists the surveys they show and narrows these down to the
 * editable ones. SurveyLayers pairs each layer with its dataset, ShownSurveys reads the surveys of
 * one pair, and EditableSurveys goes through the pairs and drops repeats. A layer without valid
 * data stays in the list with a null dataset and yields no surveys.
 */
#include "common/layers/survey_layers.h"

#include <algorithm>
#include <set>

#include "common/identifiers.h"
#include "idl/host_workspace.h"

namespace common {

com::Ref<ISurveyLayer> SurveyLayerOf(IHostLayer* layer) {
  ISurveyLayer* parent = nullptr;
  if (const auto part = com::Query<ISurveySubLayerParent>(layer)) part->get_ParentLayer(&parent);
  // A sublayer stands for the survey layer it belongs to; any other layer has to be one itself.
  return parent ? com::Ref(parent) : com::Query<ISurveyLayer>(layer);
}

std::vector<SurveyLayer> SurveyLayers(IHostMap* map) {
  std::vector<SurveyLayer> found;
  com::Ref<IHostIdentifier> kind;
  com::Ref<IHostEnumLayer> layers;
  if (!map || FAILED(CreateUID(ISurveyLayer::iid, &kind))) return found;
  if (FAILED(map->get_Layers(kind, VARIANT_TRUE, layers.Out())) || !layers) return found;
  for (com::Ref<IHostLayer> layer; layers->Next(layer.Out()) == S_OK && layer;) {
    SurveyLayer one = {.layer = layer.As<ISurveyLayer>(), .dataset = nullptr};
    VARIANT_BOOL valid = VARIANT_FALSE;
    if (!one.layer) continue;
    if (SUCCEEDED(layer->get_Valid(&valid)) && valid) one.layer->get_SurveyDataset(one.dataset.Out());
    found.push_back(std::move(one));
  }
  return found;
}

std::vector<com::Ref<ISurvey>> ShownSurveys(const SurveyLayer& layer) {
  std::vector<com::Ref<ISurvey>> shown;
  com::Ref<IEnumSurvey> surveys;
  // Starts as true, so a layer that doesn't answer counts as showing the whole dataset.
  VARIANT_BOOL all = VARIANT_TRUE;
  if (!layer.dataset) return shown;
  layer.layer->get_ShowAllSurveys(&all);
  if (all) {
    layer.dataset->SearchSurveys(nullptr, surveys.Out());
  } else {
    layer.layer->get_Surveys(surveys.Out());
  }
  if (surveys) surveys->Reset();
  for (com::Ref<ISurvey> survey; surveys && surveys->Next(survey.Out()) == S_OK && survey;) {
    shown.push_back(survey);
  }
  return shown;
}

bool IsEdited(ISurveyDataset* dataset) {
  com::Ref<IHostWorkspace> workspace;
  VARIANT_BOOL edited = VARIANT_FALSE;
  if (dataset) dataset->GetWorkspace(workspace.Out());
  // Without a dataset or an editable workspace the answer stays false.
  if (const auto session = workspace.As<IHostWorkspaceEdit>()) session->IsBeingEdited(&edited);
  return edited != VARIANT_FALSE;
}

std::vector<com::Ref<ISurvey>> EditableSurveys(const std::vector<SurveyLayer>& layers) {
  // One dataset in an edit session limits the result to such datasets. With A edited and B not,
  // only surveys of A are given; with neither edited, those of both.
  const bool inSession = std::ranges::any_of(layers, IsEdited, &SurveyLayer::dataset);
  std::vector<com::Ref<ISurvey>> editable;
  std::set<std::pair<IUnknown*, int32_t>> seen;  // datasets and IDs, whichever objects stand for them
  for (const SurveyLayer& layer : layers) {
    if (inSession && !IsEdited(layer.dataset)) continue;
    // COM promises one pointer per object only for IUnknown, so that one serves as the key.
    IUnknown* const dataset = layer.dataset.As<IUnknown>().get();
    for (const com::Ref<ISurvey>& survey : ShownSurveys(layer)) {
      // Both start as true and a failed call drops the survey, so only one known to be neither
      // deleted nor locked gets through.
      VARIANT_BOOL deleted = VARIANT_TRUE, locked = VARIANT_TRUE;
      int32_t id = -1;
      // ID 7 shown by two layers of one dataset is taken once, ID 7 in two datasets twice.
      if (FAILED(survey->get_ID(&id)) || !seen.emplace(dataset, id).second) continue;
      if (FAILED(survey->IsDeleted(&deleted)) || deleted) continue;
      if (FAILED(survey->IsLocked(&locked)) || locked) continue;
      editable.push_back(survey);
    }
  }
  return editable;
}

bool IsSameSurvey(ISurvey* a, ISurvey* b) {
  if (com::SameObject(a, b)) return true;
  // Two objects may stand for one survey, so an equal ID within the same dataset counts, too. IDs
  // are compared first, as they alone can rule a match out.
  com::Ref<ISurveyDataset> datasetA, datasetB;
  int32_t idA = -1, idB = -1;
  if (!a || !b || FAILED(a->get_ID(&idA)) || FAILED(b->get_ID(&idB)) || idA != idB) return false;
  return SUCCEEDED(a->get_SurveyDataset(datasetA.Out())) && SUCCEEDED(b->get_SurveyDataset(datasetB.Out())) &&
         com::SameObject(datasetA, datasetB);
}

}  // namespace common

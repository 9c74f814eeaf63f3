/*
 * Collects from a layer what its renderer needs and passes it on in one Init call.
 */
#include "layerhost/layers/renderer_binding.h"

#include "common/renderers/searches.h"

namespace layerhost {

void BindRenderer(ISurveyRenderer* renderer, ISurveyLayer* layer) {
  if (!renderer || !layer) return;
  com::Ref<ISurveyDataset> dataset;
  com::Ref<IEnumSurvey> surveys;
  VARIANT_BOOL all = VARIANT_FALSE;
  layer->get_SurveyDataset(dataset.Out());
  layer->get_ShowAllSurveys(&all);
  if (!all) layer->get_Surveys(surveys.Out());
  // A list without surveys goes on as null, the same as no list.
  if (!common::HasSurveys(surveys)) surveys.Reset();
  renderer->Init(dataset, all, surveys);
}

}  // namespace layerhost

/*
 * Finds the renderers whose survey objects can be seen on the map. VisibleRenderers asks the map
 * for its survey sublayers, and IsShown drops those that are switched off themselves, belong to a
 * survey layer that is switched off, or belong to one without surveys to show.
 */
#include "survey_editor/map_renderers.h"

#include "common/identifiers.h"
#include "common/layers/survey_layers.h"
#include "common/renderers/searches.h"

namespace survey_editor {

namespace {

bool IsVisible(IHostLayer* layer) {
  VARIANT_BOOL visible = VARIANT_FALSE;
  return layer && SUCCEEDED(layer->get_Visible(&visible)) && visible;
}

// If the layer can't tell whether it shows all surveys, the preset TRUE stands and it counts as
// showing some. Otherwise a list that can't be read counts as empty.
bool ShowsSurveys(ISurveyLayer* layer) {
  com::Ref<IEnumSurvey> surveys;
  VARIANT_BOOL all = VARIANT_TRUE;
  layer->get_ShowAllSurveys(&all);
  return all || (SUCCEEDED(layer->get_Surveys(surveys.Out())) && common::HasSurveys(surveys));
}

// With its survey layer.
bool IsShown(const com::Ref<IHostLayer>& subLayer) {
  // Null for a sublayer without a survey layer; its own visibility then decides alone.
  const com::Ref<ISurveyLayer> whole = common::SurveyLayerOf(subLayer);
  return IsVisible(subLayer) && (!whole || (IsVisible(whole.As<IHostLayer>()) && ShowsSurveys(whole)));
}

}  // namespace

std::vector<com::Ref<ISurveyRenderer>> VisibleRenderers(IHostMap* map) {
  std::vector<com::Ref<ISurveyRenderer>> renderers;
  com::Ref<IHostIdentifier> kind;
  com::Ref<IHostEnumLayer> layers;
  // No map, or a failed query, gives an empty list rather than an error, so callers can loop over
  // the result directly.
  if (!map || FAILED(common::CreateUID(ISurveySubLayer::iid, &kind))) return renderers;
  if (FAILED(map->get_Layers(kind, VARIANT_TRUE, layers.Out())) || !layers) return renderers;
  // The enumeration ends at a result other than S_OK or at a null layer; a sublayer without a
  // renderer is passed over.
  for (com::Ref<IHostLayer> layer; layers->Next(layer.Out()) == S_OK && layer;) {
    const auto subLayer = layer.As<ISurveySubLayer>();
    com::Ref<ISurveyRenderer> renderer;
    if (!subLayer || !IsShown(layer)) continue;
    if (SUCCEEDED(subLayer->get_Renderer(renderer.Out())) && renderer) renderers.push_back(renderer);
  }
  return renderers;
}

}  // namespace survey_editor

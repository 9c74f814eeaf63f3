/*
 * Walks the layers of a map depth first and collects the visible ones that draw features. A layer
 * that is switched off, or can't tell, ends its branch: nothing below it is looked at. A null map
 * gives an empty list.
 */
#include "common/layers/feature_layers.h"

namespace common {

using com::Ref;

namespace {

void Gather(IHostLayer* layer, std::vector<Ref<IHostRenderedFeatureLayer>>* found) {
  VARIANT_BOOL visible = VARIANT_FALSE;
  if (!layer || FAILED(layer->get_Visible(&visible)) || !visible) return;
  if (const auto features = com::Query<IHostRenderedFeatureLayer>(layer)) found->push_back(features);
  // The search goes on below a layer that was just added, too; count stays 0 for one that is no
  // group.
  const auto group = com::Query<IHostCompositeLayer>(layer);
  int32_t count = 0;
  if (group) group->get_Count(&count);
  for (int32_t i = 0; i < count; ++i) {
    Ref<IHostLayer> child;
    if (SUCCEEDED(group->get_Layer(i, child.Out()))) Gather(child, found);
  }
}

}  // namespace

std::vector<Ref<IHostRenderedFeatureLayer>> VisibleFeatureLayers(IHostMap* map) {
  std::vector<Ref<IHostRenderedFeatureLayer>> found;
  int32_t count = 0;
  if (map) map->get_LayerCount(&count);
  for (int32_t i = 0; i < count; ++i) {
    Ref<IHostLayer> layer;
    if (SUCCEEDED(map->get_Layer(i, layer.Out()))) Gather(layer, &found);
  }
  return found;
}

}  // namespace common

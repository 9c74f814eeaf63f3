#include "layerhost/layers/stored_source.h"

#include "com/ref.h"
#include "common/identifiers.h"
#include "idl/host_map.h"

namespace layerhost {

using com::Ref;

common::DataSource StoredSourceOf(IUnknown* layer) {
  Ref<IHostName> source;
  if (const auto stored = com::Query<IStoredSource>(layer)) stored->get_StoredSource(source.Out());
  return common::DataSourceOf(source);
}

void RepairLayers(IHostMapDocument* document, const common::DataSource& lost, IHostName* source) {
  Ref<IHostMap> map;
  Ref<IHostIdentifier> kind;
  Ref<IHostEnumLayer> layers;
  if (lost.empty() || FAILED(document->get_FocusMap(map.Out())) ||
      FAILED(common::CreateUID(ISurveyLayer::iid, &kind)) ||
      FAILED(map->get_Layers(kind, VARIANT_TRUE, layers.Out()))) {
    return;
  }
  for (Ref<IHostLayer> layer; layers->Next(layer.Out()) == S_OK && layer;) {
    VARIANT_BOOL valid = VARIANT_TRUE;
    layer->get_Valid(&valid);
    if (!valid && StoredSourceOf(layer) == lost) layer.As<IHostDataLayer>()->put_DataSourceName(source);
  }
}

}  // namespace layerhost

#include "layerhost/layers/stored_source.h"

#include "com/ref.h"
#include "com/text.h"
#include "common/identifiers.h"
#include "idl/host_map.h"

namespace layerhost {

using com::Ref;
using com::String;

SourceKey StoredSourceOf(IUnknown* layer) {
  Ref<IHostName> source;
  Ref<IHostWorkspaceName> workspace;
  String name, path;
  if (const auto stored = com::Query<IStoredSource>(layer)) stored->get_StoredSource(source.Out());
  const auto dataset = source.As<IHostDatasetName>();
  if (!dataset) return {};
  dataset->get_Name(name.Out());
  dataset->get_WorkspaceName(workspace.Out());
  if (workspace) workspace->get_PathName(path.Out());
  return {name.str(), path.str()};
}

void RepairLayers(IHostMapDocument* document, const SourceKey& lost, IHostName* source) {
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

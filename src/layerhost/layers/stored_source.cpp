/*
 * Repairs the layers of the focus map that broke with one lost source. Survey layers are matched
 * by their stored source and get the new name itself; other data layers are matched by workspace
 * alone, and MoveSource builds a name for them from their old table and the new workspace.
 */
#include "layerhost/layers/stored_source.h"

#include "com/module.h"
#include "com/ref.h"
#include "com/text.h"
#include "common/identifiers.h"
#include "idl/host_map.h"

namespace layerhost {

using com::Ref;

common::DataSource StoredSourceOf(IUnknown* layer) {
  Ref<IHostName> source;
  if (const auto stored = com::Query<IStoredSource>(layer)) stored->get_StoredSource(source.Out());
  return common::DataSourceOf(source);
}

namespace {

// The table of the same name where the surveys are now.
void MoveSource(IHostDataLayer* layer, IHostDatasetName* lost, IHostName* surveys) {
  Ref<IHostWorkspaceName> workspace;
  Ref<IHostDatasetName> found;
  com::String table;
  const auto its = com::Query<IHostDatasetName>(surveys);
  // Everything is gathered before the layer is touched, so a failure leaves its old name in place.
  if (!its || FAILED(its->get_WorkspaceName(workspace.Out())) || FAILED(lost->get_Name(table.Out())) ||
      FAILED(com::CreateObject(CLSID_HostFeatureClassName, &found)))
    return;
  found->put_Name(table.get());
  found->putref_WorkspaceName(workspace);
  layer->put_DataSourceName(found.As<IHostName>());
}

}  // namespace

void RepairLayers(IHostMapDocument* document, const common::DataSource& lost, IHostName* source) {
  Ref<IHostMap> map;
  Ref<IHostIdentifier> kind;
  Ref<IHostEnumLayer> layers;
  if (lost.empty() || FAILED(document->get_FocusMap(map.Out())) ||
      FAILED(common::CreateUID(IHostDataLayer::iid, &kind)) ||
      FAILED(map->get_Layers(kind, VARIANT_TRUE, layers.Out()))) {
    return;
  }
  for (Ref<IHostLayer> layer; layers->Next(layer.Out()) == S_OK && layer;) {
    VARIANT_BOOL valid = VARIANT_TRUE;
    Ref<IHostName> name;
    const auto data = layer.As<IHostDataLayer>();
    // valid starts as true: a layer that doesn't answer is left alone.
    layer->get_Valid(&valid);
    if (valid || !data) continue;
    if (layer.As<ISurveyLayer>()) {
      if (StoredSourceOf(layer) == lost) data->put_DataSourceName(source);
      // A survey layer that lost another dataset ends here too, even if the workspace is the same.
      continue;
    }
    data->get_DataSourceName(name.Out());
    const auto table = name.As<IHostDatasetName>();
    if (table && common::DataSourceOf(name).workspace == lost.workspace) MoveSource(data, table, source);
  }
}

}  // namespace layerhost

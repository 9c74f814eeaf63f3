/*
 * Tells which dataset a broken layer has lost, and gives layers new sources. PutSource notes the
 * loss, sets the new source, then has RepairLayers go through the invalid data layers of the focus
 * map. Survey layers with the same loss get the same source; other layers from the lost workspace
 * are pointed beside it by MoveTable.
 */
#include "common/layers/lost_source.h"

#include "com/module.h"
#include "com/ref.h"
#include "com/text.h"
#include "common/identifiers.h"
#include "idl/host_map.h"
#include "idl/layerhost.h"

namespace common {

using com::Ref;

DataSource LostSourceOf(IUnknown* layer) {
  Ref<IHostName> source;
  // Starts as false, so an object that can't tell counts as broken and is asked for its stored
  // source.
  VARIANT_BOOL valid = VARIANT_FALSE;
  if (const auto own = com::Query<IHostLayer>(layer)) own->get_Valid(&valid);
  if (valid) return {};
  if (const auto stored = com::Query<IStoredSource>(layer)) stored->get_StoredSource(source.Out());
  return DataSourceOf(source);
}

namespace {

// The table of the same name where the surveys are now.
void MoveTable(IHostDataLayer* layer, IHostDatasetName* lost, IHostName* surveys) {
  Ref<IHostWorkspaceName> workspace;
  Ref<IHostDatasetName> found;
  com::String table;
  const auto its = com::Query<IHostDatasetName>(surveys);
  if (!its || FAILED(its->get_WorkspaceName(workspace.Out())) || FAILED(lost->get_Name(table.Out())) ||
      FAILED(com::CreateObject(CLSID_HostFeatureClassName, &found)))
    return;
  // Only a name is put together here: a layer on Roads in the lost workspace gets Roads in the
  // workspace of `surveys`.
  found->put_Name(table.get());
  found->putref_WorkspaceName(workspace);
  layer->put_DataSourceName(found.As<IHostName>());
}

void RepairLayers(IHostMapDocument* document, const DataSource& lost, IHostName* source) {
  Ref<IHostMap> map;
  Ref<IHostIdentifier> kind;
  Ref<IHostEnumLayer> layers;
  // An empty loss means there is nothing to match others against, so they are left alone.
  if (lost.empty() || FAILED(document->get_FocusMap(map.Out())) ||
      FAILED(CreateUID(IHostDataLayer::iid, &kind)) ||
      FAILED(map->get_Layers(kind, VARIANT_TRUE, layers.Out()))) {
    return;
  }
  for (Ref<IHostLayer> layer; layers->Next(layer.Out()) == S_OK && layer;) {
    // Starts as true, so a layer that can't tell its state is passed over.
    VARIANT_BOOL valid = VARIANT_TRUE;
    Ref<IHostName> name;
    const auto data = layer.As<IHostDataLayer>();
    layer->get_Valid(&valid);
    if (valid || !data) continue;
    if (layer.As<ISurveyLayer>()) {
      if (LostSourceOf(layer) == lost) data->put_DataSourceName(source);
      continue;
    }
    data->get_DataSourceName(name.Out());
    const auto table = name.As<IHostDatasetName>();
    if (table && DataSourceOf(name).workspace == lost.workspace) MoveTable(data, table, source);
  }
}

}  // namespace

HRESULT MoveSource(IHostDataLayer* layer, IHostName* source) {
  const auto surveys = com::Query<IStoredSource>(layer);
  return surveys ? surveys->MoveSource(source) : layer->put_DataSourceName(source);
}

HRESULT PutSource(IHostDataLayer* layer, IHostName* source, IHostMapDocument* document) {
  // Must be read before the new source is put: once the layer is valid, LostSourceOf gives an
  // empty result.
  const DataSource lost = LostSourceOf(layer);
  Ref<IHostMapView> view;
  RETURN_IF_FAILED(layer->put_DataSourceName(source));
  if (!document) return S_OK;
  RepairLayers(document, lost, source);
  document->UpdateContents();
  document->get_ActiveView(view.Out());
  if (view) view->Refresh();
  return S_OK;
}

}  // namespace common

/*
 * Walks the layers of a map and tells which of them hold features, which workspaces their data
 * come from and what sets two layers of one name apart. The functions that take a map go through
 * LayersWith, which answers an empty list when the host fails, so a caller can't tell that from a
 * map without layers. Workspaces are reached in two ways: by the data source name of a layer,
 * which opens them, or from its feature class, as IsIn does. They are compared as objects, while
 * TellApart compares paths.
 */
#include "host/editor/map_layers.h"

#include <algorithm>

#include "com/module.h"
#include "com/variant.h"
#include "idl/host_identifier.h"
#include "idl/host_names.h"
#include "idl/host_tables.h"
#include "os/paths.h"

namespace host {

namespace {

// All layers of the map, at any depth, that answer `I`.
template <class I>
std::vector<com::Ref<I>> LayersWith(IHostMap* map) {
  std::vector<com::Ref<I>> found;
  com::Ref<IHostIdentifier> kind;
  com::Ref<IHostEnumLayer> layers;
  if (!map || FAILED(com::CreateObject(CLSID_HostIdentifier, &kind)) ||
      FAILED(kind->put_Value(com::Variant(com::GuidText(I::iid)))) ||
      FAILED(map->get_Layers(kind, VARIANT_TRUE, layers.Out())) || !layers)
    return found;
  for (com::Ref<IHostLayer> layer; layers->Next(layer.Out()) == S_OK && layer;) {
    // Asked once more here, so a layer that doesn't answer `I` is left out and callers find no
    // null in the list.
    if (auto wanted = layer.As<I>()) found.push_back(std::move(wanted));
  }
  return found;
}

// Goes from the name of the layer's data to the name of its workspace and opens that. Null if a
// step on the way fails.
com::Ref<IHostWorkspace> WorkspaceOf(IHostDataLayer* layer) {
  com::Ref<IHostName> name;
  com::Ref<IHostWorkspaceName> workspaceName;
  com::Ref<IUnknown> workspace;
  if (FAILED(layer->get_DataSourceName(name.Out()))) return nullptr;
  const auto dataset = name.As<IHostDatasetName>();
  if (!dataset || FAILED(dataset->get_WorkspaceName(workspaceName.Out()))) return nullptr;
  const auto open = workspaceName.As<IHostName>();
  if (!open || FAILED(open->Open(workspace.Out()))) return nullptr;
  return workspace.As<IHostWorkspace>();
}

os::Path PathOf(IHostDataLayer* layer) {
  com::String path;
  if (const auto workspace = layer ? WorkspaceOf(layer) : nullptr) workspace->get_PathName(path.Out());
  return os::Path(path.str()).WithExtension({});
}

}  // namespace

std::vector<FeatureLayer> FeatureLayersIn(IHostMap* map, IHostWorkspace* workspace) {
  std::vector<FeatureLayer> found;
  for (const com::Ref<IHostRenderedFeatureLayer>& layer : LayersWith<IHostRenderedFeatureLayer>(map)) {
    FeatureLayer entry{layer, {}};
    // Left out without a class, so that users of the list need not test for one.
    if (FAILED(layer->get_FeatureClass(entry.featureClass.Out())) || !entry.featureClass) continue;
    if (!workspace || IsIn(entry, workspace)) found.push_back(std::move(entry));
  }
  return found;
}

std::vector<com::Ref<IHostWorkspace>> WorkspacesOf(IHostMap* map) {
  std::vector<com::Ref<IHostWorkspace>> found;
  for (const com::Ref<IHostDataLayer>& layer : LayersWith<IHostDataLayer>(map)) {
    const com::Ref<IHostWorkspace> workspace = WorkspaceOf(layer);
    const bool known = std::any_of(found.begin(), found.end(), [&](const com::Ref<IHostWorkspace>& other) {
      return com::SameObject(other, workspace);
    });
    if (workspace && !known) found.push_back(workspace);
  }
  return found;
}

void TellApart(IHostLayer* layer, IHostMap* map) {
  com::String name, othersName;
  layer->get_Name(name.Out());
  for (const com::Ref<IHostDataLayer>& each : LayersWith<IHostDataLayer>(map)) {
    if (FAILED(each.As<IHostLayer>()->get_Name(othersName.Out())) || othersName != name.view()) continue;
    os::Path own = PathOf(com::Query<IHostDataLayer>(layer)), other = PathOf(each);
    // The layer itself, if it is in the map already, is passed over here.
    if (own == other) continue;
    // Climbs both paths together until their last names differ: of /anna/trees and /ben/trees the
    // equal `trees` goes first, then `anna` stands against `ben`.
    for (; own.Name() == other.Name() && !own.Name().empty(); own = own.Folder()) other = other.Folder();
    // Empty if the layer's own path ran out first; its name stays then. Either way the first layer
    // of that name with another path settles it.
    if (!own.Name().empty())
      layer->put_Name(com::String(name.str() + u" (" + std::u16string(own.Name()) + u")").get());
    return;
  }
}

bool IsIn(const FeatureLayer& layer, IHostWorkspace* workspace) {
  com::Ref<IHostWorkspace> own;
  const auto dataset = layer.featureClass.As<IHostDataset>();
  return dataset && SUCCEEDED(dataset->GetWorkspace(own.Out())) && com::SameObject(own, workspace);
}

bool IsVisible(const FeatureLayer& layer) {
  const auto face = layer.layer.As<IHostLayer>();
  VARIANT_BOOL visible = VARIANT_FALSE;
  return face && SUCCEEDED(face->get_Visible(&visible)) && visible;
}

HostGeometryType ShapeTypeOf(const FeatureLayer& layer) {
  int32_t type = hostGeometryNull;
  if (layer.featureClass) layer.featureClass->get_ShapeType(&type);
  return static_cast<HostGeometryType>(type);
}

}  // namespace host

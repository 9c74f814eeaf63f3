// The layers of a map whose data lies in one workspace.
#pragma once

#include <vector>

#include "com/ref.h"
#include "idl/host_map.h"
#include "idl/host_workspace.h"

namespace host {

struct FeatureLayer {
  com::Ref<IHostRenderedFeatureLayer> layer;
  com::Ref<IHostFeatureClass> featureClass;
};

// All feature layers with data, from the top down; `workspace` null: of any.
std::vector<FeatureLayer> FeatureLayersIn(IHostMap* map, IHostWorkspace* workspace);
// The workspaces of all layers that have one, each once.
std::vector<com::Ref<IHostWorkspace>> WorkspacesOf(IHostMap* map);
// A colleague's often have the same names. The new layer is called "Trees (anna)" then, by the file or folder
// in which their paths differ.
void TellApart(IHostLayer* layer, IHostMap* map);
bool IsIn(const FeatureLayer& layer, IHostWorkspace* workspace);
bool IsVisible(const FeatureLayer& layer);
HostGeometryType ShapeTypeOf(const FeatureLayer& layer);  // null: it has no data

}  // namespace host

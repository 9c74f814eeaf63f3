#include "program/opened_map.h"

#include <algorithm>
#include <map>

#include "common/layers/lost_source.h"
#include "os/files.h"
#include "program/workspace_file.h"

namespace program {

namespace {

struct DataLayer {
  com::Ref<IHostDataLayer2> layer;
  com::Ref<IHostName> same;  // the data of that name in the workspace that is opened; null: it has none
};

// Of a workspace that was copied or renamed with its document the layers still lead to the first one, or
// nowhere. They get the same data in this one, with the same projects ticked. False: some of it isn't here.
bool LeadTo(const os::Path& file, host::MapDocument& document) try {
  std::map<std::u16string, std::vector<DataLayer>> shown;  // by their workspaces
  com::Ref<IHostEnumLayer> layers;
  Do("The map's layers can't be read", document.map()->get_Layers(nullptr, VARIANT_TRUE, layers.Out()));
  const auto workspace = OpenWorkspace(file);
  const std::vector<com::Ref<IHostName>> names = DatasetsOf(workspace);
  for (com::Ref<IHostLayer> layer; layers->Next(layer.Out()) == S_OK && layer;) {
    VARIANT_BOOL isIn = VARIANT_FALSE, fits = VARIANT_FALSE;
    com::Ref<IHostName> name;
    const auto data = layer.As<IHostDataLayer2>();
    if (!data) continue;
    if (SUCCEEDED(data->IsInWorkspace(workspace, &isIn)) && isIn) return true;
    common::DataSource source = common::LostSourceOf(layer);
    if (source.empty() && SUCCEEDED(data->get_DataSourceName(name.Out())))
      source = common::DataSourceOf(name);
    const auto same = std::ranges::find_if(names, [&](const com::Ref<IHostName>& one) {
      return common::DataSourceOf(one).HasNameOf(source) && SUCCEEDED(data->CanUse(one, &fits)) && fits;
    });
    shown[source.workspace.text()].push_back({data, same == names.end() ? nullptr : *same});
  }
  if (shown.empty()) return true;

  // The first one has most in common with this one; of two alike the larger one, of which something is
  // missing here. The others stay on the map as they are.
  const auto inCommon = [](const auto& one) {
    return std::pair(std::ranges::count_if(one.second, &DataLayer::same), one.second.size());
  };
  const auto& first = std::ranges::max_element(shown, {}, inCommon)->second;
  if (!std::ranges::all_of(first, &DataLayer::same)) return false;
  for (const auto& [layer, same] : first) common::MoveSource(layer, same);
  document.UpdateContents();
  document.ForgetChanges();
  return true;
} catch (const Problem&) {
  return true;  // the map has said what it can't open
}

}  // namespace

void OpenIn(host::MapEditor& editor, const os::Path& file) {
  const bool isDocument = file.HasExtension(u".bwmap");
  const os::Path document = file.WithExtension(u".bwmap");
  Do("The map editor can't start", editor.Start());
  host::MapDocument& shown = editor.application().document();
  if (isDocument || os::FileExists(document)) {
    Do("'" + document.Native() + "' can't be opened", shown.Open(document));
    if (isDocument || LeadTo(file, shown)) return;
    Do("The map can't be emptied", shown.New());
  }
  editor.ShowData(DatasetsOf(OpenWorkspace(file)));
  shown.ForgetChanges();
}

}  // namespace program

/*
 * Reads a dataset's name and its workspace's path from a name object; one that names no dataset
 * gives an empty result.
 */
#include "common/layers/data_source.h"

#include "com/ref.h"
#include "com/text.h"

namespace common {

DataSource DataSourceOf(IHostName* name) {
  const auto dataset = com::Query<IHostDatasetName>(name);
  com::Ref<IHostWorkspaceName> workspace;
  com::String text, path;
  if (!dataset) return {};
  dataset->get_Name(text.Out());
  dataset->get_WorkspaceName(workspace.Out());
  if (workspace) workspace->get_PathName(path.Out());
  return {text.str(), path.view()};
}

}  // namespace common

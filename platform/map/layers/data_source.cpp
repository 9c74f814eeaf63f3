/*
 * Writes and reads the name of a layer's data so that a document can be moved together with its
 * files. For writing, the workspace name gets a relative path for a moment and its own path back
 * afterwards; reading makes a relative path absolute again. PutRelativeBase hands the file to the
 * data layers beforehand.
 */
#include "map/layers/data_source.h"

#include "com/persist.h"
#include "idl/host_workspace.h"
#include "os/paths.h"

namespace map {

using com::Ref;
using com::String;

namespace {

Ref<IHostWorkspaceName> WorkspaceOf(IHostName* source) {
  Ref<IHostWorkspaceName> workspace;
  if (const auto dataset = com::Query<IHostDatasetName>(source)) dataset->get_WorkspaceName(workspace.Out());
  return workspace;
}

os::Path PathOf(IHostWorkspaceName* workspace) {
  String path;
  if (workspace) workspace->get_PathName(path.Out());
  return path.view();
}

// A type that cannot be read counts as not shared.
bool IsShared(IHostWorkspaceName* workspace) {
  int32_t type = hostLocalWorkspace;
  return workspace && SUCCEEDED(workspace->get_Type(&type)) && type == hostServerWorkspace;
}

// As it is stored; empty: as it is. A shared workspace goes with a document only when it lies beside it:
// others open theirs from anywhere.
os::Path PathToStore(IHostWorkspaceName* workspace, const os::Path& base) {
  const os::Path path = PathOf(workspace);
  if (base.empty() || path.empty()) return {};
  const os::Path relative = path.RelativeTo(base);
  // For a server workspace, data\x is stored as it is, but ..\data\x gives an empty path and so
  // the whole one is stored. A local workspace keeps both.
  return IsShared(workspace) && relative.text().starts_with(u"..") ? os::Path() : relative;
}

// Another path for as long as the object lives; an empty one changes nothing.
class PathInstead {
 public:
  PathInstead(const Ref<IHostWorkspaceName>& workspace, const os::Path& path) {
    if (!workspace || path.empty()) return;
    workspace->get_PathName(before_.Out());
    workspace->put_PathName(String(path.text()).get());
    // Set only when the path was replaced, as the destructor takes it for the sign to put the old
    // one back.
    workspace_ = workspace;
  }
  ~PathInstead() {
    if (workspace_) workspace_->put_PathName(before_.get());
  }

 private:
  Ref<IHostWorkspaceName> workspace_;
  String before_;
};

}  // namespace

HRESULT WriteDataSource(IStream* stream, IHostName* source, std::u16string_view base, bool clearDirty) {
  const Ref<IHostWorkspaceName> workspace = WorkspaceOf(source);
  // Has to live until the object is written, which the return below ensures.
  const PathInstead instead(workspace, PathToStore(workspace, base));
  return com::WriteObject(stream, source, clearDirty);
}

HRESULT ReadDataSource(IStream* stream, Ref<IHostName>* source) {
  RETURN_IF_FAILED(com::ReadObject(stream, source));
  const Ref<IHostWorkspaceName> workspace = WorkspaceOf(*source);
  const os::Path path = PathOf(workspace);
  // Without a workspace the path is empty, so the call below never meets null.
  if (path.empty() || path.IsAbsolute()) return S_OK;
  return workspace->put_PathName(String(path.Absolute().text()).get());
}

void PutRelativeBase(IHostLayer* layer, std::u16string_view file) {
  const auto group = com::Query<IHostCompositeLayer>(layer);
  int32_t count = 0;
  if (group) group->get_Count(&count);
  // For a layer that is no group the count stays 0.
  for (int32_t i = 0; i < count; ++i) {
    Ref<IHostLayer> child;
    if (SUCCEEDED(group->get_Layer(i, child.Out())) && child) PutRelativeBase(child, file);
  }
  if (const auto data = com::Query<IHostDataLayer>(layer)) data->put_RelativeBase(String(file).get());
}

}  // namespace map

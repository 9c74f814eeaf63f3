// Makes and opens workspaces of one type.
#pragma once

#include "com/object.h"
#include "geodb/core/database.h"
#include "idl/host_workspace.h"

namespace geodb {

// The kind is fixed at compile time, so a factory accepts databases of its own kind only: for the
// other kind IsWorkspace answers no, while Open fails.
template <FileKind kKind>
class FactoryOf final : public com::Object<FactoryOf<kKind>, IHostWorkspaceFactory> {
 public:
  HRESULT get_WorkspaceDescription(VARIANT_BOOL Plural, BSTR* Description) override;
  HRESULT get_WorkspaceType(HostWorkspaceType* Type) override;
  HRESULT IsWorkspace(BSTR PathName, VARIANT_BOOL* IsWorkspace) override;
  HRESULT Create(BSTR PathName, IHostPropertySet* Properties, IHostWorkspace** Workspace) override;
  HRESULT Open(BSTR PathName, IHostPropertySet* Properties, IHostWorkspace** Workspace) override;
};
using LocalFactory = FactoryOf<FileKind::kLocal>;
using ServerFactory = FactoryOf<FileKind::kShared>;

// A kind other than kShared gives a LocalFactory. When the creation fails, *factory is left as it
// was.
HRESULT NewFactory(FileKind kind, IHostWorkspaceFactory** factory);

}  // namespace geodb

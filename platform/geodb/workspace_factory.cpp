/*
 * One factory template serves both kinds of database file, local and shared. The kind read from
 * the file at a path is compared with the template argument: IsWorkspace reports the result, and
 * Open goes no further on a mismatch. Create makes the database and then goes through Open, so a
 * new workspace is handed out the same way as an existing one. NewFactory picks the instantiation
 * at run time.
 */
#include "geodb/workspace_factory.h"

#include "geodb/identifier.h"
#include "geodb/result.h"
#include "geodb/workspace.h"
#include "os/paths.h"

namespace geodb {

template <FileKind kKind>
HRESULT FactoryOf<kKind>::get_WorkspaceDescription(VARIANT_BOOL Plural, BSTR* Description) {
  constexpr bool local = kKind == FileKind::kLocal;
  return com::CopyText(Plural ? (local ? u"Local Geodatabases" : u"Shared Geodatabases")
                              : (local ? u"Local Geodatabase" : u"Shared Geodatabase"),
                       Description);
}

template <FileKind kKind>
HRESULT FactoryOf<kKind>::get_WorkspaceType(HostWorkspaceType* Type) {
  return Put(kKind == FileKind::kLocal ? hostLocalWorkspace : hostServerWorkspace, Type);
}

template <FileKind kKind>
HRESULT FactoryOf<kKind>::IsWorkspace(BSTR PathName, VARIANT_BOOL* IsWorkspace) {
  if (!IsWorkspace) return E_POINTER;
  *IsWorkspace = VARIANT_FALSE;
  return com::Guard([&]() -> HRESULT {
    try {
      return PutBool(Database::Kind(os::Path(com::View(PathName)).Native()) == kKind, IsWorkspace);
    } catch (const DatabaseError&) {
      // A DatabaseError while reading the kind counts as a plain no: the result stays
      // VARIANT_FALSE, as set above, and the call succeeds.
      return S_OK;
    }
  });
}

template <FileKind kKind>
HRESULT FactoryOf<kKind>::Create(BSTR PathName, IHostPropertySet* Properties, IHostWorkspace** Workspace) {
  if (!Workspace) return E_POINTER;
  *Workspace = nullptr;
  return Run([&]() -> HRESULT {
    std::string name = TextProperty(Properties, u"DATABASE");
    // A shared database without a DATABASE property is named "xdb"; a local one keeps the empty
    // name.
    if (kKind == FileKind::kShared && name.empty()) name = "xdb";
    Database::Create(os::Path(com::View(PathName)).Native(), kKind, name);
    return Open(PathName, Properties, Workspace);
  });
}

template <FileKind kKind>
HRESULT FactoryOf<kKind>::Open(BSTR PathName, IHostPropertySet* Properties, IHostWorkspace** Workspace) {
  if (!Workspace) return E_POINTER;
  *Workspace = nullptr;
  return Run([&]() -> HRESULT {
    const std::string path = os::Path(com::View(PathName)).Native();
    if (Database::Kind(path) != kKind)
      throw DatabaseError(Fault::kForeign, "The workspace is of another type.");
    // The parameter Workspace hides the class of that name, hence the geodb:: here and below.
    com::Ref<geodb::Workspace> workspace;
    RETURN_IF_FAILED(geodb::Workspace::Open(path, TextProperty(Properties, u"USER"), &workspace));
    return workspace.CopyTo(Workspace);
  });
}

// The header only declares the members, so both kinds are instantiated here for other files to
// link against.
template class FactoryOf<FileKind::kLocal>;
template class FactoryOf<FileKind::kShared>;

HRESULT NewFactory(FileKind kind, IHostWorkspaceFactory** factory) {
  if (kind == FileKind::kShared) {
    com::Ref<ServerFactory> server;
    RETURN_IF_FAILED(com::Create(&server));
    return server.CopyTo(factory);
  }
  com::Ref<LocalFactory> local;
  RETURN_IF_FAILED(com::Create(&local));
  return local.CopyTo(factory);
}

}  // namespace geodb

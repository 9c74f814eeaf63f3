// Names of workspaces and of tables. Stored in a stream (texts as in com/persist.h):
//
//   workspace   u32 version 1, path, user
//   table       u32 version 1, name, category, the workspace's name as an object
#pragma once

#include "com/object.h"
#include "com/stream.h"
#include "idl/host_workspace.h"

namespace geodb {

// Its own state is three texts and a flag, with no reference to an open workspace. Name, stream
// and clone members work on the same fields, so a new field has to be weighed for the stream
// layout and for Assign alike.
class WorkspaceName final
    : public com::Object<WorkspaceName, IHostWorkspaceName, IHostName, IPersistStream, IHostClone> {
 public:
  HRESULT get_PathName(BSTR* PathName) override;
  HRESULT put_PathName(BSTR PathName) override;
  HRESULT get_BrowseName(BSTR* BrowseName) override;
  HRESULT put_BrowseName(BSTR BrowseName) override;
  HRESULT get_Category(BSTR* Category) override;
  HRESULT get_WorkspaceFactory(IHostWorkspaceFactory** Factory) override;
  HRESULT get_FactoryClass(CLSID* Clsid) override;
  HRESULT get_ConnectionProperties(IHostPropertySet** Properties) override;
  HRESULT putref_ConnectionProperties(IHostPropertySet* Properties) override;
  HRESULT get_Type(int32_t* Type) override;

  HRESULT put_NameString(BSTR NameString) override;
  HRESULT get_NameString(BSTR* NameString) override;
  HRESULT Open(IUnknown** Object) override;

  HRESULT GetClassID(CLSID* clsid) override;
  // By the COM contract S_OK means changed and S_FALSE unchanged. Both pass SUCCEEDED, so a caller
  // has to compare with S_OK.
  HRESULT IsDirty() override;
  HRESULT Load(IStream* stream) override;
  // COM callers pass clearDirty as false when they write a copy elsewhere; the object then still
  // counts as changed.
  HRESULT Save(IStream* stream, bool clearDirty) override;
  HRESULT GetSizeMax(uint64_t* size) override;

  HRESULT Clone(IHostClone** Copy) override;
  HRESULT Assign(IHostClone* Source) override;
  HRESULT IsEqual(IHostClone* Other, VARIANT_BOOL* Equal) override;
  HRESULT IsIdentical(IHostClone* Other, VARIANT_BOOL* Identical) override;

 private:
  // The stream layout above has places for the path and the user but none for the browse name.
  com::String path_, browseName_, user_;
  // A name just made counts as changed until something clears this.
  bool dirty_ = true;
};

// Refers to its workspace through another name object, not through an open workspace. Unlike
// WorkspaceName it doesn't answer IHostClone.
class ClassName final : public com::Object<ClassName, IHostDatasetName, IHostName, IHostObjectClassName,
                                           IHostTableRights, IPersistStream> {
 public:
  HRESULT get_Name(BSTR* Name) override;
  HRESULT put_Name(BSTR Name) override;
  HRESULT get_Type(HostDatasetType* Type) override;
  HRESULT get_Category(BSTR* Category) override;
  HRESULT put_Category(BSTR Category) override;
  HRESULT get_WorkspaceName(IHostWorkspaceName** WorkspaceName) override;
  HRESULT putref_WorkspaceName(IHostWorkspaceName* WorkspaceName) override;
  HRESULT get_SubsetNames(IHostEnumDatasetName** Names) override;

  HRESULT put_NameString(BSTR NameString) override;
  HRESULT get_NameString(BSTR* NameString) override;
  HRESULT Open(IUnknown** Object) override;
  HRESULT get_ObjectClassID(int32_t* ID) override;

  HRESULT get_Rights(int32_t* Rights) override;
  HRESULT Grant(BSTR UserName, int32_t Rights, VARIANT_BOOL WithGrant) override;
  HRESULT Revoke(BSTR UserName, int32_t Rights) override;

  HRESULT GetClassID(CLSID* clsid) override;
  HRESULT IsDirty() override;
  HRESULT Load(IStream* stream) override;
  HRESULT Save(IStream* stream, bool clearDirty) override;
  HRESULT GetSizeMax(uint64_t* size) override;

 private:
  com::String name_, category_;
  // A counted reference, so the workspace's name lives at least as long as it is held here. Others
  // may hold the same object and see changes made through it.
  com::Ref<IHostWorkspaceName> workspace_;
  bool dirty_ = true;
};

}  // namespace geodb

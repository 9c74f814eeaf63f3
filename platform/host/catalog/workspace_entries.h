// Workspaces and what they hold: tables and feature classes, then what servers have registered for any
// workspace.
#pragma once

#include "host/catalog/entry.h"
#include "host/resource_ids.h"
#include "os/paths.h"

namespace host {

// Null: the file is no workspace.
com::Ref<IHostWorkspaceFactory> WorkspaceFactoryOf(const os::Path& file);
// Whether a table can be called so; without the owner that shared workspaces put in front.
HRESULT CheckTableName(IHostWorkspace* workspace, std::u16string_view name);

class WorkspaceEntry final : public CatalogContainer<WorkspaceEntry, IHostCatalogWorkspace> {
 public:
  static constexpr CLSID kClass = "{B9D25F08-63E4-47A1-8C7B-0F41E6AD9235}"_guid;
  static constexpr EntryPictures kPictures = {kPictureWorkspace, kPictureWorkspace, kPictureWorkspaceLarge,
                                              kPictureWorkspaceLarge};

  HRESULT FinalConstruct(os::Path path, com::Ref<IHostWorkspaceFactory> factory);

  HRESULT get_Name(BSTR* Name) override { return com::CopyText(path_.Name(), Name); }
  HRESULT get_FullName(BSTR* FullName) override { return com::CopyText(path_.text(), FullName); }
  HRESULT get_BaseName(BSTR* BaseName) override { return com::CopyText(path_.Stem(), BaseName); }
  HRESULT get_Category(BSTR* Category) override;
  HRESULT get_InternalObjectName(IHostName** Name) override;
  HRESULT get_Workspace(IHostWorkspace** Workspace) override;
  HRESULT Connect() override;
  HRESULT Disconnect() override;

 private:
  bool Exists() override;
  HRESULT ReadChildren(CatalogObjects* children) override;
  HRESULT ReadTables(HostDatasetType type, CatalogObjects* children);
  void ReadExtensions(CatalogObjects* children);

  os::Path path_;
  com::Ref<IHostWorkspaceFactory> factory_;
  com::Ref<IHostWorkspace> workspace_;  // while it is open here
};

class DatasetEntry final : public CatalogEntry<DatasetEntry, IHostCatalogDataset> {
 public:
  static constexpr CLSID kClass = "{27F1A8D4-9B60-4C3E-A5D7-63C40E8FB912}"_guid;
  static constexpr EntryPictures kPictures = {};

  HRESULT get_Name(BSTR* Name) override;
  HRESULT get_Category(BSTR* Category) override;
  HRESULT get_InternalObjectName(IHostName** Name) override;

  HRESULT putref_DatasetName(IHostDatasetName* DatasetName) override {
    name_ = DatasetName;
    return S_OK;
  }
  HRESULT get_DatasetName(IHostDatasetName** DatasetName) override { return name_.CopyTo(DatasetName); }
  HRESULT get_Dataset(IHostDataset** Dataset) override;
  HRESULT get_Type(HostDatasetType* Type) override;

  HRESULT CanRename(VARIANT_BOOL* CanRename) override;
  HRESULT Rename(BSTR NewName) override;
  HRESULT CanDelete(VARIANT_BOOL* CanDelete) override;
  HRESULT Delete() override;

 private:
  bool IsFeatureClass();
  EntryPictures Pictures() override;

  com::Ref<IHostDatasetName> name_;
};

}  // namespace host

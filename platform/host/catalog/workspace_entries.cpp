#include "host/catalog/workspace_entries.h"

#include <algorithm>

#include "com/categories.h"
#include "host/application/failure.h"
#include "host/resource_ids.h"
#include "os/files.h"
#include "os/locale.h"
#include "os/process.h"
#include "os/resources.h"
#include "os/text.h"

namespace host {

com::Ref<IHostWorkspaceFactory> WorkspaceFactoryOf(const os::Path& file) {
  const com::String path(file.text());
  for (const CLSID& kind : {CLSID_HostLocalWorkspaceFactory, CLSID_HostServerWorkspaceFactory}) {
    com::Ref<IHostWorkspaceFactory> factory;
    VARIANT_BOOL is = VARIANT_FALSE;
    if (SUCCEEDED(com::CreateObject(kind, &factory)) && SUCCEEDED(factory->IsWorkspace(path.get(), &is)) &&
        is) {
      return factory;
    }
  }
  return nullptr;
}

// ---- workspaces

HRESULT WorkspaceEntry::FinalConstruct(os::Path path, com::Ref<IHostWorkspaceFactory> factory) {
  path_ = std::move(path);
  factory_ = std::move(factory);
  return S_OK;
}

HRESULT WorkspaceEntry::get_Category(BSTR* Category) {
  return factory_->get_WorkspaceDescription(VARIANT_FALSE, Category);
}

HRESULT WorkspaceEntry::get_InternalObjectName(IHostName** Name) {
  if (!Name) return E_POINTER;
  *Name = nullptr;
  RETURN_IF_FAILED(Connect());
  return workspace_->get_FullName(Name);
}

HRESULT WorkspaceEntry::get_Workspace(IHostWorkspace** Workspace) {
  if (!Workspace) return E_POINTER;
  *Workspace = nullptr;
  RETURN_IF_FAILED(Connect());
  return workspace_.CopyTo(Workspace);
}

// Locks on a shared workspace are the user's, so it is opened under a name.
HRESULT WorkspaceEntry::Connect() {
  if (workspace_) return S_OK;
  com::Ref<IHostPropertySet> properties;
  RETURN_IF_FAILED(com::CreateObject(CLSID_HostPropertySet, &properties));
  RETURN_IF_FAILED(properties->SetProperty(com::String(u"USER").get(), com::Variant(os::UserName())));
  return factory_->Open(com::String(path_.text()).get(), properties, workspace_.Out());
}

HRESULT WorkspaceEntry::Disconnect() {
  CatalogContainer::Disconnect();
  workspace_.Reset();
  return S_OK;
}

bool WorkspaceEntry::Exists() { return os::FileExists(path_); }

HRESULT WorkspaceEntry::ReadChildren(CatalogObjects* children) {
  RETURN_IF_FAILED(Connect());
  RETURN_IF_FAILED(ReadTables(hostDatasetFeatureClass, children));
  RETURN_IF_FAILED(ReadTables(hostDatasetTable, children));
  const os::Locale& locale = os::UserLocale();
  std::sort(children->begin(), children->end(), [&](const auto& a, const auto& b) {
    com::String nameA, nameB;
    a->get_Name(nameA.Out());
    b->get_Name(nameB.Out());
    return locale.Compare(nameA, nameB) < 0;
  });
  ReadExtensions(children);
  return S_OK;
}

HRESULT WorkspaceEntry::ReadTables(HostDatasetType type, CatalogObjects* children) {
  com::Ref<IHostEnumDatasetName> names;
  RETURN_IF_FAILED(workspace_->get_DatasetNames(type, names.Out()));
  for (com::Ref<IHostDatasetName> name; names && names->Next(name.Out()) == S_OK && name;) {
    com::Ref<DatasetEntry> entry;
    RETURN_IF_FAILED(com::Create(&entry));
    RETURN_IF_FAILED(entry->putref_DatasetName(name));
    children->push_back(entry);
  }
  return S_OK;
}

void WorkspaceEntry::ReadExtensions(CatalogObjects* children) {
  for (const CLSID& clsid : com::ClassesOf(CATID_HostCatalogDatasetExtensions)) {
    com::Ref<IHostCatalogDatasetExtension> extension;
    com::Ref<IHostCatalogObjectContainer> list;
    VARIANT_BOOL handles = VARIANT_FALSE;
    if (FAILED(com::CreateObject(clsid, &extension)) || FAILED(extension->Init(Entry())) ||
        FAILED(extension->CanHandle(workspace_, &handles)) || !handles) {
      continue;
    }
    extension->get_Children(workspace_, list.Out());
    CatalogObjects added = ReadList(list);
    std::stable_sort(added.begin(), added.end(), [&](const auto& a, const auto& b) {
      int32_t order = 0;
      return SUCCEEDED(extension->Compare(a, b, VARIANT_TRUE, &order)) && order < 0;
    });
    children->insert(children->end(), added.begin(), added.end());
  }
}

// ---- tables and feature classes

HRESULT DatasetEntry::get_Name(BSTR* Name) { return name_ ? name_->get_Name(Name) : E_FAIL; }

HRESULT DatasetEntry::get_Category(BSTR* Category) {
  return com::CopyText(os::Text(IsFeatureClass() ? kTextFeatureClass : kTextTable), Category);
}

HRESULT DatasetEntry::get_InternalObjectName(IHostName** Name) { return name_.As<IHostName>().CopyTo(Name); }

HRESULT DatasetEntry::get_Dataset(IHostDataset** Dataset) {
  if (!Dataset) return E_POINTER;
  *Dataset = nullptr;
  com::Ref<IUnknown> opened;
  const auto name = name_.As<IHostName>();
  if (!name) return E_FAIL;
  RETURN_IF_FAILED(name->Open(opened.Out()));
  return opened ? opened.As<IHostDataset>().CopyTo(Dataset) : E_FAIL;
}

HRESULT DatasetEntry::get_Type(HostDatasetType* Type) { return name_ ? name_->get_Type(Type) : E_FAIL; }

bool DatasetEntry::IsFeatureClass() {
  HostDatasetType type = hostDatasetTable;
  return SUCCEEDED(get_Type(&type)) && type == hostDatasetFeatureClass;
}

EntryPictures DatasetEntry::Pictures() {
  return IsFeatureClass()
             ? EntryPictures{kPictureFeatureClass, kPictureFeatureClass, kPictureFeatureClassLarge,
                             kPictureFeatureClassLarge}
             : EntryPictures{kPictureTable, kPictureTable, kPictureTableLarge, kPictureTableLarge};
}

// What others have renamed or deleted can't be opened. Who tries to change it is told so.
HRESULT DatasetEntry::CanRename(VARIANT_BOOL* CanRename) {
  com::Ref<IHostDataset> dataset;
  if (FAILED(get_Dataset(dataset.Out()))) return com::Answer(VARIANT_TRUE, CanRename);
  return dataset->CanRename(CanRename);
}

// Anything before a dot would be taken for an owner and get lost, in field files for example.
HRESULT CheckTableName(IHostWorkspace* workspace, std::u16string_view name) {
  com::String invalid, invalidFirst;
  if (const auto syntax = com::Query<IHostSqlSyntax>(workspace)) {
    syntax->get_InvalidCharacters(invalid.Out());
    syntax->get_InvalidStartingCharacters(invalidFirst.Out());
  }
  if (name.empty() || name.find_first_of(invalid.view()) != name.npos ||
      invalidFirst.view().find(name.front()) != name.npos)
    return Fail(E_INVALIDARG, os::Text(kTextBadTableName));
  return S_OK;
}

namespace {

// What a table is to be called. In shared workspaces its owner stands in front ("xdb.anna.Trees") and stays.
HRESULT TableName(IHostDataset* table, std::u16string_view typed, com::String* name) {
  com::Ref<IHostWorkspace> workspace;
  com::String former;
  HostWorkspaceType type = hostLocalWorkspace;
  RETURN_IF_FAILED(table->GetName(former.Out()));
  RETURN_IF_FAILED(table->GetWorkspace(workspace.Out()));
  RETURN_IF_FAILED(workspace->get_Type(&type));
  std::u16string owner;
  if (type == hostServerWorkspace) owner = former.view().substr(0, former.view().rfind(u'.') + 1);
  typed = os::Trim(typed);
  if (os::EqualNoCase(typed.substr(0, owner.size()), owner)) typed.remove_prefix(owner.size());
  RETURN_IF_FAILED(CheckTableName(workspace, typed));
  *name = com::String(owner.append(typed));
  return S_OK;
}

}  // namespace

HRESULT DatasetEntry::Rename(BSTR NewName) {
  com::Ref<IHostDataset> dataset;
  com::Ref<IHostName> renamed;
  com::String name;
  RETURN_IF_FAILED(get_Dataset(dataset.Out()));
  RETURN_IF_FAILED(TableName(dataset, com::View(NewName), &name));
  RETURN_IF_FAILED(dataset->Rename(name.get()));
  RETURN_IF_FAILED(dataset->GetFullName(renamed.Out()));
  name_ = renamed.As<IHostDatasetName>();
  AnnounceChange();
  return S_OK;
}

HRESULT DatasetEntry::CanDelete(VARIANT_BOOL* CanDelete) {
  com::Ref<IHostDataset> dataset;
  if (FAILED(get_Dataset(dataset.Out()))) return com::Answer(VARIANT_TRUE, CanDelete);
  return dataset->CanDelete(CanDelete);
}

HRESULT DatasetEntry::Delete() {
  com::Ref<IHostDataset> dataset;
  RETURN_IF_FAILED(get_Dataset(dataset.Out()));
  RETURN_IF_FAILED(dataset->Delete());
  return LeaveParent();
}

}  // namespace host

/*
 * Names that stand for a workspace or a table, which can be stored, copied and compared without
 * opening what they name. WorkspaceName keeps a path and a user, and works out the kind of
 * workspace from the file at each call, so its factory, category and type follow the path.
 * ClassName keeps a table's name and a workspace name; its Open first opens the workspace through
 * that name and then asks it for the table. Both save a version followed by their parts, and Load
 * reads them in the same order.
 */
#include "geodb/names.h"

#include "com/persist.h"
#include "geodb/data_table.h"
#include "geodb/enumerations.h"
#include "geodb/identifier.h"
#include "geodb/result.h"
#include "geodb/workspace.h"
#include "geodb/workspace_factory.h"
#include "os/paths.h"

namespace geodb {
namespace {

// The first value in the stored form of both names. ReadVersion accepts this number alone, so
// raising it makes every stream saved before unreadable unless the check is widened too.
constexpr uint32_t kVersion = 1;

HRESULT ReadVersion(IStream* stream) {
  uint32_t version = 0;
  RETURN_IF_FAILED(com::ReadValue(stream, &version));
  return version == kVersion ? S_OK : E_FAIL;
}

// Room for one stored text: two bytes for each UTF-16 unit and 6 more, so "roads" takes 16.
uint64_t SizeOf(const com::String& text) { return 6 + 2 * text.view().size(); }

// Whether the file is a server workspace; a name may stand for a file that isn't there.
FileKind KindOf(const com::String& path) {
  // Only DatabaseError is turned into kLocal; any other exception goes on to the caller.
  try {
    return Database::Kind(os::Path(path.view()).Native());
  } catch (const DatabaseError&) {
    return FileKind::kLocal;
  }
}

}  // namespace

// ---- WorkspaceName

HRESULT WorkspaceName::get_PathName(BSTR* PathName) { return path_.CopyTo(PathName); }
HRESULT WorkspaceName::put_PathName(BSTR PathName) {
  path_ = com::View(PathName);
  dirty_ = true;
  return S_OK;
}
HRESULT WorkspaceName::get_BrowseName(BSTR* BrowseName) {
  // Until a browse name is put, the last part of the path serves, and it changes with the path.
  return browseName_.empty() ? com::CopyText(os::Path(path_.view()).Name(), BrowseName)
                             : browseName_.CopyTo(BrowseName);
}
HRESULT WorkspaceName::put_BrowseName(BSTR BrowseName) {
  // The browse name isn't part of what Save writes, so changing it doesn't make the name dirty.
  browseName_ = com::View(BrowseName);
  return S_OK;
}

HRESULT WorkspaceName::get_Category(BSTR* Category) {
  com::Ref<IHostWorkspaceFactory> factory;
  RETURN_IF_FAILED(get_WorkspaceFactory(factory.Out()));
  return factory->get_WorkspaceDescription(VARIANT_FALSE, Category);
}

HRESULT WorkspaceName::get_WorkspaceFactory(IHostWorkspaceFactory** Factory) {
  if (!Factory) return E_POINTER;
  return Run([&] { return NewFactory(KindOf(path_), Factory); });
}

HRESULT WorkspaceName::get_FactoryClass(CLSID* Clsid) {
  return Run([&] {
    // Every kind but kShared goes to the local factory, including the kLocal that KindOf gives for
    // a file it can't examine.
    return Put(KindOf(path_) == FileKind::kShared ? CLSID_HostServerWorkspaceFactory
                                                  : CLSID_HostLocalWorkspaceFactory,
               Clsid);
  });
}

// Builds a new set at each call, so changing the result doesn't change this name; that takes
// putref_ConnectionProperties. USER is left out when there is no user.
HRESULT WorkspaceName::get_ConnectionProperties(IHostPropertySet** Properties) {
  com::Ref<PropertySet> properties;
  RETURN_IF_FAILED(com::Create(&properties));
  if (!user_.empty())
    RETURN_IF_FAILED(properties->SetProperty(com::String(u"USER").get(), com::Variant(user_.view())));
  return properties.CopyTo(Properties);
}

HRESULT WorkspaceName::putref_ConnectionProperties(IHostPropertySet* Properties) {
  // Only USER is taken over and other properties are dropped. TextProperty gives an empty text for
  // a null set, so passing null clears the user.
  return com::Guard([&] { user_ = ToText(TextProperty(Properties, u"USER")); });
}

HRESULT WorkspaceName::get_Type(int32_t* Type) {
  // The enumerator goes out as a plain number, so the values of FileKind are part of the interface
  // and can't be renumbered freely.
  return Run([&] { return Put(static_cast<int32_t>(KindOf(path_)), Type); });
}

HRESULT WorkspaceName::put_NameString(BSTR NameString) { return put_PathName(NameString); }
HRESULT WorkspaceName::get_NameString(BSTR* NameString) { return get_PathName(NameString); }

HRESULT WorkspaceName::Open(IUnknown** Object) {
  if (!Object) return E_POINTER;
  *Object = nullptr;
  return Run([&]() -> HRESULT {
    // Detach hands the reference held here to the caller, so the workspace outlives this scope.
    // The caller's pointer was cleared beforehand and stays null if opening fails.
    com::Ref<Workspace> workspace;
    RETURN_IF_FAILED(Workspace::Open(os::Path(path_.view()).Native(), ToUtf8(user_), &workspace));
    *Object = workspace.Detach()->Unknown();
    return S_OK;
  });
}

HRESULT WorkspaceName::GetClassID(CLSID* clsid) { return Put(CLSID_HostWorkspaceName, clsid); }
HRESULT WorkspaceName::IsDirty() { return dirty_ ? S_OK : S_FALSE; }

HRESULT WorkspaceName::Load(IStream* stream) {
  RETURN_IF_FAILED(ReadVersion(stream));
  // Read into locals, so a stream that breaks off leaves the name as it was.
  com::String path, user;
  RETURN_IF_FAILED(com::ReadText(stream, &path, com::TextForm::kCharacters));
  RETURN_IF_FAILED(com::ReadText(stream, &user, com::TextForm::kCharacters));
  path_ = path;
  user_ = user;
  dirty_ = false;
  return S_OK;
}

HRESULT WorkspaceName::Save(IStream* stream, bool clearDirty) {
  // The order must match Load: version, path, user. The texts carry no tags, so swapping them
  // would go unnoticed and exchange path and user.
  RETURN_IF_FAILED(com::WriteValue(stream, kVersion));
  RETURN_IF_FAILED(com::WriteText(stream, path_, com::TextForm::kCharacters));
  RETURN_IF_FAILED(com::WriteText(stream, user_, com::TextForm::kCharacters));
  dirty_ = dirty_ && !clearDirty;
  return S_OK;
}

// The 4 is the version. A path of 10 characters without a user needs 4 + 26 + 6 = 36 bytes.
HRESULT WorkspaceName::GetSizeMax(uint64_t* size) { return Put(4 + SizeOf(path_) + SizeOf(user_), size); }

HRESULT WorkspaceName::Clone(IHostClone** Copy) {
  if (!Copy) return E_POINTER;
  com::Ref<WorkspaceName> copy;
  RETURN_IF_FAILED(com::Create(&copy));
  RETURN_IF_FAILED(copy->Assign(this));
  *Copy = copy.Detach();
  return S_OK;
}

HRESULT WorkspaceName::Assign(IHostClone* Source) {
  const com::Ref<IHostWorkspaceName> source = com::Query<IHostWorkspaceName>(Source);
  com::Ref<IHostPropertySet> properties;
  com::String path, browseName;
  if (!source) return E_INVALIDARG;
  // Everything is fetched through the interface before a member changes, so a source that fails
  // leaves this name intact. The user has no getter and travels in the property set.
  RETURN_IF_FAILED(source->get_PathName(path.Out()));
  RETURN_IF_FAILED(source->get_BrowseName(browseName.Out()));
  RETURN_IF_FAILED(source->get_ConnectionProperties(properties.Out()));
  path_ = path;
  browseName_ = browseName;
  dirty_ = true;
  return putref_ConnectionProperties(properties);
}

// Only the paths count, compared as os::Path and not as plain text. Two names for one file are
// equal even with different users or browse names.
HRESULT WorkspaceName::IsEqual(IHostClone* Other, VARIANT_BOOL* Equal) {
  const com::Ref<IHostWorkspaceName> other = com::Query<IHostWorkspaceName>(Other);
  com::String path;
  return PutBool(
      other && SUCCEEDED(other->get_PathName(path.Out())) && os::Path(path.view()) == os::Path(path_.view()),
      Equal);
}

HRESULT WorkspaceName::IsIdentical(IHostClone* Other, VARIANT_BOOL* Identical) {
  return PutBool(com::SameObject(Unknown(), Other), Identical);
}

// ---- ClassName

HRESULT ClassName::get_Name(BSTR* Name) { return name_.CopyTo(Name); }
HRESULT ClassName::put_Name(BSTR Name) {
  name_ = com::View(Name);
  dirty_ = true;
  return S_OK;
}
HRESULT ClassName::get_Category(BSTR* Category) { return category_.CopyTo(Category); }
HRESULT ClassName::put_Category(BSTR Category) {
  category_ = com::View(Category);
  dirty_ = true;
  return S_OK;
}
HRESULT ClassName::get_WorkspaceName(IHostWorkspaceName** WorkspaceName) {
  return workspace_.CopyTo(WorkspaceName);
}
HRESULT ClassName::putref_WorkspaceName(IHostWorkspaceName* WorkspaceName) {
  workspace_ = WorkspaceName;
  dirty_ = true;
  return S_OK;
}
// An empty enumeration instead of an error, so callers can loop over it without a special case.
HRESULT ClassName::get_SubsetNames(IHostEnumDatasetName** Names) {
  return Enumerate<EnumerationOf<IHostEnumDatasetName, IHostDatasetName>>(
      std::vector<com::Ref<IHostDatasetName>>(), Names);
}

HRESULT ClassName::put_NameString(BSTR NameString) { return put_Name(NameString); }
HRESULT ClassName::get_NameString(BSTR* NameString) { return get_Name(NameString); }

HRESULT ClassName::Open(IUnknown** Object) {
  if (!Object) return E_POINTER;
  *Object = nullptr;
  // Without a workspace name there is nothing to open the table from, hence E_UNEXPECTED. An
  // opened workspace that doesn't offer IHostFeatureWorkspace gives E_NOINTERFACE instead.
  const com::Ref<IHostName> name = workspace_.As<IHostName>();
  if (!name) return E_UNEXPECTED;
  com::Ref<IUnknown> opened;
  RETURN_IF_FAILED(name->Open(opened.Out()));
  const com::Ref<IHostFeatureWorkspace> workspace = opened.As<IHostFeatureWorkspace>();
  if (!workspace) return E_NOINTERFACE;
  com::Ref<IHostTable> table;
  RETURN_IF_FAILED(workspace->OpenTable(name_.get(), table.Out()));
  return table.As<IUnknown>().CopyTo(Object);
}

// The type isn't kept in the name, so each call opens the workspace and the table, and fails when
// either can't be opened. get_ObjectClassID works the same way.
HRESULT ClassName::get_Type(HostDatasetType* Type) {
  com::Ref<IUnknown> object;
  RETURN_IF_FAILED(Open(object.Out()));
  const com::Ref<IHostDataset> dataset = object.As<IHostDataset>();
  return dataset ? dataset->GetDatasetType(Type) : E_NOINTERFACE;
}

HRESULT ClassName::get_ObjectClassID(int32_t* ID) {
  com::Ref<IUnknown> object;
  RETURN_IF_FAILED(Open(object.Out()));
  const com::Ref<IHostObjectClass> table = object.As<IHostObjectClass>();
  return table ? table->get_ObjectClassID(ID) : E_NOINTERFACE;
}

// A file has no rights of its own for its tables: whoever can open it holds them all.
HRESULT ClassName::get_Rights(int32_t* Rights) { return Put(-1, Rights); }
// Granting and revoking succeed without effect, in keeping with get_Rights, which reports the same
// for every user.
HRESULT ClassName::Grant(BSTR UserName, int32_t Rights, VARIANT_BOOL WithGrant) { return S_OK; }
HRESULT ClassName::Revoke(BSTR UserName, int32_t Rights) { return S_OK; }

HRESULT ClassName::GetClassID(CLSID* clsid) { return Put(CLSID_HostFeatureClassName, clsid); }
HRESULT ClassName::IsDirty() { return dirty_ ? S_OK : S_FALSE; }

HRESULT ClassName::Load(IStream* stream) {
  RETURN_IF_FAILED(ReadVersion(stream));
  com::String name, category;
  com::Ref<IHostWorkspaceName> workspace;
  RETURN_IF_FAILED(com::ReadText(stream, &name, com::TextForm::kCharacters));
  RETURN_IF_FAILED(com::ReadText(stream, &category, com::TextForm::kCharacters));
  // Restores the workspace name as an object of its own; the members are set only after this last
  // read has succeeded.
  RETURN_IF_FAILED(com::ReadObject(stream, &workspace));
  name_ = name;
  category_ = category;
  workspace_ = workspace;
  dirty_ = false;
  return S_OK;
}

HRESULT ClassName::Save(IStream* stream, bool clearDirty) {
  RETURN_IF_FAILED(com::WriteValue(stream, kVersion));
  RETURN_IF_FAILED(com::WriteText(stream, name_, com::TextForm::kCharacters));
  RETURN_IF_FAILED(com::WriteText(stream, category_, com::TextForm::kCharacters));
  // Passes clearDirty on, so that the workspace name inside is treated as this one is. The mark
  // below changes only after this has succeeded.
  RETURN_IF_FAILED(com::WriteObject(stream, workspace_, clearDirty));
  dirty_ = dirty_ && !clearDirty;
  return S_OK;
}

HRESULT ClassName::GetSizeMax(uint64_t* size) {
  if (!size) return E_POINTER;
  // Stays 0 when there is no workspace name or it can't be stored. A table name of 5 characters
  // without category or workspace then needs 4 + 16 + 6 + 16 = 42 bytes.
  uint64_t workspace = 0;
  if (const com::Ref<IPersistStream> stored = workspace_.As<IPersistStream>())
    RETURN_IF_FAILED(stored->GetSizeMax(&workspace));
  *size = 4 + SizeOf(name_) + SizeOf(category_) + 16 + workspace;
  return S_OK;
}

}  // namespace geodb

/*
 * Builds the tree of server objects and folders, finds objects in it by full name or disk path,
 * and keeps the location and what is selected there. Children are read on demand: a search goes
 * down through `ChildrenOf`, which asks an object for its list. Changes of the selection and
 * events reported by objects both end in `Catalog::Tell`, which passes them to the watchers. The
 * list of connected folders is stored apart from the tree, so connecting a folder and remembering
 * it are separate calls.
 */
#include "host/catalog/catalog.h"

#include <algorithm>
#include <cstdlib>

#include "com/categories.h"
#include "host/catalog/disk_entries.h"
#include "os/files.h"
#include "os/registry.h"
#include "os/text.h"

namespace host {

namespace {

os::RegistryKey Settings() { return os::RegistryKey(HKEY_CURRENT_USER, u"Software\\Vosk\\Pellion"); }

com::Ref<IHostCatalogObject> ParentOf(IHostCatalogObject* object) {
  com::Ref<IHostCatalogObject> parent;
  if (object) object->get_Parent(parent.Out());
  return parent;
}

// Walks up until it meets `ancestor` or runs out of parents. An object counts as within itself,
// and null is within nothing.
bool IsWithin(com::Ref<IHostCatalogObject> object, IHostCatalogObject* ancestor) {
  while (object && !com::SameObject(object, ancestor)) object = ParentOf(object);
  return static_cast<bool>(object);
}

// The top of the tree: the objects that servers put there, then the folders.
class RootEntry final : public CatalogContainer<RootEntry, IHostCatalogSelection> {
 public:
  static constexpr CLSID kClass = GUID_NULL;
  static constexpr EntryPictures kPictures = {};

  HRESULT FinalConstruct(std::vector<os::Path> folders) {
    folders_ = std::move(folders);
    return S_OK;
  }
  HRESULT get_Name(BSTR* Name) override { return com::CopyText(u"Catalog", Name); }
  HRESULT get_Category(BSTR* Category) override { return com::CopyText(u"Catalog", Category); }

 private:
  // A server whose object can't be created is left out and the rest still come, but a folder entry
  // that can't be made fails the whole read.
  HRESULT ReadChildren(CatalogObjects* children) override {
    for (const CLSID& clsid : com::ClassesOf(CATID_HostCatalogRootObjects)) {
      com::Ref<IHostCatalogObject> object;
      if (SUCCEEDED(com::CreateObject(clsid, &object))) children->push_back(object);
    }
    for (const os::Path& folder : folders_) {
      com::Ref<DiskFolderEntry> entry;
      RETURN_IF_FAILED(com::Create(&entry, folder, true));
      children->push_back(entry);
    }
    return S_OK;
  }

  std::vector<os::Path> folders_;
};

}  // namespace

// HOME is used only when the stored list is missing or empty; without it the result is empty too.
std::vector<os::Path> ConnectedFolders() {
  std::vector<os::Path> folders;
  for (const std::u16string& folder : Settings().Texts(u"Folders").value_or(std::vector<std::u16string>())) {
    folders.emplace_back(folder);
  }
  const char* home = std::getenv("HOME");
  if (folders.empty() && home) folders.push_back(os::Path::FromNative(home));
  return folders;
}

namespace {

void SaveFolders(const std::vector<os::Path>& folders) {
  std::vector<std::u16string> texts;
  for (const os::Path& folder : folders) texts.push_back(folder.text());
  (void)Settings().SetTexts(u"Folders", texts);  // a wish for the next time
}

}  // namespace

// Erasing first keeps the folder from standing twice and moves it to the end: remembering A turns
// A, B, C into B, C, A. With nothing stored, the home folder comes from `ConnectedFolders` and is
// saved along with the new one.
void RememberFolder(const os::Path& folder) {
  std::vector<os::Path> folders = ConnectedFolders();
  std::erase(folders, folder);
  folders.push_back(folder);
  SaveFolders(folders);
}

// Writes only when the folder was in the list. Once the last one is forgotten, `ConnectedFolders`
// gives the home folder again.
void ForgetFolder(const os::Path& folder) {
  std::vector<os::Path> folders = ConnectedFolders();
  if (std::erase(folders, folder)) SaveFolders(folders);
}

CatalogObjects ChildrenOf(IHostCatalogObject* object, HRESULT* result) {
  com::Ref<IHostCatalogObjectContainer> list;
  const auto container = com::Query<IHostCatalogObjectChildren>(object);
  const HRESULT read = container ? container->get_Children(list.Out()) : S_FALSE;
  if (result) *result = read;
  return SUCCEEDED(read) ? ReadList(list) : CatalogObjects();
}

std::u16string NameOf(IHostCatalogObject* object) {
  com::String name;
  object->get_Name(name.Out());
  return name.str();
}

std::u16string FullNameOf(IHostCatalogObject* object) {
  com::String name;
  object->get_FullName(name.Out());
  return name.str();
}

bool IsPlace(IHostCatalogObject* object) {
  const auto children = com::Query<IHostCatalogObjectChildren>(object);
  VARIANT_BOOL is = VARIANT_FALSE;
  return children && SUCCEEDED(children->get_ShowsChildren(&is)) && is;
}

// ---- selection

void CatalogSelection::Tell() {
  if (catalog_) catalog_->Tell(&Catalog::Watcher::OnSelected);
}

// What has no contents is no place to go to: it is selected where it lies.
HRESULT CatalogSelection::Select(IHostCatalogObject* Object, int32_t) {
  VARIANT_BOOL contains = VARIANT_TRUE;
  if (const auto children = com::Query<IHostCatalogObjectChildren>(Object))
    children->get_ShowsChildren(&contains);
  // `Extend` is 0, so the object replaces what was selected, and its parent becomes the location.
  if (!contains) return SelectInView(Object, 0, 0);
  location_ = Object;
  selected_.clear();
  Tell();
  return S_OK;
}

HRESULT CatalogSelection::get_SingleObject(IHostCatalogObject** Object) {
  return (selected_.size() == 1 ? selected_.front() : com::Ref<IHostCatalogObject>()).CopyTo(Object);
}

HRESULT CatalogSelection::SelectInView(IHostCatalogObject* Object, int32_t, int32_t Extend) {
  if (!Object) return E_INVALIDARG;
  // Going to another parent drops the old selection even when `Extend` is set, so that objects of
  // two places don't mix.
  if (const auto parent = ParentOf(Object); parent && !com::SameObject(parent, location_)) {
    location_ = parent;
    selected_.clear();
  }
  if (!Extend) selected_.clear();
  selected_.push_back(Object);
  Tell();
  return S_OK;
}

// The object and what lies below it. The place that was open gives way to the one above.
HRESULT CatalogSelection::RemoveObject(IHostCatalogObject* Object, int32_t) {
  if (!Object) return E_INVALIDARG;
  const auto count =
      std::erase_if(selected_, [&](const auto& selected) { return IsWithin(selected, Object); });
  const bool leaves = location_ && IsWithin(location_, Object);
  // Goes by the removed object, not by the location: when /data/a is removed while /data/a/b is
  // open, the location becomes /data. `Object` must still know its parent here.
  if (leaves) location_ = ParentOf(Object);
  if (leaves || count > 0) Tell();
  return S_OK;
}

void CatalogSelection::SetSelected(CatalogObjects objects) {
  selected_ = std::move(objects);
  Tell();
}

com::Ref<IHostCatalogObject> CatalogSelection::Target() const {
  if (selected_.empty()) return location_;
  return selected_.size() == 1 ? selected_.front() : nullptr;
}

// From here on `Tell` does nothing, as callers may hold the selection longer than the catalog
// lives.
void CatalogSelection::Close() {
  catalog_ = nullptr;
  selected_.clear();
  location_.Reset();
}

// ---- the catalog

HRESULT Catalog::FinalConstruct(std::vector<os::Path> folders) {
  com::Ref<RootEntry> root;
  RETURN_IF_FAILED(com::Create(&selection_, this));
  RETURN_IF_FAILED(com::Create(&root, std::move(folders)));
  root_ = root;
  return root_->Attach(nullptr, this);
}

// Watchers go first, so that nothing reaches them while the tree is taken apart. `Find` gives null
// afterwards.
void Catalog::Close() {
  watchers_.clear();
  if (selection_) selection_->Close();
  if (root_) root_->Detach();
  root_.Reset();
}

// Works through a copy, because a watcher may call `Watch` or `Unwatch` from its handler. Each is
// looked up in the live list before its turn: when A's handler removes B, B is passed over and its
// pointer only compared. One added meanwhile waits for the next event.
template <class... Parameters>
void Catalog::Tell(void (Watcher::*event)(Parameters...), Parameters... parameters) {
  const std::vector<Watcher*> watchers = watchers_;
  for (Watcher* watcher : watchers) {
    if (std::find(watchers_.begin(), watchers_.end(), watcher) != watchers_.end()) {
      (watcher->*event)(parameters...);
    }
  }
}

HRESULT Catalog::ObjectAdded(IHostCatalogObject* Object) {
  Tell(&Watcher::OnAdded, Object);
  return S_OK;
}
HRESULT Catalog::ObjectDeleted(IHostCatalogObject* Object) {
  Tell(&Watcher::OnDeleted, Object);
  return S_OK;
}
HRESULT Catalog::ObjectChanged(IHostCatalogObject* Object) {
  Tell(&Watcher::OnChanged, Object);
  return S_OK;
}
HRESULT Catalog::ObjectRefreshed(IHostCatalogObject* Object) {
  Tell(&Watcher::OnRefreshed, Object);
  return S_OK;
}

// Files have their path; what lies in them, and in the roots of servers, continues it.
HRESULT Catalog::FullNameOf(IHostCatalogObject* Object, BSTR* FullName) {
  if (!Object) return E_INVALIDARG;
  const com::Ref<IHostCatalogObject> parent = ParentOf(Object);
  const std::u16string name = NameOf(Object);
  if (!parent || com::SameObject(parent, root_)) return com::CopyText(name, FullName);
  // Asks the parent through its own `get_FullName`; `host::` is needed because this member hides
  // the free function. Roads below /data/plan becomes /data/plan/Roads.
  return com::CopyText(host::FullNameOf(parent) + u'/' + name, FullName);
}

namespace {

// A prefix counts only where a name ends: /data/a leads to /data/a/x, where a slash follows, but
// not to /data/ab. A place that itself ends in a slash, such as /, leads to whatever starts with
// it.
bool LeadsTo(std::u16string_view place, std::u16string_view fullName) {
  if (place.empty() || !fullName.starts_with(place)) return false;
  const char16_t next = fullName.size() == place.size() ? u'/' : fullName[place.size()];
  return next == u'/' || next == u'\\' || place.back() == u'/';
}

// A project may have the name of the folder beside it. Places are what is looked for.
com::Ref<IHostCatalogObject> FindBelow(IHostCatalogObject* object, std::u16string_view fullName) {
  // A match that isn't a place, returned when no sibling turns out better.
  com::Ref<IHostCatalogObject> other;
  for (const auto& child : ChildrenOf(object)) {
    const std::u16string place = FullNameOf(child);
    if (place == fullName) {
      if (IsPlace(child)) return child;
      other = child;
    } else if (LeadsTo(place, fullName)) {
      // Only branches that lead to the name are opened, as their children may have to be read
      // first. When one yields nothing, the next sibling is tried.
      if (auto found = FindBelow(child, fullName)) return found;
    }
  }
  return other;
}

}  // namespace

com::Ref<IHostCatalogObject> Catalog::Find(std::u16string_view fullName) {
  return root_ && !fullName.empty() ? FindBelow(root_, fullName) : nullptr;
}

// Tries the tree, then the disk. A folder missing from the tree is connected itself; for a file,
// its folder is refreshed or connected and the search repeated, which gives null when the folder
// doesn't list it.
com::Ref<IHostCatalogObject> Catalog::FindFile(const os::Path& path) {
  const os::Path place = path.Absolute();
  if (auto found = Find(place.text())) return found;
  if (os::FolderExists(place)) return Connect(place);
  if (!os::FileExists(place)) return nullptr;
  if (const com::Ref<IHostCatalogObject> folder = Find(place.Folder().text())) {
    folder->Refresh();  // it has come since that was listed
  } else {
    Connect(place.Folder());
  }
  return Find(place.text());
}

// Changes only the tree; `RememberFolder` makes it last. The caller gets the child that `AddChild`
// hands out.
com::Ref<IHostCatalogObject> Catalog::Connect(const os::Path& folder) {
  com::Ref<DiskFolderEntry> entry;
  com::Ref<IHostCatalogObject> child;
  const auto root = root_.As<IHostCatalogObjectChildren>();
  if (!root || FAILED(com::Create(&entry, folder, true))) return nullptr;
  root->AddChild(entry, child.Out());
  return child;
}

}  // namespace host

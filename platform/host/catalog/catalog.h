// The catalog: the tree's top, what is selected in it, and whoever shows it.
//
//   com::Ref<host::Catalog> catalog;
//   com::Create(&catalog, host::ConnectedFolders());
//   catalog->Watch(this);
//   ...
//   catalog->Close();      parents and children hold each other until then
#pragma once

#include <string>
#include <vector>

#include "com/answer.h"
#include "com/object.h"
#include "com/text.h"
#include "host/catalog/entry.h"
#include "host/export.h"
#include "os/paths.h"

namespace host {

// Folders that the user has connected to; the home folder when there are none.
HOST_EXPORT std::vector<os::Path> ConnectedFolders();
HOST_EXPORT void RememberFolder(const os::Path& folder);  // from now on one of them
HOST_EXPORT void ForgetFolder(const os::Path& folder);

class Catalog;

class HOST_EXPORT CatalogSelection final : public com::Object<CatalogSelection, IHostCatalogSelectionSet> {
 public:
  HRESULT FinalConstruct(Catalog* catalog) {
    catalog_ = catalog;
    return S_OK;
  }

  HRESULT get_Location(IHostCatalogObject** Location) override { return location_.CopyTo(Location); }
  HRESULT Select(IHostCatalogObject* Object, int32_t Option) override;
  HRESULT get_Count(int32_t* Count) override {
    return com::Answer(static_cast<int32_t>(selected_.size()), Count);
  }
  HRESULT get_SingleObject(IHostCatalogObject** Object) override;
  HRESULT SelectInView(IHostCatalogObject* Object, int32_t Option, int32_t Extend) override;
  HRESULT get_SelectedObjects(IHostCatalogObjectContainer** Objects) override {
    return ListObjects(selected_, Objects);
  }
  HRESULT RemoveObject(IHostCatalogObject* Object, int32_t Option) override;

  // What the user selects in the contents of the location.
  void SetSelected(CatalogObjects objects);
  const CatalogObjects& selected() const { return selected_; }
  // What commands work on: the one selected, the location when none is, null for several.
  com::Ref<IHostCatalogObject> Target() const;
  void Close();

 private:
  void Tell();

  com::Borrowed<Catalog> catalog_;  // ends after `Close`
  com::Ref<IHostCatalogObject> location_;
  CatalogObjects selected_;
};

class HOST_EXPORT Catalog final : public com::Object<Catalog, IHostCatalog> {
 public:
  struct Watcher {
    virtual ~Watcher() = default;
    virtual void OnAdded(IHostCatalogObject* object) {}
    virtual void OnDeleted(IHostCatalogObject* object) {}
    virtual void OnChanged(IHostCatalogObject* object) {}
    virtual void OnRefreshed(IHostCatalogObject* object) {}
    virtual void OnSelected() {}
  };

  HRESULT FinalConstruct(std::vector<os::Path> folders);
  void Close();

  HRESULT get_Selection(IHostCatalogSelectionSet** Selection) override {
    return selection_.CopyTo(Selection);
  }
  HRESULT ObjectAdded(IHostCatalogObject* Object) override;
  HRESULT ObjectDeleted(IHostCatalogObject* Object) override;
  HRESULT ObjectChanged(IHostCatalogObject* Object) override;
  HRESULT ObjectRefreshed(IHostCatalogObject* Object) override;
  HRESULT FullNameOf(IHostCatalogObject* Object, BSTR* FullName) override;

  const com::Ref<IHostCatalogObject>& root() const { return root_; }
  CatalogSelection& selection() const { return *selection_; }
  void Watch(Watcher* watcher) { watchers_.push_back(watcher); }
  void Unwatch(Watcher* watcher) { std::erase(watchers_, watcher); }

  // By full name, opening what lies on the way; null: there is none.
  com::Ref<IHostCatalogObject> Find(std::u16string_view fullName);
  // A folder or file on disk, wherever it is: its folder is connected when no other leads there.
  com::Ref<IHostCatalogObject> FindFile(const os::Path& path);
  com::Ref<IHostCatalogObject> Connect(const os::Path& folder);

 private:
  friend class CatalogSelection;
  template <class... Parameters>
  void Tell(void (Watcher::*event)(Parameters...), Parameters... parameters);

  com::Ref<IHostCatalogObject> root_;
  com::Ref<CatalogSelection> selection_;
  std::vector<Watcher*> watchers_;
};

// The objects below one, read now when they weren't. None when they can't be read; `result` tells why.
HOST_EXPORT CatalogObjects ChildrenOf(IHostCatalogObject* object, HRESULT* result = nullptr);
HOST_EXPORT std::u16string NameOf(IHostCatalogObject* object);
HOST_EXPORT std::u16string FullNameOf(IHostCatalogObject* object);
HOST_EXPORT bool IsPlace(IHostCatalogObject* object);  // it may hold others, also when it is empty

}  // namespace host

// The catalog in a tree view: opens what the user opens, and follows the catalog's changes.
#pragma once

#include <map>
#include <string>
#include <vector>

#include "host/catalog/catalog.h"
#include "host/export.h"
#include "ui/controls/image_list.h"
#include "ui/controls/tree_view.h"

namespace host {

// The pictures of catalog objects as the images of a control.
class HOST_EXPORT EntryImages {
 public:
  EntryImages() : list_(ui::CreateImageList(ui::Size{16, 16})) {}
  ~EntryImages() { ui::DestroyImageList(list_); }
  EntryImages(const EntryImages&) = delete;
  EntryImages& operator=(const EntryImages&) = delete;

  ui::HIMAGELIST list() const { return list_; }
  int Of(IHostCatalogObject* object, bool open = false);  // -1: it has none

 private:
  ui::HIMAGELIST list_;
  std::map<uint32_t, int> places_;
};

class HOST_EXPORT CatalogTree final : Catalog::Watcher {
 public:
  struct Options {
    IHostCatalogFilter* filter = nullptr;  // what shows; null: everything
    bool containersOnly = false;
  };
  CatalogTree(ui::TreeView* view, Catalog* catalog, const Options& options);
  ~CatalogTree() override;
  CatalogTree(const CatalogTree&) = delete;
  CatalogTree& operator=(const CatalogTree&) = delete;

  // Whoever owns the view hands its notices on.
  ui::LRESULT OnNotice(const ui::TreeViewNotice& notice);

  com::Ref<IHostCatalogObject> At(ui::TreeItem item) const;
  com::Ref<IHostCatalogObject> Selected() const { return At(view_->Selected()); }
  // Opens the way to it and selects it.
  void Select(IHostCatalogObject* object);

 private:
  void OnAdded(IHostCatalogObject* object) override;
  void OnDeleted(IHostCatalogObject* object) override;
  void OnChanged(IHostCatalogObject* object) override;
  void OnRefreshed(IHostCatalogObject* object) override;

  bool Shows(IHostCatalogObject* object) const;
  ui::TreeItem Insert(IHostCatalogObject* object, ui::TreeItem parent);
  void Fill(ui::TreeItem item);
  void Empty(ui::TreeItem item);
  void Forget(ui::TreeItem item);
  ui::TreeItem Find(IHostCatalogObject* object) const;
  ui::TreeItem Reach(com::Ref<IHostCatalogObject> object);
  ui::TreeView::Fields Describe(IHostCatalogObject* object);

  // What is open below an item, by text: refreshed objects are new ones.
  struct Open {
    std::u16string text;
    std::vector<Open> below;
  };
  std::vector<Open> OpenBelow(ui::TreeItem item) const;
  void OpenAgain(ui::TreeItem item, const std::vector<Open>& below);

  struct Node {
    com::Ref<IHostCatalogObject> object;
    bool filled = false;
  };
  ui::TreeView* view_;
  com::Ref<Catalog> catalog_;
  com::Ref<IHostCatalogFilter> filter_;
  bool containersOnly_;
  EntryImages images_;
  std::map<ui::TreeItem, Node> nodes_;
  std::map<IUnknown*, ui::TreeItem> items_;  // by identity
};

}  // namespace host

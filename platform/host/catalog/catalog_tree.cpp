#include "host/catalog/catalog_tree.h"

#include <algorithm>

namespace host {

int EntryImages::Of(IHostCatalogObject* object, bool open) {
  const auto pictures = com::Query<IHostCatalogObjectProperties>(object);
  uint32_t bitmap = 0;
  if (!pictures || FAILED(open ? pictures->get_SmallOpenImage(&bitmap) : pictures->get_SmallImage(&bitmap)) ||
      bitmap == 0) {
    return -1;
  }
  const auto [place, isNew] = places_.try_emplace(bitmap);
  if (isNew) place->second = ui::AddImages(list_, bitmap);
  return place->second;
}

CatalogTree::CatalogTree(ui::TreeView* view, Catalog* catalog, const Options& options)
    : view_(view), catalog_(catalog), filter_(options.filter), containersOnly_(options.containersOnly) {
  view_->SetImages(images_.list());
  catalog_->Watch(this);
  Fill(0);
}

CatalogTree::~CatalogTree() { catalog_->Unwatch(this); }

// ---- what the view asks

ui::LRESULT CatalogTree::OnNotice(const ui::TreeViewNotice& notice) {
  if (notice.header.code != ui::TVN_ITEMEXPANDING || !notice.expand) return 0;
  Fill(notice.item);
  return 0;
}

com::Ref<IHostCatalogObject> CatalogTree::At(ui::TreeItem item) const {
  const auto node = nodes_.find(item);
  return node == nodes_.end() ? nullptr : node->second.object;
}

void CatalogTree::Select(IHostCatalogObject* object) {
  const ui::TreeItem item = Reach(object);
  if (!item) return;
  view_->Select(item);
  view_->EnsureVisible(item);
}

ui::TreeItem CatalogTree::Reach(com::Ref<IHostCatalogObject> object) {
  if (!object) return 0;
  if (const ui::TreeItem item = Find(object)) return item;
  com::Ref<IHostCatalogObject> parent;
  object->get_Parent(parent.Out());
  const ui::TreeItem above = Reach(parent);
  if (!above) return 0;
  Fill(above);
  view_->Expand(above);
  return Find(object);
}

// ---- items

bool CatalogTree::Shows(IHostCatalogObject* object) const {
  if (containersOnly_ && !IsPlace(object)) return false;
  VARIANT_BOOL shows = VARIANT_TRUE;
  return !filter_ || (SUCCEEDED(filter_->ShowsObject(object, &shows)) && shows);
}

ui::TreeView::Fields CatalogTree::Describe(IHostCatalogObject* object) {
  VARIANT_BOOL has = VARIANT_FALSE;
  if (IsPlace(object)) com::Query<IHostCatalogObjectChildren>(object)->get_HasChildren(&has);
  return {.text = NameOf(object), .image = images_.Of(object), .hasChildren = has != VARIANT_FALSE};
}

ui::TreeItem CatalogTree::Insert(IHostCatalogObject* object, ui::TreeItem parent) {
  const ui::TreeItem item = view_->Insert(Describe(object), parent);
  nodes_[item] = {.object = object};
  items_[com::Query<IUnknown>(object).get()] = item;
  return item;
}

void CatalogTree::Fill(ui::TreeItem item) {
  Node& node = nodes_[item];
  if (std::exchange(node.filled, true)) return;
  const com::Ref<IHostCatalogObject> object = item ? node.object : catalog_->root();
  const ui::WaitCursor wait;
  for (const auto& child : ChildrenOf(object)) {
    if (Shows(child)) Insert(child, item);
  }
  if (!item || !view_->Children(item).empty()) return;
  ui::TreeView::Fields fields = view_->Get(item);
  fields.hasChildren = false;
  view_->Set(item, fields);
}

void CatalogTree::Empty(ui::TreeItem item) {
  const std::vector<ui::TreeItem> children = view_->Children(item);
  for (const ui::TreeItem child : children) {
    Forget(child);
    view_->Delete(child);
  }
  nodes_[item].filled = false;
}

void CatalogTree::Forget(ui::TreeItem item) {
  for (const ui::TreeItem child : view_->Children(item)) Forget(child);
  const auto node = nodes_.find(item);
  if (node == nodes_.end()) return;
  items_.erase(com::Query<IUnknown>(node->second.object).get());
  nodes_.erase(node);
}

ui::TreeItem CatalogTree::Find(IHostCatalogObject* object) const {
  const auto item = items_.find(com::Query<IUnknown>(object).get());
  return item == items_.end() ? 0 : item->second;
}

// ---- what happens in the catalog

void CatalogTree::OnAdded(IHostCatalogObject* object) {
  com::Ref<IHostCatalogObject> parent;
  object->get_Parent(parent.Out());
  const ui::TreeItem above = Find(parent);
  if ((!above && !com::SameObject(parent, catalog_->root())) || Find(object) || !Shows(object)) return;
  if (nodes_[above].filled) Insert(object, above);
  if (!above) return;
  ui::TreeView::Fields fields = view_->Get(above);
  fields.hasChildren = true;
  view_->Set(above, fields);
}

void CatalogTree::OnDeleted(IHostCatalogObject* object) {
  const ui::TreeItem item = Find(object);
  if (!item) return;
  Forget(item);
  view_->Delete(item);
}

void CatalogTree::OnChanged(IHostCatalogObject* object) {
  const ui::TreeItem item = Find(object);
  if (!item) return;
  ui::TreeView::Fields fields = Describe(object);
  if (nodes_[item].filled) fields.hasChildren = !view_->Children(item).empty();
  view_->Set(item, fields);
}

std::vector<CatalogTree::Open> CatalogTree::OpenBelow(ui::TreeItem item) const {
  std::vector<Open> open;
  for (const ui::TreeItem child : view_->Children(item)) {
    if (view_->IsExpanded(child)) open.push_back({view_->Get(child).text, OpenBelow(child)});
  }
  return open;
}

void CatalogTree::OpenAgain(ui::TreeItem item, const std::vector<Open>& below) {
  const std::vector<ui::TreeItem> children = view_->Children(item);
  for (const ui::TreeItem child : children) {
    const auto open = std::ranges::find(below, view_->Get(child).text, &Open::text);
    if (open != below.end() && view_->Expand(child)) OpenAgain(child, open->below);
  }
}

void CatalogTree::OnRefreshed(IHostCatalogObject* object) {
  const ui::TreeItem item = Find(object);
  if (!item && !com::SameObject(object, catalog_->root())) return;
  const bool open = !item || view_->IsExpanded(item);
  const bool filled = nodes_[item].filled;
  const std::vector<Open> below = OpenBelow(item);
  Empty(item);
  if (item) OnChanged(object);
  if (!filled) return;
  Fill(item);
  if (item && open) view_->Expand(item);
  OpenAgain(item, below);
}

}  // namespace host

// The list of a map's layers with their children and legends.
//
//   map::ContentsView contents({.selected = [&](IHostLayer* layer) { ... }});
//   contents.Create({.style = WS_CHILD | WS_VISIBLE, .rect = {...}, .parent = pane});
//   contents.SetMap(map);
//
// The check boxes show and hide layers; top-level layers are dragged into another order. The list follows the
// map's events by itself; other changes, of a name or a legend, are told with Refresh.
#pragma once

#include <functional>
#include <vector>

#include "com/ref.h"
#include "idl/host_map.h"
#include "map/export.h"
#include "ui/controls/tree_drag.h"

namespace map {

class MAP_EXPORT ContentsView final : public ui::Window {
 public:
  struct Host {
    std::function<void(IHostLayer*)> selected = {};                       // null: none
    std::function<void(IHostLayer*, ui::Point screen)> contextMenu = {};  // it is selected already
    std::function<void(IHostLayer*)> opened = {};                         // by a double click
  };
  explicit ContentsView(Host host);
  ~ContentsView() override;

  bool Create(const ui::CreateParams& params);
  void SetMap(IHostMap* map);
  void Refresh(IHostLayer* layer = nullptr);  // with what belongs to it; null: everything
  IHostLayer* Selected() const;
  void Select(IHostLayer* layer);

  ui::LRESULT OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) override;

 private:
  class Follower;
  void Fill();
  void AddLayer(IHostLayer* layer, ui::TreeItem parent);
  void AddChildren(IHostLayer* layer, ui::TreeItem item);
  void CollectClosed(ui::TreeItem parent);
  ui::TreeItem Find(IHostLayer* layer, ui::TreeItem parent = 0) const;
  void AddLegend(IHostLayer* layer, ui::TreeItem parent);
  ui::TreeView::Fields Describe(IHostLayer* layer);
  int AddPicture(const std::function<void(ui::HDC, const ui::Rect&)>& draw);
  IHostLayer* LayerOf(ui::TreeItem item) const;
  void Toggle(ui::TreeItem item);
  void Drop(ui::TreeItem target);
  ui::LRESULT OnNotify(const ui::NotifyHeader& header);

  Host host_;
  com::Ref<IHostMap> map_;
  com::Ref<Follower> follower_;
  std::vector<com::Ref<IHostLayer>> layers_;  // of the items, by their data; 0: a row of a legend
  std::vector<com::Ref<IHostLayer>> closed_;  // while the list is filled anew
  ui::TreeView* tree_ = nullptr;
  ui::HIMAGELIST images_ = 0, boxes_ = 0;
  ui::TreeDrag drag_;
  com::Ref<IHostLayer> dragged_;
  bool filling_ = false;
};

}  // namespace map

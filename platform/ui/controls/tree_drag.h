// Dragging an item of a tree onto another one. Near the edges the tree scrolls, and items open under a
// resting mouse. The tree's parent hands on what it gets:
//
//   case ui::TVN_BEGINDRAG:  drag_.Begin(tree, notice.item);
//   ...
//   if (drag_.OnMessage(message)) return 0;
#pragma once

#include <functional>
#include <memory>

#include "ui/controls/image_list.h"
#include "ui/controls/tree_view.h"

namespace ui {

class UI_EXPORT TreeDrag {
 public:
  using Allows = std::function<bool(TreeItem dragged, TreeItem target)>;
  using Drop = std::function<void(TreeItem dragged, TreeItem target)>;
  TreeDrag(Allows allows, Drop drop) : allows_(std::move(allows)), drop_(std::move(drop)) {}

  void Begin(TreeView* tree, TreeItem item);
  bool OnMessage(UINT message);  // true: it was part of the drag

 private:
  void Follow();
  void Rest();
  void End(bool drop);

  Allows allows_;
  Drop drop_;
  TreeView* tree_ = nullptr;
  TreeItem dragged_ = 0;  // 0: nothing is being dragged
  HWND parent_ = 0;
  std::unique_ptr<DragImage> picture_;
};

}  // namespace ui

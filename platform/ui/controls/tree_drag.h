// Dragging something onto an item of a tree, or onto a row of a list beside it. Near the edges the tree
// scrolls, and items open under a resting mouse; Escape ends it without a drop. The window that gets the
// mouse hands its messages on:
//
//   case ui::TVN_BEGINDRAG:
//     dragged_ = notice.item;
//     drag_.Begin(hwnd(), tree, ui::PictureOf(tree, notice.item));
//   ...
//   if (drag_.OnMessage(message)) return 0;
#pragma once

#include <functional>
#include <memory>

#include "ui/controls/image_list.h"
#include "ui/controls/list_view.h"
#include "ui/controls/tree_view.h"

namespace ui {

class UI_EXPORT TreeDrag {
 public:
  using Allows = std::function<bool(TreeItem target)>;
  using Drop = std::function<void(TreeItem target)>;
  TreeDrag(Allows allows, Drop drop);
  ~TreeDrag();

  void AddList(ListView* list, std::function<bool(int row)> allows, std::function<void(int row)> drop);

  // `dragged` doesn't open when the mouse rests on it: what lies below would move away.
  void Begin(HWND window, TreeView* tree, std::unique_ptr<DragImage> picture, TreeItem dragged = 0);
  bool OnMessage(UINT message);  // true: it was part of the drag

 private:
  class Keys;
  void Follow();
  void Rest();
  void End(bool drop);

  Allows allows_;
  Drop drop_;
  HWND window_ = 0;
  TreeView* tree_ = nullptr;
  ListView* list_ = nullptr;  // may be none
  std::function<bool(int row)> allowsRow_;
  std::function<void(int row)> dropOnRow_;
  std::unique_ptr<DragImage> picture_;  // while something is being dragged
  std::unique_ptr<Keys> keys_;          // of the last drag; it can't go while it handles one
  TreeItem dragged_ = 0, over_ = 0;
  int overRow_ = -1;
  bool allowed_ = false;  // there
};

UI_EXPORT std::unique_ptr<DragImage> PictureOf(TreeView* tree, TreeItem item);

}  // namespace ui

#include "ui/controls/tree_drag.h"

#include <utility>

#include "ui/drawing/gdi.h"
#include "ui/drawing/resource_picture.h"
#include "ui/windows/queue.h"

namespace ui {

namespace {

constexpr WPARAM kTimer = 0x7D1;
constexpr int kRest = 500, kScroll = 200;  // milliseconds
constexpr int kEdge = 10;                  // pixels

}  // namespace

void TreeDrag::Begin(TreeView* tree, TreeItem item) {
  tree_ = tree;
  dragged_ = item;
  parent_ = GetParent(tree->hwnd());
  const HBITMAP picture = tree->CreateItemPicture(item);
  picture_ = std::make_unique<DragImage>(picture, Point{-12, -12});
  DeleteObject(picture);
  SetCapture(parent_);
  SetTimer(parent_, kTimer, kRest);
}

bool TreeDrag::OnMessage(UINT message) {
  if (!dragged_) return false;
  switch (message) {
    case WM_MOUSEMOVE:
      return Follow(), true;
    case WM_TIMER:
      return Rest(), true;
    case WM_LBUTTONUP:
      return End(true), true;
    case WM_CAPTURECHANGED:
      return End(false), true;
    default:
      return false;
  }
}

void TreeDrag::Follow() {
  const TreeItem target = tree_->HitTest(ScreenToClient(tree_->hwnd(), GetCursorPos())).item;
  const bool allowed = target && allows_(dragged_, target);
  picture_->Hide();
  tree_->SetDropTarget(allowed ? target : 0);
  SetCursor(LoadCursor(allowed ? IDC_ARROW : IDC_NO));
  picture_->Move(GetCursorPos());
  SetTimer(parent_, kTimer, kRest);
}

void TreeDrag::Rest() {
  const Point at = ScreenToClient(tree_->hwnd(), GetCursorPos());
  const Rect area = GetClientRect(tree_->hwnd());
  const int rows = at.y < kEdge ? -1 : at.y > area.bottom - kEdge ? 1 : 0;
  picture_->Hide();
  if (rows) {
    tree_->ScrollRows(rows);
  } else if (const TreeItem target = tree_->HitTest(at).item; target && target != dragged_) {
    tree_->Expand(target);
  }
  Follow();
  if (rows) SetTimer(parent_, kTimer, kScroll);
}

void TreeDrag::End(bool drop) {
  const TreeItem dragged = std::exchange(dragged_, 0);
  const TreeItem target = tree_->DropTarget();
  KillTimer(parent_, kTimer);
  picture_.reset();
  tree_->SetDropTarget(0);
  ReleaseCapture();
  if (drop && target) drop_(dragged, target);
}

}  // namespace ui

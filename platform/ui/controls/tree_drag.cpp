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

std::unique_ptr<DragImage> PictureOf(TreeView* tree, TreeItem item) {
  const HBITMAP bitmap = tree->CreateItemPicture(item);
  auto picture = std::make_unique<DragImage>(bitmap, Point{-12, -12});
  DeleteObject(bitmap);
  return picture;
}

void TreeDrag::Begin(HWND window, TreeView* tree, std::unique_ptr<DragImage> picture) {
  window_ = window;
  tree_ = tree;
  picture_ = std::move(picture);
  over_ = 0;
  allowed_ = false;
  SetCapture(window);
  SetTimer(window, kTimer, kRest);
}

bool TreeDrag::OnMessage(UINT message) {
  if (!picture_) return false;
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
  if (target != over_) allowed_ = target && allows_(target);
  over_ = target;
  picture_->Hide();
  tree_->SetDropTarget(allowed_ ? target : 0);
  UpdateWindow(tree_->hwnd());  // under the picture
  SetCursor(LoadCursor(allowed_ ? IDC_ARROW : IDC_NO));
  picture_->Move(GetCursorPos());
  SetTimer(window_, kTimer, kRest);
}

void TreeDrag::Rest() {
  const Point at = ScreenToClient(tree_->hwnd(), GetCursorPos());
  const Rect area = GetClientRect(tree_->hwnd());
  const bool within = at.x >= 0 && at.x < area.right;
  const int rows = !within ? 0 : at.y < kEdge ? -1 : at.y > area.bottom - kEdge ? 1 : 0;
  picture_->Hide();
  if (rows) {
    tree_->ScrollRows(rows);
  } else if (over_) {
    tree_->Expand(over_);
  }
  Follow();
  if (rows) SetTimer(window_, kTimer, kScroll);
}

void TreeDrag::End(bool drop) {
  const TreeItem target = tree_->DropTarget();
  picture_.reset();
  KillTimer(window_, kTimer);
  tree_->SetDropTarget(0);
  ReleaseCapture();
  if (drop && target) drop_(target);
}

}  // namespace ui

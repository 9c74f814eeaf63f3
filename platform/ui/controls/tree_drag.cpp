/*
 * Runs one drag at a time: Begin captures the mouse, OnMessage picks the messages that belong to
 * it, and End cleans up and perhaps drops. picture_ is set just while a drag runs and serves as
 * its flag for OnMessage and Keys. Follow sets the marked target at each mouse move; Rest, on the
 * timer, scrolls or opens an item and then calls Follow. The marked target in the tree or list is
 * what End drops on.
 */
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

// Takes Escape from the window with the focus, and from a dialog around it, as long as something is dragged.
class TreeDrag::Keys final : public Window {
 public:
  explicit Keys(const TreeDrag& drag) : drag_(drag) { Attach(GetFocus()); }

 private:
  LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override {
    if (drag_.picture_ && message == WM_GETDLGCODE) return Next(message, wParam, lParam) | DLGC_WANTALLKEYS;
    if (drag_.picture_ && message == WM_KEYDOWN && wParam == VK_ESCAPE) {
      // The window of the drag then gets WM_CAPTURECHANGED, which ends it without a drop.
      ReleaseCapture();
      return 0;
    }
    return Next(message, wParam, lParam);
  }
  const TreeDrag& drag_;
};

TreeDrag::TreeDrag(Allows allows, Drop drop) : allows_(std::move(allows)), drop_(std::move(drop)) {}
TreeDrag::~TreeDrag() = default;

std::unique_ptr<DragImage> PictureOf(TreeView* tree, TreeItem item) {
  const HBITMAP bitmap = tree->CreateItemPicture(item);
  auto picture = std::make_unique<DragImage>(bitmap, Point{-12, -12});
  DeleteObject(bitmap);
  return picture;
}

void TreeDrag::AddList(ListView* list, std::function<bool(int row)> allows,
                       std::function<void(int row)> drop) {
  list_ = list;
  allowsRow_ = std::move(allows);
  dropOnRow_ = std::move(drop);
}

void TreeDrag::Begin(HWND window, TreeView* tree, std::unique_ptr<DragImage> picture, TreeItem dragged) {
  window_ = window;
  tree_ = tree;
  picture_ = std::move(picture);
  keys_ = std::make_unique<Keys>(*this);
  dragged_ = dragged;
  over_ = 0;
  overRow_ = -1;
  allowed_ = false;
  SetCapture(window);
  SetTimer(window, kTimer, kRest);
}

bool TreeDrag::OnMessage(UINT message) {
  if (!picture_) return false;
  switch (message) {
    case WM_MOUSEMOVE:
      Follow();
      return true;
    case WM_TIMER:
      Rest();
      return true;
    case WM_LBUTTONUP:
      End(true);
      return true;
    case WM_CAPTURECHANGED:
      End(false);
      return true;
    default:
      return false;
  }
}

void TreeDrag::Follow() {
  const Point at = GetCursorPos();
  const TreeItem target = tree_->HitTest(ScreenToClient(tree_->hwnd(), at)).item;
  const int row = list_ && !target ? list_->HitTest(ScreenToClient(list_->hwnd(), at)).row : -1;
  // The callbacks are asked just when the target changes, not at each move.
  if (target != over_ || row != overRow_) allowed_ = target ? allows_(target) : row >= 0 && allowsRow_(row);
  over_ = target;
  overRow_ = row;
  picture_->Hide();
  tree_->SetDropTarget(allowed_ ? target : 0);
  UpdateWindow(tree_->hwnd());  // under the picture
  if (list_) {
    list_->SetDropTarget(allowed_ ? row : -1);
    UpdateWindow(list_->hwnd());
  }
  SetCursor(LoadCursor(allowed_ ? IDC_ARROW : IDC_NO));
  picture_->Move(GetCursorPos());
  // Each move sets the same timer anew, so Rest comes after 500 ms without one.
  SetTimer(window_, kTimer, kRest);
}

void TreeDrag::Rest() {
  const Point at = ScreenToClient(tree_->hwnd(), GetCursorPos());
  const Rect area = GetClientRect(tree_->hwnd());
  const bool within = at.x >= 0 && at.x < area.right;
  // In a tree 200 high, y of 5 gives -1 and 195 gives 1. Places above or below it count as well,
  // if x is within.
  const int rows = !within ? 0 : at.y < kEdge ? -1 : at.y > area.bottom - kEdge ? 1 : 0;
  picture_->Hide();
  if (rows) {
    tree_->ScrollRows(rows);
  } else if (over_ && over_ != dragged_) {
    tree_->Expand(over_);
  }
  Follow();
  // Comes after Follow, which has just set the longer wait.
  if (rows) SetTimer(window_, kTimer, kScroll);
}

void TreeDrag::End(bool drop) {
  // Read before the marks are cleared below.
  const TreeItem target = tree_->DropTarget();
  const int row = list_ ? list_->DropTarget() : -1;
  // Goes before ReleaseCapture: that sends WM_CAPTURECHANGED at once, and without a picture
  // OnMessage lets it pass instead of ending the drag twice.
  picture_.reset();
  KillTimer(window_, kTimer);
  tree_->SetDropTarget(0);
  if (list_) list_->SetDropTarget(-1);
  ReleaseCapture();
  if (drop && target) drop_(target);
  if (drop && row >= 0) dropOnRow_(row);
}

}  // namespace ui

/*
 * Keeps a tree of items in a map and shows it as a list of rows. Node 0 is the unseen root.
 * Structure changes mark the rows, bars and content width as stale; Rows and UpdateBars work them
 * out when needed, at the latest on WM_PAINT. Painting, hit testing and ItemRect share PlacesOf
 * for the columns, and top_ and scrollX_ for the scroll position. Mouse and keys go through Select
 * and Expand like calls from outside. These ask the parent through Tell, whose handler may delete
 * items or destroy the window, so both are checked again afterwards.
 */
#include "ui/controls/tree_view.h"

#include "os/locale.h"
#include "os/text.h"
#include "ui/controls/image_list.h"
#include "ui/controls/label_edit.h"
#include "ui/controls/tool_tip.h"

namespace ui {

namespace {

constexpr int kIndent = 18;
constexpr int kButton = 9;
constexpr int kTipId = 1;

}  // namespace

TreeView::TreeView() : label_(std::make_unique<LabelEdit>()), tip_(std::make_unique<ToolTip>()) {
  nodes_[0].expanded = true;  // the tree itself
}

TreeView::~TreeView() { DeleteObject(bold_); }

// ---- items

TreeView::Node* TreeView::Find(TreeItem item) {
  auto found = nodes_.find(item);
  return found == nodes_.end() ? nullptr : &found->second;
}

const TreeView::Node* TreeView::Find(TreeItem item) const {
  auto found = nodes_.find(item);
  return found == nodes_.end() ? nullptr : &found->second;
}

TreeItem TreeView::Insert(const Fields& fields, TreeItem parent, int at) {
  if (!Find(parent)) return 0;
  const TreeItem item = next_++;
  nodes_[item] = {fields, parent, {}, false};
  std::vector<TreeItem>& siblings = nodes_[parent].children;
  // With three siblings, 0 to 2 put the item before one of them; 3, 4 or -1 put it at the end.
  if (at < 0 || at > std::ssize(siblings)) at = static_cast<int>(siblings.size());
  siblings.insert(siblings.begin() + at, item);
  StructureChanged();
  return item;
}

void TreeView::DeleteNode(TreeItem item) {
  while (Find(item) && !nodes_[item].children.empty()) DeleteNode(nodes_[item].children.back());
  if (hwnd()) Tell(TVN_DELETEITEM, item);
  // Looked up after the notice, whose handler may have deleted it.
  Node* node = Find(item);
  if (!node) return;
  std::vector<TreeItem>& siblings = nodes_[node->parent].children;
  if (siblings.back() == item) {
    siblings.pop_back();  // as when all of them go
  } else {
    std::erase(siblings, item);
  }
  if (selected_ == item) selected_ = 0;
  if (dropTarget_ == item) dropTarget_ = 0;
  nodes_.erase(item);
}

bool TreeView::Delete(TreeItem item) {
  if (item == 0 || !Exists(item)) return false;
  label_->End(false);
  // The selection moves to a neighbour instead of vanishing.
  if (selected_ && IsWithin(selected_, item)) {
    // Done before the deletion, while siblings and parent can still be found. The next sibling
    // comes first, then the previous, then the parent; the only top item gives 0, no selection. If
    // the parent window refuses, DeleteNode clears selected_.
    TreeItem next = NextSibling(item);
    if (!next) next = PreviousSibling(item);
    Select(next ? next : Parent(item));
  }
  DeleteNode(item);
  StructureChanged();
  return true;
}

void TreeView::DeleteAll() {
  label_->End(false);
  // Cleared directly, so no notice of a changed selection is sent for items about to go.
  selected_ = 0;
  while (!nodes_[0].children.empty()) DeleteNode(nodes_[0].children.back());
  top_ = 0;
  StructureChanged();
}

const TreeView::Fields& TreeView::Get(TreeItem item) const {
  static const Fields kNone;
  const Node* node = Find(item);
  return node ? node->fields : kNone;
}

void TreeView::Set(TreeItem item, const Fields& fields) {
  Node* node = Find(item);
  if (!node || item == 0) return;
  node->fields = fields;
  // Rows hold just item and depth, so they stay valid; widths may not.
  LayOut();
}

void TreeView::SetText(TreeItem item, std::u16string_view text) {
  if (Node* node = Find(item)) node->fields.text = text;
  StructureChanged();
}

void TreeView::SetStateImage(TreeItem item, int stateImage) {
  if (Node* node = Find(item)) node->fields.stateImage = stateImage;
  Repaint();
}

TreeItem TreeView::Parent(TreeItem item) const {
  const Node* node = Find(item);
  return node ? node->parent : 0;
}

const std::vector<TreeItem>& TreeView::Children(TreeItem item) const {
  static const std::vector<TreeItem> kNone;
  const Node* node = Find(item);
  return node ? node->children : kNone;
}

TreeItem TreeView::NextSibling(TreeItem item) const {
  const auto& siblings = Children(Parent(item));
  auto at = std::find(siblings.begin(), siblings.end(), item);
  return at == siblings.end() || at + 1 == siblings.end() ? 0 : *(at + 1);
}

TreeItem TreeView::PreviousSibling(TreeItem item) const {
  const auto& siblings = Children(Parent(item));
  auto at = std::find(siblings.begin(), siblings.end(), item);
  return at == siblings.end() || at == siblings.begin() ? 0 : *(at - 1);
}

// An item is within itself, and everything is within 0, where the walk up ends.
bool TreeView::IsWithin(TreeItem item, TreeItem ancestor) const {
  while (item && item != ancestor) item = Parent(item);
  return item == ancestor;
}

void TreeView::Sort(TreeItem parent) {
  Node* node = Find(parent);
  if (!node) return;
  const os::Locale& locale = os::UserLocale();
  std::stable_sort(node->children.begin(), node->children.end(),
                   [&](TreeItem a, TreeItem b) { return locale.Compare(Get(a).text, Get(b).text) < 0; });
  StructureChanged();
}

void TreeView::Sort(TreeItem parent, const std::function<int(LPARAM, LPARAM)>& compare) {
  Node* node = Find(parent);
  if (!node) return;
  std::stable_sort(node->children.begin(), node->children.end(),
                   [&](TreeItem a, TreeItem b) { return compare(Data(a), Data(b)) < 0; });
  StructureChanged();
}

// ---- state

bool TreeView::IsExpanded(TreeItem item) const {
  const Node* node = Find(item);
  return node && node->expanded;
}

// Opens or closes an item after asking the parent, where a nonzero answer refuses. An item with
// hasChildren but no children can be filled by the parent during TVN_ITEMEXPANDING. True means the
// item is in the wanted state, also when it was before and no notice was sent.
bool TreeView::Expand(TreeItem item, bool expand) {
  Node* node = Find(item);
  if (!node || item == 0) return false;
  if (node->expanded == expand) return true;
  if (expand && node->children.empty() && !node->fields.hasChildren) return false;
  const HWND self = hwnd();
  TreeViewNotice notice;
  notice.expand = expand;
  if (Tell(TVN_ITEMEXPANDING, item, notice) || !IsWindow(self)) return false;
  // The handler may have inserted or deleted items, so the pointer from before the notice isn't
  // used again.
  node = Find(item);
  if (!node) return false;
  if (expand && node->children.empty()) {
    node->fields.hasChildren = false;  // there was nothing
    Repaint();
    return false;
  }
  node->expanded = expand;
  typeAhead_.BeginWord();  // of what shows now
  // A selection inside the closed item would have no row, so it moves up to the item.
  if (!expand && selected_ != item && IsWithin(selected_, item)) Select(item);
  StructureChanged();
  Tell(TVN_ITEMEXPANDED, item, notice);
  return true;
}

// With forget the children are deleted but hasChildren stays as it is, so an item that carries it
// can be filled anew at the next opening.
void TreeView::Collapse(TreeItem item, bool forget) {
  Expand(item, false);
  while (forget && item && !Children(item).empty()) DeleteNode(Children(item).back());
  StructureChanged();
}

// 0 clears the selection. The parent hears of a change twice: TVN_SELCHANGING can refuse with a
// nonzero answer, TVN_SELCHANGED comes after the item is selected and EnsureVisible has run.
bool TreeView::Select(TreeItem item) {
  if (item && !Exists(item)) return false;
  if (item == selected_) return true;
  const HWND self = hwnd();
  TreeViewNotice notice;
  notice.oldItem = selected_;
  if (Tell(TVN_SELCHANGING, item, notice)) return false;
  if (self && !IsWindow(self)) return false;
  if (item && !Exists(item)) return false;
  selected_ = item;
  if (item) EnsureVisible(item);
  Repaint();
  Tell(TVN_SELCHANGED, item, notice);
  return true;
}

void TreeView::SetDropTarget(TreeItem item) {
  if (item == dropTarget_) return;
  dropTarget_ = Exists(item) ? item : 0;
  Repaint();
}

// ---- places

void TreeView::ListRows(TreeItem parent, int depth) {
  // Walks depth first: an open A with child B, followed by C, gives (A, 0), (B, 1), (C, 0).
  for (TreeItem item : Children(parent)) {
    rows_.push_back({item, depth});
    if (IsExpanded(item)) ListRows(item, depth + 1);
  }
}

// Builds the list on the first call after a change. Whatever calls StructureChanged makes indexes
// and Row references stale, so don't keep them across Select, Expand or a notice.
const std::vector<TreeView::Row>& TreeView::Rows() const {
  if (!rowsValid_) {
    rowsValid_ = true;
    rows_.clear();
    const_cast<TreeView*>(this)->ListRows(0, 0);
  }
  return rows_;
}

// Gives -1 when the item is unknown or lies under a closed one.
int TreeView::RowOf(TreeItem item) const {
  const auto& rows = Rows();
  auto found = std::find_if(rows.begin(), rows.end(), [&](const Row& row) { return row.item == item; });
  return found == rows.end() ? -1 : static_cast<int>(found - rows.begin());
}

int TreeView::RowHeight() const {
  return std::max(
      {GetTextMetrics(Font()).height + 4, GetImageSize(images_).cy + 1, GetImageSize(stateImages_).cy + 1});
}

int TreeView::VisibleRows() const { return std::max(1, Client().Height() / RowHeight()); }

// Gives the left edges of a row's columns in client pixels. Example: a top item with lines and
// buttons at the root, unscrolled, has indent 1, so state is 3 + 18 = 21 and button 21 - 18 + 4 =
// 7. With no state picture icon is 21 too, and an icon 16 wide puts label at 40.
TreeView::Places TreeView::PlacesOf(const Row& row) const {
  const Fields& fields = Get(row.item);
  Places places{};
  const bool atRoot = Style() & TVS_LINESATROOT || !(Style() & TVS_HASLINES);
  const int indent = row.depth + (atRoot && Style() & (TVS_HASBUTTONS | TVS_HASLINES) ? 1 : 0);
  places.state = 3 + indent * kIndent - scrollX_;
  places.button = places.state - kIndent + (kIndent - kButton) / 2;
  places.icon = places.state + (fields.stateImage > 0 ? GetImageSize(stateImages_).cx + 1 : 0);
  places.label = places.icon + (fields.image >= 0 ? GetImageSize(images_).cx + 3 : 0);
  places.right = places.label + MeasureText(fields.bold && bold_ ? bold_ : Font(), fields.text).cx + 6;
  return places;
}

Rect TreeView::ItemRect(TreeItem item, bool labelOnly) const {
  const int index = RowOf(item);
  if (index < 0) return {};
  // Negative for rows scrolled off above: row 2 with top_ 5 and rows 20 high gives -60.
  const int top = (index - top_) * RowHeight();
  if (!labelOnly) return {0, top, Client().right, top + RowHeight()};
  Places places = PlacesOf(Rows()[index]);
  return {places.label, top, places.right, top + RowHeight()};
}

bool TreeView::HasButton(const Node& node, int depth) const {
  if (!(Style() & TVS_HASBUTTONS) || (node.children.empty() && !node.fields.hasChildren)) return false;
  return depth > 0 || Style() & TVS_LINESATROOT || !(Style() & TVS_HASLINES);
}

TreeView::Hit TreeView::HitTest(Point client) const {
  // This also keeps out a negative y, which the division could round to row top_.
  if (!Client().Contains(client)) return {};
  const int index = top_ + client.y / RowHeight();
  if (index < 0 || index >= std::ssize(Rows())) return {};
  const Row& row = Rows()[index];
  const Places places = PlacesOf(row);
  Part part = Part::kRight;
  if (client.x < places.state) {
    // Takes a little more than the box: with button at 7 and state at 21, x from 3 to 20 counts.
    bool button = HasButton(*Find(row.item), row.depth) && client.x >= places.button - 4;
    part = button ? Part::kButton : Part::kIndent;
  } else if (client.x < places.icon) {
    part = Part::kStateIcon;
  } else if (client.x < places.label) {
    part = Part::kIcon;
  } else if (client.x < places.right) {
    part = Part::kLabel;
  }
  return {row.item, part};
}

void TreeView::EnsureVisible(TreeItem item) {
  // Each opening can be refused, and then the item has no row and the method ends below.
  for (TreeItem above = Parent(item); above; above = Parent(above)) Expand(above);
  UpdateBars();  // new ones take their room
  const int index = RowOf(item);
  if (index < 0) return;
  if (index < top_) ScrollRows(index - top_);
  // Scrolls just far enough to make it the last whole row: index 12, top_ 0 and 10 visible rows
  // give 3, so rows 3 to 12 show.
  if (index >= top_ + VisibleRows()) ScrollRows(index - top_ - VisibleRows() + 1);
}

void TreeView::ScrollRows(int rows) {
  // Keeps the last page full: 30 rows with 10 visible allow top_ from 0 to 20.
  const int top = std::clamp(top_ + rows, 0, std::max(0, static_cast<int>(Rows().size()) - VisibleRows()));
  if (top == top_) return;
  label_->End(true);
  top_ = top;
  // Only the position has changed, so contentWidth_ stays and isn't measured again.
  barsValid_ = false;
  UpdateBars();
  Repaint();
}

HBITMAP TreeView::CreateItemPicture(TreeItem item) const {
  const Fields& fields = Get(item);
  const Size image = fields.image >= 0 ? GetImageSize(images_) : Size{};
  OffScreen picture({image.cx + 6 + MeasureText(Font(), fields.text).cx, RowHeight()});
  Canvas canvas(picture);
  const Rect box = Rect::At({}, GetBitmapSize(picture.Picture()));
  canvas.Fill(box, GetSysColor(COLOR_WINDOW));
  DrawImage(canvas, {0, (box.Height() - image.cy) / 2}, images_, fields.image);
  canvas.Font(Font()).Text(fields.text, {image.cx + 3, 0, box.right, box.bottom},
                           DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX);
  // A separate bitmap that the caller must delete, as PictureOf does.
  return CreateBitmap(*GetBitmap(picture.Picture()));
}

// For changes in which rows show or in what order; LayOut alone does for widths and sizes.
void TreeView::StructureChanged() {
  rowsValid_ = false;
  LayOut();
}

// Bars and places are worked out once for many changes, before the next painting.
void TreeView::LayOut() {
  barsValid_ = false;
  contentWidth_ = -1;
  Repaint();
}

void TreeView::UpdateBars() {
  if (!hwnd() || barsValid_) return;
  barsValid_ = true;
  if (contentWidth_ < 0) {
    contentWidth_ = 0;
    // PlacesOf has subtracted scrollX_, so it is added back: a right edge of 240 scrolled by 36
    // means a width of 276.
    for (const Row& row : Rows()) contentWidth_ = std::max(contentWidth_, PlacesOf(row).right + scrollX_);
  }
  const RowsPlace place = FitBars(hwnd(), static_cast<int>(Rows().size()), contentWidth_,
                                  [this] { return VisibleRows(); }, {top_, scrollX_});
  top_ = place.top;
  scrollX_ = place.left;
}

void TreeView::Changed() {
  DeleteObject(std::exchange(bold_, 0));
  FontSpec spec = DescribeFont(Font());
  spec.weight = 700;
  bold_ = CreateFont(spec);
  LayOut();
}

void TreeView::SetImages(HIMAGELIST images, HIMAGELIST stateImages) {
  images_ = images;
  stateImages_ = stateImages;
  LayOut();
}

// ---- what the user does

LRESULT TreeView::Tell(int32_t code, TreeItem item, TreeViewNotice notice) {
  notice.header = {0, 0, code};
  notice.item = item;
  notice.data = Data(item);
  // Without a window the answer is 0, which Select takes as consent. The notice is a copy, so a
  // caller can send its own a second time.
  return hwnd() ? NotifyParent(hwnd(), &notice.header) : 0;
}

void TreeView::MouseDown(Point at, bool right) {
  const HWND self = hwnd();
  // Read before SetFocus, so that a click that only brings the focus doesn't start an edit.
  const bool hadFocus = Focused();
  label_->ForgetSoon();
  if (!hadFocus) SetFocus(self);
  if (!IsWindow(self)) return;
  // Tested after SetFocus, which may have selected the first item and told the parent, so rows may
  // have moved.
  const Hit hit = HitTest(at);
  pressed_ = hit.OnItem() ? hit.item : 0;
  pressedAt_ = at;
  editOnRelease_ = false;
  if (hit.part == Part::kButton && !right) {
    Expand(hit.item, !IsExpanded(hit.item));
    return;
  }
  if (right) return;
  // Must come before Select below, after which the item would count as selected already.
  editOnRelease_ = hadFocus && hit.part == Part::kLabel && hit.item == selected_ && Style() & TVS_EDITLABELS;
  pressing_ = true;
  SetCapture(self);
  if (hit.part == Part::kIcon || hit.part == Part::kLabel) Select(hit.item);
}

bool TreeView::PressKey(UINT key) {
  const auto& rows = Rows();
  if (rows.empty()) return false;
  // Without a selection current is -1, so Down goes to row 0, and Up is clamped to it.
  const int current = RowOf(selected_), last = static_cast<int>(rows.size()) - 1;
  auto go = [&](int index) {
    Select(Rows()[std::clamp(index, 0, last)].item);
    return true;
  };
  // One row less than fits, so a row of the old page stays in view: 10 visible rows move by 9.
  const int page = std::max(1, VisibleRows() - 1);
  switch (key) {
    case VK_UP:
      return go(current - 1);
    case VK_DOWN:
      return go(current + 1);
    case VK_PRIOR:
      return go(current - page);
    case VK_NEXT:
      return go(current + page);
    case VK_HOME:
      return go(0);
    case VK_END:
      return go(last);
    case VK_LEFT:
      if (IsExpanded(selected_)) {
        Expand(selected_, false);
      } else if (Parent(selected_)) {
        Select(Parent(selected_));
      }
      return true;
    case VK_RIGHT:
      if (!IsExpanded(selected_)) {
        Expand(selected_);
      } else if (FirstChild(selected_)) {
        Select(FirstChild(selected_));
      }
      return true;
    case VK_ADD:
      Expand(selected_);
      return true;
    case VK_SUBTRACT:
      Expand(selected_, false);
      return true;
    case VK_F2:
      if (Style() & TVS_EDITLABELS) EditLabel(selected_);
      return true;
    default:
      return false;
  }
}

void TreeView::FindTyped(char16_t letter) {
  auto item = [this](int row) { return Rows()[row].item; };
  const int row = typeAhead_.Type(letter, static_cast<int>(Rows().size()), RowOf(selected_),
                                  [&](int one) -> std::u16string_view { return Get(item(one)).text; });
  if (row >= 0) Select(item(row));
}

HWND TreeView::EditLabel(TreeItem item) {
  if (!item || !Exists(item) || Tell(TVN_BEGINLABELEDIT, item) || !Exists(item)) return 0;
  // Comes before ItemRect, as it may scroll.
  EnsureVisible(item);
  return label_->Begin(hwnd(), Font(), ItemRect(item, true), Get(item).text,
                       [this, item](std::optional<std::u16string> text) {
                         const HWND self = hwnd();
                         TreeViewNotice notice;
                         notice.text = text ? &*text : nullptr;
                         // Unlike the notices that ask before a change, a nonzero answer accepts
                         // here: just then is the new text kept. A null text in the notice means
                         // there is none to take.
                         if (Tell(TVN_ENDLABELEDIT, item, notice) && text && IsWindow(self))
                           SetText(item, *text);
                       });
}

// ---- painting

void TreeView::Paint(Canvas& canvas, const Rect& part) {
  FillBackground(canvas, Client(), WM_CTLCOLORLISTBOX);
  canvas.Font(Font());
  const int height = RowHeight();
  // With rows 20 high and a part from 40 to 80, this paints the rows at 40 and 60 and stops.
  for (int index = top_; index < std::ssize(Rows()) && (index - top_) * height < part.bottom; ++index) {
    if ((index - top_ + 1) * height > part.top) PaintRow(canvas, index);
  }
}

void TreeView::PaintLines(Canvas& canvas, const Row& row, const Rect& rect, const Places& places) {
  const Color line = Rgb(190, 194, 198);
  const int middle = rect.top + rect.Height() / 2;
  // Dots on even places, so that lines of neighbouring rows meet.
  auto down = [&](int x, int from, int to) {
    for (int y = from; y < to; ++y) {
      // The parity counts from the first row of the tree, not of the window, so the dots keep
      // their places when rows are an odd number high and the tree scrolls.
      if ((y + top_ * RowHeight()) % 2 == 0) canvas.Fill({x, y, x + 1, y + 1}, line);
    }
  };
  int x = places.button + kButton / 2;
  const bool first = row.depth == 0 && Children(0).front() == row.item;
  // The first top item has nothing above it and the last sibling nothing below, so the line starts
  // or ends at the middle there.
  down(x, first ? middle : rect.top, NextSibling(row.item) ? rect.bottom : middle + 1);
  for (int i = x; i < places.state - 1; i += 2) canvas.Fill({i, middle, i + 1, middle + 1}, line);
  // Goes one column to the left for each ancestor; a line passes through this row only if a later
  // sibling of that ancestor follows below.
  for (TreeItem above = Parent(row.item); above; above = Parent(above)) {
    x -= kIndent;
    if (NextSibling(above)) down(x, rect.top, rect.bottom);
  }
}

void TreeView::PaintRow(Canvas& canvas, int index) {
  const Row& row = Rows()[index];
  const Node& node = *Find(row.item);
  const Places places = PlacesOf(row);
  const Rect rect{0, (index - top_) * RowHeight(), Client().right, (index - top_ + 1) * RowHeight()};
  const bool atRoot = row.depth > 0 || Style() & TVS_LINESATROOT;
  if (Style() & TVS_HASLINES && atRoot) PaintLines(canvas, row, rect, places);
  if (HasButton(node, row.depth)) {
    Rect box = Rect::At({places.button, rect.top + (rect.Height() - kButton) / 2}, {kButton, kButton});
    canvas.Fill(box, GetSysColor(COLOR_WINDOW));
    canvas.Frame(box, Rgb(150, 156, 162));
    const Color ink = Rgb(50, 56, 62);
    canvas.Fill({box.left + 2, box.top + 4, box.right - 2, box.top + 5}, ink);
    if (!node.expanded) canvas.Fill({box.left + 4, box.top + 2, box.left + 5, box.bottom - 2}, ink);
  }
  auto center = [&](HIMAGELIST list) { return rect.top + (rect.Height() - GetImageSize(list).cy) / 2; };
  const int flags = Enabled() ? DP_NORMAL : DP_DISABLED;
  // State pictures count from 1, with 0 for none, so 1 draws picture 0 of the list.
  if (node.fields.stateImage > 0)
    DrawImage(canvas, {places.state, center(stateImages_)}, stateImages_, node.fields.stateImage - 1, flags);
  const bool selected = row.item == selected_;
  // PlacesOf goes by image alone, so selecting doesn't shift the label.
  const int image =
      selected && node.fields.selectedImage >= 0 ? node.fields.selectedImage : node.fields.image;
  if (image >= 0) DrawImage(canvas, {places.icon, center(images_)}, images_, image, flags);

  const Rect label{places.label, rect.top, places.right, rect.bottom};
  const bool active = Focused() || row.item == dropTarget_;
  Color ink = GetSysColor(Enabled() ? COLOR_WINDOWTEXT : COLOR_GRAYTEXT);
  // While there is a drop target, it is marked and the selection isn't. Without the focus the
  // selection shows only with TVS_SHOWSELALWAYS, in the inactive colour.
  if (row.item == dropTarget_ || (selected && !dropTarget_ && (active || Style() & TVS_SHOWSELALWAYS))) {
    canvas.Fill(label, GetSysColor(active ? COLOR_HIGHLIGHT : COLOR_SELECTEDINACTIVE));
    if (active) ink = GetSysColor(COLOR_HIGHLIGHTTEXT);
  }
  canvas.TextColor(ink).Font(node.fields.bold && bold_ ? bold_ : Font());
  canvas.Text(node.fields.text, {label.left + 3, label.top, label.right, label.bottom},
              DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX);
}

// ---- messages

LRESULT TreeView::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
  const Point at = UnpackPoint(lParam);
  const HWND self = hwnd();
  switch (message) {
    case WM_CREATE:
      SetStyle(self, Style() | WS_VSCROLL | WS_HSCROLL | WS_CLIPCHILDREN);
      Changed();
      // Labels that stick out are shown whole.
      tip_->Add(self, kTipId, {}, [this] {
        const TreeItem item = HitTest(ScreenToClient(hwnd(), GetCursorPos())).item;
        const bool cut = item && !(Style() & TVS_NOTOOLTIPS) && ItemRect(item, true).right > Client().right;
        return cut ? Get(item).text : std::u16string();
      });
      break;
    case WM_SIZE:
      LayOut();
      UpdateBars();
      return 0;
    case WM_DESTROY:
      // The window still exists here, so the parent gets TVN_DELETEITEM for the items.
      DeleteAll();
      break;
    case WM_SETFOCUS:
    case WM_KILLFOCUS:
      Repaint();
      if (message == WM_SETFOCUS && !selected_ && !Rows().empty()) Select(Rows().front().item);
      if (IsWindow(self)) Tell(message == WM_SETFOCUS ? NM_SETFOCUS : NM_KILLFOCUS, 0);
      return 0;
    case WM_GETDLGCODE:
      return DLGC_WANTARROWS | DLGC_WANTCHARS;
    case WM_LBUTTONDOWN:
    case WM_RBUTTONDOWN:
      MouseDown(at, message == WM_RBUTTONDOWN);
      return 0;
    case WM_LBUTTONDBLCLK: {
      const Hit hit = HitTest(at);
      if (hit.part == Part::kButton || hit.part == Part::kStateIcon) {
        MouseDown(at, false);
        return 0;
      }
      label_->ForgetSoon();
      TreeViewNotice notice;
      notice.point = at;
      if (Tell(NM_DBLCLK, hit.item, notice) || !IsWindow(self)) return 0;
      if (hit.OnItem()) Expand(hit.item, !IsExpanded(hit.item));
      return 0;
    }
    case WM_MOUSEMOVE: {
      if (!pressing_ || !pressed_ || !DragsFrom(pressedAt_, at)) return 0;
      pressing_ = false;
      // Released before the notice, in whose handler the parent may capture the mouse for the
      // drag, as TreeDrag::Begin does; a later release would end that drag.
      ReleaseCapture();
      TreeViewNotice notice;
      notice.point = pressedAt_;
      Tell(TVN_BEGINDRAG, pressed_, notice);
      return 0;
    }
    case WM_LBUTTONUP: {
      // The press was on a button, became a drag or lost the capture, so there is no click to
      // tell.
      if (!pressing_) return 0;
      pressing_ = false;
      if (GetCapture() == self) ReleaseCapture();
      TreeViewNotice notice;
      notice.point = at;
      const Hit hit = HitTest(at);
      Tell(NM_CLICK, hit.item, notice);
      if (IsWindow(self) && editOnRelease_ && hit.item == selected_) {
        label_->BeginSoon([this, item = hit.item] {
          if (Focused() && item == selected_) EditLabel(item);
        });
      }
      return 0;
    }
    case WM_RBUTTONUP: {
      TreeViewNotice notice;
      notice.point = at;
      if (Tell(NM_RCLICK, HitTest(at).item, notice)) return 0;
      break;
    }
    case WM_CONTEXTMENU: {
      // -1 stands for the keyboard, which has no place of its own, so the middle of the selected
      // label is told.
      if (lParam != -1 || !selected_) break;
      TreeViewNotice notice;
      notice.point = ItemRect(selected_, true).Center();
      if (Tell(NM_RCLICK, selected_, notice)) return 0;
      break;
    }
    case WM_CAPTURECHANGED:
      pressing_ = false;
      return 0;
    case WM_MOUSEWHEEL:
      ScrollRows(WheeledRows(wParam));
      return 0;
    case WM_VSCROLL:
      ScrollRows(ScrolledPosition(self, SB_VERT, static_cast<UINT>(LowWord(wParam)), 1) - top_);
      return 0;
    case WM_HSCROLL:
      scrollX_ = ScrolledPosition(self, SB_HORZ, static_cast<UINT>(LowWord(wParam)), kIndent);
      barsValid_ = false;
      UpdateBars();
      Repaint();
      return 0;
    case WM_KEYDOWN: {
      TreeViewNotice notice;
      notice.key = static_cast<UINT>(wParam);
      Tell(TVN_KEYDOWN, selected_, notice);
      if (!IsWindow(self) || PressKey(notice.key)) return 0;
      break;
    }
    case WM_CHAR:
      FindTyped(static_cast<char16_t>(wParam));
      return 0;
    case WM_PAINT:
      // Settles once what many changes have left stale, before the message goes on to the base
      // class.
      UpdateBars();
      break;
    default:
      break;
  }
  return Control::OnMessage(message, wParam, lParam);
}

static const ControlClass<TreeView> kRegistered(u"SysTreeView32");

}  // namespace ui

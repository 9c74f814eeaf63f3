/*
 * Shows a map's layers as a tree with check boxes, child layers and legend rows, and keeps it in
 * step with the map. Fill builds the tree from the map. Each layer row carries an index into
 * layers_, and LayerOf, Find and Toggle use it to get from rows to layers. Events reach a
 * Follower, which posts one message that leads back to Fill, so the tree isn't torn down inside
 * the call that reports a change. What the user does arrives in OnNotify and goes to the layer,
 * the map or the Host callbacks. Without a tree, before Create or after the window is gone, Fill
 * does nothing.
 */
#include "map/windows/contents_view.h"

#include "com/events.h"
#include "com/object.h"
#include "com/text.h"
#include "map/layers/layer_list.h"
#include "map/resource_ids.h"
#include "map/windows/symbol_swatch.h"
#include "os/resources.h"
#include "ui/controls/image_list.h"
#include "ui/drawing/canvas.h"

namespace map {

using com::Ref;

namespace {

constexpr ui::Size kPicture{16, 16};
constexpr ui::UINT kFillAgain = ui::WM_APP + 1;

}  // namespace

// Hears of changes; the list is filled once for all that happen together.
class ContentsView::Follower final
    : public com::Object<ContentsView::Follower, IHostActiveViewEvents, IHostLayerEvents> {
 public:
  // The view owns this listener, so the way back to it is a weak one, and Leave cuts it when
  // either is replaced or destroyed.
  HRESULT FinalConstruct(ContentsView* view) {
    view_.Set(view);
    return S_OK;
  }
  void Leave() { view_.Clear(); }

  HRESULT ContentsChanged() override { return Changed(); }
  HRESULT ContentsCleared() override { return Changed(); }
  HRESULT ItemAdded(VARIANT) override { return Changed(); }
  HRESULT ItemDeleted(VARIANT) override { return Changed(); }
  HRESULT ItemReordered(VARIANT, int32_t) override { return Changed(); }
  HRESULT SelectionChanged() override { return S_OK; }
  HRESULT Reserved1() override { return S_OK; }
  HRESULT Reserved2() override { return S_OK; }
  HRESULT ItemDrawn(int16_t, IHostDisplay*, HostDrawPhase) override { return S_OK; }
  HRESULT FocusMapChanged() override { return S_OK; }
  HRESULT SpatialReferenceChanged() override { return S_OK; }
  HRESULT VisibilityChanged(VARIANT_BOOL) override { return Changed(); }

 private:
  // posted_ isn't reset here: Fill replaces the whole Follower, and the new one starts with false.
  // Ten layers added in one go thus cost one Fill. If posting fails, posted_ stays false and the
  // next event tries again.
  HRESULT Changed() {
    if (view_ && !posted_) posted_ = ui::PostMessage(view_->hwnd(), kFillAgain);
    return S_OK;
  }
  friend class ContentsView;
  com::WeakBack<ContentsView> view_;
  bool posted_ = false;
};

ContentsView::ContentsView(Host host)
    : host_(std::move(host)),
      follower_(com::Make<Follower>(this)),
      drag_([](ui::TreeItem) { return true; }, [this](ui::TreeItem target) { Drop(target); }) {}

// The follower is cut off first, so that an event during the teardown finds no view to post to.
// The window goes before the image lists because its tree still uses them, and it goes here rather
// than in the base class so that OnMessage of this class still hears WM_NCDESTROY.
ContentsView::~ContentsView() {
  follower_->Leave();
  Destroy();
  ui::DestroyImageList(images_);
  ui::DestroyImageList(boxes_);
}

bool ContentsView::Create(const ui::CreateParams& params) {
  if (!Window::Create(params)) return false;
  const ui::HWND tree =
      ui::CreateWindow({.base = u"SysTreeView32",
                        .style = ui::WS_CHILD | ui::WS_VISIBLE | ui::WS_TABSTOP | ui::TVS_HASBUTTONS |
                                 ui::TVS_LINESATROOT | ui::TVS_SHOWSELALWAYS,
                        .rect = ui::GetClientRect(hwnd()),
                        .parent = hwnd()});
  tree_ = ui::FindHandler<ui::TreeView>(tree);
  if (!tree_) return false;
  boxes_ = ui::CreateImageList(kPicture);
  // Draws the empty box first and the ticked one second; rows choose between them with stateImage
  // 1 and 2.
  for (int state : {0, static_cast<int>(ui::DFCS_CHECKED)}) {
    const ui::OffScreen box(kPicture);
    ui::Rect rect = ui::Rect::At({}, kPicture);
    ui::FillSolid(box, rect, ui::GetSysColor(ui::COLOR_WINDOW));
    rect = rect.Deflate(1);
    ui::DrawFrameControl(box, rect, ui::DFC_BUTTON, ui::DFCS_BUTTONCHECK | state);
    ui::AddImages(boxes_, box.Picture());
  }
  // SetMap may have been called before there was a tree; its map is shown now.
  Fill();
  return true;
}

void ContentsView::SetMap(IHostMap* map) {
  map_ = map;
  Fill();
}

// ---- rows

int ContentsView::AddPicture(const std::function<void(ui::HDC, const ui::Rect&)>& draw) {
  // Draws one 16 by 16 picture off screen and returns its index in images_. What draw leaves
  // untouched keeps the mask colour. The index holds only until Fill makes a new images_.
  const ui::OffScreen picture(kPicture);
  const ui::Rect rect = ui::Rect::At({}, kPicture);
  ui::FillSolid(picture, rect, ui::kImageMask);
  draw(picture, rect);
  return ui::AddImages(images_, picture.Picture());
}

// Gathers what a layer's row shows, but leaves data to the caller: AddLayer gives a new index,
// Refresh keeps the old one. The results of the getters aren't checked, so a layer that fails to
// answer appears with the values set here: hidden and without data.
ui::TreeView::Fields ContentsView::Describe(IHostLayer* layer) {
  com::String name;
  VARIANT_BOOL visible = VARIANT_FALSE, valid = VARIANT_FALSE;
  uint32_t picture = 0;
  layer->get_Name(name.Out());
  layer->get_Visible(&visible);
  layer->get_Valid(&valid);
  if (const auto images = com::Query<IHostLayerImages>(layer)) images->get_SmallImage(&picture);
  ui::TreeView::Fields fields{.text = name.str(), .stateImage = visible ? 2 : 1};
  if (picture) {
    fields.image = AddPicture([&](ui::HDC dc, const ui::Rect&) { ui::DrawPicture(dc, {}, picture); });
  }
  if (!valid) (fields.text += u" ") += os::Text(kTextNoData);
  return fields;
}

// Adds a row for each legend class. Legend rows keep data 0, which is how the other methods tell
// them from layers.
void ContentsView::AddLegend(IHostLayer* layer, ui::TreeItem parent) {
  const auto legend = com::Query<IHostLegendInfo>(layer);
  int32_t groups = 0;
  if (!legend || FAILED(legend->get_LegendGroupCount(&groups))) return;
  for (int32_t i = 0; i < groups; ++i) {
    Ref<IHostLegendGroup> group;
    com::String heading;
    int32_t classes = 0;
    if (FAILED(legend->get_LegendGroup(i, group.Out())) || !group) continue;
    group->get_Heading(heading.Out());
    group->get_ClassCount(&classes);
    // A group without a heading gets no row of its own; its classes stand directly under the
    // layer.
    const ui::TreeItem under = heading.empty() ? parent : tree_->Insert({.text = heading.str()}, parent);
    for (int32_t k = 0; k < classes; ++k) {
      Ref<IHostLegendClass> each;
      Ref<IHostSymbol> symbol;
      com::String label;
      if (FAILED(group->get_Class(k, each.Out())) || !each) continue;
      each->get_Symbol(symbol.Out());
      each->get_Label(label.Out());
      const int picture = AddPicture([&](ui::HDC dc, const ui::Rect& rect) { DrawSwatch(dc, rect, symbol); });
      tree_->Insert({.text = label.str(), .image = picture}, under);
    }
    if (under != parent) tree_->Expand(under);
  }
}

void ContentsView::AddLayer(IHostLayer* layer, ui::TreeItem parent) {
  ui::TreeView::Fields fields = Describe(layer);
  // Slot 0 of layers_ is taken by a null, so the first layer gets index 1. The index is fixed
  // before AddChildren runs, since that appends the child layers to the same vector.
  layers_.emplace_back(layer);
  fields.data = static_cast<ui::LPARAM>(layers_.size() - 1);
  const ui::TreeItem item = tree_->Insert(fields, parent);
  uint32_t cookie = 0;
  com::AdviseWeakly(layer, follower_->Unknown(), IHostLayerEvents::iid, &cookie);
  AddChildren(layer, item);
}

// Fills the space below a layer's row: child layers first, then the legend. Fill reaches it
// through AddLayer, Refresh calls it directly for a row that stays.
void ContentsView::AddChildren(IHostLayer* layer, ui::TreeItem item) {
  for (const Ref<IHostLayer>& child : ChildrenOf(layer)) AddLayer(child, item);
  AddLegend(layer, item);
  const auto isIt = [&](const Ref<IHostLayer>& closed) { return com::SameObject(closed, layer); };
  // A layer is open unless closed_ names it, so one that is new to the list starts open. A layer
  // with IHostExpandableLayer has the last word, as its answer overwrites this one.
  VARIANT_BOOL expanded = std::any_of(closed_.begin(), closed_.end(), isIt) ? VARIANT_FALSE : VARIANT_TRUE;
  if (const auto expandable = com::Query<IHostExpandableLayer>(layer)) expandable->get_Expanded(&expanded);
  if (expanded) tree_->Expand(item);
}

// Most layers don't know it themselves.
void ContentsView::CollectClosed(ui::TreeItem parent) {
  // Walks the whole tree below parent and notes the closed rows in closed_. Rows without children
  // are left out, as they can't be open. It reads layers_ by the rows' data, so it must run before
  // either is cleared.
  for (const ui::TreeItem item : tree_->Children(parent)) {
    const auto index = static_cast<std::size_t>(tree_->Data(item));
    if (index && !tree_->Children(item).empty() && !tree_->IsExpanded(item))
      closed_.push_back(layers_[index]);
    CollectClosed(item);
  }
}

void ContentsView::Fill() {
  if (!tree_) return;
  // Held by a Ref, because layers_ is emptied below and Selected returns a bare pointer into it.
  const Ref<IHostLayer> selected = Selected();
  // Used to scroll back at the end: if row 12 was on top before and row 4 is now, the tree moves
  // by 8 rows.
  const int top = tree_->TopRow();
  if (ui::GetCapture() == hwnd()) ui::ReleaseCapture();  // the dragged row goes
  dragged_ = nullptr;
  // While this is set, OnNotify keeps the selection changes from the host and doesn't write the
  // expansions made here back to the layers.
  filling_ = true;
  CollectClosed(0);
  // A new listener: the layers' connections with the old one end with it.
  follower_->Leave();
  follower_ = com::Make<Follower>(this);
  tree_->DeleteAll();
  ui::DestroyImageList(images_);
  images_ = ui::CreateImageList(kPicture);
  // The null in slot 0 stands for legend rows, whose data is 0.
  layers_.assign(1, nullptr);
  int32_t count = 0;
  uint32_t cookie = 0;
  if (map_) {
    // Listening starts before the layers are read, so a change from here on posts another Fill.
    com::AdviseWeakly(map_, follower_->Unknown(), IHostActiveViewEvents::iid, &cookie);
    map_->get_LayerCount(&count);
  }
  for (int32_t i = 0; i < count; ++i) {
    Ref<IHostLayer> layer;
    if (SUCCEEDED(map_->get_Layer(i, layer.Out())) && layer) AddLayer(layer, 0);
  }
  closed_.clear();
  tree_->SetImages(images_, boxes_);
  filling_ = false;
  // Comes after filling_ is reset, so the host hears of the selection in the new tree. If the
  // layer is gone, Find gives 0 and nothing is selected.
  Select(selected);
  // The next click is meant for what stands there now.
  if (selected && Selected()) tree_->ScrollRows(top - tree_->TopRow());
  // Reached with no selection when the old layer is gone or there was none.
  if (!Selected()) tree_->Select(tree_->FirstChild(0));  // many commands work on the selected layer
  // With an empty tree there is no row to select, so the host is told directly that its layer is
  // gone.
  if (selected && !Selected() && host_.selected) host_.selected(nullptr);
}

// Renews one layer's row in place, with the same index, and builds everything below it again. The
// new child layers get fresh indexes at the end of layers_; the old entries stay until the next
// Fill.
void ContentsView::Refresh(IHostLayer* layer) {
  if (!layer) return Fill();
  const ui::TreeItem item = tree_ ? Find(layer) : 0;
  if (!item) return;
  ui::TreeView::Fields fields = Describe(layer);
  fields.data = tree_->Data(item);
  tree_->Set(item, fields);
  // Taken before the children are deleted, so AddChildren can close the same rows again.
  CollectClosed(0);
  // Goes through a copy of the child list, since deleting changes the original.
  for (const ui::TreeItem child : std::vector(tree_->Children(item))) tree_->Delete(child);
  AddChildren(layer, item);
  closed_.clear();
}

// Climbs from a legend row to the layer it belongs to, so selecting a legend class counts as
// selecting its layer. The pointer is owned by layers_ and lasts until the next Fill unless the
// caller takes a reference.
IHostLayer* ContentsView::LayerOf(ui::TreeItem item) const {
  for (; item; item = tree_->Parent(item)) {
    const auto index = static_cast<std::size_t>(tree_->Data(item));
    if (index > 0 && index < layers_.size()) return layers_[index];
  }
  return nullptr;
}

IHostLayer* ContentsView::Selected() const { return tree_ ? LayerOf(tree_->Selected()) : nullptr; }

// Searches depth first and compares COM identity, as the same layer may be known by pointers to
// different interfaces. Returns 0 if the layer has no row.
ui::TreeItem ContentsView::Find(IHostLayer* layer, ui::TreeItem parent) const {
  for (const ui::TreeItem item : tree_->Children(parent)) {
    if (tree_->Data(item) && com::SameObject(layers_[tree_->Data(item)], layer)) return item;
    if (const ui::TreeItem inside = Find(layer, item)) return inside;
  }
  return 0;
}

void ContentsView::Select(IHostLayer* layer) {
  if (tree_ && layer && !com::SameObject(layer, Selected())) tree_->Select(Find(layer));
}

// ---- what the user does

void ContentsView::Toggle(ui::TreeItem item) {
  // Looks at the row's own data instead of using LayerOf, so that Space on a legend row doesn't
  // switch its layer.
  const auto index = static_cast<std::size_t>(tree_->Data(item));
  if (index == 0 || index >= layers_.size()) return;
  const Ref<IHostLayer> layer = layers_[index];
  VARIANT_BOOL visible = VARIANT_FALSE;
  layer->get_Visible(&visible);
  layer->put_Visible(visible ? VARIANT_FALSE : VARIANT_TRUE);
  // Asked again because the layer may not have taken the new value; the box shows what it really
  // has.
  layer->get_Visible(&visible);
  tree_->SetStateImage(item, visible ? 2 : 1);
  if (const auto view = map_.As<IHostMapView>()) view->Refresh();
}

// The layer takes the place of the one it was dropped on.
void ContentsView::Drop(ui::TreeItem target) {
  // Taken out of dragged_ at once, so one drag moves a layer once at most. After a Fill in
  // mid-drag it is null and nothing moves.
  const Ref<IHostLayer> layer = std::exchange(dragged_, nullptr);
  while (tree_->Parent(target)) target = tree_->Parent(target);
  // The position among the top rows serves as the new layer index: with rows A, B, C, dropping C
  // on A moves it to 0.
  const auto& top = tree_->Children(0);
  const auto place = std::find(top.begin(), top.end(), target);
  if (layer && map_ && LayerOf(target) != layer) {
    map_->MoveLayer(layer, static_cast<int32_t>(place - top.begin()));
  }
}

ui::LRESULT ContentsView::OnNotify(const ui::NotifyHeader& header) {
  const auto& notice = reinterpret_cast<const ui::TreeViewNotice&>(header);
  switch (header.code) {
    case ui::TVN_SELCHANGED:
      if (!filling_ && host_.selected) host_.selected(Selected());
      return 0;
    case ui::NM_CLICK: {
      const ui::TreeView::Hit hit = tree_->HitTest(notice.point);
      if (hit.part == ui::TreeView::Part::kStateIcon) Toggle(hit.item);
      return 0;
    }
    case ui::TVN_KEYDOWN:
      if (notice.key == ui::VK_SPACE && tree_->Selected()) Toggle(tree_->Selected());
      return 0;
    case ui::NM_DBLCLK:
      if (IHostLayer* layer = LayerOf(notice.item); layer && host_.opened) host_.opened(layer);
      // A nonzero answer keeps the tree from its own response to a double click, which would open
      // or close the row.
      return 1;
    case ui::NM_RCLICK:
      // A right click doesn't select by itself, and the menu is meant for the row under the mouse.
      tree_->Select(notice.item);
      if (host_.contextMenu) host_.contextMenu(Selected(), ui::ClientToScreen(tree_->hwnd(), notice.point));
      return 0;
    case ui::TVN_BEGINDRAG:
      // Child layers and legend rows can't be dragged, since Drop only reorders the map's top
      // level.
      if (tree_->Parent(notice.item)) return 0;
      dragged_ = LayerOf(notice.item);
      drag_.Begin(hwnd(), tree_, ui::PictureOf(tree_, notice.item));
      return 0;
    case ui::TVN_ITEMEXPANDED: {
      const auto index = static_cast<std::size_t>(tree_->Data(notice.item));
      const auto layer = filling_ || index == 0 || index >= layers_.size()
                             ? nullptr
                             : layers_[index].As<IHostExpandableLayer>();
      if (layer) layer->put_Expanded(notice.expand ? VARIANT_TRUE : VARIANT_FALSE);
      return 0;
    }
    default:
      return 0;
  }
}

ui::LRESULT ContentsView::OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) {
  // The drag sees each message first and can use it up, so a running drag takes precedence over
  // the cases below.
  if (drag_.OnMessage(message)) return 0;
  switch (message) {
    case ui::WM_SIZE:
      if (tree_) ui::MoveWindow(tree_->hwnd(), ui::GetClientRect(hwnd()));
      return 0;
    case ui::WM_SETFOCUS:
      if (tree_) ui::SetFocus(tree_->hwnd());
      return 0;
    case kFillAgain:
      Fill();
      return 0;
    case ui::WM_NOTIFY: {
      const auto& header = *reinterpret_cast<const ui::NotifyHeader*>(lParam);
      if (!tree_ || header.hwndFrom != tree_->hwnd()) break;
      return OnNotify(header);
    }
    case ui::WM_NCDESTROY:
      // The tree is destroyed with its parent; the null makes later calls such as Fill and
      // Selected harmless.
      tree_ = nullptr;
      break;
  }
  return Next(message, wParam, lParam);
}

}  // namespace map

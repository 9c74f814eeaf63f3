/*
 * Lists what the visible layers have at a place, grouped by layer, and shows the chosen object's
 * own window beside the list. Identify keeps the view, the display and the search area, so that
 * ReadObjects can ask again when DataChanged has posted a message. ReadObjects fills found_ and
 * the tree together; a row's data is its position in found_ counted from 1. Selecting a row leads
 * through WM_NOTIFY to Show, which borrows the object's window and gives it back before another
 * takes its place.
 */
#include "map/windows/identify_window.h"

#include <algorithm>
#include <utility>

#include "com/text.h"
#include "idl/host_array.h"
#include "map/display/transformation.h"
#include "map/layers/layer_list.h"
#include "map/map/layer_drawing.h"
#include "map/resource_ids.h"
#include "os/resources.h"

namespace map {

using com::Ref;

namespace {

constexpr int kTolerance = 3;  // pixels
constexpr ui::UINT kReadAgain = ui::WM_APP + 1;

}  // namespace

bool IdentifyWindow::Create(const ui::CreateParams& params) {
  ui::CreateParams own = params;
  own.background = ui::GetSysColorBrush(ui::COLOR_BTNFACE);
  if (!Window::Create(own)) return false;
  tree_ = ui::FindHandler<ui::TreeView>(
      ui::CreateWindow({.base = u"SysTreeView32",
                        .style = ui::WS_CHILD | ui::WS_VISIBLE | ui::WS_TABSTOP | ui::TVS_HASBUTTONS |
                                 ui::TVS_LINESATROOT | ui::TVS_SHOWSELALWAYS,
                        .parent = hwnd()}));
  LayOut();
  return tree_ != nullptr;
}

void IdentifyWindow::LayOut() {
  if (!tree_) return;
  const ui::Rect client = ui::GetClientRect(hwnd());
  // The tree gets the left third and two pixels stay free: 600 pixels give the tree 0 to 200 and
  // the object 202 to 600.
  const int32_t middle = client.Width() / 3;
  ui::MoveWindow(tree_->hwnd(), {0, 0, middle, client.bottom});
  if (shown_) ui::MoveWindow(shown_, {middle + 2, 0, client.right, client.bottom});
}

// A group gets no row: its children's rows stand at the top level like those of other layers.
// Layers that are hidden at this scale or find nothing get none either.
void IdentifyWindow::AddObjects(IHostLayer* layer, IHostGeometry* area, double scale) {
  if (!IsShownAt(layer, scale)) return;
  const auto identify = com::Query<IHostLayerIdentify2>(layer);
  if (!identify) {  // a group
    for (const Ref<IHostLayer>& child : ChildrenOf(layer)) AddObjects(child, area, scale);
    return;
  }
  Ref<IHostArray> objects;
  int32_t count = 0;
  identify->put_IdentifyScale(scale);
  if (FAILED(identify->Identify(area, nullptr, objects.Out())) || !objects) return;
  objects->get_Count(&count);
  if (count == 0) return;
  com::String name;
  layer->get_Name(name.Out());
  const ui::TreeItem parent = tree_->Insert({.text = name.str(), .bold = true});
  for (int32_t i = 0; i < count; ++i) {
    Ref<IUnknown> element;
    com::String caption;
    objects->get_Element(i, element.Out());
    const auto object = element.As<IHostIdentifyView>();
    if (!object) continue;
    object->get_Name(caption.Out());
    // The number is the size after adding, so the first object has 1, and 0 is left for rows
    // without an object. Skipped elements use up no number.
    found_.push_back(object);
    tree_->Insert({.text = caption.str(), .data = static_cast<ui::LPARAM>(found_.size())}, parent);
  }
  tree_->Expand(parent);
}

HRESULT IdentifyWindow::ReadObjects() {
  Ref<IHostMap> map;
  Ref<IHostDisplayTransformation> transformation;
  double scale = 0;
  int32_t layers = 0;
  // These calls come before anything is cleared, so if one fails the old list stays as it was.
  RETURN_IF_FAILED(view_->get_FocusMap(map.Out()));
  RETURN_IF_FAILED(display_->get_DisplayTransformation(transformation.Out()));
  RETURN_IF_FAILED(transformation->get_MapScale(&scale));
  filling_ = true;
  // The shown window is let go before found_ is cleared, because an object may destroy its window
  // when the last reference goes.
  Show(0);
  tree_->DeleteAll();
  found_.clear();
  map->get_LayerCount(&layers);
  for (int32_t i = 0; i < layers; ++i) {
    Ref<IHostLayer> layer;
    if (SUCCEEDED(map->get_Layer(i, layer.Out())) && layer) AddObjects(layer, area_, scale);
  }
  filling_ = false;
  // This row has data 0, so choosing it shows nothing.
  if (found_.empty()) tree_->Insert({.text = os::Text(kTextNothingFound)});
  return found_.empty() ? S_FALSE : S_OK;
}

HRESULT IdentifyWindow::Identify(IHostMapView* view, IHostPoint* place) {
  if (!view || !place) return E_POINTER;
  if (!tree_) return E_UNEXPECTED;
  return com::Guard([&]() -> HRESULT {
    Ref<IHostDisplayTransformation> transformation;
    view_ = view;
    RETURN_IF_FAILED(view->get_ScreenDisplay(display_.Out()));
    RETURN_IF_FAILED(display_->get_DisplayTransformation(transformation.Out()));
    RETURN_IF_FAILED(place->get_Envelope(area_.Out()));
    const ViewTransform* pixels = ViewOf(transformation);
    // Turns pixels into map units: at 2 units a pixel the area grows by 6 on each side. Without a
    // view transform only the place itself is searched.
    const double tolerance = pixels ? kTolerance * pixels->Step() : 0;
    RETURN_IF_FAILED(area_->Expand(tolerance, tolerance, VARIANT_FALSE));
    const HRESULT result = ReadObjects();
    // The first child of the first layer row; the notification that follows makes Show display and
    // flash it. S_FALSE means there are no objects to choose.
    if (result == S_OK) tree_->Select(tree_->FirstChild(tree_->FirstChild(0)));
    return result;
  });
}

// Once for all steps of a run.
void IdentifyWindow::DataChanged() {
  if (view_ && !std::exchange(isOld_, true)) ui::PostMessage(hwnd(), kReadAgain);
}

// Numbers are remembered, not objects, since ReadObjects replaces them all.
void IdentifyWindow::ReadAgain() {
  const ui::LPARAM before = tree_->Data(tree_->Selected());
  const bool hadKeys = ui::IsChild(hwnd(), ui::GetFocus());
  com::Guard([&] { return ReadObjects(); });
  // Kept within the new list: row 5 of formerly five becomes 3 if three are left, and 0 becomes 1.
  // With nothing found no row matches.
  const auto chosen = std::clamp<ui::LPARAM>(before, 1, std::max<ui::LPARAM>(std::ssize(found_), 1));
  for (const ui::TreeItem layer : tree_->Children(0)) {
    for (const ui::TreeItem item : tree_->Children(layer)) {
      if (tree_->Data(item) == chosen) tree_->Select(item);
    }
  }
  // Reset only after the selection, so Show doesn't flash an object just because the data changed.
  isOld_ = false;
  // Show hides the old object's window, which may have had the focus.
  if (hadKeys) ui::SetFocus(tree_->hwnd());
}

// The object's own window stands here while it is chosen, and stays the object's.
void IdentifyWindow::Show(ui::TreeItem item) {
  if (shown_) {
    ui::ShowWindow(shown_, ui::SW_HIDE);
    ui::SetParent(std::exchange(shown_, 0), 0);
  }
  const auto index = static_cast<std::size_t>(item ? tree_->Data(item) : 0);
  if (index == 0 || index > found_.size()) return;
  const Ref<IHostIdentifyView> object = found_[index - 1];
  int32_t window = 0;
  if (FAILED(object->get_hWnd(&window)) || !window) return;
  shown_ = static_cast<ui::HWND>(window);
  // Windows wants the child style set before a window gets a parent.
  ui::ModifyStyle(shown_, ui::WS_POPUP | ui::WS_CAPTION, ui::WS_CHILD);
  ui::SetParent(shown_, hwnd());
  LayOut();
  ui::ShowWindow(shown_, ui::SW_SHOW);
  if (!isOld_) object->Flash(display_);  // else nobody has asked where it lies
}

ui::LRESULT IdentifyWindow::OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) {
  switch (message) {
    case ui::WM_SIZE:
      LayOut();
      return 0;
    case ui::WM_NOTIFY: {
      const auto& notice = *reinterpret_cast<const ui::TreeViewNotice*>(lParam);
      if (!tree_ || notice.header.hwndFrom != tree_->hwnd()) break;
      if (notice.header.code == ui::TVN_SELCHANGED && !filling_) Show(notice.item);
      return 0;
    }
    case kReadAgain:
      ReadAgain();
      return 0;
    // Child windows are destroyed after this message, so a borrowed window has to be detached now;
    // at WM_NCDESTROY it would be too late.
    case ui::WM_DESTROY:
      if (shown_) ui::SetParent(std::exchange(shown_, 0), 0);  // it isn't ours
      break;
    case ui::WM_NCDESTROY:
      tree_ = nullptr;
      break;
  }
  return Next(message, wParam, lParam);
}

}  // namespace map

#include "host/map_window/tools.h"

#include <algorithm>

#include "com/answer.h"
#include "com/module.h"
#include "host/editor/nearest_part.h"
#include "host/map_window/map_editor.h"
#include "host/resource_ids.h"
#include "idl/host_clone.h"
#include "idl/host_rows.h"
#include "idl/host_symbols.h"
#include "ui/drawing/canvas.h"
#include "ui/drawing/resource_picture.h"

namespace host {

template <class Self>
HRESULT MapTool<Self>::FinalConstruct(MapEditor* editor) {
  editor_ = editor;
  bitmap_ = ui::LoadBitmap(Self::kPicture);
  return S_OK;
}

template <class Self>
void MapTool<Self>::FinalRelease() {
  ui::DeleteObject(bitmap_);
}

template <class Self>
HRESULT MapTool<Self>::get_Cursor(uint32_t* Cursor) {
  return com::Answer(ui::LoadSystemCursor(Self::kCursor), Cursor);
}

// ---- the box

static ui::Rect Spanned(ui::Point a, ui::Point b) {
  return {std::min(a.x, b.x), std::min(a.y, b.y), std::max(a.x, b.x), std::max(a.y, b.y)};
}

void DragBox::Begin(ui::HWND window, ui::Point at) {
  window_ = window;
  from_ = to_ = at;
  Flip();
}

void DragBox::MoveTo(ui::Point at) {
  if (!window_) return;
  const ui::Rect map = ui::GetClientRect(window_);
  Flip();
  to_ = {std::clamp(at.x, 0, std::max(0, map.right - 1)), std::clamp(at.y, 0, std::max(0, map.bottom - 1))};
  Flip();
}

std::optional<ui::Rect> DragBox::End() {
  if (!window_) return std::nullopt;
  Flip();
  window_ = 0;
  return Spanned(from_, to_);
}

void DragBox::Flip() const {
  const ui::ClientDC dc(window_);
  Show(dc);
}

void DragBox::Show(ui::HDC dc) const {
  if (!window_ || from_ == to_) return;
  ui::Canvas canvas(dc);
  canvas.Mode(ui::R2_NOT).NoBrush().Pen(0);
  const ui::Rect box = Spanned(from_, to_);
  ui::Rectangle(canvas, {box.left, box.top, box.right + 1, box.bottom + 1});
}

namespace {

constexpr int kClickReach = 3;  // pixels

bool IsClick(const ui::Rect& box) { return box.Width() <= kClickReach && box.Height() <= kClickReach; }

com::Ref<IHostDisplayTransformation> TransformationOf(MapEditor& editor) {
  com::Ref<IHostScreenDisplay> display;
  com::Ref<IHostDisplayTransformation> transformation;
  editor.application().get_Display(display.Out());
  if (display) display->get_DisplayTransformation(transformation.Out());
  return transformation;
}

com::Ref<IHostEnvelope> ToMap(MapEditor& editor, const ui::Rect& box) {
  com::Ref<IHostEnvelope> envelope;
  const auto transformation = TransformationOf(editor);
  HostDeviceRect rect{box.left, box.top, box.right, box.bottom};
  if (!transformation || FAILED(com::CreateObject(CLSID_HostEnvelope, &envelope)) ||
      FAILED(transformation->TransformRect(envelope, &rect, hostRectToMap)))
    return nullptr;
  return envelope;
}

// Nobody has asked for a place, and there is no data to go to.
bool ShowsNothingYet(MapEditor& editor) {
  com::Ref<IHostEnvelope> extent;
  VARIANT_BOOL empty = VARIANT_FALSE;
  return SUCCEEDED(editor.view()->get_Extent(extent.Out())) && SUCCEEDED(extent->get_IsEmpty(&empty)) &&
         empty;
}

// ---- navigating

class ZoomTool final : public MapTool<ZoomTool> {
 public:
  static constexpr char16_t kCaption[] = u"&Zoom";
  static constexpr char16_t kMessage[] = u"Zoom in: click, or drag a box; with Shift zoom out";
  static constexpr int kPicture = kPictureZoomIn, kCursor = ui::IDC_CROSS;

  HRESULT OnMouseDown(int32_t Button, int32_t Shift, int32_t X, int32_t Y) override {
    if (Button == 1) box_.Begin(editor_->mapWindow(), {X, Y});
    return S_OK;
  }
  HRESULT OnMouseMove(int32_t, int32_t, int32_t X, int32_t Y) override {
    box_.MoveTo({X, Y});
    return S_OK;
  }
  HRESULT OnMouseUp(int32_t Button, int32_t Shift, int32_t X, int32_t Y) override {
    const std::optional<ui::Rect> box = Button == 1 ? box_.End() : std::nullopt;
    const com::Ref<IHostMapView> view = editor_->view();
    if (!box || !view) return S_OK;
    constexpr double kFactor = 2;
    // On an empty map a box asks for no place: the first data come into view wherever they lie.
    if (IsClick(*box) || Shift || ShowsNothingYet(*editor_))
      return view->Zoom(Shift ? 1 / kFactor : kFactor, X, Y);
    RETURN_IF_FAILED(TransformationOf(*editor_)->put_VisibleBounds(ToMap(*editor_, *box)));
    return view->Refresh();
  }
  HRESULT Refresh(uint32_t hDC) override {
    box_.Show(hDC);
    return S_OK;
  }
  HRESULT Deactivate(VARIANT_BOOL*) override {
    box_.End();
    return S_OK;
  }

 private:
  DragBox box_;
};

class PanTool final : public MapTool<PanTool> {
 public:
  static constexpr char16_t kCaption[] = u"&Pan";
  static constexpr char16_t kMessage[] = u"Move the map with the mouse";
  static constexpr int kPicture = kPicturePan, kCursor = ui::IDC_SIZEALL;

  HRESULT OnMouseDown(int32_t Button, int32_t, int32_t X, int32_t Y) override {
    if (Button == 1) from_ = ui::Point{X, Y};
    return S_OK;
  }
  HRESULT OnMouseMove(int32_t, int32_t, int32_t X, int32_t Y) override {
    const com::Ref<IHostMapView> view = editor_->view();
    if (!from_ || !view) return S_OK;
    const ui::Point by = ui::Point{X, Y} - *from_;
    from_ = ui::Point{X, Y};
    return view->Pan(by.x, by.y);
  }
  HRESULT OnMouseUp(int32_t, int32_t, int32_t, int32_t) override {
    from_.reset();
    return S_OK;
  }

 private:
  std::optional<ui::Point> from_;
};

class IdentifyTool final : public MapTool<IdentifyTool> {
 public:
  static constexpr char16_t kCaption[] = u"&Identify";
  static constexpr char16_t kMessage[] = u"Show what lies at a place";
  static constexpr int kPicture = kPictureIdentify, kCursor = ui::IDC_HAND;

  HRESULT OnMouseUp(int32_t Button, int32_t, int32_t, int32_t) override {
    return Button == 1 ? editor_->Identify() : S_OK;
  }
};

// ---- selecting

class SelectTool final : public MapTool<SelectTool> {
 public:
  static constexpr char16_t kCaption[] = u"&Select Features";
  static constexpr char16_t kMessage[] =
      u"Select features: click, or drag a box; with Shift add to the selection";
  static constexpr int kPicture = kPictureSelect, kCursor = ui::IDC_ARROW;

  HRESULT OnMouseDown(int32_t Button, int32_t, int32_t X, int32_t Y) override {
    if (Button == 1) box_.Begin(editor_->mapWindow(), {X, Y});
    return S_OK;
  }
  HRESULT OnMouseMove(int32_t, int32_t, int32_t X, int32_t Y) override {
    box_.MoveTo({X, Y});
    return S_OK;
  }
  HRESULT OnMouseUp(int32_t Button, int32_t Shift, int32_t, int32_t) override {
    const std::optional<ui::Rect> box = Button == 1 ? box_.End() : std::nullopt;
    if (!box) return S_OK;
    const bool isClick = IsClick(*box);
    const com::Ref<IHostEnvelope> area =
        ToMap(*editor_, isClick ? box->Inflate(kClickReach, kClickReach) : *box);
    return area ? editor_->SelectFeatures(area, Shift ? hostSelectAdd : hostSelectNew, isClick)
                : E_UNEXPECTED;
  }
  HRESULT Refresh(uint32_t hDC) override {
    box_.Show(hDC);
    return S_OK;
  }
  HRESULT Deactivate(VARIANT_BOOL*) override {
    box_.End();
    return S_OK;
  }

 private:
  DragBox box_;
};

// ---- drawing

com::Ref<IHostPoint> SnappedLocation(MapEditor& editor, VARIANT_BOOL* snapped = nullptr) {
  com::Ref<IHostPoint> location;
  com::Ref<IHostClone> copy;
  editor.application().document().get_CurrentLocation(location.Out());
  if (FAILED(location.As<IHostClone>()->Clone(copy.Out()))) return location;
  const auto point = copy.As<IHostPoint>();
  editor.application().editor().snapping().SnapPoint(point, snapped);
  return point;
}

// Follows the pointer: a line from the last corner to where a click would put the next one, and the editor's
// mark where that snaps.
class NextCorner {
 public:
  HRESULT MoveToPointer(MapEditor& editor, IHostPoint* last) {
    place_ = SnappedLocation(editor, &snaps_);
    return Show(editor, last);
  }
  // Again after the map was shown anew: another corner may be the last one now.
  HRESULT Show(MapEditor& editor, IHostPoint* last) {
    com::Ref<IHostSymbol> mark;
    Erase();
    if (place_ && last) {
      RETURN_IF_FAILED(Add(editor, CLSID_HostLineFeedback, nullptr, last));
      RETURN_IF_FAILED(figures_.back()->MoveTo(place_));
    }
    if (!place_ || !snaps_) return S_OK;
    RETURN_IF_FAILED(editor.application().editor().get_SnapSymbol(mark.Out()));
    return Add(editor, CLSID_HostShapeFeedback, mark, place_);
  }
  void Hide() {
    Erase();
    place_.Reset();
  }

 private:
  HRESULT Add(MapEditor& editor, const CLSID& kind, IHostSymbol* symbol, IHostPoint* start) {
    com::Ref<IHostScreenDisplay> display;
    com::Ref<IHostFeedback> figure;
    RETURN_IF_FAILED(editor.application().get_Display(display.Out()));
    RETURN_IF_FAILED(com::CreateObject(kind, &figure));
    RETURN_IF_FAILED(figure->putref_Display(display));
    RETURN_IF_FAILED(figure->putref_Symbol(symbol));
    figures_.push_back(figure);
    return figure->Start(start);
  }
  void Erase() {
    for (const com::Ref<IHostFeedback>& figure : figures_) figure->Stop(nullptr);
    figures_.clear();
  }

  com::Ref<IHostPoint> place_;  // null: the pointer isn't on the map
  VARIANT_BOOL snaps_ = VARIANT_FALSE;
  std::vector<com::Ref<IHostFeedback>> figures_;
};

class SketchTool final : public MapTool<SketchTool> {
 public:
  static constexpr char16_t kCaption[] = u"&Draw Features";
  static constexpr char16_t kMessage[] = u"Draw features in the target layer";
  static constexpr int kPicture = kPictureDraw, kCursor = ui::IDC_CROSS;

  bool IsUsable() const { return editor_->TargetLayer().featureClass; }

  // Which layer that is stands only in a submenu otherwise.
  HRESULT get_Message(BSTR* Message) override {
    const auto layer = editor_->TargetLayer().layer.As<IHostLayer>();
    com::String name;
    if (!layer || FAILED(layer->get_Name(name.Out()))) return MapTool::get_Message(Message);
    if (IsTargetHidden())
      return com::CopyText(u"The target layer '" + name.str() +
                               u"' is hidden: show it to go on drawing, or choose another one",
                           Message);
    return com::CopyText(u"Draw in '" + name.str() +
                             (ShapeTypeOf(editor_->TargetLayer()) == hostGeometryPoint
                                  ? u"': each click places a point"
                                  : u"': a click adds a corner, a double click or F2 finishes"),
                         Message);
  }
  HRESULT OnMouseDown(int32_t Button, int32_t, int32_t, int32_t) override {
    if (Button != 1) return S_OK;
    editor_->ShowMessage({});  // about an earlier one
    Sketch().FinishPoints();   // of survey tools: an undo takes back only the new one
    if (IsTargetHidden()) {
      com::String why;
      RETURN_IF_FAILED(get_Message(why.Out()));
      editor_->ShowMessage(why.view());
      return S_OK;
    }
    KeepInSight();
    RETURN_IF_FAILED(Sketch().Draw(SnappedLocation(*editor_)));
    return ShapeTypeOf(editor_->TargetLayer()) == hostGeometryPoint ? editor_->Told(editor_->FinishSketch())
                                                                    : S_OK;
  }
  HRESULT OnMouseMove(int32_t, int32_t, int32_t, int32_t) override {
    return next_.MoveToPointer(*editor_, LastCorner());
  }
  HRESULT OnMouseLeave() override {
    next_.Hide();
    return S_OK;
  }
  HRESULT OnDblClick() override { return editor_->Told(editor_->FinishSketch()); }
  HRESULT OnKeyDown(int32_t KeyCode, int32_t) override {
    if (KeyCode == ui::VK_ESCAPE) Sketch().Clear();
    return S_OK;
  }
  HRESULT Refresh(uint32_t) override { return next_.Show(*editor_, LastCorner()); }
  HRESULT Deactivate(VARIANT_BOOL*) override {
    next_.Hide();
    return S_OK;
  }

 private:
  host::Sketch& Sketch() { return editor_->application().editor().sketch(); }
  // Null: there is none yet, or points are drawn.
  com::Ref<IHostPoint> LastCorner() {
    com::Ref<IHostGeometry> shape;
    com::Ref<IHostPoint> last;
    int32_t count = 0;
    Sketch().get_Geometry(shape.Out());
    if (const auto corners = shape.As<IHostPointCollection>();
        corners && !shape.As<IHostMultipoint>() && SUCCEEDED(corners->get_PointCount(&count)) && count > 0)
      corners->get_Point(count - 1, last.Out());
    return last;
  }
  // Nobody would see what he places there. What has been begun can be finished.
  bool IsTargetHidden() { return Sketch().Empty() && !IsVisible(editor_->TargetLayer()); }
  // An empty map doesn't leap to its first feature when that was drawn on it: the next one comes beside it.
  void KeepInSight() {
    com::Ref<IHostEnvelope> shown;
    const auto transformation = TransformationOf(*editor_);
    if (ShowsNothingYet(*editor_) && SUCCEEDED(transformation->get_VisibleBounds(shown.Out())))
      transformation->put_VisibleBounds(shown);
  }

  NextCorner next_;
};

// Takes the nearest vertex of the selected features along.
class VertexTool final : public MapTool<VertexTool> {
 public:
  static constexpr char16_t kCaption[] = u"&Move Vertices";
  static constexpr char16_t kMessage[] = u"Move vertices of the selected features with the mouse";
  static constexpr int kPicture = kPictureVertex, kCursor = ui::IDC_CROSS;

  bool IsUsable() const {
    int32_t count = 0;
    editor_->application().editor().get_SelectionCount(&count);
    return count > 0;
  }

  HRESULT OnMouseDown(int32_t Button, int32_t, int32_t X, int32_t Y) override {
    if (Button != 1) return S_OK;
    com::Ref<IHostPoint> location;
    com::Ref<IHostClone> copy;
    from_ = {X, Y};
    editor_->application().document().get_CurrentLocation(location.Out());
    RETURN_IF_FAILED(location.As<IHostClone>()->Clone(copy.Out()));
    pressed_ = copy.As<IHostPoint>();
    if (!Find(pressed_).feature) pressed_.Reset();
    return S_OK;
  }
  HRESULT OnMouseMove(int32_t Button, int32_t, int32_t, int32_t) override {
    if (pressed_ && Button & 1) return next_.MoveToPointer(*editor_, pressed_);
    next_.Hide();  // a dialog has got the release
    return S_OK;
  }
  // The vertex is looked for again: others may have changed the features while the button was pressed.
  HRESULT OnMouseUp(int32_t Button, int32_t, int32_t X, int32_t Y) override {
    if (Button != 1) return S_OK;
    const com::Ref<IHostPoint> pressed = std::exchange(pressed_, nullptr);
    next_.Hide();
    // A click beside the vertex would pull it there.
    if (!pressed || IsClick(Spanned(from_, {X, Y}))) return S_OK;
    const Vertex moved = Find(pressed);
    return moved.feature ? editor_->Told(editor_->MoveVertex(moved.feature, moved.part, moved.index,
                                                             SnappedLocation(*editor_)))
                         : S_OK;
  }
  HRESULT Refresh(uint32_t) override { return next_.Show(*editor_, pressed_); }
  HRESULT Deactivate(VARIANT_BOOL*) override {
    pressed_.Reset();
    next_.Hide();
    return S_OK;
  }

 private:
  struct Vertex {
    com::Ref<IHostFeature> feature;  // null: none is near
    int32_t part = 0, index = 0;
  };
  Vertex Find(IHostPoint* pressed) {
    Vertex found;
    com::Ref<IHostEnumFeature> features;
    com::Ref<IHostEnvelope> reach = ToMap(*editor_, {0, 0, 2 * kClickReach, 1});
    double radius = 0;
    if (FAILED(editor_->application().editor().get_SelectedFeatures(features.Out())) || !reach ||
        FAILED(reach->get_Width(&radius)))
      return found;
    for (com::Ref<IHostFeature> feature; features->Next(feature.Out()) == S_OK;) {
      com::Ref<IHostGeometry> shape;
      if (FAILED(feature->get_ShapeCopy(shape.Out())) || !shape) continue;
      const auto nearest = FindNearestPart(shape, hostHitVertex, pressed);
      if (!nearest || nearest->distance > radius || (found.feature && nearest->distance == radius)) continue;
      radius = nearest->distance;
      found = {feature, nearest->part, nearest->index};
    }
    return found;
  }

  com::Ref<IHostPoint> pressed_;  // on the map; null: no vertex is there
  ui::Point from_;
  NextCorner next_;
};

}  // namespace

com::Ref<IHostCommand> NewZoomTool(MapEditor* editor) { return com::Make<ZoomTool>(editor); }
com::Ref<IHostCommand> NewPanTool(MapEditor* editor) { return com::Make<PanTool>(editor); }
com::Ref<IHostCommand> NewIdentifyTool(MapEditor* editor) { return com::Make<IdentifyTool>(editor); }
com::Ref<IHostCommand> NewSelectTool(MapEditor* editor) { return com::Make<SelectTool>(editor); }
com::Ref<IHostCommand> NewSketchTool(MapEditor* editor) { return com::Make<SketchTool>(editor); }
com::Ref<IHostCommand> NewVertexTool(MapEditor* editor) { return com::Make<VertexTool>(editor); }

}  // namespace host

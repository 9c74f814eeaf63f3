/*
 * Copies the map's picture to the window and passes mouse and keys to the current tool, while
 * wheel and middle button act on the map directly. Painting shows the picture as it is and, if
 * part of it is stale, posts a message that has the map draw; the map reports progress through
 * PictureChanged and ShowNow. Presses and releases are paired by pressed_, and the capture is held
 * until neither a pressed button nor a drag is left.
 */
#include "map/map/map_window.h"

#include <algorithm>
#include <cmath>

#include "map/map/map_object.h"

namespace map {

namespace {

// Posted by WM_PAINT, so that the slow drawing happens outside of painting.
constexpr ui::UINT kDrawStale = ui::WM_APP + 1;
constexpr double kZoomOfNotch = 1.5;
constexpr double kTipTolerance = 3;  // pixels

// A sum of bits: Shift 1, Ctrl 2, Alt 4, so Ctrl with Alt gives 6.
int32_t ShiftState() {
  return (ui::IsKeyDown(ui::VK_SHIFT) ? 1 : 0) | (ui::IsKeyDown(ui::VK_CONTROL) ? 2 : 0) |
         (ui::IsKeyDown(ui::VK_MENU) ? 4 : 0);
}

// Buttons as tools number them.
int32_t ButtonOf(ui::UINT message) {
  // The right button's down, up and double click have consecutive numbers. Everything else counts
  // as left, so ask only for messages of these two buttons.
  return message >= ui::WM_RBUTTONDOWN && message <= ui::WM_RBUTTONDBLCLK ? 2 : 1;
}
int32_t HeldButtons(ui::WPARAM keys) {
  return (keys & ui::MK_LBUTTON ? 1 : 0) | (keys & ui::MK_RBUTTON ? 2 : 0) | (keys & ui::MK_MBUTTON ? 4 : 0);
}

}  // namespace

MapWindow::MapWindow(Host host)
    : host_(std::move(host)),
      location_(
          geometry::NewGeometry(geometry::Shape(geometry::ShapeType::kPoint), nullptr).As<IHostPoint>()) {}

MapWindow::~MapWindow() {
  // The map has to let go while the handle is still valid. Destroying the window here rather than
  // in the base class lets its last messages still reach this class, which then finds no map.
  SetMap(nullptr);
  Destroy();
}

bool MapWindow::Create(const ui::CreateParams& params) {
  ui::CreateParams own = params;
  // Without this style Windows sends no double clicks, and the tool's OnDblClick would never be
  // called.
  own.classStyle |= ui::CS_DBLCLKS;
  if (!ui::Window::Create(own)) return false;
  tip_.Add(hwnd(), 1, {}, [this] { return TipText(); });
  return true;
}

void MapWindow::SetMap(IHostMapView* view) {
  // The map keeps a bare pointer to this listener and its display the window handle, so the former
  // map must lose both before another one is taken.
  if (map_) {
    map_->SetListener(nullptr);
    map_->ScreenDisplay().put_hWnd(0);
  }
  map_ = com::Query<IMapSurface>(view);
  if (!map_) return;
  map_->ScreenDisplay().put_hWnd(static_cast<int32_t>(hwnd()));
  FitFrame();
  map_->SetListener(this);
  PictureChanged();
}

// A new size shows more or less of the map on each side: scale and middle stay, but a window that a click has
// opened doesn't hide the clicked place. It moves by whole pixels, so that the picture is still of use.
void MapWindow::FitFrame() {
  const ui::Rect frame = ui::GetClientRect(hwnd());
  // A minimized window has an empty client area; the view keeps its former frame then.
  if (!map_ || frame.Empty()) return;
  map_->ScreenDisplay().View().Change([&](ViewTransform& view) {
    // All of this is read before SetFrame, as it describes the old frame.
    const bool shown = view.IsReady() && view.HasBounds();
    const ViewTransform::Bounds before = view.Visible();
    const double step = view.Step(), up = before.y1 < before.y0 ? -1 : 1;
    const ui::Point middle = view.Frame().Center() - view.Frame().TopLeft();
    view.SetFrame(frame);
    if (!shown) return;
    // How far the old picture moves in the window. From 400 to 600 pixels wide the middle goes
    // from 200 to 300, so the picture moves by 100 and the left edge shows 100 steps more.
    ui::Point move = frame.Center() - middle;
    if (clicked_) {
      constexpr int kMargin = 40;
      // If 400 pixels shrink to 200, a click at 390 would land at 290. It is held at 160, and the
      // move becomes -100 + 160 - 290 = -230, which takes 390 to 160. In a frame narrower than two
      // margins the left one wins.
      const ui::Point at = *clicked_ + move;
      clicked_ = {std::max(std::min(at.x, frame.right - kMargin), kMargin),
                  std::max(std::min(at.y, frame.bottom - kMargin), kMargin)};
      move = move + *clicked_ - at;
    }
    const double left = before.x0 - step * move.x;
    const double top = before.y1 + up * step * move.y;
    view.SetBounds({left, top - up * step * frame.Height(), left + step * frame.Width(), top});
  });
}

// Not complete means in the middle of drawing: then the layers are shown without highlights, whose
// picture isn't up to date yet.
void MapWindow::Show(bool complete) {
  if (!map_ || !ui::IsWindowVisible(hwnd())) return;
  const ui::ClientDC dc(hwnd());
  MapPicture& picture = map_->Picture();
  const ui::Rect client = ui::GetClientRect(hwnd());
  if (picture.IsEmpty()) {
    ui::FillSolid(dc, client, 0xFFFFFF);
  } else {
    ui::BitBlt(dc, 0, 0, client.Width(), client.Height(), complete ? picture.Shown() : picture.Layers(), 0,
               0);
  }
  map_->ScreenDisplay().PictureShown();
  if (host_.drawAbove) host_.drawAbove(dc);
  if (const com::Ref<IHostTool> tool = host_.tool ? host_.tool() : nullptr) tool->Refresh(dc);
}

// ---- mouse and keys

void MapWindow::SetLocation(ui::Point client) {
  if (!map_) return;
  Transformation& view = map_->ScreenDisplay().View();
  if (!view.View().IsReady()) return;
  const geometry::Vec place =
      view.View().ToMap(geometry::Vec{static_cast<double>(client.x), static_cast<double>(client.y)});
  com::Ref<IHostSpatialReference> reference;
  view.get_SpatialReference(reference.Out());
  location_->put_SpatialReference(reference);
  location_->PutCoords(place.x, place.y);
}

std::u16string MapWindow::TipText() const {
  const auto map = map_.As<IHostMap>();
  int32_t layers = 0;
  double x = 0, y = 0;
  if (!map || FAILED(map->get_LayerCount(&layers)) || FAILED(location_->QueryCoords(&x, &y))) return {};
  const ViewTransform& view = map_->ScreenDisplay().View().View();
  for (int32_t i = 0; i < layers; ++i) {
    com::Ref<IHostLayer> layer;
    com::String text;
    if (FAILED(map->get_Layer(i, layer.Out())) || !IsShownAt(layer, view.Scale())) continue;
    // The tolerance is turned into map units: at a step of 0.5 per pixel, three pixels are 1.5.
    // The search starts at the top, and the first layer with a text ends it.
    if (SUCCEEDED(layer->get_TipText(x, y, kTipTolerance * view.Step(), text.Out())) && !text.empty()) {
      return text.str();
    }
  }
  return {};
}

void MapWindow::OnRightUp(IHostTool* tool, ui::Point client) {
  VARIANT_BOOL handled = VARIANT_FALSE;
  if (tool) tool->OnContextMenu(client.x, client.y, &handled);
  if (!handled && host_.contextMenu) host_.contextMenu(client);
}

// While another button is held, the drag goes on.
void MapWindow::ReleaseMouse() {
  // ReleaseCapture sends WM_CAPTURECHANGED at once, which runs EndDrag. The callers clear their
  // button first, so the tool doesn't get a second release from there.
  if (!pressed_ && !dragFrom_) ui::ReleaseCapture();
}

// The user turns to another program in the middle of a drag, and lets the button go there: for the tool it
// ends where the pointer was.
void MapWindow::EndDrag() {
  dragFrom_.reset();
  // Cleared before the tool is called, so that a message arriving meanwhile finds no drag. If both
  // buttons were held, the value 3 gives the tool a release of 1 and then of 2.
  const int32_t pressed = std::exchange(pressed_, 0);
  const com::Ref<IHostTool> tool = map_ && host_.tool ? host_.tool() : nullptr;  // no map: the window goes
  const ui::Point at = ui::ScreenToClient(hwnd(), ui::GetCursorPos());
  for (const int32_t button : {1, 2}) {
    if (tool && pressed & button) tool->OnMouseUp(button, ShiftState(), at.x, at.y);
  }
}

bool MapWindow::OnMouse(ui::UINT message, ui::WPARAM wParam, ui::Point client) {
  // Comes first, so that the tool and the host already find the new place in Location().
  SetLocation(client);
  // Held for the whole call, as the tool may make another one current while it answers.
  const com::Ref<IHostTool> tool = host_.tool ? host_.tool() : nullptr;
  switch (message) {
    case ui::WM_MBUTTONDOWN:
    case ui::WM_MBUTTONDBLCLK:
      dragFrom_ = client;
      ui::SetCapture(hwnd());
      return true;
    case ui::WM_MBUTTONUP:
      dragFrom_.reset();
      ReleaseMouse();
      return true;
    case ui::WM_MOUSEMOVE:
      // Windows also sends moves when the pointer stands still, for instance after a window above
      // has closed.
      if (client == lastMove_) return true;
      lastMove_ = client;
      ui::TrackMouseLeave(hwnd());
      tip_.Moved(hwnd(), client);
      if (dragFrom_) {
        const ui::Point by = client - *dragFrom_;
        // The start follows the pointer, so each move pans only by what is new since the last one.
        dragFrom_ = client;
        if (const auto view = map_.As<IHostMapView>()) view->Pan(by.x, by.y);
        return true;
      }
      if (tool) tool->OnMouseMove(HeldButtons(wParam), ShiftState(), client.x, client.y);
      if (host_.moved) host_.moved();
      return true;
    case ui::WM_LBUTTONDOWN:
    case ui::WM_RBUTTONDOWN:
      ui::SetFocus(hwnd());
      ui::SetCapture(hwnd());
      // Set before the tool is called, because the release is passed on only for a button noted
      // here. That also holds for the release made up below: message + 1 is the up that belongs to
      // the down.
      pressed_ |= ButtonOf(message);
      if (tool) tool->OnMouseDown(ButtonOf(message), ShiftState(), client.x, client.y);
      // The form that was left for the map may have asked something: then its dialog has got the release.
      return ui::IsKeyDown(message == ui::WM_LBUTTONDOWN ? ui::VK_LBUTTON : ui::VK_RBUTTON) ||
             OnMouse(message + 1, wParam, client);
    case ui::WM_LBUTTONUP:
    case ui::WM_RBUTTONUP:
      // What was pressed elsewhere isn't for the map: a cross or a list that closed a window over it.
      if (!(std::exchange(pressed_, pressed_ & ~ButtonOf(message)) & ButtonOf(message))) return true;
      ReleaseMouse();
      // If the tool opens a window that makes the map smaller, WM_SIZE arrives during the call,
      // and FitFrame keeps this place in sight.
      clicked_ = client;
      if (tool) tool->OnMouseUp(ButtonOf(message), ShiftState(), client.x, client.y);
      clicked_.reset();
      if (host_.clicked) host_.clicked();
      if (message == ui::WM_RBUTTONUP) OnRightUp(tool, client);
      return true;
    case ui::WM_LBUTTONDBLCLK:
      // Windows sends down, up, double click, up. Noting the button lets the last release through,
      // so the tool gets OnMouseUp after OnDblClick.
      pressed_ |= ButtonOf(message);
      if (tool) tool->OnDblClick();
      return true;
    case ui::WM_RBUTTONDBLCLK:
      pressed_ |= ButtonOf(message);
      return true;
    default:
      return false;
  }
}

bool MapWindow::ToolWaits() const {
  const auto clicks = (host_.tool ? host_.tool() : nullptr).As<IHostPendingClicks>();
  VARIANT_BOOL waits = VARIANT_FALSE;
  return clicks && SUCCEEDED(clicks->get_Waits(&waits)) && waits;
}

ui::LRESULT MapWindow::OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) {
  switch (message) {
    case ui::WM_SIZE:
      FitFrame();
      PictureChanged();
      return 0;
    case ui::WM_PAINT: {
      {
        // Only declares the window painted, or WM_PAINT would keep coming. Show draws with its own
        // device context, which isn't clipped to the invalid part.
        const ui::PaintDC done(hwnd());
      }
      Show(true);
      if (map_ && map_->Picture().IsStale()) ui::PostMessage(hwnd(), kDrawStale);
      if (host_.moved) host_.moved();
      return 0;
    }
    case kDrawStale: {
      const com::Ref<IMapSurface> map = map_;  // what is drawn may close the map
      if (map) map->DrawStale();
      return 0;
    }
    case ui::WM_MOUSEWHEEL: {
      // The wheel's message carries screen coordinates, unlike the other mouse messages.
      const ui::Point client = ui::ScreenToClient(hwnd(), ui::UnpackPoint(lParam));
      const double notches =
          static_cast<int16_t>(ui::HighWord(wParam)) / 120.0;  // towards the user: negative
      if (const auto view = map_.As<IHostMapView>()) {
        // One notch is 120, so 240 gives 1.5 * 1.5 = 2.25, and -120 gives 1 / 1.5. The power is
        // positive, as Zoom demands.
        view->Zoom(std::pow(kZoomOfNotch, notches), client.x, client.y);
      }
      return 0;
    }
    case ui::WM_SETCURSOR: {
      uint32_t cursor = 0;
      const com::Ref<IHostTool> tool = host_.tool ? host_.tool() : nullptr;
      // Leaving the switch hands the message to Next, which takes care of the cursor for borders
      // or without a tool.
      if (ui::LowWord(static_cast<ui::WPARAM>(lParam)) != ui::HTCLIENT || !tool) break;
      if (FAILED(tool->get_Cursor(&cursor)) || !cursor) break;
      ui::SetCursor(cursor);
      return 1;
    }
    case ui::WM_MOUSELEAVE:
      // The next move then counts as new, even at the place where the pointer left.
      lastMove_ = {-1, -1};
      if (const auto tool = (host_.tool ? host_.tool() : nullptr).As<IHostPointerTool>())
        tool->OnMouseLeave();
      return 0;
    case ui::WM_CAPTURECHANGED:
      // lParam names the window that takes the capture. The drag is ended for the tool only if
      // there is none; if another window takes it, pressed_ stays.
      if (!ui::IsReachable(hwnd())) {
        pressed_ = 0;  // a dialog has come up: the release is for that
      } else if (!lParam) {
        EndDrag();
      }
      return 0;
    case ui::WM_GETDLGCODE:
      // Without this a dialog would use the arrow keys to move the focus, and the tool wouldn't
      // get them.
      return ui::DLGC_WANTARROWS | ui::DLGC_WANTCHARS;
    case ui::EM_KEEPSTYPED:
      return ToolWaits();
    case ui::EM_UNDO:
      // A waiting tool gets Escape instead of an undo, and 1 says that the request was used up.
      // Otherwise 0 says that there was nothing to undo here.
      if (!ToolWaits()) return 0;
      OnMessage(ui::WM_KEYDOWN, ui::VK_ESCAPE, 0);
      return 1;
    case ui::WM_KEYDOWN:
    case ui::WM_KEYUP:
      if (const com::Ref<IHostTool> tool = host_.tool ? host_.tool() : nullptr) {
        const auto call = message == ui::WM_KEYDOWN ? &IHostTool::OnKeyDown : &IHostTool::OnKeyUp;
        (tool.get()->*call)(static_cast<int32_t>(wParam), ShiftState());
      }
      return 0;
    default:
      // The wheel has been handled above, so the coordinates are the window's own here. What
      // OnMouse doesn't use goes on to Next.
      if (message >= ui::WM_MOUSEFIRST && message <= ui::WM_MOUSELAST &&
          OnMouse(message, wParam, ui::UnpackPoint(lParam))) {
        return 0;
      }
  }
  return Next(message, wParam, lParam);
}

}  // namespace map

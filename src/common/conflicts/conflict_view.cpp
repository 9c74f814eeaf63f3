/*
 * Renders the map around one conflict into a cache and copies that to a child window. Open finds
 * the active map view and makes the window; WM_CREATE then sets up the display and its cache. Show
 * keeps the place, and Draw gets the visible bounds from Frame, fills the cache through DrawInto
 * and copies it with CopyTo. WM_PAINT copies the cache without drawing the map again. Mouse
 * messages go to the list as events, and menu commands flash the place or edit the zoom.
 */
#include "common/conflicts/conflict_view.h"

#include <cmath>
#include <numbers>

#include "com/events.h"
#include "com/module.h"
#include "com/text.h"
#include "common/identifiers.h"
#include "common/map/map_document.h"
#include "common/objects/others_mark.h"
#include "idl/host_symbols.h"
#include "idl/sheetbox.h"
#include "os/resources.h"
#include "ui/drawing/canvas.h"
#include "ui/windows/menu.h"

namespace common {

using com::Ref;

namespace {

// Red is the low byte, then green, then blue: 0x80FF00 is no red, full green and half blue.
constexpr uint32_t kRed = 0x0000FF, kTurquoise = 0x80FF00, kGreen = 0x008000;
constexpr ui::Color kBlue = 0xFF0000, kWhite = 0xFFFFFF;
// An even number, because a second pass in NOT XOR mode erases the first: six passes show the mark
// three times and leave the screen as it was, after 6 * 500 ms = 3 s.
constexpr int kFlashes = 6;  // each one shows or hides
constexpr int kFlashMs = 500;

// Throws when the object can't be made, so what uses it, directly or through NewColor and
// NewCircle, runs inside com::Guard.
template <class I>
Ref<I> New(const CLSID& clsid) {
  Ref<I> object;
  com::ThrowIfFailed(com::CreateObject(clsid, &object));
  return object;
}

Ref<IHostColor> NewColor(uint32_t value) {
  const auto color = New<IHostColor>(CLSID_HostRgbColor);
  color->put_Value(value);
  return color;
}

// A full circle as a line or an area.
Ref<IHostGeometry> NewCircle(const CLSID& clsid, IHostPoint* centre, double radius) {
  Ref<IHostSpatialReference> reference;
  const auto circle = New<IHostGeometry>(clsid);
  const auto arc = New<IHostCircularArc>(CLSID_HostCircularArc);
  // The circle takes the reference of its centre, so both are placed by the same coordinates.
  centre->get_SpatialReference(reference.Out());
  com::ThrowIfFailed(arc->PutCoordsByAngle(centre, 0, 2 * std::numbers::pi, radius));
  com::ThrowIfFailed(circle.As<IHostCurve>()->AddSegment(arc));
  circle->put_SpatialReference(reference);
  return circle;
}

// Which part of the map the view shows: a cross in each, and a line between them.
void DrawLocation(const ui::Canvas& canvas, const ui::Rect& view, const ui::Rect& location) {
  for (const ui::Rect& rect : {view, location}) {
    const ui::Point centre = rect.Center();
    // A quarter of each side, rounded, goes to either side of the centre, so the cross spans half
    // the rectangle: a width of 200 gives 202 / 4 = 50.
    const int across = (rect.Width() + 2) / 4, up = (rect.Height() + 2) / 4;
    ui::MoveTo(canvas, {centre.x - across, centre.y});
    ui::LineTo(canvas, {centre.x + across, centre.y});
    ui::MoveTo(canvas, {centre.x, centre.y - up});
    ui::LineTo(canvas, {centre.x, centre.y + up});
    ui::Ellipse(canvas, {centre.x - 5, centre.y - 5, centre.x + 5, centre.y + 5});
  }
  ui::Rectangle(canvas, location);
  ui::MoveTo(canvas, view.Center());
  ui::LineTo(canvas, location.Center());
}

}  // namespace

bool ConflictView::Open(ui::HWND parent, const ui::Rect& place, IHostApplication* application) {
  Ref<IHostIdentifier> id;
  Ref<IHostExtension> editor;
  // A map from an earlier call mustn't survive a failed lookup: an empty map_ makes Open return
  // false. The editor is optional.
  map_.Reset();
  if (SUCCEEDED(CreateUID(CLSID_HostEditor, &id)) && SUCCEEDED(application->FindExtension(id, editor.Out())))
    editor_ = editor.As<IHostEditor>();
  if (const auto document = MapDocumentOf(application)) document->get_ActiveView(map_.Out());
  return map_ && Create({.style = ui::WS_CHILD | ui::WS_VISIBLE | ui::WS_CLIPSIBLINGS | ui::WS_CLIPCHILDREN,
                         .rect = place,
                         .parent = parent,
                         .cursor = ui::LoadSystemCursor(ui::IDC_CROSS)});  // tools pick in it
}

HRESULT ConflictView::CreateDisplay() {
  RETURN_IF_FAILED(com::CreateObject(CLSID_HostScreenDisplay, &display_));
  RETURN_IF_FAILED(display_->put_hWnd(static_cast<int32_t>(hwnd())));
  return display_->AddCache(&cache_);
}

int64_t ConflictView::ReadOthersMark() const {
  Ref<IHostWorkspace> edited;
  if (editor_) editor_->get_EditWorkspace(edited.Out());
  return OthersMark(edited.get());
}

HRESULT ConflictView::Show(IHostPoint* place) {
  place_ = place;
  return Draw();
}

// What is visible: at the map's scale first, then as the settings say.
HRESULT ConflictView::Frame(double radius, HostDeviceRect* frame, Ref<IHostEnvelope>* extent) {
  Ref<IHostScreenDisplay> mapDisplay;
  Ref<IHostDisplayTransformation> main, own;
  Ref<IHostSpatialReference> reference;
  double referenceScale = 0;
  const ui::Rect client = ui::GetClientRect(hwnd());
  *frame = {client.left, client.top, client.right, client.bottom};
  RETURN_IF_FAILED(map_->get_ScreenDisplay(mapDisplay.Out()));
  RETURN_IF_FAILED(mapDisplay->get_DisplayTransformation(main.Out()));
  RETURN_IF_FAILED(display_->get_DisplayTransformation(own.Out()));
  // The view borrows the reference and the reference scale of the map, so coordinates and sizes
  // mean the same in both.
  RETURN_IF_FAILED(main->get_SpatialReference(reference.Out()));
  RETURN_IF_FAILED(main->get_ReferenceScale(&referenceScale));
  RETURN_IF_FAILED(own->put_DeviceFrame(frame));
  RETURN_IF_FAILED(own->putref_SpatialReference(reference));
  RETURN_IF_FAILED(own->put_ReferenceScale(referenceScale));

  MapExtent asMap;
  double x = 0, y = 0;
  HostDeviceRect device = *frame;
  const ConflictZoomSettings zoom = list_.Zoom();
  RETURN_IF_FAILED(com::CreateObject(CLSID_HostEnvelope, extent));
  // The client area goes through the map's transformation to learn its size in map units: 300
  // pixels at 2 units each are 600, which 200 percent then cuts to 300. Only the size is used; the
  // position is replaced below.
  RETURN_IF_FAILED(main->TransformRect(*extent, &device, hostRectToMap));
  RETURN_IF_FAILED((*extent)->get_Width(&asMap.width));
  RETURN_IF_FAILED((*extent)->get_Height(&asMap.height));
  RETURN_IF_FAILED(place_->QueryCoords(&x, &y));
  const MapExtent shown = ConflictExtent(zoom, asMap, radius);
  RETURN_IF_FAILED((*extent)->PutCoords(x - shown.width / 2, y - shown.height / 2, x + shown.width / 2,
                                        y + shown.height / 2));
  RETURN_IF_FAILED(own->put_VisibleBounds(*extent));
  // ConflictExtent leaves a fixed scale undecided, so it is set after the bounds have been centred
  // on the place. Zero or less keeps the map's scale.
  if (zoom.option == ConflictZoom::kFixedScale && zoom.fixedScale > 0)
    RETURN_IF_FAILED(own->put_MapScale(zoom.fixedScale));
  // Read back, since put_MapScale changes the bounds; map_->Output must get the ones the display
  // really uses.
  return own->get_VisibleBounds(extent->Out());
}

HRESULT ConflictView::DrawInto(uint32_t dc, double radius, const HostDeviceRect& frame,
                               IHostEnvelope* extent) {
  const auto area = New<IHostSimpleFillSymbol>(CLSID_HostSimpleFillSymbol);
  const auto border = New<IHostSimpleLineSymbol>(CLSID_HostSimpleLineSymbol);
  const auto marker = New<IHostSimpleMarkerSymbol>(CLSID_HostSimpleMarkerSymbol);
  area->put_Color(NewColor(kTurquoise));
  border->put_Color(NewColor(kRed));
  border->put_Width(1);
  marker->put_Color(NewColor(kRed));
  marker->put_Size(8);
  marker->put_HasOutline(VARIANT_TRUE);
  const bool hasCircle = radius > 0 && std::isfinite(radius);
  // The area goes in before the map and so lies under its features; marker and outline come after
  // it and stay visible.
  if (hasCircle) {
    display_->SetSymbol(area.As<IHostSymbol>());
    display_->DrawPolygon(NewCircle(CLSID_HostRing, place_, radius));
  }
  RETURN_IF_FAILED(map_->Output(dc, 0, &frame, extent, nullptr));
  display_->SetSymbol(marker.As<IHostSymbol>());
  display_->DrawPoint(place_);
  if (hasCircle) {
    display_->SetSymbol(border.As<IHostSymbol>());
    display_->DrawPolyline(NewCircle(CLSID_HostPolyline, place_, radius));
  }
  return S_OK;
}

HRESULT ConflictView::Draw() {
  if (!hwnd() || !place_) return S_FALSE;
  // Read before drawing: an edit that arrives in the middle then differs from the stored mark, and
  // the next click draws again. Read afterwards, it would go unnoticed.
  othersMark_ = ReadOthersMark();
  return com::Guard([&]() -> HRESULT {
    HostDeviceRect frame{};
    Ref<IHostEnvelope> extent;
    uint32_t dc = 0;
    const double radius = list_.Radius(place_);
    RETURN_IF_FAILED(Frame(radius, &frame, &extent));
    RETURN_IF_FAILED(display_->get_CacheDC(cache_, &dc));
    ui::FillSolid(dc, ui::GetClientRect(hwnd()), kWhite);
    RETURN_IF_FAILED(display_->StartDrawing(dc, cache_));
    // A Guard of its own, so that a throw from New can't skip FinishDrawing; the result is looked
    // at only after that.
    const HRESULT result = com::Guard([&] { return DrawInto(dc, radius, frame, extent); });
    display_->FinishDrawing();
    RETURN_IF_FAILED(result);
    CopyTo(ui::ClientDC(hwnd()));
    return S_OK;
  });
}

void ConflictView::CopyTo(ui::HDC dc) {
  display_->DrawCache(dc, cache_, nullptr, nullptr);
  // Copying covers what tools have drawn straight on the window, so they are told each time, for
  // WM_PAINT too. A listener mustn't call Draw on this event, which would lead back here without
  // end.
  list_.Tell({ConflictWindowEvent::kRefreshed});
}

void ConflictView::FlashVertex() {
  Ref<IHostScreenDisplay> mapDisplay;
  if (!place_ || FAILED(map_->get_ScreenDisplay(mapDisplay.Out()))) return;
  const auto marker = New<IHostSimpleMarkerSymbol>(CLSID_HostSimpleMarkerSymbol);
  marker->put_Color(NewColor(kGreen));
  marker->put_Size(15);
  const auto symbol = marker.As<IHostSymbol>();
  symbol->put_RasterOperation(hostRasterNotXor);
  for (int i = 0; i < kFlashes; ++i) {
    for (IHostScreenDisplay* display : {display_.get(), mapDisplay.get()}) {
      // Drawn past the cache, so copying the cache brings no marker back. A display that can't
      // start is passed over and the other still flashes.
      if (FAILED(display->StartDrawing(0, kHostNoCache))) continue;
      display->SetSymbol(symbol);
      display->DrawPoint(place_);
      display->FinishDrawing();
    }
    ui::Pause(kFlashMs);
  }
}

void ConflictView::FlashLocation() {
  Ref<IHostScreenDisplay> mapDisplay;
  Ref<IHostDisplayTransformation> main, own;
  Ref<IHostEnvelope> extent;
  HostDeviceRect rect{};
  int32_t window = 0;
  if (FAILED(map_->get_ScreenDisplay(mapDisplay.Out())) || FAILED(mapDisplay->get_hWnd(&window)) ||
      FAILED(mapDisplay->get_DisplayTransformation(main.Out())) ||
      FAILED(display_->get_DisplayTransformation(own.Out())) ||
      FAILED(own->get_VisibleBounds(extent.Out())) ||
      FAILED(main->TransformRect(extent, &rect, hostRectToDevice)))
    return;
  const ui::Rect location = ui::ClientToScreen(static_cast<ui::HWND>(window),
                                               ui::Rect{rect.left, rect.top, rect.right, rect.bottom});
  // The DC of the whole screen, because the line runs from this window to the map's.
  const ui::ClientDC screen(0);
  ui::Canvas canvas(screen);
  canvas.Mode(ui::R2_NOTXORPEN).NoBrush().Pen(kBlue, 1, ui::PS_DOT);
  for (int i = 0; i < kFlashes; ++i) {
    DrawLocation(canvas, ui::GetWindowRect(hwnd()), location);
    ui::Pause(kFlashMs);
  }
}

// What is applied is stored, also when "Cancel" follows. So it is shown at once.
void ConflictView::EditProperties() {
  Ref<IPropertyDlg> sheet;
  com::Listener events;
  VARIANT_BOOL ok = VARIANT_FALSE;
  const com::String title(os::Text(menu_.propertiesTitle));
  const auto show = [this](int32_t event, const com::Arguments&, VARIANT*) {
    // Draw asks the list for its zoom anew, so an Apply shows while the sheet is still open.
    if (event == DISPID_IPropertyDlgEvents_AfterApplyChanges) Draw();
  };
  // Connected before DoModal, which returns only when the sheet is closed; if a step fails, no
  // sheet opens.
  if (SUCCEEDED(com::CreateObject(CLSID_PropertyDlg, &sheet)) &&
      SUCCEEDED(events.Connect(sheet, show, DIID_IPropertyDlgEvents)) &&
      SUCCEEDED(sheet->AddObject(list_.Settings())) &&
      SUCCEEDED(sheet->AppendPage(menu_.page, VARIANT_FALSE)))
    sheet->DoModal(voskSurveyPropertyDlgTabbed, static_cast<int32_t>(hwnd()), title.get(),
                   voskSurveyDlgStartupCenterOwner, 0, 0, &ok);
}

ui::LRESULT ConflictView::OnMessage(ui::UINT message, ui::WPARAM wParam, ui::LPARAM lParam) {
  const auto tell = [&](ConflictWindowEvent::Kind kind, int32_t button) {
    const ui::Point at = ui::UnpackPoint(lParam);
    list_.Tell({kind, button, at.x, at.y});
    return 0;
  };
  switch (message) {
    case ui::WM_CREATE:
      // -1 makes Windows give up the window, so no view exists without a display.
      if (FAILED(CreateDisplay())) return -1;
      list_.Tell({ConflictWindowEvent::kCreated});
      return 0;
    case ui::WM_PAINT:
      CopyTo(ui::PaintDC(hwnd()));
      return 0;
    case ui::WM_MOUSEMOVE:
      return tell(ConflictWindowEvent::kMouseMove, 0);
    case ui::WM_LBUTTONDOWN:
    case ui::WM_MBUTTONDOWN:
      if (othersMark_ != ReadOthersMark()) Draw();  // what is clicked may have moved or gone
      return tell(ConflictWindowEvent::kMouseDown, 1);
    case ui::WM_LBUTTONUP:
    case ui::WM_MBUTTONUP:
      return tell(ConflictWindowEvent::kMouseUp, 1);
    case ui::WM_CONTEXTMENU:
      ui::TrackPopupMenu(ui::Menu::Load(menu_.menu).Popup(0), ui::UnpackPoint(lParam), hwnd());
      return 0;
    case ui::WM_COMMAND: {
      const auto id = static_cast<int>(ui::LowWord(wParam));
      // Flashes lie over the picture, so the menu has to vanish first.
      if (id == menu_.flashVertex || id == menu_.flashLocation)
        flash_.Start(1, [this, id] {
          // Stopped first, so the timer fires once and can't start a second flash while this one
          // lasts. `id` is captured by value because the message is over by then.
          flash_.Stop();
          com::Guard([&] { return id == menu_.flashVertex ? FlashVertex() : FlashLocation(); });
        });
      if (id == menu_.properties) com::Guard([&] { EditProperties(); });
      return 0;
    }
    default:
      return Next(message, wParam, lParam);
  }
}

}  // namespace common

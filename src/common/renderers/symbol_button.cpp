/*
 * Paints buttons that show a symbol, and runs the dialogs that change a symbol or a text.
 * DrawSymbolButton draws background and frame, then has the symbol draw a sample shape chosen by
 * its kind, through a transformation made for the button's rectangle. A disabled button is first
 * drawn as an enabled one off screen and then copied in the disabled look. The dialogs write to
 * the caller's variable only once the user has confirmed.
 */
#include "common/renderers/symbol_button.h"

#include <numbers>

#include "com/module.h"
#include "common/renderers/straight_line.h"
#include "idl/sheetbox.h"
#include "ui/drawing/canvas.h"
#include "ui/drawing/look.h"

namespace common {

namespace {

// Markers stand in the middle, lines run through it, areas are flat ellipses.
com::Ref<IHostGeometry> SampleFor(IHostSymbol* symbol, ui::Size size) {
  com::Ref<IHostPoint> centre;
  com::Ref<IHostEllipticArc> arc;
  com::Ref<IHostCurve> ring;
  if (FAILED(com::CreateObject(CLSID_HostPoint, &centre))) return nullptr;
  centre->PutCoords(size.cx / 2, size.cy / 2);
  if (com::Query<IHostMarkerSymbol>(symbol)) return centre.As<IHostGeometry>();
  if (com::Query<IHostLineSymbol>(symbol)) {
    com::Ref<IHostGeometry> line;
    // Leaves 5 units free at both ends: a place of 60 by 20 gives a line from (5, 10) to (55, 10).
    NewPolyline({5, size.cy / 2.0, size.cx - 5.0, size.cy / 2.0}, &line);
    return line;
  }
  // For 60 by 20 the half axes are 25 and 2.5, and the arc gets their ratio, 0.1.
  const double major = (size.cx - 10) / 2.0, minor = (size.cy - 10) / 4.0;
  // A width or height of 10 or less leaves no room for an ellipse: there is no sample then, and
  // the ratio below never divides by zero.
  if (!(major > 0) || !(minor > 0) || FAILED(com::CreateObject(CLSID_HostPointToolObject, &arc)) ||
      FAILED(com::CreateObject(CLSID_HostRing, &ring)) ||
      FAILED(arc->PutCoordsByAngle(centre, 0, 2 * std::numbers::pi, 0, major, minor / major)) ||
      FAILED(ring->AddSegment(arc)))
    return nullptr;
  return ring.As<IHostGeometry>();
}

// Bounds and device frame have the same size, so one unit of the sample is one pixel of the
// button.
void DrawSymbol(ui::HDC dc, const ui::Rect& place, IHostSymbol* symbol) {
  com::Ref<IHostDisplayTransformation> transformation;
  com::Ref<IHostEnvelope> bounds;
  const ui::Size size{place.Width(), place.Height()};
  const com::Ref<IHostGeometry> sample = SampleFor(symbol, size);
  if (!sample || FAILED(com::CreateObject(CLSID_HostDisplayTransformation, &transformation)) ||
      FAILED(com::CreateObject(CLSID_HostEnvelope, &bounds)))
    return;
  const HostDeviceRect frame{place.left, place.top, place.right, place.bottom};
  bounds->PutCoords(0, 0, size.cx, size.cy);
  transformation->put_DeviceFrame(&frame);
  transformation->put_Bounds(bounds);
  transformation->put_VisibleBounds(bounds);
  transformation->put_Resolution(ui::kPixelsPerInch);
  // ResetDC belongs to a SetupDC that succeeded, so nothing may return between the two.
  if (FAILED(symbol->SetupDC(dc, transformation))) return;
  symbol->Draw(sample);
  symbol->ResetDC();
}

}  // namespace

void DrawSymbolButton(const ui::DrawItem& item, IHostSymbol* symbol) {
  if (item.state & ui::ODS_DISABLED) {
    const ui::OffScreen picture(item.rect.GetSize());
    ui::DrawItem enabled = item;
    // Clearing the state ends the recursion after one step, and also drops the pressed and focused
    // looks.
    enabled.state = 0;
    enabled.dc = picture;
    enabled.rect = ui::Rect::At({}, item.rect.GetSize());
    DrawSymbolButton(enabled, symbol);
    return ui::DrawPicture(item.dc, item.rect.TopLeft(), picture.Picture(), {},
                           ui::GetSysColor(ui::COLOR_WINDOW), ui::DP_DISABLED);
  }
  const bool pressed = item.state & ui::ODS_SELECTED;
  ui::Canvas canvas(item.dc);
  canvas.Fill(item.rect, ui::GetSysColor(ui::COLOR_WINDOW));
  // Reads as (pressed or focused) ? highlight : border, since & binds before || and both before
  // ?:.
  canvas.Frame(item.rect, ui::GetSysColor(pressed || item.state & ui::ODS_FOCUS ? ui::COLOR_HIGHLIGHT
                                                                                : ui::COLOR_CONTROLBORDER));
  // While pressed, the symbol moves one pixel right and down; the frame stays where it is.
  if (symbol) DrawSymbol(item.dc, pressed ? item.rect.Offset(1, 1) : item.rect, symbol);
}

bool AskForSymbol(ui::HWND owner, com::Ref<IHostSymbol>* symbol, const CLSID& selector) {
  com::Ref<IHostSymbolSelector> dialog;
  com::Ref<IHostSymbol> chosen;
  VARIANT_BOOL confirmed = VARIANT_FALSE;
  if (FAILED(com::CreateObject(selector, &dialog))) return false;
  // The dialog starts from the present symbol, if there is one.
  if (*symbol) dialog->AddSymbol(*symbol);
  if (FAILED(dialog->SelectSymbol(static_cast<int32_t>(owner), &confirmed)) || !confirmed ||
      FAILED(dialog->get_Symbol(0, chosen.Out())) || !chosen)
    return false;
  *symbol = chosen;
  return true;
}

// An empty text that is confirmed counts as a change too: it replaces the old one and answers
// true.
bool AskForText(ui::HWND owner, std::u16string_view title, com::String* text) {
  com::Ref<IEditDlg> dialog;
  com::String edited;
  VARIANT_BOOL confirmed = VARIANT_FALSE;
  if (FAILED(com::CreateObject(CLSID_EditDlg, &dialog)) ||
      FAILED(dialog->DoModal(static_cast<int32_t>(owner), com::String(title).get(),
                             voskSurveyDlgStartupCascaded, 0, 0, text->get(), edited.Out(), &confirmed)) ||
      !confirmed)
    return false;
  *text = edited;
  return true;
}

}  // namespace common
